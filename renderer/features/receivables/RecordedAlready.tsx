import { addDays } from '../../../shared/days.ts';
import { useApp } from '../../core/app.ts';
import { today } from '../../core/dates.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Notice } from '../../kit/index.ts';
import { useSeesSuppliers } from '../quickCreate/index.ts';
import { useAllMethods } from '../tenders/index.ts';

/**
 * What comes or goes without anybody at the counter, and for how many days the same sum may be the same money. A cheque
 * may be banked long after it was taken.
 */
const DAYS = new Map([
  ['cheque', 60],
  ['bank', 6],
  ['mobile', 6],
]);

type Props = ({ customerId: number; supplierId?: never } | { supplierId: number; customerId?: never }) & {
  kind: string;
  /** What is handed over, as the cheque or the bank statement says it. */
  amount: number;
  reference: string;
  /** The day on which the money moved, as the bank statement has it; empty while it is typed. */
  paidOn?: string;
};

/**
 * One person enters a transfer or cheque when it comes or goes, and another who finds it on the bank statement, or enters it
 * on the Cheques page. Both would lower what the customer owes, or what the supplier is owed.
 */
export function RecordedAlready({ customerId, supplierId, kind, amount, reference, paidOn }: Props) {
  const { t } = useT();
  const methods = useAllMethods();
  const seesSuppliers = useSeesSuppliers();
  const seesPayments = useApp((app) => app.can('sale.view'));
  const seesCheques = useApp((app) => app.moduleOn('cheques') && app.can('cheque.view'));
  const days = DAYS.get(kind) ?? 0;
  const from = addDays(paidOn || today(), -days);
  const received = useQuery(
    'payments.list',
    { customerId, status: 'received', from, pageSize: 200 },
    { enabled: Boolean(customerId) && seesPayments && days > 0 },
  ).data?.rows;
  const paid = useQuery(
    'suppliers.get',
    { id: supplierId ?? 0 },
    { enabled: Boolean(supplierId) && seesSuppliers && days > 0 },
  ).data?.payments;
  const cheques = useQuery(
    'cheques.list',
    { direction: 'received', customer_id: customerId, status: 'open' },
    { enabled: Boolean(customerId) && seesCheques && kind === 'cheque' },
  ).data;

  const kindOf = (methodId: number | null) => methods.find(({ id }) => id === methodId)?.kind;
  const recorded = [
    ...(cheques ?? []).map(({ cheque_no, ...cheque }) => ({
      ...cheque,
      reference: cheque_no,
      document: t('trades.cheques.cheque_n', { number: cheque_no }),
    })),
    ...(received ?? [])
      .filter(({ payment_method_id }) => {
        const paidBy = kindOf(payment_method_id);
        // An order on the website may have been paid by transfer, too.
        return paidBy === kind || (paidBy === 'online' && kind === 'bank');
      })
      .map((payment) => ({ ...payment, document: payment.document_no ?? '' })),
    ...(paid ?? [])
      .filter(({ state, created_at }) => state !== 'voided' && created_at >= from)
      // A shop that takes no cheques at the till writes them without a payment method.
      .filter(({ state, payment_method_id }) => (state ?? kindOf(payment_method_id)) === kind)
      .map(({ amount, withholding, discount, ...payment }) => ({
        ...payment,
        amount: amount - withholding - discount,
        document: '',
      })),
  ];
  const same = recorded.find((one) => one.amount === amount && mayBeSame(one.reference, reference));
  if (!same) return null;
  const { document, created_at } = same;
  return (
    <Notice tone="warn">
      {t(supplierId ? 'purchasing.pay.recorded_already' : 'sales.payments.recorded_already', {
        amount: money(amount),
        document,
        date: date(created_at),
      })}
    </Notice>
  );
}

/** People write "77", "000077" or "Cheque 77", or nothing at all. */
export function mayBeSame(one: string | null, other: string): boolean {
  const [a, b] = [one ?? '', other].map((text) => text.replace(/\D/g, '').replace(/^0+/, ''));
  return !a || !b || a === b;
}
