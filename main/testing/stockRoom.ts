/*
 * Puts a shop with two warehouses through a seeded run of random stock movements and checks its
 * database against a small model held in memory. Trade opens the shop, draws one act at a time by
 * method name and runs check after it, stopping at the first problem. An act works out from the
 * model whether the goods suffice, makes the call, and changes the model once the call has gone
 * through. It returns false when there was nothing to act on. Levels, pieces and the lists of open
 * sales, orders, transfers and issues are shared by the acts, so one act supplies what a later one
 * draws on.
 */
import { tidyQuantity } from '../../shared/quantity.ts';
import { randomFrom } from '../../shared/testing/random.ts';
import { INVENTORY_AT_COST } from '../services/inventory/stockValue.ts';
import { deductStock, type StockedProduct } from '../services/sales/stock.ts';
import { updateSettings } from '../services/settings/settings.ts';
import { buyerOf } from './buyer.ts';
import { findInconsistencies } from './consistency.ts';
import { openShop, type Shop, type ShopOptions } from './shop.ts';
import { type Goods, type Till, tillOf } from './till.ts';

type Kind = 'batches' | 'serials' | 'plain' | 'loose';
/**
 * The label tells variants of one product apart, as with Paint Red and Paint Blue, and keys the
 * levels; the name is the same for both of them.
 */
type Item = Goods & { kind: Kind; variant_id: number | null; label: string };
/**
 * For each line, left and serials are what the buyer still has. A sale with returned set is no
 * longer picked for voiding.
 */
type Sold = {
  id: number;
  lines: { id: number; item: Item; left: number; serials: string[] }[];
  voided?: boolean;
  returned?: boolean;
};
type Ordered = Awaited<ReturnType<ReturnType<typeof buyerOf>['order']>>;
/**
 * Here left is the quantity still to be delivered, and came is what was delivered and not yet sent
 * back under this order.
 */
type Open = { order: Ordered; item: Item; left: number; came: number };
type OnTheWay = {
  id: number;
  line: number;
  item: Item;
  from: number;
  to: number;
  quantity: number;
  serials: string[];
};
/**
 * As long as received is undefined the issue waits for a signature. Goods issued for use get it at
 * once, so signIssue passes them by.
 */
type Issued = OnTheWay & { received?: number; used?: boolean };

/** One shop and its store buying, selling and moving tracked goods at random, beside plain sums. */
export class StockRoom {
  readonly shop: Shop;
  readonly till: Till;
  readonly random;
  /**
   * The last entry belongs to the act now running: note adds to it and rounding reads it.
   */
  readonly log: string[] = [];
  readonly done = new Map<string, number>();
  readonly problems: string[] = [];
  items: Item[] = [];
  store = 0;
  supplier = 0;
  mayOversell = false;
  /**
   * Expected stock by label and place. A missing key counts as 0, and a value falls below zero
   * when more was sold than there was.
   */
  levels = new Map<string, number>();
  /** Where each numbered piece lies; 0 when it is gone. */
  pieces = new Map<string, { item: Item; place: number }>();
  sales: Sold[] = [];
  sets: (Goods & { parts: Record<string, number> })[] = [];
  /**
   * The quantities in parts are those of one set, so a return multiplies them by the number of
   * sets.
   */
  soldSets: {
    id: number;
    line: number;
    left: number;
    returned?: boolean;
    parts: { item: Item; quantity: number }[];
  }[] = [];
  /**
   * Delivered orders stay in the list, because sendBack still picks from them.
   */
  orders: Open[] = [];
  transfers: OnTheWay[] = [];
  issues: Issued[] = [];
  /** What came in by the batch in the last step, and where. */
  arrived = '';
  /**
   * The gap between stock value and ledger after the previous check, against which the next gap is
   * measured.
   */
  drift = 0;
  /**
   * Raised before use, so the first piece is N1 and no number is given twice, whatever the goods.
   */
  serial = 0;

  constructor(seed: number, type: ShopOptions['type'] = 'supermarket') {
    this.random = randomFrom(seed);
    this.shop = openShop({
      type,
      modules: ['serials', 'inventory', 'warehouse', 'purchasing', 'suppliers', 'accounting'],
    });
    this.till = tillOf(this.shop);
  }

