/*
 * Puts a backup back over a changed database and checks that the books hold either the old state
 * or the new one, never a mixture. The category names tell the two apart: "Before" is in the copy,
 * "After" was added later.
 */
import { openAppDatabase } from '../../main/host/openAppDatabase.ts';
import { pathsWithin } from '../../main/platform/paths.ts';
import { createBackup } from '../../main/services/backups/backups.ts';
import { restoreBackup } from '../../main/services/backups/restore.ts';
import { openShop } from '../../main/testing/shop.ts';
import { afterRestart, type Scene, versionLeft } from './scene.ts';

/** An earlier copy takes the place of the books. */
export const restore: Scene = {
  name: 'restore',
  prepare() {
    const shop = openShop();
    // Replacing a file takes its time, as it does for books of some years.
    shop.db.exec('CREATE TABLE weight (grams BLOB); INSERT INTO weight VALUES (zeroblob(20000000))');
    shop.db.close();
    return shop.folder;
  },
  async act(_, note) {
    const { db } = await openAppDatabase();
    const insert = db.prepare(
      `INSERT INTO categories (name, uuid, created_at, updated_at) VALUES (?, ?, '', '')`,
    );
    insert.run('Before', 'category-1');
    const copy = await createBackup(db);
    insert.run('After', 'category-2');
    // The process may be ended from the first note on, so both rows and the copy have to exist by
    // now.
    note('begins');
    await restoreBackup(copy.path, () => {
      db.close();
      note('closed');
    });
    note('restored');
  },
  async check(folder, noted) {
    versionLeft(pathsWithin(folder).database);
    const names = (await afterRestart(folder, 'SELECT name FROM categories ORDER BY id')).join();
    // Once "restored" is noted, only the copy's state will do. With just "begins" or "closed"
    // noted, the file may or may not have been replaced, so either state passes, but an empty list
    // doesn't.
    const whole = noted.includes('restored') ? ['Before'] : ['Before', 'Before,After'];
    if (!whole.includes(names)) throw new Error(`The books hold "${names}"`);
  },
};
