/*
 * Turns a sale's source into display text, trying trade work first, then the till, then one fixed
 * product name, and otherwise returning the source unchanged.
 */
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';

/**
 * Source and work kind can differ: 'laundry' gives 'laundry_ticket', so its text is
 * pos.work.kind.laundry_ticket.
 */
const WORK: Record<string, TradeWorkKind | undefined> = {
  appointment: 'appointment',
  atelier: 'atelier_order',
  gym: 'gym_membership',
  laundry: 'laundry_ticket',
  pharmacy: 'dispense',
  preorder: 'preorder',
  repair: 'repair_job',
  restaurant: 'restaurant_order',
};

/** Where a sale comes from, in the reader's words. */
export function saleSourceText({ t }: Translator, source: string): string {
  const work = WORK[source];
  if (work) return t(`pos.work.kind.${work}`);
  if (source === 'pos') return t('nav.pos');
  return source === 'woocommerce' ? 'WooCommerce' : source;
}
