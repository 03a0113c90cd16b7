import type { EndOfDayCheck, EndOfDaySection } from '../../../shared/reports/endOfDay.ts';
import type { RunStatus } from '../reports/schedules/records.ts';

type Figures<Key extends string> = Record<Key, number>;
type Named<Key extends string> = { name: string } & Figures<Key>;

export type EndOfDayFigures = {
  summary: Figures<
    | 'transactions'
    | 'gross'
    | 'discount'
    | 'tax'
    | 'net'
    | 'cost'
    | 'paid'
    | 'owing'
    | 'customers'
    | 'profit'
    | 'average'
    | 'collected_on_account'
  >;
  by_branch: Named<'transactions' | 'net' | 'expenses'>[];
  by_till: Named<'transactions' | 'net'>[];
  categories: Named<'quantity' | 'revenue' | 'share'>[];
  payments: Named<'count' | 'amount'>[];
  deposits: Figures<'count' | 'total'> & { by_method: Named<'count' | 'amount'>[] };
  /** What was paid for gift cards and vouchers. */
  gift_cards: Figures<'by_cash' | 'by_bank'>;
  expenses: Figures<'count' | 'total'> & {
    by_category: Named<'count' | 'amount'>[];
    largest: { description: string; category: string; amount: number }[];
  };
  /** Unlike the profit in `summary`, these take off the day's refunds without their tax, and the cost of what came back. */
  profit: Figures<
    'net_revenue' | 'refunds' | 'cost' | 'gross_profit' | 'expenses' | 'into_stock' | 'net_profit'
  >;
  cashiers: Named<'transactions' | 'net'>[];
  products: Named<'quantity' | 'revenue'>[];
  returns: Figures<'count' | 'total' | 'voids' | 'voided_total'>;
  shifts: ({ name: string; opened_at: string; closed_at: string | null } & Record<
    'expected' | 'counted' | 'difference',
    number | null
  >)[];
  /** Taken on account, or below 0 given back, by people without an open drawer, so that no shift expects it. */
  cash_outside_shifts: { name: string; amount: number }[];
};

export type EndOfDaySummary = EndOfDayFigures & {
  date: string;
  timezone: string | null;
  window: { start: string; end: string };
  business: string;
  currency: string;
  decimals: number;
  branches: { id: number; name: string }[];
  sections: EndOfDaySection[];
  checks: EndOfDayCheck[];
  status: EndOfDayCheck['status'];
};

export type EndOfDayRendering = Record<'subject' | 'text' | 'whatsapp' | 'html' | 'csv', string>;

export type EndOfDayPreview = EndOfDayRendering & Pick<EndOfDaySummary, 'date' | 'status' | 'checks'>;

export type EndOfDayRun = {
  run_id: number;
  status: RunStatus;
  queued: number;
  date: string;
  report_status: EndOfDayCheck['status'] | null;
  error?: string;
};
