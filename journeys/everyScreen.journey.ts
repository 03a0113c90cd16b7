import { describe, expect, test } from 'vitest';
import { startProgram, type TestWindow } from '../main/testing/window.ts';
import type { BusinessType } from '../shared/business/businessTypes.ts';
import { getProfile } from '../shared/business/resolution.ts';
import { effectiveNav } from '../shared/navigation/menu.ts';
import { openSampleShop } from '../tools/look/sampleShop.ts';
import {
  menuAddresses,
  pageAddresses,
  pagesForEverybody,
  type Screen,
  settingsAddresses,
  walkScreens,
} from './walkScreens.ts';

/** The trades whose sample data fill pages that are empty in any other shop. */
const TRADES = ['fashion_design', 'restaurant', 'laundry'] as const;

const PATIENCE_MS = 600_000;

function defaultMenu(type: BusinessType): string[] {
  const profile = getProfile(type);
  return effectiveNav(profile, profile.modules).map(({ path }) => path);
}

/** What the menu of a trade has beside that of a shop without one. */
function ownPages(type: BusinessType): string[] {
  const general = defaultMenu('general');
  return defaultMenu(type).filter((path) => !general.includes(path));
}

/** Runs `visit` in the window of a shop with sample data. Without a trade it has every module. */
async function inShop(type: BusinessType | undefined, visit: (window: TestWindow) => Promise<void>) {
  const shop = await openSampleShop({ type });
  await shop.call('settings.update', { inventory: { warehouses: true }, stock_issuing: { enabled: true } });
  const program = await startProgram({ shop, headless: true });
  try {
    const window = await program.window();
    await window.page.setViewport({ width: 1366, height: 768 });
    await window.signIn();
    await window.open('/');
    await visit(window);
    expect(program.log().match(/^.*\[error\].*(\n\s.*){0,3}/gim) ?? []).toEqual([]);
  } finally {
    await program.close();
    shop.close();
  }
}

describe.concurrent('every screen opens without a fault', { timeout: PATIENCE_MS }, () => {
  test('in the trades with pages of their own', async () => {
    for (const type of TRADES) {
      await inShop(type, async (window) => {
        expect(await walkScreens(window, ['/', ...new Set(ownPages(type))])).toEqual([]);
      });
    }
  });

  test('in a shop with every module', () =>
    inShop(undefined, async (window) => {
      const seen = new Set(TRADES.flatMap(ownPages));
      const addresses = new Set([...(await menuAddresses(window)), ...(await pageAddresses())]);
      expect(await walkScreens(window, [...addresses.difference(seen)])).toEqual([]);
    }));

  test('in the settings', () =>
    inShop(undefined, async (window) => {
      expect(await walkScreens(window, await settingsAddresses(window))).toEqual([]);
    }));
});

test('a cashier reaches only what is on their menu', { timeout: PATIENCE_MS }, () =>
  inShop(undefined, async (window) => {
    // Notifications lead everybody to some pages, which show each person what is theirs.
    const forEverybody = new Set(await pagesForEverybody());
    const addresses = (await menuAddresses(window)).filter((address) => !forEverybody.has(address));
    await window.signIn('cashier');
    await window.open('/');
    const offered = await menuAddresses(window);
    const reached: string[] = [];
    const onScreen = ({ address, closed }: Screen) => void (closed || reached.push(address));
    expect(await walkScreens(window, addresses, { quick: true, onScreen })).toEqual([]);
    expect(reached).toEqual(addresses.filter((address) => offered.includes(address)));
  }),
);
