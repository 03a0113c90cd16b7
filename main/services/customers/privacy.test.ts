/*
 * Tests what the shop hands over about a customer and what is left after that customer is
 * forgotten. A fresh shop gets one customer whose details carry recognisable marker texts and are
 * copied into deliveries, appointments, leads and activities, so a search of the whole database
 * shows where any survive. The last test does the same across two synced computers, where changes
 * travel only when the business settles.
 */
import { readdirSync } from 'node:fs';
import { afterEach, beforeEach, expect, it } from 'vitest';

import { insertRow } from '../../db/rows.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { queueMessage } from '../messages/outbox.ts';

let shop: Shop;
let till: Till;
let id: number;

/** Every personal detail has "Secret" or "555" in it. */
beforeEach(async () => {
  shop = openShop();
  till = tillOf(shop);
  await shop.call('customFields.saveDefinition', { module: 'customers', label: 'Size', field_type: 'text' });
  const details = {
    name: 'Sam Secret',
    phone: '555 010-2030',
    email: 'Secret@example.com',
    address: 'Secret Lane',
  };
  id = await till.customer({ ...details, notes: 'Secret', custom_fields: { size: 'Secret XL' } });
  const { name, phone, address } = details;
  const delivered = { customer_id: id, status: 'delivered', contact_name: name, phone, address };
  addRow(shop.db, 'deliveries', { ...delivered, note: 'Secret' });
  addRow(shop.db, 'appointments', { customer_id: id, customer_name: name, phone, note: 'Secret' });
  addRow(shop.db, 'crm_leads', { customer_id: id, notes: 'Secret', lost_reason: 'Secret' });
  addRow(shop.db, 'crm_activities', { customer_id: id, summary: 'Secret' });
  // The code has no marker text in it, as the card itself outlives the customer and is only
  // detached.
  addRow(shop.db, 'gift_cards', { customer_id: id, code: 'ABCDEFGHJK' });
  await till.openShifts(['owner']);
  // The sale is made with no payments, so its 1000 stays owed on the customer's account. The
  // export shows it as the balance, and it blocks forgetting until it is paid.
  await till.sell([till.line(await till.product({ name: 'Tea' }))], [], { customer_id: id });
});
afterEach(() => shop.close());

const forget = (reason = 'Asked') => shop.call('customers.forget', { id, reason });

it('hands a customer their data, without the code of their gift card', async () => {
  let file = '';
  // Replaces the platform's saving of files, so the exported contents can be read here without a
  // file being written.
  shop.platform.saveFile = async ({ contents, suggestedName }) => {
    file = String(contents);
    return { path: suggestedName };
  };
  // The ten characters after the customer number are digits and hyphens, the length of a date such
  // as 2031-03-10.
  expect((await shop.call('customers.exportData', { id })).path).toMatch(
    /^customer-CUS-00001-[\d-]{10}\.json$/,
  );
  expect(JSON.parse(file)).toMatchObject({
    customer: { name: 'Sam Secret', account_balance: 1000, group: null },
    custom_fields: { Size: 'Secret XL' },
    purchases: [
      { total: 1000, items: [{ product: 'Tea', quantity: 1, unit_price: 1000, line_total: 1000 }] },
    ],
    gift_cards: [{ code: '••••GHJK' }],
    deliveries: [{ address: 'Secret Lane' }],
    contact_log: [{ summary: 'Secret' }],
  });
});

it('forgets nobody with whom something is open', async () => {
  // One open thing of each kind is added, next to finished ones that must not be named: JOB-1 is
  // ready and counts, JOB-2 is collected and does not.
  const held_sale_id = addRow(shop.db, 'held_sales', { customer_id: id, layby: 1 });
  addRow(shop.db, 'layby_payments', { held_sale_id });
  addRow(shop.db, 'repair_jobs', { customer_id: id, job_no: 'JOB-1', status: 'ready' });
  addRow(shop.db, 'repair_jobs', { customer_id: id, job_no: 'JOB-2', status: 'collected' });
  addRow(shop.db, 'deliveries', { customer_id: id, delivery_no: 'DEL-1', status: 'out' });
  // The index numbers the records: APT-0 and MEM-0 fall in 2031 and are still to come, APT-1 and
  // MEM-1 fall in 2021 and are over. Only the first pair may be in the message, though the
  // statuses are the same. This holds while the clock stands before March 2031.
  for (const [n, year] of [2031, 2021].entries()) {
    const [starts_at, ends_on] = [`${year}-03-10T10:00:00`, `${year}-03-10`];
    addRow(shop.db, 'appointments', {
      customer_id: id,
      appointment_no: `APT-${n}`,
      status: 'booked',
      starts_at,
    });
    addRow(shop.db, 'gym_memberships', {
      customer_id: id,
      membership_no: `MEM-${n}`,
      status: 'active',
      ends_on,
    });
  }
  addRow(shop.db, 'consignments', { partner_customer_id: id, status: 'open' });
  // A reason of blanks only is refused with its own error even though things are open, so the
  // reason is checked first.
  await expect(forget('  ')).rejects.toMatchObject({
    key: 'errors.privacy.say_why_record_usually_asked_forgotten',
  });
  // The debt in this message comes from the unpaid sale made before each test.
  await expect(forget()).rejects.toMatchObject({
    params: {
      open: 'They owe money on account; They have goods on lay-by; Work for them isn’t finished: JOB-1, DEL-1, APT-0, MEM-0; They have goods of the shop on consignment',
    },
  });
});

