/*
 * Describes the input of the assistant's channels: conversations, settings, proposals and briefs.
 * Small builders are shared where channels take the same shape, and the text limits are measured
 * after trimming where a schema trims.
 */
import { z } from 'zod';

import { beforeCount, empty, id, optionalId } from './parts.ts';

/**
 * Accepts undefined as well as an empty object.
 */
const none = () => empty.optional();
const byId = () => z.object({ id });
const inConversation = () => z.object({ conversation_id: id });

/**
 * The filters' values are unknown here, so code that reads them must check their types itself.
 */
const screenContext = () =>
  z.object({
    screen: z.string().max(2000).optional(),
    recordType: z.string().max(200).nullish(),
    recordId: z.int().nonnegative().nullish(),
    report: z
      .object({ key: z.string().max(200), filters: z.record(z.string().max(80), z.unknown()).nullish() })
      .nullish(),
  });

/**
 * Checks the shape, not the calendar: 12-25 and 2025-12-25 match, and so does 02-31.
 */
const holidayDate = z.string().regex(/^(\d{4}-)?\d\d-\d\d$/, 'Use YYYY-MM-DD, or MM-DD for every year');

/** Entries that are no address pass here and are dropped by `aiPreferences`. */
function preferences() {
  const on = z.boolean();
  const addresses = z.array(z.string().max(200)).max(100);
  // Both levels are partial, so `{ brief: { time: '07:30' } }` passes with everything else absent.
  // Absent means not sent, which differs from false or an empty list. A time of 24:00 or 7:30 is
  // refused.
  return z
    .object({
      features: z
        .object({
          assistant: on,
          brief: on,
          anomalies: on,
          forecasting: on,
          marketing: on,
          invoice_reading: on,
        })
        .partial(),
      brief: z
        .object({
          time: z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/, 'Choose a time such as 07:30'),
          channels: z.array(z.enum(['push', 'email', 'whatsapp'])).max(3),
          user_ids: z.array(id).max(1000),
          emails: addresses,
          whatsapp: addresses,
        })
        .partial(),
      anomaly_sensitivity: z.enum(['low', 'normal', 'high']),
      holidays: z.array(z.object({ date: holidayDate, name: z.string().max(200) })).max(100),
      proposal_expiry_days: z.number(),
    })
    .partial();
}

/**
 * A message of spaces is trimmed to nothing and fails `min(1)`. Approving is one of the
 * asynchronous once-only channels, whose request key is taken off before this schema runs.
 */
export const assistantSchemas = {
  'ai.status': none,
  'ai.conversations': none,
  'ai.conversation': byId,
  'ai.send': () =>
    z.object({
      conversation_id: optionalId,
      text: z.string().trim().min(1).max(4000),
      language: z
        .string()
        .regex(/^[A-Za-z0-9-]{1,35}$/, 'Use a language code such as fr or yo')
        .optional(),
      context: screenContext().nullish(),
    }),
  'ai.poll': inConversation,
  'ai.stop': inConversation,
  'ai.rename': () => z.object({ id, title: z.string().trim().min(1).max(120) }),
  'ai.delete': byId,
  'ai.consent': () => z.object({ agree: z.boolean() }),
  'ai.saveSettings': preferences,
  'ai.proposals.list': () =>
    z.object({ status: z.enum(['all', 'draft', 'approved', 'discarded', 'expired', 'failed']).optional() }),
  'ai.proposals.open': byId,
  'ai.proposals.approve': () => z.object({ id, before_count: beforeCount }),
  'ai.proposals.discard': () => z.object({ id, reason: z.string().trim().max(500).nullish() }),
  'ai.brief.preview': none,
  'ai.brief.sendNow': none,
};
