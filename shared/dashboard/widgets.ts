/*
 * Works out which widgets a person's dashboard shows, and in what order. Fixed widgets come from
 * the trade's profile; composable ones have a row in a table that names the permission, and
 * sometimes the module, that they need. The resolver picks the composable keys from a role's
 * layout, or else from the profile and the defaults, puts the fixed ones in front and filters the
 * result last. A layout is therefore only a wish and can't grant a widget. The lookups are built
 * once from the same table, when the module loads.
 */
import type { ModuleKey, ModuleSwitches } from '../business/modules.ts';
import type { PermissionCode } from '../permissions/catalog.ts';
import { hasPermission } from '../permissions/hasPermission.ts';

/** The widgets that come with a trade and cannot be composed per role. */
const FIXED_WIDGET_KEYS = [
  'sales_today',
  'transactions_today',
  'top_products',
  'recent_sales',
  'low_stock',
  'supplier_balances',
  'pending_transfers',
  'pending_purchases',
  'open_tables',
  'kitchen_queue',
  'tickets_in_progress',
  'tickets_ready',
  'tickets_overdue',
  'jobs_open',
  'jobs_ready',
  'jobs_awaiting_approval',
  'expiring_soon',
  'expired',
  'fashion_due',
  'fittings_today',
  'deposits_today',
  'outstanding_balances',
  'wip_by_stage',
  'revenue_by_stream',
  'low_materials',
  'top_artisans',
  'equipment_alerts',
  'uncollected',
  'client_events',
] as const;

/**
 * The order of the rows matters: widgets that are on by default are added to a dashboard in this
 * order. `as const` keeps each key as a literal, from which the key types are derived.
 */
const WIDGETS = [
  {
    key: 'gross_profit',
    label: 'Gross profit',
    description: 'What was sold, less what it cost.',
    group: 'money',
    permission: 'reports.profit',
  },
  {
    key: 'expenses_today',
    label: 'Expenses',
    description: 'Spending over the period.',
    group: 'money',
    module: 'expenses',
    permission: 'expense.view',
  },
  {
    key: 'stock_value',
    label: 'Stock value',
    description: 'What the shelves are worth at cost and at retail.',
    group: 'money',
    module: 'inventory',
    permission: 'reports.profit',
  },
  {
    key: 'customer_balances',
    label: 'Owed by customers',
    description: 'What customers owe on account, and what is owed to suppliers.',
    group: 'money',
    permission: 'customer.credit',
  },
  {
    key: 'cashier_activity',
    label: 'Takings by cashier',
    description: 'Sales and value per person over the period.',
    group: 'people',
    permission: 'reports.view',
  },
  {
    key: 'exceptions',
    label: 'Exceptions by employee',
    description: 'Voids, refunds and discounts per person, from the records and the audit log.',
    group: 'control',
    permission: 'reports.view',
    default_on: true,
  },
  {
    key: 'cheques_open',
    label: 'Cheques',
    description: 'Cheques in hand, cheques not yet presented, and what falls due this week.',
    group: 'trade',
    module: 'cheques',
    permission: 'cheque.view',
    default_on: true,
  },
  {
    key: 'gym_today',
    label: 'Members',
    description: 'Who came in today, renewals due and members drifting away.',
    group: 'trade',
    module: 'gym',
    permission: 'gym.view_members',
    default_on: true,
  },
  {
    key: 'crm_pipeline',
    label: 'Sales pipeline',
    description: 'Open leads by stage, what was won, and follow-ups overdue.',
    group: 'trade',
    module: 'crm',
    permission: 'crm.view',
    default_on: true,
  },
  {
    key: 'projects_active',
    label: 'Projects',
    description: 'Projects under way and those past their due date.',
    group: 'trade',
    module: 'project_management',
    permission: 'project.view',
    default_on: true,
  },
] as const;

export type ComposableWidgetKey = (typeof WIDGETS)[number]['key'];
export type DashboardWidgetKey = (typeof FIXED_WIDGET_KEYS)[number] | ComposableWidgetKey;

/** A widget that an owner may give to one role and not to another. */
export type DashboardWidget = {
  readonly key: ComposableWidgetKey;
  /** English; shown through "settings.dashboard.widget." and the key, the description with "_hint" after it. */
  readonly label: string;
  readonly description: string;
  readonly group: 'money' | 'people' | 'control' | 'trade';
  readonly module?: ModuleKey;
  readonly permission: PermissionCode;
  /** A role without a layout of its own gets it. */
  readonly default_on?: boolean;
};

/**
 * The same rows seen through the wider type, so that `module` and `default_on` can be read on each
 * of them, also where a row leaves them out.
 */
export const DASHBOARD_WIDGETS: readonly DashboardWidget[] = WIDGETS;

const BY_KEY: ReadonlyMap<string, DashboardWidget> = new Map(
  DASHBOARD_WIDGETS.map((widget) => [widget.key, widget]),
);

const COMPOSABLE_WIDGET_KEYS: ReadonlySet<string> = new Set(BY_KEY.keys());

function widgetAllowed(
  key: string,
  modules: ModuleSwitches,
  permissions: ReadonlySet<string> | readonly string[],
  isSuperAdmin = false,
): boolean {
  const widget = BY_KEY.get(key);
  // A key without a row counts as allowed, which is how the fixed widgets pass. An unknown key in
  // a layout doesn't get this far, because the resolver has already dropped it.
  if (!widget) return true;
  // This comes before the permission, so even a super admin doesn't get the widget of a module
  // that is switched off.
  if (widget.module && !modules[widget.module]) return false;
  return hasPermission(permissions, widget.permission, isSuperAdmin);
}

export type DashboardWidgetInput = {
  readonly profileWidgets: readonly string[];
  /** Widget keys by role code. */
  readonly layouts: Readonly<Record<string, readonly string[]>>;
  readonly roles: readonly string[];
  readonly modules: ModuleSwitches;
  readonly permissions: ReadonlySet<string> | readonly string[];
  readonly isSuperAdmin?: boolean;
};

/**
 * The widgets of a person's dashboard, in order. The first of the person's roles that has a layout decides,
 * even when that layout is empty.
 */
export function resolveDashboardWidgets(input: DashboardWidgetInput): string[] {
  const isComposable = (key: string) => COMPOSABLE_WIDGET_KEYS.has(key);
  // Asks whether the role has a layout, not whether anything is in it, so an empty list counts.
  // `Object.hasOwn` also keeps a role code such as "constructor" from matching what every object
  // inherits.
  const composedRole = input.roles.find((role) => Object.hasOwn(input.layouts, role));
  const chosen =
    composedRole === undefined
      ? [
          ...input.profileWidgets.filter(isComposable),
          ...DASHBOARD_WIDGETS.filter((widget) => widget.default_on).map((widget) => widget.key),
        ]
      : input.layouts[composedRole]!.filter(isComposable);
  // Taken from the profile whether or not a role has a layout, so an empty layout still leaves
  // these.
  const fixed = input.profileWidgets.filter((key) => !isComposable(key));
  // A widget may be both in the profile and on by default; the set keeps its first place. Without
  // a layout, a profile of "exceptions" and "low_stock" gives "low_stock", "exceptions" and then
  // the other defaults, before the filter.
  return [...new Set([...fixed, ...chosen])].filter((key) =>
    widgetAllowed(key, input.modules, input.permissions, input.isSuperAdmin),
  );
}
