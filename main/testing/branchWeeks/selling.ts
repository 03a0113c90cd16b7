/*
 * Plays sales, returns and voids, and works out beforehand or alongside what the program should
 * answer. A sale leaves a Sold record with its lines, its card and everything it added to the
 * figures. Returns and voids start from that record: takeBack notes what came back on its lines,
 * and voidSale turns its figures round. What may still come back depends on the events this
 * computer has heard of, so two computers can see the same sale differently.
 */
import { returnedShare } from '../../../shared/sales/returns.ts';
import type { Code } from '../branches.ts';
import type { BranchWeeks } from '../branchWeeks.ts';
import type { Payment } from '../till.ts';
import { best, type Happened, NAMES, OFFERS, type Sold, type SoldLine } from './records.ts';

export async function sell(week: BranchWeeks, on: number, as: string, branch: Code) {
  const till = week.tills[on]!;
  // The null stands for a sale without a named customer, as likely as any one customer.
  const customer = week.any([null, ...week.customers]) ?? null;
  const names = week.random.shuffle(NAMES).slice(0, week.random.whole(1, 3));
  const quantities = names.map(() => week.random.whole(1, 4));
  const known = week.offers(on);
  const coupon = week.any([undefined, ...known.filter((one) => one.coupon)]);
  // The chosen coupon competes with the product's own offers, and the highest percentage wins;
  // they aren't added up. With an offer of 10 and a coupon of 25 the line gets 25. Other coupons
  // are left out even though they are known.
  const percent = (name: string) =>
    best(known.filter((one) => (one.coupon ? one === coupon : one.name === name)));
  // Points are used only on a sale of one product, so that their worth needn't be split between
  // lines. At most 40 are spent, at 2 each, and a balance below zero counts as none.
  const points =
    customer && names.length === 1 && week.chance(0.5)
      ? Math.min(Math.max(0, week.figure(on, `points ${customer.uuid}`)), 40)
      : 0;
  const priced = names.map((name, i) => ({
    name,
    quantity: quantities[i]!,
    promotion: percent(name),
    ...week.lineOf(
      on,
      name,
      quantities[i]!,
      customer?.member ?? false,
      percent(name)?.percent ?? 0,
      points * 2,
    ),
  }));
  const sum = (value: (line: (typeof priced)[number]) => number) =>
    priced.reduce((all, line) => all + value(line), 0);
  const total = sum((line) => line.total);
  const balance = customer ? week.figure(on, `balance ${customer.uuid}`) : 0;

  const payments: Payment[] = [];
  let due = total;
  const paid: Record<string, number> = {};
  // Adds a payment and lowers what is still due. Amounts of zero are ignored, so the callers
  // needn't check for them.
  const pay = (code: string, amount: number, fields: Partial<Payment> = {}) => {
    if (amount <= 0) return;
    payments.push(till.pay(code, amount, fields));
    paid[code] = (paid[code] ?? 0) + amount;
    due -= amount;
  };
  const card = week.chance(0.35)
    ? week.any(week.cards.filter((one) => week.knows(on, one) && week.figure(on, `card ${one.uuid}`) > 0))
    : undefined;
  let forfeited = 0;
  if (card) {
    const worth = week.figure(on, `card ${card.uuid}`);
    const amount = Math.min(worth, due);
    pay(card.kind === 'gift' ? 'gift_card' : 'voucher', amount, { reference: card.code });
    // A voucher is used up at once, a gift card keeps its rest. With 500 on it and 300 to pay, the
    // voucher forfeits 200 while the gift card still holds 200.
    if (card.kind === 'voucher') forfeited = worth - amount;
  }
  // This must be read before the other payments, while the stored card is the only thing that has
  // lowered the due amount.
  const paidByCard = total - due;
  if (due > 0 && week.chance(0.3)) pay('card', week.random.whole(1, due));
  let onAccount = 0;
  // A negative balance is money the customer has to their credit: -80 gives 80 to spend.
  const credit = customer ? Math.max(0, -balance) : 0;
  if (due > 0 && customer && (week.isManager(as) ? week.chance(0.4) : credit > 0)) {
    // A manager may let any part of the rest go on account; others can only use up existing
    // credit. It isn't added to the payments, so the checkout sees it as the part that they leave
    // open.
    onAccount = week.isManager(as) ? week.random.whole(1, due) : Math.min(credit, due);
    due -= onAccount;
  }
  // Cash takes whatever is left, so payments and account together come to the total.
  pay('cash', due);
  const result = await week.call(on, as, branch, 'sales.checkout', {
    lines: priced.map((line) =>
      till.line(week.goods(on, line.name), line.quantity, { unit_price: line.price }),
    ),
    payments,
    customer_id: customer ? week.id(on, 'customers', customer.uuid) : undefined,
    coupon_code: coupon?.coupon,
    redeem_points: points || undefined,
  });
  if (result.kind !== 'sale') throw new Error('no sale');
  const { sale } = result;
  if (
    sale.total !== total ||
    sale.tax_total !== sum((line) => line.tax) ||
    sale.discount_total !== sum((line) => line.discount)
  )
    week.say(
      `Sale of ${JSON.stringify(priced)} with ${points} points: ${sale.total} tax ${sale.tax_total} off ${sale.discount_total}`,
    );
  // Only the sum is checked here, not how the program divides it between new debt and used credit.
  if (sale.balance_due + sale.credit_used !== onAccount)
    week.say(`On account ${sale.balance_due}+${sale.credit_used}, should be ${onAccount}`);
  const earned = customer ? Math.floor(total / 100) : 0;
  const d = `${week.day} ${branch}`;
  const adds: Record<string, number> = {
    [`${d} net`]: total,
    [`${d} count`]: 1,
    [`${d} tax`]: sale.tax_total,
    [`${d} discount`]: sale.discount_total,
    [`${d} cost`]: sum((line) => OFFERS[line.name]!.cost * line.quantity),
    'ledger 1000': paid.cash ?? 0,
    'ledger 1100': onAccount,
    'ledger 2100': -sale.tax_total,
  };
  for (const [code, amount] of Object.entries(paid)) adds[`${d} by ${code}`] = amount;
  for (const line of priced) adds[`stock ${branch} ${line.name}`] = -line.quantity;
  // The set makes a promotion count once for the sale, even if a coupon lowers the price of
  // several lines.
  for (const promotion of new Set(priced.map((line) => line.promotion)))
    if (promotion) adds[`uses ${promotion.uuid}`] = 1;
  if (customer) {
    adds[`balance ${customer.uuid}`] = onAccount;
    // A sale of 1250 earns 12 points; if 40 were spent on it, the customer ends up with 28 fewer.
    adds[`points ${customer.uuid}`] = earned - points;
  }
  if (card) adds[`card ${card.uuid}`] = -paidByCard - forfeited;
  week.cash(on, as, branch, paid.cash ?? 0);
  // The figures are kept with the sale because voidSale needs exactly these to undo it.
  const sold: Sold = {
    uuid: week.uuid(on, 'sales', sale.id),
    branch,
    day: week.day,
    total,
    customer: customer?.uuid ?? null,
    history: [],
    card: card ?? null,
    paidByCard,
    earned,
    pointsBack: [],
    used: points,
    adds,
    lines: priced.map((line) => ({
      name: line.name,
      back: [],
      quantity: line.quantity,
      total: line.total,
      tax: line.tax,
    })),
  };
  week.happen(on, `sold ${total} at ${branch}`, adds, sold);
  week.sales.push(sold);
}

