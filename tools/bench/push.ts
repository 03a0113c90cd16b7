import { ok } from 'node:assert';

import { pushFor } from '../../main/services/notifications/push.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, medianTime } from './measure.ts';

/** A sale that runs a product low pushes from inside its own transaction, so the till waits for the fan-out. */
export async function benchPush(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    await shop.call('push.register', { kind: 'fcm', token: 'phone' });
    const ctx = shop.ctx('cashier');
    const push = () =>
      ok(pushFor(ctx, { kind: 'low_stock', title: 'Low stock: Tea', body: 'Only 2 left' }).queued);
    return [
      {
        name: 'Push, the first (reads the names to hide)',
        value: medianTime(1, push),
        unit: 'ms',
        limit: LONGEST_STALL,
      },
      { name: 'Push', value: medianTime(50, push), unit: 'ms', limit: 5 },
    ];
  } finally {
    shop.close();
  }
}
