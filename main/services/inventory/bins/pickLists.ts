/*
 * Reads pick lists and works out which of their goods other documents take out of stock
 * themselves. getPick puts a list together from its row, its lines and the bins that hold their
 * goods. The list's reference is cut into words, and partsWithDocuments shares out among the lines
 * what the documents named there still ask for. Until a list is dispatched, that share is worked
 * out anew at each reading; afterwards the stored `leaves_with` counts. The rest helps with
 * picking: it changes what a stock level has reserved and builds the fields that a line's
 * movements have in common.
 */
import { mayBePrintedAs, printedNumber } from '../../../../shared/business/numbering.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../../shared/paging.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { paginate } from '../../../db/paginate.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { isNumberOf } from '../../settings/numbering.ts';
import { levelKey, type Stock } from './binStock.ts';
import type { PickLine, PickList, PickRow } from './records.ts';

const PICKS = `
  SELECT k.*, w.name AS warehouse_name, u.full_name AS user_name,
    (SELECT COUNT(*) FROM pick_list_items WHERE pick_list_id = k.id) AS item_count
  FROM pick_lists k JOIN warehouses w ON w.id = k.warehouse_id LEFT JOIN users u ON u.id = k.user_id`;

export function listPicks(
  ctx: ServiceContext,
  query: ChannelData<'warehouse.picks'> = {},
): PageResult<PickRow> {
  // Without a status, COALESCE compares `k.status` with itself, so that lists of every status
  // come.
  return paginate(ctx.db, `${PICKS} WHERE k.status = COALESCE(?, k.status)`, [query.status], {
    ...query,
    orderBy: 'k.id DESC',
  });
}

/** The lines come in the order in which a picker walks past their bins. */
export function getPick(ctx: ServiceContext, id: number): PickList {
  const list = ctx.db.prepare<PickRow>(`${PICKS} WHERE k.id = ?`).get(id);
  if (!list) throw notFound(msg('errors.missing.pick_list'));
  // Lines without a bin come first, since SQLite sorts nulls before other values. `sold_with` is
  // null for a line that was sold elsewhere, and movementOf then falls back on the list's
  // `sent_for`.
  const items = ctx.db
    .prepare<Omit<PickLine, 'bins'>>(
      `SELECT l.*, b.code AS bin_code, b.zone, p.track_serials,
         (SELECT uuid FROM sales WHERE id = l.sale_id AND NOT l.sold_elsewhere) AS sold_with FROM pick_list_items l
       JOIN products p ON p.id = l.product_id LEFT JOIN warehouse_bins b ON b.id = l.bin_id
       WHERE l.pick_list_id = ? ORDER BY b.zone, b.code, l.id`,
    )
    .all(id);
  // Read once for all lines, fullest bin first, and then shared out by binsOf.
  const holdings = ctx.db
    .prepare<Tables['warehouse_bin_stock']>(
      `SELECT s.* FROM warehouse_bin_stock s JOIN warehouse_bins b ON b.id = s.bin_id
       WHERE b.warehouse_id = ? AND b.is_active = 1 AND s.quantity > 0
         AND s.product_id IN (SELECT product_id FROM pick_list_items WHERE pick_list_id = ?)
       ORDER BY s.quantity DESC, s.bin_id`,
    )
    .all(list.warehouse_id, id);
  // Bin stock has 0 where a line without a variant has null.
  const binsOf = ({ product_id, variant_id }: (typeof items)[number]) =>
    holdings
      .filter((held) => held.product_id === product_id && held.variant_id === (variant_id ?? 0))
      .map(({ bin_id, quantity }) => ({ bin_id, quantity }));
  const parts = list.status === 'dispatched' ? undefined : partsWithDocuments(ctx, list, items);
  // Before the dispatch a line names a document only if documents cover all of it. If a transfer
  // asks for 6 of a line's 10, this gives null; if two documents ask for 6 and 4, it gives the
  // number of the first.
  const leaves_with = (line: (typeof items)[number]) => {
    if (!parts) return line.leaves_with;
    const [first, ...others] = parts.get(line.id) ?? [];
    return first && sumOf([first, ...others]) === line.quantity ? first.leaves_with : null;
  };
  return {
    ...list,
    sent_for: documentsToRingUp(ctx, list),
    items: items.map((line) => ({ ...line, bins: binsOf(line), leaves_with: leaves_with(line) })),
  };
}

/**
 * Tidied at each step, so that getPick can compare the sum with a line's quantity by `===`.
 */
export const sumOf = (parts: readonly { quantity: number }[]) =>
  parts.reduce((sum, { quantity }) => tidyQuantity(sum + quantity), 0);

export const partsOf = (reference: string | null) =>
  (reference ?? '')
    .split(/[,;+&]/)
    .map((part) => part.trim())
    .filter(Boolean);

/**
 * Each part is kept whole as well as cut into words: "SO 12" gives "SO 12", "SO" and "12". The Set
 * keeps a part of one word from coming twice.
 */
const wordsOf = (reference: string | null) =>
  partsOf(reference).flatMap((part) => [...new Set([part, ...part.split(/\s+/)])]);

/** Whether a reference names a document, also by the number that it was printed with. */
export const namesDocument = (reference: string, number: string) =>
  wordsOf(reference).some((word) => mayBePrintedAs(number, word));

/**
 * The numbers of quotes, pre-orders and parked carts, which other computers may ring up. They get nothing else of the reference: it may
 * name a customer, and they would keep the name when that customer is forgotten. A bare number may be a phone's.
 */
function documentsToRingUp(ctx: ServiceContext, { reference }: PickRow): string | null {
  const isDocument = (word: string) =>
    /\D/.test(word) && ['invoice', 'preorder', 'held'].some((kind) => isNumberOf(ctx, kind, word));
  return wordsOf(reference).filter(isDocument).join(', ') || null;
}

