/*
 * Describes the rows and answers that the waiter services hand out; it is types only and does
 * nothing at run time. Most row types take a database table's columns and add names from joined
 * tables, or leave out columns that callers do not get. The map at the end ties each channel to
 * its answer, so a changed field reaches every caller through the type checker. Queries are merely
 * labelled with these types, so their columns must be kept in step by hand.
 */
import type { PageResult } from '../../../shared/paging.ts';
import type { WaiterSettings } from '../../../shared/waiters/settings.ts';
import type { AssignmentRole, Employment } from '../../../shared/waiters/waiters.ts';
import type { Tables } from '../../db/tables.ts';

/**
 * A shift's section is optional, and the left join then leaves its name null.
 */
export type WaiterShift = Tables['waiter_shifts'] & { full_name: string; section_name: string | null };
/**
 * Each side can be null on its own: a waiter may be working with nothing planned, or have only a
 * later shift.
 */
export type ShiftsAround = { now: WaiterShift | null; next: WaiterShift | null };

/**
 * The status is taken out and put back with the narrower type, because the table's own column type
 * is replaced by the known employment values.
 */
export type WaiterDetail = Omit<
  Tables['waiter_profiles'],
  'created_at' | 'updated_at' | 'employment_status'
> & {
  employment_status: Employment;
  full_name: string;
  username: string;
  /**
   * This and has_pin come straight from SQL as 0 or 1, unlike on_floor, which is computed in code
   * as a real boolean.
   */
  is_active: number;
  has_pin: number;
  /**
   * Both times are null for a waiter who has no presence row.
   */
  signed_in_at: string | null;
  last_seen_at: string | null;
  on_floor: boolean;
  /**
   * Runs parallel to table_names: the same position in both lists means the same table.
   */
  table_ids: number[];
  table_names: string[];
  shift_now: WaiterShift | null;
  shift_next: WaiterShift | null;
};

/**
 * One waiter on one table. A table can have several waiters at once, so table_id alone does not
 * identify an entry.
 */
export type WaiterAssignment = {
  id: number;
  user_id: number;
  full_name: string;
  code: string | null;
  table_id: number;
  table_name: string;
  section_name: string | null;
  role: AssignmentRole;
  assigned_at: string;
  on_floor: boolean;
};

/**
 * Counts of what changed hands, not ids.
 */
export type HandedOver = { tables: number; orders: number };

/**
 * The joined fields can be null, since an alert need not belong to a table; a guest's order whose
 * code matched none is one such case.
 */
export type WaiterAlert = Tables['waiter_alerts'] & {
  table_name: string | null;
  order_no: string | null;
  picked_up_at: string | null;
  /** The dishes of the alert's kitchen ticket: "2× Soup, 1× Steak". */
  items: string | null;
};

/**
 * Seeing and acknowledging are recorded apart, so a recipient may have seen a call and still not
 * have answered it.
 */
export type PickupRecipient = {
  user_id: number;
  full_name: string;
  seen_at: string | null;
  acknowledged_at: string | null;
};

/** What the kitchen display shows about food at the pass. */
export type PickupState = {
  /**
   * The state is kept for a kitchen ticket, not for a whole order, so one order can have several
   * of these.
   */
  ticket_id: number;
  order_id: number;
  /**
   * Null for food without a table, such as takeaway.
   */
  table_id: number | null;
  station: string | null;
  ready_at: string;
  nudges: number;
  last_nudge_at: string | null;
  last_nudge_by_name: string | null;
  escalated_at: string | null;
  picked_up_at: string | null;
  picked_up_by_name: string | null;
  /** The waiters of the latest call. */
  recipients: PickupRecipient[];
  /** How long until a call by hand is allowed. */
  nudge_wait_seconds: number;
};

/**
 * The nudge channel answers this together with the new pickup state, so the caller gets both from
 * one call.
 */
export type SentNudge = { nudge_no: number; delivered_to: number };
export type PickedUp = { picked_up: number; ticket_ids: number[] };

