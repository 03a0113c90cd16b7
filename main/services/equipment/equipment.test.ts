/*
 * Tests the equipment service through its channels, against a real shop database with its ledger,
 * expenses and shifts. A new shop with one generator is opened before each test, so tests share no
 * data and may run in any order. After each one the database is checked for consistency, which
 * means that a test can also fail on books that it does not look at itself.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { today } from '../../testing/today.ts';

let shop: Shop;
/**
 * The generator that `beforeEach` registers; the helpers below read it when they are called, not
 * when they are defined.
 */
let asset_id: number;

/**
 * It names no `paid_from`, and the first test shows that the purchase then comes out of account
 * 1010. Tests spread it to register further machines.
 */
const GENERATOR = {
  name: 'Generator',
  asset_type: 'generator',
  cost: 90_000,
  purchase_date: '2026-01-05',
  life_months: 60,
};
/**
 * Gives an ISO text in UTC. An hour has 3,600,000 milliseconds, so 1.5 goes back 90 minutes.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const detail = () => shop.call('equipment.get', { id: asset_id });
const expenses = () => shop.db.prepare('SELECT description, amount FROM expenses ORDER BY id').all();
const reportFault = async () =>
  (await shop.call('equipment.reportFault', { asset_id, fault: 'No power' })).id;

/** Debits less credits. */
function balanceOf(code: string): number {
  // An asset bought for 90,000 reads as 90,000 and the account that paid for it as -90,000.
  const sql =
    'SELECT TOTAL(debit - credit) AS total FROM journal_lines l JOIN accounts a ON a.id = l.account_id WHERE a.code = ?';
  // The query has no GROUP BY, so there is a row even for an account without entries, and its
  // total is 0.
  return shop.db.prepare<{ total: number }>(sql).get(code)!.total;
}

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  const assigned_user_id = shop.ctx('manager').user!.id;
  // The reading of 1,180 hours is the base for the meter tests: a service every 250 hours falls
  // due at 1,430.
  asset_id = (await shop.call('equipment.register', { ...GENERATOR, run_hours: 1180, assigned_user_id })).id;
});
afterEach(() => {
  // Has to come before the close, as it reads the database that the test left behind.
  assertConsistent(shop.db);
  shop.close();
});

test('a new machine is bought in the ledger and handed out; handing it back closes the assignment', async () => {
  expect([balanceOf('1500'), balanceOf('1010')]).toEqual([90_000, -90_000]);
  expect(await shop.call('equipment.list')).toMatchObject([
    { assigned_name: 'Musa Manager', book_value: 90_000, condition: 'good' },
  ]);
  await shop.call('equipment.assign', { asset_id, user_id: null });
  // The assignment is closed with a time and stays in the history; it is not deleted.
  expect(await detail()).toMatchObject({
    asset: { assigned_name: null },
    assignments: [{ note: 'On arrival', returned_at: expect.any(String) }],
  });
});

test('a machine paid in cash leaves the drawer, and one bought on account is owed to its supplier', async () => {
  const iron = { ...GENERATOR, name: 'Iron', cost: 5000, paid_from: '1000' } as const;
  // Cash can only leave a drawer that is open, so the purchase is refused until there is a shift.
  await expect(shop.call('equipment.register', iron)).rejects.toThrow('shift');
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('equipment.register', iron);
  // The float of 10,000 less the 5,000 for the iron.
  expect((await shop.call('cash.currentShift')).report?.expectedCash).toBe(5000);

  const loom = { ...GENERATOR, paid_from: '2000' } as const;
  await expect(shop.call('equipment.register', loom)).rejects.toThrow('Choose the supplier');
  const { id: supplier_id } = await shop.call('suppliers.save', { name: 'Loom & Co' });
  const { id } = await shop.call('equipment.register', { ...loom, supplier_id });
  expect((await shop.call('suppliers.get', { id: supplier_id })).balance).toBe(90_000);
  // The supplier's balance holds the 90,000, so the link cannot be taken away from the machine.
  await expect(shop.call('equipment.update', { id, supplier_id: null })).rejects.toThrow('on account');
});

