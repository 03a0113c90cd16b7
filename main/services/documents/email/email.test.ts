/*
 * Checks the layout that the e-mails share, in both its HTML and its text part. Most tests build a
 * small spec by hand and pass it to `renderEmail`; one feeds plain text to `renderTextEmail`, and
 * the rest call the helpers for brand details, dates and the monogram directly.
 */
import { expect, it } from 'vitest';

import { createTranslator } from '../../../../shared/i18n/translator.ts';
import type { EmailSpec } from './content.ts';
import { monogram, UNSUBSCRIBE_MARKER } from './page.ts';
import { dates, emailBrand, saleLinesTable } from './parts.ts';
import { renderEmail, renderTextEmail } from './renderEmail.ts';

const english = createTranslator({ lang: 'en' });
const brand = { name: 'Corner Shop' };

it('says the same in the text part, without the table’s header or the preheader', () => {
  // The sum is 0.30000000000000004 in floating point and has to be printed as 0.3.
  const tea = { name: 'Tea', quantity: 0.1 + 0.2, unit_price: 5, line_total: 4, discount_amount: 1 };
  // A modifier with a price shows it, one that costs 0 shows its name alone, and one without a
  // name is skipped.
  const lines = [
    { ...tea, modifiers_json: '[{"name":"Milk","price":2},{"name":"Hot","price":0},{}]', serials: ['S1'] },
  ];
  // The blank address must leave no gap or separator in the footer, and the tax id loses its
  // spaces. The second block has a table without rows, which must leave no trace in the text.
  const { text } = renderEmail({
    brand: { ...brand, address: ' ', phone: '0803', email: 'a@shop.test', tax_id: ' T1 ' },
    preheader: 'Hidden',
    eyebrow: 'Receipt',
    headline: 'Thank you',
    intro: ['Hello'],
    summary: { label: 'Paid', value: '$4', caption: 'In cash' },
    blocks: [
      {
        title: 'Items',
        table: saleLinesTable(english, lines, (amount) => `$${amount}`),
        totals: [{ label: 'Total', value: '$4', strong: true }],
      },
      { table: saleLinesTable(english, [], String) },
    ],
    closing: ['Bye'],
    reason: 'You shopped here',
  });
  expect(text).toBe(`RECEIPT
Thank you

Hello

Paid: $4
In cash

ITEMS
  Tea — 0.3 · $5 · $4
    Milk +$2, Hot · Discount −$1 · S1
  TOTAL: $4

Bye

--
Corner Shop
0803 · a@shop.test
Tax ID: T1

You shopped here`);
});

it('lets no text become markup', () => {
  // The text closes an attribute and a tag, opens a script and carries the opt-out marker, so a
  // field that isn't escaped shows up in the output whichever way it is used.
  const x = `"><script>${UNSUBSCRIBE_MARKER}`;
  const table = { columns: [{ label: x }], rows: [{ cells: [x, x], note: x }] };
  // The logo address starts with https so that it is really used, which puts the text inside an
  // attribute too.
  const spec: EmailSpec = {
    brand: { name: x, address: x, tax_id: x, logo_url: `https://shop.test/${x}` },
    ...{ preheader: x, eyebrow: x, headline: x, intro: [x], closing: [x], reason: x },
    summary: { label: x, value: x, caption: x },
    blocks: [{ title: x, facts: [[x, x]], table, totals: [{ label: x, value: x }], paragraphs: [x] }],
  };
  expect(renderEmail(spec).html).not.toMatch(/<script|<!--/);
  // The marker typed into the texts must come out escaped, so only `unsubscribe` can put the real
  // one in.
  expect(renderEmail({ ...spec, unsubscribe: true }).html).toContain(UNSUBSCRIBE_MARKER);
});

it('shows a monogram unless the logo is an https address', () => {
  expect(
    renderEmail({ brand: { ...brand, logo_url: 'http://shop.test/a.png' }, headline: '' }).html,
  ).not.toContain('<img');
  // The first character is taken whole, even an emoji that fills two UTF-16 units. A blank name
  // gives a dot.
  expect([' ada', '🍞 Bakery', ' '].map(monogram)).toEqual(['A', '🍞', '•']);
});

it('puts labels on the right in a right-to-left language', () => {
  const { html } = renderEmail({
    brand: { ...brand, phone: '0803 123' },
    t: createTranslator({ lang: 'ar' }),
    headline: '',
    blocks: [{ facts: [['A', 'B']] }],
  });
  // The `s` flag lets the dots run across line breaks between the label's cell and the value's.
  expect(html).toMatch(/dir="rtl".*text-align:right[^>]*>A<.*text-align:left[^>]*>B</s);
  expect(html).toContain('\u20660803 123\u2069');
});

// Each row is a body and its expected layout. Two neighbouring lines of "label: value" become an
// indented block, and the paragraph after them is indented with it; a single such line stays
// plain. The colon in a clock time makes no fact. Windows line ends and extra blank lines are
// evened out.
it.each([
  ['Hello\r\n\r\nTotal: 5\nDue:  Friday\n\n\nThanks', 'Hello\n\n  Total: 5\n  Due: Friday\n\n  Thanks'],
  ['Total: 5', 'Total: 5'],
  ['Opens at 10:30\nCloses at 18:00', 'Opens at 10:30\nCloses at 18:00'],
])('finds the facts in %j', (body, laidOut) => {
  expect(renderTextEmail({ brand, subject: 'News', body }).text).toBe(
    `News\n\n${laidOut}\n\n--\nCorner Shop`,
  );
});

it('prefers the receipt’s own details and keeps a hidden tax id hidden', () => {
  const organization = { name: 'Shop', address: '1 Road', phone: '1', tax_id: 'T1' };
  const settings = { address: ' ', phone: ' 2 ', tax_id: '', show_tax_id: false };
  // A blank address falls back to the organization's, while a filled phone wins once trimmed. The
  // tax id is null although the organization has one, because the receipt hides it.
  expect(emailBrand(organization, settings)).toMatchObject({ address: '1 Road', phone: '2', tax_id: null });
  expect(emailBrand(organization).tax_id).toBe('T1');
});

it('moves moments into the business’s zone, and never a day', () => {
  const { dateTime, day } = dates(english, 'en-GB', 'Asia/Tokyo');
  const late = '2024-03-01T23:30:00Z';
  // Tokyo is nine hours ahead, so 23:30 UTC becomes 08:30 the next day, while `day` keeps the date
  // as written. An empty value gives a dash.
  expect([dateTime(late), day(late), day('')]).toEqual(['2 Mar 2024, 08:30', '1 Mar 2024', '—']);
});
