/*
 * Holds the defaults of the shops that sell goods over the counter and turns them into the builder
 * `retail`. Navigation, quick actions, widgets and terms are exported constants, while modules and
 * till stand in the call itself.
 */
import { navItems } from '../../navigation/navItems.ts';
import { quickActions } from '../../navigation/quickActions.ts';
import { baseModulesWith, profilesWith, type Terminology, widgets } from './profile.ts';

export const RETAIL_NAV = navItems(
  'dashboard',
  'pos',
  'sales',
  'invoices',
  'products',
  'inventory',
  'purchases',
  'customers',
  'loyalty',
  'gift_cards',
  'suppliers',
  'promotions',
  'expenses',
  'cash',
  'reports',
  'accounting',
  'approvals',
  'staff',
  'users',
  'settings',
);

export const RETAIL_QUICK = quickActions(
  'new_sale',
  'add_product',
  'new_purchase',
  'new_customer',
  'receive_payment',
  'adjust_stock',
  'new_expense',
);

export const RETAIL_WIDGETS = widgets(
  'sales_today',
  'transactions_today',
  'gross_profit',
  'expenses_today',
  'low_stock',
  'top_products',
  'recent_sales',
  'customer_balances',
  'cashier_activity',
);

export const RETAIL_TERMS: Terminology = {
  product: 'Product',
  products: 'Products',
  sale: 'Sale',
  sales: 'Sales',
  customer: 'Customer',
  pos: 'Point of Sale',
};

/**
 * Types may leave the group's family: 'manufacturer' passes 'making' and 'general' passes
 * 'general', yet both keep the other values. Layby is on for the whole group here, and
 * `MODULE_ADJUSTMENTS` turns it off again for single types such as 'grocery' and 'bakery'.
 */
export const retail = profilesWith({
  family: 'retail',
  modules: baseModulesWith('loyalty', 'promotions', 'layby'),
  nav: RETAIL_NAV,
  quickActions: RETAIL_QUICK,
  dashboardWidgets: RETAIL_WIDGETS,
  terminology: RETAIL_TERMS,
  pos: {
    layout: 'grid',
    barcodeFirst: true,
    showTiles: true,
    defaultCategoryFilter: true,
    notePresets: ['Price checked', 'Gift wrap', 'Bag separately', 'Damaged box'],
  },
  demoSeed: 'supermarket',
});
