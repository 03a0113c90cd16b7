/*
 * Ruins a shop's database in two ways and checks that the program comes back from a backup. The
 * second test needs the first to have run, since it is offered a backup that lies in the same data
 * folder.
 */
import { closeSync, existsSync, openSync, readdirSync, rmSync, writeFileSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { pathsWithin } from '../main/platform/paths.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
beforeAll(async () => {
  shop = openShop();
  program = await startProgram({ shop });
  await program.window();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a shop whose books were damaged is back at work after two presses', async () => {
  const { backups, database, data } = pathsWithin(program.userData);
  // Damage done before a backup exists could not be recovered from, so this polls until one is
  // there.
  while (!existsSync(backups) || !readdirSync(backups).some((name) => name.endsWith('.sqlite'))) {
    await wait(100);
  }
  const file = openSync(database, 'r+');
  // Overwrites 163,840 bytes from offset 12,288 on, which leaves the SQLite header at the start of
  // the file intact.
  writeSync(file, Buffer.alloc(4096 * 40, 'Z'), 0, 4096 * 40, 4096 * 3);
  closeSync(file);
  await program.cutPower();

  const question = await program.window('Zorvaline could not start');
  await question.sees('Your business data file appears to be damaged');
  await question.screenshot('recovery');
  await question.page.keyboard.press('Enter');
  await question.sees('Zorvaline will now restart with the restored data.');
  await question.press('OK');
  expect(await program.ended()).toBe(0);

  await program.followRestart();
  // Looks only at the log after the first recovery message, so a backup written before the damage
  // doesn't end the wait.
  while (!program.log().split('Recovered from ')[1]?.includes('Backup written')) await wait(100);
  expect(readdirSync(join(data, 'damaged'))).toHaveLength(1);
});

test('a computer whose database is gone offers the backup that is still there, instead of a new business', async () => {
  const { database } = pathsWithin(program.userData);
  await program.restart(() => {
    // The write-ahead log and its index go too, because recent changes may still be only there.
    for (const end of ['', '-wal', '-shm']) rmSync(database + end, { force: true });
    writeFileSync(database, '');
  });
  const setUp = await program.window();
  await setUp.sees('There is a backup of Corner Shop on this computer');
  await setUp.screenshot('set-up-from-backup');
  await setUp.press('Restore it');
  await program.followRestart();
  const till = await program.window();
  await till.sees('Forgot your PIN or password?');
});
