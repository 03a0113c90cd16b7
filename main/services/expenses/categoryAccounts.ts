import type { ServiceContext } from '../../context.ts';
import { freeUuid, naturalUuid } from '../../db/identities.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';
import type { ExpenseCategory } from './records.ts';

/** From a category's uuid to its account code. The whole business shares it, since ids differ between tills. */
const OPTION = 'expenses.category_accounts';
const OPERATING_EXPENSES = '6000';
/** Depreciation's own code; the categories follow it. */
const BASE_CODE = 6200;
const LAST_CODE = 6999;

/** The code of the ledger account that a category posts to. The account joins the chart when it is first needed. */
export function expenseAccount(ctx: ServiceContext, category: ExpenseCategory): string {
  const codes = categoryCodes(ctx);
  const identity = identityOf(category);
  let code = codes.get(identity);
  if (!code) {
    code = freeCode(ctx, BASE_CODE + category.id, new Set(codes.values()));
    if (!code) return OPERATING_EXPENSES;
    setBusinessSetting(ctx, OPTION, Object.fromEntries(codes.set(identity, code)));
  }

  const account = findAccount(ctx, code);
  if (!account) {
    const uuid = freeUuid(ctx.db, 'accounts', naturalUuid('accounts', { code }));
    insertRow(ctx, 'accounts', { code, name: category.name, type: 'expense', is_system: 0, uuid });
  } else if (account.deleted_at) {
    updateRow(ctx, 'accounts', account.id, { deleted_at: null });
  }
  return code;
}

/** The account takes the category's new name, unless it was given another one in the chart of accounts. */
export function renameExpenseAccount(ctx: ServiceContext, before: ExpenseCategory, name: string): void {
  const code = categoryCodes(ctx).get(identityOf(before));
  const account = code && findAccount(ctx, code);
  if (account && account.name === before.name) updateRow(ctx, 'accounts', account.id, { name });
}

function categoryCodes(ctx: ServiceContext): Map<string, string> {
  return new Map(Object.entries(getSetting<Record<string, string> | null>(ctx.db, OPTION, {}) ?? {}));
}

const identityOf = ({ uuid, name }: ExpenseCategory) => uuid ?? name;

/** The category's own code, or the next one that neither a category nor another account has. */
function freeCode(ctx: ServiceContext, own: number, taken: ReadonlySet<string>): string | undefined {
  for (let number = own; number <= LAST_CODE; number++) {
    const code = String(number);
    if (!taken.has(code) && (number === own || !findAccount(ctx, code))) return code;
  }
  return undefined;
}

function findAccount(ctx: ServiceContext, code: string) {
  return ctx.db
    .prepare<Pick<Tables['accounts'], 'id' | 'name' | 'deleted_at'>>(
      'SELECT id, name, deleted_at FROM accounts WHERE code = ?',
    )
    .get(code);
}
