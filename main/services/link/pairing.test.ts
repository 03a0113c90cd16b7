/*
 * Plays a main till and a new till against each other over the loopback address and checks how the
 * link between them is made, kept and ended. Before each test the main till starts serving a shop,
 * and an unlinked till called Kiosk opens with a database of its own. A link takes a fixed order
 * of calls: the main till issues a code, the new till sends it with `lan.link`, and after a
 * restart it works as a linked till. `connected()` is awaited after that restart because the live
 * connection comes up in the background.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { isMadeHere } from '../../db/madeHere.ts';
import {
  freePort,
  type MainTill,
  type NewTill,
  openNewTill,
  startLink,
  startMainTill,
  until,
} from '../../testing/linkedTills.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { startWiretap } from '../../testing/wiretap.ts';
import { computerNames } from '../settings/computerNames.ts';
import { linkToHub } from './client/linkToHub.ts';
import { readLan, writeLan } from './linkSettings.ts';

let shop: Shop;
let main: MainTill;
let till: NewTill;

beforeEach(async () => {
  // Both tills get the same port, picked anew here, so `lan.discover` can find this main till and
  // does not depend on a port that something else may use.
  const discoveryPort = await freePort();
  shop = openShop();
  main = await startMainTill(shop, discoveryPort);
  till = await openNewTill('Kiosk', discoveryPort);
});
afterEach(() => {
  // Some tests set the system time. Left as it is, it would make codes of the next test look
  // expired.
  vi.useRealTimers();
  main.link.stop();
  till.close();
  shop.close();
});

/**
 * The default port is read at each call, since `main` is replaced before each test.
 */
const link = (code: string, port = main.port) => till.call('lan.link', { address: '127.0.0.1', port, code });
const newCode = async () => (await main.call('lan.startPairing')).code;
/**
 * A fixed wrong code could by chance be the right one: if the code is 000000 this gives 000001,
 * otherwise 000000.
 */
const otherThan = (code: string) => (code === '000000' ? '000001' : '000000');

test('a new till finds the main till, pairs with its code once, and works there after a restart', async () => {
  // Kept from before the link, to compare `restored_at` with afterwards.
  const before = await till.call('app.bootstrap');
  const found = await till.call('lan.discover');
  expect(found).toMatchObject([{ name: 'Counter', port: main.port, version: shop.platform.version }]);
  const code = await newCode();
  // Blanks around a typed code do no harm. The answer already says client, while the till goes on
  // running as before until it restarts.
  expect(await link(` ${code} `)).toMatchObject({
    mode: 'client',
    restart_required: true,
    link: { hub_name: 'Counter' },
  });
  // Success closes the pairing, so the same code fails as closed and not as wrong.
  await expect(link(code)).rejects.toMatchObject({ code: 'lan_pairing_closed' });

  await till.restart();
  await till.connected();
  const linked = await till.call('app.bootstrap');
  expect(linked).toMatchObject({
    onboarded: true,
    organization: { name: 'Corner Shop' },
    session: null,
    device_id: till.platform.deviceId(),
    lan: { mode: 'client', connected: true, hub_name: 'Counter' },
  });
  // Or the goods of a cart from before the link would be sold as others that have their ids here.
  expect(linked.restored_at).not.toBe(before.restored_at);
  expect(await till.call('lan.restart')).toEqual({ restarting: false });
  expect(await main.call('lan.status')).toMatchObject({
    pairing: null,
    devices: [{ name: 'Kiosk', connected: true }],
  });
  // For the other computers of the business.
  expect(Object.values(computerNames(shop.db)).sort()).toEqual(['Counter', 'Kiosk']);
});

test('a linked till follows its main till to another address', async () => {
  await link(await newCode());
  await till.restart();
  await till.connected();
  const port = await freePort();
  await main.call('lan.setMode', { mode: 'server', port });
  // `link` is the saved link out of the status here and hides the helper of that name.
  const moved = () => till.call('lan.status').then(({ link }) => link?.port);
  await until(async () => (await moved()) === port, 'the till has found it');
  // The saved port says where the till will look, not that it has got through, so the connection
  // is awaited as well.
  await till.connected();
  expect((await till.call('app.bootstrap')).organization).toMatchObject({ name: 'Corner Shop' });

  // A second restart shows that the new port was stored and not merely held in memory.
  await till.restart();
  await till.connected();
});

