/*
 * Checks how presses of the clock become shifts, on one computer and on several that share their
 * records only now and then. Time is faked, so a test sets the moment, presses, and then reads the
 * hours, the open entries or the payroll warnings. Among computers a press is judged by what that
 * till knows, so it may be taken for the opposite of what the person meant. `settle` then shares
 * the records, and every computer must come to the same hours. A press that answers "in" where a
 * person leaves is therefore expected in many tests, and is no slip in them.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

import { insertRow } from '../../db/rows.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { updateSettings } from '../settings/settings.ts';
import { tellComputerBranch } from '../users/computerBranch.ts';
import type { Clocked, TimeEntry } from './records.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
  // Its records are given in UTC.
  updateSettings(shop.ctx(), { timezone: 'UTC' });
  // Only `Date` is faked. Timers stay real, so waiting for `setImmediate` or for a synchronisation
  // still comes to an end.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T09:00:00Z') });
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

/**
 * Presses for the signed-in cashier. Unlike `punch` further down it says which way it is meant, so
 * the wrong way is refused instead of being turned round.
 */
const clock = (action: 'in' | 'out') => shop.call('staff.clockSelf', { action }, { as: 'cashier' });

test('a person clocks in and out once, and only for themselves', async () => {
  await expect(clock('out')).rejects.toMatchObject({ key: 'errors.staff.you_not_clocked' });
  await clock('in');
  await expect(clock('in')).rejects.toMatchObject({ key: 'errors.staff.you_already_clocked' });
  // Asked without `as`, so this is the day of another user, on which the cashier's open entry must
  // not show.
  expect(await shop.call('staff.myDay', { day: '2026-03-02' })).toEqual({
    open: null,
    entries: [],
    minutes_today: 0,
  });

  vi.setSystemTime('2026-03-03T09:00:00Z');
  const nextDay = await shop.call('staff.myDay', { day: '2026-03-03' }, { as: 'cashier' });
  // The entry of the day before is still open and counts in full: 24 hours are 1440 minutes.
  expect(nextDay).toMatchObject({ open: { clock_in: '2026-03-02T09:00:00.000Z' }, minutes_today: 1440 });
  expect(await clock('out')).toEqual({ action: 'out', minutes: 1440 });
});

test('hours clocked with a PIN, while nobody is signed in, belong to the branch of whoever worked', async () => {
  await shop.call('branches.save', { code: 'HARBOUR', name: 'Harbour' });
  const harbour = (await shop.call('branches.list')).find(({ code }) => code === 'HARBOUR')!.id;
  const ben = { username: 'ben', full_name: 'Ben', pin: '4444', role_codes: ['cashier'] };
  await shop.call('users.save', { ...ben, branch_ids: [harbour] });
  // Nobody is signed in, so the branch can't come from a session. Both press on the same computer,
  // and yet each must show up in their own branch.
  for (const pin of ['3333', '4444']) await shop.call('staff.punch', { pin }, { as: null });
  const today = { from: '2026-03-02', to: '2026-03-02' };
  const cameTo = async (branchId: number) =>
    (await shop.call('reports.run', { key: 'attendance', params: { ...today, branchId } })).rows.map(
      (row) => row.full_name,
    );
  expect(await cameTo(shop.branchId)).toEqual(['Chi Cashier']);
  expect(await cameTo(harbour)).toEqual(['Ben']);

  // The head office adds a day that he forgot.
  const user_id = (await shop.call('users.list')).find(({ username }) => username === 'ben')!.id;
  const hours = { clock_in: '2026-03-02T18:00:00Z', clock_out: '2026-03-02T20:00:00Z', note: 'Forgot' };
  await shop.call('staff.correct', { user_id, ...hours });
  // The report has a row for each entry, so the added evening names the same person twice.
  expect([await cameTo(shop.branchId), await cameTo(harbour)]).toEqual([['Chi Cashier'], ['Ben', 'Ben']]);

  // That day he had helped out at the head office.
  const [last] = await shop.call('staff.entries', today);
  // Entries come newest first, so the first one is the evening that was just added. Naming a
  // branch moves that entry alone, and the morning stays where it was.
  await shop.call('staff.correct', { id: last!.id, ...hours, branch_id: shop.branchId });
  expect([await cameTo(shop.branchId), await cameTo(harbour)]).toEqual([['Ben', 'Chi Cashier'], ['Ben']]);
});

test('whoever clocked in on two computers that worked apart came once, and clocks in the next morning', async () => {
  await clock('in');
  const { user } = shop.ctx('cashier');
  // Two more entries for the same arrival, as other computers would have sent them. They are
  // written to the table because the clock itself refuses a second clock-in.
  for (const clock_in of ['2026-03-02T08:40:00.000Z', '2026-03-02T09:05:00.000Z']) {
    insertRow(shop.ctx(), 'time_clock', { user_id: user!.id, clock_in });
  }
  vi.setSystemTime('2026-03-02T17:00:00Z');
  // Counted from the earliest of the three arrivals: 08:40 to 17:00 is 500 minutes. One clock-out
  // has to end them all, or the clock-in of the next morning would be refused.
  expect(await clock('out')).toEqual({ action: 'out', minutes: 500 });
  const march = { from: '2026-03-01', to: '2026-03-31' };
  expect(await shop.call('staff.hours', march)).toMatchObject([{ shifts: 1, minutes: 500 }]);
  vi.setSystemTime('2026-03-03T09:00:00Z');
  expect(await clock('in')).toEqual({ action: 'in' });
});

