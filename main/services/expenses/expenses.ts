/*
 * Checks, records, corrects and deletes expenses, and keeps their rows, the cash drawer, the
 * ledger and the audit in step. A save first turns the input into checked fields, priced lines and
 * whether it is paid in cash; recording and correcting both work from that result. Saving and
 * deleting each run in one transaction, so a failure at a late step also undoes the earlier ones.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, replaceLines, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, correctTaken, drawerForCash, followsCorrections } from '../cash/drawer.ts';
import { cashMovedBefore } from '../cash/enteredCash.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { takeableMethodKind } from '../settings/money.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { requireCategory } from './categories.ts';
import { priceLines, writeLines } from './lines.ts';
import { carryDrawerCash, correctPosting, postExpense, takeBackPosting } from './postings.ts';
import type { Expense, ExpenseCategory, PricedLine } from './records.ts';
import { spendRequisition } from './requisitionStatus.ts';
import { getRequisition } from './requisitions.ts';

export type ExpenseInput = ChannelData<'expenses.save'>;

/** An expense that passed its checks. */
type Spending = {
  fields: Pick<
    Expense,
    | 'category_id'
    | 'amount'
    | 'expense_date'
    | 'description'
    | 'payment_method_id'
    | 'attachment_path'
    | 'branch_id'
  >;
  category: ExpenseCategory;
  lines: PricedLine[];
  /**
   * Also true when no payment method was given.
   */
  isCash: boolean;
};

/** Records or corrects an expense, posts it, and returns its id. Joins the caller's transaction. */
export function saveExpense(ctx: ServiceContext, input: ExpenseInput): number {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const stored = input.id ? requireExpense(ctx, input.id) : undefined;
    // A correction that names a requisition needs it to exist, but does not spend it: the stored
    // expense decides which path is taken below.
    const asked = input.requisition_id ? getRequisition(ctx, input.requisition_id) : undefined;
    const spending = checkExpense(ctx, input, stored ?? asked);
    // Wrapped in a function so that spendRequisition can have the expense written as part of its
    // own work.
    const record = () => recordExpense(ctx, input, spending);
    const id = stored
      ? correctExpense(ctx, input, stored, spending)
      : input.requisition_id
        ? spendRequisition(ctx, input.requisition_id, spending.fields.amount, record)
        : record();
    saveValuesForId(ctx, 'expenses', id, input.custom_fields, { creating: !stored });
    return id;
  });
}

function requireExpense(ctx: ServiceContext, id: number): Expense {
  return requireRow(ctx, 'expenses', id, msg('errors.missing.expense'));
}

function checkExpense(
  ctx: ServiceContext,
  input: ExpenseInput,
  before: Partial<Pick<Expense, 'payment_method_id' | 'branch_id'>> = {},
): Spending {
  // What is left out becomes null, so a correction replaces the old value instead of keeping it.
  // An edit without a method turns a card payment into cash.
  const { expense_date, payment_method_id = null, attachment_path = null } = input;
  const amount = roundHalfUp(input.amount);
  // Tested after rounding, so 0.4 is refused as 0. The negated form refuses NaN as well.
  if (!(amount > 0)) throw invalid(msg('errors.cash.amount_must_greater_than_zero'), { field: 'amount' });
  if (!expense_date) throw invalid(msg('errors.expenses.date_required'), { field: 'expense_date' });
  const category = requireCategory(ctx, input.category_id);
  const { lines, total } = priceLines(ctx, input.items ?? []);
  // An expense needs no lines. If it has some, their rounded total must equal the amount: 167 and
  // 100 fit 267 but not 266.
  if (lines.length > 0 && total !== amount) {
    const sums = { lineTotal: String(total), amount: String(amount) };
    throw invalid(msg('errors.expenses.lines_add_up_linetotal_which_not', sums));
  }
  // A shop that takes only cash at the till still pays from its bank.
  const rules = { allowInactive: true, previousId: before.payment_method_id ?? null };
  const kind = payment_method_id ? takeableMethodKind(ctx, payment_method_id, rules) : 'cash';
  const description = input.description || null;
  assertLink(ctx, 'branches', input.branch_id, before.branch_id, msg('errors.missing.branch'));
  return {
    fields: {
      category_id: category.id,
      amount,
      expense_date,
      description,
      payment_method_id,
      attachment_path,
      branch_id: input.branch_id ?? before.branch_id ?? ctx.branchId,
    },
    category,
    lines,
    isCash: kind === 'cash',
  };
}

/**
 * The order matters. The lines and the drawer need the id of the new row, and the posting is given
 * nothing but that id, so the row and its lines must be in place before it.
 */
function recordExpense(ctx: ServiceContext, input: ExpenseInput, spending: Spending): number {
  const { fields, lines } = spending;
  const shift_id = shiftOfDrawer(ctx, input, spending);
  const reference_no = nextDocumentNumber(ctx, 'expense');
  const id = insertRow(ctx, 'expenses', {
    ...fields,
    reference_no,
    user_id: ctx.user?.id,
    shift_id,
  });
  writeLines(ctx, 'expense_items', id, lines);
  if (shift_id) takeFromDrawer(ctx, shift_id, id, spending);
  noteByHand(ctx, id, input, spending);
  postExpense(ctx, id);
  // The cost is dated like the expense, the cash like the drawer that paid. An expense of 10 March
  // that is paid from today's drawer leaves the cash of 10 March as it was and lowers today's.
  carryDrawerCash(ctx, requireExpense(ctx, id));
  audit(ctx, 'expense.created', 'expense', id, null, { ...fields, reference_no, lines: lines.length });
  return id;
}

