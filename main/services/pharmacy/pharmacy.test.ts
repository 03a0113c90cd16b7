/*
 * Exercises the pharmacy through the same channels that the screens call, from preparing an order
 * to billing, selling, refunding and reading the register. A helper stocks a medicine with batches
 * whose expiry is counted in days from today, and others prepare an order, fetch its bill and
 * shorten the register to a few columns. Most expectations follow tablets from batch to register
 * and back. The last two tests run two synced shops instead of the shared one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { personWithRole } from '../../testing/staff.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Goods, type Line, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';

const PRESCRIPTION = { prescriber: 'Dr Eze', prescription_no: 'P-1' };
let shop: Shop;
let till: Till;

beforeEach(async () => {
  shop = openShop({ type: 'pharmacy' });
  till = tillOf(shop);
  await till.openShifts(['owner']);
});
// The database must be consistent after the test too, so a test can fail here although its own
// expectations held. The check needs the shop still open.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/** Its batches are given by number, as [quantity, days to expiry]. */
async function medicine(
  batches: Record<string, [number, number | null]>,
  fields: Partial<ChannelInput<'products.save'>> = {},
) {
  // With no opening stock, all of the medicine lies in the batches given. The fields come last so
  // that a test can override these defaults.
  const product = await till.product({
    track_batches: true,
    track_expiry: true,
    opening_stock: 0,
    ...fields,
  });
  for (const [batch_no, [quantity, days]] of Object.entries(batches)) {
    // 0 is a batch that expires today, -1 one that expired yesterday, and null one without a date.
    const expiry_date = days === null ? null : addDays(today(), days);
    await shop.call('products.saveBatch', { product_id: product.id, batch_no, quantity, expiry_date });
  }
  return product;
}

/**
 * The fields are spread after lines, so a test that passes its own lines replaces the single one
 * built here.
 */
const prepare = ({ id }: Goods, quantity: number, fields: Partial<ChannelInput<'pharmacy.prepare'>> = {}) =>
  shop.call('pharmacy.prepare', { lines: [{ product_id: id, quantity }], ...fields });
/**
 * Fetches the cart lines of an order as the till would, on the computer given by at.
 */
const billed = async (id: number, at = shop) =>
  (await at.call('tradeWork.bill', { kind: 'dispense', id, part: 'charge' })).lines as Line[];
/**
 * The register lists the newest first; reversing it lets the expectations read in the order of
 * dispensing.
 */
const registered = async (at = shop) =>
  (await at.call('pharmacy.register')).rows
    .map((line) => [line.prescription_no, line.batch_no, line.quantity])
    .reverse();

// Ten are asked of four batches of 2. With expiry tracked, the expired batch is left out and the
// undated one comes last: 6 are found and 4 lack. Without it, all 8 are taken in the order they
// were saved, and 2 lack.
test.each([
  { track_expiry: true, taken: ['today', 'later', 'undated'], shortfall: 4 },
  { track_expiry: false, taken: ['undated', 'later', 'expired', 'today'], shortfall: 2 },
])('with track_expiry $track_expiry the plan takes $taken', async ({ track_expiry, taken, shortfall }) => {
  const { id } = await medicine(
    { undated: [2, null], later: [2, 90], expired: [2, -1], today: [2, 0] },
    { track_expiry },
  );
  const [plan] = await shop.call('pharmacy.fefoPlan', { lines: [{ product_id: id, quantity: 10 }] });
  expect([plan?.allocations.map(({ batch_no }) => batch_no), plan?.shortfall]).toEqual([taken, shortfall]);
});

test('a missing prescription is refused first, then stock that has expired', async () => {
  const codeine = await medicine({ old: [5, -1], fresh: [1, 30] }, { name: 'Codeine', is_restricted: true });
  // This request has both faults, a blank prescriber and too little good stock, and the error must
  // be the one about the prescription.
  await expect(prepare(codeine, 3, { ...PRESCRIPTION, prescriber: ' ' })).rejects.toMatchObject({
    params: { restricted: 'Codeine' },
  });
  // Only the 1 fresh tablet counts towards the 3 wanted, so 2 lack although 5 expired ones are on
  // the shelf.
  await expect(prepare(codeine, 3, PRESCRIPTION)).rejects.toMatchObject({
    params: { short_name: 'Codeine', shortfall: '2' },
  });
  // The refused attempts must leave no order behind.
  expect((await shop.call('pharmacy.orders')).total).toBe(0);
});

