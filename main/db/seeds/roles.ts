/*
 * Writes the permission catalogue first and then the roles with their grants. The catalogue is
 * refreshed on each run, but a role that exists is skipped together with its grants, so a
 * permission added to a default role later does not reach databases that have that role. The
 * exception is super_admin, whose '*' grant is put back whenever it is missing.
 */
import type { BusinessType } from '../../../shared/business/businessTypes.ts';
import { PERMISSIONS } from '../../../shared/permissions/catalog.ts';
import { type BuiltInRole, DEFAULT_ROLES, PROFILE_ROLES } from '../../../shared/permissions/roles.ts';
import type { NodeSqliteDriver } from '../driver.ts';
import { freeUuid, naturalUuid } from '../identities.ts';
import { now } from '../time.ts';

/** Brings the permission catalogue up to date and adds the built-in roles that are missing. */
export function seedRolesAndPermissions(db: NodeSqliteDriver): void {
  db.transaction(() => {
    // The WHERE clause leaves unchanged rows unwritten. Codes that are no longer in PERMISSIONS
    // stay in the table.
    const catalogue = db.prepare(`
      INSERT INTO permissions (code, group_name, description) VALUES (?, ?, ?)
      ON CONFLICT (code) DO UPDATE SET group_name = excluded.group_name, description = excluded.description
      WHERE group_name <> excluded.group_name OR description <> excluded.description`);
    for (const { code, group, description } of PERMISSIONS) catalogue.run(code, group, description);
    for (const role of DEFAULT_ROLES) addMissingRole(db, role);
    db.prepare(`
      INSERT OR IGNORE INTO role_permissions (role_id, permission_code)
      SELECT id, '*' FROM roles WHERE code = 'super_admin'`).run();
  });
}

/** Adds the roles that only some business types have. */
export function seedProfileRoles(db: NodeSqliteDriver, businessType: BusinessType): void {
  // A business type without an entry adds no roles.
  for (const role of PROFILE_ROLES[businessType] ?? []) addMissingRole(db, role);
}

/** A role that exists, deleted or not, stays as the business made it. */
function addMissingRole(db: NodeSqliteDriver, { code, name, description, permissions }: BuiltInRole): void {
  if (db.prepare('SELECT 1 FROM roles WHERE code = ?').get(code)) return;
  const moment = now();
  const uuid = freeUuid(db, 'roles', naturalUuid('roles', { code, is_system: 1 }));
  // The grants below need the new row's id, so the role must be inserted first.
  const roleId = db
    .prepare(`
      INSERT INTO roles (code, name, description, is_system, uuid, created_at, updated_at, sync_status, server_version)
      VALUES (?, ?, ?, 1, ?, ?, ?, 'pending', 0)`)
    .run(code, name, description, uuid, moment, moment).lastInsertRowid;
  const grant = db.prepare('INSERT INTO role_permissions (role_id, permission_code) VALUES (?, ?)');
  for (const permission of permissions) grant.run(roleId, permission);
}
