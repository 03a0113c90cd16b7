/*
 * Takes priced lines to the final totals of a sale, in two steps. Promotions and the coupon are
 * put on the lines first; `totalsAfterDiscounts` then prices those lines together with the order
 * discount, redeemed points, trade work and lay-by money. Refusals are thrown as they are met, and
 * the results are returned for checkout to store. The loyalty switch is shared with the posting
 * step, so spending and earning points depend on the same condition.
 */
import { couponProblem } from '../../../../shared/catalogue/promotions.ts';
import { pointsValue } from '../../../../shared/customers/loyalty.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { LARGEST_AMOUNT, roundMoney } from '../../../../shared/money.ts';
import {
  type CartTotals,
  discountedBelowMinimum,
  type PricedCart,
  priceCart,
} from '../../../../shared/sales/cart.ts';
import { applyOffers } from '../../../../shared/sales/offers.ts';
import { invalid } from '../../../errors.ts';
import {
  applicablePromotions,
  exhaustedPromotions,
  keptPromotions,
} from '../../catalogue/promotions/promotions.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import type { PreparedTrade } from '../../tradeWork/till.ts';
import type { Layby } from '../layby.ts';
import { refuseIfShown, type SaleLine } from './pricing.ts';
import type { CheckoutInput, CheckoutRequest } from './request.ts';

/**
 * `cost_total` is an estimate from the cost prices; `postSaleJournal` replaces it on the sale when
 * the goods turn out to have cost something else.
 */
export type SaleTotals = CartTotals &
  Pick<PricedCart, 'ownDiscounts' | 'pointsDiscounts'> & { points_discount: number; cost_total: number };

/** Gives each line that wasn't discounted by hand its best promotion. */
export function applyPromotionsAndCoupon(request: CheckoutRequest, lines: SaleLine[]): SaleLine[] {
  const { ctx, input, customer, registered } = request;
  // With the module off or no promotion kept, the lists stay empty and the other two lookups are
  // skipped. A coupon is still checked, against no promotions.
  const earlier = moduleEnabled(ctx.db, 'promotions') ? keptPromotions(ctx) : [];
  const promotions = earlier.length > 0 ? applicablePromotions(ctx) : [];
  const exhausted = earlier.length > 0 ? exhaustedPromotions(ctx, registered?.id ?? null) : new Set<number>();
  // Typed codes are normalised, so " save10 " becomes "SAVE10" and a blank one becomes null.
  const couponCode = input.coupon_code?.trim().toUpperCase() || null;
  const problem = couponCode && couponProblem(couponCode, promotions, exhausted, registered);
  if (problem) throw invalid(problem);

  return applyOffers(lines, promotions, {
    exhausted,
    couponCode,
    customerGroupId: registered?.customer_group_id,
    customerTier: customer?.tier,
    earlier,
  }).map((line) => {
    // What a promotion took off when a lay-by began still counts towards its limits.
    if (!line.promotion_id) return { ...line, promotion_id: line.given_earlier?.promotion_id ?? null };
    // Searches the kept promotions, not just the applicable ones; a line whose promotion isn't
    // found keeps its reason.
    const promotion = earlier.find(({ id }) => id === line.promotion_id);
    return promotion ? { ...line, discount_reason: `Promotion: ${promotion.name}`.trim() } : line;
  });
}

/**
 * An amount that rounds to zero, or a negative one, is no discount and needs no right.
 */
export function givesOrderDiscount(input: CheckoutInput): boolean {
  return roundMoney(input.order_discount_amount ?? 0) > 0 || (input.order_discount_percent ?? 0) > 0;
}

export function totalsAfterDiscounts(
  request: CheckoutRequest,
  lines: readonly SaleLine[],
  trade: PreparedTrade,
  layby: Layby | null,
): SaleTotals {
  const { input } = request;
  if (givesOrderDiscount(input)) request.requireRight('sale.discount', 'Applying discounts');
  const priced = priceCart(lines, {
    orderDiscountAmount: Math.max(roundMoney(input.order_discount_amount ?? 0), 0),
    orderDiscountPercent: input.order_discount_percent,
    pointsValue: valueOfRedeemedPoints(request),
    work: trade.bills.map(({ bill }) => bill),
    laybyPaid: layby?.paid,
  });
  assertAboveMinimum(lines, priced);
  const { totals, ownDiscounts, pointsDiscounts } = priced;
  // Also reached when the till sent no total; `refuseIfShown` settles what happens then.
  if (totals.total !== input.shown_total) refuseIfShown(request);
  const points_discount = pointsDiscounts.reduce((sum, discount) => sum + discount, 0);
  // Rounds line by line, as `lineCost` does in posting, so the two sums agree unless a line has
  // its own `line_cost`.
  const cost_total = lines.reduce((sum, line) => sum + roundMoney(line.cost_price * line.quantity), 0);
  // The limit applies before discounts, because the journal credits sales with them added back: a
  // total of 80 with discounts of 15 and points worth 5 is tested as 100.
  if (Math.max(totals.total + totals.discount_total + points_discount, cost_total) > LARGEST_AMOUNT) {
    throw invalid(msg('errors.sales.amount_too_large'));
  }
  return { ...totals, ownDiscounts, pointsDiscounts, points_discount, cost_total };
}

export function assertAboveMinimum(lines: readonly SaleLine[], priced: PricedCart): void {
  const below = discountedBelowMinimum(lines, priced);
  if (!below) return;
  const err = english('errors.sale_line.below_minimum_price');
  throw invalid(msg('errors.sales.line_name_err', { line_name: below.name, err }));
}

export function loyaltyIsOn({ ctx, settings }: CheckoutRequest): boolean {
  return settings.loyalty.enabled && moduleEnabled(ctx.db, 'loyalty');
}

/**
 * Zero or negative points redeem nothing and skip the checks. Spending exactly the whole balance
 * is allowed. The points themselves are taken off later, in `updateCustomerAccount`, according to
 * the discount that they really gave.
 */
function valueOfRedeemedPoints(request: CheckoutRequest): number {
  const { input, settings, registered } = request;
  const points = input.redeem_points ?? 0;
  if (points <= 0) return 0;
  if (!loyaltyIsOn(request)) throw invalid(msg('errors.sales.loyalty_not_enabled'));
  if (!registered) throw invalid(msg('errors.sales.select_customer_redeem_points'));
  if (registered.loyalty_points < points)
    throw invalid(msg('errors.customers.customer_does_not_enough_points'));
  return pointsValue(points, settings.loyalty.redemption_value);
}
