import { priceWithTax, type Taxed, taxInInclusive, taxOnExclusive } from '../../../../shared/money.ts';
import { nullOn } from '../api/errors.ts';
import { setCursor } from '../connections.ts';
import type { StoreRun } from '../run.ts';

/**
 * The store's prices may have their tax in them where the till adds it on top, or the other way round. The customer is
 * asked for the same money, so such prices differ. A store that charges no tax, or won't say, takes the till's as they are.
 */

export async function learnPriceTax(run: StoreRun): Promise<void> {
  const { client, connection, ctx } = run;
  const ask = async (setting: string) =>
    (await client.get<{ value?: string }>(`settings/${setting}`).catch(nullOn(403, 404)))?.value;
  const taxes = (await ask('general/woocommerce_calc_taxes')) === 'yes';
  const answer = (taxes && (await ask('tax/woocommerce_prices_include_tax'))) || '';
  if (connection.cursors.prices_include_tax === answer) return;
  setCursor(ctx, connection.id, 'prices_include_tax', answer);
  connection.cursors.prices_include_tax = answer;
}

/** Null where the store says nothing of it. */
export function storePricesIncludeTax({ connection }: StoreRun): boolean | null {
  const answer = connection.cursors.prices_include_tax;
  return answer ? answer === 'yes' : null;
}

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
