/*
 * Plays the steps that sell goods and undo sales: checkout, parked carts, voids, returns, gift
 * cards, lay-bys and repair jobs. sell and park both end in ringUp, which works out the price
 * itself, compares it with the shop's, and adds the sale to books.sales. voidSale and takeBack
 * draw from that list and reverse the amounts noted there. Lay-bys and jobs keep lists of their
 * own until they are collected. Stock, drawers, debts, points and tax in the books have to move
 * together with each call, or the later checks report a difference.
 */
import { tidyQuantity } from '../../../shared/quantity.ts';
import { priceCart } from '../../../shared/sales/cart.ts';
import { getSettings } from '../../services/settings/settings.ts';
import type { ChangingShop } from '../changingShop.ts';
import type { Line } from '../till.ts';
import type { Card, SoldLine } from './records.ts';

type Cart = { name: string; quantity: number }[];

/**
 * Up to three articles are cut from the shuffled list before the stock is looked at, so the cart
 * can be smaller than drawn or even empty, and callers have to check for that. Stock above 20
 * leaves ample room, since a line takes 4 pieces at most, or 2.999 of weighed goods.
 */
function fillCart(trading: ChangingShop): Cart {
  const { random, books } = trading;
  return random
    .shuffle(Object.values(books.articles))
    .slice(0, random.whole(1, 3))
    .filter(({ name }) => trading.left(name) > 20)
    .map(({ name, weighed }) => ({
      name,
      quantity: weighed ? random.whole(1, 2999) / 1000 : random.whole(1, 4),
    }));
}

export async function sell(trading: ChangingShop) {
  const percent = trading.chance(0.2) ? 10 : 0;
  // A discount needs a right of its own, so the percentage is drawn before the seller is chosen.
  const as = trading.who('sale.create', 'pos.use', ...(percent ? ['sale.discount'] : []));
  const cart = fillCart(trading);
  const customer = trading.any([null, ...trading.customers])!;
  if (cart.length > 0) await ringUp(trading, as, cart, customer, { percent });
}

/**
 * Expects a cart that isn't empty. The amounts for the books are settled before the checkout, and
 * the shop's total is then compared with them. Drawer, debt, card, points, shelves and tax are
 * booked only after the checkout has gone through.
 */
