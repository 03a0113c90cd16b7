/*
 * Changes the register of equipment: buying a machine, editing it, handing it out, reading its
 * meter and writing it off. A machine is a row of `fixed_assets`; the banking service enters and
 * disposes of it in the ledger, and the code here fills in the workshop's columns. Writes that
 * belong together share a transaction, so a refusal halfway leaves neither a purchase nor half an
 * assignment.
 */
import { ASSET_TYPES } from '../../../shared/fashion/equipment.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addAsset, disposeAsset } from '../banking/assets.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';

/** A machine is a fixed asset of the ledger, with the columns that a workshop needs. */
export type Asset = Tables['fixed_assets'];

export function requireAsset(ctx: ServiceContext, id: number): Asset {
  return requireRow(ctx, 'fixed_assets', id, msg('errors.missing.equipment'));
}

/** A disposed asset keeps its condition: a stolen machine is not "good" again because its repair was closed. */
export function setCondition(ctx: ServiceContext, asset: Asset, condition: string): void {
  if (asset.status === 'active') updateRow(ctx, 'fixed_assets', asset.id, { condition });
}

/** Takes a lost or scrapped asset off the ledger, unless it has left it already. */
export function scrap(ctx: ServiceContext, { id, status }: Asset): void {
  // Nothing is received for it, hence proceeds of 0. The status comes from the row that the caller
  // read, so that row must be fresh: an outdated "active" would dispose of the asset a second
  // time.
  if (status === 'active') disposeAsset(ctx, { id, proceeds: 0 });
}

/** Adds the asset, posts its purchase and returns its id. */
export function registerEquipment(ctx: ServiceContext, input: ChannelData<'equipment.register'>): number {
  requireUser(ctx);
  const {
    asset_type,
    serial_no,
    location,
    warranty_until,
    run_hours = 0,
    assigned_user_id,
    ...asset
  } = input;
  if (!ASSET_TYPES.some(({ key }) => key === asset_type))
    throw invalid(msg('errors.equipment.choose_what_kind_equipment'));
  // Account 2000 means bought on account, and a debt needs a supplier to whom it is owed.
  if (asset.paid_from === '2000' && !asset.supplier_id)
    throw invalid(msg('errors.equipment.owed_to_whom'), { field: 'supplier_id' });
  // If the person turns out not to exist, the purchase is undone along with the assignment.
  return ctx.db.transaction(() => {
    const id = addAsset(ctx, asset, serial_no);
    updateRow(ctx, 'fixed_assets', id, {
      asset_type,
      serial_no: serial_no || null,
      location: location || null,
      warranty_until: warranty_until || null,
      run_hours,
    });
    // Comes last because `assign` looks the asset up and then writes to its row.
    if (assigned_user_id) assign(ctx, id, assigned_user_id, 'On arrival');
    return id;
  });
}

/** Writes only the fields that the patch has. */
export function updateEquipment(
  ctx: ServiceContext,
  id: number,
  { custom_fields, condition, ...patch }: Omit<ChannelData<'equipment.update'>, 'id'>,
): void {
  requireUser(ctx);
  const stored = requireAsset(ctx, id);
  assertLink(ctx, 'suppliers', patch.supplier_id, stored.supplier_id, msg('errors.missing.supplier'));
  // Only the condition is closed to a disposed asset; its other fields can still be corrected.
  if (condition && stored.status !== 'active')
    throw invalid(msg('errors.finance.asset_already_been_disposed'));
  // The default applies to a field that was not sent. A null that was sent stays null and asks to
  // remove the supplier.
  const { supplier_id = stored.supplier_id } = patch;
  // The supplier's balance counts it.
  if (supplier_id !== stored.supplier_id && stored.on_account > 0)
    throw invalid(msg('errors.equipment.bought_on_account'), { field: 'supplier_id' });
  // Undefined means "not sent" and is dropped, while an empty text clears the column: a location
  // of '' with no serial number sent gives only { location: null }.
  const fields = Object.fromEntries(
    Object.entries({ ...patch, condition })
      .filter(([, value]) => value !== undefined)
      .map(([column, value]) => [column, value || null]),
  );
  ctx.db.transaction(() => {
    updateRow(ctx, 'fixed_assets', id, fields);
    saveValuesForId(ctx, 'fixed_assets', id, custom_fields, { creating: false });
    // `stored` was read before the update, so the log gets the old values beside the new ones.
    audit(ctx, 'equipment.updated', 'fixed_asset', id, stored, fields);
  });
}

/** Hands the asset to a person, or back to the workshop. */
export function assign(
  ctx: ServiceContext,
  assetId: number,
  userId: number | null,
  note: string | null = null,
): void {
  requireUser(ctx);
  requireAsset(ctx, assetId);
  assertLink(ctx, 'users', userId, null, msg('errors.missing.person'));
  ctx.db.transaction(() => {
    // One moment serves for both the return and the new assignment, so the history shows no gap
    // between two holders.
    const moment = now();
    const open = ctx.db
      .prepare<{ id: number }>('SELECT id FROM asset_assignments WHERE asset_id = ? AND returned_at IS NULL')
      .all(assetId);
    // Open assignments are closed before the new one is added, or that would be closed with them.
    // With a null user the work ends here: the asset is back in the workshop.
    for (const { id } of open) updateRow(ctx, 'asset_assignments', id, { returned_at: moment });
    if (userId)
      insertRow(ctx, 'asset_assignments', { asset_id: assetId, user_id: userId, assigned_at: moment, note });
    // The asset repeats the holder of its open assignment, so both must change together.
    updateRow(ctx, 'fixed_assets', assetId, { assigned_user_id: userId });
    audit(ctx, 'equipment.assigned', 'fixed_asset', assetId, null, { user_id: userId, note });
  });
}

/** The meter never goes back. */
export function recordHours(ctx: ServiceContext, assetId: number, hours: number): void {
  requireUser(ctx);
  const { run_hours } = requireAsset(ctx, assetId);
  // The same reading again is accepted: at 1,180 hours, 1,180 passes and 1,179 is refused.
  if (hours < run_hours) {
    throw invalid(msg('errors.equipment.meter_already_reads_run_hours', { run_hours: String(run_hours) }), {
      field: 'hours',
    });
  }
  updateRow(ctx, 'fixed_assets', assetId, { run_hours: hours });
}
