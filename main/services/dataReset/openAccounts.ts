import { REMITTANCE_KINDS } from '../../../shared/hr/payroll/terms.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { STANDING } from '../../db/heldSales.ts';
import { STOCK_TO_OPEN } from '../../db/migrations/0139-earlierStockInLedger.ts';
import { asSameAct, isDoneElsewhere, writtenInAct } from '../../db/sameAct.ts';
import { OWED_BY_STAFF } from '../hr/pay/overpaid.ts';
import { LIABILITIES, repaidTo } from '../hr/pay/remittances.ts';
import { INVENTORY_AT_COST, postStockValue } from '../inventory/stockValue.ts';
import { accountMapping, roleOfLine } from '../ledger/mapping.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import type { ResetPlan } from './records.ts';

/** Without one of their rows Inventory no longer is the stock at cost. */
const VALUES_STOCK: ReadonlySet<string> = new Set([
  'journal_entries',
  'inventory_levels',
  'consignments',
  'production_batches',
  'atelier_orders',
]);

/** Money taken before anything was handed over, as the documents know it. */
export const DEPOSITS = {
  laundry: `SELECT TOTAL(deposit) FROM laundry_tickets WHERE status NOT IN ('collected', 'delivered', 'cancelled')`,
  repair: `SELECT TOTAL(deposit) FROM repair_jobs WHERE status NOT IN ('collected', 'cancelled')`,
  atelier: `SELECT TOTAL(paid) FROM atelier_orders WHERE status = 'open'`,
  preorders: `SELECT TOTAL(paid) FROM preorders WHERE status IN ('waiting', 'ready')`,
  laybys: `SELECT TOTAL(amount) FROM layby_payments WHERE ${STANDING}`,
};

/** What the other records say that the business has or, below 0, owes, by the role of its account. */
const BALANCES = {
  '1100': 'SELECT TOTAL(account_balance) FROM customers',
  '1300': OWED_BY_STAFF,
  '1500': `SELECT TOTAL(cost) FROM fixed_assets WHERE status = 'active'`,
  '1510': `SELECT -TOTAL(d.amount) FROM asset_depreciation d JOIN fixed_assets a ON a.id = d.asset_id WHERE a.status = 'active'`,
  '2000': 'SELECT -TOTAL(balance) FROM suppliers',
  '2200': `SELECT -(${Object.values(DEPOSITS)
    .map((sql) => `(${sql})`)
    .join(' + ')})`,
  '2350': 'SELECT -TOTAL(balance) FROM gift_cards',
  ...Object.fromEntries(
    REMITTANCE_KINDS.map((kind) => [
      LIABILITIES[kind].account,
      `SELECT TOTAL((SELECT TOTAL(amount) FROM payroll_remittances
         WHERE run_id = r.id AND kind = '${kind}' AND deleted_at IS NULL) - ${LIABILITIES[kind].total}) + ${repaidTo(kind)}
       FROM payroll_runs r WHERE status = 'posted' AND deleted_at IS NULL`,
    ]),
  ),
};

/** Debits, or credits below 0, by the role of their account. */
type Amounts = Record<string, number>;

/**
 * What a reset has posted: the value of the stock, by role what the records say, and by the account's own code what
 * somebody had moved by hand.
 */
export type OpenedAccounts = { stock_value: number; balances: Amounts; moved: Amounts };

/**
 * Runs a reset and makes the accounts follow what it has left: debts whose customer is gone, deposits on work that is
 * gone, or everything, where the accounts were cleared. Only the computer that makes the reset posts this, and the
 * others get it.
 */
export function resetWithAccounts(ctx: ServiceContext, reset: () => ResetPlan): ResetPlan {
  const before = unposted(ctx);
  const held = balancesByAccount(ctx);
  const plan = reset();
  const moved = movedWithoutRecords(ctx, held);
  const balances = unposted(ctx, moved);
  // A difference from before has another cause, like an entry by hand or the lay-bys of another computer, and stays.
  if (!plan.groups.includes('finance'))
    for (const [role, missing] of Object.entries(balances))
      balances[role] = median(0, missing - before[role]!, missing);
  const stock_value = plan.tables.some(({ table }) => VALUES_STOCK.has(table)) ? missingStockValue(ctx) : 0;
  postOpened(ctx, plan.reset_id, { stock_value, balances, moved });
  return plan;
}

