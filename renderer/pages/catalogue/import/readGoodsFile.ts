import { isHeadings } from '../../../../shared/catalogue/importColumns.ts';
import { LONGEST_TITLE, parseCsv } from '../../../../shared/parseCsv.ts';
import type { FileRows } from './useFileImport.ts';

export type GoodsFile = {
  rows: FileRows;
  /** How many rows hold something to import. */
  filled: number;
  /** "DRINKS" between the goods of a printed list, which would become a product at no price. */
  sections: string[];
  /** These and the title, which may say that the prices are without the tax. */
  notes: string[];
};

/** Where most rows say more, one with a single cell is the heading of a section. */
export function readGoodsFile(text: string): GoodsFile {
  const rows = parseCsv(text, { blankRows: true, isHeadings });
  const lines = text.split(/\r\n?|\n/, LONGEST_TITLE);
  const title = lines.slice(
    0,
    Math.max(
      0,
      lines.findIndex((line) => isHeadings(line.split(/[,;\t]/))),
    ),
  );
  const cells = rows.map((row) => Object.values(row).filter(Boolean));
  const filled = cells.filter(({ length }) => length > 0).length;
  const sections = cells.flatMap(([only, ...others]) => (only && others.length === 0 ? [only] : []));
  if (sections.length > filled / 2) return { rows, filled, sections: [], notes: title };
  return {
    rows: rows.map((row, at) => (cells[at]!.length === 1 ? {} : row)),
    filled: filled - sections.length,
    sections,
    notes: [...title, ...sections],
  };
}
