import type { ErrorCode } from '../../../shared/errorCodes.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { handle } from '../../ipc/registry.ts';
import { audit } from '../audit/audit.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { ApiError } from '../cloud/apiError.ts';

/** A key's secret passes through to the screen once. It must never reach the audit trail or the log. */
export function registerApiKeyHandlers(): void {
  const manage = { permission: 'api.manage', module: 'api' } as const;
  handle('apiKeys.list', manage, (app) => ask(app, (client) => client.listApiKeys()));
  handle('apiKeys.requests', manage, (app, { id }) => ask(app, (client) => client.apiKeyRequests(id)));

  handle('apiKeys.create', manage, async (app, input) => {
    const issued = await ask(app, (client) => client.createApiKey({ ...input, created_by: author(app) }));
    const { id, name, prefix, scopes } = issued.key;
    audit(app.serviceContext(), 'api_key.created', 'api_key', id, null, { name, prefix, scopes });
    return issued;
  });
  handle('apiKeys.rotate', manage, async (app, { id }) => {
    const issued = await ask(app, (client) => client.rotateApiKey(id, author(app)));
    audit(app.serviceContext(), 'api_key.rotated', 'api_key', id, null, { new_prefix: issued.key.prefix });
    return issued;
  });
  handle('apiKeys.revoke', manage, async (app, { id }) => {
    const { key } = await ask(app, (client) => client.revokeApiKey(id));
    audit(app.serviceContext(), 'api_key.revoked', 'api_key', id, null, { prefix: key.prefix });
    return { key };
  });
}

function author(app: AppContext): string | null {
  return app.session?.full_name ?? null;
}

/** Makes one call. The service's own refusals keep their reason; every other failure counts as being offline. */
async function ask<Reply>(
  { cloud }: AppContext,
  call: (client: ApiClient) => Promise<Reply>,
): Promise<Reply> {
  const client = cloud.account().token ? cloud.apiClient() : undefined;
  try {
    if (client) return await call(client);
  } catch (error) {
    if (error instanceof ApiError && error.status >= 400 && error.status < 500) {
      const code = error.status === 422 ? 'invalid' : (error.code as ErrorCode);
      throw new AppError(
        code,
        msg('errors.api_keys.refused', { reason: error.message }),
        undefined,
        error.status,
      );
    }
  }
  throw new AppError('offline', msg('errors.api_keys.needs_cloud'), undefined, 503);
}
