import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { asSameAct, nextTime } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { audit } from '../audit/audit.ts';
import { dayOf } from '../settings/clock.ts';
import { correctCustomerAccount } from './correction.ts';

/** What these customers owed before the shop had this program, and the day on which it was taken over. */
export function openingDebts(
  ctx: ServiceContext,
  customerIds: readonly number[],
): Map<number, { owed: number; since: string }> {
  const debts = ctx.db
    .prepare<{ customer_id: number; owed: number; since: string }>(
      `SELECT customer_id, -SUM(amount) AS owed, MIN(created_at) AS since FROM customer_payments
       WHERE is_opening = 1 AND customer_id IN (SELECT value FROM json_each(?)) GROUP BY customer_id`,
    )
    .all(JSON.stringify(customerIds));
  return new Map(
    debts.map(({ customer_id, owed, since }) => [customer_id, { owed, since: dayOf(ctx, since) }]),
  );
}

export const openingDebt = (ctx: ServiceContext, id: number): number =>
  openingDebts(ctx, [id]).get(id)?.owed ?? 0;

/**
 * Takes a debt over from a notebook or an earlier program, or corrects it. It is no sale of this shop's books, so the other
 * side is equity. Two computers that enter the same debt have entered one.
 */
export function setOpeningDebt(
  ctx: ServiceContext,
  { id, uuid }: Pick<Tables['customers'], 'id' | 'uuid'>,
  owed: number,
): void {
  const before = openingDebt(ctx, id);
  if (owed === before) return;
  // Nobody at a till takes or pays out any money.
  const onAccount = ctx.db.prepare<{ id: number }>(
    `SELECT id FROM payment_methods WHERE kind = 'credit' ORDER BY id LIMIT 1`,
  );
  const act = nextTime(ctx.db, 'customer_payments', [uuid, 'owed before', String(before), String(owed)]);
  asSameAct(ctx, act, () =>
    correctCustomerAccount(ctx, {
      customer_id: id,
      amount: before - owed,
      payment_method_id: onAccount.get()?.id ?? null,
      note: english('finance.memo.owed_before'),
      created_at: now(),
      is_opening: true,
      account: '3000',
    }),
  );
  audit(ctx, 'customer.updated', 'customer', id, { owed_before: before }, { owed_before: owed });
}
