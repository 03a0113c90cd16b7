/*
 * Checks when a promotion runs and what it takes off a line. The first half asks promotionIsLive
 * about dates, weekdays and hours in several time zones; the second half hands promotions straight
 * to applyPromotions, which doesn't look at the clock itself. Small builders fill in a plain
 * promotion of 10% and a line of one unit at 100, so each case names only what matters to it. A
 * run over random lines closes the file with the limits that any discount must keep.
 */
import { describe, expect, it } from 'vitest';
import { roundMoney } from '../money.ts';
import { randomFrom } from '../testing/random.ts';
import { applyPromotions, type PromotableLine, type Promotion, promotionIsLive } from './promotions.ts';

/**
 * Months count from 0, so 2 is March.
 */
const now = new Date(2026, 2, 14, 12, 30); // a Saturday, on the shop's own clock
const promotion = (fields: Partial<Promotion>): Promotion => ({
  id: 1,
  kind: 'percentage',
  value: 10,
  is_active: 1,
  ...fields,
});
const line = (fields: Partial<PromotableLine>): PromotableLine => ({
  product_id: 1,
  unit_price: 100,
  quantity: 1,
  ...fields,
});
/**
 * A line that no promotion suits comes back without a discount_amount, which counts as 0 here.
 */
const discountOf = (on: Partial<PromotableLine>, by: Partial<Promotion>, context = {}) =>
  applyPromotions([line(on)], [promotion(by)], context)[0]?.discount_amount ?? 0;

describe('when a promotion runs', () => {
  const at = (hours: number, minutes: number) => new Date(2026, 2, 14, hours, minutes);

  it.each([
    ['America/Sao_Paulo', '2026-03-14T03:00:00.000Z', '2026-03-15T02:59:59.999Z'],
    ['Asia/Shanghai', '2026-03-13T16:00:00.000Z', '2026-03-14T15:59:59.999Z'],
  ])('runs from midnight to midnight on the clock of %s', (zone, first, last) => {
    // Bounds as long as a plain date are compared with the local day, and the end day is included
    // in full. São Paulo is three hours behind UTC, so its day starts at 03:00Z.
    const day = promotion({ starts_at: '2026-03-14', ends_at: '2026-03-14' });
    const moments = [Date.parse(first) - 1, Date.parse(first), Date.parse(last), Date.parse(last) + 1];
    expect(moments.map((at) => promotionIsLive(day, new Date(at), zone))).toEqual([false, true, true, false]);
  });

  it('keeps to exact moments, and to the weekday and hours of the business’s clock', () => {
    // UTC is already on Sunday the 15th here, so weekday 6 matches only if the local day is used.
    const at = new Date('2026-03-15T01:30:00Z'); // Saturday, 22:30 in São Paulo
    const runs = (fields: Partial<Promotion>) => promotionIsLive(promotion(fields), at, 'America/Sao_Paulo');
    expect(runs({ ends_at: '2026-03-15T01:29:59.999Z' })).toBe(false);
    expect(runs({ starts_at: '2026-03-15T01:00:00.000Z', ends_at: '2026-03-15T02:00:00.000Z' })).toBe(true);
    expect(runs({ days_of_week: '6', time_from: '22:00', time_to: '23:00' })).toBe(true);
  });

  // The start of a window belongs to it and the end doesn't. A start later than the end means a
  // window over midnight, but equal times leave an empty window that never runs.
  it.each([
    ['22:00', '02:00', [at(23, 30), at(1, 59)], [at(2, 0), at(21, 59)]],
    ['17:00', null, [at(17, 0), at(23, 59)], [at(16, 59), at(0, 0)]],
    [null, '11:00', [at(0, 0), at(10, 59)], [at(11, 0)]],
    ['09:00', '09:00', [], [at(9, 0), at(12, 0)]],
  ])('from %s to %s', (time_from, time_to, on, off) => {
    const timed = promotion({ time_from, time_to });
    expect(on.map((moment) => promotionIsLive(timed, moment, null))).toEqual(on.map(() => true));
    expect(off.map((moment) => promotionIsLive(timed, moment, null))).toEqual(off.map(() => false));
  });

  it.each([{ days_of_week: '5' }, { starts_at: '2026-03-13', ends_at: '2026-03-13' }])(
    'goes on over midnight, on the night of $days_of_week$starts_at only',
    (night) => {
      const late = promotion({ ...night, time_from: '22:00', time_to: '02:00' });
      // The 13th is a Friday. Half past midnight on the 13th belongs to Thursday's night and is
      // out; the same time on the 14th still belongs to Friday's and is in. At 02:00 the window
      // has closed.
      const moments = ['13T00:30', '13T23:00', '14T00:30', '14T02:00', '14T23:00'];
      const runs = moments.map((at) => promotionIsLive(late, new Date(`2026-03-${at}Z`), 'UTC'));
      expect(runs).toEqual([false, true, true, false, false]);
    },
  );

  it('keeps to its weekdays', () => {
    // Spaces around a number do no harm, and a list of nothing but spaces sets no limit on
    // weekdays.
    const days = ['6,7', '1, 6', ' ', '1,2,3,4,5'];
    expect(days.map((days_of_week) => promotionIsLive(promotion({ days_of_week }), now, null))).toEqual([
      true,
      true,
      true,
      false,
    ]);
  });
});

