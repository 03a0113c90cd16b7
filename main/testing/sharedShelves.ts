/*
 * Plays random trade on several synced computers, keeps its own model of the real shelves beside
 * it, and compares the two. A step picks a computer and an action; what the action does through
 * the shop's calls is then repeated in the model. In the evening the computers sync, the open
 * counts are applied, they sync again, and stock, losses and consistency are checked at each
 * computer. Records are remembered by uuid, and every computer's own ids are looked up from that
 * when needed.
 */
import { mock } from 'node:test';
import { tidyQuantity } from '../../shared/quantity.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { updateSettings } from '../services/settings/settings.ts';
import { buyerOf } from './buyer.ts';
import { findInconsistencies, looseBatches } from './consistency.ts';
import { type Plan, RandomDays, throwUnlessRefused } from './randomDays.ts';
import type { Shop } from './shop.ts';
import { openSyncedShops, type SyncedShops } from './syncedShops.ts';
import { type Till, tillOf } from './till.ts';

/**
 * `product` and `variant` are uuids; `variant` is null for goods without variants.
 */
type Item = { name: string; product: string; variant: string | null };
type Sent = { uuid: string; to: string; item: Item; quantity: number };
type Sale = { uuid: string; item: Item; left: number };
type BeforeCount = ChannelInput<'inventory.runCount'>['before_count'];
type Here = { shop: Shop; till: Till };

const PLACES = ['MAIN-STORE', 'BACK', 'CELLAR'];
/**
 * Opening stock and purchases cost the same, so a lost piece is worth 600 whichever delivery it
 * came from.
 */
const COST = 600;

/**
 * Computers of one shop that buy, sell, move and count the same goods at random and hear of each other now and then, beside
 * what really lies on the shelves. A count finds what was stolen, whoever applies it and whatever they know by then.
 */
export class SharedShelves extends RandomDays {
  readonly business: SyncedShops;
  readonly computers: Here[];
  items: Item[] = [];
  /**
   * What really lies there, under keys such as "Milk in BACK".
   */
  shelves = new Map<string, number>();
  /** What the shop believes to have beyond that, by shelf. */
  unseen = new Map<string, number>();
  /**
   * The value of broken goods and of thefts already found; thefts that nobody has noticed stay in
   * `unseen`.
   */
  lost = 0;
  /**
   * Goods on their way: already gone from one shelf, not yet on the other.
   */
  sent: Sent[] = [];
  /**
   * `left` is how many pieces of the sale can still be brought back.
   */
  sales: Sale[] = [];
  /** The lists that are still to be applied. Others may look at the same shelves meanwhile. */
  counts: string[] = [];

  static async open(seed: number, computers: number): Promise<SharedShelves> {
    const modules = ['inventory', 'warehouse', 'purchasing', 'suppliers', 'accounting'] as const;
    return new SharedShelves(seed, await openSyncedShops(computers, { type: 'supermarket', modules }));
  }

  constructor(seed: number, business: SyncedShops) {
    super(seed);
    this.business = business;
    this.computers = business.shops.map((shop) => ({ shop, till: tillOf(shop) }));
  }

  /**
   * Item names must differ, variants included, or two items would share a shelf.
   */
  shelf = (item: Item, place: string) => `${item.name} in ${place}`;
  real = (item: Item, place: string) => this.shelves.get(this.shelf(item, place)) ?? 0;
  /**
   * With 37 pieces there and 3 stolen unnoticed, the books should still say 40.
   */
  believed = (item: Item, place: string) =>
    tidyQuantity(this.real(item, place) + (this.unseen.get(this.shelf(item, place)) ?? 0));
  /**
   * Adds to what lies there, so a negative quantity takes away.
   */
  put = (item: Item, place: string, quantity: number) =>
    this.shelves.set(this.shelf(item, place), this.real(item, place) + quantity);
  /** Undefined where a computer has not heard of the record. */
  id = ({ till }: Here, table: string, uuid: string): number | undefined =>
    till.value(`SELECT id FROM ${table} WHERE uuid = ?`, uuid);
  place = ({ till }: Here, code: string) => till.value('SELECT id FROM warehouses WHERE code = ?', code);
  /**
   * Works only where the computer has heard of the product, which holds for all of them once
   * `open` has settled.
   */
  goods = (here: Here, { product, variant }: Item) => ({
    product_id: this.id(here, 'products', product)!,
    variant_id: variant ? this.id(here, 'product_variants', variant) : undefined,
  });

