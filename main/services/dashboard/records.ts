import type { AllModuleSwitches } from '../../../shared/business/modules.ts';
import type { AtelierOrder, BoardColumn } from '../atelier/records.ts';
import type { ChequeSummary } from '../banking/records.ts';
import type { DueService } from '../equipment/records.ts';
import type { WorkerProductivity } from '../hr/pay/records.ts';
import type { Material } from '../materials/records.ts';
import type { OpenQuoteSummary } from '../quotes/records.ts';
import type { Days, Period, RevenueStream } from '../reports/records.ts';

export type RecentSale = {
  id: number;
  receipt_no: string;
  total: number;
  status: string;
  created_at: string;
  source: string;
  customer_name: string | null;
  cashier_name: string | null;
};

export type SalesFigures = {
  sales: number;
  sales_previous: number;
  transactions: number;
  gross_profit: number;
  discounts: number;
  /** Given back in the period. The other figures hold those sales in full. */
  refunds: number;
  /** How much of the gross profit the refunds have undone. */
  refunded_profit: number;
  top_products: { product_id: number | null; name: string; quantity: number; total: number }[];
  /** The newest of all, whatever the period. */
  recent_sales: RecentSale[];
  cashier_activity: { name: string; transactions: number; total: number }[];
  hourly: { hour: number; total: number; count: number }[];
  /** The period's days with sales; for a single day, those of the two weeks up to it. */
  weekly: { date: string; total: number; count: number }[];
  payment_mix: { name: string; total: number }[];
};

export type StockAlerts = {
  low_stock: number;
  /** The expired batches are among them. */
  expiring_soon: number;
  expired: number;
};

export type WorkQueues = {
  restaurant: { open_tables: number; kitchen_queue: number };
  laundry: { in_progress: number; ready: number; overdue: number };
  repair: { open: number; ready: number; awaiting_approval: number };
  deliveries: { pending: number; out: number; failed: number };
  appointments: { today: number; waiting: number };
  pending_transfers: number;
  pending_purchases: number;
};

export interface DashboardSummary extends SalesFigures, StockAlerts, WorkQueues {
  /** The period's last day. */
  date: string;
  period: Period;
  previous_period: Days;
  expenses: number;
  customer_balances: { total: number; customers: number };
  supplier_balances: { total: number; suppliers: number };
  stock_value: { cost: number; retail: number };
  open_invoices: OpenQuoteSummary;
  modules: AllModuleSwitches;
  scope: 'all' | 'own';
}

export type ExceptionRow = {
  user_id: number;
  name: string;
  sales: number;
  takings: number;
  voids: number;
  void_value: number;
  refunds: number;
  refund_value: number;
  /** How many of their sales carry a discount. */
  discounts: number;
  discount_value: number;
  /** In percent of their sales before discounts. */
  discount_rate: number;
  approvals_given: number;
};

/** Each is there only when its module is on and the person may see it. */
export type DashboardPanels = {
  cheques?: ChequeSummary;
  crm?: { open_value: number; overdue_followups: number };
  projects?: { active: number; overdue: number };
  gym?: { visits_today: number; renewals_due?: number; active_members?: number; drifting?: number };
};

export interface DashboardAnswers {
  'dashboard.summary': DashboardSummary;
  'fashion.dashboard': FashionDashboard;
  'dashboard.exceptions': ExceptionRow[];
  'dashboard.panels': DashboardPanels;
}

/** `kind` is "Birthday", "Anniversary", "Event" or an order's own occasion; `day` is MM-DD. */
export type ClientEvent = { kind: string; name: string; day: string };

export type FashionDashboard = {
  due: Record<'today' | 'tomorrow' | 'late' | 'at_risk', number> & { list: AtelierOrder[] };
  fittings: {
    id: number;
    scheduled_at: string;
    fitting_no: number;
    order_id: number;
    order_no: string;
    client_name: string;
  }[];
  deposits_today: number;
  outstanding: { total: number; orders: number };
  wip: {
    stages: Pick<BoardColumn, 'code' | 'label' | 'garments' | 'late'>[];
    batches: { status: string; label: string; pieces: number }[];
  };
  revenue: RevenueStream[];
  low_materials: Pick<Material, 'id' | 'name' | 'on_hand' | 'unit_name' | 'reorder_level'>[];
  top_artisans: Pick<WorkerProductivity, 'user_id' | 'full_name' | 'pieces' | 'earnings'>[];
  equipment: {
    down: { id: number; repair_no: string; fault: string; reported_at: string; asset_name: string }[];
    services_due: DueService[];
  };
  uncollected: (AtelierOrder & { ready_at: string })[];
  events: ClientEvent[];
};