test('a batch that expires while the order lies in the cart is not sold', async () => {
  const lines = await billed((await prepare(await medicine({ A: [5, 0] }), 1)).id);
  // The batch was good when the order was prepared and billed, so the refusal below can only come
  // from a new check at the sale.
  shop.db.prepare('UPDATE product_batches SET expiry_date = ?').run(addDays(today(), -1));
  await expect(till.sell(lines, [till.pay('cash', 1000)])).rejects.toMatchObject({
    key: 'errors.pharmacy.not_enough_unexpired_stock_short_name',
  });
});

test('the customer pays what their group does at the till, with the tax on top', async () => {
  const rates = await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 10 });
  const tax_rate_id = rates.find(({ name }) => name === 'VAT')!.id;
  const syrup = await medicine({ A: [5, 30] }, { tax_rate_id });
  const customer_group_id = await shop.call('customerGroups.save', { name: 'Staff' });
  const prices = [{ group_id: customer_group_id, price: 800 }];
  await shop.call('customerGroups.setPrices', { product_id: syrup.id, prices });
  const customer_id = await till.customer({ customer_group_id });
  const order = await prepare(syrup, 2, { customer_id });
  // Two at the group's 800 make 1600, and 10% tax brings that to 1760. Without a customer the
  // price is 1000, so 2000 becomes 2200.
  expect([order.total, (await prepare(syrup, 2)).total]).toEqual([1760, 2200]);
  const sold = await till.sell(await billed(order.id), [till.pay('cash', 1760)], { customer_id });
  // The group's price is the price of the line itself, so no discount shows on the sale.
  expect(sold.sale).toMatchObject({ total: 1760, discount_total: 0 });
});

test('a kit is short of as many as its parts lack', async () => {
  const tablets = await medicine({ old: [5, -1], fresh: [7, 30] });
  const bundle_items = [{ component_product_id: tablets.id, quantity: 3 }];
  const kit = await till.product({ name: 'Travel kit', product_type: 'bundle', bundle_items });
  const short = async (quantity: number) =>
    (await shop.call('pharmacy.fefoPlan', { lines: [{ product_id: kit.id, quantity }] }))[0]?.shortfall;
  // The 7 good tablets fill two kits of 3, with one tablet over. Two kits lack nothing, three lack
  // 1 and nine lack 7. Counting the expired 5 would make four kits.
  expect([await short(2), await short(3), await short(9)]).toEqual([0, 1, 7]);
  await expect(prepare(kit, 3)).rejects.toMatchObject({
    params: { short_name: 'Travel kit', shortfall: '1' },
  });
});

test('a kit needs the prescription of the medicine in it, and the register names that', async () => {
  const codeine = await medicine(
    { old: [5, -1], A: [1, 10], B: [9, 20] },
    { name: 'Codeine', is_restricted: true },
  );
  const syrup = await medicine({ S: [20, 30] }, { name: 'Syrup' });
  const kit = await till.product({
    name: 'Cough kit',
    product_type: 'bundle',
    bundle_items: [codeine, syrup].map(({ id }) => ({ component_product_id: id, quantity: 2 })),
  });
  // A kit put straight into the cart has no order behind it, so it is refused because of the
  // medicine inside.
  await expect(till.sell([till.line(kit)], [till.pay('cash', 1000)])).rejects.toMatchObject({
    key: 'errors.pharmacy.restricted_needs_prescription',
  });
  // The error names the kit, which is what was asked for, and not its component.
  await expect(prepare(kit, 1)).rejects.toMatchObject({ params: { restricted: 'Cough kit' } });

  const lines = [
    { product_id: kit.id, quantity: 3 },
    { product_id: syrup.id, quantity: 2 },
  ];
  // Three kits need 6 codeine: 1 comes from A, which expires first, and 5 from B. The syrup inside
  // the kits gets no line in the register; the Syrup line there is the 2 ordered separately.
  const order = await shop.call('pharmacy.prepare', { lines, ...PRESCRIPTION });
  const sold = await till.sell(await billed(order.id), [till.pay('cash', 5000)]);
  const names = async () =>
    (await shop.call('pharmacy.register')).rows.map((row) => [row.product_name, row.batch_no, row.quantity]);
  expect(await names()).toEqual([
    ['Syrup', 'S', 2],
    ['Codeine', 'B', 5],
    ['Codeine', 'A', 1],
    ['Cough kit', null, 3],
  ]);
  // A medicine that needs no prescription any more came from the register all the same.
  shop.db.prepare('UPDATE products SET is_restricted = 0 WHERE id = ?').run(codeine.id);
  // One kit brings back 2 codeine. The first goes to A, whose line disappears, and the second to
  // B, which falls from 5 to 4.
  await till.refund(sold, [1, 1]);
  expect(await names()).toEqual([
    ['Syrup', 'S', 1],
    ['Codeine', 'B', 4],
    ['Cough kit', null, 2],
  ]);
});

