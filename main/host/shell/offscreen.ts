import { showWithFonts, withFallbackFonts } from '../../../shared/printing/fallbackFonts.ts';
import { type Browser, startBrowser } from './browser.ts';
import { navigate, watchPage } from './navigate.ts';
import { answerDocumentRequest, isOwnPage, ORIGIN, type OriginOptions } from './origin.ts';
import type { Session } from './protocol.ts';

/** A finished document, loaded where nobody sees it. */
export interface OffscreenPage {
  /** Works out a JavaScript expression in the page; the document's own scripts never run. */
  evaluate<T>(expression: string): Promise<T>;
  addStyle(css: string): Promise<void>;
  /** The size of the page's view, in CSS pixels. */
  resize(width: number, height: number): Promise<void>;
  /** The height of the whole document in pixels of the view, and at least the view's own. */
  contentHeight(): Promise<number>;
  /** A PNG of this part of the document, from its left edge. */
  capture(part: { width: number; height: number; top?: number }): Promise<Uint8Array>;
  /** Inches; the document's own page rule wins. */
  pdf(paper: { width: number; height: number }): Promise<Uint8Array>;
}

export interface Offscreen {
  /** Loads the document for `work`, with its print styles, fonts and pictures. */
  withPage<T>(
    html: string,
    view: { width: number; height: number },
    work: (page: OffscreenPage) => Promise<T>,
  ): Promise<T>;
  /** Starts the browser ahead of the next document, and keeps it from closing when idle. */
  keepReady(): Promise<void>;
  close(): Promise<void>;
}

interface Page {
  browser: Browser;
  session: Session;
  /** Waits for a step, but fails when the page or its browser dies or hangs. */
  guard<T>(step: Promise<T>): Promise<T>;
  close(): void;
}

/** Starting takes half a second, so the browser stays for the next document of a busy hour. */
const IDLE_MS = 60_000;
const STEP_TIMEOUT_MS = 60_000;
const MAX_FREE_PAGES = 2;

/** Fonts are only asked for by the first layout, which reading a height brings about. */
const FONTS_LOADED = `document.documentElement.offsetHeight,
  Promise.race([document.fonts.ready.then(() => {}), new Promise((resolve) => setTimeout(resolve, 3000))])`;

/** Makes the browser load its fonts and its picture encoder. */
const WARM_UP = '<!doctype html><body style="font-family:monospace">Ready <b>0.00</b></body>';

/** Hidden pages of the visible browser never paint: documents get a headless browser of their own. */
export function createOffscreen(profile: string, files: Pick<OriginOptions, 'pages' | 'uploads'>): Offscreen {
  const documents = new Map<string, string>();
  let freePages: Page[] = [];
  let browser: Browser | undefined;
  let idle: NodeJS.Timeout | undefined;
  let staysOpen = false;
  let lastDocument = 0;

  function start(): Browser {
    const started = startBrowser({ profile, headless: true }, 'about:blank');
    started.closed.then(() => forget(started));
    started.on('Fetch.requestPaused', async ({ requestId, request }) => {
      // The content security policy does not stop a document from redirecting to another address.
      if (!isOwnPage(request.url)) {
        started.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }).catch(() => {});
        return;
      }
      const html = documents.get(request.url);
      const response = html === undefined ? await answerDocumentRequest(files, request) : toDocument(html);
      started.send('Fetch.fulfillRequest', { requestId, ...response }).catch(() => {});
    });
    started.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }).catch(() => {});
    return started;
  }

  function forget(ended: Browser | undefined): void {
    if (browser !== ended) return;
    browser = undefined;
    freePages = [];
  }

  async function close(): Promise<void> {
    clearTimeout(idle);
    const closing = browser;
    forget(closing);
    await closing?.close();
  }

  /** A new page costs a process of its own, so one that has done its work takes the next document. */
  async function load(address: string, view: { width: number; height: number }): Promise<Page> {
    browser ??= start();
    const page = freePages.pop() ?? (await openPage(browser));
    try {
      const shown = toPage(page);
      await shown.resize(view.width, view.height);
      await page.guard(navigate(page.session, address, 'load'));
      await shown.evaluate(`(${showWithFonts})(document)`);
      await shown.evaluate(FONTS_LOADED);
      return page;
    } catch (failure) {
      page.close();
      throw failure;
    }
  }

  const withPage: Offscreen['withPage'] = async (html, view, work) => {
    clearTimeout(idle);
    const address = `${ORIGIN}/document/${++lastDocument}`;
    documents.set(address, withFallbackFonts(html));
    let page: Page | undefined;
    try {
      // The browser may have died unnoticed. Nothing has printed yet, so a second attempt is safe.
      page = await load(address, view).catch(() => load(address, view));
      const result = await work(toPage(page));
      if (page.browser === browser && freePages.length < MAX_FREE_PAGES) {
        freePages.push(page);
        page = undefined;
      }
      return result;
    } finally {
      page?.close();
      documents.delete(address);
      if (documents.size === 0 && !staysOpen) idle = setTimeout(close, IDLE_MS).unref();
    }
  };

  return {
    withPage,
    async keepReady() {
      staysOpen = true;
      clearTimeout(idle);
      if (freePages.length > 0 || documents.size > 0) return;
      const view = { width: 576, height: 100 };
      await withPage(WARM_UP, view, (page) => page.capture(view));
    },
    close,
  };
}

