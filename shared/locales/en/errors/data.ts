export const errorsData = {
  'errors.data_reset.system_data_changed':
    'The reset would have changed system data, so nothing was removed.',
} as const;
