/*
 * Exposes the till's listing and billing of trade work, both under `sale.create`.
 */
import { serve } from '../../ipc/registry.ts';
import { billWork, openWork } from './till.ts';

export function registerTradeWorkHandlers(): void {
  serve('tradeWork.open', { permission: 'sale.create' }, openWork);
  serve('tradeWork.bill', { permission: 'sale.create' }, billWork);
}
