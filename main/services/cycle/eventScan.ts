/**
 * Finds what staff should hear of. Each kind keeps a cursor, the highest id it has seen, and reads only above it. The
 * kinds that come to old records too, such as voids, keep the ids that they have seen lately.
 */

import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { parseJson } from '../../json.ts';
import { shiftClosedKey } from '../cash/shifts.ts';
import { moneyText } from '../settings/moneyText.ts';
import { isEventOn, LARGE_DISCOUNT_PERCENT, NOTIFICATION_EVENTS } from './eventKinds.ts';
import type { BusinessEvent, EventKind } from './records.ts';

const DAY_MS = 24 * 60 * 60_000;
/** Sync can bring years of history above a cursor. What is older than this is no news. */
const NEWS_FOR_MS = DAY_MS;
/** What only this computer can tell of is news for longer: it may have been off for days. */
export const OWN_NEWS_FOR_MS = 7 * DAY_MS;

type WatchedRows = { [T in 'sale_returns' | 'notifications' | 'sync_queue']: Tables[T] } & {
  sales: Tables['sales'] & { full_price: number };
  cash_shifts: Tables['cash_shifts'] & { cashier: string | null };
};

/** What is read beside the columns of a table. */
const ALSO: { [T in keyof WatchedRows]?: string } = {
  // Of a sale with a discount. The stored subtotal leaves out the tax that prices contain, and the discount doesn't.
  sales: `, iif(subtotal - discount_total - points_discount + tax_total = total,
    subtotal, total + discount_total + points_discount) AS full_price`,
  cash_shifts: ', (SELECT full_name FROM users WHERE id = t.user_id) AS cashier',
};

/** The computer that recorded it. Null where records don't sync. */
const MADE_ON = {
  sales: 't.device_id',
  sale_returns: 't.device_id',
  cash_shifts: 't.device_id',
  notifications: 'NULL',
  sync_queue: 'NULL',
};

type Description = Pick<BusinessEvent, 'title' | 'body' | 'level' | 'entity'> & Partial<BusinessEvent>;

type Watch<Table extends keyof WatchedRows> = {
  table: Table;
  /** The rows that the cursor follows. */
  watched?: string;
  /** Which of those are an event. */
  matching?: string;
  /** The column that says when it happened. */
  moment: keyof WatchedRows[Table] & string;
  /** The computer on which it happened, where that isn't the record's own. */
  madeOn?: string;
  /** For what happens to records in any order: finds the recent ones. */
  happenedSince?: string;
  describe(row: WatchedRows[Table], amount: (minor: number) => string): Description;
};

