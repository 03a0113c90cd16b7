/*
 * Checks that computers which sold gift cards before account 2350 was in use end with what is left
 * on the cards posted there once. Each test sells cards, rewrites the books with
 * `beforeTheLedgerKnew`, runs `open` on both computers and reads 2350 through the `owed` query.
 * The rewriting has to follow the sales it should affect, because it changes only rows that
 * already exist.
 */
import { setImmediate } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { noteCardsToOpen, openCardAccount } from './opening.ts';

/** Two computers that sold gift cards before the ledger knew them. */

let apart: TwoComputers;
beforeEach(async () => {
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

/** Makes what a computer has posted, and what it still sends, as an older version would have. */
function beforeTheLedgerKnew(index: 0 | 1) {
  const { db } = apart.computers[index];
  // The queue is rewritten along with the journal, or the other computer would still receive lines
  // on 2350.
  db.exec(`UPDATE journal_lines SET posted_as = '1010' WHERE posted_as = '2350';
    UPDATE sync_queue SET payload_json = replace(payload_json, '"posted_as":"2350"', '"posted_as":"1010"')`);
  noteCardsToOpen(db);
}

/**
 * A computer whose flag is not set posts nothing, so calling this again is harmless unless
 * something has set the flag anew.
 */
const open = () => {
  for (const shop of apart.computers) openCardAccount(shop.ctx());
};
/**
 * Counts journal lines on 2350, of which an opening has one.
 */
const owed = `SELECT SUM(l.credit - l.debit) AS owed, COUNT(*) AS entries FROM journal_lines l WHERE posted_as = '2350'`;

test('what is left on the cards of an existing shop is posted once, whichever computer is updated first', async () => {
  await apart.computers[0].call('giftcards.issue', { amount: 5000 });
  await apart.business.settle();
  beforeTheLedgerKnew(0);
  beforeTheLedgerKnew(1);
  open();
  expect(await apart.afterSync(owed)).toEqual({ owed: 5000, entries: 1 });
  open();
  expect(await apart.afterSync(owed)).toEqual({ owed: 5000, entries: 1 });
});

test('computers that knew of different balances post their sum once in the end', async () => {
  await apart.computers[0].call('giftcards.issue', { amount: 5000 });
  await apart.business.settle();
  const id = apart.tills[1].value('SELECT id FROM gift_cards');
  await apart.computers[1].call('giftcards.topUp', { id, amount: 500 });
  beforeTheLedgerKnew(0);
  beforeTheLedgerKnew(1);
  // The first computer still knows 5000 and the second 5500, so they post two different entries.
  // Once both are known, 2350 holds 10500 and the correction is 5500 - 10500 = -5000.
  open();
  await apart.business.settle();
  open();
  expect(await apart.afterSync(owed)).toMatchObject({ owed: 5500 });
});

test('the void of a sale that a card had paid before then gives the card its value back', async () => {
  const till = apart.tills[0];
  const { code } = await apart.computers[0].call('giftcards.issue', { amount: 5000 });
  const rice = await till.product({ selling_price: 3000 });
  const { sale } = await till.sell([till.line(rice)], [till.pay('gift_card', 3000, { reference: code })]);
  beforeTheLedgerKnew(0);
  // The sale left 2000 on the card, so 2000 is opened. The void has to bring the other 3000.
  open();
  await till.voidSale(sale.id);
  open();
  expect(till.value(owed)).toBe(5000);
  await apart.business.settle();
  open();
  await apart.afterSync(owed);
});

test('a computer that joins later posts nothing while it reads half of what there is', async () => {
  const { computers, business } = apart;
  await computers[0].call('giftcards.issue', { amount: 5000 });
  beforeTheLedgerKnew(0);
  open();
  await computers[0].call('giftcards.issueBatch', { mode: 'unassigned', count: 200, amount: 1000 });
  for (let sold = 0; sold < 50; sold++) await computers[0].call('giftcards.issue', { amount: 1000 });
  await business.settle();
  const { app } = await business.join();
  const reading = business.settle().then(() => true);
  // `setImmediate(false)` wins the race while the reading still runs, so the new computer gets a
  // tick between its steps until `reading` gives true.
  while (!(await Promise.race([reading, setImmediate(false)]))) await app.notificationCenter.tick();
  // 5000 + 200 × 1000 + 50 × 1000 = 255000.
  expect(await apart.afterSync(owed)).toMatchObject({ owed: 255_000 });
  // An opening of a positive value debits 3000, so one such line means that only the first opening
  // was posted.
  expect(
    apart.tills[0].value(`SELECT COUNT(*) FROM journal_lines WHERE posted_as = '3000' AND credit = 0`),
  ).toBe(1);
});
