import { BUSINESS_TYPES } from '../../shared/business/businessTypes.ts';
import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import { seedProfileRoles } from '../db/seeds/roles.ts';
import { SHOP_PASSWORD, type Shop } from './shop.ts';

/** Answers the username of somebody who holds this role and no other, and adds that person if needed. */
export async function personWithRole(shop: Shop, role: string): Promise<string> {
  const people = await shop.call('users.list');
  if (people.some(({ username }) => username === role)) return role;
  for (const type of BUSINESS_TYPES) seedProfileRoles(shop.db, type);
  const roles = await shop.call('roles.list');
  const wanted = roles.find(({ code }) => code === role);
  if (!wanted)
    throw new Error(`There is no role "${role}". Roles: ${roles.map(({ code }) => code).join(', ')}`);
  const person = { username: role, full_name: `Sam ${wanted.name}`, password: SHOP_PASSWORD };
  await shop.call('users.save', { ...person, role_codes: [role] });
  return role;
}

/** Adds a role of exactly these permissions, and a person who holds it and whose username is its code. */
export async function addRole(
  shop: Shop,
  code: string,
  permissions: readonly PermissionCode[],
): Promise<void> {
  await shop.call('roles.save', { code, name: code, permissions: [...permissions] });
  await personWithRole(shop, code);
}
