/*
 * Connects orders to the till: it lists the open ones that can be charged, builds the bill for a
 * deposit or for the balance, and passes the settlement or its reversal on to the matching
 * function. The list and the bills share workOf and proposedDeposit, so an order is named alike
 * and the same deposit is proposed in both. A balance can be billed only once the order can be
 * collected, and it adds storage and delivery to what is still owed.
 */
import { depositDue } from '../../../shared/fashion/orders.ts';
import { READY_STAGE } from '../../../shared/fashion/stages.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { TradeSource, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { invalid } from '../../errors.ts';
import {
  depositBill,
  ensureServiceProduct,
  orderTypeAtTill,
  serviceLine,
  workSearch,
} from '../tradeWork/billing.ts';
import type { TradeWorkProvider } from '../tradeWork/providers.ts';
import type { TradeBill, TradeWorkItem } from '../tradeWork/records.ts';
import { handoverCharges } from './charges.ts';
import { getOrder, materialCost, openOrder } from './orders.ts';
import type { OrderWithNames } from './records.ts';
import {
  passMaterialOn,
  recordDeposit,
  recordHandover,
  removeDeposit,
  reopenOrder,
  voidDeposit,
} from './settlement.ts';

/**
 * The provider, its work items and the source on each bill line all carry this same value, so they
 * stay matched.
 */
const kind = 'atelier_order';

/** The till takes deposits on an order, and sells its balance when it is handed over. */
export const atelierWork: TradeWorkProvider = {
  kind,
  module: 'atelier',
  permission: 'atelier.payment',
  saleSource: 'atelier',
  open: ordersToCharge,

  bill(ctx, id, part, { amount }) {
    const order = openOrder(ctx, id);
    if (part === 'balance') return balanceBill(ctx, order);
    if (part !== 'deposit') throw invalid(msg('errors.trade.part_not_offered'));
    // Replaces the title from workOf, so that the line reads as a deposit on the order.
    const work = { ...workOf(order), title: english('pos.work_line.deposit_on', { number: order.order_no }) };
    return depositBill(work, kindProduct(ctx, order), amount ?? proposedDeposit(order), order.balance_due);
  },

  // Every part other than a deposit is treated as the handover here; bill offers no third part.
  settle: (ctx, id, part, settlement) =>
    (part === 'deposit' ? recordDeposit : recordHandover)(ctx, id, settlement),
  reverse: (ctx, id, part, reversal) => (part === 'deposit' ? voidDeposit : reopenOrder)(ctx, id, reversal),

  passOn: passMaterialOn,
  removeDeposit,

  // Adds to the balance, so a negative amount lowers it. The order must exist: a missing row
  // throws here.
  owe(ctx, id, amount) {
    const { balance_due } = findRow(ctx, 'atelier_orders', id)!;
    updateRow(ctx, 'atelier_orders', id, { balance_due: balance_due + amount });
  },
};

/**
 * The list query joins customers but not the staff, so their names are absent. Helpers typed with
 * this accept both a listed row and a full order.
 */
type WaitingOrder = Omit<OrderWithNames, 'sales_rep_name' | 'designer_name'>;

/** Ready orders first, then the soonest due. Clients pay with whoever is at the till, not only with who took the order. */
function ordersToCharge(
  ctx: ServiceContext,
  { search, limit }: { search: string; limit: number },
): TradeWorkItem[] {
  const found = workSearch(search, {
    names: ['c.name'],
    phones: ['c.phone'],
    others: ['o.order_no'],
  });
  // An order is ready when none of its lines is at another stage. The arguments follow the
  // placeholders: the stage in the SELECT, then those of the search, then the limit.
  const orders = ctx.db
    .prepare<WaitingOrder & { ready: number }>(
      `SELECT o.*, c.name AS customer_name, c.phone AS customer_phone,
         NOT EXISTS (SELECT 1 FROM atelier_order_lines WHERE order_id = o.id AND stage <> ?) AS ready
       FROM atelier_orders o JOIN customers c ON c.id = o.customer_id
       WHERE o.status = 'open' AND o.deleted_at IS NULL${found.sql}
       ORDER BY ready DESC, o.expected_at NULLS LAST, o.id LIMIT ?`,
    )
    .all(READY_STAGE, ...found.args, limit);

  return orders.flatMap((order) => {
    // A ready order offers its balance even when nothing is owed, so that it can still be handed
    // over. One that is neither ready nor owing is left out.
    const parts: TradeWorkPart[] = order.ready ? ['balance'] : [];
    if (order.balance_due > 0) parts.push('deposit');
    if (parts.length === 0) return [];
    return {
      ...workOf(order),
      phone: order.customer_phone,
      status: order.stage,
      amount_due: order.ready
        ? order.balance_due + handoverCharges(ctx, order).storage
        : proposedDeposit(order),
      parts,
      at: order.expected_at,
    };
  });
}

