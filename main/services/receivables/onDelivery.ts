import { DEFAULT_WOO_OPTIONS, type WooOptions } from '../../../shared/onlineStore/onlineStore.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { getSetting } from '../settings/options.ts';

export const COLLECTS = 'online_store.cash_on_delivery';

/** Who takes the cash on delivery, as the business last said. It stays so when a store is connected again, or by another computer. */
export const whoCollects = ({ db }: Pick<ServiceContext, 'db'>): WooOptions['cash_on_delivery'] =>
  getSetting(db, COLLECTS, DEFAULT_WOO_OPTIONS.cash_on_delivery);

/** Whether a carrier collects an order's money and pays it to the bank. No other money for it is expected here. */
export const carrierCollects = (
  { paid_on_delivery }: Pick<Tables['sales'], 'paid_on_delivery'>,
  collects: WooOptions['cash_on_delivery'],
): boolean => paid_on_delivery === 1 && collects === 'bank';