const SWEEPS: Record<EventKind, ReturnType<typeof sweep>> = {
  sale_completed: sweep({
    table: 'sales',
    watched: `status = 'completed'`,
    moment: 'created_at',
    describe: (sale, amount) => ({
      title: english('notifications.notice.sale', { number: sale.receipt_no }),
      body: english('notifications.notice.sale_amount', { amount: amount(sale.total) }),
      level: 'success',
      entity: 'sale',
    }),
  }),
  sale_voided: sweep({
    table: 'sales',
    watched: 'voided_at IS NOT NULL',
    moment: 'voided_at',
    happenedSince: `status = 'voided' AND COALESCE(voided_at, created_at) >= ?`,
    madeOn: `COALESCE((SELECT device_id FROM journal_entries
      WHERE reference_type = 'sale_reversal' AND reference_id = t.id), t.device_id)`,
    describe: (sale, amount) => ({
      title: english('notifications.notice.sale_voided', { number: sale.receipt_no }),
      body: sale.void_reason
        ? english('notifications.notice.sale_voided_because', {
            amount: amount(sale.total),
            reason: sale.void_reason,
          })
        : english('notifications.notice.sale_voided_amount', { amount: amount(sale.total) }),
      level: 'warning',
      entity: 'sale',
    }),
  }),
  sale_refunded: sweep({
    table: 'sale_returns',
    moment: 'created_at',
    describe: (refund, amount) => ({
      title: english('notifications.notice.refund', { number: refund.return_no }),
      body: refund.reason
        ? english('notifications.notice.refund_because', {
            amount: amount(refund.refund_total),
            reason: refund.reason,
          })
        : english('notifications.notice.refund_amount', { amount: amount(refund.refund_total) }),
      level: 'warning',
      entity: 'sale_return',
    }),
  }),
  // Given by people. On the days of a promotion, each sale would be news.
  large_discount: sweep({
    table: 'sales',
    matching: `discount_total > 0 AND (discount_total - (SELECT TOTAL(discount_amount) FROM sale_items
      WHERE sale_id = t.id AND promotion_id > 0)) * 100 >= full_price * ${LARGE_DISCOUNT_PERCENT}`,
    moment: 'created_at',
    describe: (sale, amount) => ({
      title: english('notifications.notice.large_discount', { number: sale.receipt_no }),
      body: english('notifications.notice.large_discount_amount', {
        discount: amount(sale.discount_total),
        subtotal: amount(sale.full_price),
      }),
      level: 'warning',
      entity: 'sale',
    }),
  }),
  shift_opened: sweep({
    table: 'cash_shifts',
    moment: 'opened_at',
    describe: (shift, amount) => ({
      title: english('notifications.notice.shift_opened', {
        name: shift.cashier ?? english('notifications.notice.a_cashier'),
      }),
      body: english('notifications.notice.shift_float', { amount: amount(shift.opening_float) }),
      level: 'info',
      entity: 'cash_shift',
    }),
  }),
  shift_closed_difference: sweep({
    table: 'cash_shifts',
    watched: `status = 'closed'`,
    matching: 'difference <> 0',
    moment: 'closed_at',
    happenedSince: 'closed_at >= ?',
    describe: ({ id, cashier, difference }, amount) => ({
      title: english(`notifications.notice.${difference! < 0 ? 'drawer_short' : 'drawer_over'}`),
      body: english('notifications.notice.drawer_difference', {
        name: cashier ?? english('notifications.notice.cashier_first'),
        amount: amount(Math.abs(difference!)),
      }),
      level: 'warning',
      entity: 'cash_shift',
      // The notice of a shift that was closed on this computer says it already.
      dedupe_key: shiftClosedKey(id),
    }),
  }),
  // The stock service has recorded and pushed it already; this passes it on to the staff list.
  low_stock: sweep({
    table: 'notifications',
    watched: `kind = 'low_stock'`,
    moment: 'created_at',
    describe: ({ id, title, body, entity_id }) => ({
      title,
      body: body ?? '',
      level: 'warning',
      entity: 'product',
      entity_id: entity_id ?? '',
      dedupe_key: `low_stock_delivery:${id}`,
      record: false,
    }),
  }),
  sync_failed: sweep({
    table: 'sync_queue',
    watched: `status = 'failed'`,
    moment: 'updated_at',
    describe: ({ entity, last_error }) => ({
      title: english('notifications.notice.not_sent', { record: entity }),
      body: last_error || english('notifications.notice.not_sent_help'),
      level: 'error',
      entity: 'sync_queue',
    }),
  }),
};

function sweep<Table extends keyof WatchedRows>(watch: Watch<Table>) {
  const { table, watched = 'TRUE', matching = 'TRUE', moment, happenedSince, describe } = watch;
  const madeOn = watch.madeOn ?? MADE_ON[table];
  const staysHere = MADE_ON[table] === 'NULL';
  return {
    /** The highest id among the watched rows, and in the whole table. */
    highestIds: ({ db }: ServiceContext) =>
      db
        .prepare<{ watched: number; overall: number }>(
          `SELECT COALESCE((SELECT id FROM ${table} WHERE ${watched} ORDER BY id DESC LIMIT 1), 0) AS watched,
             COALESCE((SELECT MAX(id) FROM ${table}), 0) AS overall`,
        )
        .get()!,
    /** The recent ones of the watched rows, where they come in any order. */
    recentIds:
      happenedSince &&
      (({ db }: ServiceContext, since: string) =>
        db
          .prepare<{ id: number }>(
            `SELECT id FROM ${table} WHERE ${watched} AND ${happenedSince} ORDER BY id`,
          )
          .all(since)
          .map(({ id }) => id)),
    /** What is new above a cursor, or among these ids. */
    read(
      { db, deviceId }: ServiceContext,
      event: EventKind,
      news: number | readonly number[],
      { at, limit, helped }: Required<ScanOptions>,
    ): BusinessEvent[] {
      const [isNew, known] =
        typeof news === 'number'
          ? ['id > ?', news]
          : ['id IN (SELECT value FROM json_each(?))', JSON.stringify(news)];
      return db
        .prepare<WatchedRows[Table] & { made_on: string | null; is_own: 0 | 1 }>(
          // The plus keeps SQLite off the index of the moment: the new rows are far fewer.
          `SELECT * FROM (
             SELECT t.*${ALSO[table] ?? ''}, ${madeOn} AS made_on, ${staysHere} OR ${madeHere(madeOn)} AS is_own FROM ${table} t
             WHERE ${isNew} AND ${watched} AND ${matching} AND +${moment} >= ?)
           WHERE ${moment} >= ? OR is_own OR made_on IN (SELECT value FROM json_each(?)) ORDER BY id LIMIT ?`,
        )
        .all(
          deviceId,
          known,
          before(at, OWN_NEWS_FOR_MS),
          before(at, NEWS_FOR_MS),
          JSON.stringify(helped),
          limit,
        )
        .map((row) => ({
          event,
          entity_id: String(row.id),
          dedupe_key: `${event}:${row.id}`,
          record: true,
          moment: String(row[moment]),
          made_on: row.is_own ? null : row.made_on,
          ...(staysHere && { stays_here: true }),
          ...describe(row, (minor) => moneyText(db, minor)),
        }));
    },
  };
}

