/**
 * Texts for the list of deleted records, from which a record can be restored or deleted for good.
 * There are two descriptions, so that people who are not offered permanent deletion do not read
 * about it. The kinds are keyed by plural names but worded in the singular, so a purge can read
 * "Product: Rye bread". The empty message lists the same six kinds in prose, so a new kind needs a
 * change in both places. The warning says that a purge cannot be undone and that the audit log
 * keeps a copy.
 */
export const settingsDeleted = {
  'settings.deleted.title': 'Deleted records',
  'settings.deleted.description_purge':
    'Bring back what was deleted by mistake, or delete it for good. Products come back inactive.',
  'settings.deleted.description_no_purge':
    'Bring back what was deleted by mistake. Products come back inactive.',
  'settings.deleted.empty_title': 'No deleted records',
  'settings.deleted.empty_message':
    'Deleted products, categories, brands, customers, suppliers and promotions appear here.',
  'settings.deleted.column.name': 'Name',
  'settings.deleted.column.kind': 'Kind',
  'settings.deleted.column.deleted': 'Deleted',
  'settings.deleted.kind.products': 'Product',
  'settings.deleted.kind.categories': 'Category',
  'settings.deleted.kind.brands': 'Brand',
  'settings.deleted.kind.customers': 'Customer',
  'settings.deleted.kind.suppliers': 'Supplier',
  'settings.deleted.kind.promotions': 'Promotion',
  'settings.deleted.restore': 'Restore',
  'settings.deleted.purge': 'Delete for good',
  'settings.deleted.purge_title': 'Delete this record for good?',
  'settings.deleted.purge_description': '{kind}: {name}',
  'settings.deleted.purge_warning':
    'It is removed from this computer and cannot be restored. The audit log keeps a copy with your reason.',
  'settings.deleted.reason': 'Reason',
  'settings.deleted.reason_placeholder': 'For example: entered twice',
  'settings.deleted.toast.restored': '{name} restored',
  'settings.deleted.toast.restore_failed': 'Could not restore the record',
  'settings.deleted.toast.purged': '{name} deleted for good',
  'settings.deleted.toast.purge_failed': 'Could not delete the record',
} as const;