/**
 * The id here is the table's own, and WaiterTable inherits it; in WaiterAssignment the table is
 * under table_id instead.
 */
export type UnclaimedTable = { id: number; name: string; status: string; section_name: string | null };

/** A table that the waiter holds. The order's fields are null while the table has no order. */
export type WaiterTable = UnclaimedTable & {
  seats: number;
  role: AssignmentRole;
  shared_with: string[];
  order_id: number | null;
  order_no: string | null;
  order_status: string | null;
  guest_count: number | null;
  subtotal: number | null;
  opened_at: string | null;
  /**
   * These two counts are never null, so a table without an order needs a number here too.
   */
  items_ready: number;
  items_waiting: number;
};

/**
 * Signing in, signing out and claiming a table all answer with this whole view, so a screen can
 * replace what it shows without asking again.
 */
export type WaiterFloorView = {
  me: { user_id: number; full_name: string; code: string | null; is_manager: boolean };
  presence: { on_floor: boolean; signed_in_at: string | null; last_seen_at: string | null };
  /**
   * Nullable, like the code above, for a user who has no waiter profile.
   */
  employment_status: Employment | null;
  shift_now: WaiterShift | null;
  shift_next: WaiterShift | null;
  can_claim: boolean;
  tables: WaiterTable[];
  unclaimed: UnclaimedTable[];
  unread: number;
  ring: { sound: boolean; volume: number; vibrate: boolean };
};

/**
 * The full order row with names for display; either name is null when the order has no table or no
 * waiter.
 */
export type WaiterOrderRow = Tables['restaurant_orders'] & {
  table_name: string | null;
  waiter_name: string | null;
  items_ready: number;
};

export type WaiterLogEntry = Tables['waiter_log'] & {
  full_name: string | null;
  table_name: string | null;
  order_no: string | null;
  /** The names of the tables and people that the detail holds by their ids. */
  detail_tables: string | null;
  detail_people: string | null;
};

/** Amounts are minor units. An average is null when there is nothing to take it over. */
export type WaiterPerformance = {
  user_id: number;
  full_name: string;
  code: string;
  orders: number;
  guests: number;
  sales: number;
  tips: number;
  tables: number;
  /**
   * In minutes, while the response and pickup averages are in seconds: 1.5 here is as long as 90
   * there.
   */
  avg_serve_minutes: number | null;
  items: number;
  alerts: number;
  avg_response_seconds: number | null;
  requests_answered: number;
  hours_on_floor: number;
  avg_pickup_seconds: number | null;
  pickups: number;
  nudges: number;
  escalations: number;
};

/**
 * The keys are channel names. Some answers differ from what the service function returns:
 * deleteShift returns nothing, so the ok has to be added where the channel is handled.
 */
export interface WaiterAnswers {
  'waiters.list': WaiterDetail[];
  'waiters.get': WaiterDetail;
  'waiters.save': WaiterDetail;
  'waiters.shifts': WaiterShift[];
  'waiters.saveShift': WaiterShift;
  'waiters.deleteShift': { ok: true };
  'waiters.assignments': WaiterAssignment[];
  'waiters.assign': WaiterAssignment[];
  'waiters.deleteAssignment': WaiterAssignment[];
  'waiters.transferTables': HandedOver;
  'waiters.settings': WaiterSettings;
  'waiters.saveSettings': WaiterSettings;
  'waiters.log': PageResult<WaiterLogEntry>;
  'waiters.performance': WaiterPerformance[];
  'waiters.callWaiter': { delivered_to: number };
  'waiters.nudge': SentNudge & { pickup: PickupState };
  'waiters.pickups': PickupState[];
  'waiter.floor': WaiterFloorView;
  'waiter.signIn': WaiterFloorView;
  'waiter.signOut': WaiterFloorView;
  'waiter.claimTable': WaiterFloorView;
  'waiter.orders': WaiterOrderRow[];
  'waiter.alerts': WaiterAlert[];
  'waiter.markAlerts': { acknowledged: number };
  'waiter.pickUp': PickedUp;
}
