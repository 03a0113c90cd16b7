/*
 * Creates the table of biometric enrolments, each tying a user to a device and a method.
 */
import type { Migration } from '../migrate.ts';

/** Signing in by fingerprint or face, enrolled once per person and computer. */
export const biometricSignIn: Migration = {
  id: 34,
  name: 'biometric_sign_in',
  up: (db) => db.exec(SCHEMA),
};

/**
 * The unique index covers user and device but not method, so enrolling the same person on the same
 * computer by another method must replace the row.
 */
const SCHEMA = `
-- A person's fingerprint or face sign-in enrolled on one computer.
CREATE TABLE biometric_enrollments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES users(id) ON DELETE CASCADE,
  device_id TEXT NOT NULL,
  method TEXT NOT NULL,
  created_at TEXT NOT NULL,
  last_used_at TEXT
);
CREATE UNIQUE INDEX idx_biometric_user_device ON biometric_enrollments (user_id, device_id);
`;
