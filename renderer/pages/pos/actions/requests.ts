/*
 * Builds what the till sends to take payment for a cart. checkoutRequest joins the priced lines
 * and amounts with the sale's own references and the tenders, and leaves the lines to
 * requestLines. Both only read their arguments and call nothing, so the same cart and tenders give
 * the same request.
 */
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { SaleLine } from '../sale/lines.ts';
import type { PricedSale } from '../sale/pricing.ts';
import { isDepositCart, type Sale } from '../sale/sale.ts';
import type { TillTender } from '../sale/tenders.ts';

type CheckoutRequest = ChannelInput<'sales.checkout'>;

/**
 * Without what only the screen needs. Some of that changes whenever others sell the same goods, and a request that is sent
 * again after a lost answer is known by its content: another one would lay the cart by twice.
 */
export function requestLines(lines: readonly SaleLine[]): CheckoutRequest['lines'] {
  // Fields not named here pass through the rest spread, so a new one on SaleLine is sent too
  // unless it is dropped here. A missing discount becomes 0, while a tax rate of 0 stays 0 and
  // only null turns into undefined.
  return lines.map(
    ({
      product: _product,
      collection_id: _collection,
      track_serials: _numbered,
      numbered_parts: _inSet,
      has_variants: _inVariants,
      open_price: _mayChange,
      today,
      agreed: _agreed,
      available: _stock,
      tax_on_top: _onTop,
      price_agreed: _promisedPrice,
      ...line
    }) => ({
      ...line,
      laid_by: today && true,
      modifiers: line.modifiers ? [...line.modifiers] : undefined,
      discount_amount: line.discount_amount ?? 0,
      discount_percent: line.discount_percent ?? 0,
      tax_rate: line.tax_rate ?? undefined,
      tax_inclusive: line.tax_inclusive ?? undefined,
      unit_allow_decimal: line.unit_allow_decimal == null ? null : Number(line.unit_allow_decimal),
    }),
  );
}

export function checkoutRequest(
  sale: Sale,
  priced: PricedSale,
  tenders: readonly TillTender[],
): CheckoutRequest {
  // Lines and amounts come from the priced sale, references from the sale itself. Zero points are
  // left out. Only the first work's max_amount is sent, which currentBill may have set to what the
  // cashier saw as owed.
  return {
    lines: requestLines(priced.lines),
    coupon_code: isDepositCart(sale) ? null : sale.couponCode,
    payments: tenders.map(({ method, card: _, ...tender }) => ({
      payment_method_id: method.id,
      ...tender,
    })),
    paid_earlier: priced.paidEarlier,
    still_owed: sale.work[0]?.bill.max_amount,
    customer_id: sale.customer?.id,
    order_discount_amount: priced.orderDiscount,
    order_discount_reason: sale.orderDiscount?.reason,
    redeem_points: priced.pointsSpent || undefined,
    note: sale.orderType,
    held_sale_id: sale.held?.id,
    idempotency_key: sale.idempotencyKey ?? undefined,
    invoice_id: sale.quote?.id,
    quoted_total: sale.quote?.total,
  };
}
