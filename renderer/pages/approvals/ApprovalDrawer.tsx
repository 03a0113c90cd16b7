/*
 * Shows one document that waits for a decision and lets the user approve it or turn it down.
 * Orders and requisitions are loaded in full, while the other kinds show only what their row says.
 * Approving is left to the caller, which also reports when it is under way. Turning down happens
 * here in two steps: the first button swaps the footer, and the second sends the decision, with a
 * reason or after a confirmation. The drawer closes itself only when that succeeds.
 */
import { useState } from 'react';
import { Link } from 'react-router';

import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { useQuery } from '../../core/queries.ts';
import { ApprovalSteps, approvalAmount } from '../../features/approvals/index.ts';
import {
  Button,
  Drawer,
  Facts,
  Loaded,
  Notice,
  Stack,
  TableSkeleton,
  TextField,
  useAttempt,
} from '../../kit/index.ts';
import { turnDown } from './decisions.ts';
import { atLastLevel, type InboxRow } from './inboxRows.ts';
import { OrderBreakdown } from './OrderBreakdown.tsx';
import { RequisitionBreakdown } from './RequisitionBreakdown.tsx';

type Props = {
  row: InboxRow;
  /**
   * True when the user raised the document. It blocks both decisions and shows a notice that says
   * why.
   */
  own: boolean;
  approving: boolean;
  onApprove: () => void;
  /**
   * Handed to the attempt at turning down as its refused callback. It is separate from `onClose`,
   * which this drawer calls after a success.
   */
  onRefused: () => void;
  onClose: () => void;
};

/** One waiting document, with its approval steps and the buttons that decide it. */
export function ApprovalDrawer({ row, own, approving, onApprove, onRefused, onClose }: Props) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const [declining, setDeclining] = useState(false);
  const [note, setNote] = useState('');
  const { id, kind, reference, request } = row;
  // Hooks can't be called conditionally, so both queries are set up and the kind enables at most
  // one of them.
  const order = useQuery('purchasing.get', { id }, { enabled: kind === 'purchase' });
  const requisition = useQuery('requisitions.get', { id }, { enabled: kind === 'requisition' });
  // A document with a request behind it, and any requisition, is turned down with a written
  // reason. What remains, such as an order without a request, is cancelled instead, after a
  // confirmation and without a note.
  const needsNote = request !== undefined || kind === 'requisition';
  // Only an explicit false blocks. Without a request, or when it doesn't say, the user may decide.
  // The approve button has one more condition: without a request it also waits until the document
  // has loaded, so nobody approves what isn't on the screen yet.
  const blocked = own || request?.can_decide === false;
  const link = documentLink(row);
  const when = dateTime(row.created_at);

  // Asks for confirmation only when no reason is needed, since typing one is already a deliberate
  // step. After a failure the drawer stays open with the note still in place, ready for another
  // try.
  async function decline() {
    const cancelling = {
      title: t('staff.approvals.cancel_title', { reference }),
      message: t('staff.approvals.cancel_message'),
      confirmLabel: t('staff.approvals.cancel_the_order'),
      cancelLabel: t('common.actions.back'),
    };
    const done = await attempt(() => turnDown(row, note), {
      ask: needsNote ? undefined : cancelling,
      done: t('staff.approvals.turned_down', { reference }),
      failed: t('staff.approvals.could_not_turn_down'),
      refused: onRefused,
    });
    if (done) onClose();
  }

  // Without a request the label names the amount. With one it names the level, except at the last
  // level, where it calls the approval final and gives the amount. If the request has no amount,
  // the label with the level is used there too.
  function approveLabel(): string {
    const amount = approvalAmount(request?.area, row.amount);
    if (!request) return t('staff.approvals.approve_amount', { amount });
    return atLastLevel(request) && request.amount !== undefined
      ? t('staff.approvals.final_approval', { amount })
      : t('staff.approvals.approve_level', { level: request.current_level });
  }

  // The order of the checks matters. A loading error is replaced by the summary only if there is a
  // request; without one, the error is left for `Loaded` to show. The other kinds have no query,
  // so they must leave before the requisition's breakdown is reached.
  function details() {
    // An approver may be allowed to decide a document without being allowed to read it.
    if (request && (kind === 'purchase' ? order.error : requisition.error)) return <Summary row={row} />;
    const waiting = <TableSkeleton rows={4} cols={3} />;
    if (kind === 'purchase') {
      return (
        <Loaded query={order} waiting={waiting}>
          {(loaded) => <OrderBreakdown order={loaded} />}
        </Loaded>
      );
    }
    if (kind !== 'requisition') return <Summary row={row} />;
    return (
      <Loaded query={requisition} waiting={waiting}>
        {(loaded) => <RequisitionBreakdown requisition={loaded} />}
      </Loaded>
    );
  }

  return (
    <Drawer
      size="lg"
      title={t('staff.approvals.drawer_title', { kind: t(`staff.approvals.kind.${kind}`), reference })}
      description={
        row.raised_by
          ? t('staff.approvals.raised_by_line', { name: row.raised_by, when })
          : t('staff.approvals.raised_by_someone', { when })
      }
      onClose={onClose}
      footer={
        <>
          {link && mayOpen(link.to) && (
            <Link className="button subtle" to={link.to}>
              {t(link.label)}
            </Link>
          )}
          <span className="push" />
          {declining ? (
            <>
              <Button key="back" onClick={() => setDeclining(false)}>
                {t('common.actions.back')}
              </Button>
              <Button
                key="decline"
                variant="danger"
                loading={busy}
                disabled={needsNote && note.trim() === ''}
                onClick={decline}
              >
                {t(needsNote ? 'staff.approvals.turn_it_down' : 'staff.approvals.cancel_the_order')}
              </Button>
            </>
          ) : (
            <>
              <Button disabled={blocked || approving} onClick={() => setDeclining(true)}>
                {t(needsNote ? 'staff.approvals.turn_down' : 'staff.approvals.cancel_order')}
              </Button>
              <Button
                variant="primary"
                loading={approving}
                disabled={blocked || (!request && !(kind === 'purchase' ? order : requisition).data)}
                onClick={onApprove}
              >
                {approveLabel()}
              </Button>
            </>
          )}
        </>
      }
    >
      <Stack>
        {own && <Notice tone="warn">{t('staff.approvals.own_request')}</Notice>}
        {request && <ApprovalSteps request={request} />}
        {details()}
        {declining && needsNote && (
          <TextField
            required
            autoFocus
            maxLength={1000}
            label={t('staff.approvals.decline_reason')}
            hint={t('staff.approvals.decline_hint')}
            value={note}
            onChange={setNote}
          />
        )}
      </Stack>
    </Drawer>
  );
}

