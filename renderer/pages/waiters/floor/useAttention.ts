/*
 * Turns changes in a waiter's alert list into sound, vibration, browser notifications and a
 * flashing page title. Both exported hooks get the whole list and keep in a ref what they have
 * already signalled, so a refresh that brings the same alerts stays quiet. Alerts with a ticket go
 * to the ringing and the others to the cue, so none of them does both. A null list means that
 * nothing has loaded yet and leaves that memory as it is.
 */
import { useEffect, useRef } from 'react';
import type { WaiterAlert, WaiterFloorView } from '../../../../main/services/waiters/records.ts';
import { dotted } from '../../../core/formatting.ts';
import { RING_VIBRATION, ringer, useRinger, vibrate } from '../../../features/ringer/index.ts';
import { playCue } from '../../../kit/index.ts';
import { motionAllowed } from '../../../theme/motion.ts';
import { alertBody, alertTitle, attentionTitle, waitingAtPass } from './alerts.ts';

const MOST_NOTIFICATIONS = 3;

/** One cue for alerts that arrive while the page is open. Alerts about ready food ring instead. */
export function useAlertCues(alerts: readonly WaiterAlert[] | null): void {
  // Null until a first list has loaded. That list only sets the baseline, so alerts that were open
  // before the page was give no cue.
  const knownIds = useRef<Set<number> | null>(null);
  useEffect(() => {
    if (!alerts) return;
    const known = knownIds.current;
    knownIds.current = new Set(alerts.map((alert) => alert.id));
    const fresh = alerts.filter(
      (alert) => known && !known.has(alert.id) && !alert.acknowledged_at && !alert.ticket_id,
    );
    if (fresh.length === 0) return;
    const urgent = fresh.some((alert) => alert.priority === 'high');
    playCue(urgent ? 'warning' : 'notification');
    vibrate(urgent ? [220, 90, 220, 90, 220] : 160);
    for (const alert of fresh.slice(0, MOST_NOTIFICATIONS)) {
      notifyIfHidden(alertTitle(alert), { body: alertBody(alert), tag: `waiter-${alert.id}` });
    }
  }, [alerts]);
}

/** Rings for every new call from the pass, and stops when nothing waits any more. */
export function useRingingAtPass(
  alerts: readonly WaiterAlert[] | null,
  ring: WaiterFloorView['ring'] | undefined,
): void {
  const rungUpTo = useRef(0);
  useEffect(() => {
    if (!alerts || !ring) return;
    const [newest] = waitingAtPass(alerts).sort((a, b) => b.id - a.id);
    if (!newest) ringer.stop();
    // Ids up to the last one rung stay silent. After a ring for 44, a pickup that leaves only 41
    // waiting does not ring again, while a new 47 does.
    if (!newest || newest.id <= rungUpTo.current) return;
    rungUpTo.current = newest.id;
    ringer.start(ring);
    notifyIfHidden(attentionTitle(newest), {
      body: dotted(newest.station, newest.items) || alertBody(newest),
      tag: `ticket-${newest.ticket_id}`,
      requireInteraction: true,
      renotify: true,
      silent: false,
      vibrate: ring.vibrate ? RING_VIBRATION : undefined,
    });
  }, [alerts, ring]);
  useEffect(
    () => () => {
      // Refs outlive a rerun of the effects, as in React's Strict Mode, and a call still waiting
      // would then stay silent without this reset.
      rungUpTo.current = 0;
      ringer.stop();
    },
    [],
  );

  const { ringing } = useRinger();
  const [first] = waitingAtPass(alerts ?? []);
  useFlashingTitle(ringing && first ? attentionTitle(first) : null);
}

function useFlashingTitle(title: string | null): void {
  useEffect(() => {
    if (!title) return;
    // The cleanup puts this title back before the next run reads it, so one alert's title is never
    // saved as the page's own. Without motion the alert's title simply stands still.
    const own = document.title;
    document.title = title;
    const flash = () => {
      document.title = document.title === own ? title : own;
    };
    const timer = motionAllowed() ? setInterval(flash, 1000) : undefined;
    return () => {
      clearInterval(timer);
      document.title = own;
    };
  }, [title]);
}

function notifyIfHidden(
  title: string,
  options: NotificationOptions & { renotify?: boolean; vibrate?: number[] },
): void {
  try {
    if (document.hidden && Notification.permission === 'granted') new Notification(title, options);
  } catch {
    // Some browsers have no notifications; the card and the ringing remain.
  }
}
