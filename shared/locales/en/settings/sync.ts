export const settingsSync = {
  'settings.sync.request.title': 'The business’s tills',
  'settings.sync.request.no_tills': 'No tills are linked to this business yet.',
  'settings.sync.request.button': 'Ask every till to sync now',
  'settings.sync.request.hint':
    'Each till picks this up within about 15 minutes and sends its people, products and sales.',
  'settings.sync.request.sent': 'The tills have been asked to sync',
  'settings.sync.request.sent_body': 'Within about 15 minutes.',
  'settings.sync.request.failed': 'The tills could not be asked',
} as const;
