import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addRole } from '../../testing/staff.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { runReport } from '../reports/runReport.ts';
import { currentShift } from './drawer.ts';

type Drawer = ChannelInput<'sales.refund'>['drawer'];
type Said = Pick<ChannelInput<'expenses.save'>, 'moved_by_hand' | 'explains_shortage'>;

let shop: Shop;
let till: Till;

beforeEach(() => {
  shop = openShop({ type: 'phone_repair', modules: ['accounting', 'layby', 'hr_payroll'] });
  till = tillOf(shop);
});
afterEach(() => shop.close());

const as = 'manager' as const;

/** Each answers what the manager, who has no shift, does at the till of the cashier, and by how much that changes its cash. */
const ACTS = {
  async 'a return'() {
    const sold = await till.sell([till.line(await till.product())], [till.pay('cash', 1000)], {
      as: 'cashier',
    });
    const items = [{ sale_item_id: sold.items[0]!.id, quantity: 1 }];
    const request = {
      sale_id: sold.sale.id,
      items,
      reason: 'Not wanted',
      authorized_by: till.personId(as),
    };
    return [
      -1000,
      (drawer: Drawer, said: Said = {}) => shop.call('sales.refund', { ...request, drawer, ...said }, { as }),
    ] as const;
  },
  async 'a payment on account'() {
    const customer_id = await till.customer();
    await till.sell([till.line(await till.product())], [till.pay('credit', 1000)], { customer_id });
    const payment = { customer_id, amount: 400, payment_method_id: till.methodId('cash') };
    return [
      400,
      (drawer: Drawer, said: Said = {}) =>
        shop.call('payments.record', { ...payment, drawer, ...said }, { as }),
    ] as const;
  },
  async 'a lay-by that is called off'() {
    const lines = [till.line(await till.product())];
    const money = { total: 1000, deposit: 300, payment_method_id: till.methodId('cash') };
    const { id } = await shop.call('layby.create', { lines, customer_id: await till.customer(), ...money });
    const request = { id, reason: 'Not wanted' };
    return [-300, (drawer: Drawer) => shop.call('layby.cancel', { ...request, drawer }, { as })] as const;
  },
  async 'a repair that is called off'() {
    const job = {
      customer_id: await till.customer(),
      device_type: 'Phone',
      complaint: 'Broken',
      deposit: 500,
    };
    const { id } = await shop.call(
      'repair.create',
      { ...job, deposit_method_id: till.methodId('cash') },
      { as: 'owner' },
    );
    const request = { id, status: 'cancelled', refund: true } as const;
    return [-500, (drawer: Drawer) => shop.call('repair.setStatus', { ...request, drawer }, { as })] as const;
  },
  async 'an advance to somebody'() {
    const advance = { user_id: till.personId('cashier'), kind: 'advance', amount: 300 } as const;
    return [
      -300,
      (drawer: Drawer, said: Said = {}) =>
        shop.call('workforce.addAdjustment', { ...advance, drawer, ...said }, { as }),
    ] as const;
  },
  async 'an advance that comes back'() {
    const advance = { user_id: till.personId('cashier'), kind: 'advance', amount: 300 } as const;
    const { id } = await shop.call('workforce.addAdjustment', { ...advance, paid_from: 'bank' });
    const repayment = { id, amount: 100, paid_into: 'cash' } as const;
    return [
      100,
      (drawer: Drawer, said: Said = {}) =>
        shop.call('workforce.recordRepayment', { ...repayment, drawer, ...said }, { as }),
    ] as const;
  },
  async 'an expense'() {
    const [category] = await shop.call('expenses.categories');
    const expense = { category_id: category!.id, amount: 250, expense_date: today(), from_drawer: true };
    return [
      -250,
      (drawer: Drawer, said: Said = {}) =>
        shop.call('expenses.save', { ...expense, drawer, ...said }, { as }),
    ] as const;
  },
  async 'fuel for a generator'() {
    const fuel = { litres: 10, cost: 900, paid_from: 'cash' } as const;
    return [
      -900,
      (drawer: Drawer, said: Said = {}) => shop.call('equipment.fuel', { ...fuel, drawer, ...said }, { as }),
    ] as const;
  },
  async 'a machine'() {
    const machine = { name: 'Press', asset_type: 'industrial_machine', cost: 800, life_months: 60 };
    const bought = { ...machine, purchase_date: today(), paid_from: '1000' } as const;
    return [
      -800,
      (drawer: Drawer, said: Said = {}) =>
        shop.call('equipment.register', { ...bought, drawer, ...said }, { as }),
    ] as const;
  },
  async 'a payment to a supplier'() {
    const { id: supplier_id } = await shop.call('suppliers.save', { name: 'Mill' });
    const payment = { supplier_id, amount: 600, from_drawer: true, payment_method_id: till.methodId('cash') };
    return [
      -600,
      (drawer: Drawer, said: Said = {}) =>
        shop.call('suppliers.pay', { ...payment, drawer, ...said }, { as }),
    ] as const;
  },
  async 'a payroll'() {
    const user_id = till.personId('cashier');
    await shop.call('hr.saveEmployee', { user_id, start_date: '2025-01-01', monthly_salary: 700 });
    const { run } = await shop.call('payroll.create', { from: '2025-01-01', to: '2025-01-31' });
    const wages = { id: run.id, paid_from: 'cash' } as const;
    return [
      -700,
      (drawer: Drawer, said: Said = {}) => shop.call('payroll.post', { ...wages, drawer, ...said }, { as }),
    ] as const;
  },
};

