/*
 * Turns an order into the words that reminders put in place of their placeholders. `orderVars`
 * reads the order with its client's name and formats its amounts, stage and due time, the last
 * through `momentText`. Times follow the locale and time zone of the settings, and fallback words
 * come from the translator for documents.
 */
import { knownZone } from '../../../../shared/days.ts';
import { fashionStageLabel } from '../../../../shared/fashion/labels.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import { dateTimeFormat } from '../../../../shared/i18n/localeFormats.ts';
import { usableLocale } from '../../../../shared/i18n/usableLocale.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import { moneyText } from '../../settings/moneyText.ts';
import { getSettings } from '../../settings/settings.ts';
import { ORDER_OWING, ORDER_PAID } from '../orderSql.ts';
import { fashionOf, stageLabel } from '../settings.ts';

const STYLES = {
  dateTime: { dateStyle: 'medium', timeStyle: 'short' },
  date: { dateStyle: 'medium' },
  time: { hour: '2-digit', minute: '2-digit' },
} as const;

/**
 * Formatters are kept for reuse under locale, zone and style, so a changed setting leads to a new
 * one and not to a stale one.
 */
const formats = new Map<string, Intl.DateTimeFormat>();

/** A stored time as a message shows it, on the business's clock. Null for none and for one that can't be read. */
export function momentText(
  { db }: ServiceContext,
  at: string | null,
  style: keyof typeof STYLES,
): string | null {
  // A null time becomes an empty string, which `Date.parse` reads as NaN, just like damaged text.
  const time = Date.parse(at ?? '');
  if (Number.isNaN(time)) return null;
  const { locale, timezone } = getSettings(db);
  const options = { ...STYLES[style], timeZone: knownZone(timezone) };
  return kept(formats, `${locale} ${timezone} ${style}`, () =>
    dateTimeFormat(usableLocale(locale), options),
  ).format(time);
}

/** An order, and the placeholders that every reminder about it can use. */
export function orderVars(ctx: ServiceContext, orderId: number) {
  // `paid` and `balance_due` are computed by shared SQL and stand after `o.*` under the names of
  // the order's own columns. Status and deletion are not checked here, so callers that care must
  // filter first.
  const o = ctx.db
    .prepare<Tables['atelier_orders'] & { customer_name: string }>(
      `SELECT o.*, ${ORDER_PAID} AS paid, ${ORDER_OWING} AS balance_due, c.name AS customer_name
       FROM atelier_orders o JOIN customers c ON c.id = o.customer_id WHERE o.id = ?`,
    )
    .get(orderId);
  if (!o) return null;
  const words = documentTranslator(ctx.db);
  // Amounts are stored in the smallest unit: 123450 reads $1,234.50 in dollars. A due time that is
  // missing or unreadable becomes "to be agreed", and an empty occasion is replaced as well as a
  // null one.
  const vars = {
    order_no: o.order_no,
    total: moneyText(ctx.db, o.total),
    paid: moneyText(ctx.db, o.paid),
    balance: moneyText(ctx.db, o.balance_due),
    due:
      momentText(ctx, o.expected_at, 'dateTime') ?? words.t('settings.fashion_reminders.word.to_be_agreed'),
    stage: fashionStageLabel(words, { code: o.stage, label: stageLabel(fashionOf(ctx), o.stage) }),
    occasion: o.occasion || words.t('settings.fashion_reminders.word.your_event'),
  };
  return { o, vars };
}
