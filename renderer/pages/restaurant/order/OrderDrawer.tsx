/*
 * Shows one restaurant order in a drawer, with the menu beside its bill. The order comes from
 * `useOrder`, and edits to the dishes go through the `change` function that it returns, which
 * takes a request to make and a message for when it fails. A dish picked in the menu, or repeated
 * from a line of the bill, ends in `add`, which either raises the quantity of a line that is alike
 * or adds a new one. The parent owns the order id, so moving to a sibling bill only reports the
 * other id through `onSwitch`.
 */
import type { OrderDetail, OrderedDish } from '../../../../main/services/restaurant/records.ts';
import { isMeasured } from '../../../../shared/quantity.ts';
import { isLiveStatus } from '../../../../shared/restaurant/statuses.ts';
import { call } from '../../../core/calls.ts';
import { dotted, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import { CustomFieldsPanel } from '../../../features/customFields/index.ts';
import { useModifierMenu } from '../../../features/modifiers/index.ts';
import { OrderStatusBadge } from '../../../features/orderStatus/index.ts';
import { useRecordTitle } from '../../../features/page/index.ts';
import { Chip, ChipRow, Drawer, ErrorState, TableSkeleton } from '../../../kit/index.ts';
import { billName, orderPlace } from '../labels.ts';
import { OrderActions } from './OrderActions.tsx';
import { OrderLines } from './OrderLines.tsx';
import { type NewItem, OrderMenu } from './OrderMenu.tsx';
import { useOrder } from './useOrder.ts';
import './order.css';

type Props = { orderId: number; onSwitch: (orderId: number) => void; onClose: () => void };

/**
 * Empty values count as absent here, so an item with `modifiers: []` and `note: ''` is still
 * plain. A course of 1 is not: an item that names its course skips the merge in `add` and gets a
 * line of its own, even though a line has to be on course 1 to be merged into.
 */
const isPlain = ({ modifiers, note, course, seat }: NewItem) =>
  !modifiers?.length && !note && !course && !seat;

/** The next catch of the day may cost something else. */
const isAlike = (line: OrderedDish, { product_id, variant_id, typed_price = line.unit_price }: NewItem) =>
  line.product_id === product_id &&
  (line.variant_id ?? null) === (variant_id ?? null) &&
  line.unit_price === typed_price &&
  !line.share_label &&
  !line.modifiers_json &&
  !line.note &&
  !line.seat &&
  line.course === 1 &&
  !isMeasured(line);

/** The menu beside one order. Switching to another bill keeps the menu's search and category. */
export function OrderDrawer({ orderId, onSwitch, onClose }: Props) {
  const translator = useT();
  const { t } = translator;
  // `order` is null until it has loaded, and the drawer is already drawn by then, so whatever
  // reads it below has to allow for that.
  const { query, order, change, changed } = useOrder(orderId);
  useRecordTitle(orderId, order?.order_no);
  // One set of options serves both halves: the menu waits for it before it offers dishes, and the
  // bill looks up the groups of its lines in it.
  const options = useModifierMenu(true);

  // Only a line that is still `new` can grow, since the others have moved on from that state. An
  // item without a typed price is compared with the line's own unit price, so price then rules
  // nothing out; a typed price has to match exactly. A missing variant and a null one count as the
  // same.
  const add = (item: NewItem) =>
    change((latest) => {
      // Two drinks that are touched one after the other are two of a kind, for which there may be an offer.
      const same = isPlain(item) && latest.items.find((line) => line.status === 'new' && isAlike(line, item));
      // `restaurant.updateItem` takes the full quantity, not a difference: a line of 2 and an item
      // of 1 send 3. The sum starts from the line found in `latest`, not from the order on the
      // screen, which may be behind after quick touches.
      return same
        ? call('restaurant.updateItem', { item_id: same.id, quantity: same.quantity + item.quantity })
        : call('restaurant.addItems', { order_id: orderId, items: [item] });
    }, t('restaurant.toast.add_item_failed'));

  // The keys on the actions and the lines drop their local state, such as an open dialog, when
  // another bill is shown. The menu has no key and so keeps its own. It is disabled only once an
  // order has loaded that is no longer live, not while the order is null.
  return (
    <Drawer
      width="min(1180px, 100vw)"
      title={
        order
          ? t('restaurant.order.title', { place: orderPlace(translator, order), order_no: order.order_no })
          : t('restaurant.order.heading')
      }
      onClose={onClose}
      footer={order && <OrderActions key={order.id} {...{ order, change, changed }} onSwitch={onSwitch} />}
    >
      {query.error ? (
        <ErrorState message={query.error} onRetry={query.refresh} />
      ) : (
        <div className="table-order">
          <OrderMenu options={options} disabled={order !== null && !isLiveStatus(order.status)} onAdd={add} />
          {order ? (
            <section className="order-bill">
              <SiblingBills order={order} onSwitch={onSwitch} />
              <header>
                <h3>{t('restaurant.order.heading')}</h3>
                <OrderStatusBadge status={order.status} />
                <p>
                  {dotted(
                    // A bill that was split off has none: the party is counted on its first bill.
                    order.guest_count > 0 && t('restaurant.guests', { count: order.guest_count }),
                    order.waiter_name,
                    // Whose takeaway it is.
                    order.customer_name,
                    !order.table_id && order.note && storedText(order.note),
                  )}
                </p>
              </header>
              <div className="order-scroll">
                <OrderLines
                  key={order.id}
                  order={order}
                  groupsFor={options.groupsFor}
                  change={change}
                  onAdd={add}
                />
                <CustomFieldsPanel
                  module="restaurant_orders"
                  recordKey={order.uuid}
                  refreshKey={order.updated_at}
                  editable={isLiveStatus(order.status)}
                  save={(custom_fields) =>
                    call('restaurant.saveOrderDetails', { order_id: orderId, custom_fields })
                  }
                />
              </div>
              <p className="order-subtotal">
                {t('restaurant.order.subtotal')}
                <strong className="num">{money(order.subtotal)}</strong>
              </p>
            </section>
          ) : (
            <TableSkeleton cols={3} />
          )}
        </div>
      )}
    </Drawer>
  );
}

/**
 * The open bill is drawn from `order` itself as the pressed chip, without a click handler, so
 * `siblings` has to hold only the other bills or this one would appear twice. A bill without
 * siblings gets no row at all.
 */
function SiblingBills({ order, onSwitch }: { order: OrderDetail; onSwitch: Props['onSwitch'] }) {
  const { t } = useT();
  if (order.siblings.length === 0) return null;
  return (
    <ChipRow aria-label={t('restaurant.order.bills_nav')}>
      <Chip pressed>{dotted(order.order_no, money(order.subtotal))}</Chip>
      {order.siblings.map((bill) => (
        <Chip key={bill.id} pressed={false} onClick={() => onSwitch(bill.id)}>
          {dotted(billName(bill), money(bill.subtotal))}
        </Chip>
      ))}
    </ChipRow>
  );
}
