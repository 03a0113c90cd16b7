/*
 * Lists upcoming dates in a single card, in a fixed order: expiring documents, probation ends,
 * birthdays, then work anniversaries. It receives data already loaded by the caller, keeps no
 * state, and draws nothing when there is nothing to list. The first two groups have normal text,
 * while the two celebratory ones are muted.
 */
import { Cake, CalendarClock, PartyPopper, TriangleAlert } from 'lucide-react';
import type { UpcomingDates } from '../../../../main/services/hr/records.ts';
import { date } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Card, Icon } from '../../../kit/index.ts';

export function UpcomingCard({ upcoming }: { upcoming: UpcomingDates }) {
  const { t } = useT();
  // The test runs over every property of the object, so each must be an array. A new kind of date
  // would count here by itself but would still need its own block below; without one, a card
  // holding only that kind would appear with an empty list.
  if (Object.values(upcoming).every((list) => list.length === 0)) return null;
  return (
    <Card>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long list scrolls, also by keyboard */}
      <ul className="hr-upcoming" aria-label={t('hr.upcoming.title')} tabIndex={0}>
        {upcoming.documents.map(({ id, title, full_name, expires_on }) => (
          <li key={`document ${id}`}>
            <Icon icon={TriangleAlert} />
            {t('hr.upcoming.document', {
              title,
              name: full_name ?? t('hr.documents.company_wide'),
              date: date(expires_on),
            })}
          </li>
        ))}
        {upcoming.probation.map(({ user_id, full_name, probation_end }) => (
          <li key={`probation ${user_id}`}>
            <Icon icon={CalendarClock} />
            {t('hr.upcoming.probation', { name: full_name, date: date(probation_end) })}
          </li>
        ))}
        {upcoming.birthdays.map(({ user_id, full_name, on }) => (
          <li key={`birthday ${user_id}`} className="muted">
            <Icon icon={Cake} />
            {t('hr.upcoming.birthday', { name: full_name, date: date(on) })}
          </li>
        ))}
        {upcoming.anniversaries.map(({ user_id, full_name, on, years }) => (
          <li key={`anniversary ${user_id}`} className="muted">
            <Icon icon={PartyPopper} />
            {t('hr.upcoming.anniversary', { name: full_name, years, date: date(on) })}
          </li>
        ))}
      </ul>
    </Card>
  );
}
