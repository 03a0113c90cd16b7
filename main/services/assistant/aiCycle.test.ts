/*
 * Runs the assistant's cycle and the morning brief against a test shop and a test cloud, with the
 * time of day passed in. Each test gets a new shop with the assistant on and one usable email
 * address, then reads the outbox, the bell or the insights to see what a run left behind. The
 * cases cover when the brief goes, that it goes once on each channel, what it says, who may move
 * it, and how often the detectors run.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import { now } from '../../db/time.ts';
import { addRow } from '../../testing/addRow.ts';
import { switchOnAssistant } from '../../testing/assistant.ts';
import { says } from '../../testing/cloud/ai.ts';
import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { updateSettings } from '../settings/settings.ts';
import { runAiCycle } from './aiCycle.ts';
import { runDailyBrief } from './brief/dailyBrief.ts';

let shop: Shop;
let cloud: TestCloud;
const day = today();
/**
 * Without an offset, JavaScript reads such a string in the local time zone of the process.
 */
const at = (time: string) => new Date(`${day}T${time}`);

beforeEach(async () => {
  shop = openShop({ modules: ['ai_assistant', 'ai_intelligence'] });
  cloud = await startCloud();
  await switchOnAssistant(shop, cloud);
  // Two addresses are saved, yet the tests expect one email, so the malformed one must not reach
  // the outbox. The WhatsApp number has no effect until a test switches that channel on.
  await shop.call('ai.saveSettings', {
    features: { brief: true, anomalies: true },
    brief: { channels: ['email'], emails: ['ada@example.com', 'nonsense'], whatsapp: ['+2348031234567'] },
  });
});
afterEach(async () => {
  await cloud.close();
  shop.close();
});

const outbox = () =>
  shop.db
    .prepare<{ channel: string; body: string }>(
      `SELECT channel, body FROM notification_outbox WHERE source = 'ai_brief' ORDER BY id`,
    )
    .all();

/**
 * Two payments of 5000 to one supplier on the same day are what the detector should report; the
 * brief words the amount as $50.00.
 */
async function payTwice(name: string) {
  const supplier_id = (await shop.call('suppliers.save', { name })).id;
  for (const note of ['paid', 'again'])
    addRow(shop.db, 'supplier_payments', { supplier_id, note, amount: 5000, created_at: now() });
}

// The window is 360 minutes long and includes both ends: 07:30 plus 360 is 13:30, and 13:31 is one
// minute past it.
test.each([
  ['07:29', 'not_yet'],
  ['07:30', undefined],
  ['13:30', undefined],
  ['13:31', 'too_late'],
])('at %s a brief for 07:30 is held back as %s', async (time, reason) => {
  expect(await runDailyBrief(shop.app, at(time))).toMatchObject(
    reason ? { reason } : { status: 'sent', queued: 1 },
  );
  expect(outbox()).toHaveLength(reason ? 0 : 1);
});

test('the brief goes once on each channel, with a summary that the relay wrote without the supplier’s name', async () => {
  await payTwice('Leaf Ltd');
  await shop.call('ai.insights.run');
  // Two replies are lined up because both runs below may find no stored brief and ask the relay.
  // Only one brief is kept, and only one email may come of it.
  cloud.ai.play(says('Check Supplier 1.'), says('Check Supplier 1.'));
  await Promise.all([runAiCycle(shop.app, at('07:30')), runDailyBrief(shop.app, at('07:30'))]);
  expect(outbox()).toEqual([
    {
      channel: 'email',
      body: expect.stringMatching(/^Check Leaf Ltd\.\n\n.*• Leaf Ltd may have been paid \$50\.00 twice/s),
    },
  ]);
  // The relay must have seen the alias and never the name, while the email above has the name
  // back.
  expect(JSON.stringify(cloud.ai.turns)).toMatch(/Supplier 1 may have been paid/);
  expect(JSON.stringify(cloud.ai.turns)).not.toContain('Leaf');

  // Email has already gone today, so the new address gets nothing. WhatsApp is new and goes once
  // over the two cycles, with the summary stored earlier.
  await shop.call('ai.saveSettings', {
    brief: { channels: ['email', 'whatsapp'], emails: ['new@example.com'] },
  });
  await runAiCycle(shop.app, at('07:31'));
  await runAiCycle(shop.app, at('07:32'));
  expect(outbox().slice(1)).toEqual([
    { channel: 'whatsapp', body: expect.stringContaining(`*Morning brief: Corner Shop, ${day}*\n\nCheck`) },
  ]);
});

test('a brief by push is on the bell too, also in a shop without any phone', async () => {
  await shop.call('ai.saveSettings', { brief: { channels: ['push'] } });
  expect([await shop.call('ai.brief.sendNow'), await shop.call('ai.brief.sendNow')]).toMatchObject([
    { queued: 1 },
    { queued: 0 },
  ]);
  // The cashier does not receive this kind of notification, so their bell stays empty.
  const bell = async (as?: 'cashier') => (await shop.call('notifications.list', {}, { as })).rows;
  expect(await bell()).toMatchObject([{ kind: 'ai.brief', body: expect.stringContaining('no sales') }]);
  expect(await bell('cashier')).toEqual([]);
});

