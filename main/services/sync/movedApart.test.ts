/*
 * Checks what is left of a record when two computers of one business change it without hearing of
 * each other. Each test makes a record on the first computer, lets `business.settle()` carry it
 * over, has both computers act on their own copies, and compares one expected answer with what
 * `afterSync` returns for a query. The tables of cases (`WORK`, `DETAILS`, `ORDERED`, `REQUESTS`)
 * supply the calls and SQL for one kind of record each, and the `test.each` bodies run them in a
 * fixed order. The computers and tills are opened anew before each test, so queries without a
 * WHERE can count on finding the record just made.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { atelierOf } from '../../testing/atelier.ts';
import { buyerOf } from '../../testing/buyer.ts';
import type { Shop } from '../../testing/shop.ts';
import { stockKeeperOf } from '../../testing/stockKeeper.ts';
import type { SyncedShops } from '../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { appointmentCase } from '../../testing/trades/appointments.ts';
import { addLaundryService } from '../../testing/trades/laundry.ts';
import { preorderCase } from '../../testing/trades/preorder.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { updateSettings } from '../settings/settings.ts';

/** Work that one computer moves on while another edits the same record. */

let business: SyncedShops;
/**
 * `computers` and `tills` go by the same index: a record made through `computers[0]` is looked up
 * through `tills[0]`. Mixing them would pass one database's id to another.
 */
let computers: [Shop, Shop];
let tills: [Till, Till];
let afterSync: TwoComputers['afterSync'];

// The parentheses around the assignment are needed: a statement that begins with a brace would be
// read as a block. The module is switched on for both shops here, before any case calls
// `projects.*`. A computer that joins later has to be given it separately.
beforeEach(async () => {
  ({ business, computers, tills, afterSync } = await openTwoComputers());
  for (const shop of computers) updateSettings(shop.ctx(), { modules: { project_management: true } });
});
afterEach(() => business.close());

/**
 * One kind of work, with the calls that make it, move it to another status and edit something else
 * about it. `edit` has to leave the status as that shop knows it, or the tests could not tell an
 * edit from a move.
 */
type Work = {
  table: string;
  create(shop: Shop, customer_id: number): Promise<unknown>;
  move(shop: Shop, id: number, status: string): Promise<unknown>;
  edit(shop: Shop, id: number): Promise<unknown>;
  /** The status that it has at first, and two that it takes later. */
  statuses: [string, string, string];
  /** What is written with the second status. */
  with?: string;
};

const statusOf = ({ db }: Shop, id: number) =>
  db.prepare<{ status: string }>('SELECT status FROM project_tasks WHERE id = ?').get(id)!.status;
/**
 * Asked of the shop that makes the call, because the id belongs to its own database. It takes
 * whichever project comes first, so a test may have only one.
 */
const projectOf = ({ db }: Shop) => db.prepare<{ id: number }>('SELECT id FROM projects').get()!.id;

