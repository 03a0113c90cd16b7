import { msg } from '../../../shared/i18n/descriptor.ts';
import {
  DEFAULT_WOO_OPTIONS,
  UNDOING_STATUSES,
  type WooOptions,
} from '../../../shared/onlineStore/onlineStore.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now, uuid } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { COLLECTS, whoCollects } from '../receivables/onDelivery.ts';
import { today } from '../settings/clock.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { setBusinessSetting } from '../settings/options.ts';
import { metrics } from './activity.ts';
import { lastInStep, noteInStep, type Reached } from './inStep.ts';
import { IS_CHOICE, takeOverLinks } from './links.ts';
import { FROM_STORE_ONLY } from './otherComputers.ts';
import type { WooConnectionSummary } from './records.ts';

/** Connections stay on this computer: they are written without the sync columns. */

export type CursorName =
  | 'products_remote'
  | 'orders_remote'
  | 'orders_trashed'
  | 'local'
  /** The id of the last stock movement sent. Movements from other computers arrive later than their time says. */
  | 'local_movement'
  | 'customers_local'
  /** When the earliest change was made that has arrived from another computer since the last pass. */
  | 'arrived'
  | 'full_started'
  | 'full_products_page'
  /** One a line, or its digest where only that is known. Orders that came under them are still known by them. */
  | 'earlier_addresses'
  /** "yes" or "no"; "untaxed" where the store charges no tax, and empty where it doesn't say. */
  | 'prices_include_tax'
  /** How much each of its tax classes is charged, in per cent, as JSON. */
  | 'tax_classes'
  /** The store's address before a change, until the one at the new address is known to be the same. */
  | 'address_changed'
  /** Set from when the store was found to be restored from a backup until a full pass has gone over it. */
  | 'restored'
  /** Set while the links of a removed connection have yet to be compared with the store. */
  | 'links_taken_over'
  /** What the store's open orders hold, as JSON: the other stores don't offer it. */
  | 'promised_goods'
  /** The names, as JSON by their ids, of store products whose sizes may be several products of that name here. */
  | 'unclear_sizes'
  /** The ids, as JSON, of open orders that have a status of a plugin. */
  | 'orders_of_plugins'
  /**
   * The ids, as JSON, of products of which open orders hold more or less than when they were last sent, or may come to:
   * what a set is made of can change.
   */
  | 'held_anew'
  /** Until when the last pass had brought the store in step, as JSON. */
  | 'in_step'
  /** "true" or "false": whether the last full pass sent the till's counts. */
  | 'sent_stock';

type ConnectionRow = Tables['woo_connections'];

export type WooConnection = Omit<ConnectionRow, 'options_json' | 'webhook_ids_json' | 'cursors_json'> & {
  options: WooOptions;
  webhook_ids: number[];
  cursors: { [name in CursorName]?: string };
};

function fromRow({ options_json, webhook_ids_json, cursors_json, ...row }: ConnectionRow): WooConnection {
  const ids = parseJson(webhook_ids_json);
  return {
    ...row,
    options: { ...DEFAULT_WOO_OPTIONS, ...(parseJson(options_json) as Partial<WooOptions> | undefined) },
    webhook_ids: Array.isArray(ids) ? ids : [],
    cursors: { ...(parseJson(cursors_json) as WooConnection['cursors'] | undefined) },
  };
}

export function listConnections(ctx: ServiceContext): WooConnection[] {
  return ctx.db
    .prepare<ConnectionRow>('SELECT * FROM woo_connections WHERE deleted_at IS NULL ORDER BY id')
    .all()
    .map(fromRow);
}

/** Whether the till's counts go to this store. Where nobody counts any more, they would show everything as sold out. */
export const pushesStock = ({ db }: ServiceContext, { options }: Pick<WooConnection, 'options'>): boolean =>
  options.stock === 'push' && moduleEnabled(db, 'inventory');

/** Whether a website goes by the till's counts. */
export const sendsStock = (ctx: ServiceContext): boolean =>
  listConnections(ctx).some(({ is_active, options }) => is_active && options.stock === 'push');

