/*
 * Sends project requests through shop.call to a shop opened anew for each test, so that input
 * checks, rights and stored rows are tried together. Small helpers create projects and links,
 * while fullProject and requestsOn supply one project with children and a list of requests that
 * several tests replay on it. Where a test needs rows in a particular state, it writes to shop.db
 * directly. The last test opens two synced shops of its own.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { clerkWith } from '../../testing/hr.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop({ type: 'service', modules: ['project_management'] });
});
afterEach(() => shop.close());

const project = async (fields: Partial<ChannelInput<'projects.save'>> = {}) =>
  (await shop.call('projects.save', { name: 'Kitchen', ...fields })).id;
const link = (project_id: number, kind: string, record_id: number) =>
  shop.call('projects.link', { project_id, kind, record_id });
/**
 * Writes a row directly, so that a test can pick fields such as deleted_at. Links refer to a
 * record by its uuid, so each row gets one.
 */
const add = (table: string, row: Record<string, string | number | null>) =>
  addRow(shop.db, table, { uuid: crypto.randomUUID(), ...row });

/** A project with one of each child; answers their ids. */
async function fullProject() {
  // The amounts 77001 to 77003 are easy to find in an answer: a rights test searches the JSON for
  // a colon, 7700 and one more digit. The time log below names no rate, so it takes the project's
  // 77002.
  const id = await project({ budget: 77_001, default_hourly_rate: 77_002 });
  await shop.call('projects.saveMilestone', { project_id: id, name: 'Survey' });
  await shop.call('projects.saveTask', { project_id: id, title: 'Measure' });
  await shop.call('projects.logTime', { project_id: id, minutes: 30, task_title: 'Measure' });
  const expense = add('expenses', { amount: 77_003, description: 'Timber' });
  // The answer to the last change holds all the children, so their ids are read without another
  // request.
  const { milestones, tasks, time_logs, links } = await link(id, 'expense', expense);
  return {
    id,
    expense,
    milestone: milestones[0]!.id,
    task: tasks[0]!.id,
    log: time_logs[0]!.id,
    link: links[0]!.id,
  };
}

/** Every request that answers the whole project. */
function requestsOn({ id, ...child }: Awaited<ReturnType<typeof fullProject>>) {
  // The order matters where the requests succeed: the milestone and the task are changed before
  // they are deleted, and linking the expense again leaves the link that is then removed by its
  // id.
  return [
    ['projects.get', { id }],
    ['projects.save', { id, name: 'Renamed', budget: 1, default_hourly_rate: 1 }],
    ['projects.setStatus', { id, status: 'active' }],
    ['projects.saveMilestone', { project_id: id, name: 'Fit' }],
    ['projects.setMilestoneDone', { id: child.milestone, done: true }],
    ['projects.deleteMilestone', { id: child.milestone }],
    ['projects.saveTask', { project_id: id, title: 'Cut' }],
    ['projects.setTaskStatus', { id: child.task, status: 'done' }],
    ['projects.deleteTask', { id: child.task }],
    ['projects.logTime', { project_id: id, minutes: 1, hourly_rate: 1 }],
    ['projects.deleteTime', { id: child.log }],
    ['projects.link', { project_id: id, kind: 'expense', record_id: child.expense }],
    ['projects.unlink', { id: child.link }],
  ] as const;
}

test('projects are listed active first, then by due date, with their task counts', async () => {
  await project({ name: 'Done', status: 'completed' });
  await project({ name: 'Undated', status: 'active' });
  const project_id = await project({ name: 'Planned', due_on: '2030-01-01' });
  await project({ name: 'Soon', status: 'active', due_on: '2030-06-01' });
  for (const status of ['done', 'review'])
    await shop.call('projects.saveTask', { project_id, title: 'A', status });
  // "Planned" is due before "Soon", yet "Soon" leads because active sorts before planning.
  // "Undated" is active too, and a missing date sorts after a set one.
  const listed = await shop.call('projects.list');
  expect(listed.map(({ name }) => name)).toEqual(['Soon', 'Undated', 'Planned', 'Done']);
  expect(listed[2]).toMatchObject({ tasks_total: 2, tasks_done: 1 });
  // The completed project was created first, so it holds number 0001 although it is listed last.
  expect(listed[3]!.project_no).toMatch(/^PRJ-\d{4}-0001$/);
  // The search is trimmed and ignores case, so " soo" finds "Soon".
  expect(await shop.call('projects.list', { search: ' soo', status: 'active' })).toHaveLength(1);
});

