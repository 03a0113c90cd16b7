import { daysBetween, localDate } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';
import { getSettings } from '../settings/settings.ts';
import type { MessageChannel } from './records.ts';

const OPTION = 'messages.automatic_senders';
/** A sender that has not looked for longer than this is replaced. */
const SILENT_DAYS = 3;

type Senders = { [channel in MessageChannel]?: { device_id: string; day: string } };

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
  const today = localDate(at, getSettings(ctx.db).timezone);
  const senders: Senders = { ...getSetting<Senders>(ctx.db, OPTION, {}) };
  const ours = available.filter((channel) => {
    const sender = senders[channel];
    return !sender?.day || sender.device_id === ctx.deviceId || daysBetween(sender.day, today) > SILENT_DAYS;
  });
  const toRenew = ours.filter((channel) => senders[channel]?.day !== today);
  if (toRenew.length > 0) {
    for (const channel of toRenew) senders[channel] = { device_id: ctx.deviceId, day: today };
    setBusinessSetting(ctx, OPTION, senders);
  }
  return ours;
}
