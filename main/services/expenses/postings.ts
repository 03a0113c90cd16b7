import { isDeepStrictEqual } from 'node:util';

import { english } from '../../../shared/i18n/english.ts';
import { POSTING_ROLES } from '../../../shared/ledger/accounts.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { rowUuid } from '../../db/time.ts';
import { TAKEN } from '../cash/drawer.ts';
import { MOVED_AT } from '../cash/report.ts';
import { type JournalPosting, postJournal, reverseEntries, signedLine } from '../ledger/posting.ts';
import { tenderAccount } from '../ledger/tenders.ts';
import { dayOf } from '../settings/clock.ts';
import { expenseAccount } from './categoryAccounts.ts';
import type { Expense, ExpenseCategory } from './records.ts';

/**
 * What expenses have in the ledger. A correction takes the entry back that stood for the expense, and posts another one.
 * Entries follow the stored record, so save that first.
 */

type Entry = Pick<Tables['journal_entries'], 'id' | 'entry_date' | 'device_id'> & { uuid: string };

/** The entry is one of its own, even where another computer records the same expense: corrections take back what it says. */
export function postExpense(ctx: ServiceContext, id: number): void {
  postJournal(ctx, { ...postingOf(ctx, storedExpense(ctx, id)), uuid: rowUuid() });
}

/** `isCounted` says that the drawer which paid the expense is not corrected with it. */
export function correctPosting(ctx: ServiceContext, id: number, { isCounted }: { isCounted: boolean }): void {
  const expense = storedExpense(ctx, id);
  const [entry] = standingEntries(ctx, id);
  const posting = postingOf(ctx, expense, entry && isCounted ? drawerCash(ctx, entry) : undefined);
  if (entry && says(ctx, entry, posting)) return;
  const reversal = entry && takeBack(ctx, expense, entry);
  const corrected = postJournal(ctx, posting);
  if (entry) keepOnStatement(ctx, entry, [reversal, corrected]);
}

/** A payment that was found on the bank's statement stays found where its correction takes it back and posts it again. */
function keepOnStatement({ db }: ServiceContext, { id }: Entry, correction: unknown[]): void {
  db.prepare(
    `UPDATE journal_lines SET reconciled_at = found.reconciled_at, reconciliation_id = found.reconciliation_id
     FROM journal_lines found
     WHERE found.entry_id = ?1 AND found.reconciled_at IS NOT NULL AND journal_lines.account_id = found.account_id
       AND journal_lines.entry_id IN (SELECT value FROM json_each(?2))
       AND (SELECT SUM(debit - credit) FROM journal_lines l
         WHERE l.account_id = found.account_id AND l.entry_id IN (SELECT value FROM json_each(?2))) = 0`,
  ).run(id, JSON.stringify(correction));
}

/** `isCounted` says that the drawer which paid the expense was counted without that money, and stays without it. */
export function takeBackPosting(
  ctx: ServiceContext,
  id: number,
  { isCounted }: { isCounted: boolean },
): void {
  const expense = storedExpense(ctx, id);
  const [entry] = standingEntries(ctx, id);
  if (!entry) return;
  takeBack(ctx, expense, entry);
  const lines = isCounted ? foundAtCount(drawerCash(ctx, entry)) : [];
  const reverses = { reference_type: 'expense', reference_id: id } as const;
  asSameAct(ctx, [expense.uuid, 'delete'], () =>
    postJournal(ctx, { ...reversalOf(expense, entry), lines, reverses }),
  );
}

/**
 * A drawer pays on the day on which an expense is entered, and the cost counts on its own: last month's bill, or next month's rent.
 * Until the later of both it is owed, or paid ahead, so on each day the ledger has the cash that was counted. `isUndone` is for an
 * expense whose day changes, or whose money goes back.
 */
export function carryDrawerCash(ctx: ServiceContext, expense: Expense, isUndone = false): void {
  const { id, shift_id, expense_date } = expense;
  const drawer = ctx.db
    .prepare<{ opened_at: string; paid_at: string; paid: number }>(
      `SELECT s.opened_at, MIN(${MOVED_AT}) AS paid_at, ${TAKEN} AS paid FROM cash_movements m JOIN cash_shifts s ON s.id = m.shift_id
       WHERE s.id = ? AND m.reference_type = 'expense' AND m.reference_id = ? GROUP BY s.id`,
    )
    .get(shift_id, id);
  if (!drawer?.paid) return;
  const paidOn = dayOf(ctx, drawer.paid_at);
  if (dayOf(ctx, drawer.opened_at) <= expense_date && expense_date <= paidOn) return;
  const paid = isUndone ? -drawer.paid : drawer.paid;
  const { memo } = postingOf(ctx, expense);
  const heading = { memo, reference_type: 'cash_shift', reference_id: shift_id } as const;
  postJournal(ctx, { ...heading, entry_date: expense_date, lines: paidOff(-paid) });
  postJournal(ctx, { ...heading, entry_date: paidOn, lines: paidOff(paid) });
}

