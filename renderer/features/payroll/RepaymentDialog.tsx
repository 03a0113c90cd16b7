/*
 * Records money that comes back from an advance or a loan, or sets the instalment that payrolls
 * take back. One form serves both: the choice in `into` decides which call saves it, which sum is
 * offered and whether a place or a day is asked for. The cash place hook reads the form's values,
 * and what it says is sent with the repayment.
 */
import type { PayrollAdjustment } from '../../../main/services/hr/pay/records.ts';
import type { PaidFrom } from '../../../shared/hr/payroll/terms.ts';
import { call, useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import {
  DateField,
  FormDialog,
  MoneyField,
  minorUnits,
  SelectField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { useCashPlace } from '../cash/index.ts';

/** What comes back of an advance or a loan outside payroll, or how much each payroll takes back from now on. */
export function RepaymentDialog({ loan, onClose }: { loan: PayrollAdjustment; onClose: () => void }) {
  const { t } = useT();
  const once = useOnce();
  const { id, outstanding, repayable } = loan;
  // The sum offered for each choice. The amount follows the choice until someone types another:
  // with 500 outstanding and 300 repayable, going from cash to pay turns 300 into 500, but a typed
  // 120 stays 120.
  const owed = (into: PaidFrom | 'pay') => (into === 'pay' ? outstanding : repayable);
  const form = useForm({
    initial: {
      amount: repayable as TypedAmount,
      into: 'cash' as PaidFrom | 'pay',
      paid_on: today(),
      place: null as string | null,
    },
    bookedSoFar: outstanding,
    // `said` is declared further down, which works because saving runs after the render has
    // finished and the constant is set. `booked_so_far` sends along the outstanding sum that the
    // dialog was showing.
    save: ({ amount, into, paid_on }): Promise<unknown> =>
      into === 'pay'
        ? call('workforce.setInstallment', { id, installment: minorUnits(amount) })
        : once('workforce.recordRepayment', {
            id,
            amount: minorUnits(amount),
            paid_into: into,
            paid_on: paid_on || null,
            ...said,
            booked_so_far: outstanding,
          }),
    done: t('fashion.production.recorded'),
    onClose,
  });
  const { amount, into } = form.values;
  // The place matters for cash alone, so the hook is switched off for the bank and for pay.
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    enabled: into === 'cash',
    amount: minorUnits(amount),
    cameIn: true,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.workers.repayment_from', { name: loan.full_name })}
      description={t('fashion.workers.repayment_note')}
      saveLabel={t('fashion.atelier.record')}
    >
      <MoneyField
        {...form.field('amount')}
        required
        autoFocus
        label={t('fashion.tender.amount')}
        hint={
          owed(into) < outstanding
            ? t('fashion.workers.repayment_shares', { amount: money(outstanding - repayable) })
            : undefined
        }
      />
      <SelectField
        {...form.field('into')}
        onChange={(next) => form.set({ into: next, amount: amount === owed(into) ? owed(next) : amount })}
        label={t('fashion.workers.comes_back')}
        options={[
          { value: 'cash', label: t('finance.expenses.cash') },
          { value: 'bank', label: t('fashion.workers.from_bank') },
          { value: 'pay', label: t('fashion.workers.from_each_pay') },
        ]}
      />
      {placeField}
      {(into === 'bank' || said.drawer === 'none') && (
        <DateField
          {...form.field('paid_on')}
          happened
          max={today()}
          label={t('hr.payroll.paid_on')}
          required
        />
      )}
    </FormDialog>
  );
}
