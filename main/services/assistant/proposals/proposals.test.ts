/*
 * Takes drafts from the tool call through to their approval in a test shop, then reads the shop's
 * tables to see what really happened. Each test begins with the same shop, built anew, in which
 * Rice and Rice flour are for sale; draft makes a card through a tool and approve decides it. Many
 * tests change the shop between those two steps, because an approval must notice that what the
 * draft assumed no longer holds. The tables hold amounts in cents, so 1250 there is $12.50, while
 * tool input and cards use dollars.
 */
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import { switchOnAssistant, type TestAssistant } from '../../../testing/assistant.ts';
import { buyerOf } from '../../../testing/buyer.ts';
import { startCloud, type TestCloud } from '../../../testing/cloud/index.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { openShop, type Shop, type ShopPerson } from '../../../testing/shop.ts';
import { tillOf } from '../../../testing/till.ts';
import { today } from '../../../testing/today.ts';
import { runAiCycle } from '../aiCycle.ts';

let shop: Shop;
let cloud: TestCloud;
let assistant: TestAssistant;
let till: ReturnType<typeof tillOf>;
let rice: Awaited<ReturnType<typeof till.product>>;

beforeEach(async () => {
  shop = openShop({
    modules: ['ai_assistant', 'ai_intelligence', 'ai_marketing', 'promotions', 'crm'],
  });
  cloud = await startCloud();
  assistant = await switchOnAssistant(shop, cloud);
  await shop.call('ai.saveSettings', { features: { marketing: true } });
  // CAMPAIGN names this group in lower case, so the lookup has to ignore case.
  await shop.call('crm.saveSegment', { name: 'Regulars' });
  till = tillOf(shop);
  await shop.call('suppliers.save', { name: 'Delta Mills' });
  const prices = { selling_price: 1000, cost_price: 400, minimum_price: 300 };
  // A stock of 30 under a reorder level of 40 makes Rice due for reordering from the start, though
  // it has no known supplier until a test orders it.
  rice = await till.product({
    name: 'Rice',
    sku: 'R-1',
    ...prices,
    opening_stock: 30,
    reorder_level: 40,
  });
  // Its name begins like Rice, so a partial name such as "Ric" could mean either product, while
  // "Rice" is the full name of one.
  await till.product({ name: 'Rice flour', sku: 'R-2' });
  await till.openShifts(['owner']);
});
afterEach(async () => {
  // Has to run before the shop closes, as it reads the database. Running after each test, it also
  // covers tables that the test itself does not look at.
  assertConsistent(shop.db);
  await cloud.close();
  shop.close();
});

/**
 * Returns the first card of the answer; a refused tool call has none, and the test then breaks.
 * The default reason stands before the input, so a reason in the input, such as the one in COUNT,
 * replaces it.
 */
const draft = async (kind: string, input: object, as?: ShopPerson) =>
  (await assistant.useTool(`propose_${kind}`, { reason: 'Because', ...input }, as)).answer.proposals![0]!;
/**
 * Takes a whole card but sends just its id. An approval can go wrong in two ways: the call rejects
 * with a code when it may not be made at all, as for a draft already decided, or it resolves to a
 * card with status failed and an error.
 */
const approve = ({ id }: { id: number }, as?: ShopPerson) =>
  shop.call('ai.proposals.approve', { id }, { as });
const price = () => till.value('SELECT selling_price FROM products WHERE id = ?', rice.id);
/**
 * The product in lower case and the price as text with a dollar sign show that both are read
 * leniently; the result is 1250 cents.
 */
const NEW_PRICE = { changes: [{ product: 'rice', new_price: '$12.50' }] };
const COUNT = { product: 'R-1', counted: 25, reason: 'count', note: 'Shelf count' };
const ORDER = { supplier: 'Delta', lines: [{ product: 'Rice', quantity: 5 }] };
const CAMPAIGN = { name: 'Rice news', group: 'regulars', channel: 'sms', message: 'Hello {name}' };
/**
 * 90 is the highest percentage that is let through; 90.5 is refused further down.
 */
