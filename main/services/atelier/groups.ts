/** One event, one organiser and one fabric for many guests, each of whom gets an order of their own. */

import { DELIVERED_STAGE, READY_STAGE } from '../../../shared/fashion/stages.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { requireMaterialToUse } from '../materials/stock.ts';
import { momentAt, today } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { assertVariantOf } from './lines.ts';
import { MEMBER_ORDER_ID, ORDER_OWING, ORDER_PAID } from './orderSql.ts';
import type { AtelierOrderDetail, GroupMember, GroupRow, GroupSummary } from './records.ts';
import { fashionOf, stageLabel } from './settings.ts';
import { createOrder, namedClient } from './takeOrder.ts';

/** The next event first. Those that are over stand last, the latest of them first. */
export function listGroups(ctx: ServiceContext, status: 'open' | 'closed' | 'all' = 'open'): GroupRow[] {
  // The member count is a subquery because the join brings in orders, not members. It covers every
  // guest, while the sums leave cancelled orders out. TOTAL gives 0 where SUM would give null, so
  // a group without orders still has figures. The status 'all' matches each group, another value
  // just those that have it. With today at 2031-05-04, an event on 10 May comes first, then groups
  // without a date, which sort as 9999, then an event on 1 May.
  return ctx.db
    .prepare<GroupRow>(
      `SELECT g.*, c.name AS leader_name,
         (SELECT COUNT(*) FROM atelier_group_members WHERE group_id = g.id) AS members,
         TOTAL(o.total) AS total, TOTAL(${ORDER_OWING}) AS owing
       FROM atelier_groups g JOIN customers c ON c.id = g.leader_customer_id
       LEFT JOIN atelier_orders o ON o.group_id = g.id AND o.status <> 'cancelled'
       WHERE g.deleted_at IS NULL AND ? IN ('all', g.status)
       GROUP BY g.id
       ORDER BY iif(g.event_date < ?, NULL, COALESCE(g.event_date, '9999')) NULLS LAST, g.event_date DESC, g.id DESC`,
    )
    .all(status, today(ctx));
}

/**
 * Reads the group, then its guests with the order that MEMBER_ORDER_ID picks for each, then adds
 * up the guests in memory. The outer joins matter: a group may have no fabric, and a guest without
 * an order must still be listed.
 */
export function groupSummary(ctx: ServiceContext, id: number): GroupSummary {
  const group = ctx.db
    .prepare<GroupSummary['group']>(
      `SELECT g.*, c.name AS leader_name, p.name AS fabric_name FROM atelier_groups g
       JOIN customers c ON c.id = g.leader_customer_id LEFT JOIN products p ON p.id = g.fabric_product_id WHERE g.id = ?`,
    )
    .get(id);
  if (!group) throw notFound(msg('errors.missing.group'));
  const settings = fashionOf(ctx);
  // For a guest without an order the join gives nulls, so the stage label stays null and measured
  // is false.
  const members = ctx.db
    .prepare<Omit<GroupMember, 'stage_label' | 'measured'>>(
      `SELECT m.id, m.group_id, m.customer_id, m.fabric_allocated, m.notes, c.name, c.phone, o.id AS order_id,
         o.order_no, o.stage, o.status, o.total, ${ORDER_PAID} AS paid, ${ORDER_OWING} AS balance_due, o.measurement_version_id
       FROM atelier_group_members m JOIN customers c ON c.id = m.customer_id
       LEFT JOIN atelier_orders o ON o.id = ${MEMBER_ORDER_ID}
       WHERE m.group_id = ? ORDER BY c.name COLLATE NOCASE`,
    )
    .all(id)
    .map((member) => ({
      ...member,
      stage_label: member.stage && stageLabel(settings, member.stage),
      measured: member.measurement_version_id !== null,
    }));

  // A null status is not 'cancelled', so guests without an order count among the members, and so
  // does the fabric allocated to them.
  const live = members.filter(({ status }) => status !== 'cancelled');
  // Number turns true into 1 and null into 0, so one helper both counts guests and adds up
  // amounts.
  const sum = (of: (member: GroupMember) => number | boolean | null) =>
    live.reduce((total, member) => total + Number(of(member)), 0);
  // Delivered garments count as ready too, so the figure doesn't fall as they leave. Paid in full
  // needs a balance of exactly 0, which a null balance is not.
  return {
    group,
    members,
    totals: {
      members: live.length,
      measured: sum(({ measured }) => measured),
      paid_in_full: sum(({ balance_due }) => balance_due === 0),
      ready: sum(({ stage }) => stage === READY_STAGE || stage === DELIVERED_STAGE),
      fabric: tidyQuantity(sum(({ fabric_allocated }) => fabric_allocated)),
      total: sum(({ total }) => total),
      paid: sum(({ paid }) => paid),
      owing: sum(({ balance_due }) => balance_due),
    },
  };
}

