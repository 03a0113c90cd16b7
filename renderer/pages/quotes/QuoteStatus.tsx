/*
 * Shows a quote's effective status as a coloured badge, with a second badge while money is owed on
 * its sale.
 */
import type { Invoice } from '../../../main/services/quotes/records.ts';
import type { QuoteStatus as Status } from '../../../shared/quotes/quotes.ts';
import type { StatusTone } from '../../../shared/statuses.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge, Row } from '../../kit/index.ts';

/**
 * Typed as a Record over the statuses, so a new status does not compile until it has a tone.
 */
const TONE: Record<Status, StatusTone> = {
  draft: 'neutral',
  sent: 'info',
  fulfilled: 'ok',
  cancelled: 'bad',
  expired: 'warn',
};

/** The quote's status, and what is still owed on the sale that it became. */
export function QuoteStatus({ quote: { effective_status: status, sale_balance_due } }: { quote: Invoice }) {
  const { t } = useT();
  // A missing balance counts as 0, and so gives no second badge.
  const owed = sale_balance_due ?? 0;
  return (
    <Row gap="xs">
      <Badge tone={TONE[status]}>{t(`sales.invoices.status.${status}`)}</Badge>
      {owed > 0 && <Badge tone="warn">{t('sales.invoices.balance_due', { amount: money(owed) })}</Badge>}
    </Row>
  );
}