const PROMOTION = {
  name: 'Rice week',
  kind: 'percentage',
  value: 90,
  product: 'Rice',
  ends: addDays(today(), 7),
};

// biome-ignore format: a table
test.each([
  ['purchase_order', ORDER, ['5 × Rice at $4.00', 'Total $20.00'], 'PO-000001', 'SELECT TOTAL(subtotal) FROM purchase_orders', 2000],
  ['promotion', PROMOTION, ['90% off Rice', expect.any(String)], 'Rice week', 'SELECT TOTAL(value) FROM promotions', 90],
  ['stock_adjustment', COUNT, ['Set Rice to 25 (now 30)', 'Reason: count'], null, `SELECT TOTAL(quantity) FROM stock_movements WHERE movement_type = 'count'`, -5],
  ['price_change', NEW_PRICE, ['Rice: $10.00 → $12.50'], '1 prices changed', 'SELECT COUNT(*) FROM products WHERE selling_price = 1250', 1],
  ['campaign', CAMPAIGN, ['By text to Regulars', 'Hello {name}'], 'Rice news', `SELECT COUNT(*) FROM crm_campaigns WHERE status = 'draft'`, 1],
])('a %s changes nothing until it is approved, and then acts once', async (kind, input, lines, result_ref, effect, expected) => {
  const card = await draft(kind, input);
  expect(card).toMatchObject({ status: 'draft', lines, can_approve: true });
  // Every effect query gives a number even without rows, as SQLite's TOTAL returns 0 where SUM
  // would return null.
  expect(till.value(effect)).toBe(0);

  // The three calls start together, and the first one wins. allSettled keeps the two rejections as
  // results, so that all three outcomes can be compared.
  const [first, second, discard] = await Promise.allSettled([approve(card), approve(card), shop.call('ai.proposals.discard', card)]);
  expect(first).toMatchObject({ value: { status: 'approved', result_ref, decided_by_name: 'Ada Owner' } });
  expect([second, discard]).toMatchObject([{ reason: { code: 'ai_proposal_decided' } }, { status: 'rejected' }]);
  await expect(approve(card)).rejects.toMatchObject({ code: 'ai_proposal_decided' });
  // Had the order been placed twice, this would be 4000 and not 5 × 400 = 2000. A count is stored
  // as a difference, so 25 on the shelf against 30 in the books is -5.
  expect(till.value(effect)).toBe(expected);
});

// Each row ends with words that the refusal must contain. The quantity of 1e12 gets through the
// kind's own build and is stopped by the channel's schema, whereas -1 is refused in the kind's own
// words. "Rice" and "R-1" are one product, so naming both counts as naming it twice.
test.each([
  ['purchase_order', { ...ORDER, lines: [{ product: 'Rice', quantity: -1 }] }, 'quantity above nothing'],
  ['purchase_order', { ...ORDER, lines: [{ product: 'Rice', quantity: 1e12 }] }, 'screen’s own checks'],
  ['purchase_order', { ...ORDER, supplier: 999 }, 'No supplier matches "999"'],
  ['price_change', { changes: [{ product: 'Ric', new_price: 5 }] }, 'Rice flour (number'],
  ['price_change', { changes: [{ product: 'Rice', new_price: ' ' }] }, 'Give a price for Rice'],
  ['price_change', { changes: [null] }, 'Say which product'],
  [
    'price_change',
    { changes: [...NEW_PRICE.changes, { product: 'R-1', new_price: 13 }] },
    'Rice is named twice',
  ],
  ['campaign', { ...CAMPAIGN, group: 'Regular' }, 'No customer group is called "Regular"'],
  ['promotion', { ...PROMOTION, value: 90.5 }, 'at most 90 %'],
  ['promotion', { ...PROMOTION, ends: '2020-01-01' }, 'end date'],
  ['stock_adjustment', { ...COUNT, counted: null, remove: -3 }, 'Give the count'],
  ['stock_adjustment', { ...COUNT, counted: 35, reason: 'damage' }, 'cannot raise'],
])('a %s with %j is refused and not stored', async (kind, input, words) => {
  // A refusal comes back as the data of the answer, not as an exception, so the model can read
  // what to correct.
  expect((await assistant.useTool(`propose_${kind}`, input)).data).toContain(words);
  // The list is asked for as someone who may approve and so sees everyone's drafts; an empty one
  // means that nothing was stored.
  expect(await shop.call('ai.proposals.list')).toEqual([]);
});

