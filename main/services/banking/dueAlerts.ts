/*
 * Selects the pending cheques that are due by the cutoff day and raises a notification for each.
 * The key stored with a notification is the one the query looks for, so repeated runs pass over
 * what was already announced.
 */
import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import { decimalText } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { notify } from '../notifications/notifications.ts';
import { dayOf } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import type { Cheque } from './records.ts';

/** Announces each pending cheque once, from the day before it is due. Returns how many were announced now. */
export function dueAlerts(ctx: ServiceContext, at = new Date(), daysAhead = 1): number {
  // Overdue cheques count too. With daysAhead 1, a run on the 9th takes everything due up to the
  // 10th.
  const due = ctx.db
    .prepare<
      Pick<Cheque, 'id' | 'cheque_no' | 'direction' | 'party_name' | 'due_date' | 'amount'> & {
        /**
         * Holds the due date as well as the uuid, so a cheque whose due date is changed can be
         * announced again.
         */
        alert_key: string;
      }
    >(
      `SELECT id, cheque_no, direction, party_name, due_date, amount, 'cheque_due:' || uuid || ':' || due_date AS alert_key
       FROM cheques WHERE status = 'pending' AND due_date <= ? AND deleted_at IS NULL
         AND NOT EXISTS (SELECT 1 FROM notifications WHERE dedupe_key = alert_key)`,
    )
    .all(addDays(dayOf(ctx, at), daysAhead));
  if (due.length === 0) return 0;

  const { decimal_places } = getSettings(ctx.db);
  // One transaction for the batch: if a notify throws, none is kept and the next run finds them
  // all again.
  ctx.db.transaction(() => {
    for (const { id, cheque_no, direction, party_name, due_date, amount, alert_key } of due) {
      notify(ctx, {
        kind: 'cheque.due',
        title: english(
          direction === 'received'
            ? 'notifications.notice.cheque_can_be_banked'
            : 'notifications.notice.cheque_due',
          { cheque: cheque_no, name: party_name },
        ),
        body: english('notifications.notice.cheque_amount_due', {
          amount: decimalText(amount, decimal_places),
          due: due_date,
        }),
        entity: 'cheque',
        entity_id: id,
        dedupe_key: alert_key,
      });
    }
  });
  return due.length;
}
