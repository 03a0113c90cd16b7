import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../../shared/paging.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlParam } from '../../../db/driver.ts';
import { allIds } from '../../../db/largeLists.ts';
import { contains } from '../../../db/like.ts';
import { inOrder, pageOf, paginate } from '../../../db/paginate.ts';
import { assertLink, findRow, insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { aDayAhead, changeTimeSql, now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { cancelApproval } from '../../approvals/engine.ts';
import { audit } from '../../audit/audit.ts';
import { saveValuesForId } from '../../customFields/saveValues.ts';
import { nextDocumentNumber } from '../../settings/numbering.ts';
import { ownerClause } from '../../users/visibility.ts';
import { GOODS_BARCODE, GOODS_SKU, piecesOfCode, STOCK_COST, scaleItemCodes } from '../goods.ts';
import { CORRECTED_AT } from '../movements.ts';
import { offTheShelf } from '../offTheShelf.ts';
import { defaultWarehouseId } from '../places.ts';
import type {
  CountLine,
  CountProgress,
  CountRow,
  OffTheShelf,
  OvertakenLine,
  StockCount,
} from './records.ts';

type CountPart = NonNullable<ChannelData<'inventory.getCount'>['part']>;

export function listCounts(
  ctx: ServiceContext,
  query: ChannelData<'inventory.counts'> = {},
): PageResult<CountRow> {
  const own = ownerClause(ctx, 'stock', 'c.user_id', { also: ['c.created_by_user_id'] });
  return paginate(
    ctx.db,
    `SELECT c.*, w.name AS warehouse_name, u.full_name AS user_name,
       (SELECT COUNT(*) FROM stock_count_items WHERE count_id = c.id) AS item_count
     FROM stock_counts c JOIN warehouses w ON w.id = c.warehouse_id LEFT JOIN users u ON u.id = c.user_id
     WHERE c.deleted_at IS NULL AND c.status = COALESCE(?, c.status) AND ${own.sql}`,
    [query.status, ...own.params],
    { ...query, orderBy: 'c.id DESC' },
  );
}

export function requireCount(ctx: ServiceContext, id: number): Tables['stock_counts'] {
  return requireRow(ctx, 'stock_counts', id, msg('errors.missing.stock_count'));
}

/** The count without its lines. */
export function countHead(ctx: ServiceContext, id: number): Omit<StockCount, 'items' | 'progress'> {
  const count = requireCount(ctx, id);
  const place = ctx.db
    .prepare<{ name: string }>('SELECT name FROM warehouses WHERE id = ?')
    .get(count.warehouse_id)!;
  return { ...count, warehouse_name: place.name };
}

/** The count with its lines: all of them, or the part that a screen shows. */
export function getCount(ctx: ServiceContext, id: number, part?: CountPart): StockCount {
  const progress = countProgress(ctx, id);
  const head = countHead(ctx, id);
  const { items, ...found } = part ? someLines(ctx, id, part, progress) : allLines(ctx, id);
  const elsewhere = offTheShelf(ctx, head.warehouse_id);
  return {
    ...head,
    ...found,
    items: items.map((line) => ({ ...line, ...elsewhere(line) })),
    progress,
  };
}

type ListedLine = Omit<CountLine, keyof OffTheShelf>;

const LINE = `i.*, ${GOODS_SKU} AS sku, ${GOODS_BARCODE} AS barcode, IFNULL(l.quantity, 0) AS in_stock,
  (SELECT abbreviation FROM units WHERE id = p.unit_id) AS unit`;

const OF_COUNT = `FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
  LEFT JOIN inventory_levels l ON l.product_id = i.product_id AND l.variant_id = IFNULL(i.variant_id, 0)
    AND l.warehouse_id = c.warehouse_id
  JOIN products p ON p.id = i.product_id LEFT JOIN product_variants v ON v.id = i.variant_id
  WHERE i.count_id = ?`;

function allLines(ctx: ServiceContext, id: number) {
  const sql = `SELECT ${LINE} ${OF_COUNT} ORDER BY i.name COLLATE NOCASE, i.id`;
  return { items: ctx.db.prepare<ListedLine>(sql).all(id) };
}

/** SQL for what there should have been of the goods of a line when they were counted. */
const expectedThen = () => `ROUND(CASE
  WHEN i.applied_at IS NOT NULL THEN i.counted_quantity - i.applied_difference
  WHEN i.counted_quantity IS NOT NULL THEN IFNULL(l.quantity, 0) - ${movedSince('moved + by_counts')}
  ELSE i.expected_quantity END, 6)`;

/** SQL for what has come or gone of the goods of a line since `?2`, as JSON. What a count has put right was so all the time. */
const moves = () => `(SELECT json_group_array(json_array(${CORRECTED_AT}, m.quantity))
  FROM stock_movements m
  WHERE m.product_id = i.product_id AND m.variant_id IS i.variant_id AND m.warehouse_id = ?1 AND m.created_at > ?2
    AND m.created_at < strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '+1 day') AND NOT (${BY_COUNT} OR ${IS_OPENING} OR ${STAYS}))`;

/**
 * SQL for what other counts of the last days have found too much or missing of the goods of a line. An evening's lists may be entered
 * one by one, and goods that lie in two places are on two of them.
 */
const FOUND_LATELY = `(SELECT SUM(a.applied_difference) FROM stock_count_items a
  JOIN stock_counts c ON c.id = a.count_id
  WHERE a.product_id = i.product_id AND a.variant_id IS i.variant_id AND a.count_id <> i.count_id AND c.warehouse_id = ?1
    AND a.applied_at > strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-3 days') AND IFNULL(a.counted_at, a.applied_at) > ?2)`;

/** Figures may be typed so long before they are saved. */
const SITTING_MS = 12 * 3_600_000;

/** Lines got their ids in the order of their names, so no page has to sort them all. */
function someLines(ctx: ServiceContext, id: number, part: CountPart, progress: CountProgress) {
  const search = part.search?.trim();
  const { page, pageSize } = pageOf(part);
  // A scan leads to its goods all the same.
  const coded = search ? linesWith(ctx, id, search) : undefined;
  const found =
    part.ids ?? coded?.map((line) => line.id) ?? (part.uncounted ? uncountedLines(ctx, id) : null);
  const offset = (page - 1) * pageSize;
  const { warehouse_id } = requireCount(ctx, id);
  const lines = `SELECT ${LINE}, ${expectedThen()} AS expected_then, ${FOUND_LATELY} AS found_lately,
    ${moves()} AS moves ${OF_COUNT}`;
  const asked = part.moves_since ? Date.parse(part.moves_since) : Infinity;
  const since = new Date(Math.min(asked, Date.now() - SITTING_MS)).toISOString();
  const read = (more: string, ...params: SqlParam[]) =>
    ctx.db
      .prepare<Omit<ListedLine, 'moves'> & { moves: string }>(`${lines} ${more}`)
      .all(warehouse_id, since, id, ...params)
      .map((line): ListedLine => ({ ...line, moves: JSON.parse(line.moves) }));
  if (!found)
    return { items: read('ORDER BY i.id LIMIT ? OFFSET ?', pageSize, offset), found: progress.items };
  const ids = part.ids ?? found.slice(offset, offset + pageSize);
  const items = inOrder(ids, read('AND i.id IN (SELECT value FROM json_each(?))', JSON.stringify(ids)));
  const pieces = new Map(coded?.map((line) => [line.id, line.code_pieces] as const));
  return { items: items.map((line) => ({ ...line, code_pieces: pieces.get(line.id) })), found: found.length };
}

const uncountedLines = ({ db }: ServiceContext, id: number) =>
  allIds(db, 'SELECT id FROM stock_count_items WHERE count_id = ? AND counted_quantity IS NULL ORDER BY id', [
    id,
  ]);

/**
 * By a part of the name or code, or by a whole barcode. A scan, or Enter, leads to the quantity of the first line: of a name that
 * begins with the text, if there is one.
 */
function linesWith(ctx: ServiceContext, id: number, search: string) {
  const [found, ...texts] = contains(search, { names: ['i.name'], others: [GOODS_SKU] });
  const [pieces, ...codes] = piecesOfCode(search, scaleItemCodes(ctx, search));
  return ctx.db
    .prepare<Pick<ListedLine, 'id' | 'code_pieces'>>(
      `SELECT i.id, ${pieces} AS code_pieces FROM stock_count_items i
       JOIN products p ON p.id = i.product_id LEFT JOIN product_variants v ON v.id = i.variant_id
       WHERE i.count_id = ? AND (code_pieces IS NOT NULL OR ${found})
       ORDER BY code_pieces IS NULL, substr(i.name, 1, length(?)) <> ? COLLATE NOCASE, i.id`,
    )
    .all(...codes, id, ...texts, search, search);
}

/** One whose lines are not read on the main thread. */
export function isLargeCount(ctx: ServiceContext, id: number): boolean {
  const sql = 'SELECT 1 FROM stock_count_items WHERE count_id = ? LIMIT 1 OFFSET 1000';
  return ctx.db.prepare(sql).get(id) !== undefined;
}

export function countProgress(ctx: ServiceContext, id: number): CountProgress {
  return ctx.db.remember(`countProgress ${id}`, () => {
    const lines = ctx.db
      .prepare<Omit<CountProgress, 'remaining'>>(
        `SELECT COUNT(*) AS items, COUNT(counted_quantity) AS counted, COUNT(applied_at) AS applied,
           COUNT(NULLIF(applied_difference, 0)) AS adjusted
         FROM stock_count_items WHERE count_id = ?`,
      )
      .get(id)!;
    return { ...lines, remaining: Math.max(0, lines.counted - lines.applied) };
  });
}

/** Lists what is to be counted, with what the warehouse should hold of it now. */
export function startCount(ctx: ServiceContext, input: ChannelData<'inventory.startCount'>): number {
  const user = requireUser(ctx);
  const { category_id, product_ids } =
    input.kind === 'cycle' ? input : { category_id: null, product_ids: null };
  return ctx.db.transaction(() => {
    assertLink(ctx, 'warehouses', input.warehouse_id, null, msg('errors.missing.warehouse'));
    assertLink(ctx, 'categories', category_id, null, msg('errors.missing.category'));
    const warehouse_id = input.warehouse_id ?? defaultWarehouseId(ctx);
    const count = {
      count_no: nextDocumentNumber(ctx, 'stock_count'),
      warehouse_id,
      status: 'open',
      kind: input.kind,
      is_opening: Number(input.is_opening ?? false),
      note: input.note?.trim() || null,
      user_id: user.id,
    };
    const id = insertRow(ctx, 'stock_counts', count);
    saveValuesForId(ctx, 'stock_counts', id, input.custom_fields, { creating: true });
    const { changes: items } = ctx.db
      .prepare(
        `WITH counted AS (
           SELECT id, name, has_variants FROM products
           WHERE deleted_at IS NULL AND track_stock = 1 AND is_active AND (?3 IS NULL OR category_id = ?3)
             ${product_ids?.length ? 'AND id IN (SELECT value FROM json_each(?4))' : ''}
         ), lines AS (
           -- Stock from before a product had variants belongs to none of them, and can only be counted away.
           SELECT p.id AS product_id, NULL AS variant_id, p.name, NULL AS variant, COALESCE(l.quantity, 0) AS quantity
           FROM counted p
           LEFT JOIN inventory_levels l ON l.product_id = p.id AND l.variant_id = 0 AND l.warehouse_id = ?2
           WHERE NOT p.has_variants OR l.quantity <> 0
           UNION ALL
           SELECT p.id, v.id, p.name, v.name, COALESCE(l.quantity, 0)
           FROM counted p
           JOIN product_variants v ON v.product_id = p.id AND v.is_active AND v.deleted_at IS NULL
           LEFT JOIN inventory_levels l ON l.product_id = p.id AND l.variant_id = v.id AND l.warehouse_id = ?2
           WHERE p.has_variants
         )
         INSERT INTO stock_count_items (count_id, product_id, variant_id, name, expected_quantity)
         SELECT ?1, product_id, variant_id, name || COALESCE(' · ' || variant, ''), quantity
         FROM lines ORDER BY name COLLATE NOCASE, variant COLLATE NOCASE`,
      )
      .run(id, warehouse_id, category_id, ...(product_ids?.length ? [JSON.stringify(product_ids)] : []));
    audit(ctx, 'count.started', 'stock_count', id, null, { items });
    return id;
  });
}

/** SQL for when the goods of a line last moved by a clock that was ahead and has been put right: that was before now. */
const DATED_AHEAD = `(SELECT MAX(m.created_at) FROM stock_movements m
  WHERE m.product_id = stock_count_items.product_id AND m.created_at > ?2 AND m.created_at < ?5)`;

/**
 * SQL for a moment after the figure of another count from the same minute. Lists on paper name no more than that: who types
 * the time of one again puts right what was mistyped from it.
 */
const AFTER_SAME_LIST = `(SELECT strftime('%Y-%m-%dT%H:%M:%fZ', MAX(a.counted_at), '+0.001 seconds')
  FROM stock_count_items a JOIN stock_counts c ON c.id = a.count_id
  WHERE a.product_id = stock_count_items.product_id AND a.variant_id IS stock_count_items.variant_id
    AND a.count_id <> ?6 AND c.warehouse_id = (SELECT warehouse_id FROM stock_counts WHERE id = ?6)
    AND a.counted_at BETWEEN ?4 AND strftime('%Y-%m-%dT%H:%M:%fZ', ?4, '+1 minute'))`;

/**
 * Lines that are applied already, or belong to another count, stay as they are. So do those that somebody else has
 * counted since the person saw them, which are answered.
 */
export function saveCountItems(
  ctx: ServiceContext,
  { count_id, items }: ChannelData<'inventory.saveCountItems'>,
): OvertakenLine[] {
  return ctx.db.transaction(() => {
    const status = findRow(ctx, 'stock_counts', count_id)?.status;
    if (status === 'running') throw invalid(msg('errors.inventory.count_being_applied_right_now'));
    if (status !== 'open') throw invalid(msg('errors.inventory.count_no_longer_open'));
    const read = ctx.db.prepare<OvertakenLine>(
      `SELECT id, name, counted_quantity FROM stock_count_items
       WHERE id = ? AND count_id = ? AND applied_at IS NULL`,
    );
    const save = ctx.db.prepare(
      `UPDATE stock_count_items SET counted_quantity = ?1, difference = ROUND(?1 - expected_quantity, 6),
         changed_at = ${changeTimeSql('changed_at')},
         counted_at = MAX(?4, IFNULL(${DATED_AHEAD}, ?4), IFNULL(${AFTER_SAME_LIST}, ?4))
       WHERE id = ?3`,
    );
    const isBegun = ctx.db
      .prepare('SELECT 1 FROM stock_count_items WHERE count_id = ? AND counted_quantity IS NOT NULL')
      .get(count_id);
    const overtaken: OvertakenLine[] = [];
    let changed = 0;
    for (const { id, counted_quantity, seen, age } of items) {
      const counted = counted_quantity === null ? null : tidyQuantity(counted_quantity);
      const line = read.get(id, count_id);
      // Whoever finds as many again has counted the shelf as it is now.
      if (!line || (line.counted_quantity === counted && age === undefined)) continue;
      const countedAt = age === undefined ? null : new Date(Date.now() - age).toISOString();
      if (seen === undefined || seen === line.counted_quantity || line.counted_quantity === counted)
        changed += save.run(counted, now(), id, countedAt, aDayAhead(), count_id).changes;
      else overtaken.push(line);
    }
    if (changed === 0) return overtaken;
    cancelApproval(ctx, 'stock_count', count_id, 'Changed after it was sent for approval');
    // The count is that of whoever begins to count: they must not approve it, and whoever only made the sheet may.
    updateRow(ctx, 'stock_counts', count_id, isBegun ? {} : { user_id: requireUser(ctx).id });
    return overtaken;
  });
}

export const CORRECTIONS = ['count', 'adjustment', 'opening_stock'];

const BY_COUNT = `IFNULL(m.reference_type = 'stock_count', FALSE)`;

/** Opening stock says what lies on the shelf, like a count: nothing has come. */
const IS_OPENING = `m.movement_type = 'opening_stock'`;

/**
 * What changes its bin or batch stays in the warehouse. Both movements together come to nothing, but a count may fall between the two.
 */
const STAYS = `m.reference_type IS 'putaway'`;

/** SQL for the lines `i` of a count in the warehouse `?1`, each with its level `l`. */
export const COUNT_LINES = `stock_count_items i INDEXED BY idx_count_items_pending
  LEFT JOIN inventory_levels l ON l.product_id = i.product_id AND l.variant_id = IFNULL(i.variant_id, 0) AND l.warehouse_id = ?1`;

/**
 * How much of the goods of such a line has come or gone since somebody counted them, as SQL. Where they were counted again
 * since, the stock stays: the count would bring back what somebody has missed. Where nobody has said when they were counted,
 * the count holds as it is.
 */
export const movedSince = (
  whereCountedAgain = 'IFNULL(l.quantity, 0) - i.counted_quantity',
  countedAt = 'i.counted_at',
) =>
  `(SELECT CASE
      WHEN ${countedAt} IS NULL THEN 0
      WHEN counted_since OR EXISTS (
        SELECT 1 FROM stock_count_items a JOIN stock_counts c ON c.id = a.count_id
        WHERE a.product_id = i.product_id AND a.variant_id IS i.variant_id AND a.counted_at > ${countedAt}
          AND a.applied_at IS NOT NULL AND c.warehouse_id = ?1)
      THEN ${whereCountedAgain}
      ELSE moved END
    FROM (SELECT TOTAL(m.quantity) FILTER (WHERE NOT (${BY_COUNT} OR m.counted OR ${IS_OPENING} OR ${STAYS})) AS moved,
        TOTAL(m.quantity) FILTER (WHERE ${BY_COUNT} OR m.counted AND NOT ${IS_OPENING}) AS by_counts,
        MAX((m.counted OR ${IS_OPENING}) AND IFNULL(m.counted_at > ${countedAt}, TRUE)) AS counted_since
      FROM stock_movements m
      WHERE m.product_id = i.product_id AND m.created_at > ${countedAt} AND m.variant_id IS i.variant_id
        AND IFNULL(m.moved_at > ${countedAt}, TRUE)
        AND m.created_at < strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '+1 day') AND m.warehouse_id = ?1))`;

/** What applying the count now would move, at cost, in minor units. Gains and losses both add to it. */
export function countVarianceValue(ctx: ServiceContext, id: number): number {
  const { warehouse_id } = requireCount(ctx, id);
  return ctx.db.remember(
    `countVariance ${id}`,
    () =>
      ctx.db
        .prepare<{ value: number }>(
          `WITH changes AS MATERIALIZED (
             SELECT i.product_id, i.variant_id, i.counted_quantity + ${movedSince()} - IFNULL(l.quantity, 0) AS change
             FROM ${COUNT_LINES} WHERE i.count_id = ?2 AND i.applied_at IS NULL AND i.counted_quantity IS NOT NULL
           )
           SELECT ROUND(TOTAL(ABS(change) * ${STOCK_COST})) AS value FROM changes
           CROSS JOIN products p ON p.id = changes.product_id
           LEFT JOIN product_variants v ON v.id = changes.variant_id WHERE change <> 0`,
        )
        .get(warehouse_id, id)!.value,
  );
}

/** Refuses a count that is not open or has nothing left to apply. Returns the number of lines to apply. */
export function assertRunnable(ctx: ServiceContext, id: number): number {
  const { status } = requireCount(ctx, id);
  if (status === 'running') throw invalid(msg('errors.inventory.count_already_being_applied'));
  if (status !== 'open') throw invalid(msg('errors.inventory.count_already_completed'));
  const { remaining } = countProgress(ctx, id);
  if (remaining === 0) throw invalid(msg('errors.inventory.nothing_been_counted_yet_enter_least'));
  return remaining;
}
