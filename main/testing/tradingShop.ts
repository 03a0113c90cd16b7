/*
 * Drives a test shop through random sales, returns, lay-bys, deposits and gift cards, and mirrors
 * their effect in plain fields such as `drawers`, `shelves`, `cards` and `jobs`. `stockUp` has to
 * run first, since it fills the goods and customers that the steps pick from. `tradeOneDay` then
 * opens both drawers, draws one step after another and lets `assertFigures` compare the fields
 * with the database. Cash and stock are counted after the channel call has succeeded, so a refused
 * request leaves those figures alone. `takeEverythingBack` doesn't update the fields and therefore
 * belongs at the end.
 */
import { expect } from 'vitest';
import { percentOf } from '../../shared/money.ts';
import { computeCartTotals, priceCart } from '../../shared/sales/cart.ts';
import { randomFrom } from '../../shared/testing/random.ts';
import type { CheckoutResult, SaleDetail } from '../services/sales/records.ts';
import { updateSettings } from '../services/settings/settings.ts';
import { assertConsistent } from './consistency.ts';
import { openShop, type Shop, type ShopPerson } from './shop.ts';
import { type Checkout, type Goods, type Line, type Payment, type Till, tillOf } from './till.ts';
import { plainTradeOf } from './tradeWork.ts';

/**
 * Days of random trading by two people. Beside the program the test keeps its own count of the cash that changed
 * hands and of the goods that left the shelves; after every step the database must agree with it and with itself.
 */

const STEPS_A_DAY = 60;
/**
 * Per stocked product, however it is divided: over three batches, or as 2500 for each of two
 * shirts.
 */
const OPENING_STOCK = 5000;
/**
 * Also how many serial numbers are registered, so that each phone in stock has one.
 */
const NUMBERED_STOCK = 400;
/** What the running promotion takes off the cheap goods. */
const PER_CENT_OFF = 15;
/**
 * Each of them has a drawer of their own, open for the whole day.
 */
const PEOPLE = ['owner', 'manager'] as const;

/** A variant is sold under its product's id. */
type Article = Goods & { variant_id?: number; numbered?: boolean };
/**
 * `cash` is what stayed in the drawer after change. `layby` is set when the sale collected one, so
 * that voiding it can bring the lay-by back.
 */
type Sold = CheckoutResult & { cash: number; layby?: Layby };
/** The work of one sale, with the deposits that it counted. */
type SoldWork = { id: number; deposit: number };
/**
 * `paid` counts every instalment, `cash` just those paid in cash, which is what calling it off
 * takes out of a drawer.
 */
type Layby = { id: number; lines: Line[]; total: number; paid: number; cash: number };

export class TradingShop {
  readonly shop: Shop = openShop({ modules: ['loyalty', 'layby', 'accounting', 'promotions'] });
  /**
   * The till and the trade are built on `shop`, so they have to be declared after it.
   */
  readonly till: Till = tillOf(this.shop);
  readonly trade = plainTradeOf(this.shop);
  readonly random: ReturnType<typeof randomFrom>;
  /** How often each kind of step really happened. */
  readonly done = new Map<string, number>();

  /**
   * The order matters: `assertFigures` takes the third one as the product with batches.
   */
  goods: Article[] = [];
  promoted = 0;
  /**
   * A queue: carts are parked at the end and rung up from the front.
   */
  parked: { id: number; lines: Line[] }[] = [];
  customers: number[] = [];
  /** The stocked products that one unit of each product takes. */
  readonly contents = new Map<number, [id: number, quantity: number][]>();

  as: ShopPerson = 'owner';
  /**
   * The cash that each person's drawer should hold. `openDrawer` makes the entry, and `takeCash`
   * needs it.
   */
  readonly drawers = new Map<ShopPerson, number>();
  /**
   * Cash outside the drawers. It falls below zero when floats are handed out: two of 1,000,000
   * make it -2,000,000, which the drawers balance to zero.
   */
  banked = 0;
  /**
   * Units by product id, so both shirts share one figure. Services and sets have none.
   */
  readonly shelves = new Map<number, number>();
  sales: Sold[] = [];
  laybys: Layby[] = [];
  /** The deposits that each job holds. */
  readonly jobs = new Map<number, number>();
  /** What is left on each gift card and voucher, by its code. */
  readonly cards = new Map<string, number>();

  /**
   * Every random choice comes from this one generator, so an extra draw anywhere shifts the
   * choices after it.
   */
  constructor(seed: number) {
    this.random = randomFrom(seed);
  }

