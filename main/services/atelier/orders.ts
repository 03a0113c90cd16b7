/*
 * Reads orders for the rest of the atelier: the filtered list, one order with what hangs on it,
 * and the codes scanned from paper. List and detail share one SELECT, so names, paid amount and
 * balance are worked out alike in both, and withFlags adds the stage label and delivery risk on
 * top. readOrder, liveOrder and openOrder are steps of strictness, each built on the one before,
 * and callers pick the one that fits what they will do. The scan functions build on lookup in the
 * same way. The only write is the history entry.
 */
import { deliveryRisk } from '../../../shared/fashion/orders.ts';
import { READY_STAGE } from '../../../shared/fashion/stages.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { findRow, insertRow, type RowData } from '../../db/rows.ts';
import { printedWithNumberOf } from '../../db/sharedNumbers.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { depositPayments } from '../sales/deposits.ts';
import { returnedOf, takenOffAtTill } from '../tradeWork/returned.ts';
import { ownerClause } from '../users/visibility.ts';
import { storageFeeDue } from './charges.ts';
import { ORDER_OWES, ORDER_OWING, ORDER_PAID } from './orderSql.ts';
import type {
  AtelierAnswers,
  AtelierOrder,
  AtelierOrderDetail,
  Fitting,
  FoundCode,
  HistoryEntry,
  OrderLineDetail,
  OrderMaterial,
  OrderPayment,
  OrderWithNames,
  ScanChoice,
} from './records.ts';
import { fashionOf, stageLabel } from './settings.ts';

// Of two columns with one name, a row keeps the later.
const ORDERS = `SELECT o.*, ${ORDER_PAID} AS paid, ${ORDER_OWING} AS balance_due, c.name AS customer_name, c.phone AS customer_phone,
    rep.full_name AS sales_rep_name, designer.full_name AS designer_name
  FROM atelier_orders o JOIN customers c ON c.id = o.customer_id
  LEFT JOIN users rep ON rep.id = o.sales_rep_id LEFT JOIN users designer ON designer.id = o.designer_id`;

/**
 * The id settles equal or missing due times, newest first, so the cut made by the limit is well
 * defined. Both the inner and the outer query use it, as picking rows by id does not carry an
 * order over.
 */
const BY_DUE_TIME = 'o.expected_at NULLS LAST, o.id DESC';

/** Soonest due first. The risk filter applies to the rows within the limit. */
export function listOrders(ctx: ServiceContext, filter: ChannelData<'atelier.orders'> = {}): AtelierOrder[] {
  const { conditions, params, where } = filters('o.deleted_at IS NULL');
  // The owner condition is part of the SQL, so orders that the user may not see do not use up
  // places within the limit.
  const own = ownerClause(ctx, 'atelier', 'o.sales_rep_id', { orUnowned: true });
  where(own.sql, ...own.params);
  // Without a status the list holds open orders only; 'all' lifts the condition and lets delivered
  // and cancelled ones in.
  const status = filter.status ?? 'open';
  if (status !== 'all') where('o.status = ?', status);
  // Only names from this fixed list go into the SQL text; the values are bound. An empty value or
  // 0 counts as no filter.
  for (const column of ['stage', 'customer_id', 'group_id', 'order_type'] as const) {
    if (filter[column]) where(`o.${column} = ?`, filter[column]);
  }
  if (filter.owing) where(ORDER_OWES);
  const text = filter.q?.trim();
  if (text) {
    const [inOrder, ...texts] = contains(text, { others: ['o.order_no', 'o.occasion'] });
    const [named, ...names] = contains(text, { names: ['name'], phones: ['phone'] });
    const [coded, ...codes] = contains(text, { others: ['work_order_code'] });
    // The parameters must be given in the order in which the three conditions stand in the text.
    // Customer and garments are tested with EXISTS, so an order with several matching garments is
    // still listed once.
    where(
      `(${inOrder} OR EXISTS (SELECT 1 FROM customers WHERE id = o.customer_id AND ${named})
        OR EXISTS (SELECT 1 FROM atelier_order_lines WHERE order_id = o.id AND ${coded}))`,
      ...texts,
      ...names,
      ...codes,
    );
  }
  const settings = fashionOf(ctx);
  const at = new Date();
  // The inner query picks the ids, and the joins for names then serve those rows alone. The limit
  // is bound last, as its placeholder stands last: 300 if none is sent and 1000 at most, so 5000
  // becomes 1000.
  return ctx.db
    .prepare<OrderWithNames>(
      `${ORDERS} WHERE o.id IN (
         SELECT o.id FROM atelier_orders o WHERE ${conditions.join(' AND ')} ORDER BY ${BY_DUE_TIME} LIMIT ?)
       ORDER BY ${BY_DUE_TIME}`,
    )
    .all(...params, Math.min(filter.limit ?? 300, 1000))
    .map((order) => withFlags(ctx, order, settings, at))
    .filter(({ risk }) => !filter.risk || risk === filter.risk);
}

