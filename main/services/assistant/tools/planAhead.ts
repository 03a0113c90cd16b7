/*
 * Estimates what the days after today will need, using the business's own records. Finished days
 * of takings and of sales counts are projected from tomorrow; balances, busy hours, reorder
 * suggestions and unusual days are gathered beside them. A section that needs a further permission
 * or module comes back undefined, so the rest of the answer still stands. Amounts stay numbers
 * until `moneyOf` writes them out for the model.
 */
import { addDays, WEEKDAY_NAMES, weekdayOf } from '../../../../shared/days.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { suggestReorders } from './businessFigures.ts';
import { CAUTION, dailySeries, finishedDays, projectFromTomorrow, unusualDays } from './dailyFigures.ts';
import { bounded } from './input.ts';
import { moneyOf } from './shaping.ts';
import { type AiTool, field, inputSchema, needs, partIsOn, type ToolContext } from './tool.ts';

/**
 * Takings and sales counts are both read over this stretch, so the two forecasts rest on the same
 * days.
 */
const HISTORY_DAYS = 90;

/** What the coming days are likely to need: goods, money and people. */
export const planAhead: AiTool = {
  name: 'plan_ahead',
  description:
    'What the coming days are likely to need, from the business’s own history: which products will run short, the money there is and what is coming in against what is owed, and how busy each day and hour will be. Use for "will we have enough stock", "will there be enough cash", "how many people do I need on Saturday". Always say that it is an estimate.',
  schema: inputSchema({
    days_ahead: field.whole(1, 31, 'How many days to look ahead, from tomorrow. 7 if not given.'),
  }),
  available: (ctx) => partIsOn(ctx, 'forecasting') && ctx.can('reports.view') && ctx.can('dashboard.view'),
  async run(ctx, input) {
    // The schema's range does not bind what the model writes, so the limits and the default of 7
    // are applied again here.
    const ahead = bounded(input.days_ahead, 1, 31, 7);
    const { today } = ctx;
    // Both ends count: with today 2026-03-10 and 7 days ahead, this is 2026-03-11 to 2026-03-17.
    const coming = { from: addDays(today, 1), to: addDays(today, ahead) };
    // History stops at the last finished day, because the few sales of a day that has only begun
    // would pull the projection down.
    const forecast = async (column: string) =>
      projectFromTomorrow(ctx, await dailySeries(ctx, column, finishedDays(ctx, HISTORY_DAYS)), ahead);
    const takings = await forecast('gross');
    const sales = await forecast('transactions');
    // `scope` says whose figures these are. Unless it is 'all', both balances are left out below,
    // so that a partial figure or a 0 does not pass for the whole business's.
    const { scope, ...owed } = await ctx.call('dashboard.summary', { from: today, to: today });
    // Thirty days with today included: for 2026-03-10 they begin on 2026-02-09. Without a rhythm,
    // `busiest_hours` is undefined.
    const { rhythm } = await ctx.call('dashboard.insights', { from: addDays(today, -29), to: today });
    const money = moneyOf(ctx);
    return {
      label: `Looked ${ahead} days ahead`,
      data: {
        period: coming,
        money_now: await moneyNow(ctx),
        expected_takings: money(takings.total),
        likely_range: { low: money(takings.total_low), high: money(takings.total_high) },
        customers_owe:
          scope === 'all' && ctx.can('customer.view') ? money(owed.customer_balances.total) : undefined,
        owed_to_suppliers:
          scope === 'all' && ctx.can('supplier.view') ? money(owed.supplier_balances.total) : undefined,
        expected_sales: sales.points.map(({ date, value }) => ({
          date,
          weekday: WEEKDAY_NAMES[weekdayOf(date)],
          sales: value,
        })),
        busiest_hours: rhythm?.hours
          .filter(({ total }) => total > 0)
          .sort((a, b) => b.total - a.total)
          .slice(0, 4)
          .map(({ label, share }) => ({ hour: label, share_percent: share })),
        running_short: await runningShort(ctx, ahead),
        unusual_days: unusualDays(ctx, coming),
        caution: CAUTION,
      },
    };
  },
};

/** Whether an order can be paid depends on what the ledger has in the drawers and at the bank. */
async function moneyNow(ctx: ToolContext) {
  // Undefined says that the balances may not be told; an empty list would say that no account
  // matched.
  if (!needs('accounting.view', 'accounting')(ctx)) return;
  const { mapping, accounts } = await ctx.call('accounting.mapping');
  // The business may keep these roles under other account codes. A mapping of '1010' to '1200'
  // gives 1000 and 1200; a role without a mapping is its own code.
  const codes = ['1000', '1010'].map((role) => mapping[role] ?? role);
  return accounts
    .filter(({ code }) => codes.includes(code))
    .map(({ name, balance }) => ({ account: name, balance: moneyOf(ctx)(balance ?? 0) }));
}

/**
 * The look ahead doubles as the days of cover, so the suggestions and `likely_to_sell` speak of
 * the same stretch: 1.5 a day over 7 days is 10.5. Products with no rate of sale are dropped
 * before the cut to 20, so they take no places.
 */
async function runningShort(ctx: ToolContext, days: number) {
  if (!needs('purchase.view', 'purchasing')(ctx)) return;
  const { rows } = await suggestReorders(ctx, { cover_days: days });
  return rows
    .filter(({ per_day }) => per_day > 0)
    .slice(0, 20)
    .map(({ name, on_hand, per_day }) => ({
      product: name,
      on_hand,
      likely_to_sell: tidyQuantity(per_day * days),
    }));
}
