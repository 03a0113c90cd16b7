/*
 * Plays two computers of one business against each other and checks which printers a job goes to
 * on each of them. A test changes printers, routes or branches on one side, lets settle carry the
 * change across, and then asks resolveTargets on both sides. Somebody working in another branch is
 * played by a copy of a computer's context with another branchId. The set-up leaves a successful
 * test print in print_jobs on both computers, and that record matters: a counter without it gives
 * way to a new default printer of the office.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import type { ServiceContext } from '../../context.ts';
import type { Shop } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { listPrinters, savePrinter } from './printers.ts';
import { receiptPrinter, resolveTargets } from './targets.ts';

/** Two computers of one business, each with a receipt printer that is only its own default printer. */

let computers: SyncedShops;
let office: Shop;
let counter: Shop;
beforeEach(async () => {
  computers = await openSyncedShops(2);
  [office, counter] = computers.shops as [Shop, Shop];
  await computers.settle();
  for (const shop of computers.shops) {
    // Replaced before the test print is called, so that it succeeds without a device.
    shop.platform.print = async () => ({ ok: true, message: 'Sent to printer' });
    await shop.call('settings.testPrint');
  }
});
afterEach(() => computers.close());

/**
 * Pairs the name of a target with the device that owns it. A printer of one computer gives its
 * deviceId, while a shared one gives null, as in ['Epson', null]. The id from the target is looked
 * up in the list of the same computer.
 */
const receiptPrinters = (shop: Shop) =>
  resolveTargets(shop.ctx(), 'receipt').map(({ printer_profile_id: id }) => {
    const { name, device_id } = listPrinters(shop.ctx()).find((printer) => printer.id === id)!;
    return [name, device_id];
  });

// The change is spread over the saved printer, and null stands for deleting it. In the three cases
// the counter must keep one target, its own printer.
it.each([
  ['names its printer', { connection: 'usb', address: 'TM' }],
  ['moves its printer to the network', { connection: 'network', address: '10.0.0.5' }],
  ['deletes the printer', null],
] as const)('goes on printing at the counter when the office %s', async (_, change) => {
  // The name is saved again unchanged, because the counter's printer is expected under that same
  // name further down.
  const { id, name } = listPrinters(office.ctx()).find(({ kind }) => kind === 'receipt')!;
  if (change)
    await office.call('settings.savePrinter', { id, name, kind: 'receipt', is_default: true, ...change });
  else await office.call('settings.deletePrinter', { id });
  // Without this the counter would not have heard of the office's change, and the checks on it
  // would prove nothing.
  await computers.settle();
  expect(receiptPrinters(counter)).toEqual([[name, counter.platform.deviceId()]]);
  // The address tells whether the office's change has leaked over: it would be the one from the
  // case instead of null.
  expect(receiptPrinter(counter.ctx())?.address).toBeNull();
  // An array must also match in length here, so the empty one says that after the deletion the
  // office has no receipt target left.
  expect(resolveTargets(office.ctx(), 'receipt')).toMatchObject(change ? [change] : []);
});

it.each([
  ['stays at the counter that has a printer', 'Front Desk Printer'],
  ['goes there from one that has none', 'Epson'],
])('a receipt is printed once, and when the office gets a new default printer it %s', async (_, expected) => {
  // Takes the record of the test print away from the counter. With it the counter stays with its
  // own printer, without it receipts go to the office's new one.
  if (expected === 'Epson') counter.db.exec('DELETE FROM print_jobs');
  const epson = { name: 'Epson', kind: 'receipt', connection: 'network', address: '10.0.0.5' } as const;
  await office.call('settings.savePrinter', { ...epson, is_default: true });
  // Asked before syncing: at the office itself the new default takes over at once, and as the only
  // target.
  expect(receiptPrinters(office)).toEqual([['Epson', null]]);
  const { id } = listPrinters(office.ctx()).find(({ name }) => name === 'Epson')!;
  // The second save carries the id, so it changes the same printer instead of adding another, and
  // the counter gets both saves in one go.
  await office.call('settings.savePrinter', { ...epson, id, paper_width: 58, is_default: true });
  await computers.settle();
  const jobs = ['receipt', 'laundry', 'report'] as const;
  const printed = jobs.map((job) => resolveTargets(counter.ctx(), job).map((target) => target.printer_name));
  // One name in each inner array is what makes it printed once. Two routes for a job type would
  // give two names.
  expect(printed).toEqual(jobs.map(() => [expected]));

  // What is said at the counter itself holds there.
  const { id: own } = listPrinters(counter.ctx()).find(({ name }) => name === 'Epson')!;
  await counter.call('settings.savePrinter', { ...epson, id: own, is_default: true });
  await counter.call('settings.savePrinter', { ...epson, name: 'Star', is_default: true });
  // Two defaults were saved at the counter, and the later one wins alone. Epson must not stay on
  // as a second target.
  expect(receiptPrinters(counter)).toEqual([['Star', null]]);
});

