/*
 * Drives a shop through its channels with randomly picked steps and keeps a plain model of it in
 * `books`, so that the two can be compared. `open` fills both sides with the same articles,
 * customers and people. `step` then picks a name, hands this object to the matching function in
 * STEPS and records success, refusal or a problem. The step functions share the helpers here for
 * money, stock, prices and rights, and those work on the model, not on the shop. Comparisons
 * follow in `afterStep`, `evening` and `finish`.
 */
import { tidyQuantity } from '../../shared/quantity.ts';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { backUp, restore } from './changingShop/backups.ts';
import {
  buy,
  changeWorkflow,
  correctPrice,
  paySupplier,
  sendBack,
  voidSupplierPayment,
} from './changingShop/buying.ts';
import { cheque, payOnAccount, voidPayment, voidTender } from './changingShop/credit.ts';
import { changeShift, moveCash } from './changingShop/drawers.ts';
import { checkAll, checkClosedShifts, checkDays } from './changingShop/figures.ts';
import { changePeople, signIn } from './changingShop/people.ts';
import { type Article, type Books, type Person, TOGGLED } from './changingShop/records.ts';
import { job, layby, park, sell, sellCard, takeBack, voidSale } from './changingShop/selling.ts';
import {
  changeArticle,
  changeGroupPrice,
  changeOffer,
  changeRate,
  changeSettings,
} from './changingShop/settings.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { openShop, type Shop, type ShopPerson } from './shop.ts';
import { type Goods, type Line, type Till, tillOf } from './till.ts';
import { assertEverythingAgrees } from './tradingYear/figures.ts';

/**
 * Tax on top of a net amount, halves rounded up. The tiny addition lifts a product that floating
 * point left just under a half. Soap at 333 and 7.5 percent gives 24.975, so 25.
 */
const taxOn = (net: number, rate: number) => Math.round((net * rate) / 100 + 1e-9);
/**
 * Tax already contained in a gross amount, so the divisor is 100 plus the rate. Oil at 1999 with
 * 7.5 percent gives 139.47, so 139.
 */
const taxIn = (gross: number, rate: number) => Math.round((gross * rate) / (100 + rate) + 1e-9);

/**
 * A function listed here runs only if `step` also has its name in the list it picks from. That
 * list indexes this object, so a name without a function does not compile.
 */
const STEPS = {
  sell,
  park,
  voidSale,
  takeBack,
  layby,
  job,
  payOnAccount,
  voidPayment,
  voidTender,
  cheque,
  changeGroupPrice,
  changeOffer,
  moveCash,
  changeShift,
  buy,
  sendBack,
  correctPrice,
  paySupplier,
  voidSupplierPayment,
  changeWorkflow,
  sellCard,
  changeRate,
  changeArticle,
  changeSettings,
  changePeople,
  backUp,
  restore,
  signIn,
};

/** Nobody may do it, or its module is off. */
class Refused extends Error {}

/**
 * One shop that trades at random while its settings, modules, taxes, people and roles change, and old backups come back.
 * Plain sums beside it tell what it should hold and who may do what.
 */
