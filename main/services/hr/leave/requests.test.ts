/*
 * Tests leave requests through the shop's channels, from asking to deciding and cancelling, with
 * their effect on balances, notices, payroll and the approvals inbox. Most tests work in a fresh
 * shop with a cashier and the supervisor who decides for them, and book through one helper that
 * asks for the same three days in March 2090 unless told otherwise. A call without a named person
 * runs as the shop's default user, who may approve and manage leave. One test opens two synced
 * shops of its own instead.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { clerkWith, hire, openHrShop, supervisedCashier } from '../../../testing/hr.ts';
import type { Shop, ShopPerson } from '../../../testing/shop.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';

/**
 * The ids of these types in a newly opened test shop. They depend on the order in which the types
 * are created there.
 */
const [ANNUAL, COMPASSIONATE, UNPAID] = [1, 5, 6];
const CASHIER = { as: 'cashier' } as const;

let shop: Shop;
let cashier: number;
let supervisor: Awaited<ReturnType<typeof clerkWith>>;
// Each test gets its own shop, so counts of requests and lists of notices start from nothing.
beforeEach(async () => {
  shop = openHrShop();
  ({ cashier, supervisor } = await supervisedCashier(shop));
});
afterEach(() => shop.close());

/** Monday to Wednesday, far ahead. */
const ask = (fields: Partial<ChannelInput<'leave.request'>> = {}, who: { as?: ShopPerson } = CASHIER) =>
  shop.call(
    'leave.request',
    { leave_type_id: ANNUAL, start_date: '2090-03-06', end_date: '2090-03-08', ...fields },
    who,
  );
/**
 * Reads the first balance in the list, which has to be the annual one for the sums below: 20 days
 * before anything is booked.
 */
const left = async () => (await shop.call('leave.balances', { on: '2090-03-06' }, CASHIER))[0]?.remaining;
const notices = () =>
  shop.db
    .prepare<{ kind: string }>('SELECT kind FROM notifications ORDER BY id')
    .all()
    .map((n) => n.kind);

it('holds the days while a request waits, and gives them back when it is declined or cancelled', async () => {
  const { id, ...request } = await ask();
  expect(request).toMatchObject({ status: 'pending', days: 3, decided_by: null });
  // Pending days already count against the balance: 20 - 3 = 17.
  expect(await left()).toBe(17);
  const declined = await shop.call('leave.decide', { id, approve: false, note: 'Stocktake' }, supervisor);
  expect(declined).toMatchObject({ status: 'rejected', decision_note: 'Stocktake' });
  expect(notices()).toEqual(['leave.requested', 'hr.personal']);
  // A request that was declined can't be approved afterwards, and the error says which status it
  // has.
  await expect(shop.call('leave.decide', { id, approve: true })).rejects.toMatchObject({
    params: { status: 'rejected' },
  });

  // The same dates can be asked for again, because a declined request no longer counts as an
  // overlap.
  const again = await ask();
  await shop.call('leave.decide', { id: again.id, approve: true }, supervisor);
  // Approval moves the three days from pending to taken, so the rest stays at 17 and isn't lowered
  // twice.
  expect(await left()).toBe(17);
  await shop.call('leave.cancel', { id: again.id }, CASHIER);
  expect(await left()).toBe(20);
});

// Each case is tried beside the request for 6 to 8 March. The first shares only 8 March with it
// and is of another type, so overlaps count across types. 11 and 12 March are a weekend. 3 to 26
// April has 18 weekdays, one more than the 17 that are left. 2090 is no leap year, so its 29
// February doesn't exist. The last case is a cashier booking for somebody else.
it.each([
  [{ start_date: '2090-03-08', end_date: '2090-03-10', leave_type_id: UNPAID }, 'errors.leave.overlaps'],
  [{ start_date: '2090-03-11', end_date: '2090-03-12' }, 'errors.leave.no_working_days'],
  [{ start_date: '2090-04-05', end_date: '2090-04-04' }, 'errors.leave.ends_before_starts'],
  [{ start_date: '2090-04-04', end_date: '2090-04-05', half_day: true }, 'errors.leave.half_day_one_day'],
  [
    { start_date: '2090-04-03', end_date: '2090-04-10', leave_type_id: COMPASSIONATE },
    'errors.leave.not_enough',
  ],
  [{ start_date: '2090-04-03', end_date: '2090-04-26' }, 'errors.leave.not_enough'],
  [{ start_date: '2090-02-29', end_date: '2090-03-01' }, 'errors.hr.date_format'],
  [{ start_date: '9999-12-30', end_date: '9999-12-31' }, 'errors.hr.date_format'],
  [{ leave_type_id: 99 }, 'errors.missing.leave_type'],
  [{ user_id: 1 }, 'errors.forbidden'],
])('refuses %j with %s', async (fields, key) => {
  await ask();
  await expect(ask(fields)).rejects.toMatchObject({ key });
  // The one request is the first; a refused one leaves no row behind.
  expect(await shop.call('leave.requests')).toHaveLength(1);
});