/** What came back of a line as far as this computer knows: two may take back the same piece. */
const backOf = (week: BranchWeeks, on: number, { back }: SoldLine) =>
  back.filter(({ event }) => week.heard[on]!.has(event)).map(({ quantity }) => quantity);

/**
 * Of 4 sold with returns of 1 and 2 heard of, 1 is left. It can drop below zero once two computers
 * have taken back the same piece, so takeBack asks for more than 0.
 */
const leftOf = (week: BranchWeeks, on: number, line: SoldLine) =>
  backOf(week, on, line).reduce((left, back) => left - back, line.quantity);

/** Now and then somebody doesn't know what another computer has done to it. */
const mayTouch = (week: BranchWeeks, on: number, one: { history: readonly Happened[] }) =>
  week.knows(on, one) || (week.chance(0.3) && week.heard[on]!.has(one.history[0]!));

export async function takeBack(week: BranchWeeks, on: number, as: string, branch: Code) {
  const sold = week.any(
    week.sales.filter(
      (sale) =>
        !sale.over && mayTouch(week, on, sale) && sale.lines.some((line) => leftOf(week, on, line) > 0),
    ),
  );
  if (!sold) return false;
  const sale_id = week.id(on, 'sales', sold.uuid);
  const { items } = await week.call(on, as, branch, 'sales.get', { id: sale_id });
  // Positions are kept instead of the lines themselves, because the same position finds the item
  // in the answer of sales.get. That relies on the items coming in the order of sold.lines.
  const places = week.random
    .shuffle([...sold.lines.keys()])
    .filter((i) => leftOf(week, on, sold.lines[i]!) > 0);
  const chosen = places.slice(0, week.random.whole(1, places.length));
  const back = chosen.map((i) => ({ i, quantity: week.random.whole(1, leftOf(week, on, sold.lines[i]!)) }));
  // Cash stands in for a way that this sale doesn't allow. Without a customer and a gift card,
  // three of the four choices are cash.
  const method = week.random.pick([
    'cash',
    'card',
    sold.customer ? 'credit' : 'cash',
    sold.card?.kind === 'gift' ? 'gift_card' : 'cash',
  ]);
  const till = week.tills[on]!;
  const { refund_total, return_id } = await week.call(on, as, branch, 'sales.refund', {
    sale_id,
    items: back.map(({ i, quantity }) => ({ sale_item_id: items[i]!.id, quantity })),
    reason: 'Not wanted',
    refund_method_id: till.methodId(method),
    authorized_by: week.userId(on, as),
  });
  // How much was paid out and how the points moved is read from the stored return, as the figures
  // below build on it.
  const row = week.shops[on]!.db.prepare<{ payout: number; points_taken: number; points_given: number }>(
    'SELECT * FROM sale_returns WHERE id = ?',
  ).get(return_id)!;
  let worth = 0;
  let tax = 0;
  const d = `${week.day} ${branch}`;
  const adds: Record<string, number> = {};
  for (const { i, quantity } of back) {
    const line = sold.lines[i]!;
    const earlier = backOf(week, on, line);
    // The share is worked out from the whole line, with the earlier returns this computer has
    // heard of. This return joins them only at the end, so it doesn't count itself.
    const part = (whole: number) => returnedShare(whole, line.quantity, earlier, quantity);
    worth += part(line.total);
    tax += part(line.tax);
    adds[`stock ${branch} ${line.name}`] = (adds[`stock ${branch} ${line.name}`] ?? 0) + quantity;
  }
  if (worth !== refund_total) week.say(`Refund ${refund_total}, should be ${worth}`);
  adds[`${d} returned`] = refund_total;
  adds[`${d} returns`] = 1;
  adds['ledger 2100'] = tax;
  if (method === 'cash') adds['ledger 1000'] = -row.payout;
  // What isn't paid out comes off the customer's debt: a refund of 500 with a payout of 300 takes
  // 200 off the account. With 'credit' the full refund goes there.
  const offAccount = method === 'credit' ? refund_total : refund_total - row.payout;
  adds['ledger 1100'] = -offAccount;
  if (sold.customer) {
    adds[`balance ${sold.customer}`] = -offAccount;
    adds[`points ${sold.customer}`] = row.points_given - row.points_taken;
    // The points are checked only if the whole sale comes back in one go. Then the customer must
    // lose exactly what was earned and regain what was used.
    if (
      sold.lines.every((line, i) => back.some((one) => one.i === i && one.quantity === line.quantity)) &&
      (row.points_taken !== sold.earned || row.points_given !== sold.used)
    )
      week.say(`Points ${JSON.stringify(row)}, should be ${sold.earned} and ${sold.used}`);
  }
  if (method === 'gift_card') adds[`card ${sold.card!.uuid}`] = row.payout;
  if (method === 'cash') week.cash(on, as, branch, -row.payout);
  const event = week.happen(on, `took back ${refund_total} at ${branch} by ${method}`, adds, sold);
  // The event is stored with the quantity so that backOf can leave it out on computers that
  // haven't heard of it yet.
  for (const { i, quantity } of back) sold.lines[i]!.back.push({ event, quantity });
  sold.pointsBack.push({ event, taken: row.points_taken, given: row.points_given });
}

