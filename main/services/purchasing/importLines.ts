/*
 * Turns the rows of a supplier's sheet into purchase order lines matched to the catalogue, each
 * with its first problem or null. matchImportedLines brings the headings into one form and then
 * decides from the whole sheet what a single row cannot tell: whose codes these are, whether costs
 * include tax, whether quantities are packs. A first pass over the rows gathers units and pack
 * sizes, and a second builds the lines with those answers. goodsFinder loads the goods once and
 * looks them up in memory, and cellReader gives the cells of a row by column.
 */
import { PRINTED, SHORTEST_PRINTED, scannedBarcode } from '../../../shared/catalogue/barcodes.ts';
import { isOtherPrice } from '../../../shared/catalogue/importColumns.ts';
import { ownCurrencyOf } from '../../../shared/catalogue/ownCurrency.ts';
import { type PriceRuleColumns, priceRuleOf } from '../../../shared/catalogue/priceRules.ts';
import { amountNotationOf } from '../../../shared/i18n/amountNotation.ts';
import { english } from '../../../shared/i18n/english.ts';
import { BUILTIN_CODES } from '../../../shared/i18n/languages.ts';
import {
  columnsOf,
  HEADINGS,
  headingOf,
  KNOWN_HEADINGS,
  REPEATED,
  type Sheet,
  withCodesNamed,
  withColumnsChosen,
  withPacksCounted,
  withTaxNamed,
} from '../../../shared/purchasing/sheetHeadings.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { codeIn, foldCase, hasOtherName, withoutZeros } from '../../platform/importRows.ts';
import { hasOwnCode } from '../catalogue/codes.ts';
import { movesByHalf } from '../catalogue/imports/importPrices.ts';
import { isPacking, packingFinder } from '../catalogue/imports/packCosts.ts';
import {
  areOfWholePacks,
  contentsIn,
  isCalled,
  isOfOther,
  isOfWholePack,
  isOtherUnit,
  isPriceOfBox,
  measuredIn,
  mostForPiece,
  packSizeIn,
  readUnit,
  unitAfter,
} from '../catalogue/imports/packs.ts';
import {
  marksIn,
  parseAmount,
  readQuantity,
  taxIn,
  unclearAmount,
  unclearPercent,
  unclearQuantity,
} from '../catalogue/imports/sheet.ts';
import { loadShippedTexts } from '../i18n/shippedTexts.ts';
import { GOODS_NAME } from '../inventory/goods.ts';
import { getSettings } from '../settings/settings.ts';
import { figuresReader, type WrittenFigures, withoutTaxInPrices, withTaxOfLines } from './lineFigures.ts';
import type { ImportedPurchaseLine, PurchasingAnswers } from './records.ts';

type SheetRow = ChannelData<'purchasing.importLines'>['rows'][number];
type Goods = {
  product_id: number;
  variant_id: number | null;
  sku: string | null;
  barcode: string | null;
  name: string;
  /** Stock is kept for each variant, and this names none. */
  in_variants: number;
  /** What its stock is counted in. */
  unit: string | null;
  unit_abbreviation: string | null;
  cost_price: number;
  selling_price: number;
  tax_rate: number;
  /** How many pieces the barcode stands for, where it is not the product's own. */
  pack_quantity?: number;
} & PriceRuleColumns;

