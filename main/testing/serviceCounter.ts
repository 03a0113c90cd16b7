/*
 * Runs random acts on a shop for laundry, repairs and sewing, and repeats each of them in plain
 * sums. `trade` calls `start` once; then each act changes the program through a channel and the
 * works, sales, accounts, shelves and drawer here, and `differences` compares the two. Work goes
 * from open to sold in `handOver`, and back to open through `voidSale` or a full `takeBack`.
 * `changeComputer` translates the kept ids before work goes on elsewhere. The first difference
 * ends the run; otherwise `takeAllBack` returns what is still sold.
 */
import { percentOf, roundMoney } from '../../shared/money.ts';
import { tidyQuantity } from '../../shared/quantity.ts';
import { clamp } from '../../shared/rounding.ts';
import { serialsOfLine } from '../../shared/sales/returns.ts';
import { randomFrom } from '../../shared/testing/random.ts';
import { WORK_TABLES } from '../db/references.ts';
import type { TableName } from '../db/tables.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { updateSettings } from '../services/settings/settings.ts';
import { soldByPerson } from '../services/staff/commissions.ts';
import { type Atelier, atelierOf } from './atelier.ts';
import { type Buyer, buyerOf } from './buyer.ts';
import { findInconsistencies } from './consistency.ts';
import { openShop, type Shop } from './shop.ts';
import { openSyncedShops, type SyncedShops } from './syncedShops.ts';
import { type Goods, type Line, type Till, tillOf } from './till.ts';
import { addLaundryService } from './trades/laundry.ts';

/** A garment of a ticket or an order, or a part of a repair. `back` came back for its money before the rest did. */
type Piece = { price: number; quantity: number; back: number; goods?: Goods };
/**
 * `left` is what the work still holds of this deposit. It shrinks when `reopen` pays a part back.
 */
type Deposit = { id: number; left: number };
type Work = {
  kind: 'laundry_ticket' | 'repair_job' | 'atelier_order';
  id: number;
  customer_id: number;
  pieces: Piece[];
  /** The labour of a repair, or the surcharge of an express ticket. */
  extra: number;
  /**
   * The share of `extra` that was given back on its own, such as 0.5 for half of the labour.
   * `reopen` takes it off and sets it to 0 again.
   */
  extraBack: number;
  /**
   * Remembered because the surcharge has to be worked out anew when the garments change.
   */
  express: boolean;
  discount: number;
  deposits: Deposit[];
  /**
   * `handOver` sells open work, and voiding or fully returning the sale opens it again. Cancelled
   * work stays cancelled.
   */
  state: 'open' | 'sold' | 'cancelled';
  /** Nobody has worked on the garments yet. */
  isNew: boolean;
};
/** `cash` was paid with the sale itself, and `owed` went on the account. */
type Sold = { id: number; works: Work[]; customer_id: number; cash: number; owed: number };
type Payment = { id: number; customer_id: number; amount: number };
type Bought = { id: number; item_id: number; unit_cost: number };

/** What the program says, and what the plain sums do. */
type Figure = [what: string, program: number | undefined, sums: number];

const OPENING_STOCK = 500;
const PRICES = { Wash: 801, Press: 333 };
/**
 * `start` sets no such percentage in the program, so this has to equal the one that the program
 * charges by itself.
 */
const EXPRESS_PERCENT = 50;
/**
 * What one redeemed point takes off a bill. `start` gives the program the same value.
 */
const POINT = 10;
/** What a part may cost, of which the stock cost 600 at first. */
const COSTS = [100, 900] as const;
const sum = <T>(values: Iterable<T>, of: (value: T) => number) =>
  [...values].reduce((total, value) => total + of(value), 0);
const depositOf = ({ deposits }: Work) => sum(deposits, ({ left }) => left);

/**
 * A shop that washes, sews and repairs. What each piece of work costs and holds, what customers owe, the drawer, the
 * shelves and what was sold are kept beside the program by plain sums. With several computers, people go on at another one
 * now and then.
 */
export class ServiceCounter {
  shop!: Shop;
  till!: Till;
  atelier!: Atelier;
  buyer!: Buyer;
  owner!: number;
  readonly business: SyncedShops | null;
  readonly random;
  readonly log: string[] = [];
  /**
   * The keys are the goods objects themselves, so `changeComputer` can give them new ids without
   * losing their quantities.
   */
  readonly shelves = new Map<Goods, number>();
  /**
   * What each customer owes, by customer id. A negative amount is money in the customer's favour.
   */
  readonly accounts = new Map<number, number>();
  /**
   * Grows over the whole run and is never emptied. Acts may add to it too, and the next
   * `differences` reports that.
   */
  readonly wrong: string[] = [];
  /** Each of them has a serial number. */
  batteries!: Goods;
  /** Each computer has a price list of its own. */
  readonly services = new Map<Shop, Record<string, number>>();
  works: Work[] = [];
  sales: Sold[] = [];
  payments: Payment[] = [];
  bought: Bought[] = [];
  /**
   * Each computer counts its own cash, so money taken at one is not expected in the drawer of
   * another.
   */
  readonly drawers = new Map<Shop, number>();
  /**
   * Sales less refunds with tax included, from all computers together.
   */
  turnover = 0;

