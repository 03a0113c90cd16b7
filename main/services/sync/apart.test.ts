/*
 * Checks what two computers of one business end up with after both acted on the same records
 * without hearing of each other. Most tests create records on one computer, settle so that the
 * other has them too, let both act, and compare the row that afterSync returns for a query. Many
 * run the two acts in either order, because the outcome must not depend on who came first. Row ids
 * belong to one database, so the helpers look a record up again on the computer they act on. The
 * computers and tills are module state, opened anew before a test and closed after it, and the
 * helpers read them when they are called.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { eodConfig } from '../../../shared/reports/endOfDay.ts';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import { earlierStateRanks } from '../../db/migrations/0097-earlierStateRanks.ts';
import { runWithPlatform } from '../../platform/platform.ts';
import { addRow } from '../../testing/addRow.ts';
import { atelierOf } from '../../testing/atelier.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import type { Shop } from '../../testing/shop.ts';
import type { SyncedShops } from '../../testing/syncedShops.ts';
import { type Goods, type Line, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { appointmentCase } from '../../testing/trades/appointments.ts';
import { gymCase } from '../../testing/trades/gym.ts';
import { TRADE_CASES } from '../../testing/trades/index.ts';
import { addLaundryService } from '../../testing/trades/laundry.ts';
import { preorderCase } from '../../testing/trades/preorder.ts';
import { repairCase } from '../../testing/trades/repair.ts';
import type { TradeCase } from '../../testing/trades/tradeCase.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { workshopOf } from '../../testing/workshop.ts';
import type { ScanChoice } from '../atelier/records.ts';
import { scan } from '../atelier/reminders/scan.ts';
import { buildEndOfDay } from '../endOfDay/summary.ts';
import { scanDues } from '../gym/dues.ts';
import { sellingPlaceId } from '../inventory/places.ts';
import { scanRemindersAt } from '../receivables/reminders.ts';
import type { CheckoutResult } from '../sales/records.ts';
import { mainOutlet } from '../settings/outlets.ts';
import { updateSettings } from '../settings/settings.ts';
import { LAST_PULL_AT, writeState } from './state.ts';

/** What two computers of a business do to the same record before they hear of each other. */

let business: SyncedShops;
/**
 * An index means the same computer in both pairs: tills[1] reads ids from the database that
 * computers[1] acts on. Mixing the two would hand one computer the row ids of the other.
 */
let computers: [Shop, Shop];
let tills: [Till, Till];
let afterSync: TwoComputers['afterSync'];

beforeEach(async () => {
  // The parentheses make this an assignment to the variables above. Without them the opening brace
  // would start a block, and the line would not parse.
  ({ business, computers, tills, afterSync } = await openTwoComputers());
});
// The arrow reads business when a test ends, so it closes the set that was opened for that very
// test. Passing business.close itself would fail, as there is no business yet when this line runs.
afterEach(() => business.close());

/**
 * Meant for a database with one sale to a customer: returned and stock are summed over whole
 * tables, and the join gives a row per sale. not_in_ledger is what the journal holds as 1100 less
 * the customer's account_balance, so 0 means that the two agree. TOTAL gives 0 where SUM would
 * give NULL for no lines, which keeps the subtraction a number.
 */
const SALE = `SELECT s.status, paid_total, balance_due, (SELECT SUM(returned_quantity) FROM sale_items) AS returned,
    c.account_balance, (SELECT SUM(quantity) FROM inventory_levels) AS stock,
    (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1100') - account_balance AS not_in_ledger
  FROM sales s JOIN customers c ON c.id = s.customer_id`;

/**
 * The empty list holds the payments, so the whole price of 3 pieces, 3000, is owed. Settling has
 * to come before soldOnBoth, because the second computer has no sale to look up until then.
 */
async function creditSale(): Promise<{ tea: Goods; sold: [CheckoutResult, CheckoutResult] }> {
  const tea = await tills[0].product({ opening_stock: 100 });
  const customer_id = await tills[0].customer({ name: 'Ann' });
  await tills[0].sell([tills[0].line(tea, 3)], [], { customer_id });
  await business.settle();
  return { tea, sold: await soldOnBoth() };
}

/**
 * Asks both computers for the sale under their own ids, so that a later refund on either one can
 * name its own rows. The query has no condition, so call it while there is one sale to find.
 */
async function soldOnBoth(): Promise<[CheckoutResult, CheckoutResult]> {
  const sold = await Promise.all(
    computers.map((shop, index) =>
      shop.call('sales.get', { id: tills[index]!.value<number>('SELECT id FROM sales') }),
    ),
  );
  // map returns an array of unknown length, while callers index the result as a pair, one entry
  // per computer.
  return sold as unknown as [CheckoutResult, CheckoutResult];
}

/**
 * Pays cash towards the sale on the chosen computer. Customer, sale and payment method are all
 * looked up there, as their ids need not match those of the other computer.
 */
const pay = (index: 0 | 1, amount: number) => {
  const till = tills[index];
  return computers[index].call('payments.record', {
    customer_id: till.value<number>('SELECT customer_id FROM sales'),
    sale_id: till.value<number>('SELECT id FROM sales'),
    amount,
    payment_method_id: till.methodId('cash'),
  });
};
/**
 * The list holds quantities in the order of the sale's lines. With one entry this takes back
 * pieces of the first line and leaves further lines with the customer.
 */
const takeBack = (index: 0 | 1, sold: [CheckoutResult, CheckoutResult], quantity: number) =>
  tills[index].refund(sold[index], [quantity], { refund_method_id: tills[index].methodId('cash') });
/**
 * Like pay, this relies on the computer knowing one sale, since the query doesn't say which.
 */
const voidIt = (index: 0 | 1) => tills[index].voidSale(tills[index].value<number>('SELECT id FROM sales'));

/**
 * status and returned are named because the test computes with them; the index signature lets a
 * case list further columns of SALE.
 */
type Figures = { status: string; returned: number; [figure: string]: number | string };
/**
 * The acts come as functions, not as promises. Nothing starts until the test calls them, so one
 * case can be run in both orders.
 */
type Acts = (
  sold: [CheckoutResult, CheckoutResult],
) => [first: () => Promise<unknown>, second: () => Promise<unknown>];

/**
 * A piece costs 1000, so the sale starts with 3000 owed and 97 in stock. One piece back and 500
 * paid leave 3000 - 1000 - 500 = 1500 and 98 in stock. A void drops the debt, so a payment of 500
 * from elsewhere turns into credit, -500. Returns add up as recorded, 2 + 2 = 4, but stock stops
 * at the 100 that it began with instead of reaching 101.
 */
const cases: [name: string, acts: Acts, expected: Figures][] = [
  [
    'a return and a payment',
    (sold) => [() => takeBack(0, sold, 1), () => pay(1, 500)],
    {
      status: 'partially_refunded',
      returned: 1,
      paid_total: 500,
      balance_due: 1500,
      account_balance: 1500,
      stock: 98,
    },
  ],
  [
    'two payments',
    () => [() => pay(0, 1000), () => pay(1, 500)],
    {
      status: 'completed',
      returned: 0,
      paid_total: 1500,
      balance_due: 1500,
      account_balance: 1500,
      stock: 97,
    },
  ],
  [
    'a void and a payment',
    () => [() => voidIt(0), () => pay(1, 500)],
    { status: 'voided', returned: 0, paid_total: 500, balance_due: 0, account_balance: -500, stock: 100 },
  ],
  [
    'two voids',
    () => [() => voidIt(0), () => voidIt(1)],
    { status: 'voided', returned: 0, paid_total: 0, balance_due: 0, account_balance: 0, stock: 100 },
  ],
  [
    'a return and a void',
    (sold) => [() => takeBack(0, sold, 1), () => voidIt(1)],
    { status: 'voided', returned: 1, paid_total: 0, balance_due: 0, account_balance: 0, stock: 100 },
  ],
  [
    'the same pieces returned twice',
    (sold) => [() => takeBack(0, sold, 2), () => takeBack(1, sold, 2)],
    { status: 'refunded', returned: 4, paid_total: 0, balance_due: 0, account_balance: 0, stock: 100 },
  ],
];

// Runs each case twice, once per starting computer, against the same expected figures. The 6 cases
// make 12 tests.
test.each(
  cases.flatMap(([name, acts, expected]) => [0, 1].map((first) => ({ name, acts, expected, first }))),
)(
  'a credit sale follows from what both computers did: $name ($first first)',
  async ({ acts, expected, first }) => {
    const { sold } = await creditSale();
    const both = acts(sold);
    // The acts are awaited one after the other, with no settling between them, so first fixes
    // which is the earlier one.
    await both[first]!();
    await both[1 - first]!();
    expect(await afterSync(SALE)).toEqual({ ...expected, not_in_ledger: 0 });
    for (const [index, till] of tills.entries()) {
      // What can still be returned is nothing after a void, and otherwise the 3 sold less those
      // returned, but not below 0: 4 returned would give -1. One more than that has to be refused
      // on both computers. After one return left is 2, so asking for 3 fails.
      const left = expected.status === 'voided' ? 0 : Math.max(0, 3 - expected.returned);
      await expect(till.refund(sold[index]!, [left + 1])).rejects.toMatchObject({ code: 'validation' });
    }
  },
);

test.each([
  { paid: 0, second: 'return', owed: 500 },
  { paid: 1000, second: 'return', owed: 500 },
  { paid: 2500, second: 'return', owed: 0 },
  { paid: 1000, second: 'void', owed: 0 },
])(
  'a customer who paid $paid of 2500 gets no credit for burgers that came back twice, by a return here and a $second there',
  async ({ paid, second, owed }) => {
    const [till] = tills;
    // Two burgers make 2000 of the 2500, the other goods 500. Taking both returns off the account
    // of somebody who paid nothing would give 2500 - 4000 = -1500, a credit. The expected 500 is
    // the price of what they kept.
    const goods = [await till.product({ selling_price: 1000 }), await till.product({ selling_price: 500 })];
    const customer_id = await till.customer({ name: 'Ann' });
    const lines = [till.line(goods[0]!, 2), till.line(goods[1]!, 1)];
    // Having paid nothing is an empty list of payments, not a payment of 0.
    await till.sell(lines, paid ? [till.pay('cash', paid)] : [], { customer_id });
    await business.settle();
    const sold = await soldOnBoth();
    await takeBack(0, sold, 2);
    // takeBack names one line of the two, so the second line stays sold after the returns. A void
    // undoes the whole sale, which is why nothing is owed in that case.
    await (second === 'void' ? voidIt(1) : takeBack(1, sold, 2));
    const { account_balance, not_in_ledger } = await afterSync(SALE);
    expect({ account_balance, not_in_ledger }).toEqual({ account_balance: owed, not_in_ledger: 0 });
    // The list of payments on account must stay empty: nobody paid anything there, so the surplus
    // of the second return may not turn up as one.
    const { rows } = await computers[0].call('payments.list', { kind: 'account' });
    expect(rows).toEqual([]);
    // The checks of the day's closing report go over the merged records as well, so a balance that
    // is right but contradicts the rest of the books would still fail here.
    const { checks } = buildEndOfDay(computers[0].ctx(), eodConfig({}), today(), {
      at: new Date(),
      syncs: false,
    });
    expect(checks.filter(({ status }) => status === 'error')).toEqual([]);
  },
);

// Here money went out twice: 2000 came in, and each drawer paid 2000 back, which leaves 1000 at
// 2000 - 4000 = -2000. The 2000 too much stands under 6100, so the books still balance, and the
// sales under 4000 are undone once. Stock returns to 10, not to 12.
test('a cash sale that both computers voided is void once, and what the second drawer paid is short', async () => {
  const tea = await tills[0].product({ opening_stock: 10 });
  await tills[0].sell([tills[0].line(tea, 2)], [tills[0].pay('cash', 2000)]);
  await business.settle();
  await voidIt(0);
  await voidIt(1);
  // No HAVING here, so an account that nets to 0 is still listed. The groups come out in the order
  // of their codes, and JSON.stringify puts integer-like keys in ascending order too, which makes
  // the two strings comparable.
  const accounts = `SELECT (SELECT quantity FROM inventory_levels) AS stock, json_group_object(posted_as, balance) AS ledger
    FROM (SELECT posted_as, SUM(debit - credit) AS balance FROM journal_lines
      WHERE posted_as IN ('1000', '4000', '6100') GROUP BY 1)`;
  expect(await afterSync(accounts)).toEqual({
    stock: 10,
    ledger: JSON.stringify({ 1000: -2000, 4000: 0, 6100: 2000 }),
  });
});

