/*
 * Lists the waiter's orders with their age, amount, status and ready items. Orders come from a
 * query of its own, tables from the parent, and the two are matched to find out what a tap opens.
 * A row without a match stays readable but disabled.
 */
import { ReceiptText } from 'lucide-react';
import type { WaiterTable } from '../../../../main/services/waiters/records.ts';
import { elapsed, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useLive, useQuery } from '../../../core/queries.ts';
import { OrderStatusBadge } from '../../../features/orderStatus/index.ts';
import { EmptyState, Loaded, pressCue, Spinner } from '../../../kit/index.ts';
import { ReadyTag } from './MyTables.tsx';

/**
 * The tables decide which rows can be pressed, so they should be the same ones that the parent can
 * open.
 */
type Props = { tables: readonly WaiterTable[]; onOpen: (table: WaiterTable) => void };

/** An order opens through its table, so a takeaway and a table's further bills can only be read here. */
export function MyOrders({ tables, onOpen }: Props) {
  const { t } = useT();
  const query = useQuery('waiter.orders');
  // Asks again every 30 seconds, so that status and ready counts move on while the list stays
  // open.
  useLive(query.revalidate, { everyMs: 30_000, onChange: false });
  return (
    <Loaded query={query} waiting={<Spinner />}>
      {(orders) => (
        <div className="waiter-list">
          {orders.length === 0 && <EmptyState icon={ReceiptText} title={t('restaurant.waiter.no_orders')} />}
          {orders.map((order) => {
            // Matched by the table's order_id and not by its name, since a table holds one
            // order_id at a time. If a table has bills 41 and 42 and points to 41, the row of 41
            // opens it and 42 stays disabled.
            const table = tables.find(({ order_id }) => order_id === order.id);
            return (
              <button
                key={order.id}
                type="button"
                className="card waiter-row"
                {...pressCue}
                disabled={!table}
                onClick={() => table && onOpen(table)}
              >
                <div>
                  <strong>{order.table_name ?? t('restaurant.order_type.takeaway')}</strong>
                  <small>{order.order_no}</small>
                  <span>
                    <bdi>{elapsed(order.opened_at)}</bdi> · {money(order.subtotal)}
                  </span>
                </div>
                <span className="waiter-row-end">
                  <OrderStatusBadge status={order.status} />
                  <ReadyTag count={order.items_ready} />
                </span>
              </button>
            );
          })}
        </div>
      )}
    </Loaded>
  );
}
