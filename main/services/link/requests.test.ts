/*
 * Sends work from a linked till to its main till and checks on which computer, and as which
 * person, each part of it happens. The shop's data is in the main till's database, so results are
 * read from `shop.db`; dialogs, printing and saved files are watched by replacing functions of the
 * two platforms. A request goes to the main till, which may call back to the kiosk for a dialog or
 * a printer before it answers. Events come over the live connection, apart from the answers, and
 * are therefore polled for.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

import { msg } from '../../../shared/i18n/descriptor.ts';
import { openDatabase } from '../../db/driver.ts';
import { AppError } from '../../errors.ts';
import { asRequest } from '../../ipc/request.ts';
import { platform, runWithPlatform } from '../../platform/platform.ts';
import { type MainTill, type NewTill, openLinkedTill, startMainTill } from '../../testing/linkedTills.ts';
import { mailSetUp } from '../../testing/mailServer.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { platformFor } from './hub/platforms.ts';

let shop: Shop;
/**
 * Works straight on the shop, without the link: it makes products and customers, builds cart lines
 * and reads single values.
 */
let desk: Till;
let main: MainTill;
let kiosk: NewTill;

beforeEach(async () => {
  shop = openShop({ type: 'restaurant', modules: ['multi_branch'] });
  desk = tillOf(shop);
  main = await startMainTill(shop);
  // The main till has to be running first, since the kiosk is linked to it here.
  kiosk = await openLinkedTill(main, 'Kiosk');
});
afterEach(() => {
  // Tests that move the clock by days would otherwise hand that date on to the next one.
  vi.useRealTimers();
  main.link.stop();
  kiosk.close();
  shop.close();
});

/**
 * The product is made directly at the main till, but the sale goes over the link. Callers first
 * sign somebody in at the kiosk and open a shift.
 */
async function sellAtKiosk() {
  const lines = [desk.line(await desk.product())];
  const sold = await kiosk.call('sales.checkout', { lines, payments: [desk.pay('cash', 1000)] });
  // Checkout answers with one of several kinds. The throw narrows the type, so that `sold.sale`
  // can be read below.
  if (sold.kind !== 'sale') throw new Error('The cart became a deposit');
  return sold.sale;
}

/** The id under which the kiosk works here. */
const kioskId = () => desk.value('SELECT device_id FROM lan_devices');

/**
 * Null means that nobody is signed in. While the main till is away the call rejects instead, so
 * tests that restart it catch that and go on polling.
 */
const whoIsAt = async (till: MainTill | NewTill) =>
  (await till.call('auth.session')).session?.username ?? null;

