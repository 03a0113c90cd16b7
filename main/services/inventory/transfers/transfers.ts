/*
 * Reads transfers and writes their drafts. The reads share one SELECT that skips deleted transfers
 * and adds the names of the warehouses and the user. Quantities are stored in stock units and
 * converted back to the line's own unit on reading. An edit keeps the header row but replaces all
 * its lines, so a line id should not be relied on across a save.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../../shared/paging.ts';
import { LARGEST_QUANTITY } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { paginate } from '../../../db/paginate.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { cancelApproval } from '../../approvals/engine.ts';
import { audit } from '../../audit/audit.ts';
import { saveValuesForId } from '../../customFields/saveValues.ts';
import { nextDocumentNumber } from '../../settings/numbering.ts';
import { ownerClause } from '../../users/visibility.ts';
import { requireGoods } from '../goods.ts';
import { ALLOWS_DECIMAL, fromStock, lineUnitSql, toWholeStock } from '../units.ts';
import type { StockTransfer, TransferLine, TransferRow } from './records.ts';

/**
 * Ends inside the WHERE clause, so callers add their conditions with AND. The LEFT JOIN keeps a
 * transfer without a user in the result.
 */
const TRANSFERS = `
  SELECT t.*, f.name AS from_warehouse_name, d.name AS to_warehouse_name, u.full_name AS user_name
  FROM stock_transfers t
  JOIN warehouses f ON f.id = t.from_warehouse_id
  JOIN warehouses d ON d.id = t.to_warehouse_id
  LEFT JOIN users u ON u.id = t.user_id
  WHERE t.deleted_at IS NULL`;

export function listTransfers(
  ctx: ServiceContext,
  query: ChannelData<'inventory.transfers'> = {},
): PageResult<TransferRow> {
  const own = ownerClause(ctx, 'stock', 't.user_id');
  // Without a status the column is compared with itself, which lets all statuses through. The
  // parameters must follow the order of the placeholders, status before owner.
  return paginate(
    ctx.db,
    `${TRANSFERS} AND t.status = COALESCE(?, t.status) AND ${own.sql}`,
    [query.status, ...own.params],
    { ...query, orderBy: 't.id DESC' },
  );
}

/**
 * Does not look at who owns the transfer; the channels that take an id are guarded where they are
 * registered. A deleted transfer counts as not found.
 */
export function getTransfer(ctx: ServiceContext, id: number): StockTransfer {
  const transfer = ctx.db.prepare<TransferRow>(`${TRANSFERS} AND t.id = ?`).get(id);
  if (!transfer) throw notFound(msg('errors.missing.transfer'));
  // A missing or zero factor is given out as 1. A quantity of 24 with factor 12 reads as 2 in the
  // line's unit. A received quantity of null stays null, so that not yet received can be told from
  // 0.
  const items = ctx.db
    .prepare<Omit<TransferLine, 'quantity_in_unit' | 'received_in_unit'>>(
      `SELECT i.*, ${lineUnitSql('i', 'p')} AS unit, ${lineUnitSql('p', 'p')} AS stock_unit,
         ${ALLOWS_DECIMAL} AS unit_allow_decimal
       FROM stock_transfer_items i JOIN products p ON p.id = i.product_id WHERE i.transfer_id = ? ORDER BY i.id`,
    )
    .all(id)
    .map((line) => ({
      ...line,
      unit_factor: line.unit_factor || 1,
      quantity_in_unit: fromStock(line.quantity, line.unit_factor),
      received_in_unit:
        line.received_quantity === null ? null : fromStock(line.received_quantity, line.unit_factor),
    }));
  return { ...transfer, items };
}

type TransferInput = ChannelData<'inventory.saveTransfer'>;

/** Writes a draft. It checks no stock: a shortage shows at dispatch. */
export function saveTransfer(ctx: ServiceContext, input: TransferInput): number {
  const user = requireUser(ctx);
  const { from_warehouse_id, to_warehouse_id, items } = input;
  if (from_warehouse_id === to_warehouse_id) {
    throw invalid(msg('errors.inventory.source_destination_warehouses_must_differ'));
  }
  if (items.length === 0) throw invalid(msg('errors.inventory.add_least_one_item'));
  // A note of blanks only is stored as null.
  const head = { from_warehouse_id, to_warehouse_id, note: input.note?.trim() || null };

  return ctx.db.transaction(() => {
    for (const place of [from_warehouse_id, to_warehouse_id]) {
      requireRow(ctx, 'warehouses', place, msg('errors.missing.warehouse'));
    }
    let { id } = input;
    // An edit writes only the head fields, so the number, the status and the user who created the
    // transfer stay as they were.
    if (id) {
      clearDraft(ctx, id);
      updateRow(ctx, 'stock_transfers', id, head);
    } else {
      const transfer_no = nextDocumentNumber(ctx, 'transfer');
      id = insertRow(ctx, 'stock_transfers', { ...head, transfer_no, status: 'draft', user_id: user.id });
    }
    // Lines need the transfer's id, so they follow the header. A bad line throws and takes the
    // header and the cleared old lines back with it.
    for (const item of items) insertLine(ctx, id, item);
    saveValuesForId(ctx, 'stock_transfers', id, input.custom_fields, { creating: !input.id });
    audit(ctx, input.id ? 'transfer.updated' : 'transfer.created', 'stock_transfer', id);
    return id;
  });
}

/**
 * An unknown id gets the same refusal as a transfer that has left, because a missing row has no
 * draft status. The open approval is cancelled since it was asked for the old lines, and the next
 * dispatch goes through the gate anew.
 */
function clearDraft(ctx: ServiceContext, id: number): void {
  if (findRow(ctx, 'stock_transfers', id)?.status !== 'draft') {
    throw invalid(msg('errors.inventory.only_draft_transfers_edited'));
  }
  cancelApproval(ctx, 'stock_transfer', id, 'Changed after it was sent for approval');
  ctx.db.prepare('DELETE FROM stock_transfer_items WHERE transfer_id = ?').run(id);
}

function insertLine(ctx: ServiceContext, transfer_id: number, item: TransferInput['items'][number]): void {
  const { product_id, variant_id = null } = item;
  const { name } = requireGoods(ctx, item);
  // Two boxes of 12 become a quantity of 24 with unit_factor 12. The factor is kept on the line,
  // so later reads and the receipt convert with the value that held when it was saved.
  const { factor: unit_factor, ...amount } = toWholeStock(ctx, product_id, item.unit_id, item.quantity);
  if (amount.quantity <= 0) throw invalid(msg('errors.inventory.quantities_must_positive'));
  // The limit applies to stock units, so a modest number of a large unit can exceed it.
  if (amount.quantity > LARGEST_QUANTITY) {
    throw invalid(msg('errors.validation.field_invalid', { field: 'quantity' }));
  }
  // An empty list is stored as null, the same as no list.
  const serials_json = item.serials?.length ? JSON.stringify(item.serials) : null;
  const line = { transfer_id, product_id, variant_id, name, ...amount, unit_factor, serials_json };
  insertRow(ctx, 'stock_transfer_items', line, false);
}
