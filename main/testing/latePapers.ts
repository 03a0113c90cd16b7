import { mock } from 'node:test';
import { addDays } from '../../shared/days.ts';
import { tidyQuantity } from '../../shared/quantity.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { CORRECTED_AT, MAYBE_LATE } from '../services/inventory/movements.ts';
import { type Buyer, buyerOf } from './buyer.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { openShop, type Shop } from './shop.ts';
import { type Goods, type Till, tillOf } from './till.ts';

/** `size` is what one piece of those goods weighs that are sold by the kilogram. */
type Item = Goods & { label: string; variant_id: number | null; isDated?: boolean; size: number };
type Shelf = { item: Item; place: number };
type Parts = readonly { item: Item; quantity: number }[];
/** Goods that came from a supplier, broke, went back, or were carried from one place to the other. */
type Paper = {
  quantity: number;
  item: Item;
  from?: number;
  to?: number;
  toSupplier?: boolean;
  day: string;
  movedAt: number;
  /** Where somebody has moved them by hand before. */
  byHand: number[];
};
type Sale = { id: number; line: number; parts: Parts; left: number; soldAt: number; size: number };
/** What was rung up though the customer took `took` of something else, or nothing. */
type Mistake = { sale: number; took: Item | null; quantity: number; soldAt: number };
type Return = { sale: Sale; quantity: number; broken: boolean; cameAt: number };
type List = {
  count_id: number;
  items: { id: number; counted_quantity: number }[];
  countedAt: number;
  isTyped?: boolean;
};
type BeforeCount = ChannelInput<'inventory.runCount'>['before_count'];

/** What a piece of ham weighs, how many screws are in a box, and what is in a set. */
const HAM = 0.785;
const BOX = 6;
const SET = { Soap: 1, Tea: 2 };

/**
 * A shop with a store behind it, beside what really lies there. Its people count a place whole or some goods of it, two of
 * them at times, and apply that days later. They ring up the wrong size and correct it afterwards, and enter deliveries,
 * transfers, returns and breakage hours or days late, and at times move the goods by hand before. What a count has missed or
 * found stays so.
 */
export class LatePapers extends RandomDays {
  readonly shop: Shop;
  readonly till: Till;
  readonly buyer: Buyer;
  items: Item[] = [];
  set!: Goods;
  box = 0;
  supplier = 0;
  places: number[] = [];
  /** `waits` is what is still to be entered. */
  shelves = new Map<
    string,
    { real: number; unseen: number; countedAt: number; waits?: object | undefined }
  >();
  papers: Paper[] = [];
  sales: Sale[] = [];
  mistakes: Mistake[] = [];
  returns: Return[] = [];
  /** Lists on paper, and when the goods of a document had moved by its number. */
  lists: List[] = [];
  movedAt = new Map<string, number>();

  constructor(seed: number) {
    super(seed);
    this.shop = openShop({
      type: 'supermarket',
      modules: ['inventory', 'warehouse', 'purchasing', 'suppliers', 'accounting'],
    });
    this.till = tillOf(this.shop);
    this.buyer = buyerOf(this.shop);
  }

  /** Nothing happens at the same moment as something else, which would leave open what came first. */
  now = () => {
    mock.timers.tick(1000);
    return Math.trunc(Date.now());
  };
  shelf = ({ item, place }: Shelf) => this.shelves.get(`${item.label} ${place}`)!;
  level = ({ item, place }: Shelf) =>
    this.till.value(
      'SELECT quantity FROM inventory_levels WHERE product_id = ? AND variant_id = ? AND warehouse_id = ?',
      ...[item.id, item.variant_id ?? 0, place],
    );
  put(shelf: Shelf, quantity: number) {
    const there = this.shelf(shelf);
    there.real = tidyQuantity(there.real + quantity);
  }
  /** Where the till sells. */
  counter = (item: Item) => this.shelf({ item, place: this.places[0]! });
  /**
   * People are asked where a count has found about as many too much or missing. So what is entered late is the only thing
   * that a count can find there.
   */
  canWait = (shelves: readonly Shelf[]) =>
    shelves.every((shelf) => !this.shelf(shelf).waits && this.level(shelf) === this.shelf(shelf).real);
  wait(document: object, shelves: readonly Shelf[]) {
    for (const shelf of shelves) this.shelf(shelf).waits = document;
  }
  entered(document: object) {
    for (const shelf of this.shelves.values()) if (shelf.waits === document) shelf.waits = undefined;
  }
  named = (label: string) => this.items.find((item) => item.label === label)!;
  note(text: string) {
    this.log[this.log.length - 1] += ` ${text}`;
  }