test('goods are ordered at the price and tax of their last order, not with its freight', async () => {
  const buyer = buyerOf(shop);
  const order = await buyer.order([{ product_id: rice.id, quantity: 10, unit_cost: 500, tax_rate: 20 }]);
  // The extra costs of $10.00 over 10 pieces would add $1.00 to each, so a line at $6.00 would
  // show that freight had slipped into the price.
  await buyer.receive(order, [10], { extra_costs: 1000 });
  const single = await draft('purchase_order', ORDER);
  // 5 × $5.00 is $25.00, and 20 % tax makes it $30.00. The product's own cost price of $4.00 is
  // passed over for that of the last order.
  expect(single.lines).toEqual(['5 × Rice at $5.00', 'Total $30.00']);
  await approve(await draft('reorder_batch', {}));
  // Newest first, so this reads the order that the batch has just placed. Comparing tax × 5 with
  // the subtotal tests for 20 % whatever quantity was ordered.
  expect(till.value('SELECT tax_total * 5 = subtotal FROM purchase_orders ORDER BY id DESC')).toBe(1);
});

test('a product with variants is counted, bought and priced by the variant', async () => {
  const shirt = await till.product({ name: 'Shirt', opening_stock: 0 });
  const large = await till.variant(shirt, 'Large', { opening_stock: 5, selling_price: 2000 });
  await till.variant(shirt, 'Small', { opening_stock: 5, selling_price: 2000 });
  const found = await assistant.useTool('search_records', { text: 'Shirt', in: 'products' });
  // The search adds up the variants, 5 + 5, although neither can be counted or bought under the
  // name Shirt alone.
  expect(JSON.stringify(found.data)).toContain('"on_hand":10');

  const count = { ...COUNT, product: 'Shirt', counted: 8 };
  // The first two are refused because the variant is missing, the third because each variant
  // carries its own price and a new one for the shirt would not reach them.
  const refused = [
    ['stock_adjustment', count, 'comes in Large, Small'],
    ['purchase_order', { ...ORDER, lines: [{ product: 'Shirt', quantity: 5 }] }, 'comes in Large, Small'],
    ['price_change', { changes: [{ product: 'Shirt', new_price: 25 }] }, 'a price of its own'],
  ] as const;
  for (const [kind, input, words] of refused) {
    expect((await assistant.useTool(`propose_${kind}`, { reason: 'Because', ...input })).data).toContain(
      words,
    );
  }
  const card = await draft('stock_adjustment', { ...count, variant: 'large' });
  expect(card.lines[0]).toBe('Set Shirt · Large to 8 (now 5)');
  await approve(card);
  // Read by variant, so that a count booked on the shirt as a whole would not pass.
  expect(till.value('SELECT quantity FROM inventory_levels WHERE variant_id = ?', large)).toBe(8);
});

