import { setImmediate } from 'node:timers/promises';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';

import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { platform } from '../../platform/platform.ts';
import { notify } from '../notifications/notifications.ts';
import { saveCursors, scanEvents } from './eventScan.ts';
import type { BusinessEvent, StaffEmail } from './records.ts';
import { queueToRecipients, staffRecipients } from './staffMessages.ts';

/** So many events share a transaction; then the till gets its turn. */
const EVENTS_PER_SLICE = 10;

/** Tells staff of the new events: in the program, by push, and by e-mail and WhatsApp. Returns how many there were. */
export async function collectEvents(app: AppContext, at: Date): Promise<number> {
  const ctx = app.serviceContext();
  const { events, cursors } = scanEvents(ctx, app.settings().notifications.events, { at });
  const emails = await layOutEmails(ctx, events);
  for (let start = 0; start < events.length; start += EVENTS_PER_SLICE) {
    ctx.db.transaction(() => {
      for (const event of events.slice(start, start + EVENTS_PER_SLICE)) {
        announce(app, event, emails.get(event.dedupe_key), at);
      }
    });
    await setImmediate();
  }
  saveCursors(ctx, cursors);
  return events.length;
}

function announce(app: AppContext, found: BusinessEvent, email: StaffEmail | undefined, at: Date): void {
  const ctx = app.serviceContext();
  const { event: kind, title, body, level, entity, entity_id, dedupe_key } = found;
  if (found.record) notify(ctx, { kind, title, body, level, entity, entity_id, dedupe_key });
  ctx.db.afterCommit(() => app.broadcast('event.notification', { kind, title, body, level }));
  const words = app.documentTranslator();
  const message = { subject: sayAgain(words, title), body: sayAgain(words, body), email };
  queueToRecipients(ctx, { ...message, source: kind, source_id: entity_id, scope: dedupe_key }, at);
}

/** In a worker, because the e-mail about low stock adds up the stock of every product. */
async function layOutEmails(ctx: ServiceContext, events: BusinessEvent[]): Promise<Map<string, StaffEmail>> {
  if (events.length === 0 || !staffRecipients(ctx).some(({ channel }) => channel === 'email'))
    return new Map();
  try {
    return new Map(await longRead(ctx, 'notifications.eventEmails', events));
  } catch (error) {
    platform().log.warn('An alert email could not be laid out; it goes as text', error);
    return new Map();
  }
}
