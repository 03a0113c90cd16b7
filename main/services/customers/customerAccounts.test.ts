/*
 * Plays a shop at random and checks the program against a second set of books kept in plain
 * objects. Each action calls the program and then makes the same change to `customers`, `sales`,
 * `cards` and `jobs`. `compare` holds both sides together after each day, and `compareStatements`
 * does so at the end of a month. An action must update the model only once the program has
 * accepted it, or the two drift apart and later days fail for the wrong reason.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { addDays, daysBetween } from '../../../shared/days.ts';
import { roundMoney } from '../../../shared/money.ts';
import { randomFrom } from '../../../shared/testing/random.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Line, tillOf } from '../../testing/till.ts';
import { runReport } from '../reports/runReport.ts';
import type { CheckoutResult } from '../sales/records.ts';

/**
 * Some weeks of a shop whose customers buy on account, pay in parts, leave deposits, bring things back and spend points
 * and gift cards at random. Plain sums beside the program say what each of them owes, for which sales and for how long,
 * and what a project has brought.
 */

const FIRST = '2026-01-12';
/**
 * 47 days after the first, so debts can pass 30 days but not 60. `compare` relies on this when it
 * expects 0 in the two oldest ranges.
 */
const LAST = '2026-02-28';
/**
 * What one point is worth in money: 50 points take 100 off a sale.
 */
const POINT = 2;

type Customer = {
  id: number;
  limit: number;
  /**
   * Positive amounts raise the debt and negative ones lower it. A sum below 0 is credit.
   */
  account: { day: string; amount: number }[];
  /** What they owed before, and since when that is known. */
  before: { owed: number; since: string };
  points: number;
};
type Card = { id: number; code: string; balance: number };
/**
 * The deposit is held for as long as the job is open. Billing closes the job, and a return or void
 * of that bill opens it again.
 */
type Job = { id: number; customer: Customer; price: number; deposit: number; isOpen: boolean };
type Sale = {
  sold: CheckoutResult;
  customer: Customer;
  day: string;
  /**
   * The price after discount and redeemed points. `charged` is the part of it that no deposit,
   * card or cash covered.
   */
  total: number;
  charged: number;
  /** Of what was charged, what neither payments nor returns have taken off this sale. */
  owing: number;
  /**
   * Pieces sold, pieces not yet returned, the line's price, and the money refunded for it so far.
   */
  lines: { quantity: number; left: number; worth: number; back: number }[];
  back: number;
  earned: number;
  redeemed: number;
  pointsTaken: number;
  pointsGiven: number;
  card: { spent: Card; amount: number } | null;
  job: Job | null;
  /**
   * A sale is `whole` until a payment or return reaches it, and this test voids no other. A voided
   * one no longer counts in any sum.
   */
  state: 'whole' | 'touched' | 'voided';
};

const sum = <T>(rows: Iterable<T>, amountOf: (row: T) => number) =>
  [...rows].reduce((total, row) => total + amountOf(row), 0);
const balanceOf = ({ account }: Customer) => sum(account, ({ amount }) => amount);

