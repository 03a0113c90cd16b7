import { existsSync } from 'node:fs';
import { dirname, resolve } from 'node:path';

import { english } from '../../../shared/i18n/english.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { isDiskFull } from '../../errors.ts';
import { pruneRequestKeys } from '../../ipc/once.ts';
import { type Clock, Loop } from '../../platform/loops.ts';
import { platform } from '../../platform/platform.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import { getSettings } from '../settings/settings.ts';
import { ownCopies } from './backupLog.ts';
import { copyAtStart, createBackup, pruneBackups } from './backups.ts';
import { areOnOneDisk } from './diskSpace.ts';
import { inspectBooks, inspectInChildProcess } from './inspection.ts';
import { lastIntegrityCheck, storeIntegrityCheck } from './integrityCheck.ts';

const MINUTE = 60_000;

const dayOf = (moment: Date) => moment.toISOString().slice(0, 10);

export type BackupNotice = {
  kind: 'backup';
  title: string;
  body?: string;
  level: 'success' | 'warning' | 'error';
};

/** What the schedule needs of the application. */
export type BackupHost = {
  readonly db: NodeSqliteDriver;
  broadcast(event: 'event.notification', payload: BackupNotice): void;
  /** Keeps the notice for those who are not here now. False when there is one with this key already. */
  recordBackupFailure(notice: BackupNotice, dedupe: string): boolean;
  /** Whether the records are also online or on a sync server, so that they outlast this computer. */
  isKeptElsewhere(): boolean;
  /** Hands a fresh copy on to be kept online; it never fails the backup. */
  copyBackupOnline?(file: string): void;
};

/**
 * Whether the daily run is due: the chosen hour, by the computer's clock, has come since the last one. A computer
 * that was off at that hour catches up when it is on again, and still keeps to the hour that evening.
 */
export function backupDue(moment: Date, hour: number, last: string | null | undefined): boolean {
  const latest = new Date(moment);
  latest.setHours(hour, 0, 0, 0);
  if (latest > moment) latest.setDate(latest.getDate() - 1);
  const ran = Date.parse(last ?? '');
  // A time to come was written while the clock stood wrong.
  return !(ran >= latest.getTime() && ran <= moment.getTime());
}

export function integrityDue(moment: Date, hour: number, last: { at: string } | null): boolean {
  if (last?.at.slice(0, 10) === moment.toISOString().slice(0, 10)) return false;
  return backupDue(moment, hour, last?.at);
}

/** Looks after the books while the program runs: their daily copy and their daily check. */
export class BackupSchedule {
  #host: BackupHost;
  #loop: Loop;
  #check: { stop: AbortController; done: Promise<boolean> } | null = null;
  #copying: Promise<void> | null = null;
  #told = '';

  constructor(host: BackupHost, clock?: Clock) {
    this.#host = host;
    this.#loop = new Loop('The backup schedule', () => this.tick(), clock);
  }

  /** Begins anew when it runs already. */
  start(): void {
    this.#loop.start({ every: 10 * MINUTE, first: MINUTE });
  }

  /** Before the books close: ends a check, and waits for a copy that is being written. */
  async stop(): Promise<void> {
    this.#loop.stop();
    this.#check?.stop.abort();
    await Promise.all([this.#check?.done, this.#copying]);
  }

  async tick(moment = new Date()): Promise<void> {
    const { db } = this.#host;
    const { backup, onboarded } = getSettings(db);
    // Copies of an empty database would in time push out those of the business that was here.
    if (!onboarded) return;
    this.checkDatabaseDaily(moment, backup.hour);
    try {
      pruneRequestKeys(this.#host);
    } catch (error) {
      platform().log.warn('Old request keys could not be cleared', error);
    }
    if (!backup.enabled || !backupDue(moment, backup.hour, getSetting(db, 'last_backup_at', null))) return;
    this.#copying = this.#backUp(moment).finally(() => {
      this.#copying = null;
    });
    await this.#copying;
  }

  /**
   * Once the window is open: the check that the start did not wait for, and the copy that every start leaves. Copies
   * of a damaged database would push out the good ones.
   */
  async lookAfterStart({ checkDue, copyDue }: { checkDue: boolean; copyDue: boolean }): Promise<void> {
    if (checkDue && !(await this.#startCheck('quick', new Date()))) return;
    if (copyDue) await this.#copyAtStart();
  }

  async #copyAtStart(): Promise<void> {
    this.#copying = copyAtStart(this.#host.db)
      .catch((error) => this.#tellFailure(error, new Date()))
      .finally(() => {
        this.#copying = null;
      });
    await this.#copying;
  }

  async #backUp(moment: Date): Promise<void> {
    const { db } = this.#host;
    const { keep } = getSettings(db).backup;
    try {
      const { path, notice } = await this.#copyAnywhere();
      // It tells whether the copy is damaged, and older ones are needed.
      await this.#check?.done;
      await pruneBackups(db, keep);
      this.#host.copyBackupOnline?.(path);
      setSetting(db, 'last_backup_date', dayOf(moment));
      setSetting(db, 'last_backup_at', moment.toISOString());
      if (notice.level === 'error') this.#tellOnce(`backup:failed:${dayOf(moment)}`, notice);
      else {
        this.#host.broadcast('event.notification', notice);
        if (!this.#host.isKeptElsewhere() && (await areOnOneDisk(path, db.path))) this.#tellOnlyHere(moment);
      }
    } catch (error) {
      platform().log.error('Scheduled backup failed', error);
      this.#tellFailure(error, moment);
    }
  }

  /** A drive that is not plugged in must not cost the day its copy: that one goes to the program's own folder. */
  async #copyAnywhere(): Promise<{ path: string; notice: BackupNotice }> {
    const { db } = this.#host;
    const { directory } = getSettings(db).backup;
    try {
      const { path } = await createBackup(db, 'scheduled', directory);
      const title = english('notifications.notice.backup_done');
      return { path, notice: { kind: 'backup', title, level: 'success' } };
    } catch (error) {
      if (!directory) throw error;
      const { path } = await createBackup(db, 'scheduled');
      const title = english('notifications.notice.backup_folder_missing');
      const body = isDiskFull(error)
        ? english('notifications.notice.backup_no_room')
        : english('notifications.notice.backup_kept_here');
      return { path, notice: { kind: 'backup', title, body, level: 'error' } };
    }
  }

  #tellFailure(error: unknown, moment: Date): void {
    const body = isDiskFull(error)
      ? english('notifications.notice.backup_no_room')
      : english('notifications.notice.check_backup_folder');
    const title = english('notifications.notice.backup_failed');
    this.#tellOnce(`backup:failed:${dayOf(moment)}`, { kind: 'backup', title, body, level: 'error' });
  }

  /** Once a month: whoever hears every evening that the backup is done believes that it is safe. */
  #tellOnlyHere(moment: Date): void {
    const title = english('notifications.notice.backup_only_here');
    const body = english('notifications.notice.backup_only_here_why');
    const month = dayOf(moment).slice(0, 7);
    this.#tellOnce(`backup:only-here:${month}`, { kind: 'backup', title, body, level: 'warning' });
  }

