/*
 * Shows the hours worked per person over a period and the clock entries behind them, and lets an
 * entry be corrected, deleted or added by hand. Both queries use the same period, and the row
 * actions either ask and delete, or pick the entry that the dialog edits. Without an entry the
 * same dialog adds hours. Both cases go through one staff.correct call and differ in whether an id
 * is sent.
 */
import { Clock, Trash2 } from 'lucide-react';
import type { StaffPeriod, TimeEntry } from '../../../main/services/staff/records.ts';
import { clockMinutes, LONGEST_LIKELY_HOURS } from '../../../shared/hr/timeClock.ts';
import { useApp } from '../../core/app.ts';
import { call, useOnce } from '../../core/calls.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { BranchField } from '../../features/staff/index.ts';
import {
  DateTimeField,
  FormDialog,
  List,
  Notice,
  Row,
  SelectField,
  Tag,
  TextField,
  toIso,
  toLocal,
  useAttempt,
  useEditedRow,
  useForm,
} from '../../kit/index.ts';

export function Hours(period: StaffPeriod) {
  const { t } = useT();
  const totals = useQuery('staff.hours', period, { keepPrevious: true });
  // Falls back to an empty list while loading, which also keeps the second table hidden.
  const entries = useQuery('staff.entries', period, { keepPrevious: true }).data ?? [];
  // A null here means that no entry is being corrected, and closing the dialog sets it back to
  // that.
  const [correcting, setCorrecting] = useEditedRow(entries);
  const { attempt } = useAttempt();
  // The question names the person and the times, with the still-in text where there is no
  // clock_out. For hours already paid it adds the number in paid_by, but the deletion is still
  // offered.
  const remove = ({ id, full_name, clock_in, clock_out, paid_by }: TimeEntry) =>
    attempt(() => call('staff.removeHours', { id }), {
      ask: {
        title: t('staff.staff.hours.delete_title', { name: full_name }),
        message: dotted(
          `${dateTime(clock_in)} – ${clock_out ? dateTime(clock_out) : t('staff.staff.hours.still_in')}`,
          paid_by && t('staff.staff.hours.already_paid', { number: paid_by }),
        ),
        confirmLabel: t('common.actions.delete'),
      },
      failed: t('staff.staff.hours.could_not_correct'),
    });
  const empty = {
    icon: Clock,
    title: t('staff.staff.hours.empty_title'),
    message: t('staff.staff.hours.empty_message'),
  };

  return (
    <>
      <List
        label={t('staff.staff.tab.hours')}
        query={totals}
        rows={totals.data}
        rowKey={(row) => row.user_id}
        empty={empty}
        columns={[
          { title: t('staff.users.col.person'), field: 'full_name' },
          { title: t('staff.staff.hours.times_clocked_in'), field: 'shifts', as: 'number' },
          { title: t('staff.staff.tab.hours'), field: 'hours', as: 'number', strong: true },
        ]}
      />
      {/* After the totals, which would otherwise push it away from under the pointer. */}
      {totals.data && entries.length > 0 && (
        <List
          label={t('staff.staff.hours.entries')}
          rows={entries}
          pagedAs="clockEntries"
          empty={empty}
          rowActions={(entry) => [
            {
              label: t('staff.staff.hours.correct'),
              ariaLabel: `${t('staff.staff.hours.correct')}: ${entry.full_name}`,
              onClick: () => setCorrecting(entry),
            },
            {
              label: t('common.actions.delete'),
              ariaLabel: `${t('common.actions.delete')}: ${entry.full_name}`,
              icon: Trash2,
              iconOnly: true,
              onClick: () => remove(entry),
            },
          ]}
          columns={[
            { title: t('staff.users.col.person'), field: 'full_name' },
            { title: t('staff.staff.hours.in'), field: 'clock_in', as: 'dateTime' },
            {
              title: t('staff.staff.hours.out'),
              field: 'clock_out',
              // The limit is in hours and clockMinutes is compared in minutes, hence the 60. The
              // tag appears only above the limit, not exactly at it.
              cell: (entry) => (
                <Row gap="xs">
                  {entry.clock_out ? dateTime(entry.clock_out) : t('staff.staff.hours.still_in')}
                  {clockMinutes(entry) > LONGEST_LIKELY_HOURS * 60 && (
                    <Tag tone="warn">{t('staff.staff.hours.very_long', { hours: LONGEST_LIKELY_HOURS })}</Tag>
                  )}
                </Row>
              ),
            },
            {
              title: t('staff.staff.hours.note'),
              field: 'note',
              // Gives no second line for an entry without edited_by_name.
              sub: ({ edited_by_name: name }) => name && t('staff.staff.hours.changed_by', { name }),
            },
          ]}
        />
      )}
      {correcting && <HoursDialog entry={correcting} onClose={() => setCorrecting(null)} />}
    </>
  );
}

