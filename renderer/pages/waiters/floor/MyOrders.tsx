import { ReceiptText } from 'lucide-react';
import { elapsed, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useLive, useQuery } from '../../../core/queries.ts';
import { EmptyState, Loaded, pressCue, Spinner, StatusBadge } from '../../../kit/index.ts';
import { ReadyTag } from './MyTables.tsx';

export function MyOrders({ onOpen }: { onOpen: (orderId: number) => void }) {
  const { t } = useT();
  const query = useQuery('waiter.orders');
  useLive(query.revalidate, { everyMs: 30_000, onChange: false });
  return (
    <Loaded query={query} waiting={<Spinner />}>
      {(orders) => (
        <div className="waiter-list">
          {orders.length === 0 && <EmptyState icon={ReceiptText} title={t('restaurant.waiter.no_orders')} />}
          {orders.map((order) => (
            <button
              key={order.id}
              type="button"
              className="card waiter-row"
              {...pressCue}
              onClick={() => onOpen(order.id)}
            >
              <div>
                <strong>{order.table_name ?? t('restaurant.order_type.takeaway')}</strong>
                <small>{order.order_no}</small>
                <span>
                  <bdi>{elapsed(order.opened_at)}</bdi> · {money(order.subtotal)}
                </span>
              </div>
              <span className="waiter-row-end">
                <StatusBadge status={order.status} />
                <ReadyTag count={order.items_ready} />
              </span>
            </button>
          ))}
        </div>
      )}
    </Loaded>
  );
}
