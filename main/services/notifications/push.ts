import { randomBytes } from 'node:crypto';

import { localTime } from '../../../shared/days.ts';
import { kept } from '../../../shared/i18n/kept.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { type NotificationPriority, notificationAudience } from '../../../shared/notifications/audiences.ts';
import { outsideQuietHours } from '../../../shared/notifications/quietHours.ts';
import { hasAnyPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ServiceContext } from '../../context.ts';
import { platform } from '../../platform/platform.ts';
import { translatorFor } from '../i18n/translatorFor.ts';
import { queueMessage } from '../messages/outbox.ts';
import { getSettings } from '../settings/settings.ts';
import { shorten, withoutPeople } from './lockScreen.ts';
import { preferencesOf } from './pushPreferences.ts';
import type { PushPayload, PushSignal } from './records.ts';

const TITLE_MAX = 80;
const BODY_MAX = 160;

export type PushRequest = {
  /** Decides the audience, and with it the category and the default priority and route. */
  kind: string;
  title: string;
  body?: string | null;
  /** Who gets it instead of the kind's audience. */
  user_ids?: readonly number[];
  route?: string | null;
  priority?: NotificationPriority;
  /** The push's tag. A device gets one push per tag. */
  dedupe?: string;
  /** The acting person is left out unless this is false. */
  exclude_actor?: boolean;
};

export type PushOutcome = { users: number[]; queued: number };

/** Pushes to people's phones, browsers and this desktop. It never throws: a push must not cost its cause. */
export function pushFor(ctx: ServiceContext, request: PushRequest): PushOutcome {
  try {
    return ctx.db.transaction(() => fanOut(ctx, request));
  } catch (error) {
    platform().log.warn(`A push of kind ${request.kind} could not be queued`, error);
    return { users: [], queued: 0 };
  }
}

function fanOut(ctx: ServiceContext, request: PushRequest): PushOutcome {
  const { kind } = request;
  const { category, ...defaults } = notificationAudience(kind);
  const priority = request.priority ?? defaults.priority;
  const time = localTime(Date.now(), getSettings(ctx.db).timezone);
  const users = recipientsOf(ctx, request).filter((id) => {
    const { muted, quiet_start: start, quiet_end: end } = preferencesOf(ctx, id);
    return (
      (kind === 'push.test' || !muted.includes(category)) && outsideQuietHours(priority, { start, end }, time)
    );
  });
  if (users.length === 0) return { users, queued: 0 };

  const title = withoutPeople(ctx, request.title);
  const body = withoutPeople(ctx, request.body ?? '');
  const payloadIn = (say: (text: string) => string): PushPayload => ({
    kind,
    title: shorten(say(title), TITLE_MAX) || 'Zorvaline',
    body: shorten(say(body), BODY_MAX),
    category,
    priority,
    route: request.route ?? defaults.route ?? null,
    tag: request.dedupe ?? null,
  });
  // Every window of every linked till hears this, and says it in its own language.
  const signal = { ...payloadIn((text) => text), user_ids: users };
  ctx.db.afterCommit(() => listener?.(signal));
  return { users, queued: queueForDevices(ctx, users, signal, payloadIn) };
}

function queueForDevices(
  ctx: ServiceContext,
  users: readonly number[],
  { kind, tag }: PushPayload,
  payloadIn: (say: (text: string) => string) => PushPayload,
): number {
  const devices = ctx.db
    .prepare<{ id: number; language: string | null }>(
      `SELECT d.id, u.language FROM push_devices d JOIN users u ON u.id = d.user_id
       WHERE d.user_id IN (SELECT value FROM json_each(?)) AND d.is_enabled = 1 ORDER BY d.id`,
    )
    .all(JSON.stringify(users));
  const base = tag ?? `${kind}:${Date.now().toString(36)}${randomBytes(4).toString('hex')}`;
  const usualLanguage = getSettings(ctx.db).language || 'en';
  const payloads = new Map<string, PushPayload>();
  let queued = 0;
  for (const device of devices) {
    const translator = translatorFor(ctx.db, device.language || usualLanguage);
    const payload = kept(payloads, translator.lang, () => payloadIn((text) => sayAgain(translator, text)));
    const id = queueMessage(ctx, {
      channel: 'push',
      recipient: String(device.id),
      subject: payload.title,
      body: JSON.stringify(payload),
      dedupe_key: `push:${base}:${device.id}`,
      source: 'push',
      source_id: kind,
    });
    if (id !== null) queued += 1;
  }
  return queued;
}

/** The ids of the active people whom a push is for, before their own preferences. */
export function recipientsOf(
  ctx: ServiceContext,
  { kind, user_ids, exclude_actor = true }: Pick<PushRequest, 'kind' | 'user_ids' | 'exclude_actor'>,
): number[] {
  const { permissions } = notificationAudience(kind);
  return people(ctx)
    .filter((person) =>
      user_ids
        ? user_ids.includes(person.id)
        : permissions.length > 0 && hasAnyPermission(person.permissions, permissions, person.isSuper),
    )
    .map((person) => person.id)
    .filter((id) => !exclude_actor || id !== ctx.user?.id);
}

type Person = { id: number; permissions: ReadonlySet<string>; isSuper: boolean };

/** Every active person with the permissions of all their roles. */
export function people({ db }: ServiceContext): readonly Person[] {
  return db.remember(people, () =>
    db
      .prepare<{ id: number; codes: string | null; is_super: number | null }>(
        `SELECT u.id, GROUP_CONCAT(rp.permission_code, ' ') AS codes,
           MAX(r.code = 'super_admin' OR rp.permission_code IS '*') AS is_super
         FROM users u
         LEFT JOIN user_roles ur ON ur.user_id = u.id
         LEFT JOIN roles r ON r.id = ur.role_id
         LEFT JOIN role_permissions rp ON rp.role_id = r.id
         WHERE u.is_active = 1 AND u.deleted_at IS NULL GROUP BY u.id ORDER BY u.id`,
      )
      .all()
      .map(({ id, codes, is_super }) => ({
        id,
        permissions: new Set(codes?.split(' ')),
        isSuper: is_super === 1,
      })),
  );
}

let listener: ((signal: PushSignal) => void) | undefined;

/** Sets, or clears, the one listener that hears of every push once its transaction has committed. */
export function onSignal(next?: (signal: PushSignal) => void): void {
  listener = next;
}
