import axe from 'axe-core';
import type { Page } from 'puppeteer-core';

/** What a screen reader's or a keyboard's user would stumble over on the page as it stands, or within one part of it. */
export async function accessibilityProblems(page: Page, part = 'html'): Promise<unknown> {
  if (!(await page.evaluate('Boolean(window.axe)'))) await page.evaluate(axe.source);
  // Half-way through an entrance, colours are paler than they will be.
  return page.evaluate(`(async () => {
    const ending = document.getAnimations().filter((one) => one.effect.getComputedTiming().endTime < Infinity);
    await Promise.allSettled(ending.map((one) => one.finished));
    const { violations } = await axe.run(${JSON.stringify(part)}, { resultTypes: ['violations'] });
    return violations.flatMap(({ id, nodes }) => nodes.map((node) => id + ': ' + node.html.slice(0, 120)));
  })()`);
}