test('the prices of a whole category change by percent', async () => {
  const coffee = { category_name: 'Coffee' };
  const flatWhite = await till.product({ name: 'Flat white', selling_price: 350, cost_price: 90, ...coffee });
  // A markup of 100 % on a cost of $4.00 gives the present $8.00. A price set by hand would clash
  // with this rule, which is why the card says that the price no longer follows the cost.
  const price_rule = { basis: 'markup', kind: 'percent', value: 100 } as const;
  await till.product({ name: 'Ground coffee', selling_price: 800, cost_price: 400, price_rule, ...coffee });
  // An ingredient, and one whose sizes have prices of their own.
  await till.product({ name: 'Beans', selling_price: 0, ...coffee });
  const latte = await till.product({ name: 'Latte', ...coffee });
  await till.variant(latte, 'Large', { selling_price: 450 });
  // Four products are in the category, but the card has three lines: Beans has no price to raise
  // and is left out, and Latte is mentioned without being changed.
  const card = await draft('price_change', { category: 'coffee', percent: 5 });
  expect(card.lines).toEqual([
    'Flat white: $3.50 → $3.68',
    'Ground coffee: $8.00 → $8.40; it no longer follows the cost',
    expect.stringMatching(/^Each variant of Latte/),
  ]);
  // Latte has a line but no new price, so the result counts 2.
  expect(await approve(card)).toMatchObject({ status: 'approved', result_ref: '2 prices changed' });
  // 350 × 1.05 is 367.5, rounded up to 368.
  expect(till.value('SELECT selling_price FROM products WHERE id = ?', flatWhite.id)).toBe(368);
  const unknown = { category: 'Tea', percent: 5, reason: 'Because' };
  expect((await assistant.useTool('propose_price_change', unknown)).data).toMatch(/There are: .*Coffee/);
});

test('a number that is one product’s and another’s SKU is asked about, not guessed', async () => {
  // Salt's SKU is the digits of Rice's id, so the bare number fits both products.
  const salt = await till.product({ name: 'Salt', sku: String(rice.id) });
  const priced = (product: string) =>
    assistant.useTool('propose_price_change', { changes: [{ product, new_price: 12 }] });
  // The refusal offers "#" as the way out: with it a number is read as an id, without it as an id
  // or a SKU.
  expect((await priced(`${rice.id}`)).data).toContain(`Pass "#${rice.id}" for the first or "#${salt.id}"`);
  expect((await priced(`#${salt.id}`)).data.what).toBe('New price: Salt');
  await till.product({ name: 'Soap', sku: '4711' });
  // No product has this id, so the bare number can only be the SKU and needs no question.
  expect((await priced('4711')).data.what).toBe('New price: Soap');
});

test('a reorder takes only what is needed from a known supplier', async () => {
  // Rice is below its level, but without an earlier order there is no supplier to buy it from.
  expect((await assistant.useTool('propose_reorder_batch')).data).toContain('Nothing needs reordering');
  const buyer = buyerOf(shop);
  // Receiving 5 brings the stock to 35 and ties Rice to a supplier. This order also takes the
  // number PO-000001.
  await buyer.receive(await buyer.order([{ product_id: rice.id, quantity: 5, unit_cost: 400 }]), [5]);
  const card = await draft('reorder_batch', { only: ['r-1'] });
  // 45 ordered and 35 in stock make 80, twice the reorder level of 40. The SKU in `only` is
  // matched without regard to case.
  expect(card.lines).toEqual([expect.stringMatching(/^45 × Rice from .* at \$4\.00$/)]);
  // Both are drafted before the first batch is approved, so that approval makes them out of date.
  // A draft of either kind has to notice an order placed through the other.
  const older = [await draft('reorder_batch', {}), await draft('purchase_order', ORDER)];
  expect(await approve(card)).toMatchObject({ status: 'approved', result_ref: 'PO-000002' });
  for (const one of older)
    expect(await approve(one)).toMatchObject({ error: 'Rice has been ordered since this was drafted.' });
  expect((await draft('reorder_batch', {})).lines[0]).toContain('(45 on order already)');
  const last = await draft('reorder_batch', {});
  // With 535 in stock the need is gone, though no order came in between; this is a check of its
  // own beside the one for newer orders.
  await shop.call('inventory.adjust', { product_id: rice.id, quantity: 500, reason: 'adjustment' });
  expect(await approve(last)).toMatchObject({ error: 'Rice no longer needs ordering.' });
  // The received order and the one approved batch; none of the three failed drafts left an order
  // behind.
  expect(till.value('SELECT COUNT(*) FROM purchase_orders')).toBe(2);
});

