/*
 * Reports how far the tills of the business have synced and asks them to sync again, both through
 * the same cloud client. The summary swallows errors, while the request lets them reach its
 * caller.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { TillSyncSummary } from './records.ts';

export function noticesClient({ cloud }: AppContext) {
  return cloud.serviceClient({ timeoutMs: 8000, override: 'ZVL_NOTICES_URL' });
}

/** Never fails: the sign-in screen asks too, and simply shows no hint. */
export async function tillSyncSummary(app: AppContext): Promise<TillSyncSummary | null> {
  try {
    const reply = await noticesClient(app)?.syncDevices();
    if (!reply) return null;
    const tills = reply.devices.filter(({ kind }) => kind === 'till');
    // Tills without a time drop out here, so three tills with two times give a `never_synced` of
    // 1.
    const times = tills.flatMap(({ last_synced_at }) => last_synced_at || []).sort();
    return {
      tills: tills.length,
      never_synced: tills.length - times.length,
      last_synced_at: times.at(-1) ?? null,
      sync_requested_at: reply.sync_requested_at ?? null,
    };
  } catch {
    return null;
  }
}

export function askTillsToSync(app: AppContext): Promise<unknown> {
  const client = noticesClient(app);
  // Thrown at once, not as a rejected promise.
  if (!client) throw new AppError('unavailable', msg('errors.sync.request_unavailable'), undefined, 503);
  return client.requestSync();
}
