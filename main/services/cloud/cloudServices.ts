import { BUILD } from '../../../shared/build.ts';
import { type PlatformChoice, resolveDownloads } from '../../../shared/cloud/platform.ts';
import { now } from '../../db/time.ts';
import type { AppContext } from '../../host/context.ts';
import type { PlatformAdapter } from '../../platform/platform.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import { type CloudAccount, loadAccount, storeAccount } from './account.ts';
import { ApiClient } from './apiClient.ts';
import { platformServiceUrl, resolveEndpoints, SERVICE_KEYS } from './endpoints.ts';
import type { ApiClientOptions } from './httpClient.ts';
import { PlatformConfigManager } from './platformConfig.ts';
import type { PlatformStatus, ServiceEndpoints, ServiceKey } from './records.ts';

export const CHOICE_OPTION = 'platform_choice';
/** Sent to a developer's own relay by a device without a token. It opens nothing. */
const PLACEHOLDER_TOKEN = 'development';

type RelayOverride = 'ZVL_AI_RELAY_URL' | 'ZVL_PUSH_RELAY_URL' | 'ZVL_NOTICES_URL';

/** `app.cloud`: this computer's cloud account, where each online service is now, and clients for them. */
export class CloudServices {
  readonly platformConfig: PlatformConfigManager;
  #app: AppContext;
  /** This computer's own adapter. A linked till's request must not lend its device id to this computer's token. */
  readonly host: PlatformAdapter;
  #account: CloudAccount;

  constructor(app: AppContext, host: PlatformAdapter, publicKey: string = BUILD.platformKey) {
    this.#app = app;
    this.host = host;
    this.#account = loadAccount(host);
    this.platformConfig = new PlatformConfigManager({
      host,
      publicKey,
      fallbackUrl: () => this.#storedUrl(),
      client: (baseUrl) => this.client(baseUrl),
      hasToken: () => Boolean(this.#account.token),
      localChoice: () => this.localPlatformChoice(),
      onChange: () => this.applyPlatform(),
    });
  }

  account(): CloudAccount {
    return this.#account;
  }

  /** Replaces the account, for instance with the credentials in the answer to a join. */
  saveAccount(account: CloudAccount): void {
    storeAccount(this.host, account);
    this.#account = account;
  }

  endpoints(): ServiceEndpoints {
    return resolveEndpoints(this.platformConfig.current(), this.localPlatformChoice(), {
      cloudUrl: this.#storedUrl(),
      syncUrl: this.#app.settings().sync.server_url,
    });
  }

  platformServiceUrl(key: ServiceKey): string | null {
    return platformServiceUrl(this.platformConfig.current(), key);
  }

  /** A client for any address. It carries this device's token unless `token` is null. */
  client(baseUrl: string, options: Pick<ApiClientOptions, 'token' | 'timeoutMs'> = {}): ApiClient {
    const identity = { deviceId: this.host.deviceId(), appVersion: this.host.version };
    return new ApiClient({ baseUrl, ...identity, token: this.#account.token, ...options });
  }

  /** The client for sync, data resets, QR orders and API keys. None without a sync address. */
  apiClient(): ApiClient | undefined {
    const { syncUrl } = this.endpoints();
    return syncUrl ? this.client(syncUrl) : undefined;
  }

  /**
   * A client for the cloud service itself. None without a token. Outside a packaged build, the environment variable
   * `override` may name another address.
   */
  serviceClient({
    timeoutMs,
    override,
  }: {
    timeoutMs?: number;
    override?: RelayOverride;
  } = {}): ApiClient | undefined {
    const { isPackaged, name } = this.host;
    const mayOverride = !isPackaged || (name === 'web' && process.env.ZVL_E2E === '1');
    const overrideUrl = override && mayOverride ? process.env[override]?.trim() : undefined;
    const token = this.#account.token || (overrideUrl && PLACEHOLDER_TOKEN);
    return token
      ? this.client(overrideUrl || this.platformConfig.apiBase(), { token, timeoutMs })
      : undefined;
  }

  /** The client for problem reports, which must also leave when the database did not open. */
  reportClient(): ApiClient {
    try {
      return this.apiClient() ?? this.client(BUILD.cloudService);
    } catch {
      return this.client(BUILD.cloudService);
    }
  }

  localPlatformChoice(): PlatformChoice | null {
    return getSetting<PlatformChoice | null>(this.#app.db, CHOICE_OPTION, null);
  }

  saveLocalPlatformChoice(choice: Omit<PlatformChoice, 'updated_at' | 'source'>): PlatformChoice {
    const saved = { ...choice, updated_at: now(), source: 'device' };
    setSetting(this.#app.db, CHOICE_OPTION, saved);
    this.#app.db.afterCommit(() => this.applyPlatform());
    return saved;
  }

  /** Moves the update feed and sync to their current addresses. Everything else looks its address up on each use. */
  applyPlatform(): void {
    const status = this.platformStatus();
    this.#app.updates.setFeed(status.effective.updatesUrl);
    this.#app.startSync();
    this.#app.broadcast('event.platformChanged', status);
  }

  platformStatus(): PlatformStatus {
    const config = this.platformConfig.current();
    return {
      configured: config !== null,
      enabled: Boolean(config?.enabled),
      domain: config?.domain ?? null,
      version: config?.version ?? null,
      issued_at: config?.issued_at ?? null,
      fetched_at: this.platformConfig.fetchedAtTime(),
      last_error: this.platformConfig.error(),
      personalised: Boolean(config?.account_id),
      services: SERVICE_KEYS.map((key) => ({
        key,
        enabled: Boolean(config?.enabled && config.services[key]?.enabled),
        url: config?.services[key]?.url ?? null,
      })),
      entitlements: config?.entitlements ?? null,
      local_choice: this.localPlatformChoice(),
      effective: this.endpoints(),
      downloads: resolveDownloads(config, BUILD.webApp),
    };
  }

  #storedUrl(): string {
    return this.#account.service_url || BUILD.cloudService;
  }
}
