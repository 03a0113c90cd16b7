/*
 * Tests employee records through the same channels the app calls, against a fresh shop for each
 * test. They cover what a save creates, changes and refuses, who may read or set sensitive
 * details, and how lists and departments treat people who have left. Calls run as the owner unless
 * a test passes another user, such as a clerk with a few chosen rights.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { clerkWith, hire, openHrShop, SMALL_PDF } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

/**
 * Reads as the owner, so sensitive fields come back unmasked.
 */
const read = async (user_id: number) => (await shop.call('hr.employee', { user_id })).employee;
/**
 * Reduces each event to its kind and summary, newest first.
 */
const events = async (user_id: number) =>
  (await shop.call('hr.history', { user_id })).map(({ kind, summary }) => [kind, summary]);

describe('saving', () => {
  it('gives a new person a number, a history and a checklist, but no way to sign in', async () => {
    // The double space and the hyphen each become one dot in the username, which ends in four
    // characters that the test can match only by pattern.
    const user_id = await hire(shop, { full_name: 'Jo  Bell-Ward' });
    expect(await read(user_id)).toMatchObject({
      employee_no: 'EMP0001',
      status: 'onboarding',
      pay_model: 'salary',
    });
    expect((await shop.call('users.list')).find(({ id }) => id === user_id)).toMatchObject({
      username: expect.stringMatching(/^jo\.bell\.ward\.[a-z0-9]{4}$/),
      has_pin: 0,
      has_password: 0,
    });
    expect(await events(user_id)).toEqual([['hired', null]]);
    // Five is the number of onboarding tasks in this shop's settings.
    expect(await shop.call('hr.checklist', { user_id })).toHaveLength(5);
  });

  it('changes only what is sent, clears what is sent empty, and records what changed', async () => {
    const user_id = await hire(shop, {
      phone: '0803',
      bank_name: 'First',
      monthly_salary: 100,
      start_date: '2020-01-01',
    });
    // An empty text clears the phone, and a zero is stored as a salary of 0, not taken as missing.
    await hire(shop, { user_id, job_role: 'Cashier', phone: '', monthly_salary: 0 });
    // Saving the same role again must not add a second role_changed event.
    await hire(shop, { user_id, job_role: 'Cashier' });
    expect(await read(user_id)).toMatchObject({
      full_name: 'Amina Bello',
      phone: null,
      bank_name: 'First',
      monthly_salary: 0,
      start_date: '2020-01-01',
    });
    // The events of one day come back by falling id, so the pay change, recorded last, stands
    // first.
    expect(await events(user_id)).toEqual([
      ['pay_changed', null],
      ['role_changed', '— → Cashier'],
      ['hired', null],
    ]);
  });

  it('numbers on from the highest number, whatever its case or sync suffix', async () => {
    // After the prefix these read as 7, 12 and 5. X99 lacks the prefix and is skipped, so the
    // highest is 12 and the next number is 13.
    for (const employee_no of ['EMP0007', 'emp-12', 'EMP0005-3F9A', 'X99']) await hire(shop, { employee_no });
    expect((await read(await hire(shop))).employee_no).toBe('EMP0013');
  });

  it.each([
    [{ full_name: ' ' }, 'errors.hr.name_the_employee'],
    [{ employee_no: 'EMP0001' }, 'errors.hr.employee_no_taken'],
    [{ pin: '4321' }, 'errors.auth.assign_least_one_role'],
    [{ username: 'owner' }, 'errors.auth.username_already_taken'],
    [{ date_of_birth: '2001-02-29' }, 'errors.hr.date_format'],
    [{ department_id: 99 }, 'errors.missing.department'],
    [{ user_id: 99 }, 'errors.missing.person'],
    [{ user_id: 1, supervisor_id: 1 }, 'errors.workforce.someone_cannot_supervise_themselves'],
  ])('refuses %j and leaves nobody behind', async (fields, key) => {
    // Takes EMP0001, the number that the second case then asks for.
    await hire(shop);
    const before = await shop.call('hr.employees');
    await expect(hire(shop, fields)).rejects.toMatchObject({ key });
    // An unchanged list shows that a refused save left no half-made person and did not alter an
    // existing one.
    expect(await shop.call('hr.employees')).toEqual(before);
  });

  it('gives a sign-in only with the right to manage users', async () => {
    const fields = { full_name: 'Bo', username: 'bo', pin: '4321', role_codes: ['cashier'] };
    // Managing employees is not enough: the username, PIN and role in these fields also need the
    // right to manage users.
    await expect(
      shop.call('hr.saveEmployee', fields, await clerkWith(shop, 'hr.manage')),
    ).rejects.toMatchObject({ code: 'forbidden' });
    const user_id = await hire(shop, fields);
    // Signs in with nobody signed in before, which shows that the PIN was stored and works.
    await expect(shop.call('auth.loginPin', { user_id, pin: '4321' }, { as: null })).resolves.toBeDefined();
  });

  it('says that somebody else has the new PIN, since the time clock takes one for the other', async () => {
    const takenOf = async (full_name: string, pin: string) =>
      (await shop.call('hr.saveEmployee', { full_name, pin, role_codes: ['cashier'] })).pin_taken;
    // The calls run in order: Bo has 4321 first, Cem gets the same PIN and is saved all the same
    // but reported as a clash, and Di's 5678 is free.
    expect([await takenOf('Bo', '4321'), await takenOf('Cem', '4321'), await takenOf('Di', '5678')]).toEqual([
      false,
      true,
      false,
    ]);
  });
});

