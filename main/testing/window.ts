import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { copyFileSync, cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Browser, connect, LocatorEvent, type NodeFor, type Page } from 'puppeteer-core';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { applicationRoot } from '../platform/application.ts';
import { pathsWithin } from '../platform/paths.ts';
import { pauseBeforeEnter } from './pauseBeforeEnter.ts';
import { plugInScanner } from './scanner.ts';
import { end, openScreen, type VirtualScreen } from './screen.ts';
import { SHOP_PASSWORD, type Shop, type ShopPerson } from './shop.ts';

export interface ProgramOptions {
  /**
   * The shop whose database is copied in; without one the program starts as a new installation. The caller closes it.
   */
  shop?: Shop;
  size?: { width: number; height: number };
  /** Without a screen: quicker, but no window is ever minimised, covered or focused. */
  headless?: boolean;
  /** On the screen of whoever runs this, with the program's output in their terminal. */
  onDesktop?: boolean;
  /** A data folder that is kept afterwards, in place of a temporary one. */
  userData?: string;
  /** Extra command-line arguments. */
  args?: string[];
  env?: Record<string, string>;
}

/** The whole program in real windows, for a test to drive as a user would. */
export interface Program {
  readonly userData: string;
  /** The X display; undefined without a screen. */
  readonly display: string | undefined;
  readonly screen: VirtualScreen | undefined;
  /** Waits for the window with this title, and skips its splash. */
  window(title?: string): Promise<TestWindow>;
  readonly pid: () => number;
  /** When it was last started. */
  readonly startedAt: () => number;
  /** Everything that the program wrote to its log. */
  log(): string;
  /** Kills the program, as a power cut would, and starts it again on the same database. */
  cutPower(): Promise<void>;
  /** Ends the program in order, and starts it again on the same database, or on what `meanwhile` made of it. */
  restart(meanwhile?: () => void): Promise<void>;
  /** Waits until the program has restarted itself, as after a restore. `window` and `close` then mean the new one. */
  followRestart(): Promise<void>;
  /** Null while it runs, and after a signal killed it. */
  exitCode(): number | null;
  /** Waits for the program to exit, and returns its exit code. */
  ended(): Promise<number | null>;
  close(): Promise<void>;
}

export interface TestWindow {
  readonly page: Page;
  /** Presses whatever has this accessible name: a button, a link, a tab, an entry of a menu. */
  press(name: string): Promise<void>;
  /** Replaces the text of the field with this label. */
  fill(label: string, text: string): Promise<void>;
  /** Selects the option with this value in a drop-down, or types the text into a searchable one. */
  choose(label: string, value: string): Promise<void>;
  /** Types these codes as a barcode scanner does. What a test types by hand may arrive too slowly for one. */
  scan(...codes: string[]): Promise<void>;
  /** Sends a request as the window's own pages do. Rejects with the refusal. */
  ask<C extends Channel>(channel: C, payload?: ChannelInput<C>): Promise<ChannelAnswer<C>>;
  /** Signs a user of the shop in. The window shows it after the next page load. */
  signIn(person?: ShopPerson | (string & {})): Promise<void>;
  /** Goes to a route and reloads the page. */
  open(address: string): Promise<void>;
  /** Waits until the window shows this text. */
  sees(text: string): Promise<void>;
  /** Saves a screenshot in dist/screenshots. */
  screenshot(name: string): Promise<string>;
}

const PATIENCE = 30_000;