test('a machine for a person who does not exist is not bought', async () => {
  await expect(
    shop.call('equipment.register', { ...GENERATOR, assigned_user_id: 999 }),
  ).rejects.toMatchObject({ code: 'not_found' });
  // These 90,000 are the generator of `beforeEach`; a second purchase left standing would make it
  // 180,000.
  expect(balanceOf('1500')).toBe(90_000);
});

test('an edit writes only what it sends', async () => {
  await shop.call('equipment.update', { id: asset_id, serial_no: 'G-1', location: 'Yard' });
  // Sends no serial number, so the one from the first edit must survive, while the empty location
  // is cleared to null.
  await shop.call('equipment.update', { id: asset_id, location: '', condition: 'fair' });
  expect((await detail()).asset).toMatchObject({
    name: 'Generator',
    serial_no: 'G-1',
    location: null,
    condition: 'fair',
  });
});

test('the list of due services looks three days ahead, and the machine list does not', async () => {
  const schedule = { asset_id, task: 'Oil', interval_days: 14 };
  // Done 12 days ago and due every 14, it has two days left: near enough for the list of due
  // services, but not yet due on the machine itself.
  await shop.call('equipment.saveSchedule', { ...schedule, last_done_at: hoursAgo(12 * 24) });
  expect(await shop.call('equipment.due')).toMatchObject([{ asset_name: 'Generator', task: 'Oil' }]);
  expect((await detail()).asset.service_due).toBe(0);
  // A text that is not a date is turned away at validation.
  await expect(
    shop.call('equipment.saveSchedule', { ...schedule, last_done_at: 'some time ago' }),
  ).rejects.toMatchObject({ code: 'validation' });
});

test('run hours make a service due, the meter never goes back, and a service starts the count again', async () => {
  const { id } = await shop.call('equipment.saveSchedule', { asset_id, task: 'Filter', interval_hours: 250 });
  // 1,180 + 250 = 1,430, so this reading stops 0.1 hours short of the service.
  await shop.call('equipment.hours', { asset_id, hours: 1429.9 });
  expect((await detail()).maintenance).toMatchObject([{ hours_left: 0.1, due: false }]);
  // Fuel moves the meter as well: its 0.1 hours bring it to exactly 1,430, where the service
  // counts as due.
  await shop.call('equipment.fuel', { asset_id, litres: 2, cost: 300, hours_run: 0.1 });
  expect((await detail()).asset).toMatchObject({ run_hours: 1430, service_due: 1 });
  await expect(shop.call('equipment.hours', { asset_id, hours: 1400 })).rejects.toThrow('already reads 1430');

  // No hours are given, so the count starts again from the current reading and the full 250 are
  // left.
  await shop.call('equipment.logService', { maintenance_id: id });
  expect((await detail()).maintenance).toMatchObject([{ hours_left: 250, due: false }]);
  // The service had no cost and made no expense; the fuel is the only one.
  expect(expenses()).toEqual([{ description: '2 L · Generator', amount: 300 }]);
});

test('a service that two people log is paid once', async () => {
  const { id } = await shop.call('equipment.saveSchedule', { asset_id, task: 'Filter', interval_days: 90 });
  // About 83 days back, still within the interval of 90. Setting it directly makes sure that
  // logging a service changes the date.
  shop.db.prepare('UPDATE asset_maintenance SET last_done_at = ?').run(hoursAgo(2000));
  const { last_done_at } = (await detail()).maintenance[0]!;
  // `last_done_at` tells the service which state the caller saw. The first call moves the date, so
  // the second, sending the old one, is recognised as a repeat and refused before it pays.
  const service = { maintenance_id: id, last_done_at, cost: 700, paid_from: 'bank' } as const;
  await shop.call('equipment.logService', service);
  await expect(shop.call('equipment.logService', service)).rejects.toThrow('Somebody else has logged');
  expect(expenses()).toHaveLength(1);
});

