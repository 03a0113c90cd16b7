/*
 * Decides which modules suit which business types. `MODULE_SCOPE` gives each module a settings
 * heading and either "*" or a list of types, and the lists come from one trade table so that
 * related modules stay alike. A question passes down through the functions: `modulesApplicableTo`
 * asks `featureAppliesTo` for each module, which lets core modules through and leaves the rest to
 * `scopeIncludes`. Whether a module is switched on plays no part here, only whether it fits.
 */
import { type BusinessType, isBusinessType } from './businessTypes.ts';
import { CORE_MODULES, MODULE_KEYS, type ModuleKey } from './modules.ts';

/** The business types that a trade's own modules serve. */
const TRADE_TYPES = {
  hospitality: ['restaurant', 'cafe', 'bar', 'fastfood'],
  pharmacy: ['pharmacy'],
  laundry: ['laundry', 'drycleaner', 'tailoring'],
  repair: ['repair', 'electronics_repair', 'phone_repair', 'auto_workshop'],
  atelier: ['fashion_design', 'tailoring'],
  production: ['fashion_design', 'bakery', 'manufacturer'],
  warehouse: ['warehouse', 'distributor', 'wholesale'],
  serials: [
    'supermarket',
    'grocery',
    'minimart',
    'mall',
    'retail',
    'fashion',
    'bookshop',
    'hardware',
    'spare_parts',
    'furniture',
    'bakery',
    'wholesale',
    'general',
    'repair',
    'electronics_repair',
    'phone_repair',
    'auto_workshop',
    'warehouse',
    'distributor',
  ],
  projects: [
    'service',
    'general',
    'manufacturer',
    'furniture',
    'repair',
    'electronics_repair',
    'auto_workshop',
  ],
  gym: ['gym', 'spa', 'service'],
  catalogue: [
    'salon',
    'spa',
    'service',
    'retail',
    'fashion',
    'bookshop',
    'bakery',
    'grocery',
    'minimart',
    'hardware',
    'spare_parts',
    'furniture',
    'electronics_repair',
    'phone_repair',
    'laundry',
    'drycleaner',
    'gym',
    'general',
  ],
} as const satisfies Record<string, readonly BusinessType[]>;

/** The headings of the Modules settings page, in its order. */
export const FEATURE_GROUPS = [
  { key: 'core', label: 'Core' },
  { key: 'operations', label: 'Operations' },
  { key: 'retail', label: 'Retail & marketing' },
  { key: 'food', label: 'Food & drink' },
  { key: 'health', label: 'Health' },
  { key: 'services', label: 'Services' },
  { key: 'making', label: 'Fashion & making' },
  { key: 'logistics', label: 'Warehouse & logistics' },
] as const;

/**
 * Derived from the headings, so a module can't be put in a group that the settings page has no
 * heading for.
 */
export type FeatureGroup = (typeof FEATURE_GROUPS)[number]['key'];

/** "*" is every business type. */
export type BusinessTypeScope = '*' | readonly BusinessType[];

/**
 * The record must name each `ModuleKey`, so a module added to the catalogue doesn't compile until
 * it has a group and a scope here. The group is separate from the module's `kind`: `laundry` is of
 * kind "industry" but stands under "services". A type may occur in several trade lists;
 * "tailoring", for one, gets both `laundry` and `atelier`.
 */
export const MODULE_SCOPE: Readonly<
  Record<ModuleKey, { readonly group: FeatureGroup; readonly businessTypes: BusinessTypeScope }>
