/*
 * Writes price lists and delivery files as three differing suppliers would, parses them and sends
 * the rows to the shop's import channels. The goods kept here carry the cost and price that the
 * shop should hold. Bringing prices changes those costs once an import was accepted, and afterStep
 * compares them with the stored products. A delivery is judged by the lines read from it and
 * changes no expected cost.
 */
import { isHeadings } from '../../shared/catalogue/importColumns.ts';
import { csvField } from '../../shared/csvField.ts';
import { parseCsv } from '../../shared/parseCsv.ts';
import { gs1CheckDigit } from '../../shared/printing/barcodes/encode.ts';
import { isSheetHeadings } from '../../shared/purchasing/sheetHeadings.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { openShop } from './shop.ts';

/**
 * Cost and price are for one piece, in hundredths of the currency unit, and are what the shop is
 * expected to hold.
 */
type Goods = { id: number; name: string; sku: string; barcode: string; cost: number; price: number };
/** An article of a supplier, which the shop may not have. */
type Article = { code: string; name: string; barcode: string; pieces: number; goods: Goods | null };
/**
 * An empty heading means that this supplier's files lack the column.
 */
type Supplier = { headings: Record<Column, string>; separator: string; articles: Article[] };
type Column = 'code' | 'barcode' | 'name' | 'pieces' | 'cost' | 'recommended';
type Rows = ChannelInput<'products.importPrices'>['rows'];

/** How each of them calls its columns. */
const LAYOUTS: readonly Record<Column, string>[] = [
  {
    code: 'Code',
    barcode: 'EAN',
    name: 'Description',
    pieces: 'Case size',
    cost: 'Trade Price',
    recommended: 'RRP',
  },
  { code: 'Item #', barcode: 'Barcode', name: 'Item', pieces: 'Pack size', cost: 'Cost', recommended: '' },
  { code: 'Art. no.', barcode: '', name: 'Product', pieces: '', cost: 'New price', recommended: '' },
];
/**
 * The comma in one name is also a possible separator, so that cell needs quoting. There must be at
 * most ten names, as the position supplies a single digit of the barcode.
 */
const NAMES = [
  'Tea',
  'Soap bar',
  'Café',
  'Rice 5kg',
  'Blue pen',
  'Lamp',
  'Cola 33cl',
  'Nail, long',
  'Salt',
  'Jam',
];

/** A shop that gets a new price list of each of its suppliers every month, and enters their deliveries from files. */
export class SupplierLists extends RandomDays {
  readonly shop = openShop({ modules: ['purchasing'] });
  readonly goods: Goods[] = [];
  suppliers: Supplier[] = [];

  async open() {
    for (const [at, name] of NAMES.entries()) {
      const [cost, price] = [this.random.whole(50, 2000), this.random.whole(2500, 6000)];
      const sku = this.any([`${1001 + at}`, `S-${at}`, ''])!;
      const digits = this.any([`40063813339${at}`, ''])!;
      // Eleven fixed digits and the position make twelve, and the check digit the thirteenth.
      // Goods without digits stay without a barcode.
      const barcode = digits && digits + gs1CheckDigit(digits);
      const saved = { name, sku, barcode, cost_price: cost, selling_price: price, tax_rate_id: null };
      const { id } = await this.shop.call('products.save', { ...saved, opening_stock: 5 });
      this.goods.push({ id, name, sku, barcode, cost, price });
    }
    // They number their articles from 1001 too, and write the names in capitals.
    this.suppliers = LAYOUTS.map((headings, at) => {
      // Deals the goods out in turn, so each has exactly one supplier: the first gets positions 0,
      // 3, 6 and 9.
      const own = this.goods.filter((_, n) => n % LAYOUTS.length === at);
      const others = ['Zebra mat', 'Quilt', 'Vase'].map((name) => ({ name, barcode: '', goods: null }));
      const listed = [
        ...own.map((goods) => ({ name: goods.name, barcode: goods.barcode, goods })),
        ...others,
      ];
      // Codes count from 1003 and can equal the shop's code of other goods: Tea is 1003 in the
      // first list, which may be the sku of Café. Rice 5kg would get 1004, possibly its own sku,
      // and then takes 1051 instead.
      return {
        headings,
        separator: this.any([',', ';'])!,
        articles: listed.map((article, n) => ({
          ...article,
          name: this.chance(0.5) ? article.name.toUpperCase() : article.name,
          // Never by chance the shop's own code of the same goods.
          code: String(article.goods?.sku === `${1003 + n}` ? 1050 + n : 1003 + n),
          pieces: headings.pieces ? this.any([6, 12, 24])! : 1,
        })),
      };
    });
  }

  step() {
    return this.takeOneOf([this.bringPrices, this.bringPrices, this.enterDelivery]);
  }

  override async afterStep() {
    // No step changes the selling price, so this also shows that a supplier's list leaves it
    // alone.
    for (const { id, name, cost, price } of this.goods) {
      const stored = await this.shop.call('products.get', { id });
      if (stored.cost_price !== cost || stored.selling_price !== price)
        this.say(`${name} costs ${stored.cost_price} and ${stored.selling_price}, not ${cost} and ${price}`);
    }
    for (const problem of findInconsistencies(this.shop.db)) this.say(problem);
  }

