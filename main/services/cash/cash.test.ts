/*
 * Runs the shifts of a till through the same channels the app calls, from the opening float to the
 * count, and checks the journal lines that result. Each test gets a shop of its own in which the
 * cashier has a shift open with 5000, that is $50.00. Calls without `as` are made by another user,
 * who has no shift until the test opens one. After each test the whole database is checked for
 * consistency.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import type { SqlRow } from '../../db/driver.ts';
import { addRow } from '../../testing/addRow.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { updateSettings } from '../settings/settings.ts';
import { addCashMovement, carryOverOpenShifts, currentShift } from './drawer.ts';

const cashier = { as: 'cashier' } as const;

let shop: Shop;
let shiftId: number;
beforeEach(async () => {
  shop = openShop();
  // The calls below find this shift by the cashier who opened it. The id is kept for the tests
  // that have to name it.
  shiftId = (await shop.call('cash.openShift', { opening_float: 5000, note: 'Morning' }, cashier)).id;
});
// The check reads the database, so it must come before the shop is closed.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const idOf = (person: 'manager' | 'cashier') => shop.ctx(person).user!.id;
/**
 * Names no shift, so it closes the one the cashier has open on this computer.
 */
const close = (actual_cash: number, authorized_by?: number) =>
  shop.call('cash.closeShift', { actual_cash, authorized_by }, cashier);
/**
 * Gives each journal line as its account and debit less credit, in the order of posting:
 * '1000:-700' is a credit of 700 to account 1000.
 */
const posted = () =>
  shop.db
    .prepare<{ line: string }>(
      `SELECT a.code || ':' || (debit - credit) AS line FROM journal_lines l JOIN accounts a ON a.id = account_id ORDER BY l.id`,
    )
    .all()
    .map(({ line }) => line);

describe('opening', () => {
  test('the float counts once, and a person has one open shift', async () => {
    const { report } = await shop.call('cash.currentShift', undefined, cashier);
    expect(report).toMatchObject({ expectedCash: 5000, movements: [{ kind: 'float', amount: 5000 }] });
    // The cashier's shift from the setup is still open, so even an empty drawer can't be opened
    // beside it.
    await expect(shop.call('cash.openShift', { opening_float: 0 }, cashier)).rejects.toMatchObject({
      code: 'shift_open',
    });
    await expect(shop.call('cash.openShift', { opening_float: -1 })).rejects.toThrow('cannot be negative');
    await shop.call('cash.openShift', { opening_float: 0 });
    // A float of 0 leaves no movement, where the 5000 above left one.
    expect((await shop.call('cash.currentShift')).report).toMatchObject({ expectedCash: 0, movements: [] });
  });

  test('a shift that synced from another computer takes no cash here, and its cashier closes it only by naming it', async () => {
    // No linked till has this id, which sets the case apart from the tills further down.
    shop.db.exec(`UPDATE cash_shifts SET device_id = 'elsewhere'`);
    expect(currentShift(shop.ctx('cashier'))).toBeNull();
    await expect(close(5000)).rejects.toMatchObject({ code: 'not_found' });
    const count = { shift_id: shiftId, actual_cash: 4900 };
    const { shift } = await shop.call('cash.closeShift', count, cashier);
    expect(shift).toMatchObject({ status: 'closed', difference: -100 });
    // The count is 100 short and the shift says so, yet this computer's journal gets no lines for
    // a drawer that isn't its own.
    expect(posted()).toEqual([]);
  });

  test('an open shift goes on when the computer gets another id', () => {
    // The shifts move to the new id first, and the computer takes it on afterwards. The context is
    // given the new id by hand for the lookup.
    carryOverOpenShifts(shop.db, 'renamed');
    shop.db.exec(`UPDATE sync_state SET value = 'renamed' WHERE key = 'device.self'`);
    expect(currentShift({ ...shop.ctx('cashier'), deviceId: 'renamed' })?.id).toBe(shiftId);
  });

  test('the main till and the tills linked to it share their shifts', () => {
    addRow(shop.db, 'lan_devices', { device_id: 'linked' });
    // Tried both ways: opened on the main till and looked up from the linked one, then the
    // reverse.
    for (const [openedOn, deviceId] of [
      [shop.ctx().deviceId, 'linked'],
      ['linked', shop.ctx().deviceId],
    ] as const) {
      shop.db.prepare('UPDATE cash_shifts SET device_id = ?').run(openedOn);
      expect(currentShift({ ...shop.ctx('cashier'), deviceId })?.id).toBe(shiftId);
    }
  });

  test('a till that was unlinked leaves its open shift to the main till', () => {
    // The row of the till stays, with the time it was revoked. That is how its shift is told from
    // one of an unknown computer, which is not found.
    addRow(shop.db, 'lan_devices', { device_id: 'unlinked', revoked_at: '2026-03-10T12:00:00.000Z' });
    shop.db.exec(`UPDATE cash_shifts SET device_id = 'unlinked'`);
    expect(currentShift(shop.ctx('cashier'))?.id).toBe(shiftId);
  });
});

