import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import {
  allIds,
  type Group,
  type LargeList,
  listPage,
  type OrderTerm,
  orderBy,
  pageIds,
  pageIdsByFigure,
  pageIdsByGroup,
  selectFrom,
  slicePage,
} from '../../db/largeLists.ts';
import { columnNames } from '../../db/links.ts';
import { inOrder } from '../../db/paginate.ts';
import type { TableName, Tables } from '../../db/tables.ts';
import { notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { JOIN_CATEGORY, matchesSearch, orWholeCode } from '../inventory/goods.ts';
import { stockOfEach } from '../inventory/levels.ts';
import { PRODUCT_GAPS } from './gaps.ts';
import { COMPONENT_COUNT, readProduct, readProducts, VARIANT_COUNT } from './productRows.ts';
import { recipeLines } from './recipes.ts';
import type { ProductDetail, ProductListRow } from './records.ts';

/** With that of the variants. */
const STOCK = '(SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id)';

/** Products with no more left than their reorder level. It adds up every stock at once, which is quicker for many. */
const LOW = `p.id IN (SELECT w.id FROM products w LEFT JOIN inventory_levels l ON l.product_id = w.id
  WHERE w.deleted_at IS NULL AND w.track_stock = 1 AND w.reorder_level > 0
  GROUP BY w.id HAVING TOTAL(l.quantity) < w.reorder_level + ${QUANTITY_EPSILON})`;

const LOW_AMONG_FEW = `p.track_stock = 1 AND p.reorder_level > 0 AND ${STOCK} < p.reorder_level + ${QUANTITY_EPSILON}`;

/** The sort orders with an index or a query of their own. Text sorts ignore case. */
const SORTS = new Map<string, Omit<OrderTerm, 'dir'>>([
  ['name', { by: 'p.name COLLATE NOCASE' }],
  ['sku', { by: 'p.sku COLLATE NOCASE', gaps: true }],
  ['selling_price', { by: 'p.selling_price' }],
  ['cost_price', { by: 'p.cost_price' }],
  ['stock_on_hand', { by: STOCK }],
  ['category_name', { by: 'c.name COLLATE NOCASE', gaps: true }],
  ['updated_at', { by: 'p.updated_at' }],
  ['reorder_level', { by: 'p.reorder_level' }],
]);

/** Shorter names for some of them. */
const SORT_ALIASES = new Map([
  ['price', 'selling_price'],
  ['stock', 'stock_on_hand'],
  ['category', 'category_name'],
  ['updated', 'updated_at'],
]);

/** Any other column of a list row sorts too, with empty values last. Other names are ignored. */
function sortTerm(ctx: ServiceContext, column: string): Omit<OrderTerm, 'dir'> | undefined {
  const indexed = SORTS.get(column);
  if (indexed) return indexed;
  const by = columnNames(ctx.db, 'products').includes(column) ? `p.${column}` : DERIVED_COLUMNS.get(column);
  return by ? { by: `${by} COLLATE NOCASE`, gaps: true } : undefined;
}

const DERIVED_COLUMNS = new Map([
  ['tax_rate', '(SELECT rate FROM tax_rates WHERE id = p.tax_rate_id)'],
  ['unit_abbreviation', '(SELECT abbreviation FROM units WHERE id = p.unit_id)'],
  ['unit_color', '(SELECT color FROM units WHERE id = p.unit_id)'],
  ['unit_allow_decimal', '(SELECT allow_decimal FROM units WHERE id = p.unit_id)'],
  ['brand_name', '(SELECT name FROM brands WHERE id = p.brand_id AND deleted_at IS NULL)'],
  ['brand_color', '(SELECT color FROM brands WHERE id = p.brand_id AND deleted_at IS NULL)'],
  ['variant_count', VARIANT_COUNT],
  ['component_count', COMPONENT_COUNT],
]);

/** Whether no index gives the page, so that it needs every product's row or stock: a job for the read worker. */
export function readsEveryProduct({ ids, lowStock, gap, sort }: ChannelData<'products.list'>): boolean {
  if (ids) return false;
  const column = sortColumn(sort);
  return Boolean(lowStock || gap) || column === 'stock_on_hand' || (column !== '' && !SORTS.has(column));
}

function sortColumn(sort = ''): string {
  return SORT_ALIASES.get(sort) ?? sort;
}

export function listProducts(
  ctx: ServiceContext,
  query: ChannelData<'products.list'>,
): PageResult<ProductListRow> {
  const { list, order, group } = productsThatMatch(ctx, query);
  return listPage(
    query,
    (range) => {
      // It reads the name of each group, and needs none joined to every product.
      if (group) return pageIdsByGroup(ctx.db, { ...list, from: 'products p' }, group, range);
      // Counting the matches would take as long as finding them all.
      if (query.lowStock || query.gap || query.search?.trim()) return slicePage(listedIds(ctx, query), range);
      // The stock of the few products of a category is added up sooner one by one.
      if (sortColumn(query.sort) === 'stock_on_hand' && !query.categoryId && !query.ids) {
        const stock = stockOfEach(ctx);
        const ids = allIds(ctx.db, selectFrom('p.id', list), list.params);
        return pageIdsByFigure(ids, (id) => stock[id] ?? 0, query.dir === 'desc' ? 'DESC' : 'ASC', range);
      }
      return pageIds(ctx.db, list, order, range);
    },
    (ids) => inOrder(ids, readProducts(ctx, ids)),
  );
}

/** The ids of the whole list. */
export function listedIds(ctx: ServiceContext, query: ChannelData<'products.list'>): number[] {
  const { list, order } = productsThatMatch(ctx, query);
  const sql = selectFrom('p.id', list);
  if (order.length > 0) return allIds(ctx.db, `${sql} ORDER BY ${orderBy(order)}`, list.params);
  // The newest first. SQLite would take as long to sort 100,000 ids as to search them all.
  const ids = Float64Array.from(allIds(ctx.db, sql, list.params));
  return [...ids.sort().reverse()];
}

/** Sort columns whose values many products share. */
const GROUPS = new Map<string, Omit<Group, 'dir'>>([
  ['category_name', { by: 'p.category_id', name: nameIn('categories') }],
  ['brand_name', { by: 'p.brand_id', name: nameIn('brands') }],
  ['reorder_level', { by: 'p.reorder_level', name: 'found.value' }],
]);

function nameIn(table: TableName): string {
  return `(SELECT name FROM ${table} WHERE id = found.value AND deleted_at IS NULL) COLLATE NOCASE`;
}

/** `group` is set when skipping whole groups finds the page faster. */
function productsThatMatch(
  ctx: ServiceContext,
  query: ChannelData<'products.list'>,
): {
  list: LargeList;
  order: OrderTerm[];
  group?: Group;
} {
  const { conditions, params, where } = filters('p.deleted_at IS NULL');
  const { ids, categoryId, lowStock, gap } = query;
  const status = query.status ?? (ids ? 'all' : 'active');
  const search = query.search?.trim();
  if (ids) where('p.id IN (SELECT value FROM json_each(?))', JSON.stringify(ids));
  if (status === 'active') where('p.is_active = 1');
  if (status === 'inactive') where('p.is_active = 0');
  if (categoryId) where('p.category_id = ?', categoryId);
  if (search) where(...orWholeCode(ctx, matchesSearch(search), search));
  if (gap) where(PRODUCT_GAPS[gap]);
  if (lowStock) where(ids || categoryId || search ? LOW_AMONG_FEW : LOW);

  const sort = sortColumn(query.sort);
  const column = sortTerm(ctx, sort);
  const dir = query.dir === 'desc' ? 'DESC' : 'ASC';
  const grouped = search || lowStock || gap || ids ? undefined : GROUPS.get(sort);
  const join = sort === 'category_name' ? JOIN_CATEGORY : '';
  const newestFirst: OrderTerm = { by: 'p.id', dir: 'DESC' };
  const order: OrderTerm[] = column ? [{ ...column, dir }, newestFirst] : search ? [] : [newestFirst];
  // This index covers search_text, and takes half as long to scan as the table.
  const from = search ? 'products p INDEXED BY idx_products_list' : 'products p';
  return {
    list: { from: `${from} ${join}`, conditions, params, id: 'p.id' },
    order,
    group: grouped && { ...grouped, dir },
  };
}

/** Also returns a deleted product, since old documents link to it. */
export function getProduct(ctx: ServiceContext, { id }: { id: number }): ProductDetail {
  const product = readProduct(ctx, id);
  if (!product) throw notFound(msg('errors.missing.product'));
  const variants = ctx.db
    .prepare<Tables['product_variants']>(
      'SELECT * FROM product_variants WHERE product_id = ? AND deleted_at IS NULL ORDER BY name',
    )
    .all(id);
  const barcodes = ctx.db
    .prepare<ProductDetail['barcodes'][number]>(
      'SELECT id, barcode, pack_quantity FROM product_barcodes WHERE product_id = ? ORDER BY id',
    )
    .all(id);
  const stock = ctx.db
    .prepare<ProductDetail['stock'][number]>(
      `SELECT l.warehouse_id, w.name AS warehouse_name, ROUND(SUM(l.quantity), 6) AS quantity
       FROM inventory_levels l JOIN warehouses w ON w.id = l.warehouse_id
       WHERE l.product_id = ? GROUP BY l.warehouse_id ORDER BY w.name`,
    )
    .all(id);
  return { ...product, variants, barcodes, stock, recipe: recipeLines(ctx, id) };
}
