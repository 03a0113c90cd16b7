/*
 * Keeps marketing campaigns that are aimed at a customer segment: drafting, sending and taking
 * back. A draft stores only its text, channel and the segment's uuid; who gets it is worked out
 * from the segment's rules at the moment of sending. Sending puts messages in the outbox marked
 * with the campaign's id, and that mark is how the waiting and failed counts are read back and how
 * a cancellation finds what to delete. The writes run in transactions and return the campaign as
 * the list query shows it.
 */
import type { CampaignChannel } from '../../../shared/crm/crm.ts';
import { fillTemplate } from '../../../shared/fillTemplate.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { onceForEachAddress, REFUSED_ELSEWHERE, UNSENT } from '../customers/unsentOffers.ts';
import { queueMessage } from '../messages/outbox.ts';
import type { CrmCampaign, SegmentRules } from './records.ts';
import { readRules, segmentQuery } from './segmentRules.ts';
import { requireSegment } from './segments.ts';

/**
 * A table name with an open WHERE clause, so a user can append GROUP BY or a further AND. The
 * counts and the cancellation share it, so what shows as unsent is also what cancelling removes.
 */
const MESSAGES_LEFT = `notification_outbox WHERE ${UNSENT} AND source = 'crm_campaign'`;

/**
 * Ends in its WHERE clause, so callers append AND or ORDER BY. The outbox keeps `source_id` as
 * text, hence the cast before joining. Failed messages are among the unsent: 5 unsent of which 2
 * failed gives waiting 3 and failed 2.
 */
const CAMPAIGNS = `SELECT k.*, s.name AS segment_name, u.full_name AS sent_by_name,
    COALESCE(m.unsent - m.failed, 0) AS waiting, COALESCE(m.failed, 0) AS failed
  FROM crm_campaigns k LEFT JOIN crm_segments s ON s.uuid = k.segment_uuid LEFT JOIN users u ON u.id = k.sent_by
  LEFT JOIN (SELECT CAST(source_id AS INTEGER) AS campaign_id, COUNT(*) AS unsent, COUNT(*) FILTER (WHERE status = 'failed') AS failed
    FROM ${MESSAGES_LEFT} GROUP BY source_id) m ON m.campaign_id = k.id
  WHERE k.deleted_at IS NULL`;

export function listCampaigns(ctx: ServiceContext): CrmCampaign[] {
  return ctx.db.prepare<CrmCampaign>(`${CAMPAIGNS} ORDER BY k.created_at DESC, k.id DESC LIMIT 200`).all();
}

export function saveCampaign(ctx: ServiceContext, input: ChannelData<'crm.saveCampaign'>): CrmCampaign {
  requireUser(ctx);
  const { channel } = input;
  const name = input.name.trim();
  const body = input.body.trim();
  if (!name) throw invalid(msg('errors.crm.campaign_name_required'));
  if (!body) throw invalid(msg('errors.crm.campaign_body_required'));
  // Only email has a subject; a blank one falls back to the campaign's name, and other channels
  // store null.
  const subject = channel === 'email' ? input.subject?.trim() || name : null;
  return ctx.db.transaction(() => {
    const values = { name, segment_uuid: requireSegment(ctx, input.segment_id).uuid, channel, subject, body };
    if (!input.id)
      return requireCampaign(ctx, insertRow(ctx, 'crm_campaigns', { ...values, status: 'draft' }));
    // A sent campaign is refused before the update, so its record keeps the text that went out.
    updateRow(ctx, 'crm_campaigns', requireDraft(ctx, input.id).id, values);
    return requireCampaign(ctx, input.id);
  });
}

