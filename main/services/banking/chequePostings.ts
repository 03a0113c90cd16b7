import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { JournalReferenceType } from '../../db/references.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import { bringBack } from '../ledger/deletedDebts.ts';
import { accountMapping, mappedCode } from '../ledger/mapping.ts';
import { postJournal, reverseEntries } from '../ledger/posting.ts';
import { changeSupplierBalance } from '../purchasing/balance.ts';
import { paySupplier } from '../purchasing/payments.ts';
import { receiveCustomerPayment } from '../receivables/payments.ts';
import { whenPaid } from '../settings/clock.ts';
import { requireBank } from './bankAccounts.ts';
import type { Cheque } from './records.ts';

/**
 * An issued cheque is posted by the date on it, and a received one by the day on which it cleared. One that settles an
 * account is an ordinary payment, which goes through "card and bank"; a second entry takes it on to its bank's own account.
 */

const CARD_AND_BANK = '1010';
/** A data reset that clears a customer or a supplier moves what was owed into equity. */
const WRITTEN_OFF = '3000';

type Posted = Pick<Cheque, 'payment_id' | 'journal_entry_id'>;

export function postIssuedCheque(ctx: ServiceContext, cheque: Cheque): Posted {
  const bank = requireBank(ctx, cheque.bank_account_id).ledger_code;
  const date = whenPaid(ctx, cheque.cheque_date).entry_date;
  const memo = english('finance.memo.cheque', { cheque: cheque.cheque_no, name: cheque.party_name });
  if (cheque.purpose === 'other') {
    const transfer = { memo, from: bank, to: cheque.counter_account!, date };
    return { payment_id: null, journal_entry_id: postTransfer(ctx, cheque, transfer) };
  }
  const payment_id = paySupplier(ctx, {
    supplier_id: cheque.supplier_id!,
    paid_on: date,
    ...asPayment(ctx, cheque),
  });
  postTransfer(ctx, cheque, { memo, from: bank, to: CARD_AND_BANK, date });
  return { payment_id, journal_entry_id: entryIds(ctx, 'supplier_payment', payment_id).at(-1) ?? null };
}

/** The bank has the money, so whatever the customer doesn't owe by now becomes credit on their account. */
export function postReceivedCheque(ctx: ServiceContext, cheque: Cheque, clearedOn?: string | null): Posted {
  const bank = requireBank(ctx, cheque.bank_account_id).ledger_code;
  const date = whenPaid(ctx, clearedOn).entry_date;
  const memo = english('finance.memo.cheque_cleared', { cheque: cheque.cheque_no, name: cheque.party_name });
  if (cheque.purpose === 'other' || !cheque.customer_id) {
    const from = cheque.purpose === 'other' ? cheque.counter_account! : WRITTEN_OFF;
    const transfer = { memo, from, to: bank, date };
    return { payment_id: null, journal_entry_id: postTransfer(ctx, cheque, transfer) };
  }
  const payment_id = receiveCustomerPayment(ctx, {
    customer_id: cheque.customer_id,
    paid_on: date,
    ...asPayment(ctx, cheque),
    restIsCredit: true,
  });
  // Deleted while the cheque was at the bank: nobody would see what the business owes them now.
  const customer = storedCustomer(ctx, cheque.customer_id);
  if (customer.deleted_at) bringBack(ctx, 'customers', customer);
  postTransfer(ctx, cheque, { memo, from: CARD_AND_BANK, to: bank, date });
  return { payment_id, journal_entry_id: entryIds(ctx, 'customer_payment', payment_id).at(-1) ?? null };
}

/**
 * Undoes an issued cheque that will never be paid, and returns the entry. It goes onto the accounts that the cheque
 * was posted to, even if its bank account is kept on another by now.
 */
export function reverseIssuedCheque(
  ctx: ServiceContext,
  cheque: Cheque,
  outcome: 'bounced' | 'cancelled',
  date: string,
): number | null {
  const { id, purpose, journal_entry_id } = cheque;
  const memo = english(`finance.memo.cheque_${outcome}`, {
    cheque: cheque.cheque_no,
    name: cheque.party_name,
  });
  if (purpose === 'account') changeSupplierBalance(ctx, cheque.supplier_id!, cheque.amount);
  const reversal = journal_entry_id
    ? reverseEntries(ctx, [journal_entry_id, ...entryIds(ctx, 'cheque', id)], {
        entry_date: date,
        memo,
        reference_type: 'cheque',
        reference_id: id,
      })
    : // A cheque from another till can arrive before its entries do.
      postTransfer(ctx, cheque, {
        memo,
        from: purpose === 'account' ? '2000' : cheque.counter_account!,
        to: requireBank(ctx, cheque.bank_account_id).ledger_code,
        date,
      });
  if (purpose === 'account' && !cheque.supplier_id)
    postTransfer(ctx, cheque, { memo, from: WRITTEN_OFF, to: '2000', date });
  return reversal;
}

/** What ends a cheque, which the bank pays or refuses once. */
export const endOf = (cheque: { uuid: string }) => [cheque.uuid, 'end'];

/**
 * For cheques that another computer saw paid. One that was written here, and taken for bounced or cancelled, has left the
 * bank after all.
 */
export function bookPaidAfterAll(ctx: ServiceContext, chequeIds: ReadonlySet<number>): void {
  const paid = ctx.db
    .prepare<Cheque>(
      `SELECT * FROM cheques WHERE id IN (SELECT value FROM json_each(?)) AND direction = 'issued' AND status = 'cleared'`,
    )
    .all(JSON.stringify([...chequeIds]));
  for (const cheque of paid) {
    const reversals = [0, 1].flatMap(
      (place) => writtenInAct(ctx.db, 'journal_entries', endOf(cheque), place) ?? [],
    );
    const act = [cheque.uuid, 'paid after all'];
    if (reversals.length === 0 || writtenInAct(ctx.db, 'journal_entries', act)) continue;
    const memo = english('finance.memo.cheque', { cheque: cheque.cheque_no, name: cheque.party_name });
    asSameAct(ctx, act, () =>
      reverseEntries(ctx, reversals, { memo, reference_type: 'cheque', reference_id: cheque.id }),
    );
  }
}

function asPayment(ctx: ServiceContext, { amount, cheque_no, memo }: Cheque) {
  const method = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM payment_methods WHERE kind = 'cheque' AND is_active = 1 AND deleted_at IS NULL
       ORDER BY sort_order, id`,
    )
    .get();
  return {
    amount,
    payment_method_id: method?.id ?? null,
    reference: english('finance.memo.cheque_number', { number: cheque_no }),
    note: memo,
  };
}

type Transfer = { memo: string; from: string; to: string; date?: string | null | undefined };

/** Posts nothing where both are one account by now: a reconciliation would list the money coming and going. */
function postTransfer(
  ctx: ServiceContext,
  { id, amount }: Cheque,
  { memo, from, to, date }: Transfer,
): number | null {
  const mapping = accountMapping(ctx);
  if (mappedCode(mapping, from) === mappedCode(mapping, to)) return null;
  return postJournal(ctx, {
    entry_date: date ?? null,
    memo,
    reference_type: 'cheque',
    reference_id: id,
    lines: [
      { account: to, debit: amount },
      { account: from, credit: amount },
    ],
  });
}

function entryIds(ctx: ServiceContext, type: JournalReferenceType, id: number): number[] {
  return ctx.db
    .prepare<{ id: number }>(
      'SELECT id FROM journal_entries WHERE reference_type = ? AND reference_id = ? ORDER BY id',
    )
    .all(type, id)
    .map((entry) => entry.id);
}
