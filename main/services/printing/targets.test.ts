/*
 * Checks which printers a job reaches and which paper it is laid out for, with a new shop for each
 * test. A test adds printers, routes or settings, then compares the names that `printersOf` draws
 * from `resolveTargets`. Every resolve runs `ensureDefaultRoutes` first, so an automatic route can
 * move between two expectations, and the order of inserts and checks matters. Rows from `addRow`
 * go straight into the tables, while `shop.call` goes through a channel, which can change routes
 * as well: the first receipt printer saved that way takes over receipts, one that is merely
 * inserted does not.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { paperOfHtml } from '../../../shared/printing/paper.ts';
import type { SqlRow } from '../../db/driver.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { updateSettings } from '../settings/settings.ts';
import { documentPaper, receiptHead } from './documentPaper.ts';
import { claimPrinters, listPrinters, printerChoices } from './printers.ts';
import { printerCategoryIds, receiptPrinter, resolveTargets } from './targets.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
  // Resolving once creates the default routes, so that tests can update or delete rows of
  // `print_routes` before their own first resolve.
  resolveTargets(shop.ctx(), 'receipt');
});
afterEach(() => shop.close());

/**
 * The spread comes last, so a test can replace the network connection or add an address, a device
 * or a paper width.
 */
const printer = (name: string, kind: string, rest: SqlRow = {}) =>
  addRow(shop.db, 'printer_profiles', { name, kind, connection: 'network', ...rest });
/**
 * Without a `station` in `rest`, the route counts for all stations.
 */
const route = (job_type: string, printer_profile_id: number, rest: SqlRow = {}) =>
  addRow(shop.db, 'print_routes', { job_type, printer_profile_id, ...rest });
/**
 * A misspelt name fails here with a TypeError, before an undefined id gets into a route.
 */
const printerNamed = (name: string) => listPrinters(shop.ctx()).find((one) => one.name === name)!.id;
/**
 * The conditional type drops the context from the parameters of `resolveTargets`, so the helper
 * follows that signature when it changes.
 */
const printersOf = (
  ...args: Parameters<typeof resolveTargets> extends [unknown, ...infer Rest] ? Rest : never
) => resolveTargets(shop.ctx(), ...args).map((target) => target.printer_name);

it('starts on the seeded printers, and moves only untouched routes to a better one', () => {
  expect([printersOf('label'), printersOf('kitchen', 'Grill')]).toEqual([
    ['Front Desk Printer'],
    ['Kitchen Printer'],
  ]);
  // Clearing the flag makes the report route count as touched. That is why Office, the better
  // printer for reports, does not get it below.
  shop.db.exec(`UPDATE print_routes SET is_automatic = 0 WHERE job_type = 'report'`);
  printer('Office', 'a4');
  printer('Labels next door', 'label', { device_id: 'another-till' });
  // The label printer of another till is no candidate here, so the automatic route stays until one
  // within reach is added.
  expect(printersOf('label')).toEqual(['Front Desk Printer']);
  printer('Labels', 'label');
  expect([printersOf('label'), printersOf('report')]).toEqual([['Labels'], ['Front Desk Printer']]);
  // The seeded kitchen printer is only a window.
  printer('Pass', 'kitchen');
  expect(printersOf('kitchen', 'Grill')).toEqual(['Pass']);
});

it('prints on the new default receipt printer, but for routes that somebody made or changed', async () => {
  route('receipt', printer('Archive', 'receipt'));
  const { routes } = await shop.call('printing.routes');
  const { id: reports, printer_profile_id } = routes.find(({ job_type }) => job_type === 'report')!;
  // Saving the route with the printer it already has is enough to make it somebody's choice.
  // Reports then stay put when the default changes.
  await shop.call('printing.saveRoute', { id: reports, job_type: 'report', printer_profile_id });
  const epson = { name: 'Epson', kind: 'receipt', connection: 'network', address: '10.0.0.5' } as const;
  // A sent printout gives the seeded printer a history. With it, merely adding Epson moves
  // nothing; in the next test, which has no such row, the first saved printer takes over at once.
  addRow(shop.db, 'print_job_targets', {
    printer_profile_id: printerNamed('Front Desk Printer'),
    status: 'sent',
  });
  await shop.call('settings.savePrinter', epson);
  expect(printersOf('laundry')).toEqual(['Front Desk Printer']);
  const { id } = listPrinters(shop.ctx()).find(({ name }) => name === 'Epson')!;
  await shop.call('settings.savePrinter', { ...epson, id, is_default: true });
  // Receipts have two routes: the one made for Archive, which stays, and the default one, which
  // has moved to Epson.
  expect([printersOf('receipt'), printersOf('laundry'), printersOf('report')]).toEqual([
    ['Archive', 'Epson'],
    ['Epson'],
    ['Front Desk Printer'],
  ]);
  // The label route is still automatic after that move, so a real label printer can take it over.
  printer('Labels', 'label');
  expect(printersOf('label')).toEqual(['Labels']);
});

