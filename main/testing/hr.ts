import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { openShop, type Shop, type ShopPerson } from './shop.ts';
import { addRole } from './staff.ts';

export function openHrShop(): Shop {
  return openShop({ modules: ['hr_payroll'] });
}

/** Saves an employee as the owner, and answers their user id. */
export async function hire(shop: Shop, fields: ChannelInput<'hr.saveEmployee'> = {}): Promise<number> {
  return (
    await shop.call('hr.saveEmployee', { ...(!fields.user_id && { full_name: 'Amina Bello' }), ...fields })
  ).user_id;
}

/** Adds somebody who holds exactly these permissions. The answer serves as the options of `shop.call`. */
export async function clerkWith(
  shop: Shop,
  ...permissions: PermissionCode[]
): Promise<{ as: ShopPerson; id: number }> {
  const as = `clerk_${(await shop.call('roles.list')).length}` as ShopPerson;
  await addRole(shop, as, permissions);
  return { as, id: shop.ctx(as).user!.id };
}

/** Puts the cashier under a supervisor. Neither holds any HR permission. */
export async function supervisedCashier(shop: Shop) {
  const cashier = shop.ctx('cashier').user!.id;
  const supervisor = await clerkWith(shop, 'dashboard.view');
  await hire(shop, { user_id: cashier, supervisor_id: supervisor.id });
  return { cashier, supervisor };
}

export const SMALL_PDF = Buffer.from('%PDF-1.4\n%%EOF').toString('base64');