// Two burgers at 1000 were sold into the first drawer, and cash lists what both drawers should
// hold afterwards. One burger back here and a void there give 2000 - 1000 = 1000 and -2000. told
// follows from the sum of what came back: 1 + 2 and 2 + 1 are more than the 2 sold, 1 + 1 is not.
test.each([
  { second: 'a void', returned: 1, undo: () => voidIt(1), cash: [1000, -2000], told: true },
  {
    second: 'a return of the same piece',
    returned: 2,
    undo: (sold: [CheckoutResult, CheckoutResult]) => takeBack(1, sold, 1),
    cash: [0, -1000],
    told: true,
  },
  {
    second: 'a return of the other piece',
    returned: 1,
    undo: (sold: [CheckoutResult, CheckoutResult]) => takeBack(1, sold, 1),
    cash: [1000, -1000],
    told: false,
  },
])(
  'people are told when more came back of a sale than was sold: a return here and $second there',
  async ({ returned, undo, cash, told }) => {
    const burger = await tills[0].product({ name: 'Burger', selling_price: 1000, opening_stock: 10 });
    const { sale } = await tills[0].sell([tills[0].line(burger, 2)], [tills[0].pay('cash', 2000)]);
    await business.settle();
    const sold = await soldOnBoth();
    await takeBack(0, sold, returned);
    await undo(sold);
    // 10 - 2 + 2 in all three cases. A third burger that came back on paper adds nothing to the
    // stock.
    expect(await afterSync('SELECT quantity FROM inventory_levels')).toEqual({ quantity: 10 });
    expect(await Promise.all(tills.map((till) => till.expectedCash()))).toEqual(cash);
    for (const shop of computers) {
      const { rows } = await shop.call('notifications.list', {});
      // flatMap filters and maps in one go: an empty array vanishes, and a title is kept as it is.
      const titles = rows.flatMap(({ kind, title }) => (kind === 'sale_returned_twice' ? title : []));
      // Comparing whole lists also proves that the notice appears once on each computer, and that
      // there is none when exactly the sold goods came back.
      expect(titles).toEqual(told ? [`Goods of ${sale.receipt_no} were taken back twice`] : []);
    }
  },
);

// later is the index of the edits that run second, 0 for the counter and 1 for the workshop.
// Whichever it is, the stages and costs from the workshop have to survive.
test.each([0, 1] as const)(
  'garments and batches stay where the workshop moved them, whichever computer edited their record later (%i)',
  async (later) => {
    const [counter, workshop] = computers;
    const cloth = await atelierOf(counter).cloth('Linen', [50]);
    const gown = { garment_type: 'Gown', unit_price: 9000, fabric_product_id: cloth, fabric_qty: 4 };
    const { order } = await atelierOf(counter).order({ lines: [gown] });
    const { style, bill, plan } = workshopOf(counter);
    const kaftan = await style('Kaftan');
    await bill(kaftan, [[cloth, 2]]);
    const { batch } = await plan(kaftan, { M: 5 });
    await business.settle();
    // The counter changes nothing about stages, but it saves the order and the batch as a whole
    // record might be saved. The workshop moves the garment and the batch on and books labour.
    const edits = [
      async () => {
        await counter.call('atelier.updateOrder', { id: order.id, notes: 'Longer' });
        await counter.call('production.saveDetails', { id: batch.id, custom_fields: {} });
      },
      async () => {
        await atelierOf(workshop).scan(order.order_no, 'sewing');
        const line_id = tills[1].value('SELECT id FROM atelier_order_lines');
        const task = { user_id: tills[1].personId('cashier'), stage: 'sewing', line_id };
        await workshop.call('workforce.savePieceRate', { stage: 'sewing', rate: 700 });
        // The inner call gives out the task and the outer one finishes it. The piece rate was
        // saved just before, so the finished task brings 700 of labour to the garment.
        await workshop.call('workforce.finish', { id: (await workshop.call('workforce.assign', task)).id });
        const id = tills[1].value('SELECT id FROM production_batches');
        await workshop.call('production.advance', { id, to: 'sewing' });
      },
    ];
    // 1 - later picks the other of the two entries, so the edits at later are the most recent when
    // the computers meet.
    await edits[1 - later]!();
    await edits[later]!();
    const figures = `SELECT o.stage, l.stage AS garment, l.labour_cost, o.actual_cost,
        (SELECT status FROM production_batches) AS batch, (SELECT material_cost FROM production_batches) AS cut
      FROM atelier_orders o JOIN atelier_order_lines l ON l.order_id = o.id`;
    // The costs fit cloth at 500 a unit: 4 units for the gown make 2000, and 700 for sewing gives
    // 2700. The batch of 5 at 2 units a piece took 10 units, 5000. A cost written over by the
    // counter's edit would lack one of these.
    expect(await afterSync(figures)).toEqual({
      stage: 'sewing',
      garment: 'sewing',
      labour_cost: 700,
      actual_cost: 2700,
      batch: 'sewing',
      cut: 5000,
    });
  },
);

test('a batch bears the work and the rework that two computers recorded for it', async () => {
  const [office, workshop] = computers;
  const kaftan = await workshopOf(office).style('Kaftan');
  const { batch } = await workshopOf(office).plan(kaftan, { M: 5 });
  await office.call('workforce.savePieceRate', { stage: 'sewing', rate: 700 });
  const task = { user_id: tills[0].personId('cashier'), stage: 'sewing', batch_id: batch.id };
  const { id } = await office.call('workforce.assign', task);
  await business.settle();
  await office.call('workforce.finish', { id });
  const batch_id = tills[1].value<number>('SELECT id FROM production_batches');
  await workshop.call('production.rework', { batch_id, reason: 'Hem', cost: 60 });
  // Labour is 5 pieces at 700 = 3500 from the office, plus 60 for the rework from the workshop.
  // Keeping just one computer's total would give 3500 or 60.
  expect(await afterSync('SELECT labour_cost FROM production_batches')).toEqual({ labour_cost: 3560 });
});

/** Gowns for 60.00 and 40.00, handed over after a deposit of 50.00. */
async function gownsWithDeposit() {
  const lines = [6000, 4000].map((unit_price) => ({ garment_type: 'Gown', unit_price }));
  const { order } = await atelierOf(computers[0]).readyOrder({ lines });
  const work = { kind: 'atelier_order', id: order.id, part: 'balance' } as const;
  // One function makes both bills: with an amount it bills a deposit, without one the balance.
  // part is written after the spread, so it replaces the part in work.
  const billed = async (amount?: number) =>
    (await computers[0].call('tradeWork.bill', { ...work, part: amount ? 'deposit' : 'balance', amount }))
      .lines as Line[];
  await computers[0].call('sales.checkout', {
    lines: await billed(5000),
    payments: [tills[0].pay('cash', 5000)],
  });
  // Billed after the deposit was paid, so 5000 settles it: 10,000 less the deposit of 5000.
  await tills[0].sell(await billed(), [tills[0].pay('cash', 5000)]);
  await business.settle();
  return soldOnBoth();
}

/**
 * Both sums are debit less credit, so cash in the drawer is positive, and a deposit that the shop
 * holds shows as a negative figure under 2200.
 */
const GOWNS = `SELECT o.status, o.paid, o.balance_due, o.sale_id,
    (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1000') AS cash,
    (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '2200') AS deposits FROM atelier_orders o`;

test('work whose halves came back on two computers opens again, without the deposit that was paid back', async () => {
  const sold = await gownsWithDeposit();
  await takeBack(0, sold, 1);
  // The 0 skips the first gown, which the other computer took back, and the 1 returns the second.
  // Together they undo the sale: 6000 and 4000 went out of the 10,000 that came in, so cash and
  // deposits end at 0 and the full price is due again.
  await tills[1].refund(sold[1], [0, 1]);
  expect(await afterSync(GOWNS)).toEqual({
    status: 'open',
    paid: 0,
    balance_due: 10_000,
    sale_id: null,
    cash: 0,
    deposits: 0,
  });
});

test('what returns paid back of a deposit comes off the order once, though both computers took the rest back', async () => {
  const sold = await gownsWithDeposit();
  await takeBack(0, sold, 1);
  // The first return is known to both before they take back the other gown, so what it paid out of
  // the deposit is already on record on either side and must not be counted twice.
  await business.settle();
  for (const [index, till] of tills.entries()) await till.refund(sold[index]!, [0, 1]);
  // 10,000 came in and 6000 went out with the first gown. The remaining 4000 is still in the
  // drawer, now as a deposit on the reopened order: paid is 4000, 2200 shows -4000, and 10,000 -
  // 4000 = 6000 is due.
  expect(await afterSync(GOWNS)).toEqual({
    status: 'open',
    paid: 4000,
    balance_due: 6000,
    sale_id: null,
    cash: 4000,
    deposits: -4000,
  });
});

/** Wash for 8.00 with a deposit of 2.00, ready on both computers. */
async function laundryWithDeposit() {
  const service_id = await addLaundryService(computers[0], 'Wash & Iron');
  const { id } = await computers[0].call('laundry.create', {
    customer_id: await tills[0].customer({ name: 'Ann' }),
    items: [{ garment_name: 'Shirt', service_id, quantity: 1 }],
    deposit: 200,
    deposit_method_id: tills[0].methodId('cash'),
  });
  // Set to ready before settling, so either computer can hand the ticket over in the tests that
  // follow.
  await computers[0].call('laundry.setStatus', { id, status: 'ready' });
  await business.settle();
}

/** The newest piece of this work. */
async function handOver(index: 0 | 1, kind: TradeWorkKind, part: TradeCase['part']) {
  // The table is the kind with an s, and it has to go into the text because a table name can't be
  // bound as a parameter. Descending order puts the newest row first, and that is the one used, so
  // callers need no id of their own.
  const id = tills[index].value<number>(`SELECT id FROM ${kind}s ORDER BY id DESC`);
  // due already allows for a deposit that this computer knows of. For the laundry it is 800 - 200
  // = 600, and the sale is then paid in full with cash.
  const { lines, due } = await computers[index].call('tradeWork.bill', { kind, id, part });
  return tills[index].sell(lines as Line[], [tills[index].pay('cash', due)]);
}

/**
 * HAVING leaves out accounts that net to 0, so settled books read as an empty object. on_sales
 * adds up what is open on the sales themselves, to be compared with what the customer's account
 * says.
 */
const MONEY = `SELECT t.status, account_balance AS owed, (SELECT SUM(balance_due) FROM sales) AS on_sales,
    (SELECT json_group_object(posted_as, balance) FROM (SELECT posted_as, SUM(debit - credit) AS balance
      FROM journal_lines WHERE posted_as IN ('1000', '1100', '2200') GROUP BY 1 HAVING balance <> 0)) AS ledger
  FROM laundry_tickets t JOIN customers c ON c.id = t.customer_id`;

test.each([0, 1] as const)(
  'work whose deposit was given back on one computer and counted on another owes it (%i first)',
  async (first) => {
    await laundryWithDeposit();
    const acts = [
      () =>
        computers[0].call('deposits.void', {
          id: tills[0].value<number>('SELECT id FROM deposit_receipts'),
          reason: 'Wanted it back',
          authorized_by: tills[0].personId('owner'),
        }),
      () => handOver(1, 'laundry_ticket', 'balance'),
    ] as const;
    await acts[first]();
    await acts[1 - first]!();
    // 200 came in as deposit and went out again, and the handover brought 600, so 1000 holds 600.
    // The other computer had counted the deposit as paid, and those 200 are now owed, on the
    // account, on the sale and under 1100 alike.
    const owing = { owed: 200, on_sales: 200, ledger: JSON.stringify({ 1000: 600, 1100: 200 }) };
    expect(await afterSync(MONEY)).toEqual({ status: 'collected', ...owing });

    // The goods come back, and the work opens again without the deposit.
    await tills[1].refund((await soldOnBoth())[1], [1], { refund_method_id: tills[1].methodId('cash') });
    // The 600 goes back and the debt of 200 is dropped with the goods, so nothing is left in the
    // books. The ticket is due at its full 800 again, because its deposit had been given back
    // before.
    expect(await afterSync(MONEY)).toEqual({ status: 'ready', owed: 0, on_sales: 0, ledger: '{}' });
    expect(tills.map((till) => till.value('SELECT balance_due FROM laundry_tickets'))).toEqual([800, 800]);
  },
);

