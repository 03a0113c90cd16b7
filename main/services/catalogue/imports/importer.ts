import { usualProduct } from '../../../../shared/business/resolution.ts';
import { fallbackOf, isCurrency } from '../../../../shared/catalogue/importColumns.ts';
import { type OwnCurrency, ownCurrencyOf } from '../../../../shared/catalogue/ownCurrency.ts';
import { amountNotationOf } from '../../../../shared/i18n/amountNotation.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { uuid } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import { loadAllShippedTexts } from '../../i18n/shippedTexts.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { getSettings } from '../../settings/settings.ts';
import { type EarlierFile, findEarlierFile } from './earlierFile.ts';
import { hasCodesOfSupplier, whoseCodes } from './findProduct.ts';
import { layoutOf, pricesOfSupplier, type SaidOfFile, type SheetLayout, withoutColumns } from './layout.ts';
import { pacer } from './pacer.ts';
import { pricesOfPacks, withoutPackUnit } from './packCosts.ts';
import type { ChangedPrices, ImportAnswer, PriceImportRow, ProductImportRow, RowProblem } from './records.ts';
import { normaliseRow, type RawRow, type SheetRow } from './sheet.ts';
import { filledHeadings, MONEY } from './sheetColumns.ts';

/**
 * An import first validates every row without writing, then writes the file in one transaction. The screen sends a
 * long file in chunks, to show progress, and cancels by sending no more. Every answer has a `check` id, which the
 * next chunk sends back. Sending it without `preview` writes the validated rows.
 */
export type ImportRequest = {
  rows: readonly RawRow[];
  /** Sent with the first chunk of a long file, whose columns are decided once for all chunks: its `tellingRows`. */
  sample?: readonly RawRow[];
  /** The id of the check that these rows continue. It keeps the options of its first request. */
  check?: string | null;
  preview?: boolean;
  /**
   * How many rows the whole file has. A write that names a check must say so, or half a file could be written. Only all rows tell for
   * sure from which earlier file this one goes on, so a preview that has them looks again.
   */
  expected_rows?: number;
  /**
   * Whether it is a supplier's list, which tells what goods cost, and neither what the shop calls them nor what it charges or has in
   * stock. Null where the person has yet to say so.
   */
  of_supplier?: boolean | null;
  /** Whether its costs, selling prices and quantities are those of whole packs, where the person has said so. */
  cost_of_pack?: boolean | null;
  price_of_pack?: boolean | null;
  quantity_of_pack?: boolean | null;
  /**
   * Whether somebody has set back in an export what they had changed in it before, such as the prices of a sale, and doesn't bring an
   * older copy. Null where the person has yet to say so.
   */
  set_back?: boolean | null;
  columns?: SaidOfFile['columns'] | null;
  with_tax?: boolean | null;
  notes?: SaidOfFile['notes'];
  /** Which goods of a file with products come in: new ones, known ones, or both. */
  mode?: 'upsert' | 'create' | 'update';
};

/** The validation and writing of one kind of import. */
export type ImportPlan<Row, Totals> = {
  /** Validates a row, taking the changes of earlier rows into account. Writes nothing. */
  check(row: SheetRow, number: number, raw: RawRow): Row;
  totals(): Totals;
  /** Runs inside a transaction. Returns false when there is nothing to write. */
  write(): boolean;
};

const MOST_ROWS = 20_000;
/** Beyond this many rows, an answer leaves out those that change nothing, and then all but failing ones. */
const MOST_LISTED = 2000;
/** As many rows tell whose codes a file has. */
const SAMPLE = 50;
const FORGOTTEN_AFTER_MS = 15 * 60_000;