test('an edit leaves the status alone, and only a completed project has a completion time', async () => {
  const id = await project();
  await shop.call('projects.setStatus', { id, status: 'completed' });
  // No status is sent, so the project stays completed, and the budget of -5 is raised to 0.
  const edited = await shop.call('projects.save', { id, name: 'Bath', budget: -5 });
  expect(edited).toMatchObject({ status: 'completed', completed_at: expect.any(String), budget: 0 });
  expect((await shop.call('projects.setStatus', { id, status: 'active' })).completed_at).toBeNull();
});

test('bad input is refused in the service’s words and changes nothing', async () => {
  const { id, task, milestone } = await fullProject();
  const other = await project();
  const before = await shop.call('projects.get', { id });
  // This expense has a row but is marked as deleted, so linking it must fail as if it were
  // missing.
  const gone = add('expenses', { deleted_at: '2025-01-01' });
  // Each case breaks one rule. The due date is one day before the start, 1441 minutes is one more
  // than a day has, and the "Taken" cases send a real child's id with another project's id.
  for (const [channel, input, key] of [
    ['projects.save', { id, name: ' ' }, 'name_required'],
    ['projects.save', { id, name: 'A', starts_on: '2030-02-01', due_on: '2030-01-31' }, 'due_before_start'],
    ['projects.save', { id, name: 'A', status: 'paused' }, 'bad_status'],
    ['projects.saveTask', { project_id: other, id: task, title: 'Taken' }, 'task_missing'],
    ['projects.saveMilestone', { project_id: other, id: milestone, name: 'Taken' }, 'milestone_missing'],
    ['projects.setTaskStatus', { id: task, status: 'later' }, 'bad_task_status'],
    ['projects.logTime', { project_id: id, minutes: -5 }, 'bad_minutes'],
    ['projects.logTime', { project_id: id, minutes: 0.4 }, 'bad_minutes'],
    ['projects.logTime', { project_id: id, minutes: 1441 }, 'bad_minutes'],
    ['projects.link', { project_id: id, kind: 'constructor', record_id: 1 }, 'bad_link'],
    ['projects.link', { project_id: id, kind: 'expense', record_id: gone }, 'link_missing'],
  ] as const) {
    await expect(shop.call(channel, input), key).rejects.toMatchObject({ key: `errors.projects.${key}` });
  }
  // The project is compared with all its children, so a refused request can't have left part of
  // its change behind.
  expect(await shop.call('projects.get', { id })).toEqual(before);
});

test('an archived project can’t be read or changed, not even through its children', async () => {
  const ids = await fullProject();
  await shop.call('projects.archive', { id: ids.id });
  // The ids were gathered before archiving and their rows still exist, so the expected error is
  // about the project, not about the child.
  for (const [channel, input] of requestsOn(ids)) {
    await expect(shop.call(channel, input), channel).rejects.toMatchObject({
      key: 'errors.projects.missing',
    });
  }
  expect(await shop.call('projects.list')).toEqual([]);
});

test('a finished task is corrected without being finished anew, and a milestone is removed', async () => {
  const { id: project_id, task, milestone } = await fullProject();
  const [done] = (await shop.call('projects.setTaskStatus', { id: task, status: 'done' })).tasks;
  // A fixed time replaces the real one, because two stamps taken moments apart could look the same
  // and hide a task that was finished anew.
  shop.db.prepare(`UPDATE project_tasks SET completed_at = '2026-01-02T03:04:05.000Z'`).run();
  const renamed = { id: task, project_id, title: 'Renamed', status: done!.status };
  const changed = await shop.call('projects.saveTask', renamed);
  expect(changed.tasks).toMatchObject([{ title: 'Renamed', completed_at: '2026-01-02T03:04:05.000Z' }]);
  expect((await shop.call('projects.deleteMilestone', { id: milestone })).milestones).toEqual([]);
});

