/*
 * Times how a supplier's file of 20,000 new products is taken in through `products.importBulk`:
 * previews of 500 rows build up one check, and a last call writes what was checked. The writing is
 * compared with a floor, plain inserts on a second connection that do the same work for a file of
 * their own. Each round therefore uses two files, and its check has to exist before the program's
 * turn comes. At the end, totals from the database show whether both sides wrote as much, since a
 * floor that left something out would make the comparison worthless.
 */
import { deepStrictEqual } from 'node:assert';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import type { DatabaseSync } from 'node:sqlite';

import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { loadAllShippedTexts } from '../../main/services/i18n/shippedTexts.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { floorWrites } from './floorWrites.ts';
import { openLargeShop } from './largeShop.ts';
import { compareWithFloor, LONGEST_STALL, median, openFloorConnection } from './measure.ts';

const ROWS = 20_000;
const CHUNK = 500;
/**
 * Files 0 to 2 go to the program and 3 to 5 to the floor. The distance of ROUNDS between the two
 * is used again when the results are compared.
 */
const ROUNDS = 3;

type FileRow = ReturnType<typeof supplierFile>[number];

/** New products, every other one with opening stock. No two files share a code. */
function supplierFile(number: number) {
  // The barcodes of the files follow on from each other without overlap: file 0 ends at
  // 6000000020000 and file 1 begins at 6000000020001.
  return Array.from({ length: ROWS }, (_, i) => ({
    name: `Article ${number}-${i}`,
    sku: `ART-${number}-${i}`,
    barcode: String(6_000_000_000_001 + number * ROWS + i),
    category: `Category ${1 + (i % 40)}`,
    brand: `Brand ${1 + (i % 200)}`,
    unit: 'pc',
    cost_price: '1,250.00',
    markup: '25%',
    tax_rate: '0%',
    opening_stock: i % 2 ? '10' : '',
    reorder_level: '2',
    description: 'As the supplier describes it, in a line or so',
  }));
}

/** A supplier's whole file is checked while the till works on, then written in one transaction. */
export async function benchImports(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  const connection = openFloorConnection(shop);
  // The built program reads each language in 7 to 17 ms, for the headings. From the sources it takes up to 80.
  await loadAllShippedTexts();
  try {
    const file = `a file of ${ROWS.toLocaleString('en')} products`;
    const checks: Checked[] = [];
    let floorFile: FileRow[] = [];
    const writing = await compareWithFloor({
      name: `writing ${file}`,
      limit: 3,
      rounds: ROUNDS,
      async before(round) {
        floorFile = supplierFile(ROUNDS + round);
        // `ours` looks the check up by its round, so the checks must be added in order, beginning
        // with round 0.
        checks.push(await checkFile(shop, supplierFile(round)));
      },
      // The rows went over with the previews, so this call sends none, only the check that the
      // last preview returned and the number of rows it must cover.
      ours: (round) =>
        shop.call('products.importBulk', { rows: [], check: checks[round]!.check, expected_rows: ROWS }),
      floor: () => writeFloor(connection, floorFile, shop.warehouseId),
    });
    assertBothWroteTheSame(connection);
    return [
      { name: `checking ${file}`, value: median(checks.map(({ took }) => took)), unit: 'ms' },
      {
        name: `checking ${file}, longest stall`,
        value: median(checks.map(({ stall }) => stall)),
        unit: 'ms',
        limit: LONGEST_STALL,
      },
      ...writing,
    ];
  } finally {
    connection.close();
    shop.close();
  }
}

type Checked = { check: string | null; took: number; stall: number };

