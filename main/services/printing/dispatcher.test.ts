import { afterEach, beforeEach, expect, it } from 'vitest';

import { marker } from '../../../shared/printing/pageCss.ts';
import type { SqlRow } from '../../db/driver.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import type { HostPrintRequest, PrintOutcome } from '../../platform/platform.ts';
import { addRow } from '../../testing/addRow.ts';
import { decodeEscPos } from '../../testing/printerOutput.ts';
import { restaurantOf } from '../../testing/restaurant.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, tillOf } from '../../testing/till.ts';
import { updateSettings } from '../settings/settings.ts';
import { createJob, emptySentDocuments, jobDocument, unprintedSlips } from './jobs.ts';
import type { PrintJobRecord } from './records.ts';

/**
 * The words in the body show whether a printer got the document as submitted or one made for its
 * own categories.
 */
const ROLL = `<style>${marker('paper', 80)}</style>Whole document`;

let shop: Shop;
/** What reached the printers, as "printer: what". */
let happened: string[];
let printed: HostPrintRequest[];
/**
 * Holds printer names. A network printer in it fails at the probe as a timeout, while a system
 * printer gets as far as print and is rejected there.
 */
let switchedOff: Set<string>;

beforeEach(() => {
  shop = openShop();
  [happened, printed, switchedOff] = [[], [], new Set()];
  const sent = { ok: true, message: 'Sent to printer' };
  shop.platform.probePrinter = async (profile) => {
    const ok = !switchedOff.has(profile!.name);
    return { ok, code: ok ? 'reachable' : 'timeout', address: null, message: 'No answer' };
  };
  shop.platform.print = async (request) => {
    if (switchedOff.has(request.profile!.name)) return { ok: false, message: 'Out of paper' };
    // Reached only when the printer is on, so printed lists what really came out. Tests that
    // replace print with an answer of their own leave no trace here.
    printed.push(request);
    const { profile, copies, ending } = request;
    happened.push(`${profile!.name}: print ${copies}`);
    // The bytes that end a roll are decoded to words such as "feed cut drawer". A request without
    // an ending leaves only its print line.
    if (ending)
      happened.push(`${profile!.name}: ${decodeEscPos(Buffer.from(ending(true))).events.join(' ')}`);
    return sent;
  };
  // The drawer opened by the host gets a line of its own, unlike one that is opened by the bytes
  // at the end of a network printout.
  shop.platform.openCashDrawer = async ({ name }) => {
    happened.push(`${name}: drawer`);
    return sent;
  };
  updateSettings(shop.ctx(), { receipt: { feed_lines: 1, open_drawer_after_print: true } });
});
afterEach(() => shop.close());

/**
 * Writes the profile straight into the database and returns it in the form of a print target, so
 * that it can be handed to submit or spread with copies added.
 */
const printer = (name: string, rest: SqlRow = {}) => ({
  printer_profile_id: addRow(shop.db, 'printer_profiles', {
    name,
    kind: 'kitchen',
    connection: 'network',
    address: name,
    ...rest,
  }),
});
/**
 * Sent as a cashier, since submitting asks for no permission. Retrying needs settings.manage and
 * is therefore called as the shop's default user.
 */
const submit = (request: Partial<ChannelInput<'printing.submit'>>) =>
  shop.call(
    'printing.submit',
    { job_type: 'receipt', title: 'Test', html: ROLL, ...request },
    { as: 'cashier' },
  );
const retry = ({ job }: PrintJobRecord) => shop.call('printing.retryJob', { id: job.id });
/**
 * The job's status comes first, then one entry for each target: its error code if it has one,
 * otherwise its status.
 */
const outcome = ({ job, targets }: PrintJobRecord) => [
  job.status,
  ...targets.map(({ status, error_code }) => error_code ?? status),
];

