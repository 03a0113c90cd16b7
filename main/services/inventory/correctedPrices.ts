import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { getSettings } from '../settings/settings.ts';
import { GOODS_NAME, type NamedGoods } from './goods.ts';

/**
 * A price that was billed wrongly, or a carrier's later bill, changes what goods cost that came long before: those in stock, in
 * work and in what was made of them, and those that come back.
 */

/**
 * Goods that come back, or arrive from another warehouse, at what they left for: their document gives Inventory just
 * that much back, or has left it there meanwhile.
 */
export const RETURNS: readonly string[] = [
  'return',
  'void',
  'production_return',
  'transfer_in',
  'issue_in',
] satisfies StockMovementType[];

/** What gives a variant that followed its product a cost of its own. */
export const DELIVERIES: readonly string[] = ['purchase', 'production_output'] satisfies StockMovementType[];

/** The stock and the movements of one of them, whose id is the first parameter. */
export const COSTED = {
  products: 'product_id = ?1',
  product_variants:
    'product_id = (SELECT product_id FROM product_variants WHERE id = ?1) AND variant_id = ?1',
};
export type Costed = keyof typeof COSTED;

/**
 * The order in which goods moved, from the latest. The lines of one delivery share a moment, and the stock that each of them
 * found tells which came first: every computer has to weigh them in that order.
 */
export const LATEST_MOVED = 'created_at DESC, before_quantity DESC, uuid DESC';

export type SetCost = { cost_price: number; set_cost: number; cost_set_at: string };
export type Cost = SetCost & { on_hand: number };

export const SET_COST = `cost_price, set_cost, COALESCE(cost_set_at, '') AS cost_set_at`;

export function costOf(db: NodeSqliteDriver, table: Costed, id: number): Cost | undefined {
  return db
    .prepare<Cost>(
      `SELECT ${SET_COST}, (SELECT TOTAL(quantity) FROM inventory_levels WHERE ${COSTED[table]}) AS on_hand
       FROM ${table} WHERE id = ?1`,
    )
    .get(id);
}

const GOODS_BACK = `back.quantity > 0 AND back.product_id = stock_movements.product_id
  AND back.variant_id IS stock_movements.variant_id`;
/**
 * SQL for what a batch has put into stock and taken back, once it was opened again, and for a delivery that went back whole,
 * which its return names: the goods cost what they did without it.
 */
export const TAKEN_BACK = `CASE reference_type
  WHEN 'production_batch' THEN movement_type = 'production_output' AND unit_cost IS NOT NULL
    AND EXISTS (SELECT 1 FROM stock_movements back WHERE back.reference_type = 'production_batch'
      AND back.reference_id = stock_movements.reference_id AND back.movement_type = 'production_output'
      AND back.unit_cost IS NOT NULL AND back.quantity < 0 AND back.created_at >= stock_movements.created_at)
  WHEN 'supplier_return' THEN EXISTS (SELECT 1 FROM supplier_return_items back
    WHERE back.return_id = stock_movements.reference_id AND back.goods_receipt_id IS NOT NULL AND ${GOODS_BACK})
  WHEN 'goods_receipt' THEN EXISTS (SELECT 1 FROM goods_receipts g
    CROSS JOIN supplier_returns r ON r.purchase_order_id = g.purchase_order_id
    CROSS JOIN supplier_return_items back ON back.return_id = r.id
    WHERE g.id = stock_movements.reference_id AND back.goods_receipt_id = g.id AND ${GOODS_BACK})
  ELSE FALSE END`;

export type Returned = NamedGoods & {
  quantity: number;
  unit_cost?: number | null;
  reference_type?: string | null;
  reference_id?: number | null;
  /** When they came back, if not now. */
  created_at?: string;
};

type Back = Record<'product' | 'variant' | 'type' | 'id' | 'cost', string>;

