import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { open, rename } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FORGOTTEN_NAME } from '../../../shared/customers/contact.ts';
import { findLatestGoodBackup, listBackupFiles } from '../../services/backups/backupFiles.ts';
import { createBackup } from '../../services/backups/backups.ts';
import { getSettings } from '../../services/settings/settings.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { openAppDatabase } from '../openAppDatabase.ts';
import { CrashReports } from '../problems/crashReports.ts';
import { createReportDialogs } from '../problems/dialogs.ts';
import type { Question } from '../shell/dialogs.ts';
import { restoreDatabase } from './restoreDatabase.ts';
import { startupRecovery } from './startupRecovery.ts';

vi.mock('node:fs/promises', async (original) => {
  const actual = await original<typeof import('node:fs/promises')>();
  return { ...actual, open: vi.fn(actual.open), rename: vi.fn(actual.rename) };
});

let shop: Shop;
let database: string;
let backup: string;

beforeEach(async () => {
  shop = openShop();
  await shop.call('categories.save', { name: 'Tea' });
  for (const [name, phone] of [
    ['Ada', '0801'],
    ['Ben', '0802'],
  ] as const)
    await shop.call('customers.save', { name, phone });
  backup = (await createBackup(shop.db)).path;
  await shop.call('categories.save', { name: 'Coffee' });
  database = shop.platform.paths.database;
  shop.db.close();
});
afterEach(() => rmSync(shop.folder, { recursive: true, force: true }));

/** As a dying disk leaves it: pages in the middle hold something else. */
function damage(file: string): Buffer {
  const bytes = readFileSync(file);
  bytes.fill(0x5a, 4096 * 3, 4096 * 40);
  writeFileSync(file, bytes);
  return bytes;
}

function damagePart(name: string, file = database): Buffer {
  return overwritePart(name, Buffer.alloc(4096, 0x5a), file);
}

/** What the disk never wrote, although it had said so. */
function loseChange(name: string, sql: string): void {
  const before = readFileSync(database);
  const live = new DatabaseSync(database);
  live.exec(sql);
  live.close();
  const start = startOfPart(name);
  overwritePart(name, before.subarray(start, start + 4096));
}

function startOfPart(name: string, file = database): number {
  const live = new DatabaseSync(file);
  const { rootpage } = live.prepare('SELECT rootpage FROM sqlite_schema WHERE name = ?').get(name)!;
  live.close();
  return (Number(rootpage) - 1) * 4096;
}

function overwritePart(name: string, page: Buffer, file = database): Buffer {
  const bytes = readFileSync(file);
  page.copy(bytes, startOfPart(name, file));
  writeFileSync(file, bytes);
  return bytes;
}

function categories(file: string): unknown[] {
  const connection = new DatabaseSync(file, { readOnly: true });
  const rows = connection.prepare('SELECT name FROM categories ORDER BY id').all();
  connection.close();
  return rows.map(({ name }) => name);
}

/** Presses the buttons in turn, then quits. */
function recover(
  presses: RegExp[],
  chosen: string | null = null,
  error = new Error('database disk image is malformed'),
) {
  const asked: Question[] = [];
  const reports = new CrashReports({
    dir: join(shop.folder, 'crash-reports'),
    logFile: '',
    circumstances: () => ({
      app_version: '1',
      device_id: '1',
      device_name: null,
      org_code: null,
      organization_name: null,
      account_email: null,
      business_type: null,
    }),
    client: () => undefined,
  });
  const ask = async (question: Question) => {
    asked.push(question);
    const wanted = question.buttons.length === 1 ? /OK/ : (presses.shift() ?? /Quit/);
    return { button: question.buttons.findIndex((label) => wanted.test(label)), checked: false };
  };
  const outcome = startupRecovery(error, {
    ask,
    tell: () => {},
    chooseFile: async () => chosen,
    reports,
    dialogs: createReportDialogs(reports, { ask }),
    closeDatabase: () => {},
  });
  return { asked, outcome, reports };
}

