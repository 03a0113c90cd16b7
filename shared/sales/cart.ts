import { type LineModifier, modifierTotal } from '../catalogue/modifiers.ts';
import { percentOf, roundMoney, taxInInclusive, taxOnExclusive } from '../money.ts';
import type { UnitFields } from '../quantity.ts';
import type { TradeSource } from '../tradeWork/tradeWork.ts';

/** One line of a cart, as the till keeps it and sends it to checkout. */
export type CartLine = PricedLine &
  UnitFields & {
    product_id: number;
    variant_id?: number | null;
    batch_id?: number | null;
    name: string;
    sku?: string | null;
    cost_price?: number;
    /** The catalogue's price, when the line sells at another. */
    base_price?: number | null;
    minimum_price?: number | null;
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
    /** The label of a table's line that was split between bills; only the bill itself sets it. */
    share?: string | null;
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

export function computeCartTotals(lines: readonly PricedLine[], order: OrderDiscount = {}): CartTotals {
  const gross = lines.map(lineGross);
  const ownDiscounts = lines.map((line, i) =>
    discountWithin(gross[i]!, line.discount_amount, line.discount_percent),
  );
  const discounted = gross.map((amount, i) => amount - ownDiscounts[i]!);
  const orderDiscount = discountWithin(
    sum(discounted),
    order.orderDiscountAmount,
    order.orderDiscountPercent,
  );
  const shares = shareOut(orderDiscount, discounted);

  const totals: CartTotals = { subtotal: 0, discount_total: 0, tax_total: 0, total: 0, lines: [] };
  lines.forEach((line, i) => {
    const rate = line.tax_rate ?? 0;
    const discount = ownDiscounts[i]! + shares[i]!;
    const charged = gross[i]! - discount;
    const tax = line.tax_inclusive ? taxInInclusive(charged, rate) : taxOnExclusive(charged, rate);
    const lineTotal = line.tax_inclusive ? charged : charged + tax;

    totals.subtotal += line.tax_inclusive ? gross[i]! - taxInInclusive(gross[i]!, rate) : gross[i]!;
    totals.discount_total += discount;
    totals.tax_total += tax;
    totals.total += lineTotal;
    totals.lines.push({
      key: line.key,
      line_subtotal: gross[i]!,
      discount_amount: discount,
      tax_amount: tax,
      line_total: lineTotal,
    });
  });
  return totals;
}

/** The lines' price with modifiers, before discounts. */
export function linesGross(lines: readonly Omit<PricedLine, 'key'>[]): number {
  return sum(lines.map(lineGross));
}

function lineGross(line: Omit<PricedLine, 'key'>): number {
  return roundMoney((line.unit_price + modifierTotal(line.modifiers)) * line.quantity);
}

/** An amount and a percentage off together, never below 0 and never more than there is. */
function discountWithin(whole: number, amount?: number | null, percent?: number | null): number {
  const discount = (amount ?? 0) + (percent ? percentOf(whole, percent) : 0);
  return Math.min(Math.max(discount, 0), whole);
}

/** Shares in proportion to the amounts; the last one takes what rounding left, so nothing is lost. */
function shareOut(discount: number, amounts: readonly number[]): number[] {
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

export type IncomingItem = Pick<CartLine, 'product_id' | 'variant_id' | 'unit_price' | 'note' | 'modifiers'>;

/**
 * Whether an added item raises this line's quantity instead of making a line of its own. It then sells at the
 * line's price, so two scale labels of one product stay apart, and nothing is added to what was given away.
 */
export function canMergeInto(
  line: IncomingItem & Pick<CartLine, 'source' | 'discount_amount' | 'is_comp'>,
  item: IncomingItem,
): boolean {
  return (
    !line.source &&
    !line.is_comp &&
    line.unit_price === item.unit_price &&
    line.product_id === item.product_id &&
    (line.variant_id || null) === (item.variant_id || null) &&
    !line.note &&
    !item.note?.trim() &&
    !line.discount_amount &&
    modifierSignature(line.modifiers) === modifierSignature(item.modifiers)
  );
}
