/*
 * Checks that two computers of one business, which enter the same goods or lists without hearing
 * of each other, end up with one record of each. The tests open such a pair and let it settle, so
 * that both start from the same state, and then call services on both with no sync in between.
 * `afterSync` ends that separation and returns the row of a query, in which a doubled record would
 * show as a second name, a higher count or too much stock. Ids are read from the database of the
 * computer that they are then used on.
 */
import { expect, test } from 'vitest';
import { openTwoComputers } from '../../../testing/twoComputers.ts';

test('what two computers import or type in apart is one product, with what lies on each shelf once', async () => {
  const apart = await openTwoComputers();
  await apart.business.settle();
  // The rows cover three ways to recognise a product: by barcode, by short code, and for the cake
  // by nothing but its name.
  const rows = [
    { name: 'Cola', barcode: '4006381333931', cost: '2', price: '3', stock: '10' },
    { name: 'Nuts', sku: 'N1', cost: '1', price: '3', stock: '5' },
    { name: 'Cake', cost: '1', price: '3', stock: '4' },
  ];
  const pear = { sku: '5', cost_price: 100, selling_price: 300, tax_rate_id: null, opening_stock: 2 };
  for (const [index, shop] of apart.computers.entries()) {
    const till = apart.tills[index]!;
    // The first computer imports all three rows and the second only the last two, so Cola comes
    // from one side while Nuts and Cake come from both.
    await shop.call('products.importBulk', { rows: rows.slice(index) });
    // Another product that happens to have the same short code.
    await shop.call('products.save', { ...pear, name: ['Pear', 'Plum'][index]! });
    const shirt = { name: 'Shirt', sku: 'SH', cost_price: 500, selling_price: 900, tax_rate_id: null };
    const { id } = await shop.call('products.save', shirt);
    const large = { product_id: id, name: 'Large', cost_price: 500, selling_price: 900 };
    // The opening stock differs on purpose, 3 on the first computer and 4 on the second, so that
    // the result tells one count from a sum of 7.
    await shop.call('products.saveVariant', { ...large, opening_stock: 3 + index });
    const nuts = {
      name: 'Nuts',
      selling_price: 300,
      id: till.value<number>(`SELECT id FROM products WHERE sku = 'N1'`),
    };
    await till.sell([till.line(nuts, 1)], [till.pay('cash', 300)]);
  }
  // The inner query sorts by name before the names are joined into one JSON text, and adds up the
  // levels of all variants of a product. The cast keeps a real sum from reading as "4.0".
  const { stock, inventory } = await apart.afterSync(`
    SELECT (SELECT json_group_array(name || ' ' || quantity) FROM (
        SELECT p.name, CAST(SUM(l.quantity) AS INTEGER) AS quantity
        FROM products p JOIN inventory_levels l ON l.product_id = p.id GROUP BY p.id ORDER BY p.name)) AS stock,
      (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1200') AS inventory`);
  // Both computers counted the same 5 nuts and each sold one, so 5 - 1 - 1 = 3 remain: counts
  // merge, but sales add up. Cake stays 4, not 8. Pear and Plum share the code 5 but not the name,
  // so both remain.
  expect(JSON.parse(String(stock))).toEqual(['Cake 4', 'Cola 10', 'Nuts 3', 'Pear 2', 'Plum 2', 'Shirt 4']);
  // Quantity times cost in the order of the list above: 4 × 100, 10 × 200, 3 × 100, 2 × 100, 2 ×
  // 100 and 4 × 500. The ledger must agree with the merged shelves, so goods counted twice would
  // show here too.
  expect(inventory).toBe(400 + 2000 + 300 + 200 + 200 + 2000);
  await apart.business.close();
});

test('deleted goods that two computers bring again apart are one product too', async () => {
  const apart = await openTwoComputers();
  await apart.business.settle();
  const [here] = apart.computers;
  const file = [{ name: 'Nuts', sku: 'N1' }, { name: 'Cola', barcode: '4006381333931' }, { name: 'Cake' }];
  await here.call('products.importBulk', { rows: file });
  for (const { id } of here.db.prepare<{ id: number }>('SELECT id FROM products').all())
    await here.call('products.delete', { id });
  await apart.business.settle();
  for (const shop of apart.computers) {
    const rows = file.map((row) => ({ ...row, stock: '7' }));
    // `created: 3` on both sides shows that the import makes new products instead of reviving the
    // deleted ones, and that the second computer doesn't yet know what the first has just brought.
    expect(await shop.call('products.importBulk', { rows })).toMatchObject({ created: 3, applied: true });
  }
  const { stock } = await apart.afterSync(`
    SELECT group_concat(name || ' ' || CAST(quantity AS INTEGER), ', ') AS stock FROM (
      SELECT p.name, SUM(l.quantity) AS quantity FROM products p JOIN inventory_levels l ON l.product_id = p.id
      WHERE p.deleted_at IS NULL GROUP BY p.id ORDER BY p.name)`);
  expect(stock).toBe('Cake 7, Cola 7, Nuts 7');
  await apart.business.close();
});

