/*
 * Drives openings, applicants and hiring through the shop's channel calls, with a fresh shop for
 * each test. The setup saves a department and an opening with two positions and leaves their ids
 * in module variables. The helpers read those variables only when they are called, so they work
 * inside a test but not while the tests are being declared. The test with two computers opens
 * synced shops of its own and closes them itself.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { clerkWith, openHrShop } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';

const START = { start_date: '2026-02-02' };

let shop: Shop;
let opening_id: number;
let department_id: number;
beforeEach(async () => {
  shop = openHrShop();
  department_id = (await shop.call('hr.saveDepartment', { name: 'Shop floor' })).id;
  const job = { title: 'Cashier', positions: 2, employment_type: 'part_time', department_id } as const;
  opening_id = (await shop.call('recruitment.saveOpening', job)).id;
});
afterEach(() => shop.close());

/**
 * The record that comes back is spread into the hire call, which is how the applicant's id gets
 * there. The offer of 80,000 becomes the monthly salary unless the hire sends another.
 */
const apply = (full_name = 'Ngozi Eze') =>
  shop.call('recruitment.saveApplicant', { opening_id, full_name, stage: 'offer', offer_amount: 80_000 });
const opening = async () => (await shop.call('recruitment.openings'))[0];

it('hires applicants on the job’s terms, once each, until the job is filled', async () => {
  // The array awaits its items in order, so Ngozi is saved before Sani.
  const [first, second] = [await apply(), await apply('Sani Musa')];
  expect(await shop.call('recruitment.hire', { ...first, ...START })).toMatchObject({
    ...START,
    full_name: 'Ngozi Eze',
    job_role: 'Cashier',
    employment_type: 'part_time',
    department_id,
    status: 'onboarding',
    monthly_salary: 80_000,
  });
  // One of two positions is taken, so the opening stays open. The second hire makes it two of two,
  // and only then does it read as filled.
  expect(await opening()).toMatchObject({ status: 'open', applicants: 2, hired: 1 });
  await expect(shop.call('recruitment.hire', { ...first, ...START })).rejects.toMatchObject({
    key: 'errors.recruitment.already_hired',
  });
  // Zero is a salary that somebody chose. It has to win over the offer of 80,000 and not pass for
  // a missing value.
  const unpaid = { monthly_salary: 0 };
  expect(await shop.call('recruitment.hire', { ...second, ...START, ...unpaid })).toMatchObject(unpaid);
  expect(await opening()).toMatchObject({ status: 'filled', hired: 2 });
});

it('makes one employee of an applicant whom two computers hired, and pays them once', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first] = business.shops as [Shop, Shop];
    const job = await first.call('recruitment.saveOpening', { title: 'Porter', positions: 2 });
    await first.call('recruitment.saveApplicant', {
      opening_id: job.id,
      full_name: 'Ngozi Eze',
      offer_amount: 80_000,
    });
    // Both computers need the applicant before they can hire. Nothing is settled inside the loop
    // below, so the second computer hires without having heard of the first hire.
    await business.settle();
    for (const computer of business.shops) {
      const [applicant] = await computer.call('recruitment.applicants');
      await computer.call('recruitment.hire', { id: applicant!.id, ...START });
    }
    await business.settle();
    for (const computer of business.shops) {
      // The match also compares the length of the list, so a second employee for the same
      // applicant would show up here as an extra line.
      const lines = await computer.call('payroll.preview', { from: '2026-03-01', to: '2026-03-31' });
      expect(lines).toMatchObject([{ full_name: 'Ngozi Eze', net: 80_000 }]);
      expect(await computer.call('recruitment.openings')).toMatchObject([{ hired: 1 }]);
    }
  } finally {
    await business.close();
  }
});

it('needs the right to add employees, and the right to manage users for a sign-in', async () => {
  const hiring = { ...(await apply()), ...START };
  const recruiter = await clerkWith(shop, 'recruitment.manage');
  const hr = await clerkWith(shop, 'recruitment.manage', 'hr.manage');
  await expect(shop.call('recruitment.hire', hiring, recruiter)).rejects.toMatchObject({ code: 'forbidden' });
  // The same person hires without a PIN at the end of this test, so the PIN alone is what is
  // refused here.
  await expect(shop.call('recruitment.hire', { ...hiring, pin: '4821' }, hr)).rejects.toMatchObject({
    code: 'forbidden',
  });
  // Neither refusal may leave a trace: the applicant is still at the offer stage and linked to no
  // user.
  expect(await shop.call('recruitment.applicants')).toMatchObject([{ stage: 'offer', hired_user_id: null }]);
  expect(await shop.call('recruitment.hire', hiring, hr)).toMatchObject({ sensitive_hidden: true });
});

it('still hires when the job’s department has been removed', async () => {
  // The setup saved the opening with this department. The hire then goes through with no
  // department.
  await shop.call('hr.saveDepartment', { id: department_id, name: 'Shop floor', remove: true });
  expect(await shop.call('recruitment.hire', { ...(await apply()), ...START })).toMatchObject({
    department_id: null,
  });
});

// Each row is spread over a valid job, so one thing at a time is wrong: a title of only a space, a
// salary range from 100,000 down to 90,000, or an id that no opening has.
it.each([
  [{ title: ' ' }, 'errors.recruitment.name_the_job'],
  [{ salary_from: 100_000, salary_to: 90_000 }, 'errors.recruitment.salary_range'],
  [{ id: 99 }, 'errors.missing.job_opening'],
])('refuses the job %j', async (fields, key) => {
  await expect(shop.call('recruitment.saveOpening', { title: 'Porter', ...fields })).rejects.toMatchObject({
    key,
  });
});
