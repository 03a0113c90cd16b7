/*
 * Checks commissions, shift checklists and the list of approvals that wait, through `shop.call` as
 * the app would use them. A new shop is opened before each test and closed after it, so no rows
 * pass from one to the next. Where a case needs a date or a status of its own, the rows go
 * straight into the tables with `addRow`, and the call under test then reads them back.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { SqlRow } from '../../db/driver.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Line, tillOf } from '../../testing/till.ts';
import { momentOf, today } from '../../testing/today.ts';
import { approvalsWaiting } from './approvalsWaiting.ts';

let shop: Shop;
let cashier: number;
let manager: number;

beforeEach(() => {
  shop = openShop({ modules: ['appointments'] });
  cashier = shop.ctx('cashier').user!.id;
  manager = shop.ctx('manager').user!.id;
});
afterEach(() => shop.close());

/**
 * Gives what was audited under an action, oldest first. An empty list therefore means that nothing
 * was written for it, which the refusals below rely on.
 */
const audited = (action: string) =>
  shop.db
    .prepare<{ after_json: string }>('SELECT after_json FROM audit_logs WHERE action = ? ORDER BY id')
    .all(action)
    .map(({ after_json }) => JSON.parse(after_json));

describe('commissions', () => {
  const setRate = (user_id: number, rate: number) => shop.call('staff.setCommission', { user_id, rate });
  const march = () => shop.call('staff.commission', { from: '2026-03-01', to: '2026-03-31' });
  // Writes a sale of one line past the till, so that it can have any date and status. `more` is
  // spread last and replaces the defaults, such as the cashier as seller. `line_total` includes
  // `tax_amount`: 1100 with 100 of tax counts as 1000 sold.
  const sell = (sale_date: string, line_total: number, { tax_amount = 0, ...more }: SqlRow = {}) => {
    const sale_id = addRow(shop.db, 'sales', { user_id: cashier, sale_date, total: line_total, ...more });
    return { sale_id, sale_item_id: addRow(shop.db, 'sale_items', { sale_id, line_total, tax_amount }) };
  };
  // The manager gives the refunds, while the sales they belong to are the cashier's. An amount
  // that lands on the cashier shows that the seller bears it.
  const refund = ({ sale_id, sale_item_id }: ReturnType<typeof sell>, created_at: string, amount: number) => {
    const return_id = addRow(shop.db, 'sale_returns', { sale_id, created_at, user_id: manager });
    addRow(shop.db, 'sale_return_items', { return_id, sale_item_id, amount });
  };

  // Sold is 1100 - 100 for 1 March and 310 for 31 March, together 1310. The sale of 31 March
  // counts although its status is refunded, since its refund falls in April. The two refunds of a
  // February sale, 100 and 200, fall in March and are taken off here. That leaves 1010, and 5
  // percent of it is 50.5, paid as 51. The manager sold something too but has no rate, and so
  // isn't listed.
  it("pays on the period's sales without tax, less the period's refunds, whoever gave these", async () => {
    await setRate(cashier, 5);
    const february = sell('2026-02-28', 9000);
    sell('2026-03-01', 1100, { tax_amount: 100 });
    const returned = sell('2026-03-31', 310, { status: 'refunded' });
    sell('2026-03-15', 7000, { status: 'voided' });
    sell('2026-03-15', 6000, { user_id: manager });
    sell('2026-04-01', 5000);
    refund(february, momentOf('2026-03-01T00:00'), 100);
    refund(february, momentOf('2026-03-31T23:59:59.999'), 200);
    refund(returned, momentOf('2026-04-01T00:00'), 310);
    expect(await march()).toEqual([
      {
        user_id: cashier,
        full_name: 'Chi Cashier',
        commission_rate: 5,
        sold: 1310,
        refunded: 300,
        base: 1010,
        commission: 51,
      },
    ]);
  });

  // The only refund in March is for a February sale, so 0 - 900 would be negative, and the base
  // stops at 0.
  it('never goes below nothing, and lists inactive people but not deleted ones or those at 0', async () => {
    await setRate(cashier, 100);
    await setRate(manager, 2.5);
    refund(sell('2026-02-01', 900), '2026-03-02T10:00:00.000Z', 900);
    shop.db.prepare('UPDATE users SET is_active = 0 WHERE id = ?').run(manager);
    expect(await march()).toMatchObject([
      { user_id: cashier, refunded: 900, base: 0, commission: 0 },
      { user_id: manager, sold: 0, commission: 0 },
    ]);
    // One person leaves the list by the rate of 0 and the other by being deleted, so the same
    // period now gives nobody.
    await setRate(cashier, 0);
    shop.db.prepare(`UPDATE users SET deleted_at = '2026-03-03' WHERE id = ?`).run(manager);
    expect(await march()).toEqual([]);
  });

  it("pays a booking's stylist and not the till, and payroll pays the same", async () => {
    const till = tillOf(shop);
    await shop.call('settings.saveTaxRate', { name: 'Services', rate: 15 });
    const tax_rate_id = till.value('SELECT id FROM tax_rates WHERE rate = 15');
    // The price includes 15 percent tax, so 11,500 is 10,000 without it, and the commission is on
    // the latter.
    const taxed = { tax_rate_id, tax_inclusive: true, selling_price: 11_500 };
    const [massage, oil] = [
      await till.product({ ...taxed, product_type: 'service' }),
      await till.product({ selling_price: 2000 }),
    ];
    const start_date = '2020-01-01';
    for (const user_id of [cashier, manager])
      await shop.call('workforce.saveProfile', {
        user_id,
        pay_model: 'commission',
        commission_rate: 10,
        start_date,
      });
    await till.openShifts(['owner', 'cashier']);
    const cart = async () => {
      const starts_at = `${today()}T00:00:00`;
      const booking = { customer_name: 'Amina', product_id: massage.id, staff_user_id: manager, starts_at };
      const id = await shop.call('appointments.save', booking);
      const { lines } = await shop.call('tradeWork.bill', { kind: 'appointment', id, part: 'charge' });
      return [...(lines as Line[]), till.line(oil)];
    };
    // 11,500 for the massage and 2000 for the oil, which is what one cart costs.
    const pay = [till.pay('cash', 13_500)];
    await till.sell(await cart(), pay, { as: 'cashier' });
    // Takes back the massage and leaves the oil. The cashier keeps 2 x 2000 = 4000 and earns 400.
    // The manager has 2 x 10,000 less 10,000, and earns 1000.
    await till.refund(await till.sell(await cart(), pay, { as: 'cashier' }), [1, 0]);

    const period = { from: today(), to: today() };
    expect(await shop.call('staff.commission', period)).toMatchObject([
      { user_id: cashier, sold: 4000, refunded: 0, commission: 400 },
      { user_id: manager, sold: 20_000, refunded: 10_000, commission: 1000 },
    ]);
    expect(await shop.call('payroll.preview', period)).toMatchObject([
      { user_id: cashier, commission: 400 },
      { user_id: manager, commission: 1000 },
    ]);
  });

  it('audits a new rate and sends it to the other tills', async () => {
    await setRate(cashier, 2.5);
    expect(audited('staff.commission_set')).toEqual([{ rate: 2.5 }]);
    const queued = shop.db.prepare(`SELECT * FROM sync_queue WHERE entity = 'users'`).all();
    // The queued row holds its data as JSON text. Turning the row into JSON again escapes the
    // quotes inside, hence the backslash in what is looked for.
    expect(JSON.stringify(queued)).toContain('commission_rate\\":2.5');
  });

  // `NaN` needs a case of its own, because it is neither below 0 nor above 100 when compared.
  it.each([-1, 100.5, Number.NaN])('refuses the rate %s', async (rate) => {
    await expect(setRate(cashier, rate)).rejects.toMatchObject({
      key: 'errors.staff.commission_percentage_between_0_100',
    });
  });

  it('refuses a rate for nobody, and audits nothing', async () => {
    await expect(setRate(999, 5)).rejects.toMatchObject({ code: 'not_found', key: 'errors.missing.user' });
    expect(audited('staff.commission_set')).toEqual([]);
  });
});

