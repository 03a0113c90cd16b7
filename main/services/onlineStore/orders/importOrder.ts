import { isSet } from '../../../../shared/catalogue/goods.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { numberedGoods } from '../../../../shared/inventory/serials.ts';
import { decimalText, taxInInclusive } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { dueDateFor } from '../../../../shared/receivables/credit.ts';
import { OVERPAID } from '../../../../shared/sales/returns.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow, insertRow, markForSync, updateRow } from '../../../db/rows.ts';
import { writtenInAct } from '../../../db/sameAct.ts';
import type { Tables } from '../../../db/tables.ts';
import { AppError, requireUser } from '../../../errors.ts';
import { pick } from '../../../pick.ts';
import { audit } from '../../audit/audit.ts';
import { readProduct } from '../../catalogue/productRows.ts';
import { changeAccountBalance } from '../../customers/balance.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import { bringBackSent, type SentGoods } from '../../inventory/bins/sentBefore.ts';
import { costOf, isRestricted, stockCost } from '../../inventory/goods.ts';
import { defaultWarehouseId } from '../../inventory/places.ts';
import { moveStock } from '../../inventory/portions.ts';
import { sellSerials } from '../../inventory/serials.ts';
import { firstStocked, postingStockValue } from '../../inventory/stockValue.ts';
import { postJournal } from '../../ledger/posting.ts';
import { carrierCollects } from '../../receivables/onDelivery.ts';
import { IS_VOIDED } from '../../receivables/paymentSources.ts';
import { postedCosts } from '../../sales/checkout/posting.ts';
import { stockedGoods, takeSoldLine } from '../../sales/stock.ts';
import { dayOf } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import { emit, salePayload } from '../../webhooks/events.ts';
import { secondsBefore } from '../api/values.ts';
import { addEarlierAddresses, connectionsToStore, earlierAddresses } from '../connections.ts';
import { lastInStep } from '../inStep.ts';
import { linkByLocal, linkByRemote, linkOfGoods, saveLink, storeDigest, takeInOnce } from '../links.ts';
import { amountInSize, productBySku, type SkuHolder } from '../products/local.ts';
import { leavesTaxOut } from '../products/priceTax.ts';
import type { StoreRun } from '../run.ts';
import type { MappedOrder, MappedOrderLine } from './mapping.ts';
import { ONLINE_METHOD } from './paidTwice.ts';
import { bookedTwice } from './voidReasons.ts';
import {
  bringWhatIsMissing,
  orderedProduct,
  sentFromElsewhere,
  tookTooMany,
  warehousesFor,
} from './warehouse.ts';

/** A store's clock may be ahead by so many seconds. */
const CLOCK_ERROR = 3600;

export type ImportedSale = Pick<Tables['sales'], 'id' | 'status' | 'receipt_no' | 'total' | 'sent_at'>;

/** A digest has no slash. */
const orderKeys = (store: string) => `woo:store-${store.includes('/') ? storeDigest(store) : store}:order:`;

/** The order's own key goes with its sale, so that every computer tells it from another that gets its id later. */
const saleKey = (storeUrl: string, { remote_id, key }: MappedOrder) =>
  orderKeys(storeUrl) + remote_id + (key && `#${key}`);

export const orderKeyOf = ({ idempotency_key }: SaleOfOrder) => /#(\w+)/.exec(idempotency_key ?? '')?.[1];

/** What the keys of the store's orders begin with, also of those that came under an earlier address. */
export function keysOfStore({ ctx, connection }: Pick<StoreRun, 'ctx' | 'connection'>): string[] {
  return connectionsToStore(ctx, connection).flatMap(({ id, store_url, cursors }) => [
    ...[store_url, ...earlierAddresses(cursors)].map(orderKeys),
    // From before the key named the store.
    `woo:${id}:order:`,
  ]);
}

/**
 * A website that has moved may be connected anew, or on another computer, which knows nothing of its earlier address. Its orders
 * still have their own keys: the sale of one tells under which address they were booked. Where the website was built anew, they
 * have other ids, and a link pairs each with its sale.
 */
export function recogniseOrder(run: StoreRun, { remote_id, key, created_at }: MappedOrder): void {
  const isKnown = (sale: SaleOfOrder) => (orderKeyOf(sale) ?? key) === key || sale.created_at === created_at;
  if (!key || salesOfOrder(run, remote_id).some(isKnown)) return;
  const { ctx, connection } = run;
  const sale = ctx.db
    .prepare<{ id: number; idempotency_key: string; source_ref_id: number }>(
      `SELECT id, idempotency_key, source_ref_id FROM sales
       WHERE created_at = ? AND source = 'woocommerce' AND idempotency_key || '-' GLOB ?`,
    )
    .get(created_at, `*woo:store-*:order:*#${key}[-:]*`);
  if (!sale) return;
  const digest = /^woo:store-([\w-]+):/.exec(sale.idempotency_key)?.[1];
  if (digest && sale.source_ref_id === remote_id) addEarlierAddresses(ctx, connection.id, [digest]);
  else {
    const remote_hash = linkByLocal(run, 'order', sale.id)?.remote_hash ?? `key:${key}`;
    saveLink(run, 'order', sale.id, remote_id, { remote_hash });
  }
}

