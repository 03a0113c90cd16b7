import { addDays, localMoment, type TimeZone, weekdayOf } from '../days.ts';
import { type MessageDescriptor, msg } from '../i18n/descriptor.ts';
import { percentOf, priceWithTax, roundMoney } from '../money.ts';
import { tidyQuantity } from '../quantity.ts';
import { roundHalfUp } from '../rounding.ts';

export const PROMOTION_KINDS = ['percentage', 'fixed', 'quantity', 'buy_x_get_y', 'coupon'] as const;
export type PromotionKind = (typeof PROMOTION_KINDS)[number];

const WALK_IN_TIER = 'standard';

export type Promotion = {
  id: number;
  kind: PromotionKind;
  /** Per cent off, or minor units off each unit for "fixed". */
  value: number;
  /** The quantity from which "quantity" applies; the number to buy for "buy_x_get_y". */
  min_quantity?: number | null;
  free_quantity?: number | null;
  min_spend?: number | null;
  product_id?: number | null;
  category_id?: number | null;
  collection_id?: number | null;
  customer_tier?: string | null;
  customer_group_id?: number | null;
  coupon_code?: string | null;
  is_active: boolean | number;
  /** Days, both included, on the business's clock; or the exact moments as ISO 8601 UTC texts. */
  starts_at?: string | null;
  ends_at?: string | null;
  /** "6,7": ISO weekdays, 1 for Monday. */
  days_of_week?: string | null;
  /** "HH:MM"; the window may run past midnight. */
  time_from?: string | null;
  time_to?: string | null;
};

/** What promotions read of a cart line, and write to it. */
export type PromotableLine = {
  product_id: number;
  unit_price: number;
  quantity: number;
  discount_amount?: number | null;
  discount_percent?: number | null;
  is_comp?: boolean | null;
  promotion_id?: number | null;
  category_id?: number | null;
  collection_id?: number | null;
  tax_rate?: number | null;
  tax_inclusive?: boolean | null;
  /** Whether the product's price leaves out its tax, which the price of work has in it. */
  tax_on_top?: boolean;
  /** The promotions that ran when it was ordered. Without them, those apply that run now. */
  offers?: readonly number[];
};

type Lookup = (productId: number) => number | null | undefined;

export type PromotionContext = {
  /** Promotions that have reached their use limits. */
  exhausted?: ReadonlySet<number>;
  /** Asked when a line names no category or collection of its own. */
  categoryOf?: Lookup;
  collectionOf?: Lookup;
  customerTier?: string | null;
  customerGroupId?: number | null;
  couponCode?: string | null;
  /** The promotions that lines name in their `offers`, and maybe others. */
  earlier?: readonly Promotion[];
};

/** Whether the promotion runs by the clock of the business's time zone. */
export function promotionIsLive(promotion: Promotion, now: Date, zone: TimeZone): boolean {
  if (!promotion.is_active) return false;
  const { date, time: clock } = localMoment(now, zone);
  const { time_from: from, time_to: to } = promotion;
  const runsOverMidnight = Boolean(from && to && from > to);
  // The small hours still belong to the evening before.
  const day = runsOverMidnight && clock < to! ? addDays(date, -1) : date;
  const moment = now.toISOString();
  const nowLike = (bound: string) => (bound.length === day.length ? day : moment);
  const { starts_at, ends_at } = promotion;
  if (starts_at && starts_at > nowLike(starts_at)) return false;
  if (ends_at && ends_at < nowLike(ends_at)) return false;

  if (promotion.days_of_week?.trim()) {
    const weekday = weekdayOf(day) || 7;
    if (!promotion.days_of_week.split(',').some((day) => Number(day) === weekday)) return false;
  }

  if (runsOverMidnight) return clock >= from! || clock < to!;
  return (!from || clock >= from) && (!to || clock < to);
}

/** A discount or comp that a person gave: promotions leave such a line alone. */
function discountedByHand(
  line: Pick<PromotableLine, 'promotion_id' | 'discount_amount' | 'discount_percent' | 'is_comp'>,
): boolean {
  if (line.promotion_id) return false;
  return (line.discount_amount ?? 0) > 0 || (line.discount_percent ?? 0) > 0 || Boolean(line.is_comp);
}

/**
 * The same lines, each with the discount of the one promotion that takes most off it. The promotions are those that
 * run at the moment (`promotionIsLive`).
 * Promotions never add up; on equal discounts the one given first wins.
 */
