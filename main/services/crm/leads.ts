/*
 * Keeps sales leads from creation through their stages to archiving. Reads share one query that
 * adds the customer, the owner and the number of open follow-ups. Writes run in a transaction with
 * their audit entry, and the lead is read back through `getLead`, so the caller and the webhooks
 * see what was stored. Saving and moving are separate: `saveLead` leaves the stage of an existing
 * lead alone, and `setStage` looks after the closing time and the lost reason that go with a
 * stage.
 */
import { CRM_OPEN_STAGES, CRM_STAGES, isOpenStage } from '../../../shared/crm/crm.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveCustomer } from '../customers/customers.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { ownerClause } from '../users/visibility.ts';
import { emit } from '../webhooks/events.ts';
import type { CrmLead } from './records.ts';

/** Of the activities `a`: the follow-ups that are still to be made. */
export const OPEN_FOLLOW_UP = 'a.deleted_at IS NULL AND a.due_at IS NOT NULL AND a.done_at IS NULL';

/**
 * A lead must have a customer to appear, but may lack an owner. Activities are matched by the
 * lead's uuid, not its id.
 */
const LEADS = `SELECT l.*, c.name AS customer_name, c.phone AS customer_phone, c.email AS customer_email,
    u.full_name AS owner_name,
    (SELECT COUNT(*) FROM crm_activities a WHERE a.lead_uuid = l.uuid AND ${OPEN_FOLLOW_UP}) AS open_followups
  FROM crm_leads l JOIN customers c ON c.id = l.customer_id LEFT JOIN users u ON u.id = l.owner_id`;

const SEARCHED = { names: ['l.title', 'c.name'], phones: ['c.phone'], others: ['l.lead_no'] };

/** The 500 that changed last. */
export function listLeads(ctx: ServiceContext, query: ChannelData<'crm.leads'> = {}): CrmLead[] {
  const { conditions, params, where } = filters('l.deleted_at IS NULL');
  // Applied besides `query.owner_id`, not instead of it: asking for somebody else's leads can only
  // narrow what the person may see.
  const own = ownerClause(ctx, 'crm', 'l.owner_id');
  const search = query.search?.trim();
  where(own.sql, ...own.params);
  // A named stage wins over `include_closed`, so "won" lists won leads even without that flag.
  // With neither, only open stages are shown.
  if (query.stage) where('l.stage = ?', query.stage);
  else if (!query.include_closed) where(`l.stage IN (${CRM_OPEN_STAGES.map(() => '?')})`, ...CRM_OPEN_STAGES);
  if (query.owner_id) where('l.owner_id = ?', query.owner_id);
  if (query.customer_id) where('l.customer_id = ?', query.customer_id);
  if (search) where(...contains(search, SEARCHED));
  return ctx.db
    .prepare<CrmLead>(
      `${LEADS} WHERE ${conditions.join(' AND ')} ORDER BY l.updated_at DESC, l.id DESC LIMIT 500`,
    )
    .all(...params);
}

export function getLead(ctx: ServiceContext, id: number): CrmLead {
  // An archived lead counts as missing, so editing, moving or archiving it again fails here.
  const lead = ctx.db.prepare<CrmLead>(`${LEADS} WHERE l.id = ? AND l.deleted_at IS NULL`).get(id);
  if (!lead) throw notFound(msg('errors.crm.lead_missing'));
  return lead;
}

