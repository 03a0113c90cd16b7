/*
 * Renders a card with a form for recording an adjustment to a worker's pay and a list of those
 * already recorded. The runs decide the next period, which in turn decides the warnings asked for,
 * the period offered for settlement and the one passed to `PaidDifferences`. The chosen kind
 * decides which fields show, and `save` clears some values that belong to another kind. From the
 * list, a row with something outstanding opens the repayment dialog, and some rows can be removed
 * after a question.
 */
import { Trash2, Undo2 } from 'lucide-react';
import type { PayrollAdjustment } from '../../../main/services/hr/pay/records.ts';
import { ownShares } from '../../../shared/hr/payroll/tax.ts';
import type { AdjustmentKind, PaidFrom } from '../../../shared/hr/payroll/terms.ts';
import { call, useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  DateField,
  Form,
  FormGrid,
  IconButton,
  MoneyField,
  minorUnits,
  RecordLines,
  Row,
  SaveButton,
  SelectField,
  TextField,
  TitledCard,
  type TypedAmount,
  useAttempt,
  useEditedRow,
  useForm,
} from '../../kit/index.ts';
import { useCashPlace } from '../cash/index.ts';
import { nextPeriod } from './nextPeriod.ts';
import { PaidDifferences } from './PaidDifferences.tsx';
import { RepaymentDialog } from './RepaymentDialog.tsx';

/**
 * How many rows from the top of the list show in any case. Those further down show only while
 * something is outstanding: the 31st row is hidden at 0 and stays at 500, so that an open debt can
 * still be repaid from here.
 */
const SHOWN = 30;
/** A difference is asked for during two months, in which a shop may pay weekly. */
const CORRECTABLE_RUNS = 12;

/**
 * True for the kinds that hand over no money when they are recorded. They need no cash place,
 * source or payment date, but may correct an earlier run. Advances and loans are the reverse.
 */
const isSettledLater = (kind: AdjustmentKind) => kind === 'bonus' || kind === 'deduction';