// Over the network, feed, cut and drawer travel as bytes after the printout, and once for both
// copies. A USB printer gets no such bytes, and its drawer is opened by a separate call, but not
// with receipts on A4. Only receipts open the drawer, and a laundry slip is cut whatever paper
// receipts use.
it.each([
  ['receipt', 'network', 80, ['P: print 2', 'P: feed cut drawer']],
  ['receipt', 'usb', 80, ['P: print 2', 'P: drawer']],
  ['receipt', 'usb', 'a4', ['P: print 2']],
  ['kitchen', 'network', 80, ['P: print 2', 'P: feed cut']],
  ['laundry', 'network', 'a4', ['P: print 2', 'P: feed cut']],
  ['kitchen', 'usb', 80, ['P: print 2']],
] as const)(
  'ends a %s on a %s printer, with receipts on %s',
  async (job_type, connection, paper_width, steps) => {
    updateSettings(shop.ctx(), { receipt: { paper_width } });
    await submit({ job_type, targets: [{ ...printer('P', { connection }), copies: 2 }] });
    expect(happened).toEqual(steps);
  },
);

it('retries only the printers that missed a job, and never opens the drawer for it', async () => {
  // The system printer's name has spaces around it, and yet it is found in switchedOff and
  // reported as D, so it is trimmed on the way.
  const targets = [printer('A'), printer('B'), printer('C', { is_active: 0 }), { system_printer: ' D ' }];
  switchedOff = new Set(['B', 'D']);
  const first = await submit({ targets });
  expect(outcome(first)).toEqual(['partial', 'sent', 'timeout', 'printer_inactive', 'rejected']);

  [happened, switchedOff] = [[], new Set()];
  shop.db.exec('UPDATE printer_profiles SET is_active = 1');
  const second = await retry(first);
  // Sorted, so that the order in which the printers finish doesn't matter. A is missing because it
  // had its copy, and there is no drawer although this is a receipt and the settings ask for it.
  expect(happened.toSorted()).toEqual([
    'B: feed cut',
    'B: print 1',
    'C: feed cut',
    'C: print 1',
    'D: print 1',
  ]);
  // A keeps its one attempt. The others count two, C included, whose first attempt ended at being
  // switched off in its profile.
  expect([second.job.status, ...second.targets.map(({ attempts }) => attempts)]).toEqual([
    'sent',
    1,
    2,
    2,
    2,
  ]);
});

it('offers no other try of a document that was printed since, where it was missing', async () => {
  const [grill, pass] = [printer('Grill'), printer('Pass')];
  // There is no source_id, so the jobs of one ticket are tied together by the reference.
  const ticket = (reference: string, ...targets: (typeof grill)[]) =>
    submit({ job_type: 'kitchen', reference, source: 'kitchen_ticket', source_id: null, targets });
  const waiting = async () =>
    (await shop.call('printing.jobs')).rows
      .filter(({ job, printed_since }) => job.status !== 'sent' && !printed_since)
      .map(({ job }) => job.reference);
  switchedOff = new Set(['Grill']);
  await ticket('KT-1', grill);
  await ticket('KT-2', grill);
  await ticket('KT-3', grill, pass);
  await ticket('KT-1', pass);
  await ticket('KT-3', pass);
  await ticket('KT-4', grill, pass);
  // Somebody chose it in the grill's place.
  await ticket('KT-4', printer('Bar'));
  // KT-1 missed only the grill and came out at the pass later. KT-3 had been at the pass already,
  // so another copy there doesn't make up for the grill. KT-4 then went to a printer that was not
  // in the first job, which counts as a replacement. The newest job comes first.
  expect(await waiting()).toEqual(['KT-3', 'KT-2']);
  switchedOff.clear();
  await ticket('KT-3', grill);
  expect(await waiting()).toEqual(['KT-2']);

  // Two cancellations of one ticket share a reference and differ only in their text. Soup on paper
  // therefore must not settle the Burger that is still missing; only the same text does.
  const cancelled = (html: string) =>
    submit({
      job_type: 'kitchen',
      reference: 'CANCEL-KT-1',
      source: 'kitchen_ticket',
      html,
      targets: [grill],
    });
  switchedOff.add('Grill');
  await cancelled('Burger');
  switchedOff.clear();
  await cancelled('Soup');
  expect(await waiting()).toEqual(['CANCEL-KT-1', 'KT-2']);
  await cancelled('Burger');
  expect(await waiting()).toEqual(['KT-2']);
});

