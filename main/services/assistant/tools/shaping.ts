/** Making a channel's answer small and safe for the model to read. */

import { localMoment } from '../../../../shared/days.ts';
import { formatMoney } from '../../../../shared/money.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import type { Days } from '../../reports/records.ts';
import { isHiddenKey, type PersonKind } from '../personalData.ts';
import type { AnswerChart } from '../records.ts';
import type { ToolContext } from './tool.ts';

const LONGEST_TEXT = 400;
const DEEPEST_RECORD = 5;

const INTERNAL_KEY = /(^|_)(id|uuid)$|_(json|html)$|^(sync_status|server_version|deleted_at)$/;
const COST_KEY = /cost|profit|margin/;
const MONEY_KEY =
  /amount|total|price|cost|value|balance|profit|takings|revenue|spent|paid|budget|actual|remaining|deposit|discount|refund|cash|float|difference|estimate|charge|credit_limit|hourly_rate|withholding|earned|owed|worth|(^|_)(tax|fee|tip|net)$|^b\d/;
const NOT_MONEY_KEY = /count$(?<!discount)|percent|days|minutes|hours|quantity|points|tasks|tax_rate/;

/** The model reads one way of writing numbers; a person gets the business's own. */
export function moneyOf(
  { settings }: Pick<ToolContext, 'settings'>,
  locale?: string,
): (minor: number) => string {
  const { currency, currency_symbol: symbol, decimal_places: decimals } = settings;
  return (minor) => formatMoney(minor, { currency, symbol, decimals, locale });
}

const MOMENT = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:[\d.]+)?Z$/;

/** "2026-04-03 18:30": a stored moment as the business's clock showed it. Its own day may be another one. */
export function onClock<Value>({ settings }: Pick<ToolContext, 'settings'>, value: Value): Value | string {
  if (typeof value !== 'string' || !MOMENT.test(value)) return value;
  const { date, time } = localMoment(value, settings.timezone);
  return `${date} ${time}`;
}

/** The change in percent; null without an earlier figure. */
export function pct(now: number, before: number): number | null {
  return before === 0 ? null : roundTo(((now - before) / Math.abs(before)) * 100, 1);
}

export const during = ({ from, to }: Days) => `from ${from} to ${to}`;

/** Moves a person's `name` to a field that the masker knows. */
export function named<Row extends { name: string }>(kind: PersonKind, { name, ...rest }: Row) {
  return { [kind]: name, ...rest };
}

/** The rows of a list or of a page. */
export function rowsOf(answer: unknown): Record<string, unknown>[] {
  const rows = typeof answer === 'object' && answer !== null && 'rows' in answer ? answer.rows : answer;
  return Array.isArray(rows) ? rows : [];
}

/** Cuts lists and texts, writes money out, and drops ids, contact details and what the asker may not see. */
export function compact(ctx: ToolContext, value: object, rows = 30): object {
  const money = moneyOf(ctx);
  const seesCost = ctx.can('reports.profit');
  const isKept = (key: string) =>
    !INTERNAL_KEY.test(key) && !isHiddenKey(key) && (seesCost || !COST_KEY.test(key.toLowerCase()));

  function walk(item: unknown, key: string, depth: number): unknown {
    if (typeof item === 'number') return MONEY_KEY.test(key) && !NOT_MONEY_KEY.test(key) ? money(item) : item;
    if (typeof item === 'string')
      return item.length > LONGEST_TEXT ? `${item.slice(0, LONGEST_TEXT)}…` : onClock(ctx, item);
    if (typeof item !== 'object' || item === null) return item;
    if (Array.isArray(item)) {
      const shown = item.slice(0, rows).map((entry) => walk(entry, key, depth + 1));
      return item.length > rows ? [...shown, `… and ${item.length - rows} more not shown`] : shown;
    }
    if (depth > DEEPEST_RECORD) return undefined;
    const fields = Object.entries(item).filter(([name]) => isKept(name));
    return Object.fromEntries(
      fields.map(([name, entry]) => [name, walk(entry, name.toLowerCase(), depth + 1)]),
    );
  }
  return walk(value, '', 0) as object;
}

type Point = { label: string; value: number };

export function seriesChart(
  chart: Pick<AnswerChart, 'kind' | 'title' | 'unit' | 'note'>,
  name: string,
  points: readonly Point[],
): AnswerChart {
  const values = points.map(({ value }) => value);
  return { ...chart, labels: points.map(({ label }) => label), series: [{ name, values, role: 'actual' }] };
}
