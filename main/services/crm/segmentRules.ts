import { UNKNOWN_GROUP } from '../../../shared/crm/crm.ts';
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { filters } from '../../db/filters.ts';
import { requireRow } from '../../db/rows.ts';
import { beginningOf, today } from '../settings/clock.ts';
import type { SegmentRules } from './records.ts';

/** The rules sync as JSON, and a group's id differs between computers: only its uuid says which group is meant. */
type StoredRules = SegmentRules & { customer_group_uuid?: string };

/** Text that is no JSON object reads as no rules. */
function parseRules(json: string): StoredRules {
  try {
    const rules = JSON.parse(json);
    return rules && typeof rules === 'object' && !Array.isArray(rules) ? rules : {};
  } catch {
    return {};
  }
}

/** The stored rules, with this computer's id of the group. */
export function readRules(ctx: ServiceContext, json: string): SegmentRules {
  const { customer_group_uuid, ...rules } = parseRules(json);
  if (!customer_group_uuid && !rules.customer_group_id) return rules;
  const group = ctx.db
    .prepare<{ id: number }>('SELECT id FROM customer_groups WHERE uuid = ?')
    .get(String(customer_group_uuid));
  return { ...rules, customer_group_id: group?.id ?? UNKNOWN_GROUP };
}

/** An edit may keep a group that is deleted or not here: dropping the rule would widen the segment to everybody. */
export function rulesJson(ctx: ServiceContext, rules: SegmentRules, storedJson = '{}'): string {
  const groupId = rules.customer_group_id;
  if (!groupId) return JSON.stringify(rules);
  const customer_group_uuid =
    groupId === readRules(ctx, storedJson).customer_group_id
      ? parseRules(storedJson).customer_group_uuid
      : requireRow(ctx, 'customer_groups', groupId, msg('errors.missing.customer_group')).uuid;
  return JSON.stringify({ ...rules, customer_group_uuid } satisfies StoredRules);
}

/** "id > 0" lets SQLite use `idx_sales_spending`. A partly refunded sale counts in full. */
const PURCHASES = `sales s WHERE s.customer_id = c.id AND s.id > 0 AND s.status IN ('completed', 'partially_refunded')`;

/** Of the customer `c`. */
export const SPENT = `(SELECT TOTAL(s.total) FROM ${PURCHASES})`;
export const LAST_PURCHASE = `(SELECT MAX(s.created_at) FROM ${PURCHASES})`;

/** The condition that the members of a segment meet, on the customers `c`. Days are counted on the business's calendar. */
export function segmentQuery(
  ctx: ServiceContext,
  rules: SegmentRules,
): { where: string; params: SqlParam[] } {
  const { conditions, params, where } = filters(
    'c.deleted_at IS NULL',
    'c.is_walk_in = 0',
    'c.is_active = 1',
  );
  const daysAgo = (days: number) => beginningOf(ctx, addDays(today(ctx), -Math.round(days)));
  if (rules.customer_group_id) {
    where(
      'c.customer_group_id = (SELECT id FROM customer_groups WHERE id = ? AND deleted_at IS NULL)',
      rules.customer_group_id,
    );
  }
  if (rules.tier) where('c.tier = ?', String(rules.tier));
  if (rules.min_spend) where(`${SPENT} >= ?`, Number(rules.min_spend));
  if (rules.bought_within_days) where(`${LAST_PURCHASE} >= ?`, daysAgo(rules.bought_within_days));
  if (rules.lapsed_days) where(`${LAST_PURCHASE} < ?`, daysAgo(rules.lapsed_days));
  if (rules.birthday_month)
    where('CAST(substr(c.birthday, 6, 2) AS INTEGER) = ?', Number(rules.birthday_month));
  if (rules.has_email) where(`c.email <> ''`);
  if (rules.has_phone) where(`c.phone <> ''`);
  if (rules.lead_stage) {
    where(
      'c.id IN (SELECT customer_id FROM crm_leads WHERE stage = ? AND deleted_at IS NULL)',
      String(rules.lead_stage),
    );
  }
  return { where: conditions.join(' AND '), params };
}
