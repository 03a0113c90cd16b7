/*
 * Starts the program on a virtual X screen, sends it real keys and mouse presses through xdotool,
 * and asks the page by evaluated expressions what came through. The shop, the program and the
 * window are opened once and shared, so the order of the tests matters: the second signs in and
 * opens the products page, and later ones go on from there. What a test switches on, such as zoom,
 * full screen or a frame, it undoes for the next. The last test freezes the running process, so it
 * follows those that need answers from it.
 */
import { spawn } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { VirtualScreen } from '../main/testing/screen.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

/** Real keys and the whole screen: a driver's keys never reach the browser, and a page's picture hides its windows. */

const userData = mkdtempSync(join(tmpdir(), 'zorvaline-locked-'));
const profile = join(userData, 'browser', 'Default');
const patience = { timeout: 30_000 };
let shop: Shop;
let program: Program;
let screen: VirtualScreen;
let till: TestWindow;

beforeAll(async () => {
  // The folder as an older version left it.
  mkdirSync(profile, { recursive: true });
  // mkdtemp makes a folder that is already closed to others, so it is opened here. Otherwise the
  // first test would find 700 even if the program never changed the mode.
  chmodSync(userData, 0o755);
  writeFileSync(join(profile, 'Login Data-older'), SHOP_PASSWORD);
  writeFileSync(join(profile, 'Preferences'), '{"credentials_enable_service":true}');
  shop = openShop();
  program = await startProgram({ shop, userData, size: { width: 1366, height: 768 } });
  screen = program.screen!;
  till = await program.window();
});
afterAll(async () => {
  // The question marks let the clean-up run when the setup failed halfway. The program closes
  // before its folder goes, and the retries cover files that are still being let go.
  await program?.close();
  shop?.close();
  rmSync(userData, { recursive: true, force: true, maxRetries: 20 });
});

const evaluate = (expression: string) => till.page.evaluate(expression);

/**
 * A bounding box counts from the page's corner, but xdotool counts from the screen's. With screenY
 * 0, an outer height of 768 and an inner one of 740, an element at y 100 that is 20 high is
 * pressed at 28 + 100 + 10 = 138. Nothing is added sideways, so the window must start at the
 * screen's left edge, and the zoom must be 1.
 */
async function pointAt(selector: string) {
  const { x, y, width, height } = (await (await till.page.waitForSelector(selector))!.boundingBox())!;
  const top = Number(await evaluate('screenY + outerHeight - innerHeight'));
  screen.xdotool('mousemove', String(Math.round(x + width / 2)), String(Math.round(top + y + height / 2)));
}

/** Answers once the page has heard one more key, and so has dealt with all before it. */
async function keys(...names: string[]) {
  // The listener is in place before a key is sent, or Pause could be released unheard. It captures
  // at the window, ahead of handlers further down that might stop the event.
  await evaluate(
    `window.done = false; addEventListener('keyup', (e) => { done ||= e.key === 'Pause' }, true)`,
  );
  screen.xdotool('key', '--delay', '40', ...names, 'Pause');
  await till.page.waitForFunction('window.done');
}

test('the data folder is closed to other accounts, and saved passwords are gone', () => {
  expect(statSync(userData).mode & 0o777).toBe(0o700);
  expect(existsSync(join(profile, 'Login Data-older'))).toBe(false);
  expect(JSON.parse(readFileSync(join(profile, 'Preferences'), 'utf8')).credentials_enable_service).toBe(
    false,
  );
});

test("the browser's keys and menu do nothing, and the page's shortcuts still get them", async () => {
  await till.signIn();
  await till.open('/inventory');
  // The new hash leaves a step in the history, so that going back would have somewhere to go and
  // would show in the hash.
  await evaluate(`location.hash = '/products'`);
  await till.sees('What you sell');
  await evaluate(`{
    window.heard = [];
    addEventListener('keydown', (event) => event.defaultPrevented || heard.push(event.key));
  }`);
  await pointAt('h1');
  screen.xdotool('click', '1');
  const windows = screen.windowCount();

  const plain = [
    'F1',
    'F3',
    'F5',
    'F6',
    'F7',
    'F10',
    'F12',
    'alt+Left',
    'alt+Home',
    'shift+Escape',
    'XF86Back',
  ];
  const withControl = 'w shift+w F4 r n t shift+n p s o u f h j d a shift+i shift+j shift+c shift+Delete';
  // In X, button 3 is the right button and 8 is the one for going back.
  screen.xdotool('click', '3', 'click', '8');
  await keys(...plain, ...withControl.split(' ').map((key) => `ctrl+${key}`));
  screen.savePicture('locked-after-keys');

  expect(screen.windowCount()).toBe(windows);
  // Going back would change the hash, and ctrl+a would leave a selection. A reload would keep the
  // hash but lose `heard`, so the next line would fail.
  expect(await evaluate('[location.hash, String(getSelection())]')).toEqual(['#/products', '']);
  expect(await evaluate('heard')).toEqual(expect.arrayContaining(['F1', 'F3', 'F5', 'F6', 'F7']));
});