  /**
   * Everything is created at the first computer and then synced, so that the others can find the
   * same records by uuid.
   */
  async open() {
    const [main] = this.computers as [Here];
    const { shop, till } = main;
    const uuid = (table: string, id: number) =>
      till.value<string>(`SELECT uuid FROM ${table} WHERE id = ?`, id);
    // A computer may not have heard of a delivery yet and believe a shelf empty where goods really
    // lie. Selling them must still be possible.
    for (const computer of this.computers)
      updateSettings(computer.shop.ctx(), { pos: { allow_negative_stock: true } });
    // The first place is not created here, so the shop must already have it.
    for (const code of PLACES.slice(1)) await shop.call('inventory.saveWarehouse', { code, name: code });
    const fields = { opening_stock: 0, cost_price: COST };
    for (const [name, track_batches] of [
      ['Rice', false],
      ['Milk', true],
    ] as const) {
      const { id } = await till.product({ ...fields, name, track_batches });
      this.items.push({ name, product: uuid('products', id), variant: null });
    }
    const shirt = await till.product({ ...fields, name: 'Shirt' });
    for (const name of ['S', 'M']) {
      const variant = uuid('product_variants', await till.variant(shirt, name, { opening_stock: 0 }));
      this.items.push({ name, product: uuid('products', shirt.id), variant });
    }
    for (const item of this.items)
      for (const place of PLACES) {
        const stock = {
          warehouse_id: this.place(main, place),
          quantity: 40,
          reason: 'opening_stock',
        } as const;
        // Books and model start equal, with 40 pieces on each of the 12 shelves.
        await shop.call('inventory.adjust', { ...this.goods(main, item), ...stock });
        this.put(item, place, 40);
      }
    await this.business.settle();
    for (const computer of this.computers) await computer.till.openShifts(['owner']);
  }

  async sell(here: Here) {
    const item = this.any(this.items)!;
    const quantity = this.random.whole(1, 4);
    // The real shelf decides, not the computer's stock: a customer can only take what is there.
    if (this.real(item, PLACES[0]!) < quantity) return;
    const { product_id: id, variant_id } = this.goods(here, item);
    const line = here.till.line({ id, name: item.name, selling_price: 1000 }, quantity, { variant_id });
    const { sale } = await here.till.sell([line], [here.till.pay('cash', 1000 * quantity)]);
    // Changed only after the sale went through, so a refused sale leaves the model as it was.
    this.put(item, PLACES[0]!, -quantity);
    const uuid = here.till.value<string>('SELECT uuid FROM sales WHERE id = ?', sale.id);
    this.sales.push({ uuid, item, left: quantity });
  }

  /** Everybody enters what happens at that moment, and says so where they are asked. */
  async entering(send: (before_count: BeforeCount) => Promise<unknown>) {
    // Several documents are asked about one after the other.
    for (let before_count: BeforeCount = 'ask'; ; before_count = false) {
      try {
        // The `await` matters: without it a rejection would leave the method without passing the
        // catch below.
        return await send(before_count);
      } catch (failure) {
        // Only the question about an open count is answered, by sending the same again with
        // `false`. Other failures go to the caller.
        if ((failure as { code?: string }).code !== 'before_count') throw failure;
      }
    }
  }

  async takeBack(here: Here) {
    // A computer can take back only a sale it has heard of, which may have been made at another
    // one.
    const sale = this.any(this.sales.filter(({ uuid, left }) => left > 0 && this.id(here, 'sales', uuid)));
    if (!sale) return;
    const sale_id = this.id(here, 'sales', sale.uuid)!;
    const { items } = await here.shop.call('sales.get', { id: sale_id });
    // `sell` puts a single line on a sale, so the first item is the one sold.
    const returned = { sale_item_id: items[0]!.id, quantity: 1 };
    const authorized_by = here.till.personId('owner');
    const request = { sale_id, items: [returned], reason: 'Not wanted', authorized_by };
    await this.entering((before_count) => here.shop.call('sales.refund', { ...request, before_count }));
    sale.left -= 1;
    this.put(sale.item, PLACES[0]!, 1);
  }

  async buy(here: Here) {
    const item = this.any(this.items)!;
    const place = this.any(PLACES)!;
    const quantity = this.random.whole(2, 9);
    const buyer = buyerOf(here.shop);
    const line = { ...this.goods(here, item), quantity, unit_cost: COST };
    const order = await buyer.order([line], { warehouse_id: this.place(here, place) });
    // Only milk is tracked by batch, and deliveries of the same day share a batch number.
    const came = { quantity, ...(item.name === 'Milk' && { batch_no: this.day }) };
    await this.entering((before_count) => buyer.receive(order, [came], { before_count }));
    this.put(item, place, quantity);
  }

