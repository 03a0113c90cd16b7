/*
 * Runs acts that move cash through the shop's channels and checks that the amount lands in one
 * drawer, whether that is open, was counted already, or had the cash moved by hand before. The
 * setup gives each test a fresh shop and till, and a call without `as` acts as the owner. A test
 * opens or counts shifts, sends the act with `drawer`, `explains_shortage` or `moved_by_hand`,
 * then compares the expected cash, the count's difference and the ledger. The order in which
 * shifts open matters, because lists of drawers come newest first.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addRole, personWithRole } from '../../testing/staff.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { runReport } from '../reports/runReport.ts';
import { currentShift } from './drawer.ts';

/**
 * A shift's id, 'none' for cash that touches no drawer, or 'ask', by which somebody without a
 * shift is refused with the list of open drawers. Undefined leaves it to the person's own drawer.
 */
type Drawer = ChannelInput<'sales.refund'>['drawer'];
/**
 * Two ways to say that the cash has moved already: `moved_by_hand` is the id of a drawer movement
 * that stands for it, `explains_shortage` the id of a counted shift that lacked it.
 */
type Said = Pick<ChannelInput<'expenses.save'>, 'moved_by_hand' | 'explains_shortage'>;

/**
 * Replaced before each test, so the functions in the tables below must read them when they run and
 * not when the table is built.
 */
let shop: Shop;
let till: Till;

beforeEach(() => {
  // The acts below call lay-by, payroll and accounting channels, so these modules are switched on.
  shop = openShop({ type: 'phone_repair', modules: ['accounting', 'layby', 'hr_payroll'] });
  till = tillOf(shop);
});
afterEach(() => shop.close());

const as = 'manager' as const;

/** Each answers what the manager, who has no shift, does at the till of the cashier, and by how much that changes its cash. */
const ACTS = {
  // The cashier makes the sale, so its 1000 goes into the cashier's drawer before the test
  // measures it. Only the refund then counts as the change.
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
    // The sign is seen from the drawer: below 0 is cash that leaves it. `said` defaults to
    // nothing, so the same function serves the tests that name a drawer and those that point to
    // cash moved earlier.
    return [
      -1000,
      (drawer: Drawer, said: Said = {}) => shop.call('sales.refund', { ...request, drawer, ...said }, { as }),
    ] as const;
  },
  async 'a payment on account'() {
    const customer_id = await till.customer();
    // Sold on credit, so the sale itself moves no cash and the 400 paid later is the whole change.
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
    // The deposit of 300 was paid in cash, and calling off the lay-by gives it back. This function
    // takes no `said`, which is why the lay-by is left out of MOVED_BY_HAND.
    return [-300, (drawer: Drawer) => shop.call('layby.cancel', { ...request, drawer }, { as })] as const;
  },
  async 'a repair that is called off'() {
    const job = {
      customer_id: await till.customer(),
      device_type: 'Phone',
      complaint: 'Broken',
      deposit: 500,
    };
    // The owner takes the deposit. In the test that uses this act the owner has a shift too, so
    // the cashier's drawer stays out of it until the refund of 500.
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
    // The advance is paid from the bank, so no drawer changes until 100 of it comes back in cash.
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
    // The employee has to exist with a salary before the payroll is created. A full month at 700
    // makes the wages that leave the drawer.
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
    // The manager is left without a shift on purpose: with one, `ask` would quietly take the
    // manager's own drawer instead of refusing.
    await till.openShifts(['owner', 'cashier']);
    const [change, act] = await prepare();
    // Measured after the preparation, since a sale made there may have put cash into this drawer
    // already.
    const before = (await till.expectedCash('cashier'))!;
    const { shift } = await shop.call('cash.currentShift', undefined, { as: 'cashier' });
    // The cashier opened last and so comes first in the list. The refusal must also leave nothing
    // behind, because the same request is sent again below and has to change the cash by one
    // amount, not two.
    await expect(act('ask')).rejects.toMatchObject({
      code: 'which_drawer',
      details: { drawers: [{ id: shift!.id, cashier_name: 'Chi Cashier' }, { cashier_name: 'Ada Owner' }] },
    });
    await act(shift!.id);
    expect(await till.expectedCash('cashier')).toBe(before + change);
    const { report } = await shop.call('cash.currentShift', undefined, { as: 'cashier' });
    // A movement keeps the person who was signed in, not the one whose shift it is, so the cashier
    // can see who took the cash.
    expect(report!.movements.at(-1)!.moved_by).toBe('Musa Manager');
    assertConsistent(shop.db);
  },
);