  /**
   * Creates one product for each way of keeping stock, and the shelf counts to match. Everything
   * is made through the channels except the settings.
   */
  async stockUp(): Promise<void> {
    const { shop, till } = this;
    updateSettings(shop.ctx(), {
      loyalty: { enabled: true, redemption_value: 2 },
      currencies: { enabled: true, list: [{ code: 'EUR', symbol: '€', rate: 1.25 }] },
    });
    const stocked = { opening_stock: OPENING_STOCK };
    const plain = await till.product({ ...stocked, selling_price: 999, loyalty_points: 3 });
    const cheap = await till.product({ ...stocked, selling_price: 7, cost_price: 3 });
    // Starts with no stock, because its units come in with the batches below.
    const batched = await till.product({
      selling_price: 1235,
      cost_price: 777,
      opening_stock: 0,
      track_batches: true,
    });
    // 2.5, 11 and 4986.5 make 5000. The small batches run out early, so that sales have to go on
    // into another one.
    for (const quantity of [2.5, 11, OPENING_STOCK - 13.5]) {
      await shop.call('products.saveBatch', { product_id: batched.id, batch_no: `B${quantity}`, quantity });
    }
    const service = await till.product({ selling_price: 2500, track_stock: false, opening_stock: 0 });
    const set = await till.product({
      product_type: 'bundle',
      opening_stock: 0,
      bundle_items: [
        { component_product_id: plain.id, quantity: 1 },
        { component_product_id: cheap.id, quantity: 6 },
      ],
    });
    // The shirt has no stock of its own; its two variants bring 2500 each.
    const shirt = await till.product({ selling_price: 1999, cost_price: 800, opening_stock: 0 });
    const half = { opening_stock: OPENING_STOCK / 2 };
    const shirts = [
      { ...shirt, name: 'Shirt, M', variant_id: await till.variant(shirt, 'M', half) },
      {
        ...shirt,
        name: 'Shirt, XXL',
        selling_price: 2333,
        variant_id: await till.variant(shirt, 'XXL', { ...half, selling_price: 2333, cost_price: 1001 }),
      },
    ];
    const phone = await till.product({
      selling_price: 19_900,
      cost_price: 12_345,
      track_serials: true,
      opening_stock: NUMBERED_STOCK,
    });
    const serials = Array.from({ length: NUMBERED_STOCK }, (_, n) => `IMEI-${n}`);
    await shop.call('serials.register', { product_id: phone.id, serials });
    await shop.call('promotions.save', {
      name: 'Cheaper still',
      kind: 'percentage',
      value: PER_CENT_OFF,
      product_id: cheap.id,
    });
    this.promoted = cheap.id;
    // The service is left out, so selling it moves nothing. The shirt stands for both of its
    // variants.
    for (const { id } of [plain, cheap, batched, shirt, phone]) {
      this.contents.set(id, [[id, 1]]);
      this.shelves.set(id, id === phone.id ? NUMBERED_STOCK : OPENING_STOCK);
    }
    // A set has contents but no shelf: selling one takes one plain and six cheap units.
    this.contents.set(set.id, [
      [plain.id, 1],
      [cheap.id, 6],
    ]);
    this.goods = [plain, cheap, batched, service, set, ...shirts, { ...phone, numbered: true }];
    for (let n = 0; n < 3; n++) this.customers.push(await till.customer());
  }

  chance = (odds: number) => this.random.draw() < odds;
  /**
   * Undefined for an empty list, since no index finds anything there. Steps with nothing to work
   * on rely on that to stop.
   */
  any = <T>(values: readonly T[]): T | undefined => values[this.random.whole(0, values.length - 1)];
  note = (kind: string) => this.done.set(kind, (this.done.get(kind) ?? 0) + 1);
  /**
   * A negative amount pays out. The drawer must have been opened before, or the sum is not a
   * number.
   */
  takeCash = (amount: number, as = this.as) => this.drawers.set(as, this.drawers.get(as)! + amount);
  /**
   * Whoever takes the step also authorizes it.
   */
  approved = () => ({ reason: 'Asked for', authorized_by: this.till.personId(this.as) });

  /**
   * Negative units take goods off. Two sets coming back add 2 plain and 12 cheap units. A product
   * without contents, such as a service or a trade's labour, changes nothing.
   */
  putOnShelves(productId: number | null, units: number): void {
    for (const [id, quantity] of this.contents.get(productId ?? 0) ?? []) {
      this.shelves.set(id, this.shelves.get(id)! + quantity * units);
    }
  }

  /** Without the numbers that a lay-by or a parked cart keeps. */
  numbersOnShelves(): string[] {
    // Leaving these out keeps another cart from selling a phone that is already set aside.
    const kept = new Set(
      [...this.laybys, ...this.parked].flatMap(({ lines }) => lines.flatMap(({ serials = [] }) => serials)),
    );
    return this.shop.db
      .prepare<{ serial: string }>(`SELECT serial FROM product_serials WHERE status = 'in_stock' ORDER BY id`)
      .all()
      .flatMap(({ serial }) => (kept.has(serial) ? [] : serial));
  }