  async breakSome(here: Here) {
    const item = this.any(this.items)!;
    const place = this.any(PLACES)!;
    if (this.real(item, place) < 1) return;
    const goods = { ...this.goods(here, item), warehouse_id: this.place(here, place) };
    await this.entering((before_count) =>
      here.shop.call('inventory.adjust', { ...goods, quantity: 1, reason: 'damage', before_count }),
    );
    this.put(item, place, -1);
    // Breakage is entered at once, so it counts as lost right away and never passes through
    // `unseen`.
    this.lost += COST;
  }

  /** Somebody looks at one shelf, and sets the stock to what lies there. */
  async setStock(here: Here) {
    const item = this.any(this.items)!;
    const place = this.any(PLACES)!;
    const goods = { ...this.goods(here, item), warehouse_id: this.place(here, place) };
    // The true quantity is entered, so the books drop by what was stolen. With 38 pieces there and
    // 2 unseen, 40 becomes 38 and 1200 is lost.
    const quantity = this.real(item, place);
    await here.shop.call('inventory.adjust', { ...goods, quantity, set_to: true, reason: 'adjustment' });
    this.find(item, place);
  }

  /** Whoever counts finds what was stolen until then. */
  find(item: Item, place: string) {
    this.lost += (this.unseen.get(this.shelf(item, place)) ?? 0) * COST;
    // Forgotten once found, or the next count of this shelf would add the same loss again.
    this.unseen.delete(this.shelf(item, place));
  }

  async send(here: Here) {
    // Taking the first two of the shuffled places makes sure that they differ.
    const [from, to] = this.random.shuffle(PLACES) as [string, string];
    const item = this.any(this.items)!;
    const quantity = this.random.whole(1, 6);
    if (this.real(item, from) < quantity) return;
    const { id } = await here.shop.call('inventory.saveTransfer', {
      from_warehouse_id: this.place(here, from),
      to_warehouse_id: this.place(here, to),
      items: [{ ...this.goods(here, item), quantity }],
    });
    await here.shop.call('inventory.dispatchTransfer', { id });
    // The goods lie on neither shelf until `receive` puts them down.
    this.put(item, from, -quantity);
    const uuid = here.till.value<string>('SELECT uuid FROM stock_transfers WHERE id = ?', id);
    this.sent.push({ uuid, to, item, quantity });
  }

  async receive(here: Here) {
    const sent = this.any(this.sent.filter(({ uuid }) => this.id(here, 'stock_transfers', uuid)));
    if (!sent) return;
    for (const { shop, id } of this.whoeverDoesIt(here, 'stock_transfers', sent.uuid))
      await shop.call('inventory.receiveTransfer', { id });
    // Put down once, even if two computers received the transfer: the goods came only once, and
    // the books must agree with that after syncing.
    this.put(sent.item, sent.to, sent.quantity);
    this.sent = this.sent.filter((one) => one !== sent);
  }

  /** Now and then somebody at another computer, who hasn't heard of it, does the same. */
  whoeverDoesIt(here: Here, table: string, uuid: string) {
    // The other computer must know the record itself; what it hasn't heard is that somebody just
    // dealt with it, as no sync runs in between.
    const others = this.computers.filter((other) => other !== here && this.id(other, table, uuid));
    const twin = this.chance(0.4) ? this.any(others) : undefined;
    if (twin) this.happened(`${table} twice`);
    // Without a twin, `flat` drops the empty array and only `here` remains.
    return [here, twin ?? []].flat().map((one) => ({ ...one, id: this.id(one, table, uuid)! }));
  }

  /**
   * No computer is told. The real stock falls by one and `unseen` rises by one, so what the books
   * should say stays the same.
   */
  async steal() {
    const item = this.any(this.items)!;
    const place = this.any(PLACES)!;
    if (this.real(item, place) < 1) return;
    this.put(item, place, -1);
    this.unseen.set(this.shelf(item, place), (this.unseen.get(this.shelf(item, place)) ?? 0) + 1);
  }

