/**
 * Holds the English messages for backups and restores, for clearing groups of records, and for
 * deleting or restoring single records from the recycle area. Many of the reset texts end by
 * saying that nothing was removed, so they are true only when the reset stops before deleting or
 * undoes its work completely. Code that raises one of them after a partial delete would misinform
 * the user. The texts also name screens such as Settings › Backup and Users & Roles, and have to
 * follow if those are renamed.
 */
export const errorsData = {
  'errors.backup.not_written': 'The backup could not be created. Check that the backup folder is writable.',
  'errors.backup.no_room':
    'There is not enough room on the disk for another backup. Free some space, or choose another backup folder in Settings › Backup.',
  'errors.backup.no_room_to_restore':
    'There is not enough room on this computer for a copy of that backup. Free some space and try again.',
  'errors.backup.not_copied_whole': 'The backup could not be copied whole. Check the drive that it is on.',
  'errors.backup.already_restoring': 'A backup is being checked or restored already.',
  'errors.backup.restoring': 'A backup is being restored. Wait until Zorvaline has started again.',
  'errors.data_reset.system_data_changed':
    'The reset would have changed system data ({what}), so nothing was removed.',
  'errors.data_reset.backup_failed':
    'The backup failed, so nothing was removed. Check the backup folder in Settings › Backup and try again.',
  'errors.data_reset.cloud_unreachable':
    'The cloud service cannot be reached, so nothing was removed: your other devices would send the records back. Connect to the internet and try again.',
  'errors.data_reset.links_broken': 'Some records would point to missing ones, so nothing was removed.',
  'errors.data_reset.links_unresolved':
    'The records that depend on your choice could not be worked out, so nothing was removed.',
  'errors.data_reset.no_owner_left': 'No owner account would be left, so nothing was removed.',
  'errors.data_reset.not_acknowledged': 'Confirm that you understand the reset cannot be undone.',
  'errors.data_reset.nothing_chosen': 'Choose at least one group of records to clear.',
  'errors.data_reset.owner_only': 'Only an owner can reset the data.',
  'errors.data_reset.password_needed': 'Your account has no password. Set one under Users & Roles first.',
  'errors.data_reset.phrase_mismatch': 'Type the business name exactly as shown: {phrase}',
  'errors.data_reset.plan_changed':
    'Other records depend on your choice. Check the list again before you confirm.',
  'errors.data_reset.rows_remain':
    '{count, plural, one {# record} other {# records}} could not be cleared, so nothing was removed.',
  'errors.data_reset.unknown_group': 'There is no group of records called “{group}”.',
  'errors.data_reset.wrong_password': 'That password is not correct.',
  'errors.recycle.give_reason_permanently_deleting': 'Give a reason for deleting this record permanently.',
  'errors.recycle.kind_record_cannot_permanently_deleted':
    'This kind of record cannot be deleted permanently.',
  'errors.recycle.kind_record_cannot_restored': 'This kind of record cannot be restored.',
  'errors.recycle.meta_label_must_deleted_before':
    '{meta_label} must be deleted before it can be deleted permanently.',
  'errors.recycle.meta_label_not_deleted': '{meta_label} is not deleted.',
  'errors.recycle.meta_label_still_referenced_other_records':
    '{meta_label} cannot be deleted permanently: other records still refer to it.',
  'errors.recycle.only_super_admin_someone_granted':
    'Only the owner, or someone given that permission, can delete records permanently.',
} as const;
