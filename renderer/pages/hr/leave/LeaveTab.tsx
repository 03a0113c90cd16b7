/*
 * Switches between pending leave requests, all requests and a calendar, and supplies the button
 * that opens the booking dialog. The chosen view sets the filter of a single query, whose rows go
 * to the request table; the calendar is handed nothing from it, so the query is disabled there.
 * The booking button keeps its own open state and can be placed apart from the tab.
 */
import { CalendarOff, CalendarPlus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Button, type ButtonProps, Row, Segmented } from '../../../kit/index.ts';
import { BookLeave } from './BookLeave.tsx';
import { LeaveCalendar } from './LeaveCalendar.tsx';
import { RequestTable } from './RequestTable.tsx';

type View = 'waiting' | 'all' | 'calendar';

export function LeaveTab() {
  const { t } = useT();
  const approver = useApp((app) => app.can('leave.approve'));
  // Read at mount only: an approver starts on the pending requests, anyone else on all of them.
  const [view, setView] = useState<View>(approver ? 'waiting' : 'all');
  const waiting = view === 'waiting';
  const query = useQuery('leave.requests', waiting ? { status: 'pending' } : {}, {
    enabled: view !== 'calendar',
  });
  // 'waiting' has to stay first, because slice(1) drops the first entry for those who may not
  // approve.
  const views: { value: View; label: string }[] = [
    { value: 'waiting', label: t('hr.leave.waiting') },
    { value: 'all', label: t('hr.leave.all_requests') },
    { value: 'calendar', label: t('hr.leave.calendar') },
  ];

  return (
    <>
      <Row>
        <Segmented
          aria-label={t('hr.tab.leave')}
          options={views.slice(approver ? 0 : 1)}
          value={view}
          onChange={setView}
        />
      </Row>
      {view === 'calendar' ? (
        <LeaveCalendar />
      ) : (
        <RequestTable
          query={query}
          rows={query.data}
          pagedAs="leave-requests"
          empty={{
            icon: CalendarOff,
            title: t(waiting ? 'hr.leave.nothing_waiting' : 'hr.leave.no_requests'),
            message: t('hr.leave.empty_message'),
          }}
        />
      )}
    </>
  );
}

export function BookLeaveButton({ self, size }: { self?: boolean; size?: ButtonProps['size'] }) {
  const { t } = useT();
  // The dialog is mounted only while this is true, so each opening starts from fresh state.
  const [booking, setBooking] = useState(false);
  return (
    <>
      <Button variant="primary" size={size} icon={CalendarPlus} onClick={() => setBooking(true)}>
        {t('hr.leave.book')}
      </Button>
      {booking && <BookLeave self={self} onClose={() => setBooking(false)} />}
    </>
  );
}