  /** As the till sends it: with the promotion on every line that nobody gave a discount by hand. */
  cart(): Line[] {
    const { random, chance } = this;
    // Read once for the whole cart. Each phone line cuts its numbers off the front, so two lines
    // can't get the same one.
    const numbers = this.numbersOnShelves();
    return Array.from({ length: random.whole(1, 5) }, () => {
      const article = this.any(this.goods)!;
      // A quarter of the lines have a broken quantity, from 0.001 to 2.999.
      const quantity = chance(0.25) ? random.whole(1, 2999) / 1000 : random.whole(1, 4);
      // Phones are sold whole, since each unit needs a number: 0.4 becomes 1 and 2.1 becomes 3.
      const line = this.till.line(article, article.numbered ? Math.ceil(quantity) : quantity, {
        variant_id: article.variant_id,
        tax_rate: random.pick([0, 7.5, 20]),
        tax_inclusive: chance(0.5),
        ...(chance(0.2) && { discount_percent: random.pick([10, 33.33]) }),
        ...(chance(0.05) && { is_comp: true, discount_percent: 100, discount_reason: 'Damaged' }),
      });
      if (article.numbered) line.serials = numbers.splice(0, line.quantity);
      // A discount by hand, or goods given away at 100 per cent, keeps the promotion off the line.
      if (line.product_id !== this.promoted || line.discount_percent) return line;
      this.note('promotion');
      // Taken from the whole line and not per unit, so it is rounded once. The id 1 belongs to the
      // one promotion that `stockUp` saves.
      const discount_amount = percentOf(line.unit_price * line.quantity, PER_CENT_OFF);
      return { ...line, discount_amount, promotion_id: 1 };
    });
  }

  /** Somebody buys it as a present, or the shop takes the money by transfer. */
  async sellCard(code: string, amount: number): Promise<void> {
    // A bank transfer fills the card but leaves the drawer as it is.
    const paid = this.random.pick(['cash', 'bank'] as const);
    const kind = code.startsWith('GIFT') ? 'gift' : 'voucher';
    await this.shop.call('giftcards.issue', { kind, amount, code, paid }, { as: this.as });
    this.cards.set(code, amount);
    if (paid === 'cash') this.takeCash(amount);
  }

  /**
   * A sign of -1 spends from the cards and 1 puts the money back. Payments whose reference is not
   * in `cards`, such as those by bank card, are passed over.
   */
  loadCards(payments: readonly { reference?: string | null; amount: number }[], sign: 1 | -1): void {
    for (const { reference, amount } of payments) {
      const left = this.cards.get(reference ?? '');
      if (left !== undefined) this.cards.set(reference!, left + sign * amount);
    }
  }

  async cancelCard(): Promise<void> {
    // Empty cards are not picked. With no card left, both values are undefined and the step ends.
    const [code, left] = this.any([...this.cards].filter(([, value]) => value > 0)) ?? [];
    if (!code || !left) return;
    const id = this.till.value('SELECT id FROM gift_cards WHERE code = ?', code);
    const paid_back = this.random.pick(['cash', 'bank', undefined] as const);
    const request = { id, reason: 'Lost', paid_back };
    const sold = `SELECT id FROM cash_movements WHERE reference_type = 'gift_card' AND reference_id = ?`;
    // Asked before the card is cancelled. A card paid by transfer has no cash movement, so the id
    // falls back to 0, nothing matches and the drawer is that of the person acting.
    const drawer = this.till.drawerThatTook('cash_movements', this.till.value(sold, id) ?? 0, this.as);
    await this.shop.call('giftcards.void', request, { as: this.as });
    // What is left on the card goes out, not what it was sold for.
    if (paid_back === 'cash') this.takeCash(-left, drawer);
    this.cards.delete(code);
    this.note('card cancelled');
  }

  /** Splits what is due over random tenders. `cash` is what the customer hands over in notes. */
  async tenders(
    due: number,
    mayOwe: boolean,
  ): Promise<{ payments: Payment[]; cash: number; change: number }> {
    const { till, random, chance } = this;
    const payments: Payment[] = [];
    let left = due;
    // Each tender may pay part of the rest, so up to three of them come before credit or cash.
    for (const code of ['card', 'gift_card', 'voucher']) {
      if (left === 0 || !chance(0.25)) continue;
      let amount = random.whole(1, left);
      // With three cards in the table, a gift card is called GIFTCARD-3. Issuing it raises the
      // count, so the next name differs. `sellCard` tells the kinds apart by the start of this
      // name.
      let reference = `${code}-${till.value('SELECT COUNT(*) FROM gift_cards')}`
        .replace('_', '')
        .toUpperCase();
      if (code !== 'card') {
        const presents = [...this.cards].filter(([key, value]) => key.startsWith('GIFT') && value > 0);
        // Half of the gift card payments use an older card if one still has money.
        const present = code === 'gift_card' && chance(0.5) ? this.any(presents) : undefined;
        if (present) {
          [reference] = present;
          // A card with 300 left pays 300 of a due 1000, and one with 3000 pays 1000.
          amount = Math.min(present[1], left);
        }
        // A voucher is worth exactly what it pays, since its rest would be lost for good.
        else await this.sellCard(reference, code === 'voucher' ? amount : amount + 50);
      }
      payments.push(till.pay(code, amount, { reference }));
      this.note(code);
      left -= amount;
    }
    if (left === 0) return { payments, cash: 0, change: 0 };
    // Credit takes the whole rest, so it ends the splitting. Somebody has to owe it, hence
    // `mayOwe`.
    if (mayOwe && chance(0.3)) {
      this.note('credit');
      return { payments: [...payments, till.pay('credit', left)], cash: 0, change: 0 };
    }
    // A multiple of 4, so that the rate of 1.25 gives whole amounts: 400 euros count as 500.
    const euros = chance(0.2) ? 4 * random.whole(1, 500) : 0;
    // Rounded up to the next 500. With 1730 due and 400 euros given, 1230 is left and the notes
    // are 1500, which makes 270 in change. Euros that cover everything need no notes.
    const notes = Math.ceil(Math.max(left - euros * 1.25, 0) / 500) * 500;
    if (notes) payments.push(till.pay('cash', notes));
    if (euros) {
      // The amount of 1 doesn't enter the count: `cash` below takes the euros at their rate.
      payments.push(till.pay('cash', 1, { currency: 'EUR', foreign_amount: euros }));
      this.note('foreign cash');
    }
    const cash = notes + euros * 1.25;
    return { payments, cash, change: cash - left };
  }

