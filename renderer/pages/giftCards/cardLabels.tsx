/*
 * Turns a card's kind, status and holder group into translated words, the first two inside
 * coloured badges. The translation keys are built from the value itself, so a new kind or status
 * needs its own entry in the translations.
 */
import type { CardStatus } from '../../../main/services/giftCards/records.ts';
import type { CardKind } from '../../../shared/giftCards/giftCards.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { statusTone } from '../../../shared/statuses.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';

export function KindBadge({ kind }: { kind: CardKind }) {
  const { t } = useT();
  return (
    <Badge tone={kind === 'voucher' ? 'warn' : 'info'}>{t(`sales.gift_cards.kind_label.${kind}`)}</Badge>
  );
}

export function CardStatusBadge({ status }: { status: CardStatus }) {
  const { t } = useT();
  return <Badge tone={statusTone(status)}>{t(`sales.gift_cards.status.${status}`)}</Badge>;
}

/** Who may spend a card that names no customer. */
export function groupOrAnyone({ t }: Translator, group: string | null): string {
  // An empty name counts as no group, just as null does.
  return group ? t('sales.gift_cards.holder.group_members', { group }) : t('sales.gift_cards.holder.anyone');
}
