/*
 * Turns the codes carried by user records into text for the users pages. Method labels fall back
 * to the raw code when there is no translation for it.
 */
import type { RoleListRow, UserListRow } from '../../../main/services/users/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { roleName } from '../../../shared/permissions/labels.ts';
import { dotted } from '../../core/formatting.ts';

/**
 * Dropping empty parts makes an empty string give an empty list instead of a list with one empty
 * code. Spaces around a code are not trimmed.
 */
export function roleCodesOf({ roles }: Pick<UserListRow, 'roles'>): string[] {
  return roles.split(',').filter(Boolean);
}

/**
 * The names follow the order of the roles list, not of the held codes, and a held code without a
 * matching role is left out.
 */
export function roleNames(t: Translator, roles: readonly RoleListRow[], held: readonly string[]): string {
  return roles
    .filter(({ code }) => held.includes(code))
    .map((role) => roleName(t, role))
    .join(', ');
}

/**
 * A null method stays null, so callers can leave the label out.
 */
export function signInMethodLabel({ tk }: Translator, method: string | null): string | null {
  return method && tk(`staff.users.method.${method}`, undefined, method);
}

export function biometricMethodLabel({ tk }: Translator, method: string): string {
  return tk(`staff.biometrics.method.${method}`, undefined, method);
}

/** The parts that are known, joined by middle dots. */
export function joinKnown(...parts: (string | false | null)[]): string {
  return dotted(...parts);
}
