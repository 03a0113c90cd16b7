/*
 * Checks how the results of a print job, or a request that failed, are put into words. The cases
 * mix three prepared answers and compare the level and the number of lines in the message.
 */
import { expect, test } from 'vitest';

import { createTranslator } from '../../../shared/i18n/translator.ts';
import { printFailure, printOutcome } from './printOutcome.ts';

const translator = createTranslator({ lang: 'en' });
const ANSWERS = {
  printed: { status: 'sent', error_code: null, error_message: null },
  broken: { status: 'failed', error_code: 'unreachable', error_message: 'does not answer' },
  nothing: { status: 'skipped', error_code: 'no_items', error_message: null },
} as const;

// In the second case one of the two printers that had something to print failed, hence info; the
// lines are the failure and the printer without items. In the third the only one that tried
// failed, hence an error.
test.each([
  [['printed', 'nothing'], 'success', 1],
  [['printed', 'broken', 'nothing'], 'info', 2],
  [['broken', 'nothing'], 'error', 2],
  [['printed'], 'success', 0],
] as const)('printers that answered %j are told as %s', (answers, level, lines) => {
  const targets = answers.map((answer) => ({ ...ANSWERS[answer], printer_name: answer, copies: 1 }));
  const outcome = printOutcome(translator, { targets });
  expect(outcome.level).toBe(level);
  // A message without trouble has no body, which has to count as no lines.
  expect(
    String(outcome.body ?? '')
      .split('\n')
      .filter(Boolean),
  ).toHaveLength(lines);
});

test('items that no printer took are named, and are no success', () => {
  const targets = [{ ...ANSWERS.nothing, printer_name: 'Bar' }];
  expect(printOutcome(translator, { targets, unprinted: ['Steak', 'Bread'] })).toMatchObject({
    level: 'error',
    body: expect.stringContaining('Steak and Bread'),
  });
});

test.each([
  ['lan_unreachable', 'The paper may have come out: look before you print again'],
  ['validation', 'Not printed'],
] as const)('a request that ended with "%s" is told as “%s”', (code, title) => {
  const failure = { name: 'PosError', code, message: '' };
  expect(printFailure(translator, 'Not printed', failure).title).toBe(title);
});
