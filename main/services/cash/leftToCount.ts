import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { uuidOf } from '../../db/links.ts';
import { JOURNAL_REFERENCES } from '../../db/references.ts';
import { rowUuid } from '../../db/time.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { dayOf } from '../settings/clock.ts';
import type { CashShift } from './records.ts';

/** What cash was paid for. */
type Paid = { reference_type?: string; reference_id?: number };

/**
 * The drawer of another computer doesn't hear of what it paid, so its count books that as short, before or after this. Here the ledger takes
 * as much for over: otherwise the cash would leave it twice, and cost twice. An amount below 0 came in.
 */
export function leaveToCount(
  ctx: ServiceContext,
  { id, closed_at }: Pick<CashShift, 'id' | 'closed_at'>,
  { amount, reason, ...paid }: Paid & { amount: number; reason: string },
): void {
  postJournal(ctx, {
    uuid: entryFor(ctx, paid) ?? rowUuid(),
    entry_date: closed_at && dayOf(ctx, closed_at),
    memo: reason,
    reference_type: 'cash_shift',
    reference_id: id,
    lines: foundOver(amount),
  });
}

/** Call it where a record is taken back that may have been paid so. `most` is for a part of it. */
export function takeBackLeftToCount(ctx: ServiceContext, paid: Paid, most = Number.POSITIVE_INFINITY): void {
  const left = ctx.db
    .prepare<{ entry_date: string; memo: string; reference_id: number; over: number }>(
      `SELECT e.entry_date, e.memo, e.reference_id, l.debit AS over
       FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '1000' WHERE e.uuid = ?`,
    )
    .get(entryFor(ctx, paid));
  if (!left) return;
  const { over, ...entry } = left;
  postJournal(ctx, { ...entry, reference_type: 'cash_shift', lines: foundOver(-Math.min(over, most)) });
}

const foundOver = (amount: number) => [signedLine('1000', amount), signedLine('6100', -amount)];

/** It is named after the record, so that every computer finds it. */
function entryFor({ db }: ServiceContext, { reference_type = '', reference_id = 0 }: Paid): string | null {
  const uuid = uuidOf(db, JOURNAL_REFERENCES.get(reference_type) ?? 'journal_entries', reference_id);
  return uuid && identityUuid('left-to-count', [uuid]);
}
