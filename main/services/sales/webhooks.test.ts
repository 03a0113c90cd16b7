/*
 * Rings up sales at a test till and reads back the rows they leave in webhook_deliveries. One
 * webhook listens for three events, then the same shop goes through a sale, a repeat, a void, a
 * part refund, a refusal and a practice sale. The queue is compared only at the end, so its order
 * and length speak for all the steps at once.
 */
import { afterEach, expect, test } from 'vitest';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

let shop: Shop;
afterEach(() => shop.close());

test('a sale, a void and a return each queue one event; a repeat, a refusal and practice queue none', async () => {
  shop = openShop({ modules: ['api'] });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const events = ['sale.completed', 'sale.voided', 'sale.refunded'];
  await shop.call('webhooks.add', { url: 'https://example.com/hook', events });
  const rice = await till.product({ name: 'Rice' });
  const sell = (idempotency_key: string, quantity = 2) =>
    till.sell([till.line(rice, quantity)], [till.pay('cash', 50_000)], { idempotency_key });

  const voided = await sell('first');
  // The same idempotency key again must not queue a second sale.completed.
  await sell('first');
  await till.voidSale(voided.sale.id);
  await till.refund(await sell('second'), [1]);
  await expect(sell('more than there is', 20)).rejects.toMatchObject({ code: 'insufficient_stock' });
  await shop.call('session.training', { on: true });
  await sell('practice');

  const queued = shop.db
    .prepare<{ payload: string }>('SELECT payload FROM webhook_deliveries ORDER BY id')
    .all();
  // Exactly these four, in this order. Two rice at 1000 make 2000, and of the 50,000 handed over
  // only 2000 counts as payment; one returned gives 1000.
  expect(queued.map(({ payload }) => JSON.parse(payload))).toMatchObject([
    {
      event: 'sale.completed',
      data: {
        receipt_no: 'SALE-000001',
        total: 2000,
        customer_name: null,
        items: [{ name: 'Rice', quantity: 2, line_total: 2000 }],
        payments: [{ method: 'cash', amount: 2000 }],
      },
    },
    { event: 'sale.voided', data: { status: 'voided', void_reason: 'Rung up by mistake' } },
    { event: 'sale.completed', data: { receipt_no: 'SALE-000002' } },
    {
      event: 'sale.refunded',
      data: { return_no: 'RET-000001', refund_total: 1000, sale: { status: 'partially_refunded' } },
    },
  ]);
});
