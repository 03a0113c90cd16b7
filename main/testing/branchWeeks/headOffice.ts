/*
 * Plays one random head office decision on computer 0 and does nothing on the others. Each kind of
 * decision makes its call as the owner and then tells week.happen what was done, so the
 * expectation is recorded after the program has accepted the change. New prices, member prices and
 * promotions are also kept on the week together with their event, for later steps to reckon with.
 * A result of false means that nothing was changed.
 */
import type { Code } from '../branches.ts';
import type { BranchWeeks } from '../branchWeeks.ts';
import { NAMES, OFFERS, type Promotion } from './records.ts';

/** Head office decides about prices and promotions. */
export async function decide(week: BranchWeeks, on: number, _as: string, branch: Code) {
  if (on !== 0) return false;
  const what = week.random.pick(['price', 'member', 'offer', 'coupon', 'end', 'points']);
  const name = week.any(NAMES)!;
  const product = week.goods(on, name);
  if (what === 'price') {
    // The step counts from the list price in OFFERS, not from the last price, so repeated changes
    // don't drift away: a draw of -2 makes Soap 500 - 40 = 460.
    const price = OFFERS[name]!.price + week.random.whole(-3, 3) * 20;
    // The present tax rate is fetched to be handed back unchanged with the save.
    const { tax_rate_id } = await week.call(on, 'owner', branch, 'products.get', { id: product.id });
    await week.call(on, 'owner', branch, 'products.save', {
      id: product.id,
      name,
      selling_price: price,
      cost_price: OFFERS[name]!.cost,
      tax_rate_id,
      tax_inclusive: OFFERS[name]!.tax === 'within',
    });
    week.prices.push({ name, price, event: week.happen(on, `${name} costs ${price}`) });
  } else if (what === 'member') {
    // At least 80 goes off the list price, while an ordinary price change takes off 60 at most, so
    // members stay below the ordinary price: Soap with a draw of 5 costs them 400.
    const price = OFFERS[name]!.price - week.random.whole(4, 9) * 20;
    const group_id = week.tills[on]!.value('SELECT id FROM customer_groups');
    await week.call(on, 'owner', branch, 'customerGroups.setPrices', {
      product_id: product.id,
      prices: [{ group_id, price }],
    });
    week.memberPrices.push({ name, price, event: week.happen(on, `members pay ${price} for ${name}`) });
  } else if (what === 'offer' || what === 'coupon') {
    // Ending a promotion leaves it in the list, so the length gives a number that no earlier
    // coupon has.
    const coupon = what === 'coupon' ? `SAVE${week.promotions.length}` : null;
    const percent = week.random.whole(1, 6) * 5;
    const most = week.random.pick([0, 2, 5]);
    await week.call(on, 'owner', branch, 'promotions.save', {
      name: `Offer ${week.promotions.length}`,
      kind: coupon ? 'coupon' : 'percentage',
      value: percent,
      product_id: coupon ? null : product.id,
      coupon_code: coupon,
      max_uses: most || null,
      is_active: true,
    });
    // The uuid is that of the newest row, so this has to follow the save directly.
    const made: Promotion = {
      uuid: week.tills[on]!.value<string>('SELECT uuid FROM promotions ORDER BY id DESC LIMIT 1'),
      name: coupon ? '' : name,
      percent,
      coupon,
      most,
      history: [],
      ended: null,
    };
    week.happen(on, `offer ${percent}%`, {}, made);
    week.promotions.push(made);
  } else if (what === 'end') {
    // Promotions that already hold an end event are passed over, so none is ended twice.
    const one = week.any(week.promotions.filter(({ ended }) => !ended));
    if (!one) return false;
    await week.call(on, 'owner', branch, 'promotions.delete', { id: week.id(on, 'promotions', one.uuid) });
    one.ended = week.happen(on, 'offer ended');
  } else {
    const customer = week.any(week.customers)!;
    const points = week.random.whole(1, 50);
    await week.call(on, 'owner', branch, 'customers.adjustPoints', {
      customer_id: week.id(on, 'customers', customer.uuid),
      points,
    });
    week.happen(on, `${points} points given`, { [`points ${customer.uuid}`]: points });
  }
}
