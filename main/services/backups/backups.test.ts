/*
 * Runs copying, pruning, checking and restoring of the books on real SQLite files, in a shop
 * opened anew for each test. The tests prepare the log, the files or single bytes by hand, call
 * the service, and then compare what is left on disk with what the log lists. Some close and
 * reopen the books, and put the new driver in `shop.db`, which later steps and the closing of the
 * shop rely on. The last group goes through the app's own opening of the database, to see what a
 * start does at once and what it leaves for later.
 */
import {
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { openDatabase } from '../../db/driver.ts';
import { runMigrations } from '../../db/migrate.ts';
import { MIGRATIONS } from '../../db/migrations/index.ts';
import { openAppDatabase } from '../../host/openAppDatabase.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { copyAtStart, createBackup, listBackups, pruneBackups } from './backups.ts';
import { inspectInChildProcess, validateBackup } from './inspection.ts';
import { restoreBackup } from './restore.ts';

let shop: Shop;

beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

const addCategory = (name: string) => shop.call('categories.save', { name });
/**
 * Reads a file over a connection of its own, so it also works on copies and on books that the shop
 * has closed. The order by id is the order of entry, which the exact comparisons after a restore
 * need.
 */
const names = (file: string) => {
  const connection = new DatabaseSync(file);
  const rows = connection.prepare('SELECT name FROM categories ORDER BY id').all();
  connection.close();
  return rows.map((row) => row.name);
};

describe('a copy of the books', () => {
  it('is made while the work goes on, and is one file that passes its test', async () => {
    await addCategory('Tea');
    // Not awaited yet, so that the next category is saved while the copy is under way.
    const copying = createBackup(shop.db, 'scheduled');
    await addCategory('Coffee');
    const copy = await copying;
    // The dot before the name stands for the path separator of either system. `fileStamp` turns
    // colons and the dot into hyphens, so 22:00:00.000Z ends as 22-00-00-000Z.
    expect(copy.path).toMatch(/backups.zorvaline-scheduled-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.sqlite$/);
    expect(copy).toMatchObject({ kind: 'scheduled', status: 'ok', exists: true });
    expect(await validateBackup(copy.path)).toEqual({
      ok: true,
      message: `Valid backup · schema version ${MIGRATIONS.length} · 0 sales`,
    });
    // A log, journal or unfinished part beside the copy would make this more than one.
    expect(readdirSync(dirname(copy.path))).toHaveLength(1);
    // Whether Coffee got into the copy depends on timing, so nothing is expected of it.
    expect(names(copy.path)).toContain('Tea');
  });

  it('that cannot be written is told plainly and stays in the log as failed', async () => {
    // A plain file where a folder should be makes `mkdir` fail, so the attempt ends before
    // anything is copied and is logged with size 0.
    const file = join(shop.folder, 'a file');
    writeFileSync(file, '');
    await expect(shop.call('backup.create', { directory: file })).rejects.toThrow(
      'The backup could not be created. Check that the backup folder is writable.',
    );
    expect(listBackups(shop.db)).toMatchObject([{ status: 'failed', size_bytes: 0, exists: false }]);
  });

  it('makes room by its kind: people’s and daily copies together, automatic ones ten each', async () => {
    const log = shop.db.prepare(
      `INSERT INTO backups_log (path, kind, status, created_at) VALUES (?, ?, ?, '2026-01-01')`,
    );
    // The files below need the folder, and `removeCopy` leaves a copy alone when its parent folder
    // is missing.
    mkdirSync(shop.platform.paths.backups);
    const file = (name: string) => join(shop.platform.paths.backups, name);
    // All entries have the same date, so the id decides which is newer. Of the eight manual and
    // scheduled ones, keeping five leaves scheduled-4, manual-4, scheduled-3, manual-3 and
    // scheduled-2.
    for (let n = 1; n <= 4; n++) {
      for (const kind of ['manual', 'scheduled']) {
        writeFileSync(file(`${kind}-${n}`), '');
        log.run(file(`${kind}-${n}`), kind, 'ok');
      }
    }
    // Eleven are one more than the ten kept of an automatic kind. No files exist for them, yet the
    // removal of an entry counts.
    for (let n = 1; n <= 11; n++) log.run(file(`gone-${n}`), 'pre_migration', 'ok');
    log.run('', 'manual', 'failed');
    // Three of the shared group, manual-1, scheduled-1 and manual-2, and the entry gone-1 make
    // four.
    expect(await pruneBackups(shop.db, 5)).toBe(4);
    expect(readdirSync(shop.platform.paths.backups).sort()).toEqual([
      'manual-3',
      'manual-4',
      'scheduled-2',
      'scheduled-3',
      'scheduled-4',
    ]);
    expect(listBackups(shop.db).filter((entry) => entry.status === 'failed')).toHaveLength(1);
  });
});

it('the copy just made stays, also when the clock has fallen behind the older ones', async () => {
  await createBackup(shop.db);
  // By date alone the next copy would be older than this one and be pruned at once. `ownCopies`
  // puts the highest id first for that reason.
  shop.db.exec(`UPDATE backups_log SET created_at = '2099-01-01T00:00:00.000Z'`);
  for (const _ of [1, 2]) {
    const latest = await createBackup(shop.db, 'scheduled');
    await pruneBackups(shop.db, 1);
    expect(listBackups(shop.db)).toHaveLength(1);
    expect(existsSync(latest.path)).toBe(true);
  }
});

it('the newest sound copy of a business that was here before stays', async () => {
  await createBackup(shop.db);
  const last = await createBackup(shop.db);
  const damaged = await createBackup(shop.db);
  const bytes = readFileSync(damaged.path);
  const { rootpage } = shop.db.prepare(`SELECT rootpage FROM sqlite_schema WHERE name = 'customers'`).get()!;
  // Page n starts at byte (n - 1) * 4096, so root page 5 would be bytes 16384 up to 20480. The
  // number comes from the live books, so the copy must have the same page layout. Only the
  // customers table is hit: the uuid can still be read, but the inspection fails.
  writeFileSync(damaged.path, bytes.fill(0x5a, (Number(rootpage) - 1) * 4096, Number(rootpage) * 4096));
  // From here on the three copies belong to another business than the one in the books.
  shop.db.exec(`UPDATE organizations SET uuid = 'a new business'`);
  for (const _ of [1, 2, 3]) {
    const latest = await createBackup(shop.db, 'scheduled');
    await pruneBackups(shop.db, 1);
    // The damaged copy doesn't count as the sound one, so the search goes on to `last`, and the
    // first copy may go. Each new copy pushes out the one of the round before, as that is of the
    // current business.
    expect(listBackups(shop.db).map(({ path }) => path)).toEqual([latest.path, damaged.path, last.path]);
  }
});

describe('the test of a file that may replace the books', () => {
  const damaged = () => {
    const file = join(shop.folder, 'damaged.sqlite');
    writeFileSync(file, 'This was a shopping list.'.repeat(100));
    return file;
  };
  // A proper SQLite file, so it has to be refused for the tables it lacks.
  const foreign = () => {
    const file = join(shop.folder, 'foreign.sqlite');
    new DatabaseSync(file).exec('CREATE TABLE notes (id INTEGER)');
    return file;
  };

  // The beginning is intact and still has a valid header, but the pages after the middle are gone.
  const half = async () => {
    const { path, size_bytes } = await createBackup(shop.db);
    truncateSync(path, size_bytes / 2);
    return path;
  };

  // The data is sound; only the recorded migration is beyond those this program knows.
  const newer = async () => {
    const { path } = await createBackup(shop.db);
    new DatabaseSync(path).exec("INSERT INTO schema_migrations VALUES (9999, 'later', '')");
    return path;
  };

  it.each([
    ['one that is gone', () => 'nowhere.sqlite', 'That backup file no longer exists'],
    ['one that is no database', damaged, 'This file is damaged, or is not a Zorvaline backup.'],
    ['books of another program', foreign, 'This file is damaged, or is not a Zorvaline backup.'],
    ['half a copy', half, 'This file is damaged, or is not a Zorvaline backup.'],
    [
      'books of a newer version',
      newer,
      'The backup comes from a newer version. Update Zorvaline on this computer first.',
    ],
  ])('refuses %s and leaves it alone', async (_, make, message) => {
    const file = await make();
    expect(await validateBackup(file)).toEqual({ ok: false, message });
    // The callback is where the live books get closed. Reaching it fails the test, so the refusal
    // has to come before that.
    await expect(restoreBackup(file, () => expect.unreachable())).rejects.toThrow(message);
    expect(readdirSync(shop.platform.paths.data).filter((name) => name.includes('restoring'))).toEqual([]);
  });
});

it('gives a backup new indexes that the disk spoilt, instead of refusing it', async () => {
  const { path } = await createBackup(shop.db);
  const bytes = readFileSync(path);
  const { rootpage } = shop.db
    .prepare(`SELECT rootpage FROM sqlite_schema WHERE name = 'idx_customers_phone'`)
    .get()!;
  // An index can be built again from its table, so this damage loses nothing, unlike the same
  // bytes over a table.
  writeFileSync(path, bytes.fill(0x5a, (Number(rootpage) - 1) * 4096, Number(rootpage) * 4096));
  expect(await validateBackup(path)).toMatchObject({
    ok: true,
    message: expect.stringMatching(/^Valid backup/),
  });
});

describe('putting a copy back', () => {
  it('replaces the books whole and keeps the former ones, their latest sales included', async () => {
    await addCategory('Tea');
    const copy = await createBackup(shop.db);
    await addCategory('Coffee');
    // Somebody still reads when the books close, so their last writes stay in the log.
    const reader = new DatabaseSync(shop.db.path);
    // SQLite attaches to the write-ahead log at the first read, not when the connection is made.
    // Without this second connection, closing the books would fold the log into the file and
    // delete it.
    reader.prepare('SELECT 1 FROM categories').get();
    const { previous } = await restoreBackup(copy.path, () => {
      shop.db.close();
      expect(existsSync(`${shop.db.path}-wal`)).toBe(true);
    });
    reader.close();
    expect(names(shop.db.path)).toEqual(['Tea']);
    expect(names(previous)).toEqual(['Tea', 'Coffee']);
    shop.db = openDatabase(shop.db.path);
  });
});

it('finds links to nothing in the live books while they are written to', async () => {
  expect(await inspectInChildProcess('thorough', shop.db.path)).toEqual({ ok: true, message: 'ok' });
  // Neither 77 nor 88 exists, so this one row gives two violations. With the enforcement off the
  // insert goes through.
  shop.db.exec(`PRAGMA foreign_keys = OFF; INSERT INTO user_roles VALUES (77, 88)`);
  const checking = inspectInChildProcess('thorough', shop.db.path);
  await addCategory('Tea');
  expect(await checking).toEqual({ ok: false, message: '2 foreign key violations' });
});

describe('a start', () => {
  // When the opening throws, `shop.db` is still the closed driver, so tests that expect a refusal
  // open the books again themselves.
  const restart = async () => {
    shop.db.close();
    const opened = await openAppDatabase();
    shop.db = opened.db;
    return opened;
  };
  const kinds = () => listBackups(shop.db).map((entry) => entry.kind);

  it('leaves the copy of unchanged books for when the window is open', async () => {
    expect(await restart()).toMatchObject({ migrated: [], copyDue: true });
    expect(kinds()).toEqual([]);
    await copyAtStart(shop.db);
    expect(kinds()).toEqual(['pre_migration']);
  });

  it('checks large books beside the work after an orderly end, and copies none that are damaged', async () => {
    // 70 MB is enough for the start to put the check off and report it as due.
    shop.db.exec('CREATE TABLE large (content BLOB); INSERT INTO large VALUES (zeroblob(70000000))');
    expect(await restart()).toMatchObject({ copyDue: true, checkDue: true });
    await shop.app.backups.lookAfterStart({ copyDue: true, checkDue: true });
    expect(kinds()).toEqual(['pre_migration']);

    shop.db.close();
    // A log left beside the closed books looks like a crash, after which the check isn't put off.
    writeFileSync(`${shop.db.path}-wal`, '');
    const afterCrash = await openAppDatabase();
    expect(afterCrash.checkDue).toBe(false);
    afterCrash.db.close();
    const file = openSync(shop.db.path, 'r+');
    // The offset lies inside the 70 MB blob, so the file still opens and its small tables stay
    // readable.
    writeSync(file, Buffer.alloc(100_000, 7), 0, 100_000, 40_000_000);
    closeSync(file);
    shop.db = openDatabase(shop.db.path);
    await shop.app.backups.lookAfterStart({ copyDue: true, checkDue: true });
    // A copy was due, but the damage was found first, so the list hasn't grown.
    expect(kinds()).toEqual(['pre_migration']);
    await expect(restart()).rejects.toThrow('The database could not be opened');
    shop.db = openDatabase(shop.db.path);
  });

  it.each([1, 40, 84])('copies books of version %i before they change', async (version) => {
    shop.db.close();
    rmSync(shop.db.path);
    shop.db = openDatabase(shop.db.path);
    // Only the first migrations run, so the next start finds books with changes outstanding.
    runMigrations(shop.db, MIGRATIONS.slice(0, version));
    const { migrated, copyDue } = await restart();
    // For version 40 the first migration to run is 41. No copy is due any more, as the one listed
    // below was made before the change.
    expect([migrated[0], copyDue]).toEqual([version + 1, false]);
    const [copy, ...more] = listBackups(shop.db);
    expect(more).toEqual([]);
    const test = await validateBackup(copy!.path);
    // The space at the end keeps version 1 from matching 12.
    expect(test.message).toContain(`schema version ${version} `);
  });

  it('lets a shop sell where no process can be started that checks its data', async () => {
    // A smaller one is checked without.
    shop.db.exec('CREATE TABLE padding AS SELECT zeroblob(20000000) AS bytes');
    // A child Node process inherits this and refuses to start on the unknown option; the running
    // one has read its options already.
    process.env.NODE_OPTIONS = '--no-such-option';
    try {
      expect((await restart()).copyDue).toBe(true);
    } finally {
      delete process.env.NODE_OPTIONS;
    }
  });

  it('looks for damage after the daily check found a problem, and not for links to missing records', async () => {
    const store = (ok: boolean) =>
      shop.db
        .prepare(`INSERT OR REPLACE INTO settings VALUES ('integrity_check', ?, '')`)
        .run(JSON.stringify({ ok, message: 'row 7 missing', at: '2026-01-01T22:00:00.000Z' }));
    const stored = () => shop.db.prepare(`SELECT value FROM settings WHERE key = 'integrity_check'`).get();
    store(false);
    // Product 7 doesn't exist, so this is a broken link in an undamaged file.
    shop.db.exec(
      `PRAGMA foreign_keys = OFF; INSERT INTO product_barcodes (product_id, barcode) VALUES (7, 'AB-123')`,
    );
    await restart();
    expect(stored()?.value).toContain('"ok":true');

    store(false);
    shop.db.close();
    // The index no longer has what the table has, which a quick check doesn't see.
    const bytes = readFileSync(shop.db.path);
    // The barcode is stored in the table and in its index. Two bytes of the last occurrence
    // change, making it XY-123, so the two disagree while both pages stay well formed.
    bytes.write('XY', bytes.lastIndexOf('AB-123'));
    writeFileSync(shop.db.path, bytes);
    shop.db = openDatabase(shop.db.path);
    await expect(restart()).rejects.toThrow('The database could not be opened');
    shop.db = openDatabase(shop.db.path);
    // A refused start must not overwrite the stored problem with a good result.
    expect(stored()?.value).toContain('"ok":false');
    rmSync(shop.platform.paths.backups, { recursive: true, force: true });
  });
});
