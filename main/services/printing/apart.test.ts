import { afterEach, beforeEach, expect, it } from 'vitest';

import type { Shop } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { listPrinters } from './printers.ts';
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
    shop.platform.print = async () => ({ ok: true, message: 'Sent to printer' });
    await shop.call('settings.testPrint');
  }
});
afterEach(() => computers.close());

const receiptPrinters = (shop: Shop) =>
  resolveTargets(shop.ctx(), 'receipt').map(({ printer_profile_id: id }) => {
    const { name, device_id } = listPrinters(shop.ctx()).find((printer) => printer.id === id)!;
    return [name, device_id];
  });

it.each(['names its printer', 'deletes the printer'])(
  'goes on printing at the counter when the office %s',
  async (change) => {
    const { id, name } = listPrinters(office.ctx()).find(({ kind }) => kind === 'receipt')!;
    if (change === 'deletes the printer') await office.call('settings.deletePrinter', { id });
    else
      await office.call('settings.savePrinter', {
        id,
        name,
        kind: 'receipt',
        connection: 'usb',
        address: 'TM',
      });
    await computers.settle();
    expect(receiptPrinters(counter)).toEqual([[name, counter.platform.deviceId()]]);
    expect(receiptPrinter(counter.ctx())?.address).toBeNull();
    expect(receiptPrinters(office)).toEqual(
      change === 'deletes the printer' ? [] : [[name, office.platform.deviceId()]],
    );
  },
);

it('prints a receipt once where the new default printer arrives with its routes', async () => {
  const epson = { name: 'Epson', kind: 'receipt', connection: 'network', address: '10.0.0.5' } as const;
  await office.call('settings.savePrinter', { ...epson, is_default: true });
  expect(receiptPrinters(office)).toEqual([['Epson', null]]);
  const { id } = listPrinters(office.ctx()).find(({ name }) => name === 'Epson')!;
  await office.call('settings.savePrinter', { ...epson, id, paper_width: 58, is_default: true });
  await computers.settle();
  expect(receiptPrinters(counter)).toEqual([['Epson', null]]);
});
