/*
 * Simulates a shop that keeps receiving product lists in changing layouts, beside a model of what
 * it should hold. `open` has to run first, since it fills `places` and settles the decimal sign.
 * Each action of `step` calls the shop's own channels and makes the same change in `held`, which
 * `afterStep` compares with the database and the ledger. Lists go from `written` as text through
 * `read` to `products.importBulk`. `last` keeps the sheet of the latest `bring` or `correctFile`,
 * so that it can be corrected and brought again.
 */
import { isHeadings } from '../../shared/catalogue/importColumns.ts';
import { parseCsv } from '../../shared/parseCsv.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { foldCase } from '../platform/importRows.ts';
import { findInconsistencies } from './consistency.ts';
import { RandomDays } from './randomDays.ts';
import { openShop } from './shop.ts';
import { tillOf } from './till.ts';

type Item = { name: string; sku: string; barcode: string };
/** What a warehouse opened with and holds now. Once it was counted, nobody asks what it opened with. */
type Shelf = { opened: number; pieces: number; counted: boolean };
/**
 * What the shop should have stored for one item. Price and cost are in minor units, so 1250 is
 * 12.50. `shelves` is keyed by warehouse id. A missing key means that no stock was opened there,
 * which differs from a shelf sold down to 0: the former can still be opened by a list.
 */
type Held = Item & {
  id: number;
  price: number;
  cost: number;
  shelves: Map<number, Shelf>;
  active: boolean;
  sold: boolean;
};
/**
 * Partial, because a list of stock carries no prices. `written` turns a missing value into an
 * empty cell.
 */
type Row = Partial<Record<Column, string>>;
type Sheet = ChannelInput<'products.importBulk'>['rows'];
type Column = keyof typeof HEADINGS;

