import { english } from '../../../shared/i18n/english.ts';
import { errorText } from '../../errors.ts';
import type { MessageChannel } from './records.ts';

/** One outbox row, ready to leave. */
export type TransportMessage = {
  id: number;
  channel: MessageChannel;
  recipient: string;
  subject?: string | null;
  body: string;
  html?: string | null;
  unsubscribe_key?: string | null;
  unsubscribe_label?: string | null;
  locale?: string | null;
  attachment?: { name: string; mime: string; content: string } | null;
};

export interface MessageTransport {
  readonly channel: MessageChannel;
  /** Resolves once the far side has accepted the message. Any error but the two below is a refusal. */
  send(message: TransportMessage): Promise<void>;
}

/** The far side is out of reach or busy. The message waits without using up an attempt. */
export class TransportOfflineError extends Error {
  override readonly name = 'TransportOfflineError';
}

/** The channel is not set up. The message says what is missing. */
export class TransportNotConfiguredError extends Error {
  override readonly name = 'TransportNotConfiguredError';
}

/** The far side answered with an error of its own. This message waits, but the next one may well get through. */
export class TransportBusyError extends TransportOfflineError {}

/**
 * A refusal for now, as when a mail server takes only so many messages an hour or a day. It uses up attempts, since some
 * servers answer like this to a mistyped address, but the message has more of them.
 */
export class TransportTemporaryError extends Error {
  override readonly name = 'TransportTemporaryError';
}

/** How long a mail server may be silent before it has the message. */
export const SMTP_TIMEOUT_MS = 20_000;

/**
 * How long a web service may take to answer, which it does once it has the message. Whoever gives up earlier sends that again
 * and again. An address that can't be reached is known after ten seconds.
 */
export const ANSWER_TIMEOUT_MS = 60_000;

const OFFLINE_CODES: readonly string[] = [
  'ENOTFOUND',
  'ECONNREFUSED',
  'ETIMEDOUT',
  'EAI_AGAIN',
  'ECONNRESET',
  'EHOSTUNREACH',
  'EHOSTDOWN',
  'ENETUNREACH',
  'ENETDOWN',
  'ECONNABORTED',
  'EPIPE',
];

/** For errors of the connection. Never ask it about a refusal, which may hold any words. */
export function isOfflineError(error: unknown): boolean {
  const code = error instanceof Error && 'code' in error ? String(error.code) : '';
  if (OFFLINE_CODES.includes(code)) return true;
  // A certificate error quotes host names, and those may contain "network".
  return !code.startsWith('ERR_TLS') && /fetch failed|network|socket hang up/i.test(errorText(error));
}

/** Names the server, and says why it could not be reached. A test shows this to whoever mistyped it. */
export function offlineError(
  server: string,
  error: unknown,
  words = errorText(error),
): TransportOfflineError {
  const cause = error instanceof Error && error.cause instanceof Error ? error.cause : error;
  const code = cause instanceof Error && 'code' in cause ? cause.code : undefined;
  const unknown = code === 'ENOTFOUND' || code === 'EAI_AGAIN';
  const problem = unknown
    ? english('errors.stored.no_such_server')
    : code === 'ECONNREFUSED'
      ? english('errors.stored.no_connections_taken')
      : words;
  return new TransportOfflineError(english('errors.stored.no_connection_to', { server, problem }));
}

/** What an HTTP status means for the message, or nothing when it is a refusal or a success. */
export function offlineErrorFor(status: number): TransportOfflineError | undefined {
  if (status >= 500)
    return new TransportBusyError(english('errors.stored.server_answered', { status_code: String(status) }));
  return status === 429 ? new TransportOfflineError(english('errors.stored.sending_limit')) : undefined;
}

export function encodeBase64(text: string): string {
  return Buffer.from(text).toString('base64');
}

/** A server may echo the request in its refusal, so the secret is blanked in every form that it travels in. */
export function withoutSecret(text: string, secret: string): string {
  const inJson = JSON.stringify(secret).slice(1, -1);
  const forms = [
    encodeBase64(secret),
    encodeURIComponent(secret.toWellFormed()),
    inJson.replaceAll('/', '\\/'),
    inJson,
    secret,
    secret.trim(),
  ];
  const pattern = forms.filter(Boolean).map(RegExp.escape).join('|');
  return pattern ? text.replace(new RegExp(pattern, 'g'), '[redacted]') : text;
}
