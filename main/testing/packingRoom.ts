/*
 * Acts out the warehouse side of a business that trades at random and keeps its own books beside
 * those of the shop's services. Goods go from the stock level into bins, a list claims them for
 * sales or as samples, and picking, packing and dispatching carry that list on until it is sent or
 * cancelled. What lies in bins, what was sent and which sales a count has found are booked
 * separately from the inherited levels, so a step has to change each of them as the service does,
 * or the books drift apart. A step that finds nothing to do answers false.
 */
import { tidyQuantity } from '../../shared/quantity.ts';
import { insertRow } from '../db/rows.ts';
import { packInstead } from '../services/inventory/bins/picks.ts';
import type { PickStatus } from '../services/inventory/bins/records.ts';
import { StockRoom } from './stockRoom.ts';

type Item = StockRoom['items'][number];
/**
 * A new list has either claims or an extra, and the quantity asked of the service is the sum of
 * both.
 */
type List = {
  id: number;
  place: number;
  item: Item;
  /** What it packs of each sale. */
  claims: { sale: number; quantity: number }[];
  /** What nobody has bought, such as samples. */
  extra: number;
  status: PickStatus;
};

/**
 * The id is a bin in `binned` but a sale in `sent` and `counted`, so a key from one must not be
 * looked up in the other.
 */
const key = (item: Item, id: number) => `${item.label}@${id}`;
/**
 * A packed list is still open: its claims stay reserved until it is dispatched or cancelled.
 */
const isOpen = ({ status }: List) => status !== 'dispatched' && status !== 'cancelled';

/** A stock room whose goods lie in bins and are sent with pick lists, also from another place than sold them. */
export class PackingRoom extends StockRoom {
  readonly bins = new Map<number, number[]>();
  readonly binned = new Map<string, number>();
  readonly sent = new Map<string, number>();
  readonly lists: List[] = [];
  /** What a count has found in the shop of goods that were sold there, since nobody had sent them yet. */
  readonly counted = new Set<string>();

  constructor(seed: number) {
    super(seed, 'warehouse');
  }

  /**
   * Repeated names act as weights in an even draw: this adds `pick` ten times, `pack` and
   * `dispatch` five times each and `list` three times.
   */
  override acts(): string[] {
    return [
      ...super.acts(),
      ...['order', 'order', 'putAway', 'putAway', 'putAway', 'tidyBins', 'list', 'list', 'list', 'cancel'],
      ...['bookAnew', 'bookAnew'],
      ...Array.from({ length: 5 }, () => ['pick', 'pick', 'pack', 'dispatch']).flat(),
    ];
  }

  override async open() {
    await super.open();
    for (const warehouse_id of this.places()) {
      const add = (code: string) =>
        insertRow(this.shop.ctx(), 'warehouse_bins', { warehouse_id, code, is_active: true }, false);
      this.bins.set(warehouse_id, ['A', 'B'].map(add));
    }
  }

  inBin = (item: Item, bin: number) => this.binned.get(key(item, bin)) ?? 0;
  /**
   * Adds a signed change instead of setting a quantity. The sum is tidied each time because
   * `check` compares with `!==`, where a leftover of adding fractions would count as a difference.
   */
  fill = (item: Item, bin: number, quantity: number) =>
    this.binned.set(key(item, bin), tidyQuantity(this.inBin(item, bin) + quantity));
  /**
   * What the level has beyond the bins. With a level of 10 and bins of 4 and 3, 3 are waiting to
   * be put away; with a level of 5 it is -2, since goods were sold that still lie in bins.
   */
  waiting = (item: Item, place: number) =>
    this.bins
      .get(place)!
      .reduce((left, bin) => tidyQuantity(left - this.inBin(item, bin)), this.level(item, place));

  async putAway() {
    const [item, place] = [this.any(this.items)!, this.any(this.places())!];
    const quantity = this.waiting(item, place);
    if (quantity > 0)
      await this.moveBetweenBins(item, place, quantity, null, this.any(this.bins.get(place)!)!);
    else return false;
  }

