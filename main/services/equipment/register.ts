/*
 * Reads the equipment register, as a list or as one asset with its histories. Both go through
 * readAssets, so an asset shows the same computed values in either. Nothing is written here: book
 * value, open repair and due services are worked out anew on each read, from the depreciation,
 * repair and schedule rows.
 */
import { assetTypeLabel, maintenanceDue } from '../../../shared/fashion/equipment.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { notFound } from '../../errors.ts';
import { paidCost } from './payExpense.ts';
import type { EquipmentAsset, EquipmentDetail } from './records.ts';

/** The order of the assets `a` in every list: by kind, those without one last. */
export const REGISTER_ORDER = 'a.asset_type IS NULL, a.asset_type, a.name COLLATE NOCASE';

export function listEquipment(ctx: ServiceContext, includeDisposed = false): EquipmentAsset[] {
  // The flag is bound as a number: 1 makes the condition true for every asset, 0 leaves only the
  // active ones.
  return readAssets(ctx, `(a.status = 'active' OR ?)`, Number(includeDisposed));
}

/**
 * The condition goes into the text of two queries as it stands. It must therefore be fixed SQL
 * about the alias `a` with exactly one placeholder, to which the value is bound in both.
 */
function readAssets(ctx: ServiceContext, condition: string, value: number): EquipmentAsset[] {
  const schedules = ctx.db
    .prepare<Tables['asset_maintenance']>(
      `SELECT m.* FROM asset_maintenance m JOIN fixed_assets a ON a.id = m.asset_id
       WHERE m.is_active = 1 AND m.deleted_at IS NULL AND ${condition}`,
    )
    .all(value);
  // Grouping once spares a query for each asset. An asset without active schedules has no group,
  // hence the empty list further down.
  const schedulesOf = Map.groupBy(schedules, ({ asset_id }) => asset_id);
  const at = now();
  // TOTAL gives 0 where SUM would give null, so an asset without depreciation has its full cost as
  // book value. The open repair is a single value because reportFault refuses a second one.
  return ctx.db
    .prepare<Omit<EquipmentAsset, 'type_label' | 'service_due'>>(
      `SELECT a.id, a.uuid, a.name, a.asset_type, a.serial_no, a.location, a.condition, a.status, a.cost,
         a.purchase_date, a.warranty_until, a.run_hours, a.assigned_user_id, u.full_name AS assigned_name,
         s.name AS supplier_name,
         a.cost - (SELECT TOTAL(amount) FROM asset_depreciation WHERE asset_id = a.id) AS book_value,
         (SELECT repair_no FROM asset_repairs
          WHERE asset_id = a.id AND status IN ('reported', 'in_repair') AND deleted_at IS NULL) AS open_repair
       FROM fixed_assets a LEFT JOIN users u ON u.id = a.assigned_user_id LEFT JOIN suppliers s ON s.id = a.supplier_id
       WHERE a.deleted_at IS NULL AND ${condition} ORDER BY ${REGISTER_ORDER}`,
    )
    .all(value)
    .map((asset) => ({
      ...asset,
      type_label: assetTypeLabel(asset.asset_type),
      service_due: (schedulesOf.get(asset.id) ?? []).filter(
        (schedule) => maintenanceDue(schedule, asset.run_hours, at).due,
      ).length,
    }));
}

/** Also a disposed asset. Its histories start with the newest entry. */
export function getEquipment(ctx: ServiceContext, id: number): EquipmentDetail {
  // Selecting by id alone, without a test of the status, is what lets a disposed asset through. A
  // deleted one is still left out and ends as not found.
  const [asset] = readAssets(ctx, 'a.id = ?', id);
  if (!asset) throw notFound(msg('errors.missing.equipment'));
  // Binds the asset's id, so each statement passed in needs exactly one placeholder.
  const rows = <Row>(sql: string) => ctx.db.prepare<Row>(sql).all(id);
  const at = now();
  // The log, the repairs and the fuel take their cost from paidCost: a service logged at 50 whose
  // expense was corrected to 40 shows 40, and 0 once that expense is deleted. The log doesn't ask
  // whether the schedule was deleted, so past services outlive their schedule.
  return {
    asset,
    maintenance: rows<Tables['asset_maintenance']>(
      'SELECT * FROM asset_maintenance WHERE asset_id = ? AND deleted_at IS NULL ORDER BY id',
    ).map((schedule) => ({ ...schedule, ...maintenanceDue(schedule, asset.run_hours, at) })),
    log: rows(
      `SELECT l.*, ${paidCost('l')} AS cost, m.task, u.full_name AS user_name
       FROM asset_maintenance m JOIN asset_maintenance_log l ON l.maintenance_id = m.id
       LEFT JOIN users u ON u.id = l.user_id WHERE m.asset_id = ? ORDER BY l.done_at DESC, l.id DESC`,
    ),
    repairs: rows(
      `SELECT r.*, ${paidCost('r')} AS cost, u.full_name AS reported_by_name FROM asset_repairs r LEFT JOIN users u ON u.id = r.reported_by
       WHERE r.asset_id = ? AND r.deleted_at IS NULL ORDER BY r.reported_at DESC, r.id DESC`,
    ),
    assignments: rows(
      `SELECT h.*, u.full_name AS user_name FROM asset_assignments h LEFT JOIN users u ON u.id = h.user_id
       WHERE h.asset_id = ? AND h.deleted_at IS NULL ORDER BY h.assigned_at DESC, h.id DESC`,
    ),
    incidents: rows(
      'SELECT * FROM asset_incidents WHERE asset_id = ? AND deleted_at IS NULL ORDER BY incident_date DESC, id DESC',
    ),
    fuel: rows(
      `SELECT f.*, ${paidCost('f')} AS cost FROM fuel_logs f
       WHERE asset_id = ? AND deleted_at IS NULL ORDER BY log_date DESC, id DESC LIMIT 60`,
    ),
  };
}
