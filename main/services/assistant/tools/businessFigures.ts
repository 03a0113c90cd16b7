/** The headline figures: the dashboard, stock, the profit and loss, and the search of the business's own notes. */

import { wholeStock } from '../../../../shared/catalogue/goods.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import { pick } from '../../../pick.ts';
import type { CallChannel } from '../callChannel.ts';
import type { Person } from '../personalData.ts';
import { bounded, period, text } from './input.ts';
import { compact, during, moneyOf, named, pct, seriesChart } from './shaping.ts';
import {
  type AiTool,
  assertShown,
  DATE_RANGE,
  field,
  inputSchema,
  needs,
  type ToolContext,
  type ToolInput,
} from './tool.ts';

/**
 * Answers from a single dashboard.summary call. The right to the dashboard opens the tool, and
 * further rights decide on profit, sales by staff and the balances; a part that is not allowed is
 * left out of the data, so the model never gets it.
 */
export const businessOverview: AiTool = {
  name: 'business_overview',
  description:
    'Headline figures for a period: takings and how they compare with the period before, number of sales, average sale, discounts, refunds, expenses, best-selling products, how customers paid, sales by staff member, items low on stock, and money customers owe. Profit only when this person may see it. Use for "how is business", "how did we do this week".',
  schema: inputSchema(DATE_RANGE),
  available: needs('dashboard.view'),
  async run(ctx, input) {
    const days = period(ctx, input);
    // Amounts in the data are written out as text by this, while the chart keeps plain minor
    // units, as AnswerChart expects.
    const money = moneyOf(ctx);
    const summary = await ctx.call('dashboard.summary', days);
    // Two debts in opposite directions: owing is what customers owe the business, owed is what the
    // business owes its suppliers.
    const { sales, transactions, customer_balances: owing, supplier_balances: owed } = summary;
    // Whoever sees only their own figures gets 0 for these.
    const wholeBusiness = summary.scope === 'all';
    const byDay = summary.weekly.map(({ date, total }) => ({ label: date, value: total }));
    // Guards both divisions. Sales of 100000 over 8 transactions average 12500, and no
    // transactions give 0. A payment method with 2500 of 10000 has a share of 25 percent, and with
    // no sales the share is null, since there is nothing to share.
    return {
      label: `Looked at the business ${during(days)}`,
      data: {
        period: summary.period,
        compared_with: summary.previous_period,
        takings: money(sales),
        takings_previous_period: money(summary.sales_previous),
        change_percent: pct(sales, summary.sales_previous),
        sales_count: transactions,
        average_sale: money(transactions > 0 ? roundMoney(sales / transactions) : 0),
        discounts_given: money(summary.discounts),
        refunds: money(summary.refunds),
        note:
          summary.refunds > 0
            ? 'Takings hold the refunded sales in full: say what was given back, and take it off.'
            : undefined,
        expenses: money(summary.expenses),
        ...(ctx.can('reports.profit') && {
          gross_profit_after_refunds: money(summary.gross_profit - summary.refunded_profit),
          stock_value_at_cost: wholeBusiness ? money(summary.stock_value.cost) : undefined,
        }),
        best_sellers: summary.top_products.map(({ name, quantity, total }) => ({
          product: name,
          quantity,
          takings: money(total),
        })),
        payment_methods: summary.payment_mix.map(({ name, total }) => ({
          method: name,
          takings: money(total),
          share_percent: sales === 0 ? null : roundTo((total / sales) * 100, 1),
        })),
        ...(ctx.can('reports.view') && {
          sales_by_staff: summary.cashier_activity.map((row) => ({
            cashier: row.name,
            sales_count: row.transactions,
            takings: money(row.total),
          })),
        }),
        items_low_on_stock: summary.low_stock,
        ...(wholeBusiness &&
          ctx.can('customer.view') && {
            customers_owing: { customers: owing.customers, total: money(owing.total) },
          }),
        ...(wholeBusiness &&
          ctx.can('supplier.view') && {
            owed_to_suppliers: { suppliers: owed.suppliers, total: money(owed.total) },
          }),
      },
      charts:
        byDay.length > 1
          ? [seriesChart({ kind: 'bar', title: 'Takings by day', unit: 'money' }, 'Takings', byDay)]
          : [],
    };
  },
};

/** Links and catalogue keys, which only the dashboard needs. */
const SCREEN_KEY = /^(path|href|key|title_key|detail_key|params)$|_msg$/;
/**
 * Keys of the lists in the insights whose row labels are names of staff.
 */
const LISTS_OF_STAFF = ['by_technician', 'busiest_staff'];

/**
 * Passes on nearly the whole of dashboard.insights rather than picking fields, so a finding added
 * there reaches the model too unless its key matches SCREEN_KEY. Amounts are not rewritten here,
 * which is why a note tells the model how to read plain numbers.
 */