  /**
   * An empty list gives undefined, which callers take as nothing to do. Those that add an
   * exclamation mark rely on a list that is filled.
   */
  any = <T>(values: readonly T[]): T | undefined => values[this.random.whole(0, values.length - 1)];
  key = (item: Item, place: number) => `${item.label}@${place}`;
  level = (item: Item, place = this.shop.warehouseId) => this.levels.get(this.key(item, place)) ?? 0;
  /**
   * A negative quantity takes goods away. Nothing stops the sum at zero, since overselling has to
   * show as a negative level.
   */
  put = (item: Item, place: number, quantity: number) =>
    this.levels.set(this.key(item, place), tidyQuantity(this.level(item, place) + quantity));
  /**
   * Pieces come in the order in which they first arrived, so callers that slice from the front
   * pick the same ones in a repeated run.
   */
  piecesAt = (item: Item, place: number) =>
    [...this.pieces]
      .filter(([, piece]) => piece.item === item && piece.place === place)
      .map(([number]) => number);
  places = () => [this.shop.warehouseId, this.store] as const;
  /**
   * Loose goods move in quarters: with most at 6, a whole number from 1 to 24 is divided by 4,
   * giving 0.25 to 6.
   */
  some = (item: Item, most: number) =>
    item.kind === 'loose' ? this.random.whole(1, most * 4) / 4 : this.random.whole(1, most);

  /**
   * Shifts, supplier and second warehouse come before the goods. Stock starts at zero throughout,
   * which is why the model can start with an empty map.
   */
  async open() {
    const { shop, till } = this;
    await till.openShifts(['owner']);
    this.supplier = await buyerOf(shop).supplier();
    await shop.call('inventory.saveWarehouse', {
      code: 'BACK',
      name: 'Back',
      branch_id: shop.branchId,
      purpose: 'store',
    });
    this.store = till.value(`SELECT id FROM warehouses WHERE code = 'BACK'`);
    const kilo = (await shop.call('units.list')).find((unit) => unit.allow_decimal)!.id;
    const add = (goods: Goods, kind: Kind, variant_id: number | null = null, label = goods.name) =>
      this.items.push({ ...goods, kind, variant_id, label });
    const fields = { opening_stock: 0, selling_price: 5000, cost_price: 1000 };
    add(await till.product({ ...fields, name: 'Milk', track_batches: true, track_expiry: true }), 'batches');
    add(await till.product({ ...fields, name: 'Glue', track_batches: true }), 'batches');
    // Paint itself isn't added to the items; only its two variants are, each with a label of its
    // own.
    const paint = await till.product({ ...fields, name: 'Paint', track_batches: true });
    for (const name of ['Red', 'Blue'])
      add(paint, 'batches', await till.variant(paint, name, { opening_stock: 0 }), `Paint ${name}`);
    add(await till.product({ ...fields, name: 'Phone', track_serials: true }), 'serials');
    const shirt = await till.product({ ...fields, name: 'Shirt' });
    for (const name of ['S', 'M'])
      add(shirt, 'plain', await till.variant(shirt, name, { opening_stock: 0 }), `Shirt ${name}`);
    add(await till.product({ ...fields, name: 'Rice', unit_id: kilo }), 'loose');
    add(await till.product({ ...fields, name: 'Oil', unit_id: kilo, track_batches: true }), 'loose');
    // Looks up by label, so a set can only name goods that were added above.
    const id = (name: string) => this.items.find((item) => item.label === name)!.id;
    // The part names double as labels: sellSet finds the items by them again when it works out
    // what a set uses up.
    for (const [name, product_type, parts] of [
      ['Hamper', 'bundle', { Milk: 2, Glue: 1 }],
      ['Soup', 'composite', { Milk: 1, Rice: 0.25, Oil: 0.5 }],
    ] as const) {
      const bundle_items = Object.entries(parts).map(([part, quantity]) => ({
        component_product_id: id(part),
        quantity,
      }));
      this.sets.push({ ...(await till.product({ ...fields, name, product_type, bundle_items })), parts });
    }
  }

  oversell(on: boolean) {
    // The setting is written only when it changes, so mayOversell has to agree with what the shop
    // holds from the start.
    if (on !== this.mayOversell) updateSettings(this.shop.ctx(), { pos: { allow_negative_stock: on } });
    this.mayOversell = on;
  }

