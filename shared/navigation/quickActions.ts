/*
 * Holds the catalogue of dashboard shortcuts and hands out chosen ones by key. The literal list
 * ACTIONS is the single source: the key type is derived from it, QUICK_ACTIONS shows it under the
 * common type, and BY_KEY indexes it once when the module loads. quickActions then only looks up
 * what a caller asks for. Whether a person may see a shortcut is not decided here; each record
 * merely carries the module, permission and setting for that test.
 */
import type { ModuleKey } from '../business/modules.ts';
import type { PermissionCode } from '../permissions/catalog.ts';
import type { IconName } from './icons.ts';
import type { NavSetting } from './navItems.ts';

/**
 * Without "as const" the keys would widen to string and QuickActionKey would accept any text. Keys
 * must differ, but paths and permissions may repeat: new_sale and quick_rtw_sale both open "/pos"
 * with "pos.use".
 */
const ACTIONS = [
  {
    key: 'new_sale',
    label: 'New Sale',
    icon: 'shopping-cart',
    path: '/pos',
    module: 'pos',
    permission: 'pos.use',
  },
  {
    key: 'add_product',
    label: 'Add Product',
    icon: 'package-plus',
    path: '/products?new=1',
    module: 'products',
    permission: 'product.create',
  },
  {
    key: 'new_purchase',
    label: 'New Purchase',
    icon: 'clipboard-plus',
    path: '/purchases/new',
    module: 'purchasing',
    permission: 'purchase.create',
  },
  {
    key: 'receive_payment',
    label: 'Receive Payment',
    icon: 'hand-coins',
    path: '/payments?record=1',
    module: 'customers',
    permission: 'customer.credit',
  },
  {
    key: 'check_in',
    label: 'Check In',
    icon: 'door-open',
    path: '/gym?view=door',
    module: 'gym',
    permission: 'gym.check_in',
  },
  {
    key: 'new_customer',
    label: 'New Customer',
    icon: 'user-plus',
    path: '/customers?new=1',
    module: 'customers',
    permission: 'customer.manage',
  },
  {
    key: 'adjust_stock',
    label: 'Stock Adjustment',
    icon: 'sliders-horizontal',
    path: '/inventory?adjust=1',
    module: 'inventory',
    permission: 'inventory.adjust',
  },
  {
    key: 'new_expense',
    label: 'New Expense',
    icon: 'wallet',
    path: '/expenses?new=1',
    module: 'expenses',
    permission: 'expense.create',
  },
  {
    key: 'new_repair',
    label: 'New Repair Job',
    icon: 'wrench',
    path: '/repair/new',
    module: 'repair',
    permission: 'repair.use',
  },
  {
    key: 'new_ticket',
    label: 'New Ticket',
    icon: 'ticket',
    path: '/laundry/new',
    module: 'laundry',
    permission: 'laundry.use',
  },
  {
    key: 'new_order',
    label: 'New Order',
    icon: 'utensils-crossed',
    path: '/restaurant',
    module: 'restaurant',
    permission: 'restaurant.use',
  },
  {
    key: 'new_transfer',
    label: 'New Transfer',
    icon: 'arrow-left-right',
    path: '/inventory/transfers/new',
    module: 'inventory',
    permission: 'inventory.transfer',
    setting: 'warehouses',
  },
  {
    key: 'new_bespoke',
    label: 'New bespoke order',
    icon: 'scissors',
    path: '/atelier/new',
    module: 'atelier',
    permission: 'atelier.order',
  },
  {
    key: 'take_measurements',
    label: 'Take measurements',
    icon: 'ruler',
    path: '/atelier/measurements?new=1',
    module: 'atelier',
    permission: 'atelier.measure',
  },
  {
    key: 'quick_rtw_sale',
    label: 'Quick RTW sale',
    icon: 'shopping-cart',
    path: '/pos',
    module: 'pos',
    permission: 'pos.use',
  },
  {
    key: 'record_deposit',
    label: 'Record deposit',
    icon: 'banknote',
    path: '/atelier?pay=1',
    module: 'atelier',
    permission: 'atelier.payment',
  },
  {
    key: 'book_fitting',
    label: 'Book fitting',
    icon: 'calendar-clock',
    path: '/appointments?new=1',
    module: 'appointments',
    permission: 'customer.view',
  },
  {
    key: 'start_batch',
    label: 'Start production batch',
    icon: 'factory',
    path: '/production?new=1',
    module: 'production',
    permission: 'production.manage',
  },
  {
    key: 'receive_fabric',
    label: 'Receive fabric',
    icon: 'clipboard-plus',
    path: '/purchases/new',
    module: 'purchasing',
    permission: 'purchase.create',
  },
  {
    key: 'stock_count',
    label: 'Stock Count',
    icon: 'list-checks',
    path: '/inventory/counts',
    module: 'inventory',
    permission: 'inventory.count',
  },
] as const;
/**
 * Grows by itself when a record is added above; removing one turns its remaining uses into type
 * errors.
 */
export type QuickActionKey = (typeof ACTIONS)[number]['key'];

/** A shortcut at the head of the dashboard. */
export type QuickAction = {
  readonly key: QuickActionKey;
  /** English; shown through "business.quick." and the key. */
  readonly label: string;
  readonly icon: IconName;
  /**
   * May carry a query as well as a route, such as "/products?new=1".
   */
  readonly path: string;
  /**
   * isNavVisible asks for this module's switch to be exactly true, so an absent switch hides the
   * shortcut.
   */
  readonly module: ModuleKey;
  readonly permission: PermissionCode;
  /**
   * A further condition beside module and permission, and absent means none. Only new_transfer has
   * one: it also needs settings.inventory.warehouses to be true.
   */
  readonly setting?: NavSetting;
};

/**
 * This assignment checks the literals against QuickAction, so a misspelt icon, module or
 * permission fails to compile here. It also makes the optional setting readable on all records.
 */
export const QUICK_ACTIONS: readonly QuickAction[] = ACTIONS;

/**
 * Must stay below QUICK_ACTIONS, which it reads while the module loads. Were a key to occur twice,
 * the later record would win.
 */
const BY_KEY: ReadonlyMap<QuickActionKey, QuickAction> = new Map(
  QUICK_ACTIONS.map((action) => [action.key, action]),
);

/**
 * Keeps the order of the arguments, repeats a repeated key and gives an empty list for none. The
 * records are the shared ones of the catalogue, not copies.
 */
export function quickActions(...keys: QuickActionKey[]): QuickAction[] {
  // The "!" holds because the key type comes from the same list as the map. A key cast from plain
  // text could put undefined into the result.
  return keys.map((key) => BY_KEY.get(key)!);
}