describe('cash in and out', () => {
  test('a movement sent twice is recorded once', async () => {
    // Both calls carry the same `request_key`, so the drawer goes from 5000 to 4300 and not to
    // 3600. The reason is stored without the spaces around it.
    const movement = {
      kind: 'cash_out',
      amount: 700,
      reason: ' Bank run ',
      request_key: 'one-press',
    } as const;
    await shop.call('cash.movement', movement, cashier);
    await shop.call('cash.movement', movement, cashier);
    expect(await shop.call('cash.shiftReport', { id: shiftId })).toMatchObject({
      expectedCash: 4300,
      movements: [{ kind: 'float' }, { reason: 'Bank run' }],
    });
  });

  test('what the owner takes or brings leaves or enters the business, and money for the safe stays in it', async () => {
    const move = (kind: 'cash_in' | 'cash_out', amount: number, is_owners: boolean) =>
      shop.call('cash.movement', { kind, amount, reason: 'By hand', is_owners }, cashier);
    // Only the two movements marked as the owner's reach the journal, against account 3000. The
    // drawer counts all three: 5000 - 900 - 700 + 200 = 3600.
    await move('cash_out', 900, false);
    await move('cash_out', 700, true);
    const { expectedCash } = await move('cash_in', 200, true);
    expect(expectedCash).toBe(3600);
    expect(posted()).toEqual(['1000:-700', '3000:700', '1000:200', '3000:-200']);
    // The owner takes some out of the cashier's drawer.
    const taken = { kind: 'cash_out', amount: 600, reason: 'Float', drawer: shiftId } as const;
    // Names the drawer, since the user who calls has none of their own: 3600 - 600 = 3000.
    expect((await shop.call('cash.movement', taken)).expectedCash).toBe(3000);
    // The journal can't take back what the drawer still counts with.
    const entries = shop.db.prepare('SELECT DISTINCT reference_type FROM journal_entries').all();
    expect(entries).toEqual([{ reference_type: 'cash_shift' }]);
  });

  test.each([
    [{ amount: 0, reason: 'Change' }, 'errors.cash.amount_must_greater_than_zero'],
    [{ amount: 5, reason: '  ' }, 'errors.cash.reason_required'],
    [{ amount: 5, reason: 'Change' }, 'errors.cash.open_shift_before_recording_cash'],
  ])('%o by somebody without a shift is refused', async (movement, key) => {
    // None of the three callers has a shift, yet the first two hear about the amount and the
    // reason. Those checks must therefore come before the search for a shift.
    await expect(shop.call('cash.movement', { kind: 'cash_in', ...movement })).rejects.toMatchObject({ key });
  });
});

