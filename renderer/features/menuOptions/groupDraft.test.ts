/*
 * Checks which problem a draft reports first and what a draft turns into for saving, using drafts
 * built in memory from the blank defaults.
 */
import { expect, test } from 'vitest';
import {
  blankOption,
  draftProblem,
  type GroupDraft,
  inputOf,
  newDraft,
  type OptionRow,
} from './groupDraft.ts';

const cheese = { id: 7, name: 'Cheese' };
/**
 * Starts from `newDraft`, so the rule is 0 to 1 unless `rest` changes it. That maximum of 1 is
 * what makes two ticked options too many.
 */
const draft = (options: Partial<OptionRow>[], rest: Partial<GroupDraft> = {}): GroupDraft => ({
  ...newDraft(),
  name: 'Extras',
  options: options.map((option) => ({ ...blankOption(), ...option })),
  ...rest,
});
const ticked = { name: 'Mild', is_default: true };

test.each([
  [draft([{ name: 'Mild' }], { name: ' ' }), 'name_required'],
  [draft([{ name: ' ' }]), 'option_required'],
  [draft([{ name: 'Mild', is_active: false }], { min_select: '1' }), 'too_few_options'],
  [draft([ticked, ticked]), 'too_many_defaults'],
  [draft([ticked, { ...ticked, is_active: false }]), undefined],
  [draft([{ name: 'Mild', ingredient: cheese }]), 'ingredient_quantity'],
  [draft([{ name: 'Mild' }, { ingredient: cheese }]), undefined],
])('draft %# has the problem that a person would meet first', (group, problem) => {
  // Compares the last part of the message key. Without a problem the whole chain gives undefined.
  expect(draftProblem(group)?.key.split('.').at(-1)).toBe(problem);
});

test('a save rounds the rule and leaves out rows without a name', () => {
  const rows = [
    { name: ' Extra ', price: 50, ingredient: cheese, ingredient_quantity: '0.05' },
    { price: 10 },
  ];
  // `toMatchObject` compares the length of arrays too, so the single option proves that the
  // unnamed row was dropped.
  expect(inputOf(draft(rows, { min_select: '-1', max_select: '2.6', free_quantity: 'x' }))).toMatchObject({
    min_select: 0,
    max_select: 3,
    free_quantity: 0,
    options: [{ name: 'Extra', price: 50, ingredient_product_id: 7, ingredient_quantity: 0.05 }],
  });
});
