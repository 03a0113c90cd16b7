import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { DELIVERY_MOVES } from '../../../shared/sales/deliveries.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { CALLED_OFF } from '../inventory/offTheShelf.ts';
import type { DeliveryRow, GoodsToDeliver, SaleDetail } from './records.ts';

type BookedGoods = Pick<GoodsToDeliver, 'name' | 'quantity'> & {
  product_uuid: string;
  variant_uuid: string | null;
};
type Booking = Pick<DeliveryRow, 'id' | 'status'> & { goods: BookedGoods[] | null };
type Left = GoodsToDeliver & BookedGoods;
/** What was called off before anything left isn't `due` any more. What came `back` later may have been delivered. */
type Sold = Omit<Left, 'quantity'> & { due: number; back: number };

const BOOKED = `FROM deliveries WHERE sale_id = ?1 AND status <> 'cancelled' AND deleted_at IS NULL`;

function soldGoods({ db }: ServiceContext, saleId: number): Sold[] {
  return db
    .prepare<Sold>(
      `SELECT product_id, variant_id, name, product_uuid, variant_uuid, SUM(quantity - called_off) AS due,
         SUM(returned_quantity - called_off) AS back
       FROM (
         SELECT i.*, p.uuid AS product_uuid, v.uuid AS variant_uuid, ${CALLED_OFF} AS called_off
         FROM sale_items i JOIN products p ON p.id = i.product_id AND p.product_type <> 'service'
         LEFT JOIN product_variants v ON v.id = i.variant_id WHERE i.sale_id = ?1
       ) GROUP BY product_uuid, variant_uuid ORDER BY MIN(id)`,
    )
    .all(saleId);
}

/** The deliveries of a sale, the first one first, with the goods of each. Null stands for all. */
function bookings({ db }: ServiceContext, saleId: number): Booking[] {
  return db
    .prepare<Pick<DeliveryRow, 'id' | 'status' | 'goods_json'>>(
      `SELECT id, status, goods_json ${BOOKED} ORDER BY id`,
    )
    .all(saleId)
    .map(({ id, status, goods_json }) => ({ id, status, goods: goods_json && JSON.parse(goods_json) }));
}

const hasLeft = ({ status }: Booking) => status === 'out' || status === 'delivered';

const isSame = (one: BookedGoods | Sold, other: BookedGoods | Sold) =>
  one.product_uuid === other.product_uuid && one.variant_uuid === other.variant_uuid;

/**
 * How much other deliveries leave. Of three chairs, one that came back may have been delivered before, or it is one that nobody
 * need bring any more: as many may still go as the customer keeps.
 */
function leftBy(booked: readonly BookedGoods[], goods: Sold): number {
  const taken = booked.filter((one) => isSame(one, goods)).reduce((sum, { quantity }) => sum + quantity, 0);
  return tidyQuantity(Math.max(goods.due - Math.max(goods.back, taken), 0));
}

/** The goods of which some have left and others haven't: only people know which of them a customer gives back. */
export function partlyDelivered(ctx: ServiceContext, saleId: number): SaleDetail['partly_delivered'] {
  const gone = bookings(ctx, saleId).filter(hasLeft);
  const goods = gone.flatMap((delivery) => delivery.goods ?? []);
  if (goods.length === 0 || gone.some((delivery) => !delivery.goods)) return [];
  return soldGoods(ctx, saleId)
    .filter((one) => goods.some((other) => isSame(other, one)) && leftBy(goods, one) > 0)
    .map(({ product_id, variant_id }) => ({ product_id, variant_id }));
}

/** What of a sale no delivery takes yet. */
function leftToDeliver(ctx: ServiceContext, saleId: number): Left[] {
  const booked = bookings(ctx, saleId).map(({ goods }) => goods);
  if (booked.includes(null)) return [];
  const taken = booked.flatMap((goods) => goods ?? []);
  return soldGoods(ctx, saleId)
    .map((goods) => ({ ...goods, quantity: leftBy(taken, goods) }))
    .filter(({ quantity }) => quantity > 0);
}

export function goodsToDeliver(ctx: ServiceContext, saleId: number): GoodsToDeliver[] {
  return leftToDeliver(ctx, saleId).map(({ product_id, variant_id, name, quantity }) => ({
    product_id,
    variant_id,
    name,
    quantity,
  }));
}