it('offers the newest good backup of damaged books, restores it, and keeps the damaged file whole', async () => {
  const damaged = damage(database);
  const { asked, outcome } = recover([/^Restore the backup from /]);
  expect(await outcome).toBe('restart');
  expect(asked[0]).toMatchObject({
    message: 'Zorvaline could not open your business data.',
    defaultButton: 0,
  });
  expect(categories(database)).toContain('Tea');
  expect(categories(database)).not.toContain('Coffee');
  const [day] = readdirSync(join(dirname(database), 'damaged'));
  const kept = join(dirname(database), 'damaged', day!);
  expect(readFileSync(join(kept, 'zorvaline.sqlite')).equals(damaged)).toBe(true);
});

it('goes on from what can still be read of damaged books: numbers, people and their rights', async () => {
  const live = new DatabaseSync(database);
  live.exec(`UPDATE users SET is_active = 0 WHERE username = 'cashier';
    INSERT INTO document_sequences (key, year, prefix, next_value, padding, yearly) VALUES ('sale', 0, 'SALE', 51, 6, 0)`);
  live.close();
  const bytes = damagePart('categories');
  expect(await recover([/^Restore the backup from /]).outcome).toBe('restart');
  const restored = new DatabaseSync(database);
  const now = restored.prepare(`SELECT (SELECT is_active FROM users WHERE username = 'cashier') AS cashier,
    (SELECT next_value FROM document_sequences WHERE key = 'sale') AS next`);
  expect(now.get()).toEqual({ cashier: 0, next: 51 });
  restored.close();
  const [day] = readdirSync(join(dirname(database), 'damaged'));
  expect(readFileSync(join(dirname(database), 'damaged', day!, 'zorvaline.sqlite')).equals(bytes)).toBe(true);
});

it('notes the restore, forgets again who asked for it since, and offers nothing to who refused', async () => {
  const live = new DatabaseSync(database);
  live.exec(`UPDATE customers SET name = '${FORGOTTEN_NAME}', phone = NULL, email = NULL WHERE name = 'Ada';
    UPDATE customers SET marketing_consent = 0, marketing_consent_at = '2026-01-02T00:00:00.000Z' WHERE name = 'Ben';
    UPDATE settings SET value = json_set(value, '$.notifications', json('{"email":{"recipients":["new@example.com"]}}'))
    WHERE key = 'app'`);
  live.close();
  damagePart('categories');
  expect(await recover([/^Restore the backup from /]).outcome).toBe('restart');
  shop.db = (await openAppDatabase()).db;
  const read = (sql: string) => shop.db.prepare(sql).all();
  expect(read('SELECT name, marketing_consent_at AS refused FROM customers WHERE is_walk_in = 0')).toEqual([
    { name: FORGOTTEN_NAME, refused: expect.any(String) },
    { name: 'Ben', refused: '2026-01-02T00:00:00.000Z' },
  ]);
  expect(getSettings(shop.db).notifications.email.recipients).toEqual(['new@example.com']);
  const [day] = readdirSync(join(dirname(database), 'damaged'));
  const kept = expect.stringContaining(join('damaged', day!, 'zorvaline.sqlite'));
  expect(read(`SELECT user_name, after_json FROM audit_logs WHERE action = 'backup.restored'`)).toEqual([
    { user_name: null, after_json: kept },
  ]);
  expect(read(`SELECT body FROM notifications WHERE kind = 'backup.restored'`)).toEqual([{ body: kept }]);
  shop.db.close();
});

it('makes damaged indexes anew instead of going back to a backup', async () => {
  const bytes = damagePart('idx_customers_phone');
  const { asked, outcome } = recover([]);
  expect(await outcome).toBe('restart');
  expect(asked).toMatchObject([{ title: 'Business data repaired', buttons: ['OK'] }]);
  const kept = asked[0]!.detail!.split('\n')[1]!;
  expect(readFileSync(join(kept, 'zorvaline.sqlite')).equals(bytes)).toBe(true);
  shop.db = (await openAppDatabase()).db;
  const phones = shop.db.prepare(
    `SELECT name FROM customers INDEXED BY idx_customers_phone WHERE phone = '0802'`,
  );
  expect(phones.all()).toEqual([{ name: 'Ben' }]);
  expect(categories(database)).toContain('Coffee');
  shop.db.close();
});

