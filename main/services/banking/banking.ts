import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { PageRequest } from '../../../shared/paging.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { pageOf } from '../../db/paginate.ts';
import { RESTORED_AT } from '../../db/restoredAt.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now, rowUuid } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, drawerForCash, shiftOpenedHere, TAKEN } from '../cash/drawer.ts';
import { cashMovedBefore } from '../cash/enteredCash.ts';
import { endOf, takeBackLeftToCount } from '../cash/leftToCount.ts';
import { accountByCode, accountMapping, mappedCode } from '../ledger/mapping.ts';
import { postJournal, postManualJournal } from '../ledger/posting.ts';
import type { StatementLine, Unreconciled } from './records.ts';

/**
 * Moves money between two ledger accounts, from cash to the bank unless others are named. No drawer is involved, unless people name the
 * one that it leaves now, or that was counted without it. What was taken out by hand has left its drawer.
 */
export function bankCash(ctx: ServiceContext, input: ChannelData<'finance.bank'>): { entry_id: number } {
  requireUser(ctx);
  const amount = roundHalfUp(input.amount ?? 0);
  if (!(amount > 0)) throw invalid(msg('errors.finance.enter_how_much_went_bank'));
  const from = input.from || '1000';
  const to = input.to || '1010';
  if (from === to) throw invalid(msg('errors.finance.money_go_from_one_account_another'));
  const reference = input.reference || null;

  return ctx.db.transaction(() => {
    const cash = { amount, branch_id: ctx.branchId, to_bank: true };
    const before = from === '1000' ? cashMovedBefore(ctx, cash, input) : null;
    const open =
      from === '1000' && typeof input.drawer === 'number' ? drawerForCash(ctx, input.drawer) : null;
    const shift_id = before?.by_hand ? null : (before?.shift_id ?? open?.id);
    const entry_id = postJournal(ctx, {
      entry_date: input.date,
      memo: [english('finance.memo.banked'), reference].filter(Boolean).join(' · '),
      reference_type: 'banking',
      lines: [
        { account: to, debit: amount },
        { account: from, credit: amount },
      ],
    })!;
    if (shift_id) {
      const reason = english('finance.memo.banked');
      addCashMovement(ctx, { ...ofBanking(entry_id), shift_id, amount, reason });
    }
    audit(ctx, 'finance.banked', 'journal_entry', entry_id, null, { amount, reference });
    return { entry_id };
  });
}

const ofBanking = (reference_id: number) =>
  ({ kind: 'cash_out', reference_type: 'banking', reference_id }) as const;

/**
 * How the uuid of an entry begins that takes back a banking, followed by that one's. So the computer whose drawer had paid it finds it,
 * whichever one it was entered on.
 */
const TAKES_BACK = 'back-';

/**
 * SQL for whether a journal entry takes back a banking whose drawer has yet to follow. The drawers of a restored backup go on as they
 * were left, and it gets older entries once more.
 */
export const TAKES_BANKING_BACK = `(journal_entries.uuid GLOB '${TAKES_BACK}*'
  AND created_at > IFNULL((SELECT value FROM sync_state WHERE key = '${RESTORED_AT}'), ''))`;

/** Posts what somebody enters in the journal. A drawer that had paid a banking is short again of what that takes back. */
export function postEntered(
  ctx: ServiceContext,
  { takes_back, ...entry }: ChannelData<'accounting.postManual'>,
): number {
  return ctx.db.transaction(() => {
    const taken = takes_back ? findRow(ctx, 'journal_entries', takes_back) : null;
    if (taken?.reference_type !== 'banking') return postManualJournal(ctx, entry);
    const uuid = `${TAKES_BACK}${taken.uuid}:${endOf(rowUuid())}`;
    const id = postManualJournal(ctx, { ...entry, uuid });
    const back = entry.lines.reduce((sum, { debit = 0 }) => sum + debit, 0);
    takeBackLeftToCount(ctx, ofBanking(taken.id), back);
    putBankedBack(ctx, [id]);
    return id;
  });
}

/**
 * Puts back into the drawers of this computer what these entries take back of their bankings. An entry arrives again once its lines are
 * reconciled, so all that take back the same banking are read together.
 */
export function putBankedBack(ctx: ServiceContext, entryIds: readonly number[]): void {
  const drawers = ctx.db
    .prepare<{ id: number; shift_id: number; reason: string; paid: number; left: number; back: number }>(
      `SELECT b.id, m.shift_id, e.memo AS reason, ${TAKEN} AS left, SUM(m.amount) FILTER (WHERE m.kind = 'cash_out') AS paid,
         (SELECT SUM(l.debit) FROM journal_entries t JOIN journal_lines l ON l.entry_id = t.id
          WHERE t.uuid > '${TAKES_BACK}' || b.uuid || ':' AND t.uuid < '${TAKES_BACK}' || b.uuid || ';') AS back
       FROM journal_entries e
       JOIN journal_entries b ON b.uuid = substr(e.uuid, ${TAKES_BACK.length + 1}, instr(e.uuid, ':') - ${TAKES_BACK.length + 1})
       JOIN cash_movements m ON m.reference_type = 'banking' AND m.reference_id = b.id
       WHERE e.id IN (SELECT value FROM json_each(?)) GROUP BY b.id, m.shift_id`,
    )
    .all(JSON.stringify(entryIds));
  for (const { id, shift_id, reason, paid, left, back } of drawers) {
    const amount = left - Math.max(paid - back, 0);
    if (amount > 0 && shiftOpenedHere(ctx, shift_id))
      addCashMovement(ctx, { ...ofBanking(id), kind: 'cash_in', shift_id, amount, reason });
  }
}

