/*
 * Two computers of one business share a test cloud, and each test stops the second computer's pull
 * halfway to see what it does with half of a change. The first computer acts and sends; the cloud
 * then serves pages of one, and a `network` hook, which runs around a request, lets the second act
 * in between or cuts the line. The hooks are set on the shared cloud options after the first has
 * sent and before the second pulls. Most tests end with a figure that `apart.afterSync` reads,
 * which shows whether goods or money were counted once.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { updateRow } from '../../db/rows.ts';
import { OF_AN_ACT } from '../../db/sameAct.ts';
import type { TableName } from '../../db/tables.ts';
import { atelierOf } from '../../testing/atelier.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import type { Shop } from '../../testing/shop.ts';
import type { Line, Till } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { repairCase } from '../../testing/trades/repair.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { updateSettings } from '../settings/settings.ts';

/** What another computer moved and booked may be here before the record that it belongs to. */

type Act = (shop: Shop, till: Till) => Promise<unknown>;

/**
 * Replaced before each test, so acts such as `voidOnBoth` must read it when they run, not when the
 * tables of cases are built.
 */
let apart: TwoComputers;
beforeEach(async () => {
  apart = await openTwoComputers();
  for (const shop of apart.computers)
    updateSettings(shop.ctx(), { modules: { repair: true, accounting: true, cheques: true } });
});
afterEach(() => apart.business.close());

/**
 * Ids are looked up on the till that acts, as each computer has its own database. MAX gives null
 * on an empty table, which the hooks below use as a sign that nothing has arrived yet.
 */
const newest = (till: Till, table: TableName) => till.value<number>(`SELECT MAX(id) FROM ${table}`);

const voidNewest: Act = (_shop, till) => till.voidSale(newest(till, 'sales'));

/**
 * The second computer voids first. The other then voids the same sale without having heard of it,
 * as nothing is exchanged between the two calls.
 */
const voidOnBoth: Act = async (shop, till) => {
  await voidNewest(shop, till);
  await voidNewest(apart.computers[0], apart.tills[0]);
};

/**
 * Returns the whole sale. The item ids come from the shop that takes the goods back, with their
 * full quantities.
 */
async function takeBack(shop: Shop, till: Till) {
  const sale_id = newest(till, 'sales');
  const { items } = await shop.call('sales.get', { id: sale_id });
  const back = items.map(({ id, quantity }) => ({ sale_item_id: id, quantity }));
  const authorized_by = till.personId('owner');
  return shop.call('sales.refund', { sale_id, items: back, reason: 'Broken', authorized_by });
}

/**
 * Adds up all warehouses and products, so goods that have left one warehouse and not reached
 * another are absent from the sum.
 */
const STOCK = 'SELECT SUM(quantity) AS found FROM inventory_levels';

/**
 * `prepare` runs on the first computer and is settled on both; `act` is done on the first and then
 * tried on the second. `found` is the figure with the act counted once.
 */