  /** Takes out what was sold off the shelf. */
  async tidyBins() {
    const [item, place] = [this.any(this.items)!, this.any(this.places())!];
    const bin = this.bins.get(place)!.find((one) => this.inBin(item, one) > 0);
    // Below zero, `waiting` tells how much the bins have too much. At -5 with 3 in this bin, 3 are
    // taken out and the other 2 are left for a later step.
    const quantity = Math.min(-this.waiting(item, place), bin ? this.inBin(item, bin) : 0);
    if (bin && quantity > 0) await this.moveBetweenBins(item, place, quantity, bin, null);
    else return false;
  }

  /**
   * A null bin stands for the goods of that place that lie in no bin, so putting away has no
   * source and tidying no target. The stock level stays the same either way.
   */
  async moveBetweenBins(
    item: Item,
    warehouse_id: number,
    quantity: number,
    from_bin_id: number | null,
    to_bin_id: number | null,
  ) {
    this.note(`${quantity} ${item.label} from ${from_bin_id} to ${to_bin_id}`);
    const goods = { product_id: item.id, variant_id: item.variant_id, warehouse_id };
    await this.shop.call('warehouse.putaway', { ...goods, quantity, from_bin_id, to_bin_id });
    // Booked only after the service has accepted the move, so a refusal leaves `binned` as it was.
    if (from_bin_id) this.fill(item, from_bin_id, -quantity);
    if (to_bin_id) this.fill(item, to_bin_id, quantity);
  }

  /** What customers have of a sale, or still get. */
  kept(id: number, item: Item): number {
    // The id must belong to a plain sale or a sold set. A plain sale is judged by its first line
    // alone.
    const sale = this.sales.find((one) => one.id === id);
    if (sale) return sale.voided || sale.lines[0]!.item !== item ? 0 : sale.lines[0]!.left;
    const set = this.soldSets.find((one) => one.id === id)!;
    // A set counts by its parts: 2 of the item in each set and 3 sets left make 6. An item that is
    // no part of it gives 0.
    return tidyQuantity((set.parts.find((part) => part.item === item)?.quantity ?? 0) * set.left);
  }
  sentOf = (sale: number, item: Item) => this.sent.get(key(item, sale)) ?? 0;
  /** Below zero where lists have more than is still sold. */
  toSend(sale: number, item: Item): number {
    // Claims of open lists count as taken, so two lists don't promise the same goods. Of 5 kept
    // with 2 sent and 2 listed, 1 is left to send; if the customer then keeps only 3, it is -1.
    const claims = this.lists
      .filter((list) => isOpen(list) && list.item === item)
      .flatMap((one) => one.claims);
    const listed = claims.filter((one) => one.sale === sale).reduce((sum, { quantity }) => sum + quantity, 0);
    return tidyQuantity(this.kept(sale, item) - this.sentOf(sale, item) - listed);
  }

  async list() {
    // Numbered pieces are sent from where they were sold.
    const places = (item: Item) => (item.kind === 'serials' ? [this.shop.warehouseId] : this.places());
    const stored = this.items.flatMap((item) =>
      places(item)
        .filter((place) => this.bins.get(place)!.some((bin) => this.inBin(item, bin) > 0))
        .map((place) => ({ item, place })),
    );
    const goods = this.any(stored);
    if (!goods) return false;
    const { item, place } = goods;
    // A sale that a count has found is listed only from `store`. `dispatch` relies on this when it
    // decides which level to correct.
    const sold = [...this.sales, ...this.soldSets]
      .map(({ id }) => id)
      .filter((id) => this.toSend(id, item) > 0)
      .filter((id) => place === this.store || !this.counted.has(key(item, id)));
    // Takes none to three sales. With none, the list is for samples and gets its quantity from
    // `extra`.
    const sales = this.random.shuffle(sold).slice(0, this.random.whole(0, 3));
    const claims = sales.map((sale) => {
      const all = this.toSend(sale, item);
      // Several sales on one list are each claimed in full; only a single sale may be claimed in
      // part, which leaves the rest for another list.
      return { sale, quantity: sales.length > 1 ? all : Math.min(all, this.some(item, 6)) };
    });
    const extra = sales.length === 0 ? this.some(item, 4) : 0;
    const quantity = tidyQuantity(claims.reduce((sum, claim) => sum + claim.quantity, extra));
    const receipts = sales.map((id) =>
      this.till.value<string>('SELECT receipt_no FROM sales WHERE id = ?', id),
    );
    const { id } = await this.shop.call('warehouse.savePick', {
      warehouse_id: place,
      reference: receipts.join(', ') || 'Samples',
      items: [{ product_id: item.id, variant_id: item.variant_id, quantity }],
    });
    this.note(`${id} at ${place}: ${quantity} ${item.label} for ${receipts}`);
    this.lists.push({ id, place, item, claims, extra, status: 'open' });
  }

