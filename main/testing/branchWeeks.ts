import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import { dispatch } from '../ipc/dispatch.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { runWithPlatform } from '../platform/platform.ts';
import { buildSessionUser } from '../services/users/sessionUser.ts';
import { Branches, CODES, type Code } from './branches.ts';
import { check } from './branchWeeks/figures.ts';
import { decide } from './branchWeeks/headOffice.ts';
import { handOver, ownersCash, payOnAccount, sellCard, spend, voidPayment } from './branchWeeks/money.ts';
import { order } from './branchWeeks/preorders.ts';
import {
  type Card,
  type Expense,
  type Happened,
  OFFERS,
  type Paid,
  type Preorder,
  type Promotion,
  RATE,
  type Sold,
} from './branchWeeks/records.ts';
import { compareScreens } from './branchWeeks/screens.ts';
import { sell, takeBack, voidSale } from './branchWeeks/selling.ts';
import { setUp } from './branchWeeks/setUp.ts';
import { type Plan, throwUnlessRefused } from './randomDays.ts';
import { restoreBackup } from './restoreBackup.ts';
import { openShop, type Shop } from './shop.ts';
import { openSyncedShops, type SyncedShops } from './syncedShops.ts';
import { type Till, tillOf } from './till.ts';

const STEPS = {
  sell,
  takeBack,
  voidSale,
  payOnAccount,
  voidPayment,
  sellCard,
  order,
  spend,
  ownersCash,
  handOver,
  decide,
};

type Weeks = Plan & {
  /** The branches that get one more computer, by the day. */
  joins?: Record<number, Code>;
  /** Whether a computer is offline on a day. */
  away?: (on: number, day: number) => boolean;
  /** The computers that go back to the backup of an earlier morning, by the day. */
  goesBack?: Record<number, { on: number; to: number }>;
};

/**
 * One business of three branches that trades at random on one or more computers. Each step notes what it adds to every
 * figure, and a computer must show the plain sum of all that it has heard of, at any time.
 */
export class BranchWeeks extends Branches<number, Weeks> {
  readonly shops: Shop[];
  readonly tills: Till[];
  /** The computers of each branch. */
  readonly at: Record<Code, number[]>;
  heard: Set<Happened>[];
  /** What the program put right after two computers took the same goods back, by the uuids of its records. */
  readonly corrected = new Map<string, Happened>();
  cloud = new Set<Happened>();
  /** Set by head office. A computer asks for the last one that it has heard of. */
  prices: { name: string; price: number; event: Happened }[] = [];
  memberPrices: { name: string; price: number; event: Happened }[] = [];
  customers: { uuid: string; member: boolean }[] = [];
  sales: Sold[] = [];
  cards: Card[] = [];
  preorders: Preorder[] = [];
  promotions: Promotion[] = [];
  expenses: Expense[] = [];
  paid: Paid[] = [];
  drawers = new Map<string, number>();
  /** Of each morning, by computer. */
  backups: string[][] = [];

  static async open(seed: number, layout: readonly [number, number, number]): Promise<BranchWeeks> {
    const options = {
      type: 'fashion_design',
      modules: [
        'multi_branch',
        'loyalty',
        'layby',
        'accounting',
        'inventory',
        'production',
        'promotions',
        'suppliers',
        'purchasing',
      ],
    } as const;
    const count = Math.max(...layout) + 1;
    if (count === 1) return new BranchWeeks(seed, layout, [openShop(options)], null);
    const synced = await openSyncedShops(count, options);
    return new BranchWeeks(seed, layout, [...synced.shops], synced);
  }

  constructor(seed: number, layout: readonly number[], shops: Shop[], synced: SyncedShops | null) {
    super(seed, synced);
    this.shops = shops;
    this.tills = shops.map(tillOf);
    this.at = { MAIN: [layout[0]!], MALL: [layout[1]!], PORT: [layout[2]!] };
    this.heard = shops.map(() => new Set());
  }

  async close() {
    if (this.synced) await this.synced.close();
    else this.shops[0]!.close();
  }

