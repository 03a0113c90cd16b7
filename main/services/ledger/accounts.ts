import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { freeUuid, identityUuid } from '../../db/identities.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { isCodeInUse, replaceCode } from './accountCodes.ts';
import type { AccountWithBalance, ChartAccount } from './records.ts';
import { accountTotals, balanceByNature, type LedgerReader } from './totals.ts';

type AccountFields = Pick<ChartAccount, 'code' | 'name' | 'type' | 'parent_id'>;

export function listAccounts(ctx: LedgerReader): AccountWithBalance[] {
  return accountTotals(ctx)
    .filter(({ account }) => !account.deleted_at)
    .map((total) => ({ ...total.account, balance: balanceByNature(total.account.type, total) }));
}

/** For choices: balances are sums over the whole journal. */
export function listAccountNames(ctx: LedgerReader): AccountWithBalance[] {
  return ctx.db
    .prepare<ChartAccount>('SELECT * FROM accounts WHERE deleted_at IS NULL ORDER BY code')
    .all()
    .map((account) => ({ ...account, balance: null }));
}

/** Finds an account that sync marked as deleted too: it keeps its code and its lines. */
export function requireAccount(
  ctx: LedgerReader,
  id: number,
  missing = msg('errors.missing.account'),
): ChartAccount {
  const account = ctx.db.prepare<ChartAccount>('SELECT * FROM accounts WHERE id = ?').get(id);
  if (!account) throw notFound(missing);
  return account;
}

/** The accounts at every level below this one. Two devices can make a loop of parents, hence the bound. */
export function descendantIds(ctx: LedgerReader, id: number): number[] {
  return ctx.db
    .prepare<{ id: number }>(
      `WITH RECURSIVE below (id, depth) AS (
         SELECT ?, 0 UNION SELECT a.id, depth + 1 FROM accounts a JOIN below ON a.parent_id = below.id WHERE depth < 64
       ) SELECT DISTINCT id FROM below WHERE id <> ?`,
    )
    .all(id, id)
    .map((row) => row.id);
}

export function saveAccount(ctx: ServiceContext, input: ChannelData<'accounting.saveAccount'>): number {
  requireUser(ctx);
  const { id, type } = input;
  const account = {
    code: input.code.trim(),
    name: input.name.trim(),
    type,
    parent_id: input.parent_id ?? null,
  };
  if (account.code === '') throw invalid(msg('errors.accounting.account_needs_code'));
  if (account.name === '') throw invalid(msg('errors.accounting.account_needs_name'));
  return ctx.db.transaction(() => {
    assertValidParent(ctx, account, id);
    return id ? updateAccount(ctx, id, account) : createAccount(ctx, account);
  });
}

function assertValidParent(
  ctx: ServiceContext,
  { type, parent_id }: AccountFields,
  id?: number | null,
): void {
  if (parent_id === null) return;
  const parent = requireAccount(ctx, parent_id, msg('errors.missing.parent_account'));
  if (parent.type !== type) {
    const params = { parent_name: parent.name, parent_type: parent.type };
    throw invalid(msg('errors.accounting.parent_name_holds_parent_type_accounts', params));
  }
  if (id && (parent_id === id || descendantIds(ctx, id).includes(parent_id))) {
    throw invalid(msg('errors.accounting.account_cannot_sit_under_itself_under'));
  }
}

const holderOf = ({ db }: ServiceContext, code: string) =>
  db.prepare<ChartAccount>('SELECT * FROM accounts WHERE code = ?').get(code);

/**
 * Two computers that work apart may give one code to two accounts. Only where they mean the same by it is it one account:
 * otherwise each keeps its entries, and the later one gets a code of its own.
 */
const accountIdentity = ({ code, name, type }: AccountFields) =>
  identityUuid('account', [code, type, name.toLowerCase()]);

