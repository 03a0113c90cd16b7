import { daysBetween, localDate } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import { backgroundDevice } from '../../db/madeHere.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';
import { getSettings } from '../settings/settings.ts';
import type { MessageChannel } from './records.ts';

const OPTION = 'messages.automatic_senders';
/** A sender that has not looked for longer than this is replaced. */
const SILENT_DAYS = 3;

/** `since` is the last day of the sender before. */
type Senders = { [channel in MessageChannel]?: { device_id: string; day: string; since?: string } };

/** This computer goes on as the sender that it was under its `former` id. */
export function renameAutomaticSender(ctx: ServiceContext, former: string): void {
  const senders = getSetting<Senders>(ctx.db, OPTION, {});
  if (!Object.values(senders).some(({ device_id }) => device_id === former)) return;
  const renamed = Object.entries(senders).map(([channel, sender]) => [
    channel,
    sender.device_id === former ? { ...sender, device_id: ctx.deviceId } : sender,
  ]);
  setBusinessSetting(ctx, OPTION, Object.fromEntries(renamed));
}

/**
 * Automatic messages to customers must leave once for the whole business, but every computer has its own outbox.
 * So one computer is the sender of each channel. Every automatic scan passes the channels that this computer has a
 * transport for, and sends only on those that come back. Messages sent by hand don't ask.
 */
export function claimAutomaticChannels<Channel extends MessageChannel>(
  ctx: ServiceContext,
  available: readonly Channel[],
  at = new Date(),
): Channel[] {
  const { timezone } = getSettings(ctx.db);
  const here = backgroundDevice(ctx);
  const today = localDate(at, timezone);
  const heard = moduleEnabled(ctx.db, 'sync') && lastPull(ctx);
  const heardUntil = heard ? localDate(heard, timezone) : today;
  const senders: Senders = { ...getSetting<Senders>(ctx.db, OPTION, {}) };
  const ours = available.filter((channel) => {
    const sender = senders[channel];
    return !sender?.day || sender.device_id === here || daysBetween(sender.day, heardUntil) > SILENT_DAYS;
  });
  const toRenew = ours.filter((channel) => senders[channel]?.day !== today);
  if (toRenew.length > 0) {
    for (const channel of toRenew) {
      const { device_id = here, day, since } = senders[channel] ?? {};
      const former = device_id === here ? since : day;
      senders[channel] = { device_id: here, day: today, ...(former && { since: former }) };
    }
    setBusinessSetting(ctx, OPTION, senders);
  }
  return ours;
}

/** The computer that sends a channel's automatic messages, if it has been on since this day began. */
export function senderOn(ctx: ServiceContext, channel: MessageChannel, day: string): string | undefined {
  const sender = getSetting<Senders>(ctx.db, OPTION, {})[channel];
  return sender && sender.day >= day ? sender.device_id : undefined;
}

/** A computer that was offline for days can't tell whether the sender was silent. */
export function lastPull({ db }: ServiceContext): string | undefined {
  return db.prepare<{ value: string }>(`SELECT value FROM sync_state WHERE key = 'last_pull_at'`).get()
    ?.value;
}

/** Whether this computer has read what the others sent within a day. Nobody waits for them any longer. */
export function isInTouch(ctx: ServiceContext): boolean {
  return Date.parse(lastPull(ctx) ?? '') > Date.now() - 24 * 60 * 60_000;
}

/**
 * The last day on which another computer sent the automatic messages of these channels, where this one has taken over.
 * What was due by then has gone out. It is in the other computer's outbox, which doesn't sync.
 */
export function sentElsewhereUntil(ctx: ServiceContext, channels: readonly MessageChannel[]): string | null {
  const senders = getSetting<Senders>(ctx.db, OPTION, {});
  const here = backgroundDevice(ctx);
  const days = channels.flatMap((channel) => {
    const { device_id, since } = senders[channel] ?? {};
    return since && device_id === here ? since : [];
  });
  return days.sort().at(-1) ?? null;
}
