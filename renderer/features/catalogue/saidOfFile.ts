import { readPreference, savePreference } from '../../core/preferences.ts';

type Rows = readonly Readonly<Record<string, string>>[];

const placeOf = (rows: Rows) => `file-columns ${Object.keys(rows[0] ?? {}).join()}`;

/** Whether these are the rows of one file before and after a correction, or of two from the same source. */
export const haveSameHeadings = (rows: Rows, others: Rows): boolean => placeOf(rows) === placeOf(others);

/** What somebody said of the columns of an earlier file, for the next one with the same headings. */
export function saidOfFile<Said extends object>(rows: Rows): Partial<Said> {
  return JSON.parse(readPreference(placeOf(rows)) ?? '{}');
}

export function keepSaidOfFile(rows: Rows, said: object): void {
  if (Object.keys(said).length > 0) savePreference(placeOf(rows), JSON.stringify(said));
}
