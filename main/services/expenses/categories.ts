/*
 * Keeps the categories that expenses are booked under. A category is listed, archived or deleted,
 * and deleting only marks the row, so that a later use can bring it back. Whether one may be
 * deleted, or has to come back, is judged by the same count of uses. Names are matched without
 * regard to case across all rows, deleted ones included, so saving a known name finds the old row
 * instead of adding a twin.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { freeUuid, naturalUuid } from '../../db/identities.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { purgeRecord } from '../customFields/lifecycle.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { renameExpenseAccount } from './categoryAccounts.ts';
import type { ExpenseCategory, ExpenseCategoryUse } from './records.ts';

export function requireCategory(ctx: ServiceContext, id: number): ExpenseCategory {
  return requireRow(ctx, 'expense_categories', id, msg('errors.missing.expense_category'));
}

/**
 * Leaves out archived categories. payExpense looks here first and otherwise calls
 * saveExpenseCategory, so paying for a repair brings an archived repairs category back.
 */
export function listExpenseCategories(ctx: ServiceContext): ExpenseCategory[] {
  return ctx.db
    .prepare<ExpenseCategory>(
      'SELECT * FROM expense_categories WHERE is_active = 1 AND deleted_at IS NULL ORDER BY name COLLATE NOCASE',
    )
    .all();
}

/** What names each category, and what was spent on it. */
const USES = `uses (category_id, expenses, lines, requests, budgets, spent) AS (
  SELECT category_id, COUNT(*), 0, 0, 0,
    SUM(iif(deleted_at IS NULL AND id NOT IN (SELECT expense_id FROM expense_items), amount, 0))
    FROM expenses GROUP BY 1
  UNION ALL SELECT i.category_id, 0, COUNT(*), 0, 0, SUM(iif(e.deleted_at IS NULL, i.amount, 0))
    FROM expense_items i JOIN expenses e ON e.id = i.expense_id GROUP BY 1
  UNION ALL SELECT category_id, 0, 0, COUNT(*), 0, 0 FROM (
    SELECT category_id, id FROM expense_requisitions
    UNION SELECT category_id, requisition_id FROM expense_requisition_items) GROUP BY 1
  UNION ALL SELECT category_id, 0, 0, 0, COUNT(*), 0 FROM expense_budgets WHERE deleted_at IS NULL GROUP BY 1)`;

/** Every category, archived ones too, with what uses it. */
export function manageExpenseCategories(ctx: ServiceContext): ExpenseCategoryUse[] {
  // `uses` has up to four rows for a category, one for each source, with zeros in the columns of
  // the others. 3 expenses and 1 budget make two rows, which TOTAL folds into 3, 0, 0 and 1.
  // Deleted expenses still count as a use but add nothing to what was spent. An expense of 100
  // split into lines of 60 and 40 is spent through its lines alone, so it isn't counted twice.
  return ctx.db
    .prepare<Omit<ExpenseCategoryUse, 'in_use'> & { lines: number }>(
      `WITH ${USES}
       SELECT c.*, TOTAL(expenses) AS expenses, TOTAL(lines) AS lines, TOTAL(requests) AS requests,
         TOTAL(budgets) AS budgets, TOTAL(spent) AS spent
       FROM expense_categories c LEFT JOIN uses ON uses.category_id = c.id
       WHERE c.deleted_at IS NULL GROUP BY c.id ORDER BY c.name COLLATE NOCASE`,
    )
    .all()
    .map(({ lines, ...use }) => ({ ...use, in_use: use.expenses + lines + use.requests + use.budgets > 0 }));
}