export class ChangingShop extends RandomDays {
  /**
   * Must stay above `till`, since fields are set in order and `till` is built from it.
   */
  shop: Shop = openShop({
    type: 'repair',
    modules: [
      ...(['layby', 'repair', 'loyalty', 'promotions', 'accounting', 'serials'] as const),
      ...(['purchasing', 'suppliers', 'cheques'] as const),
    ],
  });
  till: Till = tillOf(this.shop);
  /**
   * What the shop should hold. Restoring a backup replaces this whole object, so the helpers read
   * `this.books` again on each call and no reference should be kept across steps.
   */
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
    parked: [],
    laybys: [],
    jobs: [],
    cards: [],
    orders: [],
    points: {},
    modules: {},
    inclusive: false,
    tax: 0,
    takings: 0,
    days: {},
  };
  people: Person[] = [];
  /**
   * The role that has to approve purchase orders, or null when orders need nobody. Like `people`
   * and `roles` it is outside `books`, so going back to an old copy of the books leaves it as it
   * is.
   */
  workflow: string | null = null;
  roles: Record<string, string[]> = {};
  /**
   * Kept outside `books` on purpose of the check in `note`: a number used before a restore still
   * counts as used after it.
   */
  receipts = new Set<string>();
  backups: { path: string; books: Books }[] = [];
  customers: number[] = [];
  /** The first customer is in it. */
  group = 0;

  /**
   * Adds the last twelve entries of the log, because a wrong figure often stems from an earlier
   * step than the one that shows it.
   */
  override say(problem: string) {
    this.problems.push(`${problem}\n   after ${this.log.slice(-12).join(' | ')}`);
  }
  call<C extends Channel>(as: string, channel: C, payload?: ChannelInput<C>): Promise<ChannelAnswer<C>> {
    return this.shop.call(channel, payload, { as: as as ShopPerson });
  }
  /**
   * A star in a role stands for every right. Each role a person has must be a key of `roles`,
   * otherwise the lookup gives undefined and throws.
   */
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
    // Thrown as Refused, so `step` counts it as an outcome and does not report a problem.
    if (!person) throw new Refused('nobody may');
    return person.username;
  }
  /** Adds to a figure of the day's summary. */
  show = (figure: string, amount: number, day = this.day) => {
    // Keys join day and figure, and a missing one starts at zero: amounts of 300 and 200 for the
    // same figure on one day leave 500.
    const { days } = this.books;
    days[`${day} ${figure}`] = (days[`${day} ${figure}`] ?? 0) + amount;
  };
  /**
   * Zero is skipped so that callers may pass somebody without a drawer when no cash moved. Any
   * other amount needs an open drawer, or the sum becomes NaN and creates an entry.
   */
  cash = (as: string, amount: number) => {
    if (amount) this.books.drawers[as]! += amount;
  };
  /**
   * An article that is not a set counts as one part of itself, so stock code needs no special
   * case. Basket gives one Rice and three Soap.
   */
  partsOf = (name: string) => Object.entries(this.books.articles[name]!.parts ?? { [name]: 1 });
  /**
   * A negative quantity takes goods out. Two Baskets sold lower Rice by 2 and Soap by 6, while
   * Basket itself has no shelf.
   */
  put = (name: string, quantity: number) => {
    const { shelves } = this.books;
    for (const [part, each] of this.partsOf(name))
      shelves[part] = tidyQuantity(shelves[part]! + each * quantity);
  };
  /** How many could be sold. */
  left = (name: string) =>
    Math.min(...this.partsOf(name).map(([part, each]) => this.books.shelves[part]! / each));
  /**
   * Leaves out sizes, weighed goods and sets, so an article from here can be ordered by its
   * product id alone and in whole pieces.
   */
  plainArticles = () =>
    Object.values(this.books.articles).filter(
      ({ variant, weighed, parts }) => !variant && !weighed && !parts,
    );

  /**
   * The order matters: tax rates come before the articles that look them up by name, and the group
   * before the customer who joins it. Only owner and manager get a drawer here; `morning` opens
   * one for others who may have it.
   */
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
    await this.addSpecialArticles();
    await this.call('owner', 'customerGroups.save', { name: 'Trade' });
    this.group = till.value('SELECT id FROM customer_groups');
    // Only the first customer joins the group, which is what `priceFor` relies on when it compares
    // with `customers[0]`.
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
  /**
   * Creates the article in the shop and in the model with the same price and a stock of 500. When
   * `inclusive` is undefined the field is not sent, and the model assumes the shop-wide setting in
   * `books.inclusive`.
   */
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
      offer: 0,
    };
    this.books.shelves[name] = 500;
  }
  /** Cheese by weight, two sizes of a shirt and a set. */
  async addSpecialArticles() {
    const { till, books } = this;
    const own = { groupPrice: 0, rate: null, inclusive: false, offer: 0 };
    const unit_id = till.value('SELECT id FROM units WHERE allow_decimal = 1');
    const cheese = await till.product({ name: 'Cheese', selling_price: 1390, opening_stock: 500, unit_id });
    books.articles.Cheese = { ...own, name: 'Cheese', id: cheese.id, price: 1390, weighed: true };
    books.shelves.Cheese = 500;
    const { id } = await till.product({ name: 'Shirt', selling_price: 1500, opening_stock: 0 });
    for (const [size, price] of [
      ['M', 1555],
      ['XXL', 1999],
    ] as const) {
      const variant = await till.variant({ id }, size, { selling_price: price, opening_stock: 500 });
      // Both sizes carry the id of the shirt and differ in `variant`. `offerOn` finds sizes that
      // belong together by that shared id.
      books.articles[size] = { ...own, name: size, id, price, variant };
      books.shelves[size] = 500;
    }
    const parts = { Rice: 1, Soap: 3 };
    const basket = await till.product({
      name: 'Basket',
      selling_price: 1799,
      product_type: 'bundle',
      opening_stock: 0,
      bundle_items: Object.entries(parts).map(([name, quantity]) => ({
        component_product_id: books.articles[name]!.id,
        quantity,
      })),
    });
    // Stock comes from the parts alone. With 500 of each, `left` gives the smaller of 500 / 1 and
    // 500 / 3, about 166.7, so the result need not be whole.
    books.articles.Basket = { ...own, name: 'Basket', id: basket.id, price: 1799, parts };
  }
  async openShift(username: string) {
    await this.call(username, 'cash.openShift', { opening_float: 100_000 });
    this.books.drawers[username] = 100_000;
  }

  /** What one costs the customer. */
  priceFor = (customer: number | null, { price, groupPrice }: Article) =>
    (customer === this.customers[0] && groupPrice) || price;

  /** It holds for all sizes of a product, and the best of several counts. */
  offerOn = ({ id }: Article) =>
    Math.max(...Object.values(this.books.articles).map((article) => (article.id === id ? article.offer : 0)));

  /**
   * The model's own sum for a line. Three Soap at 333 with 10 percent from the cashier: full 999,
   * discount 100, gross 899, tax 67 on top at 7.5 percent, total 966.
   */
  price(customer: number | null, article: Article, quantity: number, percent = 0) {
    const { inclusive } = article;
    const rate = article.rate ? this.books.rates[article.rate]! : 0;
    const exact = this.priceFor(customer, article) * quantity;
    const full = Math.round(exact + 1e-9);
    // Promotions leave alone what the cashier has discounted.
    const off = percent || (this.books.modules.promotions ? this.offerOn(article) : 0);
    // The cashier's percentage is taken from the rounded amount, an offer from the exact one. For
    // 0.025 of Cheese at 1390 the exact price is 34.75 and the full price 35, so 10 percent is 4
    // from the cashier but 3 as an offer.
    const discount = Math.round(((percent ? full : exact) * off) / 100 + 1e-9);
    const gross = full - discount;
    const tax = inclusive ? taxIn(gross, rate) : taxOn(gross, rate);
    // With inclusive prices the tax is already part of the gross amount, so adding it again would
    // charge it twice.
    return { total: inclusive ? gross : gross + tax, tax, discount };
  }

  /**
   * Takes the tax rate and the inclusive flag from the database but the price from the model, so
   * the group price reaches the line for the first customer.
   */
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
      variant_id: article.variant,
      ...(percent && { discount_percent: percent }),
    });
  }

  note(receipt: string) {
    if (this.receipts.has(receipt)) this.say(`Receipt ${receipt} was given twice`);
    this.receipts.add(receipt);
  }

  pointsOf = (id: number) => this.till.value('SELECT loyalty_points FROM customers WHERE id = ?', id);

  /** A module that is off refuses, and nothing else does. */
  async when<T>(on: boolean | undefined, answer: Promise<T>): Promise<T> {
    if (on) return answer;
    // Turns both outcomes into a value, so a rejection can be examined here instead of ending the
    // step as an unexpected error.
    const refusal = await answer.then(
      () => null,
      (error) => error,
    );
    if (!refusal) this.say('A module that is off did it all the same');
    // Thrown even when the shop wrongly went ahead, so the caller stops before it changes the
    // books.
    throw new Refused(`module off: ${refusal?.message}`);
  }

  /**
   * Copies the points from the shop into the model, so differences that existed before the call
   * are no longer visible afterwards.
   */
  readPoints() {
    for (const id of this.customers) this.books.points[id] = this.pointsOf(id);
  }

  /**
   * Has to run again after modules change or a backup returns, because `price` and `when` decide
   * by this copy.
   */
  readModules() {
    for (const key of TOGGLED) this.books.modules[key] = this.shop.app.modules()[key];
  }

  shiftOf = (as: string) =>
    this.till.value(
      `SELECT s.id FROM cash_shifts s JOIN users u ON u.id = s.user_id WHERE u.username = ? AND s.status = 'open'`,
      as,
    );

  /**
   * Repeated names weigh the choice: `sell` stands five times among 47 entries, `voidSale` once.
   */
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
      'changeOffer',
      'changeOffer',
      'moveCash',
      'changeShift',
      'park',
      'park',
      'park',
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
    // Logged before the step runs, so a problem reported during it lists the step itself last.
    this.log.push(name);
    try {
      await STEPS[name](this);
      this.happened(name);
    } catch (error) {
      // A refusal is tallied under its own label with the reason. Any other error becomes a
      // problem with its stack, and the run carries on with the next step.
      const { message, stack } = error as Error;
      if (error instanceof Refused) this.happened(`${name}: ${message}`);
      else {
        this.say(`${name}: ${stack}`);
      }
    }
  }

  /**
   * Opens drawers only for people who work here, have none yet and hold the right, so nobody gets
   * a second open shift.
   */
  override async morning() {
    for (const person of this.people)
      if (person.works && !(person.username in this.books.drawers) && this.may(person, 'cash.shift'))
        await this.openShift(person.username);
  }

  override afterStep() {
    return checkAll(this);
  }

  override async evening() {
    // Object.entries makes its list first, so deleting drawers inside the loop skips nobody.
    for (const [as, cash] of Object.entries(this.books.drawers)) {
      // The model's cash is given as the counted amount, so any difference the shop finds means
      // that its expected cash and the model have parted.
      const { shift } = await this.call('owner', 'cash.closeShift', {
        shift_id: this.shiftOf(as),
        actual_cash: cash,
      });
      if (shift.difference !== 0) this.say(`Shift of ${as}: ${shift.difference}`);
      delete this.books.drawers[as];
    }
    // These come after the loop because every drawer in the books has been closed by then.
    checkClosedShifts(this);
    checkDays(this);
    for (const wrong of findInconsistencies(this.shop.db)) this.say(wrong);
  }

  override async finish() {
    // Earlier steps may have left modules off, so these are switched on before the final
    // comparison.
    await this.call('owner', 'settings.update', {
      modules: { accounting: true, hr_payroll: true, suppliers: true, purchasing: true, inventory: true },
    });
    await assertEverythingAgrees(this.shop, this.from, this.day);
  }
}
