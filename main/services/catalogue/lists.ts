/*
 * Reads, saves and deletes the categories, brands and units that products point to, mostly through
 * shared functions that take table and column names from LISTS. A save checks the user and the
 * trimmed name, then writes in a transaction: with an id it updates that row, without one it looks
 * for a deleted row to bring back before it inserts. Brands and units go through writeItem, while
 * a category has its own path for its parent, printer and custom fields. Deleting only sets
 * deleted_at, so the lists and the check for taken names have to filter on it.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, type RowData, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, nextTime } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { sendAnswers } from '../customFields/lifecycle.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import type { BrandRow, CategoryRow, UnitRow } from './records.ts';

/** The three short lists that classify products: categories, brands and units. */
const LISTS = {
  category: { table: 'categories', link: 'category_id', unlinked: 'products_uncategorised' },
  brand: { table: 'brands', link: 'brand_id', unlinked: 'products_unbranded' },
  unit: { table: 'units', link: 'unit_id', unlinked: 'products_without_unit' },
} as const;

type ListKind = keyof typeof LISTS;
/**
 * One shape for all three tables, so that insertItem and writeItem can pass an item on whatever
 * its kind.
 */
type Item = RowData<'categories'> & RowData<'brands'> & RowData<'units'>;

export const listCategories = (ctx: ServiceContext): CategoryRow[] => listItems(ctx, 'category');
export const listBrands = (ctx: ServiceContext): BrandRow[] => listItems(ctx, 'brand');
export const listUnits = (ctx: ServiceContext): UnitRow[] => listItems(ctx, 'unit');

/** Every till asks again after each sale, which changes no product. */
function listItems<Row>({ db }: ServiceContext, kind: ListKind): Row[] {
  const { table, link } = LISTS[kind];
  // The join is a LEFT one with COALESCE, so an item without products is listed with 0 instead of
  // dropping out. Deleted products and those with an id of 0 or below are not counted.
  const sql = `SELECT item.*, COALESCE(used.products, 0) AS product_count
    FROM ${table} item
    LEFT JOIN (
      SELECT ${link} AS item_id, COUNT(*) AS products FROM products WHERE deleted_at IS NULL AND id > 0 GROUP BY ${link}
    ) used ON used.item_id = item.id
    WHERE item.deleted_at IS NULL
    ORDER BY item.sort_order, item.name`;
  // The query has no parameters, so its text alone tells the three lists apart.
  return db.remember(sql, () => db.prepare<Row>(sql).all());
}

export function saveCategory(ctx: ServiceContext, input: ChannelData<'categories.save'>): number {
  requireUser(ctx);
  // A field left out of the input becomes null or 0, also on an update, so a caller has to send
  // the whole category and not just what changed.
  const category = {
    name: input.name.trim(),
    parent_id: input.parent_id ?? null,
    color: input.color ?? null,
    sort_order: input.sort_order ?? 0,
    printer_profile_id: input.printer_profile_id ?? null,
  };
  if (!category.name) throw invalid(msg('errors.catalog.category_name_required'));
  // The links are checked, and the row and its custom fields written, in one transaction: a throw
  // at any step leaves nothing half saved.
  return ctx.db.transaction(() => {
    const noCategory = msg('errors.missing.category');
    const stored = input.id ? requireRow(ctx, 'categories', input.id, noCategory) : undefined;
    assertLink(ctx, 'categories', category.parent_id, stored?.parent_id, noCategory);
    assertLink(
      ctx,
      'printer_profiles',
      category.printer_profile_id,
      stored?.printer_profile_id,
      msg('errors.missing.printer'),
    );
    if (stored) updateRow(ctx, 'categories', stored.id, category);
    // One shop may well have "Others" below two categories.
    const create = () =>
      category.parent_id
        ? (bringBackItem(ctx, 'category', category) ?? insertRow(ctx, 'categories', category))
        : insertItem(ctx, 'category', category);
    const id = stored?.id ?? create();
    // The values need the id, so they come after the row. A category that was brought back counts
    // as being created too, as the input had no id.
    saveValuesForId(ctx, 'categories', id, input.custom_fields, { creating: !input.id });
    return id;
  });
}

export function saveBrand(ctx: ServiceContext, input: ChannelData<'brands.save'>): number {
  requireUser(ctx);
  const brand = {
    name: input.name.trim(),
    color: input.color?.trim() || null,
    sort_order: input.sort_order ?? 0,
  };
  if (!brand.name) throw invalid(msg('errors.catalog.brand_name_required'));
  if (nameTaken(ctx, 'brand', brand.name, input.id)) {
    throw invalid(msg('errors.catalog.there_already_brand_called_input_name', { input_name: brand.name }));
  }
  return writeItem(ctx, 'brand', input.id, brand);
}

export function saveUnit(ctx: ServiceContext, input: ChannelData<'units.save'>): number {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.catalog.unit_name_required'));
  if (nameTaken(ctx, 'unit', name, input.id)) {
    throw invalid(msg('errors.catalog.there_already_unit_called_input_name', { input_name: name }));
  }
  // Without an abbreviation the unit gets the first four letters of its name in lower case:
  // "Kilogram" becomes "kilo", and "Box" becomes "box".
  return writeItem(ctx, 'unit', input.id, {
    name,
    abbreviation: input.abbreviation?.trim() || name.slice(0, 4).toLowerCase(),
    allow_decimal: input.allow_decimal ? 1 : 0,
    color: input.color?.trim() || null,
    sort_order: input.sort_order ?? 0,
  });
}

