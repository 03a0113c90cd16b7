/*
 * Exercises receipts through the shop's own channels and database: what they say, when they are
 * marked as copies, and how they are queued for sending. A new shop is opened before each test,
 * with the owner's shift open and one sale to Amina whose id is kept in `saleId`. The printing
 * tests replace the platform's print function and look at what it was handed. The sending tests
 * read the outbox table, as nothing has to leave the machine. Amounts are in cents, and the till's
 * default product costs 1000, printed as $10.00.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import { insertRow } from '../../../db/rows.ts';
import { linesOf } from '../../../testing/sampleDocuments.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { type Till, tillOf } from '../../../testing/till.ts';
import { renderReceiptHtml } from '../../documents/receipt/renderReceiptHtml.ts';
import { updateSettings } from '../../settings/settings.ts';
import { receiptContext } from './context.ts';
import type { ReceiptTarget } from './sending.ts';

/**
 * These three are replaced before each test, so the helpers that use them work only from inside a
 * test.
 */
let shop: Shop;
let till: Till;
let saleId: number;

/**
 * Sells one default product, paid in full by card. Without a customer the sale belongs to the
 * walk-in customer.
 */
async function saleTo(customer_id?: number): Promise<number> {
  return (await till.sell([till.line(await till.product())], [till.pay('card', 1000)], { customer_id })).sale
    .id;
}

function switchOn(...channels: string[]): void {
  // An empty configuration will do, because the messages are only queued. A channel that already
  // has a row is overwritten, not refused.
  const insert = shop.db.prepare(
    `INSERT OR REPLACE INTO notification_transports (channel, is_enabled, config_json, updated_at) VALUES (?, 1, '{}', '')`,
  );
  for (const channel of channels) insert.run(channel);
}

beforeEach(async () => {
  shop = openShop();
  till = tillOf(shop);
  await till.openShifts(['owner']);
  // Amina has both a phone and an e-mail address, so later tests can reach her on either channel
  // by selling to the customer of this sale.
  saleId = await saleTo(
    await till.customer({ name: 'Amina', phone: '+1 202 555 0101', email: 'amina@example.com' }),
  );
});
afterEach(() => shop.close());

test('a receipt names a registered customer, and never the walk-in customer, whatever it is called', async () => {
  // Two lookaheads with the `s` flag find the name and the mark in either order and on different
  // lines.
  expect(
    (await shop.call('sales.receiptHtml', { id: saleId, copyLabel: 'REPRINT', paper: 'a4' })).html,
  ).toMatch(/(?=.*Amina)(?=.*REPRINT)/s);
  // With the name changed, only the `is_walk_in` flag can still tell this customer from a
  // registered one.
  shop.db.exec(`UPDATE customers SET name = 'Guest' WHERE is_walk_in = 1`);
  expect(receiptContext(shop.ctx(), await saleTo()).customer).toBeNull();
});

test('a receipt names the branch that sold, with its address and phone, wherever it is printed', async () => {
  await shop.call('settings.update', { modules: { multi_branch: true } });
  const mall = { code: 'MALL', name: 'Mall', address: '9 High Street', phone: '0800 1' };
  const mallId = (await shop.call('branches.save', mall)).find(({ code }) => code === 'MALL')!.id;
  const soldHere = await saleTo();
  // The first sale is moved to the new branch in the database, while `soldHere` stays with the
  // main one. That gives one sale for each branch.
  shop.db.prepare('UPDATE sales SET branch_id = ? WHERE id = ?').run(mallId, saleId);
  // `branchId` in the context is the branch that prints, which need not be the one that sold.
  const branchLine = (id: number, branchId: number) => {
    const receipt = receiptContext({ ...shop.ctx(), branchId }, id);
    return linesOf(renderReceiptHtml(receipt)).find((line) => /Mall|Main Branch/.test(line));
  };
  // Each sale is printed from the other's branch, so a receipt that took its heading from the
  // place of printing would swap these two lines. The main branch has neither address nor phone
  // yet, so its name stands alone.
  expect([branchLine(saleId, shop.branchId), branchLine(soldHere, mallId)]).toEqual([
    'Mall · 9 High Street · 0800 1',
    'Main Branch',
  ]);
  expect((await shop.call('sales.receiptContact', { id: saleId })).text).toContain('9 High Street');

  // The main branch has moved.
  const { id, code, name } = (await shop.call('branches.list'))[0]!;
  await shop.call('branches.save', { id, code, name, address: '2 Harbour Road', phone: '0800 2' });
  // The sale was made before the move, yet its receipt has the new address: the branch is read
  // when the receipt is laid out, not kept with the sale.
  expect(receiptContext(shop.ctx(), soldHere).organization).toMatchObject({
    address: '2 Harbour Road',
    phone: '0800 2',
  });
  // Saving the contact of the business must also reach the main branch, the first in the list, or
  // the two would disagree on receipts.
  const contact = { address: '3 Harbour Road', phone: '0800 2', email: '', country: '' };
  await shop.call('business.saveContact', contact);
  expect((await shop.call('branches.list'))[0]).toMatchObject({ address: '3 Harbour Road', phone: '0800 2' });
});