describe('closing', () => {
  // A count of 4000 is short by exactly the limit of 1000 and still closes without approval. A
  // balanced drawer posts nothing.
  test.each([
    [5000, [], 'closed and the drawer balanced', 'Difference: $0.00'],
    [4000, ['6100:1000', '1000:-1000'], 'closed short', 'Difference: −$10.00'],
    [5250, ['1000:250', '6100:-250'], 'closed over', 'Difference: $2.50'],
  ])('a count of %d posts %j', async (counted, lines, title, lastLine) => {
    const { shift } = await close(counted);
    // The shift was opened with the note 'Morning', but a close that brings no note leaves it
    // null.
    expect(shift).toMatchObject({
      status: 'closed',
      expected_cash: 5000,
      difference: counted - 5000,
      note: null,
    });
    expect(posted()).toEqual(lines);
    const [notice] = (await shop.call('notifications.list')).rows;
    expect(notice?.title).toBe(`Shift #${shiftId} ${title}`);
    expect(notice?.body?.split('\n').at(-1)).toBe(lastLine);
  });

  test('the notice counts in the decimals of the currency, and a limit of 0 never asks', async () => {
    // The drawer is counted as empty and so 5000 short, which the usual limit of 1000 would stop.
    // Without decimals the same 5000 reads as $5,000 instead of $50.00.
    updateSettings(shop.ctx(), { decimal_places: 0, shifts: { require_authorization_above_difference: 0 } });
    await close(0);
    expect((await shop.call('notifications.list')).rows[0]?.body).toContain('Expected: $5,000\n');
  });

  test('a close sent twice posts once', async () => {
    await close(4900);
    // Without an id there is no open shift left to find, while a named shift is found and refused
    // as closed. The two lines are the one entry for the first count, 100 short.
    await expect(close(4900)).rejects.toMatchObject({ key: 'errors.missing.open_shift' });
    await expect(shop.call('cash.closeShift', { shift_id: shiftId, actual_cash: 1 })).rejects.toThrow(
      'already closed',
    );
    expect(posted()).toHaveLength(2);
  });

  // One more than the limit: 3999 - 5000 = -1001.
  test('a difference above the limit needs a supervisor who really approved it', async () => {
    const permission = 'cash.override_difference';
    const needed = {
      code: 'authorization_required',
      details: { difference: -1001, threshold: 1000, permission },
    };
    await expect(close(3999)).rejects.toMatchObject(needed);
    // The manager's id alone is not enough, as the manager has approved nothing yet.
    await expect(close(3999, idOf('manager'))).rejects.toMatchObject(needed);
    // Somebody without the permission can't be named as approver, even where the drawer balances
    // and no approval is needed.
    await expect(close(5000, idOf('cashier'))).rejects.toMatchObject({ code: 'forbidden' });
    expect(posted()).toEqual([]);

    // The manager's PIN is entered in the cashier's session and for this very permission. Only
    // then does the same close go through.
    await shop.call('auth.authorize', { permission, pin: '2222' }, cashier);
    expect((await close(3999, idOf('manager'))).shift.authorized_by).toBe(idOf('manager'));
  });

  test('a wrong count is put right by somebody who may approve differences, on the day of that count', async () => {
    await close(4500);
    // Moves the count to another day, so that the entry date below can only come from the shift
    // and not from the clock.
    shop.db.exec(`UPDATE cash_shifts SET closed_at = '2026-12-31T12:00:00.000Z'`);
    const correct = (as: 'cashier' | 'manager') =>
      shop.call('cash.closeShift', { shift_id: shiftId, actual_cash: 5000, corrects_count: true }, { as });
    await expect(correct('cashier')).rejects.toMatchObject({
      code: 'authorization_required',
      key: 'errors.cash.correction_needs_approval',
    });
    // The second round finds the count right already and posts nothing, so there are four lines
    // and not six: 500 short, and the same taken back.
    for (const _ of [1, 2])
      expect((await correct('manager')).shift).toMatchObject({ actual_cash: 5000, difference: 0 });
    expect(posted()).toEqual(['6100:500', '1000:-500', '1000:500', '6100:-500']);
    expect(
      shop.db.prepare('SELECT entry_date FROM journal_entries ORDER BY id DESC LIMIT 1').get(),
    ).toMatchObject({ entry_date: '2026-12-31' });
  });

  test.each(['with the count', 'after it'])(
    'a wrong opening float is put right %s, by somebody who may approve differences',
    async (when) => {
      // The drawer really began with 14000 but was opened as 5000. Counted against that float it
      // would be 9000 over.
      const counted = { shift_id: shiftId, actual_cash: 14_000 };
      const right = { ...counted, opening_float: 14_000, corrects_count: when === 'after it' };
      // Refused as a whole: the shift is still open afterwards, and the manager can close it
      // below.
      await expect(shop.call('cash.closeShift', right, cashier)).rejects.toMatchObject({
        code: 'authorization_required',
      });
      const manager = { as: 'manager' } as const;
      if (when === 'after it') await shop.call('cash.closeShift', counted, manager);
      const { shift, movements } = await shop.call('cash.closeShift', right, manager);
      expect(shift).toMatchObject({ expected_cash: 14_000, difference: 0, opening_float: 14_000 });
      expect(movements).toMatchObject([{ kind: 'float', amount: 14_000 }]);
      const over = shop.db.prepare(
        `SELECT TOTAL(debit - credit) AS sum FROM journal_lines WHERE posted_as = '6100'`,
      );
      // Corrected later, the 9000 over is posted and taken back. Corrected with the count, nothing
      // is posted, and TOTAL gives 0 for no rows where SUM would give null.
      expect(over.get()).toEqual({ sum: 0 });
    },
  );

  test('a cashier neither sees nor closes the shifts of others, and a manager does', async () => {
    const { id } = await shop.call('cash.openShift', { opening_float: 0 });
    const forbidden = { code: 'forbidden' };
    await expect(shop.call('cash.shiftReport', { id }, cashier)).rejects.toMatchObject(forbidden);
    await expect(
      shop.call('cash.closeShift', { shift_id: id, actual_cash: 0 }, cashier),
    ).rejects.toMatchObject(forbidden);
    // The list leaves out the other shift without an error, unlike the two calls that name it.
    expect((await shop.call('cash.shifts', {}, cashier)).rows.map((row) => row.id)).toEqual([shiftId]);

    const closed = await shop.call(
      'cash.closeShift',
      { shift_id: shiftId, actual_cash: 0 },
      { as: 'manager' },
    );
    // Being 5000 short is far above the limit, but a manager who closes the shift in person needs
    // no second approver.
    expect(closed.shift).toMatchObject({
      closed_by: idOf('manager'),
      authorized_by: null,
      difference: -5000,
    });
  });
});

