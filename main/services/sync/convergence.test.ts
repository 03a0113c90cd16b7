/*
 * Drives several shops with random actions over a faulty network, then compares their records,
 * stock, costs, ledgers and reports. A Run holds the random generator that picks actions,
 * computers and faults, and notes what was done and which sales were made. Control goes from
 * prepare through workApart to settle, and only then are the shops compared, since work that is
 * still unsent would make them differ. The second test uses the same Run around a backup that is
 * put back.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { BUSINESS_TYPES } from '../../../shared/business/businessTypes.ts';
import { REPORT_DEFINITIONS } from '../../../shared/reports/catalogue/index.ts';
import type { ReportColumn } from '../../../shared/reports/columns.ts';
import { randomFrom } from '../../../shared/testing/random.ts';
import { openDatabase } from '../../db/driver.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { findInconsistencies, looseBatches } from '../../testing/consistency.ts';
import { accountantActions } from '../../testing/convergence/actions/accountant.ts';
import { laterSteps } from '../../testing/convergence/actions/laterSteps.ts';
import { type Computer, computerOf, reasonNotDone } from '../../testing/convergence/computer.ts';
import { DOMAIN_ACTIONS } from '../../testing/convergence/index.ts';
import { stockByUuid, syncedRecords } from '../../testing/convergence/records.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { restoreBackup } from '../../testing/restoreBackup.ts';
import type { Shop } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';
import { runReport } from '../reports/runReport.ts';
import { updateSettings } from '../settings/settings.ts';
import { createSyncEngine } from './host.ts';

/**
 * Three computers work at random while the network loses, repeats and delays their requests and they are killed in
 * the middle of a pass. Whenever they come to rest, they must hold the same records. Set SEED to try another run.
 */

const SEED = Number(process.env.SEED ?? 1);
const ROUNDS = 4;
/** How often each action is tried in a round. */
const TRIES = 3;
/** How many more actions a domain gets at the end, until each has been done. */
const MOST_EXTRA = 200;

/** The year of trading has an accountant of its own, and takes its later steps itself. */
const DOMAINS = [...DOMAIN_ACTIONS, laterSteps, accountantActions];
/**
 * What was done and what was refused is kept by name alone, so two domains must not use the same
 * name for an action.
 */
const ACTIONS = DOMAINS.flatMap(({ actions }) => Object.entries(actions));
const MODULES = DOMAINS.flatMap(({ modules }) => modules ?? []);
/** Average costs are compared on their own. */
const LOCAL_COLUMNS = new Set([
  'products.cost_price',
  'product_variants.cost_price',
  ...DOMAINS.flatMap(({ localColumns }) => localColumns ?? []),
]);
/** Each average is rounded, and what moved in one millisecond has no order that every computer knows. */
const COST_TOLERANCE = 0.01;

/**
 * Run reads this too, so it must be set before a Run prepares or works.
 */
let business: SyncedShops;
beforeEach(() => repeatable());
afterEach(() => business.close());

