import type { PermissionCode } from '../../../shared/permissions/catalog.ts';

/** The short lists that one dialog keeps, and how they differ. */
export const KINDS = {
  category: {
    list: 'categories.list',
    save: 'categories.save',
    delete: 'categories.delete',
    permission: 'product.edit',
  },
  unit: { list: 'units.list', save: 'units.save', delete: 'units.delete', permission: 'product.edit' },
  brand: { list: 'brands.list', save: 'brands.save', delete: 'brands.delete', permission: 'product.edit' },
  group: {
    list: 'customerGroups.list',
    save: 'customerGroups.save',
    delete: 'customerGroups.delete',
    permission: 'customer.manage',
  },
} as const satisfies Record<
  string,
  Record<'list' | 'save' | 'delete', string> & { permission: PermissionCode }
>;

export type ListKind = keyof typeof KINDS;