export type SaleOfOrder = ImportedSale &
  Pick<Tables['sales'], 'paid_total' | 'idempotency_key' | 'created_at'> & {
    is_settled: number;
    is_second: number;
  };

/**
 * The order's sale, also when it came through another connection or computer, or under an earlier address or id. Two computers
 * may have booked one each before they heard of each other's. When such sales meet, sync adds a suffix to the key of the
 * later one. The one that goods came back from, or that was paid at a till, goes first: it can't be voided.
 */
export const salesOfOrder = (run: StoreRun, remoteId: number): SaleOfOrder[] =>
  run.ctx.db
    .prepare<SaleOfOrder>(
      `SELECT s.id, s.status, s.receipt_no, s.total, s.sent_at, s.paid_total, s.idempotency_key,
         s.created_at, IFNULL(s.void_reason LIKE ?, 0) AS is_second,
         s.status <> 'completed' OR EXISTS
           (SELECT 1 FROM customer_payment_allocations WHERE sale_id = s.id) AS is_settled
       FROM sales s WHERE s.id IN (
         SELECT o.id FROM json_each(?) k CROSS JOIN sales o ON o.idempotency_key BETWEEN k.value AND k.value || '.'
         UNION SELECT o.id FROM woo_links l JOIN sales o ON o.id = l.local_id
           WHERE l.connection_id = ? AND l.entity = 'order' AND l.remote_id = ?
             AND o.idempotency_key || '-' GLOB '*#' || SUBSTR(l.remote_hash, INSTR(l.remote_hash, 'key:') + 4) || '[-:]*')
       ORDER BY s.status = 'voided', is_settled DESC, LENGTH(s.idempotency_key), s.id`,
    )
    .all(
      bookedTwice('%', '%'),
      JSON.stringify([...new Set(keysOfStore(run))].map((keys) => keys + remoteId)),
      run.connection.id,
      remoteId,
    );

export const importedSale = (run: StoreRun, remoteId: number): ImportedSale | undefined =>
  salesOfOrder(run, remoteId)[0];

/** The act that takes something of a sale back for the store. `REST` is all that was left of an undone order. */
export const returnForStore = (saleUuid: string, ...what: string[]) => [saleUuid, 'online store', ...what];
export const REST = 'rest';

/** Whether the order's sale was voided, or the rest of it returned as the order was undone in the store. */
export function isOff({ ctx }: StoreRun, { id, status }: ImportedSale): boolean {
  if (status !== 'refunded') return status === 'voided';
  const act = returnForStore(findRow(ctx, 'sales', id)!.uuid, REST);
  return writtenInAct(ctx.db, 'sale_returns', act) !== undefined;
}

/**
 * The sale that has to go where an order has two. Where the other one was voided for a reason of its own, so was the order,
 * `off` by that sale.
 */
export function secondSale(
  sales: readonly SaleOfOrder[],
): (ImportedSale & { off: SaleOfOrder | undefined }) | undefined {
  const off = sales.find(({ status, is_second }) => status === 'voided' && !is_second);
  const second = sales.slice(off ? 0 : 1).find(({ is_settled }) => !is_settled);
  return second && { ...second, off };
}

/** The second sale that stays where both computers took goods back: neither can be voided. */
export const secondReturned = (sales: readonly SaleOfOrder[]): SaleOfOrder | undefined =>
  sales.filter(({ status }) => status !== 'voided')[1];

/** What an order's link notes of it, once the shop knows. */
export const toldTwice = ({ id }: SaleOfOrder) => `twice:${id}`;

/** Whether an order had a sale that a data reset has cleared. */
export function wasCleared(run: StoreRun, remoteId: number): boolean {
  const link = linkByRemote(run, 'order', remoteId);
  return link !== undefined && !findRow(run.ctx, 'sales', link.local_id);
}

/** The same where another computer had booked it, and this one has heard of neither the sale nor its end. */
export function wasClearedElsewhere(
  { ctx, connection }: StoreRun,
  { on_delivery, created_at, paid_at }: MappedOrder,
): boolean {
  const cleared = lastInStep(ctx, connection.store_url)?.cleared;
  if (!cleared || cleared.device === ctx.deviceId) return false;
  return (on_delivery ? created_at : paid_at) <= cleared.until;
}

