/*
 * Follows messages out of the program to a local HTTP server and a local mail server, and checks
 * what arrived there. The shop already holds one sale when the program starts; the second test
 * voids it to set off an alert. That test also goes from a refused password to a working one, so
 * the same queued message is first seen failing and then sent.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { signature } from '../main/services/webhooks/signing.ts';
import { startHttpServer, type TestServer } from '../main/testing/httpServer.ts';
import { MAIL_PASSWORD, type MailServer, startMailServer } from '../main/testing/mailServer.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;
let mail: MailServer;
let receiver: TestServer;
let saleId: number;
beforeAll(async () => {
  [mail, receiver] = await Promise.all([startMailServer(), startHttpServer((_, response) => response.end())]);
  shop = openShop();
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  // Sold through the shop directly, before the program opens it; only the id is needed later, for
  // the void.
  saleId = (await till.sell([till.line(await till.product())], [till.pay('cash', 1000)])).sale.id;
  program = await startProgram({ shop });
  window = await program.window();
  await window.signIn();
});
afterAll(async () => {
  await Promise.all([program?.close(), mail?.close(), receiver?.close()]);
  shop?.close();
});

test('a webhook is added, shows its secret once and receives a signed test', async () => {
  await window.open('/settings/webhooks');
  await window.press('Add webhook');
  await window.fill('Web address *', receiver.url);
  await window.press('Add');
  await window.sees('shown only this once');
  const secret = await window.page.$eval('.webhook-secret', (code) => code.textContent);
  await window.press('Done');
  await window.press('Send test');
  await vi.waitFor(() => expect(receiver.requests).toHaveLength(1), 30_000);
  const { headers, body } = receiver.requests[0]!;
  const signed = String(headers['x-zvl-signature']);
  // The signature is worked out again from the secret that the page showed, the digits after t= in
  // the header, and the body as it came. Another secret or a changed body would give another
  // result.
  expect(signed).toBe(signature(secret, /t=(\d+)/.exec(signed)![1]!, String(body)));
  expect(await window.page.content()).not.toContain(secret);
});

test('the owner sets up the mail server, sends a test, and hears of a voided sale by e-mail', async () => {
  await window.open('/settings/notifications');
  await window.press('Send email through this server');
  await window.fill('Mail server', '127.0.0.1');
  await window.fill('Port', String(mail.port));
  await window.fill('Username', 'shop');
  await window.fill('Password', 'wrong');
  await window.fill('From address', 'shop@example.com');
  await window.press('Save email');
  await window.sees('A password is saved');
  await window.fill('To *', 'ada@example.com');
  await window.press('Send test');
  // The test message stays queued after the refusal, which is what "Retry now" sends once the
  // password is right.
  await window.sees('535 Wrong password (1 attempt)');

  await window.fill('Password', MAIL_PASSWORD);
  await window.press('Save email');
  // The form loses its mark once it counts as saved. Looking at the field earlier could catch the
  // password that was just typed.
  await window.page.waitForFunction(`!document.querySelector('form[data-changed]')`);
  expect(await window.page.evaluate(`document.querySelector('[name=secret]').value`)).toBe('');
  await window.press('Retry now');
  await window.sees('1 message was sent.');

  await window.press('Send alerts by email');
  // Without "Add": saving it means it.
  await window.fill('Email addresses', ' owner@example.com ');
  await window.press('Save changes');
  await window.sees('Notification settings saved');
  await window.ask('sales.void', { id: saleId, reason: 'Rung up twice', authorized_by: shop.ctx().user!.id });

  // A start runs a cycle at once, which saves waiting for the next minute.
  await program.restart();
  await vi.waitFor(() => expect(mail.received).toHaveLength(2), 30_000);
  // The retried test message was delivered before the restart, so it comes first. The spaces typed
  // around the owner's address are gone by now.
  expect(mail.received.map(({ to, parsed }) => [to[0], parsed.subject])).toEqual([
    ['ada@example.com', 'Test message from Corner Shop'],
    ['owner@example.com', 'Sale SALE-000001 was voided'],
  ]);
  expect(program.log()).not.toContain(MAIL_PASSWORD);
});
