/*
 * Plays a business whose computers work apart for days, and keeps plain books beside it to compare
 * the services with. A step draws a weighted action and a computer, sends the work through that
 * computer's channels and notes what should have changed: orders, movements, payments, sales,
 * batches. Some actions are repeated on a second computer a minute later, as when two people enter
 * the same paper. On evenings with a sync everything settles first, and then the stock, balances,
 * costs and reports of every computer are held against the books. An action that finds nothing to
 * do returns false.
 */
import { mock } from 'node:test';
import { OPEN_STATUSES } from '../../shared/purchasing/statuses.ts';
import { tidyQuantity } from '../../shared/quantity.ts';
import type { ServiceContext } from '../context.ts';
import type { PurchaseOrderDetail } from '../services/purchasing/records.ts';
import { runReport } from '../services/reports/runReport.ts';
import type { CheckoutResult } from '../services/sales/records.ts';
import { updateSettings } from '../services/settings/settings.ts';
import { buyerOf } from './buyer.ts';
import { findInconsistencies, looseBatches } from './consistency.ts';
import { type Plan, RandomDays, throwUnlessRefused } from './randomDays.ts';
import type { Shop } from './shop.ts';
import { openSyncedShops, type SyncedShops } from './syncedShops.ts';
import { type Till, tillOf } from './till.ts';
import { workshopOf } from './workshop.ts';

type Kind = 'plain' | 'batches' | 'serials' | 'cases' | 'variant';
/** A variant is goods of its own, `of` a product. */
type Item = { name: string; sku: string; kind: Kind; tax: number; of?: string };
/** At this price each. */
type Moved = { at: number; quantity: number; cost: number };
/**
 * A line of an order in the plain books. Quantities and costs are per stock unit throughout,
 * whatever unit the order was placed in.
 */
type OrderLine = {
  item: Item;
  /** In stock units. The next delivery comes at this price each. */
  ordered: number;
  cost: number;
  /**
   * Stock units in one unit of purchase: 12 for cases and 1 for the rest, so 24 ordered pieces go
   * to the channel as 2 cases.
   */
  factor: number;
  /** By what names the delivery: a second booking of it replaces the first. */
  came: Map<string, Moved & { freight: number; uuid: string; right_cost: number }>;
  /**
   * What was sent back, as positive quantities; `movesOf` turns the sign.
   */
  went: Moved[];
  /** What the supplier asked beyond the prices of then. */
  corrected: number;
};
type Order = {
  uuid: string;
  supplier: string;
  place: string;
  /**
   * In the same order as the items of the real purchase order, because `receive`, `book`,
   * `sendBack` and `correctPrice` pair the two by index.
   */
  lines: OrderLine[];
  freight: number;
  /** Who entered a delivery that never came, until they take it back. */
  wrong?: Computer;
};
/**
 * `syncs` gets the number of the day, from 0, and says whether the computers meet that evening.
 * Without it they meet every evening.
 */
type Days = Plan & { syncs?: (day: number) => boolean };
type Computer = { shop: Shop; till: Till; name: string };
/** One computer works on it, and the others hear of it. */
type Batch = {
  computer: Computer;
  id: number;
  planned: number;
  /**
   * The flour that is in the batch, less what was brought back. Other goods that stood in for
   * flour are not counted here.
   */
  material: number;
  begun: boolean;
  /**
   * 0 until the batch is completed, and 0 again once it is opened again, so this also tells
   * whether it is finished.
   */
  made: number;
};

/**
 * Widened to plain strings, so that the status of any order can be looked up in it.
 */
const OPEN: readonly string[] = OPEN_STATUSES;
const PLACES = ['SHOP', 'BACK'] as const;
/** What a piece of bread takes of the first goods. */
const FLOUR = 2;
/** Nothing else comes near it. */
const WRONG_PRICE = 90_000;

/** Computers of one business that buy, bake, sell and move goods while they are apart, beside plain sums. */
export class BuyingApart extends RandomDays<Days> {
  readonly business: SyncedShops;
  readonly computers: Computer[];
  /**
   * The order counts: the first goods are the flour for the bread and the second stand in where
   * flour is short. Items are added at the end and not removed, which also keeps the numbered
   * names of `productFile` apart.
   */
  items: Item[] = [];
  orders: Order[] = [];
  /** What moved, but for what arrived on orders or went back. */
  moved: { at: number; key: string; quantity: number }[] = [];
  /**
   * The last count by `name@place`. What moved before it no longer matters for that shelf.
   */
  counted = new Map<string, { at: number; quantity: number }>();
  /**
   * By supplier, less what was taken back. A discount is not added, as the amount already includes
   * it.
   */
  paid = new Map<string, number>();
  /**
   * One key for each payment that was counted, so that a payment entered on two computers is taken
   * off the debt once. `pay` builds the keys.
   */
  payments = new Set<string>();
  /** The payments that were taken back. */
  voided = new Set<string>();
  sales: {
    computer: Computer;
    sold: CheckoutResult;
    item: Item;
    quantity: number;
    /**
     * Pieces the customer still has. Only a sale with nothing brought back can be voided.
     */
    left: number;
    serials: string[];
    voided?: boolean;
  }[] = [];
  /** What carriers charged, and what was credited as one amount. */
  billed: { order: Order; supplier: string; amount: number }[] = [];
  batches: Batch[] = [];
  /**
   * One counter for the numbers of pieces and of waybills, shared by all computers, so that no two
   * deliveries get the same numbers by chance.
   */
  serial = 0;
  /** Whose stock is no longer counted. */
  stopped = new Set<Item>();
  /** The numbers of pieces that were sold or sent back. */
  gone = new Set<string>();

  static async open(seed: number, count = 2): Promise<BuyingApart> {
    const modules = [
      'purchasing',
      'suppliers',
      'inventory',
      'warehouse',
      'accounting',
      'serials',
      'production',
    ] as const;
    return new BuyingApart(seed, await openSyncedShops(count, { type: 'bakery', modules }));
  }

  constructor(seed: number, business: SyncedShops) {
    super(seed);
    this.business = business;
    this.computers = business.shops.map((shop, index) => ({
      shop,
      till: tillOf(shop),
      name: `${index + 1}`,
    }));
  }

  close = () => this.business.close();

  /**
   * Adds to the last line of the log, so `step` has to push a line of its own before an action
   * runs.
   */
  note(text: string) {
    this.log[this.log.length - 1] += ` ${text}`;
  }

