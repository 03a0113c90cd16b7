/*
 * Plays restores through on real database files: a shop makes a backup, goes on working and
 * restores it, and the test compares what came back, what was kept from the present and what the
 * notices tell. The program runs on in one process, so prepareRestart answers the questions,
 * counts the restarts and opens the new database; until its start has run, shop.db is still the
 * old one. setUpFrom is the shorter way for a second or bought computer, without questions or
 * carryOn. Where several computers take part, settle lets them exchange their changes through a
 * test server.
 */
import { copyFileSync, existsSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { mock } from 'node:test';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import { openDatabase } from '../../db/driver.ts';
import { openAppDatabase } from '../../host/openAppDatabase.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import type { ConfirmRequest } from '../../platform/platform.ts';
import { setPlatform } from '../../platform/platform.ts';
import { addRow } from '../../testing/addRow.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openLinkedTill, startMainTill } from '../../testing/linkedTills.ts';
import { mailSetUp } from '../../testing/mailServer.ts';
import { openNewInstallation } from '../../testing/newInstallation.ts';
import { replaceComputer } from '../../testing/replacedComputer.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Line, tillOf } from '../../testing/till.ts';
import { scan } from '../atelier/reminders/scan.ts';
import { createBackup } from '../backups/backups.ts';
import { closeShift } from '../cash/shifts.ts';
import { nextSku } from '../catalogue/codes.ts';
import { CHOICE_OPTION } from '../cloud/cloudServices.ts';
import { notRemindedSinceBackup } from '../customers/changedSinceBackup.ts';
import { runDueSchedules } from '../cycle/schedules/runSchedules.ts';
import { RESET_GROUPS } from '../dataReset/groups.ts';
import { scanDues } from '../gym/dues.ts';
import { claimDue } from '../messages/attempts.ts';
import { queueMessage } from '../messages/outbox.ts';
import { scanReminders } from '../receivables/reminders.ts';
import { tableTokens } from '../restaurant/qr/tokens.ts';
import { today } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import { getSettings } from '../settings/settings.ts';
import { LAST_PULL_AT, writeState } from '../sync/state.ts';
import { prepareBroughtInCopy } from './broughtInCopy.ts';

/** Answers the last question with `answer`, and starts the program again after a restore. */
function prepareRestart(shop: Shop, answer: (question: ConfirmRequest) => boolean | Promise<boolean>) {
  let restarts = 0;
  Object.assign(shop.platform, {
    confirm: async (question: ConfirmRequest) => answer(question),
    restart: () => {
      restarts += 1;
    },
  });
  return {
    get restarts() {
      return restarts;
    },
    async start() {
      setPlatform(shop.platform);
      shop.db = (await openAppDatabase()).db;
      // A real restart begins with a new process. Here the same app object lives on, so the
      // closing that the restore began has to be taken back by hand.
      shop.app.restores.setClosing(false);
    },
  };
}

/** Another computer starts on a copy, in place of the one that made it (`keepUnsent`) or beside it. */
function setUpFrom(path: string, shop: Shop, options: { keepUnsent: boolean }) {
  const { database } = shop.platform.paths;
  // The copy is prepared where it lies, so the file at this path is changed. A test that needs the
  // untouched backup afterwards has to copy it first.
  prepareBroughtInCopy(path, options);
  shop.db.close();
  // A write-ahead log left by the old database belongs to the old file. SQLite could apply it to
  // the copy on opening, so both side files go before the copy takes its place; force lets them be
  // missing.
  for (const end of ['-wal', '-shm']) rmSync(`${database}${end}`, { force: true });
  copyFileSync(path, database);
  // Opened without openAppDatabase, so what a real start does beyond opening has not happened. A
  // test that needs it calls start() of prepareRestart as well.
  shop.db = openDatabase(database);
}

describe('a restore', () => {
  let shop: Shop;
  beforeEach(() => {
    shop = openShop();
  });
  afterEach(() => shop.close());

  // Makes a new product for each sale, so that products() tells which database is in use: one
  // product in the backup, two in what came after it. Amounts are in cents, as 50_000 stands for
  // $500.00.
  async function sellFor(amount: number) {
    const till = tillOf(shop);
    const product = await till.product({ selling_price: amount });
    await till.sell([till.line(product)], [till.pay('cash', amount)]);
  }
  const products = async () => (await shop.call('products.list', {})).total;
  const restoredAt = async () => (await shop.call('app.bootstrap')).restored_at;

  it('says what is lost, leaves a trace of it in the restored data, and can be undone', async () => {
    await tillOf(shop).openShifts(['owner']);
    await sellFor(1000);
    const { path } = await shop.call('backup.create', {});
    // Carrying on and upgrading write to a copy of the backup. An unchanged time shows that the
    // backup itself is still as it was, for another try.
    const changed = statSync(path).mtimeMs;
    await sellFor(50_000);
    expect(await restoredAt()).toBeNull();
    let question: ConfirmRequest | undefined;
    const program = prepareRestart(shop, (asked) => {
      question = asked;
      return true;
    });
    const answer = await shop.call('backup.restore', { path });
    const others = 'Also missing: Product added';
    // One sale of 50_000 was made after the backup, so the question counts 1 and $500.00. The
    // product that was made for that sale is named under the others.
    expect(question?.detail).toMatchObject({
      params: { count: '1', amount: '$500.00', others, shared: 'no' },
    });
    expect([program.restarts, statSync(path).mtimeMs]).toEqual([1, changed]);

    await program.start();
    expect(await products()).toBe(1);
    const first = await restoredAt();
    const { previous } = answer as { previous: string };
    const traces = () =>
      shop.db
        .prepare(`SELECT user_name, after_json FROM audit_logs WHERE action = 'backup.restored' ORDER BY id`)
        .all();
    const trace = (lost: string) => ({ user_name: 'Ada Owner', after_json: expect.stringContaining(lost) });
    const loss = trace('"lost_sales":1,"lost_amount":50000');
    expect(traces()).toEqual([loss]);
    const notices = async () => (await shop.call('notifications.list', {})).rows.map(({ body }) => body);
    // The notice names the way back, the other losses and SALE-000001, the one sale that was made
    // before the backup. By that number the owner sees where entering has to begin.
    const missing = expect.stringContaining(
      `${previous} · ${others} · The last sale in the backup is SALE-000001`,
    );
    expect(await notices()).toEqual([missing]);

    // Once more, to wipe out the traces of the first time.
    await shop.call('backup.restore', { path });
    await program.start();
    // The backup holds neither trace, so the first must have been carried over from the replaced
    // database. The second restore loses no sale, since none was made after the first, hence 0.
    expect(traces()).toEqual([loss, trace('"lost_sales":0')]);
    expect(await notices()).toEqual([expect.anything(), missing]);
    expect((await restoredAt())! > first!).toBe(true);

    const ways = (await shop.call('backup.list')).filter(({ kind }) => kind === 'pre_restore');
    // Two restores have made two such copies. The list has the newest first, so the last of them
    // is the one from before the first restore, which still has both sales.
    expect(ways.at(-1)).toMatchObject({ path: previous, exists: true });
    await shop.call('backup.restore', { path: previous });
    // Seen from the database in use, with one sale, the copy with two lacks nothing, so the
    // question has no loss to tell.
    expect(question?.detail).toMatchObject({ params: { count: '0', others: 'none' } });
    await program.start();
    expect(await products()).toBe(2);
    expect([traces().length, await notices()]).toEqual([3, expect.not.arrayContaining([missing])]);
  });

  // Ann's is cancelled after the backup, Cleo's is begun after it, and Bea's is the same before
  // and after. The notice must name the first two and leave out Bea.
  it('names the lay-bys that have begun or ended since, which no other computer gives back', async () => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const tea = await till.product();
    const layBy = async (name: string) =>
      shop.call('layby.create', {
        lines: [till.line(tea)],
        total: 1000,
        deposit: 300,
        payment_method_id: till.methodId('cash'),
        customer_id: await till.customer({ name }),
      });
    const { id } = await layBy('Ann');
    await layBy('Bea');
    const { path } = await shop.call('backup.create', {});
    await shop.call('layby.cancel', { id, reason: 'Changed her mind' });
    await layBy('Cleo');

    const program = prepareRestart(shop, () => true);
    await shop.call('backup.restore', { path });
    await program.start();
    const { rows } = await shop.call('notifications.list', {});
    expect(rows[0]!.body).toMatch(/ended since: \S+ \(Ann\), \S+ \(Cleo\)\./);
  });

  it('reminds nobody of a debt that they have paid since, until the payment is entered again', async () => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const customer_id = await till.customer({ name: 'Ann', email: 'ann@example.com' });
    const { sale } = await till.sell([till.line(await till.product())], [], { customer_id });
    await shop.call('sales.setDueDate', { id: sale.id, due_date: '2030-03-10' });
    await shop.call('settings.update', { credit: { reminders: { enabled: true } } });
    const { path } = await shop.call('backup.create', {});
    await shop.call('payments.record', { customer_id, amount: 400 });

    const program = prepareRestart(shop, () => true);
    // Also when the same backup is restored once more.
    for (let time = 0; time < 2; time++) {
      // At the second restore the database in use is the restored one, which has no payment
      // either. That Ann has paid is known then only from what the first restore noted, so the
      // note has to survive.
      await shop.call('backup.restore', { path });
      await program.start();
    }
    const { rows } = await shop.call('notifications.list', {});
    expect(rows[0]!.body).toMatch(/paid, renewed, collected or changed something since: Ann\./);
    const remind = (day: string) =>
      scanReminders(shop.ctx(null), { at: new Date(day), channels: { email: true, sms: false } }).sent;
    expect(remind('2030-03-10T12:00Z')).toBe(0);
    // Dated the day before, as somebody does who enters it late. It has to count as entered again
    // by when it is recorded, not by the day it was paid.
    const paid_on = addDays(today(shop.ctx()), -1);
    await shop.call('payments.record', { customer_id, amount: 400, paid_on });
    // 600 of the 1000 are still owed, so with the payment back the reminder goes out.
    expect(remind('2030-03-10T12:00Z')).toBe(1);
  });

  // Taking the older backup first leaves a database without Ann's sale, so the void can't be found
  // by comparing at the second restore; it has to be known from the first. Bea's sale wasn't
  // voided, and Cleo's isn't in either backup, so neither is named.
  it('reminds nobody of a sale that was voided since, until it is voided again', async () => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const sell = async (name: string) => {
      const customer_id = await till.customer({ name, email: `${name}@example.com` });
      const { sale } = await till.sell([till.line(await till.product())], [], { customer_id });
      await shop.call('sales.setDueDate', { id: sale.id, due_date: '2030-03-10' });
      return sale.id;
    };
    const older = await shop.call('backup.create', {});
    const [ann] = [await sell('Ann'), await sell('Bea')];
    const { path } = await shop.call('backup.create', {});
    await till.voidSale(ann);
    // One that the backup lacks altogether.
    await till.voidSale(await sell('Cleo'));

    const program = prepareRestart(shop, () => true);
    // The wrong backup may have been taken first.
    for (const backup of [older.path, path]) {
      await shop.call('backup.restore', { path: backup });
      await program.start();
    }
    expect(notRemindedSinceBackup(shop.db)).toEqual(['Ann']);
    await till.voidSale(ann);
    expect(notRemindedSinceBackup(shop.db)).toEqual([]);
  });

  it('reminds nobody of a sale that was entered again after an older backup, and paid there', async () => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const [tea, customer_id] = [await till.product(), await till.customer({ name: 'Ann' })];
    const sell = () => till.sell([till.line(tea)], [], { customer_id });
    const pay = () => shop.call('payments.record', { customer_id, amount: 1000 });
    const program = prepareRestart(shop, () => true);
    const restore = async ({ path }: { path: string }) => {
      await shop.call('backup.restore', { path });
      await program.start();
    };
    const older = await shop.call('backup.create', {});
    await sell();
    const newer = await shop.call('backup.create', {});
    await restore(older);
    await sell();
    await restore(newer);
    // Going back to the older backup and selling again gives a second record of the same purchase.
    // Restoring the newer one then exchanges one unpaid sale for another, and nobody has paid
    // anything, so nobody is held back.
    expect(notRemindedSinceBackup(shop.db)).toEqual([]);

    await restore(older);
    await sell();
    await pay();
    await restore(newer);
    // This time the second record was paid before the newer backup replaced it. The sale in that
    // backup is unpaid, so Ann is held back until the payment is entered, although it belonged to
    // a sale that the backup doesn't know.
    expect(notRemindedSinceBackup(shop.db)).toEqual(['Ann']);
    await pay();
    expect(notRemindedSinceBackup(shop.db)).toEqual([]);
  });

  describe('in a trade that reminds its customers', () => {
    async function openTrade(type: 'gym' | 'fashion_design') {
      // The outer beforeEach has opened a plain shop already. It is closed here, and the outer
      // afterEach then closes the one that takes its place.
      shop.close();
      shop = openShop({ type, modules: type === 'gym' ? ['gym_pro'] : [] });
      await shop.call('settings.update', { timezone: 'UTC', fashion: { messaging: 'both' } });
      const on = `INSERT OR REPLACE INTO notification_transports (channel, is_enabled, updated_at) VALUES ('sms', 1, '')`;
      shop.db.exec(on);
      const till = tillOf(shop);
      await till.openShifts(['owner']);
      const [ann, bea] = [
        await till.customer({ name: 'Ann', phone: '0801111111' }),
        await till.customer({ name: 'Bea', phone: '0802222222' }),
      ];
      const restore = async (path: string) => {
        const program = prepareRestart(shop, () => true);
        await shop.call('backup.restore', { path });
        await program.start();
      };
      const pay = async (work: ChannelInput<'tradeWork.bill'>) => {
        const { lines, due } = await shop.call('tradeWork.bill', work);
        await till.sell(lines as Line[], [till.pay('cash', due)]);
      };
      return { pay, ann, bea, restore };
    }
    const reminded = (source: string) =>
      shop.db
        .prepare<{ recipient: string }>(
          'SELECT recipient FROM notification_outbox WHERE source = ? ORDER BY id',
        )
        .all(source)
        .map(({ recipient }) => recipient);

    it('asks no member to renew who has done so since, until that is entered again', async () => {
      const { pay, ann, bea, restore } = await openTrade('gym');
      const plan = await shop.call('gym.savePlan', { name: 'Monthly', duration_days: 30, price: 1000 });
      const join = async (customer_id: number, starts_on: string | null) => {
        const { id } = await shop.call('gym.createPending', { customer_id, plan_id: plan.id, starts_on });
        await pay({ kind: 'gym_membership', id, part: 'full' });
      };
      const today = new Date().toISOString().slice(0, 10);
      // 30 days that began 27 days ago have about three left, so both members are near enough to
      // the end to be reminded.
      for (const member of [ann, bea]) await join(member, addDays(today, -27));
      const { path } = await shop.call('backup.create', {});
      await join(ann, null);

      await restore(path);
      scanDues(shop.app, new Date(`${today}T12:00Z`));
      expect(reminded('gym_dues')).toEqual(['0802222222']);
      expect(notRemindedSinceBackup(shop.db)).toEqual(['Ann']);
      await join(ann, null);
      expect(notRemindedSinceBackup(shop.db)).toEqual([]);
    });

    it('asks nobody to pay an order that they have paid since, until that is entered again', async () => {
      const { pay, ann, bea, restore } = await openTrade('fashion_design');
      const order = (customer_id: number) =>
        shop.call('atelier.createOrder', {
          customer_id,
          lines: [
            {
              garment_type: 'Gown',
              unit_price: 5000,
              fabric_source: 'customer',
              customer_fabric_desc: 'Lace',
            },
          ],
        });
      const orders = [(await order(ann)).order, (await order(bea)).order] as const;
      // Both orders are ready in the backup, so the two differ in one point: Ann pays her balance
      // after it.
      for (const { order_no } of orders)
        await shop.call('atelier.scan', { code: order_no, to_stage: 'ready' });
      const { path } = await shop.call('backup.create', {});
      const work = { kind: 'atelier_order', id: orders[0].id } as const;
      await pay({ ...work, part: 'balance' });

      await restore(path);
      const afterDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();
      // Another order says nothing about the one that was paid.
      await order(ann);
      scan(shop.ctx(null), afterDays(3));
      expect(reminded('reminder.balance_due')).toEqual(['0802222222']);
      expect(notRemindedSinceBackup(shop.db)).toEqual(['Ann']);
      // Billing the very order that was paid clears the note, where the new order for Ann above
      // did not.
      await pay({ ...work, part: 'balance' });
      expect(notRemindedSinceBackup(shop.db)).toEqual([]);
    });
  });

  it('gives no number out twice, and sends no message again', async () => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const tea = await till.product();
    const sell = async () => (await till.sell([till.line(tea)], [till.pay('cash', 1000)])).sale;
    const message = {
      channel: 'email',
      recipient: 'amina@example.com',
      body: 'Your dress is ready',
    } as const;
    const queue = (dedupe_key: string) => queueMessage(shop.ctx(), { ...message, dedupe_key });
    queue('waiting');
    queue('still waiting');
    await sell();
    const { path } = await shop.call('backup.create', {});
    const lost = await sell();
    const { sku: label } = await shop.call('products.save', {
      name: 'Vase',
      cost_price: 2000,
      selling_price: 5000,
    });
    queue('since');
    shop.db.exec(`UPDATE notification_outbox SET status = 'sent' WHERE dedupe_key <> 'still waiting'`);

    const program = prepareRestart(shop, () => true);
    await shop.call('backup.restore', { path });
    await program.start();
    // The message was queued and sent after the backup, so the copy gets to know it only from the
    // replaced database. Null means that the key is taken and nothing was queued.
    expect(queue('since')).toBeNull();
    // The one that was sent since is marked as sent in the copy too. The other still has to go
    // out, so carrying over must not silence it.
    expect(claimDue(shop.ctx()).map(({ dedupe_key }) => dedupe_key)).toEqual(['still waiting']);
    const next = await sell();
    // Both the row id and the receipt number pass over what the lost sale had: its number ended in
    // 2, so the next ends in 3. keepCounting raises sqlite_sequence for the one and
    // document_sequences for the other.
    expect([next.id, next.receipt_no]).toEqual([lost.id + 1, lost.receipt_no.replace(/2$/, '3')]);
    const { sku } = await shop.call('products.save', { name: 'Candle', cost_price: 200, selling_price: 500 });
    // The tea has SKU-000001 and the lost vase had SKU-000002. No product row tells of the vase
    // any more, so the next number comes from the highest SKU in the replaced database.
    expect([label, sku]).toEqual(['SKU-000002', 'SKU-000003']);
    assertConsistent(shop.db);
  });

  it('leaves everybody who works there in, with the rights and secrets that they have now', async () => {
    const { personId } = tillOf(shop);
    const { path } = await shop.call('backup.create', {});
    await shop.call('users.setActive', { user_id: personId('cashier'), active: false });
    await shop.call('users.setPin', { user_id: personId('manager'), pin: '7777' });
    const musa = { id: personId('manager'), username: 'musa', full_name: 'Musa' };
    await shop.call('roles.save', { name: 'Helper', permissions: ['sale.create'] });
    await shop.call('users.save', { ...musa, role_codes: ['helper'] });
    // It has opened a branch since, and sent somebody there.
    const north = (await shop.call('branches.save', { code: 'N', name: 'North' })).at(-1)!;
    const efe = { username: 'efe', full_name: 'Efe', pin: '9999', role_codes: ['cashier'] };
    await shop.call('users.save', { ...efe, branch_ids: [north.id] });
    // The business has a new owner, whom the copy doesn't know.
    const bola = { username: 'bola', full_name: 'Bola', pin: '8888', role_codes: ['super_admin'] };
    await shop.call('users.save', bola);
    // This leaves updated_at as it was. keepPeople takes over rows whose time is equal too, so the
    // owner comes out switched off all the same.
    shop.db.prepare('UPDATE users SET is_active = 0 WHERE id = ?').run(personId('owner'));

    const program = prepareRestart(shop, () => true);
    await shop.call('backup.restore', { path });
    await program.start();
    const signIn = (username: string, pin: string) =>
      shop.call('auth.loginPin', { username, pin }, { as: null });
    // The first was switched off by the service and the second directly in the table. The PINs are
    // those of the backup, and the refusal has to come from the switch.
    for (const [username, pin] of [
      ['cashier', '3333'],
      ['owner', '1111'],
    ] as const)
      await expect(signIn(username, pin)).rejects.toThrow('switched off');
    await expect(signIn('musa', '2222')).rejects.toMatchObject({ code: 'invalid_credentials' });
    expect((await signIn('musa', '7777')).session).toMatchObject({ permissions: ['sale.create'] });
    expect((await signIn('bola', '8888')).session).toMatchObject({ is_super_admin: true });
    const { branch_ids } = (await signIn('efe', '9999')).session!;
    const branches = await shop.call('branches.list');
    // Compared by name: the branch is newer than the copy and is given a new id there, so north.id
    // need not be right any more.
    expect(branches.filter(({ id }) => branch_ids.includes(id))).toMatchObject([{ name: 'North' }]);
    // The other computers haven't heard of the new owner yet. The entries that wait in the sync
    // queue have to come along with the people, or they would stay unknown elsewhere.
    const unsent = `SELECT group_concat(payload_json ->> 'username') FROM sync_queue WHERE entity = 'users'`;
    expect(tillOf(shop).value(unsent)).toMatch(/bola/);
  });

  it('leaves the approval of documents to those who have it now, not to a role that was deleted since', async () => {
    const approvedBy = (role: string) => ({
      enabled: true,
      min_amount: 0,
      distinct_approvers: true,
      levels: [{ name: 'Board', role_codes: [role], permissions: [], min_amount: 0 }],
    });
    const setApprover = (role: string) =>
      shop.call('settings.update', { approval_workflows: { requisition: approvedBy(role) } });
    await setApprover('manager');
    const earliest = await shop.call('backup.create', {});
    await shop.call('roles.save', { name: 'Board', permissions: ['sale.create'] });
    const { id } = (await shop.call('roles.list')).find(({ code }) => code === 'board')!;
    await setApprover('board');
    const later = await shop.call('backup.create', {});
    await setApprover('manager');
    await shop.call('roles.delete', { id });

    // One after the other, as somebody does who looks for the right one.
    for (const { path } of [earliest, later]) {
      const program = prepareRestart(shop, () => true);
      await shop.call('backup.restore', { path });
      await program.start();
    }
    // The later backup names the deleted role as approver. Going back to it must not bring that
    // choice back, or requisitions would wait for approvers who no longer exist.
    expect(getSettings(shop.db).approval_workflows).toEqual({ requisition: approvedBy('manager') });
  });

  it('goes on from now also with a copy of the computer that this one replaced, and with one of an older version', async () => {
    const till = tillOf(shop);
    const tea = await till.product();
    await till.openShifts(['owner']);
    // Kept as a statement, since the device id is changed twice: the backup has to look as if the
    // lost computer had made it, and afterwards the database is this computer's again.
    const maker = shop.db.prepare(`UPDATE sync_state SET value = ? WHERE key = 'device.self'`);
    addRow(shop.db, 'printer_profiles', { name: 'Counter', device_id: 'the lost computer' });
    await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
    maker.run('the lost computer');
    const { path } = await shop.call('backup.create', {});
    maker.run(shop.platform.deviceId());
    writeState(shop.db, 'device.replaced', '["the lost computer"]');
    const older = new DatabaseSync(path);
    // With this migration struck from its list, the backup passes for one of an older version and
    // the upgrade runs it again, which gives roles their rights anew.
    older.exec(`DELETE FROM schema_migrations WHERE name = 'role_rights'`);
    older.close();

    const { sale: lost } = await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
    await shop.call('users.setActive', { user_id: till.personId('cashier'), active: false });
    const accountant = async () => (await shop.call('roles.list')).find(({ code }) => code === 'accountant')!;
    const role = await accountant();
    // Takes away what starts with "purchase.", as an owner may have done since. The upgrade of the
    // copy gives such rights again, so it has to run before the present roles are taken over.
    const permissions = role.permissions.filter((code) => !code.startsWith('purchase.'));
    await shop.call('roles.save', { ...role, permissions });

    const program = prepareRestart(shop, () => true);
    await shop.call('backup.restore', { path });
    await program.start();
    expect((await accountant()).permissions).toEqual(permissions);
    const chi = shop.call('auth.loginPin', { username: 'cashier', pin: '3333' }, { as: null });
    await expect(chi).rejects.toThrow('switched off');
    const { sale } = await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
    // The numbers go on after the lost sale here too, which needs the copy to be counted as the
    // same business although another device made it.
    expect([sale.id, sale.receipt_no]).toEqual([lost.id + 1, lost.receipt_no.replace(/2$/, '3')]);
    const { rows } = await shop.call('notifications.list', {});
    expect(rows[0]!.body).toContain('Enter what was sold after it');
    // Otherwise its printer would wait for the lost one.
    const printer = `SELECT device_id FROM printer_profiles WHERE name = 'Counter'`;
    expect(till.value(printer)).toBe(shop.platform.deviceId());
  });

  it('changes nothing for somebody who looks into an old backup and comes back', async () => {
    await shop.call('settings.update', { modules: { ecommerce: true, crm: true } });
    const store = { name: 'Website', store_url: 'https://shop.example.com' };
    const { id } = await shop.call('woo.saveConnection', { ...store, is_active: false });
    const customer_id = await tillOf(shop).customer();
    await shop.call('crm.setConsent', { customer_id, consent: false });
    const { path } = await shop.call('backup.create', {});
    await shop.call('woo.saveConnection', { ...store, id });
    await shop.call('woo.setCredentials', { id, consumer_key: `ck_${'1'.repeat(40)}` });
    await shop.call('crm.setConsent', { customer_id, consent: true });
    const daily = { report_key: 'sales_by_category', frequency: 'daily', time_of_day: '07:00' } as const;
    await shop.call('notifications.saveSchedule', {
      ...daily,
      name: 'Sales',
      email_recipients: ['ada@example.com'],
    });
    const tables = ['woo_connections', 'customers', 'report_schedules', 'roles'];
    const records = () => tables.map((table) => shop.db.prepare(`SELECT * FROM ${table}`).all());
    const before = records();

    const program = prepareRestart(shop, () => true);
    // The way back is the copy that was made of the database as it was before looking. It is newer
    // than the one in use by then, so what carryOn keeps by comparing updated_at has to leave the
    // copy's rows alone.
    const { previous } = (await shop.call('backup.restore', { path })) as { previous: string };
    await program.start();
    await shop.call('backup.restore', { path: previous });
    await program.start();
    expect(records()).toEqual(before);
  });

  it('goes on with a scheduled report that is newer than the backup restored before', async () => {
    const { path: older } = await shop.call('backup.create', {});
    const report = { report_key: 'sales_by_category', frequency: 'daily', time_of_day: '07:00' } as const;
    await shop.call('notifications.saveSchedule', {
      ...report,
      name: 'Sales',
      email_recipients: ['ada@example.com'],
    });
    const { path: newer } = await shop.call('backup.create', {});
    // The computer is new, or its database was damaged.
    setUpFrom(older, shop, { keepUnsent: true });

    const program = prepareRestart(shop, () => true);
    await program.start();
    // The database in use has not given out this schedule's id, so keepReaders takes it for one
    // that is new to this computer. One that was deleted here would have an id up to the count in
    // sqlite_sequence, and be switched off.
    await shop.call('backup.restore', { path: newer });
    await program.start();
    const { schedules } = await shop.call('notifications.schedules');
    expect(schedules).toMatchObject([{ name: 'Sales', is_active: true }]);
  });

  it('keeps the refusals of customers who want no more offers or reminders', async () => {
    const till = tillOf(shop);
    const customer_id = await till.customer({ name: 'Amina' });
    await shop.call('settings.update', { modules: { crm: true } });
    await shop.call('crm.setConsent', { customer_id, consent: true });
    const offer = {
      channel: 'sms',
      recipient: '+234801',
      body: 'Half price',
      source: 'crm_campaign',
    } as const;
    // Queued while the consent was given, so the backup holds both the consent and an offer that
    // waits to go out.
    queueMessage(shop.ctx(), { ...offer, customer_id, dedupe_key: 'crm:1' });
    const { path } = await shop.call('backup.create', {});
    await shop.call('crm.setConsent', { customer_id, consent: false });
    await shop.call('customers.save', { id: customer_id, name: 'Amina', reminders_opt_out: true });
    const answers =
      'SELECT marketing_consent, marketing_consent_at, reminders_opt_out FROM customers WHERE id = ?';
    const refused = shop.db.prepare(answers).get(customer_id);

    const program = prepareRestart(shop, () => true);
    await shop.call('backup.restore', { path });
    await program.start();
    expect(shop.db.prepare(answers).get(customer_id)).toEqual(refused);
    // The offer waits in the copy although she has refused since. Nothing may be handed out for
    // sending.
    expect(claimDue(shop.ctx())).toEqual([]);
  });

  it('tells nobody of the business again who was taken off its reports, notices, webhooks and online stores, nor the assistant', async () => {
    const tell = (...recipients: string[]) =>
      shop.call('settings.update', { notifications: { email: { enabled: true, recipients } } });
    const report = {
      name: 'Sales',
      report_key: 'sales_by_category',
      frequency: 'daily',
      time_of_day: '07:00',
    } as const;
    const send = (name: string, ...email_recipients: string[]) =>
      shop.call('notifications.saveSchedule', { ...report, name, email_recipients });
    const [ada, musa] = ['ada@example.com', 'musa@example.com'];
    await tell(ada, musa);
    const { id } = await send('Sales', ada, musa);
    const deleted = await send('For Musa', musa);
    const hook = await shop.call('webhooks.add', {
      url: 'https://musa.example.com',
      events: ['sale.completed'],
    });
    await shop.call('settings.update', { modules: { ecommerce: true } });
    const store = { name: 'Website', store_url: 'https://shop.example.com' };
    const website = await shop.call('woo.saveConnection', store);
    await shop.call('ai.consent', { agree: true });
    const { path } = await shop.call('backup.create', {});
    await shop.call('ai.consent', { agree: false });
    await tell(ada);
    await shop.call('notifications.saveSchedule', { ...report, id, email_recipients: [ada] });
    await shop.call('notifications.deleteSchedule', { id: deleted.id });
    await shop.call('webhooks.remove', { id: hook.id });
    await shop.call('woo.removeConnection', { id: website.id });

    const program = prepareRestart(shop, () => true);
    await shop.call('backup.restore', { path });
    await program.start();
    const { ai, notifications } = getSettings(shop.db);
    expect([ai.consented_at, notifications.email.recipients]).toEqual([null, [ada]]);
    const { schedules } = await shop.call('notifications.schedules');
    // The deleted schedule is back from the copy but switched off, so it is the active ones that
    // count.
    expect(schedules.filter(({ is_active }) => is_active)).toMatchObject([{ email_recipients: [ada] }]);
    expect((await shop.call('webhooks.list')).hooks).toEqual([]);
    expect((await shop.call('woo.connections')).connections).toEqual([]);
  });

  it('brings back nobody who has asked to be forgotten since', async () => {
    const till = tillOf(shop);
    const people = [await till.customer({ name: 'Amina' }), await till.customer({ name: 'Bola' })] as const;
    // In the backup Bola has a balance of 500, and it is 0 by the time of the forgetting. That
    // gives two kinds of forgotten customers: one who is even in the copy and one who isn't.
    shop.db.prepare('UPDATE customers SET account_balance = 500 WHERE id = ?').run(people[1]);
    const { path } = await shop.call('backup.create', {});
    shop.db.prepare('UPDATE customers SET account_balance = 0 WHERE id = ?').run(people[1]);
    const reason = 'They asked for it';
    for (const id of people) await shop.call('customers.forget', { id, reason });
    const user_id = till.personId('cashier');
    await shop.call('settings.update', { modules: { hr_payroll: true } });
    await shop.call('hr.forget', { user_id, reason });

    const program = prepareRestart(shop, () => true);
    await shop.call('backup.restore', { path });
    await program.start();
    const names =
      'SELECT name, account_balance, deleted_at IS NULL AS open FROM customers WHERE is_walk_in = 0';
    const name = 'Forgotten customer';
    // Both names are gone. The first is closed too, but the second keeps the 500 that the restored
    // books show and stays open, so that the amount can still be settled.
    expect(shop.db.prepare(names).all()).toEqual([
      { name, account_balance: 0, open: 0 },
      { name, account_balance: 500, open: 1 },
    ]);
    expect(till.value('SELECT full_name FROM users WHERE id = ?', user_id)).toBe(
      `Former employee #${user_id}`,
    );
  });

  it('accepts nothing from the confirmation on, and everything again after a failure', async () => {
    const { path } = await shop.call('backup.create', {});
    const save = () => shop.call('categories.save', { name: `Tea ${Math.random()}` });
    const refused: unknown[] = [];
    const { broadcast } = shop.platform;
    Object.assign(shop.platform, {
      // Tries to save at the very moment when the restore announces itself. The catch turns a
      // refusal into its key, whereas a save that got through would leave its answer in the list
      // and fail the comparison.
      broadcast(event: 'event.restoring', payload: { active: boolean }) {
        broadcast(event, payload);
        if (event === 'event.restoring' && payload.active) refused.push(save().catch(({ key }) => key));
      },
    });
    // People go on working while the question stands. Without its copy the restore fails.
    prepareRestart(shop, async () => {
      await save();
      // Takes the prepared copy away, so that the failure comes after the confirmation, when
      // changes are already refused.
      rmSync(`${shop.db.path}.restoring`);
      return true;
    });
    await expect(shop.call('backup.restore', { path })).rejects.toThrow();
    expect(shop.platform.sent.filter(({ channel }) => channel === 'event.restoring')).toMatchObject([
      { payload: { active: true } },
      { payload: { active: false } },
    ]);
    expect(await Promise.all(refused)).toEqual(['errors.backup.restoring']);
    await save();
  });

  it('ends without a word when it is cancelled or refused, and leaves nothing behind', async () => {
    const { path } = await shop.call('backup.create', {});
    // The stop arrives while the question is open, and the question is then answered with yes. The
    // stop has to win.
    const program = prepareRestart(shop, () => shop.call('backup.stopRestore').then(() => true));
    expect(await shop.call('backup.restore', { path })).toEqual({ restored: false });
    prepareRestart(shop, () => false);
    expect(await shop.call('backup.restore', { path })).toEqual({ restored: false });
    expect(program.restarts).toBe(0);
    expect(readdirSync(shop.platform.paths.data).filter((name) => name.includes('restoring'))).toEqual([]);
  });

  it('leaves this computer its own settings, such as the stick for its backups and its mail account, and the codes on the tables', async () => {
    addRow(shop.db, 'restaurant_tables', { name: 'Window' });
    const { path } = await shop.call('backup.create', {});
    const directory = join(shop.folder, 'stick');
    mkdirSync(directory);
    const own = {
      backup: { directory, hour: 13, keep: 7 },
      sync: { server_url: 'https://sync.example.com', interval_minutes: 5 },
    };
    setSetting(shop.db, CHOICE_OPTION, 'own server');
    const mail = {
      channel: 'email',
      config: { host: 'mail.example.com', from: 'shop@example.com' },
    } as const;
    await shop.call('notifications.saveTransport', { ...mail, is_enabled: true, secret: 'sesame' });
    const transports = () => shop.db.prepare('SELECT * FROM notification_transports').all();
    const account = transports();
    await shop.call('settings.update', { ...own, business_name: 'Since renamed' });
    const printed = tableTokens(shop.ctx());
    const newer = await shop.call('backup.create', {});
    const program = prepareRestart(shop, () => true);
    await shop.call('backup.restore', { path });
    await program.start();
    // The backup folder and the server stay, while the name returns to that of the backup. Own
    // settings must not drag the rest along.
    expect(getSettings(shop.db)).toMatchObject({ ...own, business_name: 'Corner Shop' });
    // It lies in the folder that was set after the backup. If the setting had gone back too, this
    // computer would lose sight of it.
    expect((await shop.call('backup.list')).map((copy) => copy.path)).toContain(newer.path);
    expect(getSetting(shop.db, CHOICE_OPTION, null)).toBe('own server');
    expect(transports()).toEqual(account);
    expect(tableTokens(shop.ctx())).toEqual(printed);
  });

  it('finds the copies that the restored log lacks, and removes only those of this computer', async () => {
    const stick = join(shop.folder, 'stick');
    mkdirSync(stick);
    await shop.call('settings.update', { backup: { directory: stick } });
    const { path } = await shop.call('backup.create', {});
    const copyAs = (name: string) => copyFileSync(path, join(stick, name));
    // The contents are those of a backup made by hand, so "scheduled" in the list below can come
    // from nowhere but the name.
    copyAs('zorvaline-scheduled-2026-01-01T10-00-00-000Z.sqlite');
    copyAs('my books.sqlite');
    writeFileSync(join(stick, 'zorvaline-manual-2026-01-02T10-00-00-000Z.sqlite'), 'damaged');
    shop.db.prepare(`UPDATE sync_state SET value = 'another till' WHERE key = 'device.self'`).run();
    const foreign = (await shop.call('backup.create', {})).path;
    shop.db
      .prepare(`UPDATE sync_state SET value = ? WHERE key = 'device.self'`)
      .run(shop.platform.deviceId());
    shop.db.exec('DELETE FROM backups_log');
    // Two made by hand, the own and the foreign one, and the copy named as scheduled. The damaged
    // file and the one with a name of its own are left out.
    expect((await shop.call('backup.list')).map(({ kind }) => kind)).toEqual([
      'manual',
      'manual',
      'scheduled',
    ]);
    await shop.call('settings.update', { backup: { keep: 1 } });
    await shop.call('backup.create', {});
    // With room for one, the new backup pushes out the older one of this computer. That of the
    // other till stays, since it may be the one way back for that till, and so does the file that
    // somebody has named.
    expect([existsSync(path), existsSync(foreign), existsSync(join(stick, 'my books.sqlite'))]).toEqual([
      false,
      true,
      true,
    ]);
  });
});