test('a service paid in cash needs an open shift, and leaves nothing behind without one', async () => {
  const { id } = await shop.call('equipment.saveSchedule', { asset_id, task: 'Filter', interval_hours: 250 });
  const service = { maintenance_id: id, hours: 1500, cost: 2000, paid_from: 'cash' } as const;
  await expect(shop.call('equipment.logService', service)).rejects.toThrow('shift');
  // The call would have set the meter to 1,500 and written a log. Both are undone when the payment
  // fails.
  expect(await detail()).toMatchObject({ asset: { run_hours: 1180 }, log: [] });

  await shop.call('cash.openShift', { opening_float: 5000 });
  await shop.call('equipment.logService', service);
  expect(shop.db.prepare(`SELECT amount FROM cash_movements WHERE kind = 'expense'`).all()).toEqual([
    { amount: 2000 },
  ]);
  // Only the service shows here: the float of 5,000 makes no entry in this account.
  expect(balanceOf('1000')).toBe(-2000);
});

test('a service is paid from the bank also by a shop that takes only cash at the till', async () => {
  // Leaves cash as the only method at the till. The service names no `paid_from`, and must still
  // be paid from the bank.
  shop.db.exec(`UPDATE payment_methods SET is_active = 0 WHERE kind <> 'cash'`);
  const { id } = await shop.call('equipment.saveSchedule', { asset_id, task: 'Filter', interval_hours: 250 });
  // Read beforehand, because the purchase of the generator has already been taken from this
  // account.
  const bank = balanceOf('1010');
  await shop.call('equipment.logService', { maintenance_id: id, hours: 1500, cost: 2000 });
  expect(balanceOf('1010')).toBe(bank - 2000);
});

test('a repair is paid once, when it is closed', async () => {
  const id = await reportFault();
  // While a repair is open, another report for the same machine is refused with the number of the
  // first.
  await expect(reportFault()).rejects.toThrow('ARP-00001');
  // Moved back by an hour and a half, so that closing the repair has a downtime of 1.5 hours to
  // record.
  updateRow(shop.ctx(), 'asset_repairs', id, { reported_at: hoursAgo(1.5) });
  await shop.call('equipment.updateRepair', { id, status: 'in_repair', cost: 4500, vendor: 'Volt Ltd' });
  // The cost is noted on the repair, but no money moves while the work is going on.
  expect(expenses()).toEqual([]);

  await shop.call('equipment.updateRepair', { id, status: 'fixed' });
  // Without this refusal the 4,500 would be paid a second time.
  await expect(shop.call('equipment.updateRepair', { id, status: 'fixed' })).rejects.toThrow('is closed');
  expect(expenses()).toEqual([{ description: 'ARP-00001 · Generator', amount: 4500 }]);
  expect(await detail()).toMatchObject({
    asset: { condition: 'good', open_repair: null },
    repairs: [{ downtime_hours: 1.5, vendor: 'Volt Ltd' }],
  });
});

test('a machine beyond repair leaves the ledger and the list', async () => {
  await shop.call('equipment.updateRepair', { id: await reportFault(), status: 'written_off' });
  // Writing the machine off takes its whole 90,000 out of the asset account.
  expect(balanceOf('1500')).toBe(0);
  expect(await shop.call('equipment.list')).toEqual([]);
  expect((await detail()).asset.condition).toBe('written_off');
});

test.each(['fixed', 'written_off'] as const)(
  'a stolen machine is written off once, and stays lost when its repair is closed as %s',
  async (status) => {
    // The repair is opened before the theft, so that it is still there to be closed once the
    // machine has gone.
    const id = await reportFault();
    await shop.call('equipment.incident', { asset_id, kind: 'stolen' });
    await shop.call('equipment.incident', { asset_id, kind: 'lost' });
    await shop.call('equipment.updateRepair', { id, status });
    // Two incidents and the closed repair each concern the same asset; a second disposal would
    // push the account below zero.
    expect(balanceOf('1500')).toBe(0);
    // Neither outcome of the repair may replace the condition that the loss has set.
    expect((await detail()).asset).toMatchObject({ condition: 'lost', status: 'disposed' });
    expect(await shop.call('equipment.incidents')).toMatchObject([
      { kind: 'lost' },
      { kind: 'stolen', user_name: 'Ada Owner' },
    ]);
  },
);