// The three presses make entries from 20:00 to 04:30, from 04:30 to 20:00, and from 20:00 on
// without an end, since there is no fourth press yet. The middle one is the day between the nights
// and must not be paid. Each night has 510 minutes, so two of them make 1020.
test('a day between two nights is no work, though tills took the end of one and the beginning of the other for its own', async () => {
  const { user } = shop.ctx('cashier');
  const presses = ['02T20:00', '03T04:30', '03T20:00'].map((moment) => `2026-03-${moment}:00.000Z`);
  for (const [index, clock_in] of presses.entries())
    insertRow(shop.ctx(), 'time_clock', { user_id: user!.id, clock_in, clock_out: presses[index + 1] });
  vi.setSystemTime('2026-03-04T04:30:00Z');
  expect(await clock('out')).toEqual({ action: 'out', minutes: 510 });
  const nights = { from: '2026-03-02', to: '2026-03-04' };
  expect(await shop.call('staff.hours', nights)).toMatchObject([{ shifts: 2, minutes: 1020 }]);
});

// Midnight is the last moment at which a day could be counted twice or not at all. The entry must
// be missing on 1 March and have its 480 minutes on 2 March.
test('a shift that a correction begins at midnight is of the day that begins then', async () => {
  await clock('in');
  const [entry] = await shop.call('staff.entries', { from: '2026-03-02', to: '2026-03-02' });
  const times = { clock_in: '2026-03-02T00:00:00', clock_out: '2026-03-02T08:00:00' };
  await shop.call('staff.correct', { id: entry!.id, ...times, note: 'Forgot' });
  const hoursOn = (day: string) => shop.call('staff.hours', { from: day, to: day });
  expect([await hoursOn('2026-03-01'), await hoursOn('2026-03-02')]).toMatchObject([[], [{ minutes: 480 }]]);
});