  /** Who does the same on another computer, which happens now and then. */
  someoneElse = (computer: Computer, odds: number) =>
    this.chance(odds) ? this.any(this.computers.filter((one) => one !== computer)) : undefined;
  id = ({ till }: Computer, table: string, uuid: string) =>
    till.value<number>(`SELECT id FROM ${table} WHERE uuid = ?`, uuid);
  /** What this computer has heard of. */
  known = (computer: Computer) => this.items.filter((item) => this.product(computer, item));
  /**
   * A variant is looked up by the product it belongs to, other goods by their own name. Nothing is
   * found while the computer has not heard of the product, which is how `known` sorts it out.
   */
  product = ({ till }: Computer, { name, of = name }: Item) =>
    till.value<number>('SELECT id FROM products WHERE name = ? AND deleted_at IS NULL', of);
  variant = ({ till }: Computer, { name, of }: Item) =>
    of ? till.value<number>('SELECT id FROM product_variants WHERE name = ?', name) : null;
  /**
   * The back store is looked up on each computer by its code, as it was made on the first one and
   * reaches the others by sync.
   */
  place = ({ shop, till }: Computer, place: string) =>
    place === 'BACK' ? till.value<number>(`SELECT id FROM warehouses WHERE code = 'BACK'`) : shop.warehouseId;
  /**
   * The stock as the computer has it. `TOTAL` gives 0 where there is no row, rounding removes the
   * noise of fractions, and goods without variants are kept under variant 0.
   */
  level = (computer: Computer, item: Item, place: string) =>
    computer.till.value<number>(
      'SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = ? AND warehouse_id = ? AND variant_id = ?',
      this.product(computer, item),
      this.place(computer, place),
      this.variant(computer, item) ?? 0,
    );
  /**
   * Positive quantities arrive and negative ones leave. The time is kept because `shelf` leaves
   * out what moved before the last count.
   */
  move(item: Item, place: string, quantity: number) {
    this.moved.push({ at: Date.now(), key: `${item.name}@${place}`, quantity });
  }

  /**
   * The first computer enters all goods and suppliers, and one settling brings them to the others
   * before any shift opens. What it puts in stock is noted as a movement, so the books start out
   * equal to the shop.
   */
  async open() {
    const { shop, till } = this.computers[0]!;
    await shop.call('inventory.saveWarehouse', {
      code: 'BACK',
      name: 'Back store',
      branch_id: shop.branchId,
      purpose: 'store',
    });
    const kinds: Kind[] = ['plain', 'plain', 'batches', 'serials', 'cases'];
    for (const [n, kind] of kinds.entries()) {
      // Goods 1 and 3 carry 10 percent tax and the others none, so `owed` has to cope with both.
      const item = { name: `Goods ${n} ${kind}`, sku: `SKU-${n}`, kind, tax: n % 2 ? 10 : 0 };
      // Goods with batches or numbers start empty, and those in cases start with 20 loose pieces,
      // which is no whole number of cases.
      const opening = kind === 'plain' || kind === 'cases' ? 20 : 0;
      await buyerOf(shop).product({
        ...{ name: item.name, sku: item.sku, cost_price: 100 * (n + 1), selling_price: 1000 },
        ...{ opening_stock: opening, track_batches: kind === 'batches', track_serials: kind === 'serials' },
        ...(kind === 'cases' && { caseOf: 12 }),
      });
      this.items.push(item);
      this.move(item, 'SHOP', opening);
    }
    const chair = await till.product({ name: 'Chair', sku: 'CHAIR', cost_price: 300, opening_stock: 0 });
    for (const name of ['Oak', 'Beech']) {
      await till.variant(chair, name, { opening_stock: 5 });
      const item: Item = { name, sku: name, kind: 'variant', tax: 0, of: chair.name };
      this.items.push(item);
      this.move(item, 'SHOP', 5);
    }
    const workshop = workshopOf(shop);
    const [flour] = this.items as [Item];
    const bread: Item = { name: 'Bread', sku: 'BREAD', kind: 'plain', tax: 0 };
    await workshop.style(bread.name, { sku: bread.sku, selling_price: 1000 });
    this.items.push(bread);
    // Two units of the first goods go into a loaf; `beginBatch` reckons with the same number.
    await workshop.bill(this.product(this.computers[0]!, bread), [
      [this.product(this.computers[0]!, flour), FLOUR],
    ]);
    for (const name of ['Mill', 'Farm']) await buyerOf(shop).supplier(name);
    // Until now the other computers know neither the goods nor the suppliers.
    await this.business.settle();
    for (const { shop, till } of this.computers) {
      await till.openShifts(['owner']);
      updateSettings(shop.ctx() as ServiceContext, { pos: { allow_negative_stock: false } });
    }
    void till;
  }

  /**
   * The last eight genuine orders. Wrong deliveries are kept out, so that no other action
   * receives, corrects or returns them and `takeBackWrong` finds them as they were entered.
   */
  get recentOrders() {
    return this.orders.filter(({ wrong }) => !wrong).slice(-8);
  }

  async order(computer: Computer) {
    const buyer = buyerOf(computer.shop);
    const chosen = this.random.shuffle(this.known(computer)).slice(0, this.random.whole(1, 3));
    // Some come free with those that are paid for.
    const free = this.chance(0.2) ? [chosen[0]!] : [];
    const supplier = this.random.pick(['Mill', 'Farm']);
    const place = this.random.pick([...PLACES, 'SHOP']);
    const lines = [...chosen, ...free].map((item, n): OrderLine => {
      const factor = item.kind === 'cases' ? 12 : 1;
      // Cases are ordered 2 to 4 at a time, which is 24 to 48 pieces here; other goods 2 to 12.
      const ordered = this.random.whole(2, item.kind === 'cases' ? 4 : 12) * factor;
      return {
        item,
        ordered,
        cost: n < chosen.length ? this.random.whole(8, 60) * 10 : 0,
        factor,
        came: new Map(),
        went: [],
        corrected: 0,
      };
    });
    // The channel wants quantity and price per unit of purchase: 36 pieces at 100 each, in cases
    // of 12, go out as 3 at 1200.
    const saved = await buyer.order(
      lines.map(({ item, ordered, cost, factor }) => ({
        product_id: this.product(computer, item),
        variant_id: this.variant(computer, item),
        unit_id:
          factor > 1
            ? computer.till.value<number>('SELECT unit_id FROM product_units WHERE factor = 12')
            : null,
        quantity: ordered / factor,
        unit_cost: cost * factor,
        tax_rate: item.tax,
      })),
      {
        supplier_id: computer.till.value<number>('SELECT id FROM suppliers WHERE name = ?', supplier),
        warehouse_id: this.place(computer, place),
      },
    );
    // Noted once it is saved, so a refused order leaves nothing in the books.
    this.orders.push({ uuid: saved.uuid, supplier, place, lines, freight: 0 });
    this.note(`${saved.po_number} ${lines.map(({ item, ordered }) => `${ordered} ${item.name}`)}`);
  }

  /**
   * Null where the computer has not heard of the order yet; actions then give up with false.
   */
  detail = (computer: Computer, { uuid }: Order): Promise<PurchaseOrderDetail> | null => {
    const id = this.id(computer, 'purchase_orders', uuid);
    return id ? computer.shop.call('purchasing.get', { id }) : null;
  };

