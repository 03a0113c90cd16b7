/*
 * Compares the stored types file, character for character, with text freshly generated from the
 * migrations.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

import { ROW_TYPES, rowTypes } from './rowTypes.ts';

it('the row types match the schema; `npm run row-types` brings them up to date', () => {
  expect(readFileSync(ROW_TYPES, 'utf8')).toBe(rowTypes());
});
