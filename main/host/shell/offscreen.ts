import { withFallbackFonts } from '../../../shared/printing/fallbackFonts.ts';
import { type Browser, startBrowser } from './browser.ts';
import { navigate, watchPage } from './navigate.ts';
import { answerDocumentRequest, ORIGIN, type OriginOptions } from './origin.ts';
import type { Session } from './protocol.ts';

/** A finished document, loaded where nobody sees it. */
export interface OffscreenPage {
  /** Works out a JavaScript expression in the page; the document's own scripts never run. */
  evaluate<T>(expression: string): Promise<T>;
  addStyle(css: string): Promise<void>;
  /** The size of the page's view, in CSS pixels. */
  resize(width: number, height: number): Promise<void>;
  /** A PNG of the part from the top left corner; without a size, of the view. */
  capture(size?: { width: number; height: number }): Promise<Uint8Array>;
  /** Inches; the document's own page rule wins. */
  pdf(paper: { width: number; height: number }): Promise<Uint8Array>;
}

export interface Offscreen {
  /** Loads the document for `work`, and drops the page on every path. */
  withPage<T>(
    html: string,
    view: { width: number; height: number },
    work: (page: OffscreenPage) => Promise<T>,
  ): Promise<T>;
  close(): Promise<void>;
}

interface Page {
  targetId: string;
  session: Session;
}

/** Starting takes half a second, so the browser stays for the next document of a busy hour. */
const IDLE_MS = 60_000;

/** Fonts are only asked for by the first layout, which reading a height brings about. */
const FONTS_LOADED = 'document.documentElement.offsetHeight, document.fonts.ready.then(() => {})';

/** Hidden pages of the visible browser never paint: documents get a headless browser of their own. */
export function createOffscreen(profile: string, files: Pick<OriginOptions, 'pages' | 'uploads'>): Offscreen {
  const documents = new Map<string, string>();
  let freePages: Page[] = [];
  let browser: Browser | undefined;
  let idle: NodeJS.Timeout | undefined;
  let lastDocument = 0;

  function start(): Browser {
    const started = startBrowser({ profile, headless: true }, 'about:blank');
    started.closed.then(() => {
      if (browser !== started) return;
      browser = undefined;
      freePages = [];
    });
    started.on('Fetch.requestPaused', async ({ requestId, request }) => {
      const html = documents.get(request.url);
      const response = html === undefined ? await answerDocumentRequest(files, request) : toDocument(html);
      started.send('Fetch.fulfillRequest', { requestId, ...response }).catch(() => {});
    });
    started.send('Fetch.enable', { patterns: [{ urlPattern: `${ORIGIN}/*` }] }).catch(() => {});
    return started;
  }

  /** A new page costs a process of its own, so one that has done its work takes the next document. */
  async function takePage(from: Browser): Promise<Page> {
    const free = freePages.pop();
    if (free) return free;
    const { targetId } = await from.send('Target.createTarget', { url: 'about:blank' });
    const { sessionId } = await from.send('Target.attachToTarget', { targetId, flatten: true });
    const session = from.session(sessionId);
    await watchPage(session);
    return { targetId, session };
  }

  return {
    async withPage(html, view, work) {
      clearTimeout(idle);
      browser ??= start();
      const running = browser;
      const address = `${ORIGIN}/document/${++lastDocument}`;
      documents.set(address, withFallbackFonts(html));
      try {
        const page = await takePage(running);
        try {
          const shown = toPage(page.session);
          await shown.resize(view.width, view.height);
          await navigate(page.session, address, 'load');
          await shown.evaluate(FONTS_LOADED);
          const result = await work(shown);
          if (running === browser) freePages.push(page);
          return result;
        } catch (failure) {
          running.send('Target.closeTarget', { targetId: page.targetId }).catch(() => {});
          throw failure;
        }
      } finally {
        documents.delete(address);
        if (documents.size === 0) idle = setTimeout(() => running.close(), IDLE_MS).unref();
      }
    },
    async close() {
      clearTimeout(idle);
      await browser?.close();
    },
  };
}

function toPage(session: Session): OffscreenPage {
  async function evaluate<T>(expression: string): Promise<T> {
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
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
      const metrics = { width, height, deviceScaleFactor: 1, mobile: false };
      await session.send('Emulation.setDeviceMetricsOverride', metrics);
    },
    async capture(size) {
      const clip = size && { x: 0, y: 0, ...size, scale: 1 };
      const { data } = await session.send('Page.captureScreenshot', {
        format: 'png',
        clip,
        captureBeyondViewport: clip !== undefined,
      });
      return Buffer.from(data, 'base64');
    },
    async pdf({ width, height }) {
      const { data } = await session.send('Page.printToPDF', {
        printBackground: true,
        preferCSSPageSize: true,
        paperWidth: width,
        paperHeight: height,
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
