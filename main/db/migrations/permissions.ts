import type { NodeSqliteDriver } from '../driver.ts';

/** Adds permissions with their descriptions. An existing code keeps its description. */
export function addPermissions(
  db: NodeSqliteDriver,
  group: string,
  permissions: Record<string, string>,
): void {
  const add = db.prepare(
    'INSERT OR IGNORE INTO permissions (code, group_name, description) VALUES (?, ?, ?)',
  );
  for (const [code, description] of Object.entries(permissions)) add.run(code, group, description);
}

export function grantToRole(db: NodeSqliteDriver, role: string, ...codes: string[]): void {
  const grant = db.prepare(
    'INSERT OR IGNORE INTO role_permissions (role_id, permission_code) SELECT id, ? FROM roles WHERE code = ?',
  );
  for (const code of codes) grant.run(code, role);
}

/** Grants to every role that has each of the `held` codes by name; a wildcard that covers one does not count. */
export function grantToHolders(db: NodeSqliteDriver, held: string[], ...codes: string[]): void {
  const grant = db.prepare(`
    INSERT OR IGNORE INTO role_permissions (role_id, permission_code)
    SELECT role_id, ? FROM role_permissions WHERE permission_code IN (${held.map(() => '?').join(', ')})
    GROUP BY role_id HAVING COUNT(*) = ${held.length}
  `);
  for (const code of codes) grant.run(code, ...held);
}
