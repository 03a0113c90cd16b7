/*
 * Writes one promotional message to many clients without holding the database for the whole run.
 * The clients are read in slices by rising id. Each slice is queued in one transaction, and the
 * till gets its turn before the next slice is read. One duplicate check and one scope serve the
 * whole run, and the final counts go to the audit log.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { assertLink } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { yieldToTill } from '../../../platform/checkpoints.ts';
import { audit } from '../../audit/audit.ts';
import { MAY_GET_OFFERS, onceForEachAddress } from '../../customers/unsentOffers.ts';
import { remindClient } from './send.ts';
import { seedReminderTemplates } from './templates.ts';

/** Clients for each transaction. The till is served in between. */
const SLICE = 200;

/** Sends a promotional message to the clients who haven't said no to offers. */
export async function broadcast(
  ctx: ServiceContext,
  { tier, customer_group_id, ...input }: ChannelData<'atelier.broadcast'>,
): Promise<{ recipients: number; queued: number }> {
  const user = requireUser(ctx);
  const message = input.message.trim();
  if (!message) throw invalid(msg('errors.fashion_reminders.write_message'));
  assertLink(ctx, 'customer_groups', customer_group_id, null, msg('errors.missing.customer_group'));
  seedReminderTemplates(ctx);

  const { conditions, params, where } = filters(
    'deleted_at IS NULL AND is_walk_in = 0 AND is_active = 1',
    `(phone <> '' OR whatsapp <> '' OR email <> '')`,
    MAY_GET_OFFERS,
  );
  if (tier) where('tier = ?', tier);
  if (customer_group_id) where('customer_group_id = ?', customer_group_id);
  // Each slice starts after the last id of the one before, so clients already handled are not read
  // again.
  const clientsAfter = ctx.db.prepare<Pick<Tables['customers'], 'id' | 'phone' | 'whatsapp' | 'email'>>(
    `SELECT id, phone, whatsapp, email FROM customers WHERE id > ? AND ${conditions.join(' AND ')} ORDER BY id LIMIT ${SLICE}`,
  );

  // The time in milliseconds, in base 36. All messages of this run share it, while a later
  // broadcast gets a scope of its own and can reach the same clients again.
  const stamp = Date.now().toString(36);
  // Made once outside the loop, because two records with the same address may fall into different
  // slices.
  const isFirst = onceForEachAddress();
  const result = { recipients: 0, queued: 0 };
  let clients = clientsAfter.all(0, ...params);
  while (clients.length > 0) {
    const told = clients.filter(({ phone, whatsapp, email }) => isFirst(phone, whatsapp, email));
    result.recipients += told.length;
    result.queued += ctx.db.transaction(() =>
      told.reduce(
        (sum, { id }) => sum + remindClient(ctx, 'promotion', id, { message }, `promo:${stamp}`),
        0,
      ),
    );
    // Waits only after the slice has been committed, so no transaction is open while the till
    // works.
    await yieldToTill(ctx);
    clients = clientsAfter.all(clients.at(-1)!.id, ...params);
  }
  audit(ctx, 'atelier.broadcast', 'customer', null, null, { ...result, by: user.id });
  return result;
}
