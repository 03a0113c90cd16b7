/*
 * Runs the real client against a local test cloud over HTTP and checks both what the server
 * received and what the caller got back. The tests go from headers and reply parsing through time
 * limits and file transfers to the two event streams. Each one registers its own routes on a fresh
 * server, makes a client with a new token, and then looks at the newest request or the error's
 * code. Failures are compared by status and code, because callers tell them apart by these.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';

import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { ApiClient } from './apiClient.ts';
import { readAiEvents, readSyncEvents } from './eventStreams.ts';
import type { ApiClientOptions } from './httpClient.ts';

let cloud: TestCloud;
beforeEach(async () => {
  cloud = await startCloud();
});
afterEach(async () => {
  // The hooks are static and so outlive a client; left in place, they would change the headers of
  // the next test.
  Object.assign(ApiClient.hooks, { clientInfo: undefined, onUpdateRequest: undefined });
  // Restores the clock even when the test that fakes it fails halfway.
  vi.useRealTimers();
  await cloud.close();
});

/**
 * The base address ends in a slash and the paths begin with one, so the calls also cover how the
 * two are joined. Each call issues a new token, and `options` can replace any of the defaults.
 */
const client = (options: Partial<ApiClientOptions> = {}) =>
  new ApiClient({
    baseUrl: `${cloud.url}/`,
    deviceId: 'till',
    appVersion: '1.0.0',
    token: cloud.issueToken('shop'),
    ...options,
  });
const lastRequest = () => cloud.requests.at(-1)!;
const openStream = (response: ServerResponse) =>
  response.writeHead(200, { 'content-type': 'text/event-stream' });
/** One byte a chunk, so that every character and line end is split. */
const dripping = (text: string) =>
  ReadableStream.from([...Buffer.from(text)].map((byte) => Uint8Array.of(byte)));
const TURN = { turn_id: 't', step: 1, context: '', messages: [], tools: [] };

it('says who is calling, and sends the token only where it belongs', async () => {
  // The version from this hook wins over the `appVersion` of the client, and a null `available`
  // sends no header.
  ApiClient.hooks.clientInfo = () => ({
    version: '2.0.0',
    platform: 'desktop-linux',
    channel: 'beta',
    available: null,
  });
  await client().pushConfig();
  expect(lastRequest().headers).toMatchObject({
    'x-device-id': 'till',
    'x-app-version': '2.0.0',
    'x-update-channel': 'beta',
  });
  expect(lastRequest().headers).not.toHaveProperty('x-update-available');

  // A hook that throws must not stop the call: the client falls back to its own 1.0.0. `health` is
  // sent without the token.
  ApiClient.hooks.clientInfo = () => {
    throw new Error('Not ready');
  };
  await client().health();
  expect(lastRequest().headers['x-app-version']).toBe('1.0.0');
  expect(lastRequest().headers).not.toHaveProperty('authorization');
});

// Each row holds a status, a body, and what `request` and then `raw` make of it. A page of HTML
// where JSON is due counts as "offline" with status 0, since it is not the service that speaks,
// while `raw` keeps the bytes or the real status. An empty 200 reads as an empty object. The 302
// must not be followed: its target exists and would answer.
it.each([
  [200, '', {}, {}],
  [200, '<html>', { status: 0, code: 'offline' }, { status: 200, bytes: Buffer.from('<html>') }],
  [
    500,
    '<html>',
    { status: 0, code: 'offline' },
    { status: 500, code: 'api_error', message: 'Server returned 500' },
  ],
  [
    404,
    '{"code":"gone","message":"Gone","id":3}',
    { status: 404, code: 'gone', details: { id: 3 } },
    { message: 'Gone' },
  ],
  [400, 'null', { status: 400, code: 'api_error' }, { status: 400 }],
  [302, '', { name: 'ApiError', status: 302 }, { name: 'ApiError', status: 302 }],
])('reads a %i with the body %j', async (status, body, asJson, asBytes) => {
  const asked: string[] = [];
  ApiClient.hooks.onUpdateRequest = (version) => asked.push(version);
  cloud.on('POST /x', ({ response }) =>
    response.writeHead(status, { location: '/api/health', 'x-update-request': '2.1.0' }).end(body),
  );
  const post = { method: 'POST' };
  // Catching the error as a value lets one table describe both results and failures.
  expect(
    await client()
      .request('/x', post)
      .catch((error) => error),
  ).toMatchObject(asJson);
  expect(
    await client()
      .raw('/x', post)
      .catch((error) => error),
  ).toMatchObject(asBytes);
  // The update request is heard once for each of the two calls, also when the reply is a refusal.
  expect(asked).toEqual(['2.1.0', '2.1.0']);
});

