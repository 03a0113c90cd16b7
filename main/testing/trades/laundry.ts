import type { ChannelInput } from '../../ipc/schemas/index.ts';
import type { Shop } from '../shop.ts';
import type { TradeCase } from './tradeCase.ts';

/** Adds a service at 800 a piece, unless `fields` say otherwise, and returns its id. */
export async function addLaundryService(
  shop: Shop,
  name: string,
  fields: Partial<ChannelInput<'laundry.saveService'>> = {},
): Promise<number> {
  const services = await shop.call('laundry.saveService', { name, price: 800, ...fields });
  return services.find((service) => service.name === name)!.id;
}

export const laundryCase: TradeCase = {
  kind: 'laundry_ticket',
  shop: { type: 'laundry' },
  part: 'balance',
  // Items of 1600 and 2000, half as much again for express, less the discount.
  total: 5100,
  deposits: true,
  statuses: { paid: 'collected', reopened: 'ready' },
  async create(shop, customer_id) {
    const service_id = await addLaundryService(shop, 'Wash & Iron');
    const items = [
      { garment_name: 'Shirt', service_id, quantity: 2 },
      { garment_name: 'Towels', service_id, quantity: 2.5 },
    ];
    const { id } = await shop.call('laundry.create', { customer_id, items, express: true, discount: 300 });
    await shop.call('laundry.setStatus', { id, status: 'ready' });
    return id;
  },
  reprice: (shop, id) => shop.call('laundry.update', { id, express: false }),
  cancel: (shop, id, refund) => shop.call('laundry.cancel', { id, refund }),
};