> = {
  pos: { group: 'core', businessTypes: '*' },
  products: { group: 'core', businessTypes: '*' },
  customers: { group: 'core', businessTypes: '*' },
  cash: { group: 'core', businessTypes: '*' },
  expenses: { group: 'core', businessTypes: '*' },
  reports: { group: 'core', businessTypes: '*' },
  inventory: { group: 'operations', businessTypes: '*' },
  suppliers: { group: 'operations', businessTypes: '*' },
  purchasing: { group: 'operations', businessTypes: '*' },
  accounting: { group: 'operations', businessTypes: '*' },
  labels: { group: 'operations', businessTypes: '*' },
  sync: { group: 'operations', businessTypes: '*' },
  multi_branch: { group: 'operations', businessTypes: '*' },
  ecommerce: { group: 'operations', businessTypes: '*' },
  ai_assistant: { group: 'operations', businessTypes: '*' },
  ai_intelligence: { group: 'operations', businessTypes: '*' },
  ai_marketing: { group: 'operations', businessTypes: '*' },
  restaurant: { group: 'food', businessTypes: TRADE_TYPES.hospitality },
  kds: { group: 'food', businessTypes: TRADE_TYPES.hospitality },
  table_service: { group: 'food', businessTypes: TRADE_TYPES.hospitality },
  waiters: { group: 'food', businessTypes: TRADE_TYPES.hospitality },
  pharmacy: { group: 'health', businessTypes: TRADE_TYPES.pharmacy },
  laundry: { group: 'services', businessTypes: TRADE_TYPES.laundry },
  repair: { group: 'services', businessTypes: TRADE_TYPES.repair },
  atelier: { group: 'making', businessTypes: TRADE_TYPES.atelier },
  production: { group: 'making', businessTypes: TRADE_TYPES.production },
  warehouse: { group: 'logistics', businessTypes: TRADE_TYPES.warehouse },
  loyalty: { group: 'retail', businessTypes: '*' },
  promotions: { group: 'retail', businessTypes: '*' },
  gym: { group: 'services', businessTypes: TRADE_TYPES.gym },
  gym_pro: { group: 'services', businessTypes: TRADE_TYPES.gym },
  api: { group: 'operations', businessTypes: '*' },
  qr_catalogue: { group: 'retail', businessTypes: TRADE_TYPES.catalogue },
  cheques: { group: 'operations', businessTypes: '*' },
  crm: { group: 'retail', businessTypes: '*' },
  hr_payroll: { group: 'operations', businessTypes: '*' },
  project_management: { group: 'operations', businessTypes: TRADE_TYPES.projects },
  delivery: { group: 'services', businessTypes: '*' },
  appointments: { group: 'services', businessTypes: '*' },
  layby: { group: 'retail', businessTypes: '*' },
  serials: { group: 'retail', businessTypes: TRADE_TYPES.serials },
};

/**
 * An unknown type fits only "*": "circus" is included there but in no list. The guard also narrows
 * the string to a `BusinessType`, which `includes` on such a list demands.
 */
export function scopeIncludes(scope: BusinessTypeScope, type: string): boolean {
  return scope === '*' || (isBusinessType(type) && scope.includes(type));
}

/**
 * For `kds`, "cafe" gives true and "salon" false. A core module applies to whatever type is given,
 * even an unknown one.
 */
export function featureAppliesTo(key: string, type: string): boolean {
  // Searching the known keys turns a plain string into a `ModuleKey`, so the lookup in
  // `MODULE_SCOPE` below always finds an entry. An unknown key applies to nothing.
  const module = MODULE_KEYS.find((known) => known === key);
  if (!module) return false;
  // Core modules are let through before their scope is read, so narrowing a scope in the table
  // can't take a core module away.
  return CORE_MODULES.includes(module) || scopeIncludes(MODULE_SCOPE[module].businessTypes, type);
}

/** The modules that serve at least one of these business types. */
export function modulesApplicableTo(businessTypes: readonly string[]): ReadonlySet<ModuleKey> {
  // One fitting type is enough, so several types give the union of their modules. An empty list
  // gives an empty set, without even the core modules, because `some` is false when there is
  // nothing to test. The set runs in catalogue order.
  return new Set(MODULE_KEYS.filter((key) => businessTypes.some((type) => featureAppliesTo(key, type))));
}
