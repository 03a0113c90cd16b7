import type { TestWindow } from '../main/testing/window.ts';

/** Pays the work that lies in the till's cart, in cash and to the cent, and waits for the receipt. */
export async function payAtTill(window: TestWindow, amount: string, kind: 'deposit' | 'sale'): Promise<void> {
  await window.page.waitForSelector('.sheet-layer', { hidden: true });
  await window.page.waitForSelector(`.cart-pay:enabled strong::-p-text(${JSON.stringify(amount)})`);
  await window.page.keyboard.press('F9');
  await window.page.waitForSelector('[role=dialog] button.primary:focus');
  await window.page.keyboard.press('Space');
  await window.sees(kind === 'deposit' ? 'Deposit taken' : 'Sale complete');
}
