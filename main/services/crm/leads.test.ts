/*
 * Exercises leads, activities and the pipeline through the same channels the app calls, so
 * permissions, ownership rules and SQL are tested together. Each test gets a fresh shop with the
 * CRM module and one customer, Amina. The small helpers build valid input, and a test overrides
 * only what it is about. Where a channel cannot show or set something, the test goes to the
 * database directly.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { clerkWith } from '../../testing/hr.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

let shop: Shop;
let customer_id: number;
beforeEach(async () => {
  shop = openShop({ modules: ['crm'] });
  customer_id = await tillOf(shop).customer({ name: 'Amina', phone: '0801' });
});
afterEach(() => shop.close());

/**
 * Long gone on whatever day the tests run, so a follow-up due then is overdue.
 */
const PAST = '2020-01-01T09:00:00Z';
/**
 * The given fields are spread last, so they can replace the default customer and title.
 */
const lead = async (fields: Partial<ChannelInput<'crm.saveLead'>> = {}) =>
  (await shop.call('crm.saveLead', { customer_id, title: 'Uniforms', ...fields })).id;
/**
 * The reason goes along with every stage: `setStage` ignores it unless the lead is lost, and then
 * trims it.
 */
const move = (id: number, stage: string) =>
  shop.call('crm.setStage', { id, stage, lost_reason: ' Too dear ' });
/**
 * Without `due_at` this is a contact already made; with it, a follow-up still to be made.
 */
const call = (lead_id: number, due_at?: string) => ({
  customer_id,
  lead_id,
  kind: 'call',
  summary: 'Rang',
  due_at,
});

test('closing and reopening a lead sets its times, and webhooks hear of each real change', async () => {
  const events = ['lead.created', 'lead.won', 'lead.lost'];
  await shop.call('webhooks.add', { url: 'https://example.com/hook', events });
  const id = await lead({ value: 5000, notes: 'Private' });
  await shop.call('crm.saveLead', { id, customer_id, title: 'Aprons', value: 6000, notes: 'Private' });
  const { closed_at, uuid, lead_no } = await move(id, 'won');
  // Repeating the stage must not send a second "lead.won"; the list of events below would show it.
  await move(id, 'won');
  expect(await move(id, 'lost')).toMatchObject({ closed_at, lost_reason: 'Too dear' });
  // Reopening clears the closing time and the reason, and sends no event.
  expect(await move(id, 'proposal')).toMatchObject({ closed_at: null, lost_reason: null });

  const sent = shop.db
    .prepare<{ payload: string }>('SELECT payload FROM webhook_deliveries ORDER BY id')
    .all()
    .map(({ payload }) => JSON.parse(payload));
  expect(sent.map(({ event }) => event)).toEqual(events);
  // The third delivery is the move to "lost". `toEqual` also fails on extra keys, so it proves
  // that the notes and the owner are left out.
  expect(sent[2].data).toEqual({
    uuid,
    lead_no,
    title: 'Aprons',
    stage: 'lost',
    value: 6000,
    source: null,
    customer: { name: 'Amina', phone: '0801', email: null },
    expected_close_on: null,
    closed_at: expect.any(String),
    lost_reason: 'Too dear',
  });
});

test('a prospect becomes a customer together with the lead, or not at all', async () => {
  const prospect = { customer_id: null, new_customer: { name: ' Bola ' } };
  // The unknown owner is found only after the prospect has been saved as a customer, so the empty
  // search proves that the transaction was rolled back.
  await expect(lead({ ...prospect, owner_id: 999 })).rejects.toMatchObject({ code: 'not_found' });
  expect(await shop.call('customers.search', { q: 'Bola' })).toEqual([]);
  expect((await shop.call('crm.lead', { id: await lead(prospect) })).customer_name).toBe('Bola');
});

test('bad input is refused in the service’s words', async () => {
  const id = await lead();
  const stranger = await tillOf(shop).customer();
  for (const [channel, input, key] of [
    ['crm.saveLead', { customer_id, title: ' ' }, 'title_required'],
    ['crm.saveLead', { title: 'A', new_customer: { name: ' ' } }, 'customer_required'],
    ['crm.setStage', { id, stage: 'cold' }, 'bad_stage'],
    ['crm.setStage', { id, stage: 'lost', lost_reason: ' ' }, 'lost_reason_required'],
    ['crm.logActivity', { ...call(id), kind: 'fax' }, 'bad_kind'],
    ['crm.logActivity', { ...call(id), summary: ' ' }, 'summary_required'],
    ['crm.logActivity', { ...call(id), customer_id: stranger }, 'lead_not_theirs'],
    ['crm.completeActivity', { id: 999 }, 'activity_missing'],
  ] as const) {
    // The key is passed as the message too, so a failure tells which case it was.
    await expect(shop.call(channel, input), key).rejects.toMatchObject({ key: `errors.crm.${key}` });
  }
});

