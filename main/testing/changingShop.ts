import type { ModuleKey } from '../../shared/business/modules.ts';
import { openAppDatabase } from '../host/openAppDatabase.ts';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { setPlatform } from '../platform/platform.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { openShop, SHOP_PASSWORD, type Shop, type ShopPerson } from './shop.ts';
import { type Goods, type Line, type Till, tillOf } from './till.ts';
import { assertEverythingAgrees } from './tradingYear/figures.ts';

type Article = {
  name: string;
  id: number;
  price: number;
  /** What members of the customer group pay. */
  groupPrice: number;
  rate: string | null;
  inclusive: boolean;
};
type Sold = {
  id: number;
  receipt: string;
  as: string;
  cash: number;
  credit: number;
  customer: number | null;
  points: number;
  card: Card | null;
  spent: number;
  lines: { name: string; quantity: number; total: number; tax: number; back: boolean }[];
  /** A payment on account may have gone to it, after which it can't be voided. */
  settled: boolean;
};
/** What a customer paid on account, or what was paid to the supplier. */
type Paid = { id: number; customer: number; amount: number; cash: number };
type Cheque = { id: number; customer: number; amount: number };
type Delivery = {
  order: number;
  item: number;
  product: number;
  name: string;
  quantity: number;
  cost: number;
};
type Layby = { id: number; name: string; quantity: number; total: number; paid: number };
type Card = { id: number; code: string; balance: number };
type Order = {
  id: number;
  name: string;
  quantity: number;
  cost: number;
  by: string;
  state: 'draft' | 'waiting' | 'approved';
  level: string;
};
type Job = { id: number; labour: number; deposit: number };

/** What a restored backup takes back. */
type Books = {
  articles: Record<string, Article>;
  rates: Record<string, number>;
  shelves: Record<string, number>;
  drawers: Record<string, number>;
  owed: Record<string, number>;
  paid: Paid[];
  cheques: Cheque[];
  /** What the supplier is owed. */
  bills: number;
  paidToSupplier: Paid[];
  deliveries: Delivery[];
  sales: Sold[];
  laybys: Layby[];
  jobs: Job[];
  cards: Card[];
  orders: Order[];
  points: Record<string, number>;
  modules: Record<string, boolean>;
  inclusive: boolean;
  tax: number;
  takings: number;
};
/** Restored backups leave people as they are, and who approves. */
type Person = { username: string; id: number; roles: string[]; works: boolean };

const TOGGLED = [
  'layby',
  'repair',
  'loyalty',
  'promotions',
  'accounting',
  'suppliers',
  'cheques',
  'inventory',
  'serials',
] as const satisfies readonly ModuleKey[];

/** Channels that need one right and change nothing. */
const PROBES = [
  ['users.list', 'users.manage'],
  ['settings.listNumbering', 'settings.manage'],
  ['backup.list', 'backup.manage'],
  ['settings.listPrinters', 'pos.use'],
  ['sales.heldList', 'sale.create'],
] as const;
const RIGHTS = [
  'pos.use',
  'sale.create',
  'sale.view',
  'cash.shift',
  'sale.discount',
  'users.manage',
  'settings.manage',
  'backup.manage',
  'customer.view',
  'sale.void',
  'sale.refund',
] as const;

const taxOn = (net: number, rate: number) => Math.round((net * rate) / 100 + 1e-9);
const taxIn = (gross: number, rate: number) => Math.round((gross * rate) / (100 + rate) + 1e-9);

/** Nobody may do it, or its module is off. */
class Refused extends Error {}

/**
 * One shop that trades at random while its settings, modules, taxes, people and roles change, and old backups come back.
 * Plain sums beside it tell what it should hold and who may do what.
 */
export class ChangingShop extends RandomDays {
  shop: Shop = openShop({
    type: 'repair',
    modules: [
      ...(['layby', 'repair', 'loyalty', 'promotions', 'accounting', 'serials'] as const),
      ...(['purchasing', 'suppliers', 'cheques'] as const),
    ],
  });
  till: Till = tillOf(this.shop);
  books: Books = {
    articles: {},
    rates: {},
    shelves: {},
    drawers: {},
    owed: {},
    paid: [],
    cheques: [],
    bills: 0,
    paidToSupplier: [],
    deliveries: [],
    sales: [],
    laybys: [],
    jobs: [],
    cards: [],
    orders: [],
    points: {},
    modules: {},
    inclusive: false,
    tax: 0,
    takings: 0,
  };
  people: Person[] = [];
  workflow: string | null = null;
  roles: Record<string, string[]> = {};
  receipts = new Set<string>();
  backups: { path: string; books: Books }[] = [];
  customers: number[] = [];
  /** The first customer is in it. */
  group = 0;

