/*
 * Lets a till that is already set up answer new computers that want the business's database. A
 * background loop fetches the waiting requests, and each one is claimed, checked against the local
 * users, and then refused or answered with a sealed copy. Refusals and answers both go to the
 * audit trail, and an answer is also announced on the tills.
 */
import { join } from 'node:path';

import { english } from '../../../../shared/i18n/english.ts';
import { hasPermission } from '../../../../shared/permissions/hasPermission.ts';
import type { AppContext } from '../../../host/context.ts';
import { loopJob } from '../../../platform/backgroundJobs.ts';
import { audit } from '../../audit/audit.ts';
import type { ApiClient } from '../../cloud/apiClient.ts';
import { ApiError } from '../../cloud/apiError.ts';
import type { JoinRefusal, PendingJoin } from '../../cloud/wire.ts';
import { buildSessionUser } from '../../users/sessionUser.ts';
import { withTransferFolder } from '../transfer.ts';
import { JOIN_TIMEOUT_MS } from './businessJoin.ts';
import { sealForJoin } from './sealing.ts';

export const joinResponderJob = loopJob(
  'Answering new computers',
  { first: 5000, every: 30_000 },
  answerJoinRequests,
);

/** Answers the computers that ask to join the business, and tells how many got a copy of the database. */
export async function answerJoinRequests(app: AppContext): Promise<number> {
  const client = app.cloud.serviceClient({ timeoutMs: JOIN_TIMEOUT_MS });
  // Without a service client, before setup is finished or with the sync module off, the pass ends
  // without a request to the service.
  if (!client || !app.settings().onboarded || !app.modules().sync) return 0;
  let sent = 0;
  try {
    const { joins = [] } = await client.pendingJoins();
    // Requests are handled one at a time. An `ApiError` from one ends the pass, but copies already
    // sent still count.
    for (const ask of joins) if (await answer(app, client, ask)) sent += 1;
  } catch (error) {
    // Being offline is ordinary, and the next pass sees the same requests. The loop logs anything else.
    if (!(error instanceof ApiError)) throw error;
  }
  return sent;
}

async function answer(app: AppContext, client: ApiClient, ask: PendingJoin): Promise<boolean> {
  try {
    // Claiming comes before any other work, so that two tills polling at once do not both answer.
    // Any error here, a lost connection included, leaves the request alone.
    await client.claimJoin(ask.uuid);
  } catch {
    // Another till took it, or it is gone.
    return false;
  }
  const who = { device: ask.device_name ?? '', person: ask.user_name ?? '' };
  const refusal = refusalFor(app, ask);
  if (refusal) {
    // Sent before the audit entry, so a refusal that did not get through is not recorded as made.
    await client.refuseJoin(ask.uuid, refusal);
    audit(app.serviceContext(), 'device.join_refused', 'device', null, null, {
      ...who,
      reason: refusal.refusal_code,
    });
    return false;
  }

  const { host } = app.cloud;
  await withTransferFolder(host, async (folder) => {
    const copy = join(folder, 'copy.sqlite');
    await app.db.backupTo(copy);
    // Awaited inside the callback because the upload reads the sealed file from the transfer
    // folder. If it fails, the audit entry and the notification below are skipped.
    await client.answerJoin(ask.uuid, await sealForJoin(copy, join(folder, 'copy.zrvlbk'), ask));
  });
  audit(app.serviceContext(), 'device.join_answered', 'device', null, null, who);
  host.log.info(`Sent the books to ${who.device || 'a new computer'} for ${who.person || 'staff'}`);
  app.broadcast('event.notification', {
    kind: 'device',
    title: english('errors.join.sent_title'),
    body: english('errors.join.sent_body', who),
    level: 'info',
  });
  return true;
}

/** The cloud service checked the password; whether the person may add a computer is for this till to say. */
function refusalFor(app: AppContext, { user_uuid }: PendingJoin): JoinRefusal | null {
  const business = app.settings().business_name;
  // A deleted user is not found and is refused as unknown, while an inactive one gets a refusal of
  // its own.
  const user = app.db
    .prepare<{ id: number; is_active: number }>(
      'SELECT id, is_active FROM users WHERE uuid = ? AND deleted_at IS NULL',
    )
    .get(user_uuid);
  if (!user) return { refusal_code: 'unknown_person', message: english('errors.join.unknown_person') };
  if (!user.is_active) {
    return { refusal_code: 'inactive_person', message: english('errors.join.inactive_person', { business }) };
  }
  // Works out the rights as for a signed-in user, from this till's database and not from anything
  // in the request.
  const { permissions, is_super_admin } = buildSessionUser(app.db, user.id);
  if (hasPermission(permissions, 'settings.manage', is_super_admin)) return null;
  return { refusal_code: 'not_allowed', message: english('errors.join.not_allowed', { business }) };
}
