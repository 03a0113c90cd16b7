/** Asks a supervisor to approve an action with their PIN. */

export {
  type AuthorizationRequest,
  type Authorize,
  AuthorizeDialog,
  sendWithApproval,
  useApproval,
  useAuthorization,
} from './authorization.tsx';
