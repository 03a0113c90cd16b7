import type { WooOptions } from '../../../shared/onlineStore/onlineStore.ts';
import type { AppContext } from '../../host/context.ts';
import { createHttpsTransport } from '../../services/onlineStore/api/transport.ts';
import { WooEngine, type WooEngineOptions } from '../../services/onlineStore/engine.ts';
import type { Shop } from '../shop.ts';
import { type FakeStore, STORE_KEYS } from './fakeStore.ts';

const NEVER = 2 ** 30;

/** Gives the application an engine that trusts the store, never waits, and works only when it is told to. */
export function installEngine(app: AppContext, store: FakeStore, options: WooEngineOptions = {}): void {
  const transport = createHttpsTransport({ extraCa: [store.certificate.cert] });
  app.woo = new WooEngine(app, {
    transport,
    sleep: async () => {},
    tickMs: NEVER,
    nudgeMs: NEVER,
    ...options,
  });
}

/** Runs the jobs that are due. */
export async function runDueJobs({ woo }: AppContext): Promise<void> {
  if (!woo.running) woo.start();
  await woo.tick();
}

/** A connection without scheduled passes, but for its first. */
export function connectionSettings(store_url: string, given: Partial<WooOptions> = {}) {
  const options = { import_orders_from: '2020-01-01', schedule_minutes: 0, full_sync_hours: 0, ...given };
  return { name: 'Web shop', store_url, options };
}

export async function connectStore(shop: Shop, settings: ReturnType<typeof connectionSettings>) {
  const connection = await shop.call('woo.saveConnection', settings);
  await shop.call('woo.setCredentials', { id: connection.id, ...STORE_KEYS });
  return connection;
}
