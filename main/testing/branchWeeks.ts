import { mock } from 'node:test';
import { addDays } from '../../shared/days.ts';
import { REPORT_DEFINITIONS } from '../../shared/reports/catalogue/index.ts';
import { eodConfig } from '../../shared/reports/endOfDay.ts';
import { returnedShare } from '../../shared/sales/returns.ts';
import { randomFrom } from '../../shared/testing/random.ts';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import { dispatch } from '../ipc/dispatch.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { runWithPlatform } from '../platform/platform.ts';
import { buildEndOfDay } from '../services/endOfDay/summary.ts';
import { updateSettings } from '../services/settings/settings.ts';
import { buildSessionUser } from '../services/users/sessionUser.ts';
import { findInconsistencies } from './consistency.ts';
import { openShop, type Shop } from './shop.ts';
import { openSyncedShops, type SyncedShops } from './syncedShops.ts';
import { type Goods, type Payment, type Till, tillOf } from './till.ts';

export const CODES = ['MAIN', 'MALL', 'PORT'] as const;
export type Code = (typeof CODES)[number];

/** Something that happened on one computer, and what it adds to each figure once a computer has heard of it. */
type Happened = { on: number; text: string; adds: Record<string, number> };
type SoldLine = {
  name: string;
  quantity: number;
  back: { event: Happened; quantity: number }[];
  total: number;
  tax: number;
};
type Sold = {
  uuid: string;
  branch: Code;
  day: string;
  lines: SoldLine[];
  total: number;
  customer: string | null;
  /** Everything that was done to it. Whoever hasn't heard of all of it leaves it alone. */
  history: Happened[];
  card: Card | null;
  paidByCard: number;
  earned: number;
  used: number;
  adds: Record<string, number>;
  over?: Happened;
};
type Card = { uuid: string; code: string; kind: 'gift' | 'voucher'; history: Happened[] };
type Preorder = {
  uuid: string;
  branch: Code;
  name: string;
  quantity: number;
  total: number;
  paid: number;
  customer: string;
  history: Happened[];
  state: string;
};
type Promotion = {
  uuid: string;
  name: string;
  percent: number;
  coupon: string | null;
  most: number;
  history: Happened[];
  ended: Happened | null;
};
type Expense = { uuid: string; branch: Code; day: string; amount: number; history: Happened[] };

const best = (offers: Promotion[]) =>
  offers.reduce<Promotion | null>((most, one) => (one.percent > (most?.percent ?? 0) ? one : most), null);

/**
 * What each computer numbers for itself, and what it alone knows: the log of its people's actions, and the movements of its
 * drawers.
 */
const LOCAL =
  /(^|_)ids?$|^(server_version|sync_status|number|key|reference_uuid|recent_sales|device_name|opened_here|practised|discarded|belowShelf|giftCards|[a-z]+_by|movements|cashIn|cashOut|refunds)$/;
const ONLY_HERE: ReadonlySet<string> = new Set(['cash_movement', 'attendance_activity']);

/** Rows in one order, without the ids of one computer. */
function tidy(value: unknown): unknown {
  if (Array.isArray(value)) {
    const rows = value.map(tidy);
    return rows.some((row) => row && typeof row === 'object')
      ? rows
          .map((row) => [JSON.stringify(row), row] as const)
          .sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0))
          .map(([, row]) => row)
      : rows;
  }
  if (!value || typeof value !== 'object') return value;
  return Object.fromEntries(
    Object.entries(value)
      .filter(([key]) => !LOCAL.test(key))
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([key, one]) => [key, tidy(one)]),
  );
}

function firstDifference(a: unknown, b: unknown, path: string): string | null {
  if (a && b && typeof a === 'object' && typeof b === 'object') {
    const found = [...new Set([...Object.keys(a), ...Object.keys(b)])].flatMap(
      (key) => firstDifference((a as never)[key], (b as never)[key], `${path}.${key}`) ?? [],
    );
    return found.length > 0
      ? found.slice(0, 4).join('; ') + (found.length > 4 ? ` (+${found.length - 4})` : '')
      : null;
  }
  return Object.is(a, b) || (a ?? null) === (b ?? null)
    ? null
    : `${path} ${JSON.stringify(a)?.slice(0, 150)} ≠ ${JSON.stringify(b)?.slice(0, 150)}`;
}

const RATE = 10;
/** The percentage that stays with the house when a pre-order is cancelled. */
const KEPT = 30;
const OFFERS: Record<string, { tax: 'none' | 'on top' | 'within'; price: number; cost: number }> = {
  Rice: { tax: 'none', price: 1000, cost: 600 },
  Soap: { tax: 'on top', price: 500, cost: 150 },
  Oil: { tax: 'within', price: 2200, cost: 1100 },
};
const NAMES = Object.keys(OFFERS);

/**
 * One business of three branches that trades at random on one or more computers. Each step notes what it adds to every
 * figure, and a computer must show the plain sum of all that it has heard of, at any time.
 */
export class BranchWeeks {
  readonly random;
  readonly shops: Shop[];
  readonly tills: Till[];
  readonly synced: SyncedShops | null;
  /** The computers of each branch. */
  readonly at: Record<Code, number[]>;
  heard: Set<Happened>[];
  cloud = new Set<Happened>();
  readonly log: string[] = [];
  readonly problems: string[] = [];
  /** The kinds of steps that really happened. */
  readonly done = new Set<string>();
  /** Set by head office. A computer asks for the last one that it has heard of. */
  prices: { name: string; price: number; event: Happened }[] = [];
  memberPrices: { name: string; price: number; event: Happened }[] = [];
  customers: { uuid: string; member: boolean }[] = [];
  sales: Sold[] = [];
  cards: Card[] = [];
  preorders: Preorder[] = [];
  promotions: Promotion[] = [];
  expenses: Expense[] = [];
  drawers = new Map<string, number>();
  day = '';
  from = '';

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
    this.random = randomFrom(seed);
    this.shops = shops;
    this.tills = shops.map(tillOf);
    this.synced = synced;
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

