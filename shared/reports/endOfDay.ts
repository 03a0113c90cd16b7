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
