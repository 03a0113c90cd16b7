/*
 * Reads the journal for display, as a page of entries or as one entry in detail, and writes
 * nothing. A page is built in two steps: the filters become a WHERE clause that picks the entries,
 * then one more query fetches the lines of the entries found. With no sort asked for, the page is
 * ordered by id, so newest means last posted and not latest by date.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { SqlParam } from '../../db/driver.ts';
import { filters } from '../../db/filters.ts';
import { countRows, pageOf, paginate } from '../../db/paginate.ts';
import { notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { JournalEntry, JournalEntryDetail, JournalLeg, JournalRow } from './records.ts';
import type { LedgerReader } from './totals.ts';

/** One page of entries, the newest first, each with all of its lines. */
export function listJournal(
  ctx: LedgerReader,
  query: ChannelData<'accounting.journal'> = {},
): PageResult<JournalRow> {
  const { conditions, params, where } = filters();
  if (query.from) where('entry_date >= ?', query.from);
  if (query.to) where('entry_date <= ?', query.to);
  if (query.accountCode) {
    // EXISTS keeps an entry with two lines on the account from appearing twice. The lines are read
    // apart from this test, so the entry still shows its lines on other accounts.
    where(
      `EXISTS (SELECT 1 FROM journal_lines l
         WHERE l.entry_id = e.id AND l.account_id = (SELECT id FROM accounts WHERE code = ?))`,
      query.accountCode,
    );
  }
  const filter = conditions.length > 0 ? `WHERE ${conditions.join(' AND ')}` : '';
  const page = query.sort
    ? paginate<JournalEntry>(ctx.db, `SELECT * FROM journal_entries e ${filter}`, params, {
        ...query,
        orderBy: 'id DESC',
      })
    : newestFirst(ctx, filter, params, query);

  // The ids go in as one JSON array, so the statement has a single parameter however long the page
  // is.
  const lines = ctx.db
    .prepare<JournalRow['lines'][number]>(
      `SELECT l.*, a.code AS account_code, a.name AS account_name
       FROM journal_lines l JOIN accounts a ON a.id = l.account_id
       WHERE l.entry_id IN (SELECT value FROM json_each(?)) ORDER BY l.id`,
    )
    .all(JSON.stringify(page.rows.map(({ id }) => id)));
  const byEntry = Map.groupBy(lines, (line) => line.entry_id);
  return { ...page, rows: page.rows.map((entry) => ({ ...entry, lines: byEntry.get(entry.id) ?? [] })) };
}

function newestFirst(
  { db }: LedgerReader,
  filter: string,
  params: readonly SqlParam[],
  request: ChannelData<'accounting.journal'> = {},
): PageResult<JournalEntry> {
  const { page, pageSize } = pageOf(request);
  const skipped = (page - 1) * pageSize;
  const ids = `SELECT id FROM journal_entries e ${filter}`;
  const total = countRows(db, ids, params);
  // On an empty journal both are null, which makes the span below 0 + 1 = 1. The total is 0 then,
  // so the shortcut is not taken.
  const { first, last } = db
    .prepare<{ first: number; last: number }>(
      'SELECT (SELECT MIN(id) FROM journal_entries) AS first, (SELECT MAX(id) FROM journal_entries) AS last',
    )
    .get()!;
  // No entry is ever deleted. Where the filters leave out none either, the id tells where a page begins.
  if (total === last - first + 1) {
    // With ids 1 to 5 and pages of 3, page 2 skips 3 and starts at id 5 - 3 = 2, which gives 2 and
    // 1 without an offset.
    const rows = db
      .prepare<JournalEntry>(`SELECT * FROM journal_entries WHERE id <= ? ORDER BY id DESC LIMIT ?`)
      .all(last - skipped, pageSize);
    return { rows, total, page, pageSize };
  }
  // Walks the date index from the period's end. The newest ids then come first, and the sort drops nearly every other
  // one at a glance; walked from the start, each would have to be sorted in. LIMIT -1 keeps that inner order.
  const found =
    request.from || request.to ? `SELECT id FROM (${ids} ORDER BY entry_date DESC LIMIT -1)` : ids;
  // The filter's parameters come before the limit and the offset, as their marks do in the text.
  // The ids are sorted again outside, because IN does not pass its order on.
  const rows = db
    .prepare<JournalEntry>(
      `SELECT * FROM journal_entries WHERE id IN (${found} ORDER BY id DESC LIMIT ? OFFSET ?) ORDER BY id DESC`,
    )
    .all(...params, pageSize, skipped);
  return { rows, total, page, pageSize };
}

export function journalEntry(ctx: LedgerReader, id: number): JournalEntryDetail {
  const entry = ctx.db
    .prepare<JournalEntry & { user_name: string | null }>(
      'SELECT e.*, u.full_name AS user_name FROM journal_entries e LEFT JOIN users u ON u.id = e.user_id WHERE e.id = ?',
    )
    .get(id);
  if (!entry) throw notFound(msg('errors.missing.journal_entry'));
  // Credit lines have a debit of 0, so they follow the debits, in the order of their ids.
  const legs = ctx.db
    .prepare<JournalLeg>(
      `SELECT l.id, l.account_id, a.code AS account_code, a.name AS account_name, a.type AS account_type, l.debit, l.credit
       FROM journal_lines l JOIN accounts a ON a.id = l.account_id WHERE l.entry_id = ? ORDER BY l.debit DESC, l.id`,
    )
    .all(id);
  return {
    ...entry,
    legs,
    debits: legs.reduce((sum, leg) => sum + leg.debit, 0),
    credits: legs.reduce((sum, leg) => sum + leg.credit, 0),
  };
}