it('approves at once what an approver books for somebody else, but never their own', async () => {
  expect(await ask({ user_id: cashier }, {})).toMatchObject({ status: 'approved' });
  // The default user asks for themselves here, and being an approver doesn't spare them the wait.
  const own = await ask({}, {});
  expect(own.status).toBe('pending');
  await expect(shop.call('leave.decide', { id: own.id, approve: true })).rejects.toMatchObject({
    key: 'errors.leave.not_yours_to_decide',
  });
  const free = await shop.call('leave.saveType', {
    name: 'Own day',
    days_per_year: 1,
    requires_approval: false,
  });
  const day = { leave_type_id: free.id, start_date: '2090-04-04', end_date: '2090-04-04', half_day: true };
  // The type needs no approval, so the cashier's own request is approved on the spot and names the
  // cashier as the one who decided. Half of one day is 0.5.
  expect(await ask(day)).toMatchObject({ status: 'approved', days: 0.5, decided_by: cashier });
});

it('lets only the supervisor, or an approver who sees everybody, read and decide a request', async () => {
  const { id } = await ask();
  // A second request, for somebody whom the supervisor doesn't supervise, shows who sees more than
  // the cashier's.
  await ask({ user_id: await hire(shop) }, {});
  const limited = await clerkWith(shop, 'leave.approve');
  const hr = await clerkWith(shop, 'leave.approve', 'leave.view_all');
  const seen = await Promise.all(
    [CASHIER, supervisor, limited, hr].map((who) => shop.call('leave.requests', {}, who)),
  );
  // In the order of the callers: the cashier sees their own request but can't decide it, the
  // supervisor sees just the cashier's, the approver without the wider view sees none, and the
  // last one sees both. The flag depends on who reads and not on the status, so it is also true
  // for the request that was approved at once.
  expect(seen.map((list) => list.map(({ may_decide }) => may_decide))).toEqual([
    [false],
    [true],
    [],
    [true, true],
  ]);
  await expect(shop.call('leave.decide', { id, approve: true }, limited)).rejects.toMatchObject({
    code: 'forbidden',
  });
  // Being allowed to decide a request doesn't include cancelling it for the person.
  await expect(shop.call('leave.cancel', { id }, hr)).rejects.toMatchObject({ code: 'forbidden' });
  expect(await shop.call('leave.decide', { id, approve: true }, hr)).toMatchObject({ decided_by: hr.id });
});

it('asks every approver when the supervisor’s account is switched off', async () => {
  await shop.call('users.setActive', { user_id: supervisor.id, active: false });
  await ask();
  // The notice names no user when there is no active supervisor to address.
  expect(shop.db.prepare('SELECT user_ids FROM notifications').all()).toEqual([{ user_ids: null }]);
});

it('counts a day once that two computers booked before they heard of each other', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    // The cashier's id is looked up in each shop and not carried over from one to the other.
    const cashierOf = ({ ctx }: Shop) => ctx('cashier').user!.id;
    await hire(first, { user_id: cashierOf(first), monthly_salary: 220_000, start_date: '2020-01-01' });
    // The hire has to reach the second shop before the two book on their own.
    await business.settle();

    // Days that were promised once, and entered on both.
    for (const computer of business.shops) {
      const promised = { leave_type_id: ANNUAL, days: 2, reason: 'Worked at Easter', leave_year: 2090 };
      await computer.call('leave.adjust', { ...promised, user_id: cashierOf(computer) });
    }

    // The first shop books 6 to 10, 14 to 15 and half of 20 March; the second books 6 to 10, 14 to
    // 16 and the whole of 20 March. Counted once, that is 5 + 3 + 1 = 9 days, where adding up all
    // six bookings would give 16.5.
    const week = { leave_type_id: UNPAID, start_date: '2090-03-06', end_date: '2090-03-10' };
    const days = { ...week, start_date: '2090-03-14', end_date: '2090-03-15' };
    const half = { ...week, start_date: '2090-03-20', end_date: '2090-03-20', half_day: true };
    for (const leave of [week, days, half]) await first.call('leave.request', leave, CASHIER);
    for (const leave of [week, { ...days, end_date: '2090-03-16' }, { ...half, half_day: false }]) {
      await second.call('leave.request', { ...leave, user_id: cashierOf(second) });
    }
    await business.settle();
    for (const computer of business.shops) {
      // Only the week starts by 10 March. Both shops booked it with the same dates, so one request
      // is left, and it is approved although the cashier's own was still waiting.
      const requests = await computer.call('leave.requests', { to: '2090-03-10' });
      expect(requests).toMatchObject([{ status: 'approved', days: 5 }]);
      for (const { id, status } of await computer.call('leave.requests')) {
        // Payroll counts approved leave only, so what still waits has to be approved before the
        // preview.
        if (status === 'pending') await computer.call('leave.decide', { id, approve: true });
      }
      const march = { from: '2090-03-01', to: '2090-03-31' };
      // A week, three days and one more.
      expect(await computer.call('payroll.preview', march)).toMatchObject([{ unpaid_days: 9 }]);
      const balances = await computer.call('leave.balances', {
        user_id: cashierOf(computer),
        on: '2090-03-01',
      });
      const unpaid = balances.find(({ code }) => code === 'unpaid');
      expect(unpaid).toMatchObject({ taken: 9, pending: 0 });
      // The same promise was entered on both computers and counts as 2 days, not 4.
      expect(balances.find(({ code }) => code === 'annual')).toMatchObject({ adjusted: 2 });
    }
  } finally {
    // Closes both shops even when an expectation above fails.
    await business.close();
  }
});