it('reads a long answer to its end over a slow line', async () => {
  cloud.on('GET /api/notices', async ({ response }) => {
    response.writeHead(200);
    // Four parts with a pause of 250 ms after each take about 1000 ms, longer than the limit of
    // 800 ms, though no single pause reaches it. A limit on the whole reply would fail here.
    for (const part of ['{"notices":', '["é"', ']', '}']) {
      response.write(part);
      await setTimeout(250);
    }
    response.end();
  });
  expect(await client({ timeoutMs: 800 }).notices()).toEqual({ notices: ['é'] });
});

it('gives a long request the time that a slow line needs for it', async () => {
  // The answer takes 400 ms against a limit of 50 ms. Ten characters time out, but 100,000 earn
  // enough extra time, so the limit has to grow with the size of the body.
  cloud.on('POST /x', () => setTimeout(400, {}));
  const send = (length: number) =>
    client({ timeoutMs: 50 }).request('/x', { method: 'POST', body: 'x'.repeat(length) });
  await expect(send(10)).rejects.toMatchObject({ code: 'timeout' });
  expect(await send(100_000)).toEqual({});
});

it('tells a server that stalls from one that is not there', async () => {
  // The headers and one character arrive and then nothing, so the server is there but silent.
  cloud.on('GET /api/notices', ({ response }) => response.writeHead(200).write('{'));
  await expect(client({ timeoutMs: 50 }).notices()).rejects.toMatchObject({ status: 0, code: 'timeout' });
  // `afterEach` closes the cloud again, so closing twice has to work.
  await cloud.close();
  await expect(client().notices()).rejects.toMatchObject({ status: 0, code: 'offline' });
});

it('carries a backup there and back, with its id kept inside the path', async () => {
  // These bytes are not valid UTF-8 and include a CR LF, the line end of the multipart format, so
  // decoding them as text or trimming lines would change the file.
  const bytes = Buffer.from([0, 255, 13, 10, 128]);
  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-transfer-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [sent, received] = [join(folder, 'sent'), join(folder, 'received')];
  writeFileSync(sent, bytes);
  let stored: FormData;
  cloud.on('POST /api/backups', async ({ form }) => {
    stored = await form();
    return { backup: { id: '../a b' } };
  });
  cloud.on('GET /api/backups/:id', async ({ response }) => {
    const file = await (stored.get('file') as File).bytes();
    response.writeHead(200, { 'x-backup-sha256': String(stored.get('sha256')) }).end(file);
  });
  const { backup } = await client().uploadBackup({
    file: sent,
    file_name: 'a.zrvlbk',
    sha256: 'AB12',
    meta: { n: 1 },
  });
  // The checksum was sent as AB12 and comes back in lower case, the form that `downloadBackup`
  // promises.
  expect(await client().downloadBackup(backup.id, received)).toEqual({ sha256: 'ab12' });
  expect(readFileSync(received)).toEqual(bytes);
  // The slash in the id is escaped, so "../a b" stays one segment and can't climb out of the
  // backups path.
  expect([lastRequest().path, stored!.get('meta')]).toEqual(['/api/backups/..%2Fa%20b', '{"n":1}']);
});

it('drops an upload that is stopped in the middle, with no error left behind', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-transfer-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'sent');
  writeFileSync(file, Buffer.alloc(1_000_000));
  // Stands in for a connection that breaks: it starts the body, cancels it, and waits 50 ms before
  // failing. In that time a late error that nobody catches would surface and fail the run.
  const fetchImpl: typeof fetch = async (url, init) => {
    await new Request(url as URL, { ...init, duplex: 'half' } as RequestInit).body!.cancel();
    await setTimeout(50);
    throw new Error('The connection was lost');
  };
  const copy = { file, file_name: 'a.zrvlbk', sha256: '', meta: {} };
  await expect(client({ fetchImpl }).uploadBackup(copy)).rejects.toMatchObject({ code: 'offline' });
});

it('sends an unsubscribe label only with its key, and order ids as numbers', async () => {
  // The server echoes the JSON it got, so the results show exactly which fields were sent. Without
  // a key the label is absent; with one, its 130 characters are cut to 120.
  cloud.on('POST /api/.*', ({ json }) => json());
  const mail = { to: 'a@example.com', text: 'Hi', unsubscribe_label: 'x'.repeat(130) };
  expect(await client().sendMail(mail)).toEqual({ to: mail.to, subject: 'Notification', text: 'Hi' });
  expect((await client().sendMail({ ...mail, unsubscribe_key: 'k' })).unsubscribe_label).toHaveLength(120);
  expect(await client().acknowledgeQrOrders(['7', 8])).toEqual({ ids: [7, 8] });
});

