/*
 * Counts the records that distort the reports and picks up to ten examples of each kind. The
 * product checks differ in the condition, detail and order that they hand to findProducts, which
 * runs one query per check; duplicate customers come from a search of their own. Checks that found
 * nothing are dropped at the end, so an empty list means that no gap was found. negativeStockCheck
 * is exported, so it can also run alone and may then return a count of 0.
 */
import { addDays } from '../../../shared/days.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { PRODUCT_GAPS } from '../catalogue/gaps.ts';
import { duplicateCustomers } from '../customers/duplicates.ts';
import { onSaleSince } from '../inventory/pace.ts';
import { countRows, ON_HAND, productsUsed } from '../reports/businessFigures.ts';
import { select } from '../reports/query.ts';
import { Sql, sql } from '../reports/sql.ts';
import { beginningOf, clockDays, today } from '../settings/clock.ts';
import { moduleEnabled } from '../settings/modules.ts';
import type { DataHealthReport, HealthCheck } from './records.ts';

const EXAMPLES = 10;

// The plus keeps SQLite reading the table in its own order, not along one of the product list's indexes.
const LIVE = sql`+p.deleted_at IS NULL AND p.is_active = 1`;
const TRACKED = sql`p.track_stock = 1 AND p.product_type <> 'service'`;
const CUSTOMERS = sql`customers WHERE deleted_at IS NULL AND is_walk_in = 0`;

/** Gaps in the records that make the figures wrong. */
export function dataHealth(
  ctx: ServiceContext,
  { neverSoldDays = 180 }: { neverSoldDays?: number } = {},
): DataHealthReport {
  // The span is held between 30 and 730 days: a request for 5 looks back 30 days, one for 1000
  // looks back 730.
  const cutOff = addDays(today(ctx), -clamp(neverSoldDays, 30, 730));
  // The order is kept in the report, and healthFindings in rules.ts takes the first check when
  // none is of high severity.
  const checks: HealthCheck[] = [
    {
      code: 'price_below_cost',
      severity: 'high',
      path: '/products',
      ...findProducts(
        ctx,
        new Sql(PRODUCT_GAPS.price_below_cost),
        sql`p.selling_price - p.cost_price`,
        sql`detail, name`,
      ),
    },
    negativeStockCheck(ctx),
    {
      code: 'no_cost_price',
      severity: 'medium',
      path: '/products',
      ...findProducts(ctx, new Sql(PRODUCT_GAPS.no_cost_price), sql`NULL`),
    },
    {
      code: 'missing_barcode',
      severity: 'low',
      path: '/products',
      ...findProducts(ctx, new Sql(PRODUCT_GAPS.missing_barcode), sql`p.sku`),
    },
    {
      code: 'never_sold',
      severity: 'low',
      path: '/reports?report=dead_stock',
      ...findProducts(
        ctx,
        sql`${TRACKED} AND ${new Sql(onSaleSince('p.created_at'))} < ${beginningOf(ctx, cutOff)} AND p.id NOT IN (
          ${productsUsed(clockDays(ctx, { from: cutOff, to: today(ctx) }))})`,
        ON_HAND,
        sql`detail DESC, name`,
      ),
    },
    duplicatesCheck(ctx),
  ];
  return {
    checked_at: now(),
    products: countRows(ctx, sql`products p WHERE ${LIVE}`),
    customers: countRows(ctx, CUSTOMERS),
    checks: checks.filter(({ count }) => count > 0),
  };
}

/** Where nobody counts stock, nobody could put it right either. */
export function negativeStockCheck(ctx: ServiceContext): HealthCheck {
  // Without the inventory module the leading 0 makes the whole condition false, so the count is 0.
  // A single level below zero is not enough: the product's ON_HAND must be below zero too.
  const oversold = sql`${moduleEnabled(ctx.db, 'inventory') ? 1 : 0} AND p.id IN (SELECT product_id FROM inventory_levels WHERE quantity < 0) AND ${TRACKED} AND ${ON_HAND} < 0`;
  return {
    code: 'negative_stock',
    severity: 'high',
    path: '/inventory',
    ...findProducts(ctx, oversold, ON_HAND, sql`detail, name`),
  };
}

/**
 * The condition and the detail are written against the alias p, while the order may use just the
 * columns of found: id, name and detail.
 */
function findProducts(
  ctx: ServiceContext,
  condition: Sql,
  detail: Sql,
  order = sql`name`,
): Pick<HealthCheck, 'count' | 'examples'> {
  // The count is taken over all of found, before the limit: 37 matches give a count of 37 and ten
  // examples. Without a match there is no row to carry the count, hence the fallback to 0.
  const rows = select<HealthCheck['examples'][number] & { count: number }>(
    ctx,
    sql`WITH found AS MATERIALIZED (SELECT p.id, p.name, ${detail} AS detail FROM products p WHERE ${LIVE} AND ${condition})
    SELECT *, (SELECT COUNT(*) FROM found) AS count FROM found ORDER BY ${order} LIMIT ${EXAMPLES}`,
  );
  return { count: rows[0]?.count ?? 0, examples: rows.map(({ id, name, detail }) => ({ id, name, detail })) };
}

function duplicatesCheck(ctx: ServiceContext): HealthCheck {
  const groups = duplicateCustomers(ctx);
  const nameOf = ctx.db.prepare<{ name: string }>('SELECT name FROM customers WHERE id = ?');
  return {
    code: 'duplicate_customers',
    severity: 'medium',
    path: '/customers',
    count: groups.length,
    examples: groups.slice(0, EXAMPLES).map((members) => {
      // The first member stands for its group, and the detail tells how many records the group
      // has.
      const id = members[0]!;
      return { id, name: nameOf.get(id)!.name, detail: members.length };
    }),
  };
}
