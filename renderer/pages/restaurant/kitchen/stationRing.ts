/*
 * Turns a station's ring settings and its unseen tickets into calls that start and stop the one
 * shared ringer.
 */
import { useEffect } from 'react';
import type { KitchenTicket, Station } from '../../../../main/services/restaurant/records.ts';
import { isRingTone, ringer } from '../../../features/ringer/index.ts';

export function ringLike(tone: string, volume: number, capMs: number): void {
  ringer.start({ sound: true, vibrate: false, volume, capMs, tone: isRingTone(tone) ? tone : 'bell' });
}

/** Rings while a station has unseen tickets, and afresh whenever they or its settings change. */
export function useStationRing(station: Station | undefined, unseen: readonly KitchenTicket[]): void {
  // A string compares by value, so a reload that brings the same tickets in a new array doesn't
  // start the ring again.
  const cause = station?.ring_enabled ? unseen.map((ticket) => ticket.id).join() : '';
  const { ring_tone = '', ring_volume = 0, ring_until_ack, ring_repeat_seconds = 0 } = station ?? {};
  const capMs = ring_until_ack ? Number.POSITIVE_INFINITY : ring_repeat_seconds * 1000;
  useEffect(() => {
    if (!cause) return;
    ringLike(ring_tone, ring_volume, capMs);
    // Runs before each new ring and when the board goes away; without it a ring that has no time
    // limit would outlast its cause.
    return () => ringer.stop();
  }, [cause, ring_tone, ring_volume, capMs]);
}