  async open() {
    const { shop, till } = this;
    await till.openShifts(['owner']);
    this.supplier = await this.buyer.supplier();
    await shop.call('inventory.saveWarehouse', {
      code: 'BACK',
      name: 'Back',
      branch_id: shop.branchId,
      purpose: 'store',
    });
    this.places = [shop.warehouseId, till.value(`SELECT id FROM warehouses WHERE code = 'BACK'`)];
    const fields = { opening_stock: 0, cost_price: 600 };
    const add = (goods: Goods, more: Partial<Item> = {}) =>
      this.items.push({ ...goods, label: goods.name, variant_id: null, size: 1, ...more });
    const [unit_id, box, kilogram] = await shop
      .call('units.list')
      .then((units) =>
        ['Piece', 'Box', 'Kilogram'].map((wanted) => units.find(({ name }) => name === wanted)!.id),
      );
    this.box = box!;
    for (const name of ['Soap', 'Tea', 'Screws']) add(await till.product({ ...fields, name, unit_id }));
    add(await till.product({ ...fields, name: 'Ham', unit_id: kilogram }), { size: HAM });
    add(await till.product({ ...fields, name: 'Glue', track_batches: true, track_expiry: true }), {
      isDated: true,
    });
    const paint = await till.product({ ...fields, name: 'Paint' });
    for (const name of ['White', 'Blue'])
      add(paint, { label: name, variant_id: await till.variant(paint, name, { opening_stock: 0 }) });
    const units = [{ unit_id: this.box, factor: BOX }];
    await shop.call('productUnits.save', { product_id: this.named('Screws').id, units });
    const bundle_items = Object.entries(SET).map(([label, quantity]) => ({
      component_product_id: this.named(label).id,
      quantity,
    }));
    this.set = await till.product({ ...fields, name: 'Set', product_type: 'bundle', bundle_items });
    for (const item of this.items)
      for (const place of this.places) {
        const { id: product_id, variant_id } = item;
        const stock = { product_id, variant_id, warehouse_id: place, quantity: 60 };
        await shop.call('inventory.adjust', { ...stock, reason: 'opening_stock' });
        this.shelves.set(`${item.label} ${place}`, { real: 60, unseen: 0, countedAt: 0 });
      }
  }

  /** Carries something out whose movements are called after their document. */
  async document<Answer>(movedAt: number, act: () => Promise<Answer>): Promise<Answer> {
    const last = this.till.value('SELECT MAX(id) FROM stock_movements');
    const answer = await act();
    const moved = this.shop.db.prepare<{ note: string }>('SELECT note FROM stock_movements WHERE id > ?');
    for (const { note } of moved.all(last)) this.movedAt.set(note, movedAt);
    return answer;
  }

  /** Whoever is asked says of each count, and of what somebody moved by hand, whether the goods had moved before that. */
  async answering<Answer>(movedAt: number, send: (before_count: BeforeCount) => Promise<Answer>) {
    const said: Record<string, boolean> = {};
    return this.document(movedAt, async () => {
      for (;;) {
        try {
          return await send(Object.keys(said).length > 0 ? { ...said } : 'ask');
        } catch (failure) {
          const { code, details } = failure as { code?: string; details: { at: string; asked: string } };
          if (code !== 'before_count') throw failure;
          this.happened('ask');
          said[details.asked] = movedAt <= Date.parse(details.at);
        }
      }
    });
  }

