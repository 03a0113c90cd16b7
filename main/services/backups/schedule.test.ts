/*
 * Drives the daily backup and the daily check of the books with moments passed in by hand, so no
 * test waits for an hour to come. The first group gives plain dates to the functions that decide
 * what is due. The second builds a new schedule and shop for each test: broadcast titles gather in
 * `told`, while `kept` reads back the notices that were recorded. A tick does not itself wait for
 * the check it starts, so tests that need its outcome poll for it.
 */
import { closeSync, openSync, readdirSync, rmSync, truncateSync, writeFileSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { openShop, type Shop } from '../../testing/shop.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import { updateSettings } from '../settings/settings.ts';
import { listBackups } from './backups.ts';
import { lastIntegrityCheck } from './integrityCheck.ts';
import { BackupSchedule, backupDue, integrityDue } from './schedule.ts';

/**
 * Text without a zone is read as local time, the time in which `backupDue` sets its hour; text
 * ending in Z is UTC.
 */
const at = (text: string) => new Date(text);

describe('the daily hour', () => {
  // At 08:01 on the 15th, 22:00 is still ahead, so the hour that counts is 22:00 on the 14th. A
  // run at 22:05 on the 13th lies before it, and a copy is due.
  it.each([
    ['has not come yet today', '2026-03-14T21:59:00', '2026-03-13T22:05:00', false],
    ['has come', '2026-03-14T22:03:00', '2026-03-13T22:05:00', true],
    ['is past and done', '2026-03-14T23:30:00', '2026-03-14T22:05:00', false],
    ['passed while the computer was off', '2026-03-15T08:01:00', '2026-03-13T22:05:00', true],
    ['comes again on the evening after a late run', '2026-03-15T22:01:00', '2026-03-15T08:01:00', true],
    ['never came before', '2026-03-14T10:00:00', null, true],
    ['was noted by a clock that ran ahead', '2026-03-14T22:01:00', '2031-01-01T22:00:00', true],
  ])('%s', (_, moment, last, due) => {
    expect(backupDue(at(moment), 22, last && at(last).toISOString())).toBe(due);
  });

  // Both moments of the first case share a UTC date, which settles it before the hour is looked
  // at. Almost three days lie between those of the second, so noon has passed in any time zone.
  it('never brings a second full check on one day', () => {
    const last = { at: '2026-03-14T00:10:00.000Z' };
    expect(integrityDue(at('2026-03-14T23:00:00.000Z'), 12, last)).toBe(false);
    expect(integrityDue(at('2026-03-16T23:00:00.000Z'), 12, last)).toBe(true);
  });
});

describe('the schedule', () => {
  let shop: Shop;
  let schedule: BackupSchedule;
  const told: string[] = [];
  let isKeptElsewhere: boolean;

  beforeEach(() => {
    isKeptElsewhere = true;
    shop = openShop();
    told.length = 0;
    schedule = new BackupSchedule({
      db: shop.db,
      broadcast: (_, notice) => told.push(notice.title),
      recordBackupFailure: (notice, dedupe) => shop.app.recordBackupFailure(notice, dedupe),
      // Read at each call, so a test can still change the variable after the schedule is built.
      isKeptElsewhere: () => isKeptElsewhere,
    });
  });
  afterEach(async () => {
    // The check and the copy both work on the database, so they must end before it closes.
    await schedule.stop();
    shop.close();
  });

  const copies = () => readdirSync(shop.platform.paths.backups).length;
  const evening = at('2026-03-14T22:10:00');

  it('copies the books once a day', async () => {
    await schedule.tick(evening);
    await schedule.tick(at('2026-03-14T22:20:00'));
    expect([copies(), told]).toEqual([1, ['Daily backup completed']]);
    await schedule.tick(at('2026-03-15T22:10:00'));
    expect(copies()).toBe(2);
  });

  it('says once a month that the copies would be lost with this computer', async () => {
    isKeptElsewhere = false;
    // The March days share one monthly key and April has its own, hence two notices from three
    // runs.
    for (const day of ['03-14', '03-15', '04-01']) await schedule.tick(at(`2026-${day}T12:00:00`));
    const only = 'Your backups are only on this computer';
    expect(told.filter((title) => title !== 'Daily backup completed')).toEqual([only, only]);
    expect(await kept()).toEqual([only, only]);
  });

  /** Twelve hours with a try every ten minutes. */
  async function runOvernight() {
    for (let minutes = 0; minutes < 720; minutes += 10) {
      await schedule.tick(new Date(evening.getTime() + minutes * 60_000));
    }
  }
  /** What whoever signs in later finds in their list. */
  const kept = async () => (await shop.call('notifications.list', {})).rows.map(({ title }) => title);
  const statuses = () => listBackups(shop.db).map(({ kind, status }) => `${kind} ${status}`);

  it('keeps the copy of a day here while the backup drive is unplugged, and says so once', async () => {
    // The database path is a file, so no folder can exist beneath it and the chosen directory
    // fails.
    updateSettings(shop.ctx(), { backup: { directory: join(shop.db.path, 'no folder') } });
    await runOvernight();
    expect(told).toEqual(['The backup folder cannot be used']);
    expect(await kept()).toEqual(told);
    expect(statuses().sort()).toEqual(['scheduled failed', 'scheduled ok']);
  });

  it('says that a stick spoils what is copied to it', async () => {
    updateSettings(shop.ctx(), { backup: { directory: shop.folder } });
    await schedule.tick(evening);
    await expect.poll(() => lastIntegrityCheck(shop.db)).toMatchObject({ ok: true });
    const [copy] = listBackups(shop.db);
    // The check on the second evening picks the latest copy before that evening's own is written,
    // so it meets this halved file.
    truncateSync(copy!.path, copy!.size_bytes / 2);
    await schedule.tick(at('2026-03-15T22:10:00'));
    await expect.poll(() => told).toContain('The backup folder cannot be used');
    // An unreachable folder has the same title; only the body tells the two cases apart.
    expect((await shop.call('notifications.list', {})).rows[0]!.body).toContain('is damaged');
  });

  it('tries again after a failure, and tells and logs it once a day', async () => {
    const { backups } = shop.platform.paths;
    writeFileSync(backups, 'in the way');
    await runOvernight();
    expect(new Set(told)).toEqual(new Set(['Daily backup failed']));
    // Midnight lies within these hours.
    expect([told.length, await kept(), statuses()]).toEqual([2, told, ['scheduled failed']]);
    rmSync(backups);
    await schedule.tick(at('2026-03-15T12:00:00'));
    expect(told.at(-1)).toBe('Daily backup completed');
  });

  it('checks the books with backups switched off too, and says when they are damaged', async () => {
    updateSettings(shop.ctx(), { backup: { enabled: false } });
    // With enforcement off the row goes in although neither value points to an existing row, which
    // makes two violations.
    shop.db.exec('PRAGMA foreign_keys = OFF; INSERT INTO user_roles VALUES (77, 88)');
    await schedule.tick(evening);
    await expect.poll(() => told).toEqual(['The books need checking']);
    expect(lastIntegrityCheck(shop.db)).toMatchObject({ ok: false, message: '2 foreign key violations' });
    expect(getSetting(shop.db, 'last_backup_at', null)).toBeNull();
  });

  it('keeps the good copies while the database is damaged', async () => {
    updateSettings(shop.ctx(), { backup: { keep: 1 } });
    await schedule.tick(evening);
    // Moves the pages from the write-ahead log into the main file; otherwise a page still in the
    // log could hide the damage written below.
    shop.db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    const table = shop.db.prepare(`SELECT rootpage FROM sqlite_schema WHERE name = 'gym_classes'`).get();
    const file = openSync(shop.db.path, 'r+');
    // SQLite numbers pages from 1, so root page 5 would begin at byte 4 × 4096 = 16384.
    writeSync(file, Buffer.alloc(4096, 'Z'), 0, 4096, (Number(table?.rootpage) - 1) * 4096);
    closeSync(file);
    await schedule.tick(at('2026-03-15T22:10:00'));
    expect([copies(), told.includes('The books need checking')]).toEqual([2, true]);
  });

  it('does not take a check that it ended itself for damage', async () => {
    // With today's copy noted as done, the tick returns while the check is still running, and
    // `stop` can end it midway.
    setSetting(shop.db, 'last_backup_at', evening.toISOString());
    await schedule.tick(evening);
    await schedule.stop();
    expect([lastIntegrityCheck(shop.db), told]).toEqual([null, []]);
  });
});