function balancesByAccount({ db }: ServiceContext): Map<string, number> {
  const balances = db
    .prepare<{ code: string; balance: number }>(
      `SELECT a.code, TOTAL(l.debit - l.credit) AS balance
       FROM journal_lines l JOIN accounts a ON a.id = l.account_id GROUP BY a.id`,
    )
    .all();
  return new Map(balances.map(({ code, balance }) => [code, balance]));
}

type MovedLine = { entry_id: number; code: string; amount: number };

/**
 * Somebody may have moved debts to another account by hand, and the reset has deleted them where they were first. They
 * would leave that account on the other side of 0, and the new one with debts that nobody has. `held` is what each
 * account held before.
 */
function movedWithoutRecords(ctx: ServiceContext, held: ReadonlyMap<string, number>): Amounts {
  const moved: Amounts = {};
  const mapping = accountMapping(ctx);
  const lines = ctx.db.prepare<MovedLine>(
    `SELECT l.entry_id, a.code, l.debit - l.credit AS amount FROM journal_lines l JOIN accounts a ON a.id = l.account_id
     WHERE l.entry_id IN (SELECT o.entry_id FROM journal_lines o JOIN accounts b ON b.id = o.account_id
       JOIN journal_entries e ON e.id = o.entry_id WHERE b.code = ? AND e.reference_type = 'manual')
     ORDER BY l.entry_id DESC, l.id`,
  );
  for (const [code, balance] of balancesByAccount(ctx)) {
    if (!(roleOfLine(mapping, null, code) in BALANCES)) continue;
    let beyond = balance - median(0, held.get(code) ?? 0, balance);
    if (beyond === 0) continue;
    for (const entry of Map.groupBy(lines.all(code), ({ entry_id }) => entry_id).values()) {
      const here = entry.reduce((sum, line) => sum + (line.code === code ? line.amount : 0), 0);
      let left = median(0, beyond, here);
      beyond -= left;
      for (const line of entry) {
        const part = line.code === code ? 0 : median(0, -left, line.amount);
        left += part;
        moved[line.code] = (moved[line.code] ?? 0) - part;
        moved[code] = (moved[code] ?? 0) + part;
      }
    }
  }
  return moved;
}

const actOf = (resetId: string) => [resetId, 'open accounts'];
const STOCK_MEMO = english('finance.memo.stock_after_reset');
const MOVED_MEMO = english('finance.memo.moved_before_reset');

/** What a reset has posted, on whichever computer it was made, as far as it is still in the ledger. */
export function openedBy({ db }: ServiceContext, resetId: string): OpenedAccounts {
  const opened: OpenedAccounts = { stock_value: 0, balances: {}, moved: {} };
  const lines = db.prepare<{ memo: string; role: string; amount: number }>(
    `SELECT e.memo, l.posted_as AS role, l.debit - l.credit AS amount
     FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id WHERE e.id = ? AND (l.posted_as <> '3000' OR e.reference_type = 'manual')`,
  );
  for (const place of [0, 1, 2]) {
    const entry = writtenInAct(db, 'journal_entries', actOf(resetId), place);
    for (const { memo, role, amount } of lines.all(entry ?? null)) {
      if (memo === STOCK_MEMO) opened.stock_value += amount;
      else opened[memo === MOVED_MEMO ? 'moved' : 'balances'][role] = amount;
    }
  }
  return opened;
}

/** The same entries wherever they are posted. */
function postOpened(
  ctx: ServiceContext,
  resetId: string,
  { stock_value, balances, moved }: OpenedAccounts,
): void {
  asSameAct(ctx, actOf(resetId), () => {
    postStockValue(ctx, { opening: stock_value }, STOCK_MEMO);
    postBalances(ctx, balances, english('finance.memo.balances_after_reset'));
    postMoved(ctx, moved);
  });
}

/**
 * Takes back what a reset has posted, when its records return. The other computers have those entries. A restored copy
 * lacks them, and the sync server may not give a computer its own entries back.
 */
