import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { AppError, notFound } from '../../errors.ts';
import { headOfficeId, validOutlet } from '../settings/outlets.ts';

/** Where stock lands when nobody names a warehouse: the person's outlet, else the branch's, else the business's. */
export function defaultWarehouseId(ctx: ServiceContext): number {
  return firstPlace(ctx, ctx.branchId, `is_default DESC, here AND purpose = 'selling' DESC`);
}

/**
 * Where the tills take their goods from: the person's outlet, else the branch's selling point. The default mark decides
 * between several, and where there is none.
 */
export function sellingPlaceId(ctx: ServiceContext): number {
  return firstPlace(ctx, branchOf(ctx), `purpose = 'selling' DESC, is_default DESC`);
}

const branchOf = ({ db, branchId }: ServiceContext) => branchId ?? headOfficeId(db);

/** Where goods come back that had left a warehouse. The stock of a branch that has closed since was taken elsewhere. */
export function placeToComeBackTo(ctx: ServiceContext, warehouseId: number): number {
  return findRow(ctx, 'warehouses', warehouseId)?.is_active ? warehouseId : sellingPlaceId(ctx);
}

/** The branch's workshops and kitchens, which keep what they use up in making things. */
export const workshopIds = (ctx: ServiceContext) => placesUsedAs(ctx, 'processing');

/** Wherever the branch sells from, such as the restaurant and its bar. */
export const sellingPlaceIds = (ctx: ServiceContext) => placesUsedAs(ctx, 'selling');

function placesUsedAs(ctx: ServiceContext, purpose: 'processing' | 'selling'): number[] {
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM warehouses WHERE purpose = ? AND branch_id = ? AND is_active = 1 AND deleted_at IS NULL
       ORDER BY created_at, uuid`,
    )
    .all(purpose, branchOf(ctx))
    .map(({ id }) => id);
}

/** The branch whose goods lie there. Whoever orders for another one books its purchase, not their own. */
export function branchOfPlace(ctx: ServiceContext, warehouseId: number): number | null {
  return findRow(ctx, 'warehouses', warehouseId)?.branch_id ?? ctx.branchId;
}

/** Of the warehouses in use, those whose goods can be sent to customers. What is with the makers is theirs to use up. */
export const SENDING_PLACES = `SELECT id FROM warehouses
  WHERE is_active = 1 AND deleted_at IS NULL AND (purpose IS NOT 'processing' OR is_default = 1)`;

/** Ids differ between computers, and all of them must take the goods from the same place. */
function firstPlace(ctx: ServiceContext, branchId: number | null, order: string): number {
  const outlet = validOutlet(ctx.db, ctx.branchId, ctx.user?.outlet_id);
  if (outlet) return outlet;
  const sql = `SELECT id, COALESCE(branch_id = ?, 0) AS here FROM warehouses
    WHERE is_active = 1 AND deleted_at IS NULL ORDER BY here DESC, ${order}, created_at, uuid LIMIT 1`;
  const place = ctx.db.remember(`first place ${branchId} ${order}`, () =>
    ctx.db.prepare<{ id: number }>(sql).get(branchId),
  );
  if (!place) throw new AppError('no_warehouse', msg('errors.inventory.no_warehouse_configured'));
  return place.id;
}

/** The warehouse given, which must be in use, or else the default one. */
export function stockPlaceId(ctx: ServiceContext, warehouseId?: number | null): number {
  if (!warehouseId) return defaultWarehouseId(ctx);
  const place = ctx.db
    .prepare<{ id: number }>(
      'SELECT id FROM warehouses WHERE id = ? AND is_active = 1 AND deleted_at IS NULL',
    )
    .get(warehouseId);
  if (!place) throw notFound(msg('errors.missing.warehouse'));
  return place.id;
}

/** A bin never leaves its warehouse: the stock in it could not follow. */
export function requireBin(ctx: ServiceContext, id: number, warehouseId: number): void {
  const sql = 'SELECT 1 FROM warehouse_bins WHERE id = ? AND warehouse_id = ?';
  if (!ctx.db.prepare(sql).get(id, warehouseId)) throw notFound(msg('errors.missing.bin'));
}

/** The warehouse in use that goes by this name or code, however it is capitalised. */
export function findStockPlace(ctx: ServiceContext, text: string | null | undefined): number | null {
  const wanted = text?.trim().toLowerCase();
  if (!wanted) return null;
  // Compared here: SQLite knows the capitals of A to Z only.
  const places = ctx.db
    .prepare<{ id: number; name: string; code: string }>(
      `SELECT id, name, code FROM warehouses WHERE is_active = 1 AND deleted_at IS NULL
       ORDER BY is_default DESC, created_at, uuid`,
    )
    .all();
  return places.find(({ name, code }) => [name, code].some((it) => it.toLowerCase() === wanted))?.id ?? null;
}