/**
 * The row being saved is left out by exceptId, so "Acme" can be renamed to "ACME". Deleted rows
 * don't count as taken, or bringBackItem would never get to restore a brand. NOCASE ignores case
 * for ASCII letters only, so "É" and "é" are two names.
 */
function nameTaken(ctx: ServiceContext, kind: ListKind, name: string, exceptId = 0): boolean {
  const { table } = LISTS[kind];
  const sql = `SELECT 1 FROM ${table} WHERE name = ? COLLATE NOCASE AND deleted_at IS NULL AND id <> ?`;
  return ctx.db.prepare(sql).get(name, exceptId) !== undefined;
}

/** Two computers that add the same name before they hear of each other add one record. */
export function insertItem(ctx: ServiceContext, kind: ListKind, item: Item & { name: string }): number {
  const { table } = LISTS[kind];
  // The name is put in lower case so that "Acme" and "ACME" lead to the same identity.
  const identity = nextTime(ctx.db, table, [kind, item.name.toLowerCase()]);
  return bringBackItem(ctx, kind, item) ?? asSameAct(ctx, identity, () => insertRow(ctx, table, item));
}

/**
 * Whoever deleted a category or brand by mistake adds it again by its name. The deleted one still has its products, offers and
 * printer, so that comes back, with what is said about it now.
 */
function bringBackItem(ctx: ServiceContext, kind: ListKind, item: Item & { name: string }): number | null {
  // Deleting a unit takes it off its products, so an old one has no links worth restoring.
  if (kind === 'unit') return null;
  const { table } = LISTS[kind];
  // A category comes back only below the same parent: 7 gives "parent_id IS 7", and none gives
  // "parent_id IS null", which "=" would never match. Number() keeps anything but a number out of
  // the SQL text.
  const below = kind === 'category' ? `AND parent_id IS ${Number(item.parent_id) || null}` : '';
  const deleted = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM ${table} WHERE name = ? COLLATE NOCASE AND deleted_at IS NOT NULL ${below}
       ORDER BY deleted_at DESC LIMIT 1`,
    )
    .get(item.name);
  if (!deleted) return null;
  // Empty values are dropped so that they don't overwrite what the deleted row still has: of a
  // name with color null and sort_order 0, only the name is written, and the old color and
  // position stay.
  const said = Object.fromEntries(Object.entries(item).filter(([, value]) => value));
  updateRow(ctx, table, deleted.id, { ...said, deleted_at: null });
  sendAnswers(ctx, table, deleted.id);
  return deleted.id;
}

function writeItem(
  ctx: ServiceContext,
  kind: 'brand' | 'unit',
  id: number | undefined,
  item: Item & { name: string },
): number {
  const { table } = LISTS[kind];
  return ctx.db.transaction(() => {
    if (!id) {
      const newId = insertItem(ctx, kind, item);
      audit(ctx, `${kind}.created`, kind, newId, null, item);
      return newId;
    }
    // Read before the update, as the audit entry needs the old values beside the new ones.
    const before = requireRow(ctx, table, id, msg(`errors.missing.${kind}`));
    updateRow(ctx, table, id, item);
    audit(ctx, `${kind}.updated`, kind, id, before, item);
    return id;
  });
}

export const deleteCategory = (ctx: ServiceContext, item: { id: number }): void =>
  deleteItem(ctx, 'category', item.id);
export const deleteBrand = (ctx: ServiceContext, item: { id: number }): void =>
  deleteItem(ctx, 'brand', item.id);
export const deleteUnit = (ctx: ServiceContext, item: { id: number }): void =>
  deleteItem(ctx, 'unit', item.id);

function deleteItem(ctx: ServiceContext, kind: ListKind, id: number): void {
  requireUser(ctx);
  const { table, link, unlinked } = LISTS[kind];
  ctx.db.transaction(() => {
    const item = ctx.db.prepare<{ name: string }>(`SELECT name FROM ${table} WHERE id = ?`).get(id);
    if (!item) throw itemNotFound(kind);
    // Counted before unlinkProducts runs, since afterwards a unit would have 0 products in the
    // audit entry.
    const { products } = ctx.db
      .prepare<{ products: number }>(`SELECT COUNT(*) AS products FROM products WHERE ${link} = ?`)
      .get(id)!;
    // Categories and brands can be restored, and reports go on naming them.
    if (kind === 'unit') unlinkProducts(ctx, table, id);
    updateRow(ctx, table, id, { deleted_at: now() });
    audit(ctx, `${kind}.deleted`, kind, id, { name: item.name }, { [unlinked]: products });
  });
}

/** For a record that goes for good. Plain SQL, so that thousands of products are not synced again. */
export function unlinkProducts({ db }: ServiceContext, table: string, id: number): void {
  // A table that isn't one of the three lists has no link to clear, so nothing happens.
  const list = Object.values(LISTS).find((one) => one.table === table);
  if (list) db.prepare(`UPDATE products SET ${list.link} = NULL WHERE ${list.link} = ?`).run(id);
}

function itemNotFound(kind: ListKind) {
  return notFound(msg(`errors.missing.${kind}`));
}