it('prints in each branch on its own network printers, also when one branch chooses its own for everybody', async () => {
  await office.call('branches.save', { code: 'HILL', name: 'Hill' });
  await computers.settle();
  // The branch's id is read from the database of the computer that is going to use it, not carried
  // over from the other one.
  const hillAt = ({ db }: Shop) =>
    db.prepare<{ id: number }>(`SELECT id FROM branches WHERE code = 'HILL'`).get()!.id;
  // A function, so that each use starts from the counter's context as it is at that moment.
  const there = () => ({ ...counter.ctx(), branchId: hillAt(counter) });
  const add = (name: string, kind: 'receipt' | 'kitchen', address: string) =>
    ({ name, kind, connection: 'network', address, is_default: true }) as const;
  await office.call('settings.savePrinter', add('Kitchen', 'kitchen', '192.168.1.50'));
  office.db.exec('DELETE FROM print_jobs');
  await office.call('settings.savePrinter', add('Bill', 'receipt', '192.168.1.40'));
  await computers.settle();
  // Head office sets up the branch's kitchen.
  savePrinter(office.ctx(), { ...add('Hill kitchen', 'kitchen', '192.168.1.60'), branch_id: hillAt(office) });
  await computers.settle();
  // The address is the same as that of the office's Bill. Two branches may number their networks
  // alike, so the branch has to tell the printers apart, not the address.
  savePrinter(there(), add('Hill bill', 'receipt', '192.168.1.40'));
  const { id } = listPrinters(there()).find(({ name }) => name === 'Hill kitchen')!;
  // Takes the branch off the row directly in the database, which leaves a printer that belongs to
  // no branch. The save and the route that follow must still not draw the office's kitchen slips
  // to it.
  counter.db.prepare('UPDATE printer_profiles SET branch_id = NULL WHERE id = ?').run(id);
  savePrinter(there(), { ...add('Hill kitchen', 'kitchen', '192.168.1.60'), id });
  await counter.call('printing.saveRoute', { job_type: 'kitchen', printer_profile_id: id });
  await computers.settle();

  // The order is kitchen, receipt, report, and later checks pick the report with [2]. With no
  // other printer for reports, they come out where the receipts do.
  const names = (ctx: ServiceContext) =>
    (['kitchen', 'receipt', 'report'] as const).map((job) =>
      resolveTargets(ctx, job).map(({ printer_name }) => printer_name),
    );
  expect(names(there())).toEqual([['Hill kitchen'], ['Hill bill'], ['Hill bill']]);
  expect(names(office.ctx())).toEqual([['Kitchen'], ['Bill'], ['Bill']]);

  // An office printer on the network doesn't know what rolls are printed with, and takes reports only where somebody chooses it.
  await office.call('settings.savePrinter', {
    name: 'Laser',
    kind: 'a4',
    connection: 'network',
    address: '192.168.1.70',
  });
  await computers.settle();
  // The laser printer is of kind a4 and on the network, which activePrinters leaves out, so
  // reports stay on the rolls on both sides.
  expect(names(office.ctx())[2]).toEqual(['Bill']);
  expect(names(there())[2]).toEqual(['Hill bill']);
  const laser = listPrinters(there()).find(({ name }) => name === 'Laser')!;
  const chosen = { job_type: 'report', printer_profile_id: laser.id } as const;
  // If this printer has a report route already, its id goes along so that the save changes that
  // route. Otherwise the id is undefined.
  const { routes } = await counter.call('printing.routes');
  await counter.call('printing.saveRoute', {
    ...chosen,
    id: routes.find((route) => route.job_type === 'report' && route.printer_profile_id === laser.id)?.id,
  });
  // The chosen printer replaces Hill bill for reports and does not come on top of it.
  expect(names(there())[2]).toEqual(['Laser']);
  await office.call('settings.deletePrinter', {
    id: listPrinters(office.ctx()).find(({ name }) => name === 'Laser')!.id,
  });

  // Somebody from that branch helps out here.
  await office.call('auth.switchBranch', { branch_id: office.branchId, stands_here: true });
  // The office's computer with the other branch's id. Nothing is settled from here on, because
  // only the office's own database is read.
  const helper = { ...office.ctx(), branchId: hillAt(office) };
  expect(names(helper)).toEqual([['Kitchen'], ['Bill'], ['Bill']]);
  // Or the computer went there, with a printer of its own.
  savePrinter(helper, { name: 'Belt', kind: 'receipt', connection: 'usb', address: 'BT' });
  // The USB printer takes over receipts and the reports that follow them, while kitchen slips stay
  // where they were. The next check shows that the office's own context doesn't see it.
  expect(names(helper)).toEqual([['Kitchen'], ['Belt'], ['Belt']]);
  expect(names(office.ctx())).toEqual([['Kitchen'], ['Bill'], ['Bill']]);
});

