import type { ApprovalRequest } from '../../../main/services/approvals/records.ts';
import type { ApprovalsWaiting } from '../../../main/services/staff/records.ts';
import type { ApprovalArea } from '../../../shared/settings/approvals.ts';
import { storedText } from '../../core/refusals.ts';

const AREA_KIND = {
  requisition: 'requisition',
  purchase_order: 'purchase',
  stock_transfer: 'transfer',
  stock_count: 'count',
  stock_issue: 'issue',
  leave_request: 'leave',
  payroll_run: 'payroll',
} as const satisfies Record<ApprovalArea, string>;

export type InboxRow = {
  /** The document's id. */
  id: number;
  kind: (typeof AREA_KIND)[ApprovalArea];
  reference: string;
  what: string | null;
  amount: number;
  created_at: string;
  raised_by: string | null;
  raised_by_id: number | null;
  /** Absent for a document that is approved directly, without a workflow. */
  request?: ApprovalRequest;
};

export function fromRequest(request: ApprovalRequest): InboxRow {
  return {
    id: request.entity_id,
    kind: AREA_KIND[request.area as ApprovalArea],
    reference: request.reference ? storedText(request.reference) : '',
    what: request.summary && storedText(request.summary),
    amount: request.amount,
    created_at: request.created_at,
    raised_by: request.requester_name,
    raised_by_id: request.requested_by,
    request,
  };
}

/** Everything that waits for the user, oldest first. */
export function inboxRows(requests: readonly ApprovalRequest[], direct: ApprovalsWaiting): InboxRow[] {
  return [
    ...requests.map(fromRequest),
    ...direct.requisitions.map(
      (requisition): InboxRow => ({ ...requisition, kind: 'requisition', what: requisition.description }),
    ),
    ...direct.purchaseOrders.map(
      (order): InboxRow => ({ ...order, kind: 'purchase', what: order.supplier_name }),
    ),
  ].sort((a, b) => a.created_at.localeCompare(b.created_at));
}

export const rowKey = ({ kind, id }: InboxRow): string => `${kind}:${id}`;

/** Nobody decides their own request. A buyer may approve their own order while no workflow applies. */
export function isOwn(row: InboxRow, userId: number | undefined): boolean {
  return (row.request !== undefined || row.kind === 'requisition') && row.raised_by_id === userId;
}

/** The level at which a request waits, as message parameters. */
export function levelOf({ current_level, levels }: ApprovalRequest) {
  return { level: current_level, total: levels.length, name: levels[current_level - 1]?.name ?? '' };
}

export const atLastLevel = ({ current_level, levels }: ApprovalRequest): boolean =>
  current_level === levels.length;
