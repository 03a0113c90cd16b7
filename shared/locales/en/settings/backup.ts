/**
 * Texts for unlocking a cloud backup and for showing, copying or changing its recovery key.
 * Earlier keys are listed with the period in which each was used, because a backup opens with the
 * key of its own time, not with the newest one. The hint states the rule for a key of one's own, 8
 * to 10 letters or digits, with empty meaning a random key, so it has to change along with that
 * rule.
 */
export const settingsBackup = {
  'settings.backup.cloud.unlock.title_secret': 'Enter the recovery key or passphrase',
  'settings.backup.cloud.unlock.secret_label': 'Recovery key or backup passphrase',
  'settings.backup.cloud.recovery.hide': 'Hide key',
  'settings.backup.cloud.recovery.change': 'Change key',
  'settings.backup.cloud.recovery.copy': 'Copy',
  'settings.backup.cloud.recovery.copied': 'Recovery key copied',
  'settings.backup.cloud.recovery.since': 'In use since {date}',
  'settings.backup.cloud.recovery.earlier': 'Earlier keys, for backups sent while each was in use:',
  'settings.backup.cloud.recovery.earlier_row': 'backups from {from} to {until}',
  'settings.backup.cloud.recovery.legacy': 'Backups sent before version 1.0.6 open with the old long key:',
  'settings.backup.cloud.recovery.change_title': 'Change the recovery key',
  'settings.backup.cloud.recovery.own': 'Your own key (optional)',
  'settings.backup.cloud.recovery.save': 'Save key',
  'settings.backup.cloud.recovery.make_new': 'Make a new key',
  'settings.backup.cloud.recovery.saved': 'Recovery key changed',
  'settings.backup.cloud.recovery.own_hint':
    '8 to 10 letters or digits. Leave empty to make a new random one.',
} as const;
