/*
 * Follows deliveries from booking to the door, and above all how many goods are still to go when
 * customers give some back in between. Each test opens a shop with the delivery module and a shift
 * for the owner. Most of the arithmetic is checked from two sides: what a sale or a delivery still
 * lists, and how much sold stock is still waiting on the premises. Refunds take their quantities
 * by the position of the sale's lines, so `[0, 1]` gives back one of the second line.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DeliveryStatus } from '../../../shared/sales/deliveries.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addRole, personWithRole } from '../../testing/staff.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';

let shop: Shop;
let till: Till;

beforeEach(async () => {
  shop = openShop({ modules: ['delivery'] });
  till = tillOf(shop);
  await till.openShifts(['owner']);
});
afterEach(() => shop.close());

/**
 * Spares the tests the common start of the error keys.
 */
const refusal = (key: string) => ({ key: `errors.deliveries.${key}` });
const move = (id: number, status: DeliveryStatus, rider?: string) =>
  shop.call('deliveries.setStatus', { id, status, rider });
/**
 * A delivery with no sale behind it, for tests that are only about its status or who may see it.
 */
const book = () => shop.call('deliveries.create', { contact_name: 'Tom', address: '2 Mill Lane' });
/** What a count leaves out, since it is sold and still here. */
const waiting = async ({ id }: Goods) =>
  (await shop.call('inventory.stockAt', { product_ids: [id], warehouse_ids: [shop.warehouseId] }))[0]!.sold;

/**
 * Leaving out the customer gives a sale with no address to send it to.
 */
async function saleTo(customer_id?: number): Promise<number> {
  return (await till.sell([till.line(await till.product())], [till.pay('card', 1000)], { customer_id })).sale
    .id;
}

test('a sale goes out once, to its customer, unless that delivery is cancelled', async () => {
  // The spaces around the address are there on purpose: the delivery has to show it trimmed.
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
  // The sale shows the number of its delivery only while that one stands, so cancelling clears it
  // and the sale can be booked again.
  const goingOut = async () => (await shop.call('sales.get', { id: sale_id })).delivery_no;
  expect(await goingOut()).toBe('DEL-000001');
  await move(id, 'cancelled');
  expect(await goingOut()).toBeNull();
  await shop.call('deliveries.create', { sale_id });
  // Neither the sale nor the request says who gets the goods, so the booking is refused.
  await expect(shop.call('deliveries.create', { sale_id: await saleTo() })).rejects.toMatchObject(
    refusal('who_going'),
  );
});

test('a sale goes out on several days, each time with what was chosen, until nothing is left', async () => {
  const [sofa, chair] = [await till.product({ opening_stock: 5 }), await till.product({ opening_stock: 9 })];
  const sold = await till.sell([till.line(sofa), till.line(chair, 4)], [till.pay('card', 5000)]);
  const deliver = (goods?: [Goods, number][]) =>
    shop.call('deliveries.create', {
      contact_name: 'Tom',
      address: '2 Mill Lane',
      sale_id: sold.sale.id,
      goods: goods?.map(([{ id }, quantity]) => ({ product_id: id, quantity })),
    });
  const detail = () => shop.call('sales.get', { id: sold.sale.id });
  const left = async () => (await detail()).to_deliver.map(({ quantity }) => quantity);

  const first = await deliver([
    [sofa, 1],
    [chair, 1],
  ]);
  // Of 1 sofa and 4 chairs, the sofa and one chair are booked, so 3 chairs are left. The sale has
  // no delivery number as long as something is still to be booked.
  expect([await left(), (await detail()).delivery_no]).toEqual([[3], null]);
  // Booking alone moves nothing: the goods count as waiting until their delivery goes out.
  expect([await waiting(sofa), await waiting(chair)]).toEqual([1, 4]);
  expect((await detail()).last_sent_to).toMatchObject({ name: 'Tom', address: '2 Mill Lane' });
  await expect(deliver([[chair, 4]])).rejects.toMatchObject(refusal('only_left'));
  await expect(deliver([[sofa, 0]])).rejects.toMatchObject(refusal('nothing_goes'));
  await move(first, 'out', 'Kofi');
  expect([await waiting(sofa), await waiting(chair)]).toEqual([0, 3]);

  // The chair that was delivered was broken, and the other three still go.
  await till.refund(sold, [0, 1], { restock: false });
  // Without a list of goods, a delivery takes all that is left, here the 3 chairs.
  await deliver();
  expect([await waiting(sofa), await waiting(chair)]).toEqual([0, 3]);
  expect([await left(), (await detail()).delivery_no]).toEqual([[], 'DEL-000002']);
  const goods = async () =>
    (await shop.call('deliveries.list')).rows.map((delivery) =>
      delivery.goods?.map(({ quantity }) => quantity),
    );
  // The newest delivery comes first in the list.
  expect(await goods()).toEqual([[3], [1, 1]]);
  await expect(deliver()).rejects.toMatchObject(refusal('sale_already_going_out_delivery_no'));

  // One of the three is given up before it has left.
  await till.refund(sold, [0, 1]);
  // Only the delivery that is still here shrinks, from 3 chairs to 2. The one that has left keeps
  // what it took.
  expect(await goods()).toEqual([[2], [1, 1]]);
});

