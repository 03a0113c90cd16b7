/*
 * Finds memberships that end soon without a renewal and puts a reminder for each open channel into
 * the outbox. There are two ways in: remindDuesNow takes everything at once, and scanDues first
 * goes through several reasons to hold back. Both meet in remindDues, which collects the rows
 * through unreminded and queues them in one transaction. A key made of the membership, its end
 * date and the channel keeps repeated runs from queueing the same reminder again.
 */
import { addDays, localTime } from '../../../shared/days.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { inQuietHours } from '../../../shared/notifications/quietHours.ts';
import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import { changedSinceBackup, remindersWait } from '../customers/changedSinceBackup.ts';
import { claimAutomaticChannels, sentElsewhereUntil } from '../messages/automaticSender.ts';
import { queueMessage } from '../messages/outbox.ts';
import { reminderChannels } from '../messages/reminderChannels.ts';
import { dayOf, endOf } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { HELD_UP, RENEWED } from './standing.ts';

/** Reminders to members whose membership is about to end without a renewal. */

type Channel = 'email' | 'sms';

/**
 * Today is included, so the reminders cover end dates from today up to and including the fifth day
 * from now.
 */
const DAYS_AHEAD = 5;
/** Keeps the first scan of a large gym from holding up the till. The next scan, a minute later, goes on. */
const MESSAGES_PER_SCAN = 100;

const openChannels = (app: AppContext): Channel[] => {
  const open = reminderChannels(app);
  return (['email', 'sms'] as const).filter((channel) => open[channel]);
};

/** By hand: everything that is due, at any hour and from any computer. */
export function remindDuesNow(app: AppContext): number {
  // Without elsewhere and limit, the run leaves out nothing on account of another computer and
  // takes all rows at once.
  return remindDues(app.serviceContext(), {
    channels: openChannels(app),
    t: app.documentTranslator(),
    at: new Date(),
  });
}

/** The notification cycle's step. It keeps the quiet hours of the payment reminders. */
export function scanDues(app: AppContext, at: Date): number {
  const ctx = app.serviceContext();
  if (remindersWait(ctx, dayOf(ctx, at))) return 0;
  const { credit, timezone } = getSettings(ctx.db);
  // The channels are claimed before the quiet hours are looked at, so a scan at night still makes
  // its claim and then queues nothing.
  const channels = claimAutomaticChannels(ctx, openChannels(app), at);
  if (inQuietHours(localTime(at, timezone), credit.reminders.quiet_start, credit.reminders.quiet_end))
    return 0;
  const elsewhere = sentElsewhereUntil(ctx, channels);
  return remindDues(ctx, { channels, t: app.documentTranslator(), at, elsewhere, limit: MESSAGES_PER_SCAN });
}

type Run = {
  channels: readonly Channel[];
  t: Translator;
  at: Date;
  /** The last day on which another computer sent these. */
  elsewhere?: string | null;
  /**
   * Counts for each channel separately. The default of -1 means no limit to SQLite.
   */
  limit?: number;
};

/** Queues one reminder for each membership, end date and channel, and returns how many are new. */
function remindDues(ctx: ServiceContext, { channels, t, at, elsewhere, limit = -1 }: Run): number {
  const day = dayOf(ctx, at);
  const business = getSettings(ctx.db).business_name;
  // Read before the transaction opens, so a scan that finds nothing due writes nothing.
  const due = channels.flatMap((channel) => unreminded(ctx, channel, day, elsewhere, limit));
  if (due.length === 0) return 0;
  return ctx.db.transaction(() => {
    let queued = 0;
    for (const { name, plan, date, ...message } of due) {
      const values = { name, plan, date, business };
      const text =
        message.channel === 'email'
          ? {
              subject: t.t('notifications.gym_dues.subject', values),
              body: t.t('notifications.gym_dues.body', values),
            }
          : { body: t.t('notifications.gym_dues.sms', values) };
      // source_id holds the customer's id, not the membership's, which is why it also serves as
      // customer_id. Only messages that queueMessage reports as new are counted.
      if (queueMessage(ctx, { ...message, ...text, customer_id: message.source_id, source: 'gym_dues' }))
        queued += 1;
    }
    return queued;
  });
}

type Due = Record<'name' | 'plan' | 'date' | 'recipient' | 'dedupe_key', string> & { source_id: number };

function unreminded(
  ctx: ServiceContext,
  channel: Channel,
  day: string,
  elsewhere: string | null | undefined,
  limit: number,
) {
  // If another computer last sent on the 10th, it has dealt with end dates up to the 15th. What
  // remains here are later end dates, and memberships created after the 10th was over, which that
  // computer may not have known.
  const [lastSent, soldSince] = elsewhere
    ? [addDays(elsewhere, DAYS_AHEAD), endOf(ctx, elsewhere)]
    : ['', ''];
  // The same expression is selected as dedupe_key and looked for in the outbox, so both uses must
  // stay alike. Because the end date is part of it, a membership whose end moves gets a new
  // reminder.
  const key = `'gym-due:' || m.uuid || ':' || m.ends_on || ':${channel}'`;
  // INDEXED BY makes SQLite reject the statement when it cannot use that index, so renaming or
  // dropping the index breaks the reminders instead of slowing them down. The recipient is
  // trimmed, and a customer without one is left out for this channel only.
  return ctx.db
    .prepare<Due>(
      `SELECT c.id AS source_id, c.name, m.plan_name AS plan, m.ends_on AS date, ${key} AS dedupe_key,
         trim(c.${channel === 'email' ? 'email' : 'phone'}) AS recipient
       FROM gym_memberships m INDEXED BY idx_gym_memberships_running CROSS JOIN customers c ON c.id = m.customer_id
       WHERE m.ends_on BETWEEN ? AND ? AND (m.ends_on > ? OR m.created_at >= ?) AND m.status = 'active' AND m.deleted_at IS NULL
         AND NOT EXISTS (SELECT 1 FROM notification_outbox WHERE dedupe_key = ${key})
         AND recipient <> '' AND c.deleted_at IS NULL AND c.reminders_opt_out IS NOT 1 AND NOT ${RENEWED}
         AND NOT ${HELD_UP} AND c.id NOT IN (${changedSinceBackup('gym_memberships')})
       LIMIT ?`,
    )
    .all(day, addDays(day, DAYS_AHEAD), lastSent, soldSince, limit)
    .map((due) => ({ ...due, channel }));
}
