/*
 * Reads and saves the profiles that hold a person's measurements, and gathers what is known of a
 * client into one summary. Reading goes through readProfiles, which joins each profile with its
 * versions and derives the count, the latest version and the re-measure flag from them. The list
 * leaves out the full history, while a single profile includes it. The summary builds on that list
 * and adds the client's pictures and order totals.
 */
import { needsRemeasure } from '../../../../shared/fashion/measurements.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { getSettings } from '../../settings/settings.ts';
import { ORDER_OWING } from '../orderSql.ts';
import { listAttachments } from './attachments.ts';
import type { ClientSummary, MeasurementProfile, ProfileWithHistory } from './records.ts';
import { readVersions } from './versions.ts';

export function listProfiles(ctx: ServiceContext, customerId: number): MeasurementProfile[] {
  // The history is needed to derive the other fields, but is dropped from the list to keep the
  // answer small.
  return readProfiles(ctx, 'p.customer_id = ? AND p.deleted_at IS NULL', customerId).map(
    ({ history: _, ...profile }) => profile,
  );
}

export function getProfile(ctx: ServiceContext, id: number): ProfileWithHistory {
  // Has no condition on deleted_at, so unlike the list it also finds a deleted profile.
  const [profile] = readProfiles(ctx, 'p.id = ?', id);
  if (!profile) throw notFound(msg('errors.missing.measurement_profile'));
  return profile;
}

/**
 * The condition goes into both queries, so it must use the alias `p` and hold exactly one
 * placeholder, which `id` fills each time. It becomes part of the SQL text, so callers pass fixed
 * strings and never input.
 */
function readProfiles(ctx: ServiceContext, condition: string, id: number): ProfileWithHistory[] {
  const { remeasure_months } = getSettings(ctx.db).fashion;
  const versions = readVersions(
    ctx,
    `v.deleted_at IS NULL AND v.profile_id IN (SELECT p.id FROM measurement_profiles p WHERE ${condition})`,
    id,
  );
  // One query fetches the versions of all the profiles, and grouping them here saves a query for
  // each profile.
  const historyOf = Map.groupBy(versions, ({ profile_id }) => profile_id);
  return ctx.db
    .prepare<Omit<MeasurementProfile, 'versions' | 'latest' | 'remeasure'>>(
      `SELECT p.*, c.name AS customer_name, t.name AS template_name FROM measurement_profiles p
       JOIN customers c ON c.id = p.customer_id LEFT JOIN measurement_templates t ON t.id = p.template_id
       WHERE ${condition} ORDER BY p.id`,
    )
    .all(id)
    .map((profile) => {
      const history = historyOf.get(profile.id) ?? [];
      // The versions come newest first, so the first is the latest. A profile without versions
      // gets null, a count of 0 and no re-measure flag.
      const latest = history[0] ?? null;
      const remeasure = needsRemeasure(latest?.measured_at, remeasure_months);
      return { ...profile, versions: history.length, latest, remeasure, history };
    });
}

/** Writes the whole profile: fields that an edit leaves out are cleared. */
export function saveProfile(ctx: ServiceContext, input: ChannelData<'atelier.saveProfile'>): number {
  requireUser(ctx);
  const { id, customer_id, template_id = null, gender = null } = input;
  const label = input.label.trim();
  if (!label) throw invalid(msg('errors.atelier_clients.say_whose_measurements_these_example_self'));
  const client = requireRow(ctx, 'customers', customer_id, msg('errors.missing.client'));
  // The walk-in customer stands for no particular person, so measurements cannot belong to it.
  if (client.is_walk_in) throw invalid(msg('errors.atelier_clients.measurements_belong_named_client'));
  const stored = id
    ? requireRow(ctx, 'measurement_profiles', id, msg('errors.missing.measurement_profile'))
    : null;
  // The template already stored is passed along, so that the check can tell a link that is kept
  // from one that is new.
  assertLink(
    ctx,
    'measurement_templates',
    template_id,
    stored?.template_id,
    msg('errors.missing.measurement_template'),
  );

  const profile = { customer_id, label, template_id, gender, notes: input.notes || null };
  // A new profile and its audit entry succeed or fail together. An edit adds no entry to the audit
  // here.
  return ctx.db.transaction(() => {
    if (stored) {
      updateRow(ctx, 'measurement_profiles', stored.id, profile);
      return stored.id;
    }
    const created = insertRow(ctx, 'measurement_profiles', profile);
    audit(ctx, 'atelier.profile_created', 'measurement_profile', created, null, profile);
    return created;
  });
}

export function clientSummary(ctx: ServiceContext, customerId: number): ClientSummary {
  const client = ctx.db
    .prepare<ClientSummary['client']>(
      `SELECT c.*, g.name AS group_name, r.name AS referrer_name FROM customers c
       LEFT JOIN customer_groups g ON g.id = c.customer_group_id LEFT JOIN customers r ON r.id = c.referrer_id
       WHERE c.id = ?`,
    )
    .get(customerId);
  if (!client) throw notFound(msg('errors.missing.client'));
  // The count includes cancelled orders, but the sums do not: one order of 500 and a cancelled one
  // of 300 give a count of 2 and a value of 500. TOTAL gives 0 and not null for a client without
  // orders, so the row can be relied on.
  const orders = ctx.db
    .prepare<ClientSummary['orders']>(
      `SELECT COUNT(*) AS count, TOTAL(o.total) FILTER (WHERE o.status <> 'cancelled') AS value,
         TOTAL(${ORDER_OWING}) FILTER (WHERE o.status <> 'cancelled') AS owing
       FROM atelier_orders o WHERE o.customer_id = ? AND o.deleted_at IS NULL`,
    )
    .get(customerId)!;
  return {
    client,
    profiles: listProfiles(ctx, customerId),
    attachments: listAttachments(ctx, 'customer', customerId),
    orders,
  };
}