  /** `justBefore` runs when the cards are issued and only the checkout is left. */
  async ringUp(
    lines: Line[],
    due: number,
    fields: Partial<Checkout>,
    justBefore?: () => void,
  ): Promise<Sold> {
    // Issues the cards it needs, so it has to come before `justBefore` and the checkout. Buying on
    // credit takes a customer.
    const { payments, cash, change } = await this.tenders(due, Boolean(fields.customer_id));
    justBefore?.();
    const result = await this.till.sell(lines, payments, { ...fields, as: this.as });
    expect(result.change_due).toBe(change);
    // The change goes out of the same drawer, so only the difference stays. Cash for new cards was
    // already counted by `sellCard`.
    this.takeCash(cash - change);
    this.loadCards(payments, -1);
    // Lines of trade work pass through here too, and move nothing because their product has no
    // contents.
    for (const line of lines) this.putOnShelves(line.product_id, -line.quantity);
    const sold = { ...result, cash: cash - change };
    this.sales.push(sold);
    return sold;
  }

  /**
   * Sells a cart, the balance of open jobs, or both together, and checks the price against a
   * second calculation.
   */
  async sell(justBefore?: () => void): Promise<Sold> {
    const { random, chance } = this;
    const work = this.openJobs().filter(() => chance(0.2));
    // The cart may be empty only when there is work to sell instead.
    const goods = work.length > 0 && chance(0.3) ? [] : this.cart();
    const workLines = await Promise.all(work.map(({ id }) => this.trade.lines(id)));
    // The groups change places, but the lines of one job stay next to each other.
    const lines = random.shuffle([goods, ...workLines]).flat();
    const customer_id = chance(0.6) ? this.any(this.customers) : undefined;
    // Without a customer the id is 0, which matches nobody, and the total of no rows is 0 points.
    const held = this.till.value(
      'SELECT TOTAL(loyalty_points) FROM customers WHERE id = ?',
      customer_id ?? 0,
    );
    // Points can be below zero after a return, so the lower bound keeps a balance of -5 from being
    // redeemed.
    const redeem_points = chance(0.3) ? Math.max(0, Math.min(held, random.whole(1, 40))) : 0;
    if (redeem_points) this.note('points');
    const order_discount_amount = chance(0.2) ? random.whole(1, 900) : 0;
    // Each point is worth 2, as `stockUp` sets it. The discounts agreed for the work go in
    // separately, so that they don't mix with those of the cart.
    const { total } = priceCart(lines, {
      orderDiscountAmount: order_discount_amount,
      pointsValue: 2 * redeem_points,
      work: work.map(({ id, deposit }) => ({
        source: { kind: 'repair_job', id, part: 'balance' },
        prior_discount: this.trade.jobOf(id).estimate,
        deposit_credit: deposit,
      })),
    }).totals;
    // The total still includes the deposits. A job of 5000 with 2000 paid leaves 3000 to tender.
    const paidEarlier = work.reduce((sum, { deposit }) => sum + deposit, 0);
    if (order_discount_amount + redeem_points === 0) {
      // Without a discount on the whole sale, everything costs what it would cost by itself.
      const prices = work.map(({ id }) => this.trade.jobOf(id).total);
      expect(total).toBe(prices.reduce((sum, price) => sum + price, computeCartTotals(goods).total));
    }
    const fields = { customer_id, redeem_points, order_discount_amount };
    const sold = await this.ringUp(lines, total - paidEarlier, fields, justBefore);
    if (work.length > 0) this.note(goods.length > 0 ? 'work beside goods' : 'work handed over');
    return sold;
  }

