/*
 * Checks who finds a notification in their list, how the unread count follows, and that a dedupe
 * key lets a notification in once. One shop serves the whole file, so rows from the first test are
 * still there in the second. Notices go in directly through notify and are read back through the
 * shop's channels as different people.
 */
import { afterAll, expect, it } from 'vitest';

import { openShop } from '../../testing/shop.ts';
import { notify } from './notifications.ts';

const shop = openShop();
afterAll(() => shop.close());

it('tells each person what concerns them, once', async () => {
  const low = { kind: 'low_stock', title: 'Tea is running low', dedupe_key: 'low:1' };
  expect(notify(shop.ctx(), low)).toBeGreaterThan(0);
  // The key low:1 is taken, so the insert changes no row and notify returns null before it gets to
  // the push.
  expect(notify(shop.ctx(), low)).toBeNull();
  notify(shop.ctx(), { kind: 'backup', title: 'Daily backup failed', level: 'error' });
  const seen = async (as: 'owner' | 'cashier') => {
    const { rows, unread } = await shop.call('notifications.list', {}, { as });
    return [rows.map((row) => row.kind), unread];
  };
  expect(await seen('owner')).toEqual([['backup', 'low_stock'], 2]);
  expect(await seen('cashier')).toEqual([[], 0]);

  const cashier = shop.ctx('cashier').user!.id;
  notify(shop.ctx(), { kind: 'hr.personal', title: 'Your payslip is ready', user_ids: [cashier] });
  notify(shop.ctx(), { kind: 'atelier_task_assigned', title: 'A suit for you', user_ids: [cashier] });
  // Naming the cashier adds a reader and takes none away: the owner still sees the task through
  // its kind, but not the payslip, whose kind does not concern them.
  expect(await seen('owner')).toEqual([['atelier_task_assigned', 'backup', 'low_stock'], 3]);
  expect(await seen('cashier')).toEqual([['atelier_task_assigned', 'hr.personal'], 2]);
  await shop.call('notifications.markAllRead', {}, { as: 'cashier' });
  // The read flag sits on the row and not on the person, so the task that both could see is now
  // read for the owner too, and 3 falls to 2.
  expect(await seen('owner')).toMatchObject([{}, 2]);
  expect(await shop.call('notifications.markAllRead')).toMatchObject({ unread: 0 });
});

it('tells of a request that waits, and why it was turned down, only those whom it concerns', async () => {
  const cashier = shop.ctx('cashier').user!.id;
  const manager = shop.ctx('manager').user!.id;
  // Clears what the first test left unread, so that the unreadOnly lists below hold just the three
  // new rows.
  await shop.call('notifications.markAllRead');
  await shop.call('notifications.markAllRead', {}, { as: 'cashier' });
  await shop.call('notifications.markAllRead', {}, { as: 'manager' });
  notify(shop.ctx(), { kind: 'approval.waiting', title: 'Advance for Bola', user_ids: [manager] });
  notify(shop.ctx(), { kind: 'approval.rejected', title: 'No advance', user_ids: [cashier] });
  notify(shop.ctx(), { kind: 'requisition.rejected', title: 'No new chair', user_ids: [cashier] });
  const unread = async (as: 'owner' | 'manager' | 'cashier') =>
    (await shop.call('notifications.list', { unreadOnly: true }, { as })).rows.map(({ title }) => title);
  expect(await unread('cashier')).toEqual(['No new chair', 'No advance']);
  // The manager is named only for the advance that waits; the refused chair reaches them through
  // its kind.
  expect(await unread('manager')).toEqual(['No new chair', 'Advance for Bola']);
  expect(await unread('owner')).toHaveLength(3);
});