  id(on: number, table: string, uuid: string): number {
    const id = this.tills[on]!.value<number | undefined>(`SELECT id FROM ${table} WHERE uuid = ?`, uuid);
    if (!id) throw new Error(`${table} ${uuid} should be known on computer ${on}`);
    return id;
  }
  uuid = (on: number, table: string, id: number) =>
    this.tills[on]!.value<string>(`SELECT uuid FROM ${table} WHERE id = ?`, id);
  branchId = (on: number, of: Code) =>
    this.tills[on]!.value('SELECT id FROM branches WHERE code = ?', of) ??
    this.tills[on]!.value('SELECT id FROM branches ORDER BY id');
  userId = (on: number, name: string) =>
    this.tills[on]!.value('SELECT id FROM users WHERE username = ?', name);
  place = (on: number, of: Code) =>
    this.tills[on]!.value(
      `SELECT w.id FROM warehouses w JOIN branches b ON b.id = w.branch_id WHERE b.code = ? ORDER BY w.id`,
      of,
    );
  goods = (on: number, name: string) =>
    this.shops[on]!.db.prepare<Goods>('SELECT id, name, selling_price FROM products WHERE name = ?').get(
      name,
    )!;

  any = <T>(values: readonly T[]): T | undefined =>
    values.length ? values[this.random.whole(0, values.length - 1)] : undefined;
  chance = (odds: number) => this.random.draw() < odds;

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

  async open() {
    const till = this.tills[0]!;
    const owner = <C extends Channel>(channel: C, payload?: ChannelInput<C>) =>
      this.shops[0]!.call(channel, payload, { as: 'owner' });
    updateSettings(this.shops[0]!.ctx(), { loyalty: { enabled: true, redemption_value: 2 } });
    const first = (await owner('branches.list'))[0]!;
    await owner('branches.save', { id: first.id, code: 'MAIN', name: 'Main' });
    await owner('branches.save', { code: 'MALL', name: 'Mall' });
    await owner('branches.save', { code: 'PORT', name: 'Airport' });
    const person = (username: string, role: string, branches: Code[]) =>
      owner('users.save', {
        username,
        full_name: username,
        password: 'a long password',
        role_codes: [role],
        branch_ids: branches.map((code) => this.branchId(0, code)),
      });
    for (const code of CODES) {
      await person(`manager${code}`, 'manager', [code]);
      await person(`cashier${code}`, 'cashier', [code]);
    }
    await person('floater', 'cashier', ['MALL', 'PORT']);
    await person('area', 'manager', []);
    await owner('settings.saveTaxRate', { name: 'Ten', rate: RATE });
    const tax = till.value('SELECT id FROM tax_rates WHERE rate = ? ORDER BY id DESC', RATE);
    await owner('customerGroups.save', { name: 'Members' });
    const groupId = till.value('SELECT id FROM customer_groups');
    for (const name of NAMES) {
      const { price, cost, tax: how } = OFFERS[name]!;
      const { id } = await till.product({
        name,
        selling_price: price,
        cost_price: cost,
        opening_stock: 500,
        tax_rate_id: how === 'none' ? null : tax,
        tax_inclusive: how === 'within',
      });
      this.prices.push({
        name,
        price,
        event: this.happen(0, `price of ${name}`, { [`stock MAIN ${name}`]: 500 }),
      });
      for (const code of ['MALL', 'PORT'] as const) {
        await owner('inventory.adjust', {
          product_id: id,
          warehouse_id: this.place(0, code),
          quantity: 200,
          reason: 'opening_stock',
        });
        this.happen(0, 'stock', { [`stock ${code} ${name}`]: 200 });
      }
    }
    await owner('customerGroups.setPrices', {
      product_id: this.goods(0, 'Rice').id,
      prices: [{ group_id: groupId, price: 900 }],
    });
    this.memberPrices.push({ name: 'Rice', price: 900, event: this.happen(0, 'member price') });
    for (let n = 0; n < 4; n++) {
      const member = n === 0;
      const id = await till.customer({
        name: `Client ${n}`,
        credit_limit: 0,
        customer_group_id: member ? groupId : null,
      });
      this.customers.push({ uuid: this.uuid(0, 'customers', id), member });
    }
    await this.sync();
  }