export const businessInsights: AiTool = {
  name: 'business_insights',
  description:
    'The findings the dashboard works out: how this month is tracking and where it is heading at the current pace, the busiest weekdays and hours, stock running out or not moving, products rising or falling, customers who have stopped coming, and plain-language findings with what they suggest. Use for "what should I do", "what is going well or badly", recommendations.',
  schema: inputSchema(DATE_RANGE),
  available: needs('dashboard.view'),
  async run(ctx, input) {
    const days = period(ctx, input, 30);
    // Customers are taken out of the rest because their top rows need handling as named people.
    const { customers, ...insights } = await ctx.call('dashboard.insights', days);
    // The spread comes first, so the reworked customers and the note win over anything of the same
    // name. A missing customers part stays as it is.
    const data = {
      ...insights,
      customers: customers && { ...customers, top: customers.top.map((row) => named('customer', row)) },
      note: `Money given as a plain number is in minor units of ${ctx.settings.currency}.`,
    };
    // The JSON round trip drops the screen keys at every depth, since a replacer that returns
    // undefined removes the property. The people must be read from the insights before that, not
    // from the cleaned data, because both key and label_msg are among what is removed. Rows with a
    // label_msg are skipped, as their label is a catalogue text and not a name.
    return {
      label: `Looked at what stands out ${during(days)}`,
      data: JSON.parse(JSON.stringify(data, (key, value) => (SCREEN_KEY.test(key) ? undefined : value))),
      people: (insights.section?.lists ?? [])
        .filter(({ key }) => LISTS_OF_STAFF.includes(key))
        .flatMap(({ rows }) => rows.filter((row) => !row.label_msg))
        .map(({ label }): Person => ({ name: label, kind: 'staff' })),
    };
  },
};

/**
 * Joins two lists with different conditions: low stock needs the inventory module and right, and
 * expiring batches are added only where the pharmacy module is on.
 */
export const stockAlerts: AiTool = {
  name: 'stock_alerts',
  description:
    'Products at or below their reorder level, and batches about to expire. Use for "what do I need to reorder", "what is running out".',
  schema: inputSchema(),
  available: needs('inventory.view', 'inventory'),
  async run(ctx) {
    const low = await ctx.call('inventory.lowStock', { limit: 40 });
    // A failure to read the batches gives an empty list, so the low stock is still answered. A
    // failure to read the low stock itself fails the tool.
    return {
      label: 'Looked at stock running low',
      data: {
        low_stock: low.map(({ name, sku, quantity, reorder_level }) => ({
          product: name,
          sku,
          on_hand: quantity,
          reorder_level,
        })),
        expiring_within_60_days: ctx.moduleOn('pharmacy') ? await expiring(ctx, 60).catch(() => []) : [],
      },
    };
  },
};

/**
 * Lists at most 30 batches that expire within the given days. Errors pass through, so each caller
 * decides whether it can do without the list.
 */
export async function expiring(ctx: ToolContext, withinDays: number) {
  const batches = await ctx.call('inventory.expiring', { withinDays, limit: 30 });
  return batches.map((row) => ({
    product: row.product_name,
    batch: row.batch_no,
    expires: row.expiry_date,
    quantity: row.quantity,
  }));
}

/**
 * What the model is told about the range. The limits and the default of 30 are stated again in
 * suggestReorders, which applies them, so change both together.
 */
export const COVER_DAYS = field.whole(1, 120, 'Days of stock to cover. 30 if not given.');

/** The rate of sale is learnt from the last 60 days. */
export const readReorders = (call: CallChannel, coverDays: number) =>
  call('purchasing.reorderSuggestions', { days: 60, coverDays });

/**
 * Gives back the days along with the rows, because the number used may differ from the one asked
 * for and the answer must name the one used.
 */
export async function suggestReorders(ctx: ToolContext, input: ToolInput) {
  // The schema only describes the input to the model; this is where the range is applied to what
  // came in.
  const coverDays = bounded(input.cover_days, 1, 120, 30);
  return { coverDays, rows: await readReorders(ctx.call, coverDays) };
}

/**
 * Turns the suggestions of purchasing into rows that the model can both explain and order from.
 */
