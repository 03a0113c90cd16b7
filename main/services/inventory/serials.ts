import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { normaliseSerial } from '../../../shared/inventory/serials.ts';
import type { ServiceContext } from '../../context.ts';
import { likeAnywhere } from '../../db/like.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { requireVariant, stockLevel } from './movements.ts';
import { defaultWarehouseId } from './places.ts';
import type { FoundSerial } from './records.ts';

type Serial = Tables['product_serials'];

/** The register of numbered units. It moves no stock: whoever calls it does, in the same transaction. */

function tidySerials(texts: readonly string[]): string[] {
  return texts.map(normaliseSerial).filter(Boolean);
}

/** Refuses a number that is in the list twice or on record already, in whatever state. */
function assertNew(ctx: ServiceContext, productId: number, serials: readonly string[]): void {
  const seen = new Set<string>();
  for (const s of serials) {
    if (seen.has(s)) throw invalid(msg('errors.serials.s_list_twice', { s }));
    seen.add(s);
    if (serialOf(ctx, productId, s)) throw invalid(msg('errors.serials.s_already_record_product', { s }));
  }
}

function serialOf(
  ctx: ServiceContext,
  productId: number,
  serial: string,
): Pick<Serial, 'id' | 'status'> | undefined {
  return ctx.db
    .prepare<Pick<Serial, 'id' | 'status'>>(
      'SELECT id, status FROM product_serials WHERE product_id = ? AND serial = ? AND deleted_at IS NULL',
    )
    .get(productId, serial);
}

/** Gives numbers to units that are on the shelf already. */
export function registerSerials(
  ctx: ServiceContext,
  input: ChannelData<'serials.register'>,
): { added: number } {
  requireUser(ctx);
  const { product_id } = input;
  const serials = tidySerials(input.serials);
  if (serials.length === 0) throw invalid(msg('errors.serials.enter_least_one_serial_number'));
  return ctx.db.transaction(() => {
    const product = ctx.db
      .prepare<{ name: string; track_serials: number }>(
        'SELECT name, track_serials FROM products WHERE id = ? AND deleted_at IS NULL',
      )
      .get(product_id);
    if (!product) throw notFound(msg('errors.missing.product'));
    const product_name = product.name;
    if (!product.track_serials) {
      throw invalid(msg('errors.serials.product_name_not_tracked_serial_number', { product_name }));
    }
    const variant_id = input.variant_id ?? null;
    if (variant_id) requireVariant(ctx, variant_id, product_id);
    assertNew(ctx, product_id, serials);

    const warehouse_id = input.warehouse_id ?? defaultWarehouseId(ctx);
    const onShelf = stockLevel(ctx, product_id, warehouse_id, variant_id);
    const { known } = ctx.db
      .prepare<{ known: number }>(
        `SELECT COUNT(*) AS known FROM product_serials
         WHERE product_id = ? AND status = 'in_stock' AND warehouse_id = ? AND deleted_at IS NULL`,
      )
      .get(product_id, warehouse_id)!;
    if (known + serials.length > onShelf) {
      throw invalid(
        msg('errors.serials.only_onshelf_product_name_shelf_known', {
          onShelf: String(onShelf),
          product_name,
          known: String(known),
          count: String(Math.max(0, onShelf - known)),
        }),
      );
    }
    for (const serial of serials) {
      insertRow(ctx, 'product_serials', { product_id, variant_id, serial, status: 'in_stock', warehouse_id });
    }
    audit(ctx, 'serials.registered', 'product', product_id, null, { count: serials.length });
    return { added: serials.length };
  });
}

export type ReceivedSerials = {
  product_id: number;
  variant_id?: number | null;
  serials: readonly string[];
  quantity: number;
  warehouse_id: number;
  goods_receipt_id: number;
  supplier_id: number | null;
  /** The line's name, for refusals. */
  name: string;
};

/** Takes in the numbers of a received line, within the receipt's transaction. */
export function receiveSerials(ctx: ServiceContext, input: ReceivedSerials): void {
  const { serials: texts, quantity, name, ...unit } = input;
  const serials = tidySerials(texts);
  if (serials.length !== quantity) {
    throw invalid(
      msg('errors.serials.input_name_tracked_serial_number_quantity', {
        input_name: name,
        quantity: String(quantity),
        length: String(serials.length),
      }),
    );
  }
  assertNew(ctx, unit.product_id, serials);
  for (const serial of serials) insertRow(ctx, 'product_serials', { ...unit, serial, status: 'in_stock' });
}