describe('a computer without a business', () => {
  // Numbers that skipNumbers has moved on to a higher first digit. For held the last number is
  // 4899 and the step 10 ** 4: 4899 + 5000 is 9899, rounded up to 10000, and the clock adds 1 to
  // 9000, so HOLD-1 and four digits. Sales and SKUs, padded to six, start from 100000 in the same
  // way.
  const HIGHER = [/^SALE-1\d{5}$/, /^SKU-1\d{5}$/, /^HOLD-1\d{4}$/].map((number) =>
    expect.stringMatching(number),
  );
  // Whether numbers are skipped depends on the last contact with the server: it counts if it is
  // less than a day older than the last sale. That sale is made at 18:00 on the day whose noon the
  // third case names, so noon plus a day is later than it, and a year earlier isn't. A complete
  // copy skips nothing even without a server, since no number was given out after it.
  it.each([
    { synced: null, next: HIGHER },
    // The shop has moved to a new computer, and the old one wasn't used after the backup.
    { synced: null, isComplete: true, next: ['SALE-000001', 'SKU-000002', 'HOLD-4900'] },
    { synced: '2026-01-01T12:00:00.000Z', next: ['SALE-000001', 'SKU-000002', 'HOLD-4900'] },
    { synced: '2025-01-01T12:00:00.000Z', next: HIGHER },
  ])(
    'starts on a backup from a USB drive, without what was true of its computer alone, synced last: $synced, complete: $isComplete',
    async ({ synced, isComplete = false, next }) => {
      const old = openShop();
      if (synced) writeState(old.db, LAST_PULL_AT, synced);
      addRow(old.db, 'sales', { created_at: '2026-01-01T18:00:00.000Z' });
      old.db.exec(`INSERT INTO document_sequences (key, year, prefix, next_value, padding, yearly)
        VALUES ('held', 0, 'HOLD', 4900, 4, 0)`);
      await tillOf(old).product({ name: 'Green tea' });
      await old.call('cash.openShift', { opening_float: 5000 });
      // The shift was opened at a device that the new computer isn't. It is closed further down
      // from the new one, so the drawer has to have moved along.
      old.db.exec(`UPDATE cash_shifts SET device_id = 'the lost computer'`);
      old.db.prepare(`UPDATE sync_state SET value = 'the lost computer' WHERE key = 'device.self'`).run();
      const { path } = await old.call('backup.create', {});
      const fresh = openNewInstallation();
      let restarts = 0;
      // A question with a cancel label of its own gets the answer of the case, and the others are
      // confirmed. That is how isComplete reaches the restore, since the channel is called without
      // it.
      const confirm = async ({ cancelLabel }: ConfirmRequest) => !cancelLabel || isComplete;
      Object.assign(fresh.platform, { chooseFile: async () => path, confirm, restart: () => restarts++ });
      const changed = statSync(path).mtimeMs;
      await fresh.call('onboarding.chooseBackup');
      expect(await fresh.call('onboarding.restoreBackup', { source: 'chosen' })).toEqual({ restored: true });
      expect([restarts, statSync(path).mtimeMs]).toEqual([1, changed]);
      setPlatform(fresh.platform);
      const { db } = await openAppDatabase();
      expect(db.prepare('SELECT name FROM products').all()).toEqual([{ name: 'Green tea' }]);
      expect(db.prepare('SELECT * FROM backups_log').all()).toEqual([]);
      const owner = { ...old.ctx(), db, deviceId: fresh.platform.deviceId() };
      // The shift has nothing but its float of 5000, so a count of 5000 leaves no difference. It
      // also has to be found as the open shift of this device.
      expect(closeShift(owner, { actual_cash: 5000 })).toMatchObject({ shift: { difference: 0 } });
      // Customers hold receipts of the lost computer, and its goods have labels. The server gives back what it knows.
      const numbers = [nextDocumentNumber(owner, 'sale'), nextSku(owner), nextDocumentNumber(owner, 'held')];
      expect(numbers).toEqual(next);
      // Whoever entered what that gives back would have it twice.
      const told = db.prepare<{ body: string }>('SELECT body FROM notifications').all();
      // Comparing with HIGHER works because the cases share that one array. Left over is the case
      // with a server in touch: later sales come back from it, so the owner is told to enter no
      // more than what is missing then.
      const comesBack = next !== HIGHER && !isComplete;
      expect(told.some(({ body }) => body.includes('enter only what is still missing'))).toBe(comesBack);
      expect(told.some(({ body }) => body.includes('Enter what was sold'))).toBe(next === HIGHER);
      db.close();
      old.close();
    },
  );

  it('goes on with other numbers than an earlier one that is lost by now and began with the same backup', async () => {
    const shop = openShop();
    const { path } = await shop.call('backup.create', {});
    const next: number[] = [];
    for (const hour of ['09', '10']) {
      mock.timers.enable({ apis: ['Date'], now: Date.parse(`2027-03-10T${hour}:00Z`) });
      await replaceComputer(shop, path, { id: `set up at ${hour}` });
      next.push(Number(nextDocumentNumber(shop.ctx(), 'sale').slice('SALE-'.length)));
      mock.timers.reset();
    }
    // The minutes of the clock set the numbers apart. With the step of 100000 for six digits,
    // place * step is the minute modulo 90000, so an hour later means 60 numbers further on.
    expect(next[1]! - next[0]!).toBe(60);
    shop.close();
  });
});

