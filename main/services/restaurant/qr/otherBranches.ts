import type { ServiceContext } from '../../../context.ts';
import { madeHere } from '../../../db/madeHere.ts';
import { BRANCH_OF_TABLE } from '../../../db/tableBranches.ts';
import type { QrOrder } from '../../cloud/wire.ts';
import { scannedCode } from './tokens.ts';

/** In milliseconds. By then the branch's own computers have asked several times, or they are off. */
const PATIENCE = 2 * 60_000;

/**
 * The cloud service gives an order to whoever asks first, and then the cook of another branch never hears of it. So an order
 * is left to the computers of its code's branch for a while: for ordering ahead, the one that made the code. Where that is
 * not known, such an order goes to a branch with tables.
 */
export class OrdersOfOtherBranches {
  /** Since when they have been left, by their ids in the cloud. */
  #left = new Map<unknown, number>();

  /** The orders that this computer collects now. */
  withoutThem(ctx: ServiceContext, waiting: readonly QrOrder[]): QrOrder[] {
    const before = this.#left;
    this.#left = new Map();
    return waiting.filter((order) => {
      const since = before.get(order?.remote_id) ?? Date.now();
      if (Date.now() - since >= PATIENCE || !isForOthers(ctx, String(order?.token))) return true;
      this.#left.set(order.remote_id, since);
      return false;
    });
  }
}

/** Whether only other computers have had a drawer lately in the branches that may serve this guest. */
function isForOthers(ctx: ServiceContext, token: string): boolean {
  const { counter, branch_id, table } = scannedCode(ctx, token);
  if (!counter && !table) return false;
  const { others, here } = ctx.db
    .prepare<{ others: number; here: number }>(
      `SELECT COUNT(*) AS others, TOTAL(${madeHere('device_id')}) AS here FROM cash_shifts
       WHERE opened_at > datetime('now', '-14 days') AND (branch_id = ?2 OR ?2 IS NULL AND branch_id IN
         (SELECT ${BRANCH_OF_TABLE} FROM restaurant_tables t WHERE t.deleted_at IS NULL AND (?3 IS NULL OR t.id = ?3)))`,
    )
    .get(ctx.deviceId, branch_id ?? null, table?.id ?? null)!;
  return others > 0 && here === 0;
}
