/*
 * Pins down how clock entries become working days, lateness, worked minutes and overtime, and who
 * may see the result. Each test gets a newly opened shop on Lagos time, writes rows straight into
 * its tables and then asks the function or a channel about March 2026. The table of cases asks
 * both, so that the summary and the attendance report cannot drift apart. The last test does the
 * same for productivity, which draws on tasks, rework and the material of cut batches.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import type { SqlRow } from '../../../db/driver.ts';
import { addRow } from '../../../testing/addRow.ts';
import { clerkWith } from '../../../testing/hr.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { addRole } from '../../../testing/staff.ts';
import { updateSettings } from '../../settings/settings.ts';
import { attendance } from './attendance.ts';

/**
 * Both ends are whole local days: 23:30 UTC on 28 February is already 00:30 on 1 March and counts,
 * while 23:30 UTC on 31 March is April and does not.
 */
const MARCH = { from: '2026-03-01', to: '2026-03-31' };

let shop: Shop;
beforeEach(() => {
  shop = openShop();
  updateSettings(shop.ctx(), { timezone: 'Africa/Lagos' });
});
afterEach(() => {
  shop.close();
});

// The times are UTC, an hour behind the computer's clock; the working day is 09:00 to 17:00 with 10 minutes' grace.
it.each<[string, [string, string | null][], object]>([
  ['within the grace', [['03-02T08:10:59', '03-02T16:10:59']], { late_days: 0, overtime_minutes: 0 }],
  [
    'late from the opening time',
    [['03-02T08:11:00', null]],
    { days: 1, late_minutes: 11, worked_minutes: 0 },
  ],
  [
    'a break',
    [
      ['03-02T13:00:00', '03-02T18:00:00'],
      ['03-02T08:00:00.000Z', '03-02T12:00:00.000Z'],
    ],
    { days: 1, late_days: 0, worked_minutes: 540, overtime_minutes: 60 },
  ],
  [
    'once what two computers noted',
    [
      ['03-02T08:00:00', '03-02T16:00:00'],
      ['03-02T08:05:00', '03-02T16:01:00'],
      ['03-02T09:00:00', '03-02T10:00:00'],
    ],
    { days: 1, worked_minutes: 481, overtime_minutes: 1 },
  ],
  [
    'a short day beside a long one',
    [
      ['03-02T08:00:00', '03-02T17:00:00'],
      ['03-03T08:00:00', '03-03T15:00:00'],
    ],
    { days: 2, overtime_minutes: 60 },
  ],
  [
    'a night with a break after midnight as one day',
    [
      ['03-02T19:00:00', '03-03T00:00:00'],
      ['03-03T00:30:00', '03-03T05:00:00'],
      ['03-03T19:00:00', '03-04T03:00:00'],
    ],
    { days: 2, worked_minutes: 1050, overtime_minutes: 90 },
  ],
  [
    'a night with an entry too many, which a correction has put within the others',
    [
      ['03-02T19:00:00', '03-03T00:00:00'],
      ['03-02T20:00:00', '03-02T20:01:00'],
      ['03-03T00:30:00', '03-03T05:00:00'],
    ],
    { days: 1, worked_minutes: 570, overtime_minutes: 90 },
  ],
  [
    'a day after a night as a day of its own',
    [
      ['03-02T19:00:00', '03-03T06:00:00'],
      ['03-03T08:00:00', '03-03T16:00:00'],
    ],
    { days: 2, late_days: 0, worked_minutes: 1140, overtime_minutes: 180 },
  ],
  [
    'a night and the morning shift after it as one long day',
    [
      ['03-02T21:00:00', '03-03T05:00:00'],
      ['03-03T05:30:00', '03-03T13:30:00'],
    ],
    { days: 1, worked_minutes: 960, overtime_minutes: 480 },
  ],
  [
    'what is left of a night that began before',
    [
      ['02-28T19:00:00', '03-01T00:00:00'],
      ['03-01T00:30:00', '03-01T05:00:00'],
    ],
    { days: 0, late_days: 0, worked_minutes: 270, overtime_minutes: 90 },
  ],
  [
    'the rest of an ordinary night after another one',
    [
      ['02-27T19:00:00', '02-28T00:00:00'],
      ['02-28T00:30:00', '02-28T03:30:00'],
      ['02-28T19:00:00', '03-01T00:00:00'],
      ['03-01T00:30:00', '03-01T03:30:00'],
    ],
    { worked_minutes: 180, overtime_minutes: 0 },
  ],
  [
    'two nights apart, of which one began after midnight and the next one before',
    [
      ['03-01T23:05:00', '03-02T07:05:00'],
      ['03-02T22:55:00', '03-03T06:55:00'],
    ],
    { days: 1, late_days: 0, worked_minutes: 960, overtime_minutes: 0 },
  ],
  [
    'the local days at both ends',
    [
      ['02-28T23:30:00', '03-01T01:30:00'],
      ['03-31T23:30:00', '04-01T07:00:00'],
    ],
    { days: 1, worked_minutes: 120 },
  ],
])('counts %s, in the report too', async (_, entries, summary) => {
  for (const [start, end] of entries) {
    // The rows go in as listed: the case with a break puts its afternoon first and relies on the
    // query's sorting. A null end stays null and leaves the entry open, which makes a day without
    // minutes.
    addRow(shop.db, 'time_clock', { user_id: 1, clock_in: `2026-${start}`, clock_out: end && `2026-${end}` });
  }
  // For a night begun on 28 February, the 300 minutes before the period leave 180 of the day's
  // 480, so 90 of the 270 clocked in March are overtime. The day itself belongs to February.
  const counted = attendance(shop.ctx(), MARCH);
  expect(counted).toMatchObject([summary]);
  const { rows } = await shop.call('reports.run', { key: 'attendance', params: MARCH });
  const hours = rows.reduce((sum, row) => sum + Number(row.hours), 0);
  // A difference below 0.05 hours, or 3 minutes, passes, which leaves room for rounding in the
  // report's rows.
  expect(hours).toBeCloseTo(counted[0]!.worked_minutes / 60, 1);
});

