/*
 * Lists the open orders of one table in a modal, so that one of them can be picked or a further
 * one started. The rows come from a query, while the count in the title comes from the table
 * record passed in, so the two can differ. Picking a tile and adding a bill both end in onOpen
 * with an order id, and the caller decides what follows.
 */
import { Plus } from 'lucide-react';
import type { FloorTable } from '../../../../main/services/restaurant/records.ts';
import { dotted, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Button, ChoiceTile, ChoiceTiles, Loaded, Modal, Notice, useAttempt } from '../../../kit/index.ts';
import { billName } from '../labels.ts';
import { openSeparateOrder } from '../order/openSeparateOrder.ts';

type Props = { table: FloorTable; onOpen: (orderId: number) => void; onClose: () => void };

/** The live orders of a table that has several. */
export function TableBills({ table, onOpen, onClose }: Props) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // Asks for live orders of this table only, and for 50 of them at most.
  const bills = useQuery('restaurant.orders', { open: true, table_id: table.id, pageSize: 50 });
  // The order has to exist before onOpen can name it, so its creation is awaited first. If it
  // fails, onOpen is not reached and the modal stays as it is.
  const addBill = () =>
    attempt(async () => onOpen((await openSeparateOrder(table.id)).id), {
      failed: t('restaurant.toast.open_order_failed'),
    });
  return (
    <Modal
      title={t('restaurant.bills.title', {
        table: table.name || t('restaurant.bills.default_table'),
        count: table.open_orders,
      })}
      description={t('restaurant.bills.description')}
      onClose={onClose}
      footer={
        <Button type="button" icon={Plus} loading={busy} onClick={addBill}>
          {t('restaurant.order.separate')}
        </Button>
      }
    >
      <Loaded query={bills}>
        {({ rows }) =>
          // A waiter who is held to their own tables gets no bills of a colleague's.
          rows.length === 0 && table.open_orders > 0 ? (
            <Notice>{t('errors.waiters.not_your_table')}</Notice>
          ) : (
            <ChoiceTiles least={220}>
              {rows.map((bill) => (
                <ChoiceTile key={bill.id} label={billName(bill)} onClick={() => onOpen(bill.id)}>
                  <small>{dotted(bill.order_no, t('common.items', { count: bill.item_count }))}</small>
                  <span className="num">{money(bill.subtotal)}</span>
                </ChoiceTile>
              ))}
            </ChoiceTiles>
          )
        }
      </Loaded>
    </Modal>
  );
}