describe('on two computers that worked apart', () => {
  let business: SyncedShops;
  beforeEach(async () => {
    business = await openSyncedShops(2);
    // Set on one computer only. The `settle` after it carries the time zone to the other, without
    // which the two could put a shift on different days.
    updateSettings(business.shops[0]!.ctx(), { timezone: 'UTC' });
    await business.settle();
  });
  afterEach(() => business.close());

  const FIRST = 0;
  const SECOND = 1;
  // Sets the one clock that all computers share and presses with the cashier's PIN. The answer
  // tells what this till took the press for, given what it had heard by then.
  const punchAt = (computer: number, moment: string) => {
    vi.setSystemTime(moment);
    return business.shops[computer]!.call('staff.punch', { pin: '3333' }, { as: null });
  };

  // Nine hours from 08:00 to 17:00 are 540 minutes in both cases. In the second, the other till
  // takes the 17:00 press for a clock-in, and it has to become the end of the morning's entry once
  // both are known.
  test.each([
    ['clocked in on both, and out on one, has left', ['13:00', '17:00']],
    ['clocked in on one, and meant to clock out on the other, had left by the next morning', ['17:00']],
  ])('whoever %s', async (_, onSecond) => {
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    for (const time of onSecond) await punchAt(SECOND, `2026-03-02T${time}:00Z`);
    await business.settle();
    expect(await punchAt(FIRST, '2026-03-03T08:00:00Z')).toMatchObject({ action: 'in' });
    await business.settle();
    for (const { call } of business.shops) {
      expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-02' })).toMatchObject([
        { minutes: 540 },
      ]);
      // Only the entry of the new morning may be open. One more would mean that a press of the day
      // before was left without an end.
      expect(await call('staff.onClock', {}, { as: null })).toHaveLength(1);
    }
  });

  // Both tills know of the clock-in at 08:00, and nothing after it is shared until the evening. In
  // the first case the second till takes the return at 12:30 for a clock-out, and the leaving at
  // 16:30 for a clock-in. All four cases must still give 08:00 to 12:00 and 12:30 to 16:30, which
  // is twice 240 minutes.
  test.each<[string, ...[computer: number, time: string][]]>([
    ['comes back and leaves on the other', [FIRST, '12:00'], [SECOND, '12:30'], [SECOND, '16:30']],
    ['presses again to be in', [FIRST, '12:00'], [SECOND, '12:30'], [SECOND, '12:31'], [SECOND, '16:30']],
    [
      'comes back on the same, and leaves on the other',
      [FIRST, '12:00'],
      [FIRST, '12:30'],
      [SECOND, '16:30'],
    ],
    [
      'comes back on the other, and leaves on the first',
      [SECOND, '12:00'],
      [FIRST, '12:30'],
      [SECOND, '16:30'],
    ],
  ])('a break that the other had not heard of is not paid: %s', async (_, ...punches) => {
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    await business.settle();
    for (const [computer, time] of punches) await punchAt(computer, `2026-03-02T${time}:00Z`);
    await business.settle();
    expect(await punchAt(FIRST, '2026-03-03T08:00:00Z')).toMatchObject({ action: 'in' });
    await business.settle();
    for (const { call } of business.shops) {
      expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-02' })).toMatchObject([
        { minutes: 480 },
      ]);
    }
  });

  test('whoever works in one branch in the morning and in another after lunch has hours in both', async () => {
    const [first, second] = business.shops as [Shop, Shop];
    await first.call('branches.save', { code: 'MALL', name: 'Mall' });
    await business.settle();
    const mall = (await second.call('branches.list')).find(({ code }) => code === 'MALL')!.id;
    tellComputerBranch(second.ctx(), mall);

    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    await business.settle();
    await punchAt(FIRST, '2026-03-02T12:00:00Z');
    // The second branch hasn't heard of that.
    expect(await punchAt(SECOND, '2026-03-02T13:00:00Z')).toMatchObject({ action: 'out' });
    // The till had just said "out" to somebody who was arriving, so they press again. The two
    // presses, half a minute apart, have to count as one arrival.
    expect(await punchAt(SECOND, '2026-03-02T13:00:30Z')).toMatchObject({ action: 'in' });
    await punchAt(SECOND, '2026-03-02T17:00:00Z');
    await business.settle();
    const day = { from: '2026-03-02', to: '2026-03-02' };
    for (const one of business.shops)
      for (const { id: branchId } of await one.call('branches.list')) {
        const { rows } = await one.call('reports.run', { key: 'attendance', params: { ...day, branchId } });
        // The morning of 08:00 to 12:00 belongs to the first branch and the afternoon of 13:00 to
        // 17:00 to the second. Neither may get the whole day.
        expect(rows).toMatchObject([{ hours: 4 }]);
      }
  });

  // The person was away for only four minutes, from 12:00 to 12:04. The hours are 240 until noon
  // and 266 from 12:04 to 16:30, together 506. The first till still has them as out at noon, so
  // its press at 16:30 reads "in", and the cases differ in what they do about that.
  test.each<[string, ...[computer: number, time: string][]]>([
    ['still reads in the evening that they are in', [FIRST, '16:30:00']],
    ['presses again to be out', [FIRST, '16:30:00'], [FIRST, '16:30:20']],
    ['leaves on the other', [SECOND, '16:30:00']],
  ])(
    'whoever comes back on the other after a moment was there until the evening, and %s',
    async (_, ...left) => {
      await punchAt(FIRST, '2026-03-02T08:00:00Z');
      await business.settle();
      await punchAt(FIRST, '2026-03-02T12:00:00Z');
      expect(await punchAt(SECOND, '2026-03-02T12:04:00Z')).toMatchObject({ action: 'out' });
      for (const [computer, time] of left) await punchAt(computer, `2026-03-02T${time}Z`);
      // Moves to the next morning before the records are shared, so that an evening press left
      // open would show among those on the clock.
      vi.setSystemTime('2026-03-03T08:00:00Z');
      await business.settle();
      for (const { call } of business.shops) {
        expect(await call('staff.onClock', {}, { as: null })).toEqual([]);
        expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-02' })).toMatchObject([
          { minutes: 506 },
        ]);
      }
    },
  );

  // No record is shared before the evening. The first till knows nothing of the press at 12:00,
  // takes 12:30 for the leaving and 16:30 for an arrival. If it hears of the break in time, the
  // next morning is a clock-in at once. Otherwise it says "out", and the person presses again ten
  // seconds later. Either way the night must not be paid, and the day has 2 x 240 minutes.
  test.each([
    ['in the evening', 'in'],
    ['the next morning', 'out'],
  ])('nobody worked through the night because a till tells of a break only %s', async (when, morning) => {
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    await punchAt(SECOND, '2026-03-02T12:00:00Z');
    await punchAt(FIRST, '2026-03-02T12:30:00Z');
    expect(await punchAt(FIRST, '2026-03-02T16:30:00Z')).toMatchObject({ action: 'in' });
    if (when === 'in the evening') await business.settle();
    expect(await punchAt(FIRST, '2026-03-03T08:00:00Z')).toMatchObject({ action: morning });
    if (morning === 'out') await punchAt(FIRST, '2026-03-03T08:00:10Z');
    await business.settle();
    for (const { call } of business.shops) {
      expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-02' })).toMatchObject([
        { minutes: 480 },
      ]);
      // Matched only to the minute, since the morning may have one press at 08:00:00 or a second
      // at 08:00:10.
      expect(await call('staff.onClock', {}, { as: null })).toMatchObject([
        { clock_in: expect.stringContaining('2026-03-03T08:00') },
      ]);
    }
  });

  // The records are shared once at noon, and then the second till misses the return at 12:30. It
  // therefore takes 16:30 for an arrival as well. Two arrivals in a row have to become a beginning
  // and an end: 12:30 to 16:30, after 08:00 to 12:00.
  test('an evening that both tills took for a clock-in, one after the other, has an end', async () => {
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    await punchAt(SECOND, '2026-03-02T12:00:00Z');
    await business.settle();
    await punchAt(FIRST, '2026-03-02T12:30:00Z');
    expect(await punchAt(SECOND, '2026-03-02T16:30:00Z')).toMatchObject({ action: 'in' });
    await business.settle();
    for (const { call } of business.shops) {
      expect(await call('staff.onClock', {}, { as: null })).toEqual([]);
      expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-02' })).toMatchObject([
        { shifts: 2, minutes: 480 },
      ]);
    }
  });

  // The same four presses can be read in two ways: a stay from 08:00 to 16:30, which is 510
  // minutes, or one with a break of half an hour, which is 480. The shorter one counts for now,
  // and the payroll asks about that day.
  test('whoever clocked in and out elsewhere while they were in is asked about before they are paid', async () => {
    const [first] = business.shops;
    await first!.call('workforce.saveProfile', { user_id: first!.ctx('cashier').user!.id });
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    await punchAt(SECOND, '2026-03-02T12:00:00Z');
    await punchAt(SECOND, '2026-03-02T12:30:00Z');
    await punchAt(FIRST, '2026-03-02T16:30:00Z');
    await business.settle();
    const day = { from: '2026-03-02', to: '2026-03-02' };
    const asked = async () => (await first!.call('payroll.warnings', day)).doubtful_hours;
    expect(await first!.call('staff.hours', day)).toMatchObject([{ minutes: 480 }]);
    expect(await asked()).toEqual([{ full_name: 'Chi Cashier', day: '2026-03-02' }]);
    // The last in the list is the earliest entry, as they come newest first.
    const { id, clock_in, clock_out } = (await first!.call('staff.entries', day)).at(-1)!;
    const correct = (times: object) =>
      first!.call('staff.correct', { id, clock_in, clock_out, note: 'Asked her', ...times });
    // Saving the entry with its times unchanged is an answer too: the hours stay at 480 and the
    // question goes away.
    await correct({});
    expect(await first!.call('staff.hours', day)).toMatchObject([{ minutes: 480 }]);
    expect(await asked()).toEqual([]);
    // The other answer, that there was no break. The entry now covers the later one, and the time
    // they share isn't added twice.
    await correct({ clock_out: '2026-03-02T16:30:00Z' });
    expect(await first!.call('staff.hours', day)).toMatchObject([{ minutes: 510 }]);
    expect(await asked()).toEqual([]);
  });

  // The other till took the leaving for an arrival, and the manager, who sees only the open entry,
  // ends it a quarter of an hour earlier. So 08:00 to 16:15, or 20:00 to 04:15 by night, is 495
  // minutes. The corrected end stands, and the press that came after it may neither add time nor
  // stay open. `action` is what the other till says at the next arrival: "in" if it has heard of
  // the correction, "out" if not.
  test.each<[string, Clocked['action'], string, string]>([
    ['by day, and hears of it first', 'in', '08:00', '2026-03-02T16:30:00Z'],
    ['by day, and hears of it later', 'out', '08:00', '2026-03-02T16:30:00Z'],
    ['by night, and hears of it later', 'out', '20:00', '2026-03-03T04:30:00Z'],
  ])(
    'hours that the manager has completed end what the other till began instead, %s',
    async (_, action, begins, left) => {
      const [first] = business.shops;
      await punchAt(FIRST, `2026-03-02T${begins}:00Z`);
      expect(await punchAt(SECOND, left)).toMatchObject({ action: 'in' });
      vi.setSystemTime('2026-03-03T07:00:00Z');
      const day = { from: '2026-03-02', to: '2026-03-02' };
      const [{ id, clock_in }] = (await first!.call('staff.entries', day)) as [TimeEntry];
      const clock_out = new Date(Date.parse(left) - 15 * 60_000).toISOString();
      await first!.call('staff.correct', { id, clock_in, clock_out, note: 'Asked her' });
      if (action === 'in') await business.settle();
      expect(await punchAt(SECOND, `2026-03-03T${begins}:00Z`)).toMatchObject({ action });
      await business.settle();
      for (const { call } of business.shops) {
        // The period takes in the next day too, so hours wrongly counted through the night or on
        // that morning would show. The new entry is still open and adds nothing.
        expect(await call('staff.hours', { ...day, to: '2026-03-03' })).toMatchObject([{ minutes: 495 }]);
        expect(await call('staff.onClock', {}, { as: null })).toMatchObject([
          { clock_in: `2026-03-03T${begins}:00.000Z` },
        ]);
      }
    },
  );

  // In each row the person worked until 12:00 and again from 13:00, and the tills divide the
  // presses differently. One half is corrected, and the other has to be found from the presses
  // alone. `corrected` counts the first till's entries from the earliest, before anything is
  // shared.
  test.each<[corrected: number, hours: [string, string], presses: [computer: number, time: string][]]>([
    [
      0,
      ['08:00', '12:00'],
      [
        [SECOND, '12:00'],
        [SECOND, '13:00'],
        [SECOND, '17:00'],
      ],
    ],
    [
      0,
      ['07:45', '12:00'],
      [
        [FIRST, '12:00'],
        [FIRST, '13:00'],
        [SECOND, '17:00'],
      ],
    ],
    [
      1,
      ['13:00', '16:45'],
      [
        [SECOND, '12:00'],
        [FIRST, '13:00'],
        [FIRST, '17:00'],
      ],
    ],
    ...[
      ['08:00', '12:00'],
      ['13:00', '16:45'],
    ].map((hours): [number, [string, string], [number, string][]] => [
      0,
      hours as [string, string],
      [
        [SECOND, '12:00'],
        [SECOND, '13:00'],
        [FIRST, '17:00'],
      ],
    ]),
  ])(
    'the rest of a day counts although somebody has corrected a part of it (entry %i to %j)',
    async (corrected, [from, to], presses) => {
      const [first] = business.shops;
      await punchAt(FIRST, '2026-03-02T08:00:00Z');
      for (const [computer, time] of presses) await punchAt(computer, `2026-03-02T${time}:00Z`);
      vi.setSystemTime('2026-03-03T07:00:00Z');
      const day = { from: '2026-03-02', to: '2026-03-02' };
      // Reversed because the list is newest first, while `corrected` counts from the beginning of
      // the day.
      const { id } = (await first!.call('staff.entries', day)).reverse()[corrected]!;
      const [clock_in, clock_out] = [`2026-03-02T${from}:00Z`, `2026-03-02T${to}:00Z`];
      await first!.call('staff.correct', { id, clock_in, clock_out, note: 'Asked her' });
      await business.settle();
      expect(await punchAt(FIRST, '2026-03-03T08:00:00Z')).toMatchObject({ action: 'in' });
      await business.settle();
      // The corrected half as it was entered, and 240 for the other. With 07:45 to 12:00 that is
      // 255 + 240 = 495, and with 13:00 to 16:45 it is 225 + 240 = 465.
      const minutes = (Date.parse(clock_out) - Date.parse(clock_in)) / 60_000 + 240;
      for (const { call } of business.shops) {
        expect(await call('staff.hours', day)).toMatchObject([{ shifts: 2, minutes }]);
        expect(await call('staff.onClock', {}, { as: null })).toHaveLength(1);
      }
    },
  );

  // The correction covers 08:00 to 11:57, which is 237 minutes. After it come the presses of
  // 12:00, 14:00 and 16:00, an odd number, so one pair of two hours gives the 120 and one press is
  // left over. That one must not count as being at work, or the next morning would read "out".
  test('the rest of a day counts although its last clock-out was forgotten and its first hours are corrected', async () => {
    const [first] = business.shops;
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    for (const time of ['10:00', '12:00', '14:00', '16:00']) await punchAt(SECOND, `2026-03-02T${time}:00Z`);
    vi.setSystemTime('2026-03-03T07:00:00Z');
    const day = { from: '2026-03-02', to: '2026-03-02' };
    const [{ id, clock_in }] = (await first!.call('staff.entries', day)) as [TimeEntry];
    await first!.call('staff.correct', {
      id,
      clock_in,
      clock_out: '2026-03-02T11:57:00Z',
      note: 'Asked her',
    });
    await business.settle();
    expect(await punchAt(FIRST, '2026-03-03T08:00:00Z')).toMatchObject({ action: 'in' });
    expect(await first!.call('staff.hours', day)).toMatchObject([{ shifts: 2, minutes: 237 + 120 }]);
  });

  // The records are shared after each press, so both tills agree on 08:00 to 12:00 and 13:00 to
  // 17:00. The afternoon is then moved to the day before. Its old presses must not bring it back
  // on 2 March, not even when later presses make the tills look at the days again. Only the
  // morning's 240 minutes remain there.
  test('hours that somebody has moved to another day are not counted where they were pressed', async () => {
    const [first] = business.shops;
    for (const [computer, time] of [
      [FIRST, '08:00'],
      [SECOND, '12:00'],
      [FIRST, '13:00'],
      [SECOND, '17:00'],
    ] as const) {
      await punchAt(computer, `2026-03-02T${time}:00Z`);
      await business.settle();
    }
    const day = { from: '2026-03-02', to: '2026-03-02' };
    const [{ id }] = (await first!.call('staff.entries', day)) as [TimeEntry];
    const times = { clock_in: '2026-03-01T13:00:00Z', clock_out: '2026-03-01T17:00:00Z' };
    await first!.call('staff.correct', { id, ...times, note: 'Wrong day' });
    await business.settle();
    for (const moment of ['03T08:00', '03T17:00', '04T08:00']) {
      await punchAt(SECOND, `2026-03-${moment}:00Z`);
      await business.settle();
    }
    for (const { call } of business.shops)
      expect(await call('staff.hours', day)).toMatchObject([{ shifts: 1, minutes: 240 }]);
  });

  test('a correction stays, although a till that had not heard of it took its clock-in for a second press', async () => {
    await business.join();
    await business.settle();
    // Synchronises just the computers named and goes through them twice, so that the first has
    // another turn after the last has sent its records. The rest hear nothing, which `settle`
    // wouldn't allow.
    const syncOnly = async (...computers: number[]) => {
      for (const computer of [...computers, ...computers])
        expect(await business.shops[computer]!.app.sync.runOnce()).toMatchObject({ last_error: null });
    };
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    await punchAt(SECOND, '2026-03-02T12:00:00Z');
    await punchAt(2, '2026-03-02T12:58:00Z');
    await punchAt(SECOND, '2026-03-02T13:00:00Z');
    // The third computer is left out, so the correction is made without knowing of its press at
    // 12:58.
    await syncOnly(FIRST, SECOND);
    const [first] = business.shops;
    vi.setSystemTime('2026-03-02T18:00:00Z');
    const day = { from: '2026-03-02', to: '2026-03-02' };
    const [{ id, clock_in }] = (await first!.call('staff.entries', day)) as [TimeEntry];
    await first!.call('staff.correct', {
      id,
      clock_in,
      clock_out: '2026-03-02T17:00:00Z',
      note: 'Asked her',
    });
    vi.setSystemTime('2026-03-03T07:00:00Z');
    // Now the third till's 12:58 meets the 13:00 of the second, before either has heard of the
    // correction. Whichever of the two is dropped as a second press, the corrected end of 17:00
    // has to survive.
    await syncOnly(SECOND, 2);
    await business.settle();
    for (const { call } of business.shops)
      expect(await call('staff.hours', day)).toMatchObject([{ minutes: 482 }]);
  });

  // The second till still has the person at work since the day before, so it takes the arrival for
  // a clock-out and the leaving for a clock-in, and they press once more. Read with the
  // correction, these are 540 minutes on the first day and 480 on the second, from 08:00 to 16:00.
  // The night between them counts for nothing.
  test('whoever came to a till that had not heard of yesterday’s correction was there from then on', async () => {
    const [first] = business.shops;
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    await business.settle();
    vi.setSystemTime('2026-03-02T18:00:00Z');
    const day = { from: '2026-03-02', to: '2026-03-02' };
    const [{ id, clock_in }] = (await first!.call('staff.entries', day)) as [TimeEntry];
    await first!.call('staff.correct', { id, clock_in, clock_out: '2026-03-02T17:00:00Z', note: 'Forgot' });
    expect(await punchAt(SECOND, '2026-03-03T08:00:00Z')).toMatchObject({ action: 'out' });
    expect(await punchAt(SECOND, '2026-03-03T16:00:00Z')).toMatchObject({ action: 'in' });
    await punchAt(SECOND, '2026-03-03T16:00:20Z');
    await business.settle();
    for (const { call } of business.shops)
      expect(await call('staff.hours', { ...day, to: '2026-03-03' })).toMatchObject([{ minutes: 1020 }]);
  });

  test('hours that arrive after a correction and overlap it are asked about before they are paid', async () => {
    const [first] = business.shops;
    await first!.call('workforce.saveProfile', { user_id: first!.ctx('cashier').user!.id });
    await punchAt(FIRST, '2026-03-02T08:00:00Z');
    for (const time of ['12:00', '13:00', '17:00']) await punchAt(SECOND, `2026-03-02T${time}:00Z`);
    vi.setSystemTime('2026-03-03T07:00:00Z');
    const day = { from: '2026-03-02', to: '2026-03-02' };
    // Finds the entry by the time at which it begins, so it can change only the end. That is
    // enough for both corrections here.
    const correct = async (clock_in: string, clock_out: string) => {
      const entries = await first!.call('staff.entries', day);
      const { id } = entries.find((entry) => entry.clock_in.startsWith(`2026-03-02T${clock_in}`))!;
      const times = { clock_in: `2026-03-02T${clock_in}:00Z`, clock_out: `2026-03-02T${clock_out}:00Z` };
      await first!.call('staff.correct', { id, ...times, note: 'Eight hours' });
    };
    const asked = async () => (await first!.call('payroll.warnings', day)).doubtful_hours;
    await correct('08:00', '16:00');
    // So far this till knows of one entry with a clear beginning and end, and there is nothing to
    // ask.
    expect(await asked()).toEqual([]);
    await business.settle();
    // The presses of 12:00, 13:00 and 17:00 have now arrived and fall partly within the corrected
    // 08:00 to 16:00. Neither version may silently win, so the day is asked about.
    expect(await asked()).toEqual([{ full_name: 'Chi Cashier', day: '2026-03-02' }]);
    // With the end at 12:00 the entry no longer overlaps the afternoon. The day is then 08:00 to
    // 12:00 and 13:00 to 17:00.
    await correct('08:00', '12:00');
    await business.settle();
    expect(await asked()).toEqual([]);
    expect(await first!.call('staff.hours', day)).toMatchObject([{ minutes: 480 }]);
  });

  // The waiter works 10:00 to 14:00 and 17:00 to 00:30, which is 240 + 450 minutes, and the second
  // half goes past midnight. The other works 05:00 to 13:00 and 13:30 to 21:10, which is 480 +
  // 460. So neither midnight nor the length of a day may be taken as a sign that a clock-out was
  // forgotten.
  test.each<[string, string[], number]>([
    ['a waiter’s, until the restaurant has closed', ['02T10:00', '02T14:00', '02T17:00', '03T00:30'], 690],
    ['two after each other', ['02T05:00', '02T13:00', '02T13:30', '02T21:10'], 940],
  ])('long shifts with a break count on tills that were apart: %s', async (_, [came, ...others], minutes) => {
    await punchAt(FIRST, `2026-03-${came}:00Z`);
    await punchAt(SECOND, `2026-03-${others[0]}:00Z`);
    for (const time of others.slice(1)) {
      await punchAt(FIRST, `2026-03-${time}:00Z`);
      await business.settle();
    }
    expect(await punchAt(FIRST, '2026-03-03T10:00:00Z')).toMatchObject({ action: 'in' });
    await business.settle();
    for (const { call } of business.shops)
      expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-03' })).toMatchObject([
        { minutes },
      ]);
  });

  // The second till takes 06:00 for an arrival. Once shared, it has to end the night that began at
  // 22:00, and the following evening must start a new one. Two nights of 480 minutes make 960.
  test('a night shift ends on a till that had not heard of its beginning', async () => {
    await punchAt(FIRST, '2026-03-02T22:00:00Z');
    await punchAt(SECOND, '2026-03-03T06:00:00Z');
    await business.settle();
    expect(await punchAt(FIRST, '2026-03-03T22:00:00Z')).toMatchObject({ action: 'in' });
    expect(await punchAt(FIRST, '2026-03-04T06:00:00Z')).toMatchObject({ action: 'out' });
    await business.settle();
    for (const { call } of business.shops) {
      expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-04' })).toMatchObject([
        { shifts: 2, minutes: 960 },
      ]);
    }
  });

  // Each till misses some of the other's presses, so several are taken for the opposite. What must
  // come out are four nights from 20:00 to 04:30, of 510 minutes each, the last of which began 15
  // minutes late.
  test('nights of which one till had not heard stay apart', async () => {
    await punchAt(SECOND, '2026-03-02T20:00:00Z');
    await business.settle();
    for (const [computer, moment] of [
      [FIRST, '03T04:30'],
      [FIRST, '03T20:00'],
      [SECOND, '04T04:30'],
      [SECOND, '04T20:00'],
      [SECOND, '05T04:30'],
      [FIRST, '05T20:15'],
      [SECOND, '06T04:30'],
    ] as const)
      await punchAt(computer, `2026-03-${moment}:00Z`);
    await business.settle();
    // Further presses, shared one by one, begin after the period that is checked. They must not
    // change how the earlier nights were paired.
    for (const moment of ['06T20:00', '07T04:30', '07T20:00']) {
      await punchAt(FIRST, `2026-03-${moment}:00Z`);
      await business.settle();
    }
    for (const { call } of business.shops) {
      expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-05' })).toMatchObject([
        { shifts: 4, minutes: 4 * 510 - 15 },
      ]);
    }
  });

  // The till that is pressed in the morning has not heard of the leaving at 16:00, so it first
  // ends yesterday's entry at 08:00. The earlier end has to win, or 24 hours would be paid instead
  // of 8. Run both ways round, so that the result can't depend on which computer knew more.
  test.each([
    [FIRST, SECOND],
    [SECOND, FIRST],
  ])(
    'whoever left on one had left, though the other clocks them out in the morning (%i, %i)',
    async (before, after) => {
      await punchAt(before, '2026-03-02T08:00:00Z');
      await business.settle();
      await punchAt(before, '2026-03-02T16:00:00Z');
      expect(await punchAt(after, '2026-03-03T08:00:00Z')).toMatchObject({ action: 'out' });
      expect(await punchAt(after, '2026-03-03T08:00:10Z')).toMatchObject({ action: 'in' });
      await business.settle();
      for (const { call } of business.shops) {
        expect(await call('staff.hours', { from: '2026-03-02', to: '2026-03-02' })).toMatchObject([
          { minutes: 480 },
        ]);
      }
    },
  );
});

