import { parseCsv } from '../../shared/parseCsv.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { foldCase } from '../platform/importRows.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { openShop } from './shop.ts';
import { tillOf } from './till.ts';

type Item = { name: string; sku: string; barcode: string };
type Held = Item & { id: number; price: number; cost: number; pieces: Map<number, number>; active: boolean };
type Column = keyof typeof HEADINGS;

const ITEMS: readonly Item[] = [
  { name: 'Tea', sku: 'A-1', barcode: '4006381333931' },
  { name: 'Café au lait', sku: 'b-2', barcode: '' },
  { name: 'Éclair', sku: '', barcode: '' },
  { name: 'Pipe 1/2"', sku: '00123', barcode: '0012345678905' },
  { name: 'Nail, long', sku: '00045', barcode: '12345670' },
  { name: 'Coca Cola', sku: '', barcode: '5000112637922' },
  { name: "Ma's jam", sku: 'Jam;1', barcode: 'ab-99' },
  { name: 'Apple', sku: '', barcode: '000321' },
  { name: '=Best soap', sku: '-X', barcode: '' },
];

const HEADINGS = {
  name: ['Name', 'Product Name', 'ITEM'],
  sku: ['SKU', 'Item Code', 'code'],
  barcode: ['Barcode', 'EAN', 'upc'],
  price: ['Price', 'Selling Price', 'retail-price'],
  cost: ['Cost', 'Buying price'],
  qty: ['Qty', 'On hand', 'stock'],
  location: ['Location', 'Store'],
};

/** A shop with two warehouses that gets lists of the same goods from everywhere, each written in another way. */
export class ImportedFiles extends RandomDays {
  readonly shop = openShop();
  readonly till = tillOf(this.shop);
  readonly held = new Map<Item, Held>();
  places: number[] = [];
  decimalComma = false;

  async open() {
    await this.till.openShifts(['owner']);
    this.decimalComma = this.chance(0.5);
    if (this.decimalComma) await this.shop.call('settings.update', { locale: 'de-DE' });
    const second = { code: 'W2', name: 'Second', branch_id: this.shop.branchId, purpose: 'store' } as const;
    await this.shop.call('inventory.saveWarehouse', { ...second, is_default: false, is_active: true });
    this.places = [this.shop.warehouseId, this.till.value(`SELECT id FROM warehouses WHERE code = 'W2'`)];
  }

  step() {
    return this.takeOneOf([this.bring, this.bring, this.sell, this.remove, this.reprice]);
  }

  override async afterStep() {
    const { value } = this.till;
    const products = value('SELECT COUNT(*) FROM products WHERE deleted_at IS NULL');
    if (products !== this.held.size) this.say(`${products} products, not ${this.held.size}`);
    let worth = 0;
    for (const { id, name, price, cost, pieces } of this.held.values()) {
      const stored = await this.shop.call('products.get', { id });
      if (stored.selling_price !== price || stored.cost_price !== cost)
        this.say(`${name} costs ${stored.cost_price} and ${stored.selling_price}, not ${cost} and ${price}`);
      for (const place of this.places) {
        const level = 'SELECT SUM(quantity) FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?';
        const quantity = value(level, id, place) ?? 0;
        if (quantity !== (pieces.get(place) ?? 0))
          this.say(`${quantity} of ${name}, not ${pieces.get(place)}`);
        worth += quantity * cost;
      }
    }
    const inventory = value(`SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1200'`) ?? 0;
    if (inventory !== worth) this.say(`Inventory is ${inventory}, not ${worth}`);
    for (const problem of findInconsistencies(this.shop.db)) this.say(problem);
  }

