/*
 * Checks which status and which sale a quote ends up with after two computers have sold, voided or
 * edited it without knowing of each other's work. Every test starts from one quote for one lamp at
 * 900 that both computers hold. After that each acts on its own data until settle or afterSync
 * brings them together, so the place of those calls decides what a computer knows at each step.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { projectFinancials } from '../projects/financials.ts';
import { updateSettings } from '../settings/settings.ts';

/** A quote that two computers sell while they are apart. It is sold as long as one of the sales stands. */

let apart: TwoComputers;
beforeEach(async () => {
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

type Place = 0 | 1;

/**
 * The sale is compared by its uuid, which names the same sale on both computers whatever its local
 * id is.
 */
const STATE = `SELECT q.status, s.uuid AS sale FROM invoices q LEFT JOIN sales s ON s.id = q.sale_id`;

async function quote() {
  const [shop, till] = [apart.computers[0], apart.tills[0]];
  const customer_id = await till.customer({ name: 'Ann' });
  const product = await till.product({ name: 'Lamp', selling_price: 900, opening_stock: 9 });
  await shop.call('invoices.save', {
    customer_id,
    lines: [{ product_id: product.id, quantity: 1, unit_price: 900 }],
  });
  // Without this exchange the second computer would have no quote to sell.
  await apart.business.settle();
}

/**
 * The quote is looked up without a condition, which works because each test creates just one. It
 * takes the way of a real sale, from toCart to checkout, and the 900 in cash pays exactly one
 * lamp.
 */
async function sell(on: Place) {
  const till = apart.tills[on];
  const id = till.value<number>('SELECT id FROM invoices');
  const { lines, customer_id } = await apart.computers[on].call('invoices.toCart', { id });
  return (await till.sell(lines, [till.pay('cash', 900)], { customer_id, invoice_id: id })).sale;
}

const voidSale = (on: Place, { uuid }: { uuid: string }) =>
  apart.tills[on].voidSale(apart.tills[on].value<number>('SELECT id FROM sales WHERE uuid = ?', uuid));

test.each([
  ['before they meet', false],
  ['after they met', true],
])('a quote stays sold by the sale that stands when the other is voided %s', async (_, metBefore) => {
  await quote();
  const shop = apart.computers[0];
  updateSettings(shop.ctx(), { extra_business_types: ['service'], modules: { project_management: true } });
  const project = await shop.call('projects.save', { name: 'Hall' });
  await shop.call('projects.link', {
    project_id: project.id,
    kind: 'invoice',
    record_id: apart.tills[0].value<number>('SELECT id FROM invoices'),
  });
  // No exchange happens between the two sales, so the second computer still sees an open quote and
  // can sell it too.
  const [first, second] = [await sell(0), await sell(1)];
  if (metBefore) await apart.business.settle();
  await voidSale(0, first);
  expect(await apart.afterSync(STATE)).toEqual({ status: 'fulfilled', sale: second.uuid });
  // Once they have met, both computers must know of the remaining sale and refuse another one.
  for (const on of [0, 1] as const)
    await expect(sell(on)).rejects.toMatchObject({ code: 'invoice_fulfilled' });
  // The project is linked to the quote alone, and the revenue must be the 900 of the standing
  // sale, not 1800 for both.
  expect(projectFinancials(shop.ctx(), project.id).revenue).toBe(900);

  // The second sale was made on the other computer and is voided from this one. With no sale left,
  // the quote opens again and can be sold a third time.
  await voidSale(0, second);
  expect(await apart.afterSync(STATE)).toEqual({ status: 'draft', sale: null });
  const third = await sell(1);
  expect(await apart.afterSync(STATE)).toEqual({ status: 'fulfilled', sale: third.uuid });
});

test('a quote stays as it was sold where another computer changes it before it hears of that', async () => {
  await quote();
  await sell(1);
  const [shop, till] = [apart.computers[0], apart.tills[0]];
  const id = till.value<number>('SELECT id FROM invoices');
  const { invoice, items } = await shop.call('invoices.get', { id });
  const lines = [{ product_id: items[0]!.product_id!, quantity: 3 }];
  // The first computer has not heard of the sale, so its save is accepted: three lamps at the
  // shelf price make 2700. After the exchange the sold state has to win, with one lamp and 900.
  await shop.call('invoices.save', { id, customer_id: invoice.customer_id, lines });
  const offered = 'SELECT status, total, (SELECT SUM(quantity) FROM invoice_items) AS quantity FROM invoices';
  expect(await apart.afterSync(offered)).toEqual({ status: 'fulfilled', total: 900, quantity: 1 });
});

test('a quote opens again when each computer voids another of its sales', async () => {
  await quote();
  const sales = [await sell(0), await sell(1)];
  await apart.business.settle();
  // At the time of each void, the computer doing it still sees the other sale standing. Only the
  // exchange shows that none is left, so the quote has to be reopened then.
  await voidSale(0, sales[0]!);
  await voidSale(1, sales[1]!);
  expect(await apart.afterSync(STATE)).toEqual({ status: 'draft', sale: null });
});
