/*
 * Books a counter-return for purchase orders where more of a line went back than was received and
 * earlier corrections don't match the excess. LINES finds those lines with their latest return;
 * settleSentBackTwice names an act after their amounts, skips it if already written, and otherwise
 * has takeBack write it and then notifies. takeBack makes one return per order and carries its
 * signed amounts into stock, supplier balance and journal: a quantity below 0 puts goods back into
 * stock and raises the balance.
 */
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { type LineAmounts, sumAmounts } from '../../../shared/purchasing/costs.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { insertRow } from '../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { stockCost } from '../inventory/goods.ts';
import { recordLateMovement } from '../inventory/lateMovement.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { notify } from '../notifications/notifications.ts';
import { dayOf } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { changeSupplierBalance } from './balance.ts';

/**
 * Works only inside a query that names the order `o` and its line `l`. It matches returns above
 * and below 0 alike, so its users split them with MAX, MIN or a condition.
 */
const GONE_BACK = `FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id
  WHERE r.purchase_order_id = o.id AND i.purchase_order_item_id = l.id`;

/** SQL for whether more of one of the `purchase_orders` went back to the supplier than had arrived. */
export const SENT_BACK_TWICE = `EXISTS (SELECT 1 FROM purchase_orders o JOIN purchase_order_items l ON l.purchase_order_id = o.id
  WHERE o.id = purchase_orders.id AND (SELECT TOTAL(MAX(i.quantity, 0)) ${GONE_BACK}) > l.received_quantity + 5e-7)`;

/**
 * The columns are those of the line's latest return above 0, so `quantity` and `line_total` belong
 * to that one return and not to the sum of them.
 */
type Line = Tables['supplier_return_items'] & {
  /** How much more went back than had arrived, and how much of that returns below 0 have taken back. */
  over: number;
  corrected: number;
};

/** The lines of an order, each with its last return. */
const LINES = `SELECT i.*, ROUND(MAX(0, sent - received), 6) AS over, corrected FROM (
    SELECT l.id, l.received_quantity AS received, (SELECT TOTAL(MAX(i.quantity, 0)) ${GONE_BACK}) AS sent,
      (SELECT -TOTAL(MIN(i.quantity, 0)) ${GONE_BACK}) AS corrected,
      (SELECT i.id ${GONE_BACK} AND i.quantity > 0 ORDER BY r.created_at DESC, r.uuid DESC LIMIT 1) AS last
    FROM purchase_orders o JOIN purchase_order_items l ON l.purchase_order_id = o.id WHERE o.id = ?
  ) line JOIN supplier_return_items i ON i.id = line.last
  WHERE ABS(over - corrected) > 5e-7 ORDER BY line.id`;

/**
 * Goods can go back to their supplier only once. What two computers that worked apart sent back beyond what had arrived is
 * taken back by a return below 0, so that the stock and the supplier's balance have it once.
 */
export function settleSentBackTwice(ctx: ServiceContext, orderIds: readonly number[]): void {
  for (const id of orderIds) {
    const lines = ctx.db.prepare<Line>(LINES).all(id);
    if (lines.length === 0) continue;
    const order = ctx.db
      .prepare<Pick<Tables['purchase_orders'], 'uuid' | 'po_number'>>(
        'SELECT uuid, po_number FROM purchase_orders WHERE id = ?',
      )
      .get(id)!;
    // The amounts are part of the act's identity: an excess of 3 with nothing corrected reads `3
    // 0`, and a later excess of 5 reads `5 3`, which is a new act.
    const act = [
      order.uuid,
      'sent back twice',
      ...lines.map(({ over, corrected }) => `${over} ${corrected}`),
    ];
    if (writtenInAct(ctx.db, 'supplier_returns', act)) continue;
    const memo = english('notifications.notice.sent_back_twice', { number: order.po_number });
    // Lines may have different latest returns, but the correction has one heading, copied from the
    // newest of them; the uuid decides between equal times.
    const last = ctx.db
      .prepare<Tables['supplier_returns']>(
        'SELECT * FROM supplier_returns WHERE id IN (SELECT value FROM json_each(?)) ORDER BY created_at DESC, uuid DESC',
      )
      .get(JSON.stringify(lines.map(({ return_id }) => return_id)))!;
    asSameAct(ctx, act, () => takeBack(ctx, last, lines, memo));
    notify(ctx, {
      kind: 'purchase_returned_twice',
      title: memo,
      body: english('notifications.notice.sent_back_twice_help'),
      level: 'warning',
      entity: 'purchase_order',
      entity_id: id,
      dedupe_key: `sent-back-twice-${order.uuid}`,
      push: isMadeHere(ctx, last.device_id ?? ''),
    });
  }
}

function takeBack(
  ctx: ServiceContext,
  last: Tables['supplier_returns'],
  lines: readonly Line[],
  memo: string,
): void {
  // The correction takes over the time of that return, so its movements and journal entry carry
  // that date.
  const { supplier_id, purchase_order_id, warehouse_id, user_id, created_at } = last;
  // amountsOf gets the untouched line, whose quantity is still that of the last return. The new
  // quantity is what remains to correct, such as 2 - 5 = -3.
  const items = lines.map((line) => ({ ...line, quantity: line.corrected - line.over, ...amountsOf(line) }));
  const sums = sumAmounts(items);
  const return_id = insertRow(ctx, 'supplier_returns', {
    ...{ supplier_id, purchase_order_id, warehouse_id, user_id, created_at, ...sums },
    return_no: nextDocumentNumber(ctx, 'supplier_return'),
    reason: memo,
  });
  let cost = 0;
  for (const item of items) {
    const { product_id, variant_id, batch_id, purchase_order_item_id, name, quantity, tax_rate } = item;
    const unit_cost = stockCost(ctx, item);
    const goods = { product_id, variant_id, batch_id };
    insertRow(
      ctx,
      'supplier_return_items',
      {
        ...{ return_id, ...goods, purchase_order_item_id, name, quantity, tax_rate },
        ...{ unit_cost: item.unit_cost, line_total: item.total },
      },
      false,
    );
    recordLateMovement(ctx, {
      ...{ ...goods, warehouse_id, quantity: -quantity, unit_cost, created_at, note: memo },
      ...{ movement_type: 'supplier_return', reference_type: 'supplier_return', reference_id: return_id },
    });
    cost -= roundMoney(quantity * unit_cost);
  }
  changeSupplierBalance(ctx, supplier_id, -sums.total);
  // The four lines cancel out: a total of -90, tax of -15 and a cost of 75 give -90, 75, 15 and 0.
  // The 5100 line takes the difference when the stock cost isn't the returned net price.
  postJournal(ctx, {
    memo,
    reference_type: 'supplier_return',
    reference_id: return_id,
    entry_date: dayOf(ctx, created_at),
    lines: [
      signedLine('2000', sums.total),
      signedLine('1200', cost),
      signedLine('2100', -sums.tax_total),
      signedLine('5100', sums.tax_total - sums.total - cost),
    ],
  });
}

/** The share of what the last return came to. */
function amountsOf({ over, corrected, quantity, line_total, tax_rate }: Line): LineAmounts {
  // The total includes tax. If the last return was 4 pieces for 120 and 3 are too many, this gives
  // 120 * -3 / 4 = -90; at 20 % the net is -75 and the tax -15.
  const total = roundMoney((line_total * (corrected - over)) / quantity);
  const net = roundMoney(total / (1 + tax_rate / 100));
  return { net, tax: total - net, total };
}
