/** The morning brief: written once for each date, by one computer, and sent once on each channel. */

import { localDate, localMoment } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import {
  type AiPreferences,
  aiPreferences,
  type BriefChannel,
} from '../../../../shared/insights/preferences.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { now, uuid } from '../../../db/time.ts';
import { AppError } from '../../../errors.ts';
import type { AppContext } from '../../../host/context.ts';
import { platform } from '../../../platform/platform.ts';
import { queueMessage } from '../../messages/outbox.ts';
import { notify } from '../../notifications/notifications.ts';
import { pushFor, recipientsOf } from '../../notifications/push.ts';
import { Masker } from '../masker.ts';
import { codesOfGoods, directory } from '../personalData.ts';
import type { DailyBrief, SentBrief } from '../records.ts';
import { relayFor } from '../relay.ts';
import { briefFigures } from './figures.ts';
import { renderBrief, summariseBrief } from './wording.ts';

/** How long after its time the brief may still go, for a computer that was off. */
const LATE_MINUTES = 360;

type StoredBrief = Tables['ai_briefs'];
type Skipped<Reason> = { status: 'skipped'; date: string; reason: Reason; queued: 0 };

/**
 * Needs two-digit hours and minutes: "07:30" gives 7 * 60 + 30 = 450.
 */
const minutesOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3));

/** Why this computer sends no brief at any time of day. */
function hindrance(app: AppContext) {
  const { consented, features, brief } = aiPreferences(app.settings().ai);
  const { ai_assistant, ai_intelligence } = app.modules();
  if (!ai_assistant || !ai_intelligence) return 'module_off';
  if (!consented || !features.brief) return 'switched_off';
  // Falling through returns undefined, which means that nothing stands in the way.
  if (brief.device_id !== app.cloud.host.deviceId()) return 'other_device';
}

export async function runDailyBrief(app: AppContext, at: Date): Promise<SentBrief | Skipped<string>> {
  const { ai, timezone } = app.settings();
  const { date, time } = localMoment(at, timezone);
  // Both times are taken within one date, so lateness does not run past midnight. For a brief set
  // to 20:00, half past midnight gives 30 - 1200 = -1170, which is "not yet" for the new date.
  const late = minutesOf(time) - minutesOf(aiPreferences(ai).brief.time);
  const reason = hindrance(app) ?? (late < 0 ? 'not_yet' : late > LATE_MINUTES ? 'too_late' : undefined);
  return reason ? { status: 'skipped', date, reason, queued: 0 } : sendBrief(app, date);
}

export async function sendBriefNow(app: AppContext): Promise<SentBrief> {
  // The time of day is not checked here, but the other hindrances are, and they become an error
  // for the person who asked.
  const reason = hindrance(app);
  if (reason) {
    const text = msg(reason === 'other_device' ? 'errors.ai.brief_other_device' : 'errors.ai.brief_off');
    throw new AppError(`ai_brief_${reason}`, text, undefined, 409);
  }
  const sent = await app.inBackground(() => sendBrief(app, localDate(now(), app.settings().timezone)));
  app.notificationCenter.flushSoon();
  return sent;
}

/**
 * Composes the text afresh without storing it, asking the relay for a summary or marking a channel
 * as sent.
 */
export async function previewBrief(app: AppContext): Promise<DailyBrief> {
  const date = localDate(now(), app.settings().timezone);
  const { title, body } = await composeBrief(app, date);
  return { date, title, body, summary: null, sent_channels: [] };
}

async function composeBrief(app: AppContext, date: string) {
  const settings = app.settings();
  const figures = await briefFigures(
    app.serviceContext(),
    date,
    aiPreferences(settings.ai).features.anomalies,
  );
  return { figures, ...renderBrief(figures, settings, app.documentTranslator()) };
}