  /** As somebody who signed in at a branch on one of the computers. */
  async call<C extends Channel>(
    on: number,
    as: string,
    branch: Code,
    channel: C,
    payload?: ChannelInput<C>,
  ): Promise<ChannelAnswer<C>> {
    const { app, platform, db } = this.shops[on]!;
    const reply = await runWithPlatform(platform, () =>
      app.withRequest(() => {
        app.setSession(buildSessionUser(db, this.userId(on, as), this.branchId(on, branch)));
        return dispatch(app, channel, payload);
      }),
    );
    if (reply.ok) return reply.data as ChannelAnswer<C>;
    throw Object.assign(new Error(reply.error.message), reply.error);
  }

  happen(
    on: number,
    text: string,
    adds: Record<string, number> = {},
    ...histories: { history: Happened[] }[]
  ): Happened {
    const event = { on, text: `${this.day} ${text}`, adds };
    this.heard[on]!.add(event);
    for (const { history } of histories) history.push(event);
    return event;
  }
  knows = (on: number, { history }: { history: readonly Happened[] }) =>
    history.every((event) => this.heard[on]!.has(event));
  figure(on: number, key: string): number {
    let sum = 0;
    for (const { adds } of this.heard[on]!) sum += adds[key] ?? 0;
    return sum;
  }
  priceOf = (on: number, name: string, member = false) => {
    const last = (list: typeof this.prices) =>
      list.findLast((one) => one.name === name && this.heard[on]!.has(one.event))?.price;
    return (member && last(this.memberPrices)) || last(this.prices)!;
  };

  /** One pass of one computer with the cloud, or all until nothing moves. */
  async sync(on?: number) {
    if (!this.synced) return;
    if (on === undefined) {
      await this.synced.settle();
      for (const heard of this.heard) for (const event of heard) this.cloud.add(event);
      for (const heard of this.heard) for (const event of this.cloud) heard.add(event);
      return;
    }
    // The second pass sends what the first one brought together.
    for (let n = 0; n < 2; n++) {
      const { last_error } = await this.shops[on]!.app.sync.runOnce();
      if (last_error) throw new Error(`Sync failed: ${last_error}`);
    }
    for (const event of this.heard[on]!) this.cloud.add(event);
    for (const event of this.cloud) this.heard[on]!.add(event);
  }

  staff(branch: Code): string[] {
    const own = [`manager${branch}`, `cashier${branch}`, 'area'];
    return branch === 'MAIN' ? own : [...own, 'floater'];
  }
  isManager = (as: string) => as.startsWith('manager') || as === 'area';
  drawer = (on: number, as: string, branch: Code) => `${as} on ${on} at ${branch}`;
  cash(on: number, as: string, branch: Code, amount: number) {
    const key = this.drawer(on, as, branch);
    this.drawers.set(key, (this.drawers.get(key) ?? 0) + amount);
  }
  async shiftOpen(on: number, as: string, branch: Code) {
    if (this.drawers.has(this.drawer(on, as, branch))) return;
    const opening_float = this.random.whole(5, 9) * 10_000;
    await this.call(on, as, branch, 'cash.openShift', { opening_float });
    this.drawers.set(this.drawer(on, as, branch), opening_float);
  }

  lineOf(on: number, name: string, quantity: number, member: boolean, percent: number, points = 0) {
    const price = this.priceOf(on, name, member);
    const gross = price * quantity;
    const discount = Math.round((gross * percent) / 100);
    const charged = gross - discount - points;
    const how = OFFERS[name]!.tax;
    const tax =
      how === 'none'
        ? 0
        : how === 'on top'
          ? Math.round((charged * RATE) / 100)
          : charged - Math.round(charged / (1 + RATE / 100));
    return { price, discount, tax, total: how === 'on top' ? charged + tax : charged };
  }

  /** What this computer's customers are offered. */
  offers(on: number): Promotion[] {
    return this.promotions
      .toReversed()
      .filter(
        (one) =>
          this.knows(on, one) &&
          !(one.ended && this.heard[on]!.has(one.ended)) &&
          !(one.most > 0 && this.figure(on, `uses ${one.uuid}`) >= one.most),
      );
  }

