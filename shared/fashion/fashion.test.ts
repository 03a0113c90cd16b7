/*
 * Pins the arithmetic and edge cases of the fashion rules, from stages and delivery risk to
 * costing and machine service. Moments are passed in as fixed values, so these results don't
 * depend on the day the tests run. Many inputs sit on a boundary or a half, where a changed
 * comparison or rounding would show.
 */
import { describe, expect, it } from 'vitest';
import { splitByRatio } from '../ratio.ts';
import { costingSheet } from './costing.ts';
import { maintenanceDue } from './equipment.ts';
import { DEFAULT_MEASUREMENT_TEMPLATES, MEN, measurementInRange, WOMEN } from './measurements.ts';
import { ageingBucket, deliveryRisk, prioritySurcharge, suggestedDeposit } from './orders.ts';
import { materialNeed, SIZE_RUNS, variancePercent } from './production.ts';
import { DEFAULT_FASHION_SETTINGS, fashionModules } from './settings.ts';
import { DEFAULT_FASHION_STAGES, nextStage, normaliseStages, orderStage } from './stages.ts';

describe('workshop stages', () => {
  it('always run from received to ready and delivered, each code once', () => {
    // The first 'cutting' wins over the second, and 'sewing' drops out because its label is blank.
    // 'received' is added though nobody typed it, and 'ready' and 'delivered' go to the end with
    // their typed labels.
    const typed = [
      { code: 'delivered', label: 'Gone' },
      { code: ' Hand-finish! ', label: ' By hand ' },
      { code: 'Ready', label: 'Done' },
      { code: 'cutting', label: 'Cut' },
      { code: 'cutting', label: 'Cut again' },
      { code: 'sewing', label: '  ' },
    ];
    expect(normaliseStages(typed)).toEqual([
      { code: 'received', label: 'Received' },
      { code: 'hand_finish_', label: 'By hand' },
      { code: 'cutting', label: 'Cut' },
      { code: 'ready', label: 'Done' },
      { code: 'delivered', label: 'Gone' },
    ]);
    expect(normaliseStages(null)).toEqual(DEFAULT_FASHION_STAGES);
  });

  it('lead an order by its least advanced garment', () => {
    // An order without garments counts as received, and a garment at an unknown stage holds the
    // order back behind 'sewing'.
    const stageOf = (...codes: string[]) => orderStage(DEFAULT_FASHION_STAGES, codes);
    expect([stageOf(), stageOf('fitting', 'sewing'), stageOf('sewing', 'unknown')]).toEqual([
      'received',
      'sewing',
      'unknown',
    ]);
    expect(['ready', 'delivered', 'unknown'].map((code) => nextStage(DEFAULT_FASHION_STAGES, code))).toEqual([
      'delivered',
      null,
      'measured',
    ]);
  });
});

it('flags an open order from its at-risk hours to its promised moment and past it', () => {
  const now = new Date('2026-03-01T10:00:00Z');
  const risk = (expected: string | null, stage = 'sewing') => deliveryRisk(expected, stage, 48, now);
  expect(risk('2026-03-03T10:00:01Z')).toBe('on_time');
  expect(risk('2026-03-01T10:00:00.000Z')).toBe('at_risk');
  expect(risk('2026-03-01T09:59:59.999Z')).toBe('late');
  // 'soon' parses to NaN, which is neither below 0 nor within the 48 hours, so it falls through to
  // 'on_time'.
  expect([risk('2026-01-01', 'ready'), risk('soon'), risk(null)]).toEqual(['on_time', 'on_time', 'on_time']);
});

it('asks a surcharge and a deposit in whole minor units', () => {
  expect(prioritySurcharge(10_001, 'express', DEFAULT_FASHION_SETTINGS)).toBe(2500);
  expect(prioritySurcharge(10_002, 'rush', DEFAULT_FASHION_SETTINGS)).toBe(5001);
  // 50% of 1001 is 500.5, rounded up to 501. 150% is clamped to the whole total and -5% to
  // nothing.
  expect([50, 150, -5].map((percent) => suggestedDeposit(1001, percent))).toEqual([501, 1001, 0]);
});

it('ages debt in whole days', () => {
  // 30 days and 23 hours still count as 30. The next three are 31, 90 and 91 days.
  const ages = ['2026-01-31T23:00Z', '2026-02-01T00:00Z', '2026-04-01T00:00Z', '2026-04-02T00:00Z'];
  expect(ages.map((now) => ageingBucket('2026-01-01T00:00Z', now))).toEqual([
    '0-30',
    '31-60',
    '61-90',
    '90+',
  ]);
});

it('switches on the workshops that the chosen kinds need', () => {
  // No choice at all switches on both workshops, whereas an unknown kind switches on neither.
  expect([[], ['rtw', 'kids'], ['bespoke'], ['unknown']].map(fashionModules)).toEqual([
    { atelier: true, production: true },
    { atelier: false, production: true },
    { atelier: true, production: false },
    { atelier: false, production: false },
  ]);
});