test('of two equal orders for goods that need no reordering, only one is placed', async () => {
  // Without a reorder level in play, nothing but the order placed in between can tell the second
  // draft that it is a repeat.
  const flour = { ...ORDER, lines: [{ product: 'R-2', quantity: 5 }] };
  const [first, second] = [await draft('purchase_order', flour), await draft('purchase_order', flour)];
  expect((await approve(first)).status).toBe('approved');
  expect((await approve(second)).error).toBe('Rice flour has been ordered since this was drafted.');
  // The same order is fine when drafted after the first was placed: the comparison is with the
  // time of drafting, and repeats as such are not forbidden.
  expect((await approve(await draft('purchase_order', flour))).status).toBe('approved');
});

test('a draft fails when what it assumed has changed', async () => {
  const [count, offered, repriced, recoded] = [
    await draft('stock_adjustment', COUNT),
    // Off a lower price, it would give the goods away.
    await draft('promotion', { ...PROMOTION, kind: 'fixed', value: 8 }),
    await draft('price_change', NEW_PRICE),
    await draft('price_change', NEW_PRICE),
  ];
  // Selling one piece takes the stock from 30 to 29. Setting it to 25 now would book the sold
  // piece as missing too, so the count has to fail.
  await till.sell([till.line(rice)], [till.pay('cash', 1000)]);
  expect(await approve(count)).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('(30 then, 29 now)'),
  });
  expect(till.stock(rice)).toBe(29);

  // The order of the two updates matters: R-1 must be free before Rice flour takes it over. The
  // code now belongs to another product, and approving must not put Rice's new price on it.
  shop.db.exec(
    `UPDATE products SET sku = 'R-9' WHERE sku = 'R-1'; UPDATE products SET sku = 'R-1' WHERE sku = 'R-2'`,
  );
  expect((await approve(recoded)).status).toBe('failed');
  // Comes after the recoded draft has been decided, so that its failure was due to the SKU and not
  // to this new price.
  shop.db.exec(`UPDATE products SET selling_price = 1100 WHERE sku = 'R-9'`);
  const changed = { status: 'failed', error: 'The price of Rice has changed since this was drafted.' };
  expect([await approve(repriced), await approve(offered)]).toMatchObject([changed, changed]);
  expect(till.value('SELECT COUNT(*) FROM products WHERE selling_price = 1250')).toBe(0);
});

test('a draft about a product or supplier that was deleted since fails, and changes nothing', async () => {
  // Rice flour is listed first and still exists, so the last check can show that its price was not
  // changed ahead of the failure on Rice.
  const changes = ['R-2', 'Rice'].map((product) => ({ product, new_price: 12.5 }));
  const drafts = [
    await draft('price_change', { changes }),
    await draft('stock_adjustment', COUNT),
    await draft('promotion', PROMOTION),
    await draft('purchase_order', ORDER),
  ];
  const { id } = await shop.call('suppliers.save', { name: 'Echo Foods' });
  // Its product stays and its supplier goes, so this draft can fail on the supplier alone.
  drafts.push(await draft('purchase_order', { supplier: 'Echo', lines: [{ product: 'R-2', quantity: 5 }] }));
  await shop.call('suppliers.delete', { id });
  // Takes the stock down to nothing so that Rice is really deleted; a product still in stock would
  // only be switched off, as the next test relies on.
  await shop.call('inventory.adjust', { product_id: rice.id, quantity: -30, reason: 'damage' });
  await shop.call('products.delete', { id: rice.id });
  const answers = [];
  // One after another, so that the answers stand in the order of the drafts and can be compared
  // with them by kind.
  for (const one of drafts) answers.push(await approve(one));
  expect(answers.map(({ kind, status }) => [kind, status])).toEqual(
    drafts.map(({ kind }) => [kind, 'failed']),
  );
  expect(answers[0]!.error).toBe('Rice has been deleted since this was drafted.');
  expect(till.value('SELECT COUNT(*) FROM products WHERE selling_price = 1250')).toBe(0);
});