/** SQL for when goods left that come back with this document at this cost. */
const leftAt = ({ product, variant, type, id, cost }: Back, columns = 'created_at AS left_at') => `
  SELECT ${columns} FROM stock_movements INDEXED BY idx_stock_movements_reference
  WHERE reference_type = iif(${type} = 'sale_return', 'sale', ${type})
    AND reference_id = iif(${type} = 'sale_return', (SELECT sale_id FROM sale_returns WHERE id = ${id}), ${id})
    AND product_id = ${product} AND variant_id IS ${variant} AND quantity < 0
  -- A repair may have taken some before the correction, and others at the right price after it.
  ORDER BY unit_cost IS NOT ${cost}, created_at LIMIT 1`;

/** The same for a movement `m` that brought them back. */
const RETURN_LEFT_AT = leftAt({
  ...{ product: 'm.product_id', variant: 'm.variant_id', type: 'm.reference_type', id: 'm.reference_id' },
  cost: 'm.unit_cost',
});

/** SQL for what the line `item` of a `correction` credits, spread over all pieces that its deliveries brought. */
export const creditPerPiece = (
  correction: string,
  item: string,
) => `${item}.line_total * 100 / (100 + ${item}.tax_rate) / (
    SELECT SUM(came.quantity) FROM goods_receipts receipt JOIN goods_receipt_items came ON came.goods_receipt_id = receipt.id
    WHERE receipt.purchase_order_id = ${correction}.purchase_order_id
      AND came.purchase_order_item_id = ${item}.purchase_order_item_id
      AND IFNULL(receipt.id = ${item}.goods_receipt_id, receipt.created_at <= ${correction}.created_at))`;

/**
 * SQL for how much less a piece costs by it: by its price, or by its share of what was billed or credited later. For pieces
 * that had gone back, a corrected price credits nothing.
 */
export const pieceCut = (correction: string, item: string) =>
  `iif(${correction}.adds_costs, ${creditPerPiece(correction, item)}, ${item}.price_cut)`;

/** Goods of an order line, each piece of which cost so much less than was billed. They came with one delivery, or with any. */
export type CorrectedPrice = { line_id: number; goods_receipt_id: number | null; price_cut: number };

export type CostCuts = Pick<Tables['supplier_return_items'], 'cost_cut' | 'variant_cost_cut'>;

type Came = {
  held: number;
  quantity: number;
  created_at: string;
  reference_type: string | null;
  reference_id: number | null;
  /** The order lines that it may be, as JSON: lines of one delivery that are alike can't be told apart by their movements. */
  lines: string | null;
  /** When it had left, if it only came back. */
  left_at: string | null;
};

type Made = { product_id: number; variant_id: number | null; name: string };

/**
 * How much less goods cost since these prices were corrected. Goods leave at the average cost, and so take their share along:
 * back to where they came from, or into a batch, whose pieces bear it.
 */
