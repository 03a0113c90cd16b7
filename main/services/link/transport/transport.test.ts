/*
 * Tests the frames, both ends of the WebSocket, the sealing and the replay guard, with real
 * loopback sockets wherever a connection is involved. Our server faces Node's own client and our
 * client faces the `ws` server, so neither end is judged only by its counterpart. A raw TCP client
 * covers byte sequences that a regular client would not send. `listen` puts its server in a shared
 * variable, which the tests use afterwards and `afterEach` closes.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';

import { seal, sealFile, unseal, unsealFile } from './crypto.ts';
import { CLOSE, decodeFrames, encodeFrame, MAX_FRAME_BYTES, PING, PONG, TEXT } from './frames.ts';
import { ReplayGuard } from './replayGuard.ts';
import { acceptWebSocket, connectWebSocket } from './webSocket.ts';
import { fromWire, toWire } from './wire.ts';

/**
 * The sizes lie on both sides of each change in header length, 125 to 126 and 65535 to 65536. The
 * last text has more UTF-8 bytes than characters, so a length counted in characters would break
 * it.
 */
const TEXTS = [...[0, 125, 126, 65_535, 65_536, 3_000_000].map((size) => 'x'.repeat(size)), 'Ünïcödé ₦'];

let server: Server | undefined;
afterEach(() => {
  vi.useRealTimers();
  server?.close();
});

async function listen(): Promise<number> {
  server = createServer();
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return (server.address() as AddressInfo).port;
}

async function startEchoServer() {
  const port = await listen();
  const state = { port, closed: 0 };
  server!.on('upgrade', (request, socket, head) => {
    const connection = acceptWebSocket(request, socket, head);
    connection?.listen({ onMessage: (text) => connection.send(text), onClose: () => state.closed++ });
  });
  return state;
}

/** A peer that writes whatever bytes the test likes. */
async function rawClient(port: number) {
  const socket = connect(port, '127.0.0.1').setNoDelay(true);
  // Without a listener, a connection reset by the server would be thrown as an uncaught error.
  socket.on('error', () => {});
  socket.write(
    'GET / HTTP/1.1\r\nHost: till\r\nConnection: Upgrade\r\nUpgrade: WebSocket\r\nSec-WebSocket-Key: k\r\n\r\n',
  );
  // The first data is taken to be the handshake's answer. Collecting starts only after it, so
  // `chunks` holds nothing but frames.
  await once(socket, 'data');
  const chunks: Buffer[] = [];
  socket.on('data', (chunk: Buffer) => chunks.push(chunk));
  const frames = () =>
    decodeFrames(Buffer.concat(chunks)).frames.map(({ opcode, payload }) => [opcode, String(payload)]);
  return { socket, frames };
}

describe('WebSocket', () => {
  test("Node's own client accepts our server's handshake, frames of every length and close", async () => {
    const echo = await startEchoServer();
    const client = new WebSocket(`ws://127.0.0.1:${echo.port}`);
    const received: string[] = [];
    client.onmessage = ({ data }) => received.push(data);
    await once(client, 'open');
    for (const text of TEXTS) client.send(text);
    await expect.poll(() => received.length).toBe(TEXTS.length);
    expect(received).toEqual(TEXTS);
    client.close();
    const [closed] = await once(client, 'close');
    expect(closed.wasClean).toBe(true);
  });

  test('the server of the "ws" package accepts our client, which answers its ping', async () => {
    const port = await listen();
    const pongs: string[] = [];
    const closeCodes: number[] = [];
    new WebSocketServer({ server }).on('connection', (peer) => {
      peer.on('message', (data) => peer.send(String(data)));
      peer.on('pong', (data) => pongs.push(String(data))).on('close', (code) => closeCodes.push(code));
      // Leaves as soon as the peer connects, so it may reach our client before `listen` is called
      // there and must not get lost.
      peer.send('sent with the handshake');
      peer.ping('still there?');
    });
    const connection = await connectWebSocket(`ws://127.0.0.1:${port}/`);
    const received: string[] = [];
    connection.listen({ onMessage: (text) => received.push(text), onClose() {} });
    for (const text of TEXTS) connection.send(text);
    await expect.poll(() => received.length).toBe(TEXTS.length + 1);
    expect(received).toEqual(['sent with the handshake', ...TEXTS]);
    connection.close();
    // 1005 is a close frame without a status; a connection that merely broke gives 1006.
    await expect.poll(() => ({ pongs, closeCodes })).toEqual({ pongs: ['still there?'], closeCodes: [1005] });
  });

  test.each([
    ['HTTP/1.1 401 Unauthorized\r\n\r\n', 'Refused (401)'],
    [
      'HTTP/1.1 101 OK\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: x\r\n\r\n',
      'Bad handshake',
    ],
    ['', 'Timed out'],
  ])('a handshake answered %j fails', async (answer, failure) => {
    const port = await listen();
    server!.on('upgrade', (_, socket) => socket.on('error', () => {}).write(answer));
    // Only the empty answer has to run into the timeout, so it gets 50 ms. The others get long
    // enough that a slow machine can't turn their failure into a timeout.
    await expect(connectWebSocket(`ws://127.0.0.1:${port}/`, answer ? 20_000 : 50)).rejects.toThrow(failure);
  });

  test('frames are read whole and in order however they arrive, and none after a close', async () => {
    const { socket, frames } = await rawClient((await startEchoServer()).port);
    const long = 'y'.repeat(300);
    for (const byte of encodeFrame(long, TEXT, true))
      await new Promise((done) => socket.write(Buffer.of(byte), done));
    socket.write(
      Buffer.concat([
        encodeFrame('unmasked'),
        encodeFrame('hi', PING, true),
        encodeFrame('', CLOSE),
        encodeFrame('late'),
      ]),
    );
    await once(socket, 'close');
    expect(frames()).toEqual([
      [TEXT, long],
      [TEXT, 'unmasked'],
      [PONG, 'hi'],
      [CLOSE, ''],
    ]);
  });

  test('a frame that announces more than the limit ends the connection before its first byte', async () => {
    // 0x81 is a final text frame and 0x7f an unmasked one whose length follows in eight bytes.
    // That makes a header of ten bytes, hence the 10 added to `needed`.
    const header = (length: number) => Buffer.from(`817f${length.toString(16).padStart(16, '0')}`, 'hex');
    expect(decodeFrames(header(MAX_FRAME_BYTES)).needed).toBe(MAX_FRAME_BYTES + 10);
    const echo = await startEchoServer();
    const { socket } = await rawClient(echo.port);
    socket.write(header(MAX_FRAME_BYTES + 1));
    await once(socket, 'close');
    expect(echo.closed).toBe(1);
  });

  test('a peer that stops in the middle of a frame is dropped at the second heartbeat', async () => {
    const echo = await startEchoServer();
    // Faked before the client connects, so that an interval started for its connection obeys the
    // test. Other timers stay real.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    const { socket } = await rawClient(echo.port);
    socket.write(encodeFrame('half a frame').subarray(0, 6));
    vi.advanceTimersByTime(49_999);
    expect(echo.closed).toBe(0);
    vi.advanceTimersByTime(1);
    expect(echo.closed).toBe(1);
  });
});

