/*
 * Checks that the computers show the same once they have exchanged their news. The screens
 * function asks one computer for its reports, lists and detail pages, and tidy strips and sorts
 * each answer so that local numbering and row order don't count. After that compareScreens holds
 * every other computer against computer 0 and names the fields that differ.
 */
import { addDays } from '../../../shared/days.ts';
import { REPORT_DEFINITIONS } from '../../../shared/reports/catalogue/index.ts';
import type { Channel } from '../../ipc/contract.ts';
import { CODES } from '../branches.ts';
import type { BranchWeeks } from '../branchWeeks.ts';

/**
 * What each computer numbers for itself, and what it alone knows: the log of its people's actions, and the single
 * movements of its drawers.
 */
const LOCAL =
  /(^|_)ids?$|^(server_version|sync_status|number|key|reference_uuid|recent_sales|device_name|opened_here|practised|discarded|belowShelf|giftCards|[a-z]+_by|movements)$/;
/**
 * LOCAL can only drop single fields, so these reports are skipped as a whole.
 */
const ONLY_HERE: ReadonlySet<string> = new Set(['cash_movement', 'attendance_activity']);

/** Rows in one order, without the ids of one computer. */
function tidy(value: unknown): unknown {
  if (Array.isArray(value)) {
    // Rows are tidied before they are sorted, because their JSON is the sort key and an id left
    // inside would give each computer its own order. Lists of plain values keep their order, so a
    // different order there does count.
    const rows = value.map(tidy);
    return rows.some((row) => row && typeof row === 'object')
      ? rows
          .map((row) => [JSON.stringify(row), row] as const)
          .sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0))
          .map(([, row]) => row)
      : rows;
  }
  if (!value || typeof value !== 'object') return value;
  // The keys are sorted too, so that equal rows give equal JSON. A key such as sale_id or
  // created_by is dropped, while uuid stays: the pattern wants the start or an underscore before
  // "id".
  return Object.fromEntries(
    Object.entries(value)
      .filter(([key]) => !LOCAL.test(key))
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([key, one]) => [key, tidy(one)]),
  );
}

/**
 * Walks two tidied answers side by side and gives the paths where they part, or null. Keys of both
 * sides are visited, so a field that one side lacks is found as well. Lists are compared by
 * position, which is why they must have been sorted before. With six differences at one level,
 * four are written out and "(+2)" follows.
 */
function firstDifference(a: unknown, b: unknown, path: string): string | null {
  if (a && b && typeof a === 'object' && typeof b === 'object') {
    const found = [...new Set([...Object.keys(a), ...Object.keys(b)])].flatMap(
      (key) => firstDifference((a as never)[key], (b as never)[key], `${path}.${key}`) ?? [],
    );
    return found.length > 0
      ? found.slice(0, 4).join('; ') + (found.length > 4 ? ` (+${found.length - 4})` : '')
      : null;
  }
  // A missing field counts as equal to null, and NaN as equal to itself. The texts are cut short
  // so that one big object doesn't fill the report.
  return Object.is(a, b) || (a ?? null) === (b ?? null)
    ? null
    : `${path} ${JSON.stringify(a)?.slice(0, 150)} ≠ ${JSON.stringify(b)?.slice(0, 150)}`;
}

/** What the pages of two computers show, without the numbers that each gives its own rows. */
export async function compareScreens(week: BranchWeeks): Promise<string[]> {
  // Before the exchange is complete, differences are to be expected, so there is nothing to
  // compare.
  if (!week.synced) return [];
  // There is one entry for each page: if several computers differ from computer 0 there, the last
  // one is reported.
  const found = new Map<string, string>();
  const all = await Promise.all(week.shops.map((_, on) => screens(week, on)));
  for (const on of week.shops.keys()) {
    if (on === 0) continue;
    for (const [name, answer] of all[on]!) {
      const difference = firstDifference(all[0]!.get(name), answer, '');
      if (difference) found.set(name, `0 and ${on}: ${difference}`);
    }
  }
  return [...found].map(([name, text]) => `${name}: ${text}`);
}

/**
 * Gathers the tidied answers of one computer under names that mean the same on the others.
 * Everything is asked as the owner at MAIN, so that differences can't come from who is asking or
 * where.
 */
export async function screens(week: BranchWeeks, on: number): Promise<Map<string, unknown>> {
  const answers = new Map<string, unknown>();
  const { db } = week.shops[on]!;
  const period = { from: week.from, to: week.day };
  const ask = async (name: string, channel: Channel, payload?: object) => {
    answers.set(name, tidy(await week.call(on, 'owner', 'MAIN', channel, payload as never)));
  };
  // Reports that this computer doesn't list for the owner aren't run.
  const offered = new Set((await week.call(on, 'owner', 'MAIN', 'reports.list')).map(({ key }) => key));
  for (const { key, filters } of REPORT_DEFINITIONS) {
    if (ONLY_HERE.has(key) || !offered.has(key)) continue;
    await ask(`report ${key}`, 'reports.run', { key, params: { ...period, limit: 10_000 } });
    if (filters.includes('branch'))
      for (const code of CODES)
        await ask(`report ${key} of ${code}`, 'reports.run', {
          key,
          params: { ...period, limit: 10_000, branchId: week.branchId(on, code) },
        });
  }
  await ask('dashboard', 'dashboard.summary', period);
  await ask('exceptions', 'dashboard.exceptions', period);
  await ask('trial balance', 'accounting.trialBalance', {});
  await ask('profit and loss', 'accounting.profitLoss', period);
  await ask('balance sheet', 'accounting.balanceSheet', { to: week.day });
  const page = { page: 1, pageSize: 500 };
  await ask('journal', 'accounting.journal', page);
  await ask('customers', 'customers.list', page);
  await ask('payments', 'payments.list', page);
  await ask('cards', 'giftcards.list', page);
  await ask('sales', 'sales.list', { ...page, ...period });
  await ask('sales summary', 'sales.summary', period);
  await ask('shifts', 'cash.shifts', page);
  await ask('promotions', 'promotions.list', {});
  await ask('products', 'products.list', page);
  await ask('levels', 'inventory.levels', page);
  await ask('movements', 'inventory.movements', page);
  await ask('expenses', 'expenses.list', { ...page, ...period });
  await ask('preorders', 'rtw.preorders', { status: 'all' });
  await ask('commission', 'staff.commission', period);
  // The id serves to ask this computer, the uuid to name the answer; naming by id would set
  // unrelated rows side by side.
  const rows = (table: string) =>
    db.prepare<{ id: number; uuid: string }>(`SELECT id, uuid FROM ${table} ORDER BY uuid`).all();
  for (const { id, uuid } of rows('cash_shifts')) await ask(`shift ${uuid}`, 'cash.shiftReport', { id });
  for (const { id, uuid } of rows('customers')) {
    await ask(`customer ${uuid}`, 'customers.get', { id });
    await ask(`history ${uuid}`, 'customers.history', { id, ...page });
    await ask(`points ${uuid}`, 'customers.loyalty', { id });
    await ask(`receivable ${uuid}`, 'receivables.customer', { id });
  }
  for (const { id, uuid } of rows('gift_cards')) await ask(`card ${uuid}`, 'giftcards.history', { id });
  for (const { id, uuid } of rows('sales')) await ask(`sale ${uuid}`, 'sales.get', { id });
  // Days are compared as text, so they must be written in a form that sorts by date. Both the
  // first and the last day are included.
  for (let day = week.from; day <= week.day; day = addDays(day, 1))
    answers.set(`end of ${day}`, tidy(week.endOfDay(on, day)));
  return answers;
}
