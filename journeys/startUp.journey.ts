import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openShop } from '../main/testing/shop.ts';
import { startProgram } from '../main/testing/window.ts';

/** Start-up waits for a child process that checks the database. This holds that process until a file "go" appears. */
const HOLD_START_UP = `data:text/javascript,${encodeURIComponent(`
  import { existsSync } from 'node:fs';
  import { setTimeout as wait } from 'node:timers/promises';
  const folder = process.argv.find((arg) => arg.startsWith('--user-data-dir='))?.split('=')[1];
  if (folder) process.env.GO_FILE = folder + '/go';
  else while (!existsSync(process.env.GO_FILE)) await wait(50);
`)}`;

test('a window that is closed during start-up comes back, and closing it then quits', async () => {
  const shop = openShop();
  const program = await startProgram({ shop, env: { NODE_OPTIONS: `--import=${HOLD_START_UP}` } });
  onTestFinished(async () => {
    await program.close();
    shop.close();
  });
  const { xdotool } = program.screen!;
  const windows = () => xdotool('search', '--onlyvisible', '--name', '^Zorvaline$');
  const patience = { timeout: 30_000 };

  await expect.poll(windows, patience).not.toBe('');
  xdotool('windowactivate', '--sync', windows(), 'key', 'alt+F4');
  await expect.poll(windows, patience).toBe('');
  writeFileSync(join(program.userData, 'go'), '');

  await expect.poll(() => program.log(), patience).toContain('Backup written');
  await expect.poll(windows, patience).not.toBe('');
  xdotool('windowactivate', '--sync', windows(), 'key', 'alt+F4');
  expect(await program.ended()).toBe(0);
});
