/*
 * Writes rows through the real functions into a database that is opened afresh for each test, and
 * reads back the tables, mostly the outbox. A synced write only notes the row's id; the entry is
 * built just before the outermost transaction commits, so the outbox is read after that. A write
 * outside a transaction opens one for itself, which is why single calls show their entry at once.
 * The last tests cover names, times, links and the order of uuids.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { ServiceContext } from '../context.ts';
import { asOwner, openEmptyDatabase } from '../testing/database.ts';
import type { NodeSqliteDriver } from './driver.ts';
import { linkTargets } from './links.ts';
import { insertRow, markForSync, requireRow, updateRow } from './rows.ts';
import { SYNC_TOUCHED } from './syncEntities.ts';
import { rowUuid } from './time.ts';

let db: NodeSqliteDriver;
let ctx: ServiceContext;
let close: () => void;

beforeEach(() => {
  ({ db, close } = openEmptyDatabase());
  ctx = asOwner(db);
  // The tests count entries from zero, so whatever opening the database queued has to go first.
  db.exec('DELETE FROM sync_queue');
});
afterEach(() => close());

type Entry = { entity: string; operation: string; payload: Record<string, unknown> };
const outbox = (): Entry[] =>
  db
    .prepare<{ entity: string; operation: string; payload_json: string }>(
      'SELECT * FROM sync_queue ORDER BY id',
    )
    .all()
    .map(({ entity, operation, payload_json }) => ({ entity, operation, payload: JSON.parse(payload_json) }));

const newProduct = (name = 'Tea') => insertRow(ctx, 'products', { name, sku: name.toUpperCase() });

it('requireRow gives the row, and refuses one that is absent or deleted', () => {
  const id = newProduct();
  expect(requireRow(ctx, 'products', id, 'No such product').sku).toBe('TEA');
  updateRow(ctx, 'products', id, { deleted_at: new Date() });
  // The first id still has its row, with `deleted_at` set, while 999 was never inserted. Both must
  // fail alike.
  for (const absent of [id, 999]) {
    expect(() => requireRow(ctx, 'products', absent, 'No such product')).toThrow(
      expect.objectContaining({ code: 'not_found', message: 'No such product' }),
    );
  }
});

describe('the outbox', () => {
  it('lists child rows in the order of their ids, whichever index finds them', () => {
    const product_id = newProduct();
    // An index that starts with product and barcode could hand the rows over as 1, 5, 9. The
    // payload must still keep the order of insertion: 9, 1, 5.
    db.exec('CREATE INDEX by_barcode ON product_barcodes (product_id, barcode, variant_id, pack_quantity)');
    // Without `sync` these inserts queue nothing. The empty update below marks the product, and
    // its entry then takes the barcodes in.
    for (const barcode of ['9', '1', '5']) insertRow(ctx, 'product_barcodes', { product_id, barcode }, false);
    updateRow(ctx, 'products', product_id, {});
    expect(outbox()[0]?.payload.barcodes).toMatchObject([
      { barcode: '9' },
      { barcode: '1' },
      { barcode: '5' },
    ]);
  });

  it('gets one entry per record and transaction, as it stands at the commit, with its child rows', () => {
    const milk = newProduct('Milk');
    db.exec('DELETE FROM sync_queue');
    // The insert and the three updates add the same id to one set, so a single entry comes of
    // them, with the last price, 300.
    db.transaction(() => {
      const id = newProduct('Latte');
      for (const price of [100, 200, 300]) updateRow(ctx, 'products', id, { selling_price: price });
      // Plain SQL tells the queue nothing. The component is in the payload only because the
      // product is read at the commit, after this line.
      db.prepare(
        'INSERT INTO product_bundle_items (bundle_product_id, component_product_id, quantity) VALUES (?, ?, 0.2)',
      ).run(id, milk);
    });
    const [entry, ...rest] = outbox();
    expect(rest).toEqual([]);
    expect(entry!.payload).toMatchObject({
      name: 'Latte',
      selling_price: 300,
      components: [{ quantity: 0.2, component_product_id__uuid: expect.any(String) }],
    });
  });

  it('gets nothing of what was rolled back, whole or in part', () => {
    expect(() =>
      db.transaction(() => {
        newProduct('Gone');
        throw new Error('undone');
      }),
    ).toThrow();
    // The ids gathered in the transaction that failed above must not leak into this one, and the
    // inner failure must take only its own product with it.
    db.transaction(() => {
      newProduct('Kept');
      expect(() =>
        db.transaction(() => {
          newProduct('Gone');
          throw new Error('undone');
        }),
      ).toThrow();
    });
    expect(outbox().map((entry) => entry.payload.name)).toEqual(['Kept']);
  });

  it('brings a waiting entry up to date, and adds one behind an entry that is being sent', () => {
    const id = newProduct();
    updateRow(ctx, 'products', id, { name: 'Green tea' });
    expect(outbox().map((entry) => entry.payload.name)).toEqual(['Green tea']);
    // What is being sent can't be changed any more, so the deletion needs an entry of its own
    // behind it.
    db.exec(`UPDATE sync_queue SET status = 'syncing'`);
    updateRow(ctx, 'products', id, { deleted_at: new Date() });
    expect(outbox().map((entry) => entry.operation)).toEqual(['upsert', 'delete']);
  });

  it('never costs the sale when a record cannot be queued: a note says so instead', () => {
    // `FAIL` stops the insert into the queue but leaves the transaction open, so the product can
    // still be committed along with the note.
    db.exec(`CREATE TRIGGER full BEFORE INSERT ON sync_queue BEGIN SELECT RAISE(FAIL, 'disk is full'); END`);
    const id = newProduct();
    const note = db
      .prepare<{ value: string }>(`SELECT value FROM sync_state WHERE key = ?`)
      .get(`dirty_sync:products:${id}`);
    expect(JSON.parse(note!.value)).toMatchObject({ entity: 'products', rowId: id, error: 'disk is full' });
  });
});

it('gives a row that every device seeds alike the same name, and numbers the one that comes too late', () => {
  const add = () =>
    db.prepare(`INSERT INTO tax_rates (name, rate) VALUES ('VAT 15%', 15)`).run().lastInsertRowid;
  // Both rows exist without a uuid before the first is marked. The name comes from the tax's name
  // and rate, and the second row finds it taken, so it gets "-2".
  const uuids = [add(), add()].map((id) => {
    markForSync(ctx, 'tax_rates', id);
    return db.prepare<{ uuid: string }>('SELECT uuid FROM tax_rates WHERE id = ?').get(id)!.uuid;
  });
  expect(uuids).toEqual(['tax-vat-15-15', 'tax-vat-15-15-2']);
});

it('keeps what the caller says of a new row, and always moves the time of a change', () => {
  const id = insertRow(ctx, 'products', { name: 'Tea', sku: 'T', uuid: 'mine', updated_at: '2020-01-01' });
  const read = () => db.prepare('SELECT * FROM products WHERE id = ?').get(id)!;
  expect(read()).toMatchObject({
    uuid: 'mine',
    updated_at: '2020-01-01',
    device_id: 'this-till',
    created_by_user_id: 1,
  });
  // An insert fills in only what the caller left out, but an update overwrites this time with its
  // own.
  updateRow(ctx, 'products', id, { updated_at: '2020-01-01' });
  expect(read().updated_at).not.toBe('2020-01-01');
  // With neither data nor `sync` there is nothing to set, so it returns before any SQL is run.
  expect(updateRow(ctx, 'products', id, {}, false)).toBe(0);
});

it('knows of every "_id" column that travels what it names', () => {
  const noLinks = new Set([
    // No record of ours, or one that is told by a kind beside it.
    ...['tax_id', 'national_id', 'reference_id', 'source_id', 'source_ref_id', 'entity_id', 'payment_id'],
    // A row that travels inside its parent.
    ...['line_id', 'sale_item_id', 'purchase_order_item_id'],
    // A list that every device keeps for itself.
    ...['bin_id', 'section_id', 'kitchen_ticket_id', 'garment_type_id', 'service_id', 'reconciliation_id'],
  ]);
  // Reads the columns from the schema itself, so a new "_id" column in a synced table fails here
  // until it is a known link or listed above.
  const unknown = [...SYNC_TOUCHED].flatMap((table) => {
    const links = linkTargets(db, table);
    return db
      .prepare<{ name: string }>('SELECT name FROM pragma_table_info(?)')
      .all(table)
      .map((column) => column.name)
      .filter((name) => name.endsWith('_id') && !links.has(name) && !noLinks.has(name))
      .filter((name) => name !== 'branch_id' && name !== 'device_id')
      .map((name) => `${table}.${name}`);
  });
  expect(unknown).toEqual([]);
});

it('gives the rows of one millisecond uuids in the order in which they were written', () => {
  const uuids = Array.from({ length: 1000 }, rowUuid);
  // Many of these share a millisecond, so the time alone can't order them. Equal uuids would pass
  // this check too, hence the count below.
  expect(uuids.toSorted()).toEqual(uuids);
  expect(new Set(uuids).size).toBe(1000);
});