async function openPage(browser: Browser): Promise<Page> {
  const waiting = new Set<(error: Error) => void>();
  const failAll = (reason: string) => {
    for (const reject of waiting) reject(new Error(reason));
  };
  function guard<T>(step: Promise<T>): Promise<T> {
    const { promise, resolve, reject } = Promise.withResolvers<T>();
    const timer = setTimeout(() => reject(new Error('The page took too long')), STEP_TIMEOUT_MS);
    waiting.add(reject);
    step.then(resolve, reject);
    return promise.finally(() => {
      clearTimeout(timer);
      waiting.delete(reject);
    });
  }
  browser.closed.then(() => failAll('The browser that lays out documents has stopped'));

  // A window each: only the front tab of a window paints.
  const { targetId } = await guard(
    browser.send('Target.createTarget', { url: 'about:blank', newWindow: true }),
  );
  const { sessionId } = await guard(browser.send('Target.attachToTarget', { targetId, flatten: true }));
  const session = browser.session(sessionId);
  session.on('Inspector.targetCrashed', () => failAll('The page stopped while it was laid out'));
  await guard(
    Promise.all([
      watchPage(session),
      session.send('Inspector.enable'),
      session.send('Emulation.setEmulatedMedia', { media: 'print' }),
      session.send('Emulation.setScrollbarsHidden', { hidden: true }),
    ]),
  );
  return {
    browser,
    session,
    guard,
    close() {
      browser.send('Target.closeTarget', { targetId }).catch(() => {});
      browser.endSession(sessionId);
    },
  };
}

function toPage({ session, guard }: Page): OffscreenPage {
  const send: Session['send'] = (method, ...params) => guard(session.send(method, ...params));

  async function evaluate<T>(expression: string): Promise<T> {
    const { result, exceptionDetails } = await send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value as T;
  }

  return {
    evaluate,
    async addStyle(css) {
      await evaluate(
        `document.head.append(Object.assign(document.createElement('style'),{textContent:${JSON.stringify(css)}}))`,
      );
    },
    async resize(width, height) {
      await send('Emulation.setDeviceMetricsOverride', {
        width,
        height,
        deviceScaleFactor: 1,
        mobile: false,
      });
    },
    async contentHeight() {
      return Math.ceil((await send('Page.getLayoutMetrics')).cssContentSize.height);
    },
    async capture({ width, height, top = 0 }) {
      const { data } = await send('Page.captureScreenshot', {
        format: 'png',
        clip: { x: 0, y: top, width, height, scale: 1 },
        captureBeyondViewport: true,
        optimizeForSpeed: true,
      });
      return Buffer.from(data, 'base64');
    },
    async pdf({ width, height }) {
      const { data } = await send('Page.printToPDF', {
        printBackground: true,
        preferCSSPageSize: true,
        paperWidth: width,
        paperHeight: height,
        marginTop: 0,
        marginRight: 0,
        marginBottom: 0,
        marginLeft: 0,
      });
      return Buffer.from(data, 'base64');
    },
  };
}

/** Documents carry what the shop typed: they may show pictures, and neither run scripts nor call anybody. */
const DOCUMENT_POLICY =
  "default-src 'none'; style-src 'self' 'unsafe-inline'; img-src 'self' data: blob:; font-src 'self' data:";

function toDocument(html: string) {
  return {
    responseCode: 200,
    responseHeaders: [
      { name: 'Content-Type', value: 'text/html; charset=utf-8' },
      { name: 'Content-Security-Policy', value: DOCUMENT_POLICY },
    ],
    body: Buffer.from(html).toString('base64'),
  };
}
