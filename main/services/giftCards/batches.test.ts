/*
 * Tests issuing gift cards in batches: who gets a card, who is told about it, and who may export
 * the codes. Each test drives the channels of a new shop and reads results from the answers, the
 * database or the mocked file dialog. After each test the whole database is also checked for
 * consistency.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';

type Fields = Partial<ChannelInput<'giftcards.issueBatch'>>;

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop();
  till = tillOf(shop);
});
// The consistency check reads the database, so it has to run before the shop closes.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Without an `audience` the batch goes to the customers in `customer_ids`, so tests of other kinds
 * set `audience` or `mode`.
 */
const issue = (fields: Fields) =>
  shop.call('giftcards.issueBatch', { amount: 2500, mode: 'customers', ...fields });
const holders = async (fields: Fields) => (await issue(fields)).cards.map((card) => card.customer_name);
/**
 * Stands in for the platform's saving, so nothing is written to disk and the contents can be read
 * from the spy.
 */
const saveFile = () => vi.spyOn(shop.platform, 'saveFile').mockResolvedValue({ path: 'cards.csv' });

// The limit is 1000, hence 1001 in the first two rows. A count of 0.9 is rounded down to 0. The
// unknown custom field is found only after a card has been inserted, so that row depends on the
// rollback. In the last row the shop has no customer apart from the walk-in one.
test.each<[Fields, string]>([
  [{ mode: 'unassigned', count: 1001 }, 'giftcards.batch_too_many'],
  [{ customer_ids: Array.from({ length: 1001 }, (_, index) => index + 1) }, 'giftcards.batch_too_many'],
  [{ mode: 'unassigned', count: 0.9 }, 'giftcards.batch_count_required'],
  [{ mode: 'unassigned', count: 1, amount: 0 }, 'giftcards.card_worth_something'],
  [{ mode: 'unassigned', count: 1, customer_group_id: 99 }, 'missing.customer_group'],
  [
    { mode: 'unassigned', count: 2, custom_fields: { no: 1 } },
    'custom_fields.there_no_custom_field_fieldkey_mod',
  ],
  [{ audience: 'group' }, 'giftcards.batch_choose_group'],
  [{ audience: 'all' }, 'giftcards.batch_no_customers'],
])('refusal %# leaves nothing behind', async (fields, key) => {
  const before = till.dump();
  await expect(issue(fields)).rejects.toMatchObject({ key: `errors.${key}` });
  expect(till.dump()).toEqual(before);
});

test('each audience gets one card for each customer who can hold one', async () => {
  const group = await shop.call('customerGroups.save', { name: 'Staff' });
  const zoe = await till.customer({ name: 'Zoe', customer_group_id: group });
  const idle = await till.customer({ name: 'Idle', customer_group_id: group, is_active: false });
  await till.customer({ name: 'Ann' });
  const walkIn = till.value('SELECT id FROM customers WHERE is_walk_in');

  // With `all`, the group in the request does not narrow the audience: Ann belongs to none and
  // still gets a card. Idle is inactive and left out.
  expect(await holders({ audience: 'all', customer_group_id: group })).toEqual(['Ann', 'Zoe']);
  expect(await holders({ audience: 'group', customer_group_id: group })).toEqual(['Zoe']);
  // Of seven ids, 0 and 1.5 are dropped without being counted. Five remain, two of them get a
  // card, and the skipped three are the repeated id, the walk-in customer and the unknown 999.
  // Choosing by id reaches an inactive customer too.
  expect(await issue({ customer_ids: [idle, zoe, idle, walkIn, 999, 0, 1.5] })).toMatchObject({
    skipped: 3,
    cards: [{ customer_id: idle }, { customer_id: zoe }],
  });
  // `COUNT` of a column ignores nulls, so 0 means that no card with a holder has kept the group.
  expect(till.value('SELECT COUNT(customer_group_id) FROM gift_cards')).toBe(0);
});

test('a customer who is stored twice gets one card from a batch for everybody, a family with one telephone each theirs', async () => {
  const group = await shop.call('customerGroups.save', { name: 'Staff' });
  // Same name apart from case, and the same number with and without its country code: one person.
  // The two Bobs have no telephone to match on, and Cem and Dan share an address but not a name,
  // so those stay apart. Six records give five cards.
  await till.customer({ name: 'Ann', phone: '+1 202 555 0110' });
  await till.customer({ name: 'ann', phone: '202 555 0110', customer_group_id: group });
  await till.customer({ name: 'Bob', phone: null });
  await till.customer({ name: 'Bob', phone: null });
  const id = await till.customer({ name: 'Cem', email: 'home@example.com' });
  await till.customer({ name: 'Dan', email: 'home@example.com' });
  expect(await issue({ audience: 'all' })).toMatchObject({ issued: 5, skipped: 1 });
  // Duplicates are looked for among the customers found, so the Ann outside the group does not
  // cost the one inside her card.
  expect(await holders({ audience: 'group', customer_group_id: group })).toEqual(['ann']);
  await shop.call('customers.delete', { id });
  // Without Cem five records are left, which make four cards and one skipped.
  expect(await issue({ audience: 'all' })).toMatchObject({ issued: 4, skipped: 1 });
});