test.each(Object.entries(ACTS))(
  '%s by somebody without a shift moves the cash of the drawer that they name',
  async (_, prepare) => {
    await till.openShifts(['owner', 'cashier']);
    const [change, act] = await prepare();
    const before = (await till.expectedCash('cashier'))!;
    const { shift } = await shop.call('cash.currentShift', undefined, { as: 'cashier' });
    await expect(act('ask')).rejects.toMatchObject({
      code: 'which_drawer',
      details: { drawers: [{ id: shift!.id, cashier_name: 'Chi Cashier' }, { cashier_name: 'Ada Owner' }] },
    });
    await act(shift!.id);
    expect(await till.expectedCash('cashier')).toBe(before + change);
    const { report } = await shop.call('cash.currentShift', undefined, { as: 'cashier' });
    expect(report!.movements.at(-1)!.moved_by).toBe('Musa Manager');
    assertConsistent(shop.db);
  },
);

test.each<[string, number, (explains: boolean | 'ask') => Promise<unknown>, object]>([
  [
    'cash that had left for the bank',
    7000,
    (explains_shortage) => shop.call('finance.bank', { amount: 3000, explains_shortage }),
    { 1000: -3000, 1010: 3000, 1100: 3000, 3000: -3000 },
  ],
  [
    'cash that had gone into the safe',
    7000,
    (explains_shortage) =>
      shop.call('cash.movement', { kind: 'cash_out', amount: 3000, reason: 'Safe', explains_shortage }),
    { 1100: 3000, 3000: -3000 },
  ],
  [
    'a debt that had been paid in cash',
    13_000,
    (explains_shortage) => {
      const customer_id = till.value(`SELECT id FROM customers WHERE account_balance > 0`);
      const payment_method_id = till.methodId('cash');
      return shop.call('payments.record', {
        customer_id,
        amount: 3000,
        payment_method_id,
        explains_shortage,
      });
    },
    { 1000: 3000, 3000: -3000 },
  ],
])('%s and is entered after the count corrects that count', async (_, actual_cash, enter, ledger) => {
  await till.customer({ owed_before: 3000 });
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash });
  await expect(enter('ask')).rejects.toMatchObject({
    code: 'cash_missing',
    details: { drawers: [{ missing: 3000 }] },
  });
  await enter(true);
  expect(till.ledger()).toEqual(ledger);
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({
    expected_cash: actual_cash,
    difference: 0,
  });
  assertConsistent(shop.db);
});