test('the report adds up a day of sales, voids, discounts, deposits and drawer movements', async () => {
  const { db } = shop;
  const method = (code: string) =>
    db.prepare<{ id: number }>('SELECT id FROM payment_methods WHERE code = ?').get(code)!.id;
  // What a sale brings along overrides the defaults, which is how one becomes voided or belongs to
  // no shift.
  const sell = (sale: SqlRow, lines: SqlRow[], tenders: Record<string, number>) => {
    const sale_id = addRow(db, 'sales', {
      shift_id: shiftId,
      user_id: idOf('cashier'),
      status: 'completed',
      paid_total: sale.total!,
      ...sale,
    });
    for (const line of lines) addRow(db, 'sale_items', { sale_id, name: 'Tea', quantity: 1, ...line });
    for (const [code, amount] of Object.entries(tenders)) {
      addRow(db, 'sale_payments', { sale_id, payment_method_id: method(code), amount });
    }
  };
  const partlyReturned = { total: 1000, status: 'partially_refunded' };
  sell(partlyReturned, [{ quantity: 2, line_total: 1000, returned_quantity: 1 }], { cash: 600, card: 400 });
  const paidBack = { refund_total: 500, payout: 500, refund_method_id: method('card') };
  // Relies on the first sale and its line having id 1 in a fresh database, so that sale has to
  // stay first. The money goes back to the card and leaves the drawer alone.
  const return_id = addRow(db, 'sale_returns', { sale_id: 1, shift_id: shiftId, ...paidBack });
  addRow(db, 'sale_return_items', { return_id, sale_item_id: 1, quantity: 1, amount: 500 });
  sell(
    { total: 700, discount_total: 100, points_discount: 30 },
    [
      { line_total: 700, discount_amount: 100, points_discount: 30 },
      { name: 'Bun', line_total: 0, is_comp: 1, discount_reason: 'Stale', approved_by: idOf('manager') },
    ],
    { cash: 700 },
  );
  sell({ total: 300, status: 'voided' }, [{ line_total: 300 }], { cash: 300 });
  // Belongs to no shift, so its 9999 must not show up anywhere in the report.
  sell({ total: 9999, shift_id: null }, [{ line_total: 9999 }], { cash: 9999 });
  // Of the three receipts only the plain one counts: the deposits come to 2000, without the legacy
  // and the voided one.
  for (const receipt of [{}, { legacy: 1 }, { status: 'voided' }] as SqlRow[]) {
    const receipt_id = addRow(db, 'deposit_receipts', { shift_id: shiftId, total: 2000, ...receipt });
    addRow(db, 'deposit_receipt_lines', { receipt_id, amount: 2000 });
    addRow(db, 'deposit_receipt_payments', { receipt_id, payment_method_id: method('cash'), amount: 2000 });
  }
  for (const [kind, amount] of [
    ['refund', 300],
    ['cash_in', 2000],
    ['expense', 50],
    ['petty_cash', 5],
  ] as const) {
    addCashMovement(shop.ctx('cashier'), { shift_id: shiftId, kind, amount, reason: kind });
  }

  // The drawer holds 5000 + 1600 + 2000 - 55 - 300 = 8245. The 1600 includes the 300 of the voided
  // sale, which leave again as the refund. Tea's unit price is the one before discounts and
  // points: (1700 + 100 + 30) / 3 = 610.
  expect(await shop.call('cash.shiftReport', { id: shiftId }, cashier)).toMatchObject({
    sales: { count: 2, total: 1700, discounts: 100 },
    voided: { count: 1, total: 300 },
    voidList: [{ amount: 300, name: 'Chi Cashier' }],
    refundList: [{ amount: 500, method: 'Card', payout: 500 }],
    byMethod: [
      { kind: 'cash', amount: 1300, count: 2 },
      { kind: 'card', amount: 400, count: 1 },
    ],
    cashSales: 1600,
    cashIn: 2000,
    cashOut: 55,
    refunds: 300,
    expectedCash: 8245,
    givenAway: [
      { name: 'Chi Cashier', lines: 1, amount: 100, comps: 0, unexplained: 1 },
      { name: 'Musa Manager', lines: 1, amount: 0, comps: 1, unexplained: 0 },
    ],
    productsSold: [{ name: 'Tea', quantity: 3, returned: 1, total: 1700, unit_price: 610 }, { name: 'Bun' }],
    categoriesSold: [{ name: '', quantity: 4, total: 1700 }],
    deposits: { count: 1, total: 2000, byMethod: [{ kind: 'cash', amount: 2000, count: 1 }] },
  });
});
