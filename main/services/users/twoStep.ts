import { createHmac, randomBytes } from 'node:crypto';

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';
import { requireOwnSecret } from './ownSecret.ts';
import { requirePerson } from './person.ts';
import type { UserAnswers } from './records.ts';
import { mayMoreThan } from './rights.ts';
import { slowGuessing } from './throttle.ts';

/**
 * The six-digit codes of an authenticator app (RFC 6238) as the second step of signing in with a password. The
 * secret is stored unencrypted in the database: a backup has to work on another computer.
 */
const STEP_SECONDS = 30;
const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';
const SECRET_BYTES = 20;

type TotpRow = Tables['user_totp'];

export function twoStepStatus(ctx: ServiceContext): UserAnswers['twoStep.status'] {
  const { id } = requireUser(ctx);
  return { enabled: hasTwoStep(ctx.db, id), has_password: hasPassword(ctx.db, id) };
}

/** The codes go with the password, and end signing in by PIN: without one they would lock the person out. */
function hasPassword(db: NodeSqliteDriver, userId: number): boolean {
  return requirePerson(db, userId).password_hash !== null;
}

/** Starts the set-up, or starts it again with a new secret. It counts once a first code was right. */
export async function beginTwoStep(
  ctx: ServiceContext,
  password: string,
): Promise<{ secret: string; uri: string }> {
  const user = requireUser(ctx);
  if (hasTwoStep(ctx.db, user.id)) throw invalid(msg('errors.two_step.two_step_sign_already_turn_off'));
  if (!hasPassword(ctx.db, user.id)) throw invalid(msg('errors.two_step.password_first'));
  await requireOwnSecret(ctx, password, {
    passwordOnly: true,
    wrong: msg('errors.biometrics.password_not_right'),
  });
  const secret = base32(randomBytes(SECRET_BYTES));
  ctx.db
    .prepare(
      `INSERT OR REPLACE INTO user_totp (user_id, secret, enabled_at, last_step, created_at)
       VALUES (?, ?, NULL, 0, ?)`,
    )
    .run(user.id, secret, now());
  const issuer = (getSettings(ctx.db).business_name || 'Zorvaline').replaceAll(':', '').toWellFormed();
  const label = encodeURIComponent(`${issuer}:${user.username}`);
  const uri = `otpauth://totp/${label}?secret=${secret}&issuer=${encodeURIComponent(issuer)}&digits=6&period=${STEP_SECONDS}`;
  return { secret, uri };
}

export function confirmTwoStep(ctx: ServiceContext, { code }: { code: string }): { enabled: true } {
  const user = requireUser(ctx);
  const row = totpRow(ctx.db, user.id);
  if (!row) throw invalid(msg('errors.two_step.start_setup_first'));
  if (row.enabled_at) return { enabled: true };
  if (!hasPassword(ctx.db, user.id)) throw invalid(msg('errors.two_step.password_first'));
  if (!spend(ctx.db, row, code)) throw invalid(msg('errors.two_step.code_not_right_check_phones_clock'));
  ctx.db.transaction(() => {
    ctx.db.prepare('UPDATE user_totp SET enabled_at = ? WHERE user_id = ?').run(now(), user.id);
    audit(ctx, 'auth.two_step_on', 'user', user.id);
  });
  return { enabled: true };
}

export function turnOffTwoStep(ctx: ServiceContext, { code }: { code: string }): Promise<{ enabled: false }> {
  const { id } = requireUser(ctx);
  return slowGuessing(ctx.db, requirePerson(ctx.db, id), async () => {
    const row = totpRow(ctx.db, id);
    if (!row?.enabled_at) return { enabled: false };
    if (!spend(ctx.db, row, code)) {
      throw new AppError('invalid_code', msg('errors.two_step.code_not_right'), undefined, 401);
    }
    forget(ctx, id, 'auth.two_step_off');
    return { enabled: false };
  });
}

/**
 * For somebody who lost their phone. The codes had ended signing in by PIN, which is easily seen. So the PIN of somebody with more rights
 * goes with them, or whoever resets the codes could sign in with it. They still have their password.
 */