/** Reads a supplier's sheet into order lines. It saves nothing and refuses nothing: every row comes back. */
export function matchImportedLines(
  ctx: ServiceContext,
  { rows: listed, columns: chosen = {}, in_packs }: ChannelData<'purchasing.importLines'>,
): PurchasingAnswers['purchasing.importLines'] {
  const settings = getSettings(ctx.db);
  const currency = ownCurrencyOf(settings);
  const unknownIn = (row: SheetRow = {}) =>
    Object.keys(row).filter((heading) => heading.trim() && !KNOWN_HEADINGS.has(headingOf(heading)));
  // The texts of all built-in languages are loaded only where the first row has a heading that is
  // not known yet.
  if (unknownIn(listed[0]).length > 0) BUILTIN_CODES.forEach(loadShippedTexts);
  // Each heading stands for itself at first. A step that renames a column can keep the sheet's own
  // wording here, as withSizesNamed does.
  const headings = Object.fromEntries(Object.keys(listed[0] ?? {}).map((heading) => [heading, heading]));
  const plain = { rows: listed.map(currency.withoutItIn), written: currency.withoutItIn(headings) };
  // Works from the inside out: the person's choice of columns comes first, so the later steps
  // build on it.
  const named = withCodesNamed(withTaxNamed(withPacksCounted(withColumnsChosen(plain, chosen))));
  const sheet = 'packSize' in chosen ? named : withSizesNamed(named);
  const { rows } = sheet;
  const columns = columnsOf(sheet);
  const cellsOf = rows.map(cellReader);
  const amounts = cellsOf.flatMap(({ all }) => [...all('cost'), ...all('taxedCost'), ...all('total')]);
  const notation = { ...amountNotationOf(settings), marks: marksIn(amounts) };
  const headingsOf = (...columns: (keyof typeof HEADINGS)[]) =>
    Object.keys(rows[0] ?? {}).filter((heading) =>
      columns.some((column) => HEADINGS[column].includes(headingOf(heading))),
    );
  const other_currency = currency.findOther(headingsOf('cost', 'taxedCost', 'total'), amounts);
  // A plain cost column wins over a taxed one; only a sheet with the taxed one alone has its costs
  // freed of tax.
  const isCostTaxed = headingsOf('cost').length === 0 && headingsOf('taxedCost').length > 0;
  const costsIn = ({ all }: (typeof cellsOf)[number]) => all(isCostTaxed ? 'taxedCost' : 'cost');
  const { findByCode, findNamed } = goodsFinder(ctx);
  const packingsOf = packingFinder(ctx);
  const amountIn = (text: string) => parseAmount(text, notation) || 0;
  const mayBeCost = (heading: string) =>
    isOtherPrice(heading) ||
    marksIn(rows.map((row) => String(row[heading] ?? '')).filter((text) => amountIn(text) > 0)).size > 0;
  const isPriced = columns.cost !== undefined || columns.total !== undefined;
  // The cost is unclear only where no cost or total was found, the person chose none and an
  // unknown column looks like a price.
  const is_cost_unclear = !isPriced && !('cost' in chosen) && unknownIn(rows[0]).some(mayBeCost);
  // An unclear cost counts as one, so the lines show what was read and are not quietly filled with
  // the known cost.
  const has_cost = isPriced || is_cost_unclear;
  // "1,250" is a thousand and more beside 10 pieces at 125, whatever the business writes itself.
  const waysToRead = (text: string) =>
    [notation.decimalComma, !notation.decimalComma].map(
      (decimalComma) => parseAmount(text, { ...notation, decimalComma }) || 0,
    );
  // "5%" sets isPercent, and a figure from the amount column alone sets isAmount. A bare "5" sets
  // neither, and both of its readings are handed on.
  const shareIn = (rate: string, text: string, amount = '') => ({
    percent: taxIn(rate || text) || 0,
    amount: amountIn(text || amount),
    isPercent: rate !== '' || text.includes('%'),
    isAmount: amount !== '' && !rate && !text,
  });
  const isMoney = (column: 'total' | 'tax' | 'taxAmount') =>
    marksIn(cellsOf.map(({ cell }) => cell(column))).size > 0;
  const taxRates = ctx.db
    .prepare<{ rate: number }>('SELECT rate FROM tax_rates WHERE deleted_at IS NULL ORDER BY id')
    .all()
    .map(({ rate }) => rate);
  // Of several name cells the first that finds goods counts, otherwise simply the first. The goods
  // found by barcode and by code are kept apart, because comparing them is what tells whose codes
  // these are.
  const identified = cellsOf.map(({ cell, all }) => {
    const [code = '', barcode = ''] = [codeIn(cell('code')), codeIn(cell('barcode'))].map(scannedBarcode);
    const name = all('name').find(findNamed) ?? cell('name');
    return { code, barcode, name, scanned: findByCode(barcode, name), coded: findByCode(code, name) };
  });
  // Goods that are known by their barcodes tell whether the codes are the shop's or the supplier's own, unless theirs are automatic.
  const telling = identified.filter(({ code, scanned }) => code && scanned && hasOwnCode(scanned));
  // A code that finds nothing counts as another product too. More than half have to differ: 3 of 5
  // make the codes the supplier's, 2 of 4 do not.
  const others = telling.filter(({ scanned, coded }) => scanned?.product_id !== coded?.product_id);
  // Without any, only the person knows, where most codes find goods with quite another name.
  const byCode = identified.filter(({ code, coded }) => coded && !PRINTED.test(code));
  const otherNames = byCode.filter(({ coded, name }) => hasOtherName(coded!.name, name));
  const isTold = 'code' in chosen;
  const is_code_unclear = !isTold && telling.length === 0 && otherNames.length * 2 > byCode.length;
  // Where the person chose the code column, the codes are taken as the shop's own, whatever names
  // and barcodes suggest.
  const hasOtherCodes = is_code_unclear || (!isTold && others.length * 2 > telling.length);
  // The barcode comes before the code and the code before the name. Without a barcode that finds
  // goods, foundBy is the code, even where it was the name that found them.
  const goodsOf = identified.map(({ scanned, coded, ...row }) => ({
    ...row,
    goods: scanned ?? (hasOtherCodes ? undefined : coded) ?? findNamed(row.name),
    foundBy: scanned ? row.barcode : row.code,
  }));
  /** Counts where the cost has a tax in it of which the row says nothing. */
  const taxOfGoods = ({ cell }: (typeof cellsOf)[number], goods: Goods | undefined) =>
    isCostTaxed && goods && !cell('taxRate') && !cell('tax') && !cell('taxAmount') ? goods.tax_rate : 0;
  // Amounts are in the smallest unit of the currency: with two decimals a cell of 150 reads as
  // 15000, which is above 10000 and so no percentage.
  const isNoRate = cellsOf.some(({ cell }) => amountIn(cell('tax')) > 100 * 10 ** notation.decimals);
  const ratesOfTax = isNoRate || isMoney('tax') || isMoney('taxAmount') ? taxRates : [];
  const figures = withTaxOfLines(
    cellsOf.map((cells, index): WrittenFigures => {
      const { cell, all, others } = cells;
      // otherCounts collects whatever may say how many are in a pack: the pack size, further
      // quantity cells and the cells of unknown columns.
      const line = {
        quantity: readQuantity(cell('quantity'), notation) ?? 0,
        otherCounts: [
          packSizeIn(cell('packSize')),
          ...[...all('quantity').slice(1), ...others].map((text) => readQuantity(text, notation) ?? 0),
        ],
        prices: costsIn(cells).map((text) => parseAmount(text, notation) ?? 0),
        discount: shareIn(cell('discountRate'), cell('discount')),
        tax: shareIn(cell('taxRate'), cell('tax'), cell('taxAmount')),
        totals: all('total').map(waysToRead),
      };
      return isCostTaxed
        ? withoutTaxInPrices(line, taxRates, taxOfGoods(cells, goodsOf[index]!.goods))
        : line;
    }),
    ratesOfTax,
  );
  const read = figuresReader(figures, { taxRates: ratesOfTax, isTotalMoney: isMoney('total') });
  const found = cellsOf.map(({ cell }, index) => {
    const { goods } = goodsOf[index]!;
    const written = figures[index]!;
    // A read quantity above the written one already counts pieces, as 48 for 4 boxes of 12. The
    // unit is then dropped and pieces set to 1, or the pack would be multiplied in twice.
    const isInPieces = read.quantity(written) > written.quantity;
    const own = [goods?.unit, goods?.unit_abbreviation];
    const countedUnit = unitAfter(cell('quantity'));
    const writtenUnit = countedUnit || cell('unit');
    // "25" and "kg" in two columns are those of a sack, unless the quantity itself is in kilograms.
    const measured = countedUnit ? 0 : measuredIn(`${cell('packSize')} ${cell('unit')}`, own);
    const price = read.unitCost(written);
    // "Mince 2 kg" may be ordered by the kilogram, of which the price tells, or a quantity of 4.2.
    const contents = measuredIn(contentsIn(cell('name')), own);
    const most = mostForPiece(goods?.cost_price ?? 0, contents);
    // A size in the name counts where the price fits a whole pack or, with no limit to compare it
    // with, where the quantity is a whole number: 4.2 is rather a weight.
    const isNamed = most
      ? isOfWholePack({ price, pieces: contents, most })
      : contents > 1 && Number.isInteger(written.quantity);
    const size =
      measured ||
      measuredIn(cell('packSize'), own) ||
      packSizeIn(cell('packSize')) ||
      (isNamed ? contents : 0);
    const unit = isInPieces || size === 1 ? '' : writtenUnit;
    const { word, count } = readUnit(unit);
    const packings = goods ? packingsOf(goods.product_id) : [];
    const packing = packings.find(isPacking(unit)) ?? packings.find(isPacking(word));
    const isOwnUnit = !isOfOther(measured) && own.some((name) => isCalled(name, word));
    // Clear means that no factor is left open: the pieces are counted already, a packing has just
    // this size, or the unit is the goods' own.
    const isClear = isInPieces || packing?.factor === size || isOwnUnit;
    const known = goods ? goods.cost_price || goods.selling_price : 0;
    return {
      ...{ ...goodsOf[index]!, unit, count, packing },
      /** How many pieces the quantity and the cost may each stand for. */
      pieces: isClear ? 1 : size || 1,
      pack: packings.find(({ factor }) => factor === size),
      isPriceOfBox: !isOwnUnit && isPriceOfBox(unit, { price, known }),
      price,
      most: mostForPiece(goods?.cost_price ?? 0, size) || (goods?.selling_price ?? 0),
    };
  });
  const arePacksUnclear = found.some(({ goods, pieces }) => goods && isOfOther(pieces));
  // The person's answer wins, also where it is no. Without one the whole sheet decides, and
  // failing that nothing is taken for packs.
  const areInPacks = in_packs ?? areOfWholePacks(found) ?? false;
  let other_names = 0;
  let big_changes = 0;
  let hasTaxCodes = false;
  const lines = cellsOf.map(({ cell, twice }, index): ImportedPurchaseLine => {
    const { code, barcode, name, goods, foundBy, unit, count, ...line } = found[index]!;
    const written = figures[index]!;
    const isPack = areInPacks && isOfOther(line.pieces);
    // Take 3 boxes of 12 at 24.00, counted in packs. With a known packing of 12 the line keeps 3
    // at 24.00 and factor 12; without one it becomes 36 pieces at 2.00.
    const packing = isPack ? line.pack : line.packing;
    const pieces = isPack && !packing ? line.pieces : 1;
    const quantity = tidyQuantity(read.quantity(written) * pieces);
    const known = goods?.cost_price ?? 0;
    // Without a cost in the sheet the known one is put in for the unit of the line: 2.00 for a
    // piece is 24.00 for a packing of 12.
    const cost = roundHalfUp(has_cost ? line.price / pieces : known * (packing?.factor ?? 1));
    const taxRate = read.taxRate(written);
    const rate = taxRate ?? taxOfGoods(cellsOf[index]!, goods);
    // A tax cell that gave no rate is kept as text, so that a code can be told from a number
    // below.
    const tax = (taxRate === null && (cell('taxRate') || cell('tax'))) || `${rate}%`;
    // "S" and "T1" are the standard rate to a supplier, and would be none here.
    const isTaxCode = Number.isNaN(taxIn(tax));
    if (goods && isTaxCode) hasTaxCodes = true;
    const called = findNamed(name);
    const isOther =
      goods && called && called.product_id !== goods.product_id && foldCase(goods.name) !== foldCase(name);
    const isBigChange = movesByHalf(cost / (packing?.factor ?? 1), known);
    if (isBigChange && cost > 0) big_changes += 1;
    if (goods && !PRINTED.test(foundBy) && hasOtherName(goods.name, name)) other_names += 1;
    // With a packing, a count that contradicts it is doubtful, as 24 in the unit beside a factor
    // of 12. Without one, a price that fits a box is, or a unit that is not the goods' own.
    const isUnknownPack =
      !isPack &&
      goods &&
      (packing
        ? isOfOther(line.pieces) || (count > 1 && count !== packing.factor)
        : line.isPriceOfBox || isOtherUnit(unit, goods.name, [goods.unit, goods.unit_abbreviation]));
    // The first problem found is the one given: missing goods or figures, then a code that belongs
    // to other goods, two differing columns, an unclear number and last an unknown pack. The line
    // comes back with its figures all the same.
    return {
      row: index + 1,
      product_id: goods?.product_id ?? null,
      variant_id: goods?.variant_id ?? null,
      sku: goods?.sku ?? code,
      name: goods?.name ?? name,
      ...(goods && name && foldCase(goods.name) !== foldCase(name) && { listed_as: name }),
      quantity,
      unit_cost: cost || 0,
      has_cost,
      unit_id: packing?.unit_id ?? null,
      unit: packing?.name ?? null,
      factor: packing?.factor ?? 1,
      tax_rate: taxIn(tax) || 0,
      has_tax: !isTaxCode && (isCostTaxed || columns.tax !== undefined),
      price_rule: goods ? priceRuleOf(goods) : null,
      batch_no: cell('batch') || null,
      expiry_date: cell('expiry') || null,
      problem:
        problemOf(goods, barcode || code || name, quantity, cost) ??
        (isOther && !PRINTED.test(foundBy)
          ? english('errors.import.code_of_other', { code: foundBy, known: goods.name, name })
          : null) ??
        (twice && english('errors.import.two_columns', twice)) ??
        unclearIn(
          unclearQuantity(cell('quantity'), notation) ??
            // A cost near the known one is read right.
            (known > 0 && !isBigChange ? null : unclearAmount(costsIn(cellsOf[index]!)[0] ?? '', notation)) ??
            unclearPercent(tax),
        ) ??
        (isUnknownPack ? english('errors.import.unknown_pack', { unit }) : null),
    };
  });
  const problems = lines.filter(({ problem }) => problem).length;
  return {
    lines,
    matched: lines.length - problems,
    problems,
    other_names,
    big_changes,
    ...(other_currency && { other_currency }),
    ...(arePacksUnclear && { in_packs: areInPacks }),
    ...{ columns, is_code_unclear, is_cost_unclear },
    ignored_columns: [
      ...unknownIn(rows[0]),
      ...(figures.some(read.hasUnclearDiscount) ? headingsOf('discount') : []),
      ...(hasTaxCodes ? headingsOf('taxRate', 'tax') : []),
    ],
  };
}