type Check<Row, Totals> = {
  name: string;
  userId: number;
  db: NodeSqliteDriver;
  raw: RawRow[];
  outcomes: Row[];
  layout: SheetLayout;
  headings: readonly string[];
  currency: OwnCurrency;
  lastFile: EarlierFile;
  begin: (layout: SheetLayout, lastFile: EarlierFile) => ImportPlan<Row, Totals>;
  /** Undefined where there are no goods yet that it could change. */
  ofSupplier: boolean | null | undefined;
  setBack: boolean | null | undefined;
  plan: ImportPlan<Row, Totals>;
  /** The `catalogueVersion` that the plan was made from. */
  version: object;
  timer?: NodeJS.Timeout;
};

type CheckedRow = {
  row: number;
  before?: ChangedPrices;
  problem?: RowProblem;
  changed_here?: object;
  action?: ProductImportRow['action'];
  status?: PriceImportRow['status'];
};

/** A wholesaler's list may have thousands of articles that the shop doesn't sell, between those whose prices change. */
const isOfInterest = ({ problem, changed_here, action, status }: CheckedRow) =>
  problem || changed_here || !['unchanged', 'not_found'].includes(action ?? status ?? '');

export function importer<
  Request extends ImportRequest,
  Row extends CheckedRow,
  Totals extends { errors: number; changed_here: number },