  async receive(computer: Computer) {
    const order = this.any(this.recentOrders);
    const found = order && (await this.detail(computer, order));
    if (!found || !order) return false;
    // What is still to come, in units of purchase, as the computer sees it. It may not know of
    // deliveries booked elsewhere.
    const open = found.items.map((line) => tidyQuantity(line.quantity_in_unit - line.received_in_unit));
    if (!OPEN.includes(found.status) || open.every((left) => left <= 0)) return false;
    const whole = this.chance(0.5);
    // Half of the deliveries bring all that is open; in the others every line draws its own part,
    // which may be 0.
    const quantities = open.map((left) => (left <= 0 ? 0 : whole ? left : this.random.whole(0, left)));
    if (quantities.every((quantity) => quantity === 0)) return false;
    // Numbers are drawn once per delivery and passed to both bookings, so that the second one
    // names the same pieces.
    const serials = order.lines.map(({ item }, place) =>
      item.kind === 'serials'
        ? Array.from({ length: quantities[place]! }, () => `N${++this.serial}`)
        : undefined,
    );
    const freight = this.chance(0.3) ? this.random.whole(1, 900) : 0;
    await this.book(computer, order, found, quantities, { serials, freight });
    // Somebody else books the same delivery.
    const other = this.someoneElse(computer, 0.3);
    // Not false, as the first booking has been made in any case.
    if (!other) return;
    const there = await this.detail(other, order);
    const received = (detail: PurchaseOrderDetail) =>
      detail.items.map((line) => line.received_quantity).join();
    // `found` was read before the first booking. If the other computer shows the same quantities,
    // it has not heard of that booking, and its own describes the same delivery; otherwise it
    // would book a further one.
    if (!there || !OPEN.includes(there.status) || received(there) !== received(found)) return;
    // The clock moves on, so that the second booking is the later of the two.
    mock.timers.tick(60_000);
    this.happened('receive twice');
    await this.book(other, order, there, quantities, { serials, freight });
  }

  async book(
    computer: Computer,
    order: Order,
    found: PurchaseOrderDetail,
    quantities: number[],
    { serials, freight }: { serials: (string[] | undefined)[]; freight: number },
  ) {
    // Lines of which nothing came are left out, so positions in `items` need not match those of
    // the order.
    const items = found.items.flatMap((line, n) => {
      const { kind } = order.lines[n]!.item;
      if (!quantities[n]) return [];
      // Named after the day, so two bookings of one delivery name the same batch.
      const batch = kind === 'batches' ? { batch_no: `L${this.day}` } : {};
      return { item_id: line.id, quantity: quantities[n], ...batch, serials: serials[n] };
    });
    // Names a delivery by its day, its numbers and, per line, what had been received before and
    // what came now. With nothing received before, 5 of the first line and none of the second end
    // in `0 5` and an empty part. Two computers that book the same delivery from the same state
    // get the same key. `sendBack` also reads the numbers of pieces out of it.
    const key = [
      this.day,
      serials,
      ...found.items.map((line, n) => (quantities[n] ? `${line.received_quantity} ${quantities[n]}` : '')),
    ].join('|');
    this.note(`${computer.name}: ${found.po_number} ${quantities}`);
    const { grn_id } = await computer.shop.call('purchasing.receive', {
      purchase_order_id: found.id,
      items,
      extra_costs: freight,
    });
    const uuid = computer.till.value<string>('SELECT uuid FROM goods_receipts WHERE id = ?', grn_id);
    const worth = order.lines.map(({ factor, cost }, n) => quantities[n]! * factor * cost);
    // Freight is spread by worth: 300 on lines worth 600 and 900 is a share of 0.2, which gives
    // them 120 and 180.
    const share = freight / worth.reduce((sum, one) => sum + one, 0);
    for (const [n, line] of order.lines.entries())
      if (quantities[n]) {
        // Whoever books it again later has not moved the goods: they lay there from the first time on.
        const at = line.came.get(key)?.at ?? Date.now();
        // Setting a key again would leave it at its old place in the map. Deleting it first puts
        // the delivery behind those booked in between, and that order decides in `movesOf` and
        // `owed` which pieces were too many.
        line.came.delete(key);
        const quantity = quantities[n] * line.factor;
        const { cost } = line;
        const freight = worth[n]! * share;
        // `cost` stays what was billed at first, while `right_cost` follows later corrections. The
        // difference is kept in `corrected`.
        line.came.set(key, { at, quantity, cost, right_cost: cost, freight, uuid });
      }
  }

  /** A delivery that never came, or with the price of something else. */
  async enterWrongly(computer: Computer) {
    // Numbered goods and variants are spared, and so are goods whose stock is no longer counted.
    const item = this.any(
      this.known(computer).filter(
        (one) => !['serials', 'variant'].includes(one.kind) && !this.stopped.has(one),
      ),
    );
    if (!item) return false;
    const supplier = this.random.pick(['Mill', 'Farm']);
    const product_id = this.product(computer, item);
    const [quantity, cost] = [this.random.whole(2, 12), WRONG_PRICE];
    const saved = await buyerOf(computer.shop).order(
      [{ product_id, quantity, unit_cost: cost, tax_rate: item.tax }],
      {
        supplier_id: computer.till.value<number>('SELECT id FROM suppliers WHERE name = ?', supplier),
        warehouse_id: this.place(computer, 'SHOP'),
      },
    );
    const line = { item, ordered: quantity, cost, factor: 1, came: new Map(), went: [], corrected: 0 };
    // `wrong` keeps the order out of `recentOrders` and remembers which computer has to take it
    // back.
    const order = { uuid: saved.uuid, supplier, place: 'SHOP', lines: [line], freight: 0, wrong: computer };
    this.orders.push(order);
    await this.book(computer, order, saved, [quantity], { serials: [undefined], freight: 0 });
  }

  /** Somebody notices it while there are others in stock. */
  async takeBackWrong(computer: Computer) {
    // Only the computer that entered it takes it back, and only if nothing has gone back yet.
    const order = this.any(
      this.orders.filter(({ wrong, lines }) => wrong === computer && !lines[0]!.went.length),
    );
    const line = order?.lines[0];
    // There has to be more in stock than the wrong delivery brought, so that other pieces are left
    // after it is gone.
    if (!order || !line || this.level(computer, line.item, 'SHOP') <= line.ordered) return false;
    const found = (await this.detail(computer, order))!;
    this.note(`${computer.name}: ${line.ordered} ${line.item.name} of ${found.po_number}`);
    // Some are only found later.
    const parts = line.ordered % 2 ? [1, line.ordered - 1] : [line.ordered];
    for (const quantity of parts) {
      await buyerOf(computer.shop).sendBack(found, [quantity]);
      line.went.push({ at: Date.now(), quantity, cost: line.cost });
      mock.timers.tick(60_000);
    }
  }

