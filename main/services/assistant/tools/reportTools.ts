/*
 * Runs the business's reports and shapes each result for two readers: written amounts and a
 * limited number of rows for the model, plain numbers and charts for the screen. `reportTool`
 * makes a tool tied to one report, while `runReportTool` lets the model choose the report and its
 * filters. Both go through `readReport`, which calls `runReport`, passes the result to
 * `formatReport` and adds which days and branch the figures cover. Filters that a report does not
 * know are refused or spelled out in the answer, so wide figures are not taken for narrow ones.
 */
import type { ReportColumn } from '../../../../shared/reports/columns.ts';
import type { ReportParams, ReportResult, ReportRow } from '../../../../shared/reports/report.ts';
import type { Days } from '../../reports/records.ts';
import type { PeopleKeys } from '../masker.ts';
import { isHiddenKey } from '../personalData.ts';
import type { AnswerChart, ChartColumn } from '../records.ts';
import { bounded, period, text } from './input.ts';
import { findBranch, findCustomer, findSupplier } from './lookups.ts';
import { during, moneyOf, onClock, seriesChart } from './shaping.ts';
import {
  type AiTool,
  DATE_RANGE,
  field,
  type InputFields,
  inputSchema,
  needs,
  type ToolContext,
  type ToolInput,
  ToolRefused,
  type ToolResult,
} from './tool.ts';

/**
 * The default for both kinds of tool. It limits what the model reads, not what the charts are
 * drawn from.
 */
const ROWS_SHOWN = 30;
/** More than is shown, so that the count and the charts see further. */
const ROWS_READ = 200;

/** Reports whose "name" column holds people. */
const REPORT_PEOPLE = new Map<string, PeopleKeys>([
  ['fashion_productivity', { name: 'staff' }],
  ['fashion_estimate_actual', { name: 'customer' }],
]);

/**
 * `ctx.reports` holds just what the asker may run, so being listed is the permission. An unknown
 * key fails in the same way as a forbidden one.
 */
export function reportAllowed(ctx: ToolContext, key: string): boolean {
  return ctx.reports.some((report) => report.key === key);
}

/**
 * A key that is not among the asker's reports has no filters, and so counts as a report without
 * days, branch, customer or supplier.
 */
const filtersOf = (ctx: ToolContext, key: string) =>
  ctx.reports.find((report) => report.key === key)?.filters ?? [];

/** Runs a report for the asker's branch, where they are pinned to one. */
export function runReport(ctx: ToolContext, key: string, params: ReportParams): Promise<ReportResult> {
  // The pinned branch wins over the one asked for: someone pinned to 2 who asks for 5 gets 2.
  // `branchId` must stay after the spread below, or the requested one would come back.
  const branchId = ctx.pinnedBranch ?? params.branchId;
  return ctx.call('reports.run', { key, params: { ...params, branchId } });
}

/**
 * One filtered list of columns feeds the headings, rows, totals, charts and people keys, so a
 * column dropped here is gone from all of them.
 */
function formatReport(ctx: ToolContext, result: ReportResult, limit: number) {
  const money = moneyOf(ctx);
  // For a sensitive column, any one of its permissions is enough; an empty list of permissions
  // would hide it from everyone.
  const columns = result.columns.filter(
    ({ key, internal, optional, sensitive }) =>
      !internal &&
      !optional &&
      !isHiddenKey(key) &&
      (!sensitive || sensitive.some((permission) => ctx.can(permission))),
  );
  // Moments are put on the business's clock before the rows part ways, so the model and the charts
  // show the same time. A missing cell becomes null, which keeps each row complete.
  const rows = result.rows.map(
    (row): ReportRow => Object.fromEntries(columns.map(({ key }) => [key, onClock(ctx, row[key] ?? null)])),
  );
  // Makes a new record, because the charts need the amounts of `rows` as numbers. Null and text in
  // a money column pass unchanged.
  const written = (row: ReportRow) =>
    Object.fromEntries(
      columns.map(({ key, type }) => {
        const value = row[key];
        return [key, type === 'money' && typeof value === 'number' ? money(value) : value];
      }),
    );
  // Counted before the cut: with a limit of 1 and two rows read, the model gets one row and the
  // note "Only the first 1 of 2 rows are shown."
  const count = rows.length;
  return {
    data: {
      columns: columns.map(({ key, label, type }) => ({ key, label, type })),
      rows: rows.slice(0, limit).map(written),
      totals: result.totals && written(result.totals),
      totals_note: result.meta.totals_of_shown ? 'The totals cover only the rows read.' : undefined,
      row_count: count,
      note: count > limit ? `Only the first ${limit} of ${count} rows are shown.` : undefined,
    },
    charts: reportCharts(result.title, columns, rows.slice(0, 60)),
    // "Employee" may also be what an employee pays in.
    figures: Object.fromEntries(columns.flatMap(({ key, type }) => (type === 'text' ? [] : [[key, null]]))),
  };
}

