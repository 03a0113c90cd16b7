import { usualProduct } from '../../../../shared/business/resolution.ts';
import { IF_TAXED, PRODUCT_COLUMNS, RECOMMENDED_PRICE } from '../../../../shared/catalogue/importColumns.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import { priceWithTax } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { pick } from '../../../pick.ts';
import {
  assertNoDate,
  foldCase,
  isCalledTotal,
  tidyName,
  totalFinder,
} from '../../../platform/importRows.ts';
import { audit } from '../../audit/audit.ts';
import { adjustStock } from '../../inventory/adjustments.ts';
import { stockLevel } from '../../inventory/movements.ts';
import {
  changeOfEarlierStock,
  changeOfOpening,
  hasOnlyBeenOpened,
  isNeverStocked,
} from '../../inventory/openingStock.ts';
import { findStockPlace, stockPlaceId } from '../../inventory/places.ts';
import { postingStockValueOnce } from '../../inventory/stockValue.ts';
import { dayOf } from '../../settings/clock.ts';
import { mayOversell, moduleEnabled } from '../../settings/modules.ts';
import { headOfficeId } from '../../settings/outlets.ts';
import { getSettings } from '../../settings/settings.ts';
import {
  assertBarcodeFree,
  assertSkuFree,
  deletedProductWithSku,
  highestSkuNumber,
  numberedSku,
  skuTaken,
  takeSkuFromDeleted,
} from '../codes.ts';
import {
  assertStockStaysTrue,
  countsStock,
  type ProductInput,
  pricesOf,
  writeProduct,
} from '../saveProduct.ts';
import { calledIn, type EarlierFile } from './earlierFile.ts';
import {
  findMatchingProductIds,
  findUncodedProductId,
  isCalledOtherwise,
  isExtraBarcode,
  isOfVariant,
  withOwnCodes,
} from './findProduct.ts';
import { type ImportPlan, importer } from './importer.ts';
import {
  changedHere,
  changedPrices,
  fallsToCost,
  haveOwnPrices,
  movesByHalf,
  PRICES,
} from './importPrices.ts';
import type { SheetLayout } from './layout.ts';
import { namedRecords } from './namedRecords.ts';
import { assertSameUnit, piecesIn } from './packCosts.ts';
import { isOfOther, isOtherUnit, unitAfter } from './packs.ts';
import { assertCellTexts, fillIn, productAsInput, sellingPriceIn, withoutCostOfSet } from './productCells.ts';
import type { ProductImportRow, ProductImportTotals } from './records.ts';
import {
  categoriesIn,
  problemOf,
  quantityIn,
  type RawRow,
  readAnswer,
  readQuantity,
  type SheetRow,
} from './sheet.ts';

/** Creates and updates products from spreadsheet rows, with the product form's validation. */
export const importProductRows = importer(
  new Set([...PRODUCT_COLUMNS, 'pack_size', RECOMMENDED_PRICE, ...Object.values(IF_TAXED)]),
  planProducts,
);

/** A product with the changes of the rows so far. A new one has no id until it is written. */
type Draft = { id: number | undefined; sku: string | null; input: ProductInput; namedByRow?: number };
type Shelf = { counted_at: number; location: string };
/** A planned save and its row. */
type Save = { draft: Draft; input: ProductInput; outcome: ProductImportRow };