/** Queues one message for each address of the members who have agreed to marketing: all of them, or none. */
export function sendCampaign(ctx: ServiceContext, id: number): CrmCampaign {
  const user = requireUser(ctx);
  return ctx.db.transaction(() => {
    // Checked inside the transaction: a second send finds the status "sent" and throws before it
    // queues anything.
    const { uuid, segment_uuid, channel, subject, body } = requireDraft(ctx, id);
    // The segment may have been deleted after the draft was saved, so it is looked up again by
    // uuid.
    const segment = ctx.db
      .prepare<Tables['crm_segments']>('SELECT * FROM crm_segments WHERE uuid = ? AND deleted_at IS NULL')
      .get(segment_uuid);
    if (!segment) throw notFound(msg('errors.crm.segment_missing'));
    const { recipients, skipped } = audienceOf(ctx, readRules(ctx, segment.rules_json), channel);
    for (const member of recipients) {
      const personalise = (text: string) => fillTemplate(text, { name: member.name });
      // `source` and `source_id` must match what the counts and the cancellation look for. The key
      // is built from the campaign's and the customer's uuid, so it is the same whenever this pair
      // comes up.
      queueMessage(ctx, {
        channel,
        recipient: member.address.trim(),
        customer_id: member.id,
        subject: subject && personalise(subject),
        body: personalise(body),
        dedupe_key: `crm:${uuid}:${member.uuid}`,
        source: 'crm_campaign',
        source_id: id,
        afterOthers: true,
      });
    }
    const counts = { recipients: recipients.length, skipped };
    updateRow(ctx, 'crm_campaigns', id, { status: 'sent', sent_at: now(), sent_by: user.id, ...counts });
    audit(ctx, 'crm.campaign_sent', 'crm_campaign', id, null, { segment: segment.name, channel, ...counts });
    return requireCampaign(ctx, id);
  });
}

/**
 * Takes back the messages that have not arrived: the offer was wrong, or ended while the mail server was down. The one that is
 * just being sent may still arrive.
 */
export function cancelCampaign(ctx: ServiceContext, id: number): CrmCampaign {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const { recipients } = requireCampaign(ctx, id);
    // Failed messages are deleted too. With 10 recipients and 4 messages deleted, 6 remain; a
    // repeated call deletes nothing and subtracts 0. The status stays "sent", so the campaign
    // cannot go out again.
    const { changes: unsent } = ctx.db
      .prepare(`DELETE FROM ${MESSAGES_LEFT} AND source_id = ?`)
      .run(String(id));
    updateRow(ctx, 'crm_campaigns', id, { recipients: recipients - unsent });
    audit(ctx, 'crm.campaign_cancelled', 'crm_campaign', id, null, { unsent });
    return requireCampaign(ctx, id);
  });
}

/**
 * Its keys must match those of the `json_object` in the query below.
 */
type Recipient = { id: number; uuid: string; name: string; address: string };

/** One pass over the customers, in which those without consent are only counted: there may be tens of thousands. */
function audienceOf(ctx: ServiceContext, rules: SegmentRules, channel: CampaignChannel) {
  const { where, params } = segmentQuery(ctx, rules);
  const address = channel === 'email' ? 'c.email' : 'c.phone';
  // An aggregate without GROUP BY returns one row even when nobody matches, with 0 members and an
  // empty array, so the result is there to read.
  const { members, agreed } = ctx.db
    .prepare<{ members: number; agreed: string }>(
      `SELECT COUNT(*) AS members,
         json_group_array(json_object('id', c.id, 'uuid', c.uuid, 'name', c.name, 'address', ${address}))
           FILTER (WHERE c.marketing_consent = 1 AND ${address} IS NOT NULL AND c.id NOT IN (${REFUSED_ELSEWHERE})) AS agreed
       FROM customers c WHERE ${where}`,
    )
    .get(...params)!;
  // Skipped members are those without consent or address, those refused elsewhere, and those
  // sharing an earlier member's address. Of 5 members, 3 agreed and two of them share an address:
  // 2 recipients, 3 skipped.
  const isFirst = onceForEachAddress();
  const recipients = (JSON.parse(agreed) as Recipient[]).filter((member) => isFirst(member.address));
  return { recipients, skipped: members - recipients.length };
}

function requireCampaign(ctx: ServiceContext, id: number): CrmCampaign {
  const campaign = ctx.db.prepare<CrmCampaign>(`${CAMPAIGNS} AND k.id = ?`).get(id);
  if (!campaign) throw notFound(msg('errors.crm.campaign_missing'));
  return campaign;
}

/**
 * Exported so that a caller can learn the channel, and refuse a sent campaign, before sending
 * starts.
 */
export function requireDraft(ctx: ServiceContext, id: number): CrmCampaign {
  const campaign = requireCampaign(ctx, id);
  if (campaign.status === 'sent') throw invalid(msg('errors.crm.campaign_already_sent'));
  return campaign;
}