describe('people', () => {
  test("a sale at a linked till is its own person's and device's, in the main till's database", async () => {
    // The owner is signed in at the main till at this moment. That session must not serve for the
    // kiosk's requests.
    await expect(kiosk.call('products.list', {})).rejects.toMatchObject({ code: 'unauthenticated' });
    await kiosk.signIn('cashier');
    await kiosk.call('cash.openShift', { opening_float: 0 });
    const { id } = await sellAtKiosk();
    expect(shop.db.prepare('SELECT user_id, device_id FROM sales WHERE id = ?').get(id)).toEqual({
      user_id: desk.personId('cashier'),
      device_id: kioskId(),
    });
    // The kiosk has the same tables, but the sale leaves no row in them.
    expect(kiosk.app.db.prepare('SELECT 1 FROM sales').all()).toEqual([]);
    expect([await whoIsAt(main), await whoIsAt(kiosk)]).toEqual(['owner', 'cashier']);
    for (const till of [main, kiosk])
      await expect.poll(() => till.heard('event.dataChanged')).toContainEqual({ channel: 'sales.checkout' });
  });

  test('a request that waits for a dialog goes on as its own person, whoever signs in meanwhile', async () => {
    const chosen = Promise.withResolvers<string>();
    // The dialog stays open until `chosen` is resolved, which keeps the request waiting halfway.
    kiosk.platform.chooseFile = vi.fn(() => chosen.promise);
    await kiosk.signIn('manager');
    // Not awaited: it can't finish before a file is chosen, and the sign-ins below have to happen
    // in between.
    const storing = kiosk.call('app.selectImage', {});
    await expect.poll(() => kiosk.platform.chooseFile).toHaveBeenCalled();
    // The till that shows the dialog says its title, in its own language.
    const title = { key: 'shell.files.choose_image' };
    expect(kiosk.platform.chooseFile).toHaveBeenCalledWith(expect.objectContaining({ title }));
    // Both tills change hands while the dialog is open. If the request looked up the current
    // person only when it goes on, the audit log would name the cashier.
    await kiosk.signIn('cashier');
    await main.signIn('cashier');

    const picture = join(kiosk.platform.paths.userData, 'logo.png');
    writeFileSync(picture, Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex'));
    chosen.resolve(picture);
    await storing;
    expect(
      shop.db
        .prepare(`SELECT user_id, device_id FROM audit_logs WHERE action = 'settings.image_stored'`)
        .all(),
    ).toEqual([{ user_id: desk.personId('manager'), device_id: kioskId() }]);
    // The late answer to the manager's request must not put the manager back in at the kiosk.
    expect(await whoIsAt(kiosk)).toBe('cashier');
  });

  test('the branch chosen at a linked till holds there and nowhere else', async () => {
    const branches = await main.call('branches.save', { name: 'Harbour', code: 'HAR' });
    const harbour = branches.find(({ name }) => name === 'Harbour')!.id;
    await kiosk.signIn('owner');
    await kiosk.call('auth.switchBranch', { branch_id: harbour });
    // The other windows of that computer follow, and no other till's.
    expect([main, kiosk].map((till) => till.heard('event.sessionExpired').length)).toEqual([1, 2]);
    // The owner is signed in at both tills, so the branch has to go with the sign-in at one till
    // and not with the person.
    const sessions = await Promise.all([main, kiosk].map((till) => till.call('auth.session')));
    expect(sessions.map(({ session }) => session?.branch_id)).toEqual([shop.branchId, harbour]);
  });

  test('whoever practises at one till goes on selling at another', async () => {
    await main.signIn('cashier');
    await main.call('cash.openShift', { opening_float: 0 });
    await kiosk.signIn('cashier');
    // The same cashier is at both tills, so training has to be kept by person and device together.
    await kiosk.call('session.training', { on: true });
    const lines = [desk.line(await desk.product())];
    const sell = (till: MainTill | NewTill) =>
      till.call('sales.checkout', { lines, payments: [desk.pay('cash', 1000)] });
    expect(await sell(main)).toMatchObject({ receipt_no: 'SALE-000001' });
    await main.signIn('cashier');
    expect(await sell(kiosk)).toMatchObject({ receipt_no: 'TRAINING' });

    // Restarting the whole program also forgets who practises.
    const atKiosk = { ...main.platform, deviceId: () => String(kioskId()) };
    // `setTraining` goes by the device of the current platform, so the main till's program runs as
    // the kiosk for this call. It wipes what a real restart would forget, because `main.restart()`
    // leaves the program's memory in place.
    runWithPlatform(atKiosk, () => main.app.setTraining(desk.personId('cashier'), false));
    await main.restart();
    // While the connection is coming back the call fails, which counts as away and is tried again.
    await expect.poll(() => whoIsAt(kiosk).catch(() => 'away')).toBe('cashier');
    // The main till had forgotten the training, so it can only have come back from the kiosk.
    // Without that, a practice sale would be booked as a real one.
    expect(await sell(kiosk)).toMatchObject({ receipt_no: 'TRAINING' });
    expect((await kiosk.call('auth.session')).training).toBe(true);
    await kiosk.call('session.training', { on: false });
    // The practice sales used up no receipt number: the main till's sale had 000001 and this one
    // follows directly.
    expect(await sell(kiosk)).toMatchObject({ receipt_no: 'SALE-000002' });
  });

  test('a person who is switched off, or whose sign-in has expired, is signed out at the next request', async () => {
    await kiosk.signIn('cashier');
    await main.call('users.setActive', { user_id: desk.personId('cashier'), active: false });
    // Signing in raises this event as well, so the test counts from here and expects exactly one
    // more.
    const heard = kiosk.heard('event.sessionExpired').length;
    await expect(kiosk.call('products.list', {})).rejects.toMatchObject({ code: 'unauthenticated' });
    expect(kiosk.heard('event.sessionExpired')).toHaveLength(heard + 1);
    await main.call('users.setActive', { user_id: desk.personId('cashier'), active: true });
    // Being switched on again doesn't revive the old session; the cashier has to sign in anew.
    expect(await whoIsAt(kiosk)).toBeNull();

    await kiosk.signIn('manager');
    // A day and an hour later the sign-in still holds. The next jump starts from here, so it ends
    // 31 days and one hour after the sign-in.
    vi.setSystemTime(Date.now() + 25 * 3_600_000);
    expect(await whoIsAt(kiosk)).toBe('manager');
    vi.setSystemTime(Date.now() + 30 * 24 * 3_600_000);
    expect(await whoIsAt(kiosk)).toBeNull();
    // The kiosk drops its own copy of the session too, not just the main till.
    expect(kiosk.app.session).toBeNull();
  });

  test('a sign-in outlasts a restart of the main till; a sign-out while it is away holds', async () => {
    await kiosk.signIn('cashier');
    await main.restart();
    await expect.poll(() => whoIsAt(kiosk).catch(() => 'away')).toBe('cashier');

    main.link.stop();
    // The main till can't be told now, so the kiosk ends the session on its side and the sign-out
    // has to succeed all the same.
    await kiosk.call('auth.logout');
    expect(kiosk.app.session).toBeNull();
    await main.restart();
    await kiosk.connected();
    // The main till is back and may still know the old sign-in, but the kiosk must not return to
    // it.
    expect(await whoIsAt(kiosk)).toBeNull();
  });

  test("eight wrong passwords or supervisor's PINs lock that till's sign-ins for five minutes", async () => {
    await kiosk.signIn('cashier');
    const authorize = (pin: string) => kiosk.call('auth.authorize', { permission: 'sale.void', pin });
    // Four rounds with one wrong PIN and one wrong password each make eight failures. Both kinds
    // count together; counted apart, neither would have got beyond four.
    for (let i = 0; i < 4; i++) {
      await expect(authorize('9999')).rejects.toMatchObject({ code: 'invalid_credentials' });
      await expect(
        kiosk.call('auth.loginPassword', { username: 'owner', password: 'guess' }),
      ).rejects.toThrow();
    }
    const locked = { code: 'too_many_attempts', params: { minutes: 5 } };
    // This is the right PIN, and the manager's sign-in below is right as well. Both are refused
    // because the lock comes before the check.
    await expect(authorize('2222')).rejects.toMatchObject(locked);
    await expect(kiosk.signIn('manager')).rejects.toMatchObject(locked);
    // The lock stops new sign-ins, not the person who is already at the till.
    expect(await whoIsAt(kiosk)).toBe('cashier');
    vi.setSystemTime(Date.now() + 301_000);
    await kiosk.signIn('manager');
  });

  test("a supervisor's approval serves only at the till where it was given", async () => {
    // The same cashier at both tills, so that the till is the only difference between the two
    // attempts to void.
    await Promise.all([kiosk.signIn('cashier'), main.signIn('cashier')]);
    await kiosk.call('cash.openShift', { opening_float: 0 });
    const { id } = await sellAtKiosk();
    const approver = await kiosk.call('auth.authorize', { permission: 'sale.void', pin: '2222' });
    const request = { id, reason: 'Rung up by mistake', authorized_by: approver.id };
    // Tried at the wrong till first: the refusal must not use up the approval, or the kiosk's own
    // attempt after it would fail.
    await expect(main.call('sales.void', request)).rejects.toMatchObject({ code: 'authorization_required' });
    await kiosk.call('sales.void', request);
  });
});

test("a burst of another till's writes is announced twice, while a till hears each of its own", async () => {
  // Other changes are announced as well, so just those that mention brands are counted.
  const announced = () =>
    kiosk.heard('event.dataChanged').filter((change) => JSON.stringify(change).includes('brands'));
  await kiosk.signIn('owner');
  // These come from the main till in one go, without a pause: five broadcasts become two events at
  // the kiosk.
  for (let i = 0; i < 5; i++) main.link.platform.broadcast('event.dataChanged', { channel: 'brands.delete' });
  await expect.poll(announced).toHaveLength(2);
  for (const name of ['Acme', 'Bolt', 'Crest']) await kiosk.call('brands.save', { name });
  // The two from before plus one for each of the three brands. Had the kiosk's own writes been
  // gathered like the others, fewer than five would arrive.
  await expect.poll(announced).toHaveLength(5);
});

describe('devices', () => {
  function recordPrinting(till: MainTill | NewTill): string[] {
    const done: string[] = [];
    // `push` returns the new length, which is at least 1, so `ok` is true and the entry is
    // recorded in the same expression.
    const record = (what: string) => ({ ok: done.push(what) > 0, message: '' });
    till.platform.print = async ({ profile }) => record(`print on ${profile?.name}`);
    till.platform.openCashDrawer = async ({ name }) => record(`drawer of ${name}`);
    return done;
  }

  test('each till prints its receipts on its own printer and opens its own drawer', async () => {
    const [atMain, atKiosk] = [recordPrinting(main), recordPrinting(kiosk)];
    await kiosk.signIn('owner');
    // A USB printer belongs to the computer at which it is saved, here the kiosk.
    await kiosk.call('settings.savePrinter', {
      name: 'Kiosk roll',
      kind: 'receipt',
      connection: 'usb',
      address: 'Roll',
    });
    await kiosk.call('cash.openShift', { opening_float: 0 });
    const { id } = await sellAtKiosk();
    await kiosk.call('sales.print', { id });
    // The cash sale opens the drawer during checkout, so it stands before the receipt, which is
    // printed on request.
    expect([atMain, atKiosk]).toEqual([[], ['drawer of Kiosk roll', 'print on Kiosk roll']]);
    await main.call('sales.print', { id });
    expect(atMain).toEqual(['print on Front Desk Printer']);

    const printer_profile_id = desk.value(`SELECT id FROM printer_profiles WHERE name = 'Kiosk roll'`);
    // Asked for at the main till, but the printer hangs on the kiosk, so the job crosses the link
    // and becomes the third entry there.
    await main.call('sales.print', { id, printer_profile_id });
    expect(atKiosk).toHaveLength(3);
    const otherCounters = async (till: MainTill | NewTill) =>
      (await till.call('printing.printers')).profiles.flatMap(({ computer }) => computer ?? []);
    // `computer` is set for printers of another counter. The main till's own entries have none and
    // drop out in the `flatMap`, and likewise at the kiosk.
    expect([await otherCounters(main), await otherCounters(kiosk)]).toEqual([['Kiosk'], ['Counter']]);
    // The printer never answers and the link breaks while it works. The first job was handed over,
    // so nobody knows whether paper came out; the second finds no till at all. The two messages
    // have to tell these cases apart.
    kiosk.platform.print = () => new Promise(() => kiosk.link.stop());
    await main.call('sales.print', { id, printer_profile_id });
    await main.call('sales.print', { id, printer_profile_id });
    const failures = shop.db
      .prepare(`SELECT * FROM print_job_targets WHERE status = 'failed' ORDER BY id`)
      .all();
    expect(failures.map(({ error_message }) => error_message)).toEqual([
      'Kiosk roll did not say in time that it is done. The paper may have come out all the same: look before you print again.',
      'Kiosk, which has the printer, is not reachable.',
    ]);
  });

  test('a linked till chooses a network printer for its receipts and drawer, and the main till keeps its own', async () => {
    const atMain = recordPrinting(main);
    // No printer stands at the address used below, so the probe is answered here.
    shop.platform.probePrinter = async () => ({ ok: true, code: 'reachable', address: null, message: '' });
    await kiosk.signIn('owner');
    const network = { connection: 'network', address: '10.0.0.9' } as const;
    await kiosk.call('settings.savePrinter', { ...network, kind: 'a4', name: 'Office' });
    const printers = await kiosk.call('settings.savePrinter', { ...network, kind: 'receipt', name: 'Roll' });
    const [office, printer_profile_id] = ['Office', 'Roll'].map(
      (name) => printers.find((printer) => printer.name === name)!.id,
    );
    await main.call('settings.update', { receipt: { printer_profile_id: office } });
    // One update with two fates: the printer is the kiosk's own choice, while the footer belongs
    // to the shop and reaches both tills.
    const chosen = await kiosk.call('settings.update', { receipt: { printer_profile_id, footer: 'Thanks' } });
    const shown = [chosen, await kiosk.call('app.bootstrap'), await main.call('app.bootstrap')];
    // The rows are the kiosk's answer, the kiosk's bootstrap and the main till's bootstrap. The
    // main till still has Office but shows the new footer.
    expect(shown.map(({ settings: { receipt } }) => [receipt.printer_profile_id, receipt.footer])).toEqual([
      [printer_profile_id, 'Thanks'],
      [printer_profile_id, 'Thanks'],
      [office, 'Thanks'],
    ]);

    await kiosk.call('cash.openShift', { opening_float: 0 });
    const { id } = await sellAtKiosk();
    await kiosk.call('sales.print', { id });
    await main.call('sales.print', { id });
    // All three were done by the main till, since it drives the network printers. The kiosk's sale
    // used Roll for drawer and receipt, and the main till's own print went to Office.
    expect(atMain).toEqual(['drawer of Roll', 'print on Roll', 'print on Office']);
  });

  test("the main till drives network printers and its own for a linked till; a preview opens where it's asked for", async () => {
    const [atMain, atKiosk] = [recordPrinting(main), recordPrinting(kiosk)];
    shop.platform.probePrinter = async () => ({ ok: true, code: 'reachable', address: null, message: '' });
    await kiosk.signIn('owner');
    await kiosk.call('settings.savePrinter', {
      name: 'Hall',
      kind: 'receipt',
      connection: 'network',
      address: '10.0.0.9',
    });
    await kiosk.call('settings.savePrinter', { name: 'Screen', kind: 'receipt', connection: 'preview' });
    // One printer of each sort, all tested from the kiosk: on the network, at the main till, and a
    // preview on the screen. The last has to appear where the person sits.
    for (const name of ['Hall', 'Front Desk Printer', 'Screen']) {
      const printer_profile_id = desk.value('SELECT id FROM printer_profiles WHERE name = ?', name);
      await kiosk.call('settings.testPrint', { printer_profile_id });
    }
    expect([atMain, atKiosk]).toEqual([
      ['print on Hall', 'print on Front Desk Printer'],
      ['print on Screen'],
    ]);
  });

  test("the customer display and the kitchen window are each till's own", async () => {
    // `kds.openWindow` is a local channel, so it is the kiosk's program that needs a way to open
    // the window, not the main till's.
    kiosk.app.openKdsWindow = () => {};
    await kiosk.signIn('owner');
    expect(await kiosk.call('kds.openWindow')).toEqual({ opened: true });
    await kiosk.call('display.push', { state: 'idle' });
    await main.call('display.push', { state: 'idle' });
    // Serves as a marker. Once this change has reached the kiosk, a display event sent across
    // before it would have arrived too, so the counts below are final.
    await main.call('brands.save', { name: 'Acme' });
    await expect.poll(() => kiosk.heard('event.dataChanged')).toContainEqual({ channel: 'brands.save' });
    expect([main.heard('event.display').length, kiosk.heard('event.display').length]).toEqual([1, 1]);
    // Goes past the kiosk's own sorting, which would have answered a `lan.` channel locally. The
    // main till must refuse it as unknown, or a linked till could open a pairing there.
    const smuggled = await kiosk.link.client!.invoke('lan.startPairing', null);
    expect(smuggled).toMatchObject({ ok: false, error: { code: 'unknown_channel' } });
  });

  test('an upload is fetched from the main till, but no staff document and nothing outside the folder', async () => {
    const { uploads, userData } = shop.platform.paths;
    mkdirSync(uploads, { recursive: true });
    // Each file holds its own name, so the content shows further down which one was copied. The
    // blank in the first name has to survive the way through the request.
    for (const name of ['tea 1.png', 'hr-contract.pdf']) writeFileSync(join(uploads, name), name);
    writeFileSync(join(userData, 'secret.txt'), 'secret');
    expect(await kiosk.link.fetchUpload('tea 1.png')).toBe(true);
    // The staff document does exist in the folder, yet it gets the same 404 as a file that is
    // missing. The answer comes in pieces and has to be read for the error to show.
    for (const name of ['hr-contract.pdf', '../secret.txt', '..', 'missing.png'])
      await expect(Array.fromAsync(kiosk.link.client!.asset(name))).rejects.toThrow('404');
    const kept = kiosk.platform.paths.uploads;
    expect(readdirSync(kept).map((name) => readFileSync(join(kept, name), 'utf8'))).toEqual(['tea 1.png']);
  });

  test("a chosen file's name leads nowhere, and its copy goes with the request", async () => {
    const hub = { base: shop.platform, connectionFor: () => undefined } as never;
    // Stands for a till that answers with a path instead of a plain name, which a file dialog
    // would not give.
    const till = { call: async () => ({ name: '../../evil.png', data: Buffer.of(1) }) };
    const adapter = platformFor(hub, { name: 'Kiosk' } as never, till as never);
    // The copy lives as long as the request around it, so its path is only good inside this
    // callback.
    const path = await asRequest(
      async () => (await adapter.chooseFile({ extensionLabel: '', extensions: [] }))!,
    );
    // The folders are cut off and a number is put in front of the name. The file is already gone,
    // because the request has ended.
    expect([basename(path), existsSync(path)]).toEqual([expect.stringMatching(/^\d+-evil\.png$/), false]);
  });

  test('a large export is saved at the linked till, a large video is taken from there', async () => {
    await kiosk.signIn('owner');
    const id = await desk.customer();
    // 52 million characters, written directly to the database so that the way in plays no part in
    // the test.
    const notes = 'x'.repeat(52_000_000);
    shop.db.prepare('UPDATE customers SET notes = ? WHERE id = ?').run(notes, id);
    const saved = join(kiosk.platform.paths.userData, 'customer.json');
    kiosk.platform.saveFile = async ({ contents }) => {
      await writeFile(saved, contents);
      return { path: saved };
    };
    expect(await kiosk.call('customers.exportData', { id })).toEqual({ path: saved });
    // Compared first and then checked for true, so a failure prints one word and not two texts of
    // this size.
    expect(JSON.parse(readFileSync(saved, 'utf8')).customer.notes === notes).toBe(true);

    // On a busy computer the connection may break over a file of this size.
    await kiosk.connected();
    // 26,214,400 bytes, which base64 turns into about 35 million characters for the request.
    const film = Buffer.alloc(25 * 1024 * 1024, 'film');
    const stored = await kiosk.call('display.storeMedia', {
      name: 'film.mp4',
      kind: 'video',
      data: film.toString('base64'),
    });
    // The request stored the film at the main till. The kiosk gets its own copy by fetching it,
    // and that copy must match byte for byte.
    expect(await kiosk.link.fetchUpload(basename(stored.path))).toBe(true);
    const [kept] = readdirSync(kiosk.platform.paths.uploads);
    expect(readFileSync(join(kiosk.platform.paths.uploads, kept!)).equals(film)).toBe(true);
  });

  test('what a linked till refuses is said in its own words', async () => {
    await kiosk.signIn('owner');
    const picture = join(kiosk.platform.paths.userData, 'poster.png');
    // Big enough that the kiosk turns it down itself, with a message the person can act on.
    writeFileSync(picture, Buffer.alloc(40_000_000));
    kiosk.platform.chooseFile = async () => picture;
    await expect(kiosk.call('app.selectImage', {})).rejects.toMatchObject({ key: 'errors.lan.too_large' });
    // This error arises at the kiosk in the middle of a request that the main till is carrying
    // out. It travels there as a refusal and comes back with the answer, and its code must survive
    // both ways.
    kiosk.platform.saveFile = async () => {
      throw new AppError('not_writable', msg('errors.not_writable'));
    };
    const id = await desk.customer();
    await expect(kiosk.call('customers.exportData', { id })).rejects.toMatchObject({ code: 'not_writable' });
    // A refusal is an ordinary answer: the live connection must not break over it.
    expect(kiosk.link.status().connected).toBe(true);
  });

  test("a linked till says that the main till's disk is full, and still shows what is stored", async () => {
    await kiosk.signIn('cashier');
    // Makes updates of these tables fail as on a full disk. If noting something about the till or
    // the person were allowed to stop a request, even the list below would fail.
    for (const table of ['lan_devices', 'users', 'customers'])
      shop.db.exec(`CREATE TRIGGER full_${table} BEFORE UPDATE ON ${table}
        BEGIN SELECT RAISE(FAIL, 'database or disk is full'); END`);
    // An insert still works, because the triggers fire on updates alone.
    const id = await desk.customer({ name: 'Amina' });
    vi.setSystemTime(Date.now() + 120_000);
    expect((await kiosk.call('customers.list', {})).total).toBe(1);
    await expect(kiosk.call('customers.save', { id, name: 'Ada' })).rejects.toMatchObject({
      code: 'disk_full',
    });
  });

  test("background work that a linked till's request restarts stays the main till's", async () => {
    const devices: string[] = [];
    // Notes for which device the job was started. During a request from the kiosk `platform()`
    // speaks for the kiosk, and the restart must not pick that up.
    const job = { name: 'Probe', start: () => devices.push(platform().deviceId()), stop() {} };
    shop.app.background.start([{ job, onLinkedTill: false, restartOnSettingsChange: true }], {
      linkedTill: false,
    });
    // Registered before the steps that may fail, so the job is stopped in any case.
    onTestFinished(() => shop.app.background.stop());
    await kiosk.signIn('owner');
    await kiosk.call('settings.update', { receipt: { copies: 2 } });
    // One entry from the start above and one from the restart after the settings changed, both for
    // the main till.
    expect(devices).toEqual([shop.platform.deviceId(), shop.platform.deviceId()]);
  });

  test("reminders that a linked till sends off leave the shop's automatic messages to the main till", async () => {
    await kiosk.signIn('owner');
    await kiosk.call('settings.update', { credit: { reminders: { enabled: true, channels: ['email'] } } });
    await kiosk.call('notifications.saveTransport', mailSetUp(25));
    // Does nothing when asked to flush, so the test doesn't depend on a mail server answering.
    shop.app.notificationCenter = { flushSoon() {} } as never;
    await kiosk.call('receivables.runReminders');
    const sender = desk.value(
      `SELECT value ->> '$.email.device_id' FROM settings WHERE key = 'messages.automatic_senders'`,
    );
    // The kiosk asked for the run, but if it were entered as the sender, the automatic messages
    // would hang on a till that may be switched off.
    expect(sender).toBe(shop.platform.deviceId());
  });

  test('a restore asked for on a linked till restarts the main till, which keeps its links', async () => {
    const restarted: string[] = [];
    // The restarts are just noted, which also shows which of the two computers was told to.
    shop.platform.restart = () => restarted.push('main');
    kiosk.platform.restart = () => restarted.push('kiosk');
    kiosk.platform.confirm = async () => true;
    await kiosk.signIn('owner');
    const { path, device_id } = await kiosk.call('backup.create', {});
    expect(device_id).toBe(shop.platform.deviceId());
    // What has to outlast the restore: the paired tills with their revocations, and the link
    // settings without the hub's secret.
    const links = () =>
      shop.db
        .prepare(
          `SELECT name, revoked_at, (SELECT json_remove(value, '$.hub_secret') FROM settings WHERE key = 'lan') AS lan
           FROM lan_devices`,
        )
        .all();
    // Since the copy was made.
    shop.db.exec(`INSERT INTO lan_devices (device_id, name, key_protected, paired_at, revoked_at)
      VALUES ('stolen', 'Tablet', x'00', '2026-01-01', '2026-01-02')`);
    // Read after the tablet was added, so the restored copy lacks that row. Without it the main
    // till would no longer know that the tablet was shut out.
    const before = links();
    // The main till goes down over this request, so an answer may never come. The outcome is read
    // from `restarted` and the database instead.
    await kiosk.call('backup.restore', { path }).catch(() => {});
    await expect.poll(() => restarted).toEqual(['main']);
    // The restore put another file in place, so the database is opened anew. `links()` reads
    // `shop.db` at each call and sees the new one.
    shop.db = openDatabase(shop.platform.paths.database);
    expect(links()).toEqual(before);
    expect(shop.db.prepare(`SELECT value FROM sync_state WHERE key = 'device.self'`).get()).toEqual({
      value: shop.platform.deviceId(),
    });
  });
});
