import { msg } from '../../shared/i18n/descriptor.ts';
import { SEES_COST } from '../../shared/permissions/seesCost.ts';
import { AppError } from '../errors.ts';
import { may } from '../may.ts';
import { platform } from '../platform/platform.ts';
import { touchSeen } from '../services/users/lastSeen.ts';
import { takePushes } from '../services/waiters/pushes.ts';
import { checkAccess } from './access.ts';
import { announcesChange } from './announcements.ts';
import { type ClientError, toClientError } from './clientError.ts';
import { withoutCosts } from './costsOfGoods.ts';
import { once, splitRequest } from './once.ts';
import { type HandlerContext, type Registration, registrationOf } from './registry.ts';
import { asRequest } from './request.ts';
import { schemaFor } from './schemas/index.ts';

/**
 * `wrote` marks a write that no "event.dataChanged" announces: the window that asked reloads its own live queries.
 * A refusal can write too, as when it sends a document for approval.
 */
export type ReplyEnvelope =
  { ok: true; data: unknown; wrote?: true } | { ok: false; error: ClientError; wrote?: true };

const SLOW_CALL = 500;

/**
 * The entry point of every request, from this till's windows, linked tills and the assistant. It checks access,
 * validates the input, runs the handler, leaves out what the person may not know and broadcasts the change. It never throws. `storeId` runs in the same
 * transaction as the handler's first write.
 */
export async function dispatch(
  ctx: HandlerContext,
  channel: string,
  payload: unknown,
  storeId?: () => void,
): Promise<ReplyEnvelope> {
  const began = performance.now();
  let writesBefore: number | undefined;
  const hasWritten = () => writesBefore !== undefined && ctx.db.writeCount() !== writesBefore;
  try {
    const registration = requireRegistration(channel);
    const { refusal } = ctx.restores;
    if (refusal) throw new AppError('unavailable', refusal, undefined, 503);
    if (ctx.session) touchSeen(ctx, ctx.session.id);
    writesBefore = ctx.db.writeCount();
    const run = async () => runHandler(ctx, registration, payload);
    const answer = await asRequest(() => (storeId ? ctx.db.storeWithFirstWrite(storeId, run) : run()));
    const data = may({ user: ctx.session }, ...SEES_COST) ? answer : withoutCosts(answer);
    const announced = announcesChange(channel, payload);
    const wrote = !announced && hasWritten();
    broadcastSafely(channel, () => sendPushes(ctx));
    if (announced) broadcastSafely(channel, () => ctx.broadcast('event.dataChanged', { channel }));
    if (announced && !channel.startsWith('woo.')) ctx.woo.nudge();
    const took = Math.round(performance.now() - began);
    if (took > SLOW_CALL) platform().log.warn(`${channel} took ${took}ms`);
    return { ok: true, data: data ?? null, ...(wrote && { wrote }) };
  } catch (failure) {
    broadcastSafely(channel, () => sendPushes(ctx));
    const error = toClientError(failure, channel);
    // The window shows the new figures at once, rather than when others' bookings are next announced.
    return { ok: false, error, ...((hasWritten() || error.code === 'overtaken') && { wrote: true }) };
  }
}

function requireRegistration(channel: string): Registration {
  const registration = registrationOf(channel);
  if (!registration) {
    throw new AppError('unknown_channel', msg('errors.ipc.action_not_available_version'), { channel }, 404);
  }
  return registration;
}

function runHandler(
  ctx: HandlerContext,
  { channel, meta, handler, guards }: Registration,
  payload: unknown,
): unknown {
  checkAccess(ctx, meta);

  const { key, bookedSoFar, rest } = splitRequest(payload);
  let data: unknown = schemaFor(channel).parse(rest ?? {}, { reportInput: true });
  for (const guard of guards) data = guard(ctx, data) ?? data;
  const run = () => {
    if (bookedSoFar !== undefined && meta.booked) {
      const booked = meta.booked(ctx.serviceContext(), data as never);
      if (JSON.stringify(booked) !== JSON.stringify(bookedSoFar)) throw overtaken();
    }
    return handler(ctx, data);
  };
  return meta.once && key ? once(ctx, channel, key, rest, run) : run();
}

/** Others' bookings are announced a moment later, and two people may pay the same bill within that moment. */
function overtaken(): AppError {
  return new AppError('overtaken', msg('common.form.overtaken'), undefined, 409);
}

/** The request is already finished, so a failed broadcast must not change its answer. */
function broadcastSafely(channel: string, send: () => void): void {
  try {
    send();
  } catch (error) {
    platform().log.warn(`After ${channel}, the windows could not be told`, error);
  }
}

function sendPushes(ctx: HandlerContext): void {
  for (const push of takePushes()) ctx.broadcast('event.waiter', push);
}
