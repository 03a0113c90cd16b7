import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { decimalText, roundMoney } from '../../../shared/money.ts';
import { type Allocation, allocatePayment } from '../../../shared/receivables/credit.ts';
import type { ServiceContext } from '../../context.ts';
import type { NotPromise } from '../../db/driver.ts';
import { uuidOf } from '../../db/links.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, currentShift, drawerForCash } from '../cash/drawer.ts';
import { cashMovedBefore } from '../cash/enteredCash.ts';
import { changeAccountBalance } from '../customers/balance.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import { postJournal } from '../ledger/posting.ts';
import { tenderAccount } from '../ledger/tenders.ts';
import { whenPaid } from '../settings/clock.ts';
import { takeableMethodKind } from '../settings/money.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import { assertVisible } from '../users/visibility.ts';
import { IS_VOIDED } from './paymentSources.ts';
import { openSales } from './receivables.ts';
import type { OpenSale, PaymentDetail } from './records.ts';
import { asSameTransfer } from './sameTransfer.ts';

export type NewPayment = {
  customer_id: number;
  amount: number;
  /** Without a method the money is posted to the bank. */
  payment_method_id?: number | null | undefined;
  reference?: string | null | undefined;
  note?: string | null | undefined;
  /** The sale to pay first. */
  sale_id?: number | null | undefined;
  /** Further sales that the customer has named; the rest goes to the oldest. */
  next_sale_ids?: readonly number[] | undefined;
  /** The day on which the money came, if that was before today. */
  paid_on?: string | null | undefined;
  /** Cash enters a drawer only when its shift is named. */
  shift_id?: number | null | undefined;
  /** The movement by which somebody had put its cash into that drawer by hand. */
  movement_id?: number | undefined;
  /** The money is here already: what the customer doesn't owe becomes credit on the account. */
  restIsCredit?: boolean;
};

/** Takes money against what a customer owes, and returns the payment's id. Joins the caller's transaction. */
export function receiveCustomerPayment(ctx: ServiceContext, input: NewPayment): number {
  const user = requireUser(ctx);
  const { customer_id, payment_method_id, reference, note, sale_id, shift_id, movement_id, restIsCredit } =
    input;
  const chosen = chosenSales(input);
  const amount = roundMoney(input.amount);
  if (!(amount > 0)) throw invalid(msg('errors.cash.amount_must_greater_than_zero'));

  return ctx.db.transaction(() => {
    const { created_at, entry_date } = whenPaid(ctx, input.paid_on);
    const { name, account_balance } = storedCustomer(ctx, customer_id);
    if (amount > account_balance && !restIsCredit) {
      const balance = decimalText(Math.max(account_balance, 0), getSettings(ctx.db).decimal_places);
      throw invalid(msg('errors.receivables.more_than_owed', { name, balance }));
    }
    const kind = payment_method_id ? takeableMethodKind(ctx, payment_method_id, { notMoney }) : null;
    const open = openSales(ctx, customer_id);
    if (!chosen.every((id) => open.some((sale) => sale.id === id))) {
      throw invalid(msg('errors.receivables.sale_not_owing'));
    }

    const id = insertRow(ctx, 'customer_payments', {
      customer_id,
      amount,
      payment_method_id,
      reference,
      note,
      user_id: user.id,
      shift_id,
      created_at,
      receipt_no: nextDocumentNumber(ctx, 'customer_payment'),
      sale_id,
    });
    const { allocations } = allocatePayment(open, amount, chosen);
    paySales(ctx, { id, created_at }, open, allocations);
    changeAccountBalance(ctx, customer_id, -amount);

    const source = { reference_type: 'customer_payment', reference_id: id } as const;
    if (shift_id && kind === 'cash') {
      const moved = { reason: english('finance.memo.customer_paid_cash', { name }), ...source };
      if (movement_id) updateRow(ctx, 'cash_movements', movement_id, moved, false);
      else addCashMovement(ctx, { ...moved, shift_id, kind: 'cash_in', amount });
    }
    postJournal(ctx, {
      entry_date,
      memo: english('finance.memo.customer_payment', { name }),
      ...source,
      lines: [
        { account: tenderAccount(ctx, payment_method_id, '1010'), debit: amount },
        { account: '1100', credit: amount },
      ],
    });
    const after = { amount, reference: reference ?? null, sales: allocations };
    audit(ctx, 'customer.payment_received', 'customer', customer_id, null, after);
    return id;
  });
}

