/*
 * Plays random days in a shop and checks the program against plain sums kept beside it. Each
 * action that leaves a paper runs once through `write`, which keeps it as a function that can be
 * run again. A restore takes the program, `entered` and `results` back to the backup, but leaves
 * the sums and the papers alone. Entering the missing papers must then bring both sides together
 * again, which `evening` checks. Online orders leave no paper, since the website still has them.
 */
import { mock } from 'node:test';
import { notRemindedSinceBackup } from '../services/customers/changedSinceBackup.ts';
import { scanReminders } from '../services/receivables/reminders.ts';
import type { CheckoutResult } from '../services/sales/records.ts';
import { findInconsistencies } from './consistency.ts';
import { openConnectedShop } from './onlineStore/connectedShop.ts';
import { STORE_KEYS } from './onlineStore/fakeStore.ts';
import { type Plan, RandomDays } from './randomDays.ts';
import { replaceComputer } from './replacedComputer.ts';
import { restoreBackup } from './restoreBackup.ts';
import { type Goods, type Till, tillOf } from './till.ts';

type Article = Goods & { sku: string };
/**
 * What the customer owes by the papers, which after a restore can differ from the balance in the
 * program.
 */
type Customer = { id: number; owes: number };
type Card = { code: string; holds: number };
type Sold = {
  /** By which a later paper names it: its id changes when it is entered again. */
  paper: number;
  article: Article;
  quantity: number;
  customer: Customer | null;
  isBack: boolean;
};
/**
 * The database together with what the program knew at that time. The three must belong together,
 * or papers would be entered twice or left out.
 */
type Backup = { path: string; entered: Set<number>; results: Map<number, CheckoutResult> };

/**
 * A shop with a website that goes back to a backup now and then, and later enters again from its papers what that lacks. Plain
 * sums hold what lies on the shelf and in the drawer, what customers owe and what their gift cards are worth, whatever the
 * program has forgotten.
 */
export class RestoredShop extends RandomDays {
  connected!: Awaited<ReturnType<typeof openConnectedShop>>;
  till!: Till;
  /**
   * The money that should be in the drawer. Payments on the website and by gift card don't touch
   * it.
   */
  cash = 0;
  readonly shelf = new Map<Article, number>();
  readonly customers: Customer[] = [];
  readonly cards: Card[] = [];
  readonly sales: Sold[] = [];
  /**
   * A paper's number is its place in this list, so papers are only ever added at the end.
   */
  readonly papers: { what: string; enter: () => Promise<unknown> }[] = [];
  readonly backups: Backup[] = [];
  /** The papers that the program knows, and the sales that they have become there. */
  entered = new Set<number>();
  results = new Map<number, CheckoutResult>();
  /** Who has come since the restore, whose account is half right until everything is entered. */
  readonly seen = new Set<Customer>();
  /**
   * False from a restore until the shelf has been counted. Until then the website is only required
   * not to offer too much.
   */
  isCounted = true;
  computers = 0;
  /**
   * Set while another computer stands in for a lost one, and brings that one back.
   */
  findLost: (() => Promise<void>) | undefined;

  get shop() {
    return this.connected.shop;
  }
  get isComplete() {
    // Comparing sizes is enough, because `entered` holds nothing but numbers of papers, each once.
    return this.entered.size === this.papers.length;
  }

  async open() {
    this.connected = await openConnectedShop({ publish_status: 'publish' });
    this.till = tillOf(this.shop);
    // Credit is due at once and may be reminded of daily, so that even a run of a few days can
    // bring reminders.
    const reminders = { enabled: true, every_days_after: 1, max_count: 20 };
    await this.shop.call('settings.update', { credit: { default_terms_days: 0, reminders } });
    await this.till.openShifts(['owner']);
    for (const name of ['Rose', 'Vase', 'Card']) {
      const sku = name.toUpperCase();
      // From 200 to 4000 in steps of 100.
      const price = { selling_price: this.random.whole(2, 40) * 100 };
      this.shelf.set({ ...(await this.till.product({ name, sku, opening_stock: 200, ...price })), sku }, 200);
    }
    for (const name of ['Ann', 'Bea', 'Cleo'])
      this.customers.push({ id: await this.till.customer({ name, email: `${name}@example.com` }), owes: 0 });
    await this.connected.sync('full');
    // Makes sure that a restore on the very first step finds a backup.
    await this.backUp();
  }

