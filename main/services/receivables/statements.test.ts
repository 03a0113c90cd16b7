/*
 * Covers what a customer is given on paper or by message about their account: statements as PDF,
 * email and SMS, and payment receipts. Every test starts from the same small account, Amina's, and
 * some add further customers beside her. Saved PDFs are recorded instead of written and messages
 * are read from the outbox, so the tests compare the texts themselves, mostly as lines taken from
 * the HTML.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { recordSavedPdfs } from '../../testing/savedPdfs.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';

let shop: Shop;
let till: Till;
let amina: number;
let paymentId: number;

/** Amina bought for 10.00 on credit and has paid 4.00 of it. */
beforeEach(async () => {
  shop = openShop();
  till = tillOf(shop);
  await till.openShifts(['owner']);
  // The expected texts rely on both: amounts such as $6.00 and days before months, as in
  // 31/03/2099.
  await shop.call('settings.update', { currency_symbol: '$', locale: 'en-GB' });
  amina = await till.customer({ name: 'Amina', email: 'amina@example.com', phone: '+2348012345678' });
  const { sale } = await till.sell([till.line(await till.product())], [], { customer_id: amina });
  await shop.call('sales.setDueDate', { id: sale.id, due_date: '2099-03-31' });
  // The angle brackets show whether the reference survives being put into HTML.
  paymentId = (await shop.call('payments.record', { customer_id: amina, amount: 400, reference: 'TRF <7>' }))
    .id;
});
afterEach(() => shop.close());

it('saves one PDF for the chosen customers, and audits only a file that was saved', async () => {
  const saved = recordSavedPdfs(shop);
  const bola = await till.customer({ name: 'Bola' });
  await shop.call('receivables.statementPdf', { ids: [amina] });
  expect(await shop.call('receivables.statementPdf', { ids: [amina, bola] })).toMatchObject({ count: 2 });
  // Customer number and date vary, so their digits are levelled to zeros. A single customer's
  // number is part of the file name; for several the name is plural.
  expect(saved.map(({ name }) => name.replace(/\d/g, '0'))).toEqual([
    'statement-CUS-00000-0000-00-00.pdf',
    'statements-0000-00-00.pdf',
  ]);
  // Amina owes 1000 - 400 = 600. Bola has bought nothing, so his part of the same file says so in
  // words as well.
  expect(linesOf(saved[1]!.html).filter((line) => /^(Balance due|Nothing)/.test(line))).toEqual([
    'Balance due $6.00',
    'Balance due $0.00',
    'Nothing is owed.',
  ]);

  // From here on the save dialog is cancelled, and the audit query below must still find just the
  // two earlier saves.
  shop.platform.saveFile = async () => ({ path: null, cancelled: true });
  expect(await shop.call('receivables.statementPdf', { ids: [amina] })).toMatchObject({ cancelled: true });
  const audited = "SELECT entity_id FROM audit_logs WHERE action = 'customer.statement_saved' ORDER BY id";
  // The save for two customers has no single one to point to, hence the null.
  expect(shop.db.prepare(audited).all()).toEqual([{ entity_id: String(amina) }, { entity_id: null }]);
});

it('adds up after a return', async () => {
  const customer_id = await till.customer();
  const sold = await till.sell([till.line(await till.product(), 3)], [], { customer_id });
  await shop.call('payments.record', { customer_id, amount: 500 });
  // One of three comes back, so the total falls from 3000 to 2000. With 500 paid, 1500 stays open.
  await till.refund(sold, [1]);
  const { open } = await shop.call('receivables.customer', { id: customer_id });
  expect(open).toMatchObject([{ total: 2000, paid_total: 500, balance_due: 1500 }]);
});

it('sends each customer their own statement, whether they owe or opted out, and skips who has no address', async () => {
  for (const channel of ['email', 'sms'])
    addRow(shop.db, 'notification_transports', { channel, is_enabled: 1 });
  // Opting out stops reminders, not a statement that somebody sends by hand.
  await shop.call('receivables.setOptOut', { id: amina, opt_out: true });
  const paidUp = await till.customer({ name: 'Bola', email: 'bola@example.com' });
  const noAddress = await till.customer();
  const send = (channel: 'email' | 'sms', ...ids: number[]) =>
    shop.call('receivables.send', { ids, what: 'statement', channel });
  expect(await send('email', amina, noAddress, paidUp)).toMatchObject({
    queued: 2,
    skipped: [{ id: noAddress }],
  });
  // Sent last, so that it is the third row when the outbox is read by id.
  await send('sms', amina);

  // This is the whole SMS, and the email repeats it below its greeting.
  const text = 'Statement for Amina from Corner Shop\nBalance due: $6.00\nSALE-000001: $6.00, due 31/03/2099';
  expect(shop.db.prepare('SELECT * FROM notification_outbox ORDER BY id').all()).toMatchObject([
    {
      subject: 'Your statement from Corner Shop',
      body: `Hello Amina,\n\nYour statement from Corner Shop is attached. You owe $6.00.\n\n${text}`,
      html: expect.stringContaining('Hello Amina,'),
      attachment_name: expect.stringMatching(/^statement-\d{4}-\d\d-\d\d\.html$/),
      attachment_body: expect.stringContaining('SALE-000001'),
    },
    { recipient: 'bola@example.com', attachment_body: expect.not.stringContaining('Amina') },
    { channel: 'sms', body: text, html: null, attachment_name: null },
  ]);
});

