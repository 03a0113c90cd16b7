import { connect as connectTcp, isIP, type Socket } from 'node:net';
import { StringDecoder } from 'node:string_decoder';
import { connect as connectTls } from 'node:tls';
import { english } from '../../../../shared/i18n/english.ts';

import { TransportOfflineError } from '../transport.ts';
import type { SmtpConfig } from './config.ts';

export type SmtpReply = { code: number; text: string };

/** A line with a space after its code ends a reply; one with a hyphen continues it. */
const LAST_LINE = /(?<=^|\n)(\d{3})(?: [^\n]*|\r?)\n/;
const LONGEST_REPLY = 64 * 1024;
/** A server that trickles bytes never runs into the idle time-out, so a connection lasts this many of them at most. */
const LIFETIME_IN_TIMEOUTS = 15;

export async function smtpConnect(config: SmtpConfig, timeoutMs: number): Promise<SmtpConnection> {
  const connection = new SmtpConnection(config, timeoutMs);
  await connection.connected();
  return connection;
}

/** One command and one reply at a time. After its first failure the connection is closed and every wait fails. */
export class SmtpConnection {
  #host: string;
  #timeoutMs: number;
  #socket: Socket;
  #lifetime: NodeJS.Timeout;
  #ready = false;
  #buffer = '';
  #failure: Error | undefined;
  #wake: (() => void) | undefined;

  constructor({ host, port, secure }: SmtpConfig, timeoutMs: number) {
    this.#host = host;
    this.#timeoutMs = timeoutMs;
    this.#socket = secure ? connectTls({ port, ...this.#tlsOptions() }) : connectTcp({ host, port });
    this.#listen(secure ? 'secureConnect' : 'connect');
    this.#lifetime = setTimeout(() => this.#timeOut(), timeoutMs * LIFETIME_IN_TIMEOUTS).unref();
  }

  async connected(): Promise<void> {
    await this.#waitFor(() => this.#ready || undefined);
  }

  write(line: string): void {
    if (!this.#failure) this.#socket.write(`${line}\r\n`);
  }

  read(): Promise<SmtpReply> {
    return this.#waitFor(() => {
      const last = LAST_LINE.exec(this.#buffer);
      if (!last) return undefined;
      const text = this.#buffer.slice(0, last.index + last[0].length);
      this.#buffer = this.#buffer.slice(text.length);
      return { code: Number(last[1]), text };
    });
  }

  /** From here on only the connection's lifetime ends a wait. */
  ignoreSilence(): void {
    this.#socket.setTimeout(0);
  }

  async upgrade(): Promise<void> {
    if (this.#failure) throw this.#failure;
    // Anybody on the way could have written what came before the handshake.
    this.#buffer = '';
    this.#ready = false;
    const plain = this.#socket.removeAllListeners('data').setTimeout(0);
    this.#socket = connectTls({ socket: plain, ...this.#tlsOptions() });
    this.#listen('secureConnect');
    await this.connected();
  }

  end(): void {
    this.#fail(new Error('The connection is closed'));
  }

  #tlsOptions() {
    // TLS allows no IP address as the server name. The certificate is checked against `host` either way.
    return { host: this.#host, servername: isIP(this.#host) ? undefined : this.#host };
  }

  #listen(readyEvent: 'connect' | 'secureConnect'): void {
    const socket = this.#socket;
    const decoder = new StringDecoder('utf8');
    socket.setTimeout(this.#timeoutMs, () => this.#timeOut());
    socket.on('error', (error) => this.#fail(error));
    // A clean hang-up raises no error, and no time-out follows it.
    socket.on('close', () => {
      if (socket === this.#socket)
        this.#fail(new TransportOfflineError(english('errors.stored.mail_hung_up')));
    });
    socket.once(readyEvent, () => {
      this.#ready = true;
      this.#wake?.();
    });
    socket.on('data', (bytes: Buffer) => {
      this.#buffer += decoder.write(bytes);
      if (this.#buffer.length > LONGEST_REPLY)
        this.#fail(new Error(english('errors.stored.not_a_mail_server')));
      this.#wake?.();
    });
  }

  /** What has arrived counts before a failure does: a server may send its reply and hang up at once. */
  async #waitFor<T>(take: () => T | undefined): Promise<T> {
    for (;;) {
      const value = take();
      if (value !== undefined) return value;
      if (this.#failure) throw this.#failure;
      await new Promise<void>((resolve) => {
        this.#wake = resolve;
      });
    }
  }

  #timeOut(): void {
    this.#fail(new TransportOfflineError(english('errors.stored.mail_timeout')));
  }

  #fail(error: Error): void {
    this.#failure ??= error;
    clearTimeout(this.#lifetime);
    this.#socket.destroy();
    this.#wake?.();
  }
}
