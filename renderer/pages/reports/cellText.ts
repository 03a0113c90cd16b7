import { primaryTag } from '../../../shared/i18n/languages.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { wordKey } from '../../../shared/i18n/wordKey.ts';
import type { ReportColumn } from '../../../shared/reports/columns.ts';
import type { ReportValue } from '../../../shared/reports/report.ts';
import { date, dateTime, money, number, percent, swapMarks } from '../../core/formatting.ts';
import { fieldName } from '../../core/recordName.ts';

const CODE = /^[a-z0-9_]+$/;

export const isEmpty = (value: ReportValue | undefined) =>
  value === undefined || value === null || value === '';

/** Where a column's own codes have their words. */
const CODES: Readonly<Record<string, string>> = {
  kind: 'sales.cash.movement_kind',
  movement_type: 'inventory.history.movement',
  order_type: 'restaurant.order_type',
  reference_type: 'finance.ledger.reference',
  type: 'finance.accounts.type',
};
/** Columns with what people named, where "Order" may be a product. */
const NAMES = new Set(['name', 'product', 'sku', 'style', 'description']);

/** Reports are written in English in the main process. Its own words in them are said again for other readers. */
function inReadersWords(translator: Translator, { key }: ReportColumn, text: string): string {
  const { has, tk } = translator;
  if (CODE.test(text)) {
    const known = [CODES[key], 'business.status'].find((words) => words && has(`${words}.${text}`));
    return known ? tk(`${known}.${text}`) : text.replaceAll('_', ' ');
  }
  if (key === 'activity' && has(`staff.audit.action.${wordKey(text)}`))
    return tk(`staff.audit.action.${wordKey(text)}`);
  if (key === 'details')
    return text
      .split(' · ')
      .map((detail) => detailIn(translator, detail))
      .join(' · ');
  if (NAMES.has(key)) return text;
  return has(`reports.value.${wordKey(text)}`)
    ? tk(`reports.value.${wordKey(text)}`)
    : sayAgain(translator, text);
}

/** "receipt no: SALE-000048" */
function detailIn(translator: Translator, detail: string): string {
  const [field = '', ...value] = detail.split(': ');
  return value.length > 0 ? `${fieldName(translator, wordKey(field))}: ${value.join(': ')}` : detail;
}

export function cellText(
  column: ReportColumn,
  value: ReportValue | undefined,
  translator: Translator,
): string {
  const { type, holds } = column;
  if (isEmpty(value)) return '—';
  if (type === 'money') return money(Number(value));
  if (type === 'number') return number(Number(value));
  if (type === 'percent') return percent(Number(value));
  if (type === 'date') return date(value);
  if (type === 'datetime') return dateTime(value);
  if (holds === 'figures') return swapMarks(String(value));
  // Our own codes, like "partially_received", read as words. A SKU such as AB_12 stays as it is.
  const text = String(value);
  if (primaryTag(translator.lang) !== 'en') return inReadersWords(translator, column, text);
  return CODE.test(text) ? text.replaceAll('_', ' ') : text;
}
