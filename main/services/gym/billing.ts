/*
 * Lets the till take payment for gym memberships as one kind of trade work. The lists offer
 * memberships that wait for payment and show those due to renew. `bill` turns a pending one into a
 * sale line, and `settle` makes it active and stores the id of the sale on it. `reverse` and
 * `returnPart` later compare that id, so a void or return of another sale leaves the membership
 * alone.
 */
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { PRICES_IN_FORCE } from '../customers/groupPrices.ts';
import { today } from '../settings/clock.ts';
import { billedProduct, minimumWithTax, serviceLine, workSearch } from '../tradeWork/billing.ts';
import type { TradeWorkProvider } from '../tradeWork/providers.ts';
import type { TradeWorkItem } from '../tradeWork/records.ts';
import { requireMembership } from './members.ts';
import { endPause, markCancelled, replaceUndone, takeBackShare } from './memberships.ts';
import type { GymMembership } from './records.ts';
import { EXPIRING_DAYS, HELD_UP, OUTLASTED_LAST } from './standing.ts';

const kind = 'gym_membership';

export const gymWork: TradeWorkProvider = {
  kind,
  module: 'gym',
  permission: 'gym.manage_memberships',
  saleSource: 'gym',

  // Each list applies the limit by itself, so a limit of 20 can give up to 40 rows, those waiting
  // for payment first.
  open: (ctx, query) => [...waitingForPayment(ctx, query), ...dueToRenew(ctx, query)],

  // The price is the one stored on the membership, not the plan's price of today. The product
  // gives only the name, SKU, tax rate and minimum price.
  bill(ctx, id, part) {
    const membership = requireMembership(ctx, id);
    const { customer_id, customer_name, price_paid, starts_on, ends_on } = membership;
    if (part !== 'full') throw invalid(msg('errors.trade.part_not_offered'));
    assertPending(membership);
    // An archived plan still has its product.
    const productId = ctx.db
      .prepare<{ product_id: number | null }>('SELECT product_id FROM gym_plans WHERE id = ?')
      .get(membership.plan_id)?.product_id;
    // A plan that is not found and a plan without a product both end here.
    if (!productId) throw invalid(msg('errors.gym.plan_missing'));
    const plan = billedProduct(ctx, productId);
    const source = { kind, id, part } as const;
    const note = `${starts_on} – ${ends_on}`;
    return {
      source,
      ref: membership.membership_no,
      title: english('pos.work_line.membership', { plan: membership.plan_name }),
      customer_id,
      customer_name,
      lines: [
        serviceLine(productId, `gym-${id}`, plan.name, 1, price_paid, {
          source,
          sku: plan.sku,
          tax_rate: plan.tax_rate,
          minimum_price: minimumWithTax(plan),
          tax_inclusive: true,
          note,
        }),
      ],
      prior_discount: 0,
      deposit_credit: 0,
      due: price_paid,
      owing_after: 0,
    };
  },

  // What the sale took replaces the price that was asked. `sold` is read before the update, so
  // `endPause` gets the membership as it was before it became active.
  settle(ctx, id, _part, { sale_id, amount }) {
    const sold = requireMembership(ctx, id);
    const { plan_name: plan, starts_on, ends_on } = sold;
    updateRow(ctx, 'gym_memberships', id, { status: 'active', sale_id, price_paid: amount });
    audit(ctx, 'gym.membership_sold', 'gym_membership', id, null, { plan, starts_on, ends_on, sale_id });
    endPause(ctx, sold);
  },

  reverse(ctx, id, _part, { sale_id, by }) {
    const membership = findRow(ctx, 'gym_memberships', id);
    // A missing membership, a call without a sale and a membership that now belongs to another
    // sale all end quietly here.
    if (!sale_id || membership?.sale_id !== sale_id) return;
    const reason = english(by === 'void' ? 'finance.memo.sale_voided' : 'finance.memo.sale_refunded');
    // One that was cancelled before keeps its own reason, but `replaceUndone` still runs for it.
    // The row is read again so that the cancellation just made is seen.
    if (membership.status !== 'cancelled') markCancelled(ctx, id, { reason, sale_id });
    replaceUndone(ctx, requireMembership(ctx, id));
  },

  returnPart(ctx, id, { sale_id, return_id }) {
    // The share is what this return takes of what was still unreturned before it.
    // `returned_quantity` is taken to include this return already, so its quantity is added back:
    // of 4 sold, with 1 returned earlier and 1 now, that is 1 / (4 - 2 + 1), a third. Without a
    // matching line the sum is null and nothing is taken back.
    const { share } = ctx.db
      .prepare<{ share: number | null }>(
        `SELECT SUM(b.quantity) / SUM(i.quantity - i.returned_quantity + b.quantity) AS share
         FROM gym_memberships m JOIN sale_items i ON i.source_uuid = m.uuid
         JOIN sale_return_items b ON b.sale_item_id = i.id AND b.return_id = ? WHERE m.id = ? AND m.sale_id = ?`,
      )
      .get(return_id, id, sale_id)!;
    if (share) takeBackShare(ctx, id, share);
  },
};

