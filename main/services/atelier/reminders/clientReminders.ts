/*
 * Finds the clients to whom a timed reminder is due at the moment of a scan. Each exported finder
 * hands `remindDueClients` a query and, where the message needs them, a function for its
 * placeholders, and returns the resulting number. The `scope` column names the occasion: what it
 * contains decides whether a reminder can go again, for example after a new time, week or year.
 * Queries about orders also leave out customers whose orders changed since a restored backup.
 */
import { birthdaysOn } from '../../../../shared/days.ts';
import { remeasureCutoff } from '../../../../shared/fashion/measurements.ts';
import type { ReminderKey } from '../../../../shared/fashion/reminders.ts';
import type { ServiceContext } from '../../../context.ts';
import { changedSinceBackup } from '../../customers/changedSinceBackup.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import { beginningOf, dayOf, momentAt } from '../../settings/clock.ts';
import { moneyText } from '../../settings/moneyText.ts';
import { storageFeeDue } from '../charges.ts';
import { fashionOf } from '../settings.ts';
import { momentText, orderVars } from './orderVars.ts';
import { remindDueClients, type Scan } from './sendDue.ts';
import { enabledTemplates } from './templates.ts';

/** The timed reminders to clients. `unixepoch` reads a damaged time as none, so that record is passed over. */

const HOUR = 3600;
const DAY = 24 * HOUR;

/** SQL: no order of this customer has gone on since a backup that was restored. */
export const ORDER_IS_KNOWN = `customer_id NOT IN (${changedSinceBackup('atelier_orders')})`;

/** The latest time (in seconds) for which a timed reminder has fallen due. The first enabled template sets the offset. */
function dueUpTo({ ctx, seconds }: Scan, key: ReminderKey): number {
  // An offset of -120 minutes gives `seconds` + 7200, so a fitting two hours ahead is due. A
  // positive offset of 2880 looks two days back. With no enabled template the offset is 0.
  return seconds - (enabledTemplates(ctx, key)[0]?.offset_minutes ?? 0) * 60;
}

/** Goes again when a fitting is moved. Another computer may have called off its appointment. */
export function fittings(scan: Scan): number {
  const { ctx } = scan;
  // Both keys share this query and differ only in how far ahead `dueUpTo` reaches. A fitting
  // without an appointment counts as booked, and one whose time has passed is left out.
  const remind = (key: ReminderKey) =>
    remindDueClients<{ order_id: number; scheduled_at: string }>(scan, key, (then) => ({
      sql: `SELECT 'fitting:' || f.id || ':' || f.scheduled_at AS scope, o.customer_id, f.order_id, f.scheduled_at
        FROM atelier_fittings f CROSS JOIN atelier_orders o ON o.id = f.order_id
        LEFT JOIN appointments a ON a.id = f.appointment_id
        WHERE COALESCE(a.status, 'booked') NOT IN ('cancelled', 'no_show') AND f.status = 'booked' AND f.scheduled_at > ? AND unixepoch(f.scheduled_at, 'subsec') <= ?
          AND o.status = 'open' AND o.deleted_at IS NULL AND o.${ORDER_IS_KNOWN}`,
      params: [then.at, dueUpTo(then, key)],
      // `orderVars` may return null. Spreading that adds nothing, and the two times of the fitting
      // are still filled in.
      vars: ({ order_id, scheduled_at }) => ({
        ...orderVars(ctx, order_id)?.vars,
        fitting_at: momentText(ctx, scheduled_at, 'dateTime'),
        fitting_time: momentText(ctx, scheduled_at, 'time'),
      }),
    }));
  return remind('fitting_24h') + remind('fitting_2h');
}

/**
 * An order that went back to work and became ready again counts from its latest `ready` entry.
 * Without such an entry `ready_at` is null, no comparison with it holds, and the order is passed
 * over.
 */
const WAITING_ORDERS = `SELECT o.id, o.customer_id, o.balance_due,
    (SELECT MAX(created_at) FROM order_status_history WHERE order_id = o.id AND to_stage = 'ready') AS ready_at
  FROM atelier_orders o WHERE o.status = 'open' AND o.stage = 'ready' AND o.deleted_at IS NULL AND o.${ORDER_IS_KNOWN}`;

/** Not to those who want no payment reminders. */
export function balancesDue(scan: Scan): number {
  // The scope holds only the order's id, so a later scan finds the same occasion and not a new
  // one.
  return remindDueClients<{ id: number }>(scan, 'balance_due', (then) => ({
    sql: `SELECT 'order:' || id AS scope, id, customer_id FROM (${WAITING_ORDERS})
      WHERE balance_due > 0 AND unixepoch(ready_at, 'subsec') <= ?
        AND NOT EXISTS (SELECT 1 FROM customers WHERE id = customer_id AND reminders_opt_out = 1)`,
    params: [dueUpTo(then, 'balance_due')],
    vars: ({ id }) => ({ ...orderVars(scan.ctx, id)?.vars }),
  }));
}

