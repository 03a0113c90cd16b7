/*
 * Checks the posting functions directly, without the calls that lead to them in the application:
 * what is stored, what is refused and what is queued for sync. Stored entries are compared as
 * short texts made of the reference type and the signed amounts by account code. Each test has a
 * shop of its own with one extra account, 1020, which some tests map roles to or delete.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import { JOURNAL_REFERENCES } from '../../db/references.ts';
import { insertRow } from '../../db/rows.ts';
import { SYNC_TABLES } from '../../db/syncEntities.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { accountMapping, saveAccountMapping, storedMapping } from './mapping.ts';
import { type JournalPosting, postJournal, reverseJournal } from './posting.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
  // Inserting the row this way also queues it for sync, which is why 1020 heads the queued
  // accounts in the sync test below.
  insertRow(shop.ctx(), 'accounts', { code: '1020', name: 'Safe', type: 'asset' });
});
afterEach(() => shop.close());

function post(debit: string, credit: string, amount: number, heading?: Partial<JournalPosting>) {
  const lines = [
    { account: debit, debit: amount },
    { account: credit, credit: amount },
  ];
  return postJournal(shop.ctx(), { memo: 'Test', lines, ...heading });
}

/** Every entry as its reference type and its lines, credits negative. */
function journal(): string[] {
  // concat_ws leaves out a null reference type, so a plain entry reads '1000:5 4000:-5'.
  return shop.db
    .prepare<{ text: string }>(
      `SELECT concat_ws(' ', e.reference_type, group_concat(a.code || ':' || (l.debit - l.credit), ' ' ORDER BY l.id)) AS text
       FROM journal_entries e LEFT JOIN journal_lines l ON l.entry_id = e.id LEFT JOIN accounts a ON a.id = l.account_id
       GROUP BY e.id`,
    )
    .all()
    .map(({ text }) => text);
}

const deleteBySync = (code: string) =>
  shop.db.prepare(`UPDATE accounts SET deleted_at = '2025-01-01' WHERE code = ?`).run(code);

describe('posting', () => {
  test('an entry that is one unit off is refused with both sums', () => {
    const lines = [
      { account: '1000', debit: 1000 },
      { account: '4000', credit: 999 },
    ];
    expect(() => postJournal(shop.ctx(), { memo: 'Off', lines })).toThrow('debits $10.00, credits $9.99');
  });

  // One code was never there, one is deleted, and 'constructor' would be found on a plain object
  // if the mapping were read without an own-property check. The first entry of the operation is
  // valid, so the empty journal proves the rollback.
  test.each(['9999', '1020', 'constructor'])(
    'a line on %s undoes the whole operation of its caller',
    (code) => {
      deleteBySync('1020');
      const operation = () => {
        post('1000', '4000', 100);
        post('1000', code, 100);
      };
      expect(() => shop.db.transaction(operation)).toThrow(`no account with the code ${code}`);
      expect(journal()).toEqual([]);
    },
  );

  test('lines of zero are dropped, and an entry of nothing takes no number', () => {
    expect(post('1000', '4000', 0)).toBeNull();
    // The line on 2100 has no amounts, which count as 0. The number ending in 000001 shows that
    // the zero entry before it used none up.
    const lines = [{ account: '1000', debit: 5 }, { account: '2100' }, { account: '4000', credit: 5 }];
    postJournal(shop.ctx(null), { memo: 'By the program', lines });
    expect(journal()).toEqual(['1000:5 4000:-5']);
    expect(shop.db.prepare('SELECT entry_no, user_id FROM journal_entries').get()).toEqual({
      entry_no: expect.stringMatching(/^JE-\d{4}-000001$/),
      user_id: null,
    });
  });

  test('the mapping is applied once, and not at all when its account is gone', () => {
    // Role 1000 lands on 1010 and stops there, though 1010 itself points at 1020. Once 1020 is
    // deleted, a line on 1010 stays on 1010.
    saveAccountMapping(shop.ctx(), { '1000': '1010', '1010': '1020' });
    post('1000', '1010', 7);
    deleteBySync('1020');
    post('1010', '4000', 7);
    expect(journal()).toEqual(['1010:7 1020:-7', '1010:7 4000:-7']);
    expect(accountMapping(shop.ctx())).toEqual({ '1000': '1010' });
    expect(storedMapping(shop.ctx())).toHaveProperty('1010');
  });
});

describe('reversals', () => {
  const sale = { reference_type: 'sale', reference_id: 1 } as const;

  test('mirror every entry of the record onto the accounts that it was stored on', () => {
    saveAccountMapping(shop.ctx(), { '1100': '1020' });
    post('1200', '4000', 100, sale);
    post('1100', '4000', 30, sale);
    post('1200', '4000', 999, { ...sale, reference_id: 2 });
    // Saving replaces the whole mapping, so 1100 no longer points at 1020 either. The mirrors
    // still use 1200 and the deleted 1020, because they copy the stored account ids.
    saveAccountMapping(shop.ctx(), { '1200': '1100' });
    deleteBySync('1020');
    reverseJournal(shop.ctx(), 'sale', 1, { memo: 'Void' });
    expect(journal().slice(3)).toEqual([
      'sale_reversal 1200:-100 4000:100',
      'sale_reversal 1020:-30 4000:30',
    ]);
  });
});

describe('sync', () => {
  const queued = (entity: string) =>
    shop.db
      .prepare<{ payload_json: string }>('SELECT payload_json FROM sync_queue WHERE entity = ? ORDER BY id')
      .all(entity)
      .map((row) => JSON.parse(row.payload_json));

  test('an entry is queued with its lines, and each of its accounts once', () => {
    post('1000', '4000', 1);
    // The second entry finds both accounts still pending in the queue and does not add them again.
    post('1000', '4000', 2);
    expect(queued('journal_entries').map((entry) => entry.lines.length)).toEqual([2, 2]);
    expect(queued('accounts').map((account) => account.code)).toEqual(['1020', '1000', '4000']);
  });

  test('an entry carries the uuid of its document, whatever its kind', () => {
    // Going through the list itself means that a reference type added to it is covered here
    // without a new case.
    for (const [type, table] of JOURNAL_REFERENCES) {
      expect(SYNC_TABLES, type).toContain(table);
      const reference_id = addRow(shop.db, table, { uuid: `uuid of ${type}` });
      post('1000', '4000', 1, { reference_type: type as JournalPosting['reference_type'], reference_id });
      expect(queued('journal_entries').at(-1).reference_uuid).toBe(`uuid of ${type}`);
    }
  });
});
