/*
 * Records what has befallen an asset and lists those records. Recording puts the incident row, the
 * asset's new condition, any scrapping and the audit entry in one transaction, so they stand or
 * fall together. The register reads the rows back with the names of asset and user.
 */
import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { requireAsset, scrap, setCondition } from './assets.ts';
import type { IncidentRow } from './records.ts';

/** A lost or stolen asset leaves the ledger. The incident's own cost is only recorded, not paid. */
export function recordIncident(ctx: ServiceContext, input: ChannelData<'equipment.incident'>): number {
  const user = requireUser(ctx);
  const { asset_id, kind, cost = 0 } = input;
  const note = input.note || null;
  return ctx.db.transaction(() => {
    const asset = requireAsset(ctx, asset_id);
    const id = insertRow(ctx, 'asset_incidents', {
      asset_id,
      kind,
      incident_date: today(ctx),
      note,
      cost,
      user_id: user.id,
    });
    // Any kind but 'damaged' counts as a loss: a stolen asset gets the condition 'lost' and is
    // scrapped, while the incident row keeps the kind that was sent.
    setCondition(ctx, asset, kind === 'damaged' ? 'damaged' : 'lost');
    if (kind !== 'damaged') scrap(ctx, asset);
    audit(ctx, `equipment.${kind}`, 'fixed_asset', asset_id, null, { note });
    return id;
  });
}

/** Newest first. */
export function incidentRegister(ctx: ServiceContext): IncidentRow[] {
  // The left join keeps an incident whose user can't be found, with a null name.
  return ctx.db
    .prepare<IncidentRow>(
      `SELECT i.id, i.incident_date, a.name AS asset_name, i.kind, i.note, u.full_name AS user_name
       FROM asset_incidents i JOIN fixed_assets a ON a.id = i.asset_id LEFT JOIN users u ON u.id = i.user_id
       WHERE i.deleted_at IS NULL ORDER BY i.incident_date DESC, i.id DESC`,
    )
    .all();
}
