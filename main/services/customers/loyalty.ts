import { tierFor } from '../../../shared/customers/loyalty.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import type { LoyaltyKind, LoyaltyTransaction } from './records.ts';
import { storedCustomer } from './storedCustomer.ts';

const HISTORY_LENGTH = 200;

/**
 * The only writer of loyalty points; call it in the transaction of the sale or void. It does nothing for the walk-in
 * customer, and leaves the audit entry to its caller.
 */
export function applyPoints(
  ctx: ServiceContext,
  customerId: number,
  points: number,
  kind: LoyaltyKind,
  ref: { type: string; id: number } | null = null,
  note: string | null = null,
): void {
  if (!points) return;
  const customer = ctx.db
    .prepare<Pick<Tables['customers'], 'loyalty_points' | 'lifetime_points'>>(
      'SELECT loyalty_points, lifetime_points FROM customers WHERE id = ? AND is_walk_in = 0',
    )
    .get(customerId);
  if (!customer) return;
  const loyalty_points = customer.loyalty_points + points;
  // What returned goods had earned may be spent already. Later purchases make up for it, and can be voided all the same.
  const mayOwe =
    points > 0 ||
    (kind === 'earn' && ref && (ref.type === 'sale' || !hasSpentSince(ctx, customerId, ref.id)));
  if (loyalty_points < 0 && !mayOwe) throw invalid(msg('errors.customers.customer_does_not_enough_points'));
  // Points that come back after a void were counted when they were earned.
  const counted = { earn: points, redeem: 0, adjust: Math.max(points, 0) }[kind];
  const lifetime_points = customer.lifetime_points + counted;
  updateRow(ctx, 'customers', customerId, {
    loyalty_points,
    lifetime_points,
    tier: tierFor(lifetime_points),
  });
  const entry = {
    customer_id: customerId,
    kind,
    points,
    reference_type: ref?.type,
    reference_id: ref?.id,
    note,
  };
  insertRow(ctx, 'loyalty_transactions', { ...entry, created_at: now() });
}

function hasSpentSince({ db }: ServiceContext, customerId: number, saleId: number): boolean {
  const later = `SELECT id FROM sales WHERE customer_id = ? AND id > ? AND points_redeemed > 0 AND status <> 'voided'`;
  return db.prepare(later).get(customerId, saleId) !== undefined;
}

export function loyaltyHistory(ctx: ServiceContext, { id }: { id: number }): LoyaltyTransaction[] {
  return ctx.db
    .prepare<LoyaltyTransaction>(
      `SELECT id, kind, points, note, created_at FROM loyalty_transactions
       WHERE customer_id = ? ORDER BY id DESC LIMIT ${HISTORY_LENGTH}`,
    )
    .all(id);
}

export function adjustPoints(
  ctx: ServiceContext,
  { customer_id, points, note }: ChannelData<'customers.adjustPoints'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const { is_walk_in, loyalty_points } = storedCustomer(ctx, customer_id);
    if (is_walk_in) throw invalid(msg('errors.customers.walk_in_has_no_points'));
    if (points === 0) return;
    applyPoints(ctx, customer_id, points, 'adjust', null, note || null);
    const after = { loyalty_points: loyalty_points + points, points, note };
    audit(ctx, 'customer.points_adjusted', 'customer', customer_id, { loyalty_points }, after);
  });
}