  /** Refused exactly where goods are missing. */
  async expectRefusal(short: boolean, what: string, act: () => Promise<unknown>): Promise<boolean> {
    try {
      await act();
    } catch (error) {
      const { code, message } = error as { code?: string; message: string };
      // Any other error is passed on to trade, which records it as a problem.
      if (code !== 'insufficient_stock') throw error;
      if (!short) this.say(`${what} was refused: ${message}`);
      // False tells the caller that no goods moved, so it must leave the model as it is, whether
      // or not the refusal was expected.
      return false;
    }
    if (short) this.say(`${what} went through without goods`);
    return true;
  }

  async sell() {
    const { shop, till } = this;
    const here = shop.warehouseId;
    this.oversell(this.random.draw() < 0.35);
    const item = this.any(this.items)!;
    const quantity = this.some(item, 6);
    // The pieces are chosen before the sale, because the line has to name them.
    const serials = item.kind === 'serials' ? this.piecesAt(item, here).slice(0, quantity) : [];
    // Too few numbered pieces end the act before any sale is tried, so these goods aren't oversold
    // here even when the setting allows it.
    if (item.kind === 'serials' && serials.length < quantity) return false;
    const line = till.line(item, quantity, { variant_id: item.variant_id, serials });
    // Has to be worked out before the sale, while the model still shows the stock that the shop
    // will look at.
    const short = !this.mayOversell && this.level(item) < quantity;
    let sale: Awaited<ReturnType<Till['sell']>> | undefined;
    this.note(`${quantity} ${item.label}${this.mayOversell ? ' (may oversell)' : ''}`);
    const sold = await this.expectRefusal(short, `A sale of ${quantity} ${item.label}`, async () => {
      // Paid exactly in cash: 0.75 at 5000 makes 3750. Rounding keeps the amount whole for quarter
      // quantities.
      sale = await till.sell([line], [till.pay('cash', Math.round(quantity * item.selling_price))]);
    });
    if (!sold || !sale) return;
    // Reached only after a sale that went through, so the model and the shop move together.
    this.put(item, here, -quantity);
    for (const number of serials) this.pieces.get(number)!.place = 0;
    this.sales.push({ id: sale.sale.id, lines: [{ id: sale.items[0]!.id, item, left: quantity, serials }] });
  }

  async sellSet() {
    const { till } = this;
    this.oversell(this.random.draw() < 0.35);
    const set = this.any(this.sets)!;
    const quantity = this.random.whole(1, 3);
    // Two of Soup need 2 Milk, 0.5 Rice and 1 Oil.
    const parts = Object.entries(set.parts).map(([name, each]) => ({
      item: this.items.find((item) => item.label === name)!,
      quantity: each * quantity,
    }));
    // One part that falls short is enough for the whole sale to be refused.
    const short = !this.mayOversell && parts.some((part) => this.level(part.item) < part.quantity);
    this.note(`${quantity} ${set.name}`);
    let sale: Awaited<ReturnType<Till['sell']>> | undefined;
    await this.expectRefusal(short, `A sale of ${quantity} ${set.name}`, async () => {
      sale = await till.sell([till.line(set, quantity)], [till.pay('cash', quantity * set.selling_price)]);
    });
    if (!sale) return;
    for (const part of parts) this.put(part.item, this.shop.warehouseId, -part.quantity);
    // Part quantities are divided by the number of sets again, because later returns may cover
    // just some of them.
    this.soldSets.push({
      id: sale.sale.id,
      line: sale.items[0]!.id,
      left: quantity,
      parts: parts.map((part) => ({ ...part, quantity: part.quantity / quantity })),
    });
  }

  async takeSetBack() {
    const sold = this.any(this.soldSets.filter(({ left }) => left > 0));
    if (!sold) return false;
    // A void undoes the whole sale, so it is drawn only while none of its sets has come back.
    const whole = !sold.returned && this.random.draw() < 0.4;
    const quantity = whole ? sold.left : this.random.whole(1, sold.left);
    this.note(`${quantity}${whole ? ' voided' : ''}`);
    if (whole) await this.till.voidSale(sold.id);
    else
      await this.shop.call('sales.refund', {
        sale_id: sold.id,
        items: [{ sale_item_id: sold.line, quantity }],
        reason: 'Not wanted',
        authorized_by: this.till.personId('owner'),
      });
    // After a void this reaches 0, which keeps the sale from being picked again.
    sold.left -= quantity;
    sold.returned = true;
    for (const part of sold.parts) this.put(part.item, this.shop.warehouseId, part.quantity * quantity);
  }

