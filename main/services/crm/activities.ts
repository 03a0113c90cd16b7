/*
 * Keeps the record of contacts with customers and the follow-ups still to be made. Reading and
 * writing share one joined query, so an activity that was just logged or completed is returned in
 * the same shape as in the list. Logging may also move the lead it belongs to, within the same
 * transaction.
 */
import { CRM_ACTIVITY_KINDS } from '../../../shared/crm/crm.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { ownerClause } from '../users/visibility.ts';
import { getLead, OPEN_FOLLOW_UP } from './leads.ts';
import type { CrmActivity } from './records.ts';

/**
 * A deleted lead still gives its title but no `lead_id`, so nothing points to a lead that is gone.
 * The left joins keep activities that have no lead or whose user is not found.
 */
const ACTIVITIES = `SELECT a.*, c.name AS customer_name, c.phone AS customer_phone, l.title AS lead_title,
    IIF(l.deleted_at IS NULL, l.id, NULL) AS lead_id, u.full_name AS user_name
  FROM crm_activities a JOIN customers c ON c.id = a.customer_id
  LEFT JOIN crm_leads l ON l.uuid = a.lead_uuid LEFT JOIN users u ON u.id = a.user_id`;

/** At most 500: the newest, or with `due_only` the open follow-ups that are due first. */
export function listActivities(
  ctx: ServiceContext,
  query: ChannelData<'crm.activities'> = {},
): CrmActivity[] {
  const { conditions, params, where } = filters('a.deleted_at IS NULL');
  // The limit names both the activity's user and the lead's owner. Each `where` call passes a
  // condition with its values, which keeps the `?` marks and `params` in step.
  const own = ownerClause(ctx, 'crm', 'a.user_id', { also: ['l.owner_id'] });
  where(own.sql, ...own.params);
  if (query.customer_id) where('a.customer_id = ?', query.customer_id);
  // Activities refer to a lead by uuid, so the id from the query is looked up first.
  if (query.lead_id) where('a.lead_uuid = ?', getLead(ctx, query.lead_id).uuid);
  if (query.due_only) where(OPEN_FOLLOW_UP);
  if (query.mine) where('a.user_id = ?', requireUser(ctx).id);
  // The id settles the order of activities that have the same time.
  const order = query.due_only ? 'a.due_at, a.id' : 'a.created_at DESC, a.id DESC';
  return ctx.db
    .prepare<CrmActivity>(`${ACTIVITIES} WHERE ${conditions.join(' AND ')} ORDER BY ${order} LIMIT 500`)
    .all(...params);
}

/** With a due time it is a follow-up. Without one it is a contact made, which moves a new lead to "contacted". */
export function logActivity(ctx: ServiceContext, input: ChannelData<'crm.logActivity'>): CrmActivity {
  const user = requireUser(ctx);
  const { customer_id } = input;
  const kind = CRM_ACTIVITY_KINDS.find((known) => known === input.kind);
  // A summary of nothing but spaces becomes empty here and is refused below.
  const summary = input.summary.trim();
  if (!kind) throw invalid(msg('errors.crm.bad_kind'));
  if (!summary) throw invalid(msg('errors.crm.summary_required'));
  // Due times are compared as texts, so they are all stored in one form.
  const due_at = input.due_at ? new Date(input.due_at).toISOString() : null;
  // The activity and the lead's new stage are written together or not at all.
  return ctx.db.transaction(() => {
    requireRow(ctx, 'customers', customer_id, msg('errors.missing.customer'));
    const lead = input.lead_id ? getLead(ctx, input.lead_id) : null;
    // Otherwise a contact with one customer could move another customer's lead.
    if (lead && lead.customer_id !== customer_id) throw invalid(msg('errors.crm.lead_not_theirs'));
    const activity = { customer_id, lead_uuid: lead?.uuid, kind, summary, user_id: user.id, due_at };
    const id = insertRow(ctx, 'crm_activities', activity);
    // A follow-up is still to be made, so it leaves the lead alone. A lead that is past `new`
    // keeps its stage, as the update then names no column.
    if (lead && !due_at)
      updateRow(ctx, 'crm_leads', lead.id, lead.stage === 'new' ? { stage: 'contacted' } : {});
    return readActivity(ctx, id);
  });
}

/** The time of the first completion stays. */
export function completeActivity(ctx: ServiceContext, id: number): CrmActivity {
  requireUser(ctx);
  const { done_at } = requireRow(ctx, 'crm_activities', id, msg('errors.crm.activity_missing'));
  // Completing an activity twice writes nothing the second time and still returns it.
  if (!done_at) updateRow(ctx, 'crm_activities', id, { done_at: now() });
  return readActivity(ctx, id);
}

/**
 * Both callers have just inserted or required this id, which is what the `!` relies on.
 */
function readActivity(ctx: ServiceContext, id: number): CrmActivity {
  return ctx.db.prepare<CrmActivity>(`${ACTIVITIES} WHERE a.id = ?`).get(id)!;
}
