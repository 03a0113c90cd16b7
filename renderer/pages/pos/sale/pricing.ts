import type { PromotionRecord } from '../../../../main/services/catalogue/promotions/records.ts';
import { pointsUsed, pointsValue } from '../../../../shared/customers/loyalty.ts';
import {
  type CartTotals,
  discountedBelowMinimum,
  linesGross,
  priceCart,
} from '../../../../shared/sales/cart.ts';
import { applyOffers, atTodaysPrice } from '../../../../shared/sales/offers.ts';
import { type Subtotal, subtotalShown } from '../../../../shared/sales/subtotal.ts';
import type { DiscountMode } from '../sheets/discount.ts';
import type { SaleLine } from './lines.ts';
import { isDepositCart, type Sale } from './sale.ts';

/** What the main process said about prices for one customer at one moment. */
export type PriceRules = {
  promotions: readonly PromotionRecord[];
  exhausted: ReadonlySet<number>;
  group: { id: number; prices: ReadonlyMap<number, number> } | null;
  /** What a loyalty point takes off a sale; 0 where nobody spends points. */
  pointValue: number;
};

export const NO_PRICE_RULES: PriceRules = {
  promotions: [],
  exhausted: new Set(),
  group: null,
  pointValue: 0,
};

export type PricedSale = {
  /** What is shown, held and sent. `totals.lines` has the same order. */
  lines: readonly SaleLine[];
  totals: CartTotals;
  /** As on the receipt. */
  subtotal: Subtotal;
  /** What an order discount is worked out from, what one would take off, and what the one that was given does. */
  orderBase: number;
  orderOff: (mode: DiscountMode, value: number) => number;
  orderDiscount: number;
  /** Parts of `totals.discount_total`: the discount agreed on the work, and the rest. */
  agreed: number;
  ownDiscount: number;
  /** What the customer's points are worth, how many are spent, and what that takes off. */
  pointsWorth: number;
  pointsSpent: number;
  pointsDiscount: number;
  /** Paid on the work in the cart, and on the lay-by that it was resumed from. */
  deposits: number;
  paidEarlier: number;
  /** What is left to pay. */
  due: number;
  taxes: readonly { rate: number; amount: number }[];
  /** The first line that a discount takes below its minimum price. Checkout would refuse it. */
  belowMinimum: SaleLine | undefined;
  /** The first line of goods without a price of their own, which only the cashier knows. */
  unpriced: SaleLine | undefined;
};

/** Prices the sale step by step as checkout will, so that both come to the same total. */
export function priceSale(sale: Sale, rules: PriceRules): PricedSale {
  const lines = isDepositCart(sale) ? sale.lines : withOffers(sale, rules).map(keepCopy(sale.lines));
  const laybyPaid = sale.held?.paid ?? 0;
  const terms = { work: sale.work.map(({ bill }) => bill), laybyPaid };

  const plain = priceCart(lines, terms);
  const { mode = 'amount', value = 0 } = sale.orderDiscount ?? {};
  const orderOff = (mode: DiscountMode, value: number) =>
    mode === 'percent' ? plain.percentOff(value) : Math.min(value, plain.discountable);
  const orderDiscount = orderOff(mode, value);
  const points = isDepositCart(sale) ? 0 : Math.max(0, sale.customer?.loyalty_points ?? 0);
  const pointsWorth = pointsValue(points, rules.pointValue);
  const spent = sale.spendsPoints ? pointsWorth : 0;
  const priced =
    orderDiscount + spent > 0
      ? priceCart(lines, { ...terms, orderDiscountAmount: orderDiscount, pointsValue: spent })
      : plain;
  const { totals } = priced;
  const pointsDiscount = sum(priced.pointsDiscounts, (discount) => discount);

  const agreed = sum(sale.work, ({ bill }) => bill.prior_discount);
  const deposits = sum(sale.work, ({ bill }) => bill.deposit_credit);
  const paidEarlier = deposits + laybyPaid;
  return {
    lines,
    totals,
    subtotal: subtotalShown(
      { ...totals, points_discount: pointsDiscount },
      lines.every(({ tax_rate, tax_inclusive }) => !tax_rate || tax_inclusive),
    ),
    orderBase: plain.percentBase,
    orderOff,
    orderDiscount,
    pointsWorth,
    pointsSpent: pointsUsed(points, pointsDiscount, rules.pointValue),
    pointsDiscount,
    agreed,
    ownDiscount: Math.max(0, totals.discount_total - agreed),
    deposits,
    paidEarlier,
    due: Math.max(0, totals.total - paidEarlier),
    taxes: taxes(lines, totals),
    belowMinimum: discountedBelowMinimum(lines, priced),
    // A price of 0 that somebody typed or agreed on leaves no base price.
    unpriced: lines.find((line) => line.open_price && line.base_price === 0 && linesGross([line]) === 0),
  };
}

const copies = new WeakMap<SaleLine, SaleLine>();

/** A line that is priced as before stays the same object, so that its row in the cart is not drawn again. */
const keepCopy = (unpriced: readonly SaleLine[]) => (priced: SaleLine, index: number) => {
  const line = unpriced[index]!;
  const last = copies.get(line);
  if (
    last?.unit_price === priced.unit_price &&
    last.tax_inclusive === priced.tax_inclusive &&
    last.discount_amount === priced.discount_amount &&
    last.discount_percent === priced.discount_percent &&
    last.promotion_id === priced.promotion_id
  )
    return last;
  copies.set(line, priced);
  return priced;
};

/** The promotions that ran when the tables in the cart ordered. */
export const earlierOffers = ({ work }: Sale) => work.flatMap(({ bill }) => bill.promotions ?? []);

function withOffers(sale: Sale, rules: PriceRules): SaleLine[] {
  const { lines, customer, couponCode } = sale;
  const prices = rules.group?.id === customer?.customer_group_id ? rules.group?.prices : undefined;
  const atGroupPrice = (line: SaleLine) => {
    const price = atShelfPrice(line) && prices?.get(line.product_id);
    return price ? { ...line, unit_price: price } : line;
  };
  const forCustomer = lines.map((line) => {
    const { today } = line;
    const { unit_price } = atGroupPrice(atTodaysPrice(line));
    return { ...atGroupPrice(line), ...(today && { today: { ...today, unit_price } }) };
  });
  return applyOffers(forCustomer, rules.promotions, {
    exhausted: rules.exhausted,
    couponCode,
    customerGroupId: customer?.customer_group_id,
    customerTier: customer?.tier,
    earlier: earlierOffers(sale),
  });
}

/**
 * Scale labels, trade work and quotes (which have no base price) keep their own price, and so do variants that have one.
 */
function atShelfPrice({ base_price, variant_id, product, scanned_code, source }: SaleLine): boolean {
  const ownPrice = variant_id && base_price !== product?.selling_price;
  return base_price != null && !ownPrice && !scanned_code && !source;
}

function taxes(lines: readonly SaleLine[], totals: CartTotals): PricedSale['taxes'] {
  const byRate = new Map<number, number>();
  for (const [index, { tax_rate }] of lines.entries()) {
    if (tax_rate) byRate.set(tax_rate, (byRate.get(tax_rate) ?? 0) + (totals.lines[index]?.tax_amount ?? 0));
  }
  return [...byRate].map(([rate, amount]) => ({ rate, amount })).sort((a, b) => a.rate - b.rate);
}

function sum<T>(values: readonly T[], amountOf: (value: T) => number): number {
  return values.reduce((total, value) => total + amountOf(value), 0);
}