  async takeBack() {
    const sale = this.any(this.sales.filter((one) => !one.voided && one.lines.some(({ left }) => left > 0)));
    if (!sale) return false;
    const line = sale.lines[0]!;
    // A draw above what is left takes back all of it: with 2 left, a draw of 5 refunds 2.
    const quantity = Math.min(line.left, this.some(line.item, 6));
    // For goods without numbers the slice is empty, and the refund names no pieces.
    const serials = line.serials.slice(0, line.item.kind === 'serials' ? quantity : 0);
    this.note(`${quantity} ${line.item.label} of ${line.left}`);
    await this.shop.call('sales.refund', {
      sale_id: sale.id,
      items: [{ sale_item_id: line.id, quantity, serials }],
      reason: 'Not wanted',
      authorized_by: this.till.personId('owner'),
    });
    line.left = tidyQuantity(line.left - quantity);
    // The returned pieces leave the sale, so a later refund names others.
    line.serials = line.serials.slice(serials.length);
    sale.returned = true;
    this.put(line.item, this.shop.warehouseId, quantity);
    for (const number of serials) this.pieces.get(number)!.place = this.shop.warehouseId;
  }

  async voidSale() {
    // Sales with a refund are left out, so what is left on each line is the full quantity sold and
    // the void puts all of it back.
    const sale = this.any(this.sales.filter((one) => !one.voided && !one.returned));
    if (!sale) return false;
    this.note(`${sale.lines[0]!.left} ${sale.lines[0]!.item.label}`);
    await this.till.voidSale(sale.id);
    sale.voided = true;
    for (const { item, left, serials } of sale.lines) {
      this.put(item, this.shop.warehouseId, left);
      for (const number of serials) this.pieces.get(number)!.place = this.shop.warehouseId;
    }
  }

  async order() {
    const item = this.any(this.items)!;
    const quantity = this.some(item, 12);
    // Costs run from 800 to 1400 in hundreds, around the opening cost of 1000, so deliveries shift
    // the average cost.
    const unit_cost = this.random.whole(8, 14) * 100;
    this.note(`${quantity} ${item.label} at ${unit_cost}`);
    const warehouse_id = this.random.draw() < 0.75 ? this.shop.warehouseId : this.store;
    const order = await buyerOf(this.shop).order(
      [{ product_id: item.id, variant_id: item.variant_id, quantity, unit_cost }],
      { supplier_id: this.supplier, warehouse_id },
    );
    this.orders.push({ order, item, left: quantity, came: 0 });
    // A first delivery follows at once, though it may be partial; the rest waits for a later
    // deliver.
    await this.deliver(this.orders.at(-1));
  }

  /**
   * Without an argument, as trade calls it, an order with goods still to come is drawn; order
   * passes its own new one.
   */
  async deliver(open = this.any(this.orders.filter(({ left }) => left > 0))) {
    if (!open) return false;
    const { item, order } = open;
    const quantity = this.random.draw() < 0.5 ? open.left : Math.min(open.left, this.some(item, 12));
    const serials =
      item.kind === 'serials' ? Array.from({ length: quantity }, () => `N${++this.serial}`) : null;
    // Oil is of the loose kind but is tracked by batch as well, hence the extra test. With three
    // numbers to draw from, deliveries often meet a batch number that was used before.
    const batch_no =
      item.kind === 'batches' || item.label === 'Oil' ? this.random.pick(['A', 'B', 'C']) : null;
    this.note(`${quantity} ${item.label} ${batch_no ?? ''} to ${order.warehouse_id}`);
    await buyerOf(this.shop).receive(order, [
      { quantity, batch_no, expiry_date: item.label === 'Milk' ? '2999-01-01' : null, serials },
    ]);
    open.left = tidyQuantity(open.left - quantity);
    open.came = tidyQuantity(open.came + quantity);
    this.put(item, order.warehouse_id, quantity);
    // Tells check where to compare the sum of the batches after this step.
    this.arrived = this.key(item, order.warehouse_id);
    for (const number of serials ?? []) this.pieces.set(number, { item, place: order.warehouse_id });
  }

