import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { SessionUser } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { AppError } from '../../../errors.ts';
import type { AppContext } from '../../../host/context.ts';
import type { dispatch, ReplyEnvelope } from '../../../ipc/dispatch.ts';
import { type PlatformAdapter, runWithPlatform } from '../../../platform/platform.ts';
import { buildSessionUser } from '../../users/sessionUser.ts';
import { LanError, type LanInvokeRequest, refusal, runsLocally, SESSION_CHANNELS } from '../protocol.ts';
import type { Device } from './devices.ts';
import { issueToken, SESSION_HOURS, type TokenClaims, verifyToken } from './tokens.ts';

const WRONG_SECRETS_BEFORE_LOCK = 8;
const LOCK_MS = 5 * 60_000;

export type Caller = { device: Device; ip: string | null; platform: PlatformAdapter };

/** `token` replaces the one that the till holds; null signs it out. A repeated request gets its first answer. */
export type Outcome = { result: ReplyEnvelope; token?: string | null; repeated?: true };

/** Runs the requests of linked tills, each as its own person and with its own till's dialogs and printers. */
export class TillRequests {
  #app: AppContext;
  #dispatch: typeof dispatch;
  #secret: Buffer;
  /** Wrong passwords, PINs and codes, by the till's reference. */
  #failures = new Map<number, { count: number; until: number }>();
  /** The references of the tills that have asked since this main till started. */
  #heardFrom = new Set<number>();

  constructor(app: AppContext, dispatcher: typeof dispatch, secret: Buffer) {
    this.#app = app;
    this.#dispatch = dispatcher;
    this.#secret = secret;
  }

  async run(
    { device, ip, platform }: Caller,
    { channel, payload, token }: LanInvokeRequest,
    storeId?: () => void,
  ): Promise<Outcome> {
    // These would act on the main till's own windows, updates and link.
    if (runsLocally(channel)) {
      return { result: refusal(new AppError('unknown_channel', msg('errors.ipc.action_not_available'))) };
    }
    const signsIn = SESSION_CHANNELS.has(channel);
    const checksSecret = signsIn || channel === 'auth.authorize';
    const minutes = Math.ceil(((this.#failures.get(device.id)?.until ?? 0) - Date.now()) / 60_000);
    if (checksSecret && minutes > 0) {
      return {
        result: refusal(new LanError('too_many_attempts', msg('errors.lan.too_many_attempts', { minutes }))),
      };
    }

    const app = this.#app;
    const claims = verifyToken(this.#secret, token, device.id);
    const before = claims && this.#sessionOf(claims);
    const { result, after, practises } = await runWithPlatform(platform, () =>
      app.withRequest(async () => {
        app.setSession(before);
        app.setOrigin({ device: device.name, ip });
        // A restart forgets who practises, but this till has gone on, and their next sale would count.
        if (before && claims.p && !this.#heardFrom.has(device.id)) app.setTraining(before.id, true);
        this.#heardFrom.add(device.id);
        // Signing in again does no harm, and must work at once after a restart.
        const result = await this.#dispatch(app, channel, payload, signsIn ? undefined : storeId);
        return { result, after: app.session, practises: app.training };
      }),
    );
    if (checksSecret) this.#countAttempt(device.id, result);

    const changesToken = signsIn || channel === 'session.training';
    if (changesToken && result.ok && after)
      return { result, token: this.#tokenFor(after, practises, device) };
    return channel === 'auth.logout' || (token && !after) ? { result, token: null } : { result };
  }

  /** Built anew for every request, so that changed rights hold at once on every till. */
  #sessionOf({ u, b, o }: TokenClaims): SessionUser | null {
    const { db } = this.#app;
    return findRow({ db }, 'users', u)?.is_active === 1 ? buildSessionUser(db, u, b, o) : null;
  }

  #tokenFor({ id, branch_id, outlet_id }: SessionUser, p: boolean, device: Device): string {
    const exp = Date.now() + SESSION_HOURS * 3_600_000;
    return issueToken(this.#secret, { u: id, b: branch_id, o: outlet_id ?? null, p, d: device.id, exp });
  }

  #countAttempt(ref: number, result: ReplyEnvelope): void {
    if (result.ok) {
      this.#failures.delete(ref);
    } else if (result.error.code === 'invalid_credentials' || result.error.code === 'invalid_code') {
      const failures = this.#failures.get(ref) ?? { count: 0, until: 0 };
      const locks = ++failures.count >= WRONG_SECRETS_BEFORE_LOCK;
      this.#failures.set(ref, locks ? { count: 0, until: Date.now() + LOCK_MS } : failures);
    }
  }
}
