import type {
  StoreAttribute,
  StoreCategory,
  StoreCustomer,
  StoreOrder,
  StoreOrderItem,
  StoreProduct,
  StoreRecord,
  StoreRefund,
  StoreVariation,
} from '../../services/onlineStore/api/types.ts';

/** The records of a WooCommerce store, kept and rewritten the way version 11 does it. */

export type Body = Record<string, unknown>;

export class StoreRefusal extends Error {
  readonly status: number;
  readonly body: { code: string; message: string; data: Body };

  constructor(status: number, code: string, message = code, data: Body = {}) {
    super(message);
    this.status = status;
    this.body = { code, message, data: { status, ...data } };
  }
}

export function found<T>(record: T | undefined): T {
  if (!record) throw new StoreRefusal(404, 'woocommerce_rest_invalid_id', 'Invalid ID.');
  return record;
}

const escaped = (text: string) => text.replace(/&(?!\w+;)/g, '&amp;').replaceAll('<', '&lt;');

/** Tags stay, such as those of the website's own editor. */
const escapedPage = (html: string) => escaped(html).replace(/&lt;(?=\/?[a-z])/gi, '<');

const paragraphs = (text: string) =>
  text
    .split(/\n\s*\n/)
    .filter(Boolean)
    .map((paragraph) => `<p>${paragraph.replaceAll('\n', '<br />\n')}</p>\n`)
    .join('');

const BLANK_PRODUCT = {
  type: 'simple',
  status: 'publish',
  name: '',
  sku: '',
  regular_price: '',
  description: '',
  categories: [],
  attributes: [],
  meta_data: [],
  manage_stock: false,
  stock_quantity: null,
};

export class StoreData {
  /** Variations too, as in the store. */
  readonly products = new Map<number, StoreProduct>();
  readonly orders = new Map<number, StoreOrder>();
  /** By order. */
  readonly refunds = new Map<number, StoreRefund[]>();
  readonly customers = new Map<number, StoreCustomer>();
  readonly categories = new Map<number, { id: number; name: string; parent?: number }>();
  readonly webhooks = new Map<number, Body>();
  /** Whether prices have their tax in them; null while the store charges none. */
  pricesIncludeTax: boolean | null = null;
  /** None until somebody types one in. */
  taxRates: StoreRecord[] = [{ id: 1 }];
  /** How many records were written through the API or by a test. */
  writes = 0;
  readonly #skus = new Map<string, number>();
  /** Those whose goods are off the store's count. */
  readonly #ordersTaken = new Set<number>();
  #lastId = 0;
  /** Noon today, or a little later than now: its orders are never older than what the till does in a test. */
  #clock = Math.max(Date.parse(`${new Date().toISOString().slice(0, 10)}T12:00:00Z`), Date.now() + 600_000);