// A positive balance is owed by the customer, a negative one is owed to them.
it.each([
  [3000, 'Owed for other reasons: $30.00'],
  [-3000, 'In your favour: $30.00'],
])(
  'explains a balance of %i that no sale does, and never says that nothing is owed',
  async (balance, line) => {
    addRow(shop.db, 'notification_transports', { channel: 'email', is_enabled: 1 });
    const partner = await till.customer({ name: 'Bola', email: 'bola@example.com' });
    // Written straight into the table, so that no sale accounts for the balance.
    shop.db.prepare('UPDATE customers SET account_balance = ? WHERE id = ?').run(balance, partner);
    await shop.call('receivables.send', { ids: [partner], what: 'statement', channel: 'email' });
    const sent = shop.db.prepare('SELECT body, html, attachment_body FROM notification_outbox').get()!;
    // The plain body, the HTML and the attachment must agree, so all three are checked.
    for (const text of Object.values(sent)) {
      expect(text).toContain(line);
      expect(text).not.toContain('Nothing is owed');
    }
  },
);

it('names a cheque that has not cleared yet, which the customer counts as paid', async () => {
  const saved = recordSavedPdfs(shop);
  await shop.call('settings.update', { modules: { cheques: true } });
  const cheque = { direction: 'received', customer_id: amina, cheque_no: '77', amount: 250 } as const;
  // A cheque lowers the balance only once it clears. The statement keeps the 6.00 and names the
  // 2.50 beside it, whereas a reminder would subtract it.
  await shop.call('cheques.record', cheque);
  await shop.call('receivables.statementPdf', { ids: [amina] });
  const lines = linesOf(saved[0]!.html);
  expect(lines).toContain('Balance due $6.00');
  expect(lines).toContain('Your cheques that have not cleared yet: $2.50');
});

it('prints no time that nobody knows on the receipt of a payment that was entered later', async () => {
  const when = async (paid_on: string) => {
    const payment = {
      customer_id: amina,
      amount: 100,
      payment_method_id: till.methodId('transfer'),
      paid_on,
    };
    const { id } = await shop.call('payments.record', payment);
    const lines = linesOf((await shop.call('payments.receiptHtml', { id })).html);
    // The date stands two lines below the title.
    return lines[lines.indexOf('Payment receipt') + 2];
  };
  // For an earlier day only the date was entered, so a time would be made up. A payment dated
  // today does show one.
  expect(await when('2025-03-04')).toBe('04/03/2025');
  expect(await when(today())).toMatch(/^[\d/]+, \d\d:\d\d:\d\d$/);
});

it('prints a payment’s receipt for those who may see the payment, and any further one as a reprint', async () => {
  const receipt = async () => (await shop.call('payments.receiptHtml', { id: paymentId })).html;
  // No print has been recorded for this payment yet, so this counts as the original.
  expect(linesOf(await receipt())).not.toContain('REPRINT');
  const receiptJob = { job_type: 'receipt', source: 'customer_payment', source_id: paymentId };
  const print_job_id = addRow(shop.db, 'print_jobs', receiptJob);
  // A receipt job with a target marked as sent is what turns the next one into a reprint.
  addRow(shop.db, 'print_job_targets', { print_job_id, status: 'sent' });
  const html = await receipt();
  const lines = linesOf(html);
  // Checks the order of the lines too, from the reprint mark up to, but without, the line of what
  // is still owed.
  expect(lines.slice(lines.indexOf('REPRINT'), lines.indexOf('Still owing $6.00'))).toEqual([
    'REPRINT',
    'Received from',
    'Amina',
    'Amount received $4.00',
    'Paid by | —',
    'Reference | TRF <7>',
    'Taken by | Ada Owner',
    'Paid towards',
    'Receipt | Paid | Balance',
    'SALE-000001 | $4.00 | $6.00',
  ]);
  // The shop's other calls here run as a user who may see the payment; a cashier is refused its
  // receipt.
  await expect(shop.call('payments.receiptHtml', { id: paymentId }, { as: 'cashier' })).rejects.toMatchObject(
    {
      code: 'forbidden',
    },
  );
});
