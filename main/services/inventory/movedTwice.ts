import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { GOODS_NAME, goodsUuids, type NamedGoods } from './goods.ts';

/**
 * Two computers that worked apart may both have received one transfer, or applied one count, and a copy of the document
 * that was edited later may not know of either. Its lines must say what was moved in all.
 */
type Moves = {
  lines: string;
  key: string;
  column: string;
  types: readonly string[];
  /** Of the movements between two warehouses, only those of this one count. */
  place?: string;
  /** Adds a line for goods that only the other copy names, once they have left. */
  addLine?: string;
};

const ADD_TRANSFER_LINE = `
  INSERT INTO stock_transfer_items (transfer_id, product_id, variant_id, name, quantity)
  SELECT t.id, p.id, v.id, ${GOODS_NAME}, ?
  FROM stock_transfers t JOIN products p ON p.id = ? LEFT JOIN product_variants v ON v.id = ?
  WHERE t.id = ? AND t.status <> 'draft'`;

const ADD_ISSUE_LINE = `
  INSERT INTO stock_issue_items (issue_id, product_id, variant_id, name, quantity_requested, quantity_issued, unit_cost)
  SELECT i.id, p.id, v.id, ${GOODS_NAME}, ?1, ?1,
    (SELECT MAX(unit_cost) FROM stock_movements WHERE reference_type = 'stock_issue' AND reference_id = i.id
       AND +product_id = p.id AND variant_id IS v.id AND movement_type IN ('issue_out', 'issue_consume'))
  FROM stock_issues i JOIN products p ON p.id = ?2 LEFT JOIN product_variants v ON v.id = ?3
  WHERE i.id = ?4 AND i.status IN ('issued', 'consumed', 'received')`;

/** By `reference_type`. */
const DOCUMENTS: Record<string, { table: string; moves: readonly Moves[] }> = {
  stock_transfer: {
    table: 'stock_transfers',
    moves: [
      {
        lines: 'stock_transfer_items',
        key: 'transfer_id',
        column: 'quantity',
        types: ['transfer_out'],
        addLine: ADD_TRANSFER_LINE,
      },
      {
        lines: 'stock_transfer_items',
        key: 'transfer_id',
        column: 'received_quantity',
        types: ['transfer_in'],
      },
    ],
  },
  stock_count: {
    table: 'stock_counts',
    moves: [{ lines: 'stock_count_items', key: 'count_id', column: 'applied_difference', types: ['count'] }],
  },
  stock_issue: {
    table: 'stock_issues',
    moves: [
      { ...issue('quantity_issued', ['issue_out', 'issue_consume']), addLine: ADD_ISSUE_LINE },
      issue('quantity_received', ['issue_in', 'issue_consume']),
      {
        ...issue('quantity_returned', ['issue_return']),
        place: '(SELECT from_warehouse_id FROM stock_issues WHERE id = reference_id)',
      },
    ],
  },
  production_batch: {
    table: 'production_batches',
    moves: [material('issued_qty', ['production_issue']), material('returned_qty', ['production_return'])],
  },
};

function issue(column: string, types: string[]): Moves {
  return { lines: 'stock_issue_items', key: 'issue_id', column, types };
}

function material(column: string, types: string[]): Moves {
  return { lines: 'batch_materials', key: 'batch_id', column, types };
}

/**
 * For each line of a document, what names its move on every computer. Another may carry out the document with other lines,
 * so that is its goods, and which of their lines it is.
 */
export function actsOfLines(
  db: NodeSqliteDriver,
  documentUuid: string,
  lines: readonly NamedGoods[],
  act: string,
): (string | null)[][] {
  const places = new Map<string, number>();
  return lines.map((line) => {
    const goods = goodsUuids(db, line);
    const place = places.get(goods.join()) ?? 0;
    places.set(goods.join(), place + 1);
    return [documentUuid, act, ...goods, String(place)];
  });
}

/** What another computer moved may arrive before the document, whose lines may be others there. */
export function isMovedElsewhere(
  db: NodeSqliteDriver,
  type: 'stock_transfer' | 'stock_issue',
  id: number,
  ...movementTypes: StockMovementType[]
): boolean {
  const moved = db.prepare(
    `SELECT 1 FROM stock_movements
     WHERE reference_type = ? AND reference_id = ? AND movement_type IN (SELECT value FROM json_each(?))`,
  );
  return moved.get(type, id, JSON.stringify(movementTypes)) !== undefined;
}

type Arrived = ReadonlyMap<string, ReadonlySet<number>>;

export function addUpMovedTwice(db: NodeSqliteDriver, arrived: Arrived, changed: Set<string>): void {
  const movements = arrived.get('stock_movements');
  const referenced = movements
    ? db
        .prepare<{ type: string; id: number }>(
          `SELECT DISTINCT reference_type AS type, reference_id AS id FROM stock_movements
           WHERE id IN (SELECT value FROM json_each(?)) AND reference_id IS NOT NULL`,
        )
        .all(JSON.stringify([...movements]))
    : [];
  for (const [type, { table, moves }] of Object.entries(DOCUMENTS)) {
    const ids = new Set(arrived.get(table));
    for (const found of referenced) if (found.type === type) ids.add(found.id);
    if (ids.size === 0) continue;
    for (const id of ids) for (const each of moves) shareOverLines(db, type, id, each);
    changed.add(table);
  }
}

type Line = { id: number; product_id: number; variant_id: number | null; stored: number | null };

/** The first line of some goods takes the difference, on every computer alike. */
function shareOverLines(db: NodeSqliteDriver, type: string, id: number, moves: Moves): void {
  const { lines, key, column, types, place, addLine } = moves;
  const moved = db
    .prepare<Omit<Line, 'id' | 'stored'> & { quantity: number }>(
      `SELECT product_id, variant_id, TOTAL(quantity) AS quantity FROM stock_movements
       WHERE reference_type = ? AND reference_id = ? AND movement_type IN (SELECT value FROM json_each(?))
         ${place ? `AND +warehouse_id = ${place}` : ''}
       GROUP BY product_id, variant_id`,
    )
    .all(type, id, JSON.stringify(types));
  const stored = db
    .prepare<Line>(
      `SELECT id, product_id, variant_id, ${column} AS stored FROM ${lines} WHERE ${key} = ? ORDER BY id`,
    )
    .all(id);
  const write = db.prepare(`UPDATE ${lines} SET ${column} = ? WHERE id = ?`);
  for (const goods of moved) {
    const own = stored.filter(
      (line) => line.product_id === goods.product_id && line.variant_id === goods.variant_id,
    );
    // A count's difference may be negative; everything else is counted without a sign.
    const total = type === 'stock_count' ? goods.quantity : Math.abs(goods.quantity);
    const missing = tidyQuantity(total - own.reduce((sum, line) => sum + (line.stored ?? 0), 0));
    const [first] = own;
    if (missing === 0) continue;
    if (first) write.run(tidyQuantity((first.stored ?? 0) + missing), first.id);
    else if (addLine) db.prepare(addLine).run(missing, goods.product_id, goods.variant_id, id);
  }
}