test('a receipt shows the cash that was handed over beside the change', async () => {
  // The product costs 1000. The card covers 400 and leaves 600, so 2000 in cash gives 1400 back.
  // The receipt must list the full 2000, not the 600 that was kept.
  const tenders = [till.pay('card', 400), till.pay('cash', 2000)];
  const { sale } = await till.sell([till.line(await till.product())], tenders);
  const receipt = receiptContext(shop.ctx(), sale.id);
  expect([...receipt.payments.map(({ amount }) => amount), receipt.sale.change_due]).toEqual([
    400, 2000, 1400,
  ]);
});

test('a copy shows what was paid on account since', async () => {
  const customer_id = await till.customer();
  // Of 1000, 100 is paid by card and 900 goes on account. The 300 paid afterwards appears as a
  // payment of this sale and leaves 600 owing.
  const { sale } = await till.sell([till.line(await till.product())], [till.pay('card', 100)], {
    customer_id,
  });
  await shop.call('payments.record', { customer_id, amount: 300, payment_method_id: till.methodId('cash') });
  expect((await shop.call('sales.receiptContact', { id: sale.id })).text).toMatch(
    /TOTAL: \$10.00\nPaid \(Card\): \$1.00\nPaid \(Cash\): \$3.00\nOn account: \$6.00/,
  );
});

// Both cases sell a lamp at 3800 less 10% (380) and a mug at 1000, then take off 442 for the order
// and 100 for points. The discount row is 380 + 442 = 822, and 4800 − 822 − 100 = 3878 is left.
// With tax included that is the total, and 3878 × 23 / 123 gives 725 of tax. With tax added, 23%
// of 3878 is 892 and the total 4770; the lamp's line then shows 3420 × 1.23 = 4207, before the
// order's discount.
test.each([
  [
    'with tax included',
    true,
    ['Lamp | 1 | $38.00 | $34.20', 'Discount −$3.80', 'Mug | 1 | $10.00 | $10.00', '---'],
    [
      'Subtotal | $48.00',
      'Discount | −$8.22',
      'Points redeemed | −$1.00',
      'TOTAL | $38.78',
      'includes tax | $7.25',
    ],
  ],
  [
    'with tax added',
    false,
    ['Lamp | 1 | $38.00 | $42.07', 'Discount −$3.80', 'Mug | 1 | $10.00 | $12.30', '---'],
    ['Subtotal | $48.00', 'Discount | −$8.22', 'Points redeemed | −$1.00', 'Tax | $8.92', 'TOTAL | $47.70'],
  ],
])(
  'a receipt %s adds up, with what comes off the whole sale only under its lines',
  async (_, tax_inclusive, lines, totals) => {
    // One point is worth one cent, so the 100 points redeemed below take off $1.00.
    const loyalty = { enabled: true, redemption_value: 1 };
    updateSettings(shop.ctx(), { currency_symbol: '$', modules: { loyalty: true }, loyalty });
    const customer_id = await till.customer();
    // The points are given straight in the database, since a new customer has not earned enough to
    // redeem.
    shop.db.prepare('UPDATE customers SET loyalty_points = 100 WHERE id = ?').run(customer_id);
    const tax_rate_id = insertRow(shop.ctx(), 'tax_rates', { name: 'VAT', rate: 23 });
    const goods = { tax_rate_id, tax_inclusive };
    const lamp = await till.product({ ...goods, name: 'Lamp', selling_price: 3800 });
    const mug = await till.product({ ...goods, name: 'Mug', selling_price: 1000 });
    const { sale } = await till.sell(
      [till.line(lamp, 1, { discount_percent: 10 }), till.line(mug)],
      [till.pay('cash', 5000)],
      { order_discount_amount: 442, customer_id, redeem_points: 100 },
    );
    const printed = linesOf((await shop.call('sales.receiptHtml', { id: sale.id })).html);
    // The comparison starts at the lamp's line and runs on without a gap, so an extra row between
    // the lines and the totals fails the test too. What follows the last total is not looked at.
    const first = printed.indexOf(lines[0]!);
    expect(printed.slice(first, first + lines.length + totals.length)).toEqual([...lines, ...totals]);
  },
);