test('somebody is asked only about drawers that they see and that were opened here, whichever was counted last', async () => {
  await addRole(shop, 'keeper', ['cash.shift', 'cash.movement', 'cash.override_difference']);
  const count = async (actual_cash: number) => {
    await shop.call('cash.openShift', { opening_float: 10_000 });
    return (await shop.call('cash.closeShift', { actual_cash })).shift.id;
  };
  const moved = { kind: 'cash_out', amount: 1000, reason: 'Safe' } as const;
  const own = await count(9000);
  const elsewhere = await count(6000);
  shop.db.prepare(`UPDATE cash_shifts SET device_id = 'another' WHERE id = ?`).run(elsewhere);
  const keeper = { as: 'keeper' as ShopPerson };
  await shop.call('cash.openShift', { opening_float: 5000 }, keeper);
  const report = await shop.call('cash.movement', { ...moved, explains_shortage: true }, keeper);
  expect(report).toMatchObject({ expectedCash: 4000, shift: { status: 'open' } });
  const corrected = await shop.call('cash.movement', { ...moved, explains_shortage: true });
  expect(corrected.shift).toMatchObject({ id: own, difference: 0 });
});

test('a count of last week that was some cents off besides is corrected too, and of several the one that people choose', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash: 7010 });
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash: 4000 });
  const lastWeek = `${addDays(today(), -7)}T12:00:00.000Z`;
  shop.db.prepare('UPDATE cash_shifts SET opened_at = ?, closed_at = ?').run(lastWeek, lastWeek);
  const banked = { amount: 3000, explains_shortage: 'ask' } as const;
  await expect(shop.call('finance.bank', banked)).rejects.toMatchObject({
    details: {
      drawers: [
        { id: 1, missing: 2990 },
        { id: 2, missing: 6000 },
      ],
    },
  });
  await shop.call('finance.bank', { ...banked, explains_shortage: true });
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ difference: -6000 }, { difference: 10 }]);
  await shop.call('finance.bank', { ...banked, explains_shortage: 2 });
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ difference: -3000 }, { difference: 10 }]);
});

test('what moves in an open drawer brings up no count that it doesn’t explain', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash: 5000 });
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash: 9690 });
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const milk = { kind: 'cash_out', reason: 'Milk', explains_shortage: 'ask' } as const;
  expect(await shop.call('cash.movement', { ...milk, amount: 400 })).toMatchObject({ expectedCash: 9600 });
  await expect(shop.call('cash.movement', { ...milk, amount: 310 })).rejects.toMatchObject({
    code: 'cash_missing',
  });
  // No later count would find this one.
  await expect(shop.call('finance.bank', { amount: 400, explains_shortage: 'ask' })).rejects.toMatchObject({
    code: 'cash_missing',
  });
});

test('cash that is entered late moved on the day of the count that lacked it, and reached the bank no earlier', async () => {
  const yesterday = addDays(today(), -1);
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash: 7000 });
  const noon = `${yesterday}T12:00:00.000Z`;
  shop.db.prepare('UPDATE cash_shifts SET opened_at = ?, closed_at = ?').run(noon, noon);
  const banked = { amount: 3000, explains_shortage: 'ask' } as const;
  await shop.call('finance.bank', { ...banked, amount: 10, date: addDays(yesterday, -1) });
  await expect(shop.call('finance.bank', banked)).rejects.toMatchObject({ code: 'cash_missing' });
  await shop.call('finance.bank', { ...banked, explains_shortage: true });
  const moved = runReport(shop.ctx(), 'cash_movement', { from: yesterday, to: yesterday });
  expect(moved.rows).toMatchObject([{ cash_out: 3000 }, { cash_in: 10_000 }]);
});

test('cash that was taken out for the bank is no reason why its drawer was short besides', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.movement', { kind: 'cash_out', amount: 3000, reason: 'Bank deposit' });
  await shop.call('cash.closeShift', { actual_cash: 5000 });
  await shop.call('finance.bank', { amount: 3000, explains_shortage: 'ask' });
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({ difference: -2000 });
});

test('a banking that is taken back leaves the drawer short again that had paid it', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await shop.call('cash.closeShift', { actual_cash: 7000 });
  const { entry_id: takes_back } = await shop.call('finance.bank', { amount: 2900, explains_shortage: true });
  const takeBack = (amount: number) =>
    shop.call('accounting.postManual', {
      memo: 'Taken back',
      lines: [
        { account: '1000', debit: amount },
        { account: '1010', credit: amount },
      ],
      takes_back,
    });
  await takeBack(2000);
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ difference: -2100 }]);
  await takeBack(900);
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ difference: -3000 }]);
  expect(till.ledger()).toEqual({ 1000: -3000, 6100: 3000 });
  assertConsistent(shop.db);
});

