import { expect, test } from 'vitest';
import { waitUntilSettled } from '../main/testing/settle.ts';
import type { TestWindow } from '../main/testing/window.ts';

/** Notes the buttons that can be pressed now, as "place: name" or just by name, and answers their names. */
export type Look = (place?: string) => Promise<string[]>;

const PATIENCE_MS = 30_000;

/** Those of the topmost dialog, or of the page: everything under a dialog is inert. */
const PRESSABLE = `[...document.querySelectorAll(':is(#page, [role=dialog]) :is(button, a, [type=checkbox])')]
  .filter((control) => !control.closest('[inert]') && !control.matches(':disabled'))
  .map((control) => control.ariaLabel ?? control.textContent.trim())`;

/**
 * One test for each row of a table: a role (the username of a person from `main/testing/staff.ts`), and the actions
 * that it is offered. Every action that the table names anywhere must be absent for the roles that don't list it;
 * buttons that it never names are ignored. `walk` goes through the page's dialogs and calls `look` in each.
 */
export function testOfferedActions(
  page: { address: string; window: () => TestWindow; walk?: (look: Look) => Promise<unknown> },
  table: Readonly<Record<string, readonly string[]>>,
): void {
  const named = new Set(Object.values(table).flat());
  test.each(Object.entries(table))(
    `${page.address} offers %s only what that role may do`,
    async (role, offered) => {
      const window = page.window();
      await window.signIn(role);
      await window.open(page.address);
      // A closed page offers nothing either, and would pass for a role that lists nothing.
      await window.page.waitForSelector('#page h1');
      const seen = new Set<string>();
      const look: Look = async (place) => {
        expect(await waitUntilSettled(window.page, PATIENCE_MS)).toBe(true);
        const names = (await window.page.evaluate(PRESSABLE)) as string[];
        for (const name of names) seen.add(place ? `${place}: ${name}` : name);
        return names;
      };
      await (page.walk ? page.walk(look) : look());
      expect([...seen].filter((name) => named.has(name)).sort()).toEqual([...offered].sort());
    },
  );
}
