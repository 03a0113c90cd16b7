/*
 * Tests the channel schemas the way a payload meets them: schemaFor finds the schema, the payload
 * is parsed, and a refusal is turned into the words a user reads. The helper sent() returns either
 * the parsed data or that message, so one call serves both kinds of test. The fixtures are valid
 * by themselves, and a test spoils one value at a time.
 */
import { expect, it } from 'vitest';
import { localiseValidationError } from '../clientError.ts';
import type { Channel } from '../contract.ts';
import { schemaFor } from './index.ts';
import { isoDate } from './parts.ts';

const line = { key: 'a', product_id: 1, name: 'Tea', quantity: 1, unit_price: 100 };
const labels = {
  name: 'Shelf',
  width: 50,
  height: 30,
  padding: 1,
  gap: 2,
  page: 'roll',
  columns: 1,
  border: false,
};
const barcode = {
  symbology: 'auto',
  module: 0.3,
  height: 10,
  showText: true,
  textSize: 8,
  ratio: 3,
  quietZone: 2,
};
const block = { field: 'name', show: true, size: 10 };

/** What the handler receives of a payload, or the words with which it is refused. */
function sent(channel: Channel, payload: unknown): unknown {
  // Zod leaves the refused value out of its issues unless reportInput is set. safeParse returns
  // the error instead of throwing it, so it can be put into words.
  const result = schemaFor(channel).safeParse(payload, { reportInput: true });
  return result.success ? result.data : localiseValidationError(result.error).message;
}

it('hands checkout a tidy payment and nothing that only the program may say', () => {
  // The currency has five characters with its spaces. It passes length(3) only because the schema
  // trims it first, and it comes out as 'EUR'.
  const payment = { payment_method_id: 1, amount: 100, currency: ' eur ' };
  // deposit_credit and prior_discount are not in the schema, so parsing drops them and they must
  // be missing from the result.
  expect(
    sent('sales.checkout', { lines: [line], payments: [payment], deposit_credit: 900, prior_discount: 5 }),
  ).toEqual({
    lines: [line],
    payments: [{ ...payment, currency: 'EUR' }],
  });
  expect(sent('sales.checkout', { lines: [line] })).toMatchObject({ payments: [] });
});

// A margin of exactly 100 is the first value that is refused.
it.each<[Channel, object, string]>([
  ['sales.checkout', { lines: [] }, 'Add at least one item to the cart'],
  ['customers.save', { name: 'Ada', email: 'ada@' }, 'Enter a valid email address'],
  ['customers.save', { name: 'Ada', birthday: '1 May' }, 'Use a date in YYYY-MM-DD format'],
  ['laundry.create', { customer_id: 1, items: [] }, 'Add at least one garment'],
  [
    'products.save',
    {
      name: 'Tea',
      cost_price: 1,
      selling_price: 1,
      price_rule: { basis: 'margin', kind: 'percent', value: 100 },
    },
    'A margin must be under 100%.',
  ],
  [
    'labels.saveTemplate',
    { name: 'Shelf', config: { ...labels, barcode, blocks: [{ ...block, weight: 500 }] } },
    'config blocks weight is not valid',
  ],
])('%s refuses %o in words', (channel, payload, words) => {
  expect(sent(channel, payload)).toBe(words);
});

// The address comes through as it was sent and not as null, while the name loses its spaces.
it('takes an empty e-mail address for none', () => {
  expect(sent('customers.save', { name: ' Ada ', email: '' })).toEqual({ name: 'Ada', email: '' });
});

it('takes no date with a month or day that no calendar has', () => {
  // 31 February passes because the month and the day are checked separately: 02 is a month, and 31
  // is a day in some month.
  const dates = ['2026-12-31', '2026-02-31', '2026-13-01', '2026-01-45', '2026-00-10', '2026-01-00'];
  expect(dates.filter((date) => isoDate.safeParse(date).success)).toEqual(['2026-12-31', '2026-02-31']);
});
