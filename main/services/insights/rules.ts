/** What the figures say about any business. Each rule gives its finding, or nothing. */

import { MONTH_NAMES } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { round1 } from '../../../shared/insights/changes.ts';
import { sum } from '../reports/query.ts';
import { share } from './figures/arithmetic.ts';
import type { Totals } from './figures/pulse.ts';
import type { HealthCheck, Inference, InsightsReport } from './records.ts';
import { finding } from './wording.ts';

/**
 * The totals stand beside the pulse because some rules need sums that it does not carry, such as
 * costs. money expects minor units.
 */
export type Facts = Pick<
  InsightsReport,
  'pulse' | 'month' | 'rhythm' | 'stock' | 'products' | 'customers'
> & {
  now: Totals;
  before: Totals;
  customersOn: boolean;
  money(minor: number): string;
};

/**
 * The falsy kinds let a rule be written as a condition followed by its finding; generalFindings
 * filters them out.
 */
type Raised = Inference | false | null | undefined;

/**
 * The findings come out in the order in which they are listed here, without sorting or a limit.
 */
export function generalFindings(facts: Facts): Inference[] {
  // Sales in either period are enough: with none now and 50 before, salesTrend can still report
  // the fall. Without sales in both, one finding replaces the trade rules, while the month, stock
  // and customer rules still run.
  const traded = facts.now.transactions > 0 || facts.before.transactions > 0;
  // Worked out ahead of the list because thinMargin depends on it: a fallen margin already names
  // the thinnest product, and a second finding would repeat it.
  const margin = marginDown(facts);
  const raised: Raised[] = [
    ...(traded
      ? [salesTrend(facts), margin, spending(facts), ...giveaways(facts)]
      : [
          finding(
            'no_trade',
            'info',
            msg('dashboard.insight.no_trade.title'),
            msg('dashboard.insight.no_trade.detail'),
          ),
        ]),
    monthProjection(facts),
    ...stockFindings(facts),
    !margin && thinMargin(facts),
    busiestTime(facts),
    ...customerFindings(facts),
  ];
  return raised.filter((one) => !!one);
}

/**
 * The key must be one of METRICS in pulse.ts; an unknown one gives undefined, and the callers
 * would fail on reading it.
 */
function metric({ pulse }: Facts, key: string) {
  return pulse.find((one) => one.key === key)!;
}

/**
 * The change is null when there were no earlier sales. Moves of less than 10 percent stay silent:
 * from 100000 to 109000 says nothing, to 110000 does.
 */
function salesTrend(facts: Facts): Raised {
  const { change, value, previous } = metric(facts, 'sales');
  if (change === null || Math.abs(change) < 10) return null;
  if (change > 0) {
    // The list starts with the largest gain in units, so the product named is not necessarily the
    // one that brought the most money.
    const [lead] = facts.products.rising;
    const amounts = { now: facts.money(value), before: facts.money(previous) };
    return finding(
      'sales_up',
      'good',
      msg('dashboard.insight.sales_up.title', { percent: change }),
      lead
        ? msg('dashboard.insight.sales_up.detail_lead', { ...amounts, name: lead.name })
        : msg('dashboard.insight.sales_up.detail', amounts),
      '/reports',
    );
  }
  const [drag] = facts.products.falling;
  // The message receives a code for the cause, not a text. The title below gets the fall as a
  // positive number, so -12.5 is shown as 12.5.
  const cause = causeOfFall(metric(facts, 'transactions').change, metric(facts, 'basket').change);
  return finding(
    'sales_down',
    'watch',
    msg('dashboard.insight.sales_down.title', { percent: -change }),
    drag
      ? msg('dashboard.insight.sales_down.detail_drag', {
          cause,
          name: drag.name,
          before: drag.before,
          now: drag.now,
        })
      : msg('dashboard.insight.sales_down.detail', { cause }),
    '/reports',
  );
}

/**
 * The figure that fell further is the cause: transactions at -20 and basket at -5 give
 * "customers", the reverse gives "spend", and so does a tie. Without a comparison for both, the
 * answer stays at the general "sales".
 */
function causeOfFall(transactions: number | null, basket: number | null): string {
  if (transactions === null || basket === null) return 'sales';
  return transactions < basket ? 'customers' : 'spend';
}

/**
 * The limit is in percentage points: from 30 to 27 is reported, from 30 to 27.5 is not. round1
 * keeps float noise from deciding a fall of exactly 3. A margin of 0 in either period ends the
 * rule, while a negative one goes through.
 */
