/**
 * Gives a status word the tone in which it is shown. The words stand in one text per tone, which
 * is split once, when the module loads, into a map that `statusTone` then reads. `accent` is a
 * tone that no status can have, which the narrower return type makes plain to callers.
 */
export type Tone = 'ok' | 'warn' | 'bad' | 'info' | 'accent' | 'neutral';
type StatusTone = Exclude<Tone, 'accent'>;

/** Done and well; waiting for somebody; gone wrong; under way. Everything else is neutral. */
const statuses: Record<Exclude<StatusTone, 'neutral'>, string> = {
  ok: `
    active accepted approved available cleared closed_balanced collected completed confirmed connected
    counted current deposited delivered done free fulfilled healthy in in_stock issued open_now paid passed
    posted present published ready received redeemed repaired resolved return returned_to_stock sent served
    signed success synced verified won
  `,
  warn: `
    awaiting_approval awaiting_parts awaiting_payment expiring held hold late low low_stock on_hold
    overdue_soon part_paid partial partially_paid partially_received partially_refunded pending
    pending_approval queued reserved review short suspended unpaid waiting warning
  `,
  bad: `
    absent blocked bounced cancelled damaged declined disconnected dishonoured error expired failed lost
    no_show out_of_stock overdue refunded rejected reversed stopped void voided write_off
  `,
  info: `
    adjustment arrived booked counting cutting dispatched fitting in_progress in_transit new occupied open
    ordered packed picked picking planned preparing processing published running scheduled sending shipped
    started submitted transfer transfer_in transfer_out washing working
  `,
};

/**
 * Without `trim`, the line breaks around each text would add an empty string as a status. A word
 * listed under two tones would keep the later one, as a map overwrites.
 */
const tones = new Map<string, StatusTone>(
  (Object.keys(statuses) as (keyof typeof statuses)[]).flatMap((tone) =>
    statuses[tone]
      .trim()
      .split(/\s+/)
      .map((status) => [status, tone] as const),
  ),
);

/**
 * The match is exact, case included: `paid` is `ok`, while `Paid` or an unlisted word is
 * `neutral`.
 */
export function statusTone(status: string): StatusTone {
  return tones.get(status) ?? 'neutral';
}
