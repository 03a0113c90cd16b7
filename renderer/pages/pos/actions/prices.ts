import { couponProblem } from '../../../../shared/catalogue/promotions.ts';
import { say } from '../../../../shared/i18n/say.ts';
import { currentT } from '../../../core/language.ts';
import { type SaleLine, withCatalogue } from '../sale/lines.ts';
import { type PriceRules, priceSale } from '../sale/pricing.ts';
import { clearSale, type Sale, type SaleCustomer } from '../sale/sale.ts';
import { changeSale, type Till } from './till.ts';

/** Asks what applies to the sale's customer right now. After a failure the last rules stay: checkout has the final say. */
export async function loadPriceRules(till: Till): Promise<void> {
  const { customer } = till.getState().sale;
  const rules = await readPriceRules(till, customer).catch(() => null);
  const { sale } = till.getState();
  if (rules && sale.customer?.id === customer?.id) till.setState({ rules, priced: priceSale(sale, rules) });
}

async function readPriceRules({ host }: Till, customer: SaleCustomer | null): Promise<PriceRules> {
  const at = new Date();
  const offers = host.app().moduleOn('promotions');
  const id = customer?.customer_group_id;
  const [promotions, exhausted, prices] = await Promise.all([
    offers ? host.call('promotions.applicable') : [],
    offers ? host.call('promotions.exhausted', { customer_id: customer?.id }) : [],
    id ? host.call('customerGroups.priceList', { group_id: id }) : [],
  ]);
  const group = id ? { id, prices: new Map(prices.map((row) => [row.product_id, row.price])) } : null;
  return { at, promotions, exhausted: new Set(exhausted), group };
}

/** For a change that may bring another customer, who has other prices. */
export function changeSaleAndPrices(till: Till, change: (sale: Sale) => Sale): Promise<void> {
  changeSale(till, change);
  return loadPriceRules(till);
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

/** A line whose product can't be read stays as it is; checkout will say what is wrong with it. */
export async function completeLines({ host }: Till, lines: readonly SaleLine[]): Promise<SaleLine[]> {
  const read = async (product_id: number) =>
    [product_id, await host.call('products.options', { product_id }).catch(() => null)] as const;
  const products = new Map(await Promise.all([...new Set(lines.map((line) => line.product_id))].map(read)));
  return lines.map((line) => {
    const options = products.get(line.product_id);
    return options ? withCatalogue(line, options) : line;
  });
}

/** Quotes and bills only name their customer, but prices depend on the group and the tier. */
export async function completeCustomer(
  { host }: Till,
  { customer_id: id, customer_name }: { customer_id: number | null; customer_name: string | null },
): Promise<SaleCustomer | null> {
  return id ? host.call('customers.get', { id }).catch(() => ({ id, name: customer_name ?? '' })) : null;
}
