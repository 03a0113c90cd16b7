import { msg } from '../../shared/i18n/descriptor.ts';
import { requireRow, updateRow } from '../db/rows.ts';
import { invalid } from '../errors.ts';
import { sumOf } from '../services/sales/tenders.ts';
import { depositBill, ensureServiceProduct, serviceLine } from '../services/tradeWork/billing.ts';
import { registerTradeProvider } from '../services/tradeWork/providers.ts';
import { addRow } from './addRow.ts';
import type { Shop } from './shop.ts';
import { billedLines, type Line } from './till.ts';

/**
 * The smallest trade that takes deposits, for testing the till's side apart from any real trade's rules. It replaces
 * the provider of repair jobs for the whole process, so only a `*.isolated.test.ts` may use it.
 */
export function plainTradeOf(shop: Shop) {
  const kind = 'repair_job';
  const jobOf = (id: number) => requireRow(shop, 'repair_jobs', id, 'No such job');
  const withDeposit = (id: number, amount: number) => {
    const { deposit, total } = jobOf(id);
    return { deposit: deposit + amount, balance_due: total - deposit - amount };
  };

  registerTradeProvider({
    kind,
    module: 'pos',
    saleSource: 'repair',
    open: () => [],
    bill(ctx, id, part, { amount }) {
      const { job_no: ref, customer_id, total, estimate: agreed, deposit, sale_id } = jobOf(id);
      if (sale_id) throw invalid(msg('errors.trade.part_not_offered'));
      const work = { ref, title: ref, customer_id, customer_name: null };
      const product = ensureServiceProduct(ctx, 'Labour', 'REPAIR-LABOUR');
      if (part === 'deposit') return depositBill({ ...work, kind, id }, product, amount, total - deposit);
      const source = { kind, id, part } as const;
      const lines = [serviceLine(product, `job-${id}`, 'Labour', 2, (total + agreed) / 2, { source })];
      return {
        ...work,
        source,
        lines,
        prior_discount: agreed,
        deposit_credit: deposit,
        due: total - deposit,
        owing_after: 0,
      };
    },
    settle(ctx, id, part, { amount, sale_id }) {
      const sold = { status: 'collected', balance_due: 0, sale_id };
      updateRow(ctx, 'repair_jobs', id, part === 'deposit' ? withDeposit(id, amount) : sold);
    },
    reverse(ctx, id, part, { amount, paid_back }) {
      const { job_no: ref, sale_id } = jobOf(id);
      if (part === 'deposit' && sale_id) throw invalid(msg('errors.trade.deposit_already_used', { ref }));
      const open = withDeposit(id, part === 'deposit' ? -amount : -sumOf(paid_back));
      updateRow(ctx, 'repair_jobs', id, { ...open, status: 'received', sale_id: null });
    },
  });

  return {
    jobOf,
    /** A job that is billed as two units, which come to its total after the agreed discount. */
    addJob: (customer_id: number, total: number, agreed = 0) =>
      addRow(shop.db, 'repair_jobs', {
        customer_id,
        total,
        labour_charge: total,
        balance_due: total,
        estimate: agreed,
      }),
    /** The cart lines of a deposit of this amount or, without one, of the balance. */
    async lines(id: number, deposit?: number): Promise<Line[]> {
      const part = deposit ? 'deposit' : 'balance';
      return billedLines(await shop.call('tradeWork.bill', { kind, id, part, amount: deposit }));
    },
  };
}
