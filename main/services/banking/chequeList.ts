/*
 * Reads cheques as a filtered list, singly or summed up. The list and the single read share one
 * SELECT, so both give the same columns. The list and the summary apply the owner's limit in their
 * SQL; getCheque applies none, and the status changes use it to load a cheque before and after.
 */
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { IS_VOIDED } from '../receivables/paymentSources.ts';
import { beginningOf, today } from '../settings/clock.ts';
import { ownerClause } from '../users/visibility.ts';
import type { Cheque, ChequeSummary } from './records.ts';

/**
 * The names come from subqueries, so a cheque without a bank account or approver keeps its row,
 * with null for the name. For an issued cheque payment_voided is 0.
 */
const SELECT = `SELECT c.*, (SELECT name FROM bank_accounts WHERE id = c.bank_account_id) AS bank_account_name,
    (SELECT full_name FROM users WHERE id = c.recorded_by) AS recorded_by_name,
    (SELECT full_name FROM users WHERE id = c.approved_by) AS approved_by_name,
    c.direction = 'received' AND EXISTS (
      SELECT 1 FROM customer_payments p WHERE p.id = c.payment_id AND ${IS_VOIDED}) AS payment_voided
  FROM cheques c`;

/**
 * Needs the cheques table to be named c in the query around it.
 */
const IS_OPEN = `c.status IN ('pending', 'deposited')`;

/** At most 500, the latest due date first. */
export function listCheques(ctx: ServiceContext, query: ChannelData<'cheques.list'>): Cheque[] {
  const { conditions, params, where } = filters('c.deleted_at IS NULL');
  const owner = ownerClause(ctx, 'cheque', 'c.recorded_by');
  where(owner.sql, ...owner.params);
  if (query.direction) where('c.direction = ?', query.direction);
  // "open" is no stored status but stands for both pending and deposited.
  if (query.status === 'open') where(IS_OPEN);
  else if (query.status) where('c.status = ?', query.status);
  if (query.customer_id) where('c.customer_id = ?', query.customer_id);
  if (query.supplier_id) where('c.supplier_id = ?', query.supplier_id);
  if (query.search) {
    // "_" and "%" stay wildcards here: they stand for the digits of a number that can't be read.
    const found = `%${query.search}%`;
    // One value for each of the three placeholders. A null memo doesn't stop a match on the number
    // or the name.
    where('(c.cheque_no LIKE ? OR c.party_name LIKE ? OR c.memo LIKE ?)', found, found, found);
  }
  return ctx.db
    .prepare<Cheque>(
      `${SELECT} WHERE ${conditions.join(' AND ')} ORDER BY c.due_date DESC, c.id DESC LIMIT 500`,
    )
    .all(...params);
}

export function getCheque(ctx: ServiceContext, id: number): Cheque {
  const cheque = ctx.db.prepare<Cheque>(`${SELECT} WHERE c.id = ? AND c.deleted_at IS NULL`).get(id);
  if (!cheque) throw notFound(msg('errors.cheques.missing'));
  return cheque;
}

export function chequeSummary(ctx: ServiceContext): ChequeSummary {
  const owner = ownerClause(ctx, 'cheque', 'c.recorded_by');
  const inHand = `c.direction = 'received' AND ${IS_OPEN}`;
  const unpresented = `c.direction = 'issued' AND c.status = 'pending'`;
  // On 2026-09-10 this is the beginning of 2026-08-11, while due_soon counts up to 2026-09-17.
  // Overdue cheques are in due_soon as well, since it has no lower bound.
  const thirtyDaysAgo = beginningOf(ctx, addDays(today(ctx), -30));
  // The values must follow the order of the placeholders: due date, bounce, then owner. Without
  // any matching cheque there is still one row, with sums and counts of 0.
  return ctx.db
    .prepare<ChequeSummary>(
      `SELECT TOTAL(amount) FILTER (WHERE ${inHand}) AS in_hand, COUNT(*) FILTER (WHERE ${inHand}) AS in_hand_count,
         TOTAL(amount) FILTER (WHERE ${unpresented}) AS unpresented,
         COUNT(*) FILTER (WHERE ${unpresented}) AS unpresented_count,
         COUNT(*) FILTER (WHERE ${IS_OPEN} AND due_date <= ?) AS due_soon,
         COUNT(*) FILTER (WHERE status = 'bounced' AND bounced_at >= ?) AS bounced_30d
       FROM cheques c WHERE status IN ('pending', 'deposited', 'bounced') AND deleted_at IS NULL AND ${owner.sql}`,
    )
    .get(addDays(today(ctx), 7), thirtyDaysAgo, ...owner.params)!;
}
