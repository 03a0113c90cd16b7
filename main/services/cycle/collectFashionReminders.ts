import type { AppContext } from '../../host/context.ts';
import { scan } from '../atelier/reminders/scan.ts';
import { queueDailyDigest } from './staffMessages.ts';
import { claimDigest } from './staffSender.ts';

/** Queues the atelier's timed reminders and, after closing, the owner's digest. Returns how many messages are new. */
export function collectFashionReminders(app: AppContext, at: Date): number {
  const ctx = app.serviceContext();
  const { client, staff, digest } = scan(ctx, at.toISOString());
  if (!digest) return client + staff;
  const sent = ctx.db.transaction(() => queueDailyDigest(ctx, digest, claimDigest(app, digest.day, at)));
  return client + staff + sent;
}