/**
 * Creates the work and takes a deposit of 1000 on the first computer. It doesn't settle, and the
 * id it returns is valid on that computer.
 */
async function workWithDeposit({ kind, create }: TradeCase): Promise<number> {
  const id = await create(computers[0], await tills[0].customer({ name: 'Ann' }));
  const { lines } = await computers[0].call('tradeWork.bill', { kind, id, part: 'deposit', amount: 1000 });
  const payments = [tills[0].pay('cash', 1000)];
  await computers[0].call('sales.checkout', { lines: lines as Line[], payments });
  return id;
}

/**
 * Covers just three accounts and leaves cash out, because the amount paid at handover differs by
 * trade. What counts here is whether a debt, a held deposit or a kept one is left open.
 */
const booksOf = (kind: TradeWorkKind) => `SELECT w.status, account_balance AS owed,
    (SELECT json_group_object(posted_as, balance) FROM (SELECT posted_as, SUM(debit - credit) AS balance
      FROM journal_lines WHERE posted_as IN ('1100', '2200', '4300') GROUP BY 1 HAVING balance <> 0)) AS ledger
  FROM ${kind}s w JOIN customers c ON c.id = w.customer_id`;

/**
 * Returns each line in the quantity that was sold, so it also fits trades whose sales have several
 * lines or fractions.
 */
const takeAllBack = (index: 0 | 1, sold: CheckoutResult) => {
  const everything = sold.items.map(({ quantity }) => quantity);
  return tills[index].refund(sold, everything, { refund_method_id: tills[index].methodId('cash') });
};

// Trades that take no deposit or can't be cancelled give an empty list and drop out. The others
// run four times: with the deposit refunded or kept, and in both orders.
test.each(
  TRADE_CASES.flatMap((trade) =>
    trade.deposits && trade.cancel
      ? [true, false].flatMap((refund) => [0, 1].map((first) => ({ ...trade, refund, first })))
      : [],
  ),
)(
  'a $kind that was cancelled on one computer and handed over on another is paid for once (refund: $refund, $first first)',
  async ({ refund, first, ...trade }) => {
    const { kind, cancel, statuses } = trade;
    const id = await workWithDeposit(trade);
    await business.settle();
    // The assertion on cancel is needed because the filter above doesn't narrow its type. refund
    // tells the cancellation whether the deposit of 1000 is given back.
    const acts = [() => cancel!(computers[0], id, refund), () => handOver(1, kind, 'balance')] as const;
    await acts[first]!();
    await acts[1 - first]!();
    const books = booksOf(kind);
    const owed = refund ? 1000 : 0;
    // The handover holds in either order. It counted on the deposit of 1000, so if that was
    // refunded the customer owes 1000, shown under 1100. If it was kept, it has paid its share,
    // and none of the three accounts has anything open.
    expect(await afterSync(books)).toEqual({
      status: statuses.paid,
      owed,
      ledger: JSON.stringify(refund ? { 1100: owed } : {}),
    });
    // Other trades leave atelier_orders empty, where TOTAL gives 0 rather than NULL, so one check
    // fits all kinds.
    const onOrder = kind === 'atelier_order' ? owed : 0;
    for (const till of tills)
      expect(till.value('SELECT TOTAL(balance_due) FROM atelier_orders')).toBe(onOrder);

    // The goods come back, and the work opens again with what the shop still has of the deposit.
    await takeAllBack(1, (await soldOnBoth())[1]);
    // A refunded deposit is gone, and the ledger is empty. A kept one is held for the reopened
    // work once more, which debit less credit shows as -1000 under 2200.
    expect(await afterSync(books)).toEqual({
      status: statuses.reopened,
      owed: 0,
      ledger: JSON.stringify(refund ? {} : { 2200: -1000 }),
    });
    for (const [index, till] of tills.entries()) {
      const work = { kind, id: till.value<number>(`SELECT id FROM ${kind}s`), part: 'balance' } as const;
      // The next bill has to agree with the books on both computers: it credits 1000 - 1000 = 0
      // after a refund, and the full 1000 if the shop kept the deposit.
      expect(await computers[index]!.call('tradeWork.bill', work)).toMatchObject({
        deposit_credit: 1000 - owed,
      });
    }
  },
);

test.each(['deleted', 'walk-in'])(
  'whoever ordered the work owes a deposit that was refunded elsewhere, though it was sold to a %s customer',
  async (buyer) => {
    const id = await workWithDeposit(preorderCase);
    await business.settle();
    // ann and here are the same customer, numbered by the first and the second computer. there is
    // the preorder as the second computer numbers it.
    const [ann, here, there] = [
      tills[0].value<number>('SELECT customer_id FROM preorders'),
      tills[1].value<number>('SELECT customer_id FROM preorders'),
      tills[1].value<number>('SELECT id FROM preorders'),
    ];
    if (buyer === 'deleted') {
      await computers[1].call('customers.delete', { id: here });
      // The deletion is settled first, so both computers know of it when one cancels and the other
      // sells. What is tested is the debt that arises afterwards.
      await business.settle();
    }
    await preorderCase.cancel!(computers[0], id, true);
    const bill = { kind: 'preorder', id: there, part: 'balance' } as const;
    const { lines, due } = await computers[1].call('tradeWork.bill', bill);
    const customer_id = tills[1].value<number>('SELECT id FROM customers WHERE is_walk_in = 1');
    // For the walk-in case the sale names another customer than the preorder does. In the other
    // case it names none.
    await tills[1].sell(
      lines as Line[],
      [tills[1].pay('cash', due)],
      buyer === 'walk-in' ? { customer_id } : {},
    );
    // booksOf joins through the customer of the preorder, so the 1000 is read from whoever
    // ordered, not from whoever the sale was made out to.
    expect(await afterSync(booksOf('preorder'))).toEqual({
      status: 'collected',
      owed: 1000,
      ledger: JSON.stringify({ 1100: 1000 }),
    });
    // The debt has to be collectable too: the customer's open sales list one entry of 1000.
    // toMatchObject compares the length of an array, so a second entry would fail.
    expect(await computers[0].call('receivables.openSales', { customer_id: ann })).toMatchObject([
      { balance_due: 1000 },
    ]);
  },
);

test('a deposit that was voided here and kept there is not held again by a sale that counts another one', async () => {
  const { kind, cancel, statuses } = preorderCase;
  const id = await workWithDeposit(preorderCase);
  await business.settle();
  const there = tills[1].value<number>('SELECT id FROM preorders');
  // The deposit of 1000 is given back on the first computer, while the second one, unaware of
  // that, cancels the preorder and keeps the money. The first then takes a new deposit of 300 and
  // hands the work over.
  await computers[0].call('deposits.void', {
    id: tills[0].value<number>('SELECT id FROM deposit_receipts'),
    reason: 'Paid by card instead',
    authorized_by: tills[0].personId('owner'),
  });
  await cancel!(computers[1], there, false);
  const { lines } = await computers[0].call('tradeWork.bill', { kind, id, part: 'deposit', amount: 300 });
  await computers[0].call('sales.checkout', {
    lines: lines as Line[],
    payments: [tills[0].pay('cash', 300)],
  });
  await handOver(0, kind, 'balance');
  // The handover used up the 300, and the voided 1000 is neither held under 2200 nor kept under
  // 4300, so no account is open. The sale also outlasts the cancellation.
  expect(await afterSync(booksOf(kind))).toEqual({ status: statuses.paid, owed: 0, ledger: '{}' });
});

// Trades without deposits are left out. The others run four times: voided or returned on the first
// computer, each in both orders. The second computer returns the goods in every run.
test.each(
  TRADE_CASES.filter(({ deposits }) => deposits).flatMap((trade) =>
    ['voided', 'returned'].flatMap((undone) => [0, 1].map((first) => ({ ...trade, undone, first }))),
  ),
)(
  'a $kind holds its deposit once when its sale was $undone here and returned there ($first first)',
  async ({ undone, first, ...trade }) => {
    const { kind, statuses } = trade;
    const id = await workWithDeposit(trade);
    // The handover comes before settling, so both computers know the same sale and both can undo
    // it.
    await handOver(0, kind, 'balance');
    await business.settle();
    const sold = await soldOnBoth();
    const acts = [
      () => (undone === 'voided' ? voidIt(0) : takeAllBack(0, sold[0])),
      () => takeAllBack(1, sold[1]),
    ] as const;
    await acts[first]!();
    await acts[1 - first]!();
    // The sale was undone twice, but the deposit is released once: 2200 holds -1000, not -2000.
    const held = { status: statuses.reopened, owed: 0, ledger: JSON.stringify({ 2200: -1000 }) };
    expect(await afterSync(booksOf(kind))).toEqual(held);

    // It pays for the next handover, and can't be given back as well.
    await handOver(1, kind, 'balance');
    expect(await afterSync(booksOf(kind))).toEqual({ status: statuses.paid, owed: 0, ledger: '{}' });
    // Asked after the second handover: the deposit has been spent on it, so none of it may be
    // offered for a refund.
    expect(await computers[0].call('deposits.forWork', { kind, id })).toMatchObject([{ left_over: false }]);
  },
);

test.each([appointmentCase, gymCase, repairCase])(
  '$kind that both computers charged stays paid when one of the two sales is voided',
  async ({ kind, part, create, statuses }) => {
    await create(computers[0], await tills[0].customer({ name: 'Ann' }));
    await business.settle();
    // Both computers sell the same work before they hear of each other, so there are two paid
    // sales. The array keeps them in the order of the computers, which the lookup below relies on.
    const sales = [await handOver(0, kind, part), await handOver(1, kind, part)];
    const work = `SELECT w.status, s.uuid, s.status AS sale FROM ${kind}s w LEFT JOIN sales s ON s.id = w.sale_id`;
    // The work can point to one sale, and the uuid tells which, as it is the same on both
    // computers while the row ids are not.
    const { uuid } = await afterSync(work);
    const named = sales.findIndex(({ sale }) => sale.uuid === uuid);
    // The sale is voided where it was made, under the id that this computer gave it. That is the
    // hard case, since the work refers to the very sale that goes away.
    await tills[named]!.voidSale(sales[named]!.sale.id);
    // The work now has to point to the remaining sale and keep its paid status, since that one was
    // paid as well.
    const other = { uuid: sales[1 - named]!.sale.uuid, sale: 'completed' };
    expect(await afterSync(work)).toEqual({ status: statuses.paid, ...other });
  },
);

test('an appointment whose sale was voided can be charged again, though another computer edited it since', async () => {
  const id = await appointmentCase.create(computers[0], await tills[0].customer({ name: 'Ann' }));
  const { sale } = await handOver(0, 'appointment', 'charge');
  await business.settle();
  await tills[0].voidSale(sale.id);
  const there = tills[1].value<number>('SELECT id FROM appointments');
  // This save comes after the void and comes from a copy that still shows the appointment as paid.
  // It may not bring the voided sale back.
  await computers[1].call('appointments.saveDetails', { id: there });
  expect(await afterSync('SELECT status, sale_id FROM appointments')).toEqual({
    status: 'done',
    sale_id: null,
  });
  // With the sale gone the appointment returns to the list of work to be charged, as its one
  // entry.
  expect(await computers[0].call('tradeWork.open', {})).toMatchObject([{ kind: 'appointment', id }]);
});

test.each([0, 1] as const)(
  'an appointment stays as it was paid, though another computer changed it meanwhile (%i first)',
  async (first) => {
    const customer_id = await tills[0].customer({ name: 'Ann' });
    const starts_at = `${today()}T10:00:00`;
    const cut = { service: 'Cut', price: 2500, staff_user_id: tills[0].personId('manager') };
    const id = await computers[0].call('appointments.save', { ...cut, starts_at, customer_id });
    // The status is moved on step by step and settled, so both computers hold a finished
    // appointment before one charges it and the other rewrites it.
    for (const status of ['arrived', 'done'] as const)
      await computers[0].call('appointments.setStatus', { id, status });
    await business.settle();
    const there = tills[1].value<number>('SELECT id FROM appointments');
    const wash = { service: 'Cut and wash', price: 3000, staff_user_id: tills[1].personId('owner') };
    // One computer charges 2500 for the cut while the other changes service, price and person.
    // Both orders are run, because the edit must lose even when it is the later one.
    const acts = [
      () => handOver(0, 'appointment', 'charge'),
      () => computers[1].call('appointments.save', { ...wash, id: there, starts_at, customer_name: 'Ann' }),
    ] as const;
    await acts[first]!();
    await acts[1 - first]!();
    const paid = `SELECT service, price, full_name, s.total FROM appointments a
      LEFT JOIN users u ON u.id = staff_user_id LEFT JOIN sales s ON s.id = sale_id`;
    // Service, price and person all match what was paid for, and the price equals the total of the
    // sale. Mixing the two versions, such as 3000 against a total of 2500, would fail.
    expect(await afterSync(paid)).toEqual({
      service: 'Cut',
      price: 2500,
      full_name: 'Musa Manager',
      total: 2500,
    });
  },
);

