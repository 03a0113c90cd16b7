import type { ServiceContext } from '../../../context.ts';
import type { Cents } from '../seeds/seedSet.ts';
import { seedClients } from './clients.ts';
import { seedEquipment } from './equipment.ts';
import type { House } from './house.ts';
import { seedMaterials } from './materials.ts';
import { seedOrders } from './orders.ts';
import { seedReadyToWear } from './readyToWear.ts';
import { seedStaff } from './staff.ts';

/** A fashion house in mid-season: its people, cloth, collections, batches, clients, orders and machines. */
export function seedFashionDemo(ctx: ServiceContext, methods: House['methods'], cents: Cents): void {
  const house: House = { ctx, methods, money: (units) => cents(Math.round(units * 100)) };
  const staff = seedStaff(house);
  const materials = seedMaterials(house);
  seedReadyToWear(house, staff, materials);
  seedOrders(house, staff, materials, seedClients(house));
  seedEquipment(house, staff);
}
