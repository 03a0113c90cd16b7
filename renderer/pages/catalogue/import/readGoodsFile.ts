import { isHeadings } from '../../../../shared/catalogue/importColumns.ts';
import { parseCsv } from '../../../../shared/parseCsv.ts';
import type { FileRows } from './useFileImport.ts';

export type GoodsFile = {
  rows: FileRows;
  /** How many rows hold something to import. */
  filled: number;
  /** "DRINKS" between the goods of a printed list, which would become a product at no price. */
  sections: string[];
};

/** Where most rows say more, one with a single cell is the heading of a section. */
export function readGoodsFile(text: string): GoodsFile {
  const rows = parseCsv(text, { blankRows: true, isHeadings });
  const cells = rows.map((row) => Object.values(row).filter(Boolean));
  const filled = cells.filter(({ length }) => length > 0).length;
  const sections = cells.flatMap(([only, ...others]) => (only && others.length === 0 ? [only] : []));
  if (sections.length > filled / 2) return { rows, filled, sections: [] };
  return {
    rows: rows.map((row, at) => (cells[at]!.length === 1 ? {} : row)),
    filled: filled - sections.length,
    sections,
  };
}
