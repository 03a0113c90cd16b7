import type { ErrorCode } from '../shared/errorCodes.ts';
import type { MessageDescriptor, MessageParams } from '../shared/i18n/descriptor.ts';
import { msg } from '../shared/i18n/descriptor.ts';
import { englishOf } from '../shared/i18n/english.ts';
import type { ServiceContext, SessionUser } from './context.ts';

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

/** SQLite's PERM, BUSY, LOCKED, READONLY and CANTOPEN, and how the system says the same of a file or folder. */
const OUT_OF_REACH: readonly unknown[] = [3, 5, 6, 8, 14, 'EACCES', 'EPERM', 'EBUSY', 'EROFS'];

/** Whether another program holds the database, or this one may not open or change it. That says nothing of the data. */
export function isOutOfReach(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  // The lowest byte is the kind of failure, the rest its details.
  const kind = (sqliteCode(error) ?? 0) & 0xff;
  return (
    OUT_OF_REACH.includes(kind) ||
    ('code' in error && OUT_OF_REACH.includes(error.code)) ||
    isOutOfReach(error.cause)
  );
}

function sqliteCode(error: unknown): number | undefined {
  return error instanceof Error && 'errcode' in error ? Number(error.errcode) : undefined;
}

export function requireUser(ctx: ServiceContext): SessionUser {
  if (!ctx.user) throw new AppError('unauthenticated', msg('errors.unauthenticated'), undefined, 401);
  return ctx.user;
}
