/*
 * Keeps the list of bank accounts and ties each to an asset account of the ledger. Saving checks
 * the name and the ledger code first, then writes the row and its audit entry in one transaction.
 * The lookups throw instead of returning nothing, so callers can use their result directly.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { AccountType } from '../../../shared/ledger/accounts.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import type { BankAccount, LedgerChoice } from './records.ts';

/**
 * The left join keeps a bank account in the list even when its ledger code matches no account;
 * `ledger_name` is then null. The open WHERE lets callers add further conditions with AND.
 */
const SELECT = `SELECT b.*, a.name AS ledger_name FROM bank_accounts b LEFT JOIN accounts a ON a.code = b.ledger_code
  WHERE b.deleted_at IS NULL`;

export function listBankAccounts(ctx: ServiceContext, includeInactive = false): BankAccount[] {
  return ctx.db
    .prepare<BankAccount>(
      `${SELECT} ${includeInactive ? '' : 'AND b.is_active = 1'} ORDER BY b.name COLLATE NOCASE`,
    )
    .all();
}

/**
 * Finds inactive accounts too. A null id equals nothing in SQL, so it ends in the same error as an
 * unknown one.
 */
export function requireBank(ctx: ServiceContext, id: number | null): BankAccount {
  const bank = ctx.db.prepare<BankAccount>(`${SELECT} AND b.id = ?`).get(id);
  if (!bank) throw notFound(msg('errors.cheques.bank_missing'));
  return bank;
}

/** Only the last four digits of the account number are stored, and an edit without a number keeps them. */
export function saveBankAccount(
  ctx: ServiceContext,
  input: ChannelData<'cheques.saveBankAccount'>,
): BankAccount {
  requireUser(ctx);
  const { name } = input;
  if (name === '') throw invalid(msg('errors.cheques.bank_name_required'), { field: 'name' });
  // "12-3456 789" becomes "6789". Without any digits the result is empty, and the spread below
  // then leaves the column out.
  const account_last4 = input.account_number?.replace(/\D/g, '').slice(-4);
  const fields = {
    name,
    bank_name: input.bank_name || null,
    ledger_code: requireAccountCode(ctx, input.ledger_code || '1010', ['asset']),
    is_active: input.is_active !== false,
    ...(account_last4 && { account_last4 }),
  };

  return ctx.db.transaction(() => {
    let { id } = input;
    if (id) {
      // Read before the update, so that the audit entry holds the old values; an unknown id stops
      // here.
      const before = requireBank(ctx, id);
      updateRow(ctx, 'bank_accounts', id, fields);
      audit(
        ctx,
        'cheque.bank_updated',
        'bank_account',
        id,
        { name: before.name, ledger_code: before.ledger_code },
        fields,
      );
    } else {
      id = insertRow(ctx, 'bank_accounts', fields);
      audit(ctx, 'cheque.bank_added', 'bank_account', id, null, { name });
    }
    // Read back because `ledger_name` comes from the join, not from the input.
    return requireBank(ctx, id);
  });
}

/** The accounts that a bank account can be kept on or a cheque posted against. */
export function ledgerAccounts(ctx: ServiceContext): LedgerChoice[] {
  return ctx.db
    .prepare<LedgerChoice>(
      `SELECT code, name, type FROM accounts WHERE type <> 'equity' AND deleted_at IS NULL ORDER BY code`,
    )
    .all();
}

export function requireAccountCode(
  ctx: ServiceContext,
  code: string,
  types?: readonly AccountType[],
): string {
  const account = ctx.db
    .prepare<{ type: AccountType }>('SELECT type FROM accounts WHERE code = ? AND deleted_at IS NULL')
    .get(code);
  // Without `types`, any account that is not deleted will do.
  if (!account || (types && !types.includes(account.type)))
    throw invalid(msg('errors.cheques.bad_account', { code }));
  return code;
}
