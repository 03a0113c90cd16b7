import { shortCode } from '../../../shared/giftCards/giftCards.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import type { Tables } from '../../db/tables.ts';
import { notify } from '../notifications/notifications.ts';
import { moneyText } from '../settings/moneyText.ts';

/** SQL for which of the `gift_cards` were lately spent beyond their value. A computer that joins the business reads those of all years. */
export const OVERSPENT = `(balance < 0 AND last_used_at > DATE('now', '-30 days'))`;

type Overspent = Pick<Tables['gift_cards'], 'id' | 'code' | 'balance'> & { uuid: string; device_id: string };

/** Tills that work apart may each take the same card. Both sales stay, and people may know whom to ask for the rest. */
export function reportOverspent(ctx: ServiceContext, cardIds: readonly number[]): void {
  const cards = ctx.db.prepare<Overspent>(
    `SELECT id, uuid, code, balance, device_id FROM gift_cards WHERE id IN (SELECT value FROM json_each(?)) AND ${OVERSPENT}`,
  );
  for (const { id, uuid, code, balance, device_id } of cards.all(JSON.stringify(cardIds)))
    notify(ctx, {
      kind: 'gift_card_overspent',
      title: english('notifications.notice.card_overspent', {
        number: shortCode(code),
        amount: moneyText(ctx.db, -balance),
      }),
      body: english('notifications.notice.card_overspent_help'),
      level: 'warning',
      entity: 'gift_card',
      entity_id: id,
      dedupe_key: `card-overspent-${uuid}-${balance}`,
      push: isMadeHere(ctx, device_id),
    });
}
