import { type LineModifier, modifierTotal } from '../catalogue/modifiers.ts';
import { percentOf, roundMoney, taxInInclusive, taxOnExclusive } from '../money.ts';
import type { UnitFields } from '../quantity.ts';
import { type TradeSource, tradeSourceKey } from '../tradeWork/tradeWork.ts';

/** One line of a cart, as the till keeps it and sends it to checkout. */
export type CartLine = PricedLine &
  UnitFields & {
    product_id: number;
    variant_id?: number | null;
    batch_id?: number | null;
    name: string;
    sku?: string | null;
    cost_price?: number;
    /** What the line costs in all, where that is no multiple of its quantity; only the bill of work sets it. */
    line_cost?: number | null;
    /** The catalogue's price, when the line sells at another. */
    base_price?: number | null;
    /** The cashier typed the price, and `base_price` is null. */
    own_price?: boolean;
    /** It is as its lay-by agreed it, so today's price holds where that is lower. */
    laid_by?: boolean;
    minimum_price?: number | null;
    /** A quote, a lay-by or trade work promised its price and its own discount, which may be below the minimum. */
    price_agreed?: boolean;
    discount_reason?: string | null;
    is_comp?: boolean;
    promotion_id?: number | null;
    category_id?: number | null;
    note?: string | null;
    track_stock?: boolean;
    /** The stock that the till showed. */
    available?: number | null;
    serials?: string[];
    /** The scale’s label that named the price: what checkout can read again to confirm it. */
    scanned_code?: string | null;
    source?: TradeSource | null;
    staff_user_id?: number | null;
    /** What the price list asked for work when it was written up, and who took less; only its bill sets them. */
    list_price?: number | null;
    approved_by?: number | null;
    /** The customer's group paid this price when the lay-by began; only that sets it. */
    is_group_price?: boolean;
    /** The label of a table's line that was split between bills; only the bill itself sets it. */
    share?: string | null;
    /** The promotions that ran when a table ordered this; only the bill itself sets them. */
    offers?: readonly number[];
    /** Since when what a table ordered is no longer in stock; only the bill itself sets it. */
    left_at?: string;
  };

/** What the totals read of a cart line. */
export type PricedLine = {
  key: string;
  /** Of one unit, before modifiers. */
  unit_price: number;
  quantity: number;
  modifiers?: readonly LineModifier[] | null;
  discount_amount?: number | null;
  discount_percent?: number | null;
  tax_rate?: number | null;
  /** Whether the unit price already contains the tax. */
  tax_inclusive?: boolean | null;
  source?: TradeSource | null;
};

export type LineTotals = {
  key: string;
  /** Before any discount. */
  line_subtotal: number;
  /** The line's own discount and its share of the order discount. */
  discount_amount: number;
  tax_amount: number;
  line_total: number;
};

/**
 * `total` is what the customer pays. On discounted lines whose price contains the tax,
 * subtotal − discount + tax is another figure: the subtotal leaves out the tax of the full price.
 */
export type CartTotals = {
  subtotal: number;
  discount_total: number;
  tax_total: number;
  total: number;
  lines: LineTotals[];
};

export type OrderDiscount = { orderDiscountAmount?: number; orderDiscountPercent?: number };

/** What the bill of a piece of trade work says besides its lines. */
export type WorkTerms = {
  source: TradeSource;
  /** The discount agreed on the work. It comes off the work's own lines. */
  prior_discount: number;
  /** The deposits paid on it. They are a payment, and change no price. */
  deposit_credit: number;
};

export type SaleTerms = OrderDiscount & {
  /** What the redeemed points are worth. They come off like an order discount, but nobody gave that away. */
  pointsValue?: number;
  work?: readonly WorkTerms[];
  /** What was paid on the lay-by that the cart was resumed from. */
  laybyPaid?: number;
};

export type PricedCart = {
  /** Without the points in its discounts. */
  totals: CartTotals;
  /** By line: given by hand, as a comp or by a promotion. */
  ownDiscounts: readonly number[];
  /** By line: its share of what the points took off. */
  pointsDiscounts: readonly number[];
  /** The price of everything that isn't paid for yet, and what a percentage takes off it: of each piece, no more than is still to pay. */
  percentBase: number;
  percentOff: (percent: number) => number;
  /** The most that an order discount takes off: what is still to pay for it. */
  discountable: number;
};

export function computeCartTotals(lines: readonly PricedLine[], order: OrderDiscount = {}): CartTotals {
  return priceCart(lines, order).totals;
}

/**
 * Prices a whole sale. What comes off a piece of work is at most what is still to pay on it, and what comes off a sale
 * that collects a lay-by at most what is still to pay in all; the rest of such a discount is not given.
 */
