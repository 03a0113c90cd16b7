/** Said by the process that checks backups. It imports only this, because a start waits for it. */
export const errorsBackupCheck = {
  'errors.stored.backup_not_read': 'The file could not be read',
  'errors.stored.backup_gone': 'That backup file no longer exists',
  'errors.stored.backup_damaged': 'The backup is damaged ({problem})',
  'errors.stored.backup_foreign': 'This file is damaged, or is not a Zorvaline backup.',
  'errors.stored.backup_newer':
    'The backup comes from a newer version. Update Zorvaline on this computer first.',
  'errors.stored.backup_valid': 'Valid backup · schema version {version} · {sales} sales',
  'errors.stored.backup_doubtful': 'These records may be missing or out of date: {records}',
} as const;