  async pick() {
    const list = this.any(this.lists.filter(({ status }) => status === 'open' || status === 'picking'));
    if (!list) return false;
    const { items } = await this.shop.call('warehouse.getPick', { id: list.id });
    // A list that is open or being picked must have a line with something left to pick, so
    // `status` has to follow the service's answer after each pick.
    const line = this.any(items.filter((one) => one.quantity > one.picked_quantity))!;
    const [bin] = line.bins;
    if (!bin) return false;
    // One step empties at most one bin: 5 still to pick and 3 in the bin give 3, and a later step
    // goes on with the other 2.
    const quantity = Math.min(bin.quantity, tidyQuantity(line.quantity - line.picked_quantity));
    this.note(`${quantity} ${list.item.label} for ${list.id}`);
    // Too little stock is an accepted answer for samples and for goods sold elsewhere. For a line
    // whose sale was made here it is passed on as an error.
    const isFree = line.sale_id && !line.sold_elsewhere;
    try {
      const request = { item_id: line.id, bin_id: bin.bin_id, quantity };
      list.status = (await this.shop.call('warehouse.pickItem', request)).status;
    } catch (error) {
      if ((error as { code?: string }).code !== 'insufficient_stock' || isFree) throw error;
      return false;
    }
    // Only the bins change here. The level follows in `dispatch`, so picked samples still belong
    // to it until then.
    this.fill(list.item, bin.bin_id, -quantity);
  }

  async mark(list: List, status: 'packed' | 'dispatched' | 'cancelled', serials: string[] = []) {
    // Read before the status changes, because a cancelled list needs its bins and picked
    // quantities to put the goods back. Serial numbers go to the line without a sale.
    const { items } = await this.shop.call('warehouse.getPick', { id: list.id });
    const lines =
      serials.length > 0 ? [{ item_id: items.find((line) => !line.sale_id)!.id, serials }] : undefined;
    await this.shop.call('warehouse.setPickStatus', { id: list.id, status, lines });
    list.status = status;
    if (status === 'cancelled')
      for (const { bin_id, picked_quantity } of items)
        if (picked_quantity > 0) this.fill(list.item, bin_id!, picked_quantity);
  }

  async pack() {
    const list = this.any(this.lists.filter(({ status }) => status === 'picked'));
    if (!list) return false;
    await this.mark(list, 'packed');
  }

  async cancel() {
    const list = this.any(this.lists.filter(isOpen));
    if (!list) return false;
    this.note(`${list.id} ${list.item.label}`);
    await this.mark(list, 'cancelled');
  }