test('a sealed text opens only unchanged and with its own key, and carries bytes', () => {
  const key = randomBytes(32);
  const value = { name: 'Tea', parts: [Buffer.of(0, 27, 255)], none: null };
  const sealed = seal(key, toWire(value));
  expect(fromWire(unseal(key, sealed))).toEqual(value);
  const changed = Buffer.from(sealed, 'base64url');
  // Byte 30 lies behind the 12 bytes of IV and 16 of tag, so this flips a bit of the encrypted
  // text.
  changed[30]! ^= 1;
  expect(() => unseal(key, changed.toString('base64url'))).toThrow();
  expect(() => unseal(randomBytes(32), sealed)).toThrow();
  // 28 bytes are just an IV and a tag with nothing sealed between them.
  expect(() => unseal(key, randomBytes(28).toString('base64url'))).toThrow('Sealed message too short');
});

test('the replay guard passes an id once and on time, however many others follow', () => {
  const guard = new ReplayGuard();
  expect([121_000, -121_000, Number.NaN].map((at) => guard.check(at, `at ${at}`, 0))).toEqual([
    false,
    false,
    false,
  ]);
  expect(guard.check(120_000, 'early', 0)).toBe(true);
  // The id `early` was seen at 0 but sent for 120000, so at 240000 it still counts as recent.
  // Passing 5000 ids starts the pruning, which forgets what was seen before 240000 - 2 * 120000 =
  // 0 and so just keeps it. Pruning after a single window would let it pass twice.
  for (let i = 0; i < 6000; i++) guard.check(240_000, `other ${i}`, 240_000);
  expect(guard.check(120_000, 'early', 240_000)).toBe(false);
});

test('a file on its way arrives whole, or not at all', async () => {
  const key = Buffer.alloc(32, 7);
  const about = ['asset', 'slide.png', 1];
  const chunks = async function* () {
    yield Buffer.from('scan here ');
    yield Buffer.from('to pay');
  };
  const sealed = Buffer.concat(await Array.fromAsync(sealFile(key, about, chunks())));
  const open = async (question: typeof about, file: Buffer, size = file.length) => {
    const arriving = Array.from({ length: file.length / size }, (_, i) =>
      file.subarray(i * size, (i + 1) * size),
    );
    return Buffer.concat(await Array.fromAsync(unsealFile(key, question, arriving))).toString();
  };
  // The sealed file has 12 + 16 + 16 = 44 bytes. Each size must divide that, or `open` would cut
  // off the tail.
  for (const size of [1, 4, 11, 44]) expect(await open(about, sealed, size)).toBe('scan here to pay');
  const changed = Buffer.from(sealed);
  // In a file the tag comes last, so byte 20 is already encrypted content.
  changed[20]! ^= 1;
  await expect(open(about, changed)).rejects.toThrow();
  await expect(open(['asset', 'logo.png', 1], sealed)).rejects.toThrow();
  // The first has 24 bytes, too few for IV and tag. The second has 37, so some of it is deciphered
  // before the tag fails. The empty one yields no chunk at all.
  for (const other of ['a picture from elsewhere', 'a longer picture, from another sender', ''])
    await expect(open(about, Buffer.from(other), 1)).rejects.toThrow();
});
