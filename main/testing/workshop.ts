/*
 * Wraps one shop in short helpers that take a production test from products and a bill through a
 * batch to stock on hand. Planning a batch comes before the steps that advance it, move material
 * or complete it, because those take the batch detail as their argument. They use the ids and
 * planned counts in that detail and don't read it afresh.
 */
import type { ChannelInput } from '../ipc/schemas/index.ts';
import type { BatchDetail } from '../services/production/records.ts';
import type { Shop } from './shop.ts';
import { tillOf } from './till.ts';

type Bom = ChannelInput<'production.saveBom'>;
export type Workshop = ReturnType<typeof workshopOf>;

/** Production in tests: everything goes through the channels. */
export function workshopOf(shop: Shop) {
  const till = tillOf(shop);
  const product = async (fields: Partial<ChannelInput<'products.save'>>) => (await till.product(fields)).id;

  return {
    /** Has no cost price and no stock yet, and sells for 12,000. */
    style: (name: string, fields: Partial<ChannelInput<'products.save'>> = {}) =>
      product({ name, cost_price: 0, selling_price: 12_000, opening_stock: 0, ...fields }),

    material: (name: string, cost_price: number, opening_stock = 100) =>
      product({ name, cost_price, selling_price: 0, opening_stock }),

    async variant(
      product_id: number,
      name: string,
      fields: Partial<ChannelInput<'products.saveVariant'>> = {},
    ) {
      await shop.call('products.saveVariant', { product_id, name, ...fields });
      // Takes the highest id as the new variant's, which holds only while nothing else adds a
      // variant in between.
      return till.value('SELECT MAX(id) FROM product_variants');
    },

    /** An item is a component's id and its quantity, or all its fields. */
    async bill(
      product_id: number,
      items: ([number, number] | Bom['items'][number])[],
      fields: Partial<Bom> = {},
    ) {
      // The pair [7, 2] becomes component 7 with quantity 2; a whole item passes unchanged.
      const whole = items.map((item) =>
        Array.isArray(item) ? { component_product_id: item[0], quantity: item[1] } : item,
      );
      return (await shop.call('production.saveBom', { product_id, items: whole, ...fields })).id;
    },

    plan(
      product_id: number,
      pieces: Record<string, number>,
      fields: Partial<ChannelInput<'production.createBatch'>> = {},
    ) {
      // Keys that are whole numbers, such as 38, come first in ascending order, however the caller
      // wrote them.
      const sizes = Object.entries(pieces).map(([size, planned]) => ({ size, planned }));
      return shop.call('production.createBatch', { product_id, sizes, ...fields });
    },

    advance: ({ batch }: BatchDetail, to?: ChannelInput<'production.advance'>['to']) =>
      shop.call('production.advance', { id: batch.id, to }),

    move: (
      { batch }: BatchDetail,
      kind: ChannelInput<'production.material'>['kind'],
      product_id: number,
      quantity: number,
      fields: Partial<ChannelInput<'production.material'>> = {},
    ) => shop.call('production.material', { batch_id: batch.id, kind, product_id, quantity, ...fields }),

    /** Without counts every piece is good. What is short of the plan was rejected. */
    complete: ({ batch, outputs }: BatchDetail, good: number[] = []) =>
      shop.call('production.complete', {
        batch_id: batch.id,
        outputs: outputs.map(({ id, planned }, place) => {
          // Counts match outputs by position: for plans of 10 and 5, [8] gives 8 good and 2
          // rejected, then 5 and 0. A count of 0 stands.
          const produced = good[place] ?? planned;
          return { output_id: id, produced, rejected: planned - produced };
        }),
      }),

    // Sums all the product's rows; TOTAL gives 0 where there are none, and rounding drops
    // floating-point remainders.
    onHand: (productId: number) =>
      till.value('SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = ?', productId),
  };
}