  async dispatch() {
    const list = this.any(this.lists.filter(({ status }) => status === 'packed'));
    if (!list) return false;
    const { item, place, claims, extra } = list;
    const serials = item.kind === 'serials' ? this.piecesAt(item, place).slice(0, extra) : [];
    // Only `extra` is compared with the level, since claimed goods were already taken from stock
    // when they were sold.
    const isShort = extra > this.level(item, place) || (item.kind === 'serials' && serials.length < extra);
    // The list is still open here, so its own claims are included. Below zero means that it holds
    // more than its customers still want.
    const isUndone = claims.some(({ sale }) => this.toSend(sale, item) < 0);
    this.note(`${list.id} ${item.label}${isUndone ? ', called off' : ''}`);
    if (isShort) return this.mark(list, 'cancelled');
    try {
      await this.mark(list, 'dispatched', serials);
    } catch (error) {
      // A refusal is expected if a sale was called off, and then the list is cancelled. If the
      // service sends it all the same, that is noted as a problem below.
      if (!isUndone) throw error;
      return this.mark(list, 'cancelled');
    }
    if (isUndone) this.say(`List ${list.id} sent what is no longer sold`);
    this.put(item, place, -extra);
    for (const number of serials) this.pieces.get(number)!.place = 0;
    // For 3 pieces sent from another place, the shop gets 3 back and that place loses 3. Sent from
    // the shop itself, both cancel out, as the sale has already lowered its level. A counted sale
    // is already back in the shop's level, so only the sending place loses them.
    for (const { sale, quantity } of claims) {
      // The till took it out of its own place, which still has it.
      if (!this.counted.has(key(item, sale))) this.put(item, this.shop.warehouseId, quantity);
      this.put(item, place, -quantity);
      this.sent.set(key(item, sale), tidyQuantity(this.sentOf(sale, item) + quantity));
    }
  }

  /** A customer who phones takes more of it, or less, before anything is sent. The lists go on for the new sale. */
  async bookAnew() {
    const { shop, till } = this;
    const isWaiting = ({ id, voided, returned, lines: [line] }: (typeof this.sales)[number]) =>
      !voided &&
      !returned &&
      line!.item.kind !== 'serials' &&
      this.sentOf(id, line!.item) === 0 &&
      !this.counted.has(key(line!.item, id));
    const before = this.any(this.sales.filter(isWaiting));
    if (!before) return false;
    const { item, left } = before.lines[0]!;
    const quantity = this.some(item, 6);
    this.note(`${quantity} ${item.label} instead of ${left}`);
    const lists = this.lists.filter(
      (list) => isOpen(list) && list.item === item && list.claims.some(({ sale }) => sale === before.id),
    );
    // Called with 1 before the old sale is voided and with -1 once the lists belong to the new
    // one. Reading the list anew each time lets `binned` and `status` follow whatever the service
    // has made of the picks.
    const picked = async (list: List, sign: 1 | -1) => {
      const { items, status } = await shop.call('warehouse.getPick', { id: list.id });
      for (const { bin_id, picked_quantity } of items)
        if (picked_quantity > 0) this.fill(item, bin_id!, sign * picked_quantity);
      list.status = status;
    };
    for (const list of lists) await picked(list, 1);
    await till.voidSale(before.id);
    before.voided = true;
    this.oversell(true);
    const line = till.line(item, quantity, { variant_id: item.variant_id });
    const { sale, items } = await till.sell(
      [line],
      [till.pay('cash', Math.round(quantity * item.selling_price))],
    );
    // Voiding gives back `left` and the new sale takes `quantity`: from 3 to 5 pieces the level
    // falls by 2.
    this.put(item, shop.warehouseId, left - quantity);
    this.sales.push({ id: sale.id, lines: [{ id: items[0]!.id, item, left: quantity, serials: [] }] });
    const { receipt_no } = (await shop.call('sales.get', { id: before.id })).sale;
    packInstead(shop.ctx(), { id: before.id, receipt_no }, sale);

    // The old claims are served in order. Claims of 2 and 3 with a new quantity of 4 become 2 and
    // 2; with a quantity of 1 the second drops to 0 and is removed.
    let rest = quantity;
    for (const list of lists) {
      for (const claim of list.claims.filter((one) => one.sale === before.id)) {
        claim.sale = sale.id;
        claim.quantity = Math.min(claim.quantity, rest);
        rest = tidyQuantity(rest - claim.quantity);
      }
      // The first list takes all of the increase, so what was on no list before is still on none:
      // of 5 with 2 listed, a change to 6 makes it 3 listed and 3 open.
      if (list === lists[0] && quantity > left)
        list.claims.push({ sale: sale.id, quantity: tidyQuantity(quantity - left) });
      list.claims = list.claims.filter((claim) => claim.quantity > 0);
      await picked(list, -1);
    }
  }

  /** What the shop has sold waits on its shelves until somebody sends it. */
  override holdsOnlyStock(place: number) {
    return place === this.store;
  }