  async ring(goods: Goods, quantity: number, variant_id?: number | null) {
    const { items, sale } = await this.till.sell(
      [this.till.line(goods, quantity, { variant_id })],
      [this.till.pay('cash', Math.round(goods.selling_price * quantity))],
    );
    return { id: sale.id, line: items[0]!.id, soldAt: this.now() };
  }

  async sell() {
    const item = this.any(this.items)!;
    const left = this.random.whole(1, 3);
    const quantity = left * item.size;
    if (Math.min(this.counter(item).real, this.level({ item, place: this.places[0]! })) < quantity + 5)
      return false;
    const sale = await this.ring(item, quantity, item.variant_id);
    this.put({ item, place: this.places[0]! }, -quantity);
    this.sales.push({ ...sale, left, size: item.size, parts: [{ item, quantity: item.size }] });
  }

  async sellSet() {
    const parts = Object.entries(SET).map(([label, quantity]) => ({ item: this.named(label), quantity }));
    const place = this.places[0]!;
    if (parts.some(({ item }) => Math.min(this.counter(item).real, this.level({ item, place })) < 9))
      return false;
    const quantity = this.random.whole(1, 2);
    const sale = await this.ring(this.set, quantity);
    for (const part of parts) this.put({ item: part.item, place }, -part.quantity * quantity);
    this.sales.push({ ...sale, left: quantity, size: 1, parts });
  }

  /** The customer takes something else than what is rung up, or leaves it after all. */
  async sellWrong() {
    const [item, other] = this.random.shuffle(this.items) as [Item, Item];
    const took = this.chance(0.5) ? other : null;
    const pieces = this.random.whole(1, 3);
    const quantity = pieces * item.size;
    const shelves = [item, took ?? []].flat().map((one) => ({ item: one, place: this.places[0]! }));
    if (!this.canWait(shelves)) return false;
    const taken = took ? pieces * took.size : 0;
    if (took && this.counter(took).real < taken + 5) return false;
    const { id, soldAt } = await this.ring(item, quantity, item.variant_id);
    if (took) this.put({ item: took, place: this.places[0]! }, -taken);
    this.note(`${quantity} ${item.label} for ${took?.label}`);
    const mistake = { sale: id, took, quantity: taken, soldAt };
    this.mistakes.push(mistake);
    this.wait(mistake, shelves);
  }

  /** The sale is voided, and rung up again as what the customer took. */
  async correctSale() {
    const [wrong] = this.mistakes;
    if (!wrong) return false;
    const { sale, took, quantity, soldAt } = wrong;
    const request = { id: sale, reason: 'Rung up by mistake', authorized_by: this.till.personId('owner') };
    await this.answering(soldAt, (before_count) =>
      this.shop.call('sales.void', { ...request, before_count }),
    );
    this.mistakes.shift();
    this.entered(wrong);
    // The till takes what it sells off the stock now. What a count has missed since stays lost.
    if (took && this.counter(took).countedAt < soldAt) await this.ring(took, quantity, took.variant_id);
  }

  /** What a customer brings back is on the shelf at once, and often in exchange for something else. */
  async takeBack() {
    const sale = this.any(this.sales.filter(({ left }) => left > 0));
    if (!sale) return false;
    const quantity = this.random.whole(1, sale.left);
    const broken = this.chance(0.2);
    sale.left -= quantity;
    const shelves = sale.parts.map(({ item }) => ({ item, place: this.places[0]! }));
    const waits = this.canWait(shelves) && this.chance(0.4);
    if (!broken)
      for (const part of sale.parts)
        this.put({ item: part.item, place: this.places[0]! }, part.quantity * quantity);
    const back = { sale, quantity, broken, cameAt: this.now() };
    this.returns.push(back);
    this.note(`${quantity} ${sale.parts.map(({ item }) => item.label)}${broken ? ' broken' : ''}`);
    if (waits) this.wait(back, shelves);
    else await this.enterReturn();
    if (this.chance(0.5)) await this.sell();
  }