/** Opens a drawer with 100.00 and counts it, and returns its shift. */
async function count(actual_cash: number, who: ShopPerson = 'owner') {
  // The difference is `actual_cash` less the float of 10,000: 7000 leaves the shift 3000 short,
  // and 13,000 leaves it 3000 over. A cashier needs somebody's approval for it, while the others
  // pass null.
  await shop.call('cash.openShift', { opening_float: 10_000 }, { as: who });
  const authorized_by = who === 'cashier' ? await till.approval('cash.override_difference') : null;
  return (await shop.call('cash.closeShift', { actual_cash, authorized_by }, { as: who })).shift.id;
}

/** Moves the shifts that were opened so far to noon of an earlier day. */
function datedBack(days: number): string {
  const day = addDays(today(), -days);
  // There is no WHERE, and `closed_at` is set as well, so call this after the count it is meant
  // for and before opening shifts that should stay on today. The movements keep their own times.
  shop.db.prepare('UPDATE cash_shifts SET opened_at = ?1, closed_at = ?1').run(`${day}T12:00:00.000Z`);
  return day;
}

// Each row gives the cash that was counted, the entry that is made afterwards and the ledger that
// must remain. Taking out 3000 after a count of 7000 lowers the expected cash from 10,000 to 7000,
// so the difference goes from -3000 to 0 and the ledger holds no shortage.
test.each<[string, number, (explains_shortage: number) => Promise<unknown>, object]>([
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
      // The row has only the shift's id to work with, so it finds the customer by the debt that
      // the test body gives them first.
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
  // This debt is there for the first two rows as well, hence their 1100 and 3000 lines. In the
  // third row the payment of 3000 settles it, and an account that comes to 0 is left out of the
  // ledger.
  await till.customer({ owed_before: 3000 });
  await enter(await count(actual_cash));
  expect(till.ledger()).toEqual(ledger);
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({
    expected_cash: actual_cash,
    difference: 0,
  });
  assertConsistent(shop.db);
});

// Two mistakes of 1000 cancel out: the cash from the customer is not expected, and the payout is
// not recorded. The count of 10,000 therefore shows no difference at first.
test('a forgotten payout that a sale on the wrong tender had hidden counts once', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const sold = [till.line(await till.product())];
  // The customer paid in cash, and the milk left the drawer.
  await till.sell(sold, [till.pay('card', 1000)]);
  const { shift } = await shop.call('cash.closeShift', { actual_cash: 10_000 });
  expect(shift.difference).toBe(0);
  const [category] = await shop.call('expenses.categories');
  const milk = { category_id: category!.id, amount: 1000, expense_date: today() };
  // A shift with no shortage takes a late payout too. The expected cash falls to 9000 against
  // 10,000 counted, so the drawer is now 1000 over, which uncovers the sale on the wrong tender.
  await shop.call('expenses.save', { ...milk, explains_shortage: shift.id });
  expect((await shop.call('cash.shifts')).rows).toMatchObject([{ expected_cash: 9000, difference: 1000 }]);
  expect(till.ledger()).toMatchObject({ 6100: -1000, 6212: 1000 });
  // The payout and the surplus offset each other on account 1000. The fallback is needed because
  // an account that comes to 0 is absent.
  expect(till.ledger()['1000'] ?? 0).toBe(0);
  assertConsistent(shop.db);
});

test('an accountant, who has no drawer, enters and takes back what a counted one had paid', async () => {
  const accountant = { as: (await personWithRole(shop, 'accountant')) as ShopPerson };
  // Counted 800 short, which the supplier payment below explains exactly.
  const explains_shortage = await count(9200);
  const offered = await shop.call('cash.places', { came_in: false }, accountant);
  expect(offered).toMatchObject([{ kind: 'counted', id: explains_shortage, difference: -800 }]);
  const { id: supplier_id } = await shop.call('suppliers.save', { name: 'Dairy' });
  const cash = { payment_method_id: till.methodId('cash'), explains_shortage };
  await shop.call('suppliers.pay', { supplier_id, amount: 800, ...cash }, accountant);
  // The shortage has left the ledger, and the 800 stands against the supplier instead.
  expect(till.ledger()).toEqual({ 1000: -800, 2000: 800 });
  const paymentId = till.value('SELECT id FROM supplier_payments');
  await shop.call('suppliers.voidPayment', { id: paymentId }, accountant);
  // Voiding gives the debt back, but the counted drawer still held only 9200. So 1000 stays at
  // -800, and the 800 becomes a shortage again.
  expect(till.ledger()).toEqual({ 1000: -800, 6100: 800 });
  assertConsistent(shop.db);
});

