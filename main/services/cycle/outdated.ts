import { localTime } from '../../../shared/days.ts';
import { inQuietHours } from '../../../shared/notifications/quietHours.ts';
import type { ServiceContext } from '../../context.ts';
import { ORDER_IS_KNOWN } from '../atelier/reminders/clientReminders.ts';
import { changedSinceBackup, SETTLED_SINCE_BACKUP } from '../customers/changedSinceBackup.ts';
import { HELD_UP, RENEWED } from '../gym/standing.ts';
import type { OutboxRow } from '../messages/records.ts';
import { beginningOf, dayOf } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';

const order = (condition: string) => `SELECT 1 FROM atelier_orders
  WHERE id = CAST(substr(message.source_id, 7) AS INTEGER) AND status = 'open' AND deleted_at IS NULL
    AND customer_id IN (SELECT id FROM customers WHERE deleted_at IS NULL) AND ${condition}`;
const FITTING = `SELECT 1 FROM atelier_fittings f JOIN atelier_orders o ON o.id = f.order_id
  LEFT JOIN appointments a ON a.id = f.appointment_id
  WHERE f.id = CAST(substr(message.source_id, 9) AS INTEGER)
    AND message.source_id = 'fitting:' || f.id || ':' || f.scheduled_at AND f.scheduled_at > message.moment
    AND f.status = 'booked' AND COALESCE(a.status, 'booked') NOT IN ('cancelled', 'no_show')
    AND o.status = 'open' AND o.deleted_at IS NULL AND o.${ORDER_IS_KNOWN}`;

/** What was called off before the message was written says so. */
const notCalledOffSince = (table: string, moment: string) => `SELECT 1 FROM ${table}
  WHERE id = message.source_id AND (${moment} IS NULL OR ${moment} <= message.created_at)`;

/** For news of a day or an hour. A reminder that is still due by then is written anew by its scan. */
const newerThan = (age: string) =>
  `message.created_at > strftime('%Y-%m-%dT%H:%M:%fZ', message.moment, ${age})`;
/** For "Happy birthday" and "due today". */
const SAME_DAY = 'SELECT 1 WHERE message.created_at >= message.today_began';

/** A customer's new address gets the message instead. One that was only taken away may be somebody else's. */
const ADDRESS_KEPT = `SELECT 1 WHERE message.customer_id IS NULL UNION ALL SELECT 1 FROM customers
  WHERE id = message.customer_id AND CASE message.channel WHEN 'email' THEN email
    WHEN 'whatsapp' THEN concat(whatsapp, phone) ELSE phone END <> ''`;

