/*
 * Tests gift cards through their channels, with the rights of the user who calls, from issuing and
 * paying to the audit log and the ledger. Each test has its own shop and till. Afterwards the
 * database must be consistent, so a test that upsets a balance has to put it right before it ends.
 * Amounts are in hundredths: 2000 is shown as 20.00.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent, findInconsistencies } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import type { GiftCard } from './records.ts';

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop();
  till = tillOf(shop);
});
// The real clock returns before anything else runs, and the shop closes last because the check
// still reads its database.
afterEach(() => {
  vi.useRealTimers();
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Nobody pays for these cards unless a test says so. The default user may do that, while a cashier
 * would need a supervisor.
 */
const issue = (fields: Partial<ChannelInput<'giftcards.issue'>> = {}) =>
  shop.call('giftcards.issue', { amount: 5000, ...fields });
/**
 * Asks as a cashier what the card can give towards 3000, so a card with 5000 on it answers 3000
 * and not its balance.
 */
const check = ({ code }: { code: string }, customer_id?: number) =>
  shop.call('giftcards.check', { code, due: 3000, customer_id }, { as: 'cashier' });

/** The status, then each movement with the balance after it, oldest first. */
async function history({ id }: GiftCard) {
  const { status, transactions } = await shop.call('giftcards.history', { id });
  return [
    status,
    ...transactions.toReversed().map((row) => `${row.type} ${row.amount} = ${row.balance_after}`),
  ];
}

describe('issuing', () => {
  test('a code is random unless given, and unique whatever its case or spacing', async () => {
    // The pattern has the same gaps as the alphabet of the codes: no 0, 1, I, L or O.
    expect((await issue()).code).toMatch(/^GC-[A-HJKMNP-Z2-9]{12}$/);
    expect((await issue({ kind: 'voucher' })).code).toMatch(/^VCH-/);
    const card = await issue({ code: ' xmas 01 ' });
    expect((await check({ code: 'Xmas01' })).card).toMatchObject({ id: card.id, code: 'XMAS01' });
    await expect(issue({ code: 'xmas01' })).rejects.toThrow('already a card with the code XMAS01');
  });

  test('bad requests leave nothing behind', async () => {
    const customer_id = await till.customer();
    const walkIn = till.value('SELECT id FROM customers WHERE is_walk_in');
    // Taken after the customer is made, so that any difference at the end comes from a refused
    // request.
    const before = till.dump();
    // Each row has the fields to send and a part of the message they must raise. 0.4 rounds to
    // nothing, and February has no 30th.
    for (const [fields, message] of [
      [{ amount: 0.4 }, 'what the card is worth'],
      [{ customer_id, customer_group_id: 1 }, 'not both'],
      [{ customer_id: walkIn }, 'walk-in customer cannot hold'],
      [{ customer_id: 99 }, 'not found'],
      [{ expires_at: '2030-02-30' }, 'date'],
      [{ custom_fields: { unknown: 1 } }, 'custom field'],
    ] as const) {
      await expect(issue(fields)).rejects.toThrow(message);
    }
    expect(till.dump()).toEqual(before);
  });

  test('a repeated request key issues and tops up once', async () => {
    const issuing = { amount: 5000, request_key: 'issue-key' };
    const card = await issue(issuing);
    expect(await issue(issuing)).toEqual(card);
    const topUp = { id: card.id, amount: 700, request_key: 'top-up-key' };
    await shop.call('giftcards.topUp', topUp);
    // The same key again adds nothing, so the balance is 5000 + 700 = 5700 and not 6400.
    await shop.call('giftcards.topUp', topUp);
    expect(await history(card)).toEqual(['active', 'issue 5000 = 5000', 'topup 700 = 5700']);
  });
});

