/*
 * Checks promotions through the channels of a shop opened for each test, so that permissions,
 * validation and SQL run together. The first tests cover what saving refuses and how it stores its
 * input, the next which promotions reach the till, and the last how sales, refunds, voids and
 * lay-bys count towards the limits. The default offer takes 10 per cent off, and the amounts in
 * the sales depend on it.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { type Till, tillOf } from '../../../testing/till.ts';

type Fields = Partial<ChannelInput<'promotions.save'>>;

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop({ modules: ['promotions', 'layby'] });
  till = tillOf(shop);
});
afterEach(() => shop.close());

const save = (fields: Fields = {}) =>
  shop.call('promotions.save', { name: 'Offer', kind: 'percentage', value: 10, ...fields });
/**
 * The list comes newest first, so its first row is the one just added. That doesn't hold for an
 * edit of an older promotion.
 */
const add = async (fields?: Fields) => (await save(fields))[0]!;

describe('saving', () => {
  // Each row spoils one thing in an otherwise valid offer, or adds what its kind needs, so that
  // the expected error is the first one met.
  test.each<[Fields, string]>([
    [{ name: ' ' }, 'promotions.promotion_name_required'],
    [{ kind: 'fixed', value: -1 }, 'promotions.value_cannot_negative'],
    [{ kind: 'quantity', value: 100.5 }, 'promotions.percentage_cannot_exceed_100'],
    [{ kind: 'buy_x_get_y', min_quantity: 2, free_quantity: 0 }, 'promotions.buy_x_get_y_needs_both'],
    [{ kind: 'coupon', coupon_code: ' ' }, 'promotions.coupon_code_required'],
    [{ time_from: '7:00' }, 'promotions.start_time_like_17_00'],
    [{ time_to: '24:00' }, 'promotions.end_time_like_19_00'],
    [{ days_of_week: '1-5' }, 'promotions.days_numbered_1_monday_7_sunday'],
    [{ id: 99 }, 'missing.promotion'],
    [{ category_id: 99 }, 'missing.category'],
  ])('refuses %o', async (fields, key) => {
    await expect(save(fields)).rejects.toMatchObject({ key: `errors.${key}` });
    // A refusal must leave nothing behind, also when it comes from inside the transaction, as for
    // the missing category.
    expect(await shop.call('promotions.list')).toEqual([]);
  });

  test('stores the normal form, and an edit clears what it leaves out', async () => {
    const product = await till.product();
    // The days split into 3, 1, an empty part and 3, which become '1,3'. 12.6 rounds to 13, and -5
    // is raised to 0, which sets no limit.
    const sent = { days_of_week: '3, 1,,3', min_spend: 12.6, max_uses: -5, coupon_code: ' save5 ' };
    const saved = await add({ ...sent, kind: 'fixed', value: 250, product_id: product.id });
    expect(saved).toMatchObject({ days_of_week: '1,3', min_spend: 13, max_uses: 0, coupon_code: 'SAVE5' });
    expect(saved).toMatchObject({ product_name: product.name, is_active: 1 });
    expect(await save({ id: saved.id, is_active: 0 })).toMatchObject([{ product_id: null, is_active: 0 }]);
  });

  test('a coupon code belongs to one active promotion', async () => {
    const coupon = { kind: 'coupon', coupon_code: 'save5' } as const;
    const first = await add(coupon);
    await expect(add({ ...coupon, coupon_code: 'Save5' })).rejects.toThrow('already uses this code');
    // Switching the first one off frees its code for the second, and deleting the second frees it
    // for the third. The list then holds the first and the third.
    await save({ ...coupon, id: first.id, is_active: 0 });
    const second = await add(coupon);
    await shop.call('promotions.delete', { id: second.id });
    await expect(shop.call('promotions.delete', { id: second.id })).rejects.toThrow('not found');
    expect(await save(coupon)).toHaveLength(2);
  });
});

test('the till gets only running promotions, and none while the module is off', async () => {
  const applicable = async () => (await shop.call('promotions.applicable')).map(({ name }) => name);
  await add({ name: 'Running' });
  expect(await applicable()).toEqual(['Running']);
  // The next three must stay away from the till for different reasons: one is switched off, one
  // has ended and one is deleted.
  await add({ is_active: 0 });
  await add({ ends_at: '2001-01-01T23:59:59.999Z' });
  await shop.call('promotions.delete', await add());
  await add({ name: 'Newer' });
  expect(await applicable()).toEqual(['Newer', 'Running']);
  await shop.call('settings.update', { modules: { promotions: false } });
  expect(await applicable()).toEqual([]);
});

describe('limits', () => {
  const exhausted = (customer_id?: number) => shop.call('promotions.exhausted', { customer_id });
  // Each line comes to 900 after the 10 per cent, so two lines cost 1800.
  async function sellTwoLines(customer_id?: number) {
    const lines = [till.line(await till.product()), till.line(await till.product())];
    return till.sell(lines, [till.pay('cash', 1800)], { customer_id });
  }
  beforeEach(() => till.openShifts());

  test('count sales, not lines; a void gives the use back and a refund does not', async () => {
    const { id } = await add({ max_uses: 2 });
    const first = await sellTwoLines();
    expect(await exhausted()).toEqual([]);
    const second = await sellTwoLines();
    // Both lines of the first sale go back, yet two sales still count against the limit of 2. Only
    // the void below brings the count down to 1.
    await till.refund(first, [1, 1]);
    expect(await exhausted()).toEqual([id]);
    await till.voidSale(second.sale.id);
    expect(await exhausted()).toEqual([]);
  });

  test('count a lay-by from its first payment, and once it is collected', async () => {
    const { id } = await add({ max_uses: 1, max_uses_per_customer: 1 });
    const customer_id = await till.customer();
    const lines = [till.line(await till.product())];
    // The deposit of 100 leaves 800 of the 900 to pay on collection.
    const deposit = { total: 900, deposit: 100, payment_method_id: till.methodId('cash') };
    const layby = await shop.call('layby.create', { lines, customer_id, ...deposit });
    expect(await exhausted(customer_id)).toEqual([id]);
    // Collecting sends the promised discount along. The limit is already used up by then, but the
    // line still gets its promotion, and needs nobody's approval.
    const promised = { discount_amount: 100, discount_reason: 'Promotion: Offer' };
    const sold = await till.sell([{ ...lines[0]!, ...promised }], [till.pay('cash', 800)], {
      held_sale_id: layby.id,
    });
    expect(sold.items).toMatchObject([{ promotion_id: id, approved_by: null, line_total: 900 }]);
    expect(await exhausted(customer_id)).toEqual([id]);
    await till.voidSale(sold.sale.id);
    await shop.call('layby.cancel', { id: layby.id, reason: 'Moved away' });
    expect(await exhausted(customer_id)).toEqual([]);
  });

  test('a limit for each customer needs a customer, and counts only their sales', async () => {
    const { id } = await add({ max_uses_per_customer: 1 });
    const [ann, bob] = [await till.customer(), await till.customer()];
    await sellTwoLines(ann);
    // Without a customer the limit counts as reached. Ann has used her one sale, and Bob has none
    // yet.
    expect([await exhausted(), await exhausted(ann), await exhausted(bob)]).toEqual([[id], [id], []]);
  });
});
