import { statfs } from 'node:fs/promises';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { openShop, type Shop } from '../../testing/shop.ts';
import { createBackup, listBackups } from './backups.ts';

vi.mock('node:fs/promises', async (original) => {
  const actual = await original<typeof import('node:fs/promises')>();
  return { ...actual, statfs: vi.fn() };
});

let shop: Shop;
/** How many copies of the database fit on the disk, which the first ones here fill. */
let room: number;

beforeEach(() => {
  shop = openShop();
  const size = shop.db.prepare<{ bytes: number }>(
    'SELECT page_count * page_size AS bytes FROM pragma_page_count, pragma_page_size',
  );
  vi.mocked(statfs).mockImplementation(async () => {
    const used = listBackups(shop.db).filter(({ exists }) => exists).length;
    return { bavail: (room - used) * 1.5 * size.get()!.bytes, bsize: 1 } as never;
  });
});
afterEach(() => shop.close());

const kinds = () =>
  listBackups(shop.db)
    .filter(({ status }) => status === 'ok')
    .map(({ kind }) => kind);

it('makes room by the oldest start and daily copies, and leaves as much for the database to grow', async () => {
  room = 5;
  await createBackup(shop.db, 'pre_reset');
  await createBackup(shop.db, 'manual');
  for (let start = 0; start < 5; start++) await createBackup(shop.db, 'pre_migration');
  expect(kinds()).toEqual(['pre_migration', 'pre_migration', 'manual', 'pre_reset']);
});

it('never gives up the newest copy or the way back from a reset, and then says that the disk is full', async () => {
  room = 3;
  await createBackup(shop.db, 'pre_reset');
  await createBackup(shop.db, 'scheduled');
  room = 2;
  await expect(createBackup(shop.db, 'scheduled')).rejects.toMatchObject({ key: 'errors.backup.no_room' });
  expect(kinds()).toEqual(['scheduled', 'pre_reset']);
});
