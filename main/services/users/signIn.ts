/*
 * Checks a password or a PIN and turns it into a session user, or writes the refusal down and
 * throws. Both ways look up the people who may be meant, try the secret on each, ask whether the
 * one found is still active, deal with two-step sign-in and end in noteSignIn. The checking runs
 * inside slowGuessing, which is given the person aimed at. Nothing here sets the session: the
 * caller gets the user back. signInHistory later reads the entries written along the way.
 */
import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { noteSignIn } from './noteSignIn.ts';
import { findPerson, type Person } from './person.ts';
import type { SignInEntry, SignInMethod } from './records.ts';
import { verifySecret } from './secrets.ts';
import { slowGuessing } from './throttle.ts';
import { checkTwoStep, hasTwoStep } from './twoStep.ts';

export async function loginWithPassword(
  ctx: ServiceContext,
  { username, password, code }: ChannelData<'auth.loginPassword'>,
): Promise<SessionUser> {
  // The first person of that name stands for the attempt, even if another of the same name turns
  // out to hold the password. For an unknown name it is undefined.
  return slowGuessing(ctx.db, peopleNamed(ctx, username)[0], async () => {
    const [person] = await holdersOfPassword(ctx, username, password);
    if (!person) {
      noteRefusal(ctx, username, { method: 'password' });
      throw wrong(msg('errors.invalid_credentials'));
    }
    requireActive(ctx, person);
    try {
      checkTwoStep(ctx.db, person.id, code);
    } catch (refusal) {
      // Just a wrong code is written down as a refusal; other refusals of the two-step check are
      // passed on without an entry.
      if (refusal instanceof AppError && refusal.code === 'invalid_code') {
        noteRefusal(ctx, person.id, { method: 'password', reason: 'code' });
      }
      throw refusal;
    }
    return noteSignIn(ctx, person.id, 'password');
  });
}

/** PINs are not unique: typed without a name, one must belong to a single person. */
export async function loginWithPin(
  ctx: ServiceContext,
  { pin, user_id, username }: ChannelData<'auth.loginPin'>,
): Promise<SessionUser> {
  const name = username?.trim().toLowerCase();
  const named = Boolean(user_id || name);
  // Without a name or id the PIN is tried on everybody, so there is no single person to count the
  // attempt against.
  const target = named ? candidates(ctx, user_id, name)[0] : 'anybody';
  return slowGuessing(ctx.db, target, async () => {
    const found = await holdersOfPin(pin, candidates(ctx, user_id, name));
    if (!named && found.length > 1) {
      noteRefusal(ctx, 'pin', { method: 'pin', reason: 'pin_shared' });
      throw new AppError('pin_shared', msg('errors.auth.pin_shared_sign_in'), undefined, 409);
    }
    const [person] = found;
    if (!person) {
      // The entry is filed under the id, else the typed name, else the word 'pin', but never under
      // the PIN itself.
      noteRefusal(ctx, user_id || name || 'pin', { method: 'pin' });
      throw wrong(msg('errors.auth.incorrect_pin'));
    }
    requireActive(ctx, person);
    // A PIN does not replace the second step, so these people are sent to the password form even
    // when the PIN is right.
    if (hasTwoStep(ctx.db, person.id)) {
      const text = msg('errors.auth.account_signs_password_code_from');
      throw new AppError('two_step_required', text, undefined, 403);
    }
    return noteSignIn(ctx, person.id, 'pin');
  });
}

/**
 * An id outweighs a name. An id that finds nobody gives an empty list, which ends as an incorrect
 * PIN.
 */
function candidates(ctx: ServiceContext, userId?: number | null, name?: string): Person[] {
  if (userId) {
    const person = findPerson(ctx.db, userId);
    return person ? [person] : [];
  }
  return name ? peopleNamed(ctx, name) : peopleWithPin(ctx);
}

export function peopleWithPin(ctx: ServiceContext): Person[] {
  return ctx.db
    .prepare<Person>('SELECT * FROM users WHERE pin_hash IS NOT NULL AND deleted_at IS NULL ORDER BY id')
    .all();
}

/**
 * The checks run together, and the results keep the order of people, so each place in matches
 * belongs to the person at that place.
 */
export async function holdersOfPin(pin: string, people: readonly Person[]): Promise<Person[]> {
  const matches = await Promise.all(people.map((person) => verifySecret(pin, person.pin_hash)));
  return people.filter((_, place) => matches[place]);
}

/** Two computers, or a restored backup, may have brought two people of one name together. */
export async function holdersOfPassword(
  ctx: ServiceContext,
  username: string,
  password: string,
): Promise<Person[]> {
  const people = peopleNamed(ctx, username);
  const matches = await Promise.all(people.map((person) => verifySecret(password, person.password_hash)));
  return people.filter((_, place) => matches[place]);
}

/**
 * Letters of any script match whatever their case, which SQLite knows only for English ones. Whose name is written
 * just so comes first.
 */
function peopleNamed(ctx: ServiceContext, username: string): Person[] {
  const typed = username.trim();
  const wanted = typed.toLowerCase();
  // The comparison gives 0 for the exact spelling and 1 otherwise, so it sorts first: for 'Ada',
  // an Ada with id 8 comes before an ada with id 3.
  return ctx.db
    .prepare<Person>('SELECT * FROM users WHERE deleted_at IS NULL ORDER BY username <> ?, id')
    .all(typed)
    .filter((person) => person.username.toLowerCase() === wanted);
}

/** Read again: the person may have been switched off while the secret was checked. */
function requireActive(ctx: ServiceContext, { id }: Person): void {
  if (findPerson(ctx.db, id)?.is_active === 1) return;
  throw new AppError('user_inactive', msg('errors.user_inactive'), undefined, 403);
}

type Refusal = { method: SignInMethod; reason?: 'code' | 'pin_shared' };

/** Written outside any transaction, so that it stays although the request is refused. */
export function noteRefusal(ctx: ServiceContext, who: string | number, refusal: Refusal): void {
  // The user is cleared because the person signed in at this window need not be the one who tried.
  const after = { ...refusal, ...ctx.origin };
  audit({ ...ctx, user: null }, 'auth.login_failed', 'user', who, null, after);
}

function wrong(message: MessageDescriptor): AppError {
  return new AppError('invalid_credentials', message, undefined, 401);
}

/** What is told of a person's latest sign-ins and refused ones, newest first. */
export function signInHistory(
  ctx: ServiceContext,
  { user_id }: { user_id: number },
  limit = 20,
): SignInEntry[] {
  // A wrong two-step code is filed under the person's id and a wrong password under the typed
  // name, so the query below asks for both.
  const name = ctx.db.prepare<{ username: string }>('SELECT username FROM users WHERE id = ?').get(user_id);
  return ctx.db
    .prepare<{ id: number; created_at: string; action: string; after_json: string | null }>(
      `SELECT id, created_at, action, after_json FROM audit_logs
       WHERE entity = 'user' AND entity_id IN (?, ?) AND action IN ('auth.login', 'auth.login_failed')
       ORDER BY id DESC LIMIT ?`,
    )
    .all(String(user_id), name?.username, limit)
    .map((entry) => {
      // An entry without details becomes an empty object, and each missing detail is told as null.
      const told: Partial<SignInEntry> = JSON.parse(entry.after_json ?? '{}');
      return {
        id: entry.id,
        at: entry.created_at,
        ok: entry.action === 'auth.login',
        method: told.method ?? null,
        device: told.device ?? null,
        ip: told.ip ?? null,
        reason: told.reason ?? null,
      };
    });
}
