/*
 * Goes through the roles and stores the permissions that withVisibility returns for each, based on
 * what the role already holds. It only adds rows and removes none.
 */
import type { PermissionGrant } from '../../../shared/permissions/catalog.ts';
import { BUILT_IN_ROLES, withVisibility } from '../../../shared/permissions/roles.ts';
import type { Migration } from '../migrate.ts';

/** Whose records a role sees becomes a permission: its own, or everybody's where the built-in role always did. */
export const recordVisibility: Migration = {
  id: 64,
  name: 'record_visibility',
  up(db) {
    const held = db.prepare<{ code: PermissionGrant }>(
      'SELECT permission_code AS code FROM role_permissions WHERE role_id = ?',
    );
    const grant = db.prepare(
      'INSERT OR IGNORE INTO role_permissions (role_id, permission_code) VALUES (?, ?)',
    );
    for (const { id, code } of db.prepare<{ id: number; code: string }>('SELECT id, code FROM roles').all()) {
      const permissions = held.all(id).map((row) => row.code);
      // A role that is not built in is passed with an empty code, so its result rests on its
      // permissions alone.
      const seen = withVisibility(BUILT_IN_ROLES.has(code) ? code : '', permissions);
      // Permissions the role already has are skipped by OR IGNORE.
      for (const permission of seen) grant.run(id, permission);
    }
  },
};
