/*
 * Pins down the rules for choosing extras on a product: which group rules and choices are refused,
 * how a rule is worded, what a choice costs and how stored lists are read back. The cases share
 * one group of sauces and spread changed fields over a copy, so it stays the same for each test.
 * Faults and wordings are compared by message key, not by translated text.
 */
import { describe, expect, it } from 'vitest';
import {
  buildLineModifiers,
  defaultOptionIds,
  describeModifiers,
  groupRuleProblemText,
  groupRuleText,
  type ModifierGroup,
  modifierProblemText,
  parseModifiers,
} from './modifiers.ts';

const option = (id: number, price: number, is_default = 0, is_active = 1) => ({
  id,
  name: `Sauce ${id}`,
  price,
  is_active,
  is_default,
});
/**
 * Options 2 and 3 cost the same, to test ties. Option 4 is the cheapest and a default but
 * inactive, so it shows up in a result if the active check is lost.
 */
const sauces: ModifierGroup = {
  id: 7,
  name: 'Sauces',
  min_select: 0,
  max_select: 0,
  free_quantity: 0,
  options: [option(1, 80, 1), option(2, 50, 1), option(3, 50), option(4, 10, 1, 0)],
};

it.each([
  [{ min_select: 1.5, max_select: 0 }, 'min_whole'],
  [{ min_select: 0, max_select: -1 }, 'max_whole'],
  [{ min_select: 3, max_select: 2 }, 'min_over_max'],
  [{ min_select: 5, max_select: 0 }, 'too_few_options'],
  [{ min_select: 0, max_select: 0, free_quantity: 0.5 }, 'free_whole'],
  [{ min_select: 1, max_select: 2, free_quantity: null }, undefined],
])('a group with %j has the fault %s', (rule, fault) => {
  // The group counts as having 3 active options, so a minimum of 5 is too many even without a
  // maximum. A sound rule gives null, which the optional chaining turns into undefined.
  expect(groupRuleProblemText(rule, 3)?.key.split('.').at(-1)).toBe(fault);
});

it.each([
  [2, 2, 'exactly'],
  [1, 3, 'range'],
  [2, 0, 'at_least'],
  [0, 1, 'optional_one'],
  [0, 3, 'optional_up_to'],
  [0, 0, 'optional'],
])('words a rule of %i to %i as %s', (min_select, max_select, words) => {
  expect(groupRuleText({ min_select, max_select }).key).toBe(`business.modifiers.rule.${words}`);
});

it.each([
  [{ max_select: 1 }, [1, 1], 'chosen_twice'],
  [{}, [4], 'no_longer_offered'],
  [{ min_select: 1 }, [], 'choose_one'],
  [{ min_select: 2 }, [1], 'choose_at_least'],
  [{ max_select: 1 }, [1, 2], 'only_one'],
  [{ max_select: 2 }, [1, 2, 3], 'no_more_than'],
  [{ min_select: 1, max_select: 2 }, [1, 2], undefined],
])('under %j the choice %j has the fault %s', (rule, chosen, fault) => {
  // Repeats must be caught before counting: [1, 1] becomes one id in the set and would pass a
  // maximum of 1.
  expect(
    modifierProblemText([{ ...sauces, ...rule }], chosen)
      ?.key.split('.')
      .at(-1),
  ).toBe(fault);
});

describe('free choices', () => {
  const prices = (free_quantity: number, chosen: number[]) =>
    buildLineModifiers([{ ...sauces, free_quantity }], chosen).map(({ option_id, price }) => [
      option_id,
      price,
    ]);

  it('are the cheapest, and of equal ones the first', () => {
    // By price and then id the order is 2, 3, 1, so the two free choices go to 2 and 3, and 1
    // keeps its 80. The result follows the group's order, not that of the ticks.
    expect(prices(2, [3, 2, 1])).toEqual([
      [1, 80],
      [2, 0],
      [3, 0],
    ]);
    expect(prices(1, [3, 2])).toEqual([
      [2, 0],
      [3, 50],
    ]);
    // More free choices than ticks simply make each tick free.
    expect(prices(9, [1])).toEqual([[1, 0]]);
  });
});

it('opens with the active defaults, as many as may be chosen', () => {
  // A maximum of 0 cuts nothing off. With a maximum of 1 the group's order decides, so the dearer
  // option 1 stays.
  expect(defaultOptionIds([sauces])).toEqual([1, 2]);
  expect(defaultOptionIds([{ ...sauces, max_select: 1 }])).toEqual([1]);
});

it('reads stored modifiers, and nothing from what is no list of them', () => {
  // A text name is all that an entry needs to be kept; the other entries drop out without spoiling
  // the list.
  expect(parseModifiers('[{"name":"Large","price":50},{"price":1},null]')).toEqual([
    { name: 'Large', price: 50 },
  ]);
  expect(['{"name":"Large"}', 'nonsense', '', null].map(parseModifiers)).toEqual([[], [], [], []]);
});

it('describes modifiers with their prices', () => {
  const chosen = [
    { name: 'Large', price: 0 },
    { name: 'Cheese', price: 150 },
  ];
  // A price of 0 gets no brackets, even with a formatter.
  expect(describeModifiers(chosen, String)).toBe('Large, Cheese (+150)');
  expect(describeModifiers(chosen)).toBe('Large, Cheese');
});
