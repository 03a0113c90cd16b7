import type { NamedOrder } from '../../../main/services/restaurant/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { StatusTone } from '../../../shared/statuses.ts';
import { titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';

/** Where an order is: its table, or else the word for its type. */
export function orderPlace({ tk }: Translator, order: Pick<NamedOrder, 'table_name' | 'order_type'>): string {
  return (
    order.table_name ??
    tk(`restaurant.order_type.${order.order_type}`, undefined, titleCase(order.order_type))
  );
}

/** What tells one bill of a table from the others. */
export function billName(order: Pick<NamedOrder, 'customer_name' | 'note' | 'order_no'>): string {
  return order.customer_name || order.note || order.order_no;
}

export function statusLabel({ tk }: Translator, status: string): string {
  return tk(`restaurant.status.${status}`, undefined, titleCase(status));
}

const TONES = new Map<string, StatusTone>([
  ['new', 'info'],
  ['open', 'info'],
  ['sent', 'warn'],
  ['preparing', 'warn'],
  ['ready', 'ok'],
  ['served', 'ok'],
  ['billing', 'info'],
  ['cancelled', 'bad'],
]);

/** For an order or a line. Here "sent" is waiting, not done as it is for a message. */
export function OrderStatusBadge({ status }: { status: string }) {
  return <Badge tone={TONES.get(status)}>{statusLabel(useT(), status)}</Badge>;
}
