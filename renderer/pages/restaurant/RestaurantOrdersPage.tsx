/*
 * Lists the restaurant's orders and shows one of them in a drawer over the list. The order's id is
 * part of the route, so opening a row, switching orders in the drawer and closing it are all
 * navigations through `show`. The filter values go into the paged query, and its rows also feed
 * the custom columns that follow the fixed ones.
 */
import { ClipboardList } from 'lucide-react';
import { useLocation, useNavigate, useParams } from 'react-router';
import { useT } from '../../core/language.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { OrderStatusBadge } from '../../features/orderStatus/index.ts';
import { Page } from '../../features/page/index.ts';
import { filter, List, useFilters, usePages } from '../../kit/index.ts';
import { orderPlace } from './labels.ts';
import { OrderDrawer } from './order/OrderDrawer.tsx';

export default function RestaurantOrdersPage() {
  const translator = useT();
  const { t } = translator;
  const navigate = useNavigate();
  const { search } = useLocation();
  // A missing id or one that isn't a number gives NaN, and both NaN and 0 become null, which
  // leaves the drawer closed.
  const openId = Number(useParams().id) || null;
  const filters = useFilters({
    open: filter.toggle({ label: t('restaurant.orders.open_only'), initial: true }),
  });
  const orders = usePages('restaurant-orders', 'restaurant.orders', filters.values);
  const customColumns = useCustomColumns('restaurant_orders', orders.rows);
  // With an id of 12 this leads to /restaurant/orders/12, and without one back to the list. The
  // search part is carried along. Replacing the history entry means that Back leaves the page
  // instead of stepping through each order that was opened.
  const show = (id?: number) =>
    navigate(`/restaurant/orders${id ? `/${id}` : ''}${search}`, { replace: true });

  return (
    <Page title={t('restaurant.orders.title')} description={t('restaurant.orders.description')}>
      <List
        {...orders}
        label={t('restaurant.orders.title')}
        // Switching the chip off shows more, so an empty list is never the filter's doing.
        filters={{ ...filters, active: false }}
        onOpen={(order) => show(order.id)}
        empty={{
          icon: ClipboardList,
          title: t('restaurant.orders.empty_title'),
          message: t(filters.values.open ? 'restaurant.orders.empty_open' : 'restaurant.orders.empty_all'),
        }}
        columns={[
          { title: t('restaurant.orders.col.order'), field: 'order_no', as: 'code' },
          {
            title: t('restaurant.orders.col.table'),
            field: 'table_name',
            cell: (order) => orderPlace(translator, order),
            phone: 'bare',
          },
          { title: t('restaurant.orders.col.waiter'), field: 'waiter_name' },
          { title: t('restaurant.orders.col.opened'), field: 'opened_at', as: 'dateTime' },
          { title: t('restaurant.orders.col.items'), field: 'item_count', as: 'number' },
          { title: t('restaurant.orders.col.value'), field: 'subtotal', as: 'money', phone: 'end' },
          {
            title: t('restaurant.orders.col.status'),
            field: 'status',
            cell: (order) => <OrderStatusBadge status={order.status} />,
            phone: 'bare',
          },
          ...customColumns,
        ]}
      />
      {openId && <OrderDrawer orderId={openId} onSwitch={show} onClose={() => show()} />}
    </Page>
  );
}