/** Of all that was bought. */
const OF_LINE = /weight|poids|peso|gewicht|total/i;

/** The sheet where it says under another name how much is in a pack: "5 LB" in "Size", beside 4 in "Pack". */
function withSizesNamed({ rows, written }: Sheet): Sheet {
  const headings = Object.keys(rows[0] ?? {});
  const sizeIn = (row: SheetRow, heading: string) => contentsIn(String(row[heading] ?? ''));
  // The first unknown column in which more than half of the rows give a size is taken: 6 of 10 are
  // enough, 5 of 10 are not.
  const size = headings.find(
    (heading) =>
      !KNOWN_HEADINGS.has(headingOf(heading)) &&
      !OF_LINE.test(heading) &&
      rows.filter((row) => sizeIn(row, heading)).length * 2 > rows.length,
  );
  if (!size) return { rows, written };
  const pack = headings.find((heading) => HEADINGS.packSize.includes(headingOf(heading))) ?? 'pack size';
  return {
    rows: rows.map((row) => {
      // The size column goes and its text joins the pack column, so 4 and 5 LB become "4 x 5 LB".
      // An empty part leaves no x behind.
      const { [size]: _, ...others } = row;
      return { ...others, [pack]: [row[pack], sizeIn(row, size)].filter(Boolean).join(' x ') };
    }),
    written: pack in rows[0]! ? written : { ...written, [pack]: written[size] ?? size },
  };
}

