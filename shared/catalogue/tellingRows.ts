import { kept } from '../i18n/kept.ts';

const FIRST = 500;
/** Codes and prices differ in all rows, but a department or a tax has few values. */
const FEW = 10;

/**
 * The rows that tell what the columns of a file hold: the first ones, and those after them with something new. A list that is
 * sorted by department may have its first cases, untaxed goods or new prices far down.
 */
export function tellingRows<Row extends Readonly<Record<string, unknown>>>(rows: readonly Row[]): Row[] {
  const met = new Map<string, Set<string>>();
  return rows.filter((row, at) => {
    const isNew = Object.entries(row).map(([heading, cell]) => {
      const values = kept(met, heading, () => new Set());
      const text = String(cell ?? '').trim();
      return text !== '' && values.size < FEW && values.size < values.add(text).size;
    });
    return at < FIRST || isNew.includes(true);
  });
}