test('a handover from before ranks were kept stays voided', async () => {
  await laundryWithDeposit();
  const { sale } = await handOver(0, 'laundry_ticket', 'balance');
  await business.settle();
  for (const { db } of computers) {
    // Puts the tickets into the state of a database that had no ranks, with 0 everywhere, and then
    // runs the migration on it. Both computers get this, as each would migrate its own database.
    db.exec('UPDATE laundry_tickets SET state_rank = 0');
    earlierStateRanks.up(db);
  }
  // The void has to count as later than the handover, whose rank came from the migration.
  // Otherwise the ticket would go back to collected after the exchange.
  await tills[0].voidSale(sale.id);
  expect(await afterSync('SELECT status, sale_id FROM laundry_tickets')).toEqual({
    status: 'ready',
    sale_id: null,
  });
});

test('a deposit pays for one of two handovers, and voiding the other leaves the work handed over', async () => {
  await laundryWithDeposit();
  await handOver(1, 'laundry_ticket', 'balance');
  const { sale } = await handOver(0, 'laundry_ticket', 'balance');
  // 200 of deposit and 600 from each handover make 1400 in cash. The deposit can't pay for both
  // sales, so one of them is short by 200.
  const twice = { owed: 200, on_sales: 200, ledger: JSON.stringify({ 1000: 1400, 1100: 200 }) };
  expect(await afterSync(MONEY)).toEqual({ status: 'collected', ...twice });
  await tills[0].voidSale(sale.id);
  // The void pays 600 back, 1400 - 600 = 800, which is the price of one wash. The deposit belongs
  // to the remaining sale, so the debt of 200 goes too, and the ticket stays collected.
  const once = { owed: 0, on_sales: 0, ledger: JSON.stringify({ 1000: 800 }) };
  expect(await afterSync(MONEY)).toEqual({ status: 'collected', ...once });
});

test.each([
  { first: 0, payer: 0 },
  { first: 0, payer: 1 },
  { first: 1, payer: 0 },
  { first: 1, payer: 1 },
] as const)(
  'a membership that was paid counts, wherever it was cancelled unpaid ($first first, paid on $payer)',
  async ({ first, payer }) => {
    const customer_id = await tills[0].customer({ name: 'Ann' });
    const plan = { name: 'Month', duration_days: 30, visit_limit: 10, price: 3000 };
    const { id: plan_id } = await computers[0].call('gym.savePlan', plan);
    await computers[0].call('gym.createPending', { customer_id, plan_id });
    await business.settle();
    const ids = tills.map((till) => till.value<number>('SELECT id FROM gym_memberships'));
    // The computer that doesn't take the payment is the one that cancels, so both roles are tried
    // on both sides and in both orders.
    const other = payer ? 0 : 1;
    const acts = [
      () => computers[other].call('gym.cancel', { id: ids[other]!, reason: 'Never came' }),
      () => handOver(payer, 'gym_membership', 'full'),
    ] as const;
    await acts[first]();
    await acts[1 - first]!();
    // sale_id > 0 asks whether there is a sale at all, since its number may differ between the
    // computers. For a NULL the result is NULL, not 1.
    const membership = 'SELECT status, cancelled_reason, sale_id > 0 AS sold FROM gym_memberships';
    expect(await afterSync(membership)).toEqual({ status: 'active', cancelled_reason: null, sold: 1 });

    // Whoever cancels a paid one means it, also while another computer freezes it.
    await computers[0].call('gym.cancel', { id: ids[0]!, reason: 'Moved away' });
    await computers[1].call('gym.freeze', { id: ids[1]! });
    expect(await afterSync(membership)).toMatchObject({ status: 'cancelled' });
  },
);

test('people are told of two clients to whom two computers gave one time with the same person', async () => {
  const day = addDays(today(), 3);
  const book = (at: 0 | 1, customer_name: string, time: string) =>
    computers[at].call('appointments.save', {
      ...{ customer_name, service: 'Braids', price: 4500, starts_at: `${day}T${time}`, duration_minutes: 60 },
      staff_user_id: tills[at].personId('manager'),
    });
  // Both bookings take 60 minutes with the same person, so 10:00 to 11:00 and 10:30 to 11:30
  // overlap. Neither computer can refuse its booking, as it doesn't know of the other.
  await book(0, 'Ann', '10:00');
  await book(1, 'Bola', '10:30');
  // Moved out of the way before anybody heard of it.
  const id = await book(0, 'Chi', '14:00');
  await book(1, 'Dayo', '14:00');
  // Saved with its id, so this moves Chi from 14:00 to 16:00. When the computers meet, Dayo has
  // 14:00 alone and there is nothing to report.
  await computers[0].call('appointments.save', {
    ...{ id, customer_name: 'Chi', service: 'Braids', price: 4500, starts_at: `${day}T16:00` },
    staff_user_id: tills[0].personId('manager'),
  });
  await business.settle();
  const notices = `SELECT title FROM notifications WHERE kind = 'appointment_booked_twice'`;
  const titles = computers.map(({ db }) =>
    db
      .prepare(notices)
      .all()
      .map(({ title }) => title),
  );
  // One notice on each computer, naming both clients in order of time. The pattern leaves the date
  // open but ends right after the second client, so Chi and Dayo can't be in it.
  const told = [expect.stringMatching(/^Musa Manager is booked twice on .*: Ann 10:00, Bola 10:30$/)];
  expect(titles).toEqual([told, told]);
});

test('a membership stays frozen, and keeps the days that it gained, though another computer edited it later', async () => {
  const id = await gymCase.create(computers[0], await tills[0].customer({ name: 'Ann' }));
  await handOver(0, 'gym_membership', 'full');
  await business.settle();
  const there = tills[1].value<number>('SELECT id FROM gym_memberships');
  const membership = 'SELECT status, auto_renew, frozen_on, ends_on FROM gym_memberships';
  const { ends_on } = await afterSync(membership);

  await computers[0].call('gym.freeze', { id });
  await computers[1].call('gym.setAutoRenew', { id: there, on: true });
  // Both edits survive: the freeze from one computer and the renewal setting from the later one.
  // ends_on is unchanged, because days are gained when the pause ends, not while it lasts.
  expect(await afterSync(membership)).toMatchObject({ status: 'frozen', auto_renew: 1, ends_on });

  // Makes the pause five days old by writing to both databases directly. They need the same dates,
  // as this bypasses the exchange.
  const frozen_on = addDays(today(), -5);
  for (const { db } of computers)
    db.prepare('UPDATE gym_memberships SET starts_on = ?, frozen_on = ?').run(frozen_on, frozen_on);
  await computers[0].call('gym.unfreeze', { id });
  await computers[1].call('gym.setAutoRenew', { id: there, on: false });
  // The pause lasted 5 days, so the end moves by 5. The later edit came from a copy that was still
  // frozen with the old end, and may restore neither.
  const gained = { ends_on: addDays(String(ends_on), 5), frozen_on: null };
  expect(await afterSync(membership)).toEqual({ status: 'active', auto_renew: 0, ...gained });

  // A new pause outlasts the end of one that this computer had not heard of.
  await computers[1].call('gym.freeze', { id: there });
  await computers[1].call('gym.unfreeze', { id: there });
  // Lets the clock move on, so that the pause below is later than the one that just ended on the
  // other computer. Within one millisecond the two could not be told apart by time.
  await wait(2);
  await computers[0].call('gym.freeze', { id });
  expect(await afterSync(membership)).toMatchObject({ status: 'frozen', frozen_on: today() });
});

test('what was given back of a card of visits stays given back, though another computer edited it later', async () => {
  const customer_id = await tills[0].customer({ name: 'Ann' });
  const card = { name: 'Card', duration_days: 90, visit_limit: 10, price: 3000 };
  const { id: plan_id } = await computers[0].call('gym.savePlan', card);
  await computers[0].call('gym.createPending', { customer_id, plan_id });
  const sold = await handOver(0, 'gym_membership', 'full');
  await business.settle();
  // Returns 0.4 of the card, which is 4 of its 10 visits, so 6 remain. The second computer then
  // saves a copy that still says 10.
  await tills[0].refund(sold, [0.4]);
  const there = tills[1].value<number>('SELECT id FROM gym_memberships');
  await computers[1].call('gym.setAutoRenew', { id: there, on: true });
  const membership = 'SELECT visit_limit, auto_renew FROM gym_memberships';
  expect(await afterSync(membership)).toEqual({ visit_limit: 6, auto_renew: 1 });
});

test.each(['is edited', 'is sold', 'comes forward'])(
  'a renewal that %s while another computer resumes the pause before it begins after the days that this gained',
  async (what) => {
    const customer_id = await tills[0].customer({ name: 'Ann' });
    const id = await gymCase.create(computers[0], customer_id);
    await handOver(0, 'gym_membership', 'full');
    await business.settle();
    // Starts a renewal and sells it on one computer. handOver takes the newest membership, which
    // is the renewal that was just created.
    const renew = async (at: 0 | 1) => {
      const ann = tills[at].value<number>(`SELECT id FROM customers WHERE name = 'Ann'`);
      await computers[at].call('gym.startRenewal', { customer_id: ann });
      await handOver(at, 'gym_membership', 'full');
    };
    // Sets the scene for the three cases: a sold renewal to edit, none yet, or two in a row. With
    // two, voiding the sale of the first lets the second come forward.
    if (what !== 'is sold') await renew(0);
    if (what === 'comes forward') await renew(0);
    await computers[0].call('gym.freeze', { id });
    await business.settle();
    // ?1 stands twice for one bound value, so start and freeze fall on the same day, five days
    // ago. Renewals aren't frozen and keep their dates.
    const paused = `UPDATE gym_memberships SET starts_on = ?1, frozen_on = ?1 WHERE status = 'frozen'`;
    for (const { db } of computers) db.prepare(paused).run(addDays(today(), -5));

    await computers[0].call('gym.unfreeze', { id });
    if (what === 'is sold') await renew(1);
    else if (what === 'comes forward')
      await tills[1].voidSale(tills[1].value('SELECT MAX(id) - 1 FROM sales'));
    else {
      const renewal = tills[1].value<number>('SELECT MAX(id) FROM gym_memberships');
      await computers[1].call('gym.setAutoRenew', { id: renewal, on: true });
    }
    const periods = `SELECT MAX(ends_on) FILTER (WHERE starts_on <= '${today()}') AS ends_on,
      MAX(starts_on) AS renewed_on, COUNT(*) AS sold FROM gym_memberships WHERE status = 'active'`;
    // A period of 30 days from today ends on day 29, and the pause of 5 days moves that to day 34.
    // The renewal follows on day 35 without gap or overlap, and two memberships are active in all
    // three cases.
    const ends_on = addDays(today(), 34);
    expect(await afterSync(periods)).toEqual({ ends_on, renewed_on: addDays(ends_on, 1), sold: 2 });
  },
);

test.each([0, 1] as const)(
  'a renewal that two computers sold is paid for once more, after the first (%i first)',
  async (first) => {
    const customer_id = await tills[0].customer({ name: 'Ann' });
    await gymCase.create(computers[0], customer_id);
    await handOver(0, 'gym_membership', 'full');
    await business.settle();
    // No settling between the rounds, so the second computer sells its renewal without knowing of
    // the first one.
    for (const at of [first, 1 - first] as (0 | 1)[]) {
      const ann = tills[at].value<number>(`SELECT id FROM customers WHERE name = 'Ann'`);
      await computers[at].call('gym.startRenewal', { customer_id: ann });
      await handOver(at, 'gym_membership', 'full');
    }
    await business.settle();
    const periods = await afterSync(
      `SELECT group_concat(starts_on || status, ' ') AS paid FROM (SELECT * FROM gym_memberships ORDER BY created_at)`,
    );
    // Periods of 30 days in a row: days 0, 30 and 60. Two renewals that both began on day 30 would
    // cost the customer a month that they paid for.
    const starts = [0, 30, 60].map((days) => `${addDays(today(), days)}active`);
    expect(periods).toEqual({ paid: starts.join(' ') });
  },
);