test('a bundle hands over no expired goods', async () => {
  const syrup = await medicine({ old: [5, -1], fresh: [1, 10] }, { name: 'Syrup' });
  const items = [{ component_product_id: syrup.id, quantity: 1 }];
  const pack = await till.product({ product_type: 'bundle', bundle_items: items });
  // Two packs need 2 syrups and only 1 has not expired, so picked is 1.
  await expect(till.sell([till.line(pack, 2)], [till.pay('cash', 2000)])).rejects.toMatchObject({
    params: { p_name: 'Syrup', picked: '1' },
  });
  await till.sell([till.line(pack)], [till.pay('cash', 1000)]);
  // The one pack must have used up the fresh batch and not touched the old one.
  expect(till.value(`SELECT quantity FROM product_batches WHERE batch_no = 'fresh'`)).toBe(0);
});

test('two prescriptions and a plain line of one medicine each keep their own batches in the register', async () => {
  const syrup = await medicine({ A: [3, 10], B: [10, 20] });
  const first = await prepare(syrup, 3, { prescription_no: 'P-1' });
  const second = await prepare(syrup, 4, { prescription_no: 'P-2' });
  // The plain line comes first and takes 1 of the 3 in A. That leaves 2 of A and 1 of B for the
  // first prescription, and 4 of B for the second. The plain line has no order and is not in the
  // register.
  const lines = [till.line(syrup), ...(await billed(first.id)), ...(await billed(second.id))];
  const sold = await till.sell(lines, [till.pay('cash', 8000)]);
  expect(await registered()).toEqual([
    ['P-1', 'A', 2],
    ['P-1', 'B', 1],
    ['P-2', 'B', 4],
  ]);

  // All 3 of the first prescription go back as 2 to A and 1 to B, and 1 of the second goes to B. B
  // was down to 5, so it ends at 7, and A ends at 2.
  await till.refund(sold, [0, 3, 1]);
  expect(await registered()).toEqual([['P-2', 'B', 3]]);
  const left = shop.db.prepare('SELECT batch_no, quantity FROM product_batches ORDER BY batch_no').all();
  expect(left).toEqual([
    { batch_no: 'A', quantity: 2 },
    { batch_no: 'B', quantity: 7 },
  ]);
  // An order returned in full awaits payment again, while one returned in part stays paid and
  // keeps its receipt.
  expect((await shop.call('pharmacy.orders')).rows).toMatchObject([
    { id: first.id, status: 'awaiting_payment' },
    { id: second.id, status: 'paid', receipt_no: sold.sale.receipt_no },
  ]);
  await expect(shop.call('pharmacy.cancelOrder', { id: second.id })).rejects.toMatchObject({
    key: 'errors.pharmacy.order_already_paid',
  });
});

test('the register shows what stayed with the patient', async () => {
  const [codeine, diazepam] = [await medicine({ A: [3, 10], B: [9, 20] }), await medicine({ C: [5, 10] })];
  const { id } = await prepare(codeine, 4, {
    prescription_no: 'P-1',
    lines: [
      { product_id: codeine.id, quantity: 4 },
      { product_id: diazepam.id, quantity: 1 },
    ],
  });
  const sold = await till.sell(await billed(id), [till.pay('cash', 5000)]);
  // The 4 tablets were 3 of A and 1 of B. Returns use up the first batch first, so 2 back leave 1
  // of each, and the single tablet of the other medicine leaves no line.
  await till.refund(sold, [2, 1]);
  expect(await registered()).toEqual([
    ['P-1', 'A', 1],
    ['P-1', 'B', 1],
  ]);
  // The last 2 come from both batches, which empties the register.
  await till.refund(sold, [2, 0]);
  expect(await registered()).toEqual([]);
});