export function applyPromotions<L extends PromotableLine>(
  lines: readonly L[],
  promotions: readonly Promotion[],
  context: PromotionContext = {},
): L[] {
  const basket = tidyQuantity(lines.reduce((sum, line) => sum + line.unit_price * line.quantity, 0));
  const isOffered = (promotion: Promotion) =>
    (promotion.min_spend ?? 0) <= basket &&
    !context.exhausted?.has(promotion.id) &&
    suitsCustomer(promotion, context);
  const running = promotions.filter(isOffered);
  const earlier = context.earlier?.filter(isOffered) ?? [];
  // A happy hour holds for what was ordered in it, and a coupon on the day that it is shown.
  const offersFor = ({ offers }: L) =>
    offers
      ? [
          ...earlier.filter(({ id, kind }) => kind !== 'coupon' && offers.includes(id)),
          ...running.filter(({ kind }) => kind === 'coupon'),
        ]
      : running;

  return lines.map((line) => {
    if (discountedByHand(line)) return line;
    const category = line.category_id ?? context.categoryOf?.(line.product_id);
    const collection = line.collection_id ?? context.collectionOf?.(line.product_id);

    let best = 0;
    let winner: Promotion | null = null;
    for (const promotion of offersFor(line)) {
      if (promotion.product_id && promotion.product_id !== line.product_id) continue;
      if (promotion.category_id && promotion.category_id !== category) continue;
      if (promotion.collection_id && promotion.collection_id !== collection) continue;
      const discount = discountOn(line, promotion);
      if (discount > best) {
        best = discount;
        winner = promotion;
      }
    }

    if (winner) return { ...line, discount_amount: best, discount_percent: 0, promotion_id: winner.id };
    // A promotion from an earlier pass that no longer applies falls away.
    return line.promotion_id
      ? { ...line, discount_amount: 0, discount_percent: 0, promotion_id: null }
      : line;
  });
}

/** Why this upper-case code can't be used with the running promotions, or null. `customer` is a registered one. */
export function couponProblem(
  code: string,
  promotions: readonly (Promotion & { max_uses_per_customer: number | null })[],
  exhausted: ReadonlySet<number>,
  customer: { customer_group_id?: number | null; tier?: string | null } | null,
): MessageDescriptor | null {
  const suitable = {
    couponCode: code,
    customerGroupId: customer?.customer_group_id,
    customerTier: customer?.tier,
  };
  const coupons = promotions.filter(
    (promotion) => promotion.kind === 'coupon' && suitsCustomer(promotion, suitable),
  );
  if (coupons.length === 0) return msg('errors.sales.coupon_not_valid_customer_today');
  if (coupons.some(({ id }) => !exhausted.has(id))) return null;
  return !customer && coupons.some((coupon) => coupon.max_uses_per_customer)
    ? msg('errors.sales.coupon_once_per_customer_so_choose')
    : msg('errors.sales.coupon_been_used_many_times_may');
}

function suitsCustomer(promotion: Promotion, context: PromotionContext): boolean {
  if (promotion.customer_tier && promotion.customer_tier !== (context.customerTier ?? WALK_IN_TIER))
    return false;
  if (promotion.customer_group_id && promotion.customer_group_id !== context.customerGroupId) return false;
  if (promotion.kind !== 'coupon') return true;
  const entered = context.couponCode?.toUpperCase();
  return Boolean(entered) && entered === (promotion.coupon_code ?? '').toUpperCase();
}

/** Whole minor units, also on weighed goods, and never more than the line costs. */
function discountOn(line: PromotableLine, promotion: Promotion): number {
  const gross = line.unit_price * line.quantity;
  const { kind, value, min_quantity: min, free_quantity: free } = promotion;
  let discount = 0;
  if (kind === 'percentage' || kind === 'coupon') {
    discount = percentOf(gross, value);
  } else if (kind === 'fixed') {
    const off = roundHalfUp(value);
    const withTax = line.tax_inclusive && line.tax_on_top;
    discount = roundMoney((withTax ? priceWithTax(off, { tax_rate: line.tax_rate }) : off) * line.quantity);
  } else if (kind === 'quantity') {
    if (min && tidyQuantity(line.quantity) >= min) discount = percentOf(gross, value);
  } else if (kind === 'buy_x_get_y') {
    if (min && free) {
      const sets = Math.floor(tidyQuantity(line.quantity / (min + free)));
      discount = roundMoney(sets * free * line.unit_price);
    }
  }
  return Math.min(discount, roundMoney(gross));
}
