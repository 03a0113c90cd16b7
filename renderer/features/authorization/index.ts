/** Asks a supervisor to approve an action with their PIN. */

export {
  type AuthorizationRequest,
  type Authorize,
  AuthorizeDialog,
  useAuthorization,
} from './authorization.tsx';
