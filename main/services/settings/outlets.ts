/*
 * Decides at which selling warehouses, called outlets here, a product may be sold and at which one
 * a person works. A product's limits are rows in product_outlets, and a product with no rows is
 * sold everywhere; asStored keeps to that by storing nothing for a list that covers all open
 * outlets. Both ways of writing check the ids, then replace the rows and write an audit entry
 * inside one transaction. On the selling side, assertCarried tests a single product with the same
 * condition that carriedAt gives to product queries.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlParam } from '../../db/driver.ts';
import { replaceLines } from '../../db/rows.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import type { Outlet } from './records.ts';

/**
 * Without a branch the list holds the outlets of all branches, and the left join keeps a warehouse
 * that belongs to none. Within a branch the default warehouse comes first, then the others by
 * name.
 */
export function listOutlets(db: NodeSqliteDriver, branchId?: number | null): Outlet[] {
  return db
    .prepare<Outlet>(
      `SELECT w.id, w.name, w.code, w.branch_id, b.name AS branch_name
       FROM warehouses w LEFT JOIN branches b ON b.id = w.branch_id
       WHERE w.purpose = 'selling' AND w.is_active = 1 AND w.deleted_at IS NULL AND (?1 IS NULL OR w.branch_id = ?1)
       ORDER BY b.name, w.is_default DESC, w.name`,
    )
    .all(branchId);
}

export function validOutlet(
  db: NodeSqliteDriver,
  branchId: number | null,
  outletId: number | null | undefined,
): number | null {
  if (!outletId || branchId === null) return null;
  return listOutlets(db, branchId).some(({ id }) => id === outletId) ? outletId : null;
}

/** Where a person works in a branch; nobody works at an outlet of their own where there is only one. */
export function sessionOutlets(
  db: NodeSqliteDriver,
  branchId: number | null,
  preferred?: number | null,
): { outlet_id: number | null; outlets?: { id: number; name: string }[] } {
  const outlets = branchId === null ? [] : listOutlets(db, branchId);
  if (outlets.length < 2) return { outlet_id: null };
  return {
    outlet_id: outlets.find(({ id }) => id === preferred)?.id ?? null,
    outlets: outlets.map(({ id, name }) => ({ id, name })),
  };
}

function sessionOutlet(ctx: ServiceContext): number | null {
  return ctx.user?.outlet_id ?? null;
}

/** A condition for a product query: only what the outlet sells. A product that is limited to none is sold everywhere. */
export function carriedAt(
  ctx: ServiceContext,
  alias = 'p',
  outletId: number | null = sessionOutlet(ctx),
): { sql: string; params: SqlParam[] } {
  // A condition that holds for every row, so callers can join it with AND whatever the outlet is.
  // Otherwise `alias` must be the name that the query gives to products, and `params` must be
  // bound where the condition stands.
  if (outletId === null) return { sql: '1 = 1', params: [] };
  return {
    sql: `(NOT EXISTS (SELECT 1 FROM product_outlets po WHERE po.product_id = ${alias}.id)
       OR EXISTS (SELECT 1 FROM product_outlets po WHERE po.product_id = ${alias}.id AND po.warehouse_id = ?))`,
    params: [outletId],
  };
}

/** Where things happen that happen in no branch: in the default one, or in the oldest that is open once that has closed. */
export function headOfficeId(db: NodeSqliteDriver): number | null {
  const sql = `SELECT id FROM branches WHERE is_active = 1 AND deleted_at IS NULL
    ORDER BY is_default DESC, created_at, uuid LIMIT 1`;
  return db.prepare<{ id: number }>(sql).get()?.id ?? null;
}

/** The outlet that speaks for the current branch, where it has several. */
export function mainOutlet(ctx: ServiceContext): number | null {
  const { db } = ctx;
  const branchId = ctx.branchId ?? headOfficeId(db);
  if (!branchId || listOutlets(db, branchId).length < 2) return null;
  // The same conditions as in listOutlets, which has just found at least two, so `get` finds a
  // row.
  return db
    .prepare<{ id: number }>(
      `SELECT id FROM warehouses
       WHERE branch_id = ? AND purpose = 'selling' AND is_active = 1 AND deleted_at IS NULL
       ORDER BY is_default DESC, created_at, uuid LIMIT 1`,
    )
    .get(branchId)!.id;
}

/** Refuses to sell what the person's outlet doesn't carry. */
export function assertCarried(ctx: ServiceContext, productId: number): void {
  const outletId = sessionOutlet(ctx);
  if (outletId === null) return;
  const { sql, params } = carriedAt(ctx, 'p', outletId);
  // The condition stands in the select list, ahead of the WHERE, so its parameter is bound before
  // the product id.
  const product = ctx.db
    .prepare<{ name: string; carried: number }>(
      `SELECT p.name, ${sql} AS carried FROM products p WHERE p.id = ?`,
    )
    .get(...params, productId);
  // A product that doesn't exist isn't refused here.
  if (!product || product.carried) return;
  const outlet = ctx.db.prepare<{ name: string }>('SELECT name FROM warehouses WHERE id = ?').get(outletId);
  throw new AppError(
    'not_carried',
    msg('errors.outlets.not_carried', { product: product.name, outlet: outlet?.name ?? '' }),
    { product_id: productId },
  );
}

/** The outlets that a product is limited to; none means everywhere. */
export function outletsFor(ctx: ServiceContext, productId: number): number[] {
  return outletsOfProducts(ctx.db, [productId]).get(productId) ?? [];
}

