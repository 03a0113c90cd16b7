import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { fitsVariant, normaliseSerial } from '../../../shared/inventory/serials.ts';
import type { ServiceContext } from '../../context.ts';
import { likeAnywhere } from '../../db/like.ts';
import { uuidOf } from '../../db/links.ts';
import { findRow, insertRow, type RowData, updateRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { maySee } from '../../may.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { GOODS_NAME, GOODS_SKU, requireGoods } from './goods.ts';
import { stockLevel } from './movements.ts';
import { defaultWarehouseId, placeToComeBackTo, sellingPlaceId } from './places.ts';
import type { AvailableSerial, FoundSerial, SoldSerial } from './records.ts';

type Serial = Tables['product_serials'];

/** The register of numbered units. It moves no stock: whoever calls it does, in the same transaction. */

function tidySerials(texts: readonly string[]): string[] {
  return texts.map(normaliseSerial).filter(Boolean);
}

/** A unit that turns up again after this, found or sent back repaired, goes on the shelf under its own number. */
const GONE: readonly string[] = ['written_off', 'returned_to_supplier'];

/**
 * Refuses a number that is in the list twice, or on record already for a unit that isn't gone. Units that were there before their
 * delivery is entered may be on record, unless they came with another one.
 */
function assertNew(
  ctx: ServiceContext,
  productId: number,
  serials: readonly string[],
  were_there = false,
): void {
  const seen = new Set<string>();
  for (const s of serials) {
    if (seen.has(s)) throw invalid(msg('errors.serials.s_list_twice', { s }));
    seen.add(s);
    const known = serialOf(ctx, productId, s);
    if (!known || (were_there && !known.goods_receipt_id)) continue;
    if (!GONE.includes(known.status) && !isReturnedBroken(ctx, known))
      throw invalid(msg('errors.serials.s_already_record_product', { s }));
  }
}

/**
 * Whether a customer brought this unit back and it was written off. Such a return leaves the numbers of its line sold, so that there
 * are more than the customer still has.
 */
function isReturnedBroken({ db }: ServiceContext, { id, status }: StoredUnit): boolean {
  return (
    status === 'sold' &&
    db
      .prepare(
        `SELECT 1 FROM product_serials u JOIN sale_items i ON i.id = u.sale_item_id
         WHERE u.id = ? AND i.returned_quantity > 0 AND i.quantity - i.returned_quantity <
           (SELECT COUNT(*) FROM product_serials
             WHERE sale_id = u.sale_id AND sale_item_id = i.id AND status = 'sold' AND deleted_at IS NULL)`,
      )
      .get(id) !== undefined
  );
}

/**
 * A unit that was gone keeps its record. The same number of a product is one unit on every computer. Returns whether it
 * is new.
 */
function putOnShelf(ctx: ServiceContext, unit: RowData<'product_serials'> & NumberedUnit): boolean {
  const { product_id, serial } = unit;
  const known = serialOf(ctx, product_id, serial);
  const identity = ['serial', uuidOf(ctx.db, 'products', product_id), serial];
  if (known) updateRow(ctx, 'product_serials', known.id, { ...UNSOLD, ...unit });
  else asSameAct(ctx, identity, () => insertRow(ctx, 'product_serials', { ...unit, status: 'in_stock' }));
  return !known;
}

type NumberedUnit = Pick<Serial, 'product_id' | 'serial'>;
type StoredUnit = Pick<
  Serial,
  'id' | 'status' | 'variant_id' | 'warehouse_id' | 'sale_id' | 'goods_receipt_id'
>;

function serialOf(ctx: ServiceContext, productId: number, serial: string): StoredUnit | undefined {
  return ctx.db
    .prepare<StoredUnit>(
      'SELECT id, status, variant_id, warehouse_id, sale_id, goods_receipt_id FROM product_serials WHERE product_id = ? AND serial = ? AND deleted_at IS NULL',
    )
    .get(productId, serial);
}

/** Null where nobody noted it. */
export function warehouseOfSerial(ctx: ServiceContext, productId: number, text: string): number | null {
  return serialOf(ctx, productId, normaliseSerial(text))?.warehouse_id ?? null;
}

export const isInStock = (ctx: ServiceContext, productId: number, serial: string) =>
  serialOf(ctx, productId, serial)?.status === 'in_stock';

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
    const { name: goods } = requireGoods(ctx, { product_id, variant_id });
    assertNew(ctx, product_id, serials);

    const warehouse_id = input.warehouse_id ?? defaultWarehouseId(ctx);
    const onShelf = stockLevel(ctx, product_id, warehouse_id, variant_id);
    const { known } = ctx.db
      .prepare<{ known: number }>(
        `SELECT COUNT(*) AS known FROM product_serials
         WHERE product_id = ? AND variant_id IS ? AND status = 'in_stock' AND warehouse_id = ? AND deleted_at IS NULL`,
      )
      .get(product_id, variant_id, warehouse_id)!;
    if (known + serials.length > onShelf) {
      throw invalid(
        msg('errors.serials.only_onshelf_product_name_shelf_known', {
          onShelf: String(onShelf),
          product_name: goods,
          known: String(known),
          count: String(Math.max(0, onShelf - known)),
        }),
      );
    }
    for (const serial of serials) {
      putOnShelf(ctx, { product_id, variant_id, serial, warehouse_id });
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
  /** They were in stock before their delivery is entered, so they may have their numbers, or be sold. */
  were_there?: boolean;
};

/** Takes in the numbers of a received line, within the receipt's transaction. Returns those that had never been here. */
export function receiveSerials(ctx: ServiceContext, input: ReceivedSerials): string[] {
  const { serials: texts, quantity, name, were_there, ...unit } = input;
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
  const { product_id, goods_receipt_id, supplier_id } = unit;
  assertNew(ctx, product_id, serials, were_there);
  return serials.filter((serial) => {
    const known = were_there && serialOf(ctx, product_id, serial);
    if (!known || GONE.includes(known.status)) return putOnShelf(ctx, { ...unit, serial });
    updateRow(ctx, 'product_serials', known.id, { goods_receipt_id, supplier_id });
    return false;
  });
}

type NumberedGoods = {
  product_id: number;
  variant_id?: number | null;
  /** Any place where absent. */
  warehouse_id?: number;
  /** How many pieces go; not all of them need a number. */
  quantity: number;
};

/** The named units leave the shelf with goods that are written off or sent away, in the transaction that moves them. */
export function takeSerials(
  ctx: ServiceContext,
  goods: NumberedGoods,
  texts: readonly string[],
  status: 'written_off' | 'in_transit' | 'returned_to_supplier' | 'sold',
): string[] {
  const serials = new Set(tidySerials(texts));
  if (serials.size > goods.quantity) {
    throw invalid(msg('errors.serials.more_than_pieces', { quantity: String(goods.quantity) }));
  }
  for (const serial of serials) {
    const unit = serialOf(ctx, goods.product_id, serial);
    const isHere = !goods.warehouse_id || !unit?.warehouse_id || unit.warehouse_id === goods.warehouse_id;
    if (unit?.status !== 'in_stock' || !isHere || !fitsVariant(unit, goods.variant_id)) {
      throw invalid(msg('errors.serials.not_here', { serial }));
    }
    updateRow(ctx, 'product_serials', unit.id, { status });
  }
  return [...serials];
}

/** The numbers of the pieces that a transfer, a stock issue, a repair or a consignment takes. */
export function serialsOf({ serials_json }: { serials_json: string | null }): string[] {
  const serials = parseJson(serials_json);
  return Array.isArray(serials) ? serials.map(String) : [];
}

/** As such a line keeps them. */
export const numbersOf = (serials: readonly string[]) =>
  serials.length > 0 ? JSON.stringify(serials) : null;

/**
 * The numbers that a document sent with a line. One that only another computer knew of when the goods left names none
 * (`movedTwice.ts`): its pieces left the shelf in the moment in which its goods did.
 */
export function serialsSentWith(
  { db }: ServiceContext,
  document: { reference_type: string; reference_id: number },
  {
    serials_json,
    product_id,
    variant_id,
  }: Pick<Serial, 'product_id' | 'variant_id'> & { serials_json: string | null },
): string[] {
  if (serials_json) return serialsOf({ serials_json });
  const left = db.prepare<{ serial: string }>(
    `SELECT DISTINCT u.serial FROM stock_movements m JOIN product_serials u ON u.product_id = m.product_id
       AND u.status = 'in_transit' AND u.warehouse_id = m.warehouse_id AND u.deleted_at IS NULL
       AND ABS(julianday(u.updated_at) - julianday(m.created_at)) * 86400 < 1
     WHERE m.reference_type = ? AND m.reference_id = ? AND +m.product_id = ? AND m.variant_id IS ? AND m.quantity < 0
     ORDER BY u.serial`,
  );
  return left
    .all(document.reference_type, document.reference_id, product_id, variant_id)
    .map(({ serial }) => serial);
}

/**
 * Units that were sent away and arrived, or came back. Where fewer arrived, nobody has said which ones: as after a count, the
 * numbers of the others stay until they are struck off by hand, and each piece that is there can be sold.
 */
export function landSerials(
  ctx: ServiceContext,
  { product_id, variant_id, warehouse_id, quantity }: NumberedGoods,
  serials: readonly string[],
): void {
  for (const serial of serials) {
    const unit = serialOf(ctx, product_id, serial);
    if (unit?.status !== 'in_transit') continue;
    const landed = { status: 'in_stock', warehouse_id, variant_id: unit.variant_id ?? variant_id };
    updateRow(ctx, 'product_serials', unit.id, quantity > 0 ? landed : { status: 'written_off' });
  }
}

/** Units that were struck off are in stock, so that the sale that they were sent for can take them. Returns which. */
export function putBackStruckOff(
  ctx: ServiceContext,
  { product_id, warehouse_id }: Pick<NumberedGoods, 'product_id' | 'warehouse_id'>,
  serials: readonly string[],
): string[] {
  return serials.filter((serial) => {
    const unit = serialOf(ctx, product_id, serial);
    if (unit?.status !== 'written_off') return false;
    updateRow(ctx, 'product_serials', unit.id, { status: 'in_stock', warehouse_id });
    return true;
  });
}

/** The units that were sent for a sale were struck off, while it names others. Those are still on the shelf. */
export function sellInstead(
  ctx: ServiceContext,
  sale_id: number,
  product_id: number,
  sent: readonly string[],
): void {
  const others = ctx.db
    .prepare<Serial>(
      `SELECT * FROM product_serials WHERE sale_id = ? AND product_id = ? AND status = 'sold' AND deleted_at IS NULL ORDER BY id`,
    )
    .all(sale_id, product_id)
    .filter(({ serial }) => !sent.includes(serial));
  for (const serial of sent) {
    const unit = serialOf(ctx, product_id, serial);
    const other = unit?.status === 'written_off' && others.pop();
    if (!other) continue;
    const { status, sale_item_id, customer_id, sold_at, warranty_until } = other;
    const sold = { status, sale_id, sale_item_id, customer_id, sold_at, warranty_until };
    updateRow(ctx, 'product_serials', unit.id, sold);
    updateRow(ctx, 'product_serials', other.id, UNSOLD);
  }
}

/** Strikes off numbers whose pieces are gone, such as those that a count found missing. It moves no stock. */
export function writeOffSerials(
  ctx: ServiceContext,
  { product_id, serials }: ChannelData<'serials.writeOff'>,
): { removed: number } {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    for (const serial of serials) {
      const unit = serialOf(ctx, product_id, normaliseSerial(serial));
      if (unit?.status !== 'in_stock' && unit?.status !== 'in_transit')
        throw invalid(msg('errors.serials.not_here', { serial }));
      updateRow(ctx, 'product_serials', unit.id, { status: 'written_off' });
    }
    audit(ctx, 'serials.written_off', 'product', product_id, null, { serials });
    return { removed: serials.length };
  });
}

