/*
 * Requests leave for the signed-in person or somebody else, and shows beforehand how many working
 * days it takes and what would be left. The dates in the form drive two queries, one that counts
 * the days and one for the balances, and their results meet in the line under the dates. The
 * status that comes back from saving decides whether the message says booked or only requested.
 */
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  optionsOf,
  SelectField,
  TextareaField,
  ToggleField,
  useForm,
} from '../../../kit/index.ts';
import { PersonSelect, usePeople } from '../PersonSelect.tsx';
import { hasAllowance } from './LeaveBalances.tsx';

/** With `self` it books only for the signed-in person; otherwise approvers and HR may choose somebody else. */
export function BookLeave({ self, onClose }: { self?: boolean; onClose: () => void }) {
  const { t } = useT();
  const me = useApp((app) => app.session?.id ?? null);
  // `self` outranks the permissions: an approver who books for themselves gets no choice of
  // person.
  const forOthers = useApp((app) => app.can('leave.approve') || app.can('hr.manage')) && !self;
  const people = usePeople(forOthers).data;
  const types = useQuery('leave.types').data;
  const form = useForm({
    initial: () => ({
      user_id: me,
      leave_type_id: null as number | null,
      start_date: today(),
      end_date: today(),
      half_day: false,
      reason: '',
    }),
    // `half_day` has to follow the spread, to replace the raw switch with what isHalfDay makes of
    // it. Without a kind of leave nothing is sent.
    save: async ({ leave_type_id, ...values }) =>
      leave_type_id !== null &&
      call('leave.request', { ...values, leave_type_id, half_day: isHalfDay(values) }),
    done: ({ status }) => t(status === 'approved' ? 'hr.leave.booked' : 'hr.leave.requested'),
    onClose,
  });
  const { user_id, leave_type_id, start_date, end_date } = form.values;

  const dated = Boolean(start_date && end_date);
  // Counts with the same half-day rule as saving does, so that the number shown belongs to the
  // request that would be sent.
  const counted = useQuery(
    'leave.days',
    { start_date, end_date, half_day: isHalfDay(form.values) },
    { enabled: dated },
  );
  // Tests `dated` again, so that no count is shown while a date is missing, whatever the query
  // still holds. Until an answer comes it is 0.
  const days = (dated && counted.data?.days) || 0;
  // The leave year of the first day is the one that the booking is checked against.
  const balances = useQuery('leave.balances', { user_id, on: start_date || undefined }).data;
  // Undefined until a kind is chosen and the balances are there; the part about days left is then
  // dropped. With 12 remaining and 3 counted it says 9, and it can fall below zero.
  const balance = balances?.find((line) => line.leave_type_id === leave_type_id);

  // Clearing the person falls back to the signed-in one. Moving the first day past the last takes
  // the last along: from the 3rd to the 5th, a new first day of the 8th gives the 8th to the 8th.
  // Comparing the days as texts relies on a form that sorts by date, as ISO dates do.
  return (
    <FormDialog
      form={form}
      title={t('hr.leave.book')}
      saveLabel={t('hr.leave.send_request')}
      canSave={leave_type_id !== null}
    >
      {forOthers && (
        <PersonSelect
          {...form.field('user_id')}
          onChange={(chosen) => form.set({ user_id: chosen ?? me })}
          label={t('hr.field.name')}
          people={people}
        />
      )}
      <SelectField
        {...form.field('leave_type_id')}
        label={t('hr.leave.type')}
        options={optionsOf(types, t('hr.leave.choose_type'))}
        required
        autoFocus
      />
      <FormGrid>
        <DateField
          {...form.field('start_date')}
          onChange={(day) => form.set({ start_date: day, ...(day > end_date && { end_date: day }) })}
          label={t('hr.leave.from')}
          required
        />
        <DateField {...form.field('end_date')} since={start_date} label={t('hr.leave.to')} required />
      </FormGrid>
      {start_date === end_date && <ToggleField {...form.field('half_day')} label={t('hr.leave.half_day')} />}
      <p className="muted" role="status">
        {dotted(
          t('hr.leave.working_days', { days }),
          balance && hasAllowance(balance) && t('hr.leave.left_after', { left: balance.remaining - days }),
        )}
      </p>
      <TextareaField {...form.field('reason')} label={t('hr.leave.reason')} rows={2} maxLength={1000} />
    </FormDialog>
  );
}

/** The switch is hidden over several days, where it could not be turned off again. */
function isHalfDay(values: { start_date: string; end_date: string; half_day: boolean }): boolean {
  // With the switch on for the 10th and the end then moved to the 12th this is false, though the
  // form still holds true. Going back to a single day brings the half day back.
  return values.half_day && values.start_date === values.end_date;
}
