import type { ErrorCode } from '../../shared/errorCodes.ts';
import type { MessageParams } from '../../shared/i18n/descriptor.ts';
import type { MessageKey } from '../../shared/i18n/keys.ts';
import { sayAgain } from '../../shared/i18n/sayAgain.ts';
import type { Translator } from '../../shared/i18n/translator.ts';
import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import { date } from './formatting.ts';
import { currentT } from './language.ts';
import { knownFieldName } from './recordName.ts';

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

/** The parameters that bring words of the main process, which are English, in place of a name or a figure. */
const WORDS = new Set([
  'mod_label',
  'meta_label',
  'module',
  'who',
  'open',
  'answer_problem',
  'err',
  'fraction',
  'problem',
]);

/** Those that bring a day as it is stored. */
const DAYS = new Set(['date', 'expires_at', 'valid_until']);

/** The refusals that name a field of the request by its path ("lines quantity"), and what says it without the name. */
const FIELD_REFUSALS: Readonly<Record<string, MessageKey>> = {
  'errors.validation.field_required': 'errors.validation.required',
  'errors.validation.field_invalid': 'errors.validation.invalid',
};

function fieldRefusal(t: Translator, key: string, path: string): string {
  const name = knownFieldName(t, path.slice(path.lastIndexOf(' ') + 1));
  if (!name) return t.tk(FIELD_REFUSALS[key]!);
  return t.tk(key, { field: name.replace(/^\p{L}/u, (first) => first.toUpperCase()) });
}

function inReadersWords(params: MessageParams, t: Translator): MessageParams {
  const entries = Object.entries(params).map(([name, value]) => {
    if (typeof value !== 'string') return [name, value];
    return [name, WORDS.has(name) ? sayAgain(t, value) : DAYS.has(name) ? date(value) : value];
  });
  return Object.fromEntries(entries);
}

/** What the main process stored in English, such as why a message could not be sent, in the screen's language. */
export function storedText(text: string): string {
  return sayAgain(currentT(), text);
}

/** Names the right that somebody lacks, and who can help. */
export function missingRight(permission: PermissionCode): string {
  const { t, tk } = currentT();
  return t('errors.permission_named', {
    right: tk(`business.permission.${permission}`, undefined, permission),
  });
}

function permissionIn({ details }: PosError): PermissionCode | undefined {
  return (details as { permission?: PermissionCode } | undefined)?.permission;
}

/** The message for the user, in the screen's language, for any kind of failure. */
export function errorMessage(failure: unknown): string {
  const t = currentT();
  if (isPosError(failure)) {
    const { key, params, message } = failure;
    if (key && key in FIELD_REFUSALS && params?.field) return fieldRefusal(t, key, String(params.field));
    if (key === 'errors.permission' && permissionIn(failure)) return missingRight(permissionIn(failure)!);
    return key ? t.tk(key, params && inReadersWords(params, t), message) : sayAgain(t, message);
  }
  return failure instanceof Error ? failure.message : t.t('common.errors.unexpected');
}

/** What a failure is told as. The title says what did not happen, which nobody knows where the answer got lost. */
export function failureNotice(title: string, failure: unknown) {
  const { t } = currentT();
  const code = errorCode(failure);
  const body = errorMessage(failure);
  // Somebody has closed the question, perhaps to go and look.
  if (code === 'before_count') {
    const isCount = (failure as PosError).key === 'errors.inventory.before_count';
    return { title: t(`inventory.counts.before.${isCount ? 'title' : 'same_title'}`), body } as const;
  }
  return {
    title: code === 'lan_unanswered' ? t('common.toast.maybe_saved') : title,
    body,
    level: 'error',
  } as const;
}

export function errorCode(failure: unknown): ErrorCode {
  return isPosError(failure) ? failure.code : 'unexpected';
}

/** The permission that needs a supervisor's approval, if that is why the request failed. */
export function needsAuthorization(failure: unknown): PermissionCode | null {
  if (!isPosError(failure) || failure.code !== 'authorization_required') return null;
  return permissionIn(failure) ?? 'settings.manage';
}