it('reads the assistant’s events however they are split, and skips what is not JSON', async () => {
  const events: unknown[] = [];
  // The first line is a comment and yields nothing. The next event mixes line ends and spreads its
  // JSON over two data lines, which are joined before parsing. "{oops" is skipped, and the last
  // event, which has no name and no blank line after it, still arrives as "message".
  const text = ': hello\n\nevent: text\r\ndata: {"delta":\r\ndata: "é😀"}\r\n\r\ndata: {oops\n\ndata: 1';
  await readAiEvents(
    dripping(text),
    (...event) => events.push(event),
    () => {},
  );
  expect(events).toEqual([
    ['text', { delta: 'é😀' }],
    ['message', 1],
  ]);
});

it('ends a turn that is stopped, silent, empty or refused', async () => {
  // The response is left open, so a turn can end only through the signal or the idle limit.
  cloud.on('POST /api/ai/turn', ({ response }) => openStream(response).write('data: {}\n\n'));
  const stop = new AbortController();
  const codeOf = (options = {}, onEvent = () => {}) =>
    client()
      .aiTurn(TURN, onEvent, options)
      .catch((error) => error.code);
  // Here the first event stops the turn; the next call starts with a signal that is already
  // aborted.
  expect(await codeOf({ signal: stop.signal }, () => stop.abort())).toBe('stopped');
  expect(await codeOf({ signal: stop.signal })).toBe('stopped');
  expect(await codeOf({ idleMs: 50 })).toBe('timeout');
  // This response stays open too. The turn has to end at the "done" event, since waiting for the
  // connection to close would run into the idle limit and give "timeout".
  cloud.on('POST /api/ai/turn', ({ response }) => openStream(response).write('event: done\ndata: {}\n\n'));
  expect(await codeOf({ idleMs: 2000 })).toBeUndefined();
  cloud.on('POST /api/ai/turn', ({ response }) => response.writeHead(204).end());
  expect(await codeOf()).toBe('empty_stream');
  cloud.on('POST /api/ai/turn', () => Promise.reject(new Refusal(429, 'ai_allowance_used')));
  expect(await codeOf()).toBe('ai_allowance_used');
});

/**
 * With a null `url` the route is left as the test set it. The signal is never aborted, so the
 * promise settles only through the stream or an error.
 */
function watch(url: string | null, heard: unknown[] = []) {
  if (url) cloud.on('GET /api/sync/live', () => ({ subscription: { url, token: 'stream-token' } }));
  const handlers = { onReady: () => heard.push('ready'), onHead: (head: number) => heard.push(head) };
  return client().watchSync(handlers, new AbortController().signal);
}

it('follows live sync without showing the stream the device or its token', async () => {
  cloud.on('GET /api/sync/live', () => {
    throw new Refusal(404, 'not_found');
  });
  // A 404 means that the service offers no live sync, which is answered with false and not thrown.
  expect(await watch(null)).toBe(false);
  // The first frame and the ping add nothing to `heard`; the frame that says ready reports both
  // readiness and head 7.
  const frames = 'data: {"head":0}\n\n: ping\n\ndata: {"ready":true,"head":7}\r\n\r\n';
  cloud.on('GET /stream', ({ response }) => openStream(response).end(frames), { public: true });
  const heard: unknown[] = [];
  expect([await watch(`${cloud.url}/stream`, heard), heard]).toEqual([true, ['ready', 7]]);
  expect(lastRequest().headers.authorization).toBe('Bearer stream-token');
  expect(lastRequest().headers).not.toHaveProperty('x-device-id');
});

it('refuses a live stream that is unsafe, is no stream or never ends a message', async () => {
  // Plain HTTP is refused even for an address in a local network, and so is an HTTPS address that
  // carries a user name and password.
  await expect(watch('http://192.168.1.2/stream')).rejects.toThrow('Live sync requires HTTPS');
  await expect(watch('https://a:b@example.com/')).rejects.toThrow('Live sync requires HTTPS');
  await expect(watch(`${cloud.url}/api/health`)).rejects.toThrow('Live sync connection unavailable');
  // This is 65,537 bytes, one more than 64 KiB, without a line end. The reader has to give up
  // instead of collecting text without bound.
  const endless = ReadableStream.from([Buffer.alloc(65_537, 'a')]);
  await expect(readSyncEvents(endless, { onReady() {}, onHead() {} }, () => {})).rejects.toThrow(
    'exceeded its limit',
  );
});

it('drops a live stream after 45 seconds of silence', async () => {
  // Only these two are faked, so the network keeps working while the clock stands still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const connected = Promise.withResolvers<void>();
  const stall = () => {
    connected.resolve();
    return new Promise(() => {});
  };
  cloud.on('GET /stream', stall, { public: true });
  const watching = watch(`${cloud.url}/stream`);
  // The clock may move only after the request has reached the server; moved earlier, it could pass
  // before the client has set its timer.
  await connected.promise;
  vi.advanceTimersByTime(45_000);
  await expect(watching).rejects.toMatchObject({ name: 'AbortError' });
});
