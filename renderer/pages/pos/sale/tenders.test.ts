/*
 * Checks the payment arithmetic of a sale with plain numbers, without a screen or a database. The
 * larger table lays small overrides over one unpaid sale and compares the resulting figures; the
 * later tests cover the helpers around it: what a card still holds, what it pays once the cart has
 * changed, quick cash, the choice of methods and foreign currency. The fixtures are shared between
 * tests, so each case spreads them into a new object and leaves them unchanged.
 */
import { expect, test } from 'vitest';
import type { GiftCard } from '../../../../main/services/giftCards/records.ts';
import type { CardKind } from '../../../../shared/giftCards/giftCards.ts';
import {
  afterTenders,
  dueIn,
  type PaymentEntry,
  type PaymentMethod,
  paymentFigures,
  quickCashAbove,
  quickMethod,
  usableMethods,
  withCardsFor,
} from './tenders.ts';

/**
 * `fields` is spread last, so a test can give a code that differs from the kind, or switch the
 * method off. The cast lets the other columns be absent.
 */
const method = (kind: string, fields = {}) =>
  ({ kind, code: kind, is_active: 1, ...fields }) as PaymentMethod;
const [cash, card, gift, credit] = [method('cash'), method('card'), method('gift'), method('credit')];
/**
 * 5000 owed, nothing paid and no credit allowed: a row that leaves `creditAllowed` out must cover
 * the total to complete.
 */
const ENTRY = {
  total: 5000,
  prepaid: 0,
  tenders: [],
  method: cash,
  typed: 0,
  currency: null,
  card: null,
  creditAllowed: false,
  fromCredit: 0,
};
/**
 * `applicable` is below `balance`, so the two cannot be mixed up unnoticed: the tender pays 3000
 * but still carries the balance of 3500.
 */
const giftCard = {
  method: gift,
  card: { kind: 'gift', code: 'GC-1', applicable: 3000, balance: 3500 },
} as const;

// In the overpaid row, 6000 against 5000 leaves nothing due, so the 700 on the pad is neither
// added to the change of 1000 nor listed as a tender.
test.each<[string, Partial<PaymentEntry>, object]>([
  [
    'nothing counted out',
    { creditAllowed: true },
    { shortfall: 5000, canComplete: false, canAddPart: false },
  ],
  ['cash with change', { typed: 6000 }, { change: 1000, canComplete: true, allTenders: [{ amount: 6000 }] }],
  ['too little cash', { typed: 2000 }, { shortfall: 3000, canComplete: false, canAddPart: true }],
  ['the rest on account', { typed: 2000, creditAllowed: true }, { shortfall: 3000, canComplete: true }],
  [
    'a card after cash and lay-by money',
    { method: card, prepaid: 500, tenders: [{ method: cash, amount: 2000 }] },
    { change: 0, canAddPart: false, canComplete: true, allTenders: [{ amount: 2000 }, { amount: 2500 }] },
  ],
  [
    'a card for what the customer’s credit leaves',
    { method: card, creditAllowed: true, fromCredit: 1800 },
    { shortfall: 1800, canComplete: true, allTenders: [{ amount: 3200 }] },
  ],
  [
    'foreign cash',
    { total: 500, typed: 200, currency: { code: 'EUR', symbol: '€', rate: 3 } },
    { change: 100, allTenders: [{ amount: 600, currency: 'EUR', foreign_amount: 200 }] },
  ],
  [
    'a part payment that was already too much',
    { typed: 700, tenders: [{ method: cash, amount: 6000 }] },
    { due: 0, change: 1000, canComplete: true, allTenders: [{ amount: 6000 }] },
  ],
  ['an unchecked code', { method: gift, creditAllowed: true }, { canComplete: false }],
  [
    'a gift card that is short',
    giftCard,
    {
      canComplete: false,
      allTenders: [{ amount: 3000, reference: 'GC-1', card: { kind: 'gift', balance: 3500 } }],
    },
  ],
  [
    'a voucher under “Gift card”, whose rest is lost',
    { ...giftCard, card: { ...giftCard.card, kind: 'voucher' } },
    { allTenders: [{ amount: 3000, reference: 'GC-1', card: { kind: 'voucher' } }] },
  ],
  ['an account that is not allowed', { method: credit }, { creditBlocked: true, canComplete: false }],
  ['a total of 0', { total: 0 }, { canComplete: true, allTenders: [] }],
])('%s', (_, entry, figures) => {
  // Figures that a row does not name go unchecked, but an `allTenders` array must match in length,
  // so a surplus tender fails.
  expect(paymentFigures({ ...ENTRY, ...entry })).toMatchObject(figures);
});