/**
 * Null means that nothing stands in the way. Quantity and cost are looked at only once the goods
 * are certain. A cost of 0 passes; one below 0, or one that is not a number, does not.
 */
function problemOf(goods: Goods | undefined, named: string, quantity: number, cost: number): string | null {
  if (!goods)
    return named ? english('errors.stored.import_no_product') : english('errors.stored.import_no_name');
  if (goods.in_variants) return english('errors.stored.import_no_variant');
  const { pack_quantity: count = 1 } = goods;
  // The barcode of a pack leaves open whether the price is for the pack or for a piece, so the row
  // is left to the person.
  if (count !== 1) return english('errors.import.price_of_pack', { barcode: named, count });
  if (quantity <= 0) return english('errors.stored.import_no_quantity');
  return cost >= 0 ? null : english('errors.stored.import_no_cost');
}

function unclearIn(unclear: { whole: string; decimal: string } | null): string | null {
  return unclear && english('common.number.ambiguous', unclear);
}

/** An empty cell counts: the next heading is not tried. */
function cellReader(row: SheetRow) {
  const cells = new Map<string, string>();
  let twice: { column: string; first: string; second: string } | null = null;
  for (const [heading, value] of Object.entries(row)) {
    const name = headingOf(heading);
    const text = String(value ?? '').trim();
    // A later cell under the same heading only fills in for an empty one. If its text differs
    // instead, the pair is kept as a conflict, except under headings that may repeat; the last
    // such pair stays.
    if (value != null && !cells.get(name)) cells.set(name, text);
    // Two lists side by side.
    else if (text && KNOWN_HEADINGS.has(name) && !REPEATED.includes(name) && text !== cells.get(name))
      twice = { column: name, first: `${name}: ${cells.get(name)}`, second: `${name}: ${text}` };
  }
  // Texts come in the order of HEADINGS and not of the sheet, so cell gives the one under the
  // heading listed first.
  const all = (column: keyof typeof HEADINGS) => HEADINGS[column].flatMap((name) => cells.get(name) ?? []);
  const others = [...cells].flatMap(([name, text]) => (KNOWN_HEADINGS.has(name) ? [] : text));
  return { cell: (column: keyof typeof HEADINGS) => all(column)[0] ?? '', all, others, twice };
}

