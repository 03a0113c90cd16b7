/*
 * Guards the built-in roles against changes in the permission catalogue and in the role tables. It
 * compares the grants of whole roles with the catalogue, so a code added there can fail a test
 * here until somebody decides who holds it. The remaining cases cover how grants are matched, how
 * role names are translated and whose records a role may see.
 */
import { describe, expect, test } from 'vitest';
import { createTranslator } from '../i18n/translator.ts';
import { PERMISSION_CODES, type PermissionCode } from './catalog.ts';
import { hasPermission } from './hasPermission.ts';
import { roleDescription, roleName } from './labels.ts';
import { BUILT_IN_ROLES } from './roles.ts';
import { viewScope, visibilityProblems, withoutOrphanedFlags } from './visibility.ts';

/**
 * The grants after withVisibility has added the view codes, not just those written in the table.
 * An unknown role code throws here.
 */
const held = (role: string) => BUILT_IN_ROLES.get(role)!.permissions;

test('a grant for a group covers its codes and no others', () => {
  expect(hasPermission(['inventory.*'], 'inventory.issue.approve')).toBe(true);
  expect(hasPermission(['sale.*'], 'sale.void')).toBe(true);
  expect(hasPermission(['sale.*'], 'invoice.view')).toBe(false);
  // Only the text before the first dot makes a group, so the lookup tries "inventory.*" and never
  // "inventory.issue.*".
  expect(hasPermission(['inventory.issue.*'], 'inventory.issue.approve')).toBe(false);
  expect(hasPermission(new Set<string>(), 'sale.void', true)).toBe(true);
});

describe('built-in roles', () => {
  test('the administrator lacks only the right to purge', () => {
    // The catalogue leaves out account.manage, so this comparison says nothing about that code.
    expect(PERMISSION_CODES.filter((code) => !held('administrator').includes(code))).toEqual([
      'record.purge',
    ]);
  });

  test('the manager runs the store without reaching its keys, its people and their pay', () => {
    const lacking = PERMISSION_CODES.filter((code) => !held('manager').includes(code));
    // The order counts: it is that of PERMISSION_CODES. A new code under a prefix that the manager
    // is denied, such as "payroll.", has to be added at its place in this list.
    expect(lacking).toEqual([
      'api.manage',
      'crm.export',
      'hr.sensitive',
      'payroll.view',
      'payroll.run',
      'payroll.approve',
      'payroll.remit',
      'payroll.settings',
      'users.manage',
      'settings.manage',
      'receipt.configure',
      'settings.branches',
      'custom_fields.manage',
      'custom_fields.create',
      'custom_fields.edit',
      'custom_fields.delete',
      'translations.manage',
      'backup.manage',
      'ecommerce.manage',
      'ai.manage',
      'ai.insights.staff',
      'ai.brief.manage',
    ]);
  });

  test('the auditor changes nothing', () => {
    // The view codes added for each kind of record end in "_my" or "_all" and pass as reading too,
    // which leaves the export as the one exception.
    expect(held('auditor').filter((code) => !/\.view(_my|_all)?$/.test(code))).toEqual(['reports.export']);
  });

  test.each<[PermissionCode, PermissionCode[]]>([
    // Whoever relieves a colleague at the till also sends out what that one has booked.
    ['pos.use', ['sale.print', 'sale.create', 'delivery.view_all']],
    ['restaurant.use', ['restaurant.merge', 'restaurant.split', 'restaurant.transfer']],
    ['inventory.transfer', ['inventory.issue.issue', 'inventory.issue.receive']],
    // Others write the quotes that a cashier sells, and manage the projects whose money an accountant watches.
    ['invoice.convert', ['invoice.view_all']],
    ['project.manage_budget', ['project.view_all']],
  ])('whoever holds %s also holds what the same work needs', (code, needed) => {
    for (const role of BUILT_IN_ROLES.values()) {
      // Looks for the code itself, so the Super Admin, who holds just "*", is passed over.
      if (!role.permissions.includes(code)) continue;
      expect(
        needed.filter((other) => !role.permissions.includes(other)),
        role.code,
      ).toEqual([]);
    }
  });

  test('a name that the business gave stands as typed in every language', () => {
    const overrides = { fr: { 'business.role.trainer.name': 'Entraîneur' } };
    const french = createTranslator({ lang: 'fr', overrides });
    expect(roleName(french, { code: 'trainer', name: 'Trainer' })).toBe('Entraîneur');
    expect(roleName(french, { code: 'trainer', name: 'Coach' })).toBe('Coach');
    // A missing description counts as empty text. That differs from the built-in one, so nothing
    // is translated.
    expect(roleDescription(french, { code: 'trainer', name: 'Trainer', description: null })).toBe('');
  });

  test.each([
    ['cashier', 'sale', 'own'],
    ['cashier', 'stock', 'none'],
    ['accountant', 'expense', 'all'],
    ['accountant', 'shift', 'all'],
    ['front_desk', 'appointment', 'all'],
    ['sales_rep', 'atelier', 'all'],
    ['super_admin', 'audit', 'all'],
  ] as const)('the %s sees of "%s": %s', (role, entity, scope) => {
    // The flag is off on purpose here: what the Super Admin sees must come from the "*" grant
    // alone.
    expect(viewScope({ permissions: [...held(role)], is_super_admin: false }, entity)).toBe(scope);
  });
});

test('a right to see records is worth nothing without the right that opens them', () => {
  expect(withoutOrphanedFlags(['crm.view_my', 'sale.view'])).toEqual(['sale.view']);
  // "*" covers the right that opens customer records, so the flag beside it is not orphaned.
  expect(withoutOrphanedFlags(['*', 'crm.view_my'])).toEqual(['*', 'crm.view_my']);
  expect(visibilityProblems(['sale.view_all'])).toEqual(['sale.view_all']);
  expect(visibilityProblems(['sale.view_all', 'pos.use'])).toEqual([]);
});
