import {
  type BusinessType,
  type BusinessTypeSettings,
  businessTypesInUse,
  isBusinessType,
} from './businessTypes.ts';
import { featureAppliesTo, MODULE_SCOPE, modulesApplicableTo } from './moduleScope.ts';
import {
  type AllModuleSwitches,
  MODULE_CATALOG,
  MODULE_KEYS,
  type ModuleKey,
  type ModuleSwitches,
  normaliseModules,
} from './modules.ts';
import { PROFILES } from './profiles/index.ts';
import type { BusinessProfile } from './profiles/profile.ts';

/** What single types have otherwise than the trades they share a profile with. */
const MODULE_ADJUSTMENTS: Readonly<Partial<Record<BusinessType, ModuleSwitches>>> = {
  grocery: { layby: false },
  minimart: { layby: false },
  bakery: { layby: false },
  manufacturer: { production: true, purchasing: true, suppliers: true, delivery: true, layby: false },
  wholesale: { layby: false, delivery: true },
  furniture: { delivery: true },
  retail: { serials: true },
  mall: { serials: true },
  hardware: { serials: true },
  spare_parts: { serials: true },
  restaurant: { delivery: true },
  fastfood: { delivery: true },
  tailoring: { delivery: false, appointments: true },
  auto_workshop: { appointments: true },
};

/** The profiles as everybody reads them, in the order of the type picker. */
export const BUSINESS_PROFILES: ReadonlyMap<string, BusinessProfile> = new Map(
  Object.values(PROFILES).map((profile: BusinessProfile) => [
    profile.type,
    { ...profile, modules: normaliseModules({ ...profile.modules, ...MODULE_ADJUSTMENTS[profile.type] }) },
  ]),
);

export const BUSINESS_TYPE_LIST = [...BUSINESS_PROFILES.values()].map(({ type, label, family }) => ({
  type,
  label,
  family,
}));

/** Never fails: a missing or unknown type is a general business. */
export function getProfile(type: string | null | undefined): BusinessProfile {
  return BUSINESS_PROFILES.get(type ?? 'general') ?? BUSINESS_PROFILES.get('general')!;
}

/**
 * What a new entry of the trade's catalogue is, unless somebody says otherwise. Haircuts can be booked, and dishes are
 * cooked as they are ordered: both are sold without stock.
 */
export function usualProduct(type: string | null | undefined): {
  product_type: 'service' | 'standard';
  track_stock: boolean;
} {
  const { family } = getProfile(type);
  return {
    product_type: family === 'service' ? 'service' : 'standard',
    track_stock: family !== 'hospitality',
  };
}

/** The profile's modules with the overrides laid over them. With `allowed`, every other module is off. */
export function resolveModules(
  profile: BusinessProfile,
  overrides: ModuleSwitches,
  allowed?: ReadonlySet<ModuleKey>,
): AllModuleSwitches {
  const modules = { ...profile.modules, ...overrides };
  for (const key of MODULE_KEYS) if (allowed && !allowed.has(key)) modules[key] = false;
  return normaliseModules(modules);
}

/** What a business really has on: its stored switches count only as far as one of its types uses the module. */
export function modulesInForce(
  settings: BusinessTypeSettings & { readonly modules: ModuleSwitches },
): AllModuleSwitches {
  const allowed = modulesApplicableTo(businessTypesInUse(settings));
  return resolveModules(getProfile(settings.business_type), settings.modules, allowed);
}

/**
 * The switches of a business whose main type changes: the new type's defaults, the owner's own choices where
 * they still make sense, and whatever one of the business's other types uses.
 */
export function modulesForTypeChange(
  saved: ModuleSwitches,
  from: string,
  to: string,
  alongside: readonly string[] = [],
): AllModuleSwitches {
  const was = getProfile(from).modules;
  const modules = { ...getProfile(to).modules };
  for (const { key, kind } of MODULE_CATALOG) {
    const choice = saved[key];
    if (kind === 'core' || choice === undefined) continue;
    if (alongside.some((type) => featureAppliesTo(key, type))) {
      modules[key] = choice || modules[key];
    } else if (choice !== was[key] && featureAppliesTo(key, to)) {
      modules[key] = choice;
    }
  }
  return normaliseModules(modules);
}

/** The modules that a type brings when it is added to a business: those on in its profile and made for few trades. */
export function typeSpecificModules(type: string): ModuleKey[] {
  if (!isBusinessType(type)) return [];
  const { modules } = getProfile(type);
  return MODULE_KEYS.filter((key) => modules[key] && MODULE_SCOPE[key].businessTypes !== '*');
}
