import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { DELIVERY_MOVES } from '../../../shared/sales/deliveries.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { DeliveryRow, GoodsToDeliver, SaleDetail } from './records.ts';

type BookedGoods = Pick<GoodsToDeliver, 'name' | 'quantity'> & {
  product_uuid: string;
  variant_uuid: string | null;
};
type Left = GoodsToDeliver & BookedGoods;

const BOOKED = `FROM deliveries WHERE sale_id = ?1 AND status <> 'cancelled' AND deleted_at IS NULL`;

/**
 * What of a sale no delivery takes yet. Of three chairs, one that came back may have been delivered before, or it is
 * one that nobody need bring any more: as many may still go as the customer keeps.
 */
function leftToDeliver({ db }: ServiceContext, saleId: number): Left[] {
  return db
    .prepare<Left>(
      `SELECT i.product_id, i.variant_id, i.name, p.uuid AS product_uuid, v.uuid AS variant_uuid,
         SUM(i.quantity) - MAX(SUM(i.returned_quantity), (SELECT TOTAL(taken.value ->> 'quantity')
           FROM (SELECT goods_json ${BOOKED}) booked, json_each(booked.goods_json) taken
           WHERE taken.value ->> 'product_uuid' = p.uuid AND taken.value ->> 'variant_uuid' IS v.uuid)) AS quantity
       FROM sale_items i JOIN products p ON p.id = i.product_id AND p.product_type <> 'service'
       LEFT JOIN product_variants v ON v.id = i.variant_id
       WHERE i.sale_id = ?1 AND NOT EXISTS (SELECT 1 ${BOOKED} AND goods_json IS NULL)
       GROUP BY p.id, v.id ORDER BY MIN(i.id)`,
    )
    .all(saleId)
    .map((goods) => ({ ...goods, quantity: tidyQuantity(goods.quantity) }))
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
  { db }: ServiceContext,
  { sale_id, sale_status, goods_json, status }: Omit<DeliveryRow, 'goods'>,
  isClosed: boolean,
): DeliveryRow['goods'] {
  const booked: BookedGoods[] | null = goods_json && JSON.parse(goods_json);
  const hasReturns = sale_status === 'partially_refunded' || sale_status === 'refunded';
  const hasChanged = hasReturns && DELIVERY_MOVES[status].includes('out');
  if (!hasChanged && (booked || !isClosed)) return booked;
  const kept = db
    .prepare<BookedGoods>(
      `SELECT p.uuid AS product_uuid, v.uuid AS variant_uuid, i.name, SUM(i.quantity - i.returned_quantity) AS quantity
       FROM sale_items i JOIN products p ON p.id = i.product_id AND p.product_type <> 'service'
       LEFT JOIN product_variants v ON v.id = i.variant_id WHERE i.sale_id = ? GROUP BY p.id, v.id ORDER BY MIN(i.id)`,
    )
    .all(sale_id)
    .map((goods) => ({ ...goods, quantity: tidyQuantity(goods.quantity) }));
  return (booked ?? kept).map((goods) => {
    const left = kept.find(
      ({ product_uuid, variant_uuid }) =>
        product_uuid === goods.product_uuid && variant_uuid === goods.variant_uuid,
    );
    return { ...goods, quantity: Math.min(goods.quantity, left?.quantity ?? 0) };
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
