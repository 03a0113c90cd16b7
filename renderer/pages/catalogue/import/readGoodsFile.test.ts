/*
 * Pins when a row with a single cell is a section heading.
 */
import { expect, it } from 'vitest';
import { readGoodsFile } from './readGoodsFile.ts';

it('leaves out the sections of a printed list, but not goods of which only the names are known', () => {
  const menu = 'Prices exclude VAT,\nName,Price\nDRINKS,\nTea,2\nFOOD,\nRice,3';
  expect(readGoodsFile(menu)).toEqual({
    rows: [{ name: '', price: '' }, {}, { name: 'Tea', price: '2' }, {}, { name: 'Rice', price: '3' }],
    filled: 2,
    sections: ['DRINKS', 'FOOD'],
    notes: ['Prices exclude VAT,', 'DRINKS', 'FOOD'],
  });
  // Two of three filled rows have one cell, more than half, so they stay goods.
  expect(readGoodsFile('Name,Price\nTea,\nJam,\nRice,3')).toMatchObject({ filled: 3, sections: [] });
});
