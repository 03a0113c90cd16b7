/*
 * Tells how many named customers bought in a period, how many of them had bought before, and who
 * has stayed away since. buyers groups sales into one row per customer under the alias b, and
 * boughtBefore tests such a row, so it works just in queries that read from buyers. customers uses
 * the pair for the period itself and again over the past year to find the lapsed.
 */
import { addDays } from '../../../../shared/days.ts';
import type { ServiceContext } from '../../../context.ts';
import { countRows, owedByCustomers, salesOn } from '../../reports/businessFigures.ts';
import { select, selectOne } from '../../reports/query.ts';
import type { Days } from '../../reports/records.ts';
import { type Sql, sql } from '../../reports/sql.ts';
import type { CustomerFigures } from '../records.ts';
import { share } from './arithmetic.ts';

export const NAMED_CUSTOMER = sql`+s.customer_id IS NOT NULL AND s.customer_id NOT IN (SELECT id FROM customers WHERE is_walk_in = 1)`;

function buyers(days: Days): Sql {
  return sql`(SELECT s.customer_id, TOTAL(s.total) AS spent, COUNT(*) AS visits, MAX(s.sale_date) AS latest
    FROM sales s WHERE ${salesOn(days)} AND ${NAMED_CUSTOMER} GROUP BY +s.customer_id) b`;
}

function boughtBefore(day: string): Sql {
  return sql`EXISTS (SELECT 1 FROM sales WHERE customer_id = b.customer_id AND +sale_date < ${day} AND status <> 'voided')`;
}

export function customers(ctx: ServiceContext, period: Days): CustomerFigures {
  // TOTAL gives 0 instead of NULL over no rows, so a period without named buyers yields zeros.
  const { served, came_back, visits } = selectOne<{ served: number; came_back: number; visits: number }>(
    ctx,
    sql`SELECT COUNT(*) AS served, TOTAL(${boughtBefore(period.from)}) AS came_back, TOTAL(visits) AS visits FROM ${buyers(period)}`,
  );
  // The year's range stays open at its end so that a sale after the period still counts and its
  // buyer is not lapsed. Lapsed customers last bought more than 59 days before the period's end,
  // and have two visits in the range or one from before it.
  const yearAgo = addDays(period.to, -364);
  return {
    served,
    returning: came_back,
    new: served - came_back,
    returning_share: share(came_back, served),
    identified_share: share(visits, countRows(ctx, sql`sales s WHERE ${salesOn(period)}`)),
    lapsed: countRows(
      ctx,
      sql`${buyers({ from: yearAgo, to: '9999-12-31' })} CROSS JOIN customers c ON c.id = b.customer_id
      WHERE latest < ${addDays(period.to, -59)} AND c.deleted_at IS NULL AND (visits >= 2 OR ${boughtBefore(yearAgo)})`,
    ),
    top: select(
      ctx,
      sql`SELECT c.id, c.name, spent, visits FROM ${buyers(period)} CROSS JOIN customers c ON c.id = b.customer_id
      ORDER BY spent DESC, c.id LIMIT 5`,
    ),
    owed: owedByCustomers(ctx),
  };
}
