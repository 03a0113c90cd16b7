/*
 * Shows the approvals that wait for the user and, below them, pending requests that the user can't
 * decide now. Requests from workflows and documents approved directly both become InboxRow values,
 * so the lists and the drawer treat them alike. Approving from a list or from the drawer runs
 * through approveRow, which reloads all three queries afterwards, and so does a refusal in the
 * drawer.
 */
import { Stamp } from 'lucide-react';
import { useState } from 'react';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { approvalAmount } from '../../features/approvals/index.ts';
import { Page } from '../../features/page/index.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { List, type ListColumn, Stack, Tag, useAttempt, useToast } from '../../kit/index.ts';
import { ApprovalDrawer } from './ApprovalDrawer.tsx';
import { approve } from './decisions.ts';
import { atLastLevel, fromRequest, type InboxRow, inboxRows, isOwn, levelOf, rowKey } from './inboxRows.ts';

export default function ApprovalsPage() {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const { attempt } = useAttempt();
  const userId = useApp((app) => app.session?.id);
  // Requisitions and purchase orders that are approved without a workflow; their rows carry no
  // request.
  const direct = useQuery('staff.approvals');
  const waiting = useQuery('approvals.list', { scope: 'waiting' });
  const pending = useQuery('approvals.list', { scope: 'pending' });
  // The row as it was when clicked. It serves to find the current row by its key, and is shown
  // itself once that row has left both lists.
  const [chosen, setOpened] = useState<InboxRow | null>(null);
  // Key of the row being approved, or null. While it is set, the approve buttons of all rows are
  // disabled, so approvals run one at a time.
  const [approving, setApproving] = useState<string | null>(null);
  // Undefined until the direct documents have arrived, while missing workflow requests count as
  // none. The list's query prop follows the same order: direct first, then waiting.
  const mine = direct.data && inboxRows(waiting.data ?? [], direct.data);
  // Requests the user can decide are left out, since they belong in the list above.
  const elsewhere = (pending.data ?? []).filter((request) => !request.can_decide).map(fromRequest);

  // As it is now, since its amount stands on the button that approves it.
  const opened =
    chosen && ([...(mine ?? []), ...elsewhere].find((row) => rowKey(row) === rowKey(chosen)) ?? chosen);

  // Also after a refusal: somebody else may have decided first.
  const reload = () => Promise.all([direct.revalidate(), waiting.revalidate(), pending.revalidate()]);

  // The order matters: the key is set before the call, and cleared only after the reload, so that
  // no button comes back to life over outdated rows. The drawer closes only when the attempt
  // succeeds.
  async function approveRow(row: InboxRow) {
    setApproving(rowKey(row));
    // If approve throws, no success toast is pushed and the error reaches attempt.
    const send = async () => toast.push(await approve(row));
    if (await attempt(send, { failed: t('staff.approvals.could_not_approve') })) setOpened(null);
    await reload();
    setApproving(null);
  }

  const kind = (row: InboxRow) => t(`staff.approvals.kind.${row.kind}`);
  // This column and the two below serve both lists, which keeps them alike.
  const amount: ListColumn<InboxRow> = {
    title: t('staff.approvals.col.amount'),
    field: 'amount',
    as: 'money',
    // The area goes along because a leave request counts days instead of money. It is undefined
    // for a row without a request.
    cell: (row) => approvalAmount(row.request?.area, row.amount),
    phone: 'end',
  };
  const raisedBy: ListColumn<InboxRow> = { title: t('staff.approvals.col.raised_by'), field: 'raised_by' };
  const reference: ListColumn<InboxRow> = {
    title: t('staff.approvals.col.reference'),
    field: 'reference',
    as: 'code',
    main: true,
    sub: kind,
  };
  const list = {
    rowKey,
    onOpen: setOpened,
    labels: {
      open: ({ reference }: InboxRow) => t('staff.approvals.details_of', { reference }),
      actions: t('staff.approvals.col.decision'),
    },
    empty: {
      icon: Stamp,
      title: t('staff.approvals.empty_title'),
      message: t('staff.approvals.empty_message'),
    },
  };

  return (
    <Page title={t('staff.approvals.title')} description={t('staff.approvals.description')}>
      <Stack>
        <List
          {...list}
          label={t('staff.approvals.title')}
          query={direct.data ? waiting : direct}
          rows={mine}
          columns={[
            reference,
            { title: t('staff.approvals.col.for'), field: 'what', phone: 'bare' },
            raisedBy,
            { title: t('staff.approvals.col.waiting_since'), field: 'created_at', as: 'dateTime' },
            {
              title: t('staff.approvals.col.level'),
              sort: false,
              // Only workflow requests have levels. With current_level 2 of 3 levels the cell
              // tells level 2 of 3; at 3 of 3 the tag for the final level joins it. A direct
              // document gets a dash.
              cell: ({ request }) =>
                request ? (
                  <>
                    {t('staff.approvals.level_of', levelOf(request))}{' '}
                    {atLastLevel(request) && <Tag>{t('staff.approvals.final')}</Tag>}
                  </>
                ) : (
                  '—'
                ),
            },
            amount,
          ]}
          rowActions={(row) => [
            {
              label: t('staff.approvals.approve'),
              ariaLabel: isOwn(row, userId)
                ? t('staff.approvals.own_hint')
                : t('staff.approvals.approve_ref', { reference: row.reference }),
              primary: true,
              loading: approving === rowKey(row),
              disabled: isOwn(row, userId) || approving !== null,
              // For a document without a workflow, approve sends the amount of this very row, so
              // what is approved is the figure on screen.
              onClick: () => approveRow(row),
            },
          ]}
        />
        {elsewhere.length > 0 && (
          <SettingsCard
            flush
            title={t('staff.approvals.climbing')}
            description={t('staff.approvals.climbing_description')}
          >
            <List
              {...list}
              label={t('staff.approvals.climbing')}
              rows={elsewhere}
              columns={[
                reference,
                raisedBy,
                {
                  title: t('staff.approvals.col.waiting_at'),
                  // Rows here come from fromRequest and so carry a request; the check is there
                  // because InboxRow makes it optional.
                  cell: ({ request }) => request && t('staff.approvals.level_of', levelOf(request)),
                },
                {
                  title: t('staff.approvals.col.who_can_approve'),
                  phone: 'bare',
                  // The cell stays empty when the request gives no blocked_reason.
                  cell: ({ request }) =>
                    request?.blocked_reason && sayAgain(translator, request.blocked_reason),
                },
                amount,
              ]}
            />
          </SettingsCard>
        )}
      </Stack>
      {opened && (
        <ApprovalDrawer
          row={opened}
          own={isOwn(opened, userId)}
          approving={approving !== null}
          onApprove={() => approveRow(opened)}
          onRefused={reload}
          onClose={() => setOpened(null)}
        />
      )}
    </Page>
  );
}
