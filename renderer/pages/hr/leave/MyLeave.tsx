/*
 * Draws two leave cards: a person's own leave, and the pending requests they may decide for
 * others. The first works purely from the props it is given, while the second runs its own query
 * and disappears when nothing is left to decide. Both hand their rows to the same request table,
 * which adds the buttons each row allows.
 */
import { CalendarOff } from 'lucide-react';
import type { MyHr } from '../../../../main/services/hr/records.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { TitledCard } from '../../../kit/index.ts';
import { dateRange } from '../labels.tsx';
import { LeaveBalances } from './LeaveBalances.tsx';
import { BookLeaveButton } from './LeaveTab.tsx';
import { RequestTable } from './RequestTable.tsx';

/**
 * The card takes the first eight in the order given and does not sort, so the caller's order
 * decides which ones show.
 */
const LATEST = 8;

export function MyLeave(props: Pick<MyHr, 'balances' | 'booked_ahead' | 'requests'>) {
  const { balances, booked_ahead: ahead, requests } = props;
  const { t } = useT();
  const none = t('hr.me.no_leave_yet');
  return (
    <TitledCard title={t('hr.me.leave')} action={<BookLeaveButton self size="sm" />}>
      <LeaveBalances balances={balances} />
      {ahead && (
        <>
          <p className="muted">{dateRange(ahead.start, ahead.end)}</p>
          <LeaveBalances balances={ahead.balances} />
        </>
      )}
      {requests.length > 0 ? (
        <RequestTable rows={requests.slice(0, LATEST)} empty={{ icon: CalendarOff, title: none }} onePerson />
      ) : (
        <p className="muted">{none}</p>
      )}
    </TitledCard>
  );
}

/** What a supervisor has to decide, unless their menu leads to the People page, where it stands too. */
export function TeamLeave() {
  const { t } = useT();
  const mayOpenPeople = useApp((app) => app.can('hr.view'));
  const waiting = useQuery('leave.requests', { status: 'pending' }, { enabled: !mayOpenPeople }).data;
  // The query filters by status alone, so may_decide is checked here. Undefined data, as while
  // loading, counts as an empty list and leaves the card out.
  const mine = waiting?.filter((request) => request.may_decide) ?? [];
  if (mine.length === 0) return null;
  const title = t('hr.me.team_leave');
  return (
    <TitledCard title={title}>
      <RequestTable rows={mine} empty={{ icon: CalendarOff, title }} />
    </TitledCard>
  );
}
