/*
 * Connects the pharmacy's functions to the ipc registry and hands the tradeWork side the provider
 * that bills dispensings. One access rule covers stock reading, the other covers work at the
 * counter. Requests that need the heavier listing go through longRead, and the rest call the
 * pharmacy's functions directly.
 */
import { serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { registerTradeProvider } from '../tradeWork/providers.ts';
import { alerts } from './alerts.ts';
import { fefoPlan } from './batchPlan.ts';
import { dispenseWork } from './billing.ts';
import { cancelOrder, orders, prepareDispense } from './orders.ts';
import { register } from './register.ts';

const stock = { module: 'pharmacy', permission: 'inventory.view' } as const;
const counter = { module: 'pharmacy', permission: 'sale.create' } as const;

export function registerPharmacyHandlers(): void {
  registerTradeProvider(dispenseWork);

  serve('pharmacy.alerts', stock, alerts);
  serve('pharmacy.fefoPlan', stock, fefoPlan);
  serve('pharmacy.prepare', counter, prepareDispense);
  // Without a status the list also holds paid orders, so only a request for the unpaid ones is
  // answered directly.
  serve('pharmacy.orders', counter, (ctx, query) =>
    query.status === 'awaiting_payment' ? orders(ctx, query) : longRead(ctx, 'pharmacy.orders', query),
  );
  serve('pharmacy.cancelOrder', counter, (ctx, { id, reason }) => cancelOrder(ctx, id, reason));
  // It names who took which medicine.
  serve('pharmacy.register', { ...stock, also: 'customer.view' }, (ctx, query) =>
    query.search || query.sort ? longRead(ctx, 'pharmacy.register', query) : register(ctx, query),
  );
}
