/*
 * Converts quantities between a product's stock unit and the other units it is handled in, and
 * lists and replaces those units. A factor says how many stock units one of the other unit holds;
 * quantities are kept in stock units, and document lines keep the factor they were written with.
 * Saving checks all rows first, then in one transaction replaces them, brings waiting lines to the
 * new factors and writes the audit entry. The lists for one product, for many and for the table
 * all come from `unitsForMany`, so they agree on order and defaults.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { piecesOfPack, tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { contains } from '../../db/like.ts';
import { insertRow, markForSync, replaceLines, updateRow } from '../../db/rows.ts';
import type { TableName, Tables } from '../../db/tables.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import type { ProductUnit, ProductUnitsRow } from './records.ts';

/** A quantity in stock units, with the unit that it was given in: empty for the stock unit itself. */
export type StockQuantity = {
  quantity: number;
  unit_id: number | null;
  unit_uuid: string | null;
  /**
   * How many stock units one of the given unit holds, already applied to `quantity`; 1 for the
   * stock unit.
   */
  factor: number;
};

/** A product and the unit that it is stocked in. */
export type StockedProduct = {
  id: number;
  name: string;
  unit_id: number | null;
  unit_name: string | null;
  unit_abbr: string | null;
  /**
   * Null, like the other columns of the unit, when the product has no stock unit.
   */
  allow_decimal: number | null;
};

const STOCKED_PRODUCT = `
  SELECT p.id, p.name, u.id AS unit_id, u.name AS unit_name, u.abbreviation AS unit_abbr, u.allow_decimal
  FROM products p LEFT JOIN units u ON u.id = p.unit_id`;

/**
 * Throws when there is no such product.
 */
function productRow(ctx: ServiceContext, productId: number): StockedProduct {
  const product = ctx.db.prepare<StockedProduct>(`${STOCKED_PRODUCT} WHERE p.id = ?`).get(productId);
  if (!product) throw notFound(msg('errors.missing.product'));
  return product;
}

/** Turns a quantity in one of a product's units into stock units. */
export function toStock(
  ctx: ServiceContext,
  productId: number,
  unitId: number | null | undefined,
  quantity: number,
): StockQuantity {
  const inStockUnit = { quantity: tidyQuantity(quantity), unit_id: null, unit_uuid: null, factor: 1 };
  // Without a unit the product isn't read, so an unknown one goes unnoticed here.
  if (!unitId) return inStockUnit;
  const product = productRow(ctx, productId);
  // Has to come before the look into `product_units`: a row for a unit that has since become the
  // stock unit may still be there with its old factor.
  if (unitId === product.unit_id) return inStockUnit;
  const unit = ctx.db
    .prepare<{ factor: number; uuid: string | null }>(
      `SELECT pu.factor, COALESCE(u.uuid, pu.unit_uuid) AS uuid
       FROM product_units pu LEFT JOIN units u ON u.id = pu.unit_id
       WHERE pu.product_id = ? AND pu.unit_id = ?`,
    )
    .get(productId, unitId);
  if (!unit) throw invalid(msg('errors.units.not_for_product', { product: product.name }));
  return {
    quantity: tidyQuantity(quantity * unit.factor),
    unit_id: unitId,
    unit_uuid: unit.uuid,
    factor: unit.factor,
  };
}

/** The same for goods that are bought or moved: those that are only sold whole stay whole. */
export function toWholeStock(
  ctx: ServiceContext,
  ...of: [number, number | null | undefined, number]
): StockQuantity {
  // Only the factor and the unit are kept from this. The quantity is worked out again from the one
  // that was given, because rounding to whole pieces depends on whether the stock unit allows
  // decimals.
  const stock = toStock(ctx, ...of);
  const { allow_decimal } = productRow(ctx, of[0]);
  return { ...stock, quantity: piecesOfPack(of[2], stock.factor, { unit_allow_decimal: allow_decimal }) };
}

/** The other way round, for showing. */
export function fromStock(quantity: number, factor: number | null | undefined): number {
  // A factor that is missing, zero or negative leaves the quantity as it is: 36 by 12 gives 3, 36
  // by 0 gives 36.
  return tidyQuantity(factor && factor > 0 ? quantity / factor : quantity);
}

