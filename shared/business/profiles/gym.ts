/*
 * Passes the gym's own values to `serviceProfile` once, when the module loads. `dashboardWidgets`
 * is not among them, so those come from the builder, and `resolution.ts` later normalises the
 * modules given here.
 */
import { navItems } from '../../navigation/navItems.ts';
import { quickActions } from '../../navigation/quickActions.ts';
import { baseModulesWith } from './profile.ts';
import { serviceProfile } from './service.ts';

/**
 * The family is 'fitness', not 'service', and that has effects elsewhere: `usualProduct` compares
 * the family with 'service', so a new catalogue entry of a gym starts as a 'standard' product with
 * stock tracked.
 */
export const gymProfile = serviceProfile(
  'gym',
  'Gym & Fitness',
  'Members, plans, the front desk and a shop beside it.',
  '#16a34a',
  {
    family: 'fitness',
    modules: baseModulesWith('gym', 'loyalty', 'appointments'),
    nav: navItems(
      'dashboard',
      'gym',
      'pos',
      'sales',
      'customers',
      'appointments',
      'loyalty',
      'gift_cards',
      'products',
      'inventory',
      'purchases',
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
    ),
    quickActions: quickActions('check_in', 'new_sale', 'new_customer', 'new_expense'),
    terminology: {
      product: 'Item',
      products: 'Shop & Services',
      sale: 'Sale',
      sales: 'Sales',
      customer: 'Member',
      pos: 'Front Desk',
    },
    pos: {
      layout: 'grid',
      barcodeFirst: false,
      showTiles: true,
      defaultCategoryFilter: true,
      notePresets: ['New member', 'Guest pass', 'Personal training', 'Towel hire'],
    },
    demoSeed: 'gym',
  },
);
