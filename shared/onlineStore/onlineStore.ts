/** Which way changes travel between the business and its WooCommerce store. */
export type SyncDirection = 'off' | 'push' | 'pull' | 'both';

export const pushes = (direction: SyncDirection) => direction === 'push' || direction === 'both';
export const pulls = (direction: SyncDirection) => direction === 'pull' || direction === 'both';

/** Product fields kept in step with the store. A remote that begins "meta:" is a custom field there. */
export const WOO_PRODUCT_FIELDS = [
  { field: 'name', label: 'Name', remote: 'name' },
  { field: 'sku', label: 'SKU', remote: 'sku' },
  { field: 'price', label: 'Selling price', remote: 'regular_price' },
  { field: 'description', label: 'Description', remote: 'description' },
  { field: 'category', label: 'Category', remote: 'categories' },
  { field: 'barcode', label: 'Barcode', remote: 'global_unique_id' },
  { field: 'cost', label: 'Cost price', remote: 'meta:_cost_price' },
  { field: 'active', label: 'Available for sale', remote: 'status' },
] as const;
export type WooProductField = (typeof WOO_PRODUCT_FIELDS)[number]['field'];

export const WOO_ORDER_STATUSES = [
  'pending',
  'processing',
  'on-hold',
  'completed',
  'cancelled',
  'refunded',
  'failed',
] as const;
export type WooOrderStatus = (typeof WOO_ORDER_STATUSES)[number];

/** An order with one of these never counts as sold, and its sale is voided. */
export const UNDOING_STATUSES: readonly string[] = ['cancelled', 'refunded', 'failed', 'deleted'];

export type WooFieldRule = { field: WooProductField; remote: string; direction: SyncDirection };

export type WooOptions = {
  products: SyncDirection;
  stock: 'off' | 'push';
  orders: 'off' | 'pull';
  /** The store orders that count as sales. */
  order_statuses: readonly WooOrderStatus[];
  /** "YYYY-MM-DD"; older orders are not imported. */
  import_orders_from: string | null;
  /** Who gets the money: a carrier pays it to the bank, or somebody takes it here and records that. */
  cash_on_delivery: 'bank' | 'till';
  customers: SyncDirection;
  /** Which side wins when both changed the same record. */
  conflict_policy: 'core' | 'woocommerce' | 'newest' | 'manual';
  field_rules: readonly WooFieldRule[];
  create_remote: boolean;
  create_local: boolean;
  /** Of products created in the store. */
  publish_status: 'publish' | 'draft' | 'private';
  /** 0 for no incremental passes. */
  schedule_minutes: number;
  /** 0 for no full passes. */
  full_sync_hours: number;
  rate_limit_per_minute: number;
  webhooks: boolean;
  webhook_public_url: string | null;
  /** Accept a store that offers nothing newer than TLS 1.2. */
  allow_tls12: boolean;
  /** Send the store's key as query parameters, for servers that drop the authorization header. */
  auth_in_query: boolean;
};

export const DEFAULT_WOO_OPTIONS: WooOptions = {
  products: 'both',
  stock: 'push',
  orders: 'pull',
  order_statuses: ['processing', 'completed'],
  import_orders_from: null,
  cash_on_delivery: 'bank',
  customers: 'pull',
  conflict_policy: 'core',
  field_rules: WOO_PRODUCT_FIELDS.map(({ field, remote }) => ({
    field,
    remote,
    direction: field === 'cost' || field === 'barcode' ? 'off' : 'both',
  })),
  create_remote: true,
  create_local: true,
  publish_status: 'draft',
  schedule_minutes: 5,
  full_sync_hours: 24,
  rate_limit_per_minute: 120,
  webhooks: false,
  webhook_public_url: null,
  allow_tls12: false,
  auth_in_query: false,
};
