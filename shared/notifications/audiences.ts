/*
 * Decides who is told of a notification, judged by its kind, and with what category, priority and
 * route. notificationAudience resolves the kind against the table AUDIENCES: first the exact key,
 * then the part before the first dot, then a key that ends in "_", and at last FALLBACK.
 * isNotificationFor applies the audience it finds to one person, after looking at the people whom
 * the notification names. Nothing here changes after loading, so calls may come in any order. A
 * new row can, however, redirect kinds that used to reach a more general one.
 */
import type { PermissionCode } from '../permissions/catalog.ts';
import { hasAnyPermission } from '../permissions/hasPermission.ts';
import type { SessionUser } from '../users/session.ts';

/** A person may mute the pushes of a whole category. */
export const NOTIFICATION_CATEGORIES = [
  'approvals',
  'orders',
  'kitchen',
  'stock',
  'sales',
  'system',
] as const;

/**
 * Derived from the list above, so a category added there is at once allowed in the table, and a
 * misspelt one in a row does not compile.
 */
export type NotificationCategory = (typeof NOTIFICATION_CATEGORIES)[number];
/**
 * Has no say in who reads a notification: isNotificationFor never looks at it.
 */
export type NotificationPriority = 'normal' | 'high';

/**
 * One record can serve many kinds. Of its fields only permissions and personal decide who reads;
 * category, priority and route describe the delivery and the way in.
 */
export type NotificationAudience = {
  /**
   * Not consulted by isNotificationFor, so a muted category does not take anything out of the bell
   * list there.
   */
  readonly category: NotificationCategory;
  /**
   * Whoever holds one of these is told. With none, only the people whom the notification names are pushed,
   * and everybody finds it in the bell list.
   */
  readonly permissions: readonly PermissionCode[];
  /** High goes out in quiet hours too. */
  readonly priority: NotificationPriority;
  /** Nobody but the people whom the notification names reads it, whatever they may do. */
  readonly personal?: true;
  /** Where opening the notification leads. */
  readonly route?: string;
};

