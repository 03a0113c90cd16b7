/*
 * Sets the defaults for trades that store and move goods, and builds the types 'warehouse' and
 * 'distributor' from them. The bulk till stands apart because the 'wholesale' type, which is built
 * by `retail`, uses the same object, so a change to it reaches all three.
 */
import { navItems } from '../../navigation/navItems.ts';
import { quickActions } from '../../navigation/quickActions.ts';
import { baseModulesWith, profilesWith, type TillDefaults, widgets } from './profile.ts';

/** The till of whoever sells in bulk to other businesses. */
export const BULK_TILL: TillDefaults = {
  layout: 'list',
  barcodeFirst: true,
  showTiles: false,
  defaultCategoryFilter: false,
  notePresets: ['Collect from dock 2', 'Deliver Thursday', 'Pallet required', 'Part load'],
};

/**
 * The family 'warehouse' also decides things outside the profile: `defaultStockIssuing` turns
 * stock issuing on for it. A type that passes another family in `extra` would lose that.
 */
export const warehouseProfile = profilesWith({
  family: 'warehouse',
  modules: baseModulesWith('warehouse', 'delivery'),
  nav: navItems(
    'dashboard',
    'inventory',
    'warehouse',
    'deliveries',
    'transfers',
    'stock_issues',
    'unit_conversions',
    'counts',
    'purchases',
    'suppliers',
    'products',
    'pos',
    'sales',
    'invoices',
    'customers',
    'loyalty',
    'gift_cards',
    'expenses',
    'cash',
    'reports',
    'accounting',
    'approvals',
    'staff',
    'users',
    'settings',
  ),
  quickActions: quickActions(
    'new_purchase',
    'new_transfer',
    'stock_count',
    'adjust_stock',
    'new_sale',
    'add_product',
  ),
  dashboardWidgets: widgets(
    'stock_value',
    'low_stock',
    'pending_transfers',
    'pending_purchases',
    'sales_today',
    'recent_sales',
    'supplier_balances',
    'customer_balances',
  ),
  terminology: {
    product: 'Item',
    products: 'Items',
    sale: 'Sale',
    sales: 'Sales',
    customer: 'Customer',
    pos: 'Sales Desk',
  },
  pos: BULK_TILL,
  demoSeed: 'warehouse',
});