const WORK: Work[] = [
  {
    table: 'laundry_tickets',
    async create(shop, customer_id) {
      const service_id = await addLaundryService(shop, 'Wash & Iron');
      const items = [{ garment_name: 'Shirt', service_id, quantity: 1 }];
      await shop.call('laundry.create', { customer_id, items });
    },
    // The cast only satisfies the type of the call. At run time any of the statuses below is
    // passed, such as `sorting`.
    move: (shop, id, status) => shop.call('laundry.setStatus', { id, status: status as 'washing' }),
    edit: (shop, id) => shop.call('laundry.update', { id, special_instructions: 'No starch' }),
    statuses: ['received', 'sorting', 'washing'],
  },
  {
    table: 'repair_jobs',
    create: (shop, customer_id) =>
      shop.call('repair.create', { customer_id, device_type: 'Phone', complaint: 'No picture' }),
    move: (shop, id, status) => shop.call('repair.setStatus', { id, status: status as 'approved' }),
    edit: (shop, id) => shop.call('repair.update', { id, labour_charge: 3000 }),
    statuses: ['received', 'approved', 'testing'],
    with: 'approved_at',
  },
  {
    table: 'project_tasks',
    async create(shop) {
      await shop.call('projects.save', { name: 'Shop front' });
      await shop.call('projects.saveTask', { project_id: projectOf(shop), title: 'Paint' });
    },
    move: (shop, id, status) => shop.call('projects.setTaskStatus', { id, status }),
    edit: (shop, id) =>
      shop.call('projects.saveTask', {
        id,
        project_id: projectOf(shop),
        title: 'Paint it green',
        status: statusOf(shop, id),
      }),
    statuses: ['todo', 'in_progress', 'review'],
  },
  {
    table: 'restaurant_orders',
    // The order has to go to the kitchen before the computers part, since `sent` is the first of
    // its statuses and the one that the test moves it back to. The customer that the test offers
    // isn't used.
    async create(shop) {
      const { id: product_id } = await tillOf(shop).product();
      await shop.call('restaurant.saveTable', { name: 'T1' });
      const table_id = tillOf(shop).value<number>('SELECT id FROM restaurant_tables');
      const { id: order_id } = await shop.call('restaurant.openOrder', { table_id });
      await shop.call('restaurant.addItems', { order_id, items: [{ product_id, quantity: 1 }] });
      await shop.call('restaurant.sendToKitchen', { order_id });
    },
    move: (shop, order_id, status) =>
      shop.call('restaurant.setStatus', { order_id, status: status as 'ready' }),
    // Empty custom fields are enough: what matters is that this computer writes the order after or
    // before the other one moves it, without naming a status.
    edit: (shop, order_id) => shop.call('restaurant.saveOrderDetails', { order_id, custom_fields: {} }),
    statuses: ['sent', 'ready', 'served'],
    with: 'ready_at',
  },
];

/**
 * Looked up when an act runs, not once for both computers, as the same record may have another id
 * in each database.
 */
const at = (index: 0 | 1, { table }: Work) => tills[index].value<number>(`SELECT id FROM ${table}`);

// Each of the four kinds runs twice, which makes eight cases. `later` is the index of the act that
// comes last: 0 for the edit, 1 for the move.
test.each(WORK.flatMap((work) => [0, 1].map((later) => ({ ...work, later }))))(
  'what was moved on stays there, whichever computer wrote later: $table ($later)',
  async ({ later, ...work }) => {
    const [counter, workshop] = computers;
    const [first, second, third] = work.statuses;
    await work.create(counter, await tills[0].customer({ name: 'Ann' }));
    await business.settle();
    // Runs both acts with no sync between them. With `later` 0, `acts[1]` (the move) goes first
    // and `acts[0]` (the edit) follows; with 1 it is the other way round. For work without a
    // `with` column the query reads `1 IS NOT NULL`, which gives 1, so one expectation serves all
    // kinds.
    const apart = async (acts: [() => Promise<unknown>, () => Promise<unknown>]) => {
      await acts[1 - later]!();
      await acts[later]!();
      return afterSync(`SELECT status, ${work.with ?? 1} IS NOT NULL AS noted FROM ${work.table}`);
    };
    const edit = () => work.edit(counter, at(0, work));
    const moveTo = (status: string) => () => work.move(workshop, at(1, work), status);
    // The column in `with` must have arrived together with the second status. On the way back only
    // the status is compared, as that column may or may not keep its value.
    expect(await apart([edit, moveTo(second)])).toEqual({ status: second, noted: 1 });
    // Also back.
    expect(await apart([edit, moveTo(first)])).toMatchObject({ status: first });

    // Both move it: the later move counts, also when the other computer goes on editing.
    await moveTo(third)();
    // Gives the second move a later millisecond than the first. In the laundry case the workshop
    // moves to `washing`, the counter then to `sorting`, and the workshop edits its copy, which
    // still says `washing`. That edit is the last write of all, yet `sorting` has to win.
    await new Promise((resolve) => setTimeout(resolve, 2));
    await work.move(counter, at(0, work), second);
    await work.edit(workshop, at(1, work));
    expect(await afterSync(`SELECT status FROM ${work.table}`)).toEqual({ status: second });
  },
);