  override say(problem: string) {
    this.problems.push(`${problem}\n   after ${this.log.slice(-12).join(' | ')}`);
  }
  call<C extends Channel>(as: string, channel: C, payload?: ChannelInput<C>): Promise<ChannelAnswer<C>> {
    return this.shop.call(channel, payload, { as: as as ShopPerson });
  }
  may(person: Person, right: string) {
    return person.roles.some((role) => this.roles[role]!.includes(right) || this.roles[role]!.includes('*'));
  }
  /** Somebody who works here, may do all of it and has a drawer. */
  who(...rights: string[]) {
    const person = this.any(
      this.people.filter(
        (one) =>
          one.works && one.username in this.books.drawers && rights.every((right) => this.may(one, right)),
      ),
    );
    if (!person) throw new Refused('nobody may');
    return person.username;
  }
  cash = (as: string, amount: number) => {
    if (amount) this.books.drawers[as]! += amount;
  };
  put = (name: string, quantity: number) => {
    this.books.shelves[name]! += quantity;
  };

  async open() {
    const { till, books } = this;
    for (const [name, rate] of [
      ['VAT', 7.5],
      ['Low', 5],
    ] as const) {
      await this.call('owner', 'settings.saveTaxRate', { name, rate });
      books.rates[name] = rate;
    }
    for (const [name, price, rate, inclusive] of [
      ['Rice', 1000, null, false],
      ['Soap', 333, 'VAT', false],
      ['Oil', 1999, 'VAT', true],
      ['Salt', 77, 'Low', true],
    ] as const) {
      await this.addArticle(name, price, rate, inclusive);
    }
    await this.call('owner', 'customerGroups.save', { name: 'Trade' });
    this.group = till.value('SELECT id FROM customer_groups');
    for (let n = 0; n < 3; n++)
      this.customers.push(await till.customer({ customer_group_id: n === 0 ? this.group : null }));
    for (const id of this.customers) {
      books.owed[id] = 0;
      books.points[id] = 0;
    }
    await this.call('owner', 'suppliers.save', { name: 'Wholesaler' });
    await this.call('owner', 'cheques.saveBankAccount', { name: 'Bank', ledger_code: '1010' });
    this.readModules();
    for (const role of await this.call('owner', 'roles.list')) this.roles[role.code] = [...role.permissions];
    for (const username of ['owner', 'manager', 'cashier'])
      this.people.push({
        username,
        id: till.personId(username as ShopPerson),
        roles: [username === 'owner' ? 'super_admin' : username],
        works: true,
      });
    await this.openShift('owner');
    await this.openShift('manager');
  }
  async addArticle(name: string, price: number, rate: string | null, inclusive: boolean | undefined) {
    const tax_rate_id = rate ? this.till.value('SELECT id FROM tax_rates WHERE name = ?', rate) : null;
    const saved = await this.till.product({
      name,
      selling_price: price,
      cost_price: Math.floor(price / 2),
      opening_stock: 500,
      tax_rate_id,
      ...(inclusive !== undefined && { tax_inclusive: inclusive }),
    });
    this.books.articles[name] = {
      name,
      id: saved.id,
      price,
      groupPrice: 0,
      rate,
      inclusive: inclusive ?? this.books.inclusive,
    };
    this.books.shelves[name] = 500;
  }
  async openShift(username: string) {
    await this.call(username, 'cash.openShift', { opening_float: 100_000 });
    this.books.drawers[username] = 100_000;
  }

  /** What one costs the customer. */
  priceFor = (customer: number | null, { price, groupPrice }: Article) =>
    (customer === this.customers[0] && groupPrice) || price;

  price(customer: number | null, article: Article, quantity: number, percent = 0) {
    const { inclusive } = article;
    const rate = article.rate ? this.books.rates[article.rate]! : 0;
    const full = this.priceFor(customer, article) * quantity;
    const gross = full - Math.round((full * percent) / 100 + 1e-9);
    const tax = inclusive ? taxIn(gross, rate) : taxOn(gross, rate);
    return { total: inclusive ? gross : gross + tax, tax };
  }

  async lineOf(customer: number | null, name: string, quantity: number, percent = 0): Promise<Line> {
    const article = this.books.articles[name]!;
    // As the till reads it.
    const row = this.shop.db
      .prepare<Goods & { tax_inclusive: number; rate: number | null }>(
        'SELECT p.id, p.name, selling_price, tax_inclusive, t.rate FROM products p LEFT JOIN tax_rates t ON t.id = tax_rate_id WHERE p.id = ?',
      )
      .get(article.id)!;
    return this.till.line({ ...row, selling_price: this.priceFor(customer, article) }, quantity, {
      tax_rate: row.rate ?? 0,
      tax_inclusive: row.tax_inclusive === 1,
      ...(percent && { discount_percent: percent }),
    });
  }

  note(receipt: string) {
    if (this.receipts.has(receipt)) this.say(`Receipt ${receipt} was given twice`);
    this.receipts.add(receipt);
  }

