/*
 * Checks the helpers that documents share for money, wording, dates, pictures and the letterhead.
 * One shop is opened for the whole run and closed at the end; its folder holds the picture files
 * and its settings feed the letterhead. The last test changes those settings for good, so a test
 * added after it would start from a French shop.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';

import { createTranslator } from '../../../shared/i18n/translator.ts';
import { openShop } from '../../testing/shop.ts';
import { updateSettings } from '../settings/settings.ts';
import { docWords, dueDay, workHeading } from './docWords.ts';
import { fileName, fmt, maskReference, modifierSummary } from './format.ts';
import { inlineImage } from './inlineImage.ts';
import { letterhead, resolveReceiptLogo } from './letterhead.ts';

const shop = openShop();
afterAll(() => shop.close());

/**
 * The file is all zero bytes, and three of them are "AAAA" in base64, which the picture tests
 * below look for.
 */
function stored(name: string, bytes: number): string {
  const path = join(shop.folder, name);
  writeFileSync(path, Buffer.alloc(bytes));
  return path;
}

it('writes money, references and file names', () => {
  const dollars = { symbol: '$', decimals: 2 };
  // Amounts count the smallest unit: 123456 with two decimals is 1,234.56, while 1500 with none
  // stays 1500 and takes the German dot for thousands.
  expect([
    fmt(123456, dollars),
    fmt(-5, dollars),
    fmt(1500, { symbol: '₣', decimals: 0, locale: 'de' }),
  ]).toEqual(['$1,234.56', '$-0.05', '₣1.500']);
  // The longer reference is trimmed and keeps its last four digits; one of six digits is left
  // whole.
  expect([' 4111222233 ', '123456'].map(maskReference)).toEqual(['••••2233', '123456']);
  expect(['{', '{"name":"x"}', '[null]'].map((json) => modifierSummary(json))).toEqual(['', '', '']);
  // The backslash and the null character together become one space. The limit of 80 characters
  // doesn't count the extension.
  expect(['Receipt: 12/34', '..\\\0..', '', 'x'.repeat(100)].map(fileName)).toEqual([
    'Receipt 12 34.pdf',
    '.. ...pdf',
    'Document.pdf',
    `${'x'.repeat(80)}.pdf`,
  ]);
});

it('words a document in its language, with the shop’s texts escaped', () => {
  const english = docWords();
  const { L, ltr } = english;
  expect(String(L('printing.receipt.tax_id', { id: '<1>' }))).toBe('Tax ID: &lt;1&gt;');
  const work = { kind: 'laundry_ticket', ref: 'L-1', part: 'full' };
  expect(workHeading(english, work)).toBe('Ticket L-1 · paid in full');
  const arabic = docWords(createTranslator({ lang: 'ar' }));
  // Whether or not another test has loaded the Arabic texts.
  expect(workHeading(arabic, work)).toContain('\u2066L-1\u2069');
  expect([ltr('$5'), arabic.ltr('$5')]).toEqual(['$5', '\u2066$5\u2069']);
  // Arabic dates must keep the digits 0-9, or "2026" would not be found.
  expect(arabic.date('2026-03-01')).toContain('2026');
});

it('shows moments in the business’s zone, and due dates unmoved', () => {
  const currency = { symbol: '$', decimals: 2, locale: 'en-GB', timeZone: 'America/Los_Angeles' };
  const { dateTime } = docWords(null, currency);
  // Los Angeles is eight hours behind UTC on that date, so 02:00 on 1 March is 18:00 on 28
  // February. Text that is no date comes back unchanged.
  expect([dateTime('2026-03-01T02:00:00Z'), dateTime('soon')]).toEqual(['28/02/2026, 18:00:00', 'soon']);
  // `dueDay` cuts the time off first, so the same value stays on 1 March.
  expect(dueDay({ currency }, '2026-03-01T02:00:00Z')).toBe('01/03/2026');
});

it('inlines only readable pictures within the size limit', () => {
  // In turn: a type that isn't accepted, a file over the limit, a missing file and an empty path.
  const unusable = [stored('a.svg', 3), stored('big.png', 3_000_000), join(shop.folder, 'gone.png'), ''];
  expect(unusable.map(inlineImage)).toEqual([null, null, null, null]);
  expect([stored('a.JPG', 3), 'DATA:x'].map(inlineImage)).toEqual(['data:image/jpeg;base64,AAAA', 'DATA:x']);
});

it('builds the letterhead in the document language, with the first logo that can be printed', () => {
  // The receipt's own logo points to a missing file, so the brand's logo has to step in.
  updateSettings(shop.ctx(), {
    document_language: 'fr',
    receipt: { logo_path: join(shop.folder, 'gone.png') },
    branding: { logo_path: stored('brand.png', 3), show_on_receipt: true },
  });
  const { t, organization, settings, branding, branch } = letterhead(shop.ctx());
  expect([t.lang, organization.name, branch]).toEqual(['fr', 'Corner Shop', expect.any(String)]);
  expect(settings.header).toBe('Merci pour votre achat');
  expect(resolveReceiptLogo(settings, branding, 'own')).toBe('data:image/png;base64,AAAA');
  // With the brand's logo kept off receipts, the third argument is what remains; `show_logo:
  // false` overrules even that.
  expect(resolveReceiptLogo(settings, { ...branding, show_on_receipt: false }, 'own')).toBe('own');
  expect(resolveReceiptLogo({ ...settings, show_logo: false }, branding, 'own')).toBeNull();
});