/**
 * A case in which one computer writes something down and the other goes on with the work. `detail`
 * is an SQL expression that is put into the SELECT as it stands, and `value` is what it must give
 * after the sync.
 */
type Detail = {
  table: string;
  create(shop: Shop, customer_id: number): Promise<unknown>;
  edit(shop: Shop, id: number): Promise<unknown>;
  /** What another computer does with the work that it has from before the edit. */
  move(shop: Shop, id: number): Promise<unknown>;
  detail: string;
  value: unknown;
};

/**
 * Taken by position, so the first three entries of `WORK` must stay in this order. The cast would
 * hide a change of order from the type checker.
 */
const [LAUNDRY, REPAIR, TASK] = WORK as [Work, Work, Work];

const DETAILS: Detail[] = [
  {
    table: 'atelier_orders',
    create: (shop, customer_id) =>
      atelierOf(shop).order({ customer_id, lines: [{ garment_type: 'Gown', unit_price: 9000 }] }),
    edit: (shop, id) => shop.call('atelier.updateOrder', { id, notes: 'Longer' }),
    // Finds the order by its number, as a scan does, and reads that number from the shop's own
    // copy. The id isn't needed.
    move: (shop) => atelierOf(shop).scan(tillOf(shop).value('SELECT order_no FROM atelier_orders'), 'sewing'),
    detail: 'notes',
    value: 'Longer',
  },
  {
    ...LAUNDRY,
    // Has to come after the spread, which brings a `move` that expects a status as well. Here the
    // status is fixed.
    move: (shop, id) => LAUNDRY.move(shop, id, 'sorting'),
    detail: 'special_instructions',
    value: 'No starch',
  },
  {
    ...REPAIR,
    edit: (shop, id) => shop.call('repair.update', { id, diagnosis: 'New battery' }),
    move: (shop, id) => REPAIR.move(shop, id, 'approved'),
    detail: 'diagnosis',
    value: 'New battery',
  },
  { ...TASK, move: (shop, id) => TASK.move(shop, id, 'review'), detail: 'title', value: 'Paint it green' },
  {
    table: 'customers',
    // Nothing to make: the test adds the customer Ann for every case, and she is the record itself
    // here.
    create: async () => {},
    edit: (shop, customer_id) => shop.call('receivables.setOptOut', { id: customer_id, opt_out: true }),
    move: (shop, id) => shop.call('customers.save', { id, name: 'Ann', credit_limit: 5000 }),
    detail: 'reminders_opt_out',
    value: 1,
  },
];