async function ringUp(
  trading: ChangingShop,
  as: string,
  cart: Cart,
  customer: number | null,
  { percent = 0, held_sale_id }: { percent?: number; held_sale_id?: number },
) {
  const { books, till } = trading;
  const lines = await Promise.all(
    cart.map(({ name, quantity }) => trading.lineOf(customer, name, quantity, percent)),
  );
  // The price of each line on its own, worked out apart from the lines that are sent to the shop.
  const plain = cart.map(({ name, quantity }) =>
    trading.price(customer, books.articles[name]!, quantity, percent),
  );
  // Points are redeemed only if loyalty is on both in the settings and as a module. The bounds
  // keep the number between 0 and the customer's balance, even where that balance is negative.
  const { enabled, redemption_value } = getSettings(trading.shop.db).loyalty;
  const redeem_points =
    customer && enabled && books.modules.loyalty && trading.chance(0.4)
      ? Math.max(0, Math.min(books.points[customer]!, trading.random.whole(1, 300)))
      : 0;
  const order_discount_amount = as === 'owner' && trading.chance(0.15) ? trading.random.whole(1, 150) : 0;
  // The whole cart is priced here, because points and an order discount are spread over the lines.
  // Each line's discount goes in as an amount with the percentage at 0, so it isn't taken off
  // twice.
  const { totals } = priceCart(
    lines.map((line, n) => ({ ...line, discount_amount: plain[n]!.discount, discount_percent: 0 })),
    { orderDiscountAmount: order_discount_amount, pointsValue: redeem_points * redemption_value },
  );
  // Without points or an order discount, lines don't affect each other and the separately worked
  // out prices are expected. Otherwise the shares from priceCart are used.
  const isPlain = redeem_points + order_discount_amount === 0;
  const priced = cart.map((goods, n): SoldLine => {
    const { line_total, tax_amount } = totals.lines[n]!;
    const { total, tax } = isPlain ? plain[n]! : { total: line_total, tax: tax_amount };
    return { ...goods, total, tax, back: 0, paidBack: 0, taxBack: 0 };
  });
  const total = priced.reduce((sum, line) => sum + line.total, 0);
  // A total above 1 is needed so that a down payment from 1 to total - 1 exists and still leaves
  // something to owe.
  const onCredit = customer !== null && trading.chance(0.5) && as === 'owner' && total > 1;
  const down = onCredit && trading.chance(0.4) ? trading.random.whole(1, total - 1) : 0;
  const card =
    !onCredit && trading.chance(0.3)
      ? (trading.any(books.cards.filter(({ balance }) => balance > 0)) ?? null)
      : null;
  // The card pays what it can and cash the rest: a balance of 500 against 800 leaves 300 in cash,
  // and a balance of 1000 pays all 800.
  const spent = card ? Math.min(card.balance, total) : 0;
  const result = await trading.call(as, 'sales.checkout', {
    lines,
    payments: onCredit
      ? [...(down ? [till.pay('cash', down)] : []), till.pay('credit', total - down)]
      : [
          ...(spent ? [till.pay('gift_card', spent, { reference: card!.code })] : []),
          ...(total > spent ? [till.pay('cash', total - spent)] : []),
        ],
    ...(customer && { customer_id: customer }),
    ...{ held_sale_id, redeem_points, order_discount_amount },
  });
  if (result.kind !== 'sale') throw new Error('no sale');
  if (result.sale.total !== total)
    trading.say(`${result.sale.receipt_no} cost ${result.sale.total}, not ${total}`);
  trading.note(result.sale.receipt_no);
  // Only what went into the drawer: the down payment of a credit sale, or what the card left to
  // pay.
  const cash = onCredit ? down : total - spent;
  if (onCredit) books.owed[customer!]! += total - down;
  trading.cash(as, cash);
  if (card) card.balance -= spent;
  // The net change, with earned and redeemed points in one figure: 30 redeemed and 12 earned gives
  // -18. Kept with the sale, it lets a void undo both at once.
  const points = customer ? trading.pointsOf(customer) - books.points[customer]! : 0;
  if (customer) books.points[customer]! += points;
  for (const { name, quantity } of cart) trading.put(name, -quantity);
  books.tax += priced.reduce((sum, line) => sum + line.tax, 0);
  books.takings += total;
  trading.show('net', total);
  if (redeem_points) trading.happened('points spent');
  books.sales.push({
    day: trading.day,
    id: result.sale.id,
    receipt: result.sale.receipt_no,
    as,
    points,
    card: spent ? card : null,
    spent,
    cash,
    credit: onCredit ? total - down : 0,
    customer,
    lines: priced,
    settled: false,
  });
}

/** Parks a cart, or rings up one that was parked: at today's prices, whatever it cost then. */
export async function park(trading: ChangingShop) {
  const { books } = trading;
  const parked = trading.chance(0.6) ? trading.any(books.parked) : undefined;
  if (!parked) {
    const as = trading.who('sale.create', 'pos.use');
    const cart = fillCart(trading);
    if (cart.length === 0) return;
    const customer = trading.any([null, ...trading.customers])!;
    const lines = await Promise.all(
      cart.map(({ name, quantity }) => trading.lineOf(customer, name, quantity)),
    );
    const { total } = priceCart(lines).totals;
    const { id } = await trading.call(as, 'sales.hold', { lines, total, customer_id: customer });
    books.parked.push({ id, as, customer, cart });
    return;
  }
  const { id, customer, cart } = parked;
  // A cart is resumed by whoever parked it or, three times in ten, by the owner.
  const as = trading.chance(0.3) ? 'owner' : parked.as;
  const person = trading.people.find(({ username }) => username === as)!;
  const isThere = person.works && as in books.drawers;
  // Since the cart was parked, its seller may have been switched off, closed the shift or lost a
  // right. The cart then stays parked for another time.
  if (!isThere || !['sale.create', 'pos.use'].every((right) => trading.may(person, right))) return;
  // Other sales may have emptied the shelves in the meantime, so the stock is looked at again.
  if (cart.some(({ name }) => trading.left(name) < 20)) return;
  const held = await trading.call(as, 'sales.resumeHeld', { id });
  // Compares the quantities in order, so 2,1 against 1,2 is a mismatch too.
  if (held.lines.map(({ quantity }) => quantity).join() !== cart.map(({ quantity }) => quantity).join())
    trading.say(`${held.reference} was parked with other goods`);
  // The cart leaves the list only after this has succeeded, and the id tells the checkout which
  // held sale it finishes.
  await ringUp(trading, as, cart, customer, { held_sale_id: id });
  books.parked = books.parked.filter((other) => other !== parked);
  trading.happened('parked cart rung up');
}

