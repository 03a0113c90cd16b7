import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { currentRequest, whenRequestEnds } from '../../ipc/request.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { findPerson, type Person } from './person.ts';
import type { Authorization } from './records.ts';
import { buildSessionUser } from './sessionUser.ts';
import { holdersOfPassword, holdersOfPin, peopleWithPin } from './signIn.ts';
import { type Throttle, throttleFor } from './throttle.ts';

/**
 * A supervisor lets somebody else do one thing that their own rights don't cover. They prove who they are on that
 * person's screen; what the request then carries is only their id, so the proof is kept here until it is used.
 */
const GRANT_LIVES = 5 * 60_000;

type Grant = {
  until: number;
  /** What the supervisor was asked for. It covers whatever else the request does that needs them, but no other request. */
  permission: PermissionCode;
  /** The request that makes use of it: no other one may, even while both are at work. */
  usedBy?: object;
};

/** By the person who asked and their till, then by the approver who gave it. */
const grantsByDatabase = new WeakMap<NodeSqliteDriver, Map<string, Map<number, Grant>>>();

function grantsOf({ db, deviceId }: ServiceContext, { id }: SessionUser): Map<number, Grant> {
  const byAsker = grantsByDatabase.get(db) ?? new Map<string, Map<number, Grant>>();
  const asker = `${id} at ${deviceId}`;
  const grants = byAsker.get(asker) ?? new Map<number, Grant>();
  grantsByDatabase.set(db, byAsker.set(asker, grants));
  return grants;
}

/** Takes a supervisor's PIN or password for the person who is signed in. It signs nobody in. */
export async function authorize(
  ctx: ServiceContext,
  input: ChannelData<'auth.authorize'>,
): Promise<Authorization> {
  const user = requireUser(ctx);
  const throttle = throttleFor(ctx.db, `approval ${user.id}`);
  const approver = await throttle.attempt(() => prove(ctx, throttle, input));
  const supervisor = buildSessionUser(ctx.db, approver.id);
  const { permission } = input;
  if (!hasPermission(supervisor.permissions, permission, supervisor.is_super_admin)) {
    throw new AppError('forbidden', msg('errors.auth.user_not_allowed_authorize_action'), undefined, 403);
  }
  audit(ctx, 'auth.authorized', 'permission', permission, null, { by: supervisor.id });
  // Whoever guesses PINs must not make up for wrong ones with their own.
  if (supervisor.id !== user.id) throttle.reset();
  grantsOf(ctx, user).set(supervisor.id, { until: Date.now() + GRANT_LIVES, permission });
  return { id: supervisor.id, full_name: supervisor.full_name, permission };
}

async function prove(
  ctx: ServiceContext,
  throttle: Throttle,
  { permission, username, password, pin }: ChannelData<'auth.authorize'>,
): Promise<Person> {
  const byPassword = Boolean(username && password);
  if (!byPassword && !pin) throw invalid(msg('errors.auth.provide_pin_username_password'));

  const people = byPassword
    ? (await holdersOfPassword(ctx, username!, password!)).slice(0, 1)
    : await matchPin(ctx, pin!);
  const approver = people[0] && findPerson(ctx.db, people[0].id);
  if (people.length === 1 && approver?.is_active) return approver;
  const reason = people.length > 1 ? 'pin_shared' : undefined;
  const after = { method: byPassword ? 'password' : 'pin', reason, ...ctx.origin };
  audit(ctx, 'auth.authorization_failed', 'permission', permission, null, after);
  if (reason) throw new AppError(reason, msg('errors.auth.pin_shared'), undefined, 409);
  throttle.fail();
  throw new AppError('invalid_credentials', msg('errors.auth.authorization_failed'), undefined, 401);
}

function matchPin(ctx: ServiceContext, pin: string): Promise<Person[]> {
  return holdersOfPin(
    pin,
    peopleWithPin(ctx).filter((person) => person.is_active === 1),
  );
}

type ApprovalMessages = {
  /** Nobody approved it yet: the screen then asks for a supervisor. */
  needed: MessageDescriptor;
  /** The person named may not approve it. */
  notAllowed: MessageDescriptor;
};

/**
 * The one test of a request's `authorized_by`; answers the approver, whom the service records with what it does.
 * Naming oneself needs no proof, unless the action wants somebody's word `everyTime`. `details` go into the
 * refusal that asks for an approval. Call it in the transaction of the action: the refusal comes at its end, so that no
 * supervisor is called for what would be refused anyway.
 */
export function requireApprover(
  ctx: ServiceContext,
  permission: PermissionCode,
  authorizedBy: number | null | undefined,
  words: ApprovalMessages,
  { everyTime = false, details = {} } = {},
): SessionUser {
  const user = requireUser(ctx);
  const askAtTheEnd = () => {
    ctx.db.beforeCommit(() => {
      throw new AppError('authorization_required', words.needed, { ...details, permission });
    });
    return buildSessionUser(ctx.db, user.id);
  };
  if (!authorizedBy || findPerson(ctx.db, authorizedBy)?.is_active !== 1) return askAtTheEnd();
  const approver = buildSessionUser(ctx.db, authorizedBy);
  if (!hasPermission(approver.permissions, permission, approver.is_super_admin)) {
    throw new AppError('forbidden', words.notAllowed, { permission }, 403);
  }
  if (user.id === approver.id && !everyTime) return approver;

  const grants = grantsOf(ctx, user);
  const grant = grants.get(approver.id);
  const request = currentRequest();
  const covers = grant?.usedBy ? grant.usedBy === request : grant?.permission === permission;
  if (!grant || !covers || grant.until < Date.now()) return askAtTheEnd();
  grant.usedBy = request;
  whenRequestEnds((succeeded) => {
    // A refused request leaves the approval, so that the person can correct what was wrong and send it again.
    if (!succeeded) grant.usedBy = undefined;
    else if (grants.get(approver.id) === grant) grants.delete(approver.id);
  });
  return approver;
}
