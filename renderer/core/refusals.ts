import type { ErrorCode } from '../../shared/errorCodes.ts';
import type { MessageParams } from '../../shared/i18n/descriptor.ts';
import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import { date, dateTime } from './formatting.ts';
import { currentT } from './language.ts';

/** A failed request as a page receives it. Compare `code`; show `errorMessage(error)`. */
export type PosError = {
  name: 'PosError';
  code: ErrorCode;
  message: string;
  details?: unknown;
  key?: string;
  params?: MessageParams;
};

export function isPosError(value: unknown): value is PosError {
  return typeof value === 'object' && value !== null && 'code' in value && 'message' in value;
}

/** The message for the user, in the screen's language, for any kind of failure. */
export function errorMessage(failure: unknown): string {
  const t = currentT();
  if (isPosError(failure))
    return failure.key ? t.tk(failure.key, withShownDates(failure.params), failure.message) : failure.message;
  return failure instanceof Error ? failure.message : t.t('common.errors.unexpected');
}

const STORED_DATE = /^\d{4}-\d\d-\d\d(T\d\d:\d\d:\d\d(\.\d+)?Z)?$/;

/** The main process names days and times as they are stored; a reader gets them as on the rest of the screen. */
function withShownDates(params: MessageParams = {}): MessageParams {
  return Object.fromEntries(
    Object.entries(params).map(([name, value]) => {
      if (typeof value !== 'string' || !STORED_DATE.test(value)) return [name, value];
      return [name, value.length === 10 ? date(value) : dateTime(value)];
    }),
  );
}

export function errorCode(failure: unknown): ErrorCode {
  return isPosError(failure) ? failure.code : 'unexpected';
}

/** The permission that needs a supervisor's approval, if that is why the request failed. */
export function needsAuthorization(failure: unknown): PermissionCode | null {
  if (!isPosError(failure) || failure.code !== 'authorization_required') return null;
  const { permission } = (failure.details ?? {}) as { permission?: PermissionCode };
  return permission ?? 'settings.manage';
}