const addCustomer = (name: string, phone: string, code: string) =>
  `INSERT INTO customers (name, phone, code, uuid, created_at, updated_at)
   VALUES ('${name}', '${phone}', '${code}', '${name}', '', '');`;

function customers(): unknown[] {
  const connection = new DatabaseSync(database, { readOnly: true });
  const rows = connection.prepare('SELECT name, phone, code FROM customers WHERE is_walk_in = 0').all();
  connection.close();
  return rows.map(({ name, phone, code }) => [name, phone, code].join(' '));
}

it('makes an index anew that lacks records', async () => {
  loseChange('idx_customers_phone', addCustomer('Cy', '0803', 'C-3'));
  const { asked, outcome } = recover([]);
  expect(await outcome).toBe('restart');
  expect(asked).toMatchObject([{ title: 'Business data repaired' }]);
  expect(customers()).toContain('Cy 0803 C-3');
  expect(categories(database)).toContain('Coffee');
});

it.each([
  {
    lost: 'a new and a changed record',
    part: 'customers',
    sql: `${addCustomer('Cy', '0803', 'C-3')} UPDATE customers SET phone = '0899' WHERE name = 'Ben'`,
    named: ['customers: C-3', 'customers: Ben (CUS-00002)'],
    left: ['Ada 0801 CUS-00001', 'Ben 0802 CUS-00002'],
  },
  {
    lost: 'what a number belongs to, so that it was given out twice',
    part: 'sqlite_autoindex_customers_1',
    sql: addCustomer('Cy', '0803', 'C-3'),
    later: addCustomer('Di', '0804', 'C-3'),
    named: ['customers: Cy (C-3-4)'],
    left: ['Ada 0801 CUS-00001', 'Ben 0802 CUS-00002', 'Cy 0803 C-3-4', 'Di 0804 C-3'],
  },
])(
  'offers a repair that names the records before any older backup when the disk lost $lost',
  async ({ part, sql, later = '', named, left }) => {
    loseChange(part, sql);
    const live = new DatabaseSync(database);
    live.exec(later);
    live.close();
    const declined = recover([/other choices/]);
    expect(await declined.outcome).toBe('quit');
    expect(declined.asked[1]!.buttons[0]).toMatch(/^Restore the backup from /);
    const { asked, outcome } = recover([/^Repair/]);
    expect(await outcome).toBe('restart');
    expect(asked[0]!.detail!.split('\n').slice(1).sort()).toEqual(named.toSorted());
    expect(customers()).toEqual(left);
    expect(categories(database)).toContain('Coffee');
  },
);

it('repairs the newest backup too instead of going back to an older one', async () => {
  const older = join(dirname(backup), 'zorvaline-manual-2026-01-01T10-00-00-000Z.sqlite');
  copyFileSync(backup, older);
  new DatabaseSync(older).exec('DELETE FROM categories');
  damagePart('categories');
  damagePart('idx_customers_phone', backup);
  expect(await recover([/^Restore the backup from /]).outcome).toBe('restart');
  expect(categories(database)).toContain('Tea');
});

it('moves what SQLite keeps beside the books along with them', async () => {
  writeFileSync(`${database}-wal`, 'the latest sales');
  const { quarantined } = await restoreDatabase(backup, database);
  expect(readFileSync(join(quarantined!, 'zorvaline.sqlite-wal'), 'utf8')).toBe('the latest sales');
  expect(existsSync(`${database}-wal`)).toBe(false);
});

it('a chosen backup that is damaged itself changes nothing, and the same choices come back', async () => {
  const damaged = damage(database);
  const other = join(shop.folder, 'usb.sqlite');
  copyFileSync(backup, other);
  damage(other);
  const { asked, outcome } = recover([/another backup file/], other);
  expect(await outcome).toBe('quit');
  expect(asked.map(({ title }) => title)).toEqual([
    'Zorvaline could not start',
    'That backup could not be restored',
    'Zorvaline could not start',
  ]);
  expect(readFileSync(database).equals(damaged)).toBe(true);
  expect(readdirSync(dirname(database))).toEqual(['zorvaline.sqlite']);
});

