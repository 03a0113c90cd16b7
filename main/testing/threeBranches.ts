import { copyFileSync, rmSync } from 'node:fs';
import { addDays } from '../../shared/days.ts';
import { openDatabase } from '../db/driver.ts';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { runReport } from '../services/reports/runReport.ts';
import { prepareBroughtInCopy } from '../services/restore/broughtInCopy.ts';
import { updateSettings } from '../services/settings/settings.ts';
import { createSyncEngine } from '../services/sync/host.ts';
import { Branches, CODES, type Code, NotHere } from './branches.ts';
import { findInconsistencies } from './consistency.ts';
import { type Plan, throwUnlessRefused } from './randomDays.ts';
import { openShop, type Shop, type ShopPerson } from './shop.ts';
import { openSyncedShops, type SyncedShops } from './syncedShops.ts';
import { type Line, type Till, tillOf } from './till.ts';
import { assertEverythingAgrees } from './tradingYear/figures.ts';

type SoldLine = { place: number; name: string; left: number };
type Sold = {
  uuid: string;
  branch: Code;
  day: string;
  lines: SoldLine[];
  total: number;
  cash: number;
  voided?: boolean;
  returned?: boolean;
};
type Day = {
  net: number;
  count: number;
  returned: number;
  voided: number;
  expenses: number;
  onAccount: number;
};
type Layby = {
  id: number;
  at: Code;
  name: string;
  quantity: number;
  total: number;
  paid: number;
  customer: string;
};

type Days = Plan & {
  /** After which days the computers hear of each other; without it, after each. */
  syncs?: (day: number) => boolean;
  /** What happens before a day begins. */
  mornings?: Record<number, () => Promise<unknown>>;
};

/** One business of three branches at random, beside plain sums for each branch. */
export class ThreeBranches extends Branches<Code, Days> {
  shops: Record<Code, Shop>;
  tills: Record<Code, Till>;
  names = ['Rice', 'Soap', 'Oil'];
  customers: string[] = [];
  cards: { uuid: string; code: string; balance: number }[] = [];
  shelves = new Map<string, number>();
  drawers = new Map<string, number>();
  onTheWay: { uuid: string; from: Code; to: Code; name: string; quantity: number }[] = [];
  coming: { branch: Code; name: string; quantity: number }[] = [];
  sales: Sold[] = [];
  laybys: Layby[] = [];
  orders: { uuid: string; to: Code; name: string; quantity: number }[] = [];
  days = new Map<string, Day>();

  static async open(seed: number, computers: 1 | 3): Promise<ThreeBranches> {
    const options = {
      modules: [
        'multi_branch',
        'loyalty',
        'layby',
        'accounting',
        'purchasing',
        'suppliers',
        'inventory',
        'warehouse',
        'hr_payroll',
      ],
    } as const;
    if (computers === 1) {
      const shop = openShop(options);
      return new ThreeBranches(seed, [shop, shop, shop], null);
    }
    const synced = await openSyncedShops(3, options);
    return new ThreeBranches(seed, synced.shops, synced);
  }

  constructor(seed: number, shops: Shop[], synced: SyncedShops | null) {
    super(seed, synced);
    this.shops = { MAIN: shops[0]!, MALL: shops[1]!, PORT: shops[2]! };
    this.tills = { MAIN: tillOf(shops[0]!), MALL: tillOf(shops[1]!), PORT: tillOf(shops[2]!) };
  }

  async close() {
    if (this.synced) await this.synced.close();
    else this.shops.MAIN.close();
  }

  branchOf = (as: string): Code => CODES.find((code) => as.endsWith(code)) ?? 'MAIN';
  call<C extends Channel>(
    as: string,
    channel: C,
    payload?: ChannelInput<C>,
    at = this.branchOf(as),
  ): Promise<ChannelAnswer<C>> {
    return this.shops[at].call(channel, payload, { as: as as ShopPerson });
  }
  shelf = (branch: Code, name: string) => this.shelves.get(`${branch} ${name}`) ?? 0;
  put = (branch: Code, name: string, quantity: number) =>
    this.shelves.set(`${branch} ${name}`, this.shelf(branch, name) + quantity);
  /** Another branch's computer hears of it later, and what it counted meanwhile was there already. */
  arrive(at: Code, branch: Code, name: string, quantity: number) {
    if (this.synced && at !== branch) this.coming.push({ branch, name, quantity });
    else this.put(branch, name, quantity);
  }
  of(branch: Code, day = this.day): Day {
    const key = `${day} ${branch}`;
    const found = this.days.get(key) ?? {
      net: 0,
      count: 0,
      returned: 0,
      voided: 0,
      expenses: 0,
      onAccount: 0,
    };
    this.days.set(key, found);
    return found;
  }
  cash = (as: string, amount: number) => this.drawers.set(as, (this.drawers.get(as) ?? 0) + amount);