test('wrong codes count down and close the pairing, and so does time', async () => {
  const code = await newCode();
  // The first wrong code leaves 4 tries, the fourth leaves 1. The fifth closes the pairing, after
  // which the right code is refused too.
  for (const left of [4, 3, 2, 1])
    await expect(link(otherThan(code))).rejects.toMatchObject({ params: { left } });
  await expect(link(otherThan(code))).rejects.toMatchObject({ key: 'errors.lan.wrong_code_closed' });
  await expect(link(code)).rejects.toMatchObject({ code: 'lan_pairing_closed' });

  const late = await newCode();
  // 301 seconds is one second more than five minutes. Just the clock is moved; timers keep
  // running, so requests are still answered.
  vi.setSystemTime(Date.now() + 301_000);
  await expect(link(late)).rejects.toMatchObject({ code: 'lan_pairing_closed' });
  expect((await main.call('lan.status')).devices).toEqual([]);
});

test('a till links to nothing that is not a main till of its version which knows the code', async () => {
  const code = await newCode();
  await expect(link(code, await freePort())).rejects.toMatchObject({ code: 'lan_unreachable' });
  // Called directly, because `lan.link` has no field for a version and this request has to claim
  // an old one.
  const request = { address: '127.0.0.1', port: main.port, code, deviceId: 'd', deviceName: 'Old' };
  await expect(linkToHub({ ...request, version: '0.9.0' })).rejects.toMatchObject({
    code: 'lan_version_mismatch',
  });

  // The tap stands between the till and the main till, and `replaceAnswer` decides what the till
  // gets to read.
  const tap = await startWiretap(main.port);
  tap.replaceAnswer = () => '{"product":"router"}';
  await expect(link(code, tap.port)).rejects.toMatchObject({ code: 'lan_not_a_till' });
  // For pairing, the tap hands the till's own proof back to it. An end that knows the code could
  // work out its own, so an echo proves nothing. Other paths keep the real answer, or the till
  // would give up before it got to pairing.
  tap.replaceAnswer = ({ path, body }) =>
    path === '/lan/pair'
      ? JSON.stringify({ device_ref: 1, proof: JSON.parse(body).proof })
      : tap.exchanges.at(-1)!.answer;
  await expect(link(code, tap.port)).rejects.toMatchObject({ code: 'lan_wrong_hub' });
  tap.close();
  expect((await till.call('lan.status')).mode).toBe('standalone');
});

test('pairing again, like unlinking, puts the former pairing out at once', async () => {
  await link(await newCode());
  await till.restart();
  await till.connected();
  await till.signIn('owner');
  // The owner has to be signed in, since this till is already linked and `lan.link` changes that
  // link.
  expect((await link(await newCode())).restart_required).toBe(true);
  // The second pairing replaces the key on the main till at once, while the till still runs with
  // the first one. Until it restarts, its requests are refused.
  await expect(till.call('app.bootstrap')).rejects.toMatchObject({ code: 'lan_unlinked' });
  const { devices } = await main.call('lan.status');
  // One row, not two: the same computer takes over its former entry.
  expect(devices).toMatchObject([{ name: 'Kiosk', connected: false }]);

  await till.restart();
  await till.connected();
  await main.call('lan.unlinkDevice', { id: devices[0]!.id });
  await expect(till.call('app.bootstrap')).rejects.toMatchObject({ code: 'lan_unlinked' });
  // The status arrives as an event, apart from the refused request, so it is polled for.
  await expect
    .poll(() => till.heard('event.lanStatus').at(-1))
    .toMatchObject({ connected: false, problem: { key: 'errors.lan.unlinked' } });
});

test('only managers see the code and change the link, also on a linked till that was never set up', async () => {
  await link(await newCode());
  await till.restart();
  await till.connected();
  // Opens a pairing again, so that there is a code to hide. Otherwise `pairing` would be null for
  // anybody.
  await newCode();
  for (const at of [main, till]) {
    await at.signIn('cashier');
    expect((await at.call('lan.status')).pairing).toBeNull();
    await expect(at.call('lan.startPairing')).rejects.toMatchObject({ code: 'forbidden' });
    await expect(at.call('lan.unlink')).rejects.toMatchObject({ code: 'forbidden' });
    await at.call('auth.logout');
    await expect(at.call('lan.setMode', { mode: 'standalone' })).rejects.toMatchObject({
      code: 'unauthenticated',
    });
  }

  // People sign in against the main till's database. With that till away nobody could, so
  // `lan.unlink` has to work without a session, or the till would be stuck in its link.
  main.link.stop();
  await expect(till.call('app.bootstrap')).rejects.toMatchObject({ code: 'lan_unreachable' });
  expect(await till.call('lan.unlink')).toMatchObject({
    mode: 'standalone',
    link: null,
    restart_required: true,
  });
});