  async sell() {
    const percent = this.chance(0.2) ? 10 : 0;
    const as = this.who('sale.create', 'pos.use', ...(percent ? ['sale.discount'] : []));
    const names = this.random
      .shuffle(Object.keys(this.books.articles))
      .slice(0, this.random.whole(1, 3))
      .filter((name) => this.books.shelves[name]! > 5);
    if (names.length === 0) return;
    const sold = names.map((name) => ({ name, quantity: this.random.whole(1, 4), back: false }));
    const customer = this.any([null, ...this.customers])!;
    const lines = await Promise.all(
      sold.map(({ name, quantity }) => this.lineOf(customer, name, quantity, percent)),
    );
    const priced = sold.map((line) => ({
      ...line,
      ...this.price(customer, this.books.articles[line.name]!, line.quantity, percent),
    }));
    const total = priced.reduce((sum, line) => sum + line.total, 0);
    const onCredit = customer !== null && this.chance(0.5) && as === 'owner';
    const down = onCredit && this.chance(0.4) ? this.random.whole(1, total - 1) : 0;
    const card =
      !onCredit && this.chance(0.3)
        ? (this.any(this.books.cards.filter(({ balance }) => balance > 0)) ?? null)
        : null;
    const spent = card ? Math.min(card.balance, total) : 0;
    const result = await this.call(as, 'sales.checkout', {
      lines,
      payments: onCredit
        ? [...(down ? [this.till.pay('cash', down)] : []), this.till.pay('credit', total - down)]
        : [
            ...(spent ? [this.till.pay('gift_card', spent, { reference: card!.code })] : []),
            ...(total > spent ? [this.till.pay('cash', total - spent)] : []),
          ],
      ...(customer && { customer_id: customer }),
    });
    if (result.kind !== 'sale') throw new Error('no sale');
    if (result.sale.total !== total)
      this.say(`${result.sale.receipt_no} cost ${result.sale.total}, not ${total}`);
    this.note(result.sale.receipt_no);
    const cash = onCredit ? down : total - spent;
    if (onCredit) this.books.owed[customer!]! += total - down;
    this.cash(as, cash);
    if (card) card.balance -= spent;
    const points = customer ? this.pointsOf(customer) - this.books.points[customer]! : 0;
    if (customer) this.books.points[customer]! += points;
    for (const { name, quantity } of sold) this.put(name, -quantity);
    this.books.tax += priced.reduce((sum, line) => sum + line.tax, 0);
    this.books.takings += total;
    this.books.sales.push({
      id: result.sale.id,
      receipt: result.sale.receipt_no,
      as,
      points,
      card,
      spent,
      cash,
      credit: onCredit ? total - down : 0,
      customer,
      lines: priced,
      settled: false,
    });
  }

  async voidSale() {
    const sold = this.any(
      this.books.sales.filter(({ lines, settled }) => !settled && lines.every(({ back }) => !back)),
    );
    if (!sold) return;
    const as = this.who('sale.void');
    await this.call(as, 'sales.void', {
      id: sold.id,
      reason: 'Mistake',
      authorized_by: this.people.find((p) => p.username === as)!.id,
    });
    this.cash(as, -sold.cash);
    if (sold.credit) this.books.owed[sold.customer!]! -= sold.credit;
    if (sold.card) sold.card.balance += sold.spent;
    if (sold.customer) this.books.points[sold.customer]! -= sold.points;
    for (const { name, quantity, tax, total } of sold.lines) {
      this.put(name, quantity);
      this.books.tax -= tax;
      this.books.takings -= total;
    }
    this.books.sales = this.books.sales.filter((other) => other !== sold);
  }

  async takeBack() {
    const sold = this.any(
      this.books.sales.filter(({ lines, spent }) => !spent && lines.some(({ back }) => !back)),
    );
    if (!sold) return;
    const onAccount = sold.customer !== null && this.chance(0.5);
    const due = this.till.value('SELECT balance_due FROM sales WHERE id = ?', sold.id);
    const as = this.who('sale.refund', 'sale.view');
    if (as !== sold.as && as !== 'owner' && as !== 'manager') return;
    const index = sold.lines.findIndex(({ back }) => !back);
    const line = sold.lines[index]!;
    const { items } = await this.call('owner', 'sales.get', { id: sold.id });
    const result = await this.call(as, 'sales.refund', {
      sale_id: sold.id,
      items: [{ sale_item_id: items[index]!.id, quantity: line.quantity }],
      reason: 'No',
      refund_method_id: this.till.methodId(onAccount ? 'credit' : 'cash'),
      authorized_by: this.people.find((p) => p.username === as)!.id,
    });
    if (result.refund_total !== line.total)
      this.say(`${sold.receipt} gave back ${result.refund_total}, not ${line.total}`);
    line.back = true;
    if (sold.customer) {
      const taken = this.books.points[sold.customer]! - this.pointsOf(sold.customer);
      this.books.points[sold.customer]! -= taken;
      sold.points -= taken;
      if (sold.points !== 0 && sold.lines.every(({ back }) => back))
        this.say(`${sold.receipt} left ${sold.points} points after everything came back`);
    }
    // Nobody gets money for goods that they haven't paid.
    const paidBack = onAccount ? 0 : Math.max(0, line.total - due);
    this.cash(as, -paidBack);
    if (sold.customer) this.books.owed[sold.customer]! -= line.total - paidBack;
    this.put(line.name, line.quantity);
    this.books.tax -= line.tax;
  }

  pointsOf = (id: number) => this.till.value('SELECT loyalty_points FROM customers WHERE id = ?', id);

  async sellCard() {
    const amount = this.random.whole(300, 4000);
    const { id, code } = (await this.call('owner', 'giftcards.issue', { amount })) as unknown as Card;
    this.books.cards.push({ id, code, balance: amount });
  }