>(
  known: ReadonlySet<string>,
  begin: (
    ctx: ServiceContext,
    request: Request,
    layout: SheetLayout,
    lastFile: EarlierFile,
  ) => ImportPlan<Row, Totals>,
) {
  /** One check per user, so that an abandoned file is freed when the next one starts. */
  const waiting = new Map<number, Check<Row, Totals>>();

  return async (ctx: ServiceContext, request: Request): Promise<ImportAnswer<Row, Totals>> => {
    const { rows, preview } = request;
    const check = request.check ? resume(request.check) : await start();
    if (check.raw.length + rows.length > MOST_ROWS) {
      throw invalid(msg('errors.import.too_many_rows', { max: MOST_ROWS }));
    }
    const total = check.raw.length + rows.length;
    if (
      !preview &&
      (request.check || request.expected_rows !== undefined) &&
      request.expected_rows !== total
    ) {
      throw invalid(msg('errors.import.check_incomplete'));
    }
    let listedFrom = rows.length > 0 ? check.outcomes.length : 0;
    await checkRows(check, rows);
    if (preview && request.check && request.expected_rows === total) {
      const lastFile = await findEarlierFile(ctx, check, rowsIn(check.raw, check.layout));
      const { text, isSetBack } = check.lastFile;
      if (lastFile.text !== text || lastFile.isSetBack !== isSetBack) {
        check.lastFile = lastFile;
        listedFrom = 0;
        await checkAgain(check, true);
      }
    }
    const { reading, notation } = check.layout;
    // A supplier's list may say much of what an export did, but has other headings.
    const isExport = check.lastFile.isEditedExport && check.lastFile.hasItsHeadings;
    const of_supplier = isExport ? undefined : check.ofSupplier;
    const { isSetBack } = check.lastFile;
    // Somebody may have set them back here too.
    const isSame = isSetBack === null && check.plan.totals().changed_here === 0;
    const set_back = isSame ? undefined : isSetBack;
    const isUnsaid = [of_supplier, set_back, ...Object.values(notation.ofPacks ?? {})].includes(null);
    if (preview || reading.unclear.length > 0 || isUnsaid) return answer(false);

    for (let times = 0; check.plan.totals().errors === 0; times++) {
      if (check.version === catalogueVersion(ctx.db)) return answer(ctx.db.transaction(check.plan.write));
      // The catalogue changed since the check, so check again. After three tries this no longer yields, so that it
      // ends.
      listedFrom = 0;
      await checkAgain(check, times < 3);
    }
    return answer(false);

    async function start(): Promise<Check<Row, Totals>> {
      const { id: userId } = requireUser(ctx);
      const sample = request.sample ?? rows;
      // Headings and answers may be in any of them.
      await loadAllShippedTexts();
      const settings = getSettings(ctx.db);
      const currency = ownCurrencyOf(settings);
      const taxes = ctx.db
        .prepare<{ id: number; rate: number }>(
          'SELECT id, rate FROM tax_rates WHERE deleted_at IS NULL AND is_active = 1',
        )
        .all();
      const taxRates = taxes.map(({ rate }) => rate);
      const usualRate = taxes.find(({ id }) => id === settings.default_tax_rate_id)?.rate;
      const isTaxed = settings.tax_inclusive_pricing;
      const usual = usualProduct(settings.business_type);
      const isStocked = usual.product_type === 'standard' && usual.track_stock;
      const business = { ...amountNotationOf(settings), isTaxed, taxRates, usualRate, currency, isStocked };
      const of_supplier = request.of_supplier ?? undefined;
      const isStockKept = moduleEnabled(ctx.db, 'inventory');
      // Nor does its stock lie in the shop, or a shop that charges no tax have to charge the supplier's.
      const chosen: Record<string, string> = {
        ...((of_supplier || !isStockKept) && { opening_stock: '' }),
        ...(of_supplier && !usualRate && { tax_rate: '' }),
        ...request.columns,
      };
      const { with_tax, notes } = request;
      const read = (columns: typeof chosen) =>
        layoutOf(sample, known, business, { columns, of_supplier, with_tax: with_tax ?? undefined, notes });
      const first = read(chosen);
      const { sku } = first.reading.columns;
      // "Item #" may be the shop's own number, or that of a supplier, and in a list of prices any code may.
      const mayBeOther = !of_supplier && (fallbackOf(sku ?? '') === 'sku' || !known.has('opening_stock'));
      const firstRows = sample.slice(0, SAMPLE).map((raw) => normaliseRow(raw, first.columns));
      const hasOtherCodes = sku && !chosen.sku && mayBeOther && hasCodesOfSupplier(ctx, firstRows);
      const coded = hasOtherCodes ? read({ ...chosen, sku: '' }) : first;
      const isAsked = of_supplier && request.mode !== 'create';
      const codes =
        of_supplier && sku && !('sku' in chosen)
          ? await whoseCodes(
              ctx,
              sample.map((raw) => normaliseRow(raw, first.columns)),
            )
          : 'shop';
      const layout = withoutColumns(
        { ...coded, isOfSupplier: of_supplier, hasOtherCodes: codes === 'supplier' },
        [...(codes === 'unsure' ? ['sku'] : []), ...(isAsked ? pricesOfSupplier(coded, chosen) : [])],
      );
      if ([...layout.columns.values()].includes('pack_size'))
        layout.notation.ofPacks = pricesOfPacks(ctx, sample, layout, {
          cost_price: request.cost_of_pack ?? undefined,
          selling_price: request.price_of_pack ?? undefined,
          opening_stock: request.quantity_of_pack,
        });
      const headings = filledHeadings(sample);
      const hasProducts = ctx.db.prepare('SELECT 1 FROM products WHERE deleted_at IS NULL LIMIT 1').get();
      const ofSupplier = hasProducts && request.of_supplier;
      const setBack = request.set_back;
      const file = { layout, headings, ofSupplier, setBack };
      const lastFile = await findEarlierFile(ctx, file, rowsIn(sample, layout));
      const plan = (layout: SheetLayout, lastFile: EarlierFile) => begin(ctx, request, layout, lastFile);
      const version = catalogueVersion(ctx.db);
      const nothing = { raw: [], outcomes: [] };
      const found = { ...file, currency, version, lastFile };
      const plans = { begin: plan, plan: plan(layout, lastFile) };
      return { name: uuid(), userId, db: ctx.db, ...nothing, ...found, ...plans };
    }

    /** Removes the check from `waiting` while it runs, so that a concurrent request can't add rows in between. */
    function resume(name: string): Check<Row, Totals> {
      const found = waiting.get(requireUser(ctx).id);
      if (found?.name !== name || found.db !== ctx.db) throw notFound(msg('errors.import.check_gone'));
      forget(found);
      return found;
    }

    function answer(applied: boolean): ImportAnswer<Row, Totals> {
      const { cost_price, selling_price, opening_stock } = check.layout.notation.ofPacks ?? {};
      const every = check.outcomes.slice(listedFrom);
      // The first row tells the screen from where on this replaces what it has.
      const listed =
        every.length > MOST_LISTED ? every.filter((row, at) => at === 0 || isOfInterest(row)) : every;
      const failing = listed.slice(MOST_LISTED).filter((row) => row.problem);
      return {
        ...check.plan.totals(),
        total: check.raw.length,
        rows: [...listed.slice(0, MOST_LISTED), ...failing.slice(0, MOST_LISTED)],
        applied,
        check: applied ? null : keep(check),
        reading: check.layout.reading,
        ...(of_supplier !== undefined && { of_supplier }),
        ...(set_back !== undefined && { set_back }),
        ...(cost_price !== undefined && { cost_of_pack: cost_price }),
        ...(selling_price !== undefined && { price_of_pack: selling_price }),
        ...(opening_stock !== undefined && { quantity_of_pack: opening_stock }),
      };
    }
  };

  function keep(check: Check<Row, Totals>): string {
    const before = waiting.get(check.userId);
    if (before) forget(before);
    waiting.set(check.userId, check);
    check.timer = setTimeout(forget, FORGOTTEN_AFTER_MS, check).unref();
    return check.name;
  }

  function forget(check: Check<Row, Totals>): void {
    clearTimeout(check.timer);
    waiting.delete(check.userId);
  }
}

