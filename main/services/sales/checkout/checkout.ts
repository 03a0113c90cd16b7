/*
 * Carries a sale from the cart that the till sends to the stored rows, the journal entry and the
 * webhook event. `checkout` looks for a sale under the same key and otherwise runs `completeSale`;
 * either way it holds a sale id, from which `soldAs` reads the answer. `completeSale` first
 * settles customer, prices, totals and payment, and from `insertSale` on it writes what hangs on
 * the new sale's id. The request from `newRequest` is shared by the pricing, payment and posting
 * steps, while the trade work and the lay-by are passed beside it.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { tradeSourceKey } from '../../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { invalid, requireUser } from '../../../errors.ts';
import { pick } from '../../../pick.ts';
import { audit } from '../../audit/audit.ts';
import { requireShift } from '../../cash/drawer.ts';
import { saveValuesForId } from '../../customFields/saveValues.ts';
import { assertMaySell, markFulfilled, openLaidBy } from '../../quotes/fulfilment.ts';
import { isNumberOf } from '../../settings/numbering.ts';
import { type PreparedTrade, prepareTradeLines, settleTrade } from '../../tradeWork/till.ts';
import { emit, salePayload } from '../../webhooks/events.ts';
import { closeHeldSale, type Layby, laybyToCollect } from '../layby.ts';
import { readSale, saleItems, salePayments } from '../queries.ts';
import type { CheckoutResult } from '../records.ts';
import { applyPromotionsAndCoupon, totalsAfterDiscounts } from './discounts.ts';
import { assertOwedAsShown, paidEarlier, settlePayment } from './payment.ts';
import { postSaleJournal, updateCustomerAccount } from './posting.ts';
import { priceLine } from './pricing.ts';
import { promisedByHeldSale, promisedByQuote } from './promised.ts';
import { type CheckoutInput, type CheckoutRequest, type Customer, newRequest } from './request.ts';
import { bringBackLines, giverOf, insertSale, recordLines, recordPayments } from './saleRows.ts';

/**
 * Turns a cart into a completed sale, in one transaction or not at all. Nothing of the screen's arithmetic is
 * trusted. The order of the steps matters: when several refusals apply, the cashier gets the earliest.
 */
export function checkout(ctx: ServiceContext, input: CheckoutInput): CheckoutResult {
  requireUser(ctx);
  if (input.lines.length === 0) throw invalid(msg('errors.sales.cart_empty'));
  // A repeated key answers with the sale already stored, even if the cart sent with it now
  // differs. `soldAs` runs after the transaction has returned, so it reads finished rows.
  return soldAs(
    ctx,
    saleWithKey(ctx, input.idempotency_key) ?? ctx.db.transaction(() => completeSale(ctx, input)),
  );
}

export function soldAs(ctx: ServiceContext, saleId: number): CheckoutResult {
  const sale = readSale(ctx, saleId);
  return {
    sale,
    items: saleItems(ctx, saleId),
    payments: salePayments(ctx, saleId),
    receipt_no: sale.receipt_no,
    change_due: sale.change_due,
  };
}

/**
 * Must run inside a transaction: some refusals, such as too many points earned or `assertMaySell`,
 * come after rows have been written.
 */
