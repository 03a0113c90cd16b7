/** Contexts for tests of the documents, from the plainest sale to the most awkward one. */

import { DEFAULT_RECEIPT_SETTINGS, type ReceiptSettings } from '../../shared/settings/receipt.ts';
import { sampleReceiptContext } from '../services/documents/receipt/sample.ts';
import type { ReceiptContext } from '../services/sales/records.ts';

/** The sample sale of 60.89, made at 23:30 UTC on 1 March, which is 2 March in its shop. */
export function receiptWith(
  settings: Partial<ReceiptSettings> = {},
  change: Partial<ReceiptContext> = {},
): ReceiptContext {
  const sample = sampleReceiptContext({
    t: change.t,
    settings: { ...DEFAULT_RECEIPT_SETTINGS, ...settings },
    organization: {
      name: 'Corner Shop',
      address: '12 Market Road',
      phone: '0800 123',
      email: 'shop@example.com',
      tax_id: 'TX-9',
    },
    currency: change.currency ?? { symbol: '$', decimals: 2, locale: 'en-GB', timeZone: 'Africa/Lagos' },
    branch: 'Main',
  });
  return {
    ...sample,
    sale: { ...sample.sale, created_at: '2026-03-01T23:30:00.000Z' },
    copyLabel: null,
    ...change,
  };
}

/** The receipt with many lines, some with everything that a line can carry. Its totals stay the sample's. */
export function withLines(
  receipt: ReceiptContext,
  count: number,
  name = 'Extra virgin olive oil, cold pressed',
): ReceiptContext {
  const rich = {
    unit_price: 12_345_678,
    line_total: 123_456_789,
    quantity: 10.255,
    serials: ['356938035643809', '356938035643810'],
    modifiers_json: '[{"name":"Gift wrap","price":250}]',
    note: 'W'.repeat(60),
    returned_quantity: 1,
    unit: 'kg',
  };
  const items = Array.from({ length: count }, (_, i) => ({
    ...receipt.items[i % 3]!,
    name: `${name} ${i + 1}`,
    ...(i % 10 === 4 && rich),
  }));
  return { ...receipt, items };
}

/** What a reader sees of a document: one text for each line or table row, with " | " between cells and "---" for a rule. */
export function linesOf(html: string): string[] {
  const entities: Record<string, string> = {
    amp: '&',
    lt: '<',
    gt: '>',
    quot: '"',
    '#39': "'",
    '#42': '*',
    nbsp: '',
  };
  return html
    .slice(html.indexOf('<body'))
    .replace(/\n/g, ' ')
    .replace(/<svg.*?<\/svg>/g, '[code]')
    .replace(/<img[^>]*>/g, '\n[logo]\n')
    .replace(/<hr>/g, '\n---\n')
    .replace(/<\/t[dh]>\s*<t[dh][^>]*>/g, ' | ')
    .replace(/<tr.*?<\/tr>/g, (row) => `\n${row.replace(/<div[^>]*>/g, ' / ').replace(/<\/div>/g, '')}\n`)
    .replace(/<\/?div[^>]*>|<br>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&([#\w]+);/g, (_, name: string) => entities[name]!)
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
}