/**
 * Products without rows are missing from the map, which is how changeOutlets knows that they are
 * sold everywhere. The ids travel as one JSON parameter, so the statement is the same for any
 * number of them.
 */
function outletsOfProducts(db: NodeSqliteDriver, productIds: readonly number[]): Map<number, number[]> {
  const outlets = new Map<number, number[]>();
  const rows = db
    .prepare<{ product_id: number; warehouse_id: number }>(
      `SELECT product_id, warehouse_id FROM product_outlets
       WHERE product_id IN (SELECT value FROM json_each(?)) AND warehouse_id IS NOT NULL
       ORDER BY product_id, warehouse_id`,
    )
    .all(JSON.stringify(productIds));
  for (const { product_id, warehouse_id } of rows) {
    const known = outlets.get(product_id);
    if (known) known.push(warehouse_id);
    else outlets.set(product_id, [warehouse_id]);
  }
  return outlets;
}

/** The ids, each once; refuses any that can't be chosen. */
function checkOutlets(allowed: ReadonlySet<number>, ids: readonly number[] = []): number[] {
  const distinct = [...new Set(ids)];
  if (!distinct.every((id) => allowed.has(id))) throw invalid(msg('errors.outlets.not_an_outlet'));
  return distinct;
}

/** What to store for a list: nothing where it means "everywhere". Outlets that have closed don't count. */
function asStored(inUse: ReadonlySet<number>, ids: readonly number[]): number[] {
  // With 1, 2 and 3 open and 4 closed, [1, 4] is stored whole, so 4 counts again should it open.
  // [1, 2, 3, 4] covers all that is open and [4] nothing that is, so both store no rows.
  const open = ids.filter((id) => inUse.has(id));
  return open.length === 0 || open.length === inUse.size ? [] : [...ids];
}

/**
 * Replaces the whole list; an empty one leaves the product without rows. Inserting from warehouses
 * fills in each uuid beside the id.
 */
function writeOutlets(ctx: ServiceContext, productId: number, ids: readonly number[]): void {
  replaceLines(ctx, 'product_outlets', productId, () => {
    ctx.db.prepare('DELETE FROM product_outlets WHERE product_id = ?').run(productId);
    ctx.db
      .prepare(
        `INSERT INTO product_outlets (product_id, warehouse_id, warehouse_uuid)
         SELECT ?, id, uuid FROM warehouses WHERE id IN (SELECT value FROM json_each(?))`,
      )
      .run(productId, JSON.stringify(ids));
  });
}

/**
 * The ids must be distinct: [5, 5] would count one known product against two asked for and be
 * refused.
 */
function refuseMissingProducts(db: NodeSqliteDriver, productIds: readonly number[]): void {
  const { known } = db
    .prepare<{ known: number }>(
      `SELECT COUNT(*) AS known FROM products
       WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL`,
    )
    .get(JSON.stringify(productIds))!;
  if (known < productIds.length) throw notFound(msg('errors.missing.product'));
}

function outletsInUse(db: NodeSqliteDriver): Set<number> {
  return new Set(listOutlets(db).map(({ id }) => id));
}

export function setProductOutlets(
  ctx: ServiceContext,
  productId: number,
  outletIds: readonly number[],
): number[] {
  requireUser(ctx);
  const inUse = outletsInUse(ctx.db);
  refuseMissingProducts(ctx.db, [productId]);
  return ctx.db.transaction(() => {
    const before = outletsFor(ctx, productId);
    // An outlet that has closed may open again.
    const ids = checkOutlets(inUse.union(new Set(before)), outletIds);
    writeOutlets(ctx, productId, asStored(inUse, ids));
    // Read back, because what is stored can differ from what was asked: a list of all open outlets
    // returns as an empty one.
    const after = outletsFor(ctx, productId);
    audit(ctx, 'product.outlets_changed', 'product', productId, { outlets: before }, { outlets: after });
    return after;
  });
}

export type OutletChange = {
  readonly product_ids: readonly number[];
  readonly add?: readonly number[];
  readonly remove?: readonly number[];
};

/** Adds outlets to many products or takes some off them; tells how many products changed. */
export function changeOutlets(ctx: ServiceContext, change: OutletChange): { changed: number } {
  requireUser(ctx);
  const inUse = outletsInUse(ctx.db);
  // Only open outlets can be named here, while setProductOutlets also accepts a closed one that
  // the product already has.
  const add = checkOutlets(inUse, change.add);
  const remove = checkOutlets(inUse, change.remove);
  const productIds = [...new Set(change.product_ids)];
  refuseMissingProducts(ctx.db, productIds);
  return ctx.db.transaction(() => {
    const current = outletsOfProducts(ctx.db, productIds);
    let changed = 0;
    for (const productId of productIds) {
      const limitedTo = current.get(productId);
      // What is sold everywhere already carries whatever is added.
      if (!limitedTo && remove.length === 0) continue;
      const before = new Set(limitedTo);
      // Being sold everywhere is spelled out as the open outlets before any is taken off: with 1,
      // 2 and 3 open, removing 2 leaves [1, 3]. Removal comes last, so an id in both lists is
      // removed.
      const wanted = new Set(limitedTo ? [...limitedTo, ...add] : inUse);
      for (const id of remove) wanted.delete(id);
      const next = asStored(inUse, [...wanted]);
      // Equal length and no new id mean the same set, so the product is neither written nor
      // counted.
      if (next.length === before.size && next.every((id) => before.has(id))) continue;
      writeOutlets(ctx, productId, next);
      changed += 1;
    }
    if (changed > 0) audit(ctx, 'product.outlets_bulk', 'product', null, null, { ...change, changed });
    return { changed };
  });
}