  /** Does what a paper tells of, for the first time. */
  async write(what: string, enter: () => Promise<unknown>) {
    // It runs first, so an action that fails throws before it leaves a paper.
    await enter();
    this.papers.push({ what, enter });
    this.entered.add(this.papers.length - 1);
  }
  change = (article: Article, quantity: number) => {
    this.shelf.set(article, this.shelf.get(article)! + quantity);
  };
  /**
   * Sales that can still be undone in the program. One whose paper is not entered has no result to
   * undo.
   */
  known = () => this.sales.filter(({ paper, isBack }) => !isBack && this.entered.has(paper));
  /**
   * Looked up each time, because a sale that is entered again has another id than before.
   */
  resultOf = ({ paper }: Sold) => this.results.get(paper)!;
  balanceOf = ({ id }: Customer) => this.till.value('SELECT account_balance FROM customers WHERE id = ?', id);
  offered = ({ sku }: Article) => this.connected.web.bySku(sku)!.stock_quantity!;
  /**
   * Undefined while the program doesn't know the card, as after a restore to a backup from before
   * it was issued.
   */
  worthOf = ({ code }: Card) =>
    this.till.value<number | undefined>('SELECT balance FROM gift_cards WHERE code = ?', code);

  readonly actions = {
    sell: async () => {
      const article = this.any([...this.shelf.keys()])!;
      const quantity = this.random.whole(1, 3);
      const total = article.selling_price * quantity;
      const customer = this.chance(0.5) ? this.any(this.customers)! : null;
      // A card must have something left by the papers and also in the program, which may have
      // forgotten it.
      const card = customer
        ? undefined
        : this.any(this.cards.filter((one) => one.holds > 0 && this.worthOf(one)));
      // For a total of 1200, a card that holds 500 pays 500 and the other 700 are cash. A card
      // that holds 2000 pays all 1200, and no cash is taken.
      const byCard = card ? Math.min(card.holds, total) : 0;
      // The number that `write` is about to give this paper. The function needs it to store its
      // result, now and whenever it is entered again.
      const paper = this.papers.length;
      await this.write(`sell ${quantity} ${article.name} ${customer ? 'on credit' : ''}`, async () => {
        // A customer's sale has no payments at all, so the whole total goes onto the account.
        const payments = [
          ...(byCard ? [this.till.pay('gift_card', byCard, { reference: card!.code })] : []),
          ...(customer || byCard === total ? [] : [this.till.pay('cash', total - byCard)]),
        ];
        const given = customer ? { customer_id: customer.id } : {};
        this.results.set(paper, await this.till.sell([this.till.line(article, quantity)], payments, given));
      });
      // Sales with a gift card count as back from the start, which keeps them out of `known`. So
      // `takeBack` finds only sales paid wholly in cash.
      this.sales.push({ paper, article, quantity, customer, isBack: byCard > 0 });
      this.change(article, -quantity);
      if (card) card.holds -= byCard;
      if (customer) {
        customer.owes += total;
        this.seen.add(customer);
      } else this.cash += total - byCard;
    },
    sellCard: async () => {
      const amount = this.random.whole(5, 90) * 100;
      // The number of papers grows with every card, so no code comes twice.
      const code = `GIFT${this.papers.length}`;
      await this.write(`card for ${amount}`, () =>
        this.shop.call('giftcards.issue', { amount, code, paid: 'cash' }),
      );
      this.cards.push({ code, holds: amount });
      this.cash += amount;
    },
    pay: async () => {
      const customer = this.any(this.customers.filter(({ owes }) => owes > 0));
      if (!customer) return false;
      // After a restore the two can differ. If the papers say 900 and the program knows of 400, at
      // most 400 can be paid now.
      const most = Math.min(customer.owes, this.balanceOf(customer));
      if (most < 1) return false;
      const amount = this.chance(0.5) ? most : this.random.whole(1, most);
      const payment_method_id = this.till.methodId('cash');
      await this.write(`pay ${amount}`, () =>
        this.shop.call('payments.record', { customer_id: customer.id, amount, payment_method_id }),
      );
      customer.owes -= amount;
      this.cash += amount;
      this.seen.add(customer);
    },
    takeBack: async () => {
      const sale = this.any(this.known().filter(({ customer }) => !customer));
      if (!sale) return false;
      const { article, quantity } = sale;
      // The sale is looked up when this runs, not when it is written. Entered again, it refunds
      // the sale as it has been entered by then.
      await this.write('take back', () => this.till.refund(this.resultOf(sale), [quantity]));
      sale.isBack = true;
      this.change(article, quantity);
      this.cash -= article.selling_price * quantity;
    },
    voidCredit: async () => {
      // True only for a sale of which nothing is paid and to which no payment was ever allocated.
      const isOwed = (sale: Sold) =>
        this.till.value(
          `SELECT balance_due = total FROM sales WHERE id = ? AND NOT EXISTS (
             SELECT 1 FROM customer_payment_allocations WHERE sale_id = sales.id)`,
          this.resultOf(sale).sale.id,
        ) === 1;
      // A payment that is missing may have been for it.
      const sale = this.isComplete && this.any(this.known().filter((one) => one.customer && isOwed(one)));
      if (!sale) return false;
      const { article, quantity, customer } = sale;
      await this.write('void', async () => {
        // Asked anew at each entry: a sale that was untouched at first may be partly paid when the
        // papers are entered in another order. Both ways take the full amount off the account, so
        // the sum below holds for either.
        const sold = this.resultOf(sale);
        const isPaid = this.till.value('SELECT balance_due < total FROM sales WHERE id = ?', sold.sale.id);
        // What was paid since went to the oldest sale. Its goods can still be taken back onto the account.
        const refund_method_id = this.till.methodId('credit');
        if (isPaid) await this.till.refund(sold, [quantity], { refund_method_id });
        else await this.till.voidSale(sold.sale.id);
      });
      sale.isBack = true;
      this.change(article, quantity);
      customer!.owes -= article.selling_price * quantity;
    },
    orderOnline: async () => {
      const { web } = this.connected;
      const article = this.any([...this.shelf.keys()])!;
      const offered = web.bySku(article.sku)!;
      // More than three must be offered, so an order of up to three leaves at least one. Written
      // this way round, it also turns down a missing quantity.
      if (!(offered.stock_quantity! > 3)) return false;
      const quantity = this.random.whole(1, 3);
      web.placeOrder(offered, quantity, { payment_method: 'card' });
      // The goods are gone from the shelf at once, though the program hears of the order only at a
      // later sync.
      this.change(article, -quantity);
    },
    sync: () => this.sync(),
    remind: async () => {
      // Reminders with a higher id are those that this scan has made.
      const last = this.till.value('SELECT IFNULL(MAX(id), 0) FROM payment_reminders');
      scanReminders(this.shop.ctx(null), { at: new Date(), channels: { email: true, sms: false } });
      for (const customer of this.customers) {
        // The program may lack a payment of this customer, so a reminder of too much is no mistake
        // yet.
        if (!this.isComplete && this.seen.has(customer)) continue;
        const asked = this.till.value<number | undefined>(
          'SELECT balance FROM payment_reminders WHERE id > ? AND customer_id = ?',
          last,
          customer.id,
        );
        if (asked && asked > customer.owes) this.say(`Reminded of ${asked}, owes ${customer.owes}`);
      }
    },
    backUp: () => this.backUp(),
    restore: async () => {
      // The program does so by itself every few minutes.
      await this.sync();
      // Taken before the restore replaces both. They describe the database that is set aside,
      // which becomes a backup that can be restored too.
      const { entered, results } = this;
      const previous = await this.restore(this.any(this.backups.slice(-4))!);
      this.backups.push({ path: previous, entered, results });
    },
    /** What the lost one has done since is on paper only. */
    replaceComputer: async () => {
      // Halves the chance of this step, as a change of computer undoes or repeats much.
      if (this.chance(0.5)) return false;
      await this.sync();
      const backup = this.any(this.backups.slice(-4))!;
      this.findLost = await replaceComputer(this.shop, backup.path, {
        id: `computer ${++this.computers}`,
      });
      this.goBackTo(backup);
      await this.enterKeys();
    },
    /** The old one is closed for good, and its last backup goes along. */
    moveToNewComputer: async () => {
      if (this.chance(0.5)) return false;
      await this.sync();
      await this.backUp();
      // The backup was made just now and holds everything, so unlike after a loss there is nothing
      // to go back to.
      this.findLost = await replaceComputer(this.shop, this.backups.at(-1)!.path, {
        id: `computer ${++this.computers}`,
        isComplete: true,
      });
      await this.enterKeys();
    },
    /** It goes on with what the one in its place has done. */
    findLostComputer: async () => {
      if (!this.findLost) return false;
      await this.sync();
      // The backup must come before the lost computer does, since that puts its own database in
      // place of this one.
      await this.backUp();
      await this.findLost();
      this.findLost = undefined;
      // The lost computer knows nothing of the time since, so it takes over the backup of its
      // replacement.
      await this.restore(this.backups.at(-1)!);
      await this.enterKeys();
    },
    enterPapers: () => this.enterPapers(),
  };

