/*
 * Lists, saves and deletes roles together with the permission codes each one holds. A save writes
 * the role's row first, since the grants need its id, then compares the stored grants with the
 * checked ones and writes just the difference. Saving and deleting each run in one transaction, so
 * a refusal thrown halfway leaves neither a new role nor half a set of grants behind. A deleted
 * role keeps its row, and deletion is refused while a person or an approval workflow still needs
 * the role.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { PERMISSION_CODES, type PermissionGrant } from '../../../shared/permissions/catalog.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import { visibilityProblems, withoutOrphanedFlags } from '../../../shared/permissions/visibility.ts';
import { APPROVAL_AREAS } from '../../../shared/settings/approvals.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { insertRow, noteChangedLines, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';
import type { RoleListRow } from './records.ts';
import { firstFew, grantsOf } from './rights.ts';

/**
 * The holders are counted in a subquery, so a role that nobody has is still listed, with 0.
 */
export function listRoles(ctx: ServiceContext): RoleListRow[] {
  return ctx.db
    .prepare<Omit<RoleListRow, 'permissions'>>(
      `SELECT r.*, (SELECT COUNT(*) FROM user_roles WHERE role_id = r.id) AS user_count
       FROM roles r WHERE r.deleted_at IS NULL ORDER BY r.is_system DESC, r.name`,
    )
    .all()
    .map((role) => ({ ...role, permissions: grantsOf(ctx.db, role.id) }));
}

export function saveRole(ctx: ServiceContext, input: ChannelData<'roles.save'>): number {
  const actor = requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.auth.role_name_required'));
  // A description that was not sent is stored as null, so saving an existing role without it
  // clears the old text.
  const told = { name, description: input.description ?? null };
  return ctx.db.transaction(() => {
    const id = input.id ? changeRole(ctx, input.id, told) : addRole(ctx, input.code || name, told);
    const before = grantsOf(ctx.db, id);
    const sent = [...new Set(input.permissions)];
    const grants = checkedGrants(actor, sent, before);
    const take = ctx.db.prepare('DELETE FROM role_permissions WHERE role_id = ? AND permission_code = ?');
    const give = ctx.db.prepare('INSERT INTO role_permissions (role_id, permission_code) VALUES (?, ?)');
    // With a and b before and b and c now, changed holds a and c: a was there and is deleted, c
    // was not and is inserted, and the row of b is not touched.
    const changed = [...new Set(before).symmetricDifference(new Set(grants))];
    for (const grant of changed) (before.includes(grant) ? take : give).run(id, grant);
    if (changed.length > 0) noteChangedLines(ctx, 'role_permissions', id, changed);
    audit(ctx, 'role.permissions_changed', 'role', id, before, grants);
    return id;
  });
}

type Told = { name: string; description: string | null };

function changeRole(ctx: ServiceContext, id: number, told: Told): number {
  const role = requireRole(ctx, id);
  if (role.code === 'super_admin') throw invalid(msg('errors.auth.super_admin_role_cannot_modified'));
  // The code is left out on purpose of the update: approval workflows and the super_admin check
  // above find a role by it, so renaming must not move it.
  updateRow(ctx, 'roles', id, told);
  return id;
}

/** The code of a deleted role stays taken: old records may still name it. */
function addRole(ctx: ServiceContext, from: string, told: Told): number {
  const code = roleCode(from);
  if (ctx.db.prepare('SELECT 1 FROM roles WHERE code = ?').get(code)) {
    throw invalid(msg('errors.auth.role_code_already_exists'));
  }
  return insertRow(ctx, 'roles', { code, ...told, is_system: 0 });
}

/** A name without any English letter or digit is its own code. */
function roleCode(from: string): string {
  // 'Shift Lead (Night)' becomes 'shift_lead_night_' and then 'shift_lead_night'. Each run has
  // shrunk to one underscore by then, so there is at most one to cut at either end.
  const code = from
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
  return code || from.trim().toLowerCase();
}

/** What the role will hold; refuses unknown codes, those that open nothing, and more than the actor holds. */
function checkedGrants(
  actor: SessionUser,
  sent: readonly string[],
  before: readonly string[],
): PermissionGrant[] {
  // What only widened a right that is taken away goes with it.
  const unopened: readonly string[] = visibilityProblems(sent);
  // A code that opens nothing but was held before is dropped here without a word; one that is
  // newly asked for is refused below.
  const grants = withoutOrphanedFlags(sent).filter((code) => !unopened.includes(code));
  const unknown = grants.filter((code) => !isGrant(code));
  if (unknown.length > 0)
    throw invalid(msg('errors.auth.unknown_permissions', { codes: unknown.join(', ') }));
  const added = unopened.filter((code) => !before.includes(code));
  if (added.length > 0) throw invalid(msg('errors.auth.view_needs_open', { codes: added.join(', ') }));

  const known = grants.filter(isGrant);
  // Rights that the role already had may stay although the actor lacks them, so somebody with
  // fewer rights can still rename it. A new right must be the actor's own, and a new wildcard
  // passes for a super admin alone.
  const beyond = known.filter(
    (code) => !before.includes(code) && (code.endsWith('*') || !hasPermission(actor.permissions, code)),
  );
  if (beyond.length > 0 && !actor.is_super_admin) {
    throw new AppError(
      'forbidden',
      msg('errors.auth.grant_beyond_your_own', { permissions: firstFew(beyond) }),
      { permissions: beyond },
      403,
    );
  }
  return known;
}

const CODES: ReadonlySet<string> = new Set(PERMISSION_CODES);

/**
 * Accepts '*', a code from the catalog, or a wildcard for one module such as 'product.*', which is
 * recognised by its shape alone.
 */
function isGrant(code: string): code is PermissionGrant {
  return code === '*' || CODES.has(code) || /^[a-z_]+\.\*$/.test(code);
}

export function deleteRole(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const role = requireRole(ctx, id);
    if (role.is_system) {
      throw invalid(msg('errors.auth.role_name_comes_application_so_cannot', { role_name: role.name }));
    }
    const { holders } = ctx.db
      .prepare<{ holders: number }>('SELECT COUNT(*) AS holders FROM user_roles WHERE role_id = ?')
      .get(id)!;
    if (holders > 0) {
      throw invalid(msg('errors.auth.holders_role_so_give_them_another', { holders: String(holders) }));
    }
    refuseApprover(ctx, role.code);
    // The grants are really deleted, while the role's row just gets a date and so goes on holding
    // its code.
    ctx.db.prepare('DELETE FROM role_permissions WHERE role_id = ?').run(id);
    updateRow(ctx, 'roles', id, { deleted_at: now() });
    audit(ctx, 'role.deleted', 'role', id, { name: role.name });
  });
}

/** Documents would wait for somebody whom nobody can appoint any more. */
function refuseApprover({ db }: ServiceContext, code: string): void {
  const workflows = getSettings(db).approval_workflows ?? {};
  // One area is enough to refuse, so the message names the first one found even when several rely
  // on the role.
  const area = APPROVAL_AREAS.find((one) =>
    workflows[one]?.levels.some(({ role_codes }) => role_codes.includes(code)),
  );
  if (!area) return;
  const module = english(`settings.approvals.area.${area}.title_in_sentence`);
  throw invalid(msg('errors.auth.role_approves', { module }));
}

function requireRole(ctx: ServiceContext, id: number): Tables['roles'] {
  const role = ctx.db
    .prepare<Tables['roles']>('SELECT * FROM roles WHERE id = ? AND deleted_at IS NULL')
    .get(id);
  if (!role) throw notFound(msg('errors.missing.role'));
  return role;
}