it('a chosen backup of another computer does not give this one its identity and its linked tills', async () => {
  const stick = join(shop.folder, 'stick.sqlite');
  copyFileSync(backup, stick);
  const other = new DatabaseSync(stick);
  other.exec(`UPDATE sync_state SET value = 'the main till' WHERE key = 'device.self';
    INSERT OR REPLACE INTO settings (key, value, updated_at) VALUES ('lan', '{"mode":"server"}', '')`);
  other.close();
  damage(database);
  expect(await recover([/another backup file/], stick).outcome).toBe('restart');
  expect(categories(database)).toContain('Tea');
  const restored = new DatabaseSync(database);
  const own = restored.prepare(
    `SELECT key FROM sync_state WHERE key = 'device.self' UNION SELECT key FROM settings WHERE key = 'lan'`,
  );
  expect(own.all()).toEqual([]);
  restored.close();
});

it('sound books are left alone, and the report is offered with the reason', async () => {
  const { asked, outcome, reports } = recover([]);
  expect(await outcome).toBe('quit');
  expect(asked[0]!.buttons).toEqual([
    'Restore from another backup file…',
    'Send a report to support',
    'Quit',
  ]);
  expect(asked[0]!.detail).toMatch(/checks out.*malformed$/s);
  expect(reports.pending()).toMatchObject([{ kind: 'startup' }]);
});

it.each([
  { said: 'database or disk is full', errcode: 13, message: 'There is no space left on the disk.' },
  // SQLite can't even open the database then.
  { said: 'disk I/O error', errcode: 4874, message: 'There is no space left on the disk.' },
  { said: 'database is locked', errcode: 5, message: 'Zorvaline cannot reach your business data.' },
  {
    said: 'unable to open database file',
    errcode: 14,
    message: 'Zorvaline cannot reach your business data.',
  },
  {
    said: 'EACCES: permission denied',
    code: 'EACCES',
    message: 'Zorvaline cannot reach your business data.',
  },
])(
  'speaks neither of damage nor of backups when the cause is "$said"',
  async ({ said, message, ...codes }) => {
    const cause = Object.assign(new Error(said), codes);
    const { asked, outcome, reports } = recover([/Try again/], null, new Error('Not opened', { cause }));
    expect(await outcome).toBe('restart');
    expect(asked).toMatchObject([{ message, buttons: ['Try again', 'Quit'] }]);
    expect(reports.pending()).toEqual([]);
  },
);

it('offers no backup while another program keeps the check from reading the data', async () => {
  const other = new DatabaseSync(database);
  other.exec('PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE');
  const { asked, outcome } = recover([], null, new Error('Something else failed'));
  expect(await outcome).toBe('quit');
  other.close();
  expect(asked).toMatchObject([
    { message: 'Zorvaline cannot reach your business data.', buttons: ['Try again', 'Quit'] },
  ]);
});

it('offers no older backup while another program holds the newest one', async () => {
  copyFileSync(backup, join(dirname(backup), 'zorvaline-manual-2026-01-01T10-00-00-000Z.sqlite'));
  damage(database);
  const other = new DatabaseSync(backup);
  other.exec('BEGIN EXCLUSIVE');
  const { asked, outcome } = recover([]);
  expect(await outcome).toBe('quit');
  other.close();
  expect(asked[0]!.buttons.slice(0, 2)).toEqual(['Try again', 'Restore from another backup file…']);
  expect(asked[0]!.detail).toContain(backup);
});

it('looks for backups in the chosen folder too, and has it plugged in before it offers an older one', async () => {
  const stick = join(shop.folder, 'stick');
  shop.db = (await openAppDatabase()).db;
  await shop.call('settings.update', { backup: { directory: stick } });
  await createBackup(shop.db, 'scheduled', stick);
  shop.db.close();
  damagePart('categories');
  renameSync(stick, `${stick} in a drawer`);
  const missing = recover([/Try again/]);
  expect(await missing.outcome).toBe('restart');
  expect(missing.asked[0]!.detail).toContain(`cannot be read now:\n${stick}`);
  renameSync(`${stick} in a drawer`, stick);
  expect(await recover([/^Restore the backup from /]).outcome).toBe('restart');
  expect(categories(database)).toContain('Coffee');
});

