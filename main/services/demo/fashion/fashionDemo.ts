import type { ServiceContext } from '../../../context.ts';
import { enabledModules } from '../../settings/modules.ts';
import { getSettings } from '../../settings/settings.ts';
import type { Cents } from '../seeds/seedSet.ts';
import { seedClients } from './clients.ts';
import { seedEquipment } from './equipment.ts';
import type { House } from './house.ts';
import { seedMaterials } from './materials.ts';
import { seedOrders } from './orders.ts';
import { seedReadyToWear } from './readyToWear.ts';
import { seedStaff } from './staff.ts';

/** Naira for each unit of any other currency: the prices then suit the sample products of the other trades. */
const PRICE_LEVEL = 500;
/** Wages differ more between countries than prices do. */
const WAGE_LEVEL = 100;

/** A fashion house in mid-season: its people, cloth, collections, batches, clients, orders and machines. */
export function seedFashionDemo(ctx: ServiceContext, methods: House['methods'], cents: Cents): void {
  const isNaira = getSettings(ctx.db).currency === 'NGN';
  const amountAt = (level: number) => (naira: number) =>
    cents(Math.round((naira * 100) / (isNaira ? 1 : level)));
  const house: House = { ctx, methods, money: amountAt(PRICE_LEVEL), salary: amountAt(WAGE_LEVEL) };
  const staff = seedStaff(house);
  const materials = seedMaterials(house);
  seedReadyToWear(house, staff, materials);
  // A house that makes ready-to-wear only takes no orders, and those of an earlier loading may still be there.
  const takesOrders = enabledModules(ctx.db).atelier && !ctx.db.prepare('SELECT 1 FROM atelier_orders').get();
  if (takesOrders) seedOrders(house, staff, materials, seedClients(house));
  seedEquipment(house, staff);
}
