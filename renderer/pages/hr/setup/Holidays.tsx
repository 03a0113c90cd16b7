/*
 * Lists the public holidays of one year, with a switch for last year, this year and the next, and
 * lets holidays be removed or added. The selected year drives the query, the title and the date
 * field of the add row. Control also runs the other way: after a holiday is added, the card
 * switches to that holiday's year so the new entry is in view.
 */
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { Holiday } from '../../../../main/services/hr/leave/records.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { date } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  DateField,
  IconButton,
  Loaded,
  Segmented,
  Table,
  TextField,
  TitledCard,
  useAttempt,
  useForm,
} from '../../../kit/index.ts';
import { AddRow } from '../AddRow.tsx';

export function Holidays() {
  const { t } = useT();
  // Relies on today() starting with a four-digit year: "2025-03-14" gives 2025. It has to be a
  // number for the year before and after to be worked out by arithmetic.
  const thisYear = Number(today().slice(0, 4));
  // Held as text because the switch's option values are text, and turned back into a number for
  // the query.
  const [year, setYear] = useState(String(thisYear));
  const query = useQuery('leave.holidays', { year: Number(year) });
  const { attempt, busy } = useAttempt();
  const title = t('hr.setup.holidays', { year });
  // Removal uses the same call as adding, with the full holiday and a remove flag set after the
  // spread.
  const remove = (holiday: Holiday) =>
    attempt(() => call('leave.saveHoliday', { ...holiday, remove: true }), {
      failed: t('common.state.did_not_work'),
    });
  return (
    <TitledCard
      title={title}
      sub={t('hr.setup.holidays_hint')}
      action={
        <Segmented
          aria-label={title}
          // December is mostly paid in January.
          options={[thisYear - 1, thisYear, thisYear + 1].map((one) => ({
            value: String(one),
            label: String(one),
          }))}
          value={year}
          onChange={setYear}
        />
      }
    >
      <Loaded query={query}>
        {(holidays) =>
          holidays.length > 0 && (
            <Table aria-label={title}>
              <tbody>
                {holidays.map((holiday) => (
                  <tr key={holiday.id}>
                    <td>{date(holiday.holiday_date)}</td>
                    <td>{holiday.name}</td>
                    <td className="num">
                      <IconButton
                        icon={Trash2}
                        label={`${t('common.actions.remove')}: ${holiday.name}`}
                        disabled={busy}
                        onClick={() => remove(holiday)}
                      />
                    </td>
                  </tr>
                ))}
              </tbody>
            </Table>
          )
        }
      </Loaded>
      <AddHoliday year={year} onAdded={(day) => setYear(day.slice(0, 4))} />
    </TitledCard>
  );
}

/**
 * The year is the one shown in the card and sets the date field's since value, January 1 of that
 * year. onAdded receives the full date, from which the parent cuts the year: "2026-01-01" switches
 * the card to "2026".
 */
function AddHoliday({ year, onAdded }: { year: string; onAdded: (day: string) => void }) {
  const { t } = useT();
  const form = useForm({
    initial: { holiday_date: '', name: '' },
    save: (values) => call('leave.saveHoliday', values),
    done: t('hr.setup.holiday_added'),
    // The date is handed over before the reset, which puts the field back to an empty string.
    onSaved(): void {
      onAdded(form.values.holiday_date);
      form.reset();
    },
  });
  // Both parts are needed before saving is offered, and a name made of spaces does not count.
  const complete = form.values.holiday_date !== '' && form.values.name.trim() !== '';
  return (
    <AddRow form={form} canSave={complete}>
      <DateField {...form.field('holiday_date')} since={`${year}-01-01`} label={t('hr.setup.holiday_date')} />
      <TextField {...form.field('name')} label={t('hr.setup.holiday_name')} maxLength={120} />
    </AddRow>
  );
}