it.each(['single', 'main'])(
  'prints the receipts of a %s till on the first printer that is added for them, and not on whichever is the computer’s default',
  async (till) => {
    // In the second case a linked till already has a receipt printer on its own USB port. It must
    // not count as the main till's first one.
    if (till === 'main') {
      claimPrinters(shop.ctx(), 'Office');
      addRow(shop.db, 'lan_devices', { device_id: 'kiosk', revoked_at: null });
      printer('Kiosk', 'receipt', { connection: 'usb', address: 'Kiosk', device_id: 'kiosk' });
    }
    const add = (name: string) =>
      shop.call('settings.savePrinter', { name, kind: 'receipt', connection: 'network', address: name });
    // The order decides: Till gets the receipts, and Terrace, saved after it, must not take them
    // away.
    await add('Till');
    await add('Terrace');
    expect([printersOf('receipt'), receiptPrinter(shop.ctx())?.name]).toEqual([['Till'], 'Till']);
  },
);

it('prints on the new printer while the old one is switched off, and on a new default one for documents', async () => {
  const [front] = listPrinters(shop.ctx());
  const epson = printer('Epson', 'receipt', { address: '10.0.0.5' });
  const office = printer('Office', 'a4', { connection: 'system' });
  expect([printersOf('receipt'), printersOf('report')]).toEqual([['Front Desk Printer'], ['Office']]);
  const switchOn = (is_active: number) =>
    shop.db.prepare('UPDATE printer_profiles SET is_active = ? WHERE id = ?').run(is_active, front!.id);
  // The receipt route is automatic and is judged again at each resolve, so it leaves a printer
  // that is switched off and returns once that is on again.
  switchOn(0);
  expect([printersOf('receipt'), receiptPrinter(shop.ctx())?.id]).toEqual([['Epson'], epson]);
  switchOn(1);
  expect(printersOf('receipt')).toEqual(['Front Desk Printer']);
  const laser = { name: 'Laser', kind: 'a4', connection: 'system' } as const;
  await shop.call('settings.savePrinter', { ...laser, is_default: true });
  expect(printersOf('report')).toEqual(['Laser']);
  // Reports have moved to Laser by now, so deleting the earlier choice must not disturb them.
  await shop.call('settings.deletePrinter', { id: office });
  expect(printersOf('report')).toEqual(['Laser']);
});

it('prints everything on the new receipt printer once the first one is deleted', async () => {
  const [front] = listPrinters(shop.ctx());
  await shop.call('settings.deletePrinter', { id: front!.id });
  printer('Epson', 'receipt');
  const jobs = ['receipt', 'laundry', 'label', 'report'] as const;
  expect(jobs.map((job) => printersOf(job))).toEqual(jobs.map(() => ['Epson']));
  // Reports have no route left here. The channel names the printer that steps in, which has to
  // agree with what `resolveTargets` finds.
  expect((await shop.call('printing.routes')).without_route).toMatchObject({ report: 'Epson' });
  // A route that is switched off differs from a missing one. The query skips it, yet no other
  // printer may step in, so nothing prints.
  route('report', printerNamed('Epson'), { is_active: 0 });
  expect(printersOf('report')).toEqual([]);
});

it('opens the drawer of the printer that receipts are routed to', () => {
  const epson = printer('Epson', 'receipt');
  // With no receipt printer in the settings, `receiptPrinter` goes by the routes and takes the
  // first active printer of kind `receipt`.
  shop.db.exec(
    `UPDATE print_routes SET printer_profile_id = ${epson}, is_automatic = 0 WHERE job_type = 'receipt'`,
  );
  expect(receiptPrinter(shop.ctx())?.name).toBe('Epson');
});

it('goes on printing at the main till’s counter when a linked till has another default printer', () => {
  addRow(shop.db, 'lan_devices', { device_id: 'kiosk', revoked_at: null });
  // With the other defaults cleared, Kiosk is the one default printer, which tempts the main till
  // to move its receipts there.
  shop.db.exec('UPDATE printer_profiles SET is_default = 0');
  const front = printerNamed('Front Desk Printer');
  const printed = addRow(shop.db, 'print_job_targets', { printer_profile_id: front, status: 'sent' });
  printer('Kiosk', 'receipt', { connection: 'usb', device_id: 'kiosk', is_default: 1 });
  expect([printersOf('receipt'), receiptPrinter(shop.ctx())?.name]).toEqual([
    ['Front Desk Printer'],
    'Front Desk Printer',
  ]);
  // Without the route the choice is made anew. What holds it at the front desk is the sent
  // printout from above: once that row is deleted too, the result changes to Kiosk.
  shop.db.exec(`DELETE FROM print_routes WHERE job_type = 'receipt'`);
  expect(printersOf('receipt')).toEqual(['Front Desk Printer']);
  // Without a printer of its own, the main till prints there.
  shop.db.exec(`DELETE FROM print_job_targets WHERE id = ${printed}`);
  expect(printersOf('receipt')).toEqual(['Kiosk']);
});

