/*
 * Runs six days of random café cash trading from a repeatable seed and fails on any mismatch the
 * run reports.
 */
import { beforeEach, expect, test } from 'vitest';
import { CashBook } from './cashBook.ts';
import { repeatable } from './repeatable.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test('the ledger has the cash that is there, however late people enter what has left a drawer or come into it', async () => {
  const book = new CashBook(seed);
  try {
    const problems = await book.trade({ from: '2026-02-25', days: 6, steps: 20 });
    expect({ problems, last: book.log.slice(-9) }).toMatchObject({ problems: [] });
    // A run that got little done would find no problems either.
    expect(book.done.size).toBeGreaterThan(5);
  } finally {
    book.shop.close();
  }
});