test.each([
  { server: 'keeps every state of a record', options: { keepsHistory: true }, seed: SEED },
  {
    server: 'keeps only the last state, and returns a computer’s own too',
    options: { keepsHistory: false, returnsOwn: true },
    seed: SEED + 1000,
  },
])(
  'computers that work apart end with the same records when the server $server',
  async ({ options, seed }) => {
    business = await openSyncedShops(3);
    const { cloud, shops } = business;
    Object.assign(cloud.sync.options, options, { pageSize: 17 });
    // The run gets a copy of the list, so its workers stay these three whatever happens to the
    // list later.
    const run = new Run(seed, [...shops]);
    await run.prepare();

    for (let round = 0; round < ROUNDS; round++) {
      await run.workApart();
      // This comes after workApart has put the sound network back, and before the newcomer joins,
      // so that the newcomer has this work to read too.
      if (round === ROUNDS - 1) await run.doTheRest();
      // The last round's work is also read by a computer that starts from nothing.
      if (round === ROUNDS - 1) await business.join();
      await business.settle();
      expectSameRecords(shops);
    }

    // Comparing sets finds lost sales as well as unknown ones. Only #act fills salesMade, so a
    // sale made while a domain prepares would fail here.
    for (const shop of shops) {
      const sales = shop.db.prepare<{ uuid: string }>('SELECT uuid FROM sales').all();
      expect(new Set(sales.map(({ uuid }) => uuid))).toEqual(run.salesMade);
    }
    // An action that never succeeded is listed with its last known reason, so the failure says why
    // it could not be done.
    const neverDone = ACTIONS.map(([name]) => name).filter((name) => !run.done.has(name));
    expect(neverDone.map((name) => `${name}: ${run.refusals.get(name)}`)).toEqual([]);
    // A fault that never came up was not tested. Another seed or fewer tries can make this fail
    // without any fault in syncing.
    expect(run.faultsMet.size).toBe(run.faultCount);
  },
);

test('a computer that is restored from an old backup gets back what it has sent since', async () => {
  business = await openSyncedShops(2);
  const office = business.shops[0]!;
  // The office needs its own later work back from the server, because the backup does not have it.
  business.cloud.sync.options.returnsOwn = true;
  const run = new Run(SEED + 2000, [...business.shops]);
  await run.prepare();
  await business.settle();
  // It hears once more of what the other one had done by then, and puts the same right.
  await run.workApart(1);
  // The backup is taken before settling, so it can hold work that is still unsent. What follows it
  // is known only to the office's live database and the server.
  const { path } = await office.call('backup.create', {});
  await run.workApart(1);
  await business.settle();
  // Records are compared by name only here, while stock and ledger are compared by their contents.
  const state = (shop: Shop) => ({
    records: [...syncedRecords(shop.db, LOCAL_COLUMNS).keys()].sort(),
    stock: stockByUuid(shop.db),
    ledger: tillOf(shop).ledger(),
  });
  // Taken after everybody has settled, so it stands for both computers and not just for the
  // office.
  const before = state(office);
  const drawer = await tillOf(office).expectedCash();

  await restoreBackup(office, path);
  await business.settle();
  for (const shop of business.shops) expect(state(shop)).toEqual(before);
  expect(await tillOf(office).expectedCash()).toBe(drawer);
});

function expectSameRecords([first, ...others]: Shop[]): void {
  const expected = syncedRecords(first!.db, LOCAL_COLUMNS);
  for (const shop of others) {
    const records = syncedRecords(shop.db, LOCAL_COLUMNS);
    // Names from both sides are needed: a record that only one computer has gives undefined on the
    // other and fails.
    for (const name of new Set([...expected.keys(), ...records.keys()])) {
      expect(records.get(name), name).toEqual(expected.get(name));
    }
    expect(stockByUuid(shop.db)).toEqual(stockByUuid(first!.db));
    // The allowed difference is at least 1. A cost of 50 may be off by 1, and one of 2000 by 20. A
    // uuid that the first computer lacks gives NaN, which fails as well.
    const costs = costsByUuid(first!);
    for (const [uuid, cost] of costsByUuid(shop))
      expect(Math.abs(cost - costs.get(uuid)!), `cost of ${uuid}`).toBeLessThanOrEqual(
        Math.max(1, cost * COST_TOLERANCE),
      );
    expect(tillOf(shop).ledger()).toEqual(tillOf(first!).ledger());
    for (const { key, columns } of REPORTS)
      expect(rowsOf(shop, key, columns), key).toEqual(rowsOf(first!, key, columns));
  }
  // Equal databases could still be equally wrong, so each computer, the first included, must also
  // be at rest and consistent in itself.
  for (const shop of [first!, ...others]) {
    expect(shop.app.sync.status()).toMatchObject({ pending: 0, failed: 0, conflicts: 0, blocked: null });
    expect(findInconsistencies(shop.db)).toEqual([]);
    expect(looseBatches(shop.db)).toEqual([]);
  }
}

