/*
 * Checks the garments of an order and works out the fabric columns to store with them. A new
 * garment takes one of two paths: cloth that the client brings must be described and costs
 * nothing, while house fabric is checked and priced from stock. A garment stored without a fabric
 * product can take the house path later, through chooseFabric, which then sums the expected cost
 * of the whole order again.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT, roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, findRow, updateRow } from '../../db/rows.ts';
import { invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { stockCost } from '../inventory/goods.ts';
import { requireMaterialToUse } from '../materials/stock.ts';

type Line = ChannelData<'atelier.createOrder'>['lines'][number];
export type LineInput = Pick<Line, 'garment_type' | 'unit_price'> & Partial<Line>;

/** Checks a garment of a new order, and returns the columns to store. */
export function cleanLine(ctx: ServiceContext, line: LineInput) {
  const garment_type = line.garment_type.trim();
  if (!garment_type) throw invalid(msg('errors.atelier.say_what_each_garment'));
  // A quantity left out counts as one garment. Rounding comes before the check, so 0.4 becomes 0
  // and is refused, while 2.5 becomes 3. The negated comparison also refuses NaN, which `quantity
  // < 1` would let through.
  const quantity = Math.round(line.quantity ?? 1);
  if (!(quantity >= 1)) throw invalid(msg('errors.atelier.each_garment_line_needs_least_one'));
  const unit_price = roundMoney(line.unit_price);
  if (!(unit_price >= 0 && unit_price <= LARGEST_AMOUNT))
    throw invalid(msg('errors.atelier.price_cannot_negative'));
  const fabric =
    line.fabric_source === 'customer' ? clientFabric(line, garment_type) : houseFabric(ctx, line);
  assertLink(
    ctx,
    'measurement_versions',
    line.measurement_version_id,
    null,
    msg('errors.missing.measurements'),
  );
  assertLink(ctx, 'customers', line.member_customer_id, null, msg('errors.missing.client'));
  // The line total covers the whole quantity, so 3 garments at 150 store 450, but estimated_cost
  // stays that of one garment. An estimate given with the line wins over the cost of its fabric,
  // even when it is 0, and a negative one is stored as 0.
  return {
    ...fabric,
    garment_type,
    style_description: line.style_description?.trim() || null,
    sketch_path: line.sketch_path || null,
    lining: line.lining?.trim() || null,
    interlining: line.interlining?.trim() || null,
    trims: line.trims?.trim() || null,
    embellishments: line.embellishments?.trim() || null,
    quantity,
    unit_price,
    line_total: unit_price * quantity,
    measurement_version_id: line.measurement_version_id,
    member_customer_id: line.member_customer_id,
    estimated_cost: Math.max(0, roundMoney(line.estimated_cost ?? fabric.estimated_cost)),
  };
}

function clientFabric(line: LineInput, garment_type: string) {
  const customer_fabric_desc = line.customer_fabric_desc?.trim();
  if (!customer_fabric_desc) {
    throw invalid(msg('errors.atelier.describe_fabric_client_brought_garment', { garment_type }));
  }
  return {
    fabric_source: 'customer',
    customer_fabric_desc,
    customer_fabric_qty: line.customer_fabric_qty,
    customer_fabric_colour: line.customer_fabric_colour || null,
    customer_fabric_photo: line.customer_fabric_photo || null,
    estimated_cost: 0,
  };
}

/** For a garment whose fabric was left open. Returns what the order is now expected to cost. */
export function chooseFabric(
  ctx: ServiceContext,
  orderId: number,
  { line_id, ...fabric }: NonNullable<ChannelData<'atelier.updateOrder'>['fabric']>,
): number {
  const line = findRow(ctx, 'atelier_order_lines', line_id);
  // A line that does not exist yields undefined here, so it is refused in the same way as a line
  // of another order.
  if (line?.order_id !== orderId) throw notFound(msg('errors.missing.garment'));
  // Fabric can be chosen once: as soon as a product is stored on the line, a second call is
  // refused.
  if (line.fabric_source !== 'in_house' || line.fabric_product_id)
    throw invalid(msg('errors.atelier.fabric_is_settled'));
  const chosen = houseFabric(ctx, fabric);
  // An estimate above 0 is kept. With `||`, unlike the `??` in cleanLine, a stored 0 gives way to
  // the cost of the chosen fabric.
  const estimated_cost = line.estimated_cost || chosen.estimated_cost;
  updateRow(ctx, 'atelier_order_lines', line_id, { ...chosen, estimated_cost }, false);
  // Summed after the update, so the new estimate is included. Each estimate is for one garment,
  // hence the multiplication: 2 garments at 30 and 1 at 50 give 110.
  return ctx.db
    .prepare<{ cost: number }>(
      'SELECT TOTAL(estimated_cost * quantity) AS cost FROM atelier_order_lines WHERE order_id = ?',
    )
    .get(orderId)!.cost;
}

type HouseFabric = Pick<LineInput, 'fabric_product_id' | 'fabric_variant_id' | 'fabric_qty'>;

/** Where nobody estimates what a garment costs, it is its fabric. */
function houseFabric(ctx: ServiceContext, { fabric_product_id, fabric_variant_id, ...line }: HouseFabric) {
  const fabric_qty = Math.max(0, tidyQuantity(line.fabric_qty ?? 0));
  // No product means that the fabric is still open. The quantity is kept but nothing can be
  // priced, and chooseFabric accepts such a line later.
  if (!fabric_product_id) return { fabric_source: 'in_house', fabric_qty, estimated_cost: 0 };
  requireMaterialToUse(ctx, fabric_product_id, msg('errors.missing.fabric'));
  if (fabric_qty === 0) throw invalid(msg('errors.atelier.how_much_fabric_does_garment_take'));
  assertVariantOf(ctx, fabric_product_id, fabric_variant_id);
  // The cost is per unit of fabric: 2.5 units at 12 make an estimate of 30 for one garment.
  const cost = stockCost(ctx, { product_id: fabric_product_id, variant_id: fabric_variant_id });
  return {
    fabric_source: 'in_house',
    fabric_product_id,
    fabric_variant_id,
    fabric_qty,
    estimated_cost: roundMoney(cost * fabric_qty),
  };
}

/**
 * Passes when no variant is given. A variant without a product, one that is not found and one of
 * another product are all refused with the same error.
 */
export function assertVariantOf(
  ctx: ServiceContext,
  productId: number | null | undefined,
  variantId: number | null | undefined,
): void {
  if (variantId && (!productId || findRow(ctx, 'product_variants', variantId)?.product_id !== productId)) {
    throw notFound(msg('errors.missing.size_colour'));
  }
}
