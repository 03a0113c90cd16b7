/*
 * Checks that the SQL fragments for local days and hours agree with the business's clock around
 * changes of the clocks and in a zone with an odd offset, and that a time zone is filled in only
 * where none is set.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openShop, type Shop } from '../../testing/shop.ts';
import { allDays, clockDays, computerZone, localDay, localHour, momentAt, nameTimeZone } from './clock.ts';
import { getSettings, updateSettings } from './settings.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

it.each([
  // The clocks go forward on 8 March and back on 1 November.
  ['America/New_York', '2026-03-08T04:59:59.999Z', '2026-03-07', '23'],
  ['America/New_York', '2026-03-08T07:00:00.000Z', '2026-03-08', '03'],
  ['America/New_York', '2026-03-09T04:00:00.000Z', '2026-03-09', '00'],
  ['America/New_York', '2026-11-02T04:30:00.000Z', '2026-11-01', '23'],
  ['Asia/Kathmandu', '2026-03-08T18:15:00.000Z', '2026-03-09', '00'],
])('SQL reads the clock of %s at %s', (timezone, moment, day, hour) => {
  updateSettings(shop.ctx(), { timezone });
  // The short period may hold a single offset, while the long one builds a CASE over many changes.
  // Both must read the same moment alike.
  for (const days of [clockDays(shop, { from: day, to: day }), allDays(shop)]) {
    expect(
      shop.db
        .prepare(
          `SELECT ${localDay('at', days)} AS day, ${localHour('at', days)} AS hour FROM (SELECT ? AS at)`,
        )
        .get(moment),
    ).toEqual({ day, hour });
  }
  // Both are UTC texts of one format, so comparing them as text compares the times: the full hour
  // can't lie after the moment.
  expect(momentAt(shop, day, `${hour}:00`) <= moment).toBe(true);
});

it('names the computer’s zone only for a business that has none', () => {
  nameTimeZone(shop.ctx(null));
  expect(getSettings(shop.db).timezone).toBe(computerZone());
  updateSettings(shop.ctx(), { timezone: 'Africa/Lagos' });
  nameTimeZone(shop.ctx(null));
  expect(getSettings(shop.db).timezone).toBe('Africa/Lagos');
});