export const reorderSuggestions: AiTool = {
  name: 'reorder_suggestions',
  description:
    'How much of each product to order to cover the coming weeks, from how fast it has been selling. Use for "what should I buy", purchase planning.',
  schema: inputSchema({ cover_days: COVER_DAYS }),
  available: needs('purchase.view', 'purchasing'),
  async run(ctx, input) {
    // Goes through suggestReorders, so the days in the label and the data are the ones the rows
    // were worked out for.
    const { coverDays, rows } = await suggestReorders(ctx, input);
    // Whoever drafts an order from these gives quantities and costs in the product's own unit.
    const suggestions = rows.slice(0, 40).map((row) => ({
      ...pick(row, [
        'name',
        'sku',
        'supplier_name',
        'on_hand',
        'on_order',
        'reorder_level',
        'sold',
        'per_day',
      ]),
      ...pick(row, ['days_left', 'reason']),
      suggested: row.suggested_in_stock,
      ...(row.unit_factor === 1
        ? { unit_cost: row.unit_cost }
        : {
            bought_as: `${row.suggested} × ${row.unit} of ${row.unit_factor}`,
            cost_of_each: row.unit_cost,
          }),
    }));
    // The rows are cut to 40 before they are shaped, and the same number is given to compact, so
    // change the two together.
    return {
      label: `Worked out what to reorder for ${coverDays} days`,
      data: { cover_days: coverDays, suggestions: compact(ctx, suggestions, 40) },
    };
  },
};

/**
 * Reads the statement from the accounting books, not from the dashboard's figures, so its net
 * result need not match the profit in the overview.
 */
export const profitAndLoss: AiTool = {
  name: 'profit_and_loss',
  description:
    'The profit and loss statement from the books for a period: income and expense accounts and the net result.',
  schema: inputSchema(DATE_RANGE),
  available: needs('accounting.view', 'accounting'),
  async run(ctx, input) {
    const days = period(ctx, input, 30);
    const money = moneyOf(ctx);
    const statement = await ctx.call('accounting.profitLoss', days);
    // Replaces only the amount and keeps the other fields of each line, so an account's own
    // details reach the model as they came.
    const written = (lines: typeof statement.income) =>
      lines.map((line) => ({ ...line, amount: money(line.amount) }));
    return {
      label: `Looked at the profit and loss ${during(days)}`,
      data: {
        period: days,
        income: written(statement.income),
        expenses: written(statement.expenses),
        totalIncome: money(statement.totalIncome),
        totalExpenses: money(statement.totalExpenses),
        netProfit: money(statement.netProfit),
      },
    };
  },
};

/**
 * One tool over three lists, each with its own right. It is offered to anyone who has at least one
 * of the three, so each branch must check its own right again before it reads.
 */
export const searchRecords: AiTool = {
  name: 'search_records',
  description:
    'Finds words in the business’s own descriptions and notes: product descriptions, expense descriptions, or notes written on sales. Use for questions about what was written down, such as "which expenses were for generator fuel".',
  schema: inputSchema(
    {
      text: field.text('The words to look for.'),
      in: field.choice(['products', 'expenses', 'sale_notes']),
      ...DATE_RANGE,
    },
    'text',
    'in',
  ),
  available: ({ can }) => can('product.view') || can('expense.view') || can('sale.view'),
  async run(ctx, input) {
    const money = moneyOf(ctx);
    // Shared by all three searches, so each shows at most one page of 30 rows.
    const page = { search: text(input.text, 100), pageSize: 30 };
    // Gives the three searches one form of answer. The row type follows from the list passed in,
    // so each match function is checked against its own rows. With 120 hits, matches holds 30 rows
    // and found says 120, which lets the model say that there are more.
    const found = <Row>(
      place: string,
      { rows, total }: { rows: Row[]; total: number },
      match: (row: Row) => object,
    ) => ({
      label: `Searched ${place} for “${page.search}”`,
      data: { matches: rows.map(match), found: total },
    });

    if (input.in === 'expenses') {
      // Comes before the call: someone who may see only products is offered this tool too and
      // could ask for expenses.
      assertShown(ctx, 'expense.view', 'Expenses are');
      // Looks back 365 days when no dates are given; sale notes look back 90, and products have no
      // dates to limit.
      return found(
        'expenses',
        await ctx.call('expenses.list', { ...page, ...period(ctx, input, 365) }),
        (row) => ({
          date: row.expense_date,
          category: row.category_name,
          description: row.description,
          amount: money(row.amount),
        }),
      );
    }
    if (input.in === 'sale_notes') {
      assertShown(ctx, 'sale.view', 'Sales are');
      // Carries the customer's name as the list gives it, beside the note and the receipt number.
      return found('sales', await ctx.call('sales.list', { ...page, ...period(ctx, input, 90) }), (row) => ({
        receipt: row.receipt_no,
        date: row.sale_date,
        total: money(row.total),
        note: row.note,
        customer: row.customer_name,
      }));
    }
    // Reached for products and for any value of "in" that is not one of the two above, so an odd
    // choice ends in a product search behind the product right.
    assertShown(ctx, 'product.view', 'Products are');
    // The description is cut to 300 characters, so a page of long texts stays small, and is null
    // when there is none.
    return found('products', await ctx.call('products.list', page), (row) => ({
      product: row.name,
      sku: row.sku,
      category: row.category_name,
      price: money(row.selling_price),
      on_hand: wholeStock(row),
      description: row.description?.slice(0, 300) ?? null,
    }));
  },
};
