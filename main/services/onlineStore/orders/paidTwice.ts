import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { PAID_LATER } from '../../../db/documentSums.ts';
import { asSameAct, OF_AN_ACT, writtenInAct } from '../../../db/sameAct.ts';
import { correctCustomerAccount } from '../../customers/correction.ts';
import { postJournal } from '../../ledger/posting.ts';
import { dayOf } from '../../settings/clock.ts';
import { bookedTwice, undoneInStore } from './voidReasons.ts';

/** The payment method of what the store has taken. */
export const ONLINE_METHOD = 'woocommerce';

/** What the till had taken for the sale `s` by the time of its payment `p`. */
const PAID_AT_TILL = `(SELECT TOTAL(a.amount) FROM customer_payment_allocations a
  JOIN customer_payments c ON c.id = a.customer_payment_id WHERE a.sale_id = s.id AND c.created_at < p.created_at)`;

type Extra = {
  id: number;
  sale_id: number;
  sale_uuid: string;
  order_id: string;
  amount: number;
  created_at: string;
};

/**
 * On delivery a customer pays what is still open. Two computers that book that payment may see another rest, where one of
 * them hasn't heard of a return or a payment at the till. The smaller amount knows of more, so the other is taken back, on
 * every computer alike. So is a payment from after the till had taken everything, which books none where that is known.
 */
export function takeBackExtraPayments(ctx: ServiceContext, saleIds: ReadonlySet<number>): void {
  const extras = ctx.db
    .prepare<Extra>(
      `SELECT p.id, s.id AS sale_id, s.uuid AS sale_uuid, s.source_ref_id AS order_id, p.amount, p.created_at
       FROM sales s JOIN sale_payments p ON p.sale_id = s.id JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE s.id IN (SELECT value FROM json_each(?1)) AND s.source = 'woocommerce' AND m.code = '${ONLINE_METHOD}'
         AND (SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = s.id) > s.total
         AND EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = s.id AND payment_method_id = p.payment_method_id
           AND created_at = p.created_at AND amount < p.amount)
       UNION ALL
       SELECT p.id, s.id, s.uuid, s.source_ref_id, p.amount, p.created_at
       FROM sales s JOIN sale_payments p ON p.sale_id = s.id JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE s.id IN (SELECT value FROM json_each(?1)) AND ${PAID_LATER} AND m.code = '${ONLINE_METHOD}'
         AND ${PAID_AT_TILL} > 0 AND s.total <= ${PAID_AT_TILL}
           + (SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = s.id AND created_at < p.created_at)
           + (SELECT TOTAL(refund_total - payout) FROM sale_returns WHERE sale_id = s.id AND created_at < p.created_at)`,
    )
    .all(JSON.stringify([...saleIds]));
  for (const { id, sale_id, sale_uuid, order_id, amount, created_at } of extras) {
    ctx.db.prepare('DELETE FROM sale_payments WHERE id = ?').run(id);
    const act = [sale_uuid, 'extra payment', String(amount)];
    // An older copy of the sale may bring the payment once more.
    if (writtenInAct(ctx.db, 'journal_entries', act)) continue;
    const sale = { reference_type: 'sale', reference_id: sale_id } as const;
    asSameAct(ctx, act, () =>
      postJournal(ctx, {
        ...sale,
        reverses: sale,
        entry_date: dayOf(ctx, created_at),
        memo: english('finance.memo.online_order', { number: order_id }),
        lines: [
          { account: '1100', debit: amount },
          { account: '1010', credit: amount },
        ],
      }),
    );
  }
}