/** The store's ids of orders that have a second sale. */
export function ordersBookedTwice(run: StoreRun): number[] {
  return run.ctx.db
    .prepare<{ id: number }>(
      `SELECT CAST(SUBSTR(s.idempotency_key, LENGTH(k.value) + 1) AS INTEGER) AS id FROM json_each(?) k
       JOIN sales s ON s.idempotency_key BETWEEN k.value AND k.value || ':'
       GROUP BY 1 HAVING COUNT(*) > 1`,
    )
    .all(JSON.stringify([...new Set(keysOfStore(run))]))
    .map(({ id }) => id)
    .filter((id) => {
      const sales = salesOfOrder(run, id);
      const returned = secondReturned(sales);
      const told = linkByRemote(run, 'order', id)?.remote_hash?.split(' ') ?? [];
      return (
        secondSale(sales) ||
        (returned?.status === 'partially_refunded' && !told.includes(toldTwice(returned)))
      );
    });
}

/** Older orders stay out, whatever becomes of them. */
export function isFromImportDay({ ctx, connection }: StoreRun, created_at: string): boolean {
  const { orders, import_orders_from } = connection.options;
  return orders === 'pull' && (!import_orders_from || dayOf(ctx, created_at) >= import_orders_from);
}

export function assertSameCurrency(ctx: ServiceContext, { number, currency }: MappedOrder): void {
  const own = getSettings(ctx.db).currency;
  if (!currency || !own || currency.toUpperCase() === own.toUpperCase()) return;
  const message = msg('errors.woo.order_number_currency_but_till_counts', {
    number,
    currency,
    currency2: own,
  });
  throw new AppError('currency_mismatch', message);
}

/** An unpaid order is due like a credit sale at the till. */
function dueDate(ctx: ServiceContext, saleDate: string, customerId: number | null): string {
  const customer = customerId ? findRow(ctx, 'customers', customerId) : undefined;
  return dueDateFor(saleDate, customer?.payment_terms_days, getSettings(ctx.db).credit.default_terms_days);
}

/**
 * Books an order as a completed sale, with its stock, payment, debt and journal entry. Call it in a transaction. An order of
 * last month belongs to its accounts, unless it is booked anew: its tax may have been declared by then.
 */
export function importOrder(
  run: StoreRun,
  given: MappedOrder,
  customer_id: number | null,
  sale_date = dayOf(run.ctx, given.created_at),
  paid_at = given.created_at,
): { sale: ImportedSale; elsewhere: string[]; warnings: string[] } {
  const { ctx, connection } = run;
  const taxRates = ctx.db.prepare<TaxRate>('SELECT id, rate FROM tax_rates').all();
  const order = withTaxInPrices(run, given, taxRates);
  const { number, total, paid_total: paid, lines } = order;
  const places = warehousesFor(ctx, lines);
  const elsewhere = sentFromElsewhere(ctx, lines, places);
  const header = {
    receipt_no: receiptNo(run, order),
    status: 'completed',
    customer_id,
    total,
    balance_due: total - paid,
    sent_at: order.sent_at,
    paid_on_delivery: paidOnDelivery(order),
  };
  const id = insertRow(ctx, 'sales', {
    ...header,
    ...pick(order, ['subtotal', 'discount_total', 'tax_total', 'created_at']),
    user_id: requireUser(ctx).id,
    warehouse_id: places[0] ?? defaultWarehouseId(ctx),
    paid_total: paid,
    change_due: 0,
    due_date: paid < total ? dueDate(ctx, sale_date, customer_id) : null,
    // Without a payment, nothing else would say that it is for cash on delivery, or by bank transfer.
    note: [
      english('finance.memo.online_order', { number: `#${number}` }),
      paid < total && order.payment_title,
      order.free_delivery,
      ...elsewhere,
      order.note,
    ]
      .filter(Boolean)
      .join(' — '),
    source: 'woocommerce',
    source_ref_id: order.remote_id,
    idempotency_key: saleKey(connection.store_url, order),
    sale_date,
  });

  const warnings: string[] = [];
  const stockSale = { id, receiptNo: header.receipt_no, allowNegative: true };
  const sentOf = lines.map((line, place) =>
    line.product ? addBackWhatHasLeft(run, order, line, place, { id, warehouse_id: places[place]! }) : [],
  );
  const items = lines.map((line, place) => {
    const sent = sentOf[place]!;
    bringWhatIsMissing(ctx, line, places[place]!);
    const line_cost = line.product
      ? takeSoldLine(ctx, line.product, line, { ...stockSale, warehouseId: places[place]!, sent })
      : null;
    const item = { ...saleItem(id, line, taxRates, order.least_amount), line_cost };
    const sale_item_id = insertRow(ctx, 'sale_items', item, false);
    for (const { serials, ...goods } of sent) {
      const pieces = { ...goods, serials, quantity: serials.length, name: line.name };
      sellSerials(ctx, { ...pieces, sale_id: id, sale_item_id, customer_id });
    }
    return item;
  });
  const { cost_total, service_cost } = postedCosts(ctx, items);
  updateRow(ctx, 'sales', id, { cost_total }, false);
  for (const [place, line] of lines.entries()) {
    if (line.product) {
      const sold = { ...line, product_id: line.product.id, name: line.product.name };
      const known = (id: number) =>
        sentOf[place]!.find((sent) => sent.product_id === id)?.serials.length ?? 0;
      for (const { product_id, name, quantity } of numberedGoods(sold, readProduct(ctx, line.product.id)!))
        if (known(product_id) < quantity)
          warnings.push(english('errors.stored.store_order_serial', { number, name }));
      if (!order.completed_at && tookTooMany(ctx, line, places[place]!))
        warnings.push(english('errors.stored.store_order_not_enough', { number, name: line.name }));
      if (line.product.has_variants && !line.variant_id)
        warnings.push(english('errors.stored.store_order_no_variant', { number, name: line.product.name }));
      if (isRestricted(ctx, line.product))
        warnings.push(english('errors.stored.store_order_prescription', { number, name: line.product.name }));
    } else if (line.kind === 'item' && !line.has_parts) {
      warnings.push(english('errors.stored.store_order_unknown_goods', { number, name: line.name }));
    }
  }
  if (paid !== 0) addPayment(ctx, id, order, paid, paid_at);
  if (customer_id) changeAccountBalance(ctx, customer_id, total - paid);
  // Whoever brings the order takes what the website says, which knows of no credit here.
  const { credit_used, balance_due } = findRow(ctx, 'sales', id)!;
  if (credit_used > 0 && isCollectedHere(run, order)) {
    const [credit, rest] = [credit_used, balance_due].map((sum) => decimalText(sum, run.decimals));
    warnings.push(english('errors.stored.store_order_credit_used', { number, credit: credit!, rest: rest! }));
  }
  postJournal(ctx, {
    entry_date: sale_date,
    memo: english('finance.memo.online_order', { number }),
    reference_type: 'sale',
    reference_id: id,
    lines: [
      { account: '1010', debit: paid },
      { account: '1100', debit: total - paid },
      { account: '4200', debit: order.discount_total },
      { account: '4000', credit: total - order.tax_total + order.discount_total },
      { account: '2100', credit: order.tax_total },
      { account: '5000', debit: cost_total },
      { account: '1200', credit: cost_total - service_cost },
      { account: '5200', credit: service_cost },
    ],
  });
  const imported = { connection_id: connection.id, order: number, remote_id: order.remote_id, total };
  audit(ctx, 'woo.order_imported', 'sale', id, null, imported);
  emit(ctx, 'sale.completed', () => salePayload(ctx, id));
  return { sale: { id, ...header }, elsewhere, warnings };
}

