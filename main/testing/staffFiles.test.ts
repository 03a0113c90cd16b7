/*
 * Runs the staff lists from one seed and expects no problem, and more than five people with a
 * recorded pay, so that a run in which hardly anything happened can't pass.
 */
import { beforeEach, expect, test } from 'vitest';
import { repeatable } from './repeatable.ts';
import { StaffFiles } from './staffFiles.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test('everybody is employed once, at their own pay, however the lists of the staff are written', async () => {
  const staff = new StaffFiles(seed);
  try {
    expect(await staff.trade({ from: '2026-01-29', days: 4, steps: 10 })).toEqual([]);
    expect(staff.pay.size).toBeGreaterThan(5);
  } finally {
    staff.shop.close();
  }
});
