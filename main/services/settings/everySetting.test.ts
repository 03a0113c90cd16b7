/*
 * Fails when a setting is declared that no other code mentions. It flattens the default settings
 * into dotted names, gathers the words of the sources outside the settings' own code, and reports
 * the names whose last part is not among them.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { isPlainObject } from '../../../shared/settings/merge.ts';
import { DEFAULT_SETTINGS } from '../../../shared/settings/settings.ts';
import { applicationRoot } from '../../platform/application.ts';

/** Where settings are declared, checked, stored and edited. */
const KEEPS_SETTINGS =
  /\.test\.|[\\/](testing|locales|migrations|schemas|gallery|settings)[\\/]|Settings\w*\.tsx$|(fashion|dashboard)[\\/]settings\.ts$/;

/** `BrandMark` puts these names together from the place where it stands. */
const MADE_NAMES = ['branding.show_on_login', 'branding.show_on_header'];

function namesIn(section: object, trail = ''): string[] {
  return Object.entries(section).flatMap(([name, value]) =>
    isPlainObject(value) ? namesIn(value, `${trail}${name}.`) : `${trail}${name}`,
  );
}

test('something outside the settings reads every setting', () => {
  const words = new Set<string>();
  for (const path of globSync('{bridge,main,renderer,shared}/**/*.{ts,tsx}', { cwd: applicationRoot })) {
    if (KEEPS_SETTINGS.test(path)) continue;
    for (const [word] of readFileSync(join(applicationRoot, path), 'utf8').matchAll(/\w+/g)) words.add(word);
  }
  // Only the last part is looked up, as a whole word: `pos.allow_negative_stock` needs
  // `allow_negative_stock` somewhere.
  const unread = namesIn(DEFAULT_SETTINGS).filter((name) => !words.has(name.split('.').at(-1)!));
  // Comparing with an empty list makes a failure print the unread names.
  expect(unread.filter((name) => !MADE_NAMES.includes(name))).toEqual([]);
});
