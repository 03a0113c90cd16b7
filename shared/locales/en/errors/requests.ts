/**
 * Pairs fixed keys with the English text for requests that are refused or fail in a general way,
 * such as a missing sign-in, a missing right, a duplicate or a full disk. Code refers to the key,
 * so a sentence can be reworded without touching its users, while a renamed key breaks them. Only
 * `errors.permission_named` has a slot: {right} must be supplied, and `errors.permission` says
 * much the same without naming a right. The `as const` keeps each key and text as a readonly
 * literal type, from which the exact set of keys can be derived.
 */
export const errorsRequests = {
  'errors.session_ended': 'Your session has ended. Sign in again.',
  'errors.unauthenticated': 'Sign in first.',
  'errors.permission_named':
    'This needs the right “{right}”, which your role does not have. Somebody who manages users can give it.',
  'errors.permission': 'You are not allowed to do this. Ask an administrator.',
  'errors.forbidden': 'You are not allowed to do this.',
  'errors.invalid_credentials': 'That username or password is not right.',
  'errors.user_inactive': 'This account is switched off. Ask an administrator.',
  'errors.duplicate': 'Something with the same name, code or number already exists.',
  'errors.in_use': 'This is still in use elsewhere, so it cannot be removed.',
  'errors.busy': 'Your data is in use just now. Try again in a moment.',
  'errors.schema':
    'Your data does not fit this version of Zorvaline. Restart it, and contact support if this stays.',
  'errors.disk_full': 'There is no space left on the disk. Free some space, then try again.',
  'errors.not_writable': 'Nothing can be saved there. Choose another folder or another name.',
  'errors.unexpected': 'Something went wrong. Try again.',
  'errors.ipc.action_not_available': 'This action is not available.',
  'errors.ipc.action_not_available_version': 'This action is not available in this version.',
  'errors.ipc.feature_not_enabled_your_business': 'This feature is not enabled for your business.',
} as const;
