import { BUILD } from '../../shared/build.ts';
import { NO_UPDATE, type UpdateStatus } from '../../shared/updates/updates.ts';
import { compareVersions } from '../../shared/updates/versions.ts';
import { call } from './calls.ts';

/**
 * The same screens run in the desktop program, in a browser and in a phone's app. The desktop updates itself;
 * the other two watch the version of the host that serves them, and offer a reload or the app store.
 */

const CHECK_EVERY = 5 * 60_000;
const FIRST_CHECK = 5_000;
const SHOWN_AGAIN_AFTER = 60_000;

export type AppKind = 'desktop' | 'browser' | 'android' | 'ios';

export function appKind(): AppKind {
  const platform = 'pos' in window ? window.pos.platform : '';
  if (platform === 'web') return 'browser';
  if (platform !== 'mobile') return 'desktop';
  return /android/i.test(navigator.userAgent) ? 'android' : 'ios';
}

/** The host's version when this page was loaded. */
let firstSeen: string | null = null;
let requested: string | null = null;
let status: UpdateStatus = { ...NO_UPDATE, supported: true };
let listener: ((status: UpdateStatus) => void) | null = null;

export function installedVersion(bootstrapVersion?: string): string {
  const kind = appKind();
  if (kind === 'desktop') return bootstrapVersion || BUILD.version;
  return (kind === 'browser' && (firstSeen || bootstrapVersion)) || BUILD.version;
}

export function noteHostVersion(version: string | null | undefined): void {
  firstSeen ||= version || null;
}

export function clientUpdateStatus(): UpdateStatus {
  return status;
}

function publish(change: Partial<UpdateStatus>): UpdateStatus {
  status = { ...status, ...change };
  listener?.(status);
  return status;
}

export async function checkHostVersion(): Promise<UpdateStatus> {
  const kind = appKind();
  if (kind === 'desktop') return status;
  publish({ checking: true, error: null });
  try {
    const host = await call('updates.hostVersion');
    requested = host.update_requested || requested;
    noteHostVersion(host.version);
    const checked = {
      checking: false,
      downloaded: false,
      last_checked_at: new Date().toISOString(),
      error: null,
    };
    if (kind === 'browser') {
      // A lower version counts too: the page has to match its host.
      const version = host.version && host.version !== firstSeen ? host.version : null;
      const pushed = !!version && !!requested;
      return publish({
        ...checked,
        available: !!version,
        version,
        mode: 'reload',
        download_url: null,
        pushed,
      });
    }
    const newer = [host.version, requested].filter(
      (found) => found && compareVersions(found, BUILD.version) > 0,
    );
    const version = newer.sort((a, b) => compareVersions(b!, a!))[0] ?? null;
    return publish({
      ...checked,
      available: !!version,
      version,
      mode: 'store',
      download_url: host.store[kind] || BUILD.downloadPage,
      pushed: !!version && !!requested && newer.includes(requested),
    });
  } catch {
    return publish({ checking: false, error: 'offline' });
  }
}

/** The cloud service asked this business's browsers and phones to move to a version. */
export function updateRequested(version: string | null | undefined): void {
  if (!version || appKind() === 'desktop') return;
  requested = version;
  void checkHostVersion();
}

export function watchHostVersion(onStatus: (status: UpdateStatus) => void): () => void {
  if (appKind() === 'desktop') return () => {};
  listener = onStatus;
  let asked = Date.now();
  const ask = () => {
    asked = Date.now();
    void checkHostVersion();
  };
  const shown = () => !document.hidden && Date.now() - asked > SHOWN_AGAIN_AFTER && ask();
  const first = window.setTimeout(ask, FIRST_CHECK);
  const period = window.setInterval(ask, CHECK_EVERY);
  document.addEventListener('visibilitychange', shown);
  return () => {
    window.clearTimeout(first);
    window.clearInterval(period);
    document.removeEventListener('visibilitychange', shown);
    if (listener === onStatus) listener = null;
  };
}
