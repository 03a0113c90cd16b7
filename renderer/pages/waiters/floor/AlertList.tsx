/*
 * Lists a waiter's alerts and lets them be acknowledged one by one, all at once, or by opening the
 * table concerned. The alerts and tables come from the parent and no copy is kept here, so a row
 * changes its look once the parent passes newer data. Acknowledged alerts stay in the list, marked
 * as read and without their button. The button for all of them shows while at least one is still
 * open.
 */
import { Bell, BellOff, BellRing, CheckCheck } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { WaiterAlert, WaiterTable } from '../../../../main/services/waiters/records.ts';
import { call } from '../../../core/calls.ts';
import { relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { mayOpen } from '../../../core/pages.ts';
import { Button, classes, EmptyState, Icon, useAttempt } from '../../../kit/index.ts';
import { alertBody, alertTitle } from './alerts.ts';

type AlertListProps = {
  alerts: readonly WaiterAlert[];
  /**
   * Used to turn an alert's table_id into the record that onOpen needs. An alert whose table is
   * not among these cannot be opened from here.
   */
  tables: readonly WaiterTable[];
  onOpen: (table: WaiterTable) => void;
};

export function AlertList({ alerts, tables, onOpen }: AlertListProps) {
  const { t } = useT();
  const navigate = useNavigate();
  const { attempt } = useAttempt();
  // Takes either everything or a list of ids, never both. Success brings no toast; a failure does,
  // and the alert then still counts as unread.
  const acknowledge = (which: { all: true } | { ids: number[] }) =>
    attempt(() => call('waiter.markAlerts', which), { failed: t('restaurant.waiter.toast.failed') });

  // Called with a table that was found, since the button is not rendered otherwise. A guest's own
  // order goes to the restaurant page if the user may open it; without that right the table opens
  // like for any other alert.
  function open(alert: WaiterAlert, table: WaiterTable) {
    // A guest's dishes are not on the table's order before somebody accepts them. Typed in again, they would be cooked twice.
    if (alert.kind === 'qr_order' && mayOpen('/restaurant')) void navigate('/restaurant?qr=1');
    else onOpen(table);
    // Opening counts as having seen the alert. The request is not waited for, so a slow or failed
    // one does not hold up the table. An alert that was read earlier sends nothing.
    if (!alert.acknowledged_at) void acknowledge({ ids: [alert.id] });
  }

  return (
    <section className="waiter-list" aria-label={t('restaurant.waiter.alerts')}>
      {alerts.some((alert) => !alert.acknowledged_at) && (
        <Button type="button" block icon={CheckCheck} onClick={() => acknowledge({ all: true })}>
          {t('restaurant.waiter.ack_all')}
        </Button>
      )}
      {alerts.length === 0 && <EmptyState icon={BellOff} title={t('restaurant.waiter.no_alerts')} />}
      {alerts.map((alert) => {
        // Can be undefined, for an alert without a table or one outside this waiter's list. The
        // row then has no open button but can still be acknowledged.
        const table = tables.find(({ id }) => id === alert.table_id);
        // Changes the icon and its class, not the position: rows keep the order in which the
        // parent passes them.
        const urgent = alert.priority === 'high';
        return (
          <article key={alert.id} className={classes('card waiter-row', alert.acknowledged_at && 'read')}>
            <Icon icon={urgent ? BellRing : Bell} size={20} className={classes(urgent && 'urgent')} />
            <div>
              <strong>{alertTitle(alert)}</strong>
              {alert.body && <bdi>{alertBody(alert)}</bdi>}
              <small>{relative(alert.created_at)}</small>
            </div>
            <span className="waiter-row-end">
              {table && (
                <Button type="button" size="sm" onClick={() => open(alert, table)}>
                  {t('restaurant.waiter.open')}
                </Button>
              )}
              {!alert.acknowledged_at && (
                <Button
                  type="button"
                  size="sm"
                  variant="primary"
                  onClick={() => acknowledge({ ids: [alert.id] })}
                >
                  {t('restaurant.waiter.got_it')}
                </Button>
              )}
            </span>
          </article>
        );
      })}
    </section>
  );
}