  /** The numbers of those that still lie there. */
  pieces(computer: Computer, item: Item, place: string): string[] {
    // `gone` is shared by all computers. It leaves out pieces that were sold or sent back
    // elsewhere and that this computer still believes to be in stock, so no piece leaves twice.
    return computer.shop.db
      .prepare<{ serial: string }>(
        `SELECT serial FROM product_serials WHERE product_id = ? AND warehouse_id = ? AND status = 'in_stock' ORDER BY serial`,
      )
      .all(this.product(computer, item), this.place(computer, place))
      .map(({ serial }) => serial)
      .filter((serial) => !this.gone.has(serial));
  }

  async sendBack(computer: Computer) {
    const order = this.any(this.recentOrders);
    const found = order && (await this.detail(computer, order));
    if (!found || !order) return false;
    const n = this.random.whole(0, found.items.length - 1);
    const [line, own] = [found.items[n]!, order.lines[n]!];
    // Neither more than was received and not yet returned, nor more than lies at the place of the
    // order. Both are in stock units.
    const most = Math.min(
      line.received_quantity - line.returned_quantity,
      this.level(computer, own.item, order.place),
    );
    // Whole units of purchase go back: of 30 pieces in cases of 12, at most 2 cases.
    const quantity = Math.min(Math.floor(most / own.factor), this.random.whole(1, 6));
    // Only pieces that came with this order may go back on it, and the keys of its deliveries hold
    // their numbers.
    const numbers = [...own.came.keys()].flatMap((key) => key.match(/N\d+/g) ?? []);
    const serials =
      own.item.kind === 'serials'
        ? this.pieces(computer, own.item, order.place)
            .filter((serial) => numbers.includes(serial))
            .slice(0, quantity)
        : undefined;
    if (quantity <= 0 || (serials && serials.length < quantity)) return false;
    for (const serial of serials ?? []) this.gone.add(serial);
    // The credit note says it, or it is what they were billed at, which computers that are apart may know otherwise.
    const typed = this.computers.length > 1 || this.chance(0.5);
    // A typed price is that of one of the deliveries. The other way, the one computer is left to
    // find the price itself, and `billedOf` works out what it should be.
    const cost = typed
      ? (this.any([...own.came.values()])?.right_cost ?? own.cost)
      : billedOf(own, quantity * own.factor);
    this.note(
      `${computer.name}: ${quantity} x ${own.factor} ${own.item.name} of ${found.po_number} at ${cost}`,
    );
    // Here the goods leave stock as damage before the return is entered. The books still note one
    // movement at the end, since the return must not take them off the shelf again.
    const written_off = own.item.kind !== 'serials' && !this.stopped.has(own.item) && this.chance(0.2);
    if (written_off)
      await computer.shop.call('inventory.adjust', {
        ...{ product_id: line.product_id, variant_id: line.variant_id, warehouse_id: found.warehouse_id },
        ...{ quantity: -quantity * own.factor, reason: 'damage' },
      });
    await computer.shop.call('purchasing.returnToSupplier', {
      supplier_id: found.supplier_id,
      purchase_order_id: found.id,
      reason: 'Crushed',
      written_off,
      items: [
        {
          ...{ product_id: line.product_id, purchase_order_item_id: line.id, quantity, serials },
          ...(typed && { unit_cost: cost * own.factor }),
        },
      ],
    });
    own.went.push({ at: Date.now(), quantity: quantity * own.factor, cost });
  }

  async pay(computer: Computer) {
    const { till } = computer;
    const supplier = this.random.pick(['Mill', 'Farm']);
    const balance = till.value<number>('SELECT balance FROM suppliers WHERE name = ?', supplier);
    if (balance <= 0) return false;
    // Half of the payments clear the balance, the others pay some part of it.
    const amount = this.chance(0.5) ? balance : this.random.whole(1, balance);
    const method = this.random.pick(['cash', 'card']);
    // A twentieth, rounded down: 250 has a discount of 12.
    const discount = this.chance(0.3) ? Math.floor(amount / 20) : 0;
    const record = async ({ shop, till }: Computer) => {
      // Has to be read before paying, as it tells in the key whether both computers mean the same
      // payment. If both see 500 owed and pay 200, the keys are equal and 200 counts once. If the
      // other has already heard of it and sees 300, the keys differ and 400 counts.
      const before = till.value<number>('SELECT balance FROM suppliers WHERE name = ?', supplier);
      const supplier_id = till.value<number>('SELECT id FROM suppliers WHERE name = ?', supplier);
      const payment_method_id = till.methodId(method);
      await shop.call('suppliers.pay', { supplier_id, amount, discount, payment_method_id });
      const key = [this.day, supplier, before, amount, discount, method].join('|');
      if (this.payments.has(key)) return;
      this.payments.add(key);
      this.paid.set(supplier, (this.paid.get(supplier) ?? 0) + amount);
    };
    this.note(`${computer.name}: ${amount} to ${supplier} ${method} of ${balance}`);
    await record(computer);
    const other = this.someoneElse(computer, 0.3);
    if (other) {
      mock.timers.tick(60_000);
      this.happened('pay twice');
      await record(other);
    }
  }

  /** Somebody else may take the same payment back. */
  async voidPayment(computer: Computer) {
    // The five latest that are payments and not themselves the taking back of one. Those voided on
    // another computer may still show up here, so they are filtered out by `voided`.
    const paid = computer.shop.db
      .prepare<{ uuid: string; amount: number; name: string }>(
        `SELECT p.uuid, p.amount, s.name FROM supplier_payments p JOIN suppliers s ON s.id = p.supplier_id
         WHERE p.amount > 0 AND p.voids_uuid IS NULL ORDER BY p.created_at DESC LIMIT 5`,
      )
      .all()
      .filter(({ uuid }) => !this.voided.has(uuid));
    const payment = this.any(paid);
    if (!payment) return false;
    const { uuid, amount, name } = payment;
    this.note(`${computer.name}: ${amount} to ${name}`);
    const takeBack = (one: Computer) =>
      one.shop.call('suppliers.voidPayment', { id: this.id(one, 'supplier_payments', uuid) });
    await takeBack(computer);
    this.voided.add(uuid);
    // The same may be paid again.
    for (const key of this.payments) if (key.includes(`|${name}|`)) this.payments.delete(key);
    // Taken off once, here. A second computer that voids the same payment below changes nothing
    // more in the books.
    this.paid.set(name, this.paid.get(name)! - amount);
    const other = this.someoneElse(computer, 0.3);
    // The other computer can only take back a payment it has heard of.
    if (!other || !this.id(other, 'supplier_payments', uuid)) return;
    mock.timers.tick(60_000);
    this.happened('void twice');
    await takeBack(other);
  }

  async cancel(computer: Computer) {
    const order = this.any(this.recentOrders);
    const found = order && (await this.detail(computer, order));
    if (!found || !['approved', 'ordered'].includes(found.status)) return false;
    this.note(`${computer.name}: ${found.po_number}`);
    // Nothing to note in the books: they go by what came, and an order alone neither moves goods
    // nor owes money.
    await computer.shop.call('purchasing.setStatus', { id: found.id, status: 'cancelled' });
  }