  async open() {
    const till = this.tills.MAIN;
    updateSettings(this.shops.MAIN.ctx(), { loyalty: { enabled: true, redemption_value: 2 } });
    await this.openBranches('MAIN');
    for (const [name, price, cost] of [
      ['Rice', 1000, 600],
      ['Soap', 250, 100],
      ['Oil', 1999, 1234],
    ] as const) {
      await till.product({ name, selling_price: price, cost_price: cost, opening_stock: 300 });
      this.put('MAIN', name, 300);
    }
    for (let n = 0; n < 3; n++) this.customers.push(this.uuid('MAIN', 'customers', await till.customer()));
    await this.call('owner', 'suppliers.save', { name: 'Wholesaler' });
    for (const code of ['MALL', 'PORT'] as const)
      for (const name of this.names) {
        await this.call('owner', 'inventory.adjust', {
          product_id: this.goods('MAIN', name).id,
          warehouse_id: this.place('MAIN', code),
          quantity: 60,
          reason: 'opening_stock',
        });
        this.put(code, name, 60);
      }
    await this.synced?.settle();
  }

  person = (branch: Code) => `${this.random.pick(['manager', 'cashier'])}${branch}`;

  async sell(branch: Code) {
    const till = this.tills[branch];
    let as = this.person(branch);
    const names = this.random
      .shuffle(this.names)
      .slice(0, this.random.whole(1, 3))
      .filter((name) => this.shelf(branch, name) >= 3);
    if (names.length === 0) return;
    const lines = names.map((name) => till.line(this.goods(branch, name), this.random.whole(1, 3)));
    const total = lines.reduce((sum, line) => sum + line.quantity * line.unit_price, 0);
    const customer = this.any([undefined, ...this.customers]);
    const customer_id = customer ? this.id(branch, 'customers', customer) : undefined;
    const card = this.any(this.cards.filter(({ balance }) => balance > 0));
    const method = this.random.pick(['cash', customer ? 'credit' : 'cash', 'card', 'gift']);
    const payments = [];
    let cash = 0;
    let spent = 0;
    if (method === 'credit') as = `manager${branch}`;
    if (method === 'gift' && card) {
      this.id(branch, 'gift_cards', card.uuid);
      spent = Math.min(card.balance, total);
      payments.push(till.pay('gift_card', spent, { reference: card.code }));
      if (spent < total) cash = total - spent;
    } else if (method === 'cash' || method === 'gift') cash = total;
    else if (method === 'card') payments.push(till.pay('card', total));
    if (cash) payments.push(till.pay('cash', cash));
    const result = await this.call(as, 'sales.checkout', { lines, payments, customer_id });
    if (result.kind !== 'sale') throw new Error('no sale');
    if (card) card.balance -= spent;
    this.cash(as, cash);
    this.of(branch).net += total;
    this.of(branch).count += 1;
    for (const line of lines) this.put(branch, line.name, -line.quantity);
    this.sales.push({
      uuid: this.uuid(branch, 'sales', result.sale.id),
      branch,
      day: this.day,
      total,
      cash,
      lines: result.items.map((item, place) => ({ place, name: item.name, left: item.quantity })),
    });
  }

