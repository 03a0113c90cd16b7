/*
 * Checks the text that `csvText` writes: the apostrophe before formulas, its removal by
 * `parseCsv`, and the two sets of separator and decimal mark.
 */
import { expect, it } from 'vitest';

import { parseCsv } from '../../shared/parseCsv.ts';
import { amountCell, type CsvCell, csvText, phoneCell } from './csv.ts';

it.each<[CsvCell, string]>([
  ['=SUM(A1,B1)', `"'=SUM(A1,B1)"`],
  ['+cmd', "'+cmd"],
  ['-2+3', "'-2+3"],
  ['@home', "'@home"],
  ['\t=1', "'\t=1"],
  ['Tea = good', 'Tea = good'],
  ['-12.50', '-12.50'],
  [-3, '-3'],
  [null, ''],
  [phoneCell('+234 (803) 555-0101'), '+234 (803) 555-0101'],
  [phoneCell('+cmd|calc'), "'+cmd|calc"],
])('writes %j so that no spreadsheet runs it', (cell, written) => {
  // `slice(1)` drops the byte order mark that every file starts with.
  expect(csvText([[cell]], false).slice(1)).toBe(written);
});

it('reads back every text as it was', () => {
  const names = ['=1+1', "'=quoted", "'Tis the season", '-', '@"x",y'];
  const file = csvText([['name'], ...names.map((name) => [name])], false);
  expect(parseCsv(file).map((row) => row.name)).toEqual(names);
});

it('separates the cells as the spreadsheets of the business do', () => {
  const line = ['Tea, green', 'A;1', '1.10', 2.5, amountCell(-1250, 2)];
  expect(csvText([line], false).slice(1)).toBe('"Tea, green",A;1,1.10,2.5,-12.50');
  // The text "1.10" keeps its point, since only numbers and amounts get the comma. The quotes move
  // to "A;1", which now holds the separator.
  expect(csvText([line], true).slice(1)).toBe('Tea, green;"A;1";1.10;2,5;-12,50');
});
