import type { ServiceContext } from '../../context.ts';
import type { NotPromise } from '../../db/driver.ts';
import { findRow } from '../../db/rows.ts';
import { asSameAct, nextTime } from '../../db/sameAct.ts';

type Transfer = {
  /** Where the payment is kept. */
  table: 'customer_payments' | 'deposit_receipts';
  /** The uuids of what is paid. */
  paid: readonly string[];
  amount: number;
  payment_method_id?: number | null | undefined;
  reference?: string | null | undefined;
};

/**
 * Two computers that worked apart may both record one bank transfer, which its reference tells from others. What each
 * writes for it is then the same. Cash that entered two drawers was paid twice.
 */
export function asSameTransfer<T extends NotPromise>(
  ctx: ServiceContext,
  { table, paid, amount, payment_method_id, reference }: Transfer,
  record: () => T,
): T {
  const method = findRow(ctx, 'payment_methods', payment_method_id ?? 0);
  const name = reference?.trim();
  if (!name || method?.kind === 'cash') return record();
  const transfer = [...paid, 'transfer', method?.uuid ?? '', String(amount), name];
  return asSameAct(ctx, nextTime(ctx.db, table, transfer), record);
}