  async count(here: Here) {
    const place = this.any(PLACES)!;
    const some = this.random.shuffle(this.items).slice(0, 2);
    const { id: count_id, items } = await here.shop.call('inventory.startCount', {
      kind: 'cycle',
      warehouse_id: this.place(here, place),
      product_ids: some.map((item) => this.goods(here, item).product_id),
    });
    // Only product ids were asked for, not variants, so the lines are matched back to items
    // instead of relying on `some`.
    const counted = items.map((line) => {
      const item = this.itemOf(here, line);
      // The loss is fixed when counting, not when applying. Of two pieces stolen, one before and
      // one after the count, 600 is lost and one stays unseen.
      this.find(item, place);
      return { id: line.id, counted_quantity: this.real(item, place), age: 0 };
    });
    await here.shop.call('inventory.saveCountItems', { count_id, items: counted });
    this.counts.push(here.till.value('SELECT uuid FROM stock_counts WHERE id = ?', count_id));
  }

  itemOf = (here: Here, line: { product_id: number; variant_id: number | null }) =>
    this.items.find((item) => {
      // `goods` leaves the variant undefined where a count line has null, so the default makes the
      // two comparable.
      const { product_id, variant_id = null } = this.goods(here, item);
      return product_id === line.product_id && variant_id === line.variant_id;
    })!;

  async apply(here: Here) {
    const count = this.any(this.counts.filter((uuid) => this.id(here, 'stock_counts', uuid)));
    if (!count) return;
    for (const { shop, id } of this.whoeverDoesIt(here, 'stock_counts', count)) {
      await this.entering((before_count) => shop.call('inventory.runCount', { id, before_count }));
      // Lets the runner finish before the second computer or the next step goes on.
      await shop.app.countRunner.idle();
    }
    this.counts = this.counts.filter((one) => one !== count);
  }

  async hear({ shop }: Here) {
    // A failed sync is reported in the result, so it is thrown here or it would go unnoticed.
    const { last_error } = await shop.app.sync.runOnce();
    if (last_error) throw new Error(last_error);
  }

  async step() {
    // Repeated names come up more often: `sell` fills 3 of the 14 places. Each name must be a
    // method of this class, as it is called by name below.
    const does = this.random.pick([
      'sell',
      'sell',
      'sell',
      'send',
      'receive',
      'receive',
      'takeBack',
      'buy',
      'breakSome',
      'setStock',
      'steal',
      'count',
      'apply',
      'hear',
    ] as const);
    const here = this.any(this.computers)!;
    // Nothing happens at the same moment as something else, which would leave open what came first.
    mock.timers.tick(1000);
    // Logged before acting, so that the last entry names the step that failed.
    this.log.push(`${this.day} ${does} ${this.computers.indexOf(here)}`);
    try {
      await this[does](here);
      // Also counts actions that returned early because there was nothing to do.
      this.happened(does);
    } catch (error) {
      throwUnlessRefused(error, this.log.at(-1));
    }
  }

  override async evening(_n: number, _plan: Plan) {
    // Brings the open lists to every computer first, as `apply` skips a list that its computer
    // doesn't know. The loop then shortens `counts` with each round.
    await this.business.settle();
    while (this.counts.length > 0) {
      mock.timers.tick(1000);
      await this.apply(this.any(this.computers)!);
    }
    // Spreads what the counts changed; before this, the computers may rightly differ.
    await this.business.settle();
    for (const [at, here] of this.computers.entries()) {
      const { till, shop } = here;
      for (const item of this.items)
        for (const place of PLACES) {
          // Stock levels are looked up with variant 0 for goods without variants, where `goods`
          // gives undefined.
          const { product_id, variant_id = 0 } = this.goods(here, item);
          // TOTAL adds up several rows of a shelf and gives 0 instead of NULL when there are none,
          // so an empty shelf compares as a number.
          const level = till.value(
            'SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = ? AND variant_id = ? AND warehouse_id = ?',
            product_id,
            variant_id,
            this.place(here, place),
          );
          if (level !== this.believed(item, place))
            this.say(`${at}: ${level} ${this.shelf(item, place)}, should be ${this.believed(item, place)}`);
        }
      // One broken piece and two found stolen must leave 1800 here, at every computer. A count
      // booked twice would show as too much.
      const lost = till.value(`SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '5100'`);
      if (lost !== this.lost) this.say(`${at}: ${lost} lost, should be ${this.lost}`);
      for (const wrong of [...findInconsistencies(shop.db), ...looseBatches(shop.db)])
        this.say(`${at}: ${JSON.stringify(wrong)}`);
    }
  }
}
