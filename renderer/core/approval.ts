import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import { errorMessage, needsAuthorization } from './refusals.ts';

export type AuthorizationRequest = {
  /** What the approver must be allowed to do. */
  permission: PermissionCode;
  title?: string;
  /** What is being approved, in a line. Without it, the refusal says so. */
  message?: string;
};

/** Answers the approver's user id, to be sent as `authorized_by`; null when nobody approved. */
export type Authorize = (request: AuthorizationRequest) => Promise<number | null>;

/**
 * Sends a request, and once more if it needs a supervisor and one approves; false when nobody does. What would be refused
 * anyway is so before anybody types a PIN.
 */
export async function sendWithApproval<Answer>(
  authorize: Authorize,
  words: Omit<AuthorizationRequest, 'permission'>,
  send: (authorizedBy?: number) => Promise<Answer>,
): Promise<Answer | false> {
  try {
    return await send();
  } catch (failure) {
    const permission = needsAuthorization(failure);
    if (!permission) throw failure;
    const approver = await authorize({ permission, message: errorMessage(failure), ...words });
    return approver !== null && send(approver);
  }
}
