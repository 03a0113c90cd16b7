/** The work of the trades: tables, dispensing, laundry, repairs, the warehouse, the workshop, projects, deliveries. */

import { tidyQuantity } from '../../../../shared/quantity.ts';
import { pick } from '../../../pick.ts';
import { expiring } from './businessFigures.ts';
import { bounded, choice, period } from './input.ts';
import { reportTool } from './reportTools.ts';
import { compact, during, rowsOf } from './shaping.ts';
import { type AiTool, DATE_RANGE, field, inputSchema, needs } from './tool.ts';

/**
 * Gives the assistant read-only views of the trade modules. The tools written out here share one
 * path: run calls a service channel through ctx.call, or the expiring helper, reduces the rows to
 * what an answer needs, and returns a label saying what was looked at together with the data. Two
 * others are built by reportTool from a report name and a default number of days. Each tool
 * carries its own availability test, so the permission and module it depends on sit beside its
 * query. TRADE_TOOLS gathers them for the rest of the program.
 */
const tablesAndOrders: AiTool = {
  name: 'tables_and_orders',
  description:
    'The restaurant floor right now: which tables are taken, since when, by how many guests and for how much.',
  schema: inputSchema(),
  available: needs('restaurant.use', 'restaurant'),
  async run(ctx) {
    // Neither read needs the other's result, so they run side by side. If one of them fails, the
    // whole tool fails and no half answer is given.
    const [floor, open] = await Promise.all([
      ctx.call('restaurant.floor'),
      ctx.call('restaurant.orders', { open: true, pageSize: 40 }),
    ]);
    // A new column on the order reaches the assistant only once it is named in this list.
    const orders = open.rows.map((row) =>
      pick(row, [
        'order_no',
        'order_type',
        'table_name',
        'waiter_name',
        'status',
        'guest_count',
        'subtotal',
        'opened_at',
      ]),
    );
    // The open_orders figure passes on the total the channel reports instead of counting the rows,
    // because the page asked for holds 40 orders.
    return {
      label: 'Looked at the tables and their orders',
      data: {
        tables_by_status: countByStatus(floor.tables),
        open_orders: open.total,
        orders: compact(ctx, orders, 40),
      },
    };
  },
};

const kitchenPerformance = reportTool({
  name: 'kitchen_performance',
  description: 'How long each kitchen and bar station took over its tickets in a period.',
  report: 'kitchen_performance',
  subject: 'the kitchen',
  defaultDays: 7,
});

/**
 * Serves both as the page size asked of the register and as the threshold for the note about
 * missing lines. The two uses must stay equal: with a smaller page than threshold, the note would
 * never appear.
 */
const REGISTER_LINES = 500;

const dispensingSummary: AiTool = {
  name: 'dispensing_summary',
  description:
    'What the pharmacy dispensed in a period, added up by medicine. It says nothing about patients.',
  schema: inputSchema(DATE_RANGE),
  // Two conditions must both hold: the stock permission within the pharmacy module, and the right
  // to see customers.
  available: (ctx) => needs('inventory.view', 'pharmacy')(ctx) && ctx.can('customer.view'),
  async run(ctx, input) {
    const days = period(ctx, input, 30);
    const lines = rowsOf(await ctx.call('pharmacy.register', { ...days, pageSize: REGISTER_LINES }));
    // Lines are merged by the exact product name. Three lines of 10, 2.5 and 10 under one name
    // become times 3 and quantity 22.5, and a single restricted line marks the whole medicine as
    // restricted. The order is by number of dispensings, not by quantity; equal counts stay in the
    // order in which the names first appeared.
    const medicines = [...Map.groupBy(lines, (line) => line.product_name)]
      .map(([product, given]) => ({
        product,
        times: given.length,
        quantity: tidyQuantity(given.reduce((sum, line) => sum + Number(line.quantity), 0)),
        restricted: given.some((line) => line.is_restricted),
      }))
      .sort((a, b) => b.times - a.times);
    // A full page cannot be told from one that was cut off, so 500 lines bring the note and 499 do
    // not.
    return {
      label: `Looked at dispensing ${during(days)}`,
      data: {
        period: days,
        medicines: compact(ctx, medicines),
        note:
          lines.length < REGISTER_LINES ? undefined : `Only the latest ${REGISTER_LINES} lines are counted.`,
      },
    };
  },
};

