/**
 * Every computer finds the same news for staff, and none sees what another has sent. So the computer on which something
 * happened writes of it, as soon as it can. Where that has no transport, the automatic sender of the channel does. What
 * the others can't find, such as low stock, is left to them in the shared settings.
 */

import type { ServiceContext } from '../../context.ts';
import { localId, uuidOf } from '../../db/links.ts';
import { backgroundDevice } from '../../db/madeHere.ts';
import { now } from '../../db/time.ts';
import type { AppContext } from '../../host/context.ts';
import { parseJson } from '../../json.ts';
import { claimAutomaticChannels, lastPull, senderOn } from '../messages/automaticSender.ts';
import { canLeave } from '../messages/reminderChannels.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';
import { OWN_NEWS_FOR_MS } from './eventScan.ts';
import type { LeftNews, StaffChannel } from './records.ts';
import { staffRecipients } from './staffMessages.ts';

const CHANNELS: readonly StaffChannel[] = ['email', 'whatsapp'];

const COMPUTERS = 'messages.computers';
type Computers = {
  [deviceId: string]: {
    /** What it can send on, as it says itself. */
    channels: readonly StaffChannel[];
    /** Up to which moment another computer has written of what happened on it, and of what it left to the others. */
    told?: Told;
    left?: readonly LeftNews[];
  };
};
type Told = { [mark in StaffChannel | `${StaffChannel}_left`]?: string };

const DIGESTS = 'messages.daily_digests';
/** How long a computer leaves the evening's digest to each one before it. */
const TURN_MS = 5 * 60_000;

/** Under its former id it would stay one that others leave their news to. */
export function renameStaffSender(ctx: ServiceContext, former: string): void {
  const { [former]: own, ...others } = getSetting<Computers>(ctx.db, COMPUTERS, {});
  if (own) setBusinessSetting(ctx, COMPUTERS, { ...others, [ctx.deviceId]: own });
}

/** The channels that staff are written to on: all of them, those that this computer has, and those that it is the sender of. */
function channelsNow(app: AppContext, at: Date) {
  const ctx = app.serviceContext();
  const available = CHANNELS.filter((channel) => canLeave(app, channel));
  const computers = getSetting<Computers>(ctx.db, COMPUTERS, {});
  const known = computers[ctx.deviceId]?.channels;
  if (JSON.stringify(known) !== JSON.stringify(available)) {
    computers[ctx.deviceId] = { ...computers[ctx.deviceId], channels: available };
    setBusinessSetting(ctx, COMPUTERS, computers);
  }
  const used = [...new Set(staffRecipients(ctx).map(({ channel }) => channel))];
  const own = available.filter((channel) => used.includes(channel));
  return { ctx, computers, used, own, automatic: claimAutomaticChannels(ctx, own, at) };
}

/** The other computers that can send on a channel. */
function othersWith(ctx: ServiceContext, computers: Computers, channel: StaffChannel): string[] {
  if (!moduleEnabled(ctx.db, 'sync')) return [];
  return Object.keys(computers).filter(
    (id) => id !== ctx.deviceId && computers[id]!.channels.includes(channel),
  );
}

/** Whether this computer can't send on a channel and another can. */
export function onlyOthersSend(
  ctx: ServiceContext,
  channel: StaffChannel,
  computers = getSetting<Computers>(ctx.db, COMPUTERS, {}),
): boolean {
  const own = computers[backgroundDevice(ctx)];
  return own?.channels.includes(channel) === false && othersWith(ctx, computers, channel).length > 0;
}

/** Lets another computer write of what it can't find by itself. */
export function leaveToOthers(
  ctx: ServiceContext,
  news: readonly Omit<LeftNews, 'moment' | 'made_on'>[],
): void {
  const computers = getSetting<Computers>(ctx.db, COMPUTERS, {});
  const here = backgroundDevice(ctx);
  const own = computers[here]!;
  const { left: earlier = [], told = {} } = own;
  // Each time later than the one before, since others note up to which of them they have written.
  const times = [...earlier.map((one) => one.moment), ...Object.values(told)].map(Date.parse);
  const moment = new Date(Math.max(Date.now(), ...times.map((time) => time + 1))).toISOString();
  const waits = (one: LeftNews) =>
    one.left_on?.some((channel) => !((told[`${channel}_left`] ?? '') >= one.moment));
  const left = [
    ...earlier.filter((one) => isNews(one, moment) && waits(one)),
    ...news.map((one) => ({
      ...one,
      moment,
      made_on: here,
      entity_id: (one.entity === 'product' && uuidOf(ctx.db, 'products', Number(one.entity_id))) || '',
      dedupe_key: `${here}:${one.dedupe_key}`,
    })),
  ];
  setBusinessSetting(ctx, COMPUTERS, { ...computers, [here]: { ...own, left } });
}

function leftByOthers({ db, deviceId }: ServiceContext, computers: Computers, at: Date): LeftNews[] {
  return Object.entries(computers)
    .filter(([id]) => id !== deviceId)
    .flatMap(([, { left = [] }]) => left)
    .filter((one) => isNews(one, at.toISOString()))
    .map((one) => {
      const id = one.entity_id && localId(db, { target: 'products', uuid: one.entity_id });
      return { ...one, entity_id: String(id || '') };
    });
}

