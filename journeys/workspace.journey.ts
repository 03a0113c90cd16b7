/*
 * Signs people in to a business as they would on the web, with the web host played by a script
 * inside the page. That script answers for the business code and the owner's account, while the
 * session itself is the program's. Each test gets its own program and window from `openInBrowser`,
 * so nothing carries over between them.
 */
import { expect, onTestFinished, test } from 'vitest';
import { openShop, SHOP_PASSWORD, type Shop } from '../main/testing/shop.ts';
import { startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

/** Plays a web host that keeps one business, whose owner has two-step codes switched on. */
const WEB_HOST = `{
  const business = { org_code: '123456', business_name: 'Corner Shop' };
  const refuse = (code, message) => Promise.reject({ code, message });
  window.workspace = {
    current: async () => ({ gateway: true, workspace: null }),
    open: async (code) => (code === business.org_code ? business : refuse('workspace_unknown_org_code', 'No business has that code')),
    async signIn({ email, password, code }) {
      if (password !== 'secret') return refuse('workspace_invalid_credentials', 'Wrong email or password');
      return code ? { ...business, email } : refuse('workspace_mfa_required', 'A code is needed');
    },
    signOut: () => pos.invoke('auth.logout').catch(() => {}),
  };
}`;

/**
 * The played host knows the same business either way. Leaving out the shop is what makes its code
 * lead to 'is not on the web yet' in the second test.
 */
async function openInBrowser(shop?: Shop): Promise<TestWindow> {
  const program = await startProgram({ shop, headless: true });
  shop?.close();
  // Registered before the window is asked for, so the program is closed even when a later step
  // here fails.
  onTestFinished(() => program.close());
  const window = await program.window();
  await window.page.setViewport({ width: 1366, height: 768 });
  // Takes effect from the next document on, ahead of the page's own scripts, so it has to come
  // before `open('/')`.
  await window.page.evaluateOnNewDocument(WEB_HOST);
  await window.open('/');
  await window.sees('Sign in to your business');
  return window;
}

test('staff open the business by its code, before or after their own sign-in', async () => {
  const window = await openInBrowser(openShop());
  async function fillIn(username: string) {
    await window.press('Use username and password');
    await window.choose('Username', username);
    await window.fill('Password', SHOP_PASSWORD);
  }
  // No button is pressed after the code: once six digits are in, it is looked up by itself.
  await window.fill('Business code', '999999');
  await window.sees('No business has that code');
  await window.screenshot('workspace-code');
  expect(await accessibilityProblems(window.page)).toEqual([]);
  await window.fill('Business code', '123456');
  await window.sees('Now sign in as yourself');
  await window.screenshot('workspace-open');
  await fillIn('manager');
  await window.press('Sign in');
  await window.sees('123 456');

  await window.press('Account');
  await window.press('Sign out of Corner Shop');
  await window.sees('Sign in to your business');
  // One digit is no complete code, so the sign-in is filled in while no business is open.
  // Completing the code then finishes both, without a press on 'Sign in'.
  await window.fill('Business code', '9');
  await fillIn('owner');
  await window.fill('Business code', '123456');
  await window.sees('123 456');
  // The first round signed in the manager, so this name shows that the details filled in before
  // the code were the ones used.
  expect((await window.ask('auth.session')).session?.username).toBe('owner');
});

test('a business that is not on the web yet leads to the owner’s account, and on to the wizard', async () => {
  const window = await openInBrowser();
  await window.fill('Business code', '123456');
  await window.sees('Corner Shop is not on the web yet');
  await window.screenshot('workspace-owner-needed');
  await window.press('Owner? Sign in with your Zorvaline account');
  await window.fill('Business email', 'ada@example.com');
  await window.fill('Password', 'wrong');
  await window.press('Continue');
  await window.sees('Were you given a username and password');
  await window.screenshot('workspace-account');
  await window.fill('Password', 'secret');
  // The password is right now, but without a code the host answers `workspace_mfa_required`, which
  // brings up the field for it. The host takes any code that is not empty.
  await window.press('Continue');
  await window.fill('Two-step code', '654321');
  await window.press('Continue');
  await window.sees('Choose your language');
  await window.press('Continue');
  // The address typed at sign-in has to arrive in the wizard already filled in.
  await window.page.waitForSelector('input[value="ada@example.com"]');
});
