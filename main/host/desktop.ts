import { join } from 'node:path';
import type { HelpEntry } from '../../bridge/pos.ts';
import { IPC_CHANNELS, IPC_EVENTS } from '../ipc/contract.ts';
import { applicationRoot, PRODUCT_NAME } from '../platform/application.ts';
import type { PlatformLog, PlatformPaths } from '../platform/platform.ts';
import { openWithSystem } from './fileActions.ts';
import { createShell, type Shell, type ShellWindow } from './shell/shell.ts';
import type { RequestAnswer } from './shell/window.ts';

export interface DesktopOptions {
  paths: PlatformPaths;
  log: PlatformLog;
  headless?: boolean;
  ownDialogs?: boolean;
  devTools?: boolean;
  browserArguments?: readonly string[];
}

export type AnswerRequest = (channel: string, payload: unknown) => Promise<RequestAnswer>;

export interface Desktop {
  readonly shell: Shell;
  /** Answers the screens from now on; what they asked before has waited for this. */
  answerRequests(answer: AnswerRequest): void;
  /** `fetch` brings a missing upload into the uploads folder: a linked till gets it from its main till. */
  fetchUploads(fetch: (name: string) => Promise<boolean>): void;
  mainWindow(): ShellWindow | undefined;
  /** Opens the main window, or brings the open one forward. */
  openMainWindow(): Promise<ShellWindow>;
  onStopped(listener: (stop: Stop) => void): void;
  /** A person chose one of the account menu's help entries. */
  onHelp(listener: (entry: HelpEntry) => void): void;
}

/** The main window's page stopped, or the browser with all its windows. */
export interface Stop {
  what: 'page' | 'browser';
  reason: string;
  /** False when it had stopped a moment before too, and was left stopped. */
  reopened: boolean;
}

/** What stops again this soon is left stopped: opening it again would only go on for ever. */
const REPEATED_MS = 60_000;

export function openDesktop(options: DesktopOptions): Desktop {
  const { paths, log } = options;
  const { promise: answerer, resolve: answerRequests } = Promise.withResolvers<AnswerRequest>();
  const stopped: ((stop: Stop) => void)[] = [];
  const helpListeners: ((entry: HelpEntry) => void)[] = [];
  let lastStop = Number.NEGATIVE_INFINITY;
  let fetchUpload = async (_name: string) => false;
  let opening: Promise<ShellWindow> | undefined;
  let main: ShellWindow | undefined;

  const shell = createShell({
    ...options,
    userData: paths.userData,
    pages: join(applicationRoot, 'dist', 'renderer'),
    uploads: () => paths.uploads,
    fetchUpload: (name) => fetchUpload(name),
    channels: [...IPC_CHANNELS],
    events: [...IPC_EVENTS],
    answer: async (channel, payload) => (await answerer)(channel, payload),
    openExternal(url) {
      if (/^https?:\/\//i.test(url)) openWithSystem(url);
    },
    help(entry) {
      for (const listener of helpListeners) listener(entry);
    },
  });

  async function open(): Promise<ShellWindow> {
    const window = await shell.openWindow({
      address: '/',
      title: PRODUCT_NAME,
      size: { width: 1440, height: 900 },
    });
    main = window;
    window.on('closed', () => {
      main = opening = undefined;
    });
    window.on('pageGone', (reason) => noteStop('page', reason, () => window.load('/')));
    return window;
  }

  async function openMainWindow(): Promise<ShellWindow> {
    if (main) {
      await main.bringForward();
      return main;
    }
    opening ??= open();
    opening.catch(() => {
      opening = undefined;
    });
    return opening;
  }

  async function noteStop(what: Stop['what'], reason: string, reopen: () => Promise<unknown>) {
    log.error(`The window's ${what} stopped: ${reason}`);
    const repeated = performance.now() - lastStop < REPEATED_MS;
    lastStop = performance.now();
    let reopened = false;
    try {
      if (!repeated) {
        await reopen();
        reopened = true;
      }
    } catch (error) {
      log.error('The main page could not be opened again', error);
    }
    for (const listener of stopped) listener({ what, reason, reopened });
  }
  shell.onCrashed((reason) => noteStop('browser', reason, openMainWindow));

  return {
    shell,
    answerRequests,
    fetchUploads(fetch) {
      fetchUpload = fetch;
    },
    mainWindow: () => main,
    openMainWindow,
    onStopped: (listener) => stopped.push(listener),
    onHelp: (listener) => helpListeners.push(listener),
  };
}
