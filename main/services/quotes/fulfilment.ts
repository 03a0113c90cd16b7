import type { CustomFieldValues } from '../../../shared/customFields/definition.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { OPEN_HELD_SALES } from '../../db/heldSales.ts';
import { requireRow, updateRow } from '../../db/rows.ts';
import { SYNCED_COLUMNS, saleOfWork } from '../../db/syncedColumns.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { may } from '../../may.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { formFields, valuesFor } from '../customFields/answers.ts';
import { GOODS_COST } from '../inventory/goods.ts';
import { assertVisible } from '../users/visibility.ts';
import { getInvoice, readInvoice } from './quotes.ts';
import type { Invoice, QuoteCart } from './records.ts';

/** An open quote as a cart for the till, at the quoted prices. Writes nothing. */
export function invoiceToCart(ctx: ServiceContext, id: number): QuoteCart {
  const { invoice, items } = getInvoice(ctx, id);
  assertOpen(ctx, invoice);
  const goods = ctx.db
    .prepare<Pick<Tables['products'], 'id' | 'cost_price' | 'track_stock' | 'minimum_price'>>(
      `SELECT i.id, ${GOODS_COST} AS cost_price, p.track_stock, p.minimum_price
       FROM invoice_items i JOIN products p ON p.id = i.product_id LEFT JOIN product_variants v ON v.id = i.variant_id
       WHERE i.invoice_id = ?`,
    )
    .all(id);
  const goodsOfItem = new Map(goods.map((row) => [row.id, row]));
  const lines = items.map((item) => {
    const product = goodsOfItem.get(item.id);
    return {
      key: `invoice-${id}-${item.id}`,
      ...pick(item, ['product_id', 'variant_id', 'name', 'sku', 'quantity', 'unit_price']),
      ...pick(item, ['discount_amount', 'tax_rate', 'tax_inclusive', 'note']),
      batch_id: null,
      // Also on a lay-by, where goods at the price of the shelf follow that when it falls.
      own_price: item.unit_price !== item.list_price,
      discount_percent: 0,
      cost_price: product?.cost_price ?? 0,
      track_stock: product?.track_stock === 1,
      minimum_price: product?.minimum_price ?? null,
    };
  });
  return {
    invoice_id: id,
    invoice_no: invoice.invoice_no,
    customer_id: invoice.customer_id,
    customer_name: invoice.customer_name ?? '',
    note: invoice.note,
    order_discount_amount: 0,
    order_discount_percent: 0,
    quoted_total: invoice.total,
    custom_fields: carriedToSale(ctx, invoice.uuid),
    lines,
  };
}

/** The quote's answers for the sale's custom fields of the same key and type that this user may fill in. */
function carriedToSale(ctx: ServiceContext, invoiceUuid: string): CustomFieldValues {
  try {
    const saleFields = formFields(ctx, 'sales').filter((field) => field.editable);
    if (saleFields.length === 0) return {};
    const types = new Map(formFields(ctx, 'invoices').map((field) => [field.field_key, field.field_type]));
    const answers = valuesFor(ctx, 'invoices', invoiceUuid);
    return Object.fromEntries(
      saleFields.flatMap(({ field_key, field_type }) => {
        const answer = types.get(field_key) === field_type ? answers[field_key] : null;
        return answer === null || answer === undefined ? [] : [[field_key, answer]];
      }),
    );
  } catch {
    // A user who may not see the fields of sales or of quotes still gets the cart.
    return {};
  }
}

/** No supervisor can stand in for this right, and a quote that the cashier may not open is not theirs to use up. */
export function assertMaySell(ctx: ServiceContext, id: number): void {
  const permission = 'invoice.convert';
  if (!may(ctx, permission)) {
    throw new AppError('forbidden', msg('errors.invoices.not_allowed_convert'), { permission }, 403);
  }
  const invoice = readInvoice(ctx, id);
  assertVisible(ctx, 'invoice', invoice.user_id);
  assertOpen(ctx, invoice);
}

/** The quote that was laid by, for as long as nobody has cancelled it or sold it in another way. */
export function openLaidBy(
  { db }: ServiceContext,
  uuid: string | null | undefined,
): Tables['invoices'] | undefined {
  return db
    .prepare<Tables['invoices']>(`SELECT * FROM invoices WHERE uuid = ? AND status IN ('draft', 'sent')`)
    .get(uuid ?? null);
}

/** Called by checkout inside its transaction, so that a quote that can't be sold refuses the whole sale. */
export function markFulfilled(ctx: ServiceContext, id: number, saleId: number): Invoice {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const invoice = readInvoice(ctx, id);
    const sale = requireRow(ctx, 'sales', saleId, msg('errors.missing.sale'));
    if (sale.status === 'voided') throw invalid(msg('errors.invoices.sale_voided_so_cannot_fulfil_quote'));
    updateRow(ctx, 'invoices', id, { status: 'fulfilled', sale_id: saleId, fulfilled_at: now() });
    const { invoice_no, status, total } = invoice;
    const fulfilled = { invoice_no, sale_id: saleId, receipt_no: sale.receipt_no, total };
    audit(ctx, 'invoice.fulfilled', 'invoice', id, { status }, fulfilled);
    return readInvoice(ctx, id);
  });
}

/**
 * Reopens the quote that a sale fulfilled, inside the transaction that voids the sale. Where another computer sold it
 * too before it heard of this sale, the quote stays fulfilled, by that one.
 */
export function unfulfil(ctx: ServiceContext, saleId: number): void {
  const quote = ctx.db
    .prepare<Tables['invoices'] & { other: number | null }>(
      `SELECT q.*, ${saleOfWork(SYNCED_COLUMNS.invoices!.sold!, 'q.uuid', '?1')} AS other
       FROM invoices q WHERE q.sale_id = ?1 AND q.status = 'fulfilled'`,
    )
    .get(saleId);
  if (!quote) return;
  if (quote.other) {
    updateRow(ctx, 'invoices', quote.id, { sale_id: quote.other });
    return;
  }
  const status = quote.sent_at ? 'sent' : 'draft';
  updateRow(ctx, 'invoices', quote.id, { status, sale_id: null, fulfilled_at: null });
  const before = { status: 'fulfilled', sale_id: saleId };
  audit(ctx, 'invoice.reopened', 'invoice', quote.id, before, { invoice_no: quote.invoice_no, status });
}

function assertOpen({ db }: ServiceContext, invoice: Invoice): void {
  const { effective_status, invoice_no, sale_id, valid_until } = invoice;
  if (effective_status === 'cancelled') {
    const message = msg('errors.invoices.invoice_invoice_no_cancelled', { invoice_no });
    throw new AppError('invoice_cancelled', message);
  }
  if (effective_status === 'fulfilled') {
    const message = msg('errors.invoices.invoice_invoice_no_already_become_sale', { invoice_no });
    throw new AppError('invoice_fulfilled', message, { sale_id });
  }
  const layby = db
    .prepare<{ reference: string }>(`SELECT reference FROM ${OPEN_HELD_SALES} WHERE quote_uuid = ?`)
    .get(invoice.uuid);
  if (layby) throw invalid(msg('errors.invoices.laid_by', { invoice_no, ...layby }));
  if (effective_status === 'expired') {
    const message = msg('errors.invoices.invoice_invoice_no_expired_valid_until', {
      invoice_no,
      valid_until,
    });
    throw new AppError('invoice_expired', message, { valid_until });
  }
}