test('the largest batch is issued once for its request key, and the repeat gets the whole answer', async () => {
  const request = { mode: 'unassigned', count: 1000, prefix: 'ab-12 x', request_key: 'batch-key' } as const;
  const batch = await issue(request);
  expect(batch.batch_no).toMatch(/^GCB-\d{6}-\w{4}$/);
  expect(batch.cards[0]!.code).toMatch(/^AB12X-/);
  // The repeated request key returns the first answer with all 1000 cards, and the list below
  // still shows a single batch.
  expect(await issue(request)).toEqual(batch);
  await shop.call('giftcards.void', { id: batch.cards[0]!.id, reason: 'Misprinted' });
  // Voiding empties one card, which then counts as used, and the other 999 keep 2500 each.
  expect((await shop.call('giftcards.batches')).rows).toMatchObject([
    { count: 1000, used: 1, balance_left: 999 * 2500 },
  ]);
});

test('holders with a usable address are sent their own code, which the list of messages hides', async () => {
  await shop.call('settings.update', { business_name: 'Joy' });
  await till.customer({ name: 'Ann', phone: '+1 (202) 555-0110' });
  // Bob's number is too short to use, and his e-mail address does not help because the batch
  // notifies by SMS.
  await till.customer({ name: 'Bob', phone: '123456', email: 'bob@example.com' });
  const batch = await issue({ audience: 'all', notify: 'sms', kind: 'voucher', expires_at: '2030-01-15' });
  expect(batch).toMatchObject({ issued: 2, notified: 1, unreachable: 1 });
  // Holders are taken in order of name, so the first card is Ann's.
  const body = new RegExp(`Ann.* voucher worth .*25.00.*${batch.cards[0]!.code}.*2030-01-15`);
  expect(shop.db.prepare('SELECT recipient, subject, body FROM notification_outbox').all()).toEqual([
    { recipient: '+12025550110', subject: null, body: expect.stringMatching(body) },
  ]);
  // The stored message must hold the full code for its recipient; the listing shows just the last
  // four characters.
  const listed = await shop.call('notifications.outbox', {});
  expect(listed.rows[0]!.body).toContain(`the code ••••${batch.cards[0]!.code.slice(-4)}`);
});

test('a card for everybody is an offer, which those who want none get no message about', async () => {
  const ann = await till.customer({ name: 'Ann', phone: '+1 202 555 0110' });
  await till.customer({ name: 'Never asked', phone: '+1 202 555 0111' });
  await shop.call('crm.setConsent', { customer_id: ann, consent: false });
  // Refusing messages does not cost Ann her card. A customer who was never asked still gets the
  // message.
  expect(await issue({ audience: 'all', notify: 'sms' })).toMatchObject({
    issued: 2,
    notified: 1,
    refused: 1,
  });
  await till.customer({ name: 'Ann', phone: '202 555 0110' });
  // The second Ann has refused nothing herself, but she is the same person, so the refusal holds
  // for whichever record gets the card.
  expect(await issue({ audience: 'all', notify: 'sms' })).toMatchObject({
    issued: 2,
    skipped: 1,
    notified: 1,
    refused: 1,
  });
  // Someone picked by id is told about the card despite the refusal.
  const chosen = await issue({ audience: 'selected', customer_ids: [ann], notify: 'sms' });
  expect(chosen).toMatchObject({ notified: 1, refused: 0 });
});

test('the export holds the codes with their holders', async () => {
  await till.customer({ name: 'Lee, Ann', phone: '+1 202 555 0110' });
  const { batch_no, cards } = await issue({ audience: 'all', amount: 1050 });
  const saved = saveFile();
  expect(await shop.call('giftcards.batchExport', { batch_no })).toEqual({ path: 'cards.csv', rows: 1 });
  // The file opens with a byte order mark, and the comma in the name forces quotes. Expiry, e-mail
  // and group are empty, and 1050 is written as 10.50.
  expect(saved.mock.lastCall![0]).toMatchObject({
    suggestedName: `gift-cards-${batch_no}.csv`,
    contents:
      '\uFEFFcode,kind,value,balance,status,expires,customer,email,phone,group\n' +
      `${cards[0]!.code},gift,10.50,10.50,active,,"Lee, Ann",,+1 202 555 0110,\n`,
  });
});

test('a cashier gets no codes of another user’s batch, also when it came from another device', async () => {
  const { batch_no } = await issue({ mode: 'unassigned', count: 2 });
  const exported = (as: 'owner' | 'cashier') => shop.call('giftcards.batchExport', { batch_no }, { as });
  saveFile();
  expect((await shop.call('giftcards.batches', undefined, { as: 'cashier' })).total).toBe(0);
  await expect(exported('cashier')).rejects.toMatchObject({ code: 'forbidden' });
  // Without the batch row the cards look as they do when they came from another device. The
  // cashier is then no longer refused but gets an empty export, while the owner gets both cards.
  shop.db.exec('DELETE FROM gift_card_batches');
  expect([await exported('cashier'), await exported('owner')]).toMatchObject([{ rows: 0 }, { rows: 2 }]);
});
