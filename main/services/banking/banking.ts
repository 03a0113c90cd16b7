import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { accountByCode } from '../ledger/mapping.ts';
import { postJournal } from '../ledger/posting.ts';
import type { StatementLine, Unreconciled } from './records.ts';

/** Moves money between two ledger accounts, from cash to the bank unless others are named. No drawer is involved. */
export function bankCash(ctx: ServiceContext, input: ChannelData<'finance.bank'>): { entry_id: number } {
  requireUser(ctx);
  const amount = roundHalfUp(input.amount ?? 0);
  if (!(amount > 0)) throw invalid(msg('errors.finance.enter_how_much_went_bank'));
  const from = input.from || '1000';
  const to = input.to || '1010';
  if (from === to) throw invalid(msg('errors.finance.money_go_from_one_account_another'));
  const reference = input.reference || null;

  return ctx.db.transaction(() => {
    const entry_id = postJournal(ctx, {
      entry_date: input.date,
      memo: [english('finance.memo.banked'), reference].filter(Boolean).join(' · '),
      reference_type: 'banking',
      lines: [
        { account: to, debit: amount },
        { account: from, credit: amount },
      ],
    })!;
    audit(ctx, 'finance.banked', 'journal_entry', entry_id, null, { amount, reference });
    return { entry_id };
  });
}

export function unreconciled(ctx: ServiceContext, code?: string | null, upTo?: string | null): Unreconciled {
  const account = accountId(ctx, code || '1010');
  const lines = ctx.db
    .prepare<StatementLine>(
      `SELECT l.id, l.debit, l.credit, e.entry_no, e.entry_date, e.memo
       FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
       WHERE l.account_id = ? AND l.reconciled_at IS NULL AND e.entry_date <= ? ORDER BY e.entry_date, l.id`,
    )
    .all(account, upTo || '9999-12-31');
  return { opening: reconciledBalance(ctx, account), lines };
}

/** Marks the ticked lines for good, provided that they bring the account to exactly the statement's balance. */
export function reconcile(ctx: ServiceContext, input: ChannelData<'finance.reconcile'>) {
  const user = requireUser(ctx);
  const { statement_date } = input;
  const account_code = input.account_code || '1010';
  const statement_balance = roundHalfUp(input.statement_balance);

  return ctx.db.transaction(() => {
    const account = accountId(ctx, account_code);
    const ticked = tickedLines(ctx, account, new Set(input.line_ids));
    const cleared = ticked.reduce((sum, line) => sum + line.amount, reconciledBalance(ctx, account));
    if (cleared !== statement_balance) {
      const figures = { cleared: String(cleared), difference: String(statement_balance - cleared) };
      throw invalid(msg('errors.finance.ticked_lines_come_cleared_which', figures));
    }

    const lines = ticked.length;
    const id = insertRow(ctx, 'bank_reconciliations', {
      account_code,
      statement_date,
      statement_balance,
      lines,
      user_id: user.id,
    });
    ctx.db
      .prepare(
        'UPDATE journal_lines SET reconciled_at = ?, reconciliation_id = ? WHERE id IN (SELECT value FROM json_each(?))',
      )
      .run(now(), id, JSON.stringify(input.line_ids));
    // Lines sync inside their entry.
    for (const entryId of new Set(ticked.map((line) => line.entry_id)))
      updateRow(ctx, 'journal_entries', entryId, {});
    audit(ctx, 'finance.reconciled', 'bank_reconciliation', id, null, {
      account: account_code,
      statement_date,
      lines,
    });
    return { reconciliation_id: id, lines };
  });
}

function tickedLines(ctx: ServiceContext, account: number, ids: ReadonlySet<number>) {
  const lines = ctx.db
    .prepare<{ account_id: number; entry_id: number; amount: number; reconciled_at: string | null }>(
      `SELECT account_id, entry_id, debit - credit AS amount, reconciled_at FROM journal_lines
       WHERE id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify([...ids]));
  if (lines.length < ids.size || lines.some((line) => line.account_id !== account)) {
    throw invalid(msg('errors.finance.some_those_lines_not_account'));
  }
  if (lines.some((line) => line.reconciled_at))
    throw invalid(msg('errors.finance.some_those_lines_were_reconciled_already'));
  return lines;
}

/** By the account's own code: the account mapping plays no part in a reconciliation. */
function accountId(ctx: ServiceContext, code: string): number {
  const account = accountByCode(ctx, code);
  if (!account) throw notFound(msg('errors.missing.account'));
  return account.id;
}

function reconciledBalance(ctx: ServiceContext, account: number): number {
  return ctx.db
    .prepare<{ balance: number }>(
      'SELECT TOTAL(debit - credit) AS balance FROM journal_lines WHERE account_id = ? AND reconciled_at IS NOT NULL',
    )
    .get(account)!.balance;
}
