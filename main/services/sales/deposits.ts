import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { computeChange, roundMoney } from '../../../shared/money.ts';
import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import {
  cartPaymentKind,
  type TradeSource,
  type TradeWorkKind,
} from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { COUNTS_DEPOSIT } from '../../db/documentSums.ts';
import { uuidOf } from '../../db/links.ts';
import { actWhileOpen } from '../../db/recordState.ts';
import { JOURNAL_REFERENCES, type JournalReferenceType, WORK_TABLES } from '../../db/references.ts';
import { findRow, insertRow, markForSync, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, requireShift } from '../cash/drawer.ts';
import { drawerGivingBack } from '../cash/enteredCash.ts';
import { createCard } from '../giftCards/cards.ts';
import type { GiftCard } from '../giftCards/records.ts';
import { postJournal } from '../ledger/posting.ts';
import { tenderAccountOfKind } from '../ledger/tenders.ts';
import { asSameTransfer } from '../receivables/sameTransfer.ts';
import { takeableMethodKind } from '../settings/money.ts';
import { moneyText } from '../settings/moneyText.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import {
  localWorkId,
  type PaidBackDeposit,
  tradeProvider,
  workReference,
  workUuid,
} from '../tradeWork/providers.ts';
import {
  billWork,
  type PreparedBill,
  type PreparedTrade,
  prepareTradeLines,
  settleTrade,
} from '../tradeWork/till.ts';
import { requireApproval } from './approvals.ts';
import type { CheckoutInput } from './checkout/request.ts';
import type { DepositLine, DepositOfWork, DepositPayment, DepositReceipt, PaidBy } from './records.ts';
import {
  assertChangeFromCash,
  cashIn,
  cashPaid,
  isAvailable,
  netOfChange,
  paymentMethods,
  sumOf,
  type Tender,
} from './tenders.ts';

/**
 * Money taken towards trade work before it is handed over. It is no sale: it has a receipt of its own, and is owed
 * to the customer (customer deposits) until the sale of the balance counts it or the work is cancelled.
 */

export type DepositInput = Pick<
  CheckoutInput,
  'lines' | 'payments' | 'still_owed' | 'customer_id' | 'note' | 'idempotency_key' | 'authorized_by'
>;

type Work = Pick<TradeSource, 'kind' | 'id'>;

export const NO_SHIFT = msg('errors.sales.open_your_shift_before_making_sales');

export function takeDeposits(ctx: ServiceContext, input: DepositInput): DepositReceipt {
  requireUser(ctx);
  if (input.lines.length === 0) throw invalid(msg('errors.sales.cart_empty'));
  const repeated = depositWithKey(ctx, input.idempotency_key);
  return getDeposit(ctx, repeated ?? ctx.db.transaction(() => recordDeposit(ctx, input)));
}

export function depositWithKey({ db }: ServiceContext, key: string | undefined): number | undefined {
  return db
    .prepare<{ id: number }>('SELECT id FROM deposit_receipts WHERE idempotency_key = ?')
    .get(key || null)?.id;
}

/** Takes the deposit that comes with a booking, by one payment method, in the transaction of that booking. */
export function takeBookingDeposit(ctx: ServiceContext, work: Work, amount: number, methodId: number): void {
  const { lines, customer_id } = billWork(ctx, { ...work, part: 'deposit', amount });
  takeDeposits(ctx, { lines, customer_id, payments: [{ payment_method_id: methodId, amount }] });
}