let shop: Shop;
beforeEach(() => repeatable());
beforeEach(() => {
  // Time stands still until the test moves it. Faking just `Date` leaves real timers running for
  // whatever awaits them.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${FIRST}T08:00:00Z`) });
  shop = openShop({ type: 'repair', modules: ['loyalty', 'project_management'] });
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

it('keeps what customers owe, hold and earn in step with what they did', async () => {
  const { whole, pick, draw } = randomFrom(8);
  const chance = (share: number) => draw() < share;
  // An empty list gives undefined, so callers whose list may be empty test for it.
  const some = <T>(rows: readonly T[]): T | undefined => rows[whole(0, rows.length - 1)];
  const till = tillOf(shop);
  const sales: Sale[] = [];
  const cards: Card[] = [];
  const jobs: Job[] = [];
  // A set, because the same sale can be drawn and linked twice but must count once.
  const ofProject = new Set<Sale>();
  let labour = 0;
  let day = FIRST;

  const loyalty = { enabled: true, redemption_value: POINT };
  await shop.call('settings.update', { timezone: 'UTC', loyalty });
  await till.openShifts();
  const goods = [
    await till.product({ selling_price: 1000, opening_stock: 10_000 }),
    await till.product({ selling_price: 799, opening_stock: 10_000 }),
  ];
  const customers: Customer[] = [];
  // The first two have no limit. The others can have a sale refused.
  for (const credit_limit of [0, 0, 30_000, 8000]) {
    const id = await till.customer({ credit_limit });
    customers.push({ id, limit: credit_limit, account: [], before: { owed: 0, since: '' }, points: 0 });
  }
  const project = await shop.call('projects.save', { name: 'Flats', default_hourly_rate: 1730 });

  /** What each sale still owes. Credit on the account pays the oldest. */
  function openSales(customer: Customer): Map<Sale, number> {
    const theirs = sales.filter((sale) => sale.customer === customer && sale.state !== 'voided');
    // It goes against what they owed before as well.
    let credit = Math.max(0, sum(theirs, ({ owing }) => owing) - balanceOf(customer));
    // Keeps the order of sale, oldest first. If two sales owe 500 and 300 and the balance is 600,
    // the credit is 200: the first still owes 300 and the second 300.
    const open = new Map<Sale, number>();
    for (const sale of theirs) {
      const used = Math.min(sale.owing, credit);
      credit -= used;
      // A sale that credit covers in full is left out, so each amount in the map is above 0.
      if (sale.owing > used) open.set(sale, sale.owing - used);
    }
    return open;
  }

  async function ringUp(customer: Customer, lines: Line[], price: number, job: Job | null = null) {
    const order_discount_amount = job ? 0 : whole(0, 300);
    // At most 100 points, and none if returns have taken the points below 0.
    const redeemed = job ? 0 : whole(0, Math.max(0, Math.min(customer.points, 100)));
    const total = price - order_discount_amount - redeemed * POINT;
    let rest = total - (job?.deposit ?? 0);
    const spent = some(cards.filter(({ balance }) => balance > 0));
    const card = spent && rest > 0 ? { spent, amount: Math.min(spent.balance, rest) } : null;
    rest -= card?.amount ?? 0;
    // Half of the draws pay nothing now; the others pay a random part or the whole rest.
    const paid = pick([0, 0, whole(0, rest), rest]);
    const charged = rest - paid;
    const payments = [
      ...(card ? [till.pay('gift_card', card.amount, { reference: card.spent.code })] : []),
      ...(paid > 0 ? [till.pay('cash', paid)] : []),
    ];
    const discounts = { order_discount_amount, redeem_points: redeemed };
    const selling = till.sell(lines, payments, { customer_id: customer.id, ...discounts });
    const owed = balanceOf(customer);
    // With a limit of 8000 and 7500 owed, charging 600 is refused and charging 400 is not. A sale
    // that charges nothing goes through even if older debt already exceeds the limit. A refused
    // sale must leave the model untouched, hence the return before any change.
    if (customer.limit > 0 && charged > Math.max(0, -owed) && owed + charged > customer.limit)
      return expect(selling).rejects.toMatchObject({ code: 'credit_limit' });

    const sold = await selling;
    expect(sold.sale.total).toBe(total);
    // One point for each full 100 of the total: 2598 earns 25.
    const earned = Math.floor(total / 100);
    sales.push({
      ...{ sold, customer, day, total, charged, earned, redeemed, card, job },
      owing: charged,
      lines: sold.items.map(({ quantity, line_total }) => ({
        ...{ quantity, left: quantity, worth: line_total, back: 0 },
      })),
      ...{ back: 0, pointsTaken: 0, pointsGiven: 0, state: 'whole' },
    });
    customer.account.push({ day, amount: charged });
    customer.points += earned - redeemed;
    if (card) card.spent.balance -= card.amount;
    if (job) job.isOpen = false;
  }

  async function sell() {
    const customer = some(customers)!;
    // Either both articles or just the second.
    const lines = goods.slice(whole(0, 1)).map((article) => till.line(article, whole(1, 4)));
    await ringUp(
      customer,
      lines,
      sum(lines, ({ unit_price, quantity }) => unit_price * quantity),
    );
  }

  async function takeBack() {
    const sale = some(sales.filter(({ state, back, total }) => state !== 'voided' && back < total));
    if (!sale) return;
    const { sold, customer, job } = sale;
    // Read before the refund, since the refund changes the balance that credit is worked out from.
    const due = openSales(customer).get(sale) ?? 0;
    // The bill of a job comes back whole; of goods, any part may.
    const quantities = sale.lines.map(({ left }) => (job ? left : whole(0, left)));
    if (quantities.every((quantity) => quantity === 0)) return;
    const method = pick(['cash', 'credit']);
    const request = { refund_method_id: till.methodId(method) };
    const { return_id, refund_total } = await till.refund(sold, quantities, request);

    for (const [place, line] of sale.lines.entries()) {
      const quantity = quantities[place]!;
      line.left -= quantity;
      // The last pieces take what is left of the line, so that rounding loses nothing. Three
      // pieces worth 1000, returned one by one, give 333, 333 and 334.
      line.back += line.left ? roundMoney((line.worth * quantity) / line.quantity) : line.worth - line.back;
    }
    const refund = sum(sale.lines, ({ back }) => back) - sale.back;
    expect(refund_total).toBe(refund);
    sale.back += refund;
    sale.state = 'touched';
    // The deposit stays on the work, which is open again. Then the debt goes, and only the rest is paid out.
    const held = job?.deposit ?? 0;
    // For a refund of 5000 with a deposit of 2000 and 1800 due, the debt falls by 1800 and 1200 is
    // left to pay out.
    const offDebt = Math.min(due, refund - held);
    sale.owing -= offDebt;
    // Refunded as credit, that remainder goes to the account too: the entry is -3000 instead of
    // -1800.
    customer.account.push({ day, amount: method === 'credit' ? held - refund : -offDebt });
    if (job) job.isOpen = true;

    // Taken from the program, as the split over partial returns is its own choice. What is checked
    // is that a sale returned in full has given back all the points redeemed on it.
    const pointsGiven = till.value('SELECT points_given FROM sale_returns WHERE id = ?', return_id);
    // Rounded on the running total, less what was taken earlier. Of 25 points on 2598, a return of
    // 1000 takes 10, and returning the rest takes 15.
    const pointsTaken = Math.round((sale.earned * sale.back) / sale.total) - sale.pointsTaken;
    sale.pointsGiven += pointsGiven;
    sale.pointsTaken += pointsTaken;
    customer.points += pointsGiven - pointsTaken;
    if (sale.back === sale.total) expect(sale.pointsGiven).toBe(sale.redeemed);
  }

  async function voidSale() {
    const sale = some(sales.filter(({ state }) => state === 'whole'));
    // Skips a customer who has since spent the points this sale earned, as the void would leave
    // fewer than 0.
    if (!sale || sale.customer.points + sale.redeemed < sale.earned) return;
    await till.voidSale(sale.sold.sale.id);
    const { customer, card, job } = sale;
    sale.state = 'voided';
    customer.account.push({ day, amount: -sale.charged });
    customer.points += sale.redeemed - sale.earned;
    if (card) card.spent.balance += card.amount;
    if (job) job.isOpen = true;
  }

  async function payOnAccount() {
    // The first never pays, so that some debts grow old.
    const customer = some(customers.slice(1).filter((one) => balanceOf(one) > 0));
    if (!customer) return;
    const open = openSales(customer);
    // Some payments name the sales they are for. If none is chosen, `sale_id` is undefined and the
    // money goes to the oldest.
    const chosen = chance(0.4) ? [...open.keys()].filter(() => chance(0.5)) : [];
    const [sale_id, ...next_sale_ids] = chosen.map(({ sold }) => sold.sale.id);
    // Never more than the balance, so a payment here does not create credit.
    const amount = chance(0.1) ? balanceOf(customer) : whole(1, Math.ceil(balanceOf(customer) / 2));
    const payment = { amount, payment_method_id: till.methodId('cash'), sale_id, next_sale_ids };
    await shop.call('payments.record', { customer_id: customer.id, ...payment });
    let rest = amount;
    // Chosen sales come first, then the others by age, and the set keeps a sale from being paid
    // twice. With A owing 300, B owing 200 and B chosen, 350 pays B in full and 150 of A. Anything
    // beyond the open sales goes against the debt from before, which just the account entry shows.
    for (const sale of new Set([...chosen, ...open.keys()])) {
      const part = Math.min(rest, open.get(sale)!);
      rest -= part;
      sale.owing -= part;
      if (part > 0) sale.state = 'touched';
    }
    customer.account.push({ day, amount: -amount });
  }

  async function takeOverDebt() {
    const customer = some(customers)!;
    const owed_before = whole(0, 20) * 100;
    const { id, limit: credit_limit } = customer;
    await shop.call('customers.save', { id, name: `Customer ${id}`, credit_limit, owed_before });
    const { owed, since } = customer.before;
    // The new figure replaces the old one, so the account moves by the difference: from 1500 to
    // 600 is -900.
    customer.account.push({ day, amount: owed_before - owed });
    // The first day with an amount above 0 stays, even if the figure is changed or cleared later.
    customer.before = { owed: owed_before, since: since || (owed_before ? day : '') };
  }

  async function repair() {
    // Without a job to bill, a new one is taken in below.
    const job = chance(0.6) && some(jobs.filter(({ isOpen }) => isOpen));
    if (job) {
      const { lines } = await shop.call('tradeWork.bill', {
        kind: 'repair_job',
        id: job.id,
        part: 'balance',
      });
      // Passes the full price; `ringUp` takes off the deposit itself.
      return ringUp(job.customer, lines as Line[], job.price, job);
    }
    const customer = some(customers)!;
    const price = whole(20, 90) * 100;
    const deposit = whole(1, price);
    const work = { customer_id: customer.id, device_type: 'Phone', complaint: 'Dead', estimate: price };
    const paid = { deposit, deposit_method_id: till.methodId('cash') };
    const { id } = await shop.call('repair.create', { ...work, ...paid });
    await shop.call('repair.update', { id, labour_charge: price });
    await shop.call('repair.setStatus', { id, status: 'ready' });
    jobs.push({ id, customer, price, deposit, isOpen: true });
  }

  async function issueCard() {
    const { id, code, balance } = await shop.call('giftcards.issue', { amount: whole(1, 50) * 100 });
    cards.push({ id, code, balance });
  }

  async function workOnProject() {
    const minutes = whole(1, 480);
    await shop.call('projects.logTime', { project_id: project.id, minutes });
    // Each entry is rounded by itself before adding: 50 minutes come to 1442.
    labour += roundMoney((minutes * 1730) / 60);
    const sale = some(sales);
    if (!sale) return;
    await shop.call('projects.link', { project_id: project.id, kind: 'sale', record_id: sale.sold.sale.id });
    ofProject.add(sale);
  }

  async function compare() {
    for (const customer of customers) {
      const open = openSales(customer);
      const isOld = (since: string) => daysBetween(since, day) > 30;
      const owed = Math.max(0, balanceOf(customer));
      const { before } = customer;
      // What the open sales do not explain, up to the debt from before. With 900 owed, 500 of it
      // on sales, and 600 from before, this is 400.
      const ofBefore = Math.min(before.owed, owed - sum(open.values(), (due) => due));
      const older =
        sum(open, ([sale, due]) => (isOld(sale.day) ? due : 0)) +
        (before.owed > 0 && isOld(before.since) ? ofBefore : 0);
      const { account_balance, loyalty_points } = await shop.call('customers.get', { id: customer.id });
      const receivable = await shop.call('receivables.customer', { id: customer.id });
      expect({
        ...{ account_balance, loyalty_points, ageing: receivable.ageing },
        open: receivable.open.map(({ id, balance_due }) => [id, balance_due]),
      }).toEqual({
        account_balance: balanceOf(customer),
        loyalty_points: customer.points,
        ageing: { b0_30: owed - older, b31_60: older, b61_90: 0, b90_plus: 0 },
        open: [...open].map(([{ sold }, due]) => [sold.sale.id, due]),
      });
    }
    for (const { id, balance } of cards)
      expect(till.value('SELECT balance FROM gift_cards WHERE id = ?', id)).toBe(balance);
    // A voided sale stays linked but brings the project nothing.
    const kept = [...ofProject].filter(({ state }) => state !== 'voided');
    const revenue = sum(kept, ({ total, back }) => total - back);
    // Each piece not returned costs 600, whichever article it is. Jobs bill labour, so they have
    // no cost of goods.
    const goods_cost = sum(kept, ({ job, lines }) => (job ? 0 : sum(lines, ({ left }) => left * 600)));
    expect(await shop.call('projects.financials', { project_id: project.id })).toMatchObject({
      ...{ revenue, goods_cost, labour_cost: labour, profit: revenue - goods_cost - labour },
    });
    const held = sum(jobs, ({ isOpen, deposit }) => (isOpen ? deposit : 0));
    // Deposits held stand on the credit side, hence the change of sign. Subtracting from 0 avoids
    // -0, which `toBe` does not accept as 0.
    expect(0 - (till.ledger()[2200] ?? 0)).toBe(held);
  }

  function compareStatements(from: string) {
    for (const { id, account } of customers) {
      // Days written as year, month and day sort as text, so they can be compared directly.
      const upTo = (last: string) => sum(account, (entry) => (entry.day <= last ? entry.amount : 0));
      const { meta } = runReport(shop.ctx(), 'contact_statement', { from, to: day, customerId: id });
      expect(meta).toMatchObject({ opening: upTo(addDays(from, -1)), closing: upTo(day) });
    }
  }

  // With the four rarer actions added below, a sale is drawn 4 times in 12.
  const often = [sell, sell, sell, sell, takeBack, payOnAccount, payOnAccount, repair] as const;
  for (; day <= LAST; day = addDays(day, 1)) {
    for (let hour = 8; hour < 16; hour++) {
      // Eight actions a day, an hour apart, make 384 over the 48 days. The separate hours also
      // give the sales of one day a clear order of age.
      vi.setSystemTime(`${day}T${String(hour).padStart(2, '0')}:00:00Z`);
      await pick([...often, voidSale, issueCard, workOnProject, takeOverDebt])();
    }
    await compare();
    // True on the last day of January and of February. The February statement must open with all
    // that January left.
    if (addDays(day, 1).endsWith('-01')) compareStatements(`${day.slice(0, 7)}-01`);
  }
  assertConsistent(shop.db);
});