const before = (at: Date, ms: number) => new Date(at.getTime() - ms).toISOString();

type ScanOptions = {
  at?: Date;
  limit?: number;
  /** Computers whose news others send. */
  helped?: readonly string[];
};

export type EventScan = { events: BusinessEvent[]; cursors: Map<EventKind, Cursor> };
type Cursor = number | number[];

/**
 * The events since the last pass, and the cursors that have moved. Save those once the events are dealt with, so that
 * a program stopped in between loses none.
 */
export function scanEvents(
  ctx: ServiceContext,
  toggles: Readonly<Record<string, boolean>>,
  { at = new Date(), limit = 50, helped = [] }: ScanOptions = {},
): EventScan {
  const options = { at, limit, helped };
  const since = before(at, OWN_NEWS_FOR_MS);
  const scan: EventScan = { events: [], cursors: new Map() };
  for (const kind of NOTIFICATION_EVENTS) {
    const stored = readCursor(ctx, kind);
    const { recentIds } = SWEEPS[kind];
    if (recentIds) {
      const recent = recentIds(ctx, since);
      const seen = new Set(Array.isArray(stored) ? stored : recent);
      const fresh = recent.filter((id) => !seen.has(id));
      if (fresh.length > 0 && isEventOn(kind, toggles)) {
        scan.events.push(...SWEEPS[kind].read(ctx, kind, fresh, options));
      }
      if (JSON.stringify(recent) !== JSON.stringify(stored)) scan.cursors.set(kind, recent);
      continue;
    }
    const cursor = typeof stored === 'number' ? stored : undefined;
    const { watched, overall } = SWEEPS[kind].highestIds(ctx);
    if (cursor !== undefined && watched > cursor && isEventOn(kind, toggles)) {
      scan.events.push(...SWEEPS[kind].read(ctx, kind, cursor, options));
    }
    // A cursor goes back only when its table was emptied, since the ids may then start again.
    const next = Math.min(Math.max(cursor ?? 0, watched), overall);
    if (next !== cursor) scan.cursors.set(kind, next);
  }
  return scan;
}

export function saveCursors({ db }: ServiceContext, cursors: EventScan['cursors']): void {
  if (cursors.size === 0) return;
  db.transaction(() => {
    const save = db.prepare(
      'INSERT OR REPLACE INTO notification_state (key, value, updated_at) VALUES (?, ?, ?)',
    );
    for (const [kind, cursor] of cursors) save.run(`cursor:${kind}`, JSON.stringify(cursor), now());
  });
}

function readCursor({ db }: ServiceContext, kind: EventKind): Cursor | undefined {
  const row = db
    .prepare<{ value: string }>('SELECT value FROM notification_state WHERE key = ?')
    .get(`cursor:${kind}`);
  const cursor = parseJson(row?.value);
  return Number.isInteger(cursor) || Array.isArray(cursor) ? (cursor as Cursor) : undefined;
}
