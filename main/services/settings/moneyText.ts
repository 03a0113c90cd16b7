import { usableLocale } from '../../../shared/i18n/usableLocale.ts';
import { formatMoney } from '../../../shared/money.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { getSettings } from './settings.ts';

/** An amount in the business's currency, for a refusal or a message. */
export function moneyText(db: NodeSqliteDriver, amount: number): string {
  const { currency_symbol: symbol, decimal_places: decimals, locale } = getSettings(db);
  return formatMoney(amount, { symbol, decimals, locale: usableLocale(locale) });
}
