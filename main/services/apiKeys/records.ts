/** The keys live on the cloud service; its answers are passed on. */
export interface ApiKeyAnswers {
  'apiKeys.list': ApiKeyList;
  'apiKeys.create': IssuedApiKey;
  'apiKeys.rotate': IssuedApiKey;
  'apiKeys.revoke': { key: ApiKey };
  'apiKeys.requests': { requests: ApiKeyRequest[] };
}

export type ApiKey = {
  id: number | string;
  name: string;
  prefix: string;
  scopes: string[];
  status: string;
  created_at: string;
  created_by: string | null;
  expires_at: string | null;
  last_used_at: string | null;
  rate_limit: number | null;
};
export type ApiKeyList = { keys: ApiKey[]; scopes: { scope: string; label: string }[]; base_url: string };
export type IssuedApiKey = { key: ApiKey; secret: string };
export type ApiKeyRequest = Record<'created_at' | 'method' | 'path' | 'ip', string> & {
  status: number;
  duration_ms: number;
};