it('finds the latest backup in a folder that only the unreadable database names', async () => {
  const stick = join(shop.folder, 'stick');
  shop.db = (await openAppDatabase()).db;
  await shop.call('settings.update', { backup: { directory: stick } });
  await createBackup(shop.db, 'scheduled', stick);
  shop.db.close();
  damage(database);
  expect(await recover([/^Restore the backup from /]).outcome).toBe('restart');
  expect(categories(database)).toContain('Coffee');
});

it('offers the latest backup, also when the clock has fallen behind the earlier ones', async () => {
  shop.db = (await openAppDatabase()).db;
  const latest = (await createBackup(shop.db)).path;
  shop.db.close();
  renameSync(latest, join(dirname(latest), 'zorvaline-manual-2020-01-01T10-00-00-000Z.sqlite'));
  damage(database);
  const { asked, outcome } = recover([/^Restore the backup from /]);
  expect(await outcome).toBe('restart');
  expect(asked[0]!.detail).toContain("this computer's clock was wrong");
  expect(categories(database)).toContain('Coffee');
});

it.each([
  ['sound data', () => {}],
  ['the newest backup of damaged data', () => damage(database)],
])(
  'asks for an update instead of offering an older backup when a newer version wrote %s',
  async (_, spoil) => {
    const older = join(dirname(backup), 'zorvaline-manual-2026-01-01T10-00-00-000Z.sqlite');
    copyFileSync(backup, older);
    for (const file of [database, backup]) {
      const newer = new DatabaseSync(file);
      newer.exec(`INSERT INTO schema_migrations VALUES (9999, 'later', '')`);
      newer.close();
    }
    spoil();
    const { asked, outcome } = recover([]);
    expect(await outcome).toBe('quit');
    expect(asked).toMatchObject([
      {
        message: 'Your business data comes from a newer version of Zorvaline.',
        buttons: ['Try again', 'Quit'],
      },
    ]);
  },
);

it('says that the drive of the backup failed', async () => {
  vi.mocked(open).mockRejectedValueOnce(new Error('EIO: i/o error, read'));
  await expect(restoreDatabase(backup, database)).rejects.toThrow('Check the drive that it is on.');
});

it('puts everything back when the last step fails', async () => {
  const before = readFileSync(database);
  writeFileSync(`${database}-wal`, 'log');
  vi.mocked(rename).mockRejectedValueOnce(new Error('the disk is gone'));
  await expect(restoreDatabase(backup, database)).rejects.toThrow('the disk is gone');
  expect(readFileSync(database).equals(before)).toBe(true);
  expect(readFileSync(`${database}-wal`, 'utf8')).toBe('log');
  expect(readdirSync(join(dirname(database), 'damaged'))).toEqual([]);
  expect(existsSync(`${database}.restoring`)).toBe(false);
});

it('dates a copied backup by its name, passes over damaged and empty ones, and looks at no more than it may', async () => {
  const folder = join(shop.folder, 'stick');
  mkdirSync(folder);
  const name = (day: string) => join(folder, `zorvaline-manual-${day}T10-00-00-000Z.sqlite`);
  for (const day of ['2026-01-01', '2026-01-02']) copyFileSync(backup, name(day));
  utimesSync(name('2026-01-01'), new Date(), new Date());
  damage(name('2026-01-02'));
  writeFileSync(name('2026-01-03'), '');
  writeFileSync(`${name('2026-01-01')}-wal`, '');
  expect((await listBackupFiles([folder, ''])).map(({ path }) => path)).toEqual([
    name('2026-01-02'),
    name('2026-01-01'),
  ]);
  expect(await findLatestGoodBackup([folder])).toMatchObject({ path: name('2026-01-01') });
  expect(await findLatestGoodBackup([folder], { maxChecks: 1 })).toBeNull();
});