export async function voidSale(week: BranchWeeks, on: number, as: string, branch: Code) {
  // Every line must be complete as far as this computer knows. Unlike a return, a void isn't tried
  // on a sale whose history is only partly known here.
  const sold = week.any(
    week.sales.filter(
      (sale) =>
        !sale.over &&
        week.knows(on, sale) &&
        sale.lines.every((line) => leftOf(week, on, line) === line.quantity),
    ),
  );
  if (!sold) return false;
  await week.call(on, as, branch, 'sales.void', {
    id: week.id(on, 'sales', sold.uuid),
    reason: 'Mistake',
    authorized_by: week.userId(on, as),
  });
  // The keys carry the day and branch of the sale, so the void lowers the figures of that day and
  // not those of today.
  const adds: Record<string, number> = Object.fromEntries(
    Object.entries(sold.adds).map(([key, value]) => [key, -value]),
  );
  // The plain reversal would also restore what a voucher forfeited. Only the part that paid comes
  // back: 300 for a voucher of 500 used on a sale of 300.
  if (sold.card) adds[`card ${sold.card.uuid}`] = sold.paidByCard;
  const d = `${week.day} ${sold.branch}`;
  adds[`${d} voided`] = sold.total;
  adds[`${d} voids`] = 1;
  const drawer = week.tills[on]!.drawerThatTook('sales', week.id(on, 'sales', sold.uuid), as, branch);
  // The amount was turned round above, so cash that came in now leaves the drawer.
  week.cash(on, drawer, branch, adds['ledger 1000'] ?? 0);
  // With this set, neither a return nor another void picks the sale again.
  sold.over = week.happen(on, `voided ${sold.total} of ${sold.branch} at ${branch}`, adds, sold);
}
