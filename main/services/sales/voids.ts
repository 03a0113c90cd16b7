import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { DEPOSIT_METHOD_CODE } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { drawerGivingBack } from '../cash/enteredCash.ts';
import { changeAccountBalance } from '../customers/balance.ts';
import { applyPoints } from '../customers/loyalty.ts';
import { noteCardsToOpen } from '../giftCards/opening.ts';
import { refundToCard } from '../giftCards/redeem.ts';
import { type JournalPosting, postJournal, reverseJournal } from '../ledger/posting.ts';
import { unfulfil } from '../quotes/fulfilment.ts';
import { dayOf } from '../settings/clock.ts';
import { reverseTradeSale } from '../tradeWork/till.ts';
import { emit, salePayload } from '../webhooks/events.ts';
import { approvalTrail, requireApproval } from './approvals.ts';
import { costedItem, postedCosts, saleJournalLines } from './checkout/posting.ts';
import { getSale, readSale } from './queries.ts';
import type { Sale, SaleDetail, SaleWithNames } from './records.ts';
import { restockVoidedSale } from './restock.ts';
import { cashPaid, isCardKind, paymentMethods, sumOf } from './tenders.ts';

/**
 * Cancels a whole sale: everything that checkout took or booked is put back, by new rows. An online store may have done that
 * days ago (`voided_at`).
 */
export function voidSale(
  ctx: ServiceContext,
  { voided_at, ...input }: ChannelData<'sales.void'> & { voided_at?: string },
): SaleWithNames {
  requireUser(ctx);
  const { id } = input;
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.sales.reason_required_void_sale'));
  return ctx.db.transaction(() => {
    const approver = requireApproval(ctx, 'sale.void', input.authorized_by, 'Voiding a sale');
    const detail = getSale(ctx, id);
    const { sale } = detail;
    const memo = english('finance.memo.void', { number: sale.receipt_no });
    assertVoidable(ctx, detail);
    const cash_outside_shifts = asSameAct(ctx, [sale.uuid, 'void'], () => {
      restockVoidedSale(ctx, detail, input);
      restorePoints(ctx, sale, memo);
      const outside = giveTendersBack(ctx, detail, memo, input);
      const entry_date = voided_at && dayOf(ctx, voided_at);
      reverseSaleJournal(ctx, detail, { memo, entry_date, no_drawer: outside > 0 });
      reverseTradeSale(ctx, id, 'void');
      unfulfil(ctx, id);
      return outside;
    });
    updateRow(ctx, 'sales', id, {
      status: 'voided',
      balance_due: 0,
      paid_total: sale.paid_total - sale.credit_used,
      credit_used: 0,
      voided_at: voided_at ?? now(),
      void_reason: reason,
      voided_by: approver.id,
    });
    if (sale.customer_id) changeAccountBalance(ctx, sale.customer_id, -(sale.balance_due + sale.credit_used));
    const after = {
      status: 'voided',
      reason,
      total: sale.total,
      // The summary of the day names whoever gave it back.
      ...(cash_outside_shifts > 0 && { cash_outside_shifts }),
      ...approvalTrail(ctx, approver),
    };
    audit(ctx, 'sale.voided', 'sale', id, { status: sale.status }, after);
    emit(ctx, 'sale.voided', () => ({ ...salePayload(ctx, id), void_reason: reason }));
    return readSale(ctx, id);
  });
}

function assertVoidable(
  ctx: ServiceContext,
  { sale, returns, account_payments, payments }: SaleDetail,
): void {
  if (sale.status === 'voided' || isDoneElsewhere(ctx, [sale.uuid, 'void']))
    throw invalid(msg('errors.sales.sale_already_voided'));
  if (sale.status !== 'completed' || returns.length > 0) {
    throw invalid(msg('errors.sales.sale_refunds_cannot_voided_use_return'));
  }
  // What was voided cancels out, unless it had been paid with the sale itself.
  const byMethod = Map.groupBy(account_payments, ({ payment_method_id }) => payment_method_id);
  if ([...byMethod.values()].some((paid) => sumOf(paid) !== 0))
    throw invalid(msg('errors.receivables.void_has_payments'));
  // A return pays all of it out.
  if (payments.some(({ method_code, source_uuid }) => method_code === DEPOSIT_METHOD_CODE && !source_uuid)) {
    throw invalid(msg('errors.sales.void_work_cleared'));
  }
}

/** Redeemed points come back and earned ones come off. */
function restorePoints(ctx: ServiceContext, sale: Sale, note: string): void {
  if (!sale.customer_id) return;
  const reference = { type: 'sale_void', id: sale.id };
  applyPoints(ctx, sale.customer_id, sale.points_redeemed, 'redeem', reference, note);
  applyPoints(ctx, sale.customer_id, -sale.points_earned, 'earn', reference, note);
}

/**
 * Cards are loaded again and cash leaves the drawer that took it. Other tenders only go back in the ledger. Answers the cash that came
 * out of no shift's drawer.
 */
function giveTendersBack(
  ctx: ServiceContext,
  { sale, payments }: SaleDetail,
  reason: string,
  said: ChannelData<'sales.void'>,
): number {
  const methods = paymentMethods(ctx);
  for (const { payment_method_id, reference, amount } of payments) {
    if (reference && isCardKind(methods.get(payment_method_id)?.kind)) {
      refundToCard(ctx, { code: reference, amount, sale_id: sale.id });
    }
  }
  const amount = cashPaid(ctx, payments);
  if (amount <= 0) return amount;
  const { no_drawer, giveBack } = drawerGivingBack(ctx, { ...sale, amount }, said);
  giveBack({ reason, reference_type: 'sale', reference_id: sale.id });
  return no_drawer ? amount : 0;
}

const CARD_POSTED = `SELECT 1 FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
  WHERE e.reference_type = 'sale' AND e.reference_id = ? AND l.posted_as = '2350'`;

/**
 * A data reset may have cleared the accounts and kept the sale, or another till's sale came before its entry. What the
 * sale had posted is then worked out from its record.
 */
function reverseSaleJournal(
  ctx: ServiceContext,
  { sale, items, payments }: SaleDetail,
  heading: Pick<JournalPosting, 'memo' | 'entry_date' | 'no_drawer'>,
): void {
  if (reverseJournal(ctx, 'sale', sale.id, heading)) {
    const methods = paymentMethods(ctx);
    const paidByCard = payments.some(({ payment_method_id: id }) => isCardKind(methods.get(id)?.kind));
    // Earlier versions booked that as money in the bank, and so the card's value is back without an entry.
    if (paidByCard && !ctx.db.prepare(CARD_POSTED).get(sale.id)) noteCardsToOpen(ctx.db);
    return;
  }
  const posted = {
    ...sale,
    ...postedCosts(
      ctx,
      items.map((item) => costedItem(ctx, sale, item)),
    ),
  };
  const lines = saleJournalLines(ctx, posted, payments, sale.balance_due + sale.credit_used);
  postJournal(ctx, {
    ...heading,
    reference_type: 'sale_reversal',
    reference_id: sale.id,
    lines: lines.map(({ account, debit = 0, credit = 0 }) => ({ account, debit: credit, credit: debit })),
  });
}
