import { CalendarOff } from 'lucide-react';
import type { MyHr } from '../../../../main/services/hr/records.ts';
import { useT } from '../../../core/language.ts';
import { TitledCard } from '../../../kit/index.ts';
import { LeaveBalances } from './LeaveBalances.tsx';
import { BookLeaveButton } from './LeaveTab.tsx';
import { RequestTable } from './RequestTable.tsx';

const LATEST = 8;

export function MyLeave({ balances, requests }: Pick<MyHr, 'balances' | 'requests'>) {
  const { t } = useT();
  const none = t('hr.me.no_leave_yet');
  return (
    <TitledCard title={t('hr.me.leave')} action={<BookLeaveButton self size="sm" />}>
      <LeaveBalances balances={balances} />
      {requests.length > 0 ? (
        <RequestTable rows={requests.slice(0, LATEST)} empty={{ icon: CalendarOff, title: none }} mine />
      ) : (
        <p className="muted">{none}</p>
      )}
    </TitledCard>
  );
}