it.each(['settings', 'routes'])(
  'prints receipts on a linked till’s own printer also where the main till’s %s name an office printer',
  (where) => {
    addRow(shop.db, 'lan_devices', { device_id: 'kiosk', revoked_at: null });
    printer('Kiosk', 'receipt', { connection: 'usb', device_id: 'kiosk' });
    const printer_profile_id = printer('Office', 'a4');
    if (where === 'settings') updateSettings(shop.ctx(), { receipt: { printer_profile_id } });
    else
      shop.db.exec(
        `UPDATE print_routes SET printer_profile_id = ${printer_profile_id}, is_automatic = 0 WHERE job_type = 'receipt'`,
      );
    updateSettings(shop.ctx(), { receipt: { copies: 2 } });
    const atKiosk = { ...shop.ctx(), deviceId: 'kiosk' };
    // Office is no receipt printer, so `onOwnCounter` replaces the first routed one with Kiosk and
    // takes over its 1 copy. The settings ask for at least 2 on a receipt printer, and max(1, 2)
    // gives 2.
    expect(resolveTargets(atKiosk, 'receipt')).toMatchObject([{ printer_name: 'Kiosk', copies: 2 }]);
    expect(printersOf('receipt')).toEqual(['Office']);
  },
);

// The three added printers share a kind and differ in device and switch, the two things that
// decide whether they are offered.
it('offers no printer that is switched off or plugged into another computer', () => {
  printer('Laser next door', 'a4', { connection: 'system', device_id: 'another-till' });
  printer('Broken', 'a4', { is_active: 0 });
  printer('Laser', 'a4', { connection: 'system', device_id: shop.platform.deviceId() });
  expect(printerChoices(shop.ctx()).map(({ name }) => name)).toEqual([
    'Front Desk Printer',
    'Kitchen Printer',
    'Laser',
  ]);
});

it('drops a fallback route when the better printer has its own', () => {
  // Labels now has a route beside the automatic one of the seeded printer. Moving that one to
  // Labels as well would print each label twice.
  route('label', printer('Labels', 'label'));
  expect(printersOf('label')).toEqual(['Labels']);
});

it('lets the receipt printer of the settings replace routed receipt printers only', () => {
  route('receipt', printer('Archive', 'a4'));
  updateSettings(shop.ctx(), { receipt: { printer_profile_id: printer('Till 2', 'receipt'), copies: 2 } });
  // Till 2 pushes out the seeded receipt printer, while Archive stays because its kind is `a4`.
  // The 2 copies of the settings raise receipt printers alone, so Archive keeps 1.
  expect(resolveTargets(shop.ctx(), 'receipt')).toMatchObject([
    { printer_name: 'Till 2', copies: 2 },
    { printer_name: 'Archive', copies: 1 },
  ]);
});

it('sends a station’s tickets to its own printers, also one that is switched off', () => {
  const category_ids = JSON.stringify([addRow(shop.db, 'categories', { name: 'Drinks' })]);
  const [bar, terrace] = [
    printer('Bar', 'kitchen', { is_active: 0, category_ids }),
    printer('Terrace', 'kitchen'),
  ];
  for (const id of [bar, terrace]) route('kitchen', id, { station: 'Bar' });
  // The insert names no station, so the id that the new row received is read back as the highest
  // one.
  const station = (printer_profile_id: number) => {
    addRow(shop.db, 'station_printers', { printer_profile_id });
    const mapped = shop.db.prepare<{ id: number }>('SELECT MAX(station_id) AS id FROM station_printers');
    return mapped.get()!.id;
  };
  // Both calls are needed although one result is used: Terrace has to be ticked for a different
  // station, or it would not be left out below.
  const [inside] = [station(bar), station(terrace)];
  expect(resolveTargets(shop.ctx(), 'kitchen', ' bar ', inside)).toMatchObject([
    { available: false, reason: 'Bar is switched off in its printer profile', categories: ['Drinks'] },
  ]);
  // Station 999 has no ticks, so both printers belong elsewhere and the first way finds none. The
  // third way then takes the routed ones unfiltered, as tickets on another station's printer beat
  // no tickets.
  expect(printersOf('kitchen', 'Bar', 999)).toEqual(['Bar', 'Terrace']);
});

