/** The hidden methods of the tenders that carry lay-by money and deposits into a sale. Only checkout adds them. */
export const LAYBY_METHOD_CODE = 'layby';
export const DEPOSIT_METHOD_CODE = 'work_deposit';

/** Whether the method stands for money that was taken earlier. Nobody can pay or be paid back with it. */
export function isPaidEarlier({ code }: { code: string }): boolean {
  return code === LAYBY_METHOD_CODE || code === DEPOSIT_METHOD_CODE;
}

/**
 * Whether real money changes hands by this method. An account, a gift card or a voucher only moves a balance that
 * checkout keeps.
 */
export function isMoneyMethod(method: { code: string; kind: string }): boolean {
  return !['credit', 'gift', 'voucher'].includes(method.kind) && !isPaidEarlier(method);
}

export const PAYMENT_KINDS = [
  'cash',
  'card',
  'bank',
  'mobile',
  'wallet',
  'credit',
  'cheque',
  'gift',
  'voucher',
  'custom',
  'online',
] as const;

/** "Mobile Money" becomes mobile_money. */
export function paymentMethodCode(text: string): string {
  return text.toLowerCase().replace(/[^a-z0-9_]+/g, '_');
}