  /** The bill of a delivery, or of all, says another price than the order. Everybody hears of it before they go on. */
  async correctPrice(computer: Computer) {
    await this.business.settle();
    const order = this.any(this.recentOrders);
    const found = order && (await this.detail(computer, order));
    if (!found || !order) return false;
    const n = this.random.whole(0, found.items.length - 1);
    const [line, own] = [found.items[n]!, order.lines[n]!];
    const cost = this.random.whole(8, 60) * 10;
    const came = [...own.came.values()];
    // Either one delivery gets the new price or all of them do.
    const one = this.chance(0.6) ? this.any(came) : undefined;
    const left = leftOf(own);
    // What is still there of a delivery owes the difference. Of 10 that came at 100, with 4 sent
    // back, a price of 130 adds 6 times 30, which is 180.
    const owed = (one ? [one] : came).reduce(
      (sum, delivery) => sum + left.get(delivery)! * (cost - delivery.right_cost),
      0,
    );
    // No use if nothing changes, as when nothing has come yet. Lines of which more came than was
    // ordered are left alone too.
    if (owed === 0 || sumOf(came) > own.ordered) return false;
    this.note(
      `${computer.name}: ${own.item.name} of ${found.po_number} to ${cost}, ${one ? `the ${one.quantity}` : 'all'}`,
    );
    await computer.shop.call('purchasing.correctPrices', {
      purchase_order_id: found.id,
      goods_receipt_id: one && this.id(computer, 'goods_receipts', one.uuid),
      reason: `Bill of ${this.day}`,
      items: [{ item_id: line.id, unit_cost: cost * own.factor }],
    });
    this.happened(one && came.length > 1 ? 'correct one of several' : 'correct all');
    // Only now, as the sum above needs the former prices.
    for (const delivery of one ? [one] : came) delivery.right_cost = cost;
    // Kept apart from the deliveries, whose `cost` stays as first billed, so `owed` adds the two.
    own.corrected += owed;
    // The latest delivery sets the price at which the next one will come.
    own.cost = came.toSorted((a, b) => a.at - b.at).at(-1)!.right_cost;
    await this.business.settle();
  }

  async carrierBill(computer: Computer) {
    const order = this.any(this.recentOrders);
    const found = order && (await this.detail(computer, order));
    if (!found?.items.some((line) => line.received_quantity > 0)) return false;
    const supplier = this.random.pick(['Mill', 'Farm']);
    // Up to 900, and about one in three is a credit.
    const amount = this.random.whole(1, 900) * this.random.pick([1, 1, -1]);
    this.note(`${computer.name}: ${amount} by ${supplier} for ${found.po_number}`);
    await computer.shop.call('purchasing.addCosts', {
      purchase_order_id: found.id,
      goods_receipt_id: this.any([undefined, ...found.receipts])?.id,
      supplier_id: computer.till.value<number>('SELECT id FROM suppliers WHERE name = ?', supplier),
      reason: `Waybill ${++this.serial}`,
      amount,
    });
    // Kept with its own supplier, who need not be the one of the order.
    this.billed.push({ order: order!, supplier, amount });
  }

  /** It was entered for the wrong one, with what that one has billed for it. Everybody hears of it before they go on. */
  async changeSupplier(computer: Computer) {
    await this.business.settle();
    const order = this.any(this.recentOrders);
    const found = order && (await this.detail(computer, order));
    if (!found || !order) return false;
    const former = order.supplier;
    order.supplier = former === 'Mill' ? 'Farm' : 'Mill';
    this.note(`${computer.name}: ${found.po_number} to ${order.supplier}`);
    await computer.shop.call('purchasing.changeSupplier', {
      id: found.id,
      supplier_id: computer.till.value<number>('SELECT id FROM suppliers WHERE name = ?', order.supplier),
    });
    // The lines follow by themselves, since `owed` finds them through the order. Bills name their
    // supplier, so those of the former one for this order have to be moved, while a bill from
    // somebody else stays.
    for (const bill of this.billed)
      if (bill.order === order && bill.supplier === former) bill.supplier = order.supplier;
    await this.business.settle();
  }

  async closeOrder(computer: Computer) {
    const order = this.any(this.recentOrders);
    const found = order && (await this.detail(computer, order));
    if (found?.status !== 'partially_received') return false;
    this.note(`${computer.name}: ${found.po_number}`);
    await computer.shop.call('purchasing.setStatus', { id: found.id, status: 'received' });
  }

  /**
   * A batch is worked on where it was planned, so the other computers leave it alone.
   */
  batchOf = (computer: Computer, which: (batch: Batch) => boolean) =>
    this.any(this.batches.filter((batch) => batch.computer === computer && which(batch)));
  get bread() {
    return this.items.find(({ name }) => name === 'Bread')!;
  }

  async planBatch(computer: Computer) {
    const bread = this.product(computer, this.bread);
    if (!bread) return false;
    const planned = this.random.whole(1, 8);
    const { batch } = await workshopOf(computer.shop).plan(bread, { One: planned });
    this.note(`${computer.name}: ${batch.batch_no} of ${planned}`);
    this.batches.push({ computer, id: batch.id, planned, material: 0, begun: false, made: 0 });
  }

  /** Where there is too little flour, some other goods do. */
  async beginBatch(computer: Computer) {
    const batch = this.batchOf(computer, ({ begun }) => !begun);
    if (!batch) return false;
    const workshop = workshopOf(computer.shop);
    const detail = await computer.shop.call('production.batch', { id: batch.id });
    const [flour, other] = this.items as [Item, Item];
    const needed = batch.planned * FLOUR;
    // With 10 needed and 7 there, 3 are short. A level below 0 counts as none, so then all 10 are
    // short.
    const short = needed - Math.min(needed, Math.max(0, this.level(computer, flour, 'SHOP')));
    if (short > this.level(computer, other, 'SHOP')) return false;
    this.note(`${computer.name}: ${detail.batch.batch_no}, ${short} short`);
    if (short > 0) {
      // The missing flour is struck from the batch before other goods are issued in its place, in
      // the same quantity.
      await workshop.move(detail, 'leave_out', this.product(computer, flour), short);
      await workshop.move(detail, 'issue', this.product(computer, other), short);
      this.move(other, 'SHOP', -short);
    }
    await workshop.advance(detail, 'finishing');
    batch.begun = true;
    // Only the flour really used, 7 in the example above. `bringFlourBack` lowers it further.
    batch.material = needed - short;
    this.move(flour, 'SHOP', -batch.material);
  }