describe('checking a code', () => {
  test('a cashier who reads the code of a colleague’s card sees what is left on it, and loads it', async () => {
    // Cash can only be taken with a shift open, so without this the top-up would fail for another
    // reason than the one tested.
    await till.openShifts(['cashier']);
    const { id, code } = await issue();
    const as = { as: 'cashier' } as const;
    const found = async (search: string) => (await shop.call('giftcards.list', { search }, as)).total;
    const topUp = () => shop.call('giftcards.topUp', { id, amount: 700, paid: 'cash' }, as);
    // Eight characters of the code neither find the card nor open it, which is why the top-up
    // after it is forbidden.
    expect(await found(code.slice(0, 8))).toBe(0);
    await expect(topUp()).rejects.toMatchObject({ code: 'forbidden' });
    // The whole code finds the card in lower case too, and the search itself opens it. That alone
    // makes the same top-up pass now.
    expect(await found(code.toLowerCase())).toBe(1);
    expect(await topUp()).toMatchObject({ balance: 5700 });
  });

  test('a card works until the end of its last day in the shop’s time zone', async () => {
    await shop.call('settings.update', { timezone: 'America/New_York' });
    const card = await issue({ expires_at: '2030-01-15' });
    // New York is five hours behind UTC in January, so 15 January ends there at 05:00 UTC on the
    // 16th. One minute earlier the card still pays, and on the hour it has expired.
    vi.setSystemTime('2030-01-16T04:59:00Z');
    expect(await check(card)).toMatchObject({ applicable: 3000, forfeit: 0 });
    vi.setSystemTime('2030-01-16T05:00:00Z');
    await expect(check(card)).rejects.toThrow('This gift card expired on 2030-01-15.');
  });

  test('only the holder, or a member of the group, may spend it', async () => {
    const group = await shop.call('customerGroups.save', { name: 'Staff' });
    const ann = await till.customer({ name: 'Ann', customer_group_id: group });
    const bob = await till.customer();
    const [own, groups] = [await issue({ customer_id: ann }), await issue({ customer_group_id: group })];
    // First a sale without a customer, then one for a customer who is neither the holder nor in
    // the group.
    for (const other of [undefined, bob]) {
      await expect(check(own, other)).rejects.toThrow('belongs to Ann');
      await expect(check(groups, other)).rejects.toThrow('only for Staff');
    }
    await check(own, ann);
    await check(groups, ann);
    // Once the group or the holder is deleted, nobody could meet the condition any more, so it
    // lapses and Bob may use both cards.
    await shop.call('customerGroups.delete', { id: group });
    await check(groups, bob);
    await shop.call('customers.delete', { id: ann });
    await check(own, bob);
  });
});

describe('paying', () => {
  // Sells one product at the sum of the amounts, with a tender on the same card for each, so that
  // the tenders cover the price exactly. It needs at least one amount, since reduce without a
  // start value throws on an empty list. The code is sent in lower case to show that payment finds
  // it all the same.
  async function pay({ code }: GiftCard, ...amounts: number[]) {
    const product = await till.product({ selling_price: amounts.reduce((sum, amount) => sum + amount) });
    const tenders = amounts.map((amount) => till.pay('gift_card', amount, { reference: code.toLowerCase() }));
    return till.sell([till.line(product)], tenders);
  }
  beforeEach(() => till.openShifts());

  test('two tenders on one card each see what the other left', async () => {
    const card = await issue();
    // The tenders ask for 5001 of 5000. The first leaves 2000, and the second is refused with that
    // figure, not with the 5000 from before the sale.
    await expect(pay(card, 3000, 2001)).rejects.toMatchObject({
      code: 'insufficient_balance',
      message: expect.stringContaining('20.00 left'),
      details: { code: card.code, balance: 2000 },
    });
    // The first tender falls with the sale. The card is full again, or the next sale could not
    // take 3000 and 2000 from it.
    expect(till.value('SELECT COUNT(*) FROM sales')).toBe(0);
    await pay(card, 3000, 2000);
    expect(await history(card)).toEqual([
      'spent',
      'issue 5000 = 5000',
      'redeem -3000 = 2000',
      'redeem -2000 = 0',
    ]);
    await expect(check(card)).rejects.toThrow('nothing left');
    await shop.call('giftcards.topUp', { id: card.id, amount: 100 });
    expect(await check(card)).toMatchObject({ applicable: 100 });
  });

  test('a voucher loses its rest, and a void gives back only what was tendered', async () => {
    const voucher = await issue({ kind: 'voucher' });
    // A voucher pays once: 3000 of its 5000 is used and the other 2000 is lost.
    expect(await check(voucher)).toMatchObject({ applicable: 3000, forfeit: 2000 });
    const { sale } = await pay(voucher, 3000);
    await expect(shop.call('giftcards.topUp', { id: voucher.id, amount: 1 })).rejects.toThrow('topped up');
    // The sale took 3000 as payment and 2000 as forfeit. Voiding it returns the 3000 alone, and
    // the voucher is active again with that.
    await till.voidSale(sale.id);
    expect(await history(voucher)).toEqual([
      ...['active', 'issue 5000 = 5000', 'redeem -3000 = 2000'],
      ...['forfeit -2000 = 0', 'refund 3000 = 3000'],
    ]);
  });

  test('a cancelled card stays cancelled', async () => {
    const card = await issue();
    const cancel = (reason: string) => shop.call('giftcards.void', { id: card.id, reason });
    await pay(card, 3750);
    // A reason of spaces counts as none. The refusal changes nothing, so the card can still be
    // cancelled on the next line.
    await expect(cancel(' ')).rejects.toThrow('Say why');
    // 5000 - 3750 leaves 1250, and cancelling takes off just that.
    await cancel('Lost');
    expect(await history(card)).toEqual([
      ...['void', 'issue 5000 = 5000', 'redeem -3750 = 1250'],
      'void -1250 = 0',
    ]);
    await expect(cancel('Again')).rejects.toThrow('already been cancelled');
    await expect(check(card)).rejects.toThrow('has been cancelled');
    await expect(shop.call('giftcards.topUp', { id: card.id, amount: 1 })).rejects.toThrow(
      'has been cancelled',
    );
  });
});