export async function startProgram(options: ProgramOptions = {}): Promise<Program> {
  const userData = options.userData ?? mkdtempSync(join(tmpdir(), 'zorvaline-window-'));
  if (options.shop) copyShopDatabase(options.shop, userData);
  const screen: VirtualScreen | undefined =
    options.headless || options.onDesktop
      ? undefined
      : await openScreen(options.size ?? { width: 1440, height: 900 });
  let running = await launch(userData, screen, options);

  let successor: number | undefined;

  const log = () => readFileSync(join(pathsWithin(userData).logs, 'main.log'), 'utf8');

  async function stop(signal: NodeJS.Signals) {
    for (const browser of running.connections) await browser.disconnect();
    await end(running.child, signal);
    if (successor && processesOf(userData).includes(successor)) process.kill(successor, signal);
    while (successor && processesOf(userData).includes(successor)) await wait(50);
  }

  async function ended() {
    const { child } = running;
    while (child.exitCode === null && child.signalCode === null) await wait(20);
    return child.exitCode;
  }

  return {
    userData,
    display: screen?.display,
    screen,
    async window(title = 'Zorvaline') {
      const window = await findWindow(running.address, running.connections, title);
      await skipSplash(window.page);
      return window;
    },
    pid: () => running.child.pid!,
    startedAt: () => running.startedAt,
    log,
    async cutPower() {
      await stop('SIGKILL');
      running = await launch(userData, screen, options);
    },
    async restart(meanwhile) {
      await stop('SIGTERM');
      meanwhile?.();
      running = await launch(userData, screen, options);
    },
    async followRestart() {
      await ended();
      [successor] = processesOf(userData);
      if (!successor) throw new Error('The program ended without starting again');
      const previous = running.address;
      const until = Date.now() + PATIENCE;
      while (running.address === previous) {
        if (Date.now() > until) throw new Error(`The program restarted without a window:\n${log()}`);
        await wait(20);
        running.address = debuggingAddress(userData) ?? previous;
      }
    },
    exitCode: () => running.child.exitCode,
    ended,
    async close() {
      await stop('SIGTERM');
      await screen?.close();
      if (!options.userData)
        rmSync(userData, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    },
  };
}

/** A program that started itself again is nobody's child; it is known by its folder. */
function processesOf(userData: string): number[] {
  const { stdout } = spawnSync('pgrep', ['-f', `main\\.js --user-data-dir=${userData} `], {
    encoding: 'utf8',
  });
  return stdout.split('\n').filter(Boolean).map(Number);
}

/** The browser writes its debugging port to this file. */
const portFile = (userData: string) => join(userData, 'browser', 'DevToolsActivePort');

function debuggingAddress(userData: string): string | undefined {
  try {
    const [port, rest] = readFileSync(portFile(userData), 'utf8').split('\n');
    return rest === undefined ? undefined : `http://127.0.0.1:${port}`;
  } catch {
    return undefined;
  }
}

function copyShopDatabase(shop: Shop, userData: string): void {
  const { data, database, uploads } = pathsWithin(userData);
  mkdirSync(data, { recursive: true });
  shop.db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  copyFileSync(shop.db.path, database);
  const shopUploads = shop.platform.paths.uploads;
  if (existsSync(shopUploads)) cpSync(shopUploads, uploads, { recursive: true });
}

async function launch(userData: string, screen: VirtualScreen | undefined, options: ProgramOptions) {
  rmSync(portFile(userData), { force: true });
  const startedAt = Date.now();
  const display = options.onDesktop ? {} : { DISPLAY: screen?.display, WAYLAND_DISPLAY: undefined };
  const child: ChildProcess = spawn(
    process.execPath,
    [
      join(applicationRoot, 'dist', 'main', 'main.js'),
      `--user-data-dir=${userData}`,
      '--remote-debugging-port=0',
      '--own-dialogs',
      ...(options.headless ? ['--headless'] : []),
      ...(options.args ?? []),
    ],
    {
      stdio: options.onDesktop ? 'inherit' : ['ignore', 'ignore', 'pipe'],
      env: { ...process.env, ...display, ...options.env },
    },
  );
  let said = '';
  child.stderr?.on('data', (text) => {
    said += text;
  });
  const until = Date.now() + PATIENCE;
  while (!debuggingAddress(userData)) {
    if (child.exitCode !== null || Date.now() > until) throw new Error(`The program did not start:\n${said}`);
    await wait(20);
  }
  const connections: Browser[] = [];
  return { child, startedAt, address: debuggingAddress(userData)!, connections };
}

async function findWindow(address: string, connections: Browser[], title: string): Promise<TestWindow> {
  const until = Date.now() + PATIENCE;
  do {
    // A connection can't attach to a page that crashed or was still opening, so each attempt makes a new one.
    const browser = await connect({ browserURL: address, defaultViewport: null }).catch(() => undefined);
    if (!browser) {
      await wait(50);
      continue;
    }
    connections.push(browser);
    for (let look = 0; look < 20; look++) {
      for (const page of await browser.pages()) if (await isTitled(page, title)) return toTestWindow(page);
      await wait(50);
    }
    await browser.disconnect();
  } while (Date.now() < until);
  throw new Error(`No window with the title “${title}” opened`);
}

async function isTitled(page: Page, title: string): Promise<boolean> {
  try {
    return page.url().startsWith('https:') && (await page.title()) === title;
  } catch {
    return false;
  }
}

async function skipSplash(page: Page): Promise<void> {
  await page.waitForFunction(`(() => {
    const splash = document.querySelector('[data-splash]');
    if (splash?.matches('[data-ready]:not([data-leaving])')) splash.click();
    return document.readyState === 'complete' && !splash;
  })()`);
}

/**
 * Runs in the page. A click goes to whatever lies on top, and a control under a sticky bar or a toast counts as visible.
 * Scrolls such a control to the middle, and is false while something still floats over it, or while it is busy.
 */
function uncover(control: NodeFor<string>): boolean {
  if (!control.isConnected) return true;
  if (control.matches('[aria-disabled="true"]')) return false;
  const page = control.ownerDocument;
  function cover() {
    const { x, y, width, height } = control.getBoundingClientRect();
    return page.elementFromPoint(x + width / 2, y + height / 2);
  }
  if (control.contains(cover())) return true;
  control.scrollIntoView({ block: 'center', inline: 'nearest', behavior: 'instant' });
  for (let over = cover(); over && !over.contains(control); over = over.parentElement) {
    const { position } = page.defaultView!.getComputedStyle(over);
    if (!control.contains(over) && (position === 'sticky' || position === 'fixed')) return false;
  }
  return true;
}

/** What a window shows, for whoever reads why a test failed. */
async function contentOf(page: Page): Promise<string> {
  const text = page.evaluate('document.body.innerText').catch(() => 'nothing any more') as Promise<string>;
  const shown = await Promise.race([text, wait(2000, 'no answer')]);
  return `${page.url()} showed: ${shown.replace(/\s+/g, ' ').slice(0, 2000)}`;
}

async function explained<T>(page: Page, problem: string, attempt: Promise<T>): Promise<T> {
  try {
    return await attempt;
  } catch (failure) {
    throw new Error(`${problem}. ${await contentOf(page)}`, { cause: failure });
  }
}

function explainWaits(page: Page): void {
  const waitFor = page.waitForSelector.bind(page) as (...wanted: unknown[]) => Promise<never>;
  page.waitForSelector = (selector: string, options: object = {}) => {
    const found = waitFor(selector, options);
    // Whoever sets a time of their own expects that it may pass.
    return 'timeout' in options ? found : explained(page, `"${selector}" never came, or never went`, found);
  };
}

function toTestWindow(page: Page): TestWindow {
  page.setDefaultTimeout(PATIENCE);
  explainWaits(page);
  pauseBeforeEnter(page);
  const closed = new AbortController();
  page.once('close', () => closed.abort());
  page.browser().once('disconnected', () => closed.abort());
  const named = (name: string, role = '') =>
    page.locator(`::-p-aria([name="${name.replaceAll('"', '\\"')}"]${role})`);
  return {
    page,
    async press(name) {
      // A button that is off but has the focus is not disabled, and would ignore the click.
      const isOn = (control: NodeFor<string>) => !control.closest('[aria-disabled=true]:focus');
      const button = named(name).filter(isOn).filter(uncover);
      let clicked = false;
      button.once(LocatorEvent.Action, () => {
        clicked = true;
      });
      try {
        await button.click({ signal: closed.signal });
      } catch (failure) {
        // A click may close its own window before the browser confirms it.
        if (clicked && closed.signal.aborted) return;
        throw new Error(
          `"${name}" was ${clicked ? 'clicked in vain' : 'never clicked'}. ${await contentOf(page)}`,
          { cause: failure },
        );
      }
    },
    async fill(label, text) {
      const ready = (field: NodeFor<string>) =>
        !field.isConnected || (!field.matches(':disabled') && field.checkVisibility());
      // One that was drawn anew with what it waited for is looked for again. Only an error in `map` does that.
      const attached = (field: NodeFor<string>) => {
        if (!field.isConnected) throw new Error('The field was drawn anew');
        return field;
      };
      const fields = named(label, '[role="textbox"]').filter(ready).filter(uncover);
      const found = fields.map(attached).waitHandle();
      const field = await explained(page, `"${label}" could not be filled in`, found);
      // Typed over a selection. A field that a script clears gets its old text back if it is drawn just then.
      await field.focus();
      await page.evaluate('document.activeElement.select()');
      if (text) await page.keyboard.type(text);
      else await page.keyboard.press('Delete');
    },
    choose: (label, value) =>
      explained(page, `"${label}" could not be chosen`, named(label, '[role="combobox"]').fill(value)),
    scan: async (...codes) => (await plugInScanner(page)).scan(...codes),
    async ask(channel, payload) {
      const request = [channel, payload].map((value) => JSON.stringify(value) ?? 'undefined');
      const answer = (await page.evaluate(
        `pos.invoke(${request}).then((data) => ({ data }), (refusal) => ({ refusal }))`,
      )) as { data: ChannelAnswer<typeof channel>; refusal?: Error };
      if (answer.refusal) throw Object.assign(new Error(answer.refusal.message), answer.refusal);
      return answer.data;
    },
    async signIn(person = 'owner') {
      await this.ask('auth.loginPassword', { username: person, password: SHOP_PASSWORD });
    },
    async open(address) {
      // The new page sets it, since the old one would act on it, and may itself still go elsewhere, as after a sign-in.
      const goThere = `if (window === top) history.pushState(null, '', ${JSON.stringify(`#${address}`)})`;
      const { identifier } = await page.evaluateOnNewDocument(goThere);
      await page.reload();
      await page.removeScriptToEvaluateOnNewDocument(identifier);
      await skipSplash(page);
    },
    async sees(text) {
      // A wait looks again only when elements change, not when a text changes in place: so it is started afresh.
      const deadline = Date.now() + PATIENCE;
      for (;;) {
        try {
          return void (await page.locator(`::-p-text(${text})`).setTimeout(2000).wait());
        } catch (failure) {
          if (page.isClosed() || Date.now() > deadline)
            throw new Error(`The window never showed "${text}". ${await contentOf(page)}`, {
              cause: failure,
            });
        }
      }
    },
    async screenshot(name) {
      const folder = join(applicationRoot, 'dist', 'screenshots');
      mkdirSync(folder, { recursive: true });
      const path = join(folder, `${name}.png`);
      await page.screenshot({ path });
      return path;
    },
  };
}
