/*
 * Checks the finish-setup request from outside: each test leaves a request file, calls
 * `app.bootstrap` as a window would, and looks at the reply and at which files remain.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { updateSettings } from '../services/settings/settings.ts';
import { openShop, type Shop } from '../testing/shop.ts';

let shop: Shop;
const request = () => join(shop.folder, 'finish-setup.json');
const result = () => join(shop.folder, 'finish-setup-result.json');

beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

it('the first window after the request finds the business set up', async () => {
  // The test shop counts as set up unless told otherwise, and a request is only acted on while
  // `onboarded` is false.
  updateSettings(shop.ctx(), { onboarded: false });
  writeFileSync(request(), '{}');
  expect(await shop.call('app.bootstrap', {})).toMatchObject({ onboarded: true });
  expect(JSON.parse(readFileSync(result(), 'utf8'))).toMatchObject({ ok: true });
  expect(existsSync(request())).toBe(false);
});

it('a request that cannot be read is answered and removed, and the window opens all the same', async () => {
  updateSettings(shop.ctx(), { onboarded: false });
  // Parsing throws inside the guarded part, so the failure becomes the answer. The request is
  // still removed, or every later start would try it again.
  writeFileSync(request(), 'not JSON');
  expect(await shop.call('app.bootstrap', {})).toMatchObject({ onboarded: false });
  expect(JSON.parse(readFileSync(result(), 'utf8'))).toMatchObject({ ok: false });
  expect(existsSync(request())).toBe(false);
});

it('a business that is set up already only loses the request', async () => {
  writeFileSync(request(), '{"currency":"XYZ"}');
  await shop.call('app.bootstrap', {});
  // No answer is composed for a business already set up, so no result file appears and the hint's
  // currency is never read.
  expect([existsSync(request()), existsSync(result())]).toEqual([false, false]);
});
