import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { type JournalPosting, type JournalPostingLine, postJournal, signedLine } from '../ledger/posting.ts';
import { dayOf } from '../settings/clock.ts';
import { type NamedGoods, STOCK_COST, stockCost } from './goods.ts';

/**
 * Sales, deliveries and other documents post their goods themselves. Here is what no document posts: stock that is
 * opened, corrected or written off, and a cost price that somebody types.
 */

const INVENTORY = '1200';
const STOCK_LOSSES = '5100';
const COST_OF_SALES = '5000';
const COSTS_ABSORBED = '5200';
export const ISSUED_FOR_USE = '5400';
const OWNERS_EQUITY = '3000';
const OWED_TO_SUPPLIERS = '2000';

/** What is posted against equity, and what against the stock losses. Above 0, Inventory grows. */
export type ValueChange = {
  opening?: number;
  corrected?: number;
  /** What was paid as an expense, and lies in the stock until it is sold or used. */
  absorbed?: number;
  /** What goods that have left already cost beyond what their sales posted. */
  sold?: number;
};

const KINDS = ['opening', 'corrected', 'absorbed', 'sold'] as const satisfies (keyof ValueChange)[];

/** As an entry says it: by the uuid of the product. */
export type Revalued = { [uuid: string]: ValueChange };
type RevaluedHere = readonly (readonly [productId: number, change: ValueChange])[];

/** The changes of the bulk work under way, which posts them together. */
export type AddedKind = 'opening' | 'corrected' | 'absorbed';
type BulkWork = Record<AddedKind, number> & { revalued: [number, ValueChange][] };
const bulkWork = new WeakMap<NodeSqliteDriver, BulkWork>();

/** `opening` is stock that was there before the ledger knew of it. */
export const addedKind = (added: { isBought?: boolean | null | undefined; opening: boolean }): AddedKind =>
  added.isBought ? 'absorbed' : added.opening ? 'opening' : 'corrected';

/**
 * Runs what changes the stock or the cost of one product, and posts how much its stock is worth more or less now. Where not
 * all of that has moved at the cost that its movements say, `moved` is what they come to. Goods that had moved before they
 * are entered, `at` some moment, belong to its day: a month or a year may have ended since. Call it inside a transaction.
 */
export function postingStockValue<T>(
  ctx: ServiceContext,
  productId: number,
  { memo, moved, at, kind }: { memo: string; moved?: number; at?: string | null; kind: AddedKind },
  change: () => T,
): T {
  const before = stockValue(ctx, productId);
  const result = change();
  const value = stockValue(ctx, productId) - before;
  const revalued: [number, ValueChange][] =
    moved === undefined ? [] : [[productId, { [kind]: value - moved }]];
  const sum = bulkWork.get(ctx.db);
  if (!sum) postStockValue(ctx, { [kind]: value }, memo, revalued, at && dayOf(ctx, at));
  else {
    sum[kind] += value;
    sum.revalued.push(...revalued);
  }
  return result;
}

/**
 * Goods that somebody adds by hand are what the business began with, unless they are new. Then their cost is an expense
 * already, and moves out of that into the stock until they are sold or used.
 */
export const addedByHand = ({ is_bought }: { is_bought?: boolean | null | undefined }) =>
  is_bought
    ? ({ kind: 'absorbed', movement_type: 'adjustment' } as const)
    : ({ kind: 'opening', movement_type: 'opening_stock' } as const);

/** SQL for whether a movement `m` is of goods that were added as new, by hand or as a batch. */
export const IS_BOUGHT = `(m.movement_type = 'adjustment' AND (m.reference_type IN ('product', 'variant')
  OR m.reference_type = 'batch' AND NOT EXISTS (
    SELECT 1 FROM stock_movements WHERE product_id = m.product_id AND batch_id = m.batch_id AND created_at < m.created_at)))`;

/** The `reference_type` of a correction by hand that puts right what was typed as the first stock, and is posted with that. */
export const FIRST_STOCK = 'first_stock';

/** Posts all that `work` does to the value of the stock as one entry, dated today unless given. A failure has to undo the whole of it. */
export function postingStockValueOnce<T>(
  ctx: ServiceContext,
  memo: string,
  work: () => T,
  entry_date?: string | null,
): T {
  if (bulkWork.has(ctx.db)) return work();
  const sum: BulkWork = { opening: 0, corrected: 0, absorbed: 0, revalued: [] };
  bulkWork.set(ctx.db, sum);
  try {
    const result = work();
    postStockValue(ctx, sum, memo, sum.revalued, entry_date);
    return result;
  } finally {
    bulkWork.delete(ctx.db);
  }
}