  async sendBack() {
    const open = this.any(this.orders.filter(({ came }) => came > 0));
    if (!open) return false;
    const { item, order } = open;
    const place = order.warehouse_id;
    const quantity = Math.min(open.came, this.some(item, 6));
    // The pieces are any of these goods at that place, not necessarily those of this order. There
    // may be fewer than the quantity, and then the level is short too and a refusal is expected.
    const serials = item.kind === 'serials' ? this.piecesAt(item, place).slice(0, quantity) : undefined;
    const named = this.random.draw() < 0.6;
    this.note(`${quantity} ${item.label} from ${place}`);
    // Being short counts here whatever the oversell setting says: a return of more than the place
    // holds has to be refused.
    const went = await this.expectRefusal(
      this.level(item, place) < quantity,
      'A return to the supplier',
      () =>
        this.shop.call('purchasing.returnToSupplier', {
          supplier_id: this.supplier,
          purchase_order_id: named ? order.id : null,
          warehouse_id: place,
          reason: 'Crushed',
          items: [
            {
              product_id: item.id,
              variant_id: item.variant_id,
              quantity,
              unit_cost: 900,
              ...(serials && { serials }),
            },
          ],
        }),
    );
    if (!went) return;
    // A return that names no order leaves its count alone, so the same order can be drawn again
    // for the full quantity.
    if (named) open.came = tidyQuantity(open.came - quantity);
    this.put(item, place, -quantity);
    for (const number of serials ?? []) this.pieces.get(number)!.place = 0;
  }

  /** Whether all that lies there is in stock, so that somebody may find any number of it. */
  holdsOnlyStock(_place: number): boolean {
    return true;
  }

  async adjust() {
    // Switched off so that an adjustment that ends below zero has to be refused.
    this.oversell(false);
    const item = this.any(this.items)!;
    const place = this.any(this.places())!;
    const set_to = this.random.draw() < 0.3 && this.holdsOnlyStock(place);
    const reason = set_to
      ? 'adjustment'
      : this.random.pick(['adjustment', 'damage', 'expiry', 'adjustment'] as const);
    let quantity = this.some(item, 5);
    if (item.kind === 'serials') return false;
    // Damage and expiry always take goods away, while a plain adjustment goes either way. An exact
    // quantity stays positive.
    if (!set_to && (reason !== 'adjustment' || this.random.draw() < 0.5)) quantity = -quantity;
    const held = this.level(item, place);
    // Setting 5 where 3 are held is a change of 2; where the level is -2 it is a change of 7.
    const change = set_to ? tidyQuantity(quantity - held) : quantity;
    if (change === 0) return false;
    this.note(`${set_to ? '=' : ''}${quantity} ${item.label} ${reason} at ${place}`);
    // Judged by the result: taking 3 from 2 is refused, and so is adding 1 to a level of -2, which
    // would still be below zero.
    const went = await this.expectRefusal(held + change < 0, `An adjustment of ${change} ${item.label}`, () =>
      this.shop.call('inventory.adjust', {
        product_id: item.id,
        variant_id: item.variant_id,
        warehouse_id: place,
        quantity,
        set_to,
        reason,
      }),
    );
    if (!went) return;
    this.put(item, place, change);
  }

  /** Batch by batch, as somebody corrects the list of batches. */
  async correctBatch() {
    this.oversell(false);
    // Read from the database, because the model keeps totals and knows nothing of single batches.
    const batch = this.any(
      this.shop.db
        .prepare<{
          id: number;
          product_id: number;
          variant_id: number | null;
          warehouse_id: number;
          quantity: number;
          batch_no: string;
          expiry_date: string | null;
          cost_price: number;
        }>('SELECT * FROM product_batches WHERE deleted_at IS NULL')
        .all(),
    );
    if (!batch) return false;
    const item = this.items.find(
      (one) => one.id === batch.product_id && one.variant_id === batch.variant_id,
    )!;
    const quantity = this.random.whole(0, 8);
    // Measured against the batch and not the level: raising a batch from 3 to 8 adds 5 to whatever
    // the level is.
    const change = tidyQuantity(quantity - batch.quantity);
    this.note(
      `${item.label} ${batch.batch_no} at ${batch.warehouse_id} from ${batch.quantity} to ${quantity}`,
    );
    // Also where more was sold than there was: what is in a batch can be taken out of it.
    await this.shop.call('products.saveBatch', {
      id: batch.id,
      product_id: item.id,
      batch_no: batch.batch_no,
      expiry_date: batch.expiry_date,
      cost_price: batch.cost_price,
      quantity,
    });
    this.put(item, batch.warehouse_id, change);
  }

