import { type Buyer, buyerOf } from './buyer.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { openShop, type Shop } from './shop.ts';
import { type Goods, type Till, tillOf } from './till.ts';

type Shelf = { item: Goods; place: number };
/** Goods that came from a supplier, broke, or were carried from one place to the other. */
type Paper = { quantity: number; item: Goods; from?: number; to?: number; day: string; movedAt: number };

/**
 * A shop with a store behind it, whose people count the shelves, and enter some deliveries and transfers only hours or
 * days after the goods have come, beside what really lies there. What a count has missed or found stays so.
 */
export class LatePapers extends RandomDays {
  readonly shop: Shop;
  readonly till: Till;
  readonly buyer: Buyer;
  items: Goods[] = [];
  places: number[] = [];
  shelves = new Map<string, { real: number; unseen: number; countedAt: number }>();
  papers: Paper[] = [];
  /** Lists on paper, and when the goods of a document had moved by its number. */
  lists: { items: { id: number; counted_quantity: number }[]; count_id: number; countedAt: number }[] = [];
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

  shelf = ({ item, place }: Shelf) => this.shelves.get(`${item.name} ${place}`)!;

  async open() {
    const { shop, till } = this;
    await till.openShifts(['owner']);
    await shop.call('inventory.saveWarehouse', {
      code: 'BACK',
      name: 'Back',
      branch_id: shop.branchId,
      purpose: 'store',
    });
    this.places = [shop.warehouseId, till.value(`SELECT id FROM warehouses WHERE code = 'BACK'`)];
    for (const name of ['Rice', 'Soap', 'Tea', 'Salt']) {
      const item = await till.product({ name, opening_stock: 0, cost_price: 600 });
      this.items.push(item);
      for (const place of this.places) {
        const stock = {
          product_id: item.id,
          warehouse_id: place,
          quantity: 60,
          reason: 'opening_stock',
        } as const;
        await shop.call('inventory.adjust', stock);
        this.shelves.set(`${name} ${place}`, { real: 60, unseen: 0, countedAt: 0 });
      }
    }
  }

  async sell() {
    const item = this.any(this.items)!;
    const quantity = this.random.whole(1, 3);
    const shelf = this.shelf({ item, place: this.places[0]! });
    if (shelf.real < quantity + 5) return false;
    await this.till.sell(
      [this.till.line(item, quantity)],
      [this.till.pay('cash', item.selling_price * quantity)],
    );
    shelf.real -= quantity;
  }