/** A key that ends in "_" stands for every kind that begins with it. */
export const AUDIENCES: ReadonlyMap<string, NotificationAudience> = new Map<string, NotificationAudience>([
  ['kitchen.ticket', { category: 'kitchen', permissions: ['kds.use'], priority: 'high', route: '/kds' }],
  [
    'cheque.due',
    { category: 'sales', permissions: ['cheque.reconcile'], priority: 'normal', route: '/cheques' },
  ],
  [
    'leave.requested',
    { category: 'approvals', permissions: ['leave.approve'], priority: 'normal', route: '/hr?tab=leave' },
  ],
  [
    'hr.personal',
    { category: 'system', permissions: [], priority: 'normal', personal: true, route: '/me/hr' },
  ],
  ['hr.due', { category: 'system', permissions: ['hr.manage'], priority: 'normal', route: '/hr' }],
  [
    'payroll.due',
    { category: 'system', permissions: ['payroll.approve'], priority: 'normal', route: '/payroll' },
  ],
  ['lan', { category: 'system', permissions: [], priority: 'normal' }],
  [
    'approval.waiting',
    { category: 'approvals', permissions: ['settings.manage'], priority: 'high', route: '/approvals' },
  ],
  [
    'approval.approved',
    { category: 'approvals', permissions: ['settings.manage'], priority: 'normal', route: '/approvals' },
  ],
  [
    'approval.rejected',
    { category: 'approvals', permissions: ['settings.manage'], priority: 'normal', route: '/approvals' },
  ],
  [
    'requisition.submitted',
    { category: 'approvals', permissions: ['expense.approve'], priority: 'high', route: '/approvals' },
  ],
  [
    'requisition.approved',
    { category: 'approvals', permissions: ['expense.approve'], priority: 'normal', route: '/expenses' },
  ],
  [
    'requisition.rejected',
    { category: 'approvals', permissions: ['expense.approve'], priority: 'normal', route: '/expenses' },
  ],
  [
    'stock_issue.requested',
    {
      category: 'approvals',
      permissions: ['inventory.issue.approve', 'inventory.issue.issue'],
      priority: 'high',
      route: '/inventory/issues',
    },
  ],
  [
    'stock_issue.in_transit',
    {
      category: 'stock',
      permissions: ['inventory.issue.receive'],
      priority: 'normal',
      route: '/inventory/issues',
    },
  ],
  [
    'stock_issue.shortfall',
    {
      category: 'stock',
      permissions: ['inventory.issue.approve'],
      priority: 'normal',
      route: '/inventory/issues',
    },
  ],
  [
    'qr.order',
    {
      category: 'orders',
      permissions: ['pos.use', 'restaurant.use'],
      priority: 'high',
      route: '/restaurant',
    },
  ],
  [
    'online.order',
    { category: 'orders', permissions: ['ecommerce.view', 'sale.view'], priority: 'high', route: '/sales' },
  ],
  ['laundry', { category: 'orders', permissions: ['laundry.use'], priority: 'normal', route: '/laundry' }],
  [
    'laundry_ready',
    { category: 'orders', permissions: ['laundry.use'], priority: 'normal', route: '/laundry' },
  ],
  ['repair_ready', { category: 'orders', permissions: ['repair.use'], priority: 'normal', route: '/repair' }],
  [
    'atelier_ready',
    { category: 'orders', permissions: ['atelier.order'], priority: 'normal', route: '/atelier' },
  ],
  ['atelier_', { category: 'orders', permissions: ['atelier.order'], priority: 'normal', route: '/atelier' }],
  [
    'equipment_down',
    { category: 'system', permissions: ['equipment.manage'], priority: 'high', route: '/equipment' },
  ],
  ['waiter', { category: 'kitchen', permissions: [], priority: 'high', route: '/waiter' }],
  ['waiter.order_accepted', { category: 'orders', permissions: [], priority: 'normal', route: '/waiter' }],
  [
    'waiter.unanswered',
    {
      category: 'kitchen',
      permissions: ['waiter.manage', 'restaurant.manage'],
      priority: 'high',
      route: '/restaurant',
    },
  ],
  [
    'waiter.not_picked_up',
    {
      category: 'kitchen',
      permissions: ['waiter.manage', 'restaurant.manage'],
      priority: 'high',
      route: '/kds',
    },
  ],
  [
    'low_stock',
    {
      category: 'stock',
      permissions: ['inventory.view', 'purchase.create'],
      priority: 'normal',
      route: '/inventory',
    },
  ],
  [
    'stock_count',
    { category: 'stock', permissions: ['inventory.count'], priority: 'normal', route: '/inventory/counts' },
  ],
  [
    'stock_counted_apart',
    { category: 'stock', permissions: ['inventory.count'], priority: 'normal', route: '/inventory' },
  ],
  [
    'sale_completed',
    { category: 'sales', permissions: ['sale.view_all'], priority: 'normal', route: '/sales' },
  ],
  ['sale_voided', { category: 'sales', permissions: ['sale.view_all'], priority: 'normal', route: '/sales' }],
  [
    'sale_refunded',
    { category: 'sales', permissions: ['sale.view_all'], priority: 'normal', route: '/sales' },
  ],
  [
    'sale_charged_twice',
    { category: 'sales', permissions: ['sale.void'], priority: 'normal', route: '/sales' },
  ],
  ['deposit_left_over', { category: 'sales', permissions: ['sale.void'], priority: 'normal' }],
  [
    'work_untaxed',
    { category: 'sales', permissions: ['product.create'], priority: 'normal', route: '/products' },
  ],
  [
    'appointment_booked_twice',
    { category: 'orders', permissions: ['customer.manage'], priority: 'normal', route: '/appointments' },
  ],
  [
    'expense_paid_twice',
    { category: 'sales', permissions: ['expense.delete'], priority: 'normal', route: '/expenses' },
  ],
  [
    'journal_entered_twice',
    { category: 'sales', permissions: ['accounting.post'], priority: 'normal', route: '/accounting' },
  ],
  [
    'sale_returned_twice',
    { category: 'sales', permissions: ['sale.void'], priority: 'normal', route: '/sales' },
  ],
  [
    'purchase_sent_back_twice',
    { category: 'stock', permissions: ['purchase.create'], priority: 'normal', route: '/purchases' },
  ],
  [
    'purchase_received_twice',
    { category: 'stock', permissions: ['purchase.create'], priority: 'normal', route: '/purchases' },
  ],
  [
    'purchase_received_apart',
    { category: 'stock', permissions: ['purchase.receive'], priority: 'normal', route: '/purchases' },
  ],
  [
    'purchase_sent_back_apart',
    { category: 'stock', permissions: ['purchase.create'], priority: 'normal', route: '/purchases' },
  ],
  [
    'payment_recorded_twice',
    { category: 'sales', permissions: ['customer.credit'], priority: 'normal', route: '/payments' },
  ],
  [
    'payment_recorded_apart',
    { category: 'sales', permissions: ['customer.credit'], priority: 'normal', route: '/payments' },
  ],
  [
    'gift_card_overspent',
    { category: 'sales', permissions: ['customer.manage'], priority: 'normal', route: '/gift-cards' },
  ],
  [
    'payroll_paid_twice',
    { category: 'system', permissions: ['payroll.approve'], priority: 'high', route: '/payroll' },
  ],
  [
    'product_shares_barcode',
    { category: 'stock', permissions: ['product.create'], priority: 'normal', route: '/products' },
  ],
  [
    'supplier_paid_twice',
    { category: 'sales', permissions: ['supplier.manage'], priority: 'normal', route: '/suppliers' },
  ],
  [
    'large_discount',
    { category: 'sales', permissions: ['sale.view_all'], priority: 'normal', route: '/sales' },
  ],
  [
    'shift_opened',
    { category: 'sales', permissions: ['cash.shift.any'], priority: 'normal', route: '/cash' },
  ],
  [
    'shift_closed_difference',
    { category: 'sales', permissions: ['cash.shift.any'], priority: 'high', route: '/cash' },
  ],
  [
    'shift.closed',
    { category: 'sales', permissions: ['cash.shift.any'], priority: 'normal', route: '/cash' },
  ],
  [
    'sync_failed',
    {
      category: 'system',
      permissions: ['sync.manage', 'settings.manage'],
      priority: 'high',
      route: '/settings/sync',
    },
  ],
  [
    'report',
    {
      category: 'system',
      permissions: ['settings.manage'],
      priority: 'high',
      route: '/settings/notifications',
    },
  ],
  [
    'backup',
    {
      category: 'system',
      permissions: ['backup.manage', 'settings.manage'],
      priority: 'normal',
      route: '/settings/backup',
    },
  ],
  ['support', { category: 'system', permissions: ['settings.manage'], priority: 'normal' }],
  ['push.test', { category: 'system', permissions: [], priority: 'high' }],
  ['ai.brief', { category: 'sales', permissions: ['ai.brief.manage'], priority: 'normal', route: '/' }],
]);