const readRow = (raw: RawRow, { columns, notation }: SheetLayout): SheetRow =>
  withoutPackUnit(normaliseRow(raw, columns), notation);

const rowsIn = (rows: readonly RawRow[], layout: SheetLayout) =>
  rows.values().map((raw) => readRow(raw, layout));

async function checkRows<Row, Totals>(
  check: Check<Row, Totals>,
  rows: readonly RawRow[],
  pausing = true,
): Promise<void> {
  const pause = pacer();
  const { columns, reading } = check.layout;
  const prices = [...columns].flatMap(([heading, column]) => (MONEY.includes(column) ? heading : []));
  const told = check.layout.ignored.filter(isCurrency);
  for (const raw of rows) {
    check.raw.push(raw);
    reading.other_currency ??= check.currency.findOther(
      prices,
      [...prices, ...told].map((heading) => String(raw[heading] ?? '')),
    );
    const row = readRow(raw, check.layout);
    // The headings are row 1 of the sheet. Blank rows only count for the numbers of those below them, and so do rows without
    // anything to import: the total of a column that isn't read, or a further picture of an online store.
    const cells = columns.size > 0 ? [...row.values()] : Object.values(raw);
    if (cells.some((cell) => String(cell ?? '').trim()))
      check.outcomes.push(check.plan.check(row, check.raw.length + 1, raw));
    if (pausing) await pause();
  }
}

async function checkAgain<Row, Totals>(check: Check<Row, Totals>, pausing: boolean): Promise<void> {
  const rows = check.raw;
  const plan = check.begin(check.layout, check.lastFile);
  Object.assign(check, { raw: [], outcomes: [], plan, version: catalogueVersion(check.db) });
  await checkRows(check, rows, pausing);
}

const LOOKED_UP = [
  'products',
  'product_barcodes',
  'product_variants',
  'categories',
  'brands',
  'units',
  'tax_rates',
  'suppliers',
  'warehouses',
];

/** Returns the same object until a table that imports look up changes. */
function catalogueVersion(db: NodeSqliteDriver): object {
  return db.remember('what imports look up', () => {
    for (const table of LOOKED_UP) db.prepare(`SELECT 1 FROM ${table} LIMIT 1`).get();
    return {};
  });
}