  /** Returns what restores the store as it is now. It then gives the same ids again. */
  backUp(): () => void {
    const lastId = this.#lastId;
    const taken = [...this.#ordersTaken];
    const kept = [this.products, this.orders, this.customers, this.#skus] as Map<unknown, unknown>[];
    const copies = structuredClone(kept);
    return () => {
      this.#lastId = lastId;
      this.#ordersTaken.clear();
      for (const id of taken) this.#ordersTaken.add(id);
      for (const [place, records] of kept.entries()) {
        records.clear();
        for (const [key, record] of copies[place]!) records.set(key, record);
      }
    };
  }

  /** As if the store was built anew from lists of what it had: everything gets the id that `idOf` makes of its former one. */
  renumber(idOf: (id: number) => number): void {
    const kept = [this.categories, this.products, this.orders, this.customers];
    for (const records of kept as Map<number, StoreRecord>[]) {
      const all = [...records.values()];
      records.clear();
      for (const { id, ...record } of all) {
        records.set(idOf(id), { ...record, ...this.#stamp(), id: idOf(id) });
        this.#lastId = Math.max(this.#lastId, idOf(id));
      }
    }
    for (const product of this.products.values()) {
      if (product.parent_id) product.parent_id = idOf(product.parent_id);
      product.categories = (product.categories as StoreRecord[]).map(({ id }) =>
        this.categories.get(idOf(id)),
      );
    }
    for (const order of this.orders.values()) {
      if (order.customer_id) order.customer_id = idOf(order.customer_id);
      order.line_items = order.line_items.map((line) => ({
        ...line,
        product_id: idOf(line.product_id!),
        variation_id: line.variation_id && idOf(line.variation_id),
      }));
    }
    for (const [sku, id] of this.#skus) this.#skus.set(sku, idOf(id));
    const taken = [...this.#ordersTaken].map(idOf);
    this.#ordersTaken.clear();
    for (const id of taken) this.#ordersTaken.add(id);
  }

  nextId(): number {
    return ++this.#lastId;
  }

  /** The store's clock stands still until it is moved. */
  passSeconds(seconds: number): void {
    this.#clock += seconds * 1000;
  }

  get now(): Date {
    return new Date(this.#clock);
  }

  #stamp(): { date_modified_gmt: string } {
    this.writes++;
    return { date_modified_gmt: this.now.toISOString().slice(0, 19) };
  }

  bySku(sku: string): StoreProduct | undefined {
    return this.products.get(this.#skus.get(sku.toLowerCase()) ?? 0);
  }

  variationsOf(parentId: number): StoreProduct[] {
    return [...this.products.values()].filter(({ parent_id }) => parent_id === parentId);
  }

  /** Creates a product or variation, or with an `id` updates one. */
  saveProduct(body: Body): StoreProduct {
    const before = body.id
      ? found(this.products.get(Number(body.id)))
      : { ...BLANK_PRODUCT, id: this.nextId(), date_created_gmt: this.now.toISOString().slice(0, 19) };
    const product: StoreProduct = { ...before, ...body, id: before.id };
    const holder = this.bySku(product.sku ?? '');
    if (holder && holder.id !== product.id) {
      if (holder.status === 'trash') throw new StoreRefusal(400, 'woocommerce_rest_product_not_created');
      throw new StoreRefusal(400, 'product_invalid_sku', 'Invalid or duplicated SKU.', {
        resource_id: holder.id,
      });
    }
    product.stock_quantity = product.manage_stock ? Math.trunc(Number(product.stock_quantity)) : null;
    product.name = escaped(product.name ?? '');
    product.description = escapedPage(String(product.description));
    // Listed by name, in whatever order they were sent.
    product.categories = (product.categories as StoreRecord[])
      .map(({ id }) => found(this.categories.get(id)))
      .sort((one, other) => one.name.localeCompare(other.name));
    const parent = this.products.get(product.parent_id ?? 0);
    if (parent) {
      const known = ({ name }: StoreAttribute) => parent.attributes?.some((other) => other.name === name);
      Object.assign(product, { type: 'variation', attributes: product.attributes?.filter(known) });
      Object.assign(parent, this.#stamp());
    }
    this.#skus.delete(before.sku?.toLowerCase() ?? '');
    if (product.sku) this.#skus.set(product.sku.toLowerCase(), product.id);
    this.products.set(product.id, Object.assign(product, this.#stamp()));
    return product;
  }

  /** Deletes a product for good. */
  remove(id: number): void {
    this.#skus.delete(found(this.products.get(id)).sku?.toLowerCase() ?? '');
    this.products.delete(id);
  }

  /** A product as its write answers it: with the description as it was sent. */
  written(product: StoreProduct): StoreProduct {
    return { ...this.shown(product), description: product.description };
  }

  /** A product as a read shows it. */
  shown(product: StoreProduct): StoreProduct {
    const parent = this.products.get(product.parent_id ?? 0);
    const sharedStock: Partial<StoreVariation> | false = parent?.manage_stock === true &&
      !product.manage_stock && { manage_stock: 'parent', stock_quantity: parent.stock_quantity ?? null };
    const sku = product.sku || (parent?.sku ?? '');
    return {
      ...product,
      ...sharedStock,
      sku,
      description: paragraphs(String(product.description)),
    } as StoreProduct;
  }

  /** With an `id`, renames one. Two of a name need different parents. */
  addCategory(text: string, id?: number, parent = this.categories.get(id ?? 0)?.parent): StoreCategory {
    const name = escaped(text);
    const twin = [...this.categories.values()].find(
      (other) =>
        other.id !== id && other.parent === parent && other.name.toLowerCase() === name.toLowerCase(),
    );
    if (twin) throw new StoreRefusal(400, 'term_exists', 'A term already exists.', { resource_id: twin.id });
    const category = Object.assign(id ? found(this.categories.get(id)) : { id: this.nextId() }, {
      name,
      ...(parent && { parent }),
    });
    this.categories.set(category.id, category);
    return category;
  }

  saveCustomer(body: Partial<StoreCustomer>): StoreCustomer {
    const before = body.id
      ? found(this.customers.get(body.id))
      : { id: this.nextId(), date_created_gmt: this.now.toISOString().slice(0, 19) };
    if (body.billing?.email === '') throw new StoreRefusal(400, 'rest_invalid_param');
    if ([...this.customers.values()].some(({ id, email }) => email === body.email && id !== before.id)) {
      throw new StoreRefusal(400, 'registration-error-email-exists');
    }
    const isRespelt = 'email' in before && 'email' in body && before.email !== body.email;
    if (isRespelt && before.email?.toLowerCase() === body.email?.toLowerCase()) {
      throw new StoreRefusal(400, 'woocommerce_rest_customer_invalid_email', 'Email address is invalid.');
    }
    const customer = { ...before, ...body, ...this.#stamp() };
    this.customers.set(customer.id, customer);
    return customer;
  }

  /** An order's line for so many of a product or variation, at its price or another one. */
  lineOf(sold: StoreProduct, quantity = 1, price = Number(this.shown(sold).regular_price)): StoreOrderItem {
    const { sku, name, parent_id, attributes = [] } = this.shown(sold);
    const parent_name = parent_id ? found(this.products.get(parent_id)).name : null;
    const options = (attributes as unknown as { option: string }[]).map(({ option }) => option).join(', ');
    const itemName = [parent_name ?? name, parent_id && options].filter(Boolean).join(' - ');
    const ids = { product_id: parent_id ?? sold.id, variation_id: parent_id ? sold.id : 0 };
    const total = (price * quantity).toFixed(2);
    return {
      ...ids,
      ...{ sku: sku ?? null, name: itemName, parent_name, quantity },
      ...{ subtotal: total, total, total_tax: '0.00' },
    };
  }

  /** A paid order for so many of a product or variation, at its price. */
  placeOrder(sold: StoreProduct, quantity = 1, details: Partial<StoreOrder> = {}): StoreOrder {
    const item = this.lineOf(sold, quantity);
    const id = this.nextId();
    const stamp = this.#stamp();
    const order = {
      ...stamp,
      id,
      number: String(id),
      order_key: `wc_order_${Math.random().toString(36).slice(2)}`,
      status: 'processing',
      currency: 'USD',
      date_created_gmt: stamp.date_modified_gmt,
      customer_id: 0,
      total: item.total!,
      line_items: [item],
      ...details,
    };
    return this.#saveOrder(order);
  }

  changeOrder(id: number, changes: Partial<StoreOrder>): StoreOrder {
    const before = found(this.orders.get(id));
    const order = { ...before, ...changes, ...this.#stamp() };
    if (order.status === 'refunded' && before.status !== 'refunded') this.#refundRest(order);
    return this.#saveOrder(order);
  }

  /** The store notes all that is left as paid back once somebody sets that status, whoever pays it. */
  #refundRest(order: StoreOrder): void {
    const { id, total, refunds = [] } = order;
    const rest = refunds.reduce((left, refund) => left + Number(refund.total), Number(total)).toFixed(2);
    if (Number(rest) <= 0) return;
    const refund = {
      id: this.nextId(),
      amount: rest,
      reason: 'Order fully refunded.',
      refunded_payment: false,
    };
    const date_created_gmt = order.date_modified_gmt ?? null;
    this.refunds.set(id, [...(this.refunds.get(id) ?? []), { ...refund, date_created_gmt, line_items: [] }]);
    order.refunds = [...refunds, { id: refund.id, total: `-${rest}` }];
  }

  /**
   * Pays back a part of an order, for so many units of a line, which go back on the shelf unless it `keepsOff` them. Without units
   * it is money for that line, or for the delivery.
   */
  refund(
    id: number,
    amount: number,
    quantity = 0,
    { keepsOff = false, place = 0, isSent = false, isForDelivery = false } = {},
  ): StoreOrder {
    const { line_items, shipping_lines = [], refunds = [] } = found(this.orders.get(id));
    const { product_id, variation_id, name } = line_items[place] as StoreOrderItem;
    const total = (-amount).toFixed(2);
    const returned = { product_id, variation_id, name, quantity: -quantity, total };
    const lines = isForDelivery
      ? { line_items: [], shipping_lines: [{ method_title: shipping_lines[0]?.method_title, total }] }
      : { line_items: [returned] };
    const details = {
      ...{ amount: amount.toFixed(2), reason: '', refunded_payment: isSent },
      date_created_gmt: this.now.toISOString().slice(0, 19),
    };
    const refund = { ...details, ...lines, id: this.nextId() };
    this.refunds.set(id, [...(this.refunds.get(id) ?? []), refund as StoreRefund]);
    const sold = this.products.get(variation_id || (product_id ?? 0));
    if (!keepsOff && sold?.manage_stock === true)
      Object.assign(sold, this.#stamp(), { stock_quantity: (sold.stock_quantity ?? 0) + quantity });
    const isCounted = ({ product_id, variation_id }: StoreOrderItem) => {
      const goods = this.products.get(variation_id || (product_id ?? 0));
      return goods !== undefined && Boolean(this.shown(goods).manage_stock);
    };
    const counted = line_items.map((item, line) => {
      if (!isCounted(item)) return item;
      const gone = Number(item.meta_data?.[0]?.value ?? item.quantity);
      const back = line === place && !keepsOff ? quantity : 0;
      return { ...item, meta_data: [{ key: '_reduced_stock', value: String(gone - back) }] };
    });
    return this.changeOrder(id, {
      line_items: counted,
      refunds: [...refunds, { id: refund.id, total }],
    });
  }

  /**
   * The store counts an order's goods down when it is placed for good, up again when it is cancelled, and either way when
   * somebody changes them.
   */
  #saveOrder(given: StoreOrder): StoreOrder {
    const completed = given.status === 'completed' && { date_completed_gmt: given.date_modified_gmt ?? null };
    const order = { ...given, ...completed };
    const before = this.orders.get(order.id);
    this.orders.set(order.id, order);
    const isTaken = this.#ordersTaken.has(order.id);
    const takes = isTaken
      ? !['pending', 'cancelled'].includes(order.status)
      : ['on-hold', 'processing', 'completed'].includes(order.status);
    const goodsOf = ({ line_items }: StoreOrder) =>
      line_items.map(({ product_id, variation_id, quantity }) => [product_id, variation_id, quantity]).join();
    if (isTaken === takes && (!isTaken || goodsOf(before!) === goodsOf(order))) return order;
    if (isTaken) this.#takeStock(before!, -1);
    if (takes) this.#takeStock(order, 1);
    return order;
  }

  #takeStock({ id, line_items }: StoreOrder, sign: 1 | -1): void {
    if (sign === 1) this.#ordersTaken.add(id);
    else this.#ordersTaken.delete(id);
    for (const { product_id, variation_id, quantity = 1 } of line_items) {
      const sold = this.products.get(variation_id || (product_id ?? 0));
      if (sold?.manage_stock !== true) continue;
      Object.assign(sold, this.#stamp(), { stock_quantity: (sold.stock_quantity ?? 0) - sign * quantity });
    }
  }
}
