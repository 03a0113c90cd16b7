/*
 * Simulates a restaurant whose goods arrive by spreadsheet and are then sold, returned, ordered,
 * put into sets and edited in old exports. Each action calls the shop and makes the same change in
 * `articles`, which `afterStep` compares with the stored stock, selling price and, where it is
 * known, cost. `open` has to come first, because it brings the articles that the other actions
 * pick from. Sales wait in `sold` for `takeBack`, orders in `ordered` for `receive`, and files in
 * `exports` for `editExport`.
 */
import { csvField } from '../../shared/csvField.ts';
import { parseCsv, splitCsv } from '../../shared/parseCsv.ts';
import type { Tables } from '../db/tables.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { productAsInput } from '../services/catalogue/imports/productCells.ts';
import type { CheckoutResult } from '../services/sales/records.ts';
import { buyerOf } from './buyer.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { recordSavedFiles } from './savedFiles.ts';
import { openShop } from './shop.ts';
import { type Goods, tillOf } from './till.ts';

/**
 * What the shop should hold of one article, in minor units. An uncounted article has 0 pieces
 * throughout. `cost` is null while the model cannot predict it, after a receipt or a return, until
 * an edited export sets it again.
 */
type Article = Goods & {
  sku: string;
  counted: boolean;
  pieces: number;
  cost: number | null;
  relabelled?: boolean;
  /** What the shop's own list says of it. */
  listed: Sheet[number];
};
type Sheet = ChannelInput<'products.importBulk'>['rows'];
/** A row of an export, and what it is about. Sets are in it too. */
type Exported = { row: Record<string, string>; article: Article | undefined };
/**
 * `used` lists the articles and pieces that left with the sale, parts and extras of a set
 * included, so that the same list can bring them back.
 */
type Sold = { sale: CheckoutResult; used: [Article, number][] };

const money = (minor: number) => (minor / 100).toFixed(2);

/** The file after somebody has opened and saved it in a spreadsheet, which takes codes for numbers. */
function savedInSpreadsheet(csv: string): string {
  // Plain digits lose what a number does not keep: 0100 becomes 100 and 12.50 becomes 12.5. From
  // 1e11 on the text turns into an exponent, so 4006381000000 and 4006381000001 both end as
  // 4.00638E+12 and no longer tell two articles apart.
  const cell = (text: string) => {
    if (!/^\d+(\.\d+)?$/.test(text)) return text;
    const number = Number(text);
    return number < 1e11 ? String(number) : number.toExponential(5).toUpperCase();
  };
  return splitCsv(csv)
    .map((row) => row.map((text) => csvField(cell(text))).join(','))
    .join('\r\n');
}

/** A restaurant whose goods come from spreadsheets, are bought, sold by themselves and in sets, and not always counted. */
export class ImportedGoods extends RandomDays {
  readonly shop = openShop({ type: 'restaurant', modules: ['purchasing', 'accounting', 'inventory'] });
  readonly till = tillOf(this.shop);
  readonly buyer = buyerOf(this.shop);
  readonly files = recordSavedFiles(this.shop);
  articles: Article[] = [];
  /**
   * `option` is the name under which the till adds one piece of `extra` to the set.
   */
  sets: { set: Goods; parts: [Article, number][]; option: string; extra: Article }[] = [];
  sold: Sold[] = [];
  /** Exports that somebody edits for some days, perhaps an older one. */
  exports: Exported[][] = [];
  ordered: { order: Awaited<ReturnType<ReturnType<typeof buyerOf>['order']>>; article: Article }[] = [];

  async open() {
    await this.till.openShifts(['owner']);
    for (let n = 0; n < 3; n++) await this.bringNew();
  }

  step() {
    return this.takeOneOf([
      this.bringNew,
      this.exportGoods,
      this.editExport,
      this.editExport,
      this.correctList,
      this.changeHere,
      this.changeHere,
      this.exchangeBarcodes,
      this.sell,
      this.sell,
      this.takeBack,
      this.order,
      this.receive,
      this.newSet,
      this.sellSet,
      this.sellSet,
      this.startOrStopCounting,
      this.sellOut,
    ]);
  }

  /**
   * A null cost is skipped. Stock is compared for uncounted articles too, which must show 0.
   */
  override async afterStep() {
    for (const article of this.articles) {
      const { name, pieces, selling_price, cost, id } = article;
      const held = this.till.stock(article);
      if (held !== pieces) this.say(`${held} of ${name} in stock, not ${pieces}`);
      const stored = await this.shop.call('products.get', { id });
      if (stored.selling_price !== selling_price) this.say(`${name} sells at ${stored.selling_price}`);
      if (cost !== null && stored.cost_price !== cost) this.say(`${name} costs ${stored.cost_price}`);
    }
    for (const problem of findInconsistencies(this.shop.db)) this.say(problem);
  }

