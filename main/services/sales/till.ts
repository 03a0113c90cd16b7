import { msg } from '../../../shared/i18n/descriptor.ts';
import { cartPaymentKind } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { hasKey, storeKey } from '../../ipc/once.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { openDrawerFor } from '../cash/openDrawer.ts';
import { checkout, saleWithKey, soldAs } from './checkout/checkout.ts';
import type { CheckoutInput } from './checkout/request.ts';
import { depositWithKey, getDeposit, takeDeposits } from './deposits.ts';
import { sendReceiptAutomatically } from './receipts/sending.ts';
import type { CheckoutResult, DepositReceipt, SalesAnswers, TillCheckoutResult } from './records.ts';

const PRACTICE_RECEIPT_NO = 'TRAINING';

/** What the till's Pay button does. Nothing that follows the commit can fail the sale. */
export function checkoutAtTill(app: AppContext, input: CheckoutInput): TillCheckoutResult {
  const ctx = app.serviceContext();
  if (app.training) {
    if (cartPaymentKind(input.lines) !== 'sale') throw invalid(msg('errors.trade.not_in_practice'));
    return { kind: 'sale', ...trainingCheckout(ctx, input) };
  }

  const result = tillCheckout(ctx, input);
  if (result.kind === 'deposit') {
    ctx.db.afterCommit(() => openDrawerFor(ctx, result.deposit.payments));
    return result;
  }
  const order_id = result.items.find((item) => item.source_kind === 'restaurant_order')?.source_id;
  if (order_id) ctx.db.afterCommit(() => app.broadcast('event.kdsChanged', { order_id }));
  ctx.db.afterCommit(() => openDrawerFor(ctx, result.payments));
  ctx.db.afterCommit(() => sendReceiptAutomatically(ctx, result.sale.id));
  return result;
}

/** A cart of deposits becomes a deposit receipt, any other a sale. The two never share a cart. */
function tillCheckout(ctx: ServiceContext, input: CheckoutInput): TillCheckoutResult {
  if (input.idempotency_key && hasKey(ctx.db, givenUp(input.idempotency_key)))
    throw invalid(msg('errors.lan.refused'));
  const kind = cartPaymentKind(input.lines);
  if (kind === 'mixed') throw invalid(msg('errors.trade.deposit_on_its_own'));
  return kind === 'sale' ? { kind, ...checkout(ctx, input) } : paidDeposit(takeDeposits(ctx, input));
}

function paidDeposit(deposit: DepositReceipt): TillCheckoutResult {
  return { kind: 'deposit', deposit, receipt_no: deposit.receipt_no, change_due: deposit.change_due };
}

const givenUp = (key: string) => `given up:${key}`;

/** What a cart with this key has become already. */
function paidWithKey(ctx: ServiceContext, key: string | undefined): TillCheckoutResult | null {
  const saleId = saleWithKey(ctx, key);
  if (saleId) return { kind: 'sale', ...soldAs(ctx, saleId) };
  const depositId = depositWithKey(ctx, key);
  return depositId ? paidDeposit(getDeposit(ctx, depositId)) : null;
}

/** Refuses what `sales.checkout` would refuse, while the customer has not paid yet. */
export function tryCheckout(
  ctx: ServiceContext,
  { unanswered, ...input }: ChannelData<'sales.tryCheckout'>,
): SalesAnswers['sales.tryCheckout'] {
  const key = input.idempotency_key;
  const paid = paidWithKey(ctx, key);
  if (paid) {
    // The cashier hears of it only now. The connection that lost the answer may have lost the drawer's opening too.
    const { payments } = paid.kind === 'sale' ? paid : paid.deposit;
    ctx.db.afterCommit(() => openDrawerFor(ctx, payments));
    return { paid };
  }
  if (unanswered && key) {
    // It is never run any more: it may still be on its way here, and the till goes on with another key.
    storeKey(ctx.db, givenUp(key), 'sales.checkout');
    return { paid: null, given_up: true };
  }
  ctx.db.withoutTrace(() => tillCheckout(ctx, input));
  return { paid: null };
}

function trainingCheckout(ctx: ServiceContext, input: CheckoutInput): CheckoutResult {
  const practised = { ...input, idempotency_key: undefined, without_shift: true };
  const result = ctx.db.withoutTrace(() => checkout(ctx, practised));
  audit(ctx, 'sale.practised', 'sale', null, null, { total: result.sale.total, items: input.lines.length });
  const receipt_no = PRACTICE_RECEIPT_NO;
  return { ...result, sale: { ...result.sale, receipt_no }, receipt_no, training: true };
}

/** An unpaid cart has no record, but a customer may have paid for what the display showed. */
export function discardCart(ctx: ServiceContext, cart: ChannelData<'sales.discardCart'>): void {
  requireUser(ctx);
  audit(ctx, 'sale.cart_discarded', 'sale', null, null, cart);
}

/** Practice belongs to one person at one computer, and ends when they sign out or in there. */
export function setTraining(app: AppContext, { on }: { on: boolean }): { training: boolean } {
  const ctx = app.serviceContext();
  const { id } = requireUser(ctx);
  audit(ctx, on ? 'session.training_on' : 'session.training_off', 'user', id);
  app.setTraining(id, on);
  return { training: app.training };
}
