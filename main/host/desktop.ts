import { join } from 'node:path';
import { IPC_CHANNELS, IPC_EVENTS } from '../ipc/contract.ts';
import { applicationRoot, PRODUCT_NAME } from './application.ts';
import { openWithSystem } from './fileActions.ts';
import type { PlatformLog, PlatformPaths } from './platform.ts';
import { createShell, type Shell, type ShellWindow } from './shell/shell.ts';
import type { RequestAnswer } from './shell/window.ts';

export interface DesktopOptions {
  paths: PlatformPaths;
  log: PlatformLog;
  headless?: boolean;
  ownDialogs?: boolean;
  browserArguments?: readonly string[];
  /** Brings an upload of the main till into the uploads folder, on a till that is linked to one. */
  fetchUpload?(name: string): Promise<boolean>;
}

export type AnswerRequest = (channel: string, payload: unknown) => Promise<RequestAnswer>;

export interface Desktop {
  readonly shell: Shell;
  /** Answers the screens from now on; what they asked before has waited for this. */
  answerRequests(answer: AnswerRequest): void;
  mainWindow(): ShellWindow | undefined;
  /** Opens the main window, or brings the open one forward. */
  openMainWindow(): Promise<ShellWindow>;
  /** Hears that the main window's page stopped; `repeated` when it was left stopped. */
  onPageGone(listener: (reason: string, repeated: boolean) => void): void;
}

/** A page that stops again this soon is left stopped: reloading it would only go on for ever. */
const REPEATED_MS = 60_000;

export function openDesktop(options: DesktopOptions): Desktop {
  const { paths, log } = options;
  const { promise: answerer, resolve: answerRequests } = Promise.withResolvers<AnswerRequest>();
  const pageGone: ((reason: string, repeated: boolean) => void)[] = [];
  let opening: Promise<ShellWindow> | undefined;
  let main: ShellWindow | undefined;

  const shell = createShell({
    ...options,
    userData: paths.userData,
    pages: join(applicationRoot, 'dist', 'renderer'),
    uploads: () => paths.uploads,
    channels: [...IPC_CHANNELS],
    events: [...IPC_EVENTS],
    answer: async (channel, payload) => (await answerer)(channel, payload),
    openExternal(url) {
      if (/^https?:\/\//i.test(url)) openWithSystem(url);
    },
  });

  async function open(): Promise<ShellWindow> {
    const window = await shell.openWindow({
      address: '/',
      title: PRODUCT_NAME,
      size: { width: 1440, height: 900 },
      ground: { light: '#eceef1', dark: '#0d0f12' },
    });
    main = window;
    window.on('closed', () => {
      main = opening = undefined;
    });
    let lastGone = Number.NEGATIVE_INFINITY;
    window.on('pageGone', (reason) => {
      log.error(`The window's page stopped: ${reason}`);
      const repeated = performance.now() - lastGone < REPEATED_MS;
      lastGone = performance.now();
      if (!repeated)
        window.load('/').catch((error) => log.error('The main page could not be reloaded', error));
      for (const listener of pageGone) listener(reason, repeated);
    });
    return window;
  }

  return {
    shell,
    answerRequests,
    mainWindow: () => main,
    async openMainWindow() {
      if (main) {
        await main.bringForward();
        return main;
      }
      opening ??= open();
      opening.catch(() => {
        opening = undefined;
      });
      return opening;
    },
    onPageGone: (listener) => pageGone.push(listener),
  };
}
