import type { ErrorCode } from '../../../shared/errorCodes.ts';
import { english } from '../../../shared/i18n/english.ts';
import { AppError } from '../../errors.ts';

/** Every failure of a call to the cloud service. */
export class ApiError extends Error {
  override readonly name = 'ApiError';
  /** The reply's HTTP status; 0 when no usable reply came. */
  readonly status: number;
  /** The server's code, or "api_error", "offline", "timeout", "stopped" or "empty_stream". */
  readonly code: string;
  /** The whole JSON body of a refusal. */
  readonly details: Record<string, unknown>;

  constructor(status: number, message: string, code = 'api_error', details: Record<string, unknown> = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.details = details;
  }
}

export function refusal(status: number, body: unknown): ApiError {
  const details: Record<string, unknown> = typeof body === 'object' ? { ...body } : {};
  const text = (value: unknown) => (typeof value === 'string' && value ? value : undefined);
  return new ApiError(
    status,
    text(details.message) ?? english('errors.stored.server_returned', { status_code: String(status) }),
    text(details.code),
    details,
  );
}

export function noReply(timedOut: boolean): ApiError {
  return timedOut
    ? new ApiError(0, english('errors.stored.timeout'), 'timeout')
    : new ApiError(0, english('errors.stored.offline'), 'offline');
}

export function hasStatus(error: unknown, ...statuses: number[]): error is ApiError {
  return error instanceof ApiError && statuses.includes(error.status);
}

/** Lets the screen show why a call failed, with the service's own code and words. Other errors pass unchanged. */
export function rethrowAsRefusal(error: unknown): never {
  throw error instanceof ApiError
    ? new AppError(error.code as ErrorCode, error.message, error.details)
    : error;
}