  async restore(backup: Backup): Promise<string> {
    const previous = await restoreBackup(this.shop, backup.path);
    // Only after the program has gone back, so that `entered` and `results` tell of the database
    // now open.
    this.goBackTo(backup);
    this.connected.newEngine();
    return previous;
  }

  async enterKeys() {
    // Each computer seals with its own key, so the website's credentials are given again after a
    // change.
    this.connected.newEngine();
    await this.shop.call('woo.setCredentials', { id: this.connected.id, ...STORE_KEYS });
  }

  goBackTo({ entered, results }: Backup) {
    // Copies, because later papers are added to these sets and the same backup may be restored
    // again.
    this.entered = new Set(entered);
    this.results = new Map(results);
    this.seen.clear();
    this.isCounted = false;
  }

  async backUp() {
    const { path } = await this.shop.call('backup.create', {});
    this.backups.push({ path, entered: new Set(this.entered), results: new Map(this.results) });
  }

  async sync(mode?: 'full') {
    const { web } = this.connected;
    // Puts the website's clock a minute ahead of the program's. If it is 300 seconds behind, 360
    // pass; if it is already further ahead, one second passes, so it never goes back.
    web.passSeconds(Math.max(1, (Date.now() - web.now.getTime()) / 1000 + 60));
    await this.connected.sync(mode);
  }

