/*
 * Turns a priced and paid checkout into stored rows, and takes stock, serial numbers and card
 * value on the way. The sale row has to come first, because its id and receipt number go onto what
 * follows. Goods that were sent out earlier for the cart are then brought back, line by line, and
 * that result is handed to the step that writes the lines and sells the goods again. Lines, their
 * totals and the goods brought back are matched by position alone, so the arrays must keep the
 * same order. Payments need only the sale and its tenders.
 */
import { modifierTotal } from '../../../../shared/catalogue/modifiers.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { normaliseSerial, numberedGoods } from '../../../../shared/inventory/serials.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { dueDateFor } from '../../../../shared/receivables/credit.ts';
import { isPaidEarlier } from '../../../../shared/settings/paymentMethods.ts';
import { insertRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid } from '../../../errors.ts';
import { redeemForSale } from '../../giftCards/redeem.ts';
import { bringBackSent, type RungUp, type SentGoods } from '../../inventory/bins/sentBefore.ts';
import { missedSince } from '../../inventory/lateMovement.ts';
import { stockLevel } from '../../inventory/movements.ts';
import { sellSerials } from '../../inventory/serials.ts';
import { dayOf } from '../../settings/clock.ts';
import { mayOversell, moduleEnabled } from '../../settings/modules.ts';
import { nextDocumentNumber } from '../../settings/numbering.ts';
import { workUuid } from '../../tradeWork/providers.ts';
import type { PreparedTrade } from '../../tradeWork/till.ts';
import type { Sale } from '../records.ts';
import { stockedGoods, takeSoldLine } from '../stock.ts';
import { isAvailable, isCardKind, netOfChange } from '../tenders.ts';
import { givesOrderDiscount, type SaleTotals } from './discounts.ts';
import type { Payment, SaleTender } from './payment.ts';
import type { SaleLine } from './pricing.ts';
import type { CheckoutRequest } from './request.ts';

/** Lines and payments sync inside their sale, which is queued just before the commit: they are written unqueued. */

export type NewSale = Pick<Sale, 'id' | 'receipt_no' | 'created_at'>;

/**
 * The approver in here goes onto the sale itself, while the lines read theirs from the request.
 * Both have to be the same person if the sale and its lines are to agree.
 */
type SaleFigures = {
  shiftId: number | undefined;
  trade: PreparedTrade;
  totals: SaleTotals;
  payment: Payment;
  givenAwayBy: number;
  held_no: string | null;
};

/**
 * What is stored as paid leaves out the change: with 2000 paid and 500 of change, `paid_total` is
 * 1500 and `change_due` is 500.
 */
export function insertSale(
  { ctx, input, settings, warehouseId, customer }: CheckoutRequest,
  { shiftId, trade, totals, payment, givenAwayBy, held_no }: SaleFigures,
): NewSale {
  const receipt_no = nextDocumentNumber(ctx, 'sale');
  const created_at = now();
  // Taken from the same instant as `created_at`, so that the two can't disagree around midnight.
  // The due date counts from this day.
  const sale_date = dayOf(ctx, created_at);
  // A due date is set only while something is owed, and an approver only for a discount on the
  // whole order, since lines carry their own. A source named by the input wins over that of the
  // trade, and 'pos' is the last resort. An empty idempotency key is stored as null.
  const id = insertRow(ctx, 'sales', {
    receipt_no,
    status: 'completed',
    customer_id: customer?.id,
    user_id: ctx.user?.id,
    shift_id: shiftId,
    warehouse_id: warehouseId,
    subtotal: totals.subtotal,
    discount_total: totals.discount_total,
    points_discount: totals.points_discount,
    tax_total: totals.tax_total,
    total: totals.total,
    cost_total: totals.cost_total,
    paid_total: payment.paid - payment.change,
    change_due: payment.change,
    balance_due: payment.balance,
    due_date:
      payment.balance > 0
        ? dueDateFor(sale_date, customer?.payment_terms_days, settings.credit.default_terms_days)
        : null,
    note: input.note,
    discount_reason: input.order_discount_reason?.trim() || null,
    discount_approved_by: givesOrderDiscount(input) ? givenAwayBy : null,
    source: input.source ?? trade.source ?? 'pos',
    source_ref_id: input.source_ref_id ?? trade.source_ref_id,
    held_no,
    idempotency_key: input.idempotency_key || null,
    sale_date,
    created_at,
    updated_at: created_at,
  });
  return { id, receipt_no, created_at };
}

