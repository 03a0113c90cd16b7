/*
 * Stores promotions and tells the till which of them run now and which have reached a limit. A
 * save first brings the input into its stored form, then checks the coupon code and the links and
 * writes the row with its audit entry in one transaction. Deleting only stamps the row, and the
 * queries here skip stamped rows. What runs at a moment is filtered from the kept promotions,
 * while limits are counted afresh from sales and open lay-bys, so no counter has to be kept in
 * step.
 */
import { promotionIsLive } from '../../../../shared/catalogue/promotions.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { OPEN_HELD_SALES } from '../../../db/heldSales.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { getSettings } from '../../settings/settings.ts';
import type { ListedPromotion, PromotionRecord } from './records.ts';

type PromotionInput = ChannelData<'promotions.save'>;

/**
 * Hours need two digits and end at 23, so '07:00' passes while '7:00' and '24:00' don't.
 */
const CLOCK_TIME = /^([01]\d|2[0-3]):[0-5]\d$/;

/**
 * The column of each link, the table it points to and the error when the row is missing. The order
 * decides which missing link is reported first.
 */
const TARGETS = [
  ['product_id', 'products', 'errors.missing.product'],
  ['category_id', 'categories', 'errors.missing.category'],
  ['collection_id', 'collections', 'errors.missing.collection'],
  ['customer_group_id', 'customer_groups', 'errors.missing.customer_group'],
] as const;

export function listPromotions(
  ctx: ServiceContext,
  { activeOnly = false }: ChannelData<'promotions.list'> = {},
): ListedPromotion[] {
  // The left joins keep promotions without a target. `activeOnly` looks at the switch alone, so a
  // promotion that has ended or not yet begun is still listed.
  return ctx.db
    .prepare<ListedPromotion>(
      `SELECT p.*, pr.name AS product_name, c.name AS category_name, co.name AS collection_name, g.name AS group_name
       FROM promotions p
       LEFT JOIN products pr ON pr.id = p.product_id
       LEFT JOIN categories c ON c.id = p.category_id
       LEFT JOIN collections co ON co.id = p.collection_id
       LEFT JOIN customer_groups g ON g.id = p.customer_group_id
       WHERE p.deleted_at IS NULL ${activeOnly ? 'AND p.is_active = 1' : ''} ORDER BY p.id DESC`,
    )
    .all();
}

/** Writes the whole promotion: fields that are left out are cleared. */
export function savePromotion(ctx: ServiceContext, input: PromotionInput): number {
  requireUser(ctx);
  const { id } = input;
  // This needs no database, so bad input is refused before a transaction starts.
  const promotion = validPromotion(input);
  return ctx.db.transaction(() => {
    // The stored row gives `assertLink` the old link beside the new one. A new promotion has none.
    const stored = id ? requireRow(ctx, 'promotions', id, msg('errors.missing.promotion')) : undefined;
    if (promotion.kind === 'coupon') assertCodeFree(ctx, promotion.coupon_code, id);
    for (const [column, table, missing] of TARGETS) {
      assertLink(ctx, table, promotion[column], stored?.[column], msg(missing));
    }
    // With an id nothing is inserted, and the next line updates instead, so one of the two writes
    // runs.
    const savedId = id ?? insertRow(ctx, 'promotions', promotion);
    if (id) updateRow(ctx, 'promotions', id, promotion);
    audit(ctx, id ? 'promotion.updated' : 'promotion.created', 'promotion', savedId, null, promotion);
    return savedId;
  });
}

