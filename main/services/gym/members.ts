/*
 * Reads memberships and the customers who hold them, and works out each one's standing for a given
 * day. Lists go in two steps: `listMembers` settles which ids are wanted and in what order, then
 * `readMembers` loads the details for just those. A single member takes the same second step, so a
 * list and a detail page agree on the standing. Rows from the database pass through `hydrate`
 * before anyone sees them.
 */
import { MEMBERS_FOUND, MEMBERS_LISTED } from '../../../shared/gym/gym.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { allIds } from '../../db/largeLists.ts';
import { notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { BY_NAME_INDEX } from '../customers/customers.ts';
import { today } from '../settings/clock.ts';
import { workSearch } from '../tradeWork/billing.ts';
import type { GymMember, GymMembership, MemberDetail, MembershipRow } from './records.ts';
import { currentOf, hydrate, OUTLASTED } from './standing.ts';

/** SQL for the check-ins that let somebody in. Worded as in their indexes, which SQLite uses only then. */
export const VISITS = `gym_checkins WHERE outcome <> 'refused' AND deleted_at IS NULL`;

/**
 * Ends inside its WHERE clause, so callers add conditions with AND. Deleted memberships are left
 * out but deleted customers are not, so a membership can still be read, cancelled or refunded
 * after its customer is gone.
 */
const MEMBERSHIPS = `
  SELECT m.*, c.name AS customer_name, c.phone AS customer_phone
  FROM gym_memberships m CROSS JOIN customers c ON c.id = m.customer_id WHERE m.deleted_at IS NULL`;

/** The moment so many days before this one. */
export function daysAgo(days: number): string {
  // Counts back whole spans of 24 hours from now, not from midnight. The result is UTC text, which
  // check-in times are compared with.
  return new Date(Date.now() - days * 86_400_000).toISOString();
}

export function requireMembership(ctx: ServiceContext, id: number): GymMembership {
  const membership = ctx.db.prepare<MembershipRow>(`${MEMBERSHIPS} AND m.id = ?`).get(id);
  if (!membership) throw notFound(msg('errors.gym.membership_missing'));
  return hydrate(membership, today(ctx));
}

/** The latest end first. */
export function membershipsOf(ctx: ServiceContext, customerId: number): GymMembership[] {
  return readMemberships(ctx, 'm.customer_id = ?', customerId);
}

/**
 * `condition` becomes part of the SQL text, so values belong in `params`. The order, latest end
 * first, is relied on by callers that take the first match.
 */
function readMemberships(ctx: ServiceContext, condition: string, ...params: SqlParam[]): GymMembership[] {
  const day = today(ctx);
  return ctx.db
    .prepare<MembershipRow>(`${MEMBERSHIPS} AND ${condition} ORDER BY m.ends_on DESC, m.id DESC`)
    .all(...params)
    .map((membership) => hydrate(membership, day));
}

export function getMember(ctx: ServiceContext, customerId: number): MemberDetail {
  return { ...memberOf(ctx, customerId), history: membershipsOf(ctx, customerId) };
}

export function memberOf(ctx: ServiceContext, customerId: number): GymMember {
  // A deleted customer yields no row here, so `getMember` throws before it reads any history.
  const [member] = readMembers(ctx, [customerId]);
  if (!member) throw notFound(msg('errors.missing.customer'));
  return member;
}

/** A search finds any customer, so that a first membership can be sold. The standing is tested after the limit. */
export function listMembers(ctx: ServiceContext, query: ChannelData<'gym.members'> = {}): GymMember[] {
  const found = workSearch(query.search ?? '', {
    names: ['name'],
    phones: ['phone'],
    others: ['code', 'email'],
  });
  // Without a search, anyone with a membership that isn't deleted is listed, even if it has ended
  // or was cancelled; the subquery is NULL, and so false, for the rest.
  const who = found.sql
    ? `is_walk_in = 0${found.sql}`
    : '(SELECT 1 FROM gym_memberships WHERE customer_id = c.id AND deleted_at IS NULL)';
  // INDEXED BY makes SQLite reject the statement when that index can't serve it, so a change to
  // the conditions must keep it usable.
  const ids = allIds(
    ctx.db,
    `SELECT id FROM customers c INDEXED BY idx_customers_search
     WHERE deleted_at IS NULL AND ${BY_NAME_INDEX} AND ${who} ORDER BY name COLLATE NOCASE LIMIT ?`,
    [...found.args, query.limit ?? (found.sql ? MEMBERS_FOUND : MEMBERS_LISTED)],
  );
  return readMembers(ctx, ids).filter(({ standing }) => !query.standing || standing === query.standing);
}

function readMembers(ctx: ServiceContext, ids: readonly number[]): GymMember[] {
  const day = today(ctx);
  // A membership that has ended and was followed by another can't be the current one, unless it is paused.
  const candidates = readMemberships(
    ctx,
    `m.customer_id IN (SELECT value FROM json_each(?)) AND (m.ends_on >= ? OR m.status IN ('pending', 'frozen') OR NOT ${OUTLASTED})`,
    JSON.stringify(ids),
    day,
  );
  // Grouping keeps the order of the rows, so the pending one found below is the one that ends
  // last.
  const byMember = Map.groupBy(candidates, ({ customer_id }) => customer_id);
  // The ids go in as one JSON array, and sorting by its key restores the order in which they were
  // asked for.
  return ctx.db
    .prepare<Omit<GymMember, 'current' | 'pending' | 'standing'>>(
      `SELECT c.id AS customer_id, c.name, c.phone, c.email, c.code,
         (SELECT MAX(checked_in_at) FROM ${VISITS} AND customer_id = c.id) AS last_visit_at,
         (SELECT COUNT(*) FROM ${VISITS} AND customer_id = c.id AND checked_in_at >= ?) AS visits_30d
       FROM json_each(?) wanted CROSS JOIN customers c ON c.id = wanted.value
       WHERE c.deleted_at IS NULL ORDER BY wanted.key`,
    )
    .all(daysAgo(30), JSON.stringify(ids))
    .map((customer) => {
      const memberships = byMember.get(customer.customer_id) ?? [];
      const current = currentOf(memberships, day);
      const pending = memberships.find(({ status }) => status === 'pending') ?? null;
      return { ...customer, current, pending, standing: current?.standing ?? 'none' };
    });
}
