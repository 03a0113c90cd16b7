/*
 * Lists requisitions and offers each row the steps open to the signed-in person, from sending and
 * approving to recording the spending. Opening a row leads to the editor if it is the person's own
 * draft, and to the read-only sheet otherwise. Most steps run straight from the row, but turning
 * down first opens a dialog for the reason, and spending hands a prepared expense to the parent.
 * What a row offers depends on its status, on who requested it and on the person's permissions.
 */
import { ClipboardList, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { ExpenseDraft, RequisitionRow } from '../../../main/services/expenses/records.ts';
import { canWithdraw, REQUISITION_STATUSES } from '../../../shared/expenses/statuses.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { approvalOutcome } from '../../features/approvals/index.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { PageActions } from '../../features/page/index.ts';
import {
  type Action,
  Button,
  type ConfirmOptions,
  filter,
  List,
  ReasonDialog,
  type ToastMessage,
  useAttempt,
  useEditedRow,
  useFilters,
  usePages,
  useToast,
} from '../../kit/index.ts';
import { RequisitionEditor } from './RequisitionEditor.tsx';
import { RequisitionBadge, RequisitionSheet } from './RequisitionSheet.tsx';
import type { CategoryChoice } from './typedLines.ts';

/**
 * onSpend receives an expense draft made from an approved requisition; the parent opens the
 * expense editor with it.
 */
type Props = { categories: readonly CategoryChoice[]; onSpend: (draft: ExpenseDraft) => void };

export function RequisitionsTab({ categories, onSpend }: Props) {
  const { t } = useT();
  const { push } = useToast();
  const mayRequest = useApp((app) => app.can('expense.request'));
  const myId = useApp((app) => app.session?.id);
  // The options follow the shared list of statuses, so a status added there appears in the filter
  // and needs a label under purchasing.requisitions.filter.
  const status = filter.select({
    label: t('purchasing.requisitions.col.decision'),
    all: t('purchasing.requisitions.filter.all'),
    options: REQUISITION_STATUSES.map((value) => ({
      value,
      label: t(`purchasing.requisitions.filter.${value}`),
    })),
  });
  const filters = useFilters({ status }, { local: true });
  const requisitions = usePages('requisitions', 'requisitions.list', filters.values, { local: true });
  // Fetched apart from the requisitions, because the level a request is waiting at is read from
  // the approval and not from the row. It is undefined until loaded, which decisionLines allows
  // for.
  const pending = useQuery('approvals.list', { scope: 'pending' }).data;
  const custom = useCustomColumns('expense_requisitions', requisitions.rows);
  // Holds a row to edit, 'new' for an empty editor, or null when it is closed.
  const [edited, setEdited] = useEditedRow<RequisitionRow, 'new'>(requisitions.rows);
  const [viewed, setViewed] = useState<RequisitionRow | null>(null);
  // Kept in state because turning down takes two steps: the row action stores the row here, and
  // the call is made when the dialog is confirmed with a note.
  const [declined, setDeclined] = useState<RequisitionRow | null>(null);
  const rowActions = useRowActions({ onSpend, onTurnDown: setDeclined });
  // Comes with the list's own answer; 0 until that arrives, which keeps the notice hidden.
  const awaiting = requisitions.query.data?.awaiting ?? 0;

  // Says who the decision rests with. A requisition with a pending approval shows the level it
  // waits at; any other shows the name of whoever decided. Entity ids are compared together with
  // the area, since approvals of other kinds of record could have the same id. Levels count from 1
  // and the array from 0, so current_level 2 reads levels[1]. Until the pending approvals have
  // loaded, the decider's name is shown.
  function decisionLines({ id, decider_name, decision_note }: RequisitionRow) {
    const request = pending?.find(({ area, entity_id }) => area === 'requisition' && entity_id === id);
    const level =
      request &&
      t('purchasing.requisitions.waiting_level', {
        level: request.current_level,
        levels: request.total_levels,
        name: request.levels[request.current_level - 1]?.name ?? '',
      });
    return (
      <>
        {level ?? decider_name}
        {decision_note && <span className="requisition-note">{decision_note}</span>}
      </>
    );
  }

  // False without the permission, which renders nothing. The same button serves the page header
  // and the empty list.
  const requestFunds = mayRequest && (
    <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
      {t('purchasing.requisitions.request_funds')}
    </Button>
  );

  return (
    <>
      <PageActions>{requestFunds}</PageActions>
      <List
        {...requisitions}
        label={t('finance.expenses.tabs.requests')}
        filters={filters}
        barEnd={
          awaiting > 0 && (
            <span className="requisitions-awaiting">
              {t('purchasing.requisitions.awaiting', { count: awaiting })}
            </span>
          )
        }
        onOpen={(row) =>
          row.status === 'draft' && row.requested_by === myId ? setEdited(row) : setViewed(row)
        }
        rowName={({ reference_no }) => reference_no}
        rowActions={rowActions}
        columns={[
          {
            title: t('purchasing.requisitions.col.reference'),
            field: 'reference_no',
            as: 'code',
            tone: () => 'muted',
            phone: 'bare',
          },
          {
            title: t('purchasing.requisitions.col.what_for'),
            field: 'title',
            main: true,
            // With a single line the title says enough, so the count appears from two lines on.
            sub: ({ items }) =>
              items.length > 1 && t('purchasing.requisitions.lines', { count: items.length }),
          },
          { title: t('purchasing.requisitions.needed_by'), field: 'needed_by', as: 'date' },
          { title: t('purchasing.requisitions.col.requested_by'), field: 'requester_name' },
          {
            title: t('purchasing.requisitions.col.decision'),
            field: 'status',
            phone: 'bare',
            cell: (row) => <RequisitionBadge status={row.status} />,
            sub: decisionLines,
          },
          ...custom,
          {
            title: t('purchasing.requisitions.col.amount'),
            field: 'amount',
            as: 'money',
            strong: true,
            phone: 'end',
          },
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
        ]}
        empty={{
          icon: ClipboardList,
          title: t('purchasing.requisitions.empty_title'),
          message: t('purchasing.requisitions.empty_message'),
          action: requestFunds,
        }}
      />
      {edited && (
        <RequisitionEditor
          requisition={edited === 'new' ? undefined : edited}
          categories={categories}
          onClose={() => setEdited(null)}
        />
      )}
      {viewed && <RequisitionSheet requisition={viewed} onClose={() => setViewed(null)} />}
      {declined && (
        <ReasonDialog
          title={t('purchasing.requisitions.turn_down_title', { reference: declined.reference_no })}
          description={`${declined.title} · ${money(declined.amount)}`}
          label={t('purchasing.requisitions.why')}
          hint={t('purchasing.requisitions.why_hint')}
          minLength={3}
          cancelLabel={t('purchasing.requisitions.keep_open')}
          confirmLabel={t('purchasing.requisitions.turn_it_down')}
          failed={t('common.toast.did_not_work')}
          onConfirm={async (note) => {
            // If this call is refused, the message below is not reached and nobody is told that
            // the requisition was turned down.
            await call('requisitions.decide', { id: declined.id, approve: false, note });
            push({ title: t('purchasing.requisitions.turned_down'), level: 'info' });
          }}
          onClose={() => setDeclined(null)}
        />
      )}
    </>
  );
}

/** What a row offers to the signed-in person. */
function useRowActions({
  onSpend,
  onTurnDown,
}: Pick<Props, 'onSpend'> & { onTurnDown: (row: RequisitionRow) => void }) {
  const { t } = useT();
  const { push } = useToast();
  const { attempt } = useAttempt();
  const { can, session } = useApp();
  const [busyId, setBusyId] = useState<number | null>(null);
  const failed = t('common.toast.did_not_work');

  // The hooks above run once for the tab, and this function then runs for each row. It must not
  // call hooks itself, as the number of rows varies between renders.
  return (row: RequisitionRow): (Action | false)[] => {
    const { id, status, reference_no: reference } = row;
    // Ownership opens sending and withdrawing, and closes deciding: someone with the right to
    // approve still gets no decision buttons on their own request.
    const mine = row.requested_by === session?.id;
    const decides = status === 'submitted' && !mine && can('expense.approve');
    // A single busy id serves the whole list, so the loading state shows on the row whose work
    // started last.
    const loading = busyId === id;

    // Common path of the steps that end in a message: optional question, busy mark, call, message.
    // The mark is set inside the work, so it belongs to the call and not to the question. It is
    // cleared after attempt returns, outside the work, so that a call whose failure attempt has
    // dealt with does not leave the row loading.
    async function run(work: () => Promise<ToastMessage>, ask?: ConfirmOptions) {
      await attempt(
        async () => {
          setBusyId(id);
          push(await work());
        },
        { ask, failed },
      );
      setBusyId(null);
    }

    // The message is built from the approval that comes back, with the plain "sent" text passed in
    // as one possible wording; approve does the same with its own text.
    async function send() {
      const { approval } = await call('requisitions.submit', { id });
      return approvalOutcome(approval, reference, t('purchasing.requisitions.sent'));
    }
    async function approve() {
      // Sends the amount of the row, the same figure the confirmation showed, so the server is
      // told what sum the person agreed to.
      const { approval } = await call('requisitions.decide', { id, approve: true, amount: row.amount });
      return approvalOutcome(approval, reference, t('purchasing.requisitions.approved'));
    }
    async function withdraw(): Promise<ToastMessage> {
      await call('requisitions.cancel', { id });
      return { title: t('purchasing.requisitions.withdrawn'), level: 'success' };
    }
    // Only approval asks first in this way; turning down has its own dialog, where a reason must
    // be given.
    const confirmApproval = () =>
      run(approve, {
        title: t('purchasing.requisitions.approve_title', { reference }),
        message: t('purchasing.requisitions.approve_message', {
          title: row.title,
          amount: money(row.amount),
          name: row.requester_name ?? '—',
        }),
        confirmLabel: t('purchasing.requisitions.approve'),
        tone: 'primary',
      });

    // Conditions that fail leave false in the list, which the type allows. For someone else's
    // submitted request, a person who may approve gets approve and turn down. Once it is approved,
    // recording the spending is open to whoever may create expenses, the requester included.
    return [
      mine &&
        status === 'draft' && { label: t('purchasing.requisitions.send'), loading, onClick: () => run(send) },
      decides && {
        label: t('purchasing.requisitions.approve'),
        primary: true,
        loading,
        onClick: confirmApproval,
      },
      decides && { label: t('purchasing.requisitions.turn_down'), loading, onClick: () => onTurnDown(row) },
      status === 'approved' &&
        can('expense.create') && {
          label: t('purchasing.requisitions.record_spending'),
          primary: true,
          // Does not go through run, as there is no message to show: the draft is passed to
          // onSpend and the page moves to the spending tab with the editor open. The expense
          // itself is recorded when that editor is saved.
          onClick: () => attempt(() => call('requisitions.toExpense', { id }).then(onSpend), { failed }),
        },
      mine &&
        canWithdraw(status) && {
          label: t('purchasing.requisitions.withdraw'),
          icon: Trash2,
          iconOnly: true,
          loading,
          // canWithdraw decides by status alone, so the check for ownership has to stand beside
          // it.
          onClick: () => run(withdraw),
        },
    ];
  };
}