async function checkFile(shop: Shop, rows: FileRow[]): Promise<Checked> {
  // The histogram counts in nanoseconds, hence the division by 1e6 below. It is switched on just
  // before the first chunk, so that making the file does not count as a stall.
  const delays = monitorEventLoopDelay({ resolution: 1 });
  delays.enable();
  const began = performance.now();
  let check: string | null = null;
  for (let at = 0; at < rows.length; at += CHUNK) {
    const chunk: ChannelInput<'products.importBulk'> = {
      rows: rows.slice(at, at + CHUNK),
      check,
      preview: true,
      expected_rows: rows.length,
      // Whose stock a list has is asked where none of its goods are known.
      columns: { opening_stock: 'opening_stock' },
    };
    // Each answer's check goes out with the next chunk, beginning with null, so the 40 calls
    // cannot run side by side. The outer brackets are needed: without them the brace would open a
    // block instead of assigning to `check`.
    ({ check } = await shop.call('products.importBulk', chunk));
    // Between two requests of a window the event loop turns.
    await new Promise(setImmediate);
  }
  delays.disable();
  return { check, took: performance.now() - began, stall: delays.max / 1e6 };
}

/** The check has looked everything up already, so the floor only writes. */
function writeFloor(connection: DatabaseSync, rows: FileRow[], warehouse_id: number): void {
  const owed = floorWrites(connection);
  const insertProduct = owed.syncedInsert('products');
  const insertMovement = owed.syncedInsert('stock_movements');
  const insertLevel = connection.prepare(
    'INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at) VALUES (?, ?, 10, ?)',
  );
  // Takes the write lock at once and holds it for the whole file, so the floor too pays for a
  // single commit.
  connection.exec('BEGIN IMMEDIATE');
  for (const [i, { name, sku, barcode, description, opening_stock }] of rows.entries()) {
    // The amounts are the file's texts worked out in advance: '1,250.00' is 125,000 in hundredths,
    // and 25% on top makes 156,250. Whoever changes the texts in `supplierFile` must change these
    // as well, or the totals will differ.
    const id = insertProduct({
      name,
      sku,
      barcode,
      description,
      category_id: 1 + (i % 40),
      brand_id: 1 + (i % 200),
      unit_id: 1,
      tax_rate_id: 1,
      cost_price: 125_000,
      selling_price: 156_250,
      price_basis: 'markup',
      price_rule_kind: 'percent',
      price_rule_value: 25,
      reorder_level: 2,
      search_text: `${name} ${sku} ${barcode} ${description}`.toLowerCase(),
    });
    owed.audit('product.created', 'product', id, { name, sku, selling_price: 156_250 });
    // The empty text of the even rows ends the work here, after the audit entry. So 10,000 of the
    // 20,000 products get a level and a movement.
    if (!opening_stock) continue;
    insertLevel.run(id, warehouse_id, new Date().toISOString());
    insertMovement({
      product_id: id,
      warehouse_id,
      movement_type: 'opening_stock',
      quantity: 10,
      after_quantity: 10,
      unit_cost: 125_000,
      reference_type: 'product',
      reference_id: id,
      note: 'Opening stock',
      user_id: 1,
    });
  }
  connection.exec('COMMIT');
}

function assertBothWroteTheSame(connection: DatabaseSync): void {
  // For a product without stock the inner sums are NULL, which the outer ones pass over. The
  // floor's `stock` and `moved` thus come to 10,000 × 10 = 100,000 a file. Only counts and sums
  // are compared, not single rows.
  const written = connection.prepare(`
    SELECT COUNT(*) AS products, SUM(p.selling_price) AS prices,
      SUM((SELECT SUM(quantity) FROM inventory_levels WHERE product_id = p.id)) AS stock,
      SUM((SELECT SUM(quantity) FROM stock_movements WHERE product_id = p.id)) AS moved,
      SUM((SELECT COUNT(*) FROM sync_queue WHERE entity = 'products' AND entity_uuid = p.uuid)) AS queued,
      SUM((SELECT COUNT(*) FROM audit_logs WHERE entity = 'product' AND entity_id = CAST(p.id AS TEXT))) AS audited
    FROM products p WHERE sku GLOB ?`);
  for (let round = 0; round < ROUNDS; round++) {
    // Pairs file 0 with 3, 1 with 4 and 2 with 5. The dash after the number keeps a pattern for
    // file 1 from matching a file 10.
    deepStrictEqual(written.get(`ART-${round}-*`), written.get(`ART-${ROUNDS + round}-*`));
  }
}