/** Cash movements stay on their computer. */
const REPORTS = REPORT_DEFINITIONS.filter(
  ({ key, group }) =>
    ['Money', 'Tax', 'Accounting', 'Purchasing', 'Sales'].includes(group) &&
    !['cash_movement', 'shift_summary'].includes(key),
);

/** What readers see of a report, in any order: rows of one day stand by their ids. */
function rowsOf(shop: Shop, key: string, columns: readonly ReportColumn[]): string[] {
  const { rows } = runReport(shop.ctx(), key, { from: '2000-01-01', to: '2999-12-31', limit: 10_000 });
  const shown = columns.filter(({ internal }) => !internal);
  // Sorting the rows as text removes their order but keeps duplicates, so a row that is counted
  // twice still shows.
  return rows.map((row) => JSON.stringify(shown.map((column) => row[column.key]))).sort();
}

function costsByUuid({ db }: Shop): Map<string, number> {
  const goods = db
    .prepare<{ uuid: string; cost: number }>(
      `SELECT uuid, cost_price AS cost FROM products UNION ALL SELECT uuid, cost_price FROM product_variants`,
    )
    .all();
  return new Map(goods.map(({ uuid, cost }) => [uuid, cost]));
}

/**
 * Work is done through #act, which keeps the records that the test checks at the end. All
 * computers draw from one generator, so an extra draw anywhere changes the later choices of the
 * same seed.
 */
class Run {
  readonly done = new Set<string>();
  /**
   * By action name, the reason why it was not done. An entry stays even when the action succeeds
   * later.
   */
  readonly refusals = new Map<string, string>();
  readonly salesMade = new Set<string>();
  readonly faultsMet = new Set<string>();
  #random: () => number;
  #computers: Computer[];
  #serial = 0;
  #lastChosen = new Map<string, string>();
  /**
   * Requests that the sender believes lost. They wait here until the end of workApart.
   */
  #delayed: (() => unknown)[] = [];

  constructor(seed: number, shops: Shop[]) {
    // This must come before the computers are made, as each takes the draw function over at that
    // moment.
    this.#random = randomFrom(seed).draw;
    this.#computers = shops.map((shop) => this.#computer(shop));
  }