function recordDeposit(ctx: ServiceContext, input: DepositInput): number {
  const shift = requireShift(ctx, NO_SHIFT);
  if (cartPaymentKind(input.lines) !== 'deposit') throw invalid(msg('errors.trade.deposit_on_its_own'));
  const trade = prepareTradeLines(ctx, input.lines);
  assertOwedAsChosen(ctx, input, trade);
  const total = sumOf(trade.bills);
  if (total <= 0) throw invalid(msg('errors.trade.deposit_amount_required'));
  const tenders = input.payments.filter(({ amount }) => amount > 0).map((sent) => depositTender(ctx, sent));
  const { change, balance } = computeChange(total, tenders);
  if (balance > 0) throw invalid(msg('errors.trade.deposit_paid_in_full'));
  assertChangeFromCash(tenders, change);
  const paid = trade.bills.map(({ source }) => workUuid(ctx, source.kind, source.id) ?? '');
  const [tender, ...others] = tenders;
  const transfer = { ...tender, table: 'deposit_receipts', paid, amount: total } as const;
  const book = () => bookDeposit(ctx, input, { shift, trade, total, tenders, change });
  return others.length > 0 ? book() : asSameTransfer(ctx, transfer, book);
}

/** Two tills that both have the work open would otherwise take the deposit that was asked for twice. */
function assertOwedAsChosen(
  ctx: ServiceContext,
  { still_owed }: DepositInput,
  { bills }: PreparedTrade,
): void {
  const owed = bills.reduce((sum, { bill }) => sum + (bill.max_amount ?? 0), 0);
  if (still_owed === undefined || still_owed === owed) return;
  const figures = { before: moneyText(ctx.db, still_owed), owed: moneyText(ctx.db, owed) };
  const ref = bills.map(({ bill }) => bill.ref).join(', ');
  throw new AppError('work_changed', msg('errors.trade.owed_changed', { ref, ...figures }), undefined, 409);
}

type Taken = {
  shift: { id: number };
  trade: PreparedTrade;
  total: number;
  tenders: Tender[];
  change: number;
};

function bookDeposit(
  ctx: ServiceContext,
  input: DepositInput,
  { shift, trade, total, tenders, change }: Taken,
): number {
  const receipt_no = nextDocumentNumber(ctx, 'deposit');
  const named = input.customer_id ? findRow(ctx, 'customers', input.customer_id) : undefined;
  const id = insertRow(ctx, 'deposit_receipts', {
    receipt_no,
    status: 'completed',
    customer_id: named?.id ?? trade.customer_id,
    user_id: requireUser(ctx).id,
    shift_id: shift.id,
    total,
    change_due: change,
    note: input.note,
    legacy: false,
    idempotency_key: input.idempotency_key || null,
  });
  insertLinesAndPayments(ctx, id, trade.bills, netOfChange(tenders, change));

  const cash = cashIn(tenders) - change;
  const memo = english('finance.memo.deposit', { number: receipt_no });
  const reference = { reference_type: 'deposit_receipt', reference_id: id } as const;
  if (cash > 0)
    addCashMovement(ctx, { ...reference, shift_id: shift.id, kind: 'cash_in', amount: cash, reason: memo });
  postJournal(ctx, {
    ...reference,
    memo,
    lines: [
      { account: '1000', debit: cash },
      { account: '1010', debit: total - cash },
      { account: '2200', credit: total },
    ],
  });
  settleTrade(ctx, trade, {
    sale_id: null,
    receipt_id: id,
    receipt_no,
    balance: 0,
    payments: tenders,
    authorized_by: input.authorized_by ?? null,
  });
  const work = trade.bills.map(({ bill }) => bill.ref);
  audit(ctx, 'deposit.taken', 'deposit_receipt', id, null, { receipt_no, total, work });
  return id;
}

function depositTender(ctx: ServiceContext, sent: DepositInput['payments'][number]): Tender {
  const { payment_method_id, reference, currency } = sent;
  const method = paymentMethods(ctx).get(payment_method_id);
  if (!isAvailable(method)) throw invalid(msg('errors.sales.selected_payment_method_not_available'));
  if (currency && currency !== getSettings(ctx.db).currency)
    throw invalid(msg('errors.trade.deposit_in_own_currency'));
  if (!isMoneyMethod(method)) throw invalid(msg('errors.trade.deposit_not_with_method'));
  return { payment_method_id, method, reference, amount: roundMoney(sent.amount) };
}

