import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { listExpenseCategories, saveExpenseCategory } from '../expenses/categories.ts';
import { saveExpense } from '../expenses/expenses.ts';
import { today } from '../settings/clock.ts';

/** Two of the expense categories that every business starts with. */
export const REPAIRS = 'Repairs and Maintenance';
export const FUEL = 'Fuel';

/**
 * SQL for what a service, a repair or fuel has cost: its expense may have been corrected or deleted since. A repair that
 * is still open has no expense yet.
 */
export const paidCost = (row: string) => `COALESCE(
  (SELECT iif(deleted_at IS NULL, amount, 0) FROM expenses WHERE id = ${row}.expense_id), ${row}.cost)`;

export type Payment = Pick<
  ChannelData<'equipment.fuel'>,
  'paid_from' | 'branch_id' | 'drawer' | 'explains_shortage' | 'moved_by_hand'
>;
type Outlay = Payment & { category: string; amount: number; description: string };

/** Books an outlay as an expense and returns its id. Cash leaves an open drawer, unless people say otherwise. */
export function payExpense(
  ctx: ServiceContext,
  { category, amount, description, paid_from = 'bank', ...said }: Outlay,
): number {
  const kinds = paid_from === 'cash' ? `'cash'` : `'bank', 'card', 'mobile'`;
  const method = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM payment_methods WHERE kind IN (${kinds}) AND deleted_at IS NULL
       ORDER BY is_active DESC, kind <> 'bank', sort_order, id LIMIT 1`,
    )
    .get();
  const inUse = listExpenseCategories(ctx).find(({ name }) => name === category);
  return saveExpense(ctx, {
    category_id: inUse?.id ?? saveExpenseCategory(ctx, { name: category }),
    amount,
    description,
    expense_date: today(ctx),
    payment_method_id: method?.id,
    from_drawer: paid_from === 'cash' && said.drawer !== 'none',
    ...said,
  });
}