test('what a customer gives up before it has left isn’t delivered, though some of it had been', async () => {
  const chair = await till.product({ opening_stock: 9 });
  const sold = await till.sell([till.line(chair, 6)], [till.pay('card', 6000)]);
  const sale_id = sold.sale.id;
  const goods = [{ product_id: chair.id, quantity: 4 }];
  const first = await shop.call('deliveries.create', {
    contact_name: 'Tom',
    address: '2 Mill Lane',
    sale_id,
    goods,
  });
  const detail = () => shop.call('sales.get', { id: sale_id });
  // Booked goods don't count as partly delivered until they have gone out.
  expect((await detail()).partly_delivered).toEqual([]);
  await move(first, 'out', 'Kofi');
  expect((await detail()).partly_delivered).toMatchObject([{ product_id: chair.id }]);

  // The chair given back is one of the 4 that went out, so the 2 that never left are still owed to
  // the customer.
  await till.refund(sold, [1], { never_delivered: false });
  expect([await waiting(chair), (await detail()).to_deliver]).toMatchObject([2, [{ quantity: 2 }]]);
  // Now the 2 chairs still here are given up. Nothing waits any more, and the sale shows its one
  // delivery as the last word.
  await till.refund(sold, [2], { never_delivered: true });
  expect([await waiting(chair), await detail()]).toMatchObject([
    0,
    { to_deliver: [], partly_delivered: [], delivery_no: 'DEL-000001' },
  ]);
});

test('what a customer gives up before any of it has left isn’t delivered, though other goods had been', async () => {
  const [beer, wine] = [await till.product(), await till.product()];
  const sold = await till.sell([till.line(beer), till.line(wine, 4)], [till.pay('card', 5000)]);
  const sale_id = sold.sale.id;
  const deliver = (product: Goods, quantity: number) =>
    shop.call('deliveries.create', {
      contact_name: 'Tom',
      address: '2 Mill Lane',
      sale_id,
      goods: [{ product_id: product.id, quantity }],
    });
  await move(await deliver(beer, 1), 'out', 'Kofi');
  // Nothing says whether this bottle had been delivered, but no wine has left yet, so it comes off
  // what is still to go: 4 less 1 leaves the 3 that are sent next.
  await till.refund(sold, [0, 1]);
  await move(await deliver(wine, 3), 'out', 'Kofi');
  expect([await waiting(wine), (await shop.call('sales.get', { id: sale_id })).to_deliver]).toEqual([0, []]);
});

test('what a customer gives up after a driver found nobody isn’t delivered', async () => {
  const chair = await till.product();
  const sold = await till.sell([till.line(chair, 10)], [till.pay('card', 10_000)]);
  const sale_id = sold.sale.id;
  const goods = [{ product_id: chair.id, quantity: 4 }];
  const to = { contact_name: 'Tom', address: '2 Mill Lane' };
  const first = await shop.call('deliveries.create', { ...to, sale_id, goods });
  await move(first, 'out', 'Kofi');
  await move(first, 'failed');
  await till.refund(sold, [2]);
  // The failed delivery still holds its 4 chairs. The 2 given up come off the 6 that were never
  // booked, which leaves 4.
  expect((await shop.call('sales.get', { id: sale_id })).to_deliver).toMatchObject([{ quantity: 4 }]);
});