it('does not retry a job that is printing, but does one that a crash left pending', async () => {
  const { print } = shop.platform;
  const slow = Promise.withResolvers<void>();
  // Holds the print back until slow is resolved, which keeps the job pending for as long as the
  // test needs.
  shop.platform.print = (request) => slow.promise.then(() => print(request));
  const target = printer('Grill');
  // Not awaited, because it can't finish before slow is resolved. The poll below waits until the
  // job is in the log.
  const printing = submit({ job_type: 'kitchen', targets: [target] });
  const pending = async () => (await shop.call('printing.jobs', { status: 'pending' })).rows;
  await expect.poll(pending).toHaveLength(1);
  // The retry hands the job back as it stands and prints nothing. The list at the end proves it:
  // two printouts, one from the submit and one from the job left behind.
  expect(outcome(await retry((await pending())[0]!))).toEqual(['pending', 'pending']);
  slow.resolve();
  await printing;

  const targets = [{ ...target, printer_name: 'Grill' }];
  // Only records the job without sending it, which is the state that a crash in the middle leaves.
  const left = createJob(shop.ctx(), { job_type: 'kitchen', title: 'Left', document_html: ROLL, targets });
  expect(outcome(await retry(left))).toEqual(['sent', 'sent']);
  expect(happened).toEqual(['Grill: print 1', 'Grill: feed cut', 'Grill: print 1', 'Grill: feed cut']);
});

it('gives a printer with categories only its own items, also on a retry', async () => {
  const till = tillOf(shop);
  const category = (name: string, parent_id: number | null = null) =>
    addRow(shop.db, 'categories', { name, parent_id });
  const drinks = category('Drinks');
  // Beer lies under Drinks, so a printer for Drinks has to take the lager too. The bread has no
  // category and belongs to neither the bar nor the grill.
  const beer = await till.product({ name: 'Lager', category_id: category('Beer', drinks) });
  const bread = await till.product({ name: 'Baguette' });
  await till.openShifts(['owner']);
  const { sale } = await till.sell([till.line(beer), till.line(bread)], [till.pay('cash', 2000)]);
  const targets = [
    printer('Bar', { category_ids: `[${drinks}]` }),
    printer('Grill', { category_ids: `[${category('Meat')}]` }),
    printer('Desk'),
  ];

  switchedOff.add('Bar');
  const first = await submit({ source: 'sale', source_id: sale.id, targets });
  expect(first.targets[1]?.error_message).toBe("Nothing in this printout is in Grill's categories (Meat).");
  switchedOff.clear();
  // A printer that has nothing to print doesn't spoil the job: it counts as sent although the
  // grill stays at no_items.
  expect(outcome(await retry(first))).toEqual(['sent', 'sent', 'no_items', 'sent']);
  // The desk has no categories and gets the whole document on the first try. The bar gets its own
  // part on the retry, and the desk nothing more.
  expect(printed.map(({ html }) => html.match(/Lager|Baguette|Whole/g))).toEqual([['Whole'], ['Lager']]);

  // The customer wanted another receipt, and the bar is not to pour another lager.
  await submit({ source: 'sale', source_id: sale.id, targets });
  // The third printout is the bar's part of the second receipt, marked because the bar has had it
  // before. The desk's copy is the document as submitted, without a mark.
  expect(printed.map(({ html }) => html.includes('REPRINT'))).toEqual([false, false, true, false]);
});