const expiringBatches: AiTool = {
  name: 'expiring_batches',
  description: 'Batches in stock that have expired or soon will, the earliest first.',
  schema: inputSchema({ within_days: field.whole(1, 365, 'How many days to look ahead. 90 if not given.') }),
  available: needs('inventory.view', 'inventory'),
  async run(ctx, input) {
    // The limits and the fallback of 90 repeat what the schema tells the model, so change them
    // together. The label and the data both use this settled number, not the raw input.
    const days = bounded(input.within_days, 1, 365, 90);
    return {
      label: `Looked at batches expiring within ${days} days`,
      data: { within_days: days, batches: await expiring(ctx, days) },
    };
  },
};

const laundryTickets: AiTool = {
  name: 'laundry_tickets',
  description:
    'Laundry tickets that are not collected yet: stage, when each is due, and what is left to pay.',
  schema: inputSchema({ overdue: { type: 'boolean', description: 'Only those past their time.' } }),
  available: needs('laundry.use', 'laundry'),
  async run(ctx, input) {
    // Only a literal true narrows the list. A missing value, or the text "true", asks for all the
    // active tickets.
    const { rows, total } = await ctx.call('laundry.tickets', {
      active: true,
      overdue: input.overdue === true,
      pageSize: 40,
    });
    const tickets = rows.map((row) =>
      pick(row, [
        'ticket_no',
        'customer_name',
        'status',
        'received_at',
        'expected_at',
        'piece_count',
        'total',
        'balance_due',
      ]),
    );
    return { label: 'Looked at laundry tickets', data: { found: total, tickets: compact(ctx, tickets, 40) } };
  },
};

const repairJobs: AiTool = {
  name: 'repair_jobs',
  description:
    'Repair jobs that are still open: device, fault, technician, stage, promised day and what is left to pay.',
  schema: inputSchema(),
  available: needs('repair.use', 'repair'),
  async run(ctx) {
    const { rows, total } = await ctx.call('repair.jobs', { active: true, pageSize: 40 });
    const jobs = rows.map((row) =>
      pick(row, [
        'job_no',
        'customer_name',
        'device_type',
        'model',
        'complaint',
        'technician_name',
        'status',
        'promised_at',
        'total',
        'balance_due',
      ]),
    );
    return { label: 'Looked at repair jobs', data: { found: total, jobs: compact(ctx, jobs, 40) } };
  },
};

const warehouseBins: AiTool = {
  name: 'warehouse_bins',
  description: 'What lies in the bins of the warehouse.',
  schema: inputSchema(),
  available: needs('warehouse.use', 'warehouse'),
  async run(ctx) {
    const stock = rowsOf(await ctx.call('warehouse.binStock', {}));
    return { label: 'Looked at the bins', data: { stock: compact(ctx, stock, 60) } };
  },
};

/**
 * A status not listed here counts as open, and so does a missing one. A new final status must be
 * added, or its pick lists will show up among the longest waiting.
 */
const FINISHED_PICKS: readonly unknown[] = ['done', 'completed', 'cancelled', 'dispatched'];

const pickPerformance: AiTool = {
  name: 'pick_performance',
  description: 'Pick lists by status, and the open ones that have waited longest.',
  schema: inputSchema(),
  available: needs('warehouse.use', 'warehouse'),
  async run(ctx) {
    // Both figures in the answer come from this one page of up to 200 pick lists, so the counts by
    // status describe what was fetched.
    const picks = rowsOf(await ctx.call('warehouse.picks', { pageSize: 200 }));
    // The filter makes a new array, so the sort leaves picks itself in its order. The times are
    // compared as text, which puts the earliest first as long as they share one year-first format;
    // a missing time becomes a word and sorts behind the digits.
    const oldest = picks
      .filter(({ status }) => !FINISHED_PICKS.includes(status))
      .sort((a, b) => String(a.created_at).localeCompare(String(b.created_at)))
      .slice(0, 10);
    return {
      label: 'Looked at pick lists',
      data: { by_status: countByStatus(picks), oldest_open: compact(ctx, oldest) },
    };
  },
};

