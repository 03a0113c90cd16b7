/*
 * Checks that cash entered in the office, but paid from or into the till's drawer on the other
 * computer, moves there exactly once, whether the drawer is counted before or after the entry
 * arrives. A test asks for the places that cash may have moved, passes one back with the entry,
 * counts the till, and compares the ledgers of both computers with a snapshot. The pair of
 * computers and the snapshot are shared by the tests, so each leaves the till's shift closed for
 * the next one to open. In the figures, a shortage raises account 6100 and a surplus lowers it.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { updateRow } from '../../db/rows.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import type { Shop } from '../../testing/shop.ts';
import type { Line } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { repairCase } from '../../testing/trades/repair.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { leaveVoidedToCount } from '../purchasing/payments.ts';
import { updateSettings } from '../settings/settings.ts';

/** The till's drawer pays or takes what somebody enters in the office, on a computer without a drawer. */

let apart: TwoComputers;
let counter: Shop;
let office: Shop;
const FLOAT = 100_000;

// Both drawers that the pair starts with are closed here. The office stays without one, and the
// till gets a fresh one before each test.
beforeAll(async () => {
  apart = await openTwoComputers();
  [counter, office] = apart.computers;
  for (const shop of apart.computers) updateSettings(shop.ctx(), { modules: { hr_payroll: true } });
  const [till] = apart.tills;
  // AMOUNT is declared further down, which works because this hook runs once the whole module has
  // been evaluated.
  const goods = await till.product({ selling_price: AMOUNT });
  // Two pieces paid by card, so no drawer is touched. The refund case takes back one piece each
  // time it runs, and it runs twice.
  await till.sell([till.line(goods, 2)], [till.pay('card', 2 * AMOUNT)]);
  await office.call('cash.closeShift', { actual_cash: 0 });
  await counter.call('cash.closeShift', { actual_cash: 0 });
});
afterAll(() => apart.business.close());

let before: Record<string, number>;
beforeEach(async () => {
  await counter.call('cash.openShift', { opening_float: FLOAT });
  await apart.business.settle();
  // Taken after the settle, so that it holds what both computers agree on. The differences in
  // changed() are measured from here, also across several shifts within one test.
  before = apart.tills[0].ledger();
});

/** What the accounts of cash, the bank, and what is over and short have changed by, which both computers must say alike. */
async function changed() {
  // The query itself doesn't matter. It is the sync before it that is wanted, so that both ledgers
  // have each other's entries.
  await apart.afterSync('SELECT 1');
  const [first, second] = apart.tills.map((till) => till.ledger());
  expect(second).toEqual(first);
  // An account without entries is missing from the ledger and counts as 0. Banking 840, for
  // example, gives [-840, 840, 0].
  return ['1000', '1010', '6100'].map((account) => (first![account] ?? 0) - (before[account] ?? 0));
}

/** Counts the till, and returns how much that was off. */
async function count(missing: number): Promise<number | null> {
  // What the office has entered must reach the till before it is counted, or the expected cash
  // would lack it.
  await apart.business.settle();
  // A negative amount means that there is more in the drawer. With -840, 100840 are counted
  // against a float of 100000.
  const { shift } = await counter.call('cash.closeShift', { actual_cash: FLOAT - missing });
  return shift.difference;
}

/** The drawer of the other computer, as the office is offered it. */
async function paidThere({ came_in = false } = {}) {
  await apart.business.settle();
  const places = await office.call('cash.places', { came_in });
  const [place] = places.filter(({ kind }) => kind === 'elsewhere');
  // The id is the one the shift has in the office's database, so it may only be passed to calls on
  // that computer. It goes by the same name whether the drawer is still open or was counted
  // already.
  return { explains_shortage: place!.id };
}

/** What each computer says that the last count was off by, where somebody enters what that drawer had paid. */
const countedAs = () =>
  Promise.all(
    apart.computers.map(async (computer) => {
      const places = await computer.call('cash.places', { came_in: false });
      // Places without a difference are skipped, and the first one that has it is taken.
      return places.flatMap((place) => ('difference' in place ? place.difference : []))[0];
    }),
  );