test('somebody without a drawer pays a supplier with what a colleague had taken out of theirs', async () => {
  const officer = { as: (await personWithRole(shop, 'inventory_officer')) as ShopPerson };
  const elsewhere = await count(9200);
  // With another device's id the shift no longer counts as opened here, so it is offered as
  // `elsewhere`.
  shop.db.prepare(`UPDATE cash_shifts SET device_id = 'another' WHERE id = ?`).run(elsewhere);
  await till.openShifts(['cashier']);
  await shop.call('cash.movement', { kind: 'cash_out', amount: 600, reason: 'Mill' }, { as: 'cashier' });
  const offered = await shop.call('cash.places', { came_in: false }, officer);
  // What a count was off by is for those who see the shifts.
  expect(offered).toMatchObject([
    { kind: 'drawer' },
    { kind: 'by_hand', reason: 'Mill' },
    { kind: 'elsewhere', difference: null },
  ]);
  const { id: supplier_id } = await shop.call('suppliers.save', { name: 'Mill' });
  const cash = { payment_method_id: till.methodId('cash'), moved_by_hand: offered[1]!.id };
  // Points to the 600 that the cashier took out under "Mill", so no second movement is written.
  // The cashier's drawer ends at -600 and not at -1200.
  await shop.call('suppliers.pay', { supplier_id, amount: 600, ...cash }, officer);
  expect(await till.expectedCash('cashier')).toBe(-600);
  assertConsistent(shop.db);
});

test('people choose among the drawers that they see', async () => {
  // The role may settle differences but lacks `cash.shift.any`, so the test can tell the right to
  // correct a count from the right to use other people's drawers.
  await addRole(shop, 'keeper', ['cash.shift', 'cash.movement', 'cash.override_difference']);
  const keeper = 'keeper' as ShopPerson;
  // The order is essential: `datedBack` moves whatever shifts exist, so the oldest count is made
  // and dated first, and the later ones stay on today.
  const old = await count(9000);
  const longAgo = datedBack(20);
  const owners = await count(7000);
  const elsewhere = await count(6000);
  shop.db.prepare(`UPDATE cash_shifts SET device_id = 'another' WHERE id = ?`).run(elsewhere);
  const keepers = await count(10_000, keeper);
  await till.openShifts(['cashier', keeper]);
  // An open drawer is shown by its cashier's name, because `openShifts` is not asked for ids here.
  // Places of another kind are shown by the shift's id.
  const offered = async (who: ShopPerson, day: string | null = today()) =>
    (await shop.call('cash.places', { came_in: false, day }, { as: who })).map(
      ({ kind, id, cashier_name }) => `${kind} ${kind === 'drawer' ? cashier_name : id}`,
    );
  // The keeper's shift was opened after the cashier's, so it stands first.
  const open = ['drawer Sam keeper', 'drawer Chi Cashier'];
  expect(await offered('owner')).toEqual([
    ...open,
    `counted ${keepers}`,
    `counted ${owners}`,
    `elsewhere ${elsewhere}`,
  ]);
  const monthBefore = addDays(longAgo, -30);
  // A count of 20 days ago is missing from today's list. It appears when the expense is dated on
  // that day, 30 days before it, or not at all.
  for (const day of [longAgo, monthBefore, null])
    expect(await offered('owner', day)).toContain(`counted ${old}`);
  // The drawer of that day comes before those of this week.
  expect(await offered('owner', longAgo)).toEqual([
    ...open,
    `counted ${old}`,
    `counted ${keepers}`,
    `counted ${owners}`,
    `elsewhere ${elsewhere}`,
  ]);
  // Somebody with a drawer of their own and no right to the others sees their own open drawer and
  // their own counts.
  expect(await offered(keeper)).toEqual(['drawer Sam keeper', `counted ${keepers}`]);
  expect(await offered('cashier')).toEqual(['drawer Chi Cashier']);

  const safe = { kind: 'cash_out', amount: 1000, reason: 'Safe' } as const;
  // Leaving a drawer out of the list is not enough: whoever sends its id anyway is refused as
  // well.
  for (const [who, explains_shortage] of [
    [keeper, owners],
    ['cashier', owners],
  ] as const)
    await expect(shop.call('cash.movement', { ...safe, explains_shortage }, { as: who })).rejects.toThrow();
  const corrected = await shop.call('cash.movement', { ...safe, explains_shortage: owners });
  // The count of 7000 was 3000 short and 1000 of that is now explained. The -2000 also shows that
  // the two refused attempts changed nothing.
  expect(corrected.shift).toMatchObject({ id: owners, difference: -2000 });
});

