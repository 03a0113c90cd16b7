/*
 * Runs two shops, each with its own database, against one test cloud and checks what their
 * databases hold after changes have crossed. Before each test the shops are opened afresh and
 * settled, and the shared `business`, `a` and `b` are replaced. A test writes rows directly with
 * fixed times or goes through the app's own calls, then lets the shops exchange changes. It
 * finally reads both databases with the same SQL, which has to avoid local ids, since one record
 * can have a different id in each. Where the order of sending matters, single sync runs replace
 * the general settling.
 */
import { renameSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { openDatabase, type SqlRow } from '../../../db/driver.ts';
import { enqueueRow } from '../../../db/outbox.ts';
import { updateRow } from '../../../db/rows.ts';
import { uuid } from '../../../db/time.ts';
import { addRow } from '../../../testing/addRow.ts';
import type { Shop } from '../../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../../testing/syncedShops.ts';
import { tillOf } from '../../../testing/till.ts';
import type { CheckoutResult } from '../../sales/records.ts';
import { freeValue } from './freeValue.ts';

let business: SyncedShops;
let a: Shop;
let b: Shop;
// Settles once before the test begins, so that whatever opening the shops left to exchange doesn't
// mix with the test's own changes.
beforeEach(async () => {
  business = await openSyncedShops(2);
  [a, b] = business.shops as [Shop, Shop];
  await business.settle();
});
afterEach(() => business.close());

/**
 * `at(2)` gives `2020-01-01T10:02:00.000Z`. The padding keeps all times equally long, so comparing
 * them as text, as arrival does, also orders them by time. They lie in the past, so an edit
 * stamped by the real clock is later than all of them.
 */
const at = (minute: number) => `2020-01-01T10:${String(minute).padStart(2, '0')}:00.000Z`;
/**
 * Column names are dropped, so expected rows are plain arrays in the order of the SELECT list.
 */
const rows = (shop: Shop, sql: string) => shop.db.prepare(sql).all().map(Object.values);

/** A record made on that computer at that minute, queued once `children` have been added. */
function make(
  shop: Shop,
  table: string,
  minute: number,
  fields: SqlRow = {},
  children?: (id: number) => void,
) {
  // `fields` is spread after these stamps and can replace any of them, which is how some tests fix
  // a uuid. The pending status matters on arrival: only a pending or local record can win there by
  // its edit time.
  const stamps = {
    uuid: uuid(),
    created_at: at(minute),
    updated_at: at(minute),
    device_id: shop.platform.deviceId(),
  };
  const id = addRow(shop.db, table, { ...stamps, sync_status: 'pending', ...fields });
  children?.(id);
  enqueueRow(shop.ctx(), table, id);
  return id;
}

/**
 * `where` must match exactly one row. The UPDATE changes every match, but `get` returns only the
 * first id, so the others would never be queued; without a match, reading `id` throws. The
 * condition sees the row as it was before the assignment, so it may test the old `updated_at`.
 */
function edit(shop: Shop, table: string, where: string, minute: number, assignment: string) {
  const sql = `UPDATE ${table} SET ${assignment}, updated_at = ?, sync_status = 'pending' WHERE ${where} RETURNING id`;
  enqueueRow(shop.ctx(), table, shop.db.prepare<{ id: number }>(sql).get(at(minute))!.id);
}

/**
 * Settles first, so callers need not. Both results go into one assertion, so a failure shows the
 * two computers side by side.
 */
async function expectOnBoth(sql: string, expected: unknown[][]) {
  await business.settle();
  expect([rows(a, sql), rows(b, sql)]).toEqual([expected, expected]);
}

test('each computer shows the picture that somebody chose there, since files do not travel', async () => {
  const till = tillOf(a);
  const { id } = await till.product({ name: 'Tea' });
  await business.settle();
  const data = Buffer.from('89504e470d0a1a0a0000', 'hex').toString('base64');
  // Stores the same image on the given computer and returns the path that it got there. The
  // product's id is passed in because it belongs to that computer.
  const choosePicture = async (shop: Shop, id: number) => {
    const { path } = await shop.call('app.storeImage', { data, file_name: 'tea.png' });
    const tea = { name: 'Tea', cost_price: 600, selling_price: 1000, tax_rate_id: null };
    await shop.call('products.save', { ...tea, id, image_path: path });
    return path;
  };
  // Both saves happen before anything is exchanged, so the two computers hold competing edits of
  // one product. One of them wins as a whole record, and the picture column must still stay as
  // each computer set it.
  const pictures = [
    await choosePicture(a, id),
    await choosePicture(b, tillOf(b).value(`SELECT id FROM products WHERE name = 'Tea'`)),
  ];
  await business.settle();
  expect([a, b].map((shop) => tillOf(shop).value('SELECT image_path FROM products'))).toEqual(pictures);
});

test('a numbered piece comes back with the line that it was sold on, also on another computer', async () => {
  const [till, other] = [tillOf(a), tillOf(b)];
  for (const shop of [a, b]) await shop.call('settings.update', { modules: { serials: true } });
  await till.openShifts(['owner']);
  await other.openShifts(['owner']);
  // So that the sale's lines have other ids there.
  await other.sell([other.line(await other.product())], [other.pay('cash', 1000)]);
  const phone = await till.product({ name: 'Phone', track_serials: true });
  await a.call('serials.register', { product_id: phone.id, serials: ['1', '2', '3'] });
  // The bundle contains one phone, so piece 1 is sold as a component of the kit, while piece 2 is
  // sold on a line of its own. Both lines concern the same product, which makes it matter that a
  // piece is tied to the right line.
  const bundle_items = [{ component_product_id: phone.id, quantity: 1 }];
  const kit = await till.product({ product_type: 'bundle', opening_stock: 0, bundle_items });
  const lines = [till.line(kit, 1, { serials: ['1'] }), till.line(phone, 1, { serials: ['2'] })];
  await till.sell(lines, [till.pay('cash', 2000)]);
  await business.settle();
  // The sale has another id here than on the computer that sold it, so the id is read from the
  // piece that arrived with it.
  const id = other.value<number>(`SELECT sale_id FROM product_serials WHERE serial = '1'`)!;
  const { sale, items } = await b.call('sales.get', { id });
  await other.refund({ sale, items } as CheckoutResult, [1]);
  // Only the kit's piece comes back: 1 joins the unsold 3, and 2 stays sold.
  const left = `SELECT serial FROM product_serials WHERE status = 'in_stock' ORDER BY serial`;
  await expectOnBoth(left, [['1'], ['3']]);
});

test('a numbered piece is sold while its last sale stands, whatever another computer has not heard of', async () => {
  const [till, other] = [tillOf(a), tillOf(b)];
  for (const shop of [a, b]) await shop.call('settings.update', { modules: { serials: true } });
  await till.openShifts(['owner']);
  await other.openShifts(['owner']);
  const phone = await till.product({ name: 'Phone', track_serials: true });
  await a.call('serials.register', { product_id: phone.id, serials: ['1', '2'] });
  await business.settle();
  // The same phone under the second computer's own id. The query relies on there being a single
  // product.
  const there = { ...phone, id: other.value<number>('SELECT id FROM products') };
  const sell = (serial: string) =>
    till.sell([till.line(phone, 1, { serials: [serial] })], [till.pay('cash', 1000)]);

  // Piece 1 ends up back in stock and piece 2 sold, and the other computer hears of neither before
  // it acts itself.
  await till.refund(await sell('1'), [1]);
  await sell('2');
  // Times are kept to the millisecond, so this pause makes the next sale certainly later than the
  // refund of piece 1. Without it the two could tie.
  await new Promise((resolve) => setTimeout(resolve, 2));
  await other.sell([other.line(there, 1, { serials: ['1'] })], [other.pay('cash', 1000)]);
  await b.call('serials.writeOff', { product_id: there.id, serials: ['2'] });
  // Piece 1 is sold because its last sale, on the other computer, was never refunded. Piece 2 is
  // sold because its sale stands, although the write-off came later and from a computer that still
  // had it in stock.
  await expectOnBoth('SELECT serial, status FROM product_serials ORDER BY serial', [
    ['1', 'sold'],
    ['2', 'sold'],
  ]);
});

test('a computer restored from an older backup gets back what it has sent since', async () => {
  // The changes that the backup lacks were sent by this very computer, so they come back only if
  // the cloud also hands a computer its own changes.
  business.cloud.sync.options.returnsOwn = true;
  const till = tillOf(a);
  const { id } = await till.product({ name: 'Tea' });
  await business.settle();
  const backup = `${a.db.path}.backup`;
  await a.db.backupTo(backup);
  // From here on everything is newer than the backup: a new name for a product that is in it, and
  // a product that isn't.
  updateRow(a.ctx(), 'products', id, { name: 'Green tea' });
  await till.product({ name: 'Coffee' });
  await business.settle();

  // The database is closed before its file is replaced and then opened again, and the new handle
  // is put into `a`, since every helper reads `shop.db`.
  a.db.close();
  renameSync(backup, a.platform.paths.database);
  a.db = openDatabase(a.platform.paths.database);
  // Ten of each shows that the stock of the coffee returned with it, and that the tea's stock,
  // already in the backup, wasn't counted a second time.
  await expectOnBoth(
    'SELECT p.name, l.quantity FROM products p JOIN inventory_levels l ON l.product_id = p.id ORDER BY 1',
    [
      ['Coffee', 10],
      ['Green tea', 10],
    ],
  );
});

test.each([
  { sendsFirst: 'the earlier edit', minutes: [2, 3], kept: 'From B' },
  { sendsFirst: 'the later edit', minutes: [3, 2], kept: 'From A' },
])('the later edit stays when $sendsFirst is sent first', async ({ minutes, kept }) => {
  make(a, 'brands', 1);
  await business.settle();
  // The first computer sends first, so swapping the minutes decides whether the earlier or the
  // later edit reaches the cloud first. With 2 and 3 the second computer's edit is later and
  // stays; with 3 and 2 the first one's does.
  edit(a, 'brands', '1', minutes[0]!, `name = 'From A'`);
  edit(b, 'brands', '1', minutes[1]!, `name = 'From B'`);
  await expectOnBoth('SELECT name, sync_status FROM brands', [[kept, 'synced']]);
});

test('what arrived as ended from an earlier version can be opened again', async () => {
  make(a, 'projects', 1, { status: 'completed' }, (project_id) =>
    addRow(a.db, 'project_tasks', { project_id, status: 'done' }),
  );
  // Takes the ranks out of the queued copy, both the project's and its task's, so that it looks
  // like one sent before ranks were kept. The receiver then has to work them out from the
  // statuses.
  a.db.exec(`UPDATE sync_queue SET payload_json = json_remove(payload_json, '$.state_rank', '$.tasks[0].state_rank')
    WHERE entity = 'projects'`);
  await business.settle();
  // The task isn't queued by itself. It travels inside its project's payload, so the edit of the
  // project that follows takes it along.
  b.db.exec(`UPDATE project_tasks SET status = 'todo'`);
  edit(b, 'projects', '1', 2, `status = 'active'`);
  // The reopening must also win on the first computer, where the project was completed with a rank
  // of its own.
  await expectOnBoth('SELECT p.status, t.status AS task FROM projects p JOIN project_tasks t', [
    ['active', 'todo'],
  ]);
});

test('an edit made while a pull is on its way is not overwritten by an older one', async () => {
  make(a, 'brands', 1);
  await business.settle();
  edit(a, 'brands', '1', 2, `name = 'Older'`);
  // Only the first computer runs, so the older edit is in the cloud and the second computer hasn't
  // heard of it.
  await a.app.sync.runOnce();
  const { options } = business.cloud.sync;
  const sound = options.network;
  // Makes the newer edit after a request has started and before it is answered. The usual network
  // is put back first, so this happens for one request only and later ones pass normally.
  options.network = (_, handle) => {
    options.network = sound;
    edit(b, 'brands', '1', 3, `name = 'Newer'`);
    return handle();
  };
  await b.app.sync.runOnce();
  // Read without settling, so that this is what the single run left. The arriving copy is from
  // 10:02 and the pending edit from 10:03, so the arriving one counts as earlier.
  expect(rows(b, 'SELECT name FROM brands')).toEqual([['Newer']]);
});

test('a movement waits for its product, is named as what holds sync up, and is counted once', async () => {
  const product = await tillOf(a).product({ name: 'Tea', opening_stock: 7 });
  // The product stays unsent while its opening movement of 7 goes out, so the movement arrives
  // naming a product that isn't there.
  a.db.exec(`DELETE FROM sync_queue WHERE entity = 'products'`);
  await business.settle();
  expect(b.app.sync.status().blocked).toMatchObject({
    entity: 'stock_movements',
    error: 'Waiting for a related record to arrive',
  });
  // An update without fields changes nothing of substance but queues the product again, which lets
  // the waiting movement land.
  updateRow(a.ctx(), 'products', product.id, {});
  await business.settle();
  // Sends the same movement a second time with a note. The note must arrive while the quantity
  // stays 7; counting the movement again would give 14.
  updateRow(a.ctx(), 'stock_movements', tillOf(a).value('SELECT id FROM stock_movements'), { note: 'Again' });
  await expectOnBoth('SELECT quantity, (SELECT note FROM stock_movements) FROM inventory_levels', [
    [7, 'Again'],
  ]);
  expect(b.app.sync.status().blocked).toBeNull();
});

test('a record with thousands of lines arrives whole, as it is when it is sent', async () => {
  const { id: product_id } = await tillOf(a).product({ name: 'Tea' });
  // The recursive query writes 3000 lines in one statement, with the quantities 1 to 3000, so a
  // sum later tells which of them arrived.
  const count = make(a, 'stock_counts', 1, { warehouse_id: a.warehouseId }, (count_id) =>
    a.db
      .prepare(
        `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 3000)
         INSERT INTO stock_count_items (count_id, product_id, name, counted_quantity)
         SELECT ?, ?, 'Tea', i FROM n`,
      )
      .run(count_id, product_id),
  );
  // Fewer than 2000 characters can't hold 3000 lines, so the waiting entry doesn't contain them
  // and they have to be read when it is sent.
  expect(rows(a, `SELECT length(payload_json) < 2000 FROM sync_queue WHERE entity = 'stock_counts'`)).toEqual(
    [[1]],
  );
  // Removes a thousand lines after the record was queued. The receiver must get the 2000 that are
  // left, whose sum is 2000 × 2001 / 2 = 2,001,000; lines captured at queueing would give more.
  a.db.prepare('DELETE FROM stock_count_items WHERE count_id = ? AND counted_quantity > 2000').run(count);
  await expectOnBoth(
    `SELECT COUNT(*), SUM(counted_quantity), p.name FROM stock_count_items i JOIN products p ON p.id = i.product_id`,
    [[2000, 2_001_000, 'Tea']],
  );
});

test('a batch holds on every computer what all of them moved, also after a stale copy of it is edited', async () => {
  const { id: product_id } = await tillOf(a).product({ name: 'Milk', opening_stock: 0 });
  const save = (id: number | null, batch_no: string, quantity = 10) =>
    a.call('products.saveBatch', { id, product_id, batch_no, quantity });
  await save(null, 'OLD');
  await business.settle();
  await b.call('inventory.adjust', {
    product_id: tillOf(b).value('SELECT id FROM products WHERE track_batches')!,
    batch_id: tillOf(b).value('SELECT id FROM product_batches'),
    quantity: -3,
    reason: 'damage',
  });
  // This computer hasn't heard of the damage and saves the 10 that it still sees along with the
  // new number. The number must win while the quantity comes from the movements: 10 − 3 = 7.
  await save(tillOf(a).value('SELECT id FROM product_batches'), 'NEW');
  await expectOnBoth('SELECT batch_no, quantity FROM product_batches', [['NEW', 7]]);
});

test('a link is filled when its target arrives later, unless the record has dropped it since', async () => {
  const supplier = make(a, 'suppliers', 1, { name: 'Late' });
  // Holds the supplier back, so all four products reach the other computer with a link that it
  // can't fill yet.
  a.db.exec(`DELETE FROM sync_queue WHERE entity = 'suppliers'`);
  for (const name of ['Kept', 'Edited', 'Dropped', 'Dropped after']) {
    make(a, 'products', 1, { name, supplier_id: supplier });
  }
  await business.settle();
  // Only the other computer knows the supplier.
  for (const name of ['Edited', 'Dropped after']) edit(b, 'products', `name = '${name}'`, 2, 'sku = name');
  await business.settle();
  // `Dropped` loses its link before the other computer has touched it, `Dropped after` once a copy
  // edited there has come back. In both cases the note of the open link must go, or the supplier's
  // arrival would restore it.
  for (const name of ['Dropped', 'Dropped after']) {
    edit(a, 'products', `name = '${name}'`, 3, 'supplier_id = NULL');
  }
  await business.settle();
  // Now the supplier is sent. `Edited` must have kept its link on both sides, although the copy
  // that the other computer sent came from where the supplier was unknown.
  enqueueRow(a.ctx(), 'suppliers', supplier);
  await expectOnBoth(
    'SELECT p.name, s.name AS supplier FROM products p LEFT JOIN suppliers s ON s.id = p.supplier_id ORDER BY 1',
    [
      ['Dropped', null],
      ['Dropped after', null],
      ['Edited', 'Late'],
      ['Kept', 'Late'],
    ],
  );
});

test('a new number for an entry leaves its lines the links that are still open', async () => {
  // Any account will do, because the line only needs one that exists.
  const account = tillOf(a).value('SELECT id FROM accounts');
  const bank = make(a, 'bank_reconciliations', 1);
  a.db.exec(`DELETE FROM sync_queue WHERE entity = 'bank_reconciliations'`);
  make(a, 'journal_entries', 1, {}, (entry_id) => {
    addRow(a.db, 'journal_lines', { entry_id, account_id: account, reconciliation_id: bank });
  });
  await business.settle();
  // The entry is found by the time it was made with, as its id may differ here. The edit changes
  // the number only, but the entry is sent with its lines, whose reconciliation this computer
  // doesn't know.
  edit(b, 'journal_entries', `updated_at = '${at(1)}'`, 2, `entry_no = 'J-2'`);
  await business.settle();
  enqueueRow(a.ctx(), 'bank_reconciliations', bank);
  // Comparing uuids gives 1 only where the line points to the right reconciliation. The LEFT JOIN
  // keeps a line that lost its link visible as null instead of dropping the row.
  await expectOnBoth(
    `SELECT e.entry_no, r.uuid = '${tillOf(a).value(`SELECT uuid FROM bank_reconciliations`)}' FROM journal_entries e
     JOIN journal_lines l ON l.entry_id = e.id LEFT JOIN bank_reconciliations r ON r.id = l.reconciliation_id`,
    [['J-2', 1]],
  );
});

test('a void names the same person, and an approval the same order, on both computers', async () => {
  make(a, 'sales', 1, { voided_by: tillOf(a).personId('manager') });
  // The supplier is made while the order's fields are evaluated, so it is queued before the order
  // that names it.
  const order = make(a, 'purchase_orders', 1, {
    po_number: 'PO-7',
    supplier_id: make(a, 'suppliers', 1),
    warehouse_id: a.warehouseId,
  });
  // `entity_id` is a bare number that means an order only because of `area`, so it has to be
  // translated to the receiver's id by way of that column.
  make(a, 'approval_requests', 1, {
    area: 'purchase_order',
    entity_id: order,
    requested_by: tillOf(a).personId('cashier'),
  });
  // Names and numbers are compared instead of ids, which shows that each link leads to the same
  // person or order on both sides.
  await expectOnBoth(
    `SELECT (SELECT username FROM users WHERE id = (SELECT voided_by FROM sales)), o.po_number, u.username
     FROM approval_requests r JOIN purchase_orders o ON o.id = r.entity_id JOIN users u ON u.id = r.requested_by`,
    [['manager', 'PO-7', 'cashier']],
  );
});

test('a printer’s categories, and an answer about an expense category, take this computer’s ids', async () => {
  // The uuid is fixed so that the printer's list can name it. That list also holds a uuid that
  // nobody has and a value that isn't text, and neither may stop the printer from arriving.
  make(a, 'categories', 1, { uuid: 'drinks', name: 'Drinks' });
  make(a, 'printer_profiles', 1, {
    name: 'Bar',
    category_uuids: '["drinks", "unknown", 7]',
    category_ids: '[99]',
  });
  const fuel = make(a, 'expense_categories', 1, { name: 'Diesel' });
  // `record_key` is the sender's id written as text, and `module` tells which table it belongs to.
  // The receiver must store its own id there, or the answer would concern another category.
  make(a, 'custom_field_values', 1, { module: 'expense_categories', record_key: String(fuel) });
  await business.settle();
  expect(
    rows(
      b,
      `SELECT c.name FROM printer_profiles p, json_each(p.category_ids) j JOIN categories c ON c.id = j.value
      UNION ALL SELECT e.name FROM custom_field_values v JOIN expense_categories e ON e.id = v.record_key`,
    ),
  ).toEqual([['Drinks'], ['Diesel']]);
});

test('stations arrive only where they are shared, and are read again from the start once they are', async () => {
  // Sharing is a setting of each computer, so a change in the cloud can be wanted by one and
  // passed over by the other.
  const share = (shop: Shop) => shop.db.exec(`INSERT INTO sync_state VALUES ('stations.mode', 'shared')`);
  share(a);
  make(a, 'stations', 1, { name: 'Grill' });
  await business.settle();
  const grill = `SELECT name FROM stations WHERE name = 'Grill'`;
  expect(rows(b, grill)).toEqual([]);
  share(b);
  // The station was passed over when it came by, so sharing alone wouldn't bring it back; this
  // asks for the entity to be read again. An unknown name in the list must not hold up the known
  // one, and the keys are gone once it is done.
  b.db.exec(`INSERT INTO sync_state VALUES ('catchup_entities', '["stations", "nonsense"]')`);
  await expectOnBoth(grill, [['Grill']]);
  expect(rows(b, `SELECT key FROM sync_state WHERE key LIKE 'catchup%'`)).toEqual([]);
});

describe('one value on two computers', () => {
  test('the record made first keeps it, and both give the other the same suffix', async () => {
    // Made second but on the first computer, so the order of sending can't be what decides. Its
    // suffix is the end of its uuid in capitals, which both computers derive alike without asking
    // each other.
    make(a, 'products', 2, { name: 'Later', sku: 'SKU-1', uuid: '0199-aaaa-77fe' });
    make(b, 'products', 1, { name: 'First', sku: 'SKU-1' });
    await expectOnBoth('SELECT name, sku FROM products ORDER BY 1', [
      ['First', 'SKU-1'],
      ['Later', 'SKU-1-77FE'],
    ]);
  });

  test('getting a suffix does not undo an edit that another computer has not sent yet', async () => {
    make(a, 'sales', 2, { receipt_no: 'S-1', uuid: 'sale-beef', status: 'completed' });
    await business.settle();
    const c = await business.join();
    make(c, 'sales', 1, { receipt_no: 'S-1', status: 'completed' });
    edit(b, 'sales', '1', 3, `note = 'Gift'`);
    // The third computer sends its older S-1, then the first hears of it and has a second run to
    // send its renamed sale. The second computer's note is still unsent. If the renaming carried a
    // time after 10:03, it would beat the note and `Gift` would be lost.
    for (const shop of [c, a, a]) await shop.app.sync.runOnce();
    await expectOnBoth('SELECT receipt_no, note FROM sales ORDER BY 1', [
      ['S-1', null],
      ['S-1-BEEF', 'Gift'],
    ]);
  });

  // Dashes don't count, and the last four characters are tried first. While the result is taken,
  // the tag grows by one character, and after all six a number follows, here 7. A short tag goes
  // straight to a number from 4, and 5 is next when that is taken. A tag with nothing in it
  // becomes X.
  test.each([
    ['AB-CD-EF', [], 'V-CDEF'],
    ['AB-CD-EF', ['V-CDEF', 'V-BCDEF', 'V-ABCDEF'], 'V-ABCDEF-7'],
    ['17', [], 'V-17-4'],
    ['--', ['V-X-4'], 'V-X-5'],
  ])('the tag %s beside %j gives %s', (tag, taken: string[], expected) => {
    expect(freeValue('V', tag, (value) => !taken.includes(value))).toBe(expected);
  });

  test('a number that a record no longer has is free again everywhere, whoever hears of it first', async () => {
    const c = await business.join();
    await business.settle();
    const shops = [a, b, c];
    // All 27 ways to choose who runs in three turns, including the same computer several times, so
    // every computer is at some point the first to hear of the freed number.
    const orders = shops.flatMap((x) => shops.flatMap((y) => shops.map((z) => [x, y, z])));
    const numbered = { journal_entries: 'entry_no', products: 'sku', customers: 'code' };
    for (const [index, order] of orders.entries()) {
      for (const [table, column] of Object.entries(numbered)) {
        // What two computers did to one record, such as its void, has one uuid and a number from each.
        make(c, table, 1, { uuid: `done-twice-${index}`, [column]: `N-${index}` });
        // The other record wants N while the first still has it in the copy from minute 1. The
        // copy from minute 3 moves that one to M, so N is free again, but a computer may learn
        // these facts in any order.
        make(b, table, 2, { uuid: `other-${index}`, [column]: `N-${index}` });
        make(b, table, 3, { uuid: `done-twice-${index}`, [column]: `M-${index}` });
      }
      for (const shop of order) await shop.app.sync.runOnce();
    }
    // Each order has numbers and uuids of its own, so all can pile up and be settled together. The
    // test asks that the three computers agree, not which number a record got.
    await business.settle();
    for (const [table, column] of Object.entries(numbered)) {
      const numbers = shops.map((shop) => rows(shop, `SELECT uuid, ${column} FROM ${table} ORDER BY 1`));
      expect(numbers[1]).toEqual(numbers[0]);
      expect(numbers[2]).toEqual(numbers[0]);
    }
  });

  // The values come from functions because this table is built before any shop is open, and the
  // person's id has to be looked up in the shop that uses it.
  test.each([
    ['public_holidays', () => ({ holiday_date: '2030-05-01' })],
    ['worker_profiles', (shop: Shop) => ({ user_id: tillOf(shop).personId('cashier') })],
  ] as const)(
    'where no value can change, of two %s the one made first stays, and the other never comes back',
    async (table, same) => {
      make(a, table, 2, same(a));
      make(b, table, 1, same(b));
      const shown = `SELECT created_at FROM ${table} WHERE deleted_at IS NULL`;
      await expectOnBoth(shown, [[at(1)]]);
      // Deletes the winner, which frees the value. The loser must stay away even so, also on a
      // computer that joins now and reads the whole history.
      updateRow(b.ctx(), table, tillOf(b).value(shown.replace('created_at', 'id')), { deleted_at: at(3) });
      const joined = await business.join();
      await expectOnBoth(shown, []);
      expect(rows(joined, shown)).toEqual([]);
    },
  );

  test('a record that was deleted elsewhere replaces none that was made here meanwhile', async () => {
    make(a, 'public_holidays', 1, { name: 'Deleted', holiday_date: '2030-05-01' });
    await a.app.sync.runOnce();
    // The deleted holiday was made first and edited last, so it would win by either time. Being
    // deleted, it must still not push out the one made in between.
    edit(a, 'public_holidays', '1', 3, `deleted_at = '${at(3)}'`);
    make(b, 'public_holidays', 2, { name: 'Kept', holiday_date: '2030-05-01' });
    await a.app.sync.runOnce();
    await expectOnBoth('SELECT name FROM public_holidays WHERE deleted_at IS NULL', [['Kept']]);
  });

  test('a deleted or finished record takes nothing from its successor', async () => {
    // Both records of each pair are made on one computer with the same value. Since the older one
    // is over, neither is renamed or dropped, and all four rows arrive.
    make(a, 'units', 1, { name: 'Crate of six', deleted_at: at(1) });
    make(a, 'units', 2, { name: 'Crate of six' });
    const request = {
      area: 'stock_count',
      entity_id: make(a, 'stock_counts', 1, { warehouse_id: a.warehouseId }),
    };
    make(a, 'approval_requests', 1, { ...request, status: 'rejected' });
    make(a, 'approval_requests', 2, { ...request, status: 'pending' });
    await expectOnBoth(
      `SELECT name FROM units WHERE name LIKE 'Crate of%' UNION ALL SELECT status FROM approval_requests ORDER BY 1`,
      [['Crate of six'], ['Crate of six'], ['pending'], ['rejected']],
    );
  });

  test('both sets of measurements stay', async () => {
    make(a, 'measurement_profiles', 1, { customer_id: make(a, 'customers', 1) });
    await business.settle();
    // Index 0 and 1 give minutes 2 and 3, so the first computer's set is the older. It keeps
    // version 1, and the other, also made as 1, moves on to 2 instead of getting a suffix.
    for (const [minute, shop] of [a, b].entries()) {
      const profile_id = tillOf(shop).value('SELECT id FROM measurement_profiles');
      make(shop, 'measurement_versions', minute + 2, {
        profile_id,
        version_no: 1,
        notes: `Set ${minute + 1}`,
      });
    }
    await expectOnBoth('SELECT version_no, notes FROM measurement_versions ORDER BY 1', [
      [1, 'Set 1'],
      [2, 'Set 2'],
    ]);
  });

  test('garments follow their order’s new number, and history, tasks and pictures stay with their garment', async () => {
    for (const [minute, shop] of [a, b].entries()) {
      const fields = {
        order_no: 'AT-1',
        uuid: `order-000${minute}`,
        customer_id: make(shop, 'customers', 1),
      };
      let coat = 0;
      const order_id = make(shop, 'atelier_orders', minute + 1, fields, (order_id) => {
        addRow(shop.db, 'atelier_order_lines', { order_id, work_order_code: 'AT-1-1' });
        coat = addRow(shop.db, 'atelier_order_lines', { order_id, work_order_code: 'AT-1-2' });
        addRow(shop.db, 'order_status_history', { order_id, line_id: coat });
      });
      // `coat` is set by now, because `make` runs its callback before it returns. It is the second
      // garment, so anything attached to the wrong line shows up in the counts.
      make(shop, 'worker_tasks', 3, { order_id, line_id: coat, user_id: tillOf(shop).personId('cashier') });
      make(shop, 'atelier_attachments', 3, { entity: 'atelier_order_line', entity_id: coat });
    }
    // The second order is the later one and becomes AT-1-0001, so its garments are renumbered with
    // it. Every code ending in -2 must still have one entry of each kind, and every other garment
    // none.
    await expectOnBoth(
      `SELECT work_order_code, (SELECT COUNT(*) FROM order_status_history WHERE line_id = l.id),
         (SELECT COUNT(*) FROM worker_tasks WHERE line_id = l.id), (SELECT COUNT(*) FROM atelier_attachments WHERE entity_id = l.id)
       FROM atelier_order_lines l ORDER BY 1`,
      [
        ['AT-1-0001-1', 0, 0, 0],
        ['AT-1-0001-2', 1, 1, 1],
        ['AT-1-1', 0, 0, 0],
        ['AT-1-2', 1, 1, 1],
      ],
    );
  });
});

describe('what stays on one computer', () => {
  test('a table keeps its state, section and printed code, and a line its kitchen ticket', async () => {
    make(a, 'restaurant_tables', 1, { name: 'T1', status: 'billing', section_id: 40 });
    const product_id = make(a, 'products', 1);
    make(a, 'restaurant_orders', 1, {}, (order_id) => {
      addRow(a.db, 'restaurant_order_items', {
        order_id,
        product_id,
        kitchen_ticket_id: addRow(a.db, 'kitchen_tickets', { order_id }),
      });
    });
    await business.settle();
    const floor =
      'SELECT t.name, t.status, section_id, qr_token, kitchen_ticket_id FROM restaurant_tables t, restaurant_order_items';
    // The sender's `billing`, section 40 and kitchen ticket mean nothing here, so the new table
    // starts as available and without them.
    expect(rows(b, floor)).toEqual([['T1', 'available', null, null, null]]);

    addRow(b.db, 'kitchen_tickets', {
      id: 70,
      order_id: tillOf(b).value('SELECT id FROM restaurant_orders'),
    });
    // Set without queueing, as state of this computer alone. The edits that follow bring the table
    // and the order again, and neither may wipe it, even though the order's lines arrive with it.
    b.db.exec(`UPDATE restaurant_tables SET status = 'occupied', section_id = 3, qr_token = 'printed';
      UPDATE restaurant_order_items SET kitchen_ticket_id = 70`);
    edit(a, 'restaurant_tables', '1', 2, `name = 'Window'`);
    edit(a, 'restaurant_orders', '1', 2, 'guest_count = 4');
    await business.settle();
    expect(rows(b, floor)).toEqual([['Window', 'occupied', 3, 'printed', 70]]);
  });

  test('a stock count that is being applied is neither overwritten nor sent', async () => {
    make(a, 'stock_counts', 2, {
      count_no: 'C-1',
      uuid: 'count-beef',
      warehouse_id: a.warehouseId,
      status: 'open',
    });
    await business.settle();
    // Changes only the status, with no new time and no queue entry, so the count is busy here
    // while the other computer still sees it as open.
    a.db.exec(`UPDATE stock_counts SET status = 'running'`);
    edit(b, 'stock_counts', '1', 3, `note = 'Edited'`);
    const c = await business.join();
    make(c, 'stock_counts', 1, { count_no: 'C-1', warehouse_id: c.warehouseId });
    await business.settle();
    const count = `SELECT count_no, status FROM stock_counts WHERE uuid = 'count-beef'`;
    // The older C-1 from the third computer takes the number, and this count gets its suffix even
    // where it is running. `open` on the second computer shows that the running state wasn't sent
    // along.
    expect([rows(a, count), rows(b, count)]).toEqual([[['C-1-BEEF', 'running']], [['C-1-BEEF', 'open']]]);
  });

  test('a garment at the laundry finds its service by name', async () => {
    // The ids cross on purpose: 901 is Wax on one computer and Dye on the other. A line that kept
    // the sender's id would silently turn into the wrong service, so the name that it carries has
    // to decide.
    addRow(b.db, 'laundry_services', { id: 901, name: 'Dye' });
    addRow(b.db, 'laundry_services', { id: 902, name: 'Wax' });
    const service_id = addRow(a.db, 'laundry_services', { id: 901, name: 'Wax' });
    make(a, 'laundry_tickets', 1, { customer_id: make(a, 'customers', 1) }, (ticket_id) => {
      addRow(a.db, 'laundry_ticket_items', { ticket_id, service_id, service_name: 'Wax' });
    });
    await expectOnBoth(
      'SELECT s.name FROM laundry_ticket_items i JOIN laundry_services s ON s.id = i.service_id',
      [['Wax']],
    );
  });
});
