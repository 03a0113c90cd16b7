/*
 * Refreshes the platform's configuration, saves this device's choice of platform, and tries out a
 * typed server address. Saving ends in the same refresh that can be asked for on its own, so both
 * answer with the resulting status. The connection test does not save the address, and turns a
 * failed request into a result.
 */
import { DEFAULT_BUSINESS_CHOICE } from '../../../shared/cloud/platform.ts';
import { isAllowedServiceUrl } from '../../../shared/cloud/serviceUrl.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { messageOr } from './platformConfig.ts';
import type { CloudAnswers, PlatformStatus } from './records.ts';

export async function refreshPlatform({ cloud }: AppContext): Promise<PlatformStatus> {
  await cloud.platformConfig.refresh();
  return cloud.platformStatus();
}

export function saveChoice(
  app: AppContext,
  choice: ChannelData<'platform.saveChoice'>,
): Promise<PlatformStatus> {
  // Read before the save replaces it, because the audit entry holds the old choice beside the new
  // one.
  const before = app.cloud.localPlatformChoice();
  app.db.transaction(() => {
    // Any mode but 'own' stores the shared default, so other fields sent with it are dropped.
    const saved = app.cloud.saveLocalPlatformChoice(choice.mode === 'own' ? choice : DEFAULT_BUSINESS_CHOICE);
    audit(app.serviceContext(), 'platform.choice_saved', 'settings', null, before, saved);
  });
  // The fetch reports the choice to the server, which passes it on to the other devices.
  return refreshPlatform(app);
}

/** A failed test is an answer, not a refusal. The typed address gets no token. */
export async function testConnection(
  { cloud }: AppContext,
  { url }: ChannelData<'platform.testConnection'>,
): Promise<CloudAnswers['platform.testConnection']> {
  // A refused address throws here, before a client is made for it.
  if (!isAllowedServiceUrl(url)) {
    throw new AppError('invalid_url', msg('errors.platform.use_https_address_http_only_server'));
  }
  const started = Date.now();
  try {
    await cloud.client(url, { token: null, timeoutMs: 10_000 }).health();
    return {
      ok: true,
      message: english('errors.stored.answered_in', { duration: String(Date.now() - started) }),
    };
  } catch (error) {
    return { ok: false, message: messageOr(error, english('errors.stored.server_not_reached')) };
  }
}
