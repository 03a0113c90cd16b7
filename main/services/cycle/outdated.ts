import type { ServiceContext } from '../../context.ts';
import { HELD_UP, RENEWED } from '../gym/standing.ts';
import type { OutboxRow } from '../messages/records.ts';

const order = (condition: string) => `SELECT 1 FROM atelier_orders
  WHERE id = CAST(substr(message.source_id, 7) AS INTEGER) AND status = 'open' AND deleted_at IS NULL AND ${condition}`;
const FITTING = `SELECT 1 FROM atelier_fittings f JOIN atelier_orders o ON o.id = f.order_id
  LEFT JOIN appointments a ON a.id = f.appointment_id
  WHERE f.id = CAST(substr(message.source_id, 9) AS INTEGER)
    AND message.source_id = 'fitting:' || f.id || ':' || f.scheduled_at AND f.scheduled_at > message.moment
    AND f.status = 'booked' AND COALESCE(a.status, 'booked') NOT IN ('cancelled', 'no_show')
    AND o.status = 'open' AND o.deleted_at IS NULL`;

/** For what a reminder asks of a customer: finds a row while they still have to do it. */
const STILL_TO_DO: Readonly<Record<string, string>> = {
  // An automatic one that names another balance goes too: the next scan writes it anew.
  'customer.payment_reminder': `SELECT 1 FROM customers c WHERE id = message.source_id AND deleted_at IS NULL
    AND account_balance > 0 AND reminders_opt_out IS NOT 1 AND NOT EXISTS (
      SELECT 1 FROM payment_reminders WHERE customer_id = c.id AND outbox_id = message.id AND kind = 'auto'
        AND balance <> c.account_balance)`,
  gym_dues: `SELECT 1 FROM gym_memberships m JOIN customers c ON c.id = m.customer_id
    WHERE c.id = message.source_id AND message.dedupe_key LIKE 'gym-due:' || m.uuid || ':' || m.ends_on || ':%'
      AND m.status = 'active' AND m.deleted_at IS NULL AND c.deleted_at IS NULL AND c.reminders_opt_out IS NOT 1
      AND NOT ${RENEWED} AND NOT ${HELD_UP}`,
  'reminder.fitting_24h': FITTING,
  'reminder.fitting_2h': FITTING,
  'reminder.order_ready': order(`stage = 'ready'`),
  'reminder.uncollected': order(`stage = 'ready'`),
  'reminder.balance_due': order(`stage = 'ready' AND balance_due > 0`),
};

/**
 * Takes back a reminder that has waited until there was nothing left to remind of, as when the mail server was down
 * and the customer has paid meanwhile.
 */
export function dropOutdated({ db }: ServiceContext, { id, source }: OutboxRow, at: Date): boolean {
  const stillToDo = STILL_TO_DO[source ?? ''];
  if (!stillToDo) return false;
  const found = db
    .prepare<{ found: number }>(
      `SELECT EXISTS (${stillToDo}) AS found FROM (SELECT *, ? AS moment FROM notification_outbox WHERE id = ?) message`,
    )
    .get(at.toISOString(), id);
  if (found?.found !== 0) return false;
  db.transaction(() => {
    db.prepare('DELETE FROM payment_reminders WHERE outbox_id = ?').run(id);
    db.prepare('DELETE FROM notification_outbox WHERE id = ?').run(id);
  });
  return true;
}
