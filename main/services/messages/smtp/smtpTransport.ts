/*
 * Delivers one message per connection by walking through the SMTP dialogue: greeting, encryption
 * where offered, login, envelope, content. Each step writes a line and reads exactly one reply
 * before the next, so the order of calls is the protocol itself. Connection failures leave as
 * offline errors that name the server, and unexpected reply codes become temporary or final
 * refusals.
 */
import { isLocalNetworkHost } from '../../../../shared/cloud/serviceUrl.ts';
import { english } from '../../../../shared/i18n/english.ts';
import {
  encodeBase64,
  isOfflineError,
  type MessageTransport,
  offlineError,
  SMTP_TIMEOUT_MS,
  type TransportMessage,
  TransportOfflineError,
  TransportTemporaryError,
  withoutSecret,
} from '../transport.ts';
import type { SmtpConfig } from './config.ts';
import { type SmtpConnection, type SmtpReply, smtpConnect } from './connection.ts';
import { buildMimeMessage, singleLine } from './mime.ts';

/** Gmail says so of what goes beyond a day's limit, with a code that is meant for good. */
const DAY_IS_FULL = /^550[ -]5\.4\.5\b/;

const NO_ENCRYPTION = english('errors.stored.mail_not_encrypted');

/** Sends each e-mail over a connection of its own to the business's mail server. */
export class SmtpTransport implements MessageTransport {
  readonly channel = 'email';
  #config: SmtpConfig;
  #password: string;
  #timeoutMs: number;

  constructor(config: SmtpConfig, password: string, timeoutMs = SMTP_TIMEOUT_MS) {
    this.#config = config;
    this.#password = password;
    this.#timeoutMs = timeoutMs;
  }

  async send(message: TransportMessage): Promise<void> {
    // Stays outside the `try`, as a failed attempt has already destroyed its socket and leaves
    // nothing to end.
    const connection = await smtpConnect(this.#config, this.#timeoutMs).catch(this.#throwConnectionError);
    try {
      const encrypted = await this.#greet(connection);
      if (this.#config.username) await this.#logIn(connection, encrypted);
      await this.#command(connection, `MAIL FROM:<${singleLine(this.#config.from_address)}>`, 250);
      await this.#command(connection, `RCPT TO:<${singleLine(message.recipient)}>`, 250, 251);
      await this.#command(connection, 'DATA', 354);
      // A line holding only a dot ends the message, so ".dot" travels as "..dot" and the server
      // removes the extra one. The closing dot is added afterwards, or it would be doubled too.
      const dotStuffed = buildMimeMessage(this.#config, message).replaceAll('\r\n.', '\r\n..');
      // Some servers check a message for half a minute before they answer, and deliver it even if nobody waits for that.
      connection.ignoreSilence();
      await this.#command(connection, `${dotStuffed}\r\n.`, 250);
      // Nobody waits for the answer: the message is already accepted, and a failure here would
      // make it look unsent.
      connection.write('QUIT');
    } finally {
      connection.end();
    }
  }

  /**
   * An arrow function, so it keeps `this` when handed to `catch`. Errors that don't mean offline,
   * such as a bad certificate, pass through unchanged.
   */
  #throwConnectionError = (error: unknown): never => {
    const offline = error instanceof TransportOfflineError || isOfflineError(error);
    throw offline ? offlineError(this.#config.host, error) : error;
  };

  /** Returns whether the connection is encrypted from here on. */
  async #greet(connection: SmtpConnection): Promise<boolean> {
    const hello = `EHLO ${singleLine(hostLabel(this.#config.from_address))}`;
    await this.#expect(connection, 220);
    const offers = await this.#command(connection, hello, 250);
    if (this.#config.secure || !/STARTTLS/i.test(offers.text)) return this.#config.secure;
    await this.#command(connection, 'STARTTLS', 220);
    await connection.upgrade().catch(this.#throwConnectionError);
    // The server forgets the first EHLO once TLS starts, so the greeting is repeated.
    await this.#command(connection, hello, 250);
    return true;
  }

  async #logIn(connection: SmtpConnection, encrypted: boolean): Promise<void> {
    // Otherwise whoever strips "STARTTLS" from the server's reply gets the password.
    if (!encrypted && !isLocalNetworkHost(this.#config.host)) throw new Error(NO_ENCRYPTION);
    await this.#command(connection, 'AUTH LOGIN', 334);
    await this.#command(connection, encodeBase64(this.#config.username), 334);
    await this.#command(connection, encodeBase64(this.#password), 235);
  }

  #command(connection: SmtpConnection, line: string, ...codes: number[]): Promise<SmtpReply> {
    connection.write(line);
    return this.#expect(connection, ...codes);
  }

  async #expect(connection: SmtpConnection, ...codes: number[]): Promise<SmtpReply> {
    const reply = await connection.read().catch(this.#throwConnectionError);
    if (codes.includes(reply.code)) return reply;
    // Blanks the password before cutting to 200 characters, since a cut through the middle of it
    // would leave a piece that no longer matches.
    const words = withoutSecret(reply.text, this.#password).trim().slice(0, 200);
    const refusal = english('errors.stored.mail_refused', { problem: words });
    // A 451 is temporary, and so is "550 5.4.5"; a 535 is final.
    const forNow = (reply.code >= 400 && reply.code < 500) || DAY_IS_FULL.test(reply.text);
    throw forNow ? new TransportTemporaryError(refusal) : new Error(refusal);
  }
}

function hostLabel(address: string): string {
  return address.split('@')[1] ?? 'localhost';
}
