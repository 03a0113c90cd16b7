/*
 * Finishes the setup of a computer whose database already holds records from the business's other
 * tills. It first requires a named organization, an active branch and an active administrator,
 * then fills the settings, adds the roles of the business type and writes an audit entry. All of
 * this is one transaction, so a failed step leaves the database as it was and the call can be
 * repeated once more records have arrived.
 */
import { type BusinessType, isBusinessType } from '../../../shared/business/businessTypes.ts';
import { getProfile } from '../../../shared/business/resolution.ts';
import type { ServiceContext } from '../../context.ts';
import { seedProfileRoles } from '../../db/seeds/roles.ts';
import { now } from '../../db/time.ts';
import { getSettings, updateSettings } from '../settings/settings.ts';
import { decimalsOf, startingPoints, symbolFor } from './currencySymbols.ts';

/** What support knows of the business, for where its own records say nothing. */
export type SetupHint = { business_type?: string; currency?: string };

/**
 * Type and currency can be null, which is where the hint and then the defaults come in.
 */
type Organization = { id: number; name: string; business_type: string | null; currency: string | null };

/** Sets this computer up from the books that the business's other tills have sent, without a wizard. */
export function completeFromSyncedBooks(
  ctx: ServiceContext,
  hint: SetupHint = {},
): { business_name: string; business_type: BusinessType; currency: string } {
  const { db } = ctx;
  return db.transaction(() => {
    // A second run would overwrite settings that may have been changed since the first.
    if (getSettings(db).onboarded) throw new Error('Setup has already been completed');
    const organization = db
      .prepare<Organization>(
        'SELECT id, name, business_type, currency FROM organizations ORDER BY id LIMIT 1',
      )
      .get();
    // A name of blanks alone trims to nothing and is refused like an absent one.
    const name = organization?.name.trim();
    if (!organization || !name) throw new Error('No business has come in from the tills yet');
    // The default branch comes first and the lowest id breaks ties. Its id goes into the audit
    // entry.
    const branch = db
      .prepare<{ id: number }>(
        'SELECT id FROM branches WHERE is_active = 1 AND deleted_at IS NULL ORDER BY is_default DESC, id LIMIT 1',
      )
      .get();
    if (!branch) throw new Error('No branch has come in from the tills yet');
    // Nothing here creates a user, so an administrator has to be among the people already
    // received.
    const administrator = db
      .prepare(`
        SELECT 1 FROM users u JOIN user_roles ur ON ur.user_id = u.id JOIN roles r ON r.id = ur.role_id
        WHERE r.code = 'super_admin' AND u.is_active = 1 AND u.deleted_at IS NULL`)
      .get();
    if (!administrator) throw new Error('No administrator of the business has come in from the tills yet');

    // The organization's own type wins over the hint. One that isBusinessType does not accept is
    // passed over, and "general" is left when neither will do.
    const type = [organization.business_type, hint.business_type].find(isBusinessType) ?? 'general';
    // An empty string falls through as null does: "" with the hint "eur" gives EUR, and without a
    // hint USD.
    const currency = (organization.currency || hint.currency || 'USD').toUpperCase();
    const { modules } = getProfile(type);
    // The symbol, the decimal places and the loyalty points all follow from the currency, and the
    // modules from the type, so both must be settled before this.
    updateSettings(ctx, {
      onboarded: true,
      business_name: name,
      business_type: type,
      currency,
      currency_symbol: symbolFor(currency),
      decimal_places: decimalsOf(currency),
      modules,
      loyalty: { enabled: modules.loyalty, ...startingPoints(currency) },
    });
    seedProfileRoles(db, type);

    // The entry keeps the type and currency that were chosen, which may have come from the hint or
    // a default rather than from the organization's record.
    db.prepare(`
      INSERT INTO audit_logs (user_name, action, entity, entity_id, after_json, device_id, branch_id, created_at)
      VALUES ('Zorvaline support', 'setup.completed_from_sync', 'organization', ?, ?, ?, ?, ?)`).run(
      String(organization.id),
      JSON.stringify({ business_type: type, currency }),
      ctx.deviceId,
      branch.id,
      now(),
    );
    return { business_name: name, business_type: type, currency };
  });
}
