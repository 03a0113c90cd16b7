/*
 * Works out which approvals each person may give and which of them nobody is ready to give. The
 * modules in use and the stock-count limit first narrow the table of approvals, then each person's
 * role codes are resolved to permissions and tested against what is left. People who can approve
 * nothing drop out. Being active and having a PIN affects only the unstaffed list, not who is
 * returned as a supervisor.
 */
import type { RoleListRow, UserListRow } from '../../../main/services/users/records.ts';
import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { InventorySettings } from '../../../shared/settings/settings.ts';
import { roleCodesOf } from './labels.ts';

/** The permissions for which an operation asks a supervisor's PIN. */
const APPROVING_PERMISSIONS = [
  { id: 'void', code: 'sale.void', module: 'pos' },
  { id: 'refund', code: 'sale.refund', module: 'pos' },
  { id: 'discount', code: 'sale.discount', module: 'pos' },
  { id: 'price', code: 'sale.price_override', module: 'pos' },
  { id: 'credit', code: 'sale.credit', module: 'pos' },
  { id: 'shift', code: 'cash.override_difference', module: 'cash' },
  { id: 'count', code: 'inventory.adjust', module: 'inventory' },
  { id: 'cheque', code: 'cheque.void', module: 'cheques' },
  { id: 'atelier', code: 'atelier.override', module: 'atelier' },
] as const satisfies readonly { id: string; code: PermissionCode; module: ModuleKey }[];

/**
 * The least a person must carry. The function is generic over it, so further fields of the
 * caller's rows survive in the result.
 */
type Person = Pick<UserListRow, 'roles' | 'is_active' | 'has_pin'>;

/** Who can approve what, and the actions that no active supervisor with a PIN can approve. */
export function findSupervisors<Row extends Person>(
  people: readonly Row[],
  roles: readonly Pick<RoleListRow, 'code' | 'permissions'>[],
  moduleOn: (module: ModuleKey) => boolean,
  { count_approval_above }: Pick<InventorySettings, 'count_approval_above'>,
) {
  // A limit of 0 takes the stock count out even when the inventory module is on, so it can never
  // be reported as unstaffed then.
  const actions = APPROVING_PERMISSIONS.filter(
    ({ id, module }) => moduleOn(module) && (id !== 'count' || count_approval_above > 0),
  );
  const supervisors = people
    .map((person) => {
      // The super_admin code is looked for among the person's own codes, so it works without an
      // entry in the roles list. Any other code without an entry grants nothing.
      const codes = roleCodesOf(person);
      // Permissions of several roles add up: floor,safe in the tests yields sale.* together with
      // cash.override_difference.
      const granted = roles
        .filter(({ code }) => codes.includes(code))
        .flatMap(({ permissions }) => permissions);
      const approves = actions.filter(({ code }) =>
        hasPermission(granted, code, codes.includes('super_admin')),
      );
      // A copy with the approvable ids added; the caller's rows are not changed.
      return { ...person, approves: approves.map(({ id }) => id) };
    })
    .filter(({ approves }) => approves.length > 0);
  // An action may appear here several times, once for each person who can approve it; only its
  // presence matters below.
  const staffed = supervisors
    .filter(({ is_active, has_pin }) => is_active && has_pin)
    .flatMap(({ approves }) => approves);
  // Unstaffed ids come out in the order of the table above.
  return { supervisors, unstaffed: actions.map(({ id }) => id).filter((id) => !staffed.includes(id)) };
}
