import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Bus, callBus, openSessionBus } from '../main/host/shell/dbus.ts';
import { end } from '../main/testing/screen.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram } from '../main/testing/window.ts';

/** A desktop's panel, as far as a tray icon knows it. */
const daemon = spawn('dbus-daemon', ['--session', '--nofork', '--print-address'], {
  stdio: ['ignore', 'pipe', 'ignore'],
});
const icons: string[] = [];
let panel: Bus;
let shop: Shop;
let program: Program;
beforeAll(async () => {
  const [address] = await once(daemon.stdout, 'data');
  process.env.DBUS_SESSION_BUS_ADDRESS = String(address).trim();
  panel = await openSessionBus(({ member, body }) => {
    if (member !== 'RegisterStatusNotifierItem') return undefined;
    icons.push(String(body[0]));
    return { type: '', body: [] };
  });
  await callBus(panel, 'RequestName', 'su', ['org.kde.StatusNotifierWatcher', 0]);
  shop = openShop();
  program = await startProgram({ shop });
});
afterAll(async () => {
  await program?.close();
  shop?.close();
  await end(daemon);
});

/** Only from outside, as a person: a second driver would get in the way of the program's own answers. */
const onDesktop = (...args: string[]) =>
  spawnSync('xdotool', args, { env: { ...process.env, DISPLAY: program.display } }).status === 0;
const showsWindow = () => onDesktop('search', '--onlyvisible', '--name', '^Zorvaline$');
const patience = { timeout: 20_000 };

test('closing the window leaves the program in the tray, which opens it again and quits it', async () => {
  // Before the start is over, closing the window ends the program.
  await expect.poll(() => program.log(), patience).toContain('Backup written');
  for (let time = 0; time < 2; time++) {
    // A key that is pressed before the window is there and has the focus reaches nobody.
    await expect.poll(showsWindow, patience).toBe(true);
    onDesktop('search', '--onlyvisible', '--name', '^Zorvaline$', 'windowactivate', '--sync');
    onDesktop('key', 'alt+F4');
    await expect.poll(showsWindow, patience).toBe(false);
    await expect.poll(() => icons.length, patience).toBe(1);
    const item = { path: '/StatusNotifierItem', interface: 'org.kde.StatusNotifierItem' };
    await panel.call(icons[0]!, { ...item, member: 'Activate', body: [0, 0] }, 'ii');
    await expect.poll(showsWindow, patience).toBe(true);
  }
  onDesktop('key', 'F5');
  await wait(1500);
  expect(showsWindow()).toBe(true);

  const menu = { path: '/MenuBar', interface: 'com.canonical.dbusmenu' };
  await panel
    .call(icons[0]!, { ...menu, member: 'Event', body: [3, 'clicked', 0, 0] }, 'isuu')
    .catch(() => {});
  expect(await program.ended()).toBe(0);
});
