/**
 * Holds the catalogue of modules and the rules that turn a map of switches into a consistent one.
 * The catalogue is the source: the key type, the key list and the core list are derived from it
 * and follow its changes. `normaliseModules` takes a map, complete or partial, and returns a copy
 * in which core modules are on and no module stays on without those it requires. It walks the
 * catalogue from top to bottom, which is why the order of entries matters. `optionalModulesFor`
 * reads the same list to tell what a map leaves to be added.
 */
const CATALOG = [
  { key: 'pos', kind: 'core', label: 'Point of sale', hint: 'The selling screen.' },
  { key: 'products', kind: 'core', label: 'Products', hint: 'Catalogue and pricing.' },
  { key: 'customers', kind: 'core', label: 'Customers', hint: 'Customer records, credit and history.' },
  { key: 'cash', kind: 'core', label: 'Cash and shifts', hint: 'Drawer control and shift reports.' },
  { key: 'expenses', kind: 'core', label: 'Expenses', hint: 'Day-to-day spending.' },
  { key: 'reports', kind: 'core', label: 'Reports', hint: 'Sales, stock and finance reporting.' },
  {
    key: 'inventory',
    kind: 'operations',
    label: 'Inventory',
    hint: 'Stock levels, movements, counts and transfers.',
  },
  { key: 'suppliers', kind: 'operations', label: 'Suppliers', hint: 'Supplier records and balances.' },
  {
    key: 'purchasing',
    kind: 'operations',
    requires: ['suppliers'],
    label: 'Purchasing',
    hint: 'Purchase orders, goods receiving and returns to suppliers.',
  },
  {
    key: 'accounting',
    kind: 'operations',
    label: 'Accounting',
    hint: 'Chart of accounts, banking and statements.',
  },
  { key: 'labels', kind: 'operations', label: 'Labels', hint: 'Shelf tickets and product stickers.' },
  {
    key: 'sync',
    kind: 'operations',
    label: 'Cloud synchronization',
    hint: 'Send data to your central server.',
  },
  { key: 'multi_branch', kind: 'operations', label: 'Multi-branch', hint: 'More than one location.' },
  {
    key: 'ecommerce',
    kind: 'operations',
    requires: ['products'],
    label: 'Online store',
    hint: 'Connect a WooCommerce website: products, stock, orders and customers kept in step.',
  },
  {
    key: 'ai_assistant',
    kind: 'operations',
    requires: ['reports'],
    label: 'AI assistant',
    hint: 'Ask about your business in plain words: trends, projections and what to do next, from your own figures.',
  },
  {
    key: 'ai_intelligence',
    kind: 'operations',
    requires: ['ai_assistant'],
    label: 'AI intelligence',
    hint: 'A morning brief, problems noticed before you look, forecasts and drafts you approve in one tap.',
  },
  {
    key: 'ai_marketing',
    kind: 'operations',
    requires: ['ai_assistant'],
    label: 'AI marketing',
    hint: 'Customer groups worth a message, campaign and reminder drafts, and product descriptions.',
  },
  { key: 'restaurant', kind: 'industry', label: 'Restaurant', hint: 'Tables, orders, courses, split bills.' },
  {
    key: 'kds',
    kind: 'industry',
    requires: ['restaurant'],
    label: 'Kitchen display',
    hint: 'A kitchen screen for preparing orders.',
  },
  {
    key: 'table_service',
    kind: 'industry',
    requires: ['restaurant'],
    label: 'Table service',
    hint: 'Merge orders, split a bill between guests, and move an order to another table.',
  },
  {
    key: 'waiters',
    kind: 'industry',
    requires: ['restaurant'],
    label: 'Waiters',
    hint: 'Waiters with their own tables, live alerts for new and ready orders, and a phone screen for the floor.',
  },
  {
    key: 'pharmacy',
    kind: 'industry',
    requires: ['inventory'],
    label: 'Pharmacy',
    hint: 'Batches, expiry, dispensing and restricted items.',
  },
  { key: 'laundry', kind: 'industry', label: 'Laundry', hint: 'Tickets, garments and processing stages.' },
  {
    key: 'repair',
    kind: 'industry',
    label: 'Repair centre',
    hint: 'Job cards, technicians, parts and approvals.',
  },
  {
    key: 'atelier',
    kind: 'industry',
    requires: ['customers', 'inventory'],
    label: 'Atelier',
    hint: 'Bespoke orders, measurements, fittings, work orders and group orders.',
  },
  {
    key: 'production',
    kind: 'industry',
    requires: ['inventory', 'products'],
    label: 'Production',
    hint: 'Bills of materials, production batches, work in progress and quality control.',
  },
  {
    key: 'warehouse',
    kind: 'industry',
    requires: ['inventory'],
    label: 'Warehouse',
    hint: 'Bins, zones, picking, packing and dispatch.',
  },
  { key: 'loyalty', kind: 'extra', label: 'Loyalty', hint: 'Points, tiers and rewards.' },
  { key: 'promotions', kind: 'extra', label: 'Promotions', hint: 'Automatic discounts and coupons.' },
  {
    key: 'gym',
    kind: 'industry',
    requires: ['customers', 'pos'],
    label: 'Gym',
    hint: 'Members, membership plans, renewals and check-in at the door.',
  },
  {
    key: 'gym_pro',
    kind: 'extra',
    requires: ['gym'],
    label: 'Gym Pro',
    hint: 'Classes and trainers, strict access at the door, freezes, dues reminders and attendance.',
  },
  {
    key: 'api',
    kind: 'extra',
    requires: ['sync'],
    label: 'API and connectors',
    hint: 'Keys that let another system read your records from the cloud, scoped to what you allow.',
  },
  {
    key: 'qr_catalogue',
    kind: 'extra',
    requires: ['pos'],
    label: 'QR catalogue',
    hint: 'Your catalogue on a QR code: customers order ahead and the till picks the order up.',
  },
  {
    key: 'cheques',
    kind: 'extra',
    label: 'Cheques',
    hint: 'Cheques received and issued, through to the bank, with voids approved by a manager.',
  },
  {
    key: 'crm',
    kind: 'extra',
    requires: ['customers'],
    label: 'CRM',
    hint: 'Leads, a sales pipeline, follow-ups, segments and campaigns, on the customers you already have.',
  },
  {
    key: 'hr_payroll',
    kind: 'extra',
    label: 'HR & payroll',
    hint: 'Employees, leave, attendance, reviews, hiring and documents, with payroll, PAYE, pension and payslips.',
  },
  {
    key: 'project_management',
    kind: 'extra',
    requires: ['customers'],
    label: 'Project management',
    hint: 'Projects, tasks and hours, and what each piece of work actually made.',
  },
  {
    key: 'delivery',
    kind: 'extra',
    label: 'Deliveries',
    hint: 'Send sales out with an address and a rider, and track them.',
  },
  {
    key: 'appointments',
    kind: 'extra',
    requires: ['customers'],
    label: 'Appointments',
    hint: 'A diary of bookings by customer, staff and time.',
  },
  {
    key: 'layby',
    kind: 'extra',
    requires: ['customers'],
    label: 'Lay-by',
    hint: 'Goods kept for a customer against a deposit, paid off over time.',
  },
  {
    key: 'serials',
    kind: 'extra',
    requires: ['inventory'],
    label: 'Serial numbers',
    hint: 'Follow each unit by its serial number or IMEI, from receiving to warranty.',
  },
] as const;

