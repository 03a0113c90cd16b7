/*
 * Times one tick of the notification center in a large shop with every module on, once today's
 * reminders have gone out. The clock is fixed at noon UTC, and the transport counts messages
 * instead of delivering them. That counter is shared by the loop that empties the queue and by the
 * check after the timed ticks.
 */
import { deepStrictEqual, ok } from 'node:assert';
import { readFileSync } from 'node:fs';
import { NotificationCenter } from '../../main/services/cycle/notificationCenter.ts';
import { mailSetUp } from '../../main/testing/mailServer.ts';
import { today } from '../../main/testing/today.ts';
import { MODULE_KEYS } from '../../shared/business/modules.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, timeRead } from './measure.ts';

/** The notification cycle runs every minute beside the till, and mostly finds nothing to do. */
export async function benchCycle(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: MODULE_KEYS });
  try {
    await shop.call('notifications.saveTransport', mailSetUp(25));
    await shop.call('settings.update', {
      timezone: 'UTC',
      credit: { reminders: { enabled: true } },
      notifications: { events: { sale_completed: true, shift_opened: true } },
    });
    // The loop below starts with `before` at -1, so at least one tick runs, and it stops after the
    // first tick that adds nothing to this count.
    let sent = 0;
    const center = new NotificationCenter(shop.app, {
      // Outside the reminders' quiet hours.
      clock: () => new Date(`${today()}T12:00Z`),
      transport: (channel) => ({ channel, send: async () => void sent++ }),
    });
    // Today's reminders leave first.
    for (let before = -1; sent > before; await center.tick()) before = sent;
    ok(sent > 0, 'Some reminders were due today');
    const sentBefore = sent;
    return await timeRead(shop, {
      name: 'notification cycle that finds nothing, every module on',
      limit: LONGEST_STALL,
      read: () => center.tick(),
      check() {
        // The flag a+ creates a missing log, so reading it gives empty text instead of an error.
        // `match` returns null when no error line was written.
        const log = readFileSync(`${shop.platform.paths.logs}/main.log`, { encoding: 'utf8', flag: 'a+' });
        deepStrictEqual([sent, log.match(/\[error\].*/g)], [sentBefore, null]);
      },
    });
  } finally {
    shop.close();
  }
}
