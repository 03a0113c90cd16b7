/*
 * Derives the stock issuing defaults of a business from its profile. Both functions go through
 * `getProfile`, so a missing or unknown type gets the values of 'general'.
 */
import type { BusinessType } from './businessTypes.ts';
import type { BusinessFamily } from './profiles/profile.ts';
import { getProfile } from './resolution.ts';

/** Whether and how stock is issued from the store to selling points and departments. */
export type StockIssuingSettings = {
  readonly enabled: boolean;
  readonly require_approval: boolean;
  readonly departments: readonly string[];
};

/**
 * These types belong to the family 'retail', which is not on as a whole, so they are named singly.
 */
const ON_BY_TYPE: readonly BusinessType[] = ['supermarket', 'mall', 'wholesale', 'bakery'];
const ON_BY_FAMILY: readonly BusinessFamily[] = ['hospitality', 'fashion', 'warehouse'];

/**
 * The family is tested before the type. The type 'fashion' has the family 'retail', so it gets the
 * last list, not the workshop's.
 */
function departmentsFor(type: string | null | undefined): string[] {
  const profile = getProfile(type);
  if (profile.family === 'hospitality') return ['Kitchen', 'Bar', 'Housekeeping'];
  if (profile.family === 'fashion') return ['Workshop', 'Production'];
  if (profile.type === 'bakery') return ['Bakery', 'Production'];
  return ['Production', 'Maintenance'];
}

/** What holds until a business saves its own. */
export function defaultStockIssuing(type: string | null | undefined): StockIssuingSettings {
  const profile = getProfile(type);
  return {
    enabled:
      ON_BY_FAMILY.includes(profile.family) ||
      ON_BY_TYPE.includes(profile.type) ||
      profile.modules.production,
    require_approval: false,
    departments: departmentsFor(profile.type),
  };
}
