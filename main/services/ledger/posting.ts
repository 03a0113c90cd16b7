import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { enqueueRow } from '../../db/outbox.ts';
import type { JournalReferenceType } from '../../db/references.ts';
import { insertRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { invalid, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { moneyText } from '../settings/moneyText.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { accountByCode, accountMapping, mappedCode } from './mapping.ts';
import type { AccountMapping, JournalLine } from './records.ts';

/** The only writer of the journal. An entry is never edited: a correction is another entry. */

/** `account` is a posting role or the code of any account. An absent amount counts as 0. */
export type JournalPostingLine = { account: string; debit?: number; credit?: number };

/** A debit, or a credit where the amount is below 0. */
export const signedLine = (account: string, amount: number): JournalPostingLine => ({
  account,
  debit: Math.max(amount, 0),
  credit: Math.max(-amount, 0),
});

export type JournalPosting = {
  /** For an entry that must exist only once. */
  uuid?: string;
  /** Today unless given. */
  entry_date?: string | null;
  memo: string;
  reference_type?: JournalReferenceType | null;
  reference_id?: number | null;
  /** From `revaluing`, where the value of some products' stock changes by more or less than was moved. */
  revalued?: string | null;
  /** From `laybyToRebuild`, where a lay-by is paid. */
  layby?: string;
  /** Its cash came out of no drawer, as people say. Another computer whose drawer paid the same has the say then. */
  no_drawer?: boolean;
  lines: readonly JournalPostingLine[];
  /**
   * For an entry that undoes part of a record: a role that the record posted to goes onto the same account again, but for
   * money that is paid back today. An entry with a date corrects a mistake, which no money has followed.
   */
  reverses?: { reference_type: JournalReferenceType; reference_id: number };
};

/** Money leaves the drawer or the bank account that the business has by now, also for a sale from before. */
const MONEY: readonly string[] = ['1000', '1010'];

type StoredLine = Pick<JournalLine, 'account_id' | 'posted_as' | 'debit' | 'credit'>;

/**
 * Posts one balanced entry, in the caller's transaction where there is one, and returns its id. Lines of zero are
 * dropped; when none is left nothing is stored and it returns null.
 */
export function postJournal(ctx: ServiceContext, posting: JournalPosting): number | null {
  const lines = posting.lines
    .map(({ account, debit = 0, credit = 0 }) => ({ account, debit, credit }))
    .filter(({ debit, credit }) => debit !== 0 || credit !== 0);
  if (lines.length === 0) return null;

  const debits = lines.reduce((sum, line) => sum + line.debit, 0);
  const credits = lines.reduce((sum, line) => sum + line.credit, 0);
  if (debits !== credits) {
    const sums = { debits: moneyText(ctx.db, debits), credits: moneyText(ctx.db, credits) };
    throw invalid(msg('errors.accounting.journal_entry_not_balanced_debits_debits', sums));
  }

  // A book-keeper means the accounts that they chose. Nothing else could empty the one that a role has left.
  const mapping = posting.reference_type === 'manual' ? {} : accountMapping(ctx);
  const usedBefore = posting.reverses && accountsPostedTo(ctx, posting.reverses);
  if (!posting.entry_date) for (const role of MONEY) usedBefore?.delete(role);
  const stored = lines.map(({ account, debit, credit }) => {
    const account_id = usedBefore?.get(account) ?? accountFor(ctx, mapping, account);
    return { account_id, posted_as: account, debit, credit };
  });
  return ctx.db.join(() => insertEntry(ctx, posting, stored));
}

function accountFor(ctx: ServiceContext, mapping: AccountMapping, account: string): number {
  const code = mappedCode(mapping, account);
  const found = accountByCode(ctx, code);
  if (!found) throw invalid(msg('errors.accounting.unknown_account_code', { code }));
  return found.id;
}

/** The account that each role stood for when a record was posted. */
function accountsPostedTo(ctx: ServiceContext, record: NonNullable<JournalPosting['reverses']>) {
  const lines = ctx.db
    .prepare<StoredLine>(
      `SELECT l.posted_as, l.account_id FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
       WHERE e.reference_type = ? AND e.reference_id = ?`,
    )
    .all(record.reference_type, record.reference_id);
  return new Map(lines.map((line) => [line.posted_as, line.account_id]));
}

/**
 * Undoes what a record posted: one mirror entry for each of its entries, dated today unless `when` has another day. The lines
 * go onto the accounts that they were stored on, whatever the mapping says by now, except for money. It is the caller's job not
 * to undo a record twice. Another computer that undoes it too may know of more entries, or of fewer. So the mirrors of those that came after the
 * first are named after them. Returns whether there was anything to undo.
 */
export function reverseJournal(
  ctx: ServiceContext,
  referenceType: 'sale' | 'deposit_receipt',
  referenceId: number,
  when: Pick<JournalPosting, 'memo' | 'entry_date' | 'no_drawer'>,
): boolean {
  return ctx.db.transaction(() => {
    const lines = ctx.db
      .prepare<StoredLine & { entry: string }>(
        `SELECT e.uuid AS entry, l.account_id, l.posted_as, l.credit AS debit, l.debit AS credit
         FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
         WHERE e.reference_type = ? AND e.reference_id = ? ORDER BY e.created_at, e.id, l.id`,
      )
      .all(referenceType, referenceId);
    const mapping = accountMapping(ctx);
    for (const line of lines) {
      const role = MONEY.find((code) => code === line.posted_as);
      if (role) line.account_id = accountFor(ctx, mapping, role);
    }
    const heading = {
      ...when,
      reference_type: `${referenceType}_reversal`,
      reference_id: referenceId,
    } as const;
    const [first, ...later] = Map.groupBy(lines, ({ entry }) => entry);
    if (first) insertEntry(ctx, heading, first[1]);
    for (const [entry, mirror] of later)
      asSameAct(ctx, [entry, 'reverse'], () => insertEntry(ctx, heading, mirror));
    return first !== undefined;
  });
}

/**
 * Undoes several entries with one, onto the accounts that they were stored on. What only passed through an account
 * cancels out, and when everything does it returns null.
 */
export function reverseEntries(
  ctx: ServiceContext,
  entryIds: readonly number[],
  heading: Omit<JournalPosting, 'lines'>,
): number | null {
  const lines = ctx.db
    .prepare<StoredLine>(
      `SELECT account_id, posted_as, MAX(-net, 0) AS debit, MAX(net, 0) AS credit FROM (
         SELECT account_id, posted_as, SUM(debit - credit) AS net FROM journal_lines
         WHERE entry_id IN (SELECT value FROM json_each(?)) GROUP BY 1, 2
       ) WHERE net <> 0 ORDER BY net`,
    )
    .all(JSON.stringify(entryIds));
  return lines.length > 0 ? ctx.db.transaction(() => insertEntry(ctx, heading, lines)) : null;
}

export function postManualJournal(ctx: ServiceContext, input: JournalPosting): number {
  requireUser(ctx);
  if (input.memo.trim() === '') throw invalid(msg('errors.accounting.memo_required'));
  return ctx.db.transaction(() => {
    const id = postJournal(ctx, { ...input, reference_type: 'manual' });
    if (id === null) throw invalid(msg('errors.accounting.journal_no_lines'));
    audit(ctx, 'accounting.manual_journal', 'journal_entry', id, null, input);
    return id;
  });
}

function insertEntry(
  ctx: ServiceContext,
  heading: Omit<JournalPosting, 'lines'>,
  lines: readonly StoredLine[],
): number {
  const id = insertRow(ctx, 'journal_entries', {
    uuid: heading.uuid,
    entry_no: nextDocumentNumber(ctx, 'journal'),
    entry_date: heading.entry_date || today(ctx),
    memo: heading.memo,
    reference_type: heading.reference_type,
    reference_id: heading.reference_id,
    revalued: heading.revalued,
    layby: heading.layby,
    no_drawer: heading.no_drawer || null,
    user_id: ctx.user?.id,
  });
  // The lines sync inside their entry, which is queued just before the commit.
  const insert = ctx.db.prepare(
    'INSERT INTO journal_lines (entry_id, account_id, posted_as, debit, credit) VALUES (?, ?, ?, ?, ?)',
  );
  for (const line of lines) insert.run(id, line.account_id, line.posted_as, line.debit, line.credit);
  queueUnsyncedAccounts(ctx, id);
  return id;
}

/** Seeded accounts are first sent when something is posted to them, so that no entry arrives without its accounts. */
function queueUnsyncedAccounts(ctx: ServiceContext, entryId: number): void {
  const accounts = ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT a.id FROM journal_lines l JOIN accounts a ON a.id = l.account_id
       WHERE l.entry_id = ? AND (a.server_version = 0 OR a.sync_status = 'pending') AND NOT EXISTS (
         SELECT 1 FROM sync_queue q WHERE q.entity = 'accounts' AND q.entity_uuid = a.uuid AND q.status = 'pending')`,
    )
    .all(entryId);
  for (const { id } of accounts) enqueueRow(ctx, 'accounts', id);
}