function insertLinesAndPayments(
  ctx: ServiceContext,
  receipt_id: number,
  bills: readonly PreparedBill[],
  kept: readonly Tender[],
): void {
  for (const { source, bill, amount } of bills) {
    insertRow(
      ctx,
      'deposit_receipt_lines',
      {
        receipt_id,
        source_kind: source.kind,
        source_id: source.id,
        source_uuid: workUuid(ctx, source.kind, source.id),
        ref: bill.ref,
        title: bill.title,
        amount,
        owing_after: bill.owing_after,
      },
      false,
    );
  }
  for (const { payment_method_id, amount, reference } of kept) {
    if (amount <= 0) continue;
    const payment = {
      receipt_id,
      payment_method_id,
      amount,
      reference: reference || null,
      created_at: now(),
    };
    insertRow(ctx, 'deposit_receipt_payments', payment, false);
  }
}

export function getDeposit(ctx: ServiceContext, id: number): DepositReceipt {
  const receipt = ctx.db
    .prepare<Omit<DepositReceipt, 'lines' | 'payments'>>(
      `SELECT r.*, c.name AS customer_name, u.full_name AS cashier_name FROM deposit_receipts r
       LEFT JOIN customers c ON c.id = r.customer_id LEFT JOIN users u ON u.id = r.user_id WHERE r.id = ?`,
    )
    .get(id);
  if (!receipt) throw notFound(msg('errors.trade.deposit_not_found'));
  return {
    ...receipt,
    lines: ctx.db
      .prepare<DepositLine>('SELECT * FROM deposit_receipt_lines WHERE receipt_id = ? ORDER BY id')
      .all(id),
    payments: ctx.db
      .prepare<DepositPayment>(
        `SELECT p.*, m.name AS method_name, m.kind AS method_kind FROM deposit_receipt_payments p
         JOIN payment_methods m ON m.id = p.payment_method_id WHERE p.receipt_id = ? ORDER BY p.id`,
      )
      .all(id),
  };
}

/** Oldest first, voided ones included. */
export function depositsForWork(ctx: ServiceContext, work: Work): DepositOfWork[] {
  const lines = linesForWork(ctx, work);
  const most = leftOver(ctx, work);
  return [...Map.groupBy(lines, (line) => line.receipt_id)].map(([id, own]) => {
    const left = sumLeft(own);
    return { ...getDeposit(ctx, id), left_over: left > 0 && left <= most };
  });
}

/**
 * What deposits hold for work that has ended without them: one computer took them while another handed the work over or
 * cancelled it. They can still be voided.
 */
function leftOver(ctx: ServiceContext, work: Work): number {
  const ended = ctx.db
    .prepare<{ counted: number | null }>(
      `SELECT iif(w.status = 'cancelled' OR w.sale_id IS NOT NULL, (SELECT TOTAL(p.amount) FROM sale_payments p
         JOIN sales s ON s.id = p.sale_id WHERE p.source_uuid = w.uuid AND ${COUNTS_DEPOSIT}), NULL) AS counted
       FROM ${WORK_TABLES[work.kind]} w WHERE w.id = ?`,
    )
    .get(work.id);
  if (!ended || ended.counted === null) return 0;
  return depositsPaid(ctx, work) + depositsPaidBack(ctx, work) - ended.counted;
}

/** How the deposits on a piece of work were paid, for whoever gives them back. Voided ones have been given back. */
export function depositPayments(ctx: ServiceContext, work: Work): PaidBy[] {
  const standing = linesForWork(ctx, work).filter(({ status }) => status !== 'voided');
  const receipts = new Set(standing.map(({ receipt_id }) => receipt_id));
  return [...receipts]
    .flatMap((id) => getDeposit(ctx, id).payments)
    .map(({ payment_method_id, method_name, amount }) => ({ payment_method_id, method_name, amount }));
}

