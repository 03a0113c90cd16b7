import type { CartGoods } from '../../../../main/services/catalogue/records.ts';
import { couponProblem } from '../../../../shared/catalogue/promotions.ts';
import { say } from '../../../../shared/i18n/say.ts';
import { money } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import type { SaleLine } from '../sale/lines.ts';
import type { PriceRules } from '../sale/pricing.ts';
import { clearSale, type PriceChange, type Sale, type SaleCustomer, withGoods } from '../sale/sale.ts';
import { changeSale, type Till } from './till.ts';

/**
 * Asks what the sale's goods cost right now, for its customer as they are now, and says what that changed. After a
 * failure the last prices stay: checkout has the final say.
 */
export function loadPrices(till: Till): Promise<void> {
  return changeSaleOncePriced(till, (sale) => sale);
}

/** For goods that were put together elsewhere: they appear with today's prices, and can be paid from that moment. */
export async function changeSaleOncePriced(till: Till, change: (sale: Sale) => Sale): Promise<void> {
  const { customer: chosen, lines, unanswered, idempotencyKey } = change(till.getState().sale);
  // A checkout that got no answer may have spent their points, and paying again must come to the same total.
  const reading = unanswered ? Promise.resolve(chosen) : readCustomer(till, chosen);
  const [customer, rules, goods] = await Promise.all([
    reading,
    reading.then((customer) => readPriceRules(till, customer, idempotencyKey)).catch(() => null),
    readGoods(till, lines).catch(() => []),
  ]);
  const now = till.getState();
  const changed = change(now.sale);
  const isSame = changed.customer?.id === customer?.id;
  const current = isSame && changed.customer !== customer ? { ...changed, customer } : changed;
  const { sale, repriced } = withGoods(current, goods);
  changeSale(till, () => sale, rules && isSame ? rules : now.rules);
  if (repriced.length > 0) sayPriceChanges(till, repriced);
}

/** Since they were chosen, they may have joined a group, or spent points at another till. */
async function readCustomer({ host }: Till, customer: SaleCustomer | null): Promise<SaleCustomer | null> {
  return customer && host.call('customers.get', { id: customer.id }).catch(() => customer);
}

function readGoods({ host }: Till, lines: readonly SaleLine[]): Promise<CartGoods[]> {
  const product_ids = [...new Set(lines.map((line) => line.product_id))];
  return product_ids.length > 0 ? host.call('products.inCart', { product_ids }) : Promise.resolve([]);
}

function sayPriceChanges({ host }: Till, changes: readonly PriceChange[]): void {
  const { t } = currentT();
  const lines = changes.map(({ name, before, after }) =>
    t('pos.till.repriced.line', { name, before: money(before), after: money(after) }),
  );
  host.notify({
    title: t('pos.till.repriced.title'),
    body: [...new Set(lines)].join('\n'),
    level: 'warning',
  });
}

async function readPriceRules(
  { host }: Till,
  customer: SaleCustomer | null,
  idempotencyKey: string | null,
): Promise<PriceRules> {
  const { moduleOn, settings } = host.app();
  const offers = moduleOn('promotions');
  const loyalty = moduleOn('loyalty') ? settings?.loyalty : undefined;
  const id = customer?.customer_group_id;
  const sale = { customer_id: customer?.id, idempotency_key: idempotencyKey ?? undefined };
  const [promotions, exhausted, prices] = await Promise.all([
    offers ? host.call('promotions.applicable') : [],
    offers ? host.call('promotions.exhausted', sale) : [],
    id ? host.call('customerGroups.priceList', { group_id: id }) : [],
  ]);
  const group = id ? { id, prices: new Map(prices.map((row) => [row.product_id, row.price])) } : null;
  const pointValue = loyalty?.enabled ? loyalty.redemption_value : 0;
  return { promotions, exhausted: new Set(exhausted), group, pointValue };
}

/** For a change that may bring another customer, who has other prices. */
export function changeSaleAndPrices(till: Till, change: (sale: Sale) => Sale): Promise<void> {
  changeSale(till, change);
  return loadPrices(till);
}

export function startNextSale(till: Till): void {
  void changeSaleAndPrices(till, clearSale);
}

/** Returns why the code can't be used, or null once it is taken. No code removes the coupon. */
export function setCoupon(till: Till, code: string | null): string | null {
  const { sale, rules } = till.getState();
  const couponCode = code?.trim().toUpperCase() || null;
  const problem = couponCode && couponProblem(couponCode, rules.promotions, rules.exhausted, sale.customer);
  if (problem) return say(problem, currentT());
  changeSale(till, (now) => ({ ...now, couponCode }));
  return null;
}

/** Quotes and bills only name their customer, but prices depend on the group and the tier. */
export function completeCustomer(
  till: Till,
  { customer_id: id, customer_name }: { customer_id: number | null; customer_name: string | null },
): Promise<SaleCustomer | null> {
  return readCustomer(till, id ? { id, name: customer_name ?? '' } : null);
}