test('a draft fails that would change nothing at the till any more, or buy what is not sold now', async () => {
  const promotion = (ends: string) => draft('promotion', { ...PROMOTION, ends });
  // Two equal promotions that end today: one is to fail because the product is off, the other
  // because its last day is over.
  const [repriced, ordered, offered, over] = [
    await draft('price_change', NEW_PRICE),
    await draft('purchase_order', ORDER),
    await promotion(today()),
    await promotion(today()),
  ];
  // In stock, so it is only switched off.
  await shop.call('products.delete', { id: rice.id });
  const switchedOff = { status: 'failed', error: 'Rice has been switched off since this was drafted.' };
  // The promotion ending today fails over the product and not over its date, so the last day
  // itself still counts as valid.
  for (const one of [repriced, ordered, offered]) expect(await approve(one)).toMatchObject(switchedOff);
  // Changes the payload of every draft, which no longer matters to the three already decided.
  // Moving the dates back stands in for waiting a day.
  shop.db.exec(
    `UPDATE ai_proposals SET payload_json = json_set(payload_json, '$.starts_at', '2026-01-01', '$.ends_at', '2026-01-02')`,
  );
  // Rice is still switched off here, so the passed date is what gets reported first.
  expect((await approve(over)).error).toBe('The last day of this promotion has passed.');
  expect([price(), till.value('SELECT COUNT(*) FROM promotions')]).toEqual([1000, 0]);
});

test('a price change with one failing row is not reported as approved', async () => {
  // $9.00 for Rice flour is fine, while $1.00 for Rice is below its minimum of $3.00.
  const card = await draft('price_change', {
    changes: [
      { product: 'R-2', new_price: 9 },
      { product: rice.id, new_price: 1 },
    ],
  });
  // A price below cost is drafted with a warning on the card, for a person to judge; the minimum
  // price is enforced on approval.
  expect(card.lines[1]).toBe('Rice: $10.00 → $1.00 (below its cost of $4.00)');
  expect(await approve(card)).toMatchObject({ status: 'failed', error: expect.stringMatching(/minimum/i) });
  // Both products cost 1000 at the start, so any other price would mean that the valid row had
  // been kept without the failing one.
  expect(till.value('SELECT COUNT(*) FROM products WHERE selling_price <> 1000')).toBe(0);
});

test('a count is of one warehouse, and what is written off is taken from where it lies', async () => {
  const count = await draft('stock_adjustment', { ...COUNT, counted: 28 });
  // The second warehouse opens after the draft was made, and the count must still apply to the
  // place it was made for.
  await till.backStore();
  await approve(count);
  expect(till.stock(rice)).toBe(28);
  // Needs no warehouse, as Rice lies in just one: 28 - 3 leaves 25 there. The next check would
  // find a negative level if the pieces had been taken from the empty store.
  await approve(await draft('stock_adjustment', { ...COUNT, counted: null, remove: 3, reason: 'damage' }));
  expect(till.value('SELECT MIN(quantity) FROM inventory_levels')).toBeGreaterThanOrEqual(0);

  const warehouse_id = till.value(`SELECT id FROM warehouses WHERE code = 'BACK'`);
  const found = { product_id: rice.id, warehouse_id, quantity: 20, note: 'Found' };
  // With 20 pieces in the back store as well, a count of 24 could be meant for either place, so
  // the tool has to ask.
  await shop.call('inventory.adjust', { ...found, reason: 'adjustment' });
  const counted = { ...COUNT, counted: 24 };
  expect((await assistant.useTool('propose_stock_adjustment', counted)).data).toContain(
    'In which warehouse is this Rice (Back store, Main Store)?',
  );
  const card = await draft('stock_adjustment', { ...counted, warehouse: 'main store' });
  expect(card.lines[0]).toBe('Main Store: Set Rice to 24 (now 25)');
  await approve(card);
  // 24 in the main store and the untouched 20 in the back store.
  expect(till.stock(rice)).toBe(44);
});

