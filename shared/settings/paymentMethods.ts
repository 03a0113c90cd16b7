/** The hidden method of the tender that carries lay-by money into a sale. Only checkout adds it. */
export const LAYBY_METHOD_CODE = 'layby';

/**
 * Whether real money changes hands by this method. An account, a gift card or a voucher only moves a balance that
 * checkout keeps, and the hidden lay-by tender stands for money that was taken earlier.
 */
export function isMoneyMethod({ code, kind }: { code: string; kind: string }): boolean {
  return !['credit', 'gift', 'voucher'].includes(kind) && code !== LAYBY_METHOD_CODE;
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