/**
 * What a delivery takes along, where the rest of its sale goes another day or came back before this left. Null where it
 * takes the whole sale, unless that is closed to the reader: a rider would not know what to take.
 */
export function goodsOf(
  ctx: ServiceContext,
  { id, sale_id, sale_status, goods_json, status }: Omit<DeliveryRow, 'goods'>,
  isClosed: boolean,
): DeliveryRow['goods'] {
  const booked: BookedGoods[] | null = goods_json && JSON.parse(goods_json);
  const hasReturns = sale_status === 'partially_refunded' || sale_status === 'refunded';
  const hasChanged = hasReturns && DELIVERY_MOVES[status].includes('out');
  if (!sale_id || (!hasChanged && (booked || !isClosed))) return booked;
  return stillGoing(ctx, { id, sale_id }, booked);
}

/** What a delivery that leaves now really takes: it stays with it, so that others know what is left. */
export function goodsAsItLeaves(
  ctx: ServiceContext,
  { id, sale_id, goods_json }: Pick<DeliveryRow, 'id' | 'sale_id' | 'goods_json'>,
): string | null {
  if (!sale_id || !goods_json) return goods_json;
  const going = stillGoing(ctx, { id, sale_id }, JSON.parse(goods_json));
  return JSON.stringify(going.filter(({ quantity }) => quantity > 0));
}

/** Of what was booked, or else of the whole sale, what nobody has given up since. Deliveries that have left took theirs first. */
function stillGoing(
  ctx: ServiceContext,
  { id, sale_id }: { id: number; sale_id: number },
  booked: BookedGoods[] | null,
): BookedGoods[] {
  const sold = soldGoods(ctx, sale_id);
  const before = bookings(ctx, sale_id).filter((other) => other.id < id || hasLeft(other));
  const taken = before.flatMap((other) => other.goods ?? []);
  const all = () =>
    sold.map((one) => ({ ...pick(one, ['product_uuid', 'variant_uuid', 'name']), quantity: one.due }));
  return (booked ?? all()).map((goods) => {
    const same = sold.find((one) => isSame(one, goods));
    return { ...goods, quantity: Math.min(goods.quantity, same ? leftBy(taken, same) : 0) };
  });
}

/** The delivery after which nothing of the sale is left to deliver. */
export function deliveryOf(ctx: ServiceContext, saleId: number): string | null {
  const last = ctx.db
    .prepare<{ delivery_no: string }>(`SELECT delivery_no ${BOOKED} ORDER BY id DESC`)
    .get(saleId);
  return last && leftToDeliver(ctx, saleId).length === 0 ? last.delivery_no : null;
}

/** Where the sale was last sent, or was to go before that day was called off. */
export function lastSentTo({ db }: ServiceContext, saleId: number): SaleDetail['last_sent_to'] {
  const sent = db
    .prepare<NonNullable<SaleDetail['last_sent_to']>>(
      `SELECT contact_name AS name, phone, address FROM deliveries WHERE sale_id = ? AND deleted_at IS NULL
       ORDER BY id DESC`,
    )
    .get(saleId);
  return sent ?? null;
}

/** What goes with a new delivery of a sale: these goods, or else all that is left. Null where that is the whole sale. */
export function goodsFor(
  ctx: ServiceContext,
  saleId: number,
  wanted: ChannelData<'deliveries.create'>['goods'],
): string | null {
  const left = leftToDeliver(ctx, saleId);
  const isFirst = !ctx.db.prepare(`SELECT 1 ${BOOKED}`).get(saleId);
  const goods = left.map((one) => {
    const { product_id, variant_id, name } = one;
    const same = wanted?.filter(
      (other) => other.product_id === product_id && (other.variant_id ?? null) === variant_id,
    );
    const quantity = same?.reduce((sum, other) => sum + other.quantity, 0) ?? one.quantity;
    if (quantity > one.quantity)
      throw invalid(msg('errors.deliveries.only_left', { name, quantity: one.quantity }));
    return { ...one, quantity };
  });
  const going = goods.filter(({ quantity }) => quantity > 0);
  if (wanted && going.length === 0) throw invalid(msg('errors.deliveries.nothing_goes'));
  if (isFirst && goods.every(({ quantity }, at) => quantity === left[at]!.quantity)) return null;
  return JSON.stringify(
    going.map(({ product_uuid, variant_uuid, name, quantity }) => ({
      product_uuid,
      variant_uuid,
      name,
      quantity,
    })),
  );
}