export function closeOpenedAccounts(ctx: ServiceContext, resetId: string, opened: OpenedAccounts): void {
  postOpened(ctx, resetId, opened);
  postStockValue(ctx, { opening: -opened.stock_value }, english('finance.memo.stock_before_reset'));
  const taken = Object.entries(opened.balances).map(([role, amount]) => [role, -amount]);
  postBalances(ctx, Object.fromEntries(taken), english('finance.memo.balances_before_reset'));
  postMoved(ctx, Object.fromEntries(Object.entries(opened.moved).map(([code, amount]) => [code, -amount])));
}

function median(...numbers: [number, number, number]): number {
  return numbers.sort((a, b) => a - b)[1]!;
}

/** How much more the records say than the accounts, once what was moved by hand is back on its own. */
function unposted(ctx: ServiceContext, moved: Amounts = {}): Amounts {
  const posted = postedByRole(ctx);
  for (const [code, amount] of Object.entries(moved)) {
    const role = roleOfLine(accountMapping(ctx), null, code);
    posted.set(role, (posted.get(role) ?? 0) + amount);
  }
  const amounts = Object.entries(BALANCES).map(([role, sql]) => {
    const { amount } = ctx.db.prepare<{ amount: number }>(`SELECT (${sql}) AS amount`).get()!;
    return [role, amount - (posted.get(role) ?? 0)];
  });
  return Object.fromEntries(amounts);
}

/** A role may have a balance on several accounts: the one that it has now, and those that it has left. */
function postedByRole(ctx: ServiceContext): Map<string, number> {
  const lines = ctx.db
    .prepare<{ posted_as: string | null; code: string; amount: number }>(
      `SELECT l.posted_as, a.code, TOTAL(l.debit - l.credit) AS amount
       FROM journal_lines l JOIN accounts a ON a.id = l.account_id GROUP BY l.posted_as, a.id`,
    )
    .all();
  const mapping = accountMapping(ctx);
  const posted = new Map<string, number>();
  for (const { posted_as, code, amount } of lines) {
    const role = roleOfLine(mapping, posted_as, code);
    posted.set(role, (posted.get(role) ?? 0) + amount);
  }
  return posted;
}

function postBalances(ctx: ServiceContext, balances: Amounts, memo: string): void {
  const amounts = Object.entries(balances);
  const equity = amounts.reduce((sum, [, amount]) => sum - amount, 0);
  postJournal(ctx, { memo, lines: linesOf([...amounts, ['3000', equity]]) });
}

/** Like the entry by hand, it goes onto the accounts that it names. */
function postMoved(ctx: ServiceContext, moved: Amounts): void {
  postJournal(ctx, { memo: MOVED_MEMO, reference_type: 'manual', lines: linesOf(Object.entries(moved)) });
}

const linesOf = (amounts: readonly (readonly [account: string, amount: number])[]) =>
  amounts.map(([account, amount]) => signedLine(account, amount));

/** The stock stays as the cleared sales and deliveries left it, while what they had posted is gone. */
function missingStockValue(ctx: ServiceContext): number {
  const { held } = ctx.db.prepare<{ held: number }>(`SELECT ${INVENTORY_AT_COST} AS held`).get()!;
  return roundMoney(held) - (postedByRole(ctx).get('1200') ?? 0);
}

const EARLIER_STOCK = ['earlier stock'];

/**
 * Posts once the stock from before the ledger knew it. Synchronization calls it once nothing more is on its way: goods may
 * arrive before the entries of their sales.
 */
export function openStockAccount(ctx: ServiceContext): void {
  const { db } = ctx;
  if (!db.prepare('SELECT 1 FROM sync_state WHERE key = ?').get(STOCK_TO_OPEN)) return;
  db.transaction(() => {
    const memo = english('finance.memo.stock_opened');
    if (!isDoneElsewhere(ctx, EARLIER_STOCK))
      asSameAct(ctx, EARLIER_STOCK, () => postStockValue(ctx, { opening: missingStockValue(ctx) }, memo));
    db.prepare('DELETE FROM sync_state WHERE key = ?').run(STOCK_TO_OPEN);
  });
}