test('running costs add up fuel, services and repairs, and count the downtime of an open repair', async () => {
  // Costs nothing to run and has no downtime, so it must be missing from the report. The match
  // below fails on a second row.
  await shop.call('equipment.register', { ...GENERATOR, name: 'Idle' });
  const { id } = await shop.call('equipment.saveSchedule', { asset_id, task: 'Oil', interval_days: 30 });
  await shop.call('equipment.logService', { maintenance_id: id, cost: 700 });
  await shop.call('equipment.fuel', { asset_id, litres: 10, cost: 1000, hours_run: 3 });
  // Names no generator, so it is an expense of the shop but of no machine in the report.
  await shop.call('equipment.fuel', { litres: 5, cost: 500 });
  // Still open, with 50 noted but not paid: the report counts the cost and the two hours so far.
  updateRow(shop.ctx(), 'asset_repairs', await reportFault(), { reported_at: hoursAgo(2), cost: 50 });
  // The total is 50 + 700 + 1,000 = 1,750, and 1,000 of fuel over 3 hours rounds to 333 an hour.
  expect(await shop.call('equipment.costs', { from: '2020-01-01', to: today() })).toMatchObject([
    {
      name: 'Generator',
      repairs: 50,
      downtime_hours: 2,
      services: 700,
      fuel: 1000,
      fuel_per_hour: 333,
      total: 1750,
    },
  ]);
});

test('a cost follows its expense when that is corrected or deleted', async () => {
  await shop.call('equipment.fuel', { asset_id, litres: 10, cost: 1000 });
  const { id: maintenance_id } = await shop.call('equipment.saveSchedule', {
    asset_id,
    task: 'Oil',
    interval_days: 30,
  });
  await shop.call('equipment.logService', { maintenance_id, cost: 700 });
  // In the order of payment: the fuel came first, then the service.
  const [fuel, service] = shop.db.prepare<Tables['expenses']>('SELECT * FROM expenses ORDER BY id').all();
  const { id, category_id, expense_date } = fuel!;
  // The correction is made to the expense alone. The report and the machine's page must show 100
  // without the fuel log being edited.
  await shop.call('expenses.save', { id, category_id: category_id!, expense_date, amount: 100 });
  await shop.call('expenses.delete', { id: service!.id });
  expect(await shop.call('equipment.costs', { from: '2020-01-01', to: today() })).toMatchObject([
    { fuel: 100, services: 0, total: 100 },
  ]);
  // Deleting the expense brings the cost of the service to 0, but the log entry stays: the work
  // was still done.
  expect(await detail()).toMatchObject({ fuel: [{ cost: 100 }], log: [{ cost: 0 }] });
});

test('what a machine costs is the expense of the branch that it is said to be for, whoever pays', async () => {
  const branches = await shop.call('branches.save', { code: 'MALL', name: 'Mall' });
  const branch_id = branches.find(({ code }) => code === 'MALL')!.id;
  const { id: maintenance_id } = await shop.call('equipment.saveSchedule', {
    asset_id,
    task: 'Oil',
    interval_days: 30,
  });
  await shop.call('equipment.logService', { maintenance_id, cost: 700, branch_id });
  await shop.call('equipment.fuel', { asset_id, litres: 10, cost: 1000, branch_id });
  await shop.call('equipment.updateRepair', {
    id: await reportFault(),
    status: 'fixed',
    cost: 50,
    branch_id,
  });
  // Gives no branch, so the expense falls to the shop's own one.
  await shop.call('equipment.fuel', { litres: 5, cost: 500 });
  const spent = shop.db.prepare('SELECT branch_id, amount FROM expenses ORDER BY id').all();
  // The order of the ids is the order of the calls above: service, fuel, repair, then the fuel
  // without a branch.
  expect(spent).toEqual([
    { branch_id, amount: 700 },
    { branch_id, amount: 1000 },
    { branch_id, amount: 50 },
    { branch_id: shop.branchId, amount: 500 },
  ]);
});
