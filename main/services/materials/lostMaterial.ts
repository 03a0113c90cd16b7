import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { postStockValue } from '../inventory/stockValue.ts';

/** What takes material out of stock and holds it until it ends. */
const WORK = {
  atelier_order: { table: 'atelier_orders', number: 'order_no' },
  production_batch: { table: 'production_batches', number: 'batch_no' },
} as const;
type Work = keyof typeof WORK;

type Taken = { uuid: string; value: number; number: string; cancelled: number; here: number };

function takenBy(ctx: ServiceContext, work: Work, ids: Iterable<number>): Taken[] {
  const { table, number } = WORK[work];
  return ctx.db
    .prepare<Taken>(
      `SELECT m.uuid, ROUND(-m.quantity * m.unit_cost) AS value, w.${number} AS number,
         w.status = 'cancelled' AS cancelled, ${madeHere('m.device_id')} AS here
       FROM ${table} w CROSS JOIN stock_movements m ON m.reference_type = '${work}' AND m.reference_id = w.id
       WHERE w.id IN (SELECT value FROM json_each(?)) AND m.unit_cost IS NOT NULL ORDER BY m.id`,
    )
    .all(ctx.deviceId, JSON.stringify([...ids]));
}

/**
 * Writes off what cancelled work neither returned to the store nor made into goods: each movement by itself, so that two computers which both
 * cancel the work, or of which one takes more material for it, write off each movement once.
 */
export function loseMaterial(ctx: ServiceContext, work: Work, id: number): void {
  for (const taken of takenBy(ctx, work, [id])) lose(ctx, taken);
}

function lose(ctx: ServiceContext, { uuid, value, number }: Taken): void {
  if (writtenInAct(ctx.db, 'journal_entries', [uuid, 'lose'])) return;
  asSameAct(ctx, [uuid, 'lose'], () =>
    postStockValue(ctx, { corrected: -value }, english('finance.memo.cancelled', { number })),
  );
}

/**
 * For work that another computer has ended. Cancelled, it has lost what was taken here meanwhile. Delivered or completed,
 * it has lost nothing, though it was cancelled here.
 */
export function settleMaterial(ctx: ServiceContext, work: Work, ids: Iterable<number>): void {
  const lostHere = ctx.db.prepare(`SELECT 1 FROM journal_entries WHERE id = ? AND ${madeHere('device_id')}`);
  for (const taken of takenBy(ctx, work, ids)) {
    const { uuid, value, number, cancelled, here } = taken;
    if (cancelled) {
      if (here) lose(ctx, taken);
      continue;
    }
    const lost = writtenInAct(ctx.db, 'journal_entries', [uuid, 'lose']);
    if (!lost || !lostHere.get(lost, ctx.deviceId)) continue;
    if (writtenInAct(ctx.db, 'journal_entries', [uuid, 'find'])) continue;
    asSameAct(ctx, [uuid, 'find'], () =>
      postStockValue(ctx, { corrected: value }, english('finance.memo.stock_corrected', { number })),
    );
  }
}