// Together they cover 08:00 to 12:30, which is 270 minutes, where adding the lengths would give
// 240 + 265 = 505. The two people have the same times, so merging across people would show as
// well. A person's own day must agree with the list of hours.
test('time that two entries share counts once, for each person', async () => {
  for (const person of ['cashier', 'manager'] as const) {
    const user_id = shop.ctx(person).user!.id;
    for (const [from, to] of [
      ['08:00', '12:00'],
      ['08:05', '12:30'],
    ]) {
      const times = { clock_in: `2026-03-02T${from}:00.000Z`, clock_out: `2026-03-02T${to}:00.000Z` };
      insertRow(shop.ctx(), 'time_clock', { user_id, ...times });
    }
  }
  const day = '2026-03-02';
  const hours = await shop.call('staff.hours', { from: day, to: day });
  expect(hours.map(({ full_name, minutes }) => [full_name, minutes])).toEqual([
    ['Chi Cashier', 270],
    ['Musa Manager', 270],
  ]);
  expect(await shop.call('staff.myDay', { day }, { as: 'cashier' })).toMatchObject({ minutes_today: 270 });
});

// Lagos is an hour ahead of UTC. A moment stored without a zone is read as UTC, so 23:30 on 1
// March is 00:30 on 2 March there, and all 480 minutes belong to the 2nd.
test('an entry belongs to the day on which it began in the time zone of the business', async () => {
  await shop.call('settings.update', { timezone: 'Africa/Lagos' });
  const ctx = shop.ctx();
  insertRow(ctx, 'time_clock', {
    user_id: ctx.user!.id,
    clock_in: '2026-03-01T23:30:00',
    clock_out: '2026-03-02T07:30:00',
  });
  expect((await shop.call('staff.myDay', { day: '2026-03-01' })).entries).toEqual([]);
  expect(await shop.call('staff.myDay', { day: '2026-03-02' })).toMatchObject({
    entries: [{ clock_in: '2026-03-01T23:30:00Z' }],
    minutes_today: 480,
  });
});

