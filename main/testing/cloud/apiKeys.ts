/*
 * Hands out API keys and answers for them from one list in memory. New keys and rotations both end
 * in `issue`, while rotations and deletions both go through `revoke`, which marks a key but leaves
 * it in the list. The returned arrays are the ones the routes read, so a change made by a test
 * shows in the next reply.
 */
import { randomBytes } from 'node:crypto';

import type {
  ApiKey,
  ApiKeyList,
  ApiKeyRequest,
  IssuedApiKey,
  NewApiKey,
} from '../../services/cloud/wire.ts';
import { type CloudRequest, type CloudServer, Refusal } from './server.ts';

const SCOPES = [
  { scope: 'products:read', label: 'Products and prices' },
  { scope: 'sales:read', label: 'Sales' },
];

/** Keeps the keys of the public API. Every key's log is what a test puts into `requests`. */
export function apiKeyRoutes(server: CloudServer) {
  const keys: ApiKey[] = [];
  const requests: ApiKeyRequest[] = [];

  // The reply is the one place where the whole secret appears. The listed key holds just its
  // prefix.
  function issue(
    { name, scopes, rate_limit, created_by }: Omit<NewApiKey, 'expires_in_days'>,
    expires_at: string | null,
  ): IssuedApiKey {
    const prefix = randomBytes(4).toString('hex');
    // Numbering by length gives no id twice, because the routes never take a key out of the list.
    const made = {
      id: keys.length + 1,
      prefix,
      status: 'active',
      created_at: new Date().toISOString(),
      last_used_at: null,
    };
    const key = { ...made, name, scopes, rate_limit, created_by, expires_at };
    keys.push(key);
    return { key, secret: `zvl_${prefix}_${randomBytes(16).toString('hex')}` };
  }
  function revoke({ params }: CloudRequest): ApiKey {
    const key = keys.find(({ id }) => String(id) === params.id);
    if (!key) throw new Refusal(404, 'no_such_key', 'There is no such key');
    return Object.assign(key, { status: 'revoked' });
  }

  server.on('GET /api/api-keys', (): ApiKeyList => ({ keys, scopes: SCOPES, base_url: `${server.url}/v1` }));
  server.on('POST /api/api-keys', ({ json }) => {
    const { expires_in_days: days, ...key } = json<NewApiKey>();
    if (!key.scopes.every((wanted) => SCOPES.some(({ scope }) => scope === wanted))) {
      throw new Refusal(422, 'unknown_scope', 'That scope does not exist');
    }
    // For 30 days this adds 2,592,000,000 ms to the present time. Zero or a missing value gives a
    // key without an end.
    return issue(key, days ? new Date(Date.now() + days * 86_400_000).toISOString() : null);
  });
  server.on('POST /api/api-keys/:id/rotate', (request) => {
    // Revoking comes first, so an unknown id ends in a 404 before a new key is made.
    const old = revoke(request);
    // Fields of the body win over the old ones. `issue` picks out the fields it needs, so the old
    // id and the "revoked" status do not carry over.
    return issue({ ...old, ...request.json() }, old.expires_at);
  });
  server.on('DELETE /api/api-keys/:id', (request) => ({ key: revoke(request) }));
  server.on('GET /api/api-keys/:id/requests', () => ({ requests }));
  return { keys, requests };
}
