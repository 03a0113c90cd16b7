import type { OrderDetail } from '../../../../main/services/restaurant/records.ts';
import { lineName } from '../../../../shared/restaurant/tableOrder.ts';
import { call } from '../../../core/calls.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import { useConfirm, useToast } from '../../../kit/index.ts';

/** Held dishes, such as the next course, stay as they are. */
const NOT_READY = ['sent', 'preparing'];

/** "Served" ends all that was sent, so a served drink must not silently take the food off the kitchen's display. */
export function useServe(): (order: Pick<OrderDetail, 'id' | 'items'>) => Promise<void> {
  const { t } = useT();
  const { push } = useToast();
  const confirm = useConfirm();
  return async ({ id, items }) => {
    const waiting = items.filter((line) => NOT_READY.includes(line.status));
    const count = waiting.length;
    // A bar that has only a printer never says that its drinks are ready: the waiter sees whether there is food among them.
    const dishes = waiting.map((line) => `${number(line.quantity)}× ${lineName(line, storedText)}`);
    const question = {
      title: t('restaurant.waiter.serve_all.title'),
      message: [t('restaurant.waiter.serve_all.message', { count }), ...dishes].join('\n'),
      confirmLabel: t('restaurant.waiter.serve_all.confirm'),
    };
    if (count > 0 && !(await confirm(question))) return;
    await call('waiter.setStep', { order_id: id, step: 'delivered' });
    push({ title: t('restaurant.waiter.step_done.delivered'), level: 'success' });
  };
}