  async send() {
    const item = this.any(this.items)!;
    // The shuffled pair decides the direction, so goods travel both ways between shop and store.
    const [from, to] = this.random.shuffle(this.places()) as [number, number];
    const quantity = this.some(item, 6);
    const serials = item.kind === 'serials' ? this.piecesAt(item, from).slice(0, quantity) : [];
    this.note(`${quantity} ${item.label} from ${from}`);
    // Saving moves nothing yet. The goods leave with the dispatch below, which is the call that
    // may be refused.
    const transfer = await this.shop.call('inventory.saveTransfer', {
      from_warehouse_id: from,
      to_warehouse_id: to,
      items: [{ product_id: item.id, variant_id: item.variant_id, quantity, serials }],
    });
    const went = await this.expectRefusal(
      this.level(item, from) < quantity,
      `A transfer of ${quantity} ${item.label}`,
      () => this.shop.call('inventory.dispatchTransfer', { id: transfer.id }),
    );
    if (!went) return;
    this.put(item, from, -quantity);
    // Pieces on their way lie nowhere, so no other act can pick them until they are received.
    for (const number of serials) this.pieces.get(number)!.place = 0;
    this.transfers.push({ id: transfer.id, line: transfer.items[0]!.id, item, from, to, quantity, serials });
  }

  async receive() {
    // The oldest transfer comes first and leaves the list at once, so each is received a single
    // time.
    const transfer = this.transfers.shift();
    if (!transfer) return false;
    const { item, to, serials } = transfer;
    // Mostly all of it arrives. Otherwise goods without numbers may even exceed what was sent by
    // one: for 4 sent, 0 to 5 are drawn. Numbered goods stop at the number sent.
    const quantity =
      this.random.draw() < 0.7
        ? transfer.quantity
        : this.random.whole(0, Math.floor(transfer.quantity) + (serials.length ? 0 : 1));
    this.note(`${quantity} of ${transfer.quantity} ${item.label} at ${to}`);
    await this.shop.call('inventory.receiveTransfer', {
      id: transfer.id,
      received: [{ item_id: transfer.line, quantity }],
    });
    this.put(item, to, quantity);
    this.arrived = this.key(item, to);
    // Pieces that didn't arrive keep place 0 and count as gone.
    for (const number of serials.slice(0, quantity)) this.pieces.get(number)!.place = to;
  }

  async issue() {
    const item = this.any(this.items)!;
    const from = this.store;
    const used = this.random.draw() < 0.4;
    // Cut to what the store holds, with a negative level read as 0, so no refusal is expected and
    // the calls below aren't wrapped.
    const quantity = Math.min(this.some(item, 6), Math.max(this.level(item, from), 0));
    if (quantity <= 0) return false;
    const serials = item.kind === 'serials' ? this.piecesAt(item, from).slice(0, quantity) : [];
    this.note(`${quantity} ${item.label}${used ? ' for use' : ''}`);
    const issue = await this.shop.call('stockIssues.save', {
      purpose: used ? 'processing' : 'sales',
      from_warehouse_id: from,
      to_warehouse_id: used ? null : this.shop.warehouseId,
      department: used ? 'Kitchen' : null,
      items: [{ product_id: item.id, variant_id: item.variant_id, quantity }],
    });
    const line = issue.items[0]!.id;
    await this.shop.call('stockIssues.issue', {
      id: issue.id,
      lines: [{ item_id: line, quantity, serials }],
    });
    this.put(item, from, -quantity);
    for (const number of serials) this.pieces.get(number)!.place = 0;
    // Goods for use count as received in full, which lets returnIssue bring back the unused part
    // without a signature.
    this.issues.push({
      id: issue.id,
      line,
      item,
      from,
      to: this.shop.warehouseId,
      quantity,
      serials,
      used,
      ...(used && { received: quantity }),
    });
  }

