import type { Translator } from '../../../shared/i18n/translator.ts';
import type { StatusTone } from '../../../shared/statuses.ts';
import { titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';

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
