/*
 * Drives the atelier's printed and sent documents through the shop's channels: the work order, the
 * measurement card and the slip. Each test gets a new fashion shop with its shifts opened, held in
 * variables that the hooks share with the tests. Content is checked as text in the HTML or in the
 * queued message, and the database is checked for consistency after each test.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Atelier, atelierOf } from '../../testing/atelier.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';

let shop: Shop;
let till: Till;
let atelier: Atelier;

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  atelier = atelierOf(shop);
  await till.openShifts();
});
afterEach(() => {
  // The consistency check reads the database, so it has to come before the shop is closed.
  assertConsistent(shop.db);
  shop.close();
});

test('a work order carries its garment’s fabric, measurements and stored sketch, and no other file', async () => {
  const customer_id = await till.customer();
  const { id: profile_id } = await shop.call('atelier.saveProfile', {
    customer_id,
    label: 'Self',
    template_id: 1,
  });
  // The field code is read from template 1 rather than written out, and the out-of-range
  // confirmation lets 15.25 be stored whatever limits that field has.
  const field_code = (await shop.call('atelier.templates')).find(({ id }) => id === 1)!.fields[0]!.code;
  const version = await shop.call('atelier.recordMeasurements', {
    profile_id,
    values: [{ field_code, value: 15.25 }],
    confirm_out_of_range: true,
  });
  const { uploads } = shop.platform.paths;
  mkdirSync(uploads, { recursive: true });
  const [stored, outside] = [join(uploads, 'sketch.png'), join(shop.folder, 'private.png')];
  // Both files hold the same bytes, so the picture missing from the Gele's sheet comes down to
  // where its path leads, not to what the file contains.
  for (const file of [stored, outside]) writeFileSync(file, 'picture');
  const brought = {
    fabric_source: 'customer',
    customer_fabric_desc: 'Lace',
    customer_fabric_qty: 4,
  } as const;
  const { order, lines } = await atelier.order({
    customer_id,
    measurement_version_id: version.id,
    lines: [
      { garment_type: 'Gown', unit_price: 1, sketch_path: stored, ...brought },
      { garment_type: 'Gele', unit_price: 1, sketch_path: outside },
    ],
  });

  const [gown, gele] = await Promise.all(
    lines.map(
      async ({ id }) => (await shop.call('atelier.workOrder', { order_id: order.id, line_id: id })).html,
    ),
  );
  const sketch = `data:image/png;base64,${btoa('picture')}`;
  for (const text of ['Client’s own: Lace, 4 yd', '15.25', sketch]) expect(gown).toContain(text);
  expect(gele).toContain('To be chosen');
  expect(gele).not.toContain(sketch);
  expect((await shop.call('atelier.measurementCard', { version_id: version.id })).html).toContain('15.25');
});

test('a slip is sent once, and again after a failure or a payment', async () => {
  const { order } = await atelier.order({ priority: 'express', discount: 500 });
  const send = (recipient = '(0803) 555-0101') =>
    shop.call('atelier.sendSlip', { order_id: order.id, channel: 'sms', recipient });
  await expect(send()).rejects.toMatchObject({ code: 'channel_off' });
  shop.db.exec(
    `INSERT OR REPLACE INTO notification_transports (channel, is_enabled, updated_at) VALUES ('sms', 1, '')`,
  );
  await expect(send('12345')).rejects.toMatchObject({ key: 'errors.atelier.not_phone_number_message_reach' });

  expect([await send(), (await send()).queued]).toEqual([{ queued: true, recipient: '08035550101' }, false]);
  // Amounts are in cents: 10,000 for the gown plus 2,500 for express less the 500 discount makes
  // 12,000, the sum paid in cash below. The message's first line is left out of the comparison.
  expect(till.value<string>('SELECT body FROM notification_outbox').split('\n').slice(1)).toEqual([
    '1 x Gown: $100.00',
    'Priority surcharge: $25.00',
    'Discount: -$5.00',
    'Total: $120.00',
    'Paid: $0.00',
    'Balance: $120.00',
    'Now: Received',
  ]);
  shop.db.exec(`UPDATE notification_outbox SET status = 'failed'`);
  expect((await send()).queued).toBe(true);
  await atelier.scan(order.order_no, 'ready');
  await atelier.handOver([await shop.call('atelier.order', { id: order.id })], [till.pay('cash', 12_000)]);
  expect((await send()).queued).toBe(true);
});

test('a work order says what the last fittings found to change', async () => {
  const { order } = await atelier.order();
  // Each call books a fitting, records it and prints the work order anew, so the expected lists
  // build on the calls before.
  const fit = async (outcome: { adjustments?: string; signed_off?: boolean }) => {
    const booked = { order_id: order.id, scheduled_at: '2031-05-04T10:00:00.000Z' };
    const { id } = await shop.call('atelier.bookFitting', booked);
    await shop.call('atelier.recordFitting', { id, status: 'done', ...outcome });
    const { html } = await shop.call('atelier.workOrder', { order_id: order.id });
    return linesOf(html).filter((line) => line.startsWith('Adjust:'));
  };
  expect(await fit({ adjustments: 'Waist in' })).toEqual(['Adjust: Waist in']);
  expect(await fit({ adjustments: 'Hem up' })).toEqual(['Adjust: Waist in', 'Adjust: Hem up']);
  // The signed-off fitting is the third, and the list starts from it: what the two before it asked
  // for is gone, while its own change still shows.
  expect(await fit({ adjustments: 'Loose thread', signed_off: true })).toEqual(['Adjust: Loose thread']);
});