  /**
   * A job is open while its row names no sale. This is read afresh, so a job whose sale was voided
   * counts again without any change to `jobs`.
   */
  openJobs(): SoldWork[] {
    return [...this.jobs]
      .filter(([id]) => !this.trade.jobOf(id).sale_id)
      .map(([id, deposit]) => ({ id, deposit }));
  }

  async sellAndVoid(): Promise<void> {
    // A sale that earned points can't be voided while its customer owes some.
    if (this.till.value('SELECT MIN(loyalty_points) FROM customers') < 0) return;
    // A function, because the same queries run before the sale and after the void.
    const state = () => [
      this.till.ledger(),
      ...[
        'SELECT id, balance, status FROM gift_cards',
        'SELECT id, account_balance, loyalty_points FROM customers',
        'SELECT id, quantity FROM product_batches',
        'SELECT product_id, variant_id, quantity FROM inventory_levels',
        'SELECT serial, status, sale_id FROM product_serials',
      ].map((sql) => this.shop.db.prepare(sql).all()),
    ];
    let before: unknown;
    // Taken after `tenders` has issued its cards: voiding the sale doesn't undo those, so an
    // earlier picture would differ.
    const sold = await this.sell(() => {
      before = state();
    });
    await this.voidSale(sold);
    expect(state()).toEqual(before);
  }

  /**
   * If the channel refuses, the error leaves before any count changes, which `voidEarlierSale`
   * depends on. Jobs need no step here, since `openJobs` looks at their rows.
   */
  async voidSale(sold: Sold): Promise<void> {
    await this.shop.call('sales.void', { id: sold.sale.id, ...this.approved() }, { as: this.as });
    // The cash leaves the drawer that took it while that shift is open, which may be the other
    // person's.
    this.takeCash(-sold.cash, this.till.drawerThatTook('sales', sold.sale.id, this.as));
    this.loadCards(sold.payments, 1);
    for (const item of sold.items) this.putOnShelves(item.product_id, item.quantity);
    // The lay-by is open again with what was paid before; the last payment went back with the
    // sale's cash.
    if (sold.layby) this.laybys.push(sold.layby);
    this.sales = this.sales.filter((other) => other !== sold);
    this.note('void');
  }

  /** An earlier sale may have been returned or paid against since, or its points spent: then it stays. */
  async voidEarlierSale(): Promise<void> {
    const sold = this.any(this.sales);
    if (!sold) return;
    // These refusals are expected. Any other error has no matching key and fails the test.
    await this.voidSale(sold).catch((refusal) => {
      expect(refusal.key).toMatch(
        /cannot_voided_use_return|void_has_payments|not_enough_points|pay_back_otherwise/,
      );
    });
  }

  async takeBack(): Promise<void> {
    const { shop, random, chance } = this;
    const sold = this.any(this.sales);
    if (!sold) return;
    const detail = await shop.call('sales.get', { id: sold.sale.id });
    const { sale, items } = detail;
    const everything = chance(0.2);
    // Takes the whole rest of a line or at most one unit: of 2.5 sold with 1 already back, either
    // 1.5 or 1. Outside a full return, about a third of the lines stay out.
    const returned = items.flatMap(({ id, product_id, quantity, returned_quantity }) => {
      const left = quantity - returned_quantity;
      if (left <= 0 || (!everything && chance(0.3))) return [];
      return [
        { sale_item_id: id, product_id, quantity: everything || chance(0.5) ? left : Math.min(left, 1) },
      ];
    });
    if (returned.length === 0) return;
    const registered = this.customers.includes(sale.customer_id ?? 0);
    // A gift card or voucher that paid for the sale and still exists, so that money can go back
    // onto it.
    const card = this.any(detail.payments.filter(({ reference }) => this.cards.has(reference ?? '')));
    const method =
      card && chance(0.5)
        ? card.method_code
        : random.pick(['cash', 'cash', 'card', registered ? 'credit' : 'cash']);
    // Goods that are not restocked are refunded but stay off the shelves, in the database and in
    // the count.
    const restock = chance(0.8);
    const request = {
      sale_id: sale.id,
      items: returned,
      restock,
      refund_method_id: this.till.methodId(method),
    };
    const { refund_total } = await shop.call(
      'sales.refund',
      { ...request, ...this.approved() },
      { as: this.as },
    );
    // Has to follow the refund, which is what opens the work again.
    const held = this.takeWorkBack(detail, returned);
    // Work that opens again keeps its deposits, and a debt on the sale is settled first. A refund
    // of 1000 with 200 held and 300 owed pays out 500; one smaller than the debt pays nothing.
    const payout = Math.max(refund_total - held - sale.balance_due, 0);
    if (method === 'cash') this.takeCash(-payout);
    // Holds only when the gift card or voucher was chosen, because a bank card is not among
    // `cards`.
    if (method === card?.method_code) this.loadCards([{ ...card, amount: payout }], 1);
    if (restock) for (const { product_id, quantity } of returned) this.putOnShelves(product_id, quantity);
    this.note(`return by ${method}`);
  }