function withFlags(
  ctx: ServiceContext,
  order: OrderWithNames,
  settings = fashionOf(ctx),
  at = new Date(),
): AtelierOrder {
  // Risk is worked out for open orders only. A delivered or cancelled one counts as on_time
  // however late it was.
  const { status, stage, expected_at } = order;
  return {
    ...order,
    stage_label: stageLabel(settings, stage),
    risk: status === 'open' ? deliveryRisk(expected_at, stage, settings.at_risk_hours, at) : 'on_time',
  };
}

/** Also answers a deleted order. */
export function readOrder(ctx: ServiceContext, id: number): OrderWithNames {
  const order = ctx.db.prepare<OrderWithNames>(`${ORDERS} WHERE o.id = ?`).get(id);
  if (!order) throw notFound(msg('errors.missing.order'));
  return order;
}

/** An order that is neither deleted nor cancelled. */
export function liveOrder(ctx: ServiceContext, id: number): OrderWithNames {
  const order = readOrder(ctx, id);
  // A deleted order gives the same error as an id that never existed.
  if (order.deleted_at) throw notFound(msg('errors.missing.order'));
  if (order.status === 'cancelled') {
    throw invalid(msg('errors.restaurant.order_no_cancelled', { order_no: order.order_no }));
  }
  return order;
}

/** An order that may still change. */
export function openOrder(ctx: ServiceContext, id: number): OrderWithNames {
  const order = liveOrder(ctx, id);
  if (order.status === 'delivered') {
    throw invalid(msg('errors.atelier.order_no_been_delivered', { order_no: order.order_no }));
  }
  return order;
}