/** This connection and every other one to its store, removed or not. */
export function connectionsToStore(
  ctx: ServiceContext,
  { id, store_url }: Pick<WooConnection, 'id' | 'store_url'>,
): WooConnection[] {
  return ctx.db
    .prepare<ConnectionRow>('SELECT * FROM woo_connections WHERE id = ? OR store_url = ?')
    .all(id, store_url)
    .map(fromRow)
    .filter((connection) => connection.id === id || !connection.cursors.address_changed);
}

export const earlierAddresses = ({ earlier_addresses }: WooConnection['cursors']) =>
  earlier_addresses?.split('\n') ?? [];

export function addEarlierAddresses(ctx: ServiceContext, id: number, addresses: readonly string[]): void {
  const known = earlierAddresses(getConnection(ctx, id).cursors);
  const all = [...new Set([...known, ...addresses])];
  if (all.length > known.length) setCursor(ctx, id, 'earlier_addresses', all.join('\n'));
}

export function getConnection(ctx: ServiceContext, id: number): WooConnection {
  return fromRow(requireRow(ctx, 'woo_connections', id, msg('errors.missing.website_connection')));
}

export function connectionByUuid(ctx: ServiceContext, uuid: string): WooConnection | undefined {
  return listConnections(ctx).find((connection) => connection.uuid === uuid);
}

export const hasCredentials = (connection: WooConnection) =>
  Boolean(connection.key_cipher && connection.secret_cipher);

export const webhookPath = (connection: WooConnection) => `/woocommerce/${connection.uuid}`;

export function summary(ctx: ServiceContext, connection: WooConnection): WooConnectionSummary {
  return {
    ...pick(connection, ['id', 'uuid', 'name', 'store_url', 'options', 'webhook_ids']),
    ...pick(connection, ['last_incremental_at', 'last_full_at', 'created_at']),
    is_active: connection.is_active === 1,
    has_credentials: hasCredentials(connection),
    webhook_path: webhookPath(connection),
    metrics: metrics(ctx, connection.id),
  };
}

function checkStoreUrl(text: string): string {
  const url = URL.parse(text.trim());
  if (!url) throw invalid(msg('errors.woo.not_web_address_should_look_like'));
  if (url.protocol !== 'https:') throw invalid(msg('errors.woo.website_must_use_https_keys_never'));
  if (url.username || url.password) throw invalid(msg('errors.woo.leave_username_password_out_address'));
  return (url.origin + url.pathname).replace(/\/+$/, '');
}

type ConnectionInput = ChannelData<'woo.saveConnection'>;

/** What is left out takes its default, not its stored value. */
function normaliseOptions(given: ConnectionInput['options'] = {}): WooOptions {
  const stated = Object.entries(given).filter(([, value]) => value !== undefined);
  const options: WooOptions = { ...DEFAULT_WOO_OPTIONS, ...Object.fromEntries(stated) };
  const order_statuses = options.order_statuses.filter((status) => !UNDOING_STATUSES.includes(status));
  if (options.orders === 'pull' && order_statuses.length === 0) {
    throw invalid(msg('errors.woo.choose_least_one_order_status_counts'));
  }
  const publicUrl = options.webhook_public_url?.trim();
  if (options.webhooks && publicUrl) {
    const url = URL.parse(publicUrl);
    if (!url) throw invalid(msg('errors.woo.public_webhook_address_not_web_address'));
    if (url.protocol !== 'https:') throw invalid(msg('errors.woo.public_webhook_address_must_use_https'));
  }
  return {
    ...options,
    order_statuses,
    schedule_minutes: clamp(Math.round(options.schedule_minutes), 0, 1440),
    full_sync_hours: clamp(Math.round(options.full_sync_hours), 0, 720),
    rate_limit_per_minute: clamp(Math.round(options.rate_limit_per_minute), 10, 600),
    import_orders_from: options.import_orders_from?.match(/^\d{4}-\d{2}-\d{2}/)?.[0] ?? null,
    webhook_public_url: publicUrl?.replace(/\/+$/, '') || null,
  };
}