test('a cashier takes anybody’s card, but sees and changes only their own', async () => {
  const cashier = { as: 'cashier' } as const;
  const { id, code } = await issue();
  await shop.call('cash.openShift', { opening_float: 0 }, cashier);
  const own = await shop.call('giftcards.issue', { amount: 100, paid: 'cash' }, cashier);
  // Checking a code at the till does not open the card, unlike a search in the list: what follows
  // still shows and allows only the cashier's own.
  await check({ code });
  expect((await shop.call('giftcards.list', undefined, cashier)).rows).toMatchObject([{ id: own.id }]);
  // One request serves all four verbs, with an amount for the top-up and a reason for the
  // cancelling. Each must fail because of the owner, not because of a missing field.
  for (const verb of ['history', 'topUp', 'void', 'saveFields'] as const) {
    const request = shop.call(`giftcards.${verb}`, { id, amount: 1, reason: 'Mine now' }, cashier);
    await expect(request).rejects.toMatchObject({ key: 'errors.visibility.not_yours' });
  }
});

test('the audit log tells of a card without the code that spends it', async () => {
  const card = await issue();
  await shop.call('giftcards.topUp', { id: card.id, amount: 100 });
  await till.openShifts(['owner']);
  const tender = { ...till.pay('gift_card', 1000), reference: card.code };
  const sold = await till.sell([till.line(await till.product({ selling_price: 1000 }))], [tender]);
  await till.voidSale(sold.sale.id);
  await shop.call('giftcards.void', { id: card.id, reason: 'Lost' });
  const { rows } = await shop.call('audit.list', { action: 'giftcard.' });
  // The newest entry comes first. Voiding the sale appears as a refund to the card.
  expect(rows.map(({ action }) => action)).toEqual(
    ['voided', 'refunded', 'redeemed', 'topped_up', 'issued'].map((verb) => `giftcard.${verb}`),
  );
  // This looks through the whole log and not just the entries on cards, because the sale had the
  // code as the reference of its tender.
  expect(JSON.stringify(await shop.call('audit.list', {}))).not.toContain(card.code);
});