export function getOrder(ctx: ServiceContext, id: number): AtelierOrderDetail {
  const settings = fashionOf(ctx);
  const order = withFlags(ctx, readOrder(ctx, id), settings);
  // Binds the order id and nothing else, so each statement passed here needs exactly one
  // placeholder.
  const children = <Row>(sql: string) => ctx.db.prepare<Row>(sql).all(id);
  const lines = children<Omit<OrderLineDetail, 'stage_label'>>(
    `SELECT l.*, p.name AS fabric_name, c.name AS member_name FROM atelier_order_lines l
     LEFT JOIN products p ON p.id = l.fabric_product_id LEFT JOIN customers c ON c.id = l.member_customer_id
     WHERE l.order_id = ? ORDER BY l.sort_order, l.id`,
  ).map((line) => ({ ...line, stage_label: stageLabel(settings, line.stage) }));
  const isOpen = order.status === 'open';
  // Several fields depend on the state. Till deposits and the storage fee still to pay are looked
  // up only while the order is open, and the delivery fee counts only once it is delivered and has
  // a handover address. can_collect needs an open order with no garment short of the ready stage.
  // The gift card code is null for users without customer.view. Measurements and parent are null
  // when no row is found for them.
  return {
    order,
    customer: ctx.db
      .prepare<AtelierOrderDetail['customer']>(
        'SELECT id, code, name, phone, whatsapp, email, address, account_balance FROM customers WHERE id = ?',
      )
      .get(order.customer_id)!,
    lines,
    measurements:
      ctx.db
        .prepare<NonNullable<AtelierOrderDetail['measurements']>>(
          `SELECT v.id, v.version_no, p.label, t.name AS template_name FROM measurement_versions v
           JOIN measurement_profiles p ON p.id = v.profile_id
           LEFT JOIN measurement_templates t ON t.id = p.template_id WHERE v.id = ?`,
        )
        .get(order.measurement_version_id) ?? null,
    history: children<Omit<HistoryEntry, 'to_label'>>(
      `SELECT h.*, u.full_name AS user_name, l.work_order_code, l.garment_type FROM order_status_history h
       LEFT JOIN users u ON u.id = h.user_id LEFT JOIN atelier_order_lines l ON l.id = h.line_id
       WHERE h.order_id = ? ORDER BY h.id DESC`,
    ).map((entry) => ({ ...entry, to_label: stageLabel(settings, entry.to_stage) })),
    payments: children<OrderPayment>(
      `SELECT p.*, m.name AS method_name, u.full_name AS user_name FROM atelier_payments p
       LEFT JOIN payment_methods m ON m.id = p.payment_method_id LEFT JOIN users u ON u.id = p.user_id
       WHERE p.order_id = ? ORDER BY p.id`,
    ),
    deposit_payments: isOpen ? depositPayments(ctx, { kind: 'atelier_order', id }) : [],
    materials: children<OrderMaterial>(
      `SELECT m.*, p.name AS product_name FROM atelier_order_materials m LEFT JOIN products p ON p.id = m.product_id
       WHERE m.order_id = ? ORDER BY m.id`,
    ),
    fittings: children<Fitting>(
      `SELECT f.*, a.appointment_no, a.staff_user_id, u.full_name AS staff_name FROM atelier_fittings f
       LEFT JOIN appointments a ON a.id = f.appointment_id LEFT JOIN users u ON u.id = a.staff_user_id
       WHERE f.order_id = ? ORDER BY f.fitting_no, f.id`,
    ),
    parent:
      ctx.db
        .prepare<{ id: number; order_no: string }>('SELECT id, order_no FROM atelier_orders WHERE id = ?')
        .get(order.parent_order_id) ?? null,
    alterations: children(
      'SELECT id, order_no, status, stage FROM atelier_orders WHERE parent_order_id = ? AND deleted_at IS NULL ORDER BY id',
    ),
    stages: settings.stages,
    handover: {
      storage: order.storage_fee,
      delivery: order.status === 'delivered' && order.handover_address ? order.handover_fee : 0,
      ...ctx.db
        .prepare<{ discount: number; returned: number }>(
          `SELECT ${takenOffAtTill('o')} AS discount, ${returnedOf('o')} AS returned FROM atelier_orders o WHERE id = ?`,
        )
        .get(id)!,
    },
    gift_card: may(ctx, 'customer.view')
      ? (findRow(ctx, 'gift_cards', order.gift_card_id ?? 0)?.code ?? null)
      : null,
    can_collect: isOpen && lines.every(({ stage }) => stage === READY_STAGE),
    storage_fee_due: isOpen ? storageFeeDue(ctx, order) : 0,
  };
}

/** Finds a garment by its work-order code, or an order by its number or tracking token. */
export function lookup(ctx: ServiceContext, scanned: string): FoundCode | null {
  const code = scanned.trim();
  if (!code) return null;
  // The same code is bound to all three searches as ?1. Garment codes and order numbers match in
  // either case, while the tracking token must match exactly. LIMIT 1 leaves one answer, and
  // line_id is null when it is an order rather than a garment.
  const found = ctx.db
    .prepare<Pick<FoundCode, 'order_id' | 'line_id'>>(
      `SELECT order_id, id AS line_id FROM atelier_order_lines WHERE work_order_code = ?1 COLLATE NOCASE
       UNION ALL SELECT id, NULL FROM atelier_orders WHERE order_no = ?1 COLLATE NOCASE AND deleted_at IS NULL
       UNION ALL SELECT id, NULL FROM atelier_orders WHERE track_token = ?1 AND deleted_at IS NULL
       LIMIT 1`,
    )
    .get(code);
  if (!found) return null;
  const own = ownerClause(ctx, 'atelier', 'sales_rep_id', { orUnowned: true });
  // The owner condition is selected as a column here and does not filter, so a user who may not
  // open the order still gets its stage and garments, with may_open false. Its parameters come
  // before the id because it stands earlier in the text.
  const order = ctx.db
    .prepare<{ order_no: string; stage: string; may_open: number }>(
      `SELECT order_no, stage, ${own.sql} AS may_open FROM atelier_orders WHERE id = ?`,
    )
    .get(...own.params, found.order_id)!;
  const settings = fashionOf(ctx);
  const garments = ctx.db
    .prepare<Omit<FoundCode['garments'][number], 'stage_label'>>(
      `SELECT id, garment_type, work_order_code, stage, fabric_product_id, fabric_variant_id
       FROM atelier_order_lines WHERE order_id = ? ORDER BY sort_order, id`,
    )
    .all(found.order_id)
    .map((garment) => ({ ...garment, stage_label: stageLabel(settings, garment.stage) }));
  return {
    ...found,
    ...order,
    stage_label: stageLabel(settings, order.stage),
    may_open: order.may_open === 1,
    garments,
    stages: settings.stages,
  };
}

