/*
 * Builds the roles that come with the program, each a list of grants, while the module loads.
 * Every entry goes through role, which hands its grants to withVisibility; that works out which
 * kinds of records the grants open and adds the codes for seeing one's own or everybody's. The
 * tables are written with under and everythingExcept, which expand to single codes of the
 * catalogue, so a code added there reaches roles without an edit here. BUILT_IN_ROLES finally
 * joins the general and the trade roles by code, for lookups such as those that translate names.
 */
import type { BusinessType } from '../business/businessTypes.ts';
import {
  PERMISSION_CODES,
  type PermissionCode,
  type PermissionGrant,
  type PermissionPrefix,
  viewAll,
  viewMy,
} from './catalog.ts';
import { hasAnyPermission } from './hasPermission.ts';
import { VISIBILITY_ENTITIES, type VisibilityEntityKey } from './visibilityEntities.ts';

/**
 * The name and description are compared letter for letter with those of a stored role to decide
 * whether it is translated. After a change of wording here, a role that still has the earlier text
 * is shown as typed.
 */
export type BuiltInRole = {
  /**
   * Also the key into SEES_ALL and part of the translation key, as in
   * "business.role.cashier.name".
   */
  readonly code: string;
  readonly name: string;
  readonly description: string;
  /**
   * Complete as it stands: role has already added the view codes.
   */
  readonly permissions: readonly PermissionGrant[];
};

/** The built-in roles that see everybody's records; "*" means of every kind that the role reaches at all. */
const SEES_ALL: Readonly<Record<string, '*' | readonly VisibilityEntityKey[]>> = {
  administrator: '*',
  manager: '*',
  owner: '*',
  auditor: '*',
  accountant: [
    'dashboard',
    'sale',
    'payment',
    'invoice',
    'delivery',
    'shift',
    'expense',
    'requisition',
    'purchase',
    'cheque',
    'giftcard',
    'audit',
    'project',
    'laundry',
    'repair',
  ],
  // The diary, the quotes, the deliveries and the work belong to the counter, not to whoever wrote them down.
  cashier: ['appointment', 'invoice', 'delivery'],
  pharmacist: ['invoice', 'delivery'],
  sales_staff: ['appointment', 'delivery'],
  waiter: ['delivery'],
  sales_rep: ['appointment', 'atelier', 'delivery'],
  laundry_staff: ['laundry', 'delivery'],
  dispatch_rider: ['delivery'],
  inventory_officer: ['stock', 'purchase'],
  warehouse_staff: ['stock', 'purchase'],
  store_keeper: ['stock', 'purchase'],
  creative_director: ['atelier', 'project', 'dashboard'],
  front_desk: ['appointment', 'delivery'],
  hr_officer: ['leave', 'performance'],
};

/** A role's grants with the codes added that say whose records it sees. */
export function withVisibility(
  roleCode: string,
  permissions: readonly PermissionGrant[],
): readonly PermissionGrant[] {
  // "*" covers the view codes as well, so there is nothing to add. The same array is returned, not
  // a copy.
  if (permissions.includes('*')) return permissions;
  // A role that is not listed sees only its own records unless its grants say more. The check for
  // an own key matters for codes such as "constructor", which a plain object inherits: the lookup
  // would give a function, and includes would fail on it.
  const seesAll = Object.hasOwn(SEES_ALL, roleCode) ? SEES_ALL[roleCode]! : [];
  // One of the base rights is enough to reach a kind, and a grant for a whole group counts too.
  // Kinds that stay out of reach get no code, even for a role with "*" in SEES_ALL.
  const reached = VISIBILITY_ENTITIES.filter((entity) => hasAnyPermission(permissions, entity.base));
  // The cashier reaches sales but is not listed for them, so it gets sale.view_my alone. For
  // invoices, which are listed, it gets both invoice.view_my and invoice.view_all.
  const added = reached.flatMap(({ key }) =>
    seesAll === '*' || seesAll.includes(key) ? [viewMy(key), viewAll(key)] : [viewMy(key)],
  );
  // Grants made by under or everythingExcept may already contain view codes, and the set drops the
  // repeats. The written grants keep their order and come first.
  return [...new Set([...permissions, ...added])];
}

/**
 * The catalogue includes the view codes, so they are swept in as well: under('atelier') brings
 * atelier.view_all with it. Taking such a kind out of SEES_ALL therefore does not narrow a role
 * whose grants are written this way.
 */
function under(...prefixes: PermissionPrefix[]): PermissionCode[] {
  // The dot keeps a prefix from matching a longer word that begins with the same letters.
  return prefixes.flatMap((prefix) => PERMISSION_CODES.filter((code) => code.startsWith(`${prefix}.`)));
}

/**
 * Whatever is not named here is granted, so a new code in the catalogue goes to each role built
 * this way unless it is added to that role's exceptions. The result is a list of single codes and
 * not "*", so it does not cover account.manage, which the catalogue leaves out.
 */
function everythingExcept(codes: readonly PermissionCode[]): PermissionCode[] {
  return PERMISSION_CODES.filter((code) => !codes.includes(code));
}