describe('measurements', () => {
  it('are tested in their own unit, bounds included', () => {
    const neck = MEN[0];
    expect([60.96, 62].map((value) => measurementInRange(neck, value, 'cm'))).toEqual([true, false]);
    expect([10, 25].map((value) => measurementInRange(neck, value, 'in'))).toEqual([true, false]);
    expect(measurementInRange({}, 999, 'in')).toBe(true);
  });

  it('come in templates that keep the usual order', () => {
    const counts = DEFAULT_MEASUREMENT_TEMPLATES.map((template) => template.fields.length);
    expect(counts).toEqual([16, 14, 13, 15, 8, 7, 15, 13, 11, 15]);
    expect(WOMEN.find((field) => field.code === 'sleeve')).toMatchObject({ min: 3, max: 35 });
  });
});

describe('production', () => {
  const costs = {
    materials: 10_000,
    labour: 5_000,
    embellishment: 2_000,
    packaging: 500,
    overhead_percent: 15,
    overhead_per_unit: 0,
    target_margin_percent: 40,
    selling_price: 35_000,
  };

  it('costs a piece and finds the price of the target margin', () => {
    // Overhead is 15% of 15,000, which brings the cost to 19,750. A 40% margin needs 19,750 / 0.6
    // = 32,916.67, and the price of 35,000 keeps 15,250, or 43.57%.
    expect(costingSheet(costs)).toMatchObject({
      overhead: 2250,
      unit_cost: 19_750,
      suggested_price: 32_917,
      actual_margin_percent: 43.6,
      profit_per_unit: 15_250,
      break_even_price: 19_750,
    });
    // The target is capped at 95%, so the divisor is 5 and not 0: 19,750 × 100 / 5.
    expect(costingSheet({ ...costs, target_margin_percent: 100 }).suggested_price).toBe(395_000);
    expect(costingSheet({ ...costs, selling_price: 0 })).toMatchObject({
      actual_margin_percent: null,
      profit_per_unit: null,
    });
    // Negative overhead counts as 0, so the cost is 33,675. At 30,000 the margin is -12.25%, and
    // the half goes up to -12.2, not down to -12.3.
    const dear = {
      ...costs,
      materials: 33_675,
      labour: 0,
      embellishment: 0,
      packaging: 0,
      overhead_percent: -5,
    };
    expect(costingSheet({ ...dear, selling_price: 30_000 }).actual_margin_percent).toBe(-12.2);
  });

  it('counts no tax as earned where the price contains it', () => {
    // 43,050 / 1.23 leaves 35,000, the untaxed price above, so margin and profit must match that
    // case.
    const taxed = { ...costs, tax_inside: 23, selling_price: 43_050 };
    expect(costingSheet(taxed)).toMatchObject({ actual_margin_percent: 43.6, profit_per_unit: 15_250 });
    const { suggested_price, break_even_price } = costingSheet(taxed);
    const at = (selling_price: number) => costingSheet({ ...taxed, selling_price });
    expect(at(suggested_price).actual_margin_percent).toBe(40);
    expect(at(break_even_price).profit_per_unit).toBe(0);
  });

  it('plans material by size and measures what strayed from plan', () => {
    expect(materialNeed(2.5, { S: 10, M: 20, L: 10 }, { L: 1.2 }, 5)).toBe(110.25);
    // Plain objects inherit a 'constructor', so a lookup on one would find a function. This size
    // must get the factor 1.
    expect(materialNeed(1, { constructor: 2 }, {}, 0)).toBe(2);
    // As people type them, and as styles in several colours have them.
    const factors = { xl: 1.5, '42': 2, '26 cm': 3 };
    // 15 + 20 + 30 + 10: the first three find their factors despite case and colour, and 'Blue /
    // 40' has none, so it counts as 1.
    expect(
      materialNeed(1, { XL: 10, 'Blue / 42': 10, 'Lemon / 26 cm': 10, 'Blue / 40': 10 }, factors, 0),
    ).toBe(75);
    expect([
      variancePercent(100, 110),
      variancePercent(100, 93.5),
      variancePercent(0, 5),
      variancePercent(0, 0),
    ]).toEqual([10, -6.5, 100, 0]);
  });

  it('spreads a batch over a size run', () => {
    const spread = (total: number, run: keyof typeof SIZE_RUNS) => [
      ...splitByRatio(total, SIZE_RUNS[run]).values(),
    ];
    // Exact shares of 2.86, 5.71, 5.71, 2.86 and 2.86 round down to 16 pieces. The four left over
    // go to the largest fractions, and between equals to the earlier size, so M gets one and L
    // doesn't.
    expect(spread(20, 'S–XXL')).toEqual([3, 6, 5, 3, 3]);
    expect(spread(20, 'XS–XL')).toEqual([3, 5, 5, 5, 2]);
    expect(spread(12, 'Kids')).toEqual([3, 3, 2, 2, 2]);
  });
});

describe('a machine’s service', () => {
  // Exactly 30 days after the service in the first case, so the due moment itself must count as
  // due. The milliseconds are needed because `due_at` is written by toISOString.
  const at = '2026-03-31T10:00:00.000Z';
  it.each([
    [
      { interval_days: 30, last_done_at: '2026-03-01T10:00:00Z' },
      { due_at: at, hours_left: null, due: true },
    ],
    [{ interval_days: 30 }, { due_at: null, hours_left: null, due: true }],
    [
      { interval_hours: 250, last_hours: 1000 },
      { due_at: null, hours_left: -10.4, due: true },
    ],
    [{ interval_hours: 2000 }, { due_at: null, hours_left: 739.6, due: false }],
  ])('by %j', (schedule, want) => expect(maintenanceDue(schedule, 1260.4, at)).toEqual(want));
});