/**
 * One amount for all the entries and for the goods sold above, so that the expected figures are
 * the same whatever is entered.
 */
const AMOUNT = 840;
const expense = async () => ({
  category_id: (await office.call('expenses.categories'))[0]!.id,
  amount: AMOUNT,
  expense_date: today(),
});

const supplierPayment = async () => ({
  supplier_id: (await office.call('suppliers.save', { name: 'Dairy' })).id,
  amount: AMOUNT,
  payment_method_id: apart.tills[1].methodId('cash'),
});

type Enter = (said: { explains_shortage: number }) => Promise<unknown>;

/**
 * Ways to enter that 840 left the till. Each must be fit to run twice, since the test enters once
 * before a count and once after another.
 */
const PAID: Record<string, Enter> = {
  'an expense': async (said) => office.call('expenses.save', { ...(await expense()), ...said }),
  fuel: (said) => office.call('equipment.fuel', { litres: 5, cost: AMOUNT, paid_from: 'cash', ...said }),
  'a machine': (said) =>
    office.call('equipment.register', {
      ...{ name: 'Iron', asset_type: 'iron', cost: AMOUNT, purchase_date: today(), life_months: 12 },
      ...{ paid_from: '1000' as const, ...said },
    }),
  'an advance': (said) => {
    const user_id = apart.tills[1].personId('cashier');
    return office.call('workforce.addAdjustment', { user_id, kind: 'advance', amount: AMOUNT, ...said });
  },
  async 'a payroll'(said) {
    // The salary equals AMOUNT, so that the run pays out the 840 that the test expects to be
    // missing.
    const user_id = apart.tills[1].personId('manager');
    await office.call('hr.saveEmployee', { user_id, start_date: '2025-01-01', monthly_salary: AMOUNT });
    // Each call takes the next month, going by the runs there are already: 2025-01 with none,
    // 2025-02 with one. A second run therefore doesn't fall into a period that was paid.
    const month = `2025-0${(await office.call('payroll.runs')).length + 1}`;
    const { run } = await office.call('payroll.create', { from: `${month}-01`, to: `${month}-28` });
    return office.call('payroll.post', { id: run.id, paid_from: 'cash', ...said });
  },
  'a payment to a supplier': async (said) =>
    office.call('suppliers.pay', { ...(await supplierPayment()), ...said }),
  'a refund to a customer'(said) {
    const { value, methodId, personId } = apart.tills[1];
    // The sale made in the setup. It was paid by card and is refunded in cash, so the till pays
    // out money that it never took.
    const [sale_id, sale_item_id] = [value('SELECT id FROM sales'), value('SELECT id FROM sale_items')];
    return office.call('sales.refund', {
      ...{ sale_id, items: [{ sale_item_id, quantity: 1 }], reason: 'Not wanted' },
      ...{ refund_method_id: methodId('cash'), authorized_by: personId('owner'), ...said },
    });
  },
};

const customerPayment = async () => ({
  customer_id: await apart.tills[1].customer({ owed_before: AMOUNT }),
  amount: AMOUNT,
  payment_method_id: apart.tills[1].methodId('cash'),
});

/**
 * The same for cash that came into the till. The sign of what is missing turns round with it.
 */
const CAME_IN: Record<string, Enter> = {
  'a customer’s payment': async (said) =>
    office.call('payments.record', { ...(await customerPayment()), ...said }),
  async 'a refund of a supplier'(said) {
    // Something has to be paid before it can come back. That goes by card, so that the till sees
    // nothing but the refund.
    const payment = await supplierPayment();
    await office.call('suppliers.pay', { ...payment, payment_method_id: apart.tills[1].methodId('card') });
    return office.call('suppliers.pay', { ...payment, refund: true, ...said });
  },
  async 'a repaid advance'(said) {
    const user_id = apart.tills[1].personId('cashier');
    // Paid from the bank for the same reason: the repayment alone is to move cash.
    const advance = { user_id, kind: 'advance', amount: AMOUNT, paid_from: 'bank' } as const;
    await office.call('workforce.addAdjustment', advance);
    const id = apart.tills[1].value('SELECT MAX(id) FROM payroll_adjustments');
    return office.call('workforce.recordRepayment', { id, amount: AMOUNT, paid_into: 'cash', ...said });
  },
};