/** Compared here, because SQLite knows the capitals of A to Z only and suppliers write "CAFÉ". */
function goodsFinder(ctx: ServiceContext) {
  // The oldest product keeps a code or a name that several have, and comes before its variants.
  const every = ctx.db
    .prepare<Goods>(
      `WITH sold AS (SELECT p.*, u.name AS unit, u.abbreviation AS unit_abbreviation,
           IFNULL(t.rate, 0) AS tax_rate
         FROM products p LEFT JOIN units u ON u.id = p.unit_id LEFT JOIN tax_rates t ON t.id = p.tax_rate_id WHERE p.is_active = 1 AND p.deleted_at IS NULL),
       variants AS (SELECT * FROM product_variants WHERE is_active = 1 AND deleted_at IS NULL)
       SELECT * FROM (SELECT p.id AS product_id, v.id AS variant_id, v.sku, v.barcode, ${GOODS_NAME} AS name, 0 AS in_variants, p.unit, p.unit_abbreviation,
         p.cost_price, p.selling_price, p.tax_rate, p.price_basis, p.price_rule_kind, p.price_rule_value
       FROM variants v JOIN sold p ON p.id = v.product_id
       UNION ALL
       SELECT p.id, NULL, p.sku, p.barcode, p.name, p.track_stock AND p.id IN (SELECT product_id FROM variants), p.unit, p.unit_abbreviation,
         p.cost_price, p.selling_price, p.tax_rate, p.price_basis, p.price_rule_kind, p.price_rule_value
       FROM sold p) ORDER BY variant_id IS NOT NULL, product_id, variant_id`,
    )
    .all();
  // Products only, since the further barcodes below are those without a variant. A barcode whose
  // product is inactive or deleted finds nothing here and is dropped.
  const products = new Map(
    every.filter(({ variant_id }) => !variant_id).map((goods) => [goods.product_id, goods]),
  );
  const further = ctx.db
    .prepare<Pick<Tables['product_barcodes'], 'product_id' | 'barcode' | 'pack_quantity'>>(
      'SELECT product_id, barcode, pack_quantity FROM product_barcodes WHERE variant_id IS NULL ORDER BY id',
    )
    .all()
    .flatMap(({ product_id, barcode, pack_quantity }) => {
      const goods = products.get(product_id);
      return goods ? { goods: { ...goods, pack_quantity }, code: foldCase(barcode) } : [];
    });
  const own = every.flatMap((goods) =>
    [goods.sku, goods.barcode].flatMap((code) => (code ? { goods, code: foldCase(code) } : [])),
  );
  // Own codes stand before the further barcodes and groups keep this order, so a product's own
  // code wins where nothing else decides.
  const codes = [...own, ...further];
  const byCode = Map.groupBy(codes, ({ code }) => withoutZeros(code));
  const byName = Map.groupBy(every, ({ name }) => foldCase(name));

  function findByCode(writtenCode: string, writtenName: string): Goods | undefined {
    const [code, name] = [foldCase(writtenCode), foldCase(writtenName)];
    // One product may have the code 5 and another one 005, which a spreadsheet saves as 5 too.
    const alike = (code && byCode.get(withoutZeros(code))) || [];
    // The same name decides first, then the code exactly as written, then the first of the group.
    // That last guess is not made for a short code in a row with a name, where leading zeros alone
    // say too little.
    const found =
      alike.find(({ goods }) => foldCase(goods.name) === name) ??
      alike.find((held) => held.code === code) ??
      (name && code.length < SHORTEST_PRINTED ? undefined : alike[0]);
    return found?.goods;
  }

  // The first of several goods with one name is the oldest product, as the query sorted them.
  return { findByCode, findNamed: (name: string) => byName.get(foldCase(name))?.[0] };
}
