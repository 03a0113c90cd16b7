import { CalendarOff } from 'lucide-react';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Stack } from '../../../kit/index.ts';
import { LeaveBalances } from '../leave/LeaveBalances.tsx';
import { RequestTable } from '../leave/RequestTable.tsx';

export function EmployeeLeave({ userId }: { userId: number }) {
  const { t } = useT();
  const balances = useQuery('leave.balances', { user_id: userId }).data ?? [];
  const requests = useQuery('leave.requests', { user_id: userId });
  return (
    <Stack>
      <LeaveBalances balances={balances} />
      <RequestTable
        query={requests}
        rows={requests.data}
        empty={{ icon: CalendarOff, title: t('hr.leave.no_requests') }}
        onePerson
      />
    </Stack>
  );
}
