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
