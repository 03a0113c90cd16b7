import type { TextContent } from '../csvField.ts';
import type { PermissionCode } from '../permissions/catalog.ts';
import { SEES_COST } from '../permissions/seesCost.ts';
import { SEES_PAY } from '../permissions/seesPay.ts';

export type ReportColumn = {
  key: string;
  /** In English. Screens and exports translate it with `reportColumnLabel`. */
  label: string;
  /** Money is in minor units; a percent of 12.5 means 12.5 %. */
  type: 'money' | 'number' | 'text' | 'date' | 'datetime' | 'percent';
  align?: 'right';
  /** An id for drill links or custom fields: never shown or exported. */
  internal?: boolean;
  holds?: TextContent;
  /** Hidden until it is chosen. */
  optional?: boolean;
  visual?: 'bar' | 'trend';
  /** Added up in the totals row. */
  summed?: boolean;
  /** Left out of the result for people who hold none of these permissions. */
  sensitive?: readonly PermissionCode[];
};

type Trait = Pick<ReportColumn, 'optional' | 'visual' | 'summed' | 'sensitive'>;

export const OPTIONAL: Trait = { optional: true };
export const SUMMED: Trait = { summed: true };
/** A cost or a profit. */
export const SENSITIVE: Trait = { sensitive: ['reports.profit'] };
/** What the workshop's goods cost. */
export const COST: Trait = { sensitive: SEES_COST };
export const PAY: Trait = { sensitive: SEES_PAY };
export const BAR: Trait = { visual: 'bar' };
export const TREND: Trait = { visual: 'trend' };

function builder(base: Pick<ReportColumn, 'type' | 'align'>) {
  return (key: string, label: string, ...traits: Trait[]): ReportColumn =>
    Object.assign({ key, label, ...base }, ...traits);
}

/** Short names, because the catalogue has hundreds of columns: money, number, percent, text, date, date and time. */
export const COLUMNS = {
  M: builder({ type: 'money', align: 'right' }),
  N: builder({ type: 'number', align: 'right' }),
  P: builder({ type: 'percent', align: 'right' }),
  T: builder({ type: 'text' }),
  D: builder({ type: 'date' }),
  DT: builder({ type: 'datetime' }),
  KEY: (key: string): ReportColumn => ({ key, label: key, type: 'number', internal: true }),
  TEXT_KEY: (key: string): ReportColumn => ({ key, label: key, type: 'text', internal: true }),
};

export function offeredColumns(columns: readonly ReportColumn[]): ReportColumn[] {
  return columns.filter(({ internal }) => !internal);
}

/** The chosen columns in the order given, or the usual ones without a choice. Unknown keys are dropped. */
export function chooseColumns(columns: readonly ReportColumn[], chosen?: readonly string[]): ReportColumn[] {
  const offered = offeredColumns(columns);
  if (!chosen?.length) return offered.filter(({ optional }) => !optional);
  return chosen.flatMap((key) => offered.find((column) => column.key === key) ?? []);
}
