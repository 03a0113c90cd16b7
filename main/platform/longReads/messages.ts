import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';

export type ReadRequest = {
  name: string;
  args: unknown[];
  databasePath: string;
  asker: Omit<ServiceContext, 'db'>;
};

type Refusal = Pick<AppError, 'code' | 'details' | 'status'> & { message: string | MessageDescriptor };

export type ReadReply = { answer: unknown } | { refusal: Refusal } | { error: unknown };

/** Copying an error between threads keeps only its message and stack, so an `AppError` travels as its fields. */
export function failureReply(error: unknown): ReadReply {
  if (!(error instanceof AppError)) return { error };
  const { code, key, params, details, status } = error;
  return { refusal: { code, details, status, message: key ? { key, params } : error.message } };
}

/** The read's answer; throws what the read threw. */
export function unwrapReply(reply: ReadReply): unknown {
  if ('answer' in reply) return reply.answer;
  if ('error' in reply) throw reply.error;
  const { code, message, details, status } = reply.refusal;
  throw new AppError(code, message, details, status);
}