  /** What the work that opened again with this return holds of its deposits. */
  takeWorkBack({ items, returned_items }: SaleDetail, returned: readonly { sale_item_id: number }[]): number {
    // Jobs that were never in this sale are in here as well; the loop keeps to the sale's own
    // sources.
    const open = new Set(this.openJobs().map(({ id }) => id));
    let held = 0;
    for (const id of new Set(items.map((item) => item.source_id))) {
      const lines = items.filter((item) => item.source_id === id);
      const isOfWork = (row: { sale_item_id: number }) => lines.some((line) => line.id === row.sale_item_id);
      // Goods have no source, and work with no line in this return stays as it was.
      if (!id || !returned.some(isOfWork)) continue;
      this.note(open.has(id) ? 'work returned' : 'part of work returned');
      // With only some of its lines back, the work is still sold and holds nothing.
      if (!open.has(id)) continue;
      // The customer paid its price and has had parts of that back. The work never holds more than its deposits were.
      const price = lines.reduce((sum, { line_total }) => sum + line_total, 0);
      // The detail was read before this refund, so this counts earlier returns alone.
      const paidBack = returned_items.filter(isOfWork).reduce((sum, { amount }) => sum + amount, 0);
      // With a price of 5000 and deposits of 2000, an earlier 4000 paid back leaves 1000 to hold.
      const deposit = Math.min(this.jobs.get(id)!, price - paidBack);
      this.jobs.set(id, deposit);
      held += deposit;
    }
    return held;
  }

  /**
   * Pays part or all of a customer's debt in cash, and in three cases of ten voids the payment at
   * once.
   */
  async payOnAccount(): Promise<void> {
    const customer_id = this.any(this.customers)!;
    const owed = this.till.value('SELECT account_balance FROM customers WHERE id = ?', customer_id);
    // Nothing to pay at zero, or when the shop owes the customer.
    if (owed <= 0) return;
    const amount = this.random.whole(1, owed);
    const payment = { customer_id, amount, payment_method_id: this.till.methodId('cash') };
    await this.shop.call('payments.record', payment, { as: this.as });
    this.takeCash(amount);
    this.note('payment on account');
    if (this.chance(0.7)) return;
    // The highest id is the payment just recorded, since nothing else runs in between.
    const id = this.till.value('SELECT MAX(id) FROM customer_payments');
    await this.shop.call('payments.void', { id, ...this.approved() }, { as: this.as });
    // No search for the drawer is needed: the same person took the money in a shift that is still
    // open.
    this.takeCash(-amount);
    this.note('payment voided');
  }

  /** The drawer is counted, and goes on with another float. */
  async changeShift(): Promise<void> {
    const { shop, as } = this;
    // Read before `openDrawer` replaces the figure. Handing in the test's own count makes a
    // difference of 0 prove that the program expected the same.
    const actual_cash = this.drawers.get(as)!;
    expect((await shop.call('cash.closeShift', { actual_cash }, { as })).shift.difference).toBe(0);
    await this.openDrawer(as);
    this.banked += actual_cash;
    this.note('change of shift');
  }

  /**
   * Moves the float from `banked` into the drawer, so their sum stays the same.
   */
  async openDrawer(as: ShopPerson): Promise<void> {
    const opening_float = 1_000_000;
    await this.shop.call('cash.openShift', { opening_float }, { as });
    this.drawers.set(as, opening_float);
    this.banked -= opening_float;
  }

  /** Parks a cart, or rings up one that was parked. Its goods may cost something else by now. */
  async tendParkedCart(): Promise<void> {
    const { shop, as } = this;
    if (this.parked.length === 0 || this.chance(0.5)) {
      const lines = this.cart();
      const { id } = await shop.call('sales.hold', { lines, total: computeCartTotals(lines).total }, { as });
      this.parked.push({ id, lines });
      return;
    }
    const { id, lines } = this.parked.shift()!;
    // The cart must come back as it was parked, down to its serial numbers and discounts.
    expect((await shop.call('sales.resumeHeld', { id }, { as })).lines).toEqual(lines);
    // The due amount comes from the prices in the parked lines. No customer is given, so credit is
    // not among the tenders.
    await this.ringUp(lines, computeCartTotals(lines).total, { held_sale_id: id });
    this.note('parked cart');
  }

  /** The quoted price holds, whatever the goods cost by now. */
  async sellQuoted(): Promise<void> {
    // Goods given away are dropped, because the quote below has no field to say so.
    const lines = this.cart().filter(({ is_comp }) => !is_comp);
    if (lines.length === 0) return;
    const quote = await this.quote(lines);
    // Changes the price between quote and sale. The lines carry their own `unit_price`, so the
    // amount due stays as quoted.
    await this.changePrice();
    await this.ringUp(lines, computeCartTotals(lines).total, quote);
    this.note('quote');
  }