it('erases the personal details wherever they were copied, and keeps the sales', async () => {
  // Pays off the 1000 from the setup; otherwise the debt would stop the customer from being
  // forgotten.
  await shop.call('payments.record', { customer_id: id, amount: 1000 });
  const message = {
    subject: 'Secret',
    body: 'Secret',
    html: 'Secret',
    attachment: { name: 'a', mime: 'b', content: 'Secret' },
  };
  queueMessage(shop.ctx(), {
    ...message,
    channel: 'email',
    recipient: 'Secret@example.com',
    dedupe_key: 'a',
  });
  // The number is written without the space and hyphen of the customer's record, so the message is
  // found only if telephones are compared by their digits.
  queueMessage(shop.ctx(), { ...message, channel: 'sms', recipient: '5550102030', dedupe_key: 'b' });
  // A message to somebody else, which must come through untouched and still queued.
  queueMessage(shop.ctx(), {
    channel: 'email',
    recipient: 'other@example.com',
    body: 'Hello',
    dedupe_key: 'c',
  });
  shop.db.exec("UPDATE notification_outbox SET status = 'sent' WHERE dedupe_key = 'b'");

  addRow(shop.db, 'payment_reminders', { customer_id: id, recipient: 'Secret@example.com' });

  await forget();
  // The pattern matches the telephone both as 555 010-2030 and as 5550102030. Searching every
  // table also catches copies in tables that this test does not name.
  const holding = Object.entries(till.dump())
    .filter(([, rows]) => /Secret|555 ?010-?2030/.test(JSON.stringify(rows)))
    .map(([table]) => table);
  // The audit log and the ledger's memos are business records.
  expect(holding.filter((table) => table !== 'sync_queue').sort()).toEqual(['audit_logs', 'journal_entries']);
  // In order of creation: the waiting message to the customer is failed so that it is not sent,
  // the one already sent keeps its status, and the other person's stays queued.
  expect(shop.db.prepare('SELECT status FROM notification_outbox ORDER BY id').all()).toEqual(
    ['failed', 'sent', 'queued'].map((status) => ({ status })),
  );
  // The row remains under a neutral name and marked as deleted, so the sale still has its customer
  // and the total of 1000 is kept.
  expect(await shop.call('customers.get', { id })).toMatchObject({
    name: 'Forgotten customer',
    deleted_at: expect.any(String),
    stats: { total_spent: 1000 },
  });
  expect(till.value('SELECT customer_id FROM gift_cards')).toBeNull();
});

// The flag decides whether the second computer changes the customer after the first has forgotten
// them but before the two have synced.
it.each([
  ['that has them', false],
  ['that edits the customer before it hears of it', true],
])('reaches the documents, messages and copies on a computer %s', async (_, editsLater) => {
  const business = await openSyncedShops(2);
  const [first, second] = business.shops as [Shop, Shop];
  try {
    const scan = { module: 'customers', label: 'Scan', field_type: 'file' } as const;
    await first.call('customFields.saveDefinition', scan);
    const sam = { name: 'Sam Secret', email: 'secret@example.com' };
    await tillOf(first).customer(sam);
    await business.settle();
    // The id is looked up on each computer by name, because the same customer may have a different
    // id in each database.
    const [here, there] = [first, second].map((shop) =>
      tillOf(shop).value("SELECT id FROM customers WHERE name = 'Sam Secret'"),
    );
    const data = `data:;base64,${Buffer.from('Secret').toString('base64')}`;
    const file = await second.call('customFields.upload', {
      module: 'customers',
      field_key: 'scan',
      name: 'a.txt',
      data,
    });
    // Ties the uploaded file to the customer through the custom field, so that forgetting the
    // customer has to reach the file as well.
    await second.call('customers.save', { ...sam, id: there, custom_fields: { scan: file } });
    queueMessage(second.ctx(), { channel: 'email', recipient: sam.email, body: 'Secret', dedupe_key: 'a' });
    await business.settle();
    // Makes sure that the file is on disk beforehand, as the check for an empty folder at the end
    // would otherwise prove nothing.
    expect(readdirSync(second.platform.paths.uploads)).toHaveLength(1);

    await first.call('customers.forget', { id: here!, reason: 'Asked' });
    // Nothing has settled since the customer was forgotten, so the second computer still has the
    // old details. It writes them again and adds an appointment that the first computer has never
    // seen.
    if (editsLater) {
      await second.call('customers.save', { ...sam, id: there, notes: 'Secret' });
      insertRow(second.ctx(), 'appointments', {
        appointment_no: 'A-1',
        customer_id: there,
        customer_name: sam.name,
        service: 'Fitting',
        starts_at: '2031-05-04T10:00:00.000Z',
      });
    }
    await business.settle();
    // Both computers are searched, since the late edit could also bring the details back to the
    // first one.
    for (const shop of business.shops)
      for (const table of ['customers', 'appointments', 'custom_field_values'])
        expect(JSON.stringify(shop.db.prepare(`SELECT * FROM ${table}`).all())).not.toMatch(/secret/i);
    expect(readdirSync(second.platform.paths.uploads)).toEqual([]);
    // The message stays as a row, but its recipient is overwritten and it is no longer waiting to
    // be sent.
    expect(second.db.prepare('SELECT recipient, status FROM notification_outbox').all()).toEqual([
      { recipient: 'removed', status: 'failed' },
    ]);
  } finally {
    // The afterEach closes only the single shop, so these two are closed here, even when an
    // expectation fails.
    await business.close();
  }
});