describe('shift checklists', () => {
  const as = { as: 'cashier' } as const;

  it("records what was missed, with the recorder's open shift when there is one", async () => {
    const items = [{ label: 'Float', done: true }, { label: 'Lights', done: false }, { label: 'Door' }];
    const opening = await shop.call('staff.recordChecklist', { kind: 'opening', items }, as);
    const shift = await shop.call('cash.openShift', { opening_float: 0 }, as);
    const closing = await shop.call('staff.recordChecklist', { kind: 'closing', items: [items[0]!] }, as);
    expect([opening.missed, closing.missed]).toEqual([['Lights', 'Door'], []]);
    expect(audited('checklist.opening')).toEqual([{ missed: ['Lights', 'Door'] }]);
    // The newest run comes first. The opening one was recorded before the shift was opened, so its
    // `shift_id` stays null.
    expect(await shop.call('staff.checklists', { from: '2000-01-01', to: '9999-12-31' })).toMatchObject([
      { id: closing.id, kind: 'closing', shift_id: shift.id },
      { id: opening.id, kind: 'opening', shift_id: null, full_name: 'Chi Cashier', items },
    ]);
  });

  it('refuses an empty list', async () => {
    await expect(shop.call('staff.recordChecklist', { kind: 'opening', items: [] })).rejects.toMatchObject({
      key: 'errors.staff.there_nothing_list',
    });
  });

  // The two runs lie a millisecond apart on either side of midnight, and only the earlier is of 1
  // March. The third is of that day as well, but its kind keeps it out.
  it('lists the runs of the days asked for, without quality checks', async () => {
    const run = (created_at: string, more: SqlRow = {}) =>
      addRow(shop.db, 'checklist_runs', { user_id: cashier, items_json: '[]', created_at, ...more });
    const late = run(momentOf('2026-03-01T23:59:59.999'));
    run(momentOf('2026-03-02T00:00'));
    run('2026-03-01T10:00:00.000Z', { kind: 'production_qc', reference_type: 'production_batch' });
    const runs = await shop.call('staff.checklists', { from: '2026-03-01', to: '2026-03-01' });
    expect(runs.map(({ id }) => id)).toEqual([late]);
  });
});