  async changeWorkflow() {
    const role = this.any([null, 'manager', 'accountant', 'own0'])!;
    if (role && !(role in this.roles)) return;
    const levels = [{ name: 'First', role_codes: [role ?? 'manager'], permissions: [], min_amount: 0 }];
    await this.call('owner', 'settings.update', {
      approval_workflows: {
        purchase_order: { enabled: role !== null, min_amount: 0, distinct_approvers: true, levels },
      },
    });
    this.workflow = role;
    this.withdrawOrders();
  }

  withdrawOrders() {
    if (this.workflow) return;
    for (const order of this.books.orders) if (order.state === 'waiting') order.state = 'draft';
  }

  async buy() {
    const works = this.people.filter((one) => one.works);
    const order = this.chance(0.7) ? this.any(this.books.orders) : undefined;
    if (!this.shop.app.modules().purchasing) return;
    if (!order) {
      const by = this.any(works.filter((one) => this.may(one, 'purchase.create')))!.username;
      const name = this.any(Object.keys(this.books.articles))!;
      const quantity = this.random.whole(1, 30);
      const cost = this.random.whole(5, 900);
      const saved = await this.call(by, 'purchasing.save', {
        supplier_id: this.till.value<number>('SELECT id FROM suppliers'),
        items: [{ product_id: this.books.articles[name]!.id, quantity, unit_cost: cost }],
      });
      this.books.orders.push({ id: saved.id, name, quantity, cost, by, state: 'draft', level: '' });
      return;
    }
    if (order.state === 'draft') {
      const as = this.any(works.filter((one) => this.may(one, 'purchase.approve')))!;
      const { status } = await this.call(as.username, 'purchasing.setStatus', {
        id: order.id,
        status: 'approved',
      });
      const level = this.workflow;
      order.level = level ?? '';
      const decides =
        as.username !== order.by && (as.roles.includes(order.level) || as.roles.includes('super_admin'));
      order.state = level && !decides ? 'waiting' : 'approved';
      const free = status === 'approved';
      if (free !== (order.state === 'approved')) this.say(`Order is ${status} with the workflow ${level}`);
    } else if (order.state === 'waiting') {
      const as = this.any(works)!;
      const id = this.till.value(
        `SELECT id FROM approval_requests WHERE area = 'purchase_order' AND entity_id = ? AND status = 'pending'`,
        order.id,
      );
      const may =
        as.username !== order.by && (as.roles.includes(order.level) || as.roles.includes('super_admin'));
      const done = await this.call(as.username, 'approvals.decide', { id, approve: true }).then(
        () => true,
        (error) => (error.code === 'forbidden' ? false : error.message),
      );
      if (done !== may) this.say(`${as.username} (${as.roles}) decides for ${order.level}: ${done}`);
      if (done) order.state = 'approved';
    } else {
      const as = this.any(works.filter((one) => this.may(one, 'purchase.receive')))!;
      const { items } = await this.call('owner', 'purchasing.get', { id: order.id });
      await this.call(as.username, 'purchasing.receive', {
        purchase_order_id: order.id,
        items: [{ item_id: items[0]!.id, quantity: order.quantity }],
      });
      const { name, quantity, cost } = order;
      this.put(name, quantity);
      this.books.bills += quantity * cost;
      const { id: item, product_id: product } = items[0]!;
      this.books.deliveries.push({ order: order.id, item, product, name, quantity, cost });
      this.books.orders = this.books.orders.filter((other) => other !== order);
    }
  }

  async sendBack() {
    const delivery = this.any(this.books.deliveries.filter(({ quantity }) => quantity > 0));
    if (!delivery || !this.shop.app.modules().purchasing) return;
    const { name, order, item, product } = delivery;
    const quantity = this.random.whole(1, delivery.quantity);
    if (quantity > this.books.shelves[name]!) return;
    await this.call('owner', 'purchasing.returnToSupplier', {
      supplier_id: this.till.value<number>('SELECT id FROM suppliers'),
      purchase_order_id: order,
      reason: 'Crushed',
      items: [{ product_id: product, purchase_order_item_id: item, quantity, unit_cost: null as never }],
    });
    delivery.quantity -= quantity;
    this.put(name, -quantity);
    this.books.bills -= quantity * delivery.cost;
  }

  async correctPrice() {
    const delivery = this.any(this.books.deliveries.filter(({ quantity }) => quantity > 0));
    if (!delivery || !this.shop.app.modules().purchasing) return;
    const unit_cost = this.random.whole(5, 900);
    if (unit_cost === delivery.cost) return;
    await this.call('owner', 'purchasing.correctPrices', {
      purchase_order_id: delivery.order,
      reason: 'Credit note',
      items: [{ item_id: delivery.item, unit_cost }],
    });
    this.books.bills += delivery.quantity * (unit_cost - delivery.cost);
    delivery.cost = unit_cost;
  }

