import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { type ParsedMail, simpleParser } from 'mailparser';
import { SMTPServer, type SMTPServerOptions } from 'smtp-server';

import type { ChannelInput } from '../ipc/schemas/index.ts';

export const MAIL_PASSWORD = 'pässword 123';

export type ReceivedMail = {
  to: string[];
  encrypted: boolean;
  user?: string;
  raw: string;
  parsed: ParsedMail;
};

export type MailServer = Awaited<ReturnType<typeof startMailServer>>;

/** A real mail server on this computer, whose mail an independent parser reads. Without a key it offers no TLS. */
export async function startMailServer({ port = 0, ...options }: SMTPServerOptions & { port?: number } = {}) {
  const received: ReceivedMail[] = [];
  const server = new SMTPServer({
    disableReverseLookup: true,
    disabledCommands: options.key ? [] : ['STARTTLS'],
    closeTimeout: 1,
    onAuth: ({ username, password }, _, done) =>
      password === MAIL_PASSWORD ? done(null, { user: username }) : done(new Error('Wrong password')),
    async onData(stream, { envelope, secure, user }, done) {
      const bytes = await buffer(stream);
      const to = envelope.rcptTo.map(({ address }) => address);
      received.push({ to, encrypted: secure, user, raw: String(bytes), parsed: await simpleParser(bytes) });
      done();
    },
    ...options,
  });
  // A client that rejects the certificate is an error to the server.
  server.on('error', () => {});
  const listening = server.listen(port, '127.0.0.1');
  await once(listening, 'listening');
  const address = listening.address() as AddressInfo;
  return {
    port: address.port,
    received,
    close: () => new Promise<void>((resolve) => server.close(resolve)),
  };
}

/** The request that makes a shop send through the server on this port. */
export function mailSetUp(port: number): ChannelInput<'notifications.saveTransport'> {
  const config = { host: '127.0.0.1', port, username: 'shop', from_address: 'shop@example.com' };
  return { channel: 'email', is_enabled: true, config, secret: MAIL_PASSWORD };
}