describe('approvals waiting', () => {
  let requisition: number;
  let order: number;

  // One requisition and one order are waiting. The others each differ in one thing that must keep
  // them out: a status, or a date of deletion. The order that waits is given no status, so the
  // table's default has to be one that counts as waiting.
  beforeEach(() => {
    const deleted_at = '2026-01-01T00:00:00.000Z';
    const asked = { requested_by: cashier, title: 'Ink', amount: 700 };
    requisition = addRow(shop.db, 'expense_requisitions', { ...asked, status: 'submitted' });
    addRow(shop.db, 'expense_requisitions', { ...asked, status: 'draft' });
    addRow(shop.db, 'expense_requisitions', { ...asked, status: 'submitted', deleted_at });
    const supplier_id = addRow(shop.db, 'suppliers', { name: 'Tea Traders' });
    order = addRow(shop.db, 'purchase_orders', { supplier_id, total: 900 });
    addRow(shop.db, 'purchase_orders', { supplier_id, status: 'approved' });
    addRow(shop.db, 'purchase_orders', { supplier_id, deleted_at });
  });

  it('lists submitted requisitions and draft purchase orders', async () => {
    expect(await shop.call('staff.approvals')).toMatchObject({
      requisitions: [{ id: requisition, description: 'Ink', amount: 700, raised_by: 'Chi Cashier' }],
      purchaseOrders: [{ id: order, supplier_name: 'Tea Traders', amount: 900, raised_by: null }],
      total: 2,
    });
  });

  it.each([
    [[], 0, 0],
    [['purchase.approve'], 0, 1],
    [['expense.*'], 1, 0],
  ])('shows somebody who holds %j only what they may approve', (permissions, requisitions, orders) => {
    // Calls the function directly with a copy of the cashier's context, so that only the
    // permissions differ between the cases. The total must count what this person may see, not
    // what waits for anybody.
    const ctx = shop.ctx('cashier');
    const waiting = approvalsWaiting({ ...ctx, user: { ...ctx.user!, permissions } });
    expect(waiting.requisitions).toHaveLength(requisitions);
    expect(waiting.purchaseOrders).toHaveLength(orders);
    expect(waiting.total).toBe(requisitions + orders);
  });

  it.each([
    ['requisition', 'requisitions'],
    ['purchase_order', 'purchaseOrders'],
  ] as const)('leaves a %s out while its workflow request is pending', async (area, list) => {
    // The request is added without a status, and the table's default has to count as pending. The
    // other kind stays listed, hence a total of 1, and cancelling the request brings the total
    // back to 2.
    addRow(shop.db, 'approval_requests', { area, entity_id: area === 'requisition' ? requisition : order });
    expect(await shop.call('staff.approvals')).toMatchObject({ [list]: [], total: 1 });
    shop.db.exec(`UPDATE approval_requests SET status = 'cancelled'`);
    expect((await shop.call('staff.approvals')).total).toBe(2);
  });
});