/**
 * Feeds both the schema shown to the model and the check on what it sends back, so the two cannot
 * drift apart.
 */
const RISKS = ['late', 'at_risk'] as const;

const fashionOrders: AiTool = {
  name: 'fashion_orders',
  description:
    'Open bespoke and alteration orders: client, stage, due date, whether each is late, and what is left to pay.',
  schema: inputSchema({ risk: field.choice(RISKS, 'Only orders that are late, or at risk of it.') }),
  available: needs('atelier.use', 'atelier'),
  async run(ctx, input) {
    const rows = await ctx.call('atelier.orders', {
      status: 'open',
      risk: choice(input.risk, RISKS),
      limit: 200,
    });
    const orders = rows.map((row) =>
      pick(row, [
        'order_no',
        'customer_name',
        'order_type',
        'stage_label',
        'expected_at',
        'risk',
        'total',
        'balance_due',
      ]),
    );
    return { label: 'Looked at the orders in the workshop', data: { orders: compact(ctx, orders, 40) } };
  },
};

const workshopStages: AiTool = {
  name: 'workshop_stages',
  description:
    'How many garments and orders are at each stage of the workshop, and how many of them are late or at risk.',
  schema: inputSchema(),
  available: needs('atelier.use', 'atelier'),
  async run(ctx) {
    // The board holds the orders of a stage as a list, of which only the length is passed on. The
    // other counts go through as the board gives them.
    const stages = (await ctx.call('atelier.board')).map(({ label, garments, orders, late, at_risk }) => ({
      stage: label,
      garments,
      orders: orders.length,
      late,
      at_risk,
    }));
    return { label: 'Looked at the workshop’s stages', data: { stages } };
  },
};

const PROJECT_STATUSES = ['planning', 'active', 'on_hold', 'completed', 'cancelled'] as const;

const projectsStatus: AiTool = {
  name: 'projects_status',
  description:
    'Projects with their status, budget, what has been spent and earned, hours logged and milestones due.',
  schema: inputSchema({ status: field.choice(PROJECT_STATUSES) }),
  available: needs('project.view', 'project_management'),
  async run(ctx, input) {
    // Without a status the query is not narrowed, and the answer says "any" so that the model
    // knows which projects it is looking at.
    const status = choice(input.status, PROJECT_STATUSES);
    const projects = compact(ctx, rowsOf(await ctx.call('projects.list', { status })), 40);
    return { label: 'Looked at projects', data: { status: status ?? 'any', projects } };
  },
};

const deliveries = reportTool({
  name: 'deliveries',
  description: 'Deliveries in a period: rider, status, value, and how long each took.',
  report: 'deliveries',
  subject: 'deliveries',
  defaultDays: 14,
});

/**
 * Counts rows per status, with a null or missing status under "unknown". Statuses free, taken,
 * taken and null give free 1, taken 2, unknown 1; an empty list gives an empty object.
 */
function countByStatus(rows: readonly { status?: unknown }[]): Record<string, number> {
  const groups = Map.groupBy(rows, ({ status }) => String(status ?? 'unknown'));
  return Object.fromEntries([...groups].map(([status, group]) => [status, group.length]));
}

/**
 * The tools above are not exported, so one that is left out of this list cannot be reached from
 * outside.
 */
export const TRADE_TOOLS: readonly AiTool[] = [
  tablesAndOrders,
  kitchenPerformance,
  dispensingSummary,
  expiringBatches,
  laundryTickets,
  repairJobs,
  warehouseBins,
  pickPerformance,
  fashionOrders,
  workshopStages,
  projectsStatus,
  deliveries,
];