  async enterReturn() {
    const back = this.returns.pop();
    if (!back) return false;
    const { sale, quantity, broken, cameAt } = back;
    const request = {
      sale_id: sale.id,
      items: [{ sale_item_id: sale.line, quantity: tidyQuantity(quantity * sale.size) }],
      reason: 'Not wanted',
      restock: !broken,
      authorized_by: this.till.personId('owner'),
    };
    await this.answering(cameAt, (before_count) =>
      this.shop.call('sales.refund', { ...request, before_count }),
    );
    this.entered(back);
  }

  async steal() {
    const [item, place] = [this.any(this.items)!, this.any(this.places)!];
    const shelf = this.shelf({ item, place });
    if (shelf.waits) return false;
    this.put({ item, place }, -item.size);
    shelf.unseen = tidyQuantity(shelf.unseen + item.size);
  }

  async deliver() {
    await this.move({ to: this.any(this.places)! });
  }

  async carry() {
    const [from, to] = this.random.shuffle(this.places) as [number, number];
    await this.move({ from, to });
  }

  async breakSome() {
    await this.move({ from: this.any(this.places)! });
  }

  async sendBack() {
    await this.move({ from: this.any(this.places)!, toSupplier: true });
  }

  async move(way: Pick<Paper, 'from' | 'to' | 'toSupplier'>) {
    const item = this.any(this.items)!;
    const unit = way.to && item.label === 'Screws' ? BOX : item.size;
    const quantity = tidyQuantity(
      unit * this.random.whole(way.to ? 3 : 1, way.to ? Math.ceil(14 / unit) + 2 : 4),
    );
    const shelves = [way.from ?? [], way.to ?? []].flat().map((place) => ({ item, place }));
    const waits = this.canWait(shelves) && this.chance(0.4);
    if (way.from) {
      if (
        Math.min(this.shelf({ item, place: way.from }).real, this.level({ item, place: way.from })) <
        quantity + 5
      )
        return false;
      this.put({ item, place: way.from }, -quantity);
    }
    if (way.to) this.put({ item, place: way.to }, quantity);
    const paper = { ...way, item, quantity, day: this.day, movedAt: this.now(), byHand: [] };
    this.note(`${quantity} ${item.label} ${way.from ?? ''}>${way.to ?? ''}`);
    if (!waits) return this.enter(paper);
    this.papers.push(paper);
    this.wait(paper, shelves);
  }

  /** What can't be sent yet waits until the delivery that it came from has been entered. */
  async enter(paper = this.papers.shift()) {
    if (!paper) return false;
    try {
      await this.book(paper);
      this.entered(paper);
    } catch (failure) {
      if ((failure as { code?: string }).code !== 'insufficient_stock') throw failure;
      this.papers.push(paper);
    }
  }

  /** Somebody adds to the stock what has come, or takes off what has gone, and whose paper isn't there yet. */
  async moveByHand() {
    const moves = this.papers.flatMap((paper) => {
      const { item, quantity, from, to, toSupplier, byHand } = paper;
      const both = [
        { paper, place: to, change: quantity },
        { paper, place: to || toSupplier ? from : undefined, change: -quantity },
      ];
      return both.filter(
        ({ place, change }) =>
          place &&
          !byHand.includes(place) &&
          tidyQuantity(this.level({ item, place }) + change) === this.shelf({ item, place }).real,
      );
    });
    const move = this.any(moves);
    if (!move) return false;
    const { paper, place, change } = move;
    this.note(`${change} ${paper.item.label} at ${place}`);
    const goods = { product_id: paper.item.id, variant_id: paper.item.variant_id, warehouse_id: place };
    await this.answering(paper.movedAt, (before_count) =>
      this.shop.call('inventory.adjust', { ...goods, quantity: change, reason: 'adjustment', before_count }),
    );
    paper.byHand.push(place!);
  }

