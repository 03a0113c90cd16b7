/** The "waiters" option, shared by the whole business. */
export type WaiterSettings = {
  /** Holds a waiter to their own tables on the restaurant's screens and at the till. */
  restrict_to_assigned: boolean;
  allow_claim: boolean;
  /** Minutes without a sign of life after which a waiter no longer counts as on the floor. */
  stale_minutes: number;
  alert_on_ready: boolean;
  nudge_auto: boolean;
  nudge_first_seconds: number;
  nudge_every_seconds: number;
  /** Automatic calls before the managers are told. */
  nudge_max: number;
  ring_sound: boolean;
  ring_volume: number;
  ring_vibrate: boolean;
};

export const WAITER_DEFAULTS: Readonly<WaiterSettings> = {
  restrict_to_assigned: true,
  allow_claim: true,
  stale_minutes: 10,
  alert_on_ready: true,
  nudge_auto: true,
  nudge_first_seconds: 60,
  nudge_every_seconds: 60,
  nudge_max: 3,
  ring_sound: true,
  ring_volume: 90,
  ring_vibrate: true,
};

/** The least time between two calls for the same ticket. */
export const NUDGE_MIN_GAP_SECONDS = 30;

export const WAITER_LIMITS = {
  stale_minutes: { min: 2, max: 120 },
  nudge_first_seconds: { min: 15, max: 1800 },
  nudge_every_seconds: { min: NUDGE_MIN_GAP_SECONDS, max: 1800 },
  nudge_max: { min: 0, max: 10 },
  ring_volume: { min: 0, max: 100 },
} as const;
