import axe from 'axe-core';
import type { Page } from 'puppeteer-core';

/** What a screen reader's or a keyboard's user would stumble over on the page as it stands, or within one part of it. */
export async function accessibilityProblems(page: Page, part = 'html'): Promise<unknown> {
  if (!(await page.evaluate('Boolean(window.axe)'))) await page.evaluate(axe.source);
  // Half-way through an entrance or an exit, colours are paler than they are meant to be.
  return page.evaluate(`(async () => {
    const still = new CSSStyleSheet();
    still.replaceSync('*, ::before, ::after { animation-duration: 0s !important; transition: none !important; }');
    document.adoptedStyleSheets.push(still);
    // Those that a script has begun follow no style sheet.
    for (const animation of document.getAnimations())
      if (animation.effect.getComputedTiming().endTime < Infinity) animation.finish();
    const { violations } = await axe.run(${JSON.stringify(part)}, { resultTypes: ['violations'] });
    document.adoptedStyleSheets.pop();
    return violations.flatMap(({ id, nodes }) => nodes.map((node) => id + ': ' + node.html.slice(0, 120)));
  })()`);
}
