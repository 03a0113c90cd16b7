/*
 * Checks that payroll rules survive the way into typed form values and back, and that only the
 * last band stays open. The tests share values made from the built-in NG rules for a fixed day.
 */
import { expect, test } from 'vitest';

import type { HrSettingsWithRules } from '../../../../main/services/hr/records.ts';
import { payrollRulesFor } from '../../../../shared/hr/payroll/rules.ts';
import { builtInValues, ownRules, rulesOf, valuesOf, withBandAdded, withoutBand } from './rulesValues.ts';

const IN_2026 = { day: '2026-01-31', decimals: 2 };
const rules = payrollRulesFor('NG', IN_2026);
/**
 * The cast allows settings with a country alone; the absent note becomes ''.
 */
const values = valuesOf({ settings: { country: 'NG' }, rules } as HrSettingsWithRules);

test('saving the form unchanged keeps the rules, and an emptied scheme does not come back from the preset', () => {
  expect(payrollRulesFor('NG', IN_2026, rulesOf(values))).toEqual(rules);
  // The employer's 10% keeps the pension scheme alive, so the emptied employee share reads as 0.
  // The housing fund has no second share and becomes null.
  const emptied = rulesOf({ ...values, housing_fund: '', pension_employee: '' });
  expect(payrollRulesFor('NG', IN_2026, emptied)).toMatchObject({
    housing_fund: null,
    pension: { employee: 0, employer: 0.1 },
  });
});

test('keeps every decimal of a rate, and the built-in rules as built in', () => {
  const health = { employee: 0.04955, employer: 0.0333 };
  const stored = { settings: { country: 'NG' }, rules: { ...rules, health } } as HrSettingsWithRules;
  expect(ownRules(valuesOf(stored))).toMatchObject({ health });
  expect(ownRules(values)).toBeNull();
  expect(ownRules({ ...valuesOf(stored), ...builtInValues('NG') })).toBeNull();
});

test('only the last band is open, however bands are added and removed', () => {
  // Each new limit lies 1,000,000 * 100 minor units above the one before.
  const three = withBandAdded(withBandAdded([{ up_to: null, rate: '5' }]));
  expect(three.map(({ up_to }) => up_to)).toEqual([100_000_000, 200_000_000, null]);
  expect(withoutBand(three, 2).map(({ up_to }) => up_to)).toEqual([100_000_000, null]);
});
