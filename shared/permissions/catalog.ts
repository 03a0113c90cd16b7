import { VISIBILITY_ENTITIES, type VisibilityEntityKey } from './visibilityEntities.ts';
import { type PermissionGroup, WRITTEN_PERMISSIONS, type WrittenPermissionCode } from './written.ts';

export type ViewMyCode = `${VisibilityEntityKey}.view_my`;
export type ViewAllCode = `${VisibilityEntityKey}.view_all`;

/** Managing the business's account. It is not in the catalogue, so no role can be given it: only "*" covers it. */
export const OWNER_PERMISSION = 'account.manage';

/** Every gate of the program. A misspelt code does not compile. */
export type PermissionCode = WrittenPermissionCode | ViewMyCode | ViewAllCode | typeof OWNER_PERMISSION;

/** The text before a code's first dot: what a grant such as "sale.*" covers. */
export type PermissionPrefix = PermissionCode extends `${infer Prefix}.${string}` ? Prefix : never;

/** What a role may hold: one code, everything under a prefix, or everything. */
export type PermissionGrant = PermissionCode | `${PermissionPrefix}.*` | '*';

export type PermissionInfo = {
  readonly code: PermissionCode;
  readonly group: PermissionGroup;
  /** English; shown through "business.permission." and the code. */
  readonly description: string;
};

export function viewMy<Key extends VisibilityEntityKey>(entity: Key): `${Key}.view_my` {
  return `${entity}.view_my`;
}

export function viewAll<Key extends VisibilityEntityKey>(entity: Key): `${Key}.view_all` {
  return `${entity}.view_all`;
}

const VISIBILITY_PERMISSIONS: readonly PermissionInfo[] = VISIBILITY_ENTITIES.flatMap((entity) => [
  {
    code: viewMy(entity.key),
    group: entity.group,
    description: `See their own ${entity.noun} (${entity.owner})`,
  },
  { code: viewAll(entity.key), group: entity.group, description: `See everybody's ${entity.noun}` },
]);

export const PERMISSIONS: readonly PermissionInfo[] = [...WRITTEN_PERMISSIONS, ...VISIBILITY_PERMISSIONS];

export const PERMISSION_CODES: readonly PermissionCode[] = PERMISSIONS.map((permission) => permission.code);