/** What the deposits of a piece of work say that returns have paid back of them. */
export function depositsPaidBack(ctx: ServiceContext, work: Work): number {
  return linesForWork(ctx, work).reduce((sum, { paid_back }) => sum + paid_back, 0);
}

/** What the cancellation of a piece of work gave back of its deposits. */
export function depositsGivenBack(ctx: ServiceContext, work: Work): number {
  return linesForWork(ctx, work).reduce((sum, { released, kept }) => sum + released - kept, 0);
}

/** What the deposits that still stand have paid towards a piece of work. */
export function depositsPaid(ctx: ServiceContext, work: Work): number {
  return sumLeft(linesForWork(ctx, work).filter(({ status }) => status !== 'voided'));
}

type LineMoney = Pick<DepositLine, 'amount' | 'paid_back' | 'released'>;

/** What returns or a cancellation of the work have not taken off a deposit. */
const leftOf = ({ amount, paid_back, released }: LineMoney) => amount - paid_back - released;
const sumLeft = (lines: readonly LineMoney[]) => lines.reduce((sum, line) => sum + leftOf(line), 0);

/** Notes on the deposits of a piece of work what returns have paid back of them, on the oldest first. */
export function takeOffDeposits(ctx: ServiceContext, work: Work, amount: number): PaidBackDeposit[] {
  let left = amount;
  const taken: PaidBackDeposit[] = [];
  for (const line of linesForWork(ctx, work)) {
    const part = line.status === 'voided' ? 0 : Math.min(left, leftOf(line));
    if (part <= 0) continue;
    updateRow(ctx, 'deposit_receipt_lines', line.id, { paid_back: line.paid_back + part }, false);
    markForSync(ctx, 'deposit_receipts', line.receipt_id);
    taken.push({ receipt_no: line.receipt_no, amount: part });
    left -= part;
  }
  return left > 0 ? [...taken, { receipt_no: null, amount: left }] : taken;
}

type DepositHead = Pick<DepositReceipt, 'receipt_no' | 'status'>;
type WorkLine = Pick<DepositLine, 'id' | 'receipt_id' | 'state_rank' | 'kept'> & LineMoney & DepositHead;

/** A line from another device carries that device's id of the work, so the uuid decides wherever there is one. */
function linesForWork(ctx: ServiceContext, { kind, id }: Work) {
  return ctx.db
    .prepare<WorkLine>(
      `SELECT l.id, l.receipt_id, l.amount, l.paid_back, l.released, l.kept, l.state_rank, r.receipt_no, r.status FROM deposit_receipt_lines l JOIN deposit_receipts r ON r.id = l.receipt_id
       WHERE l.id IN (
         SELECT id FROM deposit_receipt_lines WHERE source_uuid = ?3 AND source_kind = ?1
         UNION ALL SELECT id FROM deposit_receipt_lines WHERE source_kind = ?1 AND source_id = ?2 AND source_uuid IS NULL)
       ORDER BY l.receipt_id, l.id`,
    )
    .all(kind, id, workUuid(ctx, kind, id));
}