export function priceCart(lines: readonly PricedLine[], terms: SaleTerms = {}): PricedCart {
  const { work = [], laybyPaid = 0 } = terms;
  const gross = lines.map(lineGross);
  const nothing = lines.map(() => 0);
  const totalOf = (places: readonly number[], charged: readonly number[]) =>
    sum(places.map((i) => charge(lines[i]!, charged[i]!).total));

  let price: readonly number[] = gross;
  let own: readonly number[] = lines.map((line, i) =>
    discountWithin(gross[i]!, line.discount_amount, line.discount_percent),
  );
  let paidOnWork: readonly number[] = nothing;

  /** Promotions run on, so more may come off these lines by now than is still to pay on them. */
  const limitOwnDiscounts = (places: readonly number[], paid: number) => {
    const given = places.map((i) => Math.min(own[i]!, price[i]!));
    const limited = (discount: number) => replaceAt(own, places, shareOut(discount, given));
    own = limited(
      largestDiscount(sum(given), (discount) => totalOf(places, subtract(price, limited(discount))) >= paid),
    );
  };

  for (const { source, prior_discount, deposit_credit } of work) {
    const places = placesOf(lines, source);
    const before = at(gross, places);
    const agreed = shareOut(discountWithin(sum(before), prior_discount), before);
    price = replaceAt(price, places, subtract(before, agreed));
    limitOwnDiscounts(places, deposit_credit);
    const left = at(subtract(price, own), places);
    paidOnWork = replaceAt(paidOnWork, places, shareOut(discountWithin(sum(left), deposit_credit), left));
  }
  // What was paid on a lay-by pays for the whole sale: a booked service that was laid by is charged as its booking.
  const everything = [...lines.keys()];
  const paidEarlier = laybyPaid + sum(work.map(({ deposit_credit }) => deposit_credit));
  if (laybyPaid > 0) limitOwnDiscounts(everything, paidEarlier);

  const afterOwn = subtract(price, own);
  const open = subtract(afterOwn, paidOnWork);
  const discountable = sum(open);
  const priceOfOpen = afterOwn.map((amount, i) => (open[i]! > 0 ? amount : 0));
  const percentBase = sum(priceOfOpen);
  const percentOff = (percent: number) =>
    sum(shareOut(percentOf(percentBase, percent), priceOfOpen).map((share, i) => Math.min(share, open[i]!)));
  const byPercent = percentOff(terms.orderDiscountPercent ?? 0);
  const byTill = discountWithin(discountable, (terms.orderDiscountAmount ?? 0) + byPercent);
  const shared = (discount: number) => shareWithin(discount, priceOfOpen, open);
  const orderDiscount = largestDiscount(
    discountWithin(discountable, byTill + (terms.pointsValue ?? 0)),
    (discount) => laybyPaid === 0 || totalOf(everything, subtract(afterOwn, shared(discount))) >= paidEarlier,
  );
  const shares = shared(orderDiscount);
  const pointsDiscounts = orderDiscount > byTill ? shareOut(orderDiscount - byTill, shares) : nothing;
  const charged = subtract(afterOwn, shares);

  const totals: CartTotals = { subtotal: 0, discount_total: 0, tax_total: 0, total: 0, lines: [] };
  lines.forEach((line, i) => {
    const discount = gross[i]! - charged[i]! - pointsDiscounts[i]!;
    const { tax, total } = charge(line, charged[i]!);

    totals.subtotal += line.tax_inclusive
      ? gross[i]! - taxInInclusive(gross[i]!, line.tax_rate ?? 0)
      : gross[i]!;
    totals.discount_total += discount;
    totals.tax_total += tax;
    totals.total += total;
    totals.lines.push({
      key: line.key,
      line_subtotal: gross[i]!,
      discount_amount: discount,
      tax_amount: tax,
      line_total: total,
    });
  });
  return { totals, ownDiscounts: own, pointsDiscounts, percentBase, percentOff, discountable };
}

/** The places of the lines of one piece of work or, without one, of the goods. */
function placesOf(lines: readonly PricedLine[], source: TradeSource | null): number[] {
  const key = tradeSourceKey(source);
  return lines.flatMap((line, i) => (tradeSourceKey(line.source) === key ? i : []));
}

const at = (amounts: readonly number[], places: readonly number[]) => places.map((i) => amounts[i]!);

function replaceAt(amounts: readonly number[], places: readonly number[], by: readonly number[]): number[] {
  const changed = [...amounts];
  for (const [n, i] of places.entries()) changed[i] = by[n]!;
  return changed;
}

const subtract = (amounts: readonly number[], less: readonly number[]) =>
  amounts.map((amount, i) => amount - less[i]!);

/** What a line costs that is charged so much for its goods. */
function charge({ tax_rate, tax_inclusive }: PricedLine, charged: number): { tax: number; total: number } {
  const rate = tax_rate ?? 0;
  const tax = tax_inclusive ? taxInInclusive(charged, rate) : taxOnExclusive(charged, rate);
  return { tax, total: tax_inclusive ? charged : charged + tax };
}

/** The largest discount up to `most` that passes the test. Less of it always passes too. */
function largestDiscount(most: number, passes: (discount: number) => boolean): number {
  if (most <= 0 || passes(most)) return most;
  let [given, refused] = [0, most];
  while (refused - given > 1) {
    const middle = Math.floor((given + refused) / 2);
    if (passes(middle)) given = middle;
    else refused = middle;
  }
  return given;
}