  /** Two times in three, it comes back in another branch than the sale. */
  async takeBack(branch: Code) {
    const sold = this.any(
      this.sales.filter((sale) => !sale.voided && sale.lines.some(({ left }) => left > 0)),
    );
    if (!sold) return;
    const as = `manager${branch}`;
    const line = sold.lines.find(({ left }) => left > 0)!;
    const quantity = this.random.whole(1, line.left);
    const sale_id = this.id(branch, 'sales', sold.uuid);
    const { items } = await this.call(as, 'sales.get', { id: sale_id });
    const result = await this.call(as, 'sales.refund', {
      sale_id,
      items: [{ sale_item_id: items[line.place]!.id, quantity }],
      reason: 'Not wanted',
      refund_method_id: this.tills[branch].methodId('cash'),
      authorized_by: this.userId(branch, `manager${branch}`),
    });
    line.left -= quantity;
    sold.returned = true;
    this.put(branch, line.name, quantity);
    this.of(branch).returned += result.refund_total;
    this.cash(as, -this.tills[branch].value('SELECT payout FROM sale_returns ORDER BY id DESC LIMIT 1'));
  }

  async voidSale(branch: Code) {
    const sold = this.any(this.sales.filter((sale) => !sale.voided && !sale.returned));
    if (!sold) return;
    const as = `manager${branch}`;
    await this.call(as, 'sales.void', {
      id: this.id(branch, 'sales', sold.uuid),
      reason: 'Mistake',
      authorized_by: this.userId(branch, as),
    });
    sold.voided = true;
    for (const { name, left } of sold.lines) this.arrive(branch, sold.branch, name, left);
    const then = this.of(sold.branch, sold.day);
    then.net -= sold.total;
    then.count -= 1;
    this.of(sold.branch).voided += sold.total;
    const id = this.id(branch, 'sales', sold.uuid);
    this.cash(this.tills[branch].drawerThatTook('sales', id, as, branch), -sold.cash);
    for (const card of this.cards)
      if (!this.synced)
        card.balance = this.tills[branch].value('SELECT balance FROM gift_cards WHERE uuid = ?', card.uuid);
  }

  async send(branch: Code) {
    const to = this.any(CODES.filter((code) => code !== branch))!;
    const name = this.any(this.names)!;
    const quantity = this.random.whole(1, 20);
    if (this.shelf(branch, name) < quantity) return;
    const { id } = await this.call(`manager${branch}`, 'inventory.saveTransfer', {
      from_warehouse_id: this.place(branch, branch),
      to_warehouse_id: this.place(branch, to),
      items: [{ product_id: this.goods(branch, name).id, quantity }],
    });
    await this.call(`manager${branch}`, 'inventory.dispatchTransfer', { id });
    this.put(branch, name, -quantity);
    this.onTheWay.push({ uuid: this.uuid(branch, 'stock_transfers', id), from: branch, to, name, quantity });
  }

  async receive() {
    const transfer = this.any(this.onTheWay);
    if (!transfer) return;
    const { uuid, to, name, quantity } = transfer;
    const arrived = this.chance(0.25) ? quantity - 1 : quantity;
    const id = this.id(to, 'stock_transfers', uuid);
    const { items } = await this.call(`manager${to}`, 'inventory.getTransfer', { id });
    await this.call(`manager${to}`, 'inventory.receiveTransfer', {
      id,
      received: [{ item_id: items[0]!.id, quantity: arrived }],
    });
    this.put(to, name, arrived);
    this.onTheWay = this.onTheWay.filter((other) => other !== transfer);
  }

  async payOnAccount(branch: Code) {
    const customer_id = this.id(branch, 'customers', this.any(this.customers)!);
    const owed = this.tills[branch].value('SELECT account_balance FROM customers WHERE id = ?', customer_id);
    if (owed <= 0) return;
    const as = `manager${branch}`;
    const amount = this.random.whole(1, owed);
    await this.call(as, 'payments.record', {
      customer_id,
      amount,
      payment_method_id: this.tills[branch].methodId('cash'),
    });
    this.cash(as, amount);
    this.of(branch).onAccount += amount;
  }

  async spend(branch: Code) {
    const as = `manager${branch}`;
    const amount = this.random.whole(1, 500);
    const category_id = this.tills[branch].value('SELECT id FROM expense_categories ORDER BY id LIMIT 1');
    const from_drawer = this.chance(0.5);
    await this.call(as, 'expenses.save', {
      category_id,
      amount,
      from_drawer,
      payment_method_id: this.tills[branch].methodId('cash'),
      expense_date: this.day,
    });
    if (from_drawer) this.cash(as, -amount);
    this.of(branch).expenses += amount;
  }

