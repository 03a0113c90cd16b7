import type { BusinessProfile } from '../../../shared/business/profiles/profile.ts';
import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { Severity } from '../../../shared/insights/anomalies.ts';
import type { Days, Period } from '../reports/records.ts';

/** "percent" is from 0 to 100; "decimal" has one decimal. */
export type FigureFormat = 'money' | 'number' | 'decimal' | 'percent';

export type PulseMetric = {
  key: string;
  label: string;
  value: number;
  previous: number;
  /** In percent; null without an earlier figure. */
  change: number | null;
  format: FigureFormat;
  better: 'up' | 'down';
  /** Only for people who may see the profit. */
  sensitive: boolean;
};

export type MonthPace = {
  /** "YYYY-MM" */
  month: string;
  to_date: number;
  last_month_to_date: number;
  /** The daily average of the last two weeks. */
  run_rate: number;
  days_left: number;
  projected: number;
  last_month: number;
  projected_change: number | null;
};

/** Weekdays are English names and hours read "9am": the screens translate exactly these. */
export type TradeRhythm = {
  weekdays: { day: string; average: number }[];
  hours: { hour: number; label: string; total: number; share: number }[];
  best_day: string | null;
  worst_day: string | null;
  peak_hour: { label: string; share: number } | null;
  quiet_hour: { label: string; share: number } | null;
};

type Named = { id: number; name: string };

export type StockCover = {
  at_risk: (Named & { on_hand: number; per_day: number; days_left: number })[];
  dead: {
    count: number;
    value: number;
    items: (Named & { on_hand: number; value: number; last_sold: string | null })[];
  };
  overstock: { count: number; value: number };
  low: number;
};

export type MovedProduct = Named & { now: number; before: number; change: number | null };

export type ProductMovers = {
  rising: MovedProduct[];
  falling: MovedProduct[];
  thin: (Named & { revenue: number; margin: number })[];
};

export type CustomerFigures = {
  served: number;
  returning: number;
  new: number;
  returning_share: number;
  identified_share: number;
  lapsed: number;
  top: (Named & { spent: number; visits: number })[];
  owed: { total: number; customers: number };
};

export type InferenceLevel = 'act' | 'watch' | 'good' | 'info';

/** Something that the figures say, in plain words. The texts are the English of their messages. */
export type Inference = {
  key: string;
  level: InferenceLevel;
  title: string;
  title_msg: MessageDescriptor;
  detail: string;
  detail_msg: MessageDescriptor;
  path?: string;
};

export type Hint = { hint?: string; hint_msg?: MessageDescriptor };
export type SectionStat = Hint & { key: string; label: string; value: number; format: FigureFormat };
export type SectionRow = Hint & {
  label: string;
  label_msg?: MessageDescriptor;
  value: string;
  value_msg?: MessageDescriptor;
};
export type SectionList = { key: string; title: string; rows: SectionRow[] };

/** The figures of the business's own trade. */
export type InsightSection = {
  family: 'hospitality' | 'pharmacy' | 'laundry' | 'repair' | 'service' | 'warehouse' | 'retail' | 'fashion';
  title: string;
  stats: SectionStat[];
  lists: SectionList[];
  inferences: Inference[];
};

export type InsightsReport = {
  generated_at: string;
  family: BusinessProfile['family'];
  period: Period;
  previous_period: Days;
  pulse: PulseMetric[];
  month: MonthPace;
  rhythm: TradeRhythm;
  /** Null without the inventory module. */
  stock: StockCover | null;
  products: ProductMovers;
  customers: CustomerFigures;
  section: InsightSection | null;
  /** At most ten, the most urgent first. */
  inferences: Inference[];
};

/** The report without what the person may not see. */
export type DashboardInsights = Omit<InsightsReport, 'month' | 'rhythm' | 'customers' | 'stock'> & {
  /** What lies too long is worth its cost, which not everybody may see. */
  stock: (Pick<StockCover, 'at_risk' | 'low'> & Partial<StockCover>) | null;
  month: MonthPace | null;
  rhythm: TradeRhythm | null;
  customers: CustomerFigures | null;
};

export type HealthCheck = {
  code:
    | 'price_below_cost'
    | 'negative_stock'
    | 'no_cost_price'
    | 'missing_barcode'
    | 'never_sold'
    | 'duplicate_customers';
  severity: Severity;
  count: number;
  examples: (Named & { detail: number | string | null })[];
  /** Where they are put right. */
  path: string;
};

export type DataHealthReport = {
  checked_at: string;
  products: number;
  customers: number;
  checks: HealthCheck[];
};

export type FindingCode =
  | 'void_rate'
  | 'discount_rate'
  | 'refund_rate'
  | 'drawer_shortfall'
  | 'negative_stock'
  | 'sale_below_cost'
  | 'outside_hours'
  | 'margin_drop'
  | 'stock_without_sale'
  | 'supplier_price_jump'
  | 'duplicate_supplier_payment'
  | 'expense_spike';

/** An anomaly that a detector found. */
export type Finding = {
  code: FindingCode;
  severity: Severity;
  entity: {
    type: 'staff' | 'product' | 'day' | 'supplier' | 'expense_category';
    id: number | string | null;
    name: string;
  };
  period: Days;
  /** The parameters of its message. */
  figures: Record<string, number | string | null>;
  evidenceReport: {
    key: string;
    filters: Days & { userId?: number; productId?: number; supplierId?: number; expenseCategoryId?: number };
  };
  /** A finding with the same fingerprint is the same finding. */
  fingerprint: string;
  about_staff: boolean;
};

export type InsightStatus = 'new' | 'seen' | 'dismissed' | 'snoozed' | 'useful' | 'not_useful';

/** A stored finding, with its English texts and what people made of it. */
export type Insight = Finding & {
  id: number;
  status: InsightStatus;
  snooze_until: string | null;
  explanation: string | null;
  title: string;
  detail: string;
  created_at: string;
  last_seen_at: string;
};

export type DetectorRun = { found: number; added: number; updated: number };

export interface InsightAnswers {
  'dashboard.insights': DashboardInsights;
  'insights.dataHealth': DataHealthReport;
  'ai.insights.list': Insight[];
  'ai.insights.feedback': Insight;
  'ai.insights.run': DetectorRun & { findings: Insight[] };
}
