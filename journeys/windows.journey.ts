/*
 * Drives a started program through its windows, from single requests to the end of its process,
 * mostly by evaluating expressions inside the page. The tests share `program` and `till`, and
 * their order matters: the crash and the power cut each leave `till` pointing at a newly fetched
 * window, and closing the last window ends the program. Only the test after that can do without
 * it, as it spawns a process of its own.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { readdirSync, writeFileSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let program: Program;
let till: TestWindow;
beforeAll(async () => {
  program = await startProgram();
  till = await program.window();
});
// If the start fails, `program` is still unset, and the `?.` keeps the teardown from adding a
// second error to the real one.
afterAll(() => program?.close());

/**
 * Reads `till` at each call, so it follows the window that takes the place of a crashed one.
 */
const evaluate = (expression: string) => till.page.evaluate(expression);
/**
 * Turns a rejection into a plain value to compare. A request that succeeds against expectation
 * yields 'went through', which matches none of the expected objects.
 */
const failureOf = (expression: string) =>
  evaluate(`${expression}.then(() => 'went through', (failure) => failure)`);

test('a request is answered, and one that cannot be is refused in plain words', async () => {
  expect(await evaluate(`pos.invoke('app.version')`)).toMatchObject({ host: 'desktop' });
  expect(await evaluate(`pos.app.version()`)).toMatchObject({ host: 'desktop' });
  expect(await failureOf(`pos.invoke('app.nonsense')`)).toEqual({
    name: 'PosError',
    code: 'unknown_channel',
    message: 'This action is not available.',
    key: 'errors.ipc.action_not_available',
  });
  // An object that contains itself has no JSON form, so this request cannot be written out, yet
  // the caller must still get an error with a code.
  const circular = `(() => { const loop = {}; loop.loop = loop; return loop; })()`;
  expect(await failureOf(`pos.invoke('app.version', ${circular})`)).toMatchObject({ code: 'unexpected' });
  expect(await failureOf(`pos.invoke('app.version', 'x'.repeat(60e6))`)).toMatchObject({
    message: 'This is too much to send at once.',
  });
  // Asked once more because an oversized request may cost only itself: the bridge has to go on
  // answering.
  expect(await evaluate(`pos.invoke('app.version')`)).toMatchObject({ host: 'desktop' });
});

test('a window shows only the pages of the program', async () => {
  const home = till.page.url();
  for (const address of ['https://example.org/', 'file:///etc/hostname', 'data:text/html,hello']) {
    await evaluate(`void (location.href = '${address}')`);
    // A navigation that is refused gives no event to wait for, so a wrong one gets 200 ms to
    // happen before the address is compared.
    await wait(200);
    expect(till.page.url()).toBe(home);
  }
});

test('stored pictures show, and nothing beside them can be read', async () => {
  const uploads = join(program.userData, 'uploads');
  await mkdir(uploads, { recursive: true });
  const dot =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  writeFileSync(join(uploads, 'a dot.png'), Buffer.from(dot, 'base64'));
  writeFileSync(join(uploads, 'page.html'), '<h1>Not a page</h1>');
  const ask = (path: string) =>
    evaluate(`fetch('${path}').then((r) => r.status + ' ' + r.headers.get('content-type'))`);
  expect(await ask('/asset/a%20dot.png')).toBe('200 image/png');
  // The file lies directly in `uploads`, yet it is also found with folders in front of its name.
  expect(await ask('/asset/2024/logos/a%20dot.png')).toBe('200 image/png');
  expect(await ask('/asset/page.html')).toBe('200 application/octet-stream');
  // `%2F` is an encoded slash: `..%2Fseal.key` means `../seal.key`, one step out of the folder. A
  // plain `../` would test nothing, because `fetch` resolves it before the request is sent.
  for (const path of ['/asset/', '/asset/..%2Fseal.key', '/..%2F..%2Fpackage.json']) {
    expect(await ask(path)).toBe('404 text/plain; charset=utf-8');
  }
});

test('pages may use the camera, show notices and copy texts, and nothing else that needs asking', async () => {
  const state = (name: string) =>
    evaluate(`navigator.permissions.query({name:'${name}'}).then((p) => p.state)`);
  expect(await state('camera')).toBe('granted');
  expect(await state('notifications')).toBe('granted');
  expect(await state('clipboard-write')).toBe('granted');
  expect(await state('microphone')).toBe('denied');
  expect(await state('geolocation')).toBe('denied');
  expect(await state('clipboard-read')).toBe('denied');
});

test('a person can tell support of a problem, and is asked before anything leaves', async () => {
  await evaluate(`pos.help('reportProblem')`);
  const question = await program.window('Report a problem');
  await question.sees('Send a report to Zorvaline support');
  await question.press('Cancel');
  // `readdirSync` throws on a missing folder, so this passes only when the folder exists and holds
  // no report.
  await expect.poll(() => readdirSync(join(program.userData, 'crash-reports', 'pending'))).toEqual([]);
});

test('a page that crashes comes back by itself', async () => {
  // A mark that lives only in the memory of this page, so a newly loaded page cannot have it.
  await evaluate('void (window.beforeTheCrash = true)');
  const session = await till.page.createCDPSession();
  // Not awaited, and its failure is swallowed, because the page that would answer is the one being
  // brought down.
  session.send('Page.crash').catch(() => {});
  await expect.poll(() => program.log(), { timeout: 20_000 }).toContain('page stopped');
  till = await program.window();
  // In the old page this would give `true`. Only a new page falls through to `pos.platform`, which
  // also shows that the bridge is back.
  expect(await evaluate('window.beforeTheCrash ?? pos.platform')).toBe('linux');
});

test('a second start brings the running program forward and ends', async () => {
  const again = [join('dist', 'main', 'main.js'), `--user-data-dir=${program.userData}`];
  // `execFileSync` throws on any exit code but 0, so getting past this line shows that the second
  // process ended normally.
  execFileSync(process.execPath, again, { env: { ...process.env, DISPLAY: program.display } });
  expect((await program.window()).page.isClosed()).toBe(false);
  expect(program.log().match(/starting on/g)).toHaveLength(1);
});

test('after a power cut it opens again at once', async () => {
  await program.cutPower();
  till = await program.window();
  expect(await evaluate(`pos.invoke('app.version')`)).toMatchObject({ host: 'desktop' });
});

test('closing the last window ends the program', async () => {
  await till.page.close();
  expect(await program.ended()).toBe(0);
});

test('a folder that cannot be written to is told in one line', () => {
  // `/dev/null` is no folder, so nothing can be created beneath it, whatever rights the user has.
  const args = [join('dist', 'main', 'main.js'), '--headless', '--user-data-dir=/dev/null/books'];
  const { status, stderr } = spawnSync(process.execPath, args, { encoding: 'utf8' });
  expect(status).toBe(1);
  // The dot matches no line break and the pattern spans the whole text, so a second line, such as
  // a stack trace, would fail it.
  expect(stderr.trim()).toMatch(
    /^Zorvaline keeps its books in \/dev\/null\/books and can't write there \(.*\)\..*$/,
  );
});
