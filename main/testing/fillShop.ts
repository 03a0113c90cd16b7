/*
 * Fills a shop with the sample data of its trade, then adds records through the same channels that
 * the program uses. Variants and a customer are added to every shop, while purchases, requisitions
 * and cheques depend on which modules are on. The steps run one after another, and the seeding
 * must come first because the purchases need its suppliers and products.
 */
import { buyerOf } from './buyer.ts';
import type { Shop } from './shop.ts';

/**
 * Also the name by which `addPurchases` leaves this product out.
 */
const SHIRT = 'Cotton T-shirt';

/** What `npm run dev` and `npm run look` show: the trade's sample data, and a few records of kinds that it lacks. */
export async function fillShop(shop: Shop): Promise<void> {
  const { suppliers } = await shop.call('demo.seed');
  await addVariants(shop);
  await shop.call('customers.save', {
    name: 'María Fernanda de los Santos',
    email: 'maria@example.com',
    customer_group_id: await shop.call('customerGroups.save', { name: 'Regulars', color: '#0d9488' }),
  });
  // The purchases name supplier 1, so they are skipped when the seeding made no suppliers.
  if (shop.app.modules().purchasing && suppliers > 0) await addPurchases(shop);
  if (shop.app.modules().expenses) await addRequests(shop);
  if (shop.app.modules().cheques) await addCheques(shop);
}

/** One order that has partly arrived and is partly paid, and a draft. */
async function addPurchases(shop: Shop): Promise<void> {
  const buyer = buyerOf(shop);
  const { rows: products } = await shop.call('products.list', {});
  // The shirt already has variants by now, and the lines below name neither a variant nor a batch,
  // so such products are left out.
  const stocked = products.filter(
    ({ track_stock, track_batches, name }) => track_stock && !track_batches && name !== SHIRT,
  );
  const lines = stocked.slice(0, 3).map(({ id, cost_price }) => ({
    product_id: id,
    quantity: 24,
    unit_cost: cost_price,
  }));
  const order = await buyer.order(lines, { supplier_id: 1, warehouse_id: shop.warehouseId });
  // The goods have to arrive before two of them can be sent back.
  await buyer.receive(order, [24], { extra_costs: 250 });
  await buyer.sendBack(order, [2]);
  await shop.call('purchasing.pay', {
    supplier_id: 1,
    purchase_order_id: order.id,
    amount: 500,
    reference: 'TRF-1042',
  });
  await buyer.draft(lines.slice(-2), { supplier_id: 1, warehouse_id: shop.warehouseId });
}

/** Two requisitions that wait, one for the owner and one of the owner's own. */
async function addRequests(shop: Shop): Promise<void> {
  const items = [
    { category_id: 8, description: 'Floor cleaner, 5 L', quantity: 4, unit_amount: 1250 },
    { category_id: 10, description: 'Paper bags', quantity: 500, unit_amount: 6 },
  ];
  const supplies = { title: 'Supplies for the month', reason: 'We are down to the last bottle.', items };
  await shop.call('requisitions.save', { ...supplies, submit: true }, { as: 'manager' });
  // Sent without `as`, unlike the one above, and with no description or quantity for its item.
  await shop.call('requisitions.save', {
    title: 'Repair the shutter',
    items: [{ category_id: 7, unit_amount: 18_000 }],
    submit: true,
  });
}

async function addCheques(shop: Shop): Promise<void> {
  const bank = { name: 'Current account', bank_name: 'Harbour Bank', account_number: '20451187' };
  // Saved first, because the issued cheque below names this account. The received one names none.
  const { id: bank_account_id } = await shop.call('cheques.saveBankAccount', bank);
  const cheque = { purpose: 'other', party_name: 'Market Street Properties' } as const;
  await shop.call('cheques.record', {
    ...cheque,
    direction: 'received',
    cheque_no: '100231',
    amount: 25_000,
  });
  await shop.call('cheques.record', {
    ...cheque,
    direction: 'issued',
    cheque_no: '000412',
    amount: 90_000,
    bank_account_id,
  });
}

async function addVariants(shop: Shop): Promise<void> {
  const shirt = { name: SHIRT, category_name: 'Clothing', cost_price: 600, selling_price: 1500 };
  // The product must exist before its sizes, which refer to it by id. They give no price of their
  // own, and each opens with 8 in stock, 24 in all.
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
