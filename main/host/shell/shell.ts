/**
 * The desktop of the program: application windows of a Chromium-family browser that is already on the computer.
 * Nothing else in the program knows how it is done.
 *
 * What such a window can't do:
 * - open hidden, without a frame, transparent or always on top: the splash is drawn over the main page;
 * - hold a least size;
 * - draw its own window buttons: the frame takes the page's theme colour, where the system lets the browser draw it;
 * - have a menu bar: zoom and full screen have their usual keys, and the account menu holds the rest.
 */
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { createTranslator, type Translator } from '../../../shared/i18n/translator.ts';
import type { PlatformLog } from '../../platform/platform.ts';
import { CannotStartError } from '../cannotStart.ts';
import { type Browser, crashDumpsOf, startBrowser } from './browser.ts';
import { createDialogs, type Dialogs } from './dialogs.ts';
import { createOffscreen, type Offscreen } from './offscreen.ts';
import { answerOrigin, DIALOG_ADDRESS, ORIGIN, type OriginOptions } from './origin.ts';
import { type Rectangle, type ShellWindow, takeWindow, type WindowSurroundings } from './window.ts';

export interface ShellOptions extends OriginOptions, Omit<WindowSurroundings, 'log'> {
  userData: string;
  log: PlatformLog;
  headless?: boolean;
  /** For a test, which can press the buttons of our own windows only. */
  ownDialogs?: boolean;
  /** For a test that looks into the windows itself. */
  browserArguments?: readonly string[];
}

export interface WindowRequest {
  address: string;
  title: string;
  size: { width: number; height: number };
  /** A dialog is not one of the program's windows: it hears no broadcasts. */
  dialog?: boolean;
}

export interface Screen extends Rectangle {
  primary: boolean;
}

export interface Shell extends Dialogs {
  openWindow(request: WindowRequest): Promise<ShellWindow>;
  /** The open windows, in the order in which they were opened. */
  windows(): ShellWindow[];
  /** People closed the last window. */
  onAllClosed(listener: () => void): void;
  /** One of the program's windows gained the focus. */
  onFocus(listener: () => void): void;
  /** The browser itself went down and took every window along. */
  onCrashed(listener: (reason: string) => void): void;
  /** In the order of the system; none while no window is open. */
  screens(): Promise<Screen[]>;
  readonly offscreen: Offscreen;
  /** For the texts of windows and dialogs. It speaks English until `speak` is called. */
  translator(): Translator;
  speak(translator: () => Translator): void;
  /** The folders in which a crash leaves its dump. */
  readonly crashDumps: readonly string[];
  /** Settles once the browser has ended and let go of its profile. */
  close(): Promise<void>;
}

