/*
 * Fills the built-in lists of a database, by three different tests of what is missing. Payment
 * methods are checked code by code, so a new one in the list reaches existing databases too.
 * Expense categories, tax rates, units and printers are added only while their table has no rows
 * at all, and the walk-in customer only while no customer carries its flag. The seeders open no
 * transaction themselves: if one stopped halfway outside a caller's transaction, hasRows would
 * take the partial list for a finished one.
 */
import type { NodeSqliteDriver } from '../driver.ts';
import { naturalUuid } from '../identities.ts';
import { now, uuid } from '../time.ts';

/** The program looks these up by code, so a code must never change. */
const DEFAULT_PAYMENT_METHODS = [
  { code: 'cash', name: 'Cash', kind: 'cash', opensDrawer: true },
  { code: 'card', name: 'Card', kind: 'card', opensDrawer: false },
  { code: 'transfer', name: 'Bank Transfer', kind: 'bank', opensDrawer: false },
  { code: 'mobile', name: 'Mobile Money', kind: 'mobile', opensDrawer: false },
  { code: 'cheque', name: 'Cheque', kind: 'cheque', opensDrawer: true },
  { code: 'credit', name: 'Customer Account', kind: 'credit', opensDrawer: false },
  { code: 'gift_card', name: 'Gift Card', kind: 'gift', opensDrawer: false },
  { code: 'voucher', name: 'Voucher', kind: 'voucher', opensDrawer: false },
] as const;

/**
 * The name is all that naturalUuid gets for these rows, so rewording an entry changes the identity
 * it is seeded with.
 */
const DEFAULT_EXPENSE_CATEGORIES = [
  'Rent',
  'Electricity',
  'Water',
  'Phone and Internet',
  'Transport',
  'Fuel',
  'Repairs and Maintenance',
  'Cleaning',
  'Office Supplies',
  'Packaging',
  'Marketing',
  'Bank Charges',
  'Licences and Taxes',
  'Insurance',
  'Security',
  'Miscellaneous',
] as const;

/**
 * Rates are percentages, so 7.5 stands for 7.5%, not 0.075. Only one entry may be the default.
 */
const TAX_RATES = [
  { name: 'No Tax', rate: 0, isDefault: true },
  { name: 'VAT 7.5%', rate: 7.5, isDefault: false },
  { name: 'VAT 15%', rate: 15, isDefault: false },
];

/**
 * Additions here reach only databases whose units table is still empty.
 */
const UNITS = [
  { name: 'Piece', abbreviation: 'pc', allowDecimal: false },
  { name: 'Kilogram', abbreviation: 'kg', allowDecimal: true },
  { name: 'Gram', abbreviation: 'g', allowDecimal: true },
  { name: 'Litre', abbreviation: 'L', allowDecimal: true },
  { name: 'Metre', abbreviation: 'm', allowDecimal: true },
  { name: 'Pack', abbreviation: 'pk', allowDecimal: false },
  { name: 'Box', abbreviation: 'box', allowDecimal: false },
  { name: 'Carton', abbreviation: 'ctn', allowDecimal: false },
  { name: 'Dozen', abbreviation: 'dz', allowDecimal: false },
  { name: 'Hour', abbreviation: 'hr', allowDecimal: true },
];

const PRINTERS = [
  { name: 'Front Desk Printer', kind: 'receipt', connection: 'system', isDefault: true },
  { name: 'Kitchen Printer', kind: 'kitchen', connection: 'preview', isDefault: false },
];

/**
 * A code that exists keeps its row as it is, with any new name or order the business gave it. The
 * position in the list becomes sort_order, from 0 for cash to 7 for voucher, so inserting an entry
 * in the middle shifts the later ones only in databases that don't have them yet.
 */
