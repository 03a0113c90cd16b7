/*
 * Checks that a connected shop stays in step with its website when its data moves to another
 * computer: one that replaces a lost one, or the lost one found again. Both tests take a backup
 * after a full sync, go on from a backup on other hardware, start a new engine and let a website
 * order come in. Then they compare what the till counts with what the website offers or the
 * computer's own settings.
 */
import { expect, it } from 'vitest';

import { openAppDatabase } from '../../host/openAppDatabase.ts';
import { setPlatform } from '../../platform/platform.ts';
import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { STORE_KEYS } from '../../testing/onlineStore/fakeStore.ts';
import { replaceComputer } from '../../testing/replacedComputer.ts';
import { tillOf } from '../../testing/till.ts';

it.each(['both', 'off'] as const)(
  'a computer that takes the place of a lost one asks for the keys of its website, and offers nothing that was sold since the backup (products: %s)',
  async (products) => {
    const { shop, web, id, settings, sync, addProduct, newEngine } = await openConnectedShop();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const tea = await addProduct('Tea', { opening_stock: 10 });
    const sell = (quantity: number) =>
      till.sell(
        [till.line({ id: tea, name: 'Tea', selling_price: 1000 }, quantity)],
        [till.pay('cash', 1000 * quantity)],
      );
    await till.backStore();
    const pen = await addProduct('Pen', { opening_stock: 3 });
    await sync('full');
    await shop.call('woo.saveConnection', { ...settings, id, options: { ...settings.options, products } });
    const { path } = await shop.call('backup.create', {});
    // Brings the till and the website down to 5, while the backup still counts 10. The new
    // computer can't know of these 5.
    await sell(5);
    await sync();

    await replaceComputer(shop, path);
    newEngine();
    // Takes the website from 5 to 3. The sync that follows has no keys yet, so the till can't book
    // the order.
    web.placeOrder(web.bySku('TEA')!, 2);
    await sync();
    const { rows } = await shop.call('notifications.list', {});
    // The array has to match in length too, so a fourth notification would fail here.
    expect(rows).toMatchObject([
      {
        title: 'The online store could not be kept in step',
        body: 'Add the store’s API keys to the connection first.',
      },
      { title: 'This computer has taken the place of the old one' },
      {
        body: expect.stringContaining(
          'The website doesn’t offer what was sold since until you count it here',
        ),
      },
    ]);
    // The shop goes on selling until somebody has found the keys.
    await sell(1);
    await shop.call('woo.setCredentials', { id, ...STORE_KEYS });
    await sync();
    const left = () => [till.stock({ id: tea }), web.bySku('TEA')!.stock_quantity];
    // The till went on from 10, less 1 sold here and 2 ordered: 7. The website gets 7 − 5 = 2, as
    // the 5 sold after the backup stay held back.
    expect(left()).toEqual([7, 2]);
    await sell(1);
    await sync('full');
    expect(left()).toEqual([6, 1]);
    // What is brought from the back store later is offered.
    const from_warehouse_id = till.value(`SELECT id FROM warehouses WHERE code = 'BACK'`);
    const places = { from_warehouse_id, to_warehouse_id: shop.warehouseId };
    const brought = await shop.call('inventory.saveTransfer', {
      ...places,
      items: [{ product_id: pen, quantity: 3 }],
    });
    await shop.call('inventory.dispatchTransfer', { id: brought.id });
    await shop.call('inventory.receiveTransfer', { id: brought.id });
    await sync();
    expect(web.bySku('PEN')!.stock_quantity).toBe(3);
  },
);

it('a lost computer that is found again goes on with the backup of the one that replaced it, its printers and its website', async () => {
  const { shop, web, id, sync, addProduct, newEngine } = await openConnectedShop();
  const till = tillOf(shop);
  const tea = await addProduct('Tea', { opening_stock: 10 });
  await shop.call('settings.savePrinter', { name: 'Counter', kind: 'receipt', connection: 'usb' });
  await sync('full');
  const { path } = await shop.call('backup.create', {});
  const findLostComputer = await replaceComputer(shop, path);
  await shop.call('woo.setCredentials', { id, ...STORE_KEYS });
  const { path: latest } = await shop.call('backup.create', {});

  await findLostComputer();
  await shop.call('backup.restore', { path: latest });
  // Does by hand what a new start of the program would: the restored database is opened and put in
  // place before a new engine works with it.
  setPlatform(shop.platform);
  shop.db = (await openAppDatabase()).db;
  shop.app.restores.setClosing(false);
  newEngine();
  web.placeOrder(web.bySku('TEA')!, 2);
  await sync();
  // No keys are saved after the restore, so the order can only be booked, 10 − 2 = 8, if the found
  // computer can still reach its website.
  expect(till.stock({ id: tea })).toBe(8);
  const printer = till.value<string>(`SELECT device_id FROM printer_profiles WHERE name = 'Counter'`);
  expect(printer).toBe(shop.platform.deviceId());
});
