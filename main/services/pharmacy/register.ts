import { isSet } from '../../../shared/catalogue/goods.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import {
  listPage,
  type OrderTerm,
  orderBy,
  pageIds,
  pageIdsByGroup,
  pageIdsOfQuery,
  selectFrom,
} from '../../db/largeLists.ts';
import { contains } from '../../db/like.ts';
import { inOrder } from '../../db/paginate.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';
import { GOODS_NAME } from '../inventory/goods.ts';
import { takenForSet } from '../sales/restock.ts';
import { beginningOf, endOf } from '../settings/clock.ts';
import type { DispenseOrder, RegisterLine } from './records.ts';

/** The dispensing register: what each paid order took from stock. It stays on the computer that took the sale. */

const NAMES = {
  product_name: `(SELECT ${GOODS_NAME} FROM products p LEFT JOIN product_variants v ON v.id = r.variant_id
    WHERE p.id = r.product_id)`,
  batch_no: '(SELECT batch_no FROM product_batches WHERE id = r.batch_id)',
  receipt_no: '(SELECT receipt_no FROM sales WHERE id = r.sale_id)',
  // Who wrote it up, and not who took the money for it.
  user_name: `(SELECT full_name FROM users
    WHERE id = IFNULL((SELECT user_id FROM dispense_orders WHERE id = r.dispense_order_id), r.user_id))`,
  customer_name: '(SELECT name FROM customers WHERE id = r.customer_id)',
};

const TEXT_SORTS = new Map([
  ...Object.entries(NAMES),
  ...['patient_name', 'prescriber', 'prescription_no'].map((column) => [column, `r.${column}`] as const),
]);

/** Sort keys whose value many lines share. */
const GROUP_SORTS = new Map([
  [
    'product_name',
    { by: 'r.product_id', name: '(SELECT name FROM products WHERE id = found.value) COLLATE NOCASE' },
  ],
  ['prescriber', { by: 'r.prescriber', name: 'found.value COLLATE NOCASE' }],
]);

const LINES = `
  SELECT r.*, ${Object.entries(NAMES)
    .map(([name, value]) => `${value} AS ${name}`)
    .join(', ')}
  FROM dispense_records r WHERE r.id IN (SELECT value FROM json_each(?))`;

/** Whoever looks after the stock, but may not see customers, reads what was dispensed and not to whom. */
export function register(
  ctx: ServiceContext,
  query: ChannelData<'pharmacy.register'> = {},
): PageResult<RegisterLine> {
  const { conditions, params, where } = filters('r.voided_at IS NULL');
  // The plus keeps SQLite off an index that would make it sort the whole register.
  if (query.restrictedOnly) where('+r.is_restricted = 1');
  const search = query.search?.trim();
  const seesPatients = maySee(ctx, 'customer.view');
  if (search) {
    const patient = seesPatients ? ', r.patient_name' : '';
    const [inLine, ...texts] = contains(search, {
      names: [`concat_ws(char(31), r.prescription_no, r.prescriber${patient})`],
    });
    const [named, ...names] = contains(search, { names: ['name'] });
    where(
      `(${inLine} OR +r.product_id IN (SELECT id FROM products
         WHERE id IN (SELECT DISTINCT product_id FROM dispense_records) AND ${named}))`,
      ...texts,
      ...names,
    );
  }
  if (query.from) where('r.created_at >= ?', beginningOf(ctx, query.from));
  if (query.to) where('r.created_at < ?', endOf(ctx, query.to));
  const list = { from: 'dispense_records r', id: 'r.id', conditions, params };
  const group = search ? undefined : GROUP_SORTS.get(query.sort ?? '');
  return listPage(
    query,
    (range) => {
      if (group) return pageIdsByGroup(ctx.db, list, { ...group, dir: directionOf(query) }, range);
      if (!search) return pageIds(ctx.db, list, orderOf(query), range);
      const found = `${selectFrom('r.id', list)} ORDER BY ${orderBy(orderOf(query))}`;
      return pageIdsOfQuery(ctx.db, found, params, range);
    },
    (ids) => {
      const lines = inOrder(ids, ctx.db.prepare<RegisterLine>(LINES).all(JSON.stringify(ids)));
      const unnamed = { customer_id: null, customer_name: null, patient_name: null };
      return seesPatients ? lines : lines.map((line) => ({ ...line, ...unnamed }));
    },
  );
}

