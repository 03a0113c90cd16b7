/**
 * Wording for taking one or several payments. {n} tells the fields of a split payment apart: with
 * n = 2 the label reads “Amount, payment 2”.
 */
export const fashionTender = {
  'fashion.tender.paid_by': 'Paid by',
  'fashion.tender.method': 'Paid by, payment {n}',
  'fashion.tender.amount': 'Amount',
  'fashion.tender.amount_n': 'Amount, payment {n}',
  'fashion.tender.code_n': 'Card code, payment {n}',
  'fashion.tender.card_code': 'Gift card or voucher code',
  'fashion.tender.remove': 'Remove this payment',
  'fashion.tender.split': 'Split the payment',
  'fashion.tender.suggested_total': 'Suggested {suggested} · total {total}',
  'fashion.tender.total': 'Total {total}',
} as const;