  static async open(seed: number, computers = 1): Promise<ServiceCounter> {
    const options = { type: 'repair' } as const;
    const business = computers > 1 ? await openSyncedShops(computers, options) : null;
    return new ServiceCounter(seed, business?.shops[0] ?? openShop(options), business);
  }

  constructor(seed: number, shop: Shop, business: SyncedShops | null) {
    this.random = randomFrom(seed);
    this.business = business;
    this.workAt(shop);
  }

  async close(): Promise<void> {
    if (this.business) await this.business.close();
    else this.shop.close();
  }

  /**
   * The helpers belong to one shop, so all of them have to be replaced together, along with the
   * owner's id.
   */
  private workAt(shop: Shop) {
    this.shop = shop;
    this.till = tillOf(shop);
    this.atelier = atelierOf(shop);
    this.buyer = buyerOf(shop);
    this.owner = this.till.personId('owner');
  }

  get drawer() {
    return this.drawers.get(this.shop) ?? 0;
  }
  set drawer(cash: number) {
    this.drawers.set(this.shop, cash);
  }

  /** Once all have heard of everything, whose rows have other ids there. */
  private async changeComputer(): Promise<void> {
    const { shops, settle } = this.business!;
    await settle();
    // The old till has to be kept before `workAt` replaces it: it still knows the uuid behind an
    // old id, and the new till finds the row with that uuid.
    const before = this.till;
    this.workAt(this.any(shops.filter((shop) => shop !== this.shop))!);
    const idOf = (table: TableName, id: number) =>
      this.till.value(
        `SELECT id FROM ${table} WHERE uuid = ?`,
        before.value<string>(`SELECT uuid FROM ${table} WHERE id = ?`, id),
      );
    // Changes the records in place. The works inside a sale are the same objects as in `works`, so
    // they follow without a second translation, which would look up an id that is already new.
    const follow = (table: TableName, records: Iterable<{ id: number }>) => {
      for (const record of records) record.id = idOf(table, record.id);
    };
    // All ids are translated before the map is cleared and filled. If customer 1 became 2 while 2
    // became 1, replacing them one by one would overwrite a balance.
    const accounts = [...this.accounts].map(([id, owed]) => [idOf('customers', id), owed] as const);
    this.accounts.clear();
    for (const [id, owed] of accounts) this.accounts.set(id, owed);
    for (const record of [...this.works, ...this.sales, ...this.payments])
      record.customer_id = idOf('customers', record.customer_id);
    for (const work of this.works) {
      work.id = idOf(WORK_TABLES[work.kind], work.id);
      follow('deposit_receipts', work.deposits);
    }
    follow('products', this.shelves.keys());
    follow('sales', this.sales);
    follow('customer_payments', this.payments);
    follow('purchase_orders', this.bought);
    // Relies on the new order ids set just above, and on `buyParts` ordering one item at a time,
    // so that each order has one row to find.
    for (const order of this.bought)
      order.item_id = this.till.value(
        'SELECT id FROM purchase_order_items WHERE purchase_order_id = ?',
        order.id,
      );
  }

  chance = (odds: number) => this.random.draw() < odds;
  /**
   * An empty list gives undefined, which most acts take as a reason to do nothing.
   */
  any = <T>(values: readonly T[]): T | undefined => values[this.random.whole(0, values.length - 1)];
  open = (kind?: Work['kind']) =>
    this.any(this.works.filter((work) => work.state === 'open' && (!kind || work.kind === kind)));
  /**
   * A negative quantity takes goods off the shelf. The sum is tidied because cloth leaves in
   * fractions such as 1.5.
   */
  put = (goods: Goods, quantity: number) =>
    this.shelves.set(goods, tidyQuantity(this.shelves.get(goods)! + quantity));
  /**
   * A negative amount lowers the debt. The customer must be in `accounts` already, or the sum
   * becomes NaN.
   */
  owe = (customer: number, amount: number) =>
    this.accounts.set(customer, this.accounts.get(customer)! + amount);

  async start(): Promise<void> {
    const { shop, till } = this;
    updateSettings(shop.ctx(), {
      extra_business_types: ['laundry', 'fashion_design'],
      modules: { laundry: true, atelier: true, loyalty: true },
      loyalty: { enabled: true, points_per_currency_unit: 1, redemption_value: POINT },
    });
    const tax = (await shop.call('settings.saveTaxRate', { name: 'Tax on parts', rate: 15 })).at(-1)!;
    // The settings and the tax rate have to reach the other computers before shifts are opened and
    // services are added there.
    await this.business?.settle();
    for (const computer of this.business?.shops ?? [shop]) {
      await tillOf(computer).openShifts(['owner']);
      const services: Record<string, number> = {};
      // Each computer adds its own services, and their ids are kept by shop because `garments`
      // needs the one of the computer in use.
      for (const [name, price] of Object.entries(PRICES))
        services[name] = await addLaundryService(computer, name, { price });
      this.services.set(computer, services);
    }
    for (const selling_price of [1501, 77])
      this.shelves.set(await till.product({ opening_stock: OPENING_STOCK, selling_price }), OPENING_STOCK);
    // The price includes the tax, so a battery costs the customer 2599 and adds just that to the
    // turnover.
    this.batteries = await till.product({
      ...{ name: 'Battery', opening_stock: OPENING_STOCK, selling_price: 2599, track_serials: true },
      ...{ tax_rate_id: tax.id, tax_inclusive: true },
    });
    this.shelves.set(this.batteries, OPENING_STOCK);
    // One number for each piece in stock, B-1000 to B-1499, so that the numbers on the shelf can
    // be counted against the quantity.
    const serials = Array.from({ length: OPENING_STOCK }, (_, n) => `B-${1000 + n}`);
    await shop.call('serials.register', { product_id: this.batteries.id, serials });
    for (let n = 0; n < 3; n++) this.accounts.set(await till.customer(), 0);
  }