export function createShell(options: ShellOptions): Shell {
  const open = new Map<number, ShellWindow>();
  const dialogs = new Map<number, ShellWindow>();
  /** The dialogs that wait for an answer. */
  const questions = new Set<ShellWindow>();
  const expected = new Map<number, { request: WindowRequest; arrived(window: ShellWindow): void }>();
  const preparations = new Map<string, Promise<unknown>>();
  const allClosed: (() => void)[] = [];
  const focused: (() => void)[] = [];
  const crashed: ((reason: string) => void)[] = [];
  const profile = join(options.userData, 'browser');
  const offscreenProfile = join(options.userData, 'browser-documents');
  const offscreen = createOffscreen(offscreenProfile, options);
  const english = createTranslator({ lang: 'en' });
  let translator = () => english;
  let browser: Browser | undefined;
  let closing = false;
  let lastId = 0;

  function start(address: string): Browser {
    const started = startBrowser(
      {
        profile,
        headless: options.headless ?? false,
        devTools: options.devTools,
        extraArguments: options.browserArguments,
      },
      address,
    );
    started.closed.then(() => {
      if (browser === started) browser = undefined;
    });
    started.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      attach(started, sessionId, targetInfo).catch((error) =>
        options.log.warn('A window could not be set up', error),
      );
    });
    // A second lock on the developer tools, for a browser that offers them despite its switches.
    for (const event of ['Target.targetCreated', 'Target.targetInfoChanged'] as const) {
      started.on(event, ({ targetInfo: { url, targetId } }) => {
        if (options.devTools || !url.startsWith('devtools:')) return;
        started.send('Target.closeTarget', { targetId }).catch(() => {});
      });
    }
    const prepared = async (targetId: string) => void (await preparations.get(targetId));
    answerOrigin(started, options, prepared).catch(() => {});
    // Granting these refuses every other: the microphone, the position, reading the clipboard. Without
    // "clipboardSanitizedWrite" no Copy button works.
    started
      .send('Browser.grantPermissions', {
        origin: ORIGIN,
        permissions: ['videoCapture', 'notifications', 'windowManagement', 'clipboardSanitizedWrite'],
      })
      .catch((error) => options.log.warn('The permissions of the pages could not be set', error));
    started.send('Target.setDiscoverTargets', { discover: true }).catch(() => {});
    started
      .send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })
      .catch(() => {});
    return started;
  }

  async function attach(
    from: Browser,
    sessionId: string,
    target: { targetId: string; type: string; url: string },
  ) {
    const id = Number(/window-(\d+)/.exec(target.url)?.[1]);
    const wanted = expected.get(id);
    if (target.type === 'page' && wanted) {
      expected.delete(id);
      const { title, dialog } = wanted.request;
      const { targetId } = target;
      const { window, prepared } = takeWindow(from, id, { sessionId, targetId, title }, options);
      preparations.set(targetId, prepared);
      const place = dialog ? dialogs : open;
      place.set(id, window);
      window.on('closed', () => {
        place.delete(id);
        preparations.delete(targetId);
        void noteAllClosed(from);
      });
      window.on('focus', () => {
        for (const listener of focused) listener();
        // A press beside a question must not leave it behind the program, which waits for its answer.
        if (!dialog) for (const question of questions) question.bringForward().catch(() => {});
      });
      // The page is asked for at once, while the browser still starts the process that will draw it.
      wanted.arrived(window);
      await prepared;
      return;
    }
    // Nothing opens a window but this program: a page that got past its bridge loses what it opened.
    const allowed = options.devTools && target.url.startsWith('devtools:');
    if (target.type === 'page' && !allowed)
      await from.send('Target.closeTarget', { targetId: target.targetId });
    else await from.session(sessionId).send('Runtime.runIfWaitingForDebugger');
  }

  async function noteAllClosed(from: Browser) {
    if (closing || open.size + dialogs.size + expected.size > 0) return;
    // Windows that people close go before the browser does.
    const reason = browser === from ? undefined : await from.crash;
    if (reason) for (const listener of crashed) listener(reason);
    else for (const listener of allClosed) listener();
  }

  /** Answers undefined when the browser ended before the window was there. */
  async function tryToOpen(request: WindowRequest): Promise<ShellWindow | undefined> {
    const id = ++lastId;
    const { promise, resolve, reject } = Promise.withResolvers<ShellWindow | undefined>();
    expected.set(id, { request, arrived: resolve });
    const address = `${NOWHERE}/window-${id}`;
    if (!browser) browser = start(address);
    else if (options.headless)
      browser.send('Target.createTarget', { url: address, newWindow: true }).catch(reject);
    else browser.openAnother(address);
    browser.closed.then(() => resolve(undefined));
    return promise.finally(() => expected.delete(id));
  }

  async function openWindow(request: WindowRequest): Promise<ShellWindow> {
    for (let attempt = 0; attempt < 10; attempt++) {
      const window = await tryToOpen(request);
      if (window) {
        const { address, size } = request;
        await Promise.all([window.load(address), window.centre(size.width, size.height)]).catch(
          async (error) => {
            // A window that was closed meanwhile fails its commands first, and is reported closed a moment later.
            await wait(300);
            if (!window.closed) throw error;
          },
        );
        // Closing a dialog is an answer. Any other window is needed, and opens again.
        if (!window.closed || request.dialog) return window;
      }
      // A browser that was just closing takes a new start for one of its own, and goes all the same.
      await wait(300);
    }
    throw new CannotStartError('The browser that draws the windows ended each time before one was open.');
  }

  async function openDialog(title: string, size: WindowRequest['size']): Promise<ShellWindow> {
    const question = await openWindow({ address: DIALOG_ADDRESS, title, size, dialog: true });
    if (question.closed) return question;
    questions.add(question);
    question.on('closed', () => questions.delete(question));
    return question;
  }

  return {
    openWindow,
    ...createDialogs(openDialog, options.ownDialogs ?? options.headless ?? false, () => translator()),
    translator: () => translator(),
    speak(spoken) {
      translator = spoken;
    },
    offscreen,
    crashDumps: [profile, offscreenProfile].map(crashDumpsOf),
    windows: () => [...open.values()],
    onAllClosed: (listener) => allClosed.push(listener),
    onFocus: (listener) => focused.push(listener),
    onCrashed: (listener) => crashed.push(listener),
    async screens() {
      const [window] = open.values();
      return window ? JSON.parse(String(await window.evaluate(READ_SCREENS))) : [];
    },
    async close() {
      closing = true;
      await Promise.all([browser?.close(), offscreen.close()]);
    },
  };
}

const READ_SCREENS = `getScreenDetails().then(({screens})=>JSON.stringify(screens.map((screen)=>({
  left:screen.left,top:screen.top,width:screen.width,height:screen.height,primary:screen.isPrimary}))))`;

/**
 * A window starts on its way to this address, which tells which window it is. The browser connects to no such port, and
 * the program's page takes over before that fails. It is of the same site, so that it needs no second process.
 */
const NOWHERE = `${ORIGIN}:1`;

export type { Rectangle, ShellWindow };