/**
 * `quantity` is what the document still asks for; partsWithDocuments counts it down as it gives
 * goods to lines.
 */
type Asked = Stock & { number: string; quantity: number };

/**
 * What the transfers and other documents that the list names take out of stock themselves, and no list has sent for them
 * yet.
 */
function documentsNamed({ db }: ServiceContext, { reference, warehouse_id }: PickRow): Asked[] {
  // If a document asks for 10 and dispatched lists have sent 4 for it, 6 remain. The result can be
  // zero or negative, which partsWithDocuments passes over. `IS` lets two null variants match,
  // which `=` would not.
  return db
    .prepare<Asked>(
      `WITH asked AS (
         SELECT transfer_no AS number, deleted_at, status, i.product_id, i.variant_id, i.quantity
           FROM stock_transfers d CROSS JOIN stock_transfer_items i ON i.transfer_id = d.id WHERE from_warehouse_id = ?1
         UNION ALL SELECT issue_no, deleted_at, status, i.product_id, i.variant_id, i.quantity_requested
           FROM stock_issues d CROSS JOIN stock_issue_items i ON i.issue_id = d.id WHERE from_warehouse_id = ?1
         UNION ALL SELECT return_no, deleted_at, '', i.product_id, i.variant_id, i.quantity
           FROM supplier_returns d CROSS JOIN supplier_return_items i ON i.return_id = d.id WHERE warehouse_id = ?1
         UNION ALL SELECT consignment_no, deleted_at, status, i.product_id, i.variant_id, i.qty_sent
           FROM consignments d CROSS JOIN consignment_lines i ON i.consignment_id = d.id
         UNION ALL SELECT batch_no, deleted_at, status, i.product_id, i.variant_id, MAX(i.planned_qty, i.issued_qty)
           FROM production_batches d CROSS JOIN batch_materials i ON i.batch_id = d.id)
       SELECT number, product_id, variant_id, ROUND(TOTAL(quantity) - (SELECT TOTAL(l.quantity)
         FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id AND k.status = 'dispatched'
         WHERE l.leaves_with = number AND l.product_id = asked.product_id AND l.variant_id IS asked.variant_id), 6) AS quantity
       FROM asked
       WHERE (number COLLATE NOCASE IN (SELECT value FROM json_each(?2))
           OR ${printedNumber('number')} IN (SELECT UPPER(value) FROM json_each(?2) WHERE value GLOB '*[0-9]*'))
         AND deleted_at IS NULL AND status NOT IN ('cancelled', 'rejected')
       GROUP BY number, product_id, variant_id`,
    )
    .all(warehouse_id, JSON.stringify(wordsOf(reference)));
}

/** The part of a line that a document takes out of stock. */
export type WithDocument = { leaves_with: string; quantity: number; out_of_count?: number };

/**
 * By the lines' ids. A list only takes these goods out of their bins, and sends the rest itself. Lines that have a document
 * keep it as long as it asks for them.
 */
export function partsWithDocuments(
  ctx: ServiceContext,
  list: PickRow,
  lines: readonly Tables['pick_list_items'][],
): ReadonlyMap<number, WithDocument[]> {
  const documents = documentsNamed(ctx, list);
  const hasLeft = list.status === 'dispatched';
  const parts = new Map<number, WithDocument[]>();
  // Lines that have a document already are served first, and from that document first, so that a
  // line without one can't take their share.
  for (const line of lines.toSorted((a, b) => Number(!a.leaves_with) - Number(!b.leaves_with))) {
    // documentsNamed has already deducted the dispatched lines that have a document, so taking
    // them here would count them twice.
    if (line.sale_id || (hasLeft && line.leaves_with)) continue;
    const own = documents
      .filter((asked) => asked.product_id === line.product_id && asked.variant_id === line.variant_id)
      .sort((a, b) => Number(b.number === line.leaves_with) - Number(a.number === line.leaves_with));
    // The documents are shared by all lines, so what one line takes is gone for the next. If a
    // transfer asks for 8 and two lines have 5 each, the first gets 5 and the second 3; the other
    // 2 are the list's own to send.
    let left = line.quantity;
    for (const asked of own) {
      const quantity = Math.min(left, asked.quantity);
      if (quantity <= 0) continue;
      asked.quantity = tidyQuantity(asked.quantity - quantity);
      left = tidyQuantity(left - quantity);
      parts.set(line.id, [...(parts.get(line.id) ?? []), { leaves_with: asked.number, quantity }]);
    }
  }
  return parts;
}

export type ItemToPick = ChannelData<'warehouse.savePick'>['items'][number];

/**
 * Its three values must come in the order in which levelKey gives them.
 */
export const THE_LEVEL = 'product_id = ? AND variant_id = ? AND warehouse_id = ?';

/**
 * A negative change releases stock. `reserved` stops at zero, and a level without a row stays
 * without one.
 */
export function addReserved(ctx: ServiceContext, stock: Stock, change: number): void {
  ctx.db
    .prepare(
      `UPDATE inventory_levels SET reserved = MAX(0, ROUND(reserved + ?, 6)), updated_at = ? WHERE ${THE_LEVEL}`,
    )
    .run(change, now(), ...levelKey(stock));
}

export function movementOf(
  { id, warehouse_id, sent_for }: PickList,
  { product_id, variant_id, sale_id, sold_with }: PickLine,
) {
  // A line that was sold with a sale here is sent for that sale, by its uuid, and any other line
  // for the documents that the list names.
  const reference = { reference_type: 'pick_list', reference_id: id, sent_for: sold_with ?? sent_for };
  return { product_id, variant_id, warehouse_id, ...reference, allow_negative: sale_id !== null };
}