test('who trains on a renewal gains no days when the pause of the visits they had used up is resumed elsewhere', async () => {
  const customer_id = await tills[0].customer({ name: 'Ann' });
  // Sells a plan and checks the customer in once. Called with 1, that one visit uses the plan up;
  // called without a limit, the plan is stored with visit_limit NULL, which the query below goes
  // by.
  const sell = async (visit_limit?: number) => {
    const plan = { name: `Plan ${visit_limit}`, duration_days: 30, price: 3000, visit_limit };
    const { id: plan_id } = await computers[0].call('gym.savePlan', plan);
    const { id } = await computers[0].call('gym.createPending', { customer_id, plan_id });
    await handOver(0, 'gym_membership', 'full');
    await computers[0].call('gym.checkIn', { customer_id });
    return id;
  };
  const visits = await sell(1);
  await sell();
  await computers[0].call('gym.freeze', { id: visits });
  await business.settle();
  // Five days pass.
  for (const { db } of computers)
    for (const column of ['starts_on', 'ends_on', 'frozen_on'])
      db.exec(`UPDATE gym_memberships SET ${column} = date(${column}, '-5 days')`);
  await computers[1].call('gym.unfreeze', {
    id: tills[1].value<number>(`SELECT id FROM gym_memberships WHERE status = 'frozen'`),
  });
  const renewal = 'SELECT starts_on, ends_on FROM gym_memberships WHERE visit_limit IS NULL';
  // 30 days from today end on day 29, and the shift of five days makes that 24. The renewal was in
  // use during the pause, so resuming the other membership may not push it back.
  expect(await afterSync(renewal)).toEqual({
    starts_on: addDays(today(), -5),
    ends_on: addDays(today(), 24),
  });
});

test.each([0, 1] as const)(
  'a customer or supplier who was deleted comes back with a debt, and a product with stock (%i first)',
  async (first) => {
    const tea = await tills[0].product();
    const buyer = buyerOf(computers[0]);
    const supplier_id = await buyer.supplier('Mill');
    const goods = await buyer.product({ name: 'Flour' });
    await buyer.order([{ ...goods, quantity: 1, unit_cost: 500 }], { supplier_id });
    const ann = await tills[0].customer({ name: 'Ann' });
    await business.settle();
    // The highest id is the record that was created last, which here is Ann among the customers
    // and the one purchase order.
    const there = (table: string) => tills[1].value<number>(`SELECT MAX(id) FROM ${table}`);
    const acts = [
      async () => {
        await computers[0].call('customers.delete', { id: ann });
        await computers[0].call('suppliers.delete', { id: supplier_id });
        await computers[0].call('products.delete', { id: goods.product_id });
      },
      async () => {
        // Tea was created before flour, so it has the lowest id. The spread keeps its other
        // details and replaces the id with the second computer's.
        const line = tills[1].line({ ...tea, id: tills[1].value('SELECT MIN(id) FROM products') });
        await tills[1].sell([line], [], { customer_id: there('customers') });
        const order = await computers[1].call('purchasing.get', { id: there('purchase_orders') });
        // The goods arrive on an order that was placed before settling, so the first computer
        // deletes supplier and product while there is nothing owed and nothing in stock yet.
        await buyerOf(computers[1]).receive(order, [1]);
      },
    ] as const;
    await acts[first]();
    await acts[1 - first]!();
    await business.settle();
    for (const shop of computers) {
      assertConsistent(shop.db);
      const { rows: customers } = await shop.call('customers.list', { withBalance: true });
      // A deleted customer with a debt of 1000 would be money that nobody asks for, so Ann is
      // active again. The same goes for the mill with its 500 and for the one flour in stock
      // below.
      expect(customers).toMatchObject([{ name: 'Ann', account_balance: 1000, is_active: 1 }]);
      const { rows: suppliers } = await shop.call('suppliers.list', { withBalance: true });
      expect(suppliers).toMatchObject([{ name: 'Mill', balance: 500, is_active: 1 }]);
      const { rows: stock } = await shop.call('inventory.levels', { search: 'Flour' });
      expect(stock).toMatchObject([{ name: 'Flour', quantity: 1 }]);
    }
  },
);

test('who paid their debt and was deleted stays deleted, and so do goods that were written off', async () => {
  const tea = await tills[0].product();
  const milk = await tills[0].product({ name: 'Milk', opening_stock: 1 });
  await tills[0].sell([tills[0].line(tea)], [], { customer_id: await tills[0].customer({ name: 'Ann' }) });
  await business.settle();
  const ann = tills[1].value<number>(`SELECT id FROM customers WHERE name = 'Ann'`);
  const product_id = tills[1].value<number>(`SELECT id FROM products WHERE name = 'Milk'`);
  // Changes are applied 40 at a time, so the deletions are here before the payment and the stock movement.
  for (let i = 0; i < 36; i++) await tills[1].customer({ name: `Customer ${i}` });
  // 1000 is the price of the tea that Ann took on credit, so her account is at 0 when she is
  // deleted. The milk below likewise goes from 1 to 0 first.
  await computers[1].call('customers.receivePayment', { customer_id: ann, amount: 1000 });
  const warehouse_id = computers[1].warehouseId;
  await computers[1].call('inventory.adjust', { product_id, warehouse_id, quantity: -1, reason: 'damage' });
  await computers[1].call('customers.delete', { id: ann });
  await computers[1].call('products.delete', { id: product_id });
  const deleted = `SELECT (SELECT group_concat(name) FROM customers WHERE deleted_at IS NOT NULL) AS customers,
    (SELECT group_concat(name) FROM products WHERE deleted_at IS NOT NULL) AS products`;
  // For a moment the other computer has a deleted customer with a debt and a deleted product with
  // stock. That may not revive them for good, as the payment and the write-off are still to come.
  expect(await afterSync(deleted)).toEqual({ customers: 'Ann', products: milk.name });
});

test('a customer owes what both computers sold on credit, whatever happened to their record', async () => {
  const tea = await tills[0].product();
  await tills[0].customer({ name: 'Ann', phone: '1' });
  await business.settle();
  const ids = tills.map((till) => till.value(`SELECT id FROM customers WHERE name = 'Ann'`));
  const teas = tills.map((till) => till.value('SELECT id FROM products'));
  const sell = (index: 0 | 1, quantity: number) =>
    tills[index].sell([tills[index].line({ ...tea, id: teas[index]! }, quantity)], [], {
      customer_id: ids[index]!,
    });
  await sell(0, 2);
  await sell(1, 3);
  // This edit falls between two credit sales on the other computer. The sale after it may not put
  // the former phone number back, nor may the edit reset the balance.
  await computers[0].call('customers.save', { id: ids[0]!, name: 'Ann', phone: '2' });
  await sell(1, 1);
  const ann = `SELECT account_balance, phone FROM customers WHERE name = 'Ann'`;
  // 2 + 3 + 1 pieces at 1000 make 6000: the debt is added up from the sales of both sides.
  expect(await afterSync(ann)).toEqual({ account_balance: 6000, phone: '2' });
});

test('credit pays the sale that was made first, whichever computer used it', async () => {
  const tea = await tills[0].product();
  const ann = await tills[0].customer({ name: 'Ann' });
  const returned = await tills[0].sell([tills[0].line(tea)], [tills[0].pay('cash', 1000)], {
    customer_id: ann,
  });
  await business.settle();
  const sell = (index: 0 | 1, quantity: number) => {
    const till = tills[index];
    const customer_id = till.value(`SELECT id FROM customers WHERE name = 'Ann'`);
    return till.sell([till.line({ ...tea, id: till.value('SELECT id FROM products') }, quantity)], [], {
      customer_id,
    });
  };
  await sell(1, 1);
  // The paid tea comes back as credit, 1000. The other computer has not heard of this credit, so
  // its sale one line above stays unpaid for now.
  await tills[0].refund(returned, [1], { refund_method_id: tills[0].methodId('credit') });
  // On its own, the first computer puts the 1000 towards its own sale of 2000, which leaves 1000.
  expect((await sell(0, 2)).sale).toMatchObject({ paid_total: 1000, balance_due: 1000 });
  const owing = `SELECT json_group_array(balance_due ORDER BY total) AS owing,
    (SELECT account_balance FROM customers WHERE name = 'Ann') AS account FROM sales WHERE due_date IS NOT NULL`;
  // After the exchange the credit moves to the older sale, made on the second computer. That one
  // of 1000 is paid and the one of 2000 is open in full. The account is 2000 either way, and
  // ordering by total keeps the list stable.
  expect(await afterSync(owing)).toEqual({ owing: '[0,2000]', account: 2000 });
});

test('a customer who wants no more offers gets none, though another computer edited them later', async () => {
  await tills[0].customer({ name: 'Ann', phone: '0801' });
  // A function, not a value, because it is needed twice: before settling for the first computer's
  // id, and afterwards for both.
  const ann = () => tills.map((till) => till.value(`SELECT id FROM customers WHERE name = 'Ann'`));
  await computers[0].call('crm.setConsent', { customer_id: ann()[0]!, consent: true });
  await business.settle();
  const [here, there] = ann();
  addRow(computers[1].db, 'notification_transports', { channel: 'whatsapp', is_enabled: 1 });
  // The message is queued while this computer still has the consent. That makes it possible to
  // check below that a queued offer is withdrawn too.
  expect(await computers[1].call('atelier.broadcast', { message: 'Sale' })).toMatchObject({ queued: 1 });
  await computers[0].call('crm.setConsent', { customer_id: here!, consent: false });
  await computers[1].call('customers.save', { id: there!, name: 'Ann', address: '2 New Street' });
  expect(await afterSync(`SELECT marketing_consent, address FROM customers WHERE name = 'Ann'`)).toEqual({
    marketing_consent: 0,
    address: '2 New Street',
  });
  // The withdrawn consent reaches back to what was waiting: the one queued offer is gone from the
  // second computer.
  expect(tills[1].value('SELECT COUNT(*) FROM notification_outbox')).toBe(0);
});

test('whoever takes over the automatic messages repeats none, and does not take them over while offline', async () => {
  const start = today();
  const customer_id = await tills[0].customer({
    name: 'Ann',
    phone: '0801 555 0100',
    email: 'ann@example.com',
  });
  const { sale } = await tills[0].sell([tills[0].line(await tills[0].product())], [], { customer_id });
  await computers[0].call('sales.setDueDate', { id: sale.id, due_date: addDays(start, 2) });
  const profile_id = (await computers[0].call('atelier.saveProfile', { customer_id, label: 'Self' })).id;
  const values = [{ field_code: 'hip', value: 40 }];
  await computers[0].call('atelier.recordMeasurements', { profile_id, measured_at: '2020-01-01', values });
  const plan = { name: 'Nine days', duration_days: 9, price: 1000 };
  const { id: plan_id } = await computers[0].call('gym.savePlan', plan);
  await computers[0].call('gym.createPending', { customer_id, plan_id });
  await handOver(0, 'gym_membership', 'full');
  // With the time zone at UTC, noon UTC falls on the intended day, wherever the test runs.
  await computers[0].call('settings.update', { timezone: 'UTC', credit: { reminders: { enabled: true } } });
  for (const { db } of computers) {
    for (const channel of ['email', 'whatsapp'])
      addRow(db, 'notification_transports', { channel, is_enabled: 1 });
  }
  // Runs the three scans as if it were noon on the given day, and returns the sources of the
  // messages that this added. heard is the day of the last contact with the other computer; by
  // default it is the same day, and an earlier one plays a computer that is offline.
  const remind = (index: 0 | 1, day: number, heard = day) => {
    const { app, db, platform } = computers[index];
    const noon = (days: number) => new Date(`${addDays(start, days)}T12:00:00Z`);
    writeState(db, LAST_PULL_AT, noon(heard).toISOString());
    // Remembers the highest id before the scans, so messages from earlier days don't count. IFNULL
    // covers an empty outbox.
    const newest = tills[index].value('SELECT IFNULL(MAX(id), 0) FROM notification_outbox');
    // The scans are called directly rather than through a shop call, so they are given this
    // computer's platform here.
    runWithPlatform(platform, () => {
      scanRemindersAt(app, noon(day));
      scanDues(app, noon(day));
      scan(app.serviceContext(), noon(day).toISOString());
    });
    return db
      .prepare<{ source: string }>('SELECT source FROM notification_outbox WHERE id > ? ORDER BY source')
      .all(newest)
      .map(({ source }) => source);
  };
  const payment = 'customer.payment_reminder';
  expect([0, 4].map((day) => remind(0, day))).toEqual([
    [payment, 'reminder.remeasure'],
    [payment, 'gym_dues'],
  ]);
  await business.settle();
  // It is day 8, but this computer last heard from the others on day 4, so it may not send
  // anything in their place.
  expect(remind(1, 8, 4)).toEqual([]);
  // In touch again, it repeats none of what the first computer sent on days 0 and 4: day 8 is
  // empty. On day 9 the next payment reminder falls due, a week after the due date on day 2, and
  // day 16 brings nothing more.
  expect([8, 9, 16].map((day) => remind(1, day))).toEqual([[], [payment], []]);
});