test('of two deliveries that were booked before some crates were given up, each takes what is left, whichever leaves first', async () => {
  const crate = await till.product();
  const sold = await till.sell([till.line(crate, 6)], [till.pay('card', 6000)]);
  const deliver = (quantity: number) =>
    shop.call('deliveries.create', {
      contact_name: 'Tom',
      address: '2 Mill Lane',
      sale_id: sold.sale.id,
      goods: [{ product_id: crate.id, quantity }],
    });
  // Together the two bookings cover all 6 crates, so anything given back has to come out of one of
  // them.
  const [first, second] = [await deliver(2), await deliver(4)];
  const goods = async () =>
    (await shop.call('deliveries.list')).rows.map((delivery) => delivery.goods?.[0]?.quantity);
  await till.refund(sold, [3]);
  await move(second, 'out', 'Kofi');
  // After 3 are given up, 3 are left. The earlier booking keeps its 2 and the later one leaves
  // with 1 instead of 4, even though it goes first.
  expect([await waiting(crate), await goods()]).toEqual([2, [1, 2]]);
  await till.refund(sold, [1], { never_delivered: true });
  // Another crate that never left is given up. It can only come from the booking still here, which
  // drops from 2 to 1.
  expect([await waiting(crate), await goods()]).toEqual([1, [1, 1]]);
  await move(first, 'out', 'Kofi');
  expect([await waiting(crate), await goods()]).toEqual([0, [1, 1]]);
});

