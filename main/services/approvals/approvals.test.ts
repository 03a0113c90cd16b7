/*
 * Drives approvals from sending to the last word, partly through the shop's channels and partly
 * through `gate`, `startApproval` and `cancelApproval`. For most tests the purchase order area is
 * replaced by handlers that read and change a plain Map, so a document's `state` shows which
 * handler ran. Every test starts with a fresh shop, one draft of 20,000 and the two-level workflow
 * switched on. Two tests open shops that sync, to see what one computer makes of requests and
 * settings from another.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { ApprovalWorkflow } from '../../../shared/settings/approvals.ts';
import { invalid, notFound } from '../../errors.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { stockKeeperOf } from '../../testing/stockKeeper.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type AreaHandlers, areaOf, registerArea } from './areas.ts';
import { cancelApproval, gate, startApproval } from './engine.ts';

/** Documents of the test's own, in place of those of the books. */
type Document = { amount: number; state: string };
let documents: Map<number, Document>;
let shop: Shop;
let ofTheBooks: AreaHandlers;

/**
 * Asks for one role and no permissions, so holding the role, or being a super admin, is what
 * qualifies.
 */
const level = (name: string, role: string, min_amount = 0) => ({
  name,
  role_codes: [role],
  permissions: [],
  min_amount,
});
/**
 * 20,000 reaches Store and Owner, whose minimum is 0, and passes over Board, which starts at
 * 50,000. So draft 1 has two levels out of the three here.
 */
const TWO_LEVELS: ApprovalWorkflow = {
  enabled: true,
  min_amount: 1000,
  distinct_approvers: true,
  levels: [level('Store', 'manager'), level('Board', 'auditor', 50_000), level('Owner', 'super_admin')],
};

beforeEach(async () => {
  shop = openShop();
  documents = new Map([[1, { amount: 20_000, state: 'draft' }]]);
  // The registry is one map for the whole module, not one for each shop, so the real handlers are
  // kept here and put back after the test.
  ofTheBooks = areaOf('purchase_order');
  registerArea('purchase_order', {
    permission: 'purchase.approve',
    describe(ctx, id) {
      const document = documents.get(id);
      if (!document) throw notFound('No such order');
      // The requester is the cashier whoever is signed in, so the cashier can never decide these
      // documents.
      const requester = ctx.db
        .prepare<{ id: number }>(`SELECT id FROM users WHERE username = 'cashier'`)
        .get();
      return { reference: `PO-${id}`, summary: 'Tea', amount: document.amount, requested_by: requester!.id };
    },
    finalize(_, id) {
      const document = documents.get(id)!;
      // Lets a test make the last yes fail, by changing the state while the request waits.
      if (document.state !== 'draft') throw invalid('That order was sent already');
      document.state = 'approved';
    },
    reject(_, id, note) {
      documents.get(id)!.state = `rejected: ${note}`;
    },
  });
  await shop.call('settings.update', { approval_workflows: { purchase_order: TWO_LEVELS } });
});
afterEach(() => {
  registerArea('purchase_order', ofTheBooks);
  shop.close();
});

/**
 * `startApproval` gives null below the minimum; the documents sent here are of 20,000, so the `!`
 * holds.
 */
const send = (id = 1) => startApproval(shop.ctx('cashier'), 'purchase_order', id)!;
const decide = (id: number, as: ShopPerson, approve = true, note?: string) =>
  shop.call('approvals.decide', { id, approve, note }, { as });
/**
 * Ordered by id, so the titles come in the order in which the notices were written.
 */
const told = () =>
  shop.db
    .prepare<{ title: string }>(`SELECT title FROM notifications WHERE kind LIKE 'approval.%' ORDER BY id`)
    .all()
    .map(({ title }) => title);