/** By the lines, what was sent for the cart, the quote or the orders that they come from. The sale takes it once more. */
export function bringBackLines(
  { ctx, warehouseId: warehouse_id }: CheckoutRequest,
  id: number,
  lines: readonly SaleLine[],
  rungUp: readonly RungUp[],
): SentGoods[][] {
  // With nothing rung up before, `recordLines` finds no entry for a line and treats its goods as
  // never sent.
  if (rungUp.length === 0) return [];
  const sale = { id, warehouse_id, rungUp };
  const named = numbersNamed(lines);
  // The outer array follows the lines and the inner one the stocked goods of a line. `recordLines`
  // picks its entry by the line's index.
  return lines.map((line) =>
    stockedGoods(ctx, line).map(({ id: product_id, ...goods }) =>
      bringBackSent(ctx, sale, { ...goods, product_id }, named),
    ),
  );
}

const numbersNamed = (lines: readonly SaleLine[]) =>
  new Set(lines.flatMap(({ serials }) => serials.map(normaliseSerial)));

/** Whichever pieces the cart names, those that were sent for it are the ones that it sells. */
function piecesSold(sent: readonly SentGoods[], lines: readonly SaleLine[]) {
  const named = numbersNamed(lines);
  const pieces = sent.flatMap(({ serials, ...goods }) => serials.map((serial) => ({ ...goods, serial })));
  // Pieces that the cart names are kept out of the spares. Otherwise, with A1 sent and the cart
  // naming B9 and then A1, B9 would be swapped for A1 and the same piece sold twice.
  const others = pieces.filter(({ serial }) => !named.has(serial));
  // The returned function uses up the spares as it goes, so one instance must serve the whole
  // sale, and be asked once for each of the goods.
  return (goods: { product_id: number; variant_id?: number | null }, chosen: readonly string[]) => {
    // A missing variant, whether null or undefined, counts as 0, so that goods without variants
    // match each other.
    const isOfGoods = (piece: (typeof pieces)[number]) =>
      piece.product_id === goods.product_id && (piece.variant_id ?? 0) === (goods.variant_id ?? 0);
    // With A1 and A2 sent and the cart naming A1 and B9, A1 stays and B9 becomes A2. Once no spare
    // of the same goods is left, a number stays as it was named.
    return chosen.map(normaliseSerial).map((serial) => {
      if (pieces.some((piece) => isOfGoods(piece) && piece.serial === serial)) return serial;
      const place = others.findIndex(isOfGoods);
      return place < 0 ? serial : others.splice(place, 1)[0]!.serial;
    });
  };
}

/**
 * What a parked cart or a lay-by keeps for its customer may lie elsewhere when the shelf is counted. They get it all the
 * same, though the count has left too few in stock.
 */
function wasMissedWhileKept({ ctx, warehouseId }: CheckoutRequest, line: SaleLine): boolean {
  const { left_at, product_id, variant_id, quantity } = line;
  if (!left_at) return false;
  // For 3 pieces with 1 in stock, 2 are lacking. Only if counts since `left_at` missed at least 2
  // does this hold; with 1 missed, the usual rule on overselling decides.
  const lacking = quantity - stockLevel(ctx, product_id, warehouseId, variant_id);
  return lacking > 0 && missedSince(ctx, line, warehouseId, left_at) >= lacking;
}

