import type { Migration } from '../migrate.ts';

/** Codes from a phone as the second step of signing in. */
export const twoStep: Migration = {
  id: 25,
  name: 'two_step',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
CREATE TABLE user_totp (
  user_id INTEGER PRIMARY KEY REFERENCES users(id) ON DELETE CASCADE,
  secret TEXT NOT NULL,
  enabled_at TEXT, -- empty until the first code was right
  last_step INTEGER NOT NULL DEFAULT 0, -- the time step of the last code, which is not accepted twice
  created_at TEXT NOT NULL
);
`;
