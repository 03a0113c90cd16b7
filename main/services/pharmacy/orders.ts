/*
 * Writes a dispensing as an unpaid order, prices it, reads it back and cancels it. The items are
 * kept as JSON in the order's row, with ids and uuids, and reading turns the uuids into the ids of
 * this database. One pricing path gives both the stored total and the cart lines of the bill, so
 * both follow the same rules. Paid and cancelled orders are refused by one shared check.
 */
import { goodsName, goodsPrice } from '../../../shared/catalogue/goods.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT, roundMoney } from '../../../shared/money.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { type CartLine, computeCartTotals } from '../../../shared/sales/cart.ts';
import type { TradeSource } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { filters } from '../../db/filters.ts';
import { listPage, pageIds } from '../../db/largeLists.ts';
import { contains } from '../../db/like.ts';
import { inOrder } from '../../db/paginate.ts';
import { assertLink, findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { groupOf, memberPrice } from '../customers/groupPrices.ts';
import { costOf } from '../inventory/goods.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { billedProduct, serviceLine } from '../tradeWork/billing.ts';
import { checkDispensable, fefoPlan } from './batchPlan.ts';
import type { DispenseOrder, OrderItem } from './records.ts';

type Dispensing = ChannelData<'pharmacy.prepare'>;

/** Writes up a dispensing for the till. No stock moves or is reserved until it is paid. */
export function prepareDispense(ctx: ServiceContext, input: Dispensing): DispenseOrder {
  const user = requireUser(ctx);
  if (input.lines.length === 0) throw invalid(msg('errors.pharmacy.add_least_one_item_dispense'));
  return ctx.db.transaction(() => {
    // The plan serves only this check and is then dropped, so the order stores no batches.
    checkDispensable(fefoPlan(ctx, input), input);
    assertLink(ctx, 'customers', input.customer_id, null, msg('errors.missing.customer'));
    const group = groupOf(ctx, input.customer_id);
    const items = input.lines.map((line) => orderItem(ctx, line, group));
    // The row does not exist yet, so 0 fills in for its id. The id goes into the line key and the
    // source, not into price or quantity.
    const total = orderTotal(ctx, { id: 0, items, customer_id: input.customer_id });
    if (total > LARGEST_AMOUNT) throw invalid(msg('errors.sales.amount_too_large'));
    const order_no = nextDocumentNumber(ctx, 'dispense');
    // A missing, empty or blank number becomes null, and the row and the audit entry get the same
    // value.
    const prescription_no = input.prescription_no?.trim() || null;
    const id = insertRow(ctx, 'dispense_orders', {
      order_no,
      status: 'awaiting_payment',
      customer_id: input.customer_id,
      patient_name: input.patient_name?.trim() || null,
      prescriber: input.prescriber?.trim() || null,
      prescription_no,
      note: input.note?.trim() || null,
      items_json: JSON.stringify(items),
      total,
      user_id: user.id,
    });
    audit(ctx, 'pharmacy.prepared', 'dispense_order', id, null, { order_no, total, prescription_no });
    return getOrder(ctx, id);
  });
}

/**
 * Fixes the name and price of one requested line at the time of writing. A price typed at the
 * counter wins over the catalogue's and sets price_override, which later makes orderLines keep it.
 */
function orderItem(ctx: ServiceContext, line: Dispensing['lines'][number], group: number | null): OrderItem {
  const { product, variant, name, price } = catalogueEntry(ctx, line, group);
  // The check looks at the tidied quantity, so one that tidies down to 0 is refused as well.
  const quantity = tidyQuantity(line.quantity);
  if (quantity <= 0) throw invalid(msg('errors.validation.field_invalid', { field: 'quantity' }));
  // The uuids are stored beside the ids because another computer may give the same product a
  // different id. A typed price of 0 counts as an override, as the tests ask for a number and not
  // for a truthy value.
  return {
    product_id: product.id,
    product_uuid: product.uuid,
    variant_id: variant?.id ?? null,
    variant_uuid: variant?.uuid ?? null,
    quantity,
    name,
    unit_price: roundMoney(line.unit_price ?? price),
    ...(typeof line.unit_price === 'number' && { price_override: true }),
  };
}

/** At the price that the till asks members of the customer's group. */
function catalogueEntry(
  ctx: ServiceContext,
  { product_id, variant_id }: { product_id: number; variant_id?: number | null },
  group: number | null,
) {
  const product = billedProduct(ctx, product_id);
  const variant = typeof variant_id === 'number' ? findRow(ctx, 'product_variants', variant_id) : null;
  // Null means that the line names no variant, and passes. An undefined row fails the comparison
  // just as a variant of another product does.
  if (variant !== null && variant?.product_id !== product_id)
    throw notFound(msg('errors.missing.product_variant'));
  return {
    product,
    variant,
    name: goodsName(product, variant),
    price: memberPrice(ctx, { product, selling_price: goodsPrice(product, variant) }, group),
    cost: costOf(ctx, product, variant),
  };
}

/**
 * What pricing needs of an order, so that one without a row can be priced by the same code.
 */
type Priced = Pick<DispenseOrder, 'id' | 'items'> & { customer_id?: number | null };

/** The order at today's prices. Its lines name no batch: the sale chooses them when it takes the stock. */
export function orderLines(ctx: ServiceContext, { id, items, customer_id }: Priced): CartLine[] {
  const group = groupOf(ctx, customer_id);
  const source: TradeSource = { kind: 'dispense', id, part: 'charge' };
  return items.map((item, index) => {
    const { product, variant, name, price, cost } = catalogueEntry(ctx, item, group);
    // An item stored at 1000 without an override is billed at 800 if that is its price now, while
    // an overridden one stays at 1000.
    const unitPrice = item.price_override ? item.unit_price : price;
    // The index keeps two lines of the same product apart: order 7 gives dispense-7-0 and
    // dispense-7-1.
    return serviceLine(product.id, `dispense-${id}-${index}`, item.name || name, item.quantity, unitPrice, {
      source,
      variant_id: item.variant_id,
      sku: variant?.sku || product.sku,
      cost_price: cost,
      tax_rate: product.tax_rate,
      tax_inclusive: product.tax_inclusive === 1,
      track_stock: product.track_stock === 1,
      minimum_price: product.minimum_price,
    });
  });
}

/**
 * Two at a member price of 800 with 10% tax on top come to 1760.
 */
export function orderTotal(ctx: ServiceContext, order: Priced): number {
  return computeCartTotals(orderLines(ctx, order)).total;
}

/** SQL for the id here of what an item names: found by its uuid, and 0 when that has not arrived. */
const localId = (table: string, link: string) => `
  IIF(value ->> '${link}_uuid' IS NULL, value ->> '${link}_id',
    COALESCE((SELECT id FROM ${table} WHERE uuid = value ->> '${link}_uuid'), 0))`;

/**
 * json_set replaces only the two ids in an item and leaves its quantity, name and price as stored.
 * The LEFT JOINs keep orders without a customer or a sale, so an unpaid order has a null
 * receipt_no.
 */
const ORDERS = `
  SELECT o.*, c.name AS customer_name, c.phone AS customer_phone, s.receipt_no, u.full_name AS user_name,
    (SELECT json_group_array(json_set(value, '$.product_id', ${localId('products', 'product')},
       '$.variant_id', ${localId('product_variants', 'variant')})) FROM json_each(o.items_json)) AS items
  FROM dispense_orders o LEFT JOIN customers c ON c.id = o.customer_id LEFT JOIN sales s ON s.id = o.sale_id
  LEFT JOIN users u ON u.id = o.user_id WHERE o.deleted_at IS NULL`;

/** `rest` continues the WHERE clause, over the order `o` and its customer `c`. */
export function readOrders(ctx: ServiceContext, rest: string, ...params: SqlParam[]): DispenseOrder[] {
  // The text of rest becomes part of the statement, so values belong in params. The raw items_json
  // is dropped because items holds the same entries with the ids of this database.
  return ctx.db
    .prepare<Omit<DispenseOrder, 'items'> & { items: string; items_json: string }>(`${ORDERS} AND ${rest}`)
    .all(...params)
    .map(({ items_json: _, items, ...order }) => ({ ...order, items: JSON.parse(items) }));
}

export function getOrder(ctx: ServiceContext, id: number): DispenseOrder {
  // A deleted order counts as not found too, because ORDERS leaves it out.
  const [order] = readOrders(ctx, 'o.id = ?', id);
  if (!order) throw notFound(msg('errors.pharmacy.order_not_found'));
  return order;
}

export function requireUnpaidOrder(ctx: ServiceContext, id: number): DispenseOrder {
  const order = getOrder(ctx, id);
  const ref = order.order_no;
  if (order.status === 'paid') throw invalid(msg('errors.pharmacy.order_already_paid', { ref }));
  if (order.status === 'cancelled') throw invalid(msg('errors.pharmacy.order_cancelled', { ref }));
  return order;
}

/** Orders that await payment come first, then the newest. Cancelled ones are listed only when asked for. */
export function orders(
  ctx: ServiceContext,
  query: ChannelData<'pharmacy.orders'> = {},
): PageResult<DispenseOrder> {
  const { conditions, params, where } = filters('o.deleted_at IS NULL');
  const statuses = query.status ? [query.status] : ['awaiting_payment', 'paid'];
  // One placeholder is written per status, so the default pair gives IN (?, ?).
  where(`o.status IN (${statuses.map(() => '?').join(', ')})`, ...statuses);
  const search = query.search?.trim();
  if (search) {
    // In this block inOrder is an SQL condition and hides the imported function of that name,
    // which the call to listPage below uses.
    const [inOrder, ...texts] = contains(search, {
      names: ['o.patient_name'],
      others: ['o.order_no', 'o.prescription_no'],
    });
    const [named, ...names] = contains(search, { names: ['name'] });
    // The unary plus leaves the value as it is but keeps SQLite from using an index on customer_id
    // for this term. The texts must come before the names, in the order of their placeholders.
    where(`(${inOrder} OR +o.customer_id IN (SELECT id FROM customers WHERE ${named}))`, ...texts, ...names);
  }
  const list = { from: 'dispense_orders o', id: 'o.id', conditions, params };
  // First the ids of the page are found, then their full rows. The IN query promises no order, so
  // inOrder restores that of the ids. Sorting by status puts unpaid orders first only because
  // awaiting_payment precedes paid in the alphabet.
  return listPage(
    query,
    (range) =>
      pageIds(
        ctx.db,
        list,
        [
          { by: 'o.status', dir: 'ASC' },
          { by: 'o.id', dir: 'DESC' },
        ],
        range,
      ),
    (ids) => inOrder(ids, readOrders(ctx, 'o.id IN (SELECT value FROM json_each(?))', JSON.stringify(ids))),
  );
}

export function cancelOrder(ctx: ServiceContext, id: number, reason?: string | null): DispenseOrder {
  requireUser(ctx);
  // The status is checked and changed in one transaction. A second cancellation is refused by the
  // check, and there is no stock to give back.
  return ctx.db.transaction(() => {
    requireUnpaidOrder(ctx, id);
    updateRow(ctx, 'dispense_orders', id, { status: 'cancelled', cancelled_at: now() });
    audit(ctx, 'pharmacy.order_cancelled', 'dispense_order', id, null, { reason: reason?.trim() || null });
    return getOrder(ctx, id);
  });
}