const punch = (pin: string) => shop.call('staff.punch', { pin }, { as: null });
const onClock = async () =>
  (await shop.call('staff.onClock', {}, { as: null })).map(({ full_name }) => full_name);
/**
 * The refusal for a PIN that nobody has. Somebody who is no longer active must get the same one.
 */
const NOBODY = { code: 'invalid_credentials', key: 'errors.staff.pin_does_not_belong_anybody' };

test('a PIN clocks its person in and out without a sign-in, while they are active', async () => {
  expect(await punch('3333')).toEqual({ user: 'Chi Cashier', action: 'in' });
  await expect(punch('9999')).rejects.toMatchObject(NOBODY);
  expect(await onClock()).toEqual(['Chi Cashier']);
  vi.setSystemTime('2026-03-02T10:30:30Z');
  // From 09:00:00 to 10:30:30 is 90.5 minutes, which is rounded to 91.
  expect(await punch('3333')).toEqual({ user: 'Chi Cashier', action: 'out', minutes: 91 });

  // Not awaited yet, because the person is to be made inactive while the punch is under way.
  // `setImmediate` gives it the time to start. It must still be refused and leave nobody on the
  // clock, so whether a person is active has to be settled no earlier than when the entry is
  // written.
  const underWay = punch('3333');
  await new Promise(setImmediate);
  shop.db.exec(`UPDATE users SET is_active = 0 WHERE username = 'cashier'`);
  await expect(underWay).rejects.toMatchObject(NOBODY);
  expect(await onClock()).toEqual([]);
});