/** Nobody brings an order that the customer picks up. */
const paidOnDelivery = ({ on_delivery, is_picked_up }: MappedOrder) =>
  on_delivery && !is_picked_up ? 1 : null;

/** The store only says that money for it was taken, and not where that is. */
export const isCollectedHere = ({ connection }: StoreRun, order: MappedOrder) =>
  order.on_delivery &&
  !carrierCollects({ paid_on_delivery: paidOnDelivery(order) }, connection.options.cash_on_delivery);

/** Whether a customer paid for it here before the store was connected: there was no sale yet to record that against. */
export const wasCollectedBefore = (run: StoreRun, order: MappedOrder) =>
  isCollectedHere(run, order) && order.sent_at !== null && order.sent_at < run.connection.created_at;

/** Whether the till was in use when that was paid, and so has a sale of its own for it. */
export const wasRungUp = (run: StoreRun, order: MappedOrder) =>
  wasCollectedBefore(run, order) &&
  run.ctx.db
    .prepare(`SELECT 1 FROM sales WHERE sale_date = ? AND status <> 'voided' AND source <> 'woocommerce'`)
    .get(dayOf(run.ctx, order.sent_at!)) !== undefined;

function addPayment(
  ctx: ServiceContext,
  sale_id: number,
  { payment_reference }: MappedOrder,
  amount: number,
  created_at: string,
): void {
  const payment = { sale_id, amount, reference: payment_reference.slice(0, 120), created_at };
  insertRow(ctx, 'sale_payments', { ...payment, payment_method_id: onlineMethodId(ctx) }, false);
}

/**
 * Books the payment of an order that came in unpaid, such as a bank transfer, and takes it off the customer's debt. The
 * store asks for the whole order, so what credit on the account or a return has taken off the sale is the customer's
 * again. The carrier knows nothing of such credit either, but doesn't collect what came back by then. Who has paid a part at the
 * till pays only the rest. Returns false where only the shop can tell whether it has that money already.
 */