const CASES: [what: string, TableName, prepare: Act, act: Act, figure: string, found: number][] = [
  [
    'sale that was voided',
    'sales',
    async (_shop, till) =>
      till.sell([till.line(await till.product({ opening_stock: 50 }), 3)], [till.pay('cash', 3000)]),
    (shop, till) => {
      // Three of 50 are sold and the void brings them back. A second void that took effect would
      // make 53.
      const authorized_by = till.personId('owner');
      return shop.call('sales.void', { id: newest(till, 'sales'), reason: 'Wrong', authorized_by });
    },
    STOCK,
    50,
  ],
  [
    'transfer that left',
    'stock_transfers',
    async (shop, till) => {
      // The annex has to exist before the transfer, which looks up its id by code. Two of 50
      // leave, so 48 stay; leaving twice would give 46.
      await shop.call('inventory.saveWarehouse', { code: 'ANNEX', name: 'Annex' });
      await shop.call('inventory.saveTransfer', {
        from_warehouse_id: shop.warehouseId,
        to_warehouse_id: till.value<number>(`SELECT id FROM warehouses WHERE code = 'ANNEX'`),
        items: [{ product_id: (await till.product({ opening_stock: 50 })).id, quantity: 2 }],
      });
    },
    (shop, till) => shop.call('inventory.dispatchTransfer', { id: newest(till, 'stock_transfers') }),
    STOCK,
    48,
  ],
  [
    'delivery that was booked',
    'goods_receipts',
    async (shop, till) => {
      // Nine are ordered and four received, so five are still outstanding when the second computer
      // tries to receive four as well. Once gives 50 + 4 = 54, twice 58.
      const { id: product_id } = await till.product({ opening_stock: 50 });
      await buyerOf(shop).order([{ product_id, quantity: 9, unit_cost: 600 }], {
        warehouse_id: shop.warehouseId,
      });
    },
    async (shop, till) =>
      buyerOf(shop).receive(await shop.call('purchasing.get', { id: newest(till, 'purchase_orders') }), [4]),
    STOCK,
    54,
  ],
  [
    'deposit that was voided',
    'deposit_receipts',
    async (shop, till) => {
      const id = await repairCase.create(shop, await till.customer());
      // Falls back to the newest job where `create` hands back no id; the job was made just above,
      // so it is the newest.
      const bill = {
        kind: 'repair_job',
        id: Number(id ?? newest(till, 'repair_jobs')),
        part: 'deposit',
        amount: 500,
      } as const;
      // The bill supplies the sale lines, and the payment of 500 equals the deposit asked for.
      const { lines } = await shop.call('tradeWork.bill', bill);
      await shop.call('sales.checkout', { lines: lines as Line[], payments: [till.pay('cash', 500)] });
    },
    (shop, till) => {
      const authorized_by = till.personId('owner');
      return shop.call('deposits.void', {
        id: newest(till, 'deposit_receipts'),
        reason: 'Wrong',
        authorized_by,
      });
    },
    `SELECT SUM(debit - credit) AS found FROM journal_lines WHERE posted_as = '2200'`,
    0,
  ],
  [
    'cheque that was voided',
    'cheques',
    async (shop) => {
      await shop.call('accounting.saveAccount', { code: '1020', name: 'Current account', type: 'asset' });
      // The bank account names ledger code 1020, which is therefore saved first. The figure reads
      // the same code and is 0 once the void has cancelled the 500.
      const { id } = await shop.call('cheques.saveBankAccount', { name: 'Main', ledger_code: '1020' });
      const paid = { cheque_no: '101', amount: 500, bank_account_id: id, party_name: 'Landlord' } as const;
      await shop.call('cheques.record', { direction: 'issued', purpose: 'other', ...paid });
    },
    async (shop, till) => {
      const approver = await shop.call('auth.authorize', { permission: 'cheque.void', pin: '1111' });
      const reason = 'Torn';
      return shop.call('cheques.void', { id: newest(till, 'cheques'), reason, authorized_by: approver.id });
    },
    `SELECT SUM(debit - credit) AS found FROM journal_lines WHERE posted_as = '1020'`,
    0,
  ],
  [
    'machine that was disposed of',
    'fixed_assets',
    (shop) => {
      // The cost of 50,000 has to leave account 1500 exactly once for its balance to be 0.
      const oven = { name: 'Oven', cost: 50_000, purchase_date: '2026-01-01', life_months: 60 };
      return shop.call('finance.addAsset', oven);
    },
    (shop, till) => shop.call('finance.disposeAsset', { id: newest(till, 'fixed_assets') }),
    `SELECT SUM(debit - credit) AS found FROM journal_lines WHERE posted_as = '1500'`,
    0,
  ],
];