/** Goes again with each further week since the order became ready. */
export function uncollectedOrders(scan: Scan): number {
  const { ctx, at } = scan;
  // The week number is part of the scope: 14 and 20 days after `ready_at` both give week 2, and 21
  // days gives week 3. The first wait comes from the `uncollected_after_days` setting, not from a
  // template's offset. `MATERIALIZED` has `ready_at` worked out once for its several uses.
  return remindDueClients<{ id: number; ready_at: string }>(scan, 'uncollected', ({ seconds }) => ({
    sql: `WITH waiting AS MATERIALIZED (${WAITING_ORDERS})
      SELECT 'order:' || id || ':week' || CAST((? - unixepoch(ready_at, 'subsec')) / ${7 * DAY} AS INTEGER) AS scope,
        id, customer_id, ready_at
      FROM waiting WHERE unixepoch(ready_at, 'subsec') <= ?`,
    params: [seconds, seconds - fashionOf(ctx).uncollected_after_days * DAY],
    vars: ({ id, ready_at }) => ({
      ...orderVars(ctx, id)?.vars,
      ready_on: momentText(ctx, ready_at, 'date'),
      storage_note: storageNote(ctx, id, at),
    }),
  }));
}

/**
 * Picks one of three sentences: the fee that has built up by `at`, else the terms on which a fee
 * will start, else a plain request to collect when no fee is set.
 */
function storageNote(ctx: ServiceContext, id: number, at: string): string {
  const { t } = documentTranslator(ctx.db);
  const built = storageFeeDue(ctx, { id }, new Date(at));
  if (built > 0)
    return t('settings.fashion_reminders.word.storage_built_up', { fee: moneyText(ctx.db, built) });
  const { storage_fee_after_days: days, storage_fee_per_day: perDay } = fashionOf(ctx);
  if (days > 0 && perDay > 0) {
    const fee = moneyText(ctx.db, perDay);
    return t('settings.fashion_reminders.word.storage_applies', { days, fee });
  }
  return t('settings.fashion_reminders.word.please_collect');
}

/** An event counts as starting at nine in the morning. */
export function eventCountdowns(scan: Scan): number {
  const { ctx } = scan;
  // With an offset of -10080 minutes (seven days) and a UTC clock, a scan on 13 June at 09:00
  // reaches 20 June at 00:00 once the nine hours are taken off, so events on the 20th are due. A
  // minute earlier the last day is still the 19th.
  const lastDay = (then: Scan) => dayOf(ctx, (dueUpTo(then, 'event_countdown') - 9 * HOUR) * 1000);
  // The `~` sorts after digits and letters, so a date that has a time behind it still falls within
  // the last day.
  return remindDueClients<{ id: number; event_date: string }>(scan, 'event_countdown', (then) => ({
    sql: `SELECT 'event:' || id AS scope, id, customer_id, event_date FROM atelier_orders
      WHERE status = 'open' AND deleted_at IS NULL AND event_date >= ? AND event_date < ? AND ${ORDER_IS_KNOWN}`,
    params: [then.today, `${lastDay(then)}~`],
    // Part of a day counts as a whole one: 6.2 days are told as 7. After nine on the day itself
    // the difference is negative, and 0 is shown.
    vars: ({ id, event_date }) => ({
      ...orderVars(ctx, id)?.vars,
      days_left: Math.max(
        0,
        Math.ceil((Date.parse(momentAt(ctx, event_date, '09:00')) / 1000 - scan.seconds) / DAY),
      ),
    }),
  }));
}

/** Once for each latest version that has reached the re-measure age. */
export function oldMeasurements(scan: Scan): number {
  // SQLite takes the bare columns beside `MAX(version_no)` from the row that holds the maximum.
  // The age is tested outside the grouping, so an old version doesn't count once a newer one
  // exists. `customer_id` is null when the profile is deleted or its customer is left out after a
  // restore.
  return remindDueClients(scan, 'remeasure', (then) => ({
    sql: `SELECT 'version:' || id AS scope,
        (SELECT customer_id FROM measurement_profiles WHERE id = profile_id AND deleted_at IS NULL
          AND customer_id NOT IN (${changedSinceBackup('measurement_profiles')})) AS customer_id
      FROM (SELECT id, profile_id, measured_at, MAX(version_no) FROM measurement_versions
            WHERE deleted_at IS NULL GROUP BY profile_id)
      WHERE measured_at <= ?`,
    params: [remeasureCutoff(fashionOf(scan.ctx).remeasure_months, then.at)],
  }));
}

/** Birthdays and anniversaries, once a year. Their keys are also the names of the customer's columns. */
export function greetings(scan: Scan): number {
  const { ctx, today } = scan;
  const midnight = Date.parse(beginningOf(ctx, today)) / 1000;
  const greet = (key: 'birthday' | 'anniversary') => {
    // With an offset of 540 minutes, a scan at 08:59 reaches back to 23:59 yesterday and finds
    // nothing. From 09:00 it reaches today's midnight, and the greetings go.
    if (dueUpTo(scan, key) < midnight) return 0;
    // The scope ends in the year, which lets the greeting return next year. Only month and day are
    // compared, against the list from `birthdaysOn`, so one day can stand for several dates. `key`
    // goes into the SQL as text, which its two literal values allow.
    return remindDueClients(scan, key, ({ today }) => ({
      sql: `SELECT '${key}:' || id || ':' || ? AS scope, id AS customer_id FROM customers
        WHERE ${key} IS NOT NULL AND substr(${key}, 6, 5) IN (SELECT value FROM json_each(?))`,
      params: [today.slice(0, 4), JSON.stringify(birthdaysOn(today))],
    }));
  };
  return greet('birthday') + greet('anniversary');
}
