/*
 * Lists the planned shifts of a fixed fortnight, grouped by day, with a form above the list to add
 * one and a button on each line to delete one. The shifts come from one query whose bounds are
 * worked out in the business's time zone, and are grouped in that same zone by the day they start.
 * The form goes the other way: it turns a day and two clock times into instants before calling the
 * service. Deleting goes through a confirmation first.
 */
import { CalendarClock, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { WaiterDetail, WaiterShift } from '../../../../main/services/waiters/records.ts';
import { addDays, dayWindow, localDate, localInstant } from '../../../../shared/days.ts';
import { call } from '../../../core/calls.ts';
import { businessZone, dateTime, time, todayInZone } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Card,
  DateField,
  EmptyState,
  Form,
  IconButton,
  intl,
  Loaded,
  optionsOf,
  SaveButton,
  SelectField,
  TimeField,
  TitledCard,
  useAttempt,
  useForm,
} from '../../../kit/index.ts';

/**
 * Today counts as the first day: from 1 March the window closes at the start of 15 March, so 14
 * March is the last day in it.
 */
const DAYS_SHOWN = 14;

/** The planned shifts of the next two weeks. Days and times are those of the shop's clock. */
export function Shifts({ waiters }: { waiters: readonly WaiterDetail[] }) {
  const { t } = useT();
  // Read once on mount, so the query's bounds stay the same from render to render. A page left
  // open past midnight keeps the day it was opened on.
  const [today] = useState(() => todayInZone());
  const query = useQuery('waiters.shifts', {
    from: dayWindow(today, businessZone()).start,
    to: dayWindow(addDays(today, DAYS_SHOWN), businessZone()).start,
  });
  // Only active waiters are offered for a new shift, while the list below shows whatever shifts
  // the query returns. Map.groupBy keeps the order in which days first turn up, so the cards
  // follow the order of the query's answer.
  return (
    <>
      <ShiftForm today={today} waiters={waiters.filter((waiter) => waiter.employment_status === 'active')} />
      <Loaded query={query}>
        {(shifts) =>
          shifts.length === 0 ? (
            <EmptyState icon={CalendarClock} title={t('restaurant.waiters.no_shifts')} />
          ) : (
            <div className="waiters-days">
              {[...Map.groupBy(shifts, (shift) => localDate(shift.starts_at, businessZone()))].map(
                ([day, ofDay]) => (
                  <ShiftDay key={day} day={day} shifts={ofDay} />
                ),
              )}
            </div>
          )
        }
      </Loaded>
    </>
  );
}

function ShiftForm({ today, waiters }: { today: string; waiters: readonly WaiterDetail[] }) {
  const { t } = useT();
  const sections = useQuery('restaurant.sections');
  // Starts with the first waiter given, or null when there is none. A null waiter disables the
  // save button.
  const form = useForm({
    initial: () => ({
      user_id: waiters[0]?.user_id ?? null,
      day: today,
      starts: '09:00',
      ends: '17:00',
      section_id: null as number | null,
    }),
    untracked: ['user_id', 'day', 'starts', 'ends', 'section_id'],
    // Each local day and time is read in the business zone, not the computer's, and sent as a UTC
    // ISO string.
    save: async ({ user_id, day, starts, ends, section_id }) => {
      if (user_id === null) return false;
      const moment = (on: string, at: string) => new Date(localInstant(on, at, businessZone())).toISOString();
      // An end that is not later than the start belongs to the next day: 18:00 to 02:00 ends the
      // following morning, and 09:00 to 09:00 runs to the same time a day later. Comparing the
      // texts works because the times are zero-padded, as in 09:00.
      const ends_at = moment(ends > starts ? day : addDays(day, 1), ends);
      return call('waiters.saveShift', { user_id, starts_at: moment(day, starts), ends_at, section_id });
    },
    done: t('restaurant.waiters.shift_saved'),
    failed: t('restaurant.waiters.save_failed'),
  });
  return (
    <Card>
      <Form form={form} className="waiters-bar">
        <SelectField
          {...form.field('user_id')}
          label={t('restaurant.waiters.waiter')}
          options={waiters.map((waiter) => ({ value: waiter.user_id, label: waiter.full_name }))}
        />
        <DateField {...form.field('day')} label={t('restaurant.waiters.day')} required />
        <TimeField {...form.field('starts')} label={t('restaurant.waiters.starts')} required />
        <TimeField {...form.field('ends')} label={t('restaurant.waiters.ends')} required />
        <SelectField
          {...form.field('section_id')}
          label={t('restaurant.waiters.section')}
          options={optionsOf(sections.data, '—')}
        />
        <SaveButton form={form} icon={Plus} disabled={form.values.user_id === null}>
          {t('restaurant.waiters.add_shift')}
        </SaveButton>
      </Form>
    </Card>
  );
}

function ShiftDay({ day, shifts }: { day: string; shifts: readonly WaiterShift[] }) {
  const translator = useT();
  const { t } = translator;
  const { attempt } = useAttempt();
  // The confirmation names the waiter and the start, since one person may have several shifts in
  // the list.
  const remove = ({ id, full_name, starts_at }: WaiterShift) =>
    attempt(() => call('waiters.deleteShift', { id }), {
      ask: {
        title: t('restaurant.waiters.delete_shift'),
        message: `${full_name} · ${dateTime(starts_at)}`,
        confirmLabel: t('common.actions.remove'),
      },
      failed: t('restaurant.waiters.save_failed'),
    });
  // A shift running past midnight is listed once, under the day it starts. The section is left out
  // when the shift has none.
  return (
    <TitledCard
      title={intl(translator, { weekday: 'long', day: 'numeric', month: 'short' }).format(Date.parse(day))}
    >
      <ul className="waiters-lines">
        {shifts.map((shift) => (
          <li key={shift.id}>
            <div>
              <strong>{shift.full_name}</strong>
              <small>
                {time(shift.starts_at)}–{time(shift.ends_at)}
                {shift.section_name && ` · ${shift.section_name}`}
              </small>
            </div>
            <IconButton
              icon={Trash2}
              label={t('restaurant.waiters.delete_shift')}
              onClick={() => remove(shift)}
            />
          </li>
        ))}
      </ul>
    </TitledCard>
  );
}
