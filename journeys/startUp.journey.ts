import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openShop } from '../main/testing/shop.ts';
import { startProgram } from '../main/testing/window.ts';

/** Start-up waits for a child process that checks the database. This holds that process until a file "go" appears. */
const HOLD_START_UP = `data:text/javascript,${encodeURIComponent(`
  import { existsSync, writeFileSync } from 'node:fs';
  import { setTimeout as wait } from 'node:timers/promises';
  const folder = process.argv.find((arg) => arg.startsWith('--user-data-dir='))?.split('=')[1];
  if (folder) process.env.HOLD_IN = folder;
  else {
    writeFileSync(process.env.HOLD_IN + '/held', '');
    while (!existsSync(process.env.HOLD_IN + '/go')) await wait(50);
  }
`)}`;

test('a window that is closed during start-up comes back, and closing it then quits', async () => {
  const shop = openShop();
  // A small database is checked without a child process.
  shop.db.exec('CREATE TABLE padding AS SELECT zeroblob(20000000) AS bytes');
  const program = await startProgram({ shop, env: { NODE_OPTIONS: `--import=${HOLD_START_UP}` } });
  onTestFinished(async () => {
    await program.close();
    shop.close();
  });
  const { xdotool } = program.screen!;
  const windows = () => xdotool('search', '--onlyvisible', '--name', '^Zorvaline$');
  const patience = { timeout: 30_000 };

  await expect.poll(() => existsSync(join(program.userData, 'held')), patience).toBe(true);
  // A window that is closed before its page has loaded opens again at once, so close them until one stays closed.
  const closeWindow = () => {
    if (windows() !== '') xdotool('windowactivate', windows(), 'key', 'alt+F4');
    return program.log();
  };
  await expect.poll(closeWindow, { ...patience, interval: 1000 }).toContain('closed during start-up');
  writeFileSync(join(program.userData, 'go'), '');

  await expect.poll(() => program.log(), patience).toContain('Backup written');
  await expect.poll(windows, patience).not.toBe('');
  xdotool('windowactivate', '--sync', windows(), 'key', 'alt+F4');
  expect(await program.ended()).toBe(0);
});
