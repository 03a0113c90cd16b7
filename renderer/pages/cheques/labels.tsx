/*
 * Holds the wording and colours that the cheque screens share: the status badge, the label for the
 * other party and the choices of ledger account.
 */
import type { Cheque, LedgerChoice } from '../../../main/services/banking/records.ts';
import type { ChequeStatus } from '../../../shared/expenses/statuses.ts';
import type { AccountType } from '../../../shared/ledger/accounts.ts';
import type { StatusTone } from '../../../shared/statuses.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';

/**
 * Typed as a full record, so a new cheque status won't compile until it has a tone.
 */
const STATUS_TONE: Record<ChequeStatus, StatusTone> = {
  pending: 'warn',
  deposited: 'info',
  cleared: 'ok',
  bounced: 'bad',
  cancelled: 'neutral',
};

/**
 * A voided payment outranks the status: a cleared cheque whose payment was voided shows the void
 * badge, not the cleared one.
 */
export function ChequeBadge({ cheque: { status, payment_voided } }: { cheque: Cheque }) {
  const { t } = useT();
  if (payment_voided) return <Badge tone="bad">{t('sales.payments.void.done')}</Badge>;
  return <Badge tone={STATUS_TONE[status]}>{t(`trades.cheques.status.${status}`)}</Badge>;
}

export const PARTY_LABEL = { received: 'trades.cheques.from', issued: 'trades.cheques.to' } as const;

/** The accounts of these types. While they can't be read, the only choice is the code that is already set. */
export function ledgerOptions(
  accounts: readonly LedgerChoice[] | null,
  types: readonly AccountType[],
  current: string,
) {
  if (!accounts) return [{ value: current, label: current }];
  // An empty list of accounts isn't null and gives no choices at all. The current code isn't added
  // here, so it is offered just if its account has one of the types.
  return accounts
    .filter(({ type }) => types.includes(type))
    .map(({ code, name }) => ({ value: code, label: `${code} · ${name}` }));
}