test('points of both computers add up', async () => {
  await tills[0].customer({ name: 'Ann' });
  await business.settle();
  for (const [index, points] of [100, 50].entries()) {
    const customer_id = tills[index]!.value(`SELECT id FROM customers WHERE name = 'Ann'`);
    await computers[index]!.call('customers.adjustPoints', { customer_id, points, note: 'Birthday' });
  }
  const ann = `SELECT loyalty_points, lifetime_points,
    (SELECT COUNT(*) FROM loyalty_transactions) AS movements FROM customers WHERE name = 'Ann'`;
  // 100 + 50, with two movements behind it. If the balance travelled as a figure, the later one
  // would replace the other and leave 100 or 50.
  expect(await afterSync(ann)).toEqual({ loyalty_points: 150, lifetime_points: 150, movements: 2 });
});

test('points follow the parts of a sale that each computer took back', async () => {
  for (const shop of computers) updateSettings(shop.ctx(), { loyalty: { enabled: true } });
  const tea = await tills[0].product();
  const customer_id = await tills[0].customer({ name: 'Ann' });
  await computers[0].call('customers.adjustPoints', { customer_id, points: 1000, note: 'Birthday' });
  // Four teas cost 4000, of which 3000 is cash, and the 1000 points cover the rest.
  await tills[0].sell([tills[0].line(tea, 4)], [tills[0].pay('cash', 3000)], {
    customer_id,
    redeem_points: 1000,
  });
  await business.settle();
  const sold = await soldOnBoth();
  await takeBack(0, sold, 2);
  await takeBack(1, sold, 2);
  const ann = `SELECT loyalty_points, lifetime_points FROM customers WHERE name = 'Ann'`;
  // Between them the computers took back all four teas, two each. So the redeemed points return in
  // full, and whatever the sale had earned is gone from both balances.
  expect(await afterSync(ann)).toEqual({ loyalty_points: 1000, lifetime_points: 1000 });
});

test('what both computers received is owed to the supplier, in stock at one cost, and off the order', async () => {
  const buyers = computers.map(buyerOf);
  const goods = await buyers[0]!.product({ cost_price: 0 });
  const supplier_id = await buyers[0]!.supplier('Mill');
  const order = await buyers[0]!.order([{ ...goods, quantity: 10, unit_cost: 100 }], { supplier_id });
  await business.settle();
  // Receiving needs the order as the receiving computer knows it, with its own ids for order and
  // items.
  const orders = await Promise.all(
    computers.map((shop, index) =>
      shop.call('purchasing.get', { id: tills[index]!.value<number>('SELECT id FROM purchase_orders') }),
    ),
  );
  expect(order.items).toHaveLength(1);
  await buyers[0]!.receive(orders[0]!, [4]);
  await buyers[1]!.receive(orders[1]!, [{ quantity: 3, unit_cost: 200 }]);
  // The order as read on a computer carries that computer's supplier id, so the payments below
  // need no further lookup.
  const [first, second] = orders.map((found) => ({
    supplier_id: found.supplier_id,
    purchase_order_id: found.id,
  }));
  await computers[0].call('suppliers.pay', { ...first!, amount: 100 });
  await computers[1].call('suppliers.pay', { ...second!, amount: 50 });
  await computers[0].call('suppliers.save', { id: supplier_id, name: 'Old Mill' });
  const figures = await afterSync(
    `SELECT s.name, s.balance, o.status, o.paid_total, i.received_quantity,
       (SELECT SUM(quantity) FROM inventory_levels) AS stock,
       (SELECT cost_price FROM products) AS cost_price
     FROM suppliers s JOIN purchase_orders o ON o.supplier_id = s.id JOIN purchase_order_items i ON i.purchase_order_id = o.id`,
  );
  // 4 at 100 and 3 at 200 cost 1000, less 100 and 50 paid leaves 850. The cost per piece is 1000 /
  // 7 = 142.86, rounded to 143. 7 of the 10 ordered have arrived, so the order stays partially
  // received.
  expect(figures).toEqual({
    name: 'Old Mill',
    balance: 850,
    status: 'partially_received',
    paid_total: 150,
    received_quantity: 7,
    stock: 7,
    cost_price: 143,
  });
});

test('an order that one computer closes stays closed, though the other one received some of it meanwhile', async () => {
  const buyer = buyerOf(computers[0]);
  const { id } = await buyer.order([{ ...(await buyer.product()), quantity: 10, unit_cost: 100 }]);
  await buyer.receive(await computers[0].call('purchasing.get', { id }), [4]);
  await business.settle();
  // Closes the order by hand with 4 of 10 received. 7 of 10 would otherwise count as partially
  // received, so the status that somebody set has to outweigh the count.
  await computers[0].call('purchasing.setStatus', { id, status: 'received' });
  const there = tills[1].value<number>('SELECT id FROM purchase_orders');
  await buyerOf(computers[1]).receive(await computers[1].call('purchasing.get', { id: there }), [3]);
  const figures = `SELECT status, (SELECT balance FROM suppliers) AS balance,
    (SELECT SUM(quantity) FROM inventory_levels) AS stock FROM purchase_orders`;
  // The goods that came in meanwhile still count: 4 + 3 pieces are in stock, and 700 is owed for
  // them.
  expect(await afterSync(figures)).toEqual({ status: 'received', balance: 700, stock: 7 });
});

test('no more goes back to a supplier than had arrived, though two computers sent the same cases back', async () => {
  const buyers = computers.map(buyerOf);
  const goods = await buyers[0]!.product({ caseOf: 12, cost_price: 0 });
  const { id } = await buyers[0]!.order([{ ...goods, quantity: 5, unit_cost: 1200, tax_rate: 10 }]);
  await buyers[0]!.receive(await computers[0].call('purchasing.get', { id }), [5]);
  await business.settle();
  for (const [index, buyer] of buyers.entries()) {
    const there = tills[index]!.value<number>('SELECT id FROM purchase_orders');
    // Either computer may send 4 of the 5 cases back, but together that makes 8. The 3 beyond what
    // had arrived may not take stock, the supplier's balance or the ledger past 0.
    await buyer.sendBack(await computers[index]!.call('purchasing.get', { id: there }), [4]);
  }
  const figures = `SELECT balance, (SELECT SUM(quantity) FROM inventory_levels) AS stock,
    (SELECT json_group_object(posted_as, value) FROM (SELECT posted_as, SUM(debit - credit) AS value FROM journal_lines
      GROUP BY 1 HAVING value <> 0)) AS ledger FROM suppliers`;
  expect(await afterSync(figures)).toEqual({ balance: 0, stock: 0, ledger: '{}' });
});

test('goods that one computer oversold while another received them get one cost', async () => {
  await computers[0].call('settings.update', { pos: { allow_negative_stock: true } });
  const tea = await tills[0].product({ opening_stock: 5 });
  await business.settle();
  // Orders and receives in one go, so that the stock and the unit cost of this delivery take
  // effect on one computer at once.
  const receive = async (index: 0 | 1, quantity: number, unit_cost: number) => {
    const buyer = buyerOf(computers[index]);
    const product_id = tills[index].value<number>('SELECT id FROM products');
    await buyer.receive(await buyer.order([{ product_id, quantity, unit_cost }]), [quantity]);
  };
  const sell = (quantity: number) =>
    tills[0].sell([tills[0].line(tea, quantity)], [tills[0].pay('cash', quantity * 1000)]);
  await sell(5);
  await receive(1, 10, 1000);
  await sell(2);
  await receive(0, 4, 200);
  const costs = tills.map((till) => till.value('SELECT cost_price FROM products'));
  // The first computer had sold out and was at -2, so its delivery at 200 sets the cost alone. The
  // second still saw 5 in stock: with those at 600, (5 × 600 + 10 × 1000) / 15 = 866.67, which
  // rounds to 867.
  expect(costs).toEqual([200, 867]);
  // 8 at 10.00, and 4 at 2.00, as on one computer.
  expect(await afterSync('SELECT cost_price FROM products')).toEqual({ cost_price: 733 });
});

test('two payments with one number keep it where the payment was made first', async () => {
  // Both computers create their own customer, sale and payment before settling, so both give out
  // the first receipt number.
  const sell = async (index: 0 | 1) => {
    const customer_id = await tills[index].customer({ name: 'Ann' });
    await tills[index].sell([tills[index].line(await tills[index].product())], [], { customer_id });
    return computers[index].call('payments.record', { customer_id, amount: 1000 });
  };
  await sell(0);
  await sell(1);
  await business.settle();
  for (const { db } of computers) {
    const numbers = db.prepare('SELECT receipt_no FROM customer_payments ORDER BY created_at').all();
    // The earlier payment keeps its number and the later one gets four hex digits appended. Both
    // databases must agree on which is which, as one of the numbers is on paper already.
    expect(numbers).toEqual([
      { receipt_no: 'RCV-000001' },
      { receipt_no: expect.stringMatching(/^RCV-000001-[0-9A-F]{4}$/) },
    ]);
  }
});

test('a number that two computers printed leads to both papers’ sales and garments', async () => {
  const printed = [];
  for (const [index, name] of ['Ann', 'Bola'].entries()) {
    const [shop, till] = [computers[index]!, tills[index]!];
    const { sale } = await till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
    const { order, lines } = await atelierOf(shop).order({ customer_id: await till.customer({ name }) });
    printed.push([sale.receipt_no, order.order_no, lines[0]!.work_order_code]);
  }
  // Proves the premise: receipt, order and garment really carry the same numbers on both papers
  // before the computers meet.
  expect(printed[1]).toEqual(printed[0]);
  await business.settle();

  const [receipt, , garment] = printed[0] as [string, string, string];
  // Matches a number that got four hex digits appended. The optional -1 covers garment codes,
  // where the number of the garment comes last.
  const renamed = expect.stringMatching(/-[0-9A-F]{4}(-1)?$/);
  const [first, second] = computers;
  expect(await first.call('sales.byReceiptNo', { code: receipt })).toMatchObject({
    receipt_no: receipt,
    others: [{ number: renamed }],
  });
  const scanGarment = (code: string, order_id?: number) => second.call('atelier.scan', { code, order_id });
  // The scan is expected to fail, and catch turns the error into a value so that its details can
  // be read. Had the scan succeeded, there would be no choices and the test would fail below.
  const refusal = await scanGarment(garment).catch((error) => error);
  const { choices } = refusal.details as { choices: ScanChoice[] };
  expect(choices.map(({ customer_name, code }) => [customer_name, code])).toEqual([
    ['Ann', garment],
    ['Bola', renamed],
  ]);
  // Whoever gives the garment to a worker chooses too.
  expect(await second.call('atelier.lookup', { code: garment })).toMatchObject({ open: choices });
  // Naming the order along with the code settles which garment is meant, also for the one whose
  // paper shows a number that has changed since.
  for (const { code, order_id, customer_name } of choices)
    expect((await scanGarment(code, order_id)).order.customer_name).toBe(customer_name);

  // Once Ann has called hers off, only Bola's can be meant.
  const why = { reason: 'Not wanted', refund_as: 'none' } as const;
  // Ann is the first of the choices, as checked above. Once her order is cancelled, the printed
  // code alone is enough again.
  await second.call('atelier.cancel', { order_id: choices[0]!.order_id, ...why });
  expect((await scanGarment(garment)).order.customer_name).toBe('Bola');
});