const paidOff = (cash: number) => [signedLine('1000', -cash), signedLine('2000', cash)];

/**
 * Several computers may have recorded, corrected or deleted an expense before they heard of each other. Of the entries that are left
 * then, only one that says what the record says by now stays.
 */
export function settlePostings(ctx: ServiceContext, ids: readonly number[]): void {
  for (const id of ids) {
    const expense = storedExpense(ctx, id);
    if (expense.shift_id && expense.deleted_at) keepRefill(ctx, expense);
    bookPaidHereToo(ctx, expense);
    // Every computer has to come to the same answer.
    const entries = standingEntries(ctx, id).sort((a, b) => (a.uuid < b.uuid ? -1 : 1));
    if (entries.length === 0) continue;
    // The computer that has the drawer corrects it while that is open. The others leave it as it was.
    const own = entries.filter(({ device_id }) => device_id === deviceOfDrawer(ctx, expense));
    const cash = Math.max(...(own.length > 0 ? own : entries).map((entry) => drawerCash(ctx, entry)));
    const posting = expense.deleted_at ? null : postingOf(ctx, expense, cash);
    const right = posting && entries.find((entry) => says(ctx, entry, posting));
    for (const entry of entries) if (entry !== right) takeBack(ctx, expense, entry);
    if (posting && !right)
      asSameAct(ctx, [expense.uuid, 'correct', ...entries.map(({ uuid }) => uuid)], () =>
        postJournal(ctx, posting),
      );
  }
}

/**
 * Another computer deleted the expense, and took the drawer for short of all that it had paid. This one may have put the money back
 * into it, or corrected how much it was.
 */
function keepRefill(ctx: ServiceContext, expense: Expense): void {
  const short = writtenInAct(ctx.db, 'journal_entries', [expense.uuid, 'delete']);
  const act = [expense.uuid, 'refill'];
  if (!short || writtenInAct(ctx.db, 'journal_entries', act)) return;
  const drawer = ctx.db
    .prepare<{ paid: number }>(
      `SELECT ${TAKEN} AS paid FROM cash_movements m JOIN cash_shifts s ON s.id = m.shift_id
       WHERE s.id = ? AND m.reference_type = 'expense' AND m.reference_id = ? GROUP BY s.id`,
    )
    .get(expense.shift_id, expense.id);
  const put_back = drawer ? drawerCash(ctx, { id: short }) - drawer.paid : 0;
  const heading = reversalOf(expense, { entry_date: expense.expense_date });
  if (put_back !== 0)
    asSameAct(ctx, act, () => postJournal(ctx, { ...heading, lines: foundAtCount(-put_back) }));
}

/** Another computer recorded the same spending, and the expense names its drawer, or none. What this one paid is short. */
function bookPaidHereToo(ctx: ServiceContext, expense: Expense): void {
  const uuid = identityUuid('paid-twice', [expense.uuid, ctx.deviceId]);
  if (ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(uuid)) return;
  const paid = ctx.db
    .prepare<{ shift_id: number; amount: number; reason: string }>(
      `SELECT m.shift_id, ${TAKEN} AS amount, MIN(m.reason) AS reason FROM cash_movements m
       WHERE m.reference_type = 'expense' AND m.reference_id = ? AND m.shift_id IS NOT ?
       GROUP BY m.shift_id HAVING amount > 0`,
    )
    .get(expense.id, expense.shift_id);
  if (!paid) return;
  postJournal(ctx, {
    uuid,
    memo: paid.reason,
    reference_type: 'cash_shift',
    reference_id: paid.shift_id,
    lines: [
      { account: '6100', debit: paid.amount },
      { account: '1000', credit: paid.amount },
    ],
  });
}

function storedExpense({ db }: ServiceContext, id: number): Expense {
  return db.prepare<Expense>('SELECT * FROM expenses WHERE id = ?').get(id)!;
}

