/*
 * Records a few sample expenses, paid in cash and dated back from the shop's own current day.
 * `cents` converts the amounts, which are in hundredths: 15,000 is 150.00.
 */
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound } from '../../errors.ts';
import { listExpenseCategories } from '../expenses/categories.ts';
import { saveExpense } from '../expenses/expenses.ts';
import { today } from '../settings/clock.ts';
import type { Cents } from './seeds/seedSet.ts';

const EXPENSES = [
  { category: 'Electricity', amount: 15_000, daysAgo: 0, description: 'Prepaid meter top-up' },
  { category: 'Transport', amount: 4500, daysAgo: 1, description: 'Delivery fuel' },
];

export function seedExpenses(ctx: ServiceContext, cashMethodId: number, cents: Cents): void {
  const categories = listExpenseCategories(ctx);
  for (const { category: name, amount, daysAgo, description } of EXPENSES) {
    // The names may differ in this shop, so the first category stands in for one that is not
    // found. Only a shop without categories makes the loading fail.
    const category = categories.find((known) => known.name === name) ?? categories[0];
    if (!category) throw notFound(msg('errors.missing.expense_category'));
    saveExpense(ctx, {
      category_id: category.id,
      amount: cents(amount),
      expense_date: addDays(today(ctx), -daysAgo),
      description,
      payment_method_id: cashMethodId,
    });
  }
}