test.each([
  ...Object.entries(PAID).map(([what, enter]) => ({ what, enter, came_in: false })),
  ...Object.entries(CAME_IN).map(([what, enter]) => ({ what, enter, came_in: true })),
])('$what moves in the till once, whether that is counted before or after', async ({ enter, came_in }) => {
  const missing = came_in ? -AMOUNT : AMOUNT;
  // Leaves out the bank, since two of the cases pay from it first and would differ there from the
  // others.
  const cashAndOver = async () => (await changed()).filter((_, index) => index !== 1);
  // First round: the entry is there before the count, so the drawer already expects to hold 840
  // less, or more, and is off by nothing.
  await enter(await paidThere({ came_in }));
  expect(await count(missing)).toBe(0);
  expect(await cashAndOver()).toEqual([-missing, 0]);

  await counter.call('cash.openShift', { opening_float: FLOAT });
  // Second round: the count comes first and is off by the 840 that nobody has entered yet.
  expect(await count(missing)).toBe(-missing);
  await enter(await paidThere({ came_in }));
  // The late entry explains that difference. For an expense, cash is now down by 2 × 840 = 1680
  // and nothing is left as short.
  expect(await cashAndOver()).toEqual([-2 * missing, 0]);
  expect(await countedAs()).toEqual([0, 0]);
});

test('a banking leaves the till once, and is taken back as a whole or in part', async () => {
  const { entry_id } = await office.call('finance.bank', { amount: AMOUNT, ...(await paidThere()) });
  expect(await count(AMOUNT)).toBe(0);
  expect(await changed()).toEqual([-AMOUNT, AMOUNT, 0]);
  const lines = [
    { account: '1000', debit: 40 },
    { account: '1010', credit: 40 },
  ];
  // The till was counted at 840 less, and now the books say that only 800 were banked. Its count
  // doesn't change, so the 40 come out as short: [-840, 800, 40].
  await office.call('accounting.postManual', { memo: 'Banked less', lines, takes_back: entry_id });
  expect(await changed()).toEqual([-AMOUNT, AMOUNT - 40, 40]);
});

test('what the office takes back of a banking is in the till again that had paid it, before the count or after', async () => {
  const { id: drawer } = (await counter.call('cash.currentShift')).shift!;
  // Here the till itself records the banking, so its drawer has a movement of its own that the
  // office's correction must find.
  await counter.call('finance.bank', { amount: AMOUNT, drawer });
  const takeBack = async (amount: number) => {
    await apart.business.settle();
    const lines = [
      { account: '1000', debit: amount },
      { account: '1010', credit: amount },
    ];
    const takes_back = apart.tills[1].value<number>(
      `SELECT MAX(id) FROM journal_entries WHERE reference_type = 'banking'`,
    );
    const id = await office.call('accounting.postManual', { memo: 'Banked less', lines, takes_back });
    // Lets the entry arrive once before it is sent again, so that the second arrival meets one
    // that was already dealt with.
    await apart.business.settle();
    // It is sent again, as when the bank's statement is ticked off.
    updateRow(office.ctx(), 'journal_entries', id, {});
  };
  await takeBack(40);
  // The drawer paid 840 and got 40 back, so 800 are missing from the float. Had the entry counted
  // twice, it would be 80 back and the count would be off.
  expect(await count(AMOUNT - 40)).toBe(0);
  expect(await changed()).toEqual([40 - AMOUNT, AMOUNT - 40, 0]);
  // Now the shift is counted already. The remaining 800 are off the bank, while cash stays where
  // the count left it, so they appear as short.
  await takeBack(AMOUNT - 40);
  expect(await changed()).toEqual([40 - AMOUNT, 0, AMOUNT - 40]);

  // A restored backup has the movements since, and not what they were for.
  counter.db.exec(`UPDATE cash_movements SET reference_id = NULL WHERE reference_type = 'banking' AND kind = 'cash_in';
    INSERT INTO sync_state (key, value) VALUES ('restored_at', '${new Date().toISOString()}')`);
  // Sends the latest of these entries once more. The movement can't be recognised by its reference
  // now, and still the figures below must stay as they were.
  updateRow(
    office.ctx(),
    'journal_entries',
    apart.tills[1].value("SELECT MAX(id) FROM journal_entries WHERE uuid GLOB 'back-*'"),
    {},
  );
  expect(await changed()).toEqual([40 - AMOUNT, 0, AMOUNT - 40]);
  // The computers are shared with the tests that follow, which mustn't run as if a backup had just
  // been restored.
  counter.db.exec(`DELETE FROM sync_state WHERE key = 'restored_at'`);
});

