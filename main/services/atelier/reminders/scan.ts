/*
 * Runs one pass over the timed reminders and returns how many client and staff messages it queued,
 * along with the digest. Templates are seeded first, because the steps find nothing to send
 * without an enabled one. The registered checks run next, then each reminder step receives the
 * same Scan and returns its own count. All steps share one moment, day and list of channels, so
 * they agree on what is due.
 */
import type { ServiceContext } from '../../../context.ts';
import { now } from '../../../db/time.ts';
import { platform } from '../../../platform/platform.ts';
import { remindersWait } from '../../customers/changedSinceBackup.ts';
import { sentElsewhereUntil } from '../../messages/automaticSender.ts';
import { dayOf, endOf } from '../../settings/clock.ts';
import { enabledModules } from '../../settings/modules.ts';
import {
  balancesDue,
  eventCountdowns,
  fittings,
  greetings,
  oldMeasurements,
  uncollectedOrders,
} from './clientReminders.ts';
import { type DueDigest, digestDue } from './digest.ts';
import { automaticChannels } from './send.ts';
import type { Scan } from './sendDue.ts';
import { lowMaterials, ordersAtRisk, ordersDueToday, servicesDue } from './staffReminders.ts';
import { seedReminderTemplates } from './templates.ts';

type Scanner = (ctx: ServiceContext, at: string) => unknown;

const scanners = new Set<Scanner>();

/** Adds another domain's check to every scan. A scanner that throws is logged, and the scan goes on. */
export function onScan(scanner: Scanner): void {
  scanners.add(scanner);
}

/** Queues the timed reminders that have fallen due, and returns how many messages are new. */
export function scan(
  ctx: ServiceContext,
  at = now(),
): { client: number; staff: number; digest: DueDigest | null } {
  const { atelier, production } = enabledModules(ctx.db);
  if (!atelier && !production) return { client: 0, staff: 0, digest: null };
  seedReminderTemplates(ctx);
  // What these queue is not part of the returned counts, since their results are ignored.
  for (const scanner of scanners) {
    try {
      scanner(ctx, at);
    } catch (error) {
      platform().log.error('A check of the reminder scan failed', error);
    }
  }

  const channels = automaticChannels(ctx, at);
  const scanOf = (moment: string): Scan => ({
    ctx,
    at: moment,
    seconds: Date.parse(moment) / 1000,
    today: dayOf(ctx, moment),
    channels,
  });
  const lastDay = sentElsewhereUntil(ctx, channels);
  // The elsewhere scan repeats the due queries for the end of that last day, and remindDueClients
  // leaves out the scopes they find.
  const current = { ...scanOf(at), elsewhere: lastDay ? scanOf(endOf(ctx, lastDay)) : null };
  const run = (steps: readonly ((scan: Scan) => number)[]) =>
    steps.reduce((sent, step) => sent + step(current), 0);
  // While remindersWait holds, only these two stay out; fittings, countdowns and greetings still
  // go.
  const ofWaitingOrders = remindersWait(ctx, current.today) ? [] : [balancesDue, uncollectedOrders];
  const forOrders = atelier ? [fittings, ...ofWaitingOrders, eventCountdowns, oldMeasurements] : [];
  const forWorkshop = atelier ? [ordersAtRisk, ordersDueToday] : [];
  return {
    client: run([...forOrders, greetings]),
    staff: run([...forWorkshop, lowMaterials, servicesDue]),
    digest: digestDue(ctx, at),
  };
}
