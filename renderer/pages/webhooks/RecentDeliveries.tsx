/*
 * Lists the recent deliveries of one webhook and keeps the list current while it is on screen. The
 * query loads them by webhook id, and an event about attempted deliveries makes it load again.
 */
import { useEffect } from 'react';

import type { WebhookDelivery } from '../../../main/services/webhooks/records.ts';
import { onEvent } from '../../core/calls.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { Loaded, TableSkeleton } from '../../kit/index.ts';

export function RecentDeliveries({ id }: { id: number }) {
  const { t } = useT();
  const query = useQuery('webhooks.deliveries', { id });
  const { revalidate } = query;
  // The event's content is not looked at, so an attempt for another webhook reloads this list too.
  // What onEvent returns serves as the effect's cleanup, which ends the subscription on unmount.
  useEffect(() => onEvent('event.webhookAttempted', revalidate), [revalidate]);
  return (
    <Loaded query={query} waiting={<TableSkeleton rows={2} cols={4} />}>
      {(deliveries) => (
        <ul className="webhook-deliveries" aria-label={t('settings.webhooks.recent')}>
          {deliveries.map((delivery) => (
            <Delivery key={delivery.id} {...delivery} />
          ))}
          {deliveries.length === 0 && <li>{t('settings.webhooks.nothing_sent_yet')}</li>}
        </ul>
      )}
    </Loaded>
  );
}

function Delivery({ event, created_at, status, response_status, attempts, last_error }: WebhookDelivery) {
  const { t, tk } = useT();
  // The number of tries is added from the second attempt on: 1 puts false in its place, 3 gives
  // the text for three tries. A status without a translation falls back to its raw code.
  const outcome = [
    tk(`settings.webhooks.status.${status}`, undefined, status),
    response_status,
    attempts > 1 && t('settings.webhooks.tries', { count: attempts }),
  ];
  // The event name and error text sit in bdi, so their writing direction cannot disturb the line
  // around them.
  return (
    <li className="webhook-delivery">
      <span>
        <bdi>{event}</bdi>
      </span>
      <span>{dateTime(created_at)}</span>
      <span>{dotted(...outcome)}</span>
      <span className="settings-note">
        <bdi>{last_error && storedText(last_error)}</bdi>
      </span>
    </li>
  );
}