function directionOf({ dir }: ChannelData<'pharmacy.register'>): 'ASC' | 'DESC' {
  return dir === 'desc' ? 'DESC' : 'ASC';
}

function orderOf(query: ChannelData<'pharmacy.register'>): OrderTerm[] {
  const { sort = '' } = query;
  const direction = directionOf(query);
  const newest: OrderTerm = { by: 'r.id', dir: 'DESC' };
  const text = TEXT_SORTS.get(sort);
  if (text) return [{ by: `${text} COLLATE NOCASE`, dir: direction, gaps: true }, newest];
  if (sort === 'quantity') return [{ by: 'r.quantity', dir: direction }, newest];
  return sort === 'created_at' ? [{ by: 'r.id', dir: direction }] : [newest];
}

type Medicine = { product_id: number; variant_id: number | null };
type Taken = Medicine & { batch_id: number | null; quantity: number; is_restricted: number };

/** Call it after the sale has taken its stock. */
export function writeRegisterLines(ctx: ServiceContext, order: DispenseOrder, saleId: number): void {
  const { customer_id, patient_name, prescriber, prescription_no } = order;
  const common = {
    customer_id,
    patient_name,
    prescriber,
    prescription_no,
    user_id: requireUser(ctx).id,
    created_at: now(),
  };
  const byBatch = Map.groupBy(
    stockTaken(ctx, saleId, order.id),
    (taken) => `${taken.product_id} ${taken.variant_id} ${taken.batch_id}`,
  );
  for (const pieces of byBatch.values()) {
    const quantity = tidyQuantity(pieces.reduce((sum, piece) => sum + piece.quantity, 0));
    const line = { ...common, ...pieces[0], quantity, sale_id: saleId, dispense_order_id: order.id };
    insertRow(ctx, 'dispense_records', line, false);
  }
}

/**
 * What one order's lines took in a sale. The same medicine may be on another order or on a plain line, and movements
 * don't name their line. But the lines took their stock in order, so the movements are dealt out in that order.
 */
function stockTaken(ctx: ServiceContext, saleId: number, orderId: number): Taken[] {
  const movements = ctx.db
    .prepare<Medicine & { quantity: number; batch_id: number | null }>(
      `SELECT product_id, variant_id, batch_id, -quantity AS quantity FROM stock_movements
       WHERE reference_type = 'sale' AND reference_id = ? AND movement_type = 'sale' ORDER BY id`,
    )
    .all(saleId);

  return medicinesIn(ctx, saleId).flatMap(({ product_id, variant_id, quantity: sold, ...medicine }) => {
    const { is_restricted, order_id, listed } = medicine;
    const taken: Taken[] = [];
    let left = sold;
    for (const movement of movements) {
      if (movement.product_id !== product_id || movement.variant_id !== variant_id) continue;
      const quantity = Math.min(left, movement.quantity);
      if (quantity <= 0) continue;
      taken.push({ product_id, variant_id, batch_id: movement.batch_id, quantity, is_restricted });
      movement.quantity = tidyQuantity(movement.quantity - quantity);
      left = tidyQuantity(left - quantity);
    }
    // A product whose stock is not tracked has no movement.
    if (left > 0) taken.push({ product_id, variant_id, batch_id: null, quantity: left, is_restricted });
    return order_id === orderId && listed ? taken : [];
  });
}

type Sold = Medicine & {
  quantity: number;
  /** Of these, how many have not come back. */
  kept: number;
  is_restricted: number;
  order_id: number | null;
  /** Of what is in a set, the register lists only the restricted medicines. */
  listed: boolean;
};

/** The lines of a sale in the order in which they took their stock, each set followed by what was in it. */
function medicinesIn(
  ctx: ServiceContext,
  saleId: number,
  isRestricted = (productId: number) => findRow(ctx, 'products', productId)?.is_restricted === 1,
): Sold[] {
  type SoldLine = Omit<Sold, 'listed'> & { set_name: string; product_type: string };
  return ctx.db
    .prepare<SoldLine>(
      // An arrived return is not in the line's returned quantity yet.
      `SELECT i.product_id, i.variant_id, i.quantity, p.name AS set_name, p.product_type, p.is_restricted,
         (SELECT id FROM dispense_orders WHERE i.source_kind = 'dispense' AND uuid = i.source_uuid) AS order_id,
         i.quantity - (SELECT TOTAL(b.quantity) FROM sale_returns r JOIN sale_return_items b ON b.return_id = r.id
           WHERE r.sale_id = i.sale_id AND b.sale_item_id = i.id) AS kept
       FROM sale_items i JOIN products p ON p.id = i.product_id WHERE i.sale_id = ? ORDER BY i.id`,
    )
    .all(saleId)
    .flatMap(({ set_name, product_type, ...line }) => {
      if (!isSet({ product_type })) return { ...line, listed: true };
      const set = { id: line.product_id, name: set_name };
      const parts = takenForSet(ctx, saleId, set, line.quantity).map(({ product_id, quantity }) => {
        const listed = isRestricted(product_id);
        return {
          product_id,
          variant_id: null,
          quantity,
          kept: tidyQuantity((quantity * line.kept) / line.quantity),
          is_restricted: Number(listed),
          order_id: line.order_id,
          listed,
        };
      });
      return [{ ...line, listed: true }, ...parts];
    });
}

