import { isDeepStrictEqual } from 'node:util';

import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { POSTING_ROLES } from '../../../shared/ledger/accounts.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, currentShift } from '../cash/drawer.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import {
  type JournalPosting,
  type JournalPostingLine,
  postJournal,
  reverseEntries,
} from '../ledger/posting.ts';
import { type TenderAccount, tenderAccountOfKind } from '../ledger/tenders.ts';
import { takeableMethodKind } from '../settings/money.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { requireCategory } from './categories.ts';
import { expenseAccount } from './categoryAccounts.ts';
import { priceLines, replaceLines } from './lines.ts';
import type { Expense, ExpenseCategory, PricedLine } from './records.ts';
import { markSpent } from './requisitionStatus.ts';

export type ExpenseInput = ChannelData<'expenses.save'>;

/** An expense that passed its checks. */
type Spending = {
  fields: Pick<
    Expense,
    'category_id' | 'amount' | 'expense_date' | 'description' | 'payment_method_id' | 'attachment_path'
  >;
  category: ExpenseCategory;
  lines: PricedLine[];
  paidFrom: TenderAccount;
};

/** Records or corrects an expense, posts it, and returns its id. Joins the caller's transaction. */
export function saveExpense(ctx: ServiceContext, input: ExpenseInput): number {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const stored = input.id ? requireExpense(ctx, input.id) : undefined;
    const spending = checkExpense(ctx, input, stored);
    const id = stored ? correctExpense(ctx, stored, spending) : recordExpense(ctx, input, spending);
    saveValuesForId(ctx, 'expenses', id, input.custom_fields, { creating: !stored });
    return id;
  });
}

function requireExpense(ctx: ServiceContext, id: number): Expense {
  return requireRow(ctx, 'expenses', id, msg('errors.missing.expense'));
}

function checkExpense(ctx: ServiceContext, input: ExpenseInput, stored: Expense | undefined): Spending {
  const { expense_date, payment_method_id = null, attachment_path = null } = input;
  const amount = roundHalfUp(input.amount);
  if (!(amount > 0)) throw invalid(msg('errors.cash.amount_must_greater_than_zero'), { field: 'amount' });
  if (!expense_date) throw invalid(msg('errors.expenses.date_required'), { field: 'expense_date' });
  const category = requireCategory(ctx, input.category_id);
  const { lines, total } = priceLines(ctx, input.items ?? []);
  if (lines.length > 0 && total !== amount) {
    const sums = { lineTotal: String(total), amount: String(amount) };
    throw invalid(msg('errors.expenses.lines_add_up_linetotal_which_not', sums));
  }
  // A shop that takes only cash at the till still pays from its bank.
  const rules = { allowInactive: true, previousId: stored?.payment_method_id ?? null };
  const kind = payment_method_id ? takeableMethodKind(ctx, payment_method_id, rules) : 'cash';
  const description = input.description || null;
  return {
    fields: {
      category_id: category.id,
      amount,
      expense_date,
      description,
      payment_method_id,
      attachment_path,
    },
    category,
    lines,
    paidFrom: tenderAccountOfKind(kind),
  };
}

function recordExpense(ctx: ServiceContext, input: ExpenseInput, spending: Spending): number {
  const { fields, category, lines, paidFrom } = spending;
  const fromDrawer = input.from_drawer && paidFrom === '1000';
  const shift = fromDrawer ? currentShift(ctx) : null;
  if (fromDrawer && !shift) throw invalid(msg('errors.expenses.open_shift_pay_expense_from_cash'));

  const reference_no = nextDocumentNumber(ctx, 'expense');
  const id = insertRow(ctx, 'expenses', {
    ...fields,
    reference_no,
    user_id: ctx.user?.id,
    shift_id: shift?.id,
  });
  replaceLines(ctx, 'expense_items', id, lines);
  if (shift) {
    addCashMovement(ctx, {
      shift_id: shift.id,
      kind: 'expense',
      amount: fields.amount,
      reason: `${category.name}: ${fields.description ?? reference_no}`,
      reference_type: 'expense',
      reference_id: id,
    });
  }
  postJournal(ctx, postingOf(ctx, { id, reference_no }, spending));
  audit(ctx, 'expense.created', 'expense', id, null, { ...fields, reference_no, lines: lines.length });
  if (input.requisition_id) markSpent(ctx, input.requisition_id, id);
  return id;
}

/** The drawer is left alone, and so is its cash in the ledger: what else was paid shows when the drawer is counted. */
function correctExpense(ctx: ServiceContext, stored: Expense, spending: Spending): number {
  const { id, reference_no, amount, category_id } = stored;
  const { fields, lines, paidFrom } = spending;
  updateRow(ctx, 'expenses', id, fields);
  replaceLines(ctx, 'expense_items', id, lines);
  const posting = postingOf(ctx, stored, spending);
  if (stored.shift_id) {
    const cash = paidFrom === '1000' ? fields.amount : 0;
    posting.lines = [...posting.lines, ...foundAtCount(drawerCash(ctx, id) - cash)];
  }
  if (!stands(ctx, id, posting)) {
    const corrected = standingEntry(ctx, id);
    takeBack(ctx, id, english('finance.memo.expense_reverse', { number: reference_no }));
    // Of two corrections that were made apart, the later one stands, as it does for the expense itself.
    asSameAct(ctx, [corrected?.uuid ?? null, 'correct'], () => postJournal(ctx, posting));
  }
  audit(ctx, 'expense.updated', 'expense', id, { amount, category_id }, { ...fields, lines: lines.length });
  return id;
}