it('the computer of another business that helps out for a day goes on with its own as it was', async () => {
  const shop = openShop();
  await tillOf(shop).customer({ name: 'Ann' });
  const { path } = await shop.call('backup.create', {});
  const lent = openShop({ type: 'restaurant' });
  const program = prepareRestart(lent, () => true);
  const till = tillOf(lent);
  await till.openShifts(['owner']);
  await till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
  const notices = async () =>
    (await lent.call('notifications.list', {})).rows.map(({ title, body }) => `${title}: ${body}`);

  const { previous } = (await lent.call('backup.restore', { path })) as { previous: string };
  await program.start();
  // Two notices, since carryOn stops at isSameBusiness before it has counted: the loss can't be
  // told in sales, and goOnFromCopyAlone skips numbers and says so.
  expect(await notices()).toEqual([
    expect.stringContaining('How many sales are missing can’t be told'),
    expect.stringContaining('New receipts have higher numbers now'),
  ]);
  await lent.call('backup.restore', { path: previous });
  await program.start();
  expect(await notices()).toEqual([expect.stringContaining('now missing: 0')]);
  // The computer had made one sale of its own, and nothing was recorded after this copy, so the
  // numbers go on without a leap.
  expect(nextDocumentNumber(lent.ctx(), 'sale')).toBe('SALE-000002');
  lent.close();
  shop.close();
});

