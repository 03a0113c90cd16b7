/*
 * Branches, staff, role rights, printers and a shared setting are changed here through shop calls.
 * The role and printer actions read the present row first and send its values back with the
 * change, while the others send fresh values.
 */
import { grantsOf } from '../../../services/users/rights.ts';
import type { DomainActions } from '../computer.ts';

export const peopleActions: DomainActions = {
  modules: ['multi_branch'],
  localColumns: ['users.last_seen_at'],
  actions: {
    'open a branch': ({ shop, unique }) =>
      shop.call('branches.save', { code: unique('B'), name: unique('Branch') }),
    'hire somebody for a branch': ({ shop, unique, any }) =>
      shop.call('users.save', {
        username: unique('clerk'),
        full_name: unique('Clerk'),
        password: 'a long password',
        role_codes: ['cashier'],
        branch_ids: [any('branches').id],
      }),
    'give a role a right, or take it away': ({ shop, any, int }) => {
      const { id, name, description } = any('roles', `code = 'auditor'`);
      const right = ['sale.print', 'sale.void', 'product.create', 'customer.view'][int(0, 3)]!;
      // The drawn right is toggled: with sale.print and customer.view granted, drawing sale.print
      // leaves customer.view, and drawing sale.void gives three rights. The result is the full
      // list to save, not just the difference.
      const permissions = new Set(grantsOf(shop.db, id)).symmetricDifference(new Set([right]));
      return shop.call('roles.save', { id, name, description, permissions: [...permissions] });
    },
    'choose another printer, or say where it stands': ({ shop, any, int, unique }) => {
      const { id, name } = any('printer_profiles', `kind = 'receipt'`);
      const printer = { kind: 'receipt', connection: 'network', address: unique('10.0.0.') } as const;
      // With the id, the save addresses the printer found above under its old name; without it, a
      // new name is sent.
      const change = int(0, 1) ? { id, name } : { name: unique('Printer') };
      return shop.call('settings.savePrinter', { ...printer, ...change, is_default: int(0, 1) === 1 });
    },
    'change a shared setting': ({ shop, unique }) =>
      shop.call('settings.update', { business_name: unique('Shop') }),
  },
};
