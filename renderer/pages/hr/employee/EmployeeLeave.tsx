import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Badge, Stack, Table } from '../../../kit/index.ts';
import { dateRange, LEAVE_TONE } from '../labels.tsx';
import { LeaveBalances } from '../leave/LeaveBalances.tsx';

export function EmployeeLeave({ userId }: { userId: number }) {
  const { t } = useT();
  const balances = useQuery('leave.balances', { user_id: userId }).data ?? [];
  const requests = useQuery('leave.requests', { user_id: userId }).data ?? [];
  return (
    <Stack>
      <LeaveBalances balances={balances} />
      {requests.length > 0 && (
        <Table aria-label={t('hr.leave.requests')}>
          <tbody>
            {requests.map(({ id, leave_type, start_date, end_date, days, status }) => (
              <tr key={id}>
                <td>
                  {leave_type}
                  <div className="muted">{dateRange(start_date, end_date)}</div>
                </td>
                <td className="num">{t('hr.leave.day_count', { count: days })}</td>
                <td>
                  <Badge tone={status === 'rejected' ? 'neutral' : LEAVE_TONE[status]}>
                    {t(`hr.leave.status.${status}`)}
                  </Badge>
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
    </Stack>
  );
}