test.each(CASES)('a %s elsewhere is refused here as such before it has arrived', async (...given) => {
  const [, table, prepare, act, figure, found] = given;
  const [first, second] = apart.computers;
  const [here, there] = apart.tills;
  await prepare(first, here);
  await apart.business.settle();
  await act(first, here);
  await first.app.sync.runOnce();
  // Its latest state comes after what it moved, and the server keeps no other.
  updateRow(first.ctx(), table, newest(here, table), {});
  // With one record to a page, the hook gets a turn between records. On larger pages the movement
  // and its record could land together, and the gap under test would not occur.
  const { options } = apart.business.cloud.sync;
  Object.assign(options, { pageSize: 1, keepsHistory: false });
  await first.app.sync.runOnce();

  // Counts ledger entries and stock movements together, since some acts move goods and others book
  // money.
  const rows = ['journal_entries', 'stock_movements'].map(
    (from) => `SELECT 1 FROM ${from} WHERE ${OF_AN_ACT}`,
  );
  const arrived = () => second.db.prepare(rows.join(' UNION ALL ')).all().length;
  // Taken after `prepare` has settled, because that may have left such rows too. Only growth
  // beyond this number shows that part of the act has come in.
  const before = arrived();
  let answer: unknown;
  // The second computer acts before the request is handled, in the middle of its own pull. A
  // refusal is caught and kept as text, so it doesn't break the pull.
  options.network = async (_request, handle) => {
    if (!answer && arrived() > before)
      answer = await act(second, there).catch((error: Error) => error.message);
    return handle();
  };
  await second.app.sync.runOnce();
  // Fails too if the act went through or was never tried, since `answer` then holds no refusal.
  expect(answer).toMatch(/already (been|received)|Only a pending/);
  expect(await apart.afterSync(figure)).toEqual({ found });
});

test('a repair whose sale has arrived is not charged again before news of its handover comes', async () => {
  const [first, second] = apart.computers;
  const [here, there] = apart.tills;
  // Bills the balance and pays exactly what is due, so a second handover would charge the customer
  // again.
  const handOver: Act = async (shop, till) => {
    const work = { kind: 'repair_job', id: newest(till, 'repair_jobs'), part: 'balance' } as const;
    const { lines, due } = await shop.call('tradeWork.bill', work);
    return till.sell(lines as Line[], [till.pay('cash', due)]);
  };
  await repairCase.create(first, await here.customer());
  await apart.business.settle();
  await handOver(first, here);
  await first.app.sync.runOnce();
  // Touching the job without changing it queues it once more, which puts its latest state behind
  // the sale.
  updateRow(first.ctx(), 'repair_jobs', newest(here, 'repair_jobs'), {});
  const { options } = apart.business.cloud.sync;
  Object.assign(options, { pageSize: 1, keepsHistory: false });
  await first.app.sync.runOnce();

  let answer: unknown;
  options.network = async (_request, handle) => {
    // A sale on the second computer is the cue: the money is known there, while the job's own news
    // is still to come.
    if (!answer && second.db.prepare('SELECT 1 FROM sales').get())
      answer = await handOver(second, there).catch((error: Error) => error.message);
    return handle();
  };
  await second.app.sync.runOnce();
  expect(answer).toMatch('Nothing is owing');
  expect(await apart.afterSync('SELECT COUNT(*) AS sales FROM sales')).toEqual({ sales: 1 });
});

test.each<[string, prepare: Act, act: Act, stock: number]>([
  [
    'a part is taken off a repair',
    async (shop, till) => repairCase.create(shop, await till.customer()),
    (shop, till) => shop.call('repair.removePart', { part_id: newest(till, 'repair_job_parts') }),
    10,
  ],
  [
    'the cloth of a garment is cut',
    async (_shop, till) => {
      // The gown takes 2 of the cloth and 8 remain. Cutting on both computers would leave 6.
      const { id: fabric_product_id } = await till.product();
      const gown = { garment_type: 'Gown', unit_price: 9000, fabric_product_id, fabric_qty: 2 };
      await atelierOf(apart.computers[0]).order({ lines: [gown] });
    },
    (shop, till) => atelierOf(shop).scan(till.value<string>('SELECT order_no FROM atelier_orders'), 'ready'),
    8,
  ],
])('%s once, though only its goods had arrived where somebody did it too', async (_what, ...given) => {
  const [prepare, act, found] = given;
  const [first, second] = apart.computers;
  const [here, there] = apart.tills;
  await prepare(first, here);
  await apart.business.settle();
  // The highest movement id before the act. A higher one later means that the goods' movement has
  // arrived.
  const moved = newest(there, 'stock_movements');
  await act(first, here);
  await first.app.sync.runOnce();
  const { options } = apart.business.cloud.sync;
  const { network } = options;
  options.pageSize = 1;
  options.network = (_request, handle) => {
    // Breaks the line as soon as the movement is in, so the record that tells of the act stays
    // behind. The second computer then does the same act without knowing of the first.
    if (newest(there, 'stock_movements') > moved) throw new Refusal(503, 'unavailable');
    return handle();
  };
  await second.app.sync.runOnce();
  await act(second, there);
  // Without the original network the final exchange would be refused as well, and the two acts
  // would never meet.
  options.network = network;
  expect(await apart.afterSync(STOCK)).toEqual({ found });
});

