/**
 * Wording for synchronization: the settings form, the counts, the reasons it is held back, the
 * queue of unsent changes and the request to the tills. Some texts depend on others. The advice
 * for a held push names the "Retry failed" button, so the two must keep the same words, and "about
 * 15 minutes" appears in both the request hint and its confirmation. The lower-case "a record"
 * reads correctly in the {label} slot in mid-sentence. The queue description promises oldest
 * first, which the displayed order has to honour. For attempts, a count of 1 gives "1 attempt" and
 * 3 gives "3 attempts".
 */
export const settingsSync = {
  'settings.sync.title': 'Synchronization',
  'settings.sync.module_off':
    'Synchronization is not switched on for this business. To share records between computers, switch on Cloud synchronization under Modules.',
  'settings.sync.cloud_title': 'Cloud synchronization',
  'settings.sync.cloud_description':
    'Shares sales, stock and other records with the business’s other computers. Selling goes on without a connection, and the changes are sent when it is back.',
  'settings.sync.enabled': 'Synchronize this computer',
  'settings.sync.server_address': 'Server address',
  'settings.sync.server_address_hint': 'Only needed when no sync service is provided for your business.',
  'settings.sync.address_not_allowed':
    'Use an address that starts with https://. Plain http:// works only on the shop’s own network.',
  'settings.sync.interval': 'Full check every (minutes)',
  'settings.sync.interval_hint': 'Usually 1 to 120. Changes are sent as soon as they are made.',
  'settings.sync.no_server':
    'There is no sync server to send to. This computer works on its own and keeps its changes until there is one.',
  'settings.sync.stat.waiting': 'Waiting',
  'settings.sync.stat.failed': 'Failed',
  'settings.sync.stat.conflicts': 'Conflicts',
  'settings.sync.stat.last_sent': 'Last sent',
  'settings.sync.never': 'Never',
  'settings.sync.sync_now': 'Sync now',
  'settings.sync.toast.started': 'Synchronization started',
  'settings.sync.toast.failed': 'Could not synchronize',
  'settings.sync.toast.off': 'Switch synchronization on, enter a server address and save.',
  'settings.sync.held.title': 'Synchronization is held back',
  'settings.sync.held.pull': 'A change to {label} from another computer cannot be stored here yet.',
  'settings.sync.held.pull_fix':
    'Let the other computers synchronize and update them all to the same version. If this stays, contact support.',
  'settings.sync.held.push': 'A change to {label} made on this computer has not reached the server.',
  'settings.sync.held.push_fix':
    'Choose Retry failed below, or open the record and save it again. If this stays, contact support.',
  'settings.sync.held.unnamed': 'a record',
  'settings.sync.held.since': 'Since {when}',
  'settings.sync.queue_title': 'Changes to send',
  'settings.sync.queue_description':
    'Changes made on this computer that the server does not have yet, oldest first.',
  'settings.sync.queue_empty': 'Nothing is waiting to be sent',
  'settings.sync.column.record': 'Record',
  'settings.sync.column.operation': 'Change',
  'settings.sync.column.status': 'Status',
  'settings.sync.column.details': 'Details',
  'settings.sync.column.made': 'Made',
  'settings.sync.operation.upsert': 'Saved',
  'settings.sync.operation.delete': 'Deleted',
  'settings.sync.attempts': '{count, plural, one {# attempt} other {# attempts}}',
  'settings.sync.retry_failed': 'Retry failed',

  'settings.sync.request.title': 'The business’s tills',
  'settings.sync.request.no_tills': 'No tills are linked to this business yet.',
  'settings.sync.request.button': 'Ask every till to sync now',
  'settings.sync.request.hint':
    'Each till picks this up within about 15 minutes and sends its people, products and sales.',
  'settings.sync.request.sent': 'The tills have been asked to sync',
  'settings.sync.request.sent_body': 'Within about 15 minutes.',
  'settings.sync.request.failed': 'The tills could not be asked',
} as const;