  async paySupplier() {
    const { books } = this;
    const refund = books.bills < 0;
    const amount = this.random.whole(1, refund ? -books.bills : books.bills + 500);
    const discount = refund || this.chance(0.7) ? 0 : Math.floor(amount / 50);
    const withholding_rate = !refund && this.chance(0.3) ? 5 : 0;
    const from_drawer = 'owner' in books.drawers && this.chance(0.5);
    const { payments } = await this.when(
      books.modules.suppliers,
      this.call('owner', 'suppliers.pay', {
        supplier_id: this.till.value<number>('SELECT id FROM suppliers'),
        payment_method_id: this.till.methodId(from_drawer ? 'cash' : 'transfer'),
        ...{ amount, discount, withholding_rate, from_drawer, refund },
      }),
    );
    const settled = refund ? -amount : amount;
    const withheld = Math.round(((amount - discount) * withholding_rate) / 100 + 1e-9);
    const cash = from_drawer ? settled - discount - withheld : 0;
    books.bills -= settled;
    this.cash('owner', -cash);
    const id = Math.max(...payments.map((payment) => payment.id));
    books.paidToSupplier.push({ id, customer: 0, amount: settled, cash });
  }

  async voidSupplierPayment() {
    const paid = this.any(this.books.paidToSupplier);
    if (!paid || !('owner' in this.books.drawers)) return;
    await this.when(
      this.books.modules.suppliers,
      this.call('owner', 'suppliers.voidPayment', { id: paid.id }),
    );
    this.books.bills += paid.amount;
    this.cash('owner', paid.cash);
    this.books.paidToSupplier = this.books.paidToSupplier.filter((other) => other !== paid);
  }

  async layby() {
    const on = this.books.modules.layby;
    const as = this.who('pos.use', 'sale.create', 'sale.refund', 'sale.price_override');
    const cash = this.till.methodId('cash');
    const layby = this.chance(0.6) ? this.any(this.books.laybys) : undefined;
    if (!layby) {
      const name = this.any(Object.keys(this.books.articles))!;
      const quantity = this.random.whole(1, 3);
      const customer = this.any(this.customers)!;
      const { total } = this.price(customer, this.books.articles[name]!, quantity);
      const deposit = this.random.whole(1, total - 2);
      const { id } = await this.when(
        on,
        this.call(as, 'layby.create', {
          lines: [await this.lineOf(customer, name, quantity)],
          total,
          deposit,
          payment_method_id: cash,
          customer_id: customer,
        }),
      );
      this.cash(as, deposit);
      this.books.laybys.push({ id, name, quantity, total, paid: deposit });
      return;
    }
    const left = layby.total - layby.paid;
    if (this.chance(0.4) && left > 1) {
      const amount = this.random.whole(1, left - 1);
      await this.when(on, this.call(as, 'layby.pay', { id: layby.id, amount, payment_method_id: cash }));
      layby.paid += amount;
      this.cash(as, amount);
      return;
    }
    if (this.chance(0.3)) {
      await this.when(on, this.call(as, 'layby.cancel', { id: layby.id, reason: 'No' }));
      this.cash(as, -layby.paid);
      this.books.laybys = this.books.laybys.filter((other) => other !== layby);
      return;
    }
    if (this.books.shelves[layby.name]! < layby.quantity) return;
    const held = await this.call(as, 'sales.resumeHeld', { id: layby.id });
    const result = await this.call(as, 'sales.checkout', {
      lines: held.lines as Line[],
      payments: left > 0 ? [this.till.pay('cash', left)] : [],
      held_sale_id: layby.id,
      customer_id: held.customer?.id,
    });
    if (result.kind !== 'sale') throw new Error('no sale');
    if (result.sale.total !== layby.total) this.say(`Lay-by cost ${result.sale.total}, not ${layby.total}`);
    this.note(result.sale.receipt_no);
    this.cash(as, left);
    this.put(layby.name, -layby.quantity);
    this.books.takings += layby.total;
    this.books.tax += result.sale.tax_total;
    this.books.laybys = this.books.laybys.filter((other) => other !== layby);
    this.readPoints();
    this.happened(`lay-by collected${on ? '' : ' while off'}`);
  }

  /** A module that is off refuses, and nothing else does. */
  async when<T>(on: boolean | undefined, answer: Promise<T>): Promise<T> {
    if (on) return answer;
    const refusal = await answer.then(
      () => null,
      (error) => error,
    );
    if (!refusal) this.say('A module that is off did it all the same');
    throw new Refused(`module off: ${refusal?.message}`);
  }

  async job() {
    const on = this.books.modules.repair;
    const as = this.any(['owner', 'manager'])!;
    if (!(as in this.books.drawers) || !this.people.find((p) => p.username === as)!.works) return;
    if (!this.may(this.people.find((p) => p.username === as)!, 'repair.use')) return;
    const job = this.chance(0.7) ? this.any(this.books.jobs) : undefined;
    if (!job) {
      const labour = this.random.whole(1000, 9000);
      const deposit = this.random.whole(1, 900);
      const saved = (await this.when(
        on,
        this.call(as, 'repair.create', {
          customer_id: this.any(this.customers)!,
          device_type: 'Phone',
          complaint: 'Broken',
          deposit,
          deposit_method_id: this.till.methodId('cash'),
        }),
      )) as unknown as { id: number };
      await this.call(as, 'repair.update', { id: saved.id, labour_charge: labour });
      this.cash(as, deposit);
      this.books.jobs.push({ id: saved.id, labour, deposit });
      return;
    }
    if (on) await this.call(as, 'repair.setStatus', { id: job.id, status: 'ready' }).catch(() => {});
    const bill = await this.when(
      on,
      this.call(as, 'tradeWork.bill', { kind: 'repair_job', id: job.id, part: 'balance' }),
    );
    const due = job.labour - job.deposit;
    if (bill.due !== due) this.say(`Job asks for ${bill.due}, not ${due}`);
    const result = await this.call(as, 'sales.checkout', {
      lines: bill.lines as unknown as Line[],
      payments: [this.till.pay('cash', due)],
      customer_id: bill.customer_id,
    });
    if (result.kind !== 'sale') throw new Error('no sale');
    this.note(result.sale.receipt_no);
    this.cash(as, due);
    this.books.takings += job.labour;
    this.books.tax += result.sale.tax_total;
    this.books.jobs = this.books.jobs.filter((other) => other !== job);
    this.readPoints();
    this.happened('job collected');
  }

