/*
 * Goes through the work noted under WORK_TO_SETTLE, a slice at a time, and puts right the orders,
 * sales and deposits that hang on it. The order of the steps matters: missing and unused deposits
 * are dealt with before the sums of the sales are worked out, and when a later step touches
 * deposits, those sums are worked out again. The names of changed tables gather in `changed`.
 */
import type { ServiceContext } from '../../context.ts';
import { WORK_TO_SETTLE } from '../../db/workToSettle.ts';
import { settleSaleCost } from '../atelier/saleCost.ts';
import { settleArrivedOrders } from '../restaurant/arrivedOrders.ts';
import {
  countUnusedDeposits,
  oweMissingDeposits,
  setOffReturnedDebts,
  settleReturnedDeposits,
  takeBackLateDebts,
  takeOffPaidOutDeposits,
} from '../sales/missingDeposits.ts';
import { reopenUnpaidWork } from '../sales/refunds.ts';
import { workOutSums } from './arrival/workOut.ts';
import { reportChargedTwice } from './chargedTwice.ts';
import type { Pass } from './pass.ts';
import { noteToSettle } from './recordsToSettle.ts';
import { settleNoted } from './settleNoted.ts';

/** Settles what two computers did to the same work, once all that they sent of it is here. */
export function settleSoldWork(pass: Pass): Promise<void> {
  // One JSON text holds all uuids of the slice, so the query below binds a single parameter
  // however many there are.
  return settleNoted(pass, WORK_TO_SETTLE, (uuids, changed) =>
    settle(pass.ctx, JSON.stringify(uuids), changed),
  );
}

function settle(ctx: ServiceContext, workUuids: string, changed: Set<string>): void {
  if (settleArrivedOrders(ctx, workUuids)) changed.add('restaurant_orders');
  const sales = ctx.db
    .prepare<{ id: number }>(
      'SELECT DISTINCT sale_id AS id FROM sale_items WHERE source_uuid IN (SELECT value FROM json_each(?))',
    )
    .all(workUuids);
  // The orders are settled by now, and the rest needs a sale, so work that was never sold ends
  // here.
  if (sales.length === 0) return;
  oweMissingDeposits(ctx, workUuids);
  countUnusedDeposits(ctx, workUuids);
  takeBackLateDebts(
    ctx,
    sales.map(({ id }) => id),
  );
  const arrived = new Map([['sales', new Set(sales.map(({ id }) => id))]]);
  workOutSums(ctx.db, arrived, changed);
  noteToSettle(ctx.db, arrived);
  reopenUnpaidWork(ctx, workUuids);
  const deposits = takeOffPaidOutDeposits(ctx, workUuids).union(settleReturnedDeposits(ctx, workUuids));
  if (deposits.size > 0) {
    // Another sale may count what is gone.
    oweMissingDeposits(ctx, workUuids);
    // The sales are summed again along with the deposits. Spreading into a new map leaves
    // `arrived` without the deposits for the steps below.
    workOutSums(ctx.db, new Map([...arrived, ['deposit_receipts', deposits]]), changed);
  }
  const setOff = setOffReturnedDebts(ctx, workUuids);
  if (setOff.size > 0) workOutSums(ctx.db, new Map([...arrived, ['deposit_receipts', setOff]]), changed);
  reportChargedTwice(ctx, workUuids);
  settleSaleCost(ctx, arrived.get('atelier_orders') ?? new Set());
}
