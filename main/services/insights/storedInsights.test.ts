/*
 * Follows stored findings from detection to rating, against a shop opened anew for each test. Some
 * findings go in through `recordAnomalies`, others come from a detector run, and what the tests
 * read back comes from the list channel, from `openFindings` or from the tuning multipliers. The
 * database carries the state from step to step, so the order of calls within a test matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { historyOf } from '../../testing/history.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { updateSettings } from '../settings/settings.ts';
import { openFindings, rateFinding } from './findingRequests.ts';
import type { Finding } from './records.ts';
import { multipliers, recordAnomalies } from './storedInsights.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop({ modules: ['ai_assistant', 'ai_intelligence'] });
  switchFindings(true);
});
afterEach(() => shop.close());

function switchFindings(anomalies: boolean) {
  const ai = { consented_at: today(), features: { anomalies } };
  updateSettings(shop.ctx(), { ai });
}

const period = { from: '2025-03-14', to: '2025-03-20' };
/**
 * Each call has the same fingerprint unless `fields` changes it, so recording it again updates the
 * one row instead of adding another.
 */
const voids = (fields: Partial<Finding> = {}): Finding => ({
  code: 'void_rate',
  severity: 'low',
  entity: { type: 'staff', id: 3, name: 'Chi' },
  period,
  figures: { rate_percent: 12, usual_percent: null, peers_percent: 1, sales: 50, events: 6 },
  evidenceReport: { key: 'voided_sales', filters: period },
  fingerprint: 'void_rate:3',
  about_staff: true,
  ...fields,
});
const record = (...found: Finding[]) => recordAnomalies(shop.ctx(null), found);
const open = () => shop.call('ai.insights.list');

test('a run stores each finding once, and is refused while findings are off', async () => {
  historyOf(shop, today()).product('Rice', -4, { created_at: today() });
  expect(await shop.call('ai.insights.run')).toMatchObject({ found: 1, added: 1, updated: 0 });
  expect(await shop.call('ai.insights.run', { full: false })).toMatchObject({
    added: 0,
    updated: 1,
    findings: [{ title: 'Rice shows -4 in stock', status: 'new' }],
  });
  switchFindings(false);
  expect(await open()).toEqual([]);
  await expect(shop.call('ai.insights.run')).rejects.toMatchObject({ code: 'ai_findings_off' });
});

test('a snoozed finding returns when its time is over, and a dismissed one never', async () => {
  record(voids());
  const { id, detail } = (await open())[0]!;
  // `usual_percent` is null in the fixture, and the sentence shows a dash for it.
  expect(detail).toContain('Their usual is —%');
  // Zero days still hide the finding, because a snooze lasts one day at least.
  await shop.call('ai.insights.feedback', { id, status: 'snoozed', snooze_days: 0 });
  record(voids({ severity: 'high' }));
  expect(await open()).toEqual([]);

  shop.db.exec(`UPDATE ai_insights SET snooze_until = '2025-01-01T00:00:00.000Z'`);
  // Listing only reads: the finding is back with the severity of the second run, but stays
  // `snoozed` until a run finds it again.
  expect(await open()).toMatchObject([{ status: 'snoozed', severity: 'high' }]);
  record(voids());
  expect(await open()).toMatchObject([{ id, status: 'new', snooze_until: null }]);

  await shop.call('ai.insights.feedback', { id, status: 'dismissed' });
  record(voids({ severity: 'high' }));
  expect(await open()).toEqual([]);
  expect(tillOf(shop).value(`SELECT COUNT(*) FROM audit_logs WHERE action = 'ai.insight.feedback'`)).toBe(2);
});

test('a repeated vote counts once, and a changed vote takes the first back', async () => {
  record(voids());
  const { id } = (await open())[0]!;
  // The votes go from 1 useful, unchanged by the repeat, to 0 useful and 1 not useful. Dismissing
  // is no vote, so the multiplier stays at 1.15.
  for (const [status, multiplier] of [
    ['useful', 0.909],
    ['useful', 0.909],
    ['not_useful', 1.15],
    ['dismissed', 1.15],
  ] as const) {
    await shop.call('ai.insights.feedback', { id, status });
    expect(multipliers(shop.ctx())).toEqual({ void_rate: multiplier });
  }
});

test('findings about staff are hidden from who may not see them, also by their id', async () => {
  // The medium severity puts the finding about staff first in the list, which the destructuring
  // below relies on.
  record(voids({ fingerprint: 'other', about_staff: false }), voids({ severity: 'medium' }));
  const [aboutStaff, other] = await open();
  const manager = shop.ctx('manager');
  const ctx = { ...manager, user: { ...manager.user!, permissions: ['ai.insights.view' as const] } };
  expect(openFindings(ctx)).toEqual([other]);
  expect(() => rateFinding(ctx, { id: aboutStaff!.id, status: 'dismissed' })).toThrow('not there any more');
});
