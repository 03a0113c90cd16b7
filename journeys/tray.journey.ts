import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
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

const pressOnDesktop = (keys: string) =>
  execFileSync('xdotool', ['key', keys], { env: { ...process.env, DISPLAY: program.display } });

test('closing the window leaves the program in the tray, which opens it again and quits it', async () => {
  const till = await program.window();
  // Before the start is over, closing the window ends the program.
  await expect.poll(() => program.log(), { timeout: 20_000 }).toContain('Backup written');
  const visible = () => till.page.evaluate('document.visibilityState');
  for (let time = 0; time < 2; time++) {
    pressOnDesktop('alt+F4');
    await expect.poll(visible, { timeout: 10_000 }).toBe('hidden');
    await expect.poll(() => icons.length).toBe(1);
    const activate = {
      path: '/StatusNotifierItem',
      interface: 'org.kde.StatusNotifierItem',
      member: 'Activate',
    };
    await panel.call(icons[0]!, { ...activate, body: [0, 0] }, 'ii');
    await expect.poll(visible, { timeout: 10_000 }).toBe('visible');
  }
  await till.page.reload({ waitUntil: 'domcontentloaded' });
  expect(await visible()).toBe('visible');

  const menu = { path: '/MenuBar', interface: 'com.canonical.dbusmenu', member: 'Event' };
  await panel.call(icons[0]!, { ...menu, body: [3, 'clicked', 0, 0] }, 'isuu').catch(() => {});
  expect(await program.ended()).toBe(0);
});