test('a brief that reaches none of the people chosen is not counted as sent to anybody', async () => {
  const { id } = shop.db.prepare<{ id: number }>(`SELECT id FROM users WHERE username = 'cashier'`).get()!;
  // The only person chosen is one whose bell the brief does not reach, so the count has to be 0,
  // although others do find it on theirs.
  await shop.call('ai.saveSettings', { brief: { channels: ['push'], user_ids: [id] } });
  expect(await shop.call('ai.brief.sendNow')).toMatchObject({ queued: 0 });
});

test.each([
  [1030, 'That is about what a usual'],
  [1050, 'That is 5% above a usual'],
  [500, 'That is 50% below a usual'],
])('takings of %i are set against a quarter of the four weeks before', async (takings, words) => {
  // The usual day is (3000 + 1000) / 4 = 1000, or $10.00; the 9000 of 36 days ago must stay out.
  // Against that, 1030 is 3% more and counts as about usual, 1050 is 5% above and 500 is 50%
  // below.
  for (const [daysAgo, total] of [
    [1, takings],
    [8, 3000],
    [29, 1000],
    [36, 9000],
  ] as const) {
    addRow(shop.db, 'sales', { total, status: 'completed', sale_date: addDays(day, -daysAgo) });
  }
  const { body } = await shop.call('ai.brief.preview');
  expect(body).toMatch(new RegExp(`from 1 sale\\.\\n${words} .*\\(\\$10\\.00\\)`));
  // A preview queues nothing.
  expect(outbox()).toEqual([]);
});

// Only one earlier week has sales, so 1000 is divided by one and stays $10.00; dividing by four
// would give $2.50.
test('a new shop’s day is set against the weeks since it opened', async () => {
  for (const [daysAgo, total] of [
    [1, 1000],
    [8, 1000],
  ] as const)
    addRow(shop.db, 'sales', { total, status: 'completed', sale_date: addDays(day, -daysAgo) });
  expect((await shop.call('ai.brief.preview')).body).toMatch(/about what a usual .*\(\$10\.00\)/);
});

test('one computer sends the brief, and only a person who may set it up moves it', async () => {
  const ai = { ...shop.app.settings().ai, brief: { device_id: 'another' } };
  updateSettings(shop.ctx(), { ai });
  await runAiCycle(shop.app, at('07:30'));
  await expect(shop.call('ai.brief.sendNow')).rejects.toMatchObject({ code: 'ai_brief_other_device' });
  expect(outbox()).toEqual([]);

  shop.db.exec(
    `INSERT INTO role_permissions (role_id, permission_code) SELECT id, 'ai.manage' FROM roles WHERE code = 'manager'`,
  );
  // The manager now holds `ai.manage`, which is enough for forecasting but not for switching the
  // brief. A save that is allowed leaves the brief with the other computer.
  const asManager = (features: object) => shop.call('ai.saveSettings', { features }, { as: 'manager' });
  await expect(asManager({ brief: false })).rejects.toMatchObject({ key: 'errors.ai.brief_not_allowed' });
  await shop.call('settings.update', { modules: { ai_marketing: false } });
  await expect(asManager({ marketing: true })).rejects.toMatchObject({ code: 'module_disabled' });
  expect((await asManager({ forecasting: true })).brief.device_id).toBe('another');

  // Switching the brief off and on again, as somebody who may, brings it to this computer, so
  // sending by hand works afterwards.
  for (const brief of [false, true]) await shop.call('ai.saveSettings', { features: { brief } });
  expect(await shop.call('ai.brief.sendNow')).toMatchObject({ queued: 1, brief: { summary: null } });
  expect(await shop.call('ai.brief.sendNow')).toMatchObject({ queued: 0 });
});

test('the detectors run lightly each hour, and fully once a day from two o’clock', async () => {
  await payTwice('Leaf Ltd');
  const { id } = await tillOf(shop).product();
  shop.db.prepare('UPDATE inventory_levels SET quantity = -3 WHERE product_id = ?').run(id);
  // Emptying the table first makes the count show what this one cycle wrote.
  const foundAt = async (time: string) => {
    shop.db.exec('DELETE FROM ai_insights');
    await runAiCycle(shop.app, at(time));
    return (await shop.call('ai.insights.list')).length;
  };
  const found = [];
  for (const time of ['01:30', '01:59', '02:00', '02:59', '03:00']) found.push(await foundAt(time));
  // 01:30 is the first run and a light one; 01:59 comes too soon. At 02:00 the full run is due
  // although only 30 minutes have passed, and it finds both problems. 02:59 is 59 minutes later
  // and does nothing; 03:00 makes the hour and runs lightly.
  expect(found).toEqual([1, 0, 2, 0, 1]);
});
