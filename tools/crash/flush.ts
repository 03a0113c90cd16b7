import { deepStrictEqual, ok } from 'node:assert';
import { setImmediate } from 'node:timers/promises';

import type { AppContext } from '../../main/host/context.ts';
import { runWithPlatform } from '../../main/platform/platform.ts';
import { NotificationCenter } from '../../main/services/cycle/notificationCenter.ts';
import { queueMessage } from '../../main/services/messages/outbox.ts';
import type { OutboxRow } from '../../main/services/messages/records.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';
import { openShop } from '../../main/testing/shop.ts';
import { openApplication, type Scene } from './scene.ts';

const MESSAGES = 60;

/** Starts the cycle and sends until the outbox is empty. `delivered` hears of each message that leaves. */
async function sendAll(app: AppContext, delivered: (body: string) => void): Promise<void> {
  const center = new NotificationCenter(app, {
    steps: [],
    // Serves any channel. In the killed process delivered writes the note at once, before send
    // answers, so a message that has left is known even if its row was never updated.
    transport: (channel) => ({ channel, send: async ({ body }) => delivered(body) }),
  });
  center.start();
  const unfinished = app.db.prepare(
    `SELECT 1 FROM notification_outbox WHERE status IN ('queued', 'sending')`,
  );
  // Allows at most one round for each message, so a row that never settles can't keep the loop
  // going. The check then finds it still queued or sending.
  for (let round = 0; round < MESSAGES && unfinished.get(); round++)
    await center.flush().then(() => setImmediate());
  await center.stop();
}

/** Killed while sending. After the next start no message has left twice, and none has vanished without a word. */
export const flush: Scene = {
  name: 'flush',
  prepare() {
    const shop = openShop();
    for (let n = 1; n <= MESSAGES; n++) {
      // The body is the message's number and differs for each, so the check can tell messages
      // apart by it.
      queueMessage(shop.ctx(), {
        channel: 'sms',
        recipient: '123456',
        body: String(n),
        dedupe_key: String(n),
      });
    }
    shop.db.close();
    return shop.folder;
  },
  async act(_, note) {
    const app = await openApplication();
    await sendAll(app, note);
    app.db.close();
  },
  async check(folder, noted) {
    await runWithPlatform(createTestPlatform(folder), async () => {
      const app = await openApplication();
      const delivered = [...noted];
      await sendAll(app, (body) => delivered.push(body));
      const rows = app.db.prepare<OutboxRow>('SELECT * FROM notification_outbox').all();
      app.db.close();
      // The set drops repeats: 1, 2, 2 becomes 1, 2, and the lists differ.
      deepStrictEqual(delivered, [...new Set(delivered)], 'A message left twice');
      for (const { body, status, last_error } of rows) {
        // A message killed between leaving and being recorded may end as failed although it was
        // delivered. That passes as long as the row carries an error; a sent row must really have
        // been delivered.
        const accountedFor = status === 'sent' ? delivered.includes(body) : status === 'failed' && last_error;
        ok(accountedFor, `Message ${body} is ${status}`);
      }
    });
  },
};