it('keeps the slips of a kitchen without paper on its own screen, and those of the others on theirs', async () => {
  await office.call('branches.save', { code: 'HILL', name: 'Hill' });
  await computers.settle();
  const hillAt = ({ db }: Shop) =>
    db.prepare<{ id: number }>(`SELECT id FROM branches WHERE code = 'HILL'`).get()!.id;
  const kitchen = { kind: 'kitchen', is_default: true } as const;
  // Head office says it for the branch before it has a kitchen printer of its own.
  const screen = {
    ...kitchen,
    name: 'Hill screen',
    connection: 'preview',
    branch_id: hillAt(office),
  } as const;
  await office.call('settings.savePrinter', screen);
  await office.call('settings.savePrinter', {
    ...kitchen,
    name: 'Pass',
    connection: 'network',
    address: '192.168.1.50',
  });
  await computers.settle();
  const there = { ...counter.ctx(), branchId: hillAt(counter) };
  // The screen wins although Pass is a real printer and was saved later as a default for the
  // kitchen.
  expect(resolveTargets(there, 'kitchen')).toMatchObject([{ printer_name: 'Hill screen' }]);
  expect(resolveTargets(office.ctx(), 'kitchen')).toMatchObject([{ printer_name: 'Pass' }]);
});

it('keeps the printer that a branch has just got when an offline till elsewhere chooses its own', async () => {
  await office.call('branches.save', { code: 'STALL', name: 'Stall' });
  await computers.settle();
  const { id } = listPrinters(office.ctx()).find(({ kind }) => kind === 'receipt')!;
  const printer = { kind: 'receipt', connection: 'network', is_default: true } as const;
  await office.call('settings.savePrinter', { ...printer, id, name: 'Counter', address: '10.0.0.5' });
  await office.call('printing.saveRoute', { job_type: 'kitchen', station: 'Bar', printer_profile_id: id });
  // There has been no settle since the office's two changes, so the counter chooses its printer
  // without knowing of them. Both sides' changes meet only in the next settle.
  const stall = counter.db.prepare<{ id: number }>(`SELECT id FROM branches WHERE code = 'STALL'`).get()!.id;
  savePrinter({ ...counter.ctx(), branchId: stall }, { ...printer, name: 'Stall', address: '10.0.0.9' });
  await computers.settle();
  expect(resolveTargets(office.ctx(), 'receipt')).toMatchObject([{ address: '10.0.0.5' }]);
  // The route of the Bar station must survive as well, still pointing to the office's printer.
  expect(resolveTargets(office.ctx(), 'kitchen', 'Bar')).toMatchObject([{ address: '10.0.0.5' }]);
  expect(resolveTargets({ ...counter.ctx(), branchId: stall }, 'receipt')).toMatchObject([
    { address: '10.0.0.9' },
  ]);
});