test('a part that was taken off a repair before its stock movement had arrived is on the shelf', async () => {
  const [first, second] = apart.computers;
  const [here, there] = apart.tills;
  await repairCase.create(first, await here.customer());
  await first.app.sync.runOnce();
  const { options } = apart.business.cloud.sync;
  options.pageSize = 1;
  let isDone = false;
  options.network = async (_request, handle) => {
    const part_id = newest(there, 'repair_job_parts');
    if (part_id && !isDone) {
      // Set before the await, so that a request made during the removal doesn't start another one.
      isDone = true;
      // Proves that the part is here without its movement; otherwise the test would pass without
      // reaching the case.
      expect(there.value('SELECT stock_movement_id FROM repair_job_parts')).toBe(null);
      await second.call('repair.removePart', { part_id });
    }
    return handle();
  };
  await second.app.sync.runOnce();
  expect(isDone).toBe(true);
  // TOTAL gives 0 where no line matches, unlike SUM, which gives null. The cost is therefore 0
  // whether it was reversed or never booked.
  const figures = `SELECT TOTAL(debit - credit) AS cost, (${STOCK}) AS found FROM journal_lines WHERE posted_as = '5000'`;
  expect(await apart.afterSync(figures)).toEqual({ found: 10, cost: 0 });
});

test('work has its deposit where the line breaks off right after it', async () => {
  const [first, second] = apart.computers;
  const [here, there] = apart.tills;
  await first.call('rtw.createPreorder', {
    customer_id: await here.customer(),
    product_id: (await here.product()).id,
    payments: [here.pay('cash', 500)],
  });
  await first.app.sync.runOnce();
  const { options } = apart.business.cloud.sync;
  options.pageSize = 1;
  options.network = (_request, handle) => {
    // Refuses everything after the preorder itself, so the 500 must be on it by then. There is no
    // later sync to make up for it.
    if (newest(there, 'preorders')) throw new Refusal(503, 'unavailable');
    return handle();
  };
  await second.app.sync.runOnce();
  expect(there.value('SELECT paid FROM preorders')).toBe(500);
});

// Cash is debit minus credit, so spending is negative. If the first 500 stayed booked, the results
// would be -500 and -1300.
test.each([
  ['deleted', 0],
  ['corrected', -800],
] as const)(
  'an expense that was %s before its entry had arrived has cost what it says',
  async (how, cash) => {
    const [first, second] = apart.computers;
    const spent = (till: Till) => ({
      category_id: till.value<number>('SELECT MIN(id) FROM expense_categories'),
      expense_date: today(),
    });
    await first.call('expenses.save', { ...spent(apart.tills[0]), amount: 500 });
    await first.app.sync.runOnce();
    const { options } = apart.business.cloud.sync;
    options.pageSize = 1;
    let isDone = false;
    options.network = async (_request, handle) => {
      const there = newest(apart.tills[1], 'expenses');
      if (there && !isDone) {
        isDone = true;
        // The expense must be here without its ledger entry, or the case isn't reached.
        expect(
          second.db.prepare(`SELECT 1 FROM journal_entries WHERE reference_type = 'expense'`).all(),
        ).toEqual([]);
        if (how === 'deleted') await second.call('expenses.delete', { id: there });
        else await second.call('expenses.save', { ...spent(apart.tills[1]), id: there, amount: 800 });
      }
      return handle();
    };
    await second.app.sync.runOnce();
    const paid = `SELECT TOTAL(debit - credit) AS cash FROM journal_lines WHERE posted_as = '1000'`;
    expect(await apart.afterSync(paid)).toEqual({ cash });
  },
);