  readPoints() {
    for (const id of this.customers) this.books.points[id] = this.pointsOf(id);
  }

  async payOnAccount() {
    const customer_id = this.any(this.customers.filter((id) => this.books.owed[id]! > 0));
    if (!customer_id || !('owner' in this.books.drawers)) return;
    const amount = this.random.whole(1, this.books.owed[customer_id]!);
    const isCash = this.chance(0.5);
    const { id } = await this.call('owner', 'payments.record', {
      customer_id,
      amount,
      payment_method_id: this.till.methodId(isCash ? 'cash' : 'transfer'),
    });
    this.notePaid({ id, customer: customer_id, amount, cash: isCash ? amount : 0 });
  }
  notePaid(paid: Paid) {
    this.cash('owner', paid.cash);
    this.books.owed[paid.customer]! -= paid.amount;
    this.books.paid.push(paid);
    for (const sale of this.books.sales) if (sale.customer === paid.customer) sale.settled = true;
  }

  async voidPayment() {
    const paid = this.any(this.books.paid);
    if (!paid || !('owner' in this.books.drawers)) return;
    await this.takePaymentBack(paid, 'account');
    this.books.paid = this.books.paid.filter((other) => other !== paid);
  }
  /** What a customer paid with the sale itself. */
  async voidTender() {
    const sold = this.any(this.books.sales.filter(({ customer, cash }) => customer && cash));
    if (!sold || !('owner' in this.books.drawers)) return;
    const id = this.till.value(
      'SELECT id FROM sale_payments WHERE sale_id = ? AND payment_method_id = ?',
      sold.id,
      this.till.methodId('cash'),
    );
    await this.takePaymentBack({ id, customer: sold.customer!, amount: sold.cash, cash: sold.cash }, 'sale');
    sold.credit += sold.cash;
    sold.cash = 0;
    sold.settled = true;
  }
  async takePaymentBack({ id, customer, amount, cash }: Paid, kind: 'account' | 'sale') {
    const authorized_by = this.till.personId('owner');
    await this.call('owner', 'payments.void', { id, kind, reason: 'Entered wrongly', authorized_by });
    this.books.owed[customer]! += amount;
    this.cash('owner', -cash);
  }

  /** It pays once the bank has the money. */
  async cheque() {
    const { books } = this;
    const on = books.modules.cheques;
    const cheque = this.chance(0.6) ? this.any(books.cheques) : undefined;
    if (!cheque) {
      const customer = this.any(this.customers.filter((id) => books.owed[id]! > 0));
      if (!customer) return;
      const amount = this.random.whole(1, books.owed[customer]!);
      const cheque_no = `${this.log.length}`;
      const written = { direction: 'received', cheque_no, amount, customer_id: customer } as const;
      const { id } = await this.when(on, this.call('owner', 'cheques.record', written));
      const bank_account_id = this.till.value<number>('SELECT id FROM bank_accounts');
      await this.call('owner', 'cheques.deposit', { id, bank_account_id });
      books.cheques.push({ id, customer, amount });
      return;
    }
    const { id, customer, amount } = cheque;
    if (this.chance(0.3))
      await this.when(on, this.call('owner', 'cheques.bounce', { id, reason: 'No funds' }));
    else {
      const { payment_id } = await this.when(on, this.call('owner', 'cheques.clear', { id }));
      this.notePaid({ id: payment_id!, customer, amount, cash: 0 });
    }
    books.cheques = books.cheques.filter((other) => other !== cheque);
  }

  async changeGroupPrice() {
    const article = this.any(Object.values(this.books.articles))!;
    const price = this.chance(0.3) ? null : this.random.whole(40, 2500);
    await this.call('owner', 'customerGroups.setPrices', {
      product_id: article.id,
      prices: [{ group_id: this.group, price }],
    });
    article.groupPrice = price ?? 0;
  }

  async changeRate() {
    const name = this.any(Object.keys(this.books.rates))!;
    const rate = this.random.pick([0, 5, 7.5, 10, 19, 20.6]);
    const id = this.till.value('SELECT id FROM tax_rates WHERE name = ?', name);
    await this.call('owner', 'settings.saveTaxRate', { id, name, rate });
    this.books.rates[name] = rate;
  }