export async function voidSale(trading: ChangingShop) {
  // Sales with a return or a possible payment on account are left out, because the amounts noted
  // at the checkout no longer describe them in full.
  const sold = trading.any(
    trading.books.sales.filter(({ lines, settled }) => !settled && lines.every(({ back }) => back === 0)),
  );
  if (!sold) return;
  const as = trading.who('sale.void');
  const isVoid = await trading
    .call(as, 'sales.void', {
      id: sold.id,
      reason: 'Mistake',
      authorized_by: trading.people.find((p) => p.username === as)!.id,
    })
    .catch((error) => {
      // What the sale had earned is spent.
      if (error.key !== 'errors.customers.customer_does_not_enough_points') throw error;
      return null;
    });
  // A void refused for lack of points changed nothing, so the books stay as they are too.
  if (!isVoid) return;
  // The cash goes back out of the drawer that took it, which needn't belong to the person voiding.
  trading.cash(trading.till.drawerThatTook('sales', sold.id, as), -sold.cash);
  if (sold.credit) trading.books.owed[sold.customer!]! -= sold.credit;
  if (sold.card) sold.card.balance += sold.spent;
  // Subtracting the net change works in both directions: a sale noted with -18 gives the customer
  // 18 points back.
  if (sold.customer) trading.books.points[sold.customer]! -= sold.points;
  for (const { name, quantity, tax, total } of sold.lines) {
    trading.put(name, quantity);
    trading.books.tax -= tax;
    trading.books.takings -= total;
    // Net is lowered on the day of the sale, which may be long past, so the day is passed here but
    // not for the voided total.
    trading.show('net', -total, sold.day);
    trading.show('voided_total', total);
  }
  trading.books.sales = trading.books.sales.filter((other) => other !== sold);
}

/**
 * Exact equality is enough because takeBack tidies the quantity each time it adds to it.
 */
const isBack = ({ back, quantity }: SoldLine) => back === quantity;

/** Some pieces of one line. The last of them bring whatever rounding has left. */
export async function takeBack(trading: ChangingShop) {
  const { books, till } = trading;
  const sold = trading.any(books.sales.filter(({ lines }) => !lines.every(isBack)));
  if (!sold) return;
  // Only a customer can have the refund put on account, and a sale that used a gift card always
  // goes back to the card.
  const onAccount = sold.customer !== null && !sold.card && trading.chance(0.5);
  // Read before the refund, as the split between money paid out and debt cancelled depends on what
  // was still due at that moment.
  const due = till.value('SELECT balance_due FROM sales WHERE id = ?', sold.id);
  const as = trading.who('sale.refund', 'sale.view');
  // The right alone isn't enough here: unless they sold it themselves, only the owner or the
  // manager goes on.
  if (as !== sold.as && as !== 'owner' && as !== 'manager') return;
  // The first line with something left to return. Its index also picks the item from the shop's
  // list below, so both have to be in the same order.
  const index = sold.lines.findIndex((line) => !isBack(line));
  const line = sold.lines[index]!;
  const left = tidyQuantity(line.quantity - line.back);
  // Whole numbers above 1 may come back one at a time, anything else all at once: 3 left gives 1
  // or 3, while 0.75 left gives 0.75.
  const quantity = left > 1 && Number.isInteger(left) && trading.chance(0.5) ? 1 : left;
  const restock = trading.chance(0.85);
  const { items } = await trading.call('owner', 'sales.get', { id: sold.id });
  const { return_id, refund_total } = await trading.call(as, 'sales.refund', {
    sale_id: sold.id,
    items: [{ sale_item_id: items[index]!.id, quantity }],
    reason: 'No',
    restock,
    refund_method_id: till.methodId(onAccount ? 'credit' : sold.card ? 'gift_card' : 'cash'),
    authorized_by: trading.people.find((p) => p.username === as)!.id,
  });
  const tax = till.value('SELECT SUM(tax_amount) FROM sale_return_items WHERE return_id = ?', return_id);
  for (const [what, whole, before, now] of [
    ['money', line.total, line.paidBack, refund_total],
    ['tax', line.tax, line.taxBack, tax],
  ] as const) {
    // A part may differ from its exact share by half a unit, but the last part has to make the sum
    // exact. Of 100 for 3 pieces the share is 33.33, so 33 and 33 pass, and the last piece must
    // bring 34.
    const share = (whole * quantity) / line.quantity;
    if (quantity === left ? before + now !== whole : Math.abs(now - share) > 0.5)
      trading.say(`${sold.receipt} gave back ${now} of ${whole} ${what} for ${quantity} of ${line.quantity}`);
  }
  line.back = tidyQuantity(line.back + quantity);
  line.paidBack += refund_total;
  line.taxBack += tax;
  if (sold.customer) {
    // The shop decides how many points a return costs, so the change is measured. Once every line
    // is back, nothing of the sale's points may remain.
    const taken = books.points[sold.customer]! - trading.pointsOf(sold.customer);
    books.points[sold.customer]! -= taken;
    sold.points -= taken;
    if (sold.points !== 0 && sold.lines.every(isBack))
      trading.say(`${sold.receipt} left ${sold.points} points after everything came back`);
  }
  // Nobody gets money for goods that they haven't paid.
  const paidBack = onAccount ? 0 : Math.max(0, refund_total - due);
  if (sold.card) sold.card.balance += paidBack;
  else trading.cash(as, -paidBack);
  // What isn't paid out comes off the debt: with 500 refunded and 300 still due, 200 is handed
  // back and 300 cancelled. On account, all 500 is cancelled.
  if (sold.customer) books.owed[sold.customer]! -= refund_total - paidBack;
  // Goods that aren't restocked are refunded all the same but never return to the shelf.
  if (restock) trading.put(line.name, quantity);
  books.tax -= tax;
  // A return has its own figure for the day and leaves net alone, unlike a void.
  trading.show('returned', refund_total);
}

