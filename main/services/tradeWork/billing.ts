/** What the trades' providers build their lists and bills from. */

import { getProfile } from '../../../shared/business/resolution.ts';
import { searchWords } from '../../../shared/fold.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { wordKey } from '../../../shared/i18n/wordKey.ts';
import { priceWithTax, roundMoney } from '../../../shared/money.ts';
import type { CartLine } from '../../../shared/sales/cart.ts';
import type { ServiceSku } from '../../../shared/tradeWork/serviceSkus.ts';
import type { TradeSource } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { contains, type SearchedColumns } from '../../db/like.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound } from '../../errors.ts';
import { getSettings } from '../settings/settings.ts';
import type { TradeBill } from './records.ts';

/**
 * A cart line for a service charge or a deposit: no stock and, unless `extra` has others, the tax and the cost of its
 * product. Prices of work have their tax in them.
 */
export function serviceLine(
  productId: number,
  key: string,
  name: string,
  quantity: number,
  unitPrice: number,
  extra: Partial<CartLine> & { source: TradeSource },
): CartLine {
  return {
    key,
    product_id: productId,
    variant_id: null,
    batch_id: null,
    name,
    sku: null,
    quantity,
    unit_price: unitPrice,
    discount_amount: 0,
    discount_percent: 0,
    tax_rate: null,
    tax_inclusive: true,
    note: null,
    track_stock: false,
    minimum_price: null,
    ...extra,
  };
}

/** The deposit to take on the work `ref`, on which `max` is still owed. */
export function depositAmount(amount: number | null | undefined, max: number, ref: string): number {
  const deposit = roundMoney(amount ?? 0);
  if (max <= 0) throw invalid(msg('errors.trade.nothing_owing', { ref }));
  if (deposit <= 0) throw invalid(msg('errors.trade.deposit_amount_required'));
  if (deposit > max) throw invalid(msg('errors.trade.deposit_more_than_owing', { ref }));
  return deposit;
}

type BilledWork = Pick<TradeSource, 'kind' | 'id'> &
  Pick<TradeBill, 'ref' | 'title' | 'customer_id' | 'customer_name'>;

/** The whole bill of a deposit, which is the same in every trade. */
export function depositBill(
  { kind, id, ref, title, customer_id, customer_name }: BilledWork,
  productId: number,
  amount: number | null | undefined,
  owing: number,
): TradeBill {
  const due = depositAmount(amount, owing, ref);
  const source: TradeSource = { kind, id, part: 'deposit' };
  return {
    source,
    ref,
    title,
    customer_id,
    customer_name,
    lines: [serviceLine(productId, `deposit-${id}`, `Deposit on ${ref}`, 1, due, { source, tax_rate: 0 })],
    prior_discount: 0,
    deposit_credit: 0,
    due,
    owing_after: owing - due,
    max_amount: owing,
  };
}

export type BilledProduct = Tables['products'] & { tax_rate: number };

export type PricedProduct = Pick<BilledProduct, 'minimum_price' | 'tax_rate' | 'tax_inclusive'>;

/** A catalogue product that work is billed as, with its tax rate (0 when it has none). It may be deleted since. */
export function billedProduct(ctx: ServiceContext, id: number): BilledProduct {
  const product = ctx.db
    .prepare<BilledProduct>(
      `SELECT p.*, COALESCE(t.rate, 0) AS tax_rate FROM products p LEFT JOIN tax_rates t ON t.id = p.tax_rate_id
       WHERE p.id = ?`,
    )
    .get(id);
  if (!product) throw notFound(msg('errors.missing.product'));
  return product;
}

/** What no discount of the till may go below, with the tax in it, as the prices of work have. */
export function minimumWithTax(product: PricedProduct): number | null {
  return product.minimum_price === null ? null : priceWithTax(product.minimum_price, product);
}

/** The id of the product that a trade sells its work through, created on first use. It has no tax until the shop gives it one. */
export function ensureServiceProduct(ctx: ServiceContext, name: string, sku: ServiceSku): number {
  const product = ctx.db
    .prepare<{ id: number; deleted_at: string | null }>('SELECT id, deleted_at FROM products WHERE sku = ?')
    .get(sku);
  if (!product) {
    return insertRow(ctx, 'products', {
      name,
      sku,
      product_type: 'service',
      cost_price: 0,
      selling_price: 0,
      track_stock: false,
      is_active: true,
      allow_price_override: true,
      search_text: searchWords(`${name} ${sku}`),
    });
  }
  // A deleted product keeps its SKU and can't be sold, which would leave the trade unable to charge anything.
  if (product.deleted_at) updateRow(ctx, 'products', product.id, { deleted_at: null, is_active: true });
  return product.id;
}

/** A condition to append to a WHERE clause: one of the columns contains the text. Empty for a blank search. */
export function workSearch(search: string, columns: SearchedColumns): { sql: string; args: string[] } {
  const text = search.trim();
  if (!text) return { sql: '', args: [] };
  const [sql, ...args] = contains(text, columns);
  return { sql: ` AND ${sql}`, args };
}

/** As the till of this business calls it: some eat in where others dine in. */
export function orderTypeAtTill({ db }: ServiceContext, orderType: string): string | undefined {
  const types = getProfile(getSettings(db).business_type).pos.orderTypes ?? [];
  return types.find((type) => wordKey(type) === orderType) ?? types[0];
}
