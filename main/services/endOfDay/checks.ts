/*
 * Tests whether a day's stored totals agree with the records they are made of, and gives the
 * outcome as a list of checks. `reconcile` runs the comparisons: SQL looks for sales and expenses
 * that disagree with their parts, and the figures already gathered are compared with the day's net
 * and payments. It then adds warnings about things that may still change the day, such as open
 * shifts or unsent records. The comparisons report a result even when all is well, while the
 * warnings appear only when they apply.
 */
import { createTranslator, type Translator } from '../../../shared/i18n/translator.ts';
import type { EndOfDayCheck } from '../../../shared/reports/endOfDay.ts';
import type { ServiceContext } from '../../context.ts';
import { SALE_PAID, TAKEN_OFF } from '../../db/documentSums.ts';
import { select, selectOne, sum } from '../reports/query.ts';
import { Sql, sql } from '../reports/sql.ts';
import type { Day } from './day.ts';
import type { EndOfDayFigures } from './records.ts';

/** When the summary is built, and whether this computer exchanges records with others by then. */
export type Moment = { at: Date; syncs: boolean; computer?: Computer };

/** The computer that holds the database, as its sales name it and as people do. */
export type Computer = { device_id: string; name: string };

const RECORDS_NAMED = 5;
/**
 * Two hours, in milliseconds.
 */
const LONGEST_SILENCE = 2 * 3_600_000;

const english = createTranslator({ lang: 'en' });

/**
 * Words a check again in the reader's language from its key, status and params, and hands the
 * stored message along to `tk`.
 */
export function checkText(words: Translator, { key, status, params, message }: EndOfDayCheck): string {
  return words.tk(`reports.eod.check.${key}.${status}`, params, message);
}

export function check(
  key: string,
  status: EndOfDayCheck['status'],
  params?: EndOfDayCheck['params'],
): EndOfDayCheck {
  // `checkText` needs a whole check, so the message starts out empty and is replaced in the next
  // step. `params` is left out entirely when there are none, instead of being set to undefined.
  const unworded = { key, status, message: '', ...(params && { params }) };
  return { ...unworded, message: checkText(english, unworded) };
}

/**
 * Looks for errors before warnings, so one error outweighs any number of warnings. An empty list
 * is `ok`.
 */
export function worstStatus(checks: readonly EndOfDayCheck[]): EndOfDayCheck['status'] {
  return (
    (['error', 'warning'] as const).find((worst) => checks.some(({ status }) => status === worst)) ?? 'ok'
  );
}

/** Whether the day's records add up, to the minor unit, and what may still change them. */
export function reconcile(
  ctx: ServiceContext,
  day: Day,
  figures: EndOfDayFigures,
  { at, syncs }: Moment,
): EndOfDayCheck[] {
  // The fault is written against the alias `s`, the sale being tested. Subqueries that read
  // `sales` again call it `own`, so that the two stay apart.
  const salesWhere = (fault: Sql) =>
    sql`SELECT s.receipt_no AS name FROM sales s WHERE ${day.sales} AND ${fault} ORDER BY s.created_at`;
  const open = figures.shifts.filter(({ closed_at }) => !closed_at).length;
  // A shift still open is counted above and not here, and a difference of 0 is no variance.
  const miscounted = figures.shifts.filter(({ closed_at, difference }) => closed_at && difference).length;
  // `TOTAL` gives 0 for a sale without lines, so such a sale is reported if its total is not 0.
  // `SUM` gives NULL for an expense without items, and a comparison with NULL does not hold, so
  // that expense is passed over.
  return [
    findFaults(
      ctx,
      'payments_match',
      salesWhere(sql`s.paid_total <> (SELECT ${new Sql(SALE_PAID)} FROM sales own WHERE id = s.id)`),
    ),
    findFaults(
      ctx,
      'totals_match',
      salesWhere(
        sql`s.balance_due <> (SELECT MAX(0, total - paid_total - ${new Sql(TAKEN_OFF)}) FROM sales own WHERE id = s.id)`,
      ),
    ),
    findFaults(
      ctx,
      'lines_match',
      salesWhere(sql`s.total <> (SELECT TOTAL(line_total) FROM sale_items WHERE sale_id = s.id)`),
    ),
    findFaults(
      ctx,
      'expenses_match',
      sql`SELECT COALESCE(e.reference_no, e.id) AS name FROM expenses e
      WHERE ${day.expenses} AND e.amount <> (SELECT SUM(amount) FROM expense_items WHERE expense_id = e.id) ORDER BY e.id`,
    ),
    splitsMatch(ctx, day, figures),
    ...(figures.summary.transactions === 0 ? [check('no_sales', 'warning')] : []),
    ...warnOfAny('open_shifts', open),
    ...warnOfAny('cash_variance', miscounted),
    ...(syncs ? syncWarnings(ctx, at) : []),
  ];
}

function findFaults(ctx: ServiceContext, key: string, faulty: Sql): EndOfDayCheck {
  // Asks for one record more than will be named, just to learn whether there are more. With seven
  // faulty sales, six are fetched, five named and "…" added; with exactly five there is no "…".
  const names = select<{ name: string }>(ctx, sql`${faulty} LIMIT ${RECORDS_NAMED + 1}`).map(
    ({ name }) => name,
  );
  if (names.length === 0) return check(key, 'ok');
  const receipts = names.slice(0, RECORDS_NAMED).join(', ') + (names.length > RECORDS_NAMED ? '…' : '');
  return check(key, 'error', { receipts });
}

/**
 * The categories have to add up to the day's net, and the payment methods to what was paid on the
 * day's sales. Both must hold exactly: a net of 10000 against categories of 6000 and 3999 is an
 * error.
 */
function splitsMatch(ctx: ServiceContext, day: Day, figures: EndOfDayFigures): EndOfDayCheck {
  const { tendered } = selectOne<{ tendered: number }>(
    ctx,
    sql`SELECT TOTAL((SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = s.id)) AS tendered
      FROM sales s WHERE ${day.sales}`,
  );
  const [categories, payments] = [sum(figures.categories, 'revenue'), sum(figures.payments, 'amount')];
  const total = figures.summary.net;
  if (categories === total && payments === tendered) return check('splits_match', 'ok');
  return check('splits_match', 'error', { categories, payments, total });
}

function warnOfAny(key: string, count: number): EndOfDayCheck[] {
  return count > 0 ? [check(key, 'warning', { count })] : [];
}

function syncWarnings(ctx: ServiceContext, at: Date): EndOfDayCheck[] {
  const { unsent, pulled } = selectOne<{ unsent: number; pulled: string | null }>(
    ctx,
    sql`SELECT COUNT(*) AS unsent,
      (SELECT value FROM sync_state WHERE key = 'last_pull_at') AS pulled
    FROM sync_queue WHERE entity IN ('sales', 'expenses', 'cash_shifts') AND status IN ('pending', 'syncing', 'failed')`,
  );
  // No pull on record counts as silence. At 20:00 a last pull at 17:30 brings the warning, one at
  // 18:30 does not.
  const isSilent = !pulled || at.getTime() - Date.parse(pulled) > LONGEST_SILENCE;
  return [...warnOfAny('unsent_here', unsent), ...(isSilent ? [check('others_missing', 'warning')] : [])];
}
