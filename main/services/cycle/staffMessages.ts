/** Messages to the e-mail addresses and WhatsApp numbers of the notification settings. */

import { hash } from 'node:crypto';

import type { ServiceContext } from '../../context.ts';
import { type OutgoingMessage, queueMessage } from '../messages/outbox.ts';
import { getSettings } from '../settings/settings.ts';
import type { StaffChannel, StaffEmail } from './records.ts';

export type Recipient = { channel: StaffChannel; recipient: string };

export type StaffNews = Pick<OutgoingMessage, 'body' | 'attachment' | 'source' | 'source_id'> & {
  subject: string;
  /** What e-mail addresses get in place of the plain subject and body. */
  email?: StaffEmail;
  /** Names this piece of news. It keeps it to one message when the settings have no time window. */
  scope: string;
  /** Without it, all of them. */
  channels?: readonly StaffChannel[];
};

export function recipientsOf(addresses: readonly string[], numbers: readonly string[]): Recipient[] {
  return [
    ...addresses.map((recipient): Recipient => ({ channel: 'email', recipient })),
    ...numbers.map((recipient): Recipient => ({ channel: 'whatsapp', recipient })),
  ];
}

export function staffRecipients({ db }: ServiceContext, channels?: readonly StaffChannel[]): Recipient[] {
  const { email, whatsapp } = getSettings(db).notifications;
  const recipients = recipientsOf(
    email.enabled ? email.recipients : [],
    whatsapp.enabled ? whatsapp.numbers : [],
  );
  return channels ? recipients.filter(({ channel }) => channels.includes(channel)) : recipients;
}

/** The same text reaches a recipient once in each time window. Returns how many messages are new. */
export function queueToRecipients(ctx: ServiceContext, news: StaffNews, at = new Date()): number {
  const { subject, body, email, attachment, source, source_id, channels } = news;
  const { dedupe_minutes } = getSettings(ctx.db).notifications;
  const window = dedupe_minutes > 0 ? `w${Math.floor(at.getTime() / (dedupe_minutes * 60_000))}` : news.scope;
  const fingerprint = hash('sha256', `${subject}\n${body}`).slice(0, 16);
  return queueToEach(ctx, staffRecipients(ctx, channels), ({ channel, recipient }) => ({
    subject,
    body,
    ...(channel === 'email' && email && { subject: email.subject, body: email.text, html: email.html }),
    attachment: channel === 'email' ? attachment : null,
    dedupe_key: `${channel}:${recipient}:${fingerprint}:${window}`,
    source,
    source_id,
  }));
}

/** The owner's summary after closing. Each recipient gets it once a day, however often it is queued. */
export function queueDailyDigest(
  ctx: ServiceContext,
  { day, ...digest }: { subject: string; body: string; day: string },
  channels?: readonly StaffChannel[],
): number {
  return queueToEach(ctx, staffRecipients(ctx, channels), ({ channel, recipient }) => ({
    subject: digest.subject,
    body: digest.body,
    dedupe_key: `digest:${day}:${channel}:${recipient}`,
    source: 'reminder.daily_digest',
    source_id: day,
  }));
}

/** Returns how many of the messages are new. */
export function queueToEach(
  ctx: ServiceContext,
  recipients: readonly Recipient[],
  messageFor: (to: Recipient) => Omit<OutgoingMessage, keyof Recipient>,
): number {
  return ctx.db.transaction(
    () => recipients.filter((to) => queueMessage(ctx, { ...to, ...messageFor(to) }) !== null).length,
  );
}