async function storeBrief(app: AppContext, date: string): Promise<void> {
  const { figures, title, body } = await composeBrief(app, date);
  const relay = relayFor(app);
  // Starts without any earlier aliases, since a brief belongs to no conversation.
  const masker = new Masker({}, directory(app.db), codesOfGoods(app.db));
  // The summary is optional: without a relay, or when it fails, the brief is stored with null and
  // still goes.
  const summary =
    relay &&
    (await summariseBrief(relay, masker, figures, app.settings(), app.documentTranslator().locale).catch(
      (error) => platform().log.info('The brief went without an AI summary', error),
    ));
  const at = now();
  // Two runs may both get here after waiting for the relay. The first row for the date stays and
  // the second insert does nothing, which is why sendBrief reads the row back instead of using the
  // text it composed.
  app.db
    .prepare(
      `INSERT INTO ai_briefs (uuid, brief_date, title, body, summary, payload_json, created_at, updated_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (brief_date) DO NOTHING`,
    )
    .run(uuid(), date, title, body, summary || null, JSON.stringify(figures), at, at);
}

async function sendBrief(app: AppContext, date: string): Promise<SentBrief> {
  const ctx = app.serviceContext();
  const read = () => ctx.db.prepare<StoredBrief>('SELECT * FROM ai_briefs WHERE brief_date = ?').get(date);
  // A brief already stored for the date is reused, so a channel added later in the day sends the
  // same words.
  if (!read()) await storeBrief(app, date);

  // Nothing waits from here on, so the cycle and a brief sent by hand cannot both send a channel.
  const stored = read()!;
  const recipients = aiPreferences(app.settings().ai).brief;
  const sent: BriefChannel[] = JSON.parse(stored.sent_channels);
  // The set drops a channel listed twice. With email sent and email and WhatsApp chosen, only
  // WhatsApp is due, and both are stored as sent afterwards.
  const due = [...new Set(recipients.channels)].filter((channel) => !sent.includes(channel));
  const sent_channels = [...sent, ...due];
  let queued = 0;
  if (due.length > 0) {
    // Messages and the list of sent channels are saved together, so a failure halfway cannot leave
    // a channel queued but unmarked. A channel is marked even if it queued nothing, so addresses
    // added later that day have to wait for the next brief.
    ctx.db.transaction(() => {
      for (const channel of due) queued += queueBrief(ctx, stored, channel, recipients);
      ctx.db
        .prepare('UPDATE ai_briefs SET sent_channels = ?, updated_at = ? WHERE id = ?')
        .run(JSON.stringify(sent_channels), now(), stored.id);
    });
  }
  const { title, body, summary } = stored;
  return { status: 'sent', date, queued, brief: { date, title, body, summary, sent_channels } };
}

/**
 * Returns how many people or addresses the channel reached, which may be 0.
 */
function queueBrief(
  ctx: ServiceContext,
  brief: StoredBrief,
  channel: BriefChannel,
  to: AiPreferences['brief'],
): number {
  const { id, brief_date: date, title, body, summary } = brief;
  // Without a summary the text is the body alone, with no blank lines before it.
  const text = [summary, body].filter(Boolean).join('\n\n');
  if (channel === 'push') {
    // The push is left out here because pushFor sends it below, with a shorter text and only to
    // the people chosen.
    notify(ctx, { kind: 'ai.brief', title, body: text, dedupe_key: `ai-brief:${date}`, push: false });
    // An empty list means that nobody was singled out, so it is passed as undefined and not as a
    // choice of no one.
    const chosen = to.user_ids.length > 0 ? to.user_ids : undefined;
    const { queued } = pushFor(ctx, {
      kind: 'ai.brief',
      title,
      body: summary || body.split('\n')[0],
      user_ids: chosen,
      route: '/',
      dedupe: `ai-brief:${date}`,
      exclude_actor: false,
    });
    if (queued > 0) return queued;
    // Without a phone or browser to push to, it still reached those who find it on their bell.
    const onBell = recipientsOf(ctx, { kind: 'ai.brief', exclude_actor: false });
    // Only the chosen people count, if there are any: with one person on the bell and somebody
    // else chosen, the result is 0.
    return onBell.filter((id) => !chosen || chosen.includes(id)).length;
  }
  // The key holds date, channel and recipient, so each address has its own entry for the day.
  const messages = (channel === 'email' ? to.emails : to.whatsapp).map((recipient) =>
    queueMessage(ctx, {
      channel,
      recipient,
      subject: title,
      body: channel === 'whatsapp' ? `*${title}*\n\n${text}` : text,
      dedupe_key: `ai-brief:${date}:${channel}:${recipient}`,
      source: 'ai_brief',
      source_id: id,
    }),
  );
  // A null stands for a message that was not queued, and is left out of the count.
  return messages.filter((queued) => queued !== null).length;
}