test('two strengths of a medicine are two lines of the register, and a return leaves the other one', async () => {
  const amoxi = await till.product({ name: 'Amoxicillin', opening_stock: 0 });
  const strengths = [await till.variant(amoxi, '250 mg'), await till.variant(amoxi, '500 mg')];
  // Both lines share a product id, so only the variant tells them apart.
  const lines = strengths.map((variant_id) => ({ product_id: amoxi.id, variant_id, quantity: 2 }));
  const { id } = await shop.call('pharmacy.prepare', { lines });
  const sold = await till.sell(await billed(id), [till.pay('cash', 4000)]);
  const shown = async () =>
    (await shop.call('pharmacy.register')).rows.map((line) => [line.product_name, line.quantity]);
  expect(await shown()).toEqual([
    ['Amoxicillin · 500 mg', 2],
    ['Amoxicillin · 250 mg', 2],
  ]);
  // The second line of the sale is the 500 mg one, and only its quantity may fall.
  await till.refund(sold, [0, 1]);
  expect(await shown()).toEqual([
    ['Amoxicillin · 500 mg', 1],
    ['Amoxicillin · 250 mg', 2],
  ]);
});

test('the register names who dispensed, and is searched, sorted and narrowed to restricted medicines', async () => {
  const lines = [
    { product_id: (await till.product({ name: 'Tramadol', is_restricted: true })).id, quantity: 1 },
    {
      product_id: (await till.product({ name: 'Zinc', track_stock: false })).id,
      quantity: 2,
      unit_price: 1000,
    },
  ];
  const order = await shop.call('pharmacy.prepare', { lines, ...PRESCRIPTION });
  await till.openShifts(['cashier']);
  // The owner prepared the order and the cashier takes the money, so the two names differ and the
  // register must show the first.
  await till.sell(await billed(order.id), [till.pay('cash', 3000)], { as: 'cashier' });
  const [dispensed] = (await shop.call('pharmacy.register')).rows;
  expect(dispensed?.user_name).toBe(order.user_name);
  const names = async (query: ChannelInput<'pharmacy.register'>) =>
    (await shop.call('pharmacy.register', query)).rows.map(({ product_name }) => product_name);
  expect(await names({ from: today(), to: today() })).toEqual(['Zinc', 'Tramadol']);
  // The search matches the prescriber, whom both lines share, so the changed sequence comes from
  // sorting by name.
  expect(await names({ sort: 'product_name', search: 'eze' })).toEqual(['Tramadol', 'Zinc']);
  expect(await names({ restrictedOnly: true })).toEqual(['Tramadol']);
});

test('the register tells a storekeeper what was dispensed, and not to whom', async () => {
  const { id } = await prepare(await till.product({ name: 'Tramadol', is_restricted: true }), 1, {
    ...PRESCRIPTION,
    patient_name: 'Ngozi',
  });
  await till.sell(await billed(id), [till.pay('cash', 1000)]);
  const as = (await personWithRole(shop, 'warehouse_staff')) as ShopPerson;
  const read = async (person: ShopPerson, search = '') =>
    (await shop.call('pharmacy.register', { search }, { as: person })).rows.map((line) => line.patient_name);
  // The owner finds the line by the patient's name. The storekeeper sees the line with the name
  // blanked, and a search for the name gives no rows, since a hit would reveal who the patient
  // was.
  expect([await read('owner', 'Ngozi'), await read(as), await read(as, 'Ngozi')]).toEqual([
    ['Ngozi'],
    [null],
    [],
  ]);
});

test('the stock ledger tells a storekeeper what was sold, and not to whom', async () => {
  const cream = await till.product();
  const customer_id = await till.customer({ name: 'Ngozi' });
  const sold = await till.sell([till.line(cream)], [till.pay('cash', 1000)], { customer_id });
  await till.refund(sold, [1]);
  const keeper = (await personWithRole(shop, 'warehouse_staff')) as ShopPerson;
  const named = async (as: ShopPerson) => {
    const answers = [
      await shop.call('inventory.movements', {}, { as }),
      await shop.call('inventory.stockHistory', { productId: cream.id, from: today(), to: today() }, { as }),
    ];
    // Splitting at the name and subtracting 1 counts how often it occurs anywhere in the answer,
    // whatever field holds it.
    return answers.map((answer) => JSON.stringify(answer).split('Ngozi').length - 1);
  };
  // The sale and its refund each carry the customer once, so the owner sees the name twice in both
  // answers.
  expect([await named('owner'), await named(keeper)]).toEqual([
    [2, 2],
    [0, 0],
  ]);
});

test('an order whose medicine was deleted is still listed at the till, and refused there', async () => {
  const gone = await till.product({ track_stock: false });
  const { id } = await prepare(gone, 2, { patient_name: 'Ngozi' });
  await shop.call('products.delete', { id: gone.id });
  // The order has no customer, so the patient's name is shown in that place. The amount is 2 at
  // 1000, although the product is gone.
  expect(await shop.call('tradeWork.open', {})).toMatchObject([{ customer_name: 'Ngozi', amount_due: 2000 }]);
  // Billing prices the order from the catalogue, so it needs the product that the list could do
  // without.
  await expect(billed(id)).rejects.toMatchObject({ key: 'errors.missing.product' });
});

