import type { PromotionRecord } from '../../../../main/services/catalogue/promotions/records.ts';
import { applyPromotions } from '../../../../shared/catalogue/promotions.ts';
import { type CartTotals, computeCartTotals } from '../../../../shared/sales/cart.ts';
import { discountAmount } from '../sheets/discount.ts';
import type { SaleLine } from './lines.ts';
import { isDepositCart, type Sale } from './sale.ts';

/** What the main process said about prices for one customer at one moment. */
export type PriceRules = {
  at: Date;
  promotions: readonly PromotionRecord[];
  exhausted: ReadonlySet<number>;
  group: { id: number; prices: ReadonlyMap<number, number> } | null;
};

export const NO_PRICE_RULES: PriceRules = {
  at: new Date(0),
  promotions: [],
  exhausted: new Set(),
  group: null,
};

export type PricedSale = {
  /** What is shown, held and sent. `totals.lines` has the same order. */
  lines: readonly SaleLine[];
  totals: CartTotals;
  /** What an order discount works on, and the amount that it takes off. */
  orderBase: number;
  orderDiscount: number;
  /** Parts of `totals.discount_total`: deposits paid on the work, the discount agreed on it, and the rest. */
  deposits: number;
  agreed: number;
  ownDiscount: number;
  taxes: readonly { rate: number; amount: number }[];
};

const WALK_IN_TIER = 'standard';

/** Prices the sale step by step as checkout will, so that both come to the same total. */
export function priceSale(sale: Sale, rules: PriceRules): PricedSale {
  const lines = isDepositCart(sale) ? sale.lines : withOffers(sale, rules).map(keepCopy(sale.lines));
  const deposits = sum(sale.work, ({ bill }) => bill.deposit_credit);
  const agreed = sum(sale.work, ({ bill }) => bill.prior_discount);

  const plain = computeCartTotals(lines);
  const afterLineDiscounts = sum(plain.lines, (line) => line.line_subtotal - line.discount_amount);
  const orderBase = Math.max(0, afterLineDiscounts - agreed - deposits);
  const { mode = 'amount', value = 0 } = sale.orderDiscount ?? {};
  const orderDiscount = discountAmount(mode, value, orderBase);

  const orderDiscountAmount = orderDiscount + agreed + deposits;
  const totals = orderDiscountAmount > 0 ? computeCartTotals(lines, { orderDiscountAmount }) : plain;
  const ownDiscount = Math.max(0, totals.discount_total - deposits - agreed);
  return {
    lines,
    totals,
    orderBase,
    orderDiscount,
    deposits,
    agreed,
    ownDiscount,
    taxes: taxes(lines, totals),
  };
}

const copies = new WeakMap<SaleLine, SaleLine>();

/** A line that is priced as before stays the same object, so that its row in the cart is not drawn again. */
const keepCopy = (unpriced: readonly SaleLine[]) => (priced: SaleLine, index: number) => {
  const line = unpriced[index]!;
  const last = copies.get(line);
  if (
    last?.unit_price === priced.unit_price &&
    last.discount_amount === priced.discount_amount &&
    last.discount_percent === priced.discount_percent &&
    last.promotion_id === priced.promotion_id
  )
    return last;
  copies.set(line, priced);
  return priced;
};

function withOffers({ lines, customer, couponCode }: Sale, rules: PriceRules): SaleLine[] {
  const prices = rules.group?.id === customer?.customer_group_id ? rules.group?.prices : undefined;
  const forCustomer = lines.map((line) => {
    const price = atShelfPrice(line) && prices?.get(line.product_id);
    return price ? { ...line, unit_price: price } : line;
  });
  return applyPromotions(forCustomer, rules.promotions, {
    now: rules.at,
    exhausted: rules.exhausted,
    couponCode,
    customerGroupId: customer?.customer_group_id,
    customerTier: customer?.tier ?? WALK_IN_TIER,
  });
}

/** Variants, scale labels, trade work and quotes (which have no base price) keep their own price. */
function atShelfPrice(line: SaleLine): boolean {
  return line.base_price != null && !line.variant_id && !line.scanned_code && !line.source;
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