/**
 * Older sales of a connection are known by its id, and those of other computers' connections arrive by sync: an id of
 * theirs would make this store's orders look imported.
 */
function nextId(ctx: ServiceContext): number {
  const { used } = ctx.db
    .prepare<{ used: number }>(
      `SELECT MAX(IFNULL((SELECT MAX(id) FROM woo_connections), 0), IFNULL(
         (SELECT MAX(CAST(SUBSTR(idempotency_key, 5) AS INTEGER)) FROM sales
          WHERE idempotency_key BETWEEN 'woo:' AND 'woo;'), 0)) AS used`,
    )
    .get()!;
  return used + 1;
}

const ordersTaken = ({ order_statuses, import_orders_from }: WooOptions) =>
  JSON.stringify([order_statuses, import_orders_from]);

/** `deviceId` is the computer that runs the background work: on a linked till's request, the main till. */
export function saveConnection(ctx: ServiceContext, input: ConnectionInput, deviceId: string): number {
  const actor = { acting_user_id: requireUser(ctx).id, branch_id: ctx.branchId };
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.woo.give_connection_name'));
  const store_url = checkStoreUrl(input.store_url);
  const options = normaliseOptions(input.options);
  const is_active = input.is_active !== false;
  const inStep = input.id ? undefined : lastInStep(ctx, store_url);
  if (!input.id)
    options.import_orders_from ??= inStep?.orders_from === undefined ? today(ctx) : inStep.orders_from;
  const row = { name, store_url, is_active, options_json: JSON.stringify(options), updated_at: now() };

  return ctx.db.transaction(() => {
    if (options.cash_on_delivery !== whoCollects(ctx))
      setBusinessSetting(ctx, COLLECTS, options.cash_on_delivery);
    if (!input.id) {
      const created = { ...row, ...actor, uuid: uuid(), device_id: deviceId, created_at: row.updated_at };
      const former = connectionsToStore(ctx, { id: 0, store_url });
      const id = insertRow(ctx, 'woo_connections', { ...created, id: nextId(ctx) }, false);
      addEarlierAddresses(
        ctx,
        id,
        former.flatMap(({ cursors }) => earlierAddresses(cursors)),
      );
      // What became of older orders meanwhile, too.
      if (inStep) setCursor(ctx, id, 'orders_remote', inStep.store);
      if (takeOverLinks(ctx, id, store_url)) setCursor(ctx, id, 'links_taken_over', row.updated_at);
      audit(ctx, 'woo.connection_added', 'woo_connection', id, null, { name, store_url, options });
      return id;
    }
    const stored = getConnection(ctx, input.id);
    const { id, acting_user_id } = stored;
    const actorIsGone = !acting_user_id || findRow(ctx, 'users', acting_user_id)?.is_active !== 1;
    updateRow(ctx, 'woo_connections', id, { ...row, ...(actorIsGone && actor) }, false);
    if (store_url !== stored.store_url) {
      const known = stored.cursors.address_changed || stored.store_url;
      setCursor(ctx, id, 'address_changed', known === store_url ? '' : known);
    }
    // What counts from now on may have come long ago, and not have changed since.
    if (ordersTaken(options) !== ordersTaken(stored.options)) setCursor(ctx, id, 'orders_remote', '');
    const before = { ...pick(stored, ['name', 'store_url', 'options']), is_active: stored.is_active === 1 };
    audit(ctx, 'woo.connection_updated', 'woo_connection', id, before, {
      name,
      store_url,
      is_active,
      options,
    });
    if (options.allow_tls12 !== stored.options.allow_tls12) {
      audit(ctx, options.allow_tls12 ? 'woo.tls12_allowed' : 'woo.tls12_refused', 'woo_connection', id);
    }
    return id;
  });
}

type Sealed = Uint8Array | null | undefined;

/**
 * Stores sealed credentials: undefined keeps one and null clears it. Only the computer that sealed the API keys can
 * read them, so it becomes the one that runs the connection.
 */
