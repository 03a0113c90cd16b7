/**
 * Fixes the words for a waiter's employment, table assignments, order steps, alerts and log
 * entries. Employment, assignment roles and order steps are arrays with their types derived from
 * them, so a new word goes into the array alone. Alert kinds and log events are types only and
 * leave nothing to check a text against at run time.
 */
export const EMPLOYMENT = ['active', 'on_leave', 'suspended', 'terminated'] as const;
export type Employment = (typeof EMPLOYMENT)[number];

/** These statuses close the waiter's account and free their tables. */
export function closesAccount(status: string | undefined): boolean {
  // Takes any string, so the compiler won't catch a misspelt status: it gives false, as undefined
  // and "on_leave" do, and the account stays open.
  return status === 'suspended' || status === 'terminated';
}

export const ASSIGNMENT_ROLES = ['primary', 'cover'] as const;
export type AssignmentRole = (typeof ASSIGNMENT_ROLES)[number];

export const ORDER_STEPS = ['in_progress', 'completed', 'delivered'] as const;
export type OrderStep = (typeof ORDER_STEPS)[number];

export type AlertKind =
  'new_order' | 'order_added' | 'order_ready' | 'order_accepted' | 'qr_order' | 'request' | 'assignment';

export type WaiterLogEvent =
  | 'floor.signed_in'
  | 'floor.signed_out'
  | 'assignments.changed'
  | 'assignments.handed_over'
  | 'assignments.claimed'
  | 'access.refused'
  | 'alert.nobody_on_floor'
  | 'alert.failed'
  | 'request.sent'
  | 'request.unanswered'
  | 'nudge.sent'
  | 'nudge.auto'
  | 'nudge.escalated'
  | 'ticket.picked_up'
  | 'order.placed'
  | 'order.submit_failed'
  | 'order.step';
