import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DeliveryStatus } from '../../../shared/sales/deliveries.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';

let shop: Shop;
let till: Till;

beforeEach(async () => {
  shop = openShop({ modules: ['delivery'] });
  till = tillOf(shop);
  await till.openShifts(['owner']);
});
afterEach(() => shop.close());

const refusal = (key: string) => ({ key: `errors.deliveries.${key}` });
const move = (id: number, status: DeliveryStatus, rider?: string) =>
  shop.call('deliveries.setStatus', { id, status, rider });
const book = () => shop.call('deliveries.create', { contact_name: 'Tom', address: '2 Mill Lane' });

async function saleTo(customer_id?: number): Promise<number> {
  return (await till.sell([till.line(await till.product())], [till.pay('card', 1000)], { customer_id })).sale
    .id;
}

test('a sale goes out once, to its customer, unless that delivery is cancelled', async () => {
  const sale_id = await saleTo(
    await till.customer({ name: 'Amina', phone: '555 0101', address: ' 1 High St ' }),
  );
  const id = await shop.call('deliveries.create', { sale_id });
  expect((await shop.call('deliveries.list')).rows).toMatchObject([
    {
      contact_name: 'Amina',
      phone: '555 0101',
      address: '1 High St',
      receipt_no: 'SALE-000001',
      total: 1000,
    },
  ]);
  await expect(shop.call('deliveries.create', { sale_id })).rejects.toMatchObject(
    refusal('sale_already_going_out_delivery_no'),
  );
  const goingOut = async () => (await shop.call('sales.get', { id: sale_id })).delivery_no;
  expect(await goingOut()).toBe('DEL-000001');
  await move(id, 'cancelled');
  expect(await goingOut()).toBeNull();
  await shop.call('deliveries.create', { sale_id });
  await expect(shop.call('deliveries.create', { sale_id: await saleTo() })).rejects.toMatchObject(
    refusal('who_going'),
  );
});

test('a delivery goes out with a rider, may fail and go again, and then stays delivered', async () => {
  const id = await book();
  await expect(move(id, 'delivered')).rejects.toMatchObject(
    refusal('delivery_d_status_cannot_become_status'),
  );
  await expect(move(id, 'out')).rejects.toMatchObject(refusal('who_taking_enter_rider'));
  await move(id, 'out', 'Kofi');
  await move(id, 'failed');
  expect((await shop.call('deliveries.list', { status: 'open' })).total).toBe(1);
  await move(id, 'out');
  await move(id, 'delivered');
  expect((await shop.call('deliveries.list', { status: 'open' })).total).toBe(0);
  expect((await shop.call('deliveries.list')).rows).toMatchObject([
    { rider: 'Kofi', delivered_at: expect.any(String) },
  ]);
  await expect(shop.call('deliveries.saveDetails', { id })).rejects.toMatchObject(
    refusal('delivery_d_status'),
  );
});

test('a rider learns what is still to be collected, and that a sale was voided', async () => {
  const customer_id = await till.customer({ address: '1 High St' });
  const { sale } = await till.sell([till.line(await till.product())], [till.pay('card', 400)], {
    customer_id,
  });
  await shop.call('deliveries.create', { sale_id: sale.id });
  expect((await shop.call('deliveries.list')).rows).toMatchObject([{ total: 1000, balance_due: 600 }]);
  await till.voidSale(sale.id);
  expect((await shop.call('deliveries.list')).rows).toMatchObject([
    { balance_due: 0, sale_status: 'voided' },
  ]);
});

test('a cashier who sees only their own deliveries cannot move another’s by its id', async () => {
  const id = await book();
  const as = 'cashier';
  expect((await shop.call('deliveries.list', {}, { as })).total).toBe(0);
  await expect(shop.call('deliveries.setStatus', { id, status: 'cancelled' }, { as })).rejects.toMatchObject({
    code: 'forbidden',
  });
});

test('a cashier who sees only their own sales cannot book another’s, which would show them its customer', async () => {
  const customer_id = await till.customer({ address: '1 Quay Street' });
  const { sale } = await till.sell([till.line(await till.product())], [], { customer_id });
  await expect(shop.call('deliveries.create', { sale_id: sale.id }, { as: 'cashier' })).rejects.toMatchObject(
    {
      key: 'errors.visibility.not_yours',
    },
  );
});