  async bringFlourBack(computer: Computer) {
    // At least one unit of flour stays in the batch, and a completed one gives none back.
    const batch = this.batchOf(computer, ({ begun, made, material }) => begun && made === 0 && material > 1);
    if (!batch) return false;
    const [flour] = this.items as [Item];
    const detail = await computer.shop.call('production.batch', { id: batch.id });
    this.note(`${computer.name}: ${detail.batch.batch_no}`);
    await workshopOf(computer.shop).move(detail, 'return', this.product(computer, flour), 1);
    batch.material -= 1;
    this.move(flour, 'SHOP', 1);
  }

  /** The oven may give fewer pieces than planned, or more. */
  async completeBatch(computer: Computer) {
    const batch = this.batchOf(computer, ({ begun, made }) => begun && made === 0);
    if (!batch) return false;
    const detail = await computer.shop.call('production.batch', { id: batch.id });
    // At least 1, because `made` of 0 stands for a batch that is not completed.
    const made = this.random.whole(1, batch.planned + 2);
    this.note(`${computer.name}: ${made} of ${detail.batch.batch_no}`);
    await computer.shop.call('production.complete', {
      batch_id: batch.id,
      outputs: [{ output_id: detail.outputs[0]!.id, produced: made }],
    });
    batch.made = made;
    this.move(this.bread, 'SHOP', made);
  }

  async openBatchAgain(computer: Computer) {
    const batch = this.batchOf(computer, ({ made }) => made > 0);
    if (!batch) return false;
    const { batch: opened } = await computer.shop.call('production.openAgain', { id: batch.id });
    this.note(`${computer.name}: ${opened.batch_no}`);
    // The bread leaves the shelf again, and with `made` at 0 the batch can be completed once more
    // with another yield.
    this.move(this.bread, 'SHOP', -batch.made);
    batch.made = 0;
  }

  async priceFile(computer: Computer) {
    // Variants are left out, as `sku` in the file names goods of their own. Costs are written as
    // text, 101 as 1.01. The books need no entry, for they go by the prices of orders.
    const rows = this.random
      .shuffle(this.known(computer).filter(({ of }) => !of))
      .slice(0, 2)
      .map(({ sku }) => ({ sku, cost: (this.random.whole(101, 899) / 100).toFixed(2) }));
    this.note(`${computer.name}: ${JSON.stringify(rows)}`);
    await computer.shop.call('products.importPrices', { rows });
  }

  /** New goods come with a file, which somebody else may have got too, with another price. */
  async productFile(computer: Computer) {
    // Eight items exist after `open`, so the first file brings Goods 8.
    const n = this.items.length;
    const item: Item = { name: `Goods ${n}`, sku: `SKU-${n}`, kind: 'plain', tax: 0 };
    const stock = this.random.whole(0, 12);
    // The cost is drawn on every call, so the second computer brings the same goods and stock at a
    // different cost.
    const bring = ({ shop }: Computer) => {
      const cost = (this.random.whole(101, 899) / 100).toFixed(2);
      return shop.call('products.importBulk', {
        rows: [{ ...item, cost, price: '10', stock: String(stock) }],
      });
    };
    this.note(`${computer.name}: ${stock} ${item.name}`);
    await bring(computer);
    this.items.push(item);
    const other = this.someoneElse(computer, 0.5);
    if (other) {
      mock.timers.tick(60_000);
      this.happened('same file');
      await bring(other);
    }
    // The stock is noted once, whether one or two computers have brought the file.
    this.move(item, 'SHOP', stock);
  }

  async stopCounting(computer: Computer) {
    // The search for a space starts at position 6. `Goods 0 plain` has one at 7 and is left out,
    // while `Goods 8` has its only one at 5 and stays. Without bread and the variants, which are
    // refused below, this leaves goods that came with a file.
    const item = this.any(this.known(computer).filter(({ name }) => !name.includes(' ', 6)));
    if (
      !item ||
      item === this.bread ||
      item === this.items[0] ||
      item.of ||
      this.stopped.has(item) ||
      PLACES.some((place) => this.level(computer, item, place) !== 0)
    )
      return false;
    this.note(`${computer.name}: ${item.name}`);
    await computer.shop.call('products.importBulk', { rows: [{ name: item.name, track_stock: 'no' }] });
    // From here on `shelf` answers 0 for it, and actions that would move it back into stock pass
    // it over.
    this.stopped.add(item);
  }

  async sell(computer: Computer) {
    const { till } = computer;
    const item = this.any(this.known(computer))!;
    // Not more than this computer believes to have. Others may sell the same pieces meanwhile, so
    // the stock can fall below 0 once they meet.
    const quantity = Math.min(this.random.whole(1, 5), this.level(computer, item, 'SHOP'));
    if (quantity <= 0) return false;
    const id = this.product(computer, item);
    const serials = item.kind === 'serials' ? this.pieces(computer, item, 'SHOP').slice(0, quantity) : [];
    if (item.kind === 'serials' && serials.length < quantity) return false;
    this.note(`${computer.name}: ${quantity} ${item.name} ${serials}`);
    const goods = { id, name: item.name, selling_price: 1000 };
    const variant_id = this.variant(computer, item);
    const sold = await till.sell(
      [till.line(goods, quantity, { serials, variant_id })],
      [till.pay('cash', quantity * 1000)],
    );
    this.move(item, 'SHOP', -quantity);
    for (const serial of serials) this.gone.add(serial);
    this.sales.push({ computer, sold, item, quantity, left: quantity, serials });
  }

  async voidSale(computer: Computer) {
    // Only whole sales of this computer's own, with nothing brought back, of goods that are still
    // counted.
    const sale = this.any(
      this.sales.filter(
        (one) =>
          one.computer === computer &&
          !one.voided &&
          one.left === one.quantity &&
          !this.stopped.has(one.item),
      ),
    );
    if (!sale) return false;
    this.note(`${computer.name}: ${sale.quantity} ${sale.item.name}`);
    await computer.till.voidSale(sale.sold.sale.id);
    sale.voided = true;
    // The pieces lie in the shop again and may be sold or sent back once more.
    for (const serial of sale.serials) this.gone.delete(serial);
    this.move(sale.item, 'SHOP', sale.quantity);
  }

  async takeBack(computer: Computer) {
    // Numbered pieces are left out here; they come back through `voidSale` alone.
    const sale = this.any(
      this.sales.filter(
        (one) =>
          one.computer === computer &&
          !one.voided &&
          one.left > 0 &&
          one.item.kind !== 'serials' &&
          !this.stopped.has(one.item),
      ),
    );
    if (!sale) return false;
    this.note(`${computer.name}: 1 ${sale.item.name}`);
    await computer.till.refund(sale.sold, [1]);
    sale.left -= 1;
    this.move(sale.item, 'SHOP', 1);
  }

