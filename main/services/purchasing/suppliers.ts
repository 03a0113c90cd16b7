/*
 * Keeps the supplier records: lists them by page, exports them as CSV, and creates, updates,
 * imports and deletes them. The export walks through the list with the caller's own filters, and
 * the import sends each row through the same save as a single edit, so filters and write rules are
 * each written once. Deleting only marks the row, which the list then leaves out while a lookup by
 * id still finds it. Each write to a supplier shares a transaction with its audit entry.
 */
import { amountNotationOf } from '../../../shared/i18n/amountNotation.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { paginate } from '../../db/paginate.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { amountCell, type CsvFile, csvText, phoneCell } from '../../platform/csv.ts';
import { assertCellTexts, importRows } from '../../platform/importRows.ts';
import type { RowImport } from '../../platform/records.ts';
import { audit } from '../audit/audit.ts';
import { exportColumns } from '../customFields/exportColumns.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import type { Supplier } from './records.ts';

type Query = ChannelData<'suppliers.list'>;

export function listSuppliers(ctx: ServiceContext, query: Query): PageResult<Supplier> {
  const { conditions, params, where } = filters('deleted_at IS NULL');
  const search = query.search?.trim();
  if (search) {
    where(...contains(search, { names: ['name', 'contact_person'], phones: ['phone'], others: ['email'] }));
  }
  if (query.withBalance) where('balance > 0');
  const sql = `SELECT * FROM suppliers WHERE ${conditions.join(' AND ')}`;
  // Set after the spread, so it replaces any order that the query brings along: the highest id
  // comes first.
  return paginate(ctx.db, sql, params, { ...query, orderBy: 'id DESC' });
}

/**
 * The order must match the cells built in exportSuppliersCsv. Headings of custom fields are added
 * after these.
 */
const CSV_HEADINGS = [
  'Code',
  'Name',
  'Contact',
  'Phone',
  'Email',
  'Address',
  'Tax ID',
  'Terms (days)',
  'We owe',
];

export function exportSuppliersCsv(ctx: ServiceContext, query: Query): CsvFile {
  requireUser(ctx);
  const suppliers: Supplier[] = [];
  // The loop's own page and size replace those of the query, so the export covers every match and
  // not just the page on screen. With 1200 matches it reads 500, 500 and 200 rows.
  for (let page = 1; ; page += 1) {
    const { rows, total } = listSuppliers(ctx, { ...query, page, pageSize: 500 });
    suppliers.push(...rows);
    // The empty page is a second way out: if fewer rows arrive than the total promised, the loop
    // would otherwise never end.
    if (rows.length === 0 || suppliers.length >= total) break;
  }
  const { decimals, decimalComma } = amountNotationOf(getSettings(ctx.db));
  const custom = exportColumns(
    ctx,
    'suppliers',
    suppliers.map(({ uuid }) => uuid),
    decimals,
  );
  const lines = suppliers.map((supplier) => [
    supplier.code,
    supplier.name,
    supplier.contact_person,
    phoneCell(supplier.phone),
    supplier.email,
    supplier.address,
    supplier.tax_id,
    supplier.credit_days,
    amountCell(supplier.balance, decimals),
    ...custom.csvCells(supplier.uuid),
  ]);
  const headings = [...CSV_HEADINGS, ...custom.columns.map(({ label }) => label)];
  // The row count leaves out the heading line.
  return { csv: csvText([headings, ...lines], decimalComma), rows: lines.length };
}

/** Writes the whole record, but never its number or what is owed; custom fields stay when they are left out. */
export function saveSupplier(ctx: ServiceContext, input: ChannelData<'suppliers.save'>): number {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.suppliers.supplier_name_required'));
  // Whatever the input leaves out is overwritten, not kept: an update without a phone clears it,
  // one without credit days sets 0, and one without is_active makes the supplier active.
  const supplier = {
    name,
    contact_person: input.contact_person || null,
    phone: input.phone || null,
    email: input.email || null,
    address: input.address || null,
    tax_id: input.tax_id || null,
    credit_days: input.credit_days ?? 0,
    is_active: input.is_active !== false,
  };
  return ctx.db.transaction(() => {
    let id = input.id ?? 0;
    if (id) {
      requireRow(ctx, 'suppliers', id, msg('errors.missing.supplier'));
      updateRow(ctx, 'suppliers', id, supplier);
      audit(ctx, 'supplier.updated', 'supplier', id, null, supplier);
    } else {
      // Only a new supplier draws a number, in the same transaction as its insert.
      id = insertRow(ctx, 'suppliers', { ...supplier, code: nextDocumentNumber(ctx, 'supplier') });
      audit(ctx, 'supplier.created', 'supplier', id, null, supplier);
    }
    // This asks input.id, because by now id is set for a new supplier too.
    saveValuesForId(ctx, 'suppliers', id, input.custom_fields, { creating: !input.id });
    return id;
  });
}

export function deleteSupplier(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    // Only a balance above zero blocks the deletion; zero or a negative one lets it through.
    if (storedSupplier(ctx, id).balance > 0) {
      throw invalid(msg('errors.suppliers.supplier_still_owed_money_cannot_deleted'));
    }
    updateRow(ctx, 'suppliers', id, { deleted_at: now(), is_active: false });
    audit(ctx, 'supplier.deleted', 'supplier', id);
  });
}

const LONGEST = { name: 200, contact_person: 160, phone: 40, email: 160, address: 500, tax_id: 80 };

/** A row with an id updates that supplier. */
export function importSuppliers(
  ctx: ServiceContext,
  { rows }: ChannelData<'suppliers.import'>,
): Promise<RowImport> {
  return importRows(ctx, rows, (row) => {
    assertCellTexts(row, LONGEST);
    // A row without a name is passed on with an empty one, so that saveSupplier refuses it with
    // its usual message.
    saveSupplier(ctx, { ...row, name: row.name ?? '' });
  });
}

/** Finds a deleted supplier too: it keeps its balance and its history. */
export function storedSupplier(ctx: ServiceContext, id: number): Supplier {
  const supplier = ctx.db.prepare<Supplier>('SELECT * FROM suppliers WHERE id = ?').get(id);
  if (!supplier) throw notFound(msg('errors.missing.supplier'));
  return supplier;
}
