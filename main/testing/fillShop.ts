import { buyerOf } from './buyer.ts';
import type { Shop } from './shop.ts';

/** Name, price in minor units and stock. Some are low, sold out or long-named, as in a real shop. */
const GOODS: Record<string, [name: string, price: number, stock: number][]> = {
  Groceries: [
    ['Basmati Rice 5 kg', 1450, 42],
    ['Olive Oil, Extra Virgin, Cold Pressed, 750 ml Glass Bottle', 1199, 18],
    ['Wild Honey 340 g', 725, 3],
    ['Sea Salt 500 g', 189, 120],
    ['Spaghetti 500 g', 165, 0],
    ['Chopped Tomatoes 400 g', 99, 240],
  ],
  Drinks: [
    ['Ground Coffee 250 g', 649, 35],
    ['Green Tea, 40 Bags', 329, 27],
    ['Orange Juice 1 L', 279, 4],
    ['Sparkling Water 500 ml', 89, 1260],
  ],
  Bakery: [
    ['Sourdough Loaf', 450, 12],
    ['Butter Croissant', 175, 30],
    ['Carrot Cake', 2200, 2],
  ],
  Household: [
    ['Washing-up Liquid', 215, 56],
    ['AA Batteries, Pack of 4', 499, 64],
    ['Electric Kettle', 3499, 7],
    ['Chest Freezer 300 L', 124_900, 1],
  ],
};

const CUSTOMERS = [
  'Amina Yusuf',
  'Daniel Okafor',
  'Priya Raman',
  'María Fernanda de los Santos',
  'Li Wei',
  'Tom Becker',
];
const SUPPLIERS = ['Harbour Wholesale', 'Green Valley Farms', 'Northside Electrical'];

/** The records that `npm run dev` and `npm run look` show, made through the channels as the screens make them. */
export async function fillShop(shop: Shop): Promise<void> {
  await addProducts(shop);
  const group = await shop.call('customerGroups.save', { name: 'Regulars', color: '#0d9488' });
  for (const [index, name] of CUSTOMERS.entries()) {
    await shop.call('customers.save', {
      name,
      phone: `+1 202 555 01${10 + index}`,
      email: `customer${index + 1}@example.com`,
      credit_limit: index % 2 === 0 ? 50_000 : 0,
      customer_group_id: index % 3 === 0 ? group : null,
    });
  }
  if (!shop.app.modules().suppliers) return;
  for (const name of SUPPLIERS) await shop.call('suppliers.save', { name, credit_days: 30 });
  if (shop.app.modules().purchasing) await addPurchases(shop);
}

/** One order that has partly arrived and is partly paid, and a draft. */
async function addPurchases(shop: Shop): Promise<void> {
  const buyer = buyerOf(shop);
  const { rows: products } = await shop.call('products.list', { search: '500' });
  const lines = products.map(({ id, cost_price }) => ({
    product_id: id,
    quantity: 24,
    unit_cost: cost_price,
  }));
  const order = await buyer.order(lines, { supplier_id: 1, warehouse_id: shop.warehouseId });
  await buyer.receive(order, [24], { extra_costs: 250 });
  await buyer.sendBack(order, [2]);
  await shop.call('purchasing.pay', {
    supplier_id: 1,
    purchase_order_id: order.id,
    amount: 500,
    reference: 'TRF-1042',
  });
  await buyer.draft(lines.slice(1), { supplier_id: 2, warehouse_id: shop.warehouseId });
}

async function addProducts(shop: Shop): Promise<void> {
  let barcode = 200_000_100;
  for (const [category_name, goods] of Object.entries(GOODS)) {
    for (const [name, selling_price, opening_stock] of goods) {
      await shop.call('products.save', {
        name,
        category_name,
        barcode: String(++barcode),
        cost_price: Math.round(selling_price * 0.6),
        selling_price,
        opening_stock,
        reorder_level: 5,
      });
    }
  }
  await shop.call('products.save', {
    name: 'Gift Wrapping',
    product_type: 'service',
    track_stock: false,
    cost_price: 0,
    selling_price: 300,
  });
  const shirt = { name: 'Cotton T-shirt', category_name: 'Clothing', cost_price: 600, selling_price: 1500 };
  const { id: product_id } = await shop.call('products.save', shirt);
  for (const size of ['Small', 'Medium', 'Large']) {
    await shop.call('products.saveVariant', {
      product_id,
      name: size,
      attributes: { size },
      opening_stock: 8,
    });
  }
}
