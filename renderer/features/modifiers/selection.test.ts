/*
 * Checks `toggleOption` and `initialSelection` against one small group of milk options. The table
 * drives a press through differing minimum and maximum choices; the other tests cover what is
 * chosen when the sheet opens.
 */
import { describe, expect, it } from 'vitest';
import type { ModifierGroup } from '../../../shared/catalogue/modifiers.ts';
import { initialSelection, toggleOption } from './selection.ts';

/**
 * Ids follow the place in the list: Whole is 1 and the only default, Oat is 2, Soy is 3.
 */
const group = (min_select: number, max_select: number): ModifierGroup => ({
  id: 1,
  name: 'Milk',
  min_select,
  max_select,
  options: ['Whole', 'Oat', 'Soy'].map((name, place) => ({
    id: place + 1,
    name,
    price: 0,
    is_active: true,
    is_default: place === 0,
  })),
});

describe('a press on an option', () => {
  // 9 is an option of another group.
  it.each([
    ['keeps the only choice of a required group', 1, 1, [9, 1], 1, [9, 1]],
    ['moves that choice', 1, 1, [9, 1], 2, [9, 2]],
    ['takes an optional choice away', 0, 1, [1], 1, []],
    ['does nothing in a full group', 0, 2, [1, 2], 3, [1, 2]],
    ['counts only its own group', 0, 2, [9, 1], 3, [9, 1, 3]],
    ['always adds where there is no limit', 0, 0, [1, 2], 3, [1, 2, 3]],
  ])('%s', (_, min, max, chosen, pressed, expected) => {
    expect(toggleOption(group(min, max), chosen, pressed)).toEqual(expected);
  });
});

describe('the sheet opens', () => {
  it('with the defaults for a new line, and without them for a line that has no options', () => {
    expect(initialSelection([group(0, 0)]).chosen).toEqual([1]);
    // An empty list is a stored line, so the defaults stay out; only a missing or null one brings
    // them in.
    expect(initialSelection([group(0, 0)], []).chosen).toEqual([]);
  });

  it('with stored options by id or name, keeping instructions and dropping what was withdrawn', () => {
    const instruction = { name: 'Extra hot', price: 0 };
    // Id 2 matches despite its other name, and " soy " finds 3 once trimmed and lower-cased. Id 7
    // is offered nowhere.
    const stored = [
      { name: 'Renamed since', price: 0, option_id: 2 },
      { name: ' soy ', price: 0 },
      { name: 'Almond', price: 50, option_id: 7 },
      instruction,
    ];
    expect(initialSelection([group(0, 0)], stored)).toEqual({ chosen: [2, 3], instructions: [instruction] });
  });
});