test('after five wrong PINs the next one has to wait', async () => {
  for (let guess = 0; guess < 5; guess++) await expect(punch(`900${guess}`)).rejects.toMatchObject(NOBODY);
  // Even the right PIN has to wait now. Two seconds on the faked clock are enough for it to be
  // taken again.
  await expect(punch('3333')).rejects.toMatchObject({ code: 'too_many_attempts' });
  vi.setSystemTime(Date.now() + 2000);
  expect(await punch('3333')).toMatchObject({ action: 'in' });
});

test('a correction needs a reason and real times, and may close or reopen an entry', async () => {
  const day = { from: '2026-03-02', to: '2026-03-02' };
  await clock('in');
  // An entry without an end counts no hours here, although a person's own day does count one.
  expect(await shop.call('staff.hours', day)).toEqual([]);
  const { id } = (await shop.call('staff.entries', day))[0]!;
  const correct = (fields: object) =>
    shop.call('staff.correct', {
      id,
      clock_in: '2026-03-02T22:00:00',
      clock_out: '2026-03-03T05:30:00',
      note: 'Forgot',
      ...fields,
    });
  // In turn: a reason of nothing but a space, no time at all, a day that February doesn't have,
  // and an end equal to the beginning.
  for (const wrong of [
    { note: ' ' },
    { clock_in: ':00' },
    { clock_in: '2026-02-30T09:00:00' },
    { clock_out: '2026-03-02T22:00:00.000Z' },
  ]) {
    await expect(correct(wrong)).rejects.toMatchObject({ code: 'validation' });
  }

  await correct({});
  // 22:00 to 05:30 is 450 minutes, all of them on the day on which the shift began.
  expect(await shop.call('staff.hours', day)).toMatchObject([{ shifts: 1, minutes: 450, hours: 7.5 }]);
  expect(await shop.call('staff.entries', day)).toMatchObject([
    { clock_in: '2026-03-02T22:00:00.000Z', edited_by_name: 'Ada Owner' },
  ]);
  // An end of null opens the entry again, and the person is back on the clock.
  await correct({ clock_out: null });
  expect(await onClock()).toEqual(['Chi Cashier']);
});

