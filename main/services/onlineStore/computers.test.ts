/*
 * Runs one or two tills against a simulated store and a simulated cloud sync, and checks that
 * goods, prices, customers and orders end up the same everywhere and exist once. `pass` lets one
 * till work with the store, while `settle` and `syncBoth` carry records between the tills, so the
 * order of these calls decides who hears of a change first and from where. Several tests cut sync
 * off by swapping `options.network`, and must put the original back before they settle. Tests that
 * let time go by move two clocks together, the faked `Date` of the tills and the store's own
 * through `passSeconds`. The takeover tests begin with one connected till and connect a second one
 * later.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';

import { Refusal } from '../../testing/cloud/server.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openConnectedComputers } from '../../testing/onlineStore/connectedComputers.ts';
import { connectionSettings } from '../../testing/onlineStore/engine.ts';
import { SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

/**
 * Serves both as a store account and as the billing details of an order, so the two share an email
 * address.
 */
const ANN = { first_name: 'Ann', last_name: 'Lee', email: 'ann@example.com' };

// A `Date` left fake would carry its shifted time into the next test.
afterEach(() => {
  vi.useRealTimers();
});

describe('several computers connected to one store', () => {
  it.each([null, 0, 2])(
    'take what one of them has made from sync, not from the store (days without sync: %s)',
    async (daysAway) => {
      // Null leaves sync working. Both 0 and 2 cut it off and differ only in how far the clocks
      // move, which is why 0 must not be treated like null here.
      const isReached = daysAway === null;
      const { shops, store, pass, syncBoth, settle, cloud } = await openConnectedComputers(2, {
        customers: 'both',
      });
      const [maker, other] = shops as [Shop, Shop];
      const { options } = cloud.sync;
      const { network } = options;
      if (!isReached) {
        // Refuses whatever is sent, as a cloud that is down would. The original function is kept
        // in `network` to end the outage later.
        options.network = () => {
          throw new Refusal(503, 'unavailable');
        };
        // Only `Date` is faked. Real timers keep running, so awaited work that relies on them can
        // still finish.
        vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + daysAway * 86_400_000 });
        // The store keeps its own time. Unless it moves by the same two days, its timestamps and
        // those of the tills drift apart.
        store.data.passSeconds(daysAway * 86_400);
      }
      const goods = { cost_price: 100, selling_price: 500, category_name: 'Drinks' };
      await maker.call('products.save', { ...goods, name: 'Tea', sku: 'TEA', opening_stock: 4 });
      await maker.call('products.save', { ...goods, name: 'Cap', sku: 'CAP' });
      const [cap] = maker.db.prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'CAP'`).all();
      // The stock of 6 belongs to the variant. Cap itself is saved without any.
      await maker.call('products.saveVariant', {
        ...{ product_id: cap!.id, name: 'S', sku: 'CAP-S', cost_price: 100, selling_price: 500 },
        ...{ attributes: { Size: 'S' }, opening_stock: 6 },
      });
      await maker.call('customers.save', { name: 'Ann Lee', email: ANN.email, credit_limit: 5000 });
      await pass(maker);
      // What the other computer can't hear of now waits here, for up to a day.
      if (!daysAway) expect(store.data.customers.size).toBe(isReached ? 1 : 0);
      // In the cases without sync, the other till meets the new goods in the store before it has
      // heard of them from their maker, which is where duplicates could arise.
      for (const mode of ['incremental', 'full'] as const) await pass(other, mode);
      options.network = network;
      await settle();
      // The second round would bring out a duplicate that is only made in answer to the first.
      for (let round = 0; round < 2; round++) await syncBoth();

      for (const { db } of shops) {
        const list = (sql: string) => db.prepare(sql).all().map(Object.values);
        // The stock rows are Tea with 4, the variant of Cap with 6 and Mug with 10. Goods taken in
        // twice would show up as a further row or a different quantity.
        expect({
          products: list('SELECT sku FROM products WHERE id > 0 ORDER BY sku'),
          variants: list('SELECT sku FROM product_variants'),
          categories: list(`SELECT name FROM categories WHERE name = 'Drinks'`),
          customers: list('SELECT name, credit_limit FROM customers WHERE is_walk_in = 0'),
          stock: list('SELECT quantity FROM inventory_levels ORDER BY quantity'),
        }).toEqual({
          products: [['CAP'], ['MUG'], ['TEA']],
          variants: [['CAP-S']],
          categories: [['Drinks']],
          customers: [['Ann Lee', 5000]],
          stock: [[4], [6], [10]],
        });
        assertConsistent(db);
      }
      // The store must hold each of them once too. The comparison includes the order in which the
      // store lists them.
      expect([...store.data.products.values()].map(({ sku }) => sku)).toEqual(['MUG', 'CAP', 'CAP-S', 'TEA']);
    },
  );

  it.each(['maker', 'other'])(
    'make one thing of goods from days without sync, as their maker has counted them (first to send them: the %s)',
    async (firstToSend) => {
      const { shops, store, pass, syncBoth, settle, cloud } = await openConnectedComputers(2);
      const [maker, other] = shops as [Shop, Shop];
      const { options } = cloud.sync;
      const { network } = options;
      // Sync stays down until both tills have made their goods and worked with the store, so
      // neither can learn of the other's goods except through the store.
      options.network = () => {
        throw new Refusal(503, 'unavailable');
      };
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 86_400_000 });
      store.data.passSeconds(2 * 86_400);
      // Tea and Cup get neither SKU nor barcode, so those can't be used to match them between the
      // tills.
      const goods = { cost_price: 100, selling_price: 500, opening_stock: 4 };
      // Both computers give their own goods the same number.
      await maker.call('products.save', { ...goods, name: 'Tea' });
      await maker.call('products.save', { ...goods, name: 'Jug', sku: 'JUG', barcode: '4006381333931' });
      await other.call('products.save', { ...goods, name: 'Cup' });
      await pass(maker);
      // Copied into an array first, so the loop does not depend on what placing an order does to
      // the collection. Cup is not there yet, as only the maker has had a pass, so Tea and Jug are
      // ordered once each.
      for (const product of [...store.data.products.values()])
        if (product.name !== 'Mug') store.data.placeOrder(product);
      await pass(maker);
      // The other till goes first and so finds goods in the store whose sales it has not heard of.
      // The second round lets each see what the other has put there.
      for (let round = 0; round < 2; round++) for (const shop of [other, maker]) await pass(shop);
      options.network = network;
      // One till alone reaches the cloud first, so its records are there before those of the
      // other. The result has to be the same either way round.
      await (firstToSend === 'maker' ? maker : other).app.sync.runOnce();
      await settle();
      for (let round = 0; round < 3; round++) await syncBoth();

      // Tea and Jug began with 4 and sold one each, which leaves 3. Cup and Mug were not ordered.
      const stock = [
        ['Cup', 4],
        ['Jug', 3],
        ['Mug', 10],
        ['Tea', 3],
      ];
      for (const shop of shops) {
        const { db } = shop;
        const held = db.prepare(
          `SELECT name, quantity FROM products p JOIN inventory_levels l ON l.product_id = p.id ORDER BY name`,
        );
        expect(held.all().map(Object.values)).toEqual(stock);
        // At a cost of 100 each, the 12 new pieces and 10 mugs make 2200. Two were sold for a cost
        // of 200, and the 20 left are worth 2000. Goods booked in by both tills would raise these
        // sums.
        expect(tillOf(shop).ledger()).toMatchObject({ 1200: 2000, 3000: -2200, 5000: 200 });
        // A row comes back only if Jug has kept its cost price, and exactly one may. The barcode
        // has to survive as well.
        const kept = db.prepare(`SELECT barcode FROM products WHERE cost_price = 100 AND sku = 'JUG'`);
        expect(kept.all()).toEqual([{ barcode: '4006381333931' }]);
        assertConsistent(db);
      }
      const offered = [...store.data.products.values()].map(({ name, stock_quantity }) => [
        name,
        stock_quantity,
      ]);
      // The default sort compares each pair as text, such as "Cup,4", which gives the same order
      // by name as the query above.
      expect(offered.sort()).toEqual(stock);
    },
  );

  it.each([7200, 600])(
    'keep the newer price when another one takes the store over after %i seconds',
    async (seconds) => {
      const { shops, store, pass, connect, connections, settle, join } = await openConnectedComputers(1);
      const { data: web } = store;
      const [first] = shops as [Shop];
      const goods = { cost_price: 100, selling_price: 1000 };
      await first.call('products.save', { ...goods, name: 'Pot', sku: 'POT', opening_stock: 5 });
      await pass(first);
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + seconds * 1000 });
      web.passSeconds(seconds);
      await pass(first);
      // `splice(0)` empties the shared list as well as yielding its entry, so the removed
      // connection is no longer listed.
      await first.call('woo.removeConnection', { id: connections.splice(0)[0]!.id });
      const other = await join();
      // Pot has to reach the new till through sync before its id can be looked up there.
      await settle();
      // An order changes the time of its product in the store.
      web.saveProduct({ id: web.bySku('MUG')!.id, regular_price: '12.00' });
      // Pot now looks recently changed in the store although its price there is still the old one,
      // so that time alone must not win over the till's price.
      web.placeOrder(web.bySku('POT')!);
      const pot = other.db.prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'POT'`).get()!;
      // The id from the lookup makes this an edit of the synced product and not a second Pot.
      await other.call('products.save', { ...goods, ...pot, name: 'Pot', sku: 'POT', selling_price: 1500 });
      await connect(other);
      await pass(other);
      const prices = other.db.prepare('SELECT sku, selling_price FROM products WHERE id > 0 ORDER BY sku');
      // Each side wins once: the website's 12.00 arrives as 1200, and the till's 1500 goes out as
      // 15.00.
      expect(prices.all().map(Object.values)).toEqual([
        ['MUG', 1200],
        ['POT', 1500],
      ]);
      expect(['MUG', 'POT'].map((sku) => web.bySku(sku)!.regular_price)).toEqual(['12.00', '15.00']);
    },
  );

  it.each(['2020-01-01', null])(
    'book what was ordered, and follow what was cancelled, before another one takes the store over (orders from %s)',
    async (import_orders_from) => {
      const { shops, store, pass, connect, settle, join, connections } = await openConnectedComputers(1);
      const { data: web } = store;
      const { id } = connections[0]!;
      // Passing the id changes the existing connection, so only the date from which orders are
      // taken varies between the two cases.
      await shops[0]!.call('woo.saveConnection', {
        ...connectionSettings(store.url, { import_orders_from }),
        id,
      });
      const mug = web.bySku('MUG')!;
      // The first order is for one mug, 1000, and is booked by the first till. The second is for
      // two, 2000, and is still on hold when that till has its last pass.
      const [booked, waiting] = [web.placeOrder(mug), web.placeOrder(mug, 2, { status: 'on-hold' })];
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 7_200_000 });
      web.passSeconds(7200);
      await pass(shops[0]!);
      const other = await join();
      await settle();

      // All three changes happen after the first till's last pass, so nobody but the other till
      // can pick them up.
      web.placeOrder(mug, 3);
      web.changeOrder(booked.id, { status: 'cancelled' });
      web.changeOrder(waiting.id, { status: 'processing' });
      const days = 3 * 86_400;
      vi.setSystemTime(Date.now() + days * 1000);
      web.passSeconds(days);
      // Connected without a starting date, three days after the changes. It must still go back to
      // where the first till left off.
      await connect(other, { import_orders_from: null });
      await pass(other);
      const sales = other.db.prepare('SELECT status, total FROM sales ORDER BY total');
      expect(sales.all().map(Object.values)).toEqual([
        ['voided', 1000],
        ['completed', 2000],
        ['completed', 3000],
      ]);
      // Of 10 mugs, 2 and 3 are sold, which leaves 5. The one from the cancelled order is back in
      // stock.
      expect(other.db.prepare('SELECT quantity FROM inventory_levels').all()).toEqual([{ quantity: 5 }]);
      assertConsistent(other.db);
    },
  );

  it('send a price that was changed back while another one had the store', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const { shops, store, pass, connect, connections, settle, join } = await openConnectedComputers(1);
    const [first] = shops as [Shop];
    const other = await join();
    await settle();
    // Moves both clocks by the same number of hours, so that changes made by different tills get
    // clearly separate times.
    const goBy = (hours: number) => {
      vi.setSystemTime(Date.now() + hours * 3_600_000);
      store.data.passSeconds(hours * 3600);
    };
    const reprice = (shop: Shop, selling_price: number) => {
      const mug = shop.db.prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'MUG'`).get()!;
      return shop.call('products.save', { ...mug, name: 'Mug', sku: 'MUG', cost_price: 100, selling_price });
    };
    // The former connection goes before the new one is made, so one till at a time holds the
    // store. The second takeover finds its entry in the same list, so that list has to follow the
    // connection in use.
    const takeOver = async (shop: Shop) => {
      const [{ shop: former, id }] = connections.splice(0) as [(typeof connections)[number]];
      await former.call('woo.removeConnection', { id });
      await connect(shop);
    };
    goBy(2);
    await takeOver(other);
    await reprice(other, 1200);
    // The first round sends 1200 to the store and lets the first till hear of it. The second shows
    // that nothing undoes this once time has passed.
    for (let round = 0; round < 2; round++) {
      await pass(other);
      await settle();
      goBy(2);
    }
    // This is the price that the first till had when it last held the store. Compared with that
    // old state nothing seems to have changed, yet the store now has 1200 and needs to be told.
    await reprice(first, 1000);
    goBy(2);
    await pass(other);
    await takeOver(first);
    await settle();
    await pass(first);
    // Accepts "10" as well as "10.00".
    expect(store.data.bySku('MUG')!.regular_price).toMatch(/^10/);
    expect(first.db.prepare(`SELECT selling_price FROM products WHERE sku = 'MUG'`).get()).toEqual({
      selling_price: 1000,
    });
  });

  it('keep a price that one of them has changed since the website did', async () => {
    const { shops, store, pass, settle } = await openConnectedComputers(2);
    const [first, other] = shops as [Shop, Shop];
    store.data.saveProduct({ id: store.data.bySku('MUG')!.id, regular_price: '12.00' });
    const mug = first.db.prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'MUG'`).get()!;
    const prices = { cost_price: 100, selling_price: 1500 };
    await first.call('products.save', { ...mug, name: 'Mug', sku: 'MUG', ...prices });
    // Sends the new price to the cloud. The other till then has its pass while the store still
    // shows 12.00, and must not let that stand as the latest price.
    await first.app.sync.runOnce();
    await pass(other);
    await settle();
    for (const { db } of shops)
      expect(db.prepare(`SELECT selling_price FROM products WHERE sku = 'MUG'`).get()).toEqual({
        selling_price: 1500,
      });
    // The website's price is the older of the two, so it is replaced in the store as well.
    expect(store.data.bySku('MUG')!.regular_price).toBe('15.00');
  });

  it('say when a till that was offline has sold what an order needs', async () => {
    const { shops, store, pass, settle } = await openConnectedComputers(2);
    const [office, till] = shops.map(tillOf);
    await till!.openShifts(['owner']);
    const mug = { id: till!.value<number>(`SELECT id FROM products WHERE sku = 'MUG'`), name: 'Mug' };
    // Nine of the ten mugs are sold for 9000. The office has not heard of this when it books the
    // order.
    await till!.sell([till!.line({ ...mug, selling_price: 1000 }, 9)], [till!.pay('cash', 9000)]);
    const { number } = store.data.placeOrder(store.data.bySku('MUG')!, 2);
    await pass(shops[0]!);
    const told = `SELECT group_concat(body) FROM notifications WHERE title LIKE 'Check online order%'`;
    // `group_concat` over no rows gives null, so this says that there is no warning yet. By the
    // office's own count, 10 mugs are enough for an order of 2.
    expect(office!.value(told)).toBe(null);
    // The till's sale arrives now and leaves 10 - 9 - 2 = -1 mugs. The second round would show a
    // repeated warning.
    for (let round = 0; round < 2; round++) await settle();
    const notEnough = `Order #${number}: there is not enough "Mug" left. Get more in, or tell the customer`;
    // Two warnings would be joined into one longer text, so the exact match also proves that the
    // office is told once. The till that made the sale gets none.
    expect([office!.value(told), till!.value(told)]).toEqual([notEnough, null]);
  });

  it('void the sale of an order that was cancelled before it came from another one', async () => {
    const { shops, store, pass, settle, cloud } = await openConnectedComputers(2);
    const [first, other] = shops as [Shop, Shop];
    const { options } = cloud.sync;
    const { network } = options;
    // The other till must not hear of the sale yet. In its first pass it sees a cancelled order
    // with nothing of its own to void.
    options.network = () => {
      throw new Refusal(503, 'unavailable');
    };
    const { id } = store.data.placeOrder(store.data.bySku('MUG')!);
    await pass(first);
    store.data.changeOrder(id, { status: 'cancelled' });
    store.data.passSeconds(60);
    // The next pass looks from this order on.
    store.data.placeOrder(store.data.bySku('MUG')!, 1, { status: 'on-hold' });
    await pass(other);
    // Now the sale arrives, after the other till has already passed over the cancellation. Its
    // next pass has to void it all the same.
    options.network = network;
    await settle();
    await pass(other);
    await settle();
    for (const { db } of shops) {
      // The order on hold books no sale, so the voided one stands alone.
      expect(db.prepare('SELECT status FROM sales').all()).toEqual([{ status: 'voided' }]);
      assertConsistent(db);
    }
  });

  it.each([true, false])(
    'keep an order out whose sale a data reset cleared before they had looked at it (heard of the sale: %s)',
    async (heardOf) => {
      const { shops, store, pass, syncBoth, settle, cloud } = await openConnectedComputers(2);
      const [first, other] = shops as [Shop, Shop];
      const { options } = cloud.sync;
      const { network } = options;
      store.data.placeOrder(store.data.bySku('MUG')!, 2);
      await pass(first);
      // Decides whether the other till holds a copy of the sale that the reset must remove, or
      // never had one.
      if (heardOf) await settle();
      // Cuts off one device only. Requests from the first till go through to `handle`, so its
      // reset reaches the cloud while the other is away.
      options.network = (request, handle) => {
        if (request.deviceId === other.platform.deviceId()) throw new Refusal(503, 'unavailable');
        return handle();
      };
      await first.app.sync.runOnce();
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 7_200_000 });
      store.data.passSeconds(7200);
      const confirmation = { phrase: 'Corner Shop', password: SHOP_PASSWORD, acknowledged: true };
      await first.call('dataReset.perform', { groups: ['sales'], ...confirmation });
      // The order is still in the store after the reset, so this pass could book it again.
      await pass(first);
      await first.app.sync.runOnce();
      options.network = network;
      await settle();
      for (let round = 0; round < 2; round++) await syncBoth();
      for (const { db } of shops) {
        expect(db.prepare('SELECT id FROM sales').all()).toEqual([]);
        // The reset clears the sale but leaves the stock at 10 - 2 = 8. An order booked anew would
        // bring it down to 6.
        expect(db.prepare('SELECT quantity FROM inventory_levels').all()).toEqual([{ quantity: 8 }]);
      }
    },
  );

  it('leave a deleted product deleted when another one takes the store over', async () => {
    const { shops, store, pass, connect, settle, join } = await openConnectedComputers(1);
    const [first] = shops as [Shop];
    const pot = { name: 'Pot', sku: 'POT', cost_price: 100, selling_price: 1000 };
    const { id } = await first.call('products.save', pot);
    await pass(first);
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 });
    // The first till has no pass after this, so the store still offers Pot. The deletion reaches
    // the other till through sync alone.
    await first.call('products.delete', { id });
    const other = await join();
    await settle();
    await connect(other);
    // A full pass reads Pot from the store again and so could bring it back as a new product.
    await pass(other, 'full');
    // The product stays in the store but is hidden there, and the till lists only Mug.
    expect(store.data.bySku('POT')!.status).toBe('private');
    expect(other.db.prepare(`SELECT name FROM products WHERE id > 0 AND deleted_at IS NULL`).all()).toEqual([
      { name: 'Mug' },
    ]);
    // Selecting the error text makes a failed run show why a job was given up.
    expect(other.db.prepare(`SELECT last_error FROM woo_jobs WHERE status = 'dead'`).all()).toEqual([]);
  });

  it('keep a phone number that was changed before another one takes the store over', async () => {
    const customers = 'both';
    const { shops, store, pass, connect, settle, join } = await openConnectedComputers(1, { customers });
    store.data.saveCustomer({ ...ANN, billing: { phone: '555 0100' } });
    await pass(shops[0]!, 'full');
    const other = await join();
    await settle();
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 });
    // The other till is not connected yet, so finding the old number here shows that the customer
    // came through sync.
    const ann = other.db.prepare<{ id: number }>(`SELECT id FROM customers WHERE phone = '555 0100'`).get()!;
    await other.call('customers.save', { ...ann, name: 'Ann Lee', email: ANN.email, phone: '555 0199' });
    await connect(other);
    // The store still has 555 0100 when the full pass begins. Neither pass may write it over the
    // newer number, and the store has to end up with 555 0199.
    for (const mode of ['full', 'incremental'] as const) await pass(other, mode);
    expect(other.db.prepare('SELECT phone FROM customers WHERE id = ?').get(ann.id)).toEqual({
      phone: '555 0199',
    });
    expect([...store.data.customers.values()]).toMatchObject([{ billing: { phone: '555 0199' } }]);
  });

  it('open no account in the store for a guest whose order another one booked', async () => {
    const { shops, store, pass, settle, syncBoth } = await openConnectedComputers(2, { customers: 'both' });
    const [first] = shops as [Shop];
    store.data.placeOrder(store.data.bySku('MUG')!, 1, { billing: ANN });
    await pass(first);
    await settle();
    for (let round = 0; round < 2; round++) await syncBoth();
    for (const { db } of shops)
      expect(db.prepare('SELECT name FROM customers WHERE is_walk_in = 0').all()).toEqual([
        { name: 'Ann Lee' },
      ]);
    // Both tills now know Ann as a customer, and customers go both ways. Having ordered as a guest
    // must still not get her an account.
    expect([...store.data.customers.values()]).toEqual([]);

    // They open one themselves, under the name that they go by.
    store.data.saveCustomer({ ...ANN, first_name: 'Anna' });
    store.data.placeOrder(store.data.bySku('MUG')!, 1, { payment_method: 'cod', billing: ANN });
    for (let round = 0; round < 2; round++) await syncBoth();
    // The match also checks the length, so there is one account. Its first name stays as the
    // customer gave it and is not replaced by the till's "Ann".
    expect([...store.data.customers.values()]).toMatchObject([{ first_name: 'Anna' }]);
  });

  it('book an order once that has the id of one that a restored store has lost', async () => {
    const { shops, store, syncBoth } = await openConnectedComputers(2);
    const { data: web } = store;
    // Keeps the state before the order. Calling the returned function later puts the store back to
    // it.
    const restore = web.backUp();
    const lost = web.placeOrder(web.bySku('MUG')!, 2);
    await syncBoth();
    restore();
    web.passSeconds(60);
    // Confirms that the restored store really hands out the lost order's number again. Without
    // that the test would prove nothing.
    expect(web.placeOrder(web.bySku('MUG')!).id).toBe(lost.id);
    for (let round = 0; round < 3; round++) await syncBoth();
    for (const { db } of shops) {
      const sales = db.prepare(`SELECT total FROM sales WHERE status <> 'voided' ORDER BY total`);
      // The lost order for 2000 stays booked, as its sale was made, and the new one for 1000 comes
      // in beside it once. Matching by id alone would take the new one for already booked.
      expect(sales.all()).toEqual([{ total: 1000 }, { total: 2000 }]);
      assertConsistent(db);
    }
    // Both sales count, so 10 - 2 - 1 = 7, although the restored store knows of one order only.
    expect(web.bySku('MUG')!.stock_quantity).toBe(7);
  });

  it('book an order like a lost one of a restored store that another one had booked', async () => {
    const { shops, store, connect, connections, pass, settle, join } = await openConnectedComputers(1);
    const { data: web } = store;
    const other = await join();
    const restore = web.backUp();
    const lost = web.placeOrder(web.bySku('MUG')!);
    await pass(shops[0]!);
    // The till that takes over knows the lost order's sale from sync alone and has never seen that
    // order in the store.
    await settle();
    await shops[0]!.call('woo.removeConnection', { id: connections.splice(0)[0]!.id });
    restore();
    web.passSeconds(60);
    // Number, goods and total are the same as those of the lost order, so none of them can tell
    // the two apart.
    expect(web.placeOrder(web.bySku('MUG')!).id).toBe(lost.id);
    await connect(other);
    for (const mode of ['full', 'incremental'] as const) await pass(other, mode);
    await settle();
    for (const { db } of shops) {
      // Two equal rows are wanted here: the sale of the lost order and that of its lookalike.
      expect(db.prepare('SELECT status, total FROM sales').all()).toEqual(
        Array(2).fill({ status: 'completed', total: 1000 }),
      );
      assertConsistent(db);
    }
  });

  it('make one category of a new one in the store', async () => {
    const { shops, store, syncBoth } = await openConnectedComputers(2);
    const { data: web } = store;
    web.saveProduct({ id: web.bySku('MUG')!.id, categories: [web.addCategory('Drinks')] });
    // Both tills come across the new category in the store, and each could create its own. The
    // second round would show a copy that came over by sync.
    for (let round = 0; round < 2; round++) await syncBoth();
    for (const { db } of shops)
      expect(db.prepare(`SELECT 1 FROM categories WHERE name = 'Drinks'`).all()).toHaveLength(1);
  });
});