describe('sensitive details', () => {
  // Values that are easy to recognise, so that one pattern can find them anywhere in an answer.
  const SECRETS = {
    monthly_salary: 7654321,
    bank_account_no: '9988776655',
    tax_id: 'TAX-SECRET',
    date_of_birth: '1971-03-09',
  };

  it('reach nobody without the right: not by a list, the history, the audit log, a search or a report', async () => {
    // Starts on another salary, so that the next save is a change of pay with an old and a new
    // amount to hide.
    const user_id = await hire(shop, { ...SECRETS, monthly_salary: 1234567 });
    await hire(shop, { user_id, ...SECRETS });
    await shop.call('hr.saveOpening', { user_id, tax_year: 2026, gross: 7654321 });
    await shop.call('workforce.saveProfile', { user_id, monthly_salary: 7654321 });
    await shop.call('workforce.addAdjustment', { user_id, kind: 'bonus', amount: 7654321, reason: 'SECRET' });
    await shop.call('hr.addDocument', {
      user_id,
      kind: 'medical',
      title: 'MEDICAL-SECRET',
      data: SMALL_PDF,
      confidential: true,
    });
    // The end date is far ahead, so the person is still employed and stays in the default list
    // that the clerk reads.
    await shop.call('hr.offboard', {
      user_id,
      end_date: '2999-01-01',
      reason: 'other',
      notes: 'NOTE-SECRET',
    });
    // Holds many rights to read, but not hr.sensitive, so whatever is hidden is hidden for want of
    // that one.
    const clerk = await clerkWith(
      shop,
      'hr.view',
      'hr.manage',
      'audit.view',
      'audit.view_all',
      'cash.shift',
      'shift.view_all',
      'reports.view',
    );
    const period = { from: '2000-01-01', to: '2999-12-31' };

    // One of the calls is a save, because its answer also carries the employee and must be masked
    // too.
    const answers = [
      await shop.call('hr.employees', {}, clerk),
      await shop.call('hr.employee', { user_id }, clerk),
      await shop.call('hr.saveEmployee', { user_id, job_role: 'Cook' }, clerk),
      await shop.call('hr.history', { user_id }, clerk),
      await shop.call('hr.documents', {}, clerk),
      await shop.call('hr.me', {}, clerk),
      await shop.call('audit.list', {}, clerk),
      await shop.call('search.global', { q: 'Amina' }, clerk),
      await shop.call('reports.run', { key: 'headcount', params: period }, clerk),
      await shop.call('reports.run', { key: 'attendance_activity', params: period }, clerk),
    ];
    // Searches the whole text of the answers, so a secret is found in whatever field it turns up.
    expect(JSON.stringify(answers)).not.toMatch(/7654321|1234567|9988776655|SECRET|1971-03-09/);
    await expect(shop.call('hr.exportData', { user_id }, clerk)).rejects.toMatchObject({ code: 'forbidden' });
    // The owner does see the amount in the audit log. Without this, the check above would also
    // pass if it had not been logged at all.
    expect(JSON.stringify(await shop.call('audit.list', {}))).toContain('7654321');
    expect(await read(user_id)).toMatchObject({ ...SECRETS, exit_notes: 'NOTE-SECRET' });
  });

  it('are ignored from an editor without the right, except the pay of a new profile', async () => {
    const clerk = await clerkWith(shop, 'hr.manage');
    // The salary sent with a new profile is kept, while the bank account sent with it is dropped.
    const { user_id } = await shop.call('hr.saveEmployee', { full_name: 'Bo', ...SECRETS }, clerk);
    // The profile exists now, so both the salary of 1 and the commission of 50 are ignored.
    await shop.call('hr.saveEmployee', { user_id, monthly_salary: 1, commission_rate: 50 }, clerk);
    expect(await read(user_id)).toMatchObject({
      monthly_salary: 7654321,
      bank_account_no: null,
      commission_rate: 0,
    });
  });

  it('are open to the person themselves, who can read nobody else', async () => {
    const cashier = { as: 'cashier' } as const;
    // Adds a profile to the cashier's existing account instead of hiring somebody new.
    await hire(shop, { user_id: shop.ctx('cashier').user!.id, ...SECRETS });
    expect((await shop.call('hr.me', {}, cashier)).employee).toMatchObject(SECRETS);
    // User 1 is somebody else, and these channels refuse the cashier outright instead of masking
    // the answer.
    for (const channel of [
      'hr.employees',
      'hr.employee',
      'hr.history',
      'hr.checklist',
      'hr.settings',
    ] as const) {
      await expect(shop.call(channel, { user_id: 1 }, cashier)).rejects.toMatchObject({ code: 'forbidden' });
    }
  });
});

