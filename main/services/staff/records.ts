/*
 * Nothing here runs: these are the shapes in which the staff calls take a period and give their
 * answers. `StaffAnswers` ties the name of a call to its answer, and the types above it are the
 * parts of those answers. Several are cut from the rows in `Tables`, so a column that is renamed
 * there stops this from compiling.
 */
import type { Tables } from '../../db/tables.ts';

/** Both days included, as YYYY-MM-DD on the business's clock. */
export type StaffPeriod = { from: string; to: string };

/** In minor units, without tax. */
export type SoldByPerson = { user_id: number; sold: number; refunded: number };

export type CommissionRow = SoldByPerson & {
  full_name: string;
  /** A percentage. */
  commission_rate: number;
  /** What the rate applies to; never negative. */
  base: number;
  /**
   * In whole minor units: 5 percent of a base of 1010 is 50.5, which the test of commissions
   * expects as 51.
   */
  commission: number;
};

/**
 * An item without `done` counts as missed, just as one with `false` does.
 */
export type ChecklistItem = { label: string; done?: boolean };

export type RecordedChecklist = { id: number; missed: string[] };

export type ChecklistRun = Tables['checklist_runs'] & { full_name: string; items: ChecklistItem[] };

type WaitingDocument = {
  id: number;
  reference: string;
  amount: number;
  created_at: string;
  raised_by: string | null;
  raised_by_id: number | null;
};

export type WaitingRequisition = WaitingDocument & { description: string };
export type WaitingPurchaseOrder = WaitingDocument & { supplier_name: string };

export type ApprovalsWaiting = {
  requisitions: WaitingRequisition[];
  purchaseOrders: WaitingPurchaseOrder[];
  total: number;
};

export type ClockEntry = Pick<Tables['time_clock'], 'id' | 'clock_in' | 'clock_out'>;
/**
 * Only a clock-out has `minutes`, so a caller has to look at `action` first.
 */
export type Clocked = { action: 'in' } | { action: 'out'; minutes: number };
/**
 * `open` may have begun on an earlier day than the one asked about.
 */
export type MyDay = { open: ClockEntry | null; entries: ClockEntry[]; minutes_today: number };
export type OnTheClock = Pick<Tables['time_clock'], 'id' | 'user_id' | 'clock_in'> & { full_name: string };
export type HoursRow = { user_id: number; full_name: string; shifts: number; minutes: number; hours: number };
export type TimeEntry = Tables['time_clock'] & {
  full_name: string;
  edited_by_name: string | null;
  /** The payroll run that has paid the person for this day. No later one pays what is corrected. */
  paid_by: string | null;
};

export interface StaffAnswers {
  'staff.punch': Clocked & { user: string };
  'staff.onClock': OnTheClock[];
  'staff.hours': HoursRow[];
  'staff.entries': TimeEntry[];
  'staff.correct': { ok: true };
  'staff.removeHours': { ok: true };
  'staff.myDay': MyDay;
  'staff.clockSelf': Clocked;
  'staff.setCommission': { ok: true };
  'staff.commission': CommissionRow[];
  'staff.recordChecklist': RecordedChecklist;
  'staff.checklists': ChecklistRun[];
  'staff.approvals': ApprovalsWaiting;
}
