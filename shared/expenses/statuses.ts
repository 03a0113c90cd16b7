export const REQUISITION_STATUSES = [
  'draft',
  'submitted',
  'approved',
  'spent',
  'rejected',
  'cancelled',
] as const;

export type RequisitionStatus = (typeof REQUISITION_STATUSES)[number];

/** Whoever raised a requisition may take it back until it is spent or turned down. */
export function canWithdraw(status: RequisitionStatus): boolean {
  return status === 'draft' || status === 'submitted' || status === 'approved';
}

export const CHEQUE_STATUSES = ['pending', 'deposited', 'cleared', 'bounced', 'cancelled'] as const;

export type ChequeStatus = (typeof CHEQUE_STATUSES)[number];
export type ChequeDirection = 'received' | 'issued';

type ChequeState = { direction: ChequeDirection; status: ChequeStatus };

export function isOpenCheque({ status }: ChequeState): boolean {
  return status === 'pending' || status === 'deposited';
}

export function canDeposit({ direction, status }: ChequeState): boolean {
  return direction === 'received' && status === 'pending';
}

/** Only a cheque that the bank has, or may get any day, can clear or bounce. */
export function awaitsBank({ direction, status }: ChequeState): boolean {
  return status === (direction === 'received' ? 'deposited' : 'pending');
}

/** Where a cheque that settles no account is posted, unless another account is chosen. */
export const DEFAULT_COUNTER_ACCOUNT = { received: '4300', issued: '6000' } as const;
