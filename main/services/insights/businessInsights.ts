/*
 * Builds the insights report of a business and cuts it down to what a person may see.
 * businessInsights gathers the figures for a period and the one before, adds the section that
 * suits the trade, and turns both into a short ranked list of findings. It does not look at
 * permissions: its result holds costs and profit, so it has to pass through visibleInsights before
 * it reaches a user.
 */
import type { ModuleKey } from '../../../shared/business/modules.ts';
import { getProfile } from '../../../shared/business/resolution.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { maySee } from '../../may.ts';
import { pick } from '../../pick.ts';
import { periodBefore, periodOf } from '../reports/businessFigures.ts';
import type { Days, Period } from '../reports/records.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { getSettings } from '../settings/settings.ts';
import { seesAll } from '../users/visibility.ts';
import { dataHealth } from './dataHealth.ts';
import { month, rhythm } from './figures/calendar.ts';
import { customers } from './figures/customers.ts';
import { products, stock } from './figures/goods.ts';
import { pulse, totals } from './figures/pulse.ts';
import type {
  DashboardInsights,
  Inference,
  InferenceLevel,
  InsightSection,
  InsightsReport,
} from './records.ts';
import { generalFindings, healthFindings } from './rules.ts';
import { fashion } from './sections/fashion.ts';
import { hospitality } from './sections/hospitality.ts';
import { laundry } from './sections/laundry.ts';
import { pharmacy } from './sections/pharmacy.ts';
import { repair } from './sections/repair.ts';
import { retail } from './sections/retail.ts';
import { service } from './sections/service.ts';
import { warehouse } from './sections/warehouse.ts';
import { money } from './wording.ts';

/**
 * The order is the ranking: findings are sorted by their position here, so moving a level changes
 * which ones survive the cut.
 */
const URGENCY: readonly InferenceLevel[] = ['act', 'watch', 'good', 'info'];
const MOST_FINDINGS = 10;

/**
 * With a module named, the section is built only while that module is on. Without one, it is built
 * regardless.
 */
type TradeSection = { build(ctx: ServiceContext, period: Period): InsightSection; module?: ModuleKey };

/** Every other family gets the retail section. */
const SECTIONS: Partial<Record<InsightsReport['family'], TradeSection>> = {
  hospitality: { build: hospitality, module: 'restaurant' },
  pharmacy: { build: pharmacy },
  laundry: { build: laundry, module: 'laundry' },
  repair: { build: repair, module: 'repair' },
  service: { build: service, module: 'appointments' },
  warehouse: { build: warehouse },
  fashion: { build: fashion },
};

/** Trades that sell what they cook, mend, make or do. The few goods beside that are tapped, not scanned. */
const WITHOUT_BARCODES: readonly InsightsReport['family'][] = [
  'hospitality',
  'laundry',
  'repair',
  'service',
  'fitness',
  'fashion',
];

/** The whole business's figures for a period, and what they say. Slow in a large shop: run it through `longRead`. */
export function businessInsights(ctx: ServiceContext, range?: Partial<Days>): InsightsReport {
  const period = periodOf(ctx, range);
  const previous = periodBefore(period);
  const { family, type } = getProfile(getSettings(ctx.db).business_type);
  const scans = type !== 'bakery' && !WITHOUT_BARCODES.includes(family);
  // Computed once and used twice, by the pulse and by the general findings, so the two cannot
  // disagree.
  const sums = { now: totals(ctx, period), before: totals(ctx, previous) };
  const figures = {
    pulse: pulse(sums.now, sums.before),
    month: month(ctx, period.to),
    rhythm: rhythm(ctx, period.to),
    stock: moduleEnabled(ctx.db, 'inventory') ? stock(ctx, period.to) : null,
    products: products(ctx, period, previous),
    customers: customers(ctx, period),
  };
  const { build, module }: TradeSection = SECTIONS[family] ?? { build: retail };
  // A trade whose module is off gets no section at all. It does not fall back to the retail one.
  const section = !module || moduleEnabled(ctx.db, module) ? build(ctx, period) : null;
  // The sort keeps the order of equals, so within a level general findings come before those of
  // the section, and health findings last. Cutting after the sort means the least urgent are lost
  // first.
  const inferences = [
    ...generalFindings({
      ...figures,
      ...sums,
      customersOn: moduleEnabled(ctx.db, 'customers'),
      money: (minor) => money(ctx, minor),
    }),
    ...(section?.inferences ?? []),
    ...healthFindings(dataHealth(ctx).checks.filter(({ code }) => scans || code !== 'missing_barcode')),
  ]
    .sort((a, b) => URGENCY.indexOf(a.level) - URGENCY.indexOf(b.level))
    .slice(0, MOST_FINDINGS);
  return { generated_at: now(), family, period, previous_period: previous, ...figures, section, inferences };
}

/** The last three say what the stock has cost. */
const ABOUT_COST_AND_PROFIT = [
  'margin_down',
  'net_loss',
  'expenses_heavy',
  'thin_margin',
  'dead_stock',
  'overstock',
  'slow_turns',
];
/**
 * Works by key, so a new finding that reveals cost or profit must be added to the list above, or
 * it will reach people who may not see it.
 */
const withoutCosts = (inferences: readonly Inference[]) =>
  inferences.filter(({ key }) => !ABOUT_COST_AND_PROFIT.includes(key));

/** The report without what the person who asks may not see. */
export function visibleInsights(ctx: ServiceContext, report: InsightsReport): DashboardInsights {
  const seesCost = maySee(ctx, 'reports.profit');
  // Picks the fields that may be shown instead of removing the others, so a field added to the
  // stock later stays hidden by default. A null stock, from a shop without inventory, stays null.
  const stock = seesCost ? report.stock : report.stock && pick(report.stock, ['at_risk', 'low']);
  // Comes before the profit check, so someone who may see profit but not the whole dashboard still
  // gets the emptied report, though with the full stock.
  if (!seesAll(ctx, 'dashboard')) {
    const products = { rising: [], falling: [], thin: [] };
    return {
      ...report,
      stock,
      pulse: [],
      inferences: [],
      products,
      month: null,
      rhythm: null,
      customers: null,
      section: null,
    };
  }
  if (seesCost) return report;
  // A section's findings are also in the main list, so both places are filtered.
  return {
    ...report,
    stock,
    pulse: report.pulse.filter(({ sensitive }) => !sensitive),
    products: { ...report.products, thin: [] },
    section: report.section && withoutMargins(report.section),
    inferences: withoutCosts(report.inferences),
  };
}

/** The categories' margins would give the profit away. */
function withoutMargins(section: InsightSection): InsightSection {
  // The margin sits in the hint and in its message's parameters, so both are dropped and the rest
  // of the row stays. Hints without a margin are kept as they were.
  const lists = section.lists.map((list) => ({
    ...list,
    rows: list.rows.map(({ hint, hint_msg, ...row }) =>
      hint_msg?.params?.margin === undefined ? { ...row, hint, hint_msg } : row,
    ),
  }));
  return { ...section, lists, inferences: withoutCosts(section.inferences) };
}