export function voidDeposit(ctx: ServiceContext, input: ChannelData<'deposits.void'>): DepositReceipt {
  requireUser(ctx);
  const { id } = input;
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.sales.reason_required_void_sale'));
  return ctx.db.transaction(() => {
    const approver = requireApproval(ctx, 'sale.void', input.authorized_by, 'Voiding a deposit');
    const { uuid, receipt_no, status, legacy, shift_id, created_at, lines, payments } = getDeposit(ctx, id);
    if (status === 'voided' || isDoneElsewhere(ctx, [uuid, 'void']))
      throw invalid(msg('errors.trade.deposit_already_voided'));
    if (legacy) throw invalid(msg('errors.trade.legacy_deposit_not_voided'));
    for (const line of lines) takeOffWork(ctx, line);

    const memo = english('finance.memo.void', { number: receipt_no });
    // What was paid back already is taken to have been cash, as far as the deposit was.
    const left = sumLeft(lines);
    const cash = Math.max(cashPaid(ctx, payments) - (sumOf(lines) - left), 0);
    const took = { shift_id, created_at, amount: cash };
    const drawer = cash > 0 ? drawerGivingBack(ctx, took, input, NO_SHIFT) : null;
    const no_drawer = drawer?.no_drawer;
    drawer?.giveBack({ reason: memo, reference_type: 'deposit_receipt', reference_id: id });
    asSameAct(ctx, [uuid, 'void'], () =>
      postJournal(ctx, {
        memo,
        no_drawer,
        reference_type: 'deposit_receipt_reversal',
        reference_id: id,
        reverses: { reference_type: 'deposit_receipt', reference_id: id },
        lines: [
          { account: '2200', debit: left },
          { account: '1000', credit: cash },
          { account: '1010', credit: left - cash },
        ],
      }),
    );
    updateRow(ctx, 'deposit_receipts', id, {
      status: 'voided',
      voided_at: now(),
      void_reason: reason,
      voided_by: approver.id,
    });
    const after = { receipt_no, reason, ...(no_drawer && { cash_outside_shifts: cash }) };
    audit(ctx, 'deposit.voided', 'deposit_receipt', id, null, after);
    return getDeposit(ctx, id);
  });
}

function takeOffWork(ctx: ServiceContext, line: DepositLine): void {
  const provider = tradeProvider(line.source_kind);
  const workId = localWorkId(ctx, provider.kind, line.source_id, line.source_uuid);
  if (!workId) throw notFound(msg('errors.trade.work_not_here', { ref: line.ref }));
  const left = leftOf(line);
  if (left > 0 && left <= leftOver(ctx, { kind: provider.kind, id: workId })) {
    provider.removeDeposit?.(ctx, workId, line.receipt_id);
    return;
  }
  provider.reverse(ctx, workId, 'deposit', {
    sale_id: null,
    receipt_id: line.receipt_id,
    return_id: null,
    amount: left,
    by: 'void',
    paid_back: [],
    returned_before: [],
  });
}

export type DepositRelease = {
  /** The cancelled work. */
  reference_type: TradeWorkKind & JournalReferenceType;
  reference_id: number;
  /** Of the journal entry. */
  memo: string;
  /** All the deposits that the work holds. What is neither refunded nor given as store credit, the shop keeps. */
  held: number;
  refund?: {
    amount: number;
    /** Cash when none is named. */
    method_id?: number | null;
    drawer?: ChannelData<'sales.refund'>['drawer'];
    /** Of the cash movement. */
    reason: string;
    /** The refusal of a cash refund without an open shift. */
    noShift: MessageDescriptor;
  };
  /** Goes onto a new gift card. */
  storeCredit?: { amount: number; customer_id: number };
};

/**
 * Takes the deposits of cancelled work off the books, in the transaction that cancels it. Returns the gift card with the
 * store credit.
 */