it('lets only whoever manages leave cancel leave that has started', async () => {
  // Leave in the past, booked by the default user for the cashier and therefore approved already.
  const { id } = await ask({ user_id: cashier, start_date: '2020-03-02', end_date: '2020-03-03' }, {});
  await expect(shop.call('leave.cancel', { id }, CASHIER)).rejects.toMatchObject({
    key: 'errors.leave.started_already',
  });
  expect(await shop.call('leave.cancel', { id })).toMatchObject({ status: 'cancelled' });
});

describe('with an approval workflow from three days on', () => {
  const levels = [{ name: 'HR', role_codes: [], permissions: [], min_amount: 0 }];
  const switchOn = () =>
    shop.call('settings.update', {
      approval_workflows: {
        leave_request: { enabled: true, min_amount: 3, distinct_approvers: true, levels },
      },
    });
  const inbox = () => shop.call('approvals.list', { scope: 'pending' });
  // Decides the first item that waits, so a test has to put one in the inbox beforehand.
  const decideInInbox = async (approve: boolean, who = {}) =>
    shop.call('approvals.decide', { id: (await inbox())[0]!.id, approve, note: 'Busy week' }, who);

  it.each([
    [true, { status: 'approved' }],
    [false, { status: 'rejected', decision_note: 'Busy week' }],
  ])('the inbox settles it (approve: %s)', async (approve, outcome) => {
    await switchOn();
    // Two days are below the minimum of three, so this request stays out of the inbox. The three
    // days asked for next reach it.
    await ask({ start_date: '2090-01-02', end_date: '2090-01-03' });
    expect(await inbox()).toEqual([]);
    await ask();
    await decideInInbox(approve);
    // The list starts with the latest start date, so the first entry is the request for March and
    // not the one for January.
    expect((await shop.call('leave.requests'))[0]).toMatchObject(outcome);
    // The reason is between the two of them.
    expect(JSON.stringify(await shop.call('notifications.list'))).not.toContain('Busy week');
  });

  it('sends an older request to the inbox, and takes it out when it is cancelled', async () => {
    const { id } = await ask();
    await switchOn();
    // The request is older than the workflow, yet it can't be decided directly any more once the
    // workflow is on.
    await expect(shop.call('leave.decide', { id, approve: true })).rejects.toMatchObject({
      code: 'in_approvals',
    });
    expect(await inbox()).toHaveLength(1);
    await shop.call('leave.cancel', { id }, CASHIER);
    // After the cancellation the answer is that it was decided already, and no longer that it
    // waits in the inbox.
    await expect(shop.call('leave.decide', { id, approve: true })).rejects.toMatchObject({
      key: 'errors.leave.already_decided',
    });
    expect(await inbox()).toEqual([]);
  });

  it('keeps an approver from signing leave that somebody else booked for them', async () => {
    await switchOn();
    const approver = await clerkWith(shop, 'leave.approve');
    // Somebody else makes the booking, so the refusal has to come from whose leave it is and not
    // from who asked.
    await ask({ user_id: approver.id }, await clerkWith(shop, 'hr.manage'));
    await expect(decideInInbox(true, approver)).rejects.toMatchObject({
      key: 'errors.approvals.someone_else_must_approve',
    });
  });
});