export async function sellCard(trading: ChangingShop) {
  const amount = trading.random.whole(300, 4000);
  // The code comes from the reply and has to be kept, since checkout and checkAll both find the
  // card by it.
  const { id, code } = (await trading.call('owner', 'giftcards.issue', { amount })) as unknown as Card;
  trading.books.cards.push({ id, code, balance: amount });
}

/**
 * Begins a lay-by, or pays into, cancels or collects an open one. Until it is collected only the
 * drawer and the paid amount move; stock, takings and tax follow at the end.
 */
export async function layby(trading: ChangingShop) {
  const on = trading.books.modules.layby;
  const as = trading.who('pos.use', 'sale.create', 'sale.refund', 'sale.price_override');
  const cash = trading.till.methodId('cash');
  const layby = trading.chance(0.6) ? trading.any(trading.books.laybys) : undefined;
  if (!layby) {
    const name = trading.any(Object.keys(trading.books.articles))!;
    const quantity = trading.random.whole(1, 3);
    const customer = trading.any(trading.customers)!;
    const { total } = trading.price(customer, trading.books.articles[name]!, quantity);
    // Leaves at least 2 to pay, so a lay-by never starts out fully paid.
    const deposit = trading.random.whole(1, total - 2);
    const { id } = await trading.when(
      on,
      trading.call(as, 'layby.create', {
        lines: [await trading.lineOf(customer, name, quantity)],
        total,
        deposit,
        payment_method_id: cash,
        customer_id: customer,
      }),
    );
    trading.cash(as, deposit);
    trading.books.laybys.push({ id, name, quantity, total, paid: deposit });
    return;
  }
  const left = layby.total - layby.paid;
  // An instalment stops 1 short of the rest, so the last of the money is only taken when the goods
  // are collected.
  if (trading.chance(0.4) && left > 1) {
    const amount = trading.random.whole(1, left - 1);
    await trading.when(on, trading.call(as, 'layby.pay', { id: layby.id, amount, payment_method_id: cash }));
    layby.paid += amount;
    trading.cash(as, amount);
    return;
  }
  if (trading.chance(0.3)) {
    await trading.when(on, trading.call(as, 'layby.cancel', { id: layby.id, reason: 'No' }));
    // Everything paid so far is handed back, from the drawer of whoever cancels.
    trading.cash(as, -layby.paid);
    trading.books.laybys = trading.books.laybys.filter((other) => other !== layby);
    return;
  }
  // Without enough stock the lay-by stays open and may be drawn again later.
  if (trading.left(layby.name) < layby.quantity) return;
  const held = await trading.call(as, 'sales.resumeHeld', { id: layby.id });
  const { modules, articles } = trading.books;
  const offer = modules.promotions ? trading.offerOn(articles[layby.name]!) : 0;
  // What a promotion took off was promised, and one that has begun since counts where there was none.
  const lines = held.lines.map((line) => ({ ...line, promotion_id: null })) as Line[];
  // A discount already on the line wins, and today's offer counts only where there is none: 1500 x
  // 2 at 10 per cent takes off 300. The tiny addition lets a half that floating point left
  // slightly low still round up.
  const priced = lines.map((line) => ({
    ...line,
    discount_amount:
      line.discount_amount || Math.round((line.unit_price * line.quantity * offer) / 100 + 1e-9),
  }));
  const { total } = priceCart(priced, { laybyPaid: layby.paid }).totals;
  const due = total - layby.paid;
  // With nothing left to pay, the list of payments is empty rather than holding a payment of 0.
  const result = await trading.call(as, 'sales.checkout', {
    lines,
    payments: due > 0 ? [trading.till.pay('cash', due)] : [],
    held_sale_id: layby.id,
    customer_id: held.customer?.id,
  });
  if (result.kind !== 'sale') throw new Error('no sale');
  // The total agreed at the start is a ceiling: collecting may cost less but never more.
  if (result.sale.total !== total || total > layby.total)
    trading.say(`Lay-by of ${layby.total} cost ${result.sale.total}, not ${total}`);
  trading.note(result.sale.receipt_no);
  trading.cash(as, due);
  trading.put(layby.name, -layby.quantity);
  // The whole price counts now, deposit included, because earlier payments only moved cash.
  trading.books.takings += total;
  trading.show('net', total);
  trading.books.tax += result.sale.tax_total;
  trading.books.laybys = trading.books.laybys.filter((other) => other !== layby);
  trading.readPoints();
  trading.happened(`lay-by collected${on ? '' : ' while off'}`);
}