/**
 * Chosen to be hard to read back: codes with leading zeros, separators and quotes inside names,
 * accents, missing codes, and text that starts like a formula. The objects are also the keys of
 * `held`, so they are found by identity and a copy would not match.
 */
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
  sku: ['SKU', 'Item Code', 'code', 'Item #'],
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
  /**
   * An item enters when a list first creates it and leaves once the shop has really deleted it, so
   * the size must equal the number of products not deleted.
   */
  readonly held = new Map<Item, Held>();
  places: number[] = [];
  decimalComma = false;
  /** The file that was brought last, and what is in it. */
  last: { sheet: Sheet; columns: Record<string, string>; items: readonly Item[] } | undefined;

  async open() {
    await this.till.openShifts(['owner']);
    this.decimalComma = this.chance(0.5);
    if (this.decimalComma) await this.shop.call('settings.update', { locale: 'de-DE' });
    const second = { code: 'W2', name: 'Second', branch_id: this.shop.branchId, purpose: 'store' } as const;
    await this.shop.call('inventory.saveWarehouse', { ...second, is_default: false, is_active: true });
    // The main warehouse has to come first, because `nameOf` and `sell` take `places[0]` for it.
    this.places = [this.shop.warehouseId, this.till.value(`SELECT id FROM warehouses WHERE code = 'W2'`)];
  }

  /**
   * An action that finds nothing to work on returns false before it touches the model. The methods
   * are passed unbound and use `this`, so they have to be called on this object.
   */
  step() {
    const { bring, correctFile, correctStock, edit, sell, remove, reprice } = this;
    return this.takeOneOf([bring, bring, correctFile, correctStock, edit, sell, sell, remove, reprice]);
  }

  override async afterStep() {
    const { value } = this.till;
    const products = value('SELECT COUNT(*) FROM products WHERE deleted_at IS NULL');
    if (products !== this.held.size) this.say(`${products} products, not ${this.held.size}`);
    let worth = 0;
    for (const { id, name, price, cost, shelves } of this.held.values()) {
      const stored = await this.shop.call('products.get', { id });
      if (stored.selling_price !== price || stored.cost_price !== cost)
        this.say(`${name} costs ${stored.cost_price} and ${stored.selling_price}, not ${cost} and ${price}`);
      for (const place of this.places) {
        const level = 'SELECT SUM(quantity) FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?';
        // Without any level rows the sum is NULL, which counts as 0, just like a missing shelf in
        // the model.
        const quantity = value(level, id, place) ?? 0;
        const pieces = shelves.get(place)?.pieces ?? 0;
        if (quantity !== pieces) this.say(`${quantity} of ${name}, not ${pieces}`);
        // Takes the stored quantity instead of the model's, so the ledger is measured against the
        // stock the database really has. With 3 pieces at 250 and 2 at 100 the balance must be
        // 950.
        worth += quantity * cost;
      }
    }
    const inventory = value(`SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1200'`) ?? 0;
    if (inventory !== worth) this.say(`Inventory is ${inventory}, not ${worth}`);
    for (const problem of findInconsistencies(this.shop.db)) this.say(problem);
  }

  /**
   * Imports one random file twice and only then moves the model, row by row and just for the
   * columns that the file had. The second import of the same sheet must create and update nothing.
   */
  async bring() {
    const extra = (['sku', 'barcode', 'cost', 'qty', 'location'] as const).filter(() => this.chance(0.6));
    const columns: Column[] = ['name', 'price', ...extra];
    const warehouse_id = this.any(this.places)!;
    const rows = ITEMS.filter(() => this.chance(0.4)).map((item) => {
      const [price, cost, qty] = [
        this.random.whole(1000, 200_000),
        this.random.whole(1, 999),
        this.random.whole(0, 30),
      ];
      // Null becomes an empty location cell, and such a row's stock belongs in `warehouse_id`.
      return { item, price, cost, qty, place: this.any([null, ...this.places])! };
    });
    const text = this.written(
      columns,
      rows.map(({ item, price, cost, qty, place }) => ({
        ...item,
        price: this.amount(price),
        cost: this.amount(cost),
        qty: this.any([`${qty}`, `${qty} pcs`])!,
        location: this.nameOf(place),
      })),
    );
    const sheet = this.read(text);
    const send = (said = {}) => this.shop.call('products.importBulk', { rows: sheet, warehouse_id, ...said });
    const first = await send();
    // A lone "Price" that falls may be the cost.
    const isAsked = first.reading.unclear.length > 0;
    const answer = isAsked ? await send({ columns: { selling_price: 'price' } }) : first;
    if (!answer.applied) this.say(JSON.stringify(answer.rows.filter(({ problem }) => problem)));
    // The answer about the price column goes along again, as otherwise the shop could ask once
    // more and the comparison would prove nothing.
    const again = await send(isAsked ? { columns: { selling_price: 'price' } } : {});
    if (again.created + again.updated > 0) this.say(`The second time: ${JSON.stringify(again.rows)}`);

    this.last = { sheet, columns: answer.reading.columns, items: rows.map(({ item }) => item) };

    for (const { item, price, cost, qty, place } of rows) {
      // Searched by folded name, because the file may have it in capitals and its sku may be
      // missing or altered. The sku that the answer reports then leads to the id.
      const made = answer.rows.find(({ name }) => foldCase(name) === foldCase(item.name));
      const id = this.till.value('SELECT id FROM products WHERE sku = ?', made?.sku ?? '');
      const shelves = new Map<number, Shelf>();
      const unknown = { ...item, id, price, cost: 0, shelves, active: true, sold: false };
      const held: Held = this.held.get(item) ?? unknown;
      // New goods. A code whose column the file lacked never reached the shop, so the model drops
      // it too. Otherwise `reprice` would name the goods by a code that the shop does not know.
      if (held === unknown) {
        if (!columns.includes('sku')) held.sku = '';
        if (!columns.includes('barcode')) held.barcode = '';
        this.held.set(item, held);
      }
      const named = columns.includes('location') && place;
      // A list opens stock but does not change it. A row with a location needs that warehouse to
      // have no shelf yet, one without needs the goods to have none anywhere. Goods with 5 pieces
      // in the main store ignore a plain quantity of 20, while a row that says W2 opens 20 there.
      const isFirst = named ? !held.shelves.has(named) : held.shelves.size === 0;
      if (columns.includes('qty') && qty > 0 && isFirst) this.stock(held, named || warehouse_id, qty);
      held.price = price;
      if (columns.includes('cost')) held.cost = cost;
      if (columns.includes('barcode') && item.barcode) held.barcode = item.barcode;
    }
  }

  nameOf = (place: number | null) => (place ? (place === this.places[0] ? 'main store' : 'W2') : '');

  read(text: string): Sheet {
    // Logged before parsing, so the text is kept even if parsing throws.
    this.log.push(text);
    return parseCsv(text, { blankRows: true, isHeadings });
  }

  stock(held: Held, place: number, pieces: number) {
    held.shelves.set(place, { opened: pieces, pieces, counted: false });
  }

  /** Somebody corrects the price or the name of one product in the last file, and brings all of it again. */
  async correctFile() {
    // Before the first file both lists are empty, so no item is found and the step gives up.
    const { sheet, columns, items } = this.last ?? { sheet: [], columns: {}, items: [] };
    // What was deleted since would come again.
    if (items.some((item) => !this.held.has(item))) return false;
    const nameIn = (row: Sheet[number]) => foldCase(String(row[columns.name!] ?? ''));
    const item = this.any(items);
    const held = item && this.held.get(item);
    if (!held) return false;
    const price = this.random.whole(1000, 200_000);
    // The other rows keep the prices of the file, which may be older than what `edit` has set
    // since. With `keep_changes` the shop must leave those later changes alone, which is why the
    // model moves this one price only.
    const corrected = sheet.map((row) =>
      nameIn(row) === foldCase(item.name) ? { ...row, [columns.selling_price!]: this.amount(price) } : row,
    );
    const said = { columns: { selling_price: columns.selling_price! }, keep_changes: true };
    const answer = await this.shop.call('products.importBulk', { rows: corrected, ...said });
    // All items of the file still exist here, so a created product is as wrong as an error.
    if (answer.created + answer.errors > 0 || !answer.applied) this.say(JSON.stringify(answer));
    this.last = { sheet: corrected, columns, items };
    held.price = price;
  }

  /** Somebody changes goods at the till's computer, and may call them otherwise. */
  async edit() {
    const held = this.any([...this.held.values()]);
    if (!held) return false;
    const { id } = held;
    // Codes and tax are read from the shop and sent back as they were, because the model holds no
    // tax.
    const { sku, barcode, tax_rate_id, tax_inclusive } = await this.shop.call('products.get', { id });
    held.price = this.random.whole(1000, 200_000);
    held.cost = this.random.whole(1, 999);
    const tax = { tax_rate_id, tax_inclusive: tax_inclusive === 1 };
    const prices = { cost_price: held.cost, selling_price: held.price, ...tax };
    const { name, active: is_active } = held;
    await this.shop.call('products.save', { id, name, sku, barcode, is_active, ...prices });
  }

  /** Somebody sees that the first file had the wrong stock, perhaps after some sales, or has counted the goods into a list. */
  async correctStock() {
    const stock_in_file = this.any(['opening', 'now'] as const)!;
    const rows = [...this.held.values()]
      .filter(() => this.chance(0.4))
      .map((held) => ({ held, place: this.any(this.places)!, qty: this.random.whole(0, 30) }));
    if (rows.length === 0) return false;
    const text = this.written(
      ['name', 'qty', 'location'],
      rows.map(({ held, place, qty }) => ({ name: held.name, qty: `${qty}`, location: this.nameOf(place) })),
    );
    this.log.push(stock_in_file);
    const answer = await this.shop.call('products.importBulk', { rows: this.read(text), stock_in_file });
    if (answer.errors + answer.reading.unclear.length > 0) this.say(JSON.stringify(answer));
    for (const { held, place, qty } of rows) {
      const shelf = held.shelves.get(place);
      if (!shelf) {
        // A count of 0 opens no shelf, so a later list can still bring the first stock there.
        if (qty > 0) this.stock(held, place, qty);
      } else if (stock_in_file === 'opening') {
        if (shelf.counted) continue;
        // Shifts the opening stock and lets the sales since stand, but not below zero pieces.
        // Opened with 10 and 4 sold leaves 6: a corrected opening of 12 adds 2 and gives 8, while
        // one of 3 would take 7, is held at 6 and leaves an opening of 4 with 0 pieces.
        const change = Math.max(qty - shelf.opened, -shelf.pieces);
        shelf.opened += change;
        shelf.pieces += change;
      } else if (shelf.pieces !== qty) {
        // After a sale of the goods, in whichever warehouse, a differing number is a count, and
        // later corrections of the opening skip this shelf. Unsold goods simply opened with that
        // number. An equal number changes nothing, not even `counted`.
        if (held.sold) shelf.counted = true;
        else shelf.opened = qty;
        shelf.pieces = qty;
      }
    }
  }

  /** As some program or other saves it. */
  written(columns: readonly Column[], rows: readonly Row[]): string {
    const separator = this.any([',', ';', '\t'])!;
    const [quotesAll, capitals] = [this.chance(0.3), this.chance(0.2)];
    const codes = this.any(['whole', 'whole', 'cut', 'number', 'formula']);
    // Quotes are doubled only inside a quoted field. "Nail, long" is quoted in a file with commas
    // and stays bare in one with semicolons.
    const field = (text: string) =>
      quotesAll || text.includes(separator) ? `"${text.replaceAll('"', '""')}"` : text;
    const cell = (column: Column, text: string) => {
      if (column === 'name') {
        // The name may get a no-break space for its first space, or its accents as separate
        // characters.
        const name = this.any([text, text, text.replace(' ', '\u00a0'), text.normalize('NFD')])!;
        return field(capitals ? name.toUpperCase() : name);
      }
      if (column !== 'sku' && column !== 'barcode') return field(text);
      if (!text) return field(this.any(['', '-', 'N/A'])!);
      if (codes === 'cut' && /^\d+$/.test(text)) return field(String(Number(text)));
      // Digits that were taken for a number: 00123 becomes 123.0 or 123, and 4006381333931 may
      // become 4,006,381,333,931. Codes with letters fall through to the last line.
      if (codes === 'number' && /^\d+$/.test(text))
        return field(this.any([`${Number(text)}.0`, Number(text).toLocaleString('en')])!);
      return field(codes === 'formula' ? `="${text}"` : capitals ? text.toUpperCase() : text);
    };
    const lines = rows.map((row) => columns.map((column) => cell(column, row[column] ?? '')));
    const headings = columns.map((column) => field(this.any(HEADINGS[column])!));
    // `parseInt` stops at the unit, so "12 pcs" adds 12.
    const total = rows.reduce((sum, { qty = '0' }) => sum + Number.parseInt(qty, 10), 0);
    if (this.chance(0.3))
      lines.push(columns.map((column) => (column === 'name' ? 'TOTAL' : column === 'qty' ? `${total}` : '')));
    // Somebody has left a column empty, or notes the shelf in one that means nothing to others.
    const [at, further] = [this.random.whole(0, columns.length), this.any([null, null, '', 'Shelf mark'])];
    if (further != null) {
      // Headings and all lines, the total included, get the extra cell at the same position, or
      // the columns after it would shift.
      headings.splice(at, 0, further);
      for (const line of lines) line.splice(at, 0, further && this.any(['', 'left', 'right'])!);
    }
    const title = this.any([[], [], ['Our goods'], ['Our goods', '', 'Printed on 1 February']])!;
    const written = [headings, ...lines].map((line) => line.join(separator));
    // The empty last entry ends the file with a line break.
    return [...title, ...written, ''].join(this.any(['\n', '\r\n', '\r']));
  }

  amount(minor: number): string {
    const locale = this.decimalComma ? 'de-DE' : 'en-US';
    // In minor units, 123456 gives 1234.56 and 1,234.56, or 1234,56 and 1.234,56 with a decimal
    // comma. The grouped or plain form may then get a currency or a unit.
    const [plain, grouped] = [false, true].map((useGrouping) =>
      (minor / 100).toLocaleString(locale, { useGrouping, minimumFractionDigits: 2 }),
    );
    return this.any([plain!, grouped!, `$${grouped}`, `${grouped} USD`, `Rs. ${plain}`, `${plain}/kg`])!;
  }

  async sell() {
    const place = this.places[0]!;
    // Two pieces are sold, so more than one must be in the main store.
    const held = this.any(
      [...this.held.values()].filter(
        ({ active, shelves }) => active && (shelves.get(place)?.pieces ?? 0) > 1,
      ),
    );
    if (!held) return false;
    const line = this.till.line({ ...held, selling_price: held.price }, 2);
    await this.till.sell([line], [this.till.pay('cash', 2 * held.price)]);
    held.shelves.get(place)!.pieces -= 2;
    held.sold = true;
  }

  /** Goods in stock are only deactivated. */
  async remove() {
    const [item, held] = this.any([...this.held]) ?? [];
    if (!item || !held) return false;
    await this.shop.call('products.delete', { id: held.id });
    held.active = false;
    // The database tells whether the goods are really gone. If so, the item leaves the model, and
    // a later `bring` makes it a new product with a new id.
    if (this.till.value('SELECT deleted_at FROM products WHERE id = ?', held.id)) this.held.delete(item);
  }

  async reprice() {
    const held = this.any([...this.held.values()]);
    if (!held) return false;
    const { sku, barcode, name } = held;
    // Names the goods by one code that is not empty, or by the name in capitals if there is none.
    const known = this.any([{ sku }, { barcode }].filter((code) => Object.values(code).some(Boolean))) ?? {
      name: name.toUpperCase(),
    };
    held.cost = this.random.whole(1, 999);
    await this.shop.call('products.importPrices', { rows: [{ ...known, cost: this.amount(held.cost) }] });
  }
}
