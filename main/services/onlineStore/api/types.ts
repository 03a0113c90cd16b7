/** The records of the WooCommerce REST API, version 3, as far as they are used. Amounts are decimal texts. */

export type StoreError = { code?: string; message?: string; data?: { resource_id?: number } | null };

export type StoreRecord = {
  id: number;
  date_created_gmt?: string | null;
  date_modified_gmt?: string | null;
  /** When the store answered with it, by the store's own clock. The body of a webhook has none. */
  answered_at?: string;
};

type Sellable = StoreRecord & {
  sku?: string | null;
  /** A barcode, such as an ISBN. Older stores have none. */
  global_unique_id?: string | null;
  status?: string;
  regular_price?: string | null;
  /** "parent" on a variation that shares its product's stock. */
  manage_stock?: boolean | 'parent';
  stock_quantity?: number | null;
};

/** A global attribute has an id above 0. */
export type StoreAttribute = {
  id?: number;
  name: string;
  options: string[];
  visible?: boolean;
  variation?: boolean;
};

export type StoreProduct = Sellable & {
  type?: string;
  name?: string;
  /** Of a variation, which the store also answers where products are asked for. */
  parent_id?: number;
  attributes?: StoreAttribute[];
  meta_data?: { key: string; value: unknown }[];
  /** A field rule may name any property. */
  [property: string]: unknown;
};

export type StoreVariation = Sellable & { attributes?: { id?: number; name: string; option: string }[] };

export type StoreCategory = { id: number; name: string };

export type StoreBilling = {
  [field in 'first_name' | 'last_name' | 'company' | 'email' | 'phone' | 'address_1' | 'city']?:
    | string
    | null;
};

export type StoreCustomer = StoreRecord &
  Pick<StoreBilling, 'first_name' | 'last_name' | 'email'> & {
    billing?: StoreBilling;
    meta_data?: { key: string; value: unknown }[];
  };

type Charged = { total?: string; total_tax?: string };
type StoreShipping = Charged & { method_id?: string; method_title?: string };
type StoreFee = Charged & { name?: string };

export type StoreOrderItem = Charged & {
  product_id?: number;
  variation_id?: number;
  sku?: string | null;
  name?: string;
  /** The product's name, where `name` is the variation's: "Shirt - L". */
  parent_name?: string | null;
  quantity?: number;
  subtotal?: string;
  /** The ids of the lines of what is in it: the website's bundles and composites list their parts by themselves. */
  bundled_items?: number[] | null;
  composite_children?: number[] | null;
  meta_data?: { key: string; value: unknown }[];
};

export type StoreOrder = StoreRecord &
  Charged & {
    number?: string;
    /** Drawn at random for each order. */
    order_key?: string;
    status: string;
    currency?: string;
    date_created_gmt?: string | null;
    date_paid_gmt?: string | null;
    date_completed_gmt?: string | null;
    discount_total?: string;
    line_items: StoreOrderItem[];
    shipping_lines?: StoreShipping[];
    fee_lines?: StoreFee[];
    billing?: StoreBilling;
    customer_id?: number;
    payment_method?: string;
    payment_method_title?: string;
    transaction_id?: string;
    customer_note?: string;
    refunds?: { id?: number; total?: string }[];
  };

/** The quantities of its lines are below 0, or 0 where only money went back. */
export type StoreRefund = StoreRecord & {
  amount?: string;
  reason?: string;
  /** Whether the store has sent the money itself, and not somebody who noted it there. */
  refunded_payment?: boolean;
  line_items?: StoreOrderItem[];
  shipping_lines?: StoreShipping[];
  fee_lines?: StoreFee[];
};

export type StoreBody = Record<string, unknown>;

/** Each position answers the item at that position. */
export type BatchAnswer<T> = { [list in 'create' | 'update']?: ((T & { error?: StoreError }) | null)[] };
