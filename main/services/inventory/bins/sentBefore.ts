import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { batchAt } from '../batches.ts';
import { stockCost } from '../goods.ts';
import { moveStock, type Portion, portionsBack, stillOutOfBatches } from '../portions.ts';
import { availableSerials, putBackStruckOff, serialsOf } from '../serials.ts';
import { postStockValue } from '../stockValue.ts';
import { getPick, type ItemToPick, movementOf } from './pickLists.ts';
import type { PickLine, PickList } from './records.ts';
import { giveLineToSale, isNamed, salesNamed } from './soldPicks.ts';

/** An online order may be packed and sent before it comes in as a sale, and a parked cart before it is rung up. */

type SaleToCome = {
  id: number;
  warehouse_id: number;
  /** Whatever was sent before is for another sale. */
  sold_at?: string;
  /** The numbers of the parked cart, the quote or the orders that are rung up, which don't lead to the sale yet. */
  knownAs?: readonly string[];
};

/** What was sent of some goods, by its batches and numbers. */
export type SentGoods = Pick<ItemToPick, 'product_id' | 'variant_id' | 'quantity'> & {
  portions: Portion[];
  serials: string[];
};

type Goods = Pick<ItemToPick, 'product_id' | 'variant_id'>;

/** The lines that left the stock without a sale, on lists that `isFor` it. */
function linesSent(
  ctx: ServiceContext,
  { product_id, variant_id }: Goods,
  sold_at: string | undefined,
  isFor: (list: PickList) => boolean,
): { list: PickList; line: PickLine }[] {
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT k.id FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id
       WHERE l.product_id = ?1 AND (?2 IS NULL OR IFNULL(l.variant_id, 0) = ?2) AND l.sale_id IS NULL
         AND l.picked_quantity > 0 AND k.status = 'dispatched' AND k.dispatched_at > ?3 AND k.reference IS NOT NULL
       ORDER BY k.id`,
    )
    .all(product_id, variant_id ?? null, sold_at ?? '')
    .map(({ id }) => getPick(ctx, id))
    .filter(isFor)
    .flatMap((list) => list.items.map((line) => ({ list, line })))
    .filter(
      ({ line }) =>
        line.product_id === product_id &&
        (variant_id == null || (line.variant_id ?? 0) === variant_id) &&
        !line.sale_id &&
        !line.leaves_with &&
        line.picked_quantity > 0,
    );
}

/**
 * The sale takes its goods out of stock once more. So what a list that names it has sent comes back first, and the list
 * leaves it to the sale. Of numbered pieces, those that the sale names come before others.
 */
export function bringBackSent(
  ctx: ServiceContext,
  sale: SaleToCome,
  goods: ItemToPick,
  named: ReadonlySet<string> = new Set(),
): SentGoods {
  const { product_id, variant_id, quantity } = goods;
  const sent: SentGoods = { product_id, variant_id, quantity: 0, portions: [], serials: [] };
  const isFor = (list: PickList) =>
    sale.knownAs
      ? sale.knownAs.some((name) => isNamed(list.reference!, name))
      : salesNamed(ctx, list.reference, list.warehouse_id, list.items).some((one) => one.sale_id === sale.id);
  for (const { list, line } of linesSent(
    ctx,
    { product_id, variant_id: variant_id || 0 },
    sale.sold_at,
    isFor,
  )) {
    const part = Math.min(tidyQuantity(quantity - sent.quantity), line.picked_quantity);
    if (part <= 0) break;
    const numbers = serialsOf(line).sort((a, b) => Number(named.has(b)) - Number(named.has(a)));
    const serials = numbers.slice(0, part);
    const left = movementOf(list, line);
    const portions = portionsBack(stillOutOfBatches(ctx, left), part).map((portion) => ({
      ...portion,
      batch_id: batchAt(ctx, portion.batch_id, sale.warehouse_id),
    }));
    giveLineToSale(ctx, line, { sale_id: sale.id, quantity: part, sold_elsewhere: 0 }, serials);
    const unit_cost = stockCost(ctx, line);
    const note = english('finance.memo.dispatched', { number: list.pick_no });
    // The stock history takes a pick list's `transfer_in` for goods that only left their bin.
    const back = { ...left, warehouse_id: sale.warehouse_id, unit_cost, note, allow_negative: true };
    moveStock(ctx, { ...back, movement_type: 'transfer_out', quantity: part }, portions);
    postStockValue(ctx, { sold: -roundMoney(part * unit_cost) }, note);
    sent.quantity = tidyQuantity(sent.quantity + part);
    sent.portions.push(...portions);
    sent.serials.push(...putBackStruckOff(ctx, { product_id, warehouse_id: sale.warehouse_id }, serials));
  }
  return sent;
}

/** The till also offers the pieces that were sent for what it rings up, and these first. */
export function serialsToOffer(
  ctx: ServiceContext,
  { sent_for = [], ...wanted }: ChannelData<'serials.available'>,
): Tables['product_serials'][] {
  const isFor = (list: PickList) => sent_for.some((name) => isNamed(list.reference!, name));
  const sent = sent_for.length > 0 ? linesSent(ctx, wanted, undefined, isFor) : [];
  const gone = ctx.db.prepare<Tables['product_serials']>(
    `SELECT * FROM product_serials
     WHERE product_id = ? AND status = 'written_off' AND deleted_at IS NULL AND serial IN (SELECT value FROM json_each(?))
     ORDER BY serial`,
  );
  const numbers = sent.flatMap(({ line }) => serialsOf(line));
  return [...gone.all(wanted.product_id, JSON.stringify(numbers)), ...availableSerials(ctx, wanted)];
}
