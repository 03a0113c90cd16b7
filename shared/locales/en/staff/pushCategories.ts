/*
 * Names the categories of push notification for the account settings. The category type is
 * imported for checking only and leaves nothing behind at run time. It ties this table to the
 * shared list of categories, so the two cannot drift apart unnoticed.
 */
import type { NotificationCategory } from '../../../notifications/audiences.ts';

/**
 * The "satisfies" check demands one text for each notification category and rejects a key that
 * belongs to none. Adding a category to the shared type therefore stops compilation here until it
 * has a name. Unlike a type annotation, "satisfies" leaves the exact keys and wording from "as
 * const" visible in the type.
 */
export const staffPushCategories = {
  'staff.account.push.category.approvals': 'Approvals',
  'staff.account.push.category.orders': 'Orders',
  'staff.account.push.category.kitchen': 'Kitchen and tables',
  'staff.account.push.category.stock': 'Stock',
  'staff.account.push.category.sales': 'Sales and cash',
  'staff.account.push.category.system': 'System',
} as const satisfies Record<`staff.account.push.category.${NotificationCategory}`, string>;
