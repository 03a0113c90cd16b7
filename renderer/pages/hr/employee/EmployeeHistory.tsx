/*
 * Lists the events on one employee's record and lets people with `hr.manage` add to them. Each
 * loaded event becomes a title, a line with its day and who recorded it, and a note, whose stored
 * codes are put into words first.
 */
import type { HrEvent } from '../../../../main/services/hr/records.ts';
import { EMPLOYEE_STATUSES, EVENT_KINDS, EXIT_REASONS, isOneOf } from '../../../../shared/hr/people.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { date, dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { DateField, EventHistory, Loaded, SelectField, TextField, useForm } from '../../../kit/index.ts';
import { AddRow } from '../AddRow.tsx';

export function EmployeeHistory({ userId }: { userId: number }) {
  const { t, tk } = useT();
  const mayManage = useApp((app) => app.can('hr.manage'));
  const query = useQuery('hr.history', { user_id: userId });

  /** The services store statuses and exit reasons by their codes. */
  function summaryOf({ kind, summary }: HrEvent) {
    // Must come before the tests below: these kinds have their summary returned untouched, so a
    // word in it that happens to equal a status code is not translated.
    if (isOneOf(EVENT_KINDS, kind) || kind === 'role_changed') return summary;
    // A reason equal to the kind gives no note, because the title already says it.
    if (isOneOf(EXIT_REASONS, summary)) return summary === kind ? null : t(`hr.exit.${summary}`);
    // Works word by word and leaves the rest alone. In "active → on_leave" both codes become texts
    // and the arrow stays; the underscore counts as part of a word, so `on_leave` is matched
    // whole.
    return summary?.replace(/\w+/g, (code) =>
      isOneOf(EMPLOYEE_STATUSES, code) ? t(`hr.status.${code}`) : code,
    );
  }

  return (
    <>
      {mayManage && <AddEvent userId={userId} />}
      <Loaded query={query}>
        {(events) => (
          <EventHistory
            label={t('hr.employee.tab.history')}
            empty={t('hr.history.empty')}
            events={events.map((event) => ({
              key: event.id,
              title: tk(`hr.event.${event.kind}`, undefined, event.kind),
              by: dotted(
                date(event.event_date),
                event.recorded_by_name && t('hr.history.by', { name: event.recorded_by_name }),
              ),
              note: summaryOf(event),
            }))}
          />
        )}
      </Loaded>
    </>
  );
}

function AddEvent({ userId }: { userId: number }) {
  const { t } = useT();
  // After saving only the summary is emptied. Kind and day stay, so that several events of one day
  // can be entered in a row.
  const form = useForm({
    initial: () => ({ kind: 'commendation', event_date: today(), summary: '' }),
    untracked: ['kind', 'event_date', 'summary'],
    save: (values) => call('hr.addEvent', { ...values, user_id: userId }),
    failed: t('common.state.did_not_work'),
    onSaved: (): void => form.set({ summary: '' }),
  });
  return (
    <AddRow form={form}>
      <SelectField
        {...form.field('kind')}
        label={t('hr.history.kind')}
        options={EVENT_KINDS.map((value) => ({ value, label: t(`hr.event.${value}`) }))}
      />
      <DateField {...form.field('event_date')} happened label={t('hr.history.date')} required />
      <TextField {...form.field('summary')} label={t('hr.history.summary')} maxLength={1000} />
    </AddRow>
  );
}
