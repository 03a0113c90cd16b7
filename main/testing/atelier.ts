import type { ChannelInput } from '../ipc/schemas/index.ts';
import type { AtelierOrderDetail } from '../services/atelier/records.ts';
import type { Shop } from './shop.ts';
import { type Line, type Payment, tillOf } from './till.ts';

type OrderInput = ChannelInput<'atelier.createOrder'>;
export type Atelier = ReturnType<typeof atelierOf>;

/** Bespoke orders in tests: everything goes through the channels. */
export function atelierOf(shop: Shop) {
  const till = tillOf(shop);
  const scan = (code: string, to_stage?: string) => shop.call('atelier.scan', { code, to_stage });

  /** One gown of 10,000 for a new client, unless `fields` say otherwise. */
  const order = async (fields: Partial<OrderInput> = {}) =>
    shop.call('atelier.createOrder', {
      lines: [{ garment_type: 'Gown', unit_price: 10_000 }],
      ...fields,
      customer_id: fields.customer_id ?? (await till.customer()),
    });

  async function balanceLines({ order }: AtelierOrderDetail): Promise<Line[]> {
    const bill = await shop.call('tradeWork.bill', { kind: 'atelier_order', id: order.id, part: 'balance' });
    return bill.lines as Line[];
  }

  return {
    order,
    scan,
    balanceLines,
    read: ({ order }: AtelierOrderDetail) => shop.call('atelier.order', { id: order.id }),
    readyOrder: async (fields?: Partial<OrderInput>) => scan((await order(fields)).order.order_no, 'ready'),

    /** Sells the orders' balances in one sale. What the payments leave goes on account. */
    async handOver(
      orders: AtelierOrderDetail[],
      payments: Payment[],
      fields?: Parameters<typeof till.sell>[2],
    ) {
      return till.sell((await Promise.all(orders.map(balanceLines))).flat(), payments, fields);
    },

    /** Cloth that costs 500 a unit, with a roll of each length, the oldest first. */
    async cloth(name: string, lengths: number[]): Promise<number> {
      const material = { name, material_kind: 'fabric', cost_price: 500, by_roll: true } as const;
      const { id } = await shop.call('materials.save', material);
      for (const [index, quantity] of lengths.entries()) {
        await shop.call('materials.receiveRoll', {
          product_id: id,
          roll_no: `${name} ${index + 1}`,
          quantity,
          cost_price: 500,
        });
      }
      return id;
    },
  };
}