test('the pipeline adds up the leads that are not archived, and the list shows the open ones', async () => {
  // With nothing closed there is no rate, which differs from a rate of 0.
  expect((await shop.call('crm.pipeline')).win_rate).toBeNull();
  for (const stage of ['new', 'proposal', 'won', 'won', 'lost'])
    await move(await lead({ value: 100 }), stage);
  await shop.call('crm.archiveLead', { id: await lead({ value: 7 }) });
  // "new" and "proposal" give 200 open, two wins give 200 won, and 2 of 3 closed leads is 66.7 per
  // cent. The archived 7 appears nowhere.
  expect(await shop.call('crm.pipeline')).toMatchObject({ open_value: 200, won_value: 200, win_rate: 66.7 });
  expect((await shop.call('crm.leads')).map(({ stage }) => stage)).toEqual(['proposal', 'new']);
  // All five leads share Amina's phone number, so the search finds the closed ones as well.
  expect(await shop.call('crm.leads', { include_closed: true, search: '0801' })).toHaveLength(5);
});

test('a follow-up stays open until it is done; only a contact moves a new lead on', async () => {
  const id = await lead();
  const later = await shop.call('crm.logActivity', call(id, '2999-01-01T09:00:00Z'));
  const overdue = await shop.call('crm.logActivity', call(id, PAST));
  // Two planned calls are no contact yet, so the stage is still "new".
  expect(await shop.call('crm.lead', { id })).toMatchObject({ stage: 'new', open_followups: 2 });
  expect(await shop.call('crm.activities', { due_only: true })).toEqual([overdue, later]);
  expect((await shop.call('crm.pipeline')).overdue_followups).toBe(1);

  await shop.call('crm.completeActivity', { id: overdue.id });
  await shop.call('crm.logActivity', call(id));
  expect(await shop.call('crm.lead', { id })).toMatchObject({ stage: 'contacted', open_followups: 1 });
  // Puts a known time in place of the real one, so that completing again shows whether the first
  // time is kept.
  shop.db.prepare('UPDATE crm_activities SET done_at = ? WHERE done_at IS NOT NULL').run(PAST);
  expect((await shop.call('crm.completeActivity', { id: overdue.id })).done_at).toBe(PAST);
});

test('a person who sees only their own leads reaches no other by its id', async () => {
  // The activities below are logged by the shop's default user, not by the clerk.
  const clerk = await clerkWith(shop, 'crm.view', 'crm.manage');
  const [mine, id] = [await lead({ owner_id: clerk.id, value: 1 }), await lead({ value: 10 })];
  const onMine = await shop.call('crm.logActivity', call(mine, PAST));
  const hidden = await shop.call('crm.logActivity', call(id, PAST));
  // Naming oneself as the owner in `crm.saveLead` does not help: the stored owner decides.
  for (const [channel, input] of [
    ['crm.lead', { id }],
    ['crm.saveLead', { id, customer_id, title: 'Mine now', owner_id: clerk.id }],
    ['crm.setStage', { id, stage: 'won' }],
    ['crm.archiveLead', { id }],
    ['crm.logActivity', call(id)],
    ['crm.completeActivity', { id: hidden.id }],
  ] as const) {
    await expect(shop.call(channel, input, clerk), channel).rejects.toMatchObject({
      key: 'errors.visibility.not_yours',
    });
  }
  expect(await shop.call('crm.leads', {}, clerk)).toMatchObject([{ id: mine }]);
  expect(await shop.call('crm.activities', {}, clerk)).toEqual([onMine]);
  // The value covers only the clerk's own lead, but the overdue count includes the follow-up on
  // the other one.
  expect(await shop.call('crm.pipeline', {}, clerk)).toMatchObject({ open_value: 1, overdue_followups: 2 });
  // Allowed although somebody else logged it, because the clerk owns the lead.
  await shop.call('crm.completeActivity', { id: onMine.id }, clerk);
});
