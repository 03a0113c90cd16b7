import { setImmediate } from 'node:timers/promises';

import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { uuid } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ImportAnswer, RowProblem } from './records.ts';
import { normaliseRow, type RawRow, type SheetRow } from './sheet.ts';

/**
 * A file is first checked, row by row and without writing anything, and then written in one transaction. A screen
 * sends a long file in parts, so that it can show how far the check is, and stops by sending no more: every answer
 * names the check, and the next part names it back. Naming it without `preview` writes what was checked.
 */
export type ImportRequest = {
  rows: readonly RawRow[];
  /** The check that these rows go on with, by the options that it began with. */
  check?: string | null;
  preview?: boolean;
  /** How many rows the whole file has. A write that names a check must say so, or half a file could be written. */
  expected_rows?: number;
};

/** What one kind of import makes of a file. */
export type ImportPlan<Row, Totals> = {
  /** Sees the rows in order, each with what those before it will have changed. Writes nothing. */
  check(row: SheetRow, number: number): Row;
  totals(): Totals;
  /** Writes what the rows ask for, inside a transaction; false when they ask for nothing. */
  write(): boolean;
};

const MOST_ROWS = 20_000;
/** An answer lists failing rows beyond it. */
const MOST_LISTED = 2000;
/** Sales go on beside a check: after this time it lets them through. */
const SLICE_MS = 10;
const FORGOTTEN_AFTER_MS = 15 * 60_000;

type Check<Row, Totals> = {
  name: string;
  userId: number;
  db: NodeSqliteDriver;
  raw: RawRow[];
  outcomes: Row[];
  begin: () => ImportPlan<Row, Totals>;
  plan: ImportPlan<Row, Totals>;
  /** The books that the plan was made from. */
  books: object;
  timer?: NodeJS.Timeout;
};

export function importer<
  Request extends ImportRequest,
  Row extends { problem?: RowProblem },
  Totals extends { errors: number },
>(begin: (ctx: ServiceContext, request: Request) => ImportPlan<Row, Totals>) {
  /** One for each person: a file that is given up for another one needs no memory. */
  const waiting = new Map<number, Check<Row, Totals>>();

  return async (ctx: ServiceContext, request: Request): Promise<ImportAnswer<Row, Totals>> => {
    const { rows, preview } = request;
    const check = request.check ? takeUp(request.check) : start();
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
    let listedFrom = rows.length > 0 ? check.raw.length : 0;
    await checkRows(check, rows);
    if (preview) return answer(false);

    for (let times = 0; check.plan.totals().errors === 0; times++) {
      if (check.books === catalogueVersion(ctx.db)) return answer(ctx.db.transaction(check.plan.write));
      // Somebody changed the catalogue meanwhile. Who keeps doing so has to wait once.
      listedFrom = 0;
      await checkAgain(check, times < 3);
    }
    return answer(false);

    function start(): Check<Row, Totals> {
      const { id: userId } = requireUser(ctx);
      const plan = () => begin(ctx, request);
      const books = catalogueVersion(ctx.db);
      return { name: uuid(), userId, db: ctx.db, raw: [], outcomes: [], begin: plan, plan: plan(), books };
    }

    /** A check that is at work can't be found, so a second request can't get between its rows. */
    function takeUp(name: string): Check<Row, Totals> {
      const found = waiting.get(requireUser(ctx).id);
      if (found?.name !== name || found.db !== ctx.db) throw notFound(msg('errors.import.check_gone'));
      forget(found);
      return found;
    }

    function answer(applied: boolean): ImportAnswer<Row, Totals> {
      const listed = check.outcomes.slice(listedFrom);
      const failing = listed.slice(MOST_LISTED).filter((row) => row.problem);
      return {
        ...check.plan.totals(),
        total: check.raw.length,
        rows: [...listed.slice(0, MOST_LISTED), ...failing.slice(0, MOST_LISTED)],
        applied,
        check: applied ? null : keep(check),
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

async function checkRows<Row, Totals>(
  check: Check<Row, Totals>,
  rows: readonly RawRow[],
  pausing = true,
): Promise<void> {
  let began = performance.now();
  for (const raw of rows) {
    check.raw.push(raw);
    // The headings are row 1 of the sheet.
    check.outcomes.push(check.plan.check(normaliseRow(raw), check.raw.length + 1));
    if (!pausing || performance.now() - began < SLICE_MS) continue;
    await setImmediate();
    began = performance.now();
  }
}

async function checkAgain<Row, Totals>(check: Check<Row, Totals>, pausing: boolean): Promise<void> {
  const rows = check.raw;
  Object.assign(check, { raw: [], outcomes: [], plan: check.begin(), books: catalogueVersion(check.db) });
  await checkRows(check, rows, pausing);
}

const LOOKED_UP = [
  'products',
  'product_barcodes',
  'categories',
  'brands',
  'units',
  'tax_rates',
  'suppliers',
  'warehouses',
];

/** The same object for as long as nothing has changed that an import looks up. */
function catalogueVersion(db: NodeSqliteDriver): object {
  return db.remember('what imports look up', () => {
    for (const table of LOOKED_UP) db.prepare(`SELECT 1 FROM ${table} LIMIT 1`).get();
    return {};
  });
}