  async bring() {
    const extra = (['sku', 'barcode', 'cost', 'qty', 'location'] as const).filter(() => this.chance(0.6));
    const columns: Column[] = ['name', 'price', ...extra];
    const warehouse_id = this.any(this.places)!;
    const rows = ITEMS.filter((item) => this.chance(0.4) && this.isKnownBy(item, columns)).map((item) => {
      const [price, cost, qty] = [
        this.random.whole(1000, 200_000),
        this.random.whole(1, 999),
        this.random.whole(0, 30),
      ];
      return { item, price, cost, qty, place: this.any([null, ...this.places])! };
    });
    const text = this.written(
      columns,
      rows.map(({ item, price, cost, qty, place }) => ({
        ...item,
        price: this.amount(price),
        cost: this.amount(cost),
        qty: this.any([`${qty}`, `${qty} pcs`])!,
        location: place ? (place === this.places[0] ? 'main store' : 'W2') : '',
      })),
    );
    this.log.push(text);
    const sheet: ChannelInput<'products.importBulk'>['rows'] = parseCsv(text, { blankRows: true });
    const send = (said = {}) => this.shop.call('products.importBulk', { rows: sheet, warehouse_id, ...said });
    const first = await send();
    // A lone "Price" that falls may be the cost.
    const isAsked = first.reading.unclear.length > 0;
    const answer = isAsked ? await send({ columns: { selling_price: 'price' } }) : first;
    if (!answer.applied) this.say(JSON.stringify(answer.rows.filter(({ problem }) => problem)));

    for (const { item, price, cost, qty, place } of rows) {
      const made = answer.rows.find(({ name }) => foldCase(name) === foldCase(item.name));
      const id = this.till.value('SELECT id FROM products WHERE sku = ?', made?.sku ?? '');
      const unknown = { ...item, id, price, cost: 0, pieces: new Map<number, number>(), active: true };
      const held = this.held.get(item) ?? unknown;
      if (held === unknown) {
        if (!columns.includes('sku')) held.sku = '';
        if (!columns.includes('barcode')) held.barcode = '';
        this.held.set(item, held);
      }
      const named = columns.includes('location') && place;
      const isFirst = named ? !held.pieces.has(named) : held.pieces.size === 0;
      if (columns.includes('qty') && qty > 0 && isFirst) held.pieces.set(named || warehouse_id, qty);
      held.price = price;
      if (columns.includes('cost')) held.cost = cost;
      if (columns.includes('barcode') && item.barcode) held.barcode = item.barcode;
    }
  }

  /** A file whose codes the shop has never heard of would bring new goods. */
  isKnownBy(item: Item, columns: readonly Column[]): boolean {
    const held = this.held.get(item);
    const codes = (['sku', 'barcode'] as const).filter((column) => columns.includes(column) && item[column]);
    return !held || codes.length === 0 || codes.some((column) => held[column] === item[column]);
  }

  /** As some program or other saves it. */
  written(columns: readonly Column[], rows: readonly Record<Column, string>[]): string {
    const separator = this.any([',', ';', '\t'])!;
    const [quotesAll, capitals] = [this.chance(0.3), this.chance(0.2)];
    const codes = this.any(['whole', 'whole', 'cut', 'number', 'formula']);
    const field = (text: string) =>
      quotesAll || text.includes(separator) ? `"${text.replaceAll('"', '""')}"` : text;
    const cell = (column: Column, text: string) => {
      if (column === 'name') {
        const name = this.any([text, text, text.replace(' ', '\u00a0'), text.normalize('NFD')])!;
        return field(capitals ? name.toUpperCase() : name);
      }
      if (column !== 'sku' && column !== 'barcode') return field(text);
      if (!text) return field(this.any(['', '-', 'N/A'])!);
      if (codes === 'cut' && /^\d+$/.test(text)) return field(String(Number(text)));
      if (codes === 'number' && /^\d+$/.test(text))
        return field(this.any([`${Number(text)}.0`, Number(text).toLocaleString('en')])!);
      return field(codes === 'formula' ? `="${text}"` : capitals ? text.toUpperCase() : text);
    };
    const lines = rows.map((row) => columns.map((column) => cell(column, row[column])).join(separator));
    const headings = columns.map((column) => field(this.any(HEADINGS[column])!)).join(separator);
    return [headings, ...lines, ''].join(this.any(['\n', '\r\n', '\r']));
  }

  amount(minor: number): string {
    const locale = this.decimalComma ? 'de-DE' : 'en-US';
    const [plain, grouped] = [false, true].map((useGrouping) =>
      (minor / 100).toLocaleString(locale, { useGrouping, minimumFractionDigits: 2 }),
    );
    return this.any([plain!, grouped!, `$${grouped}`, `${grouped} USD`, `Rs. ${plain}`])!;
  }

  async sell() {
    const place = this.places[0]!;
    const held = this.any(
      [...this.held.values()].filter(({ active, pieces }) => active && (pieces.get(place) ?? 0) > 1),
    );
    if (!held) return false;
    const line = this.till.line({ ...held, selling_price: held.price }, 2);
    await this.till.sell([line], [this.till.pay('cash', 2 * held.price)]);
    held.pieces.set(place, held.pieces.get(place)! - 2);
  }

  /** Goods in stock are only deactivated. */
  async remove() {
    const [item, held] = this.any([...this.held]) ?? [];
    if (!item || !held) return false;
    await this.shop.call('products.delete', { id: held.id });
    held.active = false;
    if (this.till.value('SELECT deleted_at FROM products WHERE id = ?', held.id)) this.held.delete(item);
  }

  async reprice() {
    const held = this.any([...this.held.values()]);
    if (!held) return false;
    const { sku, barcode, name } = held;
    const known = this.any([{ sku }, { barcode }].filter((code) => Object.values(code).some(Boolean))) ?? {
      name: name.toUpperCase(),
    };
    held.cost = this.random.whole(1, 999);
    await this.shop.call('products.importPrices', { rows: [{ ...known, cost: this.amount(held.cost) }] });
  }
}
