/*
 * Plays the gym services against a small model in memory and compares the two at the door every
 * night. The actions call the shop and repeat the effect on the member's queue by hand, without
 * asking the shop who may enter. Each queue must stay in the order in which its memberships run,
 * since its first paid or paused entry decides the expected answer. `day` and the faked clock move
 * together, and the choices follow from the seed, so a failing run can be repeated.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addDays, daysBetween } from '../../../shared/days.ts';
import { randomFrom } from '../../../shared/testing/random.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Line, tillOf } from '../../testing/till.ts';
import type { CheckoutResult } from '../sales/records.ts';
import { momentAt } from '../settings/clock.ts';

/**
 * Some months of members who buy, renew, pause, cancel and take all or half of their money back at random, and try the
 * door each night. A plain queue says who may enter: the first membership loses a day, and the next begins when it has none
 * left.
 */

type Bought = {
  id: number;
  /**
   * Days still to be trained on. It falls by one for each night of entry, while `planned` keeps
   * the number sold.
   */
  days: number;
  /** Infinity where the plan doesn't count them. */
  visits: number;
  paused: boolean;
  sold: CheckoutResult | null;
  planned: { days: number; visits: number };
  /** How much of it has not been paid back. */
  kept: number;
};
/**
 * `log` holds the actions so far and is printed when the door gives an unexpected answer.
 */
type Member = { id: number; queue: Bought[]; log: string[] };