function marginDown(facts: Facts): Raised {
  const { value, previous } = metric(facts, 'margin');
  if (!value || !previous || round1(previous - value) < 3) return null;
  const [thin] = facts.products.thin;
  return finding(
    'margin_down',
    'act',
    msg('dashboard.insight.margin_down.title', { before: previous, now: value }),
    thin
      ? msg('dashboard.insight.margin_down.detail_thin', { name: thin.name, margin: thin.margin })
      : msg('dashboard.insight.margin_down.detail'),
    '/reports',
  );
}

/**
 * At most one of the two findings is given. With a profit of 10000, costs of 12000 are a net loss,
 * costs of 7000 are heavy at 70 percent, and costs of 6000 say nothing, as the share must exceed
 * 0.6.
 */
function spending({ now: { sales, profit, costs }, money }: Facts): Raised {
  if (sales > 0 && profit < costs) {
    return finding(
      'net_loss',
      'act',
      msg('dashboard.insight.net_loss.title', { expenses: money(costs), profit: money(profit) }),
      msg('dashboard.insight.net_loss.detail'),
      '/expenses',
    );
  }
  // Testing the profit first also keeps the division from meeting a zero.
  return (
    profit > 0 &&
    costs / profit > 0.6 &&
    finding(
      'expenses_heavy',
      'watch',
      msg('dashboard.insight.expenses_heavy.title', { percent: share(costs, profit) }),
      msg('dashboard.insight.expenses_heavy.detail'),
      '/expenses',
    )
  );
}

/**
 * Sales are already net of discounts, so these are added back to get the full price: 5000 off with
 * 95000 sold is 5 percent, which is not yet above the limit. Refunds are measured against the
 * sales as they stand.
 */
function giveaways({ now: { sales, discounts, refunds }, money }: Facts): Raised[] {
  const discounted = share(discounts, sales + discounts);
  const refunded = share(refunds, sales);
  return [
    discounted > 5 &&
      finding(
        'discounts_high',
        'watch',
        msg('dashboard.insight.discounts_high.title', { percent: discounted }),
        msg('dashboard.insight.discounts_high.detail', { amount: money(discounts) }),
        '/reports',
      ),
    refunded > 3 &&
      finding(
        'refunds_high',
        'watch',
        msg('dashboard.insight.refunds_high.title', { percent: refunded }),
        msg('dashboard.insight.refunds_high.detail'),
        '/reports',
      ),
  ];
}

function monthProjection({ month, money }: Facts): Raised {
  const change = month.projected_change;
  // A projection needs takings in this month and the last to compare, and on the month's last day
  // nothing is left to project.
  if (month.to_date <= 0 || month.last_month <= 0 || change === null || month.days_left <= 0) return null;
  // The month's number is cut from "YYYY-MM" and lowered by one for the list of names: "03"
  // becomes index 2. No change at all counts as good.
  return finding(
    'month_projection',
    change >= 0 ? 'good' : 'watch',
    msg('dashboard.insight.month_projection.title', {
      month: MONTH_NAMES[Number(month.month.slice(5)) - 1]!,
      amount: money(month.projected),
    }),
    msg('dashboard.insight.month_projection.detail', {
      direction: change >= 0 ? 'up' : 'down',
      percent: Math.abs(change),
      last: money(month.last_month),
      rate: money(month.run_rate),
      count: month.days_left,
    }),
  );
}

/**
 * Stock is null without the inventory module, and then there is nothing to say.
 */
function stockFindings({ stock, money }: Facts): Raised[] {
  if (!stock) return [];
  const { at_risk, dead, overstock } = stock;
  // The list is ordered by units sold, so this is the best seller at risk and not the one that
  // runs out first. It holds eight products at most, and so the count in the title stops at 8.
  const [first] = at_risk;
  // The idle product with the highest value. Dead stock with a total value of 0 raises nothing,
  // however many products it has.
  const [idle] = dead.items;
  return [
    first &&
      finding(
        'stockout_risk',
        'act',
        msg('dashboard.insight.stockout_risk.title', { count: at_risk.length }),
        // Oversold stock has a negative cover, which no sentence can say.
        msg('dashboard.insight.stockout_risk.detail', {
          name: first.name,
          days: Math.max(0, first.days_left),
          per_day: first.per_day,
        }),
        '/purchases',
      ),
    dead.value > 0 &&
      finding(
        'dead_stock',
        'watch',
        msg('dashboard.insight.dead_stock.title', { amount: money(dead.value), count: dead.count }),
        idle
          ? msg('dashboard.insight.dead_stock.detail_item', { name: idle.name, amount: money(idle.value) })
          : msg('dashboard.insight.dead_stock.detail'),
        '/reports',
      ),
    overstock.value > 0 &&
      overstock.count >= 3 &&
      finding(
        'overstock',
        'info',
        msg('dashboard.insight.overstock.title', { count: overstock.count }),
        msg('dashboard.insight.overstock.detail', { amount: money(overstock.value) }),
        '/reports',
      ),
  ];
}

