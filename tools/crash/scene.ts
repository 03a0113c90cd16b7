import { readFileSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';

import { AppContext } from '../../main/host/context.ts';
import { openAppDatabase } from '../../main/host/openAppDatabase.ts';
import { runWithPlatform } from '../../main/platform/platform.ts';
import { asOwner } from '../../main/testing/database.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';

/** Something that the program does with the books, and what must hold however suddenly it ends. */
export type Scene = {
  name: string;
  /** Makes a user-data folder to begin from and names it. */
  prepare(): string;
  /**
   * Does it, in a process of its own with that folder's platform in force. The process may be ended at any
   * moment after the first note. What is noted has happened for good.
   */
  act(folder: string, note: (fact: string) => void): Promise<void>;
  /** Looks at what is left. Throws what is wrong. */
  check(folder: string, noted: readonly string[]): Promise<void>;
};

/** The schema version that the books were left at, which must be one that the program knows how to go on from. */
export function versionLeft(database: string): number {
  const connection = new DatabaseSync(database);
  try {
    const check = connection.prepare('PRAGMA integrity_check').get()?.integrity_check;
    if (check !== 'ok') throw new Error(`The books are damaged: ${check}`);
    if (!connection.prepare(`SELECT 1 FROM sqlite_master WHERE name = 'schema_migrations'`).get()) return 0;
    const steps = connection.prepare('SELECT id FROM schema_migrations ORDER BY id').all();
    const missing = steps.findIndex((step, i) => step.id !== i + 1);
    if (missing !== -1) throw new Error(`Step ${missing + 1} of the schema is missing`);
    return steps.length;
  } finally {
    connection.close();
  }
}

/** Starts the books as the program does and answers what a query finds in them. */
export async function afterRestart(folder: string, sql: string): Promise<unknown[]> {
  const platform = createTestPlatform(folder);
  return runWithPlatform(platform, async () => {
    try {
      const { db } = await openAppDatabase();
      const rows = db.prepare(sql).all();
      db.close();
      return rows.map((row) => Object.values(row)[0]);
    } catch (error) {
      throw new Error(`The books don't open: ${readFileSync(`${platform.paths.logs}/main.log`, 'utf8')}`, {
        cause: error,
      });
    }
  });
}

/** The application on the database of the platform in force, with the owner signed in. */
export async function openApplication(): Promise<AppContext> {
  const app = new AppContext();
  app.db = (await openAppDatabase()).db;
  const { id } = app.db.prepare<{ id: number }>(`SELECT id FROM users WHERE username = 'owner'`).get()!;
  app.setSession({ ...asOwner(app.db).user!, id });
  return app;
}