test('a delivery goes out with a rider, may fail and go again, and then stays delivered', async () => {
  const id = await book();
  await expect(move(id, 'delivered')).rejects.toMatchObject(
    refusal('delivery_d_status_cannot_become_status'),
  );
  await expect(move(id, 'out')).rejects.toMatchObject(refusal('who_taking_enter_rider'));
  await move(id, 'out', 'Kofi');
  await move(id, 'failed');
  // A failed delivery still counts as open, since it may go out again.
  expect((await shop.call('deliveries.list', { status: 'open' })).total).toBe(1);
  // No rider is named the second time: the one from the first attempt stays on the delivery, as
  // the list shows below.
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

test('a rider, who can’t open the sale, learns what to take, and leaves without the goods that were given back', async () => {
  const [sofa, chair] = [await till.product(), await till.product()];
  const sold = await till.sell([till.line(sofa), till.line(chair, 4)], [till.pay('card', 5000)]);
  await shop.call('deliveries.create', {
    contact_name: 'Tom',
    address: '2 Mill Lane',
    sale_id: sold.sale.id,
  });
  // Read before the refund, to show that a delivery of the whole sale lists no goods for somebody
  // who can open the sale.
  const [whole] = (await shop.call('deliveries.list')).rows;
  const rider = (await personWithRole(shop, 'dispatch_rider')) as ShopPerson;
  const [forRider] = (await shop.call('deliveries.list', undefined, { as: rider })).rows;
  expect(forRider!.goods).toMatchObject([
    { name: sofa.name, quantity: 1 },
    { name: chair.name, quantity: 4 },
  ]);
  await till.refund(sold, [1, 1]);
  const [rest] = (await shop.call('deliveries.list')).rows;
  // Once something is given back, the goods are listed for the owner too. The sofa stays in the
  // list with 0 rather than dropping out of it.
  expect([whole!.goods, rest!.goods?.map(({ quantity }) => quantity)]).toEqual([null, [0, 3]]);
});

test('goods that were called off before anything left go with none of several deliveries', async () => {
  const crate = await till.product({ opening_stock: 20 });
  const customer_id = await till.customer({ address: '1 High St' });
  const sold = await till.sell([till.line(crate, 12)], [], { customer_id });
  const send = (quantity: number) =>
    shop.call('deliveries.create', { sale_id: sold.sale.id, goods: [{ product_id: crate.id, quantity }] });
  const first = await send(7);
  await send(3);
  await till.refund(sold, [4]);
  const taken = async () =>
    (await shop.call('deliveries.list')).rows.map(({ goods }) => goods![0]!.quantity).reverse();
  // Of 12 crates, 8 are left after the refund. The first delivery keeps its 7 and the second is
  // cut from 3 to 1, so no crate is free for a third.
  expect(await taken()).toEqual([7, 1]);
  await expect(send(1)).rejects.toThrow();

  await shop.call('deliveries.setStatus', { id: first, status: 'out', rider: 'Tom' });
  expect(await taken()).toEqual([7, 1]);
  // One of the seven may have come back, so the last one still goes.
  await till.refund(sold, [1]);
  expect([await taken(), await waiting(crate)]).toEqual([[7, 1], 1]);
});

test('goods that two computers book for delivery go out once', async () => {
  // These shops are separate from the one that `beforeEach` opens, so the test has to close them
  // itself.
  const business = await openSyncedShops(2, { modules: ['delivery'] });
  const [counter, office] = business.shops as [Shop, Shop];
  const desk = tillOf(counter);
  await desk.openShifts(['owner']);
  const customer_id = await desk.customer({ address: '1 High St' });
  await desk.sell([desk.line(await desk.product())], [desk.pay('card', 1000)], { customer_id });
  await business.settle();
  // Both bookings are made between two rounds of syncing, so neither computer knows of the other's
  // when it makes its own.
  for (const one of [counter, office])
    await one.call('deliveries.create', { sale_id: tillOf(one).value<number>('SELECT id FROM sales') });
  await business.settle();
  // The expected array has one entry, so a second delivery left on either computer would fail
  // here.
  for (const one of [counter, office])
    expect((await one.call('deliveries.list')).rows).toMatchObject([{ address: '1 High St' }]);
  await business.close();
});

test('a rider learns what is still to be collected, and that a sale was voided', async () => {
  const customer_id = await till.customer({ address: '1 High St' });
  const { sale } = await till.sell([till.line(await till.product())], [till.pay('card', 400)], {
    customer_id,
  });
  await shop.call('deliveries.create', { sale_id: sale.id });
  // Of the 1000, 400 was paid by card, which leaves 600 to collect at the door.
  expect((await shop.call('deliveries.list')).rows).toMatchObject([{ total: 1000, balance_due: 600 }]);
  await till.voidSale(sale.id);
  expect((await shop.call('deliveries.list')).rows).toMatchObject([
    { balance_due: 0, sale_status: 'voided' },
  ]);
});

test('whoever relieves a colleague at the till sends out what that one has booked, unless they see only their own', async () => {
  const id = await book();
  // This role may view and make sales but sees only its own, so the owner's delivery is neither
  // listed nor open to change. The cashier below can do both.
  await addRole(shop, 'packer', ['sale.view', 'sale.create']);
  const as = 'packer' as ShopPerson;
  expect((await shop.call('deliveries.list', {}, { as })).total).toBe(0);
  await expect(shop.call('deliveries.setStatus', { id, status: 'cancelled' }, { as })).rejects.toMatchObject({
    code: 'forbidden',
  });
  await shop.call('deliveries.setStatus', { id, status: 'out', rider: 'Femi' }, { as: 'cashier' });
  const { rows } = await shop.call('deliveries.list', {}, { as: 'cashier' });
  expect(rows).toMatchObject([{ id, status: 'out', rider: 'Femi' }]);
});

test('a cashier who sees only their own sales cannot book another’s, which would show them its customer', async () => {
  const customer_id = await till.customer({ address: '1 Quay Street' });
  const { sale } = await till.sell([till.line(await till.product())], [], { customer_id });
  // The sale was made by the owner. Booking it would copy the customer's name and address onto a
  // delivery that the cashier can read.
  await expect(shop.call('deliveries.create', { sale_id: sale.id }, { as: 'cashier' })).rejects.toMatchObject(
    {
      key: 'errors.visibility.not_yours',
    },
  );
});
