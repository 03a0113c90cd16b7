import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { type JournalPosting, postJournal } from '../ledger/posting.ts';
import { type NamedGoods, STOCK_COST } from './goods.ts';

/**
 * Sales, deliveries and other documents post their goods themselves. Here is what no document posts: stock that is
 * opened, corrected or written off, and a cost price that somebody types.
 */

const INVENTORY = '1200';
const STOCK_LOSSES = '5100';
const COST_OF_SALES = '5000';
const OWNERS_EQUITY = '3000';

/** What is posted against equity, and what against the stock losses. Above 0, Inventory grows. */
type ValueChange = { opening: number; corrected: number };

/** The changes of the bulk work under way, which posts them together. */
const bulkWork = new WeakMap<NodeSqliteDriver, ValueChange>();

/**
 * Runs what changes the stock or the cost of one product, and posts how much its stock is worth more or less now.
 * `opening` is for stock that was there before the ledger knew of it. Call it inside a transaction.
 */
export function postingStockValue<T>(
  ctx: ServiceContext,
  productId: number,
  { memo, opening }: { memo: string; opening: boolean },
  change: () => T,
): T {
  const before = stockValue(ctx, productId);
  const result = change();
  postOrAddUp(ctx, stockValue(ctx, productId) - before, { memo, opening });
  return result;
}

function postOrAddUp(
  ctx: ServiceContext,
  value: number,
  { memo, opening }: { memo: string; opening: boolean },
  cause?: Cause,
): void {
  const sum = bulkWork.get(ctx.db);
  const posted = { opening: opening ? value : 0, corrected: opening ? 0 : value };
  if (!sum) postStockValue(ctx, posted, memo, cause);
  else {
    sum.opening += posted.opening;
    sum.corrected += posted.corrected;
  }
}

type TypedCost = { uuid: string; cost_set_at: string };
/** The goods whose cost somebody typed, and when. */
type Cause = Pick<JournalPosting, 'uuid' | 'reference_uuid' | 'created_at'>;

/** Before the uuid of goods in `sync_state`: when their cost was typed on this computer. */
export const TYPED_HERE = 'typed_cost:';

/** The same for a cost that somebody types. What other computers had done by then corrects it (`typedCosts.ts`). */
export function postingTypedCost(
  ctx: ServiceContext,
  { product_id, variant_id }: NamedGoods,
  posting: { memo: string; opening: boolean },
  write: () => void,
): void {
  const [table, id] = variant_id ? ['product_variants', variant_id] : ['products', product_id];
  const lastTyped = () =>
    ctx.db.prepare<TypedCost>(`SELECT uuid, cost_set_at FROM ${table} WHERE id = ?`).get(id)!;
  const before = { ...lastTyped(), value: stockValue(ctx, product_id) };
  write();
  const typed = lastTyped();
  if (typed.cost_set_at === before.cost_set_at) return;
  ctx.db
    .prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)')
    .run(`${TYPED_HERE}${typed.uuid}`, typed.cost_set_at);
  const cause = { reference_uuid: typed.uuid, created_at: typed.cost_set_at };
  postOrAddUp(ctx, stockValue(ctx, product_id) - before.value, posting, cause);
}

/** Posts all that `work` does to the value of the stock as one entry. A failure has to undo the whole of it. */
export function postingStockValueOnce<T>(ctx: ServiceContext, memo: string, work: () => T): T {
  if (bulkWork.has(ctx.db)) return work();
  const sum = { opening: 0, corrected: 0 };
  bulkWork.set(ctx.db, sum);
  try {
    const result = work();
    postStockValue(ctx, sum, memo);
    return result;
  } finally {
    bulkWork.delete(ctx.db);
  }
}

/** `sold` is what goods that have left already cost beyond what their sales posted. */
export function postStockValue(
  ctx: ServiceContext,
  { opening = 0, corrected = 0, sold = 0 }: Partial<ValueChange & { sold: number }>,
  memo: string,
  cause: Cause = {},
): void {
  const raise = (account: string, value: number) => ({
    account,
    debit: Math.max(value, 0),
    credit: Math.max(-value, 0),
  });
  postJournal(ctx, {
    memo,
    reference_type: 'stock_value',
    ...cause,
    lines: [
      raise(INVENTORY, opening + corrected - sold),
      raise(OWNERS_EQUITY, -opening),
      raise(STOCK_LOSSES, -corrected),
      raise(COST_OF_SALES, sold),
    ],
  });
}

/** Of the material that the order `o` has taken, what was paid for services. They never were in stock. */
export const ORDER_SERVICES = `(SELECT TOTAL(iif(m.kind = 'return', -1, 1) * ROUND(m.quantity * m.unit_cost))
  FROM atelier_order_materials m JOIN products p ON p.id = m.product_id
  WHERE m.order_id = o.id AND p.product_type = 'service')`;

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
  + (SELECT TOTAL((qty_sent - qty_sold - qty_returned) * (SELECT unit_cost FROM stock_movements m
      WHERE m.reference_type = 'consignment' AND m.reference_id = i.consignment_id AND m.product_id = i.product_id
        AND m.variant_id IS i.variant_id ORDER BY m.id LIMIT 1)) FROM consignment_lines i)
  + (SELECT TOTAL(iif(m.kind = 'return', -1, 1) * m.quantity * m.unit_cost) FROM atelier_order_materials m
    JOIN atelier_orders o ON o.id = m.order_id AND o.status = 'open')
  - (SELECT TOTAL(${ORDER_SERVICES}) FROM atelier_orders o WHERE o.status = 'open')`;

/** All stock of a product at cost, with its variants. What was oversold is below 0, as its sales have posted it. */
export function stockValue(ctx: ServiceContext, productId: number): number {
  const { value } = ctx.db
    .prepare<{ value: number }>(
      `SELECT TOTAL(l.quantity * ${STOCK_COST}) AS value
       FROM inventory_levels l JOIN products p ON p.id = l.product_id LEFT JOIN product_variants v ON v.id = l.variant_id
       WHERE l.product_id = ?`,
    )
    .get(productId)!;
  return roundMoney(value);
}

const CAME_IN = `FROM stock_movements
  WHERE product_id = ? AND variant_id IS ? AND quantity > 0 AND movement_type NOT IN ('return', 'void')`;

/** When stock of the goods first came in: an opening stock, a delivery or a count. */
export function firstStocked(ctx: ServiceContext, { product_id, variant_id }: NamedGoods): string | null {
  const sql = `SELECT MIN(created_at) AS moment ${CAME_IN}`;
  return ctx.db.prepare<{ moment: string | null }>(sql).get(product_id, variant_id || null)!.moment;
}

/** Whether any stock of the goods ever came in: an opening stock, a delivery or a count. */
export function wasEverStocked(ctx: ServiceContext, { product_id, variant_id }: NamedGoods): boolean {
  return ctx.db.prepare(`SELECT 1 ${CAME_IN}`).get(product_id, variant_id || null) !== undefined;
}