it('takes whoever has half a day off for late only after the middle of the day', () => {
  const leave = { user_id: 1, leave_type_id: 1, half_day: 1, days: 0.5, status: 'approved' };
  const arrivals = [
    ['2026-03-02', '12:05:00'],
    ['2026-03-03', '12:20:00'],
  ] as const;
  // Half of the 480 minutes moves the expected arrival from 09:00 to 13:00. Local 13:05 is within
  // the 10 minutes' grace, and 13:20 is late by 20.
  for (const [day, time] of arrivals) {
    addRow(shop.db, 'leave_requests', { ...leave, start_date: day, end_date: day });
    addRow(shop.db, 'time_clock', { user_id: 1, clock_in: `${day}T${time}` });
  }
  expect(attendance(shop.ctx(), MARCH)).toMatchObject([{ days: 2, late_days: 1, late_minutes: 20 }]);
});

it('shows attendance only to those who may see it', async () => {
  // Nobody has clocked in, so an empty list means that access was given.
  expect(await shop.call('workforce.attendance', MARCH, await clerkWith(shop, 'attendance.view'))).toEqual(
    [],
  );
  await expect(shop.call('workforce.attendance', MARCH, { as: 'cashier' })).rejects.toMatchObject({
    code: 'forbidden',
  });
});

it('sums up each worker’s finished tasks, rework and material', async () => {
  const finished_at = '2026-03-31T12:00:00.000Z';
  const task = (fields: SqlRow) =>
    addRow(shop.db, 'worker_tasks', {
      user_id: 1,
      status: 'done',
      stage: 'sewing',
      finished_at,
      earnings: 100,
      ...fields,
    });
  // Finishing at the very moment due is still on time, so one of the two tasks with a due date
  // makes 50 percent. The sewing minutes average (45 + 0) / 2, rounded up to 23.
  task({ minutes: 45, due_at: finished_at });
  task({ minutes: 0, due_at: '2026-03-30T00:00:00.000Z' });
  task({ minutes: 10, stage: 'cutting' });
  // This is midnight in Lagos and so already April: three pieces remain, not four.
  task({ finished_at: '2026-03-31T23:00:00.000Z' });
  // The second row is someone else's, so worker 1 has one rework on three pieces, 33.3 percent.
  for (const responsible_user_id of [1, 2])
    addRow(shop.db, 'rework_log', { responsible_user_id, quantity: 1, created_at: finished_at });
  const batch_id = addRow(shop.db, 'production_batches', { cut_at: finished_at });
  // Used are 22 - 1.1 = 20.9 against 20 planned, which is 4.5 percent over. The waste is reported
  // beside that, not added to it.
  addRow(shop.db, 'batch_materials', {
    batch_id,
    worker_id: 1,
    planned_qty: 20,
    issued_qty: 22,
    returned_qty: 1.1,
    wasted_qty: 0.5,
  });
  expect(await shop.call('workforce.productivity', MARCH)).toMatchObject([
    {
      pieces: 3,
      earnings: 300,
      on_time_percent: 50,
      minutes_per_stage: { sewing: 23, cutting: 10 },
      rework_percent: 33.3,
      material_variance_percent: 4.5,
      wasted: 0.5,
    },
  ]);

  await addRole(shop, 'machinist', ['workforce.view']);
  // The cast only satisfies the type; the call still goes out under the new role.
  const colleague = { as: 'machinist' as 'cashier' };
  expect(await shop.call('workforce.productivity', MARCH, colleague)).toMatchObject([
    { pieces: 3, earnings: null },
  ]);
});