  /**
   * Uncounted articles are passed over, which keeps them at 0. An article listed twice is moved
   * twice.
   */
  move(used: readonly [Article, number][], sign: 1 | -1) {
    for (const [article, quantity] of used) if (article.counted) article.pieces += sign * quantity;
  }
  /**
   * Checks each entry by itself and does not add up an article that is listed twice, so the caller
   * has to allow for that, as `sellSet` does.
   */
  has = (used: readonly [Article, number][]) =>
    used.every(([article, quantity]) => !article.counted || article.pieces >= quantity);

  async bringNew() {
    const n = this.articles.length;
    // Costs and prices are drawn from ranges that do not overlap, here and in the later edits, so
    // a drawn price is above any drawn cost.
    const [cost, price, pieces] = [
      this.random.whole(0, 900),
      this.random.whole(901, 3000),
      this.random.whole(0, 30),
    ];
    // Half of the forms start with a zero, which `savedInSpreadsheet` and `order` take away.
    const sku = this.any([`0${100 + n}`, `S${n}`])!;
    const name = `Goods ${n}`;
    const barcode = this.any([`00${5000 + n}`, `${4006381000000 + n}`, ''])!;
    const counted = this.chance(0.8);
    const row = { name, sku, barcode, cost: money(cost), price: money(price), qty: String(pieces) };
    const listed = { ...row, track_stock: counted ? 'yes' : 'no' };
    await this.shop.call('products.importBulk', { rows: [listed] });
    const id = this.till.value('SELECT id FROM products WHERE sku = ?', sku);
    // The file names a quantity even for uncounted goods, but the model expects no stock of them.
    const held = { counted, pieces: counted ? pieces : 0 };
    this.articles.push({ id, name, sku, selling_price: price, cost, ...held, listed });
  }

  /** Corrects one price in the shop's own list and brings all or most of it again, though much has changed since. */
  async correctList() {
    const article = this.any(this.articles)!;
    const selling_price = this.random.whole(901, 3000);
    const price = money(selling_price);
    // The same price again would change nothing, so there is nothing to test.
    if (price === article.listed.price) return false;
    Object.assign(article, { selling_price, listed: { ...article.listed, price } });
    // Sorted by id, so that the two snapshots can be compared as text.
    const costs = () => this.shop.db.prepare('SELECT id, cost_price FROM products ORDER BY id').all();
    const before = costs();
    // The name is never left out, so each row still says which article it means.
    const left = this.any([[], ['qty'], ['sku'], ['barcode', 'cost'], ['sku', 'barcode']])!;
    const rows = this.articles.map(({ listed }) =>
      Object.fromEntries(Object.entries(listed).filter(([heading]) => !left.includes(heading))),
    );
    if (this.chance(0.3)) rows.reverse();
    // A lone price that falls may be the cost.
    const said = { rows, columns: { selling_price: 'price' }, keep_changes: true };
    const answer = this.chance(0.3)
      ? await this.shop.call('products.importPrices', said)
      : await this.shop.call('products.importBulk', said);
    // `importPrices` reports `changed`, `importBulk` counts updated and created ones. All articles
    // are sent but one price is new, so more than one change means that an old value of the list
    // has overwritten a later one. No change is allowed, as the shop may already have that price.
    const changed = 'changed' in answer ? answer.changed : answer.updated + answer.created;
    if (answer.errors > 0 || changed > 1) this.say(JSON.stringify(answer));
    if (JSON.stringify(costs()) !== JSON.stringify(before)) this.say('The list has changed costs');
  }

  /** Somebody opens the export in a spreadsheet, and may leave out columns, call them otherwise, and sort the rows. */
  async exportGoods() {
    await this.shop.call(this.any(['products.exportCsv', 'products.priceListCsv'] as const)!);
    const rows = parseCsv(savedInSpreadsheet(this.files.at(-1)!.text));
    const isTidied = this.chance(0.5);
    const known = this.any(['name', 'sku'])!;
    // Name or sku stays to identify the row, and so do both prices. A tidied file keeps each other
    // column with a chance of 0.3, an untidied one keeps all.
    const headings = Object.keys(rows[0]!).filter(
      (heading) => [known, 'cost_price', 'selling_price'].includes(heading) || !isTidied || this.chance(0.3),
    );
    const names: Record<string, string> = this.chance(0.3)
      ? { cost_price: 'cost', selling_price: 'retail_price' }
      : {};
    // The article is looked up while the row still has its name, which may be among the columns
    // left out. A set finds none, and `editExport` then gives up on that row.
    const exported = rows.map((row) => ({
      row: Object.fromEntries(headings.map((heading) => [names[heading] ?? heading, row[heading]!])),
      article: this.articles.find(({ name }) => name === row.name),
    }));
    if (this.chance(0.3)) exported.reverse();
    this.exports = [...this.exports, exported].slice(-3);
  }