// Without an `id` the call adds an entry. An empty note is accepted then, while a correction
// without a reason is refused.
test('a manager adds hours that nobody clocked, which count once if they were', async () => {
  const user_id = shop.ctx('cashier').user!.id;
  const day = { from: '2026-02-27', to: '2026-02-27' };
  const add = (clock_in: string, clock_out: string) =>
    shop.call('staff.correct', {
      user_id,
      clock_in: `2026-02-27T${clock_in}Z`,
      clock_out: `2026-02-27T${clock_out}Z`,
      note: '',
    });
  await add('08:00:00', '12:00:00');
  await add('13:00:00', '17:00:00');
  // The same four hours a second time. They are stored again but count once, so the day stays at 8
  // hours.
  await add('08:00:00', '12:00:00');
  expect(await shop.call('staff.hours', day)).toMatchObject([{ user_id, hours: 8 }]);
  const [entry] = await shop.call('staff.entries', day);
  expect(entry).toMatchObject({ edited_by_name: 'Ada Owner' });
  const manager = shop.ctx('manager').user!.id;
  // The spread passes the entry's `id`, so this changes the newest entry, 13:00 to 17:00, instead
  // of adding one. Its four hours go to the manager. The cashier keeps four, as the morning that
  // was entered twice still counts once.
  await shop.call('staff.correct', { ...entry!, user_id: manager, note: 'It was Musa' });
  expect(await shop.call('staff.hours', day)).toMatchObject([
    { user_id, hours: 4 },
    { user_id: manager, hours: 4 },
  ]);
  expect(await clock('in')).toMatchObject({ action: 'in' });
  await expect(add('12:00:00', '08:00:00')).rejects.toMatchObject({ code: 'validation' });
});