test('a count and a write-off know of the counts beside them', async () => {
  // The count sheet notes 28 pieces but is not applied until runCount, after the assistant's count
  // has set the stock to 25.
  const { id, items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [rice.id] });
  const counted = { id: items[0]!.id, counted_quantity: 28, age: 0 };
  await shop.call('inventory.saveCountItems', { count_id: id, items: [counted] });
  // Keeps the two counts apart in time; within one millisecond neither would be the later one.
  await setTimeout(5);
  // Whoever counts the shelf later is right against the sheet.
  await approve(await draft('stock_adjustment', COUNT));
  await shop.call('inventory.runCount', { id });
  expect(till.stock(rice)).toBe(25);

  // The five that a count has found missing may be those that broke.
  const broken = await draft('stock_adjustment', { ...COUNT, counted: null, remove: 5, reason: 'damage' });
  // before_count says whether the pieces broke before the count. With 'ask' the call rejects with
  // a code, so that the question can be put to a person, and leaves the draft open for the next
  // call.
  const say = (before_count: boolean | 'ask') =>
    shop.call('ai.proposals.approve', { id: broken.id, before_count });
  await expect(say('ask')).rejects.toMatchObject({ code: 'before_count', details: { name: 'Rice' } });
  expect((await say(true)).status).toBe('approved');
  // Still 25: the count had already left out the five broken pieces, and taking them off again
  // would give 20.
  expect(till.stock(rice)).toBe(25);
});

test('an order says which of several warehouses it is delivered to', async () => {
  await shop.call('settings.update', { inventory: { warehouses: true } });
  // The setting alone raises no question; with a single warehouse there is nothing to choose.
  expect(await approve(await draft('purchase_order', ORDER))).toMatchObject({ status: 'approved' });
  await till.backStore();
  expect((await assistant.useTool('propose_purchase_order', ORDER)).data).toContain(
    'Where is this delivered',
  );
  const card = await draft('purchase_order', { ...ORDER, warehouse: 'Main Store' });
  expect(card.lines.at(-1)).toBe('Delivered to Main Store');
  expect(await approve(card)).toMatchObject({ status: 'approved' });
  const lastPlace = () => till.value('SELECT warehouse_id FROM purchase_orders ORDER BY id DESC');
  // Naming the place must matter in both directions, so the main store is tested here and the
  // other one with the batch below.
  expect(lastPlace()).toBe(shop.warehouseId);
  const places = await shop.call('inventory.warehouses');
  const { id, name } = places.find((place) => place.id !== shop.warehouseId)!;
  const batch = await draft('reorder_batch', { warehouse: name });
  expect(batch.lines.at(-1)).toBe(`Delivered to ${name}`);
  await approve(batch);
  expect(lastPlace()).toBe(id);
});

test('a numbered piece is written off where its number is chosen', async () => {
  await shop.call('settings.update', { modules: { serials: true } });
  await till.product({ name: 'Phone', track_serials: true });
  const loss = { product: 'Phone', remove: 1, reason: 'damage', note: 'Dropped' };
  // A quantity does not say which phone is lost, so the tool sends the person to the serial
  // number.
  expect((await assistant.useTool('propose_stock_adjustment', loss)).data).toContain('by serial number');
});

test('a reminder is queued on approval, and fails when it can’t be sent or the debt is paid', async () => {
  const customer_id = await till.customer({ name: 'Ngozi Eze', email: 'ngozi@example.com' });
  await shop.call('settings.update', { credit: { allow: true } });
  // Sold without any payment, which leaves the customer owing $10.00.
  await till.sell([till.line(rice)], [], { customer_id });
  const reminder = (channel: string) => draft('payment_reminder', { customer: 'Ngozi', channel });
  // All three are drafted before any is approved, so the second email draft does not know of the
  // first.
  const [email, again, sms] = [await reminder('email'), await reminder('email'), await reminder('sms')];
  const queued = () =>
    till.value(`SELECT COUNT(*) FROM notification_outbox WHERE recipient = 'ngozi@example.com'`);
  expect(queued()).toBe(0);
  expect(await approve(email)).toMatchObject({ status: 'approved', result_ref: '1 queued' });
  expect((await approve(again)).error).toBe('Ngozi Eze has been reminded since this was drafted.');
  expect((await approve(sms)).status).toBe('failed');
  // Drafted after the reminder went into the queue, so it can fail over the paid debt and not over
  // that reminder.
  const late = await reminder('email');
  await shop.call('customers.receivePayment', {
    customer_id,
    amount: 1000,
    payment_method_id: till.pay('cash', 0).payment_method_id,
  });
  expect((await approve(late)).error).toBe('The customer no longer owes anything.');
  // Neither failed email draft added a second message.
  expect(queued()).toBe(1);
});

