import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { asSameAct, nextTime } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { audit } from '../audit/audit.ts';
import { correctCustomerAccount } from './correction.ts';

/** What a customer owed before the shop had this program. */
export function openingDebt({ db }: ServiceContext, customerId: number): number {
  return db
    .prepare<{ owed: number }>(
      'SELECT 0 - TOTAL(amount) AS owed FROM customer_payments WHERE customer_id = ? AND is_opening = 1',
    )
    .get(customerId)!.owed;
}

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
