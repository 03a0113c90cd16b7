import { setImmediate as nextTurn } from 'node:timers/promises';
import type { ServiceContext } from '../../context.ts';
import { settleSaleCost } from '../atelier/saleCost.ts';
import { settleArrivedOrders } from '../restaurant/arrivedOrders.ts';
import { oweMissingDeposits, settleReturnedDeposits } from '../sales/missingDeposits.ts';
import { reopenUnpaidWork } from '../sales/refunds.ts';
import { workOutSums } from './arrival/workOut.ts';
import { noteDeleted } from './deletedRecords.ts';
import type { Pass } from './pass.ts';
import { ARRIVED_WORK, deleteState, stateEntries } from './state.ts';

const SLICE = 40;

/** Settles what two computers did to the same work, once all that they sent of it is here. */
export async function settleSoldWork({ ctx, write }: Pass): Promise<void> {
  for (;;) {
    const noted = stateEntries(ctx.db, ARRIVED_WORK, SLICE);
    if (noted.length === 0) return;
    await nextTurn();
    write((changed) => {
      settle(ctx, JSON.stringify(noted.map(({ key }) => key.slice(ARRIVED_WORK.length))), changed);
      for (const { key } of noted) deleteState(ctx.db, key);
    });
  }
}

function settle(ctx: ServiceContext, workUuids: string, changed: Set<string>): void {
  settleArrivedOrders(ctx, workUuids);
  const sales = ctx.db
    .prepare<{ id: number }>(
      'SELECT DISTINCT sale_id AS id FROM sale_items WHERE source_uuid IN (SELECT value FROM json_each(?))',
    )
    .all(workUuids);
  if (sales.length === 0) return;
  oweMissingDeposits(ctx, workUuids);
  const arrived = new Map([['sales', new Set(sales.map(({ id }) => id))]]);
  workOutSums(ctx.db, arrived, changed);
  noteDeleted(ctx.db, arrived);
  reopenUnpaidWork(ctx, workUuids);
  settleReturnedDeposits(ctx, workUuids);
  settleSaleCost(ctx, arrived.get('atelier_orders') ?? new Set());
}