/**
 * The order decides the message: a membership that was paid and then cancelled is reported as
 * already paid. What is left at the end is neither pending, sold nor cancelled, and has to be
 * renewed first.
 */
function assertPending({ status, sale_id, membership_no: ref }: GymMembership): void {
  if (status === 'pending') return;
  if (sale_id) throw invalid(msg('errors.gym.membership_already_paid', { ref }));
  if (status === 'cancelled') throw invalid(msg('errors.gym.membership_cancelled', { ref }));
  throw invalid(msg('errors.gym.renew_first', { ref }));
}

type Query = { search: string; limit: number };
type Listed = Omit<TradeWorkItem, 'kind' | 'parts'>;

const SEARCHED = { names: ['c.name'], phones: ['c.phone'], others: ['m.membership_no', 'c.code'] };
const WHO = 'm.id, m.membership_no AS ref, m.customer_id, c.name AS customer_name, c.phone';

function waitingForPayment(ctx: ServiceContext, { search, limit }: Query): TradeWorkItem[] {
  const found = workSearch(search, SEARCHED);
  // A membership with a price of 0 is left out, as there is nothing to pay. `CROSS JOIN` makes
  // SQLite read the memberships first and look up the customer of each.
  return ctx.db
    .prepare<Listed>(
      `SELECT ${WHO}, m.plan_name || ' membership ' || m.starts_on || ' – ' || m.ends_on AS title, m.status,
         m.price_paid AS amount_due, m.starts_on AS at
       FROM gym_memberships m CROSS JOIN customers c ON c.id = m.customer_id
       WHERE m.status = 'pending' AND m.deleted_at IS NULL AND m.price_paid > 0 AND c.deleted_at IS NULL${found.sql}
       ORDER BY m.created_at DESC, m.id DESC LIMIT ?`,
    )
    .all(...found.args, limit)
    .map((work) => ({ ...work, kind, parts: ['full'] }));
}

/** Most members whose membership ended lately have a running one. A set of those is tested much sooner than each. */
const RUNNING = `
  SELECT customer_id FROM gym_memberships INDEXED BY idx_gym_memberships_running
  WHERE ends_on >= ? AND status = 'active' AND deleted_at IS NULL`;
/**
 * Customers who already have a membership to pay for. `dueToRenew` leaves them out, so nobody is
 * asked to renew while the next one waits in the other list.
 */
const WAITING = `
  SELECT customer_id FROM gym_memberships INDEXED BY idx_gym_memberships_pending
  WHERE status = 'pending' AND deleted_at IS NULL`;

/** SQL: what the customer `c` pays for the plan of the membership `m` now, as in `planPrice`. */
const RENEWAL_PRICE = `(
  SELECT COALESCE((SELECT NULLIF(p.price, 0) FROM ${PRICES_IN_FORCE}
    WHERE p.group_id = c.customer_group_id AND p.product_id = plan.product_id), plan.price)
  FROM gym_plans plan WHERE plan.id = m.plan_id)`;

/** Listed only so that the cashier sees who is due: the renewal itself is sold on the Gym page. */
function dueToRenew(ctx: ServiceContext, { search, limit }: Query): TradeWorkItem[] {
  const found = workSearch(search, SEARCHED);
  const day = today(ctx);
  // Covers memberships that ended up to 30 days ago or end within `EXPIRING_DAYS`. One that ended
  // before today counts only if the customer has no running one: after an end on 10 March, an
  // active one until 30 April hides it. The last day itself still counts as running. `INDEXED BY`
  // makes SQLite reject the statement if that index can't serve it, so change the conditions and
  // the index together.
  return ctx.db
    .prepare<Listed>(
      `SELECT ${WHO}, m.plan_name || ' membership ends ' || m.ends_on AS title, 'due_to_renew' AS status,
         COALESCE(${RENEWAL_PRICE}, m.price_paid) AS amount_due, m.ends_on AS at
       FROM gym_memberships m INDEXED BY idx_gym_memberships_running CROSS JOIN customers c ON c.id = m.customer_id
       WHERE m.ends_on BETWEEN ? AND ? AND m.status = 'active' AND m.deleted_at IS NULL
         AND (m.ends_on >= ? OR m.customer_id NOT IN (${RUNNING}))
         AND m.customer_id NOT IN (${WAITING}) AND c.deleted_at IS NULL${found.sql} AND NOT ${OUTLASTED_LAST}
         AND NOT ${HELD_UP}
       ORDER BY m.ends_on LIMIT ?`,
    )
    .all(addDays(day, -30), addDays(day, EXPIRING_DAYS), day, day, ...found.args, limit)
    .map((work) => ({ ...work, kind, parts: [] }));
}
