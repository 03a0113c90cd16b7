/*
 * Follows marketing from customers to messages: rules select the members of a segment, a campaign
 * is drafted for it, and sending puts one row per recipient into the outbox. The tests go through
 * the shop's channels and then look at the previewed names, the exported file or the outbox rows.
 * Sales, channel accounts and odd states are written straight into the database, because the tests
 * need exact dates and situations. Each test has a shop of its own.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { CAMPAIGN_CHANNELS, UNKNOWN_GROUP } from '../../../shared/crm/crm.ts';
import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { recordSavedFiles } from '../../testing/savedFiles.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import type { SegmentRules } from './records.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop({ modules: ['crm'] });
});
afterEach(() => shop.close());

/**
 * Consent is recorded even when it is false, so a customer made here has refused unless the test
 * says otherwise.
 */
async function customer(name: string, fields: Partial<ChannelInput<'customers.save'>> = {}, consent = false) {
  const customer_id = await tillOf(shop).customer({ name, ...fields });
  await shop.call('crm.setConsent', { customer_id, consent });
  return customer_id;
}
/**
 * The shop is a parameter because the test with two computers makes groups on both. The id is
 * looked up by name, as it can differ between them.
 */
async function group(on: Shop, name: string): Promise<number> {
  await on.call('customerGroups.save', { name });
  return tillOf(on).value('SELECT id FROM customer_groups WHERE name = ?', name);
}
/**
 * The row is added directly so that the test can choose its day and status. It lies one second
 * after midnight UTC, `daysAgo` days back.
 */
const sale = (customer_id: number, total: number, daysAgo: number, status = 'completed') =>
  addRow(shop.db, 'sales', {
    customer_id,
    total,
    status,
    created_at: `${addDays(today(), -daysAgo)}T00:00:01.000Z`,
  });
/**
 * Without rules a segment holds all active customers, which most campaign tests build on.
 */
const segment = (rules: SegmentRules = {}, name = 'Regulars') =>
  shop.call('crm.saveSegment', { name, rules });
const namesIn = async (id: number, on = shop) =>
  (await on.call('crm.previewSegment', { id })).map(({ name }) => name);
/**
 * Other sources may use the same table, so only campaign messages are read.
 */
const outbox = () =>
  shop.db
    .prepare(
      `SELECT channel, recipient, subject, body FROM notification_outbox WHERE source = 'crm_campaign'`,
    )
    .all();

test('each rule selects its customers, and rules narrow each other', async () => {
  const customer_group_id = await group(shop, 'Trade');
  const ada = await customer(
    'Ada',
    { customer_group_id, email: 'ada@example.com', birthday: '1990-03-14' },
    true,
  );
  const ben = await customer('Ben', { phone: '0802' });
  const cy = await customer('Cy');
  const dormant = await customer('Dormant');
  // Dormant is made inactive and must not turn up in any case below. Ben becomes `gold`, and the
  // others keep their tier.
  shop.db.exec(`UPDATE customers SET is_active = id <> ${dormant}, tier = IIF(id = ${ben}, 'gold', tier)`);
  // Ada's 600 and 400 make exactly 1000, so `min_spend: 1000` includes its limit and a partly
  // refunded sale counts. Her last purchase, 29 days ago, is just inside 30 days.
  sale(ada, 600, 29);
  sale(ada, 400, 90, 'partially_refunded');
  // Ben stays at 999, and his last purchase 31 days ago has just lapsed. If the voided or refunded
  // 5000 counted, he would pass both `min_spend` and `bought_within_days`.
  sale(ben, 999, 31);
  for (const status of ['voided', 'refunded']) sale(ben, 5000, 1, status);
  await shop.call('crm.saveLead', { customer_id: cy, title: 'Open' });
  // Ben's lead is archived, so the stage `new` must find Cy alone.
  await shop.call('crm.archiveLead', await shop.call('crm.saveLead', { customer_id: ben, title: 'Gone' }));

  // In the first case 0, false and null count as rules that were not set, so Ada is found despite
  // her email and Cy without a purchase. In the last, Ben has the phone but not the spending and
  // Ada the reverse, so nobody is left.
  const cases: [SegmentRules, string[]][] = [
    [{ min_spend: 0, has_email: false, lead_stage: null }, ['Ada', 'Ben', 'Cy']],
    [{ customer_group_id }, ['Ada']],
    [{ tier: 'gold' }, ['Ben']],
    [{ min_spend: 1000 }, ['Ada']],
    [{ bought_within_days: 30 }, ['Ada']],
    [{ lapsed_days: 30 }, ['Ben']],
    [{ birthday_month: 3 }, ['Ada']],
    [{ has_email: true }, ['Ada']],
    [{ has_phone: true }, ['Ben']],
    [{ lead_stage: 'new' }, ['Cy']],
    [{ has_phone: true, min_spend: 1000 }, []],
  ];
  for (const [rules, names] of cases) {
    const saved = await segment(rules);
    expect(await namesIn(saved.id), JSON.stringify(rules)).toEqual(names);
    // Ada alone has agreed and has an email address, so `reachable` is 1 where she is a member and
    // 0 elsewhere.
    expect(saved).toMatchObject({ rules, members: names.length, reachable: Number(names.includes('Ada')) });
  }
});