/** The columns as they are stored, or the first reason to refuse them. */
function validPromotion(input: PromotionInput) {
  const { kind, value } = input;
  const name = input.name.trim();
  // A code of blanks ends as null, which the check for coupons below refuses.
  const coupon_code = input.coupon_code?.trim().toUpperCase() || null;
  // Empty parts vanish, since `flatMap` flattens the empty array away: '1, ,5' gives '1' and '5'.
  const days = (input.days_of_week ?? '').split(',').flatMap((day) => day.trim() || []);

  if (!name) throw invalid(msg('errors.promotions.promotion_name_required'), { field: 'name' });
  if (value < 0) throw invalid(msg('errors.promotions.value_cannot_negative'), { field: 'value' });
  // For the other kinds the value is a percentage. A fixed value may well be above 100.
  if (value > 100 && kind !== 'fixed' && kind !== 'buy_x_get_y') {
    throw invalid(msg('errors.promotions.percentage_cannot_exceed_100'), { field: 'value' });
  }
  // Zero counts as missing, like null. The error names the first of the two fields that lacks a
  // figure.
  if (kind === 'buy_x_get_y' && !(input.min_quantity && input.free_quantity)) {
    const field = input.min_quantity ? 'free_quantity' : 'min_quantity';
    throw invalid(msg('errors.promotions.buy_x_get_y_needs_both'), { field });
  }
  if (kind === 'coupon' && !coupon_code) {
    throw invalid(msg('errors.promotions.coupon_code_required'), { field: 'coupon_code' });
  }
  if (input.time_from && !CLOCK_TIME.test(input.time_from)) {
    throw invalid(msg('errors.promotions.start_time_like_17_00'), { field: 'time_from' });
  }
  if (input.time_to && !CLOCK_TIME.test(input.time_to)) {
    throw invalid(msg('errors.promotions.end_time_like_19_00'), { field: 'time_to' });
  }
  if (!days.every((day) => /^[1-7]$/.test(day))) {
    throw invalid(msg('errors.promotions.days_numbered_1_monday_7_sunday'), { field: 'days_of_week' });
  }

  // Gives a whole number from 0 up, with 0 for an empty field. For the two use limits 0 means
  // unlimited, as `exhaustedPromotions` skips them.
  const whole = (figure?: number | null) => Math.max(0, Math.round(figure ?? 0));
  return {
    name,
    kind,
    value,
    min_quantity: input.min_quantity ?? null,
    free_quantity: input.free_quantity ?? null,
    product_id: input.product_id ?? null,
    category_id: input.category_id ?? null,
    collection_id: input.collection_id ?? null,
    customer_tier: input.customer_tier ?? null,
    customer_group_id: input.customer_group_id ?? null,
    time_from: input.time_from || null,
    time_to: input.time_to || null,
    days_of_week: [...new Set(days)].sort().join(',') || null,
    min_spend: whole(input.min_spend),
    max_uses: whole(input.max_uses),
    max_uses_per_customer: whole(input.max_uses_per_customer),
    coupon_code,
    starts_at: input.starts_at ?? null,
    ends_at: input.ends_at ?? null,
    is_active: Number(input.is_active ?? 1),
  };
}

function assertCodeFree(ctx: ServiceContext, code: string | null, exceptId?: number | null): void {
  // `IS NOT` matters when there is no id to leave out: every row then passes that condition,
  // whereas `<>` with null would match none and let a duplicate through.
  const taken = ctx.db
    .prepare(
      `SELECT 1 FROM promotions
       WHERE UPPER(coupon_code) = ? AND is_active = 1 AND deleted_at IS NULL AND id IS NOT ?`,
    )
    .get(code, exceptId);
  if (taken) {
    throw invalid(msg('errors.promotions.another_live_promotion_already_uses'), { field: 'coupon_code' });
  }
}

export function deletePromotion(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    // The name is read for the audit entry. A promotion that is already deleted ends here as not
    // found.
    const { name } = requireRow(ctx, 'promotions', id, msg('errors.missing.promotion'));
    updateRow(ctx, 'promotions', id, { deleted_at: now() });
    audit(ctx, 'promotion.deleted', 'promotion', id, { name });
  });
}

