/*
 * Turns a sale's payment state into a coloured, translated badge, and works out that state for
 * callers that hold only the sale.
 */
import { type PaymentState, paymentStatus } from '../../../shared/receivables/credit.ts';
import { today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';

/** In the order in which filters offer them. */
export const PAYMENT_STATUSES = ['unpaid', 'part_paid', 'overdue', 'paid'] as const;

/**
 * The badge looks its tone up without a fallback, so a new status needs an entry here.
 */
const TONES = { paid: 'ok', overdue: 'bad', part_paid: 'warn', unpaid: 'info' } as const;

/** A sale's payment status today. */
export function saleStatus(sale: Parameters<typeof paymentStatus>[0]): PaymentState {
  return paymentStatus(sale, today());
}

export function PaymentStatusBadge({ status }: { status: PaymentState }) {
  const { t } = useT();
  return <Badge tone={TONES[status]}>{t(`sales.payment_status.${status}`)}</Badge>;
}
