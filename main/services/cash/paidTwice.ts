import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { OF_AN_ACT } from '../../db/sameAct.ts';
import { postJournal } from '../ledger/posting.ts';

type PaidOut = { shift_id: number; amount: number; reason: string; identity: string; kept: number };

/**
 * Two computers that worked apart may both have voided one sale. The ledger has that once, but each paid the customer
 * out of its own drawer. The computer whose entry gave way to the other's books what left its drawer as cash short, but
 * for a deposit that the other kept: that is no income then.
 */
export function bookCashPaidTwice(ctx: ServiceContext, entryIds: ReadonlySet<number>): void {
  const paidOut = ctx.db
    .prepare<PaidOut>(
      `SELECT m.shift_id, SUM(m.amount) AS amount, MIN(m.reason) AS reason, e.uuid AS identity,
         (SELECT COALESCE(SUM(credit), 0) FROM journal_lines WHERE entry_id = e.id AND posted_as = '4300') AS kept
       FROM (SELECT id, MIN(uuid) AS uuid, reference_type, reference_id FROM journal_entries
         WHERE id IN (SELECT value FROM json_each(?)) AND NOT ${madeHere('device_id')} AND ${OF_AN_ACT} GROUP BY 3, 4) e
       CROSS JOIN cash_movements m ON m.reference_type = replace(e.reference_type, '_reversal', '')
         AND m.reference_id = e.reference_id AND m.kind IN ('refund', 'cash_out')
       GROUP BY e.uuid`,
    )
    .all(JSON.stringify([...entryIds]), ctx.deviceId);
  for (const { shift_id, amount, reason, identity, kept } of paidOut) {
    const uuid = identityUuid('paid-twice', [identity, ctx.deviceId]);
    if (ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(uuid)) continue;
    postJournal(ctx, {
      uuid,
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
