import { describe, expect, it } from 'vitest';

import { Refusal } from '../../testing/cloud/server.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openConnectedComputers } from '../../testing/onlineStore/connectedComputers.ts';
import type { Shop } from '../../testing/shop.ts';

const ANN = { first_name: 'Ann', last_name: 'Lee', email: 'ann@example.com' };

describe('several computers connected to one store', () => {
  it.each([true, false])(
    'take what one of them has made from sync, not from the store (sync reached: %s)',
    async (isReached) => {
      const { shops, store, pass, syncBoth, settle, cloud } = await openConnectedComputers(2, {
        customers: 'both',
      });
      const [maker, other] = shops as [Shop, Shop];
      const { options } = cloud.sync;
      const { network } = options;
      if (!isReached) {
        options.network = () => {
          throw new Refusal(503, 'unavailable');
        };
      }
      const goods = { cost_price: 100, selling_price: 500, category_name: 'Drinks' };
      await maker.call('products.save', { ...goods, name: 'Tea', sku: 'TEA', opening_stock: 4 });
      await maker.call('products.save', { ...goods, name: 'Cap', sku: 'CAP' });
      const [cap] = maker.db.prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'CAP'`).all();
      await maker.call('products.saveVariant', {
        ...{ product_id: cap!.id, name: 'S', sku: 'CAP-S', cost_price: 100, selling_price: 500 },
        ...{ attributes: { Size: 'S' }, opening_stock: 6 },
      });
      await maker.call('customers.save', { name: 'Ann Lee', email: ANN.email });
      await pass(maker);
      expect(store.data.customers.size).toBe(1);
      for (const mode of ['incremental', 'full'] as const) await pass(other, mode);
      options.network = network;
      await settle();
      for (let round = 0; round < 2; round++) await syncBoth();

      for (const { db } of shops) {
        const list = (sql: string) => db.prepare(sql).all().map(Object.values);
        expect({
          products: list('SELECT sku FROM products WHERE id > 0 ORDER BY sku'),
          variants: list('SELECT sku FROM product_variants'),
          categories: list(`SELECT name FROM categories WHERE name = 'Drinks'`),
          customers: list('SELECT name FROM customers WHERE is_walk_in = 0'),
          stock: list('SELECT quantity FROM inventory_levels ORDER BY quantity'),
        }).toEqual({
          products: [['CAP'], ['MUG'], ['TEA']],
          variants: [['CAP-S']],
          categories: [['Drinks']],
          customers: [['Ann Lee']],
          stock: [[4], [6], [10]],
        });
        assertConsistent(db);
      }
      expect([...store.data.products.values()].map(({ sku }) => sku)).toEqual(['MUG', 'CAP', 'CAP-S', 'TEA']);
    },
  );

  it('make one category of a new one in the store', async () => {
    const { shops, store, syncBoth } = await openConnectedComputers(2);
    const { data: web } = store;
    web.saveProduct({ id: web.bySku('MUG')!.id, categories: [web.addCategory('Drinks')] });
    for (let round = 0; round < 2; round++) await syncBoth();
    for (const { db } of shops)
      expect(db.prepare(`SELECT 1 FROM categories WHERE name = 'Drinks'`).all()).toHaveLength(1);
  });
});