export function payImportedOrder(run: StoreRun, order: MappedOrder, sale: ImportedSale): boolean {
  const { ctx } = run;
  // Of what is added to a paid order, the store doesn't say who has paid it.
  if (paidToStore(ctx, sale.id) > 0) return true;
  const { total, paid_total, credit_used, balance_due } = findRow(ctx, 'sales', sale.id)!;
  const paidTheRest = wasPaidHere(ctx, sale.id) && (order.on_delivery || balance_due === 0);
  const since = changesSince(ctx, sale.id, order.paid_at);
  const usedThen = paidTheRest ? credit_used - since.credit : 0;
  const notUsed = credit_used - usedThen;
  const paidBefore = paid_total - notUsed;
  // Never what is open here: another computer that books the payment too may not have heard of the return.
  const open = paidTheRest
    ? balance_due + notUsed + since.returned
    : total - paidBefore - (order.on_delivery ? returnedBy(ctx, sale.id, order.paid_at) : 0);
  // The order may have been made smaller since. What its sale is too high by stays open until the shop records it.
  const amount = Math.min(open, order.total - paidBefore);
  if (amount <= 0) return true;
  if (mayHavePaidHere(ctx, sale.id, amount)) return false;
  takeInOnce(run, 'payment', `${order.remote_id}:${amount}`, () =>
    bookPayment(ctx, order, sale.id, { amount, credit_used: usedThen }),
  );
  return true;
}

/**
 * Whether the customer has paid as much here since they ordered, and nobody said for what: that went to their oldest sales. Who
 * pays such a sale to the cent means that one.
 */
const mayHavePaidHere = ({ db }: ServiceContext, saleId: number, amount: number) =>
  db
    .prepare(
      `SELECT 1 FROM sales s JOIN customer_payments p ON p.customer_id = s.customer_id
       WHERE s.id = ?1 AND p.created_at >= s.created_at AND p.sale_id IS NULL AND p.user_id IS NOT NULL AND NOT ${IS_VOIDED}
         AND p.amount - (SELECT TOTAL(amount) FROM customer_payment_allocations
           WHERE customer_payment_id = p.id AND sale_id = s.id) >= ?2
         AND (p.amount = ?2 OR EXISTS (SELECT 1 FROM customer_payment_allocations a JOIN sales o ON o.id = a.sale_id
           WHERE a.customer_payment_id = p.id AND o.balance_due > 0))`,
    )
    .get(saleId, amount) !== undefined;

const returnedBy = ({ db }: ServiceContext, saleId: number, moment: string) =>
  db
    .prepare<{ sum: number }>(
      'SELECT TOTAL(refund_total) AS sum FROM sale_returns WHERE sale_id = ? AND created_at <= ?',
    )
    .get(saleId, moment)!.sum;

/**
 * What returns have taken off the debt since this moment, and how much of the credit that the sale uses it has got since.
 * Nothing where the money for the sale was here by then, or the till has taken some since.
 */
function changesSince({ db }: ServiceContext, saleId: number, moment: string) {
  // The account as it was then. Credit pays the oldest sale first, so a return of another one may have left some to this.
  const sql = `
    WITH charged AS (
      SELECT o.id, o.created_at, o.uuid, o.total
        - (SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = o.id AND created_at <= ?2) AS amount
      FROM sales s JOIN sales o ON o.customer_id = s.customer_id
      WHERE s.id = ?1 AND o.created_at <= ?2 AND IFNULL(o.voided_at, '9') > ?2
    ), debt AS (
      SELECT id, created_at, uuid, MAX(0, amount
        - (SELECT TOTAL(a.amount) FROM customer_payment_allocations a JOIN customer_payments p ON p.id = a.customer_payment_id
          WHERE a.sale_id = charged.id AND p.created_at <= ?2)
        - (SELECT TOTAL(refund_total - payout) FROM sale_returns WHERE sale_id = charged.id AND created_at <= ?2)) AS due
      FROM charged
    )
    SELECT (SELECT TOTAL(refund_total - payout) FROM sale_returns WHERE sale_id = s.id AND created_at > ?2) AS returned,
      s.credit_used - MAX(0, MIN(s.credit_used, (SELECT due FROM debt WHERE id = s.id),
        (SELECT TOTAL(due) FROM debt WHERE (created_at, uuid) >= (s.created_at, s.uuid))
        - (SELECT TOTAL(amount) FROM charged)
        + (SELECT TOTAL(r.refund_total - iif(m.kind = 'credit', 0, r.payout)) FROM sales o
          JOIN sale_returns r ON r.sale_id = o.id LEFT JOIN payment_methods m ON m.id = r.refund_method_id
          WHERE o.customer_id = s.customer_id AND r.created_at <= ?2)
        + (SELECT TOTAL(amount) FROM customer_payments WHERE customer_id = s.customer_id AND created_at <= ?2))) AS credit
    FROM sales s WHERE s.id = ?1 AND NOT EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = ?1)
    AND NOT EXISTS (SELECT 1 FROM customer_payment_allocations a
      JOIN customer_payments p ON p.id = a.customer_payment_id WHERE a.sale_id = ?1 AND p.created_at > ?2)`;
  const changes = db.prepare<{ returned: number; credit: number }>(sql).get(saleId, moment);
  return changes ?? { returned: 0, credit: 0 };
}

/** What the store has been paid for a sale. */
export const paidToStore = ({ db }: ServiceContext, saleId: number) =>
  db
    .prepare<{ paid: number }>(
      `SELECT TOTAL(p.amount) AS paid FROM sale_payments p CROSS JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE p.sale_id = ? AND m.code = '${ONLINE_METHOD}'`,
    )
    .get(saleId)!.paid;