/** `revalued` is the part of it that no movement of goods says. */
export function postStockValue(
  ctx: ServiceContext,
  change: ValueChange,
  memo: string,
  revalued: RevaluedHere = [],
  entry_date?: string | null,
): void {
  const { opening = 0, corrected = 0, absorbed = 0, sold = 0 } = change;
  postJournal(ctx, {
    entry_date: entry_date ?? null,
    memo,
    reference_type: 'stock_value',
    ...revaluing(ctx, revalued, [
      signedLine(INVENTORY, raisesInventory(change)),
      signedLine(OWNERS_EQUITY, -opening),
      signedLine(STOCK_LOSSES, -corrected),
      signedLine(COSTS_ABSORBED, -absorbed),
      signedLine(COST_OF_SALES, sold),
    ]),
  });
}

/** What documents post Inventory against on the day on which they are entered, whenever their goods had moved. */
const POSTED_AGAINST = new Map<string, string>([
  ['purchase', OWED_TO_SUPPLIERS],
  ['supplier_return', OWED_TO_SUPPLIERS],
  ['return', COST_OF_SALES],
  ['void', COST_OF_SALES],
  ['repair_part', COST_OF_SALES],
  ['adjustment', STOCK_LOSSES],
  ['damage', STOCK_LOSSES],
  ['expiry', STOCK_LOSSES],
  ['issue_consume', ISSUED_FOR_USE],
] satisfies [StockMovementType, string][]);

/** So the supplier's statement has those days too. */
const LATE_DOCUMENTS = {
  goods_receipt: 'late_goods_receipt',
  supplier_return: 'late_supplier_return',
} as const;

/**
 * Goods that had moved before somebody counted them belong to the value of the stock from that moment on, `at`, though their
 * document is entered later. So the end of a month or a year stays as it was counted, and what its document posts, tax and all,
 * stays on the day of that.
 */
export function postUntilEntered(
  ctx: ServiceContext,
  moved: NamedGoods & {
    movement_type: string;
    quantity: number;
    unit_cost?: number | null;
    note?: string | null;
    reference_type?: string | null;
    reference_id?: number | null;
  },
  at: string,
  enteredAt: string,
): void {
  const against = POSTED_AGAINST.get(moved.movement_type);
  const [since, until] = [dayOf(ctx, at), dayOf(ctx, enteredAt)];
  if (!against || since >= until) return;
  const document = Object.entries(LATE_DOCUMENTS).find(([type]) => type === moved.reference_type)?.[1];
  const value = roundMoney(moved.quantity * (stockCost(ctx, moved) || (moved.unit_cost ?? 0)));
  for (const [entry_date, amount] of [
    [since, value],
    [until, -value],
  ] as const)
    postJournal(ctx, {
      entry_date,
      memo: moved.note ?? '',
      reference_type: document ?? 'stock_value',
      reference_id: document && moved.reference_id,
      lines: [signedLine(INVENTORY, amount), signedLine(against, -amount)],
    });
}

/**
 * For an entry that changes what stock is worth by more or less than was moved, from which other computers learn it
 * (`valueApart.ts`). So one whose lines come to nothing is posted too: changes may cancel out, or goods cost nothing.
 */
export function revaluing(
  ctx: ServiceContext,
  changes: RevaluedHere,
  lines: readonly JournalPostingLine[],
): Pick<JournalPosting, 'revalued' | 'lines'> {
  const revalued = revaluedGoods(ctx, changes);
  if (!revalued || lines.some(({ debit, credit }) => debit || credit)) return { revalued, lines };
  const raised = changes.map(([, change]) => raisesInventory(change));
  const sumOf = (sign: 1 | -1) => raised.reduce((sum, value) => sum + Math.max(0, sign * value), 0);
  const value = Math.max(sumOf(1), sumOf(-1));
  return { revalued, lines: [signedLine(INVENTORY, value), signedLine(INVENTORY, -value)] };
}

function revaluedGoods({ db }: ServiceContext, changes: RevaluedHere): string | null {
  const uuidOf = db.prepare<{ uuid: string }>('SELECT uuid FROM products WHERE id = ?');
  const revalued: Revalued = {};
  for (const [id, change] of changes) {
    if (raisesInventory(change) === 0) continue;
    const { uuid } = uuidOf.get(id)!;
    const sum = revalued[uuid] ?? {};
    for (const kind of KINDS) if (change[kind]) sum[kind] = (sum[kind] ?? 0) + change[kind];
    revalued[uuid] = sum;
  }
  return Object.keys(revalued).length > 0 ? JSON.stringify(revalued) : null;
}