/** By the source of a message: finds a row while what it says still holds. */
const STILL_TRUE: Readonly<Record<string, string>> = {
  sale: notCalledOffSince('sales', 'voided_at'),
  atelier_order: notCalledOffSince('atelier_orders', 'cancelled_at'),
  'giftcard.batch': `SELECT 1 FROM gift_cards WHERE id = message.source_id AND status <> 'void'`,
  // One that was changed and sent again follows with the new prices.
  invoice: `SELECT 1 FROM invoices WHERE id = message.source_id AND status NOT IN ('cancelled', 'fulfilled')
    AND deleted_at IS NULL AND NOT EXISTS (SELECT 1 FROM notification_outbox later WHERE status IN ('queued', 'sending') AND id > message.id
      AND source = 'invoice' AND source_id = message.source_id AND recipient = message.recipient)`,
  // An automatic one that names another balance, that a cheque has changed meanwhile, or that has waited into the night, goes
  // too: if it is due once more, the next scan writes it anew. So does one that a later one follows.
  'customer.payment_reminder': `SELECT 1 FROM customers c WHERE id = message.source_id AND deleted_at IS NULL
    AND account_balance > 0 AND reminders_opt_out IS NOT 1 AND NOT EXISTS (
      SELECT 1 FROM payment_reminders r WHERE customer_id = c.id AND outbox_id = message.id AND kind = 'auto'
        AND (message.into_quiet_hours OR balance <> c.account_balance
          OR EXISTS (SELECT 1 FROM cheques WHERE customer_id = c.id AND updated_at >= message.created_at)
          OR c.id IN (${SETTLED_SINCE_BACKUP}) OR EXISTS (
          SELECT 1 FROM payment_reminders WHERE customer_id = c.id AND channel = r.channel AND kind = 'auto' AND id > r.id)))`,
  gym_dues: `SELECT 1 FROM gym_memberships m JOIN customers c ON c.id = m.customer_id
    WHERE c.id = message.source_id AND message.dedupe_key LIKE 'gym-due:' || m.uuid || ':' || m.ends_on || ':%'
      AND m.status = 'active' AND m.deleted_at IS NULL AND c.deleted_at IS NULL AND c.reminders_opt_out IS NOT 1
      AND NOT message.into_quiet_hours AND NOT ${RENEWED} AND NOT ${HELD_UP}
      AND c.id NOT IN (${changedSinceBackup('gym_memberships')})`,
  'reminder.fitting_24h': FITTING,
  'reminder.fitting_2h': FITTING,
  'reminder.order_received': order('TRUE'),
  // It says how many days are left.
  'reminder.event_countdown': order(`${newerThan("'-1 day'")} AND ${ORDER_IS_KNOWN}`),
  'reminder.birthday': SAME_DAY,
  'reminder.anniversary': SAME_DAY,
  'reminder.stage_due_today': SAME_DAY,
  // What matters longer is on the bell. Nobody carries out a dish of hours ago.
  push: `SELECT 1 WHERE ${newerThan(`iif(message.body ->> 'category' = 'kitchen', '-1 hour', '-1 day')`)}`,
  'reminder.preorder_ready': `SELECT 1 FROM preorders
    WHERE id = CAST(substr(message.source_id, 10) AS INTEGER) AND status = 'ready' AND deleted_at IS NULL`,
  'reminder.order_ready': order(`stage = 'ready'`),
  'reminder.uncollected': order(`stage = 'ready' AND ${ORDER_IS_KNOWN}`),
  // After a payment, the next scan writes it anew with what is left.
  'reminder.balance_due':
    order(`stage = 'ready' AND balance_due > 0 AND ${ORDER_IS_KNOWN} AND updated_at <= message.created_at
    AND NOT EXISTS (SELECT 1 FROM customers WHERE id = customer_id AND reminders_opt_out = 1)`),
};

/**
 * Takes back a message that has waited until it was no longer true, as when the mail server was down and the customer
 * has paid meanwhile, or their sale was voided.
 */
export function dropOutdated(ctx: ServiceContext, { id, source, created_at }: OutboxRow, at: Date): boolean {
  const { db } = ctx;
  const stillTrue = STILL_TRUE[source ?? ''] ?? 'SELECT 1';
  const { credit, timezone } = getSettings(db);
  const isQuiet = (moment: Date | string) =>
    inQuietHours(localTime(moment, timezone), credit.reminders.quiet_start, credit.reminders.quiet_end);
  // What a person sends by hand at night goes at night.
  const intoQuietHours = isQuiet(at) && !isQuiet(created_at);
  const found = db
    .prepare<{ found: number }>(
      `SELECT EXISTS (${stillTrue}) AND EXISTS (${ADDRESS_KEPT}) AS found FROM (
         SELECT *, ? AS moment, ? AS today_began, ? AS into_quiet_hours FROM notification_outbox WHERE id = ?
       ) message`,
    )
    .get(at.toISOString(), beginningOf(ctx, dayOf(ctx, at)), Number(intoQuietHours), id);
  // Without a row, somebody has taken it back since its batch was claimed.
  if (found?.found === 1) return false;
  db.transaction(() => {
    db.prepare('DELETE FROM payment_reminders WHERE outbox_id = ?').run(id);
    db.prepare('DELETE FROM notification_outbox WHERE id = ?').run(id);
  });
  return true;
}