/** What is to be done, and for how much. */
const ORDERED: Detail[] = [
  {
    ...LAUNDRY,
    // Raises the quantity from 1 to 2. The total and the sum of the lines are read together, so a
    // total from one copy beside lines from the other would show. SQLite writes the sum of a REAL
    // column as `2.0`.
    edit: (shop, id) => {
      const service_id = idOf(shop, 'laundry_services');
      return shop.call('laundry.update', { id, items: [{ garment_name: 'Shirt', service_id, quantity: 2 }] });
    },
    move: (shop, id) => LAUNDRY.move(shop, id, 'sorting'),
    detail: `total || ' for ' || (SELECT SUM(quantity) FROM laundry_ticket_items)`,
    value: '1600 for 2.0',
  },
  { ...REPAIR, move: (shop, id) => REPAIR.move(shop, id, 'testing'), detail: 'labour_charge', value: 3000 },
  {
    table: 'appointments',
    create: appointmentCase.create,
    edit: appointmentCase.reprice!,
    // Goes through both statuses in turn. The expected `3000 done` has the price from the
    // counter's edit and the status from this move.
    async move(shop, id) {
      for (const status of ['arrived', 'done'] as const)
        await shop.call('appointments.setStatus', { id, status });
    },
    detail: `price || ' ' || status`,
    value: '3000 done',
  },
  {
    table: 'preorders',
    create: preorderCase.create,
    edit: (shop, id) =>
      shop.call('rtw.changePreorder', {
        id,
        product_id: idOf(shop, 'products'),
        quantity: 3,
        notes: 'With candles',
      }),
    // Its goods were sold to somebody else.
    async move(shop) {
      // The goods have to go first, so that the preorders are asked for when the stock is already
      // down by 9. The workshop doesn't know yet that the quantity has become 3.
      stockKeeperOf(shop).move(idOf(shop, 'products'), -9);
      await shop.call('rtw.preorders');
    },
    detail: `quantity || ' ' || total || ' ' || notes || ' ' || status`,
    value: '3.0 13500 With candles waiting',
  },
  {
    table: 'atelier_orders',
    create: (shop, customer_id) => atelierOf(shop).order({ customer_id }),
    // The cloth is made on the counter after the computers parted, so the workshop has never heard
    // of the product that the line now refers to. Both have to arrive for `fabric_qty` to read
    // `4.0`.
    async edit(shop, id) {
      const fabric_product_id = await atelierOf(shop).cloth('Silk', [20]);
      const fabric = { line_id: idOf(shop, 'atelier_order_lines'), fabric_product_id, fabric_qty: 4 };
      await shop.call('atelier.updateOrder', { id, fabric });
    },
    move: (shop) => atelierOf(shop).scan(tillOf(shop).value('SELECT order_no FROM atelier_orders')),
    detail: `(SELECT fabric_qty || ' ' || l.stage FROM atelier_order_lines l) || ' ' || stage`,
    value: '4.0 measured measured',
  },
];

// The edit comes first and the move at least 2 ms later, so the copy written last is the one that
// lacks the edit. Taking that copy whole would lose, for example, the note `Longer`.
test.each([...DETAILS, ...ORDERED])(
  'what somebody wrote stays, though another computer goes on with the rest: $table ($detail)',
  async ({ table, create, edit, move, detail, value }) => {
    const [counter, workshop] = computers;
    await create(counter, await tills[0].customer({ name: 'Ann' }));
    await business.settle();
    // The highest id is the record just made, also in a table that had rows before, and it is
    // looked up in each database for itself.
    const [here, there] = tills.map((till) => till.value<number>(`SELECT id FROM ${table} ORDER BY id DESC`));
    await edit(counter, here!);
    await new Promise((resolve) => setTimeout(resolve, 2));
    await move(workshop, there!);
    expect(await afterSync(`SELECT ${detail} AS value FROM ${table} ORDER BY id DESC`)).toEqual({ value });
  },
);

// The counter edits the order while its own copy of the fitting is still merely booked. Sending
// the order must not put the fitting back to that.
test('a fitting stays recorded when another computer edits its order', async () => {
  const { order } = await atelierOf(computers[0]).order({
    lines: [{ garment_type: 'Gown', unit_price: 9000 }],
  });
  const scheduled_at = new Date(Date.now() + 86_400_000).toISOString();
  await computers[0].call('atelier.bookFitting', { order_id: order.id, scheduled_at });
  await business.settle();
  const id = tills[1].value<number>('SELECT id FROM atelier_fittings');
  await computers[1].call('atelier.recordFitting', { id, status: 'done', adjustments: 'Take in' });
  await computers[0].call('atelier.updateOrder', { id: order.id, notes: 'Longer' });
  expect(await afterSync('SELECT status, adjustments FROM atelier_fittings')).toEqual({
    status: 'done',
    adjustments: 'Take in',
  });
});

test('a delivery that has left keeps its rider when another computer edits it', async () => {
  const [counter, office] = computers;
  await counter.call('deliveries.create', { contact_name: 'Tom', address: '2 Mill Lane' });
  await business.settle();
  const [here, there] = tills.map((till) => till.value<number>('SELECT id FROM deliveries'));
  // The rider is given together with the status, and the office saves from a copy that has
  // neither.
  await counter.call('deliveries.setStatus', { id: here!, status: 'out', rider: 'Musa' });
  await office.call('deliveries.saveDetails', { id: there!, custom_fields: {} });
  expect(await afterSync('SELECT status, rider FROM deliveries')).toEqual({ status: 'out', rider: 'Musa' });
});