  async book({ item, quantity, from, to, toSupplier, day, movedAt }: Paper) {
    const { shop, buyer } = this;
    const goods = { product_id: item.id, variant_id: item.variant_id };
    const boxed = item.label === 'Screws' ? { quantity: quantity / BOX, unit_id: this.box } : { quantity };
    if (toSupplier) {
      const heading = {
        supplier_id: this.supplier,
        warehouse_id: from,
        reason: 'Crushed',
        items: [{ ...goods, quantity }],
      };
      await this.answering(movedAt, (before_count) =>
        shop.call('purchasing.returnToSupplier', { ...heading, before_count }),
      );
      return;
    }
    if (!to) {
      const reason = item.isDated ? 'expiry' : 'damage';
      const broken = { ...goods, warehouse_id: from, quantity, reason } as const;
      await this.answering(movedAt, (before_count) =>
        shop.call('inventory.adjust', { ...broken, before_count }),
      );
      return;
    }
    if (from) {
      const places = { from_warehouse_id: from, to_warehouse_id: to };
      const { id } = await shop.call('inventory.saveTransfer', {
        ...places,
        items: [{ ...goods, ...boxed }],
      });
      await this.answering(movedAt, (before_count) =>
        shop.call('inventory.dispatchTransfer', { id, before_count }),
      );
      await this.answering(movedAt, (before_count) =>
        shop.call('inventory.receiveTransfer', { id, before_count }),
      );
      return;
    }
    const unit_cost = 600 * (quantity / boxed.quantity);
    const order = await buyer.order([{ ...goods, ...boxed, unit_cost }], { warehouse_id: to });
    const batch = item.isDated && { batch_no: day, expiry_date: addDays(day, 400) };
    // Some leave the day that the dialog proposes.
    const received_on = this.chance(0.5) ? day : undefined;
    await this.answering(movedAt, (before_count) =>
      buyer.receive(order, [{ quantity: boxed.quantity, ...batch }], { received_on, before_count }),
    );
  }

  /** The whole place, or what somebody has chosen. */
  async count() {
    const place = this.any(this.places)!;
    const some = this.random.shuffle(this.items).slice(0, 3);
    const { id: count_id, items } = await this.shop.call('inventory.startCount', {
      warehouse_id: place,
      ...(this.chance(0.5)
        ? { kind: 'full' }
        : { kind: 'cycle', product_ids: [...new Set(some.map(({ id }) => id))] }),
    });
    const countedAt = this.now();
    const lines = items.map((line) => {
      const item = this.items.find(
        ({ id, variant_id }) => id === line.product_id && variant_id === line.variant_id,
      )!;
      const shelf = this.shelf({ item, place });
      const counted_quantity = Math.max(
        0,
        tidyQuantity(shelf.real - (!shelf.waits && this.chance(0.15) ? item.size : 0)),
      );
      Object.assign(shelf, { unseen: tidyQuantity(counted_quantity - shelf.real), countedAt });
      return { id: line.id, counted_quantity };
    });
    this.note(`${place}: ${items.map(({ name }, index) => `${lines[index]!.counted_quantity} ${name}`)}`);
    this.lists.push({ count_id, items: lines, countedAt });
    if (this.chance(0.6)) await this.type();
    if (this.chance(0.6)) await this.apply();
  }

  /** Somebody looks at one shelf, and sets the stock to what lies there. */
  async setStock() {
    const [item, place] = [this.any(this.items)!, this.any(this.places)!];
    const shelf = this.shelf({ item, place });
    const goods = { product_id: item.id, variant_id: item.variant_id, warehouse_id: place };
    const found = { quantity: shelf.real, set_to: true, reason: 'adjustment' } as const;
    Object.assign(shelf, { unseen: 0, countedAt: this.now() });
    this.note(`${shelf.real} ${item.label} at ${place}`);
    await this.shop.call('inventory.adjust', { ...goods, ...found });
  }

  async save({ count_id, countedAt }: List, items: List['items']) {
    const age = this.now() - countedAt;
    await this.shop.call('inventory.saveCountItems', {
      count_id,
      items: items.map((line) => ({ ...line, age })),
    });
  }

  /** Types one of the lists, and puts a typing error right. */
  async type() {
    const list = this.any(this.lists.filter(({ isTyped }) => !isTyped));
    if (!list) return false;
    const mistyped = this.any(list.items)!;
    await this.save(
      list,
      list.items.map((line) => (line === mistyped ? { ...line, counted_quantity: 77 } : line)),
    );
    await this.save(list, [mistyped]);
    list.isTyped = true;
  }

