/** Texts that the screens of several trades share. */
export const tradesWork = {
  'trades.update_failed': 'Could not make the change',
  'trades.details_of': 'Details of {ref}',
  'trades.more_details': 'More details',
  'trades.deposits_taken': 'Deposits taken',
  'trades.deposit_voided': 'Voided',
  'trades.deposit_void.action': 'Void',
  'trades.deposit_void.action_for': 'Void deposit {receipt}',
  'trades.deposit_void.title': 'Void deposit {receipt}?',
  'trades.deposit_void.explainer':
    'The whole receipt of {amount} is cancelled, and the money goes back to the customer. This cannot be undone.',
  'trades.deposit_void.submit': 'Void deposit',
  'trades.deposit_void.done': 'Deposit voided',
  'trades.deposit_void.failed': 'Could not void the deposit',
} as const;