  async sellCard(branch: Code) {
    const as = `manager${branch}`;
    const amount = this.random.whole(500, 5000);
    const card = this.any(this.cards);
    if (card && this.chance(0.4)) {
      await this.call(as, 'giftcards.topUp', { id: this.id(branch, 'gift_cards', card.uuid), amount });
      card.balance += amount;
    } else {
      const { id, code } = (await this.call(as, 'giftcards.issue', { amount })) as {
        id: number;
        code: string;
      };
      this.cards.push({ uuid: this.uuid(branch, 'gift_cards', id), code, balance: amount });
    }
  }

  async tendLayby(branch: Code) {
    const as = this.person(branch);
    const till = this.tills[branch];
    // Each computer keeps its own.
    const layby = this.chance(0.7)
      ? this.any(this.laybys.filter(({ at }) => !this.synced || at === branch))
      : undefined;
    const cash = till.methodId('cash');
    if (!layby) {
      const name = this.any(this.names)!;
      const quantity = 2;
      const goods = this.goods(branch, name);
      const total = quantity * goods.selling_price;
      const deposit = this.random.whole(1, total - 2);
      const customer = this.any(this.customers)!;
      const { id } = await this.call(as, 'layby.create', {
        lines: [till.line(goods, quantity)],
        total,
        deposit,
        payment_method_id: cash,
        customer_id: this.id(branch, 'customers', customer),
      });
      this.cash(as, deposit);
      this.laybys.push({ id, at: branch, name, quantity, total, paid: deposit, customer });
      return;
    }
    const { id, name, quantity, total, paid } = layby;
    if (this.chance(0.4) && total - paid > 1) {
      const amount = this.random.whole(1, total - paid - 1);
      await this.call(as, 'layby.pay', { id, amount, payment_method_id: cash });
      layby.paid += amount;
      this.cash(as, amount);
      return;
    }
    if (this.chance(0.3)) {
      await this.call(as, 'layby.cancel', { id, reason: 'No' });
      this.cash(as, -paid);
      this.laybys = this.laybys.filter((other) => other !== layby);
      return;
    }
    if (this.shelf(branch, name) < quantity) return;
    const held = await this.call(as, 'sales.resumeHeld', { id });
    const result = await this.call(as, 'sales.checkout', {
      lines: held.lines as Line[],
      payments: total > paid ? [till.pay('cash', total - paid)] : [],
      held_sale_id: id,
      customer_id: held.customer?.id,
    });
    if (result.kind !== 'sale') throw new Error('no sale');
    this.cash(as, total - paid);
    this.put(branch, name, -quantity);
    this.of(branch).net += total;
    this.of(branch).count += 1;
    this.laybys = this.laybys.filter((other) => other !== layby);
  }

  async buy(branch: Code) {
    const as = this.random.pick(['owner', `manager${branch}`]);
    const at = as === 'owner' ? 'MAIN' : branch;
    const order = this.chance(0.5) ? this.any(this.orders.filter(({ to }) => to === branch)) : undefined;
    if (!order) {
      const name = this.any(this.names)!;
      const quantity = this.random.whole(5, 30);
      const saved = await this.call(as, 'purchasing.save', {
        supplier_id: this.tills[at].value<number>('SELECT id FROM suppliers'),
        warehouse_id: this.place(at, branch),
        items: [{ product_id: this.goods(at, name).id, quantity, unit_cost: this.random.whole(50, 1300) }],
      });
      this.orders.push({ uuid: this.uuid(at, 'purchase_orders', saved.id), to: branch, name, quantity });
      return;
    }
    const id = this.id(at, 'purchase_orders', order.uuid);
    if (this.tills[at].value('SELECT status FROM purchase_orders WHERE id = ?', id) === ('draft' as never))
      await this.call(as, 'purchasing.setStatus', { id, status: 'approved' });
    const { items } = await this.call(as, 'purchasing.get', { id });
    await this.call(as, 'purchasing.receive', {
      purchase_order_id: id,
      items: [{ item_id: items[0]!.id, quantity: order.quantity }],
    });
    this.arrive(at, order.to, order.name, order.quantity);
    this.orders = this.orders.filter((other) => other !== order);
  }

  async writeOff(branch: Code) {
    const name = this.any(this.names)!;
    if (this.shelf(branch, name) < 2) return;
    const as = this.random.pick(['owner', `manager${branch}`]);
    const at = this.branchOf(as);
    await this.call(as, 'inventory.adjust', {
      product_id: this.goods(at, name).id,
      warehouse_id: this.place(at, branch),
      quantity: -1,
      reason: 'damage',
    });
    this.arrive(at, branch, name, -1);
  }

