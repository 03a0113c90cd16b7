import type { Translator } from '../i18n/translator.ts';
import { wordKey } from '../i18n/wordKey.ts';
import { BUILT_IN_ROLES } from './roles.ts';

export function permissionLabel(
  t: Translator,
  permission: { readonly code: string; readonly description: string },
): string {
  return t.tk(`business.permission.${permission.code}`, undefined, permission.description);
}

export function permissionGroupKey(group: string): string {
  return `business.permission_group.${wordKey(group)}`;
}

export function permissionGroupLabel(t: Translator, group: string): string {
  return t.tk(permissionGroupKey(group), undefined, group);
}

type NamedRole = {
  readonly code?: string | null;
  readonly name: string;
  readonly description?: string | null;
};

/**
 * A built-in role is translated only while it has its built-in name: what a business calls it stands as typed. Without
 * a code it is known by that name.
 */
export function roleName(t: Translator, role: NamedRole): string {
  const builtIn = role.code
    ? BUILT_IN_ROLES.get(role.code)
    : [...BUILT_IN_ROLES.values()].find(({ name }) => name === role.name);
  return builtIn?.name === role.name
    ? t.tk(`business.role.${builtIn.code}.name`, undefined, role.name)
    : role.name;
}

export function roleDescription(t: Translator, role: NamedRole): string {
  const builtIn = BUILT_IN_ROLES.get(role.code ?? '');
  const description = role.description ?? '';
  return builtIn?.description === description
    ? t.tk(`business.role.${builtIn.code}.description`, undefined, description)
    : description;
}