export function seedPaymentMethods(db: NodeSqliteDriver): void {
  const insert = db.prepare(`
    INSERT INTO payment_methods (code, name, kind, opens_drawer, is_active, sort_order) VALUES (?, ?, ?, ?, 1, ?)
    ON CONFLICT (code) DO NOTHING`);
  for (const [position, { code, name, kind, opensDrawer }] of DEFAULT_PAYMENT_METHODS.entries()) {
    insert.run(code, name, kind, opensDrawer, position);
  }
}

export function seedExpenseCategories(db: NodeSqliteDriver): void {
  // One row of any kind is enough to skip the whole list, so a category missing from a filled
  // table is not added back.
  if (hasRows(db, 'expense_categories')) return;
  const moment = now();
  const insert = db.prepare(
    'INSERT INTO expense_categories (name, is_active, uuid, created_at, updated_at) VALUES (?, 1, ?, ?, ?)',
  );
  for (const name of DEFAULT_EXPENSE_CATEGORIES) {
    insert.run(name, naturalUuid('expense_categories', { name }), moment, moment);
  }
}

export function seedTaxRates(db: NodeSqliteDriver): void {
  if (hasRows(db, 'tax_rates')) return;
  const insert = db.prepare('INSERT INTO tax_rates (name, rate, is_default, is_active) VALUES (?, ?, ?, 1)');
  for (const { name, rate, isDefault } of TAX_RATES) insert.run(name, rate, isDefault);
}

export function seedUnits(db: NodeSqliteDriver): void {
  if (hasRows(db, 'units')) return;
  const moment = now();
  const insert = db.prepare(`
    INSERT INTO units (name, abbreviation, allow_decimal, uuid, created_at, updated_at, sync_status, server_version)
    VALUES (?, ?, ?, ?, ?, ?, 'synced', 0)`);
  for (const { name, abbreviation, allowDecimal } of UNITS) {
    // Unlike the expense categories and printers, units take their uuid from uuid() and not from
    // their name.
    insert.run(name, abbreviation, allowDecimal, uuid(), moment, moment);
  }
}

export function seedWalkInCustomer(db: NodeSqliteDriver): void {
  // The flag decides, not the code or name, so a walk-in customer that was renamed is still found
  // and no second one appears.
  if (db.prepare('SELECT 1 FROM customers WHERE is_walk_in = 1').get()) return;
  const moment = now();
  // Another customer may hold the code already; the walk-in customer is then stored with a null
  // code, and that customer keeps its own.
  const codeTaken = db.prepare(`SELECT 1 FROM customers WHERE code = 'WALKIN'`).get();
  db.prepare(`
    INSERT INTO customers
      (code, name, is_walk_in, is_active, tier, uuid, created_at, updated_at, sync_status, server_version)
    VALUES (?, 'Walk-in Customer', 1, 1, 'standard', ?, ?, ?, 'synced', 0)`).run(
    codeTaken ? null : 'WALKIN',
    uuid(),
    moment,
    moment,
  );
}

export function seedPrinters(db: NodeSqliteDriver): void {
  if (hasRows(db, 'printer_profiles')) return;
  const moment = now();
  const insert = db.prepare(`
    INSERT INTO printer_profiles
      (name, kind, connection, paper_width, is_default, is_active, uuid, created_at, updated_at, sync_status)
    VALUES (?, ?, ?, 80, ?, 1, ?, ?, ?, 'synced')`);
  for (const printer of PRINTERS) {
    const { name, kind, connection, isDefault } = printer;
    // The default flag is left out of the identity, so changing which printer is the default does
    // not alter it.
    const identity = naturalUuid('printer_profiles', { name, kind, connection });
    insert.run(name, kind, connection, isDefault, identity, moment, moment);
  }
}

/** Deleted rows count: a list that the shop emptied itself stays empty. */
function hasRows(db: NodeSqliteDriver, table: string): boolean {
  // A table name can't be bound as a parameter, so it goes into the SQL as text: pass only fixed
  // names from the code.
  return db.prepare(`SELECT 1 FROM ${table} LIMIT 1`).get() !== undefined;
}
