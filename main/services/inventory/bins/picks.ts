import { isSet } from '../../../../shared/catalogue/goods.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import type { PageResult } from '../../../../shared/paging.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { paginate } from '../../../db/paginate.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { printedWithNumberOf } from '../../../db/sharedNumbers.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { pick } from '../../../pick.ts';
import { audit } from '../../audit/audit.ts';
import { postJournal } from '../../ledger/posting.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { nextDocumentNumber } from '../../settings/numbering.ts';
import { takeOffBackTwice } from '../backTwice.ts';
import { calledOff } from '../calledOff.ts';
import { takeOutOfCount } from '../counts/lateMovements.ts';
import { assertKeptInStock, requireGoods, stockCost } from '../goods.ts';
import { recordLateMovement } from '../lateMovement.ts';
import { recordMovement } from '../movements.ts';
import { defaultWarehouseId } from '../places.ts';
import { moveStock, portionsToSend, settleBatches } from '../portions.ts';
import { takeSerials } from '../serials.ts';
import { postStockValue } from '../stockValue.ts';
import { binQuantity, levelKey, relocate, requireActiveBin, type Stock, suggestBin } from './binStock.ts';
import type { PickLine, PickList, PickRow, PickStatus } from './records.ts';

const PICKS = `
  SELECT k.*, w.name AS warehouse_name, u.full_name AS user_name,
    (SELECT COUNT(*) FROM pick_list_items WHERE pick_list_id = k.id) AS item_count
  FROM pick_lists k JOIN warehouses w ON w.id = k.warehouse_id LEFT JOIN users u ON u.id = k.user_id`;

export function listPicks(
  ctx: ServiceContext,
  query: ChannelData<'warehouse.picks'> = {},
): PageResult<PickRow> {
  return paginate(ctx.db, `${PICKS} WHERE k.status = COALESCE(?, k.status)`, [query.status], {
    ...query,
    orderBy: 'k.id DESC',
  });
}

/** The lines come in the order in which a picker walks past their bins. */
export function getPick(ctx: ServiceContext, id: number): PickList {
  const list = ctx.db.prepare<PickRow>(`${PICKS} WHERE k.id = ?`).get(id);
  if (!list) throw notFound(msg('errors.missing.pick_list'));
  const items = ctx.db
    .prepare<Omit<PickLine, 'bins' | 'leaves_with'>>(
      `SELECT l.*, b.code AS bin_code, b.zone, p.track_serials FROM pick_list_items l
       JOIN products p ON p.id = l.product_id LEFT JOIN warehouse_bins b ON b.id = l.bin_id
       WHERE l.pick_list_id = ? ORDER BY b.zone, b.code, l.id`,
    )
    .all(id);
  const holdings = ctx.db
    .prepare<Tables['warehouse_bin_stock']>(
      `SELECT s.* FROM warehouse_bin_stock s JOIN warehouse_bins b ON b.id = s.bin_id
       WHERE b.warehouse_id = ? AND b.is_active = 1 AND s.quantity > 0
         AND s.product_id IN (SELECT product_id FROM pick_list_items WHERE pick_list_id = ?)
       ORDER BY s.quantity DESC, s.bin_id`,
    )
    .all(list.warehouse_id, id);
  const binsOf = ({ product_id, variant_id }: (typeof items)[number]) =>
    holdings
      .filter((held) => held.product_id === product_id && held.variant_id === (variant_id ?? 0))
      .map(({ bin_id, quantity }) => ({ bin_id, quantity }));
  const documents = documentsNamed(ctx, list);
  const leaves_with = (line: (typeof items)[number]) => documents.get(goodsKey(line)) ?? null;
  return {
    ...list,
    items: items.map((line) => ({ ...line, bins: binsOf(line), leaves_with: leaves_with(line) })),
  };
}

const partsOf = (reference: string | null) =>
  (reference ?? '')
    .split(/[,;+&]/)
    .map((part) => part.trim())
    .filter(Boolean);

const goodsKey = ({ product_id, variant_id }: Pick<PickLine, 'product_id' | 'variant_id'>) =>
  `${product_id} ${variant_id ?? 0}`;

/**
 * By their goods, the numbers of the transfers and other documents that the list is for. They take those goods out of
 * stock themselves, so the list only takes them out of their bins.
 */