  async signIssue() {
    // Takes the oldest issue that isn't signed yet.
    const issue = this.issues.find(({ received }) => received === undefined);
    if (!issue) return false;
    const quantity =
      this.random.draw() < 0.7 ? issue.quantity : this.random.whole(0, Math.floor(issue.quantity));
    this.note(`${quantity} of ${issue.quantity} ${issue.item.label}`);
    await this.shop.call('stockIssues.receive', {
      id: issue.id,
      lines: [{ item_id: issue.line, quantity }],
      note: 'Short',
    });
    issue.received = quantity;
    this.put(issue.item, issue.to, quantity);
    this.arrived = this.key(issue.item, issue.to);
    // Pieces beyond the signed quantity drop out of the issue and keep place 0.
    issue.serials = issue.serials.slice(0, quantity);
    for (const number of issue.serials) this.pieces.get(number)!.place = issue.to;
  }

  async returnIssue() {
    // Unsigned issues read as 0 received and are left out, and so are numbered goods.
    const issue = this.any(
      this.issues.filter(({ received = 0, item }) => received > 0 && item.kind !== 'serials'),
    );
    if (!issue) return false;
    const quantity = Math.min(issue.received!, this.some(issue.item, 6));
    const { item } = issue;
    this.note(`${quantity} ${item.label}${issue.used ? ' unused' : ''}`);
    // Only goods issued to the shop must still be there to go back. Those for use were never added
    // to the shop's level, so its stock says nothing about them.
    const went = await this.expectRefusal(
      !this.mayOversell && !issue.used && this.level(item, issue.to) < quantity,
      `A return of ${quantity} ${item.label} to the store`,
      () =>
        this.shop.call('stockIssues.returnToStore', {
          id: issue.id,
          lines: [{ item_id: issue.line, quantity }],
        }),
    );
    if (!went) return;
    issue.received = tidyQuantity(issue.received! - quantity);
    // Both levels change for goods from the shop; for unused ones only the store gains.
    if (!issue.used) this.put(item, issue.to, -quantity);
    this.put(item, issue.from, quantity);
  }

  async count() {
    const item = this.any(this.items.filter(({ kind }) => kind !== 'serials'))!;
    const place = this.any(this.places())!;
    const count = await this.shop.call('inventory.startCount', {
      kind: 'cycle',
      warehouse_id: place,
      product_ids: [item.id],
    });
    // The count is by product, so its lines can cover several variants. Lines that match none of
    // the items are dropped.
    const lines = count.items
      .map((line) => {
        const goods = this.items.find((one) => one.id === item.id && one.variant_id === line.variant_id);
        // The counted number is the level, or 0 if that is negative, plus 0, 0, 1 or 2, so about
        // half the lines find no surplus.
        return {
          line,
          goods,
          counted: Math.max(0, goods ? this.level(goods, place) : 0) + this.random.pick([0, 0, 1, 2]),
        };
      })
      .filter(({ goods }) => goods);
    this.note(`${item.name} at ${place}: ${lines.map(({ counted }) => counted)}`);
    if (lines.length === 0) return false;
    await this.shop.call('inventory.saveCountItems', {
      count_id: count.id,
      items: lines.map(({ line, counted }) => ({ id: line.id, counted_quantity: counted })),
    });
    await this.shop.call('inventory.completeCount', { id: count.id });
    // The count replaces the level: from -3 to a counted 1 the change is 4.
    for (const { goods, counted } of lines) this.put(goods!, place, counted - this.level(goods!, place));
  }

  note(text: string) {
    // Needs an entry to add to, which trade pushes before it calls the act.
    this.log[this.log.length - 1] += ` ${text}`;
  }

  say(text: string) {
    this.problems.push(text);
  }

