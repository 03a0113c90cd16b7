import type { Shop } from '../shop.ts';
import { tillOf } from '../till.ts';
import { BANK } from './moneyActions.ts';

/** What the bookkeeper does on the last evening: depreciation, payroll taxes, and both bank accounts to the last cent. */
export async function closeMonth(shop: Shop, day: string): Promise<void> {
  await shop.call('finance.depreciate', { month: day.slice(0, 7) });
  const due = (await shop.call('payroll.remittancesDue')).filter(({ outstanding }) => outstanding > 0);
  for (const { run_id, kind, outstanding } of due)
    await shop.call('payroll.remit', { run_id, kind, amount: outstanding, paid_on: day });

  for (const account_code of ['1010', BANK]) {
    const { lines } = await shop.call('finance.unreconciled', { account_code });
    if (lines.length === 0) continue;
    await shop.call('finance.reconcile', {
      account_code,
      line_ids: lines.map(({ id }) => id),
      statement_date: day,
      statement_balance: tillOf(shop).ledger()[account_code] ?? 0,
    });
  }
}
