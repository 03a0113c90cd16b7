import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';

/** The customers who haven't said no to offers. Those who were never asked are among them. */
export const MAY_GET_OFFERS = '(marketing_consent = 1 OR marketing_consent_at IS NULL)';

/** For a customer who wants no more offers: those that wait, and those that failed and could be sent again. */
export function dropUnsentOffers(
  ctx: Pick<ServiceContext, 'db'>,
  { id, uuid }: Pick<Tables['customers'], 'id' | 'uuid'>,
): void {
  ctx.db
    .prepare(
      `DELETE FROM notification_outbox WHERE status IN ('queued', 'failed') AND (
         source = 'crm_campaign' AND dedupe_key LIKE 'crm:%:' || ?
         OR source = 'reminder.promotion' AND source_id LIKE 'promo:%:' || ?)`,
    )
    .run(uuid, String(id));
}