  async quote(lines: readonly Line[]): Promise<{ invoice_id: number; customer_id: number }> {
    const customer_id = this.any(this.customers)!;
    const quoted = lines.map(({ product_id, variant_id, quantity, unit_price, discount_percent }) => ({
      product_id,
      variant_id,
      quantity,
      unit_price,
      discount_percent,
    }));
    const { invoice } = await this.shop.call(
      'invoices.save',
      { customer_id, lines: quoted },
      { as: this.as },
    );
    return { invoice_id: invoice.id, customer_id };
  }

  /** The new price holds for the carts that follow. */
  async changePrice(): Promise<void> {
    // Variants share their product's id, and the update goes by that id, so they are left out.
    const article = this.any(this.goods.filter(({ variant_id }) => !variant_id))!;
    article.selling_price += this.random.whole(-1, 2);
    this.shop.db
      .prepare('UPDATE products SET selling_price = ? WHERE id = ?')
      .run(article.selling_price, article.id);
  }

  /**
   * Starts a lay-by, pays an instalment, collects it or calls it off, with one payment method for
   * the whole step.
   */
  async tendLayby(): Promise<void> {
    const { shop, till, random, chance, as } = this;
    const method = random.pick(['cash', 'card']);
    const payment_method_id = till.methodId(method);
    // Called after the channel has accepted the payment. A card payment counts as paid but leaves
    // the drawer alone.
    const paid = (layby: Layby, amount: number) => {
      layby.paid += amount;
      if (method !== 'cash') return;
      layby.cash += amount;
      this.takeCash(amount);
    };
    const layby = chance(0.7) ? this.any(this.laybys) : undefined;
    if (!layby) {
      const lines = this.cart();
      const { total } = computeCartTotals(lines);
      // Below 2 there is no deposit of at least 1 that leaves something to pay.
      if (total < 2) return;
      const deposit = random.whole(1, total - 1);
      // Quotes the cart first when the number of open lay-bys is even, unless something in it is
      // given away.
      const isQuoted = lines.every(({ is_comp }) => !is_comp) && this.laybys.length % 2 === 0;
      const buyer = isQuoted ? await this.quote(lines) : { customer_id: this.any(this.customers) };
      const request = { lines, total, deposit, payment_method_id, ...buyer };
      const started = {
        id: (await shop.call('layby.create', request, { as })).id,
        lines,
        total,
        paid: 0,
        cash: 0,
      };
      paid(started, deposit);
      this.laybys.push(started);
      return;
    }
    const { id, lines, total } = layby;
    // An instalment leaves at least 1 for the collection: with 10 to pay and 7 paid, it is 1 or 2.
    if (chance(0.4) && total - layby.paid > 1) {
      const amount = random.whole(1, total - layby.paid - 1);
      await shop.call('layby.pay', { id, amount, payment_method_id }, { as });
      paid(layby, amount);
      this.note('lay-by instalment');
      return;
    }
    this.laybys = this.laybys.filter((other) => other !== layby);
    if (chance(0.6)) {
      // Just the rest is tendered. The sale's `cash` therefore leaves out the instalments, which
      // were counted when they came in.
      const sold = await this.ringUp(lines, total - layby.paid, { held_sale_id: id });
      sold.layby = layby;
      this.note('lay-by collected');
    } else {
      await shop.call('layby.cancel', { id, reason: 'Changed their mind' }, { as });
      // Instalments paid by card don't come out of the drawer.
      this.takeCash(-layby.cash);
      this.note('lay-by called off');
    }
  }

  /** Takes deposits, and sometimes gives one back. `sell` hands the work over. */
  async tendJob(): Promise<void> {
    const { shop, till, trade, random, chance, as, jobs } = this;
    let job = this.any(this.openJobs());
    if (!job || chance(0.3)) {
      // Both figures are even because the job is billed as two units at half of their sum: 1000
      // with 246 agreed gives 623 each, and 1246 less 246 is 1000 again.
      job = {
        id: trade.addJob(
          this.any(this.customers)!,
          2 * random.whole(500, 9000),
          2 * random.pick([0, 123, 400]),
        ),
        deposit: 0,
      };
      jobs.set(job.id, 0);
    }
    const { id, deposit } = job;
    const receipts = await shop.call('deposits.forWork', { kind: 'repair_job', id });
    // A receipt that was voided before can't be picked again.
    const standing = this.any(receipts.filter(({ status }) => status === 'completed'));
    if (standing && chance(0.3)) {
      await shop.call('deposits.void', { id: standing.id, ...this.approved() }, { as });
      // What the job still holds is read back instead of subtracting the receipt, because a return
      // may already have lowered the deposits below what the receipts say.
      const left = trade.jobOf(id).deposit;
      expect(deposit - left).toBeLessThanOrEqual(standing.total);
      // Negative, so the money leaves the drawer that took it, or that of the person acting if its
      // shift is over.
      this.takeCash(left - deposit, till.drawerThatTook('deposit_receipts', standing.id, as));
      jobs.set(id, left);
      this.note('deposit voided');
      return;
    }
    const owing = trade.jobOf(id).total - deposit;
    if (owing === 0) return;
    const amount = chance(0.3) ? owing : random.whole(1, owing);
    // The customer hands over 100 too much. It comes back as change, so just `amount` is counted
    // below.
    const cart = { lines: await trade.lines(id, amount), payments: [till.pay('cash', amount + 100)] };
    await shop.call('sales.checkout', cart, { as });
    this.takeCash(amount);
    jobs.set(id, deposit + amount);
  }

