/** What can be made to wait for approval, level by level. */
export const APPROVAL_AREAS = [
  'requisition',
  'purchase_order',
  'stock_transfer',
  'stock_count',
  'stock_issue',
  'leave_request',
  'payroll_run',
] as const;
export type ApprovalArea = (typeof APPROVAL_AREAS)[number];

export type ApprovalLevel = Readonly<{
  name: string;
  role_codes: readonly string[];
  permissions: readonly string[];
  /** Minor units: the level is asked from this amount on. */
  min_amount: number;
}>;

export type ApprovalWorkflow = Readonly<{
  enabled: boolean;
  /** Minor units: below it no approval is asked. */
  min_amount: number;
  distinct_approvers: boolean;
  levels: readonly ApprovalLevel[];
}>;

export type ApprovalWorkflows = Readonly<Partial<Record<ApprovalArea, ApprovalWorkflow>>>;