  /**
   * Each piece is rounded before it is added. 1.25 of Wash at 801 is 1001.25 and counts as 1001;
   * with 3 of Press at 333 that makes 2000, and an extra of 1000 less a discount of 100 gives
   * 2900. Pieces that came back still count until `reopen` takes them off.
   */
  priceOf({ pieces, extra, discount }: Work): number {
    return pieces.reduce(
      (total, piece) => total + roundMoney(piece.price * piece.quantity),
      extra - discount,
    );
  }

  /**
   * Cloth and bought parts come from goods without serial numbers, because neither `sewGowns` nor
   * `buyParts` names any.
   */
  private unnumbered = () => this.any([...this.shelves.keys()].filter((goods) => goods !== this.batteries))!;

  /**
   * Goods without numbers get undefined. For batteries, the shuffled list of available units is
   * cut to the quantity, so no number is named twice.
   */
  private async numbersOf(goods: Goods, quantity: number): Promise<string[] | undefined> {
    if (goods !== this.batteries) return undefined;
    const units = await this.shop.call('serials.available', { product_id: goods.id });
    return this.random
      .shuffle(units)
      .slice(0, quantity)
      .map(({ serial }) => serial);
  }

  private begin(kind: Work['kind'], id: number, customer_id: number, work: Partial<Work>) {
    // Made anew for each work, so that two works never share one list of pieces or deposits. What
    // the caller gives is spread later and wins.
    const nothing = { pieces: [], extra: 0, extraBack: 0, express: false, discount: 0, deposits: [] };
    this.works.push({ kind, id, customer_id, ...nothing, state: 'open', isNew: true, ...work });
  }

  private garments() {
    const { random } = this;
    const items = Array.from({ length: random.whole(1, 4) }, () => {
      const service = random.pick(['Wash', 'Press'] as const);
      // Some quantities are in thousandths, up to 9.000, so that prices have to be rounded.
      const quantity = this.chance(0.3) ? random.whole(1, 9000) / 1000 : random.whole(1, 4);
      return { garment_name: service, service_id: this.services.get(this.shop)![service]!, quantity };
    });
    // Kept in the order of `items`, since returns later match billed lines with pieces by their
    // place. The price comes from the plain list here, not from the program.
    const pieces = items.map(({ garment_name, quantity }) => ({
      price: PRICES[garment_name],
      quantity,
      back: 0,
    }));
    return { items, pieces, subtotal: sum(pieces, ({ price, quantity }) => roundMoney(price * quantity)) };
  }

  async takeLaundryIn(): Promise<void> {
    const customer_id = this.any([...this.accounts.keys()])!;
    const { items, pieces, subtotal } = this.garments();
    const express = this.chance(0.4);
    const extra = express ? percentOf(subtotal, EXPRESS_PERCENT) : 0;
    // Never more than the subtotal, so the price of the ticket cannot fall below zero.
    const discount = this.chance(0.5) ? this.random.whole(0, Math.min(subtotal, 300)) : 0;
    const { id } = await this.shop.call('laundry.create', { customer_id, items, discount, express });
    this.begin('laundry_ticket', id, customer_id, { pieces, extra, express, discount });
  }

  /** The customer brings another garment, or haggles. */
  async changeLaundry(): Promise<void> {
    const ticket = this.open('laundry_ticket');
    // A ticket can be open without garments, once all of them came back one by one. It is left
    // alone.
    if (!ticket || ticket.pieces.length === 0) return;
    const { id } = ticket;
    // Worked out on a copy first. The ticket itself changes after the program has accepted the
    // update, so giving up on the way leaves both sides as they were.
    const changed = { ...ticket };
    const { items, pieces, subtotal } = this.garments();
    const change: ChannelInput<'laundry.update'> = { id };
    if (ticket.isNew && this.chance(0.6)) {
      change.items = items;
      // New garments bring a new subtotal, so the surcharge of an express ticket has to follow it.
      Object.assign(changed, { pieces, extra: ticket.express ? percentOf(subtotal, EXPRESS_PERCENT) : 0 });
    }
    // The price before any discount, which caps the new discount just as the subtotal does for a
    // new ticket.
    const most = this.priceOf({ ...changed, discount: 0 });
    change.discount = changed.discount = this.random.whole(0, Math.min(most, 300));
    // A ticket may not become cheaper than the deposits it holds, so such a change is dropped
    // before the program hears of it.
    if (this.priceOf(changed) < depositOf(ticket)) return;
    await this.shop.call('laundry.update', change);
    Object.assign(ticket, changed);
  }