test.each([0, 1] as const)(
  'an account that got a new code keeps what another computer posts to it (%i first)',
  async (first) => {
    const safe = { code: '1020', name: 'Safe', type: 'asset' } as const;
    for (const shop of computers)
      updateSettings(shop.ctx(), { modules: { accounting: true, cheques: true } });
    await computers[0].call('accounting.saveAccount', safe);
    await business.settle();
    // One computer renumbers the account from 1020 to 1030 while the other still posts to 1020: in
    // the mapping, a bank account and a cheque. All three have to follow the account.
    const acts = [
      () => {
        const id = tills[0].value<number>(`SELECT id FROM accounts WHERE code = '1020'`);
        return computers[0].call('accounting.saveAccount', { ...safe, id, code: '1030' });
      },
      async () => {
        const [, shop] = computers;
        await shop.call('accounting.saveMapping', { mapping: { 1000: '1020' } });
        await shop.call('cheques.saveBankAccount', { name: 'Safe', ledger_code: '1020' });
        const cheque = { direction: 'received', cheque_no: '7', amount: 500, purpose: 'other' } as const;
        await shop.call('cheques.record', { ...cheque, party_name: 'Tom', counter_account: '1020' });
      },
    ] as const;
    await acts[first]();
    await acts[1 - first]!();
    // Joins the two tables without a condition, which gives a single row because each holds one
    // record.
    const named = 'SELECT ledger_code, counter_account FROM bank_accounts, cheques';
    expect(await afterSync(named)).toEqual({ ledger_code: '1030', counter_account: '1030' });
    for (const shop of computers)
      expect((await shop.call('accounting.mapping')).mapping).toEqual({ 1000: '1030' });
  },
);

test('a bank account that arrives before its renumbered ledger account gets the new code', async () => {
  const [first, second] = computers;
  for (const shop of computers) updateSettings(shop.ctx(), { modules: { accounting: true, cheques: true } });
  const safe = { code: '1020', name: 'Safe', type: 'asset' } as const;
  await first.call('accounting.saveAccount', safe);
  await business.settle();
  await second.call('cheques.saveBankAccount', { name: 'Safe', ledger_code: '1020' });
  // Sends the bank account off under the old code before the ledger account is renumbered. This
  // puts it ahead of that change for whoever joins later.
  await second.app.sync.runOnce();
  const id = tills[0].value<number>(`SELECT id FROM accounts WHERE code = '1020'`);
  await first.call('accounting.saveAccount', { ...safe, id, code: '1030' });
  await business.settle();

  // With pages of one change a joining computer takes things in one at a time, so it meets the
  // bank account, still with 1020, before it has any account to match it with.
  Object.assign(business.cloud.sync.options, { keepsHistory: false, pageSize: 1 });
  const third = await business.join();
  await business.settle();
  expect(third.db.prepare('SELECT ledger_code FROM bank_accounts').get()).toEqual({ ledger_code: '1030' });
});

test('a bank account waits for its ledger account, though that has the former code of another one', async () => {
  const [first, second] = computers;
  for (const shop of computers) updateSettings(shop.ctx(), { modules: { accounting: true, cheques: true } });
  const safe = { code: '1020', name: 'Safe', type: 'asset' } as const;
  await first.call('accounting.saveAccount', safe);
  await business.settle();
  Object.assign(business.cloud.sync.options, { keepsHistory: false, pageSize: 1 });
  const id = tills[0].value<number>(`SELECT id FROM accounts WHERE code = '1020'`);
  // The first account moves to 1030, and the next line, which passes no id, opens a new one under
  // 1020. From then on 1020 means the savings account.
  await first.call('accounting.saveAccount', { ...safe, id, code: '1030' });
  await first.call('accounting.saveAccount', { ...safe, name: 'Savings' });
  await first.call('cheques.saveBankAccount', { name: 'Savings', ledger_code: '1020' });
  await first.app.sync.runOnce();
  // Both accounts are edited, so the bank account arrives before them.
  await first.call('accounting.saveAccount', { ...safe, id, code: '1030', name: 'Old safe' });
  const savings = tills[0].value<number>(`SELECT id FROM accounts WHERE name = 'Savings'`);
  await first.call('accounting.saveAccount', { ...safe, id: savings, name: 'Savings book' });
  await business.settle();
  // Taking 1020 for the former code of the old safe would turn it into 1030 and tie the bank
  // account to the wrong ledger account. It has to wait for the one that has 1020 now.
  expect(second.db.prepare('SELECT ledger_code FROM bank_accounts').get()).toEqual({ ledger_code: '1020' });
});

test('prices that two computers gave a customer group are all kept, and a removed one stays away', async () => {
  const [first, second] = computers;
  for (const name of ['Rice', 'Beans', 'Oil', 'Salt']) await tills[0].product({ name });
  await first.call('customerGroups.save', { name: 'Trade' });
  // Takes the shop and finds its till through the position in the pair, since product and group
  // have to be looked up in the same database. A price of null removes the entry.
  const setPrice = (shop: Shop, name: string, price: number | null) => {
    const till = tills[computers.indexOf(shop)]!;
    const product_id = till.value('SELECT id FROM products WHERE name = ?', name);
    const group_id = till.value('SELECT id FROM customer_groups');
    return shop.call('customerGroups.setPrices', { product_id, prices: [{ group_id, price }] });
  };
  await setPrice(first, 'Oil', 900);
  await setPrice(first, 'Salt', 500);
  await business.settle();
  await setPrice(first, 'Rice', 700);
  await setPrice(first, 'Salt', 450);
  await setPrice(second, 'Beans', 800);
  await setPrice(second, 'Oil', null);
  const prices = `SELECT group_concat(name || ' ' || price, ', ' ORDER BY name) AS prices
    FROM customer_group_prices JOIN products p ON p.id = product_id`;
  // The prices are merged one by one: Rice from one computer, Beans from the other, and Salt in
  // its later version of 450. Oil was removed and may not return from the computer that still had
  // it.
  expect(await afterSync(prices)).toEqual({ prices: 'Beans 800, Rice 700, Salt 450' });
  // A removal isn't final: a price that is set afterwards counts again.
  await setPrice(second, 'Oil', 850);
  expect(await afterSync(prices)).toEqual({ prices: 'Beans 800, Oil 850, Rice 700, Salt 450' });

  // A group's members are released where it is deleted, so it can't come back.
  await first.call('customerGroups.delete', { id: tills[0].value<number>('SELECT id FROM customer_groups') });
  // The second computer sets a price in a group that it doesn't know to be deleted. This may not
  // bring the group back.
  await setPrice(second, 'Oil', 800);
  expect(await afterSync('SELECT deleted_at IS NULL AS lives FROM customer_groups')).toEqual({ lives: 0 });
});

test('a task, milestone or fitting stays as it was changed, though another computer added to its record later', async () => {
  for (const shop of computers)
    updateSettings(shop.ctx(), {
      extra_business_types: ['service'],
      modules: { project_management: true, appointments: true },
    });
  const [first, second] = computers;
  const { id: project_id } = await first.call('projects.save', { name: 'Shop window' });
  await first.call('projects.saveTask', { project_id, title: 'Measure' });
  const { tasks, milestones } = await first.call('projects.saveMilestone', { project_id, name: 'Plan' });
  const { order } = await atelierOf(first).order({ fittings: ['2031-05-04T10:00:00.000Z'] });
  await business.settle();

  await first.call('projects.saveTask', { id: tasks[0]!.id, project_id, title: 'Measure twice' });
  await first.call('projects.setMilestoneDone', { id: milestones[0]!.id, done: true });
  const id = tills[0].value('SELECT id FROM appointments');
  const fitting = { id, customer_id: order.customer_id, service: 'Fitting' };
  // Moves the fitting through its appointment, from 4 to 6 May. The scan on the other computer
  // later touches the order that the fitting belongs to, with the former date in its copy.
  await first.call('appointments.save', { ...fitting, starts_at: '2031-05-06T10:00' });
  await second.call('projects.logTime', {
    project_id: tills[1].value('SELECT id FROM projects'),
    minutes: 30,
  });
  await atelierOf(second).scan(order.order_no);
  // Lists four tables without joining them, which gives one row as long as each holds one. A
  // duplicate made by the exchange would show as a further row.
  const changed = `SELECT title, m.completed_at IS NOT NULL AS done, minutes, substr(scheduled_at, 1, 10) AS fitting
    FROM project_tasks, project_milestones m, project_time_logs, atelier_fittings`;
  expect(await afterSync(changed)).toEqual({
    title: 'Measure twice',
    done: 1,
    minutes: 30,
    fitting: '2031-05-06',
  });
});

test('rights and pay stay as they were set, though their holder changes a PIN where nobody has heard of it', async () => {
  const [first, second] = computers;
  // Puts name, active flag and roles of each user into one string, sorted by username, so that a
  // single comparison covers everybody.
  const rights = `SELECT group_concat(username || ' ' || is_active || ' ' || (SELECT group_concat(code) FROM user_roles
      JOIN roles r ON r.id = role_id WHERE user_id = users.id), ', ' ORDER BY username) AS rights FROM users`;
  const musa = { id: tills[0].personId('manager'), username: 'manager', full_name: 'Musa' };
  await first.call('users.save', { ...musa, role_codes: ['cashier'] });
  await first.call('staff.setCommission', { user_id: musa.id, rate: 5 });
  await first.call('users.setActive', { user_id: tills[0].personId('cashier'), active: false });
  // Changing a PIN saves the user on a computer that still has the old roles and the active flag.
  // It is the later edit of both users, yet it may not restore their rights.
  await second.call('auth.changePin', { current: '2222', pin: '4826' }, { as: 'manager' });
  await second.call('auth.changePin', { current: '3333', pin: '5937' }, { as: 'cashier' });
  expect(await afterSync(rights)).toEqual({
    rights: 'cashier 0 cashier, manager 1 cashier, owner 1 super_admin',
  });

  const commission = `SELECT full_name, commission_rate FROM users WHERE username = 'manager'`;
  expect(await afterSync(commission)).toEqual({ full_name: 'Musa', commission_rate: 5 });

  // The other way round, the change of rights is the later edit that has to wait.
  await second.call('auth.changePin', { current: '4826', pin: '3748' }, { as: 'manager' });
  // Now the rights change last. They have to arrive without undoing the PIN that was changed on
  // the other computer just before.
  await first.call('users.save', { ...musa, role_codes: ['manager'] });
  expect(await afterSync(rights)).toMatchObject({
    rights: 'cashier 0 cashier, manager 1 manager, owner 1 super_admin',
  });
  // Has no expectation because it throws if the PIN is wrong: signing in with the new one shows
  // that it outlasted the change of rights.
  await second.call('auth.loginPin', { username: 'manager', pin: '3748' }, { as: null });
});

test('what a form says of a customer stays, though another computer recorded their wishes later', async () => {
  const [first, second] = computers;
  const id = await tills[0].customer({ name: 'Ann', phone: '1', credit_limit: 1000 });
  await business.settle();
  const there = tills[1].value<number>(`SELECT id FROM customers WHERE name = 'Ann'`);
  const wishes = [
    () => second.call('crm.setConsent', { customer_id: there, consent: true }),
    () => second.call('receivables.setOptOut', { id: there, opt_out: true }),
  ];
  for (const [index, wish] of wishes.entries()) {
    const form = { name: `Ann ${index}`, phone: `2${index}`, credit_limit: 5000 + index };
    await first.call('customers.save', { ...form, id });
    // Lets the clock move on, so that the wish is clearly the later edit of the same customer.
    await new Promise((resolve) => setTimeout(resolve, 2));
    await wish();
    const stored = `SELECT name, phone, credit_limit FROM customers WHERE is_walk_in = 0`;
    // The form's keys are exactly the selected columns, so the form itself is the expected row.
    // The second round uses other values, or a form that was never taken over would go unnoticed.
    expect(await afterSync(stored)).toEqual(form);
  }
  const answers = 'SELECT marketing_consent, reminders_opt_out FROM customers WHERE is_walk_in = 0';
  expect(await afterSync(answers)).toEqual({ marketing_consent: 1, reminders_opt_out: 1 });
});