  open() {
    return setUp(this);
  }

  async step() {
    const branch = this.random.pick([...CODES]);
    // Now and then somebody works for a branch at another one's computer, such as at head office.
    const on = this.chance(0.15) ? this.random.whole(0, this.shops.length - 1) : this.any(this.at[branch])!;
    const name = this.random.pick([
      'sell',
      'sell',
      'sell',
      'sell',
      'sell',
      'sell',
      'takeBack',
      'takeBack',
      'voidSale',
      'payOnAccount',
      'payOnAccount',
      'voidPayment',
      'ownersCash',
      'sellCard',
      'order',
      'order',
      'spend',
      'handOver',
      'decide',
    ] as const);
    const needsManager = !['sell', 'order', 'handOver'].includes(name);
    const able = this.staff(branch).filter((one) => !needsManager || this.isManager(one));
    // Two or three drawers a branch, so that there is somebody left to take one over.
    const busy = able.filter((one) => this.drawers.has(this.drawer(on, one, branch)));
    const as = this.any(busy.length > 0 && this.chance(0.8) ? busy : able)!;
    this.log.push(`${this.day} ${name} ${as} at ${branch} on ${on}`);
    await this.shiftOpen(on, as, branch);
    try {
      if ((await STEPS[name](this, on, as, branch)) !== false) this.happened(name);
    } catch (error) {
      throwUnlessRefused(error, this.log.at(-1));
    }
  }

  async checkDrawers() {
    for (const [key, cash] of this.drawers) {
      const [as, on, branch] = key.split(/ on | at /) as [string, string, Code];
      const { report } = await this.call(Number(on), as, branch, 'cash.currentShift');
      if (report?.expectedCash !== cash)
        this.say(`Drawer of ${key}: ${report?.expectedCash}, should be ${cash}`);
    }
  }

  /** A branch gets one more computer, which first reads the whole business. */
  async join(branch: Code) {
    const shop = await this.synced!.join();
    this.shops.push(shop);
    this.tills.push(tillOf(shop));
    this.heard.push(new Set());
    this.at[branch].push(this.shops.length - 1);
    await this.sync(this.shops.length - 1);
  }

  /** Somebody goes back to an old backup, and the server gives back what this computer had sent. */
  async goBack(on: number, to: number) {
    await this.sync(on);
    this.log.push(`${this.day} ${on} goes back to the morning of day ${to}`);
    await restoreBackup(this.shops[on]!, this.backups[to]![on]!);
    await this.sync(on);
  }

  override async morning(n: number, { joins = {}, goesBack }: Weeks) {
    if (this.synced && joins[n]) await this.join(joins[n]);
    if (!goesBack) return;
    const backups = [];
    for (const shop of this.shops) backups.push((await shop.call('backup.create', {})).path);
    this.backups.push(backups);
    const back = goesBack[n];
    if (back) await this.goBack(back.on, back.to);
  }

  override async afterStep(n: number, { away = () => false }: Weeks) {
    const on = this.random.whole(0, this.shops.length - 1);
    if (this.synced && this.chance(0.05) && !away(on, n)) await this.sync(on);
  }

  override async evening(n: number, { days }: Weeks) {
    await this.checkDrawers();
    for (const on of this.shops.keys()) check(this, on);
    if (this.problems.length > 0) return;
    // Some forget to close their shift.
    for (const [key, cash] of [...this.drawers]) {
      if (n < days - 1 && this.chance(0.2)) continue;
      const [as, on, branch] = key.split(/ on | at /) as [string, string, Code];
      const { shift } = await this.call(Number(on), as, branch, 'cash.closeShift', { actual_cash: cash });
      if (shift.difference !== 0) this.say(`Shift of ${key}: ${shift.difference}`);
      this.drawers.delete(key);
    }
  }

  override async finish() {
    await this.sync();
    for (const on of this.shops.keys()) check(this, on);
    this.checkSums(0);
    this.problems.push(...(await compareScreens(this)));
  }
}