  async count(branch: Code) {
    const name = this.any(this.names)!;
    const as = `manager${branch}`;
    const { id } = await this.call(as, 'inventory.startCount', {
      kind: 'cycle',
      warehouse_id: this.place(branch, branch),
      product_ids: [this.goods(branch, name).id],
    });
    const { items } = (await this.call(as, 'inventory.getCount', { id })) as unknown as {
      items: { id: number }[];
    };
    const counted_quantity = Math.max(0, this.shelf(branch, name) + this.random.whole(-2, 2));
    await this.call(as, 'inventory.saveCountItems', {
      count_id: id,
      items: [{ id: items[0]!.id, counted_quantity }],
    });
    await this.call(as, 'inventory.completeCount', { id });
    this.shelves.set(`${branch} ${name}`, counted_quantity);
    this.coming = this.coming.filter((one) => one.branch !== branch || one.name !== name);
  }

  /** What head office does to a branch's places: none of it may move goods or money to another branch. */
  async reorganise(branch: Code) {
    if (this.synced && branch !== 'MAIN') throw new NotHere('head office');
    const at = 'MAIN';
    const of = this.any(CODES)!;
    const { db } = this.shops[at];
    const what = this.random.pick(['rename', 'default', 'store']);
    if (what === 'rename') {
      const { id, code } = db
        .prepare<{ id: number; code: string }>('SELECT id, code FROM branches WHERE code = ?')
        .get(of)!;
      await this.call('owner', 'branches.save', { id, code, name: `${of} ${this.log.length}` });
    } else if (what === 'default') {
      const place = db
        .prepare<{ id: number; code: string; name: string; branch_id: number; purpose: 'selling' }>(
          'SELECT * FROM warehouses WHERE id = ?',
        )
        .get(this.place(at, of))!;
      await this.call('owner', 'inventory.saveWarehouse', {
        id: place.id,
        code: place.code,
        name: place.name,
        branch_id: place.branch_id,
        purpose: place.purpose,
        is_default: true,
      });
    } else {
      const code = `BACK-${of}`;
      if (db.prepare('SELECT 1 FROM warehouses WHERE code = ?').get(code)) return;
      await this.call('owner', 'inventory.saveWarehouse', {
        code,
        name: code,
        branch_id: this.branchId(at, of),
        purpose: 'store',
      });
    }
    this.happened(what);
  }

  async step() {
    const branch = this.random.pick([...CODES]);
    const name = this.random.pick([
      'sell',
      'sell',
      'sell',
      'sell',
      'takeBack',
      'takeBack',
      'voidSale',
      'send',
      'send',
      'receive',
      'receive',
      'payOnAccount',
      'spend',
      'sellCard',
      'tendLayby',
      'tendLayby',
      'buy',
      'buy',
      'writeOff',
      'count',
      'reorganise',
    ] as const);
    this.log.push(`${this.day} ${name} ${branch}`);
    try {
      await this[name](branch);
      this.happened(name);
    } catch (error) {
      if (error instanceof NotHere) return;
      throwUnlessRefused(error, this.log.at(-1));
    }
  }

  /** Only the branch's own computer knows its stock at any time; after a sync all do. */
  checkStock(everywhere: boolean) {
    for (const at of CODES)
      for (const code of everywhere ? CODES : [at])
        for (const name of this.names) {
          const level = this.tills[at].value(
            'SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?',
            this.goods(at, name).id,
            this.place(at, code),
          );
          if (level !== this.shelf(code, name))
            this.say(`Stock of ${name} of ${code} at ${at}: ${level}, should be ${this.shelf(code, name)}`);
        }
  }

  async checkDrawers() {
    for (const [as, cash] of this.drawers) {
      const { report } = (await this.call(as, 'cash.currentShift')) as { report?: { expectedCash: number } };
      if (report && report.expectedCash !== cash) {
        this.say(`Drawer of ${as}: ${report.expectedCash}, should be ${cash}`);
      }
    }
  }