test('a time log outlives its task and the rate of its day', async () => {
  const { id, task } = await fullProject();
  // The default rate drops to 5 after the time was logged. The log must keep its 77002, and also
  // the task's title once the task is gone.
  await shop.call('projects.save', { id, name: 'Kitchen', default_hourly_rate: 5 });
  const { time_logs } = await shop.call('projects.deleteTask', { id: task });
  expect(time_logs).toMatchObject([{ task_title: 'Measure', hourly_rate: 77_002 }]);
});

describe('rights', () => {
  // Two tests build on these rights and each adds a different one: the first clerk sees every
  // project but no budgets, the second may manage budgets but sees only their own projects.
  const WORK = ['project.view', 'project.log_time', 'project.manage'] as const;

  test('without the budget right no amount is answered, and none is changed', async () => {
    const ids = await fullProject();
    const clerk = await clerkWith(shop, ...WORK, 'project.view_all');
    for (const [channel, input] of [['projects.list', {}] as const, ...requestsOn(ids)]) {
      const answer = JSON.stringify(await shop.call(channel, input, clerk));
      expect(answer, channel).not.toMatch(/:7700\d/);
    }
    // Read again without the clerk, the budget is still 77001 although the clerk's save sent 1,
    // and the clerk's time log took the project's rate of 77002 instead of the 1 it sent.
    expect(await shop.call('projects.get', { id: ids.id })).toMatchObject({
      name: 'Renamed',
      budget: 77_001,
      time_logs: [{ minutes: 1, hourly_rate: 77_002 }],
    });
  });

  test('nobody opens a hidden project, not even through its children', async () => {
    const ids = await fullProject();
    const clerk = await clerkWith(shop, ...WORK, 'project.manage_budget');
    // The clerk is not the manager and has no task or time on the project, so even the rights to
    // manage it and its budget don't open it.
    for (const [channel, input] of [
      ...requestsOn(ids),
      ['projects.financials', { project_id: ids.id }] as const,
      ['projects.archive', { id: ids.id }] as const,
    ]) {
      await expect(shop.call(channel, input, clerk), channel).rejects.toMatchObject({
        key: 'errors.visibility.not_yours',
      });
    }
    expect(await shop.call('projects.list', {}, clerk)).toEqual([]);
  });

  test('a project is open to its manager and to whoever has a task or time on it', async () => {
    const clerk = await clerkWith(shop, 'project.view', 'project.log_time');
    const [managed, assigned, worked] = [
      await project({ manager_id: clerk.id }),
      await project(),
      await project(),
    ];
    // Nothing ties the clerk to this fourth project, so it must not be listed.
    await project();
    await shop.call('projects.saveTask', { project_id: assigned, title: 'Cut', assignee_id: clerk.id });
    await shop.call('projects.logTime', { project_id: worked, minutes: 5, user_id: clerk.id });
    const listed = (await shop.call('projects.list', {}, clerk)).map(({ id }) => id);
    // All three are in planning without a due date, so the newest id comes first.
    expect(listed).toEqual([worked, assigned, managed]);
    for (const project_id of listed) await shop.call('projects.logTime', { project_id, minutes: 5 }, clerk);
    // The clerk may log their own time on each of the three, but not the owner's, even on the
    // project they manage.
    const forOwner = { project_id: managed, minutes: 5, user_id: shop.ctx().user!.id };
    await expect(shop.call('projects.logTime', forOwner, clerk)).rejects.toMatchObject({
      key: 'errors.projects.not_your_hours',
    });
  });
});