/**
 * The code has to match its key in SEES_ALL exactly. The compiler does not notice a misspelling,
 * and the role would merely lose the sight of other people's records that the key was meant to
 * give.
 */
function role(
  code: string,
  name: string,
  description: string,
  permissions: readonly PermissionGrant[],
): BuiltInRole {
  return { code, name, description, permissions: withVisibility(code, permissions) };
}

/**
 * These calls run as the module loads and read SEES_ALL, so that table has to stay above them. The
 * auditor's filter takes codes that end in ".view", which passes over "_my" and "_all";
 * withVisibility adds those afterwards for the kinds that the role reaches.
 */
export const DEFAULT_ROLES: readonly BuiltInRole[] = [
  role('super_admin', 'Super Admin', 'Unrestricted access', ['*']),
  role('administrator', 'Administrator', 'Full operational access', everythingExcept(['record.purge'])),
  role(
    'manager',
    'Manager',
    'Runs the store: sales, stock, purchasing, reports, shifts',
    everythingExcept([
      ...under('users', 'settings', 'receipt', 'custom_fields', 'translations', 'payroll', 'backup'),
      'ecommerce.manage',
      'ai.manage',
      'ai.insights.staff',
      'ai.brief.manage',
      'crm.export',
      'api.manage',
      'hr.sensitive',
    ]),
  ),
  role('cashier', 'Cashier', 'Front-desk sales', [
    'dashboard.view',
    'ai.use',
    'pos.use',
    'sale.print',
    'sale.create',
    'sale.view',
    'sale.reprint',
    'invoice.view',
    'invoice.convert',
    'product.view',
    'customer.view',
    'customer.manage',
    'cash.shift',
    'cash.movement',
    'restaurant.use',
    'restaurant.merge',
    'restaurant.split',
    'restaurant.transfer',
    'atelier.payment',
  ]),
  role('sales_staff', 'Sales Staff', 'Sales and customer service', [
    'dashboard.view',
    'ai.use',
    'pos.use',
    'sale.print',
    'sale.create',
    'sale.view',
    'sale.discount',
    'product.view',
    'customer.view',
    'customer.manage',
    'cash.shift',
    'crm.view',
    'crm.manage',
    'atelier.payment',
  ]),
  role('inventory_officer', 'Inventory Officer', 'Stock and purchasing', [
    'dashboard.view',
    'ai.use',
    ...under('product', 'inventory', 'purchase', 'supplier', 'warehouse'),
    'reports.view',
  ]),
  role('accountant', 'Accountant', 'Finance and reporting', [
    'dashboard.view',
    'ai.use',
    'ai.insights.view',
    ...under('reports', 'accounting', 'expense', 'supplier'),
    'cash.shift.any',
    'customer.view',
    'customer.credit',
    'sale.view',
    'invoice.view',
    'purchase.view',
    'audit.view',
    'project.view',
    'project.manage_budget',
    'payroll.view',
    'payroll.approve',
    'payroll.remit',
    'cheque.view',
    'cheque.record',
    'cheque.reconcile',
  ]),
  role('waiter', 'Waiter', 'Restaurant floor', [
    'pos.use',
    'sale.print',
    'sale.create',
    'sale.view',
    'restaurant.use',
    'restaurant.merge',
    'restaurant.split',
    'restaurant.transfer',
    'waiter.floor',
    'product.view',
    'customer.view',
    'customer.manage',
    'cash.shift',
  ]),
  role('kitchen_staff', 'Kitchen Staff', 'Kitchen display', [
    'kds.use',
    'inventory.issue.request',
    'inventory.issue.receive',
  ]),
  role('pharmacist', 'Pharmacist', 'Pharmacy counter', [
    'dashboard.view',
    'ai.use',
    'pos.use',
    'sale.print',
    'sale.create',
    'sale.view',
    'sale.reprint',
    'invoice.view',
    'invoice.convert',
    ...under('product', 'customer'),
    'inventory.view',
    'cash.shift',
  ]),
  role('technician', 'Technician', 'Repair technician', [
    'repair.use',
    'repair.technician',
    'product.view',
    'inventory.view',
    'customer.view',
    'project.view',
    'project.log_time',
  ]),
  role('laundry_staff', 'Laundry Staff', 'Laundry processing', [
    'laundry.use',
    'pos.use',
    'sale.print',
    'sale.create',
    'sale.view',
    'product.view',
    'customer.view',
    'customer.manage',
    'cash.shift',
  ]),
  role('warehouse_staff', 'Warehouse Staff', 'Warehouse operations', [
    ...under('inventory', 'warehouse'),
    'purchase.view',
    'purchase.receive',
    'product.view',
  ]),
  role(
    'hr_officer',
    'HR Officer',
    'Looks after people: records, leave, reviews, hiring and preparing payroll',
    [
      'dashboard.view',
      'hr.view',
      'hr.manage',
      'hr.sensitive',
      'hr.documents',
      'leave.approve',
      'leave.manage',
      'performance.manage',
      'recruitment.manage',
      'attendance.view',
      'payroll.view',
      'payroll.run',
      'payroll.settings',
      'reports.view',
      'reports.export',
    ],
  ),
  role('auditor', 'Auditor', 'Read-only oversight', [
    ...PERMISSION_CODES.filter((code) => code.endsWith('.view')),
    'reports.export',
  ]),
];