  /** The figures of the branches are what the model says. */
  checkReports(at: Code) {
    for (let day = this.from; day <= this.day; day = addDays(day, 1))
      for (const code of CODES) {
        const { summary, returns, expenses } = this.endOfDay(at, day, [this.branchId(at, code)]);
        const got = {
          net: summary.net,
          count: summary.transactions,
          returned: returns.total,
          voided: returns.voided_total,
          expenses: expenses.total,
          onAccount: summary.collected_on_account,
        };
        for (const [name, value] of Object.entries(got))
          if (value !== this.of(code, day)[name as keyof Day])
            this.say(
              `${at}: End of ${day} at ${code}: ${name} ${value}, should be ${this.of(code, day)[name as keyof Day]}`,
            );
      }
  }

  /** What the reports say that moved in a branch is what moved in its warehouse. */
  checkMovements(at: Code) {
    const run = (key: string, params: object) =>
      runReport(this.shops[at].ctx(), key, { from: this.from, to: this.day, limit: 10_000, ...params });
    for (const key of [
      'stock_movement',
      'stock_adjustments',
      'stock_adjustment_lines',
      'stock_damage',
      'warehouse_movements',
    ])
      for (const code of CODES) {
        const [branch, place] = [
          run(key, { branchId: this.branchId(at, code) }),
          run(key, { warehouseId: this.place(at, code) }),
        ];
        if (branch.rows.length !== place.rows.length)
          this.say(
            `${at}: ${key} of ${code}: ${branch.rows.length} rows by branch, ${place.rows.length} by warehouse`,
          );
      }
  }

  /** A branch goes on with another computer. What only the old one knew is gone. */
  useComputer(code: Code, shop: Shop) {
    this.shops[code] = shop;
    this.tills[code] = tillOf(shop);
    this.laybys = this.laybys.filter(({ at }) => at !== code);
  }

  /** A computer that joins reads the whole business. */
  async joinLate(code: Code) {
    const shop = await this.synced!.join();
    await this.synced!.settle();
    this.useComputer(code, shop);
  }

  copyOf(code: Code): string {
    const { db, folder } = this.shops[code];
    const file = `${folder}/copy-${this.log.length}.sqlite`;
    db.exec(`VACUUM INTO '${file}'`);
    return file;
  }

  /** The old computer is broken, and a new one starts on an older copy of its database. */
  async replace(code: Code, copy: string) {
    const { synced } = this;
    const old = this.shops[code];
    const shop = await synced!.join();
    prepareBroughtInCopy(copy, { keepUnsent: true });
    shop.db.close();
    for (const end of ['', '-wal', '-shm']) rmSync(shop.platform.paths.database + end, { force: true });
    copyFileSync(copy, shop.platform.paths.database);
    shop.db = openDatabase(shop.platform.paths.database);
    shop.app.sync = createSyncEngine(shop.app);
    synced!.shops.splice(synced!.shops.indexOf(old), 1);
    await synced!.settle();
    this.useComputer(code, shop);
  }

  async checkAll() {
    for (const at of this.synced ? CODES : (['MAIN'] as const)) {
      for (const wrong of findInconsistencies(this.shops[at].db)) this.say(`${at}: ${wrong}`);
      this.checkSums(at);
      this.checkReports(at);
      this.checkMovements(at);
    }
  }

  override async morning(n: number, { mornings = {} }: Days) {
    await mornings[n]?.();
    for (const code of CODES)
      for (const role of ['manager', 'cashier']) {
        await this.call(`${role}${code}`, 'cash.openShift', { opening_float: 100_000 });
        this.drawers.set(`${role}${code}`, 100_000);
      }
  }

  override async afterStep() {
    this.checkStock(false);
    await this.checkDrawers();
  }

  override async evening(n: number, { days, syncs = () => true }: Days) {
    for (const [as, cash] of this.drawers) {
      const { shift } = await this.call(as, 'cash.closeShift', { actual_cash: cash });
      if (shift.difference !== 0) this.say(`Shift of ${as}: ${shift.difference}`);
    }
    if (!this.synced || !(syncs(n) || n === days - 1)) return;
    await this.synced.settle();
    for (const { branch, name, quantity } of this.coming.splice(0)) this.put(branch, name, quantity);
    this.checkStock(true);
  }

  override async finish() {
    await this.checkAll();
    if (!this.synced && this.problems.length === 0)
      await assertEverythingAgrees(this.shops.MAIN, this.from, this.day);
  }
}