/** What the account's next reconciliation can tick: all of it, or a page of it with the sums over all. */
export function unreconciled(
  ctx: ServiceContext,
  code?: string | null,
  upTo?: string | null,
  part?: PageRequest,
): Unreconciled {
  const account = accountId(ctx, code || bankCode(ctx));
  const opening = reconciledBalance(ctx, account);
  const params = [account, upTo || END_OF_TIME] as const;
  const select = `SELECT l.id, l.debit, l.credit, e.entry_no, e.entry_date, e.memo ${OPEN_LINES}
    ORDER BY e.entry_date, l.id`;
  if (!part) return { opening, lines: ctx.db.prepare<StatementLine>(select).all(...params) };

  const { page, pageSize } = pageOf(part);
  const lines = ctx.db
    .prepare<StatementLine>(`${select} LIMIT ? OFFSET ?`)
    .all(...params, pageSize, (page - 1) * pageSize);
  const all = ctx.db
    .prepare<{ lines: number; amount: number; newest: number | null }>(
      `SELECT COUNT(*) AS lines, TOTAL(l.debit - l.credit) AS amount, MAX(l.id) AS newest ${OPEN_LINES}`,
    )
    .get(...params)!;
  return { opening, lines, all };
}

const END_OF_TIME = '9999-12-31';
const OPEN_LINES = `FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
  WHERE l.account_id = ? AND l.reconciled_at IS NULL AND e.entry_date <= ?`;

type Ticked = { ids: number[]; amount: number };
type AllBut = NonNullable<ChannelData<'finance.reconcile'>['all_but']>;

/** Every open line up to a date, but for what was unticked and for what came after the newest line that was seen. */
export function linesUpTo(
  ctx: ServiceContext,
  account: number,
  date: string,
  { newest_line, unticked }: AllBut,
): Ticked {
  const lines = ctx.db
    .prepare<{ id: number; amount: number }>(
      `SELECT l.id, l.debit - l.credit AS amount ${OPEN_LINES} AND l.id <= ?
         AND l.id NOT IN (SELECT value FROM json_each(?)) ORDER BY l.id`,
    )
    .all(account, date, newest_line, JSON.stringify(unticked));
  return { ids: lines.map(({ id }) => id), amount: lines.reduce((sum, line) => sum + line.amount, 0) };
}

/** So many lines are marked before the tills are served again. */
const SLICE = 50;

/**
 * Marks the ticked lines for good, provided that they bring the account to exactly the statement's balance. If the
 * program ends between two slices, what is marked counts as cleared, and the rest can be ticked again.
 */
export async function reconcile(ctx: ServiceContext, input: ChannelData<'finance.reconcile'>) {
  const user = requireUser(ctx);
  const { statement_date, all_but } = input;
  const account_code = input.account_code || bankCode(ctx);
  const statement_balance = roundHalfUp(input.statement_balance);
  const account = accountId(ctx, account_code);
  const { ids, amount } = all_but
    ? await longRead(ctx, 'finance.linesUpTo', account, statement_date, all_but)
    : tickedLines(ctx, account, new Set(input.line_ids));
  const cleared = amount + reconciledBalance(ctx, account);
  if (cleared !== statement_balance) {
    const figures = { cleared: String(cleared), difference: String(statement_balance - cleared) };
    throw invalid(msg('errors.finance.ticked_lines_come_cleared_which', figures));
  }

  let reconciliation_id = 0;
  for (let done = 0; done === 0 || done < ids.length; done += SLICE) {
    if (done > 0) await yieldToTill(ctx);
    const slice = ids.slice(done, done + SLICE);
    const lines = done + slice.length;
    ctx.db.transaction(() => {
      if (done > 0) updateRow(ctx, 'bank_reconciliations', reconciliation_id, { lines });
      else {
        const head = { account_code, statement_date, statement_balance, lines, user_id: user.id };
        reconciliation_id = insertRow(ctx, 'bank_reconciliations', head);
      }
      markReconciled(ctx, reconciliation_id, slice);
      if (lines < ids.length) return;
      const figures = { account: account_code, statement_date, lines };
      audit(ctx, 'finance.reconciled', 'bank_reconciliation', reconciliation_id, null, figures);
    });
  }
  return { reconciliation_id, lines: ids.length };
}

function markReconciled(ctx: ServiceContext, reconciliation: number, ids: readonly number[]): void {
  const marked = ctx.db
    .prepare<{ entry_id: number }>(
      `UPDATE journal_lines SET reconciled_at = ?, reconciliation_id = ?
       WHERE id IN (SELECT value FROM json_each(?)) AND reconciled_at IS NULL RETURNING entry_id`,
    )
    .all(now(), reconciliation, JSON.stringify(ids));
  // Lines sync inside their entry.
  for (const entryId of new Set(marked.map((line) => line.entry_id)))
    updateRow(ctx, 'journal_entries', entryId, {});
}

function tickedLines(ctx: ServiceContext, account: number, ids: ReadonlySet<number>): Ticked {
  const lines = ctx.db
    .prepare<{ account_id: number; amount: number; reconciled_at: string | null }>(
      `SELECT account_id, debit - credit AS amount, reconciled_at FROM journal_lines
       WHERE id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify([...ids]));
  if (lines.length < ids.size || lines.some((line) => line.account_id !== account)) {
    throw invalid(msg('errors.finance.some_those_lines_not_account'));
  }
  if (lines.some((line) => line.reconciled_at))
    throw invalid(msg('errors.finance.some_those_lines_were_reconciled_already'));
  return { ids: [...ids], amount: lines.reduce((sum, line) => sum + line.amount, 0) };
}

/** Where "card and bank" is posted to by now: nothing else has lines to reconcile. */
const bankCode = (ctx: ServiceContext) => mappedCode(accountMapping(ctx), '1010');

/** An account that is named is meant by its own code. */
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