/** Leaves on an order's lines what stayed with the patient. The batches that were taken first get their units back first. */
export function takeReturnsOffLines(ctx: ServiceContext, orderId: number, saleId: number): void {
  const lines = ctx.db
    .prepare<Medicine & { id: number; quantity: number; is_restricted: number }>(
      `SELECT id, product_id, variant_id, quantity, is_restricted FROM dispense_records
       WHERE dispense_order_id = ? AND sale_id = ? AND voided_at IS NULL ORDER BY id`,
    )
    .all(orderId, saleId);
  // A medicine may need a prescription no longer, or only since.
  const wasRestricted = (productId: number) =>
    lines.some((line) => line.product_id === productId && line.is_restricted === 1);
  const kept = Map.groupBy(
    medicinesIn(ctx, saleId, wasRestricted).filter(({ order_id, listed }) => order_id === orderId && listed),
    ({ product_id, variant_id }) => `${product_id} ${variant_id}`,
  );
  for (const sold of kept.values()) {
    const { product_id, variant_id } = sold[0]!;
    // Lines of older versions name no variant.
    const ofMedicine = lines.filter(
      (line) => line.product_id === product_id && (line.variant_id ?? variant_id) === variant_id,
    );
    const dispensed = ofMedicine.reduce((sum, line) => sum + line.quantity, 0);
    let back = tidyQuantity(dispensed - sold.reduce((sum, medicine) => sum + medicine.kept, 0));
    for (const line of ofMedicine) {
      const part = Math.min(back, line.quantity);
      if (part <= 0) break;
      back = tidyQuantity(back - part);
      const left = tidyQuantity(line.quantity - part);
      const change = left > 0 ? { quantity: left } : { voided_at: now() };
      updateRow(ctx, 'dispense_records', line.id, change, false);
    }
  }
}

/** Strikes out what an order got by a sale that was undone. Another computer may have charged it too, and that one stays. */
export function voidLines(ctx: ServiceContext, orderId: number, saleId: number): void {
  ctx.db
    .prepare(
      'UPDATE dispense_records SET voided_at = ? WHERE dispense_order_id = ? AND sale_id = ? AND voided_at IS NULL',
    )
    .run(now(), orderId, saleId);
}

/** The same for sales that were voided on another computer, or had returns there. */
export function followArrivedSales(ctx: ServiceContext, saleIds: readonly number[]): void {
  const dispensed = ctx.db
    .prepare<{ order_id: number; sale_id: number; voided: 0 | 1 }>(
      `SELECT DISTINCT r.dispense_order_id AS order_id, r.sale_id, s.status = 'voided' AS voided
       FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id AND i.source_kind = 'dispense'
       CROSS JOIN dispense_orders o ON o.uuid = i.source_uuid
       CROSS JOIN dispense_records r ON r.dispense_order_id = o.id AND r.sale_id = s.id AND r.voided_at IS NULL
       WHERE s.id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify(saleIds));
  for (const { order_id, sale_id, voided } of dispensed)
    (voided ? voidLines : takeReturnsOffLines)(ctx, order_id, sale_id);
}

export function followArrivedReturns(ctx: ServiceContext, returnIds: ReadonlySet<number>): void {
  const sales = ctx.db
    .prepare<{ sale_id: number }>(
      'SELECT DISTINCT sale_id FROM sale_returns WHERE id IN (SELECT value FROM json_each(?))',
    )
    .all(JSON.stringify([...returnIds]));
  followArrivedSales(
    ctx,
    sales.map(({ sale_id }) => sale_id),
  );
}