test('an advance and wages that were forgotten may be why their drawer was counted short', async () => {
  const user_id = till.personId('cashier');
  await shop.call('hr.saveEmployee', { user_id, start_date: '2025-01-01', monthly_salary: 700 });
  const { run } = await shop.call('payroll.create', { from: '2025-01-01', to: '2025-01-31' });
  await shop.call('cash.openShift', { opening_float: 5000 }, { as: 'cashier' });
  await shop.call('cash.closeShift', { actual_cash: 4000 }, { as: 'cashier' });

  const wages = { id: run.id, paid_from: 'cash' } as const;
  const asked = shop.call('payroll.post', { ...wages, explains_shortage: 'ask' });
  await expect(asked).rejects.toMatchObject({
    code: 'cash_missing',
    details: { amount: 700, drawers: [{ missing: 1000 }] },
  });
  await shop.call('payroll.post', { ...wages, explains_shortage: true });
  const advance = { user_id, kind: 'advance', amount: 300, explains_shortage: true } as const;
  await shop.call('workforce.addAdjustment', advance);
  const { rows } = await shop.call('cash.shifts');
  expect(rows).toMatchObject([{ expected_cash: 4000, difference: 0 }]);
  assertConsistent(shop.db);
});

test('wages that were why a drawer was short are paid once, also where another computer posts that payroll too', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll', 'accounting'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    const user_id = tillOf(first).personId('cashier');
    await first.call('hr.saveEmployee', { user_id, start_date: '2025-01-01', monthly_salary: 700 });
    const { run } = await first.call('payroll.create', { from: '2025-01-01', to: '2025-01-31' });
    await business.settle();
    await second.call('cash.openShift', { opening_float: 5000 });
    await second.call('cash.closeShift', { actual_cash: 4300 });
    const [runThere] = await second.call('payroll.runs');
    await second.call('payroll.post', { id: runThere!.id, paid_from: 'cash', explains_shortage: true });
    await first.call('payroll.post', { id: run.id });
    await business.settle();
    for (const one of business.shops)
      expect(tillOf(one).ledger()).toEqual({ 5300: 700, 1010: -700, 6100: 700, 1000: -700 });
  } finally {
    await business.close();
  }
});

/** Somebody takes this cash out or puts it in by hand at first, such as a cashier who may not enter it. */
const BY_HAND = {
  ...ACTS,
  async 'a void'() {
    const sold = await till.sell([till.line(await till.product())], [till.pay('cash', 1000)], {
      as: 'cashier',
    });
    const request = { id: sold.sale.id, reason: 'Brought back', authorized_by: till.personId(as) };
    return [
      -1000,
      (drawer: Drawer, said: Said = {}) => shop.call('sales.void', { ...request, drawer, ...said }, { as }),
    ] as const;
  },
};

const MOVED_BY_HAND: (keyof typeof BY_HAND)[] = [
  ...(['a return', 'a void', 'a payment on account', 'an advance to somebody'] as const),
  ...(['an advance that comes back', 'an expense', 'fuel for a generator'] as const),
  ...(['a machine', 'a payment to a supplier', 'a payroll'] as const),
];
test.each([...MOVED_BY_HAND.map((what) => [what, 0] as const), ['an expense', 800] as const])(
  '%s whose cash was moved by hand, less change of %i, moves it in no other drawer too',
  async (what, back) => {
    await till.openShifts(['owner', as]);
    await shop.call('cash.openShift', { opening_float: 10_000 }, { as: 'cashier' });
    const [change, act] = await BY_HAND[what]();
    const kind = change > 0 ? 'cash_in' : 'cash_out';
    const byHand = { kind, amount: Math.abs(change) + back, reason: 'For the office' } as const;
    await shop.call('cash.movement', byHand, { as: 'cashier' });
    if (back) {
      const put = { kind: 'cash_in', amount: back, reason: 'Change' } as const;
      await shop.call('cash.movement', put, { as: 'cashier' });
    }
    const actual_cash = (await till.expectedCash('cashier'))!;
    await shop.call('cash.closeShift', { actual_cash }, { as: 'cashier' });
    const before = till.ledger()['1000'] ?? 0;
    await expect(act('ask', { moved_by_hand: 'ask' })).rejects.toMatchObject({
      code: 'moved_by_hand',
      details: { amount: byHand.amount, back, name: 'Chi Cashier', reason: 'For the office' },
    });
    await act('ask', { moved_by_hand: true });
    expect(await till.expectedCash(as)).toBe(0);
    expect((till.ledger()['1000'] ?? 0) - before).toBe(change);
    assertConsistent(shop.db);
  },
);