function documentsNamed({ db }: ServiceContext, { reference, warehouse_id }: PickRow): Map<string, string> {
  const words = partsOf(reference).flatMap((part) => [part, ...part.split(/\s+/)]);
  const named = db
    .prepare<{ number: string; product_id: number; variant_id: number | null }>(
      `SELECT number, product_id, variant_id FROM (
         SELECT transfer_no AS number, deleted_at, status, i.product_id, i.variant_id
           FROM stock_transfers d CROSS JOIN stock_transfer_items i ON i.transfer_id = d.id WHERE from_warehouse_id = ?1
         UNION ALL SELECT issue_no, deleted_at, status, i.product_id, i.variant_id
           FROM stock_issues d CROSS JOIN stock_issue_items i ON i.issue_id = d.id WHERE from_warehouse_id = ?1
         UNION ALL SELECT return_no, deleted_at, '', i.product_id, i.variant_id
           FROM supplier_returns d CROSS JOIN supplier_return_items i ON i.return_id = d.id WHERE warehouse_id = ?1
         UNION ALL SELECT consignment_no, deleted_at, status, i.product_id, i.variant_id
           FROM consignments d CROSS JOIN consignment_lines i ON i.consignment_id = d.id
         UNION ALL SELECT batch_no, deleted_at, status, i.product_id, i.variant_id
           FROM production_batches d CROSS JOIN batch_materials i ON i.batch_id = d.id)
       WHERE number COLLATE NOCASE IN (SELECT value FROM json_each(?2))
         AND deleted_at IS NULL AND status NOT IN ('cancelled', 'rejected')`,
    )
    .all(warehouse_id, JSON.stringify(words));
  return new Map(named.map((goods) => [goodsKey(goods), goods.number]));
}

type PickInput = ChannelData<'warehouse.savePick'>;

/** Writes a list that nobody has started. Nothing is reserved until a line is picked. */
export function savePick(ctx: ServiceContext, input: PickInput): number {
  const user = requireUser(ctx);
  if (input.items.length === 0) throw invalid(msg('errors.warehouse.add_least_one_line_pick'));
  const head = {
    warehouse_id: input.warehouse_id ?? defaultWarehouseId(ctx),
    reference: input.reference?.trim() || null,
    note: input.note?.trim() || null,
    updated_at: now(),
  };
  return ctx.db.transaction(() => {
    requireRow(ctx, 'warehouses', head.warehouse_id, msg('errors.missing.warehouse'));
    let { id } = input;
    if (id) {
      if (getPick(ctx, id).status !== 'open') {
        throw invalid(msg('errors.warehouse.only_unstarted_pick_list_edited'));
      }
      updateRow(ctx, 'pick_lists', id, head, false);
      ctx.db.prepare('DELETE FROM pick_list_items WHERE pick_list_id = ?').run(id);
    } else {
      const pick_no = nextDocumentNumber(ctx, 'pick_list');
      const list = { ...head, pick_no, status: 'open', user_id: user.id, created_at: head.updated_at };
      id = insertRow(ctx, 'pick_lists', list, false);
    }
    const items = input.items.flatMap((item) => goodsToPick(ctx, item));
    const sales = salesNamed(ctx, head.reference, head.warehouse_id, items);
    for (const item of items) insertLine(ctx, id, head.warehouse_id, item, sales);
    audit(ctx, input.id ? 'pick.updated' : 'pick.created', 'pick_list', id, null, {
      items: input.items.length,
    });
    return id;
  });
}

type ItemToPick = PickInput['items'][number];

/** No bin holds a set, only what is in it. */
function goodsToPick(ctx: ServiceContext, item: ItemToPick): ItemToPick[] {
  const quantity = tidyQuantity(item.quantity);
  if (quantity <= 0) throw invalid(msg('errors.warehouse.quantities_must_greater_than_zero'));
  const { product } = requireGoods(ctx, item);
  if (!isSet(product)) {
    assertKeptInStock(ctx, item);
    return [{ ...item, quantity }];
  }
  const parts = ctx.db
    .prepare<{ product_id: number; quantity: number }>(
      `SELECT p.id AS product_id, ROUND(i.quantity * ?, 6) AS quantity
       FROM product_bundle_items i JOIN products p ON p.id = i.component_product_id
       WHERE i.bundle_product_id = ? AND i.quantity > 0 AND p.track_stock = 1 ORDER BY i.id`,
    )
    .all(quantity, product.id);
  if (parts.length === 0) throw invalid(msg('errors.inventory.not_kept_in_stock', { name: product.name }));
  return parts;
}