function planProducts(
  ctx: ServiceContext,
  request: ChannelData<'products.importBulk'>,
  layout: SheetLayout,
  lastFile: EarlierFile,
): ImportPlan<ProductImportRow, ProductImportTotals> {
  const { mode = 'upsert', warehouse_id, stock_in_file, keep_changes, renamed, of_supplier } = request;
  const { ignored, notation } = layout;
  const settings = getSettings(ctx.db);
  const mayCount = may(ctx, 'inventory.adjust');
  const usual = usualProduct(settings.business_type);
  /**
   * While Inventory is off, a shop enters what it buys as an expense, and what counted goods cost would come off its profit twice.
   * `goOnSelling` counts them once it is on, except in a restaurant.
   */
  const countsGoods = moduleEnabled(ctx.db, 'inventory') || !usual.track_stock;
  const counts = { create: 0, update: 0, unchanged: 0, error: 0 };
  /** Merged cells are saved with their first row only, so the other goods would have no category. */
  let hasCategories = false;
  let hasTaxes = false;
  let other_stock = 0;
  let changed_here = 0;
  const remarks = {
    other_name: 0,
    below_cost: 0,
    big_change: 0,
    prices_stay: 0,
    stock_stays: 0,
    becomes_inactive: 0,
    stays_inactive: 0,
    variant_stays: 0,
    name_exists: 0,
    same_name: 0,
    found_by_name: 0,
    not_in_stock: 0,
    negative_stock: 0,
    no_price: 0,
    no_cost: 0,
    no_category: 0,
    first_category: 0,
    no_tax: 0,
    price_by_rule: 0,
    total_row: 0,
  };
  const isTotal = totalFinder();
  /** The number of the row that uses each code, to find duplicates. */
  const claims = new Map<string, number>();
  /** What each row has in columns that aren't read, such as its colour. */
  const saidBeside = new Map<number, string>();
  const drafts = new Map<string, Draft>();
  const newByName = new Map<string, Draft[]>();
  const saves: Save[] = [];
  const heeded: { draft: Draft; row: SheetRow; unheeded: readonly string[] }[] = [];
  const named = namedRecords(ctx);
  const places = new Map<string, Tables['warehouses']>();
  let nextSku = numbering();

  return { check, totals, write };

  function check(row: SheetRow, number: number, raw: RawRow): ProductImportRow {
    const unread = Object.entries(raw).flatMap(([heading, cell]) =>
      layout.columns.has(heading) ? [] : String(cell ?? '').trim(),
    );
    // Lists often number their rows.
    const said = unread.filter((text) => text && Number(text) !== number - 1);
    saidBeside.set(number, foldCase(said.join('\n')));
    const outcome = planRow(withOwnCodes(ctx, lastFile.withWholeCodes(row), layout), number);
    counts[outcome.action] += 1;
    return outcome;
  }

  function totals(): ProductImportTotals {
    const { create: created, update: updated, unchanged, error: errors } = counts;
    const told = {
      ...remarks,
      no_category: hasCategories ? remarks.no_category : 0,
      no_tax: hasTaxes ? remarks.no_tax : 0,
    };
    const listed = heeded.map(({ draft, row }) => ({ id: draft.id, row }));
    const stock_of_export = lastFile.isEditedExport;
    const open = {
      other_stock,
      stock_of_export,
      changed_here,
      renamed: renamed ? [] : lastFile.findRenamed(listed),
    };
    return { created, updated, unchanged, errors, ignored_columns: [...ignored], remarks: told, ...open };
  }

  function planRow(row: SheetRow, number: number): ProductImportRow {
    const named = { name: row.get('name') ?? '', sku: row.get('sku') || null };
    // "TOTAL" may stand right beside the sum, in the column of the costs.
    const label =
      named.name || row.get('sku') || row.get('barcode') || [...row.values()].find(isCalledTotal) || '';
    const isSum = isTotal(label, readQuantity(row.get('opening_stock') ?? '', notation) ?? 0);
    try {
      assertCellTexts(row, notation);
      if (of_supplier && isOfVariant(ctx, row)) {
        remarks.variant_stays += 1;
        return { row: number, action: 'unchanged', ...named };
      }
      const known = productOf(row);
      const isLeftOut = known ? mode === 'create' && known.id : mode === 'update';
      if (isLeftOut) return { row: number, action: 'unchanged', ...named };
      claim(row, number);
      if (known) return planUpdate(known, row, number);
      if (lastFile.isOfDeleted(row)) {
        changed_here += 1;
        const since = { changed_here: { columns: [], here: {}, in_file: {} } };
        if (keep_changes) return { row: number, action: 'unchanged', ...named, ...since };
      }
      if (!isSum || (named.name && (named.sku || row.get('barcode')))) return planNew(row, number);
      remarks.total_row += 1;
      return { row: number, action: 'unchanged', ...named };
    } catch (failure) {
      return { row: number, action: 'error', ...named, problem: problemOf(failure) };
    }
  }

  function planUpdate(known: Draft, row: SheetRow, number: number): ProductImportRow {
    // In a supplier's list, the code of one row may be that of goods here which another row names.
    const isNamed = of_supplier || !hasCode(row);
    const earlier = isNamed && known.namedByRow;
    // One product in two places, or two colours at one price: neither must get lost.
    const isOther = earlier && saidBeside.get(earlier) !== saidBeside.get(number);
    if (earlier && !known.id && (isOther || quantityIn(row, 'opening_stock', notation)))
      throw invalid(msg('errors.import.name_twice', { name: known.input.name, row: earlier }));
    if (isNamed) known.namedByRow = number;
    const barcode = row.get('barcode');
    const keepsBarcode = barcode && known.id && isExtraBarcode(ctx, known.id, barcode);
    if (isCalledOtherwise(row, known.input)) remarks.other_name += 1;
    const whole = new Map(withoutCostOfSet(ctx, row, { ...known.input, id: known.id }));
    if (keepsBarcode) whole.delete('barcode');
    const listed = row.get('name') ?? '';
    const repeated = lastFile.repeatedIn(known.id, row);
    const isNews = !repeated.has('name') && foldCase(listed) !== foldCase(known.input.name);
    const listed_as = of_supplier && isNews ? listed : '';
    for (const column of of_supplier ? ownColumnsOf(known.input) : []) whole.set(column, '');
    // Pack sizes and the like only tell what the prices are for.
    const isOld = (column: string) => repeated.has(column) && PRODUCT_COLUMNS.has(column);
    const news = new Map([...whole].filter(([column]) => !isOld(column)));
    const read = (cells: SheetRow) => {
      const prices = { ...known.input };
      const pieces = piecesIn(ctx, row, prices.unit_id);
      const reading = { notation, named, pieces, repeated, taxInNewPrices: settings.tax_inclusive_pricing };
      return { prices, cells, columns: fillIn(prices, cells, reading) };
    };
    const [every, corrected] = [read(whole), read(news)];
    const since = changedHere(every, corrected);
    if (since.changed_here) changed_here += 1;
    const { prices: input, cells, columns: changes } = keep_changes ? corrected : every;
    const prices = changedPrices(known.input, input);
    const isBigChange = (['selling_price', 'cost_price'] as const).some(
      (column) => input[column] && movesByHalf(input[column], prices.before[column] ?? 0),
    );
    if (isBigChange) remarks.big_change += 1;
    if (known.id && haveOwnPrices(ctx, known.id, prices.after)) remarks.prices_stay += 1;
    const isPriced = of_supplier && Object.keys(prices.after).length > 0;
    if ((changes.includes('unit') || isPriced) && known.id && (known.input.unit_id || isBigChange))
      assertSameUnit(ctx, known.input, row.get('unit') ?? '');
    if (isPricedByRule(input, cells)) remarks.price_by_rule += 1;
    if (changes.includes('category') && categoriesIn(row, notation).length > 1) remarks.first_category += 1;
    const outcome = {
      row: number,
      name: input.name,
      sku: known.sku,
      ...(listed_as && { listed_as }),
      ...since,
    };
    if (input.is_active === false) {
      if (known.input.is_active === false) remarks.stays_inactive += 1;
      else if (known.id && stockOf(known.id) > 0) remarks.becomes_inactive += 1;
    }
    const isCounted = countsStock(known.input);
    const hasOther = known.id && isCounted && hasOtherStock(known.id, row, input);
    const isFirst = hasOther && isNeverStocked(ctx, known.id!, findStockPlace(ctx, row.get('location')));
    // Goods may have as many by now as they had at the start, though these were entered wrongly.
    const isStart = stock_in_file === 'opening' && known.id && isCounted && row.get('opening_stock');
    // In an export, only the stock that somebody has corrected is that of the shelves or of then.
    const isExported = repeated.has('opening_stock') && lastFile.isExport;
    const isSinceExport = isExported && stock_in_file === 'opening';
    const shelf = (hasOther || isStart) && !isFirst && !isExported && shelfOf(known.id!, row, input);
    // What was sold since the last file is no other stock.
    const isOpen = hasOther && !isFirst && !repeated.has('opening_stock');
    if (shelf && isOpen) other_stock += 1;
    const counted = stock_in_file && shelf && correctedStock(known.id!, row, stockIn(row, input), shelf);
    const isStockHeeded = !hasOther || isFirst || (stock_in_file && shelf);
    if (isFirst || counted) changes.push('opening_stock');
    else if (!isStockHeeded && !isSinceExport && (isOpen || stock_in_file)) remarks.stock_stays += 1;
    heeded.push({ draft: known, row, unheeded: isStockHeeded ? [] : ['opening_stock'] });
    if (changes.length === 0) return { ...outcome, action: 'unchanged' };
    // Two sizes, of which the last one's price would count for both.
    if (earlier) throw invalid(msg('errors.import.name_twice', { name: known.input.name, row: earlier }));
    const location = (isFirst || !isCounted) && countsStock(input) && addOpeningStock(input, row);
    const stock = counted || (location && { stock: input.opening_stock ?? 0, location });
    assertSavable(input, known);
    const renamed = changes.includes('name') && { former_name: known.input.name };
    known.input = input;
    return plan(known, { ...outcome, action: 'update', changes, ...renamed, ...prices, ...stock });
  }

  function planNew(row: SheetRow, number: number): ProductImportRow {
    const name = tidyName(row.get('name') ?? '');
    if (!name) throw invalid(msg('errors.catalog.name_required'));
    const input: ProductInput = { name, sku: row.get('sku') || null, cost_price: 0, selling_price: 0 };
    const price = row.get('selling_price') || row.get(RECOMMENDED_PRICE) || '';
    const priced = new Map(row).set('selling_price', price);
    // A supplier's status may be "Live" or "New".
    if (of_supplier && readAnswer(row.get('active') ?? '') === undefined) priced.set('active', '');
    fillIn(input, priced, { notation, named, pieces: piecesIn(ctx, row) });
    if (isPricedByRule(input, priced)) remarks.price_by_rule += 1;
    if (!input.selling_price) remarks.no_price += 1;
    if (input.category_id) hasCategories = true;
    else remarks.no_category += 1;
    if (categoriesIn(row, notation).length > 1) remarks.first_category += 1;
    if (row.get('tax_rate')) hasTaxes = true;
    else if (!notation.isTaxTicked && named.rateOf() > 0) remarks.no_tax += 1;
    const location = addOpeningStock(input, row);
    const isCounted = input.track_stock ?? (countsGoods || Boolean(input.opening_stock));
    if (!isGoods(input)) {
      input.product_type = usual.product_type;
      input.track_stock ??= usual.track_stock;
    }
    if (!isCounted) input.track_stock = false;
    assertSavable(input);
    if (findMatchingProductIds(ctx, new Map([['name', name]])).length > 0) {
      for (const column of ['sku', 'barcode']) assertNoDate(column, row.get(column) ?? '');
      remarks.name_exists += 1;
    }
    if (countsStock(input) && !input.opening_stock && !mayOversell(ctx.db)) remarks.not_in_stock += 1;
    const sku = input.sku ?? nextSku();
    const draft: Draft = { id: undefined, sku, input, namedByRow: number };
    heeded.push({ draft, row, unheeded: [] });
    const namesakes = kept(newByName, foldCase(name), () => []).push(draft);
    if (namesakes > 1) remarks.same_name += namesakes === 2 ? 2 : 1;
    const given = PRICES.filter((column) => input[column] != null);
    const stock = location && { stock: input.opening_stock ?? 0, location };
    return plan(draft, { row: number, action: 'create', name, sku, after: pick(input, given), ...stock });
  }

  function plan(draft: Draft, outcome: ProductImportRow): ProductImportRow {
    const { selling_price, cost_price, tax_rate_id } = draft.input;
    const { before, location } = outcome;
    const tax_rate = named.rateOf(tax_rate_id);
    const tax_inclusive = draft.input.tax_inclusive ?? settings.tax_inclusive_pricing;
    outcome.charged = {
      price: priceWithTax(selling_price, { tax_rate, tax_inclusive }),
      ...{ tax_rate, cost_price },
    };
    const was = before?.selling_price ?? 0;
    const isLow = selling_price < cost_price || fallsToCost(selling_price, { was, cost: cost_price });
    if (isLow && (selling_price > 0 || was > 0)) remarks.below_cost += 1;
    if (!cost_price && (before?.cost_price || (location && countsStock(draft.input)))) remarks.no_cost += 1;
    saves.push({ draft, input: draft.input, outcome });
    return outcome;
  }

  function claim(row: SheetRow, number: number): void {
    for (const column of ['sku', 'barcode']) {
      const value = row.get(column);
      if (!value) continue;
      const earlier = claims.get(claimOf(column, value));
      if (earlier) throw duplicate(column, value, earlier);
      claims.set(claimOf(column, value), number);
    }
  }

  /** The product that the row matches, with the changes of earlier rows. */
  function productOf(row: SheetRow): Draft | undefined {
    const draftOf = (id: number) => kept(drafts, String(id), () => readDraft(ctx, id));
    const listed = lastFile.findListed(row);
    if (listed?.isSure) return draftOf(listed.id);
    const stored = findMatchingProductIds(ctx, row, gaveUpBarcode).map(draftOf);
    const same = (stored[0] ? undefined : listed?.id) ?? renamed?.[calledIn(row)];
    if (same) return draftOf(same);
    if (hasCode(row)) {
      const uncoded = stored[0] ? undefined : findUncodedProductId(ctx, row);
      // Of two sizes with one name, only the first can be it.
      if (!uncoded || drafts.has(String(uncoded))) return stored[0];
      remarks.found_by_name += 1;
      return draftOf(uncoded);
    }
    const name = row.get('name') ?? '';
    const [found, another] = [...stored, ...(newByName.get(foldCase(name)) ?? [])].filter(
      (draft) => foldCase(draft.input.name) === foldCase(name),
    );
    if (another?.namedByRow && !another.id)
      throw invalid(msg('errors.import.name_twice', { name, row: another.namedByRow }));
    if (another) throw invalid(msg('errors.import.ambiguous_name', { name }));
    return found;
  }

  /** Lists from elsewhere have a column "Margin" for information, rounded or as an amount. */
  function isPricedByRule(input: ProductInput, row: SheetRow): boolean {
    const pieces = piecesIn(ctx, row, input.unit_id);
    const written = sellingPriceIn(row, input, { notation, named, pieces });
    return written !== null && written !== input.selling_price;
  }

  function stockOf(id: number, place: number | null = null): number {
    const held = ctx.db
      .prepare<{ quantity: number }>(
        `SELECT IFNULL(SUM(quantity), 0) AS quantity FROM inventory_levels
         WHERE product_id = ?1 AND (?2 IS NULL OR warehouse_id = ?2)`,
      )
      .get(id, place)!;
    return tidyQuantity(held.quantity);
  }

  /** An export has the stock of all warehouses together. */
  function hasOtherStock(id: number, row: SheetRow, { unit_id }: ProductInput): boolean {
    const quantity = readQuantity(row.get('opening_stock') ?? '', notation, piecesIn(ctx, row, unit_id));
    if (quantity === null) return false;
    const held = stockOf(id, findStockPlace(ctx, row.get('location')));
    // Goods with a stock below zero in the file started at zero.
    return held !== tidyQuantity(quantity) && (quantity > 0 || held !== 0);
  }

  /**
   * Where the stock of a row lies, which has been there before. An export has that of all warehouses together, and pieces with
   * numbers or dates of their own are counted by these.
   */
  function shelfOf(id: number, row: SheetRow, input: ProductInput) {
    const isInParts = input.track_serials || input.track_batches || input.track_expiry;
    const variant = ctx.db.prepare(
      'SELECT 1 FROM product_variants WHERE product_id = ? AND deleted_at IS NULL',
    );
    if (!mayCount || isInParts || variant.get(id)) return undefined;
    // An export has the stock of all branches together. The head office means them all, and others what lies with them. Whoever
    // has counted just now did so on their own shelves.
    const isOfAll =
      stock_in_file !== 'now' &&
      lastFile.whenExported(id, row) !== undefined &&
      ctx.branchId === headOfficeId(ctx.db);
    // What is sold out belongs where it lay, if that was one place.
    const held = ctx.db
      .prepare<{ warehouse_id: number }>(
        `SELECT warehouse_id FROM inventory_levels WHERE product_id = ?1
         AND (quantity <> 0 OR ?2 AND (SELECT COUNT(*) FROM inventory_levels WHERE product_id = ?1) = 1)`,
      )
      .all(id, Number(isOfAll));
    const named = findStockPlace(ctx, row.get('location'));
    // A list may have the stock of the shop in one column and that of the store in another.
    const isElsewhere = !isOfAll && warehouse_id && held[0] && held[0].warehouse_id !== warehouse_id;
    if (!named && (row.get('location') || held.length > 1 || isElsewhere)) return undefined;
    const place = named ?? held[0]?.warehouse_id ?? stockPlaceId(ctx, warehouse_id);
    return ctx.db
      .prepare<Shelf>('SELECT id AS counted_at, name AS location FROM warehouses WHERE id = ?')
      .get(place);
  }

  /** What the file says of a shelf, unless that changes nothing there. What has moved since an export is not in it. */
  function correctedStock(id: number, row: SheetRow, stock: number, shelf: Shelf) {
    if (stock_in_file === 'now') return { stock, ...shelf };
    const exported_at = lastFile.whenExported(id, row);
    if (!exported_at) return changeOfOpening(ctx, id, shelf.counted_at, stock) !== 0 && { stock, ...shelf };
    // An export has the stock of all warehouses together.
    const exported = { at: exported_at, held: stock, in_all: !row.get('location') };
    const change = changeOfEarlierStock(ctx, id, shelf.counted_at, exported);
    const left = tidyQuantity(stockLevel(ctx, id, shelf.counted_at) + change);
    return change !== 0 && { stock: left, exported_at, ...shelf };
  }

  function stockIn(row: SheetRow, input: ProductInput): number {
    const pieces = piecesIn(ctx, row, input.unit_id);
    const written = tidyQuantity(quantityIn(row, 'opening_stock', notation, pieces) ?? 0);
    // The old till sold goods whose delivery nobody had entered.
    if (written < 0) remarks.negative_stock += 1;
    const unit = unitAfter(row.get('opening_stock') ?? '');
    const own = row.get('unit') ?? '';
    const isConverted = notation.ofPacks?.opening_stock && isOfOther(pieces);
    if (!isConverted && !isOtherUnit(own, input.name) && isOtherUnit(unit, input.name, [own]))
      throw invalid(msg('errors.import.unknown_pack', { unit }));
    return Math.max(0, written);
  }

  /** Returns the warehouse's name if the row has opening stock. */
  function addOpeningStock(input: ProductInput, row: SheetRow): string | undefined {
    const quantity = stockIn(row, input);
    const value = row.get('location') ?? '';
    if (!value && quantity === 0) return undefined;
    const place = kept(places, foldCase(value), () => {
      const id = value ? findStockPlace(ctx, value) : stockPlaceId(ctx, warehouse_id);
      if (!id) throw invalid(msg('errors.import.unknown_location', { value }));
      return ctx.db.prepare<Tables['warehouses']>('SELECT * FROM warehouses WHERE id = ?').get(id)!;
    });
    input.opening_stock = quantity;
    input.opening_warehouse_id = place.id;
    return quantity > 0 ? place.name : undefined;
  }

  function assertSavable(input: ProductInput, { id, input: before }: Partial<Draft> = {}): void {
    pricesOf(input, before ?? null);
    if (id && before)
      assertStockStaysTrue(ctx, { id, name: before.name, ...countedAs(before) }, countedAs(input));
    if (!id && input.sku) {
      if (!deletedProductWithSku(ctx, input.sku)) assertSkuFree(ctx, input.sku);
      // A supplier's list names sizes and colours too. They are no products of their own.
      const variant = ctx.db.prepare('SELECT 1 FROM product_variants WHERE sku = ? COLLATE NOCASE');
      if (variant.get(input.sku)) throw skuTaken(input.sku);
    }
    if (input.barcode && input.barcode !== before?.barcode)
      assertBarcodeFree(ctx, input.barcode, { productId: id }, gaveUpBarcode);
  }

  /** Whether an earlier row gives this stored product another barcode, which frees this one. */
  function gaveUpBarcode(id: number, barcode: string): boolean {
    const draft = drafts.get(String(id));
    return draft !== undefined && draft.input.barcode !== barcode;
  }

  function write(): true {
    nextSku = numbering();
    const memo = english('finance.memo.products_imported');
    postingStockValueOnce(ctx, memo, writeSaves);
    const stocked = saves.filter(({ outcome }) => outcome.counted_at);
    // What is corrected in an export was missing or too much on its day.
    const byDay = Map.groupBy(
      stocked,
      ({ outcome: { exported_at } }) => exported_at && dayOf(ctx, exported_at),
    );
    for (const [day, corrected] of byDay)
      postingStockValueOnce(ctx, memo, () => corrected.forEach(correctStock), day);
    const { created, updated, unchanged } = totals();
    audit(ctx, 'product.imported', 'product', null, null, { created, updated, unchanged, mode });
    return true;
  }

  function writeSaves(): void {
    for (const { draft, input, outcome } of saves) {
      // Automatic SKUs may differ from the preview, since later rows can have taken them.
      if (!draft.id) draft.sku = input.sku ?? nextSku();
      if (!draft.id && input.sku) takeSkuFromDeleted(ctx, input.sku);
      outcome.sku = draft.sku;
      const product = {
        ...input,
        id: draft.id,
        sku: draft.sku,
        category_id: named.idToSave(input.category_id),
        brand_id: named.idToSave(input.brand_id),
        unit_id: named.idToSave(input.unit_id),
      };
      draft.id = writeProduct(ctx, product, { isNamed: true });
    }
    lastFile.keep(heeded.map(({ draft, row, unheeded }) => ({ id: draft.id!, row, unheeded })));
  }

  function correctStock({ draft, outcome }: Save): void {
    const { counted_at, stock = 0, exported_at } = outcome;
    const [product_id, warehouse_id] = [draft.id!, counted_at!];
    const goods = { product_id, warehouse_id };
    if (stock_in_file === 'now' || exported_at) {
      const reason = hasOnlyBeenOpened(ctx, product_id) ? 'opening_stock' : 'count';
      adjustStock(ctx, { ...goods, quantity: stock, set_to: true, reason }, exported_at);
      return;
    }
    const quantity = changeOfOpening(ctx, product_id, warehouse_id, stock);
    if (quantity) adjustStock(ctx, { ...goods, quantity, reason: 'opening_stock' });
  }

  /** Generates automatic SKUs, skipping those that the file gives to other products. */
  function numbering(): () => string {
    let last = highestSkuNumber(ctx);
    return () => {
      do last += 1;
      while (claims.has(claimOf('sku', numberedSku(last))));
      return numberedSku(last);
    };
  }
}

