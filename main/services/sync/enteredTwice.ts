import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { notify } from '../notifications/notifications.ts';

type TypedTable = 'expenses' | 'journal_entries';

const linesOf = (entry: string) =>
  `(SELECT json_group_array(account_id || ' ' || debit || ' ' || credit ORDER BY account_id, debit, credit)
    FROM journal_lines WHERE entry_id = ${entry}.id)`;

const TYPED = {
  expenses: {
    kind: 'expense_paid_twice',
    entity: 'expense',
    number: 'reference_no',
    // Cash that left two drawers was paid twice.
    sameAs: (table: string) => `p.expense_date = ${table}.expense_date AND p.amount = ${table}.amount
      AND p.category_id = ${table}.category_id AND (p.shift_id <> ${table}.shift_id) IS NOT TRUE`,
  },
  journal_entries: {
    kind: 'journal_entered_twice',
    entity: 'journal_entry',
    number: 'entry_no',
    sameAs: (table: string) => `${table}.reference_type = 'manual' AND p.reference_type = 'manual'
      AND p.entry_date = ${table}.entry_date AND p.memo = ${table}.memo AND ${linesOf('p')} = ${linesOf(table)}`,
  },
} as const;

/** `table` arrived here after `p`, which somebody had recorded later in the same words, without having heard of it. */
const sameAs = (of: TypedTable, table: string = of) =>
  `p.id < ${table}.id AND p.created_at > ${table}.created_at AND p.device_id <> ${table}.device_id
   AND p.deleted_at IS NULL AND ${table}.deleted_at IS NULL AND ${TYPED[of].sameAs(table)}`;

/** SQL for whether a record of the table may have been typed on two computers. */
export const maybeEnteredTwice = (table: TypedTable) =>
  `EXISTS (SELECT 1 FROM ${table} p WHERE ${sameAs(table)})`;

/** Two taxis may cost the same, so both records stay, and people are told where the later one was recorded. */
export function reportEnteredTwice(ctx: ServiceContext, table: TypedTable, ids: readonly number[]): void {
  const { kind, entity, number } = TYPED[table];
  const same = ctx.db
    .prepare<{ id: number; uuid: string; device_id: string; first: string; second: string }>(
      `SELECT p.id, p.uuid, p.device_id, e.${number} AS first, p.${number} AS second
       FROM ${table} e JOIN ${table} p ON ${sameAs(table, 'e')} WHERE e.id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify(ids));
  for (const { id, uuid, device_id, first, second } of same) {
    if (!isMadeHere(ctx, device_id)) continue;
    notify(ctx, {
      kind,
      title: english('notifications.notice.entered_twice', { first, second }),
      body: english('notifications.notice.entered_twice_help'),
      level: 'warning',
      entity,
      entity_id: id,
      dedupe_key: `entered-twice-${uuid}`,
    });
  }
}
