export const errorsData = {
  'errors.backup.not_written': 'The backup could not be created. Check that the backup folder is writable.',
  'errors.data_reset.system_data_changed':
    'The reset would have changed system data, so nothing was removed.',
} as const;
