import { useState } from 'react';
import type { LeaveRequest } from '../../../../main/services/hr/leave/records.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  Badge,
  FormDialog,
  List,
  type ListProps,
  TextareaField,
  useAttempt,
  useForm,
} from '../../../kit/index.ts';
import { dateRange, LEAVE_TONE } from '../labels.tsx';
import { LeaveTypeName } from './LeaveTypeName.tsx';

type RequestTableProps = Pick<ListProps<LeaveRequest>, 'rows' | 'query' | 'empty'> & {
  /** Offers Approve and Decline on other people's requests. */
  decide?: boolean;
  /** The signed-in person's own list, without names. */
  mine?: boolean;
};

export function RequestTable({ decide, mine, ...list }: RequestTableProps) {
  const { t } = useT();
  const me = useApp((app) => app.session?.id);
  const { attempt, busy } = useAttempt();
  const [declining, setDeclining] = useState<LeaveRequest | null>(null);
  const send = (work: () => Promise<unknown>) => attempt(work, { failed: t('common.state.did_not_work') });

  function actions(request: LeaveRequest) {
    const { id, status } = request;
    const own = request.user_id === me;
    const decidable = decide === true && !own && status === 'pending';
    const cancellable =
      own && (status === 'pending' || (status === 'approved' && request.start_date > today()));
    const action = (label: string) => ({ label, ariaLabel: `${label}: ${nameOf(request)}`, disabled: busy });
    return [
      decidable && { ...action(t('hr.leave.decline')), onClick: () => setDeclining(request) },
      decidable && {
        ...action(t('hr.leave.approve')),
        primary: true,
        onClick: () => send(() => call('leave.decide', { id, approve: true })),
      },
      cancellable && {
        ...action(t('hr.leave.cancel_request')),
        onClick: () => send(() => call('leave.cancel', { id })),
      },
    ];
  }

  return (
    <>
      <List
        {...list}
        label={t('hr.leave.requests')}
        pagedAs={mine ? undefined : 'leave-requests'}
        columns={[
          !mine && { title: t('hr.field.name'), field: 'full_name' },
          {
            title: t('hr.leave.type'),
            field: 'leave_type',
            cell: ({ leave_type, colour }) => <LeaveTypeName name={leave_type} colour={colour} />,
            sub: ({ reason }) => reason,
          },
          {
            title: t('hr.leave.dates'),
            field: 'start_date',
            cell: ({ start_date, end_date }) => dateRange(start_date, end_date),
          },
          { title: t('hr.leave.days'), field: 'days', as: 'number' },
          {
            title: t('hr.field.status'),
            field: 'status',
            phone: 'bare',
            cell: ({ status }) => <Badge tone={LEAVE_TONE[status]}>{t(`hr.leave.status.${status}`)}</Badge>,
            sub: ({ decided_by_name, decision_note }) => dotted(decided_by_name, decision_note),
          },
        ]}
        rowActions={actions}
      />
      {declining && <DeclineDialog request={declining} onClose={() => setDeclining(null)} />}
    </>
  );
}

function nameOf({ full_name, start_date, end_date }: LeaveRequest): string {
  return dotted(full_name, dateRange(start_date, end_date));
}

function DeclineDialog({ request, onClose }: { request: LeaveRequest; onClose: () => void }) {
  const { t } = useT();
  const form = useForm({
    initial: { note: '' },
    save: ({ note }) => call('leave.decide', { id: request.id, approve: false, note: note || null }),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('hr.leave.decline')}
      description={nameOf(request)}
      saveLabel={t('hr.leave.decline')}
    >
      <TextareaField
        {...form.field('note')}
        label={t('hr.leave.decline_reason')}
        rows={3}
        maxLength={500}
        autoFocus
      />
    </FormDialog>
  );
}