  /** Changes one price or cost in an export and imports the whole file again, though much may have changed here since. */
  async editExport() {
    const exported = this.any(this.exports);
    const edited = exported && this.any(exported);
    if (!exported || !edited?.article) return false;
    const { row, article } = edited;
    const [headings, least, most] = this.any([
      [['cost_price', 'cost'], 1, 900],
      [['selling_price', 'retail_price'], 901, 3000],
    ] as const)!;
    // The export may have its price columns renamed, so whichever heading is present is used.
    const heading = headings.find((heading) => heading in row)!;
    const amount = this.random.whole(least, most);
    // Compared as numbers, because the spreadsheet may have written 12.50 as 12.5.
    if (Number(row[heading]) === amount / 100) return false;
    // Changes the kept export itself, so a later import of the same file carries this edit as
    // well.
    row[heading] = money(amount);
    const said = { rows: exported.map(({ row }) => row), keep_changes: true };
    const answer = this.chance(0.5)
      ? await this.shop.call('products.importPrices', said)
      : await this.shop.call('products.importBulk', said);
    // The lower bound tells the two kinds apart: 1 belongs to costs, 901 to selling prices.
    // Setting a cost makes a null one known again.
    if (least === 1) article.cost = amount;
    else article.selling_price = amount;
    const changed = 'changed' in answer ? answer.changed : answer.updated + answer.created;
    if (changed > 1 || answer.errors > 0 || answer.reading.unclear.length > 0)
      this.say(`${changed} products changed, not ${article.name} alone: ${JSON.stringify(answer)}`);
  }

