/*
 * Sets monthly spending limits per expense category and compares them with what was spent. The
 * comparison is computed from the stored budgets and expenses at each call, so a changed budget or
 * expense shows at the next read. Writing a budget touches one category and month, in one
 * transaction with its audit entry.
 */
import { isMonth } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { freeUuid, identityUuid } from '../../db/identities.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { requireCategory } from '../expenses/categories.ts';
import type { BudgetRow } from './records.ts';

/** Every active category. A split expense counts wholly under its own category. */
export function budgetVsActual(ctx: ServiceContext, month: string): BudgetRow[] {
  if (!isMonth(month)) throw invalid(msg('errors.finance.choose_month'));
  // A removed budget reads as 0. Dates compare as text, so '2026-02-31' closes February without
  // its length being worked out. Spending 150 of 200 leaves 50 and gives 75 percent; without a
  // budget the percentage is null, which also avoids dividing by zero.
  return ctx.db
    .prepare<Omit<BudgetRow, 'remaining' | 'used_percent'>>(
      `SELECT c.id AS category_id, c.name, COALESCE(b.amount, 0) AS budget, COALESCE(spent.amount, 0) AS actual
       FROM expense_categories c
       LEFT JOIN expense_budgets b ON b.category_id = c.id AND b.month = ? AND b.deleted_at IS NULL
       LEFT JOIN (
         SELECT category_id, TOTAL(amount) AS amount FROM expenses
         WHERE deleted_at IS NULL AND expense_date BETWEEN ? AND ? GROUP BY 1
       ) spent ON spent.category_id = c.id
       WHERE c.is_active = 1 AND c.deleted_at IS NULL ORDER BY c.name COLLATE NOCASE`,
    )
    .all(month, `${month}-01`, `${month}-31`)
    .map((row) => ({
      ...row,
      remaining: row.budget - row.actual,
      used_percent: row.budget > 0 ? roundHalfUp((row.actual * 100) / row.budget) : null,
    }));
}

/** An amount of 0 removes the budget. */
export function setBudget(ctx: ServiceContext, input: ChannelData<'finance.setBudget'>): void {
  requireUser(ctx);
  const { category_id, month } = input;
  if (!isMonth(month)) throw invalid(msg('errors.finance.budget_month_like_2026_09'));
  const amount = roundHalfUp(input.amount);
  if (amount < 0) throw invalid(msg('errors.finance.budget_cannot_negative'));

  ctx.db.transaction(() => {
    const category = requireCategory(ctx, category_id);
    // Removed budgets are found too, so setting one again revives its row instead of adding a
    // second for that month.
    const stored = ctx.db
      .prepare<{ id: number }>('SELECT id FROM expense_budgets WHERE category_id = ? AND month = ?')
      .get(category_id, month);
    // With 0 and nothing stored, no branch runs, but the audit entry is still written.
    if (stored && amount === 0) {
      updateRow(ctx, 'expense_budgets', stored.id, { deleted_at: now() });
    } else if (stored) {
      updateRow(ctx, 'expense_budgets', stored.id, { amount, deleted_at: null });
    } else if (amount > 0) {
      // Built from the category's uuid and the month, not from the local category_id.
      const uuid = freeUuid(
        ctx.db,
        'expense_budgets',
        identityUuid('expense_budgets', [category.uuid, month]),
      );
      insertRow(ctx, 'expense_budgets', { category_id, month, amount, uuid });
    }
    audit(ctx, 'finance.budget_set', 'expense_category', category_id, null, input);
  });
}