const isNews = ({ moment }: LeftNews, at: string) => Date.parse(at) - Date.parse(moment) < OWN_NEWS_FOR_MS;

export type StaffSender = {
  /** The computers that can't send on every channel. */
  helped: readonly string[];
  /** What other computers left to the automatic sender, and nobody had written of when this one looked last. */
  waiting: readonly LeftNews[];
  /** The channels on which this computer writes of an event. */
  channelsFor(event: LeftNews): StaffChannel[];
  /** Call it once the messages are queued. */
  save(): void;
};

export function staffSender(app: AppContext, at: Date): StaffSender {
  const { ctx, computers, used, own, automatic } = channelsNow(app, at);
  const before = readState<LeftNews[]>(ctx, WAITING) ?? [];
  const waiting = new Set<LeftNews>();
  const toLeave = new Map<LeftNews, StaffChannel[]>();
  /** By the computer where it happened. */
  const told = new Map<string, Told>();

  function isOurs(event: LeftNews, channel: StaffChannel): boolean {
    const { made_on, moment, left_on } = event;
    if (!made_on) {
      if (!onlyOthersSend(ctx, channel, computers)) return true;
      if (event.stays_here) toLeave.set(event, [...(toLeave.get(event) ?? []), channel]);
      return false;
    }
    const maker = computers[made_on];
    const mark = left_on ? (`${channel}_left` as const) : channel;
    const isLeft = left_on ? left_on.includes(channel) : maker?.channels.includes(channel) === false;
    if (!isLeft || (maker?.told?.[mark] ?? '') >= moment || !own.includes(channel)) return false;
    if (!automatic.includes(channel)) {
      if (!left_on) waiting.add(event);
      return false;
    }
    const until = told.get(made_on) ?? {};
    if (!(until[mark]! > moment)) told.set(made_on, { ...until, [mark]: moment });
    return true;
  }

  return {
    helped: Object.keys(computers).filter((id) => used.some((c) => !computers[id]!.channels.includes(c))),
    waiting: [...before, ...leftByOthers(ctx, computers, at)],
    channelsFor: (event) => used.filter((channel) => isOurs(event, channel)),
    save() {
      // Others may have changed it since.
      const latest = getSetting<Computers>(ctx.db, COMPUTERS, {});
      for (const [id, until] of told)
        latest[id] = { ...latest[id]!, told: { ...latest[id]?.told, ...until } };
      if (told.size > 0) setBusinessSetting(ctx, COMPUTERS, latest);
      if (toLeave.size > 0)
        leaveToOthers(
          ctx,
          [...toLeave].map(([event, left_on]) => ({ ...event, left_on })),
        );
      if (before.length > 0 || waiting.size > 0) saveState(ctx, WAITING, [...waiting]);
    },
  };
}

/**
 * The channels on which this computer sends a day's digest, which are then marked for all. Any may be off in the evening,
 * so they take turns, the automatic sender first. Nobody sends before it would have heard of the one before it.
 */
export function claimDigest(app: AppContext, day: string, at: Date): StaffChannel[] {
  const { ctx, computers, used, own } = channelsNow(app, at);
  const sent = getSetting<{ [channel in StaffChannel]?: string }>(ctx.db, DIGESTS, {});
  const heard = Date.parse(lastPull(ctx) ?? '');
  const channels = used.filter((channel) => {
    const others = othersWith(ctx, computers, channel);
    if (sent[channel]! >= day) return false;
    if (others.length === 0) return true;
    const first = senderOn(ctx, channel, day);
    const turn = first === ctx.deviceId ? 0 : others.filter((id) => id === first || id < ctx.deviceId).length;
    return own.includes(channel) && heard >= dueSince(ctx, day, at) + turn * TURN_MS;
  });
  const marked = Object.fromEntries(
    channels.filter((channel) => own.includes(channel)).map((channel) => [channel, day]),
  );
  if (Object.keys(marked).length > 0) setBusinessSetting(ctx, DIGESTS, { ...sent, ...marked });
  return channels;
}

/** When this computer first found the day's digest due. */
function dueSince(ctx: ServiceContext, day: string, at: Date): number {
  const noted = readState<{ day: string; at: number }>(ctx, 'digest_due');
  if (noted?.day === day) return noted.at;
  saveState(ctx, 'digest_due', { day, at: at.getTime() });
  return at.getTime();
}

const WAITING = 'staff_news_waiting';

function readState<T>({ db }: ServiceContext, key: string): T | undefined {
  const row = db.prepare<{ value: string }>('SELECT value FROM notification_state WHERE key = ?').get(key);
  return parseJson(row?.value) as T | undefined;
}

function saveState({ db }: ServiceContext, key: string, value: unknown): void {
  db.prepare('INSERT OR REPLACE INTO notification_state (key, value, updated_at) VALUES (?, ?, ?)').run(
    key,
    JSON.stringify(value),
    now(),
  );
}
