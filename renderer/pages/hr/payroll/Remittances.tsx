/*
 * Shows what payroll runs still owe to outside recipients, and records or removes the payments
 * made to them. Each debt belongs to one run and one kind, and that pair follows it from the table
 * into the payment dialog and on to the channel. Debts, deductions held and past payments come
 * from three separate queries, so each part can appear without waiting for the others. Recording
 * and removing both depend on the same permission; without it, the page is for reading only.
 */
import { Landmark, Trash2 } from 'lucide-react';
import type { PayrollRemittance, RemittanceDue } from '../../../../main/services/hr/pay/records.ts';
import type { PaidFrom } from '../../../../shared/hr/payroll/terms.ts';
import { useApp } from '../../../core/app.ts';
import { call, useOnce } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { date, dotted, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  IconButton,
  List,
  MoneyField,
  minorUnits,
  RecordLines,
  SelectField,
  Stack,
  TextField,
  TitledCard,
  type TypedAmount,
  useAttempt,
  useEditedRow,
  useForm,
} from '../../../kit/index.ts';
import { periodOf } from './labels.tsx';

/**
 * A run can owe several kinds, so its id alone would not tell the rows apart: two kinds under run
 * 12 give two keys that both begin with 12.
 */
const keyOf = ({ run_id, kind }: RemittanceDue) => `${run_id} ${kind}`;

export function Remittances() {
  const { t } = useT();
  const mayRemit = useApp((app) => app.can('payroll.remit'));
  // May hold settled debts as well; the table keeps only rows with something outstanding.
  const due = useQuery('payroll.remittancesDue');
  // Stays undefined until loaded, and the sentence about it shows only for an amount above 0.
  const held = useQuery('payroll.deductionsHeld').data;
  // Falls back to an empty list while loading, which leaves the whole card of past payments out.
  const payments = useQuery('payroll.remittances').data ?? [];
  // Uses the same key as the table, so the row being paid is matched by run and kind, not by its
  // place in the list.
  const [paying, setPaying] = useEditedRow(due.data, keyOf);
  // Needs only the kind, so it serves debts and recorded payments alike, and also works directly
  // as a column's cell.
  const owedTo = ({ kind }: Pick<RemittanceDue, 'kind'>) => t(`hr.remittance.${kind}`);
  const { attempt, busy } = useAttempt();
  // One text does two jobs: the label of the delete button and the title of the question asked
  // before removing. It names recipient, run and amount, because several payments can share the
  // first two.
  const removal = (payment: PayrollRemittance) =>
    t('common.lines.remove', { name: dotted(owedTo(payment), payment.run_no, money(payment.amount)) });
  // The spoken label adds recipient and run, as the visible one is the same on each row.
  const record = (item: RemittanceDue) => ({
    label: t('hr.payroll.record_payment'),
    ariaLabel: `${t('hr.payroll.record_payment')}: ${dotted(owedTo(item), item.run_no)}`,
    onClick: () => setPaying(item),
  });

  return (
    <Stack>
      <p className="muted">{t('hr.payroll.remittances_explained')}</p>
      <List
        label={t('hr.payroll.tab.remittances')}
        query={due}
        rows={due.data?.filter(({ outstanding }) => outstanding > 0)}
        rowKey={keyOf}
        rowActions={mayRemit ? (item) => [record(item)] : undefined}
        empty={{
          icon: Landmark,
          title: t('hr.payroll.nothing_owed'),
          message: t('hr.payroll.nothing_owed_message'),
        }}
        columns={[
          { title: t('hr.payroll.owed_to'), cell: owedTo },
          {
            title: t('hr.payroll.run'),
            field: 'period_to',
            // Shows the run number with its period, while the column's field is the end of the
            // period.
            cell: (item) => dotted(item.run_no, periodOf(item)),
            phone: 'bare',
          },
          { title: t('hr.payroll.owed'), field: 'owed', as: 'money' },
          {
            title: t('hr.payroll.outstanding'),
            field: 'outstanding',
            as: 'money',
            strong: true,
            phone: 'end',
          },
        ]}
      />
      {held && held.amount > 0 && (
        <p className="muted">{t('hr.payroll.deductions_held', { ...held, amount: money(held.amount) })}</p>
      )}
      {payments.length > 0 && (
        <TitledCard title={t('hr.payroll.paid_over')}>
          <RecordLines items={payments}>
            {(payment) => (
              <>
                <div>
                  {dotted(owedTo(payment), payment.run_no)}
                  <small>{dotted(date(payment.paid_on), payment.reference)}</small>
                </div>
                {mayRemit && (
                  <IconButton
                    icon={Trash2}
                    label={removal(payment)}
                    disabled={busy}
                    onClick={() =>
                      attempt(() => call('payroll.removeRemittance', { id: payment.id }), {
                        ask: { title: removal(payment) },
                        failed: t('common.state.did_not_work'),
                      })
                    }
                  />
                )}
                <span className="num">{money(payment.amount)}</span>
              </>
            )}
          </RecordLines>
        </TitledCard>
      )}
      {paying && <PaymentDialog due={paying} onClose={() => setPaying(null)} />}
    </Stack>
  );
}

/**
 * Starts with the full outstanding amount, which can be lowered to record a part payment. The run
 * and kind are not fields; they come from the row that was opened.
 */
function PaymentDialog({ due, onClose }: { due: RemittanceDue; onClose: () => void }) {
  const { t } = useT();
  // The dialog is unmounted on closing, so the next payment starts from a new useOnce.
  const once = useOnce();
  const form = useForm({
    initial: {
      amount: due.outstanding as TypedAmount,
      paid_on: today(),
      paid_from: 'bank' as PaidFrom,
      reference: '',
    },
    bookedSoFar: due.outstanding,
    // Zero and negative amounts are refused. For a valid amount the entry is false, meaning no
    // error.
    check: ({ amount }) => ({ amount: minorUnits(amount) <= 0 && t('errors.atelier.enter_amount') }),
    // Two sums are sent. With 5000 outstanding and 2000 typed, both in minor units, amount is 2000
    // while booked_so_far stays 5000, the figure the dialog was given and not what is left
    // afterwards.
    save: ({ amount, ...payment }) =>
      once('payroll.remit', {
        ...payment,
        run_id: due.run_id,
        kind: due.kind,
        amount: minorUnits(amount),
        booked_so_far: due.outstanding,
      }),
    done: t('hr.payroll.remitted'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      title={dotted(t(`hr.remittance.${due.kind}`), due.run_no)}
      saveLabel={t('hr.payroll.record_payment')}
    >
      <FormGrid>
        <MoneyField {...form.field('amount')} label={t('hr.field.amount')} required autoFocus />
        <DateField
          {...form.field('paid_on')}
          happened
          max={today()}
          label={t('hr.payroll.paid_on')}
          required
        />
        <SelectField
          {...form.field('paid_from')}
          label={t('hr.payroll.paid_from')}
          hint={form.values.paid_from === 'cash' ? t('hr.payroll.from_cash_hint') : undefined}
          options={[
            { value: 'bank', label: t('hr.payroll.from_bank') },
            { value: 'cash', label: t('hr.payroll.from_cash') },
          ]}
        />
        <TextField
          {...form.field('reference')}
          label={t('hr.payroll.reference')}
          hint={t('hr.payroll.reference_hint')}
          maxLength={120}
        />
      </FormGrid>
    </FormDialog>
  );
}
