export const errorsCloud = {
  'errors.cloud_backup.no_copy_opened':
    'None of the backups opened with that. They were locked on: {devices}. Each device shows its recovery key under Settings › Backup.',
  'errors.join.inactive_person': 'That person is switched off at {business}. Ask an owner or administrator.',
  'errors.join.not_allowed':
    'Only an owner or administrator of {business} can add a computer. Ask one of them to sign in here instead.',
  'errors.join.sent_body': '{device} has joined the business, signed in by {person}.',
  'errors.join.sent_title': 'Books sent to a new computer',
  'errors.sync.request_unavailable':
    'This device is not connected to Zorvaline, so it cannot ask the tills to sync.',
  'errors.web.already_set_up': 'This business is already set up here.',
  'errors.web.backup_key_needed': 'Enter the backup passphrase or the recovery key.',
  'errors.cloud_backup.none_online': 'There are no online backups of this business yet.',
  'errors.join.unknown_person':
    'This till does not know that person yet. Open Settings › Synchronization on the till where they were added and choose Sync now, then try again.',
  'errors.cloud_backup.recovery_key_rules': 'A recovery key is 8 to 10 letters or digits.',
  'errors.web.unexpected': 'The business could not be reached. Try again.',
} as const;