/**
 * Shared by six workshop roles, from the pattern maker to the QC inspector, so a grant added here
 * reaches all of them. The apprentice has a shorter list of its own and is not affected.
 */
const WORKSHOP_FLOOR: readonly PermissionCode[] = [
  'atelier.use',
  'atelier.stage',
  'workforce.view',
  'equipment.use',
  'product.view',
  'inventory.view',
];

const FASHION_ROLES: readonly BuiltInRole[] = [
  role('owner', 'Owner', 'Runs the whole business', everythingExcept(['record.purge'])),
  role(
    'creative_director',
    'Creative Director / Designer',
    'Designs, takes orders, measures and signs off fittings',
    [
      ...under('atelier', 'production', 'customer', 'product'),
      'workforce.view',
      'inventory.view',
      'inventory.issue.request',
      'inventory.issue.receive',
      'dashboard.view',
      'ai.use',
    ],
  ),
  role('pattern_maker', 'Pattern Maker', 'Drafts patterns and works from measurements', [
    ...WORKSHOP_FLOOR,
    'atelier.measure',
    'production.use',
  ]),
  role('cutter', 'Cutter', 'Cuts fabric at the cutting stage', [...WORKSHOP_FLOOR, 'production.use']),
  role('tailor', 'Tailor / Machinist', 'Sews garments', [...WORKSHOP_FLOOR, 'production.use']),
  role('embroiderer', 'Embroiderer / Beader', 'Embellishment, beading and embroidery', [
    ...WORKSHOP_FLOOR,
    'production.use',
  ]),
  role('finisher', 'Finisher / Presser', 'Finishing and pressing', [...WORKSHOP_FLOOR, 'production.use']),
  role('qc_inspector', 'QC Inspector', 'Passes or returns work for rework', [
    ...WORKSHOP_FLOOR,
    'production.use',
    'production.qc',
  ]),
  role('sales_rep', 'Sales Rep', 'Sells, takes orders and deposits, books fittings', [
    'dashboard.view',
    'ai.use',
    'pos.use',
    'sale.print',
    'sale.create',
    'sale.view',
    'cash.shift',
    'atelier.use',
    'atelier.measure',
    'atelier.order',
    'atelier.payment',
    'customer.view',
    'customer.manage',
    'product.view',
  ]),
  role('store_keeper', 'Store Keeper', 'Receives and issues fabric and materials', [
    ...under('inventory'),
    'purchase.view',
    'purchase.receive',
    'product.view',
    'production.use',
  ]),
  role('dispatch_rider', 'Dispatch Rider', 'Delivers finished garments', [
    'sale.view',
    // Marks a delivery as on its way and as delivered.
    'sale.create',
    'customer.view',
    'atelier.use',
  ]),
  role('apprentice', 'Apprentice', 'Learning the trade under a supervisor', [
    'atelier.use',
    'atelier.stage',
    'workforce.view',
    'product.view',
  ]),
];

/**
 * The front desk is listed in SEES_ALL and sees everybody's appointments and deliveries where its
 * grants reach them. The trainer is not, and gets only the codes for its own records.
 */
const GYM_ROLES: readonly BuiltInRole[] = [
  role('front_desk', 'Front Desk', 'Checks members in, sells and renews memberships, runs the shop till', [
    'dashboard.view',
    'pos.use',
    'sale.print',
    'sale.create',
    'sale.view',
    'sale.reprint',
    'product.view',
    'customer.view',
    'customer.manage',
    'cash.shift',
    'cash.movement',
    'gym.view_members',
    'gym.check_in',
    'gym.manage_memberships',
  ]),
  role('trainer', 'Trainer', 'Runs classes and sessions, takes attendance', [
    'dashboard.view',
    'customer.view',
    'gym.view_members',
    'gym.check_in',
    'gym.manage_classes',
  ]),
];

/** The roles that a business type adds to those of every business. */
export const PROFILE_ROLES: Readonly<Partial<Record<BusinessType, readonly BuiltInRole[]>>> = {
  fashion_design: FASHION_ROLES,
  gym: GYM_ROLES,
};

/**
 * Holds the roles of every trade, whatever the type of the business. Codes must be unique across
 * the three lists, because a later role would silently replace an earlier one. A list for another
 * trade has to be added here as well as to PROFILE_ROLES, or roleName and roleDescription would
 * not find its roles and would leave them untranslated.
 */
export const BUILT_IN_ROLES: ReadonlyMap<string, BuiltInRole> = new Map(
  [...DEFAULT_ROLES, ...FASHION_ROLES, ...GYM_ROLES].map((builtIn) => [builtIn.code, builtIn]),
);
