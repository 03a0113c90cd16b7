/** Gaps in the records, the causes of a change, and what the detectors found. */

import { addDays, daysBetween, WEEKDAY_NAMES, weekdayOf } from '../../../../shared/days.ts';
import { type ChangePart, decompose } from '../../../../shared/insights/changes.ts';
import { writtenFigures } from '../../../../shared/insights/findingParams.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { HealthCheck } from '../../insights/records.ts';
import type { Days } from '../../reports/records.ts';
import { bounded, choice, dayOf, period } from './input.ts';
import { reportAllowed, runReport } from './reportTools.ts';
import { moneyOf, seriesChart } from './shaping.ts';
import { type AiTool, assertShown, field, inputSchema, needs, partIsOn, ToolRefused } from './tool.ts';

export const dataHealth: AiTool = {
  name: 'data_health',
  description:
    'Checks the records for gaps that make the figures wrong: products with no cost price or no barcode, stock below zero, prices below cost, customers entered twice, and products not sold in six months. Counts and examples to fix, with where to fix them.',
  schema: inputSchema({
    never_sold_days: field.whole(
      30,
      730,
      'How long without a sale counts as never selling. 180 if not given.',
    ),
  }),
  available: needs('reports.profit'),
  async run(ctx, input) {
    // Zero or nothing gives 180, and a number out of range moves to the nearer bound: 10 becomes
    // 30.
    const never_sold_days = bounded(input.never_sold_days, 30, 730, 180);
    const { products, customers, checks } = await ctx.call('insights.dataHealth', { never_sold_days });
    // What `detail` holds depends on the check: a SKU, a quantity, an amount or the records
    // concerned. All the shapes are built for each row and one is picked by its code, so
    // `Number(detail)` also runs on text, where its result is thrown away.
    const example = (code: HealthCheck['code'], { name, detail }: HealthCheck['examples'][number]) =>
      ({
        duplicate_customers: { customer: name, records: detail },
        price_below_cost: { product: name, loss_per_sale: moneyOf(ctx)(Number(detail)) },
        missing_barcode: { product: name, sku: detail },
        negative_stock: { product: name, on_hand: detail },
        never_sold: { product: name, on_hand: detail },
        no_cost_price: { product: name },
      })[code];
    // Checks that found nothing are left out. The note appears only when none is left.
    const found = checks.filter(({ count }) => count > 0);
    return {
      label: 'Checked the records for gaps',
      data: {
        products,
        customers,
        note: found.length > 0 ? undefined : 'Nothing found: the records look complete.',
        checks: found.map(({ code, severity, count, path, examples }) => ({
          check: code,
          severity,
          count,
          fix_on: path,
          examples: examples.map((row) => example(code, row)),
        })),
      },
    };
  },
};

/**
 * The schema offers these values and `choice` checks the input against the same list, so the two
 * cannot drift apart. The names are also keys of each row of `DIMENSIONS`.
 */
const MEASURES = ['takings', 'profit', 'quantity'] as const;
/**
 * Each value needs its own entry in `DIMENSIONS`, which is looked up by it.
 */
const BREAKDOWNS = ['category', 'product', 'staff', 'payment_method', 'weekday'] as const;

/** The report of each breakdown, the column that names a part, and the column of each measure. */
// biome-ignore format: a table
const DIMENSIONS = {
  category: { report: 'sales_by_category', part: 'category', takings: 'revenue', profit: 'profit', quantity: 'quantity' },
  product: { report: 'sales_by_product', part: 'name', takings: 'revenue', profit: 'profit', quantity: 'quantity' },
  staff: { report: 'sales_by_cashier', part: 'cashier', takings: 'net', profit: 'profit', quantity: 'transactions' },
  payment_method: { report: 'sales_by_payment', part: 'method', takings: 'amount', profit: null, quantity: 'count' },
  weekday: { report: 'sales_daily', part: 'date', takings: 'gross', profit: 'profit', quantity: 'transactions' },
} as const;

