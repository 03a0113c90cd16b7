import { addDays, type Instant, localDate, type TimeZone } from '../days.ts';
import { clamp } from '../rounding.ts';

/** The report key of the end-of-day summary, which a schedule may name beside the keys of the report catalogue. */
export const END_OF_DAY = 'end_of_day';

export const EOD_SECTIONS = [
  'branches',
  'tills',
  'categories',
  'payments',
  'expenses',
  'profit',
  'cashiers',
  'products',
  'returns',
  'shifts',
] as const;

export type EndOfDaySection = (typeof EOD_SECTIONS)[number];

export type EndOfDayCheck = {
  key: string;
  status: 'ok' | 'warning' | 'error';
  /** In English, with its values filled in. */
  message: string;
  params?: Record<string, string | number>;
};

/** The options of an end-of-day schedule as its editor holds them. An empty list means all. */
export type EndOfDayParams = {
  day: 'today' | 'yesterday';
  sections: EndOfDaySection[];
  branch_ids: number[];
  on_mismatch: 'send' | 'hold';
};

export function eodParams(stored: Readonly<Record<string, unknown>> = {}): EndOfDayParams {
  return {
    day: stored.day === 'yesterday' ? 'yesterday' : 'today',
    sections: Array.isArray(stored.sections) ? stored.sections : [...EOD_SECTIONS],
    branch_ids: Array.isArray(stored.branch_ids) ? stored.branch_ids : [],
    on_mismatch: stored.on_mismatch === 'hold' ? 'hold' : 'send',
  };
}

/** The same options as a run reads them: the sections spelled out, and how many best sellers to list. */
export type EndOfDayConfig = EndOfDayParams & { top: number };

export function eodConfig(stored: unknown): EndOfDayConfig {
  const given: Record<string, unknown> = typeof stored === 'object' ? { ...stored } : {};
  const params = eodParams(given);
  const sections = EOD_SECTIONS.filter((section) => params.sections.includes(section));
  return {
    ...params,
    sections: sections.length > 0 ? sections : [...EOD_SECTIONS],
    branch_ids: params.branch_ids.map(Number).filter((id) => Number.isSafeInteger(id) && id > 0),
    top: Number.isFinite(given.top) ? clamp(Math.floor(Number(given.top)), 1, 20) : 5,
  };
}

/** The local day that a run at this moment covers. */
export function reportDate(at: Instant, { day }: Pick<EndOfDayConfig, 'day'>, zone: TimeZone): string {
  return addDays(localDate(at, zone), day === 'yesterday' ? -1 : 0);
}
