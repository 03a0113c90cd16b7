import { setImmediate } from 'node:timers/promises';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';

import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { platform } from '../../platform/platform.ts';
import { notify } from '../notifications/notifications.ts';
import { isEventKind } from './eventKinds.ts';
import { saveCursors, scanEvents } from './eventScan.ts';
import type { BusinessEvent, LeftNews, StaffChannel, StaffEmail } from './records.ts';
import { queueToRecipients } from './staffMessages.ts';
import { staffSender } from './staffSender.ts';

/** So many notices and messages share a transaction; then the till gets its turn. */
const STEPS_PER_SLICE = 20;

/** Tells staff of the new events: in the program, by push, and by e-mail and WhatsApp. Returns how many there were. */
export async function collectEvents(app: AppContext, at: Date): Promise<number> {
  const ctx = app.serviceContext();
  const sender = staffSender(app, at);
  const { helped, waiting } = sender;
  const { events, cursors } = scanEvents(ctx, app.settings().notifications.events, { at, helped });
  const toWrite = [...waiting, ...events]
    .map((event) => ({ event, channels: sender.channelsFor(event) }))
    .filter(({ channels }) => channels.length > 0);
  const emails = await layOutEmails(
    ctx,
    toWrite.filter(({ channels }) => channels.includes('email')).map(({ event }) => event),
  );
  const steps = [
    ...events.map((event) => () => announce(app, event)),
    ...toWrite.map(
      ({ event, channels }) =>
        () =>
          writeOf(app, event, channels, emails.get(event.dedupe_key)),
    ),
  ];
  for (let start = 0; start < steps.length; start += STEPS_PER_SLICE) {
    ctx.db.transaction(() => {
      for (const step of steps.slice(start, start + STEPS_PER_SLICE)) step();
    });
    await setImmediate();
  }
  ctx.db.transaction(() => {
    saveCursors(ctx, cursors);
    sender.save();
  });
  return events.length;
}

function announce(app: AppContext, found: BusinessEvent): void {
  const ctx = app.serviceContext();
  const { event: kind, title, body, level, entity, entity_id, dedupe_key } = found;
  if (found.record) notify(ctx, { kind, title, body, level, entity, entity_id, dedupe_key });
  ctx.db.afterCommit(() => app.broadcast('event.notification', { kind, title, body, level }));
}

function writeOf(
  app: AppContext,
  { event, title, body, entity_id, dedupe_key, moment }: LeftNews,
  channels: readonly StaffChannel[],
  email: StaffEmail | undefined,
): void {
  const words = app.documentTranslator();
  const message = { subject: sayAgain(words, title), body: sayAgain(words, body), email, channels };
  // By the time of the event: a restored copy of the database finds it again, and it was sent already.
  const news = { ...message, source: event, source_id: entity_id, scope: dedupe_key };
  queueToRecipients(app.serviceContext(), news, new Date(moment));
}

/** In a worker, because the e-mail about low stock adds up the stock of every product. */
async function layOutEmails(ctx: ServiceContext, news: LeftNews[]): Promise<Map<string, StaffEmail>> {
  const events = news.filter((one): one is BusinessEvent => isEventKind(one.event));
  if (events.length === 0) return new Map();
  try {
    return new Map(await longRead(ctx, 'notifications.eventEmails', events));
  } catch (error) {
    platform().log.warn('An alert email could not be laid out; it goes as text', error);
    return new Map();
  }
}
