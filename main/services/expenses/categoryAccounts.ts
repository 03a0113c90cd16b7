import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { accountUuidOf, codesByCategory } from '../ledger/accountCodes.ts';
import type { ExpenseCategory } from './records.ts';

const OPERATING_EXPENSES = '6000';
/** Depreciation's own code; the categories follow it. */
const BASE_CODE = 6200;
const LAST_CODE = 6999;

type Account = Pick<Tables['accounts'], 'id' | 'code' | 'name' | 'deleted_at'>;

/** The code of the ledger account that a category posts to. The account joins the chart when it is first needed. */
export function expenseAccount(ctx: ServiceContext, category: ExpenseCategory): string {
  const account = accountOf(ctx, category);
  if (account?.deleted_at) updateRow(ctx, 'accounts', account.id, { deleted_at: null });
  if (account) return account.code;
  const code = freeCode(ctx, BASE_CODE + category.id);
  if (!code) return OPERATING_EXPENSES;
  const uuid = accountUuidOf(category);
  insertRow(ctx, 'accounts', { code, name: category.name, type: 'expense', is_system: 0, uuid });
  return code;
}

/** The account takes the category's new name, unless it was given another one in the chart of accounts. */
export function renameExpenseAccount(ctx: ServiceContext, before: ExpenseCategory, name: string): void {
  const account = accountOf(ctx, before);
  if (account && account.name === before.name) updateRow(ctx, 'accounts', account.id, { name });
}

/** Codes differ: two computers that work apart may give one code to two categories, and one of them loses it later. */
function accountOf(ctx: ServiceContext, category: ExpenseCategory): Account | undefined {
  const code = codesByCategory(ctx)[category.uuid ?? category.name];
  return ctx.db
    .prepare<Account>(
      'SELECT id, code, name, deleted_at FROM accounts WHERE uuid = ?1 OR code = ?2 ORDER BY uuid = ?1 DESC LIMIT 1',
    )
    .get(accountUuidOf(category), typeof code === 'string' ? code : null);
}

/** The category's own code, or the next one that neither a category nor another account has. */
function freeCode(ctx: ServiceContext, own: number): string | undefined {
  const taken = new Set(Object.values(codesByCategory(ctx)));
  const holder = ctx.db.prepare('SELECT 1 FROM accounts WHERE code = ?');
  for (let number = own; number <= LAST_CODE; number++) {
    const code = String(number);
    if (!taken.has(code) && !holder.get(code)) return code;
  }
  return undefined;
}
