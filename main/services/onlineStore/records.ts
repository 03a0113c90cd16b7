import type { WooOptions, WooProductField } from '../../../shared/onlineStore/onlineStore.ts';
import type { Tables } from '../../db/tables.ts';

export type WooJobKind =
  | 'full'
  | 'incremental'
  | 'push_product'
  | 'push_stock'
  | 'pull_product'
  | 'pull_order'
  | 'pull_customer'
  | 'push_customer';
export type WooJobStatus = 'queued' | 'running' | 'done' | 'dead' | 'discarded';

export type WooJobRow = Omit<
  Tables['woo_jobs'],
  'kind' | 'status' | 'payload_json' | 'dedupe_key' | 'started_at'
> & {
  kind: WooJobKind;
  status: WooJobStatus;
  /** Of the product or customer, where the till knows it. */
  name: string | null;
};

export type WooEventLevel = 'info' | 'warn' | 'error';
export type WooEvent = Omit<Tables['woo_events'], 'level' | 'details_json'> & { level: WooEventLevel };

/** A product field in the form in which the two sides are compared. Money is in minor units. */
export type FieldValue = string | number | boolean | null;
export type ConflictField = { field: WooProductField; local: FieldValue; remote: FieldValue };
export type WooConflict = Omit<Tables['woo_conflicts'], 'fields_json'> & { fields: ConflictField[] };
/** The till ("core") or the store. */
export type KeptSide = 'core' | 'woocommerce';

export type WooMetrics = {
  queued: number;
  running: number;
  dead: number;
  open_conflicts: number;
  linked: { products: number; variations: number; orders: number; customers: number };
  last_24h: {
    jobs_done: number;
    jobs_failed: number;
    api_calls: number;
    api_errors: number;
    orders_imported: number;
    products_pushed: number;
    products_pulled: number;
    avg_job_ms: number | null;
  };
  last_success_at: string | null;
  last_error: string | null;
};

/** A connection as the screens see it: never with a credential. */
export type WooConnectionSummary = Pick<
  Tables['woo_connections'],
  'id' | 'uuid' | 'name' | 'store_url' | 'last_incremental_at' | 'last_full_at' | 'created_at'
> & {
  is_active: boolean;
  has_credentials: boolean;
  options: WooOptions;
  webhook_path: string;
  webhook_ids: number[];
  metrics: WooMetrics;
};

export type BeforeFirstSync = {
  /** The names of what has no partner on the other side. */
  till: string[];
  store: string[];
  /** Orders that are still to be sent, from before those that are taken in. */
  unsent: { count: number; since: string } | null;
  /** Why the store could not be asked. */
  problem: string | null;
};

export type WooTestResult = {
  ok: boolean;
  message: string;
  tls: string | null;
  woocommerce_version: string | null;
  currency: string | null;
  currency_matches: boolean | null;
  products: number | null;
  orders: number | null;
  latency_ms: number | null;
};

export type WooReceiverConfig = { port: number; host: '127.0.0.1' | '0.0.0.0' };
export type WooReceiverStatus = WooReceiverConfig & { running: boolean; port_in_use: boolean };

type Done = { ok: true };

export type OnlineStoreAnswers = {
  'woo.connections': {
    connections: WooConnectionSummary[];
    receiver: WooReceiverStatus;
    secure_storage: boolean;
    /** What a new connection starts with. */
    cash_on_delivery: WooOptions['cash_on_delivery'];
  };
  'woo.saveConnection': WooConnectionSummary;
  'woo.setCredentials': Done;
  'woo.removeConnection': Done;
  'woo.test': WooTestResult;
  'woo.beforeFirstSync': BeforeFirstSync;
  'woo.syncNow': { job_id: number };
  'woo.events': WooEvent[];
  'woo.jobs': WooJobRow[];
  'woo.retryJob': Done;
  'woo.discardJob': Done;
  'woo.retryDead': { retried: number };
  'woo.conflicts': WooConflict[];
  'woo.resolveConflict': Done;
  'woo.registerWebhooks': { webhook_ids: number[] };
  'woo.setReceiver': WooReceiverStatus;
};
