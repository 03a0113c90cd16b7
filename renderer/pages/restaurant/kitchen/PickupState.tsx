/*
 * Tracks ready food until a waiter fetches it, and lets the kitchen call the waiters again. The
 * hook works out whether a call is offered and how long it must still wait; the component takes
 * that result as a prop and draws it beside the pickup's state. Both measure against the now they
 * are given, so the countdown moves only as the caller renders with a newer time.
 */
import { BellRing } from 'lucide-react';
import type { PickupState as Pickup } from '../../../../main/services/waiters/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { StatusTone } from '../../../../shared/statuses.ts';
import { NUDGE_MIN_GAP_SECONDS } from '../../../../shared/waiters/settings.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, Tag, useAttempt, useToast } from '../../../kit/index.ts';
import { secondsBetween } from './board.ts';

/** Calling the waiters again for food at the pass. */
export function useNudge(pickup: Pickup | undefined, table: string, now: number) {
  const { t } = useT();
  const { push } = useToast();
  const { attempt, busy } = useAttempt();
  const allowed = useApp((app) => app.can('kds.use') || app.can('waiter.manage'));
  // No call is offered without the right, without a pickup, or once the food has been fetched.
  const offered = allowed && pickup !== undefined && !pickup.picked_up_at;
  // Counts from the last call, or from the moment the food was ready if there has been none, so
  // the first call has to wait out the gap too.
  const since = pickup ? secondsBetween(pickup.last_nudge_at ?? pickup.ready_at, now) : 0;
  // With a gap of 60 seconds and 45 gone by, 15 remain. After 80 seconds the difference is -20,
  // which is held at 0 so that the button opens.
  const wait = Math.max(0, NUDGE_MIN_GAP_SECONDS - since);

  async function callWaiters() {
    if (!pickup) return;
    // A call that reaches nobody is not a failure. It succeeds with a count of 0 and gets a
    // warning instead of the success message.
    const { delivered_to } = await call('waiters.nudge', { ticket_id: pickup.ticket_id });
    if (delivered_to > 0) push({ title: t('restaurant.kds.nudge.sent', { table }), level: 'success' });
    else push({ title: t('restaurant.kds.nudge.nobody'), level: 'warning' });
  }

  const send = () => attempt(callWaiters, { failed: t('restaurant.kds.nudge.failed') });
  return { offered, wait, possible: offered && wait === 0 && !busy, send };
}

type Props = { pickup: Pickup; now: number; nudge: ReturnType<typeof useNudge> };

/** How ready food is getting to its table. */
export function PickupState({ pickup, now, nudge }: Props) {
  const translator = useT();
  const { t } = translator;
  const [tone, state] = stateOf(translator, pickup);
  // Rounded down to whole minutes, so 119 seconds still reads as 1 minute.
  const minutes = Math.floor(secondsBetween(pickup.ready_at, now) / 60);
  return (
    <div className="ticket-pickup">
      {!pickup.picked_up_at && <strong>{t('restaurant.kds.nudge.waiting', { minutes })}</strong>}
      <Tag tone={tone}>{state}</Tag>
      {pickup.nudges > 0 && (
        <span>
          {dotted(t('restaurant.kds.nudge.count', { count: pickup.nudges }), pickup.last_nudge_by_name)}
        </span>
      )}
      {nudge.offered && (
        <Button block icon={BellRing} disabled={!nudge.possible} onClick={nudge.send}>
          {nudge.wait > 0
            ? t('restaurant.kds.nudge.again_in', { seconds: nudge.wait })
            : t('restaurant.kds.nudge.button')}
        </Button>
      )}
    </div>
  );
}

/**
 * Gives the colour and text for the first state that applies. Being fetched outranks an earlier
 * escalation, and an escalation outranks the question of who was told.
 */
function stateOf({ t }: Translator, pickup: Pickup): [StatusTone, string] {
  const { recipients } = pickup;
  if (pickup.picked_up_at)
    return ['ok', t('restaurant.kds.nudge.state.picked_up', { name: pickup.picked_up_by_name ?? '—' })];
  if (pickup.escalated_at) return ['bad', t('restaurant.kds.nudge.state.escalated')];
  if (recipients.length === 0) return ['bad', t('restaurant.kds.nudge.state.nobody')];
  // Acknowledging counts as having seen it, even if no time of seeing is recorded.
  const aware = recipients.filter((waiter) => waiter.seen_at || waiter.acknowledged_at);
  // Names those who know of the food, or everyone told if none of them has looked yet. With three
  // recipients and one who has seen it, only that one is named.
  const names = (aware.length > 0 ? aware : recipients).map((waiter) => waiter.full_name).join(', ');
  return [
    'warn',
    t(aware.length > 0 ? 'restaurant.kds.nudge.state.seen' : 'restaurant.kds.nudge.state.sent', { names }),
  ];
}
