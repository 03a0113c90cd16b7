/*
 * Runs the recycle bin through its channels against a shop that is opened anew for each test and
 * closed after it. Most tests create a record, delete it, restore or purge it, and then look at
 * what other parts of the program see: products, promotions, reports, barcode lookups, the sync
 * queue and the audit log. Refused requests are checked by comparing the database before and
 * after.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop();
  till = tillOf(shop);
});
afterEach(() => shop.close());

/**
 * Gives back the entity and id that the restore and purge channels expect, so a test can pass the
 * result on as it is or spread its own fields over it.
 */
async function deletedProduct(opening_stock = 0, fields = {}) {
  const { id } = await till.product({ opening_stock, ...fields });
  // Takes the stock back to zero before the deletion. The movements this leaves behind still name
  // the product, which is what the test of a refused purge needs.
  if (opening_stock) {
    await shop.call('inventory.adjust', { product_id: id, quantity: -opening_stock, reason: 'damage' });
  }
  await shop.call('products.delete', { id });
  return { entity: 'products', id };
}

describe('the recycle bin', () => {
  it('lists the newest 200 of each kind, newest first', async () => {
    // Minutes above 59 roll over into hours, so 250 becomes 04:10 and a higher number is always a
    // later deletion.
    const minute = (n: number) => new Date(Date.UTC(2026, 0, 1, 0, n)).toISOString();
    for (let n = 1; n <= 250; n++) addRow(shop.db, 'products', { name: `P${n}`, deleted_at: minute(n) });
    for (const n of [1, 250]) addRow(shop.db, 'brands', { name: `B${n}`, deleted_at: minute(n) });
    addRow(shop.db, 'brands', { name: 'In use' });

    const names = (await shop.call('records.deleted')).map(({ name }) => name);
    // 200 of the 250 products, P250 down to P51, and both deleted brands make 202; the brand in
    // use is left out. P250 and B250 were deleted in the same minute, and the product comes first
    // because its kind is listed first and sorting keeps the order of equals. B1 is older than P51
    // and so comes last.
    expect([names.length, ...names.slice(0, 3), ...names.slice(-2)]).toEqual([
      202,
      'P250',
      'B250',
      'P249',
      'P51',
      'B1',
    ]);
    expect(await shop.call('records.deleted', { entity: 'brands' })).toHaveLength(2);
    // A kind that the bin doesn't know gives an empty list, not an error.
    expect(await shop.call('records.deleted', { entity: 'users' })).toEqual([]);
  });

  it('brings a product back inactive, and tells the other tills', async () => {
    const record = await deletedProduct();
    await shop.call('records.restore', record);
    expect(await shop.call('products.get', { id: record.id })).toMatchObject({
      is_active: 0,
      deleted_at: null,
    });
    // The restored row has to be queued as an upsert, or other devices would go on treating the
    // product as deleted.
    expect(till.value(`SELECT operation FROM sync_queue WHERE entity = 'products'`)).toBe('upsert');
    expect(till.value(`SELECT entity_id FROM audit_logs WHERE action = 'products.restored'`)).toBe(
      String(record.id),
    );
    assertConsistent(shop.db);
  });

  it.each(['restored', 'added again'])(
    'has its products, except one that was moved meanwhile, as a category that is %s',
    async (how) => {
      const category = (name: string) => addRow(shop.db, 'categories', { name });
      const [groceries, drinks] = [category('Groceries'), category('Drinks')];
      const [rice, juice] = [
        await till.product({ category_id: groceries }),
        await till.product({ category_id: groceries }),
      ];
      // Reads both products again on each call, so the same helper shows the state after the
      // deletion and after the return.
      const categoriesNow = () =>
        Promise.all(
          [rice, juice].map(async ({ id }) => (await shop.call('products.get', { id })).category_id),
        );
      await shop.call('promotions.save', {
        name: 'Week',
        kind: 'percentage',
        value: 10,
        category_id: groceries,
      });
      const offers = async () => (await shop.call('promotions.applicable')).length;
      await shop.call('categories.delete', { id: groceries });
      // While the category is deleted its products have none, and its promotion applies to
      // nothing.
      expect([await categoriesNow(), await offers()]).toEqual([[null, null], 0]);
      // Saving the form, which shows no category, must not forget the old one.
      await till.product({ id: rice.id, name: 'Rice', category_id: null });
      // Juice gets a new category in the meantime, and that choice must win over the old link when
      // Groceries returns.
      await till.product({ id: juice.id, name: 'Juice', category_id: drinks });
      // The second way saves a new category whose name differs only in case. The expectation below
      // holds the old id, so saving must revive the deleted row and not add another.
      if (how === 'restored') await shop.call('records.restore', { entity: 'categories', id: groceries });
      else await shop.call('categories.save', { name: 'groceries' });
      expect([await categoriesNow(), await offers()]).toEqual([[groceries, drinks], 1]);
    },
  );

  it('names a deleted category in reports until it is purged', async () => {
    const id = addRow(shop.db, 'categories', { name: 'Groceries' });
    const rice = await till.product({ category_id: id, opening_stock: 9 });
    await till.openShifts(['owner']);
    await till.sell([till.line(rice, 1)], [till.pay('cash', 1000)]);
    // Runs the report afresh each time, since the category's name is looked up when the report is
    // made.
    const soldIn = async () => {
      const { rows } = await shop.call('reports.run', { key: 'sales_by_category' });
      return rows.map(({ category }) => category);
    };
    await shop.call('categories.delete', { id });
    expect(await soldIn()).toEqual(['Groceries']);
    await shop.call('records.purge', { entity: 'categories', id, reason: 'Entered twice' });
    // With the row gone there is no name left to show, but the sale itself stays in the report.
    expect(await soldIn()).toEqual(['Uncategorised']);
  });

  it('brings a customer and a supplier back where they are chosen', async () => {
    const customer = await till.customer({ name: 'Bola' });
    const { id: supplier } = await shop.call('suppliers.save', { name: 'Mill' });
    await shop.call('customers.delete', { id: customer });
    await shop.call('suppliers.delete', { id: supplier });
    await shop.call('records.restore', { entity: 'customers', id: customer });
    await shop.call('records.restore', { entity: 'suppliers', id: supplier });
    expect(await shop.call('customers.search', { q: 'Bola' })).toHaveLength(1);
    // Deleting a supplier switches it off as well, so clearing the deletion date alone would leave
    // it out of the lists to choose from.
    expect(till.value('SELECT is_active FROM suppliers WHERE id = ?', supplier)).toBe(1);
  });

  it('restores a product whose name and barcode are taken, and the till still scans the new one', async () => {
    const same = { name: 'Honey', barcode: '5000001' };
    const record = await deletedProduct(0, same);
    const successor = await till.product(same);
    // The old product returns with the same barcode as its successor. It comes back inactive, and
    // the lookup must still find the one in use.
    await shop.call('records.restore', record);
    expect(await shop.call('products.byBarcode', { barcode: same.barcode })).toMatchObject({
      product: { id: successor.id },
    });
  });

  it('purges a record and keeps it whole in the audit log', async () => {
    const record = await deletedProduct(0, { name: 'Typo' });
    // The spaces around the reason are there to show that the log stores it trimmed.
    await shop.call('records.purge', { ...record, reason: ' Entered twice ' });
    expect(till.value('SELECT COUNT(*) FROM products')).toBe(0);
    expect(
      till.value(
        `SELECT json_array(before_json ->> 'name', after_json ->> 'reason') FROM audit_logs WHERE action = 'products.purged'`,
      ),
    ).toBe('["Typo","Entered twice"]');
  });

  // Each row holds the channel, the product's state, the fields that replace those of a valid
  // request, and the expected error. " no " has four characters but only two once trimmed, one
  // short of the minimum. "products --" shows that a table name has to match a known kind exactly.
  it.each([
    ['records.restore', 'in use', {}, 'errors.recycle.meta_label_not_deleted'],
    ['records.restore', 'deleted', { entity: 'users' }, 'errors.recycle.kind_record_cannot_restored'],
    ['records.restore', 'deleted', { id: 999 }, 'errors.missing.product'],
    ['records.purge', 'in use', {}, 'errors.recycle.meta_label_must_deleted_before'],
    ['records.purge', 'deleted', { reason: ' no ' }, 'errors.recycle.give_reason_permanently_deleting'],
    [
      'records.purge',
      'deleted',
      { entity: 'products --' },
      'errors.recycle.kind_record_cannot_permanently_deleted',
    ],
    [
      'records.purge',
      'named by a stock movement',
      {},
      'errors.recycle.meta_label_still_referenced_other_records',
    ],
  ] as const)('%s of a product that is %s, with %j, changes nothing', async (channel, state, fields, key) => {
    // Only the row about a stock movement gets an opening stock of 5; a plain deleted product has
    // no movement that could block its purge.
    const { id } =
      state === 'in use' ? await till.product() : await deletedProduct(state === 'deleted' ? 0 : 5);
    // The whole database is compared, so an audit entry written before a failed delete has to be
    // rolled back too.
    const before = till.dump();
    await expect(
      shop.call(channel, { entity: 'products', id, reason: 'Tidying up', ...fields }),
    ).rejects.toMatchObject({ key });
    expect(till.dump()).toEqual(before);
  });

  it('lets only those purge who were given that permission', async () => {
    const request = { ...(await deletedProduct()), reason: 'Tidying up' };
    const role_id = till.value(`SELECT id FROM roles WHERE code = 'cashier'`);
    // With audit.view alone the cashier gets through the channel's own check and is refused inside
    // the purge. Adding record.purge below makes the identical request succeed.
    addRow(shop.db, 'role_permissions', { role_id, permission_code: 'audit.view' });
    await expect(shop.call('records.purge', request, { as: 'cashier' })).rejects.toMatchObject({
      code: 'forbidden',
      key: 'errors.recycle.only_super_admin_someone_granted',
    });
    addRow(shop.db, 'role_permissions', { role_id, permission_code: 'record.purge' });
    await shop.call('records.purge', request, { as: 'cashier' });
    expect(await shop.call('records.deleted')).toEqual([]);
  });
});
