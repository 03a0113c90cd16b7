import { addDays } from '../../../shared/days.ts';
import { useApp } from '../../core/app.ts';
import { today } from '../../core/dates.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Notice } from '../../kit/index.ts';

/**
 * What arrives without anybody at the counter, and for how many days the same sum may be the same money. A cheque may be
 * banked long after it was taken.
 */
const DAYS = new Map([
  ['cheque', 60],
  ['bank', 6],
  ['mobile', 6],
]);

type Props = { customerId: number; kind: string; amount: number; reference: string };

/**
 * One person enters a transfer or cheque when it comes, and another who finds it on the bank statement, or banks it on the
 * Cheques page. Both would lower what the customer owes.
 */
export function RecordedAlready({ customerId, kind, amount, reference }: Props) {
  const { t } = useT();
  const methods = useApp((app) => app.payment_methods) ?? [];
  const seesPayments = useApp((app) => app.can('sale.view'));
  const seesCheques = useApp((app) => app.moduleOn('cheques') && app.can('cheque.view'));
  const days = DAYS.get(kind) ?? 0;
  const payments = useQuery(
    'payments.list',
    { customerId, status: 'received', from: addDays(today(), -days), pageSize: 200 },
    { enabled: seesPayments && days > 0 },
  ).data?.rows;
  const cheques = useQuery(
    'cheques.list',
    { direction: 'received', customer_id: customerId, status: 'open' },
    { enabled: seesCheques && kind === 'cheque' },
  ).data;

  const recorded = [
    ...(cheques ?? []).map(({ cheque_no, ...cheque }) => ({
      ...cheque,
      reference: cheque_no,
      document: t('trades.cheques.cheque_n', { number: cheque_no }),
    })),
    ...(payments ?? [])
      .filter((payment) => methods.find(({ id }) => id === payment.payment_method_id)?.kind === kind)
      .map((payment) => ({ ...payment, document: payment.document_no ?? '' })),
  ];
  const same = recorded.find((one) => one.amount === amount && mayBeSame(one.reference, reference));
  if (!same) return null;
  const { document, created_at } = same;
  return (
    <Notice tone="warn">
      {t('sales.payments.recorded_already', { amount: money(amount), document, date: date(created_at) })}
    </Notice>
  );
}

/** People write "77", "000077" or "Cheque 77", or nothing at all. */
function mayBeSame(one: string | null, other: string): boolean {
  const [a, b] = [one ?? '', other].map((text) => text.replace(/\D/g, '').replace(/^0+/, ''));
  return !a || !b || a === b;
}
