/*
 * Writes quotes: saves them with their lines, changes their custom fields and cancels them. A save
 * first prices the lines from the goods and the quote's earlier lines, then settles dates and
 * totals and writes the header, the lines, the custom fields and the audit entry in one
 * transaction, so a failure in between leaves no half-written quote. Cancelling and custom fields
 * follow the same pattern of check, write and audit. The status checks look at the stored status,
 * so a quote past its last day can still be edited or cancelled.
 */
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { DEFAULT_VALIDITY_DAYS, isOpenStatus } from '../../../shared/quotes/quotes.ts';
import { type CartLine, computeCartTotals } from '../../../shared/sales/cart.ts';
import { validateLinePrice } from '../../../shared/sales/lineProblems.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { groupOf, memberPrice } from '../customers/groupPrices.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { assertWholeUnits, requireGoods } from '../inventory/goods.ts';
import { today } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getInvoice, readInvoice } from './quotes.ts';
import type { Invoice, InvoiceWithItems } from './records.ts';

type QuoteInput = ChannelData<'invoices.save'>;

/** Writes a new quote, or replaces the lines and terms of one that is neither fulfilled nor cancelled. */
export function saveInvoice(ctx: ServiceContext, input: QuoteInput): InvoiceWithItems {
  const user = requireUser(ctx);
  const { customer_id, order_discount_amount = 0, order_discount_percent = 0 } = input;
  // This has to come before the old lines are deleted below, because it reads their list prices.
  const lines = priceLines(ctx, input);
  return ctx.db.transaction(() => {
    const stored = input.id ? requireEditable(ctx, input.id) : undefined;
    if (requireRow(ctx, 'customers', customer_id, msg('errors.missing.customer')).is_walk_in) {
      throw invalid(msg('errors.invoices.choose_named_customer_quote_not_walk'), { field: 'customer' });
    }
    // What the caller leaves out keeps its stored value, and only a new quote falls back to today
    // and the default validity. Moving just the issue date beyond the stored last day is therefore
    // refused, while a quote that ends on its issue date passes.
    const issue_date = input.issue_date ?? stored?.issue_date ?? today(ctx);
    const valid_until =
      input.valid_until ?? stored?.valid_until ?? addDays(issue_date, DEFAULT_VALIDITY_DAYS);
    if (valid_until < issue_date) {
      throw invalid(msg('errors.invoices.expiry_date_cannot_before_invoice_date'), { field: 'valid_until' });
    }
    // The line results are split off so that the rest can be spread into the invoices row as
    // columns. They are matched to the priced lines by position later.
    const { lines: lineTotals, ...totals } = computeCartTotals(lines, {
      orderDiscountAmount: order_discount_amount,
      orderDiscountPercent: order_discount_percent,
    });
    // The discounts are added back before the comparison, so a discount cannot bring an excessive
    // amount under the limit: 10 over it before a discount of 20 is still refused.
    if (totals.total + totals.discount_total > LARGEST_AMOUNT)
      throw invalid(msg('errors.sales.amount_too_large'));
    const terms = {
      customer_id,
      issue_date,
      valid_until,
      ...totals,
      order_discount_amount,
      order_discount_percent,
      note: input.note ?? null,
    };

    const invoice_no = stored?.invoice_no ?? nextDocumentNumber(ctx, 'invoice');
    // Status and user are set only on insertion, so editing a sent quote leaves it sent and keeps
    // the user who first prepared it.
    const id =
      stored?.id ?? insertRow(ctx, 'invoices', { ...terms, invoice_no, status: 'draft', user_id: user.id });
    if (stored) {
      // Its lines are replaced, also where nothing else changes.
      updateRow(ctx, 'invoices', id, { ...terms, ordered_at: now() });
      ctx.db.prepare('DELETE FROM invoice_items WHERE invoice_id = ?').run(id);
    }
    for (const [position, line] of lines.entries()) {
      // The discount amount comes from the computed totals and not from what was typed, since it
      // includes the line's share of the order discount. The key and minimum price serve only the
      // calculation and are not stored. The position becomes the sort order by which getInvoice
      // returns the lines.
      const item = {
        ...pick(line, ['product_id', 'variant_id', 'name', 'sku', 'quantity', 'unit_price', 'note']),
        ...pick(line, ['discount_percent', 'tax_rate', 'tax_inclusive', 'list_price']),
        ...pick(lineTotals[position]!, ['discount_amount', 'tax_amount', 'line_total']),
      };
      insertRow(ctx, 'invoice_items', { ...item, invoice_id: id, sort_order: position }, false);
    }
    saveValuesForId(ctx, 'invoices', id, input.custom_fields, { creating: !stored });
    audit(ctx, stored ? 'invoice.updated' : 'invoice.created', 'invoice', id, stored, {
      invoice_no,
      total: totals.total,
      items: lines.length,
      customer_id,
    });
    return getInvoice(ctx, id);
  });
}