export function priceCuts(db: NodeSqliteDriver, prices: readonly CorrectedPrice[], corrected_at = '~') {
  const lineIds = JSON.stringify(prices.map(({ line_id }) => line_id));
  const { since } = db
    .prepare<{ since: string | null }>(
      `SELECT MIN(g.created_at) AS since FROM purchase_order_items o JOIN goods_receipts g ON g.purchase_order_id = o.purchase_order_id
       WHERE o.id IN (SELECT value FROM json_each(?))`,
    )
    .get(lineIds)!;
  const known = new Map<string, { at: string; cut: number }[]>();

  /** How much less a piece in stock cost on average, now or at an earlier moment. Who typed a cost since has ended that. */
  function ofGoods(table: Costed, id: number, moment = '~'): number {
    const key = `${table} ${id}`;
    let cuts = known.get(key);
    if (!cuts) {
      cuts = [];
      known.set(key, cuts);
      const { cost_set_at } = costOf(db, table, id)!;
      let cut = 0;
      let isTyped = false;
      for (const came of cameIn(table, id)) {
        if (!isTyped && came.created_at >= cost_set_at) {
          isTyped = true;
          cut = 0;
          cuts.push({ at: cost_set_at, cut });
        }
        const before = Math.max(0, came.held);
        const own = came.left_at ? ofGoods(table, id, came.left_at) : ofDelivery(came);
        cut = (before * cut + came.quantity * own) / (before + came.quantity);
        cuts.push({ at: came.created_at, cut });
      }
      if (!isTyped) cuts.push({ at: cost_set_at, cut: 0 });
    }
    return cuts.findLast(({ at }) => at <= moment)?.cut ?? 0;
  }

  const cameIn = (table: Costed, id: number) =>
    db
      .prepare<Came>(
        `SELECT held, quantity, created_at, reference_type, reference_id,
           iif(reference_type IS 'goods_receipt', (
             SELECT json_group_array(l.purchase_order_item_id) FROM goods_receipt_items l
             WHERE l.goods_receipt_id = m.reference_id AND l.product_id = m.product_id AND l.variant_id IS m.variant_id
               AND l.quantity = m.quantity AND l.unit_cost = m.unit_cost), NULL) AS lines,
           iif(movement_type IN (SELECT value FROM json_each(?2)), NULL, IFNULL((${RETURN_LEFT_AT}), created_at)) AS left_at
         FROM (
           SELECT *, (SELECT TOTAL(quantity) FROM inventory_levels WHERE ${COSTED[table]})
             - SUM(quantity) OVER (ORDER BY ${LATEST_MOVED} ROWS UNBOUNDED PRECEDING) AS held
           FROM stock_movements WHERE ${COSTED[table]} AND deleted_at IS NULL AND NOT ${TAKEN_BACK} AND created_at >= ?4
         ) m
         WHERE quantity > 0 AND (movement_type IN (SELECT value FROM json_each(?2))
           OR movement_type IN (SELECT value FROM json_each(?3)) AND unit_cost > 0 ${table === 'products' ? 'AND variant_id IS NULL' : ''})
         ORDER BY created_at, before_quantity, uuid`,
      )
      .all(id, JSON.stringify(DELIVERIES), JSON.stringify(RETURNS), since);

  /** How much less a piece cost that came from a supplier or a batch. */
  function ofDelivery({ reference_type, reference_id, lines }: Came): number {
    if (reference_type === 'production_batch') return ofPieceMade(reference_id!);
    const alike: number[] = JSON.parse(lines ?? '[]');
    const cuts = prices.filter(
      ({ line_id, goods_receipt_id }) =>
        alike.includes(line_id) && (goods_receipt_id ?? reference_id) === reference_id,
    );
    return cuts.reduce((sum, { price_cut }) => sum + price_cut, 0) / Math.max(1, alike.length);
  }

  /** With its overhead, which is a share of what the material cost. While others were still being made, the last ones bear it. */
  function ofPieceMade(batchId: number): number {
    const batch = db
      .prepare<{ made: number; overhead: number | null }>(
        `SELECT produced_qty AS made, overhead_percent AS overhead
         FROM production_batches b LEFT JOIN style_boms s ON s.id = b.bom_id
         WHERE b.id = ? AND b.status = 'completed' AND b.completed_at <= ? AND produced_qty > 0`,
      )
      .get(batchId, corrected_at);
    if (!batch) return 0;
    const overhead = batch.overhead ?? getSettings(db).fashion.overhead_percent;
    return (ofMaterial(batchId) * (1 + overhead / 100)) / batch.made;
  }

  /** How much less all the material cost that a batch had taken by then, and hasn't brought back. */
  function ofMaterial(batchId: number): number {
    const moved = db
      .prepare<{ product_id: number; variant_id: number | null; quantity: number; created_at: string }>(
        `SELECT product_id, variant_id, quantity, created_at FROM stock_movements INDEXED BY idx_stock_movements_reference
         WHERE reference_type = 'production_batch' AND reference_id = ? AND movement_type <> 'production_output'
           AND created_at <= ? AND deleted_at IS NULL`,
      )
      .all(batchId, corrected_at);
    const goods = Map.groupBy(moved, ({ product_id, variant_id }) => `${product_id} ${variant_id}`);
    return [...goods.values()].reduce((sum, all) => {
      const taken = all.filter(({ quantity }) => quantity < 0);
      const cut = taken.reduce((sum, { product_id, variant_id, quantity, created_at }) => {
        const own = variant_id
          ? ofGoods('product_variants', variant_id, created_at)
          : ofGoods('products', product_id, created_at);
        return sum - quantity * own;
      }, 0);
      const total = (of: typeof all) => of.reduce((sum, { quantity }) => sum + quantity, 0);
      return cut === 0 ? sum : sum + (cut * total(all)) / total(taken);
    }, 0);
  }

  const counted = new Set<string>();
  /** What goods in stock cost less now. That of a product counts once, though several lines may bring it or its variants. */
  function costsOf({ product_id, variant_id }: NamedGoods): CostCuts {
    const cut = (table: Costed, id: number | null | undefined) => {
      if (!id || counted.has(`${table} ${id}`)) return 0;
      counted.add(`${table} ${id}`);
      return Math.min(roundMoney(ofGoods(table, id)), costOf(db, table, id)!.cost_price);
    };
    return { cost_cut: cut('products', product_id), variant_cost_cut: cut('product_variants', variant_id) };
  }

  /** What was made of these goods since, or of what was made of them, with the batches that it is kept in. */
  function madeOfThem() {
    const made = db
      .prepare<Made & { batches: string }>(
        `WITH RECURSIVE used (product_id) AS (
           SELECT product_id FROM purchase_order_items WHERE id IN (SELECT value FROM json_each(?1))
           UNION SELECT b.product_id FROM used CROSS JOIN stock_movements m ON m.product_id = used.product_id
             AND m.created_at >= ?2 AND m.movement_type = 'production_issue' AND m.reference_type = 'production_batch'
           CROSS JOIN production_batches b ON b.id = m.reference_id
         )
         SELECT m.product_id, m.variant_id, ${GOODS_NAME} AS name,
           json_group_array(DISTINCT json_array(m.batch_id, m.reference_id)) AS batches
         FROM used CROSS JOIN stock_movements m ON m.product_id = used.product_id
           AND m.created_at >= ?2 AND m.movement_type = 'production_output' AND m.quantity > 0
         JOIN products p ON p.id = m.product_id LEFT JOIN product_variants v ON v.id = m.variant_id
         GROUP BY m.product_id, m.variant_id`,
      )
      .all(lineIds, since);
    const costOfBatch = db.prepare<{ cost_price: number }>(
      'SELECT cost_price FROM product_batches WHERE id = ?',
    );
    return made.map(({ batches, ...goods }) => ({
      ...goods,
      batches: (JSON.parse(batches) as [number | null, number][]).flatMap(([id, madeIn]) =>
        id ? { id, ...costOfBatch.get(id)!, cost_cut: ofPieceMade(madeIn) } : [],
      ),
    }));
  }

  return { ofGoods, ofMaterial, costsOf, madeOfThem };
}

