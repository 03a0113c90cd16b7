import type { NamedOrder } from '../../../main/services/restaurant/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { titleCase } from '../../core/formatting.ts';
import { storedText } from '../../core/refusals.ts';

/** Where an order is: its table, or else the word for its type. */
export function orderPlace({ tk }: Translator, order: Pick<NamedOrder, 'table_name' | 'order_type'>): string {
  return (
    order.table_name ??
    tk(`restaurant.order_type.${order.order_type}`, undefined, titleCase(order.order_type))
  );
}

/** What tells one bill of a table from the others. */
export function billName(order: Pick<NamedOrder, 'customer_name' | 'note' | 'order_no'>): string {
  return order.customer_name || (order.note ? storedText(order.note) : order.order_no);
}