/** A sold unit that is on the shelf again. */
const UNSOLD = {
  status: 'in_stock',
  sale_id: null,
  sale_item_id: null,
  customer_id: null,
  sold_at: null,
  warranty_until: null,
};

/** Also of a product that was deleted since it was fitted or sent away. */
function warrantyUntil(ctx: ServiceContext, productId: number): string | null {
  const { days } = ctx.db
    .prepare<{ days: number }>('SELECT warranty_days AS days FROM products WHERE id = ?')
    .get(productId)!;
  return days > 0 ? addDays(today(ctx), days) : null;
}

/**
 * Units that were fitted into something go along with it, and those that a partner store sold are gone. No sale may put
 * them back on the shelf.
 */
export function handOverSerials(
  ctx: ServiceContext,
  product_id: number,
  serials: readonly string[],
  customer_id: number | null,
): void {
  const sold = {
    status: 'sold',
    customer_id,
    sold_at: now(),
    warranty_until: warrantyUntil(ctx, product_id),
  };
  for (const serial of serials) {
    const unit = serialOf(ctx, product_id, serial);
    if (unit) updateRow(ctx, 'product_serials', unit.id, sold);
  }
}

/** Units that were fitted into something are out of it again. */
export function unfitSerials(
  ctx: ServiceContext,
  { product_id, warehouse_id }: Pick<NumberedGoods, 'product_id' | 'warehouse_id'>,
  serials: readonly string[],
): void {
  for (const serial of serials) {
    const unit = serialOf(ctx, product_id, serial);
    if (unit?.status === 'sold') updateRow(ctx, 'product_serials', unit.id, { ...UNSOLD, warehouse_id });
  }
}

