import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { SYNC_TABLES } from '../../db/syncEntities.ts';
import { SYNCED_COLUMNS } from '../../db/syncedColumns.ts';
import type { TableName } from '../../db/tables.ts';
import { correctExpected } from '../cash/difference.ts';
import { shiftOpenedHere, sumsOfMovements } from '../cash/drawer.ts';
import { drawerFigures } from '../cash/report.ts';
import { setOffCredit } from '../customers/balance.ts';
import { addUpArrivedBatch, applyArrivedMovement } from '../inventory/movements.ts';
import { postStockValue } from '../inventory/stockValue.ts';
import { IS_UNSENT, isKept } from './madeSince.ts';
import type { Marks } from './marking.ts';
import { noteForSync } from './syncTraces.ts';

/**
 * Clears what is marked where some of the records stay, because they were made since the reset: works out anew what these add up
 * to, and sends again those that the other computers have cleared.
 */
export function clearAndRecalculate(ctx: ServiceContext, marks: Marks, clear: () => void): void {
  const { db } = ctx;
  const opening = valueUnknownElsewhere(db, marks);
  const drawers = idsOf(db, 'cash_shifts').flatMap((id) => shiftOpenedHere(ctx, id) ?? []);
  const expected = drawers.map((shift) => drawerFigures(ctx, shift).expectedCash);
  clear();
  postStockValue(ctx, { opening }, english('finance.memo.stock_after_reset'));
  if (marks.groups.has('stock')) addUpStock(db);
  for (const [place, { id }] of drawers.entries()) addUpDrawer(ctx, id, expected[place]!);
  // A table comes after those that it links to, so the last ones are worked out first: a sale before its customer.
  for (const table of Object.keys(SYNCED_COLUMNS).reverse())
    workOutSums(db, table as TableName, isKept(table));
  setOffCredit(db, idsOf(db, 'customers'));
  for (const table of SYNC_TABLES) noteForSync(db, table, `${table} WHERE ${isKept(table)}`);
}

const idsOf = (db: NodeSqliteDriver, table: TableName) =>
  db
    .prepare<{ id: number }>(`SELECT id FROM ${table} WHERE ${isKept(table)}`)
    .all()
    .map(({ id }) => id);

/** Works out anew what the records of a table hold of documents, as sync would at the next arrival. */
export function workOutSums(db: NodeSqliteDriver, table: TableName, which = 'TRUE'): void {
  const { sums, totals, only = 'TRUE' } = SYNCED_COLUMNS[table]!;
  const figures = Object.entries({ ...totals, ...sums }).map(([column, sql]) => `${column} = ${sql}`);
  if (figures.length > 0)
    db.exec(`UPDATE ${table} AS own SET ${figures.join(', ')} WHERE ${only} AND ${which}`);
}

/**
 * Whoever made the reset has posted what the stock was worth there. This is what Inventory lacks beside that: sales that had not
 * been sent have moved goods, and those that stay bring back what they had posted.
 */
function valueUnknownElsewhere(db: NodeSqliteDriver, { groups, since }: Marks): number {
  const isMarked = `e.rowid IN (SELECT rid FROM temp.zvl_reset_marked WHERE tbl = 'journal_entries')`;
  const stays = `e.rowid IN (SELECT rid FROM temp.zvl_reset_kept WHERE tbl = 'journal_entries')`;
  const value = groups.has('stock')
    ? `iif(${IS_UNSENT} AND NOT ${isMarked} AND NOT ${stays}, -1, 0)`
    : `iif(${IS_UNSENT}, ${isMarked}, -(${stays}))`;
  return db
    .prepare<{ value: number }>(
      `SELECT TOTAL((l.debit - l.credit) * ${value}) AS value FROM journal_entries e
       JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '1200' WHERE e.created_at <= ?`,
    )
    .get(since)!.value;
}

function addUpStock(db: NodeSqliteDriver): void {
  for (const movement of db.prepare(`SELECT * FROM stock_movements WHERE ${isKept('stock_movements')}`).all())
    applyArrivedMovement(db, movement);
  for (const id of idsOf(db, 'product_batches')) addUpArrivedBatch(db, id);
  db.exec(
    `INSERT INTO warehouse_bin_stock (bin_id, product_id, variant_id, quantity, updated_at)
     SELECT bin_id, product_id, COALESCE(variant_id, 0), ROUND(SUM(quantity), 6), MAX(created_at) FROM stock_movements
     WHERE bin_id IN (SELECT id FROM warehouse_bins) GROUP BY 1, 2, 3`,
  );
}

/** The drawer had cleared sales in it, and may have been counted with them. */
function addUpDrawer(ctx: ServiceContext, id: number, expected: number): void {
  updateRow(ctx, 'cash_shifts', id, sumsOfMovements(ctx, id));
  const shift = shiftOpenedHere(ctx, id)!;
  const more = drawerFigures(ctx, shift).expectedCash - expected;
  if (shift.status === 'closed' && more !== 0) correctExpected(ctx, shift, more);
}