// The entry of 2 March never got an end. The hours added for the next day show that the person had
// left, so it must not count as open any more: not in their own day, nor in the lists of who is at
// work.
test('whoever forgot to clock out and has worked since is out, and can clock in', async () => {
  const user_id = shop.ctx('cashier').user!.id;
  await clock('in');
  const fair = { clock_in: '2026-03-03T08:00:00Z', clock_out: '2026-03-03T16:00:00Z' };
  await shop.call('staff.correct', { user_id, ...fair, note: 'At the fair' });

  vi.setSystemTime('2026-03-04T09:00:00Z');
  const myDay = () => shop.call('staff.myDay', { day: '2026-03-04' }, { as: 'cashier' });
  expect(await myDay()).toEqual({ open: null, entries: [], minutes_today: 0 });
  expect(await onClock()).toEqual([]);
  expect(await shop.call('workforce.workers')).toContainEqual(
    expect.objectContaining({ user_id, clocked_in: null }),
  );
  await clock('in');
  const [forgotten] = await shop.call('staff.entries', { from: '2026-03-02', to: '2026-03-02' });
  // `forgotten` still has no end, and the spread sends it back like that. Correcting its beginning
  // must not make it the open entry again, so the one of today stays open. The clock hasn't moved
  // since that one began, hence 0 minutes.
  await shop.call('staff.correct', { ...forgotten!, clock_in: '2026-03-02T08:30:00Z', note: 'Came earlier' });
  expect(await myDay()).toMatchObject({ open: { clock_in: '2026-03-04T09:00:00.000Z' } });
  expect(await clock('out')).toEqual({ action: 'out', minutes: 0 });
});

test('hours that were added or clocked by mistake can be deleted, and stay so on every computer', async () => {
  const business = await openSyncedShops(2);
  onTestFinished(() => business.close());
  const [first, second] = business.shops;
  const day = { from: '2026-03-02', to: '2026-03-02' };
  const user_id = first!.ctx('cashier').user!.id;
  // Presses on the first computer unless another is given. The parameter hides the `shop` that the
  // other tests share.
  const clockAt = (at: string, shop = first!) => {
    vi.setSystemTime(`2026-03-02T${at}:00Z`);
    return shop.call('staff.punch', { pin: '3333' }, { as: null });
  };
  await clockAt('06:00');
  await clockAt('06:30');
  await clockAt('09:00');
  await clockAt('13:00');
  const added = { clock_in: '2026-03-02T14:00:00Z', clock_out: '2026-03-02T18:00:00Z' };
  await first!.call('staff.correct', { user_id, ...added, note: '' });
  const entries = await first!.call('staff.entries', day);
  // Newest first, these are the added 14:00 to 18:00 and the mistaken 06:00 to 06:30. What is left
  // between them is 09:00 to 13:00.
  for (const { id } of [entries[0]!, entries[2]!]) await first!.call('staff.removeHours', { id });
  await business.settle();
  expect(await clockAt('19:00', second)).toMatchObject({ action: 'in' });
  expect(await clockAt('20:00', second)).toMatchObject({ action: 'out' });
  await business.settle();
  for (const { call } of business.shops) {
    // 240 minutes of the morning and 60 from 19:00 to 20:00 on the other computer. The deleted
    // entries must neither count nor raise a question for the payroll, on either computer.
    expect(await call('staff.hours', day)).toMatchObject([{ shifts: 2, minutes: 300 }]);
    expect((await call('payroll.warnings', day)).doubtful_hours).toEqual([]);
  }
});

test('an entry names the payroll run that has paid its day', async () => {
  const user_id = shop.ctx('cashier').user!.id;
  await shop.call('workforce.saveProfile', { user_id });
  await clock('in');
  const paidBy = async () =>
    (await shop.call('staff.entries', { from: '2026-03-01', to: '2026-03-31' })).map(
      (entry) => entry.paid_by,
    );
  const { run } = await shop.call('payroll.create', { from: '2026-03-02', to: '2026-03-08' });
  // A run that was only created has paid nobody yet. Posting it is what puts its number on the
  // entries of its days.
  expect(await paidBy()).toEqual([null]);
  await shop.call('payroll.post', { id: run.id });
  expect(await paidBy()).toEqual([run.run_no]);
});