test('a machine’s repair keeps the cost that was paid when another computer edits it', async () => {
  const [office, workshop] = computers;
  const machine = { name: 'Generator', asset_type: 'generator', cost: 90_000, purchase_date: '2026-01-01' };
  const { id: asset_id } = await office.call('equipment.register', { ...machine, life_months: 60 });
  await office.call('equipment.reportFault', { asset_id, fault: 'No power' });
  await business.settle();
  await office.call('equipment.updateRepair', {
    id: idOf(office, 'asset_repairs'),
    status: 'fixed',
    cost: 4500,
  });
  await new Promise((resolve) => setTimeout(resolve, 2));
  // Written last, from a copy that knows neither the repair's end nor its cost. All three values
  // must be there afterwards, so neither copy may simply replace the other.
  await workshop.call('equipment.updateRepair', { id: idOf(workshop, 'asset_repairs'), technician: 'Jo' });
  expect(await afterSync('SELECT status, cost, technician FROM asset_repairs')).toEqual({
    status: 'fixed',
    cost: 4500,
    technician: 'Jo',
  });
});

/**
 * `ask` makes a request when there is no `id` and changes that one when there is. `waits` is the
 * status of a request that nobody has approved.
 */
type Request = {
  table: string;
  /** Asks for so many, or changes what is asked for. */
  ask(shop: Shop, quantity: number, id?: number): Promise<unknown>;
  approve(shop: Shop, id: number): Promise<unknown>;
  /**
   * A whole SELECT, which the test sets in parentheses as a subquery. The one for repairs has no
   * FROM, so its `estimate` is that of the outer row.
   */
  quantity: string;
  waits: string;
};

/**
 * Used further up as well, but only inside functions that run once the whole module has been
 * evaluated. It takes the first row, so it suits tables where any row will do or there is just
 * one.
 */
const idOf = ({ db }: Shop, table: string) => db.prepare<{ id: number }>(`SELECT id FROM ${table}`).get()!.id;

const REQUESTS: Request[] = [
  {
    table: 'purchase_orders',
    // With an `id` the product and supplier are those that came with the sync. New ones would make
    // it a different order instead of a changed quantity.
    async ask(shop, quantity, id) {
      const buyer = buyerOf(shop);
      const product_id = id ? idOf(shop, 'products') : (await buyer.product()).product_id;
      const supplier_id = id ? idOf(shop, 'suppliers') : await buyer.supplier();
      await buyer.draft([{ product_id, quantity, unit_cost: 100 }], { id, supplier_id });
    },
    approve: (shop, id) => shop.call('purchasing.setStatus', { id, status: 'approved' }),
    quantity: 'SELECT quantity FROM purchase_order_items',
    waits: 'draft',
  },
  {
    table: 'expense_requisitions',
    // Submitted again with the change too, so the status to be found afterwards is `submitted`
    // both for a new request and for a changed one.
    ask(shop, quantity, id) {
      const items = [{ category_id: idOf(shop, 'expense_categories'), quantity, unit_amount: 500 }];
      return shop.call('requisitions.save', { id, title: 'Mops', items, submit: true });
    },
    approve: (shop, id) => shop.call('requisitions.decide', { id, approve: true }, { as: 'manager' }),
    quantity: 'SELECT quantity FROM expense_requisition_items',
    waits: 'submitted',
  },
  {
    table: 'stock_issues',
    async ask(shop, quantity, id) {
      const keeper = stockKeeperOf(shop);
      const from_warehouse_id = id
        ? tillOf(shop).value<number>('SELECT from_warehouse_id FROM stock_issues')
        : keeper.addWarehouse('Cellar');
      const product_id = id ? idOf(shop, 'products') : keeper.addProduct('Rice', 0);
      const items = [{ product_id, quantity }];
      const to_warehouse_id = shop.warehouseId;
      await shop.call('stockIssues.save', {
        id,
        purpose: 'sales',
        from_warehouse_id,
        to_warehouse_id,
        items,
      });
    },
    approve: (shop, id) => shop.call('stockIssues.approve', { id }),
    quantity: 'SELECT quantity_requested FROM stock_issue_items',
    waits: 'requested',
  },
  {
    table: 'repair_jobs',
    async ask(shop, estimate, id) {
      // The 0 is never sent: with an `id`, only the estimate goes out.
      const customer_id = id ? 0 : await tillOf(shop).customer();
      if (id) await shop.call('repair.update', { id, estimate });
      else
        await shop.call('repair.create', { customer_id, device_type: 'Phone', complaint: 'Dead', estimate });
    },
    approve: (shop, id) => shop.call('repair.setStatus', { id, status: 'approved' }),
    quantity: 'SELECT estimate',
    waits: 'received',
  },
];