/** Writes each line and takes its stock, its ingredients and its serial numbers. Returns the lines with what they cost. */
export function recordLines(
  request: CheckoutRequest,
  sale: NewSale,
  lines: readonly SaleLine[],
  totals: SaleTotals,
  sent: readonly SentGoods[][],
): SaleLine[] {
  const { ctx, input, warehouseId, registered, promised } = request;
  const allowNegative = mayOversell(ctx.db);
  const keepsSerials = moduleEnabled(ctx.db, 'serials');
  const stockSale = { id: sale.id, receiptNo: sale.receipt_no, warehouseId, allowNegative };
  const soldPieces = piecesSold(sent.flat(), lines);
  // The order matters: a line takes its stock before the next one compares its quantity with the
  // stock level.
  return lines.map((priced, index) => {
    const own_discount = totals.ownDiscounts[index]!;
    // A promotion takes nothing off work that is paid already, and is then not used up either.
    const unused = own_discount === 0 && { promotion_id: null };
    const line = { ...priced, ...unused, quantity: tidyQuantity(priced.quantity) };
    const { product, source, name, quantity } = line;
    const { discount_amount, tax_amount, line_total } = totals.lines[index]!;
    // A line given for free counts as discounted even if its discount amount is 0, so its reason
    // and approver are kept.
    const discounted = discount_amount > 0 || line.is_comp;
    // A discount on the whole order reaches into the lines, so whoever answers for it then answers
    // for them too.
    const giver = givesOrderDiscount(input) ? request.givenAwayBy : giverOf(request, line);
    const agreed = discounted && !line.promotion_id && source && !givesOrderDiscount(input);
    // What the guests have eaten is gone, whatever the stock on record says.
    const wasGone = source?.kind === 'restaurant_order' || wasMissedWhileKept(request, line);
    // Stock may go below zero for this line alone if its goods were gone already; the other lines
    // keep the shop's setting.
    const left = {
      ...stockSale,
      leftAt: wasGone ? line.left_at : undefined,
      allowNegative: allowNegative || wasGone,
      sent: sent[index],
    };
    // Has to run before the row is built, which stores the cost found here. Without one, the cost
    // from pricing stands.
    const line_cost = takeSoldLine(ctx, product, line, left) ?? line.line_cost;
    const item = {
      sale_id: sale.id,
      product_id: product.id,
      variant_id: line.variant_id,
      batch_id: line.batch_id,
      name,
      sku: line.sku,
      quantity,
      unit_price: line.unit_price + modifierTotal(line.modifiers),
      cost_price: line.cost_price,
      line_cost,
      own_discount,
      discount_amount,
      points_discount: totals.pointsDiscounts[index]!,
      tax_rate: line.tax_rate,
      tax_amount,
      line_total,
      note: line.note,
      modifiers_json: line.modifiers.length > 0 ? JSON.stringify(line.modifiers) : null,
      discount_reason: agreed
        ? english('pos.work.agreed_discount')
        : discounted
          ? line.discount_reason
          : null,
      is_comp: line.is_comp,
      approved_by: discounted && !line.promotion_id ? giver : null,
      promotion_id: line.promotion_id,
      source_kind: source?.kind,
      source_id: source?.id,
      source_part: source?.part,
      source_uuid: source ? workUuid(ctx, source.kind, source.id) : promised.quote,
      staff_user_id: line.staff_user_id,
    };
    const sale_item_id = insertRow(ctx, 'sale_items', item, false);
    const numbered = keepsSerials ? numberedGoods(line, product) : [];
    // A copy, because `splice` empties it while the line itself must stay whole.
    const serials = [...line.serials];
    // With goods of 2 and 1 pieces and four serials, the first gets two and the last gets the
    // other two, one more than it needs.
    for (const [place, goods] of numbered.entries()) {
      // The last takes all that are left, so that one too many is refused.
      const own = serials.splice(0, place < numbered.length - 1 ? goods.quantity : serials.length);
      const customer_id = registered?.id;
      const pieces = { ...goods, serials: soldPieces(goods, own) };
      sellSerials(ctx, { ...pieces, sale_id: sale.id, sale_item_id, customer_id });
    }
    // The line goes back as it was priced, with only its cost replaced. The tidied quantity and
    // the cleared promotion stay inside this loop.
    return { ...priced, line_cost };
  });
}

/** Who let a line go for less. Work and lay-bys were priced before they came to the till. */
export function giverOf(
  { givenAwayBy }: CheckoutRequest,
  { source, given_earlier }: SaleLine,
): number | null {
  // An approver recorded earlier comes first. Without one, a line from other work gets null rather
  // than the name of whoever is at the till.
  return given_earlier?.approved_by ?? (source ? null : givenAwayBy);
}

/** Redeems cards and stores what each tender paid. The shift counts its cash from these rows. */
export function recordPayments(request: CheckoutRequest, sale: NewSale, { tenders, change }: Payment): void {
  for (const tender of netOfChange(tenders, change)) {
    assertMethodTaken(tender);
    redeemIfCard(request, sale, tender);
    // A tender that change has used up leaves no row, but its method and any card code have been
    // checked by now.
    if (tender.amount <= 0) continue;
    const payment = {
      sale_id: sale.id,
      payment_method_id: tender.payment_method_id,
      amount: tender.amount,
      reference: tender.reference || null,
      currency: tender.currency,
      foreign_amount: tender.foreign_amount,
      exchange_rate: tender.exchange_rate,
      source_uuid: tender.source_uuid,
      created_at: sale.created_at,
    };
    insertRow(request.ctx, 'sale_payments', payment, false);
  }
}

function assertMethodTaken({ method, paidEarlier }: SaleTender): void {
  // A method meant for money paid earlier passes only on a tender that is marked so; chosen as an
  // ordinary tender, it is refused.
  if (paidEarlier || (isAvailable(method) && !isPaidEarlier(method))) return;
  throw invalid(msg('errors.sales.selected_payment_method_not_available'));
}

function redeemIfCard({ ctx, registered }: CheckoutRequest, sale: NewSale, tender: SaleTender): void {
  const kind = tender.method?.kind;
  if (!isCardKind(kind)) return;
  // A code of nothing but spaces counts as missing.
  const code = tender.reference?.trim();
  if (!code)
    throw invalid(msg('errors.sales.enter_value_code', { kind: kind === 'voucher' ? 'voucher' : 'card' }));
  redeemForSale(ctx, {
    code,
    amount: tender.amount,
    sale_id: sale.id,
    reference: sale.receipt_no,
    customer_id: registered?.id ?? null,
  });
}
