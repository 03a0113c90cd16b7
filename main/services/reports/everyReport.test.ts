/*
 * Runs the whole report catalogue against one shop filled with sample rows, so a new report is
 * tested as soon as it is defined. The cases check that columns are filled, that filters, limits
 * and drill-downs take effect, and that people see no more than their permissions allow. The shop
 * is opened once and shared, and the cases only read from it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';

import { MODULE_KEYS } from '../../../shared/business/modules.ts';
import { BUILT_IN_ROLES } from '../../../shared/permissions/roles.ts';
import { COMPARES_PEOPLE, OWN_IN_QUERY } from '../../../shared/reports/access.ts';
import { findReport, REPORT_DEFINITIONS } from '../../../shared/reports/catalogue/index.ts';
import { drillFor } from '../../../shared/reports/drill.ts';
import { FILTER_PARAMS, type ReportParams, type ValueFilter } from '../../../shared/reports/report.ts';
import { reportParams } from '../../ipc/schemas/reports.ts';
import { addReportRows } from '../../testing/reportRows.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { REPORT_QUERIES } from './queries/index.ts';
import { runReport } from './runReport.ts';

let shop: Shop;
let customerId: number;
/**
 * The end lies far ahead so that the sample rows fall inside whatever day the tests run on.
 */
const period = { from: '2024-12-01', to: '2999-12-31' };

beforeAll(async () => {
  shop = openShop({ modules: MODULE_KEYS });
  customerId = await addReportRows(shop);
});
afterAll(() => shop.close());

/**
 * Parameters pass through the IPC schema, so one that the schema drops is missing here as well.
 * What a case passes wins over the defaults, and a contact statement gets a customer unless the
 * case says otherwise.
 */
const run = (key: string, params: ReportParams = {}, ctx = shop.ctx()) =>
  runReport(
    ctx,
    key,
    reportParams().parse({ ...period, ...(key === 'contact_statement' && { customerId }), ...params }),
  );

it('has a query for every report and a report for every query', () => {
  expect(REPORT_DEFINITIONS.map(({ key }) => key).sort()).toEqual([...REPORT_QUERIES.keys()].sort());
});

it.each(REPORT_DEFINITIONS)('$key fills its columns, and obeys its filters and its limit', (definition) => {
  const { key, filters } = definition;
  const { rows, columns } = run(key);
  expect(rows.length).toBeGreaterThan(0);
  // A column counts as unfilled when a row lacks its key; null is accepted.
  expect(columns.filter((column) => rows.some((row) => row[column.key] === undefined))).toEqual([]);

  for (const filter of filters.filter((name): name is ValueFilter => Object.hasOwn(FILTER_PARAMS, name))) {
    // These two filters take text, the others a number. Neither value is meant to match a sample
    // row.
    const nothing = filter === 'account' || filter === 'movement' ? 'none' : 999_999;
    // The default customer is taken out first, so a filter on another party stands alone. If the
    // customer is the filter, the last key puts the unknown one in.
    const narrowed = run(key, {
      ...(key === 'contact_statement' && { customerId: undefined }),
      [FILTER_PARAMS[filter]]: nothing,
    });
    // The rows must differ but need not be gone, since some reports list their lines even without
    // figures.
    expect(narrowed.rows, filter).not.toEqual(rows);
  }
  if (filters.includes('limit')) {
    // A cut list still totals the whole: of two rows with 100 and 50, one is shown and the total
    // stays 150. Reports that total what they show say so in `meta` and are left out.
    const cut = run(key, { limit: 1 });
    expect(cut).toMatchObject({ rows: { length: 1 }, meta: { truncated: true } });
    if (cut.totals && !cut.meta.totals_of_shown) expect(cut.totals).toEqual(run(key).totals);
  }
  if (filters.includes('date'))
    expect(run(key, { from: '2001-01-01', to: '2001-01-02' }).rows).not.toEqual(rows);
});

it.each(REPORT_DEFINITIONS.filter(({ drills }) => drills))('$key drills down to rows', (definition) => {
  const { rows } = run(definition.key);
  for (const { column } of definition.drills!) {
    // Rows that lead nowhere for this column drop out here. One target with rows is enough for the
    // column to pass.
    const targets = rows.flatMap(
      (row) => drillFor(definition, column, row, (key) => Boolean(findReport(key))) ?? [],
    );
    expect(
      targets.some(({ report, params }) => run(report, params).rows.length > 0),
      column,
    ).toBe(true);
    // Each parameter in turn is swapped for a value that finds nothing, and the target has to come
    // back empty.
    for (const { report, params } of targets) {
      // A parameter that the schema drops, or that the target ignores, would show everything.
      const nothing = Object.entries(params).map(([name, value]) => [
        name,
        typeof value === 'number' ? 999_999 : ['from', 'to'].includes(name) ? '2001-01-01' : 'none',
      ]);
      expect(run(report, Object.fromEntries(nothing)).rows, `${column} to ${report}`).toEqual([]);
    }
  }
});

it('shows people who see only their own records nothing of a colleague’s, whomever they ask for', () => {
  const cashier = shop.ctx('cashier');
  // The role's permissions are replaced by the bare right to view, so nothing else can open a
  // colleague's records.
  const ctx = { ...cashier, user: { ...cashier.user!, permissions: ['reports.view'] } };
  const userId = shop.ctx().user!.id;
  for (const { key, filters, group } of REPORT_DEFINITIONS) {
    // Reports that compare people are refused outright. Those that can be narrowed to a person
    // must say that they show own records, even though a colleague's id was asked for.
    if (COMPARES_PEOPLE.has(key)) {
      expect(() => run(key, {}, ctx)).toThrow(
        expect.objectContaining({ code: 'forbidden', details: { key } }),
      );
    } else if (filters.includes('user') || OWN_IN_QUERY.has(key)) {
      const { rows, meta } = run(key, { userId }, ctx);
      expect([key, meta.own_records]).toEqual([key, true]);
      // A statement lists its accounts also when nothing was posted to them.
      expect(group === 'Accounting' ? rows.filter((row) => row.amount || row.debit) : rows, key).toEqual([]);
    }
  }
  // Batches are nobody's, but an order names a client.
  const compared = run('fashion_estimate_actual', {}, ctx).rows;
  expect(compared.map((row) => row.kind)).not.toContain('Order');
});

it.each([
  ['auditor', ['shift_summary', 'cash_movement', 'attendance', 'repair_jobs', 'laundry_tickets']],
  ['accountant', ['shift_summary', 'cash_movement', 'repair_jobs', 'laundry_tickets']],
  ['hr_officer', ['attendance']],
])('shows the %s everybody’s records in %j', (role, keys) => {
  // The user stays the cashier and only the permissions change, so equal row counts come from the
  // role and not from who is asking.
  const ctx = shop.ctx('cashier');
  const user = { ...ctx.user!, permissions: [...BUILT_IN_ROLES.get(role)!.permissions] };
  for (const key of keys)
    expect([key, run(key, {}, { ...ctx, user }).rows.length]).toEqual([key, run(key).rows.length]);
});