test('the list finds a card by its code, customer or group', async () => {
  await issue({ code: '50%OFF' });
  await issue({ code: 'A', customer_id: await till.customer({ name: 'Ann' }) });
  await issue({
    code: 'S',
    kind: 'voucher',
    customer_group_id: await shop.call('customerGroups.save', { name: 'Staff' }),
  });
  const codes = async (query: ChannelInput<'giftcards.list'>) =>
    (await shop.call('giftcards.list', query)).rows.map(({ code }) => code);
  // As a wildcard, % would match all three cards. Taken as a plain character it finds the one code
  // that has it.
  expect(await codes({ search: '%' })).toEqual(['50%OFF']);
  expect(await codes({ search: 'ann' })).toEqual(['A']);
  expect(await codes({ search: 'staff' })).toEqual(['S']);
  // The voucher S drops out by its kind, and digits sort before letters.
  expect(await codes({ kind: 'gift', sort: 'code', dir: 'asc' })).toEqual(['50%OFF', 'A']);
});

test('the check of the database finds a balance that differs from its movements', async () => {
  await issue();
  // This goes past moveValue, so the card says 5001 while its movements still add up to 5000.
  shop.db.exec('UPDATE gift_cards SET balance = balance + 1');
  expect(findInconsistencies(shop.db)).toEqual([
    expect.stringContaining('left on gift cards'),
    expect.stringContaining('balance of gift_cards'),
  ]);
  // Undone by hand, or the check after each test would fail this one.
  shop.db.exec('UPDATE gift_cards SET balance = balance - 1');
});

test('a cashier makes a card only of money in their drawer, or with a supervisor', async () => {
  const as = { as: 'cashier' } as const;
  const card = { amount: 5000 };
  // Without paid nobody has paid, and a cashier may not give value away alone.
  await expect(shop.call('giftcards.issue', card, as)).rejects.toMatchObject({
    code: 'authorization_required',
  });
  const paid = { ...card, paid: 'cash' } as const;
  // Cash has to go into a drawer, so without an open shift even a paid card is refused.
  await expect(shop.call('giftcards.issue', paid, as)).rejects.toMatchObject({ code: 'no_shift' });
  await shop.call('cash.openShift', { opening_float: 0 }, as);
  const { id } = await shop.call('giftcards.issue', paid, as);
  // The card is the cashier's own and the shift is open, but again nobody pays, so a supervisor is
  // needed.
  await expect(shop.call('giftcards.topUp', { id, amount: 100 }, as)).rejects.toMatchObject({
    code: 'authorization_required',
  });
  const { report } = await shop.call('cash.currentShift', undefined, as);
  // Only the 5000 of the paid card is in the drawer, and none of the refused requests left a trace
  // there.
  expect(report?.expectedCash).toBe(5000);
});

