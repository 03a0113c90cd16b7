import type { ModuleKey } from '../business/modules.ts';
import type { NavKey } from './navItems.ts';

/** The entries that each module brings to the menu when it is on; the first one is where the module lives. */
export const MODULE_NAV: ReadonlyMap<ModuleKey, readonly NavKey[]> = new Map<ModuleKey, readonly NavKey[]>([
  ['pos', ['pos']],
  ['products', ['products']],
  ['inventory', ['inventory', 'transfers', 'stock_issues', 'unit_conversions', 'counts']],
  ['purchasing', ['purchases']],
  ['suppliers', ['suppliers']],
  ['customers', ['customers']],
  ['loyalty', ['loyalty']],
  ['expenses', ['expenses']],
  ['cash', ['cash']],
  ['reports', ['reports']],
  ['ai_assistant', ['assistant']],
  ['accounting', ['accounting']],
  ['promotions', ['promotions']],
  ['labels', ['labels']],
  ['restaurant', ['tables', 'orders']],
  ['kds', ['kitchen']],
  ['waiters', ['my_floor', 'waiters']],
  ['pharmacy', ['batches']],
  ['laundry', ['tickets', 'services']],
  ['repair', ['jobs', 'technicians']],
  ['warehouse', ['warehouse']],
  ['delivery', ['deliveries']],
  ['appointments', ['appointments']],
  ['atelier', ['fashion_orders', 'measurements']],
  ['production', ['production', 'materials', 'preorders', 'workers']],
  ['project_management', ['projects']],
  ['crm', ['crm']],
  ['gym', ['gym']],
  ['cheques', ['cheques']],
  ['qr_catalogue', ['order_ahead']],
  ['api', ['api_keys']],
  ['hr_payroll', ['people', 'payroll', 'my_hr']],
]);

export const ALWAYS_NAV: readonly NavKey[] = [
  'dashboard',
  'sales',
  'invoices',
  'gift_cards',
  'approvals',
  'staff',
  'users',
  'audit',
  'settings',
];

/** The foot of every menu, whatever order a profile gives. */
export const TAIL_ORDER: readonly NavKey[] = ['users', 'audit', 'settings'];

/** Which entries fold under which head. No child is a head itself, so the menu has two levels at most. */
export const NAV_GROUPS: ReadonlyMap<NavKey, readonly NavKey[]> = new Map<NavKey, readonly NavKey[]>([
  ['products', ['menu', 'parts', 'collections', 'promotions', 'labels']],
  ['inventory', ['batches', 'transfers', 'counts', 'warehouse']],
  ['tables', ['orders', 'kitchen']],
  ['tickets', ['services']],
  ['jobs', ['technicians']],
  ['fashion_orders', ['measurements']],
  ['production', ['materials']],
  ['sales', ['payments', 'invoices', 'cash', 'order_ahead', 'preorders']],
  ['customers', ['loyalty', 'crm']],
  ['reports', ['accounting', 'cheques']],
  ['settings', ['users', 'audit', 'api_keys']],
  ['people', ['payroll', 'staff']],
]);