/** Corrects an entry, or adds hours that nobody clocked. */
export function HoursDialog({ entry, onClose }: { entry?: TimeEntry; onClose: () => void }) {
  const { t } = useT();
  const once = useOnce();
  const people = useQuery('users.list').data ?? [];
  // The note starts empty even for a correction, so the earlier note is not offered as the reason
  // for this change.
  const form = useForm({
    initial: {
      user_id: entry?.user_id ?? null,
      clock_in: toLocal(entry?.clock_in),
      clock_out: toLocal(entry?.clock_out),
      branch_id: entry?.branch_id ?? null,
      note: '',
    },
    // Where toIso gives no end time, null is sent, and the table shows an entry without an end as
    // still clocked in. A start that is missing goes as an empty string instead.
    save: ({ user_id, clock_in, clock_out, branch_id, note }) =>
      once('staff.correct', {
        id: entry?.id,
        user_id,
        clock_in: toIso(clock_in, entry?.clock_in) ?? '',
        clock_out: toIso(clock_out, entry?.clock_out) ?? null,
        branch_id,
        note,
      }),
    done: entry ? undefined : t('common.toast.saved'),
    failed: t('staff.staff.hours.could_not_correct'),
    onClose,
  });
  // A correction can be saved only with a note of at least 3 characters after trimming, so "ok "
  // counts as 2 and is not enough. Added hours may go without a note.
  const { clock_in, clock_out, note } = form.values;
  const here = useApp((app) => app.session?.branch_id);

  // A correction changes only the person and leaves the entry's branch alone. For added hours the
  // branch follows the person: with branches "3,5", a session at branch 5 picks 5, and a session
  // at branch 2 picks 3, the first listed. If no person is chosen, or the person has no branches
  // listed, the session's own branch is used.
  function choosePerson(user_id: number | null) {
    if (entry) return form.set({ user_id });
    const own = people.find(({ id }) => id === user_id)?.branches || String(here);
    const branches = own.split(',').map(Number);
    form.set({ user_id, branch_id: branches.find((id) => id === here) ?? branches[0]! });
  }

  return (
    <FormDialog
      form={form}
      title={
        entry ? t('staff.staff.hours.correct_title', { name: entry.full_name }) : t('staff.staff.hours.add')
      }
      canSave={!entry || note.trim().length >= 3}
    >
      <SelectField
        {...form.field('user_id')}
        onChange={choosePerson}
        required
        label={t('staff.users.col.person')}
        options={[
          { value: null, label: t('hr.common.choose_person') },
          ...people.map(({ id, full_name }) => ({ value: id, label: full_name })),
        ]}
      />
      {entry?.paid_by && <Notice>{t('staff.staff.hours.already_paid', { number: entry.paid_by })}</Notice>}
      <DateTimeField {...form.field('clock_in')} happened label={t('staff.staff.hours.in')} required />
      <DateTimeField
        {...form.field('clock_out')}
        happened
        began={clock_in}
        label={t('staff.staff.hours.out')}
        hint={clock_out ? undefined : t('staff.staff.hours.still_in')}
      />
      <BranchField {...form.field('branch_id')} />
      <TextField
        {...form.field('note')}
        label={t(entry ? 'staff.staff.hours.why' : 'staff.staff.hours.note')}
        maxLength={500}
        required={entry !== undefined}
      />
    </FormDialog>
  );
}
