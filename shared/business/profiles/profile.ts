/*
 * Defines the shape of a trade's starting setup and the helpers that build it. A group of trades
 * calls `profilesWith` once with its shared values and gets back a builder, which each type then
 * calls with its own name, texts and colour. `baseModulesWith` and `widgets` prepare two of the
 * shared values. The results are raw defaults: `resolution.ts` lays adjustments over the modules
 * and normalises them.
 */
import type { DashboardWidgetKey } from '../../dashboard/widgets.ts';
import type { NavItem } from '../../navigation/navItems.ts';
import type { QuickAction } from '../../navigation/quickActions.ts';
import type { BusinessType } from '../businessTypes.ts';
import { type AllModuleSwitches, BASE_MODULES, type ModuleKey } from '../modules.ts';

/** A group of related trades. */
export type BusinessFamily =
  | 'retail'
  | 'making'
  | 'warehouse'
  | 'pharmacy'
  | 'hospitality'
  | 'laundry'
  | 'repair'
  | 'fashion'
  | 'service'
  | 'fitness'
  | 'general';

export type DemoSeed =
  | 'supermarket'
  | 'fashion'
  | 'bakery'
  | 'pharmacy'
  | 'restaurant'
  | 'laundry'
  | 'repair'
  | 'fashion_design'
  | 'salon'
  | 'gym'
  | 'warehouse'
  | 'general';

/**
 * Each terminology must give these words; those of `SomeTradesTerm` may be missing, so whoever
 * reads one has to handle undefined.
 */
type EveryTradesTerm = 'product' | 'products' | 'sale' | 'sales' | 'customer' | 'pos';
type SomeTradesTerm = 'customers' | 'job' | 'ticket' | 'technician' | 'parts';

export type BusinessTerm = EveryTradesTerm | SomeTradesTerm;

/** The English words of a trade for its things; shown through "business.term.{term}.{word}". */
export type Terminology = Readonly<Record<EveryTradesTerm, string> & Partial<Record<SomeTradesTerm, string>>>;

/** How the till of a trade starts out. */
export type TillDefaults = {
  readonly layout: 'grid' | 'list' | 'tables' | 'jobs' | 'tickets';
  readonly barcodeFirst: boolean;
  readonly showTiles: boolean;
  readonly defaultCategoryFilter: boolean;
  readonly notePresets: readonly string[];
  readonly orderTypes?: readonly string[];
};

export type BusinessProfile<Type extends BusinessType = BusinessType> = {
  readonly type: Type;
  /** English, like the description; shown through "business.profile.{type}.label" and ".description". */
  readonly label: string;
  readonly description: string;
  readonly family: BusinessFamily;
  readonly accent: string;
  /**
   * Holds a switch for each module, not just those turned on.
   */
  readonly modules: AllModuleSwitches;
  readonly nav: readonly NavItem[];
  readonly quickActions: readonly QuickAction[];
  readonly dashboardWidgets: readonly { readonly key: DashboardWidgetKey }[];
  readonly terminology: Terminology;
  readonly pos: TillDefaults;
  readonly demoSeed: DemoSeed;
};

/**
 * Without the four values that the builder takes as arguments, so neither a group nor `extra` can
 * set them.
 */
type SharedValues = Omit<BusinessProfile, 'type' | 'label' | 'description' | 'accent'>;

/** Makes the builder of a group of trades. What a type gives in `extra` replaces the group's value whole. */
export function profilesWith(shared: SharedValues) {
  // The later spread wins and the merge is shallow: a type that gives `pos` must give the whole
  // till, as 'cafe' does, while 'bakery' gives only `demoSeed` and keeps the rest.
  return <Type extends BusinessType>(
    type: Type,
    label: string,
    description: string,
    accent: string,
    extra: Partial<SharedValues> = {},
  ): BusinessProfile<Type> => ({ type, label, description, accent, ...shared, ...extra });
}

/**
 * Only turns modules on. It works on a copy, because `BASE_MODULES` is shared by the other
 * profiles, and it does not add what a module requires.
 */
export function baseModulesWith(...keys: ModuleKey[]): AllModuleSwitches {
  const modules = { ...BASE_MODULES };
  for (const key of keys) modules[key] = true;
  return modules;
}

export function widgets(...keys: DashboardWidgetKey[]): { readonly key: DashboardWidgetKey }[] {
  return keys.map((key) => ({ key }));
}