/** What a document line's unit is called, as SQL; takes the aliases of the line and of its product. */
export function lineUnitSql(line: string, product: string): string {
  // An empty abbreviation counts as none, so the name is shown instead.
  const called = (id: string) =>
    `(SELECT COALESCE(NULLIF(abbreviation, ''), name) FROM units WHERE id = ${id})`;
  // A line without a unit of its own was written in the stock unit. The result is NULL when the
  // product has none either.
  return `COALESCE(${called(`${line}.unit_id`)}, ${called(`${product}.unit_id`)})`;
}

/** Whether a document line's goods are sold by the fraction, as SQL; takes the alias of its product. */
export const ALLOWS_DECIMAL = `(SELECT iif(p.track_serials, 0, allow_decimal) FROM units WHERE id = p.unit_id)`;

/** Every unit that each product is handled in, the stock unit first. Unknown products are left out. */
export function unitsForMany(
  ctx: ServiceContext,
  productIds: readonly unknown[],
): Map<number, ProductUnit[]> {
  // Anything but whole numbers is dropped and duplicates are merged. The ids travel as one JSON
  // text, so the SQL is the same for any number of them.
  const ids = JSON.stringify([...new Set(productIds.filter((id) => Number.isInteger(id)))]);
  const products = ctx.db
    .prepare<StockedProduct>(`${STOCKED_PRODUCT} WHERE p.id IN (SELECT value FROM json_each(?))`)
    .all(ids);
  // Grouping keeps the order of the query, so each product's units stay sorted by factor.
  const others = Map.groupBy(otherUnits(ctx, ids), (unit) => unit.product_id);
  return new Map(
    products.map((product) => {
      const units = (others.get(product.id) ?? []).map(({ product_id: _, ...unit }) => ({
        ...unit,
        is_stock: false,
        is_purchase_default: unit.is_purchase_default === 1,
        is_issue_default: unit.is_issue_default === 1,
        allow_decimal: unit.allow_decimal === 1,
      }));
      // Made up here, as it has no row of its own among the others. It is the default for
      // purchasing or issuing when no other listed unit is, which also holds once the unit marked
      // as default has become the stock unit.
      const stockUnit: ProductUnit = {
        unit_id: product.unit_id,
        name: product.unit_name ?? english('inventory.units.each'),
        abbreviation: product.unit_abbr,
        factor: 1,
        is_stock: true,
        is_purchase_default: !units.some((unit) => unit.is_purchase_default),
        is_issue_default: !units.some((unit) => unit.is_issue_default),
        allow_decimal: product.allow_decimal === 1,
      };
      return [product.id, [stockUnit, ...units]];
    }),
  );
}

type OtherUnit = Pick<
  Tables['product_units'],
  'product_id' | 'unit_id' | 'factor' | 'is_purchase_default' | 'is_issue_default'
> &
  Pick<Tables['units'], 'name' | 'abbreviation' | 'allow_decimal'>;

/** A unit that has become the product's stock unit is no other one any more. */
function otherUnits(ctx: ServiceContext, productIds: string): OtherUnit[] {
  // `IS NOT` rather than `<>`, because a comparison with NULL would hide every unit of a product
  // that has no stock unit. Units that have been deleted are left out.
  return ctx.db
    .prepare<OtherUnit>(
      `SELECT pu.product_id, pu.unit_id, u.name, u.abbreviation, pu.factor, pu.is_purchase_default,
         pu.is_issue_default, u.allow_decimal
       FROM product_units pu JOIN units u ON u.id = pu.unit_id JOIN products p ON p.id = pu.product_id
       WHERE pu.product_id IN (SELECT value FROM json_each(?)) AND u.deleted_at IS NULL
         AND pu.unit_id IS NOT p.unit_id
       ORDER BY pu.factor, u.name`,
    )
    .all(productIds);
}

function unitsFor(ctx: ServiceContext, productId: number): ProductUnit[] {
  return unitsForMany(ctx, [productId]).get(productId) ?? [];
}

/**
 * Shows at most 200 products, the first by name, whether or not something is searched for.
 */
export function listUnitsTable(
  ctx: ServiceContext,
  { search, only_converted }: ChannelData<'productUnits.table'>,
): ProductUnitsRow[] {
  // The first element is the SQL condition and the rest are the values for its placeholders. A
  // blank search gives a condition that holds for all, and no values.
  const [found, ...texts] = search?.trim()
    ? contains(search.trim(), { names: ['name'], others: ['sku'] })
    : ['TRUE'];
  const products = ctx.db
    .prepare<{ product_id: number; name: string; sku: string | null }>(
      `SELECT id AS product_id, name, sku FROM products
       WHERE deleted_at IS NULL AND ${found}
       ${only_converted ? 'AND id IN (SELECT product_id FROM product_units)' : ''}
       ORDER BY name COLLATE NOCASE LIMIT 200`,
    )
    .all(...texts);
  const units = unitsForMany(
    ctx,
    products.map((product) => product.product_id),
  );
  return products.map((product) => ({ ...product, units: units.get(product.product_id) ?? [] }));
}