function completeSale(ctx: ServiceContext, input: CheckoutInput): number {
  const shift = input.without_shift
    ? null
    : requireShift(ctx, msg('errors.sales.open_your_shift_before_making_sales'));
  // The trade work goes before the customer because it may name one. A `customer_id` in the input
  // wins, even 0, which `chooseCustomer` then treats as nobody.
  const trade = billTradeWork(ctx, input);
  const layby = laybyToCollect(ctx, input.held_sale_id);
  const customer = chooseCustomer(ctx, input.customer_id ?? trade.customer_id, layby);

  const held = input.held_sale_id ? findRow(ctx, 'held_sales', input.held_sale_id) : null;
  // With both an invoice and a held sale, only the invoice's promises count.
  const promised = input.invoice_id
    ? promisedByQuote(ctx, input.invoice_id, input.quoted_total)
    : promisedByHeldSale(ctx, held);
  const request = newRequest(ctx, input, customer, promised);

  const priced = trade.lines.map((line) => priceLine(request, line));
  const lines = applyPromotionsAndCoupon(request, priced);
  // Comes after the promotions, so a bad coupon is reported before a missing customer.
  assertCustomerIfRequired(request);
  const totals = totalsAfterDiscounts(request, lines, trade, layby);
  const earlier = paidEarlier(ctx, trade, layby);
  assertOwedAsShown(request, trade, layby, earlier);
  const payment = settlePayment(request, totals.total, earlier);

  // The sale's row comes first because the lines, payments, journal and trade work need its id. A
  // held reference that is no number of the 'held' series is stored as null.
  const sale = insertSale(request, {
    shiftId: shift?.id,
    trade,
    totals,
    payment,
    givenAwayBy: request.givenAwayBy,
    held_no: held && isNumberOf(ctx, 'held', held.reference) ? held.reference : null,
  });
  saveValuesForId(ctx, 'sales', sale.id, input.custom_fields, { creating: true });
  // The quote is either the invoice being sold or the one behind the held sale. Both get marked as
  // fulfilled below, but only the first goes through `assertMaySell`.
  const quote = input.invoice_id
    ? findRow(ctx, 'invoices', input.invoice_id)
    : openLaidBy(ctx, held?.quote_uuid);
  const preorders = trade.bills.filter(
    ({ source }) => source.kind === 'preorder' && source.part === 'balance',
  );
  // Entries may be null or undefined; the `flatMap` below turns those into empty lists, which drop
  // out.
  const rungUp = [
    // A parked cart may go by its customer's name, as an earlier one did.
    held && { known_as: held.reference, sold_at: held.created_at },
    quote && { known_as: quote.invoice_no },
    ...preorders.map(({ bill }) => ({ known_as: bill.ref })),
  ];
  const sent = bringBackLines(
    request,
    sale.id,
    lines,
    rungUp.flatMap((document) => document || []),
  );
  // `recordLines` has to precede the journal, which takes the cost of the goods from the lines it
  // returns.
  const sold = recordLines(request, sale, lines, totals, sent);
  recordPayments(request, sale, payment);
  updateCustomerAccount(request, sale, lines, totals, payment);
  postSaleJournal(ctx, sale, sold, totals, payment);
  if (input.held_sale_id) closeHeldSale(ctx, input.held_sale_id, sale);
  const settlement = {
    sale_id: sale.id,
    receipt_id: null,
    receipt_no: sale.receipt_no,
    balance: payment.balance,
    payments: payment.tenders,
    authorized_by: input.authorized_by ?? null,
  };
  // Pairs totals with sources by position, so `totals.lines` must keep the order of `lines`. If
  // places 0 and 2 come from one repair and total 40 and 15, `settleTrade` gets 55 for it. A
  // source without a line would make the lookup below throw.
  const charged = Map.groupBy(totals.lines, (_, place) => tradeSourceKey(lines[place]!.source));
  settleTrade(ctx, trade, settlement, (source) =>
    charged.get(tradeSourceKey(source))!.reduce((sum, line) => sum + line.line_total, 0),
  );
  // A refusal this late still undoes everything above, since the transaction rolls back.
  if (input.invoice_id) assertMaySell(ctx, input.invoice_id);
  if (quote) markFulfilled(ctx, quote.id, sale.id);

  audit(ctx, 'sale.completed', 'sale', sale.id, null, {
    receipt_no: sale.receipt_no,
    total: totals.total,
    items: lines.length,
    customer_id: customer?.id ?? null,
  });
  const cheaper = lines.filter((line) => line.shelf_price !== null);
  if (cheaper.length > 0) {
    // Id 0 stands for no group. `group` stays undefined when no row is found, and the line then
    // records who gave the price instead.
    const group = findRow(ctx, 'customer_groups', customer?.customer_group_id ?? 0)?.name;
    const figures = cheaper.map((line) => ({
      ...pick(line, ['name', 'quantity', 'unit_price', 'shelf_price']),
      ...(group && line.is_group_price ? { group } : { given_by: giverOf(request, line) }),
    }));
    audit(ctx, 'sale.below_shelf_price', 'sale', sale.id, null, { lines: figures });
  }
  // The payload is read from the stored sale, so this follows the steps that update its points and
  // cost.
  emit(ctx, 'sale.completed', () => salePayload(ctx, sale.id));
  return sale.id;
}

/** The till keeps its key while it retries, so a lost answer never sells the cart twice. */
export function saleWithKey(ctx: ServiceContext, key: string | undefined): number | undefined {
  // An empty key counts as none, and a sale without a key is never matched to an earlier one.
  if (!key) return undefined;
  return ctx.db.prepare<{ id: number }>('SELECT id FROM sales WHERE idempotency_key = ?').get(key)?.id;
}

function billTradeWork(ctx: ServiceContext, input: CheckoutInput): PreparedTrade {
  const trade = prepareTradeLines(ctx, input.lines);
  for (const { source, bill, amount } of trade.bills) {
    if (source.part === 'deposit') throw invalid(msg('errors.trade.deposit_on_its_own'));
    // The rest of the deposit would pay for other goods, or be lost.
    if (amount < 0 && bill.deposit_credit > 0) {
      throw invalid(msg('errors.trade.deposit_more_than_total', { ref: bill.ref }));
    }
  }
  return trade;
}

/** An id that names nobody counts as the walk-in customer. A lay-by's money pays only for its own customer. */
function chooseCustomer(
  ctx: ServiceContext,
  namedId: number | null,
  layby: Layby | null,
): Customer | undefined {
  const find = (id: number | null | undefined) => (id ? findRow(ctx, 'customers', id) : undefined);
  const named = find(namedId);
  // For nobody or a walk-in, the lay-by's customer comes first, then the walk-in that was named,
  // then the default one. A lay-by of customer 7 is thus sold to 7 when the cart names nobody, and
  // refused when it names customer 9.
  if (!named || named.is_walk_in) return find(layby?.customer_id) ?? named ?? walkInCustomer(ctx);
  if (layby && layby.customer_id !== named.id) {
    throw invalid(msg('errors.layby.belongs_to_another_customer', { reference: layby.reference }));
  }
  return named;
}

/**
 * With several walk-in rows the lowest id wins; with none the sale has no customer at all.
 */
function walkInCustomer({ db }: ServiceContext): Customer | undefined {
  return db.prepare<Customer>('SELECT * FROM customers WHERE is_walk_in = 1 ORDER BY id LIMIT 1').get();
}

/**
 * Tests `registered` and not the row from `chooseCustomer`, which may be the walk-in.
 */
function assertCustomerIfRequired({ settings, registered }: CheckoutRequest): void {
  if (settings.pos.require_customer && !registered) {
    throw invalid(msg('errors.sales.please_select_customer_sale'));
  }
}