  async steal() {
    const shelf = this.shelf({ item: this.any(this.items)!, place: this.any(this.places)! });
    shelf.real -= 1;
    shelf.unseen += 1;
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

  async move(way: Pick<Paper, 'from' | 'to'>) {
    const item = this.any(this.items)!;
    const quantity = this.random.whole(way.to ? 3 : 1, way.to ? 14 : 4);
    if (way.from) {
      if (this.shelf({ item, place: way.from }).real < quantity + 5) return;
      this.shelf({ item, place: way.from }).real -= quantity;
    }
    if (way.to) this.shelf({ item, place: way.to }).real += quantity;
    const paper = { ...way, item, quantity, day: this.day, movedAt: Date.now() };
    if (this.chance(0.6)) await this.enter(paper);
    else this.papers.push(paper);
  }

  /** What can't be sent yet waits until the delivery that it came from has been entered. */
  async enter(paper = this.papers.shift()) {
    if (!paper) return false;
    try {
      await this.book(paper);
      const document = 'SELECT note FROM stock_movements ORDER BY id DESC LIMIT 1';
      this.movedAt.set(this.till.value<string>(document), paper.movedAt);
    } catch (failure) {
      if ((failure as { code?: string }).code !== 'insufficient_stock') throw failure;
      this.papers.push(paper);
    }
  }

  /** Whoever is asked says whether the goods had moved before the last count of that shelf. */
  async answering(shelf: Shelf, movedAt: number, send: (before_count: boolean | 'ask') => Promise<unknown>) {
    try {
      await send('ask');
    } catch (failure) {
      if ((failure as { code?: string }).code !== 'before_count') throw failure;
      this.happened('ask');
      await send(this.shelf(shelf).countedAt >= movedAt);
    }
  }

  async book({ item, quantity, from, to, day, movedAt }: Paper) {
    const { shop, buyer } = this;
    if (!to) {
      const broken = { product_id: item.id, warehouse_id: from, quantity, reason: 'damage' } as const;
      await this.answering({ item, place: from! }, movedAt, (before_count) =>
        shop.call('inventory.adjust', { ...broken, before_count }),
      );
      return;
    }
    if (from) {
      const items = [{ product_id: item.id, quantity }];
      const places = { from_warehouse_id: from, to_warehouse_id: to };
      const { id } = await shop.call('inventory.saveTransfer', { ...places, items });
      await this.answering({ item, place: from }, movedAt, (before_count) =>
        shop.call('inventory.dispatchTransfer', { id, before_count }),
      );
      await this.answering({ item, place: to }, movedAt, (before_count) =>
        shop.call('inventory.receiveTransfer', { id, before_count }),
      );
      return;
    }
    const lines = [{ product_id: item.id, quantity, unit_cost: 600 }];
    const order = await buyer.order(lines, { warehouse_id: to });
    // Some leave the day that the dialog proposes.
    const received_on = this.chance(0.5) ? day : undefined;
    await this.answering({ item, place: to }, movedAt, (before_count) =>
      buyer.receive(order, [quantity], { received_on, before_count }),
    );
  }

  async count() {
    const place = this.any(this.places)!;
    const { id: count_id, items } = await this.shop.call('inventory.startCount', {
      kind: 'full',
      warehouse_id: place,
    });
    const lines = items.map((line) => {
      const shelf = this.shelf({ item: this.items.find(({ id }) => id === line.product_id)!, place });
      const counted_quantity = Math.max(0, shelf.real - (this.chance(0.15) ? 1 : 0));
      Object.assign(shelf, { unseen: counted_quantity - shelf.real, countedAt: Date.now() });
      return { id: line.id, counted_quantity };
    });
    this.lists.push({ count_id, items: lines, countedAt: Date.now() });
    if (this.chance(0.6)) await this.type();
  }

  /** Types the oldest list, and applies it. Whoever is asked about a document knows when its goods had moved. */
  async type() {
    const list = this.lists.shift();
    if (!list) return false;
    const { count_id, items, countedAt } = list;
    const age = Date.now() - countedAt;
    await this.shop.call('inventory.saveCountItems', {
      count_id,
      items: items.map((line) => ({ ...line, age })),
    });
    let before_count: boolean | 'ask' = 'ask';
    for (let applied = false; !applied; ) {
      try {
        await this.shop.call('inventory.runCount', { id: count_id, before_count });
        applied = true;
      } catch (failure) {
        const { code, details } = failure as { code?: string; details: { document: string } };
        if (code !== 'before_count') throw failure;
        this.happened('ask when typing');
        before_count = this.movedAt.get(details.document)! <= countedAt;
      }
    }
    await this.shop.app.countRunner.idle();
  }

  async step() {
    const acts = [
      this.sell,
      this.sell,
      this.sell,
      this.sell,
      this.deliver,
      this.deliver,
      this.carry,
      this.carry,
      this.breakSome,
      this.enter,
      this.enter,
      this.type,
      this.steal,
    ];
    await this.takeOneOf(acts);
    if (this.chance(0.03)) await this.count();
  }

  override async finish() {
    for (let tries = 100; this.papers.length > 0 && tries > 0; tries--) await this.enter();
    while ((await this.type()) !== false);
    for (const item of this.items)
      for (const place of this.places) {
        const { real, unseen } = this.shelf({ item, place });
        const level = this.till.value<number>(
          'SELECT quantity FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?',
          item.id,
          place,
        );
        if (level !== real + unseen)
          this.say(`${level} ${item.name} at ${place}, should be ${real + unseen}`);
      }
    this.problems.push(...findInconsistencies(this.shop.db).map((one) => JSON.stringify(one)));
  }
}
