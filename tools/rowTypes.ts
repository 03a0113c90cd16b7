/** Writes the types of all table rows from the schema itself: `npm run row-types`, after each new migration. */
import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

import { openDatabase } from '../main/db/driver.ts';
import { runMigrations } from '../main/db/migrate.ts';
import { MIGRATIONS } from '../main/db/migrations/index.ts';

export const ROW_TYPES = fileURLToPath(new URL('../main/db/tables.ts', import.meta.url));

const TYPES: Record<string, string> = {
  INTEGER: 'number',
  REAL: 'number',
  TEXT: 'string',
  BLOB: 'Uint8Array',
};

type Column = { table: string; name: string; type: string; nullable: number };

export function rowTypes(): string {
  const db = openDatabase(':memory:');
  try {
    runMigrations(db, MIGRATIONS);
    // SQLite reports "notnull" as 0 for a plain `id INTEGER PRIMARY KEY`, so key columns are
    // excluded by `pk`, which is 0 only outside the key: that `id` has pk 1 and becomes `number`,
    // not `number | null`.
    const columns = db.prepare<Column>(`
      SELECT tables.name AS "table", columns.name, columns.type, columns."notnull" = 0 AND columns.pk = 0 AS nullable
      FROM sqlite_schema AS tables, pragma_table_info(tables.name) AS columns
      WHERE tables.type = 'table' AND tables.name NOT LIKE 'sqlite_%'
      ORDER BY tables.name, columns.cid
    `);
    // The groups keep the order of the query, so its sorting by table and column position gives
    // the same text on each run, which the comparison in the test needs.
    const tables = Map.groupBy(columns.all(), (column) => column.table);
    return [
      '// Written by `npm run row-types` from the migrations; never edited by hand.',
      '',
      '/** What a row of each table holds. */',
      'export type Tables = {',
      ...[...tables].flatMap(([table, columns]) => [`  ${table}: {`, ...columns.map(property), '  };']),
      '};',
      '',
      'export type TableName = keyof Tables;',
      '',
    ].join('\n');
  } finally {
    db.close();
  }
}

function property({ table, name, type, nullable }: Column): string {
  const held = TYPES[type];
  // The declared type must match a key of TYPES exactly; `VARCHAR(20)` or a column without a type
  // ends the run before anything is written.
  if (!held) throw new Error(`${table}.${name} is declared as "${type}"`);
  return `    ${name}: ${held}${nullable ? ' | null' : ''};`;
}

// Importing the module writes nothing, so the test cannot overwrite the file it compares.
if (import.meta.main) writeFileSync(ROW_TYPES, rowTypes());
