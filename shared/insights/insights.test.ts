/*
 * Checks the forecast, anomaly, change and preference functions by calling them with small literal
 * inputs and comparing the results with figures that can be worked out by hand. Nothing is mocked
 * and no state is shared, so the cases can run in any order. Forecast histories come from one
 * helper that turns a list of numbers into consecutive days; the other inputs are written out in
 * each case. Many inputs sit on a boundary, such as exactly 14 days or a ratio of exactly 2.
 */
import { describe, expect, it } from 'vitest';
import { baseline, mad, median, robustZ, severityOf, threshold, tunedMultiplier } from './anomalies.ts';
import { decompose } from './changes.ts';
import { forecastDaily } from './forecast.ts';
import { aiPreferences } from './preferences.ts';

/**
 * The default start is a Monday, so the 7th and 14th values fall on Sundays. The day is only
 * padded, not carried over, so a list must end within the month.
 */
const days = (values: number[], first = 2) =>
  values.map((value, i) => ({ date: `2026-03-${String(first + i).padStart(2, '0')}`, value }));

describe('a forecast', () => {
  it('averages a short history', () => {
    // The spread is the root of 200 / 2, which is 10, so the first day's half-width is 1.2816 × 10
    // × √(4/3), about 14.8. The total's range is narrower than the daily ranges added up, because
    // its half-width grows with a square root.
    expect(forecastDaily(days([10, 20, 30]), 2)).toEqual({
      method: 'average',
      history_days: 3,
      points: [
        { date: '2026-03-05', value: 20, low: 5, high: 35 },
        { date: '2026-03-06', value: 20, low: 3, high: 37 },
      ],
      total: 40,
      total_low: 19,
      total_high: 61,
      trend_per_day: 0,
      average_per_day: 20,
      weekday_factors: null,
    });
  });

  it('follows a trend after a week', () => {
    // The values lie exactly on a line, so no residual is left and low, value and high coincide.
    const forecast = forecastDaily(days([1, 2, 3, 4, 5, 6, 7]), 3);
    expect(forecast).toMatchObject({ method: 'trend', trend_per_day: 1, total: 27, average_per_day: 4 });
    expect(forecast.points.map(({ value, low, high }) => [value, low, high])).toEqual([
      [8, 8, 8],
      [9, 9, 9],
      [10, 10, 10],
    ]);
  });

  it('counts days without a sale, up to the day given', () => {
    // The text "10" counts as a number, and the end date adds a fourth day: 10, 0, 30, 0 averages
    // 10. The low end would be about -10 and is held at 0.
    const gaps = [
      { date: '2026-03-02', value: '10' },
      { date: '2026-03-04', value: 30 },
    ];
    expect(forecastDaily(gaps, 1, '2026-03-05')).toMatchObject({
      history_days: 4,
      points: [{ value: 10, low: 0, high: 30 }],
      total_high: 29,
    });
  });

  it('expects nothing on the weekday on which the shop is closed', () => {
    // Fourteen days are the fewest that give weekday factors. Sunday's factor is 0, so its level
    // is taken from the mean instead of dividing by 0, and the projection multiplied by 0 stays 0.
    const closedOnSundays = days([9, 8, 9, 7, 9, 9, 0, 9, 8, 9, 8, 9, 9, 0]);
    const forecast = forecastDaily(closedOnSundays, 7);
    expect(forecast.method).toBe('weekday_trend');
    expect(forecast.weekday_factors?.[0]).toBe(0);
    expect(forecast.points.at(-1)).toMatchObject({ date: '2026-03-22', value: 0, low: 0 });
  });

  it('keeps the horizon within a year', () => {
    // Zero is raised to 1, 2.5 rounds up to 3, and 500 is cut to 366.
    const lengths = [0, 2.5, 500].map((horizon) => forecastDaily(days([1]), horizon).points.length);
    expect(lengths).toEqual([1, 3, 366]);
    expect(forecastDaily([], 30).method).toBe('none');
  });
});