  async bookRepairIn(): Promise<void> {
    const customer_id = this.any([...this.accounts.keys()])!;
    const job = { customer_id, device_type: 'Phone', complaint: 'No picture' };
    const { id } = await this.shop.call('repair.create', job);
    const extra = this.random.whole(1, 5000);
    await this.shop.call('repair.update', { id, labour_charge: extra });
    this.begin('repair_job', id, customer_id, { extra });
  }

  async changeLabour(): Promise<void> {
    const job = this.open('repair_job');
    if (!job) return;
    job.extra = this.random.whole(1, 5000);
    await this.shop.call('repair.update', { id: job.id, labour_charge: job.extra });
  }

  /** Some parts are free, under warranty, beside others of the same product that are charged. */
  async fitPart(): Promise<void> {
    const job = this.open('repair_job');
    if (!job) return;
    const goods = this.any([...this.shelves.keys()])!;
    const quantity = this.random.whole(1, 3);
    // A free part still leaves the shelf, though it adds nothing to the price of the job.
    const price = this.chance(0.3) ? 0 : goods.selling_price;
    await this.shop.call('repair.addPart', {
      job_id: job.id,
      product_id: goods.id,
      quantity,
      unit_price: price,
      serials: await this.numbersOf(goods, quantity),
    });
    job.pieces.push({ price, quantity, back: 0, goods });
    // Parts leave the shelf when they are fitted and not when the job is sold, so `handOver` takes
    // off just what is bought beside the work.
    this.put(goods, -quantity);
  }

  async takePartOff(): Promise<void> {
    const job = this.open('repair_job');
    if (!job || job.pieces.length === 0) return;
    // One place serves both lists, so the program's parts have to be in the same order as the
    // pieces kept here.
    const place = this.random.whole(0, job.pieces.length - 1);
    const { parts } = await this.shop.call('repair.get', { id: job.id });
    await this.shop.call('repair.removePart', { part_id: parts[place]!.id });
    const [{ goods, quantity }] = job.pieces.splice(place, 1) as [Piece];
    this.put(goods!, quantity);
  }

  /** The gowns are sewn at once, and their cloth leaves the shelf. */
  async sewGowns(): Promise<void> {
    const customer_id = this.any([...this.accounts.keys()])!;
    const goods = this.unnumbered();
    const pieces = Array.from({ length: this.random.whole(1, 3) }, () => ({
      ...{ price: this.random.whole(100, 9000), quantity: this.random.whole(1, 2), back: 0 },
      ...(this.chance(0.5) && { goods }),
    }));
    const lines = pieces.map((piece) => ({
      ...{ garment_type: 'Gown', unit_price: piece.price, quantity: piece.quantity },
      ...(piece.goods && { fabric_product_id: goods.id, fabric_qty: 1.5 }),
    }));
    // At most 99, while the cheapest gown costs 100, so an order always has something to pay.
    const discount = this.chance(0.5) ? this.random.whole(0, 99) : 0;
    const { order } = await this.atelier.readyOrder({ customer_id, lines, discount });
    // The cloth is given for one gown, so a line of two gowns takes 3 off the shelf.
    for (const piece of pieces) if (piece.goods) this.put(goods, -1.5 * piece.quantity);
    this.begin('atelier_order', order.id, customer_id, { pieces, discount });
  }

  /** What was paid too much for some parts is credited later, while others of them are fitted already. */
  async buyParts(): Promise<void> {
    const { buyer, random } = this;
    const wrong = this.any(this.bought);
    if (wrong && this.chance(0.3)) {
      const unit_cost = random.whole(...COSTS);
      // The same price again would be no correction, so nothing is sent.
      if (unit_cost === wrong.unit_cost) return;
      // A correction changes what was paid and no quantity, so the shelves stay as they are.
      // `differences` later expects the cost of the goods to remain within `COSTS`.
      wrong.unit_cost = unit_cost;
      const items = [{ item_id: wrong.item_id, unit_cost }];
      await this.shop.call('purchasing.correctPrices', {
        purchase_order_id: wrong.id,
        reason: 'Billed wrongly',
        items,
      });
      return;
    }
    const goods = this.unnumbered();
    const quantity = random.whole(1, 20);
    const unit_cost = random.whole(...COSTS);
    const order = await buyer.order([{ product_id: goods.id, quantity, unit_cost }]);
    await buyer.receive(order, [quantity]);
    this.put(goods, quantity);
    this.bought.push({ id: order.id, item_id: order.items[0]!.id, unit_cost });
  }

  async takeDeposit(): Promise<void> {
    const work = this.open();
    // What the work costs beyond the deposits it holds. Without work, or with nothing left to pay,
    // there is no deposit to take.
    const left = work ? this.priceOf(work) - depositOf(work) : 0;
    if (!work || left <= 0) return;
    const amount = this.chance(0.5) ? left : this.random.whole(1, left);
    const { kind, id } = work;
    const { lines } = await this.shop.call('tradeWork.bill', { kind, id, part: 'deposit', amount });
    const payments = [this.till.pay('cash', amount)];
    const taken = await this.shop.call('sales.checkout', { lines: lines as Line[], payments });
    if (taken.kind !== 'deposit') throw new Error('The deposit became a sale');
    work.deposits.push({ id: taken.deposit.id, left: amount });
    // A deposit is cash in the drawer but no turnover yet. It counts as sold once the work is
    // handed over.
    this.drawer += amount;
  }

