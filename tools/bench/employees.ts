/*
 * Imports 1,000 employees, gives each a history, and times the staff and leave screens over it.
 * The import must come first, because the clock and leave rows are attached to people by their
 * imported name. The import and the carry-over change data, so each is timed once by hand, while
 * the reads go through `timeRead`.
 */
import { strictEqual } from 'node:assert';

import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, timeRead } from './measure.ts';

const PEOPLE = 1000;

/** A staff list is imported, and then listed with a year on the time clock and three years of leave behind everybody. */
export async function benchEmployees(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['hr_payroll'] });
  try {
    const headers = ['full_name', 'department', 'monthly_salary', 'start_date', 'date_of_birth'];
    // Twenty departments of 50 people each.
    const rows = Array.from({ length: PEOPLE }, (_, i) => [
      `Imported ${i}`,
      `Team ${i % 20}`,
      '1500',
      '2020-01-06',
      '1990-05-17',
    ]);
    const began = performance.now();
    const { applied, added } = await shop.call('hr.import', { headers, rows });
    const importTime = performance.now() - began;
    // `applied && added` is false when the import was not applied, so one comparison covers both
    // answers.
    strictEqual(applied && added, PEOPLE);

    // Writes 250 shifts a person, with n from 0 to 249. The last has no clock-out, so everybody
    // counts as clocked in, which the staff list is checked for below.
    shop.db.exec(`
      WITH RECURSIVE days(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM days WHERE n < 249)
      INSERT INTO time_clock (user_id, clock_in, clock_out, uuid, created_at, updated_at)
      SELECT u.id, date('2020-01-06', n || ' days') || 'T08:00:00.000Z',
        iif(n < 249, date('2020-01-06', n || ' days') || 'T16:00:00.000Z', NULL), 'bench-' || u.id || '-' || n, '', ''
      FROM users u, days WHERE u.full_name LIKE 'Imported %'`);
    // n runs 0, 2, up to 34, which makes 18 requests a person and 18,000 in all. Odd user ids are
    // moved one month on, so each month holds the requests of only half the people.
    shop.db.exec(`
      WITH RECURSIVE months(n) AS (SELECT 0 UNION ALL SELECT n + 2 FROM months WHERE n < 34)
      INSERT INTO leave_requests (user_id, leave_type_id, start_date, end_date, days, status, uuid, created_at, updated_at)
      SELECT u.id, 1, date('2023-01-10', (n + u.id % 2) || ' months'), date('2023-01-11', (n + u.id % 2) || ' months'),
        2, 'approved', 'bench-' || u.id || '-' || n, '', ''
      FROM users u, months WHERE u.full_name LIKE 'Imported %'`);
    const beganCarrying = performance.now();
    // Everybody must have leave to carry, so a partial run cannot pass as a fast one.
    strictEqual((await shop.call('leave.carryOver', { from_year: 2024 })).carried, PEOPLE);
    const carryTime = performance.now() - beganCarrying;
    return [
      { name: 'import of 1,000 employees', value: importTime, unit: 'ms' },
      ...(await timeRead(shop, {
        name: 'list of 1,000 employees',
        limit: LONGEST_STALL,
        read: () => shop.call('hr.employees', { q: 'Imported' }),
        check: (people) => strictEqual(people.filter((person) => person.clocked_in).length, PEOPLE),
      })),
      { name: 'leave carried over for 1,000 employees', value: carryTime, unit: 'ms' },
      ...(await timeRead(shop, {
        name: 'latest 1,000 of 18,000 leave requests',
        limit: LONGEST_STALL,
        read: () => shop.call('leave.requests'),
        check: (requests) => strictEqual(requests.length, 1000),
      })),
      ...(await timeRead(shop, {
        name: 'leave calendar of a month with 500 requests and 1,000 birthdays',
        limit: LONGEST_STALL,
        read: () => shop.call('leave.calendar', { from: '2025-05-01', to: '2025-05-31' }),
        // May 2025 is 28 months after January 2023, so the 500 even ids have leave in it. With the
        // 1,000 birthdays on 17 May that makes 1,500 entries.
        check: (entries) => strictEqual(entries.length, PEOPLE * 1.5),
      })),
    ];
  } finally {
    shop.close();
  }
}