export async function job(trading: ChangingShop) {
  const on = trading.books.modules.repair;
  const as = trading.any(['owner', 'manager'])!;
  // Payments need an open drawer and an active account, and the right to do repairs is checked
  // after that. If one is missing, the step ends without a call.
  if (!(as in trading.books.drawers) || !trading.people.find((p) => p.username === as)!.works) return;
  if (!trading.may(trading.people.find((p) => p.username === as)!, 'repair.use')) return;
  const job = trading.chance(0.7) ? trading.any(trading.books.jobs) : undefined;
  if (!job) {
    const labour = trading.random.whole(1000, 9000);
    const deposit = trading.random.whole(1, 900);
    const saved = (await trading.when(
      on,
      trading.call(as, 'repair.create', {
        customer_id: trading.any(trading.customers)!,
        device_type: 'Phone',
        complaint: 'Broken',
        deposit,
        deposit_method_id: trading.till.methodId('cash'),
      }),
    )) as unknown as { id: number };
    // The charge is set by a second call after the job exists, and it is the full price that the
    // bill is checked against.
    await trading.call(as, 'repair.update', { id: saved.id, labour_charge: labour });
    trading.cash(as, deposit);
    trading.books.jobs.push({ id: saved.id, labour, deposit });
    return;
  }
  // A refusal to change the status is ignored, and the bill is asked for either way.
  if (on) await trading.call(as, 'repair.setStatus', { id: job.id, status: 'ready' }).catch(() => {});
  const bill = await trading.when(
    on,
    trading.call(as, 'tradeWork.bill', { kind: 'repair_job', id: job.id, part: 'balance' }),
  );
  // Labour is at least 1000 and the deposit at most 900, so there is always something to pay: 1000
  // less 900 leaves 100.
  const due = job.labour - job.deposit;
  if (bill.due !== due) trading.say(`Job asks for ${bill.due}, not ${due}`);
  const result = await trading.call(as, 'sales.checkout', {
    lines: bill.lines as unknown as Line[],
    payments: [trading.till.pay('cash', due)],
    customer_id: bill.customer_id,
  });
  if (result.kind !== 'sale') throw new Error('no sale');
  trading.note(result.sale.receipt_no);
  trading.cash(as, due);
  // Takings and net get the full labour charge, while the drawer gets only the balance, as the
  // deposit went in when the job began.
  trading.books.takings += job.labour;
  trading.show('net', job.labour);
  trading.books.tax += result.sale.tax_total;
  trading.books.jobs = trading.books.jobs.filter((other) => other !== job);
  trading.readPoints();
  trading.happened('job collected');
}