/** The sales that a payment is for, each once; none when it is for the oldest. */
export function chosenSales({
  sale_id,
  next_sale_ids = [],
}: Pick<NewPayment, 'sale_id' | 'next_sale_ids'>): number[] {
  return [...new Set(sale_id ? [sale_id, ...next_sale_ids] : next_sale_ids)];
}

/**
 * A payment taken at the counter: its cash goes into the drawer of whoever is signed in, or into the one that they name. One that was
 * counted since may have had it.
 */
export function receivePaymentInShift(
  ctx: ServiceContext,
  input: Omit<NewPayment, 'shift_id' | 'movement_id'> &
    Pick<ChannelData<'payments.record'>, 'drawer' | 'explains_shortage' | 'moved_by_hand'>,
): number {
  const isCash = tenderAccount(ctx, input.payment_method_id, '1010') === '1000';
  const cash = { amount: -roundMoney(input.amount), branch_id: ctx.branchId };
  return ctx.db.transaction(() => {
    const before = isCash ? cashMovedBefore(ctx, cash, input) : null;
    const shift_id = before?.shift_id ?? (isCash ? drawerForCash(ctx, input.drawer) : currentShift(ctx))?.id;
    const paid_on = before?.day ?? (isCash ? null : input.paid_on);
    return asSamePayment(ctx, input, () =>
      receiveCustomerPayment(ctx, { ...input, paid_on, shift_id, movement_id: before?.by_hand }),
    );
  });
}

/** Runs what records a customer's payment that another computer may record too. */
export function asSamePayment<T extends NotPromise>(
  ctx: ServiceContext,
  { customer_id, ...payment }: Pick<NewPayment, 'customer_id' | 'amount' | 'payment_method_id' | 'reference'>,
  record: () => T,
): T {
  const paid = [uuidOf(ctx.db, 'customers', customer_id) ?? ''];
  const amount = roundMoney(payment.amount);
  return asSameTransfer(ctx, { ...payment, table: 'customer_payments', paid, amount }, record);
}

/** No card is charged here, so a gift card or voucher would clear the debt for nothing. */
function notMoney(kind: string) {
  if (kind === 'credit') return msg('errors.receivables.account_cannot_pay_account');
  if (kind === 'gift' || kind === 'voucher') return msg('errors.receivables.card_cannot_pay_account');
  return msg('errors.sales.selected_payment_method_not_available');
}

function paySales(
  ctx: ServiceContext,
  payment: { id: number; created_at: string },
  open: readonly OpenSale[],
  allocations: readonly Allocation[],
): void {
  const sales = new Map(open.map((sale) => [sale.id, sale]));
  for (const { id, amount } of allocations) {
    const { balance_due, paid_total } = sales.get(id)!;
    updateRow(ctx, 'sales', id, { balance_due: balance_due - amount, paid_total: paid_total + amount });
    const share = { customer_payment_id: payment.id, sale_id: id, amount, created_at: payment.created_at };
    insertRow(ctx, 'customer_payment_allocations', share, false);
  }
}

/** The balances are those of now, so a receipt that is printed again shows what is owed today. */
export function getPayment(ctx: ServiceContext, { id }: { id: number }): PaymentDetail {
  const found = ctx.db
    .prepare<Omit<PaymentDetail, 'allocations'> & { user_id: number | null }>(
      `SELECT p.id, COALESCE(p.receipt_no, '#' || p.id) AS receipt_no, p.customer_id, c.name AS customer_name, p.amount,
         m.name AS method, p.reference, p.created_at, u.full_name AS cashier_name,
         MAX(c.account_balance, 0) AS balance_after, ${IS_VOIDED} AS is_voided, p.branch_id, p.user_id
       FROM customer_payments p
       JOIN customers c ON c.id = p.customer_id
       LEFT JOIN payment_methods m ON m.id = p.payment_method_id
       LEFT JOIN users u ON u.id = p.user_id
       WHERE p.id = ?`,
    )
    .get(id);
  if (!found) throw notFound(msg('errors.receivables.payment_missing'));
  const { user_id, ...payment } = found;
  assertVisible(ctx, 'payment', user_id);
  const allocations = ctx.db
    .prepare<PaymentDetail['allocations'][number]>(
      `SELECT a.sale_id, s.receipt_no, a.amount, s.balance_due AS balance_after
       FROM customer_payment_allocations a JOIN sales s ON s.id = a.sale_id
       WHERE a.customer_payment_id = ? ORDER BY a.id`,
    )
    .all(id);
  return { ...payment, allocations };
}