// The horizon of 7.4 days is taken as 7, which leaves out D at 8 days. B expires today and still
// counts as expiring, with 0 days left. The four batches hold 4 in all, the expired one included,
// and a stock equal to the reorder level is already low.
test('the expiry desk tells expired batches from expiring ones, and lists low restricted medicines', async () => {
  await medicine(
    { A: [1, -1], B: [1, 0], C: [1, 7], D: [1, 8] },
    { name: 'Codeine', is_restricted: true, reorder_level: 4 },
  );
  // This one has no stock, but no reorder level is set for it here, and it must not be listed.
  await medicine({}, { is_restricted: true });
  expect(await shop.call('pharmacy.alerts', { withinDays: 7.4 })).toMatchObject({
    horizon_days: 7,
    expired: [{ batch_no: 'A' }],
    expiring: [
      { batch_no: 'B', days_left: 0 },
      { batch_no: 'C', days_left: 7 },
    ],
    restricted_low: [{ name: 'Codeine', quantity: 4 }],
  });
});

test('another computer bills the same medicine, and a return made elsewhere leaves its register', async () => {
  const business = await openSyncedShops(2, { type: 'pharmacy' });
  try {
    const [counter, desk] = business.shops as [Shop, Shop];
    const [counterTill, deskTill] = [tillOf(counter), tillOf(desk)];
    const { id: product_id } = await counterTill.product({ name: 'Zinc', track_stock: false });
    await counter.call('pharmacy.prepare', { lines: [{ product_id, quantity: 2 }] });
    await business.settle();

    const lines = await billed(deskTill.value('SELECT id FROM dispense_orders'), desk);
    expect(lines[0]?.product_id).toBe(deskTill.value(`SELECT id FROM products WHERE name = 'Zinc'`));
    // The same product has a different id on each computer, so the bill is right only if the item
    // was found by its uuid.
    expect(lines[0]?.product_id).not.toBe(product_id);
    for (const each of [counterTill, deskTill]) await each.openShifts(['owner']);
    await deskTill.sell(lines, [deskTill.pay('cash', 2000)]);
    await business.settle();
    expect(await registered(desk)).toHaveLength(1);

    // The sale was made at the desk and is returned at the counter, one piece at a time. After the
    // first return 1 of the 2 is left in the desk's register, and after the second nothing.
    for (const left of [[[null, null, 1]], []]) {
      await counter.call('sales.refund', {
        sale_id: counterTill.value<number>('SELECT id FROM sales'),
        items: [{ sale_item_id: counterTill.value('SELECT id FROM sale_items'), quantity: 1 }],
        reason: 'Not wanted',
        authorized_by: counterTill.personId('owner'),
      });
      await business.settle();
      expect(await registered(desk)).toEqual(left);
    }
  } finally {
    await business.close();
  }
});

test('a prescription that two computers charged apart is in the register of each, until its sale is undone', async () => {
  const business = await openSyncedShops(2, { type: 'pharmacy' });
  try {
    const shops = business.shops as [Shop, Shop];
    const tills = shops.map(tillOf) as [Till, Till];
    const { id: product_id } = await tills[0].product({ name: 'Codeine', is_restricted: true });
    await shops[0].call('pharmacy.prepare', { lines: [{ product_id, quantity: 2 }], ...PRESCRIPTION });
    await business.settle();
    // Nothing is synced between the two sales, so the second computer can still bill the order
    // that the first has charged.
    for (const [place, till] of tills.entries()) {
      await till.openShifts(['owner']);
      const lines = await billed(till.value('SELECT id FROM dispense_orders'), shops[place]);
      await till.sell(lines, [till.pay('cash', 2000)]);
    }
    await business.settle();
    const inRegisters = () => Promise.all(shops.map(registered));
    const taken = [['P-1', null, 2]];
    // After syncing, each register shows the prescription once and not twice.
    expect(await inRegisters()).toEqual([taken, taken]);

    // The first computer's sale, undone by the second.
    const madeThere = 'SELECT id FROM sales WHERE device_id <> ?';
    await tills[1].voidSale(tills[1].value(madeThere, shops[1].platform.deviceId()));
    await business.settle();
    // Only the register of the computer whose sale was undone is emptied; the other keeps its own
    // line.
    expect(await inRegisters()).toEqual([[], taken]);
  } finally {
    await business.close();
  }
});
