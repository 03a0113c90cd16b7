/** Which reports a person is offered, and whose records each of them shows. */

import type { ModuleSwitches } from '../business/modules.ts';
import type { VisibilityEntityKey } from '../permissions/visibilityEntities.ts';
import { REPORT_DEFINITIONS, REPORT_LINKS } from './catalogue/index.ts';
import type { ReportDefinition, ReportLink } from './report.ts';

type Gated = Pick<ReportDefinition, 'permission' | 'module' | 'anyModule'>;

/** The permission must be held by its own code: a group grant such as "reports.*" offers nothing. */
function offered<Entry extends Gated>(entries: readonly Entry[]) {
  return (modules: ModuleSwitches, permissions: readonly string[], isSuperAdmin = false): Entry[] =>
    entries.filter(({ permission, module, anyModule }) => {
      if (module && !modules[module]) return false;
      if (anyModule && !anyModule.some((key) => modules[key])) return false;
      return isSuperAdmin || permissions.includes('*') || permissions.includes(permission);
    });
}

export const availableReports = offered<ReportDefinition>(REPORT_DEFINITIONS);
export const availableReportLinks = offered<ReportLink>(REPORT_LINKS);

const REPORT_ENTITY = new Map<string, VisibilityEntityKey>([
  ['payments_list', 'payment'],
  ['payments_received', 'payment'],
  ['expenses', 'expense'],
  ['trial_balance', 'expense'],
  ['profit_loss', 'expense'],
  ['balance_sheet', 'expense'],
  ['journal_entries', 'expense'],
  ['cash_movement', 'shift'],
  ['shift_summary', 'shift'],
  ['attendance', 'shift'],
  ['purchases', 'purchase'],
  ['purchases_by_supplier', 'purchase'],
  ['product_purchases', 'purchase'],
  ['supplier_payments', 'purchase'],
  ['repair_jobs', 'repair'],
  ['laundry_tickets', 'laundry'],
  ['appointments', 'appointment'],
  ['sales_by_rep', 'atelier'],
]);

/** Reports that set people side by side: only for those who see everybody's records of the entity. */
export const COMPARES_PEOPLE: ReadonlyMap<string, VisibilityEntityKey> = new Map([
  ['waiter_performance', 'sale'],
  ['kitchen_performance', 'sale'],
  ['attendance_activity', 'shift'],
]);

/** Reports without a filter by person whose queries show their readers only their own records of these. */
export const OWN_IN_QUERY: ReadonlyMap<string, readonly VisibilityEntityKey[]> = new Map([
  ['deliveries', ['delivery']],
  ['repair_parts', ['repair']],
  ['laundry_items', ['laundry']],
  ['purchase_sale', ['purchase', 'sale']],
  ['fashion_pipeline', ['atelier']],
  ['fashion_revenue_stream', ['sale']],
  ['fashion_revenue_style', ['sale']],
  ['fashion_retention', ['sale']],
]);

export function reportEntity(key: string, group: string): VisibilityEntityKey {
  const listed = REPORT_ENTITY.get(key);
  if (listed) return listed;
  if (key.startsWith('stock_') || key === 'item_trace' || group === 'Inventory') return 'stock';
  return group === 'Purchasing' ? 'purchase' : 'sale';
}