type UnitInput = ChannelData<'productUnits.save'>['units'][number];

/** Replaces a product's other units. */
export function saveUnits(
  ctx: ServiceContext,
  { product_id, units: rows, allow_decimals }: ChannelData<'productUnits.save'>,
): ProductUnit[] {
  requireUser(ctx);
  const product = productRow(ctx, product_id);
  // A factor counts stock units, so it means nothing without one. An empty list is still accepted.
  if (rows.length > 0 && !product.unit_id) {
    throw invalid(msg('errors.units.no_stock_unit', { product: product.name }));
  }
  // Throws before anything is written, so a refused list leaves the old units in place.
  const units = checkUnits(ctx, product, rows, allow_decimals === true);
  const before = unitsFor(ctx, product_id);
  return ctx.db.transaction(() => {
    // Fractions get this far only when the caller has agreed to them. The permission is written to
    // the unit itself, so it holds for all products stocked in it.
    if (product.unit_id && !product.allow_decimal && units.some(({ factor }) => !Number.isInteger(factor))) {
      updateRow(ctx, 'units', product.unit_id, { allow_decimal: true });
    }
    // When several rows are marked, the first one wins. The rows are compared by identity below,
    // so at most one is saved as the default.
    const purchase = units.find((unit) => unit.is_purchase_default);
    const issue = units.find((unit) => unit.is_issue_default);
    replaceLines(ctx, 'product_units', product_id, () => {
      ctx.db.prepare('DELETE FROM product_units WHERE product_id = ?').run(product_id);
      for (const unit of units) {
        const row = {
          product_id,
          unit_id: unit.unit_id,
          unit_uuid: unit.unit_uuid,
          factor: unit.factor,
          is_purchase_default: unit === purchase,
          is_issue_default: unit === issue,
        };
        insertRow(ctx, 'product_units', row, false);
      }
    });
    // Must come after the new rows are written, since the lines are compared with the factors in
    // `product_units`. Being in the same transaction, units and lines change together or not at
    // all.
    for (const use of USES) followSizes(ctx, product, use);
    const after = unitsFor(ctx, product_id);
    audit(ctx, 'product.units_changed', 'product', product_id, before, after);
    return after;
  });
}

/**
 * Tells `followSizes` which table and columns hold a quantity written in a unit. `record` is the
 * column with the id of what the line belongs to, and `unit` is completed with `_id` and
 * `_factor`. The strings go into the SQL as they are; in `waits`, `l` stands for the line and `d`
 * for its document.
 */
type Use = {
  lines: TableName;
  record: string;
  product: string;
  /** What the columns of the unit and its size begin with. */
  unit: string;
  quantity: string;
  /** Of a document, whose goods come or go in whole pieces, and which of its lines still wait. */
  document?: { table: TableName; waits: string; price?: string };
};

/** What is written in a unit and still to be used: recipes, options, and what was ordered or asked for and hasn't moved. */
const USES: readonly Use[] = [
  {
    ...{ lines: 'product_bundle_items', record: 'bundle_product_id', product: 'component_product_id' },
    ...{ unit: 'unit', quantity: 'quantity' },
  },
  {
    ...{ lines: 'modifier_options', record: 'group_id', product: 'ingredient_product_id' },
    ...{ unit: 'ingredient_unit', quantity: 'ingredient_quantity' },
  },
  {
    ...{ lines: 'purchase_order_items', record: 'purchase_order_id', product: 'product_id' },
    ...{ unit: 'unit', quantity: 'quantity' },
    document: {
      table: 'purchase_orders',
      waits: `l.received_quantity = 0 AND d.status NOT IN ('received', 'cancelled')`,
      price: ', unit_cost = ROUND(line_total * 100 / (100 + tax_rate) / ?1)',
    },
  },
  {
    ...{ lines: 'stock_transfer_items', record: 'transfer_id', product: 'product_id' },
    ...{ unit: 'unit', quantity: 'quantity' },
    document: { table: 'stock_transfers', waits: `d.status = 'draft'` },
  },
  {
    ...{ lines: 'stock_issue_items', record: 'issue_id', product: 'product_id' },
    ...{ unit: 'unit', quantity: 'quantity_requested' },
    document: { table: 'stock_issues', waits: `d.status IN ('requested', 'approved')` },
  },
];