test('a card and the answer write amounts as the shop does, whatever the model reads', async () => {
  await shop.call('settings.update', { locale: 'de-DE' });
  const card = await draft('price_change', { changes: [{ product: 'Rice', new_price: 1234.5 }] });
  expect(card.lines).toEqual(['Rice: $10,00 → $1.234,50']);
  // The model is told how the shop writes amounts, for use in its answer.
  expect(cloud.ai.turns.at(-1)!.context).toContain('as $1.234,00');
  const found = await assistant.useTool('search_records', { text: 'R-1', in: 'products' });
  // Tool data keeps the plain notation, so the model reads one format whatever the locale.
  expect(found.data.matches[0].price).toBe('$10.00');
});

test('only a person with both rights approves, and others see only their own drafts', async () => {
  const card = await draft('price_change', NEW_PRICE);
  expect(await shop.call('ai.proposals.list', {}, { as: 'cashier' })).toEqual([]);
  // Opening someone else's draft gives the same answer as for one that does not exist, while
  // discarding and approving are refused by right.
  await expect(shop.call('ai.proposals.open', card, { as: 'cashier' })).rejects.toMatchObject({
    code: 'not_found',
  });
  await expect(shop.call('ai.proposals.discard', card, { as: 'cashier' })).rejects.toMatchObject({
    code: 'forbidden',
  });
  await expect(approve(card, 'cashier')).rejects.toMatchObject({ code: 'forbidden' });
  // Takes the second right away and leaves the manager the right to approve drafts, so the refusal
  // has a key of its own.
  shop.db.exec(`DELETE FROM role_permissions WHERE permission_code = 'product.edit'`);
  await expect(approve(card, 'manager')).rejects.toMatchObject({ key: 'errors.ai.proposal_not_allowed' });
  // The manager still sees the draft, as seeing hangs on the approval right alone; can_approve
  // needs the right to edit products too.
  expect(await shop.call('ai.proposals.list', {}, { as: 'manager' })).toMatchObject([
    { status: 'draft', can_approve: false },
  ]);
  expect(price()).toBe(1000);
});

test('a lapsed draft, and one whose approval a crash cut short, never run', async () => {
  const [interrupted, lapsed, swept] = [
    await draft('price_change', NEW_PRICE),
    await draft('price_change', NEW_PRICE),
    await draft('price_change', NEW_PRICE),
  ];
  // A decision time on a row that is still a draft is the trace of an approval that began and
  // never finished. It may have acted already, so it fails and is not run again.
  shop.db.prepare('UPDATE ai_proposals SET decided_at = created_at WHERE id = ?').run(interrupted.id);
  expect(await approve(interrupted)).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('cut short'),
  });
  // Makes the remaining drafts lapse at once. The approval refuses on the time alone, before the
  // cycle has marked anything.
  shop.db.exec('UPDATE ai_proposals SET expires_at = created_at');
  await expect(approve(lapsed)).rejects.toMatchObject({ code: 'ai_proposal_expired' });
  // The cycle turns a lapsed draft into one with status expired, without anyone having opened it.
  await runAiCycle(shop.app, new Date());
  expect((await shop.call('ai.proposals.open', swept)).card.status).toBe('expired');
  expect(price()).toBe(1000);
});