  async voidDeposit(): Promise<void> {
    const work = this.open();
    const deposit = this.any(work?.deposits ?? []);
    if (!work || !deposit) return;
    await this.shop.call('deposits.void', {
      id: deposit.id,
      reason: 'Wrong amount',
      authorized_by: this.owner,
    });
    // Gives back what is left and not what was first taken, because a return may have paid out a
    // part of it already.
    this.drawer -= deposit.left;
    work.deposits = work.deposits.filter((other) => other !== deposit);
  }

  /** A customer collects one or several things, and may buy something beside them. */
  async handOver(): Promise<void> {
    const { shop, till, random } = this;
    const first = this.open();
    if (!first) return;
    const { customer_id } = first;
    // Work can hold more than it costs, for example after its labour was lowered or a part was
    // taken off. Such work stays open here, even when it was the one picked first.
    const works = this.works.filter(
      (work) =>
        work.state === 'open' &&
        work.customer_id === customer_id &&
        depositOf(work) <= this.priceOf(work) &&
        (work === first || this.chance(0.3)),
    );
    const lines: Line[] = [];
    for (const { kind, id } of works)
      lines.push(...((await shop.call('tradeWork.bill', { kind, id, part: 'balance' })).lines as Line[]));
    // Deposits were paid earlier, so just the rest is due: work of 3000 with a deposit of 1000
    // leaves 2000.
    let due = sum(works, (work) => this.priceOf(work) - depositOf(work));
    if (this.chance(0.3)) {
      const goods = this.any([...this.shelves.keys()])!;
      const quantity = random.whole(1, 3);
      lines.push(till.line(goods, quantity, { serials: await this.numbersOf(goods, quantity) }));
      due += goods.selling_price * quantity;
      this.put(goods, -quantity);
    }
    if (lines.length === 0) return;
    const order_discount_amount = this.chance(0.2) ? random.whole(0, Math.min(due, 500)) : 0;
    due -= order_discount_amount;
    const points = till.value('SELECT loyalty_points FROM customers WHERE id = ?', customer_id);
    // Rounded down so that points never pay more than is due. With 1234 due, at most 123 points
    // are redeemed and 4 remain.
    const redeem_points = this.chance(0.2) ? clamp(points, 0, Math.floor(due / POINT)) : 0;
    due -= redeem_points * POINT;
    // Mostly nothing goes on the account; otherwise either all that is due or a random part of it.
    const owed = this.chance(0.3) ? (this.chance(0.5) ? due : random.whole(0, due)) : 0;
    // A payment of zero is left out, so a sale that is covered by deposits or points has no
    // payments at all.
    const payments = [
      ...(due > owed ? [till.pay('cash', due - owed)] : []),
      ...(owed > 0 ? [till.pay('credit', owed)] : []),
    ];
    const result = await till.sell(lines, payments, { customer_id, order_discount_amount, redeem_points });
    // The program's total includes the deposits, so they are added again to what was due after the
    // discount and the points.
    this.compare('The total of a sale', result.sale.total, due + sum(works, depositOf));
    this.drawer += due - owed;
    // Debts count from the sale on, while the cash beside them goes straight into the drawer.
    this.owe(customer_id, owed);
    this.turnover += result.sale.total;
    this.sales.push({ id: result.sale.id, works, customer_id, cash: due - owed, owed });
    for (const work of works) Object.assign(work, { state: 'sold', isNew: false });
  }

  async payOnAccount(): Promise<void> {
    // With no debtor the empty list leaves both names undefined, and the next line ends the act.
    const [customer_id, owed] = this.any([...this.accounts].filter(([, balance]) => balance > 0)) ?? [];
    if (!customer_id || !owed) return;
    const amount = this.chance(0.5) ? owed : this.random.whole(1, owed);
    const payment_method_id = this.till.methodId('cash');
    const { id } = await this.shop.call('payments.record', { customer_id, amount, payment_method_id });
    this.drawer += amount;
    this.owe(customer_id, -amount);
    this.payments.push({ id, customer_id, amount });
  }

  async voidPayment(): Promise<void> {
    const payment = this.any(this.payments);
    if (!payment) return;
    const { id, customer_id, amount } = payment;
    await this.shop.call('payments.void', { id, reason: 'Entered twice', authorized_by: this.owner });
    this.payments = this.payments.filter((other) => other !== payment);
    this.drawer -= amount;
    // The debt that the payment had settled is owed again.
    this.owe(customer_id, amount);
  }

