/**
 * `npm run dev`: the program on a data folder of its own with a filled shop, signed in as the owner and with the
 * developer tools. A saved change reloads the page, or restarts the program at the same page. `--reset` begins
 * with a new shop.
 */
import { existsSync, rmSync, watch } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { pathsWithin } from '../main/platform/paths.ts';
import { SHOP_PASSWORD } from '../main/testing/shop.ts';
import { startProgram } from '../main/testing/window.ts';
import { openSampleShop } from './look/sampleShop.ts';
import { buildChangedHalves, buildWhatChanged, installBrowser, root, stop } from './setup.mjs';

const { DISPLAY, WAYLAND_DISPLAY } = process.env;
if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY) {
  stop('`npm run dev` needs a screen. Without one, `npm run look -- /route` takes pictures.');
}
installBrowser();
buildWhatChanged();

const userData = join(root, '.cache', 'dev');
if (process.argv.includes('--reset')) rmSync(userData, { recursive: true, force: true });
const shop = existsSync(pathsWithin(userData).database) ? undefined : await openSampleShop();
const program = await startProgram({ shop, userData, onDesktop: true, args: ['--dev-tools'] });
shop?.close();
console.log(`The data is in ${userData}. Sign in as owner, manager or cashier with "${SHOP_PASSWORD}".`);

let changed = false;
let stopping = false;
for (const folder of ['main', 'shared', 'bridge', 'renderer']) {
  watch(join(root, folder), { recursive: true }, () => {
    changed = true;
  });
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    stopping = true;
  });
}

let window = await openAsOwner('/');
// Closing the window ends this too; a program that crashed starts again with the next change.
while (!stopping && program.exitCode() !== 0) {
  await wait(200);
  if (!changed) continue;
  changed = false;
  await applyChanges().catch((error) => console.error(error));
}
await program.close();
process.exit(0);

async function applyChanges(): Promise<void> {
  const { built, ok } = buildChangedHalves();
  if (!ok || built.length === 0) return;
  const route = new URL(window.page.url()).hash.slice(1) || '/';
  if (built.includes('main') || window.page.isClosed()) {
    await program.restart();
    window = await openAsOwner(route);
  } else await window.open(route);
  console.log(`Showing the changes at ${route}`);
}

async function openAsOwner(route: string) {
  const opened = await program.window();
  await opened.page.evaluate(`localStorage.setItem('zorvaline.test_languages', 'yes')`);
  // With a changed password the sign-in screen shows.
  await opened.signIn().catch(() => {});
  await opened.open(route);
  return opened;
}