test('the money position counts each sale once, without refunds, tax and the cost of goods', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const goods = await till.product();
  const hour = await till.product({ product_type: 'service', opening_stock: undefined });
  const taxed = { tax_rate: 25, tax_inclusive: true };
  const sell = (units: number, hours = 0) => {
    const lines = [till.line(goods, units, taxed), ...(hours ? [till.line(hour, hours, taxed)] : [])];
    return till.sell(lines, [till.pay('cash', (units + hours) * 1000)]);
  };
  // Four goods, then one with an hour of service, then one that is voided below.
  const [refunded, fromQuote, voided] = [await sell(4), await sell(1, 1), await sell(1)];
  // Two of the four units come back, and only this first one returns to stock. Two stay sold,
  // while three still count as cost.
  await till.refund(refunded, [1]);
  // It came back broken, so it has cost what it did.
  await till.refund(refunded, [1], { restock: false });
  await till.voidSale(voided.sale.id);

  const project_id = await project({ budget: 30_000 });
  // The refunded sale is linked twice on purpose and must count once.
  for (const { sale } of [refunded, refunded, voided]) await link(project_id, 'sale', sale.id);
  // The first invoice leads to a sale that is already linked, so it adds nothing. The second
  // brings in its own sale. The third has no sale and counts as quoted, and the draft counts
  // nowhere.
  for (const [status, sale_id] of [
    ['sent', refunded.sale.id],
    ['sent', fromQuote.sale.id],
    ['sent', null],
    ['draft', null],
  ] as const) {
    await link(project_id, 'invoice', add('invoices', { status, sale_id, total: 900 }));
  }
  for (const amount of [9880, 5]) await link(project_id, 'expense', add('expenses', { amount }));
  shop.db.exec(`UPDATE expenses SET deleted_at = '2025-01-01' WHERE amount = 5`);
  // Each log is rounded on its own: 7 minutes at 1000 an hour is 116.67, so 117, and each single
  // minute at 30 is 0.5, so 1. That makes 120, where rounding the sum of 118.17 would give 118.
  await shop.call('projects.logTime', { project_id, minutes: 7, hourly_rate: 1000, billable: false });
  for (const _ of [1, 2, 3]) await shop.call('projects.logTime', { project_id, minutes: 1, hourly_rate: 30 });

  // Revenue is 2000 left of the first sale and 2000 of the second, and a price with 25% tax
  // included holds 4000 × 25 / 125 = 800. Three units and one unit cost 600 each. Profit is 4000 -
  // 800 - 2400 - 10000 = -9200.
  expect(await shop.call('projects.financials', { project_id })).toEqual({
    project_id,
    revenue: 4000,
    tax: 800,
    goods_cost: 4 * 600,
    quoted: 900,
    expenses: 9880,
    labour_cost: 120,
    labour_minutes: 10,
    billable_minutes: 3,
    costs: 10_000,
    profit: -9200,
    budget: 30_000,
    budget_used_pct: 33.3,
  });
  // Profit is withheld together with the cost of goods, as that cost could be worked out from it.
  const planner = await clerkWith(shop, 'project.view', 'project.view_all', 'project.manage_budget');
  expect(await shop.call('projects.financials', { project_id }, planner)).toMatchObject({
    ...{ revenue: 4000, goods_cost: null, profit: null },
  });
});

test('another computer sees the same people on a project, and its last task go', async () => {
  const business = await openSyncedShops(2, { type: 'service', modules: ['project_management'] });
  const [first, second] = business.shops as [Shop, Shop];
  try {
    const person = tillOf(first).personId('cashier');
    const { id: project_id } = await first.call('projects.save', { name: 'Kitchen', manager_id: person });
    await first.call('projects.logTime', { project_id, minutes: 5, user_id: person });
    const { tasks } = await first.call('projects.saveTask', {
      project_id,
      title: 'Cut',
      assignee_id: person,
    });
    // The project's id is looked up on the second computer after syncing, not carried over from
    // the first.
    const arrived = async () => {
      await business.settle();
      return second.call('projects.get', { id: (await second.call('projects.list'))[0]!.id });
    };
    expect(await arrived()).toMatchObject({
      manager_name: 'Chi Cashier',
      tasks: [{ assignee_name: 'Chi Cashier' }],
      time_logs: [{ user_name: 'Chi Cashier' }],
    });
    // The deleted task leaves no row to send, so the second computer must learn of it through the
    // project.
    await first.call('projects.deleteTask', { id: tasks[0]!.id });
    expect((await arrived()).tasks).toEqual([]);
  } finally {
    // The afterEach hook closes only the single shop, so these two are closed here even when an
    // expectation fails.
    await business.close();
  }
});
