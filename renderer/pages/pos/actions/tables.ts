import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { FloorTable, OrderDetail } from '../../../../main/services/restaurant/records.ts';
import { currentT } from '../../../core/language.ts';
import type { CustomFieldFormState } from '../../../features/customFields/index.ts';
import type { SaleLine } from '../sale/lines.ts';
import { clearSale } from '../sale/sale.ts';
import { agreesToLeave, askForPrice, discardCart } from './cart.ts';
import { followLostHold, isHeldUnasked } from './held.ts';
import { withPracticeNote } from './register.ts';
import { ask, changeSale, closeSheet, run, type Till } from './till.ts';

type OrderedGoods = ChannelInput<'restaurant.addItems'>['items'];

/**
 * Leaves the till for a new takeaway or a table's order, which is started if the table is free, and takes the cart's goods
 * along. A refusal leaves the cart as it was.
 */
export function openOrder(
  till: Till,
  table: Pick<FloorTable, 'id' | 'name' | 'seats' | 'guest_count' | 'current_order_id'> | null,
  answers: Pick<CustomFieldFormState, 'payload' | 'takeError'>,
): Promise<void> {
  const failed = table ? 'pos.till.table.open_failed' : 'restaurant.toast.open_order_failed';
  const goods = goodsToOrder(till);
  if (goods && askForPrice(till)) return Promise.resolve();
  return run(till, currentT().t(failed), async () => {
    if (!(await (goods ? agreesToOrder(till, table) : agreesToLeave(till)))) return;
    const note = goods ? await takeOffHold(till) : undefined;
    const place = table
      ? { table_id: table.id, guest_count: table.guest_count || Math.min(table.seats, 2) }
      : { order_type: 'takeaway' as const, guest_count: 1, note };
    const customer_id = till.getState().sale.customer?.id;
    const order = await till.host
      .call('restaurant.openOrder', { ...place, customer_id, custom_fields: answers.payload() })
      .catch((refusal) => {
        answers.takeError(refusal);
        throw refusal;
      });
    if (goods) {
      await addGoods(till, order, goods);
      changeSale(till, clearSale);
    } else discardCart(till);
    closeSheet(till);
    till.host.navigate(`/restaurant/orders/${order.id}`);
  });
}

/** The cart may be that of another guest, who pays at the counter. */
async function agreesToOrder(till: Till, table: Pick<FloorTable, 'name' | 'current_order_id'> | null) {
  if (!table?.current_order_id) return true;
  const { t } = currentT();
  return ask(till, {
    title: t('restaurant.open.title', { name: table.name }),
    message: withPracticeNote(till, t('pos.till.table.cart_goes_along')),
    confirmLabel: t('common.actions.continue'),
    tone: 'primary',
  });
}

/**
 * A held sale stays in the list until it is paid, and would be sold twice. Returns its reference, by which a guest who
 * ordered ahead is known.
 */
async function takeOffHold(till: Till): Promise<string | undefined> {
  await followLostHold(till);
  const { held } = till.getState().sale;
  if (!held) return undefined;
  await till.host.call('sales.deleteHeld', { id: held.id });
  changeSale(till, (sale) => ({ ...sale, held: null }));
  return held.reference;
}

/** An order keeps the price that the cashier typed only where the catalogue has none. */
const keepsPrice = ({ own_price, open_price, variant_id, product }: SaleLine) =>
  !own_price || (open_price && !variant_id && product?.selling_price === 0);

/** Null for an empty cart, and where an order would lose some of it: it keeps no discounts, scale prices or serial numbers. */
function goodsToOrder(till: Till): OrderedGoods | null {
  const { lines } = till.getState().sale;
  const isPlain = lines.every(
    (line) =>
      !line.discount_amount &&
      !line.discount_percent &&
      !line.scanned_code &&
      !line.serials?.length &&
      keepsPrice(line),
  );
  if (!isPlain || !isHeldUnasked(till)) return null;
  return lines.map(({ product_id, variant_id, quantity, modifiers, note, own_price, unit_price }) => ({
    product_id,
    variant_id,
    quantity,
    modifiers: [...(modifiers ?? [])],
    ...(own_price && { typed_price: unit_price }),
    note,
  }));
}

/** Leaves no empty takeaway behind where the menu has changed since the goods were rung up. Guests at a table stay there. */
async function addGoods({ host }: Till, { id, table_id }: OrderDetail, items: OrderedGoods): Promise<void> {
  try {
    await host.call('restaurant.addItems', { order_id: id, items });
  } catch (refusal) {
    if (!table_id)
      await host.call('restaurant.setStatus', { order_id: id, status: 'cancelled' }).catch(() => {});
    throw refusal;
  }
}