/**
 * What a scanned code may stand for. Two computers that worked apart may have printed it for one order each: then it is the
 * one that is still open, and whoever holds the garment chooses between two.
 */
export function lookupPrinted(ctx: ServiceContext, scanned: string): FoundCode[] {
  const found = lookup(ctx, scanned);
  if (!found) return [];
  // What follows the order number is kept, so a garment code is looked for under the other numbers
  // too: ATL-000004-1 leaves -1. A number without such a garment gives null and drops out.
  const rest = scanned.trim().slice(found.order_no.length);
  const others = printedWithNumberOf(ctx.db, { table: 'atelier_orders', column: 'order_no' }, found.order_no)
    .map(({ number }) => lookup(ctx, number + rest))
    .filter((other) => other !== null);
  const open = [found, ...others].filter(
    ({ order_id }) => findRow(ctx, 'atelier_orders', order_id)?.status === 'open',
  );
  // With none open, the first find still stands, so a known code does not come back empty.
  return open.length > 0 ? open : [found];
}

export function scanChoices(ctx: ServiceContext, found: readonly FoundCode[]): ScanChoice[] {
  return found.map(({ order_id, order_no, line_id, garments }) => {
    // A scan of the whole order has line_id null and matches no garment, so the order number
    // serves as the code and the garment type is null.
    const garment = garments.find(({ id }) => id === line_id);
    return {
      order_id,
      line_id,
      code: garment?.work_order_code ?? order_no,
      customer_name: readOrder(ctx, order_id).customer_name,
      garment_type: garment?.garment_type ?? null,
    };
  });
}

/** Whose an order is, is told to those who may open it, scan its garments or give them to a worker. */
export function lookupWithOthers(ctx: ServiceContext, code: string): AtelierAnswers['atelier.lookup'] {
  const found = lookup(ctx, code);
  if (!found) return null;
  const mayKnow = may(ctx, 'atelier.stage') || may(ctx, 'workforce.manage');
  // Only the list of choices is narrowed; found itself is answered either way.
  const printed = lookupPrinted(ctx, code).filter(({ may_open }) => may_open || mayKnow);
  return { ...found, open: scanChoices(ctx, printed) };
}

/** What an order holds of the house's stock, at cost: what was issued to it and not returned. */
export function materialCost(ctx: ServiceContext, orderId: number): number {
  // Each row is rounded before it is added. An issue of 3 and a return of 1 at 500 give 1500 - 500
  // = 1000. TOTAL answers 0 where SUM would give NULL for an order without rows, and MAX keeps the
  // figure from going below zero.
  return ctx.db
    .prepare<{ cost: number }>(
      `SELECT MAX(0, TOTAL(iif(kind = 'return', -1, 1) * ROUND(quantity * unit_cost))) AS cost
       FROM atelier_order_materials WHERE order_id = ?`,
    )
    .get(orderId)!.cost;
}

/** History travels inside its order, so the caller updates the order too. */
export function addHistory(
  ctx: ServiceContext,
  entry: RowData<'order_status_history'> & { order_id: number; to_stage: string },
): void {
  // The entry is spread last, so a caller may give its own user or time in place of the defaults.
  insertRow(ctx, 'order_status_history', { user_id: ctx.user?.id, created_at: now(), ...entry }, false);
}