/** The shift whose drawer pays it: one that was counted without it, or else an open one. What was taken by hand has left one. */
function shiftOfDrawer(
  ctx: ServiceContext,
  input: ExpenseInput,
  { fields, isCash }: Spending,
): number | null {
  if (!isCash) return null;
  const before = cashMovedBefore(ctx, fields, input);
  // Cash that was taken by hand is already out of a drawer; returning its shift would take the
  // amount out a second time.
  if (before) return before.by_hand ? null : before.shift_id;
  if (!input.from_drawer) return null;
  const shift = drawerForCash(ctx, input.drawer, { needed: true });
  if (!shift) throw invalid(msg('errors.expenses.open_shift_pay_expense_from_cash'));
  return shift.id;
}

/** The cash that somebody had taken out by hand for it is offered again once the expense is deleted. */
function noteByHand(
  ctx: ServiceContext,
  expense_id: number,
  { moved_by_hand }: ExpenseInput,
  { isCash }: Spending,
) {
  if (isCash && moved_by_hand) updateRow(ctx, 'cash_movements', moved_by_hand, { expense_id }, false);
}

function offerByHandAgain({ db }: ServiceContext, id: number): void {
  // Changes nothing when no movement is tied to the expense.
  db.prepare('UPDATE cash_movements SET entered_at = NULL, expense_id = NULL WHERE expense_id = ?').run(id);
}

function takeFromDrawer(
  ctx: ServiceContext,
  shift_id: number,
  id: number,
  { fields, category }: Spending,
): void {
  // Without a description the reason shows the reference number, which is not among the checked
  // fields and is read from the stored row.
  addCashMovement(ctx, {
    shift_id,
    kind: 'expense',
    amount: fields.amount,
    reason: `${category.name}: ${fields.description ?? requireExpense(ctx, id).reference_no}`,
    reference_type: 'expense',
    reference_id: id,
  });
}

function correctExpense(
  ctx: ServiceContext,
  input: ExpenseInput,
  stored: Expense,
  spending: Spending,
): number {
  const { fields, lines, isCash } = spending;
  const { id, amount, category_id } = stored;
  // One that was entered as paid by the bank, or out of the safe, may have come out of a drawer.
  const shift_id = stored.shift_id === null ? shiftOfDrawer(ctx, input, spending) : null;
  const figures = ['amount', 'expense_date', 'payment_method_id'] as const;
  const isMoved = shift_id !== null || figures.some((figure) => fields[figure] !== stored[figure]);
  // Taken back while the stored figures are still at hand, and made again at the end from the
  // corrected row.
  if (isMoved) carryDrawerCash(ctx, stored, true);
  // The shift is written only if one was found just now. Spreading null adds nothing, so a shift
  // that the expense already has is not erased.
  updateRow(ctx, 'expenses', id, { ...fields, ...(shift_id && { shift_id }) });
  replaceLines(ctx, 'expense_items', id, () => writeLines(ctx, 'expense_items', id, lines));
  if (shift_id) takeFromDrawer(ctx, shift_id, id, spending);
  // Cash taken by hand is released when a drawer or another method turns out to have paid.
  // Otherwise it is tied to the expense, unless a shift had paid it from the start.
  if (shift_id || !isCash) offerByHandAgain(ctx, id);
  else if (stored.shift_id === null) noteByHand(ctx, id, input, spending);
  // A shift found just now has already given the new amount and must not be corrected on top of
  // that. If the expense is no longer cash, the target is 0, which puts all of it back.
  const isCounted = !shift_id && !correctDrawer(ctx, stored, isCash ? fields.amount : 0);
  correctPosting(ctx, id, { isCounted });
  if (isMoved) carryDrawerCash(ctx, requireExpense(ctx, id));
  audit(ctx, 'expense.updated', 'expense', id, { amount, category_id }, { ...fields, lines: lines.length });
  return id;
}

/** Returns whether the drawer that paid has what is right. */
function correctDrawer(ctx: ServiceContext, expense: Expense, amount: number): boolean {
  // The amount is the total that the drawer should have given, not the difference: correcting 100
  // to 150 leaves 850 of a float of 1000.
  const { id, shift_id, reference_no } = expense;
  if (shift_id === null) return false;
  const memo = amount > 0 ? 'finance.memo.expense_corrected' : 'finance.memo.expense_reversed';
  return correctTaken(ctx, {
    shift_id,
    kind: 'expense',
    amount,
    reason: english(memo, { number: reference_no }),
    reference_type: 'expense',
    reference_id: id,
  });
}

/** A requisition that the expense spent stays spent. */
export function deleteExpense(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const expense = requireExpense(ctx, id);
    const { amount, reference_no, shift_id } = expense;
    // The row stays and is only marked. The list leaves it out, and a second deletion is refused
    // as not found.
    updateRow(ctx, 'expenses', id, { deleted_at: now() });
    offerByHandAgain(ctx, id);
    if (followsCorrections(ctx, shift_id)) carryDrawerCash(ctx, expense, true);
    // correctDrawer also returns false for an expense without a shift, so the second condition
    // tells that apart from a drawer that was not corrected.
    const isCounted = !correctDrawer(ctx, expense, 0) && shift_id !== null;
    takeBackPosting(ctx, id, { isCounted });
    audit(ctx, 'expense.deleted', 'expense', id, { amount, reference_no });
  });
}
