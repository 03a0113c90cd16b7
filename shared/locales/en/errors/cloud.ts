export const errorsCloud = {
  'errors.cloud_backup.no_copy_opened':
    'None of the backups opened with that. They were locked on: {devices}. Each device shows its recovery key under Settings › Backup.',
  'errors.join.inactive_person': 'That person is switched off at {business}. Ask an owner or administrator.',
  'errors.join.not_allowed':
    'Only an owner or administrator of {business} can add a computer. Ask one of them to sign in here instead.',
  'errors.join.sent_body': '{device} has joined the business, signed in by {person}.',
  'errors.join.sent_title': 'Books sent to a new computer',
  'errors.sync.entry_missing': 'That change is no longer waiting to be sent.',
  'errors.sync.request_unavailable':
    'This device is not connected to Zorvaline, so it cannot ask the tills to sync.',
  'errors.web.already_set_up': 'This business is already set up here.',
  'errors.web.backup_key_needed': 'Enter the backup passphrase or the recovery key.',
  'errors.cloud_backup.none_online': 'There are no online backups of this business yet.',
  'errors.join.unknown_person':
    'This till does not know that person yet. Open Settings › Synchronization on the till where they were added and choose Sync now, then try again.',
  'errors.cloud_backup.recovery_key_rules': 'A recovery key is 8 to 10 letters or digits.',
  'errors.web.unexpected': 'The business could not be reached. Try again.',
  'errors.api_keys.needs_cloud':
    'API keys live in the cloud. Connect this till to the internet and sign in to Zorvaline first.',
  'errors.api_keys.refused': 'The server refused the request: {reason}',
  'errors.cloud_backup.copy_did_not_arrive_whole_try': 'The copy did not arrive whole. Try again.',
  'errors.cloud_backup.copy_locked_another_computer_enter':
    'This copy was locked on another computer. Enter that computer’s recovery key.',
  'errors.cloud_backup.copy_locked_business_passphrase_enter':
    'This copy is locked with the business’s backup passphrase. Enter it to go on.',
  'errors.cloud_backup.file_not_zorvaline_cloud_backup': 'This file is not a Zorvaline online backup.',
  'errors.cloud_backup.there_nowhere_online_keep_backups':
    'There is nowhere online to keep backups yet. Sign in to Zorvaline first.',
  'errors.join.bad_key': 'That link between the tills is not valid any more. Join again.',
  'errors.notices.acknowledge_first': 'Choose “I understand” to close this notice.',
  'errors.platform.only_owner_open_copy_passphrase_recovery':
    'Only the owner can open a copy with its passphrase or recovery key.',
  'errors.platform.use_https_address_http_only_server':
    'Use an https address. Plain http works only for a server on this computer.',
} as const;
