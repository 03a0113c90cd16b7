import type { AppContext } from '../../host/context.ts';
import type { BackgroundJob } from '../../platform/backgroundJobs.ts';
import { Loop } from '../../platform/loops.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import { updateSettings } from '../settings/settings.ts';
import { noticesClient } from '../sync/tills.ts';
import { receiptsSent, replaceAll, unsentReceipts } from './notices.ts';

const MINUTE = 60_000;
const FRESH_FOR = 3 * MINUTE;
const RECEIPTS_AFTER = 2000;
/** When the last request to sync that this till answered was made. */
const SYNC_REQUEST_KEY = 'sync_request_answered';

/** `app.noticeSync`: fetches the platform's notices and sends back what people did with them. */
export class NoticeSync {
  #app: AppContext;
  #loop = new Loop('Platform notices', () => this.sync());
  #fetchedAt = 0;
  #running: Promise<void> | null = null;
  #soon?: NodeJS.Timeout;

  constructor(app: AppContext) {
    this.#app = app;
  }

  start(): void {
    this.#loop.start({ every: 15 * MINUTE });
  }

  stop(): void {
    this.#loop.stop();
    clearTimeout(this.#soon);
  }

  /** Fetches again when the stored notices are old, but keeps a screen waiting only so long. */
  async fresh(longestWait = 3000): Promise<void> {
    if (Date.now() - this.#fetchedAt < FRESH_FOR) return;
    const overdue = Promise.withResolvers<void>();
    const timer = setTimeout(overdue.resolve, longestWait);
    await Promise.race([this.sync(), overdue.promise]);
    clearTimeout(timer);
  }

  /** Sends new receipts in a moment, together with those that follow. */
  syncSoon(): void {
    clearTimeout(this.#soon);
    this.#soon = setTimeout(() => this.sync(), RECEIPTS_AFTER).unref();
  }

  /** Starts a pass, or joins the one that is running. It runs as nobody and never rejects. */
  sync(): Promise<void> {
    this.#running ??= this.#app
      .inBackground(() => this.#run())
      .finally(() => {
        this.#running = null;
      });
    return this.#running;
  }

  async #run(): Promise<void> {
    const client = noticesClient(this.#app);
    if (!client) return;
    await this.#fetch(client).catch(leaveToNextPass);
    await this.#sendReceipts(client).catch(leaveToNextPass);
  }

  async #fetch(client: ApiClient): Promise<void> {
    const app = this.#app;
    const { notices, sync_requested_at } = await client.notices();
    if (!Array.isArray(notices)) return;
    this.#fetchedAt = Date.now();
    if (replaceAll(app.serviceContext(), notices)) app.broadcast('event.noticesChanged', {});
    if (sync_requested_at) answerSyncRequest(app, sync_requested_at).catch(leaveToNextPass);
  }

  async #sendReceipts(client: ApiClient): Promise<void> {
    const receipts = unsentReceipts(this.#app.serviceContext());
    if (receipts.length === 0) return;
    await client.noticeReceipts(receipts.map(({ id, ...receipt }) => receipt));
    receiptsSent(this.#app.serviceContext(), receipts.at(-1)!.id);
  }
}

/** Notices are not worth a log line for every quarter of an hour offline. */
function leaveToNextPass(): void {}

/** The back office asked every till to sync. Each request is answered once, even where sync was switched off. */
async function answerSyncRequest(app: AppContext, requestedAt: string): Promise<void> {
  if (getSetting(app.db, SYNC_REQUEST_KEY, '') >= requestedAt) return;
  setSetting(app.db, SYNC_REQUEST_KEY, requestedAt);
  if (!app.modules().sync) return;
  if (!app.settings().sync.enabled) {
    updateSettings(app.serviceContext(), { sync: { enabled: true } });
    app.startSync();
    app.broadcast('event.dataChanged', { channel: 'settings.update' });
  }
  await app.sync.runOnce();
}

export const noticeJob: BackgroundJob = {
  name: 'Platform notices',
  start: (app) => app.noticeSync.start(),
  stop: (app) => app.noticeSync.stop(),
};
