/**
 * Lists the business types the program knows and checks loose values against that list. The type,
 * the lookup set and the guard all derive from it, and `businessTypesInUse` uses the guard to turn
 * saved settings into a list that is never empty.
 */
export const BUSINESS_TYPES = [
  'supermarket',
  'grocery',
  'minimart',
  'mall',
  'pharmacy',
  'restaurant',
  'cafe',
  'bar',
  'fastfood',
  'bakery',
  'laundry',
  'drycleaner',
  'tailoring',
  'fashion_design',
  'repair',
  'electronics_repair',
  'phone_repair',
  'auto_workshop',
  'warehouse',
  'distributor',
  'wholesale',
  'retail',
  'fashion',
  'salon',
  'spa',
  'service',
  'bookshop',
  'hardware',
  'spare_parts',
  'furniture',
  'manufacturer',
  'gym',
  'general',
] as const;

export type BusinessType = (typeof BUSINESS_TYPES)[number];

const KNOWN: ReadonlySet<unknown> = new Set(BUSINESS_TYPES);

export function isBusinessType(value: unknown): value is BusinessType {
  return KNOWN.has(value);
}

export type BusinessTypeSettings = {
  readonly business_type?: string | null;
  readonly extra_business_types?: readonly string[] | null;
};

/** The main type, then the extra ones, each once; "general" when none of them is known. */
export function businessTypesInUse(settings: BusinessTypeSettings): BusinessType[] {
  const named = [settings.business_type, ...(settings.extra_business_types ?? [])];
  // The set keeps first positions, so the main type stays in front: "bakery" with extras "cafe"
  // and "bakery" gives bakery, cafe.
  const known = [...new Set(named.filter(isBusinessType))];
  return known.length > 0 ? known : ['general'];
}
