export const PREORDER_STATUSES = ['waiting', 'ready', 'collected', 'cancelled'] as const;
export type PreorderStatus = (typeof PREORDER_STATUSES)[number];

export function isOpenPreorder(status: PreorderStatus): boolean {
  return status === 'waiting' || status === 'ready';
}

/** What is left of the deposit that was asked for, and never more than is owed. */
export function preorderDepositDue(preorder: {
  total: number;
  paid: number;
  deposit_requested: number;
}): number {
  return Math.max(0, Math.min(preorder.deposit_requested, preorder.total) - preorder.paid);
}
