/*
 * Times the audit log of the large shop after filling it with up to a million entries. The log is
 * rebuilt first, because the page cases and the search read the same rows. Each page case sends a
 * query through `audit.list` and hands the answer to `checkPage` with SQL for the same filter and
 * order. The last step sets a search against the bare query on a connection of its own. The shop
 * is closed even when a check throws.
 */
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, compareWithFloor, LONGEST_STALL, openFloorConnection, timeRead } from './measure.ts';

const ENTRIES = 1_000_000;
/**
 * A limit handed to `timeRead`, not a number of rows.
 */
const PAGE = 50;
/** A search reads every row, in the worker. */
const EVERY_ROW = 1000;
/**
 * The leading % keeps SQLite from seeking in an index. The page check and the floor share this
 * text, so both look for the rows that the search for 4321 should find.
 */
const SEARCH = `action LIKE '%4321%' OR entity LIKE '%4321%' OR entity_id LIKE '%4321%' OR user_name LIKE '%4321%'`;

export async function benchAudit(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    fillLog(shop);
    return [...(await benchPages(shop)), ...(await benchSearch(shop))];
  } finally {
    shop.close();
  }
}

/** The large shop has an entry for each sale. Others join them, in the order of time. */
function fillLog({ db }: Shop): void {
  // Each sale entry becomes three, one of each kind, and the newest million are kept. They go
  // through a temporary table because the log they come from is emptied. Inserting them by
  // `created_at` makes ids rise with time, so `ORDER BY id DESC` means newest first. The
  // checkpoint then empties the write-ahead log, so later reads do not have to look through it.
  db.exec(`
    CREATE TEMP TABLE entries AS
      WITH kinds (action, entity) AS (VALUES ('sale.completed', 'sale'), ('auth.login', 'user'), ('product.updated', 'product'))
      SELECT user_id, user_name, k.action, k.entity, entity_id, after_json, device_id, branch_id, created_at
      FROM audit_logs a CROSS JOIN kinds k WHERE a.action = 'sale.completed' ORDER BY created_at DESC LIMIT ${ENTRIES};
    DELETE FROM audit_logs;
    INSERT INTO audit_logs (user_id, user_name, action, entity, entity_id, after_json, device_id, branch_id, created_at)
      SELECT * FROM entries ORDER BY created_at;
    DROP TABLE entries;
    PRAGMA wal_checkpoint(TRUNCATE)`);
}

async function benchPages(shop: Shop): Promise<BenchRow[]> {
  // The day and the person come from the entry at offset 500,000, so those filters aim at the
  // middle of the log. With fewer entries `get` finds no row and the destructuring throws.
  const { user_id, day } = shop.db
    .prepare<{ user_id: number; day: string }>(
      'SELECT user_id, date(created_at) AS day FROM audit_logs ORDER BY id LIMIT 1 OFFSET ?',
    )
    .get(ENTRIES / 2)!;
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'audit.list'>, string, number][] = [
    ['first page', {}, 'ORDER BY id DESC', PAGE],
    ['middle page', { page: ENTRIES / 100 }, 'ORDER BY id DESC', PAGE],
    ['one day', { from: day, to: day }, `WHERE date(created_at) = '${day}' ORDER BY id DESC`, PAGE],
    ['one person', { user_id }, `WHERE user_id = ${user_id} ORDER BY id DESC`, PAGE],
    ['one kind of action', { action: 'auth.' }, `WHERE action LIKE 'auth.%' ORDER BY id DESC`, PAGE],
    ['oldest first', { sort: 'created_at' }, 'ORDER BY created_at, id DESC', PAGE],
    ['by person', { sort: 'user_name' }, 'ORDER BY user_name COLLATE NOCASE, id DESC', PAGE],
    ['by record', { sort: 'entity', dir: 'desc' }, 'ORDER BY entity COLLATE NOCASE DESC, id DESC', PAGE],
    ['searched', { search: '4321' }, `WHERE ${SEARCH} ORDER BY id DESC`, EVERY_ROW],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query, sql, limit] of cases) {
    const timed = await timeRead(shop, {
      name: `audit log, ${name}`,
      limit,
      mainThreadLimit: limit > LONGEST_STALL ? LONGEST_STALL : undefined,
      read: () => shop.call('audit.list', query),
      check: (answer) => checkPage(shop, answer, 'id', `SELECT id FROM audit_logs ${sql}`),
    });
    rows.push(...timed);
  }
  return rows;
}

async function benchSearch(shop: Shop): Promise<BenchRow[]> {
  using connection = openFloorConnection(shop);
  // The total needs one pass over the log, which also finds the page.
  const scan = connection.prepare(`SELECT id FROM audit_logs WHERE ${SEARCH} ORDER BY id DESC`);
  return await compareWithFloor({
    name: 'audit log, a search',
    limit: 2,
    rounds: 5,
    ours: () => shop.call('audit.list', { search: '4321' }),
    floor: () => scan.all(),
  });
}