  /** What was paid with a sale turns out to be worth nothing. */
  async voidPaymentOfSale(): Promise<void> {
    const sold = this.any(this.sales.filter(({ cash }) => cash > 0));
    if (!sold || this.chance(0.7)) return;
    const { payments } = await this.shop.call('sales.get', { id: sold.id });
    const { id, amount } = payments.find(({ method_code }) => method_code === 'cash')!;
    await this.shop.call('payments.void', {
      ...{ id, kind: 'sale', reason: 'False notes' },
      authorized_by: this.owner,
    });
    this.drawer -= amount;
    this.owe(sold.customer_id, amount);
    // Zero keeps this sale from being picked here again, since its cash is now a debt.
    sold.cash = 0;
    // NaN marks a sale whose debt is no longer known from the sale itself. `voidSale` leaves such
    // sales alone, while `takeBack` can still return them.
    sold.owed = Number.NaN;
  }

  async voidSale(): Promise<void> {
    const sold = this.any(this.sales);
    if (!sold || Number.isNaN(sold.owed)) return;
    const { sale, returns, account_payments, items } = await this.shop.call('sales.get', {
      id: sold.id,
    });
    // A sale with returns, or with payments from the account on it, no longer matches the cash and
    // debt noted at the start, so it is not voided.
    if (returns.length > 0 || sum(account_payments, ({ amount }) => amount) !== 0) return;
    // The program refuses when the customer has spent the points of this sale already. That one
    // refusal becomes true and ends the act with nothing changed; any other error is passed on and
    // fails the run.
    const hasSpentPoints = await this.till.voidSale(sale.id).then(
      () => false,
      ({ key }) => key === 'errors.customers.customer_does_not_enough_points' || Promise.reject(key),
    );
    if (hasSpentPoints) return;
    this.drawer -= sold.cash;
    this.owe(sold.customer_id, -sold.owed);
    this.turnover -= sale.total;
    // Lines without a source were bought beside the work and go back on the shelf. Fitted parts
    // stay in their job, which is open again.
    for (const { source_kind, product_id, quantity } of items)
      if (!source_kind) this.put(this.goodsOf(product_id), quantity);
    // `handOver` left the deposits as they were, so reopened work holds them again without further
    // sums.
    for (const work of sold.works) work.state = 'open';
    this.sales = this.sales.filter((other) => other !== sold);
  }

  goodsOf = (id: number | null) => [...this.shelves.keys()].find((goods) => goods.id === id)!;

  /** Whatever came back alone stays refunded; the rest is charged again once it came back too. */
  async takeBack(sold = this.any(this.sales), all = false): Promise<void> {
    if (!sold) return;
    const { customer_id } = sold;
    const before = await this.shop.call('sales.get', { id: sold.id });
    const { items } = before;
    // What earlier returns have left of each line, in the order of `items`, as are all places
    // below.
    const left = items.map((item) => tidyQuantity(item.quantity - item.returned_quantity));
    // Half of the labour or of a surcharge may be given back, where the work was poor or late.
    const some = (quantity: number, place: number) => {
      // Weighed quantities and an already halved extra come back as a whole.
      if (!Number.isInteger(quantity) || this.chance(0.7)) return quantity;
      const isExtra = /^(Labour|Express)/.test(items[place]!.name);
      return isExtra && this.chance(0.5) ? 0.5 : this.random.whole(1, quantity);
    };
    const back = left.map((quantity, place) =>
      all ? quantity : quantity > 0 && this.chance(0.6) ? some(quantity, place) : 0,
    );
    if (!back.some(Boolean)) return;
    const restock = this.chance(0.8);
    const toAccount = this.chance(0.2);
    const refund_method_id = this.till.methodId(toAccount ? 'credit' : 'cash');
    const returning = items.flatMap((item, place) => {
      const quantity = back[place]!;
      const serials = serialsOfLine(item, before.serials).slice(0, quantity);
      // Numbers are named when a part of a line comes back, because it matters then which units
      // these are. For the whole remainder they are left out.
      const named = quantity < left[place]! && serials.length > 0 && { serials };
      return quantity > 0 ? [{ sale_item_id: item.id, quantity, ...named }] : [];
    });
    const { refund_total } = await this.shop.call('sales.refund', {
      ...{ sale_id: sold.id, items: returning, reason: 'Not wanted', restock, refund_method_id },
      authorized_by: this.owner,
    });

    // Reads the state fetched before this refund, so it counts earlier returns and not the present
    // one.
    const refunded = (ids: readonly number[]) =>
      sum(
        before.returned_items.filter(({ sale_item_id }) => ids.includes(sale_item_id)),
        ({ amount }) => amount,
      );
    let held = 0;
    for (const work of sold.works) {
      // The places of the lines that billed this work, since one sale can hold several works and
      // goods beside them.
      const places = [...items.keys()].filter(
        (place) => items[place]!.source_kind === work.kind && items[place]!.source_id === work.id,
      );
      if (!places.some((place) => back[place])) continue;
      // Whole means all that was still left, even if other lines came back earlier.
      const whole = places.every((place) => back[place] === left[place]);
      this.bringBack(
        work,
        places.map((place) => back[place]!),
        { whole, restock },
      );
      if (!whole) continue;
      const ids = places.map((place) => items[place]!.id);
      // What the lines of this work were still worth. With lines of 3000, of which 1000 was
      // refunded earlier, a deposit of 2500 can be held up to 2000.
      const worth = sum(places, (place) => items[place]!.line_total) - refunded(ids);
      held += this.reopen(work, Math.min(depositOf(work), worth));
    }
    for (const [place, { source_kind, product_id }] of items.entries())
      if (!source_kind && restock) this.put(this.goodsOf(product_id), back[place]!);
    // Money held for reopened work is not paid out. With a refund of 3000, 1000 held and 500 still
    // owed on the sale, 500 comes off the debt and 1500 is paid out.
    const offBalance = Math.max(0, Math.min(before.sale.balance_due, refund_total - held));
    const payout = refund_total - held - offBalance;
    this.turnover -= refund_total;
    // A refund to the account lowers it by the payout too, which can take it below zero.
    this.owe(customer_id, -offBalance - (toAccount ? payout : 0));
    if (!toAccount) this.drawer -= payout;
    // Once nothing is left to return, the sale is no longer a choice for later acts.
    if (back.every((quantity, place) => quantity === left[place]))
      this.sales = this.sales.filter((other) => other !== sold);
  }

