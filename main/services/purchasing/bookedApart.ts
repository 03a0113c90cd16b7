import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, OF_AN_ACT } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { audit } from '../audit/audit.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { notify } from '../notifications/notifications.ts';
import { dayOf } from '../settings/clock.ts';
import { BOOKED_TWICE, settleBookedTwice } from './bookedTwice.ts';

/** A computer that joins the business reads orders of all years. */
const DAYS = 30;

/** Without those by which the program puts something right. */
const RETURNS = `(SELECT * FROM supplier_returns WHERE NOT ${OF_AN_ACT})`;

/** The earlier document `e` arrived here after the later one `l` was there, so whoever booked that had not heard of it. */
const unheard = (
  documents: string,
  order = 'purchase_orders.id',
) => `FROM ${documents} e JOIN ${documents} l ON l.purchase_order_id = e.purchase_order_id
    AND l.id < e.id AND l.created_at > e.created_at AND l.device_id <> e.device_id
  WHERE e.purchase_order_id = ${order}`;

/** Pieces with other numbers are other pieces. */
const sameGoods = (items: string, key: string) => `EXISTS (SELECT 1 FROM ${items} i JOIN ${items} j
  ON j.product_id = i.product_id AND j.variant_id IS i.variant_id WHERE i.${key} = e.id AND j.${key} = l.id
    ${items === 'goods_receipt_items' ? 'AND i.serials_json IS NULL' : ''})`;

/** SQL for whether two computers received or sent back goods of one of the `purchase_orders` without hearing of each other. */
export const BOOKED_APART = `(EXISTS (SELECT 1 ${unheard('goods_receipts')}) OR EXISTS (SELECT 1 ${unheard(RETURNS)}))`;

type Booked = Pick<Tables['purchase_orders'], 'id' | 'po_number'> & { uuid: string; device_id: string };

const booked = (documents: string, items: string, key: string) => `
  SELECT purchase_orders.id, po_number, d.uuid, d.device_id FROM purchase_orders JOIN ${documents} d ON d.purchase_order_id = purchase_orders.id
  WHERE purchase_orders.id IN (SELECT value FROM json_each(?)) AND d.created_at >= ? AND NOT ${BOOKED_TWICE}
    AND EXISTS (SELECT 1 ${unheard(documents)} AND l.id = d.id AND ${sameGoods(items, key)})`;

const BOOKED = {
  received_apart: booked('goods_receipts', 'goods_receipt_items', 'goods_receipt_id'),
  sent_back_apart: booked(RETURNS, 'supplier_return_items', 'return_id'),
};

/**
 * Two computers that receive or send back goods of one order on different days, or other quantities, may both have booked
 * the same ones. Only people know. The computer that booked later tells them, so that only one of them puts it right.
 */
export function reportBookedApart(ctx: ServiceContext, orderIds: readonly number[]): void {
  const since = addDays(now().slice(0, 10), -DAYS);
  for (const what of ['received_apart', 'sent_back_apart'] as const)
    for (const booked of ctx.db.prepare<Booked>(BOOKED[what]).all(JSON.stringify(orderIds), since))
      if (isMadeHere(ctx, booked.device_id))
        notify(ctx, {
          kind: `purchase_${what}`,
          title: english(`notifications.notice.${what}`, { number: booked.po_number }),
          body: english(`notifications.notice.${what}_help`),
          level: 'warning',
          entity: 'purchase_order',
          entity_id: booked.id,
          dedupe_key: `${what}-${booked.uuid}`,
        });
}

type Repeated = { id: number; earlier_id: number; grn_number: string };

const MAY_REPEAT = `SELECT l.id, e.id AS earlier_id, e.grn_number, MIN(ABS(e.total - l.total)) ${unheard('goods_receipts', '?')}
  AND l.created_at >= ? AND l.repeats_id IS NULL AND ${sameGoods('goods_receipt_items', 'goods_receipt_id')}
  AND NOT EXISTS (SELECT 1 FROM goods_receipts WHERE repeats_id = e.id) GROUP BY l.id`;

/** The receipts of an order that may have brought the same goods as an earlier one of another computer: that like it most. */
export function receiptsThatMayRepeat({ db }: ServiceContext, orderId: number): Repeated[] {
  return db.prepare<Repeated>(MAY_REPEAT).all(orderId, addDays(now().slice(0, 10), -DAYS));
}

/** Somebody says that it was one delivery: what the later receipt brought again is taken back, and the order waits for it. */
export function markRepeated(ctx: ServiceContext, { id }: { id: number }): number {
  return ctx.db.transaction(() => {
    const { purchase_order_id, grn_number } = requireRow(
      ctx,
      'goods_receipts',
      id,
      msg('errors.missing.purchase_order'),
    );
    const repeated = receiptsThatMayRepeat(ctx, purchase_order_id).find((receipt) => receipt.id === id);
    if (repeated) {
      updateRow(ctx, 'goods_receipts', id, { repeats_id: repeated.earlier_id });
      settleBookedTwice(ctx, [purchase_order_id]);
      audit(ctx, 'purchase.same_delivery', 'purchase_order', purchase_order_id, null, {
        grn_number,
        repeats: repeated.grn_number,
      });
    }
    return purchase_order_id;
  });
}

const IN_STOCK = `EXISTS (SELECT 1 FROM stock_movements
  WHERE reference_type = 'goods_receipt' AND reference_id = g.id AND +product_id = i.product_id)`;

const STOPPED_COUNTING = `EXISTS (SELECT 1 FROM goods_receipt_items i JOIN products p ON p.id = i.product_id
  WHERE i.goods_receipt_id = g.id AND p.track_stock = 0 AND ${IN_STOCK})`;

/** SQL for whether goods that are no longer counted came into stock with one of the `purchase_orders`. */
export const HAS_STOPPED_COUNTING = `EXISTS (SELECT 1 FROM goods_receipts g
  WHERE g.purchase_order_id = purchase_orders.id AND ${STOPPED_COUNTING})`;

type Stocked = { uuid: string; created_at: string; grn_number: string; id: number; expensed: number };

const EXPENSED = `SELECT * FROM (
  SELECT g.id, g.uuid, g.created_at, g.grn_number,
    (SELECT TOTAL(l.debit - l.credit) FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
     WHERE e.reference_type = 'goods_receipt' AND e.reference_id = g.id AND l.posted_as = '5200')
    - (SELECT TOTAL(ROUND(i.quantity * i.unit_cost)) FROM goods_receipt_items i
       WHERE i.goods_receipt_id = g.id AND NOT ${IN_STOCK}) AS expensed
  FROM goods_receipts g WHERE g.purchase_order_id IN (SELECT value FROM json_each(?)) AND ${STOPPED_COUNTING}
) WHERE expensed > 0`;

/**
 * Where one of two computers that booked a delivery no longer counted the goods, they came into stock by the other's copy,
 * but the entry that stays may call them an expense. Inventory gets them, as it gives them up with the stock.
 */
export function settleStoppedCounting(ctx: ServiceContext, orderIds: readonly number[]): void {
  const receipts = ctx.db.prepare<Stocked>(EXPENSED).all(JSON.stringify(orderIds));
  for (const { id, uuid, created_at, grn_number, expensed } of receipts)
    asSameAct(ctx, [uuid, 'in stock', String(expensed)], () =>
      postJournal(ctx, {
        memo: english('finance.memo.goods_received', { number: grn_number }),
        reference_type: 'goods_receipt',
        reference_id: id,
        entry_date: dayOf(ctx, created_at),
        lines: [signedLine('1200', expensed), signedLine('5200', -expensed)],
      }),
    );
}