/** What a correction that is booked already has changed. */
function bookedCuts(db: NodeSqliteDriver, { id, created_at }: { id: number; created_at: string }) {
  const prices = db.prepare<CorrectedPrice>(
    `SELECT i.purchase_order_item_id AS line_id, i.goods_receipt_id, ${pieceCut('r', 'i')} AS price_cut
     FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id
     WHERE r.id = ? AND i.purchase_order_item_id IS NOT NULL`,
  );
  return priceCuts(db, prices.all(id), created_at);
}

/** How much less the material of an open batch costs by now than when the batch took it. */
export function materialCut(db: NodeSqliteDriver, batchId: number): number {
  const corrections = db
    .prepare<{ id: number; created_at: string }>(
      `SELECT id, created_at FROM supplier_returns WHERE corrects_prices AND deleted_at IS NULL AND created_at >= (
         SELECT MIN(created_at) FROM stock_movements INDEXED BY idx_stock_movements_reference
         WHERE reference_type = 'production_batch' AND reference_id = ?)`,
    )
    .all(batchId);
  return roundMoney(
    corrections.reduce((sum, correction) => sum + bookedCuts(db, correction).ofMaterial(batchId), 0),
  );
}

/** Goods never become ten times as dear or cheap. */
export const isFarOff = (cost: number, right: number): boolean =>
  cost > 0 && right > 0 && Math.max(cost / right, right / cost) >= 10;