it('the owner of a lost computer can enter what was paid since its backup before anybody is reminded, and gets no report twice', async () => {
  const shop = openShop();
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const customer_id = await till.customer({ name: 'Ann', email: 'ann@example.com' });
  const { sale } = await till.sell([till.line(await till.product())], [], { customer_id });
  const day = (ahead: number) => addDays(today(shop.ctx()), ahead);
  await shop.call('sales.setDueDate', { id: sale.id, due_date: day(0) });
  await shop.call('settings.update', { credit: { reminders: { enabled: true } } });
  await shop.call('notifications.saveTransport', mailSetUp(25));
  const report = {
    name: 'Sales',
    report_key: 'sales_by_category',
    frequency: 'daily',
    time_of_day: '00:00',
  } as const;
  await shop.call('notifications.saveSchedule', { ...report, email_recipients: ['ada@example.com'] });
  // The report is overdue since the day before yesterday. The lost computer may have sent it after
  // the backup, so the new one must not make up for it.
  shop.db.exec(`UPDATE report_schedules SET next_run_at = '${day(-2)}T20:00:00.000Z'`);
  const { path } = await shop.call('backup.create', {});

  await replaceComputer(shop, path);
  const notices = async () =>
    (await shop.call('notifications.list', {})).rows.map(({ body }) => body).join('\n');
  // The password was sealed by the computer that is lost, so the mail account comes without one
  // that can be read here.
  expect(await notices()).toContain('Enter the passwords of your e-mail');
  // The wrong backup may have been taken first.
  const program = prepareRestart(shop, () => true);
  await shop.call('backup.restore', { path });
  await program.start();
  expect(await notices()).toContain('Enter by then what they have paid since');
  const remind = (ahead: number) =>
    scanReminders(shop.ctx(null), {
      at: new Date(`${day(ahead)}T12:00Z`),
      channels: { email: true, sms: false },
    }).sent;
  // One day after the due date nothing goes out yet, and after eight days the reminder does: the
  // hold is a delay in which payments can be entered, not an end to reminders.
  expect([remind(1), remind(8)]).toEqual([0, 1]);
  await runDueSchedules(shop.app, new Date());
  expect(
    shop.db.prepare(`SELECT subject FROM notification_outbox WHERE source = 'report_schedule'`).all(),
  ).toEqual([]);
  shop.close();
});