function requireEditable(ctx: ServiceContext, id: number): Tables['invoices'] {
  const stored = requireRow(ctx, 'invoices', id, msg('errors.missing.invoice'));
  if (isOpenStatus(stored.status)) return stored;
  const message = msg('errors.invoices.invoice_invoice_no_no_longer_changed', {
    invoice_no: stored.invoice_no,
  });
  throw new AppError('invoice_closed', message, { status: stored.status });
}

/** A line costs what was typed, or else the shelf price: a quote takes no group price and no promotion. */
function priceLines(ctx: ServiceContext, input: Pick<QuoteInput, 'id' | 'customer_id' | 'lines'>) {
  if (input.lines.length === 0) throw invalid(msg('errors.invoices.add_least_one_item_quote'));
  const group = groupOf(ctx, input.customer_id);
  const taxRate = ctx.db.prepare<{ rate: number }>('SELECT rate FROM tax_rates WHERE id = ?');
  // A product may stand on several lines of the quote, and MIN picks its lowest earlier list
  // price, or null when it was not there. IS also matches a null variant, which = would not.
  const quotedBefore = ctx.db.prepare<{ list_price: number | null }>(
    'SELECT MIN(list_price) AS list_price FROM invoice_items WHERE invoice_id = ? AND product_id = ? AND variant_id IS ?',
  );
  return input.lines.map((asked, position) => {
    const missing = msg('errors.missing.product_line_index', { index: String(position + 1) });
    const goods = requireGoods(ctx, asked, missing);
    const { product, variant, name, sku, selling_price } = goods;
    // A typed price of 0 counts as typed, because ?? passes over only null and undefined. A
    // minimum of 500 with a group price of 450 becomes 450, while an empty or zero minimum stays
    // as it is. For the list price, goods quoted earlier at 900 keep 900 when the shelf price
    // rises to 1000, and take 800 when it falls to 800.
    const line = {
      key: `line-${position}`,
      product_id: product.id,
      variant_id: variant?.id ?? null,
      name,
      sku,
      quantity: tidyQuantity(asked.quantity),
      unit_price: asked.unit_price ?? selling_price,
      discount_amount: asked.discount_amount ?? 0,
      discount_percent: asked.discount_percent ?? 0,
      tax_rate: taxRate.get(product.tax_rate_id)?.rate ?? 0,
      tax_inclusive: product.tax_inclusive === 1,
      note: asked.note ?? null,
      // The till charges the customer's group price even where that is lower.
      minimum_price: product.minimum_price && Math.min(product.minimum_price, memberPrice(ctx, goods, group)),
      // Whoever adds something to a quote gives nothing away on the goods that it offered before.
      list_price: Math.min(
        selling_price,
        quotedBefore.get(input.id, product.id, variant?.id ?? null)?.list_price ?? selling_price,
      ),
    } satisfies CartLine;
    // The check needs the finished line, with its lowered minimum and fallback price. The first
    // line with a problem ends the whole save before anything is written.
    const err = validateLinePrice(line);
    if (err) throw invalid(msg('errors.sales.line_name_err', { line_name: line.name, err }));
    // The till would refuse it once the customer has agreed.
    assertWholeUnits(ctx, line, line.quantity);
    return line;
  });
}

/** Custom fields stay editable whatever the quote's status. */
export function saveInvoiceCustomFields(
  ctx: ServiceContext,
  { id, custom_fields = {} }: ChannelData<'invoices.saveCustomFields'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    // The row itself is not used: the call only makes sure that the quote exists before values are
    // attached to its id.
    requireRow(ctx, 'invoices', id, msg('errors.missing.invoice'));
    saveValuesForId(ctx, 'invoices', id, custom_fields, { creating: false });
    audit(ctx, 'custom_fields.updated', 'invoice', id);
  });
}

export function cancelInvoice(ctx: ServiceContext, input: ChannelData<'invoices.cancel'>): Invoice {
  const user = requireUser(ctx);
  // A reason of nothing but spaces is refused like an empty one, and the trimmed text is what gets
  // stored and audited.
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.invoices.give_reason_cancelling_quote'));
  return ctx.db.transaction(() => {
    // The joined read also supplies the receipt number that the refusal of a fulfilled quote
    // names. The status taken here is the one before the update, which the audit entry needs as
    // its earlier state.
    const { id, invoice_no, status, sale_id, receipt_no, total } = readInvoice(ctx, input.id);
    if (status === 'cancelled') {
      const message = msg('errors.invoices.invoice_invoice_no_already_cancelled', { invoice_no });
      throw new AppError('invoice_cancelled', message);
    }
    if (status === 'fulfilled') {
      const message = msg('errors.invoices.became_sale_void_instead', {
        invoice_no,
        receipt_no: receipt_no ?? '',
      });
      throw new AppError('invoice_fulfilled', message, { sale_id });
    }
    updateRow(ctx, 'invoices', id, {
      status: 'cancelled',
      cancelled_at: now(),
      cancel_reason: reason,
      cancelled_by: user.id,
    });
    const cancelled = { invoice_no, reason, cancelled_by: user.id, cancelled_by_name: user.full_name, total };
    audit(ctx, 'invoice.cancelled', 'invoice', id, { status }, cancelled);
    return readInvoice(ctx, id);
  });
}