function insertLine(
  ctx: ServiceContext,
  pick_list_id: number,
  warehouse_id: number,
  item: ItemToPick,
  sales: readonly Named[],
): void {
  const { product_id, variant_id = null, quantity } = item;
  const { name } = requireGoods(ctx, { product_id, variant_id });
  const bin_id = item.bin_id ?? suggestBin(ctx, { product_id, variant_id, warehouse_id });
  if (bin_id) requireActiveBin(ctx, bin_id, warehouse_id);
  const line = { pick_list_id, product_id, variant_id, name, bin_id };
  let unsold = quantity;
  for (const sale of sales)
    for (const part of partsToSend(ctx, sale, { ...item, warehouse_id }, unsold)) {
      insertRow(ctx, 'pick_list_items', { ...line, ...part }, false);
      unsold = tidyQuantity(unsold - part.quantity);
    }
  if (unsold > 0) insertRow(ctx, 'pick_list_items', { ...line, quantity: unsold }, false);
}

type Wanted = Pick<ItemToPick, 'product_id' | 'variant_id' | 'quantity'> & {
  sale_id?: number | null;
};

/** A receipt number, and its sale if there is one. */
type Named = { number: string; sale_id: number | undefined };

/** Somebody packs what was sold, such as online orders. The text may name several receipts, or a customer beside them. */
function salesNamed(
  ctx: ServiceContext,
  text: string | null,
  warehouse_id: number,
  items: readonly Wanted[],
): Named[] {
  const find = (number: string, isWhole = false): Named => ({
    number,
    sale_id: saleNamed(ctx, number, isWhole, warehouse_id, items),
  });
  const named = partsOf(text).flatMap((part) => {
    // A shop's own prefix may hold a blank.
    const whole = find(part, true);
    return whole.sale_id || !/\s/.test(part) ? whole : part.split(/\s+/).map((word) => find(word));
  });
  return [...new Map(named.map((one) => [one.sale_id ?? one.number, one])).values()];
}

/** Where several sales may be meant, it is the one that sold more of these goods. */
function saleNamed(
  ctx: ServiceContext,
  text: string,
  isWhole: boolean,
  warehouse_id: number,
  items: readonly Wanted[],
): number | undefined {
  const ids = salesWithNumber(ctx, text, isWhole);
  if (ids.length < 2) return ids[0];
  const soldBy = (id: number) =>
    items.reduce((sum, { product_id, variant_id = null, quantity, sale_id }) => {
      const parts = partsSold(ctx, id, { product_id, variant_id, warehouse_id }, quantity);
      return sum + (sale_id === id ? quantity : sumOf(parts));
    }, 0);
  const sold = new Map(ids.map((id) => [id, soldBy(id)]));
  return ids.reduce((best, id) => (sold.get(id)! > sold.get(best)! ? id : best));
}

/**
 * Two computers that worked apart may have printed a receipt number for one sale each. A sale also goes by the number of
 * its quote, lay-by, pre-order or delivery, and an online order by its number in the store. Among other words that needs a #, since it may
 * be just any number.
 */