function workOf({ id, order_no, order_type, customer_id, customer_name }: WaitingOrder) {
  const title = english(order_type === 'alteration' ? 'pos.work_line.alteration' : 'pos.work_line.bespoke', {
    number: order_no,
  });
  return { kind, id, ref: order_no, title, customer_id, customer_name } as const;
}

/**
 * Once the required deposit is covered, depositDue gives 0 and the whole balance is proposed
 * instead.
 */
function proposedDeposit(order: WaitingOrder): number {
  return depositDue(order) || order.balance_due;
}

function kindProduct(ctx: ServiceContext, { order_type }: WaitingOrder): number {
  return order_type === 'alteration'
    ? ensureServiceProduct(ctx, 'Alterations', 'ATL-ALTERATION')
    : ensureServiceProduct(ctx, 'Bespoke tailoring', 'ATL-BESPOKE');
}

const CHARGES = {
  surcharge: ['Priority surcharge', 'ATL-SURCHARGE'],
  storage: ['Storage fee', 'ATL-STORAGE'],
  delivery: ['Delivery fee', 'ATL-DELIVERY'],
} as const;

/** What the till calls the orders that are not simply bespoke. */
const TILL_TYPES: Partial<Record<string, string>> = { alteration: 'alteration', aso_ebi: 'group_aso_ebi' };

/**
 * The lines show full prices, while the discount and earlier payments are given separately.
 * Garments of 1,000, a surcharge of 100, storage of 30 and delivery of 20 make 1,150; less a
 * discount of 50 and 400 paid, 700 is due, which is the balance of 650 plus the two fees.
 */
function balanceBill(ctx: ServiceContext, order: OrderWithNames): TradeBill {
  const { can_collect, lines } = getOrder(ctx, order.id);
  if (!can_collect) throw invalid(msg('errors.atelier.every_garment_ready_before_order_handed'));
  const { storage, delivery } = handoverCharges(ctx, order);
  const { ref, title, customer_id, customer_name } = workOf(order);
  const source: TradeSource = { kind, id: order.id, part: 'balance' };
  // Only taking the order gives a discount.
  const approved_by = order.created_by_user_id;
  const productId = kindProduct(ctx, order);
  // Gives a list so that a charge of zero simply vanishes when spread into the lines, and no
  // product is looked up for it.
  const charge = (key: keyof typeof CHARGES, name: string, amount: number) => {
    if (amount <= 0) return [];
    const [product, sku] = CHARGES[key];
    const id = ensureServiceProduct(ctx, product, sku);
    return [serviceLine(id, key, name, 1, amount, { source, approved_by, cost_price: 0 })];
  };
  // One line carries the material of the whole order.
  const costed = lines.find(({ quantity }) => quantity === 1) ?? lines[0]!;
  const line_cost = materialCost(ctx, order.id);
  const cost = { cost_price: roundMoney(line_cost / costed.quantity), line_cost };
  // Any priority but rush gets the express wording, which shows only if there is a surcharge.
  const surcharge = order.priority === 'rush' ? 'rush_surcharge' : 'express_surcharge';

  return {
    source,
    ref,
    title,
    customer_id,
    customer_name,
    lines: [
      ...lines.map(({ id, garment_type, work_order_code, quantity, unit_price, style_description }) =>
        serviceLine(productId, String(id), `${garment_type} · ${work_order_code}`, quantity, unit_price, {
          source,
          approved_by,
          ...(id === costed.id ? cost : { cost_price: 0 }),
          // The till sends the line back, and a cart line's note holds 500 characters.
          note: style_description?.slice(0, 500) ?? null,
        }),
      ),
      ...charge('surcharge', english(`pos.work_line.${surcharge}`), order.surcharge),
      ...charge('storage', english('pos.work_line.storage'), storage),
      ...charge('delivery', english('pos.work_line.delivery_fee'), delivery),
    ],
    prior_discount: order.discount,
    deposit_credit: order.paid,
    due: order.balance_due + storage + delivery,
    owing_after: 0,
    order_type: orderTypeAtTill(ctx, TILL_TYPES[order.order_type] ?? 'bespoke'),
  };
}