/** As the till prints what was just sold. */
async function printLatest(id: number, as: 'cashier' | 'owner' = 'owner') {
  // No `copyLabel` is asked for, so a mark on the paper comes from the services: from the layout
  // for an older sale, or from the printing for one that a printer may have had.
  const { html } = await shop.call('sales.receiptHtml', { id }, { as });
  return shop.call(
    'printing.submit',
    { job_type: 'receipt', title: '', html, source: 'sale', source_id: id },
    { as },
  );
}

describe('a reprint', () => {
  test('goes to the printer asked for, and a printer that is off is told, not refused', async () => {
    const print = vi.spyOn(shop.platform, 'print').mockResolvedValue({ ok: true, message: '' });
    const printer_profile_id = till.value(`SELECT id FROM printer_profiles WHERE kind = 'receipt'`);
    // Naming the printer makes the reprint go there, whatever the routing says.
    const reprint = () => shop.call('sales.print', { id: saleId, printer_profile_id });
    expect(await reprint()).toMatchObject({ ok: true, job: { job: { title: 'Reprint SALE-000001' } } });
    expect(JSON.stringify(print.mock.lastCall)).toContain('REPRINT');
    // The promise must still resolve: the window shows the printer's message from the result,
    // where a rejection would look like a reprint that was refused.
    print.mockResolvedValue({ ok: false, message: 'The printer is off' });
    expect(await reprint()).toMatchObject({ ok: false, message: 'The printer is off' });
  });

  test('is not marked when it is the seller’s first receipt of their latest sale', async () => {
    const print = vi.spyOn(shop.platform, 'print').mockResolvedValue({ ok: true, message: '' });
    await till.openShifts(['cashier']);
    const mug = await till.product({ name: 'Mug' });
    // The cashier needs two sales, one to be the latest and one that no longer is.
    for (const _ of [1, 2]) await till.sell([till.line(mug)], [till.pay('cash', 1000)], { as: 'cashier' });
    const latest = till.value<number>('SELECT MAX(id) FROM sales');
    // Prints as the given person and reads the last thing the printer was handed.
    async function marked(id: number, as: 'cashier' | 'owner') {
      await printLatest(id, as);
      return JSON.stringify(print.mock.lastCall).includes('REPRINT');
    }
    // The older sale is marked at once. The latest comes out plain the first time and marked the
    // second, as the printer has had it by then.
    expect(await marked(latest - 1, 'cashier')).toBe(true);
    expect(await marked(latest, 'cashier')).toBe(false);
    expect(await marked(latest, 'cashier')).toBe(true);
    // With the jobs gone, no printer is known to have had the receipt. It is still marked for the
    // owner, who did not make the sale.
    shop.db.exec('DELETE FROM print_jobs');
    expect(await marked(latest, 'owner')).toBe(true);
  });

  test.each([
    ['an order of the website that they had connected', `source = 'woocommerce', shift_id = NULL`],
    ['a sale under the same name at another till', `device_id = 'till-2'`],
  ])('is not marked as one because of %s', async (_, other) => {
    // The newer sale has the same user and a higher id, and differs from an ordinary one only in
    // what `other` sets. Without those conditions in `isOwnLatest` it would take the place of
    // `saleId` as the latest, and the first receipt would be marked.
    shop.db.prepare(`UPDATE sales SET ${other} WHERE id = ?`).run(await saleTo());
    const { html } = await shop.call('sales.receiptHtml', { id: saleId });
    expect(html).not.toContain('REPRINT');
  });

  test('is not marked when the first one found the printer switched off', async () => {
    const print = vi.spyOn(shop.platform, 'print').mockResolvedValue({ ok: true, message: '' });
    // As network printers they are probed before printing, so `reach` can decide whether anything
    // gets as far as `print`.
    shop.db.exec(`UPDATE printer_profiles SET connection = 'network', address = '10.0.0.5'`);
    const reach = (ok: boolean) => {
      const code = ok ? 'reachable' : 'refused';
      shop.platform.probePrinter = async () => ({ ok, code, address: null, message: '' });
    };
    // True only for a job that was sent and carried the mark. The status is checked first, because
    // before the first print there is no last call to look into.
    const again = async () => {
      const { job } = await printLatest(saleId);
      return job.status === 'sent' && JSON.stringify(print.mock.lastCall).includes('REPRINT');
    };
    reach(false);
    // The count is read after the attempt and must still be 0: the printer was never handed
    // anything, so it cannot have had the receipt.
    expect([await again(), print.mock.calls.length]).toEqual([false, 0]);
    reach(true);
    // The first print that gets through is therefore plain, and only the one after it is a copy.
    expect([await again(), await again()]).toEqual([false, true]);
  });

  test.each(['sale', 'customer_payment'] as const)(
    'is what a printer gets of a %s that may have had it, and the others get their first receipt',
    async (source) => {
      const printed: string[] = [];
      // Desk fails without knowing whether paper came out, Office fails for certain, and Bar,
      // which is not listed, prints.
      const trouble = new Map([
        ['Desk', { unconfirmed: true }],
        ['Office', {}],
      ]);
      // Notes each attempt by printer name, with " copy" when the page was marked, before it
      // answers with success or trouble.
      shop.platform.print = async ({ profile, html }) => {
        const { name } = profile!;
        printed.push(`${name}${html.includes('REPRINT') ? ' copy' : ''}`);
        const problem = trouble.get(name);
        return problem ? { ok: false, message: 'Out of paper', ...problem } : { ok: true, message: '' };
      };
      const targets = ['Desk', 'Office', 'Bar'].map((name) => ({
        printer_profile_id: insertRow(shop.ctx(), 'printer_profiles', {
          name,
          kind: 'receipt',
          address: name,
        }),
      }));
      const customer_id = await till.customer();
      // The sale is left unpaid, so that the customer owes something the payment of 300 can go
      // towards.
      await till.sell([till.line(await till.product())], [], { customer_id });
      const isSale = source === 'sale';
      const id = isSale
        ? till.value<number>('SELECT MAX(id) FROM sales')
        : (await shop.call('payments.record', { customer_id, amount: 300 })).id;
      // The document is fetched once, before anything is printed, and the same unmarked page is
      // submitted both times. The mark must then be added for each printer as the job goes out.
      const { html } = await shop.call(isSale ? 'sales.receiptHtml' : 'payments.receiptHtml', { id });
      const receipt = { job_type: 'receipt', title: '', html, source, source_id: id } as const;
      const { job } = await shop.call('printing.submit', { ...receipt, targets });
      await shop.call('printing.submit', { ...receipt, targets: targets.slice(0, 2) });
      await shop.call('printing.retryJob', { id: job.id });
      // The first job tries all three printers. The second goes to Desk, marked because it may
      // have had the receipt, and to Office, unmarked because it did not. The retry of the first
      // job repeats those two in the same way and leaves out Bar, which had already printed.
      expect(printed).toEqual(['Desk', 'Office', 'Bar', 'Desk copy', 'Office', 'Desk copy', 'Office']);
    },
  );

  test('is not on record where a colleague’s sale was refused', async () => {
    // The cashier is given the right to reprint, so the permission check passes and the reprint is
    // audited before the owner's sale is refused.
    shop.db.exec(
      `INSERT OR IGNORE INTO role_permissions (role_id, permission_code) SELECT id, 'sale.reprint' FROM roles WHERE code = 'cashier'`,
    );
    await expect(shop.call('sales.receiptHtml', { id: saleId }, { as: 'cashier' })).rejects.toThrow();
    // The audit entry was written in the same transaction as the refusal and must be rolled back
    // with it.
    expect(till.value(`SELECT COUNT(*) FROM audit_logs WHERE action = 'sale.reprinted'`)).toBe(0);
  });

  test('is refused to somebody who may not print', async () => {
    // Both rights have to go, since either of them is enough to print.
    shop.db.exec(`DELETE FROM role_permissions WHERE permission_code IN ('sale.print', 'sale.reprint')`);
    await expect(shop.call('sales.print', { id: saleId }, { as: 'cashier' })).rejects.toMatchObject({
      details: { permission: 'sale.print' },
    });
  });
});

