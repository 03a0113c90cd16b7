/*
 * Stores a customer's answer about marketing together with its audit entry, and on a refusal also
 * drops offers still waiting, all in one transaction.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { dropRefusedOffers } from '../customers/unsentOffers.ts';

/** Records the customer's answer and its time, also when it repeats the last one. */
export function setConsent(
  ctx: ServiceContext,
  { customer_id, consent }: ChannelData<'crm.setConsent'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const customer = requireRow(ctx, 'customers', customer_id, msg('errors.missing.customer'));
    updateRow(ctx, 'customers', customer_id, { marketing_consent: consent, marketing_consent_at: now() });
    // Messages already queued need this step, because `sendCampaign` looks at consent only while
    // it chooses recipients.
    if (!consent) dropRefusedOffers(ctx, customer);
    audit(ctx, consent ? 'crm.consent_given' : 'crm.consent_withdrawn', 'customer', customer_id);
  });
}
