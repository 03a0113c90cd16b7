/*
 * Fills a large shop with payroll staff through a mix of service calls and direct SQL, then
 * measures two things: how long a draft takes and how long the longest stall lasts while drafting,
 * posting and punching. The steps share one shop and build on each other: the staff must exist
 * before the draft, and the post takes its id from the list of runs that drafting leaves behind.
 * The shop is closed even when a check fails.
 */
import { strictEqual } from 'node:assert';
import { hashSecret } from '../../main/services/users/secrets.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { today } from '../../main/testing/today.ts';
import { addDays } from '../../shared/days.ts';
import { firstOfMonth, lastOfMonth } from '../../shared/hr/dates.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, timeRead } from './measure.ts';
import { longestStall } from './stalls.ts';

const PEOPLE = 1000;
const PEOPLE_WITH_PIN = 200;

/** Last month's pay for 1,000 people, and a punch by the last of 200 with a PIN. */
export async function benchPayroll(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['hr_payroll'] });
  try {
    // Steps back one day from the first of this month to land in last month, whatever its length:
    // 15 March gives 1 March, then the last of February, then 1 February.
    const from = firstOfMonth(addDays(firstOfMonth(today()), -1));
    const period = { from, to: lastOfMonth(from) };
    await addStaff(shop, period.to);

    const drafting = await timeRead(shop, {
      name: 'payroll drafted for 1,000 people',
      limit: 500,
      read: () => shop.call('payroll.create', period),
      check({ lines }) {
        // The allowances are the two inserted components of 4,000,000 each, and the name prefix
        // keeps out staff the shop already had.
        const paid = lines.filter(
          (line) => line.full_name.startsWith('Paid ') && line.allowances === 8_000_000,
        );
        strictEqual(
          paid.filter((line) => line.overtime > 0 && line.tax > 0 && line.advances === 100_000).length,
          PEOPLE,
        );
      },
    });
    const draftStall = await longestStall(() => shop.call('payroll.create', period));
    const { id } = (await shop.call('payroll.runs'))[0]!;
    const postStall = await longestStall(() => shop.call('payroll.post', { id }));
    // The PIN alone has to identify the person, so the check on the name proves that the search
    // got past the other 199 hashes to the right one.
    const punchStall = await longestStall(async () => {
      strictEqual(
        (await shop.call('staff.punch', { pin: '7777' }, { as: null })).user,
        `Paid ${PEOPLE_WITH_PIN - 1}`,
      );
    });
    return [
      ...drafting,
      { name: 'payroll drafted for 1,000 people, longest stall', value: draftStall, unit: 'ms' },
      { name: 'payroll paid to 1,000 people, longest stall', value: postStall, unit: 'ms' },
      { name: 'punch among 200 people, longest stall', value: punchStall, unit: 'ms', limit: LONGEST_STALL },
    ];
  } finally {
    shop.close();
  }
}

/** Everybody has two allowances, a loan, and a year of nine-hour weekdays on the clock. */
async function addStaff(shop: Shop, lastDay: string): Promise<void> {
  await shop.call('hr.saveSettings', { country: 'NG' });
  const rows = Array.from({ length: PEOPLE }, (_, i) => [`Paid ${i}`, String(200_000 + i), '2020-01-06']);
  await shop.call('hr.import', { headers: ['full_name', 'monthly_salary', 'start_date'], rows });
  // The temporary view belongs to this connection and is used again by the clock and PIN
  // statements below.
  shop.db.exec(`
    CREATE TEMP VIEW staff AS SELECT id FROM users WHERE full_name LIKE 'Paid %';
    INSERT INTO employee_components (user_id, component_id, value, uuid, created_at, updated_at)
    SELECT s.id, c.id, 4000000, 'bench-' || s.id || c.code, '', '' FROM staff s, pay_components c WHERE c.code IN ('housing', 'meal');
    INSERT INTO payroll_adjustments (user_id, kind, amount, installment, entry_date, uuid, created_at, updated_at)
    SELECT id, 'loan', 1200000, 100000, '2020-01-06', 'bench-' || id, '', '' FROM staff`);
  // Counting n from 0 to 364 gives 365 days ending on the last day of the pay period. In '%u'
  // Monday is 1 and Sunday 7, so weekends drop out.
  shop.db
    .prepare(
      `WITH RECURSIVE days(day, n) AS (SELECT ?, 0 UNION ALL SELECT date(day, '-1 day'), n + 1 FROM days WHERE n < 364)
       INSERT INTO time_clock (user_id, clock_in, clock_out, uuid, created_at, updated_at)
       SELECT id, day || 'T09:00:00.000Z', day || 'T18:00:00.000Z', 'bench-' || day || id, '', ''
       FROM days, staff WHERE strftime('%u', day) <= '5' ORDER BY day`,
    )
    .run(lastDay);
  const setPins = shop.db.prepare(
    'UPDATE users SET pin_hash = ? WHERE id IN (SELECT id FROM staff ORDER BY id LIMIT ?)',
  );
  // Order matters: 200 people get the first PIN, then the first 199 of them are overwritten, which
  // leaves it with the 200th alone.
  setPins.run(hashSecret('7777'), PEOPLE_WITH_PIN);
  setPins.run(hashSecret('8888'), PEOPLE_WITH_PIN - 1);
}
