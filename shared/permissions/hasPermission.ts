import type { PermissionCode, PermissionGrant } from './catalog.ts';

/**
 * The one permission test of the program. "sale.*" covers every code that begins with "sale.";
 * nothing in between can be granted. Asked for a whole grant, it tells whether that is held too.
 */
export function hasPermission(
  granted: ReadonlySet<string> | readonly string[],
  code: PermissionGrant,
  isSuperAdmin = false,
): boolean {
  if (isSuperAdmin) return true;
  const holds = (grant: string) => ('has' in granted ? granted.has(grant) : granted.includes(grant));
  return holds('*') || holds(code) || holds(`${code.slice(0, code.indexOf('.'))}.*`);
}

export function hasAnyPermission(
  granted: ReadonlySet<string> | readonly string[],
  codes: readonly PermissionCode[],
  isSuperAdmin = false,
): boolean {
  return codes.some((code) => hasPermission(granted, code, isSuperAdmin));
}
