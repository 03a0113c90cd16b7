/*
 * Checks the receipt and document previews, the report of a cash shift and the sample documents by
 * reading the HTML that comes back. The tests share one `shop` variable, which is filled before
 * each test and closed after it; most steps go through `shop.call`, as a screen's request would.
 * `linesOf` turns a page into lines of text with table cells joined by ` | `, and `paperOfHtml`
 * reads the paper back out of the page, so the expectations are about what gets printed.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';

import { paperOfHtml } from '../../../shared/printing/paper.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { getSettings } from '../settings/settings.ts';
import { letterhead } from './letterhead.ts';
import { sampleDocumentHtml } from './samples.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

it('previews settings that saving would refuse, and stores none of them', async () => {
  const before = getSettings(shop.db).receipt;
  // The two margins come to 60 mm on paper that is 58 mm wide, so nothing would be left to print
  // on. The preview must still give a usable page, here with a body of 30 mm.
  const receipt = {
    paper_width: 58,
    characters_per_line: 200,
    feed_lines: 1e9,
    layout: { margins: { left: 30, right: 30 } },
    code: { kind: 'barcode' },
  } as const;
  const { html, code } = await shop.call('settings.previewReceipt', { receipt });
  expect(code).toEqual({ value: 'SAMPLE-000001', problem: null });
  expect(html).toContain('body{width:30mm');
  expect(linesOf(html)).toEqual(expect.arrayContaining(['Corner Shop', 'SAMPLE', 'Served by | Ada Owner']));
  expect(getSettings(shop.db).receipt).toEqual(before);
  // The same values go to the real update last. Its refusal proves that the preview above was
  // given settings that can't be saved.
  await expect(shop.call('settings.update', { receipt })).rejects.toMatchObject({ code: 'validation' });
});

it('shows a logo of the largest size, and goes without one that is gone', async () => {
  const logo_path = join(shop.folder, 'logo.png');
  // The path travels as an unsaved choice, so the answer changes with the file on disk and not
  // with the stored settings.
  const hasLogo = async () =>
    (await shop.call('settings.previewReceipt', { receipt: { logo_path } })).html.includes('<img');
  expect(await hasLogo()).toBe(false);
  // Exactly 2 MiB, or 2,097,152 bytes, must still be accepted. The bytes are no picture, so this
  // shows that the logo is taken, not that it can be drawn.
  writeFileSync(logo_path, Buffer.alloc(2 * 1024 * 1024));
  expect(await hasLogo()).toBe(true);
});

it('shows a document on the paper that an unsaved choice leads to', async () => {
  await shop.call('settings.update', { receipt: { paper_width: 58 } });
  const shift = await shop.call('settings.previewDocument', { document: 'shift' });
  const kitchen = await shop.call('settings.previewDocument', { document: 'kitchen', paper: 'a5' });
  expect([shift, kitchen].map(({ paper, html }) => [paper, paperOfHtml(html)?.size])).toEqual([
    [58, 58],
    ['a5', 'a5'],
  ]);
  expect(linesOf(shift.html)).toContain('Drawer balanced');
});

it('prints a shift’s report on the clock of the shop, and with its head once receipts have a layout', async () => {
  await shop.call('settings.update', {
    timezone: 'Asia/Tokyo',
    locale: 'en-GB',
    currency_symbol: '$',
    receipt: { address: '1 Market Road' },
  });
  const { id } = await shop.call('cash.openShift', { opening_float: 5000 });
  await shop.call('cash.movement', { kind: 'cash_out', amount: 300, reason: 'Bank' });
  const report = async () => linesOf((await shop.call('cash.shiftReportHtml', { id })).html);
  // Read while the shift is still open: with no cash counted there must be a dash and no verdict
  // on the drawer.
  const uncounted = await report();
  expect(uncounted).toContain('Counted | —');
  expect(uncounted.filter((line) => /Short|Over|balanced/.test(line))).toEqual([]);
  await shop.call('cash.closeShift', { actual_cash: 4600, note: 'Coins' });
  // A fixed opening time makes the date predictable: 23:30 UTC on 1 March is 08:30 on 2 March in
  // Tokyo.
  shop.db.prepare("UPDATE cash_shifts SET opened_at = '2026-03-01T23:30:00.000Z'").run();

  const plain = await report();
  expect(plain.slice(0, 2)).toEqual(['Corner Shop', 'Shift report']);
  // The float of 5000 less 300 paid out leaves 4700 expected, and 4600 counted is 100 short. The
  // movement keeps the time of the test run, hence the pattern.
  expect(plain).toEqual(
    expect.arrayContaining([
      'Opened | 02/03/2026 · 08:30',
      'Cash out | $-3.00',
      'Cash refunds | $0.00',
      'Expected in drawer | $47.00',
      'Counted | $46.00',
      'Nothing was discounted, refunded or voided on this shift.',
      expect.stringMatching(/^\d\d:\d\d · cash out · Bank \| \$-3.00$/),
      'Short $1.00',
      'Coins',
    ]),
  );

  await shop.call('settings.update', {
    receipt: { layout: { order: ['contact', 'logo', 'business'], hidden: ['business'] } },
  });
  // The address now leads, as the order asks, and the shop's name stays although `business` is
  // hidden.
  expect((await report()).slice(0, 3)).toEqual(['1 Market Road', 'Corner Shop', 'Shift report']);
});

it.each([
  ['service', 2, 'Balance | $20.00'],
  ['invoice', 2, 'Total | $48.38'],
  ['invoice', 0, 'Total | $48'],
  ['stock_issue', 2, 'Sample item / SAMPLE-1 | 4 box | 4 |'],
  ['fashion', 0, 'Balance to pay | $50'],
] as const)('the %s sample reads the same with %i decimals', (kind, decimals, line) => {
  // The samples take their amounts from the currency's decimals: the invoice total reads 48.38
  // with two and 48 with none.
  const { organization, settings } = letterhead(shop.ctx());
  const html = sampleDocumentHtml(kind, 'letter', {
    business: organization,
    receipt: settings,
    currency: { symbol: '$', decimals },
  });
  expect(paperOfHtml(html)?.size).toBe('letter');
  expect(linesOf(html)).toContain(line);
});
