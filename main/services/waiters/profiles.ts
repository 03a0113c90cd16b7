/*
 * Keeps waiter profiles in step with the user accounts they belong to. A save checks the input,
 * finds or creates the account, writes the profile, applies the employment status to the account
 * and reads the result back, all but the first checks in one transaction. Reading joins profile,
 * user and presence in SQL and then adds floor state, tables and shifts in code. Both the list and
 * the single lookup go through that same step, so their answers have the same shape.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { closesAccount, EMPLOYMENT, type Employment } from '../../../shared/waiters/waiters.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveUser } from '../users/people.ts';
import { refuseBeyond, refuseBeyondPerson, rolesOf } from '../users/rights.ts';
import { freeTablesOfClosedAccounts, listAssignments } from './assignments.ts';
import { myProfile } from './identity.ts';
import { leaveFloor, onFloorIds } from './presence.ts';
import type { WaiterDetail } from './records.ts';
import { shiftAround } from './shifts.ts';

type WaiterInput = ChannelData<'waiters.save'>;
/**
 * What the SQL alone delivers; the omitted fields are filled in by decorate. The query is not
 * checked against this type, so a new column has to be added to the select as well.
 */
type ProfileRow = Omit<WaiterDetail, 'on_floor' | 'table_ids' | 'table_names' | 'shift_now' | 'shift_next'>;

/**
 * Presence is a left join, so a waiter without a presence row still appears, with null times. Of
 * the pin, only whether there is one is selected.
 */
const PROFILE_SELECT = `
  SELECT p.id, p.user_id, p.code, p.phone, p.email, p.employment_status, p.hired_on, p.colour, p.note,
    u.full_name, u.username, u.is_active, u.pin_hash IS NOT NULL AS has_pin, s.signed_in_at, s.last_seen_at
  FROM waiter_profiles p
  JOIN users u ON u.id = p.user_id
  LEFT JOIN waiter_presence s ON s.user_id = p.user_id`;

export function listWaiters(
  ctx: ServiceContext,
  { include_terminated }: ChannelData<'waiters.list'>,
): WaiterDetail[] {
  // A true flag makes the bracket hold for every row; otherwise terminated waiters drop out.
  // Deleted users are left out either way.
  const rows = ctx.db
    .prepare<ProfileRow>(
      `${PROFILE_SELECT} WHERE u.deleted_at IS NULL AND (? OR p.employment_status <> 'terminated') ORDER BY u.full_name`,
    )
    .all(include_terminated ?? false);
  return decorate(ctx, rows);
}

export function getWaiter(ctx: ServiceContext, userId: number): WaiterDetail {
  const [waiter] = decorate(
    ctx,
    ctx.db.prepare<ProfileRow>(`${PROFILE_SELECT} WHERE p.user_id = ?`).all(userId),
  );
  if (!waiter) throw notFound(msg('errors.waiters.not_found'));
  return waiter;
}

/**
 * Presence and assignments are read once for all rows, while the shifts cost a query for each
 * waiter.
 */
function decorate(ctx: ServiceContext, rows: ProfileRow[]): WaiterDetail[] {
  const onFloor = onFloorIds(ctx);
  // Numeric comparison puts T2 before T10. The filter below keeps this order, so table_ids and
  // table_names match position by position.
  const held = listAssignments(ctx).sort((a, b) =>
    a.table_name.localeCompare(b.table_name, 'en', { numeric: true }),
  );
  return rows.map((row) => {
    const tables = held.filter((assignment) => assignment.user_id === row.user_id);
    const shifts = shiftAround(ctx, row.user_id);
    return {
      ...row,
      on_floor: onFloor.has(row.user_id),
      table_ids: tables.map((table) => table.table_id),
      table_names: tables.map((table) => table.table_name),
      shift_now: shifts.now,
      shift_next: shifts.next,
    };
  });
}