let shop: Shop;
let day: string;
beforeEach(() => repeatable());
beforeEach(() => {
  // Only Date is faked; real timers keep running, so awaited work can still finish.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2028-01-10T08:00:00Z') });
  shop = openShop({ type: 'gym', modules: ['gym_pro'] });
  day = '2028-01-10';
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

it.each([
  [3, 'Pacific/Auckland'],
  [19, 'America/Sao_Paulo'],
  [286, 'UTC'],
])('lets members in for as many days as they have paid for (%i, %s)', async (seed, timezone) => {
  const { whole, pick, draw } = randomFrom(seed);
  const some = <T>(rows: readonly T[]) => rows[whole(0, rows.length - 1)];
  const clock = (time: string) => vi.setSystemTime(momentAt(shop, day, time));
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  await shop.call('settings.update', { timezone });
  const plans: number[] = [];
  // The first four plans don't limit visits. The last two run out of visits long before days, as a
  // member trains every night.
  for (const [duration_days, visit_limit] of [[1], [10], [30], [45], [60, 5], [20, 1]]) {
    const plan = { name: `${duration_days} days`, duration_days: duration_days!, visit_limit, price: 3000 };
    plans.push((await shop.call('gym.savePlan', plan)).id);
  }
  const members: Member[] = [];
  for (let count = 0; count < 4; count++) members.push({ id: await till.customer(), queue: [], log: [] });
  const historyOf = async ({ id }: Member) => (await shop.call('gym.member', { customer_id: id })).history;
  const remove = (member: Member, bought: Bought) => member.queue.splice(member.queue.indexOf(bought), 1);

  async function pay(member: Member, bought: Bought) {
    const work = { kind: 'gym_membership', id: bought.id, part: 'full' } as const;
    const { starts_on, ends_on } = (await historyOf(member)).find(({ id }) => id === bought.id)!;
    const { lines, due } = await shop.call('tradeWork.bill', work);
    bought.sold = await till.sell(lines as Line[], [till.pay('cash', due)]);
    // Who pays to train today ends a pause that has outlasted its membership.
    const before = member.queue.slice(0, member.queue.indexOf(bought));
    // The same condition as in `endPause`: a sale for a later day leaves the pause alone.
    if (starts_on <= day && ends_on >= day) for (const one of before) one.paused = false;
  }

  const actions: Record<string, (member: Member) => unknown> = {
    async buy(member) {
      const { queue, id: customer_id } = member;
      // The shop allows one pending membership for each customer, so nothing is bought while an
      // unpaid one is in the queue.
      if (queue.length > 2 || queue.some(({ sold }) => !sold)) return;
      // An unpaid membership whose days have run out has left the queue but is still pending in
      // the shop, where it would block the next sale.
      const outdated = (await historyOf(member)).find(({ status }) => status === 'pending');
      if (outdated) await shop.call('gym.cancel', { id: outdated.id, reason: 'Never paid' });
      const { id, starts_on, ends_on, visit_limit } =
        queue.length > 0 && draw() < 0.3
          ? await shop.call('gym.startRenewal', { customer_id })
          : await shop.call('gym.createPending', { customer_id, plan_id: some(plans)! });
      // Both ends count: 1 to 10 January is 9 days apart and 10 days long.
      const days = daysBetween(starts_on, ends_on) + 1;
      const planned = { days, visits: visit_limit ?? Infinity };
      const bought = { id, ...planned, planned, paused: false, sold: null, kept: 1 };
      // It may take the place of one that was cancelled.
      const later = (await historyOf(member)).filter((one) => one.starts_on > starts_on);
      const place = queue.findIndex((one) => later.some((other) => other.id === one.id));
      queue.splice(place < 0 ? queue.length : place, 0, bought);
      if (draw() < 0.8) await pay(member, bought);
    },
    async payLater(member) {
      const unpaid = member.queue.find(({ sold }) => !sold);
      if (unpaid) await pay(member, unpaid);
    },
    async pause({ queue }) {
      const bought = some(queue.filter(({ sold }) => sold));
      // At most one membership of a member is paused at a time, which is why `resume` needs to
      // find only one.
      if (!bought || queue.some(({ paused }) => paused)) return;
      await shop.call('gym.freeze', { id: bought.id });
      bought.paused = true;
    },
    async resume({ queue }) {
      const bought = queue.find(({ paused }) => paused);
      if (!bought) return;
      await shop.call('gym.unfreeze', { id: bought.id });
      bought.paused = false;
    },
    async giveBack(member) {
      const bought = some(member.queue);
      if (!bought) return;
      // A fully paid one is cancelled in 40% of cases, and voided or refunded in 30% each. After a
      // half refund no void is tried, only a refund of the remaining half.
      if (!bought.sold || draw() < 0.4)
        await shop.call('gym.cancel', { id: bought.id, reason: 'Moved away' });
      else if (bought.kept === 1 && draw() < 0.5) await till.voidSale(bought.sold.sale.id);
      else await till.refund(bought.sold, [bought.kept]);
      remove(member, bought);
    },
    async giveHalfBack({ queue }) {
      const bought = some(queue.filter(({ sold, kept }) => sold && kept === 1));
      if (!bought) return;
      await till.refund(bought.sold!, [0.5]);
      bought.kept = 0.5;
      // Half is taken from what was sold, not from what is left, and rounded down as the shop
      // keeps the larger part: of 5 visits 2 go and 3 stay, of 45 days 22 go. With 10 days sold
      // and 6 used, 4 - 5 leaves nothing and the entry goes.
      if (bought.visits < Infinity) bought.visits -= Math.floor(bought.planned.visits / 2);
      else bought.days -= Math.floor(bought.planned.days / 2);
      // The next one may begin at once.
      if (bought.days <= 0 || bought.visits <= 0) queue.splice(queue.indexOf(bought), 1);
    },
    // The queue is left as it is, so a check-in that was removed must not cost a visit.
    async readWrongCard({ id: customer_id }) {
      const { checkin } = await shop.call('gym.checkIn', { customer_id });
      await shop.call('gym.removeCheckIn', { id: checkin.id });
    },
  };

  /**
   * Who has used up their visits trains on what they bought to follow them, also while another one is paused that would
   * begin later.
   */
  async function skipLaterPause(member: Member) {
    const { queue } = member;
    const history = new Map((await historyOf(member)).map((one) => [one.id, one]));
    if (!queue[0]?.paused || history.get(queue[0].id)!.starts_on <= day) return;
    const over: { ends_on: string }[] = [];
    // What was given back before its first day leaves its place to the next one.
    for (const one of [...history.values()].sort((a, b) => daysBetween(b.starts_on, a.starts_on))) {
      // Sorted by first day, so a chain builds up: something that has not begun counts as reached
      // if it adjoins or overlaps an entry already in `over`.
      const isReached =
        one.starts_on <= day || over.some(({ ends_on }) => addDays(ends_on, 1) >= one.starts_on);
      if (one.sale_id && isReached && !queue.some(({ id }) => id === one.id)) over.push(one);
    }
    const follows = ({ id, sold }: Bought) =>
      sold && over.some(({ ends_on }) => addDays(ends_on, 1) === history.get(id)!.starts_on);
    const next = queue.findIndex((one) => !one.paused && follows(one));
    // An index of -1 means that nothing follows, and then the pause keeps the door shut.
    if (next > 0) queue.unshift(...queue.splice(next, 1));
  }

  async function tryDoor(member: Member) {
    // Has to come before the check-in, which may move the renewal's first day and so hide what it
    // followed.
    await skipLaterPause(member);
    const { admitted } = await shop.call('gym.checkIn', { customer_id: member.id });
    const first = member.queue.find(({ sold, paused }) => sold || paused);
    const running = first?.paused ? undefined : first;
    expect([day, admitted], member.log.join('\n')).toEqual([day, running !== undefined]);
    if (running) {
      running.days--;
      running.visits--;
    }
    // An unpaid one keeps its days, unless it waits for a paused one.
    const unpaid = member.queue.findIndex(({ sold }) => !sold);
    const waits = member.queue.slice(0, unpaid).some(({ paused }) => paused);
    // With nothing unpaid the index is -1, no id matches and `starts` stays undefined, so no day
    // is taken.
    const starts = (await historyOf(member)).find(({ id }) => id === member.queue[unpaid]?.id)?.starts_on;
    if (starts && starts <= day && !waits) member.queue[unpaid]!.days--;
    member.queue = member.queue.filter(({ days, visits }) => days > 0 && visits > 0);
  }

  // After 150 days nobody buys any more. Paying and resuming go on until the queues are empty, as
  // an unresumed pause would never run out.
  for (const last = addDays(day, 150); day < last || members.some(({ queue }) => queue.length > 0); ) {
    // Five past midnight in Auckland is still the day before in UTC, and 23:50 in São Paulo is
    // already the day after, so a date taken from UTC would show up here.
    clock(pick(['00:05', '12:00']));
    for (const member of members) {
      const name =
        day < last
          ? pick(['buy', 'buy', 'payLater', 'pause', 'resume', 'giveBack', 'giveHalfBack', 'readWrongCard'])
          : pick(['payLater', 'resume']);
      // An action is drawn first and then carried out about one time in four, so members also have
      // quiet days.
      if (draw() > 0.25) continue;
      member.log.push(`${day} ${name}`);
      await actions[name]!(member);
    }
    clock('23:50');
    for (const member of members) await tryDoor(member);
    day = addDays(day, 1);
  }
  assertConsistent(shop.db);
});
