import { setTimeout as wait } from 'node:timers/promises';
import { type GuardSetup, installBrowserGuard } from '../../../bridge/browserGuard.ts';
import { type BridgeSetup, installPageBridge } from '../../../bridge/pageBridge.ts';
import {
  type HelpEntry,
  type HostMessage,
  type PageMessage,
  type PosFailure,
  RECEIVE_FUNCTION,
  SEND_BINDING,
} from '../../../bridge/pos.ts';
import type { Broadcast } from '../../ipc/events.ts';
import type { PlatformLog } from '../../platform/platform.ts';
import { navigate, watchPage } from './navigate.ts';
import { ORIGIN } from './origin.ts';
import type { Connection, Session } from './protocol.ts';

export type RequestAnswer = { ok: true; data: unknown } | { ok: false; error: Omit<PosFailure, 'name'> };

export interface WindowEvents {
  closed(): void;
  focus(): void;
  /** The page's process went away; the window itself is still there. */
  pageGone(reason: string): void;
}

export interface Notice {
  title: string;
  body: string;
  /** An address of the program's own origin. */
  icon: string;
  /** Whether it stays until somebody dismisses it. */
  stays: boolean;
}

export interface Rectangle {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface ShellWindow {
  readonly id: number;
  readonly closed: boolean;
  readonly focused: boolean;
  /** Shows one of the program's own pages: "/?window=kds#/kds". */
  load(address: string): Promise<void>;
  send: Broadcast;
  /** The page receives the bytes that this base64 text tells. */
  sendBytes(event: string, base64: string): void;
  /** Restores the window when it is minimised, and gives it the focus. */
  bringForward(): Promise<void>;
  minimise(): Promise<void>;
  /** In the middle of its screen, or all over one that is too small. */
  centre(width: number, height: number): Promise<void>;
  /** Fills the screen whose corner this is. */
  fillScreen(corner: { left: number; top: number }): Promise<void>;
  /** `shall` is asked at each attempt of a person to close the window; at no it is minimised instead. */
  closeOnlyWhen(shall: () => boolean, minimised: () => void): Promise<void>;
  close(): Promise<void>;
  /** Answers whether the notice was clicked; undefined where the system shows none. */
  notify(notice: Notice): Promise<boolean>;
  capture(): Promise<Uint8Array>;
  /** The width of the page in device pixels. */
  contentWidth(): Promise<number>;
  /** Each picture that the page paints, as JPEG, until the function that it answers is called. */
  watchFrames(options: { quality: number; maxWidth: number }, frame: (jpeg: string) => void): () => void;
  /** Works out a JavaScript expression in the page. */
  evaluate(expression: string): Promise<unknown>;
  on<Event extends keyof WindowEvents>(event: Event, listener: WindowEvents[Event]): void;
}

export interface WindowSurroundings {
  log: PlatformLog;
  channels: readonly string[];
  events: readonly string[];
  answer(channel: string, payload: unknown): Promise<RequestAnswer>;
  openExternal(url: string): void;
  help(entry: HelpEntry): void;
  /** Only `npm run dev` lets the developer tools open. */
  devTools?: boolean;
}

export interface WindowPage {
  sessionId: string;
  targetId: string;
  /** What the frame says, whatever the page calls itself when it loads. */
  title: string;
}

/**
 * Everything that a window of the program can do, over the conversation with its page. No document may reach the page
 * before `prepared` settles: it would have no bridge.
 */
export function takeWindow(
  connection: Connection,
  id: number,
  { sessionId, targetId, title }: WindowPage,
  surroundings: WindowSurroundings,
): { window: ShellWindow; prepared: Promise<unknown> } {
  const { log } = surroundings;
  const session = connection.session(sessionId);
  const listeners: { [Event in keyof WindowEvents]: WindowEvents[Event][] } = {
    closed: [],
    focus: [],
    pageGone: [],
  };
  const notices = new Map<number, (clicked: boolean) => void>();
  let ownContext: number | undefined;
  let closed = false;
  let focused = false;
  let lastNotice = 0;
  let leftAt = Number.NEGATIVE_INFINITY;
  let shallClose: (() => boolean) | undefined;
  let noteMinimised = () => {};

  session.on('Runtime.executionContextCreated', ({ context }) => {
    // The main frame has the id of its target. A frame inside the page is not the page, whatever its origin.
    const { isDefault, frameId } = context.auxData ?? {};
    if (context.origin === ORIGIN && isDefault && frameId === targetId) ownContext = context.id;
  });
  session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
    if (ownContext === executionContextId) ownContext = undefined;
  });
  session.on('Runtime.executionContextsCleared', () => {
    ownContext = undefined;
  });
  session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
    // A page from anywhere else has no bridge, and whatever it sends is nobody's.
    if (name === SEND_BINDING && executionContextId === ownContext) receive(payload, executionContextId);
  });
  session.on('Runtime.exceptionThrown', ({ exceptionDetails }) => {
    log.warn('Fault in a page', exceptionDetails.exception?.description ?? exceptionDetails.text);
  });
  session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
    if (frameId === targetId && !/sameDocument/i.test(navigationType)) leftAt = performance.now();
  });
  session.on('Page.frameRequestedNavigation', ({ frameId, reason }) => {
    if (frameId === targetId && reason === 'reload') leftAt = performance.now();
  });
  session.on('Page.frameNavigated', ({ frame }) => {
    if (frame.id === targetId) leftAt = Number.NEGATIVE_INFINITY;
  });
  session.on('Page.javascriptDialogOpening', ({ type }) => {
    const closes = type === 'beforeunload' && performance.now() - leftAt > LEAVING_MS;
    const accept = !closes || !shallClose || shallClose();
    session.send('Page.handleJavaScriptDialog', { accept }).catch(() => {});
    if (accept) return;
    noteMinimised();
    minimise().catch(() => {});
  });
  connection.on('Target.targetCrashed', (crash) => {
    if (crash.targetId !== targetId) return;
    focused = false;
    for (const listener of listeners.pageGone) listener(`${crash.status} (exit code ${crash.errorCode})`);
  });
  const stopWatching = connection.on('Target.targetDestroyed', (target) => {
    if (target.targetId === targetId) end();
  });
  connection.closed.then(end);

  function end() {
    if (closed) return;
    closed = true;
    focused = false;
    stopWatching();
    connection.endSession(sessionId);
    for (const listener of listeners.closed) listener();
  }

  async function close() {
    shallClose = undefined;
    if (!closed) await connection.send('Target.closeTarget', { targetId }).catch(() => {});
  }

  function receive(text: string, context: number) {
    const message = JSON.parse(text) as PageMessage;
    if (message.kind === 'invoke') answer(message, context);
    else if (message.kind === 'external') surroundings.openExternal(message.url);
    else if (message.kind === 'help') surroundings.help(message.entry);
    else if (message.kind === 'fullScreen') setFullScreen(message.on).catch(() => {});
    else if (message.kind === 'close') void close();
    else if (message.kind === 'chrome') paintFrame(message.background);
    else if (message.kind === 'notice') notices.get(message.id)?.(message.happened === 'clicked');
    else if (message.kind === 'focus') {
      focused = message.focused;
      if (focused) for (const listener of listeners.focus) listener();
    }
  }

  async function answer({ id, channel, payload }: PageMessage & { kind: 'invoke' }, context: number) {
    try {
      const reply = await surroundings.answer(channel, payload);
      deliver({ kind: 'answer', id, ...reply }, context);
    } catch (failure) {
      log.error(`No answer to ${channel}`, failure);
      const message = failure instanceof Error ? failure.message : String(failure);
      deliver({ kind: 'answer', id, ok: false, error: { code: 'unexpected', message } }, context);
    }
  }

  /** One JSON text that the page parses itself: handing over an object costs twice the time. */
  function deliver(message: HostMessage, context = ownContext) {
    if (closed || context === undefined) return;
    const text = JSON.stringify(message);
    if (text.length > MOST_CHARACTERS) throw new Error('This is too much to answer at once.');
    session
      .send('Runtime.callFunctionOn', {
        functionDeclaration: `function(text){${RECEIVE_FUNCTION}(text)}`,
        arguments: [{ value: text }],
        executionContextId: context,
        silent: true,
      })
      .catch(() => {});
  }

  /** The browser draws the frame of an application window in the page's theme colour. */
  function paintFrame(colour: unknown) {
    if (typeof colour !== 'string' || !/^#[0-9a-f]{6}$/i.test(colour)) return;
    evaluate(
      `{let tag=document.querySelector('meta[name=theme-color]');
      if(!tag){tag=document.createElement('meta');tag.name='theme-color';document.head.append(tag)}
      tag.content='${colour}'}`,
    ).catch(() => {});
  }

  async function evaluate(expression: string): Promise<unknown> {
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) {
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    }
    return result.value;
  }

  /** For what changes nothing: a page that is just being replaced is asked again in its successor. */
  async function ask(expression: string): Promise<unknown> {
    for (let attempt = 0; ; attempt++) {
      try {
        return await evaluate(expression);
      } catch (error) {
        if (closed || attempt === 100) throw error;
        await wait(20);
      }
    }
  }

  async function setBounds(bounds: object) {
    const { windowId } = await connection.send('Browser.getWindowForTarget', { targetId });
    await connection.send('Browser.setWindowBounds', { windowId, bounds });
  }

  async function setFullScreen(on: boolean | 'toggle') {
    const { bounds } = await connection.send('Browser.getWindowForTarget', { targetId });
    const full = bounds.windowState === 'fullscreen';
    if (on !== full) await setBounds({ windowState: full ? 'normal' : 'fullscreen' });
  }

  const gone = new Promise<void>((resolve) => listeners.closed.push(resolve));
  /** Events of a page that has closed never come. */
  const untilClosed = (work: Promise<void>) => Promise.race([work, gone]);

  const minimise = () => setBounds({ windowState: 'minimized' });

  const prepared = preparePage(session, title, surroundings);

  const window: ShellWindow = {
    id,
    get closed() {
      return closed;
    },
    get focused() {
      return focused;
    },
    load: (address) => untilClosed(navigate(session, new URL(address, ORIGIN).href, 'DOMContentLoaded')),
    send: (event, payload) => deliver({ kind: 'event', event, payload }),
    sendBytes: (event, base64) => deliver({ kind: 'bytes', event, base64 }),
    async bringForward() {
      await session.send('Page.bringToFront');
    },
    minimise,
    async centre(width, height) {
      const [left, top, most, tallest] = JSON.parse(
        String(
          await ask(
            'JSON.stringify([screen.availLeft,screen.availTop,screen.availWidth,screen.availHeight])',
          ),
        ),
      );
      // What fills the screen is maximised, or its frame would end up outside.
      if (width >= most || height >= tallest) return setBounds({ windowState: 'maximized' });
      await setBounds({ windowState: 'normal' });
      await setBounds({
        left: Math.round(left + (most - width) / 2),
        top: Math.round(top + (tallest - height) / 2),
        width,
        height,
      });
    },
    async fillScreen({ left, top }) {
      // The browser takes no measures together with a state.
      await setBounds({ left, top });
      await setBounds({ windowState: 'fullscreen' });
    },
    async closeOnlyWhen(shall, minimised) {
      shallClose = shall;
      noteMinimised = minimised;
      // Evaluated rather than injected: that counts as somebody's use of the page.
      session.on('Page.domContentEventFired', () => evaluate(HOLD_OPEN).catch(() => {}));
      await evaluate(HOLD_OPEN);
    },
    close,
    notify(notice) {
      const number = ++lastNotice;
      const { promise, resolve } = Promise.withResolvers<boolean>();
      notices.set(number, (clicked) => {
        notices.delete(number);
        resolve(clicked);
      });
      deliver({ kind: 'notice', id: number, ...notice });
      return promise;
    },
    async capture() {
      const { data } = await session.send('Page.captureScreenshot', { format: 'png' });
      return Buffer.from(data, 'base64');
    },
    async contentWidth() {
      return Number(await ask('Math.round(innerWidth * devicePixelRatio)'));
    },
    watchFrames({ quality, maxWidth }, frame) {
      const stop = session.on('Page.screencastFrame', ({ data, sessionId: number }) => {
        session.send('Page.screencastFrameAck', { sessionId: number }).catch(() => {});
        frame(data);
      });
      session.send('Page.startScreencast', { format: 'jpeg', quality, maxWidth }).catch(() => {});
      return () => {
        stop();
        session.send('Page.stopScreencast').catch(() => {});
      };
    },
    evaluate,
    on(event, listener) {
      listeners[event].push(listener);
    },
  };
  return { window, prepared };
}