/** Writes the whole record except its stage. Without a customer, `new_customer` becomes one. */
export function saveLead(ctx: ServiceContext, input: ChannelData<'crm.saveLead'>): CrmLead {
  requireUser(ctx);
  const title = input.title.trim();
  if (!title) throw invalid(msg('errors.crm.title_required'));
  return ctx.db.transaction(() => {
    const prospect = input.new_customer?.name.trim() ? input.new_customer : null;
    // A given customer wins over the prospect. The prospect is saved inside this transaction, so a
    // later refusal, such as an unknown owner, leaves no stray customer behind.
    const customer_id = input.customer_id ?? (prospect && saveCustomer(ctx, prospect));
    if (!customer_id) throw invalid(msg('errors.crm.customer_required'));
    requireRow(ctx, 'customers', customer_id, msg('errors.missing.customer'));
    const stored = input.id ? getLead(ctx, input.id) : null;
    assertLink(ctx, 'users', input.owner_id, stored?.owner_id, msg('errors.missing.user'));
    // Replaces every field listed, also for an edit: what the input leaves out becomes null, or 0
    // for the value, so a caller must send back what it wants to keep. A value of -50 is stored as
    // 0.
    const values = {
      customer_id,
      title,
      value: Math.max(0, roundMoney(input.value ?? 0)),
      source: input.source || null,
      owner_id: input.owner_id ?? null,
      expected_close_on: input.expected_close_on || null,
      notes: input.notes || null,
    };
    if (stored) {
      updateRow(ctx, 'crm_leads', stored.id, values);
      audit(ctx, 'crm.lead_updated', 'crm_lead', stored.id);
      return getLead(ctx, stored.id);
    }
    // Only a new lead takes a number and a starting stage; `values` holds neither, so an edit
    // cannot change them.
    const id = insertRow(ctx, 'crm_leads', {
      ...values,
      lead_no: nextDocumentNumber(ctx, 'lead'),
      stage: 'new',
    });
    audit(ctx, 'crm.lead_created', 'crm_lead', id, null, { title });
    const lead = getLead(ctx, id);
    emit(ctx, 'lead.created', () => leadPayload(lead));
    return lead;
  });
}

/** Any stage may follow any other. Between "won" and "lost" a lead keeps the time of its first closing. */
export function setStage(ctx: ServiceContext, input: ChannelData<'crm.setStage'>): CrmLead {
  requireUser(ctx);
  // Unknown text finds no match and is refused; a match also gives the value its narrow type.
  const stage = CRM_STAGES.find((known) => known === input.stage);
  if (!stage) throw invalid(msg('errors.crm.bad_stage'));
  return ctx.db.transaction(() => {
    const before = getLead(ctx, input.id);
    // Any stage other than "lost" writes null, so an old reason does not outlive a reopening or a
    // win.
    const lost_reason = stage === 'lost' ? input.lost_reason?.trim() : null;
    if (stage === 'lost' && !lost_reason) throw invalid(msg('errors.crm.lost_reason_required'));
    const closed = !isOpenStage(stage);
    // Won at 10:00 and then lost at 12:00 keeps 10:00. Moving to "proposal" clears it, and a win
    // at 15:00 then stores 15:00.
    const closed_at = closed ? (before.closed_at ?? now()) : null;
    updateRow(ctx, 'crm_leads', before.id, { stage, closed_at, lost_reason });
    audit(ctx, 'crm.lead_stage', 'crm_lead', before.id, { stage: before.stage }, { stage });
    const lead = getLead(ctx, before.id);
    // Compared with the stage before the update, so saving "won" twice tells webhooks once, while
    // going from "won" to "lost" is news.
    if (closed && stage !== before.stage) emit(ctx, `lead.${stage}`, () => leadPayload(lead));
    return lead;
  });
}

/** Its activities stay with the customer. */
export function archiveLead(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    // Called only for its check: it throws before a missing or archived lead is touched.
    getLead(ctx, id);
    updateRow(ctx, 'crm_leads', id, { deleted_at: now() });
    audit(ctx, 'crm.lead_archived', 'crm_lead', id);
  });
}

/** What webhooks are told of a lead. The owner and the notes stay inside the business. */
function leadPayload(lead: CrmLead) {
  // Fields are picked by name, so a column added to the table does not leave the business until it
  // is listed here.
  const { uuid, lead_no, title, stage, value, source, expected_close_on, closed_at, lost_reason } = lead;
  const customer = { name: lead.customer_name, phone: lead.customer_phone, email: lead.customer_email };
  return { uuid, lead_no, title, stage, value, source, customer, expected_close_on, closed_at, lost_reason };
}