  async changeArticle() {
    const article = this.any(Object.values(this.books.articles))!;
    const changed = {
      ...article,
      price: this.random.whole(50, 3000),
      rate: this.any([null, 'VAT', 'Low'])!,
      inclusive: this.chance(0.5),
    };
    await this.call('owner', 'products.save', {
      id: article.id,
      name: article.name,
      selling_price: changed.price,
      cost_price: 20,
      tax_rate_id: changed.rate
        ? this.till.value('SELECT id FROM tax_rates WHERE name = ?', changed.rate)
        : null,
      tax_inclusive: changed.inclusive,
    } as never);
    this.books.articles[article.name] = changed;
  }

  async changeSettings() {
    const what = this.random.pick([
      'inclusive',
      'module',
      'module',
      'module',
      'numbering',
      'timezone',
      'language',
      'type',
      'loyalty',
      'new goods',
    ] as const);
    this.log.push(what);
    if (what === 'inclusive') {
      this.books.inclusive = !this.books.inclusive;
      await this.call('owner', 'settings.update', { tax_inclusive_pricing: this.books.inclusive });
    } else if (what === 'module') {
      const key = this.random.pick([...TOGGLED]);
      const on = !this.books.modules[key];
      await this.call('owner', 'settings.update', { modules: { [key]: on } });
      this.readModules();
    } else if (what === 'numbering') {
      const key = this.any((await this.call('owner', 'settings.listNumbering')).map((row) => row.key))!;
      await this.call('owner', 'settings.saveNumbering', {
        key,
        prefix: this.random.pick(['', 'A', 'RCP', 'X-']),
        padding: this.random.whole(1, 7),
        yearly: this.chance(0.5),
      });
    } else if (what === 'timezone') {
      await this.call('owner', 'settings.update', {
        timezone: this.random.pick(['', 'Africa/Lagos', 'America/Los_Angeles', 'Asia/Kolkata']),
      });
    } else if (what === 'language') {
      await this.call('owner', 'settings.update', {
        currency_symbol: this.random.pick(['$', 'USD']),
        locale: this.random.pick(['en', 'de', 'ar-EG']),
        language: this.random.pick(['en', 'fr', 'ar']),
      });
    } else if (what === 'type') {
      const type = this.random.pick([
        'retail',
        'restaurant',
        'pharmacy',
        'repair',
        'grocery',
        'tailoring',
      ] as const);
      const how = this.random.pick(['business.setType', 'business.addType', 'business.removeType'] as const);
      await this.call('owner', how, { business_type: type }).catch((error) => {
        if (error.code !== 'main_business_type') throw error;
      });
      this.log.push(`${how} ${type}`);
      this.readModules();
    } else if (what === 'loyalty') {
      await this.call('owner', 'settings.update', {
        loyalty: { enabled: this.chance(0.5), points_per_currency_unit: this.random.whole(0, 3) },
      });
    } else if (Object.keys(this.books.articles).length < 8) {
      await this.addArticle(`New ${this.log.length}`, this.random.whole(100, 900), 'VAT', undefined);
    }
  }
  readModules() {
    for (const key of TOGGLED) this.books.modules[key] = this.shop.app.modules()[key];
  }

  async changePeople() {
    const what = this.random.pick(['add', 'roles', 'roles', 'switch', 'role', 'role'] as const);
    this.log.push(what);
    if (what === 'role') {
      const own = Object.keys(this.roles).filter((code) => code.startsWith('own'));
      const code = own.length > 2 ? this.any(own)! : `own${own.length}`;
      const permissions = RIGHTS.filter(() => this.chance(0.5));
      const id = this.till.value<number | undefined>('SELECT id FROM roles WHERE code = ?', code);
      await this.call('owner', 'roles.save', { ...(id && { id }), code, name: code, permissions });
      this.roles[code] = [...permissions];
      return;
    }
    const codes = () => [
      ...new Set([
        this.any(Object.keys(this.roles).filter((code) => code !== 'super_admin'))!,
        this.any(['cashier', 'manager', 'accountant'])!,
      ]),
    ];
    if (what === 'add' && this.people.length < 8) {
      const username = `person${this.people.length}`;
      const role_codes = codes();
      const { id } = await this.call('owner', 'users.save', {
        username,
        full_name: username,
        password: SHOP_PASSWORD,
        role_codes,
      });
      this.people.push({ username, id, roles: role_codes, works: true });
      return;
    }
    const person = this.any(this.people.filter(({ username }) => username !== 'owner'))!;
    if (what === 'switch') {
      await this.call('owner', 'users.setActive', { user_id: person.id, active: !person.works });
      person.works = !person.works;
      return;
    }
    const role_codes = codes();
    await this.call('owner', 'users.save', {
      id: person.id,
      username: person.username,
      full_name: person.username,
      role_codes,
      is_active: person.works,
    });
    person.roles = role_codes;
  }

  async backUp() {
    const { path } = await this.call('owner', 'backup.create', {});
    this.backups.push({ path, books: structuredClone(this.books) });
  }