  async transfer(computer: Computer) {
    const item = this.any(this.known(computer).filter(({ kind }) => kind !== 'serials'))!;
    // Shuffling the two places draws the direction.
    const [from, to] = this.random.shuffle(PLACES) as [string, string];
    const quantity = Math.min(this.random.whole(1, 8), this.level(computer, item, from));
    if (quantity <= 0) return false;
    this.note(`${computer.name}: ${quantity} ${item.name} ${from}`);
    const { id } = await computer.shop.call('inventory.saveTransfer', {
      from_warehouse_id: this.place(computer, from),
      to_warehouse_id: this.place(computer, to),
      items: [
        { product_id: this.product(computer, item), variant_id: this.variant(computer, item), quantity },
      ],
    });
    await computer.shop.call('inventory.dispatchTransfer', { id });
    // Received at once, so nothing is on its way when the evening compares both places.
    await computer.shop.call('inventory.receiveTransfer', { id });
    this.move(item, from, -quantity);
    this.move(item, to, quantity);
  }

  async count(computer: Computer) {
    const item = this.any(this.known(computer).filter(({ kind }) => kind !== 'serials'))!;
    const place = this.random.pick(PLACES);
    if (this.stopped.has(item)) return false;
    const count = await computer.shop.call('inventory.startCount', {
      kind: 'cycle',
      warehouse_id: this.place(computer, place),
      product_ids: [this.product(computer, item)],
    });
    // The books know of all computers, so the count may show what this one has not heard of yet.
    // One time in three somebody finds a piece more. Where the books are below 0, because two
    // computers sold the same goods, the shelf is counted as empty.
    const counted_quantity = Math.max(0, this.shelf(item, place) + this.random.pick([0, 0, 1]));
    this.note(`${computer.name}: ${counted_quantity} ${item.name} ${place}`);
    // The count was started for the whole product, so only the line of the chosen variant gets a
    // figure.
    await computer.shop.call('inventory.saveCountItems', {
      count_id: count.id,
      items: count.items
        .filter(({ variant_id }) => variant_id === this.variant(computer, item))
        .map(({ id }) => ({ id, counted_quantity })),
    });
    await computer.shop.call('inventory.completeCount', { id: count.id });
    // The time is taken after completing, so that all earlier movements fall before the count.
    this.counted.set(`${item.name}@${place}`, { at: Date.now(), quantity: counted_quantity });
  }

  /** What lies there: what was counted last, and what has moved since. */
  shelf(item: Item, place: string): number {
    if (this.stopped.has(item)) return 0;
    const key = `${item.name}@${place}`;
    // Goods that were never counted start from 0 at time 0, so everything that moved is added.
    const { at, quantity } = this.counted.get(key) ?? { at: 0, quantity: 0 };
    const lines = this.orders.filter((order) => order.place === place).flatMap((order) => order.lines);
    const moved = lines.filter((line) => line.item === item).flatMap(movesOf);
    const others = this.moved.filter((one) => one.key === key);
    // With 7 counted, then 2 sold and 5 received, there are 10. A movement of the same moment as
    // the count is taken to be part of it.
    return tidyQuantity(
      [...moved, ...others].reduce((sum, one) => (one.at > at ? sum + one.quantity : sum), quantity),
    );
  }

  owed(supplier: string): number {
    const lines = this.orders.filter((order) => order.supplier === supplier).flatMap((order) => order.lines);
    const bills = lines.map((line) => {
      // Starts from the corrections, then adds what came and takes off what went, at the price of
      // each.
      const moved = movesOf(line).reduce((sum, one) => sum + one.quantity * one.cost, line.corrected);
      // What came beyond the order was billed once, so its freight is not owed either.
      let left = line.item.kind === 'serials' ? Number.POSITIVE_INFINITY : line.ordered;
      let freight = 0;
      for (const one of line.came.values()) {
        // With 10 ordered and two deliveries of 6 at 60 freight each, the first owes all 60 and
        // the second 4 of 6 parts, which is 40.
        freight += (one.freight * Math.min(left, one.quantity)) / one.quantity;
        left = Math.max(0, left - one.quantity);
      }
      // Tax falls on the goods and their corrections, but not on freight.
      return moved * (1 + line.item.tax / 100) + freight;
    });
    const others = this.billed.filter((bill) => bill.supplier === supplier);
    const sum = [...bills, ...others.map(({ amount }) => amount)].reduce((sum, bill) => sum + bill, 0);
    // Rounded once, after adding up; the services may round earlier, for which `evening` allows
    // some difference.
    return Math.round(sum) - (this.paid.get(supplier) ?? 0);
  }

  /** What was spent on goods with all that was billed for them, and what is unpaid of it. */
  compareReports({ shop, till, name }: Computer) {
    const totalOf = (key: string, column: string) =>
      runReport(shop.ctx(), key, { from: this.from, to: this.day, limit: 10_000 }).totals?.[column] ?? 0;
    const unpaid = totalOf('payables', 'balance_due');
    // Suppliers with a credit are left out, so that it does not lessen what is owed to others.
    const owed = till.value<number>('SELECT TOTAL(balance) FROM suppliers WHERE balance > 0');
    if (unpaid !== owed) this.say(`${name}: ${unpaid} is unpaid, and ${owed} owed`);
    // Deliveries that two computers have booked count once, which the sums here leave out.
    if (this.computers.length > 1) return;
    const lines = this.orders.flatMap(({ lines }) => lines);
    const came = lines.flatMap((line) => [...line.came.values()]);
    const bills = this.billed.reduce((sum, { amount }) => sum + amount, 0);
    // Without tax, unlike in `owed`.
    const goods = lines.flatMap((line) => [
      line.corrected,
      ...movesOf(line).map((one) => one.quantity * one.cost),
    ]);
    const right = [...goods, ...came.map(({ freight }) => freight)].reduce((sum, one) => sum + one, bills);
    const spent = totalOf('purchase_sale', 'spent');
    // Each delivery may be off by one through rounding.
    if (Math.abs(spent - right) > came.length) this.say(`${name}: ${spent} was spent, should be ${right}`);
  }

  /** Once a wrong delivery is taken back, no cost tells of it, but for that of bread that was baked meanwhile. */
  compareCosts({ till, name }: Computer) {
    // Wrong deliveries that nobody has taken back yet; their goods may still cost too much.
    const wrong = this.orders.filter((order) => order.wrong && order.lines[0]!.went.length === 0);
    const costly = [this.bread, ...wrong.map(({ lines }) => lines[0]!.item)];
    for (const item of this.items.filter((one) => !one.of && !costly.includes(one))) {
      const cost = till.value<number>('SELECT cost_price FROM products WHERE name = ?', item.name);
      // The limit is 4500. Orders pay at most 600 a piece, so a cost above it can only stem from
      // the wrong price.
      if (cost > WRONG_PRICE / 20) this.say(`${name}: ${item.name} costs ${cost}`);
    }
  }