  /** A copy that fails is tried again every few minutes, and people hear of it once a day. */
  #tellOnce(key: string, notice: BackupNotice): void {
    if (this.#told === key) return;
    try {
      if (!this.#host.recordBackupFailure(notice, key)) return;
    } catch (error) {
      // The disk may be full, or the database damaged.
      platform().log.warn('A notice of a failure could not be kept', error);
    }
    this.#told = key;
    this.#host.broadcast('event.notification', notice);
  }

  /** Starts the full check of the books when it is due and none is running. */
  checkDatabaseDaily(moment: Date, hour: number): void {
    if (this.#check || !integrityDue(moment, hour, lastIntegrityCheck(this.#host.db))) return;
    void this.#startCheck('thorough', moment);
  }

  /** Answers whether the database is sound. */
  #startCheck(kind: 'quick' | 'thorough', moment: Date): Promise<boolean> {
    const stop = new AbortController();
    const done = this.#checkDatabase(kind, stop.signal, dayOf(moment)).finally(() => {
      this.#check = null;
    });
    this.#check = { stop, done };
    return done;
  }

  async #checkDatabase(kind: 'quick' | 'thorough', stop: AbortSignal, day: string): Promise<boolean> {
    const { db } = this.#host;
    const copy = kind === 'thorough' ? latestCopyInFolder(db) : undefined;
    try {
      const result = await inspectInChildProcess(kind, db.path, stop);
      // One that we ended ourselves says nothing about the books.
      if (stop.aborted) return false;
      if (result.unfinished) throw new Error(result.message);
      // A quick check that passes does not stand in for the daily one.
      if (kind === 'thorough' || !result.ok) storeIntegrityCheck(db, result);
      if (result.ok) {
        platform().log.info(`The ${kind} check of the database found nothing wrong`);
        await this.#checkCopy(copy, stop, day);
        return true;
      }
      platform().log.error(`The ${kind} check of the database found a problem: ${result.message}`);
      const body = english('notifications.notice.books_problem');
      const title = english('notifications.notice.books_need_checking');
      this.#tellOnce(`integrity:failed:${day}`, { kind: 'backup', title, body, level: 'error' });
    } catch (error) {
      platform().log.warn('The check of the database could not run', error);
    }
    return false;
  }

  /** A drive that has gone bad takes each copy without a word, and loses it. */
  async #checkCopy(copy: string | undefined, stop: AbortSignal, day: string): Promise<void> {
    if (!copy) return;
    const { ok, unfinished, message } = await inspectBooks(copy, stop);
    if (ok || unfinished || stop.aborted || !existsSync(copy)) return;
    platform().log.error(`The backup ${copy} is damaged: ${message}`);
    const title = english('notifications.notice.backup_folder_missing');
    const body = english('notifications.notice.backup_spoilt');
    this.#tellOnce(`backup:spoilt:${day}`, { kind: 'backup', title, body, level: 'error' });
  }
}

/** In the folder that the owner chose, while it can be reached. */
function latestCopyInFolder(db: NodeSqliteDriver): string | undefined {
  const { directory } = getSettings(db).backup;
  const isThere = ({ path }: { path: string }) => dirname(path) === resolve(directory!) && existsSync(path);
  return directory ? ownCopies(db).find(isThere)?.path : undefined;
}