export function setSecrets(
  ctx: ServiceContext,
  id: number,
  { key, secret, webhook_secret }: { key?: Sealed; secret?: Sealed; webhook_secret?: Sealed },
  deviceId: string,
): void {
  getConnection(ctx, id);
  const given = {
    key: key !== undefined,
    secret: secret !== undefined,
    webhook_secret: webhook_secret !== undefined,
  };
  if (!Object.values(given).includes(true)) return;
  const changes = {
    ...(given.key && { key_cipher: key }),
    ...(given.secret && { secret_cipher: secret }),
    ...(given.webhook_secret && { webhook_secret_cipher: webhook_secret }),
    ...((key || secret) && { device_id: deviceId }),
    updated_at: now(),
  };
  ctx.db.transaction(() => {
    updateRow(ctx, 'woo_connections', id, changes, false);
    audit(ctx, 'woo.credentials_changed', 'woo_connection', id, null, given);
  });
}

/**
 * Its links, log and conflicts stay, with what was chosen there and is still to be done; a new connection to the store takes them
 * over. They are of the store at the last address that was known to be its own.
 */
export function removeConnection(ctx: ServiceContext, { id }: { id: number }): void {
  const stored = getConnection(ctx, id);
  const { address_changed = '' } = stored.cursors;
  // Earlier versions noted the time of the change.
  const store_url = URL.canParse(address_changed) ? address_changed : stored.store_url;
  const connection = { ...stored, store_url };
  const before = pick(stored, ['name', 'store_url']);
  const inStep = parseJson(connection.cursors.in_step) as Reached | undefined;
  const at = now();
  ctx.db.transaction(() => {
    // Another computer may take the store over at once.
    if (inStep) noteInStep({ ctx, connection }, inStep, 0);
    setCursor(ctx, id, 'address_changed', '');
    const secrets = { key_cipher: null, secret_cipher: null, webhook_secret_cipher: null };
    updateRow(
      ctx,
      'woo_connections',
      id,
      { ...secrets, store_url, is_active: false, deleted_at: at, updated_at: at },
      false,
    );
    ctx.db
      .prepare(
        `UPDATE woo_jobs SET status = 'discarded', finished_at = ?, last_error = 'The connection was removed'
         WHERE connection_id = ? AND status IN ('queued', 'running') AND NOT ${IS_CHOICE}`,
      )
      .run(at, id);
    audit(ctx, 'woo.connection_removed', 'woo_connection', id, before);
  });
}

export function setCursor(ctx: ServiceContext, id: number, name: CursorName, value: string): void {
  const cursors = { ...getConnection(ctx, id).cursors, [name]: value };
  updateRow(ctx, 'woo_connections', id, { cursors_json: JSON.stringify(cursors) }, false);
}

/** What another computer changed before the last pass arrives after it, and has yet to be sent. */
export const noteArrived =
  (table: 'products' | 'product_variants' | 'product_batches' | 'warehouses' | 'tax_rates' | 'customers') =>
  (ctx: ServiceContext, ids: ReadonlySet<number>): void => {
    const connections = listConnections(ctx);
    if (connections.length === 0) return;
    const { earliest } = ctx.db
      .prepare<{ earliest: string | null }>(
        `SELECT MIN(updated_at) AS earliest FROM ${table}
         WHERE id IN (SELECT value FROM json_each(?)) AND updated_at > '${FROM_STORE_ONLY}'`,
      )
      .get(JSON.stringify([...ids]))!;
    for (const { id, cursors } of connections)
      if (earliest && !(cursors.arrived && cursors.arrived <= earliest))
        setCursor(ctx, id, 'arrived', earliest);
  };

export function markRun(ctx: ServiceContext, id: number, kind: 'full' | 'incremental', at = now()): void {
  updateRow(
    ctx,
    'woo_connections',
    id,
    kind === 'full' ? { last_full_at: at } : { last_incremental_at: at },
    false,
  );
}

export function setWebhookIds(ctx: ServiceContext, id: number, webhook_ids: number[]): void {
  ctx.db.transaction(() => {
    updateRow(ctx, 'woo_connections', id, { webhook_ids_json: JSON.stringify(webhook_ids) }, false);
    audit(ctx, 'woo.webhooks_registered', 'woo_connection', id, null, { webhook_ids });
  });
}