const countedAs = (input: ProductInput) => ({ counted: countsStock(input), unit_id: input.unit_id ?? null });

/** Whether a row says that its article is bought and counted, and not only what the shop charges for it. */
const isGoods = ({ track_stock, barcode, cost_price, opening_stock, reorder_level }: ProductInput) =>
  track_stock ?? Boolean(barcode || cost_price || opening_stock || reorder_level);

/** What a supplier's list can't tell of goods that the shop has already. */
const ownColumnsOf = (input: ProductInput): string[] => [
  ...['name', 'unit', 'active', 'reorder_level', 'tax_rate'],
  ...(['category', 'brand'] as const).filter((column) => input[`${column}_id`]),
  ...(['barcode', 'description', 'generic_name', 'manufacturer'] as const).filter((column) => input[column]),
];

const hasCode = (row: SheetRow) => Boolean(row.get('sku') || row.get('barcode'));

const claimOf = (column: string, code: string) => `${column} ${code.toLowerCase()}`;

const duplicate = (column: string, value: string, row: number) =>
  invalid(msg('errors.import.duplicate_in_file', { column, value, row }));

function readDraft(ctx: ServiceContext, id: number): Draft {
  const product = ctx.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id)!;
  return { id, sku: product.sku, input: productAsInput(product) };
}