// The third value is the group id that the segment answers with, and undefined stands for the
// local id. The changed uuid imitates a group that has not been synced yet.
test.each([
  ['is deleted', `UPDATE customer_groups SET deleted_at = '2025-01-01'`, undefined],
  ['has not arrived', `UPDATE customer_groups SET uuid = 'other ' || id`, UNKNOWN_GROUP],
])('a segment whose group %s matches nobody, also after an edit', async (_, change, answeredId) => {
  const customer_group_id = await group(shop, 'Trade');
  await customer('Ada', { customer_group_id });
  const { id } = await segment({ customer_group_id });
  shop.db.exec(change);
  const { rules } = (await shop.call('crm.segments'))[0]!;
  expect(rules).toEqual({ customer_group_id: answeredId ?? customer_group_id });
  // The rules go back just as they were answered, as when somebody only renames the segment.
  // Losing the group on the way would widen the segment to everybody.
  expect((await shop.call('crm.saveSegment', { id, name: 'Renamed', rules })).members).toBe(0);
});

test('a segment means the same group on a computer that numbers it differently', async () => {
  const business = await openSyncedShops(2, { modules: ['crm'] });
  const [first, second] = business.shops as [Shop, Shop];
  try {
    // The second computer makes a group of its own before the sync, which shifts its numbering.
    await tillOf(second).customer({ name: 'Ben', customer_group_id: await group(second, 'Staff') });
    const customer_group_id = await group(first, 'Trade');
    await tillOf(first).customer({ name: 'Ada', customer_group_id });
    await first.call('crm.saveSegment', { name: 'Trade', rules: { customer_group_id } });
    await business.settle();
    const { id, rules } = (await second.call('crm.segments'))[0]!;
    // If both computers used the same number, the next check would prove nothing.
    expect(rules.customer_group_id).not.toBe(customer_group_id);
    expect(await namesIn(id, second)).toEqual(['Ada']);
  } finally {
    // `afterEach` closes only `shop`, so these two are closed here even when a check fails.
    await business.close();
  }
});

test('the export quotes names, defuses formulas and keeps phone numbers', async () => {
  const files = recordSavedFiles(shop);
  sale(await customer('Obi, Ada', { phone: '+234 801' }, true), 1250, 0);
  await customer('=1+1');
  // The name has capitals, spaces, a dash and an exclamation mark, which the file name turns into
  // small letters and single hyphens, followed by the day.
  const { id } = await segment({}, 'VIP Customers – 2026!');
  expect((await shop.call('crm.exportSegment', { id })).rows).toBe(2);
  expect(files[0]!.name).toMatch(/^vip-customers-2026-\d{4}-\d\d-\d\d\.csv$/);
  expect(files[0]!.text.split('\n')).toEqual([
    '\uFEFFName,Phone,Email,Marketing consent,Total spent,Last purchase',
    `'=1+1,,,no,0,`,
    expect.stringMatching(/^"Obi, Ada",\+234 801,,yes,1250,\d{4}-.+Z$/),
  ]);
});

/**
 * Each draft gets a new segment without rules. The overrides go into the stored campaign alone:
 * the returned object has the default fields and the id, and the id is what sending goes by.
 */
const draft = async (fields: Partial<ChannelInput<'crm.saveCampaign'>> = {}) => {
  const campaign = {
    name: 'For {name}',
    segment_id: (await segment()).id,
    channel: 'email',
    body: 'Hi',
  } as const;
  return { ...campaign, id: (await shop.call('crm.saveCampaign', { ...campaign, ...fields })).id };
};

/** Each channel's own account is set up and on. */
function switchOn(channel: string): void {
  addRow(shop.db, 'notification_transports', { channel, is_enabled: 1 });
}

test.each(CAMPAIGN_CHANNELS)('a campaign stays a draft while %s is off', async (channel) => {
  // Ada has both kinds of address and has agreed, so the channel's account is all that can hold
  // the campaign back.
  await customer('Ada', { email: 'ada@example.com', phone: '0801' }, true);
  const campaign = await draft({ channel });
  await expect(shop.call('crm.sendCampaign', campaign)).rejects.toMatchObject({ code: 'channel_off' });
  expect(outbox()).toEqual([]);
  switchOn(channel);
  expect(await shop.call('crm.sendCampaign', campaign)).toMatchObject({ status: 'sent', recipients: 1 });
});

