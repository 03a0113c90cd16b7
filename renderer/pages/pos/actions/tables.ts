import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { FloorTable } from '../../../../main/services/restaurant/records.ts';
import { currentT } from '../../../core/language.ts';
import type { CustomFieldFormState } from '../../../features/customFields/index.ts';
import { clearSale } from '../sale/sale.ts';
import { agreesToLeave, discardCart } from './cart.ts';
import { isHeldUnasked } from './held.ts';
import { changeSale, closeSheet, run, type Till } from './till.ts';

type OrderedGoods = ChannelInput<'restaurant.addItems'>['items'];

/**
 * Leaves the till for a new takeaway, which takes the cart's goods along, or for a table's order, which is started if the
 * table is free. A refusal leaves the cart as it was.
 */
export function openOrder(
  till: Till,
  table: Pick<FloorTable, 'id' | 'seats' | 'guest_count'> | null,
  answers: Pick<CustomFieldFormState, 'payload' | 'takeError'>,
): Promise<void> {
  const failed = table ? 'pos.till.table.open_failed' : 'restaurant.toast.open_order_failed';
  const goods = table ? null : goodsToOrder(till);
  return run(till, currentT().t(failed), async () => {
    if (!goods && !(await agreesToLeave(till))) return;
    const place = table
      ? { table_id: table.id, guest_count: table.guest_count || Math.min(table.seats, 2) }
      : { order_type: 'takeaway' as const, guest_count: 1, customer_id: till.getState().sale.customer?.id };
    const order = await till.host
      .call('restaurant.openOrder', { ...place, custom_fields: answers.payload() })
      .catch((refusal) => {
        answers.takeError(refusal);
        throw refusal;
      });
    if (goods) {
      await addGoods(till, order.id, goods);
      changeSale(till, clearSale);
    } else discardCart(till);
    closeSheet(till);
    till.host.navigate(`/restaurant/orders/${order.id}`);
  });
}

/** Null for an empty cart, and where an order would lose some of it: it keeps no discounts, scale prices or serial numbers. */
function goodsToOrder(till: Till): OrderedGoods | null {
  const { lines, held } = till.getState().sale;
  const isPlain = lines.every(
    (line) => !line.discount_amount && !line.discount_percent && !line.scanned_code && !line.serials?.length,
  );
  // A held sale stays in the list until it is paid, and would be sold twice.
  if (!isPlain || held || !isHeldUnasked(till)) return null;
  return lines.map(({ product_id, variant_id, quantity, modifiers, note }) => ({
    product_id,
    variant_id,
    quantity,
    modifiers: [...(modifiers ?? [])],
    note,
  }));
}

/** Leaves no empty order behind where the menu has changed since the goods were rung up. */
async function addGoods({ host }: Till, order_id: number, items: OrderedGoods): Promise<void> {
  try {
    await host.call('restaurant.addItems', { order_id, items });
  } catch (refusal) {
    await host.call('restaurant.setStatus', { order_id, status: 'cancelled' }).catch(() => {});
    throw refusal;
  }
}