it('a new computer says how far the chosen backup goes, and that there is a newer one beside it', async () => {
  const shop = openShop();
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const { path: earlier } = await shop.call('backup.create', {});
  const { sale } = await till.sell([till.line(await till.product())], [till.pay('card', 1000)]);
  // The server was in touch up to the time of the last sale, so the latest backup counts as one
  // whose later records come back. The earlier one was made before this was written.
  writeState(shop.db, LAST_PULL_AT, sale.created_at);
  const { path: latest } = await shop.call('backup.create', {});
  const fresh = openNewInstallation();
  const asked: unknown[] = [];
  for (const path of [earlier, latest]) {
    // push answers with the new length, which is at least 1, so the negation refuses each question
    // after its details are noted.
    const confirm = async ({ detail }: ConfirmRequest) => !asked.push((detail as MessageDescriptor).params);
    Object.assign(fresh.platform, { chooseFile: async () => path, confirm });
    await fresh.call('onboarding.chooseBackup');
    expect(await fresh.call('onboarding.restoreBackup', { source: 'chosen' })).toEqual({ restored: false });
  }
  // The earlier backup has no sale and a newer file beside it, which is named without its folder.
  // The latest has the sale, and nothing newer to point to.
  expect(asked).toMatchObject([
    { number: 'none', newer: basename(latest), shared: 'no' },
    { number: sale.receipt_no, date: sale.sale_date, newer: 'none', shared: 'yes' },
  ]);
  fresh.close();
  shop.close();
});

it('a computer whose database is gone offers its latest backup, also from the folder that was chosen for them', async () => {
  const shop = openShop();
  const stick = join(shop.folder, 'stick');
  // The setting is part of the database that is deleted below, so the folder has to be found
  // without it afterwards.
  await shop.call('settings.update', { backup: { directory: stick } });
  await createBackup(shop.db, 'pre_migration');
  const { created_at } = await shop.call('backup.create', {});
  shop.db.close();
  rmSync(shop.platform.paths.database);
  shop.db = (await openAppDatabase()).db;
  const found = await shop.call('onboarding.findBackup', {}, { as: null });
  expect(found).toEqual({ business_name: 'Corner Shop', created_at });
  shop.close();
});

