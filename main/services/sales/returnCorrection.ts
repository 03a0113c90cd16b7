import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { dayOf } from '../settings/clock.ts';

/** A sale of which more came back than was sold. */
export type ReturnedTwice = {
  id: number;
  uuid: string;
  receipt_no: string;
  /** Its last return. */
  return_id: number;
  device_id: string;
  /** When that was, or when the sale was voided later. */
  returned_at: string;
};

export const memoOf = ({ receipt_no: number }: Pick<ReturnedTwice, 'receipt_no'>) =>
  english('notifications.notice.returned_twice', { number });

const PREFIX = 'returned-twice';
/** The entries that `correctReturns` has posted, on whichever computer. */
export const OF_A_CORRECTION = `uuid GLOB '${PREFIX}-*'`;

/** Below 0, it goes the other way. */
type Moved = { amount: number; from: '4000' | '5000'; to: '2350' | '1200' | '2100' };

/**
 * Writes and posts what puts the returns of a sale right. Every computer does it when it hears of them, and names it by
 * what it has found, so that it is done once.
 */
export function correctReturns(
  ctx: ServiceContext,
  sale: ReturnedTwice,
  found: readonly (string | number | null)[],
  { write, amount, from, to }: Moved & { write: () => void },
): void {
  const act = [sale.uuid, ...found];
  const uuid = identityUuid(PREFIX, act);
  // What another computer wrote may still be on its way.
  if (ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(uuid)) return;
  asSameAct(ctx, act, write);
  postJournal(ctx, {
    uuid,
    reference_type: 'sale_return',
    reference_id: sale.return_id,
    reverses: { reference_type: 'sale', reference_id: sale.id },
    entry_date: dayOf(ctx, sale.returned_at),
    memo: memoOf(sale),
    lines: [signedLine(to, amount), signedLine(from, -amount)],
  });
}
