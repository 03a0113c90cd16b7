/*
 * Keeps the signed settings that say where the online services are. The cached copy is loaded on
 * construction, `start` fetches once, and a poll then compares version numbers before it fetches
 * again. Whatever arrives passes the signature check before it can replace the held settings, and
 * a replacement is cached and then announced through `onChange`. When something fails, the held
 * settings stay in use and the reason is kept for `error()`.
 */
import { verify } from 'node:crypto';
import { isNewerPlatformConfig, type PlatformChoice } from '../../../shared/cloud/platform.ts';
import { english } from '../../../shared/i18n/english.ts';
import { now } from '../../db/time.ts';
import { Loop } from '../../platform/loops.ts';
import type { PlatformAdapter } from '../../platform/platform.ts';
import { readSealedFile, writeSealedFile } from '../../platform/sealedFile.ts';
import type { ApiClient } from './apiClient.ts';
import { hasStatus } from './apiError.ts';
import { platformServiceUrl } from './endpoints.ts';
import type { PlatformConfig } from './records.ts';
import type { PlatformConfigReply, SignedPlatformConfig } from './wire.ts';

const PLATFORM_POLL_MS = 30 * 60_000;
const CACHE_FILE = 'platform.dat';
const NO_KEY = english('errors.unavailable.platform_no_key');

type Verdict = { valid: true; config: PlatformConfig } | { valid: false; reason: string };

/**
 * Turns a signed envelope into settings, or into a reason that can be shown. Errors thrown on the
 * way also become a reason, so callers need to look only at `valid`.
 */
function verifyPlatformConfig(signed: SignedPlatformConfig | null | undefined, publicKey: string): Verdict {
  const refuse = (reason: string) => ({ valid: false, reason }) as const;
  if (!signed?.payload || !signed.signature) return refuse(english('errors.unavailable.platform_incomplete'));
  try {
    const bytes = Buffer.from(signed.payload, 'base64url');
    // The signature covers the exact bytes of the payload, so they are checked before parsing and
    // never serialised again. With null as algorithm, the type of key decides, as Ed25519
    // requires.
    if (!verify(null, bytes, publicKey, Buffer.from(signed.signature, 'base64url'))) {
      return refuse(english('errors.unavailable.platform_not_signed'));
    }
    const config: PlatformConfig | null = JSON.parse(bytes.toString());
    if (config?.kind !== 'platform_config')
      return refuse(english('errors.unavailable.platform_not_settings'));
    // Later code compares versions and indexes `services`, so both must be there. Version 0 is
    // allowed.
    if (!Number.isInteger(config.version) || config.version < 0 || !config.services) {
      return refuse(english('errors.unavailable.platform_malformed'));
    }
    return { valid: true, config };
  } catch (error) {
    return refuse(messageOr(error, english('errors.unavailable.platform_not_read')));
  }
}

export type PlatformConfigDeps = {
  host: PlatformAdapter;
  /** Ed25519, as PEM. Without one nothing is fetched, since nothing could be verified. */
  publicKey: string;
  /** The stored address of the cloud service. */
  fallbackUrl(): string;
  /** A client with this device's token, if it has one. */
  client(baseUrl: string): ApiClient;
  hasToken(): boolean;
  localChoice(): PlatformChoice | null;
  onChange(config: PlatformConfig): void;
};

type Cache = { signed: SignedPlatformConfig; fetched_at?: string };

/** Fetches, verifies and caches the platform configuration. The version in use never goes down. */
export class PlatformConfigManager {
  #deps: PlatformConfigDeps;
  /**
   * The envelope is kept beside its parsed settings because the cache stores the envelope, which
   * can be verified again.
   */
  #held: { signed: SignedPlatformConfig; config: PlatformConfig } | null = null;
  #fetchedAt: string | null = null;
  #lastError: string | null = null;
  /**
   * Set only while a fetch runs, so that callers at the same time share one request.
   */
  #fetching: Promise<PlatformConfig | null> | null = null;
  #loop = new Loop('Platform settings poll', () => this.poll());

  /**
   * Loading the cache lets `current()` answer before the first fetch. It does not call `onChange`.
   */
  constructor(deps: PlatformConfigDeps) {
    this.#deps = deps;
    if (deps.publicKey) this.#loadCache();
    else this.#lastError = NO_KEY;
  }

  current(): PlatformConfig | null {
    return this.#held?.config ?? null;
  }

  version(): number | null {
    return this.#held?.config.version ?? null;
  }

  fetchedAtTime(): string | null {
    return this.#fetchedAt;
  }

  error(): string | null {
    return this.#lastError;
  }

  apiBase(): string {
    return platformServiceUrl(this.current(), 'api') ?? this.#deps.fallbackUrl();
  }

  start(): void {
    // The result can be ignored because `refresh` never rejects. The loop's first poll comes half
    // an hour later.
    void this.refresh();
    this.#loop.start({ first: PLATFORM_POLL_MS, every: PLATFORM_POLL_MS });
  }

  stop(): void {
    this.#loop.stop();
  }

