/*
 * Builds the English texts for permissions, their groups and the built-in roles from the
 * permission tables, so a new entry there brings its text along.
 */
import { PERMISSIONS } from '../../../permissions/catalog.ts';
import { permissionGroupKey } from '../../../permissions/labels.ts';
import { BUILT_IN_ROLES } from '../../../permissions/roles.ts';
import { PERMISSION_GROUPS } from '../../../permissions/written.ts';
import { textsFrom, textsFromWords } from '../fromTables.ts';

/**
 * A group is just its English name, which serves both as the text and as what permissionGroupKey
 * makes the key from; the shared helper keeps that key the same wherever it is built. Roles are
 * keyed by their own code, and only the values of the collection are read.
 */
export const permissions = {
  ...textsFrom(PERMISSIONS, (permission) => [
    [`business.permission.${permission.code}`, permission.description],
  ]),
  ...textsFromWords(PERMISSION_GROUPS, (group) => [[permissionGroupKey(group), group]]),
  ...textsFromWords(BUILT_IN_ROLES.values(), (role) => [
    [`business.role.${role.code}.name`, role.name],
    [`business.role.${role.code}.description`, role.description],
  ]),
} as const;