/** Units that were away are away still: nobody has sold them there, nor sent them back. */
export function sendAgain(ctx: ServiceContext, product_id: number, serials: Iterable<string>): void {
  for (const serial of serials) {
    const unit = serialOf(ctx, product_id, serial);
    // Back in the shop, it may have been sold at the till since.
    if (unit?.status === 'in_stock' || (unit?.status === 'sold' && !unit.sale_id))
      updateRow(ctx, 'product_serials', unit.id, { ...UNSOLD, status: 'in_transit' });
  }
}

export type SoldSerials = {
  product_id: number;
  variant_id?: number | null;
  serials: readonly string[];
  quantity: number;
  sale_id: number;
  /** The line that they are sold on: their product's own, or that of a set. */
  sale_item_id: number;
  customer_id?: number | null;
  /** The line's name, for refusals. */
  name: string;
};

/** Marks the numbers of a sold line, within the sale's transaction. */
export function sellSerials(ctx: ServiceContext, input: SoldSerials): void {
  const { product_id, variant_id, quantity, sale_id, sale_item_id, name: input_name } = input;
  const serials = tidySerials(input.serials);
  if (serials.length !== quantity) {
    throw invalid(
      msg('errors.serials.input_name_sold_serial_number_choose', { input_name, quantity: String(quantity) }),
    );
  }
  if (new Set(serials).size < serials.length) {
    throw invalid(msg('errors.serials.same_serial_input_name_twice', { input_name }));
  }
  // A piece that was recorded elsewhere has left this warehouse too, and comes back to it.
  const left = findRow(ctx, 'sales', sale_id)?.warehouse_id;
  const sold = {
    ...(left && { warehouse_id: left }),
    status: 'sold',
    sale_id,
    sale_item_id,
    customer_id: input.customer_id ?? null,
    sold_at: now(),
    warranty_until: warrantyUntil(ctx, product_id),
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
    if (!fitsVariant(unit, variant_id)) {
      throw invalid(msg('errors.serials.of_other_variant', { serial, input_name }));
    }
    updateRow(ctx, 'product_serials', unit.id, { ...sold, variant_id: variant_id || null });
  }
}

