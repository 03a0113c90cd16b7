import { type LineModifier, parseModifiers } from '../../../../shared/catalogue/modifiers.ts';
import { pointsEarned, pointsUsed } from '../../../../shared/customers/loyalty.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { LARGEST_AMOUNT, roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { isPaidEarlier } from '../../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../../context.ts';
import { isMadeHere } from '../../../db/madeHere.ts';
import { updateRow } from '../../../db/rows.ts';
import { invalid } from '../../../errors.ts';
import { ingredientCost } from '../../catalogue/modifiers/ingredients.ts';
import { changeAccountBalance } from '../../customers/balance.ts';
import { applyPoints } from '../../customers/loyalty.ts';
import { ORDER_SERVICES } from '../../inventory/stockValue.ts';
import { type JournalPostingLine, postJournal } from '../../ledger/posting.ts';
import { localWorkId } from '../../tradeWork/providers.ts';
import type { Sale, SaleItem, SalePayment } from '../records.ts';
import { cashPaid, isCardKind, netOfChange, paymentMethods, sumOf } from '../tenders.ts';
import { loyaltyIsOn, type SaleTotals } from './discounts.ts';
import type { Payment } from './payment.ts';
import type { SaleLine } from './pricing.ts';
import type { CheckoutRequest } from './request.ts';
import type { NewSale } from './saleRows.ts';

/** What a sale changes for a registered customer: their balance, the points they spent and the points they earn. */
export function updateCustomerAccount(
  request: CheckoutRequest,
  sale: NewSale,
  lines: readonly SaleLine[],
  { total, points_discount }: SaleTotals,
  { balance }: Payment,
): void {
  const { ctx, input, settings, registered } = request;
  if (!registered) return;
  if (balance > 0) changeAccountBalance(ctx, registered.id, balance);
  if (!loyaltyIsOn(request)) return;

  const reference = { type: 'sale', id: sale.id } as const;
  const used = pointsUsed(input.redeem_points ?? 0, points_discount, settings.loyalty.redemption_value);
  if (used > 0) applyPoints(ctx, registered.id, -used, 'redeem', reference, sale.receipt_no);
  const forTotal = pointsEarned(total, settings.loyalty.points_per_currency_unit, settings.decimal_places);
  const forProducts = lines.reduce((sum, line) => sum + line.product.loyalty_points * line.quantity, 0);
  const earned = Math.floor(tidyQuantity(forTotal + forProducts));
  if (earned > LARGEST_AMOUNT) throw invalid(msg('errors.sales.amount_too_large'));
  if (earned > 0) applyPoints(ctx, registered.id, earned, 'earn', reference, sale.receipt_no);
  const points = { points_earned: Math.max(earned, 0), points_redeemed: used };
  if (points.points_earned || points.points_redeemed) updateRow(ctx, 'sales', sale.id, points, false);
}

export function postSaleJournal(
  ctx: ServiceContext,
  sale: NewSale,
  lines: readonly SaleLine[],
  totals: SaleTotals,
  { tenders, change, balance }: Payment,
): void {
  // Only now that the goods have left is it known what they took off the stock's worth.
  const cost_total = lines.reduce((sum, line) => sum + lineCost(line), 0);
  if (cost_total !== totals.cost_total) updateRow(ctx, 'sales', sale.id, { cost_total }, false);
  const costs = postedCosts(
    ctx,
    lines.map((line) => ({ ...line, source_kind: line.source?.kind, source_id: line.source?.id })),
  );
  postJournal(ctx, {
    memo: english('finance.memo.sale', { number: sale.receipt_no }),
    reference_type: 'sale',
    reference_id: sale.id,
    lines: saleJournalLines(ctx, { ...totals, ...costs }, netOfChange(tenders, change), balance),
  });
}

/** A stored line as `postedCosts` takes it. The products of its options have their ids from the computer that sold it. */
export function costedItem(ctx: ServiceContext, sale: Pick<Sale, 'device_id'>, item: SaleItem): CostedLine {
  return !sale.device_id || isMadeHere(ctx, sale.device_id)
    ? { ...item, modifiers: parseModifiers(item.modifiers_json) }
    : item;
}

type CostedLine = {
  product_id: number | null;
  source_kind?: string | null;
  source_id?: number | null;
  source_uuid?: string | null;
  cost_price: number;
  line_cost?: number | null;
  quantity: number;
  modifiers?: readonly LineModifier[];
};

const lineCost = ({ line_cost, cost_price, quantity }: CostedLine) =>
  line_cost ?? roundMoney(cost_price * quantity);