test('a drawer that was counted meanwhile, or is a colleague’s, pays nothing', async () => {
  const [category] = await shop.call('expenses.categories');
  const milk = { category_id: category!.id, amount: 300, expense_date: today(), from_drawer: true };
  await till.openShifts(['owner', 'cashier']);
  const { shift: owners } = await shop.call('cash.currentShift');
  const { shift: cashiers } = await shop.call('cash.currentShift', undefined, { as: 'cashier' });
  await addRole(shop, 'buyer', ['cash.shift', 'expense.create']);
  const buyer = { as: 'buyer' as ShopPerson };
  await shop.call('cash.openShift', { opening_float: 500 }, buyer);
  const refusal = { key: 'errors.cash.place_changed' };
  // The buyer has an open drawer, so `usableDrawers` holds just that one, and the cashier's id is
  // not found in it although the shift is open.
  await expect(shop.call('expenses.save', { ...milk, drawer: cashiers!.id }, buyer)).rejects.toMatchObject(
    refusal,
  );
  // Whoever may close any shift can pay out of another drawer than their own.
  await shop.call('expenses.save', { ...milk, drawer: cashiers!.id });
  // The owner names the cashier's drawer while having one too, so the owner's must stay at its
  // float and the 300 must leave the other.
  expect([await till.expectedCash(), await till.expectedCash('cashier')]).toEqual([
    owners!.opening_float,
    cashiers!.opening_float - 300,
  ]);
  await shop.call('cash.closeShift', { actual_cash: 0, shift_id: cashiers!.id });
  // The owner could use this drawer a moment ago. Closing it takes it out of the open ones, so an
  // id chosen before the count is refused.
  await expect(shop.call('expenses.save', { ...milk, drawer: cashiers!.id })).rejects.toMatchObject(refusal);
});

test('what a customer pays a cashier goes into the drawer that the cashier counts', async () => {
  const customer_id = await till.customer({ owed_before: 1000 });
  await addRole(shop, 'collector', ['cash.shift', 'customer.credit']);
  const collector = { as: 'collector' as ShopPerson };
  await shop.call('cash.openShift', { opening_float: 0 }, collector);
  const payment = { customer_id, amount: 400, payment_method_id: till.methodId('cash') };
  // The collector has a drawer and no right to the others, so `none` is not accepted as an answer.
  // It is then looked up like a shift's id, matches none and ends in this refusal.
  await expect(shop.call('payments.record', { ...payment, drawer: 'none' }, collector)).rejects.toMatchObject(
    { key: 'errors.cash.place_changed' },
  );
  // The owner has no shift here and may say that the cash went into no drawer.
  await shop.call('payments.record', { ...payment, drawer: 'none' });
});

test('cash that is entered late moved on the day of the count that lacked it', async () => {
  const explains_shortage = await count(7000);
  const yesterday = datedBack(1);
  await shop.call('finance.bank', { amount: 3000, explains_shortage });
  // The banking is entered today, but the shift belongs to yesterday, so yesterday's report must
  // hold the 3000. The float of 10,000 stands beside it as cash in.
  const moved = runReport(shop.ctx(), 'cash_movement', { from: yesterday, to: yesterday });
  expect(moved.rows).toMatchObject([{ cash_out: 3000 }, { cash_in: 10_000 }]);
});