  staff(branch: Code): string[] {
    const own = [`manager${branch}`, `cashier${branch}`, 'area'];
    return branch === 'MAIN' ? own : [...own, 'floater'];
  }
  isManager = (as: string) => as.startsWith('manager') || as === 'area';
  drawer = (on: number, as: string) => `${as} on ${on}`;
  cash(on: number, as: string, amount: number) {
    const key = this.drawer(on, as);
    this.drawers.set(key, (this.drawers.get(key) ?? 0) + amount);
  }
  async shiftOpen(on: number, as: string, branch: Code) {
    if (this.drawers.has(this.drawer(on, as))) return;
    const opening_float = this.random.whole(5, 9) * 10_000;
    await this.call(on, as, branch, 'cash.openShift', { opening_float });
    this.drawers.set(this.drawer(on, as), opening_float);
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

  async sell(on: number, as: string, branch: Code) {
    const till = this.tills[on]!;
    const customer = this.any([null, ...this.customers]) ?? null;
    const names = this.random.shuffle(NAMES).slice(0, this.random.whole(1, 3));
    const quantities = names.map(() => this.random.whole(1, 4));
    const known = this.offers(on);
    const coupon = this.any([undefined, ...known.filter((one) => one.coupon)]);
    const percent = (name: string) =>
      best(known.filter((one) => (one.coupon ? one === coupon : one.name === name)));
    const points =
      customer && names.length === 1 && this.chance(0.5)
        ? Math.min(Math.max(0, this.figure(on, `points ${customer.uuid}`)), 40)
        : 0;
    const priced = names.map((name, i) => ({
      name,
      quantity: quantities[i]!,
      promotion: percent(name),
      ...this.lineOf(
        on,
        name,
        quantities[i]!,
        customer?.member ?? false,
        percent(name)?.percent ?? 0,
        points * 2,
      ),
    }));
    const sum = (value: (line: (typeof priced)[number]) => number) =>
      priced.reduce((all, line) => all + value(line), 0);
    const total = sum((line) => line.total);
    const balance = customer ? this.figure(on, `balance ${customer.uuid}`) : 0;

    const payments: Payment[] = [];
    let due = total;
    const paid: Record<string, number> = {};
    const pay = (code: string, amount: number, fields: Partial<Payment> = {}) => {
      if (amount <= 0) return;
      payments.push(till.pay(code, amount, fields));
      paid[code] = (paid[code] ?? 0) + amount;
      due -= amount;
    };
    const card = this.chance(0.35)
      ? this.any(this.cards.filter((one) => this.knows(on, one) && this.figure(on, `card ${one.uuid}`) > 0))
      : undefined;
    let forfeited = 0;
    if (card) {
      const worth = this.figure(on, `card ${card.uuid}`);
      const amount = Math.min(worth, due);
      pay(card.kind === 'gift' ? 'gift_card' : 'voucher', amount, { reference: card.code });
      if (card.kind === 'voucher') forfeited = worth - amount;
    }
    const paidByCard = total - due;
    if (due > 0 && this.chance(0.3)) pay('card', this.random.whole(1, due));
    let onAccount = 0;
    const credit = customer ? Math.max(0, -balance) : 0;
    if (due > 0 && customer && (this.isManager(as) ? this.chance(0.4) : credit > 0)) {
      onAccount = this.isManager(as) ? this.random.whole(1, due) : Math.min(credit, due);
      due -= onAccount;
    }
    pay('cash', due);
    const result = await this.call(on, as, branch, 'sales.checkout', {
      lines: priced.map((line) =>
        till.line(this.goods(on, line.name), line.quantity, { unit_price: line.price }),
      ),
      payments,
      customer_id: customer ? this.id(on, 'customers', customer.uuid) : undefined,
      coupon_code: coupon?.coupon,
      redeem_points: points || undefined,
    });
    if (result.kind !== 'sale') throw new Error('no sale');
    const { sale } = result;
    if (
      sale.total !== total ||
      sale.tax_total !== sum((line) => line.tax) ||
      sale.discount_total !== sum((line) => line.discount)
    )
      this.say(
        `Sale of ${JSON.stringify(priced)} with ${points} points: ${sale.total} tax ${sale.tax_total} off ${sale.discount_total}`,
      );
    if (sale.balance_due + sale.credit_used !== onAccount)
      this.say(`On account ${sale.balance_due}+${sale.credit_used}, should be ${onAccount}`);
    const earned = customer ? Math.floor(total / 100) : 0;
    const d = `${this.day} ${branch}`;
    const adds: Record<string, number> = {
      [`${d} net`]: total,
      [`${d} count`]: 1,
      [`${d} tax`]: sale.tax_total,
      [`${d} discount`]: sale.discount_total,
      [`${d} cost`]: sum((line) => OFFERS[line.name]!.cost * line.quantity),
      'ledger 1000': paid.cash ?? 0,
      'ledger 1100': onAccount,
      'ledger 2100': -sale.tax_total,
    };
    for (const [code, amount] of Object.entries(paid)) adds[`${d} by ${code}`] = amount;
    for (const line of priced) adds[`stock ${branch} ${line.name}`] = -line.quantity;
    for (const promotion of new Set(priced.map((line) => line.promotion)))
      if (promotion) adds[`uses ${promotion.uuid}`] = 1;
    if (customer) {
      adds[`balance ${customer.uuid}`] = onAccount;
      adds[`points ${customer.uuid}`] = earned - points;
    }
    if (card) adds[`card ${card.uuid}`] = -paidByCard - forfeited;
    this.cash(on, as, paid.cash ?? 0);
    const sold: Sold = {
      uuid: this.uuid(on, 'sales', sale.id),
      branch,
      day: this.day,
      total,
      customer: customer?.uuid ?? null,
      history: [],
      card: card ?? null,
      paidByCard,
      earned,
      used: points,
      adds,
      lines: priced.map((line) => ({
        name: line.name,
        back: [],
        quantity: line.quantity,
        total: line.total,
        tax: line.tax,
      })),
    };
    this.happen(on, `sold ${total} at ${branch}`, adds, sold);
    this.sales.push(sold);
  }

  /** What came back of a line as far as this computer knows: two may take back the same piece. */
  backOf = (on: number, { back }: SoldLine) =>
    back.filter(({ event }) => this.heard[on]!.has(event)).map(({ quantity }) => quantity);
  leftOf = (on: number, line: SoldLine) =>
    this.backOf(on, line).reduce((left, back) => left - back, line.quantity);
  /** Now and then somebody doesn't know what another computer has done to it. */
  mayTouch = (on: number, one: { history: readonly Happened[] }) =>
    this.knows(on, one) || (this.chance(0.3) && this.heard[on]!.has(one.history[0]!));

  async takeBack(on: number, as: string, branch: Code) {
    const sold = this.any(
      this.sales.filter(
        (sale) =>
          !sale.over && this.mayTouch(on, sale) && sale.lines.some((line) => this.leftOf(on, line) > 0),
      ),
    );
    if (!sold) return false;
    const sale_id = this.id(on, 'sales', sold.uuid);
    const { items } = await this.call(on, as, branch, 'sales.get', { id: sale_id });
    const places = this.random
      .shuffle([...sold.lines.keys()])
      .filter((i) => this.leftOf(on, sold.lines[i]!) > 0);
    const chosen = places.slice(0, this.random.whole(1, places.length));
    const back = chosen.map((i) => ({ i, quantity: this.random.whole(1, this.leftOf(on, sold.lines[i]!)) }));
    const method = this.random.pick([
      'cash',
      'card',
      sold.customer ? 'credit' : 'cash',
      sold.card?.kind === 'gift' ? 'gift_card' : 'cash',
    ]);
    const till = this.tills[on]!;
    const { refund_total, return_id } = await this.call(on, as, branch, 'sales.refund', {
      sale_id,
      items: back.map(({ i, quantity }) => ({ sale_item_id: items[i]!.id, quantity })),
      reason: 'Not wanted',
      refund_method_id: till.methodId(method),
      authorized_by: this.userId(on, as),
    });
    const row = this.shops[on]!.db.prepare<{ payout: number; points_taken: number; points_given: number }>(
      'SELECT * FROM sale_returns WHERE id = ?',
    ).get(return_id)!;
    let worth = 0;
    let tax = 0;
    const d = `${this.day} ${branch}`;
    const adds: Record<string, number> = {};
    for (const { i, quantity } of back) {
      const line = sold.lines[i]!;
      const earlier = this.backOf(on, line);
      const part = (whole: number) => returnedShare(whole, line.quantity, earlier, quantity);
      worth += part(line.total);
      tax += part(line.tax);
      adds[`stock ${branch} ${line.name}`] = (adds[`stock ${branch} ${line.name}`] ?? 0) + quantity;
    }
    if (worth !== refund_total) this.say(`Refund ${refund_total}, should be ${worth}`);
    adds[`${d} returned`] = refund_total;
    adds[`${d} returns`] = 1;
    adds['ledger 2100'] = tax;
    if (method === 'cash') adds['ledger 1000'] = -row.payout;
    const offAccount = method === 'credit' ? refund_total : refund_total - row.payout;
    adds['ledger 1100'] = -offAccount;
    if (sold.customer) {
      adds[`balance ${sold.customer}`] = -offAccount;
      adds[`points ${sold.customer}`] = row.points_given - row.points_taken;
      if (
        sold.lines.every((line, i) => back.some((one) => one.i === i && one.quantity === line.quantity)) &&
        (row.points_taken !== sold.earned || row.points_given !== sold.used)
      )
        this.say(`Points ${JSON.stringify(row)}, should be ${sold.earned} and ${sold.used}`);
    }
    if (method === 'gift_card') adds[`card ${sold.card!.uuid}`] = row.payout;
    if (method === 'cash') this.cash(on, as, -row.payout);
    const event = this.happen(on, `took back ${refund_total} at ${branch} by ${method}`, adds, sold);
    for (const { i, quantity } of back) sold.lines[i]!.back.push({ event, quantity });
  }

  async voidSale(on: number, as: string, branch: Code) {
    const sold = this.any(
      this.sales.filter(
        (sale) =>
          !sale.over &&
          this.knows(on, sale) &&
          sale.lines.every((line) => this.leftOf(on, line) === line.quantity),
      ),
    );
    if (!sold) return false;
    await this.call(on, as, branch, 'sales.void', {
      id: this.id(on, 'sales', sold.uuid),
      reason: 'Mistake',
      authorized_by: this.userId(on, as),
    });
    const adds: Record<string, number> = Object.fromEntries(
      Object.entries(sold.adds).map(([key, value]) => [key, -value]),
    );
    if (sold.card) adds[`card ${sold.card.uuid}`] = sold.paidByCard;
    const d = `${this.day} ${sold.branch}`;
    adds[`${d} voided`] = sold.total;
    adds[`${d} voids`] = 1;
    this.cash(on, as, adds['ledger 1000'] ?? 0);
    sold.over = this.happen(on, `voided ${sold.total} of ${sold.branch} at ${branch}`, adds, sold);
  }

  async payOnAccount(on: number, as: string, branch: Code) {
    const customer = this.any(this.customers.filter(({ uuid }) => this.figure(on, `balance ${uuid}`) > 0));
    if (!customer) return false;
    const amount = this.random.whole(1, this.figure(on, `balance ${customer.uuid}`));
    const method = this.random.pick(['cash', 'card']);
    await this.call(on, as, branch, 'payments.record', {
      customer_id: this.id(on, 'customers', customer.uuid),
      amount,
      payment_method_id: this.tills[on]!.methodId(method),
    });
    if (method === 'cash') this.cash(on, as, amount);
    this.happen(on, `${amount} on account at ${branch}`, {
      [`balance ${customer.uuid}`]: -amount,
      [`${this.day} ${branch} on account`]: amount,
      'ledger 1100': -amount,
      'ledger 1000': method === 'cash' ? amount : 0,
    });
  }

  async sellCard(on: number, as: string, branch: Code) {
    const card = this.any(this.cards.filter((one) => one.kind === 'gift' && this.knows(on, one)));
    const amount = this.random.whole(5, 50) * 100;
    const into_drawer = this.chance(0.5);
    if (card && this.chance(0.4)) {
      await this.call(on, as, branch, 'giftcards.topUp', {
        id: this.id(on, 'gift_cards', card.uuid),
        amount,
        into_drawer,
      });
      this.happen(on, `topped up ${amount}`, { [`card ${card.uuid}`]: amount });
    } else {
      const kind = this.random.pick(['gift', 'voucher'] as const);
      const { id, code } = await this.call(on, as, branch, 'giftcards.issue', {
        amount,
        kind,
        into_drawer,
      });
      const made: Card = { uuid: this.uuid(on, 'gift_cards', id), code, kind, history: [] };
      this.happen(on, `issued ${kind} ${amount}`, { [`card ${made.uuid}`]: amount }, made);
      this.cards.push(made);
    }
    if (into_drawer) this.cash(on, as, amount);
  }

  async order(on: number, as: string, branch: Code) {
    const till = this.tills[on]!;
    const preorder = this.chance(0.7)
      ? this.any(this.preorders.filter((one) => one.state === 'open' && this.knows(on, one)))
      : undefined;
    if (!preorder) {
      const name = this.any(NAMES)!;
      const quantity = this.random.whole(1, 3);
      const customer = this.any(this.customers)!;
      const line = this.lineOf(on, name, quantity, customer.member, 0);
      const unit = OFFERS[name]!.tax === 'on top' ? (line.price * (100 + RATE)) / 100 : line.price;
      const total = unit * quantity;
      const paid = this.random.whole(1, total);
      const made = await this.call(on, as, branch, 'rtw.createPreorder', {
        customer_id: this.id(on, 'customers', customer.uuid),
        product_id: this.goods(on, name).id,
        quantity,
        payments: [till.pay('cash', paid)],
      });
      if (made.total !== total)
        this.say(`Pre-order of ${quantity} ${name}: ${made.total}, should be ${total}`);
      this.cash(on, as, paid);
      const own: Preorder = {
        uuid: this.uuid(on, 'preorders', made.id),
        branch,
        name,
        quantity,
        total,
        paid,
        customer: customer.uuid,
        history: [],
        state: 'open',
      };
      this.happen(
        on,
        `pre-order ${total}`,
        { 'ledger 1000': paid, 'ledger 2200': -paid, [`${this.day} ${branch} deposits`]: paid },
        own,
      );
      this.preorders.push(own);
      return;
    }
    const id = this.id(on, 'preorders', preorder.uuid);
    if (this.chance(0.25) && this.isManager(as)) {
      const refund_as = this.random.pick(['cash', 'store_credit'] as const);
      const ended = await this.call(on, as, branch, 'rtw.cancelPreorder', {
        id,
        reason: 'No',
        refund_as,
        payment_method_id: till.methodId('cash'),
      });
      preorder.state = 'cancelled';
      const back = preorder.paid - Math.round((preorder.paid * KEPT) / 100);
      const adds: Record<string, number> = { 'ledger 2200': preorder.paid };
      if (refund_as === 'cash') {
        adds['ledger 1000'] = -back;
        this.cash(on, as, -back);
        this.happen(on, 'pre-order cancelled for cash', adds, preorder);
      } else {
        const code = ended.gift_card!;
        const uuid = till.value<string>('SELECT uuid FROM gift_cards WHERE code = ?', code);
        const card: Card = { uuid, code, kind: 'gift', history: [] };
        adds[`card ${uuid}`] = back;
        this.happen(on, 'pre-order cancelled for credit', adds, preorder, card);
        // It belongs to its customer, whom the other steps don't name.
      }
      return;
    }
    // The home branch marks it as ready.
    await this.call(on, as, branch, 'rtw.preorders', {});
    const bill = await this.call(on, as, branch, 'tradeWork.bill', { kind: 'preorder', id, part: 'balance' });
    if (bill.due !== preorder.total - preorder.paid)
      this.say(`Pre-order due ${bill.due}, should be ${preorder.total - preorder.paid}`);
    // An offer comes on top of the agreed price, as far as there is something left to pay.
    const offer = best(this.offers(on).filter((one) => !one.coupon && one.name === preorder.name));
    const off = Math.min(
      Math.round((preorder.total * (offer?.percent ?? 0)) / 100),
      preorder.total - preorder.paid,
    );
    const total = preorder.total - off;
    const due = total - preorder.paid;
    const result = await this.call(on, as, branch, 'sales.checkout', {
      lines: bill.lines.map(({ key, product_id, name, quantity, unit_price, source }) => ({
        key,
        product_id,
        name,
        quantity,
        unit_price,
        source,
      })),
      payments: due > 0 ? [till.pay('cash', due)] : [],
    });
    if (result.kind !== 'sale') throw new Error('no sale');
    const { sale } = result;
    if (sale.total !== total) this.say(`Collected for ${sale.total}, should be ${total}`);
    preorder.state = 'collected';
    this.cash(on, as, due);
    const d = `${this.day} ${branch}`;
    const how = OFFERS[preorder.name]!.tax;
    const tax = how === 'none' ? 0 : total - Math.round(total / (1 + RATE / 100));
    this.happen(
      on,
      `pre-order of ${preorder.branch} collected at ${branch}`,
      {
        [`${d} net`]: total,
        [`${d} discount`]: off,
        ...(off > 0 && { [`uses ${offer!.uuid}`]: 1 }),
        [`${d} count`]: 1,
        [`${d} tax`]: tax,
        [`${d} cost`]: OFFERS[preorder.name]!.cost * preorder.quantity,
        [`${d} by cash`]: due,
        [`${d} by work_deposit`]: preorder.paid,
        [`stock ${branch} ${preorder.name}`]: -preorder.quantity,
        [`points ${preorder.customer}`]: Math.floor(total / 100),
        'ledger 1000': due,
        'ledger 2200': preorder.paid,
        'ledger 2100': -tax,
      },
      preorder,
    );
  }

  async spend(on: number, as: string, branch: Code) {
    const stored = this.chance(0.3)
      ? this.any(this.expenses.filter((one) => this.knows(on, one)))
      : undefined;
    const till = this.tills[on]!;
    const amount = this.random.whole(1, 500);
    const category_id = till.value('SELECT id FROM expense_categories ORDER BY name LIMIT 1');
    if (stored) {
      const id = this.id(on, 'expenses', stored.uuid);
      if (this.chance(0.5)) {
        await this.call(on, as, branch, 'expenses.delete', { id });
        this.happen(
          on,
          'expense deleted',
          { [`${stored.day} ${stored.branch} expenses`]: -stored.amount, 'ledger 1000': stored.amount },
          stored,
        );
        this.expenses = this.expenses.filter((one) => one !== stored);
      } else {
        await this.call(on, as, branch, 'expenses.save', {
          id,
          category_id,
          amount,
          payment_method_id: till.methodId('cash'),
          expense_date: stored.day,
        });
        this.happen(
          on,
          'expense corrected',
          {
            [`${stored.day} ${stored.branch} expenses`]: amount - stored.amount,
            'ledger 1000': stored.amount - amount,
          },
          stored,
        );
        stored.amount = amount;
      }
      return;
    }
    const from_drawer = this.chance(0.5);
    await this.call(on, as, branch, 'expenses.save', {
      category_id,
      amount,
      from_drawer,
      payment_method_id: till.methodId('cash'),
      expense_date: this.day,
    });
    if (from_drawer) this.cash(on, as, -amount);
    const made: Expense = {
      uuid: till.value<string>('SELECT uuid FROM expenses ORDER BY id DESC LIMIT 1'),
      branch,
      day: this.day,
      amount,
      history: [],
    };
    this.happen(
      on,
      `expense ${amount}`,
      { [`${this.day} ${branch} expenses`]: amount, 'ledger 1000': -amount },
      made,
    );
    // What a drawer paid stays as it is.
    if (!from_drawer) this.expenses.push(made);
  }

  /** The drawer's cash goes to whoever comes next, less what is brought to the bank. */
  async handOver(on: number, as: string, branch: Code) {
    const next = this.any(
      this.staff(branch).filter((one) => one !== as && !this.drawers.has(this.drawer(on, one))),
    );
    if (!next) return false;
    let cash = this.drawers.get(this.drawer(on, as))!;
    if (cash < 0) return false;
    const banked = this.random.whole(0, Math.floor(cash / 2));
    if (banked > 0) {
      await this.call(on, as, branch, 'cash.movement', {
        kind: 'cash_out',
        amount: banked,
        reason: 'To the bank',
      });
      await this.call(on, 'owner', branch, 'finance.bank', { amount: banked });
      this.happen(on, `banked ${banked}`, { 'ledger 1000': -banked });
      cash -= banked;
    }
    const off = this.random.pick([0, 0, 0, 7, -3]);
    const counted = Math.max(0, cash + off);
    const { shift } = await this.call(on, as, branch, 'cash.closeShift', { actual_cash: counted });
    if (shift.difference !== counted - cash)
      this.say(`Shift of ${as}: ${shift.difference}, should be ${counted - cash}`);
    this.happen(on, 'shift closed', { 'ledger 1000': counted - cash });
    this.drawers.delete(this.drawer(on, as));
    await this.call(on, next, branch, 'cash.openShift', { opening_float: counted });
    this.drawers.set(this.drawer(on, next), counted);
  }

  /** Head office decides about prices and promotions. */
  async decide(on: number, _as: string, branch: Code) {
    if (on !== 0) return false;
    const what = this.random.pick(['price', 'member', 'offer', 'coupon', 'end', 'points']);
    const name = this.any(NAMES)!;
    const product = this.goods(on, name);
    if (what === 'price') {
      const price = OFFERS[name]!.price + this.random.whole(-3, 3) * 20;
      const { tax_rate_id } = await this.call(on, 'owner', branch, 'products.get', { id: product.id });
      await this.call(on, 'owner', branch, 'products.save', {
        id: product.id,
        name,
        selling_price: price,
        cost_price: OFFERS[name]!.cost,
        tax_rate_id,
        tax_inclusive: OFFERS[name]!.tax === 'within',
      });
      this.prices.push({ name, price, event: this.happen(on, `${name} costs ${price}`) });
    } else if (what === 'member') {
      const price = OFFERS[name]!.price - this.random.whole(4, 9) * 20;
      const group_id = this.tills[on]!.value('SELECT id FROM customer_groups');
      await this.call(on, 'owner', branch, 'customerGroups.setPrices', {
        product_id: product.id,
        prices: [{ group_id, price }],
      });
      this.memberPrices.push({ name, price, event: this.happen(on, `members pay ${price} for ${name}`) });
    } else if (what === 'offer' || what === 'coupon') {
      const coupon = what === 'coupon' ? `SAVE${this.promotions.length}` : null;
      const percent = this.random.whole(1, 6) * 5;
      const most = this.random.pick([0, 2, 5]);
      await this.call(on, 'owner', branch, 'promotions.save', {
        name: `Offer ${this.promotions.length}`,
        kind: coupon ? 'coupon' : 'percentage',
        value: percent,
        product_id: coupon ? null : product.id,
        coupon_code: coupon,
        max_uses: most || null,
        is_active: true,
      });
      const made: Promotion = {
        uuid: this.tills[on]!.value<string>('SELECT uuid FROM promotions ORDER BY id DESC LIMIT 1'),
        name: coupon ? '' : name,
        percent,
        coupon,
        most,
        history: [],
        ended: null,
      };
      this.happen(on, `offer ${percent}%`, {}, made);
      this.promotions.push(made);
    } else if (what === 'end') {
      const one = this.any(this.promotions.filter(({ ended }) => !ended));
      if (!one) return false;
      await this.call(on, 'owner', branch, 'promotions.delete', { id: this.id(on, 'promotions', one.uuid) });
      one.ended = this.happen(on, 'offer ended');
    } else {
      const customer = this.any(this.customers)!;
      const points = this.random.whole(1, 50);
      await this.call(on, 'owner', branch, 'customers.adjustPoints', {
        customer_id: this.id(on, 'customers', customer.uuid),
        points,
      });
      this.happen(on, `${points} points given`, { [`points ${customer.uuid}`]: points });
    }
  }

  async step() {
    const branch = this.random.pick([...CODES]);
    const on = this.any(this.at[branch])!;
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
    const busy = able.filter((one) => this.drawers.has(this.drawer(on, one)));
    const as = this.any(busy.length > 0 && this.chance(0.8) ? busy : able)!;
    this.log.push(`${this.day} ${name} ${as} at ${branch} on ${on}`);
    await this.shiftOpen(on, as, branch);
    try {
      if ((await this[name](on, as, branch)) !== false) this.done.add(name);
    } catch (error) {
      const { code, key, message } = error as { code?: string; key?: string; message: string };
      if (!code || ['unexpected', 'schema'].includes(code) || (code === 'validation' && !key))
        throw new Error(`${this.log.at(-1)}: ${message}`, { cause: error });
    }
  }

  say(text: string) {
    this.problems.push(`${text}  [${this.log.length} ${this.log.at(-1)}]`);
  }

  async checkDrawers() {
    for (const [key, cash] of this.drawers) {
      const [as, on] = key.split(' on ') as [string, string];
      const { report } = await this.call(Number(on), as, 'MALL', 'cash.currentShift');
      if (report?.expectedCash !== cash)
        this.say(`Drawer of ${key}: ${report?.expectedCash}, should be ${cash}`);
    }
  }

  /** Every figure that this computer shows, by what it has heard of. */
  check(on: number) {
    const { db } = this.shops[on]!;
    const ctx = this.shops[on]!.ctx();
    const till = this.tills[on]!;
    const compare = (key: string, shown: number) => {
      const expected = this.figure(on, key);
      if (shown !== expected) this.say(`Computer ${on}: ${key}: ${shown}, should be ${expected}`);
    };
    for (const { uuid } of this.customers) {
      const id = this.id(on, 'customers', uuid);
      compare(`balance ${uuid}`, till.value('SELECT account_balance FROM customers WHERE id = ?', id));
      compare(`points ${uuid}`, till.value('SELECT loyalty_points FROM customers WHERE id = ?', id));
    }
    for (const card of this.cards)
      if (this.knows(on, card))
        compare(`card ${card.uuid}`, till.value('SELECT balance FROM gift_cards WHERE uuid = ?', card.uuid));
    for (const code of CODES)
      for (const name of NAMES)
        compare(
          `stock ${code} ${name}`,
          till.value(
            'SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?',
            this.goods(on, name).id,
            this.place(on, code),
          ),
        );
    const ledger = till.ledger();
    for (const code of ['1000', '1100', '2100', '2200']) compare(`ledger ${code}`, ledger[code] ?? 0);
    for (let day = this.from; day <= this.day; day = addDays(day, 1))
      for (const code of CODES) {
        const { summary, returns, expenses, deposits, payments, checks } = buildEndOfDay(
          ctx,
          eodConfig({ branch_ids: [this.branchId(on, code)] }),
          day,
          { at: new Date(), syncs: false },
        );
        const d = `${day} ${code}`;
        compare(`${d} net`, summary.net);
        compare(`${d} count`, summary.transactions);
        compare(`${d} tax`, summary.tax);
        compare(`${d} discount`, summary.discount);
        compare(`${d} cost`, summary.cost);
        compare(`${d} on account`, summary.collected_on_account);
        compare(`${d} returned`, returns.total);
        compare(`${d} returns`, returns.count);
        compare(`${d} voided`, returns.voided_total);
        compare(`${d} voids`, returns.voids);
        compare(`${d} expenses`, expenses.total);
        compare(`${d} deposits`, deposits.total);
        for (const method of ['cash', 'card', 'gift_card', 'voucher', 'work_deposit']) {
          const name = till.value<string>('SELECT name FROM payment_methods WHERE code = ?', method);
          compare(`${d} by ${method}`, payments.find((one) => one.name === name)?.amount ?? 0);
        }
        for (const check of checks)
          if (check.status === 'error') this.say(`Computer ${on}: end of ${day}: ${JSON.stringify(check)}`);
      }
    for (const wrong of findInconsistencies(db)) this.say(`Computer ${on}: ${wrong}`);
  }

  /** What the pages of two computers show, without the numbers that each gives its own rows. */
  async compareScreens(): Promise<string[]> {
    if (!this.synced) return [];
    const found = new Map<string, string>();
    const all = await Promise.all(this.shops.map((_, on) => this.screens(on)));
    for (const on of this.shops.keys()) {
      if (on === 0) continue;
      for (const [name, answer] of all[on]!) {
        const difference = firstDifference(all[0]!.get(name), answer, '');
        if (difference) found.set(name, `0 and ${on}: ${difference}`);
      }
    }
    return [...found].map(([name, text]) => `${name}: ${text}`);
  }

  async screens(on: number): Promise<Map<string, unknown>> {
    const answers = new Map<string, unknown>();
    const { db } = this.shops[on]!;
    const period = { from: this.from, to: this.day };
    const ask = async (name: string, channel: Channel, payload?: object) => {
      answers.set(name, tidy(await this.call(on, 'owner', 'MAIN', channel, payload as never)));
    };
    const offered = new Set((await this.call(on, 'owner', 'MAIN', 'reports.list')).map(({ key }) => key));
    for (const { key, filters } of REPORT_DEFINITIONS) {
      if (ONLY_HERE.has(key) || !offered.has(key)) continue;
      await ask(`report ${key}`, 'reports.run', { key, params: { ...period, limit: 10_000 } });
      if (filters.includes('branch'))
        for (const code of CODES)
          await ask(`report ${key} of ${code}`, 'reports.run', {
            key,
            params: { ...period, limit: 10_000, branchId: this.branchId(on, code) },
          });
    }
    await ask('dashboard', 'dashboard.summary', period);
    await ask('exceptions', 'dashboard.exceptions', period);
    await ask('trial balance', 'accounting.trialBalance', {});
    await ask('profit and loss', 'accounting.profitLoss', period);
    await ask('balance sheet', 'accounting.balanceSheet', { to: this.day });
    const page = { page: 1, pageSize: 500 };
    await ask('journal', 'accounting.journal', page);
    await ask('customers', 'customers.list', page);
    await ask('payments', 'payments.list', page);
    await ask('cards', 'giftcards.list', page);
    await ask('sales', 'sales.list', { ...page, ...period });
    await ask('sales summary', 'sales.summary', period);
    await ask('shifts', 'cash.shifts', page);
    await ask('promotions', 'promotions.list', {});
    await ask('products', 'products.list', page);
    await ask('levels', 'inventory.levels', page);
    await ask('movements', 'inventory.movements', page);
    await ask('expenses', 'expenses.list', { ...page, ...period });
    await ask('preorders', 'rtw.preorders', { status: 'all' });
    await ask('commission', 'staff.commission', period);
    const rows = (table: string) =>
      db.prepare<{ id: number; uuid: string }>(`SELECT id, uuid FROM ${table} ORDER BY uuid`).all();
    for (const { id, uuid } of rows('cash_shifts')) await ask(`shift ${uuid}`, 'cash.shiftReport', { id });
    for (const { id, uuid } of rows('customers')) {
      await ask(`customer ${uuid}`, 'customers.get', { id });
      await ask(`history ${uuid}`, 'customers.history', { id, ...page });
      await ask(`points ${uuid}`, 'customers.loyalty', { id });
      await ask(`receivable ${uuid}`, 'receivables.customer', { id });
    }
    for (const { id, uuid } of rows('gift_cards')) await ask(`card ${uuid}`, 'giftcards.history', { id });
    for (const { id, uuid } of rows('sales')) await ask(`sale ${uuid}`, 'sales.get', { id });
    for (let day = this.from; day <= this.day; day = addDays(day, 1))
      answers.set(
        `end of ${day}`,
        tidy(buildEndOfDay(this.shops[on]!.ctx(), eodConfig({}), day, { at: new Date(), syncs: false })),
      );
    return answers;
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

  async trade({
    from,
    days,
    steps,
    joins = {},
    away = () => false,
  }: {
    from: string;
    days: number;
    steps: number;
    joins?: Record<number, Code>;
    away?: (on: number, day: number) => boolean;
  }): Promise<string[]> {
    const at = (day: string, minutes = 0) => Date.parse(`${day}T08:00:00Z`) + minutes * 60_000;
    mock.timers.enable({ apis: ['Date'], now: at(from) });
    try {
      this.from = from;
      this.day = from;
      await this.open();
      for (let n = 0; n < days; n++) {
        this.day = addDays(from, n);
        mock.timers.setTime(at(this.day, 5));
        if (this.synced && joins[n]) await this.join(joins[n]!);
        for (let step = 1; step <= steps; step++) {
          mock.timers.setTime(at(this.day, 10 + (step * 580) / steps));
          await this.step();
          if (this.problems.length > 0) return this.problems;
          const on = this.random.whole(0, this.shops.length - 1);
          if (this.synced && this.chance(0.05) && !away(on, n)) await this.sync(on);
        }
        await this.checkDrawers();
        for (const on of this.shops.keys()) this.check(on);
        if (this.problems.length > 0) return this.problems;
        // Some forget to close their shift.
        for (const [key, cash] of [...this.drawers]) {
          if (n < days - 1 && this.chance(0.2)) continue;
          const [as, on] = key.split(' on ') as [string, string];
          const { shift } = await this.call(Number(on), as, 'MALL', 'cash.closeShift', { actual_cash: cash });
          if (shift.difference !== 0) this.say(`Shift of ${key}: ${shift.difference}`);
          this.drawers.delete(key);
        }
      }
      await this.sync();
      for (const on of this.shops.keys()) this.check(on);
      this.problems.push(...(await this.compareScreens()));
    } finally {
      mock.timers.reset();
    }
    return this.problems;
  }
}