describe('sending a receipt', () => {
  const send = (channel: ReceiptTarget['channel'], recipient: string) =>
    shop.call('sales.sendReceipt', { id: saleId, channel, recipient });
  // Ordered by id, so the rows come in the order in which they were queued.
  const outbox = () =>
    shop.db.prepare('SELECT recipient, attachment_name, status FROM notification_outbox ORDER BY id').all();

  test('queues it once for each recipient, and again only when that message failed', async () => {
    switchOn('email', 'whatsapp');
    expect((await send('email', 'amina@example.com')).queued).toBe(true);
    // Spaces and capitals do not make another recipient: the address is trimmed, and the key that
    // finds duplicates is in lower case.
    expect((await send('email', ' Amina@Example.com ')).queued).toBe(false);
    shop.db.exec(`UPDATE notification_outbox SET status = 'failed'`);
    expect((await send('email', 'amina@example.com')).queued).toBe(true);
    await send('whatsapp', '+1 202 555 0101');
    // Three e-mail sends were made and there is one row, so the failed message was queued again in
    // place. The phone number is stored without its spaces, and a WhatsApp message has no
    // attachment.
    expect(outbox()).toEqual([
      { recipient: 'amina@example.com', attachment_name: 'SALE-000001.html', status: 'queued' },
      { recipient: '+12025550101', attachment_name: null, status: 'queued' },
    ]);
  });

  test('goes again to the same customer once more was paid', async () => {
    switchOn('email', 'whatsapp');
    const customer_id = await till.customer({ name: 'Ada' });
    // Two products with no payment put 2000 on account, which is what gets paid further down.
    const sold = await till.sell([till.line(await till.product(), 2)], [], { customer_id });
    const queued = async () => {
      const answers = [];
      for (const [channel, recipient] of [
        ['email', 'ada@example.com'],
        ['whatsapp', '+12025550102'],
      ] as const)
        answers.push((await shop.call('sales.sendReceipt', { id: sold.sale.id, channel, recipient })).queued);
      return answers;
    };
    // The first round queues both channels and the second finds the same receipt there already.
    // After the payment the receipt says something new, so it goes out once more on each channel,
    // and again only once.
    expect([await queued(), await queued()]).toEqual([
      [true, true],
      [false, false],
    ]);
    await shop.call('payments.record', { customer_id, amount: 2000 });
    expect([await queued(), await queued()]).toEqual([
      [true, true],
      [false, false],
    ]);
  });

  test('refuses what cannot be reached, and a channel that is off', async () => {
    // No channel is on in this test. The first two still fail on the recipient, because that is
    // checked before the channel; only a valid address gets as far as the third error.
    await expect(send('email', 'amina@example')).rejects.toThrow(/not an email address/);
    await expect(send('whatsapp', '555 010')).rejects.toThrow(/not a phone number/);
    await expect(send('email', 'amina@example.com')).rejects.toThrow(/not set up yet/);
    expect(outbox()).toEqual([]);
  });

  // The columns are the channel set, the transports switched on and the channels expected.
  // "either" takes WhatsApp first and falls back to e-mail, "both" uses the two in that order, and
  // a single channel that is off is not replaced by the other.
  test.each<[ReceiptSettings['auto_send']['channel'], string[], string[]]>([
    ['either', ['email', 'whatsapp'], ['whatsapp']],
    ['either', ['email'], ['email']],
    ['both', ['email', 'whatsapp'], ['whatsapp', 'email']],
    ['whatsapp', ['email'], []],
  ])('by itself on "%s" with %j switched on goes by %j', async (channel, on, used) => {
    switchOn(...on);
    const { customer_id } = (await shop.call('sales.get', { id: saleId })).sale;
    // Sold while automatic sending is still off, so this one must leave nothing in the outbox.
    await saleTo(customer_id!);
    updateSettings(shop.ctx(), { receipt: { auto_send: { enabled: true, channel } } });
    // A walk-in sale with the setting on must leave nothing either. Only the last sale may appear,
    // under its own id.
    await saleTo();
    const source_id = String(await saleTo(customer_id!));
    expect(shop.db.prepare('SELECT channel, source_id FROM notification_outbox ORDER BY id').all()).toEqual(
      used.map((channel) => ({ channel, source_id })),
    );
  });
});