test('a till of another version is told so, and can be updated or leave although nobody can sign in', async () => {
  await link(await newCode());
  await till.restart();
  await till.connected();
  await main.call('settings.update', { update_channel: 'beta' });
  // `updates.status` is answered by the till itself, so the main till's channel must have reached
  // it first.
  await till.call('app.bootstrap');
  expect(await till.call('updates.status')).toMatchObject({ channel: 'beta' });
  const [major, minor] = till.platform.version.split('.');
  // A different patch number still fits, a different major or minor does not: beside 1.4.2, 1.4.99
  // would pass and 9.9.0 would not.
  expect([`${major}.${minor}.99`, '9.9.0'].map((version) => till.link.fitsMainTill(version))).toEqual([
    true,
    false,
  ]);
  await expect(till.call('updates.install')).rejects.toMatchObject({ code: 'unauthenticated' });
  Object.assign(till.platform, { version: '9.9.0' });
  await till.restart();
  await till.connected();
  await expect(till.signIn('owner')).rejects.toMatchObject({
    code: 'lan_version_mismatch',
    params: { mine: '9.9.0' },
  });
  expect(till.link.updateChannel).toBe('beta');
  // While the versions matched, 9.9.0 was turned down. Now that they differ, even 10.0.0 is let
  // through.
  expect(till.link.fitsMainTill('10.0.0')).toBe(true);
  // Not supported on this platform, but the request got past the sign-in check that stopped it
  // above.
  expect(await till.call('updates.install')).toMatchObject({ supported: false });
  expect((await till.call('lan.unlink')).mode).toBe('standalone');
});

test('a main till with paired tills is not linked, nor a till with unsent changes without asking', async () => {
  const other = openShop({ modules: ['sync'] });
  await other.call('settings.update', { sync: { enabled: true, server_url: 'https://sync.example' } });
  // This change has no way to the cloud service here, so it stays unsent and makes the link ask
  // for `force`.
  await other.call('brands.save', { name: 'Acme' });
  const trading = await startLink(other);
  await trading.signIn('owner');
  const request = { address: '127.0.0.1', port: main.port, code: await newCode() };
  await expect(trading.call('lan.link', request)).rejects.toMatchObject({ code: 'lan_unsynced' });
  // The same code still works: the refusal above came before it was used up.
  expect((await trading.call('lan.link', { ...request, force: true })).mode).toBe('client');
  other.close();
  await expect(main.call('lan.link', request)).rejects.toMatchObject({ code: 'lan_is_server' });
});

test('what a till did before, at and after its main till is put right by one of the two computers', async () => {
  const own = openShop();
  const trading = await startLink(own);
  const openShift = async (at: typeof trading) => {
    await at.signIn('cashier');
    return (await at.call('cash.openShift', { opening_float: 0 })).device_id!;
  };
  // The answers come in the order own computer, main till: [false, true] means that the main till
  // alone claims the id.
  const isClaimed = (id: string) => [own, shop].map((computer) => isMadeHere(computer.ctx(), id));
  await trading.signIn('owner');
  const { id: before } = await trading.call('cash.openShift', { opening_float: 0 });
  await trading.call('lan.link', { address: '127.0.0.1', port: main.port, code: await newCode() });
  await trading.restart();
  await trading.connected();
  expect(isClaimed(await openShift(trading))).toEqual([false, true]);

  await trading.signIn('owner');
  await trading.call('lan.unlink');
  await trading.restart();
  expect(isClaimed(await openShift(trading))).toEqual([true, false]);
  await trading.signIn('owner');
  // The shift from before the link stayed open in the till's own database and is the owner's
  // current one again.
  expect((await trading.call('cash.currentShift')).shift).toMatchObject({ id: before });
  trading.link.stop();
  own.close();
});

test('a port that is taken is reported, and saving again tries again', async () => {
  const taken = await till.call('lan.setMode', { mode: 'server', port: main.port });
  expect(taken).toMatchObject({
    restart_required: false,
    status: { connected: false, problem: { key: 'errors.lan.port_in_use' } },
  });
  // The mode is saved as server, but without a listener no till could reach it to pair.
  await expect(till.call('lan.startPairing')).rejects.toMatchObject({ code: 'lan_not_server' });
  await main.call('lan.setMode', { mode: 'standalone' });
  // Sent together on purpose: if both opened a listener, the second would find the port taken by
  // the first.
  const twice = await Promise.all([1, 2].map(() => till.call('lan.setMode', { mode: 'server' })));
  expect(twice).toMatchObject([1, 2].map(() => ({ status: { connected: true, problem: null } })));
});

test('keys from another computer stop no start', async () => {
  await link(await newCode());
  // Replaces the key and keeps the rest of the link, as if the database had come from a computer
  // whose keys cannot be read here.
  writeLan(till.app.db, { link: { ...readLan(till.app.db, till.platform).link!, key: 'AAAA' } });
  await till.restart();
  // The till starts alone instead of failing, and `status()` tells the mode that is running.
  expect(till.link.status().mode).toBe('standalone');

  writeLan(shop.db, { hub_secret: 'AAAA' });
  await main.restart();
  expect(main.link.status()).toMatchObject({ connected: true, devices: 1 });
});