/** On either computer, the expense turns out to be another one, of which so much left the till. */
const CORRECTED = {
  'more was paid': { amount: AMOUNT + 100, left: AMOUNT + 100, bank: 0 },
  'less was paid': { amount: AMOUNT - 100, left: AMOUNT - 100, bank: 0 },
  'the bank paid it': { amount: AMOUNT, left: 0, bank: AMOUNT },
  'there was none': { amount: 0, left: 0, bank: 0 },
};
/**
 * Four corrections on two computers make eight cases. The second number is the index of the
 * computer that corrects.
 */
const CASES = Object.keys(CORRECTED).flatMap((what) => [0, 1].map((where) => [what, where] as const));

test.each(CASES)('an expense can be corrected where %s, on computer %i', async (what, where) => {
  const { amount, left, bank } = CORRECTED[what as keyof typeof CORRECTED];
  const milk = await expense();
  await office.call('expenses.save', { ...milk, ...(await paidThere()) });
  await apart.business.settle();
  const [computer, till] = [apart.computers[where]!, apart.tills[where]!];
  // The expense came over by sync and has a different id on each computer, so the newest one is
  // read where it is corrected.
  const { id, category_id } = computer.db
    .prepare<{ id: number; category_id: number }>('SELECT id, category_id FROM expenses ORDER BY id DESC')
    .get()!;
  const payment_method_id = till.methodId(bank ? 'card' : 'cash');
  // An amount of 0 stands for an expense that never was, and is deleted instead of saved.
  if (amount) await computer.call('expenses.save', { ...milk, id, category_id, amount, payment_method_id });
  else await computer.call('expenses.delete', { id });
  expect(await count(left)).toBe(0);
  // Subtracting from 0 matters here: -left would be -0 where nothing left the till, and toEqual
  // tells that apart from 0.
  expect(await changed()).toEqual([0 - left, 0 - bank, 0]);
  expect(await countedAs()).toEqual([0, 0]);
});

test.each([0, 1])('a payment to a supplier can be taken back on computer %i', async (where) => {
  await office.call('suppliers.pay', { ...(await supplierPayment()), ...(await paidThere()) });
  await apart.business.settle();
  const id = apart.tills[where]!.value<number>('SELECT MAX(id) FROM supplier_payments');
  await apart.computers[where]!.call('suppliers.voidPayment', { id });
  // The payment and its void both reach the till before the count, so it should hold its full
  // float again.
  expect(await count(0)).toBe(0);
  expect(await changed()).toEqual([0, 0, 0]);
});

