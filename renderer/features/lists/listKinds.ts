/*
 * Maps each kind of list to the calls that read, save and delete its items and to the permissions
 * for changing and deleting them, so that the dialog and its form need no branches for these.
 */
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';

/** The short lists that one dialog keeps, and how they differ. */
export const KINDS = {
  category: {
    list: 'categories.list',
    save: 'categories.save',
    delete: 'categories.delete',
    mayChange: 'product.edit',
    mayDelete: 'product.delete',
  },
  unit: {
    list: 'units.list',
    save: 'units.save',
    delete: 'units.delete',
    mayChange: 'product.edit',
    mayDelete: 'product.delete',
  },
  brand: {
    list: 'brands.list',
    save: 'brands.save',
    delete: 'brands.delete',
    mayChange: 'product.edit',
    mayDelete: 'product.delete',
  },
  group: {
    list: 'customerGroups.list',
    save: 'customerGroups.save',
    delete: 'customerGroups.delete',
    mayChange: 'customer.manage',
    mayDelete: 'customer.delete',
  },
} as const satisfies Record<
  string,
  Record<'list' | 'save' | 'delete', string> & Record<'mayChange' | 'mayDelete', PermissionCode>
>;

/**
 * Follows the keys of `KINDS`, so a new entry widens it. The kind is also built into text keys
 * such as `products.lists.unit.title`, so a new one needs its own texts.
 */
export type ListKind = keyof typeof KINDS;