/** The organiser is no member by this: one who orders too is added like any guest. */
export function createGroup(ctx: ServiceContext, input: ChannelData<'atelier.createGroup'>): number {
  requireUser(ctx);
  const { leader_customer_id, fabric_product_id, fabric_variant_id } = input;
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.atelier.name_group'), { field: 'name' });
  return ctx.db.transaction(() => {
    namedClient(ctx, leader_customer_id);
    if (fabric_product_id) requireMaterialToUse(ctx, fabric_product_id, msg('errors.missing.fabric'));
    assertVariantOf(ctx, fabric_product_id, fabric_variant_id);
    // The group number is drawn after the checks, so refused input takes none. Fabric and price
    // per guest become 0 when not given, and addGroupMember later reads them from this row.
    const id = insertRow(ctx, 'atelier_groups', {
      group_no: nextDocumentNumber(ctx, 'atelier_group'),
      name,
      leader_customer_id,
      occasion: input.occasion || null,
      event_date: input.event_date || null,
      fabric_product_id,
      fabric_variant_id,
      fabric_per_member: tidyQuantity(input.fabric_per_member ?? 0),
      price_per_member: input.price_per_member ?? 0,
      notes: input.notes || null,
    });
    audit(ctx, 'atelier.group_created', 'atelier_group', id, null, { name });
    return id;
  });
}

/** A new date holds for further guests. What was agreed with the others stands in their orders. */
export function updateGroup(
  ctx: ServiceContext,
  { id, ...input }: ChannelData<'atelier.updateGroup'>,
): GroupSummary {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const { name, event_date, notes } = requireRow(ctx, 'atelier_groups', id, msg('errors.missing.group'));
    // All three columns are written, so a date or note left out of the input is cleared, not kept.
    const after = { name: input.name, event_date: input.event_date || null, notes: input.notes || null };
    updateRow(ctx, 'atelier_groups', id, after);
    audit(ctx, 'atelier.group_updated', 'atelier_group', id, { name, event_date, notes }, after);
    return groupSummary(ctx, id);
  });
}

/** A guest joins once, also when their order was cancelled since. */
export function addGroupMember(
  ctx: ServiceContext,
  input: ChannelData<'atelier.addGroupMember'> & { without_shift?: boolean },
): AtelierOrderDetail {
  requireUser(ctx);
  // These three describe the garment and go into the single order line below. The rest of the
  // input, group_id included, is passed on to createOrder as it came.
  const { garment_type, style_description, unit_price, ...order } = input;
  const { group_id, customer_id } = order;
  return ctx.db.transaction(() => {
    const group = requireRow(ctx, 'atelier_groups', group_id, msg('errors.missing.group'));
    if (group.status !== 'open') throw invalid(msg('errors.atelier.group_closed'));
    namedClient(ctx, customer_id);
    const ordered = ctx.db.prepare('SELECT 1 FROM atelier_orders WHERE group_id = ? AND customer_id = ?');
    if (ordered.get(group_id, customer_id)) throw invalid(msg('errors.atelier.client_already_group'));
    // A guest may already be listed without an order. OR IGNORE then keeps their row with its
    // allocated fabric, and the order is still made.
    ctx.db
      .prepare(
        'INSERT OR IGNORE INTO atelier_group_members (group_id, customer_id, fabric_allocated) VALUES (?, ?, ?)',
      )
      .run(group_id, customer_id, group.fabric_per_member);

    const { event_date, fabric_product_id, fabric_variant_id } = group;
    // Type, occasion, date and lines come after the spread, so they win over the input. A unit
    // price of 0 is kept, and just a missing one takes the group's price. With no expected_at the
    // order is due at 09:00 on the event day, or has no due time if the group has no date. If
    // createOrder throws, the new member row is undone too.
    const detail = createOrder(ctx, {
      ...order,
      order_type: 'aso_ebi',
      occasion: group.occasion || group.name,
      event_date,
      expected_at: order.expected_at ?? (event_date && momentAt(ctx, event_date, '09:00')),
      lines: [
        {
          garment_type,
          style_description,
          unit_price: unit_price ?? group.price_per_member,
          fabric_product_id,
          fabric_variant_id,
          fabric_qty: fabric_product_id ? group.fabric_per_member : 0,
        },
      ],
    });
    updateRow(ctx, 'atelier_groups', group_id, {});
    return detail;
  });
}