  /** Somebody gives an article another price on its own screen, and perhaps a longer name. */
  async changeHere() {
    const article = this.any(this.articles)!;
    const { id } = article;
    const stored = this.shop.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id)!;
    article.selling_price = this.random.whole(901, 3000);
    // A relabelled article keeps its name, and `exchangeBarcodes` refuses a renamed one, so no
    // article loses both signs by which an old list could find it. `listed` keeps the old name.
    if (this.chance(0.2) && !article.relabelled) article.name += ' new';
    const { name, selling_price } = article;
    await this.shop.call('products.save', { ...productAsInput(stored), id, name, selling_price });
  }

  /** The labels of two articles were mixed up. Nothing tells whose is whose where they have other names too. */
  async exchangeBarcodes() {
    const [one, other] = [this.any(this.articles)!, this.any(this.articles)!];
    if (one === other || [one, other].some(({ name }) => name.endsWith('new'))) return false;
    one.relabelled = other.relabelled = true;
    // Both are read before the first save, since the last one needs the barcode that the second
    // has replaced.
    const stored = [one, other].map(
      ({ id }) => this.shop.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id)!,
    ) as [Tables['products'], Tables['products']];
    const label = (product: Tables['products'], barcode: string | null) =>
      this.shop.call('products.save', { ...productAsInput(product), id: product.id, barcode });
    // The first article gives up its barcode before the second takes it, so at no moment do both
    // have the same one.
    await label(stored[0], null);
    await label(stored[1], stored[0].barcode);
    await label(stored[0], stored[1].barcode);
  }

  async sell() {
    const article = this.any(this.articles)!;
    const used: [Article, number][] = [[article, this.random.whole(1, 3)]];
    if (!this.has(used)) return false;
    const quantity = used[0]![1];
    const paid = this.till.pay('cash', quantity * article.selling_price);
    this.sold.push({ sale: await this.till.sell([this.till.line(article, quantity)], [paid]), used });
    this.move(used, -1);
  }

  /** A return or a void of the whole sale. */
  async takeBack() {
    const sold = this.any(this.sold);
    // What was sold uncounted and is counted by now would come back as a piece more.
    if (!sold || sold.used.some(([{ counted }]) => !counted)) return false;
    // Taken out of the list, so that no sale is returned twice.
    this.sold = this.sold.filter((other) => other !== sold);
    // `sell` and `sellSet` ring up a single line per sale, so returning the first line returns
    // everything.
    const [line] = sold.sale.items;
    if (this.chance(0.5)) await this.till.voidSale(sold.sale.sale.id);
    else await this.till.refund(sold.sale, [line!.quantity]);
    this.move(sold.used, 1);
    // The returned pieces may have left at another cost than today's, so the model stops
    // predicting it.
    for (const [article] of sold.used) article.cost = null;
  }

  /** From a sheet in which the article may have lost the zeros of its code. */
  async order() {
    const article = this.any(this.articles)!;
    const { sku, name } = article;
    const row = {
      Code: sku.replace(/^0/, ''),
      Item: name,
      Qty: '12',
      'Unit cost': money(this.random.whole(1, 900)),
    };
    const { lines } = await this.shop.call('purchasing.importLines', { rows: [row] });
    const items = lines.map(({ product_id, quantity, unit_cost }) => ({
      product_id: product_id!,
      quantity,
      unit_cost,
    }));
    // The shortened code, such as 100 for 0100, must still lead to the same article.
    if (items[0]?.product_id !== article.id) this.say(`A line for ${name} became ${lines[0]?.name}`);
    this.ordered.push({ order: await this.buyer.order(items), article });
  }

  /** All of it, of which one piece may go back. */
  async receive() {
    // Oldest order first. The 12 below is the quantity that `order` wrote into its sheet.
    const next = this.ordered.shift();
    if (!next) return false;
    const { order, article } = next;
    await this.buyer.receive(order, [12], { extra_costs: this.random.whole(0, 99) });
    const back = this.random.whole(0, 1);
    if (back) await this.buyer.sendBack(order, [back]);
    // Adds 12 or 11 pieces, or none if the article is not counted by now.
    this.move([[article, 12 - back]], 1);
    // Extra costs and the stock already there blend into the cost, which the model does not work
    // out.
    article.cost = null;
  }

  async newSet() {
    const [one, other] = [this.any(this.articles)!, this.any(this.articles)!];
    if (one === other || this.sets.length > 5) return false;
    const parts: [Article, number][] = [
      [one, 1],
      [other, 2],
    ];
    // The set opens without stock of its own. Selling it takes 1 and 2 pieces of its parts.
    const set = await this.till.product({
      product_type: this.any(['bundle', 'composite'] as const)!,
      opening_stock: 0,
      bundle_items: parts.map(([{ id }, quantity]) => ({ component_product_id: id, quantity })),
    });
    // This may be one of the two parts, which `sellSet` has to allow for.
    const extra = this.any(this.articles)!;
    const option = {
      name: `More ${extra.name}`,
      price: 0,
      ingredient_product_id: extra.id,
      ingredient_quantity: 1,
    };
    const group = { name: `Extras of ${set.name}`, options: [option], product_ids: [set.id] };
    await this.shop.call('restaurant.saveModifierGroup', group);
    this.sets.push({ set, parts, option: option.name, extra });
  }

  async sellSet() {
    const chosen = this.any(this.sets);
    if (!chosen) return false;
    const { set, parts, option, extra } = chosen;
    const used: [Article, number][] = [...parts, [extra, 1]];
    // Asks for 3 of the extra because it may also be a part. If it is the part taken twice, the
    // sale needs 2 + 1 = 3, yet with 2 in stock each entry alone would pass.
    if (!this.has([...parts, [extra, 3]])) return false;
    const line = this.till.line(set, 1, { modifiers: [{ name: option, price: 0 }] });
    this.sold.push({ sale: await this.till.sell([line], [this.till.pay('cash', set.selling_price)]), used });
    this.move(used, -1);
  }

  async startOrStopCounting() {
    const article = this.any(this.articles)!;
    const { sku, counted, pieces } = article;
    const rows = [{ sku, track_stock: counted ? 'no' : 'yes', qty: '7' }];
    const { applied } = await this.shop.call('products.importBulk', { rows });
    // The switch must be refused exactly when the article is counted and still has pieces. An
    // empty or an uncounted one must go through.
    if (applied !== !(counted && pieces > 0))
      this.say(`${article.name} may${applied ? '' : ' not'} be switched`);
    if (!applied) return false;
    // A sale from before would bring back what is no longer counted, or not yet.
    this.sold = this.sold.filter(({ used }) => used.every(([other]) => other !== article));
    // The shop's own list takes over the new row, so that a later `correctList` does not bring
    // back the old way of counting.
    const listed = { ...article.listed, ...rows[0] };
    Object.assign(article, { counted: !counted, pieces: counted ? 0 : 7, listed });
  }

  /**
   * Brings a counted article down to 0, after which `startOrStopCounting` can switch it off.
   */
  async sellOut() {
    const article = this.any(this.articles.filter(({ pieces }) => pieces > 0));
    if (!article) return false;
    const written = { product_id: article.id, quantity: article.pieces, reason: 'damage' } as const;
    await this.shop.call('inventory.adjust', written);
    article.pieces = 0;
  }
}
