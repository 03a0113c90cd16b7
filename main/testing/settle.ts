/*
 * Runs a polling loop inside the page that goes round in steps of at least 300 ms, and ends once a
 * round brings no DOM change and leaves nothing busy, or once the time is up.
 */
import type { Page } from 'puppeteer-core';

/** Waits until nothing loads, changes or moves any more. Answers false when the page never came to rest. */
export async function waitUntilSettled(page: Page, timeoutMs: number): Promise<boolean> {
  // Clearing `changed` before the wait lets a mutation during the wait force another round.
  // Animations of 1500 ms or longer, endless ones included, don't count as busy.
  const settled = await page.evaluate(`(async () => {
    let changed = true;
    const observer = new MutationObserver(() => { changed = true; });
    observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
    const busy = () =>
      document.querySelector('.spinner, .skeleton, [aria-busy=true]') ||
      document.fonts.status === 'loading' ||
      document.getAnimations().some(
        (one) => one.playState === 'running' && one.effect.getComputedTiming().endTime < 1500,
      );
    const until = performance.now() + ${timeoutMs};
    while ((changed || busy()) && performance.now() < until) {
      changed = false;
      // Longer than a search field waits for the next key.
      await new Promise((resolve) => setTimeout(resolve, 300));
      // Answered after everything that the page has asked so far.
      await pos.invoke('auth.session').catch(() => {});
    }
    observer.disconnect();
    return performance.now() < until;
  })()`);
  return settled === true;
}