describe('what is unusual', () => {
  it('is measured from the median', () => {
    // The distances from the median 3 are 2, 1, 0, 1 and 97, whose median is 1, so the 100 hardly
    // counts. In the last line the spread is 0, and the floor of 5 % of the median gives 10 / 5 =
    // 2.
    expect([median([3, 1, 2]), median([4, 1, 3, 2]), median([Number.NaN])]).toEqual([2, 2.5, 0]);
    expect(mad([1, 2, 3, 4, 100])).toBe(1.4826);
    expect(robustZ(10, baseline([1, 2, 3, 4, 100]))).toBeCloseTo(4.72, 2);
    expect(robustZ(110, { median: 100, mad: 0, n: 9 })).toBe(2);
  });

  it('is judged by sensitivity and by what people found useful', () => {
    // The multiplier 10 is cut to 3, hence 3.5 × 3 = 10.5.
    expect([threshold('normal'), threshold('low'), threshold('high'), threshold('normal', 10)]).toEqual([
      3.5, 4.5, 2.5, 10.5,
    ]);
    // The ratios are 2, about 1.43 and about 1.14; the sign plays no part.
    expect([7, -5, 4].map((z) => severityOf(z, 3.5))).toEqual(['high', 'medium', 'low']);
    // Pairs are useful, then not useful. The last two reach the limits: 1.15 to the 8th is about
    // 3.06, and 1.1 to the -10th about 0.39.
    expect(
      [
        [0, 0],
        [0, 1],
        [3, 0],
        [0, 8],
        [10, 0],
      ].map(([yes = 0, no = 0]) => tunedMultiplier(yes, no)),
    ).toEqual([1, 1.15, 0.751, 3, 0.5]);
  });
});

describe('a change between two periods', () => {
  it('is told by what drove it and what pulled the other way', () => {
    // The two rows of "c" merge into 50 against 30 and keep the first row's label. The whole goes
    // from 230 to 280, and the drivers' 70 of that 50 make 140 %.
    const rows = [
      { key: 'a', current: 150, previous: 100 },
      { key: 'b', current: 80, previous: 100 },
      { key: 'c', label: 'Cafe', current: 20, previous: 20 },
      { key: 'c', current: 30, previous: 10 },
    ];
    expect(decompose(rows)).toMatchObject({
      change: 50,
      change_percent: 21.7,
      drivers: [
        { key: 'a', change: 50, share_percent: 100 },
        { label: 'Cafe', change: 20, share_percent: 40 },
      ],
      offsets: [{ key: 'b', change: -20, share_percent: -40 }],
      explained_percent: 140,
    });
  });

  it('has no shares when the whole stayed as it was', () => {
    // A change of 0 counts as upward, so the rising part is the driver, while percentages of 0 are
    // null.
    const rows = [
      { key: 'up', current: 5, previous: 0 },
      { key: 'down', current: 0, previous: 5 },
    ];
    expect(decompose(rows)).toMatchObject({
      drivers: [{ key: 'up', share_percent: null }],
      offsets: [{ key: 'down' }],
      explained_percent: null,
    });
  });
});

describe('assistant preferences', () => {
  it('are complete without anything stored', () => {
    expect(aiPreferences(null)).toEqual({
      consented: false,
      features: {
        assistant: true,
        brief: false,
        anomalies: false,
        forecasting: false,
        marketing: false,
        invoice_reading: false,
      },
      brief: { time: '07:30', channels: ['push'], user_ids: [], emails: [], whatsapp: [], device_id: null },
      anomaly_sensitivity: 'normal',
      holidays: [],
      proposal_expiry_days: 7,
    });
  });

  it('drop what cannot be used', () => {
    // With "bad" in front there are eleven entries. The cut to ten comes before the form check, so
    // "bad" uses up a place and nine remain.
    const many = Array.from({ length: 10 }, (_, i) => `p${i}@example.com`);
    const read = aiPreferences({
      brief: {
        time: '7:30',
        channels: ['sms', 'email'],
        user_ids: ['3', 3, 0, -1, 2.5, 'x'],
        emails: ['bad', ...many],
      },
      anomaly_sensitivity: 'HIGH',
      holidays: [{ date: '12-25', name: 'x'.repeat(80) }, { date: '2026-5-1' }, null],
    });
    expect(read.brief).toMatchObject({
      time: '07:30',
      channels: ['email'],
      user_ids: [3],
      emails: many.slice(0, 9),
    });
    expect(read.anomaly_sensitivity).toBe('normal');
    expect(read.holidays).toEqual([{ date: '12-25', name: 'x'.repeat(60) }]);
  });

  // A stored 0 is falsy and becomes the default 7, whereas 0.4 passes that step, rounds to 0 and
  // is raised to 1.
  it.each([
    [0, 7],
    [0.4, 1],
    [90, 60],
    ['14', 14],
    [7.5, 8],
  ])('let proposals stored as %s expire after %i days', (stored, want) => {
    expect(aiPreferences({ proposal_expiry_days: stored }).proposal_expiry_days).toBe(want);
  });
});
