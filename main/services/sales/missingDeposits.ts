import { english } from '../../../shared/i18n/english.ts';
import { dueDateFor } from '../../../shared/receivables/credit.ts';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { COUNTS_DEPOSIT } from '../../db/documentSums.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { actWhileOpen } from '../../db/recordState.ts';
import { insertRow, markForSync, updateRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { stillPays } from '../../db/syncedColumns.ts';
import { now } from '../../db/time.ts';
import { lossOf } from '../cash/paidTwice.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { findTradeProvider, localWorkId, soldIn, workCustomer } from '../tradeWork/providers.ts';
import { depositsPaid, takeOffDeposits } from './deposits.ts';
import { type CountedDeposit, LAST_DEVICE, takeDepositsOffSale } from './refunds.ts';

type Missing = CountedDeposit & {
  receipt_no: string;
  due_date: string | null;
  /** Null for the walk-in customer. */
  customer_id: number | null;
  source_uuid: string;
  kind: TradeWorkKind;
  /** How much of the deposit isn't there. */
  amount: number;
  /** The sale that handed the work over first. */
  first_sale: number;
};

type Kept = {
  id: number;
  receipt_id: number;
  receipt_uuid: string;
  receipt_no: string;
  source_uuid: string;
  released: number;
  kept: number;
  state_rank: number;
};

/** Whether all that a sale `s` and its returns did to the customer deposits is here: a sale's payments may come later. */
const HAS_ITS_ENTRIES = `((SELECT TOTAL(b.amount) FROM sale_payments b JOIN payment_methods m ON m.id = b.payment_method_id
    WHERE b.sale_id = s.id AND m.code IN ('layby', 'work_deposit'))
  = (SELECT TOTAL(l.debit - l.credit) FROM (
      SELECT 'sale' AS type, s.id AS id UNION ALL SELECT 'sale_return', id FROM sale_returns WHERE sale_id = s.id
    ) record CROSS JOIN journal_entries e ON e.reference_type = record.type AND e.reference_id = record.id
    JOIN journal_lines l ON l.entry_id = e.id WHERE l.posted_as = '2200'))`;

/** Whether the entry that took a deposit line `l` of the receipt `r` off the customer deposits is still on its way. */
const LACKS_ITS_ENTRY = `iif(r.status = 'voided', l.amount > l.paid_back + l.released, l.released > 0) AND NOT EXISTS (
    SELECT 1 FROM journal_entries WHERE reference_type = iif(r.status = 'voided', 'deposit_receipt_reversal', l.source_kind)
      AND reference_id = iif(r.status = 'voided', r.id, l.source_id))`;

/** A data reset may have cleared the accounts. Entries of what is older than the first that is left are not on their way. */
const ACCOUNTS_BEGAN = '(SELECT created_at FROM journal_entries ORDER BY id LIMIT 1)';

/** What deposits the work has, whose uuids are the first parameter, and what each sale that still stands counts of them. */
const WORK = `
  WITH work AS MATERIALIZED (
    SELECT value AS uuid FROM json_each(?) WHERE NOT EXISTS (
      SELECT 1 FROM sale_payments p JOIN sales s ON s.id = p.sale_id
      WHERE p.source_uuid = value AND s.created_at >= ${ACCOUNTS_BEGAN} AND NOT ${HAS_ITS_ENTRIES}
    ) AND NOT EXISTS (
      SELECT 1 FROM deposit_receipt_lines l JOIN deposit_receipts r ON r.id = l.receipt_id
      WHERE l.source_uuid = value AND r.created_at >= ${ACCOUNTS_BEGAN} AND ${LACKS_ITS_ENTRY})
  ), deposit AS MATERIALIZED (
    SELECT l.source_uuid, MIN(l.source_kind) AS kind, MIN(l.receipt_id) AS receipt_id,
      SUM(iif(r.status = 'voided', 0, l.amount - l.paid_back - l.released + l.kept)) AS held,
      SUM(iif(r.status = 'voided', l.amount, l.paid_back + l.released - l.kept)) AS given_back,
      SUM(iif(r.status = 'voided', 0, l.kept)) AS kept, SUM(l.paid_back) AS paid_back
    FROM work CROSS JOIN deposit_receipt_lines l ON l.source_uuid = work.uuid JOIN deposit_receipts r ON r.id = l.receipt_id
    GROUP BY l.source_uuid
  ), counted AS (
    SELECT p.source_uuid, p.sale_id, p.payment_method_id, p.reference, s.created_at, s.uuid, s.device_id,
      SUM(p.amount) AS amount
    FROM work CROSS JOIN sale_payments p ON p.source_uuid = work.uuid JOIN sales s ON s.id = p.sale_id
    WHERE ${stillPays({}, 'p.source_uuid')}
      -- A void's entry is there before the sale says that it is voided.
      AND NOT EXISTS (SELECT 1 FROM journal_entries WHERE reference_type = 'sale_reversal' AND reference_id = s.id)
    GROUP BY p.source_uuid, p.sale_id HAVING SUM(p.amount) > 0
  )`;

/** What the shop kept when the work was cancelled, and a sale that was made here counts all the same. Several may count a deposit. */
const KEPT = `${WORK}
  SELECT l.id, l.receipt_id, r.uuid AS receipt_uuid, r.receipt_no, l.source_uuid, l.released, l.kept, l.state_rank
  FROM counted JOIN deposit ON deposit.source_uuid = counted.source_uuid
    CROSS JOIN deposit_receipt_lines l ON l.source_uuid = counted.source_uuid JOIN deposit_receipts r ON r.id = l.receipt_id
  WHERE l.kept > 0 AND r.status <> 'voided' AND (SELECT SUM(amount) FROM counted c WHERE c.source_uuid = deposit.source_uuid) > deposit.held - deposit.kept
    AND ${madeHere('counted.device_id')}
  GROUP BY l.id`;

const MISSING = `${WORK}
  SELECT m.*, s.receipt_no, s.due_date, c.id AS customer_id FROM (
    SELECT sale_id, payment_method_id, reference, source_uuid, kind, first_sale,
      -- A deposit that has not arrived yet is not missing.
      MIN(amount, by_then - held, by_then - amount + given_back) AS amount
    FROM (
      SELECT counted.*, SUM(amount) OVER earlier AS by_then, FIRST_VALUE(sale_id) OVER earlier AS first_sale
      FROM counted WINDOW earlier AS (PARTITION BY source_uuid ORDER BY created_at, uuid)
    ) JOIN deposit USING (source_uuid)
  ) m JOIN sales s ON s.id = m.sale_id LEFT JOIN customers c ON c.id = s.customer_id AND c.is_walk_in = 0
  WHERE m.amount > 0 AND ${madeHere('s.device_id')}`;

/**
 * While computers work apart, one may hand work over that another cancels, whose deposit another gives back, or counts
 * in a handover of its own. A deposit pays for one sale only, so the later sale owes what it counted in vain. The work
 * belongs to the first sale: voiding the second one, which was a mistake, doesn't open it again.
 *
 * Walk-in customers owe nothing, and neither did one who was deleted before collecting the work. Whoever ordered it does.
 */
export function oweMissingDeposits(ctx: ServiceContext, workUuids: string): void {
  for (const deposit of ctx.db.prepare<Kept>(KEPT).all(workUuids, ctx.deviceId)) holdAgain(ctx, deposit);
  for (const deposit of ctx.db.prepare<Missing>(MISSING).all(workUuids, ctx.deviceId)) {
    const { sale_id, source_uuid, kind, amount, first_sale } = deposit;
    const id = localWorkId(ctx, kind, null, source_uuid);
    oweInsteadOfDeposit(ctx, deposit, amount, deposit.customer_id ?? (id && workCustomer(ctx, kind, id)));
    if (id && first_sale === sale_id && soldIn(ctx, { kind, id }) === sale_id)
      findTradeProvider(kind)?.owe?.(ctx, id, amount);
  }
}

/** The sale owes what it had counted of a deposit. Its sums follow from its payments. */
export function oweInsteadOfDeposit(
  ctx: ServiceContext,
  deposit: CountedDeposit & Pick<Missing, 'receipt_no' | 'due_date'>,
  amount: number,
  customer_id: number | null,
): void {
  const { sale_id, receipt_no, due_date } = deposit;
  takeDepositsOffSale(ctx, [{ deposit, held: amount }]);
  postJournal(ctx, {
    memo: english('finance.memo.deposit_missing', { number: receipt_no }),
    reference_type: 'sale',
    reference_id: sale_id,
    lines: [
      { account: '1100', debit: amount },
      { account: '2200', credit: amount },
    ],
  });
  const terms = customer_id ? storedCustomer(ctx, customer_id).payment_terms_days : null;
  const { default_terms_days } = getSettings(ctx.db).credit;
  updateRow(ctx, 'sales', sale_id, {
    due_date: due_date ?? dueDateFor(today(ctx), terms, default_terms_days),
    ...(customer_id && { customer_id }),
  });
}

type Unused = CountedDeposit & Pick<Missing, 'receipt_no' | 'source_uuid' | 'kind'> & { unused: number };

/** What sales that were made here gave up of a deposit, for one that has been voided since. */
const UNUSED = `${WORK}, given_up AS (
    SELECT p.source_uuid, p.sale_id, MAX(p.payment_method_id) AS payment_method_id, MAX(p.reference) AS reference,
      MAX(p.amount) - SUM(p.amount) AS amount
    FROM deposit CROSS JOIN sale_payments p ON p.source_uuid = deposit.source_uuid JOIN sales s ON s.id = p.sale_id
    WHERE ${stillPays({}, 'p.source_uuid')} AND ${madeHere('s.device_id')}
    GROUP BY p.source_uuid, p.sale_id HAVING MAX(p.amount) > SUM(p.amount)
  )
  SELECT * FROM (
    SELECT given_up.*, deposit.kind, s.receipt_no, MIN(given_up.amount,
      deposit.held - (SELECT TOTAL(amount) FROM counted WHERE source_uuid = given_up.source_uuid)) AS unused
    FROM given_up JOIN deposit USING (source_uuid) JOIN sales s ON s.id = given_up.sale_id
  ) WHERE unused > 0`;

/**
 * The sale whose deposit counted may have been voided before its computer heard of the other one. Where the work belongs to
 * that, the deposit pays for it after all.
 */
export function countUnusedDeposits(ctx: ServiceContext, workUuids: string): void {
  for (const deposit of ctx.db.prepare<Unused>(UNUSED).all(workUuids, ctx.deviceId)) {
    const { sale_id, source_uuid, kind, unused } = deposit;
    const id = localWorkId(ctx, kind, null, source_uuid);
    if (!id || soldIn(ctx, { kind, id }) !== sale_id) continue;
    payWithDeposit(ctx, deposit, unused);
    findTradeProvider(kind)?.owe?.(ctx, id, -unused);
  }
}

/** Takes it off what the sale owed, because its deposit was missing. */
function payWithDeposit(
  ctx: ServiceContext,
  deposit: CountedDeposit & { receipt_no: string },
  amount: number,
): void {
  const { sale_id, payment_method_id, reference, source_uuid, receipt_no } = deposit;
  const payment = { sale_id, payment_method_id, reference, source_uuid, amount, created_at: now() };
  insertRow(ctx, 'sale_payments', payment, false);
  markForSync(ctx, 'sales', sale_id);
  postJournal(ctx, {
    memo: english('finance.memo.deposit', { number: receipt_no }),
    reference_type: 'sale',
    reference_id: sale_id,
    lines: [
      { account: '2200', debit: amount },
      { account: '1100', credit: amount },
    ],
  });
}

type LateDebt = { id: number; receipt_no: string; owed: number };

/** A sale may have been voided where nobody had heard yet that it owed its deposit, or that it counts the deposit after all. */
export function takeBackLateDebts(ctx: ServiceContext, saleIds: readonly number[]): void {
  const sales = ctx.db
    .prepare<LateDebt>(
      `SELECT s.id, s.receipt_no, SUM(l.debit - l.credit) FILTER (WHERE l.posted_as = '1100') AS owed
       FROM sales s CROSS JOIN journal_entries e ON e.reference_type IN ('sale', 'sale_reversal') AND e.reference_id = s.id
       JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as IN ('1100', '2200')
       WHERE s.id IN (SELECT value FROM json_each(?)) AND s.status = 'voided' AND ${madeHere('s.device_id')}
       GROUP BY s.id HAVING owed <> 0 AND SUM(l.debit - l.credit) = 0 AND MAX(e.reference_type) = 'sale_reversal'`,
    )
    .all(JSON.stringify(saleIds), ctx.deviceId);
  for (const { id, receipt_no, owed } of sales)
    postJournal(ctx, {
      memo: english('finance.memo.void', { number: receipt_no }),
      reference_type: 'sale_reversal',
      reference_id: id,
      lines: [signedLine('2200', owed), signedLine('1100', -owed)],
    });
}

/** The shop earns the price of the work, so the deposit is no longer income of its own. */
function holdAgain(ctx: ServiceContext, deposit: Kept): void {
  const { id, receipt_id, receipt_uuid, receipt_no, source_uuid, released, kept } = deposit;
  updateRow(ctx, 'deposit_receipt_lines', id, { released: released - kept, kept: 0 }, false);
  markForSync(ctx, 'deposit_receipts', receipt_id);
  const act = actWhileOpen('deposit_receipt_lines', deposit, receipt_uuid, 'hold again', source_uuid);
  asSameAct(ctx, act, () =>
    postJournal(ctx, {
      memo: english('finance.memo.deposit', { number: receipt_no }),
      reference_type: 'deposit_receipt',
      reference_id: receipt_id,
      lines: [
        { account: '4300', debit: kept },
        { account: '2200', credit: kept },
      ],
    }),
  );
}

type PutBack = CountedDeposit & {
  source_uuid: string;
  receipt_no: string;
  kind: TradeWorkKind;
  return_no: string;
  created_at: string;
  deposit_id: number;
  /** What the returns put back on the work beyond what its deposits have left, or below 0 what they paid out beside that. */
  over: number;
};

type LastReturn = PutBack & Pick<Missing, 'due_date' | 'customer_id'>;

/**
 * The last return of each work whose undone sales count another part of its deposits than returns have paid back of them,
 * once all that they posted is here.
 */
const PUT_BACK = `${WORK}, undone AS (
    SELECT p.source_uuid, SUM(p.amount) AS counted, MAX(p.payment_method_id) AS payment_method_id, MAX(p.reference) AS reference,
      json_group_array(DISTINCT s.id) AS sales
    FROM work CROSS JOIN sale_payments p ON p.source_uuid = work.uuid JOIN sales s ON s.id = p.sale_id
    WHERE ${COUNTS_DEPOSIT} AND NOT ${stillPays({}, 'p.source_uuid')} GROUP BY p.source_uuid
  )
  SELECT * FROM (
    SELECT undone.source_uuid, undone.payment_method_id, undone.reference, deposit.paid_back - undone.counted AS over,
      deposit.kind, deposit.receipt_id AS deposit_id, r.sale_id, r.return_no, r.created_at, r.device_id, s.receipt_no,
      s.due_date, (SELECT id FROM customers WHERE id = s.customer_id AND is_walk_in = 0) AS customer_id,
      ROW_NUMBER() OVER (PARTITION BY undone.source_uuid ORDER BY r.created_at DESC, r.uuid DESC) AS place
    FROM undone JOIN deposit USING (source_uuid) CROSS JOIN json_each(undone.sales) sale
      CROSS JOIN sale_returns r ON r.sale_id = sale.value JOIN sales s ON s.id = r.sale_id
    WHERE deposit.paid_back <> undone.counted
  ) WHERE place = 1 AND ${madeHere('device_id')}`;

type ReturnedDebt = CountedDeposit & { receipt_no: string; amount: number };

/** What sales of some work owe for its deposit, though a return has put that back on the work as if they had counted it. */
const RETURNED_DEBTS = `
  SELECT * FROM (
    SELECT p.sale_id, p.source_uuid, MAX(p.payment_method_id) AS payment_method_id, MAX(p.reference) AS reference, s.receipt_no,
      MAX(p.amount) - SUM(p.amount) FILTER (WHERE NOT of_return) AS amount, MAX(of_return AND p.amount < 0) AS put_back
    FROM (SELECT *, created_at IN (SELECT created_at FROM sale_returns r WHERE r.sale_id = sale_payments.sale_id) AS of_return
      FROM sale_payments WHERE source_uuid = ?) p JOIN sales s ON s.id = p.sale_id
    WHERE s.status <> 'voided' GROUP BY p.sale_id
  ) WHERE put_back AND amount > 0`;

/**
 * Two computers that worked apart may both have undone the sale of some work, and each put its deposit back on the work,
 * or paid another part of it back. What the deposits have left by then is what the work holds. The computer with the last
 * return books the difference: it pays what a returned sale still owes for a missing deposit. The rest goes among the
 * payments of that return's sale, without changing what that was paid. Returns the deposits whose work changed.
 */
export function settleReturnedDeposits(ctx: ServiceContext, workUuids: string): Set<number> {
  const changed = new Set<number>();
  for (const last of ctx.db.prepare<LastReturn>(PUT_BACK).all(workUuids, ctx.deviceId)) {
    changed.add(last.deposit_id);
    let { over } = last;
    if (over < 0) {
      addUpPaidBack(ctx, last, -over);
      continue;
    }
    for (const debt of ctx.db.prepare<ReturnedDebt>(RETURNED_DEBTS).all(last.source_uuid)) {
      const amount = Math.min(debt.amount, over);
      if (amount <= 0) break;
      payWithDeposit(ctx, debt, amount);
      over -= amount;
    }
    if (over > 0) bookPutBack(ctx, { ...last, over });
  }
  return changed;
}

/**
 * Each computer has paid a part of the deposit back for a sale of its own, and the deposit says so of one of them only. The
 * other parts come off it too. What it never had was paid out in vain, so the customer owes that.
 */
function addUpPaidBack(ctx: ServiceContext, last: LastReturn, amount: number): void {
  const id = localWorkId(ctx, last.kind, null, last.source_uuid);
  if (!id) return;
  const work = { kind: last.kind, id };
  const missing = takeOffDeposits(ctx, work, amount).find(({ receipt_no }) => !receipt_no);
  if (missing)
    oweInsteadOfDeposit(ctx, last, missing.amount, last.customer_id ?? workCustomer(ctx, last.kind, id));
}

/** What undone sales of some work owe for its deposit, while the work holds a deposit again. */
const OWED_BESIDE_HELD = `${WORK}
  SELECT p.source_uuid, p.sale_id, MAX(p.payment_method_id) AS payment_method_id, MAX(p.reference) AS reference, s.receipt_no,
    deposit.kind, deposit.receipt_id AS deposit_id,
    -- What a return took off a sale is no debt: the work holds that.
    MIN(s.balance_due, MAX(p.amount) - SUM(p.amount) FILTER (
      WHERE p.created_at NOT IN (SELECT created_at FROM sale_returns WHERE sale_id = s.id))) AS owed
  FROM work w CROSS JOIN deposit ON deposit.source_uuid = w.uuid CROSS JOIN sale_payments p ON p.source_uuid = w.uuid
    JOIN sales s ON s.id = p.sale_id
  WHERE s.status <> 'voided' AND NOT ${stillPays({}, 'p.source_uuid')}
    AND w.uuid NOT IN (SELECT source_uuid FROM counted) AND ${madeHere(LAST_DEVICE)}
  GROUP BY p.source_uuid, p.sale_id HAVING owed > 0 ORDER BY s.created_at, s.uuid`;

type OwedBesideHeld = CountedDeposit &
  Pick<Missing, 'receipt_no' | 'source_uuid' | 'kind'> & { deposit_id: number; owed: number };

/**
 * The deposit pays what its customer owes for it, so that they don't owe the shop what it holds for them. Returns the
 * deposits that changed.
 */
export function setOffReturnedDebts(ctx: ServiceContext, workUuids: string): Set<number> {
  const changed = new Set<number>();
  for (const debt of ctx.db.prepare<OwedBesideHeld>(OWED_BESIDE_HELD).all(workUuids, ctx.deviceId)) {
    const id = localWorkId(ctx, debt.kind, null, debt.source_uuid);
    if (!id) continue;
    const work = { kind: debt.kind, id };
    const amount = Math.min(debt.owed, depositsPaid(ctx, work));
    if (amount <= 0) continue;
    takeOffDeposits(ctx, work, amount);
    payWithDeposit(ctx, debt, amount);
    changed.add(debt.deposit_id);
  }
  return changed;
}

function bookPutBack(ctx: ServiceContext, last: PutBack): void {
  const { sale_id, payment_method_id, reference, source_uuid, created_at, over } = last;
  postJournal(ctx, {
    memo: english('finance.memo.refund_for', { number: last.return_no, sale: last.receipt_no }),
    reference_type: 'deposit_receipt',
    reference_id: last.deposit_id,
    reverses: { reference_type: 'sale', reference_id: sale_id },
    lines: [
      { account: '2200', debit: over },
      { account: '4000', credit: over },
    ],
  });
  const payment = { sale_id, payment_method_id, reference, created_at };
  insertRow(ctx, 'sale_payments', { ...payment, source_uuid, amount: over }, false);
  insertRow(ctx, 'sale_payments', { ...payment, source_uuid: null, amount: -over }, false);
  markForSync(ctx, 'sales', sale_id);
}

/**
 * The last return of each open work that paid a part of it out and left it sold, and what of its deposits went with such
 * parts though no deposit says so: another computer undid the whole sale and put all of the deposit back. `paid` is what the deposit
 * had paid of the sale by then.
 */
const PAID_OUT = `${WORK}, part AS (
    SELECT p.source_uuid, p.payment_method_id, p.reference, r.sale_id, r.return_no, r.created_at, r.device_id, s.receipt_no,
      s.status = 'voided' AS voided, SUM((SELECT TOTAL(l.amount) FROM sale_return_items l JOIN sale_items i ON i.id = l.sale_item_id
        WHERE l.return_id = r.id AND i.source_uuid = p.source_uuid)) OVER work_sale AS returned,
      (SELECT SUM(line_total) FROM sale_items WHERE sale_id = s.id AND source_uuid = p.source_uuid) AS price,
      (SELECT SUM(amount) FROM sale_payments WHERE sale_id = s.id AND source_uuid = p.source_uuid
        AND created_at NOT IN (SELECT created_at FROM sale_returns WHERE sale_id = s.id)) AS paid,
      ROW_NUMBER() OVER (PARTITION BY p.source_uuid ORDER BY r.created_at DESC, r.uuid DESC) AS place
    FROM work CROSS JOIN sale_payments p ON p.source_uuid = work.uuid AND p.amount > 0
      JOIN sales s ON s.id = p.sale_id AND s.created_at = p.created_at CROSS JOIN sale_returns r ON r.sale_id = s.id
      LEFT JOIN payment_methods m ON m.id = r.refund_method_id
    WHERE NOT ${stillPays({}, 'p.source_uuid')} AND COALESCE(m.kind, 'cash') NOT IN ('credit', 'gift', 'voucher')
      AND NOT EXISTS (SELECT 1 FROM sale_payments
        WHERE sale_id = s.id AND source_uuid = p.source_uuid AND created_at = r.created_at)
    WINDOW work_sale AS (PARTITION BY p.source_uuid, s.id)
  )
  SELECT * FROM (
    SELECT part.*, deposit.kind, deposit.receipt_id AS deposit_id,
      MIN(deposit.held, paid, paid - (price - returned)) AS over
    FROM part JOIN deposit USING (source_uuid) WHERE place = 1 AND deposit.paid_back = 0
  ) WHERE over > 0 AND ${madeHere('device_id')}`;

/**
 * One computer may have paid a part of some work back, out of its deposit too, while another undid the whole sale. The work
 * then holds what the customer has not had back. Returns the deposits that changed.
 */
export function takeOffPaidOutDeposits(ctx: ServiceContext, workUuids: string): Set<number> {
  const changed = new Set<number>();
  const paidOut = ctx.db.prepare<PutBack & { voided: 0 | 1 }>(PAID_OUT).all(workUuids, ctx.deviceId);
  for (const last of paidOut) {
    const { kind } = last;
    const id = localWorkId(ctx, kind, null, last.source_uuid);
    if (!id) continue;
    takeOffDeposits(ctx, { kind, id }, last.over);
    // What a returned sale still counts of it is compared later (`settleReturnedDeposits`). A voided one counts nothing.
    if (last.voided) bookPutBack(ctx, last);
    changed.add(last.deposit_id);
  }
  return changed;
}

type GivenBack = {
  id: number;
  receipt_id: number;
  uuid: string;
  receipt_no: string;
  source_uuid: string;
  released: number;
  kept: number;
  over: number;
};

/**
 * More may have left a deposit than it had: one computer refunded or kept it while another paid some of it back for the
 * work's returned sale. What the shop kept is no income then, and what it refunded is lost.
 */
function bookDepositsReleasedTwice(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  const lines = ctx.db
    .prepare<GivenBack>(
      `SELECT l.id, l.receipt_id, r.uuid, r.receipt_no, l.source_uuid, l.released, l.kept, l.released + l.paid_back - l.amount AS over
       FROM deposit_receipts r JOIN deposit_receipt_lines l ON l.receipt_id = r.id
       WHERE r.id IN (SELECT value FROM json_each(?)) AND r.status <> 'voided' AND l.released > 0 AND over > 0`,
    )
    .all(JSON.stringify([...ids]));
  for (const { id, receipt_id, uuid, receipt_no, source_uuid, released, kept, over } of lines) {
    updateRow(
      ctx,
      'deposit_receipt_lines',
      id,
      { released: released - over, kept: Math.max(kept - over, 0) },
      false,
    );
    markForSync(ctx, 'deposit_receipts', receipt_id);
    asSameAct(ctx, [uuid, 'released twice', source_uuid], () =>
      postJournal(ctx, {
        memo: english('finance.memo.deposit', { number: receipt_no }),
        reference_type: 'deposit_receipt',
        reference_id: receipt_id,
        lines: [...lossOf(over, kept), { account: '2200', credit: over }],
      }),
    );
  }
}

/**
 * A deposit that was voided here may have been refunded or kept by another computer, which cancelled its work meanwhile.
 * Both took it off the customer deposits. What the shop kept is no income then, and what it refunded is lost.
 */
export function bookDepositsGivenBackTwice(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  bookDepositsReleasedTwice(ctx, ids);
  const receipts = ctx.db
    .prepare<Pick<GivenBack, 'id' | 'uuid' | 'receipt_no' | 'over' | 'kept'>>(
      `SELECT r.id, r.uuid, r.receipt_no, TOTAL(l.kept) AS kept,
         TOTAL(l.released + l.paid_back - l.amount) + (SELECT TOTAL(j.debit) FROM journal_lines j
           WHERE j.entry_id = e.id AND j.posted_as = '2200') AS over
       FROM deposit_receipts r JOIN deposit_receipt_lines l ON l.receipt_id = r.id
       JOIN journal_entries e ON e.reference_type = 'deposit_receipt_reversal' AND e.reference_id = r.id
       WHERE r.id IN (SELECT value FROM json_each(?)) AND r.status = 'voided' AND ${madeHere('e.device_id')}
       GROUP BY r.id, e.id HAVING over > 0`,
    )
    .all(JSON.stringify([...ids]), ctx.deviceId);
  for (const { id, uuid: receipt, receipt_no, over, kept } of receipts) {
    const uuid = identityUuid('given-back-twice', [receipt]);
    if (ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(uuid)) continue;
    postJournal(ctx, {
      uuid,
      memo: english('finance.memo.void', { number: receipt_no }),
      reference_type: 'deposit_receipt',
      reference_id: id,
      lines: [...lossOf(over, kept), { account: '2200', credit: over }],
    });
  }
}