/** The promotions that are running at this moment, newest first. The caller checks the module. */
export function applicablePromotions(ctx: ServiceContext, at = new Date()): PromotionRecord[] {
  const { timezone } = getSettings(ctx.db);
  // The kept promotions include paused ones, so `promotionIsLive` has to drop those as well.
  // Filtering keeps the newest first.
  return keptPromotions(ctx).filter((promotion) => promotionIsLive(promotion, at, timezone));
}

/** The uuids of the promotions that run at this moment, to the minute, as JSON: what is ordered now keeps them. */
export function offersAt(ctx: ServiceContext, moment: string): string {
  // Cuts the seconds and all that follows, so every moment within a minute shares one key. The Z
  // added below makes the rest read as UTC, so `moment` must be in UTC.
  const minute = moment.slice(0, 'YYYY-MM-DDTHH:MM'.length);
  return ctx.db.remember(`offersAt ${minute}`, () =>
    JSON.stringify(applicablePromotions(ctx, new Date(`${minute}Z`)).map(({ uuid }) => uuid)),
  );
}

/** Also those that are paused: a table may have ordered before that. One that was a mistake is deleted. */
export function keptPromotions({ db }: ServiceContext): PromotionRecord[] {
  return db.remember('keptPromotions', () =>
    db
      .prepare<PromotionRecord>(
        `SELECT * FROM promotions WHERE deleted_at IS NULL
           AND (category_id IS NULL OR category_id IN (SELECT id FROM categories WHERE deleted_at IS NULL))
         ORDER BY id DESC`,
      )
      .all(),
  );
}

/**
 * The promotions that have reached a limit for a sale to this registered customer, or to nobody. Limits count sales and
 * lay-bys, not lines; a void gives the use back and a refund does not. An open lay-by was promised the offer's price.
 * What the cart with this key has used is its own: the till may not know yet that it is sold.
 */
export function exhaustedPromotions(
  ctx: ServiceContext,
  customerId?: number | null,
  idempotencyKey = '',
): Set<number> {
  // Lay-bys are reduced to one row for each promotion they use, however many lines have it. With
  // `max_uses` 2, one sale of two lines and one open lay-by make 1 + 1, and the promotion is
  // listed. A limit for each customer counts as reached when no customer is given. `IS NOT` keeps
  // sales that have no key, which `<>` would drop. In SQLite the `CROSS JOIN` makes it start from
  // the customer's sales, and the plus sign keeps it from using an index on `promotion_id`. The
  // parameters are bound by position, so their order must follow the question marks.
  const rows = ctx.db
    .prepare<{ id: number }>(
      `WITH laybys AS MATERIALIZED (
         SELECT DISTINCT h.id, h.customer_id, line.value ->> 'promotion_id' AS promotion_id
         FROM ${OPEN_HELD_SALES} h, json_each(h.cart_json) line WHERE h.layby = 1)
       SELECT p.id FROM promotions p WHERE p.deleted_at IS NULL AND p.is_active = 1 AND (
         (p.max_uses > 0 AND p.max_uses <= (
           SELECT COUNT(DISTINCT s.id) FROM sale_items i JOIN sales s ON s.id = i.sale_id
           WHERE i.promotion_id = p.id AND s.status <> 'voided' AND s.idempotency_key IS NOT ?
         ) + (SELECT COUNT(*) FROM laybys WHERE promotion_id = p.id))
         OR (p.max_uses_per_customer > 0 AND (? IS NULL OR p.max_uses_per_customer <= (
           SELECT COUNT(DISTINCT s.id) FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id
           WHERE s.customer_id = ? AND s.status <> 'voided' AND +i.promotion_id = p.id
            AND s.idempotency_key IS NOT ?
         ) + (SELECT COUNT(*) FROM laybys WHERE promotion_id = p.id AND customer_id = ?))))`,
    )
    .all(idempotencyKey, customerId, customerId, idempotencyKey, customerId);
  return new Set(rows.map(({ id }) => id));
}