export function releaseDeposit(ctx: ServiceContext, release: DepositRelease): GiftCard | undefined {
  const { reference_type, reference_id, memo, held, refund, storeCredit } = release;
  const refunded = refund?.amount ?? 0;
  const credited = storeCredit?.amount ?? 0;
  const kept = held - refunded - credited;
  if (kept < 0) throw new RangeError(`${memo}: more is given back than the deposit of ${held}`);

  const kind =
    refund?.method_id && refunded > 0
      ? // The deposit may have come by a method that was switched off since.
        takeableMethodKind(ctx, refund.method_id, { allowInactive: true })
      : 'cash';
  if (refund && refunded > 0 && kind === 'cash') {
    addCashMovement(ctx, {
      shift_id: requireShift(ctx, refund.noShift, refund.drawer).id,
      kind: 'cash_out',
      amount: refunded,
      reason: refund.reason,
      reference_type,
      reference_id,
    });
  }
  const uuid = uuidOf(ctx.db, JOURNAL_REFERENCES.get(reference_type)!, reference_id);
  const entry = { memo, reference_type, reference_id };
  let left = held;
  let staying = kept + credited;
  const post = (amount: number) => {
    const stays = Math.min(staying, amount);
    left -= amount;
    staying -= stays;
    postJournal(ctx, {
      ...entry,
      lines: [
        { account: '2200', debit: amount },
        { account: '4300', credit: stays },
        { account: tenderAccountOfKind(kind), credit: amount - stays },
      ],
    });
  };
  // One by one: another computer may cancel the work without having heard of some of them.
  const deposits = noteRelease(ctx, { kind: reference_type, id: reference_id }, kept);
  const actOn = (line: Released | undefined, ...act: (string | null)[]) =>
    line ? actWhileOpen('deposit_receipt_lines', line, ...act) : act;
  for (const line of deposits) {
    const amount = Math.min(line.left, left);
    if (amount > 0) asSameAct(ctx, actOn(line, line.receipt_uuid, 'release', uuid), () => post(amount));
  }
  return asSameAct(ctx, actOn(deposits[0], uuid, 'cancel'), () => {
    // Deposits of older versions have no receipt.
    if (left > 0) post(left);
    const note = `Store credit from ${workReference(ctx, reference_type, reference_id)}`;
    // Another computer that pays the deposit out or keeps it replaces the entries above, and the card stays.
    return credited > 0 ? createCard(ctx, { ...storeCredit!, note }, '4300') : undefined;
  });
}

type Released = WorkLine & { left: number; receipt_uuid: string };

/**
 * Another computer may be handing the work over meanwhile: its sale counts deposits that are gone (`missingDeposits.ts`).
 * Returns what each deposit had left.
 */
function noteRelease(ctx: ServiceContext, work: Work, kept: number): Released[] {
  const released: Released[] = [];
  let keptLeft = kept;
  for (const line of linesForWork(ctx, work)) {
    const left = line.status === 'voided' ? 0 : leftOf(line);
    if (left <= 0) continue;
    const keptHere = Math.min(keptLeft, left);
    const noted = { released: line.released + left, kept: keptHere };
    updateRow(ctx, 'deposit_receipt_lines', line.id, noted, false);
    markForSync(ctx, 'deposit_receipts', line.receipt_id);
    keptLeft -= keptHere;
    released.push({ ...line, left, receipt_uuid: uuidOf(ctx.db, 'deposit_receipts', line.receipt_id)! });
  }
  return released;
}

/** For a trade that gives a cancelled job's deposit back whole or keeps it whole. Returns what was given back. */
export function releaseWholeDeposit(
  ctx: ServiceContext,
  work: {
    kind: TradeWorkKind & JournalReferenceType;
    id: number;
    trade: string;
    ref: string;
    deposit: number;
  },
  {
    refund,
    refund_method_id,
    drawer,
  }: Pick<ChannelData<'laundry.cancel'>, 'refund' | 'refund_method_id' | 'drawer'>,
): number {
  const { kind, id, trade, ref, deposit } = work;
  if (deposit <= 0) return 0;
  const noShift = msg('errors.laundry.refund_needs_shift');
  releaseDeposit(ctx, {
    reference_type: kind,
    reference_id: id,
    memo: english(refund ? 'finance.memo.trade_deposit_refund' : 'finance.memo.trade_deposit_kept', {
      trade,
      number: ref,
    }),
    held: deposit,
    refund: refund
      ? {
          amount: deposit,
          method_id: refund_method_id,
          drawer,
          reason: english('finance.memo.deposit_refund', { number: ref }),
          noShift,
        }
      : undefined,
  });
  return refund ? deposit : 0;
}