test('cash that leaves an open drawer for the bank is missing in no count, and goes back into it', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const { shift } = await shop.call('cash.currentShift');
  // The entry's id is kept, because the manual entry below names it in `takes_back`. That link is
  // how the drawer learns to take its 3000 back.
  const { entry_id: takes_back } = await shop.call('finance.bank', { amount: 3000, drawer: shift!.id });
  expect([await till.expectedCash(), till.ledger()]).toEqual([7000, { 1000: -3000, 1010: 3000 }]);
  const lines = [
    { account: '1000', debit: 3000 },
    { account: '1010', credit: 3000 },
  ];
  await shop.call('accounting.postManual', { memo: 'Taken back', lines, takes_back });
  expect([await till.expectedCash(), till.ledger()]).toEqual([10_000, {}]);
  // The owner has an open drawer but may leave it out, so it stays at 10,000.
  await shop.call('finance.bank', { amount: 3000, drawer: 'none' });
  expect(await till.expectedCash()).toBe(10_000);
});

test('what was taken out of the till for the bank leaves its drawer once', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  // The reason is the register's own text for a bank deposit, and `to_bank` asks for cash that was
  // taken out for that purpose.
  const reason = english('pos.register.reason.bank_deposit');
  await shop.call('cash.movement', { kind: 'cash_out', amount: 3000, reason });
  const offered = await shop.call('cash.places', { came_in: false, to_bank: true });
  const moved_by_hand = offered.find(({ kind }) => kind === 'by_hand')!.id;
  await shop.call('finance.bank', { amount: 3000, moved_by_hand });
  // The drawer gave 3000 once, by hand. A second movement for the banking would leave 4000.
  expect([await till.expectedCash(), till.ledger()]).toEqual([7000, { 1000: -3000, 1010: 3000 }]);
});

test('a banking that is taken back leaves the drawer short again that had paid it', async () => {
  const explains_shortage = await count(7000);
  // Banking 2900 explains all but 100 of the shortage of 3000.
  const { entry_id: takes_back } = await shop.call('finance.bank', { amount: 2900, explains_shortage });
  // One banking can be taken back in parts, and each part names the same entry. After 2000 the
  // difference goes from -100 to -2100, and after 900 more to -3000.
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
  // Short by 1000, which is the wages of 700 and the advance of 300 together. Either alone would
  // leave a difference.
  const explains_shortage = await count(9000, 'cashier');
  await shop.call('payroll.post', { id: run.id, paid_from: 'cash', explains_shortage });
  const advance = { user_id, kind: 'advance', amount: 300, explains_shortage } as const;
  await shop.call('workforce.addAdjustment', advance);
  const { rows } = await shop.call('cash.shifts');
  expect(rows).toMatchObject([{ expected_cash: 9000, difference: 0 }]);
  assertConsistent(shop.db);
});

