/*
 * Lets the till take money for pre-orders and hand the goods over, as one provider of trade work.
 * The open list offers a deposit, a balance or both; bill turns the chosen part into something to
 * sell, settle records on the pre-order what the sale did, and reverse takes that back when the
 * sale is undone. The row's paid and status fields carry the state between these steps, and
 * readiness is checked again before the list is read.
 */
import { preorderDepositDue } from '../../../shared/fashion/preorders.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { CartLine } from '../../../shared/sales/cart.ts';
import type { TradeSource, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { stockCost } from '../inventory/goods.ts';
import { depositsPaid } from '../sales/deposits.ts';
import {
  billedProduct,
  depositBill,
  ensureServiceProduct,
  minimumWithTax,
  orderTypeAtTill,
  serviceLine,
  workSearch,
} from '../tradeWork/billing.ts';
import type { TradeWorkProvider } from '../tradeWork/providers.ts';
import type { TradeWorkItem } from '../tradeWork/records.ts';
import { checkPreorders } from './preorderReadiness.ts';
import { getPreorder, itemName, OPEN_PREORDER, openPreorder, preordersOf } from './preorders.ts';
import type { Preorder } from './records.ts';

const kind = 'preorder';

export const preorderWork: TradeWorkProvider = {
  kind,
  module: 'production',
  saleSource: 'preorder',

  open(ctx, { search, limit }) {
    // The cakes may have come out of the oven just now.
    checkPreorders(ctx);
    const matching = workSearch(search, {
      names: ['c.name', 'p.name'],
      phones: ['c.phone'],
      others: ['o.preorder_no'],
    });
    // Ready ones come first, then the earliest due date, with undated ones last. A pre-order that
    // is fully paid but cannot be collected yet has no part to offer and drops out.
    return ctx.db
      .prepare<Preorder>(
        `${preordersOf(ctx)} AND ${OPEN_PREORDER} ${matching.sql}
         ORDER BY o.status = 'ready' DESC, o.due_date NULLS LAST, o.id LIMIT ?`,
      )
      .all(...matching.args, limit)
      .map((preorder) => workItem(preorder))
      .filter(({ parts }) => parts.length > 0);
  },

  bill(ctx, id, part, { amount }) {
    const preorder = openPreorder(ctx, id);
    const { preorder_no: ref, customer_id, customer_name, total, paid } = preorder;
    const work = { ref, customer_id, customer_name };
    if (part === 'deposit') {
      const product = ensureServiceProduct(ctx, 'Pre-orders', 'RTW-PREORDER');
      const title = english('pos.work_line.deposit_on', { number: ref });
      return depositBill(
        { ...work, kind, id, title },
        product,
        amount ?? preorderDepositDue(preorder),
        total - paid,
      );
    }
    if (part !== 'balance') throw invalid(msg('errors.trade.part_not_offered'));
    if (!preorder.can_collect) throw invalid(msg('errors.rtw.not_arrived_yet'));
    const source: TradeSource = { kind, id, part };
    // The line carries the full agreed price and the deposits come off as a credit: with 10,000
    // agreed and 4,000 paid, due is 6,000. It never falls below 0.
    return {
      ...work,
      source,
      title: english('pos.work_line.preorder', { number: ref }),
      lines: [styleLine(ctx, preorder, source)],
      prior_discount: 0,
      deposit_credit: paid,
      due: Math.max(0, total - paid),
      owing_after: 0,
      order_type: orderTypeAtTill(ctx, 'pre_order'),
    };
  },

  settle(ctx, id, part, { amount, receipt_no, sale_id }) {
    const { paid, total } = getPreorder(ctx, id);
    if (part === 'deposit') {
      updateRow(ctx, 'preorders', id, { paid: paid + amount });
      audit(ctx, 'preorder.paid', kind, id, { paid }, { paid: paid + amount, receipt_no });
      return;
    }
    // Collecting sets paid to the whole total, whatever the deposits came to, so the former figure
    // is lost here and reverse has to work it out again from the deposits themselves.
    updateRow(ctx, 'preorders', id, { status: 'collected', collected_at: now(), sale_id, paid: total });
    audit(ctx, 'preorder.collected', kind, id, null, { sale_id });
  },

  reverse(ctx, id, part, { amount, sale_id, by, returned_before }) {
    // Nobody is signed in when sync opens it again.
    const preorder = requireRow(ctx, 'preorders', id, msg('errors.missing.pre_order'));
    const { preorder_no, status } = preorder;
    if (part === 'deposit') {
      if (status === 'collected')
        throw invalid(msg('errors.trade.deposit_already_used', { ref: preorder_no }));
      if (status === 'cancelled') throw invalid(msg('errors.rtw.preorder_no_closed', { preorder_no }));
      const paid = Math.max(0, preorder.paid - amount);
      updateRow(ctx, 'preorders', id, { paid });
      audit(ctx, 'preorder.deposit_voided', kind, id, { paid: preorder.paid }, { paid });
      return;
    }
    // A pre-order that was reopened already, or collected since by another sale, stays as it is,
    // so a repeated call changes nothing.
    if (status !== 'collected' || preorder.sale_id !== sale_id) return;
    const paid = depositsPaid(ctx, { kind, id });
    // Pieces returned earlier stay out of the reopened pre-order: of 3 at 9,000 with 1 returned
    // before, 2 are wanted again and the total is 18,000.
    const quantity = returned_before.reduce((left, back) => tidyQuantity(left - back), preorder.quantity);
    const total = roundMoney(preorder.unit_price * quantity);
    // The next checkPreorders puts it back to waiting if its goods are not in stock.
    const reopened = { status: 'ready', collected_at: null, sale_id: null, paid, quantity, total };
    updateRow(ctx, 'preorders', id, reopened);
    audit(ctx, 'preorder.reopened', kind, id, null, { sale_id, by });
  },
};

function workItem(preorder: Preorder): TradeWorkItem {
  const {
    id,
    preorder_no: ref,
    customer_id,
    customer_name,
    status,
    product_id,
    variant_id,
    quantity,
  } = preorder;
  const owing = preorder.total - preorder.paid;
  const parts: TradeWorkPart[] = owing > 0 ? ['deposit'] : [];
  // A ready pre-order gives the balance before the deposit. One that still waits may be
  // collectable too, and then the deposit stays first.
  if (preorder.can_collect) parts[status === 'ready' ? 'unshift' : 'push']('balance');
  // While it waits, amount_due is the deposit still asked for; when that is 0, or the goods are
  // ready, it is everything that is owed.
  return {
    kind,
    id,
    ref,
    title: `${english('pos.work_line.preorder', { number: ref })} · ${itemName(preorder)}`,
    customer_id,
    customer_name,
    phone: preorder.customer_phone,
    status,
    amount_due: (status === 'waiting' && preorderDepositDue(preorder)) || owing,
    parts,
    at: preorder.ready_at ?? preorder.due_date,
    product_id,
    variant_id,
    quantity,
  };
}

/** The piece itself, at the price that was agreed. The till takes it out of stock like any other. */
function styleLine(ctx: ServiceContext, preorder: Preorder, source: TradeSource): CartLine {
  const { product_id, variant_id, variant_name, quantity, unit_price } = preorder;
  const style = billedProduct(ctx, product_id);
  // A cart line's name has at most 200 characters.
  const name = (variant_name ? `${style.name} · ${variant_name}` : style.name).slice(0, 200);
  // The agreed price already holds the tax, so the minimum is passed with tax as well to be
  // comparable with it.
  return serviceLine(product_id, 'preorder', name, quantity, unit_price, {
    source,
    variant_id,
    sku: style.sku,
    cost_price: stockCost(ctx, preorder),
    note: preorder.preorder_no,
    track_stock: style.track_stock === 1,
    category_id: style.category_id,
    tax_rate: style.tax_rate,
    minimum_price: minimumWithTax(style),
  });
}
