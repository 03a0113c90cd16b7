/*
 * Works out the address each online service has now. The platform's signed settings, the
 * business's choice and the fallbacks go in. First the ruling choice is found, then each service
 * is looked up, and an address that is switched off or not allowed becomes null so that the next
 * source can step in. Nothing is stored here, so callers get a fresh answer on each call.
 */
import { DEFAULT_BUSINESS_CHOICE, type PlatformChoice, stamp } from '../../../shared/cloud/platform.ts';
import { isAllowedServiceUrl } from '../../../shared/cloud/serviceUrl.ts';
import type { PlatformConfig, ServiceEndpoints, ServiceKey } from './records.ts';

export const SERVICE_KEYS: readonly ServiceKey[] = [
  'api',
  'sync',
  'backups',
  'email',
  'updates',
  'support',
  'help',
  'marketing',
];

/** What is used where the platform names no service. */
export type EndpointFallbacks = Pick<ServiceEndpoints, 'cloudUrl' | 'syncUrl'> &
  Partial<Pick<ServiceEndpoints, 'updatesUrl' | 'supportUrl' | 'helpUrl'>>;

export function resolveEndpoints(
  config: PlatformConfig | null,
  localChoice: PlatformChoice | null,
  fallbacks: EndpointFallbacks,
): ServiceEndpoints {
  const service = (key: ServiceKey) => platformServiceUrl(config, key);
  const { choice, from } = effectiveChoice(config?.business, localChoice);
  // Single choices count only in mode 'own'. In platform mode a leftover sync: 'own' has no
  // effect.
  const own = (key: 'sync' | 'backups' | 'email') => choice.mode === 'own' && choice[key] === 'own';
  const { cloud_backup_quota_mb = 0, email_daily_limit = 0 } = config?.entitlements ?? {};

  // An address alone is not enough: with a quota of 0, or no entitlements, the platform takes no
  // backups.
  const platformBackups = cloud_backup_quota_mb > 0 ? service('backups') : null;
  // An unusable address of the business's own gives null here, so backups go to the folder and not
  // to the platform.
  const backupUrl = own('backups') ? usableUrl(choice.backup_url) : platformBackups;
  const platformEmailAllowed = service('email') !== null && email_daily_limit > 0;
  return {
    platformEnabled: Boolean(config?.enabled),
    cloudUrl: service('api') ?? fallbacks.cloudUrl,
    // A business that chose its own server never falls back to somebody else's.
    syncUrl: own('sync') ? usableUrl(choice.sync_url) : (service('sync') ?? usableUrl(fallbacks.syncUrl)),
    backupTarget: backupUrl
      ? { kind: own('backups') ? 'server' : 'platform', url: backupUrl }
      : { kind: 'folder', url: null },
    email: platformEmailAllowed && !own('email') ? 'platform' : 'own',
    updatesUrl: service('updates') ?? fallbacks.updatesUrl ?? null,
    supportUrl: service('support') ?? fallbacks.supportUrl ?? null,
    helpUrl: service('help') ?? fallbacks.helpUrl ?? null,
    cloudBackupAllowed: backupUrl !== null,
    platformEmailAllowed,
    choice,
    choiceFrom: from,
  };
}

/** The later of the server's choice and this device's. A server's stand-by choice never beats a real one. */
export function effectiveChoice(
  server: PlatformChoice | null | undefined,
  local: PlatformChoice | null,
): { choice: PlatformChoice; from: ServiceEndpoints['choiceFrom'] } {
  // The comparison is strict, so a tie falls through to the server's choice below.
  if (local && stamp(local) > stamp(server)) return { choice: local, from: 'device' };
  if (server && server.source !== 'default') return { choice: server, from: 'server' };
  // Here the server has no real choice, so the device's rules even when its stamp is not later.
  return local
    ? { choice: local, from: 'device' }
    : { choice: server ?? DEFAULT_BUSINESS_CHOICE, from: 'default' };
}

/**
 * Null covers a platform that is off, a service that is absent or off, and an address that is not
 * allowed.
 */
export function platformServiceUrl(config: PlatformConfig | null, key: ServiceKey): string | null {
  const service = config?.enabled ? config.services[key] : undefined;
  return service?.enabled ? usableUrl(service.url) : null;
}

function usableUrl(url: unknown): string | null {
  return isAllowedServiceUrl(url) ? url.replace(/\/+$/, '') : null;
}