  /** Takes the configuration if it verifies and is newer, and says whether it did. */
  adopt(envelope: PlatformConfigReply | null | undefined): boolean {
    if (!envelope?.config) return false;
    const { log } = this.#deps.host;
    const verdict = verifyPlatformConfig(envelope.config, this.#deps.publicKey);
    if (!verdict.valid) {
      // A refusal leaves the held settings and the time of the last fetch as they were.
      this.#lastError = verdict.reason;
      log.warn(`Platform settings refused: ${verdict.reason}`);
      return false;
    }
    const { config } = verdict;
    const current = this.current();
    const newer = isNewerPlatformConfig(config, current);
    // A valid answer counts as a successful fetch even when it brings nothing newer, so the time
    // moves on and the last error is cleared.
    this.#fetchedAt = now();
    this.#lastError = null;
    if (newer) this.#held = { signed: envelope.config, config };
    this.#writeCache();
    if (newer) {
      log.info(`Platform settings version ${config.version} applied`);
      // This comes after `#held` is set, since the listener reads the new settings back through
      // `current()`.
      this.#deps.onChange(config);
    } else if (current && config.version < current.version) {
      log.warn(
        `Platform settings version ${config.version} is older than ${current.version}; kept the newer`,
      );
    }
    return newer;
  }

  /** Fetches now, or joins the fetch in flight. It never rejects: `error()` says what went wrong. */
  refresh(): Promise<PlatformConfig | null> {
    // The field is cleared whether the fetch succeeds or not. Otherwise every later call would get
    // the old result.
    this.#fetching ??= this.#fetch().finally(() => {
      this.#fetching = null;
    });
    return this.#fetching;
  }

  /** The cheap check: fetches only when the published version has risen. */
  async poll(): Promise<boolean> {
    if (!this.#deps.publicKey) return false;
    try {
      const { version } = await this.#deps.client(this.apiBase()).platformVersion();
      // With version 4 held, an answer of 4 ends here and 5 leads to a fetch. With nothing held,
      // -1 lets even version 0 through.
      if (typeof version !== 'number' || version <= (this.version() ?? -1)) return false;
      await this.refresh();
      // True means that a fetch was made, not that its settings were adopted.
      return true;
    } catch (error) {
      this.#lastError = messageOr(error, english('errors.unavailable.platform_not_reached'));
      return false;
    }
  }

  async #fetch(): Promise<PlatformConfig | null> {
    if (!this.#deps.publicKey) return null;
    let failure: unknown;
    // The platform's own api address comes first, then the stored one, in case the settings name a
    // server that cannot be reached. The set drops the second when both are the same.
    for (const address of new Set([this.apiBase(), this.#deps.fallbackUrl()])) {
      try {
        // Settings that `adopt` refuses do not lead to the next address. The reason is already
        // recorded, and the held settings are returned.
        this.adopt(await this.#ask(this.#deps.client(address)));
        return this.current();
      } catch (error) {
        failure = error;
        // Only status 0, a call without a proper reply, moves on to the next address. A server
        // that answered with an error ends the search.
        if (!hasStatus(error, 0)) break;
      }
    }
    this.#lastError = messageOr(failure, english('errors.unavailable.platform_not_fetched'));
    this.#deps.host.log.warn(`Platform settings not refreshed: ${this.#lastError}`);
    return this.current();
  }

  async #ask(client: ApiClient): Promise<PlatformConfigReply> {
    if (!this.#deps.hasToken()) return client.platformConfig();
    try {
      const choice = this.#deps.localChoice() ?? undefined;
      return await client.platformConfigFor({ applied_version: this.version() ?? undefined, choice });
    } catch (error) {
      // A token that is refused must not cut the device off from settings, so it asks again the
      // way a device without a token does.
      if (hasStatus(error, 401, 403)) return client.platformConfig();
      throw error;
    }
  }

  #loadCache(): void {
    const { host, publicKey } = this.#deps;
    try {
      const cache = readSealedFile<Cache>(host, CACHE_FILE);
      if (!cache) return;
      // The cached copy is verified like a fresh one, so a file signed for another key is not
      // used.
      const verdict = verifyPlatformConfig(cache.signed, publicKey);
      if (verdict.valid) {
        this.#held = { signed: cache.signed, config: verdict.config };
        this.#fetchedAt = cache.fetched_at ?? null;
      } else {
        host.log.warn(`Cached platform settings were not used: ${verdict.reason}`);
      }
    } catch (error) {
      host.log.warn('Cached platform settings could not be read', error);
    }
  }

  /**
   * Failing to write is only logged: the settings in memory still apply, and just the next start
   * lacks them.
   */
  #writeCache(): void {
    const { host } = this.#deps;
    try {
      writeSealedFile(host, CACHE_FILE, { signed: this.#held?.signed, fetched_at: this.#fetchedAt });
    } catch (error) {
      host.log.warn('Platform settings could not be cached', error);
    }
  }
}

/**
 * An error with an empty message, or a thrown value that is no Error, gives the fallback.
 */
export function messageOr(error: unknown, fallback: string): string {
  return (error instanceof Error && error.message) || fallback;
}
