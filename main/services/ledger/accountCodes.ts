import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { identityUuid } from '../../db/identities.ts';
import { isOpenLink } from '../../db/openLinks.ts';
import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';
import { accountMapping } from './mapping.ts';

/**
 * What remembers an account by its code: two options, which map posting roles (in earlier versions) and older expense
 * categories to codes, the bank accounts, and cheques that are still to be posted.
 */
const CATEGORY_CODES = 'expenses.category_accounts';
const OPTIONS = ['accounts.mapping', CATEGORY_CODES];
const BANK_ACCOUNTS = 'SELECT id FROM bank_accounts WHERE ledger_code = ?';
const CHEQUES = 'SELECT id FROM cheques WHERE counter_account = ?';
const IN_USE = [
  `${BANK_ACCOUNTS} AND deleted_at IS NULL`,
  `${CHEQUES} AND status IN ('pending', 'deposited') AND deleted_at IS NULL`,
];

/** Whether something will post to the account with this code. */
export function isCodeInUse(ctx: ServiceContext, code: string): boolean {
  return (
    Object.values(accountMapping(ctx)).includes(code) ||
    Object.values(codesByCategory(ctx)).includes(code) ||
    IN_USE.some((uses) => ctx.db.prepare(uses).get(code) !== undefined) ||
    isCategoryAccount(ctx, code)
  );
}

type Category = Pick<Tables['expense_categories'], 'uuid' | 'name'>;

/** The account of an expense category is found by its uuid, which is the same on every computer. */
export const accountUuidOf = ({ uuid, name }: Category) => identityUuid('account', [uuid ?? name]);

function isCategoryAccount(ctx: ServiceContext, code: string): boolean {
  const account = ctx.db
    .prepare<{ uuid: string | null }>('SELECT uuid FROM accounts WHERE code = ?')
    .get(code);
  const categories = ctx.db
    .prepare<Category>('SELECT uuid, name FROM expense_categories WHERE deleted_at IS NULL')
    .all();
  return categories.some((category) => accountUuidOf(category) === account?.uuid);
}

/** The codes of categories whose accounts were made with a uuid of another kind, by the category's uuid. */
export const codesByCategory = (ctx: ServiceContext) => codesOf(ctx, CATEGORY_CODES);

/** The code of an account that is still on its way may have been that of another one here. */
const BANK_ACCOUNTS_HERE = `${BANK_ACCOUNTS} AND NOT ${isOpenLink('bank_accounts', 'ledger_code')}`;
const CHEQUES_HERE = `${CHEQUES} AND NOT ${isOpenLink('cheques', 'counter_account')}`;

/** Carries an account's new code to whatever remembers the old one. */
export function replaceCode(ctx: ServiceContext, before: string, after: string): void {
  for (const option of OPTIONS) {
    const codes = Object.entries(codesOf(ctx, option));
    if (!codes.some(([, code]) => code === before)) continue;
    const replaced = codes.map(([key, code]) => [key, code === before ? after : code]);
    setBusinessSetting(ctx, option, Object.fromEntries(replaced));
  }
  const idsOf = (uses: string) => ctx.db.prepare<{ id: number }>(uses).all(before);
  for (const { id } of idsOf(BANK_ACCOUNTS_HERE)) updateRow(ctx, 'bank_accounts', id, { ledger_code: after });
  for (const { id } of idsOf(CHEQUES_HERE)) updateRow(ctx, 'cheques', id, { counter_account: after });
}

/** The same for a code that came from another computer, which has told the others too. */
export function followArrivedCode(db: NodeSqliteDriver, before: string, after: string): void {
  db.prepare(`UPDATE bank_accounts SET ledger_code = ? WHERE id IN (${BANK_ACCOUNTS_HERE})`).run(
    after,
    before,
  );
  db.prepare(`UPDATE cheques SET counter_account = ? WHERE id IN (${CHEQUES_HERE})`).run(after, before);
}

function codesOf(ctx: ServiceContext, option: string): Record<string, unknown> {
  const stored = getSetting<unknown>(ctx.db, option, {});
  return typeof stored === 'object' ? { ...stored } : {};
}