test('a card pays only with what the sale has not taken of it yet', () => {
  const check = (kind: CardKind) => ({
    card: { kind, code: 'GC-1', balance: 3500 } as GiftCard,
    applicable: 3500,
    forfeit: 0,
  });
  const tenders = [{ method: gift, amount: 3000, reference: 'GC-1' }];
  // The earlier tender is found by its reference: 3500 - 3000 leaves 500 on a gift card, while a
  // voucher used once has nothing left.
  expect(afterTenders(check('gift'), tenders)).toMatchObject({ card: { balance: 500 }, applicable: 500 });
  expect(afterTenders(check('voucher'), tenders)).toMatchObject({ applicable: 0 });
  expect(afterTenders(check('gift'), [])).toMatchObject({ applicable: 3500 });
});

test.each([
  ['more is owed', 6000, [2000, 3500]],
  ['less is owed', 4500, [2000, 2500]],
  ['the cash is enough', 1500, [2000]],
])('a card that pays a part pays what it can when %s', (_, owed, amounts) => {
  // The 3000 is outdated on purpose. The card's share is worked out again from its balance after
  // the cash: min(3500, 6000 - 2000) is 3500, min(3500, 4500 - 2000) is 2500, and at 1500 the card
  // drops out.
  const tenders = [
    { method: cash, amount: 2000 },
    { method: gift, amount: 3000, card: { kind: 'voucher', balance: 3500 } as const },
  ];
  expect(withCardsFor(owed, tenders).map(({ amount }) => amount)).toEqual(amounts);
});

test('quick cash offers the three next round amounts above what is due', () => {
  // 1234 rounds up to 1500, 2000, 2000 and 5000; duplicates of the configured amounts merge, and
  // 10 000 falls away as the fourth.
  expect(quickCashAbove(1234, [500, 1000, 2000, 5000, 10_000])).toEqual([1500, 2000, 5000]);
  // An amount equal to what is due is not offered, which leaves two here.
  expect(quickCashAbove(1500, [])).toEqual([2000, 5000]);
});

test('the lay-by method is never offered, a deposit takes only money, and the card key falls back to a transfer', () => {
  const bank = method('bank');
  const methods = [method('custom', { code: 'layby' }), method('card', { is_active: 0 }), gift, credit, bank];
  expect(usableMethods(methods)).toEqual([gift, credit, bank]);
  expect(usableMethods(methods, true)).toEqual([bank]);
  // The card method is inactive, so the search goes on to bank or mobile.
  expect(quickMethod(methods, 'card')).toBe(bank);
});

// 500 000 / 1500 is 333.33 and must become 334, whereas 1000 / 1.25 is exactly 800 and must not
// gain a unit.
test.each([
  [500_000, 1500, 334],
  [1000, 1.25, 800],
  [999, 0.0065, 153_693],
])('names enough of another currency for %i at a rate of %f', (total, rate, typed) => {
  const currency = { code: 'USD', symbol: '$', rate };
  expect(dueIn(currency, total)).toBe(typed);
  expect(paymentFigures({ ...ENTRY, total, typed, currency })).toMatchObject({ shortfall: 0 });
});