// The counter approves a quantity of 1, and the office, which hasn't heard of it, then asks for
// 500. Were the approval kept beside the new quantity, 500 would pass as approved though somebody
// agreed to 1. So the status has to fall back to `waits`.
test.each(REQUESTS)(
  'nobody has approved what another computer asked for afterwards: $table',
  async ({ table, ask, approve, quantity, waits }) => {
    const [counter, office] = computers;
    await ask(counter, 1);
    await business.settle();
    await approve(counter, idOf(counter, table));
    await new Promise((resolve) => setTimeout(resolve, 2));
    await ask(office, 500, idOf(office, table));
    const state = `SELECT status, (${quantity}) AS quantity FROM ${table}`;
    expect(await afterSync(state)).toEqual({ status: waits, quantity: 500 });
  },
);

test('an edit on a computer that has a record from before moves were dated is no move', async () => {
  const [counter] = computers;
  await counter.call('projects.save', { name: 'Shop front' });
  await business.settle();
  // Takes the date of the move out of what the cloud holds. It has to happen before the join, so
  // that the new computer receives the project without one.
  for (const { change } of business.cloud.sync.business().log) delete change.payload.state_since;
  const joined = await business.join();
  updateSettings(joined.ctx(), { modules: { project_management: true } });
  await business.settle();
  await counter.call('projects.setStatus', { id: projectOf(counter), status: 'active' });
  // Saved from a copy that has the old status and no date for it. The counter's `active` must
  // stand, and the new name must arrive as well.
  await joined.call('projects.save', { id: projectOf(joined), name: 'Shop window' });
  expect(await afterSync('SELECT status, name FROM projects')).toEqual({
    status: 'active',
    name: 'Shop window',
  });
});

test.each([
  [30, '30'],
  [0, null],
])(
  'a collection saved on two computers is marked down by the later %i percent only',
  async (percent, live) => {
    const [office, shop] = computers;
    // A percentage of 0 stands for no markdown at all, hence an empty list and not a step of 0
    // percent.
    const steps = (value: number) => (value ? [{ starts_on: today(), percent: value }] : []);
    const { id } = await office.call('rtw.saveCollection', { name: 'Resort', markdowns: steps(50) });
    await business.settle();
    const there = tills[1].value<number>('SELECT id FROM collections');
    // The office saves its 50 percent again under another name, so both computers have written the
    // collection since the sync and the shop's version is the later.
    await office.call('rtw.saveCollection', { id, name: 'Cruise', markdowns: steps(50) });
    await new Promise((resolve) => setTimeout(resolve, 2));
    await shop.call('rtw.saveCollection', { id: there, name: 'Resort', markdowns: steps(percent) });
    const inForce =
      'SELECT group_concat(CAST(value AS INTEGER)) AS live FROM promotions WHERE deleted_at IS NULL';
    // Had the steps of both computers stayed in force, `group_concat` would list two values, such
    // as `50,30`. With no promotion left it gives null, which is what the case of 0 percent
    // expects.
    expect(await afterSync(inForce)).toEqual({ live });
  },
);