function salesWithNumber({ db }: ServiceContext, text: string, isWhole: boolean): number[] {
  const named = db
    .prepare<{ id: number; number: string }>(
      'SELECT id, receipt_no AS number FROM sales WHERE receipt_no = ? COLLATE NOCASE',
    )
    .get(text);
  const isStanding = db.prepare(`SELECT 1 FROM sales WHERE id = ? AND status NOT IN ('voided', 'refunded')`);
  const sales = named
    ? [named, ...printedWithNumberOf(db, { table: 'sales', column: 'receipt_no' }, named.number)]
    : db
        .prepare<{ id: number }>(
          `SELECT sale_id AS id FROM invoices WHERE invoice_no = ?1 COLLATE NOCASE AND sale_id IS NOT NULL
           UNION SELECT sale_id FROM deliveries WHERE delivery_no = ?1 COLLATE NOCASE AND sale_id IS NOT NULL
           UNION SELECT sale_id FROM preorders WHERE preorder_no = ?1 COLLATE NOCASE AND sale_id IS NOT NULL
           UNION SELECT applied_sale_id FROM held_sales h JOIN layby_payments ON held_sale_id = h.id
           WHERE reference = ?1 COLLATE NOCASE AND applied_sale_id IS NOT NULL
           UNION SELECT id FROM (
             SELECT id, source_ref_id, SUBSTR(receipt_no, 5 + INSTR(SUBSTR(receipt_no, 5), '-')) AS order_no FROM sales
             WHERE receipt_no > 'WEB-' AND receipt_no < 'WEB.' AND source = 'woocommerce')
           WHERE order_no IN (?2, ?2 || '-' || source_ref_id) ORDER BY 1 DESC`,
        )
        .all(text, isWhole || text.startsWith('#') ? text.replace(/^#/, '') : null);
  return sales.map(({ id }) => id).filter((id) => isStanding.get(id));
}

/** Among other words a bare number may be any number. */
function isNamed(reference: string, text: string): boolean {
  const name = text.toLowerCase();
  const parts = partsOf(reference.toLowerCase());
  const words = /\D/.test(name) ? parts.flatMap((part) => part.split(/\s+/)) : [];
  return [...parts, ...words].includes(name);
}

/**
 * A list may pack a parked cart by its reference, which names nothing once the cart is rung up. So the list names the
 * receipt beside it.
 */
export function nameReceipt(ctx: ServiceContext, parked: string, receipt_no: string): void {
  const lists = ctx.db
    .prepare<{ id: number; reference: string }>(
      `SELECT id, reference FROM pick_lists WHERE status IN ('open', 'picking', 'picked', 'packed') AND reference IS NOT NULL`,
    )
    .all();
  for (const { id, reference } of lists.filter((list) => isNamed(list.reference, parked)))
    updateRow(ctx, 'pick_lists', id, { reference: `${reference}, ${receipt_no}`, updated_at: now() }, false);
}

type SoldGoods = ReturnType<typeof movementOf> & { quantity: number; note: string };

type PartSold = { sale_id: number; quantity: number; sold_elsewhere: number };
const sumOf = (parts: readonly PartSold[]) => parts.reduce((sum, { quantity }) => sum + quantity, 0);

/**
 * What a sale sold of this quantity, and no pick list has yet. The till may have taken it out of another warehouse than
 * the one that sends it.
 */
function partsSold(
  ctx: ServiceContext,
  sale_id: number | undefined,
  stock: Stock,
  quantity: number,
): PartSold[] {
  if (!sale_id) return [];
  const left = leftToPick(ctx, sale_id, stock);
  const sold = Math.min(quantity, left.everywhere);
  const here = Math.max(0, Math.min(sold, left.here));
  return [
    { sale_id, quantity: here, sold_elsewhere: 0 },
    { sale_id, quantity: tidyQuantity(sold - here), sold_elsewhere: 1 },
  ].filter((part) => part.quantity > 0);
}

/** An online order names no piece before it leaves. */
const SOLD_BY_NUMBER = `SELECT 1 FROM product_serials u JOIN sales s ON s.id = u.sale_id
  WHERE u.sale_id = ? AND u.product_id = ? AND u.status = 'sold' AND u.deleted_at IS NULL AND s.source IS NOT 'woocommerce'`;

/** Pieces that were sold by their numbers are sent from where they were: any other would leave beside them. */
function partsToSend(ctx: ServiceContext, { number, sale_id }: Named, stock: Stock, quantity: number) {
  const parts = partsSold(ctx, sale_id, stock, quantity);
  const isElsewhere = parts.some((part) => part.sold_elsewhere);
  if (isElsewhere && ctx.db.prepare(SOLD_BY_NUMBER).get(sale_id, stock.product_id))
    throw invalid(msg('errors.warehouse.not_sold_with', { receipt: number }));
  return parts;
}

const moved = (by: string) => `(SELECT TOTAL(quantity) FROM stock_movements
  WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND ${by})`;
const listed = (by: string) => `(SELECT TOTAL(l.quantity)
  FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id
  WHERE l.sale_id = ?4 AND l.product_id = ?1 AND IFNULL(l.variant_id, 0) = ?2 AND ${by})`;
const SOLD = `reference_type = 'sale' AND reference_id = ?4`;

/**
 * Below zero where pick lists have more than is still sold. Other computers have lists of their own, but what they took
 * for the sale out of another warehouse is among its movements.
 */
function leftToPick(ctx: ServiceContext, saleId: number, stock: Stock) {
  const sent = `SELECT k.dispatched_at, 0, -l.quantity FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id
    WHERE l.sale_id = ?4 AND l.product_id = ?1 AND IFNULL(l.variant_id, 0) = ?2
      AND k.status = 'dispatched' AND NOT l.sold_elsewhere`;
  const left = ctx.db
    .prepare<Record<'sold' | 'calledOff' | 'dispatched' | 'listed' | 'here', number>>(
      `SELECT -${moved(`${SOLD} AND movement_type = 'sale'`)} AS sold,
         ${calledOff({ sale: '?4', product: '?1', variant: '?2', sent })} AS calledOff,
         ${listed(`k.status = 'dispatched' AND NOT l.sold_elsewhere`)}
         - ${moved(`${SOLD} AND movement_type = 'transfer_out'`)} AS dispatched,
         ${listed(`k.status NOT IN ('dispatched', 'cancelled')`)} AS listed,
         -${moved(`${SOLD} AND movement_type <> 'transfer_out' AND warehouse_id = ?3`)}
         - ${listed(`k.status <> 'cancelled' AND k.warehouse_id = ?3 AND NOT l.sold_elsewhere`)} AS here`,
    )
    .get(...levelKey(stock), saleId)!;
  return {
    everywhere: tidyQuantity(left.sold - left.listed - left.calledOff - left.dispatched),
    here: tidyQuantity(left.here),
  };
}

/** What a till sold out of this warehouse is off its stock before it leaves. */
const isOffStock = ({ sale_id, sold_elsewhere }: Tables['pick_list_items']) => !!sale_id && !sold_elsewhere;

/**
 * Takes stock out of a bin and reserves it until the list is dispatched. What was sold, also since the list was made, is
 * off the stock already and only leaves its bin. Returns the list's id.
 */
export function pickItem(ctx: ServiceContext, input: ChannelData<'warehouse.pickItem'>): number {
  requireUser(ctx);
  const quantity = tidyQuantity(input.quantity);
  if (quantity <= 0) throw invalid(msg('errors.warehouse.picked_quantity_must_greater_than_zero'));
  return ctx.db.transaction(() => {
    const { pick_list_id } = requireRow(
      ctx,
      'pick_list_items',
      input.item_id,
      msg('errors.missing.pick_line'),
    );
    const list = getPick(ctx, pick_list_id);
    const line = list.items.find(({ id }) => id === input.item_id)!;
    if (list.status !== 'open' && list.status !== 'picking') {
      throw invalid(msg('errors.warehouse.pick_list_no_longer_being_picked'));
    }
    const left = tidyQuantity(line.quantity - line.picked_quantity);
    if (quantity > left) {
      throw invalid(msg('errors.warehouse.only_quantity_left_pick_line', { quantity: String(left) }));
    }
    const bin_id = input.bin_id ?? line.bin_id;
    if (!bin_id) throw invalid(msg('errors.warehouse.choose_bin_line_picked_from'));
    requireActiveBin(ctx, bin_id, list.warehouse_id);
    const stock = movementOf(list, line);
    assertInBin(ctx, stock, bin_id, quantity);
    const sales = salesNamed(ctx, list.reference, list.warehouse_id, list.items);
    let unsold = isOffStock(line) ? 0 : quantity;
    if (!line.sale_id)
      for (const { sale_id } of sales)
        for (const part of partsSold(ctx, sale_id, stock, unsold))
          if (!part.sold_elsewhere) unsold = tidyQuantity(unsold - part.quantity);
    if (unsold > 0 && !line.leaves_with) assertFree(ctx, stock, unsold);

    const note = english('finance.memo.picked', { number: list.pick_no });
    relocate(ctx, { ...stock, from_bin_id: bin_id, to_bin_id: null, quantity, note });
    if (isOffStock(line)) leaveCount(ctx, line.sale_id!, { ...stock, quantity, note });
    else addReserved(ctx, stock, quantity);
    const picked_quantity = tidyQuantity(line.picked_quantity + quantity);
    updateRow(ctx, 'pick_list_items', line.id, { bin_id, picked_quantity }, false);
    const complete =
      quantity === left &&
      list.items.every((other) => other.id === line.id || other.picked_quantity >= other.quantity);
    const updated_at = now();
    const progress = complete ? { status: 'picked', picked_at: updated_at } : { status: 'picking' };
    updateRow(ctx, 'pick_lists', list.id, { ...progress, updated_at }, false);
    leaveToSales(ctx, list.id, sales);
    audit(ctx, 'pick.line_picked', 'pick_list', list.id, null, { item_id: line.id, bin_id, quantity });
    return list.id;
  });
}

function assertInBin(ctx: ServiceContext, stock: Stock, bin_id: number, quantity: number): void {
  const available = binQuantity(ctx, bin_id, stock);
  if (available < quantity) {
    const refusal = msg('errors.warehouse.bin_holds_only_available', { available: String(available) });
    throw new AppError('insufficient_stock', refusal, { bin_id, available });
  }
}

/** A sale lowers the level and no bin, so a bin can show more than the warehouse has free. */
function assertFree(ctx: ServiceContext, stock: Stock, quantity: number): void {
  const level = ctx.db
    .prepare<{ free: number }>(`SELECT quantity - reserved AS free FROM inventory_levels WHERE ${THE_LEVEL}`)
    .get(...levelKey(stock));
  const free = tidyQuantity(level?.free ?? 0);
  if (free < quantity) {
    const refusal = msg('errors.warehouse.only_free_unit_s_free_pick', { free: String(free) });
    throw new AppError('insufficient_stock', refusal, { available: free });
  }
}

const THE_LEVEL = 'product_id = ? AND variant_id = ? AND warehouse_id = ?';

function addReserved(ctx: ServiceContext, stock: Stock, change: number): void {
  ctx.db
    .prepare(
      `UPDATE inventory_levels SET reserved = MAX(0, ROUND(reserved + ?, 6)), updated_at = ? WHERE ${THE_LEVEL}`,
    )
    .run(change, now(), ...levelKey(stock));
}

function movementOf(
  { id, warehouse_id }: PickRow,
  { product_id, variant_id, sale_id }: Tables['pick_list_items'],
) {
  const reference = { reference_type: 'pick_list', reference_id: id };
  return { product_id, variant_id, warehouse_id, ...reference, allow_negative: sale_id !== null };
}

type StatusChange = ChannelData<'warehouse.setPickStatus'>;

/** The statuses that are set by hand, and those that each may follow. */
const NEXT_STATUS: Record<StatusChange['status'], readonly PickStatus[]> = {
  packed: ['picked'],
  dispatched: ['packed'],
  cancelled: ['open', 'picking', 'picked', 'packed'],
};

export function setPickStatus(ctx: ServiceContext, { id, status, lines, receipt_no }: StatusChange): number {
  requireUser(ctx);
  ctx.db.transaction(() => {
    let list = getPick(ctx, id);
    if (!NEXT_STATUS[status].includes(list.status)) {
      throw invalid(
        msg('errors.warehouse.pl_status_pick_list_cannot_marked', { pl_status: list.status, status }),
      );
    }
    if (status === 'dispatched') {
      const receipt = receipt_no?.trim();
      const sales = salesNamed(ctx, receipt || list.reference, list.warehouse_id, list.items);
      list = leaveToSales(ctx, id, sales);
      const packed = new Set(list.items.map((line) => line.sale_id));
      const other = sales.find(({ sale_id }) => !sale_id || !packed.has(sale_id));
      if (receipt && other) throw invalid(msg('errors.warehouse.not_sold_with', { receipt: other.number }));
      if (receipt && moduleEnabled(ctx.db, 'serials')) assertNumbersGiven(list, lines);
    }
    const picked = list.items.filter((line) => line.picked_quantity > 0);
    if (status === 'cancelled') for (const line of picked) returnToBin(ctx, list, line);
    if (status === 'dispatched') {
      const isUndone = (line: PickLine) =>
        line.sale_id && leftToPick(ctx, line.sale_id, movementOf(list, line)).everywhere < 0;
      if (picked.some(isUndone)) throw invalid(msg('errors.warehouse.sale_undone'));
      const serialsOf = new Map(lines?.map(({ item_id, serials }) => [item_id, serials]));
      const cost = picked.reduce(
        (sum, line) => sum + dispatchLine(ctx, list, line, serialsOf.get(line.id)),
        0,
      );
      postJournal(ctx, {
        memo: english('finance.memo.dispatched', { number: list.pick_no }),
        reference_type: 'stock_value',
        lines: [
          { account: '5000', debit: cost },
          { account: '1200', credit: cost },
        ],
      });
    }
    const updated_at = now();
    const stamps = {
      ...(status === 'packed' && { packed_at: updated_at }),
      ...(status === 'dispatched' && { dispatched_at: updated_at }),
    };
    updateRow(ctx, 'pick_lists', id, { status, updated_at, ...stamps }, false);
    audit(ctx, `pick.${status}`, 'pick_list', id, null, lines && { lines });
  });
  return id;
}

/**
 * A count that found more than there should be, once these goods were sold, has found them in their bin. They leave the
 * stock now, so they are put back as of then, and that count no longer has them.
 */
function leaveCount(ctx: ServiceContext, saleId: number, goods: SoldGoods): void {
  const found = ctx.db
    .prepare<{ before: string | null }>(
      `SELECT strftime('%Y-%m-%dT%H:%M:%fZ', MIN(created_at), '-0.001 seconds') AS before FROM stock_movements
       WHERE product_id = ? AND IFNULL(variant_id, 0) = ? AND warehouse_id = ? AND movement_type = 'count'
         AND quantity > 0
         AND created_at > (SELECT MIN(created_at) FROM stock_movements WHERE reference_type = 'sale' AND reference_id = ?)`,
    )
    .get(...levelKey(goods), saleId);
  if (!found?.before) return;
  const { quantity, allow_negative: _, ...stock } = goods;
  const moved = { ...stock, reference_type: 'putaway', reference_id: null, user_id: ctx.user?.id };
  const unit_cost = stockCost(ctx, stock);
  // Both in the same way, so that neither changes what the stock is worth.
  const back = { ...moved, unit_cost, movement_type: 'transfer_in', quantity, created_at: found.before };
  recordLateMovement(ctx, back);
  recordLateMovement(ctx, { ...back, movement_type: 'transfer_out', quantity: -quantity, created_at: now() });
}

/** What the till took out of other warehouses is still there, so they get it back, and this one gives it to the sale. */
function takeForSale(ctx: ServiceContext, list: PickRow, line: PickLine, sale_id: number): void {
  const stock = movementOf(list, line);
  const others = ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT warehouse_id AS id FROM stock_movements
       WHERE reference_type = 'sale' AND reference_id = ? AND warehouse_id <> ?`,
    )
    .all(sale_id, list.warehouse_id);
  let wanted = line.picked_quantity;
  for (const { id: warehouse_id } of others) {
    const quantity = Math.min(wanted, leftToPick(ctx, sale_id, { ...stock, warehouse_id }).here);
    if (quantity <= 0) continue;
    wanted = tidyQuantity(wanted - quantity);
    const note = english('finance.memo.dispatched', { number: list.pick_no });
    const sale = { reference_type: 'sale', reference_id: sale_id, note, unit_cost: stockCost(ctx, line) };
    const goods = { ...pick(line, ['product_id', 'variant_id']), ...sale };
    const back = { ...goods, movement_type: 'transfer_in', quantity, warehouse_id } as const;
    moveStock(ctx, { ...stock, ...goods, movement_type: 'transfer_out', quantity: -quantity });
    moveStock(ctx, { ...back, allow_negative: true });
    takeOutOfCount(ctx, { ...back, created_at: now(), device_id: ctx.deviceId });
    settleBatches(ctx, back);
  }
  addReserved(ctx, stock, -line.picked_quantity);
}

type SaleToCome = {
  id: number;
  warehouse_id: number;
  /** Whatever was sent before is for another sale. */
  sold_at?: string;
  /** The number of the parked cart or the quote that is rung up, which doesn't lead to the sale yet. */
  known_as?: string;
};

/**
 * An online order may be packed and sent before it comes in as a sale, and a parked cart before it is rung up. The sale
 * takes their goods out of stock once more. So what a list that names it has sent comes back first, and the list leaves it
 * to the sale. Returns how much that is.
 */
export function bringBackSent(ctx: ServiceContext, sale: SaleToCome, goods: ItemToPick): number {
  const { product_id, variant_id, quantity } = goods;
  const lists = ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT k.id FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id
       WHERE l.product_id = ? AND IFNULL(l.variant_id, 0) = ? AND l.sale_id IS NULL AND l.picked_quantity > 0
         AND k.status = 'dispatched' AND k.dispatched_at > ? AND k.reference IS NOT NULL ORDER BY k.id`,
    )
    .all(product_id, variant_id || 0, sale.sold_at ?? '')
    .map(({ id }) => getPick(ctx, id))
    .filter((list) =>
      sale.known_as
        ? isNamed(list.reference!, sale.known_as)
        : salesNamed(ctx, list.reference, list.warehouse_id, list.items).some(
            (named) => named.sale_id === sale.id,
          ),
    );
  let left = quantity;
  for (const list of lists)
    for (const line of list.items) {
      const isSame = line.product_id === product_id && (line.variant_id ?? 0) === (variant_id || 0);
      const sent = isSame && !line.sale_id && !line.leaves_with ? Math.min(left, line.picked_quantity) : 0;
      if (sent <= 0) continue;
      left = tidyQuantity(left - sent);
      giveLineToSale(ctx, line, { sale_id: sale.id, quantity: sent, sold_elsewhere: 0 });
      const unit_cost = stockCost(ctx, line);
      const note = english('finance.memo.dispatched', { number: list.pick_no });
      const back = { ...movementOf(list, line), warehouse_id: sale.warehouse_id, unit_cost, note };
      // The stock history takes a pick list's `transfer_in` for goods that only left their bin.
      moveStock(ctx, { ...back, movement_type: 'transfer_out', quantity: sent, allow_negative: true });
      postStockValue(ctx, { sold: -roundMoney(sent * unit_cost) }, note);
    }
  return tidyQuantity(quantity - left);
}

/** Two computers that worked apart may each have sent what was sold once. The shop got it back once, and the rest is gone. */
export function settleSentTwice(ctx: ServiceContext, saleIds: readonly number[]): void {
  for (const id of saleIds)
    takeOffBackTwice(ctx, 'sale', id, ({ quantity, unit_cost, note }) =>
      postStockValue(ctx, { sold: roundMoney(quantity * unit_cost) }, note ?? ''),
    );
}

/** Goods may be picked first and sold afterwards. What a sale took is off the stock, so it is reserved no longer. */
function leaveToSales(ctx: ServiceContext, listId: number, sales: readonly Named[]): PickList {
  for (const sale of sales) if (sale.sale_id) leaveToSale(ctx, getPick(ctx, listId), sale);
  return getPick(ctx, listId);
}

function leaveToSale(ctx: ServiceContext, list: PickList, sale: Named): void {
  for (const line of list.items.filter((one) => !one.sale_id)) {
    const stock = movementOf(list, line);
    let rest: Pick<PickLine, 'quantity' | 'picked_quantity'> = line;
    for (const sold of partsToSend(ctx, sale, stock, line.picked_quantity)) {
      rest = giveLineToSale(ctx, { ...line, ...rest }, sold);
      if (!sold.sold_elsewhere) addReserved(ctx, stock, -sold.quantity);
    }
  }
}

/** Returns what is left of the line for others. */
function giveLineToSale(ctx: ServiceContext, line: PickLine, sold: PartSold) {
  const part = { ...sold, picked_quantity: sold.quantity };
  const quantity = tidyQuantity(line.quantity - sold.quantity);
  const picked_quantity = tidyQuantity(line.picked_quantity - sold.quantity);
  if (quantity > 0) {
    const goods = pick(line, ['pick_list_id', 'product_id', 'variant_id', 'name', 'bin_id']);
    insertRow(ctx, 'pick_list_items', { ...goods, ...part }, false);
    updateRow(ctx, 'pick_list_items', line.id, { quantity, picked_quantity }, false);
  } else updateRow(ctx, 'pick_list_items', line.id, part, false);
  return { quantity, picked_quantity };
}

/** Nobody is asked for the numbers of what was sold, and before the dispatch nobody knows how much went beyond that. */
function assertNumbersGiven({ items }: PickList, given: StatusChange['lines'] = []): void {
  for (const { id, name, track_serials, sale_id, leaves_with, picked_quantity } of items) {
    if (
      !track_serials ||
      sale_id ||
      leaves_with ||
      !picked_quantity ||
      given.some(({ item_id }) => item_id === id)
    )
      continue;
    const beyond = { input_name: name, quantity: String(picked_quantity) };
    throw invalid(msg('errors.serials.input_name_sold_serial_number_choose', beyond));
  }
}

/** Returns what the goods cost. */
function dispatchLine(
  ctx: ServiceContext,
  list: PickList,
  line: PickLine,
  serials: readonly string[] = [],
): number {
  const stock = movementOf(list, line);
  if (line.sale_id) {
    if (line.sold_elsewhere) takeForSale(ctx, list, line, line.sale_id);
    return 0;
  }
  if (line.leaves_with) {
    addReserved(ctx, stock, -line.picked_quantity);
    return 0;
  }
  takeSerials(ctx, { ...stock, quantity: line.picked_quantity }, serials, 'written_off');
  const unit_cost = stockCost(ctx, line);
  const note = english('finance.memo.dispatched', { number: list.pick_no });
  for (const { batch_id, quantity } of portionsToSend(ctx, { ...stock, quantity: line.picked_quantity })) {
    const movement = { ...stock, movement_type: 'transfer_out', unit_cost, note } as const;
    recordMovement(ctx, { ...movement, batch_id, quantity: -quantity });
  }
  addReserved(ctx, stock, -line.picked_quantity);
  return roundMoney(line.picked_quantity * unit_cost);
}

/** A line keeps only the last bin that it was picked from, so all of it goes back there. */
function returnToBin(ctx: ServiceContext, list: PickRow, line: PickLine): void {
  const stock = movementOf(list, line);
  const { bin_id: to_bin_id, picked_quantity: quantity } = line;
  const note = english('finance.memo.pick_cancelled', { number: list.pick_no });
  const putBack = {
    from_bin_id: null,
    to_bin_id,
    quantity,
    reference_type: 'putaway',
    reference_id: null,
    note,
  };
  if (to_bin_id) relocate(ctx, { ...stock, ...putBack });
  if (!isOffStock(line)) addReserved(ctx, stock, -quantity);
  updateRow(ctx, 'pick_list_items', line.id, { picked_quantity: 0 }, false);
}
