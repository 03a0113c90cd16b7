/*
 * Closes a cash shift with the counted cash, or corrects the count of a closed one. The report
 * gives the expected amount, and the dialog works out the difference live from the typed count and
 * opening float. Saving goes through `closeShift`, whose approval dialog is drawn beside the form;
 * the shift that comes back, not the figures on the screen, decides the message and is passed to
 * `onDone`.
 */
import type { ShiftReport } from '../../../main/services/cash/records.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  FormDialog,
  MoneyField,
  Notice,
  TextareaField,
  type TypedAmount,
  useForm,
  useToast,
} from '../../kit/index.ts';
import { ForeignCash } from './ForeignCash.tsx';
import { ShiftBreakdown } from './ShiftBreakdown.tsx';
import { useCloseShift } from './useCloseShift.ts';
import './cash.css';

type Props = {
  /** Of the open shift, which may have been opened on a computer that is gone. */
  report: ShiftReport & { opened_here?: boolean };
  onClose: () => void;
  onDone?: (closed: ShiftReport) => void;
};

/** Also corrects the count of a shift that is closed already. */
export function CloseShiftDialog({ report, onClose, onDone }: Props) {
  const { t } = useT();
  const myId = useApp((app) => app.session?.id);
  const { id, user_id, cashier_name, status, note, opening_float } = report.shift;
  // For a closed shift the form starts with the stored note, and the notice about part payments is
  // left out.
  const corrects_count = status === 'closed';
  const toast = useToast();
  const { closeShift, approvalDialog } = useCloseShift();
  const form = useForm({
    initial: {
      actual_cash: null as TypedAmount,
      opening_float: opening_float as TypedAmount,
      note: (corrects_count && note) || '',
    },
    // Both amounts are sent as numbers, and a note of nothing but spaces is sent as null.
    save: ({ actual_cash, opening_float, note }) =>
      closeShift({
        opening_float: Number(opening_float),
        shift_id: id,
        corrects_count,
        actual_cash: Number(actual_cash),
        note: note.trim() || null,
      }),
    failed: t('sales.cash.close_dialog.failed'),
    onSaved(closed: ShiftReport) {
      // The stored difference, since a sale may have come in after the one on the screen was worked out.
      const { difference } = closed.shift;
      toast.push({
        title: t(corrects_count ? 'sales.cash.close_dialog.corrected' : 'sales.cash.close_dialog.closed'),
        level: difference ? 'warning' : 'success',
        body: difference
          ? t('sales.cash.close_dialog.difference_recorded', { amount: money(difference, { sign: true }) })
          : t('sales.cash.close_dialog.balanced'),
      });
      onDone?.(closed);
    },
    onClose,
  });

  // Counts as 0 until the answer is there, so the notice shows up once an amount above 0 is known.
  const partPayments = useQuery('carts.partPayments', { user_id }).data ?? 0;
  const counted = form.values.actual_cash;
  const typedFloat = form.values.opening_float;
  // How far the typed float is from the recorded one. While the field holds no number the recorded
  // float stands in, so the change is 0.
  const floatChange = (typeof typedFloat === 'number' ? typedFloat : opening_float) - opening_float;
  // A stored expected amount goes before the one worked out in the report, even when it is 0. A
  // higher float raises it by as much: with 500 expected and a float corrected from 100 to 120, it
  // becomes 520.
  const expected = (report.shift.expected_cash ?? report.expectedCash) + floatChange;
  // Above 0 the drawer holds too much, below 0 too little: 515 counted against 520 gives -5.
  // Without a typed number it is 0 and no message shows. The float field appears when this is not
  // 0, and stays while the float differs from the recorded one, so it does not vanish when a
  // corrected float makes the count match.
  const difference = typeof counted === 'number' ? counted - expected : 0;
  // Without its sign, because the words for over and short already tell the direction.
  const amount = money(Math.abs(difference));
  return (
    <>
      <FormDialog
        form={form}
        title={
          user_id === myId && report.opened_here !== false && !corrects_count
            ? t('sales.cash.close_dialog.title')
            : t('sales.cash.past_dialog.title', { id: String(id), cashier: cashier_name ?? '' })
        }
        saveLabel={t(corrects_count ? 'sales.cash.correct_count' : 'sales.cash.close_shift')}
        canSave={counted !== null}
      >
        {report.opened_here === false && <Notice>{t('sales.cash.close_dialog.elsewhere')}</Notice>}
        {partPayments > 0 && !corrects_count && (
          <Notice tone="warn">
            {t('sales.cash.close_dialog.part_payment', { amount: money(partPayments) })}
          </Notice>
        )}
        <div className="shift-expected">
          <span>{t('sales.cash.stat.expected')}</span>
          <strong className="num">{money(expected)}</strong>
          <small>
            {t('sales.cash.close_dialog.formula', {
              float: money(opening_float + floatChange),
              sales: money(report.cashSales),
              cash_in: money(report.cashIn),
              cash_out: money(report.cashOut),
              refunds: money(report.refunds),
            })}
          </small>
        </div>
        <ForeignCash report={report} counting />
        <div className="shift-count">
          <MoneyField
            {...form.field('actual_cash')}
            required
            autoFocus
            label={t('sales.cash.close_dialog.counted')}
          />
          <p role="status" data-tone={difference > 0 ? 'ok' : 'bad'}>
            {difference > 0 && t('sales.cash.close_dialog.over', { amount })}
            {difference < 0 && t('sales.cash.close_dialog.short', { amount })}
          </p>
        </div>
        {(difference !== 0 || typedFloat !== opening_float) && (
          <MoneyField
            {...form.field('opening_float')}
            required
            label={t('sales.cash.stat.opening_float')}
            hint={t('sales.cash.close_dialog.float_hint')}
          />
        )}
        <TextareaField
          {...form.field('note')}
          rows={2}
          label={t('sales.cash.close_dialog.note')}
          placeholder={t('sales.cash.close_dialog.note_placeholder')}
        />
        <ShiftBreakdown report={report} movements />
      </FormDialog>
      {approvalDialog}
    </>
  );
}