/**
 * What the order came to when its sale was booked, how much of that has come back, and what is still to be paid back of what was
 * paid beyond it.
 */
export function orderedTotals({ db }: ServiceContext, { id, total }: ImportedSale) {
  const { overpaid, returned, paidBack } = db
    .prepare<Record<'overpaid' | 'returned' | 'paidBack', number>>(
      `SELECT TOTAL(line_total) FILTER (WHERE is_overpaid) AS overpaid,
         TOTAL(returned) FILTER (WHERE NOT is_overpaid) AS returned, TOTAL(returned) FILTER (WHERE is_overpaid) AS paidBack
       FROM (SELECT line_total, note IS '${OVERPAID}' AS is_overpaid,
           (SELECT TOTAL(amount) FROM sale_return_items WHERE sale_item_id = i.id) AS returned
         FROM sale_items i WHERE sale_id = ?)`,
    )
    .get(id)!;
  return { ordered: total - overpaid, returned, toPayBack: overpaid - paidBack };
}

/** Such as an order for cash on delivery. A return gives that money back, and a void can't. */
export const wasPaidHere = ({ db }: ServiceContext, saleId: number) =>
  db.prepare('SELECT 1 FROM customer_payment_allocations WHERE sale_id = ?').get(saleId) !== undefined;

function bookPayment(
  ctx: ServiceContext,
  order: MappedOrder,
  id: number,
  { amount, credit_used }: { amount: number; credit_used: number },
): void {
  const sale = findRow(ctx, 'sales', id)!;
  const { customer_id } = sale;
  // Dated by the store, so that two computers that both book it have the same payment.
  addPayment(ctx, id, order, amount, order.paid_at);
  const given_back = sale.credit_used - credit_used;
  updateRow(ctx, 'sales', id, {
    paid_total: sale.paid_total - given_back + amount,
    balance_due: Math.max(0, sale.balance_due + given_back - amount),
    credit_used,
  });
  markForSync(ctx, 'sales', id);
  if (customer_id) changeAccountBalance(ctx, customer_id, -amount);
  postJournal(ctx, {
    entry_date: dayOf(ctx, order.paid_at),
    memo: english('finance.memo.online_order', { number: order.number }),
    reference_type: 'sale',
    reference_id: id,
    lines: [
      { account: '1010', debit: amount },
      { account: '1100', credit: amount },
    ],
  });
  audit(ctx, 'woo.order_paid', 'sale', id, null, { order: order.number, amount });
}

/** Some stores number their orders anew every year, and an order may be booked anew. */
function receiptNo({ ctx, connection }: StoreRun, { number, remote_id }: MappedOrder): string {
  const receipt = `WEB-${connection.id}-${number}`;
  const isUsed = (text: string) => ctx.db.prepare('SELECT 1 FROM sales WHERE receipt_no = ?').get(text);
  if (!isUsed(receipt)) return receipt;
  let free = `${receipt}-${remote_id}`;
  for (let time = 2; isUsed(free); time++) free = `${receipt}-${remote_id}-${time}`;
  return free;
}

/**
 * Goods that a pick list sent for the order are off the stock already. Those that were counted after an order was completed
 * had left by then, whether the store or the till has counted them. Deducted again, they would be missing on both sides.
 * What open orders held was counted here. Returns what the pick lists sent.
 */
function addBackWhatHasLeft(
  run: StoreRun,
  { remote_id, created_at, completed_at }: MappedOrder,
  line: OrderedLine,
  place: number,
  { id, warehouse_id }: Pick<Tables['sales'], 'id'> & { warehouse_id: number },
): SentGoods[] {
  const { ctx } = run;
  const sale = { id, warehouse_id, sold_at: secondsBefore(created_at, CLOCK_ERROR) };
  return stockedGoods(ctx, line).map(({ id: product_id, variant_id, quantity: sold }) => {
    const sent = bringBackSent(ctx, sale, { product_id, variant_id, quantity: sold });
    const quantity = tidyQuantity(sold - sent.quantity);
    if (!completed_at || quantity === 0) return sent;
    const countedAt = lastCounted(run, { product_id, variant_id }, warehouse_id);
    if (!countedAt || completed_at > countedAt) return sent;
    const note = english('finance.memo.sold_before_counted');
    const goods = findRow(ctx, 'products', product_id)!.uuid;
    takeInOnce(run, 'order', `${remote_id}:${place}:${goods}`, () =>
      postingStockValue(ctx, product_id, { memo: note, kind: 'opening' }, () =>
        moveStock(ctx, {
          ...{ product_id, variant_id: variant_id || null, warehouse_id, quantity },
          unit_cost: stockCost(ctx, { product_id, variant_id }),
          movement_type: 'opening_stock',
          reference_type: 'product',
          reference_id: product_id,
          note,
          allow_negative: true,
        }),
      ),
    );
    return sent;
  });
}

