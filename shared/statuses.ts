/** How a record stands: done and well, waiting for somebody, gone wrong, or under way. The rest is neutral. */
export type StatusTone = 'ok' | 'warn' | 'bad' | 'info' | 'neutral';

/**
 * Statuses are listed by tone, separated by any white space, so line breaks and indentation carry
 * no meaning. The Record type demands an entry for each tone.
 */
const words: Readonly<Record<StatusTone, string>> = {
  ok: `
    active accepted approved available cleared collected completed confirmed connected counted deposited
    delivered done free fulfilled in in_stock issued ok paid passed posted published ready received redeemed
    repaired resolved return sent served success synced verified won
  `,
  warn: `
    awaiting_approval awaiting_parts awaiting_payment expiring held on_hold late low_stock part_paid partial
    partially_paid partially_received partially_refunded pending pending_approval queued reserved short
    suspended unpaid waiting warning
  `,
  bad: `
    absent blocked bounced cancelled damaged declined disconnected error expired failed lost no_show
    out_of_stock overdue refunded rejected reversed stopped void voided write_off
  `,
  info: `
    adjustment arrived booked counting cutting dispatched fitting in_progress in_transit new occupied open
    ordered packed picked picking planned preparing processing running scheduled sending shipped started
    submitted transfer transfer_in transfer_out washing working
  `,
  neutral: 'archived closed draft inactive none off out sale skipped',
};

/**
 * Turns the lists round into a lookup from status to tone. Trimming comes first because the
 * template strings begin and end with line breaks, which would otherwise yield empty statuses. A
 * word listed under two tones would take the later one.
 */
const tones = new Map(
  (Object.keys(words) as StatusTone[]).flatMap((tone) =>
    words[tone]
      .trim()
      .split(/\s+/)
      .map((status) => [status, tone] as const),
  ),
);

export const STATUSES: readonly string[] = [...tones.keys()];

/**
 * An unlisted status counts as neutral instead of failing, and the match is exact, including case
 * and underscores.
 */
export function statusTone(status: string): StatusTone {
  return tones.get(status) ?? 'neutral';
}

/** "in_progress" as "In progress". */
export function statusInEnglish(status: string): string {
  // All underscores are replaced, so "out_of_stock" becomes "Out of stock"; an empty status stays
  // empty.
  const text = status.replaceAll('_', ' ');
  return text.charAt(0).toUpperCase() + text.slice(1);
}