test('a text field keeps its keys and its menu, and zoom and full screen work', async () => {
  await pointAt('main input');
  screen.xdotool('click', '1');
  // The typed "tea" replaces the old text. End then drops the selection, so the paste adds a
  // second "tea"; without it the paste would replace the first and leave "tea".
  await keys('ctrl+a', 't', 'e', 'a', 'ctrl+a', 'ctrl+c', 'End', 'ctrl+v');
  await expect.poll(() => evaluate('document.activeElement.value'), patience).toBe('teatea');
  const windows = screen.windowCount();
  screen.xdotool('click', '3');
  await expect.poll(screen.windowCount, patience).toBe(windows + 1);
  screen.xdotool('key', 'Escape');
  await expect.poll(screen.windowCount, patience).toBe(windows);

  // The rows run as pairs that undo each other: later tests need a zoom of 1 for pointAt, and a
  // window that doesn't fill the screen.
  for (const [key, question, answer] of [
    ['ctrl+plus', 'devicePixelRatio > 1', true],
    ['ctrl+0', 'devicePixelRatio > 1', false],
    ['F11', 'innerHeight === screen.height', true],
    ['F11', 'innerHeight === screen.height', false],
  ] as const) {
    await keys(key);
    await expect.poll(() => evaluate(question), { ...patience, message: key }).toBe(answer);
  }
});

test('the full-screen button leads in and out again, and knows of F11', async () => {
  const fillsScreen = () => evaluate('innerHeight === screen.height');
  await till.press('Full screen');
  await expect.poll(fillsScreen, patience).toBe(true);
  await keys('F11');
  await expect.poll(fillsScreen, patience).toBe(false);
  // This time the key leads in and the button leads out, so the button must have changed its name
  // without having been pressed.
  await keys('F11');
  await till.press('Leave full screen');
  await expect.poll(fillsScreen, patience).toBe(false);
});

test.each(['allow-same-origin', ''])(
  'a frame with sandbox="%s" has no bridge, takes no events away and lets no key through',
  async (sandbox) => {
    // The promise's own resolver serves as the frame's onload, so evaluate returns once the frame
    // has loaded. The sandbox is set before the frame is attached, because it takes effect when
    // the content loads.
    await evaluate(`new Promise((onload) => {
      window.changes = 0;
      pos.on('event.dataChanged', () => changes++);
      window.frame = Object.assign(document.createElement('iframe'), { srcdoc: 'A receipt', onload });
      frame.sandbox = '${sandbox}';
      frame.style = 'position:fixed;inset:200px;background:white';
      document.body.append(frame);
    })`);
    await till.ask('brands.save', { name: `Brand ${sandbox}` });
    await till.page.waitForFunction('changes > 0');

    await evaluate(`window.left = false; addEventListener('blur', () => { left = true })`);
    await pointAt('iframe');
    screen.xdotool('click', '1');
    await till.page.waitForFunction('left');
    if (sandbox) {
      expect(await evaluate('typeof frame.contentWindow.pos')).toBe('undefined');
      // While the frame has the focus, its own window gets the keys, so the Pause that keys()
      // waits for must be noted there. `done` is still the outer page's variable.
      await evaluate(`frame.contentWindow.addEventListener('keyup', (e) => { done ||= e.key === 'Pause' })`);
    } else await till.page.waitForFunction('document.activeElement !== frame');
    await keys('F5', 'ctrl+w');
    await evaluate('frame.remove()');
  },
);

test('Chinese and Hindi are drawn with the fonts that come with the program', async () => {
  await evaluate(`document.querySelector('h1').append('中文 हिन्दी')`);
  const loaded = `[...document.fonts].filter((font) => font.status === 'loaded').map((font) => font.family).join()`;
  await expect.poll(() => evaluate(loaded), patience).toMatch(/Noto Sans Devanagari.*Noto Sans SC/);
});

test('the account menu says which version this is, and a press beside the answer leaves it in front', async () => {
  await till.page.click('.account-trigger');
  await till.press('About Zorvaline');
  const about = await program.window('About Zorvaline');
  await about.sees(`Version ${(await till.ask('app.version')).version}`);
  // The About window was in front before the press too. Only the till's focus event shows that the
  // press arrived, and that the check below means something.
  await evaluate(`window.back = false; addEventListener('focus', () => { back = true })`);
  screen.xdotool('mousemove', '20', '700', 'click', '1');
  await till.page.waitForFunction('back');
  const inFront = () => screen.xdotool('getactivewindow', 'getwindowname');
  await expect.poll(inFront, patience).toContain('About Zorvaline');
  await about.page.close();
});

test('a second start says so when the running copy hangs', async () => {
  // A stopped process can't answer or even notice. It is woken in the finally block, or closing
  // the program in afterAll would wait for it.
  process.kill(program.pid(), 'SIGSTOP');
  const args = [join('dist', 'main', 'main.js'), `--user-data-dir=${userData}`, '--own-dialogs'];
  const second = spawn(process.execPath, args, {
    env: { ...process.env, DISPLAY: screen.display },
    stdio: 'ignore',
  });
  try {
    const dialog = ['search', '--onlyvisible', '--name', 'does not answer'];
    await expect.poll(() => screen.xdotool(...dialog), { timeout: 60_000 }).not.toBe('');
    // The window is visible a moment before it takes keys.
    const pressClose = () => {
      // After a search, xdotool sends keys straight to the window it found, as made-up events that
      // a program may ignore. Window 0 stands for the one with the focus, which windowactivate has
      // just chosen. The exit code stays null while the second copy runs, so the poll presses
      // again until it is 1.
      screen.xdotool(...dialog, 'windowactivate', 'key', '--window', '0', 'Escape');
      return second.exitCode;
    };
    await expect.poll(pressClose, { ...patience, interval: 500 }).toBe(1);
  } finally {
    second.kill();
    process.kill(program.pid(), 'SIGCONT');
  }
});
