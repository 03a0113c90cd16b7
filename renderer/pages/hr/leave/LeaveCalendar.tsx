/*
 * Shows a month of leave, holidays, birthdays and anniversaries as a grid of days, and saves the
 * same month as a calendar file. The first day of the month is the state from which the last day,
 * the title, the cells, the query and the file follow. An entry over several days is loaded once
 * and handed to each day that it covers.
 */
import { Award, Cake, ChevronLeft, ChevronRight, Download } from 'lucide-react';
import type { CSSProperties } from 'react';
import type { LeaveCalendarEntry } from '../../../../main/services/hr/leave/records.ts';
import { addDays, addMonths, daysBetween, weekdayOf } from '../../../../shared/days.ts';
import { firstOfMonth, lastOfMonth } from '../../../../shared/hr/dates.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Button,
  Card,
  ErrorState,
  Icon,
  IconButton,
  intl,
  Row,
  useAttempt,
  useSavedFile,
  validColour,
} from '../../../kit/index.ts';
import './leave.css';
import { useDatedState } from '../../../core/useDatedState.ts';

const WEEKDAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const;
/**
 * Used where an entry has no valid colour of its own. Leave has none to fall back on, so `--entry`
 * is then left unset.
 */
const KIND_COLOUR = { leave: null, holiday: '#7a5bc4', birthday: '#d9822b', anniversary: '#2f9e6b' };
/** Annual and sick leave have these colours too. */
const KIND_ICON = { birthday: Cake, anniversary: Award };
/**
 * With 6 entries a day shows 4 and "+2", which lists the other two titles when pointed at.
 */
const ENTRIES_A_DAY = 4;

export function LeaveCalendar() {
  const translator = useT();
  const { t } = translator;
  const reportSaved = useSavedFile();
  const { attempt, busy } = useAttempt();
  // Kept on the first of a month, so that addMonths can step from it without meeting a month too
  // short for the day.
  const [from, setFrom] = useDatedState(() => firstOfMonth(today()));
  const to = lastOfMonth(from);
  const query = useQuery('leave.calendar', { from, to });
  const month = intl(translator, { month: 'long', year: 'numeric' }).format(Date.parse(from));
  // The 1 is for the last day itself: the 1st and the 30th are 29 days apart, but need 30 cells.
  const days = Array.from({ length: daysBetween(from, to) + 1 }, (_, index) => addDays(from, index));

  // Asks for the month on view. `busy` shows the button as loading meanwhile.
  const saveFile = () =>
    attempt(
      async () =>
        reportSaved(await call('leave.calendarFile', { from, to }), { title: t('hr.leave.calendar_saved') }),
      { failed: t('common.state.did_not_work') },
    );

  // The grid is drawn even without data, with empty days. An entry counts on both its first and
  // last day: leave from the 3rd to the 5th appears in three cells.
  return (
    <Card className="leave-calendar">
      <Row>
        <IconButton
          icon={ChevronLeft}
          label={t('hr.leave.previous_month')}
          onClick={() => setFrom(addMonths(from, -1))}
        />
        <h2 aria-live="polite">{month}</h2>
        <IconButton
          icon={ChevronRight}
          label={t('hr.leave.next_month')}
          onClick={() => setFrom(addMonths(from, 1))}
        />
        <Button className="push" icon={Download} loading={busy} onClick={saveFile}>
          {t('hr.leave.add_to_calendar')}
        </Button>
      </Row>
      {query.error && <ErrorState message={query.error} onRetry={query.refresh} />}
      <div className="leave-weekdays" aria-hidden>
        {WEEKDAYS.map((day) => (
          <span key={day}>{t(`hr.day.${day}`)}</span>
        ))}
      </div>
      <ol className="leave-days" aria-label={month}>
        {days.map((day) => (
          <Day
            key={day}
            day={day}
            entries={(query.data ?? []).filter(({ date, end_date }) => date <= day && end_date >= day)}
          />
        ))}
      </ol>
    </Card>
  );
}

/**
 * One cell of the grid. It expects entries already narrowed to this day and shows them in the
 * order given, so that order decides which ones are cut off.
 */
function Day({ day, entries }: { day: string; entries: readonly LeaveCalendarEntry[] }) {
  const { t } = useT();
  const hidden = entries.slice(ENTRIES_A_DAY);
  // Each cell names its own column, so a month that starts on a Wednesday begins in column 3
  // without filler cells. Sunday comes as 0, which `||` turns into 7, the last column of a week
  // that starts on Monday. The day number is what follows the eighth character, and Number drops
  // its leading zero: "05" becomes 5.
  return (
    <li style={{ gridColumn: weekdayOf(day) || 7 }} aria-current={day === today() ? 'date' : undefined}>
      <time dateTime={day}>{Number(day.slice(8))}</time>
      {entries.slice(0, ENTRIES_A_DAY).map(({ kind, title, status, colour }, index) => (
        <span
          key={index}
          className="leave-entry"
          dir="auto"
          data-pending={status === 'pending' ? '' : undefined}
          style={{ '--entry': validColour(colour) ?? KIND_COLOUR[kind] } as CSSProperties}
          title={dotted(title, status === 'pending' && t('hr.leave.status.pending'))}
        >
          {(kind === 'birthday' || kind === 'anniversary') && (
            <span role="img" aria-label={t(`hr.leave.${kind}`)}>
              <Icon icon={KIND_ICON[kind]} size={12} />
            </span>
          )}
          {title}
        </span>
      ))}
      {hidden.length > 0 && (
        <small title={hidden.map(({ title }) => title).join('\n')}>+{hidden.length}</small>
      )}
    </li>
  );
}
