import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { OF_AN_ACT } from '../../db/sameAct.ts';
import { postJournal } from '../ledger/posting.ts';
import { endOf, uuidOfLeft, voidsLeft } from './leftToCount.ts';

type PaidOut = {
  uuid: string;
  reference_type: string;
  reference_id: number;
  shift_id: number;
  reason: string;
  amount: number;
};
type Booked = { uuid: string; cash_here: number; kept: number };

/**
 * Two computers that worked apart may both have voided one sale, or cancelled one gift card. The ledger has that once, but
 * each paid the customer out of its own drawer. The computer whose entry gave way to the other's books what left its drawer
 * as cash short, but for a deposit that the other kept: that is no income then. What the other left to the count of a drawer
 * is the same cash, and is taken back whichever entry gave way. So is what came out of no drawer there (`no_drawer`): whoever says
 * that mostly means that the till has given it back.
 */
export function bookCashPaidTwice(ctx: ServiceContext, entryIds: ReadonlySet<number>): void {
  const left = voidsLeft(ctx, entryIds);
  const paidOut = ctx.db
    .prepare<PaidOut>(
      `SELECT e.uuid, e.reference_type, e.reference_id, m.shift_id, SUM(m.amount) AS amount, MIN(m.reason) AS reason
       FROM journal_entries e CROSS JOIN cash_movements m ON m.reference_type = replace(e.reference_type, '_reversal', '')
         AND m.reference_id = e.reference_id AND m.kind IN ('refund', 'cash_out')
       WHERE e.id IN (SELECT value FROM json_each(?))
         AND (e.id IN (SELECT value FROM json_each(?)) OR e.no_drawer IS NULL AND NOT ${madeHere('e.device_id')})
         AND (e.${OF_AN_ACT} OR e.reference_type = 'gift_card')
       GROUP BY e.id ORDER BY e.uuid`,
    )
    .all(JSON.stringify([...entryIds, ...left]), JSON.stringify(left), ctx.deviceId);
  const bookedFor = ctx.db.prepare<Booked>(
    `SELECT e.uuid, TOTAL(l.credit) FILTER (WHERE l.posted_as = '1000' AND ${madeHere('e.device_id')}) AS cash_here,
       TOTAL(l.credit) FILTER (WHERE l.posted_as = '4300') AS kept
     FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
     WHERE e.reference_type = ? AND e.reference_id = ? GROUP BY e.id`,
  );
  const bookedAs = ctx.db.prepare<{ amount: number }>(
    `SELECT l.credit AS amount FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '1000'
     WHERE e.uuid = ?`,
  );
  for (const { uuid, reference_type, reference_id, shift_id, reason, amount: paid } of paidOut) {
    const leftAs = uuidOfLeft(ctx, { reference_type, reference_id });
    const isLeft = bookedAs.get(leftAs) !== undefined;
    const shortFor = (entry: string) =>
      `${leftAs}:${endOf(identityUuid('paid-twice', [entry, ctx.deviceId]))}`;
    if (bookedAs.get(shortFor(uuid))) continue;
    // Cancelled work has an entry for each of its deposits, and some of ours may stand.
    const booked = bookedFor.all(ctx.deviceId, reference_type, reference_id);
    const amount = booked.reduce(
      (rest, entry) =>
        rest - (isLeft ? 0 : entry.cash_here) - (bookedAs.get(shortFor(entry.uuid))?.amount ?? 0),
      paid,
    );
    if (amount <= 0) continue;
    const kept = booked.find((entry) => entry.uuid === uuid)!.kept;
    postJournal(ctx, {
      uuid: shortFor(uuid),
      memo: reason,
      reference_type: 'cash_shift',
      reference_id: shift_id,
      lines: [...lossOf(amount, kept), { account: '1000', credit: amount }],
    });
  }
}

/** What money that left twice costs: first the income that the shop had kept of a deposit, then cash that is short. */
export function lossOf(amount: number, kept: number) {
  const income = Math.min(amount, kept);
  return [
    { account: '4300', debit: income },
    { account: '6100', debit: amount - income },
  ];
}
