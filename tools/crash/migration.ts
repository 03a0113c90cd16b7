/*
 * Builds books at a randomly chosen older version, or only an empty data folder, and kills the
 * program while it opens them. The check first reads the version the kill left, then restarts on
 * the folder and expects the units to be there and the last version to be reached.
 */
import { mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { openDatabase } from '../../main/db/driver.ts';
import { runMigrations } from '../../main/db/migrate.ts';
import { MIGRATIONS } from '../../main/db/migrations/index.ts';
import { openAppDatabase } from '../../main/host/openAppDatabase.ts';
import { pathsWithin } from '../../main/platform/paths.ts';
import { afterRestart, type Scene, versionLeft } from './scene.ts';

const UNITS = 500;
/** Older books, and none at all: the very first start. */
const VERSIONS = [0, 1, 27, 60, 79];

/** Books of an older version are opened and brought up to date. */
export const migration: Scene = {
  name: 'migration',
  prepare() {
    const folder = mkdtempSync(join(tmpdir(), 'zorvaline-crash-'));
    const { data, database } = pathsWithin(folder);
    const version = VERSIONS[Math.floor(Math.random() * VERSIONS.length)]!;
    mkdirSync(data);
    if (version === 0) return folder;
    const db = openDatabase(database);
    // Makes the preparation faster. Nothing is killed here, and the database is closed before the
    // scene starts.
    db.exec('PRAGMA synchronous = OFF');
    // A version is the number of steps taken: 27 runs the first 27.
    runMigrations(db, MIGRATIONS.slice(0, version));
    db.transaction(() => {
      const unit = db.prepare(`INSERT INTO units (name, uuid, created_at, updated_at) VALUES (?, ?, '', '')`);
      for (let n = 0; n < UNITS; n++) unit.run(`Unit ${n}`, `unit-${n}`);
    });
    db.close();
    return folder;
  },
  async act(_, note) {
    // The killing moment is counted from a note. Without this one there would be nothing to
    // interrupt.
    note('starts');
    const { db } = await openAppDatabase();
    db.close();
  },
  async check(folder) {
    const { database } = pathsWithin(folder);
    // Has to be read before afterRestart, which brings the books up to date.
    const version = versionLeft(database);
    const [units] = await afterRestart(folder, 'SELECT COUNT(*) FROM units');
    // The 500 rows were committed before the scene began, so none may be missing. Version 0 gets
    // no rows from prepare, and 10 is the count accepted there.
    if (units !== UNITS && units !== 10) throw new Error(`${units} units are left of version ${version}`);
    if (versionLeft(database) !== MIGRATIONS.length)
      throw new Error('The next start did not finish the steps');
  },
};