/**
 * Its permissions must not be empty: isNotificationFor reads an empty list as "everybody", and a
 * kind without a row would then be shown to the whole staff. It has no route, so callers must cope
 * with a missing one.
 */
const FALLBACK: NotificationAudience = {
  category: 'system',
  permissions: ['settings.manage'],
  priority: 'normal',
};

/** Never fails: "report.failed" is of the kind "report", and what nobody knows goes to whoever runs the settings. */
export function notificationAudience(kind: string): NotificationAudience {
  // The exact key comes first so that "waiter.unanswered" reaches the managers named in its own
  // row and not the row "waiter", which asks for no permission. The test for a dot is needed
  // because indexOf gives -1 without one, and slice(0, -1) would cut off the last letter:
  // "reports" would become "report" and take that row. Only the first dot counts, so
  // "report.daily.failed" also ends at "report".
  const named =
    AUDIENCES.get(kind) ?? (kind.includes('.') && AUDIENCES.get(kind.slice(0, kind.indexOf('.'))));
  // A miss leaves undefined or, for a kind without a dot, false; both go on to the prefixes. A
  // kind such as "hr.other" comes this far too, since there are rows for "hr.due" and
  // "hr.personal" but none for "hr".
  if (named) return named;
  // A Map is walked in the order of its rows and the first fitting prefix wins. "atelier_" is the
  // only such key, so order does not matter yet; of two overlapping prefixes the longer would have
  // to stand first.
  for (const [key, audience] of AUDIENCES) {
    // The underscore at the end marks a row as a prefix. Without that test "laundry" would also
    // catch "laundry_late", which now goes to the fallback. "atelier_cut" is caught here, while
    // "atelier_ready" has its own row and never gets this far.
    if (key.endsWith('_') && kind.startsWith(key)) return audience;
  }
  // Sharing the beginning of other kinds is not enough: "sale_edited" ends here although several
  // rows begin with "sale_", because none is "sale_" itself. A new kind of that sort needs its own
  // row to reach other people.
  return FALLBACK;
}

/** Whether a person reads a notification: in the bell list, in its count and as a message on the screen. */
export function isNotificationFor(
  { id, permissions, is_super_admin }: Pick<SessionUser, 'id' | 'permissions' | 'is_super_admin'>,
  { kind, user_ids = [] }: { kind: string; user_ids?: readonly number[] },
): boolean {
  // Must come before the test for personal, or the person addressed could not read their own
  // notice. Being named overrides missing permissions. It adds readers and does not narrow them: a
  // "sale_voided" that names user 7 is read by 7 and also by whoever holds "sale.view_all". The
  // default covers only an absent user_ids; null would throw here.
  if (user_ids.includes(id)) return true;
  // Always yields a record, thanks to the fallback, so the fields below can be read without a
  // check.
  const audience = notificationAudience(kind);
  // Needed because "hr.personal" lists no permissions, which the next test would take as open to
  // everybody. It also stands before the super admin flag is used, so a super admin who is not
  // named is turned away like anyone else.
  if (audience.personal) return false;
  // An empty list lets everybody in: "waiter.order_accepted" shows up for people it does not name
  // as well. Otherwise one of the listed permissions is enough, so "qr.order" is read with either
  // "pos.use" or "restaurant.use".
  return (
    audience.permissions.length === 0 || hasAnyPermission(permissions, audience.permissions, is_super_admin)
  );
}