  /** Whoever counts the shop, or sets its stock by hand, finds also what was sold there and is still to be sent. */
  override async count() {
    const here = this.shop.warehouseId;
    const item = this.any(this.items.filter(({ kind }) => kind !== 'serials'))!;
    const goods = this.items.filter(({ id }) => id === item.id);
    // An open list here may already have goods off the shelf, so no variant of the product is
    // counted until it is closed.
    if (this.lists.some((list) => isOpen(list) && list.place === here && goods.includes(list.item)))
      return false;
    const shelf = { warehouse_id: here, product_ids: [item.id] };
    const { id, items } = await this.shop.call('inventory.startCount', { kind: 'cycle', ...shelf });
    const lines = goods.map((one) => {
      const unsent = [...this.sales, ...this.soldSets]
        .map((sale) => ({
          place: key(one, sale.id),
          quantity: this.kept(sale.id, one) - this.sentOf(sale.id, one),
        }))
        .filter(({ place, quantity }) => quantity > 0 && !this.counted.has(place));
      // With a level of 4 and 3 sold but unsent, 7 are there. A count of 6 then raises the level
      // by 2, and marking the sales as counted keeps them from being added again.
      const there = unsent.reduce((sum, { quantity }) => sum + quantity, this.level(one, here));
      const counted_quantity = Math.max(0, tidyQuantity(there + this.random.pick([0, 0, 1, -1])));
      for (const { place } of unsent) this.counted.add(place);
      this.put(one, here, counted_quantity - this.level(one, here));
      return { id: items.find((line) => line.variant_id === one.variant_id)!.id, counted_quantity };
    });
    this.note(`${item.name}: ${lines.map(({ counted_quantity }) => counted_quantity)}`);
    if (this.random.draw() < 0.3) {
      // `lines` was made from `goods` in the same order, so one index fits both.
      for (const [at, { variant_id }] of goods.entries()) {
        const found = { quantity: lines[at]!.counted_quantity, set_to: true, reason: 'adjustment' } as const;
        await this.shop.call('inventory.adjust', {
          ...{ product_id: item.id, variant_id, warehouse_id: here },
          ...found,
        });
      }
      return;
    }
    await this.shop.call('inventory.saveCountItems', { count_id: id, items: lines });
    await this.shop.call('inventory.completeCount', { id });
  }

  /** What customers bring back are pieces that they were sent, as far as they have any. The rest is called off. */
  async bringBack<Result>(act: () => Promise<Result>): Promise<Result> {
    // Taken before the act, because what came back shows only as the fall in `kept`.
    const sent = [...this.sales, ...this.soldSets].flatMap(({ id }) =>
      this.items
        .filter((item) => this.sentOf(id, item) > 0)
        .map((item) => ({ id, item, kept: this.kept(id, item) })),
    );
    const result = await act();
    for (const { id, item, kept } of sent) {
      // With 5 kept and 3 sent, bringing back 1 leaves 4 and 2, so 2 are still to be sent.
      // Bringing back 4 uses up all that was sent and calls off one more.
      const back = kept - this.kept(id, item);
      this.sent.set(key(item, id), Math.max(0, tidyQuantity(this.sentOf(id, item) - back)));
    }
    return result;
  }
  override takeBack() {
    return this.bringBack(() => super.takeBack());
  }
  override voidSale() {
    return this.bringBack(() => super.voidSale());
  }
  override takeSetBack() {
    return this.bringBack(() => super.takeSetBack());
  }

  override check() {
    super.check();
    for (const item of this.items)
      for (const bin of [...this.bins.values()].flat()) {
        // `TOTAL` gives 0 rather than null for a bin without rows, which matches the 0 that
        // `inBin` gives for an unknown key.
        const held = this.till.value(
          'SELECT ROUND(TOTAL(quantity), 6) FROM warehouse_bin_stock WHERE bin_id = ? AND product_id = ? AND variant_id = ?',
          ...[bin, item.id, item.variant_id ?? 0],
        );
        if (held !== this.inBin(item, bin))
          this.say(`${item.label} in bin ${bin}: ${held}, should be ${this.inBin(item, bin)}`);
      }
  }
}
