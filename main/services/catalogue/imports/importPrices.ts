/*
 * Plans new prices for stored products from the rows of a sheet and writes them together at the
 * end. `importer` gets `planPrices`, which returns `check`, `totals` and `write` over shared
 * state. `check` finds the product of a row, works out its prices and queues what differs;
 * `totals` reads the counters, and `write` saves the queue, so both depend on the rows checked
 * before. Each row is worked out twice, with all its cells and without those repeated from the
 * last file, to show what has changed in the shop since.
 */
import { columnOf, IF_TAXED, PRODUCT_COLUMNS } from '../../../../shared/catalogue/importColumns.ts';
import {
  type PriceRuleColumns,
  priceAfterEdit,
  priceRuleColumns,
  priceRuleOf,
  sameRule,
} from '../../../../shared/catalogue/priceRules.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { AmountNotation } from '../../../../shared/typedNumbers.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { pick } from '../../../pick.ts';
import { foldCase, tidyName } from '../../../platform/importRows.ts';
import { audit } from '../../audit/audit.ts';
import { postingStockValueOnce } from '../../inventory/stockValue.ts';
import { postingTypedCost } from '../../inventory/typedCost.ts';
import { assertValidPrices } from '../saveProduct.ts';
import type { EarlierFile } from './earlierFile.ts';
import {
  findMatchingProductIds,
  findUncodedProductId,
  isCalledOtherwise,
  withOwnCodes,
} from './findProduct.ts';
import { type ImportPlan, importer } from './importer.ts';
import type { SheetLayout } from './layout.ts';
import { namedRecords } from './namedRecords.ts';
import { assertSameUnit, isPacking, packingFinder, piecesIn } from './packCosts.ts';
import { mostForPiece } from './packs.ts';
import { costIn, sellingPriceIn, withoutCostOfSet } from './productCells.ts';
import type { ChangedHere, ChangedPrices, PriceImportRow, PriceImportTotals } from './records.ts';
import {
  parseAmount,
  parsePercent,
  priceIn,
  priceRuleAfter,
  problemOf,
  RULE_COLUMNS,
  type SheetRow,
  unclearPercent,
} from './sheet.ts';

type Product = Tables['products'];
export const PRICES = ['cost_price', 'selling_price', 'wholesale_price', 'minimum_price'] as const;

/** The columns that set a price, and not only tell what it is for. */
const SET: ReadonlySet<string> = new Set([...PRICES, ...RULE_COLUMNS]);

const COLUMNS = new Set([
  'name',
  'sku',
  'barcode',
  'unit',
  'pack_size',
  ...SET,
  ...Object.values(IF_TAXED),
  'change',
]);

/** Updates the prices of existing products from spreadsheet rows, and nothing else. */
export const importPriceRows = importer(COLUMNS, planPrices);

/** The prices that differ, as they were and as they become. */
export function changedPrices(before: ChangedPrices, after: ChangedPrices) {
  // A missing price and null count as equal, so an empty wholesale price that stays empty is no
  // change.
  const changed = PRICES.filter((column) => (before[column] ?? null) !== (after[column] ?? null));
  return { before: pick(before, changed), after: pick(after, changed) };
}

/** What the whole file would change, and its corrections alone don't or otherwise. */
export function changedHere(
  whole: { columns: readonly string[]; prices: ChangedPrices },
  corrected: { columns: readonly string[]; prices: ChangedPrices },
): { changed_here?: ChangedHere } {
  // If a repeated cell says 500 and the product now costs 600, `corrected` keeps 600 and `whole`
  // has 500. The answer is then 600 as `here` and 500 as `in_file`.
  const { before, after } = changedPrices(corrected.prices, whole.prices);
  const columns = whole.columns.filter((column) => column in after || !corrected.columns.includes(column));
  return columns.length > 0 ? { changed_here: { columns, here: before, in_file: after } } : {};
}

/** Whether the till goes on charging another price for a size or colour of these goods, or to some customers. */
export function haveOwnPrices({ db }: ServiceContext, id: number, { selling_price }: ChangedPrices): boolean {
  // Without a new selling price there is nothing to compare. Own prices of 0 or equal to the new
  // price don't count.
  return (
    selling_price !== undefined &&
    db
      .prepare(
        `SELECT 1 FROM product_variants
         WHERE product_id = ?1 AND selling_price NOT IN (0, ?2) AND is_active = 1 AND deleted_at IS NULL
         UNION ALL SELECT 1 FROM customer_group_prices p JOIN customer_groups g ON g.id = p.group_id
         WHERE p.product_id = ?1 AND p.price NOT IN (0, ?2) AND g.deleted_at IS NULL`,
      )
      .get(id, selling_price) !== undefined
  );
}

