/*
 * Commits categories one by one while three backups are made in turn and then pruned to two. Each
 * row is noted after its commit, so the notes are a lower bound for what must be left after a
 * kill. The check counts the rows after a restart and validates each finished copy in the backups
 * folder.
 */
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';

import { openAppDatabase } from '../../main/host/openAppDatabase.ts';
import { pathsWithin } from '../../main/platform/paths.ts';
import { createBackup, pruneBackups } from '../../main/services/backups/backups.ts';
import { validateBackup } from '../../main/services/backups/inspection.ts';
import { openShop } from '../../main/testing/shop.ts';
import { afterRestart, type Scene, versionLeft } from './scene.ts';

/** Copies are made and cleared away while people go on working. */
export const backup: Scene = {
  name: 'backup',
  prepare() {
    const shop = openShop();
    shop.db.close();
    return shop.folder;
  },
  async act(_, note) {
    const { db } = await openAppDatabase();
    const insert = db.prepare(
      `INSERT INTO categories (name, uuid, created_at, updated_at) VALUES (?, ?, '', '')`,
    );
    // Turns false only after the pruning, so rows are written during that as well.
    let copying = true;
    const copies = (async () => {
      for (let n = 0; n < 3; n++) await createBackup(db);
      await pruneBackups(db, 2);
      copying = false;
    })();
    for (let n = 1; copying; n++) {
      db.transaction(() => insert.run(`Category ${n}`, `category-${n}`));
      note(String(n));
      await new Promise((resolve) => setTimeout(resolve, 1));
    }
    await copies;
    db.close();
  },
  async check(folder, noted) {
    const { backups, database } = pathsWithin(folder);
    versionLeft(database);
    const [kept] = await afterRestart(folder, 'SELECT COUNT(*) FROM categories');
    // More rows than notes are fine: a kill between commit and note leaves, say, 41 rows for 40
    // notes.
    if (Number(kept) < noted.length) throw new Error(`${noted.length} rows were committed, ${kept} are left`);
    for (const name of existsSync(backups) ? readdirSync(backups) : []) {
      // Only a name ending in .sqlite claims to be a copy. Whatever else a kill leaves in the
      // folder is passed over.
      if (!name.endsWith('.sqlite')) continue;
      const { ok, message } = await validateBackup(join(backups, name));
      if (!ok) throw new Error(`${name} looks like a copy and is none: ${message}`);
    }
  },
};
