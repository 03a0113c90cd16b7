import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { JOURNAL_REFERENCES } from '../../db/references.ts';
import { digitsInAct } from '../../db/sameAct.ts';
import { rowUuid } from '../../db/time.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { dayOf } from '../settings/clock.ts';
import type { CashMovement, CashShift } from './records.ts';

/** How the uuids of these entries begin. With that of a record and their end, they are short enough for a sync server. */
const LEFT = 'left-';
const TAKEN_OUT = ':taken-';
export const endOf = (uuid: string) => uuid.slice(-12);

/** What cash was paid for. */
type Paid = { reference_type?: string; reference_id?: number };

/**
 * The drawer of another computer may be counted before that hears of what it paid, and books it as short. So the ledger takes as much for
 * over: otherwise the cash would leave it twice, and cost twice. A drawer that is still open takes it out by itself (`leftFor`). An amount
 * below 0 came in.
 */
export function leaveToCount(
  ctx: ServiceContext,
  { id, closed_at }: Pick<CashShift, 'id' | 'closed_at'>,
  { amount, reason, ...paid }: Paid & { amount: number; reason: string },
): void {
  postJournal(ctx, {
    uuid: uuidOfLeft(ctx, paid) ?? rowUuid(),
    entry_date: closed_at && dayOf(ctx, closed_at),
    memo: reason,
    reference_type: 'cash_shift',
    reference_id: id,
    lines: foundOver(amount),
  });
}

/** Call it where a record is taken back that may have been paid so, and returns whether it was. `most` is for a part of it. */
export function takeBackLeftToCount(
  ctx: ServiceContext,
  paid: Paid,
  most = Number.POSITIVE_INFINITY,
): boolean {
  const left = ctx.db
    .prepare<{ entry_date: string; memo: string; reference_id: number; over: number }>(
      `SELECT e.entry_date, e.memo, e.reference_id, l.debit - l.credit AS over
       FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '1000' WHERE e.uuid = ?`,
    )
    .get(uuidOfLeft(ctx, paid));
  if (!left) return false;
  const { over, ...entry } = left;
  const act = endOf(digitsInAct(ctx.db, 'taken back') ?? rowUuid());
  postJournal(ctx, {
    ...entry,
    uuid: `${uuidOfLeft(ctx, paid)}:${act}`,
    reference_type: 'cash_shift',
    lines: foundOver(-Math.min(over, most)),
  });
  return true;
}

/** The voids whose cash these entries have left to a count, by the ids of their own entries. */
export function voidsLeft({ db }: ServiceContext, entryIds: ReadonlySet<number>): number[] {
  const voids = ['sale_reversal', 'customer_payment', 'deposit_receipt_reversal', 'gift_card'].map(
    (type) =>
      `SELECT e.id FROM entered CROSS JOIN ${JOURNAL_REFERENCES.get(type)} r USING (uuid)
       CROSS JOIN journal_entries e ON e.reference_type = '${type}' AND e.reference_id = r.id`,
  );
  return db
    .prepare<{ id: number }>(
      `WITH entered AS MATERIALIZED (
         SELECT substr(uuid, ${LEFT.length + 1}) AS uuid FROM journal_entries
         WHERE id IN (SELECT value FROM json_each(?)) AND uuid GLOB '${LEFT}*'
       ) ${voids.join(' UNION ALL ')}`,
    )
    .all(JSON.stringify([...entryIds]))
    .map(({ id }) => id);
}

/**
 * What an open drawer has paid as others have entered on other computers, by record: the movements that it gets once it is counted.
 * Corrections of expenses leave the drawer alone, and say in their own entries what its count will find. Of a closed one, it is what was
 * entered since, of which its count was short.
 */
export function leftFor({ db }: ServiceContext, shiftId: number, status: 'open' | 'closed' = 'open'): Left[] {
  return db
    .prepare<Left>(
      `WITH entered AS MATERIALIZED (
         SELECT id, memo, created_at, entry_date, uuid FROM journal_entries
         WHERE reference_type = 'cash_shift' AND uuid GLOB '${LEFT}*' AND uuid NOT GLOB '*:*'
           AND reference_id = (SELECT id FROM cash_shifts WHERE id = ? AND status = ?)
       ), entries AS (
         SELECT id, uuid FROM entered
         UNION SELECT e.id, o.uuid FROM entered o CROSS JOIN journal_entries e ON e.uuid > o.uuid || ':' AND e.uuid < o.uuid || ';'
         UNION SELECT e.id, o.uuid FROM entered o CROSS JOIN expenses x ON x.uuid = substr(o.uuid, ${LEFT.length + 1})
         CROSS JOIN journal_entries e ON e.reference_type IN ('expense', 'expense_reversal') AND e.reference_id = x.id
       ), paid AS (
         SELECT uuid, SUM(l.credit - l.debit) AS amount
         FROM entries CROSS JOIN journal_lines l ON l.entry_id = entries.id AND l.posted_as = '6100' GROUP BY uuid
       )
       SELECT uuid, -id AS id, created_at, entry_date, memo AS reason, iif(amount > 0, 'cash_out', 'cash_in') AS kind,
         ABS(amount) AS amount
       FROM paid JOIN entered USING (uuid) WHERE amount <> 0 ORDER BY created_at`,
    )
    .all(shiftId, status);
}

type Left = Pick<CashMovement, 'id' | 'created_at' | 'amount'> & {
  uuid: string;
  entry_date: string;
  reason: string;
  kind: 'cash_in' | 'cash_out';
};

/** Below 0, it came in after all. */
export const leftDrawer = ({ kind, amount }: Pick<Left, 'kind' | 'amount'>) =>
  kind === 'cash_out' ? amount : -amount;

/** The drawer is counted with it after all, so it is neither over nor short, on the day on which it was taken for over. */
export function bookAsTaken(ctx: ServiceContext, shiftId: number, left: Left): void {
  postJournal(ctx, {
    uuid: `${left.uuid}${TAKEN_OUT}${endOf(rowUuid())}`,
    entry_date: left.entry_date,
    memo: left.reason,
    reference_type: 'cash_shift',
    reference_id: shiftId,
    lines: foundOver(-leftDrawer(left)),
  });
}

/** SQL for how much of a shift's `cash_out` others had entered, or of its `cash_in` where the side is "credit". */
export const enteredElsewhere = (side: 'debit' | 'credit') =>
  `(SELECT TOTAL(l.${side}) FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
  WHERE e.reference_type = 'cash_shift' AND e.reference_id = cash_shifts.id AND e.uuid GLOB '${LEFT}*${TAKEN_OUT}*' AND l.posted_as = '6100')`;

const foundOver = (amount: number) => [signedLine('1000', amount), signedLine('6100', -amount)];

/** Whether what a record paid or took is counted by the drawer of another computer. */
export const isLeftToCount = (ctx: ServiceContext, paid: Paid) =>
  ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(uuidOfLeft(ctx, paid)) !== undefined;

/** It is named after the record, so that every computer finds it. What takes it back has more after a ":". */
export function uuidOfLeft(
  { db }: ServiceContext,
  { reference_type = '', reference_id = 0 }: Paid,
): string | null {
  const uuid = uuidOf(db, JOURNAL_REFERENCES.get(reference_type) ?? 'journal_entries', reference_id);
  return uuid && LEFT + uuid;
}
