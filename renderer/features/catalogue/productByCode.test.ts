/*
 * Looks up codes with `productByCode` against a shop opened for the tests, which the stubbed
 * `window.pos` stands in front of. Each code must give the same goods through the till's lookup
 * and, without that right, through the product search.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openShop, type Shop } from '../../../main/testing/shop.ts';
import { productByCode } from './productByCode.ts';

let shop: Shop;
beforeAll(async () => {
  shop = openShop();
  vi.stubGlobal('window', { pos: { invoke: shop.call } });
  const prices = { cost_price: 100, selling_price: 200 };
  const extra_barcodes = [{ barcode: '15901234123454', pack_quantity: 24 }];
  await shop.call('products.save', { name: 'Cola', barcode: '5901234123457', ...prices, extra_barcodes });
  const { id } = await shop.call('products.save', { name: 'Shirt', ...prices });
  for (const name of ['M', 'L']) {
    await shop.call('products.saveVariant', { product_id: id, name, barcode: `SHIRT-${name}1` });
  }
  // Its SKU begins with the code of variant L, `SHIRT-L1`, yet a scan of that must not pick it.
  await shop.call('products.save', { name: 'Long shirt', sku: 'SHIRT-L10', ...prices });
});
afterAll(() => shop.close());

test.each([
  ['5901234123457', 'Cola', 1],
  ['15901234123454', 'Cola', 24],
  ['SHIRT-L1', 'Shirt · L', 1],
])(
  'whoever receives goods scans %s as %s × %i, with and without the right to sell',
  async (code, name, quantity) => {
    for (const mayUseTill of [true, false])
      expect(await productByCode(code, mayUseTill)).toMatchObject({ name, quantity });
  },
);