test('several equal amounts that were taken out by hand are asked about together, first those that nobody has entered', async () => {
  const [category] = await shop.call('expenses.categories');
  const fare = { category_id: category!.id, amount: 500, expense_date: today(), from_drawer: true };
  await shop.call('cash.openShift', { opening_float: 1000 }, { as: 'cashier' });
  for (const reason of ['Monday', 'Tuesday'])
    await shop.call('cash.movement', { kind: 'cash_out', amount: 500, reason }, { as: 'cashier' });
  for (const [reason, other] of [
    ['Tuesday', 'Monday'],
    ['Monday', 'Tuesday'],
    ['Tuesday', 'Monday'],
  ]) {
    await expect(shop.call('expenses.save', { ...fare, moved_by_hand: 'ask' })).rejects.toMatchObject({
      details: { reason, others: [{ reason: other }] },
    });
    await shop.call('expenses.save', { ...fare, moved_by_hand: true });
  }
});

test('a float that was topped up by as much as a customer pays was not that payment', async () => {
  await till.openShifts(['cashier', 'manager']);
  const customer_id = await till.customer({ owed_before: 1000 });
  const top_up = {
    kind: 'cash_in',
    amount: 1000,
    reason: english('pos.register.reason.float_top_up'),
  } as const;
  await shop.call('cash.movement', top_up, { as: 'manager' });
  const payment = { customer_id, amount: 1000, payment_method_id: till.methodId('cash') };
  await shop.call('payments.record', { ...payment, moved_by_hand: 'ask' });
});

test('whoever takes a payment had put in only change by hand', async () => {
  const customer_id = await till.customer({ owed_before: 1000 });
  await shop.call('cash.openShift', { opening_float: 0 });
  await shop.call('cash.movement', { kind: 'cash_in', amount: 400, reason: 'Change' });
  await shop.call('cash.closeShift', { actual_cash: 400 });
  await shop.call('cash.openShift', { opening_float: 400 });
  const payment = { customer_id, amount: 400, payment_method_id: till.methodId('cash') };
  await shop.call('payments.record', { ...payment, moved_by_hand: 'ask' });
  expect(await till.expectedCash()).toBe(800);
  // Nor is what is left of a colleague's change a payment.
  await shop.call('cash.openShift', { opening_float: 0 }, { as: 'cashier' });
  for (const [kind, amount] of [
    ['cash_in', 500],
    ['cash_out', 200],
  ] as const)
    await shop.call('cash.movement', { kind, amount, reason: 'Change' }, { as: 'cashier' });
  await shop.call('payments.record', { ...payment, amount: 300, moved_by_hand: 'ask' });
});

test('nobody is asked whether cash that went to the safe had paid a customer back', async () => {
  await shop.call('cash.openShift', { opening_float: 5000 });
  const sold = await till.sell([till.line(await till.product(), 2)], [till.pay('cash', 2000)]);
  const out = { kind: 'cash_out', amount: 1000 } as const;
  await shop.call('cash.movement', { ...out, reason: 'To the safe' });
  await till.refund(sold, [1], { moved_by_hand: 'ask' });
  await shop.call('cash.movement', { ...out, reason: 'Petty cash' });
  await expect(till.refund(sold, [1], { moved_by_hand: 'ask' })).rejects.toMatchObject({
    code: 'moved_by_hand',
  });
});

test('what was taken out by hand is no reason why its drawer was short, unless it was the owner’s or other cash', async () => {
  const [category] = await shop.call('expenses.categories');
  const milk = {
    category_id: category!.id,
    amount: 3000,
    expense_date: today(),
    explains_shortage: 'ask',
  } as const;
  const taken = { kind: 'cash_out', amount: 3000, reason: 'Taken' } as const;
  const count = async (is_owners: boolean) => {
    await shop.call('cash.openShift', { opening_float: 10_000 });
    await shop.call('cash.movement', { ...taken, is_owners });
    await shop.call('cash.closeShift', { actual_cash: 4500 });
  };
  const asked = (moved_by_hand: Said['moved_by_hand']) =>
    expect(shop.call('expenses.save', { ...milk, moved_by_hand })).rejects;
  await count(true);
  await asked('ask').toMatchObject({ code: 'cash_missing' });
  await count(false);
  await asked('ask').toMatchObject({ code: 'moved_by_hand' });
  await asked(false).toMatchObject({ code: 'cash_missing' });
  await shop.call('expenses.save', { ...milk, moved_by_hand: true });
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ difference: -2500 }, { difference: -2500 }]);
});

