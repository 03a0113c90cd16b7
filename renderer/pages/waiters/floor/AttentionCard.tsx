/*
 * Shows food that is ready for one ticket and lets the waiter answer for it. Both answers go
 * through one helper, which may silence the ringer, runs the request and reports a failure.
 * Picking up concerns the ticket, while serving first fetches the order it belongs to. The card
 * does not remove itself: it goes when the parent no longer passes its alert.
 */
import { BellRing, Check, HandPlatter } from 'lucide-react';
import { call } from '../../../core/calls.ts';
import { dotted, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { ringer } from '../../../features/ringer/index.ts';
import { Button, Icon, useAttempt } from '../../../kit/index.ts';
import { alertBody, attentionTitle, type TicketAlert } from './alerts.ts';
import { useServe } from './useServe.ts';

type AttentionCardProps = {
  alert: TicketAlert;
  /** The only card: answering it silences the ringer without waiting for the request. */
  last: boolean;
};

/** One ticket's food at the pass. */
export function AttentionCard({ alert, last }: AttentionCardProps) {
  const { t } = useT();
  // Needs a whole order, but the alert carries just an id. That is why the served button fetches
  // the order before calling it.
  const serve = useServe();
  const { attempt } = useAttempt();
  // Without an order_id there is nothing to fetch, so the served button is left out and picking up
  // remains.
  const { ticket_id, order_id } = alert;
  // A ticket that names no station is shown under the general kitchen name, so the sentence has no
  // gap.
  const station = alert.station ?? t('restaurant.kitchen.default_station');

  // The work is passed as a function so that the ringer stops before the request begins. Serving
  // passes no done text, so this helper adds no success message of its own for it.
  function answer(work: () => Promise<unknown>, done?: string) {
    // With two cards open, answering one leaves the ringer alone because the other still waits. If
    // the request fails, the ringer is not started again here; the failure toast tells the waiter.
    if (last) ringer.stop();
    void attempt(work, { done, failed: t('restaurant.waiter.toast.failed') });
  }

  return (
    <article className="card waiter-call">
      <header>
        <Icon icon={BellRing} size={24} />
        <div>
          <h2>{attentionTitle(alert)}</h2>
          <p>
            {t(
              alert.nudge_no > 0 ? 'restaurant.waiter.ring.nudged_by' : 'restaurant.waiter.ring.ready_from',
              { station },
            )}
          </p>
        </div>
        <span>{relative(alert.created_at)}</span>
      </header>
      <div className="waiter-call-food">
        <small dir="auto">{dotted(alert.order_no, alertBody(alert))}</small>
        {alert.items && <strong dir="auto">{alert.items.replaceAll('× ', '×\u00a0')}</strong>}
      </div>
      <div className="waiter-buttons">
        <Button
          type="button"
          variant="primary"
          size="lg"
          icon={Check}
          onClick={() =>
            answer(() => call('waiter.pickUp', { ticket_id }), t('restaurant.waiter.ring.picked_up_done'))
          }
        >
          {t('restaurant.waiter.ring.picked_up')}
        </Button>
        {order_id && (
          <Button
            type="button"
            size="lg"
            icon={HandPlatter}
            onClick={() => answer(async () => serve(await call('waiter.order', { id: order_id })))}
          >
            {t('restaurant.waiter.ring.served')}
          </Button>
        )}
      </div>
    </article>
  );
}
