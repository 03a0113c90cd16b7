/*
 * Checks the link rules against the real schema, then sends one row through them. The first three
 * tests compare the columns of the migrated tables with what linkTargets, syncParent and
 * TYPED_REFERENCES cover, so a migration that adds an id column without a rule fails here. The
 * last adds uuids with addLinkUuids and turns them back into ids with resolveLinks. All share one
 * in-memory database.
 */
import { afterAll, expect, it } from 'vitest';

import { addRow } from '../testing/addRow.ts';
import { openDatabase } from './driver.ts';
import { addLinkUuids, linkTargets, resolveLinks } from './links.ts';
import { runMigrations } from './migrate.ts';
import { MIGRATIONS } from './migrations/index.ts';
import { TYPED_REFERENCES } from './references.ts';
import { SYNC_TABLES, SYNC_TOUCHED, syncParent } from './syncEntities.ts';

/**
 * Migrated while the module loads, not in a hook, because the list of columns below is read from
 * the schema at that moment.
 */
const db = openDatabase(':memory:');
runMigrations(db, MIGRATIONS);
afterAll(() => db.close());

/** No links: outside numbers, and ids of what stays on one device, which the sync engine never takes over. */
const NO_LINKS = new Set([
  'expense_requisitions.needed_by',
  'laundry_ticket_items.garment_type_id',
  'laundry_ticket_items.service_id',
  'organizations.tax_id',
  'restaurant_order_items.kitchen_ticket_id',
  'restaurant_tables.section_id',
  'stock_issues.needed_by',
  'stock_movements.bin_id',
  'suppliers.tax_id',
  'worker_profiles.national_id',
  'worker_profiles.tax_id',
]);

const SYNC_COLUMNS = [
  'uuid',
  'created_at',
  'updated_at',
  'deleted_at',
  'sync_status',
  'server_version',
  'device_id',
  'branch_id',
];

const columns = [...SYNC_TOUCHED].flatMap((table) =>
  db
    .prepare<{ name: string }>('SELECT name FROM pragma_table_info(?)')
    .all(table)
    .map(({ name }) => ({ table, name })),
);

it('every record that travels has the columns that the sync engine writes', () => {
  const present = new Set(columns.map(({ table, name }) => `${table}.${name}`));
  const wanted = [...SYNC_TABLES].flatMap((table) => SYNC_COLUMNS.map((name) => `${table}.${name}`));
  expect(wanted.filter((column) => !present.has(column))).toEqual([]);
});

it('every id of a record that travels is translated for the device where it arrives', () => {
  // A typed reference is exempt because its target depends on the kind in each row: linksOf adds
  // it row by row, and linkTargets, which sees only the table, can't list it.
  const untranslated = columns.filter(
    ({ table, name }) =>
      /_(id|by)$/.test(name) &&
      name !== TYPED_REFERENCES.get(table)?.column &&
      name !== 'device_id' &&
      name !== syncParent(table)?.key &&
      !linkTargets(db, table).has(name),
  );
  // Equality works both ways: a new id column without a target fails, and so does an entry of
  // NO_LINKS that has since gained a target or lost its column.
  expect(new Set(untranslated.map(({ table, name }) => `${table}.${name}`))).toEqual(NO_LINKS);
});

it('no foreign key of a travelling record stands on a number from another device', () => {
  // resolveLinks rewrites only the links it knows, so a foreign key outside them would keep the
  // sender's number, which may be another row here or none.
  const stopping = [...SYNC_TOUCHED].flatMap((table) =>
    db
      .prepare<{ from: string }>('SELECT "from" FROM pragma_foreign_key_list(?)')
      .all(table)
      .filter(({ from }) => from !== syncParent(table)?.key && !linkTargets(db, table).has(from))
      .map(({ from }) => `${table}.${from}`),
  );
  // Child rows that name what stays on a device: the sync engine empties these on arrival.
  expect(stopping.sort()).toEqual([
    'laundry_ticket_items.garment_type_id',
    'laundry_ticket_items.service_id',
    'restaurant_order_items.kitchen_ticket_id',
  ]);
});

it('a link arrives as the id that its record has here, and as nothing while that record is missing', () => {
  const add = (table: string, uuid: string) => addRow(db, table, { uuid });
  add('categories', 'other');
  const tea = add('categories', 'tea');
  const product = { id: 1, category_id: tea, brand_id: add('brands', 'acme'), unit_id: null };
  const sent = addLinkUuids(db, 'products', product);
  expect(sent).toMatchObject({ category_id__uuid: 'tea', brand_id__uuid: 'acme' });

  // The numbers 900 and 901 stand for the sender's ids. The uuid tea leads back to the local
  // category, while the unknown brand uuid finds no row, so brand_id becomes null.
  const arriving = { ...sent, category_id: 900, brand_id: 901, brand_id__uuid: 'not here yet' };
  const here = resolveLinks(db, 'products', { category_id: 900, brand_id: 901 }, arriving);
  expect(here).toEqual({ category_id: tea, brand_id: null });
  // An unknown uuid empties a column only if it allows null. This one keeps the 7 it came with.
  const movement = resolveLinks(db, 'stock_movements', { product_id: 7 }, { product_id__uuid: 'unknown' });
  expect(movement).toEqual({ product_id: 7 });
});
