import type { ErrorCode } from '../shared/errorCodes.ts';
import type { MessageDescriptor, MessageParams } from '../shared/i18n/descriptor.ts';
import { msg } from '../shared/i18n/descriptor.ts';
import { englishOf } from '../shared/i18n/english.ts';
import type { ServiceContext, SessionUser } from './context.ts';
import { sqliteCode } from './sqliteErrors.ts';

/** An expected failure, thrown by services. Screens and callers check its code, never its text. */
export class AppError extends Error {
  override readonly name = 'AppError';
  readonly code: ErrorCode;
  readonly key?: string;
  readonly params?: MessageParams;
  readonly details?: unknown;
  readonly status: number;

  constructor(code: ErrorCode, message: string | MessageDescriptor, details?: unknown, status = 400) {
    super(englishOf(message));
    this.code = code;
    this.details = details;
    this.status = status;
    if (typeof message !== 'string') {
      this.key = message.key;
      if (message.params) this.params = message.params;
    }
  }
}

/** Input that the user can correct. */
export function invalid(message: string | MessageDescriptor, details?: unknown): AppError {
  return new AppError('validation', message, details, 422);
}

/** A record that does not exist, or no longer does. */
export function notFound(message: string | MessageDescriptor, details?: unknown): AppError {
  return new AppError('not_found', message, details, 404);
}

/** A server with several addresses fails with an error for each of them, and no message of its own. */
export function errorText(error: unknown): string {
  if (error instanceof AggregateError && !error.message) return errorText(error.errors[0]);
  return error instanceof Error ? error.message : String(error);
}

/** How SQLite and the system say that there is no space left. */
const DISK_FULL = /disk is full|ENOSPC|EDQUOT/i;
/** SQLite speaks only of an I/O error when the file that its connections share does not fit on the disk any more. */
const NO_SPACE_TO_SHARE = 4874;

export function isDiskFull(error: unknown): boolean {
  if (error instanceof AppError && error.status === 507) return true;
  if (DISK_FULL.test(errorText(error)) || sqliteCode(error) === NO_SPACE_TO_SHARE) return true;
  return error instanceof Error && isDiskFull(error.cause);
}

/** For a note beside the work: without space for it, people can at least go on reading. */
export function unlessDiskFull(write: () => void): void {
  try {
    write();
  } catch (error) {
    if (!isDiskFull(error)) throw error;
  }
}

export function requireUser(ctx: ServiceContext): SessionUser {
  if (!ctx.user) throw new AppError('unauthenticated', msg('errors.unauthenticated'), undefined, 401);
  return ctx.user;
}