  /**
   * Compares the test's counts with the drawers, shelves, cards and ledger. It holds while both
   * shifts are open.
   */
  async assertFigures(): Promise<void> {
    const { till } = this;
    for (const as of PEOPLE) expect(await till.expectedCash(as)).toBe(this.drawers.get(as));
    // Broken quantities add up with tiny errors, hence the comparison to six places.
    for (const [id, quantity] of this.shelves) expect(till.stock({ id })).toBeCloseTo(quantity, 6);
    // The third product in the order that `stockUp` gives them.
    const batched = this.goods[2]!;
    expect(till.value('SELECT TOTAL(quantity) FROM product_batches')).toBeCloseTo(till.stock(batched), 6);
    const numbered = this.goods.find((article) => article.numbered)!;
    expect(till.value(`SELECT COUNT(*) FROM product_serials WHERE status = 'in_stock'`)).toBe(
      till.stock(numbered),
    );

    for (const [code, left] of this.cards)
      expect(till.value('SELECT balance FROM gift_cards WHERE code = ?', code)).toBe(left);

    const ledger = till.ledger();
    const sum = (amounts: Iterable<number>) => [...amounts].reduce((total, amount) => total + amount, 0);
    const open = this.openJobs();
    for (const { id, deposit } of open) expect(this.trade.jobOf(id).deposit).toBe(deposit);
    const deposits = sum(open.map(({ deposit }) => deposit));
    // The ledger leaves out accounts without a balance, so a missing one counts as 0. Deposits are
    // a credit and come out negative; subtracting from 0 turns the sign without making a -0, which
    // `toEqual` tells apart from 0.
    expect({ cash: ledger[1000] ?? 0, owed: ledger[1100] ?? 0, held: 0 - (ledger[2200] ?? 0) }).toEqual({
      cash: this.banked + sum(this.drawers.values()),
      owed: till.value('SELECT TOTAL(account_balance) FROM customers'),
      held: deposits + sum(this.laybys.map((layby) => layby.paid)),
    });
  }

  async tradeOneDay(): Promise<void> {
    const { shop, random } = this;
    for (const as of PEOPLE) await this.openDrawer(as);
    for (let step = 0; step < STEPS_A_DAY; step++) {
      // Chosen before the step, since the steps read `as` for the drawer and the approval.
      this.as = random.pick([...PEOPLE]);
      // Names that stand here more than once are drawn more often.
      const next = random.pick([
        'sell',
        'sell',
        'sell',
        'sellAndVoid',
        'voidEarlierSale',
        'takeBack',
        'takeBack',
        'payOnAccount',
        'tendLayby',
        'tendLayby',
        'tendJob',
        'tendJob',
        'tendParkedCart',
        'changePrice',
        'sellQuoted',
        'cancelCard',
        'changeShift',
      ] as const);
      await this[next]();
      // Checking after each step makes a failure point to the step that caused it.
      await this.assertFigures();
    }
    // The closed drawers keep their figures until the next day's `openDrawer` replaces them. Until
    // then the cash is in `banked` as well, so `assertFigures` would count it twice.
    for (const [as, actual_cash] of this.drawers) {
      expect((await shop.call('cash.closeShift', { actual_cash }, { as })).shift.difference).toBe(0);
      this.banked += actual_cash;
    }
    assertConsistent(shop.db);
  }

  /** With everything returned, nothing may be left over from rounding. */
  async takeEverythingBack(): Promise<void> {
    const { shop, till } = this;
    for (const { sale } of this.sales) {
      // Asks for what is left of each line, since parts may have come back earlier. A sale with
      // nothing left is skipped.
      const items = (await shop.call('sales.get', { id: sale.id })).items
        .map((item) => ({ sale_item_id: item.id, quantity: item.quantity - item.returned_quantity }))
        .filter(({ quantity }) => quantity > 0);
      const request = { sale_id: sale.id, items, ...this.approved() };
      if (items.length > 0) await shop.call('sales.refund', request, { as: this.as });
    }
    const ledger = till.ledger();
    // Undefined means settled to zero, since `ledger` drops accounts without a balance.
    expect(ledger[2100]).toBeUndefined();
    // The two may each have a balance, but must cancel out.
    expect((ledger[4000] ?? 0) + (ledger[4200] ?? 0)).toBe(0);
    expect(till.value('SELECT TOTAL(balance_due) FROM sales')).toBe(0);
    assertConsistent(shop.db);
  }
}