/**
 * Gives at most two charts, one of a single money column and one table. Each has its own limit on
 * rows: 20 rows without a date make only a table, 40 rows with dates only a line, and 40 without
 * dates neither.
 */
function reportCharts(title: string, columns: ReportColumn[], rows: ReportRow[]): AnswerChart[] {
  if (rows.length === 0) return [];
  const [date, amount, words] = ['date', 'money', 'text'].map((type) =>
    columns.find((column) => column.type === type),
  );
  // The report's own bars show what it is about: of a debt its amount, not how much of it is new.
  const money = columns.find(({ type, visual }) => type === 'money' && visual) ?? amount;
  const charts: AnswerChart[] = [];
  // Dates need at least two rows to make a line. Otherwise the first text column labels the bars,
  // up to 15 of them; beyond that there is no such chart.
  const along = date && rows.length > 1 ? date : rows.length <= 15 ? words : undefined;
  if (money && along) {
    const points = rows.map((row) => ({
      label: String(row[along.key] ?? ''),
      value: Number(row[money.key]) || 0,
    }));
    // Dates written year first sort as text in the order of time. Only the points are sorted, so
    // the table keeps the report's own order.
    if (along === date) points.sort((a, b) => a.label.localeCompare(b.label));
    const kind = along === date ? 'line' : 'bar';
    charts.push(seriesChart({ kind, title: `${title}: ${money.label}`, unit: 'money' }, money.label, points));
  }
  // Moments were already turned into text on the business's clock, so their columns are declared
  // as text for the table.
  if (rows.length <= 25) {
    charts.push({
      kind: 'table',
      title,
      unit: 'number',
      labels: [],
      series: [],
      columns: columns.map(
        ({ key, label, type }): ChartColumn => ({ key, label, type: type === 'datetime' ? 'text' : type }),
      ),
      rows,
    });
  }
  return charts;
}

/** Without days, the report is as at today. */
async function readReport(
  ctx: ToolContext,
  key: string,
  days: Days | undefined,
  rows: number,
  { branch, ...params }: ReportParams & { branch?: { id: number; name: string } } = {},
): Promise<Omit<ToolResult, 'label'> & { title: string }> {
  // `params` is spread last, so what a tool's own `params` returns takes precedence over the days,
  // the row limit and the branch set here.
  const result = await runReport(ctx, key, {
    ...(days ?? { to: ctx.today }),
    limit: ROWS_READ,
    branchId: branch?.id,
    ...params,
  });
  const { data, charts, figures } = formatReport(ctx, result, rows);
  // The branch is told only when the person is pinned or named one. Asked for "Airport", a report
  // without a branch filter must say that it covers all branches, since the figures were not
  // narrowed.
  const byBranch = filtersOf(ctx, key).includes('branch');
  return {
    title: result.title,
    charts,
    peopleKeys: { ...figures, ...REPORT_PEOPLE.get(key) },
    data: {
      report: result.title,
      ...(days ? { period: days } : { as_at: ctx.today }),
      ...((ctx.pinnedBranch || branch) && {
        branch: !byBranch
          ? 'all branches: this report is not kept by branch'
          : ctx.pinnedBranch
            ? 'this person’s own branch only'
            : branch?.name,
      }),
      ...data,
    },
  };
}

type ReportToolOptions = Pick<AiTool, 'name' | 'description'> & {
  report: string;
  /** Completes the step's label: "Looked at …". */
  subject: string;
  /** 0 for a report without a period. */
  defaultDays?: number;
  /** How many rows the model reads; 30 unless said otherwise. */
  rows?: number;
  /** Further input, all of it required, and the report's parameters that follow from it. */
  fields?: InputFields;
  /**
   * Awaited before the report runs, so a refusal thrown here ends the step without reading any
   * figures.
   */
  params?(ctx: ToolContext, input: ToolInput): Promise<ReportParams>;
};

