import type { ServiceContext } from '../../context.ts';
import { today } from '../../db/time.ts';
import { pick } from '../../pick.ts';
import { storedCustomer } from '../customers/customers.ts';
import { letterhead } from '../documents/letterhead.ts';
import { ownerClause } from '../users/visibility.ts';
import { customerReceivable } from './receivables.ts';
import type { StatementCustomer } from './records.ts';

/** What the printed statement, its plain text and its e-mail are rendered from. */
export function statementContext(ctx: ServiceContext, customerIds: readonly number[]) {
  return {
    ...letterhead(ctx),
    customers: customerIds.map((id) => statementCustomer(ctx, id)),
    date: today(),
  };
}

function statementCustomer(ctx: ServiceContext, id: number): StatementCustomer {
  return {
    ...pick(storedCustomer(ctx, id), ['name', 'code', 'phone', 'email', 'address']),
    ...pick(customerReceivable(ctx, id), ['balance', 'ageing', 'open']),
    payments: recentAccountPayments(ctx, id),
  };
}

/** Newest first, and only those that the asking person may see. */
function recentAccountPayments(
  ctx: ServiceContext,
  customerId: number,
  limit = 10,
): StatementCustomer['payments'] {
  const owner = ownerClause(ctx, 'payment', 'p.user_id');
  return ctx.db
    .prepare<StatementCustomer['payments'][number]>(
      `SELECT p.id, p.receipt_no, p.created_at, m.name AS method, p.amount
       FROM customer_payments p LEFT JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE p.customer_id = ? AND ${owner.sql} ORDER BY p.created_at DESC, p.id DESC LIMIT ?`,
    )
    .all(customerId, ...owner.params, limit);
}