test('what the till paid a supplier can be taken back in the office, before the count or after, or on both', async () => {
  const pay = async () => {
    const cash = { payment_method_id: apart.tills[0].methodId('cash'), from_drawer: true };
    const { id: supplier_id } = await counter.call('suppliers.save', { name: 'Mill' });
    await counter.call('suppliers.pay', { supplier_id, amount: AMOUNT, ...cash });
    await apart.business.settle();
  };
  const takeBack = (where: 0 | 1) =>
    apart.computers[where].call('suppliers.voidPayment', {
      id: apart.tills[where].value<number>('SELECT MAX(id) FROM supplier_payments'),
    });
  await pay();
  // Voided while the shift is open: the 840 go back into the expected cash, and the count finds
  // the whole float.
  await takeBack(1);
  expect(await count(0)).toBe(0);
  expect(await changed()).toEqual([0, 0, 0]);

  await counter.call('cash.openShift', { opening_float: FLOAT });
  await pay();
  // Counted first this time. The till expected 99160 and holds 100000, so it is 840 over until the
  // office takes the payment back.
  expect(await count(0)).toBe(AMOUNT);
  await takeBack(1);
  expect(await changed()).toEqual([0, 0, 0]);
  expect(await countedAs()).toEqual([0, 0]);

  await counter.call('cash.openShift', { opening_float: FLOAT });
  await pay();
  await takeBack(0);
  // No sync is run between the two voids, so neither computer knows of the other's. The drawer may
  // still get the 840 back just once.
  await takeBack(1);
  expect(await count(0)).toBe(0);
  expect(await changed()).toEqual([0, 0, 0]);

  // A restored backup has no more than the sums of what its drawers moved since, and gets its own void from the server.
  await counter.call('cash.openShift', { opening_float: FLOAT });
  await pay();
  await takeBack(0);
  counter.db.exec(
    'UPDATE cash_movements SET reference_id = NULL WHERE id = (SELECT MAX(id) FROM cash_movements)',
  );
  // Called directly with the payment's id, in place of a void arriving from the server. As the
  // last movement has lost its reference, the 840 could otherwise be given back a second time.
  leaveVoidedToCount(counter.ctx(), [apart.tills[0].value('SELECT MAX(id) FROM supplier_payments')]);
  expect(await count(0)).toBe(0);
  expect(await changed()).toEqual([0, 0, 0]);
});

test('both computers say what the till should hold, and the office doesn’t take what it entered for recorded there', async () => {
  const { explains_shortage } = await paidThere();
  await office.call('expenses.save', { ...(await expense()), explains_shortage });
  const paidOut = async () =>
    (await office.call('cash.places', { came_in: false })).find(({ id }) => id === explains_shortage);
  // The office's own expense mustn't show up as something recorded by hand, or it would be offered
  // as the movement of another entry.
  expect(await paidOut()).toMatchObject({ recorded: 0 });
  await counter.call('cash.movement', { kind: 'cash_out', amount: 300, reason: 'Ice' });
  await apart.business.settle();
  // 840 entered by the office and 300 taken out by hand make 1140 out, so 98860 should be left of
  // the float.
  const figures = { cashOut: AMOUNT + 300, expectedCash: FLOAT - AMOUNT - 300 };
  const { report } = await counter.call('cash.currentShift');
  expect(report).toMatchObject(figures);
  // The 840 come last although they were entered first, as they reached the till only with the
  // sync after the 300 were recorded.
  const moved = [FLOAT, 300, AMOUNT];
  expect(report!.movements.map(({ amount }) => amount)).toEqual(moved);
  // The movements of a drawer stay on its computer.
  const seen = { ...figures, movements: [] };
  expect(await office.call('cash.shiftReport', { id: explains_shortage })).toMatchObject(seen);

  expect(await count(AMOUNT + 300)).toBe(0);
  await apart.business.settle();
  expect(await office.call('cash.shiftReport', { id: explains_shortage })).toMatchObject(figures);
  // Only the 300 that were recorded at the till count as recorded by hand, not the 840.
  expect(await paidOut()).toMatchObject({ recorded: 300, difference: 0 });
  // Cash falls by 840 and not by 1140. A movement by hand changes what the drawer should hold, but
  // books nothing to these accounts.
  expect(await changed()).toEqual([-AMOUNT, 0, 0]);
});

