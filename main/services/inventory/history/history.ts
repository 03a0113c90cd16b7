import { addDays, daysBetween } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { STOCK_HISTORY_GROUPS, STOCK_USAGE_TYPES } from '../../../../shared/inventory/stockMovements.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlParam } from '../../../db/driver.ts';
import { pageOf } from '../../../db/paginate.ts';
import { notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import type { Days } from '../../reports/records.ts';
import { beginningOf, clockDays, dayOf, endOf, localDay } from '../../settings/clock.ts';
import { salesClearedAt } from '../foundFirst.ts';
import { CORRECTED_AT, MAYBE_LATE } from '../movements.ts';
import type { DailyBalance, MovementTypeTotal, StockHistoryResult } from './records.ts';
import { IN_WAREHOUSE, readHistoryRows } from './rows.ts';

export type HistoryQuery = ChannelData<'inventory.stockHistory'>;

/** The product's movements at the chosen place. `placeOf` gives ?1 to ?4. */
const AT_PLACE = `m.product_id = ?1 AND (?2 IS NULL OR m.variant_id = ?2) AND (?3 IS NULL OR m.warehouse_id = ?3)
    AND (?4 IS NULL OR m.warehouse_id IN (SELECT id FROM warehouses WHERE branch_id = ?4))`;

/** Goods that only moved within their warehouse neither came in nor went out. Sales, which are most, are not looked up in the table for that. */
const MOVED_WITHIN = 'moved_within';
const TYPE = `iif(${IN_WAREHOUSE}, '${MOVED_WITHIN}', m.movement_type)`;

/**
 * What was counted on the last day of a year, or had moved by then, may be entered in the next one. It belongs to the day on which
 * the ledger has it too. Those movements are few, and the others are read from an index alone, in the order of their entry.
 */
const LATE = `late AS MATERIALIZED (
    SELECT m.id, ${CORRECTED_AT} AS at, m.quantity, ${TYPE} AS type
    FROM stock_movements m INDEXED BY idx_stock_movements_late WHERE ${AT_PLACE} AND ${MAYBE_LATE})`;
const IN_TIME = `stock_movements m INDEXED BY idx_stock_movements_of_product
    WHERE ${AT_PLACE} AND m.id NOT IN (SELECT id FROM late)`;

const placeOf = (query: HistoryQuery): SqlParam[] => [
  query.productId,
  query.variantId,
  query.warehouseId,
  query.branchId,
];

/** What one movement type did on one day. */
type DaySum = {
  day: string;
  type: string;
  in: number;
  out: number;
  movements_in: number;
  movements_out: number;
};

/** The stock ledger of one product. */
export function stockHistory(ctx: ServiceContext, query: HistoryQuery, today: string): StockHistoryResult {
  const { from, to } = query;
  const product = ctx.db
    .prepare<StockHistoryResult['product']>(
      'SELECT id, name, sku, reorder_level, track_stock FROM products WHERE id = ?',
    )
    .get(query.productId);
  if (!product) throw notFound(msg('errors.missing.product'));

  const before = ctx.db
    .prepare<{ sum: number }>(
      `WITH ${LATE} SELECT (SELECT TOTAL(m.quantity) FROM ${IN_TIME} AND m.created_at < ?5)
         + (SELECT TOTAL(quantity) FROM late WHERE at < ?5) AS sum`,
    )
    .get(...placeOf(query), beginningOf(ctx, from))!;
  const opening = tidyQuantity(before.sum);
  const sums = ctx.db
    .prepare<DaySum>(
      // Read first and added up then: grouping itself would look every movement up in the table.
      `WITH ${LATE}, m AS MATERIALIZED (
         SELECT m.created_at AS at, m.quantity, ${TYPE} AS type FROM ${IN_TIME} AND m.created_at >= ?5 AND m.created_at < ?6
         UNION ALL SELECT at, quantity, type FROM late WHERE at >= ?5 AND at < ?6)
       SELECT ${localDay('m.at', clockDays(ctx, query))} AS day, m.type,
         TOTAL(MAX(m.quantity, 0)) AS "in", TOTAL(MAX(-m.quantity, 0)) AS out,
         SUM(m.quantity > 0) AS movements_in, SUM(m.quantity < 0) AS movements_out
       FROM m GROUP BY 1, 2`,
    )
    .all(...placeOf(query), beginningOf(ctx, from), endOf(ctx, to));

  const moved = sums.filter(({ type }) => type !== MOVED_WITHIN);
  const total_in = sumOf(moved, (sum) => sum.in);
  const total_out = sumOf(moved, (sum) => sum.out);
  const closing = tidyQuantity(opening + total_in - total_out);
  const groups = STOCK_HISTORY_GROUPS.filter(({ key }) => query.groups?.includes(key));
  const types = groups.length > 0 ? groups.flatMap((group) => group.types) : null;
  const counts = STOCK_HISTORY_GROUPS.map(
    (group) => [group.key, movementCount(ofTypes(sums, group.types))] as const,
  );
  return {
    product,
    from,
    to,
    opening,
    closing,
    total_in,
    total_out,
    in_by_type: byType(moved, 'in'),
    out_by_type: byType(moved, 'out'),
    ...paceOf(sums, closing, { from: paceFrom(ctx, from), to: to < today ? to : today }),
    series: dailyBalances(moved, query, opening),
    group_counts: Object.fromEntries(counts.filter(([, count]) => count > 0)),
    rows: readHistoryRows(ctx, pageBalances(ctx, query, types, opening)),
    total: movementCount(types ? ofTypes(sums, types) : sums),
    ...pageOf(query),
  };
}

function sumOf(sums: readonly DaySum[], value: (sum: DaySum) => number): number {
  return sums.reduce((total, sum) => tidyQuantity(total + value(sum)), 0);
}

const ofTypes = (sums: readonly DaySum[], types: readonly string[]) =>
  sums.filter(({ type }) => types.includes(type));
const movementCount = (sums: readonly DaySum[]) => sumOf(sums, (sum) => sum.movements_in + sum.movements_out);

function byType(sums: readonly DaySum[], side: 'in' | 'out'): MovementTypeTotal[] {
  return [...Map.groupBy(sums, (sum) => sum.type)]
    .map(([type, days]) => ({
      type,
      quantity: sumOf(days, (sum) => sum[side]),
      movements: sumOf(days, (sum) => sum[`movements_${side}`]),
    }))
    .filter(({ movements }) => movements > 0)
    .sort((a, b) => b.quantity - a.quantity);
}

/** Practice sales that were cleared tell nothing of the days since. */
function paceFrom(ctx: ServiceContext, from: string): string {
  const cleared = salesClearedAt(ctx, beginningOf(ctx, from));
  return cleared ? addDays(dayOf(ctx, cleared), 1) : from;
}

function paceOf(sums: readonly DaySum[], closing: number, { from, to }: Days) {
  const days = Math.max(0, daysBetween(from, to) + 1);
  const used = ofTypes(sums, STOCK_USAGE_TYPES).filter(({ day }) => day >= from);
  const usage = Math.max(
    0,
    sumOf(used, (sum) => sum.out - sum.in),
  );
  const per_day = days > 0 ? tidyQuantity(usage / days) : 0;
  // Not from the rounded rate: 2 used in 3 days and 2 left is 3 days, not 2.999999.
  const days_of_cover = per_day > 0 ? Math.max(0, Math.floor(tidyQuantity((closing * days) / usage))) : null;
  return { usage, days, per_day, days_of_cover };
}

function dailyBalances(sums: readonly DaySum[], { from, to }: HistoryQuery, opening: number): DailyBalance[] {
  const byDay = Map.groupBy(sums, (sum) => sum.day);
  let closing = opening;
  return Array.from({ length: daysBetween(from, to) + 1 }, (_, offset) => {
    const day = addDays(from, offset);
    const moved = byDay.get(day) ?? [];
    const [came, went] = [sumOf(moved, (sum) => sum.in), sumOf(moved, (sum) => sum.out)];
    closing = tidyQuantity(closing + came - went);
    return { day, in: came, out: went, closing };
  });
}

/** SQL for whether a movement comes after the row before the step `s`, and not after its own. */
const isInStep = (at: string, id: string) =>
  `${at} BETWEEN s.last_at AND s.at AND (${at} > s.last_at OR ${id} > s.last_id) AND (${at} < s.at OR ${id} <= s.id)`;

/**
 * The page's movements with the balance after each. A balance counts every movement, also those that the filter
 * hides, so each row adds up what lies between it and the row before: one pass over the index for the whole page.
 */
function pageBalances(
  ctx: ServiceContext,
  query: HistoryQuery,
  types: readonly string[] | null,
  opening: number,
): Map<number, number> {
  const { page, pageSize } = pageOf(query);
  const [limit, offset] = query.all ? [-1, 0] : [pageSize, (page - 1) * pageSize];
  const dir = query.sort === 'asc' ? 'ASC' : 'DESC';
  const steps = ctx.db
    .prepare<{ id: number; moved: number }>(
      `WITH ${LATE}, page AS (
         -- One of 0 is a correction that a later document explains.
         SELECT m.id, m.created_at AS at FROM ${IN_TIME} AND m.created_at >= ?5 AND m.created_at < ?6 AND m.quantity <> 0
           AND (?7 IS NULL OR ${TYPE} IN (SELECT value FROM json_each(?7)))
         UNION ALL SELECT id, at FROM late WHERE at >= ?5 AND at < ?6 AND quantity <> 0
           AND (?7 IS NULL OR type IN (SELECT value FROM json_each(?7)))
         ORDER BY at ${dir}, id ${dir} LIMIT ?8 OFFSET ?9
       ), step AS MATERIALIZED (
         SELECT id, at, LAG(id, 1, 0) OVER time AS last_id, LAG(at, 1, ?5) OVER time AS last_at
         FROM page WINDOW time AS (ORDER BY at, id)
       )
       SELECT s.id, (SELECT TOTAL(m.quantity) FROM ${IN_TIME} AND ${isInStep('m.created_at', 'm.id')})
         + (SELECT TOTAL(quantity) FROM late WHERE ${isInStep('late.at', 'late.id')}) AS moved
       FROM step s ORDER BY s.at, s.id`,
    )
    .all(
      ...placeOf(query),
      beginningOf(ctx, query.from),
      endOf(ctx, query.to),
      types && JSON.stringify(types),
      limit,
      offset,
    );
  let balance = opening;
  const balances = steps.map(({ id, moved }) => {
    balance = tidyQuantity(balance + moved);
    return [id, balance] as const;
  });
  return new Map(dir === 'ASC' ? balances : balances.reverse());
}
