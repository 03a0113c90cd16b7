/*
 * Times the CRM's lists, segment previews and campaign sending in one large shop, and compares
 * each answer with a count in SQL or a fixed number. The three groups run one after another on the
 * same database, so their timings do not overlap. The campaign goes last because it rewrites
 * customers' phones and consent and fills the outbox. The shop is closed even when a check throws.
 */
import { deepStrictEqual } from 'node:assert';

import type { SegmentRules } from '../../main/services/crm/records.ts';
import { addRow } from '../../main/testing/addRow.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, median, timeRead } from './measure.ts';

const PREVIEW = 300;
const CAMPAIGN = 500;

/**
 * A table with its WHERE clause, made to follow FROM. Since it ends inside the condition, `buyers`
 * can extend it with a further AND.
 */
const CUSTOMERS = 'customers WHERE deleted_at IS NULL AND is_walk_in = 0 AND is_active = 1';
/**
 * The HAVING condition is judged per customer over completed and partially refunded sales
 * together. A customer without such a sale forms no group and so never matches.
 */
const buyers = (having: string) => `${CUSTOMERS} AND id IN (SELECT customer_id FROM sales
  WHERE status IN ('completed', 'partially_refunded') GROUP BY customer_id HAVING ${having})`;

/**
 * COUNT without GROUP BY gives one row even when nothing matches, so the result can be asserted as
 * present.
 */
const count = ({ db }: Shop, from: string) =>
  db.prepare<{ n: number }>(`SELECT COUNT(*) AS n FROM ${from}`).get()!.n;

/** Leads, projects, segments and campaigns. */
export async function benchCrm(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ type: 'service', modules: ['crm', 'project_management'] });
  try {
    return [...(await benchLists(shop)), ...(await benchSegments(shop)), await benchCampaign(shop)];
  } finally {
    shop.close();
  }
}

/**
 * Each read is reduced to one number. The expected numbers are worked out while the array is
 * built, before the first read is timed.
 */
async function benchLists(shop: Shop): Promise<BenchRow[]> {
  // biome-ignore format: one case a line
  const cases: [name: string, read: () => Promise<number>, expected: number][] = [
    ['open leads', async () => (await shop.call('crm.leads')).length, 500],
    ['leads, searched', async () => (await shop.call('crm.leads', { search: 'Lead 9999', include_closed: true })).length, 1],
    ['pipeline', async () => (await shop.call('crm.pipeline')).overdue_followups, count(shop, 'crm_activities WHERE due_at IS NOT NULL AND done_at IS NULL')],
    ['follow-ups', async () => (await shop.call('crm.activities', { due_only: true, mine: true })).length, 500],
    ['a lead’s activities', async () => (await shop.call('crm.activities', { lead_id: 77 })).length, 5],
    ['projects', async () => (await shop.call('projects.list')).length, count(shop, 'projects')],
    ['a project', async () => (await shop.call('projects.get', { id: 77 })).links.length, count(shop, 'project_links WHERE project_id = 77')],
    ['a project’s money', async () => (await shop.call('projects.financials', { project_id: 77 })).labour_cost, 50 * 2000],
  ];
  const rows: BenchRow[] = [];
  for (const [name, read, expected] of cases) {
    const check = (answer: number) => deepStrictEqual(answer, expected);
    rows.push(...(await timeRead(shop, { name, limit: LONGEST_STALL, read, check })));
  }
  return rows;
}

/**
 * Every case states its membership twice, as rules for the service and as SQL. Spending 1000 and
 * buying within 90 days becomes SUM(total) >= 1000 together with a latest sale no older than 90
 * days.
 */
async function benchSegments(shop: Shop): Promise<BenchRow[]> {
  // biome-ignore format: one case a line
  const cases: [name: string, rules: SegmentRules, members: string][] = [
    ['everybody', {}, CUSTOMERS],
    ['lapsed customers', { lapsed_days: 180 }, buyers(`MAX(created_at) < date('now', '-180 days')`)],
    ['recent spenders', { min_spend: 1000, bought_within_days: 90 }, buyers(`SUM(total) >= 1000 AND MAX(created_at) >= date('now', '-90 days')`)],
    ['a spend that nobody reaches', { min_spend: 1e13 }, buyers('SUM(total) >= 1e13')],
  ];
  const rows: BenchRow[] = [];
  for (const [name, rules, members] of cases) {
    const segment = await shop.call('crm.saveSegment', { name, rules });
    // Saving already reports the member count, so a wrong rule fails here, before its preview is
    // timed.
    deepStrictEqual(segment.members, count(shop, members));
    // The preview must give the first 200 members by name. The id settles equal names, which makes
    // the expected order unique.
    const first = shop.db
      .prepare<{ id: number }>(`SELECT id FROM ${members} ORDER BY name, id LIMIT 200`)
      .all();
    const timed = await timeRead(shop, {
      name: `segment preview, ${name}`,
      limit: PREVIEW,
      mainThreadLimit: LONGEST_STALL,
      read: () => shop.call('crm.previewSegment', { id: segment.id }),
      check: (answer) =>
        deepStrictEqual(
          answer.map(({ id }) => id),
          first.map(({ id }) => id),
        ),
    });
    rows.push(...timed);
  }
  return rows;
}

/** The rule makes every customer's sales count, and four members in five are read only to be skipped. */
async function benchCampaign(shop: Shop): Promise<BenchRow> {
  addRow(shop.db, 'notification_transports', { channel: 'sms', is_enabled: 1 });
  // Existing phones are kept, and a customer 42 without one gets +155542. `id IN (...)` yields 1
  // or 0, so consent is also withdrawn from everybody outside the chosen 10,000. Ordering by `id %
  // 5` takes the buyers whose id divides by five first.
  shop.db.exec(`UPDATE customers SET phone = COALESCE(phone, '+1555' || id);
    UPDATE customers SET marketing_consent = id IN (SELECT id FROM ${buyers('SUM(total) >= 1')} ORDER BY id % 5 LIMIT 10000)`);
  const segment = await shop.call('crm.saveSegment', { name: 'Buyers', rules: { min_spend: 1 } });
  const draft = {
    name: 'Offer',
    segment_id: segment.id,
    channel: 'sms',
    body: 'Hello {name}, come by.',
  } as const;
  const held: number[] = [];
  // Each run saves a new campaign, so its outbox rows can be counted by its own id and must be
  // exactly 10,000.
  for (let run = 0; run < 5; run++) {
    const { id } = await shop.call('crm.saveCampaign', draft);
    // The difference from this snapshot gives the milliseconds the event loop was active. Time it
    // spent idle, waiting for work elsewhere, is left out.
    const loop = performance.eventLoopUtilization();
    await shop.call('crm.sendCampaign', { id });
    held.push(performance.eventLoopUtilization(loop).active);
    deepStrictEqual(
      count(shop, `notification_outbox WHERE source = 'crm_campaign' AND source_id = '${id}'`),
      10_000,
    );
  }
  return {
    name: 'campaign to 10,000 customers, main thread',
    value: median(held),
    unit: 'ms',
    limit: CAMPAIGN,
  };
}
