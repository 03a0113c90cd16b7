/**
 * Supplies the English texts of the deposit receipt, along with lower-case words that name which
 * part of a payment was made. The 'printing.deposit.' keys live here too, so look for them beside
 * 'printing.work.'.
 */
export const printingWork = {
  'printing.deposit.title': 'Deposit receipt',
  'printing.deposit.number': 'Deposit no.',
  'printing.deposit.deposit': 'Deposit',
  'printing.deposit.still_owing': 'Still owing',
  'printing.deposit.total': 'Deposit taken',
  'printing.deposit.keep': 'Keep this receipt: the deposit comes off what you pay when you collect.',
  'printing.deposit.voided_because': 'Voided: {reason}',
  'printing.work.part.deposit': 'deposit',
  'printing.work.part.balance': 'balance',
  'printing.work.part.full': 'paid in full',
  'printing.work.part.charge': 'charge',
} as const;