test.each([0, 1])(
  'a customer’s payment can be voided on computer %i, before the count or after',
  async (where) => {
    // Each call makes a new customer who owes 840, so a payment can be entered again after one was
    // voided.
    const enter = async () => {
      await office.call('payments.record', {
        ...(await customerPayment()),
        ...(await paidThere({ came_in: true })),
      });
      await apart.business.settle();
    };
    const takeBack = () => {
      const id = apart.tills[where]!.value<number>('SELECT MAX(id) FROM customer_payments');
      return apart.computers[where]!.call('payments.void', {
        ...{ id, reason: 'Another customer’s' },
        authorized_by: apart.tills[where]!.personId('owner'),
      });
    };
    await enter();
    await takeBack();
    expect(await count(0)).toBe(0);
    expect(await changed()).toEqual([0, 0, 0]);

    // It was another customer's, so it is entered again.
    await counter.call('cash.openShift', { opening_float: FLOAT });
    // 840 more than the float are in the till with nothing entered for them, so it is over by that
    // much.
    expect(await count(-AMOUNT)).toBe(AMOUNT);
    await enter();
    await takeBack();
    // Entering the payment had explained the surplus, and voiding it leaves the surplus
    // unexplained again: cash stays up by 840, with -840 as over.
    expect(await changed()).toEqual([AMOUNT, 0, -AMOUNT]);
    // The same count can be explained anew once the earlier payment is voided.
    await enter();
    expect(await changed()).toEqual([AMOUNT, 0, 0]);
  },
);

/**
 * Maps the table that a record is in to the type by which cash.places is told what is given back.
 */
const RECORDS = {
  sales: 'sale',
  customer_payments: 'customer_payment',
  deposit_receipts: 'deposit_receipt',
} as const;

/** What the till takes in cash, a part of it by card, by what voids it. */
const TAKEN = {
  async 'sales.void'() {
    const [till] = apart.tills;
    // The price is 940, of which 840 are paid in cash and 100 by card. A void that gave back the
    // full price from the drawer would be off by 100.
    const line = till.line(await till.product({ selling_price: AMOUNT + 100 }));
    await till.sell([line], [till.pay('cash', AMOUNT), till.pay('card', 100)]);
    return 'sales' as const;
  },
  async 'payments.void'() {
    const customer_id = await apart.tills[0].customer({ owed_before: AMOUNT });
    const payment_method_id = apart.tills[0].methodId('cash');
    await counter.call('payments.record', { customer_id, amount: AMOUNT, payment_method_id });
    return 'customer_payments' as const;
  },
  async 'deposits.void'() {
    const [till] = apart.tills;
    await repairCase.create(counter, await till.customer());
    const id = till.value('SELECT MAX(id) FROM repair_jobs');
    // The deposit isn't recorded directly. The repair job is billed for it, and paying those lines
    // at the checkout makes the receipt that is voided later.
    const { lines } = await counter.call('tradeWork.bill', {
      ...{ kind: 'repair_job', id, part: 'deposit', amount: AMOUNT },
    });
    await counter.call('sales.checkout', { lines: lines as Line[], payments: [till.pay('cash', AMOUNT)] });
    return 'deposit_receipts' as const;
  },
};