/**
 * Whether goods that were sold at this price left at a cost that was typed wrongly, mostly without its decimal point: the right
 * one fits their price better.
 */
export const isMistyped = (cost: number, right: number, price: number): boolean =>
  isFarOff(cost, right) && price > 0 && Math.abs(Math.log(right / price)) < Math.abs(Math.log(cost / price));

/** Whether goods come back from a sale whose cost somebody has put right since. A variant may follow its product's. */
function leftMistyped(
  db: NodeSqliteDriver,
  table: Costed,
  id: number,
  returned: Omit<Returned, 'quantity'>,
): boolean {
  const { product_id, variant_id, unit_cost, reference_type, reference_id } = returned;
  const sale = { sale: '?3', sale_return: '(SELECT sale_id FROM sale_returns WHERE id = ?3)' }[
    reference_type ?? ''
  ];
  if (!sale || !unit_cost) return false;
  const own = costOf(db, table, id)!;
  const { set_cost, cost_set_at } = own.set_cost > 0 ? own : costOf(db, 'products', product_id)!;
  const sold = db
    .prepare<{ price: number }>(
      `SELECT 1.0 * i.line_total / i.quantity AS price FROM sales s JOIN sale_items i ON i.sale_id = s.id
       WHERE s.id = ${sale} AND i.product_id = ?1 AND i.variant_id IS ?2 AND s.created_at < ?4`,
    )
    .get(product_id, variant_id || null, reference_id ?? null, cost_set_at);
  return sold !== undefined && isMistyped(unit_cost, set_cost, sold.price);
}

/** A computer is seldom offline for longer. */
const DAYS_APART = 7;

/**
 * What goods cost that come back from a sale, a batch or another place. That is what they left for, unless a price that they
 * or their material were bought at was corrected since: the correction has taken it off the cost of sales. If a delivery went
 * back whole that was there when they left, or their cost had been typed wrongly, they cost what the others do, which is
 * `worth`. Another computer may have sold them some days after that delivery had gone back, because it had not heard of that.
 */
export function costBack(
  db: NodeSqliteDriver,
  table: Costed,
  id: number,
  returned: Omit<Returned, 'quantity'> & { unit_cost: number },
  worth: number,
): number {
  const { product_id, variant_id, unit_cost, reference_type, reference_id, created_at } = returned;
  const since = db
    .prepare<{ id: number; created_at: string; left_at: string; went_back: 0 | 1 }>(
      `SELECT r.id, r.created_at, left_at, MAX(i.quantity > 0) AS went_back
       FROM (${leftAt({ product: '?1', variant: '?2', type: '?3', id: '?4', cost: '?6' }, 'created_at AS left_at, device_id AS seller')})
       CROSS JOIN supplier_returns r ON r.created_at >= DATE(left_at, '-${DAYS_APART} days')
       CROSS JOIN supplier_return_items i ON i.return_id = r.id AND +i.product_id = ?1 AND (
         r.corrects_prices AND r.created_at BETWEEN left_at AND ?5
         OR i.quantity > 0 AND (r.created_at >= left_at OR r.device_id <> seller) AND i.variant_id IS ?2
           AND (SELECT created_at FROM goods_receipts WHERE id = i.goods_receipt_id) <= left_at)
       GROUP BY r.id`,
    )
    .all(
      ...[product_id, variant_id || null, reference_type ?? null, reference_id ?? null],
      ...[created_at ?? '~', unit_cost],
    );
  if (since.some(({ went_back }) => went_back) || leftMistyped(db, table, id, returned)) return worth;
  const cut = since.reduce((sum, one) => sum + bookedCuts(db, one).ofGoods(table, id, one.left_at), 0);
  return Math.max(0, unit_cost - roundMoney(cut));
}
