/*
 * Turns a few typed characters into one list of hits, each with a title, a subtitle and the path
 * of its page. Products, serial numbers and bookings have finders of their own; the other kinds
 * are described as Source entries, which findIn turns into SQL. Each finder checks module and
 * permission itself and answers an empty list where either is missing, so a closed kind never
 * spoils the rest. The limit counts per kind, not for the whole list.
 */
import type { ModuleKey } from '../../../shared/business/modules.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { VisibilityEntityKey } from '../../../shared/permissions/visibilityEntities.ts';
import type { ServiceContext } from '../../context.ts';
import { contains, likeAnywhere, type SearchedColumns } from '../../db/like.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';
import { findComing } from '../appointments/diary.ts';
import { searchProducts } from '../catalogue/lookups.ts';
import { GOODS_NAME } from '../inventory/goods.ts';
import { OPEN_AT_ANY_TILL } from '../sales/queries.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { othersRecords, ownerClause } from '../users/visibility.ts';
import type { SearchHit, SearchKind } from './records.ts';

/** A kind of record that is found by the texts in some of its columns; its table goes by the name `r`. */
type Source = {
  kind: SearchKind;
  /**
   * Left out for kinds that don't hang on a module switch.
   */
  module?: ModuleKey;
  /** What its page needs: nobody reads here what they could not open there. */
  permission: PermissionCode;
  /**
   * Goes into the SQL text as it stands, like the other strings here, so these must be constants
   * from the code and never typed text.
   */
  table: string;
  texts: SearchedColumns;
  /**
   * A bare column name; the query puts the alias in front of it.
   */
  title: string;
  /**
   * A whole SQL expression, which has to name the alias itself.
   */
  subtitle: string;
  /**
   * The route up to the id, without slashes at either end.
   */
  page: string;
  /**
   * A further condition without placeholders, since findIn binds no values for it.
   */
  where?: string;
  /** Whose record it is, for people who see only their own. */
  owner?: { entity: VisibilityEntityKey; column: string; orUnowned?: boolean };
};

/**
 * Works only where the table has the alias r.
 */
const LIVE = 'r.deleted_at IS NULL';

/**
 * The order of the entries is the order of the hits. For a sale that meets OPEN_AT_ANY_TILL, the
 * owner column yields NULL instead of a user id, which is the case orUnowned is set for.
 */
const BEFORE_SERIALS: readonly Source[] = [
  {
    kind: 'customer',
    permission: 'customer.view',
    table: 'customers',
    texts: { names: ['name'], phones: ['phone'], others: ['code'] },
    title: 'name',
    subtitle: `COALESCE(NULLIF(r.phone, ''), r.code)`,
    page: 'customers',
    where: `${LIVE} AND r.is_walk_in = 0`,
  },
  {
    kind: 'supplier',
    module: 'suppliers',
    permission: 'supplier.view',
    table: 'suppliers',
    texts: { names: ['name'], phones: ['phone'] },
    title: 'name',
    subtitle: 'r.phone',
    page: 'suppliers',
    where: LIVE,
  },
  {
    kind: 'sale',
    permission: 'sale.view',
    table: 'sales',
    texts: { others: ['receipt_no'] },
    title: 'receipt_no',
    subtitle: 'r.status',
    page: 'sales',
    owner: {
      entity: 'sale',
      column: `(SELECT user_id FROM sales s WHERE id = r.id AND NOT ${OPEN_AT_ANY_TILL})`,
      orUnowned: true,
    },
  },
];

/**
 * These follow the serial numbers in the answer. A repair may have no technician yet, hence its
 * orUnowned. Restaurant orders name no owner, so everybody with the permission finds all of them.
 */
const AFTER_SERIALS: readonly Source[] = [
  {
    kind: 'repair',
    module: 'repair',
    permission: 'repair.use',
    table: 'repair_jobs',
    texts: { others: ['job_no', 'serial_no', 'imei', 'model'] },
    title: 'job_no',
    subtitle: `concat_ws(' · ', r.device_type, r.status)`,
    page: 'repair',
    where: LIVE,
    owner: { entity: 'repair', column: 'r.technician_id', orUnowned: true },
  },
  {
    kind: 'laundry',
    module: 'laundry',
    permission: 'laundry.use',
    table: 'laundry_tickets',
    texts: { others: ['ticket_no'] },
    title: 'ticket_no',
    subtitle: 'r.status',
    page: 'laundry',
    where: LIVE,
    owner: { entity: 'laundry', column: 'r.user_id' },
  },
  {
    kind: 'purchase',
    module: 'purchasing',
    permission: 'purchase.view',
    table: 'purchase_orders',
    texts: { others: ['po_number'] },
    title: 'po_number',
    subtitle: 'r.status',
    page: 'purchases',
    where: LIVE,
    owner: { entity: 'purchase', column: 'r.user_id' },
  },
  {
    kind: 'order',
    module: 'restaurant',
    permission: 'restaurant.use',
    table: 'restaurant_orders',
    texts: { others: ['order_no'] },
    title: 'order_no',
    subtitle: 'r.status',
    page: 'restaurant/orders',
    where: LIVE,
  },
];

/** Finds records of every kind by a few characters, some of each kind. */
export function globalSearch(
  ctx: ServiceContext,
  { q = '', limit = 8 }: ChannelData<'search.global'>,
): SearchHit[] {
  // Trimmed before counting, so a single letter between spaces is still too short.
  const text = q.trim();
  if (text.length < 2) return [];
  const find = (source: Source) => findIn(ctx, source, text, limit);
  return [
    ...findProducts(ctx, text, limit),
    ...BEFORE_SERIALS.flatMap(find),
    ...findSerials(ctx, text, limit),
    ...AFTER_SERIALS.flatMap(find),
    ...findBookings(ctx, text, limit),
  ];
}

