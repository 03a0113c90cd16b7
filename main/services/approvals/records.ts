import type { ApprovalLevel } from '../../../shared/settings/approvals.ts';
import type { Tables } from '../../db/tables.ts';

/** What the channels of the approvals answer. */
export interface ApprovalAnswers {
  'approvals.list': ApprovalRequest[];
  'approvals.trail': ApprovalRequest | null;
  'approvals.decide': { request: ApprovalRequest; finalized: boolean };
  'approvals.approvers': { id: number; full_name: string }[];
}

/** One document's way through the levels that applied to it when it was sent. */
export type ApprovalRequest = Omit<
  Tables['approval_requests'],
  'status' | 'levels_json' | 'distinct_approvers'
> & {
  status: 'pending' | 'approved' | 'rejected' | 'cancelled';
  requester_name: string | null;
  levels: readonly ApprovalLevel[];
  distinct_approvers: boolean;
  steps: ApprovalStep[];
  /** Why the person who reads it may not decide it now, in English. Background work reads it without these two. */
  blocked_reason?: string | null;
  can_decide?: boolean;
};

export type ApprovalStep = Omit<Tables['approval_steps'], 'decision'> & {
  decision: 'approved' | 'rejected';
  user_name: string | null;
};