/** When stock of the goods was first entered, here or in the store, or later counted on the shelf. */
function lastCounted(
  run: StoreRun,
  { product_id, variant_id }: { product_id: number; variant_id: number },
  warehouseId: number,
): string | null {
  const { ctx } = run;
  const link = variant_id
    ? linkByLocal(run, 'variation', variant_id)
    : linkByLocal(run, 'product', product_id);
  const entered = link?.counted_at ?? firstStocked(ctx, { product_id, variant_id });
  const { counted } = ctx.db
    .prepare<{ counted: string | null }>(
      `SELECT MAX(at) AS counted FROM (
         SELECT IFNULL(i.counted_at, i.applied_at) AS at FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
         WHERE i.product_id = ?1 AND IFNULL(i.variant_id, 0) = ?2 AND c.warehouse_id = ?3 AND i.applied_at IS NOT NULL
         UNION ALL SELECT created_at FROM stock_movements
         WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND warehouse_id = ?3 AND counted)`,
    )
    .get(product_id, variant_id, warehouseId)!;
  return counted && entered && counted < entered ? entered : (counted ?? entered);
}

type OrderedLine = ReturnType<typeof withTillProduct>;

export function withTillProduct(run: StoreRun, ordered: MappedOrderLine) {
  const sold = goodsSold(run, ordered);
  const line = inTillUnits(run, ordered, sold);
  const found = sold && orderedProduct(run.ctx, sold.product_id);
  const product = found && line.has_parts && isSet(found) ? undefined : found;
  const variant =
    product && sold?.variant_id ? findRow(run.ctx, 'product_variants', sold.variant_id) : undefined;
  return {
    ...line,
    product,
    variant_id: variant?.id ?? null,
    cost_price: product ? costOf(run.ctx, product, variant) : 0,
  };
}

/** Two packs of 5 kg are 10 kg of what the till keeps by the kilogram, unless it keeps such packs too. */
export function inTillUnits(
  run: StoreRun,
  line: MappedOrderLine,
  goods: SkuHolder | undefined,
): MappedOrderLine {
  const whole = line.remote_variation_id ? linkOfGoods(run, line.remote_product_id) : undefined;
  if (whole?.entity !== 'product' || whole.local_id !== goods?.product_id) return line;
  const pack = amountInSize(run.ctx, whole.local_id, line.name.replace(line.product_name, ''));
  if (!pack) return line;
  const quantity = tidyQuantity(line.quantity * pack.amount);
  // Beside a quantity of 10, "Rice - 5 kg" would be ten packs to whoever sends them.
  const name = `${line.name} × ${line.quantity} = ${quantity} ${pack.unit}`;
  return { ...line, name, quantity, unit_price: Math.round(line.unit_price / pack.amount) };
}

/** Once a product is deleted for good, the store's orders have only its name. Their sales still know it. */
export function recogniseDeleted(run: StoreRun, { remote_id, lines }: MappedOrder): void {
  const nameless = lines.filter((line) => line.kind === 'item' && !line.remote_product_id && !line.sku);
  const sale = nameless.length > 0 && importedSale(run, remote_id);
  if (!sale) return;
  const sold = run.ctx.db.prepare<SkuHolder>(
    'SELECT product_id, variant_id FROM sale_items WHERE sale_id = ? AND name = ? AND product_id IS NOT NULL',
  );
  for (const line of nameless) line.sold_before = sold.get(sale.id, line.name);
}

/**
 * Plugins for sets list the parts as lines of their own: at no price beside that of the set, or at theirs beside a set at none.
 */
export function recogniseParts(run: StoreRun, { lines }: MappedOrder): void {
  const sold = lines
    .filter(({ kind }) => kind === 'item')
    .map((line) => ({ line, goods: withTillProduct(run, line) }));
  for (const { line, goods } of sold) {
    if (!goods.product || !isSet(goods.product)) continue;
    const others = sold.filter((other) => (other.line.line_total === 0) !== (line.line_total === 0));
    const isListed = ({ id, quantity }: { id: number; quantity: number }) =>
      others.reduce((sum, other) => sum + (other.goods.product?.id === id ? other.goods.quantity : 0), 0) >=
      quantity;
    const parts = stockedGoods(run.ctx, goods);
    line.has_parts = parts.length > 0 && parts.every(isListed);
  }
}

/**
 * What a line has sold: by its link, then by its SKU. A variation without a partner may be of a product that is counted
 * as a whole here; of one with variants, nothing tells which it is.
 */