  /** Parts go back on the shelf, unless they are written off or the whole job comes back with them. */
  private bringBack(work: Work, back: number[], { whole, restock }: { whole: boolean; restock: boolean }) {
    // Gowns keep their pieces as they were, and their cloth does not return to the shelf.
    if (work.kind === 'atelier_order') return;
    // The labour is the first line of a repair and the surcharge the last of a ticket. With no
    // extra there is no such line, and -1 matches no place.
    const extraAt = work.extra === 0 ? -1 : work.kind === 'repair_job' ? 0 : back.length - 1;
    const ofPieces = back.filter((_, place) => place !== extraAt);
    // The pieces then stay with the work to be charged again, so no `back` is noted and no part
    // goes on the shelf. A repair returned whole without restocking goes on instead, and loses its
    // parts.
    if (whole && (restock || work.kind === 'laundry_ticket')) return;
    if (!whole) work.extraBack += back[extraAt] ?? 0;
    for (const [place, piece] of work.pieces.entries()) {
      piece.back = tidyQuantity(piece.back + ofPieces[place]!);
      if (piece.goods && restock) this.put(piece.goods, ofPieces[place]!);
    }
  }

  /** Returns what the work then holds of its deposits. */
  private reopen(work: Work, held: number): number {
    // The price before the discount, needed further down to see how much of the work is left.
    const before = this.priceOf(work) + work.discount;
    for (const piece of work.pieces) piece.quantity = tidyQuantity(piece.quantity - piece.back);
    // Pieces that came back completely are dropped, and the others start again with nothing
    // returned.
    work.pieces = work.pieces.filter(({ quantity }) => quantity > 0).map((piece) => ({ ...piece, back: 0 }));
    work.extra = roundMoney(work.extra * (1 - work.extraBack));
    work.extraBack = 0;
    // Paid back from the first deposit on. With deposits of 300 and 500 of which 600 stays held,
    // the first falls to 100 and the second keeps its 500.
    let paidBack = depositOf(work) - held;
    for (const deposit of work.deposits) {
      const part = Math.min(deposit.left, paidBack);
      deposit.left -= part;
      paidBack -= part;
    }
    work.state = 'open';
    const gross = this.priceOf(work) + work.discount;
    // The discount shrinks with the work: 200 on a price of 1000 becomes 120 when 600 is left. The
    // 1 avoids dividing by zero for work that cost nothing.
    const share = roundMoney((work.discount * gross) / (before || 1));
    // The last cent goes to the customer, who paid for the rest already.
    work.discount = clamp(gross - held, 0, share);
    return held;
  }

  async cancel(): Promise<void> {
    const work = this.open();
    if (!work || this.chance(0.5)) return;
    const { id, kind, pieces } = work;
    const refund = this.chance(0.5);
    if (kind === 'repair_job') await this.shop.call('repair.setStatus', { id, status: 'cancelled', refund });
    else if (kind === 'laundry_ticket') await this.shop.call('laundry.cancel', { id, refund });
    else {
      const money = { refund_as: refund ? 'cash' : 'none', keep_amount: 0 } as const;
      await this.shop.call('atelier.cancel', { order_id: id, reason: 'Called off', ...money });
    }
    // Without a refund the cash stays in the drawer. The work leaves the sum of held deposits
    // either way, because that counts open work.
    if (refund) this.drawer -= depositOf(work);
    // Parts of a cancelled repair go back on the shelf, while the cloth of sewn gowns does not.
    if (kind === 'repair_job') for (const { goods, quantity } of pieces) this.put(goods!, quantity);
    work.state = 'cancelled';
  }

  private compare(...[what, program, sums]: Figure): void {
    // A strict comparison, so undefined or NaN from the program is reported as well.
    if (program !== sums) this.wrong.push(`${what}: ${program}, not ${sums}`);
  }