describe('a document that needs approval', () => {
  it('takes effect once every level that its amount asks for has said yes', async () => {
    const { id, total_levels } = send();
    expect(total_levels).toBe(2);
    // The manager's yes was for level 1 of 2, so the request moves on and the draft stays as it
    // is.
    expect(await decide(id, 'manager')).toMatchObject({
      finalized: false,
      request: { status: 'pending', current_level: 2, can_decide: false },
    });
    expect(documents.get(1)?.state).toBe('draft');
    expect(await decide(id, 'owner')).toMatchObject({ finalized: true, request: { status: 'approved' } });
    expect(documents.get(1)?.state).toBe('approved');
    // `gate` names the person of the last yes, here the owner, not the manager who began.
    expect(gate(shop.ctx('cashier'), 'purchase_order', 1)).toMatchObject({
      state: 'approved',
      approver: shop.ctx('owner').user!.id,
    });
    expect(told()).toEqual([
      'PO-1 is waiting for Store approval',
      'PO-1 is waiting for Owner approval',
      'PO-1 was approved',
    ]);
  });

  it('ends with the first no, which says why, and starts again from the first level', async () => {
    const { id } = send();
    // A note of spaces is trimmed to nothing, and a no without a reason is refused before anything
    // is written, so the request still waits for the next line.
    await expect(decide(id, 'manager', false, '  ')).rejects.toMatchObject({ code: 'validation' });
    await decide(id, 'manager', false, 'Too dear');
    expect(documents.get(1)?.state).toBe('rejected: Too dear');
    // Even the owner is refused, since the request no longer waits.
    await expect(decide(id, 'owner')).rejects.toMatchObject({ code: 'forbidden' });
    // The newest request was turned down, so asking `gate` sends the document again, with no steps
    // carried over.
    expect(gate(shop.ctx('cashier'), 'purchase_order', 1)).toMatchObject({
      state: 'pending',
      request: { current_level: 1, steps: [] },
    });
  });

  it('is withdrawn without a word from anybody when it changes', async () => {
    const { id } = send();
    cancelApproval(shop.ctx('cashier'), 'purchase_order', 1, 'Changed after it was sent for approval');
    await expect(decide(id, 'manager')).rejects.toMatchObject({ code: 'forbidden' });
    expect(await shop.call('approvals.trail', { area: 'purchase_order', entity_id: 1 })).toMatchObject({
      status: 'cancelled',
      steps: [],
    });
  });

  it('is withdrawn when its workflow is switched off, and the document is free', async () => {
    const { id } = send();
    const off = { ...TWO_LEVELS, enabled: false };
    // Saving the settings has to withdraw the request by itself; nothing else happens before the
    // decision is tried.
    await shop.call('settings.update', { approval_workflows: { purchase_order: off } });
    await expect(decide(id, 'manager')).rejects.toMatchObject({ code: 'forbidden' });
    expect(gate(shop.ctx('cashier'), 'purchase_order', 1)).toEqual({ state: 'free' });
  });

  it('is withdrawn too where nobody had heard yet that its workflow was switched off', async () => {
    const business = await openSyncedShops(2, { modules: ['purchasing', 'suppliers'] });
    const [office, store] = business.shops as [Shop, Shop];
    const set = (enabled: boolean) =>
      office.call('settings.update', { approval_workflows: { purchase_order: { ...TWO_LEVELS, enabled } } });
    // Asking has an effect: the first call sends the document for approval at the store.
    const atStore = () => gate(store.ctx('cashier'), 'purchase_order', 1).state;
    await set(true);
    await business.settle();
    expect(atStore()).toBe('pending');
    // There was no settling since the store sent its document, so the office switches off without
    // having heard of that request.
    await set(false);
    await business.settle();
    expect(atStore()).toBe('free');
    await business.close();
  });

  it('counts as sent when it was sent, though another computer heard of it later', async () => {
    const business = await openSyncedShops(2);
    const [first, second] = business.shops as [Shop, Shop];
    const stock = stockKeeperOf(first);
    stock.requireApproval('stock_transfer');
    const items = [{ product_id: stock.addProduct('Tea', 10), quantity: 2 }];
    const to_warehouse_id = stock.addWarehouse('Annex');
    await first.call('inventory.saveTransfer', {
      from_warehouse_id: first.warehouseId,
      to_warehouse_id,
      items,
    });
    await business.settle();
    // Looked up in each shop's own database, as a row's id need not be the same in both.
    const idIn = ({ db }: Shop) => db.prepare<{ id: number }>('SELECT id FROM stock_transfers').get()!.id;
    // The second shop sends and turns down first, then the first shop, with no settling between.
    // Each thus makes a request of its own for the same transfer.
    for (const [shop, note] of [
      [second, 'Too many'],
      [first, 'Not this week'],
    ] as const) {
      const { approval } = await shop.call('inventory.dispatchTransfer', { id: idIn(shop) });
      await shop.call('approvals.decide', { id: approval!.id, approve: false, note }, { as: 'manager' });
      // Keeps the two requests from falling in the same millisecond, which would leave their order
      // open.
      await wait(2);
    }
    await business.settle();
    // The second shop hears of the later request last and the first shop hears of the earlier one
    // last, yet both must call the same one newest.
    for (const shop of [first, second]) {
      const newest = await shop.call('approvals.trail', { area: 'stock_transfer', entity_id: idIn(shop) });
      expect(newest?.steps).toMatchObject([{ note: 'Not this week' }]);
    }
    await business.close();
  });

  it('goes on waiting when taking effect is refused', async () => {
    const { id } = send();
    await decide(id, 'manager');
    // The manager's yes has left only the owner's level, so the next yes runs `finalize`, which
    // refuses anything but a draft.
    documents.get(1)!.state = 'sent';
    await expect(decide(id, 'owner')).rejects.toThrow('That order was sent already');
    const [waiting] = await shop.call('approvals.list');
    // The owner's step was written before `finalize` threw, and went with the transaction. Only
    // the manager's step is left, and level 2 still waits.
    expect(waiting).toMatchObject({ id, status: 'pending', current_level: 2, steps: [{ level_no: 1 }] });
  });

  // The minimum of the workflow is 1000 and itself counts: 999 is below it, 1000 is not.
  it.each([
    [999, 'free'],
    [1000, 'pending'],
  ])('is asked for from the smallest amount on: %i is %s', (amount, state) => {
    documents.set(2, { amount, state: 'draft' });
    expect(gate(shop.ctx('cashier'), 'purchase_order', 2).state).toBe(state);
  });

  it('is decided by the levels of the day it was sent, by nobody who asked for it and, while that is wanted, by nobody twice', async () => {
    const { id } = send();
    // Only Store is left in the settings, while the request that was sent keeps both its levels.
    const fewer = { ...TWO_LEVELS, levels: TWO_LEVELS.levels.slice(0, 1) };
    await shop.call('settings.update', { approval_workflows: { purchase_order: fewer } });
    expect(gate(shop.ctx('cashier'), 'purchase_order', 1).state).toBe('pending');

    await expect(decide(id, 'cashier')).rejects.toMatchObject({
      key: 'errors.approvals.someone_else_must_approve',
    });
    // A super admin qualifies for any level, so the owner can give the Store approval too.
    await decide(id, 'owner');
    // Having approved level 1 is checked before the role, so being super admin doesn't help.
    await expect(decide(id, 'owner')).rejects.toMatchObject({
      key: 'errors.approvals.approved_earlier_level',
    });
    // The manager has approved nothing yet and is refused for the role alone, with a message that
    // names the level.
    await expect(decide(id, 'manager')).rejects.toThrow(
      'Level 2, Owner, is approved by someone with the Super Admin role.',
    );

    // Unlike the levels, this setting is expected to reach a request that already waits: the
    // owner, refused above, may now give the second yes.
    const byOne = { ...TWO_LEVELS, distinct_approvers: false };
    await shop.call('settings.update', { approval_workflows: { purchase_order: byOne } });
    expect(await decide(id, 'owner')).toMatchObject({ finalized: true });
  });
});