describe('the ledger', () => {
  /** Each account with a balance but stock, sales and their cost. Above 0, it is a debit. */
  const accounts = () =>
    Object.fromEntries(
      Object.entries(till.ledger()).filter(([code, balance]) => balance && !/^(12|30|40|50)/.test(code)),
    );

  test('owes what is left on cards, and knows who paid for them', async () => {
    const rice = await till.product({ selling_price: 3000 });
    await till.openShifts();
    const card = await issue({ paid: 'cash' });
    // The cash is a debit on 1000, and 2350 owes the same amount to whoever holds the card.
    expect(accounts()).toEqual({ 1000: 5000, 2350: -5000 });
    await shop.call('giftcards.topUp', { id: card.id, amount: 1000, paid: 'bank' });
    await issue({ amount: 200, paid: 'not' });
    // The cards now hold 5000 + 1000 + 200 = 6200. The bank's 1000 is on 1010, and the 200 that
    // nobody paid for is a cost on 4200.
    expect(accounts()).toEqual({ 1000: 5000, 1010: 1000, 2350: -6200, 4200: 200 });

    const { sale } = await till.sell(
      [till.line(rice)],
      [till.pay('gift_card', 2000, { reference: card.code }), till.pay('card', 1000)],
    );
    // Paying with the card lowers what is owed, 6200 - 2000 = 4200, and the 1000 paid by bank card
    // joins the 1000 on 1010.
    expect(accounts()).toEqual({ 1000: 5000, 1010: 2000, 2350: -4200, 4200: 200 });
    await till.voidSale(sale.id);
    expect(accounts()).toEqual({ 1000: 5000, 1010: 1000, 2350: -6200, 4200: 200 });

    const again = await till.sell([till.line(rice)], [till.pay('gift_card', 3000, { reference: card.code })]);
    await till.refund(again, [1], { refund_method_id: till.methodId('gift_card') });
    // The refund put the 3000 back, so the card holds 6000 again. Nobody is paid back, so all of
    // it moves to 4300, and 2350 keeps only the 200 of the other card.
    await shop.call('giftcards.void', { id: card.id, reason: 'Lost' });
    expect(accounts()).toEqual({ 1000: 5000, 1010: 1000, 2350: -200, 4200: 200, 4300: -6000 });
  });

  test('owes a card that the website has sold, whose order was booked as sales with its money', async () => {
    await issue({ paid: 'online' });
    // This reads the whole ledger, since accounts() would hide 4000. The order had already been
    // booked as sales, so issuing the card takes 5000 out of sales and owes it instead.
    expect(till.ledger()).toEqual({ 2350: -5000, 4000: 5000 });
  });

  test('what was loaded by mistake comes off the card again, and out of the drawer or the discounts', async () => {
    await till.openShifts();
    const { id } = await issue({ paid: 'cash' });
    const load = { id, amount: 3000 } as const;
    for (const paid of ['cash', 'not'] as const) {
      await shop.call('giftcards.topUp', { ...load, paid });
      const { balance } = await shop.call('giftcards.topUp', { ...load, paid, takes_off: true });
      // Each round goes from 5000 to 8000 and back. For cash the drawer returns to 5000, and for a
      // load that nobody paid for 4200 returns to 0 and drops out of the result.
      expect([balance, await till.expectedCash(), accounts()]).toEqual([
        5000,
        5000,
        { 1000: 5000, 2350: -5000 },
      ]);
    }
    // One more than the 5000 that is left, so it must be refused.
    await expect(
      shop.call('giftcards.topUp', { id, amount: 5001, paid: 'cash', takes_off: true }),
    ).rejects.toMatchObject({ key: 'errors.giftcards.card_only_balance_left' });
  });

  test('a card that was issued for too much takes its money out of the drawer that took it', async () => {
    await till.openShifts();
    const as = { as: 'cashier' } as const;
    const cancel = { reason: 'Typed 500 for 50', paid_back: 'cash' } as const;
    const issueWrong = () => shop.call('giftcards.issue', { amount: 50_000, paid: 'cash' }, as);
    const { id } = await issueWrong();
    // Issuing for cash needs no approval, but paying cash back does, even for the cashier's own
    // card.
    await expect(shop.call('giftcards.void', { id, ...cancel }, as)).rejects.toMatchObject({
      code: 'authorization_required',
    });
    const authorized_by = await till.approval('customer.credit');
    await shop.call('giftcards.void', { id, ...cancel, authorized_by }, as);
    // A manager needs no approval. The money still comes out of the cashier's drawer, which had
    // taken it, so that drawer ends at 0.
    await shop.call('giftcards.void', { id: (await issueWrong()).id, ...cancel }, { as: 'manager' });
    expect([await till.expectedCash('cashier'), accounts()]).toEqual([0, {}]);
  });

  test('keeps what a voucher loses, and posts a batch at once', async () => {
    await till.openShifts();
    const rice = await till.product({ selling_price: 3000 });
    const voucher = await issue({ kind: 'voucher', paid: 'bank' });
    await till.sell([till.line(rice)], [till.pay('voucher', 3000, { reference: voucher.code })]);
    // Of the 5000 paid to the bank, the sale used 3000 and the shop keeps 2000. Nothing is owed on
    // the voucher any more, so 2350 is absent.
    expect(accounts()).toEqual({ 1010: 5000, 4300: -2000 });
    const entries = till.value<number>('SELECT COUNT(*) FROM journal_entries');
    await shop.call('giftcards.issueBatch', { amount: 100, mode: 'unassigned', count: 20, paid: 'bank' });
    expect(accounts()).toEqual({ 1010: 7000, 2350: -2000, 4300: -2000 });
    // Twenty cards of 100 add 2000 to 1010 and to what is owed, in one entry and not twenty.
    expect(till.value('SELECT COUNT(*) FROM journal_entries')).toBe(entries + 1);
  });
});