/** A deleted category comes back archived where it was used on another computer, which hadn't heard of that. */
export function bringBackUsedCategories(ctx: ServiceContext, ids: readonly number[]): void {
  // The ids travel as one JSON text, so the statement needs a single placeholder however many
  // there are.
  const used = ctx.db
    .prepare<ExpenseCategory>(
      `WITH ${USES} SELECT * FROM expense_categories WHERE id IN (SELECT value FROM json_each(?))
         AND deleted_at IS NOT NULL AND id IN (SELECT category_id FROM uses)`,
    )
    .all(JSON.stringify(ids));
  for (const { id, name } of used) {
    // Archived, it stays out of the list for new expenses, while those already booked have their
    // category again.
    const fields = { is_active: false, deleted_at: null };
    updateRow(ctx, 'expense_categories', id, fields);
    audit(ctx, 'expense.category_saved', 'expense_category', id, null, { name, ...fields });
  }
}

/** Adding the name of an archived or deleted category brings that one back, with its ledger account. */
export function saveExpenseCategory(
  ctx: ServiceContext,
  input: ChannelData<'expenses.saveCategory'>,
): number {
  const name = input.name.trim();
  if (name === '') throw invalid(msg('errors.catalog.category_name_required'), { field: 'name' });
  return ctx.db.transaction(() => {
    // Leaves out the category being edited, so saving it under its own name, or with only the case
    // changed, is no clash.
    const namesake = findByName(ctx, name, input.id);
    let id: number;
    if (input.id) {
      const stored = requireCategory(ctx, input.id);
      id = stored.id;
      // The namesake may be archived or deleted: its name is still taken for a rename, though
      // adding it would bring it back.
      if (namesake) {
        const taken = msg('errors.expenses.there_already_category_called_input_name', { input_name: name });
        throw invalid(taken, { field: 'name' });
      }
      // An edit that doesn't send is_active makes the category active.
      const fields = { name, is_active: input.is_active !== false };
      audit(ctx, 'expense.category_saved', 'expense_category', id, null, fields);
      updateRow(ctx, 'expense_categories', id, fields);
      // The stored row was read before the update and so still carries the old name.
      renameExpenseAccount(ctx, stored, name);
    } else if (namesake) {
      id = namesake.id;
      // The row keeps its own spelling: adding 'fuel' where 'Fuel' exists gives the id of 'Fuel'.
      // If that one is active already, this is no error.
      updateRow(ctx, 'expense_categories', id, { is_active: 1, deleted_at: null });
    } else {
      // A renamed category keeps the uuid of its first name.
      const uuid = freeUuid(ctx.db, 'expense_categories', naturalUuid('expense_categories', { name }));
      id = insertRow(ctx, 'expense_categories', { name, is_active: 1, uuid });
    }
    // Only a fresh insert counts as creating; a category brought back doesn't.
    saveValuesForId(ctx, 'expense_categories', id, input.custom_fields, { creating: !input.id && !namesake });
    return id;
  });
}

/** Compared here, because SQLite ignores the case of ASCII letters only. */
function findByName(
  ctx: ServiceContext,
  name: string,
  exceptId?: number | null,
): ExpenseCategory | undefined {
  // IS NOT also works with null, where <> would match no row at all. The exact spelling sorts
  // first, so it wins over a name that differs only in case.
  return ctx.db
    .prepare<ExpenseCategory>('SELECT * FROM expense_categories WHERE id IS NOT ? ORDER BY name = ? DESC')
    .all(exceptId, name)
    .find((category) => category.name.toLowerCase() === name.toLowerCase());
}

export function deleteExpenseCategory(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const { name } = requireCategory(ctx, id);
    // Any use blocks the deletion, even by a deleted expense. Archiving remains possible.
    if (manageExpenseCategories(ctx).some((category) => category.id === id && category.in_use)) {
      throw invalid(msg('errors.expenses.c_name_been_used_so_archive', { c_name: name }));
    }
    purgeRecord(ctx, 'expense_categories', String(id));
    // Its record stays: another computer may spend on it before it hears of this.
    updateRow(ctx, 'expense_categories', id, { deleted_at: now() });
    audit(ctx, 'expense.category_deleted', 'expense_category', id, { name });
  });
}
