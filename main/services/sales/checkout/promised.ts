import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { type CartLine, netOfGoods } from '../../../../shared/sales/cart.ts';
import type { ServiceContext } from '../../../context.ts';
import { storedCart } from '../../../db/heldSales.ts';
import { findRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { openLaidBy } from '../../quotes/fulfilment.ts';
import { workChanged } from '../../tradeWork/till.ts';

/** A line of the held sale, the lay-by or the quote that a sale rings up. */
type PromisedLine = Pick<
  CartLine,
  'product_id' | 'variant_id' | 'quantity' | 'unit_price' | 'discount_amount' | 'discount_percent'
> &
  Partial<GivenEarlier> & { name?: string };

/** Which promotion, or who, gave the discount that a lay-by began with, and what anybody paid for its goods or a quote's then. */
export type GivenEarlier = {
  promotion_id: number | null;
  approved_by: number | null;
  list_price: number | null;
  /** Whether the agreed price has its tax in it. */
  tax_inclusive: boolean | null;
  /** Then it was the shop's price, and nobody's gift. */
  is_group_price?: boolean;
};

export type Promised = {
  /** Their quantities are what is left of the promise. */
  lines: PromisedLine[];
  /** A parked sale only keeps its goods; its prices are today's. */
  withPrices: boolean;
  /** Creating a lay-by tested its prices and discounts. A quote's were typed, so whoever sells below needs the right. */
  tested: boolean;
  /** The uuid of the quote, which may call its goods what the customer calls them. */
  quote: string | null;
  /** Since when its goods have been kept for the customer, and perhaps off the shelf. */
  keptSince?: string;
};

export type UsedPromise = { terms: 'goods' | 'price' | 'tested_price'; given?: Partial<GivenEarlier> };

export function promisedByHeldSale(
  ctx: ServiceContext,
  held: Pick<Tables['held_sales'], 'cart_json' | 'layby' | 'created_at' | 'quote_uuid'> | null | undefined,
): Promised {
  const layby = Boolean(held?.layby);
  const lines = held ? storedCart(ctx.db, held.cart_json) : [];
  const quote = openLaidBy(ctx, held?.quote_uuid)?.uuid ?? null;
  return { lines, withPrices: layby, tested: layby, quote, keptSince: held?.created_at };
}

/** Refuses a quote that was changed after the till had loaded it: the customer would be asked for the earlier sum. */
export function promisedByQuote(ctx: ServiceContext, quoteId: number, shownTotal?: number): Promised {
  const quote = findRow(ctx, 'invoices', quoteId);
  if (quote && shownTotal !== undefined && quote.total !== shownTotal) throw workChanged(quote.invoice_no);
  const lines = ctx.db
    .prepare<Omit<PromisedLine, 'tax_inclusive'> & { tax_inclusive: number }>(
      `SELECT product_id, variant_id, name, quantity, unit_price, discount_amount, list_price, tax_inclusive
       FROM invoice_items WHERE invoice_id = ?`,
    )
    .all(quoteId)
    .map((line) => ({ ...line, tax_inclusive: line.tax_inclusive === 1 }));
  return { lines, withPrices: true, tested: false, quote: quote?.uuid ?? null };
}

/**
 * What was promised of these goods: them alone, or also the price that they are sold at now. Each promise is used up
 * once. What was promised can be paid whatever became of the product since.
 */
export function usePromise(line: CartLine, { lines, withPrices, tested }: Promised): UsedPromise | null {
  const same = lines
    .filter(
      (one) =>
        one.product_id === line.product_id &&
        // A quote that named no variant promised any of them.
        (!one.variant_id || one.variant_id === line.variant_id) &&
        line.quantity <= one.quantity,
    )
    // The nearest price and quantity first, so that this line leaves the others' promises alone.
    .sort((a, b) => netOfUnit(b) - netOfUnit(a) || a.quantity - b.quantity);
  // Promotions are the shop's own offers and come on top.
  const asked = netOfUnit(line.promotion_id ? { ...line, discount_amount: 0, discount_percent: 0 } : line);
  // What is sold at today's price needs no promise of another one.
  const keepsPrice = withPrices && line.base_price == null;
  const kept = keepsPrice && same.find((one) => asked >= netOfUnit(one));
  const used = kept || same[0];
  if (!used) return null;
  used.discount_amount = roundMoney((used.discount_amount ?? 0) * (1 - line.quantity / used.quantity));
  used.quantity = tidyQuantity(used.quantity - line.quantity);
  if (!kept) return { terms: 'goods' };
  // Nobody gave anything away who quoted the price of that day.
  const atListPrice = kept.list_price != null && asked >= kept.list_price;
  return { terms: tested || atListPrice ? 'tested_price' : 'price', given: kept };
}

const netOfUnit = (line: PromisedLine) => roundMoney(netOfGoods(line) / line.quantity);

export function quotedName({ product_id, name }: CartLine, { lines, quote }: Promised): string | null {
  return quote && lines.some((one) => one.product_id === product_id && one.name === name) ? name : null;
}
