/** Asks a supervisor to approve an action with their PIN. */

export {
  AuthorizeDialog,
  useApproval,
  useAuthorization,
} from './authorization.tsx';
