/*
 * Lists, prices, saves and archives gym plans. A save writes the plan's catalogue product first
 * and then the plan row that holds its id, inside one transaction together with the audit entry.
 * Listing and saving answer through the same SELECT, whose first parameter is the day for which
 * members are counted. The row holds the plan's own price; a group price replaces it only in the
 * listed copy.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { productAsInput } from '../catalogue/imports/productCells.ts';
import { saveProduct } from '../catalogue/saveProduct.ts';
import { groupOf, groupPrice } from '../customers/groupPrices.ts';
import { today } from '../settings/clock.ts';
import type { GymPlan } from './records.ts';

/**
 * The limit itself is allowed: 3660 days pass, 3661 are refused.
 */
const LONGEST_PLAN_DAYS = 3660;

/**
 * Callers append their own conditions with AND, and must bind today first because its placeholder
 * stands before theirs. DISTINCT counts a member with two running memberships once. Paused
 * memberships are not counted, but paid ones that start later are.
 */
const PLANS = `
  SELECT p.*, (SELECT COUNT(DISTINCT customer_id) FROM gym_memberships
    WHERE plan_id = p.id AND ends_on >= ? AND status = 'active' AND deleted_at IS NULL) AS active_members
  FROM gym_plans p WHERE p.deleted_at IS NULL`;

/** At the prices that the customer pays, if one is named. */
export function listPlans(
  ctx: ServiceContext,
  { include_inactive = false, customer_id }: ChannelData<'gym.plans'> = {},
): GymPlan[] {
  // Binding 1 for include_inactive makes the bracket true for every row. Archived plans stay out
  // either way.
  return ctx.db
    .prepare<GymPlan>(`${PLANS} AND (? OR p.is_active = 1) ORDER BY p.sort_order, p.duration_days, p.name`)
    .all(today(ctx), Number(include_inactive))
    .map((plan) => ({ ...plan, price: planPrice(ctx, plan, customer_id) }));
}

/** A customer's group may pay another price for the plan's product. */
export function planPrice(
  ctx: ServiceContext,
  { product_id, price }: Pick<GymPlan, 'product_id' | 'price'>,
  customerId: number | null | undefined,
): number {
  // With a plan price of 40 and a group price of 30 the customer pays 30; without a product or a
  // group price it stays 40.
  return (product_id && groupPrice(ctx, product_id, groupOf(ctx, customerId))) || price;
}

/** An archived plan counts as missing. */
export function requirePlan(ctx: ServiceContext, id: number): Tables['gym_plans'] {
  return requireRow(ctx, 'gym_plans', id, msg('errors.gym.plan_missing'));
}

/** Memberships that are already sold keep their name, visit limit and price. */
export function savePlan(ctx: ServiceContext, input: ChannelData<'gym.savePlan'>): GymPlan {
  requireUser(ctx);
  const name = input.name.trim();
  // Rounded before the range check, so 0.5 becomes 1 and passes, while 0.4 becomes 0 and is
  // refused.
  const duration_days = Math.round(input.duration_days);
  const price = roundMoney(input.price);
  if (!name) throw invalid(msg('errors.gym.plan_name_required'), { field: 'name' });
  if (duration_days < 1 || duration_days > LONGEST_PLAN_DAYS) {
    throw invalid(msg('errors.gym.bad_duration'), { field: 'duration_days' });
  }
  if (price < 0) throw invalid(msg('errors.gym.bad_price'), { field: 'price' });

  return ctx.db.transaction(() => {
    // Throws for an archived plan before its product is touched.
    const stored = input.id ? requirePlan(ctx, input.id) : null;
    // A visit limit of 0 or none is stored as null, which means unlimited; 0.3 rounds to 0 and is
    // raised to 1. A plan is active unless the input says false.
    const plan = {
      name,
      description: input.description?.trim() || null,
      duration_days,
      visit_limit: input.visit_limit ? Math.max(1, Math.round(input.visit_limit)) : null,
      price,
      product_id: savePlanProduct(ctx, stored?.product_id, name, price),
      is_active: input.is_active !== false,
    };
    const id = stored?.id ?? insertRow(ctx, 'gym_plans', plan);
    if (stored) {
      updateRow(ctx, 'gym_plans', id, plan);
      audit(ctx, 'gym.plan_updated', 'gym_plan', id, { price: stored.price }, { price });
    } else {
      audit(ctx, 'gym.plan_created', 'gym_plan', id, null, { name, price });
    }
    // Read back for the member count, which the saved fields lack.
    return ctx.db.prepare<GymPlan>(`${PLANS} AND p.id = ?`).get(today(ctx), id)!;
  });
}

/** The till sells a plan as this product. Its tax rate, category and barcode stay as they were set in the catalogue. */
function savePlanProduct(
  ctx: ServiceContext,
  id: number | null | undefined,
  name: string,
  price: number,
): number {
  const stored = id ? findRow(ctx, 'products', id) : undefined;
  // The stored product is spread first so that the fields below win: a plan "Gold" renames its
  // product to "Gold membership" on every save.
  return saveProduct(ctx, {
    ...(stored && { ...productAsInput(stored), id: stored.id }),
    name: `${name} membership`,
    product_type: 'service',
    selling_price: price,
    cost_price: 0,
    price_rule: null,
    track_stock: false,
    tax_inclusive: true,
    is_active: true,
  });
}

/**
 * The row stays and is only marked, and archiving it a second time throws.
 */
export function archivePlan(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    requirePlan(ctx, id);
    updateRow(ctx, 'gym_plans', id, { is_active: false, deleted_at: now() });
    audit(ctx, 'gym.plan_archived', 'gym_plan', id);
  });
}
