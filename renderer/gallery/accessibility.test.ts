/*
 * Opens the gallery with all its sections and checks what is really drawn. Axe must find no
 * violations in four different looks, and with touch on, no visible control may offer a target
 * under 44 pixels on its shorter side. The tests share one gallery, opened before them and closed
 * after.
 */
import axe from 'axe-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openGallery, type Pages } from '../testing/pages.ts';

let gallery: Pages;

beforeAll(async () => {
  gallery = await openGallery();
});
afterAll(() => gallery?.close());

it.each([
  'theme=light',
  'theme=dark&lang=ar&touch=on',
  'theme=light&palette=gold&style=glass',
  'theme=light&palette=navy&density=compact',
])('every control is named, reachable and readable with %s', async (look) => {
  const page = await gallery.open(`section=all&${look}`);
  // Half-way through an entrance, colours are paler than they will be.
  await page.evaluate(() =>
    Promise.all(
      document.getAnimations().map((one) => one.effect?.getTiming().iterations === Infinity || one.finished),
    ),
  );
  // The next callback runs inside the page and cannot see this module's import, so axe is loaded
  // there as a global first.
  await page.evaluate(axe.source);
  const violations = await page.evaluate(async () => {
    const { axe } = window as unknown as { axe: typeof import('axe-core') };
    const results = await axe.run(document, { resultTypes: ['violations'] });
    return results.violations.flatMap(({ id, nodes }) =>
      nodes.map((node) => `${id}: ${node.html.slice(0, 120)} ${node.any[0]?.message ?? ''}`),
    );
  });
  expect(violations).toEqual([]);
  await page.close();
});

it('gives a finger at least 44 pixels on a touch till', async () => {
  const page = await gallery.open('section=all&touch=on');
  const small = await page.$$eval(
    'main :is(button, input, select, textarea, a, th.is-sortable, tr.is-clickable)',
    (controls) =>
      controls.flatMap((control) => {
        // Tapping a label also ticks its box, so a checkbox or radio is measured by its label, if
        // it has one.
        const target = control.matches('[type=checkbox], [type=radio]') ? control.closest('label') : control;
        const { width, height } = (target ?? control).getBoundingClientRect();
        // A control without a size is not drawn and is passed over. A visible one of 120 × 40 is
        // reported, because 40 is below 44.
        const seen = width > 0 && height > 0;
        return seen && Math.min(width, height) < 44
          ? `${width} × ${height}: ${control.outerHTML.slice(0, 80)}`
          : [];
      }),
  );
  expect(small).toEqual([]);
});