/**
 * Who notices that a unit has another size has often written recipes and orders in it already. Three of it stay three, or a
 * delivery would bring ten times as much into stock.
 */
function followSizes(ctx: ServiceContext, goods: StockedProduct, use: Use): void {
  const { lines, record, product, unit, quantity, document } = use;
  const waits = document
    ? `EXISTS (SELECT 1 FROM ${document.table} d WHERE d.id = l.${record} AND d.deleted_at IS NULL AND ${document.waits})`
    : 'TRUE';
  // Finds only lines whose size differs from the current one, so nothing else is written or
  // marked. A unit that was taken off the product joins no row, and its lines keep the size they
  // have.
  const found = ctx.db
    .prepare<{ id: number; record: number; quantity: number; size: number; factor: number }>(
      `SELECT l.id, l.${record} AS record, l.${quantity} AS quantity, l.${unit}_factor AS size, u.factor
       FROM ${lines} l JOIN product_units u ON u.product_id = l.${product} AND u.unit_id = l.${unit}_id
       WHERE l.${product} = ? AND l.${unit}_factor <> u.factor AND ${waits}`,
    )
    .all(goods.id);
  // In the price `?1` is the new quantity. The line's total stays, and the cost per piece follows
  // from it without tax: 3000 at no tax over 60 pieces is 50.
  const write = ctx.db.prepare(
    `UPDATE ${lines} SET ${quantity} = ?1, ${unit}_factor = ?2 ${document?.price ?? ''} WHERE id = ?3`,
  );
  // Grouped by what the lines belong to, so that a recipe or document with several of them is
  // handled once.
  for (const [id, changed] of Map.groupBy(found, (line) => line.record)) {
    const writeAll = () => {
      for (const line of changed) {
        // Back to what was written, by the old size, then forward by the new one: 600 at 120 is 5,
        // which at 12 makes 60.
        const inUnit = fromStock(line.quantity, line.size);
        const pieces = document
          ? piecesOfPack(inUnit, line.factor, { unit_allow_decimal: goods.allow_decimal })
          : tidyQuantity(inUnit * line.factor);
        write.run(pieces, line.factor, line.id);
      }
    };
    // A document is marked for sync itself once its lines are written, while the lines of recipes
    // and options go through `replaceLines`.
    if (document) {
      writeAll();
      markForSync(ctx, document.table, id);
    } else replaceLines(ctx, lines, id, writeAll);
  }
}

/**
 * Returns the rows with tidied factors and the uuids of their units, and throws at the first row
 * that can't be used. It only reads, so it can run before the transaction.
 */
function checkUnits(
  ctx: ServiceContext,
  product: StockedProduct,
  rows: readonly UnitInput[],
  allowDecimals: boolean,
): (UnitInput & { unit_uuid: string })[] {
  const stock = product.unit_name ?? english('inventory.units.each');
  const seen = new Set<number>();
  return rows.map((row) => {
    const unit = ctx.db
      .prepare<{ name: string; uuid: string }>(
        'SELECT name, uuid FROM units WHERE id = ? AND deleted_at IS NULL',
      )
      .get(row.unit_id);
    if (!unit) throw notFound(msg('errors.missing.unit'));
    const names = { product: product.name, unit: unit.name };
    if (row.unit_id === product.unit_id) throw invalid(msg('errors.units.same_as_stock', names));
    if (seen.has(row.unit_id)) throw invalid(msg('errors.units.twice', names));
    seen.add(row.unit_id);
    const factor = tidyQuantity(row.factor);
    // Put as a negation so that NaN, for which every comparison is false, is refused too.
    if (!(factor > 0 && Number.isFinite(factor))) {
      throw invalid(msg('errors.units.bad_factor', { stock, unit: unit.name }));
    }
    // Has a code of its own and names the stock unit, so that the caller can ask and then send the
    // same rows with `allow_decimals`.
    if (!Number.isInteger(factor) && !product.allow_decimal && !allowDecimals) {
      throw new AppError(
        'unit_needs_decimals',
        msg('errors.units.needs_decimals', { stock, unit: unit.name }),
        { unit_id: product.unit_id },
      );
    }
    return { ...row, factor, unit_uuid: unit.uuid };
  });
}