it('prints no second order for drinks that the bar has had on its ticket when the table pays', async () => {
  updateSettings(shop.ctx(), { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const house = await restaurantOf(shop);
  await house.till.openShifts(['owner']);
  const targets = [printer('Bar', { category_ids: `[${house.drinks}]` }), printer('Desk')];
  // Sends the kitchen ticket first, adds what is ordered last without sending it, and then pays.
  // Emptying printed before the receipt makes printed[0] the first paper of the receipt and not
  // the ticket.
  const paid = async (...orderedLast: Goods[]) => {
    const order = await house.cooking(null, house.beer);
    const [ticket] = order.tickets;
    await submit({ job_type: 'kitchen', source: 'kitchen_ticket', source_id: ticket!.id, targets });
    if (orderedLast.length > 0) await house.add(order, ...orderedLast);
    const { sale } = await house.pay(order);
    printed = [];
    return submit({ source: 'sale', source_id: sale.id, targets });
  };
  expect(outcome(await paid())).toEqual(['sent', 'no_items', 'sent']);
  // One more on the way out, which was never sent.
  await paid(house.beer);
  // The order has two beers by then. The one from the ticket is left out, so the bar's part names
  // beer once.
  expect(printed[0]?.html.match(/Beer/g)).toEqual(['Beer']);
});

it('marks the second slip of a printer that may have printed the first, so that nothing is made twice', async () => {
  updateSettings(shop.ctx(), { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const house = await restaurantOf(shop);
  const order = await house.cooking(null, house.beer);
  const ticket = { source: 'kitchen_ticket', source_id: order.tickets[0]!.id };
  const { print } = shop.platform;
  const copies: (number | undefined)[] = [];
  // The first try gets the given answer, the second finds the printer off, and the third prints.
  // The try in the middle surely printed nothing, and it must not wipe out the doubt that the
  // first one left.
  const isMarked = async (answer: Partial<PrintOutcome>, categories: number[]) => {
    const bar = printer('Bar', { category_ids: JSON.stringify(categories) });
    shop.platform.print = async () => ({ ok: false, message: 'No answer', ...answer });
    const first = await submit({ job_type: 'kitchen', ...ticket, targets: [{ ...bar, copies: 3 }] });
    switchedOff.add('Bar');
    await retry(first);
    switchedOff.clear();
    shop.platform.print = print;
    await retry(first);
    copies.push(printed.at(-1)!.copies);
    const marked = printed.at(-1)!.html.includes('REPRINT');
    // Without the old jobs gone, the next round would take this slip for one that was printed
    // before.
    shop.db.exec('DELETE FROM print_jobs');
    return marked;
  };
  // A window that only showed it is no paper.
  const screen = printer('Screen', { connection: 'preview' });
  await submit({ job_type: 'kitchen', ...ticket, targets: [screen] });
  await submit({ job_type: 'kitchen', ...ticket, targets: [printer('Pass')] });
  expect(printed.at(-1)!.html).not.toContain('REPRINT');
  shop.db.exec('DELETE FROM print_jobs');
  // Once with an empty list of categories and once with the drinks, because the mark has to appear
  // on both kinds of slip.
  for (const categories of [[], [house.drinks]]) {
    expect(await isMarked({}, categories)).toBe(false);
    expect(await isMarked({ unconfirmed: true, printed: 1 }, categories)).toBe(true);
  }
  // What came out is not printed again.
  expect(copies).toEqual([3, 2, 3, 2]);

  // Nor by the bar's own printer, once it is on, when another one may have stood in for it.
  shop.platform.print = async () => ({ ok: false, unconfirmed: true, message: 'No answer' });
  // The desk may have printed the slip. The bar has never had it, but its paper is marked all the
  // same, since the dishes may already be in the making.
  await submit({ job_type: 'kitchen', ...ticket, targets: [printer('Desk')] });
  shop.platform.print = print;
  const bar = printer('Bar', { category_ids: `[${house.drinks}]` });
  await submit({ job_type: 'kitchen', ...ticket, targets: [bar] });
  expect(printed.at(-1)!.html).toContain('REPRINT');
});

it('names the dishes that are in no printer’s categories, and calls a paper that nobody got a failure', async () => {
  const till = tillOf(shop);
  const [drinks, meat] = ['Drinks', 'Meat'].map((name) => addRow(shop.db, 'categories', { name }));
  const lager = await till.product({ name: 'Lager', category_id: drinks });
  const bread = await till.product({ name: 'Baguette' });
  await till.openShifts(['owner']);
  const { sale } = await till.sell([till.line(lager), till.line(bread)], [till.pay('cash', 2000)]);
  const [bar, grill] = [
    printer('Bar', { category_ids: `[${drinks}]` }),
    printer('Grill', { category_ids: `[${meat}]` }),
  ];
  const unprinted = async (...targets: (typeof bar)[]) =>
    (await submit({ source: 'sale', source_id: sale.id, targets })).unprinted;
  // The bread has no category, so only a printer without categories takes it. With the desk among
  // the targets nothing is left over, and the answer is undefined instead of an empty list.
  expect([
    await unprinted(bar, grill),
    await unprinted(grill),
    await unprinted(bar, printer('Desk')),
  ]).toEqual([['Baguette'], ['Lager', 'Baguette'], undefined]);
  // The spread adds the grill's printer_profile_id, so the receipt goes there and nowhere else. A
  // printout without a single paper is reported as not ok.
  const again = { id: sale.id, ...grill };
  expect(await shop.call('sales.print', again)).toMatchObject({
    ok: false,
    message: "Nothing in this printout is in Grill's categories (Meat).",
  });
});

it('asks for a kitchen slip again while some of its dishes are only on a printer that is off', async () => {
  updateSettings(shop.ctx(), { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const house = await restaurantOf(shop);
  const desserts = addRow(shop.db, 'categories', { name: 'Desserts' });
  const cake = await house.dish({ name: 'Cake', category_id: desserts });
  const [ticket] = (await house.cooking(null, house.burger, cake)).tickets;
  // The printers are named after the ids of their categories, which is why the desserts' id in
  // switchedOff turns off the pastry printer.
  const [grill, pastry] = [house.mains, desserts].map((id) => printer(`${id}`, { category_ids: `[${id}]` }));
  const print = (...targets: (typeof grill)[]) => {
    const slip = { reference: ticket!.ticket_no, source: 'kitchen_ticket', source_id: ticket!.id };
    return submit({ job_type: 'kitchen', ...slip, targets: targets.map((target) => target!) });
  };
  const waiting = () => unprintedSlips(shop.ctx('cashier'), '').map(({ source_id }) => source_id);
  const offered = async () => (await shop.call('kds.ticketHtml', { id: ticket!.id })).html;
  // The pastry printer fails at the probe, so the cake is surely on no paper. The grill's answer
  // is unconfirmed, so the burger may be on one.
  switchedOff.add(`${desserts}`);
  const { print: printing } = shop.platform;
  shop.platform.print = async () => ({ ok: false, unconfirmed: true, message: 'No answer' });
  await print(grill, pastry);
  shop.platform.print = printing;
  // Only the burger may be on paper.
  expect((await offered()).match(/REPRINT|Burger|Cake/g)).toEqual(['Burger', 'REPRINT', 'Cake']);
  // The grill prints now and the pastry printer is still off, which leaves the cake as the one
  // dish on no paper. The ticket therefore stays on the list.
  expect((await print(grill, pastry)).unprinted).toEqual(['Cake']);
  expect(waiting()).toEqual([ticket!.id]);
  // The cake may go to any other printer, and nobody is to take it for a copy.
  expect((await offered()).match(/REPRINT|Burger|Cake/g)).toEqual(['Cake']);
  // A cancellation carries no source_id and shows up as null among the waiting slips.
  const cancel = (...targets: (typeof grill)[]) =>
    submit({
      job_type: 'kitchen',
      source: 'kitchen_ticket',
      reference: 'CANCEL',
      html: 'Cake',
      targets: targets.map((target) => target!),
    });
  await cancel(grill, pastry);
  expect(waiting()).toEqual([ticket!.id, null]);
  switchedOff.clear();
  // The pastry printer alone is enough to clear both, because the grill has already had its part
  // or had none.
  await print(pastry);
  await cancel(pastry);
  expect(waiting()).toEqual([]);
});

it('prints a receipt again, but opens the drawer only for somebody who may use the till', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const { sale } = await till.sell([till.line(await till.product())], [till.pay('card', 1000)]);
  const again = async () => {
    happened = [];
    await shop.call('sales.print', { id: sale.id }, { as: 'manager' });
    return happened;
  };
  // The sale was paid by card, and the drawer opens all the same because the settings ask for it.
  expect(await again()).toEqual(['Front Desk Printer: print 1', 'Front Desk Printer: drawer']);
  // Takes the permission from every role, the manager's included. The receipt must still print,
  // without the drawer.
  shop.db.exec(`DELETE FROM role_permissions WHERE permission_code = 'pos.use'`);
  expect(await again()).toEqual(['Front Desk Printer: print 1']);
});

it('leaves cancelled dishes off a printer’s copy of a kitchen ticket', async () => {
  const category_id = addRow(shop.db, 'categories', { name: 'Drinks' });
  const order_id = addRow(shop.db, 'restaurant_orders', {});
  const ticket = addRow(shop.db, 'kitchen_tickets', { order_id });
  // The rows go in directly. The steak has no product and thus no category, and the tonic is
  // cancelled, so of the three only the cola is left for the bar.
  const dish = { order_id, kitchen_ticket_id: ticket, quantity: 1 };
  const product_id = addRow(shop.db, 'products', { category_id });
  addRow(shop.db, 'restaurant_order_items', { ...dish, product_id, name: 'Cola' });
  addRow(shop.db, 'restaurant_order_items', { ...dish, product_id, name: 'Tonic', status: 'cancelled' });
  addRow(shop.db, 'restaurant_order_items', { ...dish, name: 'Steak' });
  const targets = [printer('Bar', { category_ids: `[${category_id}]` })];
  await submit({ job_type: 'kitchen', source: 'kitchen_ticket', source_id: ticket, targets });
  expect(printed[0]?.html.match(/Cola|Tonic|Steak/g)).toEqual(['Cola']);
});

it('records a job that has nowhere to go, and one whose host throws', async () => {
  // A system printer whose name is blank counts as no target. The job is logged nevertheless, with
  // a target row that carries the explanation.
  const nowhere = await submit({ job_type: 'job_card', targets: [{ system_printer: ' ' }] });
  expect(nowhere.targets).toMatchObject([
    {
      printer_name: 'No printer assigned',
      error_message: 'Nothing is assigned to print job card. Set a printer in Settings, Print routing.',
    },
  ]);
  shop.platform.print = () => Promise.reject(new Error('Broken'));
  // An exception from the host ends up as a failed target in the log and does not reach the
  // caller.
  expect(outcome(await submit({}))).toEqual(['failed', 'print_failed']);
  await expect(shop.call('printing.retryJob', { id: 99 })).rejects.toThrow('no longer in the log');
});

it('keeps the newest 2000 jobs, and only the documents that may still be needed', async () => {
  const sent = await submit({});
  switchedOff.add('Front Desk Printer');
  const failed = await submit({});
  const documents = () => [sent, failed].map(({ job }) => jobDocument(shop.ctx(), job.id));
  emptySentDocuments(shop.ctx());
  // Both documents are recent, so nothing is emptied yet. Once the jobs are old, the sent one
  // loses its document, while the failed one keeps it for a retry.
  expect(documents()).toEqual([ROLL, ROLL]);
  shop.db.exec(`UPDATE print_jobs SET created_at = '2020-01-01T00:00:00.000Z'`);
  emptySentDocuments(shop.ctx());
  expect(documents()).toEqual([null, ROLL]);

  // Fills the ids 3 to 2498, which together with the two jobs above makes 2498 rows.
  shop.db.exec(`WITH RECURSIVE n (i) AS (SELECT 3 UNION ALL SELECT i + 1 FROM n WHERE i < 2498)
    INSERT INTO print_jobs (id, job_type, title, created_at) SELECT i, 'receipt', '', '' FROM n`);
  const totals = [];
  // The first submit makes 2499 jobs and nothing is removed. The second makes 2500, and the log is
  // cut back to 2000.
  for (const _ of [2499, 2500]) totals.push(await submit({}).then(() => shop.call('printing.jobs')));
  expect(totals.map(({ total }) => total)).toEqual([2499, 2000]);
});

it('tests the receipt and the drawer, and says when there is no printer for it', async () => {
  // The setting sent along holds for this test print instead of the saved one, which would open
  // the drawer. The drawer line further down comes from testDrawer.
  const test = await shop.call('settings.testPrint', { receipt: { open_drawer_after_print: false } });
  expect(test).toMatchObject({ ok: true, message: 'Test receipt sent' });
  await shop.call('settings.testDrawer');
  expect(happened).toEqual(['Front Desk Printer: print 1', 'Front Desk Printer: drawer']);

  shop.db.exec('UPDATE printer_profiles SET is_active = 0');
  // With no active printer, both tests answer with ok false instead of throwing, and the test
  // print has no job to show.
  expect(await shop.call('settings.testPrint')).toMatchObject({ ok: false, job: null });
  expect(await shop.call('settings.testDrawer')).toMatchObject({ ok: false });
});
