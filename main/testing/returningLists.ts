/*
 * Brings the same price files into a shop over and over, while `held` keeps what each SKU should
 * cost by now. Acts that bring a file go through `bring`, which sends all its rows but copies into
 * `held` just the prices that differ from the file's `before`. `type` changes the shop and `held`
 * without touching a file, so the files grow stale. `afterStep` then compares the products table
 * with `held`, which `open` fills by bringing the shop's own list.
 */
import { parseCsv } from '../../shared/parseCsv.ts';
import { RandomDays } from './randomDays.ts';
import { recordSavedFiles } from './savedFiles.ts';
import { openShop } from './shop.ts';

const MONEY = ['cost_price', 'selling_price'] as const;
type Cells = Record<string, string>;
/** A file with its rows by SKU, what these said when the shop last got it, and the prices that return after an offer. */
type List = {
  headings: readonly string[];
  rows: Map<string, Cells>;
  /**
   * Empty until a generated list first comes in, so that each of its prices is news then.
   */
  before: Map<string, Cells>;
  usual?: Map<string, Cells>;
};

const GOODS = Array.from({ length: 24 }, (_, n) => ({
  sku: `H-${n}`,
  barcode: String(6_000_000_000_001 + n),
  name: `${['Hammer', 'Nails', 'Screw', 'Pipe', 'Glue', 'Saw'][n % 6]} No. ${n}`,
}));
const OWN = ['name', 'sku', 'barcode', 'cost_price', 'selling_price'];
const SUPPLIERS = [
  ['name', 'barcode', 'cost_price'],
  ['name', 'sku', 'cost_price'],
  ['barcode', 'name', 'cost_price'],
];

/**
 * A shop whose own list, price lists of three suppliers and edited exports come in again and again. Each time, only what was changed in
 * that file is news: the rest is older than what was typed or imported since.
 */
export class ReturningLists extends RandomDays {
  readonly shop = openShop();
  readonly files = recordSavedFiles(this.shop);
  readonly held = new Map<string, Cells>(GOODS.map(({ sku }) => [sku, {}]));
  readonly own = this.listOf(OWN, GOODS);
  /**
   * Goods 0, 3, 6 and so on belong to the first supplier, and each supplier may also carry others,
   * so no product is without one.
   */
  readonly suppliers = SUPPLIERS.map((headings, at) =>
    this.listOf(
      headings,
      GOODS.filter((_, n) => n % 3 === at || this.chance(0.4)),
    ),
  );
  exports: List[] = [];

  /**
   * Draws hundredths and answers text: 123456 becomes "1234.56". The lowest selling price,
   * 10000.00, stays above the highest cost, 9000.00.
   */
  price(column: string): string {
    const [least, most] = column === 'cost_price' ? [1000, 900_000] : [1_000_000, 9_000_000];
    return (this.random.whole(least, most) / 100).toFixed(2);
  }

  listOf(headings: readonly string[], goods: readonly Cells[]): List {
    const priced = (row: Cells) =>
      MONEY.map((column) => [column, this.price(column)]).concat(Object.entries(row));
    const rows = new Map(goods.map((row) => [row.sku!, Object.fromEntries(priced(row))] as const));
    return { headings, rows, before: new Map(), usual: structuredClone(rows) };
  }

  open = () => this.bring(this.own);

  step() {
    const { bringSupplier, bringOwn, exportGoods, editExport, type } = this;
    return this.takeOneOf([bringSupplier, bringSupplier, bringOwn, exportGoods, editExport, type, type]);
  }

  override async afterStep() {
    const prices = 'SELECT sku, cost_price, selling_price FROM products';
    for (const { sku, ...stored } of this.shop.db
      .prepare<{ sku: string } & Record<string, number>>(prices)
      .all())
      for (const column of MONEY) {
        // Rounding is needed because 19.99 * 100 gives 1998.9999999999998. A price missing from
        // `held` becomes NaN, which equals nothing and is reported.
        const right = Math.round(Number(this.held.get(sku)![column]) * 100);
        if (stored[column] !== right) this.say(`${column} of ${sku} is ${stored[column]}, not ${right}`);
      }
  }

  async bring(list: List) {
    const lines = [...list.rows.values()].map((row) => list.headings.map((heading) => row[heading]));
    // Joining turns each inner array into cells with commas but no quotes, so no cell may contain
    // a comma.
    const rows = parseCsv([list.headings, ...lines].join('\n'));
    const isFirst = list === this.own && list.before.size === 0;
    const channel = isFirst || this.chance(0.5) ? 'products.importBulk' : 'products.importPrices';
    const of_supplier = this.suppliers.includes(list);
    const answer = await this.shop.call(channel, { rows, of_supplier, keep_changes: true });
    if (answer.errors + answer.reading.unclear.length > 0) this.say(JSON.stringify(answer));
    // If a file said 12.00 last time and still does, a 15.00 typed since stays in `held`.
    for (const [sku, row] of list.rows)
      for (const column of MONEY)
        if (list.headings.includes(column) && row[column] !== list.before.get(sku)?.[column])
          this.held.get(sku)![column] = row[column]!;
    // Must follow the comparison above, and must be a copy, because `editSome` changes the rows in
    // place.
    list.before = structuredClone(list.rows);
  }

  editSome(list: List) {
    for (let n = this.random.whole(1, 4); n > 0; n--) {
      const column = this.any(MONEY.filter((column) => list.headings.includes(column)))!;
      const [sku, row] = this.any([...list.rows])!;
      const usual = list.usual?.get(sku)?.[column];
      row[column] = usual && this.chance(0.3) ? usual : this.price(column);
    }
  }

  async bringSupplier() {
    const list = this.any(this.suppliers)!;
    if (list.before.size > 0) this.editSome(list);
    await this.bring(list);
  }

  async bringOwn() {
    this.editSome(this.own);
    await this.bring(this.own);
  }

  async exportGoods() {
    await this.shop.call(this.any(['products.exportCsv', 'products.priceListCsv'] as const)!);
    const rows = new Map(parseCsv(this.files.at(-1)!.text).map((row) => [row.sku!, row]));
    const headings = Object.keys(rows.values().next().value!);
    // The shop wrote these prices itself, so `before` starts equal to the rows and just later
    // edits are news. The last four exports are kept.
    this.exports = [...this.exports, { headings, rows, before: structuredClone(rows) }].slice(-4);
  }

  async editExport() {
    const list = this.any(this.exports);
    if (!list) return false;
    this.editSome(list);
    await this.bring(list);
  }

  /** Somebody changes the prices of goods here, which no file knows. */
  async type() {
    const { sku } = this.any(GOODS)!;
    const prices = Object.fromEntries(MONEY.map((column) => [column, this.price(column)]));
    this.held.set(sku, prices);
    const { rows } = await this.shop.call('products.list', { search: sku });
    // A search for H-1 may also find H-10, so the exact SKU decides.
    const { id, name, barcode, tax_rate_id } = rows.find((row) => row.sku === sku)!;
    const [cost_price, selling_price] = MONEY.map((column) => Math.round(Number(prices[column]) * 100));
    await this.shop.call('products.save', {
      ...{ id, name, sku, barcode, tax_rate_id },
      ...{ cost_price: cost_price!, selling_price: selling_price! },
    });
  }
}