  async step() {
    // How often an action is drawn against the others: the weights add up to 43, so 6 of 43 steps
    // are sales. The keys have to be names of methods here that take a computer.
    const steps = {
      order: 3,
      receive: 5,
      enterWrongly: 1,
      takeBackWrong: 2,
      sendBack: 2,
      pay: 2,
      voidPayment: 1,
      cancel: 1,
      priceFile: 1,
      sell: 6,
      voidSale: 1,
      takeBack: 1,
      transfer: 1,
      count: 1,
      productFile: 1,
      stopCounting: 1,
      correctPrice: 2,
      carrierBill: 1,
      changeSupplier: 1,
      closeOrder: 1,
      planBatch: 2,
      beginBatch: 2,
      bringFlourBack: 1,
      completeBatch: 2,
      openBatchAgain: 1,
    } as const;
    const name = this.any(
      Object.entries(steps).flatMap(([key, times]) => Array<keyof typeof steps>(times).fill(key as 'order')),
    )!;
    const computer = this.any(this.computers)!;
    this.log.push(`${this.day} ${name}`);
    try {
      // An action that returned false is not counted as done, which matters to tests that ask what
      // has happened.
      if ((await this[name](computer)) !== false) this.happened(name);
    } catch (error) {
      // A refusal belongs to the game and is counted under its own name. Other errors end the run,
      // with the line of the log that led to them.
      throwUnlessRefused(error, this.log.at(-1));
      this.note(`refused: ${(error as Error).message}`);
      this.happened(`refused ${name}`);
    }
    // Now and then a computer syncs by itself during the day, so the others may know part of its
    // work before the evening.
    if (this.chance(0.05)) await computer.shop.app.sync.runOnce();
  }

  override async evening(n: number, { days, syncs = () => true }: Days) {
    // While they are apart, no computer knows everything and a comparison would fail. The last
    // evening is compared in any case.
    if (!syncs(n) && n < days - 1) return;
    await this.business.settle();
    for (const computer of this.computers) {
      const { shop, till, name } = computer;
      for (const item of this.items)
        for (const place of PLACES) {
          const level = this.level(computer, item, place);
          // Stock has to match exactly, whereas money below may differ by rounding.
          if (level !== this.shelf(item, place))
            this.say(`${name}: ${item.name} ${place}: ${level}, should be ${this.shelf(item, place)}`);
        }
      for (const supplier of ['Mill', 'Farm']) {
        const balance = till.value<number>('SELECT balance FROM suppliers WHERE name = ?', supplier);
        // Allows 3 per order, wrong ones included.
        if (Math.abs(balance - this.owed(supplier)) > this.orders.length * 3)
          this.say(`${name}: ${supplier} is owed ${balance}, should be ${this.owed(supplier)}`);
      }
      this.compareReports(computer);
      this.compareCosts(computer);
      for (const wrong of findInconsistencies(shop.db)) this.say(`${name}: ${wrong}`);
      for (const loose of looseBatches(shop.db)) this.say(`${name}: ${JSON.stringify(loose)}`);
      for (const item of this.items.filter(({ kind }) => kind === 'serials')) {
        const numbers = till.value<number>(
          `SELECT COUNT(*) FROM product_serials WHERE product_id = ? AND status = 'in_stock' AND deleted_at IS NULL`,
          this.product(computer, item),
        );
        // Each numbered piece in stock is one unit of the level, over both places together.
        const level = PLACES.reduce((sum, place) => sum + this.level(computer, item, place), 0);
        if (numbers !== level) this.say(`${name}: ${numbers} numbers for ${level} ${item.name}`);
      }
    }
    const [first, ...others] = this.computers;
    for (const other of others)
      for (const item of this.items) {
        // Two computers may have worked out an average cost in a different order, so 1 and a
        // hundredth may lie between them: 4 at a cost of 300.
        const costs = [first!, other].map((one) =>
          one.till.value<number>(
            `SELECT cost_price FROM ${item.of ? 'product_variants' : 'products'} WHERE name = ?`,
            item.name,
          ),
        );
        if (Math.abs(costs[0]! - costs[1]!) > 1 + costs[0]! / 100) this.say(`${item.name} costs ${costs}`);
      }
  }
}

const sumOf = (all: readonly { quantity: number }[]) => all.reduce((sum, { quantity }) => sum + quantity, 0);

/** No more arrives than was ordered, and no more goes back than arrived: the last were too many. */
function movesOf({ item, ordered, came, went }: OrderLine): Moved[] {
  // Takes off what is over `most`, from the last entry backwards, by adding opposite entries
  // instead of shortening the given ones. With 10 ordered, 6 at 100 and then 6 at 120, it adds 2
  // less at 120. These entries bear the time of the last one, when it became too many, so a count
  // made before that is not disturbed.
  const capped = (all: Moved[], most: number) => {
    const moves = [...all];
    let over = sumOf(all) - most;
    for (const one of all.toReversed()) {
      if (over <= 0) break;
      const quantity = Math.min(over, one.quantity);
      moves.push({ ...one, at: all.at(-1)!.at, quantity: -quantity });
      over -= quantity;
    }
    return moves;
  };
  // Pieces with other numbers are other pieces.
  const arrived = item.kind === 'serials' ? [...came.values()] : capped([...came.values()], ordered);
  // Returns count against what arrived. If 10 arrived and 12 went back, this gives 12 less and 2
  // more again.
  return [...arrived, ...capped(went, sumOf(arrived)).map((one) => ({ ...one, quantity: -one.quantity }))];
}

/** What so many pieces were billed at on average that go back now. */
function billedOf(line: OrderLine, quantity: number): number {
  const left = leftOf(line);
  // Tries the return and takes it off again: the difference between the two states shows from
  // which deliveries the pieces come. With 10 at 100, then 4 at 120, sending back 6 takes 4 and 2,
  // so 680 for 6 pieces. Nothing awaits in between, so no other code sees the trial entry.
  line.went.push({ at: Date.now(), quantity, cost: 0 });
  const after = leftOf(line);
  line.went.pop();
  return (
    [...line.came.values()].reduce(
      (sum, one) => sum + (left.get(one)! - after.get(one)!) * one.right_cost,
      0,
    ) / quantity
  );
}

/** What is there of each delivery: goods go back from the latest that had come by then. */
function leftOf({ came, went }: OrderLine): Map<Moved, number> {
  // The deliveries themselves are the keys, so callers have to ask with the same objects that lie
  // in `came`.
  const left = new Map<Moved, number>([...came.values()].map((one) => [one, one.quantity]));
  // Somebody else may have booked a delivery again after some of it had gone back.
  const first = Math.min(...[...came.values()].map(({ at }) => at));
  for (const back of went) {
    let { quantity } = back;
    // A return takes from deliveries that had come by then, or from the earliest if it seems to
    // precede them all.
    const before = [...came.values()]
      .filter(({ at }) => at <= Math.max(back.at, first))
      .toSorted((a, b) => b.at - a.at);
    for (const one of before) {
      // Of 5 and then 3 delivered, a return of 4 takes the 3 and one of the 5. What no delivery
      // can cover is dropped, so nothing falls below 0.
      const part = Math.min(quantity, left.get(one)!);
      left.set(one, left.get(one)! - part);
      quantity -= part;
    }
  }
  return left;
}
