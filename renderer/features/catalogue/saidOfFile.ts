import { readPreference, savePreference } from '../../core/preferences.ts';

type Rows = readonly Readonly<Record<string, string>>[];

/**
 * What a file is brought in for. Its recommended prices may be those of new goods, and leave alone what the shop charges for the
 * others.
 */
export type FileUse = 'goods' | 'new goods' | 'order lines';

const headingsOf = (rows: Rows) => Object.keys(rows[0] ?? {}).join();
const placeOf = (rows: Rows, use: FileUse) => `file-columns of ${use} ${headingsOf(rows)}`;

/** Whether these are the rows of one file before and after a correction, or of two from the same source. */
export const haveSameHeadings = (rows: Rows, others: Rows): boolean =>
  headingsOf(rows) === headingsOf(others);

/** What somebody said of the columns of an earlier file, for the next one with the same headings. */
export function saidOfFile<Said extends object>(rows: Rows, use: FileUse): Partial<Said> | undefined {
  const said = readPreference(placeOf(rows, use));
  return said ? JSON.parse(said) : undefined;
}

export function keepSaidOfFile(rows: Rows, use: FileUse, said: object): void {
  if (Object.keys(said).length > 0) savePreference(placeOf(rows, use), JSON.stringify(said));
}