/** The numbered units that a sale still has. */
export function serialsOfSale({ db }: ServiceContext, saleId: number): SoldSerial[] {
  return db
    .prepare<SoldSerial>(
      `SELECT serial, product_id, sale_item_id FROM product_serials
       WHERE sale_id = ? AND status = 'sold' AND deleted_at IS NULL ORDER BY id`,
    )
    .all(saleId);
}

/**
 * Puts the numbers of a sale back on the shelf: all, or so many of the goods that came back on a line. Those that are
 * named go first, then the newest. Units that were sold before they named their line may be of any.
 */
export function releaseSerials(
  ctx: ServiceContext,
  saleId: number,
  returned?: {
    sale_item_id: number;
    product_id: number;
    variant_id: number | null;
    quantity: number;
    serials?: readonly string[] | undefined;
    /** The warehouse that they come back to, where that isn't the one that they left. */
    elsewhere?: number | null;
  },
): number {
  const units = ctx.db
    .prepare<{ id: number; warehouse_id: number | null }>(
      `SELECT id, warehouse_id FROM product_serials
       WHERE sale_id = ? AND product_id = COALESCE(?, product_id) AND status = 'sold' AND deleted_at IS NULL
         AND (sale_item_id = COALESCE(?, sale_item_id) OR sale_item_id IS NULL)
       ORDER BY serial IN (SELECT value FROM json_each(?)) DESC, variant_id IS ? DESC, id DESC LIMIT ?`,
    )
    .all(
      saleId,
      returned?.product_id ?? null,
      returned?.sale_item_id ?? null,
      JSON.stringify(returned?.serials ?? []),
      returned?.variant_id ?? null,
      returned ? Math.max(0, Math.round(returned.quantity)) : -1,
    );
  for (const { id, warehouse_id: left } of units) {
    const warehouse_id = returned?.elsewhere ?? (left && placeToComeBackTo(ctx, left));
    updateRow(ctx, 'product_serials', id, { ...UNSOLD, warehouse_id });
  }
  return units.length;
}