/** Makes a new person or an existing user a waiter, or changes a waiter's profile. */
export function saveWaiter(ctx: ServiceContext, input: WaiterInput): WaiterDetail {
  const actor = requireUser(ctx);
  // A missing status counts as active, so a save without one also reopens an account that the
  // previous status had closed.
  const status = EMPLOYMENT.find((known) => known === (input.employment_status ?? 'active'));
  if (!status) throw invalid(msg('errors.waiters.bad_status'), { field: 'employment_status' });
  // A blank code becomes an empty string, which skips the pattern check and is treated below as
  // not given.
  const typedCode = input.code?.trim();
  if (typedCode && !/^[A-Za-z0-9-]{1,12}$/.test(typedCode)) {
    throw invalid(msg('errors.waiters.bad_code'), { field: 'code' });
  }
  if (input.user_id === actor.id && closesAccount(status)) {
    throw invalid(msg('errors.auth.you_cannot_disable_your_own_account'), { field: 'employment_status' });
  }

  // The account is written before the code is known to be free, so both must share a transaction:
  // a refusal further down then undoes the new user or role too.
  return ctx.db.transaction(() => {
    const userId = input.user_id
      ? grantWaiterRole(ctx, actor, input.user_id)
      : createAccount(ctx, actor, input);
    // Has to be read before the profile is written, because it decides between update and insert
    // and supplies the previous status.
    const before = myProfile(ctx, userId);
    // The empty string must fall through here, so these are not null checks. A blank code on a
    // waiter with W003 keeps W003, and on a new waiter it takes the next free one.
    const code = typedCode?.toUpperCase() || before?.code || nextCode(ctx);
    // Leaving out the waiter's own row lets them be saved again with the code they have.
    if (ctx.db.prepare('SELECT 1 FROM waiter_profiles WHERE code = ? AND user_id <> ?').get(code, userId)) {
      throw invalid(msg('errors.waiters.code_taken'), { field: 'code' });
    }
    // The profile is replaced as a whole: a phone, email, date or note that is left out becomes
    // null. A colour other than # and six hex digits, such as #abc, is dropped without an error.
    const profile = {
      code,
      phone: input.phone?.trim() || null,
      email: input.email?.trim() || null,
      employment_status: status,
      hired_on: input.hired_on || null,
      colour: /^#[0-9a-f]{6}$/i.test(input.colour ?? '') ? input.colour : null,
      note: input.note?.trim() || null,
    };
    // The time is kept out of the profile object, which also goes to the audit as the new state.
    const row = { ...profile, updated_at: now() };
    if (before) updateRow(ctx, 'waiter_profiles', before.id, row, false);
    else insertRow(ctx, 'waiter_profiles', { ...row, user_id: userId, created_at: row.updated_at }, false);

    // Only filled-in contacts are copied to the account, so clearing them on the profile leaves
    // the account's own values alone.
    const { phone, email } = profile;
    updateRow(ctx, 'users', userId, { ...(phone && { phone }), ...(email && { email }) });
    applyEmployment(ctx, userId, status, before?.employment_status);
    const previous = before && {
      id: before.id,
      employment_status: before.employment_status,
      code: before.code,
    };
    audit(ctx, before ? 'waiter.updated' : 'waiter.created', 'user', userId, previous, profile);
    // Read after the status has been applied, so the answer already shows the closed account and
    // the released tables.
    return getWaiter(ctx, userId);
  });
}

function createAccount(
  ctx: ServiceContext,
  actor: SessionUser,
  { account, email, phone }: WaiterInput,
): number {
  if (!account) throw invalid(msg('errors.waiters.person_required'), { field: 'user_id' });
  if (!account.pin && !account.password) throw invalid(msg('errors.waiters.pin_required'), { field: 'pin' });
  // The account names one branch, whereas saveUser takes a list, so the field is taken off before
  // the rest is passed on.
  const { branch_id, ...person } = account;
  // Only a branch named in the input is checked against the actor's own; without one, the branch
  // of the context is used.
  if (branch_id && !actor.branch_ids.includes(branch_id)) {
    throw new AppError('forbidden', msg('errors.auth.you_not_assigned_branch'), undefined, 403);
  }
  const branchId = branch_id ?? ctx.branchId;
  // The fields after the spread win over the account's, so the role is the waiter role whatever
  // the account holds.
  return saveUser(ctx, {
    ...person,
    email: email || null,
    phone: phone || null,
    role_codes: ['waiter'],
    branch_ids: branchId ? [branchId] : [],
  });
}

/** A waiter's status opens and closes their account, so nobody may save a person who has more rights than they do. */
function grantWaiterRole(ctx: ServiceContext, actor: SessionUser, userId: number): number {
  requireRow(ctx, 'users', userId, msg('errors.waiters.person_missing'));
  // Runs even when the person already has the role, since the status saved afterwards can close
  // their account.
  refuseBeyondPerson(ctx.db, actor, userId);
  const role = ctx.db
    .prepare<{ id: number; code: string; name: string }>(
      `SELECT id, code, name FROM roles WHERE code = 'waiter' AND deleted_at IS NULL`,
    )
    .get();
  // Without a waiter role in the database nothing is granted and the save goes on. Whoever has the
  // role already gets no second row and no new rights time.
  if (role && !rolesOf(ctx.db, userId).some(({ id }) => id === role.id)) {
    refuseBeyond(ctx.db, actor, role);
    ctx.db.prepare('INSERT INTO user_roles (user_id, role_id) VALUES (?, ?)').run(userId, role.id);
    updateRow(ctx, 'users', userId, { rights_set_at: now() });
  }
  return userId;
}

/**
 * Any status but active takes the waiter off the floor; only some also close the account. The
 * account is reopened only if the previous status had closed it, so going from active to active
 * leaves a separately disabled account as it is.
 */
function applyEmployment(
  ctx: ServiceContext,
  userId: number,
  status: Employment,
  previous?: Employment,
): void {
  const reason = `employment ${status}`;
  if (status !== 'active') leaveFloor(ctx, userId, reason);
  if (closesAccount(status)) {
    // Must come before the tables are freed: that call gets no user id and goes by which accounts
    // are closed.
    updateRow(ctx, 'users', userId, { is_active: false, rights_set_at: now() });
    freeTablesOfClosedAccounts(ctx, reason);
  } else if (closesAccount(previous)) {
    updateRow(ctx, 'users', userId, { is_active: true, rights_set_at: now() });
  }
}

/** The first free one of W001, W002 and so on. */
function nextCode(ctx: ServiceContext): string {
  // Terminated waiters count as well, so their codes are not handed out again. Raising the case in
  // SQL makes a stored w002 block W002.
  const rows = ctx.db.prepare<{ code: string }>('SELECT upper(code) AS code FROM waiter_profiles').all();
  const taken = new Set(rows.map((row) => row.code));
  for (let number = 1; number <= 9999; number++) {
    // Padding sets a minimum width only: 7 gives W007 and 1000 gives W1000.
    const code = `W${String(number).padStart(3, '0')}`;
    if (!taken.has(code)) return code;
  }
  return `W${Date.now()}`;
}