it('lists those who left only on request, and removes a department only when nobody works in it', async () => {
  const { id } = await shop.call('hr.saveDepartment', { name: 'Économat' });
  // Differs only in the case of an accented letter, which SQLite's own case folding would not
  // match.
  await expect(shop.call('hr.saveDepartment', { name: 'économat' })).rejects.toMatchObject({
    key: 'errors.hr.department_exists',
  });
  const user_id = await hire(shop, { department_id: id, job_role: '100% cook' });
  const found = async (filter: object) =>
    (await shop.call('hr.employees', filter)).map((person) => person.user_id);
  // The empty name shows that a removal is not held up by the check of the name.
  const remove = () => shop.call('hr.saveDepartment', { id, name: '', remove: true });
  // A percent sign is searched for as itself. Taken as a wildcard it would match the shop's other
  // people too.
  expect(await found({ q: '%' })).toEqual([user_id]);
  await expect(remove()).rejects.toMatchObject({
    key: 'errors.hr.department_has_people',
    params: { count: 1 },
  });

  // The end date is in the past, so the person has left at once and no longer counts as staff of
  // the department.
  await shop.call('hr.offboard', { user_id, end_date: '2020-01-01', reason: 'retired' });
  expect(await found({ department_id: id })).toEqual([]);
  expect(await found({ status: 'left' })).toEqual([user_id]);
  await remove();
  expect(await shop.call('hr.departments')).toEqual([]);
});