  /** Approves one of the counts. Whoever is asked about a document knows when its goods had moved. */
  async apply() {
    const list = this.any(this.lists.filter(({ isTyped }) => isTyped));
    if (!list) return false;
    const { count_id, countedAt } = list;
    const said: Record<string, boolean> = {};
    for (let applied = false; !applied; ) {
      try {
        const before_count = Object.keys(said).length > 0 ? said : 'ask';
        await this.shop.call('inventory.runCount', { id: count_id, before_count });
        applied = true;
      } catch (failure) {
        const { code, details } = failure as { code?: string; details: { document: string } };
        if (code !== 'before_count') throw failure;
        this.happened('ask when applying');
        said[details.document] = this.movedAt.get(details.document)! <= countedAt;
      }
    }
    await this.shop.app.countRunner.idle();
    this.lists = this.lists.filter((one) => one !== list);
  }

  async step() {
    const acts = [
      this.sell,
      this.sell,
      this.sell,
      this.sellSet,
      this.sellWrong,
      this.correctSale,
      this.takeBack,
      this.enterReturn,
      this.deliver,
      this.deliver,
      this.carry,
      this.carry,
      this.breakSome,
      this.sendBack,
      this.enter,
      this.enter,
      this.type,
      this.apply,
      this.steal,
    ];
    await this.takeOneOf(acts);
    // What a new shop counts first is what it opened with.
    if (this.day === this.from) return;
    if (this.chance(0.05)) await this.count();
    if (this.chance(0.05)) await this.takeOneOf([this.setStock]);
    if (this.chance(0.05)) await this.takeOneOf([this.moveByHand]);
  }

  override async finish() {
    for (let tries = 100; this.papers.length > 0 && tries > 0; tries--) await this.enter();
    while ((await this.correctSale()) !== false);
    while ((await this.enterReturn()) !== false);
    while ((await this.type()) !== false);
    while ((await this.apply()) !== false);
    for (const item of this.items)
      for (const place of this.places) {
        const { real, unseen } = this.shelf({ item, place });
        const level = this.level({ item, place });
        const expected = tidyQuantity(real + unseen);
        if (level !== expected) this.say(`${level} ${item.label} at ${place}, should be ${expected}`);
      }
    await this.checkEvenings();
    this.problems.push(...findInconsistencies(this.shop.db).map((one) => JSON.stringify(one)));
  }

  /**
   * Whoever closes a month wants its stock list, the history and the ledger to agree, and to stay so. All goods cost the same, and what
   * was carried to the other place may be entered there on another day.
   */
  async checkEvenings() {
    const moved = this.shop.db.prepare<{ day: string; value: number }>(
      `SELECT DATE(iif(${MAYBE_LATE}, ${CORRECTED_AT}, m.created_at)) AS day, ROUND(TOTAL(m.quantity) * 600) AS value FROM stock_movements m
       WHERE m.movement_type NOT IN ('transfer_in', 'transfer_out') GROUP BY day HAVING value <> 0`,
    );
    const posted = this.shop.db.prepare<{ day: string; value: number }>(
      `SELECT entry_date AS day, SUM(debit - credit) AS value FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
       WHERE posted_as = '1200' GROUP BY day HAVING value <> 0`,
    );
    const byDay = (days: { day: string; value: number }[]) =>
      new Map(days.map(({ day, value }) => [day, value]));
    const [goods, ledger] = [byDay(moved.all()), byDay(posted.all())];
    for (const day of new Set([...goods.keys(), ...ledger.keys()]))
      if ((goods.get(day) ?? 0) !== (ledger.get(day) ?? 0))
        this.say(`${ledger.get(day)} posted on ${day}, and goods for ${goods.get(day)} moved`);
    for (const { id: productId, name } of this.items) {
      const { closing } = await this.shop.call('inventory.stockHistory', {
        productId,
        from: this.from,
        to: this.day,
      });
      const stock = this.till.stock({ id: productId });
      if (closing !== stock) this.say(`The history ends with ${closing} ${name}, and there are ${stock}`);
    }
  }
}
