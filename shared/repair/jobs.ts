/** The workshop's stages, in their usual order. A job may move between them freely. */
export const REPAIR_FLOW = [
  'received',
  'diagnosis',
  'awaiting_approval',
  'approved',
  'repairing',
  'testing',
  'ready',
] as const;

export const REPAIR_STATUSES = [...REPAIR_FLOW, 'collected', 'cancelled'] as const;
export type RepairStatus = (typeof REPAIR_STATUSES)[number];

export function isOpenJob({ status }: { status: RepairStatus }): boolean {
  return status !== 'collected' && status !== 'cancelled';
}

/** Whether the customer may still have to agree to the price. */
export function isBeforeApproval({ status }: { status: string }): boolean {
  return REPAIR_FLOW.slice(0, REPAIR_FLOW.indexOf('approved')).some((stage) => stage === status);
}

/** Whether the total is what the customer pays, and not what an unfinished job has come to so far. */
export function hasPrice(job: { status: string; total: number; deposit: number }): boolean {
  const finished = job.status === 'ready' || job.status === 'collected';
  return finished || (job.total > 0 && job.total >= job.deposit);
}

/** Once the price is final, a deposit above it could never be counted. */
export function depositStillAsked(job: {
  status: string;
  total: number;
  deposit_requested: number;
  deposit: number;
}): number {
  const asked = job.status === 'ready' ? Math.min(job.deposit_requested, job.total) : job.deposit_requested;
  return Math.max(0, asked - job.deposit);
}
