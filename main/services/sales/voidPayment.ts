import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { SALE_DUE, SALE_PAID } from '../../db/documentSums.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, currentShift } from '../cash/drawer.ts';
import { changeAccountBalance } from '../customers/balance.ts';
import { postJournal } from '../ledger/posting.ts';
import { tenderAccount } from '../ledger/tenders.ts';
import { getPayment } from '../receivables/payments.ts';
import type { PaymentDetail } from '../receivables/records.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { approvalTrail, requireApproval } from './approvals.ts';

type Payment = Tables['customer_payments'];

/**
 * Takes back a payment on account that was entered wrongly or whose cheque bounced, by one below 0: what it had paid is
 * owed again, and its cash leaves the open drawer.
 */
export function voidPayment(ctx: ServiceContext, input: ChannelData<'payments.void'>): PaymentDetail {
  requireUser(ctx);
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.sales.reason_required_void_sale'));
  return ctx.db.transaction(() => {
    const approver = requireApproval(ctx, 'sale.void', input.authorized_by, 'Voiding a payment');
    const { allocations } = getPayment(ctx, input);
    const payment = requireRow(ctx, 'customer_payments', input.id, msg('errors.receivables.payment_missing'));
    const act = [payment.uuid, 'void'];
    if (payment.amount <= 0 || isDoneElsewhere(ctx, act) || writtenInAct(ctx.db, 'customer_payments', act))
      throw invalid(msg('errors.receivables.payment_already_voided'));

    const memo = english('finance.memo.void', { number: payment.receipt_no ?? `#${payment.id}` });
    const isCash = tenderAccount(ctx, payment.payment_method_id, '1010') === '1000';
    const shift = isCash ? currentShift(ctx) : null;
    const id = asSameAct(ctx, act, () =>
      takeBack(ctx, payment, { allocations, memo, reason, shift_id: shift?.id }),
    );
    if (shift) {
      addCashMovement(ctx, {
        shift_id: shift.id,
        kind: 'refund',
        amount: payment.amount,
        reason: memo,
        reference_type: 'customer_payment',
        reference_id: id,
      });
    }
    const after = { amount: payment.amount, reason, ...approvalTrail(ctx, approver) };
    audit(ctx, 'customer.payment_voided', 'customer', payment.customer_id, null, after);
    return getPayment(ctx, { id });
  });
}

type Reversal = Pick<PaymentDetail, 'allocations'> & {
  memo: string;
  reason: string;
  shift_id: number | undefined;
};

function takeBack(ctx: ServiceContext, payment: Payment, reversal: Reversal): number {
  const { customer_id, amount, payment_method_id } = payment;
  const { allocations, memo, reason, shift_id } = reversal;
  const created_at = now();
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
  });
  for (const { sale_id, amount: share } of allocations) {
    const back = { customer_payment_id: id, sale_id, amount: -share, created_at };
    insertRow(ctx, 'customer_payment_allocations', back, false);
    const owed = ctx.db
      .prepare<Pick<Tables['sales'], 'paid_total' | 'balance_due'>>(
        `SELECT ${SALE_PAID} AS paid_total, ${SALE_DUE} AS balance_due FROM sales AS own WHERE id = ?`,
      )
      .get(sale_id)!;
    updateRow(ctx, 'sales', sale_id, { ...owed });
  }
  changeAccountBalance(ctx, customer_id, amount);
  postJournal(ctx, {
    memo,
    reference_type: 'customer_payment',
    reference_id: id,
    reverses: { reference_type: 'customer_payment', reference_id: payment.id },
    lines: [
      { account: '1100', debit: amount },
      {
        account: bankOfCheque(ctx, payment) ?? tenderAccount(ctx, payment_method_id, '1010'),
        credit: amount,
      },
    ],
  });
  return id;
}

/** The account onto which a cheque that cleared took the money. */
function bankOfCheque(ctx: ServiceContext, { id }: Payment): string | undefined {
  return ctx.db
    .prepare<{ ledger_code: string }>(
      `SELECT b.ledger_code FROM cheques c JOIN bank_accounts b ON b.id = c.bank_account_id
       WHERE c.direction = 'received' AND c.payment_id = ?`,
    )
    .get(id)?.ledger_code;
}