/** The same where the payments at the till arrived. */
export function takeBackPaidAtTill(ctx: ServiceContext, paymentIds: ReadonlySet<number>): void {
  const sales = ctx.db
    .prepare<{ sale_id: number }>(
      `SELECT sale_id FROM customer_payment_allocations WHERE customer_payment_id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify([...paymentIds]));
  takeBackExtraPayments(ctx, new Set(sales.map(({ sale_id }) => sale_id)));
}

type Kept = {
  id: number;
  uuid: string;
  customer_id: number;
  receipt_no: string;
  order_id: string;
  voided_at: string;
  payment_method_id: number;
  kept: number;
};

const VOIDED_AND_PAID = `s.id, s.uuid, s.customer_id, s.receipt_no, s.source_ref_id AS order_id, s.voided_at, p.payment_method_id`;

type PaidAndVoided = Kept & {
  /** Whether the store has given the money back, or another sale of the order has it. */
  is_undone: 0 | 1;
};

/**
 * A void takes back what its computer knows of the sale, and another one may have booked the payment of the order
 * meanwhile. That is taken back here. Where a person voided the sale, nobody has given the customer that money back: it
 * becomes a payment on their account. Call it once nothing more is on its way.
 */
export function settlePaidAndVoided(ctx: ServiceContext, saleIds: readonly number[]): void {
  const sales = ctx.db
    .prepare<PaidAndVoided>(
      `SELECT ${VOIDED_AND_PAID}, s.void_reason LIKE ? OR s.void_reason LIKE ? AS is_undone,
         (SELECT TOTAL(l.debit - l.credit) FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
          WHERE e.reference_type IN ('sale', 'sale_reversal') AND e.reference_id = s.id AND l.posted_as = '1010') AS kept
       FROM sales s JOIN sale_payments p ON p.sale_id = s.id
       WHERE s.id IN (SELECT value FROM json_each(?)) AND s.status = 'voided' AND s.customer_id IS NOT NULL AND ${PAID_LATER}
       GROUP BY s.id HAVING kept > 0`,
    )
    .all(undoneInStore('%', '%'), bookedTwice('%', '%'), JSON.stringify(saleIds));
  for (const sale of sales) {
    const { id, uuid, receipt_no, voided_at, kept } = sale;
    asSameAct(ctx, [uuid, 'paid and voided', String(kept)], () => {
      postJournal(ctx, {
        reference_type: 'sale_reversal',
        reference_id: id,
        reverses: { reference_type: 'sale', reference_id: id },
        entry_date: dayOf(ctx, voided_at),
        memo: english('finance.memo.void', { number: receipt_no }),
        lines: [
          { account: '1100', debit: kept },
          { account: '1010', credit: kept },
        ],
      });
      if (!sale.is_undone) keepOnAccount(ctx, sale);
    });
  }
}

/**
 * The same where two computers had each booked the order: a person voided the unpaid sale, and the paid one went for that
 * reason.
 */
export function keepPaymentOfVoided(ctx: ServiceContext, saleId: number): void {
  const sale = paidSale(ctx, saleId);
  if (sale) asSameAct(ctx, [sale.uuid, 'paid and voided', String(sale.kept)], () => keepOnAccount(ctx, sale));
}

const paidSale = ({ db }: ServiceContext, saleId: number): Kept | undefined =>
  db
    .prepare<Kept>(
      `SELECT ${VOIDED_AND_PAID}, SUM(p.amount) AS kept FROM sales s JOIN sale_payments p ON p.sale_id = s.id
       WHERE s.id = ? AND s.customer_id IS NOT NULL GROUP BY s.id`,
    )
    .get(saleId);

/** A till had paid a part of an order back before the store sent the money for all of it: the customer owes what came twice. */
export function oweWhatCameTwice(
  ctx: ServiceContext,
  saleId: number,
  { amount, sent_at }: { amount: number; sent_at: string },
): void {
  const sale = paidSale(ctx, saleId);
  if (!sale) return;
  const act = [sale.uuid, 'came twice', String(amount)];
  if (writtenInAct(ctx.db, 'customer_payments', act)) return;
  asSameAct(ctx, act, () => recordOnAccount(ctx, sale, { amount: -amount, created_at: sent_at }));
}

function keepOnAccount(ctx: ServiceContext, sale: Kept): void {
  // Another computer's may have arrived before its entries.
  if (writtenInAct(ctx.db, 'customer_payments', [sale.uuid, 'paid and voided', String(sale.kept)])) return;
  recordOnAccount(ctx, sale, { amount: sale.kept, created_at: sale.voided_at });
}

/** Once the store has refunded such an order, the customer has that money back, and no credit for it. */
export function takeBackKeptPayment(ctx: ServiceContext, saleId: number, refunded_at: string): void {
  const payments = ctx.db
    .prepare<Kept & { payment_id: number }>(
      `SELECT ${VOIDED_AND_PAID}, p.id AS payment_id, p.amount AS kept FROM sales s
       JOIN customer_payments p ON p.customer_id = s.customer_id AND p.${OF_AN_ACT} WHERE s.id = ?`,
    )
    .all(saleId);
  for (const sale of payments) {
    const { uuid, kept, payment_id } = sale;
    const act = [uuid, 'paid back', String(kept)];
    const isOfSale =
      writtenInAct(ctx.db, 'customer_payments', [uuid, 'paid and voided', String(kept)]) === payment_id;
    if (!isOfSale || writtenInAct(ctx.db, 'customer_payments', act)) continue;
    asSameAct(ctx, act, () => recordOnAccount(ctx, sale, { amount: -kept, created_at: refunded_at }));
  }
}

function recordOnAccount(
  ctx: ServiceContext,
  { customer_id, receipt_no, order_id, payment_method_id }: Kept,
  payment: { amount: number; created_at: string },
): void {
  correctCustomerAccount(ctx, {
    ...{ customer_id, payment_method_id, ...payment },
    reference: receipt_no,
    note: english('finance.memo.online_order', { number: order_id }),
    account: '1010',
  });
}