export const explainChange: AiTool = {
  name: 'explain_change',
  description:
    'Explains why takings, profit or quantity sold changed between two periods: splits the change by category, product, staff member, payment method or weekday and names the biggest contributors with their share of the change. Use for "why are sales down", "what drove the increase". The previous period defaults to the same length just before.',
  schema: inputSchema(
    {
      measure: field.choice(MEASURES),
      by: field.choice(BREAKDOWNS),
      from: field.text('First day of the period to explain, YYYY-MM-DD. A week ago if not given.'),
      to: field.text('Last day, YYYY-MM-DD. Today if not given.'),
      previous_from: field.text('First day of the period to compare with.'),
      previous_to: field.text('Last day of the period to compare with.'),
    },
    'measure',
    'by',
  ),
  branchAware: true,
  // This covers only the daily report. The report behind the chosen breakdown is checked in `run`,
  // once it is known.
  available: (ctx) => reportAllowed(ctx, 'sales_daily'),
  async run(ctx, input) {
    const measure = choice(input.measure, MEASURES) ?? 'takings';
    const by = choice(input.by, BREAKDOWNS) ?? 'category';
    // The measure serves as a key here: takings by staff reads the column `net` of
    // `sales_by_cashier`. Profit by payment method has no column and is refused below.
    const { report, part, [measure]: column } = DIMENSIONS[by];
    // All the refusals come before the reports are run, so nothing is read for a question that
    // cannot be answered.
    if (measure === 'profit') assertShown(ctx, 'reports.profit', 'Profit is');
    if (!reportAllowed(ctx, report)) {
      throw new ToolRefused('not_allowed', 'That breakdown is not one this person’s reports include.');
    }
    if (!column) throw new ToolRefused('not_available', 'That figure cannot be split this way.');

    const days = period(ctx, input);
    // The earlier period ends on the day before this one starts and has the same length. For 8 to
    // 14 May it ends on 7 May and starts six days before that, on 1 May. Either end can be given
    // by itself.
    const to = dayOf(input.previous_to) ?? addDays(days.from, -1);
    const before = { from: dayOf(input.previous_from) ?? addDays(to, -daysBetween(days.from, days.to)), to };
    // Rows of both periods get the same shape, with the other side at zero. They can then be
    // joined into one list, and a product sold in only one of the periods still counts, as a rise
    // from zero or a fall to it.
    const partsOf = async (within: Days, side: 'current' | 'previous') =>
      (await runReport(ctx, report, { ...within, limit: 5000 })).rows.map((row) => {
        // Sales without a value in this column are gathered under the dash, so their amount stays
        // in the total.
        const name = String(row[part] ?? '—');
        // The daily report has one row for each date. Turning the date into its weekday gives all
        // the Mondays of a period the same key.
        const key = by === 'weekday' ? WEEKDAY_NAMES[weekdayOf(name)]! : name;
        // The computed key comes last so that it replaces one of the two zeros. A value that is
        // not a number counts as zero.
        return { key, current: 0, previous: 0, [side]: Number(row[column]) || 0 };
      });
    const change = decompose(
      (await Promise.all([partsOf(days, 'current'), partsOf(before, 'previous')])).flat(),
    );

    // Quantities are counts and must not be written as money.
    const write = measure === 'quantity' ? tidyQuantity : moneyOf(ctx);
    // Serves the total as well as each part, since both carry these three numbers.
    const figures = (row: Pick<ChangePart, 'current' | 'previous' | 'change'>) => ({
      now: write(row.current),
      before: write(row.previous),
      change: write(row.change),
    });
    // The part is named after the breakdown, as in `category` or `staff`; only `payment_method` is
    // shortened to `method`.
    const written = (row: ChangePart) => ({
      [by === 'payment_method' ? 'method' : by]: row.key,
      ...figures(row),
      share_of_change_percent: row.share_percent,
    });
    // `replace` changes just the first underscore, which is enough for the values in `BREAKDOWNS`.
    const spoken = by.replace('_', ' ');
    // Takes the plain numbers, not the written ones, with drivers before offsets. It is handed on
    // only if there is at least one driver.
    const chart = seriesChart(
      {
        kind: 'bar',
        title: `What moved ${measure} most, by ${spoken}`,
        unit: measure === 'quantity' ? 'number' : 'money',
        note: `${days.from} to ${days.to} against ${before.from} to ${before.to}.`,
      },
      'Change',
      [...change.drivers, ...change.offsets].map((row) => ({ label: row.key, value: row.change })),
    );
    return {
      label: `Explained the change in ${measure} by ${spoken}`,
      data: {
        measure,
        by,
        period: days,
        compared_with: before,
        ...figures(change),
        change_percent: change.change_percent,
        biggest_contributors: change.drivers.map(written),
        pulling_the_other_way: change.offsets.map(written),
        top_contributors_explain_percent: change.explained_percent,
      },
      charts: change.drivers.length > 0 ? [chart] : [],
    };
  },
};

export const findings: AiTool = {
  name: 'findings',
  description:
    'What the till has noticed on its own and not yet dealt with: unusual voids, discounts, refunds or drawer shortfalls, margins dropping, stock leaving without a sale, prices below cost, sales at unusual hours, supplier price jumps, payments made twice, expense spikes. Each with its figures and how serious it is. Word findings about staff as worth checking, never as an accusation.',
  schema: inputSchema(),
  // Both are needed: the part switched on, and a person who may see the insights.
  available: (ctx) => partIsOn(ctx, 'anomalies') && ctx.can('ai.insights.view'),
  // At most 25 findings are passed on, in the order the channel gives them. A name goes under
  // `staff` or `supplier` when the finding is about one, and under `about` for anything else. The
  // note looks at the full list.
  async run(ctx) {
    const open = await ctx.call('ai.insights.list');
    return {
      label: 'Looked at what the till has noticed',
      data: {
        findings: open
          .slice(0, 25)
          .map(({ id, code, severity, entity, period, figures, evidenceReport }) => ({
            number: id,
            what: code,
            severity,
            [choice(entity.type, ['staff', 'supplier']) ?? 'about']: entity.name,
            period,
            figures: writtenFigures(figures, moneyOf(ctx)),
            evidence_report: evidenceReport.key,
          })),
        note: open.length > 0 ? undefined : 'Nothing open: nothing unusual has been found.',
      },
    };
  },
};