/** `service_cost` is the part of `cost_total` that never was in stock. */
type PostedCosts = { cost_total: number; service_cost: number };

/** What is not kept in stock among products, and the sets with what such parts of one of them cost. */
const WITHOUT_STOCK = `
  SELECT p.id, p.product_type NOT IN ('bundle', 'composite')
    OR NOT EXISTS (SELECT 1 FROM product_bundle_items WHERE bundle_product_id = p.id) AS whole, (
    SELECT TOTAL(i.quantity * c.cost_price) FROM product_bundle_items i JOIN products c ON c.id = i.component_product_id
    WHERE i.bundle_product_id = p.id AND c.track_stock = 0) AS cost
  FROM products p WHERE p.id IN (SELECT value FROM json_each(?))
    AND (p.track_stock = 0 OR p.product_type IN ('bundle', 'composite'))`;

function costWithoutStock(
  ctx: ServiceContext,
  line: CostedLine,
  product: { whole: 0 | 1; cost: number } | undefined,
): number {
  const options = line.modifiers ?? [];
  const all = ingredientCost(ctx, options);
  const ingredients = all && ingredientCost(ctx, options, ({ track_stock }) => !track_stock);
  if (product?.whole) return lineCost(line) - roundMoney((all - ingredients) * line.quantity);
  return roundMoney(((product?.cost ?? 0) + ingredients) * line.quantity);
}

/** Of what an order made to measure has taken, the services, such as embroidery. */
function servicesInOrder(ctx: ServiceContext, { source_id = null, source_uuid = null }: CostedLine): number {
  const order = localWorkId(ctx, 'atelier_order', source_id, source_uuid);
  return (
    ctx.db
      .prepare<{ cost: number }>(`SELECT ${ORDER_SERVICES} AS cost FROM atelier_orders o WHERE o.id = ?`)
      .get(order)?.cost ?? 0
  );
}

/**
 * What a sale books as the cost of its lines. The parts of a repair were booked when they were fitted. A garment made to
 * order is sold as a service, and costs the material that it took. What anything else without stock costs is the shop's own
 * estimate.
 */
export function postedCosts(ctx: ServiceContext, sold: readonly CostedLine[]): PostedCosts {
  const lines = sold.filter((line) => line.source_kind !== 'repair_job' && lineCost(line) > 0);
  const ids = JSON.stringify(lines.map(({ product_id }) => product_id));
  const found = ctx.db.prepare<{ id: number; whole: 0 | 1; cost: number }>(WITHOUT_STOCK).all(ids);
  const costs = { cost_total: 0, service_cost: 0 };
  for (const line of lines) {
    const cost = lineCost(line);
    costs.cost_total += cost;
    costs.service_cost += Math.min(
      cost,
      line.source_kind === 'atelier_order'
        ? servicesInOrder(ctx, line)
        : costWithoutStock(
            ctx,
            line,
            found.find(({ id }) => id === line.product_id),
          ),
    );
  }
  return costs;
}

/**
 * Money taken earlier clears the liability that was booked when it came in. `balance` went on the account. Wages and
 * supplies are booked when they are paid, so the cost of a service counts as absorbed, like the labour in what was made.
 */
export function saleJournalLines(
  ctx: ServiceContext,
  sale: Pick<SaleTotals, 'total' | 'tax_total' | 'discount_total' | 'points_discount'> & PostedCosts,
  payments: readonly Pick<SalePayment, 'payment_method_id' | 'amount'>[],
  balance: number,
): JournalPostingLine[] {
  const { total, tax_total, cost_total, service_cost } = sale;
  const methods = paymentMethods(ctx);
  const cash = cashPaid(ctx, payments);
  const cards = sumOf(payments.filter((paid) => isCardKind(methods.get(paid.payment_method_id)?.kind)));
  const earlier = sumOf(
    payments.filter(({ payment_method_id }) => {
      const method = methods.get(payment_method_id);
      return method && isPaidEarlier(method);
    }),
  );
  const discounts = sale.discount_total + sale.points_discount;
  return [
    { account: '1000', debit: cash },
    { account: '1010', debit: sumOf(payments) - cash - cards - earlier },
    { account: '1100', debit: balance },
    { account: '2200', debit: earlier },
    { account: '2350', debit: cards },
    { account: '4200', debit: discounts },
    { account: '4000', credit: total - tax_total + discounts },
    { account: '2100', credit: tax_total },
    { account: '5000', debit: cost_total },
    { account: '1200', credit: cost_total - service_cost },
    { account: '5200', credit: service_cost },
  ];
}