test.each([
  ['voided', 'goods', voidNewest],
  ['voided', 'size', voidNewest],
  ['voided', 'movements', voidNewest],
  ['voided on both', 'movements', voidOnBoth],
  ['returned', 'goods', takeBack],
  ['returned', 'size', takeBack],
  ['returned', 'movements', takeBack],
] as const)(
  'all goods of a sale that was %s before its %s had arrived are in stock',
  async (_how, late, act) => {
    const [first, second] = apart.computers;
    const [here, there] = apart.tills;
    const lamp = await here.product({ name: 'Lamp' });
    const rug = await here.product({ name: 'Rug', opening_stock: 0 });
    const variant_id = await here.variant(rug, 'Large');
    // For late movements both computers know the goods beforehand. In the other cases the goods
    // travel with the sale, and one of them is touched below to come last.
    if (late === 'movements') await apart.business.settle();
    await here.sell([here.line(lamp, 2), here.line(rug, 2, { variant_id })], [here.pay('cash', 4000)]);
    await first.app.sync.runOnce();
    const { options } = apart.business.cloud.sync;
    Object.assign(options, { pageSize: 1, keepsHistory: false });
    if (late === 'goods') updateRow(first.ctx(), 'products', rug.id, {});
    if (late === 'size') updateRow(first.ctx(), 'product_variants', variant_id, {});
    await first.app.sync.runOnce();
    let isDone = false;
    options.network = async (_request, handle) => {
      const moved = () => there.value(`SELECT COUNT(*) FROM stock_movements WHERE movement_type = 'sale'`);
      // Waits for the sale and an item. With late movements neither of the two may have come; with
      // late goods or size exactly one has, so the act meets a half-moved sale.
      if (
        !isDone &&
        newest(there, 'sales') &&
        newest(there, 'sale_items') &&
        moved() === (late === 'movements' ? 0 : 1)
      ) {
        isDone = true;
        await act(second, there);
      }
      return handle();
    };
    await second.app.sync.runOnce();
    expect(isDone).toBe(true);
    // The cast prints whole numbers even if quantities are stored as reals. Empty levels are left
    // out, which leaves the lamp and the large rug at 10 each.
    const stock = `SELECT json_group_array(CAST(quantity AS INTEGER)) AS stock
      FROM inventory_levels WHERE quantity <> 0`;
    expect(await apart.afterSync(stock)).toEqual({ stock: '[10,10]' });
  },
);

test('goods that came back by mistake are gone once, though another computer reads half of what this one sends', async () => {
  const [first, second] = apart.computers;
  const [here] = apart.tills;
  await first.call('rtw.sendConsignment', {
    partner_customer_id: await here.customer(),
    lines: [{ product_id: (await here.product()).id, quantity: 5 }],
  });
  await apart.business.settle();
  const id = newest(here, 'consignments');
  const line_id = newest(here, 'consignment_lines');
  await first.call('rtw.settleConsignment', { id, lines: [{ line_id, sold: 0, returned: 1 }] });
  // More than is sent at once.
  for (let made = 0; made < 100; made++) await here.customer();
  // The customers made above lie between the return and its withdrawal, so the two don't go out in
  // one batch.
  const { reports } = await first.call('rtw.consignment', { id });
  await first.call('rtw.takeReportBack', { id, reported_at: reports[0]!.reported_at });
  const { options } = apart.business.cloud.sync;
  const { network } = options;
  // The second computer reads after each request of the first is handled and before the first gets
  // its reply. Its own requests pass straight through, as they would otherwise start further
  // passes without end.
  options.network = async ({ deviceId }, handle) => {
    const reply = handle();
    if (deviceId === first.platform.deviceId()) await second.app.sync.runOnce();
    return reply;
  };
  await first.app.sync.runOnce();
  options.network = network;
  // Five of ten are sent, one comes back and is withdrawn again: 5, 6, 5. Withdrawing twice would
  // leave 4.
  expect(await apart.afterSync(STOCK)).toEqual({ found: 5 });
});