export function resetTwoStep(ctx: ServiceContext, { user_id }: { user_id: number }): void {
  const actor = requireUser(ctx);
  requirePerson(ctx.db, user_id);
  ctx.db.transaction(() => {
    if (hasTwoStep(ctx.db, user_id) && mayMoreThan(ctx.db, actor, user_id))
      updateRow(ctx, 'users', user_id, { pin_hash: null });
    forget(ctx, user_id, 'auth.two_step_reset');
  });
}

function forget(ctx: ServiceContext, userId: number, action: string): void {
  ctx.db.transaction(() => {
    ctx.db.prepare('DELETE FROM user_totp WHERE user_id = ?').run(userId);
    audit(ctx, action, 'user', userId);
  });
}

export function hasTwoStep(db: NodeSqliteDriver, userId: number): boolean {
  return Boolean(totpRow(db, userId)?.enabled_at);
}

/** Refuses a person whose codes are switched on and who sent none, a wrong one, or one that was used before. */
export function checkTwoStep(db: NodeSqliteDriver, userId: number, code: string | null | undefined): void {
  const row = totpRow(db, userId);
  if (!row?.enabled_at) return;
  if (!code) {
    throw new AppError(
      'code_required',
      msg('errors.two_step.enter_six_digit_code_from_your'),
      undefined,
      401,
    );
  }
  if (!spend(db, row, code)) {
    throw new AppError(
      'invalid_code',
      msg('errors.two_step.code_not_right_already_been_used'),
      undefined,
      401,
    );
  }
}

function totpRow(db: NodeSqliteDriver, userId: number): TotpRow | undefined {
  return db.prepare<TotpRow>('SELECT * FROM user_totp WHERE user_id = ?').get(userId);
}

/** A phone's clock may be a step fast or slow. No code of a step that was used, or of an earlier one, counts again. */
function spend(db: NodeSqliteDriver, row: TotpRow, typed: string): boolean {
  const code = typed.replace(/\s/g, '');
  if (!/^\d{6}$/.test(code)) return false;
  const current = currentStep();
  for (const step of [current - 1, current, current + 1]) {
    if (step <= row.last_step || codeAt(row.secret, step) !== code) continue;
    db.prepare('UPDATE user_totp SET last_step = ? WHERE user_id = ?').run(step, row.user_id);
    return true;
  }
  return false;
}

export function currentStep(): number {
  return Math.floor(Date.now() / 1000 / STEP_SECONDS);
}

export function codeAt(secret: string, step: number): string {
  const counter = Buffer.alloc(8);
  counter.writeBigUInt64BE(BigInt(step));
  const mac = createHmac('sha1', unbase32(secret)).update(counter).digest();
  const offset = mac.at(-1)! & 0x0f;
  const number = mac.readUInt32BE(offset) & 0x7fffffff;
  return String(number % 1_000_000).padStart(6, '0');
}

function base32(bytes: Uint8Array): string {
  let text = '';
  let waiting = 0;
  let bits = 0;
  for (const byte of bytes) {
    waiting = (waiting << 8) | byte;
    for (bits += 8; bits >= 5; ) {
      bits -= 5;
      text += ALPHABET[(waiting >> bits) & 31];
    }
    waiting &= (1 << bits) - 1;
  }
  return bits > 0 ? text + ALPHABET[(waiting << (5 - bits)) & 31] : text;
}

/** Forgives small letters and blanks: people copy the secret by hand. */
function unbase32(text: string): Buffer {
  const bytes: number[] = [];
  let waiting = 0;
  let bits = 0;
  for (const letter of text.toUpperCase()) {
    const value = ALPHABET.indexOf(letter);
    if (value < 0) continue;
    waiting = (waiting << 5) | value;
    bits += 5;
    if (bits < 8) continue;
    bits -= 8;
    bytes.push(waiting >> bits);
    waiting &= (1 << bits) - 1;
  }
  return Buffer.from(bytes);
}