// Both computers post the same payroll before they hear of each other: the second from a drawer
// that was counted 700 short, the first without naming cash.
test('wages that were why a drawer was short are paid once, also where another computer posts that payroll too', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll', 'accounting'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    const user_id = tillOf(first).personId('cashier');
    await first.call('hr.saveEmployee', { user_id, start_date: '2025-01-01', monthly_salary: 700 });
    const { run } = await first.call('payroll.create', { from: '2025-01-01', to: '2025-01-31' });
    await business.settle();
    await second.call('cash.openShift', { opening_float: 5000 });
    const { shift } = await second.call('cash.closeShift', { actual_cash: 4300 });
    // Looked up on the second computer, so the test does not assume that the payroll has the same
    // id on both.
    const [runThere] = await second.call('payroll.runs');
    await second.call('payroll.post', { id: runThere!.id, paid_from: 'cash', explains_shortage: shift.id });
    await first.call('payroll.post', { id: run.id });
    await business.settle();
    for (const one of business.shops)
      expect(tillOf(one).ledger()).toEqual({ 5300: 700, 1010: -700, 6100: 700, 1000: -700 });
  } finally {
    // The setup closes only `shop`, so these shops are closed here, also when an expectation
    // fails.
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

/**
 * Names the acts whose functions take `said`. The lists are `as const` so that each name keeps its
 * literal type and a misspelt one does not compile.
 */
const MOVED_BY_HAND: (keyof typeof BY_HAND)[] = [
  ...(['a return', 'a void', 'a payment on account', 'an advance to somebody'] as const),
  ...(['an advance that comes back', 'an expense', 'fuel for a generator'] as const),
  ...(['a payment to a supplier', 'a payroll'] as const),
];
test.each(MOVED_BY_HAND)('%s whose cash was moved by hand moves it in no other drawer too', async (what) => {
  // The manager has a drawer this time. Without `moved_by_hand` the act would use it, which is the
  // double movement that the test rules out.
  await till.openShifts(['owner', as]);
  // Opened before the act is prepared, since a return and a void begin with a sale by the cashier.
  await shop.call('cash.openShift', { opening_float: 10_000 }, { as: 'cashier' });
  const [change, act] = await BY_HAND[what]();
  const came_in = change > 0;
  const kind = came_in ? 'cash_in' : 'cash_out';
  const byHand = { kind, amount: Math.abs(change), reason: 'For the office' } as const;
  // One unit too little for the act, such as 999 against a return of 1000. It gives the test a
  // movement that must be refused for not covering the amount.
  const less = { ...byHand, amount: byHand.amount - 1 };
  await shop.call('cash.movement', less, { as: 'cashier' });
  await shop.call('cash.movement', byHand, { as: 'cashier' });
  const actual_cash = (await till.expectedCash('cashier'))!;
  await shop.call('cash.closeShift', { actual_cash }, { as: 'cashier' });
  // Read after the cashier's drawer is closed, so the comparison below sees what the act itself
  // adds to account 1000.
  const before = till.ledger()['1000'] ?? 0;
  const offered = await shop.call('cash.places', { came_in }, { as });
  const [moved, other] = offered.filter((place) => place.kind === 'by_hand');
  expect(moved).toMatchObject({ amount: byHand.amount, reason: 'For the office', is_entered: false });
  await expect(act(undefined, { moved_by_hand: other!.id })).rejects.toMatchObject({
    key: 'errors.cash.place_changed',
  });
  await act(undefined, { moved_by_hand: moved!.id });
  // The manager's drawer began at 0 and must still be there, while the ledger moves once by the
  // full change.
  expect(await till.expectedCash(as)).toBe(0);
  expect((till.ledger()['1000'] ?? 0) - before).toBe(change);
  assertConsistent(shop.db);
});

test('cash that went to the safe or was the owner’s has paid for nothing, and one sum may have paid for several things', async () => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const out = { kind: 'cash_out', amount: 500 } as const;
  await shop.call('cash.movement', { ...out, reason: english('pos.register.reason.safe_drop') });
  await shop.call('cash.movement', { ...out, reason: 'Lunch', is_owners: true });
  await shop.call('cash.movement', { ...out, reason: 'Market' });
  // Whoever takes payments themselves puts in only change by hand.
  await shop.call('cash.movement', { kind: 'cash_in', amount: 500, reason: 'Change' });
  const byHand = async (came_in: boolean, day?: string) =>
    (await shop.call('cash.places', { came_in, day })).filter((place) => place.kind === 'by_hand');
  const [market, ...others] = await byHand(false);
  // Of three payouts of 500 only "Market" can have paid for something, and the change that was put
  // in is not offered as a customer's payment.
  expect([market, others, await byHand(true)]).toMatchObject([{ reason: 'Market' }, [], []]);
  const [category] = await shop.call('expenses.categories');
  let id = 0;
  // 200 and 300 use up the 500 of one movement. `id` keeps the second expense, and deleting it
  // frees 300, so the movement is no longer fully entered.
  for (const amount of [200, 300]) {
    const expense = { category_id: category!.id, amount, expense_date: today() };
    const saved = await shop.call('expenses.save', { ...expense, moved_by_hand: market!.id });
    id = saved.rows[0]!.id;
  }
  expect(await byHand(false)).toMatchObject([{ is_entered: true }]);
  await shop.call('expenses.delete', { id });
  expect(await byHand(false)).toMatchObject([{ is_entered: false }]);
  // 10,000 less three payouts of 500 and plus 500 of change. The two expenses took nothing more
  // out.
  expect(await till.expectedCash()).toBe(9000);
  // Many enter their receipts once a month.
  const monthAgo = addDays(today(), -30);
  shop.db.prepare('UPDATE cash_movements SET created_at = ?').run(`${monthAgo}T12:00:00.000Z`);
  for (const day of [monthAgo, undefined])
    expect(await byHand(false, day)).toMatchObject([{ reason: 'Market' }]);
  // The movement is a month old now, so an expense dated today is not matched with it, though one
  // dated then, or without a day, is.
  expect(await byHand(false, today())).toEqual([]);
});