test('nobody is asked about a count that was off by no more than drawers usually are', async () => {
  const [category] = await shop.call('expenses.categories');
  await shop.call('cash.openShift', { opening_float: 10_000 }, { as: 'cashier' });
  await shop.call('cash.closeShift', { actual_cash: 9750 }, { as: 'cashier' });
  const expense = { category_id: category!.id, expense_date: today(), explains_shortage: 'ask' } as const;
  await shop.call('expenses.save', { ...expense, amount: 200 });
  await expect(shop.call('expenses.save', { ...expense, amount: 250 })).rejects.toMatchObject({
    code: 'cash_missing',
  });
});

test('what is entered the next morning, before a drawer is open, came out of the one that was short of it and more', async () => {
  const [category] = await shop.call('expenses.categories');
  await shop.call('cash.openShift', { opening_float: 10_000 }, { as: 'cashier' });
  const authorized_by = await till.approval('cash.override_difference');
  await shop.call('cash.closeShift', { actual_cash: 7000, authorized_by }, { as: 'cashier' });
  const noon = `${addDays(today(), -1)}T12:00:00.000Z`;
  shop.db.prepare('UPDATE cash_shifts SET opened_at = ?, closed_at = ?').run(noon, noon);
  const expense = { category_id: category!.id, expense_date: today(), from_drawer: true };
  for (const amount of [1000, 2000]) {
    const late = { ...expense, amount } as const;
    await expect(shop.call('expenses.save', { ...late, explains_shortage: 'ask' })).rejects.toMatchObject({
      code: 'cash_missing',
    });
    await shop.call('expenses.save', { ...late, explains_shortage: true });
  }
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ difference: 0 }]);
  expect(till.ledger()).toEqual({ 1000: -3000, 6212: 3000 });
  assertConsistent(shop.db);
});

test('a customer whom nobody recorded as paid back may be why a drawer was short that was counted after the sale', async () => {
  const sell = async () => till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const sold = await sell();
  await shop.call('cash.closeShift', { actual_cash: 10_000 });
  await shop.call('cash.openShift', { opening_float: 10_000 });
  await till.refund(await sell(), [1], { explains_shortage: 'ask' });
  await expect(till.refund(sold, [1], { explains_shortage: 'ask' })).rejects.toMatchObject({
    code: 'cash_missing',
    details: { drawers: [{ missing: 1000 }] },
  });
  await till.refund(sold, [1], { explains_shortage: true });
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ status: 'open' }, { difference: 0 }]);
  expect(await till.expectedCash()).toBe(10_000);
  expect(till.ledger()['1000'] ?? 0).toBe(0);
  assertConsistent(shop.db);
});

test('whoever relieves a colleague sells from the same drawer, which is counted once', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 }, { as: 'cashier' });
  const now = await shop.call('cash.currentShift');
  const colleague = 'colleague' in now && now.colleague;
  expect(colleague).toMatchObject({ cashier_name: 'Chi Cashier' });
  await shop.call('cash.joinShift', { id: (colleague as { id: number }).id });
  const product = await till.product();
  for (const who of ['owner', 'cashier'] as const)
    await till.sell([till.line(product)], [till.pay('cash', 1000)], { as: who });
  expect(currentShift({ ...shop.ctx(), deviceId: 'another till' })).toBeNull();
  await shop.call('cash.openShift', { opening_float: 0 });
  await shop.call('cash.closeShift', { actual_cash: 0 });
  expect(await shop.call('cash.currentShift')).toMatchObject({ shift: null, colleague });
  const { shift } = await shop.call('cash.closeShift', { actual_cash: 12_000 }, { as: 'cashier' });
  expect(shift.difference).toBe(0);
  expect(await shop.call('cash.currentShift')).toEqual({ shift: null, report: null, colleague: null });
  assertConsistent(shop.db);
});