/**
 * The list is sorted from the lowest margin up, so the first is the thinnest. An empty list gives
 * undefined, which is filtered out like null.
 */
function thinMargin({ products }: Facts): Raised {
  const [thin] = products.thin;
  return (
    thin &&
    finding(
      'thin_margin',
      'watch',
      msg('dashboard.insight.thin_margin.title', { name: thin.name, margin: thin.margin }),
      msg('dashboard.insight.thin_margin.detail'),
      '/products',
    )
  );
}

/**
 * The 20 sales must fall in the report's own period, although the peak hour comes from the last 30
 * days and the best day from the last 56.
 */
function busiestTime({ rhythm: { peak_hour: peak, quiet_hour: quiet, best_day: day }, now }: Facts): Raised {
  if (!peak || !day || now.transactions < 20) return null;
  return finding(
    'rhythm',
    'info',
    msg('dashboard.insight.rhythm.title', { day, hour: peak.label }),
    quiet
      ? msg('dashboard.insight.rhythm.detail_quiet', {
          share: peak.share,
          quiet_hour: quiet.label,
          quiet_share: quiet.share,
        })
      : msg('dashboard.insight.rhythm.detail', { share: peak.share }),
  );
}

/**
 * The minimum numbers keep small samples quiet: 3 returning customers out of 4 make 75 percent but
 * are fewer than the 10 needed. The hint about unnamed sales also needs customersOn, and it alone
 * carries no link. Money owed is reported from the smallest amount on.
 */
function customerFindings({ customers, customersOn, now, money }: Facts): Raised[] {
  const { lapsed, served, returning_share, identified_share, owed } = customers;
  return [
    lapsed >= 3 &&
      finding(
        'lapsed',
        'watch',
        msg('dashboard.insight.lapsed.title', { count: lapsed }),
        msg('dashboard.insight.lapsed.detail'),
        '/customers',
      ),
    served >= 10 &&
      returning_share >= 60 &&
      finding(
        'loyal',
        'good',
        msg('dashboard.insight.loyal.title', { percent: returning_share }),
        msg('dashboard.insight.loyal.detail'),
        '/customers',
      ),
    customersOn &&
      now.transactions >= 20 &&
      identified_share < 15 &&
      finding(
        'anonymous',
        'info',
        msg('dashboard.insight.anonymous.title', { percent: identified_share }),
        msg('dashboard.insight.anonymous.detail'),
      ),
    owed.total > 0 &&
      finding(
        'owed',
        'info',
        msg('dashboard.insight.owed.title', { amount: money(owed.total) }),
        msg('dashboard.insight.owed.detail', { count: owed.customers }),
        '/customers?filter=owing',
      ),
  ];
}

/** The lists of exactly the records that a check found, where their page has one. */
const LIST_OF: Partial<Record<HealthCheck['code'], string>> = {
  price_below_cost: '/products?gap=price_below_cost',
  negative_stock: '/inventory?filter=out&sort=quantity',
  no_cost_price: '/products?gap=no_cost_price',
  missing_barcode: '/products?gap=missing_barcode',
  duplicate_customers: '/customers?filter=duplicates',
};

/**
 * All checks are drawn together into one finding. The title adds up their counts, so 12 and 3 give
 * 15, and a product that fails two checks is counted twice.
 */
export function healthFindings(checks: readonly HealthCheck[]): Inference[] {
  // The first check of high severity sets the level and the link, or else the first in the list. A
  // check without an entry in LIST_OF, such as never_sold, leads to its own path.
  const chosen = checks.find(({ severity }) => severity === 'high') ?? checks[0];
  if (!chosen) return [];
  return [
    finding(
      'data_health',
      chosen.severity === 'high' ? 'act' : 'watch',
      msg('dashboard.insight.data_health.title', { count: sum(checks, 'count') }),
      msg('dashboard.insight.data_health.detail', { checks: checks.length }),
      LIST_OF[chosen.code] ?? chosen.path,
    ),
  ];
}
