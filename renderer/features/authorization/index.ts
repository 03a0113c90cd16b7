/** Asks a supervisor to approve an action with their PIN. */

export { type AuthorizationRequest, AuthorizeDialog, useAuthorization } from './authorization.tsx';
