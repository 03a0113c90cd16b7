/*
 * Gives each test its own migrated SQLite file, and a service context to call services with. The
 * migrations run once in a process, into a template that later calls copy. The template stays
 * until the process exits, while each copy goes when its `close` is called.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import type { ServiceContext, SessionUser } from '../context.ts';
import { type NodeSqliteDriver, openDatabase } from '../db/driver.ts';
import { runMigrations } from '../db/migrate.ts';
import { MIGRATIONS } from '../db/migrations/index.ts';

let template: string | null = null;

/** A migrated database without rows, in a temporary folder that `close` removes. */
export function openEmptyDatabase(): { db: NodeSqliteDriver; folder: string; close: () => void } {
  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-database-'));
  template ??= createMigratedTemplate();
  const path = join(folder, 'database.sqlite');
  copyFileSync(template, path);
  const db = openDatabase(path);
  // The database is closed first, so that its file is no longer open when the folder is removed.
  const close = () => {
    db.close();
    rmSync(folder, { recursive: true, force: true });
  };
  return { db, folder, close };
}

function createMigratedTemplate(): string {
  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-database-'));
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  const path = join(folder, 'database.sqlite');
  const db = openDatabase(path);
  runMigrations(db, MIGRATIONS);
  // Only this one file is copied, so the connection must be closed before the first copy.
  db.close();
  return path;
}

const OWNER: SessionUser = {
  id: 1,
  username: 'owner',
  full_name: 'Ada Owner',
  roles: ['super_admin'],
  role_names: ['Super Admin'],
  permissions: ['*'],
  is_super_admin: true,
  branch_ids: [],
  branch_id: null,
  avatar_path: null,
  language: null,
};

/** A service context with the owner as its user. */
export function asOwner(db: NodeSqliteDriver, seen: Partial<ServiceContext> = {}): ServiceContext {
  // `seen` comes last, so a test can replace any of these fields, the user included.
  return {
    db,
    user: OWNER,
    branchId: null,
    deviceId: 'this-till',
    origin: { device: null, ip: null },
    ...seen,
  };
}