it('sends a station’s tickets to the printers that were ticked for it, without a route', () => {
  const [kitchen, bar] = shop.db
    .prepare<{ id: number; name: string }>('SELECT id, name FROM stations ORDER BY id')
    .all();
  const tick = ({ id: station_id }: { id: number }, printer_profile_id: number) =>
    addRow(shop.db, 'station_printers', { station_id, printer_profile_id });
  const plans = () => [kitchen!, bar!].map(({ id, name }) => printersOf('kitchen', name, id));
  tick(bar!, printer('Counter', 'receipt', { paper_width: 58 }));
  // Counter is ticked for the bar and found first there. The kitchen has neither a route nor a
  // tick, so it falls back to the seeded window.
  expect(plans()).toEqual([['Kitchen Printer'], ['Counter']]);
  expect(documentPaper(shop.ctx(), 'kitchen', { station: 'Bar', station_id: bar!.id })).toBe(58);

  // The bar has the only real kitchen printer, and the kitchen still reads from its screen.
  tick(bar!, printer('Bar', 'kitchen'));
  expect(plans()).toEqual([['Kitchen Printer'], ['Bar', 'Counter']]);
  // This route names no station, but Bar is ticked for the bar alone, so the kitchen still passes
  // it over. At the bar it is both routed and ticked, and must be listed once.
  route('kitchen', printerNamed('Bar'));
  expect(plans()).toEqual([['Kitchen Printer'], ['Bar', 'Counter']]);

  // One that prints for every station goes on doing so.
  route('kitchen', printer('Expediter', 'kitchen'));
  tick(kitchen!, printer('Pass', 'kitchen'));
  // Routed printers come before ticked ones, each group sorted by name. That puts Counter after
  // Expediter.
  expect(plans()).toEqual([
    ['Expediter', 'Pass'],
    ['Bar', 'Expediter', 'Counter'],
  ]);
});

it('lays a document out for its chosen paper, the receipt’s or its printer’s', () => {
  const ctx = shop.ctx();
  updateSettings(ctx, { receipt: { paper_width: 'a5' } });
  route('kitchen', printer('Bar', 'kitchen', { paper_width: 58 }), { station: 'Bar' });
  printer('Office', 'a4', { paper_width: 216, connection: 'system' });
  // The same invoice gives `a4` by choice and `letter` from the 216 wide printer. A printer with
  // width 0 says nothing about its paper, so the last entry falls back to the `a5` of the receipt
  // settings.
  expect([
    documentPaper(ctx, 'invoice'),
    documentPaper(ctx, 'invoice', {}, 'printer'),
    documentPaper(ctx, 'shift'),
    documentPaper(ctx, 'kitchen', { station: 'Bar' }),
    documentPaper(ctx, 'fashion', { printer: { kind: 'receipt', paper_width: 0 } }, 'printer'),
  ]).toEqual(['a4', 'letter', 'a5', 58, 'a5']);
});

it('lays receipts out for the narrow roll of the printer that gets them', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const { sale } = await till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
  // It renders the same sale each time, so a new size can come from the printers and settings
  // alone.
  const laidOut = async () => paperOfHtml((await shop.call('sales.receiptHtml', { id: sale.id })).html)?.size;
  expect(await laidOut()).toBe(80);
  const counter = { name: 'Counter', kind: 'receipt', connection: 'network', address: '10.0.0.5' } as const;
  await shop.call('settings.savePrinter', { ...counter, paper_width: 58, is_default: true });
  const shift = documentPaper(shop.ctx(), 'shift');
  const { settings } = receiptHead(shop.ctx());
  // The roll's width also sets the characters per line, 32 at 58. Lines set for 80 would not fit.
  expect([await laidOut(), shift, settings.characters_per_line]).toEqual([58, 58, 32]);
  // Whoever chose a sheet wants one.
  updateSettings(shop.ctx(), { receipt: { paper_width: 'a5' } });
  expect(await laidOut()).toBe('a5');
});

it('no longer limits a printer to categories that were deleted', async () => {
  const [mains, drinks] = ['Mains', 'Drinks'].map((name) => addRow(shop.db, 'categories', { name }));
  const category_ids = JSON.stringify([mains, drinks]);
  route('kitchen', printer('Grill', 'kitchen', { category_ids }));
  // `category_ids` keeps both ids for the whole test, so this shows that a stale list loses its
  // deleted categories when it is read.
  const limit = () => printerCategoryIds(shop.ctx(), category_ids);
  await shop.call('categories.delete', { id: mains! });
  expect([limit(), resolveTargets(shop.ctx(), 'kitchen')[0]?.categories]).toEqual([[drinks], ['Drinks']]);
  await shop.call('categories.delete', { id: drinks! });
  expect([limit(), resolveTargets(shop.ctx(), 'kitchen')[0]?.categories]).toEqual([[], []]);
  // With the last category gone the list reads as null, which stands for no limit, so Grill prints
  // items of all categories again.
  expect(listPrinters(shop.ctx()).find(({ name }) => name === 'Grill')?.category_ids).toBeNull();
});
