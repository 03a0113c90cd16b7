import { priceWithTax, type Taxed, taxInInclusive, taxOnExclusive } from '../../../../shared/money.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { parseJson } from '../../../json.ts';
import { taxRateOf } from '../../catalogue/imports/namedRecords.ts';
import { saveTaxRate } from '../../settings/money.ts';
import { getSettings } from '../../settings/settings.ts';
import type { WooClient } from '../api/client.ts';
import { nullOn } from '../api/errors.ts';
import type { StoreOrder, StoreProduct, StoreRecord } from '../api/types.ts';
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

/** The class of goods that name none. */
const STANDARD = 'standard';

type StoreTaxRate = StoreRecord & {
  [field in 'country' | 'state' | 'postcode' | 'city' | 'rate' | 'class']?: string;
} & { priority?: number };

/** When each store was last asked. A connection that is saved gets a new client, and asks again. */
const askedAt = new WeakMap<WooClient, number>();

export async function learnPriceTax(run: StoreRun, { anew = false } = {}): Promise<void> {
  const { client, connection, ctx } = run;
  if (!anew && Date.now() - (askedAt.get(client) ?? 0) < KEPT_MS) return;
  const ask = async (setting: string) =>
    (await client.get<{ value?: string }>(`settings/${setting}`).catch(nullOn(400, 403, 404)))?.value;
  const learn = async () => {
    const taxes = await ask('general/woocommerce_calc_taxes');
    if (taxes !== 'yes') return { answer: taxes === 'no' ? UNTAXED : '', classes: '' };
    const rates = await client.page<StoreTaxRate>('taxes', {}).catch(nullOn(400, 403, 404));
    if (rates?.items.length === 0 && !(await hasTaxedOrders(client))) return { answer: UNTAXED, classes: '' };
    const country = (await ask('general/woocommerce_default_country')) ?? '';
    const answer = (await ask('tax/woocommerce_prices_include_tax')) || '';
    // More are those of every town.
    return { answer, classes: rates?.last ? JSON.stringify(ratesOfClasses(rates.items, country)) : '' };
  };
  const { answer, classes } = await learn().catch(async (error) => {
    const { prices_include_tax, tax_classes = '' } = connection.cursors;
    if (prices_include_tax === undefined || !(await client.stillAnswers(error))) throw error;
    return { answer: prices_include_tax, classes: tax_classes };
  });
  askedAt.set(client, Date.now());
  for (const [name, value] of Object.entries({ prices_include_tax: answer, tax_classes: classes })) {
    const cursor = name as 'prices_include_tax' | 'tax_classes';
    if (connection.cursors[cursor] === value) continue;
    setCursor(ctx, connection.id, cursor, value);
    connection.cursors[cursor] = value;
  }
}

/** Services that work taxes out by themselves need no rate in the store, and show in its orders. */
async function hasTaxedOrders(client: WooClient): Promise<boolean> {
  const query = { _fields: 'id,total_tax' };
  const orders = await client.page<Pick<StoreOrder, 'id' | 'total_tax'>>('orders', query, 1, LATEST_ORDERS);
  return orders.items.some(({ total_tax }) => Number(total_tax) > 0);
}

/** In per cent, for buyers where the store is: "DE", or "US:CA" with a state. Some places have several taxes on the same goods. */
function ratesOfClasses(rates: readonly StoreTaxRate[], place: string): Record<string, number> {
  const [home, region] = place.split(':');
  const exactness = ({ country, state }: StoreTaxRate) => Number(Boolean(country)) + Number(Boolean(state));
  const held = rates
    .filter(({ country, state }) => (!country || country === home) && (!state || state === region))
    .filter(({ postcode, city }) => !postcode && !city)
    .toSorted((one, other) => exactness(one) - exactness(other));
  // Only one of each priority is charged.
  const charged = new Map(held.map((rate) => [`${rate.class} ${rate.priority}`, rate]));
  const classes: Record<string, number> = {};
  for (const { class: name = STANDARD, rate } of charged.values())
    classes[name] = (classes[name] ?? 0) + (Number(rate) || 0);
  return classes;
}

const classesOf = ({ connection }: StoreRun) =>
  (parseJson(connection.cursors.tax_classes) ?? {}) as Record<string, number>;

/** What new goods at the till are taxed with, unless somebody says otherwise. */
function usualRate({ db }: ServiceContext): number {
  const { default_tax_rate_id: id } = getSettings(db);
  return (id && findRow({ db }, 'tax_rates', id)?.rate) || 0;
}

/** What a new product of the store has to say to be taxed as at the till, such as a book. */
export function taxAtStore(
  run: StoreRun,
  { tax_rate }: Pick<Taxed, 'tax_rate'>,
): { tax_class?: string; tax_status?: 'none' } {
  const classes = classesOf(run);
  const rate = tax_rate ?? 0;
  if (!classes[STANDARD] || classes[STANDARD] === rate) return {};
  if (rate === 0) return usualRate(run.ctx) > 0 ? { tax_status: 'none' } : {};
  const tax_class = Object.keys(classes).find((name) => classes[name] === rate);
  return tax_class ? { tax_class } : {};
}

/** What a product of the store is taxed with there, where that isn't like most. Undefined also where the till charges no tax. */
function unusualRate(run: StoreRun, { tax_status, tax_class }: StoreProduct): number | undefined {
  const classes = classesOf(run);
  if (!classes[STANDARD] || usualRate(run.ctx) === 0) return undefined;
  // Goods of a class without a rate are charged none.
  const rate = tax_status === 'none' ? 0 : (classes[String(tax_class || STANDARD)] ?? 0);
  return rate === classes[STANDARD] ? undefined : rate;
}

/**
 * The rates of goods that both sides had before they were paired, and tax differently. Nobody but the shop knows which of them is
 * wrong.
 */
export function differingRates(
  run: StoreRun,
  { tax_rate }: Pick<Taxed, 'tax_rate'>,
  stored: StoreProduct,
): { here: number; there: number } | undefined {
  const usual = { here: usualRate(run.ctx), there: classesOf(run)[STANDARD] };
  if (!usual.here || !usual.there) return undefined;
  const here = tax_rate ?? 0;
  const there = unusualRate(run, stored) ?? usual.there;
  const isUsual = here === usual.here && there === usual.there;
  return here === there || isUsual ? undefined : { here, there };
}

/** The till's tax of a new product from the store that isn't taxed there like most. Undefined leaves it the usual one. */
export function taxAtTill(run: StoreRun, stored: StoreProduct): number | undefined {
  const { ctx } = run;
  const rate = unusualRate(run, stored);
  if (rate === undefined) return undefined;
  if (!taxRateOf(ctx, rate)) saveTaxRate(ctx, { name: `${rate}%`, rate });
  return taxRateOf(ctx, rate);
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
