/*
 * Calls the backup channels as a window would, with a platform whose confirmation and restart only
 * take notes. The tests then compare the answers with those notes: what was asked, how often the
 * program would have restarted, and what the books contain.
 */
import { existsSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { openDatabase } from '../../db/driver.ts';
import type { ConfirmRequest } from '../../platform/platform.ts';
import { openShop, type Shop } from '../../testing/shop.ts';

let shop: Shop;
let asked: ConfirmRequest[];
let restarts: number;

beforeEach(() => {
  shop = openShop();
  asked = [];
  restarts = 0;
  // The platform keeps its books elsewhere than the shop: here they are the same file.
  Object.assign(shop.platform, {
    paths: { ...shop.platform.paths, database: shop.db.path },
    // `push` returns the new length, which is at least 1, so each request is noted and answered
    // with yes.
    confirm: async (request: ConfirmRequest) => asked.push(request) > 0,
    restart: () => {
      restarts += 1;
    },
  });
});
// After a restore the books may be closed already, and a failure to close them again says nothing
// about the test.
afterEach(() => {
  try {
    shop.close();
  } catch {}
});

test('a copy can be made, found and brought back, and the program starts again on it', async () => {
  const { path } = await shop.call('backup.create', {});
  expect(await shop.call('backup.list')).toMatchObject([{ path, kind: 'manual', exists: true }]);
  // Changed after the copy, so the name tells below which books are in place.
  await shop.call('settings.update', { business_name: 'After the copy' });

  const answer = await shop.call('backup.restore', { path });
  expect(answer).toMatchObject({ restored: true, from: path });
  expect(asked).toMatchObject([{ title: { key: 'shell.native.restore_title' } }]);
  expect(restarts).toBe(1);
  // The file was replaced, so it is read over a fresh connection instead of the shop's.
  const connection = openDatabase(shop.db.path);
  const name = connection.prepare(
    `SELECT json_extract(value, '$.business_name') AS name FROM settings WHERE key = 'app'`,
  );
  expect(name.get()).toEqual({ name: 'Corner Shop' });
  connection.close();
});

test('a file that is no copy is refused before anybody is asked, and the books stay open', async () => {
  const path = join(shop.folder, 'holiday.sqlite');
  writeFileSync(path, 'no books');
  await expect(shop.call('backup.restore', { path })).rejects.toMatchObject({ code: 'validation' });
  expect([asked.length, restarts]).toEqual([0, 0]);
  // The list is read from the books, so an answer also shows that they are still open.
  expect(await shop.call('backup.list')).toEqual([]);
});

test('a kind is one of ours, never a path', async () => {
  // The cast gets past the compiler, so the check at run time has to refuse it. `createBackup`
  // builds the file name from the kind, where the dots would lead out of the folder.
  const kind = '../../elsewhere' as 'manual';
  await expect(shop.call('backup.create', { kind })).rejects.toMatchObject({ code: 'validation' });
  expect(existsSync(shop.platform.paths.backups) ? readdirSync(shop.platform.paths.backups) : []).toEqual([]);
});
