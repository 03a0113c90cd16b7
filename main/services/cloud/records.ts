import type { DownloadKey, PlatformChoice } from '../../../shared/cloud/platform.ts';

export interface CloudAnswers {
  'platform.status': PlatformStatus;
  'platform.refresh': PlatformStatus;
  'platform.saveChoice': PlatformStatus;
  'platform.testConnection': { ok: boolean; message: string };
}

export type ServiceKey = 'api' | 'sync' | 'backups' | 'email' | 'updates' | 'support' | 'help' | 'marketing';

export type Entitlements = {
  /** 0 means no online backups. */
  cloud_backup_quota_mb: number;
  cloud_backup_retention_days: number;
  /** 0 means no e-mail through the platform. */
  email_daily_limit: number;
};

/** The signed document in which the platform says where its services are. */
export type PlatformConfig = {
  kind: 'platform_config';
  version: number;
  issued_at: string;
  enabled: boolean;
  domain: string;
  services: { [key in ServiceKey]?: { enabled: boolean; url: string } };
  /** The business's choice as the server recorded it. */
  business?: PlatformChoice;
  entitlements?: Entitlements;
  downloads?: { [key in DownloadKey]?: string };
  /** Only in a copy made for one business. */
  account_id?: string;
};

/** Where each online service is right now. */
export type ServiceEndpoints = {
  platformEnabled: boolean;
  cloudUrl: string;
  /** Null when this device does not sync. */
  syncUrl: string | null;
  backupTarget: { kind: 'platform' | 'server'; url: string } | { kind: 'folder'; url: null };
  email: 'platform' | 'own';
  /** Null for the build's own feed. */
  updatesUrl: string | null;
  supportUrl: string | null;
  helpUrl: string | null;
  cloudBackupAllowed: boolean;
  platformEmailAllowed: boolean;
  choice: PlatformChoice;
  choiceFrom: 'device' | 'server' | 'default';
};

export type PlatformStatus = {
  configured: boolean;
  enabled: boolean;
  domain: string | null;
  version: number | null;
  issued_at: string | null;
  fetched_at: string | null;
  last_error: string | null;
  personalised: boolean;
  services: { key: ServiceKey; enabled: boolean; url: string | null }[];
  entitlements: Entitlements | null;
  local_choice: PlatformChoice | null;
  effective: ServiceEndpoints;
  downloads: Record<DownloadKey, string | null>;
};

/** The kinds of device that the relay can push to. */
export type PushServices = {
  webpush: { available: boolean; public_key: string | null };
  fcm: boolean;
  apns: boolean;
};

/** The business's questions to the assistant this month. */
export type AiAllowance = { used: number; limit: number; resets_at: string | null };
