/*
 * Runs SmtpTransport over real sockets against two kinds of server: a working mail server that
 * records what it receives, and a bare TCP server scripted to misbehave. Every case goes through
 * send, which builds the transport from describeSmtpConfig and fills in whatever the case leaves
 * out. Servers close when their test finishes, whereas the trusted certificates last for the whole
 * run. Assertions look at the received message or at the class of the error, since
 * TransportOfflineError lets a message wait while a refusal does not.
 */
import dns from 'node:dns';
import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';

import { type Certificate, makeCertificate, trust } from '../../../testing/certificates.ts';
import { MAIL_PASSWORD, startMailServer } from '../../../testing/mailServer.ts';
import type { TransportConfig } from '../records.ts';
import { encodeBase64, type TransportMessage, TransportOfflineError } from '../transport.ts';
import { describeSmtpConfig } from './config.ts';
import { SmtpTransport } from './smtpTransport.ts';

let ours: Certificate;
let otherHost: Certificate;
let distrust: () => void;
// Both certificates are trusted, so the one made for mail.network.example can fail on its host
// name alone.
beforeAll(async () => {
  [ours, otherHost] = await Promise.all([makeCertificate(), makeCertificate('mail.network.example')]);
  distrust = trust(ours, otherHost);
});
afterAll(() => distrust());

async function mailServer(options: Parameters<typeof startMailServer>[0] = {}) {
  const server = await startMailServer(options);
  onTestFinished(server.close);
  return server;
}

