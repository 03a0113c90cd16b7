/*
 * Describes the input of the calls for leads, activities, customer segments and campaigns. Free
 * texts have a longest length and little else, so that the services can answer blank or unknown
 * values themselves. Stages, rule limits and channels come from the shared CRM constants, which
 * keeps these checks in step with other code that uses them.
 */
import { z } from 'zod';

import { CAMPAIGN_CHANNELS, CRM_STAGES, MAX_RULE_DAYS, UNKNOWN_GROUP } from '../../../shared/crm/crm.ts';
import { calendarDay, empty, id, longText, money, optionalId, unroundedMoney } from './parts.ts';

// Empty texts and unknown stages or kinds pass here: the services refuse them in their own words.
const text = (longest = 200) => z.string().max(longest);
/**
 * Zero passes, and so does a fraction, since this is a number and not an integer. Null or a
 * missing value passes too.
 */
const days = () => z.number().min(0).max(MAX_RULE_DAYS).nullish();

/**
 * Each rule may be missing or null, so an empty set of rules is valid. The lower limit of the
 * group is UNKNOWN_GROUP itself, which must go on passing beside ordinary ids. The birthday month
 * takes 0 as well as 1 to 12. Unlike the stage in crm.leads, an unknown lead_stage is refused
 * here, though an empty text passes.
 */
const segmentRules = () =>
  z.object({
    customer_group_id: z.int().min(UNKNOWN_GROUP).nullish(),
    tier: text(60).nullish(),
    min_spend: money.min(0).nullish(),
    bought_within_days: days(),
    lapsed_days: days(),
    birthday_month: z.int().min(0).max(12).nullish(),
    has_email: z.boolean().nullish(),
    has_phone: z.boolean().nullish(),
    lead_stage: z.enum(CRM_STAGES).or(z.literal('')).nullish(),
  });

/**
 * A lead can be saved with customer_id, new_customer, both or neither as far as the schema goes.
 * The due time of an activity must be a full UTC time ending in Z, or an empty text: a bare day or
 * an offset such as +02:00 is refused. A campaign's segment_id may be 0, but its channel has to be
 * one of the shared list.
 */
export const crmSchemas = {
  'crm.leads': () =>
    z
      .object({
        stage: text(40).nullish(),
        include_closed: z.boolean().nullish(),
        owner_id: optionalId,
        customer_id: optionalId,
        search: text().nullish(),
      })
      .default({}),
  'crm.lead': () => z.object({ id }),
  'crm.saveLead': () =>
    z.object({
      id: optionalId,
      customer_id: optionalId,
      new_customer: z.object({ name: text(), phone: text(40).nullish(), email: text().nullish() }).nullish(),
      title: text(),
      value: unroundedMoney.nullish(),
      source: text(60).nullish(),
      owner_id: optionalId,
      expected_close_on: calendarDay.or(z.literal('')).nullish(),
      notes: longText,
    }),
  'crm.setStage': () => z.object({ id, stage: text(40), lost_reason: text(500).nullish() }),
  'crm.archiveLead': () => z.object({ id }),
  'crm.pipeline': () => z.object({ owner_id: optionalId }).default({}),

  'crm.activities': () =>
    z
      .object({
        customer_id: optionalId,
        lead_id: optionalId,
        due_only: z.boolean().nullish(),
        mine: z.boolean().nullish(),
      })
      .default({}),
  'crm.logActivity': () =>
    z.object({
      customer_id: id,
      lead_id: optionalId,
      kind: text(40),
      summary: text(2000),
      due_at: z.iso.datetime().or(z.literal('')).nullish(),
    }),
  'crm.completeActivity': () => z.object({ id }),
  'crm.setConsent': () => z.object({ customer_id: id, consent: z.boolean() }),

  'crm.segments': () => empty.optional(),
  'crm.saveSegment': () => z.object({ id: optionalId, name: text(), rules: segmentRules().nullish() }),
  'crm.deleteSegment': () => z.object({ id }),
  'crm.previewSegment': () => z.object({ id }),
  'crm.exportSegment': () => z.object({ id }),

  'crm.campaigns': () => empty.optional(),
  'crm.saveCampaign': () =>
    z.object({
      id: optionalId,
      name: text(),
      segment_id: z.int().min(0),
      channel: z.enum(CAMPAIGN_CHANNELS),
      subject: text().nullish(),
      body: text(5000),
    }),
  'crm.sendCampaign': () => z.object({ id }),
  'crm.cancelCampaign': () => z.object({ id }),
};
