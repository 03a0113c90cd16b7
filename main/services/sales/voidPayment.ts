/*
 * Voids a customer's payment by adding a negative one beside it; the first row stays as it was.
 * Payments on account and payments made with a sale are first brought into one shape, `Payment`,
 * so that the rest needs no second path. Inside one transaction the void is approved, checked,
 * given a drawer if it was cash, written with its allocations and journal entry, and audited. The
 * sales that the payment had covered then get their sums worked out again.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { dueDateFor } from '../../../shared/receivables/credit.ts';
import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { SALE_DUE, SALE_PAID } from '../../db/documentSums.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { drawerThatTook } from '../cash/drawer.ts';
import { drawerGivingBack } from '../cash/enteredCash.ts';
import { takeBackLeftToCount } from '../cash/leftToCount.ts';
import { changeAccountBalance } from '../customers/balance.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import { type JournalPosting, postJournal } from '../ledger/posting.ts';
import { tenderAccount } from '../ledger/tenders.ts';
import { TENDER_UUID } from '../receivables/paymentSources.ts';
import { getPayment } from '../receivables/payments.ts';
import type { PaymentDetail } from '../receivables/records.ts';
import { dayOf, today, whenPaid } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import { assertVisible } from '../users/visibility.ts';
import { approvalTrail, requireApproval } from './approvals.ts';
import { readSale } from './queries.ts';

/** What is taken back, and the sales that it had paid. */
type Payment = Pick<
  Tables['customer_payments'],
  'customer_id' | 'amount' | 'payment_method_id' | 'receipt_no' | 'shift_id' | 'created_at'
> & {
  /**
   * How much of the payment went to each sale. `takeBack` negates these shares one by one.
   */
  allocations: Pick<PaymentDetail['allocations'][number], 'sale_id' | 'amount'>[];
  /** Of the payment, or of the sale that it came with (`TENDER_UUID`). */
  uuid: string | null;
  /** Names the void on every computer. */
  act: (string | null)[];
  /**
   * The record whose journal entry is reversed: the payment itself, or the sale if it was paid at
   * the till.
   */
  source: NonNullable<JournalPosting['reverses']>;
  /** Where its money went in the ledger. */
  account: string;
};

/**
 * Takes back a payment that was entered wrongly or whose cheque bounced, by one on account below 0: what it had paid is
 * owed again, and its cash leaves the drawer that took it.
 */
export function voidPayment(ctx: ServiceContext, input: ChannelData<'payments.void'>): PaymentDetail {
  requireUser(ctx);
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.sales.reason_required_void_sale'));
  return ctx.db.transaction(() => {
    // Everything from here on is one transaction, so a refusal further down leaves nothing half
    // voided.
    const approver = requireApproval(ctx, 'sale.void', input.authorized_by, 'Voiding a payment');
    const payment = input.kind === 'sale' ? paidAtTill(ctx, input.id) : paidOnAccount(ctx, input.id);
    const { act } = payment;
    // The original keeps its positive amount, so only the act tells that it was voided already. An
    // amount of 0 or less is refused because `takeBack` stores its own rows negated, and a void
    // must not be voided in turn.
    if (payment.amount <= 0 || isDoneElsewhere(ctx, act) || writtenInAct(ctx.db, 'customer_payments', act))
      throw invalid(msg('errors.receivables.payment_already_voided'));

    const memo = english('finance.memo.void', { number: payment.receipt_no ?? `#${input.id}` });
    // A method counts as cash if its money goes to account 1000. Other methods skip the drawer
    // altogether.
    const isCash = tenderAccount(ctx, payment.payment_method_id, '1010') === '1000';
    // What another computer's drawer was to count with is taken back there, and leaves no other one.
    const isInDrawer = isCash && !asSameAct(ctx, act, () => takeBackLeftToCount(ctx, payment.source));
    // This only settles which drawer pays. The cash is moved by `giveBack` further down, which
    // needs the id of the new payment as its reference.
    const drawer = isInDrawer ? drawerGivingBack(ctx, payment, input) : null;
    // Without a drawer of its own the reversal is put on the shift that took the payment, if one
    // is found. Cash can't be dated back: its `day` stays null whatever `voided_on` says.
    const reversal = {
      memo,
      reason,
      shift_id: drawer ? drawer.shift_id : drawerThatTook(ctx, payment.shift_id)?.id,
      no_drawer: drawer?.no_drawer,
      day: isCash ? null : earlierDay(ctx, payment, input),
    };
    // Must run under the same `act` that was checked above, or a second void of this payment would
    // not be noticed.
    const id = asSameAct(ctx, act, () => takeBack(ctx, payment, reversal));
    drawer?.giveBack({ reason: memo, reference_type: 'customer_payment', reference_id: id });
    const after = { amount: payment.amount, reason, ...approvalTrail(ctx, approver) };
    audit(ctx, 'customer.payment_voided', 'customer', payment.customer_id, null, after);
    // Answers the new negative payment, not the one that was voided.
    return getPayment(ctx, { id });
  });
}

function paidOnAccount(ctx: ServiceContext, id: number): Payment {
  const { allocations } = getPayment(ctx, { id });
  const payment = requireRow(ctx, 'customer_payments', id, msg('errors.receivables.payment_missing'));
  const method = findRow(ctx, 'payment_methods', payment.payment_method_id ?? 0);
  // A payment whose method isn't found passes. One that was made with something other than money
  // is refused.
  if (method && !isMoneyMethod(method))
    throw invalid(msg('errors.sales.selected_payment_method_not_available'));
  // A cheque that cleared has its money in a bank account, so that account is credited before the
  // one of the method is considered.
  return {
    ...payment,
    allocations,
    act: [payment.uuid, 'void'],
    source: { reference_type: 'customer_payment', reference_id: id },
    account: bankOfCheque(ctx, payment) ?? tenderAccount(ctx, payment.payment_method_id, '1010'),
  };
}