  async prepare(): Promise<void> {
    const modules = Object.fromEntries(MODULES.map((key) => [key, true]));
    updateSettings(this.#computers[0]!.shop.ctx(), { extra_business_types: [...BUSINESS_TYPES], modules });
    // The other computers must hear of the modules before their own domains prepare.
    await business.settle();
    for (const computer of this.#computers) for (const { prepare } of DOMAINS) await prepare?.(computer);
  }

  /**
   * Works through a shuffled plan while about one request in five meets a fault. The faults last
   * only for this call, so a settle after it runs on the sound network.
   */
  async workApart(tries = TRIES): Promise<void> {
    const { options } = business.cloud.sync;
    const sound = options.network;
    options.network = ({ deviceId }, handle) => {
      if (this.#random() < 0.8) return handle();
      const [name, fault] = this.#pick(Object.entries(this.#faults));
      this.faultsMet.add(name);
      return fault(handle, this.#computers.find(({ shop }) => shop.platform.deviceId() === deviceId)!);
    };
    // Each try gets a random moment, and sorting by it mixes the actions. With three tries, ten
    // actions make a plan of thirty steps.
    const plan = ACTIONS.flatMap((action) =>
      Array.from({ length: tries }, () => ({ action, at: this.#random() })),
    );
    for (const { action } of plan.sort((a, b) => a.at - b.at)) {
      // Where one computer has nothing to do it with, another may.
      const computer = this.#pick(this.#computers);
      // The set keeps the chosen computer in front and drops its second mention: if B is chosen of
      // A, B and C, the order is B, A, C. The first success ends the search.
      for (const next of new Set([computer, ...this.#computers])) if (await this.#act(next, action)) break;
      if (this.#random() < 0.3) await this.#pick(this.#computers).shop.app.sync.runOnce();
    }
    options.network = sound;
    // These go straight to the server, when their senders may long have sent the same again.
    // Emptying the list keeps them from being delivered once more in the next round.
    for (const deliver of this.#delayed.splice(0)) deliver();
  }

  /** An action may have found nothing to do it with so far. Then its domain goes on. */
  async doTheRest(): Promise<void> {
    // Failed tries count towards the limit too, so an action that can never be done ends the loop
    // and is named by the test.
    for (const actions of DOMAINS.map((domain) => Object.entries(domain.actions)))
      for (let extra = 0; extra < MOST_EXTRA && !actions.every(([name]) => this.done.has(name)); extra++)
        await this.#act(this.#pick(this.#computers), this.#pick(actions));
  }

  get faultCount(): number {
    return Object.keys(this.#faults).length;
  }

  /**
   * Arguments are worked out before lose throws. So a lost request never reaches the server, a
   * lost reply comes after the server was called, and a late one is put aside first. A repeated
   * request is answered with its second reply.
   */
  #faults: Record<string, (handle: () => unknown, asker: Computer) => unknown> = {
    'request lost': () => lose(),
    'reply lost': (handle) => lose(handle()),
    'request repeated': (handle) => [handle(), handle()][1],
    'request delivered much later': (handle) => lose(this.#delayed.push(handle)),
    'work goes on meanwhile': async (handle, asker) => {
      // The server answers first, so the asker's database changes between that answer and its
      // arrival.
      const reply = handle();
      await this.#act(asker, this.#pick(ACTIONS));
      return reply;
    },
    'killed before the reply': (handle, { shop }) => {
      const reply = handle();
      shop.db.close();
      shop.db = openDatabase(shop.platform.paths.database);
      shop.db.exec('PRAGMA synchronous = OFF');
      shop.app.sync = createSyncEngine(shop.app);
      return reply;
    },
  };

  /**
   * Tells whether the action succeeded, which workApart uses to stop asking other computers. Sales
   * are collected after a failure too, because an action may sell something before it throws.
   */
  async #act(computer: Computer, [name, action]: (typeof ACTIONS)[number]): Promise<boolean> {
    const lastSale = computer.till.value('SELECT COALESCE(MAX(id), 0) FROM sales');
    let succeeded = false;
    try {
      await action(computer);
      this.done.add(name);
      succeeded = true;
    } catch (error) {
      const { refused, message } = reasonNotDone(name, error);
      // A refusal replaces what was noted before, while another reason is kept only when there is
      // none yet.
      if (refused || !this.refusals.has(name)) this.refusals.set(name, message);
    }
    const sales = computer.shop.db
      .prepare<{ uuid: string }>('SELECT uuid FROM sales WHERE id > ?')
      .all(lastSale);
    for (const { uuid } of sales) this.salesMade.add(uuid);
    return succeeded;
  }

  /**
   * The list must not be empty. A draw of 0.5 from three items gives index 1, the second.
   */
  #pick<T>(items: readonly T[]): T {
    return items[Math.floor(this.#random() * items.length)]!;
  }

  /**
   * The serial number is shared, so two computers never get the same number for a name.
   */
  #computer(shop: Shop): Computer {
    return computerOf(shop, {
      draw: this.#random,
      unique: (prefix) => `${prefix}${++this.#serial}`,
      lastChosen: this.#lastChosen,
    });
  }
}

/**
 * The sender gets a timeout and cannot tell whether the server did the work. The parameter is
 * ignored: it lets a caller run something first.
 */
function lose(_reply?: unknown): never {
  throw new Refusal(504, 'gateway_timeout');
}
