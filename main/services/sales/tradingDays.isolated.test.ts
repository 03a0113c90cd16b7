/*
 * Plays eight random days of trade for each of three seeds, then takes everything back and checks
 * which kinds of business came up.
 */
import { expect, onTestFinished, test } from 'vitest';

import { TradingShop } from '../../testing/tradingShop.ts';

const DAYS = 8;

test.each([20_260_101, 7, 31_337])('the books add up after every step of trading days %i', async (seed) => {
  const trading = new TradingShop(seed);
  onTestFinished(() => trading.shop.close());
  await trading.stockUp();
  for (let day = 0; day < DAYS; day++) await trading.tradeOneDay();
  await trading.takeEverythingBack();

  // The list must match exactly and in sorted order. A seed that misses one kind fails, and so
  // does a new kind that isn't added here.
  expect([...trading.done.keys()].sort()).toEqual([
    'card',
    'card cancelled',
    'change of shift',
    'credit',
    'deposit voided',
    'foreign cash',
    'gift_card',
    'lay-by called off',
    'lay-by collected',
    'lay-by instalment',
    'parked cart',
    'part of work returned',
    'payment on account',
    'payment voided',
    'points',
    'promotion',
    'quote',
    'return by card',
    'return by cash',
    'return by credit',
    'return by gift_card',
    'return by voucher',
    'void',
    'voucher',
    'work beside goods',
    'work handed over',
    'work returned',
  ]);
});
