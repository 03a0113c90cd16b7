/*
 * Runs resets in a business of two synced computers with a simulated cloud service. The first
 * computer, the office, starts them, and the others learn of them when the business settles.
 * Several tests let a further computer join afterwards, because it has only the cloud's records to
 * build from and so shows whether the reset removed too much or too little there. The last tests
 * make the service refuse requests, to separate failures that must stop a reset from those that it
 * survives.
 */
import { existsSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { buyerOf } from '../../testing/buyer.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';
import type { DataResetRequest } from '../cloud/wire.ts';
import { RESET_GROUPS } from './groups.ts';

let business: SyncedShops;
let office: Shop;
let sampleSales: number;
beforeEach(async () => {
  business = await openSyncedShops(2);
  office = business.shops[0]!;
  // The samples are made in the office alone and reach the second computer by the sync below.
  sampleSales = (await office.call('demo.seed')).sales;
  await business.settle();
});
afterEach(() => business.close());

/**
 * The phrase and the password have to match the test shop, or the confirmation would stop the
 * reset before the part under test.
 */
const reset = (groups: string[]) =>
  office.call('dataReset.perform', {
    groups,
    phrase: 'Corner Shop',
    password: SHOP_PASSWORD,
    acknowledged: true,
  });
const resetEverything = () => reset(RESET_GROUPS.map(({ key }) => key));
const salesOnEach = () => business.shops.map((shop) => tillOf(shop).value('SELECT COUNT(*) FROM sales'));
/**
 * The code 'maintenance' comes back as the reason or the error in the tests that use this.
 */
const refuse = () => {
  throw new Refusal(503, 'maintenance');
};

describe('a reset in a business that syncs', () => {
  it('clears the sample data on every computer, also one that joins later', async () => {
    const statuses = async () =>
      (await office.call('dataReset.status')).cloud?.devices?.map(({ status }) => status);
    expect(salesOnEach()).toEqual([sampleSales, sampleSales]);
    await resetEverything();
    // The office has acknowledged within its own call, while the other computer hasn't synced
    // since.
    expect(await statuses()).toEqual(['applied', 'waiting']);
    // Makes a third computer, hence three statuses and three counts below.
    await business.join();
    await business.settle();
    expect(await statuses()).toEqual(['applied', 'applied', 'applied']);
    expect(salesOnEach()).toEqual([0, 0, 0]);
    for (const { db } of business.shops) assertConsistent(db);
  });

  it('of the catalogue leaves the customer groups to a computer that joins later', async () => {
    const till = tillOf(office);
    const { id } = await till.product();
    const group_id = await office.call('customerGroups.save', { name: 'Resellers' });
    const prices = [{ group_id: Number(group_id), price: 100 }];
    // A price ties the group to a product that the reset removes, so the group has to outlive its
    // own prices.
    await office.call('customerGroups.setPrices', { product_id: id, prices });
    await business.settle();
    await reset(['stock', 'products']);
    const later = await business.join();
    await business.settle();
    expect(tillOf(later).value('SELECT name FROM customer_groups')).toBe('Resellers');
  });

  it('of practice sales leaves those that were made since to a computer that joins later', async () => {
    await reset(['sales', 'shifts']);
    const till = tillOf(office);
    const goods = await till.product();
    await till.openShifts(['owner']);
    // Eight pieces at 1000 each make the 8000 paid.
    await till.sell([till.line(goods, 8)], [till.pay('card', 8000)]);
    await business.settle();
    const later = await business.join();
    await business.settle();
    // The product can only be suggested here if it reached this computer through the cloud after
    // the reset.
    const suggested = await later.call('purchasing.reorderSuggestions');
    expect(suggested.map(({ name }) => name)).toContain(goods.name);
    // Looked up by name, as the id on this computer may differ from the one in the office.
    const product_id = tillOf(later).value<number>('SELECT id FROM products WHERE name = ?', goods.name);
    const losses = () => tillOf(later).ledger()['5100'] ?? 0;
    const before = losses();
    await later.call('inventory.adjust', { product_id, quantity: -1, reason: 'adjustment' });
    // Only the difference counts, since the account may already hold entries. A rise means that
    // the piece taken out has a cost on this computer too.
    expect(losses() - before).toBeGreaterThan(0);
  });

  it('of the accounts opens them with what is owed, which later changes go on from', async () => {
    const buyer = buyerOf(office);
    const { product_id } = await buyer.product();
    // Ten pieces at 100 leave 1000 owed. The reset of the accounts comes in between, and paying
    // 300 afterwards must leave 700 on every computer.
    const order = await buyer.order([{ product_id, quantity: 10, unit_cost: 100 }]);
    await buyer.receive(order, [10]);
    await business.settle();
    await reset(['finance']);
    await business.settle();
    await office.call('suppliers.pay', { supplier_id: order.supplier_id, amount: 300 });
    await business.join();
    await business.settle();
    for (const shop of business.shops) {
      const { value, ledger } = tillOf(shop);
      expect(value('SELECT balance FROM suppliers WHERE name = ?', order.supplier_name)).toBe(700);
      // The ledger holds this account with the opposite sign. Subtracting from 0 also avoids a
      // negative zero, which toBe tells apart from 0.
      expect(0 - ledger()['2000']!).toBe(value('SELECT TOTAL(balance) FROM suppliers'));
      assertConsistent(shop.db);
    }
  });

  // In the first case every synced request that lists the kind is refused, in the second only the
  // request for the reset, so the office gets no earlier hint.
  it.each(['refuses to read', 'reads nothing of'])(
    'leaves out a kind of record that the server does not know, and %s',
    async (answer) => {
      const { cloud } = business;
      const accept = (kinds: string[]) => {
        if (kinds.includes('loyalty_transactions')) throw new Refusal(422, 'unknown_kind');
      };
      // The former handler is kept and called at the end, so requests that pass the check are
      // answered as usual.
      const { network } = cloud.sync.options;
      cloud.sync.options.network = (request, handle) => {
        if (answer === 'refuses to read') accept(request.json<{ entities?: string[] }>().entities ?? []);
        return network(request, handle);
      };
      let asked: string[] = [];
      cloud.on('POST /api/sync/resets', ({ json }) => {
        // Noted before the check, so after a refused first attempt this holds the list of the last
        // one.
        asked = json<DataResetRequest>().entities.map(({ entity }) => entity);
        accept(asked);
        return {};
      });
      const customer_id = await tillOf(office).customer();
      await office.call('customers.adjustPoints', { customer_id, points: 10 });
      // Gives the office a sync with this server before the reset, where it can meet the refusal.
      await office.call('sync.runNow');
      await reset(['sales']);
      expect(asked).toContain('sales');
      expect(tillOf(office).value('SELECT COUNT(*) FROM sales')).toBe(0);
    },
  );

  it('deletes nothing while the cloud service cannot be told, and keeps its backup', async () => {
    business.cloud.on('POST /api/sync/resets', refuse);
    // The backup must be a file that exists, not just a path in the error.
    await expect(resetEverything()).rejects.toMatchObject({
      code: 'cloud_unreachable',
      details: { reason: 'maintenance', backup: expect.toSatisfy(existsSync) },
    });
    expect(salesOnEach()).toEqual([sampleSales, sampleSales]);
  });

  it('stands when only its acknowledgement and its status fail', async () => {
    // Creating the record still works, and its answer is what the reset falls back on for its
    // cloud status.
    business.cloud.on('POST /api/sync/resets/:id/ack', refuse);
    business.cloud.on('GET /api/sync/resets/:id', refuse);
    const { result, cloud } = await resetEverything();
    expect(cloud?.reset_id).toBe(result.reset_id);
    expect(salesOnEach()[0]).toBe(0);
    // The local history is returned although the service refuses, with its code beside it.
    expect(await office.call('dataReset.status')).toMatchObject({
      last: { cloud: true },
      cloud: null,
      error: 'maintenance',
    });
  });
});
