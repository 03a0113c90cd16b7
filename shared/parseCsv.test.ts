/*
 * Feeds whole files as strings to parseCsv and compares the rows that come out, so each case
 * passes through the choice of separator, the splitting into cells, the search for headings and
 * the naming of columns. Cases that pass isHeadings look for the headings below a title or for
 * goods without headings; the others take the first line as the headings.
 */
import { expect, it } from 'vitest';
import { isHeadings } from './catalogue/importColumns.ts';
import { isEmployeeHeadings } from './hr/importLabels.ts';
import { loadLanguage } from './i18n/catalogues.ts';
import { parseCsv, splitCsv } from './parseCsv.ts';

it('reads a spreadsheet as it was saved, quotes, line breaks and byte-order mark included', () => {
  const file =
    '\uFEFFName, Unit Price ,Notes\r\n"Rice, ""long""\r\ngrain",12.50\r\n\r\n , ,\r\nTea,3,hot,extra\r\n';
  expect(parseCsv(file)).toEqual([
    { name: 'Rice, "long"\r\ngrain', unit_price: '12.50', notes: '' },
    { name: 'Tea', unit_price: '3', notes: 'hot' },
  ]);
  // Quoted text is left out when marks are counted, so the headings split into two at ";" and the
  // comma in "Name, full" does not compete.
  expect(parseCsv('"Name, full";Price\nTea;2,50')).toEqual([{ 'name,_full': 'Tea', price: '2,50' }]);
  expect(parseCsv('Name\tPrice\nTea\t2;50')).toEqual([{ name: 'Tea', price: '2;50' }]);
  // Comma and semicolon tie at two parts each here, and the comma wins because "Tea,2" has no
  // semicolon.
  expect(parseCsv('Name,Price; EUR\nTea,2')[0]).toMatchObject({ name: 'Tea' });
  expect(parseCsv('\uFEFFsep=;\r\nName;Price\r\nTea;2')).toEqual([{ name: 'Tea', price: '2' }]);
  // Blank rows are kept only up to the last filled one: the gap before Rice stays, the two lines
  // after it go.
  const gaps = 'Name\nTea\n\nRice\n\n ';
  expect(parseCsv(gaps, { blankRows: true }).map(({ name }) => name)).toEqual(['Tea', '', 'Rice']);
  const pipes = 'Name,Code\nPipe 1/2" wide,P1\nPipe 3/4",P2\n "Nail, long" ,N1';
  expect(parseCsv(pipes).map(({ name }) => name)).toEqual(['Pipe 1/2" wide', 'Pipe 3/4"', 'Nail, long']);
  expect(parseCsv('Name,Code\r"Tea\ngreen",T1\rRice,R1')).toHaveLength(2);
  // The first cell's quotes follow "=", so they stay in it; the second is a quoted cell. Both
  // reach unescapeFormula as a formula around the digits, which keeps the leading zeros.
  const codes = '="00123","=""0045"""';
  expect(parseCsv(`Code,Ean\n${codes}`)).toEqual([{ code: '00123', ean: '0045' }]);
  expect(parseCsv('Name,Code\nTea,T1\nName,Code\nJam,J1').map(({ name }) => name)).toEqual(['Tea', 'Jam']);
  expect(parseCsv('CostPrice;MwSt\n1;7')).toEqual([{ cost_price: '1', mwst: '7' }]);
  expect(parseCsv('')).toEqual([]);
  expect(parseCsv('a,b')).toEqual([]);
});

it('loses no row to a quote that encloses nothing', () => {
  // The quote before Golden meets its next quote on another line, followed by "K" and not by a
  // separator or line end, so it counts as plain text. The one before Keep spans a line break too,
  // but its closing quote ends the line.
  const file =
    'Name,Code,Note\n"Golden,G1,\nRice,R1,"Keep ""dry""\nand cool"\nJam,J1,"Best\n"Tea,T1,hot\n"Last",L1,';
  expect(parseCsv(file)).toEqual([
    { name: '"Golden', code: 'G1', note: '' },
    { name: 'Rice', code: 'R1', note: 'Keep "dry"\nand cool' },
    { name: 'Jam', code: 'J1', note: '"Best' },
    { name: '"Tea', code: 'T1', note: 'hot' },
    { name: 'Last', code: 'L1', note: '' },
  ]);
});