export function goodsSold(
  run: StoreRun,
  { remote_product_id, remote_variation_id, sku, product_name, sold_before }: MappedOrderLine,
): SkuHolder | undefined {
  if (sold_before) return sold_before;
  const { ctx } = run;
  const linked = (id: number | null): SkuHolder | undefined => {
    const link = linkOfGoods(run, id);
    if (link?.entity === 'product') return { product_id: link.local_id, variant_id: null };
    const variant = link && findRow(ctx, 'product_variants', link.local_id);
    return variant && { product_id: variant.product_id, variant_id: variant.id };
  };
  const goods = linked(remote_variation_id);
  if (goods) return goods;
  const product = linked(remote_product_id);
  if (!remote_variation_id) return product ?? productBySku(ctx, { sku }, product_name);
  return [productBySku(ctx, { sku }, product_name), product].find(
    (goods) => goods && (goods.variant_id || !findRow(ctx, 'products', goods.product_id)?.has_variants),
  );
}

type TaxRate = Pick<Tables['tax_rates'], 'id' | 'rate'>;

/**
 * The order with the till's products. A store where nobody has set up taxes asks for a price with its tax in it as for any other,
 * and the shop owes that tax all the same. The delivery is taxed like the goods.
 */
function withTaxInPrices(run: StoreRun, order: MappedOrder, rates: readonly TaxRate[]) {
  const lines = order.lines.map((line) => withTillProduct(run, line));
  if (order.tax_total !== 0 || !leavesTaxOut(run)) return { ...order, lines };
  const rateOf = ({ product }: OrderedLine) =>
    product?.tax_inclusive ? (rates.find(({ id }) => id === product.tax_rate_id)?.rate ?? 0) : 0;
  const goods = lines.filter(({ kind }) => kind === 'item');
  const sumOf = (amounts: readonly number[]) => amounts.reduce((sum, amount) => sum + amount, 0);
  const share =
    sumOf(goods.map((line) => taxInInclusive(line.line_total, rateOf(line)))) /
    (sumOf(goods.map(({ line_total }) => line_total)) || 1);
  const taxed = lines.map((line): OrderedLine => {
    const isDelivery = line.kind === 'shipping' || (line.kind === 'fee' && line.line_total > 0);
    const tax_amount = isDelivery
      ? Math.round(line.line_total * share)
      : taxInInclusive(line.line_total, rateOf(line));
    const withoutTax = (amount: number) => Math.round(amount * (1 - tax_amount / (line.line_total || 1)));
    const { unit_price, discount_amount } = line;
    return {
      ...line,
      tax_amount,
      unit_price: withoutTax(unit_price),
      discount_amount: withoutTax(discount_amount),
    };
  });
  const tax_total = sumOf(taxed.map(({ tax_amount }) => tax_amount));
  const discount_total = sumOf(taxed.map(({ discount_amount }) => discount_amount));
  return {
    ...order,
    lines: taxed,
    tax_total,
    discount_total,
    subtotal: order.total - tax_total + discount_total,
  };
}

/**
 * The store names no rate, and what its rounded tax comes to would give each order one of its own in the tax report. So
 * it is the rate of the product, or else another of the till's, that makes this tax to the cent, or to the least that the
 * store counts in. The till may have learned of a new rate before or after the store: then it is the roundest that does.
 */
function taxRateOf(
  { product, tax_amount }: OrderedLine,
  net: number,
  rates: readonly TaxRate[],
  leastAmount: number,
): number {
  if (net === 0 || tax_amount === 0) return 0;
  const exact = (tax_amount / net) * 100;
  const distance = ({ id, rate }: TaxRate) => (id === product?.tax_rate_id ? -1 : Math.abs(rate - exact));
  const known = rates.toSorted((one, other) => distance(one) - distance(other)).map(({ rate }) => rate);
  const round = [1, 2, 10].map((parts) => Math.round(exact * parts) / parts);
  const makesTax = (rate: number) => Math.abs((net * rate) / 100 - tax_amount) <= leastAmount;
  return [...known, ...round].find(makesTax) ?? Math.round(exact * 100) / 100;
}

function saleItem(sale_id: number, line: OrderedLine, taxRates: readonly TaxRate[], leastAmount: number) {
  const net = line.unit_price * line.quantity - line.discount_amount;
  return {
    ...pick(line, ['variant_id', 'name', 'sku', 'quantity', 'unit_price', 'cost_price']),
    ...pick(line, ['discount_amount', 'tax_amount', 'line_total']),
    sale_id,
    product_id: line.product?.id ?? null,
    own_discount: line.discount_amount,
    tax_rate: taxRateOf(line, net, taxRates, leastAmount),
    note: line.kind === 'item' ? null : line.kind,
  };
}

/** Inactive, so that the till never offers it. */
export function onlineMethodId(ctx: ServiceContext): number {
  const stored = ctx.db
    .prepare<{ id: number }>('SELECT id FROM payment_methods WHERE code = ?')
    .get(ONLINE_METHOD);
  if (stored) return stored.id;
  const method = {
    code: ONLINE_METHOD,
    name: documentTranslator(ctx.db).t('settings.section.online-store'),
    kind: 'online',
    is_active: false,
    sort_order: 900,
  };
  const id = insertRow(ctx, 'payment_methods', method, false);
  markForSync(ctx, 'payment_methods', id);
  return id;
}
