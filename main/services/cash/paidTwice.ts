import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { asSameAct, OF_AN_ACT } from '../../db/sameAct.ts';
import { postJournal } from '../ledger/posting.ts';
import { recordsLeft, takeBackLeftToCount } from './leftToCount.ts';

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
 * as cash short, but for a deposit that the other kept: that is no income then.
 */
export function bookCashPaidTwice(ctx: ServiceContext, entryIds: ReadonlySet<number>): void {
  const paidOut = ctx.db
    .prepare<PaidOut>(
      `SELECT e.uuid, e.reference_type, e.reference_id, m.shift_id, SUM(m.amount) AS amount, MIN(m.reason) AS reason
       FROM journal_entries e CROSS JOIN cash_movements m ON m.reference_type = replace(e.reference_type, '_reversal', '')
         AND m.reference_id = e.reference_id AND m.kind IN ('refund', 'cash_out')
       WHERE e.id IN (SELECT value FROM json_each(?)) AND NOT ${madeHere('e.device_id')}
         AND (e.${OF_AN_ACT} OR e.reference_type = 'gift_card')
       GROUP BY e.id ORDER BY e.uuid`,
    )
    .all(JSON.stringify([...entryIds]), ctx.deviceId);
  const bookedFor = ctx.db.prepare<Booked>(
    `SELECT e.uuid, TOTAL(l.credit) FILTER (WHERE l.posted_as = '1000' AND ${madeHere('e.device_id')}) AS cash_here,
       TOTAL(l.credit) FILTER (WHERE l.posted_as = '4300') AS kept
     FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
     WHERE e.reference_type = ? AND e.reference_id = ? GROUP BY e.id`,
  );
  const shortFor = ctx.db.prepare<{ amount: number }>(
    `SELECT l.credit AS amount FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '1000'
     WHERE e.uuid = ?`,
  );
  const givenBackHere = ctx.db.prepare(
    `SELECT 1 FROM cash_movements WHERE reference_type = ? AND reference_id = ? AND kind = 'refund'`,
  );
  for (const record of recordsLeft(ctx, entryIds))
    if (givenBackHere.get(record.reference_type, record.reference_id)) takeBackLeftOnce(ctx, record);
  const identityOf = (entry: string) => identityUuid('paid-twice', [entry, ctx.deviceId]);
  for (const { uuid, reference_type, reference_id, shift_id, reason, amount: paid } of paidOut) {
    if (shortFor.get(identityOf(uuid)) || takeBackLeftOnce(ctx, { reference_type, reference_id })) continue;
    // Cancelled work has an entry for each of its deposits, and some of ours may stand.
    const booked = bookedFor.all(ctx.deviceId, reference_type, reference_id);
    const amount = booked.reduce(
      (left, entry) => left - entry.cash_here - (shortFor.get(identityOf(entry.uuid))?.amount ?? 0),
      paid,
    );
    if (amount <= 0) continue;
    const kept = booked.find((entry) => entry.uuid === uuid)!.kept;
    postJournal(ctx, {
      uuid: identityOf(uuid),
      memo: reason,
      reference_type: 'cash_shift',
      reference_id: shift_id,
      lines: [...lossOf(amount, kept), { account: '1000', credit: amount }],
    });
  }
}

/** Another computer left to the count of a drawer what ours has given back itself: that is the same cash. */
const takeBackLeftOnce = (ctx: ServiceContext, record: Parameters<typeof takeBackLeftToCount>[1]) =>
  asSameAct(ctx, ['moved in a drawer'], () => takeBackLeftToCount(ctx, record));

/** What money that left twice costs: first the income that the shop had kept of a deposit, then cash that is short. */
export function lossOf(amount: number, kept: number) {
  const income = Math.min(amount, kept);
  return [
    { account: '4300', debit: income },
    { account: '6100', debit: amount - income },
  ];
}
