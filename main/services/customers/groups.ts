/*
 * Lists, saves and deletes customer groups. Deletion only sets deleted_at: the row stays, and with
 * it any prices stored for the group, while living customers and gift cards are detached and
 * promotions are switched off. Saving and deleting each run in one transaction together with their
 * audit entry, so a failure leaves neither the change nor the entry behind.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import type { CustomerGroup, GroupDeletion } from './records.ts';

export function listGroups(ctx: ServiceContext): CustomerGroup[] {
  // Deleted customers are left out of the count, and a group without members is listed with 0.
  return ctx.db
    .prepare<CustomerGroup>(
      `SELECT g.*, (SELECT COUNT(*) FROM customers c WHERE c.customer_group_id = g.id AND c.deleted_at IS NULL)
         AS customer_count
       FROM customer_groups g WHERE g.deleted_at IS NULL ORDER BY g.sort_order, g.name COLLATE NOCASE`,
    )
    .all();
}

export function saveGroup(ctx: ServiceContext, input: ChannelData<'customerGroups.save'>): number {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.customer_groups.group_needs_name'));
  // Blank text is stored as null. An update writes all four fields, so one left out of the input
  // is reset to null or 0 and does not keep its old value.
  const group = {
    name,
    description: input.description?.trim() || null,
    color: input.color?.trim() || null,
    sort_order: input.sort_order ?? 0,
  };
  return ctx.db.transaction(() => {
    // A group does not clash with itself, so "Trade" can be renamed "trade". For a new group the
    // id compared is 0, which excludes no stored row as long as ids start at 1.
    const taken = ctx.db
      .prepare(
        'SELECT 1 FROM customer_groups WHERE name = ? COLLATE NOCASE AND id <> ? AND deleted_at IS NULL',
      )
      .get(name, input.id ?? 0);
    if (taken) throw invalid(msg('errors.customer_groups.there_already_group_called_name', { name }));
    if (!input.id) {
      const id = insertRow(ctx, 'customer_groups', group);
      audit(ctx, 'customer_group.created', 'customer_group', id, null, group);
      return id;
    }
    // The row is read before the update because the audit entry needs its old values.
    const stored = requireRow(ctx, 'customer_groups', input.id, msg('errors.missing.customer_group'));
    updateRow(ctx, 'customer_groups', stored.id, group);
    audit(ctx, 'customer_group.updated', 'customer_group', stored.id, stored, group);
    return stored.id;
  });
}

/** The group, deleted or not. */
export function storedGroup(ctx: ServiceContext, id: number): Tables['customer_groups'] {
  // There is no condition on deleted_at, so setProductGroupPrices can still take a price for a
  // deleted group; only an id with no row throws.
  const group = ctx.db
    .prepare<Tables['customer_groups']>('SELECT * FROM customer_groups WHERE id = ?')
    .get(id);
  if (!group) throw notFound(msg('errors.missing.customer_group'));
  return group;
}

/** Its promotions are switched off and keep their group: without it they would apply to everybody. */
export function deleteGroup(ctx: ServiceContext, { id }: { id: number }): GroupDeletion {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const group = requireRow(ctx, 'customer_groups', id, msg('errors.missing.customer_group'));
    const linked = (table: 'promotions' | 'gift_cards') =>
      ctx.db
        .prepare<{ id: number }>(`SELECT id FROM ${table} WHERE customer_group_id = ? AND deleted_at IS NULL`)
        .all(id);

    // This has no condition on deleted_at, so deleted customers lose the group too and are
    // included in the number returned.
    const customers = ctx.db
      .prepare('UPDATE customers SET customer_group_id = NULL WHERE customer_group_id = ?')
      .run(id).changes;
    const promotions = linked('promotions');
    for (const promotion of promotions) updateRow(ctx, 'promotions', promotion.id, { is_active: false });
    // The ids are collected before the loop clears customer_group_id, the column by which the
    // cards are found.
    const cards = linked('gift_cards');
    for (const card of cards) updateRow(ctx, 'gift_cards', card.id, { customer_group_id: null });
    updateRow(ctx, 'customer_groups', id, { deleted_at: now() });

    // Here group is still the row as read before the deletion. The number of released gift cards
    // is recorded only in this entry, not in the result.
    audit(ctx, 'customer_group.deleted', 'customer_group', id, group, {
      customers_released: customers,
      promotions_switched_off: promotions.length,
      gift_cards_released: cards.length,
    });
    return { customers, promotions: promotions.length };
  });
}
