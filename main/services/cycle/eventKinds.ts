/*
 * Holds the kinds of events that staff can be told of, and decides which are on. The table of
 * defaults supplies the list of kinds, the check of a key and the fallback for a missing setting.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { EventKind, EventKindInfo } from './records.ts';

export const LARGE_DISCOUNT_PERCENT = 20;

/** Whether each kind is on until the settings say otherwise. The everyday ones are off. */
const ON_BY_DEFAULT: Record<EventKind, boolean> = {
  sale_completed: false,
  sale_voided: true,
  sale_refunded: true,
  large_discount: true,
  shift_opened: false,
  shift_closed_difference: true,
  low_stock: true,
  sync_failed: true,
};

export const NOTIFICATION_EVENTS = Object.keys(ON_BY_DEFAULT) as readonly EventKind[];

export function isEventKind(key: string): key is EventKind {
  // Looks at own keys alone, so an inherited name such as toString is no kind.
  return Object.hasOwn(ON_BY_DEFAULT, key);
}

export function isEventOn(kind: EventKind, toggles: Readonly<Record<string, boolean>>): boolean {
  // A stored false wins over a default of true.
  return toggles[kind] ?? ON_BY_DEFAULT[kind];
}

export function describeEventKinds(): EventKindInfo[] {
  return NOTIFICATION_EVENTS.map((key) => ({
    key,
    label: english(`notifications.event.${key}`),
    description: english(`notifications.event.${key}_hint`, { percent: LARGE_DISCOUNT_PERCENT }),
    default_enabled: ON_BY_DEFAULT[key],
  }));
}
