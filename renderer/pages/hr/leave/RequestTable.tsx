/*
 * Lists leave requests and offers on each row what the signed-in user may do with it: decline,
 * approve, withdraw or cancel. Approving and cancelling go straight from the row through one
 * shared attempt, while declining first opens a dialog that asks for a note. Rows and query come
 * from the caller, so no list is fetched or updated by hand here. The permission checks decide
 * which buttons are drawn, from the request's status, its owner and the user's rights.
 */
import { useState } from 'react';
import type { LeaveRequest } from '../../../../main/services/hr/leave/records.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  Badge,
  type ConfirmOptions,
  FormDialog,
  List,
  type ListProps,
  TextareaField,
  useAttempt,
  useForm,
} from '../../../kit/index.ts';
import { dateRange, LEAVE_TONE } from '../labels.tsx';
import { LeaveTypeName } from './LeaveTypeName.tsx';

type RequestTableProps = Pick<ListProps<LeaveRequest>, 'rows' | 'query' | 'empty' | 'pagedAs'> & {
  /** All are one person's, so no row has a name. */
  onePerson?: boolean;
};

/**
 * Everything but onePerson passes unchanged to the List, so a caller may give plain rows without a
 * query or paging.
 */
export function RequestTable({ onePerson, ...list }: RequestTableProps) {
  const { t } = useT();
  const me = useApp((app) => app.session?.id);
  const manager = useApp((app) => app.can('leave.manage'));
  const { attempt, busy } = useAttempt();
  // Holds the whole request, not just its id, because the dialog also shows the name and dates.
  const [declining, setDeclining] = useState<LeaveRequest | null>(null);
  // With ask, attempt is given a question to confirm first; without it, the work has no question.
  // Failures share one message.
  const send = (work: () => Promise<unknown>, ask?: ConfirmOptions) =>
    attempt(work, { ask, failed: t('common.state.did_not_work') });

  // Each entry is either an action or false, so the order here is the order of the buttons. A
  // pending request of one's own that one may also decide gets decline, approve and withdraw
  // together.
  function actions(request: LeaveRequest) {
    const { id, status } = request;
    const own = request.user_id === me;
    const decidable = request.may_decide && status === 'pending';
    const withdrawable = own && status === 'pending';
    // A manager may cancel approved leave whatever its dates. The owner may do so only before it
    // starts: on the 10th, leave from the 11th can be cancelled, leave from the 10th cannot.
    const cancellable = status === 'approved' && (manager || (own && request.start_date > today()));
    // The visible label repeats from row to row, so the spoken one adds name and dates. The busy
    // flag is shared: one running call disables the buttons of every row.
    const action = (label: string) => ({ label, ariaLabel: `${label}: ${nameOf(request)}`, disabled: busy });
    return [
      decidable && { ...action(t('hr.leave.decline')), onClick: () => setDeclining(request) },
      decidable && {
        ...action(t('hr.leave.approve')),
        primary: true,
        onClick: () => send(() => call('leave.decide', { id, approve: true })),
      },
      withdrawable && {
        ...action(t('hr.leave.cancel_request')),
        onClick: () => send(() => call('leave.cancel', { id })),
      },
      cancellable && {
        ...action(t('hr.leave.cancel_leave')),
        // Approved leave is asked about first, unlike a pending request, though both go to the
        // same channel.
        onClick: () =>
          send(() => call('leave.cancel', { id }), {
            title: t('hr.leave.cancel_question'),
            message: nameOf(request),
            confirmLabel: t('hr.leave.cancel_leave'),
            cancelLabel: t('common.actions.back'),
          }),
      },
    ];
  }

  return (
    <>
      <List
        {...list}
        label={t('hr.leave.requests')}
        columns={[
          !onePerson && { title: t('hr.field.name'), field: 'full_name' },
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
            // The decider's name and note stand under the status, joined by dotted into one line.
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
    // An empty note is sent as null, so declining without a reason is allowed.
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