export type SoldSerials = {
  product_id: number;
  serials: readonly string[];
  quantity: number;
  sale_id: number;
  customer_id?: number | null;
  /** The line's name, for refusals. */
  name: string;
};

/** Marks the numbers of a sold line, within the sale's transaction. */
export function sellSerials(ctx: ServiceContext, input: SoldSerials): void {
  const { product_id, quantity, sale_id, name: input_name } = input;
  const serials = tidySerials(input.serials);
  if (serials.length !== quantity) {
    throw invalid(
      msg('errors.serials.input_name_sold_serial_number_choose', { input_name, quantity: String(quantity) }),
    );
  }
  if (new Set(serials).size < serials.length) {
    throw invalid(msg('errors.serials.same_serial_input_name_twice', { input_name }));
  }
  const warranty = ctx.db
    .prepare<{ days: number }>('SELECT warranty_days AS days FROM products WHERE id = ?')
    .get(product_id);
  const sold = {
    status: 'sold',
    sale_id,
    customer_id: input.customer_id ?? null,
    sold_at: now(),
    warranty_until: warranty && warranty.days > 0 ? addDays(today(ctx), warranty.days) : null,
  };
  for (const serial of serials) {
    const unit = serialOf(ctx, product_id, serial);
    if (!unit) {
      throw new AppError(
        'serial_unknown',
        msg('errors.serials.serial_not_record_input_name', { serial, input_name }),
      );
    }
    if (unit.status !== 'in_stock') throw invalid(msg('errors.serials.serial_already_been_sold', { serial }));
    updateRow(ctx, 'product_serials', unit.id, sold);
  }
}

/** Puts the numbers of a sale back on the shelf, the newest first; answers how many. */
export function releaseSerials(
  ctx: ServiceContext,
  saleId: number,
  productId: number,
  count?: number,
): number {
  const units = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM product_serials
       WHERE sale_id = ? AND product_id = ? AND status = 'sold' AND deleted_at IS NULL ORDER BY id DESC LIMIT ?`,
    )
    .all(saleId, productId, count === undefined ? -1 : Math.max(0, Math.round(count)));
  for (const { id } of units) {
    updateRow(ctx, 'product_serials', id, {
      status: 'in_stock',
      sale_id: null,
      customer_id: null,
      sold_at: null,
      warranty_until: null,
    });
  }
  return units.length;
}

/** Where a numbered unit came from and went to; parts of the number will do. */
export function lookupSerial(ctx: ServiceContext, typed: { serial: string }): FoundSerial[] {
  const serial = normaliseSerial(typed.serial);
  if (!serial) return [];
  const day = today(ctx);
  return ctx.db
    .prepare<Omit<FoundSerial, 'under_warranty'>>(
      `SELECT s.*, p.name AS product_name, p.sku, sale.receipt_no, c.name AS customer_name,
         c.phone AS customer_phone, sup.name AS supplier_name, g.grn_number
       FROM product_serials s
       JOIN products p ON p.id = s.product_id
       LEFT JOIN sales sale ON sale.id = s.sale_id
       LEFT JOIN customers c ON c.id = s.customer_id
       LEFT JOIN suppliers sup ON sup.id = s.supplier_id
       LEFT JOIN goods_receipts g ON g.id = s.goods_receipt_id
       WHERE s.serial LIKE ? ESCAPE '\\' AND s.deleted_at IS NULL ORDER BY s.id DESC LIMIT 20`,
    )
    .all(likeAnywhere(serial))
    .map((unit) => ({ ...unit, under_warranty: !!unit.warranty_until && unit.warranty_until >= day }));
}

export function availableSerials(ctx: ServiceContext, { product_id }: { product_id: number }): Serial[] {
  return ctx.db
    .prepare<Serial>(
      `SELECT * FROM product_serials
       WHERE product_id = ? AND status = 'in_stock' AND deleted_at IS NULL ORDER BY serial`,
    )
    .all(product_id);
}