/** Those that no correction took back, the latest first: one, unless other computers have corrected the expense too. */
function standingEntries({ db }: ServiceContext, id: number): Entry[] {
  return db
    .prepare<Entry>(
      `SELECT id, uuid, entry_date, device_id FROM journal_entries
       WHERE reference_type = 'expense' AND reference_id = ? ORDER BY id DESC`,
    )
    .all(id)
    .filter(({ uuid }) => !writtenInAct(db, 'journal_entries', [uuid, 'reverse']));
}

/** A drawer that has paid the expense is left alone, and so is the cash that the entry before took out of it. */
function postingOf(ctx: ServiceContext, expense: Expense, cashBefore?: number): JournalPosting {
  const { id, reference_no, category_id, amount, expense_date, payment_method_id, shift_id } = expense;
  const categoryOf = (of: number | null) =>
    ctx.db.prepare<ExpenseCategory>('SELECT * FROM expense_categories WHERE id = ?').get(of)!;
  const split = ctx.db
    .prepare<Pick<Expense, 'category_id' | 'amount'>>(
      'SELECT category_id, amount FROM expense_items WHERE expense_id = ? ORDER BY sort_order, id',
    )
    .all(id);
  const parts = split.length > 0 ? split : [{ category_id, amount }];
  const paidFrom = tenderAccount(ctx, payment_method_id);
  const cash = paidFrom === '1000' ? amount : 0;
  return {
    entry_date: expense_date,
    memo: english('finance.memo.expense', { number: reference_no, category: categoryOf(category_id).name }),
    reference_type: 'expense',
    reference_id: id,
    lines: [
      ...parts.map((part) => ({
        account: expenseAccount(ctx, categoryOf(part.category_id)),
        debit: part.amount,
      })),
      { account: paidFrom, credit: amount },
      ...(shift_id && cashBefore !== undefined ? foundAtCount(cashBefore - cash) : []),
    ],
  };
}

const deviceOfDrawer = ({ db }: ServiceContext, { shift_id }: Expense): string | null | undefined =>
  db.prepare<{ device_id: string | null }>('SELECT device_id FROM cash_shifts WHERE id = ?').get(shift_id)
    ?.device_id;

/** What an entry has as paid out of the drawer. */
function drawerCash({ db }: ServiceContext, { id }: Pick<Entry, 'id'>): number {
  return db
    .prepare<{ cash: number }>(
      `SELECT TOTAL(credit - debit) AS cash FROM journal_lines WHERE entry_id = ? AND posted_as = '1000'`,
    )
    .get(id)!.cash;
}

/** Cash that did not leave the drawer after all, or left it besides (below 0): its count books it as over or short. */
const foundAtCount = (cash: number) => [signedLine('1000', -cash), signedLine('6100', cash)];

function says(ctx: ServiceContext, entry: Entry, { entry_date, lines }: JournalPosting): boolean {
  if (entry.entry_date !== entry_date) return false;
  // A category's account may have another code by now; a posting role keeps its own.
  const posted = ctx.db
    .prepare<JournalPosting['lines'][number]>(
      `SELECT iif(l.posted_as IN (SELECT value FROM json_each(?)), l.posted_as, a.code) AS account, l.debit, l.credit
       FROM journal_lines l JOIN accounts a ON a.id = l.account_id WHERE l.entry_id = ?`,
    )
    .all(JSON.stringify(POSTING_ROLES.map(({ code }) => code)), entry.id);
  return isDeepStrictEqual(sumsByAccount(posted), sumsByAccount(lines));
}

function sumsByAccount(lines: JournalPosting['lines']): Map<string, number> {
  const sums = new Map<string, number>();
  for (const { account, debit = 0, credit = 0 } of lines) {
    // Lines of zero are not stored.
    if (debit !== credit) sums.set(account, (sums.get(account) ?? 0) + debit - credit);
  }
  return sums;
}

function takeBack(ctx: ServiceContext, expense: Expense, entry: Entry): number | null {
  return asSameAct(ctx, [entry.uuid, 'reverse'], () =>
    reverseEntries(ctx, [entry.id], reversalOf(expense, entry)),
  );
}

/** On the day of the entry itself, so that the month in which the expense was wrong comes right. */
function reversalOf({ id, reference_no, deleted_at }: Expense, { entry_date }: Pick<Entry, 'entry_date'>) {
  const memo = deleted_at ? 'finance.memo.expense_delete' : 'finance.memo.expense_reverse';
  return {
    entry_date,
    memo: english(memo, { number: reference_no }),
    reference_type: 'expense_reversal',
    reference_id: id,
  } as const;
}
