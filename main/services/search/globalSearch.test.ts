/*
 * Fills one shop with records that share the letters "ada" and checks what the search finds, in
 * which order and for whom. Most searches go through the search.global channel by way of find. The
 * shop lives through the whole run, so records added by a later test must not match the words
 * searched elsewhere.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import { insertRow } from '../../db/rows.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { today } from '../../testing/today.ts';
import { globalSearch } from './globalSearch.ts';

let shop: Shop;

beforeAll(async () => {
  shop = openShop({ type: 'electronics_repair', modules: ['appointments'] });
  await shop.call('products.save', { name: 'Ada phone', barcode: '6001', cost_price: 1, selling_price: 2 });
  const owner = shop.ctx('owner');
  insertRow(owner, 'customers', { name: 'Ada Obi', phone: '0801 100%', code: 'C-2' });
  for (const [receipt_no, user_id] of [
    ['ADA-1', shop.ctx('owner').user!.id],
    ['ADA-2', shop.ctx('cashier').user!.id],
  ] as const) {
    insertRow(owner, 'sales', { receipt_no, user_id, status: 'completed', sale_date: '2026-01-02' });
  }
});
afterAll(() => shop.close());

/**
 * Gives each hit as its title and path, with the first number in the path replaced by n, so that
 * no test depends on ids.
 */
const find = async (q: string, as: ShopPerson = 'owner') =>
  (await shop.call('search.global', { q }, { as })).map(
    (hit) => `${hit.title} → ${hit.path.replace(/\d+/, 'n')}`,
  );

it('finds every kind of record, and for a cashier only their own receipts', async () => {
  expect(await find(' ada ')).toEqual([
    'Ada phone → /products/n',
    'Ada Obi → /customers/n',
    'ADA-2 → /sales/n',
    'ADA-1 → /sales/n',
  ]);
  expect(await find('ada-', 'cashier')).toEqual(['ADA-2 → /sales/n']);
});

it('finds nobody’s phone number for somebody who may not open the customers', () => {
  // No shop person has just this one permission, so the user is put together here and globalSearch
  // is called directly, past the channel.
  const cook = { ...shop.ctx('cashier').user!, permissions: ['product.view'] };
  const found = globalSearch({ ...shop.ctx(), user: cook }, { q: 'ada' });
  expect(found.map((hit) => hit.title)).toEqual(['Ada phone']);
});

it('takes every character as it was typed', async () => {
  // Read as a wildcard, the percent sign would let this match the barcode 6001 as well.
  expect(await find('0%')).toEqual(['Ada Obi → /customers/n']);
  // One character is too short to search for.
  expect(await find('a')).toEqual([]);
  expect(await find('6001')).toEqual(['Ada phone → /products/n']);
});

it('finds names with and without their accents', async () => {
  await shop.call('products.save', { name: 'Crème brûlée', cost_price: 1, selling_price: 2 });
  insertRow(shop.ctx('owner'), 'customers', { name: 'María Fernanda', phone: '08031110003', code: 'C-3' });
  for (const typed of ['creme', 'CRÈME B', 'brulee']) {
    expect(await find(typed)).toEqual(['Crème brûlée → /products/n']);
  }
  // The number is stored without spaces but found when typed with them.
  for (const typed of ['maria', 'MARÍA', '0803 111 0003']) {
    expect(await find(typed)).toEqual(['María Fernanda → /customers/n']);
  }
});

it('finds the next bookings of a client who calls about them, by the name or the phone', async () => {
  const book = (day: string) =>
    shop.call('appointments.save', {
      customer_name: 'Nneka',
      phone: '0809 555 0101',
      service: 'Screen',
      starts_at: `${day}T14:00:00`,
    });
  for (const days of [40, -1, 7]) await book(addDays(today(), days));
  // This day lies between the two expected ones, so a cancelled booking that slipped through would
  // show up in the middle.
  const cancelled = await book(addDays(today(), 8));
  await shop.call('appointments.setStatus', { id: cancelled, status: 'cancelled' });
  for (const typed of ['nnek', '08095550101']) {
    expect((await shop.call('search.global', { q: typed })).map(({ path }) => path)).toEqual(
      [7, 40].map((days) => `/appointments?day=${addDays(today(), days)}`),
    );
  }
});