test('a customer whom nobody recorded as paid back may be why a drawer was short that was counted after the sale', async () => {
  // This drawer is short by 1000 as well, but it was counted before the sale, so it cannot have
  // paid the refund.
  const before = await count(9000);
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const sold = await till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
  // The float and the sale make 11,000, so a count of 10,000 is short by just what the customer
  // got back.
  const { shift } = await shop.call('cash.closeShift', { actual_cash: 10_000 });
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const since = sold.sale.created_at;
  const offered = await shop.call('cash.places', { came_in: false, since });
  expect(offered).toMatchObject([
    { kind: 'drawer', is_own: true },
    { kind: 'counted', id: shift.id },
  ]);
  await expect(till.refund(sold, [1], { explains_shortage: before })).rejects.toThrow();
  await till.refund(sold, [1], { explains_shortage: shift.id });
  // The newest shift is first and is the open one, so the corrected count is the second row. The
  // open drawer keeps its 10,000 because the refund came out of the earlier one.
  expect((await shop.call('cash.shifts')).rows[1]).toMatchObject({ difference: 0 });
  expect(await till.expectedCash()).toBe(10_000);
  assertConsistent(shop.db);
});

test('whoever relieves a colleague sells from the same drawer, which is counted once', async () => {
  const { id } = await shop.call('cash.openShift', { opening_float: 10_000 }, { as: 'cashier' });
  // Some have a purse of their own.
  await shop.call('cash.openShift', { opening_float: 5000 }, { as: 'manager' });
  // Newest first, so the manager's purse stands before the cashier's drawer that was opened
  // earlier.
  const colleagues = [{ cashier_name: 'Musa Manager' }, { id, cashier_name: 'Chi Cashier' }];
  expect(await shop.call('cash.currentShift')).toMatchObject({ shift: null, colleagues });
  await shop.call('cash.joinShift', { id });
  const product = await till.product();
  for (const who of ['owner', 'cashier'] as const)
    await till.sell([till.line(product)], [till.pay('cash', 1000)], { as: who });
  const kept = { lines: [till.line(product)], customer_id: await till.customer(), total: 1000 };
  // A deposit by card and a gift card paid by bank put no cash into the drawer, yet they must
  // appear in the cashier's report, because the owner sells within that shift.
  await shop.call('layby.create', { ...kept, deposit: 300, payment_method_id: till.methodId('card') });
  await shop.call('giftcards.issue', { amount: 2500, paid: 'bank' });
  // The report of the shift is compared with what the card terminal took.
  expect((await shop.call('cash.currentShift', undefined, { as: 'cashier' })).report).toMatchObject({
    deposits: { count: 1, total: 300 },
    giftCards: [{ amount: 2500, by_bank: 2500 }],
  });
  // Joining holds only at the till where the drawer stands. Elsewhere the owner falls back to a
  // shift of their own, and there is none.
  expect(currentShift({ ...shop.ctx(), deviceId: 'another till' })).toBeNull();
  // Opening an own shift has to end the joining. Otherwise the owner would be back in the
  // cashier's drawer, which is still open, as soon as this one is closed.
  await shop.call('cash.openShift', { opening_float: 0 });
  await shop.call('cash.closeShift', { actual_cash: 0 });
  expect(await shop.call('cash.currentShift')).toMatchObject({ shift: null, colleagues });
  // 10,000 and the two cash sales of 1000, one by each person, make 12,000. Had the owner's sale
  // gone elsewhere, this count would be 1000 over.
  const { shift } = await shop.call('cash.closeShift', { actual_cash: 12_000 }, { as: 'cashier' });
  expect(shift.difference).toBe(0);
  await shop.call('cash.closeShift', { actual_cash: 5000 }, { as: 'manager' });
  expect(await shop.call('cash.currentShift')).toEqual({ shift: null, report: null, colleagues: [] });
  assertConsistent(shop.db);
});
