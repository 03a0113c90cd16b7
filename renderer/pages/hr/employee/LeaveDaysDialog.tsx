/*
 * Asks for a kind of leave, a number of days and a reason, and sends them as an adjustment for one
 * person. The days may be anything from -366 to 366, and stay typed text in the form until they
 * are read as a number on saving.
 */
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { useOnce } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { FormDialog, NumberField, optionsOf, SelectField, TextField, useForm } from '../../../kit/index.ts';

/** Days that somebody has beside those of the year, such as what was left of the last one. */
export function LeaveDaysDialog({ userId, onClose }: { userId: number; onClose: () => void }) {
  const { t } = useT();
  const once = useOnce();
  const types = useQuery('leave.types').data;
  // The kind starts as null, so that it has to be chosen; until then `canSave` keeps the form from
  // being saved.
  const form = useForm({
    initial: { leave_type_id: null as number | null, days: '', reason: '' },
    // The null check also narrows the type for the call. Where readNumber gives null, 0 days are
    // sent.
    save: async ({ leave_type_id, days, reason }) =>
      leave_type_id !== null &&
      once('leave.adjust', { user_id: userId, leave_type_id, days: readNumber(days) ?? 0, reason }),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('hr.leave.change_days')}
      canSave={form.values.leave_type_id !== null}
    >
      <SelectField
        {...form.field('leave_type_id')}
        label={t('hr.leave.type')}
        options={optionsOf(types, t('hr.leave.choose_type'))}
        required
        autoFocus
      />
      <NumberField
        {...form.field('days')}
        label={t('hr.leave.days')}
        hint={t('hr.leave.change_days_hint')}
        min={-366}
        max={366}
        required
      />
      <TextField {...form.field('reason')} label={t('hr.leave.reason')} maxLength={200} required />
    </FormDialog>
  );
}
