/*
 * Puts one person's leave together: balances, requests and, for those with `leave.manage`, a
 * dialog that changes their days. Both queries and the dialog work on the same `userId`.
 */
import { CalendarOff } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Button, Row, Stack } from '../../../kit/index.ts';
import { LeaveBalances } from '../leave/LeaveBalances.tsx';
import { RequestTable } from '../leave/RequestTable.tsx';
import { LeaveDaysDialog } from './LeaveDaysDialog.tsx';

export function EmployeeLeave({ userId }: { userId: number }) {
  const { t } = useT();
  const mayChange = useApp((app) => app.can('leave.manage'));
  // The dialog is mounted only while this is true, so each opening starts with a new form.
  const [changing, setChanging] = useState(false);
  // An empty list until there is data, which shows no tiles. The requests are handed on as a whole
  // query, with their rows beside it.
  const balances = useQuery('leave.balances', { user_id: userId }).data ?? [];
  const requests = useQuery('leave.requests', { user_id: userId });
  return (
    <Stack>
      <LeaveBalances balances={balances} />
      {mayChange && (
        <Row>
          <Button type="button" onClick={() => setChanging(true)}>
            {t('hr.leave.change_days')}
          </Button>
        </Row>
      )}
      {changing && <LeaveDaysDialog userId={userId} onClose={() => setChanging(false)} />}
      <RequestTable
        query={requests}
        rows={requests.data}
        empty={{ icon: CalendarOff, title: t('hr.leave.no_requests') }}
        onePerson
      />
    </Stack>
  );
}