describe('in a business with several computers', () => {
  // The copy is the one that the reset makes before it clears, an older one made by hand, or the
  // one from before the reset that the other computer has. The groups go from a single one to the
  // whole of RESET_GROUPS.
  it.each([
    { groups: RESET_GROUPS.map(({ key }) => key), copy: 'before', returnsOwn: false },
    { groups: ['finance'], copy: 'before', returnsOwn: false },
    { groups: ['finance'], copy: 'before', returnsOwn: true },
    { groups: ['sales'], copy: 'earlier', returnsOwn: true },
    { groups: ['sales'], copy: 'received', returnsOwn: false },
  ] as const)(
    'restoring a copy from before a reset brings back on all of them what it had cleared: $groups, $copy, $returnsOwn',
    async ({ groups, copy, returnsOwn }) => {
      const business = await openSyncedShops(2);
      business.cloud.sync.options.returnsOwn = returnsOwn;
      const [office, counter] = business.shops as [Shop, Shop];
      await office.call('demo.seed');
      await business.settle();
      const state = (shop: Shop) => {
        const { value, ledger } = tillOf(shop);
        const count = (table: string) => value(`SELECT COUNT(*) FROM ${table}`);
        return { sales: count('sales'), products: count('products'), ledger: ledger() };
      };
      const before = state(office);
      const { path: earlier } = await office.call('backup.create', {});
      const { backup } = await office.call('dataReset.perform', {
        groups: [...groups],
        phrase: 'Corner Shop',
        password: SHOP_PASSWORD,
        acknowledged: true,
      });
      await business.settle();
      // Makes sure that the reset has reached the other computer. Otherwise it would have had its
      // old figures all along, and the end of the test would prove nothing for it.
      expect(state(counter).ledger).not.toEqual(before.ledger);

      const received = (await counter.call('backup.list')).find(({ kind }) => kind === 'pre_reset')!.path;
      const [restorer, path] = {
        before: [office, backup],
        earlier: [office, earlier],
        received: [counter, received],
      }[copy] as [Shop, string];
      let question: ConfirmRequest | undefined;
      const program = prepareRestart(restorer, (asked) => {
        question = asked;
        return true;
      });
      await restorer.call('backup.restore', { path });
      expect(question?.detail).toMatchObject({ params: { shared: 'reset' } });
      await program.start();
      await business.settle();
      // The computer that restored nothing has to have its figures back as well, and it can get
      // them only by way of the server.
      expect([office, counter].map(state)).toEqual([before, before]);
      for (const { db } of business.shops) assertConsistent(db);
      await business.close();
    },
  );

  it('leaves a message with its customer, whose id is another one in the copy of another computer', async () => {
    const business = await openSyncedShops(2);
    const [office, counter] = business.shops as [Shop, Shop];
    const customer_id = await tillOf(office).customer({ name: 'Amina' });
    await business.settle();
    const { path } = await counter.call('backup.create', {});
    const bill = {
      channel: 'email',
      recipient: 'amina@example.com',
      body: 'You owe 10.00',
      customer_id,
    } as const;
    queueMessage(office.ctx(), { ...bill, dedupe_key: 'bill' });
    // Messages that wait are left to the copy, while those sent or being sent are taken over. With
    // this status the message comes into the copy.
    office.db.exec(`UPDATE notification_outbox SET status = 'sending'`);

    const program = prepareRestart(office, () => true);
    await office.call('backup.restore', { path });
    await program.start();
    const owner = 'SELECT c.name FROM notification_outbox o JOIN customers c ON c.id = o.customer_id';
    // The office's customer_id would point at somebody else or nobody in the copy. takeOver looks
    // the customer up by uuid, which leads back to Amina.
    expect(tillOf(office).value(owner)).toBe('Amina');
    await business.close();
  });

  it('signs nobody in at a linked till as the person who has their id in the copy of another computer', async () => {
    const business = await openSyncedShops(2);
    const [office, counter] = business.shops as [Shop, Shop];
    const main = await startMainTill(office);
    const kiosk = await openLinkedTill(main, 'Kiosk');
    await kiosk.signIn('cashier');
    const { path } = await counter.call('backup.create', {});
    // The test rests on this: the cashier's id at the office is the manager's in the other copy. A
    // session that was kept by id alone would turn the cashier into the manager.
    expect(tillOf(counter).personId('manager')).toBe(tillOf(office).personId('cashier'));

    const program = prepareRestart(office, () => true);
    await office.call('backup.restore', { path });
    await program.start();
    await main.restart();
    await kiosk.connected();
    expect((await kiosk.call('auth.session')).session).toBeNull();
    kiosk.close();
    main.link.stop();
    await business.close();
  });

  // With keepUnsent the copy replaces the computer and goes on with its open work. Six rows are
  // left then: the lay-by and the parked cart, the cash of the deposit, the pick list, the message
  // and the schedule.
  it.each([
    [false, 0],
    [true, 6],
  ])(
    'leaves lay-bys, parked carts, drawers, pick lists, messages and scheduled reports with the computer that has them, unless it is lost (%s)',
    async (keepUnsent, kept) => {
      const office = openShop({ type: 'warehouse', modules: ['sync', 'layby'] });
      const till = tillOf(office);
      await till.openShifts(['owner']);
      const goods = await till.product();
      const cart = { lines: [till.line(goods)], total: 1000 };
      const customer_id = await till.customer();
      const payment_method_id = till.methodId('cash');
      await office.call('layby.create', { ...cart, deposit: 300, payment_method_id, customer_id });
      await office.call('sales.hold', cart);
      await office.call('warehouse.savePick', { items: [{ product_id: goods.id, quantity: 1 }] });
      const message = { channel: 'email', recipient: 'ann@example.com', body: 'Ready' } as const;
      queueMessage(office.ctx(), { ...message, dedupe_key: 'ready' });
      const report = {
        name: 'Sales',
        report_key: 'end_of_day',
        frequency: 'daily',
        time_of_day: '20:00',
      } as const;
      const email_recipients = ['ann@example.com'];
      await office.call('notifications.saveSchedule', { ...report, email_recipients });
      const { path } = await office.call('backup.create', {});
      prepareBroughtInCopy(path, { keepUnsent });
      const copy = openDatabase(path);
      const tables = [
        'held_sales',
        'cash_movements',
        'pick_lists',
        'notification_outbox',
        'report_schedules',
      ];
      const open = tables.map((table) => `SELECT id FROM ${table}`);
      // UNION ALL, since plain UNION would merge rows of different tables that have the same id,
      // and the count would come out too low.
      expect(copy.prepare(open.join(' UNION ALL ')).all()).toHaveLength(kept);
      assertConsistent(copy);
      copy.close();
      office.close();
    },
  );

  it('takes nothing for paid out by another computer’s drawers that they had paid out before it joined', async () => {
    const business = await openSyncedShops(2);
    const [office, branch] = business.shops as [Shop, Shop];
    const till = tillOf(office);
    await till.openShifts(['owner']);
    const tea = await till.product();
    const { sale } = await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
    // The void pays the 1000 back out of the drawer, so the copy holds a payout that has not been
    // sent.
    await till.voidSale(sale.id);
    // Not sent yet, like all that a shop did before it had a second computer.
    const { path } = await office.call('backup.create', {});
    // Beside the office and not in its place, so the cash movements are dropped from the copy
    // while the records of sale and void come along.
    setUpFrom(path, branch, { keepUnsent: false });
    await business.settle();
    // Sale and void cancel out, which leaves the opening stock of 6000 against 3000. A payout
    // booked by both computers would show as a further account or another sum.
    for (const shop of business.shops) expect(tillOf(shop).ledger()).toEqual({ 1200: 6000, 3000: -6000 });
    await business.close();
  });

  it('keeps the ledger in step with the stock where a shop and a computer set up from its backup traded apart', async () => {
    const business = await openSyncedShops(2);
    const [office, branch] = business.shops as [Shop, Shop];
    const tea = await tillOf(office).product({ name: 'Tea' });
    const { path } = await office.call('backup.create', {});
    setUpFrom(path, branch, { keepUnsent: false });
    const sell = async (shop: Shop) => {
      const till = tillOf(shop);
      await till.openShifts(['owner']);
      await till.sell([till.line(tea, 2)], [till.pay('cash', 2000)]);
    };
    await branch.call('products.save', { id: tea.id, name: 'Tea', cost_price: 900, selling_price: 1000 });
    await sell(office);
    await sell(branch);
    await business.settle();
    for (const shop of business.shops) {
      // Two pieces sold at each of the two leave six of the ten. After the exchange both must
      // value them at the new cost, 6 * 900 = 5400.
      expect(tillOf(shop).ledger()[1200]).toBe(6 * 900);
      assertConsistent(shop.db);
    }
    await business.close();
  });

  it('lets a linked till go on with its shift on the computer that replaces its main till', async () => {
    const business = await openSyncedShops(1);
    const [office] = business.shops as [Shop];
    const main = await startMainTill(office);
    const kiosk = await openLinkedTill(main, 'Kiosk');
    await kiosk.signIn('cashier');
    await kiosk.call('cash.openShift', { opening_float: 500 });
    await business.settle();
    const { path } = await main.call('backup.create', {});
    main.link.stop();

    const bought = openNewInstallation();
    const file = join(bought.platform.paths.userData, 'moved.sqlite');
    copyFileSync(path, file);
    prepareBroughtInCopy(file, { keepUnsent: true });
    bought.app.db = openDatabase(file);
    const replacement = await startMainTill(bought);
    // The till still points to the main till that was stopped. It has to forget it and restart
    // before it can be paired with the replacement.
    await kiosk.call('lan.unlink');
    await kiosk.restart();
    const { code } = await replacement.call('lan.startPairing');
    await kiosk.call('lan.link', { address: '127.0.0.1', port: replacement.port, code });
    await kiosk.restart();
    await kiosk.connected();
    await kiosk.signIn('cashier');
    // The shift was opened through the old main till with a float of 500 and had no sales, so 500
    // counted in the same shift gives 0.
    expect((await kiosk.call('cash.closeShift', { actual_cash: 500 })).shift.difference).toBe(0);
    kiosk.close();
    replacement.link.stop();
    bought.app.db.close();
    bought.close();
    await business.close();
  });

  it('goes on with a shift that was opened after the backup', async () => {
    const business = await openSyncedShops(2);
    business.cloud.sync.options.returnsOwn = true;
    const [office, counter] = business.shops as [Shop, Shop];
    const till = tillOf(office);
    const product = await till.product({ selling_price: 2000 });
    const sell = () => till.sell([till.line(product)], [till.pay('cash', 2000)]);
    const { path } = await office.call('backup.create', {});
    await office.call('cash.openShift', { opening_float: 10_000 });
    await office.call('cash.movement', { kind: 'cash_in', amount: 5000, reason: 'Change' });
    await sell();
    await business.settle();

    const program = prepareRestart(office, () => true);
    await office.call('backup.restore', { path });
    await program.start();
    // Sold before the first sync. The shift must be open right after the restart, or there would
    // be no drawer to take the money.
    await sell();
    await business.settle();
    // 10000 of float, 5000 put in, and two sales of 2000, one before the restore and one after it,
    // make 19000.
    await office.call('cash.closeShift', { actual_cash: 19_000 });
    await business.settle();
    const shifts = ({ db }: Shop) => db.prepare('SELECT status, expected_cash FROM cash_shifts').all();
    const closed = { status: 'closed', expected_cash: 19_000 };
    // One row on both computers, so no second shift was opened for the same drawer.
    expect([office, counter].map(shifts)).toEqual([[closed], [closed]]);
    for (const { db } of business.shops) assertConsistent(db);
    await business.close();
  });

  it('has the goods as they were counted after the backup, though their product comes back last', async () => {
    const business = await openSyncedShops(1);
    // With one record to a page, the stock movements arrive apart from their product, and they
    // have to be kept until it is there.
    Object.assign(business.cloud.sync.options, { keepsHistory: false, returnsOwn: true, pageSize: 1 });
    const [office] = business.shops as [Shop];
    const till = tillOf(office);
    const { path } = await office.call('backup.create', {});
    const tea = await till.product({ opening_stock: 50 });
    const found = { product_id: tea.id, quantity: 55, set_to: true };
    await office.call('inventory.adjust', { ...found, reason: 'adjustment' });
    // More than is applied at once.
    await till.openShifts(['owner']);
    for (let sold = 0; sold < 45; sold++) await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
    await business.settle();
    // Saving the product again puts its latest form behind its movements. The opening stock is
    // left out, so that no goods are added.
    await till.product({ id: tea.id, name: 'Green tea', opening_stock: undefined });
    await business.settle();

    const program = prepareRestart(office, () => true);
    await office.call('backup.restore', { path });
    await program.start();
    await business.settle();
    // 55 were counted and 45 sold, so 10 are left. The 50 of the opening must not be added to the
    // 55.
    expect(till.value('SELECT quantity FROM inventory_levels')).toBe(10);
    await business.close();
  });

  it('takes no more cash into a shift that was counted after the backup', async () => {
    const business = await openSyncedShops(1);
    const [office] = business.shops as [Shop];
    await office.call('cash.openShift', { opening_float: 10_000 });
    const { path } = await office.call('backup.create', {});
    // 10000 should be in the drawer and 9000 are counted, hence the difference of -1000 below.
    await office.call('cash.closeShift', { actual_cash: 9000 });
    // The closed shift has to be known to the server: keepDrawers takes over a closed one only
    // when it is synced.
    await business.settle();

    const program = prepareRestart(office, () => true);
    await office.call('backup.restore', { path });
    await program.start();
    expect(await office.call('cash.currentShift')).toMatchObject({ shift: null });
    expect(tillOf(office).value('SELECT difference FROM cash_shifts')).toBe(-1000);
    await business.close();
  });

  it('counts cash that moved in an open drawer between the backup and the first sync after the restore', async () => {
    const business = await openSyncedShops(2);
    const [office, counter] = business.shops as [Shop, Shop];
    const move = (kind: 'cash_in' | 'cash_out', amount: number) =>
      office.call('cash.movement', { kind, amount, reason: 'Change' });
    const sums = ({ db }: Shop) => db.prepare('SELECT cash_in, cash_out FROM cash_shifts').all();
    await tillOf(office).openShifts(['owner']);
    await move('cash_in', 1000);
    // 1000 is in the backup; 5000 and 700 come after it and are synced before the restore.
    const { path } = await office.call('backup.create', {});
    await move('cash_in', 5000);
    await move('cash_out', 700);
    await business.settle();

    const program = prepareRestart(office, () => true);
    const { previous } = (await office.call('backup.restore', { path })) as { previous: string };
    await program.start();
    // Moved before the first sync. The sum must go on from 6000 and not from the 1000 of the copy,
    // or the higher sum of the server would hide these 3000.
    await move('cash_in', 3000);
    await business.settle();
    const drawer = { cash_in: 9000, cash_out: 700 };
    expect([office, counter].map(sums)).toEqual([[drawer], [drawer]]);

    await office.call('backup.restore', { path: previous });
    await program.start();
    expect(sums(office)).toEqual([drawer]);
    // The copy has three movements, and the fourth is carried over from the database in use. None
    // is doubled, since keepDrawers compares shift, kind, amount and time.
    expect(tillOf(office).value('SELECT COUNT(*) FROM cash_movements')).toBe(4);
    await business.close();
  });

  it('goes on with the lay-bys and parked carts as they are now, whose money and sales come back from the server', async () => {
    const business = await openSyncedShops(2);
    business.cloud.sync.options.returnsOwn = true;
    const [office] = business.shops as [Shop];
    const till = tillOf(office);
    await till.openShifts(['owner']);
    const tea = await till.product();
    const layBy = async (name: string, goods = tea) =>
      office.call('layby.create', {
        lines: [till.line(goods)],
        total: 1000,
        deposit: 300,
        payment_method_id: till.methodId('cash'),
        customer_id: await till.customer({ name }),
      });
    const [ann, bea, cleo] = [await layBy('Ann'), await layBy('Bea'), await layBy('Cleo')];
    const park = () => office.call('sales.hold', { lines: [till.line(tea)], total: 1000 });
    const parked = await park();
    const { path } = await office.call('backup.create', {});
    // What happens after the backup differs: the parked cart is sold and another one parked, Ann's
    // lay-by is paid off, Bea's is paid on, Cleo's is cancelled, and Dora's is new.
    await till.sell([till.line(tea)], [till.pay('cash', 1000)], { held_sale_id: parked.id });
    await park();

    const { sale } = await till.sell([till.line(tea)], [till.pay('cash', 700)], {
      held_sale_id: ann.id,
      customer_id: ann.customer_id,
    });
    await office.call('layby.pay', { id: bea.id, amount: 200, payment_method_id: till.methodId('cash') });
    await office.call('layby.cancel', { id: cleo.id, reason: 'Changed her mind' });
    const dora = await layBy('Dora', await till.product({ name: 'Coffee' }));
    const open = async () =>
      (await office.call('sales.heldList')).map(({ customer_name, paid }) => [customer_name, paid]);
    const now = [
      ['Dora', 300],
      [null, 0],
      ['Bea', 500],
    ];
    expect(await open()).toEqual(now);
    await business.settle();
    // Nobody but this computer knows of it yet, so it is lost with its money.
    await layBy('Eve');

    const program = prepareRestart(office, () => true);
    await office.call('backup.restore', { path });
    await program.start();
    // Right already before the first sync, since the lay-bys are taken from the replaced database
    // and not from the server. After the sync nothing may be there twice.
    expect(await open()).toEqual(now);
    await business.settle();
    expect(await open()).toEqual(now);
    // Deposits that are held: 300 of Dora and 500 of Bea. Eve's 300 are gone with her lay-by, so
    // ledger and list agree.
    expect(till.ledger()['2200']).toBe(-800);
    const { rows } = await office.call('notifications.list', {});
    expect(rows[0]!.body).toMatch(/ended since: \S+ \(Eve\)\./);

    const { id } = office.db.prepare<{ id: number }>('SELECT id FROM sales WHERE uuid = ?').get(sale.uuid)!;
    await till.voidSale(id);
    // Voiding the sale that finished it opens Ann's lay-by again with its 300, so the lay-by must
    // have kept its link to the sale.
    expect(await open()).toEqual([...now, ['Ann', 300]]);

    const unlinked = `SELECT COUNT(*) FROM journal_entries WHERE reference_type = 'layby' AND reference_id IS NULL`;
    expect(till.value(unlinked)).toBe(0);
    const { lines, customer_id } = await office.call('sales.resumeHeld', { id: dora.id });
    await till.sell(lines as Line[], [till.pay('cash', 700)], { held_sale_id: dora.id, customer_id });
    // The backup didn't know the coffee, so its id may have changed. The resumed cart has to lead
    // to it all the same, which is why keepHeldSales puts uuids into the carts.
    expect(
      till.value(`SELECT COUNT(*) FROM sale_items WHERE product_id =
      (SELECT id FROM products WHERE name = 'Coffee')`),
    ).toBe(1);
    assertConsistent(office.db);
    await business.close();
  });

  it('sends nothing again that a pick list has sent since, whose goods leave the stock with the first sync', async () => {
    const business = await openSyncedShops(1, { type: 'warehouse' });
    business.cloud.sync.options.returnsOwn = true;
    const [office] = business.shops as [Shop];
    const { warehouseId: warehouse_id } = office;
    const till = tillOf(office);
    await till.openShifts(['owner']);
    const tea = await till.product({ opening_stock: 50 });
    const goods = { product_id: tea.id, quantity: 50 };
    const { id: to_bin_id } = (
      await office.call('inventory.saveBin', { code: 'A1', warehouse_id, is_active: true })
    )[0]!;
    await office.call('warehouse.putaway', { ...goods, to_bin_id });
    const pick = async (quantity: number) => {
      const { id, items } = await office.call('warehouse.savePick', { items: [{ ...goods, quantity }] });
      await office.call('warehouse.pickItem', { item_id: items[0]!.id, quantity });
      await office.call('warehouse.setPickStatus', { id, status: 'packed' });
      return id;
    };
    const [sent, sold, waiting] = [await pick(10), await pick(5), await pick(1)];
    const { path } = await office.call('backup.create', {});
    // These five leave the stock by the sale at the till, so the list is dispatched with its
    // receipt number below and must not take them out a second time.
    const { sale } = await till.sell([till.line(tea, 5)], [till.pay('cash', 5000)]);
    await office.call('warehouse.setPickStatus', { id: sent, status: 'dispatched' });
    const receipt_no = sale.receipt_no;
    await office.call('warehouse.setPickStatus', { id: sold, status: 'dispatched', receipt_no });
    // The server has to know the stock movements. keepDispatched leaves out a list whose movements
    // are still unsent, since nothing would bring them back.
    await business.settle();

    const program = prepareRestart(office, () => true);
    await office.call('backup.restore', { path });
    await program.start();
    await business.settle();
    const { rows } = await office.call('warehouse.picks', {});
    const open = rows.filter(({ status }) => status === 'packed').map(({ id }) => id);
    const level = office.db.prepare('SELECT quantity, reserved FROM inventory_levels').get();
    // 50 less 10 sent and 5 sold are 35. The copy had 16 reserved; the 15 of the two dispatched
    // lists are released, which leaves 1 for the list that waits.
    expect([open, level]).toEqual([[waiting], { quantity: 35, reserved: 1 }]);
    assertConsistent(office.db);
    await business.close();
  });

  it('goes on with the lay-bys of a lost computer as they were when it last synced', async () => {
    const business = await openSyncedShops(2);
    const [lost, bought] = business.shops as [Shop, Shop];
    const till = tillOf(lost);
    await till.openShifts(['owner']);
    const tea = await till.product();
    const [cash, card] = [till.methodId('cash'), till.methodId('card')];
    const layBy = async (name: string, goods = tea) =>
      lost.call('layby.create', {
        lines: [till.line(goods)],
        total: 1000,
        deposit: 300,
        payment_method_id: cash,
        customer_id: await till.customer({ name }),
      });
    const [ann, bea, cleo] = [await layBy('Ann'), await layBy('Bea'), await layBy('Cleo')];
    await business.settle();
    const { path } = await lost.call('backup.create', {});
    await lost.call('layby.pay', { id: ann.id, amount: 100, payment_method_id: cash });
    await lost.call('layby.pay', { id: ann.id, amount: 50, payment_method_id: card });
    await lost.call('layby.pay', { id: ann.id, amount: 75, payment_method_id: cash });
    const [wrong] = await lost.call('layby.payments', { id: ann.id });
    // The newest payment is first in the list, so the 75 are voided. Ann is left with 300, 100 and
    // 50, which is 450.
    await lost.call('layby.voidPayment', { id: wrong!.id });
    await lost.call('layby.pay', { id: bea.id, amount: 200, payment_method_id: cash });
    await till.sell([till.line(tea)], [till.pay('cash', 500)], {
      held_sale_id: bea.id,
      customer_id: bea.customer_id,
    });
    await lost.call('layby.cancel', { id: cleo.id, reason: 'Changed her mind' });
    await till.product();
    await layBy('Dora', await till.product({ name: 'Coffee' }));
    // Eve's and Faye's are begun and ended after the backup. The new computer hears of both for
    // the first time when they are over, and must not open them.
    const eve = await layBy('Eve');
    await till.sell([till.line(tea)], [till.pay('cash', 700)], {
      held_sale_id: eve.id,
      customer_id: eve.customer_id,
    });
    const { id } = await layBy('Faye');
    await lost.call('layby.cancel', { id, reason: 'Changed her mind' });
    await business.settle();
    // The lost computer is taken out of the list, so settle no longer reaches it. It has to be
    // closed by itself at the end.
    business.shops.shift();

    setUpFrom(path, bought, { keepUnsent: true });
    await business.settle();
    const open = (await bought.call('sales.heldList')).map(({ customer_name, paid }) => [
      customer_name,
      paid,
    ]);
    // Bea's was paid off and Cleo's cancelled, so neither is open. Dora's is known from the server
    // alone.
    expect(open).toEqual([
      ['Dora', 300],
      ['Ann', 450],
    ]);
    expect((await bought.call('notifications.list', {})).rows).toEqual([]);
    const [dora] = await bought.call('sales.heldList');
    const { lines, customer_id } = await bought.call('sales.resumeHeld', { id: dora!.id });
    const shop = tillOf(bought);
    await shop.openShifts(['owner']);
    const { items } = await shop.sell(lines as Line[], [shop.pay('cash', 700)], {
      held_sale_id: dora!.id,
      customer_id,
    });
    expect(items).toMatchObject([{ name: 'Coffee', line_total: 1000 }]);
    const { payments } = await bought.call('layby.cancel', { id: ann.id, reason: 'Moved away' });
    // Given back by the way they were paid: 300 and 100 in cash, 50 by card. The voided 75 are not
    // among them.
    expect(payments.map(({ amount }) => amount)).toEqual([400, 50]);
    // Dora's is sold and Ann's paid back, so no deposit is held and the account is gone from the
    // ledger.
    expect(shop.ledger()['2200']).toBeUndefined();
    await business.close();
    lost.close();
  });

  it('keeps their lay-bys in step where the lost computer is repaired and used again', async () => {
    const business = await openSyncedShops(2);
    const [lost, bought] = business.shops as [Shop, Shop];
    const till = tillOf(lost);
    await till.openShifts(['owner']);
    const tea = await till.product();
    const payment_method_id = till.methodId('cash');
    const ids: number[] = [];
    for (const name of ['Ann', 'Bea', 'Cleo']) {
      const cart = { lines: [till.line(tea)], total: 1000, customer_id: await till.customer({ name }) };
      ids.push((await lost.call('layby.create', { ...cart, deposit: 300, payment_method_id })).id);
    }
    await business.settle();
    setUpFrom((await lost.call('backup.create', {})).path, bought, { keepUnsent: true });
    const shop = tillOf(bought);
    await shop.openShifts(['owner']);
    const [ann, bea, cleo] = ids as [number, number, number];
    await bought.call('layby.pay', { id: ann, amount: 100, payment_method_id });
    const { customer_id } = await bought.call('sales.resumeHeld', { id: bea });
    await shop.sell([shop.line(tea)], [shop.pay('cash', 700)], { held_sale_id: bea, customer_id });
    await bought.call('layby.cancel', { id: cleo, reason: 'Changed her mind' });
    await business.settle();
    // The repaired computer adds to a lay-by that the bought one has taken a payment on: 300 + 100
    // + 50 = 450 on both.
    await lost.call('layby.pay', { id: ann, amount: 50, payment_method_id });
    await business.settle();
    // Bea's and Cleo's were ended at the bought computer, so the repaired one has to drop them as
    // well.
    for (const { call } of business.shops)
      expect(await call('sales.heldList')).toMatchObject([{ customer_name: 'Ann', paid: 450 }]);
    await business.close();
  });

  it('has the lay-bys that were begun at a till linked to the lost computer', async () => {
    const business = await openSyncedShops(2);
    const [lost, bought] = business.shops as [Shop, Shop];
    const till = tillOf(lost);
    const tea = await till.product();
    const customer_id = await till.customer({ name: 'Ann' });
    const main = await startMainTill(lost);
    const kiosk = await openLinkedTill(main, 'Kiosk');
    await kiosk.signIn('cashier');
    await kiosk.call('cash.openShift', { opening_float: 0 });
    // Made before the lay-by, so the new computer can know it only from what the lost main till
    // has synced.
    const { path } = await lost.call('backup.create', {});
    const cart = { lines: [till.line(tea)], total: 1000, customer_id };
    await kiosk.call('layby.create', { ...cart, deposit: 300, payment_method_id: till.methodId('cash') });
    await business.settle();
    kiosk.close();
    main.link.stop();
    business.shops.shift();

    setUpFrom(path, bought, { keepUnsent: true });
    await business.settle();
    expect(await bought.call('sales.heldList')).toMatchObject([{ customer_name: 'Ann', paid: 300 }]);
    await business.close();
    lost.close();
  });

  it('names a lay-by that an older version began on the lost computer after the backup', async () => {
    const business = await openSyncedShops(2);
    const [lost, bought] = business.shops as [Shop, Shop];
    const till = tillOf(lost);
    await till.openShifts(['owner']);
    const tea = await till.product();
    const { path } = await lost.call('backup.create', {});
    const { reference } = await lost.call('layby.create', {
      lines: [till.line(tea)],
      total: 1000,
      deposit: 300,
      payment_method_id: till.methodId('cash'),
      customer_id: await till.customer(),
    });
    // Strips the lay-by itself from what waits to be sent, as an older version would have sent it.
    // The money arrives at the server, but not the cart.
    lost.db.exec(`UPDATE sync_queue SET payload_json = json_remove(payload_json, '$.layby')`);
    await business.settle();
    business.shops.shift();

    setUpFrom(path, bought, { keepUnsent: true });
    await business.settle();
    const { rows } = await bought.call('notifications.list', {});
    // Without its cart the lay-by can't be rebuilt, so the owner is told its reference to look it
    // up.
    expect(rows.map(({ body }) => body)).toEqual([expect.stringContaining(`ended since: ${reference}.`)]);
    await business.close();
    lost.close();
  });

  it('is told of no lay-by that another one of them goes on with', async () => {
    const business = await openSyncedShops(2);
    const [office, counter] = business.shops as [Shop, Shop];
    const till = tillOf(office);
    await till.openShifts(['owner']);
    const layBy = async () =>
      office.call('layby.create', {
        lines: [till.line(await till.product())],
        total: 1000,
        deposit: 300,
        payment_method_id: till.methodId('cash'),
        customer_id: await till.customer(),
      });
    await layBy();
    await business.settle();
    const { path } = await office.call('backup.create', {});
    // Beside the office, so the lay-by in the copy stays the office's and is removed here. The one
    // begun later arrives as money of a computer that is still at work, which is no reason for a
    // notice.
    setUpFrom(path, counter, { keepUnsent: false });
    await layBy();
    await business.settle();
    expect(await counter.call('sales.heldList')).toEqual([]);
    expect((await counter.call('notifications.list', {})).rows).toEqual([]);
    await business.close();
  });
});
