/*
 * Plays the life of a pre-order: it is placed with a deposit, and later cancelled or collected,
 * possibly at another branch. Its state goes from open to cancelled or collected, and only open
 * ones are picked again. The deposit waits in 'ledger 2200' as a negative amount until either
 * ending adds it back. The amounts are worked out here on their own and held against the answers
 * of the program, with week.say for a mismatch.
 */
import type { Code } from '../branches.ts';
import type { BranchWeeks } from '../branchWeeks.ts';
import { billedLines } from '../till.ts';
import { best, type Card, KEPT, NAMES, OFFERS, type Preorder, RATE } from './records.ts';

export async function order(week: BranchWeeks, on: number, as: string, branch: Code) {
  const till = week.tills[on]!;
  // If no open pre-order is known here, or the draw goes the other way, a new one is placed.
  const preorder = week.chance(0.7)
    ? week.any(week.preorders.filter((one) => one.state === 'open' && week.knows(on, one)))
    : undefined;
  if (!preorder) {
    const name = week.any(NAMES)!;
    const quantity = week.random.whole(1, 3);
    const customer = week.any(week.customers)!;
    // The discount is 0 because an offer counts at collection, not when the order is placed.
    const line = week.lineOf(on, name, quantity, customer.member, 0);
    // The agreed price includes the tax: Soap at 500 becomes 550, so two make 1100. List prices
    // and the changes by head office go in steps of 20, so the added 10 percent leaves no
    // fraction.
    const unit = OFFERS[name]!.tax === 'on top' ? (line.price * (100 + RATE)) / 100 : line.price;
    const total = unit * quantity;
    // The deposit may cover the whole total, which leaves nothing to pay at collection.
    const paid = week.random.whole(1, total);
    const made = await week.call(on, as, branch, 'rtw.createPreorder', {
      customer_id: week.id(on, 'customers', customer.uuid),
      product_id: week.goods(on, name).id,
      quantity,
      payments: [till.pay('cash', paid)],
    });
    if (made.total !== total) week.say(`Pre-order of ${quantity} ${name}: ${made.total}, should be ${total}`);
    week.cash(on, as, branch, paid);
    const own: Preorder = {
      uuid: week.uuid(on, 'preorders', made.id),
      branch,
      name,
      quantity,
      total,
      paid,
      customer: customer.uuid,
      history: [],
      state: 'open',
    };
    week.happen(
      on,
      `pre-order ${total}`,
      { 'ledger 1000': paid, 'ledger 2200': -paid, [`${week.day} ${branch} deposits`]: paid },
      own,
    );
    week.preorders.push(own);
    return;
  }
  const id = week.id(on, 'preorders', preorder.uuid);
  // Only managers cancel; for anybody else an open pre-order goes on to be collected.
  if (week.chance(0.25) && week.isManager(as)) {
    const refund_as = week.random.pick(['cash', 'store_credit'] as const);
    const ended = await week.call(on, as, branch, 'rtw.cancelPreorder', {
      id,
      reason: 'No',
      refund_as,
      payment_method_id: till.methodId('cash'),
    });
    preorder.state = 'cancelled';
    // The part that is kept gets rounded, not the part paid back. Of 55 the house keeps 16.5,
    // rounded to 17, and 38 goes back; rounding the refund itself would give 39.
    const back = preorder.paid - Math.round((preorder.paid * KEPT) / 100);
    const adds: Record<string, number> = { 'ledger 2200': preorder.paid };
    if (refund_as === 'cash') {
      adds['ledger 1000'] = -back;
      week.cash(on, as, branch, -back);
      week.happen(on, 'pre-order cancelled for cash', adds, preorder);
    } else {
      const code = ended.gift_card!;
      // The answer names the new card by its code, but the figures go by uuid, so that is looked
      // up.
      const uuid = till.value<string>('SELECT uuid FROM gift_cards WHERE code = ?', code);
      const card: Card = { uuid, code, kind: 'gift', history: [] };
      adds[`card ${uuid}`] = back;
      week.happen(on, 'pre-order cancelled for credit', adds, preorder, card);
      // It belongs to its customer, whom the other steps don't name.
    }
    return;
  }
  // The home branch marks it as ready.
  await week.call(on, as, branch, 'rtw.preorders', {});
  const bill = await week.call(on, as, branch, 'tradeWork.bill', { kind: 'preorder', id, part: 'balance' });
  if (bill.due !== preorder.total - preorder.paid)
    week.say(`Pre-order due ${bill.due}, should be ${preorder.total - preorder.paid}`);
  // An offer comes on top of the agreed price, as far as there is something left to pay.
  const offer = best(week.offers(on).filter((one) => !one.coupon && one.name === preorder.name));
  // The discount stops at what is still open, so no deposit is paid back. For 1100 with 30 percent
  // off, a deposit of 300 gives 330 off and 470 due; a deposit of 900 gives only 200 off and
  // nothing due.
  const off = Math.min(
    Math.round((preorder.total * (offer?.percent ?? 0)) / 100),
    preorder.total - preorder.paid,
  );
  const total = preorder.total - off;
  const due = total - preorder.paid;
  const result = await week.call(on, as, branch, 'sales.checkout', {
    lines: billedLines(bill),
    payments: due > 0 ? [till.pay('cash', due)] : [],
  });
  if (result.kind !== 'sale') throw new Error('no sale');
  const { sale } = result;
  if (sale.total !== total) week.say(`Collected for ${sale.total}, should be ${total}`);
  preorder.state = 'collected';
  week.cash(on, as, branch, due);
  const d = `${week.day} ${branch}`;
  const how = OFFERS[preorder.name]!.tax;
  // The total already contains the tax, even for goods taxed on top, so it is taken out again: 770
  // holds 700 net and 70 tax.
  const tax = how === 'none' ? 0 : total - Math.round(total / (1 + RATE / 100));
  // Cash and deposit together make up the net figure, for example 470 + 300 = 770. The sale, its
  // cost and the stock count for the branch that hands the goods over, not for the one that took
  // the order. An offer gains a use only if it really took something off.
  week.happen(
    on,
    `pre-order of ${preorder.branch} collected at ${branch}`,
    {
      [`${d} net`]: total,
      [`${d} discount`]: off,
      ...(off > 0 && { [`uses ${offer!.uuid}`]: 1 }),
      [`${d} count`]: 1,
      [`${d} tax`]: tax,
      [`${d} cost`]: OFFERS[preorder.name]!.cost * preorder.quantity,
      [`${d} by cash`]: due,
      [`${d} by work_deposit`]: preorder.paid,
      [`stock ${branch} ${preorder.name}`]: -preorder.quantity,
      [`points ${preorder.customer}`]: Math.floor(total / 100),
      'ledger 1000': due,
      'ledger 2200': preorder.paid,
      'ledger 2100': -tax,
    },
    preorder,
  );
}
