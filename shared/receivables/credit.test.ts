/*
 * Follows a customer's debt through payment, ageing, due dates, sale status and reminders. Each
 * day is passed in as a string, so no result depends on the clock. The reminder cases run on the
 * default credit settings, so changing those defaults can break them.
 */
import { describe, expect, it } from 'vitest';
import { inQuietHours } from '../notifications/quietHours.ts';
import {
  ageBalances,
  allocatePayment,
  DEFAULT_CREDIT_SETTINGS,
  dueDateFor,
  paymentStatus,
} from './credit.ts';
import { dueReminder, fillReminder } from './paymentReminders.ts';

/**
 * Neither sale is from a website or a carrier, so they keep this order: the allocation takes
 * oldest first from the list and does not compare dates.
 */
const open = [
  { id: 1, balance_due: 300, sale_date: '2026-01-01', source: 'pos', carrier_collects: false },
  { id: 2, balance_due: 400, sale_date: '2026-01-15', source: 'pos', carrier_collects: false },
];

describe('a payment on account', () => {
  it.each([
    [
      500,
      [2],
      [
        [2, 400],
        [1, 100],
      ],
      0,
    ],
    [
      500,
      [],
      [
        [1, 300],
        [2, 200],
      ],
      0,
    ],
    [
      900,
      [],
      [
        [1, 300],
        [2, 400],
      ],
      200,
    ],
    [-5, [], [], 0],
  ])('of %i, for sales %s', (amount, chosen, want, remaining) => {
    const result = allocatePayment(open, amount, chosen);
    expect(result.allocations.map((part) => [part.id, part.amount])).toEqual(want);
    expect(result.remaining).toBe(remaining);
  });
});

it('ages debt by the sale day, and counts what no sale explains as new', () => {
  const sale = { balance_due: 600, sale_date: '2026-01-01' };
  // The sale is 45 days old; the 400 of the balance that it does not explain counts as new.
  const aged = { b0_30: 400, b31_60: 600, b61_90: 0, b90_plus: 0 };
  expect(ageBalances([sale], 1000, '2026-02-15')).toEqual(aged);
  // This debt is 67 days old and takes 300 of the unexplained 400. With a balance of 700 only 100
  // is unexplained, so it is cut to that.
  const before = { owed: 300, since: '2025-12-10' };
  expect(ageBalances([sale], 1000, '2026-02-15', before)).toEqual({ ...aged, b0_30: 100, b61_90: 300 });
  expect(ageBalances([sale], 700, '2026-02-15', before)).toEqual({ ...aged, b0_30: 0, b61_90: 100 });
  // These days are 30, 31, 90 and 91 days after the sale, on both sides of a bucket's edge.
  const ages = ['2026-01-31', '2026-02-01', '2026-04-01', '2026-04-02'].map((today) =>
    Object.entries(ageBalances([sale], 600, today))
      .find(([, amount]) => amount > 0)
      ?.at(0),
  );
  expect(ages).toEqual(['b0_30', 'b31_60', 'b61_90', 'b90_plus']);
});

// Only null falls back to the usual terms. Half days round up, and negative terms make the sale
// due on its own day.
it.each([
  [null, 30, '2024-03-01'],
  [0, 30, '2024-01-31'],
  [2.5, 30, '2024-02-03'],
  [-4, 30, '2024-01-31'],
])('with terms of %s days, else %i, a sale is due on %s', (terms, usual, due) => {
  expect(dueDateFor('2024-01-31', terms, usual)).toBe(due);
});

it('tells paid, overdue, part paid and unpaid sales apart', () => {
  // Due on the very day asked about, so it is not overdue yet. Being late outranks being part
  // paid.
  const sale = { status: 'completed', balance_due: 10, paid_total: 0, due_date: '2026-02-01' };
  const states = [{ status: 'voided' }, { due_date: '2026-01-31', paid_total: 5 }, { paid_total: 5 }, {}];
  expect(states.map((change) => paymentStatus({ ...sale, ...change }, '2026-02-01'))).toEqual([
    'paid',
    'overdue',
    'part_paid',
    'unpaid',
  ]);
});

describe('payment reminders', () => {
  // Three days before, on the day, then every seven days. On 24 February three have gone out,
  // which is the max_count.
  const rules = DEFAULT_CREDIT_SETTINGS.reminders;
  it.each([
    ['2026-02-06', [], null],
    ['2026-02-07', [], 'before'],
    ['2026-02-07', ['before'], null],
    ['2026-02-10', ['before'], 'due'],
    ['2026-02-16', [], 'due'],
    ['2026-02-17', ['due'], 'after:1'],
    ['2026-02-23', ['due', 'after:1'], null],
    ['2026-02-24', ['before', 'due', 'after:1'], null],
  ])('on %s after %j', (today, sent, want) => {
    expect(dueReminder(rules, '2026-02-10', today, sent)).toBe(want);
  });

  it('keep quiet through the night', () => {
    // The span runs over midnight, with its start quiet and its end not. Equal ends mean no quiet
    // time.
    const quiet = (time: string) => inQuietHours(time, '20:00', '08:00');
    expect(['20:00', '23:30', '7:59', '08:00', '12:00', '7:5'].map(quiet)).toEqual([
      true,
      true,
      true,
      false,
      false,
      false,
    ]);
    expect(inQuietHours('09:00', '08:00', '08:00')).toBe(false);
  });

  it('fill the shop’s own words and leave other braces alone', () => {
    // As a plain replacement string, "$&" would insert the matched placeholder, so the name must
    // go in literally.
    const values = { customer: '$& Ada', balance: '5.00', due_date: '1 May', business: 'Shop' };
    expect(fillReminder('{customer} owes {balance} {amount}', values)).toBe('$& Ada owes 5.00 {amount}');
  });
});