/**
 * The union of the literal keys, which `as const` preserves. A new entry widens it, and
 * `BASE_MODULES` then doesn't compile until it has a value for the new module.
 */
export type ModuleKey = (typeof CATALOG)[number]['key'];

/**
 * The catalogue can't be annotated with this type directly, because `ModuleKey` is taken from the
 * catalogue. The check comes with the assignment to `MODULE_CATALOG`, where a misspelt kind or
 * required key fails to compile.
 */
export type ModuleInfo = {
  readonly key: ModuleKey;
  /** English, like the hint; shown through "business.module.{key}.label" and ".hint". */
  readonly label: string;
  readonly hint: string;
  /** Core modules are always on; the other kinds only describe. */
  readonly kind: 'core' | 'operations' | 'industry' | 'extra';
  /**
   * All of these must be on, not just one: `atelier` needs both `customers` and `inventory`.
   * Missing means that the module stands on its own.
   */
  readonly requires?: readonly ModuleKey[];
};

/** A module that another requires stands before it: `normaliseModules` relies on that to finish quickly. */
export const MODULE_CATALOG: readonly ModuleInfo[] = CATALOG;

/**
 * In catalogue order, which lists filtered from it keep.
 */
export const MODULE_KEYS: readonly ModuleKey[] = CATALOG.map((module) => module.key);

