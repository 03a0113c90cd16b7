/*
 * Checks how print routes are saved, moved, deleted and reported on, by calling the printing
 * channels of a restaurant opened anew for each test. Printers are put straight into the database,
 * and the sync queue is read from there to see which changes would travel.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop({ type: 'restaurant' });
});
afterEach(() => shop.close());

/**
 * No address is given, so a routed network printer made here is reported with `no_address`.
 */
const printer = (name: string, connection = 'network') =>
  addRow(shop.db, 'printer_profiles', { name, kind: 'kitchen', connection });
/**
 * Counts each queued entity once, however many entries it has.
 */
const queued = () => shop.db.prepare('SELECT DISTINCT entity_uuid FROM sync_queue').all().length;

it('saves, moves and deletes a route, and queues its printers for sync', async () => {
  const route = { job_type: 'kitchen', station: ' Terrace ', printer_profile_id: printer('Bar') } as const;
  // The spaces around the station are cut off, and 25 copies are held to 10.
  const { routes } = await shop.call('printing.saveRoute', { ...route, copies: 25 });
  const { id, ...saved } = routes.find(({ station }) => station === 'Terrace')!;
  expect([saved.station, saved.copies, queued()]).toEqual(['Terrace', 10, 1]);

  // Emptied so that the count after the move shows only what the move itself queued.
  shop.db.exec('DELETE FROM sync_queue');
  const other = printer('Pass');
  const moved = await shop.call('printing.saveRoute', {
    ...route,
    id,
    job_type: 'report',
    printer_profile_id: other,
  });
  // The input still names the terrace, but a route for reports keeps no station.
  expect(moved.routes.find((listed) => listed.id === id)).toMatchObject({
    station: null,
    printer_name: 'Pass',
  });
  // The printer that lost the route is queued as well as the one that got it.
  expect(queued()).toBe(2);

  await shop.call('printing.deleteRoute', { id });
  await expect(shop.call('printing.deleteRoute', { id })).rejects.toMatchObject({ code: 'not_found' });
  // Saving under a deleted id must fail and not bring the route back.
  await expect(shop.call('printing.saveRoute', { ...route, id })).rejects.toMatchObject({
    code: 'not_found',
  });
});

it('refuses a route to a missing printer, and one that would print a ticket twice', async () => {
  const route = { job_type: 'kitchen', station: 'Grill', printer_profile_id: printer('Bar') } as const;
  await shop.call('printing.saveRoute', route);
  await expect(shop.call('printing.saveRoute', { ...route, station: 'grill' })).rejects.toThrow(
    'Bar is already listed',
  );
  await expect(shop.call('printing.saveRoute', { ...route, printer_profile_id: 99 })).rejects.toMatchObject({
    code: 'validation',
  });
});

it('reports what keeps a job type of this business from printing', async () => {
  const problems = async () =>
    (await shop.call('printing.routes')).problems.map(({ job_type, code }) => `${job_type} ${code}`);
  printer('USB without a name', 'usb');
  expect(await problems()).toEqual([]);
  await shop.call('printing.saveRoute', { job_type: 'kitchen', printer_profile_id: printer('Bar') });
  shop.db.exec(`UPDATE printer_profiles SET is_active = 0 WHERE kind = 'receipt';
    DELETE FROM print_routes WHERE job_type IN ('report', 'label', 'laundry', 'job_card');`);
  // The order is that of the job types. What labels report is left open here.
  expect((await problems()).filter((problem) => !problem.startsWith('label'))).toEqual([
    'receipt printer_inactive',
    'kitchen no_address',
    'report no_route',
  ]);
});