/** Advances, loans, deductions and bonuses, which the next payroll runs settle. */
export function Adjustments() {
  const { t } = useT();
  const workers = useQuery('workforce.workers', { leavers: true }).data ?? [];
  const adjustments = useQuery('workforce.adjustments', {}).data ?? [];
  const runs = useQuery('payroll.runs').data;
  const period = nextPeriod(runs);
  // Waits for the runs, because the period is worked out from them and would otherwise be asked
  // for too early. The previous warnings stay on screen while a changed period loads.
  const warnings = useQuery('payroll.warnings', period, { enabled: runs !== null, keepPrevious: true }).data;
  const [repaid, setRepaid] = useEditedRow(adjustments);
  // Serves the removals in the list; the form has its own saving state. `busy` disables the remove
  // button of every row, not just the one pressed.
  const { attempt, busy } = useAttempt();
  const once = useOnce();
  const form = useForm({
    // A `user_id` of 0 is the "who" placeholder, and null in `amount` or `corrected` means not
    // filled in yet. `canRecord` tests for exactly these values, so a changed starting value must
    // be changed there too.
    initial: () => ({
      user_id: 0,
      kind: 'advance' as AdjustmentKind,
      amount: null as TypedAmount,
      installment: null as TypedAmount,
      paid_from: 'cash' as PaidFrom,
      paid_on: today(),
      reason: '',
      corrects_run_id: null as number | null,
      corrected: null as 'days' | 'extra' | null,
      settled: 'next' as 'next' | 'later',
      place: null as string | null,
    }),
    // Hidden fields keep their values, so the kind is checked again here. With run 12 chosen for a
    // bonus and the kind then changed to an advance, `corrects_run_id` goes out as null. `place`
    // is taken out of the fields because `said` carries the answer about the cash; being spread
    // last, it wins over a field of the same name.
    save: ({ amount, installment, reason, corrects_run_id, corrected, settled, paid_on, place, ...fields }) =>
      once('workforce.addAdjustment', {
        ...fields,
        amount: minorUnits(amount),
        installment: fields.kind === 'loan' ? minorUnits(installment) : null,
        reason: reason || null,
        corrects_run_id: isSettledLater(fields.kind) ? corrects_run_id : null,
        is_extra: corrected === 'extra',
        settled_by: settled === 'next' ? period.to : undefined,
        paid_on: paid_on || null,
        ...said,
      }),
    done: t('fashion.production.recorded'),
    failed: t('fashion.atelier.record_failed'),
    // The choices stay for the next entry. Without an amount, a second press records nothing.
    onSaved() {
      const { user_id, kind, paid_from } = form.values;
      // The order matters: a reset after `set` would wipe the three choices just put back. The
      // other fields, such as the reason and the corrected run, start afresh.
      form.reset();
      form.set({ user_id, kind, paid_from });
    },
    untracked: ['user_id', 'kind', 'paid_from'],
  });
  const { user_id, kind, amount, paid_from, corrects_run_id, corrected } = form.values;
  // Has to follow `useForm`, whose field and values it takes. `save` can still use `said`, since
  // it reads it only when called, after this line has run. Bank payments and kinds settled later
  // leave it disabled.
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    enabled: !isSettledLater(kind) && paid_from === 'cash',
    amount: minorUnits(amount),
  });
  // The run alone is not enough: its id stays in the form after a change to an advance or loan,
  // where the field is hidden.
  const corrects = isSettledLater(kind) && corrects_run_id !== null;
  // Most businesses pay a month when it is over, and think of its bonuses then. Until then, people ask for an advance on it.
  const isOver = kind !== 'loan' && period.to < today();
  // A person and an amount are needed, and for a correction also what is corrected. A bonus of 500
  // for user 7 can be recorded as it is; once a run is chosen, it has to wait until "days" or
  // "extra" is picked.
  const canRecord = user_id > 0 && amount !== null && (!corrects || corrected !== null);
  // Names both the button and the question it asks. `kind` here is that of the row and hides the
  // form's.
  const removal = ({ kind, full_name }: PayrollAdjustment) =>
    t('common.lines.remove', { name: dotted(t(`fashion.adjustment.${kind}`), full_name) });

  // The choice of settlement shows only when `isOver` holds: a period ending today does not count
  // as over, one that ended yesterday does. In the list, a bonus can be removed until a payroll
  // run has it, and a deduction as long as something of it is outstanding. Advances and loans have
  // no remove button, only repayment while they are open. The figure at the end of a row is the
  // amount less `ownShares`.
  return (
    <TitledCard title={t('fashion.workers.adjustments')}>
      <PaidDifferences {...period} differences={warnings?.changed_since_paid ?? []} />
      <Form form={form} canSave={canRecord}>
        <FormGrid>
          <SelectField
            {...form.field('user_id')}
            required
            label={t('fashion.workers.who')}
            options={[
              { value: 0, label: t('fashion.workers.who_placeholder') },
              ...workers.map(({ user_id, full_name }) => ({ value: user_id, label: full_name })),
            ]}
          />
          <SelectField
            {...form.field('kind')}
            label={t('fashion.atelier.kind')}
            options={[
              { value: 'advance', label: t('fashion.workers.advance_option') },
              { value: 'loan', label: t('fashion.workers.loan_option') },
              { value: 'deduction', label: t('fashion.workers.deduction_option') },
              { value: 'bonus', label: t('fashion.workers.bonus') },
            ]}
          />
          <MoneyField {...form.field('amount')} required label={t('fashion.tender.amount')} />
          {kind === 'loan' && (
            <MoneyField {...form.field('installment')} required label={t('fashion.workers.each_payroll')} />
          )}
          {(kind === 'advance' || kind === 'loan') && (
            <SelectField
              {...form.field('paid_from')}
              label={t('fashion.workers.paid_from')}
              options={[
                { value: 'cash', label: t('finance.expenses.cash') },
                { value: 'bank', label: t('fashion.workers.from_bank') },
              ]}
            />
          )}
          {placeField}
          {!isSettledLater(kind) && (paid_from === 'bank' || said.drawer === 'none') && (
            <DateField
              {...form.field('paid_on')}
              happened
              max={today()}
              label={t('hr.payroll.paid_on')}
              required
            />
          )}
          {isSettledLater(kind) && (
            <SelectField
              {...form.field('corrects_run_id')}
              label={t('fashion.workers.corrects')}
              options={[
                { value: null, label: '—' },
                ...(runs ?? []).slice(0, CORRECTABLE_RUNS).map((run) => ({
                  value: run.id,
                  label: dotted(run.run_no, `${date(run.period_from)} – ${date(run.period_to)}`),
                })),
              ]}
            />
          )}
          {isOver && (
            <SelectField
              {...form.field('settled')}
              label={t('fashion.workers.settled_by')}
              options={[
                { value: 'next', label: `${date(period.from)} – ${date(period.to)}` },
                { value: 'later', label: t('fashion.workers.settled_later') },
              ]}
            />
          )}
          {corrects && (
            <SelectField
              {...form.field('corrected')}
              required
              label={t('fashion.workers.corrected')}
              options={[
                { value: null, label: '—' },
                { value: 'days', label: t('fashion.workers.corrected_days') },
                { value: 'extra', label: t('fashion.workers.corrected_extra') },
              ]}
            />
          )}
          <TextField {...form.field('reason')} maxLength={300} label={t('fashion.atelier.why')} />
        </FormGrid>
        {isSettledLater(kind) && !isOver && <p className="muted">{t('fashion.workers.adjustment_note')}</p>}
        <Row>
          <SaveButton form={form} disabled={!canRecord}>
            {t('fashion.atelier.record')}
          </SaveButton>
        </Row>
      </Form>
      <RecordLines items={adjustments.filter((item, place) => place < SHOWN || item.outstanding > 0)}>
        {(item) => (
          <>
            <div>
              {item.full_name}
              <small>
                {dotted(
                  date(item.entry_date),
                  t(`fashion.adjustment.${item.kind}`),
                  item.reason,
                  item.outstanding > 0 && t('fashion.dash.owed', { amount: money(item.outstanding) }),
                )}
              </small>
            </div>
            {item.outstanding > 0 && (
              <IconButton
                icon={Undo2}
                label={t('fashion.workers.repayment_from', { name: item.full_name })}
                onClick={() => setRepaid(item)}
              />
            )}
            {(item.kind === 'bonus'
              ? !item.payroll_run_id
              : item.kind === 'deduction' && item.outstanding > 0) && (
              <IconButton
                icon={Trash2}
                label={removal(item)}
                disabled={busy}
                onClick={() =>
                  attempt(() => call('workforce.removeAdjustment', { id: item.id }), {
                    ask: { title: removal(item) },
                    failed: t('common.state.did_not_work'),
                  })
                }
              />
            )}
            <span className="num">{money(item.amount - ownShares(item))}</span>
          </>
        )}
      </RecordLines>
      {repaid && <RepaymentDialog loan={repaid} onClose={() => setRepaid(null)} />}
    </TitledCard>
  );
}
