/*
 * Holds the SQL for people, roles, permissions, the branches where people may work, and the audit
 * trail. Rights run from a user through user_roles to a role, and from there to the codes in
 * role_permissions. With foreign keys enforced, deleting a user or a role also removes its links.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * permission_code has no foreign key because it may hold * or sale.*, which need not be rows of
 * permissions. The paired primary keys refuse a repeated grant and serve lookups by their first
 * column; user_roles has one more index for lookups that start from the role. audit_logs
 * references nothing, so its rows neither block the deletion of a user nor vanish with it, and
 * user_name still tells who it was.
 */
export const PEOPLE = `
-- A person who signs in or is named on records.
CREATE TABLE users (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  username TEXT NOT NULL,
  full_name TEXT NOT NULL,
  email TEXT,
  phone TEXT,
  password_hash TEXT, -- scrypt$salt$hash, or empty
  pin_hash TEXT, -- same form, or empty
  is_active INTEGER NOT NULL DEFAULT 1,
  last_login_at TEXT,
  ${SYNC}
);

-- A named set of permissions, built in or made by the business.
CREATE TABLE roles (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL UNIQUE, -- never used again, not even after the role is deleted
  name TEXT NOT NULL,
  description TEXT,
  is_system INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);

-- The permission catalogue as the database knows it. Rows are never deleted.
CREATE TABLE permissions (
  code TEXT NOT NULL PRIMARY KEY,
  group_name TEXT NOT NULL,
  description TEXT NOT NULL
);

CREATE TABLE role_permissions (
  role_id INTEGER NOT NULL REFERENCES roles(id) ON DELETE CASCADE,
  permission_code TEXT NOT NULL, -- a code, *, or a group such as sale.*
  PRIMARY KEY (role_id, permission_code)
);

CREATE TABLE user_roles (
  user_id INTEGER NOT NULL REFERENCES users(id) ON DELETE CASCADE,
  role_id INTEGER NOT NULL REFERENCES roles(id) ON DELETE CASCADE,
  PRIMARY KEY (user_id, role_id)
);
CREATE INDEX idx_user_roles_role ON user_roles (role_id);

-- The branches a person may work in; no row means all of them.
CREATE TABLE user_branches (
  user_id INTEGER NOT NULL REFERENCES users(id) ON DELETE CASCADE,
  branch_id INTEGER NOT NULL,
  PRIMARY KEY (user_id, branch_id)
);

-- Who did what, and the state before and after. Never leaves the database; rows are only added.
CREATE TABLE audit_logs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER, -- empty for the system itself
  user_name TEXT,
  action TEXT NOT NULL, -- entity, dot, verb: sale.voided
  entity TEXT,
  entity_id TEXT, -- the record's id as text, or a typed name
  before_json TEXT,
  after_json TEXT,
  device_id TEXT,
  branch_id INTEGER,
  created_at TEXT NOT NULL
);
`;