/** Whether a price moves by more than half of what it was. */
export const movesByHalf = (price: number, was: number) => Math.abs(price - was) * 2 > was && was > 0;

/** Whether a price falls almost to the cost, as with a supplier's list of what the shop pays. */
export const fallsToCost = (price: number, { was, cost }: { was: number; cost: number }) =>
  price >= cost && price < was && price * 2 < was + cost;

/**
 * Holds only the columns that differ: `after` is written to the product's row, and both sides go
 * to the audit.
 */
type Written = ChangedPrices & Partial<PriceRuleColumns>;
type Change = { id: number; name: string; before: Written; after: Written };

function planPrices(
  ctx: ServiceContext,
  request: ChannelData<'products.importPrices'>,
  layout: SheetLayout,
  lastFile: EarlierFile,
): ImportPlan<PriceImportRow, PriceImportTotals> {
  const { round_to, keep_changes } = request;
  const { ignored, notation } = layout;
  const counts = { change: 0, unchanged: 0, not_found: 0, error: 0 };
  let warnings = 0;
  let changed_here = 0;
  // Headings that the import of products knows are not reported as ignored, though this import
  // doesn't use them.
  const ignored_columns = ignored.filter((heading) => !PRODUCT_COLUMNS.has(columnOf(heading)));
  const packingsOf = packingFinder(ctx);
  const named = namedRecords(ctx);
  // Ids of the products that earlier rows have matched, so that no product is planned twice.
  const met = new Set<number>();
  const changes: Change[] = [];
  const heeded: { id: number; row: SheetRow; unused: readonly string[] }[] = [];

  return { check, totals, write };

  function check(row: SheetRow, number: number): PriceImportRow {
    const outcome = {
      row: number,
      ...planRow(withOwnCodes(ctx, lastFile.withWholeCodes(row), layout)),
    };
    counts[outcome.status] += 1;
    if (outcome.warnings.length > 0) warnings += 1;
    return outcome;
  }

  function totals(): PriceImportTotals {
    const { change: changed, unchanged, not_found, error: errors } = counts;
    return { changed, unchanged, not_found, errors, warnings, ignored_columns, changed_here };
  }

  function planRow(row: SheetRow): Omit<PriceImportRow, 'row'> {
    // The answer for a row that matches no product or fails. A failure stays with its row, and the
    // rows after it are still checked.
    const unmatched = {
      name: row.get('name') ?? '',
      sku: row.get('sku') || null,
      before: {},
      after: {},
      warnings: [],
    };
    try {
      const product = productOf(row);
      if (!product) return { ...unmatched, status: 'not_found' };
      // Noted before the prices are worked out, with the row as it was before `withoutCostOfSet`.
      heeded.push({ id: product.id, row, unused: unusedIn(row, product) });
      return planChange(product, withoutCostOfSet(ctx, row, product));
    } catch (failure) {
      return { ...unmatched, status: 'error', problem: problemOf(failure) };
    }
  }

  /** What this import leaves to that of products, which brings in other names and barcodes. */
  function unusedIn(row: SheetRow, { name, barcode }: Product): string[] {
    const isRenamed = tidyName(row.get('name') ?? '') !== tidyName(name);
    return ['unit', ...(isRenamed ? ['name'] : []), ...(row.get('barcode') === barcode ? [] : ['barcode'])];
  }

  function productOf(row: SheetRow): Product | undefined {
    const name = row.get('name') ?? '';
    const coded = row.get('sku') || row.get('barcode');
    if (!coded && !name) throw invalid(msg('errors.import.no_identifier'));
    const listed = lastFile.findListed(row);
    // A sure match from the last file comes first, then the products that the row itself matches,
    // then an unsure match from the last file. The search for goods without a code is the last
    // resort.
    const [found, another] = listed?.isSure ? [listed.id] : findMatchingProductIds(ctx, row);
    const known = found ?? listed?.id;
    const uncoded = known ? undefined : findUncodedProductId(ctx, row);
    const id = known ?? uncoded;
    // Of two sizes with one name, only the first can be it.
    if (!id || (uncoded && met.has(uncoded))) return undefined;
    // Two matches are refused only for a row without SKU and barcode. With a code, the first one
    // is taken.
    if (!coded && another) throw invalid(msg('errors.import.ambiguous_name', { name }));
    const product = ctx.db.prepare<Product>('SELECT * FROM products WHERE id = ?').get(id)!;
    // A second row for the same product becomes an error, as its prices would otherwise silently
    // replace those of the first.
    if (met.has(id)) throw invalid(msg('errors.import.product_twice', { name: product.name }));
    met.add(id);
    return product;
  }

  /** What a row makes of the prices of a product. */
  function pricesAfter(product: Product, row: SheetRow, isChangeAdded: boolean) {
    const packing = packingsOf(product.id).find(isPacking(row.get('unit') ?? ''));
    const pieces = notation.ofPacks ? piecesIn(ctx, row, product.unit_id) : (packing?.factor ?? 1);
    const written = priceIn(row, 'selling_price', notation, 1) ?? 0;
    // If the layout doesn't say what prices are for, a cost is taken as that of the pack. A
    // selling price is taken so only if it is more than `mostForPiece` allows for a single piece.
    const ofPacks = notation.ofPacks ?? {
      cost_price: true,
      selling_price: written > mostForPiece(product.selling_price, pieces),
    };
    const inPacks = { ...notation, ofPacks };
    const reading = { notation: inPacks, named, pieces };
    const given = (column: keyof ChangedPrices) => priceIn(row, column, inPacks, pieces);
    const prices = {
      cost_price: costIn(row, product, reading) ?? product.cost_price,
      selling_price: given('selling_price') ?? product.selling_price,
      wholesale_price: given('wholesale_price') ?? product.wholesale_price,
      minimum_price: given('minimum_price') ?? product.minimum_price,
    };
    const cost = prices.cost_price;
    const ownRule = priceRuleOf(product);
    // The rule is worked out from the new cost, so the cost has to be read first.
    const rule = priceRuleAfter(row, { cost_price: cost, price_rule: ownRule }, inPacks, pieces);
    const typed = sellingPriceIn(row, product, reading);
    const edited = { ...prices, price_rule: rule };
    // A price stands, whatever the change beside it says of it.
    const isByChange = !rule && Boolean(row.get('change')) && (typed === null || isChangeAdded);
    // A change starts from the typed price if there is one, else from the stored price. Without a
    // change, the typed price counts, then what the rule gives; null means that the row says
    // nothing of the price.
    const price = isByChange
      ? changed(typed ?? product.selling_price, row.get('change')!)
      : (typed ?? (rule ? priceAfterEdit(edited, { ...product, price_rule: ownRule }) : null));
    // Only a price that moves is rounded. With a step of 50, a stored 1030 that the row leaves
    // alone stays 1030 and doesn't become 1050.
    prices.selling_price =
      price === null || price === product.selling_price
        ? product.selling_price
        : roundToStep(price, round_to);
    const { before, after } = changedPrices(product, prices);
    const columns = [...Object.keys(after), ...(sameRule(rule, ownRule) ? [] : ['price_rule'])];
    return { prices, rule, ownRule, packing, isByChange, before, after, columns };
  }

  function planChange(product: Product, row: SheetRow): Omit<PriceImportRow, 'row'> {
    const repeated = lastFile.repeatedIn(product.id, row);
    // Somebody has added it to an export, whose prices are those of before.
    const isChangeAdded = lastFile.isExport && repeated.has('selling_price') && !repeated.has('change');
    // "+10%" once more is another rise, but says nothing beside a price.
    const isOld = (column: string) =>
      column === 'change'
        ? Boolean(row.get('selling_price')) && !isChangeAdded
        : SET.has(column) && repeated.has(column);
    // The row without its repeated cells, so that `corrected` holds only what somebody has newly
    // entered in the file.
    const news = new Map([...row].filter(([column]) => !isOld(column)));
    const whole = pricesAfter(product, row, isChangeAdded);
    const corrected = pricesAfter(product, news, isChangeAdded);
    const since = changedHere(whole, corrected);
    if (since.changed_here) changed_here += 1;
    // With `keep_changes`, prices changed in the shop since the last file win over cells that
    // merely repeat it.
    const chosen = keep_changes ? corrected : whole;
    const { prices, rule, ownRule, packing, isByChange, before, after } = chosen;
    const { cost_price: cost, selling_price: price } = prices;
    assertValidPrices(prices);
    // The unit matters only if a price changes, and one that names a known packing has already
    // been converted.
    if (!packing && Object.keys(after).length > 0) assertSameUnit(ctx, product, row.get('unit') ?? '');
    const was = product.selling_price;
    const warnings: PriceImportRow['warnings'] = [];
    if (isCalledOtherwise(row, product)) warnings.push('other_name');
    // Ingredients have no price.
    if (price < cost && (price > 0 || was > 0)) warnings.push('below_cost');
    if (cost === 0 && product.cost_price > 0) warnings.push('no_cost');
    // From 100, a price of 160 is a big change (60 * 2 > 100), but 150 is not. A cost that falls
    // to 0 has its own warning above.
    const isBigChange = movesByHalf(price, was) || (cost > 0 && movesByHalf(cost, product.cost_price));
    // The limit lies halfway between the old price and the new cost: from 100 with a cost of 60, a
    // price of 75 warns and 85 doesn't.
    if (isBigChange || fallsToCost(price, { was, cost })) warnings.push('big_change');
    // The "Change %" in a supplier's notice is that of the cost.
    if (isByChange && 'cost_price' in after && 'selling_price' in after) warnings.push('price_moves_too');
    if (haveOwnPrices(ctx, product.id, after)) warnings.push('prices_stay');
    const { id, name, sku } = product;
    const rules = sameRule(rule, ownRule)
      ? null
      : { before: priceRuleColumns(ownRule), after: priceRuleColumns(rule) };
    const moves = Object.keys(after).length > 0 || rules !== null;
    if (moves) {
      // Only queued here; the product isn't touched until `write`.
      changes.push({
        id,
        name,
        before: { ...before, ...rules?.before },
        after: { ...after, ...rules?.after },
      });
    }
    const listed = row.get('name') ?? '';
    return {
      status: moves ? 'change' : 'unchanged',
      name,
      ...(listed && foldCase(listed) !== foldCase(name) && { listed_as: listed }),
      sku,
      product_id: id,
      before,
      after,
      warnings,
      ...since,
    };
  }

  function changed(price: number, change: string): number {
    // Only a change without a sign is tested for being unclear, since a sign already tells that it
    // is a rise or a cut.
    const unclear = /^[+-]/.test(change) ? null : unclearPercent(change);
    if (unclear) throw invalid(msg('common.number.ambiguous', unclear));
    const after = applyChange(price, change, notation);
    // `applyChange` reports unreadable text as NaN, which must not get as far as the stored
    // prices.
    if (Number.isNaN(after)) throw invalid(msg('errors.import.bad_change', { value: change }));
    return after;
  }

  function write(): boolean {
    // Without changes there is no audit entry either, and the rows aren't kept for comparison with
    // a later file.
    if (changes.length === 0) return false;
    // All products are updated inside one call, so that the stock value is posted once for the
    // file and not for each product.
    postingStockValueOnce(ctx, english('finance.memo.products_imported'), () => {
      for (const { id, name, before, after } of changes) {
        postingTypedCost(ctx, { product_id: id, name }, () => updateRow(ctx, 'products', id, after));
        audit(ctx, 'product.price_changed', 'product', id, before, after);
      }
      lastFile.keep(heeded);
    });
    const summary = { changed: changes.length, round_to: round_to || null };
    audit(ctx, 'product.prices_imported', 'product', null, null, summary);
    return true;
  }
}

/** "+10%", "10" and "-5%" are percentages of the price; "+2.50" and "-0,50" are amounts. NaN for anything else. */
export function applyChange(price: number, change: string, notation: AmountNotation): number {
  // Spaces are dropped first, so "+ 2.50" reads like "+2.50".
  const text = change.replace(/\s/g, '');
  if (/^[+-]/.test(text) && !text.endsWith('%')) {
    // The sign is cut off before parsing and applied below. An unreadable amount turns into NaN,
    // which the sum passes on.
    const amount = parseAmount(text.slice(1), notation) ?? Number.NaN;
    return text.startsWith('-') ? price - amount : price + amount;
  }
  // "+10%" on 999 gives 999 * 110 / 100 = 1098.9, rounded to 1099.
  return roundHalfUp((price * (100 + parsePercent(text))) / 100);
}

/**
 * Rounds to the nearest multiple of the step: 1133 with a step of 50 is 22.66 steps, so 23 * 50 =
 * 1150. A step that is missing, 0 or 1 leaves the price as it is.
 */
export function roundToStep(price: number, step: number | null | undefined): number {
  return step && step > 1 ? roundHalfUp(price / step) * step : price;
}
