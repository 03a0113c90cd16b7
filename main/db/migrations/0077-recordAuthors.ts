/*
 * Adds author columns to the synced tables that have updated_at, and fills them from user_id where
 * a table has one.
 */
import type { Migration } from '../migrate.ts';
import { SYNC_ENTITIES } from '../syncEntities.ts';
import { addMissingColumns, columnNames } from './syncColumns.ts';

/** Every record that travels says who made it and who changed it last. */
export const recordAuthors: Migration = {
  id: 77,
  name: 'record_authors',
  up(db) {
    for (const { table } of SYNC_ENTITIES) {
      const columns = columnNames(db, table);
      if (!columns.has('updated_at')) continue;
      addMissingColumns(db, table, { created_by_user_id: 'INTEGER', updated_by_user_id: 'INTEGER' });
      if (!columns.has('user_id')) continue;
      // Rows that already name a creator are left alone, and a NULL user_id leaves both authors
      // NULL.
      db.exec(`
        UPDATE ${table} SET created_by_user_id = user_id, updated_by_user_id = user_id
        WHERE created_by_user_id IS NULL
      `);
    }
  },
};