describe('what a promotion takes off', () => {
  // Seven units hold two full sets of 2 + 1, so two units at 100 are free. A fixed 150 on three
  // units would be 450 but stops at the line's 300. On weighed goods 150 * 0.333 = 49.95 becomes
  // 50.
  it.each([
    ['buy 2 get 1 on 7', { quantity: 7 }, { kind: 'buy_x_get_y', min_quantity: 2, free_quantity: 1 }, 200],
    ['a fixed amount, at most the price', { quantity: 3 }, { kind: 'fixed', value: 150 }, 300],
    [
      'a fixed amount on weighed goods, whole',
      { unit_price: 999, quantity: 0.333 },
      { kind: 'fixed', value: 150 },
      50,
    ],
    ['all of a weighed line, whole', { quantity: 0.335 }, { value: 100 }, 34],
    ['a quantity not reached', { quantity: 4 }, { kind: 'quantity', min_quantity: 5 }, 0],
    ['a quantity reached', { quantity: 5 }, { kind: 'quantity', min_quantity: 5 }, 50],
    ['another product', {}, { product_id: 2 }, 0],
    ['a coupon nobody entered', {}, { kind: 'coupon', coupon_code: 'SPRING' }, 0],
  ] as const)('%s', (_, on, by, want) => expect(discountOf(on, by)).toBe(want));

  it('asks for the entered coupon, the customer and the product’s place in the catalogue', () => {
    // Upper and lower case don't matter in a coupon code.
    expect(discountOf({}, { kind: 'coupon', coupon_code: 'SPRING' }, { couponCode: 'spring' })).toBe(10);
    expect(discountOf({}, { customer_tier: 'gold' }, { customerTier: 'gold' })).toBe(10);
    expect(discountOf({}, { customer_group_id: 3 }, { customerGroupId: 4 })).toBe(0);
    // The line names no category of its own, so the lookup is asked.
    expect(discountOf({}, { category_id: 7 }, { categoryOf: () => 7 })).toBe(10);
    expect(discountOf({}, {}, { exhausted: new Set([1]) })).toBe(0);
  });

  it('takes the best one, the first of two equal ones, and never two', () => {
    // The 5% offer comes first but loses; 2 and 3 both take 10, and a later offer must take
    // strictly more to win.
    const offers = [promotion({ id: 1, value: 5 }), promotion({ id: 2 }), promotion({ id: 3 })];
    expect(applyPromotions([line({})], offers)).toMatchObject([
      { discount_amount: 10, discount_percent: 0, promotion_id: 2 },
    ]);
  });

  it('leaves a discount that a person gave, and drops a promotion that no longer applies', () => {
    // Without a promotion_id a discount counts as given by a person. The other line has one, so
    // its 30 is worked out afresh and cleared, because one unit doesn't reach the 5 needed.
    const byHand = line({ discount_amount: 1 });
    const promoted = line({ discount_amount: 30, promotion_id: 9 });
    const offers = [promotion({ kind: 'quantity', min_quantity: 5 })];
    expect(applyPromotions([byHand, promoted], offers)).toEqual([
      byHand,
      { ...promoted, discount_amount: 0, discount_percent: 0, promotion_id: null },
    ]);
  });

  it('counts lines discounted by hand towards the minimum spend', () => {
    // The spend is counted at full prices: 999 + 1 reaches 1000 although the second line is
    // discounted by hand.
    const offer = promotion({ min_spend: 1000 });
    const short = line({ unit_price: 999 });
    expect(applyPromotions([short], [offer])).toEqual([short]);
    const [promoted] = applyPromotions([short, line({ unit_price: 1, discount_amount: 1 })], [offer]);
    expect(promoted?.promotion_id).toBe(1);
  });
});

it('takes whole minor units off any line, and never more than it costs', () => {
  const random = randomFrom(7);
  for (let i = 0; i < 5_000; i++) {
    const on = line({ unit_price: random.whole(0, 50_000), quantity: random.whole(1, 9_000) / 1000 });
    // Coupons are left out of the draw: no code is entered here, so they would take nothing off.
    // Values stay within 100 because the same number serves as per cent and as minor units.
    const discount = discountOf(on, {
      kind: random.pick(['percentage', 'fixed', 'quantity', 'buy_x_get_y']),
      value: random.whole(0, 10_000) / 100,
      min_quantity: random.whole(1, 3),
      free_quantity: 1,
    });
    expect(Number.isInteger(discount)).toBe(true);
    // The limit is the rounded price of the line, since a quantity in thousandths can give a
    // fraction of a minor unit.
    expect(discount).toBeLessThanOrEqual(roundMoney(on.unit_price * on.quantity));
  }
});
