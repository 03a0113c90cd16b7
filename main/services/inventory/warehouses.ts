/*
 * Keeps the warehouses and the numbered bins inside them. Both save functions follow the same
 * path: require a user, tidy the typed text, refuse what is blank or points at a missing record,
 * then insert or update depending on whether an id came in. A warehouse save also moves the
 * default mark, writes the audit entry and stores custom fields, all in one transaction.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { TableName } from '../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { requireBin } from './places.ts';
import type { WarehouseBin, WarehouseRow } from './records.ts';

/**
 * The left join keeps a warehouse whose branch is not set or not found; its `branch_name` is then
 * null.
 */
export function listWarehouses(ctx: ServiceContext): WarehouseRow[] {
  return ctx.db
    .prepare<WarehouseRow>(
      `SELECT w.*, b.name AS branch_name FROM warehouses w LEFT JOIN branches b ON b.id = w.branch_id
       WHERE w.deleted_at IS NULL ORDER BY w.is_default DESC, w.name COLLATE NOCASE`,
    )
    .all();
}

/**
 * Returns the id of the new or edited row. An input without a branch gets the branch of the
 * context, on an edit too, while a missing `purpose` is not written at all and so leaves the
 * stored one alone.
 */
export function saveWarehouse(ctx: ServiceContext, input: ChannelData<'inventory.saveWarehouse'>): number {
  requireUser(ctx);
  const warehouse = {
    code: input.code.trim().toUpperCase(),
    name: input.name.trim(),
    branch_id: input.branch_id ?? ctx.branchId,
    is_active: input.is_active !== false,
    ...(input.purpose && { purpose: input.purpose }),
  };
  // Checked after trimming, so a code of blanks counts as missing.
  if (!warehouse.code || !warehouse.name) {
    throw invalid(msg('errors.inventory.warehouse_code_name_required'));
  }
  if (input.branch_id && !exists(ctx, 'branches', input.branch_id)) {
    throw notFound(msg('errors.missing.branch'));
  }
  return ctx.db.transaction(() => {
    const id = input.id ?? insertRow(ctx, 'warehouses', warehouse);
    if (input.id) {
      if (!exists(ctx, 'warehouses', id)) throw notFound(msg('errors.missing.warehouse'));
      updateRow(ctx, 'warehouses', id, warehouse);
    }
    // Leaving `is_default` out or false doesn't take the mark away; it goes when another warehouse
    // is made the default.
    if (input.is_default) makeDefault(ctx, id);
    audit(ctx, input.id ? 'warehouse.updated' : 'warehouse.created', 'warehouse', id, null, warehouse);
    saveValuesForId(ctx, 'warehouses', id, input.custom_fields, { creating: !input.id });
    return id;
  });
}

/** The others are sent to the other devices too, or these would keep two defaults. */
function makeDefault(ctx: ServiceContext, id: number): void {
  const others = ctx.db
    .prepare<{ id: number }>('SELECT id FROM warehouses WHERE is_default = 1 AND id <> ?')
    .all(id);
  for (const other of others) updateRow(ctx, 'warehouses', other.id, { is_default: false });
  updateRow(ctx, 'warehouses', id, { is_default: true });
}

/** Deleted ones don't count. */
export function exists(ctx: ServiceContext, table: 'branches' | 'warehouses', id: number): boolean {
  // A table name can't be bound as a parameter. It is put into the SQL as text, so its type must
  // stay a short list of literals.
  return (
    ctx.db
      .prepare(`SELECT 1 FROM ${table satisfies TableName} WHERE id = ? AND deleted_at IS NULL`)
      .get(id) !== undefined
  );
}

/** The numbered places of one warehouse, or of all. They stay on this computer. */
export function listBins(
  ctx: ServiceContext,
  { warehouseId }: ChannelData<'inventory.bins'> = {},
): WarehouseBin[] {
  // `?1` stands in both places for the one argument. When it is null the first test holds for all
  // rows.
  return ctx.db
    .prepare<WarehouseBin>(
      `SELECT * FROM warehouse_bins WHERE ?1 IS NULL OR warehouse_id = ?1 ORDER BY warehouse_id, zone, code`,
    )
    .all(warehouseId);
}

export function saveBin(ctx: ServiceContext, input: ChannelData<'inventory.saveBin'>): number {
  requireUser(ctx);
  const bin = {
    warehouse_id: input.warehouse_id,
    zone: input.zone?.trim() || null,
    code: input.code.trim().toUpperCase(),
    description: input.description?.trim() || null,
    is_active: input.is_active !== false,
  };
  if (!bin.code) throw invalid(msg('errors.inventory.bin_code_required'));
  if (!exists(ctx, 'warehouses', bin.warehouse_id)) throw notFound(msg('errors.missing.warehouse'));
  if (!input.id) return insertRow(ctx, 'warehouse_bins', bin, false);
  // Runs before the write, with the warehouse as well as the bin's id.
  requireBin(ctx, input.id, bin.warehouse_id);
  updateRow(ctx, 'warehouse_bins', input.id, bin, false);
  return input.id;
}