/** The browser's pipe breaks at 100 MB. */
const MOST_CHARACTERS = 48 * 1024 * 1024;

/** The browser asks before a page is left that somebody used; the question never shows, the program answers it. */
const HOLD_OPEN = `addEventListener('beforeunload',(event)=>event.preventDefault())`;

/** How soon after a page began to go elsewhere the question is about that, and not about closing the window. */
const LEAVING_MS = 2000;

async function preparePage(
  session: Session,
  title: string,
  { channels, events, devTools = false }: WindowSurroundings,
): Promise<void> {
  const guard: GuardSetup = { platform: process.platform, devTools, sendBinding: SEND_BINDING };
  const setup: BridgeSetup = {
    origin: ORIGIN,
    platform: process.platform,
    channels,
    events,
    sendBinding: SEND_BINDING,
    receiveFunction: RECEIVE_FUNCTION,
  };
  await Promise.all([
    watchPage(session),
    session.send('Runtime.addBinding', { name: SEND_BINDING }),
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `(${installPageBridge})(globalThis,${JSON.stringify(setup)})`,
    }),
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `(${installBrowserGuard})(globalThis,${JSON.stringify(guard)})`,
      runImmediately: true,
    }),
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `addEventListener('DOMContentLoaded',()=>{document.title=${JSON.stringify(title)}})`,
    }),
    session.send('Runtime.enable'),
    session.send('Runtime.runIfWaitingForDebugger'),
  ]);
}
