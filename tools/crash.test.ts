/*
 * Interrupts each scene eight times and expects no problems back.
 */
import { expect, it } from 'vitest';

import { crash, SCENES } from './crash.ts';

it.each(SCENES)('the books survive an end at any moment of a $name', async (scene) =>
  expect(await crash(scene, 8)).toEqual([]),
);