  async restore() {
    const backup = this.any(this.backups);
    if (!backup) return;
    const { shop } = this;
    Object.assign(shop.platform, { confirm: async () => true, restart: () => {} });
    await this.call('owner', 'backup.restore', { path: backup.path });
    setPlatform(shop.platform);
    shop.db = (await openAppDatabase()).db;
    shop.app.restores.setClosing(false);
    this.books = structuredClone(backup.books);
    this.withdrawOrders();
    this.readModules();
    // Whoever is newer than the copy may have another id in it.
    for (const person of this.people)
      person.id = this.till.value('SELECT id FROM users WHERE username = ?', person.username);
  }

  async signIn() {
    const person = this.any(this.people)!;
    const reply = await this.shop
      .call('auth.loginPassword', { username: person.username, password: SHOP_PASSWORD }, { as: null })
      .then(
        () => true,
        (error) =>
          error.code === 'invalid_credentials' || error.code === 'user_inactive' ? false : error.code,
      );
    if (reply !== person.works)
      this.say(`${person.username} signs in: ${reply}, works here: ${person.works}`);
  }

  async checkAll() {
    const { books, till } = this;
    for (const [name, quantity] of Object.entries(books.shelves)) {
      const stock = till.stock(books.articles[name]!);
      if (stock !== quantity) this.say(`Stock of ${name} is ${stock}, not ${quantity}`);
    }
    for (const [as, amount] of Object.entries(books.drawers)) {
      const id = this.shiftOf(as);
      const { expectedCash } = await this.call('owner', 'cash.shiftReport', { id });
      if (expectedCash !== amount) this.say(`Drawer of ${as} holds ${expectedCash}, not ${amount}`);
    }
    for (const [id, owed] of Object.entries(books.owed)) {
      const balance = till.value('SELECT account_balance FROM customers WHERE id = ?', Number(id));
      if (balance !== owed) this.say(`Customer ${id} owes ${balance}, not ${owed}`);
    }
    const bills = till.value('SELECT balance FROM suppliers');
    if (bills !== books.bills) this.say(`The supplier is owed ${bills}, not ${books.bills}`);
    for (const [id, points] of Object.entries(books.points))
      if (this.pointsOf(Number(id)) !== points)
        this.say(`Customer ${id} has ${this.pointsOf(Number(id))} points, not ${points}`);
    for (const { code, balance } of books.cards) {
      const left = till.value('SELECT balance FROM gift_cards WHERE code = ?', code);
      if (left !== balance) this.say(`Card ${code} holds ${left}, not ${balance}`);
    }
    const tax = 0 - (till.ledger()[2100] ?? 0);
    if (tax !== books.tax) this.say(`Tax is ${tax}, not ${books.tax}`);
    const person = this.any(this.people)!;
    for (const [channel, right] of PROBES) {
      const may = await this.call(person.username, channel).then(
        () => true,
        (error) => (error.code === 'forbidden' ? false : error.code),
      );
      if (may !== this.may(person, right))
        this.say(`${person.username} (${person.roles}) may ${channel}: ${may}`);
    }
  }
  shiftOf = (as: string) =>
    this.till.value(
      `SELECT s.id FROM cash_shifts s JOIN users u ON u.id = s.user_id WHERE u.username = ? AND s.status = 'open'`,
      as,
    );

  async step() {
    const name = this.random.pick([
      'sell',
      'sell',
      'sell',
      'sell',
      'sell',
      'voidSale',
      'takeBack',
      'takeBack',
      'layby',
      'layby',
      'layby',
      'job',
      'job',
      'payOnAccount',
      'payOnAccount',
      'voidPayment',
      'voidTender',
      'cheque',
      'cheque',
      'changeGroupPrice',
      'buy',
      'buy',
      'buy',
      'buy',
      'sendBack',
      'correctPrice',
      'paySupplier',
      'paySupplier',
      'voidSupplierPayment',
      'changeWorkflow',
      'sellCard',
      'changeRate',
      'changeArticle',
      'changeSettings',
      'changeSettings',
      'changePeople',
      'changePeople',
      'backUp',
      'restore',
      'signIn',
    ] as const);
    this.log.push(name);
    try {
      await this[name]();
      this.happened(name);
    } catch (error) {
      const { message, stack } = error as Error;
      if (error instanceof Refused) this.happened(`${name}: ${message}`);
      else {
        this.say(`${name}: ${stack}`);
      }
    }
  }

  override async morning() {
    for (const person of this.people)
      if (person.works && !(person.username in this.books.drawers) && this.may(person, 'cash.shift'))
        await this.openShift(person.username);
  }

  override afterStep() {
    return this.checkAll();
  }

  override async evening() {
    for (const [as, cash] of Object.entries(this.books.drawers)) {
      const { shift } = await this.call('owner', 'cash.closeShift', {
        shift_id: this.shiftOf(as),
        actual_cash: cash,
      });
      if (shift.difference !== 0) this.say(`Shift of ${as}: ${shift.difference}`);
      delete this.books.drawers[as];
    }
    for (const wrong of findInconsistencies(this.shop.db)) this.say(wrong);
  }

  override async finish() {
    await this.call('owner', 'settings.update', {
      modules: { accounting: true, hr_payroll: true, suppliers: true, purchasing: true, inventory: true },
    });
    await assertEverythingAgrees(this.shop, this.from, this.day);
  }
}
