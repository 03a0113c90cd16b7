import { msg } from '../../../shared/i18n/descriptor.ts';
import { isPaidEarlier } from '../../../shared/settings/paymentMethods.ts';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { WORK_TABLES } from '../../db/references.ts';
import { findRow, requireRow } from '../../db/rows.ts';
import { printedWithNumberOf } from '../../db/sharedNumbers.ts';
import { AppError, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { linesToMake } from '../documents/slips/ticketDishes.ts';
import { serialsOfSale } from '../inventory/serials.ts';
import { localWorkId, workCustomer, workReference } from '../tradeWork/providers.ts';
import { serialsOfSoldWork } from '../tradeWork/till.ts';
import { assertMayOpen, openToPerson, ownerClause } from '../users/visibility.ts';
import { requireApproval } from './approvals.ts';
import { deliveryOf, goodsToDeliver, lastSentTo, partlyDelivered } from './deliveryGoods.ts';
import { AWAITS_VARIANT } from './lateGoods.ts';
import type {
  Sale,
  SaleAccountPayment,
  SaleDetail,
  SaleItem,
  SalePayment,
  SaleReturn,
  SalesAnswers,
  SaleWithNames,
} from './records.ts';

export const SALE_COLUMNS = 's.*, c.name AS customer_name, u.full_name AS cashier_name';
export const SALES_WITH_NAMES =
  'sales s LEFT JOIN customers c ON c.id = s.customer_id LEFT JOIN users u ON u.id = s.user_id';

/** By when they were sold. Their ids say when they came here, which for another computer's sales may be days later. */
export const LATEST_FIRST = 's.created_at DESC, s.id DESC';

export function readSale(ctx: ServiceContext, id: number): SaleWithNames {
  const sale = ctx.db
    .prepare<SaleWithNames>(`SELECT ${SALE_COLUMNS} FROM ${SALES_WITH_NAMES} WHERE s.id = ?`)
    .get(id);
  if (!sale) throw notFound(msg('errors.missing.sale'));
  return sale;
}

export function saleItems(ctx: ServiceContext, saleId: number): SaleItem[] {
  return ctx.db.prepare<SaleItem>('SELECT * FROM sale_items WHERE sale_id = ? ORDER BY id').all(saleId);
}

const WORK_OF_DEPOSIT = Object.values(WORK_TABLES)
  .map((table) => `SELECT uuid FROM ${table} WHERE uuid = p.source_uuid`)
  .join(' UNION ALL ');

/** A deposit names its work only while that is there: once a data reset has cleared it, nothing can hold the money again. */
export function salePayments(ctx: ServiceContext, saleId: number): SalePayment[] {
  return ctx.db
    .prepare<SalePayment>(
      `SELECT p.*, (${WORK_OF_DEPOSIT}) AS source_uuid, m.name AS method_name, m.code AS method_code, m.kind AS method_kind
       FROM sale_payments p JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE p.sale_id = ? ORDER BY p.id`,
    )
    .all(saleId);
}

/** The customer gets money back by the way on which it came, which the sale itself doesn't say. */
const PAID_AHEAD = `
  SELECT p.payment_method_id, m.name AS method_name, m.code AS method_code, p.amount FROM (
    SELECT payment_method_id, amount FROM deposit_receipt_payments WHERE receipt_id IN (
      SELECT r.id FROM sale_payments s JOIN deposit_receipt_lines l ON l.source_uuid = s.source_uuid
      JOIN deposit_receipts r ON r.id = l.receipt_id AND r.status <> 'voided' WHERE s.sale_id = ?1)
    UNION ALL SELECT payment_method_id, amount FROM layby_payments
    WHERE refunded_at IS NULL AND applied_sale_uuid = (SELECT uuid FROM sales WHERE id = ?1)
  ) p JOIN payment_methods m ON m.id = p.payment_method_id`;

const VARIANTS_SINCE = `
  SELECT sale_items.id AS sale_item_id, v.id, v.name FROM sale_items
  JOIN products p ON p.id = sale_items.product_id AND p.track_stock = 1 AND p.has_variants = 1
  JOIN product_variants v ON v.product_id = p.id AND v.deleted_at IS NULL
  WHERE sale_id = ? AND sale_items.variant_id IS NULL AND NOT ${AWAITS_VARIANT} ORDER BY sale_items.id, v.name`;

/** A sale with everything that hangs off it, for callers that have already decided who may act. */
export function getSale(ctx: ServiceContext, id: number): SaleDetail {
  const payments = salePayments(ctx, id);
  const isPaidAhead = payments.some(({ method_code: code }) => isPaidEarlier({ code }));
  const items = saleItems(ctx, id);
  return {
    sale: readSale(ctx, id),
    items,
    works: worksApart(ctx, items),
    payments,
    paid_ahead: isPaidAhead ? ctx.db.prepare<SaleDetail['paid_ahead'][number]>(PAID_AHEAD).all(id) : [],
    returns: ctx.db
      .prepare<SaleReturn>(
        `SELECT r.*, u.full_name AS user_name FROM sale_returns r LEFT JOIN users u ON u.id = r.user_id
         WHERE r.sale_id = ? ORDER BY r.id`,
      )
      .all(id),
    returned_items: ctx.db
      .prepare<SaleDetail['returned_items'][number]>(
        `SELECT i.* FROM sale_returns r JOIN sale_return_items i ON i.return_id = r.id WHERE r.sale_id = ? ORDER BY i.id`,
      )
      .all(id),
    account_payments: ctx.db
      .prepare<SaleAccountPayment>(
        `SELECT p.id, p.receipt_no, p.created_at, a.amount, p.payment_method_id, m.name AS method_name, p.reference
         FROM customer_payment_allocations a JOIN customer_payments p ON p.id = a.customer_payment_id
         LEFT JOIN payment_methods m ON m.id = p.payment_method_id WHERE a.sale_id = ? ORDER BY a.id`,
      )
      .all(id),
    serials: [...serialsOfSale(ctx, id), ...serialsOfSoldWork(ctx, id)],
    variants_since: ctx.db.prepare<SaleDetail['variants_since'][number]>(VARIANTS_SINCE).all(id),
    to_make: linesToMake(ctx, id),
    delivery_no: deliveryOf(ctx, id),
    to_deliver: goodsToDeliver(ctx, id),
    partly_delivered: partlyDelivered(ctx, id),
    last_sent_to: lastSentTo(ctx, id),
  };
}

/**
 * Whose work each line pays for, where a family has paid for several people at once: of three memberships at one price, the
 * wrong one would be given back.
 */
function worksApart(ctx: ServiceContext, items: readonly SaleItem[]): SaleDetail['works'] {
  const paid = items.filter(({ source_kind }) => source_kind !== null);
  if (new Set(paid.map(({ source_kind, source_id }) => `${source_kind}:${source_id}`)).size < 2) return [];
  return paid.flatMap(({ id: sale_item_id, source_kind, source_id, source_uuid }) => {
    const kind = source_kind as TradeWorkKind;
    const work = localWorkId(ctx, kind, source_id, source_uuid);
    const customer = findRow(ctx, 'customers', (work && workCustomer(ctx, kind, work)) ?? 0);
    return work
      ? [{ sale_item_id, ref: workReference(ctx, kind, work), customer_name: customer?.name ?? null }]
      : [];
  });
}

/** The same for a reader. */
export function getSaleFor(ctx: ServiceContext, id: number): SaleDetail {
  const detail = getSale(ctx, id);
  assertMayOpen(ctx, SALE_TO_OPEN, id);
  return detail;
}

/**
 * SQL for a sale `s` that is open to everybody at a till: an online order, which they may have to hand out (its sale
 * names who connected the store), and bespoke work that left on account, for which the client brings them the rest.
 */
export const OPEN_AT_ANY_TILL = `(s.source IS 'woocommerce' OR s.due_date IS NOT NULL
  AND NOT EXISTS (SELECT 1 FROM sale_items WHERE sale_id = s.id AND source_kind IS NOT 'atelier_order'))`;

/** Whoever may refund or void opens any sale, since customers come back to any till. */
export const SALE_TO_OPEN = {
  entity: 'sale',
  owners: `SELECT user_id AS o FROM sales s WHERE id = ? AND NOT ${OPEN_AT_ANY_TILL}`,
  actsOnAny: ['sale.refund', 'sale.void'],
} as const;

/** A customer brings goods back to another cashier, who then pays them out of the drawer at hand. */
export function openSale(ctx: ServiceContext, { id, authorized_by }: ChannelData<'sales.open'>): void {
  ctx.db.transaction(() => requireApproval(ctx, 'sale.refund', authorized_by, 'Refunds'));
  openToPerson(ctx, SALE_TO_OPEN, id);
}

export function recentSales(ctx: ServiceContext, limit = 10): SaleWithNames[] {
  const own = ownerClause(ctx, 'sale', 's.user_id');
  return ctx.db
    .prepare<SaleWithNames>(
      `SELECT ${SALE_COLUMNS} FROM ${SALES_WITH_NAMES} WHERE ${own.sql} ORDER BY ${LATEST_FIRST} LIMIT ?`,
    )
    .all(...own.params, limit);
}

/**
 * Also finds the number at the end of a link, as a receipt's QR code may hold it. Of several that were printed with it, the one
 * of this branch comes first: most people go back to where they bought.
 */
export function findByReceiptNo(ctx: ServiceContext, code: string): SalesAnswers['sales.byReceiptNo'] {
  const text = code.trim();
  if (!text) return null;
  const lastPiece = text.split(/[\s/?#=&]+/).findLast(Boolean) ?? text;
  const find = ctx.db.prepare<{ id: number; number: string }>(
    'SELECT id, receipt_no AS number FROM sales WHERE receipt_no = ? COLLATE NOCASE ORDER BY id DESC LIMIT 1',
  );
  const named = find.get(text) ?? find.get(lastPiece);
  if (!named) return null;
  const papers = [
    named,
    ...printedWithNumberOf(ctx.db, { table: 'sales', column: 'receipt_no' }, named.number),
  ];
  const sale = ctx.db
    .prepare<Pick<Sale, 'id' | 'receipt_no' | 'status'>>(
      `SELECT s.id, s.receipt_no, s.status FROM json_each(?) paper JOIN sales s ON s.id = paper.value
       ORDER BY s.branch_id IS NOT ?, paper.key LIMIT 1`,
    )
    .get(JSON.stringify(papers.map(({ id }) => id)), ctx.branchId)!;
  return { ...sale, others: papers.filter(({ id }) => id !== sale.id) };
}

const CUSTOM_FIELD_RECORDS = {
  sales: { permission: 'sale.create', entity: 'sale', missing: msg('errors.missing.sale') },
  sale_returns: { permission: 'sale.refund', entity: 'sale_return', missing: msg('errors.missing.return') },
} as const;

/** Answers may be given afterwards, also on a voided or refunded sale. */
export function saveSaleCustomFields(
  ctx: ServiceContext,
  { kind, id, custom_fields }: ChannelData<'sales.saveCustomFields'>,
): void {
  const { permission, entity, missing } = CUSTOM_FIELD_RECORDS[kind];
  if (!may(ctx, permission)) throw new AppError('forbidden', msg('errors.permission'), { permission }, 403);
  ctx.db.transaction(() => {
    requireRow(ctx, kind, id, missing);
    if (kind === 'sales') assertMayOpen(ctx, SALE_TO_OPEN, id);
    saveValuesForId(ctx, kind, id, custom_fields, { creating: false });
    audit(ctx, 'custom_fields.updated', entity, id);
  });
}
