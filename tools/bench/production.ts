/*
 * Times the production and workforce reads of a fashion shop, and checks each answer against SQL
 * run on the same database. Most reads go through one helper that boils the answer down to a
 * single number, while the task lists are compared id by id, order included. Each timing is
 * awaited before the next begins, so reads don't compete with one another. Every timing yields a
 * list of rows, and these are flattened at the end.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { today } from '../../main/testing/today.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { timeRead } from './measure.ts';

const LIST = 100;

/** The production board and lists with 5,000 batches, and the workforce's lists with 200,000 tasks. */
export async function benchProduction(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ type: 'fashion_design' });
  try {
    return [...(await benchBatches(shop)), ...(await benchTasks(shop))];
  } finally {
    shop.close();
  }
}

/** Times a read, and compares one figure of its answer with plain SQL. */
function timeList<Answer>(
  shop: Shop,
  name: string,
  read: () => Promise<Answer>,
  figure: (answer: Answer) => number,
  sql: string,
) {
  return timeRead(shop, {
    name,
    limit: LIST,
    read,
    // The expected figure is queried inside the check, from the database as it stands then. A
    // wrong answer throws, so a quick but wrong read never becomes a result.
    check: (answer) => strictEqual(figure(answer), tillOf(shop).value(sql)),
  });
}

const count = (rows: unknown[]) => rows.length;
const sum = (numbers: number[]) => numbers.reduce((total, one) => total + one, 0);

async function benchBatches(shop: Shop): Promise<BenchRow[]> {
  // The value of material issued beyond plan: 12 issued against 10 planned at 500 each adds 1,000.
  // Using less than planned counts as negative, and materials not yet issued are left out, as they
  // would otherwise look like savings.
  const overPlan =
    'SELECT SUM((issued_qty - planned_qty) * unit_cost) FROM batch_materials WHERE issued_qty > 0';
  const rows = [
    await timeList(
      shop,
      'production board',
      () => shop.call('production.board'),
      ({ columns }) => sum(columns.map(({ pieces }) => pieces)),
      `SELECT SUM(planned_qty) FROM production_batches WHERE status <> 'completed'`,
    ),
    await timeList(
      shop,
      'all batches',
      () => shop.call('production.batches', { status: 'all' }),
      count,
      'SELECT COUNT(*) FROM production_batches',
    ),
    await timeList(
      shop,
      'one batch',
      () => shop.call('production.batch', { id: 2500 }),
      ({ materials }) => materials.length,
      'SELECT COUNT(*) FROM batch_materials WHERE batch_id = 2500',
    ),
    await timeList(
      shop,
      'bills with their cost sheets',
      () => shop.call('production.boms'),
      (boms) => sum(boms.map(({ cost }) => cost.labour)),
      'SELECT SUM(rate) FROM bom_labour',
    ),
    await timeList(
      shop,
      'restock suggestions',
      () => shop.call('production.suggestions'),
      count,
      `SELECT COUNT(*) FROM products p WHERE id IN (SELECT product_id FROM style_boms) AND reorder_level > 0
         AND reorder_level >= (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id)
           + (SELECT TOTAL(planned_qty) FROM production_batches WHERE product_id = p.id AND status <> 'completed')`,
    ),
  ];
  // Grouping by style or by worker only divides the same overspend differently, so both totals
  // must equal the one SQL figure. A batch lost or counted twice in a grouping would show here.
  for (const by of ['style', 'worker'] as const) {
    const read = () => shop.call('production.variance', { by });
    rows.push(
      await timeList(
        shop,
        `variance by ${by}`,
        read,
        (groups) => sum(groups.map(({ cost_over }) => cost_over)),
        overPlan,
      ),
    );
  }
  return rows.flat();
}

async function benchTasks(shop: Shop): Promise<BenchRow[]> {
  // Both ends are included by BETWEEN, so this range covers eight calendar days. The case of one
  // day uses its first day alone.
  const [from, to] = [addDays(today(), -7), today()];
  // A task counts on the day it was finished, or on the day it was assigned while it has no
  // finish. The first ten characters are the date, which compares correctly as text.
  const day = 'substr(COALESCE(finished_at, assigned_at), 1, 10)';
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'workforce.tasks'>, string][] = [
    ['all', {}, 'TRUE'],
    ['open', { open: true }, `status = 'assigned'`],
    ['one worker', { user_id: 2 }, 'user_id = 2'],
    ['one worker, open', { user_id: 2, open: true }, `user_id = 2 AND status = 'assigned'`],
    ['one worker, last week', { user_id: 2, from, to }, `user_id = 2 AND ${day} BETWEEN '${from}' AND '${to}'`],
    ['one day', { from, to: from }, `${day} = '${from}'`],
  ];
  const rows: BenchRow[][] = [];
  for (const [name, filter, condition] of cases) {
    // NOT INDEXED makes SQLite scan the table, so the expected list doesn't lean on the indexes
    // that the timed read may use. The comparison with 'done' yields 0 or 1, which puts unfinished
    // tasks first. Then come the earliest due dates, tasks without one last, and the newest id
    // settles ties.
    const expected = shop.db.prepare<{ id: number }>(
      `SELECT id FROM worker_tasks NOT INDEXED WHERE ${condition} ORDER BY status = 'done', due_at NULLS LAST, id DESC LIMIT 500`,
    );
    const ids = (tasks: { id: number }[]) => tasks.map(({ id }) => id);
    rows.push(
      await timeRead(shop, {
        name: `tasks, ${name}`,
        limit: LIST,
        read: () => shop.call('workforce.tasks', filter),
        // The order of the ids counts too, so a list with the right tasks in the wrong order
        // fails.
        check: (tasks) => deepStrictEqual(ids(tasks), ids(expected.all())),
      }),
    );
  }
  const openTasks = `FROM worker_tasks WHERE status = 'assigned'`;
  // Workers are checked by the full number of open tasks. The workload is checked by at most 500:
  // with 700 tasks open, its people must add up to 500.
  rows.push(
    await timeList(
      shop,
      'workers',
      () => shop.call('workforce.workers'),
      (workers) => sum(workers.map(({ open_tasks }) => open_tasks)),
      `SELECT COUNT(*) ${openTasks}`,
    ),
    await timeList(
      shop,
      'workload',
      () => shop.call('workforce.workload'),
      (people) => sum(people.map(({ open }) => open)),
      `SELECT MIN(500, COUNT(*)) ${openTasks}`,
    ),
  );
  return rows.flat();
}