// The keys are the names of the channels, so each one both picks how cash is taken and is called
// to void it.
describe.each(Object.keys(TAKEN) as (keyof typeof TAKEN)[])('%s', (channel) => {
  const take = async () => {
    const table = await TAKEN[channel]();
    await apart.business.settle();
    // One id for each computer, in the order of the computers. The void and the question for
    // places must each use the id of the database they run on.
    const ids = apart.tills.map((till) => till.value<number>(`SELECT MAX(id) FROM ${table}`));
    const gives_back = { type: RECORDS[table], id: ids[1]! };
    const places = () => office.call('cash.places', { came_in: false, gives_back });
    const undo = (
      where: 0 | 1,
      said: Pick<ChannelInput<'sales.void'>, 'drawer' | 'explains_shortage'> = {},
    ) =>
      apart.computers[where].call(channel, {
        ...{ id: ids[where]!, reason: 'Paid by card', authorized_by: apart.tills[where].personId('owner') },
        ...said,
      });
    return { undo, places };
  };
  // Looked up in the office, which has no drawer open itself, so the one found is the till's. It
  // needs a sync after the shift was opened.
  const openDrawer = () => apart.tills[1].value<number>(`SELECT id FROM cash_shifts WHERE status = 'open'`);

  test('in the office may come out of the drawer that took it', async () => {
    const { undo, places } = await take();
    const took = (await places()).find((place) => place.kind === 'elsewhere' && place.took);
    // A place without a time of counting is a drawer that is still open.
    expect(took).toMatchObject({ id: openDrawer(), at: null });
    await undo(1, { explains_shortage: took!.id });
    expect(await count(0)).toBe(0);
    expect(await changed()).toEqual([0, 0, 0]);
  });

  test('in the office may never have been in the till, which was counted short', async () => {
    const { undo, places } = await take();
    // The till expected 100840 and holds 100000. If the cash was never in there, the void is what
    // explains the shortage.
    expect(await count(0)).toBe(-AMOUNT);
    await apart.business.settle();
    const neverPaid = (await places()).find(({ kind }) => kind === 'never_paid');
    expect(neverPaid).toMatchObject({ difference: -AMOUNT, is_here: false });
    await undo(1, { explains_shortage: neverPaid!.id });
    expect(await changed()).toEqual([0, 0, 0]);
    expect(await countedAs()).toEqual([0, 0]);
  });

  test('in the office may come out of the drawer that the till has opened since', async () => {
    const { undo } = await take();
    // The cash was there at this count, so the shift that took it balances and can't be the one
    // that pays it back.
    expect(await count(-AMOUNT)).toBe(0);
    await counter.call('cash.openShift', { opening_float: FLOAT });
    await apart.business.settle();
    await undo(1, { explains_shortage: openDrawer() });
    // The new drawer started with the float and gave back 840, and that is what it should be short
    // of its float by.
    expect(await count(AMOUNT)).toBe(0);
    expect(await changed()).toEqual([0, 0, 0]);
  });

  // The numbers are the computer that voids first and the one that syncs first. In [1, 0, 'the
  // till'], the office voids, then the till, and the till's void is the first to be sent.
  test.each<[0 | 1, 0 | 1, 'the till' | 'no drawer']>([
    [0, 0, 'the till'],
    [0, 1, 'the till'],
    [1, 0, 'the till'],
    [1, 1, 'the till'],
    [0, 0, 'no drawer'],
    [1, 0, 'no drawer'],
  ])(
    'on both computers counts once, first on computer %i, if %i is first to sync and the office says that %s has paid',
    async (first, sends, paid) => {
      const { undo } = await take();
      const said = paid === 'the till' ? { explains_shortage: openDrawer() } : { drawer: 'none' as const };
      // Only the office says where the cash came from, while the till voids without a word, as its
      // own drawer is open. Neither has heard of the other's void by then.
      for (const where of [first, 1 - first] as (0 | 1)[]) await undo(where, where === 1 ? said : {});
      // Settles which void gets out first. The other computer follows with the sync inside
      // count().
      await apart.computers[sends].app.sync.runOnce();
      expect(await count(0)).toBe(0);
      expect(await changed()).toEqual([0, 0, 0]);
    },
  );

  test('at the till asks nothing', async () => {
    const { undo } = await take();
    await undo(0);
    expect(await count(0)).toBe(0);
    expect(await changed()).toEqual([0, 0, 0]);
  });
});

