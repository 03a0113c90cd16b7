import { describe, expect, it } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import { DEFAULT_WOO_OPTIONS, WOO_PRODUCT_FIELDS } from '../../../../shared/onlineStore/onlineStore.ts';
import { updateRow } from '../../../db/rows.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { openConnectedShop } from '../../../testing/onlineStore/connectedShop.ts';
import { connectStore } from '../../../testing/onlineStore/engine.ts';
import { StoreRefusal } from '../../../testing/onlineStore/storeData.ts';
import { type Goods, tillOf } from '../../../testing/till.ts';
import { today } from '../../../testing/today.ts';
import type { StoreProduct } from '../api/types.ts';
import { tillMark } from '../tillMark.ts';

describe('products and the online store', () => {
  // Two products arrive without a cost, yet the whole list of notifications is a single title.
  // Comparing the full list, not just searching it, is what makes a second notice for the second
  // product fail here.
  it('says once a day that new products from the store have no cost', async () => {
    const { shop, web, sync } = await openConnectedShop();
    for (const name of ['Scarf', 'Hat']) web.saveProduct({ name, regular_price: '15.00' });
    await sync('full');
    const { rows } = await shop.call('notifications.list', {});
    expect(rows.map(({ title }) => title)).toEqual(['New products from the website have no cost price']);
  });

  it('creates what each side lacks, and then rests, whatever the store makes of the texts', async () => {
    const { shop, web, sync, addProduct, product, rows, changesAtRest } = await openConnectedShop();
    // The category exists in the store before the till sends goods of the same name. Its ampersand
    // has to survive the comparison, or a second "Food & Drink" would appear on one side. The
    // later checks look at both: SALT must carry this very category in the store, and the till
    // must hold one row whose name starts with "Food &".
    const food = web.addCategory('Food & Drink');
    const description = 'Coarse & fine\nfor 2 < 3\n\n\nKeep dry';
    await addProduct('Salt & Pepper', {
      sku: 'SALT',
      description,
      category_name: 'Food & Drink',
      opening_stock: 2.5,
    });
    // The line break in the description and the ampersand in the name must come back as they were
    // typed. The till reads '3.50' as 350.
    const tea = {
      name: 'Tea & Milk',
      sku: 'TEA',
      regular_price: '3.50',
      description: 'Hot\nsweet',
      categories: [food],
    };
    // Three kinds of goods wait in the store: one with a code and a count, one without a code, and
    // one of type external, which links to goods sold elsewhere.
    web.saveProduct({ ...tea, manage_stock: true, stock_quantity: 5 });
    web.saveProduct({ name: 'No code', regular_price: '1.00' });
    web.saveProduct({ name: 'Elsewhere', sku: 'EXT', type: 'external' });
    await sync('full');

    // The store is offered whole pieces, so 2.5 in stock becomes 2 and not 3, which could not be
    // delivered. Goods that the till creates there start as a draft, so buyers do not see them
    // until somebody publishes them.
    expect(web.bySku('SALT')).toMatchObject({
      regular_price: '10.00',
      status: 'draft',
      stock_quantity: 2,
      categories: [food],
    });
    expect(product('TEA')).toMatchObject({
      name: 'Tea & Milk',
      selling_price: 350,
      description: 'Hot\nsweet',
    });
    // An external product is left out altogether, although it has a code and is otherwise
    // complete.
    expect(product('EXT')).toBeUndefined();
    expect(rows(`SELECT name FROM categories WHERE name LIKE 'Food &%'`)).toEqual([{ name: 'Food & Drink' }]);
    expect(rows('SELECT quantity FROM inventory_levels WHERE product_id = ?', product('TEA')!.id)).toEqual([
      { quantity: 5 },
    ]);
    // The texts above contain characters that have a meaning in HTML. If the store's form of them
    // were compared with the till's plain form without converting, the pair would look changed in
    // every pass and be written for ever.
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);

    // Another field's change does not bring the rewritten description along.
    web.saveProduct({ id: web.bySku('SALT')!.id, regular_price: '11.00' });
    // The store changes the price alone. The till must take 1100 and keep its own description with
    // the line breaks and "2 < 3", not a version that has gone through the store and back.
    await sync();
    expect(product('SALT')).toMatchObject({ selling_price: 1100, name: 'Salt & Pepper', description });
  });

  it('leaves a copy that becomes another product on the website alone until it is published', async () => {
    const { shop, web, sync, addProduct, product, rows } = await openConnectedShop();
    await addProduct('Mug', { opening_stock: 5 });
    await sync('full');
    // The copy takes over whatever the store holds for the mug except its id, name, code and
    // status. Anything in those fields that ties the mug to the till is therefore in the copy as
    // well, and must not make the copy pass for the mug.
    const { id: _, ...mug } = web.bySku('MUG')!;
    const { id } = web.saveProduct({ ...mug, name: 'Mug (Copy)', sku: 'MUG-1', status: 'draft' });
    await sync();
    await sync('full');
    // Both an incremental and a full pass have seen the draft by now. The till still knows one
    // product, and its name has not turned into "Mug (Copy)".
    expect(rows('SELECT name FROM products WHERE id > 0')).toEqual([{ name: 'Mug' }]);
    // Published under a name and code of its own, the copy becomes goods of its own. It enters the
    // till with its count of 12, and neither side mixes that with the 5 mugs that it was copied
    // from.
    web.saveProduct({ id, name: 'Bowl', sku: 'BOWL', stock_quantity: 12, status: 'publish' });
    await sync();
    const stock = 'SELECT quantity FROM inventory_levels WHERE product_id = ?';
    expect([rows(stock, product('BOWL')!.id), web.bySku('BOWL')?.stock_quantity]).toEqual([
      [{ quantity: 12 }],
      12,
    ]);
    assertConsistent(shop.db);
  });

  it('takes in what can be changed, scanned and sold here, whatever the website has written', async () => {
    // Each known field is allowed to travel in both directions, so barcode and cost take part too,
    // and an overlong text would have the chance to travel back.
    const { shop, web, rows, sync, changesAtRest } = await openConnectedShop({
      field_rules: WOO_PRODUCT_FIELDS.map(({ field, remote }) => ({ field, remote, direction: 'both' })),
    });
    // The values are larger or looser than a till form would take: a code of 95 characters, a
    // description of 2000 × 14 = 28,000 characters, and an ISBN written with hyphens.
    const stored = web.saveProduct({
      sku: 'S'.repeat(95),
      regular_price: '10.00',
      description: 'A long story. '.repeat(2000),
      global_unique_id: '978-3-16-148410-0',
    });
    // A plugin that hides a field leaves gaps in the list.
    const meta_data = { 3: { key: '_cost_price', value: 4 } } as unknown as StoreProduct['meta_data'];
    // The fields are put straight onto the stored object, so nothing that `saveProduct` does to
    // its input is applied to them. The meta data becomes an object with the key 3 in place of a
    // list, and reading it must still find the cost of 4, which is 400 at the till.
    Object.assign(stored, { name: `Cup <small>blue</small><br>${' for the table'.repeat(20)}`, meta_data });
    await sync('full');
    // A scanner delivers bare digits, so 978-3-16-148410-0 has to be found as 9783161484100.
    const scanned = await shop.call('products.byBarcode', { barcode: '9783161484100' });
    const { id } = rows('SELECT id FROM products WHERE id > 0')[0]!;
    const { name, sku, barcode, description, cost_price } = await shop.call('products.get', {
      id: Number(id),
    });
    expect(scanned?.product.name).toBe(name);
    // Markup is dropped and the line break tag must not glue words together: the first 22
    // characters read "Cup blue for the table".
    expect([name.slice(0, 22), cost_price]).toEqual(['Cup blue for the table', 400]);
    // What was read a moment ago is saved again unchanged but for the price. The till's own
    // validation must therefore accept the values that the pass wrote, however long they were in
    // the store.
    const changed = { id: Number(id), name, sku, barcode, description, cost_price, selling_price: 1200 };
    await shop.call('products.save', changed);
    await sync();
    // Only the price was changed at the till, so the store keeps its name with markup and its full
    // description of 2000 sentences. Sending the till's cleaned or shortened texts along would
    // destroy them.
    expect(web.products.get(stored.id)).toMatchObject({
      regular_price: '12.00',
      name: expect.stringContaining('small>blue'),
      description: expect.stringMatching(/^(A long story. ){2000}/),
    });
    expect(await changesAtRest()).toEqual([]);
  });

  it('sells goods of the store whose barcode is something else here', async () => {
    const { web, rows, sync, addProduct, changesAtRest } = await openConnectedShop({
      field_rules: WOO_PRODUCT_FIELDS.map(({ field, remote }) => ({ field, remote, direction: 'both' })),
    });
    // Barcodes are taken twice over in this case: a new product arrives with the mug's 501, and
    // later the jug, which is already paired, is given the same number in the store.
    await addProduct('Mug', { barcode: '501' });
    await addProduct('Jug', { barcode: '502' });
    const cup = web.saveProduct({ name: 'Cup', sku: 'CUP', regular_price: '3.00', global_unique_id: '501' });
    await sync('full');
    // The price and the clashing barcode change in one step. The price must get through by itself:
    // the jug ends at 400 and keeps its 502.
    web.saveProduct({ id: web.bySku('JUG')!.id, regular_price: '4.00', global_unique_id: '501' });
    web.placeOrder(cup);
    await sync();
    // The cup comes in without a barcode instead of being turned away, and so its order can be
    // booked for 300. The mug stays the one product that answers to 501.
    expect(rows('SELECT name, barcode, selling_price FROM products WHERE id > 0').map(Object.values)).toEqual(
      [
        ['Mug', '501', 1000],
        ['Jug', '502', 400],
        ['Cup', null, 300],
      ],
    );
    expect(rows('SELECT total FROM sales')).toEqual([{ total: 300 }]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('renames a category on the other side, with all that is in it', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    for (const name of ['Tea', 'Coffee']) await addProduct(name, { category_name: 'Drinks' });
    await sync('full');
    const [drinks] = rows(`SELECT id FROM categories WHERE name = 'Drinks'`);
    const ours = () =>
      rows(`SELECT DISTINCT c.id, c.name FROM products p JOIN categories c ON c.id = p.category_id`);
    // Shows the categories of each product as the store holds them, so that a rename that made a
    // second category and moved just some products would be noticed.
    const theirs = () => [...web.products.values()].map(({ categories }) => categories);

    // The rename at the till changes the category and not one of the products in it. It still has
    // to reach the store, as the same category under a new name, with both products left inside.
    await shop.call('categories.save', { id: Number(drinks!.id), name: 'Hot & cold' });
    await sync();
    const [category] = web.categories.values();
    expect(theirs()).toEqual([[category], [category]]);
    // The store keeps names in HTML form, so "Hot & cold" is held as "Hot &amp; cold". There must
    // be one category still, not the old and a new one.
    expect([...web.categories.values()]).toMatchObject([{ name: 'Hot &amp; cold' }]);

    // The name is changed on the stored category itself, without saving a product. A full pass
    // follows, and the till must rename its row in place: the expected row keeps the id that
    // "Drinks" had.
    Object.assign(category!, { name: 'Beverages' });
    await sync('full');
    expect(ours()).toEqual([{ ...drinks, name: 'Beverages' }]);
    expect([...web.categories.values()]).toMatchObject([{ name: 'Beverages' }]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('keeps two categories of one name apart on the website, whichever side renames one', async () => {
    const { shop, web, sync, rows, changesAtRest } = await openConnectedShop();
    // The arguments are name, id and parent. Two categories called "Shoes" arise, one beneath Men
    // and one beneath Women, with an id each. The boot is put into the first and the pump into the
    // second.
    const [men, women] = ['Men', 'Women'].map((name) =>
      web.addCategory('Shoes', undefined, web.addCategory(name).id),
    );
    for (const [name, category] of Object.entries({ Boot: men, Pump: women }))
      web.saveProduct({ name, sku: name, regular_price: '9.00', categories: [category] });
    await sync('full');
    const theirs = () =>
      ['Boot', 'Pump'].map((sku) => (web.bySku(sku)!.categories as { id: number; name: string }[])[0]);
    const ours = () =>
      rows('SELECT c.name FROM products p JOIN categories c ON c.id = p.category_id ORDER BY p.sku').map(
        ({ name }) => name,
      );
    const [shoes] = rows(`SELECT id FROM categories WHERE name = 'Shoes'`);
    // One row of the till stands for both store categories here, and renaming it has to rename the
    // two of them. Each product must stay in the category it was in, which is why the ids of men
    // and women are compared as well as the names.
    await shop.call('categories.save', { id: Number(shoes!.id), name: 'Footwear' });
    // Both modes run, so a rename that an incremental pass gets right must not be undone by the
    // full one after it.
    for (const mode of ['incremental', 'full'] as const) await sync(mode);
    expect(theirs()).toMatchObject([
      { id: men!.id, name: 'Footwear' },
      { id: women!.id, name: 'Footwear' },
    ]);

    // Given an id, `addCategory` renames an existing category. Now just the men's one differs, so
    // the till has to tell the two apart: the boot moves to "Boots" while the pump stays in
    // "Footwear".
    web.addCategory('Boots', men!.id);
    for (const mode of ['full', 'incremental'] as const) await sync(mode);
    expect(ours()).toEqual(['Boots', 'Footwear']);
    expect(theirs()).toMatchObject([{ id: men!.id }, { id: women!.id }]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('replaces the one category that the till knows, and leaves a product in its others', async () => {
    const { shop, web, sync, addProduct, changesAtRest } = await openConnectedShop();
    const id = await addProduct('Pan', { category_name: 'Kitchen' });
    const categories = ['Gifts', 'Winter'].map((name) => web.addCategory(name));
    // The same pan is in two categories in the store and in one at the till, which has room for
    // one per product.
    const { id: remoteId } = web.saveProduct({ name: 'Pan', sku: 'PAN', regular_price: '10.00', categories });
    const listed = () =>
      (web.products.get(remoteId)!.categories as typeof categories).map(({ name }) => name);
    await sync('full');
    // "Kitchen" takes the place of "Gifts", the first in the store's list, and "Winter" is left
    // alone. Sending a list with just the till's category would have removed the pan from
    // "Winter".
    expect(listed()).toEqual(['Kitchen', 'Winter']);
    // Two changes in a row show that the till replaces the category it put there last and does not
    // pile them up. After "Yard" the list is Winter and Yard, after "Attic" it is Attic and
    // Winter, and "Kitchen" and "Yard" are gone from it.
    for (const category_name of ['Yard', 'Attic']) {
      const pan = { id, name: 'Pan', sku: 'PAN', cost_price: 400, selling_price: 1000 };
      await shop.call('products.save', { ...pan, category_name });
      await sync();
      expect(listed()).toEqual([category_name, 'Winter'].sort());
    }
    expect(await changesAtRest()).toEqual([]);
  });

  it('sends the prices and goods of a category that the store refuses, and the category once it takes it', async () => {
    const { shop, web, sync, addProduct, store, changesAtRest } = await openConnectedShop();
    const id = await addProduct('Tea');
    await sync('full');
    // Creating categories is refused with 403 while other requests go through. That is what
    // happens when a key may write products but not their categories.
    store.intercept = ({ method, path }) => {
      if (method === 'POST' && path === 'products/categories') throw new StoreRefusal(403, 'not_allowed');
    };
    const drinks = { cost_price: 400, category_name: 'Drinks' };
    await shop.call('products.save', { ...drinks, id, name: 'Tea', sku: 'TEA', selling_price: 1200 });
    // Tea is already paired and gets a new price and category, while coffee is new to the store.
    // Both depend on a category that cannot be made, so the update and the creation are each put
    // to the test.
    await addProduct('Coffee', drinks);
    await sync();
    const offered = () => [...web.products.values()].map((one) => [one.regular_price, one.categories]);
    // The price of 12.00 and the new product arrive without a category. A refusal of the category
    // must not hold back what does not need it.
    expect(offered()).toEqual([
      ['12.00', []],
      ['10.00', []],
    ]);
    // With the refusal lifted, a full pass makes up for what was left out. One category is created
    // and shared by both products, not one for each.
    store.intercept = null;
    await sync('full');
    const categories = [...web.categories.values()];
    expect(categories).toHaveLength(1);
    expect(offered()).toEqual([
      ['12.00', categories],
      ['10.00', categories],
    ]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('sends the price and stock of goods whose new code, size or description the store refuses, and those once it takes them', async () => {
    const { shop, store, web, sync, addProduct, product } = await openConnectedShop();
    // A product of another kind holds the code SET in the store. The mug is given this code below,
    // which the store has to refuse as a duplicate.
    const set = web.saveProduct({ sku: 'SET', type: 'grouped' });
    const mug = await addProduct('Mug', { opening_stock: 9 });
    const pot = await addProduct('Pot', { opening_stock: 9 });
    const coat = { product_id: await addProduct('Coat') };
    const size = (name: string) =>
      shop.call('products.saveVariant', { ...coat, name, sku: name, opening_stock: 9 });
    // The coat has one size before the first pass, so that its stock can be changed later, next to
    // a second size that the store won't take.
    const [small] = await size('S');
    await sync('full');
    const [ours, theirs] = [web.bySku('MUG')!.id, web.bySku('POT')!.id];
    // Any request whose body contains "select" is answered with a bare 403 in plain text, in the
    // way a filter in front of a website does. That hits the pot's description "To select from"
    // and the size "selected fit", and with them whatever shares their request. Returning true
    // says that the answer has been given.
    store.intercept = ({ body }, response) =>
      JSON.stringify(body).includes('select') && Boolean(response.writeHead(403).end('Forbidden'));
    const changed = { cost_price: 400, selling_price: 1100 };
    // The mug's save combines one thing that the store refuses, the code SET, with two that it can
    // take: the price of 11.00 and being switched off.
    await shop.call('products.save', { id: mug, name: 'Mug', sku: 'SET', is_active: false, ...changed });
    await shop.call('products.save', {
      ...{ id: pot, name: 'Pot', sku: 'POT', description: 'To select from', ...changed },
    });
    await size('selected fit');
    // The counts of mug, pot and small coat are set to 2 outright, not changed by 2, so 2 is the
    // number to look for in the store whatever happened before.
    for (const goods of [{ product_id: mug }, { product_id: pot }, { ...coat, variant_id: small!.id }])
      await shop.call('inventory.adjust', { ...goods, quantity: 2, set_to: true, reason: 'adjustment' });
    await sync();
    // The small coat shares its parent with the size that was refused. Its stock must arrive all
    // the same, since a wrong count sells goods that are not there.
    expect(web.bySku('S')!.stock_quantity).toBe(2);
    const offered = { regular_price: '11.00', stock_quantity: 2 };
    // The goods are looked up by their ids, because the mug's code at the till and in the store
    // differ for now. Price, stock and the hidden status have arrived, while the code is still MUG
    // and the pot's description is still empty.
    expect(web.products.get(ours)).toMatchObject({ ...offered, sku: 'MUG', status: 'private' });
    expect(web.products.get(theirs)).toMatchObject({ ...offered, description: '' });

    // While the code waits, changes from the store must still come in. The till finds the mug
    // under its own new code SET and takes the price of 1000.
    web.saveProduct({ id: ours, regular_price: '10.00' });
    await sync();
    expect(product('SET')!.selling_price).toBe(1000);

    // Emptying the code of the grouped product frees SET, and lifting the filter lets the texts
    // through. The next full pass must send the code, the description and the size with its 9
    // pieces, without anybody saving them again at the till.
    web.saveProduct({ id: set.id, sku: '' });
    store.intercept = null;
    await sync('full');
    expect(web.products.get(ours)!.sku).toBe('SET');
    expect(web.products.get(theirs)!.description).toBe('To select from');
    expect(web.bySku('selected fit')!.stock_quantity).toBe(9);
  });

  it('sends the stock of goods whose new code in the store is another’s here', async () => {
    const { shop, web, sync, addProduct, messages } = await openConnectedShop();
    const product_id = await addProduct('Mug', { opening_stock: 9 });
    // A service is not offered in the store, as `REPAIR` being absent there shows elsewhere in
    // these cases. Its code is therefore free in the store but taken at the till.
    await addProduct('Repair', { product_type: 'service' });
    await sync('full');
    // The store accepts the code REPAIR for the mug, and the till cannot, since two of its
    // products would share it.
    const mug = web.saveProduct({ id: web.bySku('MUG')!.id, sku: 'REPAIR' });
    await shop.call('inventory.adjust', { product_id, quantity: 2, set_to: true, reason: 'adjustment' });
    await sync();
    // The stock of 2 still goes to the mug, which is found by its link and not by its code. The
    // clash itself is reported by name and changes nothing in the store.
    expect(web.products.get(mug.id)).toMatchObject({ sku: 'REPAIR', stock_quantity: 2 });
    expect(messages('job.dead')[0]).toContain('The code REPAIR is already used');
  });

  it('offers what can be sold: no expired pieces, and as many sets as their parts are enough for', async () => {
    const { shop, web, sync, addProduct, changesAtRest } = await openConnectedShop();
    const coffee = await addProduct('Coffee', { opening_stock: 10 });
    const cup = await addProduct('Cup', { opening_stock: 5 });
    // A hamper needs one coffee and two cups. With 10 coffees and 5 cups, the cups are the limit:
    // 5 / 2 gives 2 whole hampers.
    const bundle_items = [
      { component_product_id: coffee, quantity: 1 },
      { component_product_id: cup, quantity: 2 },
    ];
    await addProduct('Hamper', { product_type: 'bundle', bundle_items });
    const milk = await addProduct('Milk', { track_batches: true, track_expiry: true });
    // One batch of milk passed its date two days ago and holds 5, the other is good for 20 days
    // and holds 3.
    for (const [batch_no, days, quantity] of [['OLD', -2, 5] as const, ['NEW', 20, 3] as const]) {
      const expiry_date = addDays(today(), days);
      await shop.call('products.saveBatch', { product_id: milk, batch_no, quantity, expiry_date });
    }
    // The kitchen judges what has passed its date.
    const latte = [{ component_product_id: milk, quantity: 1 }];
    // A composite product is counted differently from a plain one: its parts include the expired
    // batch, so the latte is offered 5 + 3 = 8 times, while milk itself is offered 3 times.
    await addProduct('Latte', { product_type: 'composite', bundle_items: latte });
    const offered = () => ['HAMPER', 'CUP', 'MILK'].map((sku) => web.bySku(sku)!.stock_quantity);
    await sync('full');
    expect([...offered(), web.bySku('LATTE')!.stock_quantity]).toEqual([2, 5, 3, 8]);

    // Two broken cups leave 3, which is enough for one hamper. Nobody touched the hamper, so its
    // count has to follow from the movement of its part.
    await shop.call('inventory.adjust', { product_id: cup, quantity: -2, reason: 'damage' });
    await sync();
    expect(offered()).toEqual([1, 3, 3]);
    web.placeOrder(web.bySku('HAMPER')!);
    // The hamper ordered in the store uses up two cups, so the 3 become 1 and no hamper can be
    // made from what is left. Two passes run before the counts are compared, as booking the order
    // itself changes stock that has to be sent.
    await sync();
    await sync();
    expect(offered()).toEqual([0, 1, 3]);
    expect(await changesAtRest()).toEqual([]);

    // Long after the last pass has read milk in the store, somebody sees that its date was typed wrong.
    web.passSeconds(3600);
    // An unrelated product is changed an hour later, so the pass has something newer to read and
    // milk lies well behind the point up to which the store has been read.
    web.saveProduct({ id: web.bySku('CUP')!.id, description: 'Blue' });
    await sync();
    const { rows } = await shop.call('products.batches', { productId: milk, search: 'NEW' });
    // Correcting the date to yesterday moves no stock, yet it takes the last 3 pieces of milk off
    // sale. The store must be told, though neither side has a new count for milk.
    const corrected = { ...rows[0]!, expiry_date: addDays(today(), -1) };
    await shop.call('products.saveBatch', corrected);
    await sync();
    expect(offered()).toEqual([0, 1, 0]);

    // So does what lies in a place that is closed.
    const van = { code: 'VAN', name: 'Van', branch_id: shop.branchId };
    const places = await shop.call('inventory.saveWarehouse', { ...van, is_active: true });
    const { id } = places.find(({ code }) => code === 'VAN')!;
    // A second warehouse receives 4 coffees. Together with the 9 that the hamper left of the first
    // 10, they can be sold as long as that place is open.
    const loaded = { product_id: coffee, warehouse_id: id, quantity: 4 };
    await shop.call('inventory.adjust', { ...loaded, reason: 'opening_stock' });
    await sync();
    const coffeeOffered = web.bySku('COFFEE')!.stock_quantity!;
    web.passSeconds(3600);
    web.saveProduct({ id: web.bySku('CUP')!.id, description: 'Red' });
    await sync();
    // Closing the warehouse is no movement of stock either. The store's number must still drop by
    // exactly the 4 that lie in it.
    await shop.call('inventory.saveWarehouse', { ...van, id, is_active: false });
    await sync();
    expect(web.bySku('COFFEE')).toMatchObject({ stock_quantity: coffeeOffered - 4 });
    assertConsistent(shop.db);
  });

  it('ends the store’s count of goods that the till no longer counts, but not a count of the store’s own', async () => {
    const { shop, web, sync, addProduct, product, changesAtRest } = await openConnectedShop();
    const counted = { regular_price: '10.00', manage_stock: true, stock_quantity: 9 };
    // The cake is counted in the store and was not counted at the till to begin with. Its 9 belong
    // to the store, and the till has no say in them.
    web.saveProduct({ ...counted, name: 'Cake', sku: 'CAKE' });
    await addProduct('Cake', { track_stock: false });
    const id = await addProduct('Bread', { opening_stock: 3 });
    await sync('full');
    // Bread is brought down to 0 before counting is switched off. The store then shows it as sold
    // out, so switching off its count alone would not do: the status has to become "instock" too.
    await shop.call('inventory.adjust', { product_id: id, quantity: -3, reason: 'adjustment' });
    // Given an id, `addProduct` saves the existing product again instead of making another.
    await addProduct('Bread', { id, track_stock: false });
    await sync();
    expect(web.bySku('BREAD')).toMatchObject({ manage_stock: false, stock_status: 'instock' });
    expect(web.bySku('CAKE')).toMatchObject({ manage_stock: true, stock_quantity: 9 });
    // Counting starts again with 4 pieces, and the store must resume its own count with that
    // number. The till's product is still counted afterwards, so the store's earlier "not managed"
    // did not come back as a change.
    await addProduct('Bread', { id, track_stock: true, opening_stock: 4 });
    await sync();
    expect(web.bySku('BREAD')).toMatchObject({ manage_stock: true, stock_quantity: 4 });
    expect(product('BREAD')).toMatchObject({ track_stock: 1 });
    expect(await changesAtRest()).toEqual([]);
  });

  it('lets the store sell on where Inventory is switched off, and counts again with it', async () => {
    const { shop, web, sync, addProduct, changesAtRest } = await openConnectedShop();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const id = await addProduct('Bread', { opening_stock: 3 });
    await sync('full');
    // With the module off, no count can be relied on, and selling 4 of 3 loaves is allowed. The
    // store has to stop counting too, or it would refuse buyers on the strength of an old number.
    await shop.call('settings.update', { modules: { inventory: false } });
    await till.sell([till.line({ id, name: 'Bread', selling_price: 1000 }, 4)], [till.pay('cash', 4000)]);
    await sync();
    expect(web.bySku('BREAD')).toMatchObject({ manage_stock: false, stock_status: 'instock' });
    expect(await changesAtRest()).toEqual([]);

    await shop.call('settings.update', { modules: { inventory: true } });
    // Sales made in the meantime are not forgotten. The count went from 3 to 3 - 4 = -1, and
    // adding 6 gives the 5 that the store is expected to show.
    await shop.call('inventory.adjust', { product_id: id, quantity: 6, reason: 'adjustment' });
    await sync();
    expect(web.bySku('BREAD')).toMatchObject({ manage_stock: true, stock_quantity: 5 });
  });

  it('lets a store without sizes sell from the count of them all', async () => {
    const { shop, web, sync, addProduct } = await openConnectedShop();
    const product_id = await addProduct('Tee');
    web.saveProduct({
      name: 'Tee',
      sku: 'TEE',
      regular_price: '10.00',
      manage_stock: true,
      stock_quantity: 9,
    });
    // The till counts by size, 2 of S and 2 of M, while the store has a plain product with a count
    // of 9. The plain product must offer the sum, 4, and not its old 9 or the count of one size.
    for (const name of ['S', 'M']) {
      await shop.call('products.saveVariant', { product_id, name, opening_stock: 2 });
    }
    await sync('full');
    expect(web.bySku('TEE')!.stock_quantity).toBe(4);
  });

  it.each(['core', 'woocommerce'] as const)(
    'asks once how the store is to sell goods that it has without sizes: %s',
    async (keep) => {
      const { shop, web, id, sync, work, addProduct, rows, changesAtRest } = await openConnectedShop();
      const counted = { manage_stock: true, stock_quantity: 9 };
      // A simple product in the store meets a product with two sizes at the till. Nothing says
      // which form is wanted, so the pass must not decide by itself.
      const tee = web.saveProduct({ name: 'Tee', sku: 'TEE', regular_price: '10.00', ...counted });
      const product_id = await addProduct('Tee');
      for (const name of ['S', 'M'])
        await shop.call('products.saveVariant', { product_id, name, opening_stock: 2 });
      await sync('full');
      // An order placed while the question is open names no size. It must be booked anyway, with a
      // notice of its own, which is the second of the two expected bodies.
      web.placeOrder(tee);
      await sync();
      expect(rows('SELECT body FROM notifications ORDER BY id').map(({ body }) => body)).toEqual([
        expect.stringContaining('is a simple product on the website'),
        expect.stringContaining('ordered without a variant'),
      ]);

      const [question] = await shop.call('woo.conflicts', { id });
      expect(question).toMatchObject({ label: 'Tee', entity: 'variation' });
      // "core" turns the store's product into one with sizes, "woocommerce" leaves it simple. The
      // answer is carried out by the queue, so `work` has to run before the store is looked at.
      await shop.call('woo.resolveConflict', { conflict_id: question!.id, keep });
      await work();
      const sold = [tee, ...web.variationsOf(tee.id)].map(({ id }) => web.products.get(id)!);
      // Split into sizes, the product has no count of its own and both sizes show 2, since the
      // order did not say which of them was sold. Left simple, it shows the total less that order:
      // 2 + 2 - 1 = 3.
      expect(sold.map(({ type, sku, stock_quantity }) => [type, sku, stock_quantity])).toEqual(
        keep === 'core'
          ? [
              ['variable', 'TEE', null],
              ['variation', 'TEE-S', 2],
              ['variation', 'TEE-M', 2],
            ]
          : [['simple', 'TEE', 3]],
      );
      expect(await changesAtRest()).toEqual([]);
      // An answered question must not be asked again. The case of the simple product ends here, as
      // it has no sizes to lose.
      expect(await shop.call('woo.conflicts', { id })).toEqual([]);
      if (keep === 'woocommerce') return;

      // Made a simple one there, it loses its sizes, which are no sizes that the shop has deleted.
      for (const size of web.variationsOf(tee.id)) web.remove(size.id);
      // The product is made simple and then variable again, with a pass after each change. The
      // sizes that vanished in between are not to be taken for sizes that the shop wanted gone, so
      // both are created anew.
      for (const type of ['simple', 'variable']) {
        web.saveProduct({ id: tee.id, type });
        await sync();
      }
      expect(web.variationsOf(tee.id)).toHaveLength(2);
    },
  );

  it('doubles no sizes that have other names in the store, and pairs them once they are alike', async () => {
    const { shop, web, sync, addProduct, rows, messages, changesAtRest } = await openConnectedShop();
    const product_id = await addProduct('Tee');
    // One size has the same name on both sides, L. "Small" and "Medium" may well be S and M, but
    // the names do not prove it.
    for (const name of ['L', 'Small', 'Medium'])
      await shop.call('products.saveVariant', { product_id, name, opening_stock: 5 });
    const attributes = [{ name: 'Size', options: ['L', 'S', 'M'], variation: true }];
    const { id: parent_id } = web.saveProduct({ name: 'Tee', sku: 'TEE', type: 'variable', attributes });
    const counted = { regular_price: '10.00', manage_stock: true, stock_quantity: 4 };
    for (const option of ['L', 'S', 'M'])
      web.saveProduct({ ...counted, parent_id, attributes: [{ name: 'Size', option }] });
    const counts = () => [
      rows('SELECT quantity FROM inventory_levels WHERE variant_id > 0').map(({ quantity }) => quantity),
      web.variationsOf(parent_id).map(({ stock_quantity }) => stock_quantity),
    ];
    await sync('full');
    // The first list is the till, the second the store. L is paired and shows the till's 5. The
    // other two keep the store's 4, and neither side has gained a fourth or fifth size from the
    // mismatch.
    expect(counts()).toEqual([
      [5, 5, 5],
      [5, 4, 4],
    ]);
    // The message names just the sizes that found no partner on either side, so L is not in it.
    expect(messages('variation.unlike')).toEqual([expect.stringContaining('Small, Medium here and in S, M')]);
    expect(await changesAtRest()).toEqual([]);
    // The two sizes are renamed one after the other, and `place + 1` skips the row of L. After the
    // first rename S shows 5 and M still 4, after the second both show 5. A size is thus paired as
    // soon as its own name fits, without waiting for its siblings.
    for (const [place, name] of ['S', 'M'].entries()) {
      const id = Number(rows('SELECT id FROM product_variants ORDER BY id')[place + 1]!.id);
      await shop.call('products.saveVariant', { id, product_id, name });
      await sync();
      expect(counts()).toEqual([
        [5, 5, 5],
        [5, 5, place === 0 ? 4 : 5],
      ]);
    }
    expect(await changesAtRest()).toEqual([]);
  });

  it('sells goods by size in a store that had them before their first size was typed in here', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    const product_id = await addProduct('Tee');
    // The product reaches the store as a simple one before it has a size. That is the state which
    // the first size has to change.
    await sync();
    for (const [name, opening_stock] of [
      ['S', 2],
      ['M', 3],
    ] as const) {
      // A pass runs after each size. S turns the simple product into a variable one, and M then
      // joins a product that already is one, so both ways of adding a size are covered.
      await shop.call('products.saveVariant', { product_id, name, opening_stock });
      await sync();
    }
    const tee = web.bySku('TEE')!;
    // The count moves from the product to its sizes, so the parent must stop managing stock, or
    // the store would sell from two counts.
    expect(tee).toMatchObject({ type: 'variable', manage_stock: false });
    web.placeOrder(web.variationsOf(tee.id)[1]!);
    await sync();
    const offered = web.variationsOf(tee.id).map((one) => [one.sku, one.regular_price, one.stock_quantity]);
    // The sizes have no price of their own and are sent with the product's 10.00. The order took
    // one M, so its 3 became 2, and S still has the 2 it started with.
    expect(offered).toEqual([
      ['TEE-S', '10.00', 2],
      ['TEE-M', '10.00', 2],
    ]);
    expect(rows('SELECT quantity FROM inventory_levels ORDER BY variant_id').map(Object.values)).toEqual([
      [2],
      [2],
    ]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('moves each field from the side that changed it, and keeps what the store does not carry', async () => {
    const { shop, web, sync, addProduct, product, changesAtRest } = await openConnectedShop();
    // Minimum price, warranty, wholesale price and barcode are filled in so that the case can show
    // which of them outlive a change that comes from the store.
    const id = await addProduct('Kettle', {
      minimum_price: 900,
      warranty_days: 30,
      wholesale_price: 700,
      barcode: '123',
      opening_stock: 3,
    });
    await sync('full');
    updateRow(shop.ctx(), 'products', id, { name: 'Steel kettle' });
    // Name and price are changed on different sides between two passes, so both can be honoured.
    // The store's 99 is no such change: the count is the till's, and 3 is sent back.
    web.saveProduct({ id: web.bySku('KETTLE')!.id, regular_price: '8.00', stock_quantity: 99 });
    await sync();
    expect(web.bySku('KETTLE')).toMatchObject({
      name: 'Steel kettle',
      regular_price: '8.00',
      stock_quantity: 3,
    });
    // The new price of 800 lies below the minimum of 900, and the minimum gives way, since the two
    // could not stand together. The other values that the store knows nothing of are as they were.
    expect(product('KETTLE')).toMatchObject({
      selling_price: 800,
      minimum_price: null,
      warranty_days: 30,
      wholesale_price: 700,
      barcode: '123',
    });
    expect(await changesAtRest()).toEqual([]);

    await shop.call('products.delete', { id });
    await addProduct('Repair', { product_type: 'service' });
    await sync();
    // Deleting at the till hides the product in the store and does not remove it, so its page and
    // past orders there stay whole. The service has not been sent at all.
    expect(web.bySku('KETTLE')!.status).toBe('private');
    expect(web.bySku('REPAIR')).toBeUndefined();
  });

  it.each([
    ['core', 1200],
    ['woocommerce', 1300],
  ] as const)(
    'a price changed on both sides is settled for "%s", by policy or by a person',
    async (keep, price) => {
      // Either outcome is reached in two ways: at once, by a policy that names the winner, or by
      // "manual" and a person who picks the same side. Each round opens a shop of its own, so
      // nothing carries over.
      for (const conflict_policy of [keep, 'manual'] as const) {
        const { shop, web, id, sync, addProduct, product, changesAtRest } = await openConnectedShop({
          conflict_policy,
        });
        const productId = await addProduct('Kettle');
        await sync('full');
        // Both sides move away from the same 1000 between two passes, to 1200 and 1300. Had just
        // one of them moved, there would be nothing to settle.
        updateRow(shop.ctx(), 'products', productId, { selling_price: 1200 });
        web.saveProduct({ id: web.bySku('KETTLE')!.id, regular_price: '13.00' });
        await sync();
        if (conflict_policy === 'manual') {
          expect(await changesAtRest()).toEqual([]);
          // Only the fields wait.
          await shop.call('inventory.adjust', {
            product_id: productId,
            quantity: 4,
            reason: 'opening_stock',
          });
          await sync();
          // While the conflict is open the store keeps its 13.00, but the 4 pieces received at the
          // till are sent. An unanswered question about the price must not stop the stock.
          expect(web.bySku('KETTLE')).toMatchObject({ regular_price: '13.00', stock_quantity: 4 });
          const conflicts = await shop.call('woo.conflicts', { id });
          expect(conflicts).toMatchObject([
            { label: 'Kettle', fields: [{ field: 'price', local: 1200, remote: 1300 }] },
          ]);
          // A pass that is ahead in the queue must not open the conflict again.
          shop.app.woo.stop();
          // The full pass is queued while the worker stands still, so it comes before the answer
          // in the queue. It still sees two different prices, and must neither ask again nor undo
          // the choice that was made after it was queued.
          await shop.call('woo.syncNow', { id, mode: 'full' });
          await shop.call('woo.resolveConflict', { conflict_id: conflicts[0]!.id, keep });
          await sync();
        }
        // The store's text is multiplied by 100 to compare it with the till's number: '12.00'
        // gives 1200. Both sides must show the same winner.
        expect([product('KETTLE')!.selling_price, Number(web.bySku('KETTLE')!.regular_price) * 100]).toEqual([
          price,
          price,
        ]);
        expect(await shop.call('woo.conflicts', { id })).toEqual([]);
      }
    },
  );

  it('still asks which price is right once the store is connected again', async () => {
    const { shop, web, id, sync, connect, addProduct, product, rows } = await openConnectedShop({
      conflict_policy: 'manual',
    });
    const productId = await addProduct('Kettle');
    await sync('full');
    updateRow(shop.ctx(), 'products', productId, { selling_price: 1200 });
    web.saveProduct({ id: web.bySku('KETTLE')!.id, regular_price: '13.00' });
    // Two passes meet the same open conflict, and the person is told of it once.
    for (let pass = 0; pass < 2; pass++) await sync();
    expect(rows(`SELECT 1 FROM notifications WHERE body LIKE '%Kettle%'`)).toHaveLength(1);
    // Removing the connection also takes away what the passes had noted about the pair. The new
    // connection finds 1200 against 13.00 and cannot know who changed what, so it must leave both
    // prices and ask, not let one side win silently.
    await shop.call('woo.removeConnection', { id });
    const second = await connect();
    await sync('full', second.id);
    const prices = () => [product('KETTLE')!.selling_price, web.bySku('KETTLE')!.regular_price];
    expect(prices()).toEqual([1200, '13.00']);
    const [conflict] = await shop.call('woo.conflicts', { id: second.id });
    // The conflict is looked up under the new connection. Answering it there settles the price in
    // the next incremental pass, on the till's side since the store's was chosen.
    await shop.call('woo.resolveConflict', { conflict_id: conflict!.id, keep: 'woocommerce' });
    await sync('incremental', second.id);
    expect(prices()).toEqual([1300, '13.00']);
  });

  it.each([
    ['core', [1200, '12.00']],
    ['woocommerce', [1300, '13.00']],
  ] as const)(
    'takes the chosen price ("%s") once the store is connected again, though it was disconnected before that',
    async (keep, prices) => {
      const { shop, web, id, sync, connect, addProduct, product } = await openConnectedShop({
        conflict_policy: 'manual',
      });
      const productId = await addProduct('Kettle');
      await sync('full');
      updateRow(shop.ctx(), 'products', productId, { selling_price: 1200 });
      web.saveProduct({ id: web.bySku('KETTLE')!.id, regular_price: '13.00' });
      await sync();
      const [conflict] = await shop.call('woo.conflicts', { id });
      // With the worker stopped, the answer is recorded but not carried out. The connection is
      // then removed, so the choice has to be remembered somewhere that outlives both the queue
      // and the connection.
      shop.app.woo.stop();
      await shop.call('woo.resolveConflict', { conflict_id: conflict!.id, keep });
      await shop.call('woo.removeConnection', { id });
      const second = await connect();
      // The first pass of the new connection must apply the choice straight away: both sides end
      // at the chosen price, and no new conflict is open.
      await sync('full', second.id);
      expect([product('KETTLE')!.selling_price, web.bySku('KETTLE')!.regular_price]).toEqual(prices);
      expect(await shop.call('woo.conflicts', { id: second.id })).toEqual([]);
    },
  );

  it('keeps a price that was typed after the website’s was chosen, though the website was down', async () => {
    const { shop, store, web, id, sync, work, makeJobsDue, addProduct, product, changesAtRest } =
      await openConnectedShop({ conflict_policy: 'manual' });
    const productId = await addProduct('Kettle');
    await sync('full');
    const kettle = { id: productId, name: 'Kettle', sku: 'KETTLE', cost_price: 400 };
    // Price and description are both changed here and then in the store, so one conflict covers
    // two fields. The rest of the case treats them differently.
    await shop.call('products.save', { ...kettle, selling_price: 1200, description: 'Shiny' });
    const stored = web.bySku('KETTLE')!.id;
    web.saveProduct({ id: stored, regular_price: '13.00', description: 'Dull' });
    await sync();
    const [conflict] = await shop.call('woo.conflicts', { id });
    // The store answers everything with 503, as it does when it is down. The choice made next can
    // be recorded, but the job that carries it out fails and has to wait.
    store.intercept = () => {
      throw new StoreRefusal(503, 'down');
    };
    await shop.call('woo.resolveConflict', { conflict_id: conflict!.id, keep: 'woocommerce' });
    await work();
    // The price is typed anew after the choice, while the description is saved with the same text
    // as before. Just the price is therefore a newer decision than the one still waiting.
    await shop.call('products.save', { ...kettle, selling_price: 1500, description: 'Shiny' });
    store.intercept = null;
    // Jobs that failed wait before they are tried again. Making them due lets the case go on
    // without real time passing.
    makeJobsDue();
    await work();
    // The later price of 1500 wins over the chosen 13.00, and the description follows the choice,
    // "Dull". The till is checked once more after coming to rest, so a late pass has not brought
    // the old price back.
    const settled = { selling_price: 1500, description: 'Dull' };
    expect(product('KETTLE')).toMatchObject(settled);
    expect(web.products.get(stored)).toMatchObject({ regular_price: '15.00', description: 'Dull' });
    expect(await changesAtRest()).toEqual([]);
    expect(product('KETTLE')).toMatchObject(settled);
  });

  it.each(['both', 'pull'] as const)(
    'never takes in an emptied price or a missing cost ("%s")',
    async (direction) => {
      // Every rule gets the direction under test. With "both" the till could also write to the
      // store, with "pull" it just listens, and an emptied field must do no harm in either.
      const field_rules = DEFAULT_WOO_OPTIONS.field_rules.map((rule) => ({ ...rule, direction }));
      const { web, sync, addProduct, product, changesAtRest } = await openConnectedShop({
        field_rules,
        conflict_policy: 'woocommerce',
      });
      await addProduct('Kettle', { minimum_price: 900, barcode: '123' });
      // The store spells the code "kettle" and the till "KETTLE". They are the same goods, and
      // afterwards the till finds the product under the store's spelling.
      const { id } = web.saveProduct({ name: 'Kettle', sku: 'kettle', regular_price: '10.00' });
      web.saveProduct({ name: 'Unpriced', sku: 'NEW' });
      await sync('full');
      // The price is emptied and the meta data, where a cost may be held, is cleared. An empty
      // price is no price of 0: taken at its word, it would let the till give the goods away.
      web.saveProduct({ id, regular_price: '', meta_data: [] });
      await sync();
      expect(product('kettle')).toMatchObject({
        selling_price: 1000,
        minimum_price: 900,
        cost_price: 400,
        barcode: '123',
      });
      expect(await changesAtRest()).toEqual([]);
      // The store's empty prices stay empty as well. The till refuses to take the gap over, but
      // does not fill it in against the will of the store either.
      expect([web.bySku('KETTLE')!.regular_price, web.bySku('NEW')!.regular_price]).toEqual(['', '']);
    },
  );

  it.each(['both', 'push'] as const)(
    'empties nothing in the store that nobody has filled in at the till yet ("%s")',
    async (products) => {
      const { shop, web, sync, addProduct, product, changesAtRest } = await openConnectedShop({
        products,
      });
      const description = 'Soft wool\n\nWash by hand';
      const clothes = web.addCategory('Clothes');
      const details = { description, categories: [clothes] };
      web.saveProduct({ ...details, name: 'Scarf', sku: 'SCARF', regular_price: '25.00' });
      // The shirt has its price on the size and not on the parent, as variable products do. The
      // till's counterpart likewise has no price on the product or on its size.
      const attributes = [{ name: 'Size', options: ['S'] }];
      const shirt = web.saveProduct({
        ...details,
        name: 'Shirt',
        sku: 'SHIRT',
        type: 'variable',
        attributes,
      });
      const size = {
        parent_id: shirt.id,
        regular_price: '30.00',
        attributes: [{ name: 'Size', option: 'S' }],
      };
      web.saveProduct(size);
      // At the till both goods have a price of 0 and no description or category. That is what is
      // left when nobody has typed them in, and it must not be read as a wish to empty the store.
      await addProduct('Scarf', { selling_price: 0 });
      const product_id = await addProduct('Shirt', { selling_price: 0 });
      await shop.call('products.saveVariant', { product_id, name: 'S' });
      await sync('full');
      // Description, category and prices of the store are intact after the goods have met, for the
      // simple product as well as for the one with sizes.
      for (const sku of ['SCARF', 'SHIRT']) expect(web.bySku(sku)).toMatchObject(details);
      expect(web.bySku('SCARF')).toMatchObject({ regular_price: '25.00' });
      expect(web.variationsOf(shirt.id)).toMatchObject([{ regular_price: '30.00' }]);
      const taken = products === 'both';
      // Where products travel both ways, the till fills its gaps from the store: 25.00 becomes
      // 2500. Where they are just pushed, it leaves its own null and 0 and still spares the store.
      expect(product('SCARF')).toMatchObject(
        taken ? { description, selling_price: 2500 } : { description: null, selling_price: 0 },
      );
      // The shirt's price comes from its size, as 30.00 is stated nowhere else.
      expect(product('SHIRT')).toMatchObject({ selling_price: taken ? 3000 : 0 });
      expect(await changesAtRest()).toEqual([]);

      // Nor does a plain text take the place of the page that its customers read.
      await addProduct('Shawl', { description: 'Warm', selling_price: 900 });
      // This time the till does have a description, "Warm", and the store has another one when the
      // goods first meet.
      web.saveProduct({ ...details, name: 'Shawl', sku: 'SHAWL', regular_price: '9.00' });
      await sync('full');
      expect(web.bySku('SHAWL')).toMatchObject(details);

      // What is emptied later is a change.
      const scarf = { id: Number(product('SCARF')!.id), name: 'Scarf', sku: 'SCARF', selling_price: 2500 };
      // After the goods are paired, an edit is a deliberate change. "Warm" replaces the store's
      // text, and the empty string then removes it, which shows that the protection above ends
      // with the first meeting.
      for (const text of ['Warm', '']) {
        await shop.call('products.save', { ...scarf, cost_price: 400, description: text });
        await sync();
        expect(web.bySku('SCARF')).toMatchObject({ description: text });
      }
    },
  );

  it('tells what only one side has before either makes it anew, and changes nothing', async () => {
    const { shop, web, store, id, addProduct } = await openConnectedShop();
    // Without codes, goods can be matched by name alone. "Belt - M" and "Belt - L" are separate
    // products here and sizes of one product in the store.
    for (const name of ['Scarf', 'White shirt', 'Belt - M', 'Belt - L'])
      await addProduct(name, { sku: null });
    // "scarf" differs from the till's "Scarf" in its capital alone and counts as the same. The
    // white shirt has the same words in another order and stays unmatched.
    web.saveProduct({ name: 'scarf' });
    web.saveProduct({ name: 'Shirt, white &amp; plain' });
    const belt = web.saveProduct({
      name: 'Belt',
      type: 'variable',
      attributes: [{ name: 'Size', options: ['M', 'L'] }],
    });
    for (const option of ['M', 'L'])
      web.saveProduct({ parent_id: belt.id, attributes: [{ name: 'Size', option }] });
    // Somebody waits for the answer, which must not take a request for each product.
    for (const name of ['Hat', 'Bag', 'Sock']) {
      // Three more variable products follow, each with one size that has a code. The till calls
      // the same goods "Medium Hat" with the code "Hat-M", so the code must pair what the names
      // would not. Each round also adds a box that is matched by its name.
      const sold = web.saveProduct({
        name,
        type: 'variable',
        attributes: [{ name: 'Size', options: ['M'] }],
      });
      web.saveProduct({
        ...{ parent_id: sold.id, sku: `${name}-M`, attributes: [{ name: 'Size', option: 'M' }] },
      });
      await addProduct(`Medium ${name}`, { sku: `${name}-M` });
      web.saveProduct({ name: `${name} box` });
      await addProduct(`${name} box`);
    }
    // Writes are noted before and the list of requests is emptied, so that the checks below
    // measure the preview alone and not the goods put in for it.
    const before = web.writes;
    store.requests.length = 0;
    // Scarf, belts, hats, bags, socks and boxes have all found a partner. What is left is one name
    // on each side, with the store's "&amp;" shown as a plain "&".
    expect(await shop.call('woo.beforeFirstSync', { id })).toEqual({
      till: ['White shirt'],
      store: ['Shirt, white & plain'],
      unsent: null,
      problem: null,
    });
    expect(web.writes).toBe(before);
    // Two requests to the product list are all that the preview makes, however many goods there
    // are to be matched. One per product would make a person wait for as long as the catalogue is.
    expect(store.requests.filter((request) => request === 'GET products')).toHaveLength(2);
    // A refused key must lead to an answer with advice in it. The call does not throw, so whoever
    // asked can read what to do.
    store.intercept = () => {
      throw new StoreRefusal(401, 'woocommerce_rest_cannot_view', 'Sorry');
    };
    expect((await shop.call('woo.beforeFirstSync', { id })).problem).toContain('Check the API keys');
  });

  it('gives sizes from the store a price that is changed for all of them at once, on either side', async () => {
    const { shop, web, sync, product, changesAtRest } = await openConnectedShop();
    const options = ['S', 'M', 'L', 'XL'];
    const shirt = web.saveProduct({
      name: 'Shirt',
      sku: 'SHIRT',
      type: 'variable',
      attributes: [{ name: 'Size', options }],
    });
    // Three sizes cost 40.00 and XL costs 45.00. The first figure is what the product as a whole
    // is expected to cost at the till.
    const sizes = options.map((option) => {
      const size = { parent_id: shirt.id, attributes: [{ name: 'Size', option }] };
      return web.saveProduct({ ...size, regular_price: option === 'XL' ? '45.00' : '40.00' });
    });
    const online = () => web.variationsOf(shirt.id).map(({ regular_price }) => regular_price);
    await sync('full');
    // Saves the product as the form at the till does, with a price for the product and none for
    // its sizes.
    const raise = async (selling_price: number) => {
      const { id } = product('SHIRT')!;
      const named = { id: Number(id), name: 'Shirt', sku: 'SHIRT', cost_price: 0 };
      await shop.call('products.save', { ...named, selling_price });
      await sync();
    };
    expect(product('SHIRT')).toMatchObject({ selling_price: 4000 });
    await raise(4200);
    // The three sizes that shared the product's price follow it from 40.00 to 42.00. XL had a
    // price of its own and keeps its 45.00.
    expect(online()).toEqual(['42.00', '42.00', '42.00', '45.00']);
    // The store now sets all four sizes to 50.00. The change is made size by size, and the till
    // must see it as a new price of the product, 5000. XL joins the others by this.
    for (const { id } of sizes) web.saveProduct({ id, regular_price: '50.00' });
    await sync();
    expect(product('SHIRT')).toMatchObject({ selling_price: 5000 });
    // One that is added there, or whose sale has ended, follows too.
    web.saveProduct({
      parent_id: shirt.id,
      attributes: [{ name: 'Size', option: 'XS' }],
      regular_price: '50.00',
    });
    // One size goes down to 30.00 and back to 50.00, with a pass after each step. While it is down
    // it has a price of its own, and once it is level with the others again it must not keep 50.00
    // as a fixed exception.
    for (const regular_price of ['30.00', '50.00']) {
      web.saveProduct({ id: sizes[0]!.id, regular_price });
      await sync();
    }
    await raise(4800);
    // All five follow to 48.00: the three that did from the start, XL, which became level at
    // 50.00, and XS, which was added in the store.
    expect(online()).toEqual(['48.00', '48.00', '48.00', '48.00', '48.00']);
    expect(await changesAtRest()).toEqual([]);
  });

  it('leaves a product its price where each of its sizes costs something else', async () => {
    const { shop, web, sync, addProduct, product } = await openConnectedShop();
    const product_id = await addProduct('Shirt');
    const size = { product_id, cost_price: 400, selling_price: 1000 };
    // The sizes state their price of 1000 themselves, which is the same as the product's.
    for (const name of ['S', 'M', 'L']) await shop.call('products.saveVariant', { ...size, name });
    await sync('full');
    const small = (await shop.call('products.variants', { product_id })).find(({ name }) => name === 'S')!;
    // S is raised to 1100 at the till and the last size to 12.00 in the store, before one pass.
    // The one between them stays at 1000, so no new price is shared by the sizes and the product
    // has no reason to move.
    await shop.call('products.saveVariant', { ...size, id: small.id, name: 'S', selling_price: 1100 });
    const other = web.variationsOf(web.bySku('SHIRT')!.id).at(-1)!;
    web.saveProduct({ id: other.id, regular_price: '12.00' });
    await sync();
    expect(product('SHIRT')!.selling_price).toBe(1000);
  });

  it('sends variants as variations, with their product’s price where they have none', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    const product_id = await addProduct('Shirt');
    // The size has neither a code nor a price. The store needs both, so the code is made from
    // product and size, SHIRT-S, and the price is the product's 10.00.
    await shop.call('products.saveVariant', {
      product_id,
      name: 'S',
      attributes: { Size: 'S' },
      opening_stock: 3,
    });
    await sync('full');
    // The second variant differs by colour and not by size, so the store's product must gain an
    // attribute after it has been created. Its own price of 1500 is sent in place of the
    // product's.
    await shop.call('products.saveVariant', {
      product_id,
      name: 'Red',
      attributes: { Colour: 'Red' },
      selling_price: 1500,
    });
    await sync();
    expect(web.variationsOf(web.bySku('SHIRT')!.id)).toMatchObject([
      { sku: 'SHIRT-S', regular_price: '10.00', stock_quantity: 3 },
      { regular_price: '15.00', attributes: [{ name: 'Colour', option: 'Red' }] },
    ]);
    // The red one has its price changed twice and then emptied in the store. 1600 and 1700 are
    // taken over, the empty one is not, and 1700 remains.
    for (const [regular_price, selling_price] of [
      ['16.00', 1600],
      ['17.00', 1700],
      ['', 1700],
    ] as const) {
      web.saveProduct({ id: web.bySku('SHIRT-RED')!.id, regular_price });
      await sync();
      expect(rows(`SELECT selling_price FROM product_variants WHERE name = 'Red'`)).toEqual([
        { selling_price },
      ]);
    }
    expect(await changesAtRest()).toEqual([]);
  });

  it.each([
    [{ Size: ['S', 'M'] }, 'XL', { Size: 'XL' }],
    [{ Colour: ['Blue', 'White'], Size: ['S', 'M'] }, 'White / XL', { Colour: 'White', Size: 'XL' }],
    [{ Colour: ['Blue', 'White'], Size: ['S', 'M'] }, 'XL/White', { Colour: 'White', Size: 'XL' }],
    [{ Colour: ['Blue', 'White'], Size: ['S', 'M'] }, 'XL', null],
  ] as const)(
    'sells a size that is added at the till by what buyers choose already: %j',
    async (sold, name, chosen) => {
      const { shop, web, sync, rows, messages, changesAtRest } = await openConnectedShop();
      // Turns the short form of the table into the store's attributes. The names are those by
      // which buyers already choose, and a variant added at the till has to fit into them.
      const attributes = Object.entries(sold).map(([name, options]) => ({ name, options, variation: true }));
      const parent = web.saveProduct({ name: 'Shirt', sku: 'SHIRT', type: 'variable', attributes });
      const first = attributes.map(({ name, options }) => ({ name, option: options[0] }));
      // One variation made of the first options gives the till a product with sizes to begin with,
      // such as Blue and S.
      web.saveProduct({ parent_id: parent.id, regular_price: '9.00', attributes: first });
      await sync('full');
      const [shirt] = rows(`SELECT id FROM products WHERE sku = 'SHIRT'`);
      // The till gives just a name. "White / XL" and "XL/White" both mean white in XL: "White" is
      // a known colour, which leaves XL for the size, although XL is not an option yet. "XL" alone
      // leaves the colour open.
      await shop.call('products.saveVariant', { product_id: Number(shirt!.id), name, selling_price: 900 });
      await sync();
      const added = web.variationsOf(parent.id).slice(1);
      // The first variation is cut off, so what is compared is just what the pass has added. The
      // attributes are expected in the store's order, whatever the order in the name.
      expect(added.map((one) => one.attributes)).toEqual(
        chosen ? [Object.entries(chosen).map(([name, option]) => ({ name, option }))] : [],
      );
      // No new attribute may appear beside the existing ones, or buyers would have one more thing
      // to choose. Where the name is unclear nothing is created, and one message says so.
      expect(web.products.get(parent.id)!.attributes).toHaveLength(attributes.length);
      expect(messages('variation.unclear')).toHaveLength(chosen ? 0 : 1);
      expect(await changesAtRest()).toEqual([]);
    },
  );

  it('takes in variations that show their parent’s SKU, and sells the right one', async () => {
    const { shop, web, sync, rows, changesAtRest } = await openConnectedShop();
    const parent = web.saveProduct({
      name: 'Cap',
      sku: 'CAP',
      type: 'variable',
      attributes: [{ name: 'Size', options: ['S', 'M'] }],
    });
    // The variations are saved without a code, and the store then shows the parent's CAP for each
    // of them. Taken at face value, the code would make both the same goods. S costs 6.00 and M
    // 5.00, so the first is not the cheapest.
    const [small, medium] = ['S', 'M'].map((option) =>
      web.saveProduct({
        parent_id: parent.id,
        regular_price: option === 'S' ? '6.00' : '5.00',
        attributes: [{ name: 'Size', option }],
        manage_stock: true,
        stock_quantity: 4,
      }),
    );
    await sync('full');
    // The till shows the lowest price of its variants.
    expect(await shop.call('products.search', { q: 'Cap' })).toMatchObject([
      { selling_price: 600, variants_from: 500 },
    ]);
    expect(await changesAtRest()).toEqual([]);
    // Three of M are ordered from 4. Had the shared code led to the wrong variant, S would have
    // lost them.
    web.placeOrder(medium!, 3);
    await sync();
    await sync();
    // The till makes a code for each from the parent's code and the variation's id. S keeps 4 and
    // M has 1, and the store agrees below.
    expect(
      rows(
        'SELECT v.sku, l.quantity FROM product_variants v JOIN inventory_levels l ON l.variant_id = v.id ORDER BY v.id',
      ),
    ).toEqual([
      { sku: `CAP-${small!.id}`, quantity: 4 },
      { sku: `CAP-${medium!.id}`, quantity: 1 },
    ]);
    expect(web.products.get(medium!.id)!.stock_quantity).toBe(1);
  });

  it('names a variation by the options that it has, also where a plugin writes others as numbers or as none', async () => {
    const { web, sync, rows, changesAtRest } = await openConnectedShop();
    const names = ['Size', 'Colour'];
    const attributes = names.map((name) => ({ name, options: ['38', 'Red'], variation: true }));
    const shoe = web.saveProduct({ name: 'Shoe', type: 'variable', attributes });
    // The second variation has the number 39 and null for its colour. Neither is the text that an
    // option normally is.
    for (const options of [
      [38, 'Red'],
      [39, null],
    ]) {
      const chosen = names.map((name, place) => ({ name, option: options[place] }));
      web.saveProduct({ parent_id: shoe.id, attributes: chosen, regular_price: '9.00' });
    }
    await sync('full');
    // A number is written out like text, and a missing option leaves no trace in the name: "39",
    // not "39 / null" or "39 / ".
    expect(rows('SELECT name FROM product_variants ORDER BY name')).toEqual([
      { name: '38 / Red' },
      { name: '39' },
    ]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('pairs variants with the variations of the same attributes, which have no SKU', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    const product_id = await addProduct('Jersey');
    const attributes = [{ name: 'Size', options: ['S', 'M', 'L'], variation: true }];
    const parent = web.saveProduct({ name: 'Jersey', sku: 'JERSEY', type: 'variable', attributes });
    // The store lists M, S, L without codes, in another order than the till will have them, so
    // pairing by position would go wrong.
    for (const size of ['M', 'S', 'L']) {
      const counted = { manage_stock: true, stock_quantity: 5, regular_price: '10.00' };
      web.saveProduct({ ...counted, parent_id: parent.id, attributes: [{ name: 'Size', option: size }] });
    }
    // The variant is called "Small", but its attribute says size "s". Attribute names and values
    // match without regard to capitals, and the attribute has to win over the name. The next
    // variant has just its name, "M", to go by.
    await shop.call('products.saveVariant', {
      product_id,
      name: 'Small',
      attributes: { size: 's' },
      opening_stock: 5,
    });
    await shop.call('products.saveVariant', { product_id, name: 'M', opening_stock: 5 });
    await sync('full');
    expect(web.variationsOf(parent.id).map(({ stock_quantity }) => stock_quantity)).toEqual([5, 5, 5]);
    const stock = `SELECT v.name, l.quantity FROM product_variants v JOIN inventory_levels l ON l.variant_id = v.id`;
    // Three rows and not five: "Small" and "M" found their variations and just L was brought in
    // from the store. The counts are 5 throughout, so what gives a double away here is the number
    // of rows.
    expect(rows(`${stock} ORDER BY v.id`).map(Object.values)).toEqual([
      ['Small', 5],
      ['M', 5],
      ['L', 5],
    ]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('knows a variant whose name lists the store’s options in another order', async () => {
    const { shop, web, sync, addProduct, rows } = await openConnectedShop();
    const product_id = await addProduct('Cap');
    // Both attributes offer the same values, so a value does not tell which attribute it belongs
    // to. Order has to decide where it can.
    const attributes = ['Crown', 'Brim'].map((name) => ({
      name,
      options: ['Red', 'Blue', 'M'],
      variation: true,
    }));
    const parent = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable', attributes });
    // "Red / Blue" and "Blue / Red" are two different caps whose names hold the same words, and
    // each must find the one in the same order. "m / blue" fits no variation in its own order and
    // is matched to Blue with M all the same.
    for (const [index, options] of [
      ['Red', 'Blue'],
      ['Blue', 'Red'],
      ['Blue', 'M'],
    ].entries()) {
      const chosen = options.map((option, place) => ({ name: attributes[place]!.name, option }));
      const counted = { manage_stock: true, stock_quantity: 9, regular_price: '10.00' };
      web.saveProduct({ ...counted, parent_id: parent.id, attributes: chosen });
      const name = ['Red / Blue', 'Blue / Red', 'm / blue'][index]!;
      await shop.call('products.saveVariant', { product_id, name, opening_stock: index + 1 });
    }
    await sync('full');
    // The opening stocks of 1, 2 and 3 differ so that a swapped pair would show. The store's 9s
    // are replaced in the same order, and no fourth row has come in.
    expect(rows('SELECT quantity FROM inventory_levels ORDER BY variant_id').map(Object.values)).toEqual([
      [1],
      [2],
      [3],
    ]);
    expect(web.variationsOf(parent.id).map(({ stock_quantity }) => stock_quantity)).toEqual([1, 2, 3]);
  });

  it.each([
    ['till', 'SKU', 'Tee - *'],
    ['till', 'name', 'Tee - *'],
    ['till', 'name', 'Tee (*)'],
    ['website', 'SKU', 'Tee *'],
    ['website', 'name', 'Tee *'],
    ['website', 'name', 'Tee, *'],
  ])(
    'keeps sizes in step that are products of their own at the %s, and of one product on the other side, by %s (%s)',
    async (apartAt, known, named) => {
      // The pattern's star stands for the size, so "Tee (*)" gives "Tee (S)". The patterns cover
      // the ways in which people tend to write a size after a name.
      const nameOf = (size: string) => named.replace('*', size);
      const { shop, web, sync, rows, changesAtRest } = await openConnectedShop();
      const till = tillOf(shop);
      await till.openShifts(['owner']);
      const sizes = ['S', 'M'];
      const skuOf = (size: string) => (known === 'SKU' ? { sku: `TEE-${size}` } : {});
      const counted = { regular_price: '10.00', manage_stock: true, stock_quantity: 4 };
      const here: (Goods & { variant_id: number | null })[] = [];
      // Just one side gets the product with sizes. If the products are apart at the website the
      // till has the parent, otherwise `parent` is false and the store gets it below.
      const parent = apartAt === 'website' && (await till.product({ name: 'Tee', opening_stock: 0 }));
      // Each entry pairs a product id with a variant id, which is null where the size is a product
      // by itself. The steps below can then sell and save either form.
      for (const size of sizes)
        here.push(
          parent
            ? {
                ...parent,
                variant_id: await till.variant(parent, size, { opening_stock: 5, ...skuOf(size) }),
              }
            : {
                ...(await till.product({ name: nameOf(size), opening_stock: 5, ...skuOf(size) })),
                variant_id: null,
              },
        );
      const attributes = [{ name: 'Size', options: sizes, variation: true }];
      const parent_id = parent
        ? undefined
        : web.saveProduct({ name: 'Tee', type: 'variable', attributes }).id;
      // The store's counterpart is a variation or a product of its own. Codes are given in the
      // cases that match by code, and in the others the name is all there is.
      const there = sizes.map((size) => {
        const place = parent_id
          ? { parent_id, attributes: [{ name: 'Size', option: size }] }
          : { name: nameOf(size) };
        return web.saveProduct({ ...counted, ...place, ...skuOf(size) }).id;
      });
      const [small, medium] = here as [(typeof here)[0], (typeof here)[0]];
      const offered = () =>
        there.map((id) => {
          const { regular_price, stock_quantity, status } = web.products.get(id)!;
          return [regular_price, stock_quantity, status];
        });
      await sync('full');
      expect(offered()).toEqual([
        ['10.00', 5, 'publish'],
        ['10.00', 5, 'publish'],
      ]);

      // Four changes come together: two S sold at the till, one M ordered in the store, one more M
      // on hold there, and a new price for S from the store. The price of M follows from the till
      // after a pass.
      await till.sell([till.line(small, 2, { variant_id: small.variant_id })], [till.pay('cash', 2000)]);
      web.placeOrder(web.products.get(there[1]!)!, 1);
      web.placeOrder(web.products.get(there[1]!)!, 1, { status: 'on-hold' });
      web.saveProduct({ id: there[0], regular_price: '11.00' });
      await sync();
      const { id, variant_id } = medium;
      if (variant_id)
        await shop.call('products.saveVariant', {
          ...{ id: variant_id, product_id: id, name: 'M', selling_price: 1200, ...skuOf('M') },
        });
      else
        await shop.call('products.save', {
          ...{ id, name: nameOf('M'), cost_price: 600, selling_price: 1200, ...skuOf('M') },
        });
      await sync();
      // A variant without a price, or with 0, costs what its product does. The query shows that
      // effective price, so both forms give the same rows. Empty stock rows, such as the parent's,
      // are left out.
      const stock = rows(
        `SELECT IFNULL(NULLIF(v.selling_price, 0), p.selling_price) AS price, l.quantity
         FROM inventory_levels l JOIN products p ON p.id = l.product_id LEFT JOIN product_variants v ON v.id = l.variant_id
         WHERE l.quantity <> 0 ORDER BY p.id, v.id`,
      );
      // S has 5 - 2 = 3. M has 5 - 1 = 4, since the order on hold has not taken its piece from the
      // till's stock.
      expect(stock.map(Object.values)).toEqual([
        [1100, 3],
        [1200, 4],
      ]);
      // The store offers one M less than the till counts, 3 and not 4, as the piece on hold is
      // promised to somebody.
      expect(offered()).toEqual([
        ['11.00', 3, 'publish'],
        ['12.00', 3, 'publish'],
      ]);
      expect(await changesAtRest()).toEqual([]);

      await shop.call('products.delete', { id: small.id });
      await sync();
      // Where the till has one product with sizes, deleting `small.id` deletes the parent, and
      // both sizes go off sale. Where the sizes are products of their own, just S goes.
      const isOffered = offered().map(([, , status]) => status === 'publish');
      expect(isOffered).toEqual([false, apartAt === 'till']);
      // The deleted rows are still counted, so the numbers show that nothing was doubled: one
      // product here and two there, or two here and three there, the parent of the store's
      // variations included.
      expect([rows('SELECT 1 FROM products WHERE id > 0').length, web.products.size]).toEqual(
        parent ? [1, 2] : [2, 3],
      );
      assertConsistent(shop.db);
    },
  );

  it('doubles no sizes that are products of one name here, and pairs them once their names tell which is which', async () => {
    const { shop, web, sync, rows, messages, changesAtRest } = await openConnectedShop();
    const till = tillOf(shop);
    const options = ['S', 'M', 'L'];
    const shirts: Goods[] = [];
    // Three products have the same name, and their codes T-S, T-M and T-L do not exist in the
    // store. Nothing safe says which is which size.
    for (const size of options)
      shirts.push(await till.product({ name: 'Shirt', sku: `T-${size}`, opening_stock: 5 }));
    const attributes = [{ name: 'Size', options, variation: true }];
    const { id: parent_id } = web.saveProduct({ name: 'Shirt', type: 'variable', attributes });
    const counted = { regular_price: '10.00', manage_stock: true, stock_quantity: 4 };
    for (const option of options)
      web.saveProduct({ ...counted, parent_id, attributes: [{ name: 'Size', option }] });
    // The first of the store's products is the parent, which has no count to compare, and is cut
    // off.
    const counts = () => [
      rows('SELECT quantity FROM inventory_levels').map(({ quantity }) => quantity),
      [...web.products.values()].slice(1).map(({ stock_quantity }) => stock_quantity),
    ];
    await sync('full');
    // The message tells how to write the names so that the sizes can be recognised. Until then
    // nothing is created on either side.
    expect(messages('product.unclear')).toEqual([expect.stringContaining('such as "Shirt - S"')]);
    expect(await changesAtRest()).toEqual([]);
    const offered = [4, 4, 4];
    // The names are put right one at a time. The counts are checked before each rename, so after
    // the first the store shows 5, 4, 4, and so on. The till's three rows stay three all along.
    for (const [place, size] of options.entries()) {
      expect(counts()).toEqual([[5, 5, 5], offered]);
      const { id } = shirts[place]!;
      const prices = { cost_price: 600, selling_price: 1000 };
      await shop.call('products.save', { id, name: `Shirt - ${size}`, sku: `T-${size}`, ...prices });
      await sync();
      offered[place] = 5;
    }
    expect(counts()).toEqual([[5, 5, 5], offered]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('leaves sizes for sale that are products of their own here when the one over them is deleted', async () => {
    const { shop, web, sync, rows, changesAtRest } = await openConnectedShop();
    const till = tillOf(shop);
    // Three products at the till face one product with two sizes in the store. "Tee" itself
    // corresponds to the parent, and the other two to its sizes. The third needs no name, as it is
    // just there to stay on sale.
    const [tee, small] = [
      await till.product({ name: 'Tee', selling_price: 0, opening_stock: 0 }),
      await till.product({ name: 'Tee - S' }),
      await till.product({ name: 'Tee - M' }),
    ];
    const options = ['S', 'M'];
    const attributes = [{ name: 'Size', options, variation: true }];
    const parent = web.saveProduct({ name: 'Tee', type: 'variable', attributes });
    const sizes = options.map((option) =>
      web.saveProduct({
        ...{ parent_id: parent.id, regular_price: '10.00' },
        attributes: [{ name: 'Size', option }],
      }),
    );
    const offered = () => [parent, ...sizes].map(({ id }) => web.products.get(id)!.status === 'publish');
    await sync('full');
    // Deleting "Tee" would normally hide its partner. The partner is the page on which S and M are
    // sold, so it has to stay published as long as they are.
    await shop.call('products.delete', { id: tee.id });
    await sync();
    expect(offered()).toEqual([true, true, true]);
    expect(await changesAtRest()).toEqual([]);
    await shop.call('products.delete', { id: small.id });
    await sync();
    // Deleting "Tee - S" hides that one size, and the parent and M go on.
    expect(offered()).toEqual([true, false, true]);

    const counted = { regular_price: '12.00', manage_stock: true, stock_quantity: 3 };
    // A size added in the store comes in the way the till keeps the others, as a product of its
    // own called "Tee - L". That holds even though the till's own "Tee" is gone. One of the 3 is
    // ordered, which leaves 2.
    const large = web.saveProduct({
      ...{ ...counted, parent_id: parent.id },
      attributes: [{ name: 'Size', option: 'L' }],
    });
    web.placeOrder(large);
    await sync();
    expect(
      rows(
        `SELECT name, selling_price, quantity FROM products p JOIN inventory_levels l ON l.product_id = p.id
         WHERE p.name = 'Tee - L'`,
      ).map(Object.values),
    ).toEqual([['Tee - L', 1200, 2]]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('goes on selling loose what the store sells in packs, whose orders take their weight off the stock', async () => {
    const { shop, web, sync, rows, messages, changesAtRest } = await openConnectedShop();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const unit_id = till.value(`SELECT id FROM units WHERE abbreviation = 'kg'`);
    // Rice is kept by the kilogram at the till with 50.5 kg in stock, and the store sells it in
    // packs of 500 g and 5 kg.
    const rice = await till.product({ name: 'Rice', unit_id, selling_price: 200, opening_stock: 50.5 });
    const options = ['500 g', '5 kg'];
    const attributes = [{ name: 'Weight', options, variation: true }];
    const parent = web.saveProduct({ name: 'Rice', type: 'variable', attributes });
    const packs = options.map((option) =>
      web.saveProduct({
        ...{ parent_id: parent.id, regular_price: '9.50', manage_stock: true, stock_quantity: 4 },
        attributes: [{ name: 'Weight', option }],
      }),
    );
    await sync('full');
    await till.sell([till.line(rice, 1.5)], [till.pay('cash', 300)]);
    // Two of each pack are ordered: 2 × 500 g = 1 kg and 2 × 5 kg = 10 kg.
    for (const pack of packs) web.placeOrder(pack, 2);
    await sync();
    // Starting from 50.5, the loose sale takes 1.5 and the packs 1 and 10, which leaves 38 kg.
    // Booking packs as pieces would have taken 2 and 2.
    expect(till.stock(rice)).toBe(50.5 - 1.5 - 1 - 10);
    // The line's quantity is the weight, so that the stock comes out right, and its name tells the
    // packs that were bought. The total is the price of the packs, 2 × 9.50 = 19.00, and not the
    // weight times the till's price.
    expect(rows(`SELECT name, quantity, line_total FROM sale_items WHERE name LIKE 'Rice -%'`)).toEqual([
      { name: 'Rice - 500 g × 2 = 1 kg', quantity: 1, line_total: 1900 },
      { name: 'Rice - 5 kg × 2 = 10 kg', quantity: 10, line_total: 1900 },
    ]);
    // The packs keep the store's own count, 4 - 2 = 2. The till does not know how much of the rice
    // is already packed, so it does not overwrite it.
    expect(packs.map(({ id }) => web.products.get(id)!.stock_quantity)).toEqual([2, 2]);
    expect(messages('product.packs')).toHaveLength(1);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('keeps its count of a product until the store has some of its sizes', async () => {
    const { web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    // The till counts 11 shirts without saying which size they are, and the store has sizes that
    // are all at 0.
    await addProduct('Shirt', { opening_stock: 11 });
    const attributes = [{ name: 'Size', options: ['S', 'M'], variation: true }];
    const parent = web.saveProduct({ name: 'Shirt', sku: 'SHIRT', type: 'variable', attributes });
    const sizes = ['S', 'M'].map((option) =>
      web.saveProduct({
        ...{ parent_id: parent.id, regular_price: '10.00', manage_stock: true, stock_quantity: 0 },
        attributes: [{ name: 'Size', option }],
      }),
    );
    const counts = () => rows('SELECT quantity FROM inventory_levels ORDER BY variant_id').map(Object.values);
    await sync('full');
    // The 11 must not be wiped out by sizes that hold nothing. The single row shows that the till
    // still counts the product as a whole.
    expect(counts()).toEqual([[11]]);
    expect(await changesAtRest()).toEqual([]);
    web.saveProduct({ id: sizes[0]!.id, stock_quantity: 4 });
    await sync();
    // Once the store has 4 of S, its sizes are counted and the till changes over. The count of the
    // whole becomes 0, or the goods would be there twice, and S gets its 4.
    expect(counts()).toEqual([[0], [4]]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('replaces no count of the store by one that nobody made, and offers nothing new before it came in', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    // None of these goods has an opening stock. The till has no count for them, which is not the
    // same as having counted none.
    const plate = await addProduct('Plate');
    const bowl = await addProduct('Bowl');
    const cup = await addProduct('Cup');
    const set = await addProduct('Set', {
      product_type: 'bundle',
      bundle_items: [{ component_product_id: plate, quantity: 2 }],
    });
    const cap = await addProduct('Cap');
    await shop.call('products.saveVariant', { product_id: cap, name: 'S', sku: 'CAP-S' });
    const counted = { manage_stock: true, stock_quantity: 50 };
    web.saveProduct({ name: 'Plate', sku: 'PLATE' });
    web.saveProduct({ name: 'Bowl', sku: 'BOWL', ...counted });
    const parent = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    web.saveProduct({ parent_id: parent.id, sku: 'CAP-S', ...counted });
    // The order is placed before the first pass and brings the store's count of bowls from 50 to
    // 48. The till must start from 48 and not take the two off again.
    web.placeOrder(web.bySku('BOWL')!, 2);
    const counts = () =>
      ['PLATE', 'BOWL', 'CAP-S', 'CUP', 'SET'].map((sku) => web.bySku(sku)!.stock_quantity);
    await sync('full');
    await sync();
    // In the order of the list: the plate is uncounted in the store and stays so, bowl and cap
    // keep the store's numbers, and the cup and the set, which the till has just created there,
    // start at 0 because nothing of them has come in.
    expect(counts()).toEqual([null, 48, 50, 0, 0]);
    expect(rows('SELECT quantity FROM inventory_levels WHERE product_id = ?', bowl)).toEqual([
      { quantity: 48 },
    ]);
    expect(await changesAtRest()).toEqual([]);

    await shop.call('inventory.adjust', { product_id: plate, quantity: 6, reason: 'opening_stock' });
    await sync();
    // Six plates have been received, and that is a count somebody made, so it is sent. The set
    // needs two plates each and can be sold 6 / 2 = 3 times.
    expect(counts()).toEqual([6, 48, 50, 0, 3]);
    // The set now needs one plate and one cup. With no cup ever received it cannot be put
    // together, so its count falls from 3 to 0 although no stock has moved.
    await shop.call('products.save', {
      ...{ id: set, name: 'Set', sku: 'SET', cost_price: 400, selling_price: 1000, product_type: 'bundle' },
      bundle_items: [plate, cup].map((component_product_id) => ({ component_product_id, quantity: 1 })),
    });
    await sync();
    expect(counts()).toEqual([6, 48, 50, 0, 0]);
    assertConsistent(shop.db);
  });

  it.each([
    ['no size', {}, 0],
    ['the product as a whole', { manage_stock: true, stock_quantity: 12 }, 1],
  ])('sells sizes without a count where the store counts %s', async (_, stock, warnings) => {
    const { web, sync, product, messages, changesAtRest } = await openConnectedShop();
    // The second case puts a count of 12 on the parent, while the size below it has none. The till
    // counts by size and has nowhere to put those 12.
    const parent = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable', ...stock });
    web.saveProduct({ parent_id: parent.id, regular_price: '5.00' });
    await sync('full');
    // Goods without a count per size are sold uncounted at the till. The warning comes just where
    // the store did have a number that is now ignored.
    expect(product('CAP')).toMatchObject({ track_stock: 0 });
    expect(messages('product.uncounted')).toHaveLength(warnings);
    expect(await changesAtRest()).toEqual([]);
    // The count on the parent is still the store's afterwards. Switching tracking off at the till
    // must not reach back and end it.
    expect(web.bySku('CAP')).toMatchObject(stock);
  });

  it('pairs products that nobody gave a SKU by name, and takes no number of the till’s for another’s', async () => {
    const { shop, web, sync, rows, product, changesAtRest } = await openConnectedShop();
    // Saved without a code, the goods get numbers from the till in turn: SKU-000001 for the soap
    // up to SKU-000003 for the vase.
    for (const name of ['Soap', 'Teapot', 'Vase']) {
      await shop.call('products.save', { name, cost_price: 100, selling_price: 200 });
    }
    // The mug in the store carries SKU-000001, the number that the till gave the soap. Numbers
    // that the till hands out by itself say nothing about the goods, so mug and soap must not be
    // paired.
    web.saveProduct({ name: 'Mug', sku: 'SKU-000001', regular_price: '10.00' });
    web.saveProduct({ name: 'Teapot', regular_price: '2.00' });
    web.saveProduct({ name: 'Spoon', regular_price: '1.00' });
    const vase = web.saveProduct({ name: 'Vase', sku: 'V-7', regular_price: '2.00' });
    await sync('full');
    await sync();
    // Each side goes on with its own code.
    expect(web.products.get(vase.id)!.sku).toBe('V-7');
    expect(product('SKU-000003')!.name).toBe('Vase');
    const goods = [
      ['Mug', 1000],
      ['Soap', 200],
      ['Spoon', 100],
      ['Teapot', 200],
      ['Vase', 200],
    ];
    // Five products on each side, with their own prices: the mug did not become the soap, and
    // teapot and vase were found by their names.
    expect(rows('SELECT name, selling_price FROM products ORDER BY name').map(Object.values)).toEqual(goods);
    const offered = [...web.products.values()].map((one) => [one.name, Number(one.regular_price) * 100]);
    expect(offered.sort()).toEqual(goods);
    expect(await changesAtRest()).toEqual([]);
  });

  it('knows books by their ISBN, which the website has for a SKU or beside it, and takes no edition for another', async () => {
    // Goods of the store that are unknown here are not to be created, so the till's list shows by
    // itself which books were recognised.
    const { shop, web, id, sync, rows, changesAtRest } = await openConnectedShop({ create_local: false });
    const till = tillOf(shop);
    const put = (name: string, barcode: string, fields = {}) =>
      till.product({ name, barcode, opening_stock: 3, ...fields });
    await put('Emma', '9780141439587');
    await put('HAMLET PB', '9780141396507', { sku: 'HAM-1' });
    await put('Ulysses', '9780141182803');
    // The third argument is the barcode field that the store keeps beside the SKU. The count of 8
    // differs from the till's 3, which later tells paired books from the rest.
    const addThere = (name: string, sku: string, global_unique_id = '') =>
      web.saveProduct({ name, sku, global_unique_id, manage_stock: true, stock_quantity: 8 });
    // Emma has the ISBN, with hyphens, as its SKU. Hamlet has a SKU of its own and the ISBN beside
    // it. Ulysses has the same name as the till's but another ISBN, so it is another edition.
    addThere('Emma, by Jane Austen', '978-0-14-143958-7');
    addThere('Hamlet', 'W-77', '9780141396507');
    addThere('Ulysses', '9780679600114');
    addThere('Dubliners (Penguin)', '9780140186475');
    // The preview uses the same rules: Ulysses is listed on both sides as having no partner, in
    // spite of the name.
    expect(await shop.call('woo.beforeFirstSync', { id })).toMatchObject({
      till: ['Ulysses'],
      store: ['Dubliners (Penguin)', 'Ulysses'],
    });
    await sync('full');
    // Dubliners is added at the till after the first pass. It must find the book that has been in
    // the store all along, although nothing about that book has changed since.
    await put('Dubliners', '9780140186475');
    await sync();

    expect(rows('SELECT name, sku FROM products ORDER BY id').map(Object.values)).toEqual([
      ['Emma', 'SKU-000001'],
      ['HAMLET PB', 'HAM-1'],
      ['Ulysses', 'SKU-000002'],
      ['Dubliners', 'SKU-000003'],
    ]);
    const offered = [...web.products.values()].map((one) => [one.name, one.sku, one.stock_quantity]);
    // The paired books show the till's 3 and keep the store's names and codes. The store's Ulysses
    // still has its 8, and the till's edition stands beside it as a product of its own.
    expect(offered).toEqual([
      ['Emma, by Jane Austen', '978-0-14-143958-7', 3],
      ['Hamlet', 'W-77', 3],
      ['Ulysses', '9780679600114', 8],
      ['Dubliners (Penguin)', '9780140186475', 3],
      ['Ulysses', 'SKU-000002', 3],
    ]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('takes no variant’s number for another’s, and sells a variant whose code is taken without it', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    const attributes = (option: string) => [{ name: 'Size', option }];
    // The opening stock is the place in the list, 1 for the first name and 2 for the second, so
    // that mixed-up variants can be told by their counts.
    const addVariants = async (product_id: number, names: string[]) => {
      for (const [index, name] of names.entries()) {
        const opening_stock = index + 1;
        await shop.call('products.saveVariant', {
          ...{ product_id, name, attributes: { Size: name }, opening_stock },
        });
      }
    };
    const addVariations = (name: string, sku: string, variations: [sku: string, size: string][]) => {
      const parent = web.saveProduct({
        ...{ name, sku, type: 'variable' },
        attributes: [{ name: 'Size', options: variations.map(([, size]) => size) }],
      });
      for (const [code, size] of variations) {
        const counted = { manage_stock: true, stock_quantity: 9, regular_price: '7.00' };
        web.saveProduct({ ...counted, parent_id: parent.id, sku: code, attributes: attributes(size) });
      }
      return parent.id;
    };
    // The soap is the first product in this shop, hence the id 1 in the next call. Its number is
    // the one that the store's mug bears as its SKU.
    await shop.call('products.save', { name: 'Soap', cost_price: 100, selling_price: 200 });
    await addVariants(1, ['S']);
    // Even the size agrees, SKU-000001-S, and still belongs to other goods. The soap has to be
    // sold in the store under some other code or none.
    const mug = addVariations('Mug', 'SKU-000001', [['SKU-000001-S', 'S']]);
    // The sizes are named in Arabic script, and the store lists them the other way round with
    // codes that end in 1 and 2. The names have to decide, not the position or the number in the
    // code.
    await addVariants(await addProduct('Thobe'), ['كبير', 'صغير']);
    const thobe = addVariations('Thobe', 'THOBE', [
      ['THOBE-1', 'صغير'],
      ['THOBE-2', 'كبير'],
    ]);
    await sync('full');
    web.placeOrder(web.variationsOf(mug)[0]!, 2);
    await sync();

    const counts = (id: number) => web.variationsOf(id).map(({ stock_quantity }) => stock_quantity);
    const soap = [...web.products.values()].find(({ name }) => name === 'Soap')!;
    // The mug had 9 and sold 2. The soap has its single piece. For the garment the store's first
    // size is the till's second, so the counts read 2 and 1.
    expect([counts(mug), counts(soap.id), counts(thobe)]).toEqual([[7], [1], [2, 1]]);
    const stock = `SELECT p.name, v.name AS size, l.quantity FROM inventory_levels l
      JOIN products p ON p.id = l.product_id LEFT JOIN product_variants v ON v.id = l.variant_id ORDER BY l.variant_id`;
    expect(rows(stock).map(Object.values)).toEqual([
      ['Soap', 'S', 1],
      ['Thobe', 'كبير', 1],
      ['Thobe', 'صغير', 2],
      ['Mug', 'S', 7],
    ]);
    expect(await changesAtRest()).toEqual([]);
  });

  it.each([
    ['by size', { manage_stock: true, stock_quantity: 4 }, [null, 3, 4], [0, 3, 4]],
    ['no size', {}, [9, null, null], [9]],
  ])('doubles no stock that the till counts as a whole and the store %s', async (_, counted, there, here) => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    // The till has 10 jerseys and no sizes, whereas the store has two sizes. The table's last two
    // columns are the counts after one S has been ordered, first in the store and then at the
    // till.
    await addProduct('Jersey', { opening_stock: 10 });
    const attributes = [{ name: 'Size', options: ['S', 'M'], variation: true }];
    const parent = web.saveProduct({ name: 'Jersey', sku: 'JERSEY', type: 'variable', attributes });
    const [small] = ['S', 'M'].map((option) =>
      web.saveProduct({ ...counted, parent_id: parent.id, attributes: [{ name: 'Size', option }] }),
    );
    await sync('full');
    web.placeOrder(small!);
    await sync();
    // Where the store counts by size, its 4 and 4 replace the till's 10, whose whole becomes 0,
    // and the order makes 3 of the first. Where it counts no size, the 10 goes onto the parent and
    // the order leaves 9. In neither case do the 10 and the sizes add up.
    expect([...web.products.values()].map(({ stock_quantity }) => stock_quantity)).toEqual(there);
    expect(
      rows('SELECT quantity FROM inventory_levels ORDER BY variant_id').map((row) => row.quantity),
    ).toEqual(here);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('doubles nothing when the store is connected anew, unless another one was built there', async () => {
    const { shop, web, id, sync, connect, rows } = await openConnectedShop();
    const counted = { regular_price: '5.00', manage_stock: true, stock_quantity: 5 };
    // The mug has no code, and neither has the one size of the shirt. After the links are gone,
    // they are hard to recognise.
    const mug = web.saveProduct({ ...counted, name: 'Mug' });
    const shirt = web.saveProduct({ name: 'Shirt', sku: 'SHIRT', type: 'variable' });
    web.saveProduct({ ...counted, parent_id: shirt.id });
    await sync('full');
    // Product 1 is the mug, the first that came in. Its new name is not sent before the connection
    // is removed, so the names on the two sides differ when the store is connected anew.
    updateRow(shop.ctx(), 'products', 1, { name: 'Big mug' });
    await shop.call('woo.removeConnection', { id });
    const second = await connect();
    await sync('full', second.id);
    expect(web.products.get(mug.id)).toMatchObject({ name: 'Big mug' });
    // Mug, shirt and size are the three entries of the store, against two products and one variant
    // at the till. `{ 1: 1 }` is the shape of a row of `SELECT 1`. The numbers are unchanged, so
    // the mug was known again despite its new name.
    expect([
      web.products.size,
      rows('SELECT 1 FROM products'),
      rows('SELECT 1 FROM product_variants'),
    ]).toEqual([3, Array(2).fill({ 1: 1 }), [{ 1: 1 }]]);

    await shop.call('woo.removeConnection', { id: second.id });
    // The ids stay and the goods behind them change, as happens when a shop is built anew at the
    // same address. An id that is known from before must not be enough to pair them.
    web.saveProduct({ id: mug.id, name: 'Stranger' });
    web.saveProduct({ id: shirt.id, name: 'Other', sku: 'OTHER' });
    const third = await connect();
    await sync('full', third.id);
    // The two strangers come in as new products, and the old goods keep their names.
    expect(rows('SELECT name FROM products ORDER BY id').map(({ name }) => name)).toEqual([
      'Big mug',
      'Shirt',
      'Stranger',
      'Other',
    ]);
  });

  it('sends goods on to a second store of which it has only heard from the first', async () => {
    const { web, sync, addProduct, openSecondStore } = await openConnectedShop();
    const { market, id } = await openSecondStore();
    await addProduct('Coffee');
    // Two passes bring the second store up to date, so that what it gets later is due to the new
    // tea alone.
    for (let round = 0; round < 2; round++) await sync('incremental', id);
    // Another computer made it, and sync has yet to bring it.
    const meta_data = [tillMark('0198c0de-0000-7000-8000-000000000001', 'Tea')];
    // The tea carries the mark of a till product whose id this till does not have. The first
    // store's pass comes first, since this is how the till hears of the tea. The pass for the
    // second store then has to create it there.
    web.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '3.50', meta_data });
    await sync();
    await sync('incremental', id);
    expect(market.data.bySku('TEA')).toMatchObject({ regular_price: '3.50' });
  });

  it('takes one of the store’s products for the till’s of that name, and leaves the other its price and count', async () => {
    const { web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    await addProduct('Cup', { opening_stock: 3, sku: null });
    // Two products in the store share the name of the till's one cup, which has no code typed in.
    // They differ in price, 10.00 and 12.00.
    for (const regular_price of ['10.00', '12.00'])
      web.saveProduct({ name: 'Cup', regular_price, manage_stock: true, stock_quantity: 7 });
    await sync('full');
    const levels = `SELECT selling_price, quantity FROM products p JOIN inventory_levels ON product_id = p.id`;
    // The first is paired and takes the till's count of 3. The second becomes a product of its own
    // with its 12.00 and 7, since pairing both would put one stock on sale twice.
    expect(rows(levels).map(Object.values)).toEqual([
      [1000, 3],
      [1200, 7],
    ]);
    expect([...web.products.values()].map((one) => [one.regular_price, one.stock_quantity])).toEqual([
      ['10.00', 3],
      ['12.00', 7],
    ]);
    expect(await changesAtRest()).toEqual([]);
  });

  it('prefers the store’s product with the till’s code to one that only has its name, and takes the code from a deleted one', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop({
      conflict_policy: 'woocommerce',
    });
    await addProduct('Cup');
    // The lamp is created and deleted before the first pass. Its row still holds the code LAMP,
    // which the store's lamp will need.
    await shop.call('products.delete', { id: await addProduct('Lamp') });
    // The cup without a code is listed before the one with the code. Taking the first that fits by
    // name would pair the wrong one, which the price of 8.00 would show.
    web.saveProduct({ name: 'Cup', regular_price: '8.00' });
    web.saveProduct({ name: 'Cup', sku: 'CUP', regular_price: '9.00' });
    web.saveProduct({ name: 'Lamp', sku: 'LAMP', regular_price: '7.00' });
    await sync('full');
    const goods = rows(`SELECT sku, selling_price FROM products WHERE id > 0 AND deleted_at IS NULL`);
    // The cup with the code is the till's and takes the store's 900, as the policy says. The other
    // one gets a code made for it, ONLINE-1, and the new lamp has taken LAMP from the deleted row.
    expect(goods.map(Object.values)).toEqual([
      ['CUP', 900],
      ['ONLINE-1', 800],
      ['LAMP', 700],
    ]);
    // Nothing has been hidden: deleting the till's lamp before it was ever linked does not count
    // against the store's.
    expect([...web.products.values()].map(({ status }) => status)).toEqual(Array(3).fill('publish'));
    expect(await changesAtRest()).toEqual([]);
  });

  it('makes sizes once in a store that is too slow to answer', async () => {
    const { shop, store, web, sync, addProduct, rows, makeJobsDue, work } = await openConnectedShop();
    const product_id = await addProduct('Shirt');
    const prices = { cost_price: 400, selling_price: 1000 };
    for (const name of ['S', 'M'])
      await shop.call('products.saveVariant', { ...prices, product_id, name, opening_stock: 3 });
    // Two answers are to be lost. The counter goes down just for requests that create sizes,
    // because the other conditions are tested before it.
    let lost = 2;
    store.intercept = ({ method, path }, _response, work) => {
      // For the first two matching requests the store does the work and then reports a timeout, so
      // the sizes exist though the till is told of a failure. A plain retry would make them again.
      // Other requests return nothing and are handled as usual.
      if (method !== 'POST' || !path.endsWith('variations/batch') || lost-- <= 0) return;
      work();
      throw new StoreRefusal(504, 'timeout');
    };
    // A full pass, the retried jobs and one more full pass give every path a chance to create the
    // sizes a second time. There must be two variations and two stock rows in the end.
    await sync('full');
    makeJobsDue();
    await work();
    await sync('full');
    expect(web.variationsOf(web.bySku('SHIRT')!.id)).toHaveLength(2);
    expect(rows('SELECT quantity FROM inventory_levels').map(Object.values)).toEqual([[3], [3]]);
  });

  it('makes a product once whose number is another’s in a store that is too slow to answer', async () => {
    const { store, web, sync, addProduct, rows, makeJobsDue, work } = await openConnectedShop();
    await addProduct('Cup', { sku: null, opening_stock: 3 });
    // The lamp holds the number that the till gave the cup. The cup can therefore not be created
    // under it and is sent with an empty code.
    web.saveProduct({ name: 'Lamp', sku: 'SKU-000001', regular_price: '2.00' });
    let lost = 2;
    // The request is recognised by that empty code in the first entry to be created. Without a
    // code the store has nothing by which it could refuse a second cup, so a lost answer is at its
    // most harmful here.
    store.intercept = ({ method, body }, _response, make) => {
      const { create = [] } = body as { create?: { sku: string }[] };
      if (method !== 'POST' || create[0]?.sku !== '' || lost-- <= 0) return;
      make();
      throw new StoreRefusal(504, 'timeout');
    };
    // Three rounds are more than the two lost answers, so at least one attempt is answered
    // properly. The store has one cup at the end, and the till one stock row.
    for (let round = 0; round < 3; round++) {
      await sync('full');
      makeJobsDue();
      await work();
    }
    expect([...web.products.values()].map(({ name }) => name)).toEqual(['Lamp', 'Cup']);
    expect(rows('SELECT quantity FROM inventory_levels').map(Object.values)).toEqual([[3]]);
  });

  it('links a product that was deleted in the store and made anew', async () => {
    const { web, sync, addProduct, messages } = await openConnectedShop();
    await addProduct('Kettle', { opening_stock: 3 });
    await sync('full');
    web.remove(web.bySku('KETTLE')!.id);
    // The kettle's id is gone and the same code stands under a new one, with another price and no
    // count. Both happen between two passes.
    web.saveProduct({ name: 'Kettle', sku: 'KETTLE', regular_price: '1.00' });
    await sync();
    await sync();
    // The lost id must not end in a dead job. The link moves to the new product, which gets the
    // till's price and stock, and its 1.00 is not taken for a change made by the store.
    expect(messages('job.dead')).toEqual([]);
    expect(web.bySku('KETTLE')).toMatchObject({ regular_price: '10.00', stock_quantity: 3 });
  });

  it.each(['till', 'website'])('follows three products that exchange their SKUs at the %s', async (side) => {
    const { shop, web, sync, addProduct, rows, makeJobsDue, work, changesAtRest } = await openConnectedShop();
    const goods: { name: string; id: number; remoteId: number }[] = [];
    for (const name of ['Kettle', 'Pot', 'Cup'])
      goods.push({ name, id: await addProduct(name, { opening_stock: 9 }), remoteId: 0 });
    await sync('full');
    // The store's ids are noted before the codes change, because looking a product up by its code
    // would soon find another one.
    for (const one of goods) one.remoteId = web.bySku(one.name)!.id;
    web.passSeconds(60);
    const prices = { cost_price: 400, selling_price: 1000 };
    // Each product is to get the code of the next: the kettle gets POT, the pot CUP and the cup
    // KETTLE.
    const exchanged = goods.map(({ name }, place) => [name, goods[(place + 1) % 3]!.name.toUpperCase()]);
    // The codes go through A, B and C first, since no code may be in use twice while they are
    // exchanged. No pass runs in between, so the other side sees just the finished ring, in which
    // each wanted code is still held by one of the three.
    for (const skus of [['A', 'B', 'C'], exchanged.map(([, sku]) => sku)])
      for (const [place, { name, id, remoteId }] of goods.entries()) {
        const sku = skus[place]!;
        if (side === 'till') await shop.call('products.save', { id, name, sku, ...prices });
        else web.saveProduct({ id: remoteId, sku });
      }
    await sync();
    // A code that is still taken can have to wait for a later attempt, so the postponed jobs are
    // made due and run before the outcome is judged.
    makeJobsDue();
    await work();
    expect(rows('SELECT name, sku FROM products WHERE id > 0').map(Object.values)).toEqual(exchanged);
    expect([...web.products.values()].map(({ name, sku }) => [name, sku])).toEqual(exchanged);
    expect(await changesAtRest()).toEqual([]);
  });

  it('offers nothing for 0, no material of the workshop and nothing that needs a prescription', async () => {
    const { shop, web, sync, addProduct } = await openConnectedShop();
    const id = await addProduct('Kettle');
    await addProduct('Cloth');
    const component_product_id = await addProduct('Codeine', { is_restricted: true });
    // The kit is not restricted itself but contains something that is. Selling it online would
    // hand out the restricted part, so it has to stay off the store too.
    await addProduct('Kit', {
      product_type: 'bundle',
      bundle_items: [{ component_product_id, quantity: 1 }],
    });
    // The material kind is set in the table directly, after the cloth has been created as ordinary
    // goods.
    shop.db.exec(`UPDATE products SET material_kind = 'fabric' WHERE sku = 'CLOTH'`);
    await sync('full');
    await sync();
    // The kettle is the one product in the store. Cloth, codeine and kit were not created, not
    // even as hidden ones.
    expect([...web.products.values()]).toMatchObject([{ sku: 'KETTLE', regular_price: '10.00' }]);
    // A price of 0 at the till is sent as an empty price. The store does not sell goods without a
    // price, whereas "0.00" would give them away.
    updateRow(shop.ctx(), 'products', id, { selling_price: 0 });
    await sync();
    expect(web.bySku('KETTLE')).toMatchObject({ regular_price: '' });
  });

  it('sends a price that follows from the cost back to the store', async () => {
    const { shop, web, sync, product, changesAtRest } = await openConnectedShop();
    // The price is 50 per cent on top of the cost: 1000 × 1.5 = 1500, whatever is given as the
    // selling price.
    const price_rule = { basis: 'markup', kind: 'percent', value: 50 } as const;
    await shop.call('products.save', {
      name: 'Ruled',
      sku: 'RULED',
      cost_price: 1000,
      selling_price: 0,
      price_rule,
    });
    await sync('full');
    web.saveProduct({ id: web.bySku('RULED')!.id, regular_price: '12.00' });
    await sync();
    // The store's 12.00 cannot be kept at the till, where the rule sets the price. The store is
    // corrected to 15.00, so that the two do not stay apart for good.
    expect([product('RULED')!.selling_price, web.bySku('RULED')!.regular_price]).toEqual([1500, '15.00']);
    expect(await changesAtRest()).toEqual([]);
  });

  // With 7.5 % tax, 14.99 comes to 16.11 and 10.02 to 10.77. Without it, 10.00 is 9.30 and 10.02 is 9.32.
  it.each([
    [
      'in them',
      true,
      { TEA: '10.00', CUP: '16.11', 'CAP-S': '10.75' },
      { TEA: 1002, CUP: 932, 'CAP-S': 932 },
    ],
    [
      'on top',
      false,
      { TEA: '9.30', CUP: '14.99', 'CAP-S': '10.00' },
      { TEA: 1077, CUP: 1002, 'CAP-S': 1002 },
    ],
  ])('asks for the same money in a store whose prices have their tax %s', async (_, inside, sent, taken) => {
    const { shop, web, sync, addProduct, product, rows, changesAtRest } = await openConnectedShop();
    // This is the answer that ends up in the cursor `prices_include_tax` and that `toStorePrice`
    // and `toTillPrice` go by. It has to be set before the first pass.
    web.pricesIncludeTax = inside;
    shop.db.exec(`INSERT INTO tax_rates (name, rate) VALUES ('VAT', 7.5)`);
    const tax_rate_id = Number(rows('SELECT id FROM tax_rates WHERE rate = 7.5')[0]!.id);
    // Tea has its tax in the price, while cup and cap have it on top, so in either kind of store
    // some of the goods need converting and others do not. The cap's price is on its variant,
    // which takes the tax from the product.
    await addProduct('Tea', { tax_rate_id, tax_inclusive: true });
    await addProduct('Cup', { tax_rate_id, tax_inclusive: false, selling_price: 1499 });
    const product_id = await addProduct('Cap', { tax_rate_id, tax_inclusive: false });
    await shop.call('products.saveVariant', { product_id, name: 'S', sku: 'CAP-S', selling_price: 1000 });
    // The pot exists just in the store and has no counterpart with a tax of its own to convert by.
    web.saveProduct({ name: 'Pot', sku: 'POT', regular_price: '20.00' });
    await sync('full');
    const prices = (read: (sku: string) => unknown) =>
      Object.fromEntries(Object.keys(sent).map((sku) => [sku, read(sku)]));
    // With tax inside, tea goes out unchanged and the cap's 10.00 becomes 10.75. With tax on top,
    // tea goes out as 1000 / 1.075, or 9.30, and the cap unchanged.
    expect(prices((sku) => web.bySku(sku)!.regular_price)).toEqual(sent);
    // The pot's 20.00 is taken as it is, and the product is marked as having its tax inside or on
    // top just as the store has it.
    expect(product('POT')).toMatchObject({ selling_price: 2000, tax_inclusive: inside ? 1 : 0 });
    expect(await changesAtRest()).toEqual([]);
    const setRate = (rate: number) =>
      shop.call('settings.saveTaxRate', { id: tax_rate_id, name: 'VAT', rate });
    // The rate changes and no product does, yet what the store has to ask is different now. At 20
    // per cent, 14.99 plus tax is 17.99, and 10.00 without its tax is 8.33.
    await setRate(20);
    await sync();
    expect(web.bySku(inside ? 'CUP' : 'TEA')!.regular_price).toBe(inside ? '17.99' : '8.33');
    await setRate(7.5);
    await sync();
    expect(prices((sku) => web.bySku(sku)!.regular_price)).toEqual(sent);

    // Each price becomes 10.02 in the store, an amount that does not divide evenly, so rounding
    // could creep in on the way back.
    for (const sku of Object.keys(sent)) web.saveProduct({ id: web.bySku(sku)!.id, regular_price: '10.02' });
    await sync();
    // The code may be a product's or a variant's. The second half of the query takes the variant's
    // price, or the product's where the variant has none or 0.
    const atTill = `SELECT selling_price FROM products WHERE sku = ?1 UNION ALL SELECT IFNULL(NULLIF(v.selling_price, 0), p.selling_price)
      FROM product_variants v JOIN products p ON p.id = v.product_id WHERE v.sku = ?1`;
    expect(prices((sku) => rows(atTill, sku)[0]!.selling_price)).toEqual(taken);
    expect(await changesAtRest()).toEqual([]);
    // The store still says 10.02. A price of 932 converts to 10.02 again, and so does 1077 the
    // other way. If conversion and its reverse disagreed by a cent, the till would overwrite the
    // price that somebody has just typed in.
    expect(prices((sku) => web.bySku(sku)!.regular_price)).toEqual(prices(() => '10.02'));
  });

  it('sells the same goods in a website that has them once in each language', async () => {
    const { web, sync, addProduct, rows, messages } = await openConnectedShop();
    await addProduct('Kettle', { opening_stock: 10 });
    await sync('full');
    // The translation has the same code and every other field of the original except id and name.
    // It is put straight into the store's data, past whatever `saveProduct` does with a code that
    // is already in use.
    const copy = { ...web.bySku('KETTLE')!, id: web.nextId(), name: 'Bouilloire' };
    web.products.set(copy.id, copy);
    await sync('full');
    // The order names the translated product, which the till does not list. It must still take 2
    // of the one stock of 10, and leave 8 under the one name.
    web.placeOrder(copy, 2);
    await sync();
    expect(rows('SELECT name, (SELECT SUM(quantity) FROM inventory_levels) AS stock FROM products')).toEqual([
      { name: 'Kettle', stock: 8 },
    ]);
    expect(messages('job.dead')).toEqual([]);
  });

  it('taxes new goods as the other side does, such as books, and says which others the sides tax apart', async () => {
    const { shop, web, sync, addProduct, rows, messages, changesAtRest } = await openConnectedShop();
    web.pricesIncludeTax = false;
    // `ratesOfClasses` keeps the rates for the country in which the store is, here {"standard":
    // 19, "reduced-rate": 7}. The French 5.5 per cent is for other buyers and must not replace or
    // add to the 7.
    web.taxRates = [
      { id: 1, country: 'DE', class: 'standard', rate: '19.0000' },
      { id: 2, country: 'FR', class: 'reduced-rate', rate: '5.5000' },
      { id: 3, country: 'DE', class: 'reduced-rate', rate: '7.0000' },
    ];
    // The default rate is what `usualRate` returns. Without it, `unusualRate` gives undefined for
    // everything, and no product would be seen as taxed in its own way.
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 19, is_default: true });
    // The five products go through the branches of `unusualRate`. The atlas has a class with a
    // rate, 7. The stamp is not taxed at all, 0. The milk's class has no rate in the store, which
    // counts as 0. The empty class of the pen means the standard one.
    web.saveProduct({ name: 'Atlas', sku: 'ATLAS', regular_price: '10.00', tax_class: 'reduced-rate' });
    web.saveProduct({ name: 'Stamp', sku: 'STAMP', regular_price: '10.00', tax_status: 'none' });
    web.saveProduct({ name: 'Milk', sku: 'MILK', regular_price: '10.00', tax_class: 'zero-rate' });
    web.saveProduct({ name: 'Pen', sku: 'PEN', regular_price: '10.00', tax_class: '' });
    web.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '10.00', tax_class: 'reduced-rate' });
    // Pen and tea exist at the till too, with the usual 19. They are paired and not created, so
    // their tax is compared and not copied.
    for (const name of ['Pen', 'Tea']) await addProduct(name);
    await sync('full');
    // `differingRates` finds 19 here and 7 there for the tea and reports it. For the pen both are
    // 19 and nothing is said. Atlas, stamp and milk are new here and simply take over the store's
    // tax.
    expect(messages('product.taxed_apart')).toEqual([
      expect.stringMatching(/^"Tea" is taxed 19% here and 7%/),
    ]);
    const taxes = `SELECT p.sku, t.rate, t.id FROM products p JOIN tax_rates t ON t.id = p.tax_rate_id`;
    const rates = Object.fromEntries(rows(taxes).map(({ sku, rate }) => [sku, rate]));
    // The till had no rates of 7 and 0 set up by this case, and `taxAtTill` saves a missing one
    // before it uses it. The tea stays at 19, since a report is all that a difference leads to.
    expect(rates).toEqual({ ATLAS: 7, STAMP: 0, MILK: 0, PEN: 19, TEA: 19 });

    const tax_rate_id = Number(rows(taxes).find(({ rate }) => rate === 7)!.id);
    // Now the other way, from the till to the store. The novel has 7 per cent inside: 1070 / 1.07
    // = 1000, sent as 10.00, and `taxAtStore` finds the class whose rate is 7.
    await addProduct('Novel', { tax_rate_id, tax_inclusive: true, selling_price: 1070 });
    // The ink has the usual 19 per cent inside, and 1190 / 1.19 is 10.00 as well. Its rate is the
    // standard one, so `taxAtStore` returns nothing to send.
    await addProduct('Ink', { tax_inclusive: true, selling_price: 1190 });
    // Goods without a rate count as 0 per cent. As the usual rate is above 0, that is deliberate,
    // and the store is told not to tax them. The price needs no conversion.
    await addProduct('Bread', { tax_rate_id: null });
    await sync();
    expect(web.bySku('NOVEL')).toMatchObject({ regular_price: '10.00', tax_class: 'reduced-rate' });
    expect(web.bySku('INK')).toMatchObject({ regular_price: '10.00' });
    // The property must be absent, not empty, as the store's own default is to stand.
    expect(web.bySku('INK')).not.toHaveProperty('tax_class');
    expect(web.bySku('BREAD')).toMatchObject({ regular_price: '10.00', tax_status: 'none' });
    expect(await changesAtRest()).toEqual([]);
  });

  it.each(['core', 'woocommerce', 'newest', 'manual'] as const)(
    'neither publishes what the store hides nor stops selling it here when they first meet ("%s")',
    async (conflict_policy) => {
      const { shop, web, id, sync, addProduct, product, changesAtRest } = await openConnectedShop({
        conflict_policy,
      });
      const productId = await addProduct('Crate');
      // The same goods are on sale at the till and hidden in the store before either knows of the
      // other. Neither state is a change, so no policy, not even one that names a winner, may
      // apply it to the other side.
      const hidden = web.saveProduct({
        name: 'Crate',
        sku: 'CRATE',
        regular_price: '10.00',
        status: 'private',
      });
      await sync('full');
      // The difference is allowed to last: nothing is sent, both states stay as they were and
      // nobody is asked about it.
      expect(await changesAtRest()).toEqual([]);
      expect([product('CRATE')!.is_active, web.bySku('CRATE')!.status]).toEqual([1, 'private']);
      expect(await shop.call('woo.conflicts', { id })).toEqual([]);

      // Published by somebody and then deleted at the till, the product must be hidden again. The
      // status does follow later changes, and what was left alone above was just the difference at
      // the first meeting.
      web.saveProduct({ id: hidden.id, status: 'publish' });
      await sync();
      await shop.call('products.delete', { id: productId });
      await sync();
      expect(web.bySku('CRATE')!.status).toBe('private');
    },
  );

  it('takes a size off sale in the store that was switched off at the till', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    const product_id = await addProduct('Coat');
    await shop.call('products.saveVariant', { product_id, name: 'L', sku: 'COAT-L' });
    await sync('full');
    const id = Number(rows('SELECT id FROM product_variants')[0]!.id);
    // The size is switched off and on again. Both times the save repeats the other fields, so the
    // status is the one thing that changes, and the store must settle after each step.
    for (const [is_active, status] of [
      [false, 'private'],
      [true, 'publish'],
    ] as const) {
      await shop.call('products.saveVariant', { id, product_id, name: 'L', sku: 'COAT-L', is_active });
      await sync();
      expect(web.bySku('COAT-L')).toMatchObject({ status });
      expect(await changesAtRest()).toEqual([]);
    }
  });

  it('leaves a product deleted that the shop has deleted in the store, and pairs it once it is added there again', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    for (const name of ['Cup', 'Pot']) await addProduct(name);
    // The kettle has a stock of 3, by which it is recognised when it comes back. Cup and pot stay
    // in the store throughout, so the store does not look empty or lost when the kettle is
    // missing.
    const kettle = await addProduct('Kettle', { opening_stock: 3 });
    await sync('full');
    web.remove(web.bySku('KETTLE')!.id);
    // A new price gives the till a reason to write to the product just after it was removed in the
    // store. Neither kind of pass may answer the missing product by creating it again.
    updateRow(shop.ctx(), 'products', kettle, { selling_price: 1200 });
    for (const mode of ['incremental', 'full'] as const) await sync(mode);
    expect(web.bySku('KETTLE')).toBeUndefined();
    expect(await changesAtRest()).toEqual([]);

    // Somebody adds the kettle again without a code. It is paired by its name and gets the till's
    // 3, and the till still has three products, not four.
    const { id } = web.saveProduct({ name: 'Kettle', regular_price: '9.00' });
    await sync();
    expect(web.products.get(id)).toMatchObject({ stock_quantity: 3 });
    expect(rows('SELECT 1 FROM products WHERE id > 0')).toHaveLength(3);
  });

  it('leaves a size deleted that the shop has deleted in the store, and pairs it once it is added there again', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
    const product_id = await addProduct('Coat');
    for (const name of ['M', 'L'])
      await shop.call('products.saveVariant', { product_id, name, sku: `COAT-${name}`, opening_stock: 3 });
    await sync('full');
    // Everything but the id is kept, parent included, so that the same size can be put back later
    // under a new id.
    const { id, ...large } = web.bySku('COAT-L')!;
    web.remove(id);
    // Adding S makes the pass write to the sizes of this very product. L is missing there and must
    // not be filled in along with S.
    await shop.call('products.saveVariant', { product_id, name: 'S', sku: 'COAT-S', opening_stock: 3 });
    await sync('full');
    const sold = () => web.variationsOf(Number(large.parent_id)).map(({ sku }) => sku);
    expect(sold()).toEqual(['COAT-M', 'COAT-S']);
    expect(await changesAtRest()).toEqual([]);

    // L returns without its code and with a count of 1. It is recognised by its attribute, the
    // count becomes the till's 3, and no fourth variant appears at the till.
    web.saveProduct({ ...large, sku: '', stock_quantity: 1 });
    await sync();
    expect(web.variationsOf(Number(large.parent_id)).map((size) => size.stock_quantity)).toEqual([3, 3, 3]);
    expect(rows('SELECT name FROM product_variants')).toHaveLength(3);
  });

  it.each(['both', 'push'] as const)(
    'replaces no formatted page of the store by a text that is typed here ("%s")',
    async (products) => {
      const { shop, web, sync, addProduct, product, messages, changesAtRest } = await openConnectedShop({
        products,
      });
      const id = await addProduct('Candle');
      const page = (text: string) => `<h2>${text}</h2><img src="candle.jpg" />`;
      // The store's description is a page with a heading and a picture. The till knows plain text,
      // which would wipe out both.
      const stored = web.saveProduct({ name: 'Candle', sku: 'CANDLE', description: page('Burns long') });
      await sync('full');
      const candle = {
        id,
        name: 'Candle',
        sku: 'CANDLE',
        cost_price: 400,
        description: 'Burns for 20 hours',
      };
      // A price and a text are saved together. The price has to arrive, while the text stays at
      // the till and is reported once.
      await shop.call('products.save', { ...candle, selling_price: 1200 });
      await sync();
      expect(web.bySku('CANDLE')).toMatchObject({ regular_price: '12.00', description: page('Burns long') });
      expect(product('CANDLE')).toMatchObject({ description: candle.description });
      expect(messages('product.description_kept')).toHaveLength(1);
      expect(await changesAtRest()).toEqual([]);

      // With plain text in the store there is nothing left to lose, and the next text typed at the
      // till is sent as usual. The protection depends on what the store holds now, not on what it
      // held when the goods were paired.
      web.saveProduct({ id: stored.id, description: 'Plain' });
      await sync();
      await shop.call('products.save', { ...candle, selling_price: 1200, description: 'Burns for a day' });
      await sync();
      expect(web.bySku('CANDLE')).toMatchObject({ description: 'Burns for a day' });
    },
  );

  it('skips no product when its own batches reorder the list that it walks', async () => {
    const { web, sync, rows } = await openConnectedShop();
    // 250 products are more than one page of the store's list is likely to hold, so the pass has
    // to walk it page by page.
    const ids = Array.from(
      { length: 250 },
      (_, n) =>
        web.saveProduct({
          name: `P${n}`,
          sku: `P${n}`,
          regular_price: '1.00',
          manage_stock: true,
          stock_quantity: 1,
        }).id,
    );
    await sync('full');
    await sync();
    // Each product gets a new price to be read and a count of 7 that the till corrects to its 1.
    // The corrections are written while the list is still being walked, and a product that is
    // written to moves within a list sorted by change. A pass that went by page numbers alone
    // would step over some.
    for (const id of ids) web.saveProduct({ id, regular_price: '2.00', stock_quantity: 7 });
    await sync();
    // All 250 must have the new price of 200. One that was skipped would still be at 100.
    expect(rows('SELECT COUNT(*) AS n FROM products WHERE selling_price = 200')).toEqual([{ n: 250 }]);
  });

  it('creates nothing twice when the answer to a batch is lost', async () => {
    const { store, web, sync, addProduct, rows } = await openConnectedShop();
    for (const name of ['One', 'Two']) await addProduct(name);
    // The store carries out the first batch and the connection is cut before it answers. Later
    // requests go through, since the hook removes itself. The till cannot know whether the
    // products were made and has to look before it tries again.
    store.intercept = ({ path }, response, work) => {
      if (path !== 'products/batch') return false;
      store.intercept = null;
      work();
      response.destroy();
      return true;
    };
    await sync('full');
    expect(web.products.size).toBe(2);
    // Two links for two products: what the lost batch created was found and linked, not created a
    // second time.
    expect(rows(`SELECT 1 FROM woo_links WHERE entity = 'product'`)).toHaveLength(2);
  });

  it('does not hammer the store with a product that it keeps refusing', async () => {
    const { shop, store, web, id, sync, addProduct, messages, rows } = await openConnectedShop({
      products: 'push',
    });
    web.saveProduct({ sku: 'HELD', type: 'bundle' });
    web.saveProduct({ sku: 'BINNED', status: 'trash' });
    web.saveProduct({ sku: 'UNLISTED', type: 'bundle' });
    // The order of adding gives the ids that are checked below: 1 for Held, 2 for Binned, 3 for
    // Unlisted. Each is refused for another reason, its code being held by a product of another
    // kind, by one in the trash, or by one that the store does not list.
    for (const name of ['Held', 'Binned', 'Unlisted']) await addProduct(name);
    // Asked for the code UNLISTED, the store claims to have nothing, although creating a product
    // with that code fails. The till therefore cannot find out what is in its way.
    store.intercept = ({ query }, response) => query.get('sku') === 'UNLISTED' && Boolean(response.end('[]'));
    await sync('full');
    // Two batches are the limit for the whole full pass. Repeating each refused product by itself
    // would show up here as more.
    expect(store.requests.filter((request) => request === 'POST products/batch')).toHaveLength(2);
    // Just the unlisted product is worth another attempt later, because its obstacle is unknown.
    // The other two have a cause that a person must remove.
    expect(rows(`SELECT local_id FROM woo_jobs WHERE status = 'queued'`)).toEqual([{ local_id: 3 }]);
    expect(messages('product.refused')[1]).toMatch(/"Binned".*trash/);
    await sync('full');
    // The second full pass meets the same refusal and does not report it again.
    expect(messages('product.refused').filter((message) => /"Binned"/.test(String(message)))).toHaveLength(1);
    expect(await shop.call('woo.jobs', { id, status: 'dead' })).toMatchObject([
      { local_id: 1, last_error: expect.stringContaining('something else') },
    ]);
  });

  it('never gives away what comes from the store without a price', async () => {
    const { web, sync, product, rows, changesAtRest } = await openConnectedShop();
    const { id } = web.saveProduct({ name: 'Tea', sku: 'TEA' });
    const cap = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    const small = web.saveProduct({ parent_id: cap.id, sku: 'CAP-S' });
    const variant = () => rows('SELECT selling_price, is_active FROM product_variants')[0];
    await sync('full');
    // A product or size without a price comes in with 0 and switched off. On sale, it would cost
    // nothing at the till.
    for (const free of [product('TEA'), variant()])
      expect(free).toMatchObject({ selling_price: 0, is_active: 0 });
    expect(await changesAtRest()).toEqual([]);
    // Giving a price is enough to switch both on, without anybody touching them at the till.
    for (const priced of [id, small.id]) web.saveProduct({ id: priced, regular_price: '2.00' });
    await sync();
    // The size's own price is replaced by that of its product before comparing, as the 2.00 of a
    // single size is carried by the product. What is tested of the variant itself is that it is
    // active.
    for (const priced of [product('TEA'), { ...variant(), selling_price: product('CAP')!.selling_price }])
      expect(priced).toMatchObject({ selling_price: 200, is_active: 1 });
    expect(await changesAtRest()).toEqual([]);

    const field_rules = DEFAULT_WOO_OPTIONS.field_rules.map((rule) => ({
      ...rule,
      direction: 'off' as const,
    }));
    // With every rule switched off, no field is kept in step. A product that is created needs its
    // name and price nonetheless, or it would come in nameless and free.
    const other = await openConnectedShop({ field_rules });
    other.web.saveProduct({ name: 'Cap', regular_price: '5.00' });
    await other.sync('full');
    expect(other.rows('SELECT name, selling_price FROM products')).toEqual([
      { name: 'Cap', selling_price: 500 },
    ]);
  });

  it('rests when the store does not count its stock', async () => {
    const { store, web, sync, addProduct, changesAtRest } = await openConnectedShop();
    await addProduct('Kettle', { opening_stock: 5 });
    const cap = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    web.saveProduct({ parent_id: cap.id, regular_price: '5.00', manage_stock: true, stock_quantity: 2 });
    // The store does the work and its answer is altered on the way out, so that it claims not to
    // manage stock, as one does where that is switched off for the whole shop. The data itself
    // keeps the true value.
    store.intercept = (_, response, work) => {
      const answer = JSON.stringify(work()).replaceAll('"manage_stock":true', '"manage_stock":false');
      return Boolean(response.end(answer));
    };
    await sync('full');
    // The 5 was sent and stored. The till reads "not managed" afterwards and must not take that
    // for a change to be put right, or it would send the count in every pass.
    expect(web.bySku('KETTLE')).toMatchObject({ stock_quantity: 5 });
    expect(await changesAtRest()).toEqual([]);
  });

  it.each(['connected beside it', 'disconnected for it'])(
    'books the orders of two stores once, though the address of one was changed to the other’s and it was %s',
    async (how) => {
      const { shop, web, id, settings, sync, addProduct, rows, openSecondStore, connect, messages } =
        await openConnectedShop();
      await addProduct('Kettle', { opening_stock: 10 });
      await sync('full');
      // The first store has a booked order before anything is moved. Its number will turn up again
      // in the other store.
      const first = web.placeOrder(web.bySku('KETTLE')!);
      await sync();
      const second = await openSecondStore();
      const { store_url } = shop.db
        .prepare<{ store_url: string }>('SELECT store_url FROM woo_connections WHERE id = ?')
        .get(second.id)!;
      await shop.call('woo.removeConnection', { id: second.id });
      second.market.data.saveProduct({ name: 'Lamp', sku: 'LAMP', regular_price: '5.00' });
      // The first connection is pointed at the second store's address. The next pass must notice
      // that other goods are there and stop, before it takes the lamp or any order for its own.
      await shop.call('woo.saveConnection', { ...settings, id, store_url });
      await sync();
      expect(messages('job.dead')).toEqual([expect.stringContaining('another store')]);

      const isBeside = how === 'connected beside it';
      // There are two ways out: the connection gets its old address back and the other store is
      // connected beside it, or it is removed and later made anew.
      if (isBeside) await shop.call('woo.saveConnection', { ...settings, id });
      else await shop.call('woo.removeConnection', { id });
      const other = await connectStore(shop, { ...settings, store_url });
      second.market.data.passSeconds(60);
      // Both stores number their orders by themselves, and here the numbers are equal. An order
      // must be known by its store and its number together, or the second would pass for one that
      // is already booked.
      expect(second.market.data.placeOrder(second.market.data.bySku('LAMP')!).id).toBe(first.id);
      await sync('full', other.id);
      const again = isBeside ? id : (await connect()).id;
      // The two connections take turns, and the first comes round twice, so that an order booked
      // under one has the chance to be booked again under the other.
      for (const one of [again, other.id, again]) await sync('full', one);
      // One sale of 10.00 from the first store and one of 5.00 from the second. A third row would
      // be an order booked twice, a missing one an order taken for the other's.
      expect(rows('SELECT total, status FROM sales').map(Object.values)).toEqual([
        [1000, 'completed'],
        [500, 'completed'],
      ]);
      expect(messages('job.retry')).toEqual([]);
    },
  );

  it('stops at a new address that is another store, and goes on when the store has only moved', async () => {
    const { shop, store, web, id, settings, sync, addProduct, product, messages } = await openConnectedShop();
    await addProduct('Kettle');
    await sync('full');
    const remoteId = web.bySku('KETTLE')!.id;
    // Behind the id that the till has linked there are now other goods, with another code, name
    // and price. This is what the same id looks like in a store that is not the same.
    web.saveProduct({ id: remoteId, sku: 'STRANGER', name: 'Stranger', regular_price: '1.00' });
    // The old address is written into the table directly, so that saving the real one below counts
    // as a move to a new address.
    shop.db.prepare('UPDATE woo_connections SET store_url = ?').run('https://old.example');
    await shop.call('woo.saveConnection', { ...settings, id, store_url: store.url });
    await sync();
    expect(messages('job.dead')).toEqual([expect.stringContaining('another store')]);
    // The pass stopped before it took anything in: name and price at the till are as they were,
    // though the id was a known one.
    expect(product('KETTLE')).toMatchObject({ name: 'Kettle', selling_price: 1000 });

    // With code and name back, the goods behind the id are the known ones, and the store has
    // merely moved. The pass goes on without the connection being saved again, and the price of
    // 1.00, still set from before, comes in as 100.
    web.saveProduct({ id: remoteId, sku: 'KETTLE', name: 'Kettle' });
    await sync();
    expect(product('KETTLE')).toMatchObject({ selling_price: 100 });
  });
});
