/*
 * Times the lists of gift cards, their batches and quotes, then two questions that the till asks
 * about a gift card and a promotion. All of it runs on one large shop with the promotions module.
 * The lists come first and only read. The till part then changes the shop, by issuing a card,
 * saving a promotion and marking sale lines as uses of it.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';

import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, timeRead } from './measure.ts';

/** Nothing may hold the main thread longer, or the till would wait. */
const MAIN_THREAD = 50;
/** A search or a sort reads every row, in the worker. */
const EVERY_ROW = 400;
/** What checkout asks for every sale. */
const AT_THE_TILL = 10;

export async function benchCardsAndQuotes(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['promotions'] });
  try {
    return [...(await benchLists(shop)), ...(await benchTill(shop))];
  } finally {
    shop.close();
  }
}

async function benchLists(shop: Shop): Promise<BenchRow[]> {
  // Stands for the search "a 12" in the checks: a customer called "Musa 120" matches, as the text
  // may be anywhere in the name. Cards and quotes are both found through their customer.
  const named = `customer_id IN (SELECT id FROM customers WHERE name LIKE '%a 12%')`;
  type Query = Pick<NonNullable<ChannelInput<'giftcards.batches'>>, 'search' | 'sort'>;
  // biome-ignore format: one case a line
  const cases: [string, 'giftcards.list' | 'giftcards.batches' | 'invoices.list', Query, string][] = [
    ['gift cards', 'giftcards.list', {}, 'SELECT id FROM gift_cards ORDER BY id DESC'],
    ['gift cards, searched', 'giftcards.list', { search: 'a 12' }, `SELECT id FROM gift_cards WHERE ${named} ORDER BY id DESC`],
    ['gift cards by balance', 'giftcards.list', { sort: 'balance' }, 'SELECT id FROM gift_cards ORDER BY balance, id DESC'],
    ['gift card batches by what is left', 'giftcards.batches', { sort: 'balance_left' }, 'SELECT id FROM gift_card_batches ORDER BY amount'],
    ['quotes', 'invoices.list', {}, 'SELECT id FROM invoices ORDER BY id DESC'],
    ['quotes, searched', 'invoices.list', { search: 'a 12' }, `SELECT id FROM invoices WHERE ${named} ORDER BY id DESC`],
  ];
  const rows: BenchRow[] = [];
  // The batches are sorted by what is left but checked against the order of `amount`, so the
  // generated batches must rank the same by both.
  for (const [name, channel, query, sql] of cases) {
    // A search or a sort gets 400 in all and 50 on the main thread. A plain list gets 50 in all,
    // which leaves no need for a second limit.
    const readsEveryRow = Boolean(query.search || query.sort);
    const timed = await timeRead(shop, {
      name,
      limit: readsEveryRow ? EVERY_ROW : MAIN_THREAD,
      mainThreadLimit: readsEveryRow ? MAIN_THREAD : undefined,
      read: () => shop.call(channel, query),
      check: (answer) => checkPage<{ id: number }>(shop, answer, 'id', sql),
    });
    rows.push(...timed);
  }
  return rows;
}

async function benchTill(shop: Shop): Promise<BenchRow[]> {
  const card = await shop.call('giftcards.issue', { amount: 5000 });
  // With one use for each customer, a customer who has used the promotion once has none left,
  // whether or not the total of 1001 has been reached.
  const limits = { max_uses: 1001, max_uses_per_customer: 1 };
  const [promotion] = await shop.call('promotions.save', {
    name: 'Launch',
    kind: 'percentage',
    value: 5,
    ...limits,
  });
  shop.db.prepare('UPDATE sale_items SET promotion_id = ? WHERE id % 1000 = 0').run(promotion!.id);
  // Picks a customer who has certainly used the promotion. `MAX` passes over sales that have no
  // customer.
  const { customer_id } = shop.db
    .prepare<{ customer_id: number }>(
      `SELECT MAX(s.customer_id) AS customer_id FROM sale_items i JOIN sales s ON s.id = i.sale_id
       WHERE i.promotion_id = ?`,
    )
    .get(promotion!.id)!;
  return [
    ...(await timeRead(shop, {
      name: 'a gift card checked at the till',
      limit: AT_THE_TILL,
      // Sent in lower case, so that getting back the 5000 just issued also shows that the case of
      // the typed code does not matter.
      read: () => shop.call('giftcards.check', { code: card.code.toLowerCase() }),
      check: ({ applicable }) => strictEqual(applicable, 5000),
    })),
    ...(await timeRead(shop, {
      name: 'the limits of a promotion with a thousand uses',
      limit: AT_THE_TILL,
      // The check wants exactly this one id, so no other promotion in the shop may be used up for
      // the customer.
      read: () => shop.call('promotions.exhausted', { customer_id }),
      check: (ids) => deepStrictEqual(ids, [promotion!.id]),
    })),
  ];
}
