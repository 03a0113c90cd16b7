import type { Migration } from '../migrate.ts';

/** How, where and from which address a person last signed in. */
export const signInOrigin: Migration = {
  id: 35,
  name: 'sign_in_origin',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE users ADD COLUMN last_login_method TEXT;
ALTER TABLE users ADD COLUMN last_login_device TEXT;
ALTER TABLE users ADD COLUMN last_login_ip TEXT;
ALTER TABLE users ADD COLUMN last_seen_at TEXT;
CREATE INDEX IF NOT EXISTS idx_audit_entity_action ON audit_logs (entity, entity_id, action);
`;