test('who may change customers records their answer, also without the CRM', async () => {
  const id = await tillOf(shop).customer({ name: 'Ada' });
  await shop.call('settings.update', { modules: { crm: false } });
  // A refusal is stored with its time too, which tells it apart from a customer who was never
  // asked.
  await shop.call('crm.setConsent', { customer_id: id, consent: false }, { as: 'cashier' });
  expect(await shop.call('customers.get', { id })).toMatchObject({
    marketing_consent: 0,
    marketing_consent_at: expect.any(String),
  });
});

test('a campaign goes once, to the members who agreed and have an address', async () => {
  // In a JavaScript replacement text `$&` would insert the match, and a second pass would fill the
  // braces. The name has to come out exactly as it was typed.
  const name = '$& {name} {balance}';
  await customer(name, { email: 'ada@example.com' }, true);
  await customer('No address', { phone: '0802' }, true);
  const changedMind = await customer('Changed mind', { email: 'cy@example.com' }, true);
  switchOn('email');
  const campaign = await draft({ body: '{name}, {name}!' });
  // She refuses after the draft was saved, so consent must be judged when the campaign is sent.
  // With the customer who has no email, that makes two skipped.
  await shop.call('crm.setConsent', { customer_id: changedMind, consent: false });

  expect(await shop.call('crm.sendCampaign', campaign)).toMatchObject({
    status: 'sent',
    recipients: 1,
    skipped: 2,
  });
  // A sent campaign can be neither sent again nor edited, and the single outbox row below shows
  // that the second attempt added nothing.
  for (const channel of ['crm.sendCampaign', 'crm.saveCampaign'] as const) {
    await expect(shop.call(channel, campaign)).rejects.toMatchObject({
      key: 'errors.crm.campaign_already_sent',
    });
  }
  expect(outbox()).toEqual([
    { channel: 'email', recipient: 'ada@example.com', subject: `For ${name}`, body: `${name}, ${name}!` },
  ]);
});

test('who was stored twice gets one message, and none once they refused on either record', async () => {
  // Both of Ada's records hold the same number, written in two ways. Her sister shares only the
  // email address.
  const ada = { phone: '+1 202 555 0110', email: 'ada@example.com' };
  const first = await customer('Ada', ada, true);
  await customer('ADA', { phone: '(202) 555-0110' }, true);
  await customer('Her sister', { email: ada.email }, true);
  for (const channel of CAMPAIGN_CHANNELS) switchOn(channel);
  const send = async () => shop.call('crm.sendCampaign', await draft({ channel: 'sms' }));
  expect(await send()).toMatchObject({ recipients: 1 });
  // The second record still says yes, but the number is the same. The refusal therefore takes back
  // the waiting message and leaves nobody for the next one.
  await shop.call('crm.setConsent', { customer_id: first, consent: false });
  expect(outbox()).toEqual([]);
  expect(await send()).toMatchObject({ recipients: 0 });
  // By email the one recipient is the sister, whose own consent is not undone by Ada's refusal.
  expect(await shop.call('crm.sendCampaign', await draft({ channel: 'email' }))).toMatchObject({
    recipients: 1,
  });
});

test('a message that still waits does not go to somebody who has refused or was deleted since', async () => {
  const ada = await customer('Ada', { phone: '0801' }, true);
  const cy = await customer('Cy', { phone: '0803' }, true);
  await customer('Bea', { phone: '0802' }, true);
  switchOn('sms');
  await shop.call('crm.sendCampaign', await draft({ channel: 'sms' }));
  // Three messages are waiting by now. Refusing and deleting each remove that customer's message,
  // and Bea's shows that the others stay.
  await shop.call('crm.setConsent', { customer_id: ada, consent: false });
  await shop.call('customers.delete', { id: cy });
  expect(outbox()).toMatchObject([{ recipient: '0802' }]);
});

test('a send that fails midway queues nothing, and neither does one whose segment is deleted', async () => {
  for (const phone of ['0801', '0802']) await customer(phone, { phone }, true);
  switchOn('sms');
  const campaign = await draft({ channel: 'sms' });
  // The first message finds the outbox empty and goes in, and the second is aborted. The empty
  // outbox at the end shows that the first was rolled back with it.
  shop.db.exec(`CREATE TRIGGER disk_full BEFORE INSERT ON notification_outbox
    WHEN EXISTS (SELECT 1 FROM notification_outbox) BEGIN SELECT RAISE(ABORT, 'disk full'); END`);
  await expect(shop.call('crm.sendCampaign', campaign)).rejects.toThrow();
  await shop.call('crm.deleteSegment', { id: campaign.segment_id });
  await expect(shop.call('crm.sendCampaign', campaign)).rejects.toMatchObject({
    key: 'errors.crm.segment_missing',
  });
  expect(outbox()).toEqual([]);
  // After both failures the campaign is still a draft, and it goes on showing the name of its
  // deleted segment.
  expect(await shop.call('crm.campaigns')).toMatchObject([{ status: 'draft', segment_name: 'Regulars' }]);
});
