/*
 * Checks that two computers which both still have their stock to post end up, after syncing, with
 * its value in the ledger once, and that a second run posts nothing more.
 */
import { expect, test } from 'vitest';
import { STOCK_TO_OPEN } from '../../db/migrations/0139-earlierStockInLedger.ts';
import { openTwoComputers } from '../../testing/twoComputers.ts';
import { readState, writeState } from '../sync/state.ts';
import { openStockAccount } from './openAccounts.ts';

test('the stock of a shop from before the ledger knew it is posted once, whichever computer is updated first', async () => {
  const { business, computers, tills, afterSync } = await openTwoComputers();
  expect(readState(computers[0].db, STOCK_TO_OPEN)).toBeNull();
  const tea = await tills[0].product({ cost_price: 600, opening_stock: 10 });
  await business.settle();
  // Takes each computer back to the state before the update: no stock value in the ledger, and the
  // mark that it is still to be posted.
  for (const { db } of computers) {
    db.exec(`DELETE FROM journal_lines WHERE entry_id IN
      (SELECT id FROM journal_entries WHERE reference_type = 'stock_value');
      DELETE FROM journal_entries WHERE reference_type = 'stock_value'`);
    writeState(db, STOCK_TO_OPEN, '');
  }
  // One of them goes on selling before it hears of the other.
  openStockAccount(computers[0].ctx());
  await tills[1].sell(
    [tills[1].line({ ...tea, id: tills[1].value('SELECT id FROM products') })],
    [tills[1].pay('cash', 1000)],
  );
  openStockAccount(computers[1].ctx());
  const inventory = `SELECT TOTAL(debit - credit) AS held FROM journal_lines WHERE posted_as = '1200'`;
  // Ten pieces at 600 make 6000, less 600 for the one sold on the second computer. Posting on both
  // would add another 6000.
  expect(await afterSync(inventory)).toEqual({ held: 5400 });
  for (const { ctx } of computers) openStockAccount(ctx());
  expect(await afterSync(inventory)).toEqual({ held: 5400 });
  business.close();
});