function postingOf(
  ctx: ServiceContext,
  { id, reference_no }: Pick<Expense, 'id' | 'reference_no'>,
  { fields, category, lines, paidFrom }: Spending,
): JournalPosting {
  const parts = lines.length > 0 ? lines : [{ category_id: category.id, amount: fields.amount }];
  const debits = parts.map(({ category_id, amount }) => ({
    account: expenseAccount(ctx, requireCategory(ctx, category_id)),
    debit: amount,
  }));
  return {
    entry_date: fields.expense_date,
    memo: english('finance.memo.expense', { number: reference_no, category: category.name }),
    reference_type: 'expense',
    reference_id: id,
    lines: [...debits, { account: paidFrom, credit: fields.amount }],
  };
}

/** The entry that stands for an expense: each edit took back the one before. */
function standingEntry(ctx: ServiceContext, id: number) {
  return ctx.db
    .prepare<{ id: number; uuid: string; entry_date: string; is_own: 0 | 1 }>(
      `SELECT id, uuid, entry_date, ${madeHere('device_id')} AS is_own FROM journal_entries
       WHERE reference_type = 'expense' AND reference_id = ? ORDER BY id DESC LIMIT 1`,
    )
    .get(ctx.deviceId, id);
}

/** What the ledger has as paid out of the drawer for an expense. */
function drawerCash(ctx: ServiceContext, id: number): number {
  return ctx.db
    .prepare<{ cash: number }>(
      `SELECT TOTAL(l.credit - l.debit) AS cash FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
       WHERE e.reference_type IN ('expense', 'expense_reversal') AND e.reference_id = ? AND l.posted_as = '1000'`,
    )
    .get(id)!.cash;
}

/** Cash that did not leave the drawer after all, or left it besides (below 0): its count books it as over or short. */
function foundAtCount(cash: number): JournalPostingLine[] {
  const [over, short] = [Math.max(cash, 0), Math.max(-cash, 0)];
  return [
    { account: '1000', debit: short, credit: over },
    { account: '6100', debit: over, credit: short },
  ];
}

/** Whether the ledger has these figures for the expense already. */
function stands(ctx: ServiceContext, id: number, { entry_date, lines }: JournalPosting): boolean {
  const entry = standingEntry(ctx, id);
  if (!entry || entry.entry_date !== entry_date) return false;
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

/** Reverses the standing entry on its own date, so that the month in which the expense was wrong comes right. */
function takeBack(
  ctx: ServiceContext,
  id: number,
  memo: string,
  further: readonly JournalPostingLine[] = [],
): void {
  const entry = standingEntry(ctx, id);
  if (!entry) return;
  const { entry_date, uuid } = entry;
  const heading = { entry_date, memo, reference_type: 'expense_reversal', reference_id: id } as const;
  const reverses = { reference_type: 'expense', reference_id: id } as const;
  asSameAct(ctx, [uuid, 'reverse'], () => {
    reverseEntries(ctx, [entry.id], heading);
    postJournal(ctx, { ...heading, lines: further, reverses });
  });
}

/** A requisition that the expense spent stays spent. */
export function deleteExpense(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const expense = requireExpense(ctx, id);
    const { amount, reference_no, shift_id } = expense;
    updateRow(ctx, 'expenses', id, { deleted_at: now() });
    const counted =
      shift_id && !refillDrawer(ctx, shift_id, expense) ? foundAtCount(drawerCash(ctx, id)) : [];
    takeBack(ctx, id, english('finance.memo.expense_delete', { number: reference_no }), counted);
    audit(ctx, 'expense.deleted', 'expense', id, { amount, reference_no });
  });
}

/** An expense may have been corrected here while another computer, which knew the entry before, deleted it. */
export function takeBackDeletedExpenses(ctx: ServiceContext, ids: number[]): void {
  const stillPosted = ctx.db
    .prepare<{ id: number; reference_no: string }>(
      `SELECT x.id, x.reference_no FROM expenses x JOIN journal_entries e ON e.reference_id = x.id
         AND e.reference_type IN ('expense', 'expense_reversal') JOIN journal_lines l ON l.entry_id = e.id
       WHERE x.id IN (SELECT value FROM json_each(?)) AND x.deleted_at IS NOT NULL
         AND l.posted_as NOT IN ('1000', '1010', '6100')
       GROUP BY x.id HAVING SUM(l.debit - l.credit) <> 0`,
    )
    .all(JSON.stringify(ids));
  for (const { id, reference_no } of stillPosted) {
    const entry = standingEntry(ctx, id);
    if (entry?.is_own && !writtenInAct(ctx.db, 'journal_entries', [entry.uuid, 'reverse']))
      takeBack(ctx, id, english('finance.memo.expense_delete', { number: reference_no }));
  }
}

/**
 * Puts back what the expense took out, which is not its amount once it was corrected. The shift may be closed. Returns
 * whether the drawer is still to be counted with it.
 */
function refillDrawer(ctx: ServiceContext, shift_id: number, { id, reference_no }: Expense): boolean {
  const { taken, status } = ctx.db
    .prepare<{ taken: number; status: string | null }>(
      `SELECT TOTAL(m.amount) AS taken, MAX(s.status) AS status
       FROM cash_movements m JOIN cash_shifts s ON s.id = m.shift_id
       WHERE m.shift_id = ? AND m.kind = 'expense' AND m.reference_type = 'expense' AND m.reference_id = ?`,
    )
    .get(shift_id, id)!;
  if (taken === 0) return false;
  addCashMovement(ctx, {
    shift_id,
    kind: 'cash_in',
    amount: taken,
    reason: english('finance.memo.expense_reversed', { number: reference_no }),
    reference_type: 'expense',
    reference_id: id,
  });
  return status === 'open';
}
