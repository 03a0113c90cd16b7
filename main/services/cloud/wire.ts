import type { ApiKey, ApiKeyList, ApiKeyRequest, IssuedApiKey } from '../apiKeys/records.ts';
import type { CloudBackupCopy } from '../cloudBackups/records.ts';
import type { DataResetEntity } from '../dataReset/records.ts';
import type { AiAllowance } from './records.ts';

/** What travels between the program and the cloud service. Replies are not validated: callers check what they use. */

type Json = Record<string, unknown>;

export type RelayedPush = { id: string; kind: string; token: string; keys: unknown; payload: unknown };
/** "sent", "gone" when the push service no longer knows the device, or another word for a failure. */
export type RelayedPushResult = { status: string; error?: string | null };

export type NoticeReceipt = { notice_id: number; user_ref: string; action: string; at: string };
export type SyncDevice = { kind: string; last_synced_at: string | null };

export type AiRelayStatus = {
  available: boolean;
  code?: string | null;
  message?: string | null;
  allowance?: AiAllowance | null;
};
export type AiTurnRequest = {
  turn_id: string;
  step: number;
  context: string;
  messages: readonly { role: string; content: unknown }[];
  tools: readonly unknown[];
  purpose?: 'brief';
};

/** What the service knows this installation as. Any of it may be missing. */
export type CloudCredentials = {
  token?: string;
  account_id?: string;
  org_code?: string;
  business_name?: string;
  owner_email?: string;
};

export type JoinRequest = Record<
  'device_id' | 'device_name' | 'app_version' | 'os' | 'org_code' | 'username' | 'password' | 'public_key',
  string
>;
export type JoinTicket = { uuid: string; poll_secret: string };
export type JoinStarted = {
  join: JoinTicket & { user_name: string; expires_at: string };
  business_name: string;
  org_code: string;
  tills_online: number;
};
export type JoinProgress = {
  /** Any status but "waiting", "ready" and "refused" means that the request expired. */
  join: { status: string; expires_at: string; message?: string | null; answered_by?: string | null };
  tills_online: number;
  copy?: { sender_public_key: string };
  credentials?: CloudCredentials;
};
export type PendingJoin = Record<'uuid' | 'user_uuid' | 'user_name' | 'device_name' | 'public_key', string>;
export type JoinRefusal = {
  refusal_code: 'unknown_person' | 'inactive_person' | 'not_allowed';
  message: string;
};

type Change = { entity: string; entity_uuid: string; operation: 'upsert' | 'delete'; payload: Json };
export type SyncChange = Change & { server_version: number; updated_at: string };
export type UploadedChange = Change & {
  idempotency_key: string;
  device_id: string;
  branch_id: number | null;
};
export type UploadResult = {
  idempotency_key: string;
  /** "accepted", "duplicate", "stale", "conflict", or another word for a rejection. */
  status: string;
  server_version?: number;
  /** With "stale": the server's newer change. */
  current?: SyncChange;
  message?: string;
};
export type PulledChanges = { changes: SyncChange[]; cursor: string | null; has_more: boolean };

export type DataResetRequest = {
  reset_id: string;
  groups: readonly string[];
  entities: readonly DataResetEntity[];
  user_name: string | null;
  user_uuid: null;
  device_name: string;
  confirmation: { phrase: true; password: true; acknowledged: true; backup: string };
};
export type PendingDataReset = { reset_id: string; groups: string[]; by: string | null };
export type DataResetReceipt = { status: 'applied'; rows_cleared: number; remaining: number };

export type QrMenu = {
  tables: readonly { token: string; name: string; section: string | null }[];
  items: readonly {
    product_id: number;
    name: string;
    price: number;
    category: string | null;
    description: string | null;
  }[];
};
export type QrOrder = {
  remote_id: number | string;
  token: string;
  customer_name: string | null;
  phone: string | null;
  note: string | null;
  placed_at: string;
  items: { product_id: number; quantity: number; note: string | null }[];
};

export type { ApiKey, ApiKeyList, ApiKeyRequest, IssuedApiKey };
export type NewApiKey = Pick<ApiKey, 'name' | 'scopes' | 'rate_limit' | 'created_by'> & {
  expires_in_days: number | null;
};

/** Both in base64url. The signature is Ed25519 over the payload's bytes. */
export type SignedPlatformConfig = { payload: string; signature: string };
export type PlatformConfigReply = { config?: SignedPlatformConfig };

export type StoredBackup = CloudBackupCopy;
export type BackupList = {
  backups: StoredBackup[];
  quota_bytes: number;
  used_bytes: number;
  retention_days: number;
};
/** `sha256` is the server's record, trimmed and in lower case, for the caller to compare. */
export type DownloadedFile = { sha256: string | null };

export type RelayedMail = {
  to: string;
  subject?: string | null;
  text: string;
  html?: string | null;
  unsubscribe_key?: string | null;
  unsubscribe_label?: string | null;
  locale?: string | null;
  attachment?: { name: string; mime: string; content_base64: string } | null;
};
