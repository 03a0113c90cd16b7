import { ZodError } from 'zod';

import type { ErrorCode } from '../../shared/errorCodes.ts';
import { type MessageParams, msg } from '../../shared/i18n/descriptor.ts';
import { english, englishCatalogue } from '../../shared/i18n/english.ts';
import type { MessageArguments, MessageKey } from '../../shared/i18n/keys.ts';
import { AppError, isDiskFull } from '../errors.ts';
import { platform } from '../platform/platform.ts';

/** An error as the screens receive it. They translate its key and check its code. */
export type ClientError = {
  code: ErrorCode;
  message: string;
  key?: string;
  params?: MessageParams;
  details?: unknown;
};

export function toClientError(failure: unknown, channel: string): ClientError {
  if (failure instanceof AppError) {
    const { code, message, key, params, details } = failure;
    return {
      code,
      message,
      ...(key && { key }),
      ...(params && { params }),
      ...(details !== undefined && { details }),
    };
  }
  if (failure instanceof ZodError) {
    // A form shows the refusal at the field that it names.
    const field = firstProblem(failure)?.path.join('.');
    return { code: 'validation', ...localiseValidationError(failure), ...(field && { details: { field } }) };
  }
  const text = failure instanceof Error ? failure.message : String(failure);
  platform().log.error(`IPC ${channel} failed: ${text}`, failure);
  const { code, key } = isDiskFull(failure)
    ? NO_SPACE
    : UNEXPECTED.find(({ pattern }) => pattern.test(text))!;
  return { code, message: english(key), key };
}

const NO_SPACE = { code: 'disk_full', key: 'errors.disk_full' } as const;

const UNEXPECTED = [
  { pattern: /UNIQUE constraint/i, code: 'duplicate', key: 'errors.duplicate' },
  { pattern: /FOREIGN KEY constraint/i, code: 'in_use', key: 'errors.in_use' },
  { pattern: /SQLITE_BUSY|database is locked/i, code: 'busy', key: 'errors.busy' },
  { pattern: /no such (table|column)/i, code: 'schema', key: 'errors.schema' },
  // A price times a quantity that no rule of its own refused. The driver stores no such number.
  {
    pattern: /^A number is too large for the database/,
    code: 'validation',
    key: 'errors.expenses.amount_too_large',
  },
  { pattern: /^/, code: 'unexpected', key: 'errors.unexpected' },
] as const;

type Problem = ZodError['issues'][number];
type Wording = { message: string; key?: string; params?: MessageParams };

/** Only the first problem is reported: users correct one field at a time. */
function firstProblem(error: ZodError): Problem | undefined {
  const problem = error.issues[0];
  // For a record key or a union, zod nests the schema's own message inside the issue.
  const inner =
    problem?.code === 'invalid_key'
      ? problem.issues
      : problem?.code === 'invalid_union'
        ? problem.errors.flat()
        : [];
  const custom = inner.find((rule) => !isZodDefault(rule.message));
  return problem && custom ? { ...custom, path: problem.path } : problem;
}

export function localiseValidationError(error: ZodError): Wording {
  const problem = firstProblem(error);
  if (!problem) return wordingFor('errors.validation.invalid');
  const own = ruleKey(problem);
  if (own) return { message: formatValidationError(error), ...own };
  if (!isZodDefault(problem.message)) {
    const key = validationKeyFor(problem.message);
    return { message: problem.message, ...(key && { key }) };
  }
  const field = fieldOf(problem);
  if (isMissing(problem)) {
    return field
      ? wordingFor('errors.validation.field_required', { field })
      : wordingFor('errors.validation.required');
  }
  return field
    ? wordingFor('errors.validation.field_invalid', { field })
    : wordingFor('errors.validation.invalid');
}

function formatValidationError(error: ZodError): string {
  const problem = firstProblem(error);
  if (!problem) return 'The information provided is not valid';
  if (!isZodDefault(problem.message)) return problem.message;
  const field = fieldOf(problem);
  if (isMissing(problem)) return `${field || 'A required field'} is required`;
  return field ? `${field} is not valid` : 'The information provided is not valid';
}

function wordingFor<Key extends MessageKey>(key: Key, ...params: MessageArguments<Key>): Wording {
  return { ...msg(key, ...params), message: english(key, ...params) };
}

/** A schema's refinement may carry its own message key and parameters. */
function ruleKey(problem: Problem): { key: string; params?: MessageParams } | null {
  const params =
    'params' in problem ? (problem.params as { key?: unknown; params?: MessageParams } | undefined) : null;
  if (typeof params?.key !== 'string' || !englishCatalogue().has(params.key)) return null;
  return {
    key: params.key,
    ...(params.params && Object.keys(params.params).length > 0 && { params: params.params }),
  };
}

function isZodDefault(message: string): boolean {
  return /^(required|invalid)/i.test(message);
}

function isMissing(problem: Problem): boolean {
  return 'input' in problem && problem.input === undefined;
}

/** The path of the invalid field, without array indexes: "lines quantity". */
function fieldOf(problem: Problem): string {
  const path = problem.code === 'unrecognized_keys' ? [...problem.path, problem.keys[0]] : problem.path;
  return path.filter((step) => typeof step === 'string').join(' ');
}

let keysByText: Map<string, string> | null = null;

/** Finds the message key whose English text is this schema message. */
function validationKeyFor(text: string): string | undefined {
  keysByText ??= new Map(
    [...englishCatalogue()]
      .filter(([key]) => key.startsWith('errors.validation.'))
      .map(([key, message]) => [message, key]),
  );
  return keysByText.get(text);
}