function findProducts(ctx: ServiceContext, text: string, limit: number): SearchHit[] {
  if (!maySee(ctx, 'product.view')) return [];
  // Products that are no longer active are found too. The subtitle joins whichever of SKU and
  // barcode exist, and is null when there is neither.
  return searchProducts(ctx, { q: text, limit, activeOnly: false }).map(({ id, name, sku, barcode }) => ({
    kind: 'product',
    id,
    title: name,
    subtitle: [sku, barcode].filter(Boolean).join(' · ') || null,
    path: `/products/${id}`,
  }));
}

function findIn(ctx: ServiceContext, source: Source, text: string, limit: number): SearchHit[] {
  // TRUE stands in for a missing condition, so that the chain of ANDs stays valid SQL.
  const { kind, module, permission, table, texts, title, subtitle, page, where = 'TRUE', owner } = source;
  if ((module && !moduleEnabled(ctx.db, module)) || !maySee(ctx, permission)) return [];
  // A source without an owner brings no parameters, which keeps the bound values in step with the
  // placeholders.
  const own = owner ? ownerClause(ctx, owner.entity, owner.column, owner) : { sql: 'TRUE', params: [] };
  // The texts are looked for first, along their index where there is one; only what has them is read.
  const [matches, ...values] = contains(text, texts);
  // The values are bound in the order of their placeholders: the texts in the inner select, then
  // the owner clause, then the limit. The highest ids come first.
  return ctx.db
    .prepare<SearchHit>(
      `SELECT '${kind}' AS kind, r.id, r.${title} AS title, ${subtitle} AS subtitle, '/${page}/' || r.id AS path
       FROM ${table} r WHERE r.id IN (SELECT id FROM ${table} WHERE ${matches}) AND ${where} AND ${own.sql}
       ORDER BY r.id DESC LIMIT ?`,
    )
    .all(...values, ...own.params, limit);
}

/** A booking leads to its day in the diary. */
function findBookings(ctx: ServiceContext, text: string, limit: number): SearchHit[] {
  // A booking shows a customer's name, so it takes the permission to view customers.
  if (!moduleEnabled(ctx.db, 'appointments') || !maySee(ctx, 'customer.view')) return [];
  return findComing(ctx, text, limit).map(({ id, customer_name, service, starts_at }) => {
    // Cuts 2026-01-02T14:00:00 into 2026-01-02 and 14:00.
    const [day, time] = [starts_at.slice(0, 10), starts_at.slice(11, 16)];
    const subtitle = [day, time, service].join(' · ');
    return { kind: 'appointment', id, title: customer_name, subtitle, path: `/appointments?day=${day}` };
  });
}

/**
 * A row of the query in findSerials; sale_id is null when the serial is tied to no sale.
 */
type Serial = {
  serial: string;
  product_id: number;
  name: string;
  sale_id: number | null;
  status: string;
  warranty_until: string | null;
};

/** A serial number leads to the sale that sold it, or to its product on the shelf. */
function findSerials(ctx: ServiceContext, text: string, limit: number): SearchHit[] {
  if (!moduleEnabled(ctx.db, 'serials') || !maySee(ctx, 'product.view')) return [];
  // The left join keeps serials of products without variants. The doubled backslash reaches SQL as
  // a single one, the escape character for the LIKE pattern.
  const serials = ctx.db
    .prepare<Serial>(
      `SELECT s.serial, s.product_id, ${GOODS_NAME} AS name, s.sale_id, s.status, s.warranty_until
       FROM product_serials s JOIN products p ON p.id = s.product_id LEFT JOIN product_variants v ON v.id = s.variant_id
       WHERE s.serial LIKE ? ESCAPE '\\' AND s.deleted_at IS NULL ORDER BY s.id DESC LIMIT ?`,
    )
    .all(likeAnywhere(text), limit);
  // Asks once for all the sales found, leaving out serials without one, and gets back those that
  // this person may not open.
  const closed = othersRecords(ctx, { page: 'sales', ids: serials.flatMap(({ sale_id }) => sale_id ?? []) });
  return serials.map((found) => {
    // A sale closed to this person counts as none here, so both id and path fall back to the
    // product, though the subtitle still says that the serial was sold.
    const sale_id = found.sale_id && !closed.includes(found.sale_id) ? found.sale_id : null;
    return {
      kind: 'serial',
      id: sale_id ?? found.product_id,
      title: `${found.serial} · ${found.name}`,
      subtitle: whereabouts(found),
      path: sale_id ? `/sales/${sale_id}` : `/products/${found.product_id}`,
    };
  });
}

/**
 * Sold is missing here because whereabouts deals with it first, together with the warranty.
 */
const NOT_ON_SHELF = new Map([
  ['returned_to_supplier', english('shell.search_hit.returned_to_supplier')],
  ['written_off', english('shell.search_hit.written_off')],
  ['in_transit', english('shell.search_hit.in_transit')],
]);

function whereabouts({ status, warranty_until }: Serial): string {
  const sold = english('shell.search_hit.sold');
  if (status === 'sold')
    return warranty_until
      ? `${sold} · ${english('shell.search_hit.warranty', { date: warranty_until })}`
      : sold;
  // Any status that is neither sold nor in the map reads as on the shelf, so a new status for
  // goods that are elsewhere needs an entry there.
  return NOT_ON_SHELF.get(status) ?? english('shell.search_hit.on_shelf');
}
