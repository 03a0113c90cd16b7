/*
 * Checks both directions of masking: names leave as numbered aliases and contact details vanish,
 * and aliases come back as the names they stand for. Most tests build a fresh `Masker`, so their
 * numbers start at 1 for each kind. `scrubContacts` and `peopleInMemo` are also called directly,
 * without a masker.
 */
import { expect, test } from 'vitest';

import { Masker, revealInput } from './masker.ts';
import { type Person, peopleInMemo, scrubContacts } from './personalData.ts';

const customers = (...names: string[]) => names.map((name): Person => ({ name, kind: 'customer' }));
/**
 * "Jo" is shorter than the three letters a directory name needs, and "Staff" and "Customer" are
 * everyday words, so all three stay in a text. "Tom" begins "Tom Obi", so the longer name has to
 * win where both fit.
 */
const DIRECTORY: Person[] = [
  ...customers('Tom', 'Tom Obi', 'Jo', 'Zoë (A+B) Ltd.', '王小明'),
  { name: 'Staff', kind: 'staff' },
  { name: 'Customer', kind: 'supplier' },
];

test.each([
  ['What does TOM owe for tomato? Tom’s tab.', 'What does Customer 1 owe for tomato? Customer 1’s tab.'],
  ['tom\n obi and Tom', 'Customer 1 and Customer 2'],
  ['Jo and ZOË (A+B) Ltd.', 'Jo and Customer 1'],
  ['请问王小明欠多少', '请问Customer 1欠多少'],
  ['Tom, Staff, Customer', 'Customer 1, Staff, Customer'],
])('%j leaves as %j', (text, masked) => {
  expect(new Masker({}, () => DIRECTORY).text(text)).toBe(masked);
});

test('an everyday word stays, also when somebody is called so', () => {
  const masker = new Masker({}, () => customers('Cash', 'Will', 'Sunday', 'Will Obi', 'Rose', 'Julio'));
  expect(masker.value({ customer: 'Cash' })).toEqual({ customer: 'Customer 1' });
  expect(masker.text('How much cash will come in on Sunday from will obi and rose?')).toBe(
    'How much cash will come in on Sunday from Customer 2 and Customer 3?',
  );
  expect(masker.text('¿Cuánto vendimos en julio?')).toBe('¿Cuánto vendimos en julio?');
});

test.each([
  'zoë.o+x@mail.example.ng',
  '+234 803 123 4567',
  '08031234567',
  '(020) 7946-0958',
  '06.12.34.56.78',
  '555-1234',
  '٠٥٠١٢٣٤٥٦٧',
])('%s is removed from a text', (contact) => {
  expect(scrubContacts(`Call ${contact}, soon`)).toBe('Call , soon');
});

test.each([
  'from 2026-12-01 to 2026-12-25 10:30',
  '2026-12-25T10:30:00.000Z',
  'day 3 2026-12-25',
  '25.12.2026',
  'SALE-2026-000123',
  'inv-2026-000007',
  'R1-2026-000123',
  'will we hit 5000000 or 1 500 000?',
  '$12,345,678.90',
  '1234.567891 kg',
])('%s is no phone number', (text) => {
  // 5000000 has seven digits but reads as a plain amount, and 1234.567891 has ten but reads as a
  // decimal.
  expect(scrubContacts(text)).toBe(text);
});

test('a result loses its contact fields, and a note names nobody whom a later row names', () => {
  // "Al" is too short for the directory, yet the note loses it because a later row gives it an
  // alias. That alias stays "Supplier 1" under `customer` too.
  const data = {
    rows: [
      { note: 'Al paid for Bola', customer_phone: '1', delivery_address: 'x', total: 5 },
      { supplier_name: 'Al', customer: 'Al', name: ['Bola', ' '] },
    ],
  };
  expect(new Masker().value(data, { name: 'customer' })).toEqual({
    rows: [
      { note: 'Supplier 1 paid for Customer 1', total: 5 },
      { supplier_name: 'Supplier 1', customer: 'Supplier 1', name: ['Customer 1', ' '] },
    ],
  });
});

test('goods that went back to the store were given to nobody of that name', () => {
  expect(peopleInMemo('Returned to store SIV-000012')).toEqual([]);
  expect(peopleInMemo('Returned to Ada SRN-000012')).toEqual([{ name: 'Ada', kind: 'supplier' }]);
});

test('aliases outlive the masker, and come back as the right names', () => {
  const first = new Masker();
  // Twelve names, so the next is number 13. "$& Co" would be expanded if `replace` got it as a
  // string instead of from a callback, and a lookup of "constructor" in a plain object would find
  // an inherited member.
  for (const name of ['$& Co', ...'bcdefghijk', 'constructor']) first.alias(name, 'customer');
  const masker = new Masker(JSON.parse(JSON.stringify(first.snapshot())));
  expect(masker.alias('New', 'customer')).toBe('Customer 13');
  expect(masker.reveal('Customer 12, Customer 1, Customer 19')).toBe('constructor, $& Co, Customer 19');
  expect(masker.revealSoFar('Customer 2 and Customer 1')).toBe('b and ');
  expect(revealInput({ lines: [['Customer 2', 3]] }, masker)).toEqual({ lines: [['b', 3]] });
});
