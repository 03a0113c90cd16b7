/*
 * Adds avatar_path to users; it stays NULL for existing people until a picture is chosen.
 */
import type { Migration } from '../migrate.ts';

/** A picture for each person. */
export const userAvatars: Migration = {
  id: 41,
  name: 'user_avatars',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE users ADD COLUMN avatar_path TEXT; -- a stored picture's file name, or the name of a drawn avatar style
`;
