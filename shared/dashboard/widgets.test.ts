/*
 * Checks which widgets a dashboard ends up with, starting from one manager of a bookshop and
 * varying the roles and layouts. The expected lists also fix the order.
 */
import { expect, test } from 'vitest';
import { getProfile } from '../business/resolution.ts';
import { resolveDashboardWidgets } from './widgets.ts';

const { modules, dashboardWidgets } = getProfile('bookshop');
const manager = {
  profileWidgets: dashboardWidgets.map((widget) => widget.key),
  layouts: {},
  roles: ['manager'],
  modules: { ...modules, crm: true },
  permissions: ['reports.*', 'crm.view'],
};
const fixed = ['sales_today', 'transactions_today', 'low_stock', 'top_products', 'recent_sales'];

test('a dashboard that nobody composed shows what the trade and the person’s rights give', () => {
  expect(resolveDashboardWidgets(manager)).toEqual([
    ...fixed,
    'gross_profit',
    'cashier_activity',
    'exceptions',
    'crm_pipeline',
  ]);
});

test('the first role with a layout decides, even an empty one', () => {
  const composed = {
    ...manager,
    roles: ['trainee', 'cashier', 'manager'],
    layouts: { manager: ['gross_profit'], cashier: [] },
  };
  // The trainee has no layout and is passed over; the cashier's empty one then wins over the
  // manager's.
  expect(resolveDashboardWidgets(composed)).toEqual(fixed);
});

test('a layout cannot show what its role may not see, what is switched off or what does not exist', () => {
  const layouts = { manager: ['exceptions', 'expenses_today', 'cheques_open', 'open_tables', 'gone'] };
  // The last two keys are not composable, and the manager's permissions cover neither expenses nor
  // cheques, so one wish of five is left.
  expect(resolveDashboardWidgets({ ...manager, layouts })).toEqual([...fixed, 'exceptions']);
});