  /** In their order, but a payment of what is only owed by a later paper waits for that. */
  async enterPapers() {
    let left = this.papers.map((_, paper) => paper).filter((paper) => !this.entered.has(paper));
    if (left.length === 0) return false;
    // Goes on while each round enters at least one paper. If 3 is refused until 5 is in, the first
    // round leaves only 3 and the second enters it. A round without progress ends the loop.
    for (let before = Number.POSITIVE_INFINITY; left.length > 0 && left.length < before; ) {
      before = left.length;
      const refused: number[] = [];
      for (const paper of left) {
        try {
          await this.papers[paper]!.enter();
          // Marked here and not through `write`, which would add the same paper a second time.
          this.entered.add(paper);
        } catch (error) {
          // Only logged, as a later round may still succeed. What is left after the last round is
          // reported below.
          this.log.push(`${this.papers[paper]!.what}: ${error}`);
          refused.push(paper);
        }
      }
      left = refused;
    }
    if (left.length > 0) this.say(`Can't be entered: ${left.map((paper) => this.papers[paper]!.what)}`);
  }

  step() {
    // Selling stands in the list three times and paying twice, beside the twelve other actions
    // once each.
    const { sell, pay, ...others } = this.actions;
    return this.takeOneOf([sell, sell, sell, pay, pay, ...Object.values(others)]);
  }

  /** On most evenings somebody enters what is missing, and counts the shelf after a restore. */
  override async evening(n: number, { days }: Plan) {
    mock.timers.tick(60_000);
    // The last evening is never left out: with 4 days, that is n = 3. So each run ends with all
    // papers entered and everything compared.
    const isLeft = n < days - 1 && this.chance(0.4);
    if (!isLeft) await this.enterPapers();
    for (let pass = 0; pass < 2; pass++) await this.sync();
    // This must hold even while papers are missing. Offering too little is allowed until then.
    for (const [article, quantity] of this.shelf)
      if (this.offered(article) > quantity) this.say(`The website offers ${article.name} that was sold`);
    // The sums below can only agree once the program knows every paper.
    if (isLeft) return;
    const { till, shop } = this;
    for (const [article, quantity] of this.shelf)
      if (till.stock(article) !== quantity)
        this.say(`Stock of ${article.name} is ${till.stock(article)}, not ${quantity}`);
    for (const customer of this.customers)
      if (this.balanceOf(customer) !== customer.owes)
        this.say(`${customer.id} owes ${this.balanceOf(customer)}, not ${customer.owes}`);
    for (const card of this.cards)
      if (this.worthOf(card) !== card.holds)
        this.say(`${card.code} holds ${this.worthOf(card)}, not ${card.holds}`);
    const expected = await till.expectedCash();
    if (expected !== this.cash) this.say(`The drawer holds ${expected}, not ${this.cash}`);
    const silent = notRemindedSinceBackup(shop.db);
    if (silent.length > 0) this.say(`No reminders to ${silent}`);
    for (const wrong of findInconsistencies(shop.db)) this.say(wrong);
    if (this.isCounted) return this.compareWebsite();
    const product_ids = [...this.shelf.keys()].map(({ id }) => id);
    const { id, items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids });
    // The count enters what the plain sums say lies on the shelf, not what the program expects.
    const counted = items.map((item) => ({
      id: item.id,
      counted_quantity: [...this.shelf].find(([article]) => article.id === item.product_id)![1],
    }));
    await shop.call('inventory.saveCountItems', { count_id: id, items: counted });
    await shop.call('inventory.completeCount', { id });
    this.isCounted = true;
    // The website gets the counted stock only by a sync, so it is compared after that.
    await this.sync();
    this.compareWebsite();
  }

  /**
   * Stricter than the check above: the website must offer exactly what is there, neither more nor
   * less.
   */
  compareWebsite() {
    for (const [article, quantity] of this.shelf) {
      const offered = this.offered(article);
      if (offered !== quantity) this.say(`The website offers ${offered} ${article.name}, not ${quantity}`);
    }
  }
}