function createAccount(ctx: ServiceContext, account: AccountFields): number {
  const uuid = accountIdentity(account);
  const holder = holderOf(ctx, account.code);
  // Deleted and added again, it is still the account that another computer may be posting to.
  if (holder?.deleted_at && accountIdentity(holder) === uuid) return updateAccount(ctx, holder.id, account);
  takeCode(ctx, account.code, holder);
  const id = insertRow(ctx, 'accounts', {
    ...account,
    uuid: freeUuid(ctx.db, 'accounts', uuid),
    is_system: 0,
  });
  audit(ctx, 'accounting.account_created', 'account', id, null, account);
  return id;
}

/** A deleted account gives its code up, and keeps its entries. */
function takeCode(ctx: ServiceContext, code: string, holder: ChartAccount | undefined): void {
  if (!holder) return;
  if (!holder.deleted_at) throw invalid(msg('errors.accounting.account_code_already_exists', { code }));
  updateRow(ctx, 'accounts', holder.id, { code: `${code}-${holder.uuid!.slice(-4).toUpperCase()}` });
}

function updateAccount(ctx: ServiceContext, id: number, account: AccountFields): number {
  if (ctx.db.prepare('SELECT 1 FROM accounts WHERE parent_id = ? AND type <> ?').get(id, account.type)) {
    throw invalid(msg('errors.accounting.sub_accounts_different_type_so_account'));
  }
  const before = requireAccount(ctx, id);
  if (before.is_system && (before.code !== account.code || before.type !== account.type)) {
    throw invalid(
      msg('errors.accounting.before_name_used_application_itself_so', { before_name: before.name }),
    );
  }
  const holder = holderOf(ctx, account.code);
  if (holder?.id !== id) takeCode(ctx, account.code, holder);
  updateRow(ctx, 'accounts', id, { ...account, deleted_at: null });
  if (before.code !== account.code) replaceCode(ctx, before.code, account.code);
  audit(ctx, 'accounting.account_updated', 'account', id, before, account);
  return id;
}

export function deleteAccount(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const account = requireAccount(ctx, id);
    assertUnused(ctx, account);
    // Its record stays: another computer may post to it before it hears of this.
    updateRow(ctx, 'accounts', id, { parent_id: null, deleted_at: now() });
    audit(ctx, 'accounting.account_deleted', 'account', id, account);
  });
}

/** A deleted account comes back where somebody posted to it, or chose it to be posted to, before they heard of that. */
export function bringBackUsedAccounts(ctx: ServiceContext, ids: readonly number[]): void {
  for (const id of ids) {
    const account = requireAccount(ctx, id);
    const isUsed = () =>
      ctx.db.prepare('SELECT 1 FROM journal_lines WHERE account_id = ?').get(id) ||
      isCodeInUse(ctx, account.code);
    if (!account.deleted_at || !isUsed()) continue;
    updateRow(ctx, 'accounts', id, { deleted_at: null });
    audit(ctx, 'accounting.account_updated', 'account', id, account, { ...account, deleted_at: null });
  }
}

function assertUnused(ctx: ServiceContext, { id, code, name: account_name, is_system }: ChartAccount): void {
  if (is_system)
    throw invalid(msg('errors.accounting.account_name_used_application_itself', { account_name }));
  const { children, used } = ctx.db
    .prepare<{ children: number; used: number }>(
      `SELECT (SELECT COUNT(*) FROM accounts WHERE parent_id = ?) AS children,
              (SELECT COUNT(*) FROM journal_lines WHERE account_id = ?) AS used`,
    )
    .get(id, id)!;
  if (children > 0) {
    const params = { account_name, children: String(children) };
    throw invalid(msg('errors.accounting.account_name_children_sub_accounts_under', params));
  }
  if (used > 0) {
    const params = { account_name, used: String(used) };
    throw invalid(msg('errors.accounting.account_name_used_entries_posted_so', params));
  }
  if (isCodeInUse(ctx, code)) {
    throw invalid(msg('errors.accounting.account_name_where_something_being_posted', { account_name }));
  }
}