/** A server that misbehaves as the test says. Returns its port. */
async function brokenServer(onConnection: (socket: Socket) => void): Promise<number> {
  // A client that destroys its connection may raise an error here, and a socket error without a
  // listener would end the test process.
  const server = createServer((socket) => onConnection(socket.on('error', () => {})));
  // Port 0 lets the system pick a free port, which is known only after "listening".
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

function send(
  config: TransportConfig,
  message: Partial<TransportMessage> = {},
  { password = MAIL_PASSWORD, timeoutMs = 20_000 } = {},
) {
  const usual = { host: '127.0.0.1', username: 'shop', from_address: 'shop@example.com' };
  // The case's own settings come last and win, so `username: ''` replaces "shop" and skips the
  // login.
  const transport = new SmtpTransport(describeSmtpConfig({ ...usual, ...config }), password, timeoutMs);
  return transport.send({ id: 1, channel: 'email', recipient: 'ada@example.com', body: 'Hello', ...message });
}

/**
 * Turns the expected rejection into a value. The error handler sits in the same `then`, so it
 * doesn't catch what `unreachable` throws, and an unexpected delivery still fails the test.
 */
const failureOf = (sending: Promise<void>) =>
  sending.then(
    () => expect.unreachable(),
    (error: Error) => error,
  );

it.each([
  ['STARTTLS', false],
  ['TLS from the start', true],
])('logs in and delivers text, page and file in any script over %s', async (_, secure) => {
  const { port, received } = await mailServer({ ...ours, secure });
  // Mixes all three line endings with a lone dot, which would end the message early if it were not
  // doubled in transit.
  const body = 'Ẹ káàbọ̀\n.\n.dot\r\nمرحبا\r你好';
  const attachment = {
    name: 'كشف "2026".csv',
    mime: 'text/csv',
    content: `\uFEFF${'名,₦5\r\n'.repeat(500)}`,
  };
  await send(
    { port, secure, from_name: 'Bello, Musa & Ọlá "Co"' },
    { subject: 'إيصال 收据', body, html: '<p>नमस्ते</p>', attachment },
  );

  expect(received).toMatchObject([{ to: ['ada@example.com'], encrypted: true, user: 'shop' }]);
  const { parsed, raw } = received[0]!;
  expect(parsed.from?.value).toEqual([{ name: 'Bello, Musa & Ọlá "Co"', address: 'shop@example.com' }]);
  expect(parsed).toMatchObject({
    subject: 'إيصال 收据',
    text: 'Ẹ káàbọ̀\n.\n.dot\nمرحبا\n你好',
    html: '<p>नमस्ते</p>',
  });
  expect(parsed.attachments.map((file) => [file.filename, file.contentType, String(file.content)])).toEqual([
    ['كشف _2026_.csv', 'text/csv', attachment.content],
  ]);
  // The parser forgives these; other servers don't.
  expect(raw).toContain('From: "Bello, Musa & Ọlá \\"Co\\"" <shop@example.com>\r\n');
  // Looks for an LF without a CR before it, or a CR without an LF after it.
  expect(raw).not.toMatch(/(?<!\r)\n|\r(?!\n)/);
});

it('keeps every line within 998 bytes, and lets no text start a header', async () => {
  const { port, received } = await mailServer({ authOptional: true });
  // Five letters of two bytes and a space make 11 bytes, so 300 repeats less the last space are
  // 3299 bytes. That forces the subject to be folded and the body into base64.
  const long = 'مرحبا '.repeat(300).trim();
  await send({ port, username: '' }, { subject: `${long}\r\nBcc: thief@example.com`, body: long });
  const { raw, parsed, user } = received[0]!;
  expect(Math.max(...raw.split('\r\n').map((line) => Buffer.byteLength(line)))).toBeLessThanOrEqual(998);
  expect([parsed.subject, parsed.text, parsed.bcc, user]).toEqual([
    `${long} Bcc: thief@example.com`,
    long,
    undefined,
    undefined,
  ]);
});

it('reports a refusal in the server’s words, without the password, even if they speak of the network', async () => {
  // The word "network" would match isOfflineError, so this fails if a refusal's text is ever put
  // to that check. The password appears both plain and in base64, and both must be blanked.
  const echo = new Error(`Not from this network: hunter2 ${encodeBase64('hunter2')}`);
  const { port } = await mailServer({ ...ours, onAuth: (_, __, done) => done(echo) });
  const failure = await failureOf(send({ port }, {}, { password: 'hunter2' }));
  expect(failure).not.toBeInstanceOf(TransportOfflineError);
  expect(failure.message).toBe(
    'The mail server refused the message: 535 Not from this network: [redacted] [redacted]',
  );
});

it.each([false, true])(
  'refuses an unknown certificate and that of another host (TLS from the start: %s)',
  async (secure) => {
    // The first certificate was never passed to trust; the second is trusted but belongs to
    // another host. Its name contains "network", which must not make the failure count as offline.
    for (const certificate of [await makeCertificate(), otherHost]) {
      const onAuth = vi.fn();
      const { port } = await mailServer({ ...certificate, secure, onAuth });
      const failure = await failureOf(send({ port, secure }));
      expect(failure).not.toBeInstanceOf(TransportOfflineError);
      expect(failure.message).toMatch(/certificate/);
      // The handshake has to fail before any login is tried, or the password would already have
      // left.
      expect(onAuth).not.toHaveBeenCalled();
    }
  },
);

it('sends the password unencrypted only within the local network', async () => {
  const { port, received } = await mailServer();
  await send({ port });
  const { lookup } = dns;
  const toThisComputer = (_: string, ...rest: unknown[]) =>
    Reflect.apply(lookup, dns, ['127.0.0.1', ...rest]);
  // Resolves the outside name to this computer. The connection then succeeds while the configured
  // host is still mail.example.com, so the refusal must come from that name and not from the
  // address reached.
  const spy = vi.spyOn(dns, 'lookup').mockImplementation(toThisComputer);
  onTestFinished(() => spy.mockRestore());
  await expect(send({ port, host: 'mail.example.com' })).rejects.toThrow('offers no encryption');
  expect(received).toHaveLength(1);
});

it.each<[string, (socket: Socket) => void, number?]>([
  ['hangs up at once', (socket) => socket.end()],
  ['hangs up after its greeting', (socket) => socket.end('220 hi\r\n')],
  ['resets the connection', (socket) => socket.resetAndDestroy()],
  ['stays silent', () => {}, 50],
  [
    'never finishes its reply',
    (socket) => {
      // A line every 5 ms keeps the 50 ms idle time-out from firing, and the hyphen means that the
      // reply never ends. Only the connection's lifetime of 15 time-outs, here 750 ms, stops the
      // wait.
      const timer = setInterval(() => socket.write('220-wait\r\n'), 5);
      socket.on('close', () => clearInterval(timer));
    },
    50,
  ],
  [
    'stays silent in the TLS handshake',
    (socket) => {
      // Answers EHLO and then STARTTLS. The client's handshake bytes find the list empty and get
      // nothing back.
      const replies = ['250 STARTTLS\r\n', '220 go on\r\n'];
      socket.on('data', () => socket.write(replies.shift() ?? '')).write('220 hi\r\n');
    },
    200,
  ],
])('counts a server that %s as offline', async (_, behave, timeoutMs) => {
  const port = await brokenServer(behave);
  expect(await failureOf(send({ port }, {}, { timeoutMs }))).toBeInstanceOf(TransportOfflineError);
});

it('waits for a server that takes its time with a message: it would deliver each further try, too', async () => {
  const { port } = await mailServer({
    onData: (stream, _, done) => void stream.resume().on('end', () => setTimeout(done, 1500)),
  });
  // The server answers 1500 ms after the message ends, beyond the 1000 ms idle time-out, so this
  // passes only while the transport ignores silence at that stage.
  await send({ port }, {}, { timeoutMs: 1000 });
});

it('reads a reply that comes in pieces, and one that comes just before a hang-up', async () => {
  const port = await brokenServer((socket) => {
    // Splits the greeting inside the code of its last line, so a reader that took each chunk for a
    // whole reply would fail.
    socket.setNoDelay().write('220-first\r\n22', () => socket.write('0 last\r\n'));
    socket.once('data', () => socket.end('554 Go away\r\n'));
  });
  await expect(send({ port })).rejects.toThrow('The mail server refused the message: 554 Go away');
});