  write(
    supplier: Supplier,
    lines: readonly Record<string, string>[],
    headings: Record<string, string>,
  ): string {
    // Columns without a heading are left out of the file altogether.
    const columns = Object.keys(headings).filter((column) => headings[column]);
    const row = (cells: readonly string[]) =>
      cells.map((cell) => csvField(cell, supplier.separator)).join(supplier.separator);
    // Half of the files open with a title and a blank line, so the headings aren't always in the
    // first row.
    const title = this.any([[], ['Prices from next month', '']])!;
    const text = [
      ...title,
      row(columns.map((column) => headings[column]!)),
      ...lines.map((line) => row(columns.map((column) => line[column] ?? ''))),
    ].join('\n');
    this.log.push(text);
    return text;
  }

  costOf({ goods, pieces }: Article): number {
    const known = goods?.cost ?? 700;
    // Rounded for one piece before multiplying, so the cost of a case divides back evenly: 1000 at
    // 105 percent is 1050, and 12 pieces cost 12600. Articles that the shop lacks start from 700.
    return Math.max(1, Math.round((known * this.random.whole(90, 112)) / 100)) * pieces;
  }

  /** The person says which price is which, as for every list, and whether the costs are those of cases. */
  async bringPrices() {
    const supplier = this.any(this.suppliers)!;
    const listed = supplier.articles
      .filter(() => this.chance(0.7))
      .map((article) => ({ article, cost: this.costOf(article) }));
    if (listed.length === 0) return false;
    const sign = this.any(['', '$', ' USD'])!;
    // The recommended price is twice the cost of a piece: 12600 for 12 pieces gives 21.00 beside a
    // case cost of 126.00.
    const text = this.write(
      supplier,
      listed.map(({ article, cost }) => ({
        ...{
          code: article.code,
          barcode: article.barcode,
          name: article.name,
          pieces: String(article.pieces),
        },
        ...{
          cost: `${(cost / 100).toFixed(2)}${sign}`,
          recommended: ((cost / article.pieces) * 0.02).toFixed(2),
        },
      })),
      supplier.headings,
    );
    const rows: Rows = parseCsv(text, { blankRows: true, isHeadings });
    // Columns are named by their heading in lower case with an underscore, so Trade Price becomes
    // trade_price. The empty selling price says that no column holds one.
    const columns = { cost_price: supplier.headings.cost.toLowerCase().replace(' ', '_'), selling_price: '' };
    const said = supplier.headings.pieces ? { cost_of_pack: true } : {};
    // Columns are merged last, so an answer about one column keeps what was said about the others.
    const send = (more: { preview?: boolean; columns?: Record<string, string> } = {}) =>
      this.shop.call('products.importPrices', {
        ...{ rows, of_supplier: true, ...said, ...more },
        columns: { ...columns, ...more.columns },
      });
    // Whoever is asked, or sees that its codes are those of other goods here, says that it has none of the shop's.
    const { rows: seen, reading } = await send({ preview: true });
    const isSeen =
      reading.unclear.includes('sku') ||
      seen.some(({ warnings, problem }) => problem !== undefined || warnings.includes('other_name'));
    const answer = await send(isSeen ? { columns: { sku: '' } } : {});
    // A failed import ends here, before the expected costs change.
    if (answer.errors + answer.reading.unclear.length > 0) return this.say(JSON.stringify(answer));
    // Articles missing from this list keep their earlier cost.
    for (const { article, cost } of listed)
      if (article.goods) article.goods.cost = Math.round(cost / article.pieces);
  }

  /** What arrives is read into an order, in cases. */
  async enterDelivery() {
    const supplier = this.any(this.suppliers)!;
    // Only goods that the shop has are delivered, so each line should find its product.
    const listed = supplier.articles
      .filter(({ goods }) => goods && this.chance(0.6))
      .map((article) => ({ article, cost: this.costOf(article), count: this.random.whole(1, 9) }));
    if (listed.length === 0) return false;
    // Drops the headings of the price list's cost columns, because a delivery has its own for
    // quantity, unit price and amount.
    const { cost, recommended, ...named } = supplier.headings;
    const text = this.write(
      supplier,
      listed.map(({ article, cost, count }) => ({
        ...{
          code: article.code,
          barcode: article.barcode,
          name: article.name,
          pieces: String(article.pieces),
        },
        ...{ qty: String(count), each: (cost / 100).toFixed(2), total: ((cost * count) / 100).toFixed(2) },
      })),
      { ...named, qty: 'Qty', each: 'Unit price', total: 'Amount' },
    );
    const rows = parseCsv(text, { isHeadings: isSheetHeadings });
    const said = supplier.headings.pieces ? { in_packs: true } : {};
    const send = (more = {}) => this.shop.call('purchasing.importLines', { rows, ...said, ...more });
    const first = await send();
    // Names that don't fit or lines with problems suggest that the codes were taken for the shop's
    // own, so the file is read again without them.
    const { lines } = first.other_names + first.problems > 0 ? await send({ columns: { code: '' } }) : first;
    // Relies on the lines coming back in the order in which they were written.
    for (const [at, { article, cost, count }] of listed.entries()) {
      const line = lines[at]!;
      // Cases are turned into pieces: 3 cases of 12 at 12600 should read as 36 pieces at 1050.
      // Both objects list their keys in the same order, as the comparison of their JSON needs.
      const right = { id: article.goods!.id, quantity: count * article.pieces, cost: cost / article.pieces };
      const read = { id: line.product_id, quantity: line.quantity, cost: line.unit_cost };
      if (line.problem || JSON.stringify(read) !== JSON.stringify(right))
        this.say(`${article.name}: ${line.problem} ${JSON.stringify(read)}, not ${JSON.stringify(right)}`);
    }
  }
}