it('finds the headings below the title of a printed list, and keeps the number of every row', () => {
  // Seven lines give headings and six rows: three blanks for the lines above the headings, and one
  // for the headings repeated before Jam.
  const file = 'Price list 2026,,\nValid from,1 May,\n,,\nItem,Price,Note\nTea,2,\nItem,Price,Note\nJam,3,';
  const rows = parseCsv(file, { blankRows: true, isHeadings });
  expect(rows.map(({ item }) => item)).toEqual(['', '', '', 'Tea', '', 'Jam']);
  expect(parseCsv('Article,Rate\nTea,2', { isHeadings })).toEqual([{ article: 'Tea', rate: '2' }]);
  const merged = ',,Price,,Stock,\nCode,Item,Cost,Retail,Now,Minimum\n1,Tea,1,2,5,3';
  expect(parseCsv(merged, { isHeadings })).toMatchObject([
    { code: '1', item: 'Tea', cost: '1', retail: '2' },
  ]);
  const semicolons = 'Price list, May\n\nItem;Price\nTea;2,50';
  expect(parseCsv(semicolons, { isHeadings })).toEqual([{ item: 'Tea', price: '2,50' }]);
  // Even if no word is known, the third line is found: of at most four filled cells the title
  // fills one, and 1 * 3 is not more than 4, while 4 * 3 is.
  const foreign = 'Preise, Mai\n\nArtikel;Verkauf;Einkauf;Bestand\nTee;2,50;1,10;3';
  expect(parseCsv(foreign, { isHeadings })).toEqual([
    { artikel: 'Tee', verkauf: '2,50', einkauf: '1,10', bestand: '3' },
  ]);
});

it('calls columns without a heading by their letters in the spreadsheet', () => {
  const menu = 'MENU,,,\n,Small,Large,\nCoffee,,,\nLatte,2,3,\nTea,1,2,';
  expect(parseCsv(menu, { blankRows: true, isHeadings }).slice(2)).toEqual([
    { a: 'Latte', small: '2', large: '3', '': '' },
    { a: 'Tea', small: '1', large: '2', '': '' },
  ]);
  // DRINKS stands alone in its row, so it is the heading of a section and earns its column no
  // letter.
  expect(parseCsv('Item,Price,\nTea,2,\n,,DRINKS', { blankRows: true })[0]).toEqual({
    item: 'Tea',
    price: '2',
    '': '',
  });
});

it('takes the first goods of a list without headings for goods', () => {
  const goods = [
    { a: 'Cola 50cl', b: '$0.80', c: '24' },
    { a: 'Rice', b: '8', c: '10' },
  ];
  const list = 'Cola 50cl,$0.80,24\nRice,8,10';
  expect(parseCsv(list, { isHeadings })).toEqual(goods);
  // The unnamed headings take the place of the title line, so no blank row comes before Cola even
  // with blankRows.
  expect(parseCsv(`Our goods,,\n${list}`, { blankRows: true, isHeadings })).toEqual(goods);
  expect(parseCsv('Tea;2,20\nSoup;3,50', { isHeadings })[0]).toEqual({ a: 'Tea', b: '2,20' });
  // 36 and 38 look like goods, but the known heading Style keeps the line as headings.
  expect(parseCsv('Style,36,38\nBoots,2,1', { isHeadings })).toEqual([{ style: 'Boots', 36: '2', 38: '1' }]);
});

it('finds the headings of employees below a title in the language of the shop', async () => {
  await loadLanguage('fr');
  // The headings must be recognised by their words: the title fills one cell of at most two, and
  // since 1 * 3 is more than 2, the fallback would have taken the title.
  const [headings] = splitCsv('Personnel 2026,\n\nMatricule,Nom\nM1,Awa', isEmployeeHeadings);
  expect(headings).toEqual(['Matricule', 'Nom']);
});