  check() {
    const { till, shop } = this;
    const ctx = shop.ctx();
    for (const item of this.items)
      for (const place of this.places()) {
        const should = this.level(item, place);
        const where = `${item.label} at ${place}`;
        // Goods without a variant are stored under 0 in this table, whereas the batches below hold
        // null and need IS to match it. TOTAL gives 0 when there are no rows.
        const level = till.value(
          'SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = ? AND variant_id = ? AND warehouse_id = ?',
          item.id,
          item.variant_id ?? 0,
          place,
        );
        if (level !== should) this.say(`${where}: ${level}, should be ${should}`);
        if (item.kind === 'batches' || item.label === 'Oil') {
          const batches = till.value(
            'SELECT ROUND(TOTAL(quantity), 6) FROM product_batches WHERE product_id = ? AND variant_id IS ? AND warehouse_id = ? AND deleted_at IS NULL',
            item.id,
            item.variant_id,
            place,
          );
          // Batches are compared only where the last step brought goods in. When the level is
          // still negative after that, they should hold nothing.
          if (this.arrived === this.key(item, place) && batches !== Math.max(0, should))
            this.say(`${where}: batches hold ${batches}, should be ${should}`);
        }
        if (item.kind === 'serials' && should >= 0) {
          const numbers = till.value(
            `SELECT COUNT(*) FROM product_serials WHERE product_id = ? AND warehouse_id = ? AND status = 'in_stock'`,
            item.id,
            place,
          );
          if (numbers !== should) this.say(`${where}: ${numbers} numbers, should be ${should}`);
        }
        if (should > 0) {
          // Tries to sell the entire level and then throws this marker to leave the transaction,
          // so the trial isn't kept. Comparing by identity tells a trial that worked from a real
          // failure.
          const undo = new Error('undo');
          const product = shop.db
            .prepare<StockedProduct>('SELECT * FROM products WHERE id = ?')
            .get(item.id)!;
          try {
            shop.db.transaction(() => {
              deductStock(
                ctx,
                product,
                { name: item.name, quantity: should, variant_id: item.variant_id, cost_price: 0 },
                { id: 0, receiptNo: 'X', warehouseId: place, allowNegative: false },
              );
              throw undo;
            });
          } catch (error) {
            if (error !== undo) this.say(`${where}: can't sell the ${should}: ${(error as Error).message}`);
          }
        }
      }
    const drift = till.value(
      `SELECT ROUND(${INVENTORY_AT_COST} - (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1200'))`,
    );
    // The change since the last check counts, not the gap itself, so small roundings from earlier
    // steps don't add up to a false alarm.
    if (Math.abs(drift - this.drift) > this.rounding())
      this.say(`Inventory went ${drift - this.drift} apart from the ledger`);
    this.drift = drift;
  }
  /** An average cost is rounded for each piece in stock, with each movement. */
  rounding() {
    const last = this.log.at(-1) ?? '';
    // Acts on sets don't name their parts in the log, so all items count as moved. Otherwise an
    // item counts when its name appears in the entry.
    const moved = this.items.filter(({ name }) => /Set/.test(last) || last.includes(name));
    // Starts from 5 and adds the pieces in both places: 8 Milk in the shop and 3 in the store
    // allow a gap of 16.
    return moved.reduce(
      (sum, item) => sum + this.places().reduce((all, place) => all + Math.abs(this.level(item, place)), 0),
      5,
    );
  }

  /** What happens here by name, the more frequent more than once. */
  acts(): string[] {
    // Each entry must be the exact name of a method, as trade looks it up by this string. Sell
    // fills 5 of the 22 places.
    return [
      'sell',
      'sell',
      'sell',
      'sell',
      'sell',
      'sellSet',
      'takeBack',
      'takeBack',
      'takeSetBack',
      'voidSale',
      'order',
      'order',
      'deliver',
      'sendBack',
      'adjust',
      'correctBatch',
      'send',
      'receive',
      'issue',
      'signIssue',
      'returnIssue',
      'count',
    ];
  }

  async trade(steps: number): Promise<string[]> {
    await this.open();
    const acts = this.acts();
    for (let step = 0; step < steps; step++) {
      const act = this.any(acts)!;
      // Pushed before the act runs, so that note has an entry to extend and an error can be
      // reported with its details.
      this.log.push(act);
      this.arrived = '';
      try {
        // False means that nothing was done, so the entry goes. An expected refusal returns
        // something else and still counts as done.
        if ((await (this as unknown as Record<string, () => Promise<unknown>>)[act]!()) === false)
          this.log.pop();
        else this.done.set(act, (this.done.get(act) ?? 0) + 1);
      } catch (error) {
        this.say(`${this.log.at(-1)}: ${(error as Error).message}`);
      }
      // Runs after failed and skipped acts too, which would reveal a failed call that left
      // something behind.
      this.check();
      // Stops at once, so the end of the log shows the step that went wrong.
      if (this.problems.length > 0) return this.problems;
    }
    this.problems.push(...findInconsistencies(this.shop.db));
    return this.problems;
  }
}
