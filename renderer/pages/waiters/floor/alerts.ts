import type { WaiterAlert } from '../../../../main/services/waiters/records.ts';
import { sayAgain } from '../../../../shared/i18n/sayAgain.ts';
import { currentT } from '../../../core/language.ts';
import { alertKindTitle } from '../../../features/ringer/index.ts';

export type TicketAlert = WaiterAlert & { ticket_id: number };

/** The food that waits for this waiter: the latest call of each ticket, the oldest ticket first. */
export function waitingAtPass(alerts: readonly WaiterAlert[]): TicketAlert[] {
  const latest = new Map<number, TicketAlert>();
  for (const alert of alerts) {
    const { ticket_id } = alert;
    if (!ticket_id || alert.acknowledged_at || alert.picked_up_at) continue;
    if (alert.nudge_no > (latest.get(ticket_id)?.nudge_no ?? -1))
      latest.set(ticket_id, { ...alert, ticket_id });
  }
  return [...latest.values()].sort((a, b) => a.ticket_id - b.ticket_id);
}

export function attentionTitle(alert: WaiterAlert): string {
  const { t } = currentT();
  const table = alert.table_name ?? t('restaurant.order_type.takeaway');
  return alert.nudge_no > 0
    ? t('restaurant.waiter.ring.nudge_title', { n: alert.nudge_no + 1, table })
    : t('restaurant.waiter.ring.ready_title', { table });
}

/** "Bar · KT-000012": a waiter's own words, or what the main process wrote in English. */
export function alertBody({ body }: WaiterAlert): string | undefined {
  return body ? sayAgain(currentT(), body) : undefined;
}

export function alertTitle(alert: WaiterAlert): string {
  if (alert.ticket_id && alert.nudge_no > 0) return attentionTitle(alert);
  return alertKindTitle(alert.kind, alert.table_name, alert.title);
}
