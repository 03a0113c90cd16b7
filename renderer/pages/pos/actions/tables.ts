import type { FloorTable } from '../../../../main/services/restaurant/records.ts';
import { currentT } from '../../../core/language.ts';
import type { CustomFieldFormState } from '../../../features/customFields/index.ts';
import { agreesToLeave, discardCart } from './cart.ts';
import { closeSheet, run, type Till } from './till.ts';

/** Leaves the till for a new takeaway, or for a table's order, which is started if the table is free. A refusal leaves the cart as it was. */
export function openOrder(
  till: Till,
  table: Pick<FloorTable, 'id' | 'seats' | 'guest_count'> | null,
  answers: Pick<CustomFieldFormState, 'payload' | 'takeError'>,
): Promise<void> {
  const failed = table ? 'pos.till.table.open_failed' : 'restaurant.toast.open_order_failed';
  return run(till, currentT().t(failed), async () => {
    if (!(await agreesToLeave(till))) return;
    const place = table
      ? { table_id: table.id, guest_count: table.guest_count || Math.min(table.seats, 2) }
      : { order_type: 'takeaway' as const, guest_count: 1 };
    const order = await till.host
      .call('restaurant.openOrder', { ...place, custom_fields: answers.payload() })
      .catch((refusal) => {
        answers.takeError(refusal);
        throw refusal;
      });
    discardCart(till);
    closeSheet(till);
    till.host.navigate(`/restaurant/orders/${order.id}`);
  });
}