test('a computer that hears of places and orders in another order sells from the same one, and buys from the last supplier', async () => {
  const [office] = computers;
  const buyer = buyerOf(office);
  // The cloud keeps no history here, so a computer that joins later hears of records in the order
  // of their last change, not of their creation.
  business.cloud.sync.options.keepsHistory = false;
  await office.call('branches.save', { code: 'MALL', name: 'Mall' });
  // Saving the branch also created this place, so it is older than the kiosk below. It is the one
  // that sales have to come from.
  const outlet = tills[0].value<number>(`SELECT id FROM warehouses WHERE code = 'MALL-MAIN'`);
  const there = {
    branch_id: tills[0].value<number>(`SELECT id FROM branches WHERE code = 'MALL'`),
    purpose: 'selling',
  } as const;
  await office.call('inventory.saveWarehouse', { ...there, code: 'KIOSK', name: 'Kiosk' });
  const goods = await buyer.product({ reorder_level: 5 });
  const first = await buyer.order([{ ...goods, quantity: 1, unit_cost: 100 }], {
    supplier_id: await buyer.supplier('Former'),
    warehouse_id: office.warehouseId,
  });
  await buyer.order([{ ...goods, quantity: 1, unit_cost: 200 }], {
    supplier_id: await buyer.supplier('Present'),
    warehouse_id: office.warehouseId,
  });
  await business.settle();
  // What changed last arrives last.
  const name = 'Ground floor';
  await office.call('inventory.saveWarehouse', { ...there, id: outlet, code: 'MALL-MAIN', name });
  // Receiving touches the older order once more, so it arrives after the newer one. The present
  // supplier must be told by when the order was placed, not by when it was heard of.
  await buyer.receive(first, [1]);
  await business.settle();

  await business.join();
  await business.settle();
  // Goes through business.shops rather than computers, because the third one joined just above and
  // is the one that got everything in the other order.
  for (const shop of business.shops) {
    const branchId = tillOf(shop).value<number>(`SELECT id FROM branches WHERE code = 'MALL'`);
    const ctx = { ...shop.ctx(), branchId };
    // Both functions have to choose the older place on all computers, although the kiosk sells as
    // well and that place arrived last.
    for (const id of [sellingPlaceId(ctx), mainOutlet(ctx)])
      expect(tillOf(shop).value('SELECT name FROM warehouses WHERE id = ?', id)).toBe(name);
    expect(await shop.call('purchasing.reorderSuggestions')).toMatchObject([{ supplier_name: 'Present' }]);
  }
});

test('a cheque of the shop that both computers enter is written once, whatever else they paid', async () => {
  for (const shop of computers) updateSettings(shop.ctx(), { modules: { accounting: true, cheques: true } });
  const [office] = computers;
  const buyer = buyerOf(office);
  const goods = await buyer.product();
  await buyer.receive(await buyer.order([{ ...goods, quantity: 10, unit_cost: 100 }]), [10]);
  await office.call('accounting.saveAccount', { code: '1020', name: 'Current account', type: 'asset' });
  await office.call('cheques.saveBankAccount', { name: 'Current account', ledger_code: '1020' });
  await business.settle();

  for (const [index, shop] of computers.entries()) {
    const supplier_id = tills[index]!.value<number>('SELECT id FROM suppliers');
    // A payment on one side alone, so the two computers enter the same cheque while the supplier's
    // balance differs.
    if (index === 1) await shop.call('suppliers.pay', { supplier_id, amount: 100 });
    const bank_account_id = tills[index]!.value<number>('SELECT id FROM bank_accounts');
    const cheque = { direction: 'issued', bank_account_id } as const;
    await shop.call('cheques.record', { ...cheque, cheque_no: '1', amount: 400, supplier_id });
    const rent = { purpose: 'other', party_name: 'Landlord', amount: 900 } as const;
    await shop.call('cheques.record', { ...cheque, ...rent, cheque_no: '2' });
  }
  const left = `SELECT (SELECT COUNT(*) FROM cheques) AS cheques, (SELECT balance FROM suppliers) AS owed,
    (SELECT SUM(credit) FROM journal_lines WHERE posted_as = '1020') AS paid`;
  // Two cheques, though each was entered twice. 1000 for the goods less 100 paid and 400 by cheque
  // leaves 500, and the cheques take 400 + 900 = 1300 from the account.
  expect(await afterSync(left)).toEqual({ cheques: 2, owed: 500, paid: 1300 });
});

// The last figure is what 2000 leaves after the payment of 400 counted once, 1600, or twice, 1200.
// A reference makes two entries one payment, but not for cash and not when it is blank.
test.each([
  ['by one reference is one', 'card', 'TR-77', 1600],
  ['without a reference is two', 'card', '', 1200],
  ['in cash is two', 'cash', 'TR-77', 1200],
] as const)('a payment that both computers recorded %s', async (_name, method, reference, owed) => {
  const customer_id = await tills[0].customer({ name: 'Ann' });
  await tills[0].sell([tills[0].line(await tills[0].product(), 2)], [], { customer_id });
  await business.settle();
  const record = (index: 0 | 1, amount: number, by: 'card' | 'cash' = method) =>
    computers[index].call('payments.record', {
      customer_id: tills[index].value<number>(`SELECT id FROM customers WHERE name = 'Ann'`),
      payment_method_id: tills[index].methodId(by),
      amount,
      reference,
    });
  const figures = `SELECT account_balance AS owed, (SELECT balance_due FROM sales) AS due,
    (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1100') AS in_ledger,
    (SELECT COUNT(*) FROM notifications WHERE kind = 'payment_recorded_twice') AS told,
    (SELECT receipt_no FROM customer_payments WHERE amount = 400 ORDER BY created_at) AS first
    FROM customers WHERE name = 'Ann'`;

  // The computer that is heard of last was the first to record it, and had given out another number by then.
  await record(1, 100, 'cash');
  // Keeps the number of the earlier entry, which has to survive: the two are merged into the one
  // that was recorded first, even though the other computer may be heard first.
  const { receipt_no: first } = await record(1, 400);
  await wait(2);
  await record(0, 400);
  // Takes off the separate 100 in cash, which counts in all three cases.
  const left = owed - 100;
  const told = owed === 1600 ? 1 : 0;
  const expected = { owed: left, due: left, in_ledger: left, told, first };
  expect(await afterSync(figures)).toEqual(expected);

  // Once it is known, the same reference says that money came again.
  await record(0, 400);
  const after = left - 400;
  // When the second entry is made knowingly, the same reference is no longer taken for a
  // duplicate. Another 400 comes off, and there is no further notice.
  expect(await afterSync(figures)).toEqual({ ...expected, owed: after, due: after, in_ledger: after });
});

test.each([
  ['at the order on both', 'TR-77', 6000],
  ['at the order here and on the account there', 'TR-77', 6000],
  ['at the order on both, without a reference,', '', 2000],
] as const)('the balance of a dress that was recorded %s is credited right', async (how, reference, owed) => {
  const dress = await atelierOf(computers[0]).readyOrder();
  await atelierOf(computers[0]).handOver([dress], []);
  await business.settle();
  for (const [index, shop] of computers.entries()) {
    const till = tills[index]!;
    const payment = till.pay('card', 4000, { reference });
    const customer_id = till.value<number>('SELECT customer_id FROM sales');
    const order_id = till.value<number>('SELECT id FROM atelier_orders');
    // In the second case one computer records the payment at the order and the other on the
    // customer's account. They are still one payment, as the reference is the same.
    if (index === 1 && how.includes('on the account'))
      await shop.call('payments.record', { customer_id, ...payment });
    else await shop.call('atelier.pay', { order_id, payments: [payment] });
  }
  const figures = `SELECT account_balance AS owed, (SELECT balance_due FROM sales) AS due,
    (SELECT TOTAL(amount) FROM atelier_payments WHERE kind = 'balance') AS listed,
    (SELECT COUNT(*) FROM notifications WHERE kind = 'payment_recorded_twice') AS told
    FROM customers WHERE id = (SELECT customer_id FROM sales)`;
  const once = owed === 6000;
  // The dress leaves 10,000 to pay. Counted once, 4000 leaves 6000, and the order lists one
  // payment. Without a reference they are two, so 2000 is left and 8000 listed, and nobody is told
  // of a duplicate.
  expect(await afterSync(figures)).toEqual({
    owed,
    due: owed,
    listed: once ? 4000 : 8000,
    told: once ? 1 : 0,
  });
});

test('of two dresses in one sale, both computers say the same one is still to pay', async () => {
  await atelierOf(computers[1]).readyOrder();
  // Gives the two orders different times, so that they have a clear order on both computers,
  // whatever ids they got there.
  await wait(2);
  await atelierOf(computers[0]).readyOrder();
  await business.settle();
  const orders = await computers[0].call('atelier.orders', {});
  const ready = await Promise.all(orders.map(({ id }) => computers[0].call('atelier.order', { id })));
  await atelierOf(computers[0]).handOver(ready, []);
  // Pays for one dress of the two, on the sale as a whole. Which of them this covers has to be
  // worked out, and both computers must come to the same answer.
  await pay(0, 10_000);
  const owing = (shop: Shop) => shop.call('atelier.orders', { status: 'all', owing: true });
  await business.settle();
  const [here, there] = await Promise.all(computers.map(owing));
  expect(here).toMatchObject([{ balance_due: 10_000 }]);
  // Compared by uuid, as the ids may differ. The length is compared too, so the second computer
  // also shows just one dress as open.
  expect(there).toMatchObject(here!.map(({ uuid, balance_due }) => ({ uuid, balance_due })));
});

test.each(TRADE_CASES.filter(({ deposits }) => deposits))(
  'a deposit on a $kind, transferred once and recorded on both computers, pays once',
  async ({ kind, create, statuses }) => {
    await create(computers[0], await tills[0].customer({ name: 'Ann' }));
    await business.settle();
    const record = async (index: 0 | 1, reference: string) => {
      const till = tills[index];
      const id = till.value<number>(`SELECT MAX(id) FROM ${kind}s`);
      const { lines } = await computers[index].call('tradeWork.bill', {
        kind,
        id,
        part: 'deposit',
        amount: 1000,
      });
      const payments = [till.pay('card', 1000, { reference })];
      await computers[index].call('sales.checkout', { lines: lines as Line[], payments });
    };
    // One of them has given out more numbers by then.
    await record(1, '');
    await record(1, 'TR-77');
    await wait(2);
    await record(0, 'TR-77');
    const held = `SELECT TOTAL(credit - debit) AS held,
      (SELECT COUNT(*) FROM notifications WHERE kind = 'payment_recorded_twice') AS told FROM journal_lines WHERE posted_as = '2200'`;
    // Three deposits of 1000 were entered, but the two with one reference are the same transfer,
    // so 2000 is held and one notice tells of it.
    expect(await afterSync(held)).toEqual({ held: 2000, told: 1 });

    const { due } = await computers[0].call('tradeWork.bill', {
      kind,
      id: tills[0].value<number>(`SELECT id FROM ${kind}s`),
      part: 'balance',
    });
    const { due: there } = await computers[1].call('tradeWork.bill', {
      kind,
      id: tills[1].value<number>(`SELECT id FROM ${kind}s`),
      part: 'balance',
    });
    // Both computers must ask for the same balance, or the price would depend on where the work is
    // collected.
    expect(there).toBe(due);
    await handOver(1, kind, 'balance');
    // The handover uses up the 2000 that is held. A third 1000 counted by mistake would stay open
    // under 2200.
    expect(await afterSync(booksOf(kind))).toEqual({ status: statuses.paid, owed: 0, ledger: '{}' });
  },
);

test('a tailor whom both computers gave the same seam, and who finished it, is paid for it once', async () => {
  const { lines } = await atelierOf(computers[0]).order();
  await computers[0].call('workforce.savePieceRate', { stage: 'sewing', garment_type: 'Gown', rate: 4000 });
  await business.settle();
  for (const [index, shop] of computers.entries()) {
    const line_id = tills[index]!.value<number>('SELECT id FROM atelier_order_lines');
    const tailor = { user_id: tills[index]!.personId('cashier'), stage: 'sewing', line_id };
    // Both computers assign and finish the seam before they meet, so there are two finished tasks
    // for one piece of work.
    const { id } = await shop.call('workforce.assign', tailor);
    await shop.call('workforce.finish', { id });
  }
  const earned = `SELECT TOTAL(earnings) AS earned, (SELECT labour_cost FROM atelier_order_lines) AS cost FROM worker_tasks`;
  expect(lines).toHaveLength(1);
  // The earnings are added over all tasks and still give 4000, so the second task earns nothing.
  // The garment bears the same 4000 rather than 8000.
  expect(await afterSync(earned)).toEqual({ earned: 4000, cost: 4000 });
});
