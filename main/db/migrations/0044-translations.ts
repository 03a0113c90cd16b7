/*
 * Gives each person an optional language and creates the table of reworded messages, then adds the
 * permission to manage them and grants it to those who hold settings.manage.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToHolders } from './permissions.ts';
import { SYNC } from './syncColumns.ts';

/** The shop's own wording of messages, and each person's language. */
export const translations: Migration = {
  id: 44,
  name: 'translations',
  up(db) {
    db.exec(SCHEMA);
    addPermissions(db, 'Administration', {
      'translations.manage': 'Correct the wording of any message, in any language, and add languages',
    });
    grantToHolders(db, ['settings.manage'], 'translations.manage');
  },
};

/**
 * A message has at most one row per language, so a new wording for the same pair must update the
 * row that exists.
 */
const SCHEMA = `
ALTER TABLE users ADD COLUMN language TEXT; -- empty follows the business

-- The shop's wording of one message in one language.
CREATE TABLE translation_overrides (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  lang TEXT NOT NULL,
  message_key TEXT NOT NULL,
  text TEXT, -- the shop's wording; empty when the message is only marked reviewed
  reviewed INTEGER NOT NULL DEFAULT 0,
  updated_by INTEGER,
  ${SYNC}
);
CREATE UNIQUE INDEX ux_translation_overrides_message ON translation_overrides (lang, message_key);
`;