/**
 * Orders and issues open by their id, while transfers and counts lead to their list. Other kinds
 * have no link. The caller still checks whether the user may open the page. `as const` keeps each
 * label as a literal type, so that it isn't widened to any string.
 */
function documentLink({ kind, id }: InboxRow) {
  switch (kind) {
    case 'purchase':
      return { to: `/purchases/${id}`, label: 'staff.approvals.open_order' } as const;
    case 'transfer':
      return { to: '/inventory/transfers', label: 'staff.approvals.open_transfers' } as const;
    case 'count':
      return { to: '/inventory/counts', label: 'staff.approvals.open_counts' } as const;
    case 'issue':
      return { to: `/inventory/issues?id=${id}`, label: 'staff.approvals.open_issue' } as const;
    default:
      return null;
  }
}

/** What the request itself says about its document. */
function Summary({ row: { kind, what, amount } }: { row: InboxRow }) {
  // Leave and payroll have nothing to show here. For transfers, counts and issues the amount is a
  // stock value, with a wording of its own for counts, and a further line tells what the final
  // approval does. For other kinds the value of that line is false.
  const { t } = useT();
  if (kind === 'leave' || kind === 'payroll') return null;
  const movesStock = kind === 'transfer' || kind === 'count' || kind === 'issue';
  const stockValue =
    kind === 'count' ? 'staff.approvals.stock_value_corrects' : 'staff.approvals.value_at_cost';
  return (
    <Facts
      items={[
        { label: t('staff.approvals.col.what'), value: what || '—' },
        {
          label: t(movesStock ? stockValue : 'staff.approvals.col.amount'),
          value: approvalAmount(undefined, amount),
        },
        {
          label: t('staff.approvals.on_final_yes'),
          value: movesStock && t(`staff.approvals.final_yes.${kind}`),
        },
      ]}
    />
  );
}