/** The lines' price with modifiers, before discounts. */
export function linesGross(lines: readonly Omit<PricedLine, 'key'>[]): number {
  return sum(lines.map(lineGross));
}

function lineGross(line: Omit<PricedLine, 'key'>): number {
  return roundMoney((line.unit_price + modifierTotal(line.modifiers)) * line.quantity);
}

/** What a line's goods cost after its own discounts, without their options and tax. */
export function netOfGoods(
  line: Pick<PricedLine, 'unit_price' | 'quantity' | 'discount_amount' | 'discount_percent'>,
): number {
  const gross = roundMoney(line.unit_price * line.quantity);
  return gross - discountWithin(gross, line.discount_amount, line.discount_percent);
}

/**
 * The first line that a discount given at the till takes below its product's minimum price. Promotions, points and
 * what a customer group pays may go below: the owner set them. So may a line that is given away for a reason.
 */
export function discountedBelowMinimum<
  Line extends PricedLine & Pick<CartLine, 'minimum_price' | 'price_agreed' | 'is_comp' | 'promotion_id'>,
>(lines: readonly Line[], { totals, ownDiscounts }: PricedCart): Line | undefined {
  return lines.find((line, i) => {
    if (line.minimum_price == null || line.is_comp) return false;
    const { line_subtotal, discount_amount } = totals.lines[i]!;
    const givenHere = discount_amount - (line.promotion_id || line.price_agreed ? ownDiscounts[i]! : 0);
    return givenHere > 0 && line_subtotal - discount_amount < roundMoney(line.minimum_price * line.quantity);
  });
}

/** An amount and a percentage off together, never below 0 and never more than there is. */
function discountWithin(whole: number, amount?: number | null, percent?: number | null): number {
  const discount = (amount ?? 0) + (percent ? percentOf(whole, percent) : 0);
  return Math.min(Math.max(discount, 0), whole);
}

/** Shares in proportion to the amounts; the last one takes what rounding left, so nothing is lost. */
export function shareOut(discount: number, amounts: readonly number[]): number[] {
  const whole = sum(amounts);
  if (whole === 0) return amounts.map(() => 0);
  let left = discount;
  const shares = amounts.map((amount, i) => {
    const share = i === amounts.length - 1 ? left : roundMoney((discount * amount) / whole);
    left -= share;
    return share;
  });
  // In a long cart that rest can be more than the last line costs. The lines before it then take the excess.
  for (let i = shares.length - 1; i > 0 && shares[i]! > amounts[i]!; i--) {
    shares[i - 1]! += shares[i]! - amounts[i]!;
    shares[i] = amounts[i]!;
  }
  return shares;
}

/** Shares in proportion to the amounts, each within its limit. What is beyond one is shared among the others. */
function shareWithin(discount: number, amounts: readonly number[], limits: readonly number[]): number[] {
  const shares = shareOut(discount, amounts);
  const isFull = shares.map((share, i) => amounts[i]! > 0 && share > limits[i]!);
  if (!isFull.includes(true)) return shares;
  const full = limits.map((limit, i) => (isFull[i] ? limit : 0));
  const others = amounts.map((amount, i) => (isFull[i] ? 0 : amount));
  return shareWithin(discount - sum(full), others, limits).map((share, i) => share + full[i]!);
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

type Choices = readonly LineModifier[] | null | undefined;

/** Equal for two lists of the same choices, in whatever order they were made. */
export function modifierSignature(modifiers: Choices): string {
  return (modifiers ?? [])
    .map((modifier) =>
      modifier.option_id
        ? `#${modifier.option_id}`
        : `${modifier.name.trim().toLowerCase()}@${modifier.price}`,
    )
    .sort()
    .join('|');
}

export type IncomingItem = Pick<
  CartLine,
  'product_id' | 'variant_id' | 'unit_price' | 'tax_rate' | 'tax_inclusive' | 'note' | 'modifiers'
>;

/**
 * Whether an added item raises this line's quantity instead of making a line of its own. It then sells at the
 * line's price, so two scale labels of one product stay apart, and a discount given by hand stays with its units. So do
 * goods that a quote or a lay-by agreed with their tax in the price, once the shop puts it on top.
 */
export function canMergeInto(
  line: IncomingItem &
    Pick<CartLine, 'source' | 'staff_user_id' | 'discount_amount' | 'discount_percent' | 'is_comp'>,
  item: IncomingItem,
): boolean {
  return (
    !line.source &&
    !line.is_comp &&
    !line.staff_user_id &&
    line.unit_price === item.unit_price &&
    (!item.tax_rate || Boolean(line.tax_inclusive) === Boolean(item.tax_inclusive)) &&
    line.product_id === item.product_id &&
    (line.variant_id || null) === (item.variant_id || null) &&
    !line.note &&
    !item.note?.trim() &&
    !line.discount_amount &&
    !line.discount_percent &&
    modifierSignature(line.modifiers) === modifierSignature(item.modifiers)
  );
}