test('categories, brands and units that two computers add apart are one each', async () => {
  const apart = await openTwoComputers();
  await apart.business.settle();
  const [here, there] = apart.computers;
  const named = { category: 'Spreads', brand: 'Sun', unit: 'Jar' };
  await here.call('products.importBulk', { rows: [{ name: 'Jam', ...named }] });
  await there.call('products.importBulk', { rows: [{ name: 'Honey', ...named }] });
  for (const shop of apart.computers) {
    await shop.call('categories.save', { name: 'Oils' });
    await shop.call('brands.save', { name: 'Moon' });
    await shop.call('units.save', { name: 'Tin' });
  }
  // The patterns with `%` also count a duplicate that was kept under a longer name, such as "Oils
  // 2". Brands are counted without a filter, so the 2 expected below are Sun and Moon.
  const lists = await apart.afterSync(`
    SELECT (SELECT group_concat(p.name || ' ' || c.name || ' ' || b.name || ' ' || u.name, ', ' ORDER BY p.name) FROM products p
        JOIN categories c ON c.id = p.category_id JOIN brands b ON b.id = p.brand_id JOIN units u ON u.id = p.unit_id) AS goods,
      (SELECT COUNT(*) FROM categories WHERE name LIKE 'Oils%') AS oils,
      (SELECT COUNT(*) FROM brands) AS brands, (SELECT COUNT(*) FROM units WHERE name LIKE 'Tin%') AS tins`);
  expect({ ...lists }).toEqual({
    goods: 'Honey Spreads Sun Jar, Jam Spreads Sun Jar',
    oils: 1,
    brands: 2,
    tins: 1,
  });
  // Once both know of it, either may delete it.
  const idOf = (table: string, name: string) =>
    apart.tills[1].value<number>(`SELECT id FROM ${table} WHERE name = '${name}'`);
  await there.call('categories.delete', { id: idOf('categories', 'Oils') });
  await there.call('brands.delete', { id: idOf('brands', 'Moon') });
  await there.call('units.delete', { id: idOf('units', 'Tin') });
  // Adds up three counts of rows not marked as deleted, so 0 means that all three deletions held
  // after the sync.
  expect({
    ...(await apart.afterSync(`SELECT (SELECT COUNT(*) FROM categories WHERE name = 'Oils' AND deleted_at IS NULL)
      + (SELECT COUNT(*) FROM brands WHERE name = 'Moon' AND deleted_at IS NULL)
      + (SELECT COUNT(*) FROM units WHERE name = 'Tin' AND deleted_at IS NULL) AS kept`)),
  }).toEqual({ kept: 0 });
  await apart.business.close();
});

test.each([false, true])(
  'a computer deletes only the product that it made itself, if the other edits its own: %s',
  async (isEdited) => {
    const apart = await openTwoComputers();
    await apart.business.settle();
    const tea = {
      name: 'Tea',
      sku: 'TEA',
      category_name: 'Drinks',
      tax_rate_id: null,
      cost_price: 100,
      selling_price: 300,
    };
    const ids: number[] = [];
    for (const shop of apart.computers) {
      ids.push((await shop.call('products.save', tea)).id);
      // Keeps the two saves from falling into the same millisecond, so that one product is clearly
      // the earlier.
      await new Promise((resolve) => setTimeout(resolve, 2));
    }
    const [here, there] = apart.computers;
    await here.call('products.delete', { id: ids[0]! });
    // The second computer's tea is in a category of the same name, so this deletion must not take
    // that one's category away.
    await here.call('categories.delete', {
      id: apart.tills[0].value<number>(`SELECT id FROM categories WHERE name = 'Drinks'`),
    });
    if (isEdited) await there.call('products.save', { ...tea, id: ids[1]!, selling_price: 400 });
    // The join drops a product whose category is deleted, so "Tea1Drinks" proves at once that one
    // tea is left, that it is active and that its category survived. Two teas would give that text
    // twice.
    const LISTED = `SELECT group_concat(p.name || p.is_active || c.name) AS listed
    FROM products p JOIN categories c ON c.id = p.category_id AND c.deleted_at IS NULL WHERE p.deleted_at IS NULL`;
    expect(await apart.afterSync(LISTED)).toEqual({ listed: 'Tea1Drinks' });
    await there.call('products.delete', { id: ids[1]! });
    // With no rows left, `group_concat` gives null rather than an empty text. Now that the second
    // computer has deleted its own tea as well, nothing keeps the product.
    expect(await apart.afterSync(LISTED)).toEqual({ listed: null });
    await apart.business.close();
  },
);