/**
 * Follows from `kind` alone, so marking an entry as "core" is enough to have it forced on by
 * `normaliseModules` and left out by `optionalModulesFor`.
 */
export const CORE_MODULES: readonly ModuleKey[] = MODULE_CATALOG.filter(
  (module) => module.kind === 'core',
).map((module) => module.key);

/** What a business has saved; a module that the map lacks is off. */
export type ModuleSwitches = Readonly<Partial<Record<ModuleKey, boolean>>>;

/** A value for every module, as profiles and the modules in force have it. */
export type AllModuleSwitches = Readonly<Record<ModuleKey, boolean>>;

/** From here every business profile starts. */
export const BASE_MODULES: AllModuleSwitches = {
  pos: true,
  products: true,
  customers: true,
  cash: true,
  expenses: true,
  reports: true,
  inventory: true,
  suppliers: true,
  purchasing: true,
  accounting: false,
  labels: true,
  sync: true,
  multi_branch: true,
  ecommerce: false,
  ai_assistant: true,
  ai_intelligence: true,
  ai_marketing: true,
  restaurant: false,
  kds: false,
  table_service: false,
  waiters: false,
  pharmacy: false,
  laundry: false,
  repair: false,
  atelier: false,
  production: false,
  warehouse: false,
  loyalty: false,
  promotions: false,
  gym: false,
  gym_pro: false,
  api: false,
  qr_catalogue: false,
  cheques: false,
  crm: false,
  hr_payroll: false,
  project_management: false,
  delivery: false,
  appointments: false,
  layby: false,
  serials: false,
};

/**
 * Switches core modules on, and off what lacks a module that it requires. A required module is never
 * switched on to save the one that needs it.
 */
export function normaliseModules(flags: AllModuleSwitches): AllModuleSwitches;
/**
 * A partial map may still lack keys afterwards, so its result is typed as partial. The overload
 * for complete maps has to stand first: a complete map also fits this one, and the compiler takes
 * the first that matches.
 */
export function normaliseModules(flags: ModuleSwitches): ModuleSwitches;
export function normaliseModules(flags: ModuleSwitches): ModuleSwitches {
  // The changes go into a copy, so a shared map such as `BASE_MODULES` can be passed in and stays
  // as it was.
  const modules: Partial<Record<ModuleKey, boolean>> = { ...flags };
  // This has to come before the requirements are checked. With only `ai_assistant` saved as on,
  // `reports` is switched on here and the assistant stays; checked first, it would be switched off
  // for lack of `reports`.
  for (const key of CORE_MODULES) modules[key] = true;
  let changed = true;
  // Repeats until a pass changes nothing. It must end, because a pass only switches modules off
  // and a further one follows only if at least one went off. With required modules listed first,
  // one pass settles everything and a second at most confirms it: with `gym` off and `gym_pro` on,
  // the first switches `gym_pro` off and the second finds nothing.
  while (changed) {
    changed = false;
    for (const { key, requires } of MODULE_CATALOG) {
      // A required module that the map lacks counts as off, so `serials` alone, without
      // `inventory`, is switched off. A module that is itself absent or off is skipped, so a
      // partial map gets no needless false entries.
      if (modules[key] && requires?.some((required) => !modules[required])) {
        modules[key] = false;
        changed = true;
      }
    }
  }
  return modules;
}

/** What can be added to these switches. */
export function optionalModulesFor(defaults: ModuleSwitches): ModuleInfo[] {
  // A module that the map lacks counts as off and is listed. Requirements aren't looked at: for
  // `BASE_MODULES` the list has `kds` although `restaurant` is off, so switching on a choice from
  // it may call for another module first.
  return MODULE_CATALOG.filter((module) => module.kind !== 'core' && !defaults[module.key]);
}
