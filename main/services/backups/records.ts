import type { Tables } from '../../db/tables.ts';

/** What the channels of the backups answer. */
export interface BackupAnswers {
  'backup.list': BackupEntry[];
  'backup.create': BackupEntry;
  'backup.validate': { ok: boolean; message: string };
  'backup.restore': { restored: false } | { restored: true; from: string; previous: string };
  'backup.chooseFile': { path: string | null };
  'backup.stopRestore': { ok: true };
}

/** An attempt to copy the books, and whether its file is still there. */
export type BackupEntry = Tables['backups_log'] & { exists: boolean };
