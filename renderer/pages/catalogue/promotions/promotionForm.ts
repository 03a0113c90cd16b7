/*
 * Translates a promotion between its stored record and the texts and choices of its form.
 * promotionValues fills the form, with defaults when nothing is stored, and promotionInput builds
 * the record to save from the form's values and the stored promotion. A field added to one usually
 * needs its counterpart in the other.
 */
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { ListedPromotion } from '../../../../main/services/catalogue/promotions/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import type { TypedAmount } from '../../../kit/index.ts';

/**
 * Derived from the function, so its casts matter: without them a null amount could not later take
 * a number.
 */
export type PromotionValues = ReturnType<typeof promotionValues>;

/** The percentage and the amount are separate fields, so that 10 % never turns into 0.10 when the kind changes. */
export function promotionValues(stored: ListedPromotion | null) {
  // A stored fixed 500 gives amount 500 and percent "10"; a stored 15 percent gives percent "15"
  // and no amount. With nothing stored this is false, so a new promotion starts at 10 percent.
  const fixed = stored?.kind === 'fixed';
  return {
    name: stored?.name ?? '',
    kind: stored?.kind ?? 'percentage',
    percent: String(stored && !fixed ? stored.value : 10),
    amount: (stored && fixed ? Math.round(stored.value) : null) as TypedAmount,
    min_quantity: String(stored?.min_quantity ?? ''),
    free_quantity: String(stored?.free_quantity ?? ''),
    coupon_code: stored?.coupon_code ?? '',
    product: stored?.product_id ? { id: stored.product_id, name: stored.product_name ?? '' } : null,
    category_id: stored?.category_id ?? null,
    customer_group_id: stored?.customer_group_id ?? null,
    time_from: stored?.time_from ?? '',
    time_to: stored?.time_to ?? '',
    days_of_week: stored?.days_of_week?.split(',') ?? [],
    min_spend: (stored?.min_spend || null) as TypedAmount,
    max_uses: String(stored?.max_uses || ''),
    max_uses_per_customer: String(stored?.max_uses_per_customer || ''),
    starts_at: stored?.starts_at?.slice(0, 10) ?? '',
    ends_at: stored?.ends_at?.slice(0, 10) ?? '',
    is_active: stored?.is_active === 0 ? (0 as const) : (1 as const),
  };
}

/** Sends back the targets that the form has no field for: without them the promotion would cover the whole shop. */
export function promotionInput(
  values: PromotionValues,
  stored: ListedPromotion | null,
): ChannelInput<'promotions.save'> {
  // An amount left empty counts as 0, and so does one that is not a number. Days are sorted in a
  // copy, so "6" and "1" are sent as "1,6", and no days as null.
  return {
    id: stored?.id,
    collection_id: stored?.collection_id,
    customer_tier: stored?.customer_tier,
    name: values.name.trim(),
    kind: values.kind,
    value: (values.kind === 'fixed' ? Number(values.amount) : readNumber(values.percent)) || 0,
    min_quantity: readNumber(values.min_quantity) ?? null,
    free_quantity: readNumber(values.free_quantity) ?? null,
    coupon_code: values.coupon_code || null,
    product_id: values.product?.id ?? null,
    category_id: values.category_id,
    customer_group_id: values.customer_group_id,
    time_from: values.time_from || null,
    time_to: values.time_to || null,
    days_of_week: values.days_of_week.toSorted().join(',') || null,
    min_spend: Number(values.min_spend),
    max_uses: readNumber(values.max_uses) ?? 0,
    max_uses_per_customer: readNumber(values.max_uses_per_customer) ?? 0,
    starts_at: values.starts_at || null,
    ends_at: values.ends_at || null,
    is_active: values.is_active,
  };
}
