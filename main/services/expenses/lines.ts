/*
 * Checks and prices the lines of a spending record, replaces them in their table, and reads them
 * back for a batch of records. priceLines writes nothing: writeLines stores such lines, and the
 * total is for the caller. Writing and reading both look up in PARENT_COLUMN which column holds
 * the record's id.
 */
import { lineAmount } from '../../../shared/expenses/lines.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { requireCategory } from './categories.ts';
import type { PricedLine, SpendingLine } from './records.ts';

/** The priced lines of expenses and requisitions. They sync inside their record. */

const PARENT_COLUMN = { expense_items: 'expense_id', expense_requisition_items: 'requisition_id' } as const;

type LineTable = keyof typeof PARENT_COLUMN;

export function priceLines(
  ctx: ServiceContext,
  items: ChannelData<'requisitions.save'>['items'],
): { lines: PricedLine[]; total: number } {
  const lines = items.map(({ category_id, description, quantity: given, unit_amount }) => {
    // A missing quantity counts as 1, but a given 0 stays and is refused below.
    const quantity = tidyQuantity(given ?? 1);
    if (!(quantity > 0)) throw invalid(msg('errors.requisitions.each_line_needs_quantity_greater_than'));
    // Tested before rounding, so even a fraction below zero is refused.
    if (unit_amount < 0) throw invalid(msg('errors.requisitions.line_cannot_negative_amount'));
    requireCategory(ctx, category_id);
    // The amount is worked out from the rounded price, the one that is kept, so it agrees with the
    // line's own columns.
    const line = {
      category_id,
      description: description || null,
      quantity,
      unit_amount: roundHalfUp(unit_amount),
    };
    return { ...line, amount: lineAmount(line) };
  });
  const total = lines.reduce((sum, line) => sum + line.amount, 0);
  // A total of exactly LARGEST_AMOUNT still passes, and no items give 0.
  if (total > LARGEST_AMOUNT) throw invalid(msg('errors.expenses.amount_too_large'));
  return { lines, total };
}

/** In place of those that the record has. */
export function writeLines(
  ctx: ServiceContext,
  table: LineTable,
  id: number,
  lines: readonly PricedLine[],
): void {
  const parent = PARENT_COLUMN[table];
  ctx.db.prepare(`DELETE FROM ${table} WHERE ${parent} = ?`).run(id);
  // Positions count from 0, so three lines get 0, 1 and 2, the order in which withLines returns
  // them.
  for (const [sort_order, line] of lines.entries()) {
    insertRow(ctx, table, { ...line, [parent]: id, sort_order }, false);
  }
}

/** Gives each record its lines, read with one query. */
export function withLines<Row extends { id: number }>(
  ctx: ServiceContext,
  table: LineTable,
  records: readonly Row[],
): (Row & { items: SpendingLine[] })[] {
  const parent = PARENT_COLUMN[table];
  // The ids travel as one JSON array, so a single parameter serves any number of records.
  const lines = ctx.db
    .prepare<SpendingLine & Record<typeof parent, number>>(
      `SELECT l.*, c.name AS category_name FROM ${table} l JOIN expense_categories c ON c.id = l.category_id
       WHERE l.${parent} IN (SELECT value FROM json_each(?)) ORDER BY l.sort_order, l.id`,
    )
    .all(JSON.stringify(records.map(({ id }) => id)));
  const byRecord = Map.groupBy(lines, (line) => line[parent]);
  // Records keep their order, and one without lines gets an empty list.
  return records.map((record) => ({ ...record, items: byRecord.get(record.id) ?? [] }));
}