/** Where a numbered unit came from, and went to for those who may see customers; parts of the number will do. */
export function lookupSerial(ctx: ServiceContext, typed: { serial: string }): FoundSerial[] {
  const serial = normaliseSerial(typed.serial);
  if (!serial) return [];
  const day = today(ctx);
  return ctx.db
    .prepare<Omit<FoundSerial, 'under_warranty'>>(
      `SELECT s.*, ${GOODS_NAME} AS product_name, ${GOODS_SKU} AS sku, sale.receipt_no, c.name AS customer_name,
         c.phone AS customer_phone, sup.name AS supplier_name, g.grn_number
       FROM product_serials s
       JOIN products p ON p.id = s.product_id
       LEFT JOIN product_variants v ON v.id = s.variant_id
       LEFT JOIN sales sale ON sale.id = s.sale_id
       LEFT JOIN customers c ON c.id = s.customer_id AND ?
       LEFT JOIN suppliers sup ON sup.id = s.supplier_id
       LEFT JOIN goods_receipts g ON g.id = s.goods_receipt_id
       WHERE s.serial LIKE ? ESCAPE '\\' AND s.deleted_at IS NULL ORDER BY s.id DESC LIMIT 20`,
    )
    .all(Number(maySee(ctx, 'customer.view')), likeAnywhere(serial))
    .map((unit) => ({ ...unit, under_warranty: !!unit.warranty_until && unit.warranty_until >= day }));
}

/** Those of the numbers that still stand on a shelf. */
export function serialsOnShelf({ db }: ServiceContext, serials: readonly string[]): ReadonlySet<string> {
  if (serials.length === 0) return new Set();
  const units = db
    .prepare<{ serial: string }>(
      `SELECT serial FROM product_serials
       WHERE serial IN (SELECT value FROM json_each(?)) AND status = 'in_stock' AND deleted_at IS NULL`,
    )
    .all(JSON.stringify(serials));
  return new Set(units.map(({ serial }) => serial));
}

/** Those in stock anywhere. For a sale, they say which are recorded elsewhere than where the till takes its goods from. */
export function availableSerials(
  ctx: ServiceContext,
  { product_id, for_sale }: Omit<ChannelData<'serials.available'>, 'sent_for'>,
): AvailableSerial[] {
  return ctx.db
    .prepare<AvailableSerial>(
      `SELECT *, IFNULL(warehouse_id <> ?2, FALSE) AS elsewhere FROM product_serials
       WHERE product_id = ?1 AND status = 'in_stock' AND deleted_at IS NULL ORDER BY serial`,
    )
    .all(product_id, for_sale ? sellingPlaceId(ctx) : null);
}
