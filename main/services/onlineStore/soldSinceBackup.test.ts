/*
 * Follows one shop through several returns to a backup and checks that its website never offers
 * again what was sold in between. The till's stock jumps back with each restore, while the
 * website's lower numbers stay and show what is missing. Only a stock count at the end releases
 * the goods. A product, a variant and a set made of the product are followed together.
 */
import { expect, it } from 'vitest';

import { openAppDatabase } from '../../host/openAppDatabase.ts';
import { setPlatform } from '../../platform/platform.ts';
import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { tillOf } from '../../testing/till.ts';

it('offers nothing again that was sold before the shop went back to a backup, until it is counted', async () => {
  const { shop, web, sync, addProduct, newEngine } = await openConnectedShop({ publish_status: 'publish' });
  // Restoring asks nobody and restarts nothing here, so the restore helper below opens the
  // database and starts the engine itself.
  Object.assign(shop.platform, { confirm: async () => true, restart: () => {} });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const offered = () => ['MUG', 'CAP', 'CAP-S', 'SET'].map((sku) => web.bySku(sku)!.stock_quantity);
  async function restore(path: string) {
    const { previous } = (await shop.call('backup.restore', { path })) as { previous: string };
    setPlatform(shop.platform);
    shop.db = (await openAppDatabase()).db;
    shop.app.restores.setClosing(false);
    newEngine();
    for (let pass = 0; pass < 2; pass++) await sync();
    return previous;
  }

  const mug = await addProduct('Mug', { opening_stock: 9 });
  const cap = await addProduct('Cap');
  const small = await till.variant({ id: cap }, 'S', { sku: 'CAP-S', selling_price: 1000 });
  const bundle_items = [{ component_product_id: mug, quantity: 2 }];
  await addProduct('Set', { product_type: 'bundle', bundle_items });
  await sync('full');
  const sell = (id: number, quantity: number, variant_id?: number) =>
    till.sell(
      [till.line({ id, name: 'Goods', selling_price: 1000 }, quantity, { variant_id })],
      [till.pay('cash', 1000 * quantity)],
    );
  const first = await shop.call('backup.create', {});
  await sell(mug, 4);
  await sell(cap, 3, small);
  const returned = await sell(mug, 1);
  await till.refund(returned, [1]);
  web.placeOrder(web.bySku('MUG')!, 2);
  await sync();
  await sync();
  // Mugs: 9 − 4 − 2 = 3, as the refunded one is back. A set takes 2 mugs, so 3 mugs make 1.
  expect(offered()).toEqual([3, null, 7, 1]);

  const replaced = await restore(first.path);
  // The backup's 9 mugs less the website's order of 2 give 7. The website has 3, so 4 are held
  // back.
  expect([till.stock({ id: mug }), offered()]).toEqual([7, [3, null, 7, 1]]);
  // Goes back to the data that the first restore replaced, where the sales are known and nothing
  // is missing.
  await restore(replaced);
  expect([till.stock({ id: mug }), offered()]).toEqual([3, [3, null, 7, 1]]);
  await restore(first.path);
  // Going back once more loses the sales since, and has not found the earlier ones.
  await sell(mug, 1);
  await sync();
  await restore(first.path);
  // The sale after the last restore took the website to 2. The till is at 7 again, so now 5 are
  // missing.
  expect(offered()).toEqual([2, null, 7, 1]);
  expect(
    shop.db.prepare(`SELECT body FROM notifications WHERE kind = 'backup.restored'`).all().at(-1),
  ).toEqual({ body: expect.stringMatching(/ missing: 1, .* · The website doesn’t offer/) });

  const { id, items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [mug, cap] });
  await shop.call('inventory.saveCountItems', {
    count_id: id,
    // The caps were brought back, so their count finds what the till knows.
    items: items.map((line) => ({ id: line.id, counted_quantity: line.product_id === mug ? 5 : 10 })),
  });
  await shop.call('inventory.completeCount', { id });
  await sync();
  // Both counts end the holding back, also that of the caps, which changed no stock: isCounted
  // looks at the count's lines too. 5 mugs make 2 sets.
  expect(offered()).toEqual([5, null, 10, 2]);
});