/**
 * With `defaultDays` at 0 the tool has no date fields and its report is read as at today. Dates
 * stay optional because `period` has a default to fall back on, while each key of `fields` is
 * required.
 */
export function reportTool(options: ReportToolOptions): AiTool {
  const { name, description, report, subject, defaultDays = 30, rows = ROWS_SHOWN, fields = {} } = options;
  return {
    name,
    description,
    schema: inputSchema({ ...(defaultDays > 0 && DATE_RANGE), ...fields }, ...Object.keys(fields)),
    branchAware: true,
    available: (ctx) => reportAllowed(ctx, report),
    async run(ctx, input) {
      // Whether there is a period is settled by the tool's options here; `run_report` asks the
      // report's own filters instead.
      const days = defaultDays > 0 ? period(ctx, input, defaultDays) : undefined;
      const result = await readReport(ctx, report, days, rows, await options.params?.(ctx, input));
      return { ...result, label: `Looked at ${subject}${days ? ` ${during(days)}` : ''}` };
    },
  };
}

const RUNS_A_REPORT = 'Runs one of the business’s reports for a period and returns its rows and totals.';
/**
 * The `report` field is passed in so that the general schema, with free text, and the one made for
 * a person, with a list of keys, share all other fields.
 */
const reportInput = (report: object) =>
  inputSchema(
    {
      report,
      ...DATE_RANGE,
      branch: field.text('Only this branch, by name, where the business has several.'),
      customer: field.text('Only this customer, by name or stand-in, such as for an account statement.'),
      supplier: field.text('Only this supplier, by name or stand-in.'),
      limit: field.whole(1, 100, 'Most rows to return, 30 if not given.'),
    },
    'report',
  );

/** Figures of everybody must not pass for those of one person. */
async function idFor(
  ctx: ToolContext,
  key: string,
  filter: 'customer' | 'supplier',
  input: ToolInput,
  find: (ctx: ToolContext, given: unknown) => Promise<{ id: number }>,
): Promise<number | undefined> {
  // A blank filter means the whole report.
  if (!text(input[filter])) return undefined;
  // Refused before the name is looked up: "Ana" on a stock report ends here, whether or not such a
  // customer exists.
  if (!filtersOf(ctx, key).includes(filter))
    throw new ToolRefused('not_available', `This report can’t be limited to one ${filter}.`);
  return (await find(ctx, input[filter])).id;
}

export const runReportTool: AiTool = {
  name: 'run_report',
  description: RUNS_A_REPORT,
  schema: reportInput(field.text()),
  branchAware: true,
  available: needs('reports.view'),
  // The keys and titles come from the asker's own reports, so the model is not offered one that
  // `run` would refuse.
  describe: ({ reports }) => ({
    description: `${RUNS_A_REPORT} Choose the report by its key; the ones this person may run are listed on that field.`,
    schema: reportInput(
      field.choice(
        reports.map(({ key }) => key),
        `The report to run. ${reports.map(({ key, title }) => `${key}: ${title}`).join('; ')}.`,
      ),
    ),
  }),
  async run(ctx, input) {
    const key = text(input.report);
    // A list of choices in the schema does not stop the model from writing another key, so it is
    // checked before anything is looked up or read.
    if (!reportAllowed(ctx, key)) {
      throw new ToolRefused('not_allowed', `The report "${key}" is not one this person may run.`);
    }
    // What customers owe, or what is in stock, is only known as it stands now, whatever days were asked for.
    const days = filtersOf(ctx, key).includes('date') ? period(ctx, input, 30) : undefined;
    // Looked up before the report runs, so an unknown branch ends in a refusal and not in figures
    // for all branches.
    const branch = text(input.branch) ? await findBranch(ctx, input.branch) : undefined;
    // The customer and supplier are settled while these arguments are built, so either refusal
    // comes before the report is run.
    const result = await readReport(ctx, key, days, bounded(input.limit, 1, 100, ROWS_SHOWN), {
      branch,
      customerId: await idFor(ctx, key, 'customer', input, findCustomer),
      supplierId: await idFor(ctx, key, 'supplier', input, findSupplier),
    });
    return { ...result, label: `Ran ${result.title}${days ? ` ${during(days)}` : ''}` };
  },
};
