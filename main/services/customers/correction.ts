import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { type JournalPosting, postJournal, signedLine } from '../ledger/posting.ts';
import { dayOf } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { changeAccountBalance } from './balance.ts';

type Correction = Pick<
  Tables['customer_payments'],
  'customer_id' | 'amount' | 'payment_method_id' | 'note' | 'created_at'
> & {
  reference?: string | null;
  sale_id?: number;
  is_opening?: boolean;
  account: '1010' | '3000' | '4000';
  reverses?: JournalPosting['reverses'];
};

/**
 * Puts a customer's account right by a payment that nobody takes at a till, such as once it is known what several computers
 * did. Below 0, the customer owes more. `account` bears the other side.
 */
export function correctCustomerAccount(ctx: ServiceContext, correction: Correction): void {
  const { account, reverses, ...payment } = correction;
  const { customer_id, amount, note, created_at, is_opening } = payment;
  const receipt_no = is_opening ? null : nextDocumentNumber(ctx, 'customer_payment');
  const id = insertRow(ctx, 'customer_payments', { ...payment, receipt_no });
  changeAccountBalance(ctx, customer_id, -amount);
  postJournal(ctx, {
    reference_type: 'customer_payment',
    reference_id: id,
    reverses,
    entry_date: dayOf(ctx, created_at),
    memo: note ?? '',
    lines: [signedLine(account, amount), signedLine('1100', -amount)],
  });
}