test('a drawer that is hardly ever counted is offered while it sells', async () => {
  // Changed on both computers, so that the shift looks old in the office too, whichever copy is
  // read there.
  for (const { db } of apart.computers)
    db.exec(`UPDATE cash_shifts SET opened_at = '2020-01-01T08:00:00.000Z' WHERE status = 'open'`);
  const offersOpen = async () => {
    await apart.business.settle();
    const places = await office.call('cash.places', { came_in: false });
    return places.some((place) => place.kind === 'elsewhere' && place.at === null);
  };
  expect(await offersOpen()).toBe(false);
  const [till] = apart.tills;
  // A sale in cash is enough to have the old shift offered again, though the time of its opening
  // is unchanged.
  await till.sell([till.line(await till.product({ selling_price: AMOUNT }))], [till.pay('cash', AMOUNT)]);
  expect(await offersOpen()).toBe(true);
  expect(await count(-AMOUNT)).toBe(0);
});

test('what the till had recorded by hand as put in counts once where the office enters it as in no drawer', async () => {
  await counter.call('cash.movement', { kind: 'cash_in', amount: AMOUNT, reason: 'Paid a debt' });
  await apart.business.settle();
  const places = await office.call('cash.places', { came_in: true });
  expect(places.find(({ kind }) => kind === 'elsewhere')).toMatchObject({ recorded: AMOUNT });
  // The drawer has the 840 through the movement by hand already. Saying that it was in no drawer
  // enters the payment without a second movement, so the count below is off by nothing.
  await office.call('payments.record', { ...(await customerPayment()), drawer: 'none' });
  expect(await count(-AMOUNT)).toBe(0);
  expect(await changed()).toEqual([AMOUNT, 0, 0]);
});

test('a cashier whose drawer is open here cannot enter what a customer pays as counted on another computer', async () => {
  const as = 'cashier';
  // Gives the cashier a shift on the other computer that was counted, which is the one named
  // below.
  await counter.call('cash.openShift', { opening_float: 0 }, { as });
  await counter.call('cash.closeShift', { actual_cash: 0 }, { as });
  await apart.business.settle();
  // Without this permission the payment might be refused for that alone, and the test would prove
  // nothing about the drawer.
  office.db.exec(
    `INSERT INTO role_permissions SELECT id, 'customer.credit' FROM roles WHERE code = 'cashier'`,
  );
  await office.call('cash.openShift', { opening_float: 0 }, { as });
  const places = await office.call('cash.places', { came_in: true }, { as });
  // With a drawer open here, that is the sole place offered. Naming another shift by its id must
  // then fail as well, and not just be left out of the list.
  expect(places.map(({ kind }) => kind)).toEqual(['drawer']);
  const shift_id = apart.tills[1].value('SELECT MAX(id) FROM cash_shifts WHERE status = ?', 'closed');
  const payment = { ...(await customerPayment()), explains_shortage: shift_id };
  await expect(office.call('payments.record', payment, { as })).rejects.toMatchObject({ code: 'validation' });
  // The tests after this one rely on the office having no drawer open.
  await office.call('cash.closeShift', { actual_cash: 0 }, { as });
  await count(0);
});

test('the till of a computer that is gone is counted with it, too', async () => {
  const { explains_shortage: shift_id } = await paidThere();
  await office.call('expenses.save', { ...(await expense()), explains_shortage: shift_id });
  // The office closes the shift itself, without waiting for the till, so its own expense has to be
  // in the expected cash: 100000 - 840 = 99160.
  const { shift } = await office.call('cash.closeShift', { shift_id, actual_cash: FLOAT - AMOUNT });
  expect(shift).toMatchObject({ difference: 0, expected_cash: FLOAT - AMOUNT });
  expect(await office.call('cash.shiftReport', { id: shift_id })).toMatchObject({
    expectedCash: FLOAT - AMOUNT,
  });
  // Looks at the office's ledger alone, as the other computer has not been synced and wouldn't say
  // the same yet.
  expect(apart.tills[1].ledger()['1000']! - (before['1000'] ?? 0)).toBe(-AMOUNT);
});
