import { priceWithTax, type Taxed, taxInInclusive, taxOnExclusive } from '../../../../shared/money.ts';
import type { ServiceContext } from '../../../context.ts';
import type { WooClient } from '../api/client.ts';
import { nullOn } from '../api/errors.ts';
import type { StoreOrder } from '../api/types.ts';
import { setCursor } from '../connections.ts';
import type { StoreRun } from '../run.ts';

/**
 * The store's prices may have their tax in them where the till adds it on top, or the other way round. The customer is
 * asked for the same money, so such prices differ. A store that charges no tax, or won't say, takes the till's as they are.
 */

/** What is noted of a store that reckons with no tax at all, as each does until somebody switches that on and types in a rate. */
const UNTAXED = 'untaxed';

/** Nobody changes this setting twice a day, and passes come after every burst of sales. */
const KEPT_MS = 3_600_000;

const LATEST_ORDERS = 20;

/** When each store was last asked. A connection that is saved gets a new client, and asks again. */
const askedAt = new WeakMap<WooClient, number>();

export async function learnPriceTax(run: StoreRun, { anew = false } = {}): Promise<void> {
  const { client, connection, ctx } = run;
  if (!anew && Date.now() - (askedAt.get(client) ?? 0) < KEPT_MS) return;
  const ask = async (setting: string) =>
    (await client.get<{ value?: string }>(`settings/${setting}`).catch(nullOn(400, 403, 404)))?.value;
  const learn = async () => {
    const taxes = await ask('general/woocommerce_calc_taxes');
    if (taxes === 'no' || (taxes === 'yes' && !(await asksForTax(client)))) return UNTAXED;
    return (taxes === 'yes' && (await ask('tax/woocommerce_prices_include_tax'))) || '';
  };
  const answer = await learn().catch(async (error) => {
    const known = connection.cursors.prices_include_tax;
    if (known === undefined || !(await client.stillAnswers(error))) throw error;
    return known;
  });
  askedAt.set(client, Date.now());
  if (connection.cursors.prices_include_tax === answer) return;
  setCursor(ctx, connection.id, 'prices_include_tax', answer);
  connection.cursors.prices_include_tax = answer;
}

/** Switched on, taxes come to nothing without a rate. Services that work them out need none, and show in the orders. */
async function asksForTax(client: WooClient): Promise<boolean> {
  const rates = await client.page('taxes', {}, 1, 1).catch(nullOn(400, 403, 404));
  if (!rates || rates.items.length > 0) return true;
  const query = { _fields: 'id,total_tax' };
  const orders = await client.page<Pick<StoreOrder, 'id' | 'total_tax'>>('orders', query, 1, LATEST_ORDERS);
  return orders.items.some(({ total_tax }) => Number(total_tax) > 0);
}

/** Before prices are compared. */
export async function knowPriceTax(run: StoreRun, given?: { anew: boolean }): Promise<void> {
  if (run.connection.options.products !== 'off' && sellsTaxedGoods(run.ctx)) await learnPriceTax(run, given);
}

/** Before an order is booked that names no tax. */
export async function knowOrderTax(run: StoreRun): Promise<void> {
  if (sellsTaxedGoods(run.ctx)) await learnPriceTax(run).catch(run.client.nullUnlessDown);
}

/** Without any, the till and the store ask for the same price whatever the store does with its tax. */
function sellsTaxedGoods({ db }: ServiceContext): boolean {
  const taxed =
    'SELECT 1 FROM tax_rates t WHERE rate > 0 AND EXISTS (SELECT 1 FROM products WHERE tax_rate_id = t.id)';
  return db.prepare(taxed).get() !== undefined;
}

/** Null where the store has no tax, or says nothing of it. */
export function storePricesIncludeTax({ connection }: StoreRun): boolean | null {
  const answer = connection.cursors.prices_include_tax;
  return answer && answer !== UNTAXED ? answer === 'yes' : null;
}

/** Whether the store asks for the till's prices as they are, and names none of the tax in them. */
export const leavesTaxOut = ({ connection }: StoreRun): boolean =>
  connection.cursors.prices_include_tax === UNTAXED;

/** What the store has to ask for goods of this price at the till. */
export function toStorePrice(run: StoreRun, price: number, taxed: Taxed): number {
  const included = storePricesIncludeTax(run);
  if (included === null || included === Boolean(taxed.tax_inclusive)) return price;
  return included ? priceWithTax(price, taxed) : price - taxInInclusive(price, taxed.tax_rate ?? 0);
}

export function toTillPrice(run: StoreRun, price: number, { tax_rate, tax_inclusive }: Taxed): number {
  const included = storePricesIncludeTax(run);
  if (included === null || included === Boolean(tax_inclusive)) return price;
  const rate = tax_rate ?? 0;
  return included ? price - taxInInclusive(price, rate) : price + taxOnExclusive(price, rate);
}
