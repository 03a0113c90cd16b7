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

export function depositStillAsked(job: { deposit_requested: number; deposit: number }): number {
  return Math.max(0, job.deposit_requested - job.deposit);
}