it('is open to whoever has the right once the role that had to approve is deleted', async () => {
  await shop.call('roles.save', { name: 'Board', permissions: ['sale.create'] });
  const board = { ...TWO_LEVELS, levels: [level('Board', 'board')] };
  await shop.call('settings.update', { approval_workflows: { purchase_order: board } });
  const { id } = send();
  await expect(decide(id, 'manager')).rejects.toThrow('Board role');
  // The settings stop naming the role, but the waiting request has its own copy of the level that
  // asks for it.
  await shop.call('settings.update', { approval_workflows: { purchase_order: TWO_LEVELS } });
  const role = (await shop.call('roles.list')).find(({ code }) => code === 'board')!;
  await shop.call('roles.delete', { id: role.id });
  // Without the deleted role the level names nobody, so the area's own permission,
  // `purchase.approve`, is enough.
  await decide(id, 'manager');
  expect(documents.get(1)!.state).toBe('approved');
});

it('shows what waits for a person however much waits for others', async () => {
  // Ids 10 to 214 make 205 requests, all sent before the one that the manager must still find.
  for (let id = 10; id < 215; id++) {
    documents.set(id, { amount: 20_000, state: 'draft' });
    send(id);
  }
  const last = send();
  for (const { id } of await shop.call('approvals.list', { scope: 'pending' }, { as: 'owner' })) {
    // The manager's yes moves these to the owner's level, where they no longer wait for the
    // manager.
    if (id !== last.id) await decide(id, 'manager');
  }
  const waiting = await shop.call('approvals.list', {}, { as: 'manager' });
  expect(waiting.map(({ id }) => id)).toContain(last.id);
  // The cashier asked for all of these, so none waits for the cashier.
  expect(await shop.call('approvals.list', {}, { as: 'cashier' })).toEqual([]);
});

it('tells the amount of a pay run only to those who may know it', async () => {
  registerArea('payroll_run', {
    permission: 'payroll.approve',
    // The manager is the requester here, to show that seeing the amount and being allowed to
    // decide are separate things.
    describe: () => ({ reference: 'PAY-1', amount: 90_000, requested_by: shop.ctx('manager').user!.id }),
  });
  await shop.call('settings.update', { approval_workflows: { payroll_run: TWO_LEVELS } });
  startApproval(shop.ctx('manager'), 'payroll_run', 1);
  const seenBy = (as: ShopPerson) =>
    shop.call('approvals.trail', { area: 'payroll_run', entity_id: 1 }, { as });
  // Someone without the right gets null, as if there were no request, and not an error.
  expect(await seenBy('cashier')).toBeNull();
  expect(await seenBy('manager')).toMatchObject({ amount: 90_000, can_decide: false });
  expect(await seenBy('owner')).toMatchObject({ amount: 90_000 });
});