/** How much more Inventory holds then. */
export function raisesInventory({ opening = 0, corrected = 0, absorbed = 0, sold = 0 }: ValueChange): number {
  return opening + corrected + absorbed - sold;
}

/** Of the material that the order `o` has taken, the cost of what never was in stock, such as services. */
export const ORDER_SERVICES = `(SELECT TOTAL(iif(m.kind = 'return', -1, 1) * ROUND(m.quantity * m.unit_cost))
  FROM atelier_order_materials m JOIN products p ON p.id = m.product_id
  WHERE m.order_id = o.id AND p.track_stock = 0)`;

/**
 * What the Inventory account holds: the stock, and goods that have left the shelf but not the business. Those are on a
 * transfer, issued, in production, with a partner or in an open order.
 */
export const INVENTORY_AT_COST = `
  (SELECT TOTAL(l.quantity * ${STOCK_COST}) FROM inventory_levels l JOIN products p ON p.id = l.product_id
    LEFT JOIN product_variants v ON v.id = l.variant_id)
  + (SELECT TOTAL(-m.quantity * m.unit_cost) FROM stock_movements m JOIN stock_transfers t ON t.id = m.reference_id
    WHERE m.reference_type = 'stock_transfer' AND t.status = 'dispatched')
  + (SELECT TOTAL(i.quantity_issued * i.unit_cost) FROM stock_issues s JOIN stock_issue_items i ON i.issue_id = s.id
    WHERE s.status = 'issued')
  + (SELECT TOTAL(-m.quantity * m.unit_cost) FROM stock_movements m JOIN production_batches b ON b.id = m.reference_id
    WHERE m.reference_type = 'production_batch' AND b.status NOT IN ('completed', 'cancelled'))
  + (SELECT TOTAL((qty_sent - qty_sold - MIN(qty_sent, qty_returned)) * (SELECT unit_cost FROM stock_movements m
      WHERE m.reference_type = 'consignment' AND m.reference_id = i.consignment_id AND m.product_id = i.product_id
        AND m.variant_id IS i.variant_id ORDER BY m.id LIMIT 1)) FROM consignment_lines i)
  + (SELECT TOTAL(iif(m.kind = 'return', -1, 1) * m.quantity * m.unit_cost) FROM atelier_order_materials m
    JOIN atelier_orders o ON o.id = m.order_id AND o.status = 'open')
  - (SELECT TOTAL(${ORDER_SERVICES}) FROM atelier_orders o WHERE o.status = 'open')`;

/** All stock of a product at cost, with its variants. What was oversold is below 0, as its sales have posted it. */
export function stockValue({ db }: { db: NodeSqliteDriver }, productId: number): number {
  const { value } = db
    .prepare<{ value: number }>(
      `SELECT TOTAL(l.quantity * ${STOCK_COST}) AS value
       FROM inventory_levels l JOIN products p ON p.id = l.product_id LEFT JOIN product_variants v ON v.id = l.variant_id
       WHERE l.product_id = ?`,
    )
    .get(productId)!;
  return roundMoney(value);
}

/** SQL for whether a movement brought goods in, and not only back. */
export const CAME_IN = `quantity > 0 AND movement_type NOT IN ('return', 'void')`;
const INCOMING = `FROM stock_movements WHERE product_id = ? AND variant_id IS ? AND ${CAME_IN}`;

/** When stock of the goods first came in: an opening stock, a delivery or a count. */
export function firstStocked(ctx: ServiceContext, { product_id, variant_id }: NamedGoods): string | null {
  const sql = `SELECT MIN(created_at) AS moment ${INCOMING}`;
  return ctx.db.prepare<{ moment: string | null }>(sql).get(product_id, variant_id || null)!.moment;
}

/** Whether any stock of the goods ever came in: an opening stock, a delivery or a count. */
export function wasEverStocked(ctx: ServiceContext, { product_id, variant_id }: NamedGoods): boolean {
  return ctx.db.prepare(`SELECT 1 ${INCOMING}`).get(product_id, variant_id || null) !== undefined;
}

/** Whether the first stock of a product was added as new. */
export function wasFirstBought({ db }: ServiceContext, productId: number): boolean {
  const first = `SELECT ${IS_BOUGHT} AS bought
    FROM stock_movements m WHERE product_id = ? AND ${CAME_IN} ORDER BY created_at, id LIMIT 1`;
  return db.prepare<{ bought: number | null }>(first).get(productId)?.bought === 1;
}
