/*
 * Breaks the period's sales down by category, with share and margin, and adds what is owed to
 * suppliers. The category rows arrive sorted by revenue, which lets the first one decide whether a
 * single category dominates. The supplier debt is read without regard to the period.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { linesOn, owedToSuppliers } from '../../reports/businessFigures.ts';
import { LINE_COST } from '../../reports/queries/conditions.ts';
import { select, sum } from '../../reports/query.ts';
import type { Period } from '../../reports/records.ts';
import { sql } from '../../reports/sql.ts';
import { share } from '../figures/arithmetic.ts';
import { LINE_REVENUE } from '../figures/goods.ts';
import type { InsightSection } from '../records.ts';
import { finding, hint, labelOr, money, section } from '../wording.ts';

export function retail(ctx: ServiceContext, period: Period): InsightSection {
  // Lines are summed per product first, so products and categories are joined once per product
  // instead of once per line. The left joins keep goods without a category, which gather in one
  // row with a NULL name.
  const categories = select<{ name: string | null; revenue: number; cost: number }>(
    ctx,
    sql`SELECT c.name, TOTAL(revenue) AS revenue, TOTAL(cost) AS cost FROM (
      SELECT i.product_id, TOTAL(${LINE_REVENUE}) AS revenue, TOTAL(${LINE_COST}) AS cost
      FROM ${linesOn(period)} GROUP BY +i.product_id
    ) LEFT JOIN products p ON p.id = product_id LEFT JOIN categories c ON c.id = p.category_id
    GROUP BY c.id ORDER BY 2 DESC LIMIT 8`,
  );
  // Adds up the rows fetched, at most eight, so the shares are relative to the categories listed.
  const total = sum(categories, 'revenue');
  const owed = owedToSuppliers(ctx);
  const [first] = categories;
  // Revenues of 600, 300 and 100 give 60, which is over 50 and raises the finding. Exactly 50
  // doesn't, and without sales there is no first row, so the share is taken of 0.
  const percent = share(first?.revenue ?? 0, total);
  // Margin is what remains of a category's revenue after cost: 600 sold at a cost of 450 gives 25
  // percent.
  return section('retail', {
    stats: {
      suppliers: [owed.total, 'money', msg('dashboard.family.hint.suppliers', { count: owed.suppliers })],
    },
    lists: {
      by_category: categories.map(({ name, revenue, cost }) => ({
        ...labelOr(name, msg('dashboard.family.retail.uncategorised')),
        value: money(ctx, revenue),
        ...hint(
          msg('dashboard.family.hint.category_share', {
            share: share(revenue, total),
            margin: share(revenue - cost, revenue),
          }),
        ),
      })),
    },
    inferences: [
      percent > 50 &&
        finding(
          'one_category',
          'info',
          first?.name
            ? msg('dashboard.insight.one_category.title', { name: first.name, percent })
            : msg('dashboard.insight.one_category.title_uncategorised', { percent }),
          msg('dashboard.insight.one_category.detail'),
          '/reports',
        ),
    ],
  });
}
