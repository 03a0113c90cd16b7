/*
 * Turns the cards of one batch into queued emails or text messages that carry each card's code.
 * Shop name, amount and translator are read once before the loop, as they are the same for the
 * whole batch. Each card is then passed over, counted as refused or unreachable, or handed to the
 * outbox, and the counts go back to the caller.
 */
import { recipientFor } from '../../../shared/customers/contact.ts';
import type { CardKind } from '../../../shared/giftCards/giftCards.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import { queueMessage } from '../messages/outbox.ts';
import { moneyText } from '../settings/moneyText.ts';
import { getSettings } from '../settings/settings.ts';

export type Holder = Pick<Tables['customers'], 'id' | 'name' | 'email' | 'phone'> & { may_be_told: 0 | 1 };

/** Queues a message with their code to each holder who may be told and has a usable address, in the document language. */
export function notifyHolders(
  ctx: ServiceContext,
  channel: 'email' | 'sms',
  batch: { batch_no: string; kind: CardKind; amount: number; expires_at: string | null },
  cards: readonly { id: number; code: string; holder: Holder | null }[],
): { notified: number; unreachable: number; refused: number } {
  const { t } = documentTranslator(ctx.db);
  const shop = getSettings(ctx.db).business_name;
  const amount = moneyText(ctx.db, batch.amount);
  const { kind, expires_at: expires } = batch;
  const counts = { notified: 0, unreachable: 0, refused: 0 };
  for (const { id, code, holder } of cards) {
    if (!holder) continue;
    // Consent is tested before the address, so a holder who refuses and also has no address counts
    // as refused only.
    if (!holder.may_be_told) {
      counts.refused += 1;
      continue;
    }
    const recipient = recipientFor(holder, channel);
    if (!recipient) {
      counts.unreachable += 1;
      continue;
    }
    const words = { name: holder.name, shop, code, amount, kind };
    const queued = queueMessage(ctx, {
      channel,
      recipient,
      customer_id: holder.id,
      subject: channel === 'email' ? t('sales.gift_cards.batch.message_subject', words) : null,
      body: expires
        ? t('sales.gift_cards.batch.message_body_expires', { ...words, expires })
        : t('sales.gift_cards.batch.message_body', words),
      dedupe_key: `giftcard-batch:${batch.batch_no}:${id}`,
      source: 'giftcard.batch',
      source_id: id,
    });
    // A null from the outbox adds to none of the counts, so they can sum to less than the cards
    // that have a holder.
    if (queued !== null) counts.notified += 1;
  }
  return counts;
}
