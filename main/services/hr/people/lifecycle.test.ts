/*
 * Follows a person from onboarding through offboarding and rehire to the erasure of personal data,
 * using the channels and then looking at the rows and files left behind. Each test opens its own
 * shop. Dates that decide a status are either far in the past or future or counted from today, so
 * the results do not depend on the day of the run.
 */
import { readdirSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import { addRow } from '../../../testing/addRow.ts';
import { clerkWith, hire, openHrShop, SMALL_PDF } from '../../../testing/hr.ts';
import { recordSavedFiles } from '../../../testing/savedFiles.ts';
import type { Shop } from '../../../testing/shop.ts';
import { today } from '../../../testing/today.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

const statusOf = async (user_id: number) => (await shop.call('hr.employee', { user_id })).employee.status;
/**
 * Reads the table directly, to see columns such as the PIN hash and to find people whom the lists
 * leave out.
 */
const userRow = (id: number) => shop.db.prepare('SELECT * FROM users WHERE id = ?').get(id)!;
/**
 * The end date is long past, so the person has left at once unless a test overrides it.
 */
const leave = (user_id: number) => ({ user_id, end_date: '2020-01-31', reason: 'resigned' }) as const;

// The middle case is the boundary: a probation that ends today is already over and gives active.
it.each([
  [addDays(today(), 2), 'probation'],
  [today(), 'active'],
  [null, 'active'],
])('ends onboarding with its last task: probation until %s gives %s', async (probation_end, status) => {
  const user_id = await hire(shop, { probation_end });
  await shop.call('hr.addChecklistItem', { user_id, phase: 'onboarding', task: 'Uniform' });
  const items = await shop.call('hr.checklist', { user_id });
  // Items added by hand sort after those from the settings, so the last tick falls on this one.
  expect(items.at(-1)?.task).toBe('Uniform');
  for (const { id } of items) {
    // Checked before each tick, so the status must hold until the very last item is done.
    expect(await statusOf(user_id)).toBe('onboarding');
    await shop.call('hr.tickChecklist', { id, done: true });
  }
  // Reopening an item afterwards must not bring the onboarding status back.
  await shop.call('hr.tickChecklist', { id: items[0]!.id, done: false });
  expect(await statusOf(user_id)).toBe(status);
});

describe('offboarding', () => {
  // The last column is is_active. Leaving today closes the account unless disable_access is false,
  // and an end 30 days ahead leaves it open until then.
  it.each([
    [{ end_date: today() }, 'left', 0],
    [{ end_date: today(), disable_access: false }, 'left', 1],
    [{ end_date: addDays(today(), 30) }, 'leaving', 1],
  ])('with %j makes the person %s', async (fields, status, is_active) => {
    const user_id = await hire(shop);
    expect(await shop.call('hr.offboard', { ...leave(user_id), ...fields })).toMatchObject({ status });
    expect(userRow(user_id)).toMatchObject({ is_active });
  });

  // Going back to active or probation cancels the exit and clears its date and reason. Being on
  // leave or suspended can happen during a notice period, so the exit stands.
  it.each([
    ['active', null],
    ['probation', null],
    ['on_leave', '2090-01-15'],
    ['suspended', '2090-01-15'],
  ] as const)('is taken back by the status, but not by %s', async (status, end_date) => {
    const user_id = await hire(shop);
    await shop.call('hr.offboard', { ...leave(user_id), end_date: '2090-01-15' });
    // Gives null where the end date is null and "resigned" where it is kept.
    const exit_reason = end_date && 'resigned';
    expect(await shop.call('hr.saveEmployee', { user_id, status })).toMatchObject({
      status,
      end_date,
      exit_reason,
    });
  });

  it('starts its checklist once, and a rehire starts onboarding afresh', async () => {
    const user_id = await hire(shop);
    // Ticks one onboarding item, so that the end of the test can show that the rehire did not keep
    // it.
    await shop.call('hr.tickChecklist', {
      id: (await shop.call('hr.checklist', { user_id }))[0]!.id,
      done: true,
    });
    await shop.call('hr.offboard', leave(user_id));
    // The second offboarding must not add the offboarding tasks again.
    await shop.call('hr.offboard', leave(user_id));
    const rehired = await shop.call('hr.rehire', { user_id, start_date: '2021-01-01' });
    expect(rehired).toMatchObject({
      status: 'onboarding',
      start_date: '2021-01-01',
      end_date: null,
      exit_reason: null,
    });
    expect(userRow(user_id)).toMatchObject({ is_active: 1 });
    // Ten open items are five for offboarding, added once, and five new ones for onboarding. The
    // old onboarding items, the ticked one included, are gone from the list.
    expect((await shop.call('hr.checklist', { user_id })).map((item) => item.done_at)).toEqual(
      Array(10).fill(null),
    );
  });

  it('cannot lock the owner out, nor oneself', async () => {
    // Has both HR rights, so the refusals below come from the owner's role and not from a missing
    // HR right.
    const clerk = await clerkWith(shop, 'hr.manage', 'hr.sensitive');
    const user_id = shop.ctx().user!.id;
    const beyond = { code: 'forbidden', key: 'errors.auth.role_beyond_your_own' };
    await expect(shop.call('hr.forget', { user_id, reason: 'Asked' }, clerk)).rejects.toMatchObject(beyond);
    // Gives the owner a profile, as the offboarding and rehire below act on one.
    await hire(shop, { user_id, status: 'active' });
    await expect(shop.call('hr.offboard', leave(user_id), clerk)).rejects.toMatchObject(beyond);
    await expect(shop.call('hr.rehire', { user_id, start_date: today() }, clerk)).rejects.toMatchObject(
      beyond,
    );
    // The owner outranks nobody here but is still refused, because the exit would disable the
    // account in use.
    await expect(shop.call('hr.offboard', leave(user_id))).rejects.toMatchObject({
      key: 'errors.auth.you_cannot_disable_your_own_account',
    });
    // The refused calls must have left the status, the account and the name as they were.
    expect(await statusOf(user_id)).toBe('active');
    expect(userRow(user_id)).toMatchObject({ is_active: 1, full_name: 'Ada Owner' });
  });
});

describe('personal data', () => {
  const files = () => readdirSync(shop.platform.paths.uploads);
  let user_id: number;

  // Runs after the outer beforeEach, which has already opened the shop, and turns its cashier into
  // an employee with personal data.
  beforeEach(async () => {
    user_id = await hire(shop, {
      user_id: shop.ctx('cashier').user!.id,
      monthly_salary: 5000,
      bank_account_no: '0123',
      phone: '0803',
    });
    await shop.call('hr.addDocument', { user_id, kind: 'id', title: 'Passport', data: SMALL_PDF });
    // Belongs to no person, so it must survive when the cashier is forgotten.
    await shop.call('hr.addDocument', { kind: 'policy', title: 'Handbook', data: SMALL_PDF });
    for (const [body, shared] of [
      ['Well done', 1],
      ['Watch the till', 0],
    ] as const) {
      addRow(shop.db, 'feedback_notes', { user_id, body, shared });
    }
  });

  it('is exported for the person, without unshared notes or unposted pay', async () => {
    // One posted and one draft payslip with different amounts, so the export shows which of them
    // it took.
    for (const [status, net] of [
      ['posted', 100],
      ['draft', 200],
    ] as const) {
      addRow(shop.db, 'payroll_lines', { user_id, net, run_id: addRow(shop.db, 'payroll_runs', { status }) });
    }
    const saved = recordSavedFiles(shop);
    // The cashier exports their own data, without any HR right, and so gets the bank account
    // unmasked.
    await shop.call('hr.exportData', { user_id }, { as: 'cashier' });
    expect(saved[0]!.name).toBe(`employee-${user_id}-data.json`);
    expect(JSON.parse(saved[0]!.text)).toMatchObject({
      employee: { bank_account_no: '0123' },
      feedback: [{ body: 'Well done' }],
      documents: [{ title: 'Passport' }],
      payslips: [{ net: 100 }],
    });
  });

  it('is erased only after leaving, with every secret and file, while pay stays', async () => {
    const forget = () => shop.call('hr.forget', { user_id, reason: 'Asked' });
    // Refused while the person is still employed; the same call goes through after the
    // offboarding.
    await expect(forget()).rejects.toMatchObject({ code: 'still_employed' });
    await shop.call('hr.offboard', { ...leave(user_id), notes: 'Moved away' });
    // Adds a second sign-in factor, which the erasure must delete along with the PIN and password.
    addRow(shop.db, 'user_totp', { user_id });
    await forget();

    expect(userRow(user_id)).toMatchObject({
      full_name: `Former employee #${user_id}`,
      phone: null,
      pin_hash: null,
      password_hash: null,
      is_active: 0,
    });
    // The salary stays with the pay records, while the bank account and the exit notes are wiped.
    expect((await shop.call('hr.employee', { user_id })).employee).toMatchObject({
      monthly_salary: 5000,
      bank_account_no: null,
      exit_notes: null,
    });
    // The person did leave, but forgotten people are kept out of every list, also when that status
    // is asked for.
    expect(await shop.call('hr.employees', { status: 'left' })).toEqual([]);
    expect(shop.db.prepare('SELECT * FROM user_totp').all()).toEqual([]);
    // Both notes, shared or not, keep their row but lose their text. DISTINCT folds them into one.
    expect(shop.db.prepare('SELECT DISTINCT body FROM feedback_notes').all()).toEqual([{ body: '—' }]);
    // The folder must match the documents still on record, with no file left over and none
    // missing. The one that remains is the handbook.
    expect(files()).toEqual((await shop.call('hr.documents')).map((document) => document.file_path));
    expect(files()).toHaveLength(1);
  });

  it('keeps its files when the erasure fails halfway', async () => {
    await shop.call('hr.offboard', leave(user_id));
    // Makes the database refuse the change to the notes, so the erasure fails partway through.
    shop.db.exec(
      `CREATE TRIGGER broken BEFORE UPDATE ON feedback_notes BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
    );
    await expect(shop.call('hr.forget', { user_id, reason: 'Asked' })).rejects.toBeDefined();
    // Passport and handbook are both still there. A deleted file could not be rolled back like the
    // rows, so files may go only once the database work has succeeded.
    expect(files()).toHaveLength(2);
    expect(userRow(user_id)).toMatchObject({ full_name: 'Chi Cashier' });
  });
});