  /** What the program says where the plain sums say something else. */
  async differences(): Promise<string[]> {
    const { shop, till, works } = this;
    // Deposits and prices are compared for open work. The deposits of sold work have gone into its
    // sale.
    const open = works.filter(({ state }) => state === 'open');
    const ledger = till.ledger();
    const sold = soldByPerson(shop.ctx(), { from: '2000-01-01', to: '2999-12-31' });
    this.compare('The drawer', await till.expectedCash(), this.drawer);
    // Deposits, revenue and tax stand in the ledger as negative balances, so they are turned
    // round. An account without entries counts as 0.
    this.compare('Deposits in the ledger', 0 - (ledger[2200] ?? 0), sum(open, depositOf));
    // The debts of all customers together, which are also compared one by one below.
    this.compare('Debts in the ledger', ledger[1100] ?? 0, sum(this.accounts.values(), Number));
    // Kept apart because staff sales are compared without tax, while the turnover is compared with
    // it.
    const [revenue, tax] = [0 - (ledger[4000] ?? 0) - (ledger[4200] ?? 0), 0 - (ledger[2100] ?? 0)];
    this.compare('Revenue in the ledger', revenue + tax, this.turnover);
    // Sales less refunds of each person, added up over dates wide enough to take in the whole run.
    const netOfStaff = sum(sold, (person) => person.sold - person.refunded);
    // The tax of a part of a line is rounded.
    this.compare('What staff sold', netOfStaff, clamp(netOfStaff, revenue - 3, revenue + 3));
    for (const [goods, left] of this.shelves) {
      this.compare(goods.name, till.stock(goods), left);
      const cost = till.value('SELECT cost_price FROM products WHERE id = ?', goods.id);
      // Compares the cost with itself, clamped, so any value from 100 to 900 passes. A cost of 950
      // would be reported as not 900.
      this.compare(`The cost of ${goods.name}`, cost, clamp(cost, ...COSTS));
    }
    const numbered = `SELECT COUNT(*) FROM product_serials WHERE status = 'in_stock'`;
    this.compare('Numbers on the shelf', till.value(numbered), this.shelves.get(this.batteries)!);
    for (const [id, owed] of this.accounts) {
      const balance = till.value('SELECT account_balance FROM customers WHERE id = ?', id);
      this.compare(`The account of customer ${id}`, balance, owed);
    }
    for (const work of open) {
      const { kind, id } = work;
      const stored = await this.stored(work);
      this.compare(`The price of ${kind} ${id}`, stored.total, this.priceOf(work));
      this.compare(`The deposit of ${kind} ${id}`, stored.deposit, depositOf(work));
    }
    return this.wrong;
  }

  /**
   * Repairs and tickets answer with `total` and `deposit` themselves. An atelier order calls its
   * deposits `paid`, so it is translated.
   */
  private async stored({ kind, id }: Work): Promise<{ total: number; deposit: number }> {
    if (kind === 'repair_job') return this.shop.call('repair.get', { id });
    if (kind === 'laundry_ticket') return this.shop.call('laundry.get', { id });
    const { order } = await this.shop.call('atelier.order', { id });
    return { total: order.total, deposit: order.paid };
  }

  /** Once every sale has come back, nothing of it is left: no revenue, no tax and no points. */
  private async takeAllBack(): Promise<string[]> {
    // `takeBack` replaces the list of sales and does not change it, so this loop still visits each
    // sale that was there at the start.
    for (const sold of this.sales) await this.takeBack(sold, true);
    const ledger = this.till.ledger();
    this.compare('Revenue left', (ledger[4000] ?? 0) + (ledger[4200] ?? 0), 0);
    this.compare('Tax left', ledger[2100] ?? 0, 0);
    this.compare('Points', this.till.value('SELECT TOTAL(loyalty_points) FROM customers'), 0);
    return this.differences();
  }

  async trade(steps: number): Promise<string[]> {
    await this.start();
    // An act is as likely as the number of times it is listed: `fitPart` and `handOver` have three
    // places out of 26, `cancel` has one.
    const acts = [
      ...(['takeLaundryIn', 'takeLaundryIn', 'changeLaundry', 'sewGowns'] as const),
      ...(['bookRepairIn', 'fitPart', 'fitPart', 'fitPart', 'takePartOff', 'changeLabour'] as const),
      ...(['takeDeposit', 'takeDeposit', 'takeDeposit', 'voidDeposit', 'buyParts'] as const),
      ...(['handOver', 'handOver', 'handOver', 'payOnAccount', 'voidPayment', 'voidPaymentOfSale'] as const),
      ...(['voidSale', 'takeBack', 'takeBack', 'takeBack', 'cancel'] as const),
    ] as const;
    for (let step = 0; step < steps; step++) {
      if (this.business && this.chance(0.2)) {
        this.log.push('changeComputer');
        await this.changeComputer();
        // Compared before the next act, so that a difference which came with the change of
        // computer is not blamed on that act.
        const problems = await this.differences();
        if (problems.length > 0) return problems;
      }
      const act = this.random.pick(acts);
      this.log.push(act);
      // Called without arguments, so `takeBack` picks a random sale and returns a random part of
      // it.
      await this[act]();
      const problems = await this.differences();
      if (problems.length > 0) return problems;
    }
    const left = await this.takeAllBack();
    // After the plain sums, the database of the computer in use is searched for inconsistencies,
    // which are listed as text beside the other problems.
    return [...left, ...findInconsistencies(this.shop.db).map((problem) => JSON.stringify(problem))];
  }
}