/** What a customer paid with the sale itself. The sale then owes it as one on account does. */
function paidAtTill(ctx: ServiceContext, id: number): Payment {
  const { sale_id, payment_method_id, amount, created_at } = requireRow(
    ctx,
    'sale_payments',
    id,
    msg('errors.receivables.payment_missing'),
  );
  const { receipt_no, status, user_id, shift_id, customer_id, sale_date, due_date } = readSale(ctx, sale_id);
  assertVisible(ctx, 'payment', user_id);
  const method = findRow(ctx, 'payment_methods', payment_method_id)!;
  const customer = customer_id ? storedCustomer(ctx, customer_id) : null;
  // The amount becomes a debt again, and that needs a registered customer to owe it.
  if (!customer || customer.is_walk_in)
    throw invalid(msg('errors.sales.credit_sales_require_registered_customer'));
  // Voiding the sale has given its tenders back already.
  if (status === 'voided') throw invalid(msg('errors.receivables.payment_already_voided'));
  if (!isMoneyMethod(method)) throw invalid(msg('errors.sales.selected_payment_method_not_available'));
  // A sale that was paid at once may have no due date, but now it will owe something. The date is
  // worked out from the day of the sale and the terms of the customer or the shop; one that is
  // already there is kept.
  if (!due_date) {
    const { default_terms_days } = getSettings(ctx.db).credit;
    const due = dueDateFor(sale_date, customer.payment_terms_days, default_terms_days);
    updateRow(ctx, 'sales', sale_id, { due_date: due });
  }
  const { uuid } = ctx.db
    .prepare<{ uuid: string }>(`SELECT ${TENDER_UUID} AS uuid FROM sale_payments p WHERE p.id = ?`)
    .get(id)!;
  // The uuid may be that of the sale, which its other tenders share, so the act also names the
  // method and the amount. The whole amount is allocated to this one sale.
  return {
    customer_id: customer.id,
    amount,
    payment_method_id,
    receipt_no,
    created_at,
    uuid,
    shift_id,
    allocations: [{ sale_id, amount }],
    act: [uuid, 'void payment', method.uuid, String(amount)],
    source: { reference_type: 'sale', reference_id: sale_id },
    account: tenderAccount(ctx, payment_method_id, '1010'),
  };
}

/** The day before today on which the money went back, if one is given. Nothing goes back before it was paid. */
function earlierDay(
  ctx: ServiceContext,
  { created_at }: Payment,
  { voided_on }: ChannelData<'payments.void'>,
): string | null {
  // Days are compared as text, and the later of the two wins. A payment of the 5th voided on the
  // 3rd goes back on the 5th; voided on the 7th, it goes back on the 7th. Today or a later day
  // gives null.
  return voided_on && voided_on < today(ctx) ? [voided_on, dayOf(ctx, created_at)].sort()[1]! : null;
}

type Reversal = Pick<JournalPosting, 'memo' | 'no_drawer'> & {
  reason: string;
  shift_id: number | undefined;
  day: string | null;
};

/**
 * Writes the negative payment and all that follows from it, and answers its id. Of a payment of
 * 1000 with 600 allocated to a sale, it stores -1000 and an allocation of -600, and the customer
 * owes 1000 more.
 */
function takeBack(
  ctx: ServiceContext,
  payment: Payment,
  { memo, no_drawer, reason, shift_id, day }: Reversal,
): number {
  const { customer_id, amount, payment_method_id, allocations, source, account } = payment;
  const { created_at } = whenPaid(ctx, day);
  const id = insertRow(ctx, 'customer_payments', {
    customer_id,
    amount: -amount,
    payment_method_id,
    reference: payment.receipt_no,
    note: reason,
    user_id: ctx.user?.id,
    shift_id,
    created_at,
    receipt_no: nextDocumentNumber(ctx, 'customer_payment'),
    voids_uuid: payment.uuid,
  });
  for (const { sale_id, amount: share } of allocations) {
    const back = { customer_payment_id: id, sale_id, amount: -share, created_at };
    insertRow(ctx, 'customer_payment_allocations', back, false);
    // Read only after the negative share is stored, so that the sums include it. They are worked
    // out from the documents and not adjusted by hand, which keeps the sale's stored totals in
    // step.
    const owed = ctx.db
      .prepare<Pick<Tables['sales'], 'paid_total' | 'balance_due'>>(
        `SELECT ${SALE_PAID} AS paid_total, ${SALE_DUE} AS balance_due FROM sales AS own WHERE id = ?`,
      )
      .get(sale_id)!;
    updateRow(ctx, 'sales', sale_id, { ...owed });
  }
  // Takes the full amount, also any part that was never allocated to a sale.
  changeAccountBalance(ctx, customer_id, amount);
  postJournal(ctx, {
    entry_date: day,
    memo,
    no_drawer,
    reference_type: 'customer_payment',
    reference_id: id,
    reverses: source,
    lines: [
      { account: '1100', debit: amount },
      { account, credit: amount },
    ],
  });
  return id;
}

/** The account onto which a cheque that cleared took the money. */
function bankOfCheque(ctx: ServiceContext, { id }: { id: number }): string | undefined {
  // Finds nothing for a payment without a received cheque, or for a cheque with no bank account
  // yet; the caller then falls back to the account of the method.
  return ctx.db
    .prepare<{ ledger_code: string }>(
      `SELECT b.ledger_code FROM cheques c JOIN bank_accounts b ON b.id = c.bank_account_id
       WHERE c.direction = 'received' AND c.payment_id = ?`,
    )
    .get(id)?.ledger_code;
}
