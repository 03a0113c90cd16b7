/*
 * Writes expenses with their items and journal, then requisitions, then cheques, in one SQL
 * script. Items, journal entries and journal lines are all derived from the `expenses` rows, so
 * those must be inserted first and the lines last. The script ends by moving the expense and
 * requisition counters past the numbers it used.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { accountId, numbers, setNextNumber, timestampOf, UUID } from './sql.ts';

const EXPENSES = 20_000;
const REQUISITIONS = 3000;
/**
 * Cheques 4801 to 5000 are the pending ones. Their counter account is only stored as text on the
 * row, and no journal entry is written for any of them.
 */
const CHEQUES = 5000;

/**
 * Expenses paid in cash, every tenth split in two; requisitions; and received cheques that posted nothing, of which
 * the newest 200 are pending and the others were voided.
 */
export default function addExpenseRows({ db, branchId }: Shop): void {
  // SQL text, not a date: it is pasted into the script and only works in a SELECT that has a
  // column `n`. The same holds for the two below.
  const spent = timestampOf('n', EXPENSES);
  const asked = timestampOf('n', REQUISITIONS);
  const written = timestampOf('n', CHEQUES);
  // Amounts are doubled so that a split leaves whole halves: expense 10 is 2 * (50 + 79190 % 9000)
  // = 14480, split into 7240 for category 11 and 7240 for category 12. The second half goes one
  // category up, so categories must exist up to 14. Crossing each entry with debit 1 and 0 gives
  // its two balanced lines, here 14480 to account 6000 and 14480 from 1000. The filter on
  // reference_type matters because other kinds of entry may carry the same reference_id.
  db.exec(`
    INSERT INTO expenses (id, reference_no, category_id, amount, expense_date, description, user_id, uuid, created_at,
      updated_at, sync_status, branch_id)
    ${numbers(EXPENSES)}
    SELECT n, printf('EXP-%06d', n), 1 + n % 13, 2 * (50 + n * 7919 % 9000), date(${spent}), 'Receipt ' || (n * 37 % 5000),
      1 + n % 2, ${UUID}, ${spent}, ${spent}, 'synced', ${branchId}
    FROM numbers;

    INSERT INTO expense_items (expense_id, category_id, unit_amount, amount, sort_order)
    SELECT id, category_id + value, amount / 2, amount / 2, value FROM (SELECT * FROM expenses WHERE id % 10 = 0)
    JOIN (SELECT 0 AS value UNION ALL SELECT 1);

    INSERT INTO journal_entries (entry_no, entry_date, memo, reference_type, reference_id, user_id, created_at, updated_at,
      uuid, branch_id)
    SELECT 'JE-expense-' || id, expense_date, reference_no, 'expense', id, user_id, created_at, created_at, ${UUID}, branch_id
    FROM expenses;

    INSERT INTO journal_lines (entry_id, account_id, debit, credit)
    SELECT j.id, iif(debit, ${accountId('6000')}, ${accountId('1000')}), debit * e.amount, (1 - debit) * e.amount
    FROM journal_entries j JOIN expenses e ON e.id = j.reference_id JOIN (SELECT 1 AS debit UNION ALL SELECT 0)
    WHERE j.reference_type = 'expense' ORDER BY j.id;

    INSERT INTO expense_requisitions (id, reference_no, status, title, amount, category_id, requested_by, uuid, created_at,
      updated_at, sync_status)
    ${numbers(REQUISITIONS)}
    SELECT n, printf('REQ-%06d', n), iif(n > ${REQUISITIONS - 20}, 'submitted', 'approved'), 'Request ' || n,
      100 + n * 7919 % 9000, 1 + n % 13, 1 + n % 2, ${UUID}, ${asked}, ${asked}, 'synced'
    FROM numbers;

    INSERT INTO expense_requisition_items (requisition_id, category_id, unit_amount, amount)
    SELECT id, category_id, amount, amount FROM expense_requisitions;

    INSERT INTO cheques (cheque_no, direction, party_name, purpose, counter_account, amount, cheque_date, due_date, status,
      recorded_by, uuid, created_at, updated_at, sync_status)
    ${numbers(CHEQUES)}
    SELECT printf('%06d', n), 'received', 'Payer ' || (n % 300), 'other', '4300', 1000 + n, date(${written}), date(${written}),
      iif(n > ${CHEQUES - 200}, 'pending', 'cancelled'), 1, ${UUID}, ${written}, ${written}, 'synced'
    FROM numbers;

    ${setNextNumber('expense', 'EXP', EXPENSES + 1)};
    ${setNextNumber('requisition', 'REQ', REQUISITIONS + 1)};
  `);
}
