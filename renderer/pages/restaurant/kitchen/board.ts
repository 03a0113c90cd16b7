/*
 * Holds the rules of the kitchen board without drawing anything: the order of its columns, which
 * tickets are unseen or held back, and how a ticket's clock runs. The functions take the current
 * time as an argument and read no clock themselves, so the same input gives the same result.
 */
import type { KitchenTicket, Station } from '../../../../main/services/restaurant/records.ts';

/** The board's columns, and where the button of each moves a ticket. */
export const COLUMNS = [
  { status: 'new', next: 'preparing' },
  { status: 'preparing', next: 'ready' },
  { status: 'ready', next: 'completed' },
] as const;

export type Column = (typeof COLUMNS)[number];

export function isUnseen(ticket: KitchenTicket): boolean {
  return ticket.status === 'new' && !ticket.acknowledged_at;
}

/** The new tickets that must wait for an older one of their station. The list comes oldest first. */
export function heldBack(tickets: readonly KitchenTicket[], station: Station | undefined): Set<number> {
  // Without a station there is no queue to keep, and nothing is held back.
  if (station?.effective_queue_mode !== 'fifo') return new Set();
  // Relies on the order of the list. New tickets 7, 9 and 12 leave 7 free and hold back 9 and 12;
  // once 7 is accepted, 9 is free.
  const queue = tickets.filter((ticket) => ticket.status === 'new' && ticket.station_id === station.id);
  return new Set(queue.slice(1).map((ticket) => ticket.id));
}

const LONG_WAIT_SECONDS = 300;

export type TicketClock = {
  phase: 'waiting' | 'making' | 'done';
  elapsed: number;
  /** Seconds until the target; below 0 once it is missed. */
  left: number | null;
  tone: 'quiet' | 'ok' | 'warn' | 'bad';
};

type Timed = Pick<KitchenTicket, 'created_at' | 'accepted_at' | 'ready_at' | 'target_minutes'>;

export function secondsBetween(from: string, to: number): number {
  // Stops at 0, so a ticket stamped slightly ahead of this clock doesn't show a negative age.
  return Math.max(0, Math.floor((to - Date.parse(from)) / 1000));
}

export function ticketClock(
  { created_at, accepted_at, ready_at, target_minutes }: Timed,
  now: number,
): TicketClock {
  if (!accepted_at) {
    const elapsed = secondsBetween(created_at, now);
    return { phase: 'waiting', elapsed, left: null, tone: elapsed > LONG_WAIT_SECONDS ? 'warn' : 'quiet' };
  }
  const phase = ready_at ? 'done' : 'making';
  // Ends at `ready_at` once there is one, which freezes the clock of a finished ticket.
  const elapsed = secondsBetween(accepted_at, ready_at ? Date.parse(ready_at) : now);
  if (!target_minutes) return { phase, elapsed, left: null, tone: 'ok' };
  const target = target_minutes * 60;
  const left = target - elapsed;
  // With a target of 600 seconds, 120 left is "ok", 119 down to 0 is "warn" and -1 is "bad".
  return { phase, elapsed, left, tone: left < 0 ? 'bad' : left < target / 5 ? 'warn' : 'ok' };
}

/** "4:05", and "1:02:09" from an hour on. */
export function clockText(seconds: number): string {
  // Takes the remainder itself, so it serves seconds and minutes alike: 3729 seconds are 62
  // minutes, which give 1 hour, "02" and "09".
  const two = (value: number) => String(value % 60).padStart(2, '0');
  const minutes = Math.floor(seconds / 60);
  return minutes < 60
    ? `${minutes}:${two(seconds)}`
    : `${Math.floor(minutes / 60)}:${two(minutes)}:${two(seconds)}`;
}
