/** Where each online service comes from: the platform, or a server of the business's own. */
export type PlatformChoice = {
  mode: 'platform' | 'own';
  sync: 'platform' | 'own';
  sync_url: string | null;
  backups: 'platform' | 'own';
  backup_url: string | null;
  email: 'platform' | 'own';
  updated_at: string | null;
  /** "default" when nobody chose, "device" for a choice made on a device. */
  source: string;
};

export const DEFAULT_BUSINESS_CHOICE: PlatformChoice = {
  mode: 'platform',
  sync: 'platform',
  sync_url: null,
  backups: 'platform',
  backup_url: null,
  email: 'platform',
  updated_at: null,
  source: 'default',
};

/** When a choice was made, in milliseconds: the later of two choices holds. */
export function stamp(choice: Pick<PlatformChoice, 'updated_at'> | null | undefined): number {
  const time = Date.parse(choice?.updated_at ?? '');
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}

type ConfigVersion = { version: number; issued_at: string };

export function isNewerPlatformConfig(
  next: ConfigVersion,
  current: ConfigVersion | null | undefined,
): boolean {
  if (!current) return true;
  if (next.version !== current.version) return next.version > current.version;
  return Date.parse(next.issued_at) > Date.parse(current.issued_at);
}

const DOWNLOAD_KEYS = ['web', 'windows', 'macos', 'ios', 'android'] as const;
export type DownloadKey = (typeof DOWNLOAD_KEYS)[number];

/** Where the program can be had for other devices. `webAddress` is the build's own web application. */
export function resolveDownloads(
  config: { downloads?: { readonly [key in DownloadKey]?: unknown } | null } | null | undefined,
  webAddress: string | null,
): Record<DownloadKey, string | null> {
  const address = (key: DownloadKey) => {
    const listed = config?.downloads?.[key];
    return isHttpsUrl(listed) ? listed : null;
  };
  return {
    web: address('web') ?? webAddress,
    windows: address('windows'),
    macos: address('macos'),
    ios: address('ios'),
    android: address('android'),
  };
}

/** An https address with a host, and nobody's name or password in it. */
export function isHttpsUrl(value: unknown): value is string {
  if (typeof value !== 'string' || value === '' || value.length > 500 || !URL.canParse(value)) return false;
  const { protocol, hostname, username, password } = new URL(value);
  return protocol === 'https:' && hostname !== '' && username === '' && password === '';
}
