/** Asks a supervisor to approve an action with their PIN. */

export {
  type AuthorizationRequest,
  type Authorize,
  AuthorizeDialog,
  useApproval,
  useAuthorization,
} from './authorization.tsx';
