import { setImmediate } from 'node:timers/promises';

import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import type { SendResult } from './records.ts';
import { sendReminderNow } from './reminders.ts';
import { sendStatement } from './statements.ts';

/**
 * Queues a message to each customer, in a transaction of its own. A customer who can't be sent one is skipped with
 * the reason. An id that names nobody refuses the request before anything is queued.
 */
export async function sendByHand(
  ctx: ServiceContext,
  { ids, what, channel }: ChannelData<'receivables.send'>,
): Promise<SendResult> {
  const t = documentTranslator(ctx.db);
  const result: SendResult = { queued: 0, skipped: [] };
  for (const { id, name } of ids.map((id) => storedCustomer(ctx, id))) {
    try {
      const queued =
        what === 'statement' ? sendStatement(ctx, id, channel) : sendReminderNow(ctx, t, id, channel);
      if (queued) result.queued += 1;
    } catch (error) {
      if (!(error instanceof AppError)) throw error;
      result.skipped.push({ id, name, message: error.message, key: error.key, params: error.params });
    }
    // Each commit waits for the disk, so let the till in between.
    await setImmediate();
  }
  const summary = { channel, queued: result.queued, skipped: result.skipped.length };
  audit(ctx, `customer.${what}_sent`, 'customer', ids.length === 1 ? ids[0] : null, null, summary);
  return result;
}
