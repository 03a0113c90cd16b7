import { addDays } from '../../../shared/days.ts';
import { useApp } from '../../core/app.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Notice } from '../../kit/index.ts';
import { useAllMethods } from '../tenders/index.ts';

/** A receipt has the day of the payment, and a bank statement a later one. Rent that is paid weekly is none of these. */
const DAYS_LATER = 6;

type Props = { kind: string; amount: number; paidOn: string };

/**
 * Says that an expense is recorded already. A receipt turns up twice in a heap, or once on paper and once on the bank statement,
 * and a cheque for the rent is written down on the Cheques page, too.
 */
export function SpentAlready({ kind, amount, paidOn }: Props) {
  const { t } = useT();
  const methods = useAllMethods();
  const seesExpenses = useApp((app) => app.moduleOn('expenses') && app.can('expense.view'));
  const seesCheques = useApp((app) => app.moduleOn('cheques') && app.can('cheque.view'));
  const isTyped = amount > 0 && paidOn !== '';
  const days = kind === 'cash' || !isTyped ? 0 : DAYS_LATER;
  const from = isTyped ? addDays(paidOn, -days) : '';
  const to = isTyped ? addDays(paidOn, days) : '';
  const expenses = useQuery(
    'expenses.list',
    { from, to, pageSize: 200 },
    { enabled: seesExpenses && isTyped },
  ).data?.rows;
  const cheques = useQuery(
    'cheques.list',
    { direction: 'issued', status: 'open' },
    { enabled: seesCheques && isTyped && kind === 'cheque' },
  ).data;

  const kindOf = (methodId: number | null) => methods.find(({ id }) => id === methodId)?.kind ?? 'cash';
  const recorded = [
    ...(expenses ?? [])
      .filter((expense) => kindOf(expense.payment_method_id) === kind)
      .map((expense) => ({
        amount: expense.amount,
        day: expense.expense_date,
        document: dotted(expense.reference_no, expense.category_name),
      })),
    ...(cheques ?? [])
      .filter(({ purpose }) => purpose === 'other')
      .map((cheque) => ({
        amount: cheque.amount,
        day: cheque.cheque_date ?? '',
        document: t('trades.cheques.cheque_n', { number: cheque.cheque_no }),
      })),
  ];
  const same = recorded.find((one) => one.amount === amount && one.day >= from && one.day <= to);
  if (!isTyped || !same) return null;
  return (
    <Notice tone="warn">
      {t('finance.expenses.recorded_already', {
        amount: money(amount),
        document: same.document,
        date: date(same.day),
      })}
    </Notice>
  );
}
