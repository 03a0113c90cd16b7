import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { OF_AN_ACT, writtenInAct } from '../../db/sameAct.ts';
import { notify } from '../notifications/notifications.ts';

/** What is paid once, by the expense that it names. */
const PAYMENTS = { expense_requisitions: 'spend', asset_repairs: 'pay' } as const;

/** Two computers that work apart and pay the same amount have paid the same bill. */
export const paymentAct = (table: keyof typeof PAYMENTS, uuid: string, amount: number) => [
  uuid,
  PAYMENTS[table],
  String(amount),
];

type Payment = { id: number; uuid: string; reference_no: string; amount: number; device_id: string };

/**
 * Two computers may have paid the same requisition or repair at different amounts. Only people know which was paid, so
 * both expenses stay until somebody deletes one.
 */
export function reportPaidTwice(ctx: ServiceContext): void {
  const tables = Object.keys(PAYMENTS) as (keyof typeof PAYMENTS)[];
  const named = [...tables, 'asset_maintenance_log'].map(
    (table) => `SELECT expense_id FROM ${table} WHERE expense_id IS NOT NULL`,
  );
  const others = ctx.db
    .prepare<Payment>(
      `SELECT id, uuid, reference_no, amount, device_id FROM expenses
       WHERE ${OF_AN_ACT} AND deleted_at IS NULL AND id NOT IN (${named.join(' UNION ALL ')})
         AND NOT EXISTS (SELECT 1 FROM notifications WHERE dedupe_key = 'paid-twice-' || expenses.uuid)`,
    )
    .all();
  if (others.length === 0) return;
  const paid = tables.flatMap((table) =>
    ctx.db
      .prepare<{ uuid: string; first: string }>(
        `SELECT own.uuid, e.reference_no AS first FROM ${table} own
         JOIN expenses e ON e.id = own.expense_id AND e.deleted_at IS NULL`,
      )
      .all()
      .map((row) => ({ ...row, table })),
  );
  for (const { id, uuid, reference_no: second, amount, device_id } of others) {
    const bill = paid.find(
      (of) => writtenInAct(ctx.db, 'expenses', paymentAct(of.table, of.uuid, amount)) === id,
    );
    if (!bill) continue;
    notify(ctx, {
      kind: 'expense_paid_twice',
      title: english('notifications.notice.paid_twice', { first: bill.first, second }),
      body: english('notifications.notice.paid_twice_help'),
      level: 'warning',
      entity: 'expense',
      entity_id: id,
      dedupe_key: `paid-twice-${uuid}`,
      push: isMadeHere(ctx, device_id),
    });
  }
}
